#include "interaction/base/RollableOptions.h"

#include "interaction/Interaction.h"

namespace VOVERAD019 {

RollableOptions::RollableOptions(Interaction* interaction) : interaction_(interaction) {
  if (interaction_) interaction_->ObjectCreated(this);
}

RollableOptions::~RollableOptions() = default;

void RollableOptions::NotifyModified() {
  if (interaction_) interaction_->ObjectModified(this);
}

}  // namespace VOVERAD019
