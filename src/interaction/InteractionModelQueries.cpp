#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureOptions.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "features/blends/BlendDataUnit.h"
#include "features/blends/TemporaryNotchBlendLabelManager.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "host/Result.h"
#include "interaction/CacheForQuestion.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "sheetmetal/WrapCut.h"

namespace VOVERAD019 {
namespace {

// The host never sees faces that end with the call.
void SetTemporaryNotchBlendUnders(const TemporaryNotchBlendLabelManager& labels, BlendChainDataUnit& chains) {
  std::vector<std::pair<int, int>> temporary;
  for (const BlendChainDataUnit::Chain& chain : chains.GetAllBlendChains()) {
    for (const BlendDataUnit& blend : chain) {
      for (const int under : blend.GetFlattenedUnders()) {
        if (labels.Contains(QORBody::QORBodyOfEntity(under).tag())) temporary.emplace_back(blend.blendFace, under);
      }
    }
  }
  for (const auto& [blend, under] : temporary) chains.SetUnderMissing(blend, under);
}

}  // namespace

KYMIdentifyBlendsOptions Interaction::GetDefaultFaceIdentifyBlendsOptions() const {
  return {.version = GetInterfaceVersion(),
          .tolerance = GetModellingTolerance(),
          .includeMutuallyDependentBlends = GetIncludeMutuallyDependentBlends(),
          .useRadiusRatioForMutualDependency = true};
}

EntityIdentifyChamfersOptions Interaction::GetDefaultEntityIdentifyChamfersOptions() const {
  const bool findsChamfers = geometricFindOptions_->GetFindGeometricChamfers();
  return {.version = GetInterfaceVersion(),
          .tolerance = GetModellingTolerance(),
          .findGeometricEdgeChamfers = findsChamfers,
          .findGeometricChamfers = findsChamfers,
          .identifyLabelledChamfers = configureOptions_->GetIdentifyLabelledChamfers(),
          .minimumUnderRatio = geometricFindOptions_->GetFindGeometricChamfersMinUnderRatio()};
}

// Blends and chamfers: always a cache's answers.

bool Interaction::EntityGetBlendExcChain(int entity, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetBlendExcChain(entity, blends);
}
bool Interaction::EntityGetBlendExcChainWithMutuallyDependent(int entity, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetBlendExcChainWithMutuallyDependent(entity, blends);
}
bool Interaction::EntityGetBlendExcChainWithMutuallyDependent(const std::vector<int>& entities,
                                                              std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetBlendExcChainWithMutuallyDependent(entities, blends);
}
bool Interaction::EntityGetBlendIncChain(int entity, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetBlendIncChain(entity, blends);
}
bool Interaction::EntityGetBlendIncChainWithMutuallyDependent(int entity, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetBlendIncChainWithMutuallyDependent(entity, blends);
}
bool Interaction::EntityGetBlendRadius(int entity, double& radius) {
  return CacheForQuestion(*this)->EntityGetBlendRadius(entity, radius);
}
bool Interaction::EntityGetBlendRadiusWithMutuallyDependent(int entity, double& radius) {
  return CacheForQuestion(*this)->EntityGetBlendRadiusWithMutuallyDependent(entity, radius);
}
bool Interaction::EntityGetBlendUnders(int entity, std::vector<int>& unders) {
  return CacheForQuestion(*this)->EntityGetBlendUnders(entity, unders);
}
bool Interaction::EntityGetBlendUnders(int entity, TagGroups& undersBySide) {
  return CacheForQuestion(*this)->EntityGetBlendUnders(entity, undersBySide);
}
bool Interaction::EntityGetBlendUndersWithMutuallyDependent(int entity, std::vector<int>& unders) {
  return CacheForQuestion(*this)->EntityGetBlendUndersWithMutuallyDependent(entity, unders);
}
bool Interaction::EntityGetBlendUndersWithMutuallyDependent(int entity, TagGroups& undersBySide) {
  return CacheForQuestion(*this)->EntityGetBlendUndersWithMutuallyDependent(entity, undersBySide);
}
bool Interaction::EntityGetDependentBlends(int entity, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetDependentBlends(entity, blends);
}
bool Interaction::EntityGetDependentBlends(const std::vector<int>& entities, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetDependentBlends(entities, blends);
}
bool Interaction::EntityGetDependentBlendsWithMutuallyDependent(int entity, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetDependentBlendsWithMutuallyDependent(entity, blends);
}
bool Interaction::EntityGetDependentBlendsWithMutuallyDependent(const std::vector<int>& entities,
                                                                std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetDependentBlendsWithMutuallyDependent(entities, blends);
}
bool Interaction::EntityGetMutuallyDependentBlends(int entity, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetMutuallyDependentBlends(entity, blends);
}
bool Interaction::EntityGetMutuallyDependentBlendsNoChecks(int entity, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityGetMutuallyDependentBlendsNoChecks(entity, blends);
}
bool Interaction::EntityIsBlend(int entity) { return CacheForQuestion(*this)->EntityIsBlend(entity); }
bool Interaction::EntityIsBlend(const std::vector<int>& entities, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityIsBlend(entities, blends);
}
bool Interaction::EntityIsBlendWithMutuallyDependent(int entity) {
  return CacheForQuestion(*this)->EntityIsBlendWithMutuallyDependent(entity);
}
bool Interaction::EntityIsBlendWithMutuallyDependent(const std::vector<int>& entities, std::vector<int>& blends) {
  return CacheForQuestion(*this)->EntityIsBlendWithMutuallyDependent(entities, blends);
}
bool Interaction::EntityIsBlendLabelledOnly(int entity) {
  return CacheForQuestion(*this)->EntityIsBlendLabelledOnly(entity);
}
bool Interaction::EntityIsBlendUnder(int entity) { return CacheForQuestion(*this)->EntityIsBlendUnder(entity); }
bool Interaction::EntityIsBlendUnderLabelledOnly(int entity) {
  return CacheForQuestion(*this)->EntityIsBlendUnderLabelledOnly(entity);
}
bool Interaction::EntityIsMutuallyDependentBlendNoChecks(int entity) {
  return CacheForQuestion(*this)->EntityIsMutuallyDependentBlendNoChecks(entity);
}
bool Interaction::EntityGetLaminarEdgeControls(int entity, std::vector<LaminarEdgeControlDataUnit>& controls) {
  return CacheForQuestion(*this)->EntityGetLaminarEdgeControls(entity, controls);
}

int Interaction::EntityIdentifyChamfers(const std::vector<int>& entities, QOR::ChamferIdentifyType type,
                                        const EntityIdentifyChamfersOptions& options, std::vector<int>* chamfers,
                                        std::vector<std::vector<ChamferDataUnit>>* chains, QOR::ResultType* result) {
  return CacheForQuestion(*this)->EntityIdentifyChamfers(entities, type, options, chamfers, chains, result);
}

bool Interaction::EntityGetDependentChamfers(int entity, std::vector<int>* chamfers, QOR::ResultType* result) {
  return CacheForQuestion(*this)->EntityGetDependentChamfers(entity, GetDefaultEntityIdentifyChamfersOptions(),
                                                             chamfers, result);
}

template <class Unders>
int Interaction::AskChamferUnders(int entity, Unders* unders, const EntityIdentifyChamfersOptions* options,
                                  QOR::ResultType* result) {
  if (kernel_->EntityIsValid(entity)) {
    return CacheForQuestion(*this)->EntityGetChamferUnders(
        entity, unders, options ? *options : GetDefaultEntityIdentifyChamfersOptions(), result);
  }
  if (result) *result = QOR::ResultTypeNotFound;
  if (unders) unders->clear();
  return 0;
}

int Interaction::EntityGetChamferUnders(int entity, std::vector<int>* unders,
                                        const EntityIdentifyChamfersOptions* options, QOR::ResultType* result) {
  return AskChamferUnders(entity, unders, options, result);
}

int Interaction::EntityGetChamferUnders(int entity, TagGroups* undersBySide,
                                        const EntityIdentifyChamfersOptions* options, QOR::ResultType* result) {
  return AskChamferUnders(entity, undersBySide, options, result);
}

// Faces can, and edges of drawings.
bool Interaction::CanBeChamfer(int entity, QOR::ResultType* result) {
  if (kernel_->EntityIsFace(entity)) return true;
  if (result && !kernel_->EntityIsValid(entity)) *result = QOR::ResultTypeFailed;
  return EntityIsProfileOrSketchEdge(entity);
}

bool Interaction::EntityIsChamfer(int entity, QOR::ResultType* result) {
  return CanBeChamfer(entity, result) &&
         CacheForQuestion(*this)->EntityIsChamfer(entity, GetDefaultEntityIdentifyChamfersOptions(), result);
}

bool Interaction::EntityIsChamfer(const std::vector<int>& entities, std::vector<int>& chamfers,
                                  QOR::ResultType* result) {
  return std::ranges::all_of(entities, [&](int entity) { return CanBeChamfer(entity, result); }) &&
         CacheForQuestion(*this)->EntityIsChamfer(entities, GetDefaultEntityIdentifyChamfersOptions(), chamfers,
                                                  result);
}

bool Interaction::FaceIsChamfer(int face, QOR::ResultType* result) {
  if (kernel_->EntityIsFace(face)) return EntityIsChamfer(face, result);
  if (result) *result = QOR::ResultTypeFailed;
  return false;
}

bool Interaction::FaceIsChamferUnder(int face, QOR::ResultType* result) {
  if (kernel_->EntityIsFace(face)) {
    return CacheForQuestion(*this)->EntityIsChamferUnder(face, GetDefaultEntityIdentifyChamfersOptions(), result);
  }
  if (result) *result = QOR::ResultTypeFailed;
  return false;
}

int Interaction::FaceIdentifyBlendsForAPI(const KYMIdentifyBlendsOptions* options, const std::vector<int>& faces,
                                          QOR::BlendIdentifyType type, BlendChainDataUnit* chain,
                                          std::vector<int>* blends, QOR::ResultType* result) {
  const KYMIdentifyBlendsOptions used = options ? *options : GetDefaultFaceIdentifyBlendsOptions();
  // Whoever keeps a cache looks after its labels.
  const bool labelsNotches =
      !GetModelDataCache() && used.blendRecognitionMethod == QOR::BlendRecognitionMethodInferConsumedUnders;
  const CacheForQuestion cache(*this);
  if (!labelsNotches) return cache->FaceIdentifyBlends(used, faces, type, chain, blends, nullptr, result);

  // What notches are labelled with ends with the call.
  PartitionMarks marks(*kernel_);
  for (const int face : faces) marks.Mark(kernel_->EntityGetPartition(face));
  TemporaryNotchBlendLabelManager labels(*this);
  cache->SetTemporaryNotchBlendLabelManager(&labels);
  const int count = cache->FaceIdentifyBlends(used, faces, type, chain, blends, nullptr, result);
  if (chain) SetTemporaryNotchBlendUnders(labels, *chain);
  cache->SetTemporaryNotchBlendLabelManager(nullptr);
  labels.ClearWithoutDeleting();
  if (!marks.GoBack() && result) *result = QOR::ResultTypeFailed;
  return count;
}

bool Interaction::BlendIsSharp(int blend) { return kernel_->EntityIsEdge(blend) && KYMUtils::IsBlendSharp(blend); }

int Interaction::BlendsAreSharp(const std::vector<int>& blends, std::vector<bool>& areSharp) {
  areSharp.clear();
  for (const int blend : blends) areSharp.push_back(BlendIsSharp(blend));
  return static_cast<int>(std::ranges::count(areSharp, true));
}

bool Interaction::AreFacesNotchBlendAndConstructionUnder(int a, int b, int* blend) {
  const QORBody bodyOfA = QORBody::QORBodyOfEntity(a);
  const QORBody bodyOfB = QORBody::QORBodyOfEntity(b);
  // A notch blend rests on a face that only a construction body has.
  const auto restsOn = [this](int face, const QORBody& body, int under, const QORBody& construction) {
    std::vector<int> unders;
    return construction.GetMainBody(GetInterfaceVersion()) == body &&
           EntityGetBlendUndersWithMutuallyDependent(face, unders) && std::ranges::find(unders, under) != unders.end();
  };
  int found = 0;
  if (bodyOfA.IsNotNull() && bodyOfB.IsNotNull() && bodyOfA != bodyOfB) {
    if (bodyOfB.IsSheetBody()) {
      found = restsOn(a, bodyOfA, b, bodyOfB) ? a : 0;
    } else if (bodyOfA.IsSheetBody()) {
      found = restsOn(b, bodyOfB, a, bodyOfA) ? b : 0;
    }
  }
  if (blend) *blend = found;
  return found != 0;
}

// Offsets, plates and features: the toolkit answers only what no cache is there for.

bool Interaction::FaceGetCoiControlFaces(int face, std::vector<int>& faces) {
  if (modelDataCache_) return modelDataCache_->FaceGetCoiControlFaces(face, faces);
  if (!kernel_->EntityIsFace(face)) return false;
  faces = KYMUtils::AskCoincidentFaces(GetInterfaceVersion(), face);
  return !faces.empty();
}

bool Interaction::FaceGetOffsetData(int face, std::vector<QOROffsetData>& offsets) {
  if (modelDataCache_) return modelDataCache_->FaceGetOffsetData(face, offsets);
  std::vector<KYMOffsetData> found;
  QOR::ResultType result = QOR::ResultTypeFailed;
  if (kernel_->EntityIsFace(face)) found = KYMUtils::GetFaceOffsetData(GetInterfaceVersion(), face, &result);
  if (result != QOR::ResultTypeSuccess) return false;
  offsets.clear();
  for (const KYMOffsetData& offset : found) offsets.emplace_back(offset);
  return true;
}

bool Interaction::FaceGetOpposedOffsetData(int face, QOROffsetData& offset) {
  if (modelDataCache_) return modelDataCache_->FaceGetOpposedOffsetData(face, offset);
  KYMOffsetData found;
  if (!kernel_->EntityIsFace(face) ||
      !KYMUtils::FindOffsetRelation(GetInterfaceVersion(), face, KYM::Alignment::Opposed, found)) {
    return false;
  }
  offset = QOROffsetData(found);
  return true;
}

bool Interaction::FaceGetOffsetFaces(int face, std::vector<int>& ownSide, std::vector<int>& otherSide) {
  if (modelDataCache_) return modelDataCache_->FaceGetOffsetFaces(face, ownSide, otherSide);
  return kernel_->EntityIsFace(face) && KYMUtils::FindOffsetFaces(GetInterfaceVersion(), face, &ownSide, &otherSide);
}

bool Interaction::FaceIsInOffset(int face) {
  if (modelDataCache_) return modelDataCache_->FaceIsInOffset(face);
  return kernel_->EntityIsFace(face) && KYMUtils::FindOffsetFaces(GetInterfaceVersion(), face, nullptr, nullptr);
}

int Interaction::FaceGetPlate(int face) {
  if (modelDataCache_) return modelDataCache_->FaceGetPlate(face);
  return kernel_->EntityIsFace(face) ? KYMUtils::AskFacePlate(GetInterfaceVersion(), face) : 0;
}

bool Interaction::FaceIsLayerFace(int face) {
  if (modelDataCache_) return modelDataCache_->FaceIsLayerFace(face);
  return kernel_->EntityIsFace(face) && KYMUtils::IsLayerFace(GetInterfaceVersion(), face);
}

bool Interaction::FaceIsThicknessFace(int face) {
  if (modelDataCache_) return modelDataCache_->FaceIsThicknessFace(face);
  return kernel_->EntityIsFace(face) && KYMUtils::IsBorderFace(GetInterfaceVersion(), face);
}

bool Interaction::FaceIsWrapCutFace(int face, std::vector<WrapCut*>& wrapCuts) const {
  wrapCuts.clear();
  for (WrapCut* const wrapCut : GetWrapCuts()) {
    std::vector<int> faces;
    wrapCut->GetCutFaces(faces);
    if (std::ranges::find(faces, face) != faces.end()) wrapCuts.push_back(wrapCut);
  }
  return !wrapCuts.empty();
}

int Interaction::TopolGetFeature(int topology) {
  if (modelDataCache_) return modelDataCache_->TopolGetFeature(topology);
  std::vector<int> features;
  KYMUtils::AskTopolFeatures(GetInterfaceVersion(), topology, *GetFeatureMultipleBodyParameters(topology), features);
  return features.empty() ? 0 : features.front();
}

int Interaction::TopolGetFeatureOfType(int topology, int type) {
  std::vector<int> features;
  KYMUtils::AskTopolFeaturesOfType(GetInterfaceVersion(), topology, type, *GetFeatureMultipleBodyParameters(topology),
                                   features);
  return features.empty() ? 0 : features.front();
}

int Interaction::TopolGetComplexFeature(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolGetComplexFeature(topology)
                         : TopolGetFeatureOfType(topology, KYM::FeatureType::Complex);
}

int Interaction::TopolGetRigidFeature(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolGetRigidFeature(topology)
                         : TopolGetFeatureOfType(topology, KYM::FeatureType::Rigid);
}

bool Interaction::TopolHasFeature(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolHasFeature(topology)
                         : KYMUtils::TopolHasUnfilteredFeature(topology, *GetFeatureMultipleBodyParameters(topology));
}

bool Interaction::TopolHasComplexFeature(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolHasComplexFeature(topology)
                         : KYMUtils::TopolHasFeatureOfType(GetInterfaceVersion(), topology, KYM::FeatureType::Complex);
}

bool Interaction::TopolHasRigidFeature(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolHasRigidFeature(topology)
                         : KYMUtils::TopolHasFeatureOfType(GetInterfaceVersion(), topology, KYM::FeatureType::Rigid);
}

bool Interaction::TopolHasNonVariationalComplexFeature(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolHasNonVariationalComplexFeature(topology)
                         : KYMUtils::TopolHasNonVariationalComplexFeature(GetInterfaceVersion(), topology);
}

bool Interaction::TopolHasAssociatedNonVariationalComplexFeature(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolHasAssociatedNonVariationalComplexFeature(topology)
                         : KYMUtils::EntityHasNonVariationalComplexFeature(GetInterfaceVersion(), topology);
}

bool Interaction::TopolIsRemainVariational(int topology) {
  return modelDataCache_ ? modelDataCache_->TopolIsRemainVariational(topology)
                         : KYMUtils::TopolIsRemainVariational(GetInterfaceVersion(), topology,
                                                              *GetFeatureMultipleBodyParameters(topology));
}

// Lists of dependent features are the toolkit's; whether there is any, a cache may know.

bool Interaction::EntityGetDependentComplexFeatures(int entity, std::vector<int>& features) {
  if (!EntityHasDependentComplexFeature(entity)) return false;
  features = KYMUtils::AskDependentFeaturesOfType(GetInterfaceVersion(), entity, KYM::FeatureType::Complex,
                                                  *GetFeatureMultipleBodyParameters(entity));
  return true;
}

bool Interaction::EntityGetDependentComplexFeaturesRecursively(int entity, std::vector<int>& features) {
  if (!EntityHasDependentComplexFeature(entity)) return false;
  features = KYMUtils::CollectDependentFeaturesOfTypeTransitively(
      GetInterfaceVersion(), entity, KYM::FeatureType::Complex, *GetFeatureMultipleBodyParameters(entity));
  return true;
}

bool Interaction::EntityGetDependentFeatures(int entity, std::vector<int>& features) {
  if (!EntityHasDependentFeature(entity)) return false;
  KYMUtils::AskDependentFeatures(GetInterfaceVersion(), entity, *GetFeatureMultipleBodyParameters(entity), features);
  return true;
}

bool Interaction::EntityGetDependentFeaturesRecursively(int entity, std::vector<int>& features) {
  if (!EntityHasDependentFeature(entity)) return false;
  KYMUtils::CollectDependentFeaturesTransitively(GetInterfaceVersion(), entity,
                                                 *GetFeatureMultipleBodyParameters(entity), features);
  return true;
}

bool Interaction::EntityGetDependentRigidFeatures(int entity, std::vector<int>& features) {
  if (modelDataCache_ && !modelDataCache_->EntityHasDependentRigidFeature(entity)) return false;
  features = KYMUtils::AskDependentFeaturesOfType(GetInterfaceVersion(), entity, KYM::FeatureType::Rigid,
                                                  *GetFeatureMultipleBodyParameters(entity));
  return !features.empty();
}

bool Interaction::EntityIsEdgeOfLoop(int entity) {
  if (GetLoops().empty()) return false;
  std::vector<int> edges;
  if (kernel_->EntityIsEdge(entity)) edges = {entity};
  if (kernel_->EntityIsVertex(entity)) edges = kernel_->VertexGetOrientedEdges(entity);
  return std::ranges::any_of(edges, [this](int edge) {
    const Reference* const reference = FindInReferenceMap(edge, nullptr);
    return reference && reference->GetOwningLoop();
  });
}

bool Interaction::AreFacesRigid(const std::vector<int>& faces) {
  return !faces.empty() && (KYMUtils::TopolsShareRigidFeature(GetInterfaceVersion(), faces,
                                                              *GetFeatureMultipleBodyParameters(faces.front())) ||
                            AreEntitiesInSameRigidOccurrence(faces));
}

bool Interaction::AreRelationsSatisfied() const {
  return std::ranges::all_of(GetRelations(), &Relation::IsGeometricallySatisfied);
}

}  // namespace VOVERAD019
