#include "relations/finder/PossiblePartners.h"

#include <set>

#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/SymmetryFinder.h"

namespace VOVERAD019 {
namespace {

constexpr auto kIdentical = QOR::GeometricFindRelationshipTypeIdentical;
constexpr auto kSymmetric = QOR::GeometricFindRelationshipTypeSymmetric;
constexpr QOR::GeometricFindRelationshipType kTypesOfOnePlace[] = {
    kIdentical, QOR::GeometricFindRelationshipTypeSamePlane, QOR::GeometricFindRelationshipTypeSameAxis,
    QOR::GeometricFindRelationshipTypeSameCentre};

}  // namespace

PossiblePartners::Pairs PossiblePartners::Get(const RefDefPair& pair, const FindRelationshipTypes& types) {
  FindRelationshipTypes others = types;
  others.reset(kSymmetric);
  for (const auto type : kTypesOfOnePlace) others.reset(type);
  if (others.any()) return pairs_;

  const GeometryData& geometry = finder_.GetFoundData().GetOrCreateFoundRelationshipData(pair).GetGeometryData();
  std::set<int> positions;
  const auto add = [&](QOR::GeometricFindRelationshipType type, const GeometryData& place) {
    const std::vector<int> near = SortedFor(type).FindNear(place);
    positions.insert(near.begin(), near.end());
  };
  for (const auto type : kTypesOfOnePlace) {
    if (types[type]) add(type, geometry);
  }
  if (types[kSymmetric]) {
    add(kIdentical, geometry);
    for (const GeometryData& image : finder_.GetSymmetryFinder().GetImages(pair)) add(kIdentical, image);
  }
  Pairs possible;
  for (const int position : positions) possible.push_back(pairs_[position]);
  return possible;
}

const NearbyPairs& PossiblePartners::SortedFor(QOR::GeometricFindRelationshipType type) {
  return sorted_.try_emplace(type, finder_.GetFoundData(), pairs_, type).first->second;
}

}  // namespace VOVERAD019
