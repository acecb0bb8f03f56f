// What a host asks of a B-curve besides its control points.

#include "geometry/BcurveDef.h"
#include "geometry/Tolerances.h"
#include "geometry/ValueOrderings.h"
#include "host/Result.h"
#include "solver/TemporarySolver.h"
#include "solver/geometry/GBcurve.h"

namespace VOVERAD019 {
namespace {

// At one parameter. Conditions stand under the index of the point.
bool MeetsConditions(const BcurveDef& asked, int index, const Vec& point, double parameter, const GBcurve& curve) {
  // Tests what the curve gives at the parameter against the point first, then against whatever is
  // asked under the index.
  std::vector<Vec> values;
  // Entries 0, 1 and 2 are position, first and second derivative, so fewer than three cannot be
  // judged and count as not met.
  if (!curve.EvaluateAtParam(parameter, 2, values) || values.size() < 3 || CompareVecs(values[0], point) != 0)
    return false;
  const auto direction = asked.firstDerivativeDirections.find(index);
  const auto magnitude = asked.firstDerivativeMagnitudes.find(index);
  const auto second = asked.secondDerivatives.find(index);
  // An index that is missing from a map asks nothing. The direction test leaves out the length,
  // which the magnitude test judges on its own.
  return (direction == asked.firstDerivativeDirections.end() ||
          CompareVecs(Vec(Dir(values[1])), Vec(direction->second)) == 0) &&
         (magnitude == asked.firstDerivativeMagnitudes.end() || IsEqualLinear(values[1].Length(), magnitude->second)) &&
         (second == asked.secondDerivatives.end() || CompareVecs(values[2], second->second) == 0);
}

// Of control points only the two ends lie on the curve.
bool MeetsAllConditions(const BcurveDef& asked, const GBcurve& curve) {
  for (std::size_t i = 0; i < asked.interpolationPoints.size(); ++i) {
    const bool hasParameter = i < asked.interpolationParameters.size();
    // A point without a parameter cannot be looked up on the curve: three points with two
    // parameters fail at i = 2 at the latest.
    if (!hasParameter || !MeetsConditions(asked, static_cast<int>(i), asked.interpolationPoints[i],
                                          asked.interpolationParameters[i], curve)) {
      return false;
    }
  }
  if (asked.HasInterpolationPoints() || asked.controlPoints.empty()) return true;
  // With four control points, the conditions under 0 are tested at parameter 0 and those under 3
  // at parameter 1. A single control point is tested once, at 0.
  const int last = static_cast<int>(asked.controlPoints.size()) - 1;
  return MeetsConditions(asked, 0, asked.controlPoints.front(), 0, curve) &&
         (last == 0 || MeetsConditions(asked, last, asked.controlPoints.back(), 1, curve));
}

}  // namespace

bool TemporarySolver::ValidateBcurveData(const BcurveDef& definition, QOR::ResultType& result) {
  result = QOR::ResultTypeSuccess;
  if (!definition.HasInterpolationPoints() && !definition.HasConditionsWithoutInterpolationPoints()) return true;
  BcurveDef plain = definition;
  // The curve is made without the conditions, so that the test shows whether the points alone
  // already give what is asked.
  plain.firstDerivativeDirections.clear();
  plain.firstDerivativeMagnitudes.clear();
  plain.secondDerivatives.clear();
  GBcurve* const curve = GBcurve::Create(GetDimSys(), plain);
  if (!curve || !curve->AddToQuaSen()) {
    // False means that there is no curve to judge. A conflict returns true, so the caller has to
    // read the code as well.
    result = definition.HasInterpolationPoints() ? QOR::ResultTypeInterpolationFailed : QOR::ResultTypeCurveNotMade;
    return false;
  }
  if (!MeetsAllConditions(definition, *curve)) result = QOR::ResultTypeConflict;
  return true;
}

}  // namespace VOVERAD019
