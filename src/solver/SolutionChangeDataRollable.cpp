#include "solver/SolutionChangeDataRollable.h"

#include "interaction/InteractionBase.h"
#include "interaction/base/Object.h"

namespace VOVERAD019 {

SolutionChangeDataRollable::SolutionChangeDataRollable(Interaction* interaction) : interaction_(interaction) {
  if (interaction_) BaseOf(interaction_)->ObjectCreated(this);
}

SolutionChangeDataRollable::~SolutionChangeDataRollable() = default;

RollableReference SolutionChangeDataRollable::Clone() const {
  return FillCopy(new SolutionChangeDataRollable(nullptr));
}

void SolutionChangeDataRollable::CopyStateTo(RollableEntity& target) const {
  if (auto* const copy = dynamic_cast<SolutionChangeDataRollable*>(&target)) copy->data_ = data_;
}

void SolutionChangeDataRollable::RestoreStateFrom(const RollableEntity& source) {
  if (const auto* const copy = dynamic_cast<const SolutionChangeDataRollable*>(&source)) data_ = copy->data_;
}

void SolutionChangeDataRollable::SetSolutionChangeData(const SolutionChangeData& data) {
  if (interaction_) BaseOf(interaction_)->ObjectModified(this);
  data_ = data;
}

}  // namespace VOVERAD019
