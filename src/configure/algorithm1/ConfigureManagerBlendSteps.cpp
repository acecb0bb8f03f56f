/*
 * Collects what a configure step needs to know about blends while it walks from entity to entity.
 * A face found to be a reblend is widened to its chain, and each blend there is either handed to
 * the staged radius operations, if selected, or recorded as found data with its filtered unders.
 * Both ways queue unders in walk.next, so the walk goes on from them, and may mark them in
 * walk.reached. Two sets of processed faces, one for chains and one for single blends, keep later
 * visits from repeating the work.
 */
#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationKinds.h"
#include "relations/ResizedBlends.h"

namespace VOVERAD019 {

// A blend does not move with what it joins: it is made again from its unders, and its whole chain with it.
void ConfigureManager::AddBlendChainData(const Walk& walk, const RefDefPair& pair, bool repeat) {
  const int face = pair.entity;
  // The face is noted even if it proves to be no reblend. With repeat set, a known face goes
  // through again, but the second set still skips blends that already have their data.
  if (!processedReblendFaces_.insert(face) && !repeat) return;
  double radius = 0;
  if (!IsReblend(face, &radius)) return;

  std::vector<int> chain;
  std::vector<bool> areSharp;
  BaseOf(interaction_)->Model()->EntityGetBlendExcChainWithMutuallyDependent(face, chain);
  BaseOf(interaction_)->BlendsAreSharp(chain, areSharp);
  connections_->AddReblendChain(ReblendChain(chain, areSharp, radius));
  // Marking the whole chain makes a later visit through another of its blends stop at the first
  // check, so the chain is not added to the connections twice.
  processedReblendFaces_.insert(chain.begin(), chain.end());
  AddSingleReblendData(walk, face, chain, radius);
}

void ConfigureManager::AddSingleReblendData(const Walk& walk, int startFace, const std::vector<int>& chain,
                                            double radius) {
  for (const int blend : chain) {
    if (processedReblendDataFaces_.contains(blend)) continue;
    const bool isSelected = reblendFaces_.contains(blend);
    const bool isPure = IsPureQOREntity(blend, {.countFound = walk.countFound, .countBoundary = false});
    // A pure blend that is unselected and no initial seed is passed over unless it is held where
    // it begins; a pure selected one is passed over in either case. Neither is noted as processed,
    // so a later walk with other counts can still take it up.
    const bool onlyFollows = isPure && (isSelected || !IsInitialSeedEntity(blend));
    if (onlyFollows && (isSelected || !IsBlendHeldWhereItBegins(blend))) continue;

    // Noted before the attempt, so a blend for which AddReblendData returns false is not tried
    // again.
    processedReblendDataFaces_.insert(blend);
    if (isSelected)
      FollowSelectedBlend(walk, blend);
    else if (!AddReblendData(walk, blend, radius))
      continue;
    if (!onlyFollows) MarkReached(blend, nullptr, walk.reached);
    if (blend != startFace) AddEntityRefDefPairs({blend}, walk.next, true);
  }
}

// Where the change of its radius is governed, or what is told of its beginning moves them, the unders count as reached;
// else they are only looked at.
void ConfigureManager::FollowBlendUnders(const Walk& walk, int blend, const std::vector<int>& unders,
                                         const std::set<int>& excluded) {
  QOR::BlendRadiusChangeBehaviourType type{};
  const bool areReached =
      (IsPartOfBlendRadiusChangeControl(blend, &type) && type != QOR::BlendRadiusChangeBehaviourTypeNone) ||
      IsBlendHeldWhereItBegins(blend);
  for (const int under : unders) {
    // An excluded under is not queued, yet it is still marked as reached below when the others
    // are.
    if (!excluded.contains(under)) AddEntityRefDefPairs({under}, walk.next, true);
    if (areReached) MarkReached(under, nullptr, walk.reached);
  }
}

// Whether one that gets another radius is found to be alike. The walk may come here before it has looked there.
bool ConfigureManager::IsLikeResized(int blend) {
  if (GetResizedBlends().empty()) return false;
  const std::vector<int> alike = FindAlikeEntities(blend).value_or(std::vector<int>());
  return std::ranges::any_of(alike, [this](int other) { return GetResizedBlends().contains(other); });
}

// Returns false if the blend is being replaced or no unders are left after filtering; the caller
// then neither marks it as reached nor queues it.
bool ConfigureManager::AddReblendData(const Walk& walk, int blend, double radius) {
  if (IsBeingReplaced(blend)) return false;
  std::vector<int> unders;
  std::set<int> excluded;
  BaseOf(interaction_)->Model()->EntityGetBlendUnders(blend, unders);
  FilterReblendUnders(blend, IsInitialSeedEntity(blend), unders, excluded);
  if (unders.empty()) return false;

  FollowBlendUnders(walk, blend, unders, excluded);
  // Zero means that no such blend was found. Otherwise the faces beside both blends are held
  // fixed, and each is also recorded as found data.
  if (const int across = FindResizedBlendAcross(*this, blend)) {
    for (const int face : FindFacesBesideBoth(*this, blend, across)) {
      AddFixedReference({face});
      foundData_->AddData({.type = ConfigureFoundDataType::FixedEntity, .foundLevel = walk.level, .entity = face});
    }
  }
  // The unders stored here include the excluded ones, which were only kept out of the walk. The
  // last value lets the radius change only if the blend is able to and is not like a resized one.
  foundData_->AddData({.type = ConfigureFoundDataType::Reblend,
                       .foundLevel = walk.level,
                       .reblend = {blend, unders, radius, IsAbleToChangeRadius(blend) && !IsLikeResized(blend)}});
  if (IsSizeLeftToAlike(blend)) {
    ConfigureRule rule(QOR::RuleTypeKeepRadius, {{blend, nullptr}});
    rule.isExternallyVisible = false;
    AddFoundRule(rule);
  }
  for (const std::vector<int>& sides : FindSidesThatStay(*this, blend, unders)) KeepInPlace(sides);
  return true;
}

// The staged operation gives it another radius, and says which unders make room for that.
void ConfigureManager::FollowSelectedBlend(const Walk& walk, int blend) {
  for (BlendRadiusOperation* const operation : operationsManager_->GetOperationsOf<BlendRadiusOperation>()) {
    const BlendRadiusOperation::Unders unders = operation->AddBlendToSolver(*solver_, blend);
    for (const int under : unders.fixed) fixedReferences_.AddFixedByConfigure({under});
    FollowBlendUnders(walk, blend, unders.all, {});
  }
  // Patterned copies count as done with the selected blend, so the chain loop skips them and they
  // get no data of their own.
  for (const int copy : GetPatternedFacesOfEntity(blend))
    if (IsReblend(copy)) processedReblendDataFaces_.insert(copy);
}

// Takes out the unders that follow the blend anyway. The excluded ones stay, but need not be looked at.
void ConfigureManager::FilterReblendUnders(int blend, bool isInitialSeed, std::vector<int>& unders,
                                           std::set<int>& excluded) {
  std::vector<std::pair<int, int>> dependentFaces;
  std::vector<int> features;
  RemoveRPFFaces(blend, unders, dependentFaces, features);
  // Say unders holds 11, 12 and 13, and 11 and 12 are dependent. If only the feature of 11 is
  // processed as rigid and can define it, 11 is erased and 12 goes to excluded, leaving 12 and 13
  // in unders but only 13 to be queued.
  for (const auto& [under, feature] : dependentFaces) {
    if (unders.empty()) return;
    if (processedRigidFeatures_.contains(feature) && CanDefineRPFUnderRigidity(under, feature, true, false))
      std::erase(unders, under);
    else
      excluded.insert(under);
  }
  if (unders.empty()) return;

  std::set<int> featurePlates;
  for (const int feature : features) {
    std::vector<int> featureUnders;
    KYMUtils::AskFeatureUnders(feature, *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(features.front()),
                               featureUnders);
    for (const int under : featureUnders)
      if (BaseOf(interaction_)->Model()->FaceIsLayerFace(under))
        featurePlates.insert(BaseOf(interaction_)->Model()->FaceGetPlate(under));
  }
  std::erase_if(unders, [&](int under) {
    // This test comes first, so an under in the same body level set as a seed blend is dropped
    // altogether, even if it also lies on a feature plate.
    if (isInitialSeed && operationsManager_->AreInSameBodyLevelSet(under, blend)) return true;
    if (!featurePlates.empty() && BaseOf(interaction_)->Model()->FaceIsLayerFace(under) &&
        featurePlates.contains(BaseOf(interaction_)->Model()->FaceGetPlate(under))) {
      excluded.insert(under);
    }
    return false;
  });
}

// The entity itself is left out, but a copy can appear more than once if several references or
// patterns lead to it.
std::vector<int> ConfigureManager::GetPatternedFacesOfEntity(int entity) {
  std::vector<int> faces;
  if (BaseOf(interaction_)->GetPatterns().empty()) return faces;
  for (const Reference* const reference : Reference::FindInteractionReferences(interaction_, entity)) {
    for (const Pattern* const pattern : reference->GetFilteredFacePatterns()) {
      int member = -1;
      std::vector<Reference*> copies;
      pattern->GetPatternedFaces(entity, member, copies, false);
      for (const Reference* const copy : copies)
        if (copy->GetEntityTag() != entity) faces.push_back(copy->GetEntityTag());
    }
  }
  return faces;
}

}  // namespace VOVERAD019
