#include "interaction/LostAnchors.h"

#include "adaptors/kernel/BXUtils.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

void RenewLostAnchor(Reference& reference) {
  BXUtils kernel;
  const int anchor = reference.GetAttTag();
  if (anchor && !kernel.EntityIsValid(anchor) && kernel.EntityIsValid(reference.GetEntityTag())) {
    reference.WriteBrentaData();
  }
}

void RenewLostAnchors(const Interaction& interaction) {
  const auto references = interaction.GetReferenceMap();
  if (!references) return;
  for (const auto& [pair, reference] : *references) RenewLostAnchor(*reference);
}

}  // namespace VOVERAD019
