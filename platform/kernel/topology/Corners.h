// How faces lie round the corners that they have in common.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "kernel/topology/Net.h"

namespace kernel {

// For each point the first one in its place. What touches there need not have its corner in common.
std::vector<int> FirstsInPlace(std::span<const Vec3> points);

// Faces that run through each other from a common corner on. Where they come out at another one no edge pierces them.
struct CornerCrossing {
  int face = 0, other = 0;
  int edge = 0;  // at which the first face leaves the corner
};
std::optional<CornerCrossing> FindCornerCrossing(const Net& net, const NetChanges& changes);

}  // namespace kernel
