// Distances that stay on their side, and the side itself.

#include <algorithm>
#include <array>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/QOROffsetData.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/dimsys/EqualDistanceValue.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

// The surface looks the other way than the face on it. Free geometry has no face.
bool IsReversed(int entity) {
  bool sense = true;
  // Sets sense for a face. For free geometry it keeps its starting value, and the answer is no.
  if (!BXUtils().EntityIsGeometry(entity)) BXUtils().TopolGetOrientedGeometry(entity, sense);
  return !sense;
}

// Takes the library's token, not the relation's own alignment type, so callers convert with
// GetKYMAlignment first.
bool IsAligned(int alignment) { return alignment == KYMUtils::GetKYMAlignment(QOR::AlignmentTypeAligned); }

bool AreParallel(const Geometry& first, const Geometry& second) {
  Dir directions[2];
  // Also false when either one has no direction.
  return first.GetDirection(directions[0], true) && second.GetDirection(directions[1], true) &&
         AreDirsParallel(directions[0], directions[1]);
}

// What keeps two geometries of one kind beside each other; a distance alone does not. None for flat and other ones.
std::optional<DimSysDType> GetPositionBondType(EntityClass kind) {
  switch (kind) {
    case EntityClass::Plane:
    case EntityClass::Line:
      return DimSysDTypeParallel;
    case EntityClass::Cylinder:
    case EntityClass::Cone:
    case EntityClass::Sphere:
    case EntityClass::Circle:
      return DimSysDTypeConcentric;
    case EntityClass::Torus:
      return DimSysDTypeCoincident;
    default:
      return std::nullopt;
  }
}

// Null for a kind without a position bond. The bond is only made here; adding it to the system is
// left to the callers.
TypedBond* MakePositionBond(DimSys& dimSys, EntityClass kind, Geometry* first, Geometry* second) {
  const std::optional<DimSysDType> type = GetPositionBondType(kind);
  TypedBond* const bond = type ? TypedBond::Create(dimSys, *type, first, second) : nullptr;
  // For tori the bond joins the centre circles. Joining the surfaces would leave no room for an
  // offset between them.
  for (int i = 0; bond && kind == EntityClass::Torus && i < 2; ++i) {
    bond->SetDimToComponentForGeom(i, DimSysDimensionToCentreCircle);
  }
  return bond;
}

// Whether the second round face lies around the first one. None when that cannot be told.
std::optional<bool> IsSecondAround(int first, int second, EntityClass kind) {
  GeometryDefinition inner, outer;
  BXUtils().EntityGetGeometryDefinition(first, inner);
  BXUtils().EntityGetGeometryDefinition(second, outer);
  // Offset tori share their centre circle, so the radius of the tube decides: 3 lies around 2.
  if (kind == EntityClass::Torus) return outer.minorRadius > inner.minorRadius;
  // The radius of a cone changes along its axis, so the second one is measured level with the
  // position of the first, and the result replaces its own radius.
  if (kind == EntityClass::Cone && !BXUtils().ConeGetRadiusAtPosition(second, inner.position, outer.radius)) {
    return std::nullopt;
  }
  // Other kinds, and equal radii, give a plain no rather than none.
  const bool isRound = kind == EntityClass::Cone || kind == EntityClass::Cylinder || kind == EntityClass::Sphere;
  return isRound && outer.radius > inner.radius;
}

}  // namespace

// Two sides of a body that keep their distance. Free-form faces can only keep it by moving as one body; those that may
// change their offset move side by side.
bool Solver::AddOffset(const QOROffsetData& offset) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  // Only the second side is asked. If it is empty it passes as analytic, finds no head below, and
  // no distance is made.
  if (!std::ranges::all_of(offset.side2Faces, [&](int face) { return kernel.EntityIsAnalyticSurface(face); })) {
    std::vector<int> faces = offset.side1Faces;
    const auto isFree = [this](int face) { return IsOffsetHandledFace(face); };
    // One such face on either side is enough to split the sides. Faces {1, 2} and {3} then become
    // two rigid groups; otherwise they become the single group {1, 2, 3}.
    if (std::ranges::any_of(offset.side1Faces, isFree) || std::ranges::any_of(offset.side2Faces, isFree)) {
      MakeRigidEntityGroup(faces, nullptr);
      faces.clear();
    }
    // The list holds the first side here, or nothing if that side already has its own group.
    faces.insert(faces.end(), offset.side2Faces.begin(), offset.side2Faces.end());
    MakeRigidEntityGroup(faces, nullptr);
    return true;
  }

  Geometry* heads[2] = {};
  for (int side = 0; side < 2; ++side) {
    const std::vector<int>& faces = side == 0 ? offset.side1Faces : offset.side2Faces;
    for (std::size_t i = 0; i < faces.size(); ++i) {
      Geometry* const face = FindOrPlaceGeometry(faces[i]);
      // The first face stands for its side: the others are made coincident with it, and one
      // distance between the two heads then holds for all. If the first face has no geometry, the
      // side has no head.
      if (i == 0) heads[side] = face;
      if (i > 0 && face && heads[side]) AddSameSideCoincidentBond(heads[side], face);
    }
  }
  // Bonds already made within a side stay.
  if (!heads[0] || !heads[1]) return true;
  std::vector<Bond*> bonds;
  const int alignment = KYMUtils::GetKYMAlignment(offset.alignmentType);
  // The call puts a position bond into the same list before its own result is appended, so the
  // distance comes last.
  bonds.push_back(MakeOffsetBond(heads[0], heads[1], offset.thickness, alignment, true, bonds, nullptr));
  for (Bond* const bond : bonds) {
    // The result may be null, when neither distance nor position is held.
    if (bond) bond->AddToQuaSen();
  }
  return true;
}

void Solver::AddSameSideCoincidentBond(GeometryBase* first, GeometryBase* second) {
  TypedBond::Add(DimSysDTypeCoincident, {first, second});
}

// Makes up to two bonds: a distance, from a shared value, an offset curve or the thickness, and a
// position bond that keeps the two beside each other. The distance is returned and the position
// goes into others; without a distance the position is the result, which may be null.
Bond* Solver::MakeOffsetBond(Geometry* first, Geometry* second, double thickness, int alignment, bool setHalfSpaces,
                             std::vector<Bond*>& others, Relation* relation) {
  QOR::StaticData::ReportInfoTrueInTest(QOR::TestDataCallbackHandler::OffsetBond);
  const int entities[] = {first->GetEntityTag(), second->GetEntityTag()};
  // The kind of the first one stands for both.
  const EntityClass kind = BXUtils().EntityGetGeometryClass(entities[0]);
  const auto known = equalDistanceValues_.find(relation);
  const EqualDistanceValue* const shared = known == equalDistanceValues_.end() ? nullptr : known->second;
  double curveOffset = 0;
  // Either curve may be the offset of the other, so both directions are tried, and the one that
  // fits supplies the distance.
  const bool isOffsetCurve = BXUtils().EntityIsOffsetCurveOf(entities[0], entities[1], &curveOffset) ||
                             BXUtils().EntityIsOffsetCurveOf(entities[1], entities[0], &curveOffset);
  const bool isByRules = relation && BaseOf(interaction_)->DefineOffsetRelationDistanceAsRules(relation);
  // A relation holds its value when it is constrained or given by rules, unless it was relaxed
  // explicitly. Without a relation, the distance is held unless one of the faces may change its
  // offset.
  const bool isValueHeld =
      relation ? (relation->GetIsValueConstrained() || isByRules) &&
                     !BaseOf(interaction_)->GetFoundDataManager().IsRelationValueRelaxedExplicitly(relation)
               : !IsOffsetHandledFace(entities[0]) && !IsOffsetHandledFace(entities[1]);
  const bool holdsDistance = isOffsetCurve || isValueHeld;
  // Their distance keeps them parallel, but lines that are not so yet have none.
  const bool isFlat = kind == EntityClass::Plane || (kind == EntityClass::Line && AreParallel(*first, *second));
  // Planes with a plain held distance need nothing more. Cylinders also get a concentric bond, and
  // planes get a parallel one when the value is shared, given by rules or not held.
  const bool holdsPosition = isByRules || !isFlat || shared || !holdsDistance;

  Bond* distance = nullptr;
  // A shared value goes first, even when the relation's own value is not held.
  if (shared) {
    distance =
        CreateEqualDistanceConstraint(first, second, kind, alignment, shared->GetNode(), setHalfSpaces, relation);
  } else if (holdsDistance) {
    TypedBond* const bond =
        TypedBond::Create(*dimSys_, DimSysDTypeDistance, first, second, isOffsetCurve ? curveOffset : thickness);
    const bool areSidesTold = setHalfSpaces || kind == EntityClass::Line;  // lines have none of their own
    // An offset curve keeps the distance that the kernel reports and gets no sides here.
    if (!isOffsetCurve && areSidesTold) SetOffsetHalfSpaces(*bond, *first, *second, kind, alignment, relation);
    distance = bond;
  }
  Bond* const position = holdsPosition ? MakePositionBond(*dimSys_, kind, first, second) : nullptr;
  if (!distance) return position;
  if (position) others.push_back(position);
  return distance;
}

void Solver::SetOffsetHalfSpaces(TypedBond& bond, const Geometry& first, const Geometry& second, EntityClass kind,
                                 int alignment, const Relation* relation) {
  bool isTurned = false;
  double value = 0;
  bond.GetValue(value);
  // For the current alignment the one passed in is only a placeholder; what the model shows now
  // takes its place.
  if (relation && relation->GetAlignment() == QOR::AlignmentTypeCurrent) {
    Relation::KYMOffset present;
    // Without a present value the bond stays, but no side is set.
    if (!relation->ComputeKYMAlignmentAndValue(present)) return;
    alignment = present.alignment;
    // Opposite signs mean that the value has gone through zero: 5 now and -5 wanted gives -25, so
    // turned. A zero on either side does not turn.
    isTurned = present.value * relation->GetValue() < 0;
  }
  const Senses senses = relation ? ComputeFaceSenses(first, second, kind, alignment, relation)
                                 : ComputeFaceSensesForThickness(first, second, kind, alignment, value);
  if (!senses) return;
  // The inequality flips the sense when turned. Both sides flip together, which keeps them aligned
  // or opposed as they were.
  bond.SetHalfSpaceForGeom(0, senses->first != isTurned ? DimSysHalfSpacePositive : DimSysHalfSpaceNegative);
  bond.SetHalfSpaceForGeom(1, senses->second != isTurned ? DimSysHalfSpacePositive : DimSysHalfSpaceNegative);
}

// Of two entities exactly one gets another geometry: which, and of what kind.
std::optional<std::pair<int, EntityClass>> Solver::FindOneBeingReplaced(const Geometry& first,
                                                                        const Geometry& second) const {
  const int replacements[] = {GetReplacementEntity(first.GetEntityTag()), GetReplacementEntity(second.GetEntityTag())};
  // Compares only whether each has a replacement: none and both are treated alike.
  if (!replacements[0] == !replacements[1]) return std::nullopt;
  QOR::StaticData::ReportInfoTrueInTest(QOR::TestDataCallbackHandler::OneGeometryReplaced);
  // One of them is known to be nonzero here, so testing the second is enough: {0, 57} gives 1.
  const int index = replacements[1] != 0;
  return std::pair(index, BXUtils().EntityGetGeometryClass(replacements[index]));
}

// Finds the senses from the alignment, then turns each for how the relation sees it and for how
// the face lies on its surface. None when the sides cannot be told.
Solver::Senses Solver::ComputeFaceSenses(const Geometry& first, const Geometry& second, EntityClass kind, int alignment,
                                         const Relation* relation) {
  const auto replaced = FindOneBeingReplaced(first, second);
  // Senses found for one kind of surface do not carry over to another, so no side is set.
  if (replaced && replaced->second != kind) return std::nullopt;
  // Aligned faces start as true and false, since one looks towards the other and one away. Opposed
  // faces start alike.
  std::array senses = {IsAligned(alignment), false};
  const Geometry* const geometries[] = {&first, &second};
  for (int i = 0; relation && i < 2; ++i) {
    // A geometry that the relation does not name, directly or through a class, is left as it is.
    if (!DetermineReferenceSense(*geometries[i], *relation).value_or(true)) senses[i] = !senses[i];
  }
  // Lines and circles have no face whose orientation could matter.
  if (kind != EntityClass::Line && kind != EntityClass::Circle) TurnForOrientation(first, second, kind, senses);
  return std::pair(senses[0], senses[1]);
}

Solver::Senses Solver::ComputeFaceSensesForThickness(const Geometry& first, const Geometry& second, EntityClass kind,
                                                     int alignment, double value) {
  const auto replaced = FindOneBeingReplaced(first, second);
  if (replaced && replaced->second != kind) return std::nullopt;
  // A thickness of zero counts as turned too, not just a negative one.
  const bool isTurned = value < LinearTolerance;
  if (kind != EntityClass::Plane) {
    const std::optional<bool> isAround = IsSecondAround(first.GetEntityTag(), second.GetEntityTag(), kind);
    if (!isAround) return std::nullopt;
    // Round faces are judged by size alone, without alignment or orientation. Radius 5 around
    // radius 3 gives true and false for thickness 2, and false and true for thickness -2.
    return std::pair(*isAround != isTurned, !*isAround != isTurned);
  }
  // Opposed planes keep equal senses, and the sign of the thickness plays no part for them.
  std::array<bool, 2> senses = {};
  if (IsAligned(alignment)) {
    GeometryDefinition plane, other;
    BXUtils().EntityGetGeometryDefinition(first.GetEntityTag(), plane);
    BXUtils().EntityGetGeometryDefinition(second.GetEntityTag(), other);
    const Dir normal = IsReversed(first.GetEntityTag()) ? -plane.axis : plane.axis;
    // The second plane counts as ahead when it lies on the side of the first face's normal. At 4
    // ahead with a positive thickness the senses are true and false; a turned one swaps them.
    senses[0] = (DotProduct(other.position - plane.position, normal) >= 0) != isTurned;
    senses[1] = !senses[0];
  }
  // The senses so far refer to the faces; this turns them to what the library knows.
  TurnForOrientation(first, second, kind, senses);
  return std::pair(senses[0], senses[1]);
}

// The library knows the surface of a face, not the side of its material; but for some planes it knows the face's own
// normal. A replacement may look the other way.
void Solver::TurnForOrientation(const Geometry& first, const Geometry& second, EntityClass kind,
                                std::array<bool, 2>& senses) {
  const int entities[] = {first.GetEntityTag(), second.GetEntityTag()};
  const auto isKnownByFace = [&](int face) { return kind == EntityClass::Plane && UseFaceNormalForPlanarFace(face); };
  for (int i = 0; i < 2; ++i) {
    // Each side is turned by itself, so a reversed face on one side alone changes how the two
    // relate.
    if (IsReversed(entities[i]) && !isKnownByFace(entities[i])) senses[i] = !senses[i];
  }
  const auto replaced = FindOneBeingReplaced(first, second);
  // The index of the replaced one is read only after it is known that there is one. Free geometry
  // is left out, having no face to compare.
  if (kind != EntityClass::Plane || !replaced || BXUtils().EntityIsGeometry(entities[replaced->first])) return;
  const int face = entities[replaced->first];
  GeometryDefinition plane, replacement;
  BXUtils().EntityGetGeometryDefinition(face, plane);
  BXUtils().EntityGetGeometryDefinition(GetReplacementEntity(face), replacement);
  // The direction that the library has for the present face: the face's own normal where it uses
  // that, otherwise the axis of the surface.
  const Dir normal = IsReversed(face) && isKnownByFace(face) ? -plane.axis : plane.axis;
  // A replacement whose axis points the other way, such as (0,0,-1) for (0,0,1), turns only the
  // side that is replaced.
  if (DotProduct(replacement.axis, normal) < 0) senses[replaced->first] = !senses[replaced->first];
}

Bond* Solver::CreateOffsetBond(const std::vector<GeometryBase*>& geometries, double value, Relation& relation,
                               std::vector<Bond*>& others) {
  // Null unless there are exactly two, and both are of the class that has an entity.
  if (geometries.size() != 2) return nullptr;
  auto* const first = dynamic_cast<Geometry*>(geometries[0]);
  auto* const second = dynamic_cast<Geometry*>(geometries[1]);
  if (!first || !second) return nullptr;
  const QOR::AlignmentType alignment = relation.GetAlignment();
  // The current alignment goes in as opposed too. That does no harm, because it is measured anew
  // before any side is set.
  const int token = KYMUtils::GetKYMAlignment(alignment == QOR::AlignmentTypeAligned ? QOR::AlignmentTypeAligned
                                                                                     : QOR::AlignmentTypeOpposed);
  // The side where it is now matters only to what the operation changes.
  const bool setHalfSpaces = alignment != QOR::AlignmentTypeCurrent || editedRelations_.contains(&relation);
  return MakeOffsetBond(first, second, value, token, setHalfSpaces, others, &relation);
}

// Two geometries that share their distance with others. The sides that they face follow from the relation: turned when
// it has gone through zero since, and when the shared value is another one.
EqualDistanceConstraint* Solver::CreateEqualDistanceConstraint(Geometry* first, Geometry* second, EntityClass kind,
                                                               int alignment, EqualDistanceNode* node,
                                                               bool setHalfSpaces, Relation* relation) {
  EqualDistanceConstraint* const constraint = EqualDistanceConstraint::Create(*dimSys_, node, first, second);
  // The constraint holds without sides as well, so it is returned whenever they are not wanted or
  // cannot be found.
  if (!constraint || !setHalfSpaces) return constraint;
  bool isTurned = false;
  if (relation->GetAlignment() == QOR::AlignmentTypeCurrent) {
    Relation::KYMOffset present;
    if (!relation->ComputeKYMAlignmentAndValue(present)) return constraint;
    alignment = present.alignment;
    // The same test as in SetOffsetHalfSpaces: opposite signs turn the sides.
    isTurned = present.value * relation->GetValue() < 0;
  }
  const Senses senses = ComputeFaceSenses(*first, *second, kind, alignment, relation);
  if (!senses) return constraint;

  double shared = 0;
  const auto known = equalDistanceValues_.find(relation);
  if (known != equalDistanceValues_.end() && known->second) known->second->GetValue(shared);
  // This can undo the turn above. With 5 now, -5 in the relation and 5 shared, the signs differ
  // and turn it once, the values differ and turn it back. If no shared value can be read, zero is
  // compared.
  if (!IsEqualLinear(shared, relation->GetValue())) isTurned = !isTurned;
  // Copies isTurned, so it has to come after the last change to it.
  const auto sideOf = [isTurned](bool sense) {
    return sense != isTurned ? DimSysHalfSpacePositive : DimSysHalfSpaceNegative;
  };
  constraint->SetHalfSpaceForGeom(0, sideOf(senses->first));
  constraint->SetHalfSpaceForGeom(1, sideOf(senses->second));
  return constraint;
}

// Whether the relation sees the geometry as it is, by its reference or by the head of the class that it is in.
std::optional<bool> Solver::DetermineReferenceSense(const Geometry& geometry, const Relation& relation) const {
  const Reference* const reference =
      BaseOf(interaction_)->FindInReferenceMap(geometry.GetEntityTag(), geometry.GetInstance());
  if (!reference) return std::nullopt;
  const auto isNamed = [&relation](const ReferenceBase* candidate) {
    return std::ranges::count(relation.GetReferences(), candidate) > 0;
  };
  // A reference that the relation names itself goes before the class it may be in.
  if (isNamed(reference)) return relation.GetReferenceSense(reference);

  const std::vector<EquivalenceClass*> classes = reference->GetEquivalenceClasses();
  // The head counts only if the reference is in exactly one class; with several there is no single
  // one to go by.
  const Reference* const head = classes.size() == 1 ? classes.front()->GetHeadReference() : nullptr;
  if (!head || !isNamed(head)) return std::nullopt;
  const bool sense = relation.GetReferenceSense(head);
  const int entity = geometry.GetEntityTag();
  GeometryDefinition plane, headPlane;
  // For other surfaces the head's sense is simply turned when the face is reversed: true stays
  // true on a face that is not reversed and becomes false on one that is.
  if (BXUtils().EntityGetGeometryDefinition(entity, plane) != EntityClass::Plane) return sense != IsReversed(entity);
  BXUtils().EntityGetGeometryDefinition(head->GetEntityTag(), headPlane);
  // The axis is turned only for a reversed face whose own normal the library does not use.
  const bool isTurned =
      !BXUtils().EntityIsGeometry(entity) && IsReversed(entity) && !UseFaceNormalForPlanarFace(entity);
  // The sense of the head carries over when both planes look the same way and flips when they do
  // not: a false sense with opposed axes gives true.
  return sense == AreDirsSameSense(isTurned ? -plane.axis : plane.axis, headPlane.axis);
}

}  // namespace VOVERAD019
