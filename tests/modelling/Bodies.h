#pragma once

#include <numbers>
#include <vector>

#include "support/Kernel.h"

constexpr double kDiagonal = std::numbers::sqrt2 / 2;  // of a unit, from the middle of a round edge along each side

// Bodies that several files edit. The blocks are 100 x 60 x 20.
inline int MakeFilleted() { return MakeFilletBlock(3); }
inline int MakeHoled() { return MakePlate({.holes = {{50, 30, 5}}}); }
inline int MakeHoledAside() { return MakePlate({.holes = {{30, 30, 5}}}); }
inline int MakeBossed() { return MakePlate({.bosses = {{30, 30, 20, 20, 10}}}); }
inline int MakeRectangle() {
  return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}, true);
}
