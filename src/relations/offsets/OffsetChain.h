#pragma once

namespace VOVERAD019 {

// Pairs of entities at one distance that continue each other, such as the two sides of a wall around a part.
class OffsetChain {
 public:
  // Strong enough to be meant: the model says so, or the pairs stand face to face far enough for their distance.
  bool IsStrong() const;
};

}  // namespace VOVERAD019
