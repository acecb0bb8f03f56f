// Geometry that stands for no entity: made from a definition, or for a whole equivalence class.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "relations/EquivalenceClass.h"
#include "solver/SameProjectionGeometrySolverConstruction.h"
#include "solver/Solver.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GBcurve.h"
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GCone.h"
#include "solver/geometry/GConic.h"
#include "solver/geometry/GCylinder.h"
#include "solver/geometry/GEllipse.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GOffsetCurve.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/GSphere.h"
#include "solver/geometry/GTorus.h"

namespace VOVERAD019 {
namespace {

// Each case passes just the fields that its shape has, and their order differs: a circle takes its
// radius before its axis, a cylinder after it. A kind without a case, such as a B-curve, gives
// null, which callers must expect.
GeometryBase* MakeNode(DimSys& dimSys, EntityClass kind, const GeometryDefinition& shape, const Xform* x) {
  switch (kind) {
    case EntityClass::Plane:
      return GPlane::Create(dimSys, shape.position, shape.axis, x);
    case EntityClass::Cylinder:
      return GCylinder::Create(dimSys, shape.position, shape.axis, shape.radius, x);
    case EntityClass::Cone:
      return GCone::Create(dimSys, shape.position, shape.axis, shape.radius, shape.halfAngle, x);
    case EntityClass::Sphere:
      return GSphere::Create(dimSys, shape.position, shape.radius, x);
    case EntityClass::Torus:
      return GTorus::Create(dimSys, shape.position, shape.axis, shape.radius, shape.minorRadius, x);
    case EntityClass::Line:
      return GLine::Create(dimSys, shape.position, shape.axis, x);
    case EntityClass::Circle:
      return GCircle::Create(dimSys, shape.position, shape.radius, shape.axis, x);
    case EntityClass::Ellipse:
      // Round shapes look the same however they are turned about their axis. An ellipse does not,
      // so it also needs the reference direction to tell where its longer radius points.
      return GEllipse::Create(dimSys, shape.position, shape.radius, shape.minorRadius, shape.axis, shape.refDirection,
                              x);
    case EntityClass::Point:
      return GPoint::Create(dimSys, shape.position, x);
    default:
      return nullptr;
  }
}

}  // namespace

// Null comes back when MakeNode has no case for the kind. With addNow false the node is made but
// left out of the model, so the caller can still set it up and must then add it itself, as
// MakeProxyGeometry does.
GeometryBase* Solver::MakeConstructionGeometryFromDefinition(const Instance* instance, EntityClass kind,
                                                             const GeometryDefinition& definition, bool addNow) {
  GeometryBase* const node = MakeNode(GetDimSys(), kind, definition, XformOf(instance));
  if (node && addNow) node->AddToQuaSen();
  return node;
}

// B-curves come through this overload because MakeNode has no case for them: a GeometryDefinition
// is not what GBcurve is built from.
GeometryBase* Solver::MakeConstructionGeometry(const Instance* instance, const BcurveDef& definition, bool addNow) {
  GeometryBase* const node = GBcurve::Create(GetDimSys(), definition, XformOf(instance));
  if (node && addNow) node->AddToQuaSen();
  return node;
}

// Conics have a definition type of their own too, so they also go past the switch in MakeNode.
GeometryBase* Solver::MakeConstructionGeometry(const Instance* instance, const DimSysConicData& definition,
                                               bool addNow) {
  GeometryBase* const node = GConic::Create(GetDimSys(), definition, XformOf(instance));
  if (node && addNow) node->AddToQuaSen();
  return node;
}

GeometryBase* Solver::MakeConstructionGeometry(GeometryBase* base, EntityClass kind, double offset, int side,
                                               bool addNow) {
  // Only a side of 1 turns into the enum value 1. Any other number, such as 0 or -1, turns into
  // the enum value 0. There is no instance here, so no transform is passed: the curve hangs on its
  // base.
  GeometryBase* const node = GOffsetCurve::Create(GetDimSys(), base, offset, DimSysOffsetCurveSide(side == 1), kind);
  if (node && addNow) node->AddToQuaSen();
  return node;
}

// One node takes the place of all members of the class. Its shape comes from the class and not
// from a single entity, and the result is null when that shape has no case in MakeNode.
GeometryBase* Solver::MakeProxyGeometry(EquivalenceClass* equivalenceClass) {
  GeometryDefinition shape;
  const EntityClass kind = equivalenceClass->GetGeometryDefinition(shape);
  // Passing false holds the node back, so that it is marked as standing for others before it
  // enters the model.
  GeometryBase* const node = MakeConstructionGeometryFromDefinition(nullptr, kind, shape, false);
  if (!node) return nullptr;
  node->SetStandsForOthers();
  node->AddToQuaSen();
  return node;
}

// The plane goes through the position of the representative and takes its direction from the
// class. The representative is handed back only if the caller passes a place for it.
GeometryBase* Solver::MakeSameProjectionPlane(EquivalenceClass* equivalenceClass, RefDefPair* representative) {
  const RefDefPair pair = equivalenceClass->GetRepresentativeRefDef();
  if (representative) *representative = pair;
  GeometryDefinition shape;
  BXUtils().EntityGetGeometryDefinition(pair.entity, shape);
  GPlane* const plane = GetDimSys().CreatePlane(shape.position, equivalenceClass->GetSameProjectionDirection());
  plane->SetStandsForOthers();
  plane->AddToQuaSen();
  return plane;
}

GeometryBase* Solver::GetOrMakeSameProjectionPlane(EquivalenceClass* equivalenceClass) {
  // This is a reference into the map, so the assignment below stores the construction for later
  // calls. An entry whose plane is gone counts as missing and is built anew.
  auto& construction = sameProjectionConstructions_[equivalenceClass];
  if (!construction || !construction->GetPlane()) {
    RefDefPair representative;
    GeometryBase* const plane = MakeSameProjectionPlane(equivalenceClass, &representative);
    construction = SameProjectionGeometrySolverConstruction::Create(*this, plane, representative);
    // The plane is told of its user only now, because the construction needs the plane to be
    // created first.
    plane->AddUser(construction.get());
  }
  return construction->GetPlane();
}

// The result is null without an interaction, for a tag that is not an equivalence class, and for a
// class that the solver has no counterpart of. The cast covers both a tag of another type and a
// tag that is not found.
GeometryBase* Solver::GetRepresentativeGeometry(int tag) const {
  if (!interaction_) return nullptr;
  const auto* const equivalenceClass =
      dynamic_cast<EquivalenceClass*>(BaseOf(interaction_)->FindTaggedEntityFromTag(tag));
  const SolverEquivalenceClass* const solved =
      equivalenceClass ? FindSolverEquivalenceClass(equivalenceClass) : nullptr;
  return solved ? solved->GetRepresentativeGeometry() : nullptr;
}

}  // namespace VOVERAD019
