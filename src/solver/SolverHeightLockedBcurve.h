#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

// Keeps the height of a B-curve.
class SolverHeightLockedBcurve : public SolverConstruction {
 public:
  ~SolverHeightLockedBcurve() override = default;

  // False when that cannot be told.
  bool IsAbleToMove(bool& able) const;
  bool IsConfigured(bool& configured) const;
};

}  // namespace VOVERAD019
