#pragma once

#include <new>

namespace VOVERAD019 {

// A question that the kernel or the toolkit cannot answer, for want of memory or for another fault of their own, gives
// its neutral answer, and whoever asked goes on with it. So a change of the model stands only when all questions of the
// edit were answered: those since the outermost of these scopes began. Each call of the host is one.
class AnswerScope {
 public:
  AnswerScope();
  ~AnswerScope();
  AnswerScope(const AnswerScope&) = delete;
  AnswerScope& operator=(const AnswerScope&) = delete;

  bool AreAllAnswered() const;  // up to now

  // For destructors that take something out of the model. What stays for want of memory goes back with the edit.
  template <class Step>
  static void TidyUp(const Step& step) noexcept {
    try {
      step();
    } catch (const std::bad_alloc&) {
      hasMissed_ = true;
    }
  }

 private:
  static bool hasMissed_;
};

}  // namespace VOVERAD019
