/*
 * Reduces an edge on a line or circle to intervals of one number and measures how much of them
 * other edges cover. Create derives the intervals from the edge's vertices; ComputeOverlap
 * intersects them with those of the others, unites the results and returns a length.
 */
#include "relations/offsets/NormalisedEdgeBoundary.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "relations/offsets/UVLoop.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

std::vector<Interval> GetIntervalsOnCircle(int edge, const GeometryData& circle) {
  BXUtils kernel;
  const std::vector<Vec> ends = kernel.EdgeGetVertexPositions(edge);
  if (ends.empty()) return {{0, kTurn}};
  const Dir* const start = circle.GetReferenceDirection();
  const auto getAngle = [&](const Vec& position) {
    return start ? GetAngleAboutAxis(*start, Dir(position - circle.GetPosition()), circle.GetDirection()) : 0;
  };
  Vec middle;
  if (!kernel.EdgeGetMidPosition(edge, middle)) return {};
  // The braces make minmax return copies. With two plain arguments it would return references to
  // temporaries that are gone after this line.
  const auto [low, high] = std::minmax({getAngle(ends.front()), getAngle(ends.back())});
  const double between = getAngle(middle);
  // The ends alone fit two arcs. With ends at 1 and 5 and the middle at 6.14, the edge runs over
  // the start and covers [0, 1] and [5, 2 pi].
  if (low <= between && between <= high) return {{low, high}};
  return {{0, low}, {high, kTurn}};
}

}  // namespace

std::unique_ptr<NormalisedEdgeBoundary> NormalisedEdgeBoundary::Create(int edge, const GeometryData& geometry) {
  if (geometry.GetType() == QOR::GeometricFindGeometryTypeCircle) {
    return std::make_unique<NormalisedEdgeBoundary>(GetIntervalsOnCircle(edge, geometry));
  }
  const std::vector<Vec> ends = BXUtils().EdgeGetVertexPositions(edge);
  if (geometry.GetType() != QOR::GeometricFindGeometryTypeLine || ends.empty()) return nullptr;
  const auto [low, high] = std::minmax(
      {DotProduct(geometry.GetDirection(), ends.front()), DotProduct(geometry.GetDirection(), ends.back())});
  return std::make_unique<NormalisedEdgeBoundary>(std::vector<Interval>{{low, high}});
}

double NormalisedEdgeBoundary::ComputeOverlap(std::span<const NormalisedEntityBoundary* const> others,
                                              const GeometryData& geometry) const {
  std::vector<Interval> covered;
  for (const NormalisedEntityBoundary* const other : others) {
    // The cast is unchecked, so the others must be edge boundaries too.
    for (const Interval& theirs : static_cast<const NormalisedEdgeBoundary*>(other)->intervals_) {
      for (const Interval& own : intervals_) {
        const Interval common{std::max(own.low, theirs.low), std::min(own.high, theirs.high)};
        if (IsLessLinear(common.low, common.high)) covered.push_back(common);
      }
    }
  }
  // Uniting first counts each stretch once: [0, 6] and [4, 8] give 8, not 10. On a circle, angle
  // times radius is the arc length.
  const double width = GetTotalWidth(UnionIntervals(std::move(covered)));
  return geometry.GetType() == QOR::GeometricFindGeometryTypeCircle ? width * geometry.GetRadius() : width;
}

}  // namespace VOVERAD019
