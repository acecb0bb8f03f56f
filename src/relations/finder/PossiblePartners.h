#pragma once

#include <map>

#include "relations/finder/GeometricFinder.h"
#include "relations/finder/NearbyPairs.h"

namespace VOVERAD019 {

// Of many entities, those that can stand in some relationships with another one. What lies elsewhere shares no plane,
// axis or centre with it, and is no image of it; so thousands need not be compared with thousands.
class PossiblePartners {
 public:
  using Pairs = std::vector<RefDefPair>;

  // The pairs must outlive it.
  PossiblePartners(GeometricFinder& finder, const Pairs& pairs) : finder_(finder), pairs_(pairs) {}

  // In the order of the list, with the entity itself. All, when one of the types can hold at any distance.
  Pairs Get(const RefDefPair& pair, const FindRelationshipTypes& types);

 private:
  const NearbyPairs& SortedFor(QOR::GeometricFindRelationshipType type);

  GeometricFinder& finder_;
  const Pairs& pairs_;
  std::map<int, NearbyPairs> sorted_;  // by type
};

}  // namespace VOVERAD019
