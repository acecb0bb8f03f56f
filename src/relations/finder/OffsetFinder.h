#pragma once

#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "relations/finder/GeometricFinder.h"
#include "relations/offsets/OffsetEntityPair.h"

namespace VOVERAD019 {

// Grows chains of entities that are offsets of each other, from neighbour to neighbour, and keeps them.
class GeometricFinder::OffsetFinder {
 public:
  explicit OffsetFinder(GeometricFinder& finder);
  ~OffsetFinder();

  void Initialise(const GeometricFindOptions& options);
  void Clear() { chains_.clear(); }

  // Whether two geometries can be offsets of each other at all.
  static bool CheckGeometricOffset(const GeometryData& a, const GeometryData& b);
  // Grown until it is strong or has no neighbours left. Good until the next one is asked for.
  const OffsetChain& FindOffsetChain(const OffsetEntityPair& pair);
  OffsetChain* GetFoundOffsetChain(const OffsetEntityPair& pair) const;  // null when none was grown

 private:
  friend class GeometricFinderTester;

  using Chain = std::shared_ptr<OffsetChain>;
  using Pairs = std::vector<OffsetEntityPair>;

  std::vector<Chain> Grow(OffsetChain& chain, const OffsetEntityPair& start);
  std::vector<std::pair<OffsetEntityPair, OffsetEntityPair>> FindNeighbourOffsetPairs(const Pairs& pairs,
                                                                                      const OffsetEntityGroup& group);
  OrientedEdges GetNeighbours(int entity, std::set<int>& seen);

  GeometricFinder& finder_;
  double minimumOffsetSizeRatio_ = 5;
  std::map<OffsetEntityPair, Chain, OffsetEntityPairLessThan> chains_;  // the one that holds the pair
};

}  // namespace VOVERAD019
