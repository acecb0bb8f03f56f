#pragma once

#include "kernel/geometry/Intersect.h"

namespace kernel {

// Follows the curves in which two surfaces meet inside a box. For surfaces without a closed form.
void Trace(const SurfacePtr& a, const SurfacePtr& b, const Box& within, std::vector<MeetingPiece>& pieces);

}  // namespace kernel
