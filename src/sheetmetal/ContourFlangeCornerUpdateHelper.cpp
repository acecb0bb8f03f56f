/*
 * Works out how the thickness faces of a contour flange move after a solve and writes that into
 * the entity changes. DetermineThicknessFaceTransforms walks columns and rows. PlaceCorners sets
 * the faces where two columns meet onto newly computed planes and hands back the plain ones, which
 * MoveWithPlate gives the move of their plate. The changes must already hold the moves of the
 * plates, because GetMove reads them there. The caller's set of seen faces is passed through all
 * steps, so that a face already dealt with is not moved again with its plate.
 */
#include "sheetmetal/ContourFlangeCornerUpdateHelper.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"
#include "update/sheetmetal/HealFaces.h"
#include "update/solved/EntityChangesForUpdate.h"

namespace VOVERAD019 {
namespace {

// A move that only slides or turns a face within its own plane does not count. For a face at z =
// 0, a shift by (5, 0, 0) gives false and one by (0, 0, 2) gives true.
bool MovesPlane(const Xform& move, int face) {
  const OutwardPlane plane = ReadOutwardPlane(face);
  return !ArePlanesCoincident(plane.position, plane.normal, move * plane.position, move * plane.normal);
}

GeometryChangeForUpdate MakeMove(const Xform& move) {
  GeometryChangeForUpdate change;
  change.SetChange(GeometryChangeForUpdate::Moved);
  change.SetTransform(move);
  return change;
}

}  // namespace

ContourFlangeCornerUpdateHelper::ContourFlangeCornerUpdateHelper(UpdateManager& update, ContourFlange& flange,
                                                                 const Corners& corners, const std::set<int>& plates,
                                                                 const HealPlaneMoves& moves)
    : update_(update),
      flange_(flange),
      body_(flange.GetBody()),
      editedCorners_(corners),
      editedPlates_(plates),
      healPlaneMoves_(moves) {}

// A closed flange wraps round: of four columns, 3 comes before 0. On an open one column 0 gives
// -1, for which callers must test before using it as an index.
int ContourFlangeCornerUpdateHelper::GetColumnBefore(int column) const {
  return column == 0 && !flange_.GetIsOpen() ? flange_.GetColumnCount() - 1 : column - 1;
}

// The face that the row references stands for its whole plate. Column and row are used as indices
// untested, so they must be in range.
std::optional<Xform> ContourFlangeCornerUpdateHelper::GetMove(int column, int row, const Changes& changes) const {
  GeometryChangeForUpdate change;
  const int face = flange_.GetColumnReferences(column)[row]->GetEntityTag();
  if (!changes.EntityHasAChange(body_, face, &change)) return std::nullopt;
  return Xform(change.GetTransform());
}

bool ContourFlangeCornerUpdateHelper::IsBendToFollow(int row, bool isMoved, bool wasMoved) const {
  // A row without an entry counts as not moved at either end.
  const auto movesOf = [this](int of) {
    const auto found = healPlaneMoves_.find(of);
    return found == healPlaneMoves_.end() ? std::pair(false, false) : found->second;
  };
  // The bend meant is the one between row - 1 and row, so row 0 has none here. For row 2 it
  // follows if plate 2 or plate 1 has moved, or if the plane after plate 1 or the one before plate
  // 2 has.
  return row > 0 && editType_ == QOR::ContourFlangeEditTypeNone &&
         update_.GetInteraction()->GetPositionContourFlangeBends() &&
         (isMoved || wasMoved || movesOf(row - 1).second || movesOf(row).first);
}

// Of a plate that stays: a neighbour has moved, where each column moves for itself.
bool ContourFlangeCornerUpdateHelper::MayHaveMovedCorners(int column, int row, const Changes& changes) const {
  if (editedPlates_.contains(flange_.GetPlate(column, row))) return true;
  // Only the edit type for single columns needs a look at the neighbours. Without an edit the
  // corners stay, with the other types they may all have moved.
  if (editType_ != QOR::ContourFlangeEditTypeColumn) return editType_ != QOR::ContourFlangeEditTypeNone;
  const int before = GetColumnBefore(column);
  // The next column is not wrapped round, since the last column does not come here.
  return (before >= 0 && GetMove(before, row, changes)) || GetMove(column + 1, row, changes);
}

void ContourFlangeCornerUpdateHelper::DetermineThicknessFaceTransforms(std::set<int>& seen, Changes& changes) {
  QOR::ResultType ignored{};
  // Must be set before the loop, as the methods called there choose by it.
  editType_ = update_.GetContourFlangeEditType(&flange_, ignored);
  const QOR::Version version = update_.GetInteraction()->GetInterfaceVersion();
  const int columns = flange_.GetColumnCount();
  for (int column = 0; column < columns; ++column) {
    // Carries the move of the row below to the next row, and starts afresh for each column.
    bool wasMoved = false;
    for (int row = 0; row < flange_.GetNumRows(); ++row) {
      const std::optional<Xform> move = GetMove(column, row, changes);
      if (IsBendToFollow(row, move.has_value(), wasMoved)) bendPositions_.emplace_back(column, row);
      // The corners of the last column are met from its neighbours.
      const bool isPlain = column == columns - 1 || editType_ == QOR::ContourFlangeEditTypeAllColumns;
      std::vector<int> faces;
      if (isPlain) {
        faces = KYMUtils::AskPlateBorderFaces(version, flange_.GetPlate(column, row));
      } else if (move || MayHaveMovedCorners(column, row, changes)) {
        // Runs for a plate that stays too, if its corners may have moved. The plain faces it
        // answers are then left alone, since there is no move to give them.
        faces = PlaceCorners(column, row, seen, changes);
      }
      if (move) MoveWithPlate(faces, *move, seen, changes);
      wasMoved = move.has_value();
    }
  }
}

void ContourFlangeCornerUpdateHelper::MoveWithPlate(const std::vector<int>& faces, const Xform& move,
                                                    std::set<int>& seen, Changes& changes) const {
  Interaction& interaction = *update_.GetInteraction();
  for (const int face : faces) {
    // Corner faces go with their plate only when all columns are edited together. Otherwise they
    // are left out here, also for the last column, whose border faces arrive unsorted.
    const bool keepsCorner =
        editType_ != QOR::ContourFlangeEditTypeAllColumns && interaction.IsCornerThicknessFace(face);
    if (keepsCorner || update_.GetSolver()->FindGeometry(RefDefPair{face, nullptr}, false)) continue;
    // The face is marked as seen before its plane is compared, so a flat face that only slides
    // within its plane is settled without a change. A face that is not flat always gets the move.
    if (!seen.insert(face).second || (BXUtils().FaceIsPlanar(face) && !MovesPlane(move, face))) continue;
    changes.AddOrUpdateEntityChange(body_, face, MakeMove(move));
  }
}

std::vector<int> ContourFlangeCornerUpdateHelper::PlaceCorners(int column, int row, std::set<int>& seen,
                                                               Changes& changes) {
  Interaction& interaction = *update_.GetInteraction();
  const SheetMetalRecords& records = update_.GetSheetMetalRecords();
  const int before = GetColumnBefore(column);
  std::vector<int> others;
  for (const int face :
       KYMUtils::AskPlateBorderFaces(interaction.GetInterfaceVersion(), flange_.GetPlate(column, row))) {
    if (placed_.contains(face)) continue;
    const auto label = records.faceCornerLabels.find(face);
    // The two sides of a corner carry the same number with opposite signs. For a face labelled 3,
    // facesOf(1) finds the faces labelled 3 and facesOf(-1) those labelled -3. It reads the label,
    // so it may be called only when one was found.
    const auto facesOf = [&](int side) {
      const auto found = records.cornerLabelFaces.find({label->second.first, side * label->second.second});
      return found == records.cornerLabelFaces.end() ? std::vector<int>() : found->second;
    };
    const bool isOfCorner = label != records.faceCornerLabels.end();
    const std::vector<int> own = isOfCorner ? facesOf(1) : std::vector<int>();
    const std::vector<int> opposite = isOfCorner ? facesOf(-1) : std::vector<int>();
    // A corner with faces on one side only cannot be placed, so its face is treated as a plain
    // one.
    if (own.empty() || opposite.empty()) {
      others.push_back(face);
      continue;
    }
    Corner& corner = *label->second.first;
    if (corner.GetTraits().gap == CornerTraits::Gap::None) {
      // The side with the positive number goes first, whichever side the walk meets first, because
      // PlaceFlaredCorner pairs the sides with the base plates by position.
      const bool isFirst = label->second.second > 0;
      PlaceFlaredCorner(corner, isFirst ? CornerFaces{own, opposite} : CornerFaces{opposite, own}, seen, changes);
      continue;
    }
    // Corners with plates of other flanges are none of this one's.
    const int plate = interaction.Model()->FaceGetPlate(opposite.front());
    // PlaceCorner wants the faces of the earlier column first. Coming from column 2 to its corner
    // with column 1, the call is for column 1 with the opposite faces in front. On a closed flange
    // column 0 places its corner with the last column in this way.
    if (before >= 0 && plate == flange_.GetPlate(before, row)) {
      PlaceCorner(corner, before, row, {opposite, own}, seen, changes);
    } else if (plate == flange_.GetPlate(column + 1, row)) {
      PlaceCorner(corner, column, row, {own, opposite}, seen, changes);
    } else {
      continue;
    }
    // Both sides are noted, so that the neighbouring column does not place the same faces again.
    placed_.insert(own.begin(), own.end());
    placed_.insert(opposite.begin(), opposite.end());
  }
  return others;
}

// Between a column and the next. The plane between them parts their plates alike.
void ContourFlangeCornerUpdateHelper::PlaceCorner(Corner& corner, int column, int row, const CornerFaces& faces,
                                                  std::set<int>& seen, Changes& changes) {
  // Wraps round for the corner between the last column and the first.
  const int next = (column + 1) % flange_.GetColumnCount();
  const std::optional<Xform> move = GetMove(column, row, changes);
  // If neither this column has moved nor the corner been edited, there is work only for some edit
  // types. For single columns it takes a move of the next one.
  if (!move && !editedCorners_.contains(&corner)) {
    if (editType_ == QOR::ContourFlangeEditTypeNone) return;
    if (editType_ == QOR::ContourFlangeEditTypeColumn && !GetMove(next, row, changes)) return;
  }
  const auto gap = gapSizes_.find(&corner);
  // Determined once for each corner and reused for its other rows, so that they share one size.
  // GetGapSizes hands the sizes on.
  const double size =
      gap == gapSizes_.end() ? gapSizes_[&corner] = update_.DetermineGapSizeForCorner(corner, changes) : gap->second;
  // Takes the move and the changes as parameters, so that the same calculation serves for the
  // state after the solve and the one before it.
  const auto findEnds = [&](const Xform& rowMove, const Changes& after) -> std::optional<CornerThicknessFacePlanes> {
    // Which layer that is may change with the angle of the row.
    const int near =
        update_.DetermineRowPlateLayerForCornerGapMeasurement({&flange_, column, row}, rowMove, after).first;
    const std::optional<OutwardPlane> between = near ? FindSymmetryPlane(column, next, after) : std::nullopt;
    if (!between) return std::nullopt;
    const OutwardPlane layer = TransformPlanarFace(near, body_, after);
    // The layer of the neighbour is not read but mirrored from this one, so both sides end alike
    // at the plane between them.
    const OutwardPlane across = {layer.position.MirrorInPlane(between->position, between->normal),
                                 MirrorDir(layer.normal, between->normal)};
    return ComputeCornerThicknessFacePlanes(faces, {layer, across}, *between, size, CornerGap::FromPlane);
  };
  auto ends = findEnds(move.value_or(Xform()), changes);
  if (!ends) return;
  const bool isMeasured = corner.GetTraits().gap == CornerTraits::Gap::Measured;
  const bool keepsAside = !isMeasured && !editedCorners_.contains(&corner);
  // An identity move and empty changes give the planes where the ends belonged before.
  // KeepEndsAside compares nothing for measured gaps or edited corners, which take the new planes
  // as they are.
  const auto belonged = keepsAside ? findEnds(Xform(), Changes()) : std::nullopt;
  if (belonged) KeepEndsAside(faces, belonged->planes, ends->planes);
  ApplyCornerThicknessFacePlanes(faces, ends->planes, body_, false, seen, changes);
}

// Each side moves with the end of the plate that it stands on.
void ContourFlangeCornerUpdateHelper::PlaceFlaredCorner(const Corner& corner, const CornerFaces& faces,
                                                        std::set<int>& seen, Changes& changes) const {
  const auto& ofCorners = update_.GetHealFaces().ofCorners;
  const auto ends = ofCorners.find(const_cast<Corner*>(&corner));
  const Corner::Sides<int> plates = corner.GetBasePlates();
  for (int side = 0; side < 2 && ends != ofCorners.end(); ++side) {
    // The ends are pairs of plate and face. The face that belongs to the base plate of this side
    // lends its change to the faces of the side.
    const auto end = std::ranges::find(ends->second, plates[side], &std::pair<int, int>::first);
    GeometryChangeForUpdate change;
    if (end == ends->second.end() || !changes.EntityHasAChange(body_, end->second, &change)) continue;
    if (!MovesPlane(Xform(change.GetTransform()), end->second)) continue;
    for (const int face : faces[side]) {
      if (!seen.contains(face)) changes.AddOrUpdateEntityChange(body_, face, change);
    }
  }
  // Marked even if nothing moved, so that MoveWithPlate passes them over.
  for (const std::vector<int>& side : faces) seen.insert(side.begin(), side.end());
}

// As the changes leave it, where columns move for themselves.
std::optional<OutwardPlane> ContourFlangeCornerUpdateHelper::FindSymmetryPlane(int column, int next,
                                                                               const Changes& changes) const {
  std::optional<OutwardPlane> between = flange_.CalculateSymmetryPlane(column, next);
  const bool isMovedAlike =
      editType_ == QOR::ContourFlangeEditTypeNone || editType_ == QOR::ContourFlangeEditTypeEqualRadii;
  // Where the columns move alike, the plane from the model is taken as it is. Otherwise it is
  // rebuilt from the two faces as the changes place them.
  if (!between || isMovedAlike) return between;
  const auto [face, nextFace] = flange_.GetFacesAtSymmetryPlane(column, next);
  const OutwardPlane a = TransformPlanarFace(face, body_, changes), b = TransformPlanarFace(nextFace, body_, changes);
  if (!IntersectPlanes(a.position, a.normal, b.position, b.normal, &between->position)) return std::nullopt;
  between->normal = Dir(b.normal - a.normal);
  return between;
}

}  // namespace VOVERAD019
