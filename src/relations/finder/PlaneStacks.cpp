/*
 * Groups the planes of a list by normal and finds candidates for lying on a plane by their place
 * along that normal. A search goes both ways: the planes that the geometry may lie on, and, if it
 * is a plane itself, what may lie on it. The second needs another sorted list, made for a stack
 * when the first parallel plane asks and then kept.
 */
#include "relations/finder/PlaneStacks.h"

#include <algorithm>

#include "relations/finder/GeometryComparison.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

PlaneStacks::PlaneStacks(Geometries geometries) : geometries_(std::move(geometries)) {
  for (const GeometryData& plane : geometries_) {
    const Dir& normal = plane.GetDirection();
    const auto isParallel = [&normal](const Stack& stack) { return AreDirsParallel(stack.normal, normal); };
    // A plane parallel to an existing stack opens no other, since sorting along that normal has
    // taken it in.
    if (!HasPlane(plane) || std::ranges::any_of(stacks_, isParallel)) continue;
    stacks_.push_back({normal, SortAlong(normal, [&normal](const GeometryData& other) {
                         return HasPlane(other) && AreDirsParallel(other.GetDirection(), normal);
                       })});
  }
}

std::vector<int> PlaneStacks::Find(const GeometryData& geometry) {
  std::vector<int> found;
  for (Stack& stack : stacks_) {
    // With normal (0, 0, 1) a position (4, 2, 7) has the place 7.
    const double place = DotProduct(geometry.GetPosition(), stack.normal);
    const auto add = [&found, place](const SortedPlaces& places) {
      const std::vector<int> near = places.FindNear(place);
      found.insert(found.end(), near.begin(), near.end());
    };
    // The direction of an axis is not compared with the normal here, so one that crosses the plane
    // at its position is found too.
    if (CanLieOnPlane(geometry)) add(stack.planes);
    if (!HasPlane(geometry) || !AreDirsParallel(geometry.GetDirection(), stack.normal)) continue;
    if (!stack.lying) stack.lying = SortAlong(stack.normal, CanLieOnPlane);
    add(*stack.lying);
  }
  // A position may come from both lists or from two stacks.
  std::ranges::sort(found);
  found.erase(std::ranges::unique(found).begin(), found.end());
  return found;
}

SortedPlaces PlaneStacks::SortAlong(const Dir& normal, const std::function<bool(const GeometryData&)>& isWanted) const {
  std::vector<std::pair<double, int>> places;
  for (int i = 0; i < static_cast<int>(geometries_.size()); ++i) {
    const GeometryData& geometry = geometries_[i];
    if (isWanted(geometry)) places.emplace_back(DotProduct(geometry.GetPosition(), normal), i);
  }
  return SortedPlaces(std::move(places));
}

}  // namespace VOVERAD019
