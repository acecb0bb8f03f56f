#pragma once

#include "geometry/Dir.h"

namespace VOVERAD019 {

// A plane by its unit normal and its distance from the origin along it, which is never negative: one record for each
// plane, whatever point and sense it was given by.
struct CanonicalPlane {
  Dir normal;
  double offset = 0;
};

CanonicalPlane MakeCanonicalPlane(const Vec& point, const Dir& normal);
bool CanonicalPlanesEqual(const CanonicalPlane& a, const CanonicalPlane& b);

}  // namespace VOVERAD019
