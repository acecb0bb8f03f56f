/*
 * Turns tolerant equality into a sign that sorted containers can use. Vector and direction
 * comparisons test the whole value first, and an unequal pair goes on to the coordinate helpers,
 * which try x, then y, then z.
 */
#include "geometry/ValueOrderings.h"

#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

int ByFirstDifference(const Vec& a, const Vec& b, bool (*areEqual)(double, double)) {
  if (!areEqual(a.x, b.x)) return a.x > b.x ? 1 : -1;
  if (!areEqual(a.y, b.y)) return a.y > b.y ? 1 : -1;
  if (!areEqual(a.z, b.z)) return a.z > b.z ? 1 : -1;
  return 0;
}

int CompareCoordinates(const Vec& a, const Vec& b, bool (*areEqual)(double, double)) {
  // With x and y each differing by 0.8 of the tolerance, the distance is about 1.13 of it, so the
  // vectors are unequal though this pass finds no difference. The exact pass then supplies the
  // sign.
  if (const int order = ByFirstDifference(a, b, areEqual)) return order;
  // Each coordinate within the tolerance, yet not the whole.
  return ByFirstDifference(a, b, [](double x, double y) { return x == y; });
}

}  // namespace

int CompareLinear(double a, double b) {
  if (IsEqualLinear(a, b)) return 0;
  return a > b ? 1 : -1;
}

int CompareVecs(const Vec& a, const Vec& b) {
  return ArePositionsCoincident(a, b) ? 0 : CompareCoordinates(a, b, IsEqualLinear);
}

int CompareDirs(const Dir& a, const Dir& b, bool ignoreSense) {
  if (ignoreSense ? AreDirsParallel(a, b) : AreDirsEqual(a, b)) return 0;
  return CompareCoordinates(a, b, IsEqualAngular);
}

bool DirLessThan::operator()(const Dir& a, const Dir& b) const { return ByFirstDifference(a, b, IsEqualLinear) < 0; }

}  // namespace VOVERAD019
