#pragma once

#include "kernel/geometry/Surface.h"

namespace kernel {

// Whether places in a row, as along a curve, lie near a surface. Where the foot of the last one leads to one that is
// near enough, no nearer one is sought.
class Beside {
 public:
  explicit Beside(const Surface& surface) : surface_(surface) {}

  bool IsWithin(const Vec3& p, double reach) {
    if (surface_.Class() < BX_CLASS_bsurf) return surface_.DistanceTo(p) <= reach;
    const auto isNear = [&](const Uv* guess) {
      foot_ = surface_.Nearest(p, guess);
      return Distance(p, surface_.Point(foot_)) <= reach;
    };
    const Uv last = foot_;
    return (!std::isnan(last.u) && isNear(&last)) || isNear(nullptr);
  }

 private:
  const Surface& surface_;
  Uv foot_ = kNoGuess;
};

}  // namespace kernel
