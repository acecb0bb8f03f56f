/*
 * Makes geometry for the host, answers questions about curves, and deletes geometry or moves it to
 * a body. Each call opens an EntryScope on the handle and result and goes no further when that
 * does not hold. The creating calls convert the host's data, some after a check, and pass them to
 * the interaction, returning 0 on a refusal. The others put their question to the kernel through
 * BXUtils and turn a failure into a host code.
 */
#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostCurves.h"
#include "api/HostGeometry.h"
#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/Interval.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"

namespace VOVERAD019::Implementation {
namespace {

// Lines do, and curves that go round, also when the kernel holds them as something else.
bool TakesAnyParameter(BXUtils& kernel, int curve) {
  switch (kernel.EntityGetClass(curve)) {
    case EntityClass::Line:
    case EntityClass::Circle:
    case EntityClass::Ellipse:
      return true;
    case EntityClass::OffsetCurve: {
      int base = 0;
      // An offset is judged by the curve it finally derives from: one taken from an ellipse
      // accepts any parameter, one from an open spline only those in its interval.
      return kernel.OffsetCurveGetUltimateBase(curve, base) && kernel.CurveIsPeriodic(kernel.EntityGetGeometry(base));
    }
    default:
      return false;
  }
}

bool IsInRange(BXUtils& kernel, int curve, double parameter) {
  Interval range;
  // Both ends are widened by the tolerance, so a parameter that rounding put just below 0 on an
  // interval of 0 to 1 still counts. A curve whose interval cannot be had counts as out of range.
  return kernel.CurveGetInterval(curve, range) && parameter - range.low + LinearTolerance >= 0 &&
         range.high - parameter + LinearTolerance >= 0;
}

// Whether the call can go on. Refuses data that make no such geometry.
bool CanMake(const EntryScope& entry, ResultType fault) {
  // A fault is any code but success, which is zero. It is reported only when the entry holds, so
  // an earlier refusal is not replaced.
  if (entry && fault) entry.Refuse(fault);
  return entry && !fault;
}

// Parallel directions span no plane, and the circle or ellipse would have no definite position in
// space.
ResultType CheckAxes(const Direction& axis, const Direction& xAxis) {
  return SpanAPlane(axis, xAxis) ? ResultTypeSuccess : ResultTypeAxesInvalid;
}

}  // namespace

int CreatePoint(EntryHandle& handle, const PointData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  // A position alone has no directions or sizes to check, so it goes straight on.
  return entry ? entry->CreatePoint(FromHost(data.position), result) : 0;
}

int CreateLine(EntryHandle& handle, const LineData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!CanMake(entry, CheckPlaced(data.position, data.direction))) return 0;
  return entry->CreateLine(FromHost(data.position), DirFromHost(data.direction), result);
}

int CreatePlane(EntryHandle& handle, const PlaneData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!CanMake(entry, CheckPlaced(data.position, data.normal))) return 0;
  return entry->CreatePlane(FromHost(data.position), DirFromHost(data.normal), result);
}

int CreateCircle(EntryHandle& handle, const CircleData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!CanMake(entry, CheckAxes(data.axis, data.xAxis))) return 0;
  return entry->CreateCircle(FromHost(data.centre), DirFromHost(data.axis), data.radius, DirFromHost(data.xAxis),
                             result);
}

int CreateEllipse(EntryHandle& handle, const EllipseData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  // The radii are looked at first, so data with bad radii and bad axes report the radii.
  if (!CanMake(entry, HasRadii(data) ? CheckAxes(data.axis, data.xAxis) : ResultTypeOutOfRange)) return 0;
  return entry->CreateEllipse(FromHost(data.centre), DirFromHost(data.axis), DirFromHost(data.xAxis), data.majorRadius,
                              data.minorRadius, result);
}

// Only profiles solved in 2D know conics.
int CreateConic(EntryHandle& handle, const ConicData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  // The solver type is asked before anything is converted, as the answer does not depend on the
  // data.
  if (entry->GetProfileSolverType() != ProfileSolverType2D) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  ConicDef conic;
  ConvertConicData(data, conic);
  return entry->CreateConic(conic, result);
}

int CreateSplineCurve(EntryHandle& handle, const SplineCurveData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  BcurveDef curve;
  ConvertSplineCurveData(data, curve, result);
  // A code from the conversion stops here, before a half-filled curve reaches the interaction.
  return result ? 0 : entry->CreateSplineCurve(curve, result);
}

double CurveParameteriseVector(EntryHandle& handle, int curve, const double* position, ResultType& result) {
  // Codes of the kernel, not of the host. Only these two are told apart below, and all others
  // become the general failure.
  enum KernelError { NotOnCurve = 67, NoCurve = 999 };
  const EntryScope entry(handle, Cleared(result));
  entry.See(curve);
  if (!entry) return 0;
  double parameter = 0;
  int error = 0;
  // The result has to be read before the parameter, because 0 is also a proper parameter on many
  // curves.
  if (!entry->GetBXUtils().CurveParameteriseVector(curve, FromHost(QOR::Position(position)), &parameter, &error)) {
    entry.Refuse(error == NoCurve      ? ResultTypeNotACurve
                 : error == NotOnCurve ? ResultTypeNotCoincident
                                       : ResultTypeFailed);
  }
  return parameter;
}

void CurveGetInterval(EntryHandle& handle, int curve, DoubleDoublePair& interval, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(curve);
  if (!entry) return;
  BXUtils& kernel = entry->GetBXUtils();
  Interval range;
  // Asked first, so that something that is no curve gets its own code and not the general one. The
  // interval is written only in the last branch.
  if (!kernel.EntityIsCurve(curve)) {
    entry.Refuse(ResultTypeNotACurve);
  } else if (!kernel.CurveGetInterval(curve, range)) {
    entry.Refuse(ResultTypeFailed);
  } else {
    interval = {range.low, range.high};
  }
}

// Answers positions alone.
void CurveEvaluate(EntryHandle& handle, int curve, double parameter, int derivatives, EvaluateData& data,
                   ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  BXUtils& kernel = entry->GetBXUtils();
  // The order matters: only a curve is asked for its class and interval, and the interval only
  // when the curve does not take any parameter.
  if (derivatives != 0) {
    entry.Refuse(ResultTypeFailed);
  } else if (!kernel.EntityIsCurve(curve)) {
    entry.Refuse(ResultTypeNotACurve);
  } else if (!TakesAnyParameter(kernel, curve) && !IsInRange(kernel, curve, parameter)) {
    entry.Refuse(ResultTypeParameterOutside);
  }
  // Set by whichever refusal came above, and nothing is evaluated then.
  if (result) return;
  std::vector<Vec> values;
  if (kernel.CurveEvaluate(curve, parameter, derivatives, values)) {
    // Derivatives are 0 by now, so the first value is the position.
    data.position = {values.front().x, values.front().y, values.front().z};
  } else {
    entry.Refuse(ResultTypeFailed);
  }
}

// Only what was made for the host, or what nothing uses.
void GeometryDelete(EntryHandle& handle, int geometry, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(geometry);
  if (!entry) return;
  BXUtils& kernel = entry->GetBXUtils();
  // Unused means that no topology refers to it. The kernel is asked for that only when the entity
  // is geometry at all.
  const bool isUnused = kernel.EntityIsGeometry(geometry) && kernel.GeometryGetTopols(geometry).empty();
  // Being made for the host is enough by itself, so such geometry may go even when it is in use.
  if (!entry->IsCreatedGeometry(geometry) && !isUnused) {
    entry.Refuse(ResultTypeNotACurve);
  } else if (!kernel.EntityDelete(geometry)) {
    entry.Refuse(ResultTypeFailed);
  }
}

// It leaves the body that has it, and takes that along when it was all that was there.
bool GeometryAddToBody(EntryHandle& handle, int geometry, int body, long long, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(geometry, body);
  if (!entry) return false;
  const bool isMoved = entry->GetBXUtils().GeometryMoveToBody(geometry, QORBody::FromTag(body), nullptr, true);
  // Written either way, so the code and the returned value agree.
  result = isMoved ? ResultTypeSuccess : ResultTypeFailed;
  return isMoved;
}

}  // namespace VOVERAD019::Implementation
