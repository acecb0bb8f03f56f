#pragma once

#include <vector>

#include "geometry/BcurveDef.h"

// A B-curve of one span, from the first point to the last.
inline VOVERAD019::BcurveDef MakeBezier(const std::vector<VOVERAD019::Vec>& points) {
  VOVERAD019::BcurveDef curve;
  curve.degree = static_cast<int>(points.size()) - 1;
  curve.controlPoints = points;
  curve.knots.assign(points.size(), 0);
  curve.knots.insert(curve.knots.end(), points.size(), 1);
  return curve;
}
