/*
 * Keeps the interaction informed about the stored solution changes: it is told when an attached
 * object is made and before each overwrite. State moves between instances through CopyStateTo,
 * which RestoreStateFrom calls with the roles swapped.
 */
#include "solver/SolutionChangeDataRollable.h"

#include "interaction/InteractionBase.h"
#include "interaction/base/Object.h"

namespace VOVERAD019 {

SolutionChangeDataRollable::SolutionChangeDataRollable(Interaction* interaction) : interaction_(interaction) {
  if (interaction_) BaseOf(interaction_)->ObjectCreated(this);
}

SolutionChangeDataRollable::~SolutionChangeDataRollable() = default;

RollableReference SolutionChangeDataRollable::Clone() const {
  // Without an interaction the copy announces neither its creation nor later changes.
  return FillCopy(new SolutionChangeDataRollable(nullptr));
}

void SolutionChangeDataRollable::CopyStateTo(RollableEntity& target) const {
  // A target of another type stays untouched. The interaction pointer is left out, so the target
  // keeps its own.
  auto* const copy = dynamic_cast<SolutionChangeDataRollable*>(&target);
  if (!copy) return;
  copy->data_ = data_;
  copy->isKnown_ = isKnown_;
}

void SolutionChangeDataRollable::RestoreStateFrom(const RollableEntity& source) {
  if (const auto* const copy = dynamic_cast<const SolutionChangeDataRollable*>(&source)) copy->CopyStateTo(*this);
}

void SolutionChangeDataRollable::SetSolutionChangeData(const SolutionChangeData& data) {
  // Has to come first, while the old values are still in place.
  if (interaction_) BaseOf(interaction_)->ObjectModified(this);
  data_ = data;
  isKnown_ = true;
}

}  // namespace VOVERAD019
