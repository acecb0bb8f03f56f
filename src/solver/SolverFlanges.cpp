// Contour flanges, and the corners where plates meet.

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/Connector.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/ContourFlangeStar.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Plate.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// Turns contour flanges and plate corners into lines, planes and bonds of the constraint model.
// Faces get their geometry through AddFace, and Bind passes over a null, so a face without
// geometry costs its bond but not the rest of the build. The columns of a flange are linked pair
// by pair or made rigid and tied to a base plane, while the gaps and overlaps of a corner are
// measured from a line where two face planes meet. Maps and sets in the solver remember linked
// pairs, construction lines and corners, so that repeated records do not build them twice. Corners
// also depend on the rows, plates and labels that the configure manager holds.
void Bind(DimSysDType type, GeometryBase* first, GeometryBase* second) {
  if (first && second) Added(TypedBond::Create(first->GetDimSys(), type, first, second));
}

// May be null, which Bind accepts; other users have to check.
GeometryBase* AddFace(Solver& solver, int face) {
  return Added(solver.GetOrMakeGeometry(RefDefPair{face, nullptr}, true, false));
}

// Where the planes of two faces meet; null when they are parallel.
GLine* MakeLineBetween(Solver& solver, int face, int otherFace) {
  GeometryDefinition plane, other;
  BXUtils().EntityGetGeometryDefinition(face, plane);
  BXUtils().EntityGetGeometryDefinition(otherFace, other);
  Vec point;
  Dir direction;
  if (!IntersectPlanes(plane.position, plane.axis, other.position, other.axis, &point, &direction)) return nullptr;
  return Added(GLine::Create(solver.GetDimSys(), point, direction));
}

// By signed distance.
using CornerDistances = std::vector<std::pair<GeometryBase*, double>>;

void MeasureFromLine(Solver& solver, int face, int otherFace, const CornerDistances& distances) {
  // Without distances no line is made, so callers can pass an empty list freely.
  GLine* const line = distances.empty() ? nullptr : MakeLineBetween(solver, face, otherFace);
  if (!line) return;
  // Lying in both planes keeps the line at their intersection when the faces move.
  for (const int plane : {face, otherFace}) Bind(DimSysDTypeCoincident, line, AddFace(solver, plane));
  for (const auto& [geometry, value] : distances) {
    // The bond takes the size and the half-space takes the sign: -1.5 becomes a distance of 1.5 on
    // the negative side. Bind is not used here because the side is set before the bond enters the
    // model.
    TypedBond* const bond = TypedBond::Create(solver.GetDimSys(), DimSysDTypeDistance, line, geometry, std::abs(value));
    bond->SetHalfSpaceForGeom(1, value > 0 ? DimSysHalfSpacePositive : DimSysHalfSpaceNegative);
    bond->AddToQuaSen();
  }
}

}  // namespace

// Contour flanges.

ContourFlangeStar& Solver::GetOrMakeContourFlangeStar(ContourFlange* flange) {
  // The reference is to the map's own slot, so filling it stores the star for later calls.
  std::unique_ptr<ContourFlangeStar>& star = contourFlangeStars_[flange];
  if (!star) star = std::make_unique<ContourFlangeStar>(*this, *flange);
  return *star;
}

// Each pair once. An edit of radii only needs them equal; other edits solve the columns one by one.
void Solver::AddContourFlangeLinkedEntities(ContourFlange* flange, int master, int other, int column) {
  const QOR::ContourFlangeEditType edit =
      configureManager_ ? configureManager_->GetContourFlangeEditType(flange) : QOR::ContourFlangeEditTypeNone;
  // The pair is noted before the edit is looked at, so a repeat ends here even if the first call
  // built nothing.
  if (!contourFlangeLinkedEntities_[flange].emplace(master, other).second) return;
  const auto isRound = [](int entity) { return BXUtils().EntityGetGeometryClass(entity) == EntityClass::Cylinder; };
  // Without an edit the pair goes to the star, which needs the column. For equal radii both faces
  // must be cylinders; any other combination adds nothing.
  if (edit == QOR::ContourFlangeEditTypeNone) {
    GetOrMakeContourFlangeStar(flange).AddLinkedEntityPair(master, other, column);
  } else if (edit == QOR::ContourFlangeEditTypeEqualRadii && isRound(master) && isRound(other)) {
    Bind(DimSysDTypeEqualRadius, AddFace(*this, master), AddFace(*this, other));
  }
}

// The plates of a column move as one, along what the flange stands on.
void Solver::AddContourFlangeRigidPlates(ContourFlange* flange, const std::vector<int>& plates, int column) {
  std::vector<int> faces;
  for (const int plate : plates) {
    const std::vector<int> layers = KYMUtils::AskPlateLayerFaces(interaction_->GetInterfaceVersion(), plate);
    faces.insert(faces.end(), layers.begin(), layers.end());
  }
  const EntityGroup* const group = MakeRigidEntityGroup(faces, nullptr);
  // A negative column still gets its rigid group, but is tied to nothing.
  Set* const set = group && column >= 0 ? group->GetBodyLevelSet(nullptr) : nullptr;
  if (!set) return;
  // A fixed column needs no anchor, since the whole set stays where it is.
  if (contourFlangeColumnsToFix_[flange].contains(column)) {
    set->Fix(true);
    return;
  }
  GeometryDefinition plane;
  GeometryBase* base = nullptr;
  // With a single base plate the plane is that of the column's own base face, which is fixed.
  // Otherwise the flange works the plane out, and there is no face to hold it.
  if (flange->IsSingleBasePlateContourFlange()) {
    const int face = flange->GetBaseFaceReferenceForColumn(column)->GetEntityTag();
    base = AddFace(*this, face);
    if (base) base->Fix(true);
    BXUtils().EntityGetGeometryDefinition(face, plane);
  } else {
    flange->CalculateContourFlangePlane(plane.position, plane.axis);
  }
  GPlane* const anchor = Added(GPlane::Create(*dimSys_, plane.position, plane.axis));
  // This also covers a base face that got no geometry: the anchor then stands fixed in the plane
  // of that face.
  if (!base) anchor->Fix(true);
  // As part of the set the anchor moves with the plates, so what holds the anchor holds them as
  // well. The bond below adds nothing when there is no base.
  UnionGeometryWithSet(set, anchor);
  Bind(DimSysDTypeCoincident, base, anchor);
}

void Solver::AddConstructionLine(int edge, const std::vector<Object*>& planes) {
  // An edge gets one line, and it takes exactly two planes to define it.
  if (bendEndCapConstructionLines_.contains(edge) || planes.size() != 2) return;
  Reference* references[2] = {};
  for (int i = 0; i < 2; ++i) references[i] = dynamic_cast<Reference*>(planes[i]);
  if (!references[0] || !references[1]) return;
  GLine* const line = MakeLineBetween(*this, references[0]->GetEntityTag(), references[1]->GetEntityTag());
  if (!line) return;
  // Entered only once the line exists, so an edge whose planes were parallel can be tried again.
  bendEndCapConstructionLines_[edge] = line;
  for (Reference* const reference : references) Bind(DimSysDTypeCoincident, Added(GetOrMakeGeometry(reference)), line);
}

// Corners.

// The gap is measured from the line where two faces of the corner meet. With an overlap one side reaches over the line,
// by a part of the thickness, and at an acute corner the other is measured from where that side ends.
void Solver::AddCorner(Corner* corner, const CornerFaces& faces) {
  // The corner counts as processed even when no row is found below, so a later call for it does
  // nothing.
  if (!processedCorners_.insert(corner).second || !configureManager_) return;
  const auto& representatives = configureManager_->GetGeneralCornerRowRepresentatives();
  const auto row = representatives.find({corner, 0});
  if (row == representatives.end()) return;
  const auto& [first, second] = row->second;
  const QOR::CornerType type = corner->GetCornerType();
  const bool isOverlapping = type == QOR::CornerTypeFixedGapSizeWithOverlap;
  const bool isAcute = isOverlapping && FaceNormalsWithinRightAngle(first, second);

  // Distances in fromFaces are taken from the line between first and second, those in fromRow from
  // the line between first and rowFace.
  CornerDistances fromFaces, fromRow;
  int rowFace = 0;  // the first of the side that reaches over
  for (const auto& [face, level] : faces) {
    GeometryBase* const geometry = AddFace(*this, face);
    Plate* const plate = FindPlate(interaction_->FaceGetPlate(face));
    if (!geometry) continue;
    // Done for every face with a geometry and a plate, also when the type of the corner asks for
    // no distance.
    if (plate) plate->AddLayerBond(geometry, DimSysDTypePerpendicular);
    // The lowest tag wins, so the choice does not depend on the order of the faces: levels above
    // zero at 41 and 38 give 38.
    if (level > 0) rowFace = rowFace ? std::min(rowFace, face) : face;
    if (isOverlapping && level > 0) {
      // Negative, since this side reaches past the line: a ratio of 0.5 and a thickness of 2 put
      // the face 1 beyond it.
      fromFaces.emplace_back(geometry, -corner->GetOverlapRatio() * GetCornerThickness(*corner, true));
    } else if (isOverlapping || type == QOR::CornerTypeFixedGapSize) {
      (isAcute ? fromRow : fromFaces).emplace_back(geometry, corner->GetGapSize());
    }
  }
  // The gap of an acute corner needs a row face, but no given face was on the side that reaches
  // over. The first labelled face takes that part and gets the overlap distance itself. Without a
  // label the gap is not measured.
  if (!fromRow.empty() && !rowFace) {
    const auto& labels = configureManager_->GetCornerLabelFaces();
    const auto label = labels.find({corner, 1});
    if (label != labels.end() && !label->second.empty()) {
      rowFace = label->second.front();
      fromFaces.emplace_back(AddFace(*this, rowFace), -corner->GetOverlapRatio() * GetCornerThickness(*corner, false));
    }
  }
  if (rowFace) MeasureFromLine(*this, first, rowFace, fromRow);
  MeasureFromLine(*this, first, second, fromFaces);
}

// Of the plate that the corner stands on, or what the operation makes it.
double Solver::GetCornerThickness(const Corner& corner, bool withOperation) const {
  const auto& plates = configureManager_->GetGeneralCornerRowPlates();
  const auto row = plates.find({const_cast<Corner*>(&corner), 0});
  // A corner without a row of plates has no thickness, which makes its overlap distance zero.
  if (row == plates.end()) return 0;
  double thickness = KYMUtils::AskPlateThickness(interaction_->GetInterfaceVersion(), row->second.first);
  if (withOperation) {
    // The operation writes its value over the plate's thickness; if it writes none, the plate's
    // own stays.
    interaction_->GetOperationsManager()->IsEntityBeingChangedInThickness(corner.GetBody().tag(), thickness);
  }
  return thickness;
}

// Bends of one row are as round as each other, and their axes lie in one plane.
void Solver::AddGeneralCornerRowConnectors(int row, const std::pair<int, int>& joints) {
  const Connector* const first = FindConnector(joints.first);
  const Connector* const second = FindConnector(joints.second);
  if (!first || !second) return;
  GeometryBase *const axis = first->GetAxis(), *const otherAxis = second->GetAxis();
  Vec position;
  Dir direction, otherDirection;
  // The positions and directions are used only when all three calls have filled them. A negative
  // row skips the plane but not the equal radii below.
  if (row >= 0 && axis && otherAxis && axis->GetLocation(position, true) && axis->GetDirection(direction, true) &&
      otherAxis->GetDirection(otherDirection, true)) {
    // The plane passes through the first axis with a normal square to both directions. Axes along
    // x and y give a plane with its normal along z, and the second bond brings the other axis into
    // it.
    GPlane* const plane = Added(GPlane::Create(*dimSys_, position, GetNormalDir(direction, otherDirection)));
    generalCornerRowPlanes_[joints] = plane;
    Bind(DimSysDTypeCoincident, axis, plane);
    Bind(DimSysDTypeCoincident, otherAxis, plane);
  }
  Bind(DimSysDTypeEqualRadius, first->GetOuterCylinderGeometry(), second->GetOuterCylinderGeometry());
}

}  // namespace VOVERAD019
