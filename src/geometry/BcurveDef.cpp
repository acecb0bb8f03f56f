/*
 * Compares a B-curve definition, moves it and works out which of its derivative conditions are
 * incomplete. Conditions sit in three maps that share one index, so a point may have a direction,
 * a magnitude and a second derivative independently. GetIncompleteDerivativeConditions gathers
 * those indices and passes the gaps to GetConditionParameters, which looks up where on the curve
 * they lie. Transform and Mirror change points and directions in place and leave weights, knots
 * and parameters alone.
 */
#include "geometry/BcurveDef.h"

#include <algorithm>

#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// With both ends given, std::equal also answers false for lists of different length, so neither is
// read past its end.
template <class List, class Equal>
bool AreListsEqual(const List& a, const List& b, Equal equal) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), equal);
}

// Maps run in ascending order of index, so comparing them pair by pair is enough: a condition held
// by only one of them shows up as a differing index or length.
template <class Value, class Equal>
bool AreConditionsEqual(const std::map<int, Value>& a, const std::map<int, Value>& b, Equal equal) {
  return AreListsEqual(a, b,
                       [&](const auto& x, const auto& y) { return x.first == y.first && equal(x.second, y.second); });
}

}  // namespace

bool AreParameterListsEqual(const std::vector<double>& a, const std::vector<double>& b) {
  return AreListsEqual(a, b, IsEqualParameter);
}

bool BcurveDef::HasConditionsWithoutInterpolationPoints() const {
  return !HasInterpolationPoints() &&
         !(firstDerivativeDirections.empty() && firstDerivativeMagnitudes.empty() && secondDerivatives.empty());
}

bool BcurveDef::operator==(const BcurveDef& other) const {
  return degree == other.degree && isRational == other.isRational && isPeriodic == other.isPeriodic &&
         isClosed == other.isClosed && AreListsEqual(controlPoints, other.controlPoints, ArePositionsCoincident) &&
         AreParameterListsEqual(weights, other.weights) && AreParameterListsEqual(knots, other.knots) &&
         AreParameterListsEqual(interpolationParameters, other.interpolationParameters) &&
         AreListsEqual(interpolationPoints, other.interpolationPoints, ArePositionsCoincident) &&
         AreConditionsEqual(firstDerivativeDirections, other.firstDerivativeDirections, AreDirsEqual) &&
         AreConditionsEqual(firstDerivativeMagnitudes, other.firstDerivativeMagnitudes, IsEqualLinear) &&
         AreConditionsEqual(secondDerivatives, other.secondDerivatives, ArePositionsCoincident);
}

bool BcurveDef::GetIncompleteDerivativeConditions(std::set<int>& withoutDirection, std::set<int>& withoutMagnitude,
                                                  std::map<int, double>* parameters) const {
  // An index counts as soon as one of the maps has it, so a second derivative alone lacks both
  // other parts. With a direction at 0 and a second derivative at 3, withoutDirection becomes {3}
  // and withoutMagnitude {0, 3}.
  std::set<int> indices;
  for (const auto& condition : firstDerivativeDirections) indices.insert(condition.first);
  for (const auto& condition : firstDerivativeMagnitudes) indices.insert(condition.first);
  for (const auto& condition : secondDerivatives) indices.insert(condition.first);

  withoutDirection.clear();
  withoutMagnitude.clear();
  for (const int index : indices) {
    if (!firstDerivativeDirections.contains(index)) withoutDirection.insert(index);
    if (!firstDerivativeMagnitudes.contains(index)) withoutMagnitude.insert(index);
  }
  if (parameters) {
    GetConditionParameters(withoutDirection, *parameters);
    GetConditionParameters(withoutMagnitude, *parameters);
  }
  return !withoutDirection.empty() || !withoutMagnitude.empty();
}

void BcurveDef::GetConditionParameters(const std::set<int>& indices, std::map<int, double>& parameters) const {
  for (const int index : indices) {
    // With interpolation points the index picks a parameter, and indices outside the list are
    // skipped. Otherwise only the ends of a curve that is not periodic can be placed: with 6
    // control points, index 0 gets the first knot, index 5 the last and index 2 nothing.
    if (HasInterpolationPoints()) {
      if (index >= 0 && index < int(interpolationParameters.size()))
        parameters.emplace(index, interpolationParameters[index]);
    } else if (!isPeriodic && !knots.empty()) {
      if (index == 0) parameters.emplace(index, knots.front());
      if (index == int(controlPoints.size()) - 1) parameters.emplace(index, knots.back());
    }
  }
}

bool BcurveDef::ReplaceControlPoints(const std::vector<Vec>& points) {
  // Weights and knots stay as they are and belong to a fixed number of control points, so the
  // count must not change.
  if (points.size() != controlPoints.size()) return false;
  controlPoints = points;
  return true;
}

void BcurveDef::Transform(const Xform& x) {
  for (Vec& p : controlPoints) p = x * p;
  for (Vec& p : interpolationPoints) p = x * p;
  for (auto& [index, dir] : firstDerivativeDirections) dir = x * dir;
  // Only the direction is transformed and the old length is put back, in keeping with the first
  // derivative magnitudes, which are not touched. A zero vector stays zero, because its length
  // cancels the substitute direction that Dir supplies.
  for (auto& [index, derivative] : secondDerivatives) derivative = derivative.Length() * (x * Dir(derivative));
}

void BcurveDef::Mirror(const Vec& planePoint, const Dir& planeNormal) {
  for (Vec& p : controlPoints) p = MirrorPointInPlane(p, planePoint, planeNormal);
  for (Vec& p : interpolationPoints) p = MirrorPointInPlane(p, planePoint, planeNormal);
  for (auto& [index, dir] : firstDerivativeDirections) dir = MirrorDir(dir, planeNormal);
  for (auto& [index, derivative] : secondDerivatives)
    derivative = derivative.Length() * MirrorDir(Dir(derivative), planeNormal);
}

}  // namespace VOVERAD019
