#pragma once

#include <vector>

#include "configure/ConfigureRule.h"

namespace VOVERAD019 {

// Rules that stand for one behaviour, in the order in which they are tried.
class ConfigureRuleCluster {
 public:
  // The lower one decides first.
  enum ClusterBehaviourClass : int {
    SelfSymmetry = 2,
    CoplaxisPlane = 21,
    CoplaxisMember = 22,
    KeepCoiAcrossSymmetryPlane = 47,
  };

  ConfigureRuleCluster(ClusterBehaviourClass behaviour, std::vector<ConfigureRule> rules)
      : behaviour_(behaviour), rules_(std::move(rules)) {}

  ClusterBehaviourClass GetBehaviourClass() const { return behaviour_; }
  const std::vector<ConfigureRule>& GetRules() const { return rules_; }

 private:
  ClusterBehaviourClass behaviour_;
  std::vector<ConfigureRule> rules_;
};

}  // namespace VOVERAD019
