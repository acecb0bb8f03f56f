#include "features/ModelDataCache.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

ModelDataCache::ModelDataCache(Interaction* interaction) : interaction_(interaction) {}
ModelDataCache::~ModelDataCache() = default;

const std::vector<LaminarEdgeControlDataUnit>& ModelDataCache::LaminarEdgeControlsOf(int entity) {
  const auto known = laminarEdgeControls_.find(entity);
  if (known != laminarEdgeControls_.end()) return known->second;

  const QOR::Version version = BaseOf(interaction_)->GetInterfaceVersion();
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::vector<EdgeOffset> offsets;
  KYMUtils::AskEdgeOffsets(version, entity, offsets);
  LaminarEdgeControlDataUnitArray controls;
  for (const EdgeOffset& offset : offsets) controls.Add(LaminarEdgeControlDataUnit(offset));
  // The face of a sheet has those of its laminar edges.
  if (kernel.EntityIsFace(entity) && QORBody::QORBodyOfEntity(entity).IsSingleRegionSheet(version)) {
    for (const int edge : kernel.FaceGetEdgesOfType3701(entity)) {
      for (const LaminarEdgeControlDataUnit& control : LaminarEdgeControlsOf(edge)) controls.Add(control);
    }
  }
  return laminarEdgeControls_[entity] = controls.GetUnits();
}

bool ModelDataCache::EntityHasLaminarEdgeControl(int entity) { return !LaminarEdgeControlsOf(entity).empty(); }

bool ModelDataCache::EntityGetLaminarEdgeControls(int entity, std::vector<LaminarEdgeControlDataUnit>& controls) {
  controls = LaminarEdgeControlsOf(entity);
  return !controls.empty();
}

}  // namespace VOVERAD019
