#include "kernel/geometry/Plain.h"

#include <array>
#include <ranges>

#include "kernel/geometry/Isoline.h"

namespace kernel {

namespace {

// How far a spline may run off what it stands for: the other half of what places may be off is for the model itself.
constexpr double kOff = kLinear / 2;
// Places round a centre that lies farther away are too inexact by rounding alone.
constexpr double kWidest = 1e6;

// The square of a distance to something plain has twice the degree of the spline, so that it cannot hide between these.
std::vector<double> PlacesOn(const Knots& knots, const Interval& within) {
  std::vector<double> distinct = knots.values, places{within.low};
  distinct.erase(std::unique(distinct.begin(), distinct.end()), distinct.end());
  const std::vector<double> ends = StepsWithin(distinct, knots.Parameters(), within);
  const int pieces = 2 * knots.degree + 1;
  for (std::size_t i = 1; i < ends.size(); ++i)
    for (int k = 1; k <= pieces; ++k) places.push_back(Interval{ends[i - 1], ends[i]}.At(double(k) / pieces));
  places.back() = within.high;
  return places;
}

std::optional<CurvePiece> LineThrough(const std::vector<Vec3>& points) {
  const Vec3 from = points.front(), way = points.back() - from, along = Unit(way);
  if (Length(way) < kLinear) return {};
  double last = 0;
  for (const Vec3& point : points) {
    const double t = Dot(point - from, along);
    if (t < last - kOff || Distance(point, from + t * along) > kOff) return {};
    last = t;
  }
  return CurvePiece{MakeLine(from, along), {0, Length(way)}};
}

// With the least squares of what it is off; it begins at the first point.
CurvePtr CircleNextTo(const std::vector<Vec3>& points) {
  const std::size_t last = points.size() - 1;
  const bool closes = SamePoint(points.front(), points.back());
  const Vec3 start = points.front(), one = points[closes ? last / 3 : last / 2],
             other = points[closes ? 2 * last / 3 : last];
  const Vec3 normal = Cross(one - start, other - one);
  const double size = Distance(start, one);
  if (!(Length(normal) > kAngular * size * Distance(one, other))) return nullptr;
  // x^2 + y^2 = 2 a x + 2 b y + c for a centre (a, b).
  const Frame plane(one, Unit(normal));
  Vec3 rows[3], sums, fit;
  for (const Vec3& point : points) {
    const Vec3 p = plane.Local(point) / size, factors{2 * p.x, 2 * p.y, 1};
    for (int i = 0; i < 3; ++i) rows[i] += factors[i] * factors;
    sums += (p.x * p.x + p.y * p.y) * factors;
  }
  if (!Solve(rows, sums, fit)) return nullptr;
  const Vec3 centre = plane.At(size * fit.x, size * fit.y);
  const double radius = size * std::sqrt(fit.z + fit.x * fit.x + fit.y * fit.y);
  return radius < kWidest ? MakeCircle(Frame(centre, plane.z, start - centre), radius) : nullptr;
}

std::optional<CurvePiece> CircleThrough(const std::vector<Vec3>& points) {
  const CurvePtr circle = CircleNextTo(points);
  if (!circle) return {};
  double turn = 0;
  for (const Vec3& point : points) {
    const double next = turn + std::remainder(circle->Nearest(point) - turn, kTurn);
    if (next < turn - kAngular || Distance(point, circle->Point(next)) > kOff) return {};
    turn = next;
  }
  if (SamePoint(points.front(), points.back())) turn = std::round(turn / kTurn) * kTurn;
  return turn > 0 && turn <= kTurn ? std::optional(CurvePiece{circle, {0, turn}}) : std::nullopt;
}

// Between flat poles all of the spline is flat. Its u runs as the spline's does.
SurfacePtr PlaneThrough(const std::vector<Pole>& poles, const Jet& middle) {
  const auto farthest = [&](const auto& distance) {
    return std::ranges::max(poles, {}, [&](const Pole& pole) { return distance(pole.Place()); }).Place();
  };
  const Vec3 a = poles.front().Place(), b = farthest([&](const Vec3&p) { return Distance(p, a); });
  const Vec3 c = farthest([&](const Vec3& p) { return Length(Cross(p - a, b - a)); });
  const Vec3 across = Unit(Cross(b - a, c - a)), normal = Cross(middle.u, middle.v);
  if (Length(across) == 0 || Length(normal) == 0) return nullptr;
  const Frame rough((a + b) / 2, Dot(across, normal) < 0 ? -across : across, Unit(middle.u));
  std::vector<Vec3> places;
  for (const Pole& pole : poles) {
    places.push_back(pole.Place());
    if (std::abs(rough.Local(places.back()).z) > 4 * kOff) return nullptr;
  }
  const Frame frame = FlattestThrough(places, rough);
  const bool isFlat = std::ranges::all_of(
      poles, [&](const Pole& pole) { return std::abs(Dot(pole.Place() - frame.origin, frame.z)) < kOff; });
  return isFlat ? MakePlane(frame) : nullptr;
}

// By two circles round the axis, and two of the lines or circles that turn about it: the plainer surface first. A
// shallow arc tells little of its radius, so that nothing but the fit decides between them.
std::vector<SurfacePtr> RoundsThrough(const std::array<const Circle*, 2>& round,
                                      const std::array<CurvePtr, 2>& turned) {
  const Vec3 from = round[0]->frame.origin, way = round[1]->frame.origin - from, start = round[0]->frame.x;
  if (const auto* line = As<Line>(turned[0])) {
    if (Length(way) < kLinear) return {};
    const double growth = round[1]->radius - round[0]->radius, radius = (round[0]->radius + round[1]->radius) / 2;
    const auto pipe = [&](const Vec3& axis) {
      return MakeCylinder(Frame(from + way / 2, Dot(axis, way) < 0 ? -axis : axis, start), radius);
    };
    const auto cone = [&](const Vec3& axis) {
      const double rise = Dot(way, axis), taper = std::abs(growth / rise);
      const Frame frame(from + way / 2, growth * rise < 0 ? -axis : axis, start);
      return taper > kSmooth && taper < 1 / kSmooth ? MakeCone(frame, radius, std::atan(taper)) : nullptr;
    };
    // What is narrow, as a bevel round a corner, shows its axis in the planes of the circles.
    const Vec3 upright = round[0]->frame.z;
    return {pipe(line->direction), cone(Unit(way)), pipe(upright), cone(upright)};
  }
  const auto *tube = As<Circle>(turned[0]), *other = As<Circle>(turned[1]);
  if (!tube || !other) return {};
  const Frame axis(from, round[0]->frame.z, start);
  const Vec3 centre = axis.Local(tube->frame.origin);
  const double major = std::hypot(centre.x, centre.y);
  return {
      MakeSphere(axis.MovedTo((tube->frame.origin + other->frame.origin) / 2), (tube->radius + other->radius) / 2),
      major > kSmooth * tube->radius ? MakeTorus(axis.MovedTo(axis.At(0, 0, centre.z)), major, tube->radius) : nullptr};
}

std::vector<SurfacePtr> RoundsThrough(const BSurface& spline) {
  const SurfacePtr surface(SurfacePtr(), &spline);  // owns nothing
  const Interval u = spline.u.Parameters(), v = spline.v.Parameters();
  std::array<std::array<CurvePtr, 2>, 2> lines;  // along u, along v
  for (const bool constantU : {false, true})
    for (const int i : {0, 1}) {
      const double at = (constantU ? u : v).At(i == 0 ? 0.25 : 0.6);  // not half a turn from each other
      const auto isoline = IsolineOf(surface, constantU, at, constantU ? v : u);
      const auto* along = isoline ? As<BCurve>(isoline->curve) : nullptr;
      const auto plain = along ? PlainPieceOf(*along, isoline->interval) : std::nullopt;
      if (!plain) return {};
      lines[constantU][i] = plain->curve;
    }
  for (const int way : {0, 1}) {
    const std::array circles{As<Circle>(lines[way][0]), As<Circle>(lines[way][1])};
    if (circles[0] && circles[1] && Length(Cross(circles[0]->frame.z, circles[1]->frame.z)) < kSmooth)
      return RoundsThrough(circles, lines[1 - way]);
  }
  return {};
}

// Whether the normals of a spline look as those of the surface on which it lies (1) or the other way (-1); 0 where it
// does not lie on it all over, or folds.
int FacingOn(const Surface& surface, const BSurface& spline) {
  const Interval u = spline.u.Parameters(), v = spline.v.Parameters();
  int facing = 0;
  for (const double s : PlacesOn(spline.u, u))
    for (const double t : PlacesOn(spline.v, v)) {
      Jet jet;
      Vec3 normal;
      spline.Evaluate({s, t}, 1, jet);
      if (std::abs(surface.Height(jet.p, &normal)) > kOff) return 0;
      // At the pole of a ball nothing but the last digits would tell.
      if (std::min(Length(jet.u) * u.Length(), Length(jet.v) * v.Length()) < 10 * kLinear) continue;
      const int way = Dot(normal, Cross(jet.u, jet.v)) > 0 ? 1 : -1;
      if (facing == -way) return 0;
      facing = way;
    }
  return facing;
}

}  // namespace

// With the least squares of what they are off: z = a x + b y + c.
Frame FlattestThrough(const std::vector<Vec3>& places, const Frame& rough) {
  double size = 0;
  for (const Vec3& place : places) size = std::max(size, Distance(place, rough.origin));
  Vec3 rows[3], sums, fit;
  for (const Vec3& place : places) {
    const Vec3 p = rough.Local(place) / size, factors{p.x, p.y, 1};
    for (int i = 0; i < 3; ++i) rows[i] += factors[i] * factors;
    sums += p.z * factors;
  }
  if (!(size > 0) || !Solve(rows, sums, fit)) return rough;
  return Frame(rough.At(0, 0, size * fit.z), rough.z - fit.x * rough.x - fit.y * rough.y, rough.x);
}

std::optional<CurvePiece> PlainPieceOf(const BCurve& spline, const Interval& within) {
  std::vector<Vec3> points;
  for (const double t : PlacesOn(spline.knots, within)) points.push_back(spline.Point(t));
  return PlainPieceThrough(points);
}

std::optional<CurvePiece> PlainPieceThrough(const std::vector<Vec3>& points) {
  const auto line = LineThrough(points);
  return line ? line : CircleThrough(points);
}

namespace {

PlainSurface PlainFormOf(const BSurface& spline) {
  const Interval u = spline.u.Parameters(), v = spline.v.Parameters();
  Jet middle;
  spline.Evaluate({u.Middle(), v.Middle()}, 1, middle);
  if (const SurfacePtr plane = PlaneThrough(spline.poles, middle)) return {plane};
  for (const SurfacePtr& round : RoundsThrough(spline))
    if (const int facing = round ? FacingOn(*round, spline) : 0) return {round, facing < 0};
  return {};
}

// As the same line or circle would draw it.
PlainSurface PlainFormOf(const Surface& drawn, const CurvePtr& profile, const auto& draw) {
  const auto* spline = As<BCurve>(profile);
  const auto line = spline ? PlainPieceOf(*spline, spline->Parameters()) : std::nullopt;
  const SurfacePtr plain = line ? draw(line->curve) : nullptr;
  if (!plain || plain->Class() > BX_CLASS_torus) return {};
  const Uv amid{spline->Parameters().At(0.4), 0};
  return {plain, Dot(plain->Normal(plain->Nearest(drawn.Point(amid))), drawn.Normal(amid)) < 0};
}

}  // namespace

PlainSurface PlainSurfaceOf(const Surface& surface) {
  if (const auto* spline = As<BSurface>(surface)) return PlainFormOf(*spline);
  if (const auto* swept = As<SweptSurface>(surface))
    return PlainFormOf(surface, swept->profile,
                       [&](const CurvePtr& line) { return MakeSwept(line, swept->direction); });
  if (const auto* spun = As<SpunSurface>(surface))
    return PlainFormOf(surface, spun->profile,
                       [&](const CurvePtr& line) { return MakeSpun(line, spun->frame.origin, spun->frame.z); });
  return {};
}

}  // namespace kernel
