/*
 * Converts splines, conics and entity changes between the host's form and the unit's own. The host
 * keeps derivatives with each point, while BcurveDef keeps them in maps by point index, so the
 * points are taken apart one way and put together again the other. Entity changes build on the
 * spline and conic conversions, and a part that is absent or unusable is left out.
 */
#include "api/HostCurves.h"

#include "api/HostGeometry.h"
#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/base/HostArrays.h"
#include "modelling/EntityChangeDataUnit.h"

namespace VOVERAD019 {
namespace {

// The points, and what is said of the derivatives there. Later points win over earlier ones with the same index.
template <class Points>
void AddPoints(const Points& points, std::vector<Vec>& positions, BcurveDef& curve) {
  for (int i = 0; i < points.GetSize(); ++i) {
    const auto& point = points[i];
    positions.push_back(FromHost(point.position));
    // Derivatives are optional for each point. Only those given get an entry, under the index of
    // the point.
    if (const auto& direction = point.firstDerivativeDirection) {
      curve.firstDerivativeDirections[i] = DirFromHost(*direction);
    }
    if (const auto& magnitude = point.firstDerivativeMagnitude) curve.firstDerivativeMagnitudes[i] = *magnitude;
    if (const auto& second = point.secondDerivative) curve.secondDerivatives[i] = FromHost(*second);
  }
}

template <class Point>
QOR::Array<Point> PointsToHost(const std::vector<Vec>& positions, const BcurveDef& curve, bool hasConditions) {
  std::vector<Point> points(positions.size());
  for (std::size_t i = 0; i < points.size(); ++i) points[i].position = ToHost<QOR::Position>(positions[i]);
  const auto apply = [&](const auto& conditions, auto set) {
    for (const auto& [index, value] : conditions) {
      // An index without a point is passed over, so a condition outside the list cannot write past
      // its end.
      if (hasConditions && index >= 0 && index < std::ssize(points)) set(points[index], value);
    }
  };
  apply(curve.firstDerivativeDirections,
        [](Point& point, const Dir& direction) { point.firstDerivativeDirection = ToHost<QOR::Direction>(direction); });
  apply(curve.firstDerivativeMagnitudes,
        [](Point& point, double magnitude) { point.firstDerivativeMagnitude = magnitude; });
  apply(curve.secondDerivatives,
        [](Point& point, const Vec& second) { point.secondDerivative = ToHost<QOR::Vector>(second); });
  return ToHost(points);
}

// False when the knots give none.
bool SetRange(BcurveDef& curve) {
  // An open curve runs from the first knot to the last. A periodic one leaves out as many knots as
  // its degree at each end: with degree 3 and 10 knots it runs from knot 3 to knot 6.
  const int count = static_cast<int>(curve.knots.size());
  const int first = curve.isPeriodic ? curve.degree : 0;
  // A first index below the count also keeps the mirrored one at 0 or above.
  if (first < 0 || first >= count) return false;
  curve.start = curve.knots[first];
  curve.end = curve.knots[count - 1 - first];
  return curve.start < curve.end;
}

}  // namespace

void ConvertSplineCurveData(const QOR::SplineCurveData& data, BcurveDef& curve, QOR::ResultType& result) {
  // No spline was given. The curve stays as it came and no code is set, so callers have to look at
  // the curve as well.
  if (data.controlPointData.GetSize() == 0) return;
  curve.degree = data.degree;
  curve.isPeriodic = data.isPeriodic;
  AddPoints(data.controlPointData, curve.controlPoints, curve);
  curve.knots = FromHost(data.knotVector);
  curve.weights = FromHost(data.weights);
  // Has to come before the interpolation points, whose parameters are computed with this start and
  // end.
  if (!SetRange(curve)) {
    result = QOR::ResultTypeFailed;
    return;
  }
  if (data.interpolationPointData.GetSize() > 0) {
    // Added after the control points, so a derivative given here replaces one that a control point
    // has at the same index.
    AddPoints(data.interpolationPointData, curve.interpolationPoints, curve);
    if (!ComputeChordLengthParameters(curve.interpolationPoints, curve.isPeriodic, curve.interpolationParameters,
                                      curve.start, curve.end)) {
      result = QOR::ResultTypeInterpolationFailed;
    }
  }
  curve.isRational = !curve.weights.empty();
  const Vec gap = curve.controlPoints.back() - curve.controlPoints.front();
  // A periodic curve is closed by its nature, any other when its end control points meet within
  // tolerance. Squares are compared, which saves the root.
  curve.isClosed = curve.isPeriodic || gap.SquaredLength() <= LinearTolerance * LinearTolerance;
}

void ConvertConicData(const QOR::ConicData& data, ConicDef& conic) {
  conic.Set({FromHost(data.start), FromHost(data.control), FromHost(data.end)}, data.rho);
}

QOR::ConicData ToHost(const ConicDef& conic) {
  const std::vector<Vec>& points = conic.GetPoints();
  // The definition holds start, control, end, while the host's data list start, end, control,
  // hence 0, 2, 1.
  return {ToHost<QOR::Position>(points[0]), ToHost<QOR::Position>(points[2]), ToHost<QOR::Position>(points[1]),
          conic.GetRho()};
}

QOR::SplineCurveData ToHost(const BcurveDef& curve) {
  // The one set of derivatives belongs to the interpolation points when there are any, and to the
  // control points otherwise. Handing it to both would give the host conditions at points that
  // never had them.
  const bool isInterpolated = curve.HasInterpolationPoints();
  QOR::SplineCurveData data;
  data.degree = curve.degree;
  data.isPeriodic = curve.isPeriodic;
  data.knotVector = ToHost(curve.knots);
  data.weights = ToHost(curve.weights);
  data.controlPointData = PointsToHost<QOR::ControlPointData>(curve.controlPoints, curve, !isInterpolated);
  data.interpolationPointData =
      PointsToHost<QOR::InterpolationPointData>(curve.interpolationPoints, curve, isInterpolated);
  return data;
}

EntityChangeDataUnit FromHost(int entity, const QOR::EntityChange& change) {
  // A size that is not positive, such as 0, means that the host asks for no change of it.
  const auto asSize = [](double size) { return IsPositiveLinear(size) ? std::optional(size) : std::nullopt; };
  EntityChangeDataUnit unit;
  unit.entity = entity;
  const Xform transform(FromHost(change.transform));
  // Likewise an identity transform moves nothing and is not passed on.
  if (!transform.IsIdentity()) unit.transform = transform;
  unit.newRadius = asSize(change.newRadius);
  unit.newMinorRadius = asSize(change.newMinorRadius);
  BcurveDef curve;
  // Kept local, so a spline that cannot be converted is left out of the change and does not fail
  // it.
  QOR::ResultType isConverted{};
  ConvertSplineCurveData(change.newSplineCurveData, curve, isConverted);
  if (!isConverted && curve.IsValid()) unit.newSplineCurve = curve;
  ConicDef conic;
  ConvertConicData(change.newConicData, conic);
  if (conic.IsValid()) unit.newConic = conic;
  return unit;
}

QOR::EntityChange ToHost(const EntityChangeDataUnit& unit) {
  QOR::EntityChange change;
  // Only what the unit has is written. The rest keeps the value that a fresh change starts with.
  if (unit.transform) change.transform = ToHost(unit.transform->ToKernelTransform());
  if (unit.newRadius) change.newRadius = *unit.newRadius;
  if (unit.newMinorRadius) change.newMinorRadius = *unit.newMinorRadius;
  if (unit.newSplineCurve) change.newSplineCurveData = ToHost(*unit.newSplineCurve);
  if (unit.newConic) change.newConicData = ToHost(*unit.newConic);
  return change;
}

}  // namespace VOVERAD019
