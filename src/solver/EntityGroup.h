#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

// Entities that move as one, with a set in the assembly and one for each part.
class EntityGroup : public SolverConstruction {
 public:
  ~EntityGroup() override = default;
};

}  // namespace VOVERAD019
