#pragma once

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

class EntityGroup;

// A plate in the solver.
class Plate : public SolverConstruction {
 public:
  ~Plate() override = default;

  EntityGroup* GetEntityGroup() const;  // that moves the whole plate; may be null
};

}  // namespace VOVERAD019
