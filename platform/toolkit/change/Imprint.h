// Lines drawn on faces.
#pragma once

#include <vector>

#include "toolkit/change/Around.h"

namespace toolkit {

// Parts a face where a surface cuts it. Answers the edges that came between its pieces: none where the surface misses
// the face, only touches it, or runs along its boundary.
std::vector<int> Imprint(Net& net, int face, const kernel::SurfacePtr& blade);

}  // namespace toolkit
