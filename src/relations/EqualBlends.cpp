/*
 * Tells whether a blend belongs to a chain whose radius the pending operations change, while
 * another entity of the given set has an equal radius. Chains and radii come from the model, the
 * changing blends from the operations manager.
 */
#include "relations/EqualBlends.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {
namespace {

std::vector<int> GetFacesAt(Interaction& interaction, int entity) {
  BXUtils& kernel = interaction.GetBXUtils();
  // An edge stands for its adjacent faces, so one match among them is enough for the callers.
  return kernel.EntityIsEdge(entity) ? kernel.EdgeGetFaces(entity) : std::vector<int>{entity};
}

}  // namespace

bool IsOfBlendLeaving(Interaction& interaction, int entity, const std::set<int>& others) {
  std::vector<int> changing;
  interaction.GetOperationsManager()->GetBlendsForRadiusChangeBehaviourControl(changing);
  if (changing.empty()) return false;
  const auto isOfEqualBlend = [&](int other, double radius) {
    return std::ranges::any_of(GetFacesAt(interaction, other), [&](int face) {
      double own = 0;
      return interaction.Model()->EntityGetBlendRadius(face, own) && IsEqualLinear(own, radius);
    });
  };
  return std::ranges::any_of(GetFacesAt(interaction, entity), [&](int blend) {
    std::vector<int> chain;
    double radius = 0;
    if (!interaction.Model()->EntityGetBlendIncChain(blend, chain)) return false;
    // The radius must be read before the comparison uses it. A blend of radius 5 in a changing
    // chain gives true beside another of 5, false if the others have 3.
    return std::ranges::any_of(chain, [&](int part) { return Contains(changing, part); }) &&
           interaction.Model()->EntityGetBlendRadius(blend, radius) &&
           std::ranges::any_of(others, [&](int other) { return other != entity && isOfEqualBlend(other, radius); });
  });
}

}  // namespace VOVERAD019
