// How faces went from their old surfaces to the new ones.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "kernel/geometry/Transform.h"

namespace toolkit {

struct Motion : kernel::Transform {
  Motion(const kernel::Transform& transform, bool isExact = true) : Transform(transform), isExact(isExact) {}
  bool isExact;  // else the surface changed its shape too, and the motion only tells about where it went
};
// By face; none where nothing is known.
using Motions = std::vector<std::optional<Motion>>;

bool SameMotion(const kernel::Transform& a, const kernel::Transform& b);
// What rests on some faces goes about with all of them.
std::optional<Motion> MotionWith(const Motions& motions, std::span<const int> faces);

}  // namespace toolkit
