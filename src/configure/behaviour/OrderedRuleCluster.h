#pragma once

#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "configure/behaviour/ConfigureRuleCluster.h"

namespace VOVERAD019 {

class BehaviourGraph;

// A cluster in the graph: where it stands among the others, and which of its rules is next. Kinds that know better how
// deep their subject lies, or whether a rule is worth a try, derive from it.
class OrderedRuleCluster {
 public:
  using Pairs = std::vector<RefDefPair>;

  static std::unique_ptr<OrderedRuleCluster> Create(BehaviourGraph& graph, const ConfigureRuleCluster& cluster);
  virtual ~OrderedRuleCluster();

  const ConfigureRuleCluster& GetCluster() const { return cluster_; }
  Pairs GetRefDefPairs() const;  // of all rules, in their order
  virtual bool EquivalentTo(const OrderedRuleCluster& other) const;

  // For one choice of the next rule. The depths change with every search of the graph.
  virtual void ResetCachedDataOnNextRule();
  virtual int GetClusterDepth() const;                         // -1 when nothing of it was reached
  bool CompareCluster(const OrderedRuleCluster& other) const;  // it comes first
  void SetClusterShouldBeAttempted(bool isWanted) { isToBeAttempted_ = isWanted; }
  virtual void CheckIfClusterShouldBeAttempted() {}
  std::optional<ConfigureRule> GetNextRuleToAttempt();

 protected:
  OrderedRuleCluster(BehaviourGraph& graph, const ConfigureRuleCluster& cluster);

  virtual std::vector<ConfigureRule> GetRulesInAttemptOrder() { return cluster_.GetRules(); }
  virtual const std::set<int>& GetClusterIDs();

  BehaviourGraph& graph_;
  const ConfigureRuleCluster cluster_;
  bool isToBeAttempted_ = true;
};

}  // namespace VOVERAD019
