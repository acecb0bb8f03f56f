#pragma once

#include "kernel/geometry/Vector.h"

// Where the test bodies have their tops.
constexpr kernel::Vec3 kUp{0, 0, 1};
