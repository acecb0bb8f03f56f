#pragma once

namespace VOVERAD019 {

// Two rigid groups that are mirror images of each other.
class SolverMirrorRigidSymmetryPair {
 public:
  virtual ~SolverMirrorRigidSymmetryPair() = default;
};

}  // namespace VOVERAD019
