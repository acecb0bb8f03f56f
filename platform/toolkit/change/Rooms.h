// The room between plane faces, cut out of a body as one piece. It settles at once what faces that follow edge by edge
// do not: what they come to meet may be anything.
#pragma once

#include <optional>
#include <set>

#include "toolkit/change/Made.h"
#include "toolkit/change/Shape.h"

namespace toolkit {

// The body of a shape that holds all of it, without what a face has gone over as it sank or leant back, as the end of a
// slot that comes to run on under a step: all that stood on its way, between the faces against which it stands. No face
// comes to be where there was none. None where that does not work out.
std::optional<Made> CutOnward(const Shape& shape, int face);

}  // namespace toolkit
