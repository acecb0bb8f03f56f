#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

// A plate in the solver.
class Plate : public SolverConstruction {
 public:
  ~Plate() override = default;
};

}  // namespace VOVERAD019
