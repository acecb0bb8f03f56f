// Relations of wires: which of them hold as one body, and what they tie together.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/EntitiesWithImpliedRadius.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/offsets/OffsetChain.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

// Answers questions about relations between wires: which are to be added as rigid groups, which
// edges and free ends a symmetry pairs, which side of an offset the seeds lie on, and whether two
// references share a distance. Symmetries and offsets both start from the satisfying pairs that
// tangency_ supplies, then filter or extend them. The answers about offset sides are kept in
// isOnSideOfSeed_, so the seeds must be settled before the first such question. Relations that are
// being edited are never reported as rigid groups.
bool ConnectedProfiles::ShouldAddRelationAsRigidGroups(Relation& relation) {
  const OperationsManager& operations = *manager_.GetOperationsManager();
  const bool isEdited =
      operations.IsRelationBeingChanged(&relation) || operations.IsRelationOrEquivalenceClassBeingAdded(&relation);
  if (isEdited || !relation.ContainsProfileEntities() || manager_.Relations().AutoRelaxIncludesRelation(&relation)) {
    return false;
  }
  const QOR::RelationType type = relation.GetRelationType();
  return (type == QOR::RelationTypeCoincident && IsMadeRigidOnHeldEdge(relation)) ||
         (type == QOR::RelationTypeOffset && IsOffsetHeldRigidly(relation));
}

bool ConnectedProfiles::IsMadeRigidOnHeldEdge(const Relation& relation) const {
  Relation::RefDefPairs first, second;
  if (!relation.IsLiesOnEdgeRelation(first, second)) return false;
  // The two lists run in parallel, and the vertex of a pair may stand in either. If neither entity
  // is a vertex, the check below rejects the pair.
  for (std::size_t i = 0; i < first.size(); ++i) {
    const bool isFirstVertex = kernel_.EntityIsVertex(first[i].entity);
    const RefDefPair& vertex = isFirstVertex ? first[i] : second[i];
    const RefDefPair& other = isFirstVertex ? second[i] : first[i];
    // The vertex itself must have been made rigid, while for the other entity being rigidly
    // selected is enough. One such pair decides for the whole relation.
    if (kernel_.EntityIsVertex(vertex.entity) && manager_.IsMadeRigid(vertex) &&
        manager_.IsRigidlySelectedOrMadeRigid(other)) {
      return true;
    }
  }
  return false;
}

// A distance that stays: dragging a vertex would otherwise leave the shape of an open wire to chance.
bool ConnectedProfiles::IsOffsetHeldRigidly(Relation& relation) {
  // Only a distance that is constrained to its value can be held. Loop offsets, and those whose
  // distance is defined through rules, are left to other handling.
  if (!relation.GetIsValueConstrained() || relation.IsLoopOffsetRelation() ||
      BaseOf(interaction_).DefineOffsetRelationDistanceAsRules(&relation)) {
    return false;
  }
  Pairs seeds;
  manager_.GetSeedData(seeds);
  const bool isVertexDragged = std::ranges::any_of(seeds, [this](const RefDefPair& seed) {
    return BaseOf(interaction_).EntityIsProfileOrSketchVertex(seed.entity);
  });
  // Without a dragged vertex the relation still qualifies if an edge that it references ends
  // freely.
  if (!isVertexDragged && !ReferencesEdgeWithFreeEnd(relation)) return false;
  const int entity = relation.GetReference(0)->GetEntityTag();
  // Only the first reference is examined. A line passes at once; another curve needs a constrained
  // radius.
  return kernel_.EntityGetGeometryClass(entity) == EntityClass::Line ||
         manager_.TestGetEntitiesWithImpliedRadiusCache().IsRadiusConstrained(entity).isConstrained;
}

bool ConnectedProfiles::ReferencesEdgeWithFreeEnd(const Relation& relation) {
  std::set<int> entities;
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    EquivalenceClass* headed = nullptr;
    // A head stands for its whole class, so the members are collected in its place and a free end
    // on one of them counts too. Other references contribute just their own entity.
    if (!reference->IsEquivalenceClassHeadReference(&headed)) {
      entities.insert(reference->GetEntityTag());
      continue;
    }
    const Pairs members = headed->GetAllReferences();
    manager_.Find().FindEquivalenceClassesAndRelations(members, false);
    for (const RefDefPair& member : members) entities.insert(member.entity);
  }
  return std::ranges::any_of(
      entities, [this](int entity) { return kernel_.EntityIsEdge(entity) && kernel_.EdgeHasFreeEnd(entity); });
}

// Symmetries.

ConnectedProfiles::EntityPairs ConnectedProfiles::ProfileSymmetricRelationGetSymmetricPairs(Relation& relation) {
  // An empty result covers both a relation that does not count at present, being dangling,
  // relaxed, invalid or with an empty class, and one that has no held pairs.
  EntityPairs pairs;
  if (!HasWires() || relation.GetIsDangling() || !relation.IsReferenceCombinationValid() ||
      manager_.IsRelationRelaxed(&relation) || relation.HasEmptyEquivalenceClass()) {
    return pairs;
  }
  const FoundDataManager& found = BaseOf(interaction_).GetFoundDataManager();
  // Both partners must be edges with a known reference whose membership in this relation is not
  // relaxed. Pairs of other entities are passed over.
  const auto isHeld = [&](const RefDefPair& pair) {
    const Reference* const reference = kernel_.EntityIsEdge(pair.entity) ? FindReference(pair) : nullptr;
    return reference && !found.IsMembershipRelaxed(reference, &relation);
  };
  for (const auto& [first, second] : tangency_->RelationGetSatisfyingPairs(relation)) {
    if (!isHeld(first) || !isHeld(second)) continue;
    pairs.emplace_back(first.entity, second.entity);
    // The free ends follow directly after their edges, so the result mixes pairs of edges with
    // pairs of vertices.
    std::ranges::copy(PairMirroredFreeEnds(first.entity, second.entity, relation), std::back_inserter(pairs));
  }
  return pairs;
}

// The relation must carry its plane as the third reference, which is read without a check.
ConnectedProfiles::EntityPairs ConnectedProfiles::PairMirroredFreeEnds(int first, int second,
                                                                       const Relation& relation) {
  EntityPairs pairs;
  GeometryDefinition plane;
  kernel_.EntityGetGeometryDefinition(relation.GetReference(2)->GetEntityTag(), plane);
  for (const int end : kernel_.EdgeCountFreeEnds(first)) {
    if (BaseOf(interaction_).GetProfileModelUtils().ProfileVertexEdgesDiffer(end)) continue;
    const Vec place = kernel_.VertexGetPosition(end);
    for (const int other : kernel_.EdgeCountFreeEnds(second)) {
      // With the plane x = 0, an end at (3, 1, 0) is paired with one at (-3, 1, 0). The search
      // goes on after a match, so one end can occur in several pairs.
      if (IsMirrorImageInPlane(place, kernel_.VertexGetPosition(other), plane.position, plane.axis)) {
        pairs.emplace_back(end, other);
      }
    }
  }
  return pairs;
}

// Looks twice: first for relations that name the two entities themselves, then for those that name
// the heads of their identical classes. Nothing removes duplicates, so a relation that both
// lookups return is listed twice.
std::vector<Relation*> ConnectedProfiles::ProfileVertexGetSymmetricRelations(int first, int second,
                                                                             const RefDefPair* plane) const {
  Pairs pairs = {{first, nullptr}, {second, nullptr}};
  if (plane) pairs.push_back(*plane);
  std::vector<Relation*> relations;
  // The pairs are captured by reference, so the second call searches with the heads that have been
  // put in place by then.
  const auto add = [&] {
    std::ranges::copy_if(Relation::FindCommonRelations(&interaction_, pairs, QOR::RelationTypeSymmetric),
                         std::back_inserter(relations),
                         [this](const Relation* relation) { return !manager_.IsRelationRelaxed(relation); });
  };
  add();
  const Reference* heads[2] = {};
  for (int i = 0; i < 2; ++i) {
    const EquivalenceClass* const identical = manager_.Relations().RefDefPairGetUsingIdenticalClass(pairs[i]);
    heads[i] = identical ? identical->GetHeadReference() : nullptr;
  }
  // Both entities need a head; a head is not combined with a plain entity. The plane, if given,
  // stays as the third pair in both searches.
  if (heads[0] && heads[1]) {
    for (int i = 0; i < 2; ++i) pairs[i] = heads[i]->GetRefDefPair();
    add();
  }
  return relations;
}

// Offsets.

std::vector<Relation*> ConnectedProfiles::ProfileEntityGetIdenticalClassOffsetRelations(const RefDefPair& pair) const {
  const EquivalenceClass* const identical = manager_.Relations().RefDefPairGetUsingIdenticalClass(pair);
  const Reference* const head = identical ? identical->GetHeadReference() : nullptr;
  if (!head) return {};
  std::vector<Relation*> relations = head->GetRelationsOfType(QOR::RelationTypeOffset, false);
  std::erase_if(relations, [this](const Relation* relation) {
    const FoundDataManager& found = BaseOf(interaction_).GetFoundDataManager();
    // With exactly two references, one relaxed membership leaves the offset nothing to hold, so it
    // is dropped. With more references the memberships are not examined.
    return manager_.IsRelationRelaxed(relation) ||
           (relation->GetNumReferences() == 2 &&
            std::ranges::any_of(relation->GetReferences(), [&](const ReferenceBase* reference) {
              return found.IsMembershipRelaxed(reference, relation);
            }));
  });
  return relations;
}

// The answer is worked out for both sides at once and remembered, so asking about a neighbour on
// the same offset costs only a lookup.
bool ConnectedProfiles::ProfileEntityIsInOffsetChainWithSeed(int entity) {
  if (const auto known = isOnSideOfSeed_.find(entity); known != isOnSideOfSeed_.end()) return known->second;
  const EquivalenceClass* const identical = manager_.Relations().RefDefPairGetUsingIdenticalClass({entity, nullptr});
  const Reference* const head = identical ? identical->GetHeadReference() : nullptr;
  const std::vector<Relation*> offsets =
      head ? head->GetRelationsOfType(QOR::RelationTypeOffset, false) : std::vector<Relation*>();
  if (!offsets.empty()) {
    // Only the first offset of the head is followed. The rest of the chain comes in through
    // GetSidesOfOffset.
    const Sides sides = GetSidesOfOffset(*offsets.front());
    for (const std::set<int>* const side : {&sides.first, &sides.second}) {
      const bool isOfSeed = std::ranges::any_of(*side, [this](int each) { return manager_.IsInitialSeedEntity(each); });
      // If the sides are {4, 5} and {8, 9} and the seed is 5, then 4 and 5 are stored as true, 8
      // and 9 as false.
      for (const int each : *side) isOnSideOfSeed_[each] = isOfSeed;
    }
  }
  // An entity without an offset, or one found on neither side, has no entry yet. The index
  // operator creates it as false, which is also what later calls will get.
  return isOnSideOfSeed_[entity];
}

// All that lies on either side of it: what it ties, the chain that the find has seen, and what is identical to these.
ConnectedProfiles::Sides ConnectedProfiles::GetSidesOfOffset(Relation& relation) {
  Sides sides;
  const ProfileTangency::SatisfyingPairs& pairs = tangency_->RelationGetSatisfyingPairs(relation);
  // Both sides stay empty here, so the caller has nothing to mark.
  if (pairs.empty()) return sides;
  for (const auto& [first, second] : pairs) {
    sides.first.insert(first.entity);
    sides.second.insert(second.entity);
  }
  const std::pair<int, int> start = {pairs.front().first.entity, pairs.front().second.entity};
  GeometricFinder* const finder = BaseOf(interaction_).GetRelationshipFinder().GetGeometricFinder();
  if (const OffsetChain* const chain = finder ? finder->GetFoundOffsetChain(start.first, start.second) : nullptr) {
    const std::vector<OffsetEntityPair>& chained = chain->GetOffsetEntityPairs();
    // The chain may have been found from the other side. If the relation starts with (4, 8) and
    // the chain holds (8, 4), it is reversed, and its pair (9, 5) puts 5 on the first side and 9
    // on the second. Without the swap the two sides would mix and a seed would seem to lie on
    // both.
    const bool isReversed = std::ranges::any_of(chained, [&](const OffsetEntityPair& pair) {
      return pair.first == start.second && pair.second == start.first;
    });
    for (const OffsetEntityPair& pair : chained) {
      sides.first.insert(isReversed ? pair.second : pair.first);
      sides.second.insert(isReversed ? pair.first : pair.second);
    }
  }
  // This comes after the chain, so that entities identical to its links are taken in as well.
  AddIdenticalEntities(sides.first);
  AddIdenticalEntities(sides.second);
  return sides;
}

// Widens the set until it is closed: whatever a class adds is opened in turn, since it may lead to
// another class. An entity is opened again only if it was new to the side, and each class is
// expanded once, so the walk ends even when classes refer to one another.
void ConnectedProfiles::AddIdenticalEntities(std::set<int>& side) const {
  std::set<const EquivalenceClass*> met;
  std::vector<int> open(side.begin(), side.end());
  while (!open.empty()) {
    const int entity = open.back();
    open.pop_back();
    const Reference* const reference = FindReference({entity, nullptr});
    const EquivalenceClass* const members = reference ? reference->GetEquivalenceClass(0) : nullptr;
    if (!members || !met.insert(members).second) continue;
    Pairs pairs = members->GetMembersIncludingRedundantForIdenticalECOnly();
    // The head is added separately in case the member list leaves it out; the set absorbs it if it
    // was there already.
    if (members->GetHeadReference()) pairs.push_back(members->GetHeadReference()->GetRefDefPair());
    for (const RefDefPair& pair : pairs) {
      if (side.insert(pair.entity).second) open.push_back(pair.entity);
    }
  }
}

// Distances.

bool ConnectedProfiles::ReferencesShareDistanceRelation(const ReferenceBase& first, const ReferenceBase& second,
                                                        bool countDirected) {
  // Both references must belong to the very same relation, compared by pointer. Two separate
  // distances of equal value do not count.
  const auto share = [&](QOR::RelationType type) {
    const std::vector<Relation*> own = first.CollectRelationsOfType(type);
    return std::ranges::any_of(second.CollectRelationsOfType(type),
                               [&](const Relation* relation) { return std::ranges::count(own, relation) > 0; });
  };
  return share(QOR::RelationTypeDistance) || (countDirected && share(QOR::RelationTypeDirectedDistance));
}

namespace {

// Points that relations put into the middle of what the reference names.
std::vector<const ReferenceBase*> GetCentres(const ReferenceBase& reference) {
  std::vector<const ReferenceBase*> centres;
  for (const Relation* const relation : reference.CollectRelationsOfType(QOR::RelationTypeCoincident)) {
    // A boundary coincidence puts the point onto the curve and not into its middle, so it gives no
    // centre.
    if (relation->GetRelationSubtype(&reference) == QOR::RelationSubtypeBoundary) continue;
    std::ranges::copy_if(relation->GetReferences(), std::back_inserter(centres), [](const ReferenceBase* other) {
      return BXUtils().EntityGetGeometryClass(other->GetEntityTag()) == EntityClass::Point;
    });
  }
  return centres;
}

}  // namespace

// Compares every centre of the first with those of the second until one pair shares a distance. If
// either reference has no centre the answer is false. A distance between the references themselves
// is not considered here; ReferencesShareDistanceRelation answers that.
bool ConnectedProfiles::ReferencesHaveCentresWithDistanceRelation(const ReferenceBase& first,
                                                                  const ReferenceBase& second, bool countDirected) {
  const std::vector<const ReferenceBase*> others = GetCentres(second);
  return std::ranges::any_of(GetCentres(first), [&](const ReferenceBase* centre) {
    return std::ranges::any_of(others, [&](const ReferenceBase* other) {
      return ReferencesShareDistanceRelation(*centre, *other, countDirected);
    });
  });
}

}  // namespace VOVERAD019
