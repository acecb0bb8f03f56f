#pragma once

#include <set>

namespace VOVERAD019 {

class Interaction;
class Solver;

// The edges and vertices of profiles that take part in an update of these edges. Only profiles that may cross
// themselves need more than those and the ones that the user edits: what the solver does not hold apart must change
// with them.
std::set<int> CollectEdgesToSweep(Interaction& interaction, Solver& solver, const std::set<int>& changedEdges);
// Those that come off alone, so that they may cross the rest.
std::set<int> CollectEdgesToDetach(Interaction& interaction, const Solver& solver, const std::set<int>& changedEdges);

}  // namespace VOVERAD019
