// The opposite of rounding: blends give way to the edges and corners that they had rounded, however they hang together.
#pragma once

#include <set>

#include "toolkit/change/reading/Around.h"

namespace toolkit {

// Takes faces out of a net that otherwise stands as `before` does. False when they are not all blends of edges or
// patches between such.
bool Sharpen(const Net& before, const std::set<int>& blends, Net& net);

}  // namespace toolkit
