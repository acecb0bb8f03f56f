#pragma once

#include <array>
#include <memory>
#include <vector>

#include "solver/patterns/MirrorFoundData.h"

namespace VOVERAD019 {

class EntityGroup;
class GeometryBase;
class Solver;

// Two rigid groups that are mirror images of each other. Each holds two lines that are not parallel, and each line is
// symmetric to its image: that leaves the groups no freedom against each other.
class SolverMirrorRigidSymmetryPair {
 public:
  // Null when a group, the plane or a bond cannot be made.
  static std::unique_ptr<SolverMirrorRigidSymmetryPair> Create(Solver& solver, const MirrorRigidPair& pair);

  const std::array<EntityGroup*, 2>& GetGroups() const { return groups_; }

 private:
  SolverMirrorRigidSymmetryPair() = default;

  bool Initialise(Solver& solver, const MirrorRigidPair& pair);

  std::array<EntityGroup*, 2> groups_ = {};
};

}  // namespace VOVERAD019
