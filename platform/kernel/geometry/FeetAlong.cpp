/*
 * Guesses the foot of a curve's place on a surface by a straight line between feet at the curve's
 * steps. Near fills both lists once, each foot sought from the one before, and afterwards just
 * reads them; Take can fill them beforehand.
 */
#include "kernel/geometry/FeetAlong.h"

#include "kernel/geometry/Surface.h"

namespace kernel {

Uv FeetAlong::Near(double t, const Curve& curve, const Surface& surface) const {
  const Range range = curve.Parameters();
  if (steps_.empty()) {
    const Domain domain = surface.Parameters();
    std::vector<double> steps = curve.Steps(range.Finite());
    std::vector<Uv> feet{surface.Nearest(curve.Point(steps[0]))};
    for (std::size_t i = 1; i < steps.size(); ++i) {
      const Uv last = feet.back(), foot = surface.Nearest(curve.Point(steps[i]), &last);
      feet.push_back({domain.u.WrapNear(foot.u, last.u), domain.v.WrapNear(foot.v, last.v)});
    }
    steps_ = std::move(steps), feet_ = std::move(feet);
  }
  t = range.Wrap(t);
  // Leaving out both ends keeps i between 1 and the last index, so a t at either end still has two
  // neighbours.
  const auto next = std::upper_bound(steps_.begin() + 1, steps_.end() - 1, t);
  const std::size_t i = next - steps_.begin();
  const double share = (t - steps_[i - 1]) / (steps_[i] - steps_[i - 1]);
  const Uv &from = feet_[i - 1], &to = feet_[i];
  return {from.u + share * (to.u - from.u), from.v + share * (to.v - from.v)};
}

void FeetAlong::Take(const FeetAlong& known, const Transform& move) const {
  // After any other move the lists stay as they are, and empty ones are filled by Near.
  if (!move.Reflects() && std::abs(move.Scale() - 1) < kAngular) steps_ = known.steps_, feet_ = known.feet_;
}

}  // namespace kernel
