// Planes, cylinders, cones, spheres and tori. The round ones are looked at in the half-plane through their axis
// and a point: s is the distance from the axis, z the height along it.
#include "kernel/geometry/Farthest.h"
#include "kernel/geometry/Surface.h"
#include "kernel/geometry/Work.h"

namespace kernel {

namespace {

struct Round {
  Vec3 local;
  double s;      // from the axis
  Vec3 outward;  // unit, away from the axis

  Round(const Frame& frame, const Vec3& p) : local(frame.Local(p)), s(std::hypot(local.x, local.y)) {
    // On the axis no way out is better than another, and dividing by s would fail; frame.x goes
    // with the angle 0 that Turn gives there.
    const bool onAxis = s < kAngular;
    outward = onAxis ? frame.x : (local.x / s) * frame.x + (local.y / s) * frame.y;
  }
  // The angle; 0 on the axis. Heights, which are asked for most, need none.
  double Turn() const { return s < kAngular ? 0 : Angle(local.x, local.y); }
};

// Half a turn on, staying within one turn if u does: 1 gives 4.14, and 4 gives 0.86.
double Opposite(double u) { return u < kPi ? u + kPi : u - kPi; }

// Place and derivatives of a circle of latitude: radius r, its derivatives by v, and the height's.
void EvaluateRound(const Frame& f, double u, const double r[3], const double z[3], int order, Jet& jet) {
  ++workDone;
  const Vec3 out = f.Around(u);
  jet.p = f.origin + r[0] * out + z[0] * f.z;
  if (order < 1) return;
  // Turning by u carries out into along, and along into -out; the derivatives by u follow from
  // that. Where r[0] is 0, as at the pole of a ball, jet.u vanishes. What lies beyond the order
  // asked for is left as it was.
  const Vec3 along = Cross(f.z, out);
  jet.u = r[0] * along;
  jet.v = r[1] * out + z[1] * f.z;
  if (order < 2) return;
  jet.uu = -r[0] * out;
  jet.uv = r[1] * along;
  jet.vv = r[2] * out + z[2] * f.z;
}

// Least and greatest value of a cos t + b sin t.
Interval Swing(double a, double b, const Interval& t) {
  const double low = a * std::cos(t.low) + b * std::sin(t.low), high = a * std::cos(t.high) + b * std::sin(t.high);
  Interval swing{std::min(low, high), std::max(low, high)};
  // The sum is a single wave, size * cos(t - top), so that only the ends, its crest and its trough
  // can be extreme. For a = 3, b = 4 over a quarter turn from 0 the ends give 3 and 4; the crest
  // at 0.93 lies within and raises the greatest to 5, while the trough lies beyond.
  const double size = std::hypot(a, b), top = Angle(a, b);
  const Range turn{{0, kTurn}, true};
  if (turn.Wrap(top, t.low) <= t.high) swing.high = size;
  if (turn.Wrap(top + kPi, t.low) <= t.high) swing.low = -size;
  return swing;
}

// Expects radii in rising order and none below zero. Radius and height are taken at their extremes
// apart from each other, so that the box holds the surface but need not be tight: a whole ball of
// radius 1 whose axis is tilted by 45 degrees gets 1.41 instead of 1.
Box RoundBounds(const Frame& f, const Interval& u, const Interval& radii, const Interval& heights) {
  // Heights may be endless, and zero times infinity is not a number.
  const auto times = [](double factor, double endless) { return factor == 0 ? 0 : factor * endless; };
  Box box;
  for (int i = 0; i < 3; ++i) {
    const Interval out = Swing(f.x[i], f.y[i], u);
    const double up = times(f.z[i], f.z[i] < 0 ? heights.low : heights.high);
    const double down = times(f.z[i], f.z[i] < 0 ? heights.high : heights.low);
    // Where even the greatest reach is negative, the smallest radius gives the most: -0.5 with
    // radii from 2 to 4 gives -1, not -2.
    box.high[i] = f.origin[i] + up + times(out.high, out.high < 0 ? radii.low : radii.high);
    box.low[i] = f.origin[i] + down + times(out.low, out.low < 0 ? radii.high : radii.low);
  }
  return box;
}

}  // namespace

void Plane::Evaluate(Uv at, int order, Jet& jet) const {
  // Assigning the whole jet also clears the second derivatives.
  jet = {frame.At(at.u, at.v)};
  if (order > 0) jet.u = frame.x, jet.v = frame.y;
}

Uv Plane::Nearest(const Vec3& p, const Uv*) const {
  return {Dot(p - frame.origin, frame.x), Dot(p - frame.origin, frame.y)};
}

double Plane::Height(const Vec3& p, Vec3* gradient, Uv*) const {
  if (gradient) *gradient = frame.z;
  return Dot(p - frame.origin, frame.z);
}

SurfacePtr Plane::Transformed(const Transform& move) const { return std::make_shared<Plane>(move.OfSurface(frame)); }

Box Plane::Bounds(const UvBox& within) const {
  Box box;
  for (int i = 0; i < 3; ++i) {
    // A negative factor swaps the ends. Zero is kept apart, since the product with an endless
    // range would not be a number.
    const auto reach = [](double factor, const Interval& t) {
      return factor == 0  ? Interval{}
             : factor > 0 ? Interval{factor * t.low, factor * t.high}
                          : Interval{factor * t.high, factor * t.low};
    };
    const Interval u = reach(frame.x[i], within.u), v = reach(frame.y[i], within.v);
    box.low[i] = frame.origin[i] + u.low + v.low;
    box.high[i] = frame.origin[i] + u.high + v.high;
  }
  return box;
}

void Cylinder::Evaluate(Uv at, int order, Jet& jet) const {
  const double r[3] = {radius, 0, 0}, z[3] = {at.v, 1, 0};
  EvaluateRound(frame, at.u, r, z, order, jet);
}

Uv Cylinder::Nearest(const Vec3& p, const Uv*) const {
  const Round round(frame, p);
  return {round.Turn(), round.local.z};
}

// Negative inside. Going back from the point by the height along the gradient leads to the
// surface.
double Cylinder::Height(const Vec3& p, Vec3* gradient, Uv*) const {
  const Round round(frame, p);
  if (gradient) *gradient = round.outward;
  return round.s - radius;
}

std::vector<Uv> Cylinder::Feet(const Vec3& p) const {
  const Uv near = Nearest(p);
  // From the axis all places round it are equally near, and one stands for them.
  if (Round(frame, p).s < kLinear) return {near};
  return {near, {Opposite(near.u), near.v}};
}

SurfacePtr Cylinder::Transformed(const Transform& move) const {
  return std::make_shared<Cylinder>(move.OfSurface(frame), radius * move.Scale());
}

Box Cylinder::Bounds(const UvBox& within) const { return RoundBounds(frame, within.u, {radius, radius}, within.v); }

Cone::Cone(const Frame& frame, double radius, double halfAngle)
    : Surface(kClass),
      frame(frame),
      radius(radius),
      halfAngle(halfAngle),
      sin(std::sin(halfAngle)),
      cos(std::cos(halfAngle)),
      tan(std::tan(halfAngle)) {}

// Here v is the height along the axis, not the length along the slant: with radius 1 and a half
// angle of 45 degrees, v = 2 has radius 3.
void Cone::Evaluate(Uv at, int order, Jet& jet) const {
  const double r[3] = {radius + at.v * tan, tan, 0}, z[3] = {at.v, 1, 0};
  EvaluateRound(frame, at.u, r, z, order, jet);
}

Uv Cone::Nearest(const Vec3& p, const Uv*) const {
  const Round round(frame, p);
  // The length along the slant from the circle at v = 0; times cos it becomes a height. With
  // radius 1 and 45 degrees, a point at s = 3, z = 0 gives 1.41 and so v = 1, where the radius is
  // 2. The foot never goes below the apex, at -radius / tan.
  const double along = (round.s - radius) * sin + round.local.z * cos;
  return {round.Turn(), std::max(along * cos, -radius / tan)};
}

double Cone::Height(const Vec3& p, Vec3* gradient, Uv*) const {
  const Round round(frame, p);
  if (gradient) *gradient = cos * round.outward - sin * frame.z;
  // Measured square to the slant line, which is carried on beyond the apex, whereas Nearest stops
  // there.
  return (round.s - radius) * cos - round.local.z * sin;
}

std::vector<Uv> Cone::Feet(const Vec3& p) const {
  const Round round(frame, p);
  std::vector<Uv> feet;
  // The slant on the far side of the axis is met by the same formula with -s. A foot counts only
  // where the radius is positive, so that neither the apex nor what lies beyond it is taken.
  const auto add = [&](double s, double u) {
    const double v = ((s - radius) * sin + round.local.z * cos) * cos;
    if (radius + v * tan > 0) feet.push_back({u, v});
  };
  add(round.s, round.Turn());
  if (round.s >= kLinear) add(-round.s, Opposite(round.Turn()));
  return feet;
}

SurfacePtr Cone::Transformed(const Transform& move) const {
  return std::make_shared<Cone>(move.OfSurface(frame), radius * move.Scale(), halfAngle);
}

Box Cone::Bounds(const UvBox& within) const {
  return RoundBounds(frame, within.u, {radius + within.v.low * tan, radius + within.v.high * tan}, within.v);
}

void Sphere::Evaluate(Uv at, int order, Jet& jet) const {
  const double c = radius * std::cos(at.v), s = radius * std::sin(at.v);
  const double r[3] = {c, -s, -c}, z[3] = {s, c, -s};
  EvaluateRound(frame, at.u, r, z, order, jet);
}

Uv Sphere::Nearest(const Vec3& p, const Uv*) const {
  const Round round(frame, p);
  return {round.Turn(), std::atan2(round.local.z, round.s)};
}

double Sphere::Height(const Vec3& p, Vec3* gradient, Uv*) const {
  const Vec3 out = p - frame.origin;
  const double distance = Length(out);
  // At the centre every way leads out equally; frame.x keeps the gradient a unit vector.
  if (gradient) *gradient = distance > kAngular ? out / distance : frame.x;
  return distance - radius;
}

std::vector<Uv> Sphere::Feet(const Vec3& p) const {
  const Uv near = Nearest(p);
  // The other foot is straight through the centre. From the centre itself all places are equally
  // far, and one stands for them.
  if (SamePoint(p, frame.origin)) return {near};
  return {near, {Opposite(near.u), -near.v}};
}

SurfacePtr Sphere::Transformed(const Transform& move) const {
  return std::make_shared<Sphere>(move.OfSurface(frame), radius * move.Scale());
}

Box Sphere::Bounds(const UvBox& within) const {
  // RoundBounds needs radii that are not negative, also where rounding at a pole brings the cosine
  // just below zero.
  const Interval radii = Swing(radius, 0, within.v), heights = Swing(0, radius, within.v);
  return RoundBounds(frame, within.u, {std::max(radii.low, 0.0), radii.high}, heights);
}

Domain Torus::Parameters() const {
  // A tube that reaches over the axis is cut off where it meets it, at major + minor * cos v = 0,
  // and v no longer closes. For major 1 and minor 2 it runs to 2.09 either way, for major -1 and
  // minor 2 only to 1.05.
  if (major >= minor) return {{{0, kTurn}, true}, {{-kPi, kPi}, true}};
  const double end = std::acos(-major / minor);
  return {{{0, kTurn}, true}, {{-end, end}}};
}

void Torus::Evaluate(Uv at, int order, Jet& jet) const {
  const double c = minor * std::cos(at.v), s = minor * std::sin(at.v);
  const double r[3] = {major + c, -s, -c}, z[3] = {s, c, -s};
  EvaluateRound(frame, at.u, r, z, order, jet);
}

Uv Torus::Nearest(const Vec3& p, const Uv*) const {
  const Round round(frame, p);
  const double v = std::atan2(round.local.z, round.s - major);
  const Range range = Parameters().v;
  // On a torus cut off at the axis, a foot on the missing part moves to an end of the range.
  return {round.Turn(), range.periodic ? range.Wrap(v) : range.Clamp(v)};
}

double Torus::Height(const Vec3& p, Vec3* gradient, Uv*) const {
  const Round round(frame, p);
  // The distance from the circle in the middle of the tube. On that circle itself the gradient is
  // taken as outward.
  const double s = round.s - major, z = round.local.z, distance = std::hypot(s, z);
  if (gradient) {
    *gradient = distance > kAngular ? (s / distance) * round.outward + (z / distance) * frame.z : round.outward;
  }
  return distance - minor;
}

std::vector<Uv> Torus::Feet(const Vec3& p) const {
  const Round round(frame, p);
  const Range range = Parameters().v;
  std::vector<Uv> feet;
  const auto add = [&](double s, double u) {
    const double v = std::atan2(round.local.z, s - major);
    // The near and the far side of the tube, the second kept between -kPi and kPi: v = 1 gives
    // -2.14. From the middle of the tube one foot stands for all. With both sides of the axis
    // there are up to four.
    for (const double foot : {v, Opposite(v + kPi) - kPi}) {
      if (range.periodic || range.Contains(foot)) feet.push_back({u, range.Wrap(foot)});
      if (std::hypot(round.local.z, s - major) < kLinear) break;
    }
  };
  add(round.s, round.Turn());
  if (round.s >= kLinear) add(-round.s, Opposite(round.Turn()));
  return feet;
}

std::vector<Uv> Torus::Extremes(const Vec3& direction) const {
  const Vec3 local = frame.Turned(Unit(direction));
  const double s = std::hypot(local.x, local.y), u = s < kAngular ? 0 : Angle(local.x, local.y);
  const double v = std::atan2(local.z, s);
  const Range range = Parameters().v;
  std::vector<Uv> places;
  // The normal looks along the direction at the first and third of these, and against it at the
  // second and fourth.
  for (const Uv at : {Uv{u, v}, Uv{Opposite(u), -v}, Uv{Opposite(u), kPi - v}, Uv{u, v + kPi}}) {
    // The last two can go past kPi, and a range that does not close would then refuse a place it
    // does hold.
    const double wrapped = at.v > kPi ? at.v - kTurn : at.v;
    if (range.periodic || range.Contains(wrapped)) places.push_back({at.u, range.Wrap(wrapped)});
  }
  return places;
}

std::vector<Uv> Sphere::Extremes(const Vec3& direction) const {
  // The length of the direction does not matter, only that it is not zero.
  const Uv far = Nearest(frame.origin + direction);
  return {far, {Opposite(far.u), -far.v}};
}

SurfacePtr Torus::Transformed(const Transform& move) const {
  const double scale = move.Scale();
  return std::make_shared<Torus>(move.OfSurface(frame), major * scale, minor * scale);
}

Box Torus::Bounds(const UvBox& within) const {
  Interval radii = Swing(minor, 0, within.v);
  // With major 3, minor 1 and a full turn of v the radii run from 2 to 4. Where the tube reaches
  // over the axis they start at 0.
  radii = {std::max(radii.low + major, 0.0), radii.high + major};
  return RoundBounds(frame, within.u, radii, Swing(0, minor, within.v));
}

SurfacePtr MakePlane(const Frame& frame) {
  return IsWithinReach(frame.origin) ? std::make_shared<Plane>(frame) : nullptr;
}

SurfacePtr MakeCylinder(const Frame& frame, double radius) {
  // Written as a negation so that a radius that is not a number is refused too. Callers have to
  // expect null, here and from the other Make functions.
  if (!(radius > kLinear) || !IsWithinReach(radius) || !IsWithinReach(frame.origin)) return nullptr;
  return std::make_shared<Cylinder>(frame, radius);
}

SurfacePtr MakeCone(const Frame& frame, double radius, double halfAngle) {
  if (!(radius >= 0) || !IsWithinReach(radius) || !IsWithinReach(frame.origin)) return nullptr;
  // Nearer to 0 the cone would be a cylinder and nearer to a right angle a plane; Nearest also
  // divides by the tangent. A radius of 0 is allowed and puts the apex at the origin of the frame.
  if (!(halfAngle > kAngular && halfAngle < kPi / 2 - kAngular)) return nullptr;
  return std::make_shared<Cone>(frame, radius, halfAngle);
}

SurfacePtr MakeSphere(const Frame& frame, double radius) {
  if (!(radius > kLinear) || !IsWithinReach(radius) || !IsWithinReach(frame.origin)) return nullptr;
  return std::make_shared<Sphere>(frame, radius);
}

SurfacePtr MakeTorus(const Frame& frame, double major, double minor) {
  // The major radius may be negative, as long as the outermost circle, major + minor, stays wider
  // than kLinear: -1 with 2 passes, -2 with 2 does not.
  if (!(minor > kLinear && major > kLinear - minor) || !IsWithinReach(major) || !IsWithinReach(minor)) return nullptr;
  return IsWithinReach(frame.origin) ? std::make_shared<Torus>(frame, major, minor) : nullptr;
}

}  // namespace kernel
