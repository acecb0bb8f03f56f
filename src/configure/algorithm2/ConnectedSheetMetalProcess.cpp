// Each structure of a sheet, once: for the solver, the graph, and the rules that it carries.

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFlanges.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

// A plate may stay while the thickness faces at its border move.
void ConnectedSheetMetal::ProcessPlateData(int plate) {
  // Tag 0 is accepted and ignored, so callers can pass the plates of a joint unchecked. The tag is
  // inserted before any work, which also ends repeated calls that come back to the same plate.
  if (!plate || !processedPlates_.insert(plate).second) return;
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Plate,
                                 .entity = plate,
                                 .isFixedEntity = flanges_->IsBasePlateOfFixedColumn(plate),
                                 .plate = {.wasFoundViaLayerFace = true}});
  manager_.GetBehaviourGraph().AddPlate(plate);
  // No rule is made for a plate that follows the first column of its flange, nor for one without
  // border faces, where nothing could move against it.
  if (flanges_->DoesPlateFollowFirstColumn(plate) ||
      KYMUtils::AskPlateBorderFaces(manager_.GetVersion(), plate).empty()) {
    return;
  }
  ConfigureRule rule(QOR::RuleTypeDoNotMove, {{plate, nullptr}});
  rule.isExternallyVisible = false;
  rule.isForAsymmetricBond = true;
  manager_.AddNewRule(rule);
  manager_.DefineRuleCluster({ConfigureRuleCluster::AsymmetricActivationOfPlate, {rule}, {.tag = plate}});
}

void ConnectedSheetMetal::ProcessPlatesOfConnector(int connector) {
  int plates[2] = {};
  KYMUtils::AskJointPlates(manager_.GetVersion(), connector, &plates[0], &plates[1]);
  for (const int plate : plates) ProcessPlateData(plate);
}

void ConnectedSheetMetal::ProcessConnectorData(int connector) {
  if (!connector || !processedConnectors_.insert(connector).second) return;
  CoordinateSystem* const system = interaction_.FindCoordinateSystem(connector);
  // The solver comes first, because the next line asks it for the connector. If it has none, the
  // graph is told that no update of the axis offset is required.
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Connector, .object = system, .entity = connector});
  const Connector* const made = manager_.GetSolver()->Sheetmetal().FindConnector(connector);
  manager_.GetBehaviourGraph().AddConnector(connector, made && made->GetUpdateAxisOffsetRequired(), system, false);
}

// Thickness faces: those that nothing else holds keep their place in the plate.

ThicknessFacesRigidity ConnectedSheetMetal::ProcessThicknessFacesData(std::vector<int> faces, int plate) {
  ThicknessFacesRigidity rigidity = flanges_->DetermineTopRowThicknessRigidity(faces, plate);
  const auto isHeldByFeature = [this](int face) {
    return interaction_.Model()->EntityHasDependentComplexFeature(face) || interaction_.IsCornerThicknessFace(face);
  };
  const bool areRulesOn =
      interaction_.GetConfigureOptions()->GetRuleBehaviour(QOR::ConfigureRuleBehaviourTypeThicknessFaceRigidity);
  // One face held by a complex feature or a corner keeps the whole group from getting rules, and
  // it then stays NotRigid.
  if (rigidity == ThicknessFacesRigidity::NotRigid && areRulesOn && std::ranges::none_of(faces, isHeldByFeature)) {
    rigidity = ThicknessFacesRigidity::ByRule;
  }

  // Undecided leaves no trace in solver, graph or access data. Of the others, Rigid faces go to
  // the solver and are recorded as rigid, NotRigid faces are only recorded, and ByRule faces get
  // rules without a record. All three reach the graph.
  if (rigidity == ThicknessFacesRigidity::Undecided) return rigidity;
  const bool isRigid = rigidity == ThicknessFacesRigidity::Rigid;
  if (rigidity == ThicknessFacesRigidity::ByRule) CreateThicknessFaceRigidityRules(faces, plate);
  for (const int face : faces) {
    if (isRigid) manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::RigidThicknessFace, .entity = face});
    if (rigidity != ThicknessFacesRigidity::ByRule) interaction_.GetUnitAccessData().RecordThicknessFace(face, isRigid);
    manager_.GetBehaviourGraph().AddThicknessFace(plate, face, rigidity);
  }
  return rigidity;
}

// Cuts over bends.

bool ConnectedSheetMetal::ProcessWrapCutData(WrapCut& wrapCut) {
  // A cut seen before counts as success here; if it failed then, the failure was reported by that
  // first call.
  if (!manager_.MarkProcessed(wrapCut)) return true;
  std::map<int, std::vector<int>> partners;
  QOR::ResultType result = wrapCut.CheckNeutralFactorSetOnAllConnectors();
  // Each check runs only while the result is still zero, so the first failure is the one kept. The
  // order matters for the last two: the mapping fills partners, which the check for continuity
  // reads.
  if (!result) result = wrapCut.CheckConnectorAxisTypes();
  if (!result) result = wrapCut.GetBendPartnerFaceMappings(partners);
  if (!result) result = WrapCut::CheckIsContinuousAcrossBend(interaction_, partners);
  if (result) {
    manager_.SetConfigureResult(result);
    return false;
  }
  // Must precede the rigidity rules below, which look in this map to see whether a face beyond the
  // bend is being edited.
  manager_.AddWrapCutBendPartners(partners);

  std::vector<int> plates, connectors, faces, withNeutralFactor;
  wrapCut.GetPlates(plates);
  wrapCut.GetConnectors(connectors);
  wrapCut.GetCutFaces(faces);
  for (const int plate : plates) ProcessPlateData(plate);
  for (const int connector : connectors) ProcessConnectorData(connector);
  interaction_.GetOperationNeutralFactorConnectors(withNeutralFactor);
  manager_.AddFoundDataToSolver(
      {.type = ConfigureFoundDataType::WrapCut, .object = &wrapCut, .entities = withNeutralFactor});
  // The result is read again because adding the data above may have set it. No rules are made for
  // a cut that failed.
  if (manager_.GetConfigureResult()) return false;

  CreateWrapCutConnectorRigidityRules(faces);
  // Only the first connector is tested and held, so a cut without connectors is skipped before
  // front is called.
  if (!connectors.empty() && WrapCut::ArePlateInsidePlanesOpposed(interaction_, connectors.front())) {
    manager_.AddNewRuleWithCluster(ConfigureRule::CreateDoNotMoveConnectorRule(connectors.front()),
                                   ConfigureRuleCluster::WrapCutConnectorDoNotMove);
  }
  return true;
}

bool ConnectedSheetMetal::ProcessWrapCutsOfConnector(int connector) {
  std::vector<WrapCut*> cuts;
  interaction_.ConnectorIsInWrapCut(connector, cuts);
  return std::ranges::all_of(cuts, [this](WrapCut* cut) { return ProcessWrapCutData(*cut); });
}

// When all of a cut is dragged, the bend that it starts on goes along.
bool ConnectedSheetMetal::ProcessIfSelected(WrapCut& cut) {
  const WrapCut::References& references = cut.GetCutFaceRefs();
  // If the references of the cut are not in the rigid groups of the operation, the cut needs
  // nothing here, and true lets the caller go on to the next one.
  if (!manager_.GetExpansion().AreReferencesInOperationRigidGroups({references.begin(), references.end()})) return true;
  std::vector<int> connectors;
  cut.GetConnectors(connectors);
  // The solver has to know the connectors before it is asked to move one of them to the drag set.
  // Its answer becomes the result and can end the pass over the selected cuts.
  for (const int connector : connectors) ProcessConnectorData(connector);
  return manager_.GetSolver()->Sheetmetal().MoveWrapCutConnectorToDragSet(cut);
}

}  // namespace VOVERAD019
