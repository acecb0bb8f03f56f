// Splines: their knots, and the curves over them.
#include "kernel/geometry/Farthest.h"
#include "kernel/geometry/IntersectTrace.h"
#include "kernel/geometry/Work.h"

namespace kernel {

namespace {

// Blends two poles in weighted form, weight included. A share above 1 runs on past b, which
// ExtendEnd uses.
Pole Mix(const Pole& a, const Pole& b, double share) {
  const auto mix = [&](double x, double y) { return x + share * (y - x); };
  return {mix(a.x, b.x), mix(a.y, b.y), mix(a.z, b.z), mix(a.w, b.w)};
}

void ReverseRows(std::vector<Pole>& poles, int width) {
  for (auto first = poles.begin(), last = poles.end() - width; first < last; first += width, last -= width) {
    std::swap_ranges(first, first + width, last);
  }
}

// Adds a straight piece behind the end, which is clamped. Poles that lie on the last ones give it no direction.
bool ExtendEnd(Knots& knots, double end, std::vector<Pole>& poles, int width) {
  const int p = knots.degree, n = knots.Poles();
  const double from = knots.values[n], before = knots.values[n - 1];
  // A clamped spline leaves its end at p / (from - before) times the step between its last two
  // poles, so this factor carries on at the same speed. Degree 3, a last span from 0 to 1 and an
  // end at 2 give 3.
  const double factor = p * (end - from) / (from - before);
  // A copy, because poles grows below and its end moves.
  const std::vector<Pole> last(poles.end() - width, poles.end());
  const auto liesOnLast = [&](int row) {
    return std::equal(last.begin(), last.end(), poles.begin() + row * width,
                      [](const Pole& a, const Pole& b) { return SamePoint(a.Place(), b.Place()); });
  };
  int row = n - 2;
  while (row > 0 && liesOnLast(row)) --row;
  const std::vector<Pole> previous(poles.begin() + row * width, poles.begin() + (row + 1) * width);
  for (int i = 0; i < width; ++i) {
    const Pole far = Mix(previous[i], last[i], 1 + factor);
    // The weight runs in a straight line from the last pole to the far one, so testing the far one
    // covers those between. The negation also refuses a weight that is not a number.
    if (!(far.w > 0.1 * last[i].w)) return false;
  }
  // Evenly spaced rows make one straight piece of the spline's own degree. With factor 3 and p = 3
  // the shares are 2, 3 and 4.
  for (int j = 1; j <= p; ++j) {
    for (int i = 0; i < width; ++i) poles.push_back(Mix(previous[i], last[i], 1 + factor * j / p));
  }
  // The old end keeps p of its p + 1 knots and the new end gets p + 1: p more knots for p more
  // rows, so the counts still match.
  knots.values.pop_back();
  knots.values.insert(knots.values.end(), p + 1, end);
  return true;
}

}  // namespace

bool AreSound(const std::vector<Pole>& poles) {
  return std::all_of(poles.begin(), poles.end(), [](const Pole& pole) {
    return pole.w > 0 && std::isfinite(pole.w) && IsWithinReach(pole.Place());
  });
}

bool Knots::IsSound() const {
  // Comes first, since the tests below index values by degree and by Poles().
  if (degree < 1 || degree > kMaxDegree || Poles() < degree + 1) return false;
  if (!std::is_sorted(values.begin(), values.end())) return false;
  if (!std::isfinite(values.front()) || !std::isfinite(values.back())) return false;
  if (!(values[degree] < values[Poles()])) return false;
  // A knot degree + 1 times tears the shape, so only the ends may stand so often.
  for (size_t i = degree; i < values.size(); ++i) {
    const bool atEnd = values[i] == values.front() || values[i] == values.back();
    // For degree 3 this compares knots 3 apart and so finds four equal ones, which are refused
    // inside and allowed at an end.
    if (values[i] == values[i - degree] && !atEnd) return false;
    if (i > size_t(degree) && values[i] == values[i - degree - 1]) return false;
  }
  return true;
}

// Compares exactly. A t that is off by a rounding counts 0, so pass a value taken from the knots.
int Knots::Multiplicity(double t) const {
  const auto [first, last] = std::equal_range(values.begin(), values.end(), t);
  return static_cast<int>(last - first);
}

// Finds the span with values[span] <= t < values[span + 1]. At a joint that is the span behind it,
// so derivatives there belong to the later side. The upper end of the range falls into the last
// span that has a length: with degree 1 and knots 0 0 1 2 2, t = 2 gives 2.
int Knots::Span(double t) const {
  const auto first = values.begin() + degree, last = values.begin() + Poles();
  auto next = std::upper_bound(first, last, t);
  if (next == first) ++next;
  // The loops below leave spans without length, since Basis would divide by zero there. They end
  // because IsSound demands a range with a length.
  int span = static_cast<int>(next - values.begin()) - 1;
  while (span > degree && values[span] == values[span + 1]) --span;
  while (values[span] == values[span + 1]) ++span;
  return span;
}

namespace {

// Most splines are of degree 3 or less, and are evaluated more often than anything else: a degree and an order that the
// compiler knows take a third of the time. Degree 0 stands for any, with any order.
template <int kDegree, int kOrder>
void FindBasis(const Knots& knots, int span, double t, int anyOrder, double* out) {
  constexpr int kMost = kDegree ? kDegree : kMaxDegree;
  const int p = kDegree ? kDegree : knots.degree, order = kDegree ? kOrder : anyOrder;
  const double* const values = knots.values.data() + span;
  // Triangular table: functions of rising degree above the diagonal, knot differences below.
  double table[kMost + 1][kMost + 1], left[kMost + 1], right[kMost + 1];
  table[0][0] = 1;
#pragma GCC unroll 4
  for (int j = 1; j <= p; ++j) {
    left[j] = t - values[1 - j];
    right[j] = values[j] - t;
    double saved = 0;
#pragma GCC unroll 4
    for (int r = 0; r < j; ++r) {
      // The two knots lie on either side of the span, so the difference is above 0 as long as the
      // span has a length.
      table[j][r] = right[r + 1] + left[j - r];
      const double share = table[r][j - 1] / table[j][r];
      table[r][j] = saved + right[r + 1] * share;
      // The rest of the share goes to the next function. In degree 1, a quarter into a span from 0
      // to 1, the two functions become 0.75 and 0.25.
      saved = left[j - r] * share;
    }
    table[j][j] = saved;
  }
#pragma GCC unroll 4
  for (int j = 0; j <= p; ++j) out[j] = table[j][p];

  if (order == 0) return;
#pragma GCC unroll 4
  for (int r = 0; r <= p; ++r) {
    // The factors of one derivative follow from those of the one before, so two rows used in turn
    // are enough.
    double rows[2][kMost + 1];
    rows[0][0] = 1;
#pragma GCC unroll 4
    for (int k = 1; k <= order; ++k) {
      double& sum = out[k * (p + 1) + r];
      sum = 0;
      if (k > p) continue;
      const int rk = r - k, pk = p - k;
      const double* a = rows[(k - 1) % 2];
      double* next = rows[k % 2];
      if (rk >= 0) {
        next[0] = a[0] / table[pk + 1][rk];
        sum = next[0] * table[rk][pk];
      }
      // Keeps rk + j between 0 and pk, where the lower degree has functions. For p = 2, k = 2, r =
      // 0 this gives 2 and 1, and the loop is skipped.
      const int from = rk >= -1 ? 1 : -rk, to = r - 1 <= pk ? k - 1 : p - r;
#pragma GCC unroll 4
      for (int j = from; j <= to; ++j) {
        next[j] = (a[j] - a[j - 1]) / table[pk + 1][rk + j];
        sum += next[j] * table[rk + j][pk];
      }
      if (r <= pk) {
        next[k] = -a[k - 1] / table[pk + 1][r];
        sum += next[k] * table[r][pk];
      }
    }
  }
  // The sums above leave out the factors p, p * (p - 1) and so on: degree 3 takes 3, 6 and 6. Past
  // the degree the factor is 0.
  double factor = p;
#pragma GCC unroll 4
  for (int k = 1; k <= order; ++k) {
#pragma GCC unroll 4
    for (int j = 0; j <= p; ++j) out[k * (p + 1) + j] *= factor;
    factor *= p - k;
  }
}

template <int kDegree>
constexpr decltype(&FindBasis<0, 0>) kFindOfDegree[] = {FindBasis<kDegree, 0>, FindBasis<kDegree, 1>,
                                                        FindBasis<kDegree, 2>, FindBasis<kDegree, 3>};

}  // namespace

// Writes (order + 1) * (degree + 1) numbers. Row k holds the k-th derivatives of the functions
// that belong to the poles span - degree to span. Up to degree 3 the order picks an entry of a
// table, so it must be 0 to 3.
void Knots::Basis(int span, double t, int order, double* out) const {
  ++workDone;
  const auto find = degree == 1   ? kFindOfDegree<1>[order]
                    : degree == 2 ? kFindOfDegree<2>[order]
                    : degree == 3 ? kFindOfDegree<3>[order]
                                  : FindBasis<0, 0>;
  find(*this, span, t, order, out);
}

std::vector<double> Knots::Steps() const {
  // A straight span needs its ends alone. A cubic with knots 0 and 3 is cut at 0 1 2 3.
  const int pieces = degree == 1 ? 1 : std::max(degree, 3);
  std::vector<double> steps{values[degree]};
  for (int i = degree; i < Poles(); ++i) {
    if (values[i] == values[i + 1]) continue;
    for (int k = 1; k < pieces; ++k) steps.push_back(values[i] + (values[i + 1] - values[i]) * k / pieces);
    steps.push_back(values[i + 1]);
  }
  return steps;
}

// Cuts a rising list of steps to an interval and adds the interval's own ends. Steps 0 1 2 3 on a
// periodic range from 0 to 3, within 2.5 to 4.5, give 2.5 3 4 4.5.
std::vector<double> StepsWithin(const std::vector<double>& steps, const Range& range, const Interval& within) {
  std::vector<double> inside{within.low};
  // An interval on a periodic curve may run past the joint.
  const double turns = range.periodic ? std::floor((within.low - range.low) / range.Length()) : 0;
  for (double shift = turns * range.Length(); range.low + shift < within.high; shift += range.Length()) {
    for (const double step : steps) {
      // Strictly greater, so the joint does not come twice, as the end of one turn and the start
      // of the next.
      if (step + shift > inside.back() && step + shift < within.high) inside.push_back(step + shift);
    }
    if (!range.periodic) break;
  }
  inside.push_back(within.high);
  return inside;
}

// Finds inner knots where a derivative up to the given order may jump, as a knot that stands m
// times leaves degree - m of them continuous. In degree 3, order 1 finds triple knots and order 2
// double ones as well.
std::vector<double> Knots::Joints(int order) const {
  std::vector<double> joints;
  for (int i = degree + 1; i < Poles(); ++i) {
    const double t = values[i];
    if (t == values[i - 1] || t == values[degree] || t == values[Poles()]) continue;
    if (Multiplicity(t) > degree - order) joints.push_back(t);
  }
  return joints;
}

// Mirrors the knots about the middle of the range, which itself stays: in degree 1, 0 0 1 3 3
// turns into 0 0 2 3 3. The caller has to turn the poles round too.
void Knots::Reverse() {
  const double sum = values[degree] + values[Poles()];
  std::reverse(values.begin(), values.end());
  for (double& t : values) t = sum - t;
}

// Adds a knot and a row of poles without changing the shape. With degree 1, knots 0 0 1 1 and t =
// 0.25, the new pole lies a quarter of the way between the two old ones.
void InsertKnot(Knots& knots, double t, std::vector<Pole>& poles, int width) {
  const int p = knots.degree;
  const auto behind = std::upper_bound(knots.values.begin(), knots.values.end(), t);
  const int span = static_cast<int>(behind - knots.values.begin()) - 1;
  std::vector<Pole> next;
  next.reserve(poles.size() + width);
  for (int i = 0; i <= knots.Poles(); ++i) {
    const double low = knots.values[i],
                 high = i + p < static_cast<int>(knots.values.size()) ? knots.values[i + p] : low;
    // Rows up to span - p stay, rows beyond span move up by one, and the p rows between are mixed.
    // For those low <= t < high, so the divisor is above 0.
    const double share = i <= span - p ? 1 : i > span ? 0 : (t - low) / (high - low);
    for (int j = 0; j < width; ++j) {
      // Copying for shares of 1 and 0 keeps poles exact, and keeps the outermost rows from
      // reaching for a neighbour that does not exist.
      next.push_back(share == 1   ? poles[i * width + j]
                     : share == 0 ? poles[(i - 1) * width + j]
                                  : Mix(poles[(i - 1) * width + j], poles[i * width + j], share));
    }
  }
  poles = std::move(next);
  knots.values.insert(behind, t);
}

namespace {

// Brings both ends of the range onto the outermost poles.
void Clamp(Knots& knots, std::vector<Pole>& poles, int width) {
  const Range range = knots.Parameters();
  const int p = knots.degree;
  for (double end : {range.low, range.high}) {
    while (knots.Multiplicity(end) < p) InsertKnot(knots, end, poles, width);
  }
  const auto first = std::upper_bound(knots.values.begin(), knots.values.end(), range.low);
  const auto last = std::lower_bound(knots.values.begin(), knots.values.end(), range.high);
  // Degree 2 with knots 0 1 2 3 4 5 has the range 2 to 3. Once both ends are doubled there are 5
  // rows. One is cut on each side, and the knots become 2 2 2 3 3 3.
  const int cutLow = static_cast<int>(first - knots.values.begin()) - 1 - p;
  const int cutHigh = static_cast<int>(knots.values.end() - last) - 1 - p;
  poles.resize(poles.size() - cutHigh * width);
  poles.erase(poles.begin(), poles.begin() + cutLow * width);
  std::vector<double> clamped(p + 1, range.low);
  clamped.insert(clamped.end(), first, last);
  clamped.insert(clamped.end(), p + 1, range.high);
  knots.values = std::move(clamped);
}

}  // namespace

// Clamps even when there is nothing to add, and MakeBSurface uses it for that alone. On false the
// knots and poles may already have changed.
bool ExtendSpline(Knots& knots, const Interval& needed, std::vector<Pole>& poles, int width) {
  Clamp(knots, poles, width);
  if (needed.high > knots.Parameters().high && !ExtendEnd(knots, needed.high, poles, width)) return false;
  const Range range = knots.Parameters();
  if (needed.low >= range.low) return true;
  knots.Reverse();
  ReverseRows(poles, width);
  // The needed low end as seen in the mirror: for a range from 0 to 1 and -2 needed, this is 3.
  // The knots then come back as 0 to 3, and the shift of -2 puts them at -2 to 1.
  const bool done = ExtendEnd(knots, range.high + range.low - needed.low, poles, width);
  // Reversing again turns about the middle of the longer range: put the knots back where they were.
  knots.Reverse();
  ReverseRows(poles, width);
  const double shift = range.high - knots.Parameters().high;
  for (double& t : knots.values) t += shift;
  return done;
}

// rational_ is found from the member poles, because the parameter of that name has been moved
// from.
BCurve::BCurve(Knots knots, std::vector<Pole> poles, const BCurveTokens& tokens)
    : Curve(kClass),
      knots(std::move(knots)),
      poles(std::move(poles)),
      tokens(tokens),
      rational_(HaveWeights(this->poles)) {}

void BCurve::Evaluate(double t, int order, Vec3* d) const {
  t = Parameters().Wrap(t);
  const int p = knots.degree, span = knots.Span(t);
  double basis[(kMaxOrder + 1) * (kMaxDegree + 1)];
  knots.Basis(span, t, order, basis);
  double weights[kMaxOrder + 1];
  const Pole* first = poles.data() + span - p;
  for (int k = 0; k <= order; ++k) {
    d[k] = {};
    weights[k] = 0;
    for (int i = 0; i <= p; ++i) {
      const double b = basis[k * (p + 1) + i];
      d[k] += b * Vec3{first[i].x, first[i].y, first[i].z};
      weights[k] += b * first[i].w;
    }
  }
  if (!rational_) return;
  static constexpr double kBinomial[kMaxOrder + 1][kMaxOrder + 1] = {{1}, {1, 1}, {1, 2, 1}, {1, 3, 3, 1}};
  for (int k = 0; k <= order; ++k) {
    // Takes off the products that the weights add to the derivative; for k = 2 these are 2 *
    // weights[1] * d[1] and weights[2] * d[0]. k has to rise, as the lower d must already be
    // divided.
    for (int i = 1; i <= k; ++i) d[k] -= kBinomial[k][i] * weights[i] * d[k - i];
    d[k] = d[k] / weights[0];
  }
}

const CurveSamples& BCurve::Whole() const {
  if (!whole_.t.empty()) return whole_;
  // One piece of a span after the other, halved while it turns much.
  CurveSamples whole{{Parameters().low}, {}};
  const auto add = [&](auto&& self, double from, const Vec3& before, double to, const Vec3& after, int depth) -> void {
    const double middle = (from + to) / 2;
    const Vec3 between = Tangent(middle);
    // Between unit vectors 0.95 is the cosine of about 18 degrees. Six halvings cut a span into 64
    // pieces at the utmost.
    if (depth < 6 && (Dot(before, between) < 0.95 || Dot(between, after) < 0.95)) {
      self(self, from, before, middle, between, depth + 1);
      self(self, middle, between, to, after, depth + 1);
    } else {
      whole.t.push_back(to);
    }
  };
  for (int i = knots.degree; i < knots.Poles(); ++i) {
    const double from = knots.values[i], to = knots.values[i + 1];
    // The end tangent is taken just below the joint, since at the joint Span would pick the next
    // span.
    if (from < to) add(add, from, Tangent(from), to, Tangent(std::nextafter(to, from)), 0);
  }
  for (double t : whole.t) whole.points.push_back(Point(t));
  corners_ = FindBreaks(1);
  return whole_ = std::move(whole);
}

std::vector<double> BCurve::Steps(const Interval& within) const { return StepsWithin(Whole().t, Parameters(), within); }

CurveSamples BCurve::Samples(const Interval& within) const {
  const Range range = Parameters();
  const CurveSamples& whole = Whole();
  if (within.low == range.low && within.high == range.high) return whole;
  if (!range.Contains(within.low) || !range.Contains(within.high)) return Curve::Samples(within);
  // Only the ends are new.
  const auto from = std::upper_bound(whole.t.begin(), whole.t.end(), within.low),
             to = std::lower_bound(from, whole.t.end(), within.high);
  CurveSamples samples{{within.low}, {Point(within.low)}};
  // These lie strictly between the ends, so an end that falls on a stored sample does not come
  // twice.
  samples.t.insert(samples.t.end(), from, to);
  samples.points.insert(samples.points.end(), whole.points.begin() + (from - whole.t.begin()),
                        whole.points.begin() + (to - whole.t.begin()));
  samples.t.push_back(within.high), samples.points.push_back(Point(within.high));
  return samples;
}

std::vector<double> BCurve::Breaks(int order) const {
  if (order > 1) return FindBreaks(order);
  Whole();
  return corners_;
}

// Joints names the candidates, and the shape decides: a change of direction, or above order 1 also
// of curvature. A knot where the speed alone changes is no break.
std::vector<double> BCurve::FindBreaks(int order) const {
  std::vector<double> breaks;
  for (double t : knots.Joints(order)) {
    Vec3 before[3], after[3];
    Evaluate(std::nextafter(t, -kEndless), 2, before);
    Evaluate(t, 2, after);
    const auto bend = [](const Vec3* d) { return Cross(d[1], d[2]) / std::pow(Length(d[1]), 3); };
    const Vec3 bendBefore = bend(before), bendAfter = bend(after);
    const bool kink = Distance(Unit(before[1]), Unit(after[1])) > kLinear;
    // Measured against the curvatures themselves. Between two straight pieces both sides are 0 and
    // there is no jump.
    const bool jump = Distance(bendBefore, bendAfter) > 1e-6 * (Length(bendBefore) + Length(bendAfter));
    if (kink || (order > 1 && jump)) breaks.push_back(t);
  }
  return breaks;
}

CurvePtr BCurve::Transformed(const Transform& move) const {
  std::vector<Pole> moved;
  for (const Pole& pole : poles) {
    const Vec3 p = move.Point(pole.Place());
    // Poles are stored multiplied by their weight. One of weight 2 at x = 1 is stored as 2, and a
    // shift by 1 has to make that 4, not 3.
    moved.push_back({p.x * pole.w, p.y * pole.w, p.z * pole.w, pole.w});
  }
  return std::make_shared<BCurve>(knots, std::move(moved), tokens);
}

// The range stays, so the point at t is found at low + high - t afterwards.
CurvePtr BCurve::Reversed() const {
  Knots back = knots;
  back.Reverse();
  return std::make_shared<BCurve>(std::move(back), std::vector<Pole>(poles.rbegin(), poles.rend()), tokens);
}

// Gives null when t is not strictly inside the range, or when its knot already stands degree
// times.
CurvePtr BCurve::WithKnot(double t) const {
  const Range range = Parameters();
  // A knot that stands there already counts as the same.
  for (double knot : knots.values) {
    if (std::abs(knot - t) < kLinear) t = knot;
  }
  if (!(t > range.low && t < range.high) || knots.Multiplicity(t) >= knots.degree) return nullptr;
  Knots more = knots;
  std::vector<Pole> changed = poles;
  InsertKnot(more, t, changed);
  return std::make_shared<BCurve>(std::move(more), std::move(changed), tokens);
}

CurvePtr MakeBCurve(Knots knots, std::vector<Pole> poles, const BCurveTokens& tokens) {
  if (!knots.IsSound() || static_cast<int>(poles.size()) != knots.Poles()) return nullptr;
  if (!AreSound(poles)) return nullptr;
  if (knots.periodic) Clamp(knots, poles, 1);
  // Clamped knots put the first and last pole on the ends of the curve. If these do not meet, the
  // curve goes on as an open one.
  if (knots.periodic) knots.periodic = SamePoint(poles.front().Place(), poles.back().Place());
  return std::make_shared<BCurve>(std::move(knots), std::move(poles), tokens);
}

namespace {

// A place on a way, and its speed on both sides.
struct Stop {
  double t;
  // Where the way is smooth, before and after are exactly equal; Join tells a jump by comparing
  // them.
  Vec3 point, before, after;
};
using Course = std::function<void(double t, Vec3 d[2])>;

Stop SmoothStopAt(const Course& way, double t) {
  Vec3 d[2];
  way(t, d);
  return {t, d[0], d[1], d[1]};
}
// The speed may jump there.
Stop StopAt(const Course& way, double t) {
  constexpr double kJump = 1e-6;
  Stop stop = SmoothStopAt(way, t);
  Vec3 d[2];
  way(std::nextafter(t, -kEndless), d);
  if (Distance(d[1], stop.after) > kJump * Length(stop.after)) stop.before = d[1];
  return stop;
}

std::shared_ptr<const BCurve> Join(const std::vector<Stop>& stops, bool periodic) {
  Knots knots{3, {}, periodic};
  std::vector<Pole> poles;
  const auto add = [&](const Vec3& p) { poles.push_back({p.x, p.y, p.z, 1}); };
  const size_t last = stops.size() - 1;
  for (size_t i = 0; i <= last; ++i) {
    const auto& [t, point, before, after] = stops[i];
    const bool isEnd = i == 0 || i == last, jumps = !isEnd && before != after;
    // A smooth stop gets no pole, as it falls between its two neighbours by itself; a jump needs a
    // third knot and a pole. Three smooth stops make 4 + 2 + 4 knots and 6 poles.
    knots.values.insert(knots.values.end(), isEnd ? 4 : jumps ? 3 : 2, t);
    if (i > 0) add(point - (t - stops[i - 1].t) / 3 * before);
    if (isEnd || jumps) add(point);
    if (i < last) add(point + (stops[i + 1].t - t) / 3 * after);
  }
  return std::make_shared<BCurve>(std::move(knots), std::move(poles));
}

// Gives the stops of cubic pieces that follow the way, or an empty list if a stretch still misses
// the tolerance after 12 halvings. Kinks must be among the places, because stops added between
// them count as smooth.
std::vector<Stop> HermiteStops(const Course& way, const std::vector<double>& places, double tolerance) {
  const auto between = [](const Stop& a, const Stop& b, double share) {
    const double s = share, way = b.t - a.t, rest = 1 - s;
    return rest * rest * ((1 + 2 * s) * a.point + s * way * a.after) +
           s * s * ((3 - 2 * s) * b.point - rest * way * b.before);
  };
  std::vector<Stop> fitted{StopAt(way, places.front())};
  const auto refine = [&](auto&& self, const Stop& a, const Stop& b, int depth) -> bool {
    // An error that changes sign at the middle would pass a test there, so a third is tested too.
    const Stop middle = SmoothStopAt(way, (a.t + b.t) / 2), third = SmoothStopAt(way, a.t + (b.t - a.t) / 3);
    const bool fits = Distance(between(a, b, 0.5), middle.point) < tolerance &&
                      Distance(between(a, b, 1.0 / 3), third.point) < tolerance;
    if (fits) fitted.push_back(b);
    // The left half goes first, so that the stops are added in rising order.
    return fits || (depth > 0 && self(self, a, middle, depth - 1) && self(self, middle, b, depth - 1));
  };
  for (size_t i = 1; i < places.size(); ++i) {
    // The last stop is copied because fitted grows inside refine, which could leave a reference
    // into it dangling.
    if (!refine(refine, Stop(fitted.back()), StopAt(way, places[i]), 12)) return {};
  }
  return fitted;
}

}  // namespace

// Needs three lists of equal length with at least two entries, and rising t.
std::shared_ptr<const BCurve> MakeHermite(const std::vector<double>& t, const std::vector<Vec3>& points,
                                          const std::vector<Vec3>& derivatives, bool periodic) {
  std::vector<Stop> stops;
  for (size_t i = 0; i < t.size(); ++i) stops.push_back({t[i], points[i], derivatives[i], derivatives[i]});
  return Join(stops, periodic);
}

std::vector<double> HermitePlaces(const Course& function, const std::vector<double>& places, double tolerance) {
  std::vector<double> fitted;
  for (const Stop& stop : HermiteStops(function, places, tolerance)) fitted.push_back(stop.t);
  return fitted;
}

std::shared_ptr<const BCurve> FitHermite(const Course& function, const std::vector<double>& places, double tolerance,
                                         bool periodic) {
  const std::vector<Stop> fitted = HermiteStops(function, places, tolerance);
  return fitted.empty() ? nullptr : Join(fitted, periodic);
}

// A curve that already reaches far enough, or is periodic, comes back as it is. A spline goes on
// straight; kinds not handled here give null.
CurvePtr MakeExtended(const CurvePtr& curve, const Interval& needed) {
  const Range range = curve->Parameters();
  if (range.periodic || (range.Contains(needed.low) && range.Contains(needed.high))) return curve;
  if (const auto* traced = As<IntersectionCurve>(curve)) return ExtendTraced(*traced, needed);
  const auto* spline = As<BCurve>(curve);
  if (!spline) return nullptr;
  Knots knots = spline->knots;
  std::vector<Pole> poles = spline->poles;
  if (!ExtendSpline(knots, needed, poles)) return nullptr;
  return std::make_shared<BCurve>(std::move(knots), std::move(poles), spline->tokens);
}

}  // namespace kernel
