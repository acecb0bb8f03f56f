#pragma once

namespace VOVERAD019 {

class Interaction;
class TaggedEntity;

// Lives while a find asks the host something. The find goes on with all that it has reached, which stays till then.
class FindQuestion {
 public:
  explicit FindQuestion(const Interaction& interaction);
  ~FindQuestion() { innermost_ = outer_; }
  FindQuestion(const FindQuestion&) = delete;
  FindQuestion& operator=(const FindQuestion&) = delete;

  static const FindQuestion* GetOpen(const Interaction& interaction);  // null for none
  // By the host, to find its answer: the find knows nothing of it.
  bool IsMadeMeanwhile(const TaggedEntity& object) const;

 private:
  const Interaction& interaction_;
  const int newest_;                 // tags rise from object to object
  const FindQuestion* const outer_;  // a host may have another interaction find something before it answers
  static inline const FindQuestion* innermost_ = nullptr;
};

}  // namespace VOVERAD019
