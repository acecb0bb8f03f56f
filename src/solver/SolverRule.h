#pragma once

#include "host/Names.h"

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
  bool ComputeSolveStatus(QOR::SolveStatus& status) const;  // false when that cannot be told
};

}  // namespace VOVERAD019
