// How tests of the adaptors ask, and read the answers.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>

#include "adaptors/kernel/KernelTag.h"
#include "geometry/Vec.h"
#include "host/Enums.h"

constexpr QOR::Version kVersion = QOR::kNewestVersion;

inline VOVERAD019::KernelTags Sorted(VOVERAD019::KernelTags tags) {
  std::ranges::sort(tags);
  return tags;
}

inline void ExpectNear(const VOVERAD019::Vec& expected, const VOVERAD019::Vec& actual) {
  EXPECT_LT((expected - actual).Length(), 1e-8) << actual.x << " " << actual.y << " " << actual.z;
}
