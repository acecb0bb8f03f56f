#pragma once

#include <algorithm>
#include <utility>

namespace VOVERAD019 {

// Two entities at one distance from each other.
struct OffsetEntityPair {
  int first = 0;
  int second = 0;
  double offset = 0;      // between faces positive through material, negative across a gap
  double overlap = 0;     // how much of them stands face to face; 0 when the model says that they are offsets
  bool isStrong = false;  // the model itself says that they are offsets

  int GetPartnerEntity(int entity) const { return entity == first ? second : entity == second ? first : 0; }
  void SwapSides() { std::swap(first, second); }
};

// Either order of the two entities is the same pair; the other values do not count.
struct OffsetEntityPairLessThan {
  bool operator()(const OffsetEntityPair& a, const OffsetEntityPair& b) const {
    return std::minmax({a.first, a.second}) < std::minmax({b.first, b.second});
  }
};

}  // namespace VOVERAD019
