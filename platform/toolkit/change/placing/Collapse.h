// Where a change ends just as something has shrunk to nothing: what met along it meets in one place.
#pragma once

#include "toolkit/change/placing/Placement.h"

namespace toolkit {

// Edges without length become a vertex, and faces between two edges that lie on each other an edge. False when anything
// else is amiss, or when nothing has shrunk; also where edges have turned or faces lie on each other then, unless they
// will be cut there.
bool Collapse(const Placement& faults, Net& placed, bool mayFold = false);

}  // namespace toolkit
