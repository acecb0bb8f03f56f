#pragma once

#include <utility>
#include <vector>

#include "features/holes/SlotdogFinder.h"

namespace VOVERAD019 {

class SlotdogFinderTester {
 public:
  // Slots by their ends. False, and no change, for a face that nobody has asked about.
  static bool TestGetCachedResultForFace(const SlotdogFinder& finder, int face,
                                         std::vector<std::pair<int, int>>& slots) {
    const auto known = finder.endsOfFaces_.find(face);
    if (known == finder.endsOfFaces_.end()) return false;
    slots = known->second;
    return true;
  }
};

}  // namespace VOVERAD019
