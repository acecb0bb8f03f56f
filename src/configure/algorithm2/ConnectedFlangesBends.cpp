// Bends of flanges. Where rows are edited, those of later columns are tied to those of the first.

#include <algorithm>
#include <array>

#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedFlanges.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {

// Bends that are none of a flange count as they do without flanges.
bool ConnectedFlanges::ShouldProcessConnector(int connector) const {
  // Zero stands for a connector without a bend feature. The model is not asked at all when there
  // are no contour flanges.
  const int bend = BaseOf(interaction_).GetContourFlanges().empty()
                       ? 0
                       : BaseOf(interaction_).Model()->DetermineCPFForConnector(connector);
  if (!bend) return true;
  const std::vector<FlangePosition>* const positions = manager_.GetContourFlangeBendPositions(bend);
  // A bend can have positions in several flanges, and one that wants the connector is enough. A
  // bend without positions belongs to no flange and is processed as usual.
  return !positions || std::ranges::any_of(*positions, [&](const FlangePosition& position) {
    return ShouldAddConnectorForContourFlangeBendPosition(position, bend);
  });
}

bool ConnectedFlanges::ShouldAddConnectorForContourFlangeBendPosition(const FlangePosition& position, int bend) const {
  const auto& [flange, column, row] = position;
  if (column == 0) return true;
  // In an edit of rows this block is skipped, which leaves the wrap cut below as the only reason
  // to process the bend of a later column.
  if (manager_.GetContourFlangeEditType(flange) != QOR::ContourFlangeEditTypeNone) {
    if (flange->GetIsOpen() && column == flange->GetColumnCount() - 1) return true;
    if (bend && manager_.DoesContourFlangeRowBendHaveExceptionalUnder(bend)) return true;
  }
  return manager_.DoesCPFConnectorHaveWrapCut(bend);
}

// The first column leads, whichever of the two it is.
void ConnectedFlanges::Link(const FlangePosition& position, int own, int column, int other) {
  // One of the two columns has to be 0. The entity of column 0 is put first and the later column
  // is recorded, so both directions give the same data: from column 2 to 0 and from column 0 to 2
  // the entities are those of column 0 and column 2, in this order, with column 2.
  const bool isLed = column == 0;
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ContourFlange,
                                 .object = position.flange,
                                 .entities = {isLed ? other : own, isLed ? own : other},
                                 .column = isLed ? position.column : column});
}

int ConnectedFlanges::GetPlateAbove(const ContourFlange& flange, int column, int row) const {
  return flange.GetPlate(column, row);
}

int ConnectedFlanges::GetPlateBelow(const ContourFlange& flange, int column, int row) const {
  // Rows of bends are counted from the base plate: bend row 0 lies between the base plate of the
  // column and plate row 0, bend row 2 between plate rows 1 and 2.
  return row == 0 ? flange.GetColumnBasePlate(column) : flange.GetPlate(column, row - 1);
}

// Where plates end at bends.

bool ConnectedFlanges::AddContourFlangeHealPlaneLinks(int healPlane, int plate, int connector) {
  if (BaseOf(interaction_).GetContourFlanges().empty()) return true;
  std::vector<std::pair<FlangePosition, int>> positions;
  const bool isProcessed =
      DetermineRowEditContourFlangePositionsForHealPlanePlateConnectorPair(plate, connector, positions);
  // Links are added even if the joint itself is not to be processed, since a bend that only
  // follows still has to be tied to the one that leads.
  for (const auto& [position, bendRow] : positions) {
    if (position.column != 0) {
      AddContourFlangeHealPlaneLink(healPlane, position, bendRow, 0);
      continue;
    }
    // From column 0 the link goes out to each later column; from a later column there is just the
    // one back to column 0. Either side can therefore be met first.
    for (int column = 1; column < position.flange->GetColumnCount(); ++column) {
      AddContourFlangeHealPlaneLink(healPlane, position, bendRow, column);
    }
  }
  return isProcessed;
}

// The row is -1 for what the column stands on.
bool ConnectedFlanges::DetermineRowEditContourFlangePositionsForHealPlanePlateConnectorPair(
    int plate, int connector, std::vector<std::pair<FlangePosition, int>>& positions) const {
  const int bend = BaseOf(interaction_).Model()->DetermineCPFForConnector(connector);
  const std::vector<FlangePosition>* const bends = manager_.GetContourFlangeBendPositions(bend);
  if (!bends) return true;
  const std::vector<FlangePosition>* const ofPlate = manager_.GetContourFlangePlatePositionsOfPlate(plate);
  const auto bases = manager_.GetBasePlateForColumnsMap().find(plate);
  bool isProcessed = false;
  for (const FlangePosition& position : *bends) {
    // Asked before the edit type is looked at: a flange whose columns move adds no position, but
    // can still require the joint to be processed.
    isProcessed = isProcessed || ShouldAddConnectorForContourFlangeBendPosition(position, bend);
    if (manager_.GetContourFlangeEditType(position.flange) != QOR::ContourFlangeEditTypeNone) continue;
    if (ofPlate) {
      const auto own = std::ranges::find(*ofPlate, position.flange, &FlangePosition::flange);
      if (own != ofPlate->end()) {
        // The row in the position is that of the plate, the second value that of the bend. For a
        // plate in row 1 they are 1 and 1 at its lower bend, 1 and 2 at its upper one.
        positions.emplace_back(*own, position.row);
        continue;
      }
    }
    // A base plate may carry only some of the columns, so flange and column of this very bend have
    // to match. Row -1 with bend row 0 then makes the plate count as the one below the bend.
    if (bases != manager_.GetBasePlateForColumnsMap().end() &&
        Contains(bases->second, std::pair(position.flange, position.column))) {
      positions.emplace_back(FlangePosition{position.flange, position.column, -1}, 0);
    }
  }
  return isProcessed;
}

// To the same place in the other column, which is the first one for all but those of the first.
void ConnectedFlanges::AddContourFlangeHealPlaneLink(int healPlane, const FlangePosition& position, int bendRow,
                                                     int column) {
  const int other = FindHealPlaneInColumn(position, bendRow, column);
  // Zero means that the other column has no matching plane, and then no link is made.
  if (other) Link(position, healPlane, column, other);
}

int ConnectedFlanges::FindHealPlaneInColumn(const FlangePosition& position, int bendRow, int column) {
  ContourFlange& flange = *position.flange;
  const auto bends = manager_.GetContourFlangeRowBends().find({&flange, bendRow});
  if (bends == manager_.GetContourFlangeRowBends().end()) return 0;
  const auto bend = bends->second.find(column);
  // A missing bend in this column is no reason to stop, as the joint between the two plates is
  // looked up regardless. If there is one, it is processed first, so that the lookups below see
  // its result.
  if (bend != bends->second.end() && bend->second) manager_.Features().ProcessComplexProceduralFeature(bend->second);

  // The plane has to come from the same side of the bend as the given one. Plate row 1 at bend row
  // 2 is below, so the plate in row 1 of the other column is used; at bend row 1 it is above,
  // which again gives row 1.
  const bool isBelow = position.row < bendRow;
  const int below = GetPlateBelow(flange, column, bendRow);
  const int above = GetPlateAbove(flange, column, bendRow);
  const int plate = isBelow ? below : above;
  const int joint = KYMUtils::GetJointConnectingPlates(manager_.GetVersion(), below, above);
  const PlateConstruction* const construction = BaseOf(interaction_).FindPlateConstruction(plate);
  const Reference* const other = construction && joint ? construction->GetHealPlane(joint) : nullptr;
  // No joint, no construction for the plate or no plane at the joint all end in 0.
  return other ? other->GetEntityTag() : 0;
}

// The cylinders of bends.

bool ConnectedFlanges::AddContourFlangeBendConstructionLinks(BendConstruction& bend) {
  const int feature = BaseOf(interaction_).GetContourFlanges().empty() ? 0 : bend.DetermineCPF();
  const std::vector<FlangePosition>* const positions =
      feature ? manager_.GetContourFlangeBendPositions(feature) : nullptr;
  if (!positions) return true;
  bool isProcessed = false;
  for (const FlangePosition& position : *positions) {
    isProcessed = isProcessed || ShouldAddConnectorForContourFlangeBendPosition(position, feature);
    const QOR::ContourFlangeEditType type = manager_.GetContourFlangeEditType(position.flange);
    // Cylinders are tied in edits of equal radii as well as in edits of rows, whereas planes at
    // plate ends are tied for rows only.
    if (type != QOR::ContourFlangeEditTypeNone && type != QOR::ContourFlangeEditTypeEqualRadii) continue;
    if (position.column != 0) {
      AddContourFlangeBendConstructionColumnLinks(bend, position, 0);
      continue;
    }
    for (int column = 1; column < position.flange->GetColumnCount(); ++column) {
      AddContourFlangeBendConstructionColumnLinks(bend, position, column);
    }
  }
  return isProcessed;
}

void ConnectedFlanges::AddContourFlangeBendConstructionColumnLinks(const BendConstruction& bend,
                                                                   const FlangePosition& position, int column) {
  for (const auto& [own, other] : FindCylindersInColumn(bend, position, column)) Link(position, own, column, other);
}

std::vector<std::pair<int, int>> ConnectedFlanges::FindCylindersInColumn(const BendConstruction& bend,
                                                                         const FlangePosition& position, int column) {
  ContourFlange& flange = *position.flange;
  // The row of the position is a row of bends here, because the positions come from the bend's
  // feature and not from a plate.
  const auto bends = manager_.GetContourFlangeRowBends().find({&flange, position.row});
  if (bends == manager_.GetContourFlangeRowBends().end()) return {};
  const auto feature = bends->second.find(column);
  // Stricter than the search for planes: without a feature in this column, or if its construction
  // is not allowed now, there are no cylinders to tie.
  if (feature == bends->second.end() || !manager_.IsCPFConstructionCallbackAllowed(feature->second)) return {};
  // Comes before the joint and its bend construction are looked up, so that both are read after
  // the feature has been processed.
  manager_.Features().ProcessComplexProceduralFeature(feature->second);
  const int joint = KYMUtils::GetJointConnectingPlates(
      manager_.GetVersion(), GetPlateBelow(flange, column, position.row), GetPlateAbove(flange, column, position.row));
  const BendConstruction* const other = joint ? BaseOf(interaction_).FindBendConstruction(joint) : nullptr;
  if (!other) return {};
  // Inner is paired with inner and outer with outer, so that a link never joins the two sides of
  // the sheet.
  const std::array<std::pair<Reference*, Reference*>, 2> cylinders = {
      {{bend.GetInnerGeometry(), other->GetInnerGeometry()}, {bend.GetOuterGeometry(), other->GetOuterGeometry()}}};
  std::vector<std::pair<int, int>> entities;
  for (const auto& [own, another] : cylinders) {
    // A pair with one side missing is dropped by itself, so the result holds none, one or two
    // pairs.
    if (own && another) entities.emplace_back(own->GetEntityTag(), another->GetEntityTag());
  }
  return entities;
}

}  // namespace VOVERAD019
