// How faces lie round the corners that they have in common.
#pragma once

#include <optional>

#include "kernel/topology/Net.h"

namespace kernel {

// Faces that run through each other from a common corner on. Where they come out at another one no edge pierces them.
struct CornerCrossing {
  int face = 0, other = 0;
  int edge = 0;  // at which the first face leaves the corner
};
std::optional<CornerCrossing> FindCornerCrossing(const Net& net, const NetChanges& changes);

}  // namespace kernel
