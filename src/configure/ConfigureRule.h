#pragma once

#include <vector>

#include "relations/records/RuleData.h"

namespace VOVERAD019 {

class Solver;

// One rule that a configure proposes to the solver.
class ConfigureRule {
 public:
  // How far the solver has come with a rule.
  enum RuleSolverStatus : int {
    NotAdded,
    NotBuilt,
    Built,
    Taken = 4,  // it takes part in the configure
  };

  explicit ConfigureRule(const RuleData& data) : data_(data) {}

  const RuleData& GetRuleData() const { return data_; }
  bool ShouldAddToSolver(const Solver& solver) const;  // it was found, and the solver does not have it

 private:
  RuleData data_;
};

// All rules of one configure, by the order of adding.
class ConfigureRuleArray {
 public:
  const std::vector<ConfigureRule>& GetRules() const { return rules_; }

 private:
  std::vector<ConfigureRule> rules_;
};

}  // namespace VOVERAD019
