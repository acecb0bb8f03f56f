#pragma once

#include <algorithm>
#include <array>

#include "features/chamfers/ChamferChainFinder.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

// What speaks for a chain, the weightiest first.
struct ChamferChainFinder::Ranking {
  std::array<int, 6> merits;     // the larger the better
  std::array<double, 4> extent;  // the smaller the better

  bool IsPreferredTo(const Ranking& other) const {
    if (merits != other.merits) return merits > other.merits;
    const auto [own, others] = std::ranges::mismatch(extent, other.extent, IsEqualLinear);
    return own != extent.end() && *own < *others;
  }
};

}  // namespace VOVERAD019
