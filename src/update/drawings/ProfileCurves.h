#pragma once

#include <optional>
#include <vector>

#include "geometry/BcurveDef.h"
#include "geometry/Dir.h"

namespace VOVERAD019 {

class BXUtils;
struct BcurveChangeData;

// Where one end of a B-curve goes: the control point there, and which way the curve sets out when that is known.
struct MovedEnd {
  int controlPoint = 0;
  Vec position;
  std::optional<Dir> tangent;
};

// The control points between the ends keep their distances from the line through these, those beyond go with the ends.
// None when the ends coincide, or two tangents that one point must lie on do not meet.
std::optional<std::vector<Vec>> ReshapeControlPolygonForMovedEnds(const std::vector<Vec>& points,
                                                                  const Dir& planeNormal, const MovedEnd& start,
                                                                  const MovedEnd& end);

// The curve of a profile's edge as a solve wants it: the solved one, or the old one between its moved ends.
std::optional<BcurveDef> GenerateProfileBcurveDef(BXUtils& kernel, int edge, const Dir& planeNormal,
                                                  const BcurveChangeData& change);

// A reshaped curve runs through other points, at their parameters, and in its own way.
void MoveInterpolationPoints(BXUtils& kernel, BcurveDef& curve);

}  // namespace VOVERAD019
