/*
 * Moves the thickness faces of a corner after an edit, so that they follow the plates on which
 * they stand. Construction gathers for each level the faces, plates and bend axes, before and
 * after the solve, and turns the axes to run alike. The update then goes up from the lowest level:
 * it picks the near layers, finds the plane between the sides, computes the ends and records them
 * in the change set. The planes of the first level and of the one before are carried along, so the
 * levels have to be handled in order.
 */
#include "sheetmetal/GeneralCornerUpdateHelper.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/SheetMetalRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "solver/dimsys/Transitions.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "update/UpdateManager.h"
#include "update/solved/EntityChangesForUpdate.h"

namespace VOVERAD019 {
namespace {

// What the solve has done to a node; nothing when it has none.
Xform AskMove(GNode* node) {
  // A null node, a node without a transition and one marked as unchanged all give the default
  // transform.
  Transition change;
  return node && node->GetQuaSenChange(change) && change.kind != Transition::NoChange ? Xform(change.matrix) : Xform();
}

// The bend of an item may have been taken out for the edit; then the host may know the body from before.
int AskOriginal(int item) {
  std::vector<int> originals;
  if (QOR::StaticData::GetGetAlternateEntitiesCallback()) {
    QOR::StaticData::GetAlternateEntities(item, BXUtils().EntityAskKernelClass(item), originals);
  }
  // Only a single original is clear enough to use; with none or several the item itself is taken.
  return originals.size() == 1 ? originals.front() : item;
}

template <class Axes>
std::optional<Vec> FindMeeting(const Axes& axes) {
  const auto& [a, b] = axes;
  Vec onFirst, onSecond;
  // Axes that pass each other have closest points that lie apart, and so have no meeting.
  const bool meet = GetClosestPointsOfLines(a.position, a.direction, b.position, b.direction, &onFirst, &onSecond) &&
                    ArePositionsCoincident(onFirst, onSecond);
  return meet ? std::optional(onFirst) : std::nullopt;
}

void Orient(Dir& direction, const Dir& along) {
  // A direction at right angles to `along` gives zero and stays as it is.
  if (DotProduct(direction, along) < 0) direction = -direction;
}

}  // namespace

// `previous_` is copied from `first_`, so the class has to declare `first_` before it. The levels
// are collected before the axes are aligned, since aligning turns what was collected.
GeneralCornerUpdateHelper::GeneralCornerUpdateHelper(Corner& corner, UpdateManager& update, bool isEdited,
                                                     int levelCount, const EntityChangesForUpdate& changes)
    : corner_(corner),
      update_(update),
      body_(corner.GetBody()),
      isEdited_(isEdited),
      isInSolver_(update.GetSolver()->Sheetmetal().GetConstrainedCorners().contains(&corner)),
      first_(corner.ComputeBasePlateSymmetryPlane(changes)),
      previous_(first_) {
  const SheetMetalRecords& records = update.GetSheetMetalRecords();
  const auto beside = records.generalCornerRowRepresentatives.find({&corner, 0});
  if (isInSolver_ && beside != records.generalCornerRowRepresentatives.end()) {
    // Keeps the angle in the body as it stands, for `PlaceFaces` to tell whether the corner has
    // crossed a right angle. It stays empty for a corner that the solver does not constrain.
    FaceNormalsWithinRightAngle(beside->second.first, beside->second.second, &halfAngle_.emplace());
  }
  const auto tops = records.generalCornerTopLevelThicknessFaceDependentBends.find(&corner);
  if (tops != records.generalCornerTopLevelThicknessFaceDependentBends.end()) {
    tops_ = {tops->second[0].first, tops->second[1].first};
  }
  CollectLevels(levelCount);
  AlignAxes();
}

void GeneralCornerUpdateHelper::CollectLevels(int count) {
  const auto& labels = update_.GetSheetMetalRecords().cornerLabelFaces;
  Corner::Sides<int> below = corner_.GetBasePlates();
  for (int number = 1; number <= count; ++number) {
    Level level;
    for (int side = 0; side < 2; ++side) {
      const auto faces = labels.find({&corner_, side ? -number : number});
      // Ends at the first level that lacks a side; what was gathered for that level is dropped.
      if (faces == labels.end()) return;
      level.faces[side] = faces->second;
      level.plates[side] = BaseOf(update_.GetInteraction())->Model()->FaceGetPlate(faces->second.front());
      Xform move;
      // `move` is filled only if the solver knows the axis. Otherwise it keeps its default, and
      // the axis after the solve is the one before it.
      const Axis before = level.before[side] = FindBendAxis(level.plates[side], below[side], move);
      level.axes[side] = {move * before.position, move * before.direction};
      level.turns[side] = move.rotation;
    }
    // The next level's bends join its plates to these, not to the base plates.
    below = level.plates;
    levels_.push_back(std::move(level));
  }
}

// As it was, and what the solve has done to it.
GeneralCornerUpdateHelper::Axis GeneralCornerUpdateHelper::FindBendAxis(int plate, int below, Xform& move) const {
  Interaction& interaction = *update_.GetInteraction();
  Axis axis;
  int joint = 0;
  KYMUtils::FindJointBetweenPlates(BaseOf(interaction).GetInterfaceVersion(), plate, below, &joint);
  const Connector* const connector = joint ? update_.GetSolver()->Sheetmetal().FindConnector(joint) : nullptr;
  GeometryBase* const solved = connector ? connector->GetAxis() : nullptr;
  // The solver's axis goes first because it comes with its own move; the joint in the body is
  // asked only without it.
  if (solved) {
    solved->GetLocation(axis.position, true);
    solved->GetDirection(axis.direction, true);
    move = AskMove(solved);
    return axis;
  }
  if (joint) {
    const int original = AskOriginal(joint);
    KYMUtils::GetJointPositionAndDirection(*BaseOf(interaction).GetFeatureMultipleBodyParameters(original), original,
                                           QOR::ConnectorAxisType{}, axis.position, axis.direction, nullptr, true);
  }
  return axis;
}

// All run as those of the first level did when the edit was configured.
void GeneralCornerUpdateHelper::AlignAxes() {
  const SheetMetalRecords& records = update_.GetSheetMetalRecords();
  const auto initial = records.generalCornerInitialAlignmentDirections.find(&corner_);
  if (levels_.empty() || initial == records.generalCornerInitialAlignmentDirections.end()) return;
  const QOR::Version version = BaseOf(update_.GetInteraction())->GetInterfaceVersion();
  const Corner::Sides<int> below = corner_.GetBasePlates();
  const Level& first = levels_.front();
  const std::pair joints(KYMUtils::GetJointConnectingPlates(version, first.plates[0], below[0]),
                         KYMUtils::GetJointConnectingPlates(version, first.plates[1], below[1]));
  // The recorded normal, turned by what the solve did to the plane through the two lowest joints.
  normal_ =
      AskMove(update_.GetSolver()->Sheetmetal().FindPlaneForGeneralCornerRowConnectors(joints)) * initial->second[0];
  for (int side = 0; side < 2; ++side) {
    const Dir& before = initial->second[side + 1];
    for (Level& level : levels_) {
      Orient(level.before[side].direction, before);
      // The recorded direction belongs to the time before the solve, so it is turned like the
      // first level's bend before the solved axes are compared with it. Without that, a half turn
      // of the plate would reverse them.
      Orient(level.axes[side].direction, first.turns[side] * before);
    }
  }
}

bool GeneralCornerUpdateHelper::HasChange(const EntityChangesForUpdate& changes,
                                          std::initializer_list<int> faces) const {
  // A tag of 0 stands for no face and is passed over.
  return std::ranges::any_of(faces, [&](int face) { return face && changes.EntityHasAChange(body_, face); });
}

bool GeneralCornerUpdateHelper::UpdateThicknessFacePositions(EntityChangesForUpdate& changes, std::set<int>& seen,
                                                             double gap, QOR::ResultType& result) {
  const SheetMetalRecords& records = update_.GetSheetMetalRecords();
  Reference *firstBase = nullptr, *secondBase = nullptr;
  corner_.GetBasePlateLayerReferences(firstBase, secondBase);
  const bool isBaseChanged =
      firstBase && secondBase && HasChange(changes, {firstBase->GetEntityTag(), secondBase->GetEntityTag()});
  result = QOR::ResultTypeSuccess;
  bool wasChanged = false;
  for (std::size_t i = 0; i < levels_.size(); ++i) {
    const Level& level = levels_[i];
    const Corner::Sides<Dir> axes = {level.axes[0].direction, level.axes[1].direction};
    // Parallel axes have no cross product to give a normal, so the corner's own one is used.
    Dir normal = AreDirsParallel(axes[0], axes[1]) ? normal_ : GetNormalDir(axes[0], axes[1]);
    Orient(normal, normal_);
    const Corner::LevelLayers layers =
        corner_.DetermineNearFarSideFacesForGeneralCornerLevel(level.plates, normal, axes, changes);
    const auto beside = records.generalCornerRowRepresentatives.find({&corner_, static_cast<int>(i)});
    const bool isKnown =
        beside != records.generalCornerRowRepresentatives.end() &&
        corner_.SideLayerFacesAgreeWithNearFaces(level.plates, {beside->second.first, beside->second.second}, layers);
    // The near and far layers found now must still match the faces recorded for this level;
    // otherwise the ends would be computed on the wrong layers.
    if (!isKnown) {
      result = QOR::ResultTypeCornerInvalid;
      return false;
    }
    Layers near;
    for (int side = 0; side < 2; ++side) near[side] = TransformPlanarFace(layers.faces[side].first, body_, changes);
    const auto between = FindPlaneBetween(i, &Level::axes, near, changes);

    const auto& [first, second] = layers.faces;
    const bool isTop = i + 1 == levels_.size();
    // The faces at the top count for the last level, because they can decide how plates in one
    // plane are parted.
    const bool isChanged = HasChange(changes, {first.first, first.second, second.first, second.second}) ||
                           (isTop && HasChange(changes, {tops_[0], tops_[1]}));
    // A level also follows a change in the one right below. If only level 0 has changed layers and
    // no other condition holds, level 1 is placed as well, but level 2 is not.
    const bool mustFollow = isEdited_ || isInSolver_ || isChanged || wasChanged || isBaseChanged;
    // Without a plane between the sides the faces are left where they are, and the walk goes on.
    if (mustFollow && between) result = PlaceFaces(i, layers, near, *between, gap, seen, changes);
    if (result) return false;
    wasChanged = isChanged;
    if (!first_) first_ = between;
    // Set even when there is none; a mixed level above then uses its own plane.
    previous_ = between;
  }
  return true;
}

// Plates in one plane part where their bends meet, towards where the corner goes on from there.
std::optional<OutwardPlane> GeneralCornerUpdateHelper::FindPlaneBetween(std::size_t level, Axes Level::*axes,
                                                                        const Layers& near,
                                                                        const EntityChangesForUpdate& changes) const {
  const auto& [a, b] = near;
  OutwardPlane between;
  if (!ArePlanesCoincident(a.position, a.normal, b.position, b.normal)) {
    if (!IntersectPlanes(a.position, a.normal, b.position, b.normal, &between.position)) return std::nullopt;
    // The difference of the normals halves the angle between the layers: (0, 0, 1) and (1, 0, 0)
    // give the direction (-1, 0, 1).
    between.normal = Dir(a.normal - b.normal);
    return between;
  }
  // Layers in one plane have no line in which they meet, so the bends have to give a point. The
  // member pointer selects the axes before or after the solve, and must fit the state from which
  // `near` was read.
  const std::optional<Vec> meeting = FindMeeting(levels_[level].*axes);
  if (!first_ || !meeting) return std::nullopt;
  const auto findWayOn = [&]() -> Vec {
    // Tries the next level's meeting, then the line between the top faces brought into the layer,
    // and last the directions of the bends.
    if (level + 1 < levels_.size())
      if (const std::optional<Vec> next = FindMeeting(levels_[level + 1].*axes)) return *next;
    if (tops_[0] && tops_[1]) {
      const OutwardPlane top = TransformPlanarFace(tops_[0], body_, changes);
      const OutwardPlane otherTop = TransformPlanarFace(tops_[1], body_, changes);
      Vec line;
      if (IntersectPlanes(top.position, top.normal, otherTop.position, otherTop.normal, &line))
        return ProjectPointOnPlane(line, a.position, a.normal);
    }
    Dir along = (levels_[level].*axes)[0].direction, across = (levels_[level].*axes)[1].direction;
    Orient(along, first_->normal);
    Orient(across, -first_->normal);
    // The parts across the parting plane cancel out. For a first normal of (1, 0, 0), axes (0.6,
    // 0.8, 0) and (0.6, -0.8, 0) become (0.6, 0.8, 0) and (-0.6, 0.8, 0), and half their sum is
    // (0, 0.8, 0).
    return *meeting + (along + across) / 2;
  };
  const Vec target = findWayOn();
  // Two points in one place give no direction for the plane.
  if (ArePositionsCoincident(target, *meeting)) return std::nullopt;
  between = {*meeting, GetNormalDir(a.normal, Dir(target - *meeting))};
  // Looks like the first plane, so that the sides do not change places from one level to another.
  Orient(between.normal, first_->normal);
  return between;
}

// One side of an overlap reaches over the line. At a blunt corner the gap begins where it ends.
std::optional<Corner::Sides<OutwardPlane>> GeneralCornerUpdateHelper::FindEnds(const Level& level,
                                                                               const Corner::LevelLayers& layers,
                                                                               const Layers& near,
                                                                               const OutwardPlane& between, double gap,
                                                                               double thickness) const {
  auto ends = ComputeCornerThicknessFacePlanes(level.faces, near, between, gap, CornerGap::AlongLayer);
  if (!ends) return std::nullopt;
  const double halfAngle = AngleBetweenDirs(near[0].normal, near[1].normal) / 2;
  auto& [first, second] = ends->planes;
  if (!IsOverlapping(layers) || IsZeroAngular(halfAngle)) return ends->planes;
  // Replaces the step back by one beyond the line: a ratio of 0.5 and a thickness of 2 end the
  // first side 1 past it.
  first.position = ends->lines[0] + corner_.GetOverlapRatio() * thickness * first.normal;
  Vec end;
  if (IsAngleBelowQuarterPi(halfAngle) &&
      IntersectPlanes(near[0].position, near[0].normal, first.position, first.normal, &end)) {
    // The normal of the second side looks towards the first, so subtracting leaves the gap between
    // the two ends. At a right angle or a sharper corner the second side keeps its gap from the
    // line.
    second.position = end - gap * second.normal;
  }
  return ends->planes;
}

bool GeneralCornerUpdateHelper::IsOverlapping(const Corner::LevelLayers& layers) const {
  return corner_.GetTraits().overlaps && !layers.isParallel[0] && !layers.isParallel[1];
}

// Refuses where a face that something else has moved must be elsewhere, since the corner has become blunt, or is so no
// more.
QOR::ResultType GeneralCornerUpdateHelper::PlaceFaces(std::size_t number, const Corner::LevelLayers& layers,
                                                      const Layers& near, const OutwardPlane& between, double gap,
                                                      std::set<int>& seen, EntityChangesForUpdate& changes) const {
  const Level& level = levels_[number];
  Interaction& interaction = *update_.GetInteraction();
  const double thickness =
      KYMUtils::AskPlateThickness(BaseOf(interaction).GetInterfaceVersion(), corner_.GetBasePlates()[0]);
  // The old thickness is kept beside the new one, since the places where the ends belonged before
  // the edit are worked out with it.
  double newThickness = thickness;
  BaseOf(interaction).GetOperationsManager()->IsEntityBeingChangedInThickness(body_.tag(), newThickness);
  // A plate that lies across the corner's normal ends where the level below does.
  const bool isMixed = layers.isParallel[0] != layers.isParallel[1];
  auto ends = FindEnds(level, layers, near, isMixed && previous_ ? *previous_ : between, gap, newThickness);
  if (!ends) return QOR::ResultTypeCornerInvalid;

  // Whoever has dragged an end, or has set another gap, gets the corner's own measures by editing the corner.
  const bool isMeasured = corner_.GetTraits().gap == CornerTraits::Gap::Measured;
  // Only a corner with a given gap that is not being edited itself keeps such a distance, and only
  // on levels whose plates are not mixed.
  const bool keepsAside = !isEdited_ && !isMixed && !isMeasured;
  if (keepsAside) {
    const EntityChangesForUpdate none;
    const Layers nearBefore = {ReadOutwardPlane(layers.faces[0].first), ReadOutwardPlane(layers.faces[1].first)};
    // Repeats the computation on the state before the edit, with the old axes, layers and
    // thickness and no changes. What the present ends differ from this is what is carried over.
    const auto betweenBefore = FindPlaneBetween(number, &Level::before, nearBefore, none);
    const auto belonged =
        betweenBefore ? FindEnds(level, layers, nearBefore, *betweenBefore, gap, thickness) : std::nullopt;
    if (belonged) KeepEndsAside(level.faces, *belonged, *ends);
  }
  const double halfAngle = AngleBetweenDirs(near[0].normal, near[1].normal) / 2;
  // True when the half angle has crossed 45 degrees, such as from 40 to 50. The second side is
  // then measured from another place, so a face already seen that is bound elsewhere cannot be
  // moved again.
  const bool hasTurned = IsOverlapping(layers) && !IsZeroAngular(halfAngle) && halfAngle_ &&
                         IsAngleBelowQuarterPi(halfAngle) != IsAngleBelowQuarterPi(*halfAngle_);
  const bool isPlaced = ApplyCornerThicknessFacePlanes(level.faces, *ends, body_, hasTurned, seen, changes);
  return isPlaced ? QOR::ResultTypeSuccess : QOR::ResultTypeCornerTurned;
}

}  // namespace VOVERAD019
