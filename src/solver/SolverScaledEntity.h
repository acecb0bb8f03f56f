#pragma once

#include <vector>

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

class Bond;

// An edge or vertex that scales with the model.
class SolverScaledEntity : public SolverConstruction {
 public:
  ~SolverScaledEntity() override = default;

  std::vector<Bond*> GetScalingBonds() const;  // that make it follow the scale
};

}  // namespace VOVERAD019
