#pragma once

#include <optional>

#include "kernel/topology/Measure.h"

namespace kernel {

// The area of a face on a plane about an origin, in closed form. None when anything but lines and circles bounds it.
std::optional<Moments> FlatAreaOf(const Surface& surface, bool forward, std::span<const std::vector<Arc>> loops,
                                  const Vec3& origin);

}  // namespace kernel
