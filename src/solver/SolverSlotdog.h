#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

// Holds a slot together.
class SolverSlotdog : public SolverConstruction {
 public:
  ~SolverSlotdog() override = default;

  int GetIdentifier() const;
};

}  // namespace VOVERAD019
