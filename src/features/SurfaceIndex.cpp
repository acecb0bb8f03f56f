/*
 * Narrows the search for faces on one surface. Add files a face under its surface class and one
 * number, and FindNear walks the slice of the map within kReach of the number of the face asked
 * about.
 */
#include "features/SurfaceIndex.h"

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/ObliquePlace.h"

namespace VOVERAD019 {
namespace {

constexpr double kReach = 1e-4;  // far more than surfaces that count as one can differ

}  // namespace

// Planes have a distance from the origin, cones a tip.
SurfaceIndex::Key SurfaceIndex::KeyOf(int face) const {
  GeometryDefinition geometry;
  const EntityClass surface = kernel_.EntityGetGeometryDefinition(face, geometry);
  // A plane's normal may point either way, so the sign is dropped: planes at 5 and at -5 share a
  // key.
  if (surface == EntityClass::Plane) return {surface, std::abs(DotProduct(geometry.position, geometry.axis))};
  if (surface != EntityClass::Cone) return {surface, 0};
  // With radius 2 and a half angle of 45 degrees the tip lies 2 behind the position along the
  // axis.
  const Vec tip = geometry.position - geometry.axis * (geometry.radius / std::tan(geometry.halfAngle));
  return {surface, GetObliquePlace(tip)};
}

void SurfaceIndex::Add(int face) { faces_.emplace(KeyOf(face), face); }

std::vector<int> SurfaceIndex::FindNear(int face) const {
  const Key key = KeyOf(face);
  std::vector<int> near;
  const auto end = faces_.upper_bound({key.surface, key.place + kReach});
  for (auto entry = faces_.lower_bound({key.surface, key.place - kReach}); entry != end; ++entry) {
    near.push_back(entry->second);
  }
  std::ranges::sort(near);
  return near;
}

}  // namespace VOVERAD019
