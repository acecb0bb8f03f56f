// Corners: faces that keep their gap, and the bends that lead up to them on both sides.

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/Corner.h"

namespace VOVERAD019 {

// Of one level: with several, the bends hold them. An end that is dragged itself leaves its corner until that is
// edited, and takes nothing along.
void ConnectedSheetMetal::AddConnectedCornerThicknessFaces(int face) {
  const SheetMetalRecords& records = manager_.GetSheetMetalRecords();
  const auto positions = records.generalCornerPlatePositions.find(BaseOf(interaction_).Model()->FaceGetPlate(face));
  if (positions == records.generalCornerPlatePositions.end()) return;
  for (const CornerPosition& position : positions->second) {
    Corner& corner = *position.corner;
    // Several faces and plates lead to the same corner; the first that settles it decides for all.
    if (processedCorners_.contains(&corner)) continue;
    const auto levels = records.generalCornerLevels.find(&corner);
    if (levels != records.generalCornerLevels.end() && levels->second == 1) {
      const auto label = records.faceCornerLabels.find(face);
      const bool isOfCorner = label != records.faceCornerLabels.end() && label->second.first == &corner;
      // A thickness face that lies on the plate but not at this corner skips it without marking
      // it, so a later face can still bring the corner in. A layer face of the plate is let
      // through.
      if (!isOfCorner && BaseOf(interaction_).Model()->FaceIsThicknessFace(face)) continue;
      // The two sides of a corner carry the labels 1 and -1. One rigidly selected face is enough
      // for a side to count as dragged.
      const auto isDragged = [&](int label) {
        const auto ends = records.cornerLabelFaces.find({&corner, label});
        return ends != records.cornerLabelFaces.end() && std::ranges::any_of(ends->second, [this](int end) {
                 return manager_.IsEntityRigidlySelected({end, nullptr});
               });
      };
      if (!isDragged(1) && !isDragged(-1)) AddThicknessFacesOfCorner(corner);
    }
    // Also reached when a side is dragged or the corner does not have exactly one level. Such a
    // corner is settled too and is not tried again in this run.
    processedCorners_.insert(&corner);
  }
}

void ConnectedSheetMetal::AddThicknessFacesOfCorner(Corner& corner) {
  const SheetMetalRecords& records = manager_.GetSheetMetalRecords();
  const auto representatives = records.generalCornerRowRepresentatives.find({&corner, 0});
  const bool isKnown = representatives != records.generalCornerRowRepresentatives.end();
  std::vector<int> all;
  std::vector<std::pair<int, int>> impure;  // each with its label
  for (const int label : {1, -1}) {
    const auto faces = records.cornerLabelFaces.find({&corner, label});
    if (faces == records.cornerLabelFaces.end()) continue;
    all.insert(all.end(), faces->second.begin(), faces->second.end());
    // Impurity is judged against the representatives of row 0. Without them no face is collected,
    // and the method ends below without touching solver or graph.
    if (!isKnown || !manager_.Purity().IsCornerLabelImpure(corner, label, representatives->second.first)) continue;
    for (const int face : faces->second) impure.emplace_back(face, label);
  }
  if (impure.empty()) return;
  // Plates are registered before the corner data that names faces on them.
  for (const auto& [face, label] : impure) ProcessPlateData(BaseOf(interaction_).Model()->FaceGetPlate(face));
  manager_.AddFoundDataToSolver(
      {.type = ConfigureFoundDataType::GeneralCorner, .object = &corner, .cornerFaces = impure});
  const auto plates = records.generalCornerRowPlates.find({&corner, 0});
  if (plates != records.generalCornerRowPlates.end()) {
    manager_.GetBehaviourGraph().AddGeneralCornerRow(corner, 0, plates->second);
  }
  // The graph gets the faces of both labels, the solver only the impure ones. If label 1 has two
  // impure faces and label -1 one pure face, the solver is given two and the graph three.
  manager_.GetBehaviourGraph().AddGeneralCornerRowLabelFaces(corner, 0, all);
}

// The bends on both sides of one level turn about axes in one plane.
void ConnectedSheetMetal::AddGeneralCornerRows(int connector) {
  const SheetMetalRecords& records = manager_.GetSheetMetalRecords();
  if (records.generalCornerLevels.empty()) return;
  int plates[2] = {};
  KYMUtils::AskJointPlates(manager_.GetVersion(), connector, &plates[0], &plates[1]);
  for (const int plate : plates) {
    const auto positions = records.generalCornerPlatePositions.find(plate);
    if (positions == records.generalCornerPlatePositions.end()) continue;
    for (const CornerPosition& position : positions->second) {
      const auto levels = records.generalCornerLevels.find(position.corner);
      // Corners of a single level are left to the thickness faces; rows of bends need at least
      // two.
      if (levels == records.generalCornerLevels.end() || levels->second < 2) continue;
      const std::pair<int, int> connectors = GetConnectorsOfCornerRow(*position.corner, position.level);
      // A plate may stand in rows that this joint does not lead to. Only the row that has the
      // joint on one of its two sides is added.
      if (connectors.first != connector && connectors.second != connector) continue;
      AddGeneralCornerRow(*position.corner, position.level);
    }
  }
}

void ConnectedSheetMetal::AddGeneralCornerRow(Corner& corner, int row) {
  // Marked before the connectors are checked, so a row that lacks one is not looked at again. The
  // row is also reached from its other joint, and this keeps its rule single.
  if (!processedCornerRows_.insert({&corner, row}).second) return;
  const std::pair<int, int> connectors = GetConnectorsOfCornerRow(corner, row);
  if (!connectors.first || !connectors.second) return;
  // Both bends must be known before the solver data and the rule that tie their axes to one plane.
  ProcessConnectorData(connectors.first);
  ProcessConnectorData(connectors.second);
  manager_.AddFoundDataToSolver(
      {.type = ConfigureFoundDataType::GeneralCornerRowConnectorsPlane, .row = row, .joints = connectors});
  const ConfigureRule rule = ConfigureRule::CreateDNRGeneralCornerRowConnectorPlane(connectors);
  manager_.AddNewRule(rule);
  manager_.DefineRuleCluster({ConfigureRuleCluster::GeneralCornerRowConnectorsPlane, {rule}});
  // The lookup with at finds its key: without plates for this row the connectors would have been 0
  // and the method would have returned above.
  manager_.GetBehaviourGraph().AddGeneralCornerRow(corner, row,
                                                   manager_.GetGeneralCornerRowPlates().at({&corner, row}));
}

// From the plates of the level below, or what the corner stands on. 0 for none.
std::pair<int, int> ConnectedSheetMetal::GetConnectorsOfCornerRow(const Corner& corner, int row) const {
  const auto& rows = manager_.GetGeneralCornerRowPlates();
  // The map is keyed by pointers to non-const corners. The cast serves the lookup only, and the
  // corner is not changed.
  auto* const key = const_cast<Corner*>(&corner);
  const auto above = rows.find({key, row});
  if (above == rows.end()) return {};
  const auto found = rows.find({key, row - 1});
  const Corner::Sides<int> bases = corner.GetBasePlates();
  // For row 2 with an entry for row 1, the joints lie between the plates of rows 1 and 2. If there
  // is no entry for the row below, as at the foot of the corner, the base plates take its place.
  // First is paired with first and second with second, so each joint stays on its own side.
  const std::pair<int, int> below = found == rows.end() ? std::pair(bases[0], bases[1]) : found->second;
  const QOR::Version version = manager_.GetVersion();
  return {KYMUtils::GetJointConnectingPlates(version, below.first, above->second.first),
          KYMUtils::GetJointConnectingPlates(version, below.second, above->second.second)};
}

}  // namespace VOVERAD019
