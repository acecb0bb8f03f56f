/*
 * Holds the tester functions that take more than one forwarding call: they run manager steps in a
 * fixed order, gather plates or vertices from several places, or turn internal maps into plain
 * sets and lists. The three functions for plates whose radius changes differ in where they get the
 * faces and share AddPlatesOf to turn those into plates. State stays in the manager, and missing
 * entries come back as an empty list or -1.
 */
#include "testers/ConfigureManager2Tester.h"

#include <algorithm>

#include "configure/behaviour/ConfigureRuleCluster.h"
#include "features/ModelDataCache.h"
#include "features/patterns/MirrorManager.h"
#include "interaction/Interaction.h"
#include "relations/FoundDataManager.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

void ConfigureManager2Tester::TestMapExistingFoundDataAndRules(Manager& manager) {
  // Reinitialising the found data comes first; the rules of the interaction are then mapped onto a
  // fresh start.
  manager.GetInteraction()->GetFoundDataManager().ReInitialise();
  manager.MapInteractionRules();
}

DimSysConfigureResult ConfigureManager2Tester::TestVRMConfigure(Manager& manager) {
  manager.GetSolver()->PreVRMConfigure(manager);
  return manager.GetSolver()->VRMConfigure();
}

void ConfigureManager2Tester::TestAddConnectedMirrorData(Manager& manager, const RefDefPair& pair, bool isRigid,
                                                         Pairs* rigid) {
  // The rigid path needs both the flag and a list for its pairs. A call with isRigid set and rigid
  // null therefore goes the ordinary way, and found pairs are added behind those already in the
  // list.
  if (isRigid && rigid) {
    const Pairs found = manager.GetMirrorManager()->AddMirrorRigidity(pair);
    rigid->insert(rigid->end(), found.begin(), found.end());
  } else {
    manager.Structures().AddConnectedMirrorData(pair);
  }
}

int ConfigureManager2Tester::TestAddDNMToFeatureUnderSet(Manager& manager, int feature, int under) {
  const int count = TestCountRulesStored(manager);
  manager.Features().AddDNMToFeatureUnderSet(feature, under);
  // With 5 rules before and 6 after, the answer is 5, the index of the last one. No new rule, or
  // more than one, gives -1.
  return TestCountRulesStored(manager) == count + 1 ? count : -1;
}

bool ConfigureManager2Tester::TestIsCPFAbleToMove(Manager& manager, int feature) {
  ConnectedFeatures::Reached reached;
  manager.CollectUnfixedConfiguredRefDefPairs(reached.ableToMove);
  manager.CollectConfiguredEntities(reached.configured);
  return manager.Features().IsCPFAbleToMove(feature, reached);
}

// Plates whose radius changes.

namespace {

void AddPlatesOf(ConfigureManager2& manager, const std::vector<int>& faces, int except, std::set<int>& plates) {
  for (const int face : faces) {
    // The face asked about counts as having no plate, and 0 is skipped, so its own plate gets in
    // only through another face. The set drops plates met twice.
    const int plate = face == except ? 0 : manager.GetInteraction()->Model()->FaceGetPlate(face);
    if (plate) plates.insert(plate);
  }
}

}  // namespace

void ConfigureManager2Tester::TestAddRadiusChangingPlatesFromFramework(Manager& manager, int face,
                                                                       std::set<int>& plates) {
  TagSet visited;
  AddPlatesOf(manager, manager.GetEntitiesTiedAsAlike(face, visited), face, plates);
}

void ConfigureManager2Tester::TestAddRadiusChangingPlatesFromGeometricFind(Manager& manager, int face,
                                                                           std::set<int>& plates) {
  // No answer from the search is treated like an empty list and adds no plates.
  AddPlatesOf(manager, manager.FindAlikeEntities(face).value_or(std::vector<int>()), face, plates);
}

void ConfigureManager2Tester::TestAddRadiusChangingPlatesFromModelData(Manager& manager, int face,
                                                                       std::set<int>& plates) {
  std::vector<int> coincident;
  manager.GetInteraction()->Model()->FaceGetCoiControlFaces(face, coincident);
  AddPlatesOf(manager, coincident, face, plates);
}

void ConfigureManager2Tester::TestClearPlateWidthCaches(Manager& manager) {
  PlateWidths& widths = *manager.SheetMetal().widths_;
  widths.bendEnds_.clear();
  widths.configurations_.clear();
  widths.thicknessFaces_.clear();
  widths.processedFeatures_.clear();
}

ConfigureManager2Tester::Connections ConfigureManager2Tester::TestGetContourFlangeConfigureConnections(
    const Manager& manager) {
  Connections found;
  const ConfigureConnectionArray& all = manager.Purity().GetConnections();
  for (const int face : all.GetAllFaces()) {
    for (ConfigureConnection* const connection :
         all.GetDependentObjectsOfType(face, ConfigureConnectionTypeContourFlangeMasterDependency)) {
      // A connection can depend on several faces and then turns up under each; checking keeps its
      // first place and lists it once.
      if (std::ranges::count(found, connection) == 0) found.push_back(connection);
    }
  }
  return found;
}

// Wires.

std::vector<int> ConfigureManager2Tester::TestGetDefiningEndsForProfileEdge(const Manager& manager, int edge) {
  const auto& ends = manager.Profiles().Heights().definingEnds_;
  const auto found = ends.find(edge);
  return found == ends.end() ? std::vector<int>() : found->second;
}

std::vector<int> ConfigureManager2Tester::TestGetVerticesUsedInCylinderHeightConstruction(const Manager& manager) {
  std::vector<int> vertices;
  for (const auto& [cylinder, height] : manager.Profiles().cylinderHeights_) {
    vertices.insert(vertices.end(), height.vertices.begin(), height.vertices.end());
  }
  return vertices;
}

bool ConfigureManager2Tester::TestCollectAndValidateDetachModeData(Manager& manager,
                                                                   const DetachMode::Selection& expected) {
  DetachMode::Selection found;
  // All six parts of the selection must match, and a failed collection gives false before anything
  // is compared.
  return manager.detachMode_->CollectAndValidateDetachModeData(found) && found.vertices == expected.vertices &&
         found.entities == expected.entities && found.relations == expected.relations &&
         found.freeCurves == expected.freeCurves && found.offsetBases == expected.offsetBases &&
         found.offsetCurves == expected.offsetCurves;
}

// Rules.

void ConfigureManager2Tester::TestDefineRuleClusterAndAddRules(Manager& manager, const ConfigureRuleCluster& cluster) {
  // The cluster is defined before its first rule is added, and must hold at least one rule. With a
  // negative position there is no stored rule to pass on, so the solver gets nothing.
  manager.DefineRuleCluster(cluster);
  const int position = manager.AddRule(cluster.GetRules().front()).position;
  if (position >= 0) manager.AddRuleToSolver(manager.rules_.GetRules()[position]);
}

bool ConfigureManager2Tester::TestIsClusterPreventedTippingBehaviour(const Manager& manager,
                                                                     const ConfigureRuleCluster& cluster) {
  // A cluster of another class gives false at once. Its first rule stands for the cluster, and one
  // that is not stored is looked up as -1.
  return cluster.GetBehaviourClass() == ConfigureRuleCluster::Tipping &&
         manager.GetTippingRulePriority().IsPreventedRule(TestGetRulePosition(manager, cluster.GetRules().front()));
}

std::vector<double> ConfigureManager2Tester::TestGetDualConditionTippingRuleWeights(const Manager& manager,
                                                                                    const RefDefPair& pair) {
  // The weight is kept under the position of the pair's do-not-move rule, so a rule with the same
  // type and pair is built just to find it. The list holds one weight or none.
  const int position = TestGetRulePosition(manager, ConfigureRule(QOR::RuleTypeDoNotMove, {pair}));
  const std::optional<double> weight = manager.GetTippingRulePriority().GetDualConditionTippingRuleWeight(position);
  return weight ? std::vector{*weight} : std::vector<double>();
}

// Purity.

std::set<int> ConfigureManager2Tester::TestGetAllPureFaces(const Manager& manager) {
  std::set<int> entities = manager.Purity().GetConnections().GetAllPureEntities();
  // Takes out what the solver already knows, asking with a null second part since these are bare
  // entities.
  std::erase_if(entities, [&](int each) { return manager.GetSolver()->IsEffectivelyInSolver({each, nullptr}); });
  return entities;
}

std::set<int> ConfigureManager2Tester::TestGetProcessedForPureExpansion(const Manager& manager) {
  using Stage = PureExpansion::Stage;
  std::set<int> entities;
  for (const auto& [entity, stages] : manager.Purity().expansion_->passed_) {
    // Having passed either stage is enough; the dependent blend stage is left to
    // TestGetProcessedForDependentBlends.
    const bool isExpanded = stages[static_cast<int>(Stage::FirstPass)] || stages[static_cast<int>(Stage::SecondPass)];
    if (isExpanded) entities.insert(entity);
  }
  return entities;
}

std::set<int> ConfigureManager2Tester::TestGetProcessedForDependentBlends(const Manager& manager) {
  std::set<int> entities;
  for (const auto& [entity, stages] : manager.Purity().expansion_->passed_) {
    if (stages[static_cast<int>(PureExpansion::Stage::DependentBlend)]) entities.insert(entity);
  }
  return entities;
}

}  // namespace VOVERAD019
