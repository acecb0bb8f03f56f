#include "relations/finder/NearbyPairs.h"

#include <algorithm>
#include <cmath>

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
    : pairs_(&pairs), type_(type) {
  for (const RefDefPair& pair : pairs) {
    places_.push_back(GetPlace(cache.GetOrCreateFoundRelationshipData(pair).GetGeometryData(), type));
    sorted_.emplace_back(places_.back(), static_cast<int>(sorted_.size()));
  }
  std::ranges::sort(sorted_);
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
  std::vector<int> near;
  for (auto next = std::ranges::lower_bound(sorted_, place - tolerance, {}, &std::pair<double, int>::first);
       next != sorted_.end() && next->first <= place + tolerance; ++next) {
    near.push_back(next->second);
  }
  return near;
}

}  // namespace VOVERAD019
