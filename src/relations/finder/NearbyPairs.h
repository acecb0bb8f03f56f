#pragma once

#include <optional>
#include <vector>

#include "host/Enums.h"
#include "interaction/base/RefDefPair.h"
#include "relations/finder/SortedPlaces.h"

namespace VOVERAD019 {

class GeometricFinderCache;
class GeometryData;

// Entities sorted along a line, by the place of what a relationship of the type compares: the axis, say, or the plane.
// Those that can stand in it with each other are near each other there, so a large class need not compare all with all.
// They are sorted when somebody asks: mostly the classes of all are known.
class NearbyPairs {
 public:
  using Type = QOR::GeometricFindRelationshipType;

  // The cache and the pairs must outlive it.
  NearbyPairs(GeometricFinderCache& cache, const std::vector<RefDefPair>& pairs, Type type)
      : cache_(&cache), pairs_(&pairs), type_(type) {}

  Type GetType() const { return type_; }
  const std::vector<RefDefPair>& GetPairs() const { return *pairs_; }
  std::vector<RefDefPair> GetNear(int index) const;  // with itself, in the order of the list
  std::vector<int> FindNear(const GeometryData& geometry, const LeftOut& leftOut = {}) const;  // positions, in order

 private:
  struct Places {
    std::vector<double> ofPairs;
    SortedPlaces sorted;
  };
  const Places& GetPlaces() const;

  GeometricFinderCache* cache_;
  const std::vector<RefDefPair>* pairs_;
  Type type_;
  mutable std::optional<Places> places_;
};

}  // namespace VOVERAD019
