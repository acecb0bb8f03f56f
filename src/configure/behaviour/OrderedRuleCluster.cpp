/*
 * Decides which rule of a cluster is tried next and how deep the cluster lies in the graph. The
 * graph supplies node depths and a count of its changes, the manager the status of each rule.
 * Depth is computed on demand and kept until ResetCachedDataOnNextRule, so that call must follow a
 * new search. Derived kinds steer the choice through the virtual methods.
 */
#include "configure/behaviour/OrderedRuleCluster.h"

#include "common/StringHelpers.h"
#include "configure/ConfigureRuleArray.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"

namespace VOVERAD019 {

OrderedRuleCluster::OrderedRuleCluster(BehaviourGraph& graph, const ConfigureRuleCluster& cluster)
    : graph_(graph), cluster_(cluster) {}
OrderedRuleCluster::~OrderedRuleCluster() = default;

OrderedRuleCluster::Pairs OrderedRuleCluster::GetRefDefPairs() const {
  Pairs pairs;
  for (const ConfigureRule& rule : cluster_.GetRules()) {
    const Pairs ofRule = rule.GetPairs();
    pairs.insert(pairs.end(), ofRule.begin(), ofRule.end());
  }
  return pairs;
}

int OrderedRuleCluster::GetRuleCreationOrder() const {
  // Only a position that was found is kept; after -1 the next call looks again.
  if (creationOrder_ < 0 && !cluster_.GetRules().empty()) {
    creationOrder_ = graph_.GetManager().GetRules().GetRulePosition(cluster_.GetRules().front()).value_or(-1);
  }
  return creationOrder_;
}

bool OrderedRuleCluster::EquivalentTo(const OrderedRuleCluster& other) const {
  return cluster_.GetBehaviourClass() == other.cluster_.GetBehaviourClass() &&
         cluster_.GetSubject() == other.cluster_.GetSubject() && cluster_.GetRules() == other.cluster_.GetRules();
}

void OrderedRuleCluster::ResetCachedDataOnNextRule() {
  depth_.reset();
  order_.clear();
}

int OrderedRuleCluster::GetClusterDepth() const {
  if (!depth_) depth_ = ComputeDepth();
  return *depth_;
}

int OrderedRuleCluster::GetLeastDepth(const Pairs& pairs) const {
  int least = -1;
  for (const RefDefPair& pair : pairs) {
    const BehaviourNode* const node = graph_.FindBehaviourNode(pair);
    // Negative depths mean not reached and are passed over: 3, -2 and 1 give 1, and -2 alone gives
    // -1.
    const int depth = node ? node->GetMinDepthFromSeed() : -1;
    if (depth >= 0 && (least < 0 || depth < least)) least = depth;
  }
  return least;
}

std::optional<ConfigureRule> OrderedRuleCluster::GetNextRuleToAttempt() {
  const int now = graph_.CountChanges();
  // Nothing was on offer at this count of changes, so the rules are not gone through again until
  // the graph counts another one.
  if (!isToBeAttempted_ || isDecided_ || emptyAt_ == now) return std::nullopt;
  const std::optional<ConfigureRule> rule = FindRuleToAttempt();
  if (!rule && !WaitsForOthers()) emptyAt_ = now;
  return rule;
}

std::optional<ConfigureRule> OrderedRuleCluster::FindRuleToAttempt() {
  if (!CheckIfClusterShouldBeAttempted()) return std::nullopt;
  // Open means that something may still come: the kind can offer other rules later, or a rule
  // without a status cannot be tried yet.
  bool isOpen = !CanBeDecided();
  for (const ConfigureRule& rule : GetRulesInAttemptOrder()) {
    if (graph_.GetManager().GetRuleImposedStatus(rule) != DimSysRuleStatusUnknown) continue;
    if (graph_.CanRuleBeAttempted(rule)) return rule;
    isOpen = true;
  }
  // Reached only when no rule is ready. The cluster is decided if each rule offered already has a
  // status and the kind has no others to offer.
  isDecided_ = !isOpen;
  return std::nullopt;
}

std::string OrderedRuleCluster::GetDebugString(int indent) const {
  const char* const label = ConfigureRuleCluster::GetClusterBehaviourClassString(cluster_.GetBehaviourClass(), true);
  std::string text, line;
  FormatString(text, "%-40s [%zu rule(s)]  ", label, cluster_.GetRules().size());
  for (const ConfigureRule& rule : cluster_.GetRules()) {
    // Compares addresses, so the first rule stays on the line of the label even when a later one
    // equals it.
    if (&rule != &cluster_.GetRules().front()) text += "\n" + std::string(indent, ' ');
    const int position = graph_.GetManager().GetRules().GetRulePosition(rule).value_or(-1);
    text += FormatString(line, "(%03d)%-20s", position,
                         rule.GetRuleConfigureRuleString(graph_.GetManager().GetVersion()).c_str());
  }
  return text;
}

}  // namespace VOVERAD019
