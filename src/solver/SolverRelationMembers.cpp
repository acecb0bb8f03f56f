// A relation between two equivalence classes binds what stands for each. Members that a class has let go are bound one
// by one.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

// Picks one member to stand for each of the two classes of a relation, and gives bonds of their
// own to members whose class membership is relaxed while the relation still keeps them. Side 0 and
// side 1 mean the same place in the classes, the satisfied pairs and the reference list.
// ResolveClassMembers writes the representatives into a list, and AddRelaxedMemberBonds binds
// let-go members to the opposite entry of the list it is given. AddSymmetricMemberBonds works on
// fresh lists instead, first from present pairs, then from the classes as they were before the
// find.
bool SharesAxis(const EquivalenceClass& members) {
  const QOR::EquivalenceClassType type = members.GetClassType();
  return type == QOR::EquivalenceClassTypeSameAxis || type == QOR::EquivalenceClassTypeSameDirection;
}

}  // namespace

// The class has let it go, the relation has not.
bool SolverRelation::IsOnlyInRelation(const ReferenceBase* member, const EquivalenceClass* members) const {
  return BaseOf(relation_.GetInteraction())->GetFoundDataManager().IsMembershipRelaxed(member, members) &&
         !IsRelaxed(member);
}

// Both the class and the relation must still keep the member. For one member and class, at most
// one of this and IsOnlyInRelation is true.
bool SolverRelation::IsHeldByClass(const Reference* member, const EquivalenceClass* members) const {
  return !BaseOf(relation_.GetInteraction())->GetFoundDataManager().IsMembershipRelaxed(member, members) &&
         !IsRelaxed(member);
}

// The first that is in the relation, or else any member of each class. Nulls when one class has none.
std::pair<Reference*, Reference*> SolverRelation::FindHeldPair(const Classes& classes) const {
  int count = 0;
  Relation::RefDefPairs pairs[2];
  relation_.GetPairsThatSatisfyRelation(count, pairs[0], pairs[1], false);
  Reference* held[2] = {};
  // A side may be overwritten until both are found, which favours members of one pair: if pair 0
  // offers only side 0 and pair 1 offers both, the result is pair 1. If pair 1 offers only side 1,
  // the result mixes the two pairs.
  for (std::size_t i = 0; i < pairs[0].size() && !(held[0] && held[1]); ++i) {
    for (int side = 0; side < 2; ++side) {
      const RefDefPair& pair = pairs[side][i];
      Reference* const member = BaseOf(relation_.GetInteraction())->FindInReferenceMap(pair.entity, pair.instance);
      if (member && member->GetEquivalenceClass(0) && IsHeldByClass(member, classes[side])) held[side] = member;
    }
  }
  if (held[0] && held[1]) return {held[0], held[1]};

  for (int side = 0; side < 2; ++side) {
    // A find on one side alone is dropped, so both sides are chosen anew from the members of their
    // classes.
    held[side] = nullptr;
    for (Reference* const member : classes[side]->GetAllMemberReferences()) {
      if (!held[side] && IsHeldByClass(member, classes[side])) held[side] = member;
    }
  }
  return {held[0], held[1]};
}

// Needs a relation between two classes and a list of at least two entries, as both are indexed by
// side.
void SolverRelation::ResolveClassMembers(ReferenceList& references) const {
  const Classes classes = relation_.IsBetweenEquivalenceClasses();
  const bool liesOnEdge = relation_.IsLiesOnEdgeRelation();
  const bool areCurvesOfProfiles =
      std::ranges::all_of(classes, &EquivalenceClass::IsIdenticalClass) &&
      BaseOf(relation_.GetInteraction())->IsProfileEntity(references.front().first->GetEntityTag());
  if (!liesOnEdge && !areCurvesOfProfiles) return;

  const auto [first, second] = FindHeldPair(classes);
  // Nothing is written before both sides are known, so the list is never left half replaced.
  if (!first || !second) return;
  Reference* const held[] = {first, second};
  for (int side = 0; side < 2; ++side) {
    // A same-centre class may be represented by a curve. The subtype then makes its centre the
    // thing to bind; a point needs no such mark.
    const bool isCentre = liesOnEdge && classes[side]->GetClassType() == QOR::EquivalenceClassTypeSameCentre &&
                          BXUtils().EntityGetGeometryClass(held[side]->GetEntityTag()) != EntityClass::Point;
    references[side].first = held[side];
    if (isCentre) references[side].second = GeometrySubtype::Centre;
  }
}

// Appends to either list, not just that of the given side, which is why both are passed in.
void SolverRelation::CollectRelaxedMemberGeometries(const Classes& classes, int side,
                                                    std::array<std::vector<GeometryBase*>, 2>& geometries) {
  const NonPersistentObjectManager& found = BaseOf(relation_.GetInteraction())->GetNonPersistentObjectManager();
  const FoundDataManager& data = BaseOf(relation_.GetInteraction())->GetFoundDataManager();
  const EquivalenceClass* const members = classes[side];
  const EquivalenceClass* const others = classes[1 - side];
  for (Object* const member : members->GetAllMembers()) {
    // Members that the class still holds are left out, and so are those that the relation itself
    // has let go.
    if (!data.IsMembershipRelaxed(member, members) || data.IsMembershipRelaxed(member, &relation_)) continue;
    GeometryBase* geometry =
        SolverEquivalenceClass::ConstructGeometryBySubtype(solver_, members->GetClassType(), member);
    if (!geometry) continue;
    // In these classes the axis is what counts. If none can be made, the member's own geometry is
    // used.
    if (SharesAxis(*members)) {
      GeometryBase* axis = nullptr;
      std::vector<GeometryBase*> rest;
      solver_.MakeConstructionGeometryBasedonGeometrySubtype(geometry, GeometrySubtype::Axis, axis, rest);
      if (axis) geometry = axis;
    }
    // Before the find it may have been on the other side.
    const auto* const before = dynamic_cast<const Object*>(found.GetPreFindObject(member));
    const bool wasAmongOthers = before && EquivalenceClassMemberAnalyser::IsExistingMembership(others, before, false);
    // A member of side 0 that used to belong to the class of side 1 goes into list 1, and is later
    // bound to the representative of side 0.
    geometries[wasAmongOthers ? 1 - side : side].push_back(geometry);
  }
}

bool SolverRelation::AddRelaxedMemberBonds(const Classes& classes, const ReferenceList& references) {
  if (!BaseOf(relation_.GetInteraction())->GetFoundDataManager().CanAnyBeRelaxed()) return true;
  std::array<std::vector<GeometryBase*>, 2> relaxed;
  // Both sides are collected before any bond is made, because the call for side 1 can still add to
  // the list of side 0.
  for (int side = 0; side < 2; ++side) CollectRelaxedMemberGeometries(classes, side, relaxed);
  for (int side = 0; side < 2; ++side) {
    if (relaxed[side].empty()) continue;
    GeometryBase* const other = solver_.FindGeometry(references[1 - side].first, false);
    if (!other) return false;
    for (GeometryBase* const member : relaxed[side]) {
      // The geometry of side 0 comes first in either case: a member on side 1 gives {other,
      // member}.
      if (!AddBondBetween(side == 0 ? std::vector{member, other} : std::vector{other, member})) return false;
    }
  }
  return true;
}

bool SolverRelation::AddSymmetricMemberBonds(const Classes& classes) {
  int count = 0;
  Relation::RefDefPairs pairs[2];
  relation_.GetPairsThatSatisfyRelation(count, pairs[0], pairs[1], false);
  for (std::size_t i = 0; i < pairs[0].size(); ++i) {
    // Each pair starts from a new list. Only the first two entries are replaced, so a further
    // reference stays as it was.
    ReferenceList references = ListReferences();
    bool isHeld = true;
    for (int side = 0; side < 2; ++side) {
      const RefDefPair& pair = pairs[side][i];
      references[side].first = BaseOf(relation_.GetInteraction())->FindInReferenceMap(pair.entity, pair.instance);
      // One member without a reference, or relaxed in the relation, rules out the whole pair.
      isHeld = isHeld && references[side].first && !IsRelaxed(references[side].first);
    }
    for (int side = 0; side < 2 && isHeld; ++side) {
      // A pair adds nothing here while both of its members are still held by their classes.
      if (IsOnlyInRelation(references[side].first, classes[side]) && !AddBondForReferences(references)) return false;
    }
  }
  return AddPreFindSymmetricMemberBonds(classes);
}

// Members that the classes had before the find, and have let go since.
bool SolverRelation::AddPreFindSymmetricMemberBonds(const Classes& classes) {
  Interaction& interaction = *relation_.GetInteraction();
  const auto* const before =
      dynamic_cast<const Relation*>(BaseOf(interaction).GetNonPersistentObjectManager().GetPreFindObject(&relation_));
  const Classes classesBefore = before ? before->IsBetweenEquivalenceClasses() : Classes();
  // Without an earlier relation between two classes there is nothing to add, which counts as
  // success.
  if (classesBefore.size() != 2) return true;
  std::set<const Reference*, TaggedEntityPtrLessThan> used;
  for (int side = 0; side < 2; ++side) {
    for (const RefDefPair& pair : classesBefore[side]->GetAllReferences()) {
      Reference* const member = BaseOf(interaction).FindInReferenceMap(pair.entity, pair.instance);
      // The member comes from the former class but is tested against the present one on the same
      // side. The set keeps a member found in both former classes from being bound twice.
      if (!member || used.contains(member) || !IsOnlyInRelation(member, classes[side])) continue;
      used.insert(member);
      ReferenceList references = ListReferences();
      // Only this side is replaced; the opposite entry remains the one that ListReferences gives.
      references[side].first = member;
      if (!AddBondForReferences(references)) return false;
    }
  }
  return true;
}

}  // namespace VOVERAD019
