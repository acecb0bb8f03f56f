#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

// Keeps the height of a B-curve.
class SolverHeightLockedBcurve : public SolverConstruction {
 public:
  ~SolverHeightLockedBcurve() override = default;
};

}  // namespace VOVERAD019
