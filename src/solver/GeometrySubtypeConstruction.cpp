/*
 * Makes the centre, axis or plane of a geometry as a separate node and bonds it to the source so
 * that it follows. Create finds the maker for the wanted part and the type of the source in a
 * table, runs it, and then registers the construction as a user of what was made. A maker first
 * reads the shape of the source, and gives up before adding anything if that fails. It then adds
 * nodes through Add and bonds through Tie. Where the outcome of a tie goes through Succeeds, a
 * failed tie refuses the whole model.
 */
#include "solver/GeometrySubtypeConstruction.h"

#include <cmath>

#include "host/Result.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"

namespace VOVERAD019 {

GeometrySubtypeConstruction::GeometrySubtypeConstruction(Solver& solver, GeometryBase* source, GeometrySubtype subtype)
    : solver_(solver), source_(source), subtype_(subtype) {}

GeometrySubtypeConstruction::~GeometrySubtypeConstruction() = default;

std::unique_ptr<GeometrySubtypeConstruction> GeometrySubtypeConstruction::Create(Solver& solver, GeometryBase* source,
                                                                                 GeometrySubtype subtype) {
  using Maker = bool (GeometrySubtypeConstruction::*)();
  // A pair without a row has no such part and gives null, as the plane of a cylinder does. The
  // centre of a cylinder is its axis, so the main geometry is then a line and not a point.
  static constexpr struct {
    GeometrySubtype subtype;
    DimSysGType source;
    Maker maker;
  } kMakers[] = {
      {GeometrySubtype::Centre, DimSysGTypeCircle, &GeometrySubtypeConstruction::ConstructConicCentre},
      {GeometrySubtype::Centre, DimSysGTypeEllipse, &GeometrySubtypeConstruction::ConstructConicCentre},
      {GeometrySubtype::Centre, DimSysGTypeCylinder, &GeometrySubtypeConstruction::ConstructAxisLine},
      {GeometrySubtype::Centre, DimSysGTypeSphere, &GeometrySubtypeConstruction::ConstructSphereCentre},
      {GeometrySubtype::Centre, DimSysGTypeTorus, &GeometrySubtypeConstruction::ConstructTorusCentre},
      {GeometrySubtype::Centre, DimSysGTypeCone, &GeometrySubtypeConstruction::ConstructConeApex},
      {GeometrySubtype::Axis, DimSysGTypeCircle, &GeometrySubtypeConstruction::ConstructAxisLine},
      {GeometrySubtype::Axis, DimSysGTypeCylinder, &GeometrySubtypeConstruction::ConstructAxisLine},
      {GeometrySubtype::Axis, DimSysGTypeSphere, &GeometrySubtypeConstruction::ConstructAxisLine},
      {GeometrySubtype::Axis, DimSysGTypeTorus, &GeometrySubtypeConstruction::ConstructAxisLine},
      {GeometrySubtype::Axis, DimSysGTypeCone, &GeometrySubtypeConstruction::ConstructAxisLine},
      {GeometrySubtype::Axis, DimSysGTypeEllipse, &GeometrySubtypeConstruction::ConstructAxisLine},
      {GeometrySubtype::Plane, DimSysGTypeCircle, &GeometrySubtypeConstruction::ConstructCirclePlane},
      {GeometrySubtype::Plane, DimSysGTypeTorus, &GeometrySubtypeConstruction::ConstructTorusPlane},
  };
  DimSysGType type{};
  if (!source->GetGType(type)) return nullptr;
  for (const auto& row : kMakers) {
    if (row.subtype != subtype || row.source != type) continue;
    // The constructor is private, so make_unique cannot reach it.
    std::unique_ptr<GeometrySubtypeConstruction> made(new GeometrySubtypeConstruction(solver, source, subtype));
    // On failure the construction is dropped before it has become a user of any geometry.
    if (!(made.get()->*row.maker)()) return nullptr;
    // main_ cannot be null here, since a maker returns true only after setting it.
    made->main_->AddUser(made.get());
    for (GeometryBase* const extra : made->extras_) extra->AddUser(made.get());
    return made;
  }
  return nullptr;
}

// Supports and direct conditions are those of the source, whichever node asks.
bool GeometrySubtypeConstruction::AddSupports(GNode*) { return source_->AddSupports(); }
bool GeometrySubtypeConstruction::AddDirectConditions(GNode*) { return source_->AddDirectConditions(); }

// The values go to Kind::Create in the order given, with the transform of the source last. They
// must therefore be in the same frame as what the source returns for itself.
template <class Kind, class... Values>
Kind* GeometrySubtypeConstruction::Add(const Values&... values) {
  Kind* const geometry = Kind::Create(solver_.GetDimSys(), values..., source_->GetXform());
  geometry->SetStandsForOthers();
  geometry->AddToQuaSen();
  return geometry;
}

bool GeometrySubtypeConstruction::Tie(GeometryBase* first, DimSysDType type, GeometryBase* second) {
  return TypedBond::Add(type, {first, second}) != nullptr;
}

// What cannot be tied would move alone: the model is refused.
bool GeometrySubtypeConstruction::Succeeds(bool isTied) {
  // A null from Create can also mean that there is no such part, so the refusal is told through
  // the solver's result.
  if (!isTied) solver_.SetSolveResult(QOR::ResultTypeNotAllowed);
  return isTied;
}

// A point in a plane square to the axis. The concentric bond alone decides success; the plane and
// its two bonds are an addition that may be missing.
bool GeometrySubtypeConstruction::ConstructConicCentre() {
  Vec centre;
  Dir axis;
  if (!source_->GetLocation(centre, false) || !source_->GetAxis(axis, false)) return false;
  main_ = Add<GPoint>(centre);
  GPlane* const plane = Add<GPlane>(centre, axis);
  plane->SetGeometryPurpose(GeometryPurpose::ProfilePlane);
  extras_.push_back(plane);
  // Bonds to the plane make sense only if adding it has left a node.
  if (plane->DoesQuaSenNodeExist()) {
    Tie(plane, DimSysDTypeCoincident, source_);
    Tie(main_, DimSysDTypeCoincident, plane);
  }
  return Succeeds(Tie(main_, DimSysDTypeConcentric, source_));
}

// Serves every type that has an axis in the table, and the centre of a cylinder.
bool GeometrySubtypeConstruction::ConstructAxisLine() {
  Vec position;
  Dir axis;
  double radius = 0, other = 0;
  if (!source_->GetAxis(axis, false)) return false;
  // The position comes from whichever getter knows the type: location first, then torus data, then
  // cone data. The last two also fill the axis again, and their radii are not used.
  if (!source_->GetLocation(position, false) && !source_->GetTorusData(position, axis, radius, other, false) &&
      !source_->GetConeData(position, axis, radius, other, false)) {
    return false;
  }
  main_ = Add<GLine>(position, axis);
  main_->SetGeometryPurpose(GeometryPurpose::ClassAxis);
  return Succeeds(Tie(main_, DimSysDTypeConcentric, source_));
}

bool GeometrySubtypeConstruction::ConstructSphereCentre() {
  Vec centre;
  if (!source_->GetLocation(centre, false)) return false;
  main_ = Add<GPoint>(centre);
  Tie(main_, DimSysDTypeConcentric, source_);
  return true;
}

// The spine is the circle of the major radius about the axis. It holds the plane to the torus, and
// the point is tied to both that plane and the torus.
bool GeometrySubtypeConstruction::ConstructTorusCentre() {
  Vec centre;
  Dir axis;
  double majorRadius = 0, minorRadius = 0;
  if (!source_->GetTorusData(centre, axis, majorRadius, minorRadius, false)) return false;
  main_ = Add<GPoint>(centre);
  GCircle* const spine = Add<GCircle>(centre, majorRadius, axis);
  GPlane* const plane = Add<GPlane>(centre, axis);
  extras_ = {spine, plane};
  Tie(spine, DimSysDTypeCoincidentWithSpine, source_);
  Tie(spine, DimSysDTypeCoincident, plane);
  Tie(main_, DimSysDTypeCoincident, plane);
  Tie(main_, DimSysDTypeConcentric, source_);
  return true;
}

bool GeometrySubtypeConstruction::ConstructConeApex() {
  Vec position;
  Dir axis;
  double radius = 0, halfAngle = 0;
  if (!source_->GetConeData(position, axis, radius, halfAngle, false)) return false;
  // The radius shrinks to nothing at radius / tan(halfAngle) against the axis, which points to the
  // wide end. With a radius of 10 and a half angle of 45 degrees, tan is 1 and the apex lies 10
  // behind the position. The angle is in radians, as std::tan needs.
  main_ = Add<GPoint>(position - Vec(axis) * (radius / std::tan(halfAngle)));
  GLine* const line = Add<GLine>(position, axis);
  extras_.push_back(line);
  Tie(line, DimSysDTypeConcentric, source_);
  // The apex is the one point of a cone that lies on its axis, so being on the cone and on the
  // line together holds the point there.
  Tie(main_, DimSysDTypeCoincident, source_);
  Tie(main_, DimSysDTypeCoincident, line);
  return true;
}

bool GeometrySubtypeConstruction::ConstructCirclePlane() {
  Vec centre;
  Dir axis;
  if (!source_->GetLocation(centre, false) || !source_->GetAxis(axis, false)) return false;
  main_ = Add<GPlane>(centre, axis);
  main_->SetGeometryPurpose(GeometryPurpose::ProfilePlane);
  // Without a node for the plane no tie is tried, and the model is refused just as for a failed
  // tie.
  return Succeeds(main_->DoesQuaSenNodeExist() && Tie(source_, DimSysDTypeCoincident, main_));
}

// The plane has no bond to the torus itself. It follows through the spine, which is bonded to
// both.
bool GeometrySubtypeConstruction::ConstructTorusPlane() {
  Vec centre;
  Dir axis;
  double majorRadius = 0, minorRadius = 0;
  if (!source_->GetTorusData(centre, axis, majorRadius, minorRadius, false)) return false;
  main_ = Add<GPlane>(centre, axis);
  GCircle* const spine = Add<GCircle>(centre, majorRadius, axis);
  extras_.push_back(spine);
  Tie(spine, DimSysDTypeCoincidentWithSpine, source_);
  Tie(spine, DimSysDTypeCoincident, main_);
  return true;
}

}  // namespace VOVERAD019
