#pragma once

#include "configure/behaviour/OrderedRuleCluster.h"

namespace VOVERAD019 {

class RectangularPattern;

// Rules that hold the occurrences of a pattern, each one of them. The farthest from the edit is tried first, so that
// the others spread in between.
class PatternOccurrenceCluster : public OrderedRuleCluster {
 public:
  PatternOccurrenceCluster(BehaviourGraph& graph, const ConfigureRuleCluster& cluster)
      : OrderedRuleCluster(graph, cluster) {}

  void ResetCachedDataOnNextRule() override;

 private:
  int ComputeDepth() const override;
  std::vector<ConfigureRule> GetRulesInAttemptOrder() override;
  std::vector<int> GetNearestOccurrences(const RectangularPattern& pattern) const;

  std::vector<ConfigureRule> ordered_;  // for this choice
};

}  // namespace VOVERAD019
