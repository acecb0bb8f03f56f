#pragma once

#include "relations/finder/GeometricFinder.h"

namespace VOVERAD019 {

struct OffsetEntityPair;

// Grows chains of entities that are offsets of each other, from neighbour to neighbour, and keeps them.
class GeometricFinder::OffsetFinder {
 public:
  explicit OffsetFinder(GeometricFinder& finder);
  ~OffsetFinder();

  void Initialise(const GeometricFindOptions& options);
  void Clear();

  // Whether two geometries can be offsets of each other at all.
  static bool CheckGeometricOffset(const GeometryData& a, const GeometryData& b);
  OffsetChain& FindOffsetChain(const OffsetEntityPair& pair);
  OffsetChain* GetFoundOffsetChain(const OffsetEntityPair& pair) const;

 private:
  GeometricFinder& finder_;
  double minimumOffsetSizeRatio_ = 5;
};

}  // namespace VOVERAD019
