#include "api/HostCurves.h"

#include "api/HostGeometry.h"
#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/base/HostArrays.h"

namespace VOVERAD019 {
namespace {

// The points, and what is said of the derivatives there. Later points win over earlier ones with the same index.
template <class Points>
void AddPoints(const Points& points, std::vector<Vec>& positions, BcurveDef& curve) {
  for (int i = 0; i < points.GetSize(); ++i) {
    const auto& point = points[i];
    positions.push_back(FromHost(point.position));
    if (const auto& direction = point.firstDerivativeDirection) {
      curve.firstDerivativeDirections[i] = DirFromHost(*direction);
    }
    if (const auto& magnitude = point.firstDerivativeMagnitude) curve.firstDerivativeMagnitudes[i] = *magnitude;
    if (const auto& second = point.secondDerivative) curve.secondDerivatives[i] = FromHost(*second);
  }
}

// False when the knots give none.
bool SetRange(BcurveDef& curve) {
  const int count = static_cast<int>(curve.knots.size());
  const int first = curve.isPeriodic ? curve.degree : 0;
  if (first < 0 || first >= count) return false;
  curve.start = curve.knots[first];
  curve.end = curve.knots[count - 1 - first];
  return curve.start < curve.end;
}

}  // namespace

void ConvertSplineCurveData(const QOR::SplineCurveData& data, BcurveDef& curve, QOR::ResultType& result) {
  if (data.controlPointData.GetSize() == 0) return;
  curve.degree = data.degree;
  curve.isPeriodic = data.isPeriodic;
  AddPoints(data.controlPointData, curve.controlPoints, curve);
  curve.knots = FromHost(data.knotVector);
  curve.weights = FromHost(data.weights);
  if (!SetRange(curve)) {
    result = QOR::ResultTypeFailed;
    return;
  }
  if (data.interpolationPointData.GetSize() > 0) {
    AddPoints(data.interpolationPointData, curve.interpolationPoints, curve);
    if (!ComputeChordLengthParameters(curve.interpolationPoints, curve.isPeriodic, curve.interpolationParameters,
                                      curve.start, curve.end)) {
      result = QOR::ResultTypeInterpolationFailed;
    }
  }
  curve.isRational = !curve.weights.empty();
  const Vec gap = curve.controlPoints.back() - curve.controlPoints.front();
  curve.isClosed = curve.isPeriodic || gap.SquaredLength() <= LinearTolerance * LinearTolerance;
}

void ConvertConicData(const QOR::ConicData& data, ConicDef& conic) {
  conic.Set({FromHost(data.start), FromHost(data.control), FromHost(data.end)}, data.rho);
}

}  // namespace VOVERAD019
