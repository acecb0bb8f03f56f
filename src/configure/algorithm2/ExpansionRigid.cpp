// What moves with a pair as one body, and what scales with it.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/Expansion.h"
#include "diagnostics/ExpansionTimer.h"
#include "features/ModelDataCache.h"
#include "features/patterns/MirrorManager.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Shared by all pairs that one seed leads to.
struct Expansion::RigidWalk {
  // Pairs whose ties were already followed for this seed. A pair reached a second time is passed
  // over, so ties that run in a circle come to an end.
  PairSet visited;
  // Set as soon as a group of the operations is found to hold a pair. From then on the groups are
  // not asked again for this seed.
  bool areOperationGroupsAdded = false;
  TagSet listed;  // entities, with all their places
};

// ExpandRigid gathers what is tied to one pair, and this loop then starts again from those pairs
// and from other places of their entities. rigidlyPropagated_ outlives the call, so a pair marked
// for an earlier seed is neither followed nor reported again. On false, reached keeps what was
// found up to then.
bool Expansion::ExhaustiveRigidAndInstancePropagation(const RefDefPair& seed, Pairs& reached) {
  RigidWalk walk;
  for (Pairs level = {seed}; !level.empty();) {
    Pairs next;
    for (const RefDefPair& pair : level) {
      if (rigidlyPropagated_.contains(pair) || IsAfterItsBase(pair, next)) continue;
      rigidlyPropagated_.insert(pair);
      reached.push_back(pair);

      RigidTies ties;
      if (!ExpandRigid(pair, walk, ties)) return false;
      // These pairs are all in walk.visited by now, so ExpandRigid finds nothing more for them on
      // the next level. They go there to be marked and reported.
      next.insert(next.end(), ties.pairs.begin(), ties.pairs.end());
      if (ties.areOneBody) RecordRigidCollections(pair, ties.pairs);
      manager_.AddEntityRefDefPairsOnce(pair, next, false, walk.listed);
    }
    level = std::move(next);
  }
  return true;
}

// An offset curve waits until what it is offset from was followed.
bool Expansion::IsAfterItsBase(const RefDefPair& pair, Pairs& next) const {
  int base = 0;
  if (!kernel_.EntityIsLabelledOffsetCurve(pair.entity) || !kernel_.OffsetCurveGetBaseEntity(pair.entity, base)) {
    return false;
  }
  if (rigidlyPropagated_.contains({base, nullptr})) return false;
  // The base goes in ahead of the curve, so the next level follows it first. If C is offset from B
  // and B from A, the levels are C, then B C, then A B B C, where the second B is skipped.
  next.insert(next.end(), {{base, nullptr}, pair});
  return true;
}

// Also by instance: what a placed part holds together moves with it.
void Expansion::RecordRigidCollections(const RefDefPair& pair, const Pairs& reached) {
  // With A and B in one instance, C in another and D in none, this records all four together, and
  // the loop below adds A with B. C is alone in its instance and makes no further collection.
  rigidCollections_.AddCollection(reached);
  if (!pair.instance && QORBody::QORBodyOfEntity(pair.entity).IsNotNull()) return;
  ByObject<Instance, Pairs> byInstance;
  for (const RefDefPair& each : reached) {
    if (each.instance) byInstance[each.instance].push_back(each);
  }
  for (const auto& [instance, pairs] : byInstance) {
    if (pairs.size() > 1) rigidCollections_.AddCollection(pairs);
  }
}

// A pair enters reached when it is taken up, not when it is found, so none is listed twice. The
// start comes first, unless it was visited before.
bool Expansion::ExpandRigid(const RefDefPair& start, RigidWalk& walk, RigidTies& reached) {
  for (Pairs level = {start}; !level.empty();) {
    RigidTies next;
    // Carried from level to level, because ExpandRigidStep reads the flag when it decides on the
    // base of an offset curve.
    next.areOneBody = reached.areOneBody;
    for (const RefDefPair& pair : level) {
      if (!walk.visited.insert(pair).second) continue;
      reached.pairs.push_back(pair);
      if (!ExpandRigidStep(pair, next)) return false;
      if (!walk.areOperationGroupsAdded) AddOperationRigidGroups(pair, walk, next);
    }
    reached.areOneBody = next.areOneBody;
    level = std::move(next.pairs);
  }
  return true;
}

bool Expansion::ExpandRigidStep(const RefDefPair& pair, RigidTies& ties) {
  using Times = InfoCollector;
  const auto timed = [this](Times::ExpansionStage stage, const auto& step) {
    return TimeExpansion(manager_, stage, step);
  };
  const int entity = pair.entity;
  if (!timed(Times::kExpandRigidRelationTime, [&] { return FollowRelationsRigidly(pair, ties); })) return false;
  const Pairs mirrored =
      timed(Times::kExpandRigidMirrorTime, [&] { return manager_.GetMirrorManager()->AddMirrorRigidity(pair); });
  // A mirror that brings in any pair makes the ties one body.
  if (!mirrored.empty()) ties.areOneBody = true;
  ties.pairs.insert(ties.pairs.end(), mirrored.begin(), mirrored.end());

  // Pairs with an instance, and entities without a body, skip these steps and have just relations,
  // mirrors and the offset base.
  if (!pair.instance && QORBody::QORBodyOfEntity(entity).IsNotNull()) {
    if (!timed(Times::kExpandRigidSheetMetalTime, [&] { return FollowLayerFaceRigidly(entity, ties); })) return false;
    timed(Times::kExpandRigidRPFTime, [&] { manager_.Features().AddConnectedRigidRPFData(pair, &ties); });
    timed(Times::kExpandRigidCoiUnderTime, [&] { manager_.Topology().AddConnectedCoiUnders(entity, true, &ties); });
    timed(Times::kExpandRigidPatternTime, [&] { manager_.Structures().AddConnectedPatternData(entity, &ties); });
    // The coordinate system is asked for only if the section step succeeds. A failure of either is
    // passed up and ends the whole propagation.
    const bool isDone = timed(Times::kExpandRigidSectionClusterTime,
                              [&] { return manager_.Structures().AddConnectedSectionData(pair, &ties); }) &&
                        timed(Times::kExpandRigidBodyCSysTime,
                              [&] { return manager_.Features().AddConnectedBodyCoordinateSystem(pair, &ties); });
    if (!isDone) return false;
  }
  int base = 0;
  // Comes last, because the steps above may set areOneBody. Without that flag an offset curve does
  // not bring its base along.
  if (ties.areOneBody && kernel_.EntityIsLabelledOffsetCurve(entity) &&
      kernel_.OffsetCurveGetBaseEntity(entity, base)) {
    ties.pairs.push_back({base, nullptr});
  }
  return true;
}

// What holds the edges of a wire together is found before it is followed.
bool Expansion::FollowRelationsRigidly(const RefDefPair& pair, RigidTies& ties) {
  if (BaseOf(interaction_).IsProfileOrSketchEntity(pair.entity)) {
    // The timer ends with this block and covers the search alone, while the caller's relation
    // stage counts search and following together.
    const ExpansionTimer timer(manager_, InfoCollector::kExpandRigidRelationGeometricFindTime);
    if (!manager_.Find().FindEquivalenceClassesAndRelations({pair})) return false;
  }
  return manager_.Relations().AddConnectedRelationData(pair, &ties);
}

bool Expansion::FollowLayerFaceRigidly(int entity, RigidTies& ties) {
  // Anything but a layer face is a success with nothing added, so the caller goes on. The model is
  // asked only about entities known to be faces.
  const bool isLayerFace = !manager_.IsEntityOnBodyWithCoordinateSystem(entity) && kernel_.EntityIsFace(entity) &&
                           BaseOf(interaction_).Model()->FaceIsLayerFace(entity);
  return !isLayerFace || manager_.SheetMetal().AddConnectedSheetMetalLayerFace(entity, &ties);
}

// What the staged operations move as one, or as several.
void Expansion::AddOperationRigidGroups(const RefDefPair& pair, RigidWalk& walk, RigidTies& ties) {
  const OperationsManager& operations = *manager_.GetOperationsManager();
  const auto add = [&](const Pairs& group) {
    // A group is taken whole, or not at all if the pair is not in it. The pair itself comes along
    // and is later skipped as visited.
    if (std::ranges::find(group, pair) == group.end()) return false;
    ties.pairs.insert(ties.pairs.end(), group.begin(), group.end());
    walk.areOperationGroupsAdded = true;
    return true;
  };
  Pairs group;
  operations.GetRigidGroupRefDefPairs(group);
  if (add(group)) {
    // Only this single group makes the ties one body and brings the made entities along. The
    // groups in the list below add their pairs without setting the flag.
    ties.areOneBody = true;
    const Pairs made = manager_.GetMadeRigidEntities();
    ties.pairs.insert(ties.pairs.end(), made.begin(), made.end());
  }
  std::vector<Pairs> groups;
  operations.GetRelationOperationMultipleRigidGroupRDPArray(groups);
  for (const Pairs& each : groups) add(each);
}

void Expansion::ExhaustiveScalablePropagation(const RefDefPair& seed, Pairs& reached) {
  const Pairs group = FindScalableGroup(seed);
  // A seed that scales alone leaves no collection, but is still reported as reached.
  if (group.size() > 1) scalableCollections_.AddCollection(group);
  reached.insert(reached.end(), group.begin(), group.end());
}

// Only wires scale, and each group is followed once.
Expansion::Pairs Expansion::FindScalableGroup(const RefDefPair& seed) {
  if (!interaction_.IsProfileEntity(seed.entity)) return {seed};
  PairSet group = {seed};
  interaction_.DetermineScalableProfileEntities({seed}, group, scalablyPropagated_);
  return {group.begin(), group.end()};
}

// What was found to move or to scale together.

bool Expansion::AreReferencesRigidlyCollected(const std::vector<Reference*>& references) const {
  // Asks whether one collection holds the edges together with their vertices. References to other
  // entities are passed over and do not count against the answer. The set drops repeats: two edges
  // that meet in a vertex give five pairs, not six.
  PairSet pairs;
  for (const Reference* const reference : references) {
    if (!kernel_.EntityIsEdge(reference->GetEntityTag())) continue;
    pairs.insert(reference->GetRefDefPair());
    for (const int vertex : kernel_.EdgeGetVertices(reference->GetEntityTag())) {
      // A 0 stands for no vertex. Vertices are looked up without an instance, even if the
      // reference to the edge has one.
      if (vertex) pairs.insert({vertex, nullptr});
    }
  }
  return rigidCollections_.AreRefDefPairsInSameEntityCollection({pairs.begin(), pairs.end()});
}

bool Expansion::AreReferencesScalable(const Pairs& pairs) const {
  Pairs all = pairs;
  // Stays 0 for several pairs or a pair with an instance, and then the collections alone decide.
  const int entity = pairs.size() == 1 && !pairs.front().instance ? pairs.front().entity : 0;
  if (entity && BaseOf(interaction_).IsProfileEntity(entity)) {
    const std::vector<Reference*> references = Reference::FindInteractionReferences(&interaction_, entity);
    if (references.size() == 1 && !references.front()->GetRelationsOfType(QOR::RelationTypeScalable, false).empty()) {
      return true;
    }
    if (BaseOf(interaction_).EntityIsProfileVertex(entity)) {
      // A vertex has to share a collection with the edges that meet in it, so they are asked for
      // together.
      for (const int edge : kernel_.VertexGetOrientedEdges(entity)) all.push_back({edge, nullptr});
    }
  }
  return scalableCollections_.AreRefDefPairsInSameEntityCollection(all);
}

bool Expansion::AreReferencesInOperationRigidGroups(const std::vector<Reference*>& references) const {
  // The set is fetched once for all references. An empty list gives true.
  const OperationsManager::RefDefPairSet group = manager_.GetOperationsManager()->GetRigidGroupRDPSet();
  return std::ranges::all_of(references,
                             [&](const Reference* reference) { return group.contains(reference->GetRefDefPair()); });
}

}  // namespace VOVERAD019
