#pragma once

#include <map>
#include <set>
#include <vector>

#include "geometry/Xform.h"

struct BX_BCURVE_sf_s;

namespace VOVERAD019 {

// A B-spline curve. Besides what the kernel knows of it, it keeps the points that the curve was made to pass and the
// conditions on its derivatives there, so that it can be made anew when they have moved.
struct BcurveDef {
  int degree = 0;
  std::vector<Vec> controlPoints;  // divided by their weights
  std::vector<double> weights;     // none when not rational
  std::vector<double> knots;       // each as often as its multiplicity
  int form = 0;                    // the kernel's token, like the next and the last of these
  int knotType = 0;
  bool isPeriodic = false;
  bool isClosed = false;
  bool isRational = false;
  int selfIntersection = 0;

  // Conditions, by the index of an interpolation point; of a curve without those only the two ends have a parameter.
  std::map<int, Dir> firstDerivativeDirections;
  std::map<int, double> firstDerivativeMagnitudes;
  std::map<int, Vec> secondDerivatives;
  std::vector<double> interpolationParameters;
  std::vector<Vec> interpolationPoints;

  double start = 0;
  double end = 0;

  bool IsValid() const {
    return degree >= 1 && !controlPoints.empty() && !knots.empty() &&
           (!isRational || weights.size() == controlPoints.size());
  }
  bool HasInterpolationPoints() const { return !interpolationPoints.empty(); }
  bool HasConditionsWithoutInterpolationPoints() const;
  // Within the tolerances. The kernel's tokens and the range do not count.
  bool operator==(const BcurveDef& other) const;

  // Which conditions lack a direction and which a magnitude; false when none does. The map gets their parameters.
  bool GetIncompleteDerivativeConditions(std::set<int>& withoutDirection, std::set<int>& withoutMagnitude,
                                         std::map<int, double>* parameters = nullptr) const;
  // Adds the parameters of the indices that have one and are not in the map yet.
  void GetConditionParameters(const std::set<int>& indices, std::map<int, double>& parameters) const;

  // False, and no change, unless there are as many.
  bool ReplaceControlPoints(const std::vector<Vec>& points);
  void Transform(const Xform& x);
  void Mirror(const Vec& planePoint, const Dir& planeNormal);

  // The kernel's record. A range given replaces the curve's own. The arrays written are the kernel's memory.
  bool SetFromStandardForm(const BX_BCURVE_sf_s& form, const double* range = nullptr);
  void GetStandardForm(BX_BCURVE_sf_s& form) const;
};

// As many, and equal one by one, as curve parameters.
bool AreParameterListsEqual(const std::vector<double>& a, const std::vector<double>& b);

}  // namespace VOVERAD019
