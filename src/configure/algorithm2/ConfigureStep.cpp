/*
 * Binds a step to its manager and takes interaction and kernel from there, so that steps look up
 * references in one and the same interaction.
 */
#include "configure/algorithm2/ConfigureStep.h"

#include "configure/algorithm2/ConfigureManager2.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// kernel_ is made from interaction_, so interaction_ must stay declared before it.
ConfigureStep::ConfigureStep(ConfigureManager2& manager)
    : manager_(manager), interaction_(*manager.GetInteraction()), kernel_(BaseOf(interaction_).GetBXUtils()) {}

Reference* ConfigureStep::FindReference(const RefDefPair& pair) const {
  return BaseOf(interaction_).FindInReferenceMap(pair, false);
}

}  // namespace VOVERAD019
