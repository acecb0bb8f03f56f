/*
 * Offsets faces by tying them to one shared distance in the dimension system. Faces come in one at
 * a time, either alone for an offset by value or with the two sides of their wall for a change of
 * thickness. The first geometry creates the distance node and the bond that drives it, and later
 * ones join the same node. Each is measured from a fixed copy of itself or from the other layer of
 * its plate, so a single SetValue moves them together. The solver owns the constructions and finds
 * them by face.
 */
#include "solver/OffsetConstruction.h"

#include <optional>
#include "common/Lists.h"

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "configure/OffsetDataArray.h"
#include "geometry/GeometryUtils.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/dimsys/EqualDistanceValue.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

// What keeps a geometry beside the one that it is offset from. None for those that cannot be offset.
std::optional<DimSysDType> GetShapeBondType(const GeometryBase& geometry) {
  DimSysGType type{};
  if (!geometry.GetGType(type)) return std::nullopt;
  switch (type) {
    case DimSysGTypeLine:
    case DimSysGTypePlane:
      return DimSysDTypeParallel;
    case DimSysGTypeCircle:
    case DimSysGTypeCylinder:
    case DimSysGTypeSphere:
    case DimSysGTypeCone:
      return DimSysDTypeConcentric;
    // Coincident is meant between the centre circles, not the surfaces. AddOffsetGeometry sets
    // both ends of the bond to that, since two tori with different minor radii share only the
    // circle.
    case DimSysGTypeTorus:
      return DimSysDTypeCoincident;
    default:
      return std::nullopt;
  }
}

DimSysHalfSpace SideOf(bool isNegative) { return isNegative ? DimSysHalfSpaceNegative : DimSysHalfSpacePositive; }

// In the plane, across a line or out of a circle.
std::optional<Dir> GetSideDirection(const GeometryBase& curve, const Vec& position, const Dir& normal) {
  DimSysGType type{};
  Vec centre;
  Dir direction;
  if (!curve.GetGType(type)) return std::nullopt;
  if (type == DimSysGTypeLine && curve.GetDirection(direction, true)) return GetNormalDir(direction, normal);
  if (type != DimSysGTypeCircle || !curve.GetLocation(centre, true) || !curve.GetAxis(direction, true)) {
    return std::nullopt;
  }
  // Turned round where the circle's axis runs against the plane normal, so that the side depends
  // on the sense of the curve and not only on its shape. A circle with its axis opposite to the
  // normal gives the direction towards its centre.
  const Dir outwards(position - centre);
  return AreDirsEqual(normal, direction) ? outwards : -outwards;
}

}  // namespace

// The offset data is empty but not null, so that GetOffsetDataArray can be called for this type
// too. The value starts at zero.
OffsetConstruction::OffsetConstruction(Solver& solver, const std::vector<int>& faces, const Directions& directions)
    : solver_(solver),
      type_(OffsetType::Values),
      faces_(faces),
      offsets_(std::make_unique<OffsetDataArray>()),
      directions_(directions) {}

OffsetConstruction::OffsetConstruction(Solver& solver, const OffsetDataArray& offsets, OffsetType type,
                                       const PlateSides& dominantSides)
    : solver_(solver),
      type_(type),
      offsets_(std::make_unique<OffsetDataArray>(offsets)),
      dominantSides_(dominantSides) {
  const auto& data = offsets.GetOffsetDataArray();
  // Layers are already a thickness apart, so the distance has to start there. The first entry
  // speaks for all, as there is one value. The other types measure from a copy in the same place
  // and start at zero.
  if (type == OffsetType::SheetMetalThickness && !data.empty()) value_ = data.front().GetThickness();
}

OffsetConstruction::~OffsetConstruction() = default;

// A face may occur in several offsets, and each of them is added with both its sides. In that case
// the result is left as it is, and geometry that cannot be offset is told through the solver.
void OffsetConstruction::AddOffsetConstructionForFace(int face, QOR::ResultType& result) {
  if (type_ == OffsetType::Values) return AddFace(face, result);
  for (const OffsetData* const offset : offsets_->GetOffsetDataPointers(face)) {
    AddSides(offset->GetSide1Faces(), offset->GetSide2Faces(), offset->FixDominantSide());
    for (const int other : offset->GetAllFaces()) addedFaces_.insert(other);
  }
}

void OffsetConstruction::AddFace(int face, QOR::ResultType& result) {
  // Recorded even if no geometry is found below.
  addedFaces_.insert(face);
  Interaction* const interaction = solver_.GetInteraction();
  if (Geometry* const geometry = FindSideGeometry({face})) {
    Profile* profile = nullptr;
    // The plane is needed to tell the two sides of a curve apart; a face has its own normal for
    // that.
    const bool isInProfile = BaseOf(interaction)->IsProfileEntity(face, &profile);
    AddOffsetGeometry(*geometry, nullptr, isInProfile ? solver_.FindOrMakeProfilePlane(profile) : nullptr);
  } else if (BaseOf(interaction)->GetConfigureOptions()->GetUnsupportedGeometryChecking()) {
    // A face without geometry is an error only where the options ask for the check. Otherwise it
    // is passed over and the result stays unchanged.
    result = QOR::ResultTypeGeometryNotSolvable;
  }
}

// Of a wall one side stays, or both make way. Layers of a plate are a thickness apart.
void OffsetConstruction::AddSides(const std::vector<int>& side1, const std::vector<int>& side2, bool fixDominantSide) {
  Geometry* const first = FindSideGeometry(side1);
  Geometry* const second = FindSideGeometry(side2);
  if (type_ == OffsetType::SheetMetalThickness) {
    if (first && second) AddOffsetGeometry(*second, first, nullptr);
    // With the first layer fixed, a change of thickness moves the second one only.
    if (first && fixDominantSide) first->Fix(true);
    return;
  }
  if (first) AddOffsetGeometry(*first, nullptr, nullptr);
  if (!second) return;
  // Both sides move by the value, each from its own copy. If both go outwards, a value of 1 turns
  // a wall of 10 into one of 12.
  if (type_ == OffsetType::SymmetricShellThickness) {
    AddOffsetGeometry(*second, nullptr, nullptr);
  } else {
    second->Fix(true);
  }
}

// The first that there is, in the library.
Geometry* OffsetConstruction::FindSideGeometry(const std::vector<int>& faces) const {
  // One face is enough to stand for its side, so the rest are not looked at once a geometry is
  // found.
  for (const int face : faces) {
    Geometry* const geometry = solver_.GetOrMakeGeometry(RefDefPair{face, nullptr}, false, false);
    if (!geometry) continue;
    geometry->AddToQuaSen();
    return geometry;
  }
  return nullptr;
}

void OffsetConstruction::AddOffsetGeometry(Geometry& geometry, GeometryBase* partner, GeometryBase* plane) {
  DimSys& dimSys = geometry.GetDimSys();
  // Made with the first geometry, so that a construction without any leaves nothing in the
  // library. A value set before this point comes in through value_.
  if (!node_) {
    node_ = EqualDistanceNode::Create(dimSys, value_);
    node_->AddToQuaSen();
    valueBond_ = EqualDistanceValue::Create(dimSys, node_);
    valueBond_->AddToQuaSen();
  }

  const std::optional<DimSysDType> bondType = GetShapeBondType(geometry);
  // A copy is made only of a geometry that can be offset and has no partner.
  GeometryBase* const origin = !bondType || partner ? partner : solver_.ConstructGeometryCopy(&geometry, nullptr);
  if (!bondType || !origin) {
    solver_.SetSolveResult(QOR::ResultTypeGeometryNotSolvable);
    return;
  }
  if (!partner) {
    // The copy has to stay, or the solver could meet the distance by moving it instead of the
    // geometry.
    origin->Fix(true);
    // Layers get no such bond here, only the distance.
    TypedBond* const beside = TypedBond::Create(dimSys, *bondType, origin, &geometry);
    for (int i = 0; bondType == DimSysDTypeCoincident && i < 2; ++i) {
      beside->SetDimToComponentForGeom(i, DimSysDimensionToCentreCircle);
    }
    beside->AddToQuaSen();
  }

  EqualDistanceConstraint* const distance = EqualDistanceConstraint::Create(dimSys, node_, origin, &geometry, plane);
  // A copy and its geometry face each other, so a positive side for the geometry means a negative
  // one for the copy. Layers are two real faces with normals of their own, so each side is worked
  // out from its own face.
  const DimSysHalfSpace side = ComputeHalfSpace(geometry, geometry.GetEntityTag(), plane);
  const auto* const across = dynamic_cast<const Geometry*>(partner);
  const bool areLayers = across && type_ == OffsetType::SheetMetalThickness;
  distance->SetHalfSpaceForGeom(0, areLayers ? ComputeHalfSpace(*across, across->GetEntityTag(), nullptr)
                                             : SideOf(side == DimSysHalfSpacePositive));
  distance->SetHalfSpaceForGeom(1, side);
  distance->AddToQuaSen();
}

DimSysHalfSpace OffsetConstruction::ComputeHalfSpace(const GeometryBase& geometry, int entity,
                                                     const GeometryBase* plane) const {
  if (!BaseOf(solver_.GetInteraction())->EntityIsProfileEdge(entity)) {
    bool sense = true;
    if (solver_.UseFaceNormalForPlanarFace(entity)) return DimSysHalfSpaceNegative;
    // The place that was left lies behind the outward normal. If the surface has the same sense as
    // the face, that is its negative side; if it is reversed, the positive one.
    return BXUtils().TopolGetOrientedGeometry(entity, sense) ? SideOf(sense) : DimSysHalfSpaceNotGiven;
  }
  const auto wanted = directions_.find(entity);
  Dir normal;
  if (wanted == directions_.end() || !plane || !plane->GetNormal(normal, true)) return DimSysHalfSpaceNotGiven;
  const auto& [position, direction] = wanted->second;
  const std::optional<Dir> side = GetSideDirection(geometry, position, normal);
  // An edge that moves along its side direction leaves its old place behind. With side (0, 1, 0)
  // and wanted direction (0, 1, 0) the product is 1 and the answer is negative; with (0, -1, 0) it
  // is positive.
  return side ? SideOf(DotProduct(*side, direction) > 0) : DimSysHalfSpaceNotGiven;
}

// The library reads it when it solves next.
void OffsetConstruction::SetValue(double value) {
  value_ = value;
  // Before the first geometry there is no bond, and the value waits in value_.
  if (valueBond_) valueBond_->SetValue(value);
}

OffsetConstruction* Solver::FindOffsetConstruction(int face) const { return FindOrNull(offsetConstructions_, face); }

// A face follows the construction that has named it last. Those of a wall are handled nowhere else.
void Solver::RegisterOffsetConstruction(std::unique_ptr<OffsetConstruction> construction, const std::set<int>& faces) {
  const auto type = construction->GetOffsetType();
  // The map holds bare pointers and the list owns the constructions. One that has lost its faces
  // to a later construction therefore stays alive.
  for (const int face : faces) offsetConstructions_[face] = construction.get();
  if (type != OffsetConstruction::OffsetType::Values) queriedEntities_.insert(faces.begin(), faces.end());
  if (type == OffsetConstruction::OffsetType::SheetMetalThickness) {
    sheetmetal_->AddDominantPlateSides(construction->GetDominantPlateSides());
  }
  // Has to come last, as construction is empty after the move.
  offsetConstructionList_.push_back(std::move(construction));
}

}  // namespace VOVERAD019
