#pragma once

namespace VOVERAD019 {

// Two entities that are mirror images of each other.
class SolverMirrorSymmetryPair {
 public:
  virtual ~SolverMirrorSymmetryPair() = default;
};

}  // namespace VOVERAD019
