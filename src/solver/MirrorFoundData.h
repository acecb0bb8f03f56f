#pragma once

#include <vector>

#include "solver/SolverMirrorRigidSymmetryPair.h"
#include "solver/SolverMirrorSymmetryPair.h"

namespace VOVERAD019 {

// What a configure has found of mirrors.
struct MirrorFoundData {
  std::vector<Solver::MirrorPair> pairs;
  std::vector<Solver::MirrorRigidPair> rigidPairs;
  std::vector<std::vector<Reference*>> rigidGroups;
};

}  // namespace VOVERAD019
