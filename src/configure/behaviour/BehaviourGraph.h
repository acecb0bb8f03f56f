#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "configure/behaviour/BehaviourNode.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class BehaviourGraphConnectingObject;
class BehaviourGraphGeneralCorner;
class BehaviourGraphPattern;
class ConfigureManager2;
class ConfigureManagerBase;
class ConfigureRule;
class ConfigureRuleCluster;
class ContourFlange;
class CoordinateSystem;
class Corner;
class Dimension;
class EquivalenceClass;
class FoundData;
class Interaction;
class Loop;
class Mirror;
class OrderedRuleCluster;
class Pattern;
class PatternPosition;
class Reference;
class Relation;
class RuleNode;
class SectionClusterData;
class Slotdog;
class VirtualVertex;
enum class BehaviourGraphObjectType : int;
enum class ThicknessFacesRigidity;
struct BehaviourGraphEntityDepthStruct_s;

// How the second configure algorithm has come from what is edited to all that it has found: the nearer a rule's
// entities lie to the edit, the earlier it is tried.
class BehaviourGraph {
 public:
  using Pairs = std::vector<RefDefPair>;
  using Nodes = std::vector<BehaviourNode*>;

  static BehaviourGraph* OfManager(ConfigureManagerBase& manager);  // null for one that has none

  explicit BehaviourGraph(ConfigureManager2& manager);
  ~BehaviourGraph();
  BehaviourGraph(const BehaviourGraph&) = delete;
  BehaviourGraph& operator=(const BehaviourGraph&) = delete;

  ConfigureManager2& GetManager() const { return manager_; }
  Interaction& GetInteraction() const;

  // Nodes and objects. [BehaviourGraph.cpp]
  BehaviourNode& FindOrCreateBehaviourNode(const RefDefPair& pair);
  BehaviourNode* FindBehaviourNode(const RefDefPair& pair) const;
  BehaviourGraphConnectingObject* FindObject(int tag, BehaviourGraphObjectType type) const;
  // Without a tag it is not to be found again. The first of a tag stays.
  template <class Kind>
  Kind& Add(std::unique_ptr<Kind> object, int tag = 0) {
    Kind& added = *object;
    AddObject(std::move(object), tag);
    return added;
  }
  const auto& GetAllNodes() const { return nodes_; }
  const auto& GetAllObjects() const { return objects_; }
  std::vector<BehaviourGraphConnectingObject*> GetAllObjectsOfType(BehaviourGraphObjectType type) const;

  // Depths. A host that stops the search leaves them as far as it came: false. Seeds given once hold for later searches
  // too, which then go through all that does not move. [BehaviourGraphSearch.cpp]
  bool CompleteGraphDepthsWithBFS(const Pairs* seeds = nullptr);
  std::map<int, Pairs> GetRefDefPairsByMinDepthToSeeds() const;
  std::vector<BehaviourGraphEntityDepthStruct_s> DebugGetEntitiesDepth() const;
  int GetDepth(const FoundData& data) const;  // -1 when it is not reached

  // Rules. [BehaviourGraphRules.cpp]
  RuleNode* NextRule();                                         // null when there is none left, or the host stops it
  bool DefineRuleCluster(const ConfigureRuleCluster& cluster);  // false when an equal one is there
  void PreventTippingBehaviour(int rulePosition);
  bool IsRuleImposed(int rulePosition) const { return imposedRules_.contains(rulePosition); }  // as of the last search
  bool CanRuleBeAttempted(const ConfigureRule& rule);
  const auto& GetDefinedRuleClusters() const { return clusters_; }
  // Of what says which rules can be tried, but for the library's answers to them. While the number is the same, who had
  // no rule to offer has none.
  int CountChanges() const { return changes_; }
  void NoteChange() { ++changes_; }

  // What the solver says. None when it cannot tell. [BehaviourGraphServices.cpp]
  std::optional<bool> IsConfigured(const RefDefPair& pair) const;
  std::optional<bool> IsAbleToMove(const RefDefPair& pair) const;  // by itself, with its group, or with a pivot
  std::optional<bool> IsPlateAbleToMove(int plate) const;
  std::optional<bool> IsEntityGroupAbleToMove(const RefDefPair& pair) const;
  bool IsFixed(const RefDefPair& pair) const;  // nothing can tip it: it cannot move, or its pivots hold it
  Pairs GetRigidlyConnectedRefDefPairs(const RefDefPair& pair) const;  // without itself
  DimSysRuleStatus FindRuleStatusByIndex(int rulePosition) const;
  std::string DebugGetRuleString(int rulePosition) const;

  // The structures that a configure finds. [BehaviourGraphBuild.cpp, BehaviourGraphBuildClasses.cpp,
  // BehaviourGraph.cpp]
  using References = std::vector<Reference*>;
  using SymmetricPair = std::pair<const Mirror*, std::pair<Reference*, Reference*>>;
  using SymmetricGroups = std::pair<const Mirror*, std::pair<References, References>>;
  void AddInitialSeeds(const Pairs& seeds);
  void AddEffectivelySelectedEntities(const Pairs& pairs);
  void AddRelation(Relation& relation);
  void AddRelationMostNormal(Relation& relation, const Pairs& ends);
  void AddEquivalenceClass(EquivalenceClass& equivalenceClass, bool addHeadReference);
  void AddSubEquivalenceClasses(EquivalenceClass& equivalenceClass);
  void AddDimension(Dimension& dimension);
  void AddRule(const ConfigureRule& rule);
  void AddMirrorSymmetries(const std::vector<SymmetricPair>& pairs);
  // With mirrors that are rigid as a whole, and groups in no symmetry. Sides that do not pair up end it.
  void AddMirrorGroupSymmetries(const std::vector<SymmetricGroups>& symmetries,
                                const std::vector<Mirror*>& rigidMirrors, const std::vector<References>& rigidGroups);
  void AddTopological(int entity, const std::vector<int>& neighbours, const std::set<int>& atSameDepth = {});
  void AddVirtualVertex(VirtualVertex& virtualVertex);
  void AddVirtualVertexToEntity(VirtualVertex& virtualVertex, const RefDefPair& entity);
  void AddVirtualGeometryToEntity(const RefDefPair& geometry, const RefDefPair& entity, int increment);
  void AddOffsetCluster(const std::vector<int>& side1, const std::vector<int>& side2, int alignment);
  void AddOffsetCurve(const RefDefPair& curve, const RefDefPair& base);
  void AddBlend(int blend, const std::vector<int>& supports);
  void AddBodyCoordinateSystem(const Pairs& pairs);
  void AddSectionCluster(const SectionClusterData& cluster);

  // Of sheet metal, loops and features. [BehaviourGraphBuildFeatures.cpp]
  void AddPlate(int plate);
  void AddHealPlaneToPlate(int plate, const Reference& healPlane);
  void AddThicknessFace(int plate, int face, ThicknessFacesRigidity rigidity);  // nothing for those it does not know
  void AddConnector(int connector, bool isRadiusLinkedToAxisOffset, const CoordinateSystem* system,
                    bool updateExisting);
  void AddContourFlange(ContourFlange& flange);
  void AddContourFlangeColumn(ContourFlange& flange, int column);
  void AddContourFlangeRow(ContourFlange& flange, int row);
  void AddGeneralCornerRow(const Corner& corner, int row, const std::pair<int, int>& plates);
  void AddGeneralCornerRowLabelFaces(const Corner& corner, int row, const std::vector<int>& faces);
  void AddSlotdog(const Slotdog& slotdog);
  BehaviourGraphConnectingObject* FindSlotdogObject(int index) const;
  void AddRPF(int feature);
  void AddLoop(Loop& loop);

  // Patterns: as far as a position tells, or as a whole. [BehaviourGraphBuildPatterns.cpp]
  void AddFacePattern(const PatternPosition& position);
  void AddFixedOccurrencePattern(Pattern& pattern, const References& members);  // whose shape changes
  void AddFixedPatternVertexGroup(Pattern& pattern, const std::vector<int>& vertices);
  void AddRigidOccurrencePattern(Pattern& pattern, bool onlyFirstMember);

 private:
  friend class BehaviourGraphTester;

  void AddObject(std::unique_ptr<BehaviourGraphConnectingObject> object, int tag);

  // Of the building.
  using NodeSet = std::set<const BehaviourNode*, BehaviourNodeLessThan>;
  Nodes TakeNewNodes(const Pairs& pairs, NodeSet& taken);
  std::vector<Nodes> GetEndsOfRelation(Relation& relation, NodeSet& taken);
  std::vector<Nodes> GetSymmetricBoundaryNodePairs(Relation& relation);
  Nodes GetNodes(const References& references);
  BehaviourGraphPattern& GetOrAddPattern(Pattern& pattern);
  bool AddOccurrence(BehaviourGraphPattern& object, int occurrence, bool onlyFirstMember);  // false: none is there
  Nodes GetNodesOfRule(const ConfigureRule& rule);
  void AddClass(EquivalenceClass& equivalenceClass);
  void AddMembers(EquivalenceClass& equivalenceClass, const Pairs& members);
  void AddSymmetry(const Mirror& mirror, const References& left, const References& right);

  Nodes GetNodesOf(const std::vector<int>& entities);
  Nodes GetNodesOfExisting(const std::vector<const Reference*>& references);  // some may be missing
  void AddFlangePlates(ContourFlange& flange, QOR::ContourFlangeEditType type,
                       const std::vector<std::pair<int, int>>& places);
  BehaviourGraphGeneralCorner& FindOrCreateGeneralCornerObject(const Corner& corner);

  // Of the search.
  bool IsConfiguredAndFreeToMove(const BehaviourNode& node) const;
  struct SearchOrder {
    bool operator()(const BehaviourNode* a, const BehaviourNode* b) const;
  };
  using SearchQueue = std::set<BehaviourNode*, SearchOrder>;
  Nodes GetSeedNodes() const;
  void ResetSearch();
  bool SearchFrom(const Nodes& seeds);
  static void Enqueue(SearchQueue& queue, BehaviourNode& node, int depth);
  bool ExpandNode(SearchQueue& queue, BehaviourNode& node);
  bool HaveStatusesChanged();  // since it was asked last
  bool SearchIfNeeded();       // false when the host stops it

  // Of the choice of a rule.
  static std::pair<int, int> GetKey(const OrderedRuleCluster& cluster);
  bool CanHoldToWhatStandsStill(const ConfigureRule& rule);
  void OrderRuleClusters();
  void SortRuleClusters();
  void LearnWhatBecameOfRules();
  auto OpenClusters() const { return std::span(clusters_.data(), openClusterCount_); }  // not decided by the last order
  std::vector<OrderedRuleCluster*> GetClustersNotToBeAttempted() const;
  void PopulateAmbiguousAxisLockingRulesMap();
  std::optional<ConfigureRule> PickNextRule();
  std::optional<ConfigureRule> PickFirstRule();
  std::optional<ConfigureRule> ReplaceAxisLockingRuleWithComposite(const ConfigureRule& rule,
                                                                   const OrderedRuleCluster& cluster);

  ConfigureManager2& manager_;
  std::map<RefDefPair, std::unique_ptr<BehaviourNode>, RefDefPairLessThan> nodes_;
  std::vector<std::unique_ptr<BehaviourGraphConnectingObject>> objects_;  // in the order of adding
  std::map<std::pair<BehaviourGraphObjectType, int>, BehaviourGraphConnectingObject*> objectsByTag_;
  Pairs seeds_;                                               // that take the place of the operation's
  std::set<RefDefPair, RefDefPairLessThan> sectionEntities_;  // in the section's instance, that are added already

  std::vector<std::unique_ptr<OrderedRuleCluster>> clusters_;  // by the last order, the new ones at the end
  std::size_t openClusterCount_ = 0;
  std::multimap<std::pair<int, int>, OrderedRuleCluster*> clustersByKey_;
  std::set<int> ties_;            // positions of the rules that lead from one entity to another where they hold
  std::set<int> imposedRules_;    // positions in the configure
  std::optional<int> triedRule_;  // since the last search
  int rebuiltRuleCount_ = 0;
  std::set<RefDefPair, RefDefPairLessThan> heldEnds_;              // of rules that hold to what stands still
  std::map<RefDefPair, Pairs, RefDefPairLessThan> ambiguousAxes_;  // equally deep: one rule holds them all
  std::map<RefDefPair, BehaviourNode::Status, RefDefPairLessThan> lastStatuses_;
  int changesOfTies_ = 0;
  // What decided the last search for a rule: changes of freedom, the solver's nodes, nodes and objects, changes of
  // ties.
  std::tuple<int, std::size_t, std::size_t, std::size_t, int> searched_;
  bool haveStatusesChanged_ = true;
  bool haveClustersChanged_ = true;
  int changes_ = 0;
};

}  // namespace VOVERAD019
