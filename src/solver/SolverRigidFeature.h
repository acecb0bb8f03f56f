#pragma once

namespace VOVERAD019 {

class Set;

// A feature that moves as a whole.
class SolverRigidFeature {
 public:
  virtual ~SolverRigidFeature() = default;

  Set* GetFeatureSet() const;  // null until the feature moves
};

}  // namespace VOVERAD019
