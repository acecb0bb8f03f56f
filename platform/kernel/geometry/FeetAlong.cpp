#include "kernel/geometry/FeetAlong.h"

#include "kernel/geometry/Surface.h"

namespace kernel {

Uv FeetAlong::Near(double t, const Curve& curve, const Surface& surface) const {
  const Range range = curve.Parameters();
  if (steps_.empty()) {
    const Domain domain = surface.Parameters();
    steps_ = curve.Steps(range.Finite());
    for (const double step : steps_) {
      const Vec3 p = curve.Point(step);
      if (feet_.empty()) {
        feet_.push_back(surface.Nearest(p));
        continue;
      }
      const Uv last = feet_.back(), foot = surface.Nearest(p, &last);
      feet_.push_back({domain.u.WrapNear(foot.u, last.u), domain.v.WrapNear(foot.v, last.v)});
    }
  }
  t = range.Wrap(t);
  const auto next = std::upper_bound(steps_.begin() + 1, steps_.end() - 1, t);
  const std::size_t i = next - steps_.begin();
  const double share = (t - steps_[i - 1]) / (steps_[i] - steps_[i - 1]);
  const Uv &from = feet_[i - 1], &to = feet_[i];
  return {from.u + share * (to.u - from.u), from.v + share * (to.v - from.v)};
}

}  // namespace kernel
