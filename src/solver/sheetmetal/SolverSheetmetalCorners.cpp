// The corners where plates meet, and what bends of one row have in common.

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/Corner.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/Plate.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

// Where the planes of two faces meet; null when they are parallel.
GLine* MakeLineBetween(Solver& solver, int face, int otherFace) {
  GeometryDefinition plane, other;
  // The definitions are used as unbounded planes, so the line may lie beyond the edges of both
  // faces.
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
  // With nothing to measure, no line or bond is made; parallel planes end the call the same way.
  GLine* const line = distances.empty() ? nullptr : MakeLineBetween(solver, face, otherFace);
  if (!line) return;
  // Held in both planes, the line follows their intersection when the faces move.
  for (const int plane : {face, otherFace})
    TypedBond::Add(DimSysDTypeCoincident, {line, solver.Sheetmetal().AddFace(plane)});
  for (const auto& [geometry, value] : distances) {
    // The bond takes the size of the distance and the half-space its sign: -2 becomes a distance
    // of 2 on the negative side. A distance of 0 also goes to the negative side. The side is set
    // before AddToQuaSen is called.
    TypedBond* const bond = TypedBond::Create(solver.GetDimSys(), DimSysDTypeDistance, line, geometry, std::abs(value));
    bond->SetHalfSpaceForGeom(1, value > 0 ? DimSysHalfSpacePositive : DimSysHalfSpaceNegative);
    bond->AddToQuaSen();
  }
}

}  // namespace

// The gap is measured from the line where two faces of the corner meet. With an overlap one side reaches over the line,
// by a part of the thickness, and at an acute corner the other is measured from where that side ends.
void SolverSheetmetal::AddCorner(Corner* corner, const CornerFaces& faces) {
  // The corner is recorded before the configure manager is tested, so a call that ends here still
  // uses up its one turn.
  if (!processedCorners_.insert(corner).second || !solver_.GetConfigureManager()) return;
  const ConfigureManagerBase& configure = *solver_.GetConfigureManager();
  const auto& representatives = configure.GetGeneralCornerRowRepresentatives();
  const auto row = representatives.find({corner, 0});
  if (row == representatives.end()) return;
  const auto& [first, second] = row->second;
  const CornerTraits& traits = corner->GetTraits();
  const bool isAcute = traits.overlaps && FaceNormalsWithinRightAngle(first, second);

  // The distances in fromFaces are measured from the line of the two representative faces, those
  // in fromRow from the line of the first of them and rowFace.
  CornerDistances fromFaces, fromRow;
  int rowFace = 0;  // the first of the side that reaches over
  for (const auto& [face, level] : faces) {
    GeometryBase* const geometry = AddFace(face);
    Plate* const plate = FindPlate(BaseOf(interaction_)->Model()->FaceGetPlate(face));
    if (!geometry) continue;
    if (plate) plate->AddLayerBond(geometry, DimSysDTypePerpendicular);
    // Taking the lowest tag makes the choice independent of the order of the faces: 42 and 17 give
    // 17 either way.
    if (level > 0) rowFace = rowFace ? std::min(rowFace, face) : face;
    if (traits.overlaps && level > 0) {
      // Negative, so the face lies across the line: a ratio of 0.5 and a thickness of 2 give -1.
      fromFaces.emplace_back(geometry, -corner->GetOverlapRatio() * GetCornerThickness(*corner, true));
    } else if (traits.gap == CornerTraits::Gap::Given) {
      (isAcute ? fromRow : fromFaces).emplace_back(geometry, corner->GetGapSize());
    }
  }
  // The side that reaches over may be absent from the given faces. Its first labelled face then
  // stands in, placed by the thickness as it is now and not as the operation makes it.
  if (!fromRow.empty() && !rowFace) {
    const auto& labels = configure.GetCornerLabelFaces();
    const auto label = labels.find({corner, 1});
    if (label != labels.end() && !label->second.empty()) {
      rowFace = label->second.front();
      fromFaces.emplace_back(AddFace(rowFace), -corner->GetOverlapRatio() * GetCornerThickness(*corner, false));
    }
  }
  // At an acute corner with ratio 1, thickness 2 and gap 0.5, the face that reaches over lies at
  // -2 from the line of first and second, and the gap face at 0.5 from the line of first and
  // rowFace. With fromRow empty this call makes nothing.
  if (rowFace) MeasureFromLine(solver_, first, rowFace, fromRow);
  MeasureFromLine(solver_, first, second, fromFaces);
}

// Of the plate that the corner stands on, or what the operation makes it.
double SolverSheetmetal::GetCornerThickness(const Corner& corner, bool withOperation) const {
  // Relies on AddCorner having tested the configure manager for null.
  const auto& plates = solver_.GetConfigureManager()->GetGeneralCornerRowPlates();
  const auto row = plates.find({const_cast<Corner*>(&corner), 0});
  // A thickness of 0 puts the overlapping face on the line itself.
  if (row == plates.end()) return 0;
  double thickness = KYMUtils::AskPlateThickness(BaseOf(interaction_)->GetInterfaceVersion(), row->second.first);
  if (withOperation) {
    // Called for the thickness that it may overwrite; its answer is not needed.
    BaseOf(interaction_)->GetOperationsManager()->IsEntityBeingChangedInThickness(corner.GetBody().tag(), thickness);
  }
  return thickness;
}

// Bends of one row are as round as each other, and their axes lie in one plane.
void SolverSheetmetal::AddGeneralCornerRowConnectors(int row, const std::pair<int, int>& joints) {
  const Connector* const first = FindConnector(joints.first);
  const Connector* const second = FindConnector(joints.second);
  if (!first || !second) return;
  GeometryBase *const axis = first->GetAxis(), *const otherAxis = second->GetAxis();
  Vec position;
  Dir direction, otherDirection;
  // The plane needs a row that is not negative and two axes with known directions; the equal
  // radius below is asked for in either case.
  if (row >= 0 && axis && otherAxis && axis->GetLocation(position, true) && axis->GetDirection(direction, true) &&
      otherAxis->GetDirection(otherDirection, true)) {
    GPlane* const plane = Added(GPlane::Create(dimSys_, position, GetNormalDir(direction, otherDirection)));
    // The pair is an ordered key: a plane kept under (3, 7) is not found under (7, 3).
    generalCornerRowPlanes_[joints] = plane;
    TypedBond::Add(DimSysDTypeCoincident, {axis, plane});
    TypedBond::Add(DimSysDTypeCoincident, {otherAxis, plane});
  }
  TypedBond::Add(DimSysDTypeEqualRadius, {first->GetOuterCylinderGeometry(), second->GetOuterCylinderGeometry()});
}

void SolverSheetmetal::AddConstructionLine(int edge, const std::vector<Object*>& planes) {
  if (bendEndCapConstructionLines_.contains(edge) || planes.size() != 2) return;
  Reference* references[2] = {};
  for (int i = 0; i < 2; ++i) references[i] = dynamic_cast<Reference*>(planes[i]);
  if (!references[0] || !references[1]) return;
  GLine* const line = MakeLineBetween(solver_, references[0]->GetEntityTag(), references[1]->GetEntityTag());
  // Nothing is kept for parallel planes, so a later call for the same edge tries again.
  if (!line) return;
  bendEndCapConstructionLines_[edge] = line;
  for (Reference* const reference : references) {
    TypedBond::Add(DimSysDTypeCoincident, {solver_.GetOrMakeGeometry(reference), line});
  }
}

GeometryBase* SolverSheetmetal::FindPlaneForGeneralCornerRowConnectors(const std::pair<int, int>& connectors) const {
  return FindOrNull(generalCornerRowPlanes_, connectors);
}

GeometryBase* SolverSheetmetal::FindConstructionLineForBendEndCapIntersectionEdge(int edge) const {
  return FindOrNull(bendEndCapConstructionLines_, edge);
}

}  // namespace VOVERAD019
