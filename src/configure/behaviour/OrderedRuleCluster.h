#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "configure/behaviour/ConfigureRuleCluster.h"

namespace VOVERAD019 {

class BehaviourGraph;
class Interaction;

// A cluster in the graph: where it stands among the others, and which of its rules is next. Kinds that know better how
// deep their subject lies, or whether a rule is worth a try, derive from it.
class OrderedRuleCluster {
 public:
  using Pairs = std::vector<RefDefPair>;

  // Of the kind that class and subject tell. [OrderedRuleClusterKinds.cpp]
  static std::unique_ptr<OrderedRuleCluster> Create(BehaviourGraph& graph, const ConfigureRuleCluster& cluster);
  virtual ~OrderedRuleCluster();

  const ConfigureRuleCluster& GetCluster() const { return cluster_; }
  Pairs GetRefDefPairs() const;      // of all rules, in their order
  int GetRuleCreationOrder() const;  // the position of the first rule; -1 for none
  virtual bool EquivalentTo(const OrderedRuleCluster& other) const;

  // For one choice of the next rule. The depths change with every search of the graph.
  virtual void ResetCachedDataOnNextRule();
  int GetClusterDepth() const;  // -1 when nothing of it was reached
  void SetClusterShouldBeAttempted(bool isWanted) { isToBeAttempted_ = isWanted; }
  std::optional<ConfigureRule> GetNextRuleToAttempt();
  bool IsDecided() const { return isDecided_; }  // the library has judged all its rules
  void Reopen() { isDecided_ = false; }

  bool CompareCluster(const OrderedRuleCluster& other) const;  // it comes first [OrderedRuleClusterOrder.cpp]

  std::string GetDebugString(int indent) const;  // its rules, a line for each

 protected:
  OrderedRuleCluster(BehaviourGraph& graph, const ConfigureRuleCluster& cluster);

  virtual int ComputeDepth() const { return GetLeastDepth(GetRefDefPairs()); }
  int GetLeastDepth(const Pairs& pairs) const;  // of their nodes
  virtual bool CheckIfClusterShouldBeAttempted() { return true; }
  virtual std::vector<ConfigureRule> GetRulesInAttemptOrder() { return cluster_.GetRules(); }
  virtual bool CanBeDecided() const { return true; }     // it offers no other rules later
  virtual bool WaitsForOthers() const { return false; }  // what becomes of a rule elsewhere lets it offer another one

  BehaviourGraph& graph_;
  const ConfigureRuleCluster cluster_;

 private:
  friend class ConfigureRuleClusterTester;

  using Key = std::vector<int>;

  std::optional<ConfigureRule> FindRuleToAttempt();

  // Compared number by number, the lower first.
  const Key& GetOrder() const;
  const std::vector<Key>& GetTieBreak() const;  // sets that decide where the order says nothing, one after the other
  void AppendSoftRuleOrder(Key& key) const;
  void AppendRelationEndOrder(Key& key) const;
  static int RuleTypeToInt(QOR::RuleType type);
  static bool IsASymmetricAboutB(Interaction& interaction, int a, int b);
  static bool ComesFirst(const Key& a, const Key& b);

  mutable int creationOrder_ = -1;
  mutable std::optional<int> depth_;
  mutable Key order_;
  mutable std::vector<Key> tieBreak_;
  bool isToBeAttempted_ = true;
  bool isDecided_ = false;
  int emptyAt_ = -1;  // it had no rule to offer then, as the graph counts its changes
};

}  // namespace VOVERAD019
