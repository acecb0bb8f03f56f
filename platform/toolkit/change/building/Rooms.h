// The room between plane faces, cut out of a body or filled as one piece. It settles at once what faces that follow
// edge by edge do not: what they come to meet may be anything.
#pragma once

#include <optional>
#include <vector>

#include "toolkit/change/building/Made.h"
#include "toolkit/change/passing/RoomBounds.h"
#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// The room between some planes as a hollow, with a face for each that bounds it.
Net RoomBetween(const std::vector<Bound>& bounds);

// The body of a shape that holds all of it, without what a face has gone over as it sank or leant back, as the end of a
// slot that comes to run on under a step: all that stood on its way, between the faces against which it stands. No face
// comes to be where there was none. None where that does not work out.
std::optional<Made> CutOnward(const Shape& shape, int face);

// The same body with all filled that faces in one plane have risen over: what they bound goes on as it is behind them,
// also behind what stands before it. None where that does not work out.
struct Filling {
  bool isOutrun = false;  // only where something that stands before them goes on past an end of the body
  bool mayClash = false;  // with what they do not lead to
};
std::optional<Made> FillOnward(const Shape& shape, const std::vector<int>& faces, const Filling& filling);

}  // namespace toolkit
