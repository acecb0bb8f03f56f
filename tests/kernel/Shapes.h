// One of each kind of curve and surface, in general positions.
#pragma once

#include <gtest/gtest.h>

#include "kernel/geometry/Surface.h"

namespace kernel {

inline const Frame kTilted{{3, -2, 5}, Unit({1, 2, 3}), Unit({2, -1, 0})};

inline void ExpectNear(const Vec3& a, const Vec3& b, double tolerance, const std::string& what) {
  EXPECT_LE(Distance(a, b), tolerance) << what << ": (" << a.x << ", " << a.y << ", " << a.z << ") and (" << b.x << ", "
                                       << b.y << ", " << b.z << ")";
}

// A wavy cubic of six poles with a double knot; rational when asked.
inline CurvePtr Wave(bool rational = false) {
  const double w = rational ? 2 : 1;
  return MakeBCurve(
      {3, {0, 0, 0, 0, 1, 1, 3, 3, 3, 3}},
      {{0, 0, 0, 1}, {2 * w, 3 * w, 0, w}, {4, -2, 1, 1}, {6, 1, 3, 1}, {7 * w, 4 * w, w, w}, {9, 0, 0, 1}});
}

// A hilly patch over [0, 2] x [0, 1]; rational when asked.
inline SurfacePtr Hills(bool rational = false) {
  std::vector<Pole> poles;
  for (int i = 0; i < 5; ++i) {
    for (int j = 0; j < 4; ++j) {
      const double w = rational && (i + j) % 3 == 1 ? 1.5 : 1;
      poles.push_back({w * 3 * i, w * 4 * j, w * (((7 * i + 5 * j) % 4) - 1), w});
    }
  }
  return MakeBSurface({3, {0, 0, 0, 0, 1, 2, 2, 2, 2}}, {3, {0, 0, 0, 0, 1, 1, 1, 1}}, poles);
}

}  // namespace kernel
