/*
 * Finds where two lines or circles meet: lines are solved directly, while a line with a circle, or
 * two crossing circles, come down to a signed distance from one centre, from which Chord makes the
 * hits.
 */
#include "kernel/geometry/Flat.h"

namespace kernel {

namespace {

// The chord cut out of a circle, at a signed distance from its centre along (nx, ny).
std::vector<FlatHit> Chord(const Flat& circle, double distance, double nx, double ny) {
  const double gap = circle.radius - std::abs(distance);
  if (gap < -kLinear) return {};
  if (gap < kLinear) return {{circle.x + distance * nx, circle.y + distance * ny, true}};
  // The root of radius^2 - distance^2, factored so that near-equal squares are not subtracted:
  // radius 5 at distance 3 gives sqrt(2 * 8) = 4.
  const double half = std::sqrt(gap * (circle.radius + std::abs(distance)));
  const double x = circle.x + distance * nx, y = circle.y + distance * ny;
  return {{x + half * ny, y - half * nx}, {x - half * ny, y + half * nx}};
}

}  // namespace

std::vector<FlatHit> Meet(const Flat& a, const Flat& b) {
  if (a.radius == 0 && b.radius == 0) {
    const double sine = a.dx * b.dy - a.dy * b.dx;
    if (std::abs(sine) < kAngular) return {};
    const double along = ((b.x - a.x) * b.dy - (b.y - a.y) * b.dx) / sine;
    return {{a.x + along * a.dx, a.y + along * a.dy}};
  }
  if (a.radius == 0) return Meet(b, a);
  if (b.radius == 0) {
    const double distance = (b.x - a.x) * -b.dy + (b.y - a.y) * b.dx;
    return Chord(a, distance, -b.dy, b.dx);
  }
  const double nx = b.x - a.x, ny = b.y - a.y, apart = std::hypot(nx, ny);
  if (apart < kLinear) return {};
  const double outside = apart - a.radius - b.radius, inside = std::abs(a.radius - b.radius) - apart;
  if (outside > kLinear || inside > kLinear) return {};
  if (outside > -kLinear || inside > -kLinear) {
    // When a lies inside b, they touch on the side of a facing away from b's centre: radii 1 and 3
    // with centres 2 apart touch at -1.
    const double side = outside <= -kLinear && a.radius < b.radius ? -1 : 1;
    return {{a.x + side * a.radius * nx / apart, a.y + side * a.radius * ny / apart, true}};
  }
  // From a's centre to the common chord: radii 4 and 3 at 5 apart give 3.2.
  const double distance = (apart + (a.radius - b.radius) * (a.radius + b.radius) / apart) / 2;
  return Chord(a, distance, nx / apart, ny / apart);
}

}  // namespace kernel
