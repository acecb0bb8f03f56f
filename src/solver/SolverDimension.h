#pragma once

namespace VOVERAD019 {

// The bonds of one dimension.
class SolverDimension {
 public:
  virtual ~SolverDimension() = default;
};

}  // namespace VOVERAD019
