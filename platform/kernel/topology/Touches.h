// Where a solid touches itself, so that two pieces of its boundary have a place in common without an edge or a corner
// that joins them.
#pragma once

#include <span>

#include "kernel/geometry/Box.h"

namespace kernel {

// Whether some faces of a body touch others of it within a room. Corners of pieces that lie apart may fall on each
// other.
bool TouchOthers(int body, std::span<const int> faces, const Box& room);

}  // namespace kernel
