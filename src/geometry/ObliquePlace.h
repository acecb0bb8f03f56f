#pragma once

#include "geometry/Vec.h"

namespace VOVERAD019 {

// How far a point lies along a direction in which nothing is usually aligned. Sorted by it, points that are near each
// other are found among thousands: these places differ by no more than the points are apart.
inline double GetObliquePlace(const Vec& point) { return DotProduct(point, {0.6172, 0.5387, 0.5734}); }

}  // namespace VOVERAD019
