/*
 * Tells whether vectors are parallel or perpendicular and whether a value is a whole multiple of a
 * step, within tolerance.
 */
#include "geometry/Tolerances.h"

#include <limits>

namespace VOVERAD019 {
namespace {

bool IsMultipleWithin(double tolerance, double a, double step, int* multiple) {
  int unused;
  int& result = multiple ? *multiple : unused;
  result = 0;
  if (std::abs(step) <= tolerance) return false;

  const double below = std::floor(a / step);
  constexpr double kMost = std::numeric_limits<int>::max();
  // Written as a negation to catch NaN as well. Staying below the largest int leaves room for the
  // increment further down.
  if (!(std::abs(below) < kMost)) return false;  // no int could tell it

  result = static_cast<int>(below);
  if (std::abs(a - below * step) <= tolerance) return true;
  // A value just short of a multiple has the floor one too low: 5.9999999 with step 2 gives 2,
  // then 3.
  if (std::abs(a - (below + 1) * step) > tolerance) return false;
  ++result;
  return true;
}

}  // namespace

bool AreVecsParallel(const Vec& a, const Vec& b) {
  // Comparing squares avoids roots and divisions. A zero vector is parallel to nothing, as 0 < 0
  // fails.
  return CrossProduct(a, b).SquaredLength() < a.SquaredLength() * AngularToleranceSquared * b.SquaredLength();
}

bool AreVecsPerpendicular(const Vec& a, const Vec& b) {
  const double dot = DotProduct(a, b);
  return dot * dot < a.SquaredLength() * AngularToleranceSquared * b.SquaredLength();
}

bool IsMultipleOfLinear(double a, double step, int* multiple) {
  return IsMultipleWithin(LinearTolerance, a, step, multiple);
}

bool IsMultipleOfAngular(double a, double step, int* multiple) {
  return IsMultipleWithin(AngularTolerance, a, step, multiple);
}

}  // namespace VOVERAD019
