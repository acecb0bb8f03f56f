#pragma once

#include "host/Geometry.h"
#include "kernel/geometry/Vector.h"

// Places, directions and moves as the host's calls take them.
constexpr double kOrigin[] = {0, 0, 0}, kAlongX[] = {1, 0, 0}, kUp[] = {0, 0, 1};

inline QOR::Double4x4 MovedBy(const kernel::Vec3& way) {
  return {{{1, 0, 0, way.x}, {0, 1, 0, way.y}, {0, 0, 1, way.z}, {0, 0, 0, 1}}};
}
