// What propagation, solver and finders ask of a configure while it runs.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/RelationFinder.h"
#include "relations/Rule.h"

namespace VOVERAD019 {

// Purity.

bool ConfigureManager::IsReblendPure(int face, double* radius) { return IsReblendFacePure(face, radius, false); }

// With countFound false the terms match those that IsPureCached stores, so repeated questions are
// cheap. With true, each face is examined again, because what has been found grows during the run.
bool ConfigureManager::IsReblendFacePure(int face, double* radius, bool countFound) {
  return IsReblend(face, radius) && IsPureIncludingOffsetAndCoincidentFaces(face, nullptr, {.countFound = countFound});
}

// The faces offset to or coincident with the chamfer count as well, and the first impure one among
// them settles the answer.
bool ConfigureManager::IsChamferPure(int face) {
  return BaseOf(interaction_)->Model()->EntityIsChamfer(face) &&
         IsPureIncludingOffsetAndCoincidentFaces(face, nullptr, {});
}

// Asks just which objects use the entities, not the features, blends or plates that
// IsPureQOREntity also weighs. The entities are expected to be faces, and the plate argument plays
// no part.
bool ConfigureManager::AreEntitiesAndBoundariesPure(int, const std::vector<int>& entities) {
  std::set<int> seen;
  const auto isPure = [&](int entity) { return IsPureQOREntityObjectCheck(entity, false, nullptr, false); };
  return std::ranges::all_of(entities, [&](int entity) {
    // An edge shared by two faces is checked with the first of them and skipped with the second.
    // That is sound because a failure would already have ended the whole search.
    return isPure(entity) && std::ranges::all_of(BaseOf(interaction_)->GetBXUtils().FaceGetEdgesAndVertices(entity),
                                                 [&](int part) { return !seen.insert(part).second || isPure(part); });
  });
}

bool ConfigureManager::IsFirstEntityListOnlyPure(int plate, const std::vector<int>& first,
                                                 const std::vector<int>& second) {
  // The second list is asked first and must be impure. If both are pure the answer is false, and
  // so it is for an empty second list, which counts as pure.
  return !AreEntitiesAndBoundariesPure(plate, second) && AreEntitiesAndBoundariesPure(plate, first);
}

bool ConfigureManager::AreAllEntitiesPure(const Pairs&) { return false; }

bool ConfigureManager::IsVirtualVertexPure(VirtualVertex* virtualVertex, bool countFound) {
  // A virtual vertex that was not created in this run is pure only when relaxed. For a created
  // one, countFound decides whether having been found makes it impure.
  if (!IsVirtualVertexCreated(virtualVertex)) return IsVirtualVertexRelaxed(virtualVertex);
  return !countFound || !BaseOf(interaction_)->GetRelationFinder().IsFoundVirtualVertex(virtualVertex);
}

bool ConfigureManager::IsEntityForcedImpure(int entity) {
  // These entities are impure whatever holds them, so IsPureQOREntity asks this before it looks at
  // references.
  return selectedEntities_.contains(entity) || eyesThatStay_.contains(entity) ||
         operationsManager_->GetAdaptiveLiftPotentialTippingFaces().contains({entity, nullptr});
}

// Relations and rules.

bool ConfigureManager::IsFixedOrFreeOfDoNotMoveRules(int entity) {
  // A fixed entity passes at once, whatever rules it carries.
  if (fixedReferences_.IsFixed({entity, nullptr})) return true;
  const bool isModelling = IsEntityInModellingPart(entity);
  return std::ranges::none_of(Reference::FindInteractionReferences(interaction_, entity), [&](const auto* reference) {
    // References in an instance count only if the entity is in the modelling part. An entity
    // without references is free of such rules.
    return (isModelling || !reference->GetInstance()) &&
           std::ranges::any_of(reference->GetRules(),
                               [](const Rule* rule) { return rule->GetRuleType() == QOR::RuleTypeDoNotMove; });
  });
}

// Rigid features.

bool ConfigureManager::CanDefineRPFUnderRigidityForFacePair(const std::pair<int, int>& faces) {
  // Both orders are tried because the roles differ: the face taken as the under has to be planar,
  // the other need not be.
  return CanFeatureHoldFaceToUnder(faces.first, faces.second) || CanFeatureHoldFaceToUnder(faces.second, faces.first);
}

// Through a feature that rests on the under and has the face, or whose other under is a layer of the same plate.
bool ConfigureManager::CanFeatureHoldFaceToUnder(int under, int face) {
  if (BaseOf(interaction_)->GetBXUtils().TopolGetGeometryClass(under) != EntityClass::Plane) return false;
  // The given under comes first, followed by the other layers of its plate. For under 11 on a
  // plate with layers 11 and 12, the list is 11, 12.
  std::vector<int> unders = {under};
  if (BaseOf(interaction_)->Model()->FaceIsLayerFace(under)) {
    std::ranges::copy_if(KYMUtils::AskPlateLayerFaces(GetVersion(), BaseOf(interaction_)->Model()->FaceGetPlate(under)),
                         std::back_inserter(unders), [&](int layer) { return layer != under; });
  }
  // Taken once for the given under and used again for the other layers.
  FeatureMultipleBodyParameters& parameters = *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(under);
  return std::ranges::any_of(unders, [&](int each) {
    std::vector<int> features;
    KYMUtils::FindFeaturesLinkingTopols(GetVersion(), each, face, parameters, &features);
    return std::ranges::any_of(features, [&](int feature) {
      // A feature that links the two faces is not enough: this configure must have processed it,
      // and it must qualify for the layer it was found from.
      return processedRigidFeatures_.contains(feature) && CanDefineRPFUnderRigidity(each, feature, true, false);
    });
  });
}

void ConfigureManager::RemoveRPFDependenciesToFace(int face, std::vector<int>& faces) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  // For anything but a face the list is left untouched, including any zeros in it.
  if (!kernel.EntityIsFace(face)) return;
  const auto getFeatures = [&](int each) {
    std::vector<int> features;
    const bool isPlanar = kernel.TopolGetGeometryClass(each) == EntityClass::Plane;
    if (isPlanar) BaseOf(interaction_)->EntityGetDependentRigidFeatures(each, features);
    // A face without a rigid feature gives 0, which must stay out of the set, or any two such
    // faces would seem to share a feature.
    if (const int feature = BaseOf(interaction_)->Model()->TopolGetRigidFeature(each)) features.push_back(feature);
    return std::set<int>(features.begin(), features.end());
  };
  const std::set<int> own = getFeatures(face);
  std::erase_if(faces, [&](int other) {
    // Zeros and the face itself are dropped in any case. If the face has features 3 and 4, another
    // face with 4 and 8 goes too, while one with just 8 stays.
    if (other == 0 || other == face) return true;
    return !own.empty() && kernel.EntityIsFace(other) &&
           std::ranges::any_of(getFeatures(other), [&](int feature) { return own.contains(feature); });
  });
}

void ConfigureManager::CollectPatternRedundantData(const std::vector<Pattern*>& patterns) {
  for (Pattern* const pattern : patterns) {
    // The patterns write into the same three members, and nothing is cleared here between them or
    // before the first.
    pattern->InsertRedundantData(0, redundantRuleFaces_, impliedNCSRPFs_, redundantPositions_);
  }
}

}  // namespace VOVERAD019
