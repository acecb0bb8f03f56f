#include "kernel/topology/Measure.h"

#include <bit>

#include "kernel/geometry/Search.h"
#include "kernel/topology/FlatArea.h"
#include "kernel/topology/Inside.h"

namespace kernel {
namespace {

template <int N>
struct GaussRule {
  std::array<double, N> at, weight;  // on [0, 1]
  std::array<double, N> tail;        // weights for what a function has of the two highest degrees that can be told
  GaussRule() {
    for (int i = 0; i < N; ++i) {
      double x = std::cos(kPi * (i + 0.75) / (N + 0.5)), slope = 1, before = 1;
      for (int step = 0; step < 100; ++step) {
        double value = x;
        before = 1;
        for (int k = 2; k <= N; ++k) {
          const double next = ((2 * k - 1) * x * value - (k - 1) * before) / k;
          before = value, value = next;
        }
        slope = N * (x * value - before) / (x * x - 1);
        const double change = value / slope;
        x -= change;
        if (std::abs(change) < 1e-16) break;
      }
      at[i] = (1 - x) / 2;
      weight[i] = 1 / ((1 - x * x) * slope * slope);
      tail[i] = (2 * N - 1) * before * weight[i] * (1 + (2 * N - 3) * x / (N - 1));
    }
  }
};
template <int N>
const GaussRule<N>& Gauss() {
  static const GaussRule<N> rule;
  return rule;
}
const GaussRule<8>& AlongRule() { return Gauss<8>(); }

// Between the lines of its steps a free-form surface is smooth. Others have none.
struct Lines {
  std::vector<double> u, v;

  explicit Lines(const Surface& surface) {
    const Domain domain = surface.Parameters();
    if (surface.Class() >= BX_CLASS_bsurf) surface.Steps({domain.u.Finite(), domain.v.Finite()}, u, v);
  }
};

constexpr double kRough = 100 * kLinear;  // enough to tell turns and sides

// Stretches of an arc over which it runs smoothly and turns little.
std::vector<Interval> StretchesOf(const Arc& arc, double precision = 0) {
  std::vector<double> ends = {arc.within.low};
  for (double t : arc.curve->Breaks(Curve::kMaxOrder - 1))
    if (t > arc.within.low && t < arc.within.high) ends.push_back(t);
  ends.push_back(arc.within.high);

  const Range range = arc.curve->Parameters();
  // Where surfaces nearly touch, the curve in which they meet turns sharply. It takes an area to notice.
  const int pieces = arc.curve->Class() == BX_CLASS_icurve && precision < kRough ? 32 : 8;
  const bool isEven = arc.curve->Class() == BX_CLASS_line || !std::isfinite(range.Length());
  const double longest = isEven ? kEndless : range.Length() / pieces;
  std::vector<Interval> stretches;
  for (std::size_t i = 1; i < ends.size(); ++i) {
    const Interval whole{ends[i - 1], ends[i]};
    const int count = std::isfinite(longest) ? std::max(1, int(std::ceil(whole.Length() / longest - kAngular))) : 1;
    for (int k = 0; k < count; ++k) stretches.push_back({whole.At(double(k) / count), whole.At(double(k + 1) / count)});
  }
  return stretches;
}

// A stretch of an arc on a surface: the Gauss points, in the arc's direction, and what the way from its start to its
// end is more than the sum of their rates. Periodic parameters run on without jumps.
struct Walked {
  Walked(const Surface& surface, const Arc& arc, const Interval& stretch, const Uv& guess) : stretch(stretch) {
    const Domain domain = surface.Parameters();
    const auto& rule = AlongRule();
    const auto follow = [&](const Vec3& p, const Uv& from) {
      const Uv at = surface.Nearest(p, &from);
      return Uv{domain.u.WrapNear(at.u, from.u), domain.v.WrapNear(at.v, from.v)};
    };
    const auto pointAt = [&](double share) { return arc.curve->Point(stretch.At(arc.forward ? share : 1 - share)); };
    Uv sum = start = follow(pointAt(0), guess), at = start, speed;
    for (int i = 0; i < 8; ++i) {
      Vec3 d[2];
      arc.curve->Evaluate(stretch.At(arc.forward ? rule.at[i] : 1 - rule.at[i]), 1, d);
      places[i] = at = follow(d[0], at);
      Jet jet;
      surface.Evaluate(at, 1, jet);
      rates[i] = RateOf(jet, arc.forward ? d[1] : -d[1]);
      const double weight = rule.weight[i] * stretch.Length();
      sum.u += rates[i].u * weight, sum.v += rates[i].v * weight;
      speed = {std::max(speed.u, Length(jet.u)), std::max(speed.v, Length(jet.v))};
    }
    end = follow(pointAt(1), at);
    // Where surfaces nearly touch, the rates of their curve tell nothing, and its places may jump.
    const Uv rest{end.u - sum.u, end.v - sum.v};
    for (Uv& rate : rates) rate.u += rest.u / stretch.Length(), rate.v += rest.v / stretch.Length();
    if (stretch.Length() > kAngular * arc.within.Length())
      missed = std::max(std::abs(rest.u) * (domain.u.periodic ? 1 : speed.u),
                        std::abs(rest.v) * (domain.v.periodic ? 1 : speed.v));
  }

  Interval stretch;
  Uv start, end;
  std::array<Uv, 8> places, rates;
  double missed = 0;
};

// Where a stretch comes over the middle one of the lines that it meets; none when it meets none.
std::optional<double> MeetingWith(const Lines& lines, const Surface& surface, const Arc& arc, const Walked& way) {
  const Domain domain = surface.Parameters();
  const auto meeting = [&](const std::vector<double>& steps, const Range& range,
                           double Uv::*which) -> std::optional<double> {
    const double from = way.start.*which, to = way.end.*which, margin = 1e-6 * std::abs(to - from);
    if (steps.empty() || margin < kAngular * range.Finite().Length()) return std::nullopt;
    const std::vector<double> met =
        StepsWithin(steps, range, {std::min(from, to) + margin, std::max(from, to) - margin});
    if (met.size() < 3) return std::nullopt;
    const double line = met[met.size() / 2];
    const auto beyond = [&](double t) {
      Vec3 d[2];
      arc.curve->Evaluate(t, 1, d);
      const Uv foot = surface.Nearest(d[0], &way.places[4]);
      Jet jet;
      surface.Evaluate(foot, 1, jet);
      return Slope{range.WrapNear(foot.*which, line) - line, RateOf(jet, d[1]).*which};
    };
    return ZeroBetween(beyond, way.stretch.low, way.stretch.high, (from < to) == arc.forward);
  };
  const std::optional<double> inU = meeting(lines.u, domain.u, &Uv::u);
  return inU ? inU : meeting(lines.v, domain.v, &Uv::v);
}

// How well the ends of an arc tell the way between them. Where surfaces only touch, their curve is known no better than
// the precision.
double PrecisionOf(const Arc& arc, double wanted) {
  const auto* curve = As<IntersectionCurve>(arc.curve);
  if (!curve) return wanted;
  const Vec3 p = arc.curve->Point(arc.within.Middle());
  Vec3 normals[2];
  curve->a->Height(p, &normals[0]), curve->b->Height(p, &normals[1]);
  return std::max(wanted, Length(Cross(normals[0], normals[1])) < 1e-6 ? kLinear : kLinear / 10);
}

// Calls visit(arc, walked) for each stretch of a loop, in its direction. Where a curve turns sharply, or runs beside a
// pole, they are shorter.
template <class Visit>
void WalkLoop(const Surface& surface, const std::vector<Arc>& loop, double precision, const Visit& visit) {
  constexpr std::size_t kMost = 300;  // stretches: a curve may be known no better than that
  const auto isBetter = [](const Walked& a, const Walked& b) { return a.missed < b.missed; };
  Uv last = loop.empty() ? Uv{} : surface.Nearest(loop.front().Start());
  for (const Arc& arc : loop) {
    std::vector<Interval> stretches = StretchesOf(arc, precision);
    if (!arc.forward) std::reverse(stretches.begin(), stretches.end());
    std::vector<Walked> way;
    for (const Interval& stretch : stretches) last = way.emplace_back(surface, arc, stretch, last).end;
    const double wanted = PrecisionOf(arc, precision);
    if (std::max_element(way.begin(), way.end(), isBetter)->missed > wanted) {
      std::make_heap(way.begin(), way.end(), isBetter);
      while (way.front().missed > wanted && way.size() < kMost) {
        std::pop_heap(way.begin(), way.end(), isBetter);
        const Walked whole = way.back();
        Interval first{whole.stretch.low, whole.stretch.Middle()}, second{first.high, whole.stretch.high};
        if (!arc.forward) std::swap(first, second);
        way.back() = Walked(surface, arc, first, whole.start);
        const Uv middle = way.back().end;
        std::push_heap(way.begin(), way.end(), isBetter);
        way.emplace_back(surface, arc, second, middle);
        std::push_heap(way.begin(), way.end(), isBetter);
      }
      std::sort(way.begin(), way.end(), [&](const Walked& a, const Walked& b) {
        return arc.forward ? a.stretch.low < b.stretch.low : a.stretch.low > b.stretch.low;
      });
    }
    for (const Walked& part : way) visit(arc, part);
  }
}

// Edges that hang in a face without parting it are run along both ways.
bool RunsBackOnItself(const std::vector<Arc>& loop) {
  if (loop.size() % 2 != 0) return false;
  std::vector<int> edges;
  for (const Arc& arc : loop) edges.push_back(arc.edge);
  std::sort(edges.begin(), edges.end());
  for (std::size_t i = 0; i < edges.size(); i += 2)
    if (edges[i] == 0 || edges[i] != edges[i + 1]) return false;
  return true;
}

// And encloses nothing. A loop along both seams of a ring runs along each twice, too, but round all of the ring.
bool EnclosesNothing(const std::vector<Arc>& loop) {
  std::vector<int> ahead;
  for (const Arc& arc : loop) {
    const bool isWayBack = arc.edge != 0 && !ahead.empty() && ahead.back() == arc.edge;
    isWayBack ? ahead.pop_back() : ahead.push_back(arc.edge);
  }
  return ahead.empty();
}

std::vector<Arc> ArcsOf(const Patch& patch) {
  std::vector<Arc> arcs;
  for (const std::vector<Arc>& loop : patch.loops) arcs.insert(arcs.end(), loop.begin(), loop.end());
  return arcs;
}

// Both poles of a sphere, the ends of a spun profile on its axis.
bool HasPoleAt(const Surface& surface, bool alongU, double end) {
  const Domain domain = surface.Parameters();
  if (!std::isfinite(end) || !(alongU ? domain.v : domain.u).periodic) return false;
  Jet jet;
  surface.Evaluate(alongU ? Uv{end, domain.v.low} : Uv{domain.u.low, end}, 1, jet);
  return Length(alongU ? jet.v : jet.u) < kLinear;
}

// The pole that a loop runs through, as a height across the turns; none when it does not.
std::optional<double> PoleOn(const Surface& surface, bool alongU, const std::vector<Arc>& loop) {
  const Domain domain = surface.Parameters();
  const Range range = alongU ? domain.u : domain.v;
  for (const double end : {range.low, range.high}) {
    if (!HasPoleAt(surface, alongU, end)) continue;
    const Vec3 pole = surface.Point(alongU ? Uv{end, domain.v.low} : Uv{domain.u.low, end});
    for (const Arc& arc : loop)
      if (Distance(arc.Start(), pole) < 2 * kLinear) return end;
  }
  return std::nullopt;
}

// How far an arc leads round the tube of a torus; 0 when it is no piece of a section.
double TurnRoundTube(const Torus& torus, const Arc& arc, const Circle& circle) {
  const Vec3 centre = torus.frame.Local(circle.frame.origin);
  const Vec3 axis = Cross(Unit(circle.frame.origin - torus.frame.origin), torus.frame.z);
  const bool isSection = std::abs(centre.z) < kLinear && torus.major > torus.minor + kLinear &&
                         std::abs(std::hypot(centre.x, centre.y) - torus.major) < kLinear &&
                         Parallel(circle.frame.z, axis);
  const double way = (Dot(circle.frame.z, axis) > 0) == arc.forward ? 1 : -1;
  return isSection ? way * arc.within.Length() : 0;
}

// In closed form: of a whole circle about the axis of a round surface, on a cylinder of any loop of such circles and
// lines, and on a torus of such circles and pieces of its sections. None of anything else.
std::optional<Sweep> SweepOfLevels(const Surface& surface, bool forward, const std::vector<Arc>& loop) {
  const auto frameOf = [&]() -> const Frame* {
    if (const auto* cylinder = As<Cylinder>(surface)) return &cylinder->frame;
    if (const auto* cone = As<Cone>(surface)) return &cone->frame;
    if (const auto* sphere = As<Sphere>(surface)) return &sphere->frame;
    if (const auto* torus = As<Torus>(surface)) return &torus->frame;
    return nullptr;
  };
  const Frame* const frame = frameOf();
  const bool isCylinder = As<Cylinder>(surface);
  const auto* const torus = As<Torus>(surface);
  if (!frame || (loop.size() != 1 && !isCylinder && !torus)) return std::nullopt;
  double turned = 0, underV = 0, roundTube = 0;
  const double start = surface.Nearest(loop.front().Start()).v;
  for (const Arc& arc : loop) {
    if (isCylinder && arc.curve->Class() == BX_CLASS_line) continue;
    const auto* const circle = As<Circle>(arc.curve);
    if (!circle) return std::nullopt;
    if (const double turn = torus ? TurnRoundTube(*torus, arc, *circle) : 0) {
      roundTube += turn;
      continue;
    }
    if (!Parallel(circle->frame.z, frame->z)) return std::nullopt;
    const Vec3 centre = frame->Local(circle->frame.origin);
    if (std::hypot(centre.x, centre.y) > kLinear) return std::nullopt;
    const double way = (Dot(circle->frame.z, frame->z) > 0) == (arc.forward == forward) ? 1 : -1;
    turned += way * arc.within.Length();
    underV -= way * arc.within.Length() * (isCylinder ? surface.Nearest(arc.Start()).v : start + roundTube);
  }
  const double turns = std::round(turned / kTurn);
  if (std::abs(turned - turns * kTurn) > kAngular || std::abs(roundTube) > kAngular) return std::nullopt;
  return Sweep{turns, 0, underV};
}

}  // namespace

Sweep SweepOn(const Surface& surface, bool forward, const std::vector<Arc>& loop) {
  if (EnclosesNothing(loop)) return {};
  if (const std::optional<Moments> flat = FlatAreaOf(surface, forward, {&loop, 1}, {})) return {0, 0, flat->amount};
  if (const std::optional<Sweep> ring = SweepOfLevels(surface, forward, loop)) return *ring;
  const Domain domain = surface.Parameters();
  Sweep sweep;
  double underV = 0, besideU = 0;  // equal for a loop that does not wind
  WalkLoop(surface, loop, kRough, [&](const Arc&, const Walked& way) {
    for (int i = 0; i < 8; ++i) {
      const Uv at = way.places[i], rate = way.rates[i];
      const double weight = AlongRule().weight[i] * way.stretch.Length();
      sweep.uTurns += rate.u * weight;
      sweep.vTurns += rate.v * weight;
      underV -= at.v * rate.u * weight;
      besideU += at.u * rate.v * weight;
    }
  });
  // At a pole the way from one angle to the next has no length, but it closes the loop.
  const auto isOpen = [](double turned, const Range& range) {
    return range.periodic && std::abs(std::remainder(turned, range.Length())) > 1e-3 * range.Length();
  };
  if (isOpen(sweep.uTurns, domain.u)) {
    if (const auto pole = PoleOn(surface, false, loop)) underV += *pole * sweep.uTurns, sweep.uTurns = 0;
  }
  if (isOpen(sweep.vTurns, domain.v)) {
    if (const auto pole = PoleOn(surface, true, loop)) underV = besideU - *pole * sweep.vTurns, sweep.vTurns = 0;
  }
  const double sense = forward ? 1 : -1;
  sweep.uTurns = domain.u.periodic ? sense * std::round(sweep.uTurns / domain.u.Length()) : 0;
  sweep.vTurns = domain.v.periodic ? sense * std::round(sweep.vTurns / domain.v.Length()) : 0;
  sweep.area = sense * (sweep.uTurns == 0 && sweep.vTurns != 0 ? besideU : underV);
  return sweep;
}

namespace {

// A parameter direction in which the surface closes: round, or from pole to pole.
bool ClosesAlong(const Surface& surface, bool alongU) {
  const Domain domain = surface.Parameters();
  const Range range = alongU ? domain.u : domain.v;
  return range.periodic || (HasPoleAt(surface, alongU, range.low) && HasPoleAt(surface, alongU, range.high));
}

// Where a boundary runs near the poles of a sphere its parameters jump there: the same sphere is taken with the
// poles as far from the boundary as can be.
SurfacePtr SteadySphere(const Patch& patch) {
  const Sphere* sphere = As<Sphere>(patch.surface);
  if (!sphere) return nullptr;
  const auto roomRound = [&](const Vec3& axis) {
    double room = kEndless;
    for (const auto& loop : patch.loops)
      for (const Arc& arc : loop)
        for (const double side : {-1.0, 1.0}) {
          const Vec3 pole = sphere->frame.origin + side * sphere->radius * axis;
          room = std::min(room, Distance(pole, arc.curve->Point(arc.curve->Nearest(pole, arc.within))));
        }
    return room;
  };
  double best = roomRound(sphere->frame.z);
  if (best > sphere->radius / 8) return nullptr;
  Vec3 axis = sphere->frame.z;
  for (const Vec3& d : {Vec3{1, 0, 0}, Vec3{0, 1, 0}, Vec3{1, 1, 0}, Vec3{1, -1, 0}, Vec3{1, 0, 1}, Vec3{1, 0, -1},
                        Vec3{0, 1, 1}, Vec3{0, 1, -1}, Vec3{1, 1, 1}, Vec3{1, 1, -1}, Vec3{1, -1, 1}, Vec3{-1, 1, 1},
                        Vec3{3, 2, 1}, Vec3{-1, 3, 2}, Vec3{2, -1, 3}}) {
    const Vec3 candidate = Unit(sphere->frame.At(d) - sphere->frame.origin);
    const double room = roomRound(candidate);
    if (room > best) best = room, axis = candidate;
  }
  return MakeSphere(Frame(sphere->frame.origin, axis), sphere->radius);
}

}  // namespace

Steady::Steady(const Patch& patch) : sphere(SteadySphere(patch)), surface(sphere ? *sphere : *patch.surface) {}

namespace {

// Integral of a density over a face: across from a fixed height, then along the boundary. Loops that wind cancel
// by themselves; a pole within the face adds its full turn.
template <class Density>
class Integral {
 public:
  Integral(const Patch& patch, const Density& density)
      : patch_(patch),
        density_(density),
        steady_(patch),
        surface_(steady_.surface),
        lines_(surface_),
        isTube_(surface_.Class() == BX_CLASS_blendsf) {
    ChooseWay();
    sense_ = (patch.forward ? 1 : -1) * (roundU_ ? -1 : 1);
  }

  Moments Run() {
    for (const auto& loop : patch_.loops)
      WalkLoop(surface_, loop, kLinear / 100, [this](const Arc& arc, const Walked& way) {
        Add(arc, way, 2 + std::bit_width(lines_.u.size()) + std::bit_width(lines_.v.size()));
      });
    Moments sum = SumOfParts();
    if (hasRest_ && std::isfinite(across_.high) && std::isfinite(along_.Length())) sum += Rest();
    return sum;
  }

 private:
  static constexpr double kSmallTail = 1e-9;  // of the whole

  // Columns run across, from one height to the boundary.
  void ChooseWay() {
    const Domain domain = surface_.Parameters();
    double uTurns = 0, vTurns = 0, enclosed = 0;
    bool windsInU = false, windsInV = false;
    for (const auto& loop : patch_.loops) {
      const Sweep sweep = SweepOn(surface_, patch_.forward, loop);
      uTurns += sweep.uTurns, vTurns += sweep.vTurns, enclosed += sweep.area;
      windsInU = windsInU || sweep.uTurns != 0, windsInV = windsInV || sweep.vTurns != 0;
    }
    // The sections of a tube are dear to find, and each is a circle.
    isTube_ = isTube_ && !windsInU;
    roundU_ = !windsInV && !isTube_ && (domain.u.periodic || !domain.v.periodic);
    across_ = roundU_ ? domain.v : domain.u, along_ = roundU_ ? domain.u : domain.v;
    if (!isTube_) linesAcross_ = roundU_ ? lines_.v : lines_.u;

    const double turns = roundU_ ? -uTurns : vTurns;
    const bool isAllButLoops = turns == 0 && enclosed < kAngular && Closes(surface_);
    hasRest_ = turns < 0 || isAllButLoops;
    const bool isFree = !std::isfinite(across_.low) || (turns == 0 && !isAllButLoops);
    height_ = HeightToBegin(isFree);
  }

  // A pole that the face reaches, as the tip of a cone, where the boundary has a gap; else beside the face, for
  // accuracy, if any height will do.
  double HeightToBegin(bool isFree) const {
    std::optional<double> beside;
    for (const auto& loop : patch_.loops) {
      if (loop.empty()) continue;
      if (const std::optional<double> pole = PoleOn(surface_, !roundU_, loop)) return *pole;
      if (!beside) beside = AcrossOf(surface_.Nearest(loop.front().Start()));
    }
    return isFree ? beside.value_or(0) : across_.low;
  }

  double AcrossOf(const Uv& at) const { return roundU_ ? at.v : at.u; }
  double AlongOf(const Uv& at) const { return roundU_ ? at.u : at.v; }

  static Moments Scaled(Moments m, double by) {
    m.amount *= by, m.first *= by;
    for (double* second : {&m.xx, &m.yy, &m.zz, &m.xy, &m.yz, &m.zx}) *second *= by;
    return m;
  }

  // What lies across up to a place, at one place along.
  Moments Column(double to, double s) const {
    Moments sum;
    const auto add = [&](double low, double high, const auto& rule) {
      for (std::size_t i = 0; i < rule.at.size(); ++i) {
        const double h = low + (high - low) * rule.at[i];
        Jet jet;
        surface_.Evaluate(roundU_ ? Uv{s, h} : Uv{h, s}, 1, jet);
        sum += density_(jet, rule.weight[i] * (high - low));
      }
    };
    std::vector<double> ends{height_, to};
    if (!linesAcross_.empty())
      ends = StepsWithin(linesAcross_, across_, {std::min(height_, to), std::max(height_, to)});
    if (to < height_) std::reverse(ends.begin(), ends.end());
    if (ends.size() == 2) add(height_, to, Gauss<12>());
    for (std::size_t i = 1; ends.size() > 2 && i < ends.size(); ++i) add(ends[i - 1], ends[i], Gauss<6>());
    return sum;
  }

  // The columns along a piece of the boundary.
  struct Part {
    const Arc* arc;
    Walked way;
    Moments sum;
    int partings = 0;  // at most: each time half of the lines that it meets are left
    double tail = 0;   // large where its columns do not follow each other smoothly
  };
  void Add(const Arc& arc, const Walked& way, int partings) {
    Part part{&arc, way, {}, partings};
    for (int i = 0; i < 8; ++i) {
      const double step = AlongOf(way.rates[i]) * way.stretch.Length() * sense_;
      if (step == 0) continue;
      const Moments slice = Scaled(Column(AcrossOf(way.places[i]), AlongOf(way.places[i])), step);
      part.sum += Scaled(slice, AlongRule().weight[i]);
      part.tail += AlongRule().tail[i] * slice.amount;
    }
    parts_.push_back(part);
  }

  // Those that cross a line on which the surface bends are parted there.
  Moments SumOfParts() {
    Moments sum;
    double size = 0;
    for (const Part& part : parts_) size += std::abs(part.sum.amount);
    while (!parts_.empty()) {
      const auto [arc, way, share, partings, tail] = parts_.back();
      parts_.pop_back();
      const bool isRough = partings > 0 && std::abs(tail) > kSmallTail * size;
      const auto middle = isRough ? MeetingWith(lines_, surface_, *arc, way) : std::nullopt;
      if (!middle) {
        sum += share;
        continue;
      }
      Interval first{way.stretch.low, *middle}, second{*middle, way.stretch.high};
      if (!arc->forward) std::swap(first, second);
      const Walked half(surface_, *arc, first, way.start);
      Add(*arc, half, partings - 1);
      Add(*arc, Walked(surface_, *arc, second, half.end), partings - 1);
    }
    return sum;
  }

  // The whole surface, of which the boundary has taken its part away.
  Moments Rest() const {
    std::vector<double> ends = roundU_ ? lines_.u : lines_.v;
    if (ends.empty())
      for (int i = 0; i <= 8; ++i) ends.push_back(along_.At(i / 8.0));
    Moments sum;
    for (std::size_t k = 1; k < ends.size(); ++k)
      for (int i = 0; i < 8; ++i) {
        const Interval piece{ends[k - 1], ends[k]};
        sum += Scaled(Column(across_.high, piece.At(AlongRule().at[i])), AlongRule().weight[i] * piece.Length());
      }
    return sum;
  }

  const Patch& patch_;
  const Density& density_;
  const Steady steady_;
  const Surface& surface_;
  const Lines lines_;
  bool isTube_, roundU_ = false, hasRest_ = false;
  Range across_, along_;
  double height_ = 0, sense_ = 1;
  std::vector<double> linesAcross_;
  std::vector<Part> parts_;
};

template <class Density>
Moments Integrate(const Patch& patch, const Density& density) {
  return Integral<Density>(patch, density).Run();
}

Moments MomentsAt(const Vec3& p, double weight) {
  return {weight,
          weight * p,
          weight * p.x * p.x,
          weight * p.y * p.y,
          weight * p.z * p.z,
          weight * p.x * p.y,
          weight * p.y * p.z,
          weight * p.z * p.x};
}

// The parameters of a loop, running on without jumps.
class LoopTrace {
 public:
  explicit LoopTrace(const Surface& surface) : surface_(surface), domain_(surface.Parameters()) {}

  void Add(const Arc& arc) {
    std::vector<Interval> stretches = StretchesOf(arc);
    if (!arc.forward) std::reverse(stretches.begin(), stretches.end());
    for (const Interval& stretch : stretches) {
      constexpr int kSteps = 4;
      for (int step = 0; step <= kSteps; ++step) {
        const auto at = [&](int i) { return stretch.At((arc.forward ? i : kSteps - i) / double(kSteps)); };
        last_ = PlaceOn(arc, at(step));
        isFirst_ = false;
        Add(last_);
        if (step < kSteps) AddTurns(arc, at(step), at(step + 1));
      }
    }
  }

  UvBox box{{kEndless, -kEndless}, {kEndless, -kEndless}};
  bool touchesPole = false;

 private:
  void Add(Uv at) {
    box.u = {std::min(box.u.low, at.u), std::max(box.u.high, at.u)};
    box.v = {std::min(box.v.low, at.v), std::max(box.v.high, at.v)};
  }
  // A parameter that turns back between two samples has its extreme there.
  void AddTurns(const Arc& arc, double from, double to) {
    const Uv here = RateAt(arc, from), there = RateAt(arc, to);
    for (const bool inU : {true, false}) {
      const double before = inU ? here.u : here.v, after = inU ? there.u : there.v;
      const bool isLevel = (std::abs(before) + std::abs(after)) * (to - from) < kAngular;  // but for rounding
      if (before * after >= 0 || isLevel) continue;
      double a = from, b = to;
      for (int i = 0; i < 50; ++i) {
        const Uv rate = RateAt(arc, (a + b) / 2);
        ((inU ? rate.u : rate.v) * before > 0 ? a : b) = (a + b) / 2;
      }
      Add(PlaceOn(arc, (a + b) / 2));
    }
  }
  Uv RateAt(const Arc& arc, double t) const {
    Vec3 d[2];
    arc.curve->Evaluate(t, 1, d);
    Jet jet;
    surface_.Evaluate(surface_.Nearest(d[0], &last_), 1, jet);
    return RateOf(jet, d[1]);
  }
  Uv PlaceOn(const Arc& arc, double t) {
    Uv at = surface_.Nearest(arc.curve->Point(t), isFirst_ ? nullptr : &last_);
    Jet jet;
    surface_.Evaluate(at, 1, jet);
    if (std::min(Length(jet.u), Length(jet.v)) < kLinear) {
      // At a pole the parameter that turns is that of the place beside it.
      touchesPole = true;
      const Uv beside = surface_.Nearest(arc.curve->Point(arc.within.At(t < arc.within.Middle() ? 1e-4 : 1 - 1e-4)));
      (Length(jet.u) < Length(jet.v) ? at.u : at.v) = Length(jet.u) < Length(jet.v) ? beside.u : beside.v;
    }
    if (isFirst_) return at;
    return {Follow(domain_.u, at.u, last_.u, box.u), Follow(domain_.v, at.v, last_.v, box.v)};
  }
  // Samples lie close together: only a pole between them makes a parameter jump.
  double Follow(const Range& range, double t, double last, const Interval& seen) {
    const double next = range.WrapNear(t, last);
    if (!range.periodic || std::abs(next - last) < range.Length() / 4) return next;
    touchesPole = true;
    return range.WrapNear(t, seen.Middle());
  }

  const Surface& surface_;
  const Domain domain_;
  bool isFirst_ = true;
  Uv last_;
};

// How far a face reaches in one direction of its surface.
struct Extent {
  Range range;                               // of the surface
  Interval side{kEndless, -kEndless};        // round the loops
  std::optional<double> from = {}, to = {};  // rims that run across it, with the face between them
  bool goesRound = false;

  // Where the surface turns only the widest loop counts: the others may have been met a turn away.
  void Add(const Interval& loop, bool isWidest) {
    if (!range.periodic) side = {std::min(side.low, loop.low), std::max(side.high, loop.high)};
    if (range.periodic && isWidest) side = loop;
  }
  void SpanRims() {
    if (!range.periodic || !from || !to) return;
    const double length = range.Wrap(*to, *from) - *from;
    side = {*from, *from + (length < kAngular ? range.Length() : length)};
  }
  void AddPole(double end) { side = {std::min(side.low, end), std::max(side.high, end)}; }
  // To a place in the face: past a pole the loop may have been followed round the wrong side.
  void TurnTo(double inside) {
    if (range.periodic && range.Wrap(inside, side.low) > side.high) side = {side.high, side.low + range.Length()};
  }
  // From a start within the range of the surface.
  Interval Settled() const {
    const Interval all = goesRound ? range : side;
    if (!range.periodic) return all;
    const double start = range.Wrap(all.low), length = std::min(all.Length(), range.Length());
    return {start, start + length};
  }
};

// Where a curve can reach farthest along a direction.
void AddPeaks(const Curve& curve, const Interval& within, const Vec3& direction, std::vector<Vec3>& points) {
  for (double t : curve.Extremes(direction, within)) points.push_back(curve.Point(t));
}

// The parameters that a rounded corner takes up: a face of a torus between four arcs along its parameters. None for
// what is bounded otherwise, or lies outside of the four.
std::optional<UvBox> CornerOf(const Patch& patch) {
  constexpr double kLevel = 1e-6, kMargin = 1e-5;
  if (!As<Torus>(*patch.surface) || patch.loops.size() != 1 || patch.loops[0].size() != 4) return std::nullopt;
  Uv at = patch.surface->Nearest(patch.loops[0][0].Start());
  UvBox corner{{at.u, at.u}, {at.v, at.v}};
  double area = 0;
  for (const Arc& arc : patch.loops[0]) {
    const auto way = [&](const Vec3& p) {
      const Uv to = patch.surface->Nearest(p);
      return Uv{std::remainder(to.u - at.u, kTurn), std::remainder(to.v - at.v, kTurn)};
    };
    const Uv half = way(arc.curve->Point(arc.within.Middle())), whole = way(arc.End());
    const bool isLevel = std::max(std::abs(half.v), std::abs(whole.v)) < kLevel;
    const bool isUpright = std::max(std::abs(half.u), std::abs(whole.u)) < kLevel;
    const bool isShort = arc.within.Length() < kTurn - kMargin;
    if (!As<Circle>(arc.curve) || !isShort || isLevel == isUpright) return std::nullopt;
    if (isLevel) area -= at.v * 2 * half.u;
    (isLevel ? at.u : at.v) += 2 * (isLevel ? half.u : half.v);
    corner.u = {std::min(corner.u.low, at.u), std::max(corner.u.high, at.u)};
    corner.v = {std::min(corner.v.low, at.v), std::max(corner.v.high, at.v)};
  }
  if ((area > 0) != patch.forward) return std::nullopt;
  const auto grown = [](const Interval& side) { return Interval{side.low - kMargin, side.high + kMargin}; };
  return UvBox{grown(corner.u), grown(corner.v)};
}

// Where a face on the surface can reach farthest off its edges.
std::vector<Vec3> SurfacePeaks(const Surface& surface, const Vec3& direction) {
  // The tip of a cone may be all that lies off the edges and reaches out.
  if (const auto* cone = As<Cone>(surface)) return {cone->Apex()};
  std::vector<Vec3> points;
  if (IsRuled(surface)) return points;
  for (const Uv at : surface.Extremes(direction)) points.push_back(surface.Point(at));
  return points;
}

}  // namespace

bool Closes(const Surface& surface) { return ClosesAlong(surface, true) && ClosesAlong(surface, false); }

bool IsRuled(const Surface& surface) {
  const int cls = surface.Class();
  return cls == BX_CLASS_plane || cls == BX_CLASS_cyl || cls == BX_CLASS_cone || cls == BX_CLASS_swept;
}

Moments& Moments::operator+=(const Moments& b) {
  amount += b.amount, first += b.first;
  xx += b.xx, yy += b.yy, zz += b.zz, xy += b.xy, yz += b.yz, zx += b.zx;
  return *this;
}

Moments AreaOf(const Patch& patch, const Vec3& origin) {
  if (const std::optional<Moments> flat = FlatAreaOf(*patch.surface, patch.forward, patch.loops, origin)) return *flat;
  return Integrate(patch, [&](const Jet& jet, double weight) {
    return MomentsAt(jet.p - origin, weight * Length(Cross(jet.u, jet.v)));
  });
}

// A cylinder is as large as what its loops sweep over its parameters.
double SizeOf(const Patch& patch) {
  const auto* const cylinder = As<Cylinder>(patch.surface);
  std::optional<double> swept;
  if (cylinder) swept = 0;
  for (const std::vector<Arc>& loop : patch.loops) {
    const auto sweep = swept && !loop.empty() ? SweepOfLevels(*cylinder, patch.forward, loop) : std::nullopt;
    swept = sweep ? std::optional(*swept + sweep->area) : std::nullopt;
  }
  return swept ? cylinder->radius * *swept : AreaOf(patch).amount;
}

Moments VolumeUnder(const Patch& patch, const Vec3& origin) {
  // The cone from the origin to each piece of the face.
  const double sense = patch.forward ? 1 : -1;
  const auto coneOf = [](Moments m, double height) {
    m.amount *= height / 3, m.first *= height / 4;
    for (double* second : {&m.xx, &m.yy, &m.zz, &m.xy, &m.yz, &m.zx}) *second *= height / 5;
    return m;
  };
  if (const std::optional<Moments> flat = FlatAreaOf(*patch.surface, patch.forward, patch.loops, origin)) {
    const Frame& frame = static_cast<const Plane*>(patch.surface)->frame;
    return coneOf(*flat, sense * Dot(frame.origin - origin, frame.z));
  }
  return Integrate(patch, [&](const Jet& jet, double weight) {
    const Vec3 arm = jet.p - origin;
    return coneOf(MomentsAt(arm, weight), sense * Dot(arm, Cross(jet.u, jet.v)));
  });
}

Sweep SweepOf(const Patch& patch, const std::vector<Arc>& loop) {
  if (!As<Sphere>(patch.surface)) return SweepOn(*patch.surface, patch.forward, loop);
  const Patch own{patch.surface, patch.forward, {loop}};
  return SweepOn(Steady(own).surface, patch.forward, loop);
}

std::vector<Sweep> SweepsOf(const Patch& patch) {
  const Steady steady(patch);
  std::vector<Sweep> sweeps;
  for (const std::vector<Arc>& loop : patch.loops)
    sweeps.push_back(loop.empty() ? Sweep{} : SweepOn(steady.surface, patch.forward, loop));
  return sweeps;
}

int LoopTypeOf(const Patch& patch, const std::vector<Arc>& loop, bool isOnly) {
  if (loop.empty()) return BX::LoopType::Vertex;
  if (isOnly && As<Plane>(patch.surface)) return BX::LoopType::Outer;
  const Sweep sweep = SweepOf(patch, loop);
  if (isOnly && Closes(*patch.surface) && (sweep.Winds() || sweep.area < 0)) return BX::LoopType::Lone;
  if (sweep.Winds()) return BX::LoopType::Winding;
  return isOnly || sweep.area > 0 ? BX::LoopType::Outer : BX::LoopType::Inner;
}

bool IsEnclosed(const Patch& patch, std::span<const Sweep> sweeps) {
  const Surface& surface = *patch.surface;
  const Domain domain = surface.Parameters();
  double uTurns = 0, vTurns = 0, enclosed = 0;
  int outer = 0, winding = 0;
  for (const Sweep& sweep : sweeps) {
    uTurns += sweep.uTurns, vTurns += sweep.vTurns, enclosed += sweep.area;
    winding += sweep.Winds();
    outer += !sweep.Winds() && sweep.area > 0;
  }
  // Any more would part the face.
  if (winding > 0 ? winding > 2 || outer > 0 : outer > 1) return false;
  if (uTurns != 0) return std::abs(uTurns) == 1 && HasPoleAt(surface, false, uTurns > 0 ? domain.v.high : domain.v.low);
  if (vTurns != 0) return std::abs(vTurns) == 1 && HasPoleAt(surface, true, vTurns > 0 ? domain.u.low : domain.u.high);
  if (Closes(surface)) return true;
  if (RunsBackOnItself(ArcsOf(patch))) return false;  // one loop lies on another, and nothing between them
  return enclosed > 0;
}

UvBox UvBoxOf(const Patch& patch) {
  const Surface& surface = *patch.surface;
  const Domain domain = surface.Parameters();
  if (Closes(surface) && RunsBackOnItself(ArcsOf(patch))) return {domain.u, domain.v};  // all of it, maybe with slits
  Extent u{domain.u}, v{domain.v};
  double enclosed = 0, widest = -1;
  bool touchesPole = false;
  for (const auto& loop : patch.loops) {
    if (loop.empty()) continue;
    LoopTrace trace(surface);
    for (const Arc& arc : loop) trace.Add(arc);
    const double width = trace.box.u.Length() + trace.box.v.Length();
    u.Add(trace.box.u, width > widest), v.Add(trace.box.v, width > widest);
    widest = std::max(widest, width);
    touchesPole = touchesPole || trace.touchesPole;
    if (trace.touchesPole) continue;

    // What winds has the face on its left: above it where it runs along u, before it where it runs along v.
    const Sweep sweep = SweepOn(surface, patch.forward, loop);
    enclosed += sweep.area;
    u.goesRound = u.goesRound || sweep.uTurns != 0, v.goesRound = v.goesRound || sweep.vTurns != 0;
    if (sweep.uTurns > 0) v.from = trace.box.v.low;
    if (sweep.uTurns < 0) v.to = trace.box.v.high;
    if (sweep.vTurns > 0) u.to = trace.box.u.high;
    if (sweep.vTurns < 0) u.from = trace.box.u.low;
  }
  u.SpanRims(), v.SpanRims();

  // What the loops do not bound reaches all round, or up to a pole.
  if (!touchesPole && !u.goesRound && !v.goesRound && enclosed < kAngular && Closes(surface))
    return {domain.u, domain.v};
  for (const bool inU : {true, false}) {
    Extent &along = inU ? u : v, &round = inU ? v : u;
    for (const double end : {along.range.low, along.range.high}) {
      if (!HasPoleAt(surface, inU, end)) continue;
      const Vec3 pole = surface.Point(inU ? Uv{end, domain.v.low} : Uv{domain.u.low, end});
      if (HoldingOf(patch, pole).place == Holding::In) along.AddPole(end), round.goesRound = true;
    }
  }
  if (const std::optional<Vec3> inside = touchesPole ? InteriorPoint(patch) : std::nullopt) {
    const Uv at = surface.Nearest(*inside);
    u.TurnTo(at.u), v.TurnTo(at.v);
  }
  return {u.Settled(), v.Settled()};
}

Peak PeakOf(const Patch& patch, const std::array<Vec3, 3>& directions) {
  Peak peak;
  const auto offer = [&](const Vec3& p, int edge) {
    for (const Vec3& direction : directions) {
      const double ahead = peak.isSet ? Dot(p - peak.point, direction) : kEndless;
      if (ahead < -kLinear) return;
      if (ahead <= kLinear) continue;
      peak = {p, edge, true};
      return;
    }
  };
  for (const auto& loop : patch.loops) {
    for (const Arc& arc : loop) {
      std::vector<Vec3> points = {arc.curve->Point(arc.within.low), arc.curve->Point(arc.within.high)};
      for (const Vec3& direction : directions) AddPeaks(*arc.curve, arc.within, direction, points);
      for (const Vec3& p : points) offer(p, arc.edge);
    }
  }
  if (patch.surface)
    for (const Vec3& direction : directions)
      for (const Vec3& p : SurfacePeaks(*patch.surface, direction))
        if (HoldingOf(patch, p).place == Holding::In) offer(p, 0);
  return peak;
}

Vec3 View::Axis(int i) const {
  const Vec3& axis = i == 0 ? frame.x : i == 1 ? frame.y : frame.z;
  return Unit(
      {Dot(axis, moved.Vector({1, 0, 0})), Dot(axis, moved.Vector({0, 1, 0})), Dot(axis, moved.Vector({0, 0, 1}))});
}

namespace {

// As Curve::Bounds, for the many rims of holes.
Box BoundsOf(const Circle& circle, const Interval& within) {
  const Frame& frame = circle.frame;
  const bool isWhole = within.Length() >= kTurn;
  const auto turnsThrough = [&](double x, double y) {
    return isWhole || Range{{0, kTurn}, true}.Wrap(Angle(x, y), within.low) <= within.high;
  };
  Box box;
  if (!isWhole) box.Add(circle.Point(within.low)).Add(circle.Point(within.high));
  for (int i = 0; i < 3; ++i) {
    const double x = frame.x[i], y = frame.y[i], reach = circle.radius * std::sqrt(x * x + y * y);
    if (turnsThrough(x, y)) box.high[i] = std::max(box.high[i], frame.origin[i] + reach);
    if (turnsThrough(-x, -y)) box.low[i] = std::min(box.low[i], frame.origin[i] - reach);
  }
  return box;
}

}  // namespace

bool View::IsPlain() const {
  const Frame plain;
  return frame.origin == plain.origin && frame.x == plain.x && frame.y == plain.y && moved.IsIdentity();
}

Box BoxOf(const Curve& curve, const Interval& within, const View& view) {
  if (const auto* circle = As<Circle>(curve); circle && view.IsPlain()) return BoundsOf(*circle, within);
  std::vector<Vec3> points = {curve.Point(within.low), curve.Point(within.high)};
  for (int i = 0; i < 3; ++i) AddPeaks(curve, within, view.Axis(i), points);
  Box box;
  for (const Vec3& p : points) box.Add(view.Local(p));
  return box;
}

Box BoxOf(const Patch& patch, const View& view) {
  Box box;
  for (const auto& loop : patch.loops)
    for (const Arc& arc : loop) box.Add(BoxOf(*arc.curve, arc.within, view));
  Peaks(*patch.surface, view).AddTo(box, patch);
  return box;
}

Peaks::Peaks(const Surface& surface, const View& view) : view_(view) {
  for (int i = 0; i < 3; ++i) {
    const std::vector<Vec3> places = SurfacePeaks(surface, view.Axis(i));
    places_.insert(places_.end(), places.begin(), places.end());
  }
}

void Peaks::AddTo(Box& box, const Patch& patch) const {
  std::optional<Boundary> boundary;
  const std::optional<UvBox> corner = CornerOf(patch);
  const auto isBeyondCorner = [&](const Uv& at) {
    const Range turn{{0, kTurn}, true};
    return turn.Wrap(at.u, corner->u.low) > corner->u.high || turn.Wrap(at.v, corner->v.low) > corner->v.high;
  };
  for (const Vec3& p : places_) {
    const Vec3 place = view_.Local(p);
    if (box.Contains(place) || (corner && isBeyondCorner(patch.surface->Nearest(p)))) continue;
    if (!boundary) boundary = Boundary::Of(patch);
    if (HoldingOf(*patch.surface, patch.forward, *boundary, p).place == Holding::In) box.Add(place);
  }
}

int ConvexityOf(const Patch& first, const Patch& second, const Arc& arc, double angularTolerance) {
  const double t = arc.within.Middle();
  const Vec3 p = arc.curve->Point(t), along = arc.Tangent(t);
  const Uv at[2] = {first.surface->Nearest(p), second.surface->Nearest(p)};
  const Vec3 normals[2] = {first.Normal(at[0]), second.Normal(at[1])};
  const Vec3 turn = Cross(normals[0], normals[1]);
  const bool areBackToBack = Dot(normals[0], normals[1]) < 0 && Length(turn) <= std::max(angularTolerance, kSmooth);
  if (areBackToBack) return BX::Convexity::Unknown;
  if (Length(turn) > angularTolerance && !AreSmoothAt(p, first, second))
    return Dot(turn, along) > 0 ? BX::Convexity::Convex : BX::Convexity::Concave;

  // Smooth: the way the section across the edge bends.
  double bend = 0;
  for (int side = 0; side < 2; ++side) {
    const Patch& patch = side == 0 ? first : second;
    const Curvature c = patch.surface->CurvatureAt(at[side]);
    const Vec3 across = Cross(normals[0], along);
    const double a = Dot(across, c.first), b = Dot(across, c.second);
    bend += (patch.forward ? 1 : -1) * (c.k1 * a * a + c.k2 * b * b);
  }
  if (std::abs(bend) < 1e-9) return BX::Convexity::Flat;
  return bend < 0 ? BX::Convexity::SmoothConvex : BX::Convexity::SmoothConcave;
}

}  // namespace kernel
