#include "features/ModelDataCache.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

ModelDataCache::ModelDataCache(Interaction* interaction) : interaction_(interaction) {}
ModelDataCache::~ModelDataCache() = default;

bool ModelDataCache::EntityHasLaminarEdgeControl(int entity) {
  const auto known = hasLaminarEdgeControl_.find(entity);
  if (known != hasLaminarEdgeControl_.end()) return known->second;

  const QOR::Version version = interaction_->GetInterfaceVersion();
  BXUtils& kernel = interaction_->GetBXUtils();
  std::vector<EdgeOffset> controls;
  KYMUtils::AskEdgeOffsets(version, entity, controls);
  bool hasControl = !controls.empty();
  // The face of a sheet has those of its laminar edges.
  if (!hasControl && kernel.EntityIsFace(entity) && QORBody::QORBodyOfEntity(entity).IsSingleRegionSheet(version)) {
    hasControl = std::ranges::any_of(kernel.FaceGetEdgesOfType3701(entity),
                                     [this](int edge) { return EntityHasLaminarEdgeControl(edge); });
  }
  hasLaminarEdgeControl_[entity] = hasControl;
  return hasControl;
}

}  // namespace VOVERAD019
