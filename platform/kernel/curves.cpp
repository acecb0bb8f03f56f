/*
 * Answers questions about points and curves through the kernel's interface, and creates, refines,
 * projects and joins them there. Each entry point runs its work as a lambda inside Change or Ask,
 * directly or through CreateCurve and AskKind, and a failed Require ends that work early.
 * Typically a tag becomes a curve through CurveAt, the caller's interval or parameter is fitted to
 * it by On or Within, and the result goes back through ToBX and Put. Lists that belong together
 * are gathered in full before the first is given out, and share one count.
 */
#include "kernel/bx.h"
#include "kernel/geometries.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/model/Lists.h"
#include "kernel/model/Tracks.h"
#include "kernel/operations/Imprint.h"
#include "kernel/operations/Wire.h"
#include "kernel/topology/Walk.h"

using namespace kernel;

namespace kernel {

// Folds a knot list into values and multiplicities, the reverse of WrittenOut: 0, 0, 0, 1, 2, 2, 2
// becomes 0, 1, 2 with 3, 1, 3. Only neighbours are compared, so equal knots must stand together,
// and the comparison is exact, so knots a hair apart stay separate.
DistinctKnots Distinct(const std::vector<double>& knots) {
  DistinctKnots distinct;
  for (const double t : knots) {
    if (distinct.values.empty() || distinct.values.back() != t) {
      distinct.values.push_back(t);
      distinct.multiplicities.push_back(0);
    }
    ++distinct.multiplicities.back();
  }
  return distinct;
}

// Repeats each knot as often as its multiplicity says: 0 and 1 with 3 and 3 give 0, 0, 0, 1, 1, 1.
// The order of the values is not examined here.
std::vector<double> WrittenOut(int count, const double* knots, const int* multiplicities) {
  const auto values = Given(count, knots);
  const auto times = Given(count, multiplicities);
  std::vector<double> all;
  for (std::size_t i = 0; i < values.size(); ++i) {
    // A negative multiplicity would turn into a huge count in the insert below, and the upper
    // limit keeps a single knot from filling memory.
    Require(times[i] > 0 && times[i] <= kMaxDegree + 1);
    all.insert(all.end(), times[i], values[i]);
  }
  return all;
}

// Lays the poles out flat, three numbers each or four with the weight last, which is the layout
// PolesFrom reads. The numbers go out as stored, neither multiplied nor divided by the weight.
std::vector<double> CoordinatesOf(const std::vector<Pole>& poles, bool weights) {
  std::vector<double> coordinates;
  for (const Pole& pole : poles) {
    coordinates.insert(coordinates.end(), {pole.x, pole.y, pole.z});
    if (weights) coordinates.push_back(pole.w);
  }
  return coordinates;
}

// Reads dimension numbers per pole, so a wrong dimension would shift every pole after the first.
// Without a fourth number the weight is 1.
std::vector<Pole> PolesFrom(int count, int dimension, const double* coordinates) {
  Require(count > 0 && coordinates && (dimension == 3 || dimension == 4));
  std::vector<Pole> poles;
  for (int i = 0; i < count; ++i) {
    const double* p = coordinates + std::size_t(i) * dimension;
    poles.push_back({p[0], p[1], p[2], dimension == 4 ? p[3] : 1});
  }
  return poles;
}

// Gives the map from model coordinates to those of the frame, the reverse of Frame::At. The rows
// are the frame's directions, and the shift brings its origin to zero: with unturned axes and
// origin (1, 2, 3), the point (1, 2, 4) goes to (0, 0, 1).
Transform IntoFrame(const Frame& f) {
  const Vec3 shift = f.Turned(-f.origin);
  return {
      {{f.x.x, f.x.y, f.x.z, shift.x}, {f.y.x, f.y.y, f.y.z, shift.y}, {f.z.x, f.z.y, f.z.z, shift.z}, {0, 0, 0, 1}}};
}

// Expects the box in the frame's own coordinates and takes its centre back into the model. The
// extents are full sizes, not halves. The kind counts the directions in which the box is larger
// than kLinear: 0 for a point, 1 for a straight piece, 2 for a flat one, 3 otherwise.
void PutBox(const Frame& frame, const Box& box, BX_VECTOR_s* centre, BX_VECTOR_s* axes, double* extents, int* kind) {
  const Vec3 size = box.high - box.low, directions[3] = {frame.x, frame.y, frame.z};
  Put(centre, ToBX(frame.At(box.Centre())));
  int extended = 0;
  for (int i = 0; i < 3; ++i) {
    if (axes) axes[i] = ToBX(directions[i]);
    if (extents) extents[i] = size[i];
    extended += size[i] > kLinear;
  }
  Put(kind, extended);
}

}  // namespace kernel

namespace {

template <class Definition, class Make>
int CreateCurve(const char* function, const Definition* definition, int* curve, const Make& make) {
  return Change(function, [&] {
    // Must come before make, which receives the definition by reference.
    Require(definition);
    Put(curve, MakeOrphan(CurvePtr(make(*definition))));
  });
}

// Keeps the order of the places, so that point i belongs to parameter i in the lists given out.
std::vector<BX_VECTOR_s> PointsAt(const Curve& curve, const std::vector<double>& places) {
  std::vector<BX_VECTOR_s> points;
  for (const double t : places) points.push_back(ToBX(curve.Point(t)));
  return points;
}

// Writes the point to p[0] and derivative i to p[i], so p needs room for order + 1 vectors.
// Callers bring t onto the curve first.
void EvaluateTo(const Curve& curve, double t, int order, BX_VECTOR_s* p) {
  // Keeps the evaluation within the fixed array below.
  Require(order >= 0 && order <= Curve::kMaxOrder);
  Vec3 d[Curve::kMaxOrder + 1];
  curve.Evaluate(t, order, d);
  for (int i = 0; i <= order && p; ++i) p[i] = ToBX(d[i]);
}

}  // namespace

int BX_POINT_create(const BX_POINT_sf_s* definition, int* point) {
  return Change(__func__, [&] {
    Require(definition && IsFinite(FromBX(definition->position)));
    Put(point, MakeOrphan(FromBX(definition->position)));
  });
}

int BX_POINT_ask(int point, BX_POINT_sf_s* definition) {
  return Ask(__func__, [&] {
    const Vec3* position = std::get_if<Vec3>(&TheModel().Get<Geometry>(point).value);
    // A point is held as a bare Vec3 among the kinds of geometry, so get_if gives null for a curve
    // or surface.
    Require(position, BX::Error::WrongEntity);
    Put(definition, {ToBX(*position)});
  });
}

int BX_POINT_ask_vertex(int point, int* vertex) {
  return Ask(__func__, [&] {
    const Geometry& geometry = TheModel().Get<Geometry>(point);
    // Without this test the user of some other geometry would be handed out as a vertex.
    Require(std::holds_alternative<Vec3>(geometry.value), BX::Error::WrongEntity);
    Put(vertex, geometry.users.first);
  });
}

int BX_POINT_ask_part(int point, int* part) {
  return Ask(__func__, [&] {
    const Geometry& geometry = TheModel().Get<Geometry>(point);
    Require(std::holds_alternative<Vec3>(geometry.value), BX::Error::WrongEntity);
    Put(part, geometry.body);
  });
}

int BX_LINE_create(const BX_LINE_sf_s* definition, int* line) {
  return CreateCurve(__func__, definition, line,
                     [](const auto& d) { return MakeLine(FromBX(d.position), FromBX(d.direction)); });
}

int BX_LINE_ask(int line, BX_LINE_sf_s* definition) {
  return AskKind<Line>(__func__, line, definition, [](const Line& c) {
    return BX_LINE_sf_s{ToBX(c.position), ToBX(c.direction)};
  });
}

int BX_CIRCLE_create(const BX_CIRCLE_sf_s* definition, int* circle) {
  return CreateCurve(__func__, definition, circle, [](const auto& d) { return MakeCircle(FromBX(d.basis), d.radius); });
}

int BX_CIRCLE_ask(int circle, BX_CIRCLE_sf_s* definition) {
  return AskKind<Circle>(__func__, circle, definition, [](const Circle& c) {
    return BX_CIRCLE_sf_s{ToBX(c.frame), c.radius};
  });
}

int BX_ELLIPSE_create(const BX_ELLIPSE_sf_s* definition, int* ellipse) {
  return CreateCurve(__func__, definition, ellipse,
                     [](const auto& d) { return MakeEllipse(FromBX(d.basis), d.radius1, d.radius2); });
}

int BX_ELLIPSE_ask(int ellipse, BX_ELLIPSE_sf_s* definition) {
  return AskKind<Ellipse>(__func__, ellipse, definition, [](const Ellipse& c) {
    return BX_ELLIPSE_sf_s{ToBX(c.frame), c.major, c.minor};
  });
}

int BX_BCURVE_create(const BX_BCURVE_sf_s* definition, int* bcurve) {
  return CreateCurve(__func__, definition, bcurve, [](const BX_BCURVE_sf_s& d) {
    const BCurveTokens tokens{d.form, d.knotType, d.selfIntersection, d.rational == 1};
    // The dimension must agree with the rational flag before any pole is read, as it sets the
    // stride through the array. A flag counts as set only when it is exactly 1.
    Require(d.vertexDim == (tokens.hasWeights ? 4 : 3));
    return MakeBCurve({d.degree, WrittenOut(d.knotCount, d.knots, d.multiplicities), d.periodic == 1},
                      PolesFrom(d.vertexCount, d.vertexDim, d.vertices), tokens);
  });
}

// Answers in the form that BX_BCURVE_create takes, with distinct knots and multiplicities. The
// closed flag is worked out here and is not read on creation.
int BX_BCURVE_ask(int bcurve, BX_BCURVE_sf_s* definition) {
  return AskKind<BCurve>(__func__, bcurve, definition, [&](const BCurve& c) {
    BX_BCURVE_sf_s d;
    // Without a place for the answer no arrays are made, since nobody could free them.
    if (!definition) return d;
    const DistinctKnots knots = Distinct(c.knots.values);
    const Range range = c.Parameters();
    d.degree = c.knots.degree;
    d.vertexCount = c.knots.Poles();
    d.vertexDim = c.tokens.hasWeights ? 4 : 3;
    d.rational = c.tokens.hasWeights;
    d.form = c.tokens.form;
    d.knotCount = static_cast<int>(knots.values.size());
    d.knotType = c.tokens.knotType;
    d.periodic = range.periodic;
    // Compares the end points themselves, so a curve can be closed without being periodic.
    d.closed = SamePoint(c.Point(range.low), c.Point(range.high));
    d.selfIntersection = c.tokens.selfIntersection;
    Arrays arrays;
    d.vertices = arrays.Copy(CoordinatesOf(c.poles, c.tokens.hasWeights));
    d.knots = arrays.Copy(knots.values);
    d.multiplicities = arrays.Copy(knots.multiplicities);
    // Comes after the last copy: until then the arrays are still held here, afterwards they are
    // the caller's to free.
    arrays.Keep();
    return d;
  });
}

int BX_BCURVE_add_knot(int bcurve, double t) {
  return Change(__func__, [&] {
    const auto* curve = As<BCurve>(CurveAt(bcurve));
    Require(curve, BX::Error::WrongEntity);
    const CurvePtr more = curve->WithKnot(t);
    Require(more != nullptr);
    // The refined curve takes the place of the old one under the same tag, so whatever refers to
    // the tag stays valid. This is reached only once the new curve exists, so a refused knot
    // leaves the geometry untouched.
    TheModel().Modify<Geometry>(bcurve).value = more;
  });
}

// Nothing makes polylines.
int BX_PLINE_ask(int pline, BX_PLINE_sf_s*) {
  return Ask(__func__, [&] {
    // Called for its check alone, so a tag that is no curve is refused here first.
    CurveAt(pline);
    throw Refusal{BX::Error::WrongEntity};
  });
}

int BX_CURVE_ask_part(int curve, int* part) {
  return Ask(__func__, [&] {
    // Get<Geometry> would also accept a point, so the tag must prove to be a curve first.
    CurveAt(curve);
    Put(part, TheModel().Get<Geometry>(curve).body);
  });
}

int BX_CURVE_ask_edges_nmnl(int curve, int* count, int** edges) {
  return Ask(__func__, [&] {
    CurveAt(curve);
    HandOut(TagsOf(TheModel(), kEdgesOnCurve, TheModel().Get<Geometry>(curve)), count, edges);
  });
}

int BX_CURVE_ask_interval(int curve, BX_INTERVAL_s* interval) {
  return Ask(__func__, [&] { Put(interval, ToBX(CurveAt(curve).Parameters().Finite())); });
}

int BX_CURVE_ask_param(int curve, BX_PARAM_sf_s* param) {
  return Ask(__func__, [&] { Put(param, ParamOf(CurveAt(curve).Parameters())); });
}

int BX_CURVE_eval(int curve, double t, int derivativeCount, BX_VECTOR_s* p) {
  return Ask(__func__, [&] {
    const Curve& c = CurveAt(curve);
    EvaluateTo(c, Within(c.Parameters(), t), derivativeCount, p);
  });
}

int BX_CURVE_eval_handed(int curve, double t, int derivativeCount, int hand, BX_VECTOR_s* p) {
  return Ask(__func__, [&] {
    const Curve& c = CurveAt(curve);
    // Within comes first, so that the side is chosen at the parameter's place on the curve. This
    // matters where derivatives differ on the two sides of a break.
    EvaluateTo(c, FromSide(c.Parameters(), Within(c.Parameters(), t), hand), derivativeCount, p);
  });
}

int BX_CURVE_eval_with_tangent(int curve, double t, int derivativeCount, BX_VECTOR_s* p, BX_VECTOR_s* tangent) {
  return Ask(__func__, [&] {
    const Curve& c = CurveAt(curve);
    const double at = Within(c.Parameters(), t);
    EvaluateTo(c, at, derivativeCount, p);
    // Taken from the curve and not from p, as derivativeCount may be 0 and p may be null.
    Put(tangent, ToBX(c.Tangent(at)));
  });
}

int BX_CURVE_eval_curvature(int curve, double t, BX_VECTOR_s* tangent, BX_VECTOR_s* normal, BX_VECTOR_s* binormal,
                            double* curvature) {
  return Ask(__func__, [&] {
    const Curve& c = CurveAt(curve);
    const double at = Within(c.Parameters(), t);
    Vec3 d[3];
    c.Evaluate(at, 2, d);
    const Vec3 along = c.Tangent(at), bend = Cross(d[1], d[2]);
    // Curvature is the length of d1 x d2 over the cube of the speed. A circle of radius 2 run
    // through by angle has speed 2 and a product of length 4, so 4 / 8 = 0.5. Where the speed is
    // zero the division is avoided and the place counts as straight.
    const double speed = Length(d[1]), amount = speed > 0 ? Length(bend) / (speed * speed * speed) : 0;
    // A straight place has no normal of its own.
    const Vec3 across = amount > kAngular ? Unit(bend) : Vec3{};
    Put(tangent, ToBX(along));
    // Binormal cross tangent gives the normal, as z cross x gives y. At a straight place across is
    // zero, and so normal and binormal both come out as zero vectors.
    Put(normal, ToBX(Cross(across, along)));
    Put(binormal, ToBX(across));
    // Uses the same limit as the normal, so a curvature of zero and a zero normal occur together.
    Put(curvature, amount > kAngular ? amount : 0);
  });
}

int BX_CURVE_parameterise_vector(int curve, const BX_VECTOR_s* position, double* t) {
  return Ask(__func__, [&] {
    const Curve& c = CurveAt(curve);
    Require(position);
    const Vec3 p = FromBX(*position);
    const double at = c.Nearest(p);
    // Nearest finds a parameter for a distant position too, so the distance decides whether the
    // position is on the curve.
    Require(Distance(p, c.Point(at)) <= kLinear, BX::Error::NotOnCurve);
    Put(t, at);
  });
}

int BX_CURVE_find_length(int curve, BX_INTERVAL_s interval, double* length) {
  return Ask(__func__, [&] {
    const Curve& c = CurveAt(curve);
    Put(length, c.ArcLength(On(c, interval)));
  });
}

int BX_CURVE_find_discontinuity(int curve, const BX_CURVE_find_discontinuity_o_s* options, int* count, double** t,
                                int** kinds) {
  return Ask(__func__, [&] {
    const Curve& c = CurveAt(curve);
    const BX_CURVE_find_discontinuity_o_s o = Chosen(options);
    const Interval within = o.haveInterval == 1 ? On(c, o.interval) : c.Parameters().Finite();
    std::vector<double> places = c.Pieces(within, o.level == BX::Discontinuity::Tangent ? 1 : 2);
    // The first and last places are the ends of the interval, not discontinuities: 0, 0.5, 1
    // leaves 0.5.
    places = {places.begin() + 1, places.end() - 1};
    const std::vector<double> corners = c.Breaks(1);
    std::vector<int> found;
    for (const double place : places) {
      // On a periodic curve the interval may run past the seam, while the corners are listed in
      // the base range: with a range from 0 to 1, the place 1.25 is looked up as 0.25. The caller
      // still gets 1.25.
      const double base = c.Parameters().Wrap(place);
      // A break of order 1 is reported as Tangent, and a place found only at order 2 as
      // TangentAndCurvature.
      const bool isCorner = std::find(corners.begin(), corners.end(), base) != corners.end();
      found.push_back(isCorner ? BX::Discontinuity::Tangent : BX::Discontinuity::TangentAndCurvature);
    }
    OutList outPlaces(places, count, t);
    OutList outKinds(found, nullptr, kinds);
    outPlaces.Give(), outKinds.Give();
  });
}

int BX_CURVE_find_non_aligned_box(int curve, BX_INTERVAL_s interval, BX_VECTOR_s* centre, BX_VECTOR_s axes[3],
                                  double extents[3], int* kind) {
  return Ask(__func__, [&] {
    const Curve& c = CurveAt(curve);
    const Interval within = On(c, interval);
    const Vec3 low = c.Point(within.low), middle = c.Point(within.Middle()), high = c.Point(within.high);
    // Along the chord, and flat on the plane in which most of the curve lies.
    const Vec3 along = Unit(SamePoint(low, high) ? middle - low : high - low);
    // Adds the normals of two triangles, through the quarter point and the middle. On a closed
    // stretch the second is zero, and the quarter point alone sets the plane. The half circle from
    // (1, 0, 0) over (0, 1, 0) to (-1, 0, 0) gives a vector along negative z.
    const Vec3 across = Cross(along, c.Point(within.At(0.25)) - low) + Cross(along, middle - low);
    // A straight stretch leaves across near zero, so any perpendicular direction serves as the
    // frame's z.
    const Frame frame(middle, Length(across) > kLinear ? across : AnyAcross(along), along);
    // Bounds works along the coordinate axes, so the curve is moved into the frame first and
    // PutBox brings the centre back. That half circle gets extents 2, 1 and 0 and kind 2.
    PutBox(frame, c.Transformed(IntoFrame(frame))->Bounds(within), centre, axes, extents, kind);
  });
}

int BX_CURVE_output_vectors(int curve, BX_INTERVAL_s interval, double chord, double angle, double step, int* count,
                            BX_VECTOR_s** points, double** t) {
  return Ask(__func__, [&] {
    const Curve& c = CurveAt(curve);
    // Zero is accepted for each limit; a negative number or NaN fails the comparison.
    Require(chord >= 0 && angle >= 0 && step >= 0);
    const std::vector<double> places = Polyline(c, On(c, interval), chord, angle, step);
    OutList outPoints(PointsAt(c, places), count, points);
    OutList outPlaces(places, nullptr, t);
    outPoints.Give(), outPlaces.Give();
  });
}

int BX_CURVE_intersect_curve(int a, BX_INTERVAL_s intervalA, int b, BX_INTERVAL_s intervalB,
                             const BX_CURVE_intersect_curve_o_s*, int* count, BX_VECTOR_s** points, double** ta,
                             double** tb, int** kinds) {
  return Ask(__func__, [&] {
    const Curve &first = CurveAt(a), &second = CurveAt(b);
    std::vector<BX_VECTOR_s> places;
    std::vector<double> onFirst, onSecond;
    std::vector<int> found;
    // Each hit adds one entry to all four lists, so index i describes the same hit in each. The
    // overlaps value is handed out as the kind.
    for (const CurvesHit& hit :
         IntersectCurves(first, OnOrEndless(first, intervalA), second, OnOrEndless(second, intervalB))) {
      places.push_back(ToBX(hit.point));
      onFirst.push_back(hit.ta);
      onSecond.push_back(hit.tb);
      found.push_back(hit.overlaps);
    }
    OutList outPlaces(places, count, points);
    OutList outFirst(onFirst, nullptr, ta), outSecond(onSecond, nullptr, tb);
    OutList outKinds(found, nullptr, kinds);
    outPlaces.Give(), outFirst.Give(), outSecond.Give(), outKinds.Give();
  });
}

int BX_CURVE_project(int curveCount, const int* curves, const BX_INTERVAL_s* intervals, int targetCount,
                     const int* targets, const BX_CURVE_project_o_s*, BX_CURVE_project_r_s* result,
                     BX_ENTITY_track_r_s* track) {
  return Change(__func__, [&] {
    const auto given = Given(curveCount, curves);
    // One interval per curve, under the same count, so a null array is refused unless there are no
    // curves.
    const auto stretches = Given(curveCount, intervals);
    const auto faces = Given(targetCount, targets);
    TrackWriter tracks;
    std::vector<int> made;
    // A face that one curve has split is there for the next one in all its parts.
    std::vector<std::vector<int>> parts;
    for (const int face : faces) parts.push_back({face});
    for (std::size_t i = 0; i < given.size(); ++i) {
      const CurvePtr curve = CurvePtrAt(given[i]);
      const Interval within = On(*curve, stretches[i]);
      for (std::vector<int>& target : parts) {
        // The parts of a split face lie on the same surface, so the first part stands for them
        // all.
        const SurfacePtr surface = SurfaceOf(TheModel(), TheModel().Get<Face>(target[0]));
        const auto foot = ProjectCurve(curve, within, surface);
        // One curve without a projection on one of the targets refuses the whole call, not just
        // that pair.
        Require(foot.has_value(), BX::Error::CannotDo);
        const std::vector<int> edges = ImprintOnFaces(target, foot->curve, foot->interval);
        // A projection that leaves no edge on the face is no failure; it just gets no track.
        if (edges.empty()) continue;
        tracks.Add(BX::TrackType::Imprinted, {given[i], target[0]}, edges);
        made.insert(made.end(), edges.begin(), edges.end());
      }
    }
    Arrays arrays;
    // The edges are copied only if there is a record to carry them. Keep waits until the tracks
    // are given, so that a failure there does not strand the copy.
    const BX_CURVE_project_r_s answer{int(made.size()), result ? arrays.Copy(made) : nullptr};
    tracks.Give(track);
    arrays.Keep();
    Put(result, answer);
  });
}

int BX_CURVE_project_r_f(BX_CURVE_project_r_s* result) {
  return Ask(__func__, [&] {
    if (!result) return;
    // Frees the array but not the record, which is the caller's. Clearing the record afterwards
    // leaves no pointer to freed memory behind.
    Free(result->edges);
    *result = {};
  });
}

int BX_CURVE_make_wire_body_2(int count, const int* curves, const BX_INTERVAL_s* intervals,
                              const BX_CURVE_make_wire_body_o_s* options, int* body, int* edgeCount, int** edges,
                              int** curveIndex) {
  return Change(__func__, [&] {
    const BX_CURVE_make_wire_body_o_s o = Chosen(options);
    const auto given = Given(count, curves);
    Require(!given.empty());
    std::vector<Interval> stretches;
    std::vector<int> indices;
    for (const BX_INTERVAL_s& interval : Given(count, intervals)) {
      // The index is added before it is used: back() then picks the curve for this interval. The
      // same list, 0, 1, 2 and so on, is what curveIndex answers.
      indices.push_back(static_cast<int>(indices.size()));
      stretches.push_back(On(CurveAt(given[indices.back()]), interval));
    }
    // Either the option or the session can allow general topology, so the option cannot switch off
    // what the session permits.
    const bool general = o.generalTopology == 1 || TheSession().generalTopology;
    const WireBody wire = MakeWire(given, stretches, o.tolerance, general);
    OutList outEdges(wire.edges, edgeCount, edges);
    OutList outIndices(indices, nullptr, curveIndex);
    Put(body, wire.body);
    outEdges.Give(), outIndices.Give();
  });
}
