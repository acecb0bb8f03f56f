// What lies beyond a face that is tangent to a seed: it moves too when it fits, else the edit may tip where the two
// meet.

#include <algorithm>
#include <array>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "geometry/GeometryUtils.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

int GetHeadTag(const EquivalenceClass& members) {
  const Reference* const head = members.GetHeadReference();
  return head ? head->GetEntityTag() : 0;
}

GeometryData GetHeadGeometry(const EquivalenceClass& members) {
  const Reference* const head = members.GetHeadReference();
  return head ? GeometryData(head->GetRefDefPair()) : GeometryData();
}

// The class at the other end; null when the relation is not between two classes, one of them this.
EquivalenceClass* GetClassAcross(const Relation& relation, const EquivalenceClass* from) {
  // The membership test matters: without it, a relation between two other classes would hand back
  // its first class as if it lay across from this one.
  const std::vector<EquivalenceClass*> classes = relation.IsBetweenEquivalenceClasses();
  if (classes.size() != 2 || !std::ranges::count(classes, from)) return nullptr;
  return classes[0] == from ? classes[1] : classes[0];
}

// Planes; round faces with one direction; or planes and round faces on either side of each other.
bool DoTangentsFit(const GeometryData& from, const GeometryData& across, const GeometryData& beyond) {
  const auto isPlane = [](const GeometryData& data) { return data.GetEffectiveKind() == DimSysGTypePlane; };
  const auto areRoundAndParallel = [](const GeometryData& a, const GeometryData& b) {
    const auto isRound = [](const GeometryData& data) {
      return data.GetEffectiveKind() == DimSysGTypeCylinder || data.GetEffectiveKind() == DimSysGTypeCone;
    };
    return isRound(a) && isRound(b) && AreDirsParallel(a.GetDirection(), b.GetDirection());
  };
  // Plane, cylinder, plane fits, and so does plane, cylinder, cylinder when the two axes are
  // parallel. Cylinder, plane, cylinder needs parallel axes at both ends, while cylinder, plane,
  // plane fails, because a plane beyond a round face is accepted only across another round face of
  // the same direction.
  if (isPlane(from)) return isPlane(beyond) || areRoundAndParallel(across, beyond);
  return areRoundAndParallel(from, beyond) || (isPlane(beyond) && areRoundAndParallel(from, across));
}

}  // namespace

// Starts from the tangencies already found for the seed. The seed must have a reference that
// belongs to exactly one class; with none or several it is unclear which class the tangency is
// seen from, and nothing is followed.
void ConfigureManager::DoTangentFromSeedPropagation(int level, const RefDefPair& seed,
                                                    std::vector<int>& tangentEntities,
                                                    std::vector<Relation*>& relations, QOR::ResultType& result) {
  if (relations.empty()) return;
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(seed.entity, seed.instance);
  if (!reference) return;
  const std::vector<EquivalenceClass*> classes = reference->GetEquivalenceClasses();
  if (classes.size() != 1) return;
  // The walk needs its own copy, since the call below appends to relations and could invalidate
  // the iterators. What is appended is not followed in this call.
  const std::vector<Relation*> found = relations;
  for (Relation* const relation : found) {
    if (relation->GetRelationType() == QOR::RelationTypeTangent)
      DoTangentFromTangentPropagation(level, classes.front(), relation, tangentEntities, relations, result);
  }
}

// Takes one step past the tangency: seed class, tangent class, then whatever touches the latter
// elsewhere. The outcome is either a pivot, when nothing lies beyond, or the classes beyond
// together with the relations that lead to them, when the three geometries fit. Otherwise the
// outputs stay as they were.
void ConfigureManager::DoTangentFromTangentPropagation(int level, EquivalenceClass* seedClass, Relation* tangent,
                                                       std::vector<int>& tangentEntities,
                                                       std::vector<Relation*>& relations, QOR::ResultType& result) {
  const auto isFixed = [this](const EquivalenceClass& members) {
    const Reference* const head = members.GetHeadReference();
    return head && IsRefDefPairFixed(head->GetRefDefPair());
  };
  // Marked before the other checks, so a tangency that is turned down below is not tried again
  // while it stays in the set, nor is it handled a second time when met from its other class.
  if (!processedTangentRelations_.insert(tangent).second) return;
  if (IsRelationOfEarlierFind(tangent) || IsRelationRelaxed(tangent) || isFixed(*seedClass)) return;
  EquivalenceClass* const tangentClass = GetClassAcross(*tangent, seedClass);
  if (!tangentClass || !seedClass->IsIdenticalClass() || !tangentClass->IsIdenticalClass() || isFixed(*tangentClass))
    return;
  // One surface goes on there.
  if (BaseOf(interaction_)->GetBXUtils().GeometryIsCoincident(GetHeadTag(*seedClass), GetHeadTag(*tangentClass)))
    return;

  TangentPath path = {seedClass, tangentClass};
  // The path may come back turned round, so from here on its own classes count and not seedClass
  // and tangentClass. False ends the step without a pivot.
  if (!FindClassesBeyond(level, *tangent, path)) return;
  if (path.beyond.empty()) {
    const int pivot = CreateTangentPivotVertex(path.from, path.across, result);
    if (pivot) tangentEntities.push_back(pivot);
    // Set even when no pivot came of it, be it for want of a shared edge or because the search was
    // stopped.
    tangentPropagations_[0] = true;
    return;
  }

  const GeometryData from = GetHeadGeometry(*path.from);
  // The first class can speak for the rest, because FindClassesBeyond has returned true only if
  // they all lie on one geometry.
  const GeometryData beyond = GetHeadGeometry(*path.beyond.front());
  if (!DoTangentsFit(from, GetHeadGeometry(*path.across), beyond)) return;
  const bool isPlane = from.GetEffectiveKind() == DimSysGTypePlane;
  // Two planar ends set entry 1 and two round ends entry 2. A plane at one end and a round face at
  // the other sets neither, though the classes are still passed on.
  if (isPlane == (beyond.GetEffectiveKind() == DimSysGTypePlane)) tangentPropagations_[isPlane ? 1 : 2] = true;

  NonPersistentObjectManager& found = BaseOf(interaction_)->GetNonPersistentObjectManager();
  for (EquivalenceClass* const members : path.beyond) {
    if (const int head = GetHeadTag(*members)) tangentEntities.push_back(head);
    found.SetFoundLevel(members, level);
  }
  // Empty when the path was turned round, as the relation back to the origin is not put into it.
  // Relations already found are skipped, which keeps them from being listed twice.
  for (Relation* const relation : path.relations) {
    if (found.IsFound(relation)) continue;
    found.SetFoundLevel(relation, level);
    relations.push_back(relation);
  }
}

bool ConfigureManager::IsRelationOfEarlierFind(Relation* relation) const {
  return IsRelationCreated(relation) && !IsRelationFound(relation);
}

// False when there is no contact, or what lies beyond does not lie on one geometry. A seed that is itself the far side
// of a tangency looks back instead: what it came from lies beyond.
bool ConfigureManager::FindClassesBeyond(int level, const Relation& tangent, TangentPath& path) {
  int count = 0;
  Relation::RefDefPairs first, second;
  if (!tangent.GetPairsThatSatisfyRelation(count, first, second, false)) return false;
  // The pairs come in the order of the relation's own classes. They are swapped where needed so
  // that first holds members of path.from, on which both contact sets rely.
  if (tangent.IsBetweenEquivalenceClasses().front() != path.from) std::swap(first, second);
  PairLookUp fromContacts, acrossContacts;
  for (std::size_t i = 0; i < first.size(); ++i) {
    if (!AreMembers(first[i], second[i], tangent)) continue;
    fromContacts.insert(first[i]);
    acrossContacts.insert(second[i]);
  }
  if (fromContacts.empty()) return false;

  // The class was itself reached through a tangency, so the way on is the way back. With exactly
  // one such tangency, A to B, seen from B with C across, the path B, C becomes A, B with C
  // beyond. With none or several the path is left with nothing beyond, and the caller looks for a
  // pivot between B and C.
  if (newTangentEntities_.contains(GetHeadTag(*path.from))) {
    const std::vector<Relation*> back = FindAdjacentTangentRelations(path.across, path.from, fromContacts, true);
    EquivalenceClass* const origin = back.size() == 1 ? GetClassAcross(*back.front(), path.from) : nullptr;
    if (origin) path = {origin, path.from, {path.across}};
    return true;
  }
  // This has to come before the contacts are read, as those are built only from tangencies the
  // class already has. Each member is searched once, whichever path leads to it.
  for (const RefDefPair& pair : path.across->GetAllReferences(true)) {
    if (!searchedTangents_.insert(pair).second) continue;
    BaseOf(interaction_)->GetRelationshipFinder().FindRelationships(level, pair, {}, false);
  }
  path.relations = FindAdjacentTangentRelations(path.from, path.across, acrossContacts, false);
  for (const Relation* const relation : path.relations) path.beyond.push_back(GetClassAcross(*relation, path.across));
  // Several relations may lead to the same class, hence the cheap comparison before the kernel is
  // asked. An empty list also gives true, which is how the caller learns that a pivot is wanted.
  return std::ranges::all_of(path.beyond, [&](const EquivalenceClass* members) {
    return members == path.beyond.front() ||
           BaseOf(interaction_)->GetBXUtils().GeometryIsCoincident(GetHeadTag(*members), GetHeadTag(*path.beyond[0]));
  });
}

bool ConfigureManager::AreMembers(const RefDefPair& first, const RefDefPair& second, const Relation& relation) const {
  const FoundDataManager& found = BaseOf(interaction_)->GetFoundDataManager();
  // Both ends must be known and still belong to their classes as far as this relation goes; one
  // relaxed membership is enough to discount the contact.
  return std::ranges::all_of(std::array{first, second}, [&](const RefDefPair& pair) {
    const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
    return reference && !found.IsMembershipRelaxed(reference, &relation);
  });
}

// Tangencies of the class to others than the excluded one, where one of those members takes part.
std::vector<Relation*> ConfigureManager::FindAdjacentTangentRelations(EquivalenceClass* excluded,
                                                                      EquivalenceClass* from,
                                                                      const PairLookUp& touching,
                                                                      bool skipEarlierFinds) {
  const ClassContacts& contacts = GetContacts(*from);
  // Positions in the list of tangencies, held in a set: a relation met through many members is
  // taken once, and the result keeps the order of that list.
  std::set<int> places;
  for (const RefDefPair& member : touching) {
    const auto found = contacts.ofMember.find(member);
    if (found == contacts.ofMember.end()) continue;
    for (const auto& [tangency, other] : found->second) {
      if (AreMembers(member, other, *contacts.tangencies[tangency])) places.insert(tangency);
    }
  }
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::vector<Relation*> adjacent;
  for (const int place : places) {
    Relation* const relation = contacts.tangencies[place];
    if (IsRelationRelaxed(relation) || (skipEarlierFinds && IsRelationOfEarlierFind(relation))) continue;
    const EquivalenceClass* const other = GetClassAcross(*relation, from);
    // A class on the same surface as the excluded one is no way on either, even if it is a
    // separate class. The other class needs no null check, since GetContacts records contacts only
    // for relations that have one.
    if (other == excluded || kernel.GeometryIsCoincident(GetHeadTag(*excluded), GetHeadTag(*other))) continue;
    adjacent.push_back(relation);
  }
  return adjacent;
}

// A class of thousands is met from each of those that touch it: who touches whom is worked out once, and again when it
// has got more members or tangencies.
const ConfigureManager::ClassContacts& ConfigureManager::GetContacts(const EquivalenceClass& members) {
  const Reference* const head = members.GetHeadReference();
  std::vector<Relation*> tangencies =
      head ? head->CollectRelationsOfType(QOR::RelationTypeTangent) : std::vector<Relation*>();
  ClassContacts& contacts = contacts_[members.GetTag()];
  if (contacts.tangencies == tangencies && contacts.memberCount == members.GetMemberCount()) return contacts;
  // Replacing the whole entry also empties ofMember, whose numbers are positions in the old list
  // and would point at the wrong relations in the new one.
  contacts = {std::move(tangencies), members.GetMemberCount()};
  for (int i = 0; i < static_cast<int>(contacts.tangencies.size()); ++i) {
    const Relation& relation = *contacts.tangencies[i];
    if (!GetClassAcross(relation, &members)) continue;
    int count = 0;
    Relation::RefDefPairs first, second;
    relation.GetPairsThatSatisfyRelation(count, first, second, false);
    if (relation.IsBetweenEquivalenceClasses().front() != &members) std::swap(first, second);
    for (std::size_t j = 0; j < first.size(); ++j) contacts.ofMember[first[j]].push_back({i, second[j]});
  }
  return contacts;
}

// The point, real or virtual, about which the edit may tip where members of the two classes share an edge; 0 for none.
int ConfigureManager::CreateTangentPivotVertex(EquivalenceClass* first, EquivalenceClass* second,
                                               QOR::ResultType& result) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::vector<std::pair<int, int>> edges;
  // Each face of the second class gives at most one edge, the first found. If face 11 shares edge
  // 5 with face 21 and edge 6 with face 22, only (5, 11) is noted; a face that shares none adds
  // nothing.
  for (const RefDefPair& face : second->GetAllReferences()) {
    for (const RefDefPair& other : first->GetAllReferences()) {
      const int edge = kernel.FacesGetCommonEdge(other.entity, face.entity);
      if (!edge) continue;
      edges.emplace_back(edge, face.entity);
      break;
    }
  }
  if (edges.empty()) return 0;

  VirtualVertexFoundation::Pivots pivots;
  const bool isFound = VirtualVertexFoundation::s_findPivotPoints(interaction_, nullptr, edges, pivots);
  // Asked before the pivots are looked at, so that a stop is reported as aborted through result;
  // the 0 alone would read as no pivot.
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionPivotVertex)) {
    result = QOR::ResultTypeAborted;
    return 0;
  }
  if (!isFound || pivots.empty()) return 0;
  return pivots.front().isVirtual ? GetOrMakePivot(pivots.front(), result) : pivots.front().vertex;
}

// Prefers a virtual vertex that the defining entities already have in common, and makes one only
// when there is none. Entities for which no reference can be had are left out. Gives 0 when the
// making fails.
int ConfigureManager::GetOrMakePivot(const PivotVertexData& pivot, QOR::ResultType& result) {
  std::vector<Reference*> references;
  for (const int entity : pivot.definingEntities)
    if (Reference* const reference = Reference::Create(interaction_, entity, nullptr)) references.push_back(reference);

  NonPersistentObjectManager& found = BaseOf(interaction_)->GetNonPersistentObjectManager();
  VirtualVertex* vertex = interaction_->FindCommonVirtualVertex(references);
  if (!vertex) {
    vertex = VirtualVertex::Create(interaction_, references, pivot.position, result);
    if (vertex) found.AddFoundObject(vertex, propagationLevel_);
  } else if (found.IsCreated(vertex)) {
    found.SetFoundLevel(vertex, propagationLevel_);
  }
  return vertex ? vertex->GetVirtualPointEntityTag() : 0;
}

}  // namespace VOVERAD019
