/*
 * Tests circles, cylinders, cones, spheres and tori for contact or coincidence by reducing each
 * case to tolerance checks on points, lines and planes. IntersectCircleWithLine carries the circle
 * cases: one test asks only whether it found a point, and DoCirclesIntersect runs it for both
 * circles along the line their planes share. The WithXform functions move the second surface by x
 * before they compare. The tangency tests fill their results only when they return true.
 */
#include <numbers>

#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// Coordinate by coordinate: a little more than ArePositionsCoincident allows.
bool AreCoordinatesEqual(const Vec& a, const Vec& b) {
  const Vec d = a - b;
  return std::abs(d.x) < LinearTolerance && std::abs(d.y) < LinearTolerance && std::abs(d.z) < LinearTolerance;
}

}  // namespace

bool IsPointOnCircle(const Vec& q, const Vec& centre, const Dir& normal, double radius) {
  return IsPointOnPlane(q, centre, normal) && IsEqualLinear(radius, DistanceBetweenPoints(q, centre));
}

bool IsLineTangentToCircle(const Vec& linePoint, const Dir& direction, const Vec& centre, const Dir& normal,
                           double radius) {
  return IsLineInPlane(linePoint, direction, centre, normal) &&
         IsEqualLinear(DistancePointToLine(centre, linePoint, direction), radius);
}

void IntersectCircleWithLine(const Vec& centre, const Dir& normal, double radius, const Vec& linePoint,
                             const Dir& direction, std::vector<Vec>& points) {
  points.clear();
  // A line that is not in the plane can meet the circle only where it pierces the plane, so there
  // is one point at most. A parallel line beside the plane gives none.
  if (!IsLineInPlane(linePoint, direction, centre, normal)) {
    Vec q;
    if (IntersectLineWithPlane(linePoint, direction, centre, normal, &q) &&
        IsEqualLinear(radius, DistanceBetweenPoints(q, centre)))
      points.push_back(q);
    return;
  }
  const Vec foot = ProjectPointOnLine(centre, linePoint, direction);
  const double distance = DistanceBetweenPoints(centre, foot);
  // Tangency is settled before the square root, so a line that just touches gives one point and
  // not two nearly equal ones. With radius 5 and distance 3, half is 4 long. A distance beyond the
  // radius leaves points empty.
  if (IsEqualLinear(distance, radius)) {
    points.push_back(foot);
  } else if (radius > distance) {
    const Vec half = std::sqrt(radius * radius - distance * distance) * direction;
    points = {foot + half, foot - half};
  }
}

bool DoesCircleIntersectLine(const Vec& linePoint, const Dir& direction, const Vec& centre, const Dir& normal,
                             double radius) {
  std::vector<Vec> points;
  IntersectCircleWithLine(centre, normal, radius, linePoint, direction, points);
  return !points.empty();
}

bool DoCirclesIntersect(const Vec& c1, const Dir& n1, double r1, const Vec& c2, const Dir& n2, double r2) {
  // The normals do not matter here: equal circles about one centre meet even in different planes,
  // at two opposite points.
  if (AreCoordinatesEqual(c1, c2) && IsEqualLinear(r1, r2)) return true;
  // Circles of radius 5 and 2 cannot meet when their centres are more than 7 apart, whatever their
  // planes. In one plane they also need a distance of at least 3, or the smaller lies inside the
  // larger.
  const double distance = DistanceBetweenPoints(c1, c2);
  if (r1 + r2 <= distance && !IsEqualLinear(r1 + r2, distance)) return false;
  // In one plane neither may lie inside the other.
  if (AreDirsParallel(n1, n2) && IsZeroLinear(DistancePointToPlane(c1, c2, n2)))
    return !IsLessLinear(distance, std::abs(r1 - r2));

  Vec linePoint;
  Dir lineDir;
  // A point on both circles lies in both planes, so it has to be on their common line. Parallel
  // planes that lie apart have none.
  if (!IntersectPlanes(c1, n1, c2, n2, &linePoint, &lineDir)) return false;
  std::vector<Vec> points1, points2;
  IntersectCircleWithLine(c1, n1, r1, linePoint, lineDir, points1);
  IntersectCircleWithLine(c2, n2, r2, linePoint, lineDir, points2);
  for (const Vec& a : points1)
    for (const Vec& b : points2)
      if (AreCoordinatesEqual(a, b)) return true;
  return false;
}

bool IsLineOnCylinder(const Vec& linePoint, const Dir& direction, const Vec& axisPoint, const Dir& axis,
                      double radius) {
  return AreDirsParallel(direction, axis) && IsEqualLinear(DistancePointToLine(linePoint, axisPoint, axis), radius);
}

bool AreCylindersCoincident(const Vec& p1, const Dir& a1, double r1, const Vec& p2, const Dir& a2, double r2) {
  return IsEqualLinear(r1, r2) && AreDirsParallel(a1, a2) && IsPointOnLine(p2, p1, a1);
}

bool AreConesCoincident(const Vec& p1, const Dir& a1, double halfAngle1, double r1, const Vec& p2, const Dir& a2,
                        double halfAngle2, double r2) {
  if (!IsEqualAngular(halfAngle1, halfAngle2) || !AreDirsEqual(a1, a2)) return false;
  if (IsEqualLinear(r1, r2)) return AreCoordinatesEqual(p1, p2);
  // The point of the second axis where its radius is the first one's.
  const double height = std::tan(std::numbers::pi / 2 - halfAngle1) * (r1 - r2);
  // The radius grows along the axis. With half-angles of 45 degrees, r1 = 5 and r2 = 3, height is
  // 2, so p1 has to lie 2 further along a2 than p2.
  return ArePositionsCoincident(p1, p2 + height * a2);
}

bool IsCylinderTangentToPlane(const Vec& axisPoint, const Dir& axis, double radius, const Vec& planePoint,
                              const Dir& normal, Vec* point, Dir* direction) {
  const Vec foot = ProjectPointOnPlane(axisPoint, planePoint, normal);
  if (!IsEqualLinear(DistanceBetweenPoints(foot, axisPoint), radius) || !AreDirsPerpendicular(axis, normal))
    return false;
  if (point) *point = foot;
  if (direction) *direction = axis;
  return true;
}

bool AreCylindersTangent(const Vec& p1, const Dir& a1, double r1, const Vec& p2, const Dir& a2, double r2, Vec& point,
                         Dir& direction) {
  const Vec foot = ProjectPointOnLine(p1, p2, a2);
  // Coaxial cylinders are turned away first, as there is no direction from one axis to the other.
  if (ArePositionsCoincident(p1, foot) || !AreDirsParallel(a1, a2)) return false;
  Dir towards;
  const double distance = (foot - p1).Normalise(towards);
  // The axes lie r1 + r2 apart when the cylinders touch side by side, and the difference of the
  // radii apart when one is inside the other. With r1 = 2, r2 = 5 and distance 3, the contact is 2
  // behind p1, which is 5 from the second axis.
  const bool isBeside = IsEqualLinear(distance, r1 + r2);
  if (!isBeside && !IsEqualLinear(distance, std::abs(r2 - r1))) return false;
  // Inside a wider one, the first touches it on the side away from its axis.
  point = p1 + (isBeside || r1 > r2 ? r1 : -r1) * towards;
  direction = a1;
  return true;
}

bool ArePlanesCoincidentWithXform(const Vec& p1, const Dir& n1, const Vec& p2, const Dir& n2, const Xform& x) {
  return ArePlanesCoincident(p1, n1, x * p2, x * n2);
}

bool AreCylindersCoincidentWithXform(const Vec& p1, const Dir& a1, double r1, const Vec& p2, const Dir& a2, double r2,
                                     const Xform& x) {
  // The radii pass through unchanged, so the answer counts on an x that keeps lengths.
  return AreCylindersCoincident(p1, a1, r1, x * p2, x * a2, r2);
}

bool AreConesCoincidentWithXform(const Vec& p1, const Dir& a1, double halfAngle1, double r1, const Vec& p2,
                                 const Dir& a2, double halfAngle2, double r2, const Xform& x) {
  return AreConesCoincident(p1, a1, halfAngle1, r1, x * p2, x * a2, halfAngle2, r2);
}

bool AreSpheresCoincidentWithXform(const Vec& c1, double r1, const Vec& c2, double r2, const Xform& x) {
  return IsEqualLinear(r1, r2) && AreCoordinatesEqual(c1, x * c2);
}

bool AreToriCoincidentWithXform(const Vec& c1, const Dir& a1, double majorRadius1, double minorRadius1, const Vec& c2,
                                const Dir& a2, double majorRadius2, double minorRadius2, const Xform& x) {
  return IsEqualAngular(majorRadius1, majorRadius2) && IsEqualAngular(minorRadius1, minorRadius2) &&
         ArePositionsCoincident(c1, x * c2) && AreDirsParallel(a1, x * a2);
}

}  // namespace VOVERAD019
