#pragma once

#include <vector>

#include "kernel/bx_records.h"

namespace kernel {

// Two entities that differ, or one without a partner beside 0.
struct UnequalPair {
  int a = 0, b = 0;
  std::vector<BX_COMPARE_difference_s> differences;
};

// Pairs faces, edges and vertices by their places and looks at their geometry. Ends with so many pairs; none: equal.
std::vector<UnequalPair> CompareBodies(int a, int b, int maxPairs);

}  // namespace kernel
