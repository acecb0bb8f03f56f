// The walls of a body that a hole leads through.
#pragma once

#include <set>
#include <vector>

#include "kernel/geometry/Frame.h"
#include "kernel/geometry/Vector.h"

namespace toolkit {

// A stretch of depths for each wall, parted where nothing of the body lies round the hole. The first has no beginning,
// and the last no end unless the hole ends in the open. The radii are those that the hole has.
std::vector<kernel::Interval> WallsAlong(int body, const kernel::Frame& hole, double depth,
                                         const std::set<double>& radii);

// Whether nothing of a body crosses the wall of a hole at a place on its axis.
bool IsClearRound(int body, const kernel::Frame& hole, double radius);

}  // namespace toolkit
