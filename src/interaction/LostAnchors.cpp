#include "interaction/LostAnchors.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

void RenewLostAnchor(Reference& reference) {
  BXUtils kernel;
  const int anchor = reference.GetAttTag(), entity = reference.GetEntityTag();
  if (!anchor || !IsGone(anchor) || !kernel.EntityIsValid(entity)) return;
  BaseOf(reference.GetInteraction())->PartitionSetRolling(kernel.EntityGetPartition(entity));
  reference.WriteBrentaData();
}

void RenewLostAnchors(const Interaction& interaction) {
  for (const auto& [pair, reference] : interaction.GetReferenceMap()) RenewLostAnchor(*reference);
}

}  // namespace VOVERAD019
