// Curves with surfaces and with each other, and the point common to three surfaces.
#include <optional>

#include "kernel/geometry/Flat.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Search.h"
#include "kernel/geometry/Work.h"

namespace kernel {

namespace {

double Speed(const Curve& curve, double t) {
  Vec3 d[2];
  curve.Evaluate(t, 1, d);
  return Length(d[1]);
}

// A little more than the way along the curve between two near parameters.
double Way(const Curve& curve, double a, double b) {
  if (curve.Class() == BX_CLASS_line) return b - a;
  return 1.1 * std::max({Speed(curve, a), Speed(curve, (a + b) / 2), Speed(curve, b)}) * (b - a);
}

// An endless line is cut to the room where it can meet something, if that ends.
template <class Room>
Interval StretchIn(const Curve& curve, const Interval& within, const Room& room) {
  const auto* line = As<Line>(curve);
  const Box box = !line || std::isfinite(within.Length()) ? kEverywhere : room();
  if (!std::isfinite(box.Diagonal())) return Range{within}.Finite();
  const double middle = Dot(box.Centre() - line->position, line->direction), reach = 1 + box.Diagonal();
  return {std::isfinite(within.low) ? within.low : std::min(middle - reach, within.high - 1),
          std::isfinite(within.high) ? within.high : std::max(middle + reach, within.low + 1)};
}

// c0 + 2 c1 t + c2 t^2, the height of a line over a quadric but for a factor.
struct Parabola {
  double c0, c1, c2;
};

std::optional<Parabola> OverQuadric(const Line& line, const Surface& surface) {
  const auto squares = [](const Vec3& p, const Vec3& d) { return Parabola{Dot(p, p), Dot(p, d), Dot(d, d)}; };
  if (const auto* sphere = As<Sphere>(surface)) {
    Parabola f = squares(line.position - sphere->frame.origin, line.direction);
    f.c0 -= sphere->radius * sphere->radius;
    return f;
  }
  if (const auto* cylinder = As<Cylinder>(surface)) {
    Vec3 p = cylinder->frame.Local(line.position), d = cylinder->frame.Turned(line.direction);
    p.z = d.z = 0;
    Parabola f = squares(p, d);
    f.c0 -= cylinder->radius * cylinder->radius;
    return f;
  }
  if (const auto* cone = As<Cone>(surface)) {
    // From the apex: s^2 cos^2 - z^2 sin^2.
    const Vec3 p = cone->frame.Turned(line.position - cone->Apex()), d = cone->frame.Turned(line.direction);
    const double c = cone->cos * cone->cos, s = cone->sin * cone->sin;
    return Parabola{c * (p.x * p.x + p.y * p.y) - s * p.z * p.z, c * (p.x * d.x + p.y * d.y) - s * p.z * d.z,
                    c * (d.x * d.x + d.y * d.y) - s * d.z * d.z};
  }
  return {};
}

void AddHit(const Curve& curve, const Surface& surface, double t, bool touches, std::vector<CurveHit>& hits) {
  const Vec3 p = curve.Point(t);
  const Uv uv = surface.Nearest(p);
  // A bounded surface may end before the place that its tangent plane promised.
  if (Distance(p, surface.Point(uv)) < 2 * kLinear) hits.push_back({t, uv, p, touches});
}

// The parameters where a line, shifted so that its own origin is the place next to the surface, is at height 0.
std::vector<CurveHit> LineWithQuadric(const Line& line, const Interval& within, const Surface& surface,
                                      const Parabola& f) {
  std::vector<CurveHit> hits;
  const auto add = [&](double t, bool touches) {
    if (!within.Contains(t, kLinear)) return;
    const double clamped = within.Clamp(t);
    if (std::abs(surface.Height(line.Point(clamped))) < 2 * kLinear) AddHit(line, surface, clamped, touches, hits);
  };
  // Once more from close by: far away the rounding of the square counts.
  const auto addNear = [&](double t) {
    const auto there = OverQuadric(Line(line.Point(t), line.direction), surface);
    add(t - there->c0 / (2 * there->c1), false);
  };
  if (std::abs(f.c2) < kAngular) {
    if (std::abs(f.c1) >= kAngular) addNear(-f.c0 / (2 * f.c1));
    return hits;
  }
  const double middle = -f.c1 / f.c2;
  if (std::abs(surface.Height(line.Point(middle))) < kLinear) {
    add(middle, true);
    return hits;
  }
  // From the middle on, where no digits are lost.
  const Vec3 p = line.Point(middle);
  const auto centred = OverQuadric(Line(p, line.direction), surface);
  const double square = -centred->c0 / centred->c2;
  if (square < 0) return hits;
  // Of a line that runs nearly along the surface the middle lies far away, and one of the two places with it: that one
  // tells where the other is.
  const double far = middle + std::copysign(std::sqrt(square), middle), near = f.c0 / f.c2 / far;
  addNear(std::min(near, far));
  addNear(std::max(near, far));
  return hits;
}

std::vector<CurveHit> CircleWithPlane(const Circle& circle, const Interval& within, const Plane& plane) {
  const Vec3 normal = circle.frame.Turned(plane.frame.z);
  const double height = plane.Height(circle.frame.origin), slope = std::hypot(normal.x, normal.y);
  std::vector<CurveHit> hits;
  if (slope < kAngular) return hits;
  const double distance = -height / slope, top = Angle(normal.x, normal.y);
  const bool touches = std::abs(std::abs(distance) - circle.radius) * slope < kLinear;
  if (!touches && std::abs(distance) > circle.radius) return hits;
  const double half = touches ? (distance < 0 ? kPi : 0) : std::acos(distance / circle.radius);
  const Range turn{{0, kTurn}, true};
  const double margin = kLinear / circle.radius;
  const auto add = [&](double angle) {
    const double t = turn.Wrap(angle, within.low - margin);
    if (t > within.high + margin) return;
    AddHit(circle, plane, within.Clamp(t), touches, hits);
  };
  add(top - half);
  if (!touches) add(top + half);
  std::sort(hits.begin(), hits.end(), [](const CurveHit& a, const CurveHit& b) { return a.t < b.t; });
  return hits;
}

// Any curve with any surface, by the height over the surface: it never changes faster than the way along the curve,
// so a piece that is shorter than its ends are high holds nothing.
class HeightSearch {
 public:
  HeightSearch(const Curve& curve, const Interval& within, const Surface& surface)
      : curve_(curve), within_(within), surface_(surface), steps_(curve.Steps(within)), samples_{At(within.low)} {
    for (std::size_t i = 1; i < steps_.size(); ++i)
      ways_.push_back(ways_.back() + Way(curve, steps_[i - 1], steps_[i]));
    const std::size_t last = steps_.size() - 1;
    Go(0, last, At(steps_[last]));
  }

  std::vector<CurveHit> Run() {
    bool runsAlong = false;
    const std::size_t last = samples_.size() - 1;
    for (std::size_t i = 0; i <= last; ++i) {
      const std::size_t end = EndOfStretchOn(i);
      if (end > i && Way(curve_, samples_[i].t, samples_[end].t) > kLeastStretch) {
        AddHit(curve_, surface_, samples_[i].t, true, hits_);
        AddHit(curve_, surface_, samples_[end].t, true, hits_);
        runsAlong = true;
        i = end;
      } else if (samples_[i].On() && (i == 0 || i == last || samples_[i].Touches())) {
        Offer(samples_[i].t);
      }
      if (i == last || samples_[i + 1].isClear) continue;
      const auto slopeAt = [this](double t) {
        const Sample sample = At(t);
        return Slope{sample.height, sample.rate};
      };
      for (const double t : Zeros(slopeAt, {samples_[i].t, samples_[i + 1].t}, kLinear)) Offer(t);
    }
    // A stretch that runs along the surface has two ends, also where they meet.
    if (hits_.size() > 1 && !(runsAlong && hits_.front().touches) && AreOneAtJoint()) hits_.pop_back();
    return std::move(hits_);
  }

 private:
  static constexpr int kMostHalvings = 12;       // of a piece of which nothing is told
  static constexpr double kTouching = 1e-6;      // slope of a curve that only touches
  static constexpr double kLeastStretch = 1e-3;  // along the surface; what is shorter crosses it at a small angle

  struct Sample {
    double t, height, slope;  // the slope for a step of length 1
    double rate;              // for a step of the parameter
    bool isClear = false;     // nothing lies between the sample before and this one
    bool On() const { return std::abs(height) < kLinear; }
    bool Touches() const { return std::abs(slope) < kTouching; }
  };
  Sample At(double t) const {
    Vec3 d[2], gradient;
    curve_.Evaluate(t, 1, d);
    const double height = surface_.Height(d[0], &gradient), speed = Length(d[1]);
    const double rate = Dot(gradient, d[1]);
    return {t, height, speed > 0 ? rate / speed : 0, rate};
  }

  // Over a curve that runs close beside the surface no piece is short enough. But where the height is as smooth as its
  // samples let expect, the cubic through them tells that it keeps clear of 0, stays at it, or passes it once.
  enum class Told { Nothing, Clear, On, Passes };
  static Told Tell(const Sample& a, const Sample& middle, const Sample& b) {
    const double way = b.t - a.t;
    const double errorOfRate = std::abs(1.5 * (b.height - a.height) / way - (a.rate + b.rate) / 4 - middle.rate);
    const double error =
        std::abs((a.height + b.height) / 2 + way * (a.rate - b.rate) / 8 - middle.height) + way * errorOfRate;
    const double poles[] = {a.height, a.height + way * a.rate / 3, b.height - way * b.rate / 3, b.height};
    const auto [low, high] = std::minmax_element(std::begin(poles), std::end(poles));
    const double off = kLinear + 4 * error, on = kLinear - 4 * error;
    if (*low > off || *high < -off) return Told::Clear;
    if (*low > -on && *high < on) return Told::On;
    const auto [falls, rises] = std::minmax({a.rate, 3 * (poles[2] - poles[1]) / way, b.rate});
    const bool isOneWay = falls > 4 * errorOfRate || rises < -4 * errorOfRate;
    return isOneWay && a.height * b.height < 0 ? Told::Passes : Told::Nothing;
  }

  void Add(Sample at, bool isClear) {
    at.isClear = isClear;
    samples_.push_back(at);
  }
  // From the last sample at one step to that at another: of many steps far from the surface few need be looked at.
  void Go(std::size_t from, std::size_t to, const Sample& end) {
    const Sample start = samples_.back();
    if (to - from == 1) return Refine(start, end, 0);
    if (std::abs(start.height) + std::abs(end.height) > ways_[to] - ways_[from] + 2 * kLinear) return Add(end, true);
    const std::size_t middle = (from + to) / 2;
    Go(from, middle, At(steps_[middle]));
    Go(middle, to, end);
  }
  // That it passes once must hold for a piece and for its half: between few samples much may hide.
  void Refine(const Sample& a, const Sample& b, int halvings, bool mayPass = false) {
    const bool isFar = std::abs(a.height) + std::abs(b.height) > Way(curve_, a.t, b.t) + 2 * kLinear;
    if (halvings == kMostHalvings || isFar) return Add(b, isFar);
    const Sample middle = At((a.t + b.t) / 2);
    const Told told = Tell(a, middle, b);
    if (told == Told::Clear || told == Told::On || (told == Told::Passes && mayPass))
      return Add(middle, told == Told::Clear), Add(b, told == Told::Clear);
    Refine(a, middle, halvings + 1, told == Told::Passes);
    Refine(middle, b, halvings + 1, told == Told::Passes);
  }

  // The last sample up to which the curve runs in the surface.
  std::size_t EndOfStretchOn(std::size_t first) const {
    std::size_t end = first;
    while (end + 1 < samples_.size() && samples_[end].On() && samples_[end + 1].On() &&
           At((samples_[end].t + samples_[end + 1].t) / 2).On())
      ++end;
    return end;
  }

  bool IsOnePlace(double a, double b) const { return Way(curve_, a, b) < 4 * kLinear || At((a + b) / 2).On(); }

  // Where the curve only touches, or ends just beside a crossing, one place may show as several.
  void Offer(double t) {
    const bool touches = At(t).Touches();
    if (!hits_.empty()) {
      const double before = hits_.back().t;
      const bool mayRepeat = touches || hits_.back().touches || before == within_.low || t == within_.high;
      if (mayRepeat ? IsOnePlace(before, t) : Way(curve_, before, t) < 4 * kLinear) return;
    }
    AddHit(curve_, surface_, t, touches, hits_);
  }

  // The joint of a closed curve.
  bool AreOneAtJoint() const {
    return At(within_.low).On() && IsOnePlace(within_.low, hits_.front().t) &&
           IsOnePlace(hits_.back().t, within_.high) && SamePoint(curve_.Point(within_.low), curve_.Point(within_.high));
  }

  const Curve& curve_;
  const Interval within_;
  const Surface& surface_;
  const std::vector<double> steps_;
  std::vector<double> ways_{0};  // along the curve up to each, or a little more
  std::vector<Sample> samples_;
  std::vector<CurveHit> hits_;
};

}  // namespace

std::vector<CurveHit> IntersectCurve(const Curve& curve, const Interval& within, const Surface& surface) {
  workDone += kWorkOfAQuestion;
  const Interval finite = StretchIn(curve, within, [&] {
    const Domain domain = surface.Parameters();
    const bool ends = std::isfinite(domain.u.Length()) && std::isfinite(domain.v.Length());
    return ends ? surface.Bounds({domain.u, domain.v}) : kEverywhere;
  });
  if (LiesOn(curve, finite, surface)) {
    std::vector<CurveHit> ends;
    AddHit(curve, surface, finite.low, true, ends);
    AddHit(curve, surface, finite.high, true, ends);
    return ends;
  }
  if (const auto* line = As<Line>(curve)) {
    if (const auto* plane = As<Plane>(surface)) {
      const double height = plane->Height(line->position), slope = Dot(plane->frame.z, line->direction);
      std::vector<CurveHit> hits;
      if (std::abs(slope) > kAngular && within.Contains(-height / slope, kLinear)) {
        AddHit(curve, surface, within.Clamp(-height / slope), false, hits);
      }
      return hits;
    }
    if (const auto f = OverQuadric(*line, surface)) return LineWithQuadric(*line, within, surface, *f);
  }
  if (const auto* circle = As<Circle>(curve)) {
    if (const auto* plane = As<Plane>(surface)) return CircleWithPlane(*circle, within, *plane);
  }
  return HeightSearch(curve, finite, surface).Run();
}

namespace {

// A line or circle in the coordinates of a plane in which it lies.
std::optional<Flat> InPlane(const Curve& curve, const Frame& plane) {
  const auto inPlane = [&](const Vec3& p) { return std::abs(Dot(p - plane.origin, plane.z)) < kLinear; };
  if (const auto* line = As<Line>(curve)) {
    if (!inPlane(line->position) || std::abs(Dot(line->direction, plane.z)) > kAngular) return {};
    const Vec3 p = plane.Local(line->position), d = plane.Turned(line->direction);
    return Flat{p.x, p.y, d.x, d.y};
  }
  const auto* circle = As<Circle>(curve);
  if (!circle || !inPlane(circle->frame.origin) || !Parallel(circle->frame.z, plane.z)) return {};
  const Vec3 p = plane.Local(circle->frame.origin);
  return Flat{p.x, p.y, 0, 0, circle->radius};
}

struct CurvePair {
  const Curve& a;
  const Interval ia;
  const Curve& b;
  const Interval ib;
  std::vector<CurvesHit> hits;

  // A place near both curves becomes a hit when it lies on them.
  void Add(const Vec3& p, bool overlaps = false) {
    const double ta = a.Nearest(p, ia), tb = b.Nearest(p, ib);
    const Vec3 pa = a.Point(ta), pb = b.Point(tb);
    if (!SamePoint(pa, pb)) return;
    const auto onOther = [&](const Vec3& q) { return SamePoint(q, b.Point(b.Nearest(q, ib))); };
    for (CurvesHit& hit : hits) {
      if (Distance(hit.point, pa) < 4 * kLinear) return;
      // Where the curves touch, rounding shows one place as several: the closest stands for them.
      if (overlaps || hit.overlaps || !onOther(a.Point((hit.ta + ta) / 2))) continue;
      if (Distance(pa, pb) < Distance(a.Point(hit.ta), b.Point(hit.tb))) hit = {ta, tb, pa};
      return;
    }
    hits.push_back({ta, tb, pa, overlaps});
  }

  // Two curves that share a stretch share its ends, and each of these is an end of one of them.
  bool AddOverlap() {
    std::vector<double> shared;
    const auto offer = [&](const Curve& from, double t) {
      const Vec3 p = from.Point(t);
      const double ta = a.Nearest(p, ia);
      if (SamePoint(p, a.Point(ta)) && SamePoint(p, b.Point(b.Nearest(p, ib)))) shared.push_back(ta);
    };
    for (double t : {ia.low, ia.high}) offer(a, t);
    for (double t : {ib.low, ib.high}) offer(b, t);
    std::sort(shared.begin(), shared.end());
    bool found = false;
    for (size_t i = 1; i < shared.size(); ++i) {
      const Interval stretch{shared[i - 1], shared[i]};
      if (Way(a, stretch.low, stretch.high) < 8 * kLinear) continue;
      const auto common = [&](double share) {
        const Vec3 p = a.Point(stretch.At(share));
        return SamePoint(p, b.Point(b.Nearest(p, ib)));
      };
      if (!common(0.5) || !common(0.21) || !common(0.83)) continue;
      Add(a.Point(stretch.low), true);
      Add(a.Point(stretch.high), true);
      found = true;
    }
    for (double t : shared) Add(a.Point(t));
    return found;
  }

  // A stretch with a ball round it.
  struct Piece {
    Interval stretch;
    Vec3 middle;
    double reach = 0;
  };
  static Piece PieceOf(const Curve& curve, const Interval& stretch) {
    return {stretch, curve.Point(stretch.Middle()), Way(curve, stretch.low, stretch.high) / 2};
  }
  static std::vector<Piece> PiecesOf(const Curve& curve, const Interval& within) {
    const std::vector<double> steps = curve.Steps(within);
    std::vector<Piece> pieces;
    for (size_t i = 1; i < steps.size(); ++i) pieces.push_back(PieceOf(curve, {steps[i - 1], steps[i]}));
    return pieces;
  }

  // An intersection curve is dear to evaluate, and its chart runs close enough to tell where to look.
  static const Curve& RoughOf(const Curve& curve) {
    const auto* met = As<IntersectionCurve>(curve);
    return met ? *met->chart : curve;
  }

  void Search() {
    const std::vector<Piece> ofA = PiecesOf(RoughOf(a), ia), ofB = PiecesOf(RoughOf(b), ib);
    for (const Piece& pa : ofA) {
      for (const Piece& pb : ofB) Halve(pa, pb, 0);
    }
  }

  // Halves both while their pieces may meet.
  void Halve(const Piece& pa, const Piece& pb, int depth) {
    if (Distance(pa.middle, pb.middle) > pa.reach + pb.reach + kLinear) return;
    const bool straight = Straight(RoughOf(a), pa.stretch) && Straight(RoughOf(b), pb.stretch);
    if (depth == 8 || (straight && depth > 0)) {
      Run(pa.stretch.Middle(), pb.stretch.Middle());
      return;
    }
    const bool halveA = pa.reach > pb.reach;
    const Curve& curve = RoughOf(halveA ? a : b);
    const Interval& whole = halveA ? pa.stretch : pb.stretch;
    for (const Interval& half : {Interval{whole.low, whole.Middle()}, Interval{whole.Middle(), whole.high}}) {
      const Piece piece = PieceOf(curve, half);
      halveA ? Halve(piece, pb, depth + 1) : Halve(pa, piece, depth + 1);
    }
  }

  void Run(double ta, double tb) {
    const Curve &roughA = RoughOf(a), &roughB = RoughOf(b);
    if (&roughA != &a || &roughB != &b) Approach(roughA, roughB, 1e-6, ta, tb);
    if (Approach(a, b, 1e-15, ta, tb)) Add(a.Point(ta));
  }

  // To where two curves are nearest to each other. False when they are clearly apart there.
  bool Approach(const Curve& first, const Curve& second, double precision, double& ta, double& tb) const {
    constexpr int kMostSteps = 60;  // where they touch, each leaves up to two thirds of the way
    for (int i = 0; i < kMostSteps; ++i) {
      Vec3 da[3], db[3];
      first.Evaluate(ta, 2, da);
      second.Evaluate(tb, 2, db);
      const Vec3 gap = da[0] - db[0];
      const double fa = Dot(gap, da[1]), fb = -Dot(gap, db[1]);
      const double across = 1e-6 * Length(gap);
      if (Length(gap) > 4 * kLinear && std::abs(fa) < across * Length(da[1]) && std::abs(fb) < across * Length(db[1]))
        return false;
      // Far apart the bends may lead away: then only the slopes count.
      double aa = Dot(da[1], da[1]) + Dot(gap, da[2]), bb = Dot(db[1], db[1]) - Dot(gap, db[2]);
      const double ab = -Dot(da[1], db[1]);
      if (!(aa > 0 && bb > 0 && aa * bb > ab * ab)) aa = Dot(da[1], da[1]), bb = Dot(db[1], db[1]);
      const double determinant = aa * bb - ab * ab;
      if (!(determinant > 1e-14 * aa * bb)) break;
      const double nextA = ia.Clamp(ta + (fb * ab - fa * bb) / determinant);
      const double nextB = ib.Clamp(tb + (fa * ab - fb * aa) / determinant);
      const double step = std::abs(nextA - ta) + std::abs(nextB - tb);
      ta = nextA;
      tb = nextB;
      if (step < precision * (1 + std::abs(ta) + std::abs(tb))) break;
    }
    return true;
  }

  // Lines and circles in one plane. False for others.
  bool MeetFlat() {
    const auto* line = As<Line>(a);
    const auto* other = As<Line>(b);
    Frame plane;
    if (line && other) {
      const Vec3 normal = Cross(line->direction, other->direction);
      if (Length(normal) < kAngular) return true;
      plane = Frame(line->position, normal);
    } else if (const auto* circle = As<Circle>(line ? b : a)) {
      plane = circle->frame;
    }
    const auto flatA = InPlane(a, plane), flatB = InPlane(b, plane);
    if (flatA && flatB) {
      for (const FlatHit& hit : Meet(*flatA, *flatB)) Add(plane.At(hit.x, hit.y));
    }
    return (line && other) || (flatA && flatB);
  }

  // A flat curve can only be met in its plane. False when the other one lies in that plane too.
  bool SearchPlane(const Curve& flat, const Curve& other) {
    Frame plane;
    if (const auto* circle = As<Circle>(flat)) {
      plane = circle->frame;
    } else if (const auto* ellipse = As<Ellipse>(flat)) {
      plane = ellipse->frame;
    } else {
      return false;
    }
    const bool isFirst = &flat == &a;
    const Interval& within = isFirst ? ib : ia;
    if (LiesOn(other, within, Plane(plane))) return false;
    for (const CurveHit& hit : IntersectCurve(other, within, Plane(plane))) {
      const double there = flat.Nearest(hit.point, isFirst ? ia : ib);
      isFirst ? Run(there, hit.t) : Run(hit.t, there);
    }
    return true;
  }

  static bool Straight(const Curve& curve, const Interval& piece) {
    return Dot(curve.Tangent(piece.low), curve.Tangent(piece.high)) > 0.98;
  }
};

}  // namespace

namespace {

// Where one curve can meet another.
Box RoomOf(const Curve& curve, const Interval& within, const Curve& other) {
  if (std::isfinite(within.Length())) return curve.Bounds(within);
  const auto *line = As<Line>(curve), *second = As<Line>(other);
  if (!line || !second) return kEverywhere;
  // The place of one line that is next to the other.
  const Vec3 gap = second->position - line->position;
  const double cosine = Dot(line->direction, second->direction), square = 1 - cosine * cosine;
  const double across = Dot(gap, line->direction) - cosine * Dot(gap, second->direction);
  const double t = square > kAngular ? across / square : Dot(gap, line->direction);
  return Box::Around(line->Point(t), kReach);
}

}  // namespace

std::vector<CurvesHit> IntersectCurves(const Curve& a, const Interval& ia, const Curve& b, const Interval& ib) {
  workDone += kWorkOfAQuestion;
  const Interval ofA = StretchIn(a, ia, [&] { return RoomOf(b, ib, a); });
  const Interval ofB = StretchIn(b, ib, [&] { return RoomOf(a, ia, b); });
  CurvePair pair{a, ofA, b, ofB, {}};
  // Curves that share a stretch are taken to share nothing else.
  if (!pair.AddOverlap() && !pair.MeetFlat() && !pair.SearchPlane(a, b) && !pair.SearchPlane(b, a)) pair.Search();
  std::sort(pair.hits.begin(), pair.hits.end(), [](const CurvesHit& x, const CurvesHit& y) { return x.ta < y.ta; });
  return pair.hits;
}

std::optional<Vec3> TriplePoint(const Surface& a, const Surface& b, const Surface& c, const Vec3& near) {
  Vec3 p = near;
  double first = 0;
  for (int i = 0; i < 50; ++i) {
    Vec3 normals[3], step;
    const Vec3 heights{a.Height(p, &normals[0]), b.Height(p, &normals[1]), c.Height(p, &normals[2])};
    const double sine = std::min({Length(Cross(normals[0], normals[1])), Length(Cross(normals[1], normals[2])),
                                  Length(Cross(normals[2], normals[0]))});
    if (sine < 1e-6 || !Solve(normals, -heights, step)) return {};
    p += step;
    // A sound start is never much farther from the answer than its first step.
    if (i == 0) first = Length(step);
    if (Distance(p, near) > 4 * first + kLinear) return {};
    if (Length(step) <= 1e-14 * (1 + Length(p))) return p;
    if (i > 20 && Length(step) < 1e-3 * kLinear) return p;
  }
  return {};
}

}  // namespace kernel
