#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

// A geometry's centre, axis or plane as a node of its own.
class GeometrySubtypeConstruction : public SolverConstruction {
 public:
  ~GeometrySubtypeConstruction() override = default;
};

}  // namespace VOVERAD019
