#pragma once

#include <optional>
#include <set>

#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// Faces that moved out of the body until nothing was left of them have left all of it behind them, and those that moved
// into it, as the cut corner of a cavity, before them. One that has not would still cut what has closed over it.
std::optional<int> FindStillInTheWay(const Shape& shape, const Net& closed, const std::set<int>& spent);

}  // namespace toolkit
