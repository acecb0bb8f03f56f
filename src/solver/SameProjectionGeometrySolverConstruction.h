#pragma once

#include <memory>

#include "interaction/base/RefDefPair.h"
#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

class GeometryBase;
class Solver;

// Holds the members of a same-projection class in one moving plane.
class SameProjectionGeometrySolverConstruction : public SolverConstruction {
 public:
  static std::unique_ptr<SameProjectionGeometrySolverConstruction> Create(Solver& solver, GeometryBase* plane,
                                                                          const RefDefPair& representative);
  ~SameProjectionGeometrySolverConstruction() override = default;

  GeometryBase* GetPlane() const { return plane_; }

 private:
  GeometryBase* plane_ = nullptr;
  RefDefPair representative_;
};

}  // namespace VOVERAD019
