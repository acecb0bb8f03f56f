#pragma once

namespace VOVERAD019 {

// Faces at a fixed distance from each other.
class OffsetConstruction {
 public:
  virtual ~OffsetConstruction() = default;
};

}  // namespace VOVERAD019
