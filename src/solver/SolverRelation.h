#pragma once

namespace VOVERAD019 {

// The bonds of one relation.
class SolverRelation {
 public:
  virtual ~SolverRelation() = default;
};

}  // namespace VOVERAD019
