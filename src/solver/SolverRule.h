#pragma once

namespace VOVERAD019 {

class Bond;
class RuleNode;

// The rule node or bonds of one rule.
class SolverRule {
 public:
  virtual ~SolverRule() = default;

  // A soft rule is a node of the library, a hard one a bond; the other is null.
  RuleNode* GetRuleNode() const;
  Bond* GetHardRuleBond() const;
};

}  // namespace VOVERAD019
