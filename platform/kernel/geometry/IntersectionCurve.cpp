#include "kernel/geometry/IntersectTrace.h"
#include "kernel/geometry/Search.h"
#include "kernel/geometry/Work.h"

namespace kernel {
namespace {

constexpr double kTouching = 1e-6;  // sine of the angle between surfaces that give no curve of their own

}  // namespace

bool TwoSurfaces::Pull(Vec3& p, const Vec3* across) {
  const Vec3 start = p;
  for (int i = 0; i < 30; ++i) {
    ++workDone;
    const double a = a_->Height(p, &normals_[0], &feet_[0]), b = b_->Height(p, &normals_[1], &feet_[1]);
    const Vec3 along = Cross(normals_[0], normals_[1]);
    if (Length(along) < kTouching) return false;
    const Vec3 rows[3] = {normals_[0], normals_[1], across ? *across : Unit(along)};
    Vec3 step;
    if (!Solve(rows, {-a, -b, across ? Dot(start - p, *across) : 0}, step)) return false;
    p += step;
    const double size = Length(step);
    if (size <= 1e-15 * (1 + Length(p)) || (i > 5 && size < 1e-13 * (1 + Length(p)))) return true;
  }
  return false;
}

bool TwoSurfaces::Holds(const Vec3& p, double beyond) const {
  const auto holds = [&](const Surface& surface) { return Distance(p, surface.Point(surface.Nearest(p))) < beyond; };
  return holds(*a_) && holds(*b_);
}

IntersectionCurve::IntersectionCurve(SurfacePtr a, SurfacePtr b, std::shared_ptr<const BCurve> chart)
    : Curve(kClass), a(std::move(a)), b(std::move(b)), chart(std::move(chart)) {
  const auto touchesAt = [&](double share) {
    const Vec3 p = this->chart->Point(Parameters().At(share));
    Vec3 normals[2];
    this->a->Height(p, &normals[0]), this->b->Height(p, &normals[1]);
    return Length(Cross(normals[0], normals[1])) < kTouching;
  };
  touches_ = touchesAt(0.1) && touchesAt(0.37) && touchesAt(0.5) && touchesAt(0.78);
}

void IntersectionCurve::Evaluate(double t, int order, Vec3* d) const {
  if (touches_) return chart->Evaluate(t, order, d);
  Vec3 q[4];
  chart->Evaluate(t, order + 1, q);
  const Vec3 along = Unit(q[1]);
  TwoSurfaces both(*a, *b);
  Vec3 p = q[0];
  // They may touch in single places.
  if (!both.Pull(p, &along)) {
    std::copy(q, q + order + 1, d);
    return;
  }
  d[0] = p;
  if (order < 1) return;

  // Derivatives of: on a, on b, and (p - q) q' = 0.
  const Vec3 rows[3] = {both.NormalA(), both.NormalB(), q[1]}, aside = p - q[0];
  Solve(rows, {0, 0, Dot(q[1], q[1]) - Dot(aside, q[2])}, d[1]);
  if (order < 2) return;
  const auto bend = [&](const Surface& surface, const Uv* guess) {
    const Curvature c = surface.CurvatureAt(surface.Nearest(p, guess));
    const double first = Dot(d[1], c.first), second = Dot(d[1], c.second);
    return c.k1 * first * first + c.k2 * second * second;
  };
  Solve(
      rows,
      {bend(*a, both.FootA()), bend(*b, both.FootB()), Dot(q[1], q[2]) - 2 * Dot(q[2], d[1] - q[1]) - Dot(aside, q[3])},
      d[2]);
}

double IntersectionCurve::Nearest(const Vec3& p, const Interval& within) const {
  double t = chart->Nearest(p, within);
  // The chart runs so near that it bends alike.
  const auto nearing = [&](double at) {
    Vec3 d[2], q[3];
    Evaluate(at, 1, d);
    chart->Evaluate(at, 2, q);
    const Vec3 away = d[0] - p;
    return Nearing{Dot(away, away), Dot(away, d[1]), Dot(d[1], d[1]) + Dot(away, q[2])};
  };
  LeastNear(nearing, {within}, t);
  return t;
}

std::vector<double> IntersectionCurve::Extremes(const Vec3& direction, const Interval& within) const {
  // The chart runs so near that its extremes are a step or two from the true ones.
  std::vector<double> places = chart->Extremes(direction, within);
  for (double& t : places) {
    for (int i = 0; i < 3; ++i) {
      Vec3 d[3];
      Evaluate(t, 2, d);
      const double step = Dot(d[1], direction) / Dot(d[2], direction);
      if (std::abs(step) < 1e-3 * within.Length()) t = within.Clamp(t - step);
    }
  }
  return places;
}

CurvePtr IntersectionCurve::Transformed(const Transform& move) const {
  return MakeIntersectionCurve(a->Transformed(move), b->Transformed(move), chart->Transformed(move));
}

CurvePtr IntersectionCurve::Reversed() const { return MakeIntersectionCurve(a, b, chart->Reversed()); }

CurvePtr MakeIntersectionCurve(SurfacePtr a, SurfacePtr b, CurvePtr chart) {
  if (!a || !b || !As<BCurve>(chart)) return nullptr;
  return std::make_shared<IntersectionCurve>(std::move(a), std::move(b), std::static_pointer_cast<const BCurve>(chart));
}

}  // namespace kernel
