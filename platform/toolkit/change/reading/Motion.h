// How faces went from their old surfaces to the new ones.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "kernel/net.h"

namespace toolkit {

struct Motion : kernel::Transform {
  Motion(const kernel::Transform& transform, bool isExact = true) : Transform(transform), isExact(isExact) {}
  bool isExact;  // else the surface changed its shape too, and the motion only tells about where it went
};
// By face; none where nothing is known.
using Motions = kernel::NetList<std::optional<Motion>>;

bool SameMotion(const kernel::Transform& a, const kernel::Transform& b);
bool IsShift(const kernel::Transform& motion);
// What rests on some faces of a net goes about with all of them, as far as their surfaces tell: not along a plane.
std::optional<Motion> MotionWith(const Motions& motions, const kernel::Net& before, std::span<const int> faces);
// The one motion that takes two surfaces to where each of them went alone; none if there is no such. A surface may
// slide along itself on the way, as a hole's wall does under the rim that rises with its plate.
std::optional<kernel::Transform> CommonMotion(const kernel::SurfacePtr& a, const kernel::Transform& motionOfA,
                                              const kernel::SurfacePtr& b, const kernel::Transform& motionOfB);
// What runs round a corner goes with its middle, also where that passes the old way. None for other surfaces.
std::optional<Motion> MotionOfRing(const kernel::Surface& from, const kernel::Surface& to);

}  // namespace toolkit
