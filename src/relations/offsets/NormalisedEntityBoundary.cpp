/*
 * Picks the kind of boundary by the geometry's type, and holds the interval arithmetic that keeps
 * a stretch from being counted twice.
 */
#include "relations/offsets/NormalisedEntityBoundary.h"

#include <algorithm>

#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "relations/offsets/NormalisedEdgeBoundary.h"
#include "relations/offsets/NormalisedFaceBoundary.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

std::unique_ptr<NormalisedEntityBoundary> NormalisedEntityBoundary::Create(int entity, const GeometryData& geometry) {
  const QOR::GeometricFindGeometryType type = geometry.GetType();
  if (type == QOR::GeometricFindGeometryTypeLine || type == QOR::GeometricFindGeometryTypeCircle) {
    return NormalisedEdgeBoundary::Create(entity, geometry);
  }
  return NormalisedFaceBoundary::Create(entity, geometry);
}

std::vector<Interval> UnionIntervals(std::vector<Interval> intervals) {
  std::ranges::sort(intervals, {}, &Interval::low);
  std::vector<Interval> united;
  for (const Interval& interval : intervals) {
    // Once sorted by low, an interval needs comparing with the last united one alone: [5, 6], [0,
    // 2], [1, 3] become [0, 3], [5, 6]. Gaps within the tolerance close.
    if (united.empty() || IsLessLinear(united.back().high, interval.low)) {
      united.push_back(interval);
    } else {
      // The maximum matters when one interval lies inside another, as [2, 3] in [0, 10].
      united.back().high = std::max(united.back().high, interval.high);
    }
  }
  return united;
}

double GetTotalWidth(const std::vector<Interval>& intervals) {
  double width = 0;
  for (const Interval& interval : intervals) width += interval.Width();
  return width;
}

}  // namespace VOVERAD019
