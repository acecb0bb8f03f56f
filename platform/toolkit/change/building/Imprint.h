// Lines drawn on faces.
#pragma once

#include <vector>

#include "toolkit/change/reading/Around.h"

namespace toolkit {

// Parts an edge at a parameter. Answers the vertex that comes between the two pieces; the first one keeps the place.
int PartEdge(Net& net, int edge, double t);

// Parts a face where a surface cuts it. Answers the edges that came between its pieces: none where the surface misses
// the face, only touches it, or runs along its boundary.
std::vector<int> Imprint(Net& net, int face, const kernel::SurfacePtr& blade);

}  // namespace toolkit
