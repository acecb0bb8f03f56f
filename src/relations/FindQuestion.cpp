/*
 * Chains the questions that finds have open with the host, innermost first, each with the newest
 * tag at its start, so that objects made later can be told apart.
 */
#include "relations/FindQuestion.h"

#include "interaction/InteractionBase.h"
#include "interaction/TagManager.h"

namespace VOVERAD019 {
namespace {

int NewestTagOf(const Interaction& interaction) {
  const TagManager::Objects all = BaseOf(interaction).GetTagManager()->GetTaggedEntities();
  // Takes the last tag as the highest, which needs entities in rising order.
  return all.empty() ? 0 : all.back().first;
}

}  // namespace

FindQuestion::FindQuestion(const Interaction& interaction)
    : interaction_(interaction), newest_(NewestTagOf(interaction)), outer_(innermost_) {
  innermost_ = this;
}

const FindQuestion* FindQuestion::GetOpen(const Interaction& interaction) {
  const FindQuestion* question = innermost_;
  while (question && &question->interaction_ != &interaction) question = question->outer_;
  return question;
}

bool FindQuestion::IsMadeMeanwhile(const TaggedEntity& object) const { return object.GetTag() > newest_; }

}  // namespace VOVERAD019
