/*
 * Passes a request for the supports of one plane on to the solver, as a request for those of the
 * pair that represents its class. The pair is held as a copy, while the solver and the plane are
 * only referred to and must outlive the object.
 */
#include "solver/SameProjectionGeometrySolverConstruction.h"

#include "solver/Solver.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

SameProjectionGeometrySolverConstruction::SameProjectionGeometrySolverConstruction(Solver& solver, GeometryBase* plane,
                                                                                   const RefDefPair& representative)
    : solver_(solver), plane_(plane), representative_(representative) {}

SameProjectionGeometrySolverConstruction::~SameProjectionGeometrySolverConstruction() = default;

std::unique_ptr<SameProjectionGeometrySolverConstruction> SameProjectionGeometrySolverConstruction::Create(
    Solver& solver, GeometryBase* plane, const RefDefPair& representative) {
  // The constructor is private, so std::make_unique could not call it.
  return std::unique_ptr<SameProjectionGeometrySolverConstruction>(
      new SameProjectionGeometrySolverConstruction(solver, plane, representative));
}

bool SameProjectionGeometrySolverConstruction::AddSupports(GNode* node) {
  if (node != plane_) return false;
  solver_.AddSupportsForRefDefPair(representative_);
  return true;
}

// Succeeds without adding anything, for any node.
bool SameProjectionGeometrySolverConstruction::AddDirectConditions(GNode*) { return true; }

}  // namespace VOVERAD019
