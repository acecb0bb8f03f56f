/*
 * Passes the creation, change and end of options to their interaction, and reports nothing when
 * they have none.
 */
#include "interaction/base/RollableOptions.h"

#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

RollableOptions::RollableOptions(Interaction* interaction) : interaction_(interaction) {}

RollableOptions::~RollableOptions() = default;

void RollableOptions::Destroy() {
  // Has to come before Release, which may delete this object.
  if (interaction_) BaseOf(interaction_)->ObjectDeleted(this);
  Release();
}

void RollableOptions::NotifyCreated() {
  if (interaction_) BaseOf(interaction_)->ObjectCreated(this);
}

void RollableOptions::NotifyModified() {
  if (interaction_) BaseOf(interaction_)->ObjectModified(this);
}

}  // namespace VOVERAD019
