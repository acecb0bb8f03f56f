// Relations that the library turns into bonds by itself between faces, and that become bonds here between curves of
// profiles.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

// Turns similar, coplanar and coplaxis relations into constraints by one of two routes. Each of
// the three methods fetches the reference geometries and asks IsBetweenProfiles. If it says no,
// AddRelationship passes them to the solver together with the relation. Otherwise the shapes
// decide what is bound, GetPart supplies a plane or axis in place of a curve where needed, and
// MakeBonds does the rest. A null geometry makes either route return false.
bool IsRound(EntityClass shape) { return shape == EntityClass::Circle || shape == EntityClass::Cylinder; }

}  // namespace

bool SolverRelation::IsBetweenProfiles() const {
  const Relation::References& references = relation_.GetReferences();
  // One profile entity among the first two references is enough, and a third is not looked at. The
  // minimum keeps the range valid for shorter lists: with one reference it ends after one, with
  // none the answer is false.
  return std::any_of(references.begin(), references.begin() + std::min<std::ptrdiff_t>(2, references.size()),
                     [this](const ReferenceBase* reference) {
                       return BaseOf(relation_.GetInteraction())->IsProfileEntity(reference->GetEntityTag());
                     });
}

// A missing reference gives None, so the shape tests of the callers simply fail.
EntityClass SolverRelation::GetShape(int index) const {
  const ReferenceBase* const reference = relation_.GetReference(index);
  return reference ? BXUtils().EntityGetGeometryClass(reference->GetEntityTag()) : EntityClass::None;
}

// The bonds come when the relationship is processed.
bool SolverRelation::AddRelationship(const std::vector<GeometryBase*>& geometries, JXMRelationshipType type) {
  if (std::ranges::count(geometries, nullptr)) return false;
  solver_.MakeJXMRelationship(geometries, type, &relation_);
  return true;
}

bool SolverRelation::AddSimilarBonds() {
  const std::vector<GeometryBase*> geometries = GetReferenceGeometries(ListReferences());
  if (!IsBetweenProfiles()) return AddRelationship(geometries, JXMRelationshipTypeSimilar);
  // Between profiles, similar means equal radii, so both must be round: a circle and a line give
  // false.
  return IsRound(GetShape(0)) && IsRound(GetShape(1)) && !std::ranges::count(geometries, nullptr) &&
         MakeBonds(geometries, DimSysDTypeEqualRadius, 0);
}

// Null when the entity has no such part.
GeometryBase* SolverRelation::GetPart(const ReferenceBase* reference, GeometrySubtype subtype) {
  // The call also fills in the entity and further geometries, which are not needed here.
  Geometry* entity = nullptr;
  GeometryBase* part = nullptr;
  std::vector<GeometryBase*> others;
  const bool isMade =
      solver_.GetOrMakeSubtypeConstructionGeometries(subtype, reference->GetRefDefPair(), entity, part, others);
  return isMade ? part : nullptr;
}

bool SolverRelation::AddCoplanarBonds() {
  std::vector<GeometryBase*> geometries = GetReferenceGeometries(ListReferences());
  if (!IsBetweenProfiles()) return AddRelationship(geometries, JXMRelationshipTypeCoplanar);
  if (GetShape(0) != EntityClass::Line && GetShape(1) == EntityClass::Line) return true;
  for (int i = 0; i < 2 && i < relation_.GetNumReferences(); ++i) {
    const EntityClass shape = GetShape(i);
    if (shape == EntityClass::Circle || shape == EntityClass::Ellipse) {
      // The plane of the curve takes its place, so that the coincidence is with that plane and not
      // with the curve itself.
      geometries[i] = GetPart(relation_.GetReference(i), GeometrySubtype::Plane);
    }
  }
  // This also catches a plane that GetPart could not make.
  return !std::ranges::count(geometries, nullptr) && MakeBonds(geometries, DimSysDTypeCoincident, 0);
}

// Two axes lie in a plane that runs along the third reference's direction.
bool SolverRelation::AddCoplaxisBonds() {
  std::vector<GeometryBase*> geometries = GetReferenceGeometries(ListReferences());
  if (!IsBetweenProfiles()) {
    // Bonds listed so far are dropped before the relationship is handed over.
    bonds_.clear();
    return AddRelationship(geometries, JXMRelationshipTypeCoplaxis);
  }
  if (geometries.size() != 3) return false;
  GeometryDefinition shapes[3];
  for (int i = 0; i < 3; ++i) {
    const ReferenceBase* const reference = relation_.GetReference(i);
    const Xform* const placement = XformOf(reference->GetInstance());
    // The placement of each instance is applied, so that the three shapes can be used together to
    // compute one plane.
    const EntityClass shape = BXUtils().EntityGetGeometryDefinition(reference->GetEntityTag(), shapes[i], placement);
    // A round shape is bound by its axis; others keep their own geometry.
    if (IsRound(shape)) geometries[i] = GetPart(reference, GeometrySubtype::Axis);
  }
  if (std::ranges::count(geometries, nullptr)) return false;

  GeometryDefinition plane;
  GetPlaneContainingLines(shapes[0].position, shapes[0].axis, shapes[1].position, shapes[1].axis, shapes[2].axis,
                          plane.position, plane.axis);
  // The two axes are not bound to each other: this one construction plane, computed from where
  // they are now, links all three references.
  GeometryBase* const common = solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Plane, plane, true);
  // The chain stops at the first failure, and bonds made before it are not taken back here.
  return common && MakeBonds({geometries[0], common}, DimSysDTypeCoincident, 0) &&
         MakeBonds({geometries[1], common}, DimSysDTypeCoincident, 0) &&
         MakeBonds({geometries[2], common}, DimSysDTypePerpendicular, 0);
}

}  // namespace VOVERAD019
