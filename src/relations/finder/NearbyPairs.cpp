/*
 * Gives each pair of a list one number for a relationship type, so that possible partners end up
 * close together and a search need look only around one place. The numbers are worked out and
 * sorted at the first question and then kept, so the list must not change after that. Results are
 * candidates: equal numbers do not prove a relationship.
 */
#include "relations/finder/NearbyPairs.h"

#include <cmath>

#include "geometry/GeometryUtils.h"
#include "geometry/ObliquePlace.h"
#include "relations/finder/GeometricFinderCache.h"

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;

double GetPlace(const GeometryData& geometry, Type type) {
  if (type == QOR::GeometricFindRelationshipTypeSameShape) return 0;  // is the same anywhere
  const Vec& position = geometry.GetPosition();
  const Dir& direction = geometry.GetDirection();
  if (type == QOR::GeometricFindRelationshipTypeSameDirection) {
    const bool hasDirection = geometry.HasAxis() || geometry.GetType() == QOR::GeometricFindGeometryTypePlane;
    // The sign is dropped so that opposite directions can meet. What has no direction goes to 0.
    return hasDirection ? std::abs(GetObliquePlace(Vec(direction))) : 0;
  }
  const bool hasPlane =
      geometry.GetType() == QOR::GeometricFindGeometryTypePlane ||
      (type == QOR::GeometricFindRelationshipTypeSamePlane && geometry.HasAxis() && geometry.HasCentre());
  if (hasPlane) return DistancePointToPlane(Vec(), position, direction);
  // An axis goes before a centre unless centres are compared.
  const bool isByCentre = type == QOR::GeometricFindRelationshipTypeSameCentre || !geometry.HasAxis();
  if (isByCentre && geometry.HasCentre()) return GetObliquePlace(position);
  // The point of the axis nearest the origin does not depend on where along the axis the position
  // was given.
  return geometry.HasAxis() ? GetObliquePlace(ProjectPointOnLine(Vec(), position, direction)) : 0;
}

}  // namespace

const NearbyPairs::Places& NearbyPairs::GetPlaces() const {
  if (!places_) {
    std::vector<double> places;
    std::vector<std::pair<double, int>> numbered;
    for (const RefDefPair& pair : *pairs_) {
      places.push_back(GetPlace(cache_->GetOrCreateFoundRelationshipData(pair).GetGeometryData(), type_));
      // The number beside each place is the position in the list, which the search gives back.
      numbered.emplace_back(places.back(), static_cast<int>(numbered.size()));
    }
    places_ = {std::move(places), SortedPlaces(std::move(numbered))};
  }
  return *places_;
}

std::vector<RefDefPair> NearbyPairs::GetNear(int index) const {
  const Places& places = GetPlaces();
  std::vector<RefDefPair> pairs;
  for (const int i : places.sorted.FindNear(places.ofPairs[index])) pairs.push_back((*pairs_)[i]);
  return pairs;
}

std::vector<int> NearbyPairs::FindNear(const GeometryData& geometry, const LeftOut& leftOut) const {
  return GetPlaces().sorted.FindNear(GetPlace(geometry, type_), leftOut);
}

}  // namespace VOVERAD019
