/*
 * Finds points where two surfaces meet, by repeated steps onto their tangent planes, and builds on
 * that a curve whose rough course is a spline, the chart. A parameter is first put to the chart;
 * the point there is pulled onto both surfaces within the plane across the chart's direction, and
 * the derivatives follow from the same three conditions. Nearest and Extremes likewise start from
 * the chart's answer and refine it. Where the surfaces touch, the pull has no answer and the chart
 * itself stands in, with heights kept for touching ends to lead over to the true curve.
 */
#include <algorithm>
#include <bit>
#include <cstdint>

#include "kernel/geometry/IntersectTrace.h"
#include "kernel/geometry/Search.h"
#include "kernel/geometry/Work.h"

namespace kernel {
namespace {

constexpr double kTouching = 1e-6;  // sine of the angle between surfaces that give no curve of their own

}  // namespace

// The step to where both tangent planes meet; false where they nearly fall together.
bool TwoSurfaces::Solve(const Vec3& p, const Vec3& start, const Vec3* across, const double (&heights)[2],
                        Vec3& step) const {
  const Vec3 along = Cross(normals_[0], normals_[1]);
  if (Length(along) < kTouching) return false;
  // Without a plane to keep to, the third row forbids moving along the common direction, so the
  // step is the shortest onto both tangent planes. With one, it brings the point back into the
  // plane through start.
  const Vec3 rows[3] = {normals_[0], normals_[1], across ? *across : Unit(along)};
  // A point 0.2 above a surface where 0 is wanted gives -0.2, a move against the normal.
  return kernel::Solve(rows, {over_[0] - heights[0], over_[1] - heights[1], across ? Dot(start - p, *across) : 0},
                       step);
}

bool TwoSurfaces::Pull(Vec3& p, const Vec3* across) {
  const Surface* const surfaces[2] = {a_, b_};
  for (const int i : {0, 1})
    if (surfaces[i]->Class() >= BX_CLASS_bsurf && std::isnan(feet_[i].u)) feet_[i] = surfaces[i]->Nearest(p);
  // A failed try leaves p and feet_ as they were, so the loop below starts from the same point.
  // The loop moves p itself, so p may have shifted when false comes back.
  if (PullFromFeet(p, across)) return true;
  const Vec3 start = p;
  double last = kEndless;
  for (int i = 0; i < 30; ++i) {
    ++workDone;
    const double heights[2] = {a_->Height(p, &normals_[0], &feet_[0]), b_->Height(p, &normals_[1], &feet_[1])};
    Vec3 step;
    if (!Solve(p, start, across, heights, step)) return false;
    p += step;
    // Only rounding is left of a step that no longer shrinks.
    const double size = Length(step), precise = 1e-15 * (1 + Length(p));
    // At length 1 from the origin precise is 2e-15: a step that small ends the run, and one below
    // 2e-13 does so once it fails to halve.
    if (size <= precise || (size < 100 * precise && size > last / 2)) return true;
    last = size;
  }
  return false;
}

// Where the feet are nearly known, each step brings them along with the point. False when that leads nowhere.
bool TwoSurfaces::PullFromFeet(Vec3& p, const Vec3* across) {
  const Surface* const surfaces[2] = {a_, b_};
  const auto isFree = [&](int i) { return surfaces[i]->Class() >= BX_CLASS_bsurf; };
  if (!isFree(0) && !isFree(1)) return false;
  for (const int i : {0, 1})
    if (isFree(i) && std::isnan(feet_[i].u)) return false;
  // Work goes on in copies, handed over only on success; normals_ is overwritten either way.
  Vec3 at = p;
  Uv feet[2] = {feet_[0], feet_[1]};
  double last = kEndless;
  for (int k = 0; k < 10; ++k) {
    ++workDone;
    Jet jets[2];
    double heights[2];
    for (const int i : {0, 1}) {
      if (!isFree(i)) {
        heights[i] = surfaces[i]->Height(at, &normals_[i]);
        continue;
      }
      surfaces[i]->Evaluate(feet[i], 1, jets[i]);
      normals_[i] = Cross(jets[i].u, jets[i].v);
      const double size = Length(normals_[i]);
      // Fails where the u and v directions nearly coincide or one vanishes, as at a pole. Written
      // with a negation so that NaN fails too.
      if (!(size > kTouching * Length(jets[i].u) * Length(jets[i].v))) return false;
      normals_[i] = normals_[i] / size;
      // This is the height over the tangent plane at the foot, not over the surface itself; it
      // becomes exact as foot and point close up.
      heights[i] = Dot(at - jets[i].p, normals_[i]);
    }
    Vec3 step;
    // p still holds the starting point here, so the plane across stays fixed while at moves.
    if (!Solve(at, p, across, heights, step)) return false;
    at += step;
    double moved = Length(step);
    for (const int i : {0, 1}) {
      if (!isFree(i)) continue;
      const Vec3 way = at - jets[i].p;
      // The move from the old foot to the new point, expressed in u and v, takes the foot along
      // without a search.
      const Uv rate = RateOf(jets[i], way);
      const Domain domain = surfaces[i]->Parameters();
      feet[i] = {feet[i].u + rate.u, feet[i].v + rate.v};
      // A periodic parameter may run on past its seam; any other must stay in its domain, but for
      // a small allowance.
      if (!domain.u.periodic && !domain.u.Contains(feet[i].u, kLinear / 100)) return false;
      if (!domain.v.periodic && !domain.v.Contains(feet[i].v, kLinear / 100)) return false;
      // The gap between point and old foot counts as well, so a small step alone does not pass for
      // an arrival.
      moved = std::max(moved, Length(way));
    }
    if (moved < 1e-11 + 1e-14 * Length(at)) {
      p = at, feet_[0] = feet[0], feet_[1] = feet[1];
      return true;
    }
    // Each round must at least halve the movement; otherwise Pull goes over to its slower steps.
    if (!(moved < last / 2)) return false;
    last = moved;
  }
  return false;
}

bool TwoSurfaces::Holds(const Vec3& p, double beyond) const {
  // Where the foot is known nothing need be searched for, unless there seems to be none.
  const auto holds = [&](const Surface& surface, const Uv& foot) {
    const auto isNear = [&](const Uv* guess) { return Distance(p, surface.Point(surface.Nearest(p, guess))) < beyond; };
    return (!std::isnan(foot.u) && isNear(&foot)) || isNear(nullptr);
  };
  return holds(*a_, feet_[0]) && holds(*b_, feet_[1]);
}

IntersectionCurve::IntersectionCurve(SurfacePtr a, SurfacePtr b, std::shared_ptr<const BCurve> chart)
    : Curve(kClass), a(std::move(a)), b(std::move(b)), chart(std::move(chart)) {
  // The parameters a, b and chart hide the members and have been moved from, hence this->
  // throughout the body.
  const auto touchesAt = [&](double share) {
    const Vec3 p = this->chart->Point(Parameters().At(share));
    Vec3 normals[2];
    this->a->Height(p, &normals[0]), this->b->Height(p, &normals[1]);
    return Length(Cross(normals[0], normals[1])) < kTouching;
  };
  // Touching at all four unevenly spread places is taken as touching all along; Evaluate then
  // answers from the chart alone.
  touches_ = touchesAt(0.1) && touchesAt(0.37) && touchesAt(0.5) && touchesAt(0.78);
  const auto isDerived = [](const SurfacePtr& surface) {
    return surface->Class() == BX_CLASS_offset || surface->Class() == BX_CLASS_blendsf;
  };
  isDear_ = isDerived(this->a) || isDerived(this->b);
  const std::vector<double>& knots = this->chart->knots.values;
  if (touches_ || this->chart->knots.periodic) return;
  for (const bool isLast : {false, true}) {
    if (!touchesAt(isLast)) continue;
    const double end = Parameters().At(isLast);
    // Repeated end knots are passed over. With knots 0 0 0 0 1 2 2 2 2 the start gets way 1, and
    // the end, which looks back to 1, gets way -1.
    const auto next = isLast ? std::lower_bound(knots.begin(), knots.end(), end) - 1
                             : std::upper_bound(knots.begin(), knots.end(), end);
    const Vec3 p = this->chart->Point(end);
    crossings_.push_back({end, *next - end, {this->a->Height(p), this->b->Height(p)}});
  }
}

// The heights kept for a touching end, with two derivatives. They fade over one knot span from
// full at s = 0 through half at s = 0.5 to none at s = 1, level at both ends, so the curve leaves
// the chart's end without a jump. A negative way still gives s from 0 to 1.
IntersectionCurve::Over IntersectionCurve::OverAt(double t) const {
  Over over{};
  for (const Crossing& crossing : crossings_) {
    const double s = (t - crossing.at) / crossing.way;
    if (s < 0 || s >= 1) continue;
    const double shares[] = {(1 - s) * (1 - s) * (1 + 2 * s), 6 * s * (s - 1) / crossing.way,
                             (12 * s - 6) / (crossing.way * crossing.way)};
    for (const int order : {0, 1, 2})
      for (const int side : {0, 1}) over[order][side] = shares[order] * crossing.over[side];
  }
  return over;
}

void IntersectionCurve::Evaluate(double t, int order, Vec3* d) const {
  if (touches_) return chart->Evaluate(t, order, d);
  if (isDear_ && places_.Tell(t, order, d, *chart, [this](double place, Vec3* found) { Find(place, 1, found); }))
    return;
  constexpr std::size_t kPlaces = 16;
  if (known_.empty()) known_.resize(kPlaces);
  // The top four bits of the product pick one of the 16 places. A newcomer displaces what was
  // there, and a result of higher order also serves lower ones.
  Known& known = known_[(std::bit_cast<std::uint64_t>(t) * 0x9E3779B97F4A7C15u) >> 60];
  if (known.t != t || known.order < order) {
    Known found{.t = t, .order = order};
    Find(t, order, found.d.data());
    known = found;
  }
  std::copy_n(known.d.begin(), order + 1, d);
}

void IntersectionCurve::Find(double t, int order, Vec3* d) const {
  // The chart is needed one order higher than asked, so order may be 2 at most.
  Vec3 q[4];
  chart->Evaluate(t, order + 1, q);
  const Vec3 along = Unit(q[1]);
  const auto footOn = [&](const Surface& surface, const FeetAlong& feet) {
    return surface.Class() < BX_CLASS_bsurf ? kNoGuess : feet.Near(t, *chart, surface);
  };
  const Over over = OverAt(t);
  TwoSurfaces both(*a, *b, footOn(*a, feetA_), footOn(*b, feetB_), over[0]);
  Vec3 p = q[0];
  // They may touch in single places.
  if (!both.Pull(p, &along)) {
    std::copy(q, q + order + 1, d);
    return;
  }
  d[0] = p;
  if (order < 1) return;

  // Derivatives of: so far over a and b, and (p - q) q' = 0.
  const Vec3 rows[3] = {both.NormalA(), both.NormalB(), q[1]}, aside = p - q[0];
  // The last row is the plane condition differentiated once: p' q' = q' q' - (p - q) q''.
  Solve(rows, {over[1][0], over[1][1], Dot(q[1], q[1]) - Dot(aside, q[2])}, d[1]);
  if (order < 2) return;
  const auto bend = [&](const Surface& surface, const Uv* guess) {
    // Going along d[1], the surface bends away from its tangent plane by its principal curvatures,
    // weighted with the squared parts of d[1] along their directions.
    const Curvature c = surface.CurvatureAt(std::isnan(guess->u) ? surface.Nearest(p) : *guess);
    const double first = Dot(d[1], c.first), second = Dot(d[1], c.second);
    return c.k1 * first * first + c.k2 * second * second;
  };
  Solve(rows,
        {over[2][0] + bend(*a, both.FootA()), over[2][1] + bend(*b, both.FootB()),
         Dot(q[1], q[2]) - 2 * Dot(q[2], d[1] - q[1]) - Dot(aside, q[3])},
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
    // The squared distance with half its first and second derivatives. Taking the chart's second
    // derivative lets Evaluate stop at order 1.
    return Nearing{Dot(away, away), Dot(away, d[1]), Dot(d[1], d[1]) + Dot(away, q[2])};
  };
  LeastNear(nearing, {within}, t);
  return t;
}

std::vector<double> IntersectionCurve::Extremes(const Vec3& direction, const Interval& within) const {
  // The chart runs so near that its extremes are a step or two from the true ones.
  std::vector<double> places = chart->Extremes(direction, within);
  for (double& t : places) {
    double share = 1;
    for (int i = 0; i < 3 && share > 1e-5; ++i) {
      Vec3 d[3];
      Evaluate(t, 2, d);
      const double step = Dot(d[1], direction) / Dot(d[2], direction);
      share = std::abs(step) / within.Length();
      // Over a length of 10 a step of 0.005 is taken, but one of 0.02 is refused and t stays, as
      // it does when the division gives no finite number.
      if (share < 1e-3) t = within.Clamp(t - step);
    }
  }
  return places;
}

CurvePtr IntersectionCurve::Transformed(const Transform& move) const {
  const CurvePtr moved = MakeIntersectionCurve(a->Transformed(move), b->Transformed(move), chart->Transformed(move));
  // The feet found so far move along with the surfaces, so the new curve need not search for them
  // afresh.
  if (const auto* curve = As<IntersectionCurve>(moved))
    curve->feetA_.Take(feetA_, move), curve->feetB_.Take(feetB_, move);
  return moved;
}

CurvePtr IntersectionCurve::Reversed() const { return MakeIntersectionCurve(a, b, chart->Reversed()); }

CurvePtr MakeIntersectionCurve(SurfacePtr a, SurfacePtr b, CurvePtr chart) {
  // The cast below rests on this check that the chart is a BCurve.
  if (!a || !b || !As<BCurve>(chart)) return nullptr;
  return std::make_shared<IntersectionCurve>(std::move(a), std::move(b), std::static_pointer_cast<const BCurve>(chart));
}

}  // namespace kernel
