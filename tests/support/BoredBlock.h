#pragma once

#include <vector>

#include "support/Kernel.h"

using Generator = std::vector<Vec3>;  // corners (radius, 0, height) from the top down; y is the radius of a rounding

// A block 40 x 40 x 20 about the z axis with a round hole at its middle. The generator starts at the top; one that
// reaches the bottom goes through.
int MakeBored(const Generator& corners);
