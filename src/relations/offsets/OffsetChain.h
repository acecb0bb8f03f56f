#pragma once

#include <set>
#include <vector>

#include "relations/offsets/OffsetEntityPair.h"

namespace VOVERAD019 {

// Pairs of entities at one distance that continue each other, such as the two sides of a wall around a part. It only
// grows, and stays strong once it is.
class OffsetChain {
 public:
  // The ratio is that of an overlap to the distance from which on the overlap makes a chain strong.
  explicit OffsetChain(double minimumSizeRatio) : minimumSizeRatio_(minimumSizeRatio) {}

  // Pairs that belong together, and how much of one entity of theirs is covered at most. False, and nothing added, when
  // they stand at different distances, or apart from the chain.
  bool AddConnectedOffsetPairs(const std::vector<OffsetEntityPair>& pairs, double overlap = 0);
  bool Merge(const OffsetChain& other);  // false as above

  bool IsEmpty() const { return pairs_.empty(); }
  // Strong enough to be meant: the model says so, or the pairs stand face to face far enough for their distance.
  bool IsStrong() const { return isStrong_; }
  const std::vector<OffsetEntityPair>& GetOffsetEntityPairs() const { return pairs_; }
  int FindOffsetPair(const OffsetEntityPair& pair) const;  // its place, or -1
  std::vector<int> GetSameSideEntities(int entity) const;  // one for each pair

 private:
  const double minimumSizeRatio_;
  std::vector<OffsetEntityPair> pairs_;
  std::set<OffsetEntityPair, OffsetEntityPairLessThan> known_;
  bool isStrong_ = false;
};

}  // namespace VOVERAD019
