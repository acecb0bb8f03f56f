#pragma once

#include <memory>
#include <vector>

namespace VOVERAD019 {

class EntityGroup;
class Reference;
class Solver;

// What a mirror keeps rigid.
class SolverMirrorRigidGroup {
 public:
  // Null without anything to group.
  static std::unique_ptr<SolverMirrorRigidGroup> Create(Solver& solver, const std::vector<Reference*>& references);

  EntityGroup* GetRigidGroup() const { return group_; }

 private:
  explicit SolverMirrorRigidGroup(EntityGroup* group) : group_(group) {}

  EntityGroup* const group_;
};

}  // namespace VOVERAD019
