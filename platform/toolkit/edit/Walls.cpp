/*
 * Finds the depths at which a body stands round the axis of a hole, and where it is open between.
 * Lines parallel to the axis run at each radius of the hole, and what one finds open is cut with
 * what the others found. Full circles near both ends of such a gap then confirm it, and the gaps
 * that pass part the depths into one stretch for each wall.
 */
#include "toolkit/edit/Walls.h"

#include <algorithm>

#include "kernel/geometry/Intersect.h"
#include "kernel/net.h"
#include "kernel/topology/Nearby.h"
#include "toolkit/change/wishes/Targets.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr int kLines = 16;  // round the hole, for each radius
constexpr double kLeastGap = 1e-6;
constexpr double kNearWall = 0.1;  // of a gap: a stretch ends nearer to its own wall than to the next

struct Crossing {
  double at;
  bool leaves;
};

// Where a curve crosses the faces of a body, in its order.
std::vector<Crossing> CrossingsOf(int body, const Curve& curve, const Interval& within) {
  std::vector<Crossing> crossings;
  for (const int face : FacesNear(body, curve.Bounds(within))) {
    const Target own = AsItIs(face);
    if (!own.surface) continue;
    for (const CurveHit& hit : IntersectCurve(curve, within, *own.surface)) {
      if (!HoldingOf(*own.surface, own.forward, BoundaryOf(TheModel(), face), hit.point)) continue;
      const Vec3 normal = own.surface->Normal(own.surface->Nearest(hit.point));
      const double side = Dot(normal, curve.Tangent(hit.t));
      // Going along the outward normal, which on a face that is not forward is the surface's own
      // reversed, means leaving the material. Where the curve runs along the surface there is no
      // crossing.
      if (std::abs(side) > kAngular) crossings.push_back({hit.t, (side > 0) == own.forward});
    }
  }
  std::ranges::sort(crossings, {}, &Crossing::at);
  return crossings;
}

// Between two walls, and behind the last one.
std::vector<Interval> GapsAlong(int body, const Line& line, double depth) {
  std::vector<Interval> gaps;
  const std::vector<Crossing> crossings = CrossingsOf(body, line, {0, depth});
  // With a depth of 20, crossings at 2 (in), 5 (out), 9 (in) and 12 (out) give the gaps 5 to 9 and
  // 12 to 20. What lies before the first crossing is no gap.
  for (std::size_t i = 1; i < crossings.size(); ++i)
    if (crossings[i - 1].leaves && !crossings[i].leaves) gaps.push_back({crossings[i - 1].at, crossings[i].at});
  if (!crossings.empty() && crossings.back().leaves) gaps.push_back({crossings.back().at, depth});
  return gaps;
}

std::vector<Interval> CommonOf(const std::vector<Interval>& some, const std::vector<Interval>& others) {
  std::vector<Interval> common;
  for (const Interval& a : some)
    for (const Interval& b : others) {
      const Interval both{std::max(a.low, b.low), std::min(a.high, b.high)};
      if (both.high - both.low > kLeastGap) common.push_back(both);
    }
  return common;
}

}  // namespace

// Also true of a circle wholly within the material, so it tells of a gap only at depths that the
// lines have found open.
bool IsClearRound(int body, const Frame& hole, double radius) {
  return CrossingsOf(body, Circle(hole, radius), {0, kTurn}).empty();
}

std::vector<Interval> WallsAlong(int body, const Frame& hole, double depth, const std::set<double>& radii) {
  std::vector<Interval> gaps{{0, depth}};
  for (const double radius : radii)
    for (int i = 0; i < kLines && !gaps.empty(); ++i) {
      const double angle = kTurn * (i + 0.5) / kLines;
      const Line line(hole.At(radius * std::cos(angle), radius * std::sin(angle), 0), hole.z);
      gaps = CommonOf(gaps, GapsAlong(body, line, depth));
    }
  const auto isOpenAt = [&](double depth) {
    const Frame there(hole.At(0, 0, depth), hole.z, hole.x);
    return std::ranges::all_of(radii, [&](double radius) { return IsClearRound(body, there, radius); });
  };
  std::vector<Interval> walls{{-kEndless, kEndless}};
  for (const Interval& gap : gaps) {
    const double behind = gap.At(kNearWall), before = gap.At(1 - kNearWall);
    if (!isOpenAt(behind) || !isOpenAt(before)) continue;
    // The gaps 5 to 9 and 12 to 20, with a depth of 20, give walls up to 5.4 and from 8.6 to 12.8.
    // The second gap reaches the depth, so no wall follows it.
    walls.back().high = behind;
    if (gap.high < depth) walls.push_back({before, kEndless});
  }
  return walls;
}

}  // namespace toolkit
