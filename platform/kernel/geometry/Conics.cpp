// Lines, circles and ellipses.
#include "kernel/geometry/Curve.h"
#include "kernel/geometry/Farthest.h"
#include "kernel/geometry/Search.h"
#include "kernel/geometry/Work.h"

namespace kernel {

namespace {

// cos and sin of an angle and their derivatives, scaled along two directions.
void EvaluateRound(const Frame& f, double a, double b, double t, int order, Vec3* d) {
  ++workDone;
  const Vec3 x = a * std::cos(t) * f.x, y = b * std::sin(t) * f.y;
  d[0] = f.origin + x + y;
  if (order < 1) return;
  d[1] = b * std::cos(t) * f.y - a * std::sin(t) * f.x;
  // Deriving cosine and sine twice only changes their sign, so the offset from the centre serves
  // again, pointing inwards.
  if (order > 1) d[2] = -(x + y);
}

// An angle brought into an interval; outside it, the end that is fewer degrees away.
double IntoInterval(double angle, const Interval& within) {
  const double t = Range{{0, kTurn}, true}.Wrap(angle, within.low);
  // For an interval from 0 to 1, the angle 6 is 5 past the high end but only about 0.28 before the
  // low one a turn on, so the low end is the answer. A tie goes to the high end.
  return t <= within.high || t - within.high <= within.low + kTurn - t ? std::min(t, within.high) : within.low;
}

// Angles inside an interval, ascending.
std::vector<double> Inside(std::initializer_list<double> angles, const Interval& within) {
  std::vector<double> inside;
  for (double angle : angles) {
    const double t = Range{{0, kTurn}, true}.Wrap(angle, within.low);
    // Wrapping starts at the low end, so only the high one is left to test.
    if (t <= within.high) inside.push_back(t);
  }
  std::sort(inside.begin(), inside.end());
  return inside;
}

}  // namespace

void Line::Evaluate(double t, int order, Vec3* d) const {
  d[0] = position + t * direction;
  if (order > 0) d[1] = direction;
  if (order > 1) d[2] = {};
}

// The direction has unit length, so the dot product is itself the parameter, a length along the
// line.
double Line::Nearest(const Vec3& p, const Interval& within) const { return within.Clamp(Dot(p - position, direction)); }

std::vector<double> Line::Feet(const Vec3& p, const Interval& within) const {
  const double t = Dot(p - position, direction);
  // A foot outside is dropped here, not moved to an end as in Nearest, since the ends are no
  // stationary places.
  return within.Contains(t) ? std::vector{t} : std::vector<double>{};
}

CurvePtr Line::Transformed(const Transform& move) const {
  return std::make_shared<Line>(move.Point(position), move.Direction(direction));
}

CurvePtr Line::Reversed() const { return std::make_shared<Line>(position, -direction); }

void Circle::Evaluate(double t, int order, Vec3* d) const { EvaluateRound(frame, radius, radius, t, order, d); }

double Circle::Nearest(const Vec3& p, const Interval& within) const {
  const Vec3 local = frame.Local(p);
  return IntoInterval(Angle(local.x, local.y), within);
}

std::vector<double> Circle::Feet(const Vec3& p, const Interval& within) const {
  const Vec3 local = frame.Local(p);
  const double angle = Angle(local.x, local.y);
  // On the axis every point is as near as another.
  if (std::hypot(local.x, local.y) < kLinear) return {within.low};
  // The distance is stationary at the nearest point and again half a turn on, at the farthest.
  return Inside({angle, angle + kPi}, within);
}

std::vector<double> Circle::Extremes(const Vec3& direction, const Interval& within) const {
  const Vec3 local = frame.Turned(direction);
  // Seen along its axis the circle keeps one height, so no place stands out and the angle would be
  // mere rounding.
  if (std::hypot(local.x, local.y) < kAngular) return {};
  const double angle = Angle(local.x, local.y);
  return Inside({angle, angle + kPi}, within);
}

CurvePtr Circle::Transformed(const Transform& move) const {
  return std::make_shared<Circle>(move.OfCurve(frame), radius * move.Scale());
}

// Turning z over while x stays also turns y over. The point at t is then the one that was at -t,
// as Reversed promises.
CurvePtr Circle::Reversed() const { return std::make_shared<Circle>(Frame(frame.origin, -frame.z, frame.x), radius); }

void Ellipse::Evaluate(double t, int order, Vec3* d) const { EvaluateRound(frame, major, minor, t, order, d); }

// The nearest point of the whole ellipse lies in the quadrant of the point, where no other place stands across to it.
double Ellipse::Nearest(const Vec3& p, const Interval& within) const {
  const Vec3 local = frame.Local(p);
  const double x = std::abs(local.x), y = std::abs(local.y), flat = major * major - minor * minor;
  const auto across = [&](double t) {
    ++workDone;
    const double c = std::cos(t), s = std::sin(t);
    // Half the squared distance derived once and twice by t. The first value is -minor * y at 0
    // and major * x at a quarter turn, so the sign changes between these ends or a zero lies on
    // one.
    return Slope{major * x * s - minor * y * c - flat * s * c, major * x * c + minor * y * s - flat * (c * c - s * s)};
  };
  double t = ZeroBetween(across, 0, kPi / 2, true);
  // The search ran in the first quadrant; mirroring brings the result back. With both coordinates
  // below 0, 0.4 becomes about 2.74 and then -2.74.
  if (local.x < 0) t = kPi - t;
  if (local.y < 0) t = -t;
  // Wrapping begins slightly before the low end: a foot that rounding puts just below it would
  // otherwise land a whole turn on and be taken for one outside. Clamp then moves it onto the end.
  t = Parameters().Wrap(t, within.low - kAngular);
  // When the best place of the whole ellipse is outside, the best one inside may be an end or
  // another foot, which the general search finds.
  return t <= within.high + kAngular ? within.Clamp(t) : Curve::Nearest(p, within);
}

std::vector<double> Ellipse::Extremes(const Vec3& direction, const Interval& within) const {
  const Vec3 local = frame.Turned(direction);
  if (std::hypot(local.x, local.y) < kAngular) return {};
  // The tangent is across the direction where tan t = minor * y / (major * x). With axes 2 and 1
  // and a direction of equal x and y, t is about 0.46, not 0.79.
  const double angle = Angle(major * local.x, minor * local.y);
  return Inside({angle, angle + kPi}, within);
}

CurvePtr Ellipse::Transformed(const Transform& move) const {
  return std::make_shared<Ellipse>(move.OfCurve(frame), major * move.Scale(), minor * move.Scale());
}

CurvePtr Ellipse::Reversed() const {
  return std::make_shared<Ellipse>(Frame(frame.origin, -frame.z, frame.x), major, minor);
}

CurvePtr MakeLine(const Vec3& position, const Vec3& direction) {
  if (!IsWithinReach(position) || !IsFinite(direction) || Length(direction) < kAngular) return nullptr;
  // The frame is built only for its z, the direction brought to unit length, which Nearest and
  // ArcLength count on.
  return std::make_shared<Line>(position, Frame(position, direction).z);
}

CurvePtr MakeCircle(const Frame& frame, double radius) {
  // Written as a negated comparison so that a radius that is not a number is turned down too.
  if (!(radius > kLinear) || !IsWithinReach(radius) || !IsWithinReach(frame.origin)) return nullptr;
  return std::make_shared<Circle>(frame, radius);
}

CurvePtr MakeEllipse(const Frame& frame, double major, double minor) {
  if (!(minor > kLinear && major >= minor) || !IsWithinReach(major) || !IsWithinReach(frame.origin)) return nullptr;
  return std::make_shared<Ellipse>(frame, major, minor);
}

}  // namespace kernel
