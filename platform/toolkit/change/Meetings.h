#pragma once

#include <map>
#include <vector>

#include "kernel/geometry/Intersect.h"

namespace toolkit {

// Where surfaces meet: found once, however many closings of a gap ask for it.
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

 private:
  struct Known {
    kernel::Box within;
    kernel::Meeting meeting;
  };
  std::map<std::pair<kernel::SurfacePtr, kernel::SurfacePtr>, std::vector<Known>> known_;
};

}  // namespace toolkit
