/*
 * Answers questions about curves by working from the position and derivatives that each kind
 * supplies. Searches first cut an interval at its corners, then go through the steps of each
 * smooth piece. Feet and Extremes hand a function with its slope to one common search for zeros,
 * and Bounds builds on Extremes; lengths are integrals of the speed, refined by halving. The free
 * functions at the end compare curves, test them against a surface and break them into places for
 * chords.
 */
#include "kernel/geometry/Curve.h"

#include "kernel/geometry/Search.h"
#include "kernel/geometry/Surface.h"

namespace kernel {

namespace {

double SpeedIntegral(const Curve& curve, const Interval& span) {
  // Gauss and Legendre, eight places, the half that is not mirrored.
  static constexpr double kPlace[4] = {0.1834346424956498, 0.5255324099163290, 0.7966664774136267, 0.9602898564975363};
  // The four add up to 1 and each serves two mirrored places, so a constant speed v sums to 2v;
  // times half the span this gives v times its length.
  static constexpr double kWeight[4] = {0.3626837833783620, 0.3137066458778873, 0.2223810344533745, 0.1012285362903763};
  const double half = span.Length() / 2;
  const auto speed = [&](double t) {
    Vec3 d[2];
    curve.Evaluate(t, 1, d);
    return Length(d[1]);
  };
  double sum = 0;
  for (int i = 0; i < 4; ++i) {
    sum += kWeight[i] * (speed(span.Middle() - half * kPlace[i]) + speed(span.Middle() + half * kPlace[i]));
  }
  return sum * half;
}

// The allowed error stays the same for the halves: relative to them it would soon drown in rounding.
double RefinedLength(const Curve& curve, const Interval& span, double whole, double error, int depth) {
  const Interval left{span.low, span.Middle()}, right{span.Middle(), span.high};
  const double a = SpeedIntegral(curve, left), b = SpeedIntegral(curve, right);
  // The whole was one estimate and the halves are a finer one; when they agree, or the depth is
  // used up, the finer one counts. Otherwise each half passes its own estimate on, so it is not
  // integrated again.
  if (depth == 0 || std::abs(a + b - whole) <= error) return a + b;
  return RefinedLength(curve, left, a, error, depth - 1) + RefinedLength(curve, right, b, error, depth - 1);
}

// All zeros of a function along a curve. At a corner it may jump over zero; where the curve closes, rounding may let it
// do so too, or show one zero at both ends.
template <class F>
std::vector<double> ZerosAlong(const Curve& curve, const Interval& within, const F& f) {
  std::vector<double> zeros;
  const auto add = [&](double t) {
    // A zero on the border of two pieces can be found from both sides; only one beyond the last is
    // taken, which also keeps the list ascending.
    if (zeros.empty() || t > zeros.back()) zeros.push_back(t);
  };
  for (const SmoothPiece& piece : curve.SmoothPieces(within)) {
    const auto inside = [&](double t) { return f(piece.Inside(t)); };
    for (double t : Zeros(inside, curve.Steps(piece))) add(t);
    // Compares the sign just before the corner with that at the corner itself, where the next
    // piece begins. A slope of -1 before and 2 after has no zero on either side, yet the corner is
    // a minimum. At the end of the interval nothing follows, so it is left out.
    if (piece.high < within.high && (inside(piece.high).value < 0) != (f(piece.high).value < 0)) add(piece.high);
  }
  const Range range = curve.Parameters();
  const double margin = kAngular * range.Length();
  // Only over a full period are low and high the same point of the curve; on a shorter stretch
  // they are separate ends.
  if (range.periodic && within.Length() > range.Length() - margin) {
    const bool isAtLow = !zeros.empty() && zeros.front() < within.low + margin;
    const bool isAtHigh = !zeros.empty() && zeros.back() > within.high - margin;
    if (isAtLow && isAtHigh) zeros.pop_back();
    const bool jumps = (f(within.low).value < 0) != (f(within.high).value < 0);
    // The sign differs across the joint but neither end reported a zero, so one is put in at low,
    // in front to keep the order.
    if (jumps && !isAtLow && !isAtHigh) zeros.insert(zeros.begin(), within.low);
  }
  return zeros;
}

// The arc tangent of sine and cosine stays exact for tiny angles and near a half turn, where an
// arc cosine loses its digits.
double Turn(const Vec3& unitA, const Vec3& unitB) { return std::atan2(Length(Cross(unitA, unitB)), Dot(unitA, unitB)); }

}  // namespace

Curve::~Curve() = default;

Vec3 Curve::Point(double t) const {
  Vec3 p;
  Evaluate(t, 0, &p);
  return p;
}

Vec3 Curve::Tangent(double t) const {
  Vec3 d[3];
  Evaluate(t, 1, d);
  if (Dot(d[1], d[1]) > kAngular * kAngular) return Unit(d[1]);
  // The curve rests here: it leaves along its second derivative.
  Evaluate(t, 2, d);
  return Unit(d[2]);
}

std::vector<double> Curve::Steps(const Interval& within) const {
  constexpr int kSteps = 16;
  std::vector<double> steps(kSteps + 1);
  for (int i = 0; i <= kSteps; ++i) steps[i] = within.At(double(i) / kSteps);
  // Set outright, because rounding in the division of the interval could miss the end by a little.
  steps.back() = within.high;
  return steps;
}

CurveSamples Curve::Samples(const Interval& within) const {
  CurveSamples samples{Steps(within), {}};
  for (double t : samples.t) samples.points.push_back(Point(t));
  return samples;
}

double Curve::Nearest(const Vec3& p, const Interval& within) const {
  const auto nearing = NearingTo(*this, p);
  double nearest = within.low, least = kEndless;
  for (const SmoothPiece& piece : SmoothPieces(within)) {
    const CurveSamples samples = Samples(piece);
    std::vector<double> squares;
    for (const Vec3& q : samples.points) squares.push_back(Dot(q - p, q - p));
    const double t = Least([&](double at) { return nearing(piece.Inside(at)); }, samples.t, squares);
    // A piece that ends in no corner is the whole interval, so there is nothing to compare it
    // with.
    if (!piece.endsInCorner) return t;
    const double square = nearing(t).square;
    if (square < least) nearest = t, least = square;
  }
  return nearest;
}

std::vector<double> Curve::Feet(const Vec3& p, const Interval& within) const {
  const auto along = [&](double t) {
    Vec3 d[3];
    Evaluate(t, 2, d);
    // Half the squared distance derived once, which is 0 at a foot, and derived again as the slope
    // that guides the search.
    return Slope{Dot(d[0] - p, d[1]), Dot(d[1], d[1]) + Dot(d[0] - p, d[2])};
  };
  return ZerosAlong(*this, within, along);
}

std::vector<double> Curve::Extremes(const Vec3& direction, const Interval& within) const {
  const auto rise = [&](double t) {
    Vec3 d[3];
    Evaluate(t, 2, d);
    // The speed along the direction and its change: where the first is 0 the curve neither rises
    // nor falls.
    return Slope{Dot(d[1], direction), Dot(d[2], direction)};
  };
  return ZerosAlong(*this, within, rise);
}

double Curve::ArcLength(const Interval& within) const {
  const std::vector<double> steps = Steps(within);
  double sum = 0;
  for (size_t i = 1; i < steps.size(); ++i) {
    const Interval span{steps[i - 1], steps[i]};
    const double whole = SpeedIntegral(*this, span);
    // The tolerance follows the length of the step but has a floor, so that very short steps are
    // not halved for the sake of rounding. Depth 12 allows at most 4096 pieces for each step.
    sum += RefinedLength(*this, span, whole, std::max(1e-11 * whole, 1e-3 * kLinear), 12);
  }
  return sum;
}

// No curve is shorter than the way to its end or its middle.
bool Curve::IsLonger(const Interval& within, double length) const {
  const Vec3 start = Point(within.low);
  // Two distances cost three points; the integral runs only if neither settles the matter. The
  // middle helps with closed curves, whose ends coincide.
  return Distance(start, Point(within.high)) > length || Distance(start, Point(within.Middle())) > length ||
         ArcLength(within) > length;
}

std::vector<double> Curve::Breaks(int) const { return {}; }

std::vector<double> Curve::Pieces(const Interval& within, int order) const {
  const Range range = Parameters();
  std::vector<double> ends{within.low};
  for (double t : Breaks(order)) {
    const double turned = range.Wrap(t, within.low);
    if (turned > within.low && turned < within.high) ends.push_back(turned);
  }
  // Wrapping can change the order: in a periodic range from 0 to 6, breaks at 1 and 5 seen from 4
  // become 7 and 5.
  std::sort(ends.begin(), ends.end());
  ends.push_back(within.high);
  return ends;
}

std::vector<SmoothPiece> Curve::SmoothPieces(const Interval& within) const {
  if (Breaks(1).empty()) return {{within, false}};
  const std::vector<double> ends = Pieces(within, 1);
  std::vector<SmoothPiece> pieces;
  for (size_t i = 1; i < ends.size(); ++i) pieces.push_back({{ends[i - 1], ends[i]}, true});
  return pieces;
}

Box Curve::Bounds(const Interval& within) const {
  Box box;
  box.Add(Point(within.low)).Add(Point(within.high));
  for (const Vec3& axis : {Vec3{1, 0, 0}, Vec3{0, 1, 0}, Vec3{0, 0, 1}}) {
    // A curve is farthest along an axis at an end or where it runs across that axis; the ends are
    // already in the box.
    for (double t : Extremes(axis, within)) box.Add(Point(t));
  }
  return box;
}

bool Coincident(const Curve& a, const Curve& b) {
  if (const auto* line = As<Line>(a)) {
    const auto* other = As<Line>(b);
    if (!other || !Parallel(line->direction, other->direction)) return false;
    // The direction is a unit vector, so this cross product is the distance between the parallel
    // lines. Positions may differ along the line.
    return Length(Cross(other->position - line->position, line->direction)) < kLinear;
  }
  if (const auto* circle = As<Circle>(a)) {
    const auto* other = As<Circle>(b);
    return other && std::abs(circle->radius - other->radius) < kLinear &&
           SamePoint(circle->frame.origin, other->frame.origin) && Parallel(circle->frame.z, other->frame.z);
  }
  if (const auto* ellipse = As<Ellipse>(a)) {
    const auto* other = As<Ellipse>(b);
    return other && std::abs(ellipse->major - other->major) < kLinear &&
           std::abs(ellipse->minor - other->minor) < kLinear && SamePoint(ellipse->frame.origin, other->frame.origin) &&
           Parallel(ellipse->frame.z, other->frame.z) &&
           (ellipse->major - ellipse->minor < kLinear || Parallel(ellipse->frame.x, other->frame.x));
  }
  // Here the first curve is a free shape, and one of those is never matched with a line, circle or
  // ellipse, whatever points it runs through.
  if (b.Class() == BX_CLASS_line || b.Class() == BX_CLASS_circle || b.Class() == BX_CLASS_ellipse) return false;

  // Both are free shapes: each must run along the other.
  const auto runsAlong = [](const Curve& one, const Curve& other) {
    for (double t : one.Steps(one.Parameters())) {
      const Vec3 p = one.Point(t);
      if (!SamePoint(p, other.Point(other.Nearest(p)))) return false;
    }
    return true;
  };
  // One way is not enough: a short curve may run along part of a longer one.
  return runsAlong(a, b) && runsAlong(b, a);
}

bool LiesOn(const Curve& curve, const Interval& within, const Surface& surface) {
  const auto on = [&](double t) { return surface.DistanceTo(curve.Point(t)) < kLinear; };
  // Enough places for any line, circle or ellipse on a plane, quadric or torus.
  constexpr int kPlaces = 9;
  // The places are eighths of the interval with both ends among them. The first one off the
  // surface ends the test before the steps of a free curve are worked out.
  for (int i = 0; i < kPlaces; ++i) {
    if (!on(within.At(double(i) / (kPlaces - 1)))) return false;
  }
  if (curve.Class() == BX_CLASS_line || curve.Class() == BX_CLASS_circle || curve.Class() == BX_CLASS_ellipse) {
    return true;
  }
  const std::vector<double> steps = curve.Steps(within);
  return std::all_of(steps.begin(), steps.end(), on);
}

std::vector<double> Polyline(const Curve& curve, const Interval& within, double chord, double turn, double spacing) {
  std::vector<double> places{within.low};
  // A line has no distance from its chord and no turn, so only a spacing limit can divide it.
  if (curve.Class() == BX_CLASS_line && spacing <= 0) {
    places.push_back(within.high);
    return places;
  }
  struct Stop {
    double t;
    Vec3 p, direction;
  };
  const auto stop = [&](double t) { return Stop{t, curve.Point(t), curve.Tangent(t)}; };
  const auto tooFar = [&](const Stop& a, const Stop& middle, const Stop& b) {
    const Vec3 along = b.p - a.p, aside = middle.p - a.p;
    const double length = Length(along);
    if (spacing > 0 && length > spacing) return true;
    if (turn > 0 && Turn(a.direction, middle.direction) + Turn(middle.direction, b.direction) > turn) return true;
    // The cross product over the length is the distance of the middle from the chord. Where both
    // ends fall on one point there is no chord to measure from, and the plain distance to that
    // point is taken.
    return chord > 0 && (length > 0 ? Length(Cross(along, aside)) / length : Length(aside)) > chord;
  };
  const auto refine = [&](auto&& self, const Stop& a, const Stop& b, int depth) -> void {
    const Stop middle = stop((a.t + b.t) / 2);
    if (depth > 0 && tooFar(a, middle, b)) {
      self(self, a, middle, depth - 1);
      self(self, middle, b, depth - 1);
    } else {
      // Only the far end is stored, as the near one is already in the list from the stretch before
      // or from the start. Going left before right keeps the places ascending and without repeats.
      places.push_back(b.t);
    }
  };

  // Start from pieces without a half turn, or a chord could look straight.
  std::vector<double> starts{within.low};
  if (curve.Class() == BX_CLASS_line) {
    starts.push_back(within.high);
  } else if (chord > 0 || turn > 0 || spacing > 0) {
    const std::vector<double> steps = curve.Steps(within);
    // Takes every fourth step: with 16 steps these are 4, 8 and 12, so a full circle starts as
    // four quarters. The loop condition leaves at least four steps for the last piece.
    for (size_t i = 4; i + 4 < steps.size(); i += 4) starts.push_back(steps[i]);
    starts.push_back(within.high);
  } else {
    starts.push_back(within.high);
  }
  Stop last = stop(starts.front());
  for (size_t i = 1; i < starts.size(); ++i) {
    const Stop next = stop(starts[i]);
    // The depth bounds the halving where a limit cannot be met, such as a turn at a corner, which
    // no division makes smaller.
    refine(refine, last, next, 20);
    last = next;
  }
  return places;
}

}  // namespace kernel
