#pragma once

namespace VOVERAD019 {

// Ties the occurrences of one pattern together.
class EntityPatternStarBase {
 public:
  virtual ~EntityPatternStarBase() = default;
};

}  // namespace VOVERAD019
