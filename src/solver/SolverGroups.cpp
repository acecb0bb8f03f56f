/*
 * Gathers entities into groups that the solver moves as one, and merges the sets that hold their
 * nodes. The ways to make a group turn references or entities into pairs with a behaviour and end
 * in one common method, which keeps the group and adds offset construction. Nodes can join sets
 * one by one, so two sets may turn out to share a node; they are then united, with members, users
 * and profile planes passing to the kept set. A set with profile entities holds its own copy of
 * the profile's plane, at most one for each profile.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/Profile.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {

// A single reference of an unsuitable kind rejects the whole request, before any group is made.
// For an empty list the result is left unwritten.
EntityGroup* Solver::MakeEntityGroup(const std::vector<ReferenceBase*>& references, bool isScalable,
                                     QOR::ResultType* result) {
  if (references.empty()) return nullptr;
  std::vector<RefDefBehaviourPair> members;
  for (const ReferenceBase* const reference : references) {
    if (!reference->IsFEVGReference()) {
      SetSolveResult(QOR::ResultTypeNotAllowed);
      if (result) *result = QOR::ResultTypeNotAllowed;
      return nullptr;
    }
    members.push_back(reference->GetRefDefBehaviourPair());
  }
  return MakeEntityGroup(members, isScalable, nullptr, result);
}

EntityGroup* Solver::MakeEntityGroup(const std::vector<RefDefBehaviourPair>& members, bool isScalable,
                                     GeometryBase* geometry, QOR::ResultType* result) {
  QOR::ResultType made{};
  ownedEntityGroups_.push_back(
      EntityGroup::CreateEntityGroup(interaction_, *this, members, isScalable, geometry, &made));
  EntityGroup* const group = ownedEntityGroups_.back().get();
  if (!group) ownedEntityGroups_.pop_back();

  // Offset construction goes by entity, so an entity that appears in three instances is handled
  // once. The first result other than zero ends the loop and is what the caller gets.
  std::set<int> seen;
  for (const auto& [pair, behaviour] : members) {
    if (made) break;
    if (!seen.insert(pair.entity).second) continue;
    const bool isOffsettable = BXUtils().EntityGetClass(pair.entity) == EntityClass::Face ||
                               BaseOf(interaction_)->IsProfileEntity(pair.entity);
    if (isOffsettable) AddOffsetConstruction(pair.entity, &made);
  }
  if (result) *result = made;
  return group;
}

EntityGroup* Solver::MakeRigidEntityGroup(const std::vector<int>& entities, QOR::ResultType* result) {
  std::vector<RefDefBehaviourPair> members;
  for (const int entity : entities) {
    // One entity that is invalid or outside a body stops the whole request.
    if (!BXUtils().EntityIsValid(entity) || !QORBody::QORBodyOfEntity(entity).IsNotNull()) return nullptr;
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
    Reference::FindBehaviourForEntity(interaction_, entity, behaviour);
    members.push_back({{entity, nullptr}, behaviour});
  }
  return MakeEntityGroup(members, false, nullptr, result);
}

// The ends of edges that are drawn move with them.
EntityGroup* Solver::MakeRigidEntityGroup(const std::vector<Reference*>& references, QOR::ResultType* result) {
  std::vector<RefDefBehaviourPair> members;
  // The set holds a shared corner once: edges with the vertices 1, 2 and 2, 3 add three ends, not
  // four.
  std::set<RefDefPair, RefDefPairLessThan> ends;
  for (const Reference* const reference : references) {
    members.push_back(reference->GetRefDefBehaviourPair());
    const int entity = reference->GetEntityTag();
    if (!BaseOf(interaction_)->EntityIsProfileOrSketchEdge(entity)) continue;
    for (const int vertex : BXUtils().EdgeGetVertices(entity)) {
      if (vertex) ends.insert({vertex, reference->GetInstance()});
    }
  }
  for (const RefDefPair& end : ends) members.push_back({end, QOR::ReferenceBehaviourModelling});
  return references.empty() ? nullptr : MakeEntityGroup(members, false, nullptr, result);
}

// True while a group names the pair but no node of its own exists yet.
bool Solver::RefDefPairIsOnlyInEntityGroup(const RefDefPair& pair) const {
  return entityGroups_.contains(pair) && !FindGeometry(pair, false);
}

bool Solver::IsRefDefPairFixedOrInSet(const RefDefPair& pair) const {
  const Geometry* const geometry = FindGeometry(pair, false);
  return geometry && (geometry->IsFixed() || geometry->GetSet());
}

EntityGroup* Solver::MakeRigidEntityGroupForConstructionGeometry(GeometryBase* geometry) {
  std::unique_ptr<EntityGroup> group = EntityGroup::CreateConstructionGeometryRigidEntityGroup(*this, geometry);
  if (!group) return nullptr;
  return ownedEntityGroups_.emplace_back(std::move(group)).get();
}

// Moves everything from the merged set to the kept one. Fixing carries over in one direction: a
// fixed merged set fixes the kept one.
void Solver::UnionSets(Set* kept, Set* merged) {
  if (kept == merged) return;
  // A set either scales or does not.
  if (kept->IsRigid() != merged->IsRigid()) solverResult_ = QOR::ResultTypeFailed;
  if (merged->IsFixed()) kept->Fix(true);

  // Taking the entry out ends the bookkeeping of the merged set. Where both sets have a plane for
  // the same profile, the kept set's copy stays and the other leaves the merged set before its
  // members are moved below, so it is not carried along.
  if (const auto members = setMembers_.extract(merged)) {
    auto& keptMembers = setMembers_[kept];
    for (const auto& [profile, plane] : members.mapped()) {
      if (keptMembers.emplace(profile, plane).second) {
        kept->AddGeometry(plane);
      } else {
        merged->RemoveGeometry(plane);
      }
    }
  }
  for (GeometryBase* const geometry : Set::Members(merged->GetGeometry())) kept->AddGeometry(geometry);

  const std::vector<DimSysGNodeUser*> known = kept->GetUsers();
  // The users are walked in a copy, and those that the kept set already has are not added twice.
  for (DimSysGNodeUser* const user : std::vector(merged->GetUsers())) {
    if (std::ranges::find(known, user) == known.end()) kept->AddUser(user);
  }
  merged->ClearUsers();
  // Comes last, when members and users have already moved to the kept set.
  rules_->ReapplyDeferredSetRules(merged);
}

// Entities that a body moves as one.
bool Solver::AddBodyCoordinateSystem(CoordinateSystem* system, const std::vector<int>& entities,
                                     QOR::ResultType& result) {
  // Only a coordinate system of type body with at least one entity is accepted; otherwise the
  // answer is false and the result is left as it was.
  CoordinateSystem::EntityType type{};
  if (!system || !system->GetCSysEntityType(type) || type != CoordinateSystem::EntityType::Body || entities.empty()) {
    return false;
  }
  std::vector<RefDefBehaviourPair> members;
  for (const int entity : entities) {
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
    Reference::FindBehaviourForEntity(interaction_, entity, behaviour);
    members.push_back({{entity, nullptr}, behaviour});
  }
  EntityGroup* const group = MakeEntityGroup(members, false, nullptr, &result);
  if (group) bodyCoordinateSystemGroups_.emplace(system->GetBody(), group);
  return group;
}

// If the geometry already sits in another set, that whole set is merged in, not just this
// geometry. Sets of different rigidity are left alone and reported as a failure.
void Solver::UnionGeometryWithSet(Set* set, GeometryBase* geometry) {
  Set* const previous = geometry->GetSet();
  if (previous && previous->IsRigid() != set->IsRigid()) {
    solverResult_ = QOR::ResultTypeFailed;
    return;
  }
  set->AddGeometry(geometry);
  if (previous) UnionSets(set, previous);
}

// A set that holds entities of a profile stays in the profile's plane.
void Solver::LinkSetToProfilePlane(Set* set, Profile* profile) {
  GeometryBase* const plane = FindOrMakeProfilePlane(profile);
  if (!plane || !plane->DoesQuaSenNodeExist()) return;
  // A reference into the map, so that filling it below records the copy. A slot that is already
  // filled means that the set is linked to this profile.
  GeometryBase*& copy = setMembers_[set][profile];
  if (copy) return;
  Vec position;
  Dir normal, xDirection;
  profile->GetPlaneDefinition(position, normal, xDirection);
  copy = GPlane::Create(GetDimSys(), position, normal);
  copy->SetStandsForOthers();
  copy->AddToQuaSen();
  set->AddGeometry(copy);
  // The copy is a member of the set while the profile's plane is not. This bond between the two is
  // what holds the set in the plane.
  TypedBond* const bond = TypedBond::Add(DimSysDTypeCoincident, {plane, copy});
  if (bond) profileBonds_[profile].push_back(bond);
}

}  // namespace VOVERAD019
