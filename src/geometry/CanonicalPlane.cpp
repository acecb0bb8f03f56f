#include "geometry/CanonicalPlane.h"

#include "geometry/Tolerances.h"

namespace VOVERAD019 {

CanonicalPlane MakeCanonicalPlane(const Vec& point, const Dir& normal) {
  const double offset = DotProduct(point, normal);
  if (!IsZeroLinear(offset)) return {offset < 0 ? -normal : normal, std::abs(offset)};
  // Through the origin the first coordinate of the normal that counts is positive.
  const double deciding = !IsZeroLinear(normal.x()) ? normal.x() : !IsZeroLinear(normal.y()) ? normal.y() : normal.z();
  return {deciding < 0 ? -normal : normal, 0};
}

bool CanonicalPlanesEqual(const CanonicalPlane& a, const CanonicalPlane& b) {
  if (!IsEqualLinear(a.offset, b.offset)) return false;
  // Away from the origin the sense says on which side of it the plane lies.
  return IsZeroLinear(a.offset) ? AreDirsParallel(a.normal, b.normal) : AreDirsEqual(a.normal, b.normal);
}

}  // namespace VOVERAD019
