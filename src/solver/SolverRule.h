#pragma once

namespace VOVERAD019 {

// The rule node or bonds of one rule.
class SolverRule {
 public:
  virtual ~SolverRule() = default;
};

}  // namespace VOVERAD019
