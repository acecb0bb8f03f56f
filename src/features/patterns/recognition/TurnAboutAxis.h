#pragma once

#include <cmath>
#include <numbers>

#include "geometry/Dir.h"

namespace VOVERAD019 {

// From a to b about an axis that is perpendicular to both, in [0, 2 pi), exact near half and whole turns too.
inline double GetTurnAboutAxis(const Vec& a, const Vec& b, const Dir& axis) {
  const double angle = std::atan2(DotProduct(CrossProduct(a, b), axis), DotProduct(a, b));
  return angle < 0 ? angle + 2 * std::numbers::pi : angle;
}

}  // namespace VOVERAD019
