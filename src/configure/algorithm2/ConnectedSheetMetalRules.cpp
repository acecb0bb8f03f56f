// Rules by which a sheet keeps its shape where the edit leaves it free.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFlanges.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/BendParts.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

// A plate stays. Those of a flange follow its first column.
void ConnectedSheetMetal::AddDNMToPlate(int plate) {
  const std::vector<FlangePosition>* const positions = manager_.GetContourFlangePlatePositionsOfPlate(plate);
  const bool isWanted = !positions || std::ranges::any_of(*positions, [this](const FlangePosition& position) {
    return flanges_->ShouldAddDNMToContourFlangePlatePosition(position);
  });
  if (!isWanted) return;
  ConfigureRule rule(QOR::RuleTypeDoNotMove, {{plate, nullptr}});
  rule.isExternallyVisible = false;
  if (manager_.AddNewRule(rule).isNew) {
    manager_.DefineRuleCluster({ConfigureRuleCluster::DoNotMovePlate, {rule}, {.tag = plate}});
  }
}

// Where the bend of a hem itself is edited, the plate that is folded back goes aside: that is told by the edit, and
// comes before all by which plates keep their places.
void ConnectedSheetMetal::KeepBaseOfHem(int hem) {
  ConfigureRule rule(QOR::RuleTypeDoNotMove, {{FindBaseOfHem(manager_.GetVersion(), hem), nullptr}});
  rule.isExternallyVisible = false;
  manager_.AddNewRule(rule);
  manager_.DefineRuleCluster({ConfigureRuleCluster::UserDefined, {rule}});
}

// A plate keeps its place at a joint. In a flange the last row does.
void ConnectedSheetMetal::AddPlateConnectorAxisRigidityRule(int plate, int connector) {
  if (!interaction_.GetConfigureOptions()->GetRuleBehaviour(QOR::ConfigureRuleBehaviourTypePlateConnector)) return;
  if (!processedPlateConnectors_.insert({plate, connector}).second) return;
  const Connector* const made = manager_.GetSolver()->Sheetmetal().FindConnector(connector);
  if (!made || !made->GetDefinedGeometry()) return;
  const std::vector<FlangePosition>* const positions = manager_.GetContourFlangePlatePositionsOfPlate(plate);
  const bool isBelowLastRow = positions && std::ranges::any_of(*positions, [](const FlangePosition& position) {
                                return position.row < position.flange->GetNumRows() - 1;
                              });
  if (isBelowLastRow) return;

  ConfigureRule rule(QOR::RuleTypeKeepCoincident, {{plate, nullptr}, {connector, nullptr}});
  rule.isExternallyVisible = false;
  if (!manager_.AddNewRule(rule).isNew) return;
  AddDNMToPlate(plate);
  manager_.DefineRuleCluster({ConfigureRuleCluster::ConnectorAxisRigid, {rule}});
}

// Those of one pattern keep their places together.
void ConnectedSheetMetal::CreateThicknessFaceRigidityRules(const std::vector<int>& faces, int plate) {
  const bool arePatternsFollowed =
      interaction_.GetConfigureOptions()->GetRuleBehaviour(QOR::ConfigureRuleBehaviourTypeThicknessFaceRigidity);
  for (const int face : faces) {
    if (!kernel_.EntityIsAnalyticSurface(face)) continue;
    std::vector<int> together = {face};
    const Reference* const reference = arePatternsFollowed ? FindReference({face, nullptr}) : nullptr;
    if (reference) {
      for (const Pattern* const pattern : reference->GetFilteredFacePatterns()) {
        std::vector<Reference*> members;
        pattern->GetFilteredFaces(members);
        for (const Reference* const member : members) {
          const int other = member->GetEntityTag();
          if (other != face && interaction_.Model()->FaceIsThicknessFace(other)) together.push_back(other);
        }
      }
    }
    std::set<int> plates;
    Pairs pairs;
    for (const int each : together) {
      plates.insert(interaction_.Model()->FaceGetPlate(each));
      pairs.push_back({each, nullptr});
    }
    const bool areKnown = std::ranges::all_of(
        plates, [this](int each) { return manager_.GetSolver()->Sheetmetal().FindPlate(each) != nullptr; });
    if (!areKnown) continue;
    const ConfigureRule rule = ConfigureRule::CreateKeepThicknessFaceRigidToPlateRule(pairs);
    if (manager_.AddNewRule(rule).isNew) {
      manager_.DefineRuleCluster(
          {ConfigureRuleCluster::ThicknessFaceRigidity, {rule}, {.faces = together, .plates = plates}});
    }
  }
  AddDNMToPlate(plate);
}

// A cut over a bend keeps its place there, each of its faces by itself and the cut as a whole. What is edited itself
// gives it another shape; a new neutral factor, which begins at all of it, does not.
void ConnectedSheetMetal::CreateWrapCutConnectorRigidityRules(const std::vector<int>& faces) {
  const bool isReshaped =
      interaction_.GetOperationsManager()->GetFirstOperationType() != QOR::OperationTypeChangeConnectorNeutralFactor;
  const auto isEdited = [&](int face) { return isReshaped && manager_.IsInitialSeedEntity(face); };
  const auto& partners = manager_.GetWrapCutBendPartnerData();
  std::set<std::pair<int, int>> found;
  for (const int face : faces) {
    std::vector<WrapCut*> cuts;
    std::vector<int> connectors;
    if (!kernel_.EntityIsAnalyticSurface(face) || !interaction_.FaceIsWrapCutFace(face, cuts)) continue;
    const auto beyond = partners.find(face);
    if (isEdited(face) || (beyond != partners.end() && std::ranges::any_of(beyond->second, isEdited))) continue;
    cuts.front()->GetConnectors(connectors);
    if (connectors.empty()) continue;
    const int cut = cuts.front()->GetTag();
    const ConfigureRule rule =
        ConfigureRule::CreateKeepThicknessFaceRigidToConnectorRule({{face, nullptr}}, connectors.front(), cut);
    if (!manager_.AddNewRule(rule).isNew) continue;
    manager_.DefineRuleCluster({ConfigureRuleCluster::WrapCutFaceRigidity, {rule}});
    found.insert({cut, connectors.front()});
  }
  for (const auto& [cut, connector] : found) {
    if (!processedWrapCutConnectors_.insert({cut, connector}).second) continue;
    manager_.AddNewRuleWithCluster(ConfigureRule::CreateKeepWrapCutRigidToConnectorRule(cut, connector),
                                   ConfigureRuleCluster::WrapCutConnectorRigidity);
  }
}

}  // namespace VOVERAD019
