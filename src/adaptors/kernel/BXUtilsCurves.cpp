/*
 * Evaluates curves, finds parameters for positions and tells how a curve is shaped: periodic, with
 * ends, or of no length. Offset curves are mostly passed to the AttdefCache; for other curves a
 * parameter is converted to the kernel's count before a call and back after it. A circle labelled
 * with zero radius has a small real one in the kernel, so positions found on it are replaced by
 * its centre. The shape questions build on the entity class and on CurveGetInterval.
 */
#include <cmath>
#include <numbers>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

// A circle without radius is a point: it has a place, but no way to bend.

bool BXUtils::CurveIsZeroRadiusCircle(KernelTag curve) { return CurveGetZeroRadiusCircleData(curve); }

// The outputs are filled for a circle of whatever radius; the result alone tells whether the
// radius is zero.
bool BXUtils::CurveGetZeroRadiusCircleData(KernelTag curve, Vec* centre, Dir* axis, Dir* refDirection) {
  GeometryDefinition circle;
  if (!EntityIsClass(curve, EntityClass::Circle) || !CircleGetLabelledData(curve, circle)) return false;
  if (centre) *centre = circle.position;
  if (axis) *axis = circle.axis;
  if (refDirection) *refDirection = circle.refDirection;
  return IsZeroLinear(circle.radius);
}

// Evaluation.

bool BXUtils::CurveEvaluate(KernelTag curve, double parameter, int derivatives, std::vector<Vec>& values) {
  // The cache is asked for a position and one tangent at most, so values holds no more than two
  // entries here, even if more derivatives are wanted.
  if (EntityIsClass(curve, EntityClass::OffsetCurve)) {
    values.clear();
    Vec position;
    Vec tangent;
    if (!GetAttdefCache().OffsetCurveEvaluate(curve, parameter, &position, derivatives > 0 ? &tangent : nullptr)) {
      return false;
    }
    values.push_back(position);
    if (derivatives > 0) values.push_back(tangent);
    return true;
  }
  GetAttdefCache().CurveParamToKernel(curve, parameter);
  // Entry 0 is the position and entry n the nth derivative, hence one more than the number of
  // derivatives.
  std::vector<BX_VECTOR_s> evaluated(derivatives + 1);
  if (BX_CURVE_eval(curve, parameter, derivatives, evaluated.data()) != BX::Error::Ok) return false;
  values = ToVecs(evaluated);
  // Only the position is replaced; the derivatives stay as the kernel gives them.
  ReplaceByZeroRadiusCentre(curve, values.front());
  return true;
}

bool BXUtils::CurveEvaluatePosition(KernelTag curve, double parameter, Vec& position) {
  std::vector<Vec> values;
  if (!CurveEvaluate(curve, parameter, 0, values)) return false;
  position = values.front();
  return true;
}

void BXUtils::ReplaceByZeroRadiusCentre(KernelTag curve, Vec& position) {
  Vec centre;
  if (CurveGetZeroRadiusCircleData(curve, &centre)) position = centre;
}

bool BXUtils::CurveEvaluateCurvature(KernelTag curve, double parameter, Vec* position, Vec* derivative,
                                     double* curvature) {
  if (EntityIsClass(curve, EntityClass::OffsetCurve)) {
    return GetAttdefCache().OffsetCurveEvaluate(curve, parameter, position, derivative, curvature);
  }
  bool succeeded = false;
  if (position || derivative) {
    std::vector<Vec> values;
    // Gets the caller's parameter, because CurveEvaluate converts it itself. The conversion
    // further down therefore has to stay after this call, or the parameter would be converted
    // twice.
    if (CurveEvaluate(curve, parameter, derivative ? 1 : 0, values)) {
      succeeded = true;
      if (position) *position = values[0];
      if (derivative) *derivative = values[1];
    }
  }
  if (curvature) {
    // A point has no curvature, so the call fails here, even though position and derivative may
    // have been filled already.
    if (CurveIsZeroRadiusCircle(curve)) return false;
    GetAttdefCache().CurveParamToKernel(curve, parameter);
    succeeded |= BX_CURVE_eval_curvature(curve, parameter, nullptr, nullptr, nullptr, curvature) == BX::Error::Ok;
  }
  return succeeded;
}

bool BXUtils::CurveEvaluateHanded(KernelTag curve, double parameter, int derivatives, bool fromAbove,
                                  std::vector<Vec>& values) {
  GetAttdefCache().CurveParamToKernel(curve, parameter);
  std::vector<BX_VECTOR_s> evaluated(derivatives + 1);
  // The side matters where the curve has a kink: there the derivatives from above and from below
  // differ, while the position is the same.
  const int hand = fromAbove ? BX::Hand::Above : BX::Hand::Below;
  if (BX_CURVE_eval_handed(curve, parameter, derivatives, hand, evaluated.data()) != BX::Error::Ok) return false;
  values = ToVecs(evaluated);
  ReplaceByZeroRadiusCentre(curve, values.front());
  return true;
}

bool BXUtils::CurveEvaluateTangent(KernelTag curve, double parameter, Dir& tangent, Vec* position) {
  GetAttdefCache().CurveParamToKernel(curve, parameter);
  BX_VECTOR_s at;
  BX_VECTOR_s along;
  if (BX_CURVE_eval_with_tangent(curve, parameter, 0, &at, &along) != BX::Error::Ok) return false;
  tangent = ToDir(along);
  if (position) *position = ToVec(at);
  return true;
}

// Parameters and ranges.

bool BXUtils::CurveGetInterval(KernelTag curve, Interval& interval) {
  BX_INTERVAL_s answer;
  if (BX_CURVE_ask_interval(curve, &answer) != BX::Error::Ok) return false;
  interval = ToInterval(answer);
  // Brings the range into the caller's count, so its ends can be passed to CurveEvaluate, which
  // converts them back.
  GetAttdefCache().CurveIntervalFromKernel(curve, interval);
  return true;
}

bool BXUtils::CurveGetParam(KernelTag curve, Interval& interval, bool* periodic) {
  BX_PARAM_sf_s param;
  if (BX_CURVE_ask_param(curve, &param) != BX::Error::Ok) return false;
  interval = ToInterval(param.range);
  GetAttdefCache().CurveIntervalFromKernel(curve, interval);
  if (periodic) *periodic = param.periodic != BX::Periodic::No;
  return true;
}

bool BXUtils::CurveParameteriseVector(KernelTag curve, const Vec& position, double* parameter, int* kernelError) {
  if (EntityIsClass(curve, EntityClass::OffsetCurve)) {
    return GetAttdefCache().OffsetCurveParameteriseVector(curve, position, parameter, kernelError);
  }
  const BX_VECTOR_s at = FromVec(position);
  double found = 0;
  // The position has to lie on the curve as the kernel holds it; otherwise this gives an error and
  // no parameter.
  int error = BX_CURVE_parameterise_vector(curve, &at, &found);
  if (error == BX::Error::Ok) {
    GetAttdefCache().CurveParamFromKernel(curve, found);
  } else {
    Vec centre;
    // The centre of a zero-radius circle is not on the small circle in the kernel, so the kernel
    // refuses it. All parameters mean the same place there, so 0 is answered and the error is
    // cleared.
    if (CurveGetZeroRadiusCircleData(curve, &centre) && ArePositionsCoincident(centre, position)) {
      found = 0;
      error = BX::Error::Ok;
    }
  }
  // Written on failure as well, so the caller can learn the reason; parameter is written on
  // success only.
  if (kernelError) *kernelError = error;
  if (error != BX::Error::Ok) return false;
  if (parameter) *parameter = found;
  return true;
}

bool BXUtils::CurveRangeLocalVector(KernelTag curve, const Vec& position, double& distance) {
  if (!EntityIsCurve(curve)) return false;
  const BX_VECTOR_s from = FromVec(position);
  KernelArray<BX_RANGE_local_s> ranges;
  BX_GEOM_range_local_vector(curve, &from, nullptr, &ranges.count, &ranges.array);
  // A distance of 0 is also what remains when nothing was found, so the result has to be checked.
  distance = 0;
  bool found = false;
  for (const BX_RANGE_local_s& range : ranges) {
    // Keeps the smallest distance among the answers that end on this curve: of 3, 1 and 2, the 3
    // is taken first, then replaced by 1, and 2 is skipped.
    if (range.end.entity != curve || (found && range.distance >= distance)) continue;
    distance = range.distance;
    found = true;
  }
  return found;
}

bool BXUtils::CurveGetClosestPosition(KernelTag curve, const Vec& position, double* parameter) {
  if (!EntityIsCurve(curve)) return false;
  if (EntityIsClass(curve, EntityClass::OffsetCurve)) {
    return GetAttdefCache().OffsetCurveRangeLocalVector(curve, position, parameter);
  }
  const BX_VECTOR_s from = FromVec(position);
  KernelArray<BX_RANGE_local_s> ranges;
  BX_GEOM_range_local_vector(curve, &from, nullptr, &ranges.count, &ranges.array);
  // With several equally near places, as from the centre of a circle, no single parameter would be
  // right, so an ambiguous answer counts as none.
  if (ranges.count == 0 || FromKernelLogical(ranges[0].ambiguous)) return false;
  if (parameter) {
    *parameter = ranges[0].end.parameters[0];
    GetAttdefCache().CurveParamFromKernel(curve, *parameter);
  }
  return true;
}

// Shape.

bool BXUtils::CurveIsPeriodic(KernelTag curve) {
  switch (EntityGetClass(curve)) {
    case EntityClass::Circle:
    case EntityClass::Ellipse:
      return true;
    case EntityClass::Bcurve:
      return BcurveIsPeriodic(curve);
    case EntityClass::OffsetCurve: {
      KernelTag base = 0;
      // An offset curve closes just when its base does. If no base is found the answer is false.
      return OffsetCurveGetUltimateBase(curve, base) && CurveIsPeriodic(EntityGetGeometry(base));
    }
    default:
      return false;
  }
}

bool BXUtils::CurveHasEnds(KernelTag curve, Interval* interval) {
  const EntityClass entityClass = EntityGetClass(curve);
  if (entityClass == EntityClass::OffsetCurve) {
    KernelTag base = 0;
    OffsetCurveGetUltimateBase(curve, base);
    // From here on curve is the base, while entityClass still says offset curve. The interval and
    // the periodic check below thus concern the base.
    curve = EntityGetGeometry(base);
  }
  if (interval) CurveGetInterval(curve, *interval);
  switch (entityClass) {
    case EntityClass::Line:
    case EntityClass::Circle:
    case EntityClass::Ellipse:
      // A line runs on without end and the other two close on themselves. The interval, if asked
      // for, has been filled all the same.
      return false;
    case EntityClass::Bcurve:
    case EntityClass::OffsetCurve:
      return !CurveIsPeriodic(curve);
    default:
      return true;
  }
}

bool BXUtils::CurveIsZeroLength(KernelTag curve, double low, double high) {
  const EntityClass entityClass = EntityGetClass(curve);
  // A line's parameter measures length, so the two ends can be compared directly.
  if (entityClass == EntityClass::Line) return IsEqualLinear(low, high);
  if (entityClass == EntityClass::Circle) {
    GeometryDefinition circle;
    CircleGetLabelledData(curve, circle);
    // Angle times radius is the length of the arc: 0.001 at radius 10 is 0.01. With zero radius
    // that product would be 0 for a full turn too, so the angle alone decides.
    return IsZeroLinear(circle.radius) ? IsZeroAngular(low - high) : IsZeroLinear(std::abs(low - high) * circle.radius);
  }
  // Once round a closed curve the ends meet as well.
  Interval whole;
  // More than a tenth of the whole range is never taken for zero length. On a closed curve from 0
  // to 1, asking for 0 and 1 stops here, although both ends are the same position.
  if (CurveGetInterval(curve, whole) && std::abs(low - high) > whole.Width() / 10) return false;
  Vec start;
  Vec end;
  return CurveEvaluatePosition(curve, low, start) && CurveEvaluatePosition(curve, high, end) &&
         ArePositionsCoincident(start, end);
}

bool BXUtils::PositionIsAtCurveEnd(const Vec& position, KernelTag edge) {
  const KernelTag curve = EdgeGetCurve(edge);
  Interval interval;
  // An edge on a curve without ends, such as a line or a circle, gives false here.
  if (!BcurveGetEnds(curve, interval)) return false;
  for (const double end : {interval.low, interval.high}) {
    Vec at;
    if (CurveEvaluatePosition(curve, end, at) && ArePositionsCoincident(at, position)) return true;
  }
  return false;
}

bool BXUtils::ParameterIsAtBcurveEnd(double parameter, KernelTag curve) {
  Interval interval;
  // Compares parameters, not positions, so the angular tolerance applies and both have to be in
  // the caller's count.
  return BcurveGetEnds(curve, interval) &&
         (IsEqualAngular(parameter, interval.low) || IsEqualAngular(parameter, interval.high));
}

bool BXUtils::BcurveGetEnds(KernelTag curve, Interval& interval) {
  const EntityClass entityClass = EntityGetClass(curve);
  // Conics and B-curves that do not close are the only classes with ends here, which is narrower
  // than CurveHasEnds. For others interval is left untouched.
  const bool hasEnds =
      entityClass == EntityClass::Conic || (entityClass == EntityClass::Bcurve && !BcurveIsPeriodic(curve));
  return hasEnds && CurveGetInterval(curve, interval);
}

}  // namespace VOVERAD019
