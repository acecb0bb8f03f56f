#pragma once

namespace VOVERAD019 {

// A question that the kernel or the toolkit has no memory to answer gives its neutral answer, and whoever asked goes on
// with it. So a change of the model stands only when all questions of the edit were answered: those since the outermost
// of these scopes began. Each call of the host is one.
class AnswerScope {
 public:
  AnswerScope() { Begin(); }
  ~AnswerScope() { End(); }
  AnswerScope(const AnswerScope&) = delete;
  AnswerScope& operator=(const AnswerScope&) = delete;

  static void Begin();
  static void End();
  static bool AreAllAnswered();  // up to now
};

}  // namespace VOVERAD019
