// How a drag, or a change of thickness, edits flanges: rows, some columns, or all of them.

#include <algorithm>
#include <array>

#include "common/Lists.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFlanges.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/ContourFlange.h"
#include "solver/Solver.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

// The first operation that is a drag decides.
void ConnectedFlanges::DetermineEdits() {
  // Operations are read in order until GetOperation returns null. A return inside the loop ends
  // the whole decision; when no case applies, the edit types stay as they are.
  const OperationsManager& operations = *manager_.GetOperationsManager();
  bool isThicknessChange = false;
  for (int i = 0; const Operation* const operation = operations.GetOperation(i); ++i) {
    DragContext context = {.operation = operation->GetType()};
    switch (context.operation) {
      case QOR::OperationTypeRelation:
        // A relation counts only as the very first operation, and then it outranks a drag that
        // follows. One further on in the list is passed over.
        if (i == 0) return DetermineContourFlangeEditTypes();
        break;
      case QOR::OperationTypeDragLinear:
      case QOR::OperationTypeDragPlanar:
      case QOR::OperationTypeDragRotate:
        // With nothing selected, or with a nonzero result of GetDirection, this drag is skipped
        // and the search goes on with the next operation.
        if (manager_.GetSelection().empty() || operation->GetDirection(context.direction)) break;
        return DetermineEditsOfDrag(context);
      case QOR::OperationTypeChangeSheetMetalThickness:
        // Only noted here, so that a drag further on in the list still takes precedence.
        isThicknessChange = true;
        break;
      default:
        break;
    }
  }
  if (isThicknessChange) SetContourFlangeEditTypesForChangeSheetMetalThickness();
}

void ConnectedFlanges::DetermineEditsOfDrag(DragContext& context) {
  // The order matters: the first step fills the context that the others read, the next two settle
  // the edit types, and the last looks these types up to choose the flanges that get columns to
  // fix.
  CalculateSelectedContourFlangeData(context);
  SetContourFlangeEditTypesForDrag(context);
  ApplyDragDirectionToIntersectingContourFlanges(context);
  SetContourFlangeBoundaryColumns(context.movedColumns);
}

// A column is moved with all its plates, or with what it stands on.
void ConnectedFlanges::CalculateSelectedContourFlangeData(DragContext& context) const {
  // Rows are kept as sets, so that several selected faces of one plate count once when they are
  // compared with GetNumRows below.
  std::map<OccurrenceLessThan::Key, std::set<int>, OccurrenceLessThan> rows;  // by column
  for (const RefDefPair& selected : manager_.GetSelection()) {
    std::vector<int> entities = interaction_.GetSourceEntities(selected.entity);
    entities.push_back(selected.entity);
    for (const int entity : entities) {
      if (!interaction_.Model()->FaceIsLayerFace(entity)) continue;
      const int plate = interaction_.Model()->FaceGetPlate(entity);
      if (const std::vector<FlangePosition>* const positions = manager_.GetContourFlangePlatePositionsOfPlate(plate)) {
        for (const auto& [flange, column, row] : *positions) rows[{flange, column}].insert(row);
      }
      const auto bases = manager_.GetBasePlateForColumnsMap().find(plate);
      if (bases == manager_.GetBasePlateForColumnsMap().end()) continue;
      for (const auto& [flange, column] : bases->second) {
        // A moving base plate of such a flange is noted for the flange and not for its columns.
        // Otherwise the base takes along just the columns that stand on it, whatever rows are
        // selected.
        if (flange->IsSingleBasePlateContourFlange()) {
          context.movedOnBasePlate.insert(flange);
        } else {
          context.movedColumns[flange].insert(column);
        }
      }
    }
  }
  for (const auto& [key, ofColumn] : rows) {
    auto* const flange = static_cast<ContourFlange*>(key.first);
    // A column counts only when each of its rows was met: of 3 rows, plates in rows 0 and 2 make
    // 2, so that column is left out.
    if (static_cast<int>(ofColumn.size()) == flange->GetNumRows()) context.movedColumns[flange].insert(key.second);
  }
}

void ConnectedFlanges::SetContourFlangeEditTypesForDrag(const DragContext& context) {
  for (ContourFlange* const flange : interaction_.GetContourFlanges()) {
    QOR::ContourFlangeEditType& type = manager_.GetContourFlangeEditTypes()[flange];
    // Starting from none drops the type of an earlier pass, and lets the step for intersecting
    // flanges recognise those that are still open.
    type = QOR::ContourFlangeEditTypeNone;
    if (IsWholeFlangeMoved(*flange, context)) {
      type = QOR::ContourFlangeEditTypeAllColumns;
    } else if (context.movedColumns.contains(flange) &&
               ShouldEditContourFlangeByColumns(context, *flange, context.direction)) {
      type = QOR::ContourFlangeEditTypeColumn;
    }
  }
}

// Along its normal the whole of a flange is dragged as its rows are.
bool ConnectedFlanges::IsWholeFlangeMoved(const ContourFlange& flange, const DragContext& context) const {
  // The cast serves the lookups alone, as the context is keyed by pointers to non-const flanges.
  // Nothing is changed through it.
  auto* const key = const_cast<ContourFlange*>(&flange);
  const auto moved = context.movedColumns.find(key);
  const bool areAllMoved =
      moved != context.movedColumns.end() && static_cast<int>(moved->second.size()) == flange.GetColumnCount();
  // On a moving base plate a turn takes the whole flange at once, while a linear or planar drag
  // does so only if every column was met too.
  if (context.movedOnBasePlate.contains(key)) return context.operation == QOR::OperationTypeDragRotate || areAllMoved;
  return areAllMoved && !flange.IsSingleBasePlateContourFlange() &&
         !(context.operation == QOR::OperationTypeDragLinear &&
           IsDirectionNormalToContourFlangePlane(flange, context.direction));
}

bool ConnectedFlanges::IsDirectionNormalToContourFlangePlane(const ContourFlange& flange, const Vec& direction) {
  // A zero vector gives no direction to build a Dir from, so it is answered first.
  if (direction.IsZero()) return false;
  Vec position;
  Dir normal;
  flange.CalculateContourFlangePlane(position, normal);
  return AreDirsParallel(Dir(direction), normal);
}

// The drag stays in the plane of the flange.
bool ConnectedFlanges::ShouldEditContourFlangeByColumns(const DragContext& context, const ContourFlange& flange,
                                                        const Vec& direction) {
  // Other drags need their direction along the normal, a linear one across it. With the normal (0,
  // 0, 1), a linear drag along (1, 0, 0) passes, but a turn with that direction fails and one with
  // (0, 0, 1) passes.
  if (context.operation != QOR::OperationTypeDragLinear) {
    return IsDirectionNormalToContourFlangePlane(flange, direction);
  }
  if (direction.IsZero()) return false;
  Vec position;
  Dir normal;
  flange.CalculateContourFlangePlane(position, normal);
  return AreDirsPerpendicular(Dir(direction), normal);
}

// Flanges that meet one whose columns move are edited alike, as the drag looks from where they meet.
void ConnectedFlanges::ApplyDragDirectionToIntersectingContourFlanges(const DragContext& context) {
  if (interaction_.GetContourFlanges().size() < 2) return;
  for (const auto& [flange, columns] : context.movedColumns) {
    const auto [first, last] = manager_.GetIntersectingContourFlanges(*flange);
    const std::pair<ContourFlange*, int> others[] = {{first.first, 0}, {last.first, flange->GetColumnCount() - 1}};
    for (const auto& [other, column] : others) {
      if (!other || context.movedColumns.contains(other)) continue;
      QOR::ContourFlangeEditType& type = manager_.GetContourFlangeEditTypes()[other];
      // The drag is taken as it acts on the lowest moved column and turned to the column where the
      // other flange is met. The set has a first element, since an entry of movedColumns is made
      // only by inserting a column.
      const Vec there = TurnBetweenColumns(*flange, *columns.begin(), column, context.direction);
      // Only a flange still at none is raised; one that moves as a whole keeps its type.
      if (type == QOR::ContourFlangeEditTypeNone && ShouldEditContourFlangeByColumns(context, *other, there)) {
        type = QOR::ContourFlangeEditTypeColumn;
      }
    }
  }
}

Vec ConnectedFlanges::TurnBetweenColumns(const ContourFlange& flange, int from, int to, const Vec& direction) {
  Xform place, target;  // of the first column
  if (from != 0) flange.CalculateColumnXform(from, place);
  if (to != 0) flange.CalculateColumnXform(to, target);
  // The direction goes back to the frame of the first column and from there to the target. If
  // column 2 is turned 90 degrees about z, (0, 1, 0) at column 2 becomes (1, 0, 0) at column 0.
  return target.rotation * (place.rotation.GetInverse() * direction);
}

void ConnectedFlanges::SetContourFlangeEditTypesForChangeSheetMetalThickness() {
  std::set<QORBody> bodies;
  manager_.GetOperationsManager()->GetBodies(bodies);
  for (ContourFlange* const flange : interaction_.GetContourFlanges()) {
    QOR::ContourFlangeEditType& type = manager_.GetContourFlangeEditTypes()[flange];
    type = QOR::ContourFlangeEditTypeNone;
    if (!bodies.contains(flange->GetBody())) continue;
    type = QOR::ContourFlangeEditTypeEqualRadii;
    for (int column = 0; column < flange->GetColumnCount(); ++column) {
      // The thickness faces of the top row are held in every column of a flange whose body
      // changes; flanges of other bodies stay at none.
      manager_.GetSolver()->AddEntitiesToFix(flange->GetTopRowThicknessFaceTagsForColumn(column));
    }
  }
}

// The columns beside those that move stay.

void ConnectedFlanges::SetContourFlangeBoundaryColumns(const ColumnsByFlange& moved) {
  // Serves only to tell which neighbours move anyway. Columns are fixed just in the flanges of the
  // argument.
  ColumnsByFlange reached = moved;
  if (interaction_.GetContourFlanges().size() > 1) SpreadOverSharedPlates(reached);
  for (const auto& [flange, columns] : moved) {
    if (manager_.GetContourFlangeEditType(flange) != QOR::ContourFlangeEditTypeColumn) continue;
    const int last = flange->GetColumnCount() - 1;
    const bool isOpen = flange->GetIsOpen();
    Columns beside;
    for (const int column : columns) {
      // Minus one stands for no neighbour, and a closed flange wraps round. With 4 columns, column
      // 0 has 3 and 1 beside it when closed, but only 1 when open.
      const int before = column > 0 ? column - 1 : isOpen ? -1 : last;
      const int after = column < last ? column + 1 : isOpen ? -1 : 0;
      for (const int neighbour : {before, after}) {
        // Neighbours that move themselves are left out: if 1 and 2 of 5 columns move, 0 and 3 are
        // fixed.
        if (neighbour >= 0 && !reached[flange].contains(neighbour)) beside.insert(neighbour);
      }
    }
    manager_.GetSolver()->Sheetmetal().SetContourFlangeColumnsToFix(flange, beside);
  }
}

// A plate can stand in one flange and carry a column of another.
void ConnectedFlanges::SpreadOverSharedPlates(ColumnsByFlange& columns) const {
  std::vector<std::pair<ContourFlange*, int>> reached;
  for (const auto& [flange, ofFlange] : columns) {
    for (const int column : ofFlange) reached.emplace_back(flange, column);
  }
  const auto add = [&](ContourFlange* flange, int column) {
    const bool isEdited = manager_.GetContourFlangeEditType(flange) == QOR::ContourFlangeEditTypeColumn;
    // A pair is queued only when its column is new to the set, which keeps the search finite when
    // plates lead back to each other. Flanges not edited by columns are not entered.
    if (isEdited && columns[flange].insert(column).second) reached.emplace_back(flange, column);
  };
  for (std::size_t i = 0; i < reached.size(); ++i) {
    // Taken by copy and by index, because add may grow the vector and move its elements while this
    // pair is still in use.
    const auto [flange, column] = reached[i];
    for (int row = 0; row < flange->GetNumRows(); ++row) {
      // Upwards: columns of other flanges that stand on a plate of this column move with it.
      const auto bases = manager_.GetBasePlateForColumnsMap().find(flange->GetPlate(column, row));
      if (bases == manager_.GetBasePlateForColumnsMap().end()) continue;
      for (const auto& [other, otherColumn] : bases->second) add(other, otherColumn);
    }
    // Downwards: the plate under this column may itself be a plate of another flange. A single
    // base plate is left out, as it carries more than this one column.
    const std::vector<FlangePosition>* const positions =
        flange->IsSingleBasePlateContourFlange()
            ? nullptr
            : manager_.GetContourFlangePlatePositionsOfPlate(flange->GetColumnBasePlate(column));
    if (!positions) continue;
    for (const FlangePosition& position : *positions) add(position.flange, position.column);
  }
}

}  // namespace VOVERAD019
