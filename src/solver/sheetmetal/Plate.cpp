/*
 * Holds the layers of one plate together in the solver and ties the plate to its joints.
 * ConstrainLayers puts the layer faces into one rigid group or, during a thickness edit, into two
 * that can only move apart. The plane or axis in layer_ is made once on demand and joins the group
 * whichever of the two comes first. AddConnectorConstruction does nothing until the rigid group
 * exists, so the layers have to be constrained before the joints.
 */
#include "solver/sheetmetal/Plate.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

Plate::Plate(int plate, Solver& solver)
    : solver_(solver),
      plate_(plate),
      layerClass_(KYMUtils::AskPlateLayerGeometryClass(BaseOf(solver.GetInteraction())->GetInterfaceVersion(), plate)),
      dominantSide_(solver.Sheetmetal().GetDominantPlateSide(plate)) {}

Plate::~Plate() = default;

DimSys& Plate::GetDimSys() const { return solver_.GetDimSys(); }
Interaction& Plate::GetInteraction() const { return *solver_.GetInteraction(); }

// Null until the group is made. Keep accepts that and leaves the geometry without a set.
Set* Plate::GetSet() const { return rigidGroup_ ? rigidGroup_->GetBodyLevelSet(nullptr) : nullptr; }

GeometryBase* Plate::Keep(GeometryBase* made, Set* set) {
  made->AddToQuaSen();
  if (set) solver_.UnionGeometryWithSet(set, made);
  return made;
}

GeometryBase* Plate::KeepConstruction(GeometryBase* made, Set* set) {
  constructions_.push_back(made);
  return Keep(made, set);
}

void Plate::AddLayerBond(GeometryBase* geometry, DimSysDType type, double value) {
  // The call also fills layer_, which the next line uses. It fails for a plate that is neither
  // flat nor cylindrical.
  if (!geometry || !GetOrCreateLayerGNode()) return;
  TypedBond* const bond = TypedBond::Create(GetDimSys(), type, layer_, geometry, value);
  // The geometry has to follow the layer through this bond, never the other way round.
  bond->SetCannotDriveGNode(layer_);
  bond->AddToQuaSen();
}

// Borders stand upright on a flat plate, but for bevels along a rim, rims that are round and holes drilled askew: these
// keep the angle that is told here.
std::optional<double> Plate::FindLean(const GeometryBase& border) const {
  // Needs layer_ to be there already. An empty result means upright, or that there is no direction
  // to compare.
  Dir normal, direction;
  const bool isFlat = border.GetNormal(direction, true);
  if (!layer_->GetNormal(normal, true) || (!isFlat && !border.GetAxis(direction, true))) return {};
  // A flat border is upright when its normal is square to the layer's, a round one when its axis
  // runs along it. A bevel whose normal is 45 degrees off the layer's returns that angle, and a
  // hole drilled 30 degrees askew returns 30 degrees.
  const bool isUpright = isFlat ? AreDirsPerpendicular(normal, direction) : AreDirsParallel(normal, direction);
  return isUpright ? std::nullopt : std::optional(AngleBetweenUnitDirs(normal, direction));
}

// A face that stands upright on a plate goes along where that turns, and does not slide on it. One that the edit itself
// turns within the plate does so about itself.
void Plate::LetTurnWithLayer(int face, GeometryBase& geometry) {
  if (layerClass_ == EntityClass::Plane && !solver_.Sheetmetal().IsMeant(face))
    geometry.SetTurnsWith(GetOrCreateLayerGNode());
}

// The layers.

std::vector<int> Plate::AskLayerFaces() const {
  return KYMUtils::AskPlateLayerFaces(BaseOf(GetInteraction()).GetInterfaceVersion(), plate_);
}

bool Plate::AskLayers(std::vector<int>& reference, std::vector<int>& opposite) const {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::AskPlateLayerFacesBySide(BaseOf(GetInteraction()).GetInterfaceVersion(), plate_, &reference, &opposite,
                                     &result);
  // Without an edit dominantSide_ is empty, which differs from 2, so the first side stays the
  // reference. Only side 2 swaps the lists.
  if (!IsFirstLayerReference()) reference.swap(opposite);
  return result == QOR::ResultTypeSuccess;
}

GeometryBase* Plate::MakeLayerGeometry(bool opposite) const {
  Vec position;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  // The flag picks the side. If the first layer is the reference, it is true for the reference and
  // false for the opposite one; with side 2 dominant it is the reverse.
  const Vec direction = KYMUtils::PlateGetInsidePlane(BaseOf(GetInteraction()).GetInterfaceVersion(), plate_, &position,
                                                      &result, IsFirstLayerReference() != opposite);
  if (result != QOR::ResultTypeSuccess) return nullptr;
  if (layerClass_ == EntityClass::Plane) return GPlane::Create(GetDimSys(), position, Dir(direction));
  // Both layers of a bent plate share one axis, so there is no second geometry for the opposite
  // side.
  if (layerClass_ == EntityClass::Cylinder && !opposite) return GLine::Create(GetDimSys(), position, Dir(direction));
  return nullptr;
}

GeometryBase* Plate::GetOrCreateLayerGNode() {
  if (layer_) return layer_;
  layer_ = MakeLayerGeometry(false);
  if (!layer_) return nullptr;
  // If the group is not made yet, the set is null here and MakeRigidGroups joins the two later.
  KeepConstruction(layer_, GetSet());
  layer_->AddUser(this);
  return layer_;
}

bool Plate::ConstrainLayers() {
  std::vector<int> reference, opposite;
  if (!AskLayers(reference, opposite)) return false;
  if (!IsInThicknessEdit()) {
    // With no change of thickness, both layers go into a single group and move as one.
    reference.insert(reference.end(), opposite.begin(), opposite.end());
    MakeRigidGroups(reference);
    return true;
  }
  GetOrCreateLayerGNode();
  // Made once, and only a flat plate gets one. Its group does not exist yet, so it is kept without
  // a set and joined to it in MakeRigidGroups.
  if (!oppositePlane_ && (oppositePlane_ = MakeLayerGeometry(true))) KeepConstruction(oppositePlane_, nullptr);
  MakeRigidGroups(reference, opposite);
  return true;
}

void Plate::MakeRigidGroups(std::vector<int> faces, const std::vector<int>& opposite) {
  // One face of the former group brings that group into the new one. It is added at the end, so
  // that front() below is still a face of the reference layer when the caller gave any.
  if (rigidGroup_) faces.push_back(rigidGroup_->GetRefDefPairList().front().entity);
  rigidGroup_ = solver_.MakeRigidEntityGroup(faces, nullptr);
  if (rigidGroup_ && layer_) solver_.UnionGeometryWithSet(GetSet(), layer_);
  // The opposite group is made once; later calls only extend the first.
  if (opposite.empty() || oppositeGroup_) return;

  oppositeGroup_ = solver_.MakeRigidEntityGroup(opposite, nullptr);
  if (!oppositeGroup_ || !oppositePlane_) return;
  solver_.UnionGeometryWithSet(oppositeGroup_->GetBodyLevelSet(nullptr), oppositePlane_);
  if (rigidGroup_ && layer_) KeepLayersParallel(faces.front());
}

// Two lines of each layer, upright on it, coincide with those of the other: the layers can only move along them.
void Plate::KeepLayersParallel(int face) {
  TypedBond::Add(DimSysDTypeParallel, {layer_, oppositePlane_});
  Dir normal, along;
  Vec position;
  BXUtils().FaceGetPlaneFrame(face, &normal, &along, &position);
  // At this distance, an angle error of 1000 times AngularTolerance shifts the second line by one
  // LinearTolerance. With tolerances of 1e-8 and 1e-11, for instance, the distance is 1.
  constexpr double kDistance = LinearTolerance / (AngularTolerance * 1000);  // an error of the angle shows
  Set* const opposite = oppositeGroup_->GetBodyLevelSet(nullptr);
  // One pair of lines stops the layers from sliding sideways but would let them turn about it; the
  // second pair, set off along the face, stops that too.
  for (const Vec& place : {position, position + along * kDistance}) {
    GeometryBase* const line = KeepConstruction(GLine::Create(GetDimSys(), place, normal), GetSet());
    TypedBond::Add(DimSysDTypeCoincident,
                   {line, KeepConstruction(GLine::Create(GetDimSys(), place, normal), opposite)});
  }
}

// Joints.

// The layer beside the bend, when the layers are apart.
Set* Plate::GetSetForConnector(const Connector& connector) const {
  const std::vector<int>& faces = connector.GetAxisFaces();
  const auto isBeside = [&](const RefDefPair& pair) { return std::ranges::count(faces, pair.entity) > 0; };
  const bool isOpposite =
      faces.size() >= 2 && oppositeGroup_ && std::ranges::any_of(oppositeGroup_->GetRefDefPairs(), isBeside);
  return isOpposite ? oppositeGroup_->GetBodyLevelSet(nullptr) : GetSet();
}

void Plate::AddConnectorConstruction(Connector& connector) {
  const int tag = connector.GetConnectorTag();
  // An entry in axisPlanes_ marks the joint as done. The early returns below come before it is
  // written, so a joint whose point or axis is not ready can be tried again.
  if (!rigidGroup_ || axisPlanes_.contains(tag)) return;
  Set* const set = GetSetForConnector(connector);
  GeometryBase *const point = connector.GetPoint(), *const axis = connector.GetAxis();
  Vec position, axisPosition;
  Dir direction;
  if (!set || !point || !axis || !point->GetLocation(position, true) || !axis->GetDirection(direction, true)) return;
  axis->GetLocation(axisPosition, true);
  QOR::ResultType result = QOR::ResultTypeSuccess;
  const Dir normal(
      KYMUtils::PlateGetInsidePlane(BaseOf(GetInteraction()).GetInterfaceVersion(), plate_, nullptr, &result, true));
  if (result != QOR::ResultTypeSuccess) return;

  DimSys& dimSys = GetDimSys();
  GeometryBase* const across = Keep(GPlane::Create(dimSys, position, direction), set);
  across->AddUser(this);
  axisPlanes_[tag] = across;
  // This plane contains both the axis direction and the layer normal. With the axis along X and
  // the normal along Z, its own normal runs along Y.
  pointPlanes_[tag] = Keep(GPlane::Create(dimSys, position, GetNormalDir(normal, direction)), set);
  connectorConstructions_[tag] = Keep(GLine::Create(dimSys, axisPosition, direction), set);
  GPoint* const pivot = GPoint::Create(dimSys, axisPosition);
  pivot->SetIsPivot();  // a plate does not slide in its bend only because it turns
  KeepConstruction(pivot, set);

  DimSysDType type = DimSysDTypeCoincident;
  // Must come after the maps are filled, since a hem takes its partner from them. The call may
  // also change the type to concentric.
  GeometryBase* partner = FindConnectorPartner(connector, type);
  // With no partner, the axis is kept in a plane through the joint's point that is parallel to the
  // layer there.
  if (!partner) partner = KeepConstruction(GPlane::Create(dimSys, position, normal), set);
  TypedBond::Add(type, {axis, partner});
  connector.MarkPlateProcessed(plate_);
}

// What the axis keeps to. A hem does not slide along its plate, nor leave it unless the edit opens it. Else it is the
// bend's own surface, when the axis has to follow that.
GeometryBase* Plate::FindConnectorPartner(Connector& connector, DimSysDType& type) {
  // Asked before IsHem, so that a hem which can open gets the upright plane and can still move
  // within it; the line returned for other hems would hold it in place.
  if (connector.CanOpen()) {
    connector.RollHemOn(AskLayerFaces());
    return pointPlanes_[connector.GetConnectorTag()];
  }
  if (connector.IsHem()) return connectorConstructions_[connector.GetConnectorTag()];
  GeometryBase* const cylinder = connector.GetCylinderGeometry();
  if (!cylinder) return nullptr;
  // These bonds are made even if the axis need not follow the surface; the null after them only
  // sends the caller to its own plane.
  connector.MakeNeighbourFaceConstraints(plate_, layerClass_, AskLayerFaces());
  if (!connector.GetUpdateAxisOffsetRequired()) return nullptr;
  type = DimSysDTypeConcentric;
  return cylinder;
}

}  // namespace VOVERAD019
