// Flanges and corners after a solve.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/GeneralCornerUpdateHelper.h"
#include "sheetmetal/OutwardPlane.h"
#include "solver/Solver.h"
#include "update/FlangeFollower.h"
#include "update/HealFaces.h"
#include "update/SolvedChanges.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Works out what corners and contour flanges need once a solve has moved their plates. For a
// corner the gap is measured first, and a helper then adds the new face positions to the solved
// changes. Flanges each get a follower, whose vertex positions and edge curves are kept in the
// manager for later steps. The first failing corner ends its loop, while the flange loop reports
// no result.
std::vector<int> FirstFaceOfEachLayer(QOR::Version version, int plate) {
  std::vector<int> sides[2], firsts;
  KYMUtils::AskPlateLayerFacesBySide(version, plate, &sides[0], &sides[1]);
  for (const std::vector<int>& side : sides) {
    // A side without faces adds nothing, so callers may get one face or none.
    if (!side.empty()) firsts.push_back(side.front());
  }
  return firsts;
}

// A plate ends where its layers meet a face.
struct PlateEnd {
  int plate = 0;
  int face = 0;
};

// Cuts each layer of a plate with the plate's end face, both as the solve leaves them, and takes
// the least distance between the lines of the two plates. Distances of 3, 5, 4 and 6 give 3;
// without a pair of lines the gap is 0.
double MeasureGapBetweenEnds(QOR::Version version, const PlateEnd& first, const PlateEnd& second, const QORBody& body,
                             const EntityChangesForUpdate& changes) {
  struct Line {
    Vec position;
    Dir direction;
  };
  const auto linesOf = [&](const PlateEnd& end) {
    std::vector<Line> lines;
    const OutwardPlane heal = TransformPlanarFace(end.face, body, changes);
    for (const int layer : FirstFaceOfEachLayer(version, end.plate)) {
      const OutwardPlane plane = TransformPlanarFace(layer, body, changes);
      Line line;
      // A layer whose plane gives no line with the end face is left out.
      if (IntersectPlanes(plane.position, plane.normal, heal.position, heal.normal, &line.position, &line.direction)) {
        lines.push_back(line);
      }
    }
    return lines;
  };
  const std::vector<Line> ofFirst = linesOf(first), ofSecond = linesOf(second);
  double gap = 0;
  // A flag is needed because 0 is also a true distance, between lines that meet.
  bool isMeasured = false;
  for (const Line& a : ofFirst) {
    for (const Line& b : ofSecond) {
      const double distance = DistanceBetweenLines(a.position, a.direction, b.position, b.direction);
      gap = isMeasured ? std::min(gap, distance) : distance;
      isMeasured = true;
    }
  }
  return gap;
}

// From a point on the axis of the bend between them to the nearer layer of each plate, as the model is.
double MeasureGapBetweenPlates(QOR::Version version, int plate, int otherPlate, const Vec& point) {
  const auto nearest = [&](int of) {
    // A plate without faces keeps the point itself.
    Vec found = point;
    double least = -1;
    for (const int face : FirstFaceOfEachLayer(version, of)) {
      const OutwardPlane plane = ReadOutwardPlane(face);
      const Vec projected = ProjectPointOnPlane(point, plane.position, plane.normal);
      const double distance = DistanceBetweenPoints(point, projected);
      // The negative start value lets the first face in. Of two layers equally far away the first
      // is kept.
      if (least >= 0 && distance >= least) continue;
      least = distance;
      found = projected;
    }
    return found;
  };
  // With the point at the origin and the nearer layers at x = 2 and y = 2, the projections are (2,
  // 0) and (0, 2), which gives a gap of about 2.83.
  return DistanceBetweenPoints(nearest(plate), nearest(otherPlate));
}

}  // namespace

// Half of a gap that follows the plates.
double UpdateManager::DetermineGapSizeForCorner(Corner& corner, const EntityChangesForUpdate& changes) const {
  double gap = corner.GetGapSize();
  // Any other type of corner gets its own gap size whole, not halved.
  if (corner.GetCornerType() != QOR::CornerTypeDynamicGapSize) return gap;
  const QOR::Version version = BaseOf(interaction_)->GetInterfaceVersion();
  const auto ends = healFaces_->ofCorners.find(&corner);
  if (ends != healFaces_->ofCorners.end()) {
    const std::vector<std::pair<int, int>>& plates = ends->second;
    // Only a pair of ends can be measured. With another number of plates the stored size is
    // halved, so 1 gives 0.5.
    if (plates.size() == 2) {
      gap = MeasureGapBetweenEnds(version, {plates[0].first, plates[0].second}, {plates[1].first, plates[1].second},
                                  corner.GetBody(), changes);
    }
    return gap / 2;
  }
  Reference *first = nullptr, *second = nullptr;
  corner.GetBasePlateLayerReferences(first, second);
  // Without both references there are no two plates to compare, so half of the stored size has to
  // do.
  if (!first || !second) return gap / 2;
  const int plate = BaseOf(interaction_)->Model()->FaceGetPlate(first->GetEntityTag());
  const int otherPlate = BaseOf(interaction_)->Model()->FaceGetPlate(second->GetEntityTag());
  // The joint knows its axis also while the bend is taken out.
  int joint = 0;
  Vec position;
  Dir direction;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  if (!KYMUtils::FindJointBetweenPlates(version, plate, otherPlate, &joint)) return gap / 2;
  KYMUtils::GetJointPositionAndDirection(*BaseOf(interaction_)->GetFeatureMultipleBodyParameters(joint), joint,
                                         QOR::ConnectorAxisType{}, position, direction, &result, true);
  // The measured gap is used only if the axis was found; otherwise the stored size stays.
  if (!result) gap = MeasureGapBetweenPlates(version, plate, otherPlate, position);
  return gap / 2;
}

// Picks the layer from which a corner gap is measured for one row of a flange. A column without a
// recorded base edge direction gives a pair of zeros.
std::pair<int, int> UpdateManager::DetermineRowPlateLayerForCornerGapMeasurement(
    const FlangePosition& position, const Xform& rowMove, const EntityChangesForUpdate& changes) const {
  const auto& [flange, column, row] = position;
  const auto direction = sheetMetal_.columnBaseModelEdgeDirections.find({flange, column});
  if (direction == sheetMetal_.columnBaseModelEdgeDirections.end()) return {};
  if (flange->IsSingleBasePlateContourFlange()) {
    return flange->DeterminePlateLayerForClosedCornerGapMeasurement(column, row, direction->second, rowMove);
  }
  const auto edit = sheetMetal_.flangeEditTypes.find(flange);
  // A flange without a recorded edit type follows its base. The comparison relies on the order of
  // the enum: types after the column type do not follow.
  const bool followsBase =
      edit == sheetMetal_.flangeEditTypes.end() || edit->second <= QOR::ContourFlangeEditTypeColumn;
  GeometryChangeForUpdate change;
  const bool isBaseMoved =
      followsBase && changes.EntityHasAChange(flange->GetBody(), flange->GetBaseFaceForColumn(column), &change);
  // The change is filled in only when the base face has one, so its transform must not be read
  // otherwise.
  const Xform baseMove = isBaseMoved ? Xform(change.GetTransform()) : Xform();
  return flange->DeterminePlateLayerForCornerGapMeasurement(column, row, direction->second, baseMove, rowMove);
}

// The first corner that fails ends the update.
QOR::ResultType UpdateManager::CornerGetTransforms(SolvedChanges& changes) {
  std::set<Corner*, TaggedEntityPtrLessThan> edited;
  BaseOf(interaction_)->GetOperationsManager()->GetEditedCorners(edited);
  for (Corner* const corner : BaseOf(interaction_)->GetCorners()) {
    const auto level = sheetMetal_.generalCornerLevels.find(corner);
    // Corners without a recorded level are not updated here.
    if (level == sheetMetal_.generalCornerLevels.end()) continue;
    const double gap = DetermineGapSizeForCorner(*corner, changes.entities);
    GeneralCornerUpdateHelper helper(*corner, *this, edited.contains(corner), level->second, changes.entities);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    const bool isUpdated = helper.UpdateThicknessFacePositions(changes.entities, changes.seen, gap, result);
    // A helper that stops without a code is reported as unchanged, and that too ends the loop,
    // because it is not success.
    if (result || !isUpdated) return result ? result : kUnchanged;
  }
  return QOR::ResultTypeSuccess;
}

// Lets each flange follow the solve and collects the outcome. The plates of the edited corners are
// gathered before the loop, since each follower needs the full set.
void UpdateManager::ContourFlangeGetTransforms(SolvedChanges& changes) {
  FlangeFollower::Corners corners;
  BaseOf(interaction_)->GetOperationsManager()->GetEditedCorners(corners);
  std::set<int> plates;
  for (const Corner* const corner : corners) corner->InsertPlates(plates);
  for (ContourFlange* const flange : BaseOf(interaction_)->GetContourFlanges()) {
    FlangeFollower follower({*this, *interaction_, *solver_, sheetMetal_, healFaces_->ofFlangePlates, corners, plates},
                            *flange, changes);
    // The positions and curves read below are results of this call.
    follower.FollowSolve();
    // When two flanges give a position for the same vertex, the later one counts. Edge curves are
    // appended without such merging.
    for (const auto& [vertex, position] : follower.GetVertexPositions()) replacementVertexPositions_[vertex] = position;
    for (const auto& [edge, curve] : follower.GetEdgeCurves()) {
      additionalEdgeChanges_.push_back({edge, curve.first, curve.second});
    }
  }
}

}  // namespace VOVERAD019
