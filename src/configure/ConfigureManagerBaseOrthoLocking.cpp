// Ortho-locking: the directions to which faces stay square, and the faces that have been seen to.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureOptions.h"
#include "configure/OrtholockFaceExcluder.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

// Once for a configure.
void ConfigureManagerBase::CalculateOrthoLockingDirections() {
  if (!localXYZDirections_.empty()) return;
  localXYZDirections_ = {Dir(0, 0, 1), Dir(1, 0, 0), Dir(0, 1, 0)};

  for (const Reference* const plane : BaseOf(interaction_)->GetConfigureOptions()->GetPrinciplePlanes()) {
    if (plane->GetInstance()) continue;
    const int entity = plane->GetEntityTag();
    GeometryDefinition definition;
    BXUtils().EntityGetGeometryDefinition(entity, definition);
    principlePlaneDirections_[BaseOf(interaction_)->EntityGetParentBody(entity)].push_back(definition.axis);
  }
}

std::vector<Dir> ConfigureManagerBase::CollectOrthoLockingDirections(QOR::OrthoLockingMode mode,
                                                                     const RefDefPair& pair) const {
  switch (mode) {
    case QOR::OrthoLockingModePrinciplePlanes: {
      if (principlePlaneDirections_.empty()) return {};
      const auto found = principlePlaneDirections_.find(BaseOf(interaction_)->EntityGetParentBody(pair.entity));
      return found == principlePlaneDirections_.end() ? std::vector<Dir>() : found->second;
    }
    case QOR::OrthoLockingModeLocalXYZ:
    case QOR::OrthoLockingModeLocalXYZRelationshipBased:
      return localXYZDirections_;
    default:
      return {};
  }
}

void ConfigureManagerBase::CollectOrthoLockedEntities(const RefDefPair& pair) {
  const int entity = pair.entity;
  if (!BXUtils().EntityIsFace(entity)) {
    orthoLockedPairs_.insert(pair);
  } else if (IsInitialSeedOrOffsetOfSeed(entity, true, false) ||
             !BaseOf(interaction_)->Model()->FaceIsLayerFace(entity)) {
    if (!BaseOf(interaction_)->Model()->FaceIsThicknessFace(entity)) orthoLockedPairs_.insert(pair);
  } else {
    for (const int face :
         KYMUtils::AskPlateLayerFaces(GetVersion(), BaseOf(interaction_)->Model()->FaceGetPlate(entity))) {
      orthoLockedPairs_.insert({face, pair.instance});
    }
  }
}

bool ConfigureManagerBase::IsExcludedFromOrtholock(const RefDefPair& pair) {
  return ortholockFaceExcluder_->IsExcluded(pair);
}

// A seed counts in every instance of its part.
void ConfigureManagerBase::InitialiseOrtholockExcluderSeeds(const Pairs& seeds) {
  Pairs ofPart;
  for (const RefDefPair& seed : seeds) ofPart.push_back({seed.entity, nullptr});
  ortholockFaceExcluder_->SetInitialSeeds(CompleteForInstances(ofPart));
}

}  // namespace VOVERAD019
