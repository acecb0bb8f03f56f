// Fillets that have come to hang over the rims of what they rest on, since something has moved.
#pragma once

#include <span>
#include <vector>

#include "kernel/net.h"
#include "toolkit/change/reading/Depths.h"

namespace toolkit {

constexpr double kSame = 4 * kernel::kLinear;  // places nearer than this are one

// What such a fillet fills between the faces on which it rests.
struct Toe {
  int face;
  std::vector<int> unders;
  std::vector<kernel::SurfacePtr> sides = {};  // near it, that no fillet rests on
  kernel::Box box = {};

  bool Holds(const kernel::Vec3& p) const { return box.Meets(kernel::Box::Around(p, 0)); }
  // Across to a surface of it. The way leads along the sides that may end it there where they are in the way, along the
  // nearest first.
  kernel::Vec3 FootOf(const kernel::Vec3& p, const kernel::Surface& surface) const;
};

// Of the fillets near what has moved.
std::vector<Toe> FindToes(const kernel::Net& net, const Depths& depths, const kernel::Box& way);

}  // namespace toolkit
