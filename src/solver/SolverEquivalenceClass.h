#pragma once

namespace VOVERAD019 {

// The bonds that hold an equivalence class together.
class SolverEquivalenceClass {
 public:
  virtual ~SolverEquivalenceClass() = default;
};

}  // namespace VOVERAD019
