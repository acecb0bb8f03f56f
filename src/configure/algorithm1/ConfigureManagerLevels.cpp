// The levels of a configure. The first starts at the seeds, each further one where the last has got to; between them
// the solver learns what was found.

#include <algorithm>
#include <array>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/CoincidentControlData.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/LookAlikes.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"
#include "solver/Solver.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

// Runs a configure outward from the seeds of the operation, one level at a time.
// BuildFoundDataFromOperation does level 0 and hands what it reached to BuildFurtherLevels, which
// calls FollowFrontier once a level and goes on from the frontier that this fills. A level
// searches for relations, expands complex features and walks on from both; where it meets tipping
// entities, found data and rules go to the solver and its verdict is read back. The steps share
// propagationLevel_, the visited record in RelationFinderInfo and the member sets of processed,
// tied and handled things, so their order matters. A false return ends the build.
void Append(std::vector<RefDefPair>& pairs, const std::vector<RefDefPair>& others) {
  pairs.insert(pairs.end(), others.begin(), others.end());
}

// Operations that change a size of their seeds, which need not move for that.
bool MovesItsSeeds(const OperationsManager& operations) {
  return std::ranges::none_of(std::array{QOR::OperationTypeDragBlendRadius, QOR::OperationTypeChangeSheetMetalThickness,
                                         QOR::OperationTypeDragOffsetFaces, QOR::OperationTypeDragShellThickness},
                              [&](QOR::OperationType type) { return operations.HasOperationOfType(type); });
}

}  // namespace

bool ConfigureManager::BuildFoundDataFromOperation() {
  Pairs seeds;
  std::vector<int> seedFeatures;
  GetSeedData(seeds);
  operationsManager_->GetSeedCPFs(seedFeatures);
  // With neither seed pairs nor seed features there is nothing to follow, which counts as success.
  // Seed features alone are enough to go on.
  if (seeds.empty() && seedFeatures.empty()) return true;

  AddInitialSeedEntities(seeds);
  if (MovesItsSeeds(*operationsManager_)) {
    for (const RefDefPair& seed : seeds) reachedEntities_.insert(seed.entity);
  }
  AddOperationFixedReferences();
  RelationFinder& finder = BaseOf(interaction_)->GetRelationFinder();
  // The finder is the interaction's and not this configure's own, so earlier results are cleared
  // before level 0 starts to search.
  finder.ClearFoundRelations();
  finder.ClearFoundVirtualVertices();
  PrePopulateModelDataCache(seeds);

  propagationLevel_ = 0;
  RelationFinderInfo info(interaction_, this);
  Frontier reached;
  if (!BuildFirstLevel(seeds, info, reached)) return false;

  // Kept apart from the frontier: these pairs, joined by what level 0 walked, serve only the
  // search for equivalent relations at level 1, in FollowFrontier.
  Pairs operationPairs;
  operationsManager_->GetRelationAndEquivalenceClassSeeds(operationPairs);
  Append(operationPairs, reached.walked);
  ExpandThroughConnections(operationPairs);
  std::vector<int> features = SelectCPFsToExpand(reached.features);
  // A seed feature goes in even if the selection turned it down. The test looks at the list while
  // it grows, so repeats among the seed features drop out too: with features {4} and seed features
  // {7, 4, 7} the result is {4, 7}.
  std::ranges::copy_if(seedFeatures, std::back_inserter(features),
                       [&](int feature) { return std::ranges::find(features, feature) == features.end(); });
  return BuildFurtherLevels({seeds, reached.walked, features}, info, operationPairs);
}

bool ConfigureManager::BuildFirstLevel(Pairs& seeds, RelationFinderInfo& info, Frontier& reached) {
  const bool isRelationBased = GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmRelationBased;
  // isBuilt short-circuits from here on: after a failure no later step that feeds the solver runs,
  // while the expansion through connections and the locking rules still do. The solver gets the
  // found data first, then the late data of the operations, then bonds and rules.
  bool isBuilt = (!isRelationBased || ExpandInitalSeeds(seeds, info)) &&
                 BuildFoundDataFromRefDefPairs(0, seeds, reached.walked, true, &reached.features);
  ExpandThroughConnections(seeds);
  ExpandThroughConnections(reached.walked);
  isBuilt = isBuilt && AddFoundDataToSolver(true);
  if (isBuilt && !operationsManager_->AddLateSolverData(*solver_)) {
    configureResult_ = QOR::ResultTypeNotAllowed;
    isBuilt = false;
  }
  isBuilt = isBuilt && AddAndGetBonds() && AddFoundRulesToSolver();
  GenerateLockingRules(seeds);
  GenerateLockingRules(reached.walked);
  return isBuilt;
}

bool ConfigureManager::BuildFurtherLevels(Frontier frontier, RelationFinderInfo& info, const Pairs& operationPairs) {
  // An empty frontier does not end the loop while plates or thickness faces wait. A plate listed
  // at level 2, for instance, is left alone at level 2 and fixed at level 3, so level 3 has to run
  // even if nothing else was reached.
  for (propagationLevel_ = 1; !frontier.IsEmpty() || !potentialFixedPlates_.IsEmpty() || !thicknessFaces_.IsEmpty();
       ++propagationLevel_) {
    Frontier next;
    std::vector<TippingData> tipping;
    const bool isFollowed = FollowFrontier(frontier, info, operationPairs, next, tipping);
    ProcessThicknessFaces(propagationLevel_);
    if (!isFollowed) return false;

    GenerateLockingRules(next.related);
    GenerateLockingRules(next.walked);
    // The order counts: AddTippingRules notes for each rule whether the solver solved it, and only
    // then can RemoveFailedTippingPoints tell which points have to go.
    if (!AddTippingRules(tipping) || !RemoveFailedTippingPoints(tipping)) return false;
    next.features = SelectCPFsToExpand(next.features);
    frontier = std::move(next);
  }
  return true;
}

bool ConfigureManager::FollowFrontier(const Frontier& frontier, RelationFinderInfo& info, const Pairs& operationPairs,
                                      Frontier& next, std::vector<TippingData>& tipping) {
  // A copy, since the searches below add to the record in info. The search for equivalent
  // relations needs the state from before this level.
  const RelationFinderInputData visitedBefore = info.GetVisitedInput();
  if (!FindRelationships(frontier.related, info, next, tipping)) return false;
  if (!FindRelationships(frontier.walked, info, next, tipping)) return false;
  FixEarlierPotentialFixedPlates(propagationLevel_);
  if (!ExpandFeatures(frontier.features, next, tipping)) return false;

  ExpandThroughConnections(next.related);
  ExpandThroughConnections(next.walked);
  if (GetGeometricFindAlgorithm() != QOR::GeometricFindAlgorithmRelationBased) return true;
  Pairs combined = next.related;
  Append(combined, next.walked);
  // Only level 1 takes in the operation's own pairs; later levels search from what they have just
  // reached.
  if (propagationLevel_ == 1) Append(combined, operationPairs);
  if (combined.empty()) return true;
  // Those of this level may be related to one another: for this find they are not visited yet.
  const RelationFinderInputData visited = std::exchange(info.GetVisitedInput(), visitedBefore);
  const bool isFound = PropagateEquivalentRelations(propagationLevel_, combined, info, next);
  // The record of the ordinary searches is put back, also after a failure, so marks made during
  // the search for equivalent relations do not reach the next level.
  info.GetVisitedInput() = visited;
  return isFound;
}

// A thickness face goes with its plate: nothing is looked for that would hold it against that, unless it is tied to
// something dragged.
bool ConfigureManager::FindRelationships(Pairs pairs, RelationFinderInfo& info, Frontier& next,
                                         std::vector<TippingData>& tipping) {
  std::erase_if(pairs, [this](const RefDefPair& pair) {
    return thicknessFaces_.Contains(pair.entity) && !IsInitialSeedOrOffsetOfSeed(pair.entity, true, false) &&
           !IsTied(pair);
  });
  if (pairs.empty()) return true;
  switch (GetGeometricFindAlgorithm()) {
    case QOR::GeometricFindAlgorithmRelationBased:
      return PropagateRelationBasedLevel(propagationLevel_, pairs, info, next, tipping);
    case QOR::GeometricFindAlgorithmEquivalenceClassBased: {
      const QOR::ResultType result = FindAndPropagateRelationships(propagationLevel_, pairs, next, tipping);
      // A result of zero is success, so configureResult_ is written only on failure and an earlier
      // value stays otherwise.
      if (result) configureResult_ = result;
      return !result;
    }
    default:
      return true;
  }
}

// Complex features are made of relations and rules that the host tells. What these reach is walked from together.
bool ConfigureManager::ExpandFeatures(const std::vector<int>& features, Frontier& next,
                                      std::vector<TippingData>& tipping) {
  if (features.empty()) return true;
  Pairs pairs;
  Pairs reached;
  for (const int feature : features) {
    // While this is set, RemoveFromPotentialFixList leaves the list of plates alone. It is cleared
    // before the result is looked at, so that a failing feature cannot leave it set and keep
    // plates on the list for good.
    isAddingComplexFeature_ = true;
    const QOR::ResultType result =
        AddComplexProceduralFeatureData({propagationLevel_, pairs, reached}, feature, &tipping);
    isAddingComplexFeature_ = false;
    if (result) {
      configureResult_ = result;
      return false;
    }
  }
  const bool isWalked = BuildFoundDataFromRefDefPairs(propagationLevel_, pairs, reached, true, &next.features);
  Append(next.walked, pairs);
  Append(next.walked, reached);
  return isWalked;
}

// Relations.

namespace {

// Whether the entity is only held by one tangency of the user's, which what is tangent to it follows by itself.
bool IsOnlyTangent(const Reference& reference, const ConfigureManagerBase& manager) {
  // A second relation of whatever type makes this false, and so does a tangency that the manager
  // created itself.
  const std::vector<Relation*> relations = reference.GetRelations();
  return relations.size() == 1 && relations.front()->GetRelationType() == QOR::RelationTypeTangent &&
         !manager.IsRelationCreated(relations.front());
}

}  // namespace

bool ConfigureManager::PropagateRelationBasedLevel(int level, Pairs pairs, RelationFinderInfo& info, Frontier& next,
                                                   std::vector<TippingData>& tipping) {
  // Where a blend radius is changed, level 1 keeps entities held only by a tangency, and its
  // search leaves out tangents at edges instead. Every other case drops such entities before
  // searching, apart from the seeds and their offsets.
  const bool keepsTangents = level == 1 && operationsManager_->IsAnyOperationBlendRadiusFlagged();
  if (!keepsTangents) {
    const auto isOnlyTangent = [&](int entity) {
      return !IsInitialSeedOrOffsetOfSeed(entity, true, false) &&
             std::ranges::any_of(Reference::FindInteractionReferences(interaction_, entity),
                                 [&](const Reference* reference) { return IsOnlyTangent(*reference, *this); }) &&
             !FindEndsBeyondCarriedEye(entity);
    };
    std::map<int, bool> known;  // an entity may stand in thousands of places
    std::erase_if(pairs, [&](const RefDefPair& pair) {
      // The entry is made with a placeholder of false and filled at its first meeting, so the
      // costly look through all references runs once for each entity.
      const auto [answer, isNew] = known.try_emplace(pair.entity);
      if (isNew) answer->second = isOnlyTangent(pair.entity);
      return answer->second;
    });
  }
  std::vector<Relation*> relations;
  std::vector<int> tippingEntities;
  RelationFinder& finder = BaseOf(interaction_)->GetRelationFinder();
  using Search = RelationFinder::Search;
  const auto search = keepsTangents ? Search::WithoutTangentAtEdge : Search::All;
  // Taken out only from level 2 on, and after the tangent-only entities have gone, so a tied
  // entity can still be dropped above.
  Pairs tied = level > 1 ? TakeTied(pairs) : Pairs();
  const auto carriers =
      std::ranges::stable_partition(tied, [&](const RefDefPair& pair) { return IsReblend(pair.entity); });
  // The finder answers with a non-zero result on failure, hence the negation. All searches add to
  // the same two lists, which are followed together afterwards.
  const auto find = [&](Search ofWhich, const Pairs& seeds) {
    return !finder.FindRelationsForSeeds(level, ofWhich, seeds, info, relations, tippingEntities);
  };
  // The partition put the blends that are made again in front and returned the rest as carriers,
  // so tied splits where carriers begins. Each group has its own kind of search and is skipped
  // when empty.
  const Pairs tiedBlends(tied.begin(), carriers.begin()), others(carriers.begin(), carriers.end());
  if (!find(search, pairs) || (!tiedBlends.empty() && !find(Search::OfTied, tiedBlends)) ||
      (!others.empty() && !find(Search::OfCarriers, others))) {
    return false;
  }
  // The tied pairs were only searched for separately. They rejoin the others here, so that the
  // found relations are followed for all of them.
  Append(pairs, tied);
  AddEndsBeyondCarriedEyes(pairs, tippingEntities);
  CreateTippingData(tippingEntities, tipping);
  return FollowFoundRelations(level, pairs, relations, next, &tipping);
}

// Whether it goes where something dragged goes.
bool ConfigureManager::IsTied(const RefDefPair& pair) const {
  const auto isDragged = [this](int end) { return IsInitialSeedEntity(end) || tiedEntities_.contains(end); };
  const CoincidentControlData* const control = connections_->ContainsCoincidentControlFace(pair.entity);
  // A face under coincident control stands for its whole group: one piece tied to something
  // dragged ties them all.
  const std::vector<int> pieces = control ? control->GetCoincidentFaces() : std::vector{pair.entity};
  return std::ranges::any_of(pieces, [&](int piece) { return IsTiedByPlace(*interaction_, piece, isDragged); });
}

// Those keep their smooth neighbours, however far the host looks.
ConfigureManager::Pairs ConfigureManager::TakeTied(Pairs& pairs) {
  const auto first =
      std::stable_partition(pairs.begin(), pairs.end(), [this](const RefDefPair& pair) { return !IsTied(pair); });
  Pairs tied(first, pairs.end());
  pairs.erase(first, pairs.end());
  // Recorded only after the whole list has been split. Pairs of one list therefore do not count as
  // tied through one another, but a later call sees them as dragged.
  for (const RefDefPair& pair : tied) tiedEntities_.insert(pair.entity);
  return tied;
}

bool ConfigureManager::PropagateEquivalentRelations(int level, const Pairs& pairs, RelationFinderInfo& info,
                                                    Frontier& next) {
  std::vector<Relation*> relations;
  return !BaseOf(interaction_)->GetRelationFinder().FindEquivalentRelationsForSeeds(level, pairs, info, relations) &&
         FollowFoundRelations(level, pairs, relations, next, nullptr);
}

bool ConfigureManager::FollowFoundRelations(int level, const Pairs& pairs, const std::vector<Relation*>& relations,
                                            Frontier& next, std::vector<TippingData>* tipping) {
  Pairs related;
  Pairs reached;
  // Failing here leaves next as it was, whereas a failing walk below still hands over what was
  // related and reached.
  if (!AddFoundRelations(level, pairs, relations, related, reached)) return false;
  if (tipping) AddTippingDataForPivots(level, *tipping);
  const bool isWalked = BuildFoundDataFromRefDefPairs(level, related, reached, true, &next.features);
  Append(next.related, related);
  Append(next.walked, reached);
  return isWalked;
}

// Features and plates.

bool ConfigureManager::IsComplexFeatureSettled(int feature) {
  FeatureMultipleBodyParameters& parameters = *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature);
  std::vector<int> entities;
  std::vector<int> unders;
  KYMUtils::CollectFeatureTopols(GetVersion(), feature, parameters, entities);
  KYMUtils::CollectFeatureUnders(GetVersion(), feature, parameters, unders);
  entities.insert(entities.end(), unders.begin(), unders.end());
  // One entity that was processed and is not fixed keeps the feature unsettled. Entities not
  // processed yet do not count against it, and a feature without entities is settled.
  return std::ranges::all_of(entities, [&](int entity) {
    const RefDefPair pair{entity, nullptr};
    return !processedPairs_.contains(pair) || fixedReferences_.IsFixed(pair);
  });
}

// Those that still have something to say, and their siblings on other bodies with them. The rest is never expanded.
std::vector<int> ConfigureManager::SelectCPFsToExpand(const std::vector<int>& candidates) {
  const std::set<int> all(candidates.begin(), candidates.end());
  std::vector<int> chosen;
  const auto choose = [&](int feature) {
    if (std::ranges::find(chosen, feature) == chosen.end()) chosen.push_back(feature);
  };
  for (const int feature : candidates) {
    if (IsComplexFeatureSettled(feature)) continue;
    choose(feature);
    std::vector<int> siblings;
    // A sibling comes along even if it is settled itself, but only if it is a candidate too. With
    // candidates {3, 5, 8}, where only 5 is unsettled and has the sibling 8, the choice is {5, 8}
    // and 3 goes to handledFeatures_.
    BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature)->FindRPFSiblingFeatures(feature, siblings);
    for (const int sibling : siblings) {
      if (all.contains(sibling)) choose(sibling);
    }
  }
  std::ranges::set_difference(all, std::set<int>(chosen.begin(), chosen.end()),
                              std::inserter(handledFeatures_, handledFeatures_.end()));
  return chosen;
}

void ConfigureManager::FixEarlierPotentialFixedPlates(int level) {
  for (const PotentialFixedPlateList::Entry& entry : potentialFixedPlates_.GetEntries()) {
    // Plates listed at the current level wait for the next one, which gives the rest of this level
    // the chance to take them off the list.
    if (entry.level >= level) continue;
    FixPotentialFixedPlate(entry.plate, entry.level);
    RemoveFromPotentialFixList(entry.plate);
  }
}

// Tipping.

bool ConfigureManager::AddTippingRules(std::vector<TippingData>& tipping) {
  if (tipping.empty()) return true;
  if (!AddFoundDataToSolver(false)) return false;
  bool isAnyRuleMade = false;
  for (TippingData& data : tipping) {
    // An entity that cannot move gets no rule. Its position stays as it was, and the loop below
    // takes a negative one to mean that there is no rule to ask about.
    if (!data.canMove) continue;
    data.rulePosition = AddFoundRule({QOR::RuleTypeDoNotMove, {{data.entity, nullptr}}});
    isAnyRuleMade = true;
  }
  if (!isAnyRuleMade) return true;
  if (!AddFoundRulesToSolver()) return false;
  for (TippingData& data : tipping) {
    data.wasRuleSolved = data.rulePosition >= 0 && rules_.GetRules()[data.rulePosition].WasSolved(solver_);
  }
  return true;
}

// What cannot stay where it is, nothing tips about.
bool ConfigureManager::RemoveFailedTippingPoints(std::vector<TippingData>& tipping) {
  bool areAllRemoved = true;
  for (const TippingData& data : tipping) {
    if (!data.IsStillToTip()) continue;
    std::vector<TippingPointData> points;
    for (const int index : data.foundDataIndices) points.push_back(*foundData_->GetRecords()[index].tippingPoint);
    // Without points there is nothing to remove, which counts as removed. A refusal by the solver
    // does not stop the loop: the other entries are still handled, and the failure shows in the
    // return value.
    const bool isRemoved = points.empty() || solver_->Rules().RemoveTippingPoints(points);
    areAllRemoved &= isRemoved;
    if (data.rulePosition >= 0) {
      rules_.GetRules()[data.rulePosition].SetConfigureRuleStatus(solver_, ConfigureRule::Removed);
    }
    if (isRemoved && data.kind == TippingData::Kind::VirtualVertex) {
      // The defining references are collected before the vertex is destroyed, as it cannot be
      // asked for them afterwards. If its points could not be removed, the vertex stays.
      std::vector<ReferenceBase*> references;
      data.virtualVertex->GetDefiningReferenceArray(references);
      createdReferences_.insert(references.begin(), references.end());
      data.virtualVertex->Destroy();
    }
  }
  return areAllRemoved;
}

}  // namespace VOVERAD019
