#pragma once

#include "geometry/Dir.h"

namespace VOVERAD019 {

// Comparisons with a tolerance of the caller's, for what is measured against curvature or distance.
inline bool ArePositionsWithinTolerance(const Vec& a, const Vec& b, double tolerance) {
  return (a - b).SquaredLength() < tolerance * tolerance;
}

inline bool AreValuesEqualWithinTolerance(double a, double b, double tolerance) {
  return a - b >= -tolerance && a - b <= tolerance;
}

inline bool AreDirsPerpendicularWithinTolerance(const Dir& a, const Dir& b, double tolerance) {
  return std::abs(DotProduct(a, b)) < tolerance;
}

// In the same sense or the opposite one.
inline bool AreDirsParallelWithinTolerance(const Dir& a, const Dir& b, double tolerance) {
  const double cosine = DotProduct(a, b);
  if (std::abs(cosine) < 1 - tolerance) return false;
  return ArePositionsWithinTolerance(a, cosine > 0 ? Vec(b) : -Vec(b), tolerance);
}

}  // namespace VOVERAD019
