// Blends and chamfers: which faces are none, and those whose size something else than the face change decides.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationKinds.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/HeldByHost.h"
#include "relations/Relation.h"
#include "relations/ResizedBlends.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Faces amid others that the edit moves, of patterns that it keeps, and those that the operations name.
bool ConnectedTopology::DetermineBlendExclusionsAndRibbonBreakers() {
  std::set<int> others = manager_.TakeOperationBlendData();
  if (interaction_.GetConfigureOptions()->GetPatternBehaviourType() != QOR::PatternBehaviourTypeAutomatic) {
    for (Pattern* const pattern : interaction_.GetPatterns()) {
      if (!pattern->GetRigidOccurrences()) continue;
      std::vector<Reference*> faces;
      pattern->GetFilteredFaces(faces);
      for (const Reference* const face : faces) others.insert(face->GetEntityTag());
    }
  }
  const Stopwatch stopwatch;
  const OperationsManager::RefDefPairSet rigid = manager_.GetOperationsManager()->GetRDPsWithOperationRigidity();
  std::set<int> breakers;
  std::vector<int> inner;
  for (const RefDefPair& pair : manager_.IdentifyEntitiesNotOnBoundary({rigid.begin(), rigid.end()})) {
    if (breakers.insert(pair.entity).second) inner.push_back(pair.entity);
  }
  interaction_.GetInfoCollector().SetPreProcessSelectionGroupTime(stopwatch.TimeElapsedSeconds());
  std::vector<int> outer;
  std::ranges::copy_if(others, std::back_inserter(outer), [&](int face) { return breakers.insert(face).second; });
  const bool isDone = GenerateBlendRibbonBreakers(breakers);
  if (ModelDataCache* const cache = interaction_.GetModelDataCache()) {
    cache->PrePopulateCacheWithFalse(inner, true, true);
    cache->PrePopulateCacheWithFalse(outer, true, false);
  }
  return isDone;
}

// Blends that lean on each other are told apart where the edit begins: what it changes is no blend.
bool ConnectedTopology::GenerateBlendRibbonBreakers(const std::set<int>& group) {
  const Stopwatch stopwatch;
  std::set<int> radii;
  for (const Relation* const relation : manager_.GetOperationsManager()->GetRelationsToChange()) {
    if (relation->GetRelationType() == QOR::RelationTypeRadius) radii.insert(relation->GetReference(0)->GetEntityTag());
  }
  std::set<int> breakers, settled;
  bool isSizeChanged = false;
  for (const int seed : GetSeedsWithoutAdaptiveLift()) {
    if (manager_.IsOperationSuppliedEntity(seed)) {
      isSizeChanged = AddUndersOfChangedBlend(seed, group, breakers) || isSizeChanged;
      settled.insert(seed);
    } else if (!kernel_.EntityIsFace(seed) && !kernel_.EntityIsEdge(seed)) {
      continue;
    } else if (!group.contains(seed) && interaction_.Model()->EntityIsBlend(seed)) {
      settled.insert(seed);
    } else {
      breakers.insert(seed);
      isSizeChanged = radii.contains(seed);
    }
  }
  const bool hasBreakers = !breakers.empty();
  const bool isDone = !isSizeChanged || FindRibbonBreakers(breakers, settled);
  AddTiedFaces(breakers);
  if (hasBreakers) {
    interaction_.DeleteModelDataCache();
    interaction_.MakeModelDataCache(true);
  }
  interaction_.GetModelDataCache()->SetMutuallyDependentRibbonBreakers(breakers);
  interaction_.GetInfoCollector().SetGenerateRibbonBreakersTime(stopwatch.TimeElapsedSeconds());
  if (const auto tellHost = QOR::StaticData::GetPreConfigureFindingEndCallback()) tellHost();
  return isDone;
}

// What a blend rests on makes room for its new size, but for other blends, which are made again. Those that lean on
// each other are told apart there.
bool ConnectedTopology::AddUndersOfChangedBlend(int blend, const std::set<int>& group, std::set<int>& breakers) {
  std::vector<int> unders;
  interaction_.Model()->EntityGetBlendUndersWithMutuallyDependent(blend, unders);
  std::erase_if(unders, [&](int under) {
    if (group.contains(under) || !interaction_.Model()->EntityIsBlend(under)) return false;
    return manager_.IsOperationSuppliedEntity(under) || interaction_.Model()->EntityIsBlendLabelledOnly(under) ||
           !interaction_.Model()->EntityIsMutuallyDependentBlendNoChecks(under);
  });
  breakers.insert(unders.begin(), unders.end());
  return !unders.empty();
}

// Faces that lie on one surface with them, or keep their distance from them.
void ConnectedTopology::AddTiedFaces(std::set<int>& faces) {
  for (const int face : std::vector<int>(faces.begin(), faces.end())) {
    if (!kernel_.EntityIsFace(face)) continue;
    for (const int tied : KYMUtils::FindOffsetOrCoincidentFaces(manager_.GetVersion(), face, true, true)) {
      faces.insert(tied);
    }
  }
}

namespace {

// A find of identical entities alone, in which no face counts as a blend. It forgets what was found before, and what it
// finds is forgotten afterwards.
class IdenticalFind {
 public:
  explicit IdenticalFind(Interaction& interaction)
      : interaction_(interaction), finder_(interaction.GetRelationshipFinder()), options_(nullptr) {
    interaction.GetGeometricFindOptions()->CopyTo(options_);
    for (int type = QOR::GeometricFindRelationshipTypeIdentical + 1; type < QOR::GeometricFindRelationshipTypeMax;
         ++type) {
      for (int geometry = 0; geometry < QOR::GeometricFindGeometryTypeMax; ++geometry) {
        options_.SetFindLevel(static_cast<QOR::GeometricFindRelationshipType>(type),
                              static_cast<QOR::GeometricFindGeometryType>(geometry), QOR::GeometricFindLevelNone);
      }
    }
    Start(options_);
    interaction.GetModelDataCache()->SetBlendQueriesSuppressed(true);
    finder_.GetGeometricFinder()->SetIsPreConfigureFind(true);
  }
  ~IdenticalFind() {
    finder_.GetGeometricFinder()->SetIsPreConfigureFind(false);
    interaction_.GetModelDataCache()->SetBlendQueriesSuppressed(false);
    Start(*interaction_.GetGeometricFindOptions());
  }
  IdenticalFind(const IdenticalFind&) = delete;
  IdenticalFind& operator=(const IdenticalFind&) = delete;

 private:
  void Start(const GeometricFindOptions& options) {
    interaction_.CreateUpdateManager();
    interaction_.GetUpdateManager()->SetClearGeometricFinderCacheBeforeConfigure(true);
    finder_.Initialise(options);
  }

  Interaction& interaction_;
  RelationshipFinder& finder_;
  GeometricFindOptions options_;
};

}  // namespace

// What is identical to a face that makes room does so, too.
bool ConnectedTopology::FindRibbonBreakers(std::set<int>& breakers, std::set<int> settled) {
  const IdenticalFind find(interaction_);
  std::vector<int> candidates(breakers.begin(), breakers.end());
  breakers.clear();
  for (std::size_t i = 0; i < candidates.size(); ++i) {
    const int entity = candidates[i];
    if (!settled.insert(entity).second || (!kernel_.EntityIsFace(entity) && !kernel_.EntityIsEdge(entity))) continue;
    breakers.insert(entity);
    const std::optional<std::vector<int>> alike = manager_.FindAlikeEntities(entity);
    if (!alike) {
      manager_.SetConfigureResult(QOR::ResultTypeAborted);
      return false;
    }
    candidates.insert(candidates.end(), alike->begin(), alike->end());
  }
  return true;
}

std::set<int> ConnectedTopology::GetSeedsWithoutAdaptiveLift() {
  const bool isLifting = interaction_.GetAdaptiveLiftMode();
  if (isLifting) interaction_.SetAdaptiveLiftMode(false);
  Pairs pairs;
  manager_.GetSeedData(pairs);
  if (isLifting) interaction_.SetAdaptiveLiftMode(true);
  std::set<int> seeds;
  for (const RefDefPair& pair : pairs) seeds.insert(pair.entity);
  return seeds;
}

void ConnectedTopology::AddConnectedBlendData(int face) {
  if (manager_.IsEntityOnBodyWithCoordinateSystem(face) || manager_.IsBeingReplaced(face)) return;
  PurityManager& purity = manager_.Purity();
  double radius = 0;
  if (manager_.IsOperationSuppliedEntity(face)) {
    if (purity.QueryEntityImpurity(face)) AddBlendOfRadiusOperation(face);
  } else if (manager_.IsReblend(face, &radius) && (manager_.IsInitialSeedEntity(face) || IsBlendNeeded(face))) {
    AddBlend(face, radius);
  }
  for (ConfigureConnection* const connection :
       purity.GetConnections().GetDependentObjectsOfType(face, ConfigureConnectionTypeDependentBlend)) {
    const int blend = static_cast<const ReblendFace*>(connection)->GetEntity();
    if (connection->IsPure() || connection->IsUsedInConfigurePropagation() || blend == face) continue;
    connection->SetUsedInConfigurePropagation(true);
    if (manager_.IsReblend(blend, &radius)) AddBlend(blend, radius);
  }
}

bool ConnectedTopology::IsBlendNeeded(int blend) const {
  return manager_.Purity().QueryEntityImpurity(blend) || manager_.IsBlendHeldWhereItBegins(blend);
}

// A drawn corner gets another radius when its joint is pulled and the host holds a side, unless radii are locked.
bool ConnectedTopology::IsPulledOffHeldSide(int blend, const std::vector<int>& unders) const {
  const auto isDragged = [this](int joint) { return joint && manager_.IsInitialSeedEntity(joint); };
  const auto isHeld = [this](int side) { return IsHeldByHost(interaction_, side); };
  return kernel_.EntityIsEdge(blend) && !interaction_.GetConfigureOptions()->GetLockCircleRadius() &&
         std::ranges::any_of(kernel_.EdgeGetVertices(blend), isDragged) && std::ranges::any_of(unders, isHeld);
}

// A blend is made again from what it rests on, with its radius. The solver needs it where something else holds either.
void ConnectedTopology::AddBlend(int blend, double radius) {
  if (!processedBlends_.insert(blend).second || manager_.IsBeingReplaced(blend)) return;
  std::vector<int> unders;
  interaction_.Model()->EntityGetBlendUnders(blend, unders);
  RemoveUndersThatFollow(blend, unders);
  const bool isRadiusKept = radius > 0 && IsBlendRadiusKept(blend);  // the ball between two notches has none of its own
  if (unders.empty() && !isRadiusKept) return;

  const bool isRule = isRadiusKept && (interaction_.DefineInternalDimensionsAsRules() ||
                                       IsPulledOffHeldSide(blend, unders) || manager_.IsSizeLeftToAlike(blend));
  ConfigureFoundData data{.type = ConfigureFoundDataType::Reblend,
                          .reblend = {blend, unders, radius, isRadiusKept && !isRule}};
  if (isRule) {
    ConfigureRule rule(QOR::RuleTypeKeepRadius, {{blend, nullptr}});
    rule.isExternallyVisible = false;
    const ConfigureManager2::AddedRule added = manager_.AddNewRule(rule);
    if (added.isNew) {
      data.configureRulePositions = {added.position};
      manager_.DefineRuleCluster({ConfigureRuleCluster::BlendRadius, {rule}});
    }
  }
  manager_.AddFoundDataToSolver(data);
  manager_.GetBehaviourGraph().AddBlend(blend, unders);
  // The other side of a wall goes where that is dragged, and takes along what is held in its corner.
  for (const int under : unders)
    if (kernel_.EntityIsFace(under)) AddConnectedOffsetData(under, true);

  if (const int across = FindResizedBlendAcross(manager_, blend)) {
    for (const int face : FindFacesBesideBoth(manager_, blend, across))
      manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::FixedEntity, .entity = face});
  }

  if (!kernel_.EntityIsFace(blend)) return;  // the rules about tipping keep drawn sides
  for (const std::vector<int>& sides : FindSidesThatStay(manager_, blend, unders)) {
    Pairs pairs;
    for (const int side : sides) pairs.push_back({side, nullptr});
    manager_.AddNewRuleWithCluster(ConfigureRule::CreateDoNotMoveSetRule(pairs), ConfigureRuleCluster::BlendRadius);
  }
}

// Those that move as one with the blend do not shape it.
void ConnectedTopology::RemoveUndersThatFollow(int blend, std::vector<int>& unders) {
  manager_.Features().RemoveFacesOfSameRigidFeature(blend, unders);
  const OperationsManager& operations = *manager_.GetOperationsManager();
  const EntityCollections& rigid = manager_.GetExpansion().GetRigidCollections();
  const bool isSelected = manager_.IsEffectivelySelectedOrScaled({blend, nullptr});
  std::erase_if(unders, [&](int under) {
    return operations.AreInSameBodyLevelSet(under, blend) ||
           (kernel_.EntityIsFace(under) && manager_.Purity().IsSharedDependentBlendImpure(under, blend)) ||
           rigid.AreEntitiesInSameEntityCollection(under, blend, nullptr) ||
           (isSelected && manager_.IsEffectivelySelectedOrScaled({under, nullptr}));
  });
  if (!kernel_.EntityIsEdge(blend)) return;
  const std::vector<int> tangents = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(blend, true).edges;
  std::erase_if(unders, [&](int under) {
    return kernel_.EntityGetGeometryClass(under) == EntityClass::Bcurve && std::ranges::count(tangents, under);
  });
}

namespace {

// Of a plate that gets another thickness one layer stays. The bend beside the other one goes along.
bool LiesOnMovingLayer(Interaction& interaction, const OperationsManager& operations, int blend) {
  std::vector<int> unders;
  interaction.Model()->EntityGetBlendUnders(blend, unders);
  return std::ranges::any_of(operations.GetOperationsOf<OffsetFacesOperation>(), [&](const auto* operation) {
    return operation->GetType() == QOR::OperationTypeChangeSheetMetalThickness &&
           std::ranges::any_of(operation->GetOffsetData().GetOffsetDataArray(), [&](const OffsetData& layers) {
             return std::ranges::any_of(layers.GetSide2Faces(), [&](int face) { return Contains(unders, face); });
           });
  });
}

}  // namespace

// Nothing else decides it. Between walls that are nearly parallel it follows them when axes are locked.
bool ConnectedTopology::IsBlendRadiusKept(int blend) {
  if (!(manager_.IsAbleToChangeRadius(blend) || manager_.IsSizeLeftToAlike(blend)) ||
      LiesOnMovingLayer(interaction_, *manager_.GetOperationsManager(), blend) ||
      interaction_.GetFoundDataManager().IsBlendRadiusRelaxedExplicitly(blend)) {
    return false;
  }
  if (interaction_.GetConfigureOptions()->GetAxisLockingMode() != QOR::AxisLockingModeOn ||
      interaction_.IsProfileOrSketchEntity(blend)) {
    return true;
  }
  std::vector<int> chain;
  interaction_.Model()->EntityGetBlendIncChain(blend, chain);
  if (chain.size() != 1) return true;
  manager_.Find().FindEquivalenceClassesAndRelations({{blend, nullptr}});
  return !manager_.IsBlendUnderConfigurationValid(blend, nullptr);
}

// The staged operation gives it another radius, and hands it to the solver.
void ConnectedTopology::AddBlendOfRadiusOperation(int blend) {
  processedBlends_.insert(blend);
  for (BlendRadiusOperation* const operation :
       manager_.GetOperationsManager()->GetOperationsOf<BlendRadiusOperation>()) {
    const BlendRadiusOperation::Unders unders = operation->AddBlendToSolver(*manager_.GetSolver(), blend);
    if (!unders.all.empty()) manager_.GetBehaviourGraph().AddBlend(blend, unders.all);
  }
}

bool ConnectedTopology::AddConnectedChamferData(int entity) {
  const bool isEdited = manager_.GetOperationsManager()->GetFirstOperationType() == QOR::OperationTypeEditChamfers &&
                        manager_.IsInitialSeedEntity(entity);
  return !isEdited || AddEditedChamfer(entity);
}

// The face change gives it the new sizes. That is all, so nothing else may hold it; but what was found for it, as the
// axis that it has in common with its hole, holds again once it is made again.
bool ConnectedTopology::AddEditedChamfer(int chamfer) {
  PurityManager& purity = manager_.Purity();
  if (purity.QueryEntityImpurity(chamfer) && !purity.IsEntityPureForRule(chamfer, 0)) {
    manager_.SetConfigureResult(QOR::ResultTypeNotAllowed);
    return false;
  }
  for (const EditChamfersOperation* const operation :
       manager_.GetOperationsManager()->GetOperationsOf<EditChamfersOperation>()) {
    for (const std::vector<ChamferDataUnit>& chain : operation->GetChamferChains()) {
      if (std::ranges::count(chain, chamfer, &ChamferDataUnit::chamferEntity) == 0) continue;
      manager_.AddFoundData({.type = ConfigureFoundDataType::ChamferChain, .chamferChain = chain});
      return true;
    }
  }
  manager_.SetConfigureResult(QOR::ResultTypeFailed);
  return false;
}

}  // namespace VOVERAD019
