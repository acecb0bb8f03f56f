/*
 * Remembers the results of intersections, keyed by the objects and not by their shape: an equal
 * surface in another object, or the same pair the other way round, is worked out anew. ReversedOf
 * therefore hands out one reversed object per curve. The keys own their objects, so an address
 * cannot come to stand for another one while it is known here.
 */
#pragma once

#include <map>
#include <vector>

#include "kernel/geometry/Intersect.h"

namespace toolkit {

// Where surfaces and curves meet: found once, however many closings of a gap ask for it.
class Meetings {
 public:
  // All that there is, when they meet nowhere in the box.
  const kernel::Meeting& Of(const kernel::SurfacePtr& a, const kernel::SurfacePtr& b, const kernel::Box& within) {
    const auto isSame = [](const kernel::Box& x, const kernel::Box& y) { return x.low == y.low && x.high == y.high; };
    std::vector<Known>& all = known_[{a, b}];
    for (const Known& known : all)
      if (isSame(known.within, within)) return known.meeting;
    kernel::Meeting meeting = kernel::IntersectSurfaces(a, b, within);
    // The nested call stores its answer under kEverywhere, and a copy goes under this box, so the
    // next request for either ends in the loop above. The second test stops the recursion.
    if (meeting.pieces.empty() && !isSame(within, kernel::kEverywhere)) meeting = Of(a, b, kernel::kEverywhere);
    // The reference holds until a call adds another box for the same pair, as the list may then
    // move.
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
    // Finding no points is remembered too, since the key decides and not the number of hits.
    if (isNew)
      for (const auto& hit : find()) known->second.push_back(hit.point);
    return known->second;
  }

  struct Known {
    kernel::Box within;
    kernel::Meeting meeting;
  };
  std::map<std::pair<kernel::SurfacePtr, kernel::SurfacePtr>, std::vector<Known>> known_;
  std::map<kernel::CurvePtr, kernel::CurvePtr> reversed_;
  std::map<std::pair<kernel::CurvePtr, std::shared_ptr<const void>>, std::vector<kernel::Vec3>> points_;
};

}  // namespace toolkit
