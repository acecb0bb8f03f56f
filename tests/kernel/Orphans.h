// Curves and surfaces of their own, as the kernel's functions take them.
#pragma once

#include <gtest/gtest.h>

#include "kernel/geometries.h"

template <class Shape>
int MakeGeometry(const std::shared_ptr<Shape>& shape) {
  int tag = 0;
  EXPECT_EQ(0, kernel::Change("test", [&] { tag = kernel::MakeOrphan(shape); }));
  return tag;
}
inline int MakePlaneAt(const kernel::Vec3& place, const kernel::Vec3& normal) {
  return MakeGeometry(kernel::MakePlane(kernel::Frame(place, normal)));
}
