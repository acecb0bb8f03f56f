/*
 * Gives tests a way into ConfigureManager2 and the steps that it owns, such as expansion, sheet
 * metal, wires, angles, rules, tipping and purity. The functions are static and work on the
 * manager handed in, so expansions, rules and caches build up from call to call until a test
 * clears or replaces them. A test can add rules or expand seeds and then read the sets, rules or
 * connections that this left. Many functions take a const manager and still reach parts that can
 * be changed, so a const argument is no promise that the manager stays as it was.
 */
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/VertexPatternFinder.h"
#include "configure/algorithm2/AngleRules.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedFlanges.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/DetachMode.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/algorithm2/PatternGroupBehaviour.h"
#include "configure/algorithm2/PlateWidths.h"
#include "configure/algorithm2/ProfileHeights.h"
#include "configure/algorithm2/ProfileRigidGroups.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/TippingCondition.h"
#include "configure/behaviour/TippingRulePrioritiser.h"
#include "configure/purity/ImpurityTests.h"
#include "configure/purity/PureConnectionSearcher.h"
#include "configure/purity/PureExpansion.h"
#include "configure/purity/PurityManager.h"

namespace VOVERAD019 {

// Also of the steps that the manager owns.
class ConfigureManager2Tester {
 public:
  using Manager = ConfigureManager2;
  using Pairs = ConfigureManager2::Pairs;
  using PairSet = ConfigureManager2::PairSet;

  // What it expands, and has reached.
  static bool TestExpandData(Manager& manager, const Pairs& seeds) { return manager.GetExpansion().ExpandData(seeds); }
  // The pairs reached go into the caller's list, and the bool is the answer of the expansion step;
  // the scalable counterpart below has no such answer.
  static bool TestExhaustiveRigidAndInstancePropagation(Manager& manager, const RefDefPair& seed, Pairs& reached) {
    return manager.GetExpansion().ExhaustiveRigidAndInstancePropagation(seed, reached);
  }
  static void TestExhaustiveScalablePropagation(Manager& manager, const RefDefPair& seed, Pairs& reached) {
    manager.GetExpansion().ExhaustiveScalablePropagation(seed, reached);
  }
  static bool TestAreReferencesScalable(const Manager& manager, const Pairs& pairs) {
    return manager.GetExpansion().AreReferencesScalable(pairs);
  }
  static auto& TestGetRigidCollections(Manager& manager) { return manager.GetExpansion().GetRigidCollections(); }
  static const auto& TestGetScalableCollections(const Manager& manager) {
    return manager.GetExpansion().GetScalableCollections();
  }
  // Reads the expansion's own set, so it also shows pairs that TestAddConnectedRelationData and
  // TestAddConnectedSheetMetalData put there without ExpandData having run.
  static const PairSet& TestGetProcessedForExpandData(const Manager& manager) { return manager.expansion_->expanded_; }
  static const PairSet& TestGetProcessedRefsForRigidExpansion(const Manager& manager) {
    return manager.expansion_->rigidlyPropagated_;
  }
  static bool TestFindEquivalenceClassesAndRelations(Manager& manager, const Pairs& seeds) {
    return manager.Find().FindEquivalenceClassesAndRelations(seeds, true);
  }
  // Reinitialises the found data of the manager's interaction before mapping, so found data that a
  // test still needs must be read earlier.
  static void TestMapExistingFoundDataAndRules(Manager& manager);
  // Prepares the solver for this manager at each call and then configures, so a test need not do
  // the first step itself.
  static DimSysConfigureResult TestVRMConfigure(Manager& manager);
  static const PairSet& TestGetConfiguredRdps(const Manager& manager) { return manager.configured_; }
  static const PairSet& TestGetAbleToMoveRdps(const Manager& manager) { return manager.ableToMove_; }
  static Pairs TestGetEffectivelySelectedEntities(const Manager& manager) {
    return manager.GetEffectivelySelectedEntities();
  }
  static const PairSet& TestGetEffectivelyScaledEntities(const Manager& manager) { return manager.effectivelyScaled_; }
  // Goes through the manager's function instead of writing to effectivelyScaled_, so anything else
  // that function does happens here too.
  static void TestAddEffectivelyScaledEntity(Manager& manager, const RefDefPair& pair) {
    manager.AddEffectivelyScaledEntity(pair);
  }

  // What was found.
  static bool TestAddFoundData(Manager& manager, const ConfigureFoundData& data) { return manager.AddFoundData(data); }
  static bool TestAddFoundDataThenAddToSolver(Manager& manager, const ConfigureFoundData& data) {
    return manager.AddFoundDataToSolver(data);
  }
  static void TestAddOffsetData(Manager& manager, int face) { manager.Topology().AddConnectedOffsetData(face); }
  static auto& TestGetOffsetDataArray(Manager& manager) { return manager.GetOffsetDataArray(); }
  // Hands out what the manager's own function of this name returns;
  // TestGetContourFlangeConfigureConnections and TestAddDependentChain go through the purity
  // manager instead.
  static auto* TestGetConfigureConnectionArray(const Manager& manager) {
    return manager.TestGetConfigureConnectionArray();
  }
  static void TestAddDependentChain(Manager& manager, int face, const ReblendChain& chain) {
    manager.Purity().GetConnections().AddReblendDependentChain(face, chain);
  }

  // Relations, mirrors, topology. The first two count as expanded.
  static bool TestAddConnectedRelationData(Manager& manager, const RefDefPair& pair, RigidTies* ties) {
    // The mark stays in expanded_ after the call, so an ExpandData that follows in the same test
    // finds the pair already there.
    manager.expansion_->expanded_.insert(pair);
    return manager.Relations().AddConnectedRelationData(pair, ties);
  }
  static bool TestAddConnectedSheetMetalData(Manager& manager, const RefDefPair& pair) {
    manager.expansion_->expanded_.insert(pair);
    return manager.SheetMetal().AddConnectedSheetMetalData(pair);
  }
  static bool TestEquivalentECRelationExists(const Relation& relation) {
    return TippingRules::EquivalentECRelationExists(relation);
  }
  static void TestAddConnectedMirrorData(Manager& manager, const RefDefPair& pair, bool isRigid, Pairs* rigid);
  static void TestAddConnectedTopologicalDataFromEdgeOrVertex(Manager& manager, int entity) {
    manager.Topology().AddConnectedTopologicalDataFromEdgeOrVertex(entity);
  }

  // Features.
  static bool TestAddConnectedComplexProceduralFeatureData(Manager& manager, int entity) {
    return manager.Features().AddConnectedComplexProceduralFeatureData(entity);
  }
  static bool TestAddConnectedBodyCoordinateSystem(Manager& manager, const RefDefPair& pair, RigidTies* ties) {
    return manager.Features().AddConnectedBodyCoordinateSystem(pair, ties);
  }
  static int TestAddDNMToFeatureUnderSet(Manager& manager, int feature, int under);  // the one new rule, -1 otherwise
  static const std::set<int>& TestGetProcessedCPFs(const Manager& manager) {
    return manager.Features().processedComplexFeatures_;
  }
  // Works out anew what can move and what is configured before asking, so a test need not collect
  // that itself.
  static bool TestIsCPFAbleToMove(Manager& manager, int feature);
  static void TestSetRecreateFeatures(Manager& manager, const std::set<int>& features) {
    // Replaces the whole list rather than adding to it. Coming from a set, the features arrive in
    // ascending order and once: {7, 3} is stored as 3, 7.
    manager.recreateFeatures_.assign(features.begin(), features.end());
  }
  static bool TestSetPlatesChangingRadius(Manager& manager) { return manager.Features().SetPlatesChangingRadius(); }
  // Plates of faces that are as round as this one: as the host has tied them, as they are, and as the toolkit says.
  static void TestAddRadiusChangingPlatesFromFramework(Manager& manager, int face, std::set<int>& plates);
  // The set is added to and not emptied first, so the results of the three functions can be
  // gathered in one.
  static void TestAddRadiusChangingPlatesFromGeometricFind(Manager& manager, int face, std::set<int>& plates);
  static void TestAddRadiusChangingPlatesFromModelData(Manager& manager, int face, std::set<int>& plates);

  // Patterns.
  static const auto& TestGetFacePatternPositionsProcessed(const Manager& manager) {
    return manager.Structures().processedPositions_;
  }
  // Ownership stays with the structures step; the pointer is null where no behaviour has been set
  // and goes stale if it is replaced.
  static PatternGroupBehaviour* TestGetPatternGroupBehaviour(const Manager& manager) {
    return manager.Structures().groupBehaviour_.get();
  }
  static bool TestIsPureDependentFacePatternPosition(const Manager& manager, const PatternPosition& position) {
    // Turns the manager's question round: it asks whether the position is impure, so true here
    // means that nothing impure was found.
    return !manager.Purity().IsDependentFacePatternPositionImpure(position);
  }
  static auto TestFindVertexPatternUsage(Manager& manager, int vertex) {
    // The finder is made for this one vertex and call and gets the purity manager by address; the
    // usage is returned by value, as the finder is gone when the test reads it.
    return VertexPatternFinder(*manager.GetInteraction(), vertex, &manager.Purity()).FindVertexPatternUsage();
  }

  // Plates and joints.
  static void TestProcessPlateData(Manager& manager, int plate) { manager.SheetMetal().ProcessPlateData(plate); }
  static void TestProcessConnectorData(Manager& manager, int connector) {
    manager.SheetMetal().ProcessConnectorData(connector);
  }
  static bool TestAddSupportsFromConnector(Manager& manager, Connector& connector) {
    return manager.AddSupportsFromConnector(connector);
  }
  static bool TestAddSupportsFromPlateDirectionGeometry(Manager& manager, Plate2& plate) {
    return manager.AddSupportsFromPlateDirectionGeometry(plate);
  }
  static const auto& TestGetProcessedCornerLevels(const Manager& manager) {
    // Corner rows and whole corners are tracked apart: this shows the rows handled, while
    // TestGetProcessedCornersForThicknessFaces shows processedCorners_.
    return manager.SheetMetal().processedCornerRows_;
  }
  static const auto& TestGetProcessedCornersForThicknessFaces(const Manager& manager) {
    return manager.SheetMetal().processedCorners_;
  }

  // Plates that keep their width.
  static void TestProcessCPFForPlateWidth(Manager& manager, int feature) {
    manager.SheetMetal().widths_->ProcessCPFForPlateWidth(feature);
  }
  static const auto& TestFindPlateWidthConfigurationForAdjacentEndCaps(Manager& manager, int endCap, int otherCap) {
    // The result is a reference, not a copy; take a copy before calling TestClearPlateWidthCaches
    // if it is needed afterwards.
    return manager.SheetMetal().widths_->FindPlateWidthConfigurationForAdjacentEndCaps(endCap, otherCap);
  }
  static const auto& TestGetBendEndCapsForCPF(Manager& manager, int feature) {
    return manager.SheetMetal().widths_->GetBendEndCapsForCPF(feature);
  }
  // This and the next three getters return live references to the caches, so a reference taken
  // earlier reads empty after TestClearPlateWidthCaches.
  static const auto& TestGetBendEndCapsMap(const Manager& manager) { return manager.SheetMetal().widths_->bendEnds_; }
  static const auto& TestGetPlateWidthConfigurations(const Manager& manager) {
    return manager.SheetMetal().widths_->configurations_;
  }
  static const auto& TestGetPlateWidthThicknessFaces(const Manager& manager) {
    return manager.SheetMetal().widths_->thicknessFaces_;
  }
  static const auto& TestGetProcessedCPFsForPlateWidth(const Manager& manager) {
    return manager.SheetMetal().widths_->processedFeatures_;
  }
  // Empties the four caches together; clearing just some of them could leave processedFeatures_
  // naming features whose widths are gone.
  static void TestClearPlateWidthCaches(Manager& manager);

  // Contour flanges.
  static bool TestAddContourFlangeBendConstructionLinks(Manager& manager, BendConstruction& bend) {
    return Flanges(manager).AddContourFlangeBendConstructionLinks(bend);
  }
  static bool TestAddContourFlangeHealPlaneLinks(Manager& manager, int healPlane, int plate, int connector) {
    return Flanges(manager).AddContourFlangeHealPlaneLinks(healPlane, plate, connector);
  }
  static auto TestDetermineContourFlangesForTopRowThicknessRigidityDecision(Manager& manager,
                                                                            const std::vector<int>& faces) {
    return Flanges(manager).DetermineContourFlangesForTopRowThicknessRigidityDecision(faces);
  }
  static bool TestDetermineRowEditContourFlangePositionsForHealPlanePlateConnectorPair(
      Manager& manager, int plate, int connector, std::vector<std::pair<FlangePosition, int>>& positions) {
    // Matches are written to positions, so the bool alone does not tell which flanges were meant.
    return Flanges(manager).DetermineRowEditContourFlangePositionsForHealPlanePlateConnectorPair(plate, connector,
                                                                                                 positions);
  }
  static auto TestGetRigidContourFlangePlatesFromColumnBasePlate(Manager& manager, int basePlate, ContourFlange& flange,
                                                                 int column) {
    // Starts from a base plate, whereas TestGetRigidContourFlangePlatesFromColumnPlate needs just
    // the flange and the column.
    return Flanges(manager).GetRigidContourFlangePlatesFromColumnBasePlate(basePlate, flange, column);
  }
  static auto TestGetRigidContourFlangePlatesFromColumnPlate(Manager& manager, ContourFlange& flange, int column) {
    return Flanges(manager).GetRigidContourFlangePlatesFromColumnPlate(flange, column);
  }
  // Answers with the number of a heal plane and not with yes or no, since the step that decides on
  // the link is the one that looks for the plane in the other column.
  static int TestShouldLinkContourFlangeBendHealPlaneToOtherColumn(Manager& manager, const FlangePosition& position,
                                                                   int bendRow, int column) {
    return Flanges(manager).FindHealPlaneInColumn(position, bendRow, column);
  }
  // As with the heal plane, what comes back is the entities themselves, the cylinders of the bend
  // found in the given column.
  static auto TestDetermineContourFlangeBendConstructionEntitiesToLinkToOtherColumn(Manager& manager,
                                                                                    const BendConstruction& bend,
                                                                                    const FlangePosition& position,
                                                                                    int column) {
    return Flanges(manager).FindCylindersInColumn(bend, position, column);
  }
  static bool TestShouldAddDNMToContourFlangePlatePosition(Manager& manager, const FlangePosition& position) {
    return Flanges(manager).ShouldAddDNMToContourFlangePlatePosition(position);
  }
  static const auto& TestGetCFTopRowThicnessFacesRigidToPlatesMap(const Manager& manager) {
    return Flanges(manager).topRowRigidity_;
  }
  using Connections = std::vector<ConfigureConnection*>;
  static Connections TestGetContourFlangeConfigureConnections(const Manager& manager);

  // Wires.
  static auto TestProfileEdgeGetTangentEdges(Manager& manager, int edge, bool findGeometrically) {
    return manager.Profiles().Tangency().ProfileEdgeGetTangentEdges(edge, findGeometrically);
  }
  static auto TestProfileEdgeGetTangentRelationsAtVertex(Manager& manager, int edge, int vertex) {
    return manager.Profiles().Tangency().ProfileEdgeGetTangentRelationsAtVertex(edge, vertex);
  }
  static auto TestProfileTangentRelationGetTangentVertices(Manager& manager, Relation& relation) {
    return manager.Profiles().Tangency().ProfileTangentRelationGetTangentVertices(relation);
  }
  static bool TestProfileVertexIsAtTangentPoint(Manager& manager, int vertex, std::set<int>* tangentEdges) {
    return manager.Profiles().Tangency().ProfileVertexIsAtTangentPoint(vertex, tangentEdges);
  }
  static auto TestProfileEntityGetGeometricallyRelatedEntities(Manager& manager, int entity,
                                                               QOR::GeometricFindRelationshipType type) {
    return manager.Profiles().Tangency().ProfileEntityGetGeometricallyRelatedEntities(entity, type);
  }
  static bool TestAddAdaptiveLiftInitialChecks(const Manager& manager, const RefDefPair& pair) {
    // rigidGroups_ is dereferenced unchecked here and in TestGetRigidEntitiesBasedOnDimensions, so
    // it must have been set up before either is called.
    return manager.Profiles().rigidGroups_->AddAdaptiveLiftInitialChecks(pair);
  }
  static auto TestGetRigidEntitiesBasedOnDimensions(Manager& manager, const RefDefPair& edge) {
    return manager.Profiles().rigidGroups_->GetRigidEntitiesBasedOnDimensions(edge);
  }
  static bool TestShouldMakeProfileVertexRigidIfPossibleToEdge(Manager& manager, int vertex, int edge) {
    // Asks whether the vertex can be rigid to the edge and makes nothing rigid itself.
    return manager.Profiles().CanVertexBeRigidToEdge(vertex, edge);
  }
  static void TestAddConnectedEllipseKeepShapeConstruction(Manager& manager, int entity) {
    manager.Profiles().AddConnectedEllipseKeepShapeConstruction(entity);
  }
  static auto& TestGetConicsWithChangeableRho(const Manager& manager) {
    return manager.Profiles().GetConicsWithChangeableRho();
  }
  static bool TestShouldAddProfileBcurveHeightConstruction(Manager& manager, int entity) {
    return manager.Profiles().ShouldAddProfileBcurveHeightConstruction(entity);
  }
  static std::vector<int> TestGetDefiningEndsForProfileEdge(const Manager& manager, int edge);  // empty for none
  static void TestSetDefiningEndsForProfileEdge(Manager& manager, int edge, const std::vector<int>& ends) {
    // Replaces the ends stored for the edge, if there are some. Storing an empty list looks the
    // same to TestGetDefiningEndsForProfileEdge as an edge with no entry.
    manager.Profiles().Heights().definingEnds_.insert_or_assign(edge, ends);
  }
  // A vertex used for two cylinders comes back twice, so a test that compares lists must allow for
  // duplicates.
  static std::vector<int> TestGetVerticesUsedInCylinderHeightConstruction(const Manager& manager);
  static const auto& TestGetVirtualVerticesUsedForCylinderHeightLocking(const Manager& manager) {
    return manager.Profiles().GetVirtualVerticesOfCylinderHeights();
  }
  static bool TestCollectAndValidateDetachModeData(Manager& manager, const DetachMode::Selection& expected);

  // Angles.
  static auto TestGetIntersectionAxisForAngleRelation(Manager& manager, Relation& relation) {
    return manager.angles_->GetIntersectionAxisForAngleRelation(relation);
  }
  // The axis comes from the caller, which lets a test try one that
  // TestGetIntersectionAxisForAngleRelation would not give.
  static bool TestIsIntersectionSignificantForGlobalAxis(Manager& manager, const Relation& relation,
                                                         const AngleRules::Axis& axis) {
    return manager.angles_->IsIntersectionSignificantForGlobalAxis(relation, axis);
  }
  static std::optional<AngleRules::PivotsOfEnds> TestFindRotationPointsForAngleRelationEnds(Manager& manager,
                                                                                            Relation& relation) {
    // The pivots need an axis, so it is found first. No value can mean that there is no axis or
    // that no pivots were found; TestGetIntersectionAxisForAngleRelation tells the two apart.
    const auto axis = manager.angles_->GetIntersectionAxisForAngleRelation(relation);
    return axis ? manager.angles_->FindRotationPointsForAngleRelationEnds(relation, *axis) : std::nullopt;
  }
  static auto TestDetermineConnectorsToFixForPlanarAngleRelation(const Manager& manager, const Relation& relation) {
    return manager.angles_->DetermineConnectorsToFixForPlanarAngleRelation(relation);
  }

  // Rules.
  static auto TestAddRule(Manager& manager, const ConfigureRule& rule) { return manager.AddRule(rule); }
  // Adding a rule to the manager and adding it to the solver are two calls;
  // TestDefineRuleClusterAndAddRules makes both, in that order.
  static void TestAddRuleToSolver(Manager& manager, const ConfigureRule& rule) { manager.AddRuleToSolver(rule); }
  // Stops once the cluster is defined; TestDefineRuleClusterAndAddRules goes on to add the
  // cluster's first rule.
  static bool TestDefineRuleCluster(Manager& manager, const ConfigureRuleCluster& cluster) {
    return manager.DefineRuleCluster(cluster);
  }
  static void TestDefineRuleClusterAndAddRules(Manager& manager, const ConfigureRuleCluster& cluster);
  static const auto& TestGetDefinedRuleClusters(const Manager& manager) {
    // Clusters are defined through the manager but read from its behaviour graph, which keeps
    // them.
    return manager.GetBehaviourGraph().GetDefinedRuleClusters();
  }
  static ConfigureRuleArray& TestGetRules(Manager& manager) { return manager.rules_; }
  static const auto& TestGetConfigureRuleVector(const Manager& manager) { return manager.rules_.GetRules(); }
  // The count is also the first position not in use, which TestAddDNMToFeatureUnderSet relies on
  // to tell the index of a new rule.
  static int TestCountRulesStored(const Manager& manager) { return static_cast<int>(manager.rules_.GetRules().size()); }
  static int TestGetRulePosition(const Manager& manager, const ConfigureRule& rule) {
    // An unknown rule gives -1. Check for it before TestGetRuleDataForRuleWithIndex, which indexes
    // without a check and needs a position from 0 to one less than the count: 0 to 4 for five
    // rules.
    return manager.rules_.GetRulePosition(rule).value_or(-1);
  }
  static const ConfigureRule& TestGetRuleDataForRuleWithIndex(const Manager& manager, int position) {
    return manager.rules_.GetRules()[position];
  }
  static DimSysRuleStatus TestGetRuleImposedStatus(Manager& manager, const ConfigureRule& rule) {
    return manager.GetRuleImposedStatus(rule);
  }
  static std::vector<ConfigureRule>& TestGetConfigureRulesInCacheForEntity(Manager& manager, int entity) {
    // Gives the cached list itself, so a test can put rules in for an entity and the find step
    // will meet them.
    return manager.Find().rulesOfEntities_[entity];
  }
  static bool TestIsEntityAssociatedWithUnRelaxedRule(const Manager& manager, int entity, bool countAutoRelaxed) {
    return manager.Find().IsEntityAssociatedWithUnRelaxedRule(entity, countAutoRelaxed);
  }
  static bool TestEntityAxisIsLockable(Manager& manager, int entity) {
    return manager.Generators().EntityAxisIsLockable(entity);
  }
  static bool TestShouldGenerateCantedRule(Manager& manager, const RefDefPair& pair) {
    return manager.Generators().ShouldGenerateCantedRule(pair);
  }
  static bool TestShouldGenerateInternalFreedomRule(Manager& manager, const RefDefPair& pair) {
    return manager.Generators().ShouldGenerateInternalFreedomRule(pair);
  }
  // The graph returned can be changed and is the one to pass to the functions of
  // BehaviourGraphTester.
  static BehaviourGraph& TestGetBehaviourGraph(const Manager& manager) { return manager.GetBehaviourGraph(); }

  // Tipping.
  static auto TestCollectTippingConditions(Manager& manager, const RefDefPair& seed) {
    return manager.Tipping().CollectTippingConditions(seed);
  }
  static bool TestShouldGenerateTippingRuleFromSeed(Manager& manager, const RefDefPair& seed) {
    return manager.Tipping().ShouldGenerateTippingRuleFromSeed(seed);
  }
  static void TestPreventTippingBehaviour(Manager& manager, const ConfigureRule& rule) {
    // Takes the rule itself; to check the effect, get its position from TestGetRulePosition and
    // ask TestIsRulePositionInPreventedForTippingSet.
    manager.Tipping().PreventTippingBehaviour(rule);
  }
  static bool TestEntityIsProcessedSeedForTipping(const Manager& manager, int entity) {
    // The key is the entity with a null second part, so a seed processed together with a non-null
    // one is not reported here.
    return manager.Tipping().processed_.contains({entity, nullptr});
  }
  // Forgets all seeds, after which TestEntityIsProcessedSeedForTipping is false for every entity
  // until one is processed again.
  static void TestResetProcessedTippingEntities(Manager& manager) { manager.Tipping().processed_.clear(); }
  static bool TestIsRulePositionInPreventedForTippingSet(const Manager& manager, int position) {
    return manager.GetTippingRulePriority().IsPreventedRule(position);
  }
  static bool TestIsClusterPreventedTippingBehaviour(const Manager& manager, const ConfigureRuleCluster& cluster);
  static std::vector<double> TestGetDualConditionTippingRuleWeights(const Manager& manager, const RefDefPair& pair);

  // Purity. What holds an entity on other terms than the usual ones, the inner tests tell.
  static PurityManager& TestGetPurityManager(const Manager& manager) { return manager.Purity(); }
  // The answer can be true, false or none. An optional that holds false still counts as true in a
  // condition, so a test must compare it with a value.
  static std::optional<bool> TestEntityIsImpure(Manager& manager, int entity) {
    return manager.Purity().EntityIsImpure(entity);
  }
  static std::optional<bool> TestEntityIsImpureIncludingConfigureConnections(Manager& manager, int entity) {
    // Counts configure connections as well and goes straight to the inner tests, so it can differ
    // from TestEntityIsImpure for the same entity.
    return Tests(manager).EntityIsImpureIncludingConfigureConnections(entity);
  }
  static bool TestIsPureQOREntity(Manager& manager, int entity, const ImpurityTests::Terms& terms) {
    return Tests(manager).IsPureQOREntity(entity, terms);
  }
  static bool TestIsPureQOREntityObjectCheck(Manager& manager, int entity, bool countFound) {
    // The middle argument is left at its default and countFound is the one field set, so all other
    // fields keep their initial values.
    return Tests(manager).IsPureQOREntityObjectCheck(entity, {}, {.countFound = countFound});
  }
  static bool TestIsPureQOREntityProfileOrSketchWireBodyEntityChecks(Manager& manager, int entity) {
    return Tests(manager).IsPureQOREntityProfileOrSketchWireBodyEntityChecks(entity);
  }
  static auto TestProfileVertexGetEquivalentPurityEntities(Manager& manager, int vertex) {
    return Tests(manager).ProfileVertexGetEquivalentPurityEntities(vertex);
  }
  static bool TestProfileVertexIsTangentPointOfRelaxedTangentAtEdgeRelation(Manager& manager, int vertex,
                                                                            const std::vector<int>& edges) {
    return Tests(manager).IsTangentPointOfRelaxedRelation(vertex, edges);
  }
  static bool TestShouldHeightLockProfileBcurve(Manager& manager, int edge) {
    return manager.Purity().ShouldHeightLockProfileBcurve(edge);
  }
  static ThicknessFacesRigidity TestDetermineThicknessFacesRigidity(Manager& manager, const std::vector<int>& faces,
                                                                    int plate) {
    return manager.Purity().DetermineThicknessFacesRigidity(faces, plate);
  }
  static ThicknessFacesRigidity TestIsThicknessFacePureEnoughToBeRigidToPlate(Manager& manager, int face, int plate) {
    // Puts the one face in a list and takes the same decision as
    // TestDetermineThicknessFacesRigidity, so both agree for a single face.
    return manager.Purity().DetermineThicknessFacesRigidity({face}, plate);
  }
  static bool TestExcludeThicknessFacesBecauseCPFUnder(Manager& manager, const std::vector<int>& faces) {
    return Tests(manager).ExcludeThicknessFacesBecauseCPFUnder(faces);
  }
  static void TestUpdateDependentChamferData(Manager& manager, int entity, std::vector<int>& next) {
    manager.Purity().expansion_->UpdateDependentChamferData(entity, next);
  }
  static std::set<int> TestGetAllPureFaces(const Manager& manager);  // that the solver need not know
  static std::set<int> TestGetProcessedForPureExpansion(const Manager& manager);
  static std::set<int> TestGetProcessedForDependentBlends(const Manager& manager);
  static void TestSetMaxSearchDepth(PureConnectionSearcher& searcher, std::size_t depth) {
    // The limit is set on the searcher handed in and not looked up through a manager, so set it
    // before that searcher is run.
    searcher.maxSearchDepth_ = depth;
  }

 private:
  // Both helpers look their part up afresh on each call, so tests that use several managers do not
  // get them mixed up.
  static ConnectedFlanges& Flanges(const Manager& manager) { return manager.SheetMetal().Flanges(); }
  // tests_ is dereferenced unchecked, so it must have been set.
  static ImpurityTests& Tests(const Manager& manager) { return *manager.Purity().tests_; }
};

}  // namespace VOVERAD019
