/*
 * Stores answers about blends and chamfers by entity, so that the same question need not be worked
 * out twice. Each entity asked about gets one DataCacheObject, made on first use, which hands out
 * its blend and chamfer data. Callers can write known negative answers in advance, and the two
 * CanUse tests decide whether a question's options match those under which answers are kept.
 * CurrentModelDataCache sees to it that the interaction has a cache while it lives, and drops the
 * cache only if it had to make one.
 */
#include "features/ModelDataCache.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/BodyInformationCache.h"
#include "features/CurrentModelDataCache.h"
#include "features/DataCacheObject.h"
#include "features/FeatureFinder.h"
#include "features/blends/BlendDataObject.h"
#include "features/chamfers/ChamferDataObject.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {
namespace {

// Answers about single chamfers are kept, not chains.
EntityIdentifyChamfersOptions WithoutChains(EntityIdentifyChamfersOptions options) {
  options.chainChamfers = false;
  return options;
}

}  // namespace

CurrentModelDataCache::CurrentModelDataCache(Interaction& interaction)
    : interaction_(interaction),
      own_(BaseOf(interaction).GetModelDataCache() ? nullptr : BaseOf(interaction).MakeModelDataCache(true)) {}

// Who filters the selection meanwhile has put a new one in its place.
CurrentModelDataCache::~CurrentModelDataCache() {
  // Deletes through the interaction, not through own_, which may no longer be the cache in place;
  // own_ only tells that this instance made one.
  if (own_) BaseOf(interaction_).DeleteModelDataCache();
}

ModelDataCache::ModelDataCache(Interaction* interaction)
    : interaction_(interaction),
      bodies_(std::make_unique<BodyInformationCache>(interaction)),
      acceptableChamferOptions_(std::make_unique<EntityIdentifyChamfersOptions>(
          WithoutChains(BaseOf(interaction)->GetDefaultEntityIdentifyChamfersOptions()))) {}

// Defined here because the header only declares the types that the unique pointers own, and
// destroying them needs the full types.
ModelDataCache::~ModelDataCache() = default;

bool ModelDataCache::IsCurrent() const { return BaseOf(interaction_)->GetModelDataCache() == this; }
bool ModelDataCache::IsFace(int entity) const { return BaseOf(interaction_)->GetBXUtils().EntityIsFace(entity); }
bool ModelDataCache::IsFaceOrEdge(int entity) const {
  return IsFace(entity) || BaseOf(interaction_)->GetBXUtils().EntityIsEdge(entity);
}

// Makes an entry for whatever tag is asked about, without checking its kind. The objects live on
// the heap, so references to them hold while the map grows.
DataCacheObject& ModelDataCache::GetOrMakeDataCacheObject(int entity) {
  const auto known = entityData_.find(entity);
  if (known != entityData_.end()) return *known->second;
  return *entityData_.emplace(entity, std::make_unique<DataCacheObject>(*this, entity)).first->second;
}

BlendDataObject* ModelDataCache::GetBlendDataObject(int entity) {
  return GetOrMakeDataCacheObject(entity).GetOrMakeBlendDataObject();
}

BlendDataObject& ModelDataCache::GetBlendDataOfFace(int face) {
  return GetOrMakeDataCacheObject(face).GetOrMakeBlendDataOfFace();
}

ChamferDataObject* ModelDataCache::GetChamferDataObject(int entity) {
  return GetOrMakeDataCacheObject(entity).GetOrMakeChamferDataObject();
}

FeatureFinder& ModelDataCache::GetOrMakeFeatureFinder() {
  if (!featureFinder_) featureFinder_ = std::make_unique<FeatureFinder>(*interaction_);
  return *featureFinder_;
}

const KYMIdentifyBlendsOptions& ModelDataCache::GetIdentifyBlendsOptions() {
  // Built at the first call and then kept, so the operations must be in place by then: one added
  // later no longer changes the exemption.
  if (!identifyBlendsOptions_) {
    identifyBlendsOptions_ =
        std::make_unique<KYMIdentifyBlendsOptions>(BaseOf(interaction_)->GetDefaultFaceIdentifyBlendsOptions());
    const OperationsManager* const operations = BaseOf(interaction_)->GetOperationsManager();
    // Without an operations manager the exemption is off.
    identifyBlendsOptions_->exemptRigidFeatureBlends =
        operations && operations->HasOperationOfType(QOR::OperationTypeChangeSheetMetalThickness);
  }
  return *identifyBlendsOptions_;
}

// Stored answers cover labelled and unlabelled blends together, without chamfers or mutually
// dependent blends. A question that asks for more or for less would get a wrong answer from them,
// so it has to bypass the cache.
bool ModelDataCache::CanUseBlendDataCache(const KYMIdentifyBlendsOptions& options) const {
  return !options.identifyChamfers && options.identifyLabelledBlends && options.identifyUnLabelledBlends &&
         !options.includeMutuallyDependentBlends && options.cacheCompatibility == 1;
}

bool ModelDataCache::CanUseChamferDataCache(const EntityIdentifyChamfersOptions& options) const {
  // The acceptable options have chains turned off, so a question that wants chains does not pass.
  return ChamferOptionsAreCompatibleWithCacheData(options, *acceptableChamferOptions_);
}

bool ModelDataCache::ChamferOptionsAreCompatibleWithCacheData(const EntityIdentifyChamfersOptions& a,
                                                              const EntityIdentifyChamfersOptions& b) {
  // An option that changes which chamfers are found has to be compared here, or answers would be
  // shared between questions that differ in it. Lengths and angles are compared within tolerance,
  // so rounding does not bar the cache.
  return a.chainChamfers == b.chainChamfers && a.takesTwoSizes == b.takesTwoSizes &&
         a.findGeometricEdgeChamfers == b.findGeometricEdgeChamfers &&
         a.findGeometricChamfers == b.findGeometricChamfers &&
         a.identifyLabelledChamfers == b.identifyLabelledChamfers && IsEqualLinear(a.tolerance, b.tolerance) &&
         IsEqualLinear(a.offsetLow, b.offsetLow) && IsEqualLinear(a.offsetHigh, b.offsetHigh) &&
         IsEqualAngular(a.underAngleLow, b.underAngleLow) && IsEqualAngular(a.underAngleHigh, b.underAngleHigh) &&
         a.offsetChamferType == b.offsetChamferType;
}

int ModelDataCache::PrePopulateCacheWithFalse(const Tags& entities, bool setNotBlend, bool setNoDependentBlends) {
  for (const int entity : entities) {
    BlendDataObject* const data = GetBlendDataObject(entity);
    if (!data) continue;
    if (setNotBlend) counters_.prePopulate += data->SetAsNonBlend();
    // An empty list is stored as an answer: it is known that no blends depend on the entity, which
    // differs from not having asked.
    if (setNoDependentBlends) counters_.prePopulate += data->SetDependentBlends({});
  }
  // Counts the entities given, also those skipped for having no blend data, whereas
  // PrePopulateCacheWithKnownNonChamfers counts only those written. For two faces and a body this
  // returns 3 and the other 2.
  return static_cast<int>(entities.size());
}

int ModelDataCache::PrePopulateCacheWithKnownNonChamfers(const Tags& faces) {
  int count = 0;
  for (const int face : faces) {
    ChamferDataObject* const data = GetChamferDataObject(face);
    if (!data) continue;
    data->SetIsChamfer(false);
    ++count;
  }
  counters_.prePopulate += count;
  return count;
}

void ModelDataCache::AddOperationsNonBlendFaces(const Tags& faces, int operationCount) {
  // The count replaces the former one, while the faces add up over calls.
  operationsSeen_ = operationCount;
  operationNonBlendFaces_.insert(faces.begin(), faces.end());
  // Dependent blends are left open: a face that is no blend itself can still have blends resting
  // on it.
  PrePopulateCacheWithFalse(faces, true, false);
}

void ModelDataCache::SetEntityIsLabelledBlend(int entity) {
  // An entity that is neither face nor edge has no blend data and is passed over.
  if (BlendDataObject* const data = GetBlendDataObject(entity)) data->SetIsLabelledBlend(true);
}

bool ModelDataCache::AnyBlendDataCached() const {
  return std::ranges::any_of(entityData_, [](const auto& entry) {
    // Reads only what is there and makes nothing, unlike the lookup by entity above. An entry
    // alone does not count, since entities are also entered when the answer about them is no.
    const BlendDataObject* const data = entry.second->GetBlendDataObject();
    return data && data->IsBlendOrHasDependentBlends();
  });
}

bool ModelDataCache::AnyChamferDataCached() const {
  return std::ranges::any_of(entityData_, [](const auto& entry) {
    const ChamferDataObject* const data = entry.second->GetChamferDataObject();
    return data && data->IsChamferOrHasDependentChamfers();
  });
}

// Asks the body information, not the entries by entity, so it can be true while entityData_ is
// empty.
bool ModelDataCache::AnySheetMetalBodyCached() { return bodies_->CountSheetMetalBodies() > 0; }

}  // namespace VOVERAD019
