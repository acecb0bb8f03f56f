/*
 * Evaluates curves and surfaces at parameters, with first and second derivatives, and finds the
 * parameters that lie nearest to a place. The shared search and the turning into the form's own
 * frame work through the virtual At alone, so they serve a spline and a surface evaluated by
 * callbacks alike. A spline is copied from the handed arrays, checked and given its frame before
 * its parameter ranges are read from the knots. A surface evaluated by callbacks asks for its
 * ranges first, because each evaluation brings its parameters into them.
 */
#include "constraints/freeform.h"

#include <algorithm>

#include "kernel/tolerances.h"

namespace QS3X160000 {
namespace {

// Steps in each direction. Both ends are sampled, so a curve is tried at 33 parameters and a
// surface at 33 * 33 = 1089.
constexpr int kSamples = 32;
constexpr int kMostSteps = 30;

}  // namespace

// A periodic range is wrapped by whole turns: with 0 to 4, 9.5 loses two turns and gives 1.5,
// while -1 has floor(-0.25) = -1 turns and gives 3. The upper end itself comes back as the lower
// one.
double FreeForm::Range::Inside(double t) const {
  if (!isPeriodic) return std::clamp(t, low, high);
  const double length = high - low, turns = std::floor((t - low) / length);
  return t - turns * length;
}

// The origin is taken off the position only. Derivatives are directions, so they are turned but
// not shifted.
FreeForm::Point FreeForm::InFrame(double u, double v) const {
  auto turned = [this](const Vec& a) { return Vec{Dot(a, frame_.x), Dot(a, frame_.y), Dot(a, frame_.z)}; };
  const Point p = At(u, v);
  return {turned(p.position - origin_), turned(p.u), turned(p.v), turned(p.uu), turned(p.uv), turned(p.vv)};
}

// The parameters that come in are the first candidate, and only a strictly nearer point replaces
// them, so the result is never farther away than the start. The samples find the right region, and
// the steps after them refine it.
void FreeForm::FindNearest(const Vec& place, double& u, double& v) const {
  auto distance = [&](double a, double b) { return Length(At(a, b).position - place); };
  double best = distance(u, v);
  auto sample = [](const Range& range, int i) { return range.low + (range.high - range.low) * i / kSamples; };
  for (int i = 0; i <= kSamples; ++i) {
    for (int j = 0; j <= (isSurface_ ? kSamples : 0); ++j) {
      const double a = sample(rangeU_, i), b = isSurface_ ? sample(rangeV_, j) : v;
      if (const double d = distance(a, b); d < best) best = d, u = a, v = b;
    }
  }
  // Steps to where the place lies straight above, halved while they lead away.
  for (int step = 0; step < kMostSteps; ++step) {
    const Point p = At(u, v);
    const Vec off = place - p.position;
    // Second derivatives of half the squared distance. A curve gets 1 for vv, so that with no
    // derivatives along v the determinant is just uu.
    const double uu = Dot(p.u, p.u) - Dot(off, p.uu), uv = Dot(p.u, p.v) - Dot(off, p.uv),
                 vv = isSurface_ ? Dot(p.v, p.v) - Dot(off, p.vv) : 1;
    const double fu = Dot(off, p.u), fv = isSurface_ ? Dot(off, p.v) : 0, det = uu * vv - uv * uv;
    // Where both are positive the distance curves upwards in all directions, and the full Newton
    // step heads for a minimum. Elsewhere that step could climb to a maximum or a saddle, so each
    // parameter follows its own tangent downhill instead.
    const bool isBowl = det > 0 && uu > 0;
    double du = isBowl ? (fu * vv - fv * uv) / det : fu / Dot(p.u, p.u);
    double dv = !isSurface_ ? 0 : isBowl ? (fv * uu - fu * uv) / det : fv / Dot(p.v, p.v);
    double a = u, b = v;
    // Tries the whole step first and then halves of it, down to 1/512 on the tenth try.
    for (int halving = 0; halving < 10; ++halving, du /= 2, dv /= 2) {
      a = rangeU_.Inside(u + du), b = isSurface_ ? rangeV_.Inside(v + dv) : v;
      if (distance(a, b) < best) break;
    }
    const double d = distance(a, b);
    // Even the shortest try came no nearer, so u and v stay at the best point found.
    if (d >= best) return;
    best = d, u = a, v = b;
  }
}

// The size is compared before any knot is indexed. Degree 3 with 4 control points, for example,
// needs 8 knots, and the range from knots[3] to knots[4] must have a length, because Inside
// divides by it.
bool Spline::Direction::IsValid() const {
  return degree >= 0 && count > degree && static_cast<int>(knots.size()) == count + degree + 1 &&
         std::ranges::is_sorted(knots) && knots[degree] < knots[count];
}

// The recurrence over the degrees. Derivatives are differences of the functions of lower degree.
Spline::Direction::Basis Spline::Direction::At(double t) const {
  t = std::clamp(t, knots[degree], knots[count]);
  // Finds the span that holds t and passes over repeated knots. It stops at count - 1, so the
  // upper end belongs to the last span. With degree 2, 4 control points and knots 0 0 0 1 2 2 2, t
  // = 1 gives span 3, and the first control point is 1.
  int span = degree;
  while (span + 1 < count && knots[span + 1] <= t) ++span;

  // Every degree is kept, because the derivatives start from the functions one and two degrees
  // lower.
  std::vector<std::vector<double>> byDegree(degree + 1);
  byDegree[0] = {1};
  for (int k = 1; k <= degree; ++k) {
    byDegree[k].assign(k + 1, 0);
    for (int i = 0; i < k; ++i) {
      const double low = knots[span - k + 1 + i], high = knots[span + 1 + i];
      // Each lower function is split between two neighbours in shares that add up to the whole, so
      // the functions of each degree sum to 1. In the example above they come to 0.5, 0.5 and 0.
      const double part = byDegree[k - 1][i] / (high - low);
      byDegree[k][i] += (high - t) * part;
      byDegree[k][i + 1] += (t - low) * part;
    }
  }
  // Turns values of one degree into derivatives of the next.
  auto raise = [&](const std::vector<double>& lower) {
    int const k = static_cast<int>(lower.size());
    std::vector<double> higher(k + 1);
    for (int i = 0; i < k; ++i) {
      // What one function loses its neighbour gains, so the derivatives sum to 0.
      double const part = k * lower[i] / (knots[span + 1 + i] - knots[span - k + 1 + i]);
      higher[i] -= part;
      higher[i + 1] += part;
    }
    return higher;
  };
  // The derivatives start as zeros of full length. Degree 0 has no first and degree 1 no second
  // derivative, yet callers can run over all three orders alike.
  Basis basis{span - degree, {byDegree[degree], std::vector<double>(degree + 1), std::vector<double>(degree + 1)}};
  if (degree > 0) basis.d[1] = raise(byDegree[degree - 1]);
  if (degree > 1) basis.d[2] = raise(raise(byDegree[degree - 2]));
  return basis;
}

bool Spline::Finish() {
  if (!u.IsValid() || !v.IsValid()) return false;
  // Put as a negation so that NaN is refused too. Positive weights keep the sum that At and PullAt
  // divide by above 0.
  if (std::ranges::any_of(weights, [](double weight) { return !(weight > 0); })) return false;
  // The frame follows from the points alone, so that it is the same in every copy: along to the furthest of them, and
  // aside to the one that lies furthest from that line.
  origin_ = points.front();
  auto furthest = [this](const Vec& along) {
    Vec most;
    for (Vec const& point : points) {
      Vec const arm = point - origin_, off = arm - along * Dot(arm, along);
      // A later point must be farther by more than the tolerance. Rounding between points that are
      // equally far thus does not change which one is chosen.
      if (Length(off) > Length(most) + kernel::kLinear) most = off;
    }
    return most;
  };
  const Vec far = furthest({});
  frame_ = FrameOf(far);
  const Vec aside = furthest(frame_.z);
  // When no point lies off the line, the axes that FrameOf chose are kept.
  if (aside != Vec()) frame_.x = Unit(aside), frame_.y = Cross(frame_.z, frame_.x);
  return true;
}

bool Spline::FindPlane(Rotation& frame) const {
  // The axes move round by one place, so that the normal of the two directions found in Finish
  // becomes z. The frame is written even when the answer is false.
  frame = {frame_.z, frame_.x, frame_.y};
  return std::ranges::all_of(points,
                             [&](const Vec& p) { return std::abs(Dot(p - origin_, frame.z)) < kernel::kLinear; });
}

std::unique_ptr<Spline> Spline::Make(const QS3X_QSN3_bs_data& data) {
  if (data.degree < 1 || data.count <= data.degree || !data.knots || !data.points) return nullptr;
  auto spline = std::make_unique<Spline>();
  spline->u = {data.degree, {data.knots, data.knots + data.count + data.degree + 1}, data.count};
  // A curve is treated as a surface with a single column: degree 0 over the knots 0 and 1 has one
  // function, which is 1 everywhere.
  spline->v = {0, {0, 1}, 1};
  for (int i = 0; i < data.count; ++i) {
    const double* const p = data.points + 3 * i;
    spline->points.push_back({p[0], p[1], p[2]});
  }
  if (data.weights && data.rationality == QS3X_QSN3_bs_rationality::Rational) {
    spline->weights.assign(data.weights, data.weights + data.count);
  }
  if (!spline->Finish()) return nullptr;
  spline->rigidity = data.rigidity;
  spline->isPeriodic = data.periodicity == QS3X_QSN3_bs_periodicity::Periodic;
  // Read only after Finish has accepted the data, since Range indexes the knots by degree and
  // count.
  spline->rangeU_ = spline->u.Range();
  spline->rangeU_.isPeriodic = spline->isPeriodic;
  return spline;
}

std::unique_ptr<Spline> Spline::Make(const QS3X_QSN3_bs_surface_data& data) {
  if (data.degreeU < 1 || data.degreeV < 1 || data.countU <= data.degreeU || data.countV <= data.degreeV ||
      !data.knotsU || !data.knotsV || !data.points) {
    return nullptr;
  }
  auto spline = std::make_unique<Spline>();
  spline->isSurface_ = true;
  spline->u = {data.degreeU, {data.knotsU, data.knotsU + data.countU + data.degreeU + 1}, data.countU};
  spline->v = {data.degreeV, {data.knotsV, data.knotsV + data.countV + data.degreeV + 1}, data.countV};
  const int count = data.countU * data.countV;
  for (int i = 0; i < count; ++i) {
    const double* const p = data.points + 3 * i;
    spline->points.push_back({p[0], p[1], p[2]});
  }
  if (data.weights && data.rationality == QS3X_QSN3_bs_rationality::Rational) {
    spline->weights.assign(data.weights, data.weights + count);
  }
  if (!spline->Finish()) return nullptr;
  spline->rangeU_ = spline->u.Range();
  spline->rangeV_ = spline->v.Range();
  // For a surface only the ranges tell of periodicity; the spline's own isPeriodic and its
  // rigidity keep their defaults.
  spline->rangeU_.isPeriodic = data.periodicityU == QS3X_QSN3_bs_periodicity::Periodic;
  spline->rangeV_.isPeriodic = data.periodicityV == QS3X_QSN3_bs_periodicity::Periodic;
  return spline;
}

FreeForm::Point Spline::At(double parameterU, double parameterV) const {
  // For a curve the second basis is 1 with zero derivatives, so all derivatives along v come out
  // as 0.
  const auto inU = u.At(rangeU_.Inside(parameterU)), inV = v.At(isSurface_ ? rangeV_.Inside(parameterV) : 0);
  // Weighted sums, by the orders of their derivatives.
  Vec sum[3][3];
  double weight[3][3] = {};
  for (int a = 0; a <= 2; ++a) {
    for (int b = 0; a + b <= 2; ++b) {
      for (size_t i = 0; i < inU.d[a].size(); ++i) {
        for (size_t j = 0; j < inV.d[b].size(); ++j) {
          // With 4 control points along v, the one at 2 along u and 1 along v has index 2 * 4 + 1
          // = 9.
          const size_t index = (inU.first + i) * v.count + inV.first + j;
          const double w = inU.d[a][i] * inV.d[b][j] * (weights.empty() ? 1 : weights[index]);
          sum[a][b] = sum[a][b] + points[index] * w;
          weight[a][b] += w;
        }
      }
    }
  }
  // The quotient rule.
  const double one = 1 / weight[0][0];
  Point p;
  // The order matters: the first derivatives use the position, and the second ones use both.
  // Without weights the sum is 1 and its derivatives are 0, up to rounding, so the sums pass
  // through unchanged.
  p.position = sum[0][0] * one;
  p.u = (sum[1][0] - p.position * weight[1][0]) * one;
  p.v = (sum[0][1] - p.position * weight[0][1]) * one;
  p.uu = (sum[2][0] - p.u * (2 * weight[1][0]) - p.position * weight[2][0]) * one;
  p.vv = (sum[0][2] - p.v * (2 * weight[0][1]) - p.position * weight[0][2]) * one;
  p.uv = (sum[1][1] - p.u * weight[0][1] - p.v * weight[1][0] - p.position * weight[1][1]) * one;
  return p;
}

Spline::Pull Spline::PullAt(double t) const {
  const auto basis = u.At(rangeU_.Inside(t));
  auto weighted = [&](int order) {
    std::vector<double> values = basis.d[order];
    for (size_t i = 0; i < values.size() && !weights.empty(); ++i) values[i] *= weights[basis.first + i];
    return values;
  };
  Pull pull{basis.first, weighted(0), weighted(1), weighted(2)};
  double sum = 0, slope = 0, bend = 0;
  for (const double w : pull.weight) sum += w;
  for (const double w : pull.slope) slope += w;
  for (const double w : pull.bend) bend += w;
  // Each share is divided before the slope and bend use it. Degree 1 halfway between weights 1 and
  // 3 has values 0.5 and 1.5, hence shares 0.25 and 0.75 and slopes -0.75 and 0.75. The shares sum
  // to 1, the slopes and bends to 0.
  for (size_t i = 0; i < pull.weight.size(); ++i) {
    pull.weight[i] /= sum;
    pull.slope[i] = (pull.slope[i] - pull.weight[i] * slope) / sum;
    pull.bend[i] = (pull.bend[i] - pull.slope[i] * 2 * slope - pull.weight[i] * bend) / sum;
  }
  return pull;
}

// Keeps a reference to the functions and the bare pointer, so both must outlive this surface.
AskedSurface::AskedSurface(const QS3X_QSN3_frustum_functions& ask, QS3X_QSN3_g_type type, void* g)
    : ask_(ask), type_(type), g_(g) {
  isSurface_ = true;
  int isOpenU = 1, isOpenV = 1;
  if (type == QS3X_QSN3_g_type::SweepSurface) {
    if (ask.sweep_limits) isOpenU = ask.sweep_limits(&rangeU_.low, &rangeU_.high, g);
    // Along the sweep the parameter has no limits to ask for; it gets a wide range that is not
    // periodic.
    rangeV_ = {-1e3, 1e3};
  } else if (ask.parametric_surface_limits) {
    ask.parametric_surface_limits(&isOpenU, &rangeU_.low, &rangeU_.high, &isOpenV, &rangeV_.low, &rangeV_.high, g);
  }
  rangeU_.isPeriodic = isOpenU == 0, rangeV_.isPeriodic = isOpenV == 0;

  // Must follow the ranges, which At uses. The frame keeps its default.
  origin_ = At((rangeU_.low + rangeU_.high) / 2, (rangeV_.low + rangeV_.high) / 2).position;
}

FreeForm::Point AskedSurface::At(double u, double v) const {
  u = rangeU_.Inside(u), v = rangeV_.Inside(v);
  double p[6][3] = {};
  if (type_ == QS3X_QSN3_g_type::SweepSurface) {
    if (ask_.sweep_evaluator) ask_.sweep_evaluator(p[0], p[1], p[3], g_, u);
    if (ask_.sweep_direction) ask_.sweep_direction(p[2], g_);
    // The sweep direction doubles as the derivative along v. The position is linear in v, so the
    // mixed and second derivatives along it stay 0.
    for (int i = 0; i < 3; ++i) p[0][i] += v * p[2][i];
  } else if (ask_.parametric_surface_evaluator) {
    ask_.parametric_surface_evaluator(p[0], p[1], p[2], p[3], p[4], p[5], g_, u, v);
  }
  auto vector = [&p](int i) { return Vec{p[i][0], p[i][1], p[i][2]}; };
  return {vector(0), vector(1), vector(2), vector(3), vector(4), vector(5)};
}

}  // namespace QS3X160000
