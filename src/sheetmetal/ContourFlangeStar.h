#pragma once

namespace VOVERAD019 {

// Ties the rows of a contour flange together.
class ContourFlangeStar {
 public:
  virtual ~ContourFlangeStar() = default;
};

}  // namespace VOVERAD019
