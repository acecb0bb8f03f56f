/*
 * Makes edges and vertices of profiles grow or shrink about one centre while a scaling operation
 * is staged. An entity is constrained by its geometry class, and its distance from the centre or
 * its radius gets a bond of its own. A linear equation ties that bond to one scale variable shared
 * by all, so changing the constant of a single equation moves everything. The centre, its fixed
 * point and the variable are made when first needed and then reused. The position of the centre
 * must be known before the point is made from it.
 */
#include "solver/patterns/SolverScaledEntity.h"

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/DragScaleValueOperation.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/nodes/Set.h"
#include "solver/nodes/VNode.h"
#include "solver/patterns/SolverPatterns.h"

namespace VOVERAD019 {

// The centre is that of the staged operation, and stays once it is known.
SolverScaledEntity* SolverPatterns::GetOrMakeSolverScaledEdgeOrVertex(int entity) {
  // With no operation of this type staged, the cast gives null and the next call tries again.
  // Entities made until then keep the centre they were given, because each holds its own constant
  // copy.
  if (!operationScaleCentre_.isPositionKnown && solver_.GetInteraction()) {
    const auto* const operation = dynamic_cast<const DragScaleValueOperation*>(
        BaseOf(solver_.GetInteraction())->GetOperationsManager()->GetFirstOperation());
    if (operation) {
      operationScaleCentre_.position = operation->GetScaleCentre();
      operationScaleCentre_.isPositionKnown = true;
    }
  }
  // A null from Create is stored too, so an entity that cannot scale is refused once and not tried
  // again.
  const auto [found, isNew] = scaledEntities_.try_emplace(entity);
  if (isNew) found->second = SolverScaledEntity::Create(solver_, entity, operationScaleCentre_.position);
  return found->second.get();
}

// Null unless the staged operation scales.
GeometryBase* SolverPatterns::FindOrMakeOperationScaleCentre() {
  if (operationScaleCentre_.point) return operationScaleCentre_.point;
  if (!solver_.GetInteraction() || BaseOf(solver_.GetInteraction())->GetOperationsManager()->GetFirstOperationType() !=
                                       QOR::OperationTypeDragScaleValue) {
    return nullptr;
  }
  // The point takes the stored position and does not ask the operation, so that position must have
  // been read before.
  GPoint* const point = GPoint::Create(solver_.GetDimSys(), operationScaleCentre_.position);
  point->AddToQuaSen();
  // Distances are measured from this point. If it could move, the solver could meet them by
  // shifting the centre.
  point->Fix(true);
  return operationScaleCentre_.point = point;
}

// The scale starts at 1, where an equation holds it.
VNode* SolverPatterns::GetOrMakeSolverScaleValueVariable() {
  if (scaleValueVariable_) return scaleValueVariable_;
  scaleValueVariable_ = VNode::Create(solver_.GetDimSys());
  scaleValueVariable_->AddToQuaSen();
  const LinearEquation::Terms scale{{scaleValueVariable_, solver_.MakeSimpleEquationCoefficient(1)}};
  // The equation reads 1 * scale - 1 = 0, which gives a scale of 1.
  scalingValueVariableEquation_ = LinearEquation::Create(solver_.GetDimSys(), scale, -1, false);
  solver_.AddEquation(scalingValueVariableEquation_);
  return scaleValueVariable_;
}

// The equation holds the variable at the value.
void SolverPatterns::SetScalingValue(double value) {
  // A value of 1.5 makes the constant -1.5, so the scale solves to 1.5 and a radius that was 10
  // becomes 15.
  if (scalingValueVariableEquation_) scalingValueVariableEquation_->SetConstantValue(-value);
}

void SolverPatterns::SetScaledEntitiesDriving() {
  for (const auto& [entity, scaled] : scaledEntities_) {
    // Entities that Create refused are in the map as null.
    if (!scaled) continue;
    for (Bond* const bond : scaled->GetScalingBonds()) solver_.SetBondDriving(bond);
  }
}

std::unique_ptr<SolverScaledEntity> SolverScaledEntity::Create(Solver& solver, int entity, const Vec& scaleCentre) {
  std::unique_ptr<SolverScaledEntity> made(new SolverScaledEntity(solver, entity, scaleCentre));
  switch (BXUtils().EntityGetGeometryClass(entity)) {
    case EntityClass::Line:
      made->ConstrainLine(made->GetGeometry(), false);
      return made;
    case EntityClass::Circle:
      made->ConstrainCircle();
      return made;
    case EntityClass::Point:
      made->ConstrainPoint(made->GetGeometry());
      return made;
    case EntityClass::Bcurve:
      // A curve that is not height locked still gives an object, but one without bonds. The
      // tangents of a locked one are passed as linked: they keep their direction and get no
      // distance of their own.
      if (SolverHeightLockedBcurve* const curve = solver.FindSolverHeightLockedBcurve(entity)) {
        for (GeometryBase* const tangent : curve->CollectTangentGeometries()) made->ConstrainLine(tangent, true);
      }
      return made;
    default:
      return nullptr;
  }
}

SolverScaledEntity::SolverScaledEntity(Solver& solver, int entity, const Vec& scaleCentre)
    : solver_(solver), entity_(entity), scaleCentre_(scaleCentre) {
  if (BXUtils().EntityIsVertex(entity)) start_ = BXUtils().VertexGetPosition(entity);
}

// A node that is not one of the fixed lines made here has nothing to add and gives true. For one
// of those lines, the support is that of the edge or vertex it was made for.
bool SolverScaledEntity::AddSupports(GNode* node) {
  return !constructions_.contains(node) || solver_.AddSupportsForRefDefPair({entity_, nullptr});
}

bool SolverScaledEntity::AddDirectConditions(GNode* node) {
  return !constructions_.contains(node) || solver_.AddDirectConditionsFromRefDefPair({entity_, nullptr});
}

GeometryBase* SolverScaledEntity::GetGeometry() {
  Geometry* const geometry = solver_.GetOrMakeGeometry({entity_, nullptr}, true, false);
  if (geometry) geometry->AddToQuaSen();
  return geometry;
}

void SolverScaledEntity::ConstrainCircle() {
  const RefDefPair pair{entity_, nullptr};
  std::vector<GeometryBase*> made;
  // The centre has to be made before it can be fetched by its subtype below. The vector is there
  // for the call and is not read.
  solver_.GetOrMakeConstructionGeometry(GeometrySubtype::Centre, pair, made);
  // The centre scales as a point and the radius separately. At scale 2, a circle of radius 10
  // whose centre is 30 away gets radius 20 and distance 60. If the radius cannot be read, the
  // constraints on the centre remain.
  ConstrainPoint(solver_.GetConstructionGeometry(pair, GeometrySubtype::Centre));
  GeometryBase* const circle = GetGeometry();
  double radius = 0;
  if (!circle || !circle->GetRadius(radius)) return;
  AddScalingBond(TypedBond::Create(solver_.GetDimSys(), DimSysDTypeRadius, {circle}, radius), radius);
}

void SolverScaledEntity::ConstrainLine(GeometryBase* line, bool isLinked) {
  Vec position;
  Dir direction;
  Profile* profile = nullptr;
  if (!line || !line->GetLocation(position, true) || !line->GetDirection(direction, true) ||
      !BaseOf(solver_.GetInteraction())->IsProfileEntity(entity_, &profile) || !profile) {
    return;
  }
  const double distance = DistancePointToLine(scaleCentre_, position, direction);
  // A line through the centre lies on itself at any scale, so it is fixed. A linked line is not,
  // since its distance is left to what it is linked to.
  if (!isLinked && IsZeroLinear(distance)) return line->Fix(true);
  Vec onPlane;
  Dir normal, xDirection;
  profile->GetPlaneDefinition(onPlane, normal, xDirection);
  // Staying perpendicular to a fixed line across it keeps the line from turning in the plane of
  // the profile, yet lets it move towards the centre or away from it.
  GeometryBase* const across = MakeFixedLine(GetNormalDir(normal, direction));
  TypedBond::Add(DimSysDTypePerpendicular, {line, across});
  GeometryBase* const centre = isLinked ? nullptr : solver_.Patterns().FindOrMakeOperationScaleCentre();
  if (!centre) return;
  AddScalingBond(TypedBond::Create(solver_.GetDimSys(), DimSysDTypeDistance, {centre, line}, distance), distance);
}

// It stays on its ray from the centre. A set that it belongs to does not turn about it either.
void SolverScaledEntity::ConstrainPoint(GeometryBase* point) {
  Vec position;
  if (!point || !point->GetLocation(position, true)) return;
  const Vec toCentre = scaleCentre_ - position;
  point->AddToQuaSen();
  // A point at the centre stays there at any scale, and it has no direction from which a ray could
  // be made.
  if (toCentre.IsZero()) return point->Fix(true);

  DimSys& dimSys = solver_.GetDimSys();
  if (GeometryBase* const centre = solver_.Patterns().FindOrMakeOperationScaleCentre()) {
    const double distance = toCentre.Length();
    AddScalingBond(TypedBond::Create(dimSys, DimSysDTypeDistance, {centre, point}, distance), distance);
  }
  // The distance alone would let the point swing around the centre. With the centre at the origin,
  // the point (3, 4, 0) has distance 5, and at scale 2 it goes along its ray to (6, 8, 0).
  GeometryBase* const ray = MakeFixedLine(Dir(toCentre));
  GeometryBase* onRay = point;
  if (Set* const set = point->GetSet()) {
    // This line passes through the point towards the centre, so it lies on the ray already and the
    // coincidence holds from the start.
    onRay = GLine::Create(dimSys, position, Dir(toCentre));
    onRay->AddToQuaSen();
    set->AddGeometry(onRay);
  }
  TypedBond::Add(DimSysDTypeCoincident, {ray, onRay});
}

GeometryBase* SolverScaledEntity::MakeFixedLine(const Dir& direction) {
  GLine* const line = GLine::Create(solver_.GetDimSys(), scaleCentre_, direction);
  line->AddToQuaSen();
  // Keeping the line in the set is how AddSupports and AddDirectConditions recognise it later. The
  // user is added only when the line is new there.
  if (constructions_.insert(line).second) line->AddUser(this);
  line->Fix(true);
  return line;
}

// Its value is the present one times the scale.
void SolverScaledEntity::AddScalingBond(TypedBond* bond, double value) {
  if (!bond) return;
  // The value must change with the scale, so the bond cannot be rigid.
  bond->SetRigid(false);
  bond->AddToQuaSen();
  scalingBonds_.push_back(bond);
  // This reads value * scale - bond = 0. A distance of 25 stays 25 at scale 1, so adding the bond
  // moves nothing, and becomes 30 at scale 1.2.
  const LinearEquation::Terms terms = {
      {solver_.Patterns().GetOrMakeSolverScaleValueVariable(), solver_.MakeSimpleEquationCoefficient(value)},
      {solver_.FindOrMakeVnodeForBond(bond), solver_.MakeSimpleEquationCoefficient(-1)}};
  solver_.AddEquation(LinearEquation::Create(solver_.GetDimSys(), terms, 0, true));
}

}  // namespace VOVERAD019
