// What stands before an end of a plane that sinks, and on the ground there, too: a rib before a block that gets
// narrower or lower. It holds by itself, and stays.
#pragma once

#include <vector>

#include "toolkit/change/Shape.h"

namespace toolkit {

struct Foot {
  int edge;           // where it rises from the end
  int end, standing;  // the faces there
};
// Of all that the plane passes.
std::vector<Foot> FindFeetBeside(const Shape& shape, int face);

}  // namespace toolkit
