/*
 * Widens the set of pairs that a configure starts from. ExpandInitalSeeds works in waves: it
 * spreads the frontier over its places, adds offset and coincident partners, gathers the relations
 * that tie these to something else, and makes the unprocessed ends of those relations the next
 * frontier. Partners come either from the model or, in ExpandThroughConnections, from what
 * connections_ holds. Both searches replace the list they are given with one that has each kept
 * entity in all its places.
 */
#include <algorithm>
#include <iterator>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"

namespace VOVERAD019 {

// What lies as a whole where a seed lies, by a relation or as a wall of equal thickness, is a seed too.
bool ConfigureManager::ExpandInitalSeeds(Pairs& seeds, RelationFinderInfo& info) {
  seedRelations_.clear();
  PairSet processed(seeds.begin(), seeds.end());
  Pairs frontier = seeds;
  bool isFound = true;
  for (int level = 1; isFound && !frontier.empty(); ++level) {
    Pairs next;
    std::set<int> added;  // an entity brings the same from each of its places
    for (const RefDefPair& pair : frontier) {
      if (added.insert(pair.entity).second) AddEntityRefDefPairs(pair, next, true);
    }
    ExpandThroughOffsetsAndCoincidentControls(next);

    std::vector<Relation*> relations;
    for (const RefDefPair& pair : next) FindFullyDefiningPersistentRelations(pair, relations);
    // A true result from ExpandSeeds ends the expansion and makes the answer false, but the pairs
    // of that wave are still added to seeds below. Empty seeds skip the loop and give true.
    isFound = !BaseOf(interaction_)->GetRelationFinder().ExpandSeeds(level, next, info, relations);
    // Only pairs not met before are added, which also lets the waves run dry.
    std::ranges::copy_if(next, std::back_inserter(seeds),
                         [&processed](const RefDefPair& pair) { return processed.insert(pair).second; });

    frontier.clear();
    for (Relation* const relation : relations) {
      seedRelations_.insert(relation);
      for (const int i : {0, 1}) {
        const ReferenceBase* const end = relation->GetReference(i);
        // With A and B tied by a relation and only A processed, B alone starts the next wave.
        if (end && !processed.contains(end->GetRefDefPair())) frontier.push_back(end->GetRefDefPair());
      }
    }
  }
  // Reset on both outcomes, so info does not carry the state of this expansion into its next use.
  info.GetVisitedInput().ClearData();
  info.SetLevel(0, 0);
  return isFound;
}

// Relations of the user that leave the other end nowhere else to be.
void ConfigureManager::FindFullyDefiningPersistentRelations(const RefDefPair& pair, std::vector<Relation*>& relations) {
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
  if (!reference || fixedReferences_.IsFixed(*reference)) return;
  const auto isPlane = [this](const ReferenceBase* end) {
    return end &&
           BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(end->GetEntityTag()) == EntityClass::Plane;
  };
  std::ranges::copy_if(reference->GetRelations(), std::back_inserter(relations), [&](Relation* relation) {
    const QOR::RelationType type = relation->GetRelationType();
    // A symmetric relation counts whatever its ends are; a coplanar one only if both ends exist
    // and are planes.
    return !IsRelationCreated(relation) && (type == QOR::RelationTypeSymmetric ||
                                            (type == QOR::RelationTypeCoPlanar && isPlane(relation->GetReference(0)) &&
                                             isPlane(relation->GetReference(1))));
  });
}

// Partners of each face, each once, as the model tells of them.
void ConfigureManager::ExpandThroughOffsetsAndCoincidentControls(Pairs& pairs) {
  std::set<int> seen;
  std::vector<int> entities;
  const auto addNew = [&](int face) {
    if (seen.insert(face).second) entities.push_back(face);
  };
  for (const RefDefPair& pair : pairs) {
    // seen holds partners too, so with pairs 1 and 2, and 2 an offset partner of 1, only 1 is
    // asked and the result is 1, 2. A skipped free-form blend is marked as seen as well, so no
    // later face brings it in.
    if (!seen.insert(pair.entity).second || IsFreeFormBlendOfChain(pair.entity)) continue;
    entities.push_back(pair.entity);
    if (BaseOf(interaction_)->Model()->FaceGetPlate(pair.entity)) continue;

    std::vector<QOROffsetData> offsets;
    BaseOf(interaction_)->Model()->FaceGetOffsetData(pair.entity, offsets);
    for (const QOROffsetData& offset : offsets) {
      if (IsFoundDataRelaxed({.type = ConfigureFoundDataType::Offset, .offset = offset})) continue;
      std::ranges::for_each(offset.side1Faces, addNew);
      std::ranges::for_each(offset.side2Faces, addNew);
    }
    std::vector<int> coincident;
    BaseOf(interaction_)->Model()->FaceGetCoiControlFaces(pair.entity, coincident);
    std::ranges::for_each(coincident, addNew);
  }
  pairs = GetPairsInAllInstances(entities);
}

// The same, as this configure knows them.
void ConfigureManager::ExpandThroughConnections(Pairs& pairs) {
  std::set<int> seen;
  std::vector<int> entities;
  const auto addNew = [&](int face) {
    if (seen.insert(face).second) entities.push_back(face);
  };
  for (const RefDefPair& pair : pairs) {
    if (!seen.insert(pair.entity).second || IsFreeFormBlendOfChain(pair.entity)) continue;
    entities.push_back(pair.entity);
    // Unlike the search in the model, this one tests neither for plates nor for relaxed offsets.
    if (const CoincidentControlData* const control = connections_->ContainsCoincidentControlFace(pair.entity))
      std::ranges::for_each(control->GetCoincidentFaces(), addNew);
    std::ranges::for_each(connections_->GetOffsetsFaces(pair.entity), addNew);
  }
  pairs = GetPairsInAllInstances(entities);
}

// It is made again, and shares no geometry with anything.
bool ConfigureManager::IsFreeFormBlendOfChain(int entity) const {
  return RelationFinder::IsGeneralSurfaceFace(entity) && connections_->ContainsTagAsBlend(entity);
}

// The unplaced pair comes first, then one for each instance of its part: entity 7 with instances a
// and b gives (7), (7, a), (7, b). Repeats are not filtered, so an entity listed twice gives its
// pairs twice.
ConfigureManagerBase::Pairs ConfigureManager::GetPairsInAllInstances(const std::vector<int>& entities) const {
  Pairs pairs;
  const bool isAnythingPlaced = !BaseOf(interaction_)->GetInstances().empty();
  for (const int entity : entities) {
    pairs.push_back({entity});
    if (!isAnythingPlaced) continue;
    for (Instance* const instance : GetInstancesOfPart(QORPart(interaction_, entity)))
      pairs.push_back({entity, instance});
  }
  return pairs;
}

}  // namespace VOVERAD019
