#pragma once

namespace VOVERAD019 {

class Interaction;

// Lives while a find asks the host something. The find goes on with all that it has reached, which stays till then.
class FindQuestion {
 public:
  explicit FindQuestion(const Interaction& interaction) : interaction_(interaction), outer_(innermost_) {
    innermost_ = this;
  }
  ~FindQuestion() { innermost_ = outer_; }
  FindQuestion(const FindQuestion&) = delete;
  FindQuestion& operator=(const FindQuestion&) = delete;

  static bool IsOpen(const Interaction& interaction) {
    const FindQuestion* question = innermost_;
    while (question && &question->interaction_ != &interaction) question = question->outer_;
    return question;
  }

 private:
  const Interaction& interaction_;
  const FindQuestion* const outer_;  // a host may have another interaction find something before it answers
  static inline const FindQuestion* innermost_ = nullptr;
};

}  // namespace VOVERAD019
