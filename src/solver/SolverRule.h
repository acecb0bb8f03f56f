#pragma once

#include <memory>

#include "host/Names.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

class Bond;
class RuleNode;

// The rule node or bonds of one rule.
class SolverRule {
 public:
  virtual ~SolverRule() = default;

  // Null when it cannot be built. Rules are imposed by ascending priority.
  static std::unique_ptr<SolverRule> Create(Solver& solver, const RuleData& rule, double priority);
  void Update(Solver::RuleUpdateBehaviour behaviour, double priority);  // of a soft rule
  void RemoveFromQuaSen();
  int GetRuleSolverStatus() const;  // as the configure knows it
  void SetRuleSolverStatus(int status);

  // A soft rule is a node of the library, a hard one a bond; the other is null.
  RuleNode* GetRuleNode() const;
  Bond* GetHardRuleBond() const;
  bool ComputeSolveStatus(QOR::SolveStatus& status) const;  // false when that cannot be told
};

}  // namespace VOVERAD019
