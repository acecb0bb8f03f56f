#pragma once

#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

class Set;

// A feature that moves as a whole.
class SolverRigidFeature {
 public:
  virtual ~SolverRigidFeature() = default;

  QORBody GetAuxiliaryBodyToTransform() const;  // its own, if it has one
  Set* GetFeatureSet() const;                   // null until the feature moves
};

}  // namespace VOVERAD019
