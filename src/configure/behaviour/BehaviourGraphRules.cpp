// Which rule is to be tried next.

#include <algorithm>

#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/OrderedRuleCluster.h"
#include "diagnostics/InfoCollector.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "solver/Solver.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

bool LocksOneAxis(const OrderedRuleCluster& cluster) {
  return cluster.GetCluster().GetBehaviourClass() == ConfigureRuleCluster::AxisLockingHotdog &&
         cluster.GetRefDefPairs().size() == 1;
}

}  // namespace

RuleNode* BehaviourGraph::NextRule() {
  if (!CompleteGraphDepthsWithBFS()) return nullptr;
  manager_.UpdateTippingData();
  const Stopwatch stopwatch;
  OrderRuleClusters();
  const std::optional<ConfigureRule> next = PickNextRule();
  GetInteraction().GetInfoCollector().IncrementRuleOrderingTime(stopwatch.TimeElapsedSeconds());
  if (!next) return nullptr;
  next->SetConfigureRuleStatus(manager_.GetSolver(), ConfigureRule::Taken);
  return manager_.GetSolver()->Rules().FindRuleNode(*manager_.GetAddedRule(*next));
}

bool BehaviourGraph::DefineRuleCluster(const ConfigureRuleCluster& cluster) {
  auto defined = OrderedRuleCluster::Create(*this, cluster);
  if (std::ranges::any_of(clusters_, [&](const auto& known) { return known->EquivalentTo(*defined); })) return false;
  clusters_.push_back(std::move(defined));
  haveClustersChanged_ = true;
  return true;
}

void BehaviourGraph::PreventTippingBehaviour(int rulePosition) {
  std::erase_if(clusters_, [&](const auto& cluster) {
    return cluster->GetCluster().GetBehaviourClass() == ConfigureRuleCluster::Tipping &&
           manager_.GetRules().GetRulePosition(cluster->GetCluster().GetRules().front()) == rulePosition;
  });
}

bool BehaviourGraph::CanRuleBeAttempted(const ConfigureRule& rule) const {
  return manager_.AreRuleNodeGeometriesExcited(rule) && manager_.GetRuleImposedStatus(rule) == DimSysRuleStatusUnknown;
}

// Merging keeps to its bounds whatever the comparison answers, and the order of equals.
void BehaviourGraph::OrderRuleClusters() {
  if (haveStatusesChanged_ || haveClustersChanged_) {
    const Stopwatch stopwatch;
    for (const auto& cluster : clusters_) cluster->ResetCachedDataOnNextRule();
    std::ranges::stable_sort(clusters_, [](const auto& a, const auto& b) { return a->CompareCluster(*b); });
    haveClustersChanged_ = false;
    GetInteraction().GetInfoCollector().IncrementSortClusterArrayTime(stopwatch.TimeElapsedSeconds());
  }
  for (const auto& cluster : clusters_) cluster->SetClusterShouldBeAttempted(true);
  for (OrderedRuleCluster* const cluster : GetClustersNotToBeAttempted()) cluster->SetClusterShouldBeAttempted(false);
  PopulateAmbiguousAxisLockingRulesMap();
  for (const auto& cluster : clusters_) cluster->CheckIfClusterShouldBeAttempted();
}

// Rules that were made of several were tried when they were made.
std::vector<OrderedRuleCluster*> BehaviourGraph::GetClustersNotToBeAttempted() const {
  std::vector<OrderedRuleCluster*> declined;
  if (GetInteraction().GetConfigureOptions()->GetAxisLockingMode() != QOR::AxisLockingModeOn) return declined;
  for (const auto& cluster : clusters_) {
    const bool isOfAxes = cluster->GetCluster().GetBehaviourClass() == ConfigureRuleCluster::AxisLockingHotdog;
    if (isOfAxes && cluster->GetRefDefPairs().size() > 1) declined.push_back(cluster.get());
  }
  return declined;
}

void BehaviourGraph::PopulateAmbiguousAxisLockingRulesMap() {
  ambiguousAxes_.clear();
  std::map<int, std::set<RefDefPair, RefDefPairLessThan>> byDepth;
  for (const auto& cluster : clusters_) {
    if (LocksOneAxis(*cluster)) byDepth[cluster->GetClusterDepth()].insert(cluster->GetRefDefPairs().front());
  }
  for (const auto& [depth, pairs] : byDepth) {
    if (pairs.size() < 2) continue;
    for (const RefDefPair& pair : pairs) ambiguousAxes_.try_emplace(pair, pairs.begin(), pairs.end());
  }
}

// Of several axes that lie equally deep, all are held or none. Trying a rule can define further clusters.
std::optional<ConfigureRule> BehaviourGraph::PickNextRule() {
  for (std::size_t i = 0; i < clusters_.size(); ++i) {
    const std::optional<ConfigureRule> rule = clusters_[i]->GetNextRuleToAttempt();
    if (!rule) continue;
    if (!LocksOneAxis(*clusters_[i])) return rule;
    const auto others = ambiguousAxes_.find(clusters_[i]->GetRefDefPairs().front());
    if (others == ambiguousAxes_.end()) return rule;
    const ConfigureRule composite = ConfigureRule::CreateDNMAxisLockingCompositeRule(others->second);
    if (!manager_.AddNewRule(composite).isNew || !CanRuleBeAttempted(composite)) continue;
    DefineRuleCluster({ConfigureRuleCluster::AxisLockingHotdog, {composite}});
    return composite;
  }
  return std::nullopt;
}

}  // namespace VOVERAD019
