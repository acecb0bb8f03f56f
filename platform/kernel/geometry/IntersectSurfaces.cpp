// Two surfaces: what meets in lines, circles and ellipses is solved here, the rest is traced.
#include <array>
#include <optional>
#include <utility>

#include "kernel/geometry/Flat.h"
#include "kernel/geometry/IntersectTrace.h"
#include "kernel/geometry/Work.h"

namespace kernel {

namespace {

// The stretch of a line inside a box; backwards when it misses.
Interval Clip(const Line& line, const Box& box) {
  Interval inside{-kEndless, kEndless};
  for (int i = 0; i < 3; ++i) {
    const double from = line.position[i], slope = line.direction[i];
    if (slope == 0) {
      if (from < box.low[i] || from > box.high[i]) return {1, 0};
      continue;
    }
    const double a = (box.low[i] - from) / slope, b = (box.high[i] - from) / slope;
    inside = {std::max(inside.low, std::min(a, b)), std::min(inside.high, std::max(a, b))};
  }
  return Range{inside}.Finite();
}

struct Pieces {
  const Box& within;
  std::vector<MeetingPiece>& list;

  // There is none out of reach.
  void Curve(const CurvePtr& curve, bool touches = false) {
    if (curve) Curve(curve, curve->Parameters(), touches);
  }
  void Curve(const CurvePtr& curve, const Interval& whole, bool touches = false) {
    if (!curve) return;
    Interval interval = whole;
    if (const auto* line = As<Line>(curve)) {
      const Interval inside = Clip(*line, within);
      interval = {std::max(whole.low, inside.low), std::min(whole.high, inside.high)};
      if (interval.high <= interval.low) return;
    } else if (!curve->Bounds(whole).Meets(within)) {
      return;
    }
    list.push_back({curve, interval, curve->Point(interval.low), touches});
  }
  void Point(const Vec3& p) {
    for (const MeetingPiece& piece : list) {
      const bool isThere = piece.curve ? SamePoint(piece.curve->Point(piece.curve->Nearest(p, piece.interval)), p)
                                       : SamePoint(piece.point, p);
      if (isThere) return;
    }
    if (within.Contains(p)) list.push_back({nullptr, {}, p, true});
  }
};

// A line about which a surface turns, or along which it runs: fixed, or any of a family.
struct Axis {
  enum { None, Fixed, AnyAcross, AnyThrough, AnyWithin } kind = None;
  Frame frame;  // about or along z; of a plane z is the normal, of a sphere the origin its centre
};

Axis TurnAxis(const Surface& surface) {
  if (const auto* s = As<Plane>(surface)) return {Axis::AnyAcross, s->frame};
  if (const auto* s = As<Cylinder>(surface)) return {Axis::Fixed, s->frame};
  if (const auto* s = As<Cone>(surface)) return {Axis::Fixed, s->frame};
  if (const auto* s = As<Sphere>(surface)) return {Axis::AnyThrough, s->frame};
  if (const auto* s = As<Torus>(surface)) return {Axis::Fixed, s->frame};
  if (const auto* s = As<SpunSurface>(surface)) return {Axis::Fixed, s->frame};
  if (const auto* s = As<OffsetSurface>(surface); s && As<SpunSurface>(s->under)) return TurnAxis(*s->under);
  return {};
}

bool OnAxis(const Vec3& p, const Frame& axis) { return Length(Cross(p - axis.origin, axis.z)) < kLinear; }

std::optional<Frame> CommonAxis(const Axis& a, const Axis& b) {
  if (a.kind == Axis::None || b.kind == Axis::None) return {};
  if (b.kind == Axis::Fixed && a.kind != Axis::Fixed) return CommonAxis(b, a);
  if (a.kind == Axis::Fixed) {
    const bool along = b.kind == Axis::AnyThrough || Parallel(a.frame.z, b.frame.z);
    const bool through = b.kind == Axis::AnyAcross || OnAxis(b.frame.origin, a.frame);
    return along && through ? std::optional(a.frame) : std::nullopt;
  }
  if (b.kind == Axis::AnyThrough && a.kind != Axis::AnyThrough) return CommonAxis(b, a);
  if (a.kind != Axis::AnyThrough) return {};
  if (b.kind == Axis::AnyAcross) return b.frame.MovedTo(a.frame.origin);
  const Vec3 between = b.frame.origin - a.frame.origin;
  return Length(between) < kLinear ? a.frame : Frame(a.frame.origin, between);
}

// The surface in the half-plane through the axis, x away from it and y along it.
std::optional<Flat> Generator(const Surface& surface, const Frame& axis) {
  const auto height = [&](const Vec3& p) { return Dot(p - axis.origin, axis.z); };
  if (const auto* s = As<Plane>(surface)) return Flat{0, height(s->frame.origin), 1, 0};
  if (const auto* s = As<Cylinder>(surface)) return Flat{s->radius, 0, 0, 1};
  if (const auto* s = As<Cone>(surface)) {
    return Flat{0, height(s->Apex()), s->sin, Dot(s->frame.z, axis.z) > 0 ? s->cos : -s->cos};
  }
  if (const auto* s = As<Sphere>(surface)) return Flat{0, height(s->frame.origin), 0, 0, s->radius};
  if (const auto* s = As<Torus>(surface)) return Flat{s->major, height(s->frame.origin), 0, 0, s->minor};
  return {};
}

// The curve from which a surface runs on, or which turns.
CurvePtr ProfileOf(const Surface& surface) {
  if (const auto* swept = As<SweptSurface>(surface)) return swept->profile;
  if (const auto* spun = As<SpunSurface>(surface)) return spun->profile;
  const Range along = surface.Parameters().u;
  const auto read = [&](double t, Vec3 d[2]) {
    Jet jet;
    surface.Evaluate({t, 0}, 1, jet);
    d[0] = jet.p, d[1] = jet.u;
  };
  const CurvePtr under = ProfileOf(*As<OffsetSurface>(surface)->under);
  return FitHermite(read, under->Steps(along.Finite()), kLinear / 10, along.periodic);
}

// False when one has no profile that can be told.
bool AddTurned(const Surface& a, const Surface& b, const Frame& axis, Pieces& pieces) {
  const auto add = [&](double s, double height, bool touches) {
    if (s < -kLinear) return;
    const Vec3 centre = axis.At(0, 0, height);
    s > kLinear ? pieces.Curve(MakeCircle(axis.MovedTo(centre), s), touches) : pieces.Point(centre);
  };
  const auto flatA = Generator(a, axis), flatB = Generator(b, axis);
  if (flatA && flatB) {
    for (const FlatHit& hit : Meet(*flatA, *flatB)) add(hit.x, hit.y, hit.touches);
    return true;
  }
  const CurvePtr profile = ProfileOf(flatA ? b : a);
  if (!profile) return false;
  for (const CurveHit& hit : IntersectCurve(*profile, profile->Parameters(), flatA ? a : b)) {
    const Vec3 local = axis.Local(hit.point);
    add(std::hypot(local.x, local.y), local.z, hit.touches);
  }
  return true;
}

Axis RunAxis(const Surface& surface) {
  if (const auto* s = As<Plane>(surface)) return {Axis::AnyWithin, s->frame};
  if (const auto* s = As<Cylinder>(surface)) return {Axis::Fixed, s->frame};
  if (const auto* s = As<SweptSurface>(surface)) return {Axis::Fixed, {s->profile->Point(0), s->direction}};
  if (const auto* s = As<OffsetSurface>(surface); s && As<SweptSurface>(s->under)) return RunAxis(*s->under);
  return {};
}

std::optional<Frame> CommonRun(const Axis& a, const Axis& b) {
  if (a.kind == Axis::None || b.kind == Axis::None) return {};
  if (a.kind != Axis::Fixed) return b.kind == Axis::Fixed ? CommonRun(b, a) : std::nullopt;
  const bool along =
      b.kind == Axis::Fixed ? Parallel(a.frame.z, b.frame.z) : std::abs(Dot(a.frame.z, b.frame.z)) < kAngular;
  return along ? std::optional(a.frame) : std::nullopt;
}

// Both surfaces run along one direction, so they meet in lines. False when one has no profile that can be told.
bool AddRuns(const Surface& a, const Surface& b, const Frame& run, Pieces& pieces) {
  const auto section = [&](const Surface& surface) -> std::optional<Flat> {
    if (const auto* s = As<Plane>(surface)) {
      const Vec3 p = run.Local(s->frame.origin), along = run.Turned(Cross(run.z, s->frame.z));
      return Flat{p.x, p.y, along.x, along.y};
    }
    if (const auto* s = As<Cylinder>(surface)) {
      const Vec3 p = run.Local(s->frame.origin);
      return Flat{p.x, p.y, 0, 0, s->radius};
    }
    return {};
  };
  const auto flatA = section(a), flatB = section(b);
  if (flatA && flatB) {
    for (const FlatHit& hit : Meet(*flatA, *flatB)) {
      pieces.Curve(MakeLine(run.At(hit.x, hit.y), run.z), hit.touches);
    }
    return true;
  }
  const bool isOfSecond = flatA || (!flatB && As<SweptSurface>(b));
  const CurvePtr profile = ProfileOf(isOfSecond ? b : a);
  if (!profile) return false;
  for (const CurveHit& hit : IntersectCurve(*profile, profile->Parameters(), isOfSecond ? a : b)) {
    pieces.Curve(MakeLine(hit.point, run.z), hit.touches);
  }
  return true;
}

void AddPlanes(const Plane& a, const Plane& b, Pieces& pieces) {
  if (Parallel(a.frame.z, b.frame.z)) return;
  const Vec3 along = Unit(Cross(a.frame.z, b.frame.z)), towards = Cross(along, a.frame.z);
  const double way = -b.Height(a.frame.origin) / Dot(b.frame.z, towards);
  pieces.Curve(MakeLine(a.frame.origin + way * towards, along));
}

// On longer ellipses neighbouring parameters lie too far apart to name a place; the piece that is wanted is traced.
constexpr double kLongest = 1e6;

// None when it is too long.
CurvePtr EllipseOn(const Cylinder& cylinder, const Vec3& planePoint, const Vec3& normal) {
  const double cosine = Dot(normal, cylinder.frame.z);
  if (cylinder.radius > kLongest * std::abs(cosine)) return nullptr;
  const Vec3 centre =
      cylinder.frame.origin + Dot(planePoint - cylinder.frame.origin, normal) / cosine * cylinder.frame.z;
  const Vec3 longWay = cylinder.frame.z - cosine * normal;
  return MakeEllipse({centre, normal, Unit(longWay)}, cylinder.radius / std::abs(cosine), cylinder.radius);
}

// False when the plane cuts a parabola or hyperbola.
bool AddPlaneCone(const Plane& plane, const Cone& cone, Pieces& pieces) {
  const Vec3 normal = plane.frame.z, axis = cone.frame.z, apex = cone.Apex();
  const double cosine = Dot(normal, axis), height = plane.Height(apex);
  // Of a plane that is hardly aslant little but rounding is left of it.
  const Vec3 rest = normal - cosine * axis, out = Unit(rest - Dot(rest, axis) * axis);
  const double slope = Length(Cross(normal, axis));
  // Rays from the apex: directions on the cone that lie in the plane.
  const double share = -cosine * cone.cos / (slope * cone.sin);
  const double leeway = kAngular / (slope * cone.sin);  // of a slender cone the rays hardly lean against the plane
  // Its tip may lie far off, where the least turn counts: what touches beside its origin does so, too.
  const Vec3 beside = cone.frame.origin + std::copysign(cone.radius, share) * out;
  const bool isNear = std::abs(height) < kLinear || std::abs(plane.Height(beside)) < kLinear;
  if (isNear && std::abs(std::abs(share) - 1) < leeway) {
    pieces.Curve(MakeLine(apex, cone.cos * axis + std::copysign(cone.sin, share) * out), {0, kEndless}, true);
    return true;
  }
  if (std::abs(height) < kLinear) {
    if (std::abs(share) > 1) {
      pieces.Point(apex);
      return true;
    }
    const double aside = std::sqrt(1 - share * share);
    for (double side : {-1.0, 1.0}) {
      const Vec3 ray = cone.cos * axis + cone.sin * (share * out + side * aside * Cross(axis, out));
      pieces.Curve(MakeLine(apex, ray), {0, kEndless});
    }
    return true;
  }
  if (std::abs(cosine) * cone.cos < slope * cone.sin * (1 + 1e-6)) return false;
  // The two generators in the plane of symmetry end in the long axis.
  const Vec3 g1 = cone.cos * axis + cone.sin * out, g2 = cone.cos * axis - cone.sin * out;
  const double t1 = -height / Dot(g1, normal), t2 = -height / Dot(g2, normal);
  if (t1 < 0) return true;
  const Vec3 p1 = apex + t1 * g1, p2 = apex + t2 * g2;
  const double major = Distance(p1, p2) / 2, minor = cone.sin * std::sqrt(t1 * t2);
  if (major > kLongest) return false;
  pieces.Curve(MakeEllipse({(p1 + p2) / 2, normal, Unit(p1 - p2)}, std::max(major, minor), minor));
  return true;
}

// False unless the axis lies in the plane.
bool AddPlaneTorus(const Plane& plane, const Torus& torus, Pieces& pieces) {
  if (std::abs(Dot(plane.frame.z, torus.frame.z)) > kAngular) return false;
  if (std::abs(plane.Height(torus.frame.origin)) > kLinear) return false;
  const Vec3 out = Cross(plane.frame.z, torus.frame.z);
  for (double side : {-1.0, 1.0}) {
    const Frame frame(torus.frame.origin + side * torus.major * out, side * -plane.frame.z, side * out);
    const Range tube = torus.Parameters().v;
    pieces.Curve(MakeCircle(frame, torus.minor), tube.periodic ? Interval{0, kTurn} : Interval(tube));
  }
  return true;
}

// Pipes of one radius whose axes cross meet in two ellipses.
bool AddCrossingPipes(const Cylinder& a, const Cylinder& b, Pieces& pieces) {
  if (std::abs(a.radius - b.radius) > kLinear) return false;
  const Vec3 across = Cross(a.frame.z, b.frame.z), between = b.frame.origin - a.frame.origin;
  const double sine = Length(across);
  if (sine < kAngular || std::abs(Dot(between, across)) / sine > kLinear) return false;
  const Vec3 crossing = a.frame.origin + Dot(Cross(between, b.frame.z), across) / (sine * sine) * a.frame.z;
  const CurvePtr first = EllipseOn(a, crossing, Unit(a.frame.z + b.frame.z));
  const CurvePtr second = EllipseOn(a, crossing, Unit(a.frame.z - b.frame.z));
  if (!first || !second) return false;
  pieces.Curve(first), pieces.Curve(second);
  return true;
}

// The walls of a part with draft, which turn this way and then that, are cones beside each other. They touch along the
// line through both tips. These may lie far off, where the least turn counts: how near they come is told at the origin.
bool AddConesSideBySide(const Cone& a, const Cone& b, Pieces& pieces) {
  if (!Parallel(a.frame.z, b.frame.z) || std::abs(a.halfAngle - b.halfAngle) > kAngular) return false;
  const Vec3 axis = a.frame.z, between = b.frame.origin - a.frame.origin;
  const double rise = Dot(between, axis), apart = Length(between - rise * axis);
  const bool opensAlike = Dot(axis, b.frame.z) > 0;
  const double reach = a.radius + rise * a.tan + (opensAlike ? -b.radius : b.radius);  // between the axes
  const double side = opensAlike && reach < 0 ? -1 : 1;
  if (std::abs(side * reach - apart) * a.cos > kLinear) return false;
  const Vec3 ray = a.cos * axis + side * a.sin * Unit(between - rise * axis);
  const double way = Dot(b.Apex() - a.Apex(), ray);
  pieces.Curve(MakeLine(a.Apex(), ray), opensAlike ? Interval{std::max(0.0, way), kEndless} : Interval{0, way}, true);
  return true;
}

// A plane across a swept surface cuts out its profile, moved, when the profile is as flat as the plane.
bool AddPlaneSwept(const Plane& plane, const SweptSurface& swept, Pieces& pieces) {
  const CurvePtr& profile = swept.profile;
  const Interval whole = profile->Parameters().Finite();
  const Vec3 start = profile->Point(whole.low);
  if (!LiesOn(*profile, whole, Plane(plane.frame.MovedTo(start)))) return false;
  const double way = -plane.Height(start) / Dot(plane.frame.z, swept.direction);
  pieces.Curve(profile->Transformed(Transform::Translation(way * swept.direction)));
  return true;
}

// A blend's foot changes its speed where the surface below it changes its curvature. Which speed is meant shows a
// little beside such a place.
constexpr double kBeside = 1e-7;

// Where a ball on its way passes lines in which the surface below bends more on the one side than on the other.
void AddPassedBreaks(const BlendSurface& blend, int side, std::vector<double>& passed) {
  const Surface& surface = *blend.surfaces[side];
  std::vector<double> us, vs;
  surface.Breaks(2, us, vs);
  if (us.empty() && vs.empty()) return;
  Uv guess;
  const auto footAt = [&](double t, const Uv* near) {
    Vec3 foot[2];
    blend.Foot(side, t, foot);
    return guess = surface.Nearest(foot[0], near);
  };
  const std::vector<double> steps = blend.spine->Steps(blend.spine->Parameters().Finite());
  Uv last = footAt(steps.front(), nullptr);
  for (std::size_t i = 1; i < steps.size(); ++i) {
    const Uv next = footAt(steps[i], &guess);
    const auto add = [&](double Uv::*axis, double line) {
      if ((last.*axis < line) == (next.*axis < line)) return;
      double from = steps[i - 1], to = steps[i];
      while (to - from > 1e-13 * (1 + std::abs(to))) {
        const double middle = (from + to) / 2;
        ((footAt(middle, &guess).*axis < line) == (last.*axis < line) ? from : to) = middle;
      }
      if (to > steps.front() + kBeside && to < steps.back() - kBeside) passed.push_back(to);
    };
    for (const double line : us) add(&Uv::u, line);
    for (const double line : vs) add(&Uv::v, line);
    last = next;
  }
}

// A blend touches each of its surfaces along the way of the ball's foot.
bool AddRail(const SurfacePtr& a, const SurfacePtr& b, Pieces& pieces) {
  const auto* blend = As<BlendSurface>(a);
  if (!blend) return As<BlendSurface>(b) && AddRail(b, a, pieces);
  for (int side : {0, 1}) {
    if (Coincident(*blend->surfaces[side], *b) == Facing::No) continue;
    std::vector<double> jumps;  // with those of the other side, where the ball turns
    for (const int either : {0, 1}) AddPassedBreaks(*blend, either, jumps);
    const auto jumpAt = [&](double t) {
      return std::ranges::find_if(jumps, [t](double jump) { return std::abs(t - jump) < kBeside; });
    };
    const auto foot = [&](double t, Vec3 d[2]) {
      blend->Foot(side, t, d);
      if (const auto jump = jumpAt(t); jump != jumps.end()) {
        Vec3 beside[2];
        blend->Foot(side, t < *jump ? *jump - kBeside : *jump + kBeside, beside);
        d[1] = beside[1];
      }
    };
    const Range range = blend->spine->Parameters();
    std::vector<double> places = blend->spine->Steps(range.Finite());
    std::erase_if(places, [&](double t) { return jumpAt(t) != jumps.end(); });
    places.insert(places.end(), jumps.begin(), jumps.end());
    std::sort(places.begin(), places.end());
    const double tolerance = std::min(kLinear / 10, 1e-7 * std::abs(blend->radii[side]));
    const auto chart = FitHermite(foot, places, tolerance, range.periodic);
    if (chart) pieces.Curve(MakeIntersectionCurve(a, b, chart), true);
    return true;
  }
  return false;
}

bool AddClosed(const Surface& a, const Surface& b, Pieces& pieces) {
  const auto* plane = As<Plane>(a);
  if (plane && As<Plane>(b)) {
    AddPlanes(*plane, *As<Plane>(b), pieces);
    return true;
  }
  if (const auto axis = CommonAxis(TurnAxis(a), TurnAxis(b))) {
    return AddTurned(a, b, *axis, pieces);
  }
  if (const auto run = CommonRun(RunAxis(a), RunAxis(b))) {
    return AddRuns(a, b, *run, pieces);
  }
  if (As<Plane>(b)) return AddClosed(b, a, pieces);
  if (plane) {
    if (const auto* cylinder = As<Cylinder>(b)) {
      const CurvePtr ellipse = EllipseOn(*cylinder, plane->frame.origin, plane->frame.z);
      if (ellipse) pieces.Curve(ellipse);
      return ellipse != nullptr;
    }
    if (const auto* cone = As<Cone>(b)) return AddPlaneCone(*plane, *cone, pieces);
    if (const auto* torus = As<Torus>(b)) return AddPlaneTorus(*plane, *torus, pieces);
    if (const auto* swept = As<SweptSurface>(b)) return AddPlaneSwept(*plane, *swept, pieces);
    // Its offset runs along the same direction, from a profile that is nearly as simple.
    const auto* offset = As<OffsetSurface>(b);
    const auto* under = offset ? As<SweptSurface>(offset->under) : nullptr;
    const CurvePtr profile = under ? ProfileOf(b) : nullptr;
    return profile && AddPlaneSwept(*plane, SweptSurface(profile, under->direction), pieces);
  }
  const auto *cone = As<Cone>(a), *next = As<Cone>(b);
  if (cone && next) return AddConesSideBySide(*cone, *next, pieces);
  const auto *pipe = As<Cylinder>(a), *other = As<Cylinder>(b);
  return pipe && other && AddCrossingPipes(*pipe, *other, pieces);
}

// Surfaces of constant distance from a line, a circle or the way of a ball; a sphere has a mere centre.
struct Tube {
  double radius = 0;
  CurvePtr spine;
  Vec3 centre;
};

Tube TubeOf(const Surface& surface) {
  if (const auto* s = As<Cylinder>(surface)) return {s->radius, MakeLine(s->frame.origin, s->frame.z), {}};
  if (const auto* s = As<Torus>(surface); s && s->major > kLinear)
    return {s->minor, MakeCircle(s->frame, s->major), {}};
  if (const auto* s = As<BlendSurface>(surface)) return {std::abs(s->radii[0]), s->spine, {}};
  if (const auto* s = As<Sphere>(surface)) return {s->radius, nullptr, s->frame.origin};
  return {};
}

// Curves that touch lie in each other for so long that only their directions tell where. Answers the place on the first
// one, from a guess beside it.
double TouchNear(const Curve& a, const Curve& b, double guess) {
  const auto turnAt = [&](double t) { return Cross(a.Tangent(t), b.Tangent(b.Nearest(a.Point(t)))); };
  const Range range = a.Parameters();
  const auto held = [&](double t) { return range.periodic ? t : range.Clamp(t); };
  Vec3 d[2];
  a.Evaluate(guess, 1, d);
  const double speed = Length(d[1]);
  double before = held(guess + 1e-3 / speed), t = guess;
  const Vec3 axis = Unit(turnAt(before));  // the guess may be so good that its own turn is rounding
  double turnBefore = Dot(turnAt(before), axis);
  for (int i = 0; i < 10; ++i) {
    const double turn = Dot(turnAt(t), axis);
    const double next = held(t - turn * (t - before) / (turn - turnBefore));
    if (!std::isfinite(next) || std::abs(next - guess) * speed > 0.01) break;
    before = std::exchange(t, next), turnBefore = turn;
    if (std::abs(t - before) * speed < 1e-14) break;
  }
  return t;
}

// Tubes of one radius touch in a circle where one goes on as the other, as a pipe with its bend.
void AddJoints(const Surface& a, const Surface& b, Pieces& pieces) {
  const Tube first = TubeOf(a), second = TubeOf(b);
  if (first.radius == 0 || std::abs(first.radius - second.radius) > kLinear) return;
  if (!first.spine && !second.spine) return;
  const auto add = [&](const Vec3& centre, const Vec3& along) {
    pieces.Curve(MakeCircle({centre, along}, first.radius), true);
  };
  if (!first.spine || !second.spine) {
    const Curve& spine = first.spine ? *first.spine : *second.spine;
    const Vec3 centre = first.spine ? second.centre : first.centre;
    const double t = spine.Nearest(centre);
    if (SamePoint(spine.Point(t), centre)) add(centre, spine.Tangent(t));
    return;
  }
  const Range whole = first.spine->Parameters(), other = second.spine->Parameters();
  std::vector<Vec3> centres;
  for (const CurvesHit& hit : IntersectCurves(*first.spine, whole, *second.spine, other)) {
    if (hit.overlaps || Length(Cross(first.spine->Tangent(hit.ta), second.spine->Tangent(hit.tb))) > 1e-3) continue;
    const double t = TouchNear(*first.spine, *second.spine, hit.ta),
                 there = second.spine->Nearest(first.spine->Point(t));
    const Vec3 centre = first.spine->Point(t), along = first.spine->Tangent(t);
    const bool isKnown =
        std::any_of(centres.begin(), centres.end(), [&](const Vec3& known) { return SamePoint(known, centre); });
    if (isKnown || !SamePoint(centre, second.spine->Point(there))) continue;
    if (Length(Cross(along, second.spine->Tangent(there))) > 1e-6) continue;
    centres.push_back(centre);
    add(centre, along);
  }
}

// A finite box for surfaces that meet anywhere: round the one that ends, else round a place where they are near.
Box RoomFor(const Surface& a, const Surface& b) {
  const auto bounds = [](const Surface& surface) {
    const Domain domain = surface.Parameters();
    return surface.Bounds({domain.u, domain.v});
  };
  const Box first = bounds(a), second = bounds(b);
  const bool ends = std::isfinite(first.Diagonal()), otherEnds = std::isfinite(second.Diagonal());
  if (ends && (!otherEnds || first.Diagonal() < second.Diagonal())) return first.Grown(first.Diagonal() / 100);
  if (otherEnds) return second.Grown(second.Diagonal() / 100);
  const auto start = [](const Range& range) { return range.Clamp(0); };
  Vec3 p = a.Point({start(a.Parameters().u), start(a.Parameters().v)});
  for (int i = 0; i < 100; ++i) p = a.Point(a.Nearest(b.Point(b.Nearest(p))));
  // Wide pipes and cones leave each other far from where they are first found to meet.
  const auto breadth = [&](const Surface& surface) {
    if (const auto* s = As<Cylinder>(surface)) return s->radius;
    if (const auto* s = As<Cone>(surface)) return Length(Cross(p - s->frame.origin, s->frame.z));
    return 0.0;
  };
  return Box::Around(p, kReach + 4 * (breadth(a) + breadth(b)));
}

}  // namespace

std::vector<MeetingPiece> FindJoints(const Surface& a, const Surface& b, const Box& within) {
  workDone += kWorkOfAQuestion;
  std::vector<MeetingPiece> joints;
  Pieces pieces{within, joints};
  AddJoints(a, b, pieces);
  return joints;
}

CurvePtr TouchingLine(const Surface& a, const Surface& b, const Vec3& from, const Vec3& to) {
  const auto* plane = As<Plane>(a);
  const auto* cone = As<Cone>(b);
  if (As<Cone>(a) && As<Plane>(b)) return TouchingLine(b, a, from, to);
  if (!plane || !cone || Parallel(plane->frame.z, cone->frame.z)) return nullptr;
  const Vec3 normal = plane->frame.z, axis = cone->frame.z;
  const double cosine = Dot(normal, axis);
  const Vec3 out = (cosine > 0 ? -1 : 1) * Unit(normal - cosine * axis);
  const Vec3 ray = cone->cos * axis + cone->sin * out, beside = cone->frame.origin + cone->radius * out;
  const auto onCone = [&](const Vec3& p) { return beside + Dot(p - beside, ray) * ray; };
  Vec3 ends[] = {onCone(from), onCone(to)};
  for (Vec3& end : ends) {
    const double height = plane->Height(end);
    if (std::abs(height) >= kLinear) return nullptr;
    end = end - height / 2 * normal;  // halfway between the two
  }
  return SamePoint(ends[0], ends[1]) ? nullptr : MakeLine(ends[0], Unit(ends[1] - ends[0]));
}

Meeting IntersectSurfaces(const SurfacePtr& a, const SurfacePtr& b, const Box& within) {
  workDone += kWorkOfAQuestion;
  Meeting meeting;
  if (Coincident(*a, *b) != Facing::No) {
    meeting.coincident = true;
    return meeting;
  }
  Pieces pieces{within, meeting.pieces};
  if (!AddClosed(*a, *b, pieces) && !AddRail(a, b, pieces)) {
    meeting.coincident = LiesOn(*a, *b) || LiesOn(*b, *a);
    if (meeting.coincident) return meeting;
    AddJoints(*a, *b, pieces);
    Trace(a, b, std::isfinite(within.Diagonal()) ? within : RoomFor(*a, *b), meeting.pieces);
    // The tip of a cone may be all that reaches the other surface.
    for (const auto& [cone, other] : {std::pair{As<Cone>(a), b.get()}, std::pair{As<Cone>(b), a.get()}}) {
      if (cone && std::abs(other->Height(cone->Apex())) < kLinear) pieces.Point(cone->Apex());
    }
  }

  // Rounded, so that the last digits do not decide.
  const Range turn = a->Parameters().u;
  const auto place = [&](const MeetingPiece& piece) {
    const Uv at = a->Nearest(piece.point);
    const double u = std::round(at.u / (10 * kLinear)), v = std::round(at.v / (10 * kLinear));
    return std::array{turn.periodic && u >= std::round(turn.high / (10 * kLinear)) ? turn.low : u, v};
  };
  std::stable_sort(meeting.pieces.begin(), meeting.pieces.end(),
                   [&](const MeetingPiece& x, const MeetingPiece& y) { return place(x) < place(y); });
  return meeting;
}

}  // namespace kernel
