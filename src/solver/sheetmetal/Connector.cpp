/*
 * Builds the solver's nodes for a joint between two plates, and reads the radius of its bend back
 * after a solve. The first algorithm takes only flat plates and makes an axis with a point on it;
 * otherwise cylinders for the bend come first, then the axis for flat plates or, where a bent
 * plate has no full bend, perhaps a plane. Making the axis also finds the round faces of a bend
 * between parallel plates and reads from the edit whether it may open or turn. Rolling that bend
 * on its plates relies on this, so it has to come later, one plate at a time. Whether the axis
 * follows the radius is settled during construction too, and the radius is given out only if it
 * does.
 */
#include "solver/sheetmetal/Connector.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/algorithm2/ConfigureCallbackHandler.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/BendConstruction.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/Transitions.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/LateGeometry.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

// The faces of a bend; none where the plates meet directly.
struct Connector::Bend {
  // Zero stands for no face, and a bend is known only when both sides have one.
  int innerFace = 0;
  int outerFace = 0;
  bool isRound = false;  // as round as the joint says, about the axis that the joint says
  bool hasBentPlate = false;

  bool IsKnown() const { return innerFace && outerFace; }
};

// The constructor is private, so make_unique cannot reach it. The first algorithm does not use the
// given plates but asks the joint for its own; the second works on the plates as passed.
std::unique_ptr<Connector> Connector::CreateConnector(int joint, Solver& solver, int firstPlate, int secondPlate) {
  std::unique_ptr<Connector> made(new Connector(joint, solver));
  const bool isFirstAlgorithm = solver.GetConfigureAlgorithm() == QOR::ConfigureAlgorithm1;
  const bool isMade = isFirstAlgorithm ? made->JoinsTwoPlanarPlates() && made->MakeAxis()
                                       : made->MakeConstruction(firstPlate, secondPlate);
  if (!isMade) made.reset();
  return made;
}

Connector::~Connector() = default;

// Without a callback handler there is nothing to add, which counts as success.
bool Connector::AddSupports(GNode*) {
  ConfigureCallbackHandler* const handler = solver_.GetConfigureCallbackHandler();
  return !handler || handler->AddSupportsFromConnector(*this);
}

Interaction& Connector::GetInteraction() const { return *solver_.GetInteraction(); }

std::vector<int> Connector::AskLayerFaces(int plate) const {
  return KYMUtils::AskPlateLayerFaces(GetInteraction().GetInterfaceVersion(), plate);
}

EntityClass Connector::AskLayerClass(int plate) const {
  return KYMUtils::AskPlateLayerGeometryClass(GetInteraction().GetInterfaceVersion(), plate);
}

GeometryBase* Connector::GetDefinedGeometry() const {
  // At most one is given, in this order. With bent plates there is no axis, so the inner cylinder
  // or the plane stands in for it.
  return axis_ ? axis_ : innerCylinder_ ? innerCylinder_ : bendlessPlane_;
}

bool Connector::JoinsTwoPlanarPlates() const {
  int plates[2] = {};
  KYMUtils::AskJointPlates(GetInteraction().GetInterfaceVersion(), joint_, &plates[0], &plates[1]);
  return AskLayerClass(plates[0]) == EntityClass::Plane && AskLayerClass(plates[1]) == EntityClass::Plane;
}

// The axis of two flat plates, and the middle of the bend on it. False when the model does not tell them.
bool Connector::MakeAxis() {
  Interaction& interaction = GetInteraction();
  FeatureMultipleBodyParameters& parameters = *interaction.GetFeatureMultipleBodyParameters(joint_);
  const QOR::ConnectorAxisType axisType = interaction.GetConnectorAxisType();
  Vec ignored;
  Dir direction;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  // Only the direction and the faces are taken from this call; the position comes from the
  // construction point asked for next. Both must succeed before the first node is created, so a
  // failure adds nothing here.
  KYMUtils::GetJointPositionAndDirection(parameters, joint_, axisType, ignored, direction, &result, true, &axisFaces_);
  if (result != QOR::ResultTypeSuccess) return false;
  const Vec position = KYMUtils::GetJointConstructionPoint(parameters, joint_, axisType, result);
  if (result != QOR::ResultTypeSuccess) return false;

  DimSys& dimSys = solver_.GetDimSys();
  point_ = Added(GPoint::Create(dimSys, position));
  axis_ = Added(GLine::Create(dimSys, position, direction));
  Set* const set = Set::Create(dimSys, true, false);
  for (GeometryBase* const geometry : {point_, axis_}) {
    geometry->AddUser(this);
    set->AddGeometry(geometry);
  }
  // Each round face is made concentric with the axis, so inner and outer side stay about one
  // centre. For other bends the list is empty and the loop does nothing.
  for (const int face : FindHem()) {
    GeometryBase* const bend = solver_.GetOrMakeGeometry(RefDefPair{face, nullptr}, true, false);
    TypedBond::Add(DimSysDTypeConcentric, {axis_, Added(bend)});
    hem_.emplace_back(face, bend);
  }
  // Only after the loop, as reading the edit takes the first entry of hem_, which must exist.
  if (IsHem()) ReadHemEdit();
  return true;
}

// Between parallel plates a bend is no blend, which would follow them by itself.
std::vector<int> Connector::FindHem() const {
  const QOR::Version version = GetInteraction().GetInterfaceVersion();
  if (!KYMUtils::IsJointParallel(version, joint_)) return {};
  int inner = 0, outer = 0;
  std::vector<int> contactEdges;
  KYMUtils::AskJointBendFaces(version, joint_, inner, outer, contactEdges);
  // Both faces or none. The inner one comes first, and LeavesOtherSides counts on finding it at
  // the front.
  return inner && outer ? std::vector{inner, outer} : std::vector<int>();
}

// A new thickness leaves one side of each plate, and the hem keeps these as far apart as they are. It cannot where they
// are not the same side of the sheet: then it opens or closes.
bool Connector::LeavesOtherSides(int firstPlate, int secondPlate) const {
  const std::vector<int> inside = BXUtils().FaceGetAdjacentFaces(hem_.front().first);
  // A plate stays inside when a layer face on its dominant side touches the inner face of the
  // bend. Say the inner face has neighbours 11 and 20. A first plate whose dominant side holds 11
  // stays inside, a second whose dominant side holds only 30 does not; they differ, so the hem
  // cannot keep its gap.
  const auto staysInside = [&](int plate) {
    std::vector<int> first, second;
    KYMUtils::AskPlateLayerFacesBySide(GetInteraction().GetInterfaceVersion(), plate, &first, &second);
    return std::ranges::any_of(solver_.Sheetmetal().GetDominantPlateSide(plate) == 2 ? second : first,
                               [&](int face) { return std::ranges::count(inside, face) > 0; });
  };
  // If the first plate's dominant side is 0, the answer is false and the sides are not compared.
  return solver_.Sheetmetal().GetDominantPlateSide(firstPlate) && staysInside(firstPlate) != staysInside(secondPlate);
}

// It opens when the edit is about a relation of its faces, or between its plates. Unless that is their angle, they stay
// parallel.
void Connector::ReadHemEdit() {
  std::set<int> sides;
  for (const auto& [face, bend] : hem_) sides.insert(face);
  int plates[2] = {};
  KYMUtils::AskJointPlates(GetInteraction().GetInterfaceVersion(), joint_, &plates[0], &plates[1]);
  // Assigned first, since the loop below only ever adds reasons to open and never takes one away.
  canOpen_ = LeavesOtherSides(plates[0], plates[1]);
  for (const Relation* const relation : BaseOf(GetInteraction()).GetOperationsManager()->GetRelationsMeant()) {
    bool isOfBend = false;
    std::set<int> ends;
    for (const ReferenceBase* const end : relation->GetReferences()) {
      isOfBend |= sides.contains(end->GetEntityTag());
      // Plates are gathered over all references of the relation, so it counts as between the
      // plates only when both turn up. A distance from one to the other lets the hem open, an
      // angle lets it open and turn, and a relation within one plate that does not touch the bend
      // does neither.
      ends.insert(GetInteraction().Model()->FaceGetPlate(end->GetEntityTag()));
    }
    const bool isBetweenPlates = ends.contains(plates[0]) && ends.contains(plates[1]);
    canOpen_ |= isOfBend || isBetweenPlates;
    canTurn_ |= isBetweenPlates && relation->GetRelationType() == QOR::RelationTypeAngle;
  }
}

// The other plate would roll about the bend, too, if nothing said that it stays parallel.
void Connector::RollHemOn(const std::vector<int>& layerFaces) {
  GeometryBase* layer = nullptr;
  for (const auto& [face, bend] : hem_) {
    for (const int neighbour : BXUtils().FaceGetAdjacentFaces(face)) {
      if (std::ranges::count(layerFaces, neighbour) == 0) continue;
      // The last match is the one remembered. If inner face 5 touches layer 11 and outer face 6
      // touches layer 12, both pairs become tangent, and 12 is used for the parallel bond.
      layer = solver_.Sheetmetal().AddFace(neighbour);
      TypedBond::Add(DimSysDTypeTangent, {layer, bend});
    }
  }
  if (layer && hemLayer_ && !canTurn_) TypedBond::Add(DimSysDTypeParallel, {hemLayer_, layer});
  // A plate that does not touch the bend leaves null here, and then the next call adds no parallel
  // bond either.
  hemLayer_ = layer;
}

// For the second algorithm, which knows bent plates and surfaces of bends too.
bool Connector::MakeConstruction(int firstPlate, int secondPlate) {
  const QOR::Version version = GetInteraction().GetInterfaceVersion();
  const EntityClass classes[] = {AskLayerClass(firstPlate), AskLayerClass(secondPlate)};
  for (const EntityClass layerClass : classes) {
    // Other surfaces are refused before any node is made.
    if (layerClass != EntityClass::Plane && layerClass != EntityClass::Cylinder) return false;
  }
  const std::vector<int> layers[] = {AskLayerFaces(firstPlate), AskLayerFaces(secondPlate)};
  std::vector<int> contactEdges;
  Bend bend;
  KYMUtils::AskJointBendFaces(version, joint_, bend.innerFace, bend.outerFace, contactEdges);
  bend.hasBentPlate = classes[0] == EntityClass::Cylinder || classes[1] == EntityClass::Cylinder;
  const bool isOffsetFromInside = KYMUtils::AskJointAxisType(version, joint_) == KYM::JointAxis::InsidePlusOffset;
  const double jointRadius = KYMUtils::AskJointRadius(version, joint_);
  GeometryDefinition inner;
  if (bend.IsKnown()) BXUtils().EntityGetGeometryDefinition(bend.innerFace, inner);
  // The radius of the inner face is compared only when both faces are known; before that it has
  // not been read. With a joint radius of 3, an inner cylinder of radius 3 makes the bend round,
  // one of 4 does not.
  bend.isRound = GetInteraction().GetAllowCallbackBendConstructions() && bend.IsKnown() && isOffsetFromInside &&
                 IsEqualLinear(jointRadius, inner.radius);

  std::vector<int> allLayers = layers[0];
  allLayers.insert(allLayers.end(), layers[1].begin(), layers[1].end());
  // Comes before the branches, because both kinds of plates can have cylinders and the radius
  // check at the end reads them.
  MakeCylinders(bend, allLayers);
  // Bent plates end here without an axis. The plane is made only if a bend face is missing and the
  // plates have contact edges.
  if (bend.hasBentPlate) {
    isAxisOffsetFromBend_ = bend.IsKnown();
    if (!bend.IsKnown() && !contactEdges.empty()) MakeBendlessPlane(layers[0].front(), layers[1].front());
    return true;
  }
  if (!MakeAxis()) return false;
  double radius = 0;
  const GeometryBase* const cylinder = innerCylinder_ ? innerCylinder_ : outerCylinder_;
  // Success all the same: the joint has its axis, which then just does not depend on the radius of
  // the bend.
  if (!cylinder || !isOffsetFromInside || !cylinder->GetRadius(radius)) return true;
  // Brings the outer radius to the inner side, where the joint measures its own. An outer radius
  // of 5 with thickness 2 gives 3, so a joint radius of 3 means that the axis moves with the bend.
  if (cylinder == outerCylinder_) radius -= KYMUtils::AskPlateThickness(version, firstPlate);
  isAxisOffsetFromBend_ = IsEqualLinear(jointRadius, radius);
  return true;
}

void Connector::MakeCylinders(const Bend& bend, const std::vector<int>& layerFaces) {
  const BendConstruction* const made = GetInteraction().FindBendConstruction(joint_);
  // From the faces alone, the outer cylinder needs a round bend, while the inner one is also made
  // beside a bent plate. Geometry that the host made for the bend is used in either case.
  const bool hasInner = bend.isRound || (bend.hasBentPlate && bend.innerFace);
  innerCylinder_ = MakeCylinder(made ? made->GetInnerGeometry() : nullptr, hasInner ? bend.innerFace : 0);
  outerCylinder_ = MakeCylinder(made ? made->GetOuterGeometry() : nullptr, bend.isRound ? bend.outerFace : 0);
  // One side is enough to find the layer faces beside the bend; the outer is preferred.
  const int face = outerCylinder_ ? bend.outerFace : innerCylinder_ ? bend.innerFace : 0;
  if (!face) return;
  for (const int neighbour : BXUtils().FaceGetAdjacentFaces(face)) {
    if (std::ranges::count(layerFaces, neighbour) > 0) neighbourFaces_.push_back(neighbour);
  }
}

// The geometry that the host has made for the bend, or one that waits for it. Null without a face.
GeometryBase* Connector::MakeCylinder(Reference* made, int face) {
  if (made) return solver_.Sheetmetal().AddBendGeometry(*made);
  GeometryDefinition surface;
  // A face that is not a cylinder gives null too, so callers have to check the result even when
  // they pass a face.
  if (!face || BXUtils().EntityGetGeometryDefinition(face, surface) != EntityClass::Cylinder) return nullptr;
  LateGeometry* const cylinder =
      LateGeometry::CreateLateCylinder(solver_.GetDimSys(), surface.position, surface.axis, surface.radius);
  solver_.RegisterLateGeometry(cylinder);
  cylinder->AddToQuaSen();
  cylinder->AddUser(this);
  return cylinder;
}

// It holds the line where the layers touch, or the axes of both.
void Connector::MakeBendlessPlane(int firstFace, int secondFace) {
  GeometryDefinition first, second, plane;
  BXUtils kernel;
  const bool isFirstBent = kernel.EntityGetGeometryDefinition(firstFace, first) == EntityClass::Cylinder;
  const bool isSecondBent = kernel.EntityGetGeometryDefinition(secondFace, second) == EntityClass::Cylinder;
  // Two flat layers have no cylinder axis for the plane to run through.
  if (!isFirstBent && !isSecondBent) return;
  const GeometryDefinition& bent = isFirstBent ? first : second;
  plane.position = bent.position;
  if (isFirstBent != isSecondBent) {
    // The normal is square to the bent plate's axis and to the flat one's normal. With the axis
    // along z and the flat normal along y it lies along x, so the plane holds the cylinder's axis
    // and stands upright on the flat layer, through the line where they touch.
    plane.axis = GetNormalDir(bent.axis, isFirstBent ? second.axis : first.axis);
  } else {
    if (AreLinesCoincident(first.position, first.axis, second.position, second.axis)) return;
    // Parallel axes along z, one at the origin and one 4 further along x, give a normal along y,
    // and the plane holds both. Axes that coincide leave no offset to span a plane with, hence the
    // return before this.
    plane.axis = GetNormalDir(first.axis, Dir(second.position - first.position));
  }
  bendlessPlane_ = solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Plane, plane, true);
  bendlessPlane_->AddUser(this);
}

// The model has changed by now. A node of the host's own cylinder still tells what that was like before.
bool Connector::GetBendRadius(double& radius) const {
  radius = 0;
  GeometryBase* const cylinder = innerCylinder_ ? innerCylinder_ : outerCylinder_;
  if (!isAxisOffsetFromBend_ || !cylinder || !cylinder->GetRadius(radius)) return false;
  GeometryDefinition made;
  bool isChanged = BXUtils().EntityGetGeometryDefinition(cylinder->GetFrustumGeomTag(), made) == EntityClass::Cylinder;
  if (isChanged) {
    // The cylinder's own surface, where there is one, already has the new radius, so no change is
    // added to it.
    radius = made.radius;
  } else {
    Transition change;
    isChanged = cylinder->GetQuaSenChange(change);
    // The node still has the old radius here: 3 with a change of 0.5 becomes 3.5.
    if (isChanged) radius += change.radiusChange;
  }
  // The inner cylinder gives the bend radius directly; only the outer one has the thickness to
  // take off, as in MakeConstruction.
  if (cylinder != outerCylinder_) return isChanged;

  const QOR::Version version = GetInteraction().GetInterfaceVersion();
  int plates[2] = {};
  KYMUtils::AskJointPlates(version, joint_, &plates[0], &plates[1]);
  // Either plate will do for the thickness, so the second stands in when the joint has no first
  // one. With neither, the inner radius cannot be worked out.
  const int plate = plates[0] ? plates[0] : plates[1];
  if (!plate) return false;
  radius -= KYMUtils::AskPlateThickness(version, plate);
  return isChanged;
}

}  // namespace VOVERAD019
