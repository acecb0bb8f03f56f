#pragma once

namespace VOVERAD019 {

// A cut that is kept in shape while its bends change.
class SolverWrapCut {
 public:
  virtual ~SolverWrapCut() = default;
};

}  // namespace VOVERAD019
