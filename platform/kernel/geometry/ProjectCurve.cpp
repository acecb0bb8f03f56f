/*
 * Drops a stretch of a curve onto a surface, each point going to its nearest place there, and
 * gives the curve of these feet with the stretch of its own parameters that it covers.
 * ProjectCurve tries exact answers first: the curve itself where it already lies on the surface,
 * then a line or circle, then a spline with its poles dropped onto a plane. What is left becomes
 * an intersection curve of the surface with a wall through the feet, charted by splines fitted to
 * MovingFoot between the breaks that PiecesOfFeet finds.
 */
#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Search.h"

namespace kernel {

namespace {

Vec3 FootOf(const Surface& surface, const Vec3& p) { return surface.Point(surface.Nearest(p)); }

// The foot of a moving point and the normal there, with their derivatives.
struct MovingFoot {
  Vec3 foot[2], normal[2];

  MovingFoot(const Curve& curve, const Surface& surface, double t) {
    Vec3 c[2];
    curve.Evaluate(t, 1, c);
    const Uv at = surface.Nearest(c[0]);
    const Curvature bend = surface.CurvatureAt(at);
    foot[0] = surface.Point(at);
    normal[0] = bend.normal;
    // Above a surface that bends towards the point the foot moves faster than the point.
    const double height = Dot(c[0] - foot[0], bend.normal);
    // Along each main direction the foot has the point's speed divided by 1 - height * k. At
    // height 2 outside a cylinder of radius 2, with its normal outward, k is -1/2 and the foot
    // moves at half the speed. Where height * k is 1 the point is at the centre of curvature and
    // the foot has no rate.
    const Vec3 first = Dot(c[1], bend.first) / (1 - height * bend.k1) * bend.first;
    const Vec3 second = Dot(c[1], bend.second) / (1 - height * bend.k2) * bend.second;
    foot[1] = first + second;
    normal[1] = -bend.k1 * first - bend.k2 * second;
  }
};

// On a cylinder upright on the plane of a line or a circle the feet lie on a circle, as long as they go on in one way.
std::optional<CurvePiece> ProjectOntoUpright(const Curve& curve, const Interval& within, const Cylinder& cylinder) {
  const Frame& axis = cylinder.frame;
  const auto* circle = As<Circle>(curve);
  const auto* line = As<Line>(curve);
  // A circle has to turn about a parallel axis and a line has to run square to it.
  if (circle ? !Parallel(circle->frame.z, axis.z) : !line || std::abs(Dot(line->direction, axis.z)) > kAngular)
    return {};
  const Frame frame = circle ? circle->frame : axis.MovedTo(line->position);
  const Vec3 centre = axis.origin + Dot(frame.origin - axis.origin, axis.z) * axis.z;
  const auto angleAt = [&](double share) {
    const Vec3 out = curve.Point(within.At(share)) - centre;
    return std::atan2(Dot(out, Cross(frame.z, frame.x)), Dot(out, frame.x));
  };
  constexpr int kSteps = 32;
  const double start = angleAt(0);
  double last = start;
  int way = 0;
  for (int i = 1; i <= kSteps; ++i) {
    // The remainder takes the short way round, so that the angles run on past half a turn: from
    // 3.1 to -3.1 counts as 0.083 onward, not as 6.2 back.
    const double turn = std::remainder(angleAt(1.0 * i / kSteps) - last, 2 * kPi);
    const int sign = turn > 0 ? 1 : -1;
    // Feet that stand still or turn back cannot be one stretch of a circle. A line through the
    // axis ends here too, as its angle does not change.
    if (std::abs(turn) < kAngular || (way != 0 && sign != way)) return {};
    way = sign;
    last += turn;
  }
  // Where the angles fall, the circle's axis is flipped, which changes the sign of each angle, so
  // that the stretch still rises: from 1 down to 0.4 becomes -1 to -0.4.
  const CurvePtr foot = MakeCircle({centre, way * frame.z, frame.x}, cylinder.radius);
  return foot ? std::optional(CurvePiece{foot, {way * start, way * last}}) : std::nullopt;
}

// A round curve stays round when the surface turns about its axis, a straight one straight when it runs along.
std::optional<CurvePiece> ProjectSimply(const Curve& curve, const Interval& within, const Surface& surface) {
  if (const auto* line = As<Line>(curve)) {
    // The line between the feet of both ends is right only if it lies on the surface and the
    // middle foot falls on its middle. Its stretch counts length from 0 and no longer has the
    // parameters of the curve.
    const Vec3 low = FootOf(surface, line->Point(within.low)), high = FootOf(surface, line->Point(within.high));
    const CurvePtr foot = MakeLine(low, high - low);
    const Interval stretch{0, Distance(low, high)};
    if (foot && LiesOn(*foot, stretch, surface) &&
        SamePoint(foot->Point(stretch.Middle()), FootOf(surface, line->Point(within.Middle())))) {
      return CurvePiece{foot, stretch};
    }
  }
  if (const auto* cylinder = As<Cylinder>(surface)) {
    if (auto upright = ProjectOntoUpright(curve, within, *cylinder)) return upright;
  }
  if (const auto* circle = As<Circle>(curve)) {
    const Frame& frame = circle->frame;
    // In the circle's own frame the foot of its start gives the new radius as x and the shift
    // along the axis as z. A circle of radius 4, about an axis through the centre of a ball of
    // radius 10 and 3 above that centre, gives x = 8 and z = 3.
    const Vec3 start = frame.Local(FootOf(surface, circle->Point(0)));
    const CurvePtr foot = MakeCircle(frame.MovedTo(frame.At(0, 0, start.z)), std::abs(start.x));
    // Each foot has to keep the angle of its point, or the two circles could not share the same
    // stretch.
    if (!foot || start.x < 0 || std::abs(start.y) > kLinear) return {};
    for (double share : {0.0, 0.3, 0.7, 1.0}) {
      const double t = within.At(share);
      if (!SamePoint(foot->Point(t), FootOf(surface, circle->Point(t)))) return {};
    }
    return CurvePiece{foot, within};
  }
  return {};
}

// The way of the feet is smooth between the pieces of the curve and those of the surface that it comes through.
std::vector<double> PiecesOfFeet(const Curve& curve, const Interval& within, const Surface& surface) {
  std::vector<double> pieces = curve.Pieces(within);
  if (surface.Class() < BX_CLASS_bsurf) return pieces;
  const Domain domain = surface.Parameters();
  std::vector<double> us, vs;
  surface.Steps({domain.u.Finite(), domain.v.Finite()}, us, vs);
  const std::vector<double> steps = curve.Steps(within);
  Uv before = surface.Nearest(curve.Point(steps[0]));
  for (std::size_t i = 1; i < steps.size(); ++i) {
    const Uv after = surface.Nearest(curve.Point(steps[i]), &before);
    const auto add = [&](const std::vector<double>& lines, double Uv::*which) {
      for (const double line : lines) {
        // A foot right on a line counts as past it, so that a step ending there finds the crossing
        // and the next, going on upward, does not find it again.
        if ((before.*which < line) == (after.*which < line)) continue;
        const auto beyond = [&](double t) {
          Vec3 d[2];
          curve.Evaluate(t, 1, d);
          const Uv foot = surface.Nearest(d[0], &before);
          Jet jet;
          surface.Evaluate(foot, 1, jet);
          return Slope{foot.*which - line, RateOf(jet, d[1]).*which};
        };
        pieces.push_back(ZeroBetween(beyond, steps[i - 1], steps[i], before.*which < line));
      }
    };
    add(us, &Uv::u), add(vs, &Uv::v);
    before = after;
  }
  std::sort(pieces.begin(), pieces.end());
  // Breaks nearer to each other than a millionth of the stretch become one: over 0 to 10, 4 and
  // 4.000005 leave only 4.
  const double least = 1e-6 * within.Length();
  const auto isOne = [&](double s, double t) { return t - s < least; };
  pieces.erase(std::unique(pieces.begin(), pieces.end(), isOne), pieces.end());
  // The end is put in anew, so that the last piece stops at within.high exactly.
  if (within.high - pieces.back() < least) pieces.pop_back();
  pieces.push_back(within.high);
  return pieces;
}

}  // namespace

std::optional<CurvePiece> ProjectCurve(const CurvePtr& curve, const Interval& within, const SurfacePtr& surface) {
  if (LiesOn(*curve, within, *surface)) return CurvePiece{curve, within};
  if (auto simple = ProjectSimply(*curve, within, *surface)) return simple;
  const auto* plane = As<Plane>(surface);
  const auto* spline = As<BCurve>(curve);
  if (plane && spline) {
    // Dropping onto a plane keeps ratios, so that moving the poles moves the whole spline, with
    // the same weights, knots and parameters. Poles hold their place times their weight: one at
    // (1, 2, 3) with weight 2 goes onto the plane z = 0 as (2, 4, 0, 2).
    std::vector<Pole> poles;
    for (const Pole& pole : spline->poles) {
      const Vec3 p = FootOf(*plane, pole.Place());
      poles.push_back({p.x * pole.w, p.y * pole.w, p.z * pole.w, pole.w});
    }
    const CurvePtr foot = MakeBCurve(spline->knots, std::move(poles), spline->tokens);
    if (!foot || foot->Bounds(within).Diagonal() < kLinear) return {};
    return CurvePiece{foot, within};
  }

  // The feet lie where the surface meets the wall of its normals along them.
  const Range range = curve->Parameters();
  const bool closed = range.periodic && within.Length() >= range.Length() * (1 - kAngular);
  const std::vector<double> pieces = PiecesOfFeet(*curve, within, *surface);
  // The feet lifted by a height along the normals, fitted over the curve's own parameters, so that
  // within holds for the result as well.
  const auto raised = [&](double height) {
    const auto way = [&](double t, Vec3 d[2]) {
      const MovingFoot moving(*curve, *surface, t);
      for (int i : {0, 1}) d[i] = moving.foot[i] + height * moving.normal[i];
    };
    return FitHermite(way, pieces, kLinear / 10, closed);
  };
  const auto chart = raised(0);
  const double size = chart ? chart->Bounds(within).Diagonal() : 0;
  if (size < kLinear) return {};
  // The normals of a plane are parallel, so that the curve swept along them is the wall itself and
  // needs no fitting.
  if (plane) return CurvePiece{MakeIntersectionCurve(surface, MakeSwept(curve, plane->frame.z), chart), within};
  // Elsewhere the wall is ruled between two lifts of the feet, a tenth of their size to each side,
  // so that it passes through the surface instead of ending on it.
  const auto above = raised(size / 10), below = raised(-size / 10);
  const SurfacePtr wall = above && below ? MakeRuled(*below, within, *above, within) : nullptr;
  return wall ? std::optional(CurvePiece{MakeIntersectionCurve(surface, wall, chart), within}) : std::nullopt;
}

}  // namespace kernel
