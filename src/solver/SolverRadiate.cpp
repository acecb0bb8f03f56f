// Groups of faces that move away from an axis, and along it.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/AlignedBox.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/RadiateFacesOperation.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

// One group's own: it goes from the axis to where its faces are.
struct Solver::RadiateFrame {
  Vec centre;
  Dir along, radial, across;
  GLine* axis = nullptr;
};

namespace {

GPlane* AddPlane(DimSys& dimSys, const Vec& position, const Dir& normal) {
  GPlane* const plane = GPlane::Create(dimSys, position, normal);
  plane->AddToQuaSen();
  return plane;
}

// From the axis to the middle of the faces; any direction across it when that lies on the axis.
Dir GetRadialDirection(const Vec& centre, const Dir& along, const std::vector<int>& faces) {
  std::vector<Vec> points;
  for (const int face : faces) {
    AlignedBox box;
    std::vector<Vec> corners;
    if (BXUtils().TopolGetBox(face, box)) GetBoxCorners(box, corners);
    points.insert(points.end(), corners.begin(), corners.end());
  }
  AxisRanges all{};
  ComputeBoundingBoxOfPoints(points, all);
  const Vec middle = 0.5 * Vec{all.lowX + all.highX, all.lowY + all.highY, all.lowZ + all.highZ};
  const Vec out = middle - centre, radial = out - DotProduct(out, along) * along;
  Dir across, direction;
  GetOrthonormalFrame(along, across, direction);
  return radial.IsZero() ? direction : Dir(radial);
}

// Its radius changes when the group moves away. Other faces, also free-form ones, are carried.
bool IsAboutAxis(int face, const Vec& centre, const Dir& along) {
  GeometryDefinition shape;
  const EntityClass kind = BXUtils().EntityGetGeometryDefinition(face, shape);
  if (kind == EntityClass::Plane || kind == EntityClass::None) return false;
  if (kind != EntityClass::Sphere && !AreDirsParallel(shape.axis, along)) return false;
  const Vec out = shape.position - centre;
  return IsZeroLengthVec(out - DotProduct(out, along) * along);
}

// A plane that the group carries, and its way from where it began.
Bond* AddDistance(DimSys& dimSys, Set& group, GPlane* base, const Vec& centre, const Dir& direction) {
  GPlane* const plane = AddPlane(dimSys, centre, direction);
  group.AddGeometry(plane);
  TypedBond* const distance = TypedBond::Create(dimSys, DimSysDTypeDistance, base, plane, 0);
  distance->SetRigid(false);
  distance->SetHalfSpaceForGeom(0, DimSysHalfSpacePositive);
  distance->SetHalfSpaceForGeom(1, DimSysHalfSpaceNegative);
  distance->AddToQuaSen();
  return distance;
}

}  // namespace

void Solver::AddRadiateConstraints(const RadiateFacesOperation& operation, std::vector<Bond*>& axialBonds,
                                   std::vector<Bond*>& radialBonds) {
  RadiateFrame frame;
  frame.centre = operation.GetCentre();
  frame.along = operation.GetAxisDirection();
  frame.axis = GLine::Create(*dimSys_, frame.centre, frame.along);
  frame.axis->AddToQuaSen();
  frame.axis->Fix(true);
  GPlane* const axialBase = AddPlane(*dimSys_, frame.centre, frame.along);
  axialBase->Fix(true);

  for (const std::vector<int>& faces : operation.GetFaceGroups()) {
    frame.radial = GetRadialDirection(frame.centre, frame.along, faces);
    frame.across = GetNormalDir(frame.along, frame.radial);
    GPlane* const radialBase = AddPlane(*dimSys_, frame.centre, frame.radial);
    radialBase->Fix(true);

    std::vector<int> carriedFaces;
    std::vector<GeometryBase*> carried;
    for (const int face : faces) {
      if (!IsAboutAxis(face, frame.centre, frame.along)) {
        carriedFaces.push_back(face);
      } else if (GeometryBase* const construction = AddRadiateFaceConstraints(face, frame)) {
        carried.push_back(construction);
      }
    }
    const EntityGroup* const group = carriedFaces.empty() ? nullptr : MakeRigidEntityGroup(carriedFaces, nullptr);
    Set* set = group ? group->GetBodyLevelSet(nullptr) : nullptr;
    if (!set) set = Set::Create(*dimSys_, false, false);
    for (GeometryBase* const construction : carried) set->AddGeometry(construction);
    radialBonds.push_back(AddDistance(*dimSys_, *set, radialBase, frame.centre, frame.radial));
    axialBonds.push_back(AddDistance(*dimSys_, *set, axialBase, frame.centre, frame.along));
    set->AddToQuaSen();
  }
}

// A round face stays about the axis. A line or circle on it, on the side that the radial direction shows, goes with the
// group. Null for faces that the library does not hold that way: the toolkit moves them.
GeometryBase* Solver::AddRadiateFaceConstraints(int face, const RadiateFrame& frame) {
  GeometryDefinition shape;
  const EntityClass kind = BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(face, shape);
  const Vec touched = shape.position + shape.radius * frame.radial;
  GeometryBase* construction = nullptr;
  DimSysDType type = DimSysDTypeCoincident;
  if (kind == EntityClass::Cylinder) {
    construction = GLine::Create(*dimSys_, touched, shape.axis);
  } else if (kind == EntityClass::Cone) {
    construction = GLine::Create(*dimSys_, touched, Dir(shape.axis + frame.radial * std::tan(shape.halfAngle)));
  } else if (kind == EntityClass::Torus) {
    construction = GCircle::Create(*dimSys_, touched, shape.minorRadius, frame.across);
    type = DimSysDTypeCoincidentAroundSpine;
  } else {
    radiatedFacesWithoutConstruction_.insert({face, nullptr});
    return nullptr;
  }
  Geometry* const geometry = GetOrMakeGeometry(RefDefPair{face, nullptr}, true, false);
  geometry->AddToQuaSen();
  construction->AddToQuaSen();
  TypedBond::Add(type, {construction, geometry});
  TypedBond::Add(DimSysDTypeConcentric, {geometry, frame.axis});
  return construction;
}

}  // namespace VOVERAD019
