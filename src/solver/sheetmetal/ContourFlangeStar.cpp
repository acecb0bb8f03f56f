/*
 * Makes the columns of a contour flange follow the first one. AddPosition takes each cell once and
 * sends it to the plate or the top row branch; the first column is bonded to a fixed base line,
 * the others to the first through a StarElement placed by their column's transform. The
 * construction for the top row is made on first need and shared by all columns. After solving,
 * DeterminePostSolveFacesToTransform carries the motion of each row over to the cells that were
 * never added, so addedPositions_ decides which of the two ways a cell moves.
 */
#include "solver/sheetmetal/ContourFlangeStar.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm2/ConfigureCallbackHandler.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/ContourFlange.h"
#include "solver/Solver.h"
#include "solver/dimsys/Transitions.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/RTNode.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/Plate2.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

ContourFlangeStar::ContourFlangeStar(Solver& solver, ContourFlange& flange)
    : Star(solver), flange_(flange), elements_(flange.GetColumnCount()) {
  // The first column is the centre of the star and has no placement. As its slot is filled here,
  // GetOrMakeElement(0) never calculates a transform; front() needs a flange with at least one
  // column.
  elements_.front() = std::make_unique<StarElement>(*this, nullptr, nullptr, nullptr, nullptr, nullptr, -1);
  Vec start;
  Dir along;
  flange_.CalculateBaseEdge(0, start, along);
  baseLine_ = GLine::Create(solver_.GetDimSys(), start, along);
  baseLine_->AddUser(this);
  baseLine_->AddToQuaSen();
  // Fixed, so that the bonds of the first column turn its plates and not the line.
  baseLine_->Fix(true);
}

ContourFlangeStar::~ContourFlangeStar() = default;

bool ContourFlangeStar::AddSupports(GNode* node) {
  ConfigureCallbackHandler* const handler = solver_.GetConfigureCallbackHandler();
  // Only the shared top row construction has supports to report.
  if (handler && node == topRowConstruction_) handler->AddSupportsFromCFConstructionGeometry(nullptr, flange_);
  return true;
}

// Elements are made when a column first needs one. The column indexes the vector directly and must
// be below the column count.
StarElement& ContourFlangeStar::GetOrMakeElement(int column) {
  std::unique_ptr<StarElement>& element = elements_[column];
  if (!element) {
    Xform place;
    flange_.CalculateColumnXform(column, place);
    element = std::make_unique<StarElement>(*this, &place, nullptr, nullptr, nullptr, nullptr, -1);
  }
  return *element;
}

Plate2* ContourFlangeStar::FindPlate(int column, int row) const {
  return dynamic_cast<Plate2*>(solver_.Sheetmetal().FindPlate(flange_.GetPlate(column, row)));
}

void ContourFlangeStar::AddPosition(int column, int row) {
  // Rows count from 0, so with 3 rows the plates are in rows 0 to 2 and row 3 is the top.
  const bool isOnTop = row == flange_.GetNumRows();
  if (!isOnTop && !flange_.GetPlate(column, row)) return;
  // An empty cell has returned before this and is not recorded. A repeated one stops here, which
  // keeps its bonds from being made twice.
  if (!addedPositions_.emplace(column, row).second) return;
  if (isOnTop) {
    AddTopRowPosition(column);
  } else {
    AddPlatePosition(column, row);
  }
}

// Plates of the first column run along its base edge, the others stand like theirs.
void ContourFlangeStar::AddPlatePosition(int column, int row) {
  const Plate2* const plate = FindPlate(column, row);
  const auto* const lines = plate ? plate->GetContourFlangeOrientationLines(&flange_) : nullptr;
  if (!lines) return;
  if (column == 0) {
    TypedBond::Add(DimSysDTypeParallel, {lines->first, baseLine_});
    return;
  }
  // The partner is the plate of the same row in the first column.
  const Plate2* const master = FindPlate(0, row);
  const auto* const masterLines = master ? master->GetContourFlangeOrientationLines(&flange_) : nullptr;
  if (masterLines) GetOrMakeElement(column).CreateRTConstraints(*masterLines, *lines);
}

// The first face on top of the first column stands for all of them; without one, a plane where it would be.
void ContourFlangeStar::MakeTopRowConstruction() {
  if (topRowConstruction_) return;
  const std::vector<int> faces = flange_.GetTopRowThicknessFaceTagsForColumn(0);
  GeometryDefinition plane;
  if (!faces.empty()) {
    topRowConstruction_ = solver_.Sheetmetal().AddFace(faces.front());
  } else if (flange_.GetMasterColumnTopRowThicknessPosition(plane.position, plane.axis)) {
    topRowConstruction_ = solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Plane, plane, true);
    topRowConstruction_->AddUser(this);
    // The plane made here has no face to hold it, so it is kept upright on the last plate of the
    // first column. AddLayerBond does not let it move that plate.
    Plate* const plate = solver_.Sheetmetal().FindPlate(flange_.GetPlate(0, flange_.GetNumRows() - 1));
    if (plate) plate->AddLayerBond(topRowConstruction_, DimSysDTypePerpendicular);
  }
  if (!topRowConstruction_) return;
  // The plane's normal stays square to the base line, so the plane goes on running along the base
  // edge.
  TypedBond::Add(DimSysDTypePerpendicular, {topRowConstruction_, baseLine_});
}

// Not where the base has tipped between the columns: one could not follow the other.
bool ContourFlangeStar::LooksLikeTopOfFirst(int column, const GeometryBase& top) const {
  Xform place;
  Dir first, other;
  // Without two normals, or without a column transform, there is nothing to compare and the answer
  // is yes. Otherwise the first column's normal is turned into this column: with a quarter turn
  // about Z, (1, 0, 0) becomes (0, 1, 0), and a top face with that normal matches.
  if (!topRowConstruction_->GetNormal(first, true) || !top.GetNormal(other, true)) return true;
  return !flange_.CalculateColumnXform(column, place) || AreDirsParallel(place * first, other);
}

void ContourFlangeStar::AddTopRowPosition(int column) {
  MakeTopRowConstruction();
  if (!topRowConstruction_) return;
  // All top faces of a column coincide with one head. In the first column that is the shared
  // construction; in another it is the column's first face, which alone is linked across. Where
  // that link is refused, the faces of the column still keep together.
  GeometryBase* head = column == 0 ? topRowConstruction_ : nullptr;
  for (const int face : flange_.GetTopRowThicknessFaceTagsForColumn(column)) {
    GeometryBase* const geometry = solver_.Sheetmetal().AddFace(face);
    // In the first column the construction may be the very face that comes up here, and must not
    // be bonded to itself.
    if (!geometry || geometry == head) continue;
    if (head) {
      TypedBond::Add(DimSysDTypeCoincident, {head, geometry});
    } else {
      head = geometry;
      if (LooksLikeTopOfFirst(column, *geometry)) {
        GetOrMakeElement(column).AddGeometry(geometry, QOR::ReferenceBehaviourModelling, topRowConstruction_);
      }
    }
  }
}

void ContourFlangeStar::AddLinkedEntityPair(int master, int other, int column) {
  GeometryBase* const source = solver_.Sheetmetal().AddFace(master);
  GeometryBase* geometry = solver_.Sheetmetal().AddFace(other);
  if (!source || !geometry) return;
  StarElement& element = GetOrMakeElement(column);
  // A cylinder is replaced by a construction whose axis has the master's sense, since the face's
  // own axis may run the other way.
  if (BXUtils().EntityGetGeometryClass(master) == EntityClass::Cylinder) {
    geometry = MakeCylinderLike(*source, *geometry, element);
  }
  element.AddGeometry(geometry, QOR::ReferenceBehaviourModelling, source);
}

// The axis has to run as the master's does.
GeometryBase* ContourFlangeStar::MakeCylinderLike(const GeometryBase& master, GeometryBase& other,
                                                  const StarElement& element) const {
  GeometryDefinition cylinder;
  Dir masterAxis;
  master.GetAxis(masterAxis, true);
  other.GetLocation(cylinder.position, true);
  other.GetAxis(cylinder.axis, true);
  other.GetRadius(cylinder.radius);
  const Xform place = element.GetRTNode() ? Xform(element.GetRTNode()->GetInitialXform()) : Xform();
  // If the placed master axis is (0, 0, 1) and this one (0, 0, -1), it is flipped. The surface
  // stays the same, only the sense changes.
  if (!AreDirsSameSense(place * masterAxis, cylinder.axis)) cylinder.axis = -cylinder.axis;
  GeometryBase* const made =
      solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Cylinder, cylinder, true);
  // Ties the copy to the real face, so that what the star does to one reaches the other.
  TypedBond::Add(DimSysDTypeCoincident, {made, &other});
  return made;
}

GNode* ContourFlangeStar::FindRowGeometry(int row) const {
  if (row < flange_.GetNumRows()) {
    const Plate* const plate = solver_.Sheetmetal().FindPlate(flange_.GetPlate(0, row));
    return plate ? plate->GetSet() : nullptr;
  }
  // The construction exists only if a top position was added. Without it the first top face is
  // looked up, and null tells the caller to pass over the row.
  if (topRowConstruction_) return topRowConstruction_;
  const std::vector<int> faces = flange_.GetTopRowThicknessFaceTagsForColumn(0);
  return faces.empty() ? nullptr : solver_.FindGeometry(RefDefPair{faces.front(), nullptr}, false);
}

// The motion of a row as each column sees it.
std::vector<ContourFlangeStar::FollowingFace> ContourFlangeStar::DeterminePostSolveFacesToTransform() const {
  std::vector<FollowingFace> following;
  const int rows = flange_.GetNumRows();
  for (int row = 0; row <= rows; ++row) {
    GNode* const master = FindRowGeometry(row);
    Transition change;
    if (!master || !master->GetQuaSenChange(change) || !(change.kind & Transition::Moved)) continue;
    // Column 0 is the master whose change was just read.
    for (int column = 1; column < flange_.GetColumnCount(); ++column) {
      Xform place;
      // What was added is moved by the solver itself and would otherwise move twice.
      if (addedPositions_.contains({column, row}) || !flange_.CalculateColumnXform(column, place)) continue;
      // Goes back to the first column, applies the change there and returns. For a column set a
      // quarter turn about Z, a row that moves by (1, 0, 0) gives a move of (0, 1, 0).
      const Xform transform(place, Xform(Xform(change.matrix), place.Inverse()));
      const bool isOnTop = row == rows;
      const std::vector<int> faces =
          isOnTop ? flange_.GetTopRowThicknessFaceTagsForColumn(column)
                  : KYMUtils::AskPlateLayerFaces(BaseOf(solver_.GetInteraction())->GetInterfaceVersion(),
                                                 flange_.GetPlate(column, row));
      for (const int face : faces) following.push_back({face, transform, isOnTop});
    }
  }
  return following;
}

}  // namespace VOVERAD019
