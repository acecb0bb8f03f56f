/*
 * Answers for a single scaled edge: it is the one entity reported, the solver is asked about it
 * directly, and copies go into the target array as connections of their own.
 */
#include "configure/ConfigureConnectionScaledEdge.h"

#include "configure/ConfigureConnectionArray.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

std::vector<int> ConfigureConnectionScaledEdge::ConfigureConnectionGetAllFaces() const { return {edge_}; }

bool ConfigureConnectionScaledEdge::ConfigureConnectionIsConfigured(Solver& solver) const {
  return solver.IsConfigured(RefDefPair{edge_, nullptr});
}

void ConfigureConnectionScaledEdge::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnectionScaledEdge(std::make_unique<ConfigureConnectionScaledEdge>(*this));
}

}  // namespace VOVERAD019
