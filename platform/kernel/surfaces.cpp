/*
 * Creates surfaces from their definitions, gives the definitions back, and evaluates, bounds and
 * intersects surfaces by tag. What may create entities runs in Change, the rest in Ask. Change
 * also covers the questions about swept, spun, offset and blend surfaces: their answers name a
 * curve or another surface, for which SourceOf keeps an entity in the session. Parameters and
 * boxes for evaluation pass through Within before a surface sees them. Lists that belong together
 * are all built before the first is handed out.
 */
#include "kernel/bx.h"
#include "kernel/geometries.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/model/Lists.h"

using namespace kernel;

namespace {

// Shared by the creators: make turns the definition into a surface, which becomes an orphan whose
// tag is put out. A null definition is refused before make reads it.
template <class Definition, class Make>
int CreateSurface(const char* function, const Definition* definition, int* surface, const Make& make) {
  return Change(function, [&] {
    Require(definition);
    Put(surface, MakeOrphan(SurfacePtr(make(*definition))));
  });
}

// The entity that stands for what a surface is made from. It lies where no mark is and has one tag for the life of
// the surface, so that who asks again and again leaves nothing behind.
template <class Value>
int SourceOf(int surface, int which, const Value& value) {
  Session& session = TheSession();
  Model& model = session.model;
  // A reference into the map, so that the tag made at the end lands in the entry directly. The
  // first question about a surface adds the entry with tag 0.
  int& source = session.sources[{surface, which}];
  if (const Geometry* known = model.Find<Geometry>(source)) {
    // The surface may have come to be made from something else since the last question. The entity
    // then keeps its tag and takes the new value; without a difference the model is not modified.
    if (known->value != GeometryValue(value)) model.Modify<Geometry>(source).value = value;
    return source;
  }
  // Those of deleted surfaces are of no use any more.
  std::erase_if(session.sources, [&](const auto& entry) {
    // Entries of the surface in question have to stay: source refers to one of them, and a blend
    // has a second one that was perhaps made a moment ago.
    if (entry.first.first == surface || model.IsLive(entry.first.first)) return false;
    // The entity may be gone already, so it is erased only if it still lives. The entry goes in
    // either case.
    if (model.IsLive(entry.second)) model.Erase(entry.second);
    return true;
  });
  // One partition is shared by the sources of all surfaces and is made when the first is needed.
  if (!session.sourcePartition) session.sourcePartition = model.CreatePartition();
  return source = CreateGeometry(session.sourcePartition, value);
}

// Runs in Change although it answers a question, because fill may create, modify or erase entities
// through SourceOf. A surface of another kind gives WrongEntity, and fill is not called.
template <class Kind, class Definition, class Fill>
int AskMade(const char* function, int tag, Definition* definition, const Fill& fill) {
  return Change(function, [&] {
    const Kind* kind = As<Kind>(SurfaceAt(tag));
    Require(kind, BX::Error::WrongEntity);
    Put(definition, fill(*kind));
  });
}

// Each parameter is treated by itself with its own range. The qualified name reaches the function
// for a single parameter instead of the overloads here.
Uv Within(const Surface& surface, const BX_UV_s& uv) {
  const Domain domain = surface.Parameters();
  return {kernel::Within(domain.u, uv.u), kernel::Within(domain.v, uv.v)};
}

UvBox Within(const Surface& surface, const BX_UVBOX_s& box) {
  // Equal limits pass, so a box may shrink to a line or a point. Limits in the wrong order are
  // refused, not swapped.
  Require(box.uLow <= box.uHigh && box.vLow <= box.vHigh);
  const Uv low = Within(surface, BX_UV_s{box.uLow, box.vLow}), high = Within(surface, BX_UV_s{box.uHigh, box.vHigh});
  return {{low.u, high.u}, {low.v, high.v}};
}

UvBox Whole(const Surface& surface) {
  const Domain domain = surface.Parameters();
  return {domain.u.Finite(), domain.v.Finite()};
}

// Row by row along u: P, Pu, Puu, then Pv, Puv, then Pvv. Triangular leaves out what exceeds the order altogether.
void EvaluateTo(const Surface& surface, Uv at, int nu, int nv, BX_LOGICAL_t triangular, BX_VECTOR_s* p) {
  // With nu = 1 and nv = 1 the order is 2 and four vectors come out: P, Pu, Pv, Puv. The
  // triangular form has order 1 and gives three: P, Pu, Pv. With nu = 2 and nv = 2 only the
  // triangular form passes, with six vectors, as the full one would need order 4. The caller's
  // array must have room for that many.
  Require(nu >= 0 && nv >= 0);
  const int order = triangular == 1 ? std::max(nu, nv) : nu + nv;
  Require(order <= 2);
  Jet jet;
  surface.Evaluate(at, order, jet);
  // The row counts derivatives by v and the column those by u. The empty places belong to orders
  // above 2, which the loops below never reach because i + j stays within the order.
  const Vec3* const derivatives[3][3] = {{&jet.p, &jet.u, &jet.uu}, {&jet.v, &jet.uv, nullptr}, {&jet.vv}};
  // Without p nothing is written, yet the orders have been judged and the surface evaluated.
  for (int j = 0; j <= nv && p; ++j) {
    for (int i = 0; i <= nu && i + j <= order; ++i) *p++ = ToBX(*derivatives[j][i]);
  }
}

}  // namespace

int BX_PLANE_create(const BX_PLANE_sf_s* definition, int* plane) {
  return CreateSurface(__func__, definition, plane, [](const auto& d) { return MakePlane(FromBX(d.basis)); });
}

// The definition holds nothing but values, so AskKind is enough here and for the other surfaces
// that refer to no further entity. Those that do go through AskMade.
int BX_PLANE_ask(int plane, BX_PLANE_sf_s* definition) {
  return AskKind<Plane>(__func__, plane, definition, [](const Plane& s) { return BX_PLANE_sf_s{ToBX(s.frame)}; });
}

int BX_CYL_create(const BX_CYL_sf_s* definition, int* cyl) {
  return CreateSurface(__func__, definition, cyl,
                       [](const auto& d) { return MakeCylinder(FromBX(d.basis), d.radius); });
}

int BX_CYL_ask(int cyl, BX_CYL_sf_s* definition) {
  return AskKind<Cylinder>(__func__, cyl, definition, [](const Cylinder& s) {
    return BX_CYL_sf_s{ToBX(s.frame), s.radius};
  });
}

int BX_CONE_create(const BX_CONE_sf_s* definition, int* cone) {
  return CreateSurface(__func__, definition, cone,
                       [](const auto& d) { return MakeCone(FromBX(d.basis), d.radius, d.halfAngle); });
}

int BX_CONE_ask(int cone, BX_CONE_sf_s* definition) {
  return AskKind<Cone>(__func__, cone, definition, [](const Cone& s) {
    return BX_CONE_sf_s{ToBX(s.frame), s.radius, s.halfAngle};
  });
}

int BX_SPHERE_create(const BX_SPHERE_sf_s* definition, int* sphere) {
  return CreateSurface(__func__, definition, sphere,
                       [](const auto& d) { return MakeSphere(FromBX(d.basis), d.radius); });
}

int BX_SPHERE_ask(int sphere, BX_SPHERE_sf_s* definition) {
  return AskKind<Sphere>(__func__, sphere, definition, [](const Sphere& s) {
    return BX_SPHERE_sf_s{ToBX(s.frame), s.radius};
  });
}

int BX_TORUS_create(const BX_TORUS_sf_s* definition, int* torus) {
  return CreateSurface(__func__, definition, torus,
                       [](const auto& d) { return MakeTorus(FromBX(d.basis), d.majorRadius, d.minorRadius); });
}

int BX_TORUS_ask(int torus, BX_TORUS_sf_s* definition) {
  return AskKind<Torus>(__func__, torus, definition, [](const Torus& s) {
    return BX_TORUS_sf_s{ToBX(s.frame), s.major, s.minor};
  });
}

int BX_BSURF_ask(int bsurf, BX_BSURF_sf_s* definition) {
  return AskKind<BSurface>(__func__, bsurf, definition, [&](const BSurface& s) {
    BX_BSURF_sf_s d;
    // The arrays below would have no one to free them if there is no definition to carry them.
    if (!definition) return d;
    // Knots go out as distinct values with a count for each: 0, 0, 1, 1 becomes the values 0, 1
    // with the multiplicities 2, 2.
    const DistinctKnots u = Distinct(s.u.values), v = Distinct(s.v.values);
    const Domain domain = s.Parameters();
    // Compares the two borders of the surface at the ends of one direction, at four places across
    // it. One pair of points that differs is enough to call it open.
    const auto closes = [&](const Range& along, const Range& across, bool inU) {
      for (const double share : {0.0, 0.3, 0.7, 1.0}) {
        const double t = across.At(share);
        // The lambda serves both directions, so the fixed end goes to u or to v as inU tells.
        const Uv low = inU ? Uv{along.low, t} : Uv{t, along.low}, high = inU ? Uv{along.high, t} : Uv{t, along.high};
        if (!SamePoint(s.Point(low), s.Point(high))) return false;
      }
      return true;
    };
    d.uDegree = s.u.degree, d.vDegree = s.v.degree;
    d.uVertexCount = s.u.Poles(), d.vVertexCount = s.v.Poles();
    d.rational = s.IsRational();
    // A rational vertex has its weight as a fourth number.
    d.vertexDim = d.rational ? 4 : 3;
    d.form = s.form;
    d.uKnotCount = static_cast<int>(u.values.size()), d.vKnotCount = static_cast<int>(v.values.size());
    // Periodic comes from the parameter ranges, closed from the points compared above. A surface
    // can be closed without being periodic.
    d.uPeriodic = domain.u.periodic, d.vPeriodic = domain.v.periodic;
    d.uClosed = closes(domain.u, domain.v, true), d.vClosed = closes(domain.v, domain.u, false);
    Arrays arrays;
    d.vertices = arrays.Copy(CoordinatesOf(s.poles, d.rational));
    d.uKnots = arrays.Copy(u.values), d.vKnots = arrays.Copy(v.values);
    d.uMultiplicities = arrays.Copy(u.multiplicities), d.vMultiplicities = arrays.Copy(v.multiplicities);
    // Comes after the last copy, when all six arrays exist.
    arrays.Keep();
    return d;
  });
}

int BX_SWEPT_create(const BX_SWEPT_sf_s* definition, int* swept) {
  return CreateSurface(__func__, definition, swept,
                       [](const auto& d) { return MakeSwept(CurvePtrAt(d.curve), FromBX(d.direction)); });
}

int BX_SWEPT_ask(int swept, BX_SWEPT_sf_s* definition) {
  return AskMade<SweptSurface>(__func__, swept, definition, [&](const SweptSurface& s) {
    // The profile is a curve inside the surface without a tag of its own, so it is given one that
    // stays the same from question to question.
    return BX_SWEPT_sf_s{SourceOf(swept, 0, s.profile), ToBX(s.direction)};
  });
}

int BX_SPUN_ask(int spun, BX_SPUN_sf_s* definition) {
  return AskMade<SpunSurface>(__func__, spun, definition, [&](const SpunSurface& s) {
    // The axis goes out as a point and a direction: the origin and z of the frame.
    return BX_SPUN_sf_s{SourceOf(spun, 0, s.profile), ToBX(s.frame.origin), ToBX(s.frame.z)};
  });
}

int BX_OFFSET_create(const BX_OFFSET_sf_s* definition, int* offset) {
  return CreateSurface(__func__, definition, offset,
                       [](const auto& d) { return MakeOffset(SurfaceAt(d.surface), d.offset); });
}

int BX_OFFSET_ask(int offset, BX_OFFSET_sf_s* definition) {
  return AskMade<OffsetSurface>(__func__, offset, definition, [&](const OffsetSurface& s) {
    return BX_OFFSET_sf_s{SourceOf(offset, 0, s.under), s.distance};
  });
}

int BX_BLENDSF_ask(int blendsf, BX_BLENDSF_sf_s* definition) {
  return AskMade<BlendSurface>(__func__, blendsf, definition, [&](const BlendSurface& s) {
    // The numbers 0 and 1 keep the two surfaces apart in the map of sources. Each has its own
    // entity and tag, even if both are the same surface.
    const int first = SourceOf(blendsf, 0, s.surfaces[0]), second = SourceOf(blendsf, 1, s.surfaces[1]);
    return BX_BLENDSF_sf_s{{first, second}, {s.radii[0], s.radii[1]}};
  });
}

int BX_SURF_ask_part(int surf, int* part) {
  return Ask(__func__, [&] {
    // Called only to see that the tag belongs to a surface: a Geometry record can hold a curve as
    // well, so looking that up alone would not tell.
    SurfaceAt(surf);
    Put(part, TheModel().Get<Geometry>(surf).body);
  });
}

int BX_SURF_ask_faces(int surf, int* count, int** faces) {
  return Ask(__func__, [&] {
    SurfaceAt(surf);
    HandOut(TagsOf(TheModel(), kFacesOnSurface, TheModel().Get<Geometry>(surf)), count, faces);
  });
}

int BX_SURF_ask_params(int surf, BX_PARAM_sf_s params[2]) {
  return Ask(__func__, [&] {
    const Domain domain = SurfaceAt(surf)->Parameters();
    // The surface has been looked up by now, so a wrong tag is reported even if no array is given.
    // With one, u comes first and then v.
    if (!params) return;
    params[0] = ParamOf(domain.u);
    params[1] = ParamOf(domain.v);
  });
}

int BX_SURF_ask_uvbox(int surf, BX_UVBOX_s* box) {
  return Ask(__func__, [&] { Put(box, ToBX(Whole(*SurfaceAt(surf)))); });
}

int BX_SURF_eval(int surf, BX_UV_s uv, int uDerivatives, int vDerivatives, BX_LOGICAL_t triangular, BX_VECTOR_s* p) {
  return Ask(__func__, [&] {
    const Surface& s = *SurfaceAt(surf);
    EvaluateTo(s, Within(s, uv), uDerivatives, vDerivatives, triangular, p);
  });
}

int BX_SURF_eval_handed(int surf, BX_UV_s uv, int uDerivatives, int vDerivatives, BX_LOGICAL_t triangular, int uHand,
                        int vHand, BX_VECTOR_s* p) {
  return Ask(__func__, [&] {
    const Surface& s = *SurfaceAt(surf);
    const Domain domain = s.Parameters();
    const Uv at = Within(s, uv);
    // Each direction has its own hand, so a place where breaks in u and v cross can be approached
    // from any of its four sides. The parameters are brought within the surface before that.
    const Uv beside{FromSide(domain.u, at.u, uHand), FromSide(domain.v, at.v, vHand)};
    EvaluateTo(s, beside, uDerivatives, vDerivatives, triangular, p);
  });
}

int BX_SURF_eval_with_normal(int surf, BX_UV_s uv, int uDerivatives, int vDerivatives, BX_LOGICAL_t triangular,
                             BX_VECTOR_s* p, BX_VECTOR_s* normal) {
  return Ask(__func__, [&] {
    const Surface& s = *SurfaceAt(surf);
    const Uv at = Within(s, uv);
    EvaluateTo(s, at, uDerivatives, vDerivatives, triangular, p);
    // The normal is asked from the surface and not worked out from the derivatives, so it is there
    // even when none were requested.
    Put(normal, ToBX(s.Normal(at)));
  });
}

int BX_SURF_eval_curvature(int surf, BX_UV_s uv, BX_VECTOR_s* normal, BX_VECTOR_s* direction1, BX_VECTOR_s* direction2,
                           double* curvature1, double* curvature2) {
  return Ask(__func__, [&] {
    const Surface& s = *SurfaceAt(surf);
    const Curvature c = s.CurvatureAt(Within(s, uv));
    Put(normal, ToBX(c.normal));
    // The first direction belongs to curvature1 and the second to curvature2.
    Put(direction1, ToBX(c.first));
    Put(direction2, ToBX(c.second));
    Put(curvature1, c.k1);
    Put(curvature2, c.k2);
  });
}

int BX_SURF_parameterise_vector(int surf, const BX_VECTOR_s* position, BX_UV_s* uv) {
  return Ask(__func__, [&] {
    const Surface& s = *SurfaceAt(surf);
    Require(position);
    const Vec3 p = FromBX(*position);
    const Uv at = s.Nearest(p);
    // The nearest place always exists in some form, so its distance decides: a point 5e-9 away
    // passes, one 2e-8 away gives NotOnSurface.
    Require(Distance(p, s.Point(at)) <= kLinear, BX::Error::NotOnSurface);
    Put(uv, ToBX(at));
  });
}

int BX_SURF_find_discontinuity(int surf, const BX_SURF_find_discontinuity_o_s* options, int* count, double** t,
                               int** directions, int** kinds) {
  return Ask(__func__, [&] {
    const Surface& s = *SurfaceAt(surf);
    const BX_SURF_find_discontinuity_o_s o = Chosen(options);
    const UvBox within = o.haveBox == 1 ? Within(s, o.box) : Whole(s);
    std::vector<double> breaks[2], corners[2], places;
    // Asks for breaks up to the first derivative if only tangents matter, otherwise up to the
    // second.
    s.Breaks(o.level == BX::Discontinuity::Tangent ? 1 : 2, breaks[0], breaks[1]);
    // Asked for separately at order 1 to tell later which of the breaks are corners.
    s.Breaks(1, corners[0], corners[1]);
    std::vector<int> ways, found;
    for (const int way : {0, 1}) {
      const Interval& inside = way == 0 ? within.u : within.v;
      for (const double place : breaks[way]) {
        // Breaks on the border of the box do not count: with u from 0 to 1 and breaks at 0, 0.5
        // and 1, only 0.5 is reported.
        if (place <= inside.low || place >= inside.high) continue;
        // The comparison is exact, so Breaks has to return the very same numbers for both orders.
        const bool isCorner = std::find(corners[way].begin(), corners[way].end(), place) != corners[way].end();
        places.push_back(place);
        ways.push_back(way == 0 ? BX::ParamDirection::U : BX::ParamDirection::V);
        found.push_back(isCorner ? BX::Discontinuity::Tangent : BX::Discontinuity::TangentAndCurvature);
      }
    }
    // The three lists run in parallel, so the count is put out once, with the places.
    OutList outPlaces(places, count, t);
    OutList outWays(ways, nullptr, directions), outKinds(found, nullptr, kinds);
    outPlaces.Give(), outWays.Give(), outKinds.Give();
  });
}

int BX_SURF_find_non_aligned_box(int surf, BX_UVBOX_s uvbox, BX_VECTOR_s* centre, BX_VECTOR_s axes[3],
                                 double extents[3], int* kind) {
  return Ask(__func__, [&] {
    const Surface& s = *SurfaceAt(surf);
    const UvBox within = Within(s, uvbox);
    const Uv middle{within.u.Middle(), within.v.Middle()};
    // The chord through the middle of the box along u gives the box its first axis.
    const Vec3 along = s.Point({within.u.high, middle.v}) - s.Point({within.u.low, middle.v});
    // On a surface that closes along u, such as a full cylinder, both ends of the chord meet and
    // it has no direction. A fixed one takes its place.
    const Frame frame(s.Point(middle), s.Normal(middle), Length(along) > kLinear ? Unit(along) : Vec3{1, 0, 0});
    // The bounds are taken in the coordinates of the frame, of a surface moved there, and so fit
    // the frame instead of the axes of the model.
    PutBox(frame, s.Transformed(IntoFrame(frame))->Bounds(within), centre, axes, extents, kind);
  });
}

int BX_SURF_intersect_surf(int a, int b, const BX_SURF_intersect_surf_o_s*, int* count, int** curves,
                           BX_INTERVAL_s** intervals, int** kinds, int* pointCount, BX_VECTOR_s** points) {
  return Change(__func__, [&] {
    const Meeting meeting = IntersectSurfaces(SurfaceAt(a), SurfaceAt(b));
    // Surfaces that coincide meet in a whole area, which neither curves nor points can express.
    Require(!meeting.coincident, BX::Error::CannotDo);
    std::vector<int> made, found;
    std::vector<BX_INTERVAL_s> stretches;
    std::vector<BX_VECTOR_s> places;
    for (const MeetingPiece& piece : meeting.pieces) {
      // A piece without a curve is a single point. It goes to its own list with its own count and
      // takes no place among the kinds.
      if (!piece.curve) {
        places.push_back(ToBX(piece.point));
        continue;
      }
      // Entities are created only if their tags can be handed out; otherwise they would stay in
      // the model unknown to the caller.
      if (curves) made.push_back(MakeOrphan(piece.curve));
      stretches.push_back(ToBX(piece.interval));
      found.push_back(piece.touches);
    }
    OutList outCurves(made, nullptr, curves), outKinds(found, nullptr, kinds);
    // The count comes from the intervals, since the list of curves stays empty when no curves are
    // wanted.
    OutList outStretches(stretches, count, intervals);
    OutList outPlaces(places, pointCount, points);
    outCurves.Give(), outKinds.Give(), outStretches.Give(), outPlaces.Give();
  });
}

int BX_SURF_intersect_curve(int surf, int curve, BX_INTERVAL_s interval, const BX_SURF_intersect_curve_o_s*, int* count,
                            BX_VECTOR_s** points, BX_UV_s** uv, double** t, int** kinds) {
  return Ask(__func__, [&] {
    const Surface& s = *SurfaceAt(surf);
    const Curve& c = CurveAt(curve);
    std::vector<BX_VECTOR_s> places;
    std::vector<BX_UV_s> onSurface;
    std::vector<double> onCurve;
    std::vector<int> found;
    // Each hit adds one entry to all four lists, so the same index means the same hit, and the one
    // count put out with the points serves all.
    for (const CurveHit& hit : IntersectCurve(c, On(c, interval), s)) {
      places.push_back(ToBX(hit.point));
      onSurface.push_back(ToBX(hit.uv));
      onCurve.push_back(hit.t);
      found.push_back(hit.touches);
    }
    OutList outPlaces(places, count, points);
    OutList outSurface(onSurface, nullptr, uv);
    OutList outCurve(onCurve, nullptr, t);
    OutList outKinds(found, nullptr, kinds);
    outPlaces.Give(), outSurface.Give(), outCurve.Give(), outKinds.Give();
  });
}
