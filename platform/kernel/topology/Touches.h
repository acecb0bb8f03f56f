// Where a solid touches itself, so that two pieces of its boundary have a place in common without an edge or a corner
// that joins them.
#pragma once

#include <span>

#include "kernel/geometry/Box.h"

namespace kernel {

// Whether faces that were put into a room touch others of their body there. Corners of pieces that lie apart may fall
// on each other.
bool TouchOthers(int body, std::span<const int> faces, const Box& room);

}  // namespace kernel
