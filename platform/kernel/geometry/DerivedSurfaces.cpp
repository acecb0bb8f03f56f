// Surfaces made from curves and from other surfaces.
#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Search.h"

namespace kernel {

namespace {

// Takes away the share of v along unit, which must have length one. (3, 4, 5) across (0, 0, 1) is
// (3, 4, 0).
Vec3 Across(const Vec3& v, const Vec3& unit) { return v - Dot(v, unit) * unit; }

// The nearest parameter of a profile under a measure of its own: `square` of a point, `nearing` of a parameter.
template <class Square, class F>
double NearestOnProfile(const Curve& profile, Square&& square, F&& nearing, const double* guess) {
  const Range range = profile.Parameters();
  double t = guess ? *guess : 0;
  // A good guess saves the sampling of the whole profile. Where LeastNear fails from it, or there
  // is none, the squares at the samples show where to begin.
  if (guess && LeastNear(nearing, range, t)) return t;
  const CurveSamples samples = profile.Samples(range.Finite());
  std::vector<double> squares;
  for (const Vec3& p : samples.points) squares.push_back(square(p));
  return Least(nearing, samples.t, squares);
}

// Derivatives of the normal.
void Bending(const Jet& j, const Vec3& normal, Vec3& nu, Vec3& nv) {
  // The product rule on the cross product of j.u and j.v. Its share along the normal changes the
  // length and not the direction, so Across drops it. The size must not be zero, which is why
  // drawn-together edges go to BendingAtTip.
  const double size = Length(Cross(j.u, j.v));
  nu = Across(Cross(j.uu, j.v) + Cross(j.u, j.uv), normal) / size;
  nv = Across(Cross(j.uv, j.v) + Cross(j.u, j.vv), normal) / size;
}

// The same where an edge of the parameters is drawn together into a point: as the normals inside tell.
void BendingAtTip(const Surface& surface, Uv tip, const Vec3& normal, Vec3& nu, Vec3& nv) {
  const Domain domain = surface.Parameters();
  const auto slope = [&](const Range& range, double Uv::*which) {
    const bool isEndless = range.periodic || !std::isfinite(range.Length());
    // The step carries a sign that leads from the tip towards the middle, so both places asked for
    // lie inside. For a range from 0 to 2 it is 1e-4 at 0 and -1e-4 at 2.
    const double h = 1e-4 * (isEndless || tip.*which == range.Middle() ? 1 : range.Middle() - tip.*which);
    const auto inside = [&](double way) {
      Uv at = tip;
      at.*which += way;
      return surface.Normal(at);
    };
    // A one-sided difference that is exact for a parabola: with a + b t + c t² the terms in a and
    // c cancel and 2 h b remains. The normal at the tip itself is the one handed in.
    return (4 * inside(h) - inside(2 * h) - 3 * normal) / (2 * h);
  };
  nu = slope(domain.u, &Uv::u);
  nv = slope(domain.v, &Uv::v);
}

// How a foot moves when the point at a height over it does.
Vec3 FootMove(const Surface& surface, Uv foot, const Jet& j, double height, const Vec3& move) {
  // The point is foot + height * normal. Its move is split into shares along the two derivatives
  // of that sum and along the normal; the first two shares, applied to the surface's own
  // derivatives, move the foot. If they do not span space, the answer is zero.
  const Vec3 normal = surface.Normal(foot);
  Vec3 nu, nv;
  Bending(j, normal, nu, nv);
  const Vec3 u = j.u + height * nu, v = j.v + height * nv;
  const Vec3 rows[3] = {{u.x, v.x, normal.x}, {u.y, v.y, normal.y}, {u.z, v.z, normal.z}};
  Vec3 share;
  return Solve(rows, move, share) ? share.x * j.u + share.y * j.v : Vec3{};
}

// The derivative of a smooth function from five places, to some twelve digits.
template <class F>
Vec3 Difference(F&& f, double t, double scale) {
  // The weights cancel the error of the third order, so what remains falls with the fourth power
  // of h. For f = t they give (16 h - 4 h) / 12 h = 1.
  const double h = 1e-3 * scale;
  return (8 * (f(t + h) - f(t - h)) - (f(t + 2 * h) - f(t - 2 * h))) / (12 * h);
}

// Keeps the step of Difference small against a short range: a length of 0.02 gives h = 2e-5, while
// long and endless ranges give 1e-3.
double Scale(const Range& range) { return std::isfinite(range.Length()) ? std::min(range.Length(), 1.0) : 1.0; }

}  // namespace

SweptSurface::SweptSurface(CurvePtr profile, const Vec3& direction)
    : Surface(kClass), profile(std::move(profile)), direction(direction) {}

void SweptSurface::Evaluate(Uv at, int order, Jet& jet) const {
  Vec3 d[3];
  profile->Evaluate(at.u, order, d);
  // The braces clear the rest of the jet. So uv and vv stay zero, which is right because v enters
  // linearly and its direction is the same for every u.
  jet = {d[0] + at.v * direction};
  if (order > 0) jet.u = d[1], jet.v = direction;
  if (order > 1) jet.uu = d[2];
}

Uv SweptSurface::Nearest(const Vec3& p, const Uv* guess) const {
  // Sliding along the direction costs nothing, so the distance is measured square to it and the
  // search is left with u alone.
  const auto nearing = [&](double t) {
    Vec3 d[3];
    profile->Evaluate(t, 2, d);
    const Vec3 away = Across(d[0] - p, direction), slope = Across(d[1], direction);
    // Slope and bend are half the derivatives of the square, which leaves their zeros in place.
    // d[2] needs no Across, as away is already square to the direction.
    return Nearing{Dot(away, away), Dot(away, slope), Dot(slope, slope) + Dot(away, d[2])};
  };
  const auto square = [&](const Vec3& q) {
    const Vec3 away = Across(q - p, direction);
    return Dot(away, away);
  };
  const double u = NearestOnProfile(*profile, square, nearing, guess ? &guess->u : nullptr);
  // With u known, v is the height of p over the profile's point. This holds because the direction
  // has length one.
  return {u, Dot(p - profile->Point(u), direction)};
}

std::vector<Uv> SweptSurface::Feet(const Vec3& p) const {
  // Zeros of the slope are all places where the line to p is square to the surface, so farthest
  // feet are found along with nearest ones.
  const auto along = [&](double t) {
    Vec3 d[3];
    profile->Evaluate(t, 2, d);
    const Vec3 away = Across(d[0] - p, direction), slope = Across(d[1], direction);
    return Slope{Dot(away, slope), Dot(slope, slope) + Dot(away, d[2])};
  };
  std::vector<Uv> feet;
  for (double u : Zeros(along, profile->Steps(profile->Parameters().Finite()))) {
    feet.push_back({u, Dot(p - profile->Point(u), direction)});
  }
  return feet;
}

// Where there are any, they are whole straight lines, which run out of every face.
std::vector<Uv> SweptSurface::Extremes(const Vec3&) const { return {}; }

void SweptSurface::Breaks(int order, std::vector<double>& u, std::vector<double>&) const { u = profile->Breaks(order); }

void SweptSurface::Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const {
  u = profile->Steps(within.u);
  // The surface is straight along v, so the two ends are enough.
  v = {within.v.low, within.v.high};
}

SurfacePtr SweptSurface::Transformed(const Transform& move) const {
  // In a mirror the distance runs backwards, and the normal moves along.
  const Vec3 moved = move.Direction(direction);
  // A mirror turns the cross product of two mirrored vectors round. Reversing the direction turns
  // it round once more, so u cross v is again the mirrored normal.
  return std::make_shared<SweptSurface>(profile->Transformed(move), move.Reflects() ? -moved : moved);
}

Box SweptSurface::Bounds(const UvBox& within) const {
  const Box box = profile->Bounds(within.u);
  const auto moved = [&](double by) {
    // The range of v may be endless, and zero times infinity is no number. For the direction (0,
    // 0, 1) the test keeps x and y of the box as they are.
    const Vec3 shift{direction.x == 0 ? 0 : by * direction.x, direction.y == 0 ? 0 : by * direction.y,
                     direction.z == 0 ? 0 : by * direction.z};
    return Box{box.low + shift, box.high + shift};
  };
  // Each point moves in a straight line between the two shifted boxes, so a box round both holds
  // everything between.
  return moved(within.v.low).Add(moved(within.v.high));
}

SpunSurface::SpunSurface(CurvePtr profile, const Vec3& location, const Vec3& axis)
    : Surface(kClass), profile(std::move(profile)), frame(location, axis) {}

void SpunSurface::Evaluate(Uv at, int order, Jet& jet) const {
  Vec3 d[3];
  profile->Evaluate(at.u, order, d);
  const double c = std::cos(at.v), s = std::sin(at.v);
  // Turns a vector about the axis by the angle v: the share along the axis stays, the rest goes
  // round.
  const auto turn = [&](const Vec3& v) { return c * v + s * Cross(frame.z, v) + (1 - c) * Dot(frame.z, v) * frame.z; };
  const Vec3 out = turn(d[0] - frame.origin);
  jet = {frame.origin + out};
  // Turning moves a point by the cross product of the axis with its arm, so v is measured in
  // radians and jet.v vanishes on the axis.
  if (order > 0) jet.u = turn(d[1]), jet.v = Cross(frame.z, out);
  if (order > 1) jet.uu = turn(d[2]), jet.uv = Cross(frame.z, jet.u), jet.vv = -Across(out, frame.z);
}

namespace {

// The profile in the half-plane through the axis: distance from it and height along it, with derivatives.
struct Meridian {
  // Index 0 holds the value, 1 and 2 the first and second derivative by the profile's parameter.
  double s[3], z[3];

  Meridian(const Curve& profile, const Frame& frame, double t) {
    Vec3 d[3];
    profile.Evaluate(t, 2, d);
    const Vec3 out = Across(d[0] - frame.origin, frame.z), slope = Across(d[1], frame.z);
    s[0] = Length(out);
    // On the axis the quotient would be zero by zero. The distance grows there on either side at
    // the rate of the slope across the axis, so its length is taken.
    s[1] = s[0] > 0 ? Dot(out, slope) / s[0] : Length(slope);
    // Follows from deriving s² = out · out twice. With out = (3, 4, 0), slope = (1, 0, 0) and no
    // second derivative, s is 5, s' is 0.6 and s'' is (1 - 0.36) / 5 = 0.128.
    s[2] = s[0] > 0 ? (Dot(slope, slope) + Dot(out, d[2]) - s[1] * s[1]) / s[0] : 0;
    z[0] = Dot(d[0] - frame.origin, frame.z);
    z[1] = Dot(d[1], frame.z);
    z[2] = Dot(d[2], frame.z);
  }
  Nearing To(double toS, double toZ) const {
    // The square of the distance in the half-plane, with half its derivatives as in
    // SweptSurface::Nearest. A negative toS stands for a point on the other side of the axis.
    const double ds = s[0] - toS, dz = z[0] - toZ;
    return {ds * ds + dz * dz, ds * s[1] + dz * z[1], s[1] * s[1] + z[1] * z[1] + ds * s[2] + dz * z[2]};
  }
};

// The turn that brings the profile's point at u over a direction.
double TurnTo(const Curve& profile, const Frame& frame, double u, const Vec3& local) {
  const Vec3 from = frame.Local(profile.Point(u));
  // On the axis every turn serves equally well, so zero is chosen instead of an angle made from
  // rounding errors.
  if (std::hypot(local.x, local.y) < kAngular || std::hypot(from.x, from.y) < kAngular) return 0;
  // The profile need not lie at angle zero, so its own angle is taken off. From 30 degrees to a
  // direction at 10 it is -20, wrapped to 340.
  return Range{{0, kTurn}, true}.Wrap(Angle(local.x, local.y) - Angle(from.x, from.y));
}

}  // namespace

Uv SpunSurface::Nearest(const Vec3& p, const Uv* guess) const {
  const Vec3 local = frame.Local(p);
  const double s = std::hypot(local.x, local.y);
  // The surface can turn the profile to face p, so distance from the axis and height along it
  // decide u, and TurnTo adds the angle afterwards.
  const auto nearing = [&](double t) { return Meridian(*profile, frame, t).To(s, local.z); };
  const auto square = [&](const Vec3& q) {
    const Vec3 there = frame.Local(q);
    const double ds = std::hypot(there.x, there.y) - s, dz = there.z - local.z;
    return ds * ds + dz * dz;
  };
  const double u = NearestOnProfile(*profile, square, nearing, guess ? &guess->u : nullptr);
  return {u, TurnTo(*profile, frame, u, local)};
}

std::vector<Uv> SpunSurface::Feet(const Vec3& p) const {
  const Vec3 local = frame.Local(p);
  const double s = std::hypot(local.x, local.y);
  const std::vector<double> steps = profile->Steps(profile->Parameters().Finite());
  std::vector<Uv> feet;
  // The plane through p and the axis cuts the surface on both sides. Side -1 looks for feet beyond
  // the axis; TurnTo reads just x and y, so the changed sign of z does no harm.
  const auto add = [&](double side) {
    const auto along = [&](double t) {
      const Nearing n = Meridian(*profile, frame, t).To(side * s, local.z);
      return Slope{n.slope, n.bend};
    };
    for (double u : Zeros(along, steps)) feet.push_back({u, TurnTo(*profile, frame, u, side * local)});
  };
  add(1);
  // For a point on the axis both sides are the same, and the second pass would list each foot
  // twice.
  if (s >= kLinear) add(-1);
  return feet;
}

std::vector<Uv> SpunSurface::Extremes(const Vec3& direction) const {
  const Vec3 local = frame.Turned(direction);
  const double s = std::hypot(local.x, local.y);
  const std::vector<double> steps = profile->Steps(profile->Parameters().Finite());
  std::vector<Uv> places;
  const auto add = [&](double side) {
    const auto rise = [&](double t) {
      const Meridian m(*profile, frame, t);
      // The rise of the profile along the direction once it is turned towards it or away from it.
      // Where its slope is zero the normal is parallel to the direction.
      return Slope{side * s * m.s[1] + local.z * m.z[1], side * s * m.s[2] + local.z * m.z[2]};
    };
    for (double u : Zeros(rise, steps)) places.push_back({u, TurnTo(*profile, frame, u, side * local)});
  };
  add(1);
  if (s >= kAngular) add(-1);
  return places;
}

void SpunSurface::Breaks(int order, std::vector<double>& u, std::vector<double>&) const { u = profile->Breaks(order); }

void SpunSurface::Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const {
  u = profile->Steps(within.u);
  // Steps round the axis are those of a unit circle, whatever the distance from the axis.
  v = Circle({}, 1).Steps(within.v);
}

SurfacePtr SpunSurface::Transformed(const Transform& move) const {
  // No sign changes in a mirror: the turn about the mirrored axis runs against the mirrored turn,
  // so v runs backwards by itself and the normal moves along.
  return std::make_shared<SpunSurface>(profile->Transformed(move), move.Point(frame.origin), move.Direction(frame.z));
}

Box SpunSurface::Bounds(const UvBox& within) const {
  // A ball round the profile's box, turned all the way.
  const Box box = profile->Bounds(within.u);
  const Vec3 local = frame.Local(box.Centre());
  // Half the diagonal reaches every corner from the centre. With the centre 5 from the axis and a
  // reach of 2, the cylinder has radius 7 and goes 2 up and down. The range of v is not used, so
  // the box may be larger than needed.
  const double reach = box.Diagonal() / 2, radius = std::hypot(local.x, local.y) + reach;
  return Cylinder(frame, radius).Bounds({{0, kTurn}, {local.z - reach, local.z + reach}});
}

OffsetSurface::OffsetSurface(SurfacePtr under, double distance)
    : Surface(kClass), under(std::move(under)), distance(distance) {}

void OffsetSurface::Evaluate(Uv at, int order, Jet& jet) const {
  const auto evaluate = [&](Uv place, Jet& j) {
    Jet beneath;
    under->Evaluate(place, 2, beneath);
    const Vec3 normal = under->NormalOf(beneath, place);
    Vec3 nu, nv;
    // Where a derivative vanishes the cross product does too, and Bending would divide by zero.
    if (SamePoint(beneath.u, {}) || SamePoint(beneath.v, {})) {
      BendingAtTip(*under, place, normal, nu, nv);
    } else {
      Bending(beneath, normal, nu, nv);
    }
    j.p = beneath.p + distance * normal;
    j.u = beneath.u + distance * nu;
    j.v = beneath.v + distance * nv;
  };
  // The place alone needs just the normal, for which first derivatives beneath are enough.
  if (order == 0) {
    Jet beneath;
    under->Evaluate(at, 1, beneath);
    jet.p = beneath.p + distance * under->NormalOf(beneath, at);
    return;
  }
  evaluate(at, jet);
  if (order < 2) return;
  const Domain domain = Parameters();
  // Exact second derivatives would need third ones from the surface beneath, which are not asked
  // for. So the exact first derivatives are differenced, at four more places for each of the
  // three.
  const auto slope = [&](Uv place, Vec3 Jet::*which) {
    Jet j;
    evaluate(place, j);
    return j.*which;
  };
  const double u = Scale(domain.u), v = Scale(domain.v);
  jet.uu = Difference([&](double t) { return slope({t, at.v}, &Jet::u); }, at.u, u);
  jet.uv = Difference([&](double t) { return slope({t, at.v}, &Jet::v); }, at.u, u);
  jet.vv = Difference([&](double t) { return slope({at.u, t}, &Jet::v); }, at.v, v);
}

Curvature OffsetSurface::CurvatureAt(Uv at) const {
  Curvature c = under->CurvatureAt(at);
  // The radius of curvature changes by the distance: k = -0.5 moved out by 2 becomes -0.5 / 2 =
  // -0.25, radius 2 turned into 4.
  c.k1 /= 1 - distance * c.k1, c.k2 /= 1 - distance * c.k2;
  // Past the centre of one of them they change places.
  if (c.k1 < c.k2) std::swap(c.k1, c.k2), c.first = c.second, c.second = Cross(c.normal, c.first);
  return c;
}

// Both surfaces share their normals and parameters, so a foot beneath is a foot here. Feet and
// Extremes rest on the same.
Uv OffsetSurface::Nearest(const Vec3& p, const Uv* guess) const { return under->Nearest(p, guess); }

double OffsetSurface::Height(const Vec3& p, Vec3* gradient, Uv* guess) const {
  return under->Height(p, gradient, guess) - distance;
}

std::vector<Uv> OffsetSurface::Feet(const Vec3& p) const { return under->Feet(p); }

std::vector<Uv> OffsetSurface::Extremes(const Vec3& direction) const { return under->Extremes(direction); }

void OffsetSurface::Breaks(int order, std::vector<double>& u, std::vector<double>& v) const {
  under->Breaks(order, u, v);
}

void OffsetSurface::Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const {
  under->Steps(within, u, v);
}

SurfacePtr OffsetSurface::Transformed(const Transform& move) const {
  // The distance keeps its sign in a mirror, as the normals of the surface beneath move along, and
  // grows with the scale.
  return std::make_shared<OffsetSurface>(under->Transformed(move), distance * move.Scale());
}

Box OffsetSurface::Bounds(const UvBox& within) const { return under->Bounds(within).Grown(std::abs(distance)); }

BlendSurface::BlendSurface(SurfacePtr first, SurfacePtr second, double firstRadius, double secondRadius, CurvePtr spine)
    : Surface(kClass),
      surfaces{std::move(first), std::move(second)},
      radii{firstRadius, secondRadius},
      spine(std::move(spine)) {}

void BlendSurface::Foot(int side, double v, Vec3 d[2]) const {
  const auto find = [this, side](double t, Vec3* found) { FindFoot(side, t, found); };
  // For classes below BX_CLASS_bsurf the foot is found anew each time. For others the rail of that
  // side is asked first, and FindFoot steps in where it gives no answer.
  if (surfaces[side]->Class() < BX_CLASS_bsurf || !rails_[side].Tell(v, 1, d, *spine, find)) find(v, d);
}

void BlendSurface::FindFoot(int side, double v, Vec3 d[2]) const {
  Vec3 centre[2];
  spine->Evaluate(v, 1, centre);
  const Surface& surface = *surfaces[side];
  // A foot interpolated between known ones keeps Nearest close to the right place on surfaces that
  // are costly to search; the simpler classes start from zero.
  const Uv guess = surface.Class() < BX_CLASS_bsurf ? Uv{} : feet_[side].Near(v, *spine, surface);
  const Uv foot = surface.Nearest(centre[0], &guess);
  Jet j;
  surface.Evaluate(foot, 2, j);
  d[0] = j.p;
  // The centre stands at the signed radius over the surface, so its move along the spine gives the
  // move of the foot.
  d[1] = FootMove(surface, foot, j, radii[side], centre[1]);
}

const BlendSurface::Section& BlendSurface::At(double v) const {
  // Evaluate, Normal and Nearest often ask about one v in turn, so the last section is kept. The
  // reference returned is overwritten by the next call with another v.
  if (last_.v == v) return last_;
  Section section{.v = v};
  Vec3 s[3];
  spine->Evaluate(v, 2, s);
  const double speed = Length(s[1]);
  // Here turn is the derivative of the unit tangent. The spine's speed must not be zero.
  const Vec3 tangent = s[1] / speed, turn = Across(s[2], tangent) / speed;
  section.centre[0] = s[0];
  section.centre[1] = s[1];

  Vec3 foot[2];
  Foot(0, v, foot);
  const double r = std::abs(radii[0]);
  // Square to the spine also where its tangent is known less well than its places.
  section.toFoot[0] = Across(foot[0] - s[0], tangent) / r;
  section.toFoot[1] = (foot[1] - s[1]) / r;
  // Together with toFoot this spans the plane across the spine. The angle u starts at the first
  // foot and grows towards onward.
  section.onward[0] = Cross(tangent, section.toFoot[0]);
  section.onward[1] = Cross(turn, section.toFoot[0]) + Cross(tangent, section.toFoot[1]);
  return last_ = section;
}

void BlendSurface::Evaluate(Uv at, int order, Jet& jet) const {
  const double r = std::abs(radii[0]);
  // A copy, because slope calls At with other values and would change a section held by reference.
  const Section section = At(at.v);  // others are asked for below
  jet.p = section.centre[0] + r * section.Out(at.u, 0);
  if (order < 1) return;
  jet.u = r * section.Along(at.u, 0);
  jet.v = section.centre[1] + r * section.Out(at.u, 1);
  if (order < 2) return;
  jet.uu = -r * section.Out(at.u, 0);
  jet.uv = r * section.Along(at.u, 1);
  const auto slope = [&](double v) {
    const Section& near = At(v);
    return near.centre[1] + r * near.Out(at.u, 1);
  };
  // A section holds first derivatives alone, so the second one along the spine comes from
  // differences.
  jet.vv = Difference(slope, at.v, Scale(spine->Parameters()));
}

Vec3 BlendSurface::Normal(Uv at) const { return At(at.v).Out(at.u, 0); }

Curvature BlendSurface::CurvatureAt(Uv at) const {
  Vec3 s[3];
  spine->Evaluate(at.v, 2, s);
  const Vec3 normal = Normal(at), along = Unit(s[1]);
  const double r = std::abs(radii[0]), bend = Dot(s[2], normal) / Dot(s[1], s[1]);
  // Along the spine its own bend is carried out to the radius. On a ring of radius 5 with r = 1
  // the outer side has bend -0.2, giving -0.2 / 1.2 = -1/6; the inner side gives 0.2 / 0.8 = 1/4.
  // Round the section it is -1 / r.
  return {normal, along, Cross(normal, along), bend / (1 - r * bend), -1 / r};
}

double BlendSurface::NearestOnSpine(const Vec3& p, const Uv* guess) const {
  double v = guess ? guess->v : 0;
  const bool isFound = guess && LeastNear(NearingTo(*spine, p), spine->Parameters(), v);
  return isFound ? v : spine->Nearest(p, spine->Parameters().Finite());
}

Uv BlendSurface::Nearest(const Vec3& p, const Uv* guess) const {
  const double v = NearestOnSpine(p, guess);
  const Section& section = At(v);
  const Vec3 out = p - section.centre[0];
  // The angle needs no division by the radius or by the distance, as both shares carry the same
  // factor.
  return {Angle(Dot(out, section.toFoot[0]), Dot(out, section.onward[0])), v};
}

double BlendSurface::Height(const Vec3& p, Vec3* gradient, Uv* guess) const {
  // A guess whose u is no number asks for the foot to be written but offers no start, so the
  // search gets none.
  const Uv* const known = guess && !std::isnan(guess->u) ? guess : nullptr;
  // Without a guess nobody receives the foot, and the height needs just v, which saves making a
  // section.
  const Uv foot = guess ? Nearest(p, known) : Uv{0, NearestOnSpine(p, known)};
  if (guess) *guess = foot;
  const Vec3 out = p - spine->Point(foot.v);
  if (gradient) *gradient = Unit(out);
  return Length(out) - std::abs(radii[0]);
}

// The normals at one place of the spine are all those across it.
std::vector<Uv> BlendSurface::Extremes(const Vec3& direction) const {
  const Interval whole = spine->Parameters().Finite();
  std::vector<double> across = spine->Extremes(direction, whole);
  const double middle = whole.Middle();
  const bool isLevel = std::abs(Dot(spine->Tangent(middle), Unit(direction))) < kAngular;
  // A spine that lies level throughout has no single extreme place, so its middle stands for all.
  if (across.empty() && isLevel) across.push_back(middle);
  std::vector<Uv> places;
  for (const double v : across) {
    const Section& section = At(v);
    // Each section is a circle, with one point facing along the direction and one against it.
    for (const double side : {1.0, -1.0})
      places.push_back({Angle(side * Dot(direction, section.toFoot[0]), side * Dot(direction, section.onward[0])), v});
  }
  return places;
}

void BlendSurface::Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const {
  u = Circle({}, 1).Steps(within.u);
  v = spine->Steps(within.v);
}

SurfacePtr BlendSurface::Transformed(const Transform& move) const {
  // In a mirror the angle grows from the first foot to the second when the spine runs the other way.
  const CurvePtr way = spine->Transformed(move);
  const auto moved = std::make_shared<BlendSurface>(surfaces[0]->Transformed(move), surfaces[1]->Transformed(move),
                                                    radii[0] * move.Scale(), radii[1] * move.Scale(),
                                                    move.Reflects() ? way->Reversed() : way);
  // Take copies the feet just for moves that keep size and handedness. Otherwise, as when the
  // spine is reversed, they are found again when first needed.
  for (const int side : {0, 1}) moved->feet_[side].Take(feet_[side], move);
  return moved;
}

Box BlendSurface::Bounds(const UvBox& within) const { return spine->Bounds(within.v).Grown(std::abs(radii[0])); }

SurfacePtr MakeSwept(CurvePtr profile, const Vec3& direction) {
  const Vec3 d = Unit(direction);
  if (!profile || !IsFinite(direction) || Length(d) == 0) return nullptr;
  if (const auto* line = As<Line>(profile)) {
    if (Parallel(line->direction, d)) return nullptr;
    // The normal is line cross direction, the same order as u cross v on a swept surface, so the
    // plane faces the same way.
    return MakePlane({line->position, Cross(line->direction, d), line->direction});
  }
  const auto* circle = As<Circle>(profile);
  if (circle && Parallel(circle->frame.z, d)) return MakeCylinder(circle->frame, circle->radius);
  return std::make_shared<SweptSurface>(std::move(profile), Frame({}, direction).z);
}

SurfacePtr MakeSpun(CurvePtr profile, const Vec3& location, const Vec3& axis) {
  if (!profile || !IsFinite(location) || !IsFinite(axis) || Length(axis) < kAngular) return nullptr;
  const Frame frame(location, axis);
  if (const auto* line = As<Line>(profile)) {
    const Vec3 from = line->position - frame.origin, out = Across(from, frame.z);
    const double height = Dot(from, frame.z), rise = Dot(line->direction, frame.z);
    if (Parallel(line->direction, frame.z)) return MakeCylinder(frame, Length(out));
    if (std::abs(rise) < kAngular) return MakePlane(frame.MovedTo(frame.At(0, 0, height)));
    // A line that meets the axis makes the nappe on which its own position lies.
    const Vec3 across = Across(line->direction, frame.z);
    // The line's parameter where it comes nearest to the axis. Lines parallel to the axis have
    // returned above, so the divisor is not zero. A line that passes the axis at a distance goes
    // on to SpunSurface.
    const double toAxis = -Dot(out, across) / Dot(across, across);
    if (Length(out + toAxis * across) < kLinear) {
      const Vec3 apex = line->position + toAxis * line->direction;
      // From a position 3 off the axis with direction -0.6 across and 0.8 up, toAxis is 5 and the
      // apex lies 4 higher. The position is below it, so up is -0.8 and the cone opens downwards.
      const double up = toAxis <= 0 ? rise : -rise;
      return MakeCone({apex, up > 0 ? frame.z : -frame.z, frame.x}, 0, std::atan2(Length(across), std::abs(rise)));
    }
  }
  if (const auto* circle = As<Circle>(profile)) {
    const Vec3 from = circle->frame.origin - frame.origin, out = Across(from, frame.z);
    const double height = Dot(from, frame.z), major = Length(out);
    if (Parallel(circle->frame.z, frame.z)) {
      // A circle centred on the axis slides along itself and sweeps no area; any other covers part
      // of a plane.
      return major < kLinear ? nullptr : MakePlane(frame.MovedTo(frame.At(0, 0, height)));
    }
    // The circle's plane holds the axis when its normal is square both to the axis and to the way
    // to the centre.
    const bool inPlane =
        std::abs(Dot(circle->frame.z, frame.z)) < kAngular && std::abs(Dot(circle->frame.z, out)) < kLinear;
    if (major < kLinear) {
      // A circle centred on the axis makes a sphere, but one tilted out of the axis's plane does
      // not and stays a SpunSurface. So does a ring whose circle reaches over the axis.
      if (inPlane) return MakeSphere(frame.MovedTo(frame.At(0, 0, height)), circle->radius);
    } else if (inPlane && major >= circle->radius) {
      return MakeTorus(frame.MovedTo(frame.At(0, 0, height)), major, circle->radius);
    }
  }
  return std::make_shared<SpunSurface>(std::move(profile), location, frame.z);
}

SurfacePtr MakeBlend(SurfacePtr a, SurfacePtr b, double radiusA, double radiusB, const Vec3& near, const Box& within) {
  // The centre of a ball that touches both surfaces lies on both offsets, so their intersection
  // holds the possible spines. The piece nearest to near wins; if there is none, MakeBlendAlong
  // returns null for the empty spine.
  const SurfacePtr overA = MakeOffset(a, radiusA), overB = MakeOffset(b, radiusB);
  if (!overA || !overB) return nullptr;
  CurvePtr spine;
  double least = kEndless;
  for (const MeetingPiece& piece : IntersectSurfaces(overA, overB, within).pieces) {
    if (!piece.curve) continue;
    const double distance = Distance(piece.curve->Point(piece.curve->Nearest(near, piece.interval)), near);
    if (distance < least) spine = piece.curve, least = distance;
  }
  return MakeBlendAlong(std::move(a), std::move(b), radiusA, radiusB, std::move(spine));
}

SurfacePtr MakeBlendAlong(SurfacePtr a, SurfacePtr b, double radiusA, double radiusB, CurvePtr spine) {
  if (!a || !b || !spine || std::abs(radiusA) < kLinear) return nullptr;
  // One ball touches both surfaces, so the radii may differ in sign, which tells the side, but not
  // in size.
  if (std::abs(std::abs(radiusA) - std::abs(radiusB)) > kLinear) return nullptr;
  if (const auto* line = As<Line>(spine)) return MakeCylinder({line->position, line->direction}, std::abs(radiusA));
  if (const auto* circle = As<Circle>(spine)) return MakeTorus(circle->frame, circle->radius, std::abs(radiusA));
  // The angle grows from the first foot to the second when the spine runs the right way.
  const double middle = spine->Parameters().Finite().Middle();
  const Vec3 centre = spine->Point(middle);
  Vec3 toA, toB;
  a->Height(centre, &toA);
  b->Height(centre, &toB);
  // The foot lies against the gradient for a positive radius and along it for a negative one. In
  // the cross product of the two ways just the product of the signs remains.
  const double side = radiusA * radiusB > 0 ? 1 : -1;
  if (side * Dot(spine->Tangent(middle), Cross(toA, toB)) < 0) spine = spine->Reversed();
  return std::make_shared<BlendSurface>(std::move(a), std::move(b), radiusA, radiusB, std::move(spine));
}

}  // namespace kernel
