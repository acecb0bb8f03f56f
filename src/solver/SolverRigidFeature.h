#pragma once

namespace VOVERAD019 {

// A feature that moves as a whole.
class SolverRigidFeature {
 public:
  virtual ~SolverRigidFeature() = default;
};

}  // namespace VOVERAD019
