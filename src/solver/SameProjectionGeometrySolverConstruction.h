#pragma once

#include <memory>

#include "interaction/base/RefDefPair.h"
#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

class GeometryBase;
class Solver;

// The plane that holds the members of a same-projection class. It is no entity: what it depends on is what the
// representative of the class depends on.
class SameProjectionGeometrySolverConstruction : public SolverConstruction {
 public:
  // The caller makes it a user of the plane.
  static std::unique_ptr<SameProjectionGeometrySolverConstruction> Create(Solver& solver, GeometryBase* plane,
                                                                          const RefDefPair& representative);
  ~SameProjectionGeometrySolverConstruction() override;

  bool AddSupports(GNode* node) override;  // false for any other node
  bool AddDirectConditions(GNode* node) override;

  GeometryBase* GetPlane() const { return plane_; }

 private:
  SameProjectionGeometrySolverConstruction(Solver& solver, GeometryBase* plane, const RefDefPair& representative);

  Solver& solver_;
  GeometryBase* const plane_;
  const RefDefPair representative_;
};

}  // namespace VOVERAD019
