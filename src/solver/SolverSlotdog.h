#pragma once

#include <vector>

#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

class GeometryBase;

// Holds a slot together.
class SolverSlotdog : public SolverConstruction {
 public:
  ~SolverSlotdog() override = default;

  int GetIdentifier() const;
  std::vector<GeometryBase*> GetTangentEndLines() const;  // by their edges
};

}  // namespace VOVERAD019
