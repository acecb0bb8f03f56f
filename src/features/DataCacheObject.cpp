/*
 * Answers questions about one entity by asking the kernel or the toolkit on first use and keeping
 * what they said. DataCacheObject makes one object for each kind of question when it is first
 * wanted, and that object reaches the entity tag, the interface version and the interaction
 * through a reference back to its owner. Nothing in these methods removes such an object again, so
 * it stays for as long as its DataCacheObject lives.
 */
#include "features/DataCacheObject.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/FeatureDataObject.h"
#include "features/ModelDataCache.h"
#include "features/OffsetDataObject.h"
#include "features/blends/BlendDataObject.h"
#include "features/chamfers/ChamferDataObject.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

DataCacheObject::DataCacheObject(ModelDataCache& cache, int entity) : cache_(cache), entity_(entity) {}
// Defined here because destroying the unique_ptrs needs the complete types, some of which the
// header only declares.
DataCacheObject::~DataCacheObject() = default;

Interaction* DataCacheObject::GetInteraction() const { return cache_.GetInteraction(); }
QOR::Version DataCacheObject::GetInterfaceVersion() const { return BaseOf(GetInteraction())->GetInterfaceVersion(); }

template <class Answers>
Answers& DataCacheObject::GetOrMake(std::unique_ptr<Answers>& answers) {
  if (!answers) answers = std::make_unique<Answers>(*this);
  return *answers;
}

bool DataCacheObject::IsFaceOrEdge() const {
  BXUtils& kernel = BaseOf(GetInteraction())->GetBXUtils();
  return kernel.EntityIsFace(entity_) || kernel.EntityIsEdge(entity_);
}

BlendDataObject* DataCacheObject::GetOrMakeBlendDataObject() {
  return blend_ || IsFaceOrEdge() ? &GetOrMake(blend_) : nullptr;
}
// Skips the kernel check, so the caller must already know what the entity is. Once made, the
// object is also what GetOrMakeBlendDataObject returns, without a check of its own.
BlendDataObject& DataCacheObject::GetOrMakeBlendDataOfFace() { return GetOrMake(blend_); }
ChamferDataObject* DataCacheObject::GetOrMakeChamferDataObject() {
  return chamfer_ || IsFaceOrEdge() ? &GetOrMake(chamfer_) : nullptr;
}
SheetMetalDataObject& DataCacheObject::GetOrMakeSheetMetalDataObject() { return GetOrMake(sheetMetal_); }
FeatureDataObject& DataCacheObject::GetOrMakeFeatureDataObject() {
  // The filter setting at the time of the call picks the slot, 0 or 1, so answers found under one
  // setting are not given out under the other.
  return GetOrMake(feature_[QOR::StaticData::GetCornerCPFAttDefForFiltering() != 0]);
}
CoiControlDataObject& DataCacheObject::GetOrMakeCoiControlDataObject() { return GetOrMake(coiControl_); }
LaminarEdgeControlDataObject& DataCacheObject::GetOrMakeLaminarEdgeControlDataObject() {
  return GetOrMake(laminarEdgeControl_);
}
OffsetDataObject& DataCacheObject::GetOrMakeOffsetDataObject() { return GetOrMake(offset_); }

const std::vector<LaminarEdgeControlDataUnit>& LaminarEdgeControlDataObject::GetLaminarEdgeControls() {
  // A flag is needed because an empty list is a valid answer and must not lead to the same
  // questions again.
  if (!isKnown_) Populate();
  isKnown_ = true;
  return controls_;
}

void LaminarEdgeControlDataObject::Populate() {
  const QOR::Version version = owner_.GetInterfaceVersion();
  const int entity = owner_.GetEntityTag();
  BXUtils& kernel = BaseOf(owner_.GetInteraction())->GetBXUtils();
  std::vector<EdgeOffset> offsets;
  KYMUtils::AskEdgeOffsets(version, entity, offsets);
  LaminarEdgeControlDataUnitArray controls;
  for (const EdgeOffset& offset : offsets) controls.Add(LaminarEdgeControlDataUnit(offset));
  // The face of a sheet has those of its laminar edges.
  if (kernel.EntityIsFace(entity) && QORBody::QORBodyOfEntity(entity).IsSingleRegionSheet(version)) {
    for (const int edge : kernel.FaceGetEdgesOfType3701(entity)) {
      std::vector<LaminarEdgeControlDataUnit> ofEdge;
      owner_.GetModelDataCache().EntityGetLaminarEdgeControls(edge, ofEdge);
      for (const LaminarEdgeControlDataUnit& control : ofEdge) controls.Add(control);
    }
  }
  controls_ = controls.GetUnits();
}

bool SheetMetalDataObject::IsLayerFace() {
  if (!isLayerFace_) isLayerFace_ = KYMUtils::IsLayerFace(owner_.GetInterfaceVersion(), owner_.GetEntityTag());
  return *isLayerFace_;
}

bool SheetMetalDataObject::IsThicknessFace() {
  if (!isThicknessFace_) isThicknessFace_ = KYMUtils::IsBorderFace(owner_.GetInterfaceVersion(), owner_.GetEntityTag());
  return *isThicknessFace_;
}

int SheetMetalDataObject::GetPlate() {
  if (plate_) return *plate_;
  // An unset flag does not count as false here: the toolkit question is saved only when both were
  // asked before and both said no.
  const bool isOnNone = isLayerFace_ == false && isThicknessFace_ == false;
  plate_ = isOnNone ? 0 : KYMUtils::AskFacePlate(owner_.GetInterfaceVersion(), owner_.GetEntityTag());
  // Without a plate the face can be neither kind, so both flags are settled too. With a plate they
  // stay as they were, since the plate does not tell which of the two applies.
  if (*plate_ == 0) isLayerFace_ = isThicknessFace_ = false;
  return *plate_;
}

}  // namespace VOVERAD019
