#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

// An edge or vertex that scales with the model.
class SolverScaledEntity : public SolverConstruction {
 public:
  ~SolverScaledEntity() override = default;
};

}  // namespace VOVERAD019
