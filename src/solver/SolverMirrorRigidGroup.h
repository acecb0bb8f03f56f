#pragma once

namespace VOVERAD019 {

// What a mirror keeps rigid.
class SolverMirrorRigidGroup {
 public:
  virtual ~SolverMirrorRigidGroup() = default;
};

}  // namespace VOVERAD019
