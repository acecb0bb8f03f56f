/*
 * Works out, from the derivatives a surface gives through Evaluate, what does not depend on its
 * kind: points, normals, curvature, heights and places nearest to a point. Feet and Extremes hand
 * a function of the parameters to AllStationary, which starts Newton from the grid that Steps lays
 * over the domain. Settle instead runs downhill from one place and stays within the range. The
 * free functions at the end tell the kinds apart with As: MakeOffset moves a surface along its
 * normal, while LiesOn and Coincident compare two surfaces within the tolerances.
 */
#include "kernel/geometry/Surface.h"

#include "kernel/geometry/Farthest.h"

namespace kernel {

namespace {

// A function over the parameters with what Newton needs to find where it is stationary.
struct Bend {
  double f = 0, u = 0, v = 0, uu = 0, uv = 0, vv = 0;
};

// Half the square is taken so that its slopes are plain products: the derivative of away·away / 2
// along u is away·Pu. The second derivatives add the bend of the surface to the products of the
// tangents.
Bend SquaredDistance(const Surface& surface, const Vec3& p, Uv at) {
  Jet j;
  surface.Evaluate(at, 2, j);
  const Vec3 away = j.p - p;
  return {Dot(away, away) / 2,
          Dot(away, j.u),
          Dot(away, j.v),
          Dot(j.u, j.u) + Dot(away, j.uu),
          Dot(j.u, j.v) + Dot(away, j.uv),
          Dot(j.v, j.v) + Dot(away, j.vv)};
}

// Height is linear in the point, so its derivatives are those of the surface projected on the
// direction. Both slopes vanish where the direction is square to both tangents, which is where the
// normal runs along it.
Bend HeightAlong(const Surface& surface, const Vec3& direction, Uv at) {
  Jet j;
  surface.Evaluate(at, 2, j);
  return {Dot(j.p, direction),  Dot(j.u, direction),  Dot(j.v, direction),
          Dot(j.uu, direction), Dot(j.uv, direction), Dot(j.vv, direction)};
}

double Into(const Range& range, double t) { return range.periodic ? range.Wrap(t) : range.Clamp(t); }

// Plain Newton towards a stationary place inside the domain; false when it leaves or does not settle, or when the first
// step leads farther than it may.
template <class F>
bool Stationary(F&& f, const Domain& domain, Uv& at, const Uv& first) {
  for (int i = 0; i < 30; ++i) {
    const Bend b = f(at);
    const double determinant = b.uu * b.vv - b.uv * b.uv;
    // Written as a negation so that a NaN determinant is turned away as well as a zero one.
    if (!(std::abs(determinant) > 0)) return false;
    // Cramer's rule for the matrix of second derivatives times the step = minus the slopes. With
    // uu = 2, vv = 4, uv = 0 and slopes 2 and 4 the determinant is 8 and the step is (-1, -1).
    const Uv step{(b.v * b.uv - b.u * b.vv) / determinant, (b.u * b.uv - b.v * b.uu) / determinant};
    if (i == 0 && (std::abs(step.u) > first.u || std::abs(step.v) > first.v)) return false;
    const Uv next{at.u + step.u, at.v + step.v};
    // On the way a parameter may overshoot its range by an eighth of the length and come back; the
    // place it settles on is held to 1e-12 below. Periodic parameters run on freely over the seam
    // and are wrapped at the end.
    if ((!domain.u.periodic && !domain.u.Contains(next.u, domain.u.Length() / 8)) ||
        (!domain.v.periodic && !domain.v.Contains(next.v, domain.v.Length() / 8))) {
      return false;
    }
    at = next;
    if (std::abs(step.u) <= 1e-14 * (1 + std::abs(at.u)) && std::abs(step.v) <= 1e-14 * (1 + std::abs(at.v))) {
      const bool inside = (domain.u.periodic || domain.u.Contains(at.u, 1e-12)) &&
                          (domain.v.periodic || domain.v.Contains(at.v, 1e-12));
      at = {Into(domain.u, at.u), Into(domain.v, at.v)};
      return inside;
    }
  }
  return false;
}

// Newton starts from each crossing of the grid, and many starts end in the same place. They are
// told apart by their points in space, not by parameters, since at a seam or a pole different
// parameters give one point.
template <class F>
std::vector<Uv> AllStationary(F&& f, const Surface& surface) {
  const Domain domain = surface.Parameters();
  std::vector<double> us, vs;
  surface.Steps({domain.u, domain.v}, us, vs);
  // To what lies farther off others are nearer.
  const auto reachOf = [](const std::vector<double>& steps) {
    double longest = 0;
    for (size_t i = 1; i < steps.size(); ++i) longest = std::max(longest, steps[i] - steps[i - 1]);
    // Three times the widest gap of the grid: steps 0, 1, 3 have a widest gap of 2 and give a
    // reach of 6. The two parameters have a reach of their own, as their units may differ.
    return 3 * longest;
  };
  const Uv reach{reachOf(us), reachOf(vs)};
  std::vector<Uv> found;
  std::vector<Vec3> points;
  for (double u : us) {
    for (double v : vs) {
      Uv at{u, v};
      if (!Stationary(f, domain, at, reach)) continue;
      const Vec3 p = surface.Point(at);
      if (std::any_of(points.begin(), points.end(), [&](const Vec3& q) { return SamePoint(p, q); })) continue;
      found.push_back(at);
      points.push_back(p);
    }
  }
  return found;
}

}  // namespace

// Solves the normal equations of u·Pu + v·Pv = tangent, so a part of the tangent that leaves the
// tangent plane is ignored. With Pu = (2, 0, 0), Pv = (0, 1, 0) and the tangent (4, 3, 0): a = 8,
// b = 3, d = 4, and the rates are (2, 3).
Uv RateOf(const Jet& jet, const Vec3& tangent) {
  const double uu = Dot(jet.u, jet.u), uv = Dot(jet.u, jet.v), vv = Dot(jet.v, jet.v);
  const double a = Dot(jet.u, tangent), b = Dot(jet.v, tangent), d = uu * vv - uv * uv;
  // d over uu * vv is the squared sine of the angle between the derivatives, so this catches a
  // sine up to 1e-12 and also a derivative of no length. Then the parameters are taken one by one,
  // and one that does not move the point gets rate 0.
  if (d <= 1e-24 * uu * vv || d == 0) return {uu > 0 ? a / uu : 0, vv > 0 ? b / vv : 0};
  return {(a * vv - b * uv) / d, (b * uu - a * uv) / d};
}

Surface::~Surface() = default;

Vec3 Surface::Point(Uv at) const {
  Jet jet;
  Evaluate(at, 0, jet);
  return jet.p;
}

Vec3 Surface::Normal(Uv at) const {
  Jet jet;
  Evaluate(at, 1, jet);
  return NormalOf(jet, at);
}

Vec3 Surface::NormalOf(const Jet& jet, Uv at) const {
  const Vec3 normal = Cross(jet.u, jet.v);
  // The product shrinks to nothing against the larger square when one derivative vanishes or both
  // run alike; its direction would then be rounding.
  if (Length(normal) > kAngular * std::max(Dot(jet.u, jet.u), Dot(jet.v, jet.v))) return Unit(normal);

  // An edge of the parameters is drawn together into a point here: two normals just inside lead to it.
  const Domain domain = Parameters();
  // A finite range is left towards its middle by a share of the way, so the place stays inside
  // from either end. A periodic or endless one has no end to stay clear of and moves by the amount
  // itself.
  const auto inward = [](const Range& range, double t, double way) {
    if (range.periodic || !std::isfinite(range.Length())) return t + way;
    return t + (range.Middle() - t) * way;
  };
  const auto look = [&](double way) {
    Jet beside;
    Evaluate({inward(domain.u, at.u, way), inward(domain.v, at.v, way)}, 1, beside);
    return Unit(Cross(beside.u, beside.v));
  };
  // Extrapolates to the edge: if the normal changes as n + c·h, then 2(n + c·h) - (n + 2c·h) = n,
  // so the error of first order drops out.
  return Unit(2 * look(1e-7) - look(2e-7));
}

// A guess whose u is NaN, as in kNoGuess, is not passed on as a start, yet it still receives the
// foot, so a row of calls can hand the same variable on.
double Surface::Height(const Vec3& p, Vec3* gradient, Uv* guess) const {
  const Uv foot = Nearest(p, guess && !std::isnan(guess->u) ? guess : nullptr);
  if (guess) *guess = foot;
  Jet jet;
  Evaluate(foot, 1, jet);
  const Vec3 normal = NormalOf(jet, foot);
  if (gradient) *gradient = normal;
  return Dot(p - jet.p, normal);
}

double Surface::DistanceTo(const Vec3& p) const {
  // Leans on the order of the class numbers: kinds numbered below BX_CLASS_bsurf answer by their
  // height, the others by the distance to the nearest point itself.
  return class_ < BX_CLASS_bsurf ? std::abs(Height(p)) : Distance(p, Point(Nearest(p)));
}

// Newton on half the squared distance, with the parameters kept in range and steps shortened until
// they do not lead away. The place is changed as it goes, so after false it holds the last one
// reached and not the guess.
bool Surface::Settle(const Vec3& p, Uv& at) const {
  const Domain domain = Parameters();
  const auto into = [](const Range& range, double t) { return range.periodic ? t : range.Clamp(t); };
  // An end of the range holds what would leave it.
  const auto held = [](const Range& range, double t, double slope) {
    // The square falls against its slope: a positive slope at the low end or a negative one at the
    // high end would push the parameter out.
    return !range.periodic && ((t <= range.low && slope > 0) || (t >= range.high && slope < 0));
  };
  at = {into(domain.u, at.u), into(domain.v, at.v)};
  for (int i = 0; i < 40; ++i) {
    Jet j;
    Evaluate(at, 2, j);
    const Vec3 away = j.p - p;
    const double u = Dot(away, j.u), v = Dot(away, j.v), square = Dot(away, away);
    const bool holdU = held(domain.u, at.u, u), holdV = held(domain.v, at.v, v);
    double uu = Dot(j.u, j.u), uv = Dot(j.u, j.v), vv = Dot(j.v, j.v);
    const double fullUu = uu + Dot(away, j.uu), fullUv = uv + Dot(away, j.uv), fullVv = vv + Dot(away, j.vv);
    // Far from the surface the full form may lead away: then its first part alone is sure to come nearer.
    const bool isFull = fullUu > 0 && fullVv > 0 && (holdU || holdV || fullUu * fullVv > fullUv * fullUv);
    // The full matrix must be positive definite for its step to lead downhill. With a parameter
    // held, the step below uses the diagonal alone, so the determinant is not asked for then.
    if (isFull) uu = fullUu, uv = fullUv, vv = fullVv;
    Uv step;
    if (holdU || holdV) {
      if (!holdU && uu > 0) step.u = -u / uu;
      if (!holdV && vv > 0) step.v = -v / vv;
    } else {
      const double determinant = uu * vv - uv * uv;
      // The tangents are all but parallel or one has vanished, as at a pole, and two parameters
      // cannot be solved for.
      if (!(determinant > 1e-14 * uu * vv)) return false;
      step = {(v * uv - u * vv) / determinant, (u * uv - v * uu) / determinant};
    }
    Uv next{into(domain.u, at.u + step.u), into(domain.v, at.v + step.v)};
    // The next one would be the square of it.
    const double way = std::abs(next.u - at.u) * Length(j.u) + std::abs(next.v - at.v) * Length(j.v);
    // This early end needs the full form, whose steps shrink quadratically near the answer. With
    // the first part alone the error may shrink just by a steady factor, so a short step does not
    // prove that the answer is near.
    if (isFull && way < 1e-3 * kLinear) {
      at = next;
      break;
    }
    // Tries shares 1, 1/2, 1/4 down to 1/512; if none comes nearer, the last is taken. The small
    // allowance keeps rounding from refusing a good step close to the foot.
    for (double share = 1; share > 1e-3; share /= 2) {
      next = {into(domain.u, at.u + share * step.u), into(domain.v, at.v + share * step.v)};
      const Vec3 there = Point(next) - p;
      if (Dot(there, there) <= square * (1 + 1e-12) + 1e-30) break;
    }
    const bool settled = std::abs(next.u - at.u) <= 1e-15 * (1 + std::abs(at.u)) &&
                         std::abs(next.v - at.v) <= 1e-15 * (1 + std::abs(at.v));
    at = next;
    if (settled) break;
  }
  at = {domain.u.Wrap(at.u), domain.v.Wrap(at.v)};
  return true;
}

std::vector<Uv> Surface::Feet(const Vec3& p) const {
  return AllStationary([&](Uv at) { return SquaredDistance(*this, p, at); }, *this);
}

std::vector<Uv> Surface::Extremes(const Vec3& direction) const {
  return AllStationary([&](Uv at) { return HeightAlong(*this, direction, at); }, *this);
}

// A kind without jumps adds nothing and leaves the lists as they were.
void Surface::Breaks(int, std::vector<double>&, std::vector<double>&) const {}

void Surface::Steps(const UvBox& within, std::vector<double>& u, std::vector<double>& v) const {
  constexpr int kSteps = 16;
  // Shares 0, 1/16 and so on up to 1 make 17 values with both ends. They are appended, so the
  // caller brings empty lists if it wants just these.
  for (int i = 0; i <= kSteps; ++i) {
    u.push_back(within.u.At(double(i) / kSteps));
    v.push_back(within.v.At(double(i) / kSteps));
  }
}

Curvature Surface::CurvatureAt(Uv at) const {
  Jet j;
  Evaluate(at, 2, j);
  // Where the derivatives do not span a plane the division by ux and vy below would fail, so the
  // place is moved by about a millionth towards the inside. At the upper pole of a sphere v is
  // above 0 and goes down by 1e-6.
  if (Length(Cross(j.u, j.v)) <= kAngular * std::max(Dot(j.u, j.u), Dot(j.v, j.v))) {
    const Domain domain = Parameters();
    at.u += domain.u.periodic ? 0 : (domain.u.Clamp(0) - at.u) * 1e-6;
    at.v += (at.v > domain.v.Clamp(0) ? -1e-6 : 1e-6);
    Evaluate(at, 2, j);
  }
  Curvature c;
  c.normal = Normal(at);
  // In an orthonormal basis of the tangent plane the second form is a symmetric matrix.
  const Vec3 x = Unit(j.u), y = Cross(c.normal, x);
  const double ux = Length(j.u), vx = Dot(j.v, x), vy = Dot(j.v, y);
  const double l = Dot(j.uu, c.normal), m = Dot(j.uv, c.normal), n = Dot(j.vv, c.normal);
  // With Pu = ux·x and Pv = vx·x + vy·y the form gives l = a·ux², m = ux(a·vx + b·vy) and n =
  // a·vx² + 2b·vx·vy + d·vy². They are solved in this order, as each needs the ones before.
  const double a = l / (ux * ux);
  const double b = (m / ux - a * vx) / vy;
  const double d = (n - a * vx * vx - 2 * b * vx * vy) / (vy * vy);
  // Eigenvalues of the matrix (a, b; b, d). For a = 1, b = 0, d = 3 the mean is 2 and the spread
  // 1, so k1 = 3 and k2 = 1, and the angle below is a quarter turn: the greatest curvature runs
  // along y.
  const double mean = (a + d) / 2, spread = std::hypot((a - d) / 2, b);
  // Where both curvatures agree, as on a sphere, every direction is as good and the angle would be
  // made of rounding; x is taken.
  const double angle = spread > kAngular * (1 + std::abs(mean)) ? std::atan2(2 * b, a - d) / 2 : 0;
  c.first = std::cos(angle) * x + std::sin(angle) * y;
  c.second = Cross(c.normal, c.first);
  c.k1 = mean + spread;
  c.k2 = mean - spread;
  return c;
}

bool AreSmoothAt(const Vec3& p, const Surface& a, const Surface& b, bool lookAlike) {
  const Uv atA = a.Nearest(p), atB = b.Nearest(p);
  const Vec3 normal = a.Normal(atA), other = (lookAlike ? 1 : -1) * b.Normal(atB);
  if (AreSmooth(normal, other)) return true;
  const auto bendOf = [](const Surface& surface, Uv at) {
    if (surface.Class() == BX_CLASS_plane) return 0.0;
    const Curvature bend = surface.CurvatureAt(at);
    return std::max(std::abs(bend.k1), std::abs(bend.k2));
  };
  // A shift of kLinear along a surface turns its normal by about kLinear times the curvature, so
  // that much doubt is granted for both. A cylinder of radius 0.1 against a plane allows 10 *
  // kLinear. The first condition is needed because opposed normals have a small cross product too.
  return Dot(normal, other) > 0 && Length(Cross(normal, other)) < kLinear * (bendOf(a, atA) + bendOf(b, atB));
}

SurfacePtr MakeOffset(const SurfacePtr& under, double distance) {
  if (!under || !IsWithinReach(distance)) return nullptr;
  if (distance == 0) return under;
  if (const auto* plane = As<Plane>(under)) {
    return MakePlane(plane->frame.MovedTo(plane->frame.origin + distance * plane->frame.z));
  }
  if (const auto* cylinder = As<Cylinder>(under)) return MakeCylinder(cylinder->frame, cylinder->radius + distance);
  if (const auto* cone = As<Cone>(under)) {
    // Along the axis's cross-section the wall moves out by distance / cos: at a half angle of 60
    // degrees a distance of 1 adds 2 to the radius.
    const double radius = cone->radius + distance / cone->cos;
    if (radius >= 0) return MakeCone(cone->frame, radius, cone->halfAngle);
    // The origin now lies before the apex, and a cone keeps no negative radius. So the frame moves
    // on to the apex: radius -1 with tan 1 moves it by 1 along the axis.
    return MakeCone(cone->frame.MovedTo(cone->frame.origin - radius / cone->tan * cone->frame.z), 0, cone->halfAngle);
  }
  if (const auto* sphere = As<Sphere>(under)) return MakeSphere(sphere->frame, sphere->radius + distance);
  if (const auto* torus = As<Torus>(under)) return MakeTorus(torus->frame, torus->major, torus->minor + distance);
  // Offsets do not pile up: the distances are added, and 2 followed by -2 gives back the surface
  // beneath itself.
  if (const auto* offset = As<OffsetSurface>(under)) return MakeOffset(offset->under, offset->distance + distance);
  if (const auto* blend = As<BlendSurface>(under)) {
    // The tube about the same spine, which keeps its distances from surfaces that move alike.
    const double radius = std::abs(blend->radii[0]) + distance;
    if (radius < kLinear) return nullptr;
    SurfacePtr surfaces[2];
    double radii[2];
    for (const int i : {0, 1}) {
      const double side = blend->radii[i] > 0 ? 1 : -1;
      // Each surface moves away from the spine by the growth of the radius. For radius 2 and
      // distance 1 it moves by -1 along its normal and the spine lies at 3; for radius -2 it moves
      // by 1 and the spine lies at -3.
      surfaces[i] = MakeOffset(blend->surfaces[i], -side * distance), radii[i] = side * radius;
      if (!surfaces[i]) return nullptr;
    }
    return std::make_shared<BlendSurface>(surfaces[0], surfaces[1], radii[0], radii[1], blend->spine);
  }
  return std::make_shared<OffsetSurface>(under, distance);
}

bool LiesOn(const Surface& surface, const Surface& other) {
  // Of endless directions, which are straight, a piece stands for the rest.
  const auto piece = [](const Range& range) {
    return std::isfinite(range.Length()) ? Interval(range) : Interval{range.Clamp(-1), range.Clamp(1)};
  };
  const Domain domain = surface.Parameters();
  std::vector<double> us, vs;
  surface.Steps({piece(domain.u), piece(domain.v)}, us, vs);
  for (double u : us) {
    for (double v : vs) {
      const Vec3 p = surface.Point({u, v});
      if (!SamePoint(p, other.Point(other.Nearest(p)))) return false;
    }
  }
  return true;
}

Facing Coincident(const Surface& a, const Surface& b) {
  const auto facing = [](bool same) { return same ? Facing::Same : Facing::No; };
  const auto sameLength = [](double one, double other) { return std::abs(one - other) < kLinear; };
  if (&a == &b) return Facing::Same;
  const bool oneKind = a.Class() == b.Class();
  if (const auto* plane = As<Plane>(a)) {
    const auto* other = As<Plane>(b);
    if (!other || !Parallel(plane->frame.z, other->frame.z)) return Facing::No;
    if (std::abs(plane->Height(other->frame.origin)) >= kLinear) return Facing::No;
    return Dot(plane->frame.z, other->frame.z) > 0 ? Facing::Same : Facing::Opposed;
  }
  if (const auto* cylinder = As<Cylinder>(a)) {
    const auto* other = As<Cylinder>(b);
    // The origins may lie anywhere along the common axis: the cross product measures just the
    // distance between the axes. The axes may also point opposite ways, since the normal is
    // outward either way.
    return facing(other && sameLength(cylinder->radius, other->radius) && Parallel(cylinder->frame.z, other->frame.z) &&
                  Length(Cross(other->frame.origin - cylinder->frame.origin, cylinder->frame.z)) < kLinear);
  }
  if (const auto* cone = As<Cone>(a)) {
    const auto* other = As<Cone>(b);
    // Unlike a cylinder, a cone opens along its axis, so opposite axes mean different nappes.
    if (!other || std::abs(cone->halfAngle - other->halfAngle) >= kAngular ||
        !Parallel(cone->frame.z, other->frame.z) || Dot(cone->frame.z, other->frame.z) < 0)
      return Facing::No;
    // The tip of a slender one lies so far off that a hardly wider one has another.
    const Vec3 between = other->frame.origin - cone->frame.origin;
    // The radius of the first cone at the height of the other's origin: radius 1, tan 1 and a rise
    // of 2 give 3. Times cos, the difference of radii becomes the distance between the walls,
    // which is what the tolerance is meant for.
    const double rise = Dot(between, cone->frame.z), radius = cone->radius + rise * cone->tan;
    return facing(Length(between - rise * cone->frame.z) < kLinear &&
                  sameLength(cone->cos * radius, cone->cos * other->radius));
  }
  if (const auto* sphere = As<Sphere>(a)) {
    const auto* other = As<Sphere>(b);
    return facing(other && sameLength(sphere->radius, other->radius) &&
                  SamePoint(sphere->frame.origin, other->frame.origin));
  }
  if (const auto* torus = As<Torus>(a)) {
    const auto* other = As<Torus>(b);
    return facing(other && sameLength(torus->major, other->major) && sameLength(torus->minor, other->minor) &&
                  SamePoint(torus->frame.origin, other->frame.origin) && Parallel(torus->frame.z, other->frame.z));
  }
  // The plain kinds above accept just their own kind, so a free shape against a plain one is
  // refused as well and the answer does not hang on the order of the two.
  if (!oneKind && b.Class() <= BX_CLASS_torus) return Facing::No;

  // Free shapes: each must run along the other.
  if (!LiesOn(a, b) || !LiesOn(b, a)) return Facing::No;
  const Domain domain = a.Parameters();
  const auto inside = [](const Range& r) { return std::isfinite(r.Length()) ? r.At(0.4) : 0; };
  const Uv at{inside(domain.u), inside(domain.v)};
  // Once the points agree, one place is enough to tell whether the normals do.
  return Dot(a.Normal(at), b.Normal(b.Nearest(a.Point(at)))) > 0 ? Facing::Same : Facing::Opposed;
}

}  // namespace kernel
