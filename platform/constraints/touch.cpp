#include "constraints/touch.h"

#include <array>

namespace QS3X160000 {

double BeyondApex(const Shape& probe, const Shape& s, double side, const Vec& upright) {
  // In the plane that touches both, each touches along a line, and these cross.
  const Vec along[] = {probe.z - upright * Dot(probe.z, upright), s.z - upright * Dot(s.z, upright)};
  const Vec between = probe.point - s.point - upright * (side * Reach(probe) + Reach(s));
  const double area = Dot(upright, Cross(along[1], along[0]));
  double beyond = 0;
  for (int i : {0, 1}) {
    const Shape& cone = i == 0 ? probe : s;
    if (cone.type != G::Cone || area == 0) continue;
    const double place = Dot(upright, Cross(between, along[1 - i])) / area;
    beyond = std::max(beyond, -place * std::cos(cone.a) - cone.b * std::cos(cone.a) / std::tan(cone.a));
  }
  return beyond;
}

double NearestTurn(const Shape& ring, const Shape& s, double side) {
  using D = Dual<1>;
  constexpr int kSteps = 32, kHalvings = 50;
  const auto ringOf = Constant<D>(ring), surface = Constant<D>(s);
  // How far the place there is apart, with its slope.
  auto apartAt = [&](double turn) {
    D at(turn);
    at.d[0] = 1;
    const auto place = PlaceOnRing(ringOf, at);
    return BeyondPoint(surface, FromAxis(place, surface), HeightOver(place, surface)) * side;
  };

  const double step = 2 * std::numbers::pi / kSteps;
  std::array<double, kSteps> slopes;
  for (int i = 0; i < kSteps; ++i) slopes[i] = apartAt(i * step).d[0];
  double nearest = 0, least = Body::kUnlimited;
  for (int i = 0; i < kSteps; ++i) {
    if (slopes[i] >= 0 || slopes[(i + 1) % kSteps] < 0) continue;
    double low = i * step, high = low + step;
    for (int halving = 0; halving < kHalvings; ++halving) {
      const double middle = (low + high) / 2;
      (apartAt(middle).d[0] < 0 ? low : high) = middle;
    }
    const double off = std::abs(apartAt(high).v - Radius(ring));
    if (off < least) nearest = high, least = off;
  }
  return nearest;
}

}  // namespace QS3X160000
