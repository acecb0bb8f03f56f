/*
 * Finds what may lie on planes or axes by place instead of by comparing everything. The
 * constructor groups the carriers, which are the planes or the axes, by direction and sorts each
 * group by place across the stack. A search goes through the stacks, takes carriers near the
 * geometry and, if asked, what is near the geometry as a carrier. The results are candidates for
 * an exact comparison, and a search may add a stack or a sorted list for later ones.
 */
#include "relations/finder/ParallelStacks.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "geometry/ObliquePlace.h"
#include "relations/finder/GeometryComparison.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

ParallelStacks::ParallelStacks(Of kind, Geometries geometries) : kind_(kind), geometries_(std::move(geometries)) {
  std::vector<std::pair<double, int>> directions;
  for (int i = 0; i < static_cast<int>(geometries_.size()); ++i) {
    const GeometryData& carrier = geometries_[i];
    if (IsCarrier(carrier)) directions.emplace_back(std::abs(GetObliquePlace(Vec(carrier.GetDirection()))), i);
  }
  // The list is copied here because the loop below still goes through it.
  const SortedPlaces sorted(directions);
  std::vector<bool> isStacked(geometries_.size());
  // The first carrier of a direction opens the stack and gives it its direction. One that is
  // parallel within tolerance to two such directions goes into both stacks, so a search can meet
  // it twice.
  for (const auto& [place, first] : directions) {
    if (isStacked[first]) continue;
    const Dir& direction = geometries_[first].get().GetDirection();
    std::vector<std::pair<double, int>> carriers;
    for (const int i : sorted.FindNear(place)) {
      if (!AreDirsParallel(geometries_[i].get().GetDirection(), direction)) continue;
      isStacked[i] = true;
      // Measured along the direction of the stack, not its own: a plane at (0, 0, 3) with normal
      // (0, 0, -1) gets 3 in a stack along (0, 0, 1).
      carriers.emplace_back(GetPlace(direction, geometries_[i]), i);
    }
    stacks_.push_back({direction, SortedPlaces(std::move(carriers)), {}});
  }
}

std::vector<int> ParallelStacks::Find(const GeometryData& geometry, bool withLying, const LeftOut& leftOut) {
  const bool isCarrier = withLying && IsCarrier(geometry);
  const auto isAlong = [&](const Stack& stack) { return AreDirsParallel(geometry.GetDirection(), stack.direction); };
  // One that is not in the list may be the only one in its direction.
  if (isCarrier && std::ranges::none_of(stacks_, isAlong)) {
    // It has no carriers and serves to look for what lies on the geometry. It stays for later
    // searches.
    stacks_.push_back({geometry.GetDirection(), SortedPlaces({}), {}});
  }
  std::vector<int> found;
  for (Stack& stack : stacks_) {
    const bool mayLie = CanLieOn(stack.direction, geometry);
    const bool mayCarry = isCarrier && isAlong(stack);
    if (!mayLie && !mayCarry) continue;
    const double place = GetPlace(stack.direction, geometry);
    const std::vector<int> carriers = mayLie ? stack.carriers.FindNear(place, leftOut) : std::vector<int>();
    const std::vector<int> lying = mayCarry ? FindLying(stack, place, leftOut) : std::vector<int>();
    // The union needs both lists in ascending order and drops what is in both.
    std::ranges::set_union(carriers, lying, std::back_inserter(found));
  }
  // Each stack appends its own ascending run, so results from two stacks may be out of order or
  // double.
  if (!std::ranges::is_sorted(found)) std::ranges::sort(found);
  found.erase(std::ranges::unique(found).begin(), found.end());
  return found;
}

bool ParallelStacks::IsCarrier(const GeometryData& geometry) const {
  return kind_ == Of::Planes ? HasPlane(geometry) : geometry.HasAxis();
}

// What is compared exactly later need not be told from what nearly lies in the plane.
bool ParallelStacks::CanLieOn(const Dir& direction, const GeometryData& geometry) const {
  constexpr double kNearlyPerpendicular = 1e-6;
  return geometry.HasCentre() || (kind_ == Of::Planes && geometry.HasAxis() &&
                                  std::abs(DotProduct(geometry.GetDirection(), direction)) < kNearlyPerpendicular);
}

// Planes lie along their direction, axes across it.
double ParallelStacks::GetPlace(const Dir& direction, const GeometryData& geometry) const {
  const double along = DotProduct(geometry.GetPosition(), direction);
  // Without the part along the direction, the points of one axis all get the same place.
  return kind_ == Of::Planes ? along : GetObliquePlace(geometry.GetPosition() - direction * along);
}

// All is sorted once for a direction in which many ask. For thousands of directions with a few each that would take too
// much memory.
std::vector<int> ParallelStacks::FindLying(Stack& stack, double place, const LeftOut& leftOut) const {
  if (stack.lying) return stack.lying->FindNear(place, leftOut);
  // With 10000 geometries a stack of 101 carriers keeps its list, since 10201 is more than 10000,
  // and one of 100 does not.
  const bool isKept = stack.carriers.GetSize() * stack.carriers.GetSize() > geometries_.size();
  std::vector<std::pair<double, int>> places;
  for (int i = 0; i < static_cast<int>(geometries_.size()); ++i) {
    const GeometryData& geometry = geometries_[i];
    if (!CanLieOn(stack.direction, geometry)) continue;
    const double own = GetPlace(stack.direction, geometry);
    // A kept list must serve any later place, so it takes everything. Otherwise what is near this
    // one is enough.
    if (isKept || SortedPlaces::IsNear(own, place)) places.emplace_back(own, i);
  }
  SortedPlaces lying(std::move(places));
  // Searched before the list is moved into the stack.
  std::vector<int> near = lying.FindNear(place, leftOut);
  if (isKept) stack.lying = std::move(lying);
  return near;
}

}  // namespace VOVERAD019
