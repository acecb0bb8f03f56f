/*
 * Holds the three points and rho of a conic, judges them when they are set, and moves or compares
 * them. Moving keeps rho and the validity found by Set.
 */
#include "geometry/ConicDef.h"

#include <algorithm>

#include "geometry/Dir.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

bool ConicDef::Set(const std::vector<Vec>& points, double rho) {
  points_ = points;
  rho_ = rho;
  // The count is tested before the points are indexed, so a short list gives false. The first and
  // last points are not compared with each other.
  isValid_ = IsPositiveLinear(rho) && points.size() >= 3 && !ArePositionsCoincident(points[0], points[1]) &&
             !ArePositionsCoincident(points[1], points[2]);
  return isValid_;
}

void ConicDef::Transform(const Xform& transform) {
  for (Vec& p : points_) p = transform * p;
}

void ConicDef::MirrorInPlane(const Vec& planePoint, const Dir& planeNormal) {
  for (Vec& p : points_) p = p.MirrorInPlane(planePoint, planeNormal);
}

// Order matters: the same conic listed from its other end is not equal.
bool ConicDef::IsEqual(const ConicDef& other) const {
  return IsEqualParameter(rho_, other.rho_) &&
         std::equal(points_.begin(), points_.end(), other.points_.begin(), other.points_.end(), ArePositionsCoincident);
}

}  // namespace VOVERAD019
