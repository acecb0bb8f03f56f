/*
 * Runs the geometric find for one level and turns its outcome into found data and the next
 * frontier. Relations, rules and tangent faces are first gathered over the seeds. Tangents then
 * become tipping data, while rules and relations yield pairs that are expanded through their
 * equivalence classes. Entities touched by a relation are moved into the solver on the way, which
 * withdraws an earlier pure mark. The pairs are built into found data before they join the
 * frontier, and a failure or abort comes back as the result.
 */
#include <algorithm>
#include <iterator>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "features/ModelDataCache.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019 {

QOR::ResultType ConfigureManager::FindAndPropagateRelationships(int level, const Pairs& seeds, Frontier& next,
                                                                std::vector<TippingData>& tipping) {
  std::vector<Relation*> relations;
  std::vector<ConfigureRule> rules;
  std::vector<int> tangents;
  QOR::ResultType result{};
  for (const RefDefPair& seed : seeds) {
    RelationshipFinder::Found found;
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionGeometricFindSeed))
      found.result = QOR::ResultTypeAborted;
    else
      found = BaseOf(interaction_)->GetRelationshipFinder().FindRelationships(level, seed, {}, true);
    result = found.result;
    if (!result) DoTangentFromSeedPropagation(level, seed, tangents, found.relations, result);
    // The first failure ends the gathering. What earlier seeds gave is kept, and its tangents and
    // rules are still worked through below before the result is returned.
    if (result) break;
    std::ranges::copy(found.relations, std::back_inserter(relations));
    for (const ConfigureRuleCluster& cluster : found.ruleClusters)
      std::ranges::copy(cluster.GetRules(), std::back_inserter(rules));
  }

  RemoveReachedTangents(seeds, tangents);
  // Only tangents met for the first time go on, so one known from an earlier level does not tip
  // again through this list.
  std::erase_if(tangents, [this](int entity) { return !tangentEntities_.insert(entity); });
  newTangentEntities_.insert(tangents.begin(), tangents.end());
  AddEndsBeyondCarriedEyes(seeds, tangents);
  CreateTippingData(tangents, tipping);

  Pairs pairs;
  Pairs reached;
  for (const ConfigureRule& rule : rules) {
    for (const RefDefPair& pair : rule.GetPairs()) {
      AddRelationData({level, pairs, reached}, pair);
      AddEquivalenceClassData({level, pairs, reached}, pair);
    }
    AddFoundRule(rule);
  }
  if (!result && !AddFoundRelations(level, seeds, relations, pairs, reached)) result = configureResult_;
  AddTippingDataForPivots(level, tipping);
  if (result) return result;
  // The lists join the frontier only after the build succeeds. A failure here leaves next.related
  // and next.walked as they were, though next.features may have grown.
  if (!BuildFoundDataFromRefDefPairs(level, pairs, reached, true, &next.features)) return configureResult_;
  std::ranges::copy(pairs, std::back_inserter(next.related));
  std::ranges::copy(reached, std::back_inserter(next.walked));
  return {};
}

// What is reached as soon as its partner beyond a tangent face does not wait for that one to give way. Neither does
// what lies on one surface with it, which follows it in the list.
void ConfigureManager::RemoveReachedTangents(const Pairs& seeds, std::vector<int>& tangents) const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto isSeed = [&seeds](int entity) { return std::ranges::count(seeds, entity, &RefDefPair::entity) > 0; };
  std::vector<int> waiting;
  for (auto first = tangents.begin(); first != tangents.end();) {
    // Faces on one surface must be neighbours in the list, as each is compared with the first of
    // its run. In the list 4, 5, 9 with 4 and 5 on one surface, a seed that 5 stands for removes 4
    // and 5 together, while 9 stays.
    const auto last =
        std::find_if(first + 1, tangents.end(), [&](int other) { return !kernel.GeometryIsCoincident(*first, other); });
    if (std::none_of(first, last, [&](int entity) { return StandsFor(entity, isSeed); }))
      waiting.insert(waiting.end(), first, last);
    first = last;
  }
  tangents = std::move(waiting);
}

bool ConfigureManager::AddFoundRelations(int level, const Pairs& seeds, const std::vector<Relation*>& relations,
                                         Pairs& next, Pairs& reached) {
  std::set<int> related;
  Pairs unused;
  // The set drops duplicate seeds and also serves below to recognise ends that are seeds
  // themselves and need no queueing.
  const PairSet known(seeds.begin(), seeds.end());
  const auto isStopped = [this] {
    const bool isAborted = QOR::StaticData::IsStoppedAt(QOR::CodePositionClassExpansion);
    if (isAborted) configureResult_ = QOR::ResultTypeAborted;
    return isAborted;
  };

  for (const RefDefPair& seed : known) {
    Pairs members;
    if (isStopped()) return false;
    AddEquivalenceClassData({level, next, members}, seed);
    // Only what the class walk marks as reached counts as related. What it queues goes straight
    // into next.
    for (const RefDefPair& member : members) related.insert(member.entity);
  }
  for (Relation* const relation : relations) {
    Pairs ends;
    if (isStopped()) return false;
    // Gathered before the propagation, so the entities of a relation count as related even when
    // PropagateRelation returns false and its ends are skipped.
    for (const ReferenceBase* const reference : relation->GetReferences()) related.insert(reference->GetEntityTag());
    if (!PropagateRelation({level, unused, ends}, relation)) continue;
    for (const RefDefPair& end : ends) {
      if (known.contains(end)) continue;
      next.push_back(end);
      AddEquivalenceClassData({level, next, unused}, end);
    }
  }
  // The set is complete by now, so each entity is brought in once, however many relations name it.
  for (const int entity : related) BringIntoSolver(level, entity);
  FollowRelatedAgain(level, next, reached);
  return true;
}

// What was left to the face change, since nothing held it, is held now.
void ConfigureManager::BringIntoSolver(int level, int entity) {
  Pairs unused;
  // The data was recorded as pure before this entity became related, so the mark is cleared in
  // place.
  for (ConfigureFoundData* const offset : foundData_->ContainsFaceInOffsetData(entity)) offset->isPure = false;
  if (ConfigureFoundData* const control = foundData_->ContainsEntityInCoincidentControl(entity))
    control->isPure = false;
  // A chain processed earlier is added again, now for a face that is held. The pairs it gives are
  // not passed on.
  if (processedReblendFaces_.contains(entity)) AddBlendChainData({level, unused, unused}, {entity}, true);
  reachedEntities_.insert(entity);
}

// The walk passes each pair once. For those that it has passed, what depends on their being reached is seen to here.
void ConfigureManager::FollowRelatedAgain(int level, Pairs& next, Pairs& reached) {
  Pairs unused;
  // A copy is needed because the steps below append to next, which could invalidate iterators over
  // it. Pairs added here are not looked at again in this call.
  const Pairs related = next;
  for (const RefDefPair& pair : related) {
    // Pairs that the walk has not passed yet are left to it.
    if (!processedPairs_.contains(pair)) continue;
    AddTippingDataFromFixedVertices(level, pair);
    AddVirtualVertexData({level, next, unused}, pair);
  }
  if (potentialFixedPlates_.IsEmpty()) return;
  for (const RefDefPair& pair : related) {
    if (!BaseOf(interaction_)->Model()->FaceIsLayerFace(pair.entity)) continue;
    // The index is looked up afresh for each pair, so none is kept across a call that may alter
    // the list of plates.
    const int plate = BaseOf(interaction_)->Model()->FaceGetPlate(pair.entity);
    if (const std::optional<int> index = potentialFixedPlates_.FindPlate(plate))
      TakePotentialFixedPlate({level, next, reached}, *index, pair, plate);
  }
}

}  // namespace VOVERAD019
