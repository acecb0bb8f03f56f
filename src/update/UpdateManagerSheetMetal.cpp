// What others ask of flanges, corners and connectors after a solve.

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
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/dimsys/Transitions.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "solver/sheetmetal/SolverWrapCut.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"
#include "update/sheetmetal/HealFaces.h"
#include "update/solved/EntityChangesForUpdate.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// Gives at most two faces, one for a side, and leaves out a side without faces. The callers take
// the plane of that one face for the whole layer.
std::vector<int> FirstFaceOfEachLayer(QOR::Version version, int plate) {
  std::vector<int> sides[2], firsts;
  KYMUtils::AskPlateLayerFacesBySide(version, plate, &sides[0], &sides[1]);
  for (const std::vector<int>& side : sides) {
    if (!side.empty()) firsts.push_back(side.front());
  }
  return firsts;
}

// A plate ends where its layers meet a face.
struct PlateEnd {
  int plate = 0;
  // Its plane is crossed with the planes of the plate's layers to get the lines where the plate
  // ends.
  int face = 0;
};

// Crosses the layers of a plate with its end face, after the changes have been applied to both,
// and takes the least distance between a line of one plate and a line of the other. With two
// layers on both plates that is the least of four distances. Without a line on one side the gap is
// 0.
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
      // Parallel planes give no line, and that layer is left out of the measurement.
      if (IntersectPlanes(plane.position, plane.normal, heal.position, heal.normal, &line.position, &line.direction)) {
        lines.push_back(line);
      }
    }
    return lines;
  };
  const std::vector<Line> ofFirst = linesOf(first), ofSecond = linesOf(second);
  double gap = 0;
  bool isMeasured = false;
  for (const Line& a : ofFirst) {
    for (const Line& b : ofSecond) {
      const double distance = DistanceBetweenLines(a.position, a.direction, b.position, b.direction);
      // The first distance has to replace the initial 0, which would win against the others.
      // Distances of 3, 2 and 5 give 3, 2 and 2 in turn.
      gap = isMeasured ? std::min(gap, distance) : distance;
      isMeasured = true;
    }
  }
  return gap;
}

// From a point on the axis of the bend between them to the nearer layer of each plate, as the model is.
double MeasureGapBetweenPlates(QOR::Version version, int plate, int otherPlate, const Vec& point) {
  // Projects the point on the layers and keeps the nearer foot. A plate without layers gives back
  // the point itself.
  const auto nearest = [&](int of) {
    Vec found = point;
    double least = -1;
    for (const int face : FirstFaceOfEachLayer(version, of)) {
      const OutwardPlane plane = ReadOutwardPlane(face);
      const Vec projected = ProjectPointOnPlane(point, plane.position, plane.normal);
      const double distance = DistanceBetweenPoints(point, projected);
      if (least >= 0 && distance >= least) continue;
      least = distance;
      found = projected;
    }
    return found;
  };
  // The gap runs from foot to foot, not through the point. With the point 3 away from two plates
  // at right angles, the feet are at (3, 0) and (0, 3) and the gap is about 4.24.
  return DistanceBetweenPoints(nearest(plate), nearest(otherPlate));
}

}  // namespace

// Half of a gap that follows the plates.
double UpdateManager::DetermineGapSizeForCorner(Corner& corner, const EntityChangesForUpdate& changes) const {
  // The stored size is what remains where nothing can be measured. It comes back whole for a
  // corner that is not of the measured kind, and halved for one that is.
  double gap = corner.GetGapSize();
  if (corner.GetTraits().gap != CornerTraits::Gap::Measured) return gap;
  const QOR::Version version = BaseOf(interaction_)->GetInterfaceVersion();
  const auto ends = GetHealFaces().ofCorners.find(&corner);
  if (ends != GetHealFaces().ofCorners.end()) {
    const std::vector<std::pair<int, int>>& plates = ends->second;
    // Corners recorded with their heal faces are settled here. Unless there are exactly two
    // plates, half the stored size is returned without a look at the joint.
    if (plates.size() == 2) {
      gap = MeasureGapBetweenEnds(version, {plates[0].first, plates[0].second}, {plates[1].first, plates[1].second},
                                  corner.GetBody(), changes);
    }
    return gap / 2;
  }
  Reference *first = nullptr, *second = nullptr;
  corner.GetBasePlateLayerReferences(first, second);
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
  // A result of zero means success; otherwise the position cannot be used and the stored size
  // stays.
  if (!result) gap = MeasureGapBetweenPlates(version, plate, otherPlate, position);
  return gap / 2;
}

std::pair<int, int> UpdateManager::DetermineRowPlateLayerForCornerGapMeasurement(
    const FlangePosition& position, const Xform& rowMove, const EntityChangesForUpdate& changes) const {
  const auto& [flange, column, row] = position;
  const auto direction = GetSheetMetalRecords().columnBaseModelEdgeDirections.find({flange, column});
  // A pair of zeros tells the caller that no direction was recorded for this column.
  if (direction == GetSheetMetalRecords().columnBaseModelEdgeDirections.end()) return {};
  if (flange->IsSingleBasePlateContourFlange()) {
    return flange->DeterminePlateLayerForClosedCornerGapMeasurement(column, row, direction->second, rowMove);
  }
  const auto edit = GetSheetMetalRecords().flangeEditTypes.find(flange);
  // A flange without a recorded edit type follows its base, and so does one whose type comes no
  // later than Column. That comparison rests on the order of the enumeration.
  const bool followsBase =
      edit == GetSheetMetalRecords().flangeEditTypes.end() || edit->second <= QOR::ContourFlangeEditTypeColumn;
  GeometryChangeForUpdate change;
  const bool isBaseMoved =
      followsBase && changes.EntityHasAChange(flange->GetBody(), flange->GetBaseFaceForColumn(column), &change);
  const Xform baseMove = isBaseMoved ? Xform(change.GetTransform()) : Xform();
  return flange->DeterminePlateLayerForCornerGapMeasurement(column, row, direction->second, baseMove, rowMove);
}

// Without a bend the plates meet in a plane. When that or a thickness face moves, the edges there lie on a new line.
std::map<int, std::vector<std::pair<int, int>>> UpdateManager::MakeThicknessFaceEdgeReplacementsForBendlessConnector(
    int connector, const std::map<int, GeometryChangeForUpdate>& changes) {
  std::map<int, std::vector<std::pair<int, int>>> replacements;
  const Connector* const joint = GetSolver() ? GetSolver()->Sheetmetal().FindConnector(connector) : nullptr;
  GeometryBase* const plane = joint ? joint->GetBendlessConnectorPlane() : nullptr;
  Vec position;
  Dir normal;
  // Without a joint, its plane, or the location and normal of that plane, there is nothing to
  // intersect and the map stays empty. Past this line the joint cannot be null, as the plane was
  // taken from it.
  if (!plane || !plane->GetLocation(position, true) || !plane->GetNormal(normal, true)) return replacements;
  Transition move;
  const bool isPlaneMoved = plane->GetQuaSenChange(move) && move.kind != Transition::NoChange;
  if (isPlaneMoved) {
    position = Xform(move.matrix) * position;
    normal = Xform(move.matrix) * normal;
  }
  for (const auto& [face, edges] : joint->GetThicknessFaceEdgesToReplace()) {
    GeometryDefinition surface;
    BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(face, surface);
    const auto change = changes.find(face);
    const bool isFaceMoved = change != changes.end() && change->second.GetChange();
    // Where neither has moved, the line between them is the old one and the edges keep their
    // curves.
    if (!isPlaneMoved && !isFaceMoved) continue;
    const Xform faceMove = isFaceMoved ? Xform(change->second.GetTransform()) : Xform();
    Vec point;
    Dir direction;
    if (!IntersectPlanes(position, normal, faceMove * surface.position, faceMove * surface.axis, &point, &direction)) {
      continue;
    }
    for (const int edge : edges) {
      // A line of its own is created for each edge, though they share point and direction.
      replacements[face].emplace_back(edge, BaseOf(interaction_)->GetBXUtils().LineCreate(point, direction));
    }
  }
  return replacements;
}

// With onlySolved the check is limited to the cuts in the solver, and it holds when there is no
// solver. An empty list of cuts passes in both cases.
bool UpdateManager::SheetMetalWrapCutRelationsSatisfied(bool onlySolved) const {
  const auto isSatisfied = [](const WrapCut* cut) { return cut->CheckWrapCutRelationsSatisfied(); };
  if (!onlySolved) return std::ranges::all_of(BaseOf(interaction_)->GetWrapCuts(), isSatisfied);
  return !GetSolver() ||
         std::ranges::all_of(GetSolver()->Sheetmetal().GetSolverWrapCuts(),
                             [&](const SolverWrapCut* solved) { return isSatisfied(&solved->GetWrapCut()); });
}

}  // namespace VOVERAD019
