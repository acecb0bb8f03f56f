// Lines and circles in a plane, and where they meet. Round surfaces are compared in the half-plane through their
// axis, straight ones in the plane across their direction.
#pragma once

#include <vector>

#include "kernel/geometry/Vector.h"

namespace kernel {

struct Flat {
  double x = 0, y = 0;    // a point of the line, or the centre
  double dx = 0, dy = 0;  // unit direction of the line
  double radius = 0;      // 0: a line
};

struct FlatHit {
  double x = 0, y = 0;
  bool touches = false;
};

// None for parallel lines and concentric circles.
std::vector<FlatHit> Meet(const Flat& a, const Flat& b);

}  // namespace kernel
