/*
 * Puts a plate into the solver, reading its border faces from the toolkit itself. The layers are
 * constrained first, then border faces are bonded to the layer and copied into the plate's own
 * set, and last come the flange lines and the bonds to heal planes. A face and its copy are tied
 * together when MakeThicknessFaceRigid is called, so the face can move against the plate until
 * then. The maps filled on the way let AddSupports recognise a node and tell the configure
 * callback what else has to move.
 */
#include "solver/sheetmetal/Plate2.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/algorithm2/ConfigureCallbackHandler.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/PlateConstruction.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GCylinder.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

bool HasCentre(EntityClass surface) {
  return surface == EntityClass::Cone || surface == EntityClass::Sphere || surface == EntityClass::Torus;
}

bool IsFreeForm(EntityClass surface) {
  // The second test relies on the order of the enum: each class from ForeignSurface to
  // BlendSurface counts as free-form, so a value inserted between them does too.
  return surface == EntityClass::Bsurface ||
         (surface >= EntityClass::ForeignSurface && surface <= EntityClass::BlendSurface);
}

GeometryBase* FindIn(const std::map<int, GeometryBase*>& geometries, int face) {
  const auto found = geometries.find(face);
  return found == geometries.end() ? nullptr : found->second;
}

}  // namespace

Plate2::~Plate2() = default;

// What else moves with a node of the plate, while the library configures.
bool Plate2::AddSupports(GNode* node) {
  ConfigureCallbackHandler* const handler = solver_.GetConfigureCallbackHandler();
  // The map is keyed by face, so the node is searched among the values. A copy passes on the
  // solver's answer for its face; for any other node goesOn is true.
  const auto copy = std::ranges::find_if(faceCopies_, [node](const auto& entry) { return entry.second == node; });
  const bool goesOn = copy == faceCopies_.end() || solver_.AddSupportsForRefDefPair({copy->first, nullptr});
  if (!handler) return goesOn;
  if (node == layer_) return handler->AddSupportsFromPlateDirectionGeometry(*this);
  for (const int joint : KYMUtils::AskPlateJoints(GetInteraction().GetInterfaceVersion(), plate_)) {
    if (node == GetAxisPlane(joint)) return handler->AddSupportsFromPlateConnectorGeometry(*this, joint);
  }
  // The flange handler's outcome is not returned. The lines are made separately from the face
  // copies, so goesOn is true when one of them matches.
  for (const auto& [flange, lines] : orientationLines_) {
    if (node != lines.first && node != lines.second) continue;
    handler->AddSupportsFromCFConstructionGeometry(this, *flange);
    break;
  }
  return goesOn;
}

bool Plate2::AddToSolver(const PlateFoundData&, bool isFixed) {
  // The order matters: copies and flange lines are put in the set that belongs to the layers, and
  // heal planes are bonded to layer_. The set is fixed after the copies and lines have joined it.
  if (!ConstrainLayers() || !AddThicknessFaces()) return false;
  MakeContourFlangeOrientationLines();
  if (isFixed && GetSet()) GetSet()->Fix(true);
  MakeHealPlaneConstraints();
  return true;
}

// The layers.

bool Plate2::ConstrainLayers() {
  // A flat plate in a thickness edit goes to the base class. The change of radius is looked at
  // outside a thickness edit, so a bent plate in such an edit takes the first branch even if its
  // radius changes as well.
  const bool isFlat = layerClass_ == EntityClass::Plane;
  if (IsInThicknessEdit() && !isFlat) {
    ConstrainBentLayersInThicknessEdit();
  } else if (!IsInThicknessEdit() && solver_.Sheetmetal().GetPlatesChangingRadius().contains(plate_)) {
    ConstrainLayersChangingRadius();
  } else {
    return Plate::ConstrainLayers();
  }
  return true;
}

// One layer stays, the other keeps its axis.
void Plate2::ConstrainBentLayersInThicknessEdit() {
  GetOrCreateLayerGNode();
  std::vector<int> reference, opposite;
  AskLayers(reference, opposite);
  MakeRigidGroups(reference);
  if (opposite.empty()) return;
  // The first opposite face leads and the others are made coincident with it: three faces give two
  // bonds, 0 to 1 and 0 to 2.
  GeometryBase* const head = solver_.Sheetmetal().AddFace(opposite.front());
  for (std::size_t i = 1; i < opposite.size(); ++i)
    solver_.AddSameSideCoincidentBond(head, solver_.Sheetmetal().AddFace(opposite[i]));
  // Concentric bonds leave the radius free, so the opposite side can grow or shrink around the
  // shared axis as the thickness changes.
  if (!reference.empty())
    TypedBond::Add(DimSysDTypeConcentric, {solver_.Sheetmetal().AddFace(reference.front()), head});
}

// The axis is the plate. The layers go around it, and keep their distance.
void Plate2::ConstrainLayersChangingRadius() {
  // The group gets no faces, just the layer node. Faces in it would be rigid with the axis, and
  // their radius could not change.
  rigidGroup_ = solver_.MakeEntityGroup({}, false, GetOrCreateLayerGNode(), nullptr);
  const std::vector<int> faces = AskLayerFaces();
  if (faces.empty()) return;
  QOROffsetData offset;
  // The offset is taken from the first face, and the concentric bond below is made for that face
  // alone, so the opposed layer follows by way of the offset.
  if (GetInteraction().Model()->FaceGetOpposedOffsetData(faces.front(), offset)) solver_.AddOffset(offset);
  TypedBond::Add(DimSysDTypeConcentric, {solver_.Sheetmetal().AddFace(faces.front()), layer_});
}

// The faces around them.

bool Plate2::AddThicknessFaces() {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  const std::vector<int> faces = KYMUtils::AskPlateBorderFaces(GetInteraction().GetInterfaceVersion(), plate_, &result);
  if (result != QOR::ResultTypeSuccess) return false;
  const ConfigureManagerBase* const manager = solver_.GetConfigureManager();
  for (const int face : faces) {
    if (manager && manager->GetFaceCornerLabels().contains(face)) continue;  // the corner holds it
    AddThicknessFace(face);
    // Has to follow AddThicknessFace, because the copy of a plane or cylinder is taken from the
    // geometry which that call has put into the solver.
    MakeThicknessFaceCopy(face);
    uprightThicknessFaces_.insert(face);
  }
  // Without border faces the loop makes no layer node. MakeHealPlaneConstraint gives up when
  // layer_ is null, so it is made here at the latest.
  GetOrCreateLayerGNode();
  return true;
}

bool Plate2::AddThicknessFace(int face) {
  // Sets layer_ as well, which the two methods below use without a check.
  if (!GetOrCreateLayerGNode()) return false;
  const bool isAdded = layerClass_ == EntityClass::Plane ? AddThicknessFaceToPlanarPlate(face)
                                                         : AddThicknessFaceToCylindricalPlate(face);
  GeometryBase* const geometry = isAdded ? solver_.FindGeometry(RefDefPair{face, nullptr}, false) : nullptr;
  if (geometry) LetTurnWithLayer(face, *geometry);
  return isAdded;
}

bool Plate2::AddThicknessFaceToPlanarPlate(int face) {
  const EntityClass surface = BXUtils().EntityGetGeometryClass(face);
  if (surface == EntityClass::Plane) {
    GeometryBase* const plane = solver_.Sheetmetal().AddFace(face);
    // The plane enters the solver even when its bond is left out, so that MakeThicknessFaceCopy
    // can still find it.
    if (!IsHeldByContourFlange(face)) AddBorderBond(plane, DimSysDTypePerpendicular);
  } else if (surface == EntityClass::Cylinder) {
    AddBorderBond(solver_.Sheetmetal().AddFace(face), DimSysDTypeParallel);
  } else if (HasCentre(surface) || IsFreeForm(surface)) {
    AddUprightFrame(face, surface);
  } else {
    return false;
  }
  return true;
}

void Plate2::AddBorderBond(GeometryBase* border, DimSysDType upright) {
  // The upright type applies when no lean is found; otherwise the bond is an angle with the lean
  // as its value.
  const std::optional<double> lean = FindLean(*border);
  AddLayerBond(border, lean ? DimSysDTypeAngle : upright, lean.value_or(0));
}

// On top of a flange the faces follow those of its first column.
bool Plate2::IsHeldByContourFlange(int face) const {
  const ConfigureManagerBase* const manager = solver_.GetConfigureManager();
  const std::vector<FlangePosition>* const positions = manager ? manager->GetContourFlangeStructure(face) : nullptr;
  // One matching position is enough. A face in column 0 is not held, a face in column 2 is,
  // provided that the flange itself is not being edited.
  return positions && std::ranges::any_of(*positions, [manager](const FlangePosition& position) {
           return position.column != 0 &&
                  manager->GetContourFlangeEditType(position.flange) == QOR::ContourFlangeEditTypeNone;
         });
}

// A surface without a direction of its own moves as one with a point on the layer and a line upright on it.
void Plate2::AddUprightFrame(int face, EntityClass surface) {
  // The body level set of the group carries the face. Whatever is added to that set moves with it,
  // so bonds on the point and the line steer the face.
  const EntityGroup* const group = solver_.MakeRigidEntityGroup(std::vector{face}, nullptr);
  Set* const set = group ? group->GetBodyLevelSet(nullptr) : nullptr;
  Vec position;
  Dir normal;
  if (!set || !layer_->GetLocation(position, true)) return;
  AddLayerBond(KeepConstruction(GPoint::Create(GetDimSys(), position), set), DimSysDTypeCoincident);
  // A sphere looks the same from all directions, so the point alone places it and no line is
  // needed.
  if (surface != EntityClass::Sphere && layer_->GetNormal(normal, true)) {
    AddLayerBond(KeepConstruction(GLine::Create(GetDimSys(), position, normal), set), DimSysDTypeParallel);
  }
  if (GeometryBase* const standIn = MakeStandIn(face, surface)) {
    solver_.UnionGeometryWithSet(set, standIn);
    standIns_[face] = standIn;
  }
}

// The centre of a round face. A free-form one has a circle as large as the plate is thick.
GeometryBase* Plate2::MakeStandIn(int face, EntityClass surface) {
  // Called once for the face and once for its copy, so that both sides get a matching shape of
  // their own to bond together.
  GeometryDefinition shape;
  if (HasCentre(surface)) {
    BXUtils().EntityGetGeometryDefinition(face, shape);
    return Added(GPoint::Create(GetDimSys(), shape.position));
  }
  const std::vector<int> layers = AskLayerFaces();
  if (layers.empty() || BXUtils().EntityGetGeometryDefinition(layers.front(), shape) != EntityClass::Plane) {
    return nullptr;
  }
  const double thickness = KYMUtils::AskPlateThickness(GetInteraction().GetInterfaceVersion(), plate_);
  return KeepConstruction(GCircle::Create(GetDimSys(), shape.position, thickness, shape.refDirection), nullptr);
}

// The face lies across the axis, or runs along it.
bool Plate2::AddThicknessFaceToCylindricalPlate(int face) {
  GeometryDefinition plane;
  Vec position;
  Dir axis;
  if (BXUtils().EntityGetGeometryDefinition(face, plane) != EntityClass::Plane ||
      !layer_->GetLocation(position, true) || !layer_->GetDirection(axis, true)) {
    return false;
  }
  // With the axis along (0,0,1) through the origin, a face with normal (0,0,1) lies across it and
  // is made parallel. The plane x = 0 contains the axis and is made coincident. The plane x = 5
  // does neither and is refused.
  if (AreDirsParallel(plane.axis, axis)) {
    AddLayerBond(solver_.Sheetmetal().AddFace(face), DimSysDTypeParallel);
  } else if (IsLineInPlane(position, axis, plane.position, plane.axis)) {
    AddLayerBond(solver_.Sheetmetal().AddFace(face), DimSysDTypeCoincident);
  } else {
    return false;
  }
  return true;
}

void Plate2::MakeThicknessFaceCopy(int face) {
  const EntityClass surface = BXUtils().EntityGetGeometryClass(face);
  GeometryBase* copy = nullptr;
  if (surface == EntityClass::Plane || surface == EntityClass::Cylinder) {
    GeometryBase* const known = solver_.FindGeometry(RefDefPair{face, nullptr}, false);
    if (known) copy = solver_.ConstructGeometryCopy(known, nullptr);
  } else if (HasCentre(surface) || IsFreeForm(surface)) {
    copy = MakeStandIn(face, surface);
  }
  if (!copy || !GetSet()) return;
  // From here on the copy is rigid with the layers and shows where the face would be if it moved
  // with the plate.
  solver_.UnionGeometryWithSet(GetSet(), copy);
  copy->AddUser(this);
  faceCopies_[face] = copy;
}

// Nothing else holds it: it only follows.
void Plate2::MakeThicknessFaceRigid(int face) {
  GeometryBase *geometry = nullptr, *copy = nullptr;
  GetThicknessFaceGeometries(face, geometry, copy);
  // Both are missing for a face that was never added, and the copy is missing for a plate without
  // a set. Such a face is not recorded as rigid.
  if (!geometry || !copy) return;
  TypedBond* const bond = TypedBond::Create(GetDimSys(), DimSysDTypeCoincident, geometry, copy);
  if (!bond) return;
  // The bond works one way: the copy belongs to the plate and must not be pulled along by the
  // face. This is set before the bond enters the solver.
  bond->SetCannotDriveGNode(copy);
  bond->AddToQuaSen();
  rigidThicknessFaces_.insert(face);
}

GeometryBase* Plate2::GetThicknessFaceCopy(int face) const { return FindIn(faceCopies_, face); }

GeometryBase* Plate2::FindThicknessFaceGeometry(int face) const {
  GeometryBase* const standIn = FindIn(standIns_, face);
  return standIn ? standIn : solver_.FindGeometry(RefDefPair{face, nullptr}, false);
}

// Returns true even if one or both pointers come out null, so callers have to test them.
bool Plate2::GetThicknessFaceGeometries(int face, GeometryBase*& geometry, GeometryBase*& copy) const {
  copy = GetThicknessFaceCopy(face);
  geometry = FindThicknessFaceGeometry(face);
  return true;
}

// What lies beside the plate.

void Plate2::MakeHealPlaneConstraints() {
  const PlateConstruction* const construction = GetInteraction().FindPlateConstruction(plate_);
  if (!construction) return;
  for (Reference* const healPlane : construction->GetHealPlanes()) {
    if (healPlane) MakeHealPlaneConstraint(*healPlane);
  }
}

void Plate2::MakeHealPlaneConstraint(Reference& healPlane) {
  // A plane may be asked for more than once, since this method is public; the set keeps it to a
  // single bond.
  if (!healPlanes_.insert(&healPlane).second || !layer_) return;
  GeometryBase* const plane = solver_.Sheetmetal().AddBendGeometry(healPlane);
  if (!plane) return;
  TypedBond::Add(layerClass_ == EntityClass::Plane ? DimSysDTypePerpendicular : DimSysDTypeCoincident, {layer_, plane});
}

// Both directions of the flange's base, as the column of the plate sees them.
void Plate2::MakeContourFlangeOrientationLines() {
  const ConfigureManagerBase* const manager = solver_.GetConfigureManager();
  const std::vector<FlangePosition>* const positions =
      manager && !GetNonDominantRigidGroup() ? manager->GetContourFlangePlatePositionsOfPlate(plate_) : nullptr;
  if (!positions) return;
  for (const auto& [flange, column, row] : *positions) {
    if (manager->GetContourFlangeEditType(flange) != QOR::ContourFlangeEditTypeNone) continue;
    Vec start;
    Dir along;
    Xform place;
    // Base edge and base face are those of column 0. The transform of the column carries them to
    // this plate, and for column 0 it stays the identity.
    flange->CalculateBaseEdge(0, start, along);
    Dir upright;
    BXUtils().FaceGetPlaneData(flange->GetBaseFaceReferenceForColumn(0)->GetEntityTag(), upright);
    if (column != 0) flange->CalculateColumnXform(column, place);
    GLine* const lines[] = {GLine::Create(GetDimSys(), place * start, place * along),
                            GLine::Create(GetDimSys(), place * start, place * upright)};
    for (GLine* const line : lines) {
      KeepConstruction(line, GetSet());
      line->AddUser(this);
    }
    orientationLines_[flange] = {lines[0], lines[1]};
  }
}

// The pointer leads into the map and stays valid when lines of other flanges are added.
const Plate2::OrientationLines* Plate2::GetContourFlangeOrientationLines(ContourFlange* flange) const {
  const auto found = orientationLines_.find(flange);
  return found == orientationLines_.end() ? nullptr : &found->second;
}

// Flat plates meet in an axis. Any other plate follows the surface of the bend, or the plane between the plates.
void Plate2::AddConnectorConstruction(Connector& connector) {
  if (connector.IsPlateProcessed(plate_)) return;
  if (connector.JoinsTwoPlanarPlates()) return Plate::AddConnectorConstruction(connector);
  GeometryBase* made = nullptr;
  // The plate gets a cylinder of its own with the same position, axis and radius, held in its set
  // for this connector, and not the connector's geometry itself.
  if (const GeometryBase* const cylinder = connector.GetInnerCylinderGeometry()) {
    connector.MakeNeighbourFaceConstraints(plate_, layerClass_, AskLayerFaces());
    Vec position;
    Dir axis;
    double radius = 0;
    cylinder->GetLocation(position, false);
    cylinder->GetAxis(axis, false);
    cylinder->GetRadius(radius);
    made = GCylinder::Create(GetDimSys(), position, axis, radius);
  } else {
    int plates[2] = {};
    KYMUtils::AskJointPlates(GetInteraction().GetInterfaceVersion(), connector.GetConnectorTag(), &plates[0],
                             &plates[1]);
    // Both plates of the joint come through here. The first to arrive makes the constraints for
    // the pair; for the second, one plate is already marked and the step is skipped.
    if (!connector.IsPlateProcessed(plates[0]) && !connector.IsPlateProcessed(plates[1])) {
      connector.MakeBendlessConnectorConstraintsForPlates(plates[0], plates[1]);
    }
    if (const GeometryBase* const plane = connector.GetBendlessConnectorPlane()) {
      Vec position;
      Dir normal;
      plane->GetLocation(position, false);
      plane->GetNormal(normal, false);
      made = GPlane::Create(GetDimSys(), position, normal);
    }
  }
  if (made) connectorConstructions_[connector.GetConnectorTag()] = Keep(made, GetSetForConnector(connector));
  // Marked even if nothing was made, so the connector is not tried again for this plate.
  connector.MarkPlateProcessed(plate_);
}

}  // namespace VOVERAD019
