/*
 * Evaluates offset curves and finds parameters on them by working on the ultimate base and
 * stepping sideways by the distance. GetOffsetFrame supplies base, distance and side, and
 * OffsetCurveEvaluateFromBase turns a base parameter into a point on the offset. The searches go
 * the other way: the kernel proposes places on the base, these are converted with
 * CurveParamFromKernel, and the resulting offset points are compared with the position. The
 * stepping direction is built from the z axis, so the base is expected to lie in a plane parallel
 * to xy.
 */
#include <cmath>
#include <map>
#include <numbers>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

// Offset curves evaluated through their ultimate base. The kernel's curve is only their carrier.
namespace VOVERAD019 {

namespace {

// Bounds the correction loop in FindOffsetParameter, which also ends as soon as the point
// coincides.
constexpr int kMaxRefinements = 4;

// The places where a position's distance from the base has a minimum or the base ends.
KernelArray<BX_RANGE_local_s>& AskRanges(KernelTag curve, const Vec& position, KernelArray<BX_RANGE_local_s>& ranges) {
  const BX_VECTOR_s from = FromVec(position);
  BX_GEOM_range_local_vector(curve, &from, nullptr, &ranges.count, &ranges.array);
  return ranges;
}

}  // namespace

bool AttdefCache::GetOffsetFrame(KernelTag curve, OffsetFrame& frame) {
  KernelTag base = 0;
  if (!bx_.OffsetCurveGetUltimateBase(curve, base, &frame.distance, &frame.side)) return false;
  frame.base = bx_.EntityGetGeometry(base);
  return frame.base != 0;
}

Vec AttdefCache::PointOnOffset(const OffsetFrame& frame, double parameter) {
  Vec position;
  OffsetCurveEvaluateFromBase(frame.base, frame.distance, frame.side, parameter, position);
  return position;
}

void AttdefCache::OffsetCurveEvaluateFromBase(KernelTag base, double distance, int side, double parameter,
                                              Vec& position, Dir* normal) {
  Vec onBase;
  Vec derivative;
  bx_.CurveEvaluateCurvature(base, parameter, &onBase, &derivative);
  // Side 0 steps to the left of the base's direction, seen from +z, and any other side to the
  // right. Along (1, 0, 0) with distance 2, side 0 moves the point by (0, 2, 0).
  const Vec up = {0, 0, side == 0 ? 1.0 : -1.0};
  const Dir across(CrossProduct(up, Dir(derivative)));
  position = onBase + across * distance;
  if (normal) *normal = across;
}

bool AttdefCache::OffsetCurveEvaluate(KernelTag curve, double parameter, Vec* position, Vec* tangent,
                                      double* curvature) {
  OffsetFrame frame;
  if (!GetOffsetFrame(curve, frame)) return false;
  Vec onOffset;
  Dir normal;
  OffsetCurveEvaluateFromBase(frame.base, frame.distance, frame.side, parameter, onOffset, &normal);
  if (position) *position = onOffset;
  if (!tangent && !curvature) return true;

  Vec alongBase;
  double baseCurvature = 0;
  bx_.CurveEvaluateCurvature(frame.base, parameter, nullptr, &alongBase, curvature ? &baseCurvature : nullptr);
  // The derivative of the base is handed out as it is: it gives the direction, but its length is
  // that of the base.
  if (tangent) *tangent = alongBase;
  if (!curvature) return true;
  // A straight place stays straight when offset, and the radius below would divide by zero.
  if (baseCurvature == 0) {
    *curvature = 0;
    return true;
  }
  // Towards the centre of the bend the offset curve bends more, away from it less.
  std::vector<Vec> values;
  if (!bx_.CurveEvaluate(frame.base, parameter, 2, values)) return false;
  // With a base radius of 10 and a distance of 2, an offset towards the centre has curvature 1/8,
  // one away from it 1/12.
  const double radius = 1 / baseCurvature;
  *curvature = 1 / (AreDirsSameSense(Dir(values[2]), normal) ? radius - frame.distance : radius + frame.distance);
  return true;
}

bool AttdefCache::OffsetCurveCheckAtParameter(KernelTag curve, KernelTag base, double parameter, int side,
                                              double distance) {
  Vec computed;
  OffsetCurveEvaluateFromBase(base, distance, side, parameter, computed);
  BX_VECTOR_s carried;
  // Base and carrier are evaluated at the same parameter, so this also tests that they run in
  // step, not only that they share a shape.
  return BX_CURVE_eval(curve, parameter, 0, &carried) == BX::Error::Ok &&
         ArePositionsCoincident(computed, ToVec(carried));
}

bool AttdefCache::OffsetCurveParameteriseVector(KernelTag curve, const Vec& position, double* parameter,
                                                int* kernelError) {
  double found = 0;
  const bool succeeded = FindOffsetParameter(curve, position, found);
  if (succeeded && parameter) *parameter = found;
  if (kernelError) *kernelError = succeeded ? BX::Error::Ok : BX::Error::NotOnCurve;
  return succeeded;
}

bool AttdefCache::FindOffsetParameter(KernelTag curve, const Vec& position, double& parameter) {
  OffsetFrame frame;
  Interval onBase;
  if (!GetOffsetFrame(curve, frame) || !bx_.CurveGetInterval(frame.base, onBase)) return false;
  const bool isPeriodic = bx_.CurveIsPeriodic(frame.base);

  KernelArray<BX_RANGE_local_s> ranges;
  for (const BX_RANGE_local_s& range : AskRanges(frame.base, position, ranges)) {
    // A point on the offset lies the offset distance away from its foot on the base, so other
    // places are dropped early.
    if (!IsEqualLinear(range.distance, std::abs(frame.distance))) continue;
    double t = range.end.parameters[0];
    CurveParamFromKernel(frame.base, t);
    Vec onOffset = PointOnOffset(frame, t);
    for (int i = 0; i < kMaxRefinements && !ArePositionsCoincident(onOffset, position); ++i) {
      Vec below;
      bx_.CurveEvaluateCurvature(frame.base, t, &below);
      // Shifts the base point by the remaining miss and projects it onto the base again, which
      // gives a better parameter for the next comparison.
      if (bx_.CurveGetClosestPosition(frame.base, position - onOffset + below, &t)) onOffset = PointOnOffset(frame, t);
    }
    // This also rejects a position at the right distance but on the wrong side of the base.
    if (!ArePositionsCoincident(onOffset, position)) continue;
    // The seam of a periodic base has two parameters; the low one is reported.
    parameter = isPeriodic && IsEqualAngular(t, onBase.high) ? onBase.low : t;
    return true;
  }
  if (isPeriodic) return false;

  // The carrier may reach straight on beyond the ends of the base.
  Interval onCarrier;
  if (!bx_.CurveGetInterval(curve, onCarrier)) return false;
  const auto isBeyond = [&](double end, double sign) {
    // The sign turns the vector at the low end round, so that at both ends it must point along the
    // derivative to count as beyond.
    const Vec out = (position - PointOnOffset(frame, end)) * sign;
    Vec derivative;
    if (!bx_.CurveEvaluateCurvature(frame.base, end, nullptr, &derivative) ||
        !AreDirsEqual(Dir(out), Dir(derivative))) {
      return false;
    }
    // Length is converted to parameter by the speed at the end: 3 units before a low end of 0,
    // with a derivative of length 2, gives -1.5.
    parameter = end + sign * out.Length() / derivative.Length();
    return true;
  };
  return (onBase.low > onCarrier.low && isBeyond(onBase.low, -1)) ||
         (onCarrier.high > onBase.high && isBeyond(onBase.high, 1));
}

bool AttdefCache::OffsetCurveRangeLocalVector(KernelTag curve, const Vec& position, double* parameter) {
  OffsetFrame frame;
  if (!GetOffsetFrame(curve, frame)) return false;
  std::map<double, double> parameters;  // by distance
  KernelArray<BX_RANGE_local_s> ranges;
  for (const BX_RANGE_local_s& range : AskRanges(frame.base, position, ranges)) {
    double t = range.end.parameters[0];
    CurveParamFromKernel(frame.base, t);
    // The position need not lie on the curve. Candidates are sorted by their distance from the
    // offset point, and the first entry wins at the end.
    parameters[(position - PointOnOffset(frame, t)).Length()] = t;
  }
  Interval onBase;
  if (!bx_.CurveIsPeriodic(frame.base) && bx_.CurveGetInterval(frame.base, onBase)) {
    // Beyond its ends the curve goes on straight.
    for (const double end : {onBase.low, onBase.high}) {
      const Vec at = PointOnOffset(frame, end);
      Vec derivative;
      if (!bx_.CurveEvaluateCurvature(frame.base, end, nullptr, &derivative)) continue;
      const Dir along(derivative);
      const double ahead = DotProduct(position - at, along);
      // Keeps an extension only if the position projects outside the base: behind the low end or
      // ahead of the high one.
      if (end == onBase.low ? ahead >= 0 : ahead <= 0) continue;
      parameters[DistancePointToLine(position, at, along)] = end + ahead / derivative.Length();
    }
  }
  if (parameters.empty()) return false;
  if (parameter) *parameter = parameters.begin()->second;
  return true;
}

bool AttdefCache::OffsetEdgeContainsPosition(KernelTag edge, const Vec& position, KernelTag* topol) {
  const auto found = [&](KernelTag holder) {
    if (topol) *topol = holder;
    return true;
  };
  const KernelTags vertices = bx_.EdgeGetVertices(edge);
  // Vertices come first because the test on the interval below leaves out its ends.
  for (const KernelTag vertex : vertices) {
    if (ArePositionsCoincident(bx_.VertexGetPosition(vertex), position)) return found(vertex);
  }
  const KernelTag curve = bx_.EdgeGetCurve(edge);
  double t = 0;
  Interval interval;
  if (!OffsetCurveParameteriseVector(curve, position, &t) || !bx_.EdgeGetInterval(edge, interval)) return false;
  const auto isInside = [&](double at) { return interval.low < at && at < interval.high; };
  if (isInside(t)) return found(edge);

  // Once round a closed base there may be another chance.
  OffsetFrame frame;
  Interval period;
  if (!GetOffsetFrame(curve, frame) || !bx_.CurveIsPeriodic(frame.base) || !bx_.CurveGetInterval(frame.base, period)) {
    return false;
  }
  if (vertices.empty()) {
    // A ring without vertices has no vertex to report at its seam, so a parameter at either end
    // counts as on the edge.
    return (IsEqualParameter(t, interval.low) || IsEqualParameter(t, interval.high)) && found(edge);
  }
  // An edge may run across the seam. With a period from 0 to 2pi and an edge from 3pi/2 to 5pi/2,
  // a found pi/4 is tried again as 9pi/4 and lies inside.
  return interval.high > period.high && isInside(t + period.Width()) && found(edge);
}

}  // namespace VOVERAD019
