// What a joint holds together.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/PlateConstruction.h"
#include "solver/OffsetConstruction.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

// Works only where the joint has both cylinders. The concentric bond is made in every such case;
// what fixes the gap between the radii depends on the axis faces. If none of them is handled by an
// offset, a distance bond holds the present gap. Otherwise that bond is left out, and the outer
// cylinder goes to the offset construction found for the first neighbour face, if there is one.
void Connector::MakeCylinderBonds() {
  if (!innerCylinder_ || !outerCylinder_) return;
  const auto offsetFace = std::ranges::find_if(axisFaces_, [this](int f) { return solver_.IsOffsetHandledFace(f); });
  if (offsetFace == axisFaces_.end()) {
    double inner = 0, outer = 0;
    innerCylinder_->GetRadius(inner);
    outerCylinder_->GetRadius(outer);
    // The value is the gap as it stands now: radii of 3 and 5 are held 2 apart, whatever the radii
    // become.
    TypedBond::Add(DimSysDTypeDistance, {innerCylinder_, outerCylinder_}, outer - inner);
  } else if (!neighbourFaces_.empty()) {
    OffsetConstruction* const offset = solver_.FindOffsetConstruction(neighbourFaces_.front());
    auto* const inner = dynamic_cast<Geometry*>(innerCylinder_);
    if (offset && inner && dynamic_cast<Geometry*>(outerCylinder_)) {
      offset->AddOffsetGeometry(*inner, outerCylinder_, nullptr);
    }
  }
  TypedBond::Add(DimSysDTypeConcentric, {innerCylinder_, outerCylinder_});
}

// Takes only those neighbour faces that are also layers of this plate, so that one joint can be
// bonded separately for each plate beside it. The heal plane is bonded afterwards, even when no
// face matched.
void Connector::MakeNeighbourFaceConstraints(int plate, EntityClass layerClass, const std::vector<int>& layerFaces) {
  GeometryBase* const cylinder = GetCylinderGeometry();
  if (!cylinder) return;
  for (const int face : neighbourFaces_) {
    if (std::ranges::count(layerFaces, face) == 0) continue;
    GeometryBase* const layer = solver_.Sheetmetal().AddFace(face);
    TypedBond::Add(DimSysDTypeTangent, {layer, cylinder});
    // A plane counts by its normal, a cylinder by its axis. A flat layer that touches the bend has
    // its normal square to the bend axis, while a curved one has its own axis parallel to it.
    TypedBond::Add(layerClass == EntityClass::Plane ? DimSysDTypePerpendicular : DimSysDTypeParallel,
                   {layer, cylinder});
  }
  const PlateConstruction* const construction = GetInteraction().FindPlateConstruction(plate);
  Reference* const healPlane = construction ? construction->GetHealPlane(joint_) : nullptr;
  if (healPlane) MakeHealPlaneAxisCoincidentConstraint(plate, *healPlane);
}

// The plane ends the bend: the axis lies in it.
void Connector::MakeHealPlaneAxisCoincidentConstraint(int plate, Reference& healPlane) {
  GeometryBase* const cylinder = innerCylinder_ ? innerCylinder_ : outerCylinder_;
  // One bond for each plate: a second call for the same plate does nothing.
  if (!cylinder || healPlaneBonds_.contains(plate)) return;
  GeometryBase* const plane = solver_.Sheetmetal().AddBendGeometry(healPlane);
  if (!plane) return;
  TypedBond* const bond = TypedBond::Create(solver_.GetDimSys(), DimSysDTypeCoincident, cylinder, plane);
  // Index 0 is the cylinder, the first geometry handed to Create. The coincidence is measured to
  // its axis and not to its surface, which puts the axis into the plane.
  bond->SetDimToComponentForGeom(0, DimSysDimensionToAxis);
  healPlaneBonds_[plate] = Added(bond);
}

TypedBond* Connector::GetHealPlaneAxisCoincidentConstraintForPlate(int plate) const {
  // Looked up with find, since operator[] would leave a null entry, and the contains test in the
  // method above would then keep the bond from being made.
  const auto found = healPlaneBonds_.find(plate);
  return found == healPlaneBonds_.end() ? nullptr : found->second;
}

// Without a bend the layers touch, and go over into each other.
void Connector::MakeBendlessConnectorConstraintsForPlates(int firstPlate, int secondPlate) {
  // Pairs each layer of the first plate with the layers of the second that share an edge with it,
  // and asks for tangency between them.
  const std::vector<int> firstLayers = AskLayerFaces(firstPlate), secondLayers = AskLayerFaces(secondPlate);
  for (const int face : firstLayers) {
    for (const int neighbour : BXUtils().FaceGetAdjacentFaces(face)) {
      if (std::ranges::count(secondLayers, neighbour) == 0) continue;
      Geometry* const layer = solver_.GetOrMakeGeometry({face, nullptr}, true, false);
      QOR::ResultType ignored{};
      // The result is dropped on purpose of the loop: one pair without tangency does not stop the
      // others.
      if (Added(layer)) solver_.AddUnderTangency(layer, neighbour, false, ignored);
    }
  }
  // The tangencies need no plane, but all that follows does. BindPlaneToAxis and
  // FindThicknessFaceEdges use bendlessPlane_ without a test of their own, so they must stay
  // behind this one.
  if (!bendlessPlane_) return;
  for (const int plate : {firstPlate, secondPlate}) {
    const PlateConstruction* const construction = GetInteraction().FindPlateConstruction(plate);
    Reference* const healPlane = construction ? construction->GetHealPlane(joint_) : nullptr;
    if (healPlane)
      TypedBond::Add(DimSysDTypeCoincident, {bendlessPlane_, solver_.Sheetmetal().AddBendGeometry(*healPlane)});
  }
  // Upright on one flat layer, through the axes of the bent ones.
  const bool isFirstFlat = AskLayerClass(firstPlate) == EntityClass::Plane;
  // The first plate wins when both are flat, and 0 stands for neither. A single flat layer is used
  // even then.
  const int flatPlate = isFirstFlat ? firstPlate : AskLayerClass(secondPlate) == EntityClass::Plane ? secondPlate : 0;
  if (flatPlate) {
    TypedBond::Add(DimSysDTypePerpendicular,
                   {bendlessPlane_, solver_.Sheetmetal().AddFace((isFirstFlat ? firstLayers : secondLayers).front())});
  }
  for (const int plate : {firstPlate, secondPlate}) BindPlaneToAxis(plate);
  FindThicknessFaceEdges(firstPlate, secondPlate);
}

void Connector::BindPlaneToAxis(int plate) {
  const std::vector<int> layers = AskLayerFaces(plate);
  // Flat plates drop out here, so the caller can pass both plates without asking for their class.
  if (AskLayerClass(plate) != EntityClass::Cylinder || layers.empty()) return;
  std::vector<GeometryBase*> axis;
  solver_.GetOrMakeConstructionGeometry(GeometrySubtype::Axis, {layers.front(), nullptr}, axis);
  if (!axis.empty()) TypedBond::Add(DimSysDTypeCoincident, {bendlessPlane_, axis.front()});
}

// Edges in the plane, between thickness faces that lie in one plane.
void Connector::FindThicknessFaceEdges(int firstPlate, int secondPlate) {
  const QOR::Version version = GetInteraction().GetInterfaceVersion();
  const std::vector<int> others = KYMUtils::AskPlateBorderFaces(version, secondPlate);
  BXUtils kernel;
  Vec position;
  Dir normal;
  bendlessPlane_->GetLocation(position, true);
  bendlessPlane_->GetNormal(normal, true);
  const auto isContinued = [&](const GeometryDefinition& plane, int face) {
    GeometryDefinition other;
    // The order counts: the kernel fills in the other plane before it is compared. The membership
    // test also drops the first plate's own face, which lies on the edge as well.
    return std::ranges::count(others, face) > 0 &&
           kernel.EntityGetGeometryDefinition(face, other) == EntityClass::Plane &&
           ArePlanesCoincident(plane.position, plane.axis, other.position, other.axis);
  };
  for (const int face : KYMUtils::AskPlateBorderFaces(version, firstPlate)) {
    GeometryDefinition plane, line;
    if (kernel.EntityGetGeometryDefinition(face, plane) != EntityClass::Plane) continue;
    for (const int edge : kernel.FaceGetEdges(face)) {
      if (kernel.EntityGetGeometryDefinition(edge, line) != EntityClass::Line ||
          !IsLineInPlane(line.position, line.axis, position, normal)) {
        continue;
      }
      const std::vector<int> faces = kernel.EdgeGetFaces(edge);
      // With any_of an edge is entered once, even if several of its faces continue this one.
      if (std::ranges::any_of(faces, [&](int other) { return isContinued(plane, other); })) {
        thicknessFaceEdges_[face].push_back(edge);
      }
    }
  }
}

// A frame on the joint turns about its axis.
void Connector::MakeCSysConstruction(const CoordinateSystem& frame, int firstPlate, int secondPlate) {
  // A frame without an X axis or an origin returns before the flag is set, so a later call with a
  // complete one can still tie it.
  if (isFrameTied_ || !frame.GetXAxis() || !frame.GetOrigin()) return;
  // Only the X axis is bonded below; the group makes the origin go with it.
  solver_.MakeRigidEntityGroup(std::vector{frame.GetXAxis(), frame.GetOrigin()}, nullptr);
  // The joint's own axis comes first, then the inner cylinder, and the layers of both plates only
  // when there is neither.
  if (axis_) {
    TypedBond::Add(DimSysDTypeCoincident, {solver_.Sheetmetal().AddBendGeometry(*frame.GetXAxis()), axis_});
  } else if (innerCylinder_) {
    TypedBond::Add(DimSysDTypeConcentric, {solver_.Sheetmetal().AddBendGeometry(*frame.GetXAxis()), innerCylinder_});
  } else {
    for (const int plate : {firstPlate, secondPlate}) BindFrameToLayers(frame, plate);
  }
  isFrameTied_ = true;
}

// Without a bend the axis lies in the layers.
void Connector::BindFrameToLayers(const CoordinateSystem& frame, int plate) {
  Vec origin;
  Dir direction;
  if (!frame.GetOriginVec(origin) || !frame.GetXAxisDir(direction)) return;
  const EntityClass layerClass = AskLayerClass(plate);
  for (const int face : AskLayerFaces(plate)) {
    GeometryDefinition layer;
    BXUtils().EntityGetGeometryDefinition(face, layer);
    // Each layer is tested by itself. In a flat plate of thickness 2 with the frame's axis on one
    // layer, that layer gets a bond; the other is 2 away and gets none. On a cylinder the line has
    // to lie in the surface, not on its axis. Layers of another class never match.
    const bool isInLayer = layerClass == EntityClass::Plane
                               ? IsLineInPlane(origin, direction, layer.position, layer.axis)
                               : layerClass == EntityClass::Cylinder &&
                                     IsLineOnCylinder(origin, direction, layer.position, layer.axis, layer.radius);
    if (isInLayer)
      TypedBond::Add(DimSysDTypeCoincident,
                     {solver_.Sheetmetal().AddBendGeometry(*frame.GetXAxis()), solver_.Sheetmetal().AddFace(face)});
  }
}

}  // namespace VOVERAD019
