#include <algorithm>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/owned/CoordinateSystem.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

CoordinateSystem* Interaction::FindCoordinateSystem(int entity, const std::vector<int>* siblingFeatures) {
  // The siblings of a feature, on other bodies, share one.
  std::vector<int> entities;
  if (KYMUtils::IsFeature(GetInterfaceVersion(), entity)) {
    if (siblingFeatures) {
      entities = *siblingFeatures;
    } else if (FeatureMultipleBodyParameters* const parameters = GetFeatureMultipleBodyParameters(entity)) {
      parameters->FindRPFSiblingFeatures(entity, entities);
    }
  }
  entities.push_back(entity);
  const auto found = std::ranges::find_if(GetCoordinateSystems(), [&entities](const CoordinateSystem* system) {
    return std::ranges::find(entities, system->GetCoordinateSystemEntity()) != entities.end();
  });
  return found == GetCoordinateSystems().end() ? nullptr : *found;
}

}  // namespace VOVERAD019
