#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

// A bend between two plates in the solver.
class Connector : public SolverConstruction {
 public:
  ~Connector() override = default;
};

}  // namespace VOVERAD019
