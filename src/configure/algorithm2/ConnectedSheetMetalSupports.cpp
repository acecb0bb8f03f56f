// What a plate or a joint hangs on, which the library asks once it moves.

#include <algorithm>
#include <array>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedFlanges.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/PlateConstruction.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/Plate2.h"

namespace VOVERAD019 {

// A connector with a bendless plane needs no constructions. For the others a failure ends the call
// before anything connected to the joint is added.
bool ConnectedSheetMetal::AddSupportsFromConnector(Connector& connector) {
  const int joint = connector.GetConnectorTag();
  if (!connector.GetBendlessConnectorPlane() && !CompleteConstructions(connector)) return false;
  return AddConnectedSheetMetalJoint(joint);
}

// The host may make the geometry of a bend only now.
bool ConnectedSheetMetal::CompleteConstructions(Connector& connector) {
  const int joint = connector.GetConnectorTag();
  // A cylinder that the connector does not have is not missing; one that it has but that still
  // lacks a tag is.
  const auto isMissing = [](const GeometryBase* cylinder) { return cylinder && !cylinder->GetFrustumGeomTag(); };
  // Noted before the feature is processed, because afterwards a new tag can't be told from one
  // that was there all along.
  const std::array missing = {isMissing(connector.GetInnerCylinderGeometry()),
                              isMissing(connector.GetOuterCylinderGeometry())};
  std::array<int, 2> plates{};
  KYMUtils::AskJointPlates(manager_.GetVersion(), joint, &plates[0], &plates[1]);
  // Asked afresh at each use, since processing the feature can make a heal plane that was not
  // there before. A plate of 0 has none.
  const auto findHealPlane = [&](int plate) -> Reference* {
    const PlateConstruction* const construction = plate ? interaction_.FindPlateConstruction(plate) : nullptr;
    return construction ? construction->GetHealPlane(joint) : nullptr;
  };

  // All must be there to count as complete: the tags of the cylinders the connector has, a heal
  // plane on both plates and the coordinate system. A joint with just one plate therefore still
  // asks for its feature.
  const bool isComplete = !missing[0] && !missing[1] && findHealPlane(plates[0]) && findHealPlane(plates[1]) &&
                          interaction_.FindCoordinateSystem(joint);
  const int feature = isComplete ? 0 : interaction_.Model()->DetermineCPFForConnector(joint);
  bool isDone = true;
  bool isChanged = false;
  // A feature processed earlier is not run again, but the constraints below are still looked at,
  // as this connector may not have them yet.
  if (feature && !manager_.Features().IsCPFProcessed(feature)) {
    isDone = manager_.Features().ProcessComplexProceduralFeature(feature);
    const std::array cylinders = {connector.GetInnerCylinderGeometry(), connector.GetOuterCylinderGeometry()};
    for (int i = 0; i < 2 && isDone; ++i) {
      // Zero for a cylinder that had its tag before and for one that still has none. If the inner
      // one was missing and now has tag 57 while the outer one was there from the start, only 57
      // has its supports added.
      const int made = missing[i] && cylinders[i] ? cylinders[i]->GetFrustumGeomTag() : 0;
      if (!made) continue;
      isDone = manager_.AddSupportsFromRefDefPair({made, nullptr});
      isChanged = true;
    }
  }
  // Reached even when a step above failed, as isDone is returned only at the end. The constraint
  // is made once for each plate; asking the connector for it first prevents a second one.
  for (const int plate : plates) {
    Reference* const healPlane = findHealPlane(plate);
    if (!healPlane || connector.GetHealPlaneAxisCoincidentConstraintForPlate(plate)) continue;
    connector.MakeHealPlaneAxisCoincidentConstraint(plate, *healPlane);
    isChanged = true;
  }
  CoordinateSystem* const system = interaction_.FindCoordinateSystem(joint);
  // The construction waits until the system has an x axis, and the connector's own flag keeps it
  // from being made twice.
  if (system && system->GetXAxis() && !connector.GetIsCSysConstructionDone()) {
    connector.MakeCSysConstruction(*system, plates[0], plates[1]);
    isChanged = true;
  }
  // The graph hears of the connector only when something was made here. The system may still be
  // null then, for instance when only a heal plane was added.
  if (isChanged) {
    manager_.GetBehaviourGraph().AddConnector(joint, connector.GetUpdateAxisOffsetRequired(), system, true);
  }
  return isDone;
}

// A plate ends at its bends.
bool ConnectedSheetMetal::AddSupportsFromPlateDirectionGeometry(Plate2& plate) {
  const int tag = plate.GetTag();
  for (const int joint : KYMUtils::AskPlateJoints(manager_.GetVersion(), tag)) {
    // Looked up inside the loop, because the feature of one joint may bring the construction that
    // the next joint needs.
    const PlateConstruction* const construction = interaction_.FindPlateConstruction(tag);
    if (construction && construction->GetHealPlane(joint)) continue;
    const int feature = interaction_.Model()->DetermineCPFForConnector(joint);
    // A joint without a feature is passed over. A feature that fails ends the call before any
    // constraint is made, so the plate is not left with the planes of some bends only.
    if (feature && !manager_.Features().ProcessComplexProceduralFeature(feature)) return false;
  }
  // This comes after the loop so that it sees the heal planes the features have just made. The
  // solver's plate and the graph get the same planes, and empty entries are skipped.
  if (const PlateConstruction* const construction = interaction_.FindPlateConstruction(tag)) {
    for (Reference* const healPlane : construction->GetHealPlanes()) {
      if (!healPlane) continue;
      plate.MakeHealPlaneConstraint(*healPlane);
      manager_.GetBehaviourGraph().AddHealPlaneToPlate(tag, *healPlane);
    }
  }
  std::vector<WrapCut*> cuts;
  interaction_.PlateGetWrapCuts(tag, cuts);
  // Stops at the first cut that fails, leaving those after it unprocessed. A plate without cuts
  // succeeds.
  return std::ranges::all_of(cuts, [this](WrapCut* cut) { return ProcessWrapCutData(*cut); });
}

// Without a plate: what is on top of the flange.
bool ConnectedSheetMetal::AddSupportsFromCFConstructionGeometry(Plate2* plate, ContourFlange& flange) {
  // The row is the number of rows itself: a flange with 3 rows asks for the position with plate
  // index 0 and row 3.
  if (!plate) return flanges_->ProcessContourFlangePlatePosition({&flange, 0, flange.GetNumRows()});
  const std::vector<FlangePosition>* const positions = manager_.GetContourFlangePlatePositionsOfPlate(plate->GetTag());
  // A plate without recorded positions has nothing to add, which counts as success. The flange is
  // compared first, so positions on other flanges are never processed from here.
  return !positions || std::ranges::any_of(*positions, [&](const FlangePosition& position) {
    return position.flange == &flange && flanges_->ProcessContourFlangePlatePosition(position);
  });
}

}  // namespace VOVERAD019
