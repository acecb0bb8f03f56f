#pragma once

#include <memory>

#include "host/Names.h"

namespace VOVERAD019 {

class Bond;
class Dimension;
class DirectedDistanceBond;
class Solver;

// One dimension in the constraint model: two points, and their distance along a fixed line.
class SolverDimension {
 public:
  // Null when it cannot be built; the solver then holds the code.
  static std::unique_ptr<SolverDimension> Create(Solver& solver, Dimension& dimension);

  Bond* GetDimensionBond() const;
  bool IsConfigured(bool& configured) const;  // false when the library does not have it
  bool ComputeSolveStatus(QOR::SolveStatus& status) const;

 private:
  SolverDimension(Solver& solver, Dimension& dimension) : solver_(solver), dimension_(dimension) {}
  bool AddToSolver();

  Solver& solver_;
  Dimension& dimension_;
  DirectedDistanceBond* bond_ = nullptr;
};

}  // namespace VOVERAD019
