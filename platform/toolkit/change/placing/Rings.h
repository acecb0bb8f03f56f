// Round faces that something had cut open, and that close all round again.
#pragma once

#include <optional>
#include <set>

#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// The closed curve in which the faces beside an edge meet now, in the sense of the edge. None where they leave each
// other, or meet beyond what ends the round face.
std::optional<Net::Edge> RingFor(const Shape& shape, int edge, const Around& around);

// Puts such faces back into a body that has closed without them.
bool AddRounds(const Shape& shape, Net& closed, const std::set<int>& opened);

}  // namespace toolkit
