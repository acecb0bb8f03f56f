#include "relations/finder/NearbyPairs.h"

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

std::vector<double> GetPlaces(GeometricFinderCache& cache, const std::vector<RefDefPair>& pairs, Type type) {
  std::vector<double> places;
  for (const RefDefPair& pair : pairs) {
    places.push_back(GetPlace(cache.GetOrCreateFoundRelationshipData(pair).GetGeometryData(), type));
  }
  return places;
}

std::vector<std::pair<double, int>> Number(const std::vector<double>& places) {
  std::vector<std::pair<double, int>> numbered;
  for (const double place : places) numbered.emplace_back(place, static_cast<int>(numbered.size()));
  return numbered;
}

}  // namespace

NearbyPairs::NearbyPairs(GeometricFinderCache& cache, const std::vector<RefDefPair>& pairs, Type type)
    : pairs_(&pairs), type_(type), places_(GetPlaces(cache, pairs, type)), sorted_(Number(places_)) {}

std::vector<RefDefPair> NearbyPairs::GetNear(int index) const {
  std::vector<RefDefPair> pairs;
  for (const int i : sorted_.FindNear(places_[index])) pairs.push_back((*pairs_)[i]);
  return pairs;
}

std::vector<int> NearbyPairs::FindNear(const GeometryData& geometry, const LeftOut& leftOut) const {
  return sorted_.FindNear(GetPlace(geometry, type_), leftOut);
}

}  // namespace VOVERAD019
