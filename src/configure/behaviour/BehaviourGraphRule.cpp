/*
 * Links the nodes of a rule one step apart while the graph reports the rule as imposed. Until
 * then, or with fewer than two nodes, it yields no steps.
 */
#include "configure/behaviour/BehaviourGraphRule.h"

#include "configure/behaviour/BehaviourGraph.h"

namespace VOVERAD019 {

std::string BehaviourGraphRule::GetDebugString() const { return graph_.DebugGetRuleString(rule_); }

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphRule::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  const bool isTie = nodes_.size() > 1 && graph_.IsRuleImposed(rule_);
  if (isTie) AddSteps(nodes_, from, 1, steps);
  return steps;
}

}  // namespace VOVERAD019
