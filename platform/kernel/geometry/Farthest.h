#pragma once

#include <cmath>

#include "kernel/geometry/Vector.h"

namespace kernel {

// Farther out the numbers do not tell apart what the precision does, and soon their squares overflow.
constexpr double kFarthest = 1e9;

// What is no number is not within.
inline bool IsWithinReach(double length) { return std::abs(length) <= kFarthest; }
inline bool IsWithinReach(const Vec3& place) {
  return IsWithinReach(place.x) && IsWithinReach(place.y) && IsWithinReach(place.z);
}

}  // namespace kernel
