#pragma once

#include <map>
#include <vector>

#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Work.h"

namespace toolkit {

// Where surfaces and curves meet: found once, however many closings of a gap ask for it.
class Meetings {
 public:
  const kernel::Meeting& Of(const kernel::SurfacePtr& a, const kernel::SurfacePtr& b, const kernel::Box& within) {
    std::vector<Known>& all = known_[{a, b}];
    for (const Known& known : all)
      if (known.within.low == within.low && known.within.high == within.high) return known.meeting;
    kernel::Meeting meeting = kernel::IntersectSurfaces(a, b, within);
    if (meeting.pieces.empty()) meeting = kernel::IntersectSurfaces(a, b);
    return all.emplace_back(within, std::move(meeting)).meeting;
  }

  // The same curve, so that what is known of it is found again.
  const kernel::CurvePtr& ReversedOf(const kernel::CurvePtr& curve) {
    kernel::CurvePtr& reversed = reversed_[curve];
    if (!reversed) reversed = curve->Reversed();
    return reversed;
  }
  const std::vector<kernel::Vec3>& PointsOf(const kernel::CurvePtr& curve, const kernel::SurfacePtr& surface) {
    return Points(curve, surface, [&] { return IntersectCurve(*curve, curve->Parameters(), *surface); });
  }
  const std::vector<kernel::Vec3>& PointsOf(const kernel::CurvePtr& curve, const kernel::CurvePtr& other) {
    return Points(curve, other,
                  [&] { return IntersectCurves(*curve, curve->Parameters(), *other, other->Parameters()); });
  }

 private:
  template <class Find>
  const std::vector<kernel::Vec3>& Points(const kernel::CurvePtr& curve, const std::shared_ptr<const void>& other,
                                          const Find& find) {
    const auto [known, isNew] = points_.try_emplace({curve, other});
    auto& [points, work] = known->second;
    if (isNew) {
      const long long soFar = kernel::workDone;
      for (const auto& hit : find()) points.push_back(hit.point);
      work = kernel::workDone - soFar;
    } else {
      kernel::workDone += work;  // a search may go on for as long as without this
    }
    return points;
  }

  struct Known {
    kernel::Box within;
    kernel::Meeting meeting;
  };
  std::map<std::pair<kernel::SurfacePtr, kernel::SurfacePtr>, std::vector<Known>> known_;
  std::map<kernel::CurvePtr, kernel::CurvePtr> reversed_;
  std::map<std::pair<kernel::CurvePtr, std::shared_ptr<const void>>, std::pair<std::vector<kernel::Vec3>, long long>>
      points_;  // with the work that they cost
};

}  // namespace toolkit
