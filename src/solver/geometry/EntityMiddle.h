#pragma once

#include "geometry/Vec.h"

namespace VOVERAD019 {

// Where a face lies on its surface, or an edge on its curve, and about what it turns by itself: it hangs neither on
// where the geometry has its origin nor on how edges are parted.
Vec FindMiddleOfEntity(int faceOrEdge);

}  // namespace VOVERAD019
