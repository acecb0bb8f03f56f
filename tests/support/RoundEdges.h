#pragma once

#include <vector>

#include "support/Kernel.h"

// Puts blends on the edges at some points; false when they do not fit.
bool RoundEdges(int body, const std::vector<Vec3>& places, double radius);
