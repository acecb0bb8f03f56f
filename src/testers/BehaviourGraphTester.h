/*
 * Opens the inside of a BehaviourGraph to tests: its nodes and objects, its breadth-first search,
 * its builders and its choice of the next rule. The functions are static and keep no state, so
 * whatever a call changes stays in the graph handed in and is seen by the next call. Nodes come
 * first, since the objects are built over them; a search then starts from seeds put in a queue at
 * depth 0. The cluster functions hang on two flags in the graph, one for changed statuses and one
 * for changed clusters.
 */
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphConnector.h"
#include "configure/behaviour/BehaviourGraphContourFlange.h"
#include "configure/behaviour/BehaviourGraphInstance.h"
#include "configure/behaviour/BehaviourGraphPattern.h"
#include "configure/behaviour/BehaviourGraphPlate.h"
#include "configure/behaviour/BehaviourGraphRelation.h"
#include "configure/behaviour/BehaviourGraphRule.h"
#include "configure/behaviour/BehaviourGraphSectionCluster.h"
#include "configure/behaviour/BehaviourGraphTopological.h"
#include "configure/behaviour/OrderedRuleCluster.h"
#include "testers/BehaviourGraphTestObject.h"

namespace VOVERAD019 {

// Several getters hand back references or pointers into the graph, so the graph must outlive what
// they return, and a later ordering or search can change what a held reference shows.
class BehaviourGraphTester {
 public:
  using Graph = BehaviourGraph;
  using Pairs = BehaviourGraph::Pairs;
  using Nodes = BehaviourGraph::Nodes;
  using BFSQueue = BehaviourGraph::SearchQueue;

  // Nodes and objects.
  static std::unique_ptr<BehaviourNode> TestCreateBehaviourNode(const Graph& graph) {
    // The node takes the current count as its index, 3 for a graph of three nodes, and an empty
    // pair. It belongs to the caller and is not put in the graph, so a second call before the
    // graph grows gives index 3 again.
    return std::make_unique<BehaviourNode>(static_cast<int>(graph.nodes_.size()), RefDefPair());
  }
  static BehaviourNode& TestFindOrCreateBehaviourNode(Graph& graph, const RefDefPair& pair) {
    return graph.FindOrCreateBehaviourNode(pair);
  }
  static BehaviourNode* TestFindBehaviourNode(const Graph& graph, const RefDefPair& pair) {
    return graph.FindBehaviourNode(pair);
  }
  static const auto& TestGetAllNodes(const Graph& graph) { return graph.GetAllNodes(); }
  static const auto& TestGetAllObjects(const Graph& graph) { return graph.GetAllObjects(); }
  static auto TestGetAllObjectsOfType(const Graph& graph, BehaviourGraphObjectType type) {
    return graph.GetAllObjectsOfType(type);
  }
  static auto* TestFindConnector(const Graph& graph, int connector) {
    return graph.FindObject(connector, BehaviourGraphObjectType::Connector);
  }
  static auto* TestFindPlate(const Graph& graph, int plate) {
    return graph.FindObject(plate, BehaviourGraphObjectType::Plate);
  }
  static BehaviourGraphConnectingObject* TestFindMirror(const Graph& graph, const Mirror& mirror);
  static std::set<int> TestFindIdenticalRDPs(const Graph& graph, const RefDefPair& pair);  // their entities

  // What an object is about.
  static Relation& TestGetRelation(const BehaviourGraphRelation& object) { return object.GetRelation(); }
  static QOR::RelationType TestGetRelationType(const BehaviourGraphRelation& object);
  static BehaviourNode& TestGetTopolNode(const BehaviourGraphTopological& object) { return object.GetCentre(); }
  // The same number that imposedRules_ holds for a rule: its position among the manager's rules,
  // or -1 if TestCreateBehaviourGraphRule was given a rule that is not stored there.
  static int TestGetConfigureRuleId(const BehaviourGraphRule& object) { return object.rule_; }

  // The search.
  static void TestBFSEnqueue(BFSQueue& queue, BehaviourNode& node) { queue.insert(&node); }
  // Unlike the overload without a depth, which inserts the node as it stands, this goes through
  // Graph::Enqueue and passes on a depth.
  static void TestBFSEnqueue(BFSQueue& queue, BehaviourNode& node, int depth) { Graph::Enqueue(queue, node, depth); }
  static void TestBFSEnqueueAndMarkSeeds(BFSQueue& queue, const Nodes& seeds) {
    // Depth 0 makes the seeds the start from which other depths count.
    for (BehaviourNode* const seed : seeds) Graph::Enqueue(queue, *seed, 0);
  }
  // The queue must not be empty here or in TestBFSDequeue, as begin() of an empty set cannot be
  // dereferenced or extracted.
  static BehaviourNode& TestBFSQueueFront(const BFSQueue& queue) { return **queue.begin(); }
  // Extracting takes the pointer out of the queue and leaves the node itself alone, so the
  // returned reference stays good after the temporary handle is gone.
  static BehaviourNode& TestBFSDequeue(BFSQueue& queue) { return *queue.extract(queue.begin()).value(); }
  static void TestBFSResetAllObjects(Graph& graph) { graph.ResetSearch(); }
  // The greatest depth of all nodes. On request it goes through all that it reaches, whatever can move.
  static int TestBreadthFirstSearchFrom(Graph& graph, const Nodes& seeds, bool markAll);
  static bool TestCompleteGraphDepthsWithBFS(Graph& graph, const Pairs* seeds) {
    return graph.CompleteGraphDepthsWithBFS(seeds);
  }
  static bool TestIsConfiguredAndFreeToMove(const Graph& graph, const BehaviourNode& node) {
    return graph.IsConfiguredAndFreeToMove(node);
  }
  static void TestResetBFSNodeStatus(const BehaviourGraphPattern& pattern);
  static bool TestDoesGraphSummaryIdentifyChange(Graph& graph) { return graph.HaveStatusesChanged(); }
  static const auto& TestGetSummaryOfPreviousGraphStatuses(const Graph& graph) { return graph.lastStatuses_; }
  static bool TestGetCompletingGraphHasResultedInChanges(const Graph& graph) { return graph.haveStatusesChanged_; }
  // Raising the flag by hand also makes TestIsClusterArraySortingRequired answer true, whatever
  // the clusters flag says.
  static void TestSetCompletingGraphHasResultedInChanges(Graph& graph, bool hasChanged) {
    graph.haveStatusesChanged_ = hasChanged;
  }

  // Objects by themselves, without what a builder finds for them.
  static auto& TestCreateBehaviourGraphConnector(Graph& graph, int connector,
                                                 const BehaviourGraphConnector::Parts& parts) {
    // The connector's number goes to Add as well as to the object, as it does for a plate. Objects
    // such as instances and rules have no such number and leave the argument out.
    return graph.Add(std::make_unique<BehaviourGraphConnector>(graph, connector, parts), connector);
  }
  static BehaviourGraphConnectingObject& TestCreateBehaviourGraphContourFlange(
      Graph& graph, const ContourFlange& flange, const BehaviourGraphContourFlange::Positions& faces,
      QOR::ContourFlangeEditType type);
  static BehaviourGraphConnectingObject& TestCreateBehaviourGraphGeneralCorner(Graph& graph, const Corner& corner,
                                                                               int row, const Nodes& layerFaces,
                                                                               const Nodes& labelFaces);
  static auto& TestCreateBehaviourGraphInstance(Graph& graph, BehaviourNode& inPart, BehaviourNode& inInstance) {
    return graph.Add(std::make_unique<BehaviourGraphInstance>(graph, inPart, inInstance));
  }
  static auto& TestCreateBehaviourGraphPlate(Graph& graph, int plate, const Nodes& layerFaces,
                                             const Nodes& thicknessFaces, const Nodes& healPlanes) {
    return graph.Add(std::make_unique<BehaviourGraphPlate>(graph, plate, layerFaces, thicknessFaces, healPlanes),
                     plate);
  }
  static auto& TestCreateBehaviourGraphSectionCluster(Graph& graph, BehaviourNode& entity,
                                                      const Nodes& sourcesAndPlane) {
    return graph.Add(std::make_unique<BehaviourGraphSectionCluster>(graph, entity, sourcesAndPlane));
  }
  static auto& TestCreateBehaviourGraphTopological(Graph& graph, BehaviourNode& centre, const Nodes& neighbours) {
    // Add gets the centre's entity as number only with two or more neighbours: for centre 40, two
    // neighbours give 40, while one or none gives 0.
    return graph.Add(std::make_unique<BehaviourGraphTopological>(graph, centre, neighbours, std::set<int>()),
                     neighbours.size() > 1 ? centre.GetRefDefPair().entity : 0);
  }
  static auto& TestCreateBehaviourGraphRule(Graph& graph, BehaviourNode& a, BehaviourNode& b,
                                            const ConfigureRule& rule) {
    // A rule that the manager does not store gets position -1, so add it to the manager first if
    // the test needs a real position.
    const int position = graph.GetManager().GetRules().GetRulePosition(rule).value_or(-1);
    return graph.Add(std::make_unique<BehaviourGraphRule>(graph, position, Nodes{&a, &b}));
  }
  static auto& TestCreateTestGraphObject(Graph& graph, const Nodes& nodes) {
    return graph.Add(std::make_unique<BehaviourGraphTestObject>(graph, nodes));
  }
  // As if the library had given the rule that answer.
  static auto TestRuleGetConnectedNodes(Graph& graph, BehaviourGraphRule& rule, DimSysRuleStatus status,
                                        BehaviourNode& from) {
    // Erasing first removes an imposed answer from an earlier call. Only DimSysRuleStatusImposed
    // puts the rule back, so all other statuses count alike as not imposed, and the graph keeps
    // this state after the call.
    graph.imposedRules_.erase(rule.rule_);
    if (status == DimSysRuleStatusImposed) graph.imposedRules_.insert(rule.rule_);
    return rule.FollowFrom(from);
  }

  // The builders.
  static void TestAddConnector(Graph& graph, int connector, bool isRadiusLinkedToAxisOffset,
                               const CoordinateSystem* system) {
    graph.AddConnector(connector, isRadiusLinkedToAxisOffset, system, false);
  }
  static void TestAddContourFlangeColumn(Graph& graph, ContourFlange& flange, int column) {
    graph.AddContourFlangeColumn(flange, column);
  }
  static void TestAddContourFlangeRow(Graph& graph, ContourFlange& flange, int row) {
    graph.AddContourFlangeRow(flange, row);
  }
  static void TestAddEquivalenceClass(Graph& graph, EquivalenceClass& equivalenceClass) {
    graph.AddEquivalenceClass(equivalenceClass, false);
  }
  static void TestAddFixedOccurencePattern(Graph& graph, Pattern& pattern, const std::vector<Reference*>& members) {
    graph.AddFixedOccurrencePattern(pattern, members);
  }
  static void TestAddRigidOccurencePattern(Graph& graph, Pattern& pattern) {
    graph.AddRigidOccurrencePattern(pattern, false);
  }
  static void TestAddGeneralCornerRow(Graph& graph, const Corner& corner, int row, const std::pair<int, int>& plates) {
    graph.AddGeneralCornerRow(corner, row, plates);
  }
  static void TestAddPlate(Graph& graph, int plate) { graph.AddPlate(plate); }
  static void TestAddThicknessFace(Graph& graph, int plate, int face, ThicknessFacesRigidity rigidity) {
    graph.AddThicknessFace(plate, face, rigidity);
  }

  // The choice of a rule.
  static RuleNode* TestNextRule(Graph& graph) { return graph.NextRule(); }
  static const auto& TestOrderRuleClusters(Graph& graph) {
    // Set before ordering so that the clusters are ordered for statuses that count as changed,
    // even in a graph where nothing has happened yet.
    graph.haveStatusesChanged_ = true;
    graph.OrderRuleClusters();
    return graph.clusters_;
  }
  static const auto& TestGetSTLSortedClusterArray(Graph& graph) {
    // Sorts the graph's own array in place and raises no flag beforehand, unlike
    // TestOrderRuleClusters; both return that same array, not a copy.
    graph.SortRuleClusters();
    return graph.clusters_;
  }
  static auto TestReplaceAxisLockingRuleWithComposite(Graph& graph, const ConfigureRule& rule,
                                                      const OrderedRuleCluster& cluster) {
    return graph.ReplaceAxisLockingRuleWithComposite(rule, cluster);
  }
  static const auto& TestGetDefinedRuleClusters(const Graph& graph) { return graph.GetDefinedRuleClusters(); }
  static const auto& TestPopulateAmbiguousAxisLockingRulesMap(Graph& graph) {
    graph.PopulateAmbiguousAxisLockingRulesMap();
    return graph.ambiguousAxes_;
  }
  static auto TestRePopulateClustersToNotBeAttempted(const Graph& graph) { return graph.GetClustersNotToBeAttempted(); }
  static bool TestGetClusterArrayWasModifiedSinceLastSort(const Graph& graph) { return graph.haveClustersChanged_; }
  static bool TestIsClusterArraySortingRequired(const Graph& graph) {
    // Either flag is enough; TestGetClusterArrayWasModifiedSinceLastSort reads just the second.
    return graph.haveStatusesChanged_ || graph.haveClustersChanged_;
  }
  static const ConfigureRule* TestFindRuleInArrayFromCreationOrderID(const Graph& graph,
                                                                     int position);  // null for none
};

}  // namespace VOVERAD019
