// What only touches something of which a plane sinks or rises, and stands on the same ground: a rib before a block that
// gets narrower, wider or lower. It holds by itself, and stays.
#pragma once

#include <vector>

#include "toolkit/change/reading/Shape.h"

namespace toolkit {

struct Foot {
  int end, standing;   // the first face lies in the plane in which the two touch, the other one meets it there
  kernel::Vec3 place;  // near that edge, where all stays as it is
  bool isMaterial;
};
// Of all that the plane passes. A rising one stands before the end, and goes on past it.
std::vector<Foot> FindFeetBeside(const Shape& shape, int face);

// Whether the body has something in the plane before which another one stands behind that one, too, as the front of a
// block on both sides of a rib. Two things touch there; a step belongs to one.
bool IsJoint(const Shape& shape, int face, const Net::Fin& fin);

}  // namespace toolkit
