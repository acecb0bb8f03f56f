/*
 * Measures edges: parameter ranges, lengths, points, tangents, curvature and their relation to
 * positions and planes. Much of it starts from EdgeGetInterval, which yields a curve together with
 * the edge's range on it, and then evaluates that curve. Two kinds of edge need a path of their
 * own: edges of no length, which are measured on a substitute curve, and offset curves, which go
 * through the attdef cache or their base. Curves have their own direction, so tangents taken from
 * them are turned round where the edge runs against its curve.
 */
#include <algorithm>
#include <cmath>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/AlignedBox.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

namespace {

// The curve's parameter in its middle. Where a closed curve ends, it starts.
double MiddleParameter(BXUtils& kernel, KernelTag curve, const Interval& interval) {
  // On a circle ranging from 0 to 2 pi, an edge from pi to 3 pi has its middle at 2 pi. That is
  // the seam, so 0 is returned instead.
  const double middle = interval.Middle();
  Interval whole;
  const bool isEnd =
      kernel.CurveIsPeriodic(curve) && kernel.CurveGetInterval(curve, whole) && IsEqualAngular(middle, whole.high);
  return isEnd ? whole.low : middle;
}

}  // namespace

// Intervals, lengths and positions.

bool BXUtils::EdgeGetInterval(KernelTag edge, Interval& interval, KernelTag* curve) {
  KernelTag kernelCurve = 0;
  BX_INTERVAL_s found;
  if (BX_EDGE_ask_geometry(edge, 1, &kernelCurve, nullptr, nullptr, &found, nullptr) != BX::Error::Ok) return false;
  if (kernelCurve) {
    interval = ToInterval(found);
    // Taken before the conversion, which rewrites the low end in place. If a range of 2 to 5 has
    // its low end moved to 10, the high end has to become 13.
    const double width = interval.Width();
    if (GetAttdefCache().CurveParamFromKernel(kernelCurve, interval.low)) {
      if (EdgeGetVertices(edge).empty()) interval.low = 0;  // a ring starts nowhere else
      interval.high = interval.low + width;
    }
    if (curve) *curve = kernelCurve;
    return true;
  }
  KernelTag substitute = 0;
  if (!EdgeGetZeroLengthPoint(edge, &substitute)) return false;
  if (curve) *curve = substitute;
  // An edge of no length has no range in the kernel, so its two vertices are projected onto the
  // substitute. The curve has already been handed out if this fails.
  const std::vector<Vec> ends = EdgeGetVertexPositions(edge);
  return ends.size() == 2 && CurveParameteriseVector(substitute, ends[0], &interval.low) &&
         CurveParameteriseVector(substitute, ends[1], &interval.high);
}

bool BXUtils::EdgeGetLength(KernelTag edge, double& length) {
  length = 0;
  // Having no length is a valid answer here, not a failure.
  if (EdgeGetZeroLengthPoint(edge)) return true;
  BX_INTERVAL_s interval;
  // Uses the kernel's own interval rather than EdgeGetInterval, whose parameters may have been
  // shifted and would not fit a kernel call.
  return BX_EDGE_find_interval(edge, &interval) == BX::Error::Ok &&
         BX_CURVE_find_length(EdgeGetCurve(edge), interval, &length) == BX::Error::Ok;
}

bool BXUtils::LinearEdgeGetLength(KernelTag edge, double& length) {
  if (!EntityIsLinear(edge)) return false;
  const std::vector<Vec> ends = EdgeGetVertexPositions(edge);
  // A straight edge without two vertices has no measurable distance. The length is then left as
  // the caller had it.
  if (ends.size() != 2) return false;
  length = (ends[1] - ends[0]).Length();
  return true;
}

// Start and end follow the curve's parameter, not the edge's sense, so on an edge that runs
// against its curve the start is the edge's end. The outputs are written only once all three
// points have been found.
bool BXUtils::EdgeGetStartMidEndPoints(KernelTag edge, Vec& start, Vec& middle, Vec& end) {
  Interval interval;
  KernelTag curve = 0;
  // Refuses a range so short that its middle cannot be told from one of its ends.
  if (!EdgeGetInterval(edge, interval, &curve) || IsEqualLinear(interval.low, interval.Middle()) ||
      IsEqualLinear(interval.high, interval.Middle())) {
    return false;
  }
  Vec* const outputs[] = {&start, &middle, &end};
  const double parameters[] = {interval.low, interval.Middle(), interval.high};
  Vec found[3];
  for (int i = 0; i < 3; ++i) {
    if (!CurveEvaluatePosition(curve, parameters[i], found[i])) return false;
  }
  for (int i = 0; i < 3; ++i) *outputs[i] = found[i];
  return true;
}

// The middle is that of the parameter range, which need not halve the edge's length.
bool BXUtils::EdgeGetMidPosition(KernelTag edge, Vec& position) {
  Interval interval;
  KernelTag curve = 0;
  return EdgeGetInterval(edge, interval, &curve) &&
         CurveEvaluateCurvature(curve, MiddleParameter(*this, curve, interval), &position);
}

// Tangents.

bool BXUtils::EdgeGetTangentAtParameter(KernelTag edge, double parameter, Dir& tangent, Vec* position) {
  const KernelTag curve = EdgeGetCurve(edge);
  Dir along;
  Vec at;
  if (EntityIsClass(curve, EntityClass::OffsetCurve)) {
    // An offset curve runs with its base.
    KernelTag base = 0;
    if (!OffsetCurveGetUltimateBase(edge, base) || !CurveEvaluateTangent(EntityGetGeometry(base), parameter, along)) {
      return false;
    }
    // The base supplies only the direction. The position has to come from the offset curve itself,
    // which lies elsewhere.
    if (position && !GetAttdefCache().OffsetCurveEvaluate(curve, parameter, position)) return false;
  } else {
    // EdgeGetCurve also returns the substitute of an edge of no length. Asking the kernel directly
    // keeps such edges out.
    if (!AskInt(BX_EDGE_ask_curve, edge) || !CurveEvaluateTangent(curve, parameter, along, &at)) return false;
    if (position) *position = at;
  }
  tangent = TopolGetGeometrySense(edge) ? along : -along;
  return true;
}

bool BXUtils::EdgeGetTangentAtPosition(KernelTag edge, const Vec& position, Dir& tangent) {
  double parameter = 0;
  return CurveParameteriseVector(TopolGetGeometry(edge), position, &parameter) &&
         EdgeGetTangentAtParameter(edge, parameter, tangent);
}

bool BXUtils::EdgeEvaluateAtMidParameter(KernelTag edge, Dir& tangent, Vec* position) {
  Interval interval;
  KernelTag curve = 0;
  return EdgeGetInterval(edge, interval, &curve) &&
         EdgeGetTangentAtParameter(edge, MiddleParameter(*this, curve, interval), tangent, position);
}

bool BXUtils::EdgeGetEndTangents(KernelTag edge, Dir& start, Dir& end, Vec* startPosition, Vec* endPosition) {
  struct End {
    Vec position;
    Dir tangent;
  };
  End first;
  End last;
  BX_VECTOR_s p[2];
  BX_VECTOR_s t[2];
  const bool isOffset = EntityGetGeometryClass(edge) == EntityClass::OffsetCurve;
  if (!isOffset && BX_EDGE_find_end_tangents(edge, &p[0], &t[0], &p[1], &t[1]) == BX::Error::Ok) {
    first = {ToVec(p[0]), ToDir(t[0])};
    last = {ToVec(p[1]), ToDir(t[1])};
  } else {
    // Offset curves and edges of no length are evaluated on what they stand for.
    Interval interval;
    KernelTag curve = 0;
    // The kernel's refusal is made good only for edges of no length. Any other edge that is not an
    // offset curve fails here, as does an offset curve without vertices.
    if (isOffset ? EdgeGetVertices(edge).empty() : !EdgeGetZeroLengthPoint(edge)) return false;
    if (!EdgeGetInterval(edge, interval, &curve)) return false;
    std::vector<Vec> low;
    std::vector<Vec> high;
    // One derivative is asked for, so entry 0 is the position and entry 1 the direction.
    if (!CurveEvaluate(curve, interval.low, 1, low) || !CurveEvaluate(curve, interval.high, 1, high)) return false;
    first = {low[0], Dir(low[1])};
    last = {high[0], Dir(high[1])};
    // An edge against its curve starts where the curve's range ends. On a line running from x = 0
    // to 5, such an edge starts at 5 and points towards 0, so the ends change places and both
    // tangents turn round.
    if (!TopolGetGeometrySense(edge)) {
      std::swap(first, last);
      first.tangent = -first.tangent;
      last.tangent = -last.tangent;
    }
  }
  start = first.tangent;
  end = last.tangent;
  if (startPosition) *startPosition = first.position;
  if (endPosition) *endPosition = last.position;
  return true;
}

bool BXUtils::EdgeGetTangentAtVertex(KernelTag edge, KernelTag vertex, Dir& tangent, Vec* position) {
  const KernelTags vertices = EdgeGetVertices(edge);
  if (vertices.size() != 2 || (vertices[0] != vertex && vertices[1] != vertex)) return false;
  Dir other;
  // On a closed edge both vertices are the same, and the first test wins: the tangent is the one
  // at the start.
  return vertices[0] == vertex ? EdgeGetEndTangents(edge, tangent, other, position)
                               : EdgeGetEndTangents(edge, other, tangent, nullptr, position);
}

bool BXUtils::EdgeEvaluateCurvatureAtPosition(KernelTag entity, const Vec& position, Dir& tangent, Dir& normal) {
  const bool isEdge = EntityIsEdge(entity);
  // Vertices count as part of the edge here. An entity that is not an edge is not tested for
  // containing the position.
  if (isEdge && !EdgeContainsPosition(entity, position, nullptr, true)) return false;
  const KernelTag curve = EntityGetGeometry(entity);
  const BX_VECTOR_s at = FromVec(position);
  double parameter = 0;
  BX_VECTOR_s along;
  BX_VECTOR_s bend;
  if (BX_CURVE_parameterise_vector(curve, &at, &parameter) != BX::Error::Ok ||
      BX_CURVE_eval_curvature(curve, parameter, &along, &bend, nullptr, nullptr) != BX::Error::Ok) {
    return false;
  }
  // Where the curve is straight there is no normal, and the caller's value stays as it was. The
  // normal needs no turning with the edge, since a curve bends to the same side whichever way it
  // is run.
  if (!IsZeroLengthVec(ToVec(bend))) normal = ToDir(bend);
  tangent = isEdge && !TopolGetGeometrySense(entity) ? -ToDir(along) : ToDir(along);
  return true;
}

bool BXUtils::EdgeGetCurvatureAtPosition(KernelTag entity, const Vec& position, Dir& tangent) {
  Dir normal;
  return EdgeEvaluateCurvatureAtPosition(entity, position, tangent, normal);
}

bool BXUtils::EdgeGetDirectionOnFace(KernelTag edge, KernelTag face, Dir& direction) {
  const KernelTags fins = EdgeGetFins(edge);
  const auto fin = std::ranges::find_if(fins, [&](KernelTag f) { return FinGetFace(f) == face; });
  const std::vector<Vec> ends = EdgeGetVertexPositions(edge);
  if (fin == fins.end() || ends.size() != 2) return false;
  // The direction is that of the chord between the vertices, from start to end for a positive fin
  // and reversed otherwise.
  direction = FinIsPositive(*fin) ? Dir(ends[1] - ends[0]) : Dir(ends[0] - ends[1]);
  return true;
}

// Against positions and planes.

bool BXUtils::EdgeContainsPosition(KernelTag edge, const Vec& position, KernelTag* topol, bool anyTopol) {
  if (EntityGetGeometryClass(edge) == EntityClass::OffsetCurve) {
    return GetAttdefCache().OffsetEdgeContainsPosition(edge, position, topol);
  }
  const BX_VECTOR_s at = FromVec(position);
  KernelTag holder = 0;
  BX_EDGE_contains_vector(edge, &at, &holder);
  if (holder) {
    if (topol) *topol = holder;
    // The holder may be the edge or one of its vertices. Unless any topology will do, a hit on a
    // vertex returns false, though topol has already been set to it.
    return anyTopol || holder == edge;
  }
  if (!EdgeGetZeroLengthPoint(edge)) return false;
  const KernelTags vertices = EdgeGetVertices(edge);
  if (vertices.empty() || !ArePositionsCoincident(VertexGetPosition(vertices.front()), position)) return false;
  if (topol) *topol = vertices.front();
  // Only the vertex can hold the position on an edge of no length, so the answer is yes just when
  // vertices are accepted.
  return anyTopol;
}

double BXUtils::EdgeGetMaxDistanceToPlane(KernelTag edge, const Vec& position, const Dir& normal) {
  AlignedBox box;  // in a frame that stands on the plane
  if (!AskInt(BX_EDGE_ask_curve, edge) ||
      !TopolFindNonAlignedBox(edge, 0, position, normal, GetPerpendicularDir(normal), box)) {
    return -1;
  }
  // The box's z is measured along the normal from the given position, and the edge may reach to
  // both sides. A range from -3 to 2 gives 3.
  return std::max(std::abs(box.low.z), std::abs(box.high.z));
}

double BXUtils::EdgeArcHeightOverChord(KernelTag edge, KernelTag firstPoint, KernelTag secondPoint) {
  constexpr double kNotMeasured = -1;
  GeometryDefinition circle;
  GeometryDefinition a;
  GeometryDefinition b;
  Vec middle;
  // Both points must lie on the arc's circle, but they need not be the edge's own vertices.
  // Otherwise the answer is -1.
  if (!EdgeIsCircularArc(edge) || EntityGetGeometryDefinition(edge, circle) != EntityClass::Circle ||
      EntityGetGeometryDefinition(firstPoint, a) != EntityClass::Point ||
      EntityGetGeometryDefinition(secondPoint, b) != EntityClass::Point ||
      !IsPointOnCircle(a.position, circle.position, circle.axis, circle.radius) ||
      !IsPointOnCircle(b.position, circle.position, circle.axis, circle.radius)) {
    return kNotMeasured;
  }
  EdgeGetMidPosition(edge, middle);
  // The arc's highest point lies on the side of the chord where the arc runs.
  const Dir chord(b.position - a.position);
  const Dir across = GetNormalDir(circle.axis, chord);
  const Dir up = AreDirsSameSense(Dir(middle - circle.position), across) ? across : -across;
  // With radius 5 about the origin and points at (-3, 4) and (3, 4), an arc over the top has its
  // highest point at (0, 5) and height 1. The long way round it is (0, -5) and height 9.
  return DistancePointToLine(circle.position + up * circle.radius, a.position, chord);
}

}  // namespace VOVERAD019
