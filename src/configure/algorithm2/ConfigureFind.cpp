#include "configure/algorithm2/ConfigureFind.h"

#include <algorithm>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/OrtholockFaceExcluder.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/GeometricFindOptions.h"
#include "relations/LookAlikes.h"
#include "relations/MeasuredEnds.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"
#include "relations/Rule.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {
namespace {

// Whether an end has no choice where to lie once the others are known.
bool TellsWhereItLies(const Relation& relation) {
  const auto isPlane = [](const ReferenceBase* end) {
    return BXUtils().EntityGetGeometryClass(end->GetEntityTag()) == EntityClass::Plane;
  };
  return relation.GetRelationType() == QOR::RelationTypeSymmetric ||
         (relation.GetRelationType() == QOR::RelationTypeCoPlanar &&
          std::ranges::all_of(relation.GetReferences(), isPlane));
}

// The faces that are moved by values which the edit drives between edges and corners: each leads away from one end, and
// does not hold all. A face that is an end itself is dragged anyway.
std::set<int> FindMovedByValues(Interaction& interaction) {
  std::set<int> moved;
  for (const Relation* const relation : interaction.GetOperationsManager()->GetRelationsToChange()) {
    const std::vector<int> ends = GetMeasuredEnds(*relation);
    std::map<int, std::size_t> endsAt;  // by face
    for (const int end : ends) {
      if (interaction.GetBXUtils().EntityIsFace(end)) continue;
      for (const int face : GetLeadingFaces(interaction, end)) ++endsAt[face];
    }
    for (const auto& [face, count] : endsAt)
      if (count < ends.size()) moved.insert(face);
  }
  return moved;
}

}  // namespace

ConfigureFind::ConfigureFind(ConfigureManager2& manager)
    : ConfigureStep(manager),
      areRelationsWanted_(interaction_.GetGeometricFindOptions()->GetHighestRelationLevel() > 0) {}
ConfigureFind::~ConfigureFind() = default;

bool ConfigureFind::FindEquivalenceClassesAndRelations(const Pairs& seeds, bool isExtended) {
  const QOR::GeometricFindAlgorithm algorithm = manager_.GetGeometricFindAlgorithm();
  if (algorithm == QOR::GeometricFindAlgorithmRelationBased) {
    return FindRelations(manager_.CompleteForInstances(seeds));
  }
  if (algorithm != QOR::GeometricFindAlgorithmEquivalenceClassBased) return true;
  const StageTimer whole(interaction_.GetInfoCollector(), InfoCollectorType::GeometricFind);
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::FindECsAndRelations);
  interaction_.ResetObjectActionReceived();
  const Pairs completed = manager_.CompleteForInstances(
      CollectOpenEndProfileEdgeSeeds(isExtended ? CollectEquivalenceClassHeadReferenceSeeds(seeds) : seeds));
  const bool areFound = std::ranges::all_of(completed, [this](const RefDefPair& seed) {
    return GoesWithItsPlate(seed.entity) || !searched_.insert(seed).second || FindForSeed(seed);
  });
  if (interaction_.GetObjectActionReceived()) manager_.GetOrtholockFaceExcluder().RequestRebuildAndClearExcludedList();
  return areFound;
}

// A thickness face that is not dragged: nothing is looked for that would hold it against that.
bool ConfigureFind::GoesWithItsPlate(int entity) const {
  return interaction_.Model()->FaceIsThicknessFace(entity) &&
         !manager_.IsInitialSeedOrOffsetOfSeed(entity, true, false);
}

// In the library, the level of each hangs on the relations of those before it.
void ConfigureFind::FindRelationsAhead(const std::vector<int>& entities) {
  const bool isRelationBased = manager_.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmRelationBased;
  if (!isRelationBased || manager_.GetSolver()->GetDimSys().IsConfigureActive()) return;
  Pairs pairs;
  for (const int entity : entities) pairs.push_back({entity, nullptr});
  FindRelations(pairs, true);
}

bool ConfigureFind::FindRelations(const Pairs& seeds, bool areApart) {
  RelationFinder& finder = interaction_.GetRelationFinder();
  if (!relationFinderInfo_) {
    finder.ClearFoundRelations();
    relationFinderInfo_ = std::make_unique<RelationFinderInfo>(&interaction_, &manager_);
    movedByValues_ = FindMovedByValues(interaction_);
  }
  if (!areRelationsWanted_) return true;

  // What lies in one instance is said of the part: seen from another place, only what is outside can be new.
  using Search = RelationFinder::Search;
  std::map<std::tuple<int, bool, Search>, Pairs> batches;  // by level, and whether what is within is known
  for (const RefDefPair& seed : seeds) {
    const bool isKnownWithin = reaches_.contains(seed.entity);
    if (GoesWithItsPlate(seed.entity) && !GetReach(seed).isTied) continue;
    if (!searched_.insert(seed).second || (isKnownWithin && !seed.instance)) continue;
    // Nothing leads to such a blend. Did anything lead away from it, it would count who of the two is reached first.
    const bool isDragged = manager_.IsInitialSeedEntity(seed.entity) || movedByValues_.contains(seed.entity);
    if (!isDragged && relationFinderInfo_->GetVaryInput().IsSkippedBlend(seed.entity)) continue;
    const Reach reach = isDragged ? Reach() : GetReach(seed);
    const auto search = !reach.isTied || seed.instance    ? Search::All
                        : manager_.IsReblend(seed.entity) ? Search::OfTied
                                                          : Search::OfCarriers;
    std::vector<int> pieces = {seed.entity};  // what lies beside one half of a round face goes with both
    KYMUtils::AddPieces(manager_.GetVersion(), pieces);
    for (const int piece : pieces) {
      if (piece != seed.entity && !searched_.insert({piece, seed.instance}).second) continue;
      batches[{reach.level, isKnownWithin, search}].push_back({piece, seed.instance});
      reaches_.emplace(piece, reach);
    }
  }
  for (const auto& [batch, pairs] : batches) {
    const auto [level, isKnownWithin, search] = batch;
    relationFinderInfo_->SetFindsWithin(!isKnownWithin);
    std::vector<Relation*> relations;
    std::vector<int> pivots;  // tipping finds its own
    const QOR::ResultType result =
        areApart ? finder.FindRelationsForEachSeed(level, pairs, *relationFinderInfo_, relations, pivots)
                 : finder.FindRelationsForSeeds(level, search, pairs, *relationFinderInfo_, relations, pivots);
    if (result) manager_.SetConfigureResult(result);
    if (result || !FollowLateRelations(relations)) return false;
  }
  return true;
}

// An end that was reached before has given the solver its relations, and is not asked again.
bool ConfigureFind::FollowLateRelations(const std::vector<Relation*>& relations) {
  return std::ranges::all_of(relations, [this](Relation* relation) {
    return std::ranges::all_of(relation->GetReferences(), [&](const ReferenceBase* end) {
      const int entity = end->GetEntityTag();
      return !manager_.GetExpansion().IsExpanded(end->GetRefDefPair()) ||
             manager_.Relations().ProcessRelationData(relation, &entity);
    });
  });
}

// A found relation leads one level on from the nearest that it ties it to, and one of the host none. What has to lie
// where something dragged lies, or to mirror it, is dragged with it. So is what is met before the library asks, but for
// blends: they only follow.
ConfigureFind::Reach ConfigureFind::GetReach(const RefDefPair& seed) const {
  if (!manager_.GetSolver()->GetDimSys().IsConfigureActive() && !manager_.IsReblend(seed.entity)) return {};
  if (const auto known = reaches_.find(seed.entity); known != reaches_.end()) return {known->second.level};
  const auto isDragged = [this](const RefDefPair& end) {  // by itself, or with its body
    const RefDefPair body{interaction_.EntityGetParentBody(end.entity).tag(), end.instance};
    return manager_.IsInitialSeedEntity(end.entity) || searched_.contains(body);
  };
  Reach reach{0};
  for (const Reference* const reference : Reference::FindInteractionReferences(&interaction_, seed.entity)) {
    for (const Relation* const relation : reference->GetRelations()) {
      const int step = manager_.IsRelationCreated(relation) ? 1 : 0;
      for (const ReferenceBase* const end : relation->GetReferences()) {
        if (TellsWhereItLies(*relation) && isDragged(end->GetRefDefPair())) return {1, true};
        const auto known = reaches_.find(end->GetEntityTag());
        if (known == reaches_.end()) continue;
        const int level = known->second.level + step;
        reach.level = std::min(reach.level ? reach.level : level, level);
      }
    }
  }
  if (!reach.level) return {2};
  reach.isTied = IsTiedByPlace(interaction_, seed.entity, [this](int end) {
    const auto known = reaches_.find(end);
    return manager_.IsInitialSeedEntity(end) || (known != reaches_.end() && known->second.isTied);
  });
  return reach;
}

// What is related to the head of a class is related to its members.
ConfigureFind::Pairs ConfigureFind::CollectEquivalenceClassHeadReferenceSeeds(const Pairs& seeds) const {
  Pairs completed = seeds;
  for (const RefDefPair& seed : seeds) {
    EquivalenceClass* headed = nullptr;
    if (!manager_.Relations().IsRefDefPairHeadReference(seed, &headed)) continue;
    const Pairs members = headed->GetAllReferences();
    completed.insert(completed.end(), members.begin(), members.end());
  }
  return completed;
}

ConfigureFind::Pairs ConfigureFind::CollectOpenEndProfileEdgeSeeds(const Pairs& seeds) const {
  Pairs completed = seeds;
  if (interaction_.GetProfiles().empty() && interaction_.GetThreeDSketches().empty()) return completed;
  for (const RefDefPair& seed : seeds) {
    if (!kernel_.EntityIsVertex(seed.entity) || !interaction_.IsProfileOrSketchEntity(seed.entity)) continue;
    const int edge = interaction_.GetProfileModelUtils().ProfileVertexIsOpenEnd(seed.entity);
    if (edge) completed.push_back({edge, seed.instance});
  }
  return completed;
}

// The solver gets the rules once one of their entities is reached.
bool ConfigureFind::FindForSeed(const RefDefPair& seed) {
  RelationshipFinder::Found found;
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionGeometricFindSeed)) {
    found.result = QOR::ResultTypeAborted;
  } else {
    found = interaction_.GetRelationshipFinder().FindRelationships(0, seed, {}, true);
  }
  for (const ConfigureRuleCluster& cluster : found.ruleClusters) {
    for (const ConfigureRule& rule : cluster.GetRules()) {
      if (manager_.AddRule(rule).isNew) AddRuleToCache(rule);
    }
    manager_.DefineRuleCluster(cluster);
  }
  if (found.result) manager_.SetConfigureResult(found.result);
  return !found.result;
}

bool ConfigureFind::FindGeometricMirrors() {
  const GeometricFindOptions* const options = interaction_.GetGeometricFindOptions();
  const bool isWanted = options &&
                        options->GetFindGeometricMirrorsMode() == QOR::FindGeometricMirrorsModeRelationshipBased &&
                        manager_.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  if (!isWanted) return true;
  const Stopwatch stopwatch;
  Pairs seeds;
  manager_.GetOperationsManager()->GetRigidGroupRefDefPairs(seeds);
  const bool areFound = std::ranges::all_of(seeds, [this](const RefDefPair& seed) {
    const QOR::ResultType result =
        interaction_.GetRelationshipFinder().FindRelationshipBasedGeometricMirrors(seed, true).result;
    if (result) manager_.SetConfigureResult(result);
    return !result;
  });
  interaction_.GetInfoCollector().SetFindGeometricMirrorsTime(stopwatch.TimeElapsedSeconds());
  return areFound;
}

void ConfigureFind::AddRuleToCache(const ConfigureRule& rule) {
  for (const RefDefPair& pair : rule.GetPairs()) rulesOfEntities_[pair.entity].push_back(rule);
}

bool ConfigureFind::IsEntityAssociatedWithUnRelaxedRule(int entity, bool countAutoRelaxed) const {
  const auto rules = rulesOfEntities_.find(entity);
  return rules != rulesOfEntities_.end() && std::ranges::any_of(rules->second, [&](const ConfigureRule& rule) {
           if (rule.isAutoRelaxed && !countAutoRelaxed) return false;
           const Rule* const existing = manager_.FindExistingRule(rule);
           return !existing || existing->GetState() != QOR::RuleStateRelax;
         });
}

}  // namespace VOVERAD019
