#pragma once

namespace VOVERAD019 {

// Ties the instances of one part together: what moves in one moves in all.
class BodyStar {
 public:
  virtual ~BodyStar() = default;
};

}  // namespace VOVERAD019
