/*
 * Carries an edit from one plate or thickness face to the contour flange plates that go with it,
 * and answers which plates stay, which only follow and how rigid faces on top are. The edit type
 * that the manager holds for a flange picks the path: edits of one column or of all columns gather
 * rigid groups of plates, while type None stands for an edit of rows and works through positions
 * of column and row. Both paths feed the solver, the plate processing and the behaviour graph.
 * Sets of what is done keep repeated calls from adding it twice, so edit types have to be settled
 * before the first call.
 */
#include "configure/algorithm2/ConnectedFlanges.h"

#include <algorithm>
#include <ranges>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/purity/PurityManager.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {

// Plates.

std::set<int> ConnectedFlanges::AddConnectedRigidContourFlangePlates(int plate) {
  // Empty both when no flange moves the plate as part of a group and when an earlier call has
  // already taken it in, so an empty result does not mean that nothing moves the plate.
  std::set<int> together;
  const auto add = [&](ContourFlange* flange, const RigidPlates& rigid) {
    if (rigid.plates.empty()) return;
    ProcessRigidContourFlangePlates(*flange, rigid);
    // The whole group is marked, so that a later call for another plate of it does not send the
    // same group again.
    for (const int each : rigid.plates) processedPlates_.insert({flange, each});
    together.insert(rigid.plates.begin(), rigid.plates.end());
  };
  if (const std::vector<FlangePosition>* const positions = manager_.GetContourFlangePlatePositionsOfPlate(plate)) {
    for (const auto& [flange, column, row] : *positions) {
      // The key has no column and is set before the group is known: a flange is asked once about a
      // plate, even if it yields nothing.
      if (!processedPlates_.insert({flange, plate}).second) continue;
      add(flange, GetRigidContourFlangePlatesFromColumnPlate(*flange, column));
    }
  }
  // A plate can be part of one flange and carry columns of another, so both maps are searched.
  // They share the set above, and a flange already asked about this plate is skipped.
  const auto bases = manager_.GetBasePlateForColumnsMap().find(plate);
  if (bases == manager_.GetBasePlateForColumnsMap().end()) return together;
  for (const auto& [flange, column] : bases->second) {
    if (!processedPlates_.insert({flange, plate}).second) continue;
    add(flange, GetRigidContourFlangePlatesFromColumnBasePlate(plate, *flange, column));
  }
  return together;
}

namespace {

std::vector<int> GetColumnPlates(const ContourFlange& flange, int column) {
  std::vector<int> plates;
  for (int row = 0; row < flange.GetNumRows(); ++row) plates.push_back(flange.GetPlate(column, row));
  return plates;
}

std::vector<int> GetAllPlates(const ContourFlange& flange) {
  std::vector<int> plates;
  for (int column = 0; column < flange.GetColumnCount(); ++column) {
    const std::vector<int> own = GetColumnPlates(flange, column);
    plates.insert(plates.end(), own.begin(), own.end());
    // A shared base plate is added once, with column 0, and separate ones with each column. Three
    // columns of two rows give 6 plates plus 1 shared base plate, or plus 3 separate ones.
    if (column == 0 || !flange.IsSingleBasePlateContourFlange()) plates.push_back(flange.GetColumnBasePlate(column));
  }
  return plates;
}

}  // namespace

ConnectedFlanges::RigidPlates ConnectedFlanges::GetRigidContourFlangePlatesFromColumnPlate(ContourFlange& flange,
                                                                                           int column) const {
  const QOR::ContourFlangeEditType type = manager_.GetContourFlangeEditType(&flange);
  // The column stays at its default of -1 here, which is how ProcessRigidContourFlangePlates
  // recognises a whole flange.
  if (type == QOR::ContourFlangeEditTypeAllColumns) return {GetAllPlates(flange)};
  if (type != QOR::ContourFlangeEditTypeColumn) return {};
  RigidPlates rigid = {GetColumnPlates(flange, column), column};
  // A base plate of its own moves with the column. A shared one also carries the other columns and
  // is left out, so the group is the column alone.
  if (!flange.IsSingleBasePlateContourFlange()) rigid.plates.push_back(flange.GetColumnBasePlate(column));
  return rigid;
}

// On a single base plate the columns move by themselves.
ConnectedFlanges::RigidPlates ConnectedFlanges::GetRigidContourFlangePlatesFromColumnBasePlate(int basePlate,
                                                                                               ContourFlange& flange,
                                                                                               int column) const {
  const QOR::ContourFlangeEditType type = manager_.GetContourFlangeEditType(&flange);
  if (type == QOR::ContourFlangeEditTypeAllColumns) return {GetAllPlates(flange)};
  // Where the lookup from a column plate still returns the column without its shared base plate,
  // this one returns nothing: the plate asked about is that base plate, and it does not move with
  // the column.
  if (type != QOR::ContourFlangeEditTypeColumn || flange.IsSingleBasePlateContourFlange()) return {};
  RigidPlates rigid = {GetColumnPlates(flange, column), column};
  rigid.plates.push_back(basePlate);
  return rigid;
}

void ConnectedFlanges::ProcessRigidContourFlangePlates(ContourFlange& flange, const RigidPlates& rigid) {
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ContourFlangeRigidPlates,
                                 .object = &flange,
                                 .entities = rigid.plates,
                                 .column = rigid.column});
  for (const int plate : rigid.plates) manager_.SheetMetal().ProcessPlateData(plate);
  // Column 0 is a real column, so the test has to be for a negative number and not for zero.
  if (rigid.column >= 0) {
    manager_.GetBehaviourGraph().AddContourFlangeColumn(flange, rigid.column);
  } else {
    manager_.GetBehaviourGraph().AddContourFlange(flange);
  }
}

void ConnectedFlanges::AddPositionsOfThicknessFace(int thicknessFace) {
  const std::vector<FlangePosition>* const positions = manager_.GetContourFlangeStructure(thicknessFace);
  if (!positions) return;
  for (const FlangePosition& position : *positions) {
    // A face can lie at positions of several flanges with different edit types, so the type is
    // checked for each position and not once for the face.
    if (manager_.GetContourFlangeEditType(position.flange) == QOR::ContourFlangeEditTypeNone) {
      ProcessContourFlangePlatePosition(position);
    }
  }
}

// The first column stands for its whole row: the solver gets all of it that does not simply follow.
bool ConnectedFlanges::ProcessContourFlangePlatePosition(const FlangePosition& position) {
  const auto& [flange, column, row] = position;
  auto& processed = processedPositions_[flange];
  // A position met before counts as recorded, so callers cannot tell a repeat from a new success.
  if (!processed.insert({column, row}).second) return true;
  const int rows = flange->GetNumRows();
  const auto processPlate = [&](int ofColumn, int ofRow) {
    manager_.SheetMetal().ProcessPlateData(flange->GetPlate(ofColumn, ofRow));
  };

  bool isRecorded = true;
  if (column == 0) {
    for (int each = 0; each < flange->GetColumnCount(); ++each) {
      const FlangePosition other = {flange, each, row};
      // Column 0 is taken in any case, a later column only if its position is impure and not yet
      // processed. If of three columns only the last is impure in row 1, positions (0, 1) and (2,
      // 1) are recorded and column 1 is left to follow.
      const bool isTaken =
          each == 0 || (!processed.contains({each, row}) && manager_.Purity().IsContourFlangePositionImpure(other));
      if (!isTaken) continue;
      processed.insert({each, row});
      // The row of a position can lie past the last plate: with 4 rows, plates have rows 0 to 3,
      // and row 4 has none to process.
      if (row < rows) processPlate(each, row);
      isRecorded = isRecorded && RecordPosition(other);
    }
  } else {
    // A later column brings along the plate of column 0 in the same row, because that is the one
    // it follows. Past the last row there is no such plate; if this column has no faces on top
    // either, the last plate of column 0 is processed, row 3 of 4.
    const bool hasTop = !flange->GetTopRowThicknessFaceTagsForColumn(column).empty();
    if (row < rows) {
      processPlate(0, row);
      processPlate(column, row);
    } else if (!hasTop) {
      processPlate(0, rows - 1);
    }
    isRecorded = RecordPosition(position);
  }
  // The graph gets a row once for each flange, whichever of its columns is reached first.
  if (rowsInGraph_.insert({flange, row}).second) manager_.GetBehaviourGraph().AddContourFlangeRow(*flange, row);
  return isRecorded;
}

bool ConnectedFlanges::RecordPosition(const FlangePosition& position) {
  return manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ContourFlangePosition,
                                        .object = position.flange,
                                        .column = position.column,
                                        .row = position.row});
}

// While columns move, what they all stand on stays; while rows do, what each column stands on, unless their tops are
// fixed.
bool ConnectedFlanges::IsBasePlateOfFixedColumn(int plate) const {
  const auto bases = manager_.GetBasePlateForColumnsMap().find(plate);
  if (bases == manager_.GetBasePlateForColumnsMap().end()) return false;
  // One flange that holds the plate is enough, whatever the others standing on it do.
  return std::ranges::any_of(bases->second, [this](const auto& base) {
    const ContourFlange& flange = *base.first;
    const QOR::ContourFlangeEditType type = manager_.GetContourFlangeEditType(base.first);
    if (flange.IsSingleBasePlateContourFlange()) return type == QOR::ContourFlangeEditTypeColumn;
    return type == QOR::ContourFlangeEditTypeNone && !StandsOnMovingRow(flange) && !HasFixedTop(flange);
  });
}

// Its base plates are a row of another flange, which moves them alike.
bool ConnectedFlanges::StandsOnMovingRow(const ContourFlange& flange) const {
  // The base plate of column 0 is enough to find the candidates, since a row that carries the
  // whole flange has to contain it.
  const int first = flange.GetColumnBasePlate(0);
  const std::vector<FlangePosition>* const positions = manager_.GetContourFlangePlatePositionsOfPlate(first);
  return positions && std::ranges::any_of(*positions, [&](const FlangePosition& below) {
           if (manager_.GetContourFlangeEditType(below.flange) != QOR::ContourFlangeEditTypeNone) return false;
           std::vector<int> row;
           below.flange->GetRowForPlate(first, row);
           // Every column has to stand on that same row. If only two of three do, the row does not
           // move them alike and the flange does not count as carried.
           return std::ranges::all_of(std::views::iota(0, flange.GetColumnCount()),
                                      [&](int column) { return Contains(row, flange.GetColumnBasePlate(column)); });
         });
}

bool ConnectedFlanges::HasFixedTop(const ContourFlange& flange) const {
  const auto isFixed = [this](int entity) {
    return manager_.HasUnrelaxedRelationOfType(entity, QOR::RelationTypeFixed);
  };
  return std::ranges::any_of(std::views::iota(0, flange.GetColumnCount()), [&](int column) {
    return std::ranges::any_of(flange.GetTopRowThicknessFaceTagsForColumn(column), [&](int top) {
      // A fixed relation may hold the face itself or just an edge or vertex of it; either one
      // fixes the top. Relaxed relations do not count.
      return isFixed(top) || std::ranges::any_of(BXUtils().FaceGetEdgesAndVertices(top), isFixed);
    });
  });
}

bool ConnectedFlanges::DoesPlateFollowFirstColumn(int plate) const {
  const std::vector<FlangePosition>* const positions = manager_.GetContourFlangePlatePositionsOfPlate(plate);
  // Column 0 in any of its flanges makes the plate a leader, even if it is in a later column of
  // another. A plate without positions follows nothing, so the answer is false for it too.
  return positions && std::ranges::find(*positions, 0, &FlangePosition::column) == positions->end() &&
         !DoesContourFlangePlateHaveNonCFThicknessFaces(plate, *positions);
}

bool ConnectedFlanges::DoesContourFlangePlateHaveNonCFThicknessFaces(
    int plate, const std::vector<FlangePosition>& positions) const {
  std::vector<int> faces = KYMUtils::AskPlateBorderFaces(manager_.GetVersion(), plate);
  // Corner faces and the top faces of the plate's own columns are taken out. A single face left
  // over means that the plate has more to it than the flange explains, and it no longer counts as
  // a mere follower.
  std::erase_if(faces, [&](int face) {
    return manager_.GetFaceCornerLabels().contains(face) ||
           std::ranges::any_of(positions, [face](const FlangePosition& position) {
             return Contains(position.flange->GetTopRowThicknessFaceTagsForColumn(position.column), face);
           });
  });
  return !faces.empty();
}

// In an edit of rows only the first column is held by itself.
bool ConnectedFlanges::ShouldAddDNMToContourFlangePlatePosition(const FlangePosition& position) const {
  const auto& [flange, column, row] = position;
  if (column == 0) return true;
  if (manager_.GetContourFlangeEditType(flange) == QOR::ContourFlangeEditTypeNone) return false;
  if (flange->GetIsOpen() && column == flange->GetColumnCount() - 1) return true;
  const auto& bends = manager_.GetContourFlangeRowBends();
  const auto hasExceptionalUnder = [&](int ofRow) {
    const auto found = bends.find({flange, ofRow});
    if (found == bends.end()) return false;
    const auto bend = found->second.find(column);
    return bend != found->second.end() && manager_.DoesContourFlangeRowBendHaveExceptionalUnder(bend->second);
  };
  // Bend row r joins plate row r - 1 to plate row r, so a plate in row 2 has bend rows 2 and 3.
  // Without an entry for the lower one the answer is no, whatever the upper one holds.
  return bends.contains({flange, row}) && (hasExceptionalUnder(row) || hasExceptionalUnder(row + 1));
}

// Faces on top.

// Faces of several columns, and of flanges that meet, get one answer.
ThicknessFacesRigidity ConnectedFlanges::DetermineTopRowThicknessRigidity(std::vector<int>& faces, int plate) {
  const FlangeSet flanges = DetermineContourFlangesForTopRowThicknessRigidityDecision(faces);
  for (ContourFlange* const flange : flanges) {
    // An answer is stored for all flanges of a group at once, so finding it for one of them
    // settles the whole group.
    const auto known = topRowRigidity_.find(flange);
    if (known != topRowRigidity_.end()) return known->second;
  }
  if (flanges.empty()) return manager_.Purity().DetermineThicknessFacesRigidity(faces, plate);

  const auto isEdited = [&](std::initializer_list<QOR::ContourFlangeEditType> types) {
    return std::ranges::any_of(
        flanges, [&](ContourFlange* flange) { return Contains(types, manager_.GetContourFlangeEditType(flange)); });
  };
  ThicknessFacesRigidity rigidity = ThicknessFacesRigidity::Rigid;
  // Columns are tested before equal radii, so a group with both is rigid. Neither answer is
  // stored, as it follows from the edit types alone.
  if (isEdited({QOR::ContourFlangeEditTypeColumn, QOR::ContourFlangeEditTypeAllColumns})) return rigidity;
  if (isEdited({QOR::ContourFlangeEditTypeEqualRadii})) return ThicknessFacesRigidity::NotRigid;
  for (const ContourFlange* const flange : flanges) {
    for (int column = 0; column < flange->GetColumnCount() && rigidity != ThicknessFacesRigidity::NotRigid; ++column) {
      const ThicknessFacesRigidity ofColumn = DetermineContourFlangeColumnThicknessRigidity(*flange, column);
      // Leaves before anything is stored, so that a later call can ask again and get a decision.
      if (ofColumn == ThicknessFacesRigidity::Undecided) return ofColumn;
      // The group stays rigid only if each column is. NotRigid is final: the loop condition then
      // skips the remaining columns, also those of the flanges still to come.
      if (ofColumn != ThicknessFacesRigidity::Rigid) rigidity = ofColumn;
    }
  }
  for (ContourFlange* const flange : flanges) topRowRigidity_[flange] = rigidity;
  return rigidity;
}

ThicknessFacesRigidity ConnectedFlanges::DetermineContourFlangeColumnThicknessRigidity(const ContourFlange& flange,
                                                                                       int column) const {
  const std::vector<int> tops = flange.GetTopRowThicknessFaceTagsForColumn(column);
  // Rigid is the neutral value for the caller's loop: a column without faces on top leaves the
  // result of the others as it is.
  if (tops.empty()) return ThicknessFacesRigidity::Rigid;
  std::vector<int> faces = tops;
  for (const int top : tops) {
    const std::vector<int> offsets = KYMUtils::FindOffsetOrCoincidentFaces(manager_.GetVersion(), top, true, false);
    faces.insert(faces.end(), offsets.begin(), offsets.end());
  }
  // The top faces belong to the last plate of the column, so with 4 rows the question is put for
  // the plate in row 3.
  return manager_.Purity().DetermineThicknessFacesRigidity(faces, flange.GetPlate(column, flange.GetNumRows() - 1));
}

ConnectedFlanges::FlangeSet ConnectedFlanges::DetermineContourFlangesForTopRowThicknessRigidityDecision(
    const std::vector<int>& faces) const {
  FlangeSet flanges;
  if (BaseOf(interaction_).GetContourFlanges().empty()) return flanges;
  std::vector<int> reached = faces;
  // The list grows while it is walked, which is why it is indexed: an insertion may invalidate
  // iterators. It ends because a flange adds its top faces only when first met. A face of one
  // flange brings in the tops of all its columns, and if another flange shares one of these, its
  // tops follow.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const std::vector<FlangePosition>* const positions = manager_.GetContourFlangeStructure(reached[i]);
    if (!positions) continue;
    const std::vector<FlangePosition> found = *positions;
    for (const FlangePosition& position : found) {
      if (!flanges.insert(position.flange).second) continue;
      for (int column = 0; column < position.flange->GetColumnCount(); ++column) {
        const std::vector<int> tops = position.flange->GetTopRowThicknessFaceTagsForColumn(column);
        reached.insert(reached.end(), tops.begin(), tops.end());
      }
    }
  }
  return flanges;
}

}  // namespace VOVERAD019
