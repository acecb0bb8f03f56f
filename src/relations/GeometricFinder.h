#pragma once

#include <vector>

#include "host/Names.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

struct Vec;

// Finds out which relationships hold between the geometries of entities.
class GeometricFinder {
 public:
  // Pairs of the two lists between which a relationship holds, side by side.
  struct SatisfyingPairs {
    std::vector<RefDefPair> first;
    std::vector<RefDefPair> second;
  };
  struct Conditions {
    RefDefPair symmetryPlane;
    double value = 0;               // of an offset
    const Vec* position = nullptr;  // of the contact
  };
  SatisfyingPairs FindRDPsThatSatisfyRelation(QOR::GeometricFindRelationshipType type,
                                              const std::vector<RefDefPair>& first,
                                              const std::vector<RefDefPair>& second, const Conditions& conditions);

  // All relationships of a seed.
  struct Relationship {
    QOR::GeometricFindRelationshipType type{};
    std::vector<RefDefPair> members;
  };
  std::vector<Relationship> CompleteSeed(const RefDefPair& seed, bool isInitialSeed);
};

}  // namespace VOVERAD019
