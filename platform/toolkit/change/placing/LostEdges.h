// Edges that have found a place which is none.
#pragma once

#include <vector>

#include "toolkit/change/placing/Blends.h"
#include "toolkit/change/placing/Placement.h"
#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// A fillet that had ended at a side in its lowest line does not rise again beyond that, though its surface does: a
// level face goes on from there.
std::vector<int> EdgesPastTheirFoot(const Shape& shape);

// What a plane has cut off a bend does not meet that on its other side once all of it lies behind the plane.
std::vector<int> EdgesPastTheirBend(const Shape& shape, const Faults& faults);

// Neither have their ends a place, nor has what ran from one of these to another.
void Lose(const Shape& shape, const std::vector<int>& edges, Faults& faults);

// A fillet that a side has left does not meet it beyond the plane at which it ends, though its surface does.
std::vector<int> EdgesPastTheirEnd(const Shape& shape, const Blends& blends, const Faults& faults, const Net& placed);
// The same for bevels. False when nothing has left one so.
bool LeaveBevels(Shape& shape, const Blends& blends, Net& placed, Faults& faults);

}  // namespace toolkit
