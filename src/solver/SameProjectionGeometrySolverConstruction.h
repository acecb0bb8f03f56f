#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

// Holds the members of a same-projection class in one moving plane.
class SameProjectionGeometrySolverConstruction : public SolverConstruction {
 public:
  ~SameProjectionGeometrySolverConstruction() override = default;
};

}  // namespace VOVERAD019
