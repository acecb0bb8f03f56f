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

}  // namespace kernel
