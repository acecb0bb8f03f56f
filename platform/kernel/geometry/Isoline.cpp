/*
 * Gives the curve on a surface along which one parameter stays fixed, trying the simplest form
 * first. Straight cases become lines, then known surfaces yield circles, moved profiles or splines
 * in closed form, and whatever remains is fitted through points and derivatives taken from the
 * surface. A line is measured by length from 0, while the other forms keep the surface's own
 * running parameter and the interval given. The result is empty where the curve shrinks to a
 * point.
 */
#include "kernel/geometry/Isoline.h"

namespace kernel {
namespace {

// The curve's parameter is the surface's; null where no plain curve is known.
CurvePtr PlainIsoline(const Surface& surface, bool constantU, double at) {
  const auto level = [&](const Frame& frame, double radius, double height) {
    return MakeCircle(frame.MovedTo(frame.At(0, 0, height)), radius);
  };
  // Round in the half-plane through the axis, from the outside up.
  const auto upright = [&](const Frame& frame, double from, double radius) {
    const Vec3 out = frame.Around(at);
    // With its axis across out and frame.z, the circle starts at out and turns towards frame.z, so
    // its angle is the surface's v.
    return MakeCircle(Frame(frame.origin + from * out, Cross(out, frame.z), out), radius);
  };
  if (const auto* cylinder = As<Cylinder>(surface))
    return constantU ? nullptr : level(cylinder->frame, cylinder->radius, at);
  // A radius of 5 with tan 0.5 gives a circle of radius 7 at height 4. With u fixed the line has
  // already been dealt with by IsolineOf.
  if (const auto* cone = As<Cone>(surface))
    return constantU ? nullptr : level(cone->frame, cone->radius + at * cone->tan, at);
  if (const auto* sphere = As<Sphere>(surface))
    return constantU ? upright(sphere->frame, 0, sphere->radius)
                     : level(sphere->frame, sphere->radius * std::cos(at), sphere->radius * std::sin(at));
  if (const auto* torus = As<Torus>(surface))
    return constantU ? upright(torus->frame, torus->major, torus->minor)
                     : level(torus->frame, torus->major + torus->minor * std::cos(at), torus->minor * std::sin(at));
  if (const auto* swept = As<SweptSurface>(surface))
    return constantU ? nullptr : swept->profile->Transformed(Transform::Translation(at * swept->direction));
  if (const auto* spun = As<SpunSurface>(surface)) {
    const Frame& frame = spun->frame;
    if (!constantU) return spun->profile->Transformed(Transform::Rotation(frame.origin, frame.z, at));
    // The circle runs about the axis at the height of the profile's point and starts at that
    // point, so its angle is v. A point on the axis has no circle.
    const Vec3 place = spun->profile->Point(at), centre = frame.At(0, 0, frame.Local(place).z);
    return SamePoint(place, centre) ? nullptr
                                    : MakeCircle(Frame(centre, frame.z, place - centre), Distance(place, centre));
  }
  if (const auto* spline = As<BSurface>(surface)) {
    // Across the surface its poles are those of the curve, weighed for the place.
    const Knots &across = constantU ? spline->u : spline->v, &along = constantU ? spline->v : spline->u;
    // The rows with influence at this place end with span: degree 3 and span 5 blend rows 2 to 5.
    const int span = across.Span(at), columns = spline->v.Poles();
    std::vector<double> share(across.degree + 1);
    across.Basis(span, at, 0, share.data());
    std::vector<Pole> poles;
    for (int i = 0; i < along.Poles(); ++i) {
      Pole sum{0, 0, 0, 0};
      for (int k = 0; k <= across.degree; ++k) {
        const int row = span - across.degree + k;
        // Poles lie row by row in u, with v running fastest: of 4 columns, row 2 and column 3 is
        // pole 11.
        const Pole& pole = spline->poles[constantU ? row * columns + i : i * columns + row];
        sum.x += share[k] * pole.x, sum.y += share[k] * pole.y, sum.z += share[k] * pole.z, sum.w += share[k] * pole.w;
      }
      // Without weights w is set to exactly 1, whatever the blend gave.
      if (!spline->IsRational()) sum.w = 1;
      poles.push_back(sum);
    }
    return MakeBCurve(along, std::move(poles));
  }
  return nullptr;
}

// Must be asked before PlainIsoline, which returns null for these lines just as for surfaces it
// does not know.
bool IsStraight(const Surface& surface, bool constantU) {
  switch (surface.Class()) {
    case BX_CLASS_plane:
      return true;
    case BX_CLASS_cyl:
    case BX_CLASS_cone:
    case BX_CLASS_swept:
      return constantU;
    default:
      return false;
  }
}

}  // namespace

std::optional<CurvePiece> IsolineOf(const SurfacePtr& surface, bool constantU, double at, const Interval& other) {
  const auto place = [&](double t) { return constantU ? Uv{at, t} : Uv{t, at}; };
  if (IsStraight(*surface, constantU)) {
    const Vec3 low = surface->Point(place(other.low)), high = surface->Point(place(other.high));
    if (SamePoint(low, high)) return {};
    // The line's parameter is the distance from its low end, so the interval is not the surface's.
    return CurvePiece{MakeLine(low, Unit(high - low)), {0, Distance(low, high)}};
  }
  if (const CurvePtr curve = PlainIsoline(*surface, constantU, at)) return CurvePiece{curve, other};
  std::vector<double> steps[2];
  const UvBox within = constantU ? UvBox{{at, at}, other} : UvBox{other, {at, at}};
  surface->Steps(within, steps[0], steps[1]);
  const auto follow = [&](double t, Vec3 d[2]) {
    Jet jet;
    surface->Evaluate(place(t), 1, jet);
    d[0] = jet.p, d[1] = constantU ? jet.v : jet.u;
  };
  // The index picks the steps of the running parameter: those in v when u is fixed, otherwise
  // those in u.
  const CurvePtr curve = FitHermite(follow, steps[constantU], kLinear / 10, false);
  // At a pole it is a mere point.
  if (!curve || curve->Bounds(other).Diagonal() < kLinear) return {};
  return CurvePiece{curve, other};
}

}  // namespace kernel
