#include "relations/finder/NearbyPairs.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "geometry/GeometryUtils.h"
#include "geometry/ObliquePlace.h"
#include "relations/finder/GeometricFinderCache.h"

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;

double GetPlace(const GeometryData& geometry, Type type) {
  if (type == QOR::GeometricFindRelationshipTypeSameDirection || type == QOR::GeometricFindRelationshipTypeSameShape) {
    return 0;  // is the same anywhere
  }
  const Vec& position = geometry.GetPosition();
  const Dir& direction = geometry.GetDirection();
  const bool hasPlane =
      geometry.GetType() == QOR::GeometricFindGeometryTypePlane ||
      (type == QOR::GeometricFindRelationshipTypeSamePlane && geometry.HasAxis() && geometry.HasCentre());
  if (hasPlane) return DistancePointToPlane(Vec(), position, direction);
  const bool isByCentre = type == QOR::GeometricFindRelationshipTypeSameCentre || !geometry.HasAxis();
  if (isByCentre && geometry.HasCentre()) return GetObliquePlace(position);
  return geometry.HasAxis() ? GetObliquePlace(ProjectPointOnLine(Vec(), position, direction)) : 0;
}

}  // namespace

NearbyPairs::NearbyPairs(GeometricFinderCache& cache, const std::vector<RefDefPair>& pairs, Type type)
    : pairs_(&pairs), type_(type), order_(pairs.size()) {
  for (const RefDefPair& pair : pairs) {
    places_.push_back(GetPlace(cache.GetOrCreateFoundRelationshipData(pair).GetGeometryData(), type));
  }
  std::iota(order_.begin(), order_.end(), 0);
  std::ranges::stable_sort(order_, {}, [this](int i) { return places_[i]; });
}

std::vector<RefDefPair> NearbyPairs::GetNear(int index) const {
  std::vector<int> near = FindNearPlace(places_[index]);
  std::ranges::sort(near);
  std::vector<RefDefPair> pairs;
  for (const int i : near) pairs.push_back((*pairs_)[i]);
  return pairs;
}

std::vector<int> NearbyPairs::FindNear(const GeometryData& geometry) const {
  return FindNearPlace(GetPlace(geometry, type_));
}

std::vector<int> NearbyPairs::FindNearPlace(double place) const {
  const double tolerance = 1e-6 * (1 + std::abs(place));
  const auto getPlace = [this](int i) { return places_[i]; };
  const auto first = std::ranges::lower_bound(order_, place - tolerance, {}, getPlace);
  const auto last = std::ranges::upper_bound(order_, place + tolerance, {}, getPlace);
  return {first, last};
}

}  // namespace VOVERAD019
