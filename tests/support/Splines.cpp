/*
 * Rewrites a body so that its planes, round surfaces, lines, circles and ellipses become B-splines
 * of the same shape. Arcs start as weighted poles on a circle of radius 1; curves stretch them by
 * their radii, and surfaces combine them with a profile that turns about an axis. The body is
 * changed in place within one kernel change: faces are read first, edges are replaced next, and
 * the surfaces come last.
 */
#include "support/Splines.h"

#include <map>
#include <stdexcept>

#include "kernel/bx.h"
#include "kernel/model/Call.h"
#include "kernel/model/Session.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Walk.h"

using namespace kernel;

namespace {

// Poles of an arc of radius 1 about the origin, x and y with weights, in pieces of a quarter at most.
std::vector<Pole> ArcPoles(const Interval& within, Knots& knots) {
  // The 1e-9 keeps a quarter that is a little too long by rounding from being cut in two. A full
  // turn gives 4 pieces and 9 poles.
  const int pieces = std::max(1, static_cast<int>(std::ceil(within.Length() / (kPi / 2) - 1e-9)));
  knots = {2, {within.low}, within.Length() > kTurn - 1e-9};
  std::vector<Pole> poles;
  for (int i = 0; i <= 2 * pieces; ++i) {
    const double share = 0.5 * i / pieces, weight = i % 2 ? std::cos(within.Length() / pieces / 2) : 1;
    // Every second pole lies off the circle, at 1 / weight from the origin, where the tangents at
    // its neighbours meet. Its coordinates times its weight are thus the plain cosine and sine;
    // for a quarter the weight is cos(pi / 4) = 0.707.
    poles.push_back({std::cos(within.At(share)), std::sin(within.At(share)), 0, weight});
    if (i % 2 == 0) knots.values.insert(knots.values.end(), 2, within.At(share));
  }
  knots.values.push_back(knots.values.back());
  return poles;
}
Pole PoleAt(const Vec3& p, double weight) { return {p.x * weight, p.y * weight, p.z * weight, weight}; }
Knots Straight(const Interval& within) { return {1, {within.low, within.low, within.high, within.high}}; }

// What turns about an axis: at each pole the distance from it, the height, and the weight.
struct Profile {
  std::vector<Pole> poles;
  Knots knots;
};
SurfacePtr Spin(const Frame& frame, const Profile& profile, const Interval& within, bool isTurned) {
  Knots knots;
  std::vector<Pole> round = ArcPoles(within, knots), poles;
  // Poles in reverse order turn the normal round. The knots can stay, as they are evenly spaced.
  if (isTurned) std::reverse(round.begin(), round.end());
  for (const Pole& r : round)
    for (const Pole& p : profile.poles) {
      // `r.x` already carries its weight and `p.x` does not, so the weight is divided out before
      // `PoleAt` multiplies by both.
      const double far = p.x / r.w;
      poles.push_back(PoleAt(frame.At(far * r.x, far * r.y, p.y), r.w * p.w));
    }
  return MakeBSurface(knots, profile.knots, poles);
}
Profile Tube(double major, double minor, const Interval& within) {
  Profile profile;
  // The distance is cut off at the axis. A sphere from pole to pole has major 0 and gets the
  // distances 0, r, r, r, 0.
  for (const Pole& p : ArcPoles(within, profile.knots))
    profile.poles.push_back({std::max(major + minor * p.x / p.w, 0.0), minor * p.y / p.w, 0, p.w});
  return profile;
}

Interval Wider(const Interval& within, const Range& range) {
  // Widening must not make a stretch overlap itself, so one that lacks less than 0.3 of a period
  // becomes a whole one: of 6.283, 6.0 is made full while 5.9 grows to 6.1.
  if (range.periodic && within.Length() > range.Length() - 0.3) return {within.low, within.low + range.Length()};
  const Interval wider{within.low - 0.1, within.high + 0.1};
  return range.periodic ? wider : Interval{range.Clamp(wider.low), range.Clamp(wider.high)};
}

}  // namespace

CurvePtr AsSpline(const Curve& curve, const Interval& within) {
  const auto* circle = As<Circle>(curve);
  const auto* ellipse = As<Ellipse>(curve);
  // Whatever is neither circle nor ellipse is taken for a line and becomes the straight way
  // between its two ends.
  if (!circle && !ellipse)
    return MakeBCurve(Straight(within), {PoleAt(curve.Point(within.low), 1), PoleAt(curve.Point(within.high), 1)});
  const Frame& frame = circle ? circle->frame : ellipse->frame;
  Knots knots;
  std::vector<Pole> poles;
  for (const Pole& p : ArcPoles(within, knots)) {
    const double x = p.x / p.w, y = p.y / p.w;
    poles.push_back(PoleAt(
        circle ? frame.At(circle->radius * x, circle->radius * y) : frame.At(ellipse->major * x, ellipse->minor * y),
        p.w));
  }
  return MakeBCurve(knots, poles);
}

SurfacePtr AsSpline(const Surface& surface, const UvBox& within, bool isTurned) {
  const Domain domain = surface.Parameters();
  const Interval u = Wider(within.u, domain.u), v = Wider(within.v, domain.v);
  if (const auto* plane = As<Plane>(surface)) {
    std::vector<Pole> poles;
    for (const double s : {u.low, u.high})
      for (const double t : {v.low, v.high})
        poles.push_back(PoleAt(plane->frame.At(isTurned ? u.low + u.high - s : s, t), 1));
    return MakeBSurface(Straight(u), Straight(v), poles);
  }
  // A cylinder or cone needs just two profile poles, as its radius is linear in v: radius 5 and
  // tan 1 from v = -0.1 to 2.1 give 4.9 and 7.1.
  const auto slanted = [&](const Frame& frame, double low, double high) {
    return Spin(frame, {{{low, v.low, 0, 1}, {high, v.high, 0, 1}}, Straight(v)}, u, isTurned);
  };
  if (const auto* round = As<Cylinder>(surface)) return slanted(round->frame, round->radius, round->radius);
  if (const auto* cone = As<Cone>(surface))
    return slanted(cone->frame, cone->radius + v.low * cone->tan, cone->radius + v.high * cone->tan);
  if (const auto* ball = As<Sphere>(surface)) return Spin(ball->frame, Tube(0, ball->radius, v), u, isTurned);
  const auto* ring = As<Torus>(surface);
  return Spin(ring->frame, Tube(ring->major, ring->minor, v), u, isTurned);
}

void WriteAsSplines(int body) {
  Model& model = TheModel();
  const auto write = [&] {
    std::map<int, SurfacePtr> surfaces;
    bool isTurned = false;
    for (const int face : TagsOf(model, kFaces, model.Get<Body>(body))) {
      const Patch patch = PatchOf(model, face);
      surfaces[face] = AsSpline(*patch.surface, UvBoxOf(patch), isTurned = !isTurned);
      // The turned spline has the opposite normal, so the flag flips too and the face keeps its
      // outer side.
      if (isTurned) model.Modify<Face>(face).forward = !patch.forward;
    }
    for (const int edge : TagsOf(model, kEdges, model.Get<Body>(body))) {
      const Edge& record = model.Get<Edge>(edge);
      Require(As<BCurve>(CurveOf(model, record)) == nullptr);  // two edges on one curve: that is too short now
      // The spline runs over the same interval, so the edge keeps its t0 and t1.
      const CurvePtr spline = AsSpline(*CurveOf(model, record), {record.t0, record.t1});
      model.Modify<Geometry>(record.curve).value = spline;
    }
    for (const auto& [face, surface] : surfaces) model.Modify<Geometry>(model.Get<Face>(face).surface).value = surface;
  };
  if (Change("splines", write) != 0) throw std::runtime_error("the body cannot be written as splines");
}
