// Which rule is to be tried next.

#include <algorithm>

#include "common/Stopwatch.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/OrderedRuleCluster.h"
#include "configure/behaviour/TippingRulePrioritiser.h"
#include "diagnostics/InfoCollector.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "solver/Solver.h"
#include "solver/dimsys/GNode.h"
#include "solver/nodes/RuleNode.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

// Tells an axis that stands alone from a composite, which has more than one pair.
bool LocksOneAxis(const OrderedRuleCluster& cluster) {
  return cluster.GetCluster().GetBehaviourClass() == ConfigureRuleCluster::AxisLockingHotdog &&
         cluster.GetRefDefPairs().size() == 1;
}

}  // namespace

// The search comes first because the order of the clusters rests on its depths. Null means either
// that the search was stopped or that no open cluster has a rule left to try. The position of the
// chosen rule is kept in triedRule_, from which the next call learns whether it was imposed.
RuleNode* BehaviourGraph::NextRule() {
  if (!SearchIfNeeded()) return nullptr;
  manager_.UpdateTippingData();
  const Stopwatch stopwatch;
  OrderRuleClusters();
  const std::optional<ConfigureRule> next = PickNextRule();
  GetInteraction().GetInfoCollector().IncrementRuleOrderingTime(stopwatch.TimeElapsedSeconds());
  if (!next) return nullptr;
  triedRule_ = manager_.GetRules().GetRulePosition(*next);
  next->SetConfigureRuleStatus(manager_.GetSolver(), ConfigureRule::Taken);
  return manager_.GetSolver()->Rules().FindRuleNode(*manager_.GetAddedRule(*next));
}

// Returns false and drops the new cluster if an equivalent one is known. The key merely narrows
// down the candidates, and EquivalentTo decides among them.
bool BehaviourGraph::DefineRuleCluster(const ConfigureRuleCluster& cluster) {
  auto defined = OrderedRuleCluster::Create(*this, cluster);
  const auto key = GetKey(*defined);
  const auto [first, last] = clustersByKey_.equal_range(key);
  if (std::any_of(first, last, [&](const auto& known) { return known.second->EquivalentTo(*defined); })) return false;
  // The map keeps a plain pointer to what clusters_ owns, so it has to be taken before the cluster
  // is moved away.
  clustersByKey_.emplace(key, defined.get());
  clusters_.push_back(std::move(defined));
  haveClustersChanged_ = true;
  return true;
}

// Clusters that can be equivalent have one key.
std::pair<int, int> BehaviourGraph::GetKey(const OrderedRuleCluster& cluster) {
  const ConfigureRuleCluster::ClusterBehaviourClass behaviour = cluster.GetCluster().GetBehaviourClass();
  if (behaviour == ConfigureRuleCluster::Tipping) return {behaviour, cluster.GetRuleCreationOrder()};
  const Pairs pairs = cluster.GetRefDefPairs();
  // The instance is not part of the key: the same entity in two instances shares a key, and the
  // full comparison has to tell them apart.
  return {behaviour, pairs.empty() ? 0 : pairs.front().entity};
}

void BehaviourGraph::PreventTippingBehaviour(int rulePosition) {
  // The map entries go before the clusters they point to. If there are none, nothing else is
  // touched.
  if (!clustersByKey_.erase({ConfigureRuleCluster::Tipping, rulePosition})) return;
  std::erase_if(clusters_, [&](const auto& cluster) {
    return cluster->GetCluster().GetBehaviourClass() == ConfigureRuleCluster::Tipping &&
           cluster->GetRuleCreationOrder() == rulePosition;
  });
  // Keeps the index in PickFirstRule within the shortened list. The exact count is set by the next
  // sort, which the flag below brings about.
  openClusterCount_ = std::min(openClusterCount_, clusters_.size());
  haveClustersChanged_ = true;
}

// A rule that already has a verdict is not tried again. The second test can add to heldEnds_ and
// bring in further rule data, so this is more than a query.
bool BehaviourGraph::CanRuleBeAttempted(const ConfigureRule& rule) {
  if (manager_.GetRuleImposedStatus(rule) != DimSysRuleStatusUnknown) return false;
  return manager_.AreRuleNodeGeometriesExcited(rule) || CanHoldToWhatStandsStill(rule);
}

// The library never reaches what stays, and a rule can hold to that, too. The host's own rules there are known then,
// and all that is about such an end can be tried: what is to keep it in its place comes before what would take it
// along.
bool BehaviourGraph::CanHoldToWhatStandsStill(const ConfigureRule& rule) {
  const ConfigureRule* const added = manager_.GetAddedRule(rule);
  const RuleNode* const node = added ? manager_.GetSolver()->Rules().FindRuleNode(*added) : nullptr;
  if (!node) return false;
  const auto hasReached = [](const std::vector<GNode*>& group) {
    return std::ranges::any_of(group, &GNode::IsReached);
  };
  const Pairs ends = rule.GetPairs();
  // With no geometry of the rule reached, it can be tried only if all of its ends are already
  // held. Such a rule adds no ends itself.
  if (std::ranges::none_of(node->GetGNodeArrays(), hasReached)) {
    return std::ranges::all_of(ends, [this](const RefDefPair& end) { return heldEnds_.contains(end); });
  }
  // Here some of the geometry is reached, so the ends become held. Inserting tells whether an end
  // is new, and its connected rule data is thus added once.
  for (const RefDefPair& end : ends) {
    if (end.entity && heldEnds_.insert(end).second) manager_.Relations().AddConnectedRuleData(end);
  }
  return true;
}

// If neither statuses nor clusters have changed, the last order and flags still stand. Otherwise
// sorting comes first, as it settles which clusters are open, and all of these are allowed before
// some are declined, which clears flags left from an earlier round.
void BehaviourGraph::OrderRuleClusters() {
  if (!haveStatusesChanged_ && !haveClustersChanged_) return;
  SortRuleClusters();
  for (const auto& cluster : OpenClusters()) cluster->SetClusterShouldBeAttempted(true);
  for (OrderedRuleCluster* const cluster : GetClustersNotToBeAttempted()) cluster->SetClusterShouldBeAttempted(false);
  PopulateAmbiguousAxisLockingRulesMap();
}

// Merging keeps to its bounds whatever the comparison answers, and the order of equals.
void BehaviourGraph::SortRuleClusters() {
  const Stopwatch stopwatch;
  // Decided clusters move to the back and are neither sorted nor visited. Of five clusters with
  // two decided, the first three are open.
  const auto decided =
      std::ranges::stable_partition(clusters_, [](const auto& cluster) { return !cluster->IsDecided(); });
  openClusterCount_ = decided.begin() - clusters_.begin();
  // The comparison must not use data cached before the latest search.
  for (const auto& cluster : OpenClusters()) cluster->ResetCachedDataOnNextRule();
  std::ranges::stable_sort(clusters_.begin(), decided.begin(),
                           [](const auto& a, const auto& b) { return a->CompareCluster(*b); });
  haveClustersChanged_ = false;
  GetInteraction().GetInfoCollector().IncrementSortClusterArrayTime(stopwatch.TimeElapsedSeconds());
}

// The library judges one rule at a time, and judges it anew when its geometry has become part of something else.
void BehaviourGraph::LearnWhatBecameOfRules() {
  const auto isImposed = [this](int rule) { return FindRuleStatusByIndex(rule) == DimSysRuleStatusImposed; };
  const int rebuilt = manager_.GetSolver()->Rules().CountRebuiltRules();
  // After a rebuild, earlier verdicts may no longer hold: rules that are not imposed any more are
  // forgotten, and every cluster is opened again. Each forgotten rule raises changesOfTies_, which
  // makes SearchIfNeeded search anew.
  if (std::exchange(rebuiltRuleCount_, rebuilt) != rebuilt) {
    changesOfTies_ += static_cast<int>(std::erase_if(imposedRules_, [&](int rule) { return !isImposed(rule); }));
    for (const auto& cluster : clusters_) cluster->Reopen();
    NoteChange();
    haveClustersChanged_ = true;
  }
  // Taking the value also clears it, so one attempt is counted once.
  const std::optional<int> tried = std::exchange(triedRule_, std::nullopt);
  if (!tried || !isImposed(*tried)) return;
  imposedRules_.insert(*tried);
  // Adds one if the rule is among the ties and nothing otherwise, so imposing any other rule does
  // not cause a search by this counter.
  changesOfTies_ += ties_.contains(*tried);
}

// Rules that were made of several were tried when they were made.
std::vector<OrderedRuleCluster*> BehaviourGraph::GetClustersNotToBeAttempted() const {
  std::vector<OrderedRuleCluster*> declined;
  if (GetInteraction().GetConfigureOptions()->GetAxisLockingMode() != QOR::AxisLockingModeOn) return declined;
  for (const auto& cluster : OpenClusters()) {
    const bool isOfAxes = cluster->GetCluster().GetBehaviourClass() == ConfigureRuleCluster::AxisLockingHotdog;
    if (isOfAxes && cluster->GetRefDefPairs().size() > 1) declined.push_back(cluster.get());
  }
  return declined;
}

void BehaviourGraph::PopulateAmbiguousAxisLockingRulesMap() {
  ambiguousAxes_.clear();
  // Axes count as ambiguous when at least two different ones share a depth. With A and B at 2 and
  // C at 3, both A and B map to the list of A and B, and C gets no entry. The set keeps one axis
  // that occurs in two clusters from passing for two.
  std::map<int, std::set<RefDefPair, RefDefPairLessThan>> byDepth;
  for (const auto& cluster : OpenClusters()) {
    if (LocksOneAxis(*cluster)) byDepth[cluster->GetClusterDepth()].insert(cluster->GetRefDefPairs().front());
  }
  for (const auto& [depth, pairs] : byDepth) {
    if (pairs.size() < 2) continue;
    for (const RefDefPair& pair : pairs) ambiguousAxes_.try_emplace(pair, pairs.begin(), pairs.end());
  }
}

// A rule can bring in what an earlier one is about, which is tried first then.
std::optional<ConfigureRule> BehaviourGraph::PickNextRule() {
  std::optional<ConfigureRule> rule;
  std::size_t knownEnds = 0;
  // A pass that adds held ends is repeated and its choice dropped, because the rule data it
  // brought in may hold something that comes earlier. The loop ends with the first pass that adds
  // none.
  do {
    knownEnds = heldEnds_.size();
    rule = PickFirstRule();
    if (heldEnds_.size() != knownEnds) NoteChange();
  } while (heldEnds_.size() != knownEnds);
  return rule;
}

// Trying a rule can define further clusters.
std::optional<ConfigureRule> BehaviourGraph::PickFirstRule() {
  manager_.GetTippingRulePriority().BeginChoice();
  // An index is used because DefineRuleCluster can append to clusters_ during the loop, which
  // would invalidate iterators. What is appended lies beyond the open count and waits for the next
  // sort.
  for (std::size_t i = 0; i < openClusterCount_; ++i) {
    std::optional<ConfigureRule> rule = clusters_[i]->GetNextRuleToAttempt();
    if (rule) rule = ReplaceAxisLockingRuleWithComposite(*rule, *clusters_[i]);
    if (rule) return rule;
  }
  return std::nullopt;
}

// Of several axes that lie equally deep, all are held or none. Any other rule stands for itself.
std::optional<ConfigureRule> BehaviourGraph::ReplaceAxisLockingRuleWithComposite(const ConfigureRule& rule,
                                                                                 const OrderedRuleCluster& cluster) {
  if (!LocksOneAxis(cluster)) return rule;
  const auto others = ambiguousAxes_.find(cluster.GetRefDefPairs().front());
  if (others == ambiguousAxes_.end()) return rule;
  const ConfigureRule composite = ConfigureRule::CreateDNMAxisLockingCompositeRule(others->second);
  // If the composite is already known or cannot be attempted, the single axis is not tried in its
  // place, and PickFirstRule goes on to the next cluster.
  if (!manager_.AddNewRule(composite).isNew || !CanRuleBeAttempted(composite)) return std::nullopt;
  DefineRuleCluster({ConfigureRuleCluster::AxisLockingHotdog, {composite}});
  return composite;
}

}  // namespace VOVERAD019
