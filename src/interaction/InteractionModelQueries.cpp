/*
 * Answers questions about blends, chamfers, wrap cuts, loops and dependent features, combining the
 * toolkit with what the interaction itself holds. Recognition goes through Model(), so that a
 * cache can serve it, with options built from the interaction's current settings. The dependent
 * feature queries first ask the cache whether there is anything to find, and only then have the
 * toolkit list it. FaceIdentifyBlendsForAPI differs in that it may change the model for the length
 * of the call and must then roll it back.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureOptions.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendDataUnit.h"
#include "features/blends/TemporaryNotchBlendLabelManager.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "sheetmetal/WrapCut.h"

namespace VOVERAD019 {
namespace {

// The host never sees faces that end with the call.
void SetTemporaryNotchBlendUnders(const TemporaryNotchBlendLabelManager& labels, BlendChainDataUnit& chains) {
  // Gathered first and applied afterwards, because SetUnderMissing changes the chains that the
  // loops are walking through.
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

KYMIdentifyBlendsOptions InteractionBase::GetDefaultFaceIdentifyBlendsOptions() const {
  return {.version = GetInterfaceVersion(),
          .tolerance = GetModellingTolerance(),
          .includeMutuallyDependentBlends = GetIncludeMutuallyDependentBlends(),
          .useRadiusRatioForMutualDependency = true};
}

EntityIdentifyChamfersOptions InteractionBase::GetDefaultEntityIdentifyChamfersOptions() const {
  // One setting switches both the edge based and the face based search for geometric chamfers.
  const bool findsChamfers = geometricFindOptions_->GetFindGeometricChamfers();
  return {.version = GetInterfaceVersion(),
          .tolerance = GetModellingTolerance(),
          .findGeometricEdgeChamfers = findsChamfers,
          .findGeometricChamfers = findsChamfers,
          .identifyLabelledChamfers = configureOptions_->GetIdentifyLabelledChamfers(),
          .minimumUnderRatio = geometricFindOptions_->GetFindGeometricChamfersMinUnderRatio()};
}

EntityIdentifyChamfersOptions InteractionBase::GetOptionsForChamfersOfTapers() const {
  EntityIdentifyChamfersOptions options = GetDefaultEntityIdentifyChamfersOptions();
  // Switched on whatever the find options say, while the search for edge chamfers keeps following
  // them.
  options.findGeometricChamfers = options.takesTwoSizes = true;
  return options;
}

bool InteractionBase::IsChamferOfTaper(int face) {
  return Model()->EntityIsChamfer(face, GetOptionsForChamfersOfTapers(), nullptr);
}

// Null options stand for the defaults. The chain, blends and result arguments are optional too,
// though a failed rollback can only be reported through result.
int Interaction::FaceIdentifyBlendsForAPI(const KYMIdentifyBlendsOptions* options, const std::vector<int>& faces,
                                          QOR::BlendIdentifyType type, BlendChainDataUnit* chain,
                                          std::vector<int>* blends, QOR::ResultType* result) {
  const KYMIdentifyBlendsOptions used = options ? *options : GetDefaultFaceIdentifyBlendsOptions();
  // Whoever keeps a cache looks after its labels.
  const bool labelsNotches =
      !GetModelDataCache() && used.blendRecognitionMethod == QOR::BlendRecognitionMethodInferConsumedUnders;
  const ModelQuestion cache = Model();
  if (!labelsNotches) return cache->FaceIdentifyBlends(used, faces, type, chain, blends, nullptr, result);

  // What notches are labelled with ends with the call.
  PartitionMarks marks(*kernel_);
  // Every partition that holds one of the faces is marked before labelling starts, so that GoBack
  // can undo what is done to it.
  for (const int face : faces) marks.Mark(kernel_->EntityGetPartition(face));
  TemporaryNotchBlendLabelManager labels(*this);
  cache->SetTemporaryNotchBlendLabelManager(&labels);
  const int count = cache->FaceIdentifyBlends(used, faces, type, chain, blends, nullptr, result);
  // Must run while the labels are still filled, since they tell which bodies are temporary.
  if (chain) SetTemporaryNotchBlendUnders(labels, *chain);
  // The cache outlives the local label manager and must not keep a pointer to it.
  cache->SetTemporaryNotchBlendLabelManager(nullptr);
  // Only forgets the labelled bodies; the rollback that follows takes them away, so deleting them
  // here would be done twice.
  labels.ClearWithoutDeleting();
  if (!marks.GoBack() && result) *result = QOR::ResultTypeFailed;
  return count;
}

// The toolkit is asked only about edges; a blend that is a face is never sharp.
bool InteractionBase::BlendIsSharp(int blend) { return kernel_->EntityIsEdge(blend) && KYMUtils::IsBlendSharp(blend); }

// The flags line up with the blends by position, and the number of sharp ones is returned: sharp,
// not sharp, sharp gives true, false, true and 2.
int InteractionBase::BlendsAreSharp(const std::vector<int>& blends, std::vector<bool>& areSharp) {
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
           Model()->EntityGetBlendUndersWithMutuallyDependent(face, unders) &&
           std::ranges::find(unders, under) != unders.end();
  };
  int found = 0;
  if (bodyOfA.IsNotNull() && bodyOfB.IsNotNull() && bodyOfA != bodyOfB) {
    // The sheet body is taken as the construction and the other face as the blend. If both bodies
    // are sheets, only b is tried as the under.
    if (bodyOfB.IsSheetBody()) {
      found = restsOn(a, bodyOfA, b, bodyOfB) ? a : 0;
    } else if (bodyOfA.IsSheetBody()) {
      found = restsOn(b, bodyOfB, a, bodyOfA) ? b : 0;
    }
  }
  // Written on failure as well, as 0, so the caller never keeps an old tag.
  if (blend) *blend = found;
  return found != 0;
}

// Does not stop at the first match, as several wrap cuts can share a face and all of them are
// returned.
bool Interaction::FaceIsWrapCutFace(int face, std::vector<WrapCut*>& wrapCuts) const {
  wrapCuts.clear();
  for (WrapCut* const wrapCut : GetWrapCuts()) {
    std::vector<int> faces;
    wrapCut->GetCutFaces(faces);
    if (std::ranges::find(faces, face) != faces.end()) wrapCuts.push_back(wrapCut);
  }
  return !wrapCuts.empty();
}

// Lists of dependent features are the toolkit's; whether there is any, a cache may know.

bool InteractionBase::EntityGetDependentComplexFeatures(int entity, std::vector<int>& features) {
  if (!Model()->EntityHasDependentComplexFeature(entity)) return false;
  features = KYMUtils::AskDependentFeaturesOfType(GetInterfaceVersion(), entity, KYM::FeatureType::Complex,
                                                  *GetFeatureMultipleBodyParameters(entity));
  return true;
}

bool InteractionBase::EntityGetDependentFeatures(int entity, std::vector<int>& features) {
  if (!Model()->EntityHasDependentFeature(entity)) return false;
  KYMUtils::AskDependentFeatures(GetInterfaceVersion(), entity, *GetFeatureMultipleBodyParameters(entity), features);
  return true;
}

bool InteractionBase::EntityGetDependentRigidFeatures(int entity, std::vector<int>& features) {
  if (!Model()->EntityHasDependentRigidFeature(entity)) return false;
  features = KYMUtils::AskDependentFeaturesOfType(GetInterfaceVersion(), entity, KYM::FeatureType::Rigid,
                                                  *GetFeatureMultipleBodyParameters(entity));
  // Unlike the complex query, this goes by the list itself, so a positive answer from the cache
  // with nothing listed still gives false.
  return !features.empty();
}

bool Interaction::EntityIsEdgeOfLoop(int entity) {
  if (GetLoops().empty()) return false;
  std::vector<int> edges;
  // An edge stands for itself and a vertex for the edges that meet there, one of which is enough.
  // For other entities the list stays empty and the answer is false.
  if (kernel_->EntityIsEdge(entity)) edges = {entity};
  if (kernel_->EntityIsVertex(entity)) edges = kernel_->VertexGetOrientedEdges(entity);
  return std::ranges::any_of(edges, [this](int edge) {
    const Reference* const reference = FindInReferenceMap(edge, nullptr);
    return reference && reference->GetOwningLoop();
  });
}

bool Interaction::AreFacesRigid(const std::vector<int>& faces) {
  // The test for an empty list protects the use of front() behind it. Faces are rigid through a
  // shared rigid feature or through a common occurrence of a rigid pattern.
  return !faces.empty() && (KYMUtils::TopolsShareRigidFeature(GetInterfaceVersion(), faces,
                                                              *GetFeatureMultipleBodyParameters(faces.front())) ||
                            AreEntitiesInSameRigidOccurrence(faces));
}

bool Interaction::AreRelationsSatisfied() const {
  return std::ranges::all_of(GetRelations(), [](Relation* relation) {
    bool isSatisfied = false;
    // A relation that cannot tell whether it is satisfied does not count against the result; only
    // a definite no does. Without relations the answer is true.
    return !relation->IsSatisfied(isSatisfied) || isSatisfied;
  });
}

// Follows dependents of dependents as well, where EntityGetDependentFeatures leaves the depth to a
// single toolkit query.
bool InteractionBase::EntityGetDependentFeaturesRecursively(int entity, std::vector<int>& features) {
  if (!Model()->EntityHasDependentFeature(entity)) return false;
  KYMUtils::CollectDependentFeaturesTransitively(GetInterfaceVersion(), entity,
                                                 *GetFeatureMultipleBodyParameters(entity), features);
  return true;
}

bool InteractionBase::EntityGetDependentComplexFeaturesRecursively(int entity, std::vector<int>& features) {
  if (!Model()->EntityHasDependentComplexFeature(entity)) return false;
  features = KYMUtils::CollectDependentFeaturesOfTypeTransitively(
      GetInterfaceVersion(), entity, KYM::FeatureType::Complex, *GetFeatureMultipleBodyParameters(entity));
  return true;
}

}  // namespace VOVERAD019
