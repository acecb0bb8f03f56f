/*
 * Copies a B-curve definition into the solver's record and back again. The constructor marks each
 * derivative condition it takes over as given, and on the way back this mark decides whether a
 * condition may enter a definition that has none at its index. Rigidity and the driving nodes stay
 * at their defaults when a record is built and are not written back.
 */
#include "solver/dimsys/DimSysRecords.h"

#include "geometry/BcurveDef.h"

namespace VOVERAD019 {
namespace {

template <class Value>
std::map<int, DimSysBcurveData::Condition<Value>> Given(const std::map<int, Value>& conditions) {
  std::map<int, DimSysBcurveData::Condition<Value>> given;
  for (const auto& [index, value] : conditions) given[index] = {value, true};
  return given;
}

// Nothing is erased: an index that only the definition has keeps its value. A condition at index 4
// that is not given is dropped if the definition has none at 4 and all is false.
template <class Value>
void TakeBack(const std::map<int, DimSysBcurveData::Condition<Value>>& conditions, bool all,
              std::map<int, Value>& definition) {
  for (const auto& [index, condition] : conditions)
    if (condition.isGiven || all || definition.contains(index)) definition[index] = condition.value;
}

}  // namespace

DimSysBcurveData::DimSysBcurveData(const BcurveDef& definition)
    : isPeriodic(definition.isPeriodic),
      isRational(definition.isRational),
      degree(definition.degree),
      knots(definition.knots),
      controlPoints(definition.controlPoints),
      weights(definition.weights),
      interpolationPoints(definition.interpolationPoints),
      interpolationParameters(definition.interpolationParameters),
      firstDerivativeDirections(Given(definition.firstDerivativeDirections)),
      firstDerivativeMagnitudes(Given(definition.firstDerivativeMagnitudes)),
      secondDerivatives(Given(definition.secondDerivatives)) {}

bool DimSysBcurveData::ToBXBcurveData(BcurveDef& definition, bool all) const {
  definition.degree = degree;
  definition.controlPoints = controlPoints;
  definition.weights = weights;
  definition.knots = knots;
  definition.isPeriodic = isPeriodic;
  // Only ever set, so a closed curve that is not periodic keeps its flag.
  if (isPeriodic) definition.isClosed = true;
  definition.isRational = isRational;
  // With degree 3 and 8 knots the range runs from knots[3] to knots[4]. The size test keeps both
  // indices inside the vector, as the unsigned subtraction would wrap on a shorter one.
  if (degree >= 0 && knots.size() > static_cast<std::size_t>(degree)) {
    definition.start = knots[degree];
    definition.end = knots[knots.size() - degree - 1];
  }
  if (all || !interpolationParameters.empty()) {
    definition.interpolationParameters = interpolationParameters;
    definition.interpolationPoints = interpolationPoints;
  }
  TakeBack(firstDerivativeDirections, all, definition.firstDerivativeDirections);
  TakeBack(firstDerivativeMagnitudes, all, definition.firstDerivativeMagnitudes);
  TakeBack(secondDerivatives, all, definition.secondDerivatives);
  return definition.IsValid();
}

}  // namespace VOVERAD019
