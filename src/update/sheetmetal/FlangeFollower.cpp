/*
 * Carries what the solver has found for a contour flange over to the faces, edges and vertices
 * that have to follow it. FollowSolve sets the order: faces of the star come first, then heal
 * faces, which copy the moves of faces that have changed, then the corners, whose helper also
 * tells which bends to position anew. The stages share one set of changes for the flange's body,
 * and the faces already seen, so that later ones do not move a face again. New curves and points
 * of bends are kept apart from these, in maps by edge and by vertex.
 */
#include "update/sheetmetal/FlangeFollower.h"

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/PlateConstruction.h"
#include "solver/Solver.h"
#include "solver/dimsys/Transitions.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/ContourFlangeStar.h"
#include "solver/sheetmetal/Plate.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

using Positioner = ContourFlangeBendPositioner;

Positioner::Plane operator*(const Xform& move, const Positioner::Plane& plane) {
  return {move * plane.position, move * plane.normal};
}

// Null for a node that has not moved.
std::optional<Transition> AskChange(GNode* node) {
  Transition change;
  // A null node counts as unmoved too, so callers can pass on the result of a lookup untested.
  if (!node || !node->GetQuaSenChange(change) || change.kind == Transition::NoChange) return std::nullopt;
  return change;
}

// The state after the solve is not read but computed from the one before and the transition of the
// node. Without a plane, the result stays as constructed.
Positioner::Change<Positioner::Plane> MeasurePlane(GeometryBase* plane) {
  Positioner::Change<Positioner::Plane> measured;
  if (!plane) return measured;
  plane->GetLocation(measured.before.position, true);
  plane->GetNormal(measured.before.normal, true);
  const auto change = AskChange(plane);
  measured.after = change ? Xform(change->matrix) * measured.before : measured.before;
  return measured;
}

Positioner::Change<Positioner::Cylinder> MeasureCylinder(GeometryBase* cylinder) {
  Positioner::Change<Positioner::Cylinder> measured;
  if (!cylinder) return measured;
  Positioner::Cylinder& before = measured.before;
  cylinder->GetRadius(before.radius);
  cylinder->GetLocation(before.position, true);
  cylinder->GetAxis(before.axis, true);
  // Holds for a cylinder that has not moved, and is overwritten below for one that has.
  measured.after = before;
  if (const auto change = AskChange(cylinder)) {
    const Xform move(change->matrix);
    // The radius changes separately from the transform: 3 with a change of 0.5 becomes 3.5.
    measured.after = {move * before.position, move * before.axis, before.radius + change->radiusChange};
  }
  return measured;
}

}  // namespace

FlangeFollower::FlangeFollower(const Surroundings& surroundings, ContourFlange& flange, SolvedChanges& changes)
    : around_(surroundings), flange_(flange), changes_(changes), body_(flange.GetBody()) {}

void FlangeFollower::FollowSolve() {
  if (changes_.IsInWholeBody(body_)) return;
  // Has to come before the test for changes below, as a face of the star may be the first one of
  // this body to change.
  MoveFacesOfStar();
  bool hasHealPlanes = false;
  const HealPlaneMoves moves = FindHealPlaneMoves(hasHealPlanes);
  // With no changes and no heal planes in the solver, only corners at an edited plate are left to
  // do. They are collected in a container of their own, which MoveCorners then puts in place of
  // the body's changes.
  if (!changes_.entities.BodyHasChanges(body_) && !hasHealPlanes) {
    if (!HasEditedPlate()) return;
    EntityChangesForUpdate ofCorners;
    MoveCorners(moves, ofCorners);
    return;
  }
  const auto edit = around_.records.flangeEditTypes.find(&flange_);
  // A flange without a recorded edit is treated like one with the type for none, and so its
  // columns follow the first one.
  const auto type = edit == around_.records.flangeEditTypes.end() ? QOR::ContourFlangeEditTypeNone : edit->second;
  if (type == QOR::ContourFlangeEditTypeColumn || type == QOR::ContourFlangeEditTypeAllColumns) {
    MoveHealFacesWithPlates();
  } else {
    MoveHealFacesLikeFirstColumn();
  }
  const bool isAlone = BaseOf(around_.interaction).GetContourFlanges().size() == 1;
  // Corners are left out only when both hold: the edit is one of equal radii, and there is no
  // other flange. Bends are then left out too, because MoveCorners is what positions them.
  if (type != QOR::ContourFlangeEditTypeEqualRadii || !isAlone) MoveCorners(moves, changes_.entities);
}

// Negative rows mean the base plate, which is found through the base face of the column. The
// result is 0 when the column has no such face.
int FlangeFollower::GetPlate(int column, int row) const {
  if (row >= 0) return flange_.GetPlate(column, row);
  const Reference* const base = flange_.GetBaseFaceReferenceForColumn(column);
  return base ? BaseOf(around_.interaction).Model()->FaceGetPlate(base->GetEntityTag()) : 0;
}

// Of one plate: those at one bend, or all.
std::vector<int> FlangeFollower::GetHealFaces(int column, int row, std::optional<int> bendRow) const {
  std::vector<int> faces;
  const auto found = around_.healFaces.find(GetPlate(column, row));
  if (found == around_.healFaces.end()) return faces;
  for (const auto& [face, position] : found->second) {
    // The plate alone does not decide: each face is recorded with a flange and a column, and both
    // have to match.
    const bool isHere = position.flange == &flange_ && position.column == column;
    if (isHere && (!bendRow || position.row == *bendRow)) faces.push_back(face);
  }
  return faces;
}

// Null when no change is recorded, which differs from a change that leaves the face in place:
// MovedNearFace asks the solver only in the first case.
std::optional<Xform> FlangeFollower::GetMoveOf(int face) const {
  GeometryChangeForUpdate change;
  if (!changes_.entities.EntityHasAChange(body_, face, &change)) return std::nullopt;
  return Xform(change.GetTransform());
}

void FlangeFollower::Move(int face, const Xform& move) {
  GeometryChangeForUpdate change;
  change.SetChange(GeometryChangeForUpdate::Moved);
  change.SetTransform(move);
  changes_.entities.AddOrUpdateEntityChange(body_, face, change);
}

// What is on top of a column follows its row, whatever else has moved it.
void FlangeFollower::MoveFacesOfStar() {
  const ContourFlangeStar* const star = around_.solver.Sheetmetal().GetContourFlangeStar(&flange_);
  if (!star) return;
  for (const auto& [face, transform, isOnTop] : star->DeterminePostSolveFacesToTransform()) {
    // Inserting comes first, so that faces on top are marked as seen as well. The other way round,
    // they would be moved here without a mark, and a later stage could move them again.
    if (changes_.seen.insert(face).second || isOnTop) Move(face, transform);
  }
}

// Heal faces.

GNode* FlangeFollower::FindHealPlane(int plate, int joint) const {
  const PlateConstruction* const construction = BaseOf(around_.interaction).FindPlateConstruction(plate);
  Reference* const plane = construction ? construction->GetHealPlane(joint) : nullptr;
  return plane ? around_.solver.FindGeometry(plane, false) : nullptr;
}

// For each row of the first column: whether the heal plane towards the plate before it has moved,
// and whether the one towards the plate after it has. The flag is only ever raised here, for a
// plane that is in the solver whether it moved or not, so the caller must start with false.
FlangeFollower::HealPlaneMoves FlangeFollower::FindHealPlaneMoves(bool& isInSolver) const {
  const QOR::Version version = BaseOf(around_.interaction).GetInterfaceVersion();
  const int rows = flange_.GetNumRows();
  HealPlaneMoves moves;
  const auto isMoved = [&](int plate, int neighbour) {
    const int joint = KYMUtils::GetJointConnectingPlates(version, plate, neighbour);
    GNode* const plane = joint ? FindHealPlane(plate, joint) : nullptr;
    isInSolver = isInSolver || plane;
    return AskChange(plane).has_value();
  };
  for (int row = 0; row < rows; ++row) {
    const int plate = GetPlate(0, row);
    // Row 0 looks back to the base plate, which GetPlate returns for row -1. The last row has no
    // plate after it and gets false.
    moves[row] = {isMoved(plate, GetPlate(0, row - 1)), row + 1 < rows && isMoved(plate, GetPlate(0, row + 1))};
  }
  return moves;
}

void FlangeFollower::MoveHealFacesLikeFirstColumn() {
  // Where each column lies as seen from the first. The entry of the first stays empty, and so does
  // that of a column whose transform cannot be calculated; such columns are skipped.
  std::vector<std::optional<Xform>> places(flange_.GetColumnCount());
  for (std::size_t column = 1; column < places.size(); ++column) {
    Xform place;
    if (flange_.CalculateColumnXform(static_cast<int>(column), place)) places[column] = place;
  }
  const int rows = flange_.GetNumRows();
  for (int row = -1; row < rows; ++row) {
    // Bend n lies between the plates of rows n - 1 and n, so a plate can have heal faces at two
    // bends: that of row 1 at bends 1 and 2, the base plate at bend 0.
    for (const int bendRow : {row, row + 1}) {
      const std::vector<int> masters = GetHealFaces(0, row, bendRow);
      // The first heal face at this bend speaks for the others there. If it has no change, the
      // other columns are left as they are.
      const auto move = masters.empty() ? std::nullopt : GetMoveOf(masters.front());
      for (std::size_t column = 1; move && column < places.size(); ++column) {
        if (!places[column]) continue;
        // Back to the first column, moved as there, and out to the own place again. For a column
        // turned by 90 degrees about z, a move of the first by (1, 0, 0) becomes one by (0, 1, 0).
        const Xform columnMove(*places[column], Xform(*move, places[column]->Inverse()));
        for (const int face : GetHealFaces(static_cast<int>(column), row, bendRow)) {
          if (changes_.seen.insert(face).second) Move(face, columnMove);
        }
      }
    }
  }
}

// The base plate's go with the first row.
void FlangeFollower::MoveHealFacesWithPlates() {
  const QOR::Version version = BaseOf(around_.interaction).GetInterfaceVersion();
  const int columns = flange_.GetColumnCount(), rows = flange_.GetNumRows();
  for (int column = 0; column < columns; ++column) {
    for (int row = -1; row < rows; ++row) {
      // Row -1 is raised to 0 here but not below: the heal faces of the base plate take the move
      // of the column's first plate. One layer face stands for the whole plate.
      const std::vector<int> layers = KYMUtils::AskPlateLayerFaces(version, GetPlate(column, std::max(row, 0)));
      const auto move = layers.empty() ? std::nullopt : GetMoveOf(layers.front());
      if (!move) continue;
      for (const int face : GetHealFaces(column, row, {})) {
        if (changes_.seen.insert(face).second) Move(face, *move);
      }
    }
  }
}

// Corners.

bool FlangeFollower::HasEditedPlate() const {
  // A plate may be recorded at several positions; one on this flange is enough.
  return std::ranges::any_of(around_.editedPlates, [this](int plate) {
    const auto found = around_.records.flangePlatePositions.find(plate);
    if (found == around_.records.flangePlatePositions.end()) return false;
    return std::ranges::find(found->second, &flange_, &FlangePosition::flange) != found->second.end();
  });
}

void FlangeFollower::MoveCorners(const HealPlaneMoves& moves, EntityChangesForUpdate& changes) {
  ContourFlangeCornerUpdateHelper helper(around_.update, flange_, around_.editedCorners, around_.editedPlates, moves);
  helper.DetermineThicknessFaceTransforms(changes_.seen, changes);
  // Changes collected separately have to be stored before bends are positioned, since the near
  // faces are found and moved by what is in the shared ones.
  if (&changes != &changes_.entities) changes_.entities.ReplaceAllChangesForBody(changes, body_);
  if (helper.GetBendPositions().empty()) return;
  const auto nearFaces = FindNearFaces();
  for (const auto& [column, row] : helper.GetBendPositions()) {
    PositionBend(column, row, nearFaces, helper.GetGapSizes());
  }
}

// By row of the first column.
std::vector<Positioner::Change<int>> FlangeFollower::FindNearFaces() const {
  std::vector<Positioner::Change<int>> faces;
  for (int row = 0; row < flange_.GetNumRows(); ++row)
    faces.push_back({FindNearFace(row, false), FindNearFace(row, true)});
  return faces;
}

// Asks the same question for two states: without changes and moves, or with the current changes
// and the move of the row's face in the first column. The answers may be different faces, so both
// are kept.
int FlangeFollower::FindNearFace(int row, bool isAfter) const {
  const EntityChangesForUpdate none;
  const EntityChangesForUpdate& changes = isAfter ? changes_.entities : none;
  const auto move = isAfter ? GetMoveOf(flange_.GetColumnReferences(0)[row]->GetEntityTag()) : std::nullopt;
  return around_.update
      .DetermineRowPlateLayerForCornerGapMeasurement({&flange_, 0, row}, move.value_or(Xform()), changes)
      .first;
}

// Towards the column before and the one after it. A face of the bend's plates has the corner; the plate on the corner's
// other side tells the column.
std::array<Corner*, 2> FlangeFollower::FindCornersOfBend(int column, int row, int bend) const {
  const SheetMetalRecords& records = around_.records;
  const int columns = flange_.GetColumnCount();
  const bool isOpen = flange_.GetIsOpen();
  // On a closed flange the columns wrap around: of four, column 0 lies between 3 and 1. On an open
  // one, the outermost columns get -1 or the column count, which no column has, so that end keeps
  // a null corner.
  const int neighbours[] = {isOpen ? column - 1 : (column + columns - 1) % columns,
                            isOpen ? column + 1 : (column + 1) % columns};
  const int plates[] = {GetPlate(column, row - 1), GetPlate(column, row)};
  std::array<Corner*, 2> corners{};
  std::vector<int> unders;
  KYMUtils::AskFeatureUnders(bend, *BaseOf(around_.interaction).GetFeatureMultipleBodyParameters(bend), unders);
  for (const int under : unders) {
    const auto label = records.faceCornerLabels.find(under);
    if (label == records.faceCornerLabels.end()) continue;
    const auto& [corner, side] = label->second;
    const bool isOnBend = std::ranges::count(plates, BaseOf(around_.interaction).Model()->FaceGetPlate(under)) > 0;
    // The faces of a corner are recorded by corner and signed side, so the negated side leads to
    // the face across the gap.
    const auto opposite = records.cornerLabelFaces.find({corner, -side});
    const bool isKnown = std::ranges::count(corners, corner) > 0;
    // Several faces may lead to the same corner; once it has its place, the others add nothing.
    if (isKnown || !isOnBend || opposite == records.cornerLabelFaces.end() || opposite->second.empty()) continue;
    const auto positions =
        records.flangePlatePositions.find(BaseOf(around_.interaction).Model()->FaceGetPlate(opposite->second.front()));
    if (positions == records.flangePlatePositions.end()) continue;
    for (const FlangePosition& position : positions->second) {
      for (int end = 0; end < 2; ++end) {
        if (position.flange == &flange_ && position.column == neighbours[end]) corners[end] = corner;
      }
    }
  }
  return corners;
}

// Bends.

// On an open flange, bends stay as they are while that of the first column stands.
bool FlangeFollower::MustPositionBend(int bend, int masterBend) const {
  const auto countCopies = [](int feature) {
    return std::ranges::count_if(GetEditedEntities(feature), [](int copy) { return BXUtils().EntityIsValid(copy); });
  };
  // Copies that are no longer valid do not count. On an open flange, a bend with one valid copy
  // stays if the first column's bend has one as well, and is positioned if that has none. On a
  // closed flange, the first column's bend does not matter.
  return countCopies(bend) > 0 && (countCopies(masterBend) != 1 || !flange_.GetIsOpen());
}

void FlangeFollower::PositionBend(int column, int row, const std::vector<Positioner::Change<int>>& nearFaces,
                                  const std::map<Corner*, double>& gapSizes) {
  const auto bends = around_.records.flangeRowBends.find({&flange_, row});
  if (bends == around_.records.flangeRowBends.end()) return;
  const auto bend = bends->second.find(column), masterBend = bends->second.find(0);
  if (bend == bends->second.end() || masterBend == bends->second.end()) return;
  if (!MustPositionBend(bend->second, masterBend->second)) return;
  // The bend of a row joins its plate to that of the row before, which for row 0 is the base
  // plate. The joint is looked up in the first column whichever column is positioned, as its bend
  // is the one measured.
  const int joint = KYMUtils::GetJointConnectingPlates(BaseOf(around_.interaction).GetInterfaceVersion(),
                                                       GetPlate(0, row - 1), GetPlate(0, row));
  const Connector* const connector = around_.solver.Sheetmetal().FindConnector(joint);
  if (!connector) return;

  std::array<double, 2> gaps{};  // none unless there are corners on both sides
  const auto corners = FindCornersOfBend(column, row, bend->second);
  for (int end = 0; end < 2 && corners[0] && corners[1]; ++end) {
    const auto gap = gapSizes.find(corners[end]);
    // A size that the corner helper has worked out goes before the corner's own.
    gaps[end] = gap == gapSizes.end() ? corners[end]->GetGapSize() : gap->second;
  }
  Positioner positioner(flange_, column, row, bend->second, MeasureMasterBend(*connector, row, nearFaces), gaps);
  // Up to here things were only measured, so a failure leaves the bend without any change from
  // this method.
  if (!positioner.DetermineReplacementTopols()) return;
  BXUtils kernel;
  // Divided ends may become whole: then both parts get the geometry of one.
  std::map<int, std::pair<int, bool>> taken;
  // Detaches the geometry from an entity of the tool on the first request and remembers it with
  // its sense. Further requests have to be answered from the map, as the entity has no geometry
  // left to give.
  const auto take = [&](int entity) {
    const auto [known, isNew] = taken.try_emplace(entity);
    auto& [geometry, sense] = known->second;
    if (isNew) {
      geometry = kernel.TopolGetOrientedGeometry(entity, sense);
      kernel.TopolDetachGeometry(entity);
    }
    return known->second;
  };
  for (const auto& [face, replacement] : positioner.GetReplacementFaces()) ReplaceFace(face, replacement, take);
  for (const auto& [edge, replacement] : positioner.GetReplacementEdgesAndReversals()) {
    const auto [curve, sense] = take(replacement.first);
    // True when the sense and the positioner's flag agree, be both true or both false.
    edgeCurves_[edge] = {curve, sense == replacement.second};
  }
  for (const auto& [vertex, replacement] : positioner.GetReplacementVertices()) {
    // A vertex needs just a position, so nothing is detached for it.
    vertexPositions_[vertex] = BXUtils().VertexGetPosition(replacement);
  }
}

// Collects how the first column's bend was and how it is after the solve, as the pattern for the
// bends of other columns. Side 0 is the plate of the row before, side 1 that of the row itself.
Positioner::MasterColumnBendData FlangeFollower::MeasureMasterBend(
    const Connector& connector, int row, const std::vector<Positioner::Change<int>>& nearFaces) const {
  Positioner::MasterColumnBendData data{.connector = &connector};
  for (int side = 0; side < 2; ++side) {
    const int plateRow = row - 1 + side, plate = GetPlate(0, plateRow);
    const PlateConstruction* const construction = BaseOf(around_.interaction).FindPlateConstruction(plate);
    Reference* const plane = construction ? construction->GetHealPlane(connector.GetConnectorTag()) : nullptr;
    if (plane) data.healPlanes[side] = MeasurePlane(around_.solver.FindGeometry(plane, false));
    // The near faces begin with row 0. The base plate, at row -1, has no entry, and using its row
    // as an index would read outside the list; only its heal plane is measured.
    if (plateRow < 0) continue;
    const auto& [before, after] = nearFaces[plateRow];
    data.nearFaces[side] = {ReadOutwardPlane(before), MovedNearFace(after, plate)};
  }
  data.cylinders = {MeasureCylinder(connector.GetInnerCylinderGeometry()),
                    MeasureCylinder(connector.GetOuterCylinderGeometry())};
  return data;
}

// A face without a change of its own goes with its node in the solver, or with its plate.
Positioner::Plane FlangeFollower::MovedNearFace(int face, int plate) const {
  // The plane comes from the model as it is now, so the move still has to be applied to it. A face
  // with a node of its own is settled by that node, even if it has not moved; the plate is asked
  // only when there is no such node.
  const Plane plane = ReadOutwardPlane(face);
  if (const auto move = GetMoveOf(face)) return *move * plane;
  GNode* node = around_.solver.FindGeometry(RefDefPair{face, nullptr}, false);
  const Plate* const solved = around_.solver.Sheetmetal().FindPlate(plate);
  if (!node && solved) node = solved->GetSet();
  const auto change = AskChange(node);
  return change ? Xform(change->matrix) * plane : plane;
}

// A cylinder only gets the new radius. Other geometry leaves the tool body, which goes with the positioner.
void FlangeFollower::ReplaceFace(int face, int replacement,
                                 const std::function<std::pair<int, bool>(int)>& takeGeometry) {
  using Replacement = GeometryChangeForUpdate::Replacement;
  BXUtils kernel;
  GeometryChangeForUpdate change;
  change.SetChange(GeometryChangeForUpdate::Moved);
  // The face in the model decides, not its replacement. No transform is set in either case: the
  // radius or the surface carries the change.
  if (kernel.FaceIsCylindrical(face)) {
    change.SetRadius(kernel.EntityGetRadius(replacement));
    change.SetReplacement({.kind = Replacement::Kind::Blend, .isMergedInto = true});
  } else {
    const auto [surface, sense] = takeGeometry(replacement);
    change.SetReplacement(
        {.kind = Replacement::Kind::Surface, .surface = surface, .isSameSense = sense, .isMergedInto = true});
  }
  changes_.entities.AddOrUpdateEntityChange(body_, face, change);
}

}  // namespace VOVERAD019
