/*
 * Measures and intersects points, lines and planes in space, each line or plane given by one of
 * its points and a unit direction or normal. The small predicates rest on two projections, onto a
 * line and onto a plane, and the larger tests are built from them. IntersectAllPlanes cuts the
 * planes in pairs, then compares the resulting lines by their closest points. Nothing is kept
 * between calls.
 */
#include <numbers>

#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

double AbsoluteMinRadAngleBetweenDirs(const Dir& a, const Dir& b) {
  const double cosine = std::abs(DotProduct(a, b));
  return cosine > 1 ? 0 : std::acos(cosine);
}

double AngleBetweenDirs(const Dir& a, const Dir& b) {
  const double cosine = DotProduct(a, b);
  // The cosine is nearly flat around 1 and -1: an angle of 0.001 lowers it by only 5e-7. Such
  // values snap to exactly 0 or pi, which also keeps acos from an argument that rounding pushed
  // out of its range.
  if (IsEqualLinear(cosine, 1)) return 0;
  if (IsEqualLinear(cosine, -1)) return std::numbers::pi;
  return std::acos(cosine);
}

double GetAngleAboutAxis(const Dir& a, const Dir& b, const Dir& axis) {
  const double angle = AngleBetweenDirs(a, b);
  // The exact comparison works because AngleBetweenDirs returns these very constants when it
  // snaps. Parallel directions have no normal to hold against the axis. For others, a normal that
  // points against the axis turns pi/2 into 3pi/2.
  if (angle == 0 || angle == std::numbers::pi) return angle;
  return DotProduct(GetNormalDir(a, b), axis) < 0 ? 2 * std::numbers::pi - angle : angle;
}

bool AreDirsSameSense(const Dir& a, const Dir& b) { return DotProduct(a, b) >= 0; }

bool AreDirsNearerParallelThanPerpendicular(const Dir& a, const Dir& b) {
  return std::abs(DotProduct(a, b)) >= 0.7071067811865476;
}

Dir GetPerpendicularDir(const Dir& d) {
  if (IsZeroAngular(d.x())) return GetXAxisDir();
  if (IsZeroAngular(d.y())) return GetYAxisDir();
  if (IsZeroAngular(d.z())) return GetZAxisDir();
  return GetArbitraryPerpendicularDir(d);
}

void OrientDirTowardsNearestAxis(Dir& d) {
  const double x = AbsoluteMinRadAngleBetweenDirs(d, GetXAxisDir());
  const double y = AbsoluteMinRadAngleBetweenDirs(d, GetYAxisDir());
  const double z = AbsoluteMinRadAngleBetweenDirs(d, GetZAxisDir());
  // Ties go to x, then to y. For (0, -0.8, 0.6) the y axis is nearest, along is -0.8 and d becomes
  // (0, 0.8, -0.6).
  const double along = x <= y && x <= z ? d.x() : y <= x && y <= z ? d.y() : d.z();
  if (along < 0) d = -d;
}

double DistanceBetweenPoints(const Vec& p, const Vec& q) { return (p - q).Length(); }

Vec ProjectPointOnLine(const Vec& q, const Vec& linePoint, const Dir& direction) {
  return linePoint + DotProduct(q - linePoint, direction) * direction;
}

Vec ProjectPointOnPlane(const Vec& q, const Vec& planePoint, const Dir& normal) {
  return q - DotProduct(q - planePoint, normal) * normal;
}

Vec MirrorPointInPlane(const Vec& q, const Vec& planePoint, const Dir& normal) {
  return q.MirrorInPlane(planePoint, normal);
}

double DistancePointToLine(const Vec& q, const Vec& linePoint, const Dir& direction) {
  return DistanceBetweenPoints(q, ProjectPointOnLine(q, linePoint, direction));
}

double DistancePointToPlane(const Vec& q, const Vec& planePoint, const Dir& normal) {
  return std::abs(DotProduct(q - planePoint, normal));
}

bool IsPointOnLine(const Vec& q, const Vec& linePoint, const Dir& direction) {
  return ArePositionsCoincident(q, ProjectPointOnLine(q, linePoint, direction));
}

bool IsPointOnPlane(const Vec& q, const Vec& planePoint, const Dir& normal) {
  return ArePositionsCoincident(q, ProjectPointOnPlane(q, planePoint, normal));
}

bool IsPointAtDistanceFromPlane(const Vec& q, double distance, const Vec& planePoint, const Dir& normal) {
  return IsEqualLinear(DistancePointToPlane(q, planePoint, normal), distance);
}

bool IsMirrorImageInPlane(const Vec& p, const Vec& q, const Vec& planePoint, const Dir& normal) {
  return ArePositionsCoincident(MirrorPointInPlane(p, planePoint, normal), q);
}

bool IsLineInPlane(const Vec& linePoint, const Dir& direction, const Vec& planePoint, const Dir& normal) {
  return AreDirsPerpendicular(direction, normal) && IsPointOnPlane(linePoint, planePoint, normal);
}

bool AreLinesCoincident(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2) {
  return AreDirsParallel(d1, d2) && IsPointOnLine(p1, p2, d2);
}

bool AreLinesCoplanar(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2) {
  // Parallel lines share a plane in any case and are settled first, as their cross product gives
  // no usable normal. Others share one only if the plane through p2 along both directions also
  // holds p1.
  return AreDirsParallel(d1, d2) || IsPointOnPlane(p1, p2, Dir(CrossProduct(d1, d2)));
}

bool GetClosestPointsOfLines(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2, Vec* c1, Vec* c2) {
  // False means parallel, not failure: the points are still filled, with p1 and its foot on the
  // second line, so DistanceBetweenLines can ignore the result.
  if (AreDirsParallel(d1, d2)) {
    if (c1) *c1 = p1;
    if (c2) *c2 = ProjectPointOnLine(p1, p2, d2);
    return false;
  }
  const Vec normal = CrossProduct(d1, d2);
  const Vec between = p1 - p2;
  const double scale = normal.SquaredLength();
  // For the X direction through (3, 0, 0) and the Y direction through (0, 0, 5), the first point
  // moves by -3 to the origin, the second stays, and the gap is 5.
  const Vec closest1 = p1 + DotProduct(CrossProduct(normal, d2), between) / scale * d1;
  const Vec closest2 = p2 + DotProduct(CrossProduct(normal, d1), between) / scale * d2;
  if (c1) *c1 = closest1;
  if (c2) *c2 = closest2;
  return true;
}

double DistanceBetweenLines(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2) {
  Vec c1, c2;
  GetClosestPointsOfLines(p1, d1, p2, d2, &c1, &c2);
  return DistanceBetweenPoints(c1, c2);
}

bool DoLinesIntersect(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2) {
  return IsZeroLinear(DistanceBetweenLines(p1, d1, p2, d2));
}

bool IntersectLineWithPlane(const Vec& linePoint, const Dir& direction, const Vec& planePoint, const Dir& normal,
                            Vec* out) {
  const double slope = DotProduct(direction, normal);
  if (std::abs(slope) < AngularTolerance) return false;
  if (out) *out = linePoint + DotProduct(planePoint - linePoint, normal) / slope * direction;
  return true;
}

bool ArePlanesCoincident(const Vec& p1, const Dir& n1, const Vec& p2, const Dir& n2) {
  return AreDirsParallel(n1, n2) && IsPointOnPlane(p1, p2, n2);
}

double DistanceBetweenParallelPlanes(const Vec& p1, const Dir& n1, const Vec& p2, const Dir& n2) {
  return AreDirsParallel(n1, n2) ? DistancePointToPlane(p1, p2, n2) : 0;
}

bool IntersectPlanes(const Vec& p1, const Dir& n1, const Vec& p2, const Dir& n2, Vec* point, Dir* direction) {
  const Vec u = 0.5 * CrossProduct(n1 + n2, n2 - n1);  // n1 x n2, with less cancellation
  if (u.SquaredLength() < AngularToleranceSquared) return false;
  if (direction) *direction = Dir(u);
  if (!point) return true;

  // The point where the line meets the coordinate plane that it crosses most steeply.
  const double h1 = DotProduct(n1, p1), h2 = DotProduct(n2, p2);
  // The largest component of u becomes the divisor, so it cannot vanish once the test above has
  // passed. The planes x = 2 and y = 3 give u = (0, 0, 1) and the point (2, 3, 0).
  const double x = std::abs(u.x), y = std::abs(u.y), z = std::abs(u.z);
  if (x > y && x > z) {
    *point = {0, (n2.z() * h1 - n1.z() * h2) / u.x, (n1.y() * h2 - n2.y() * h1) / u.x};
  } else if (x <= y && y > z) {
    *point = {(n1.z() * h2 - n2.z() * h1) / u.y, 0, (n2.x() * h1 - n1.x() * h2) / u.y};
  } else {
    *point = {(n2.y() * h1 - n1.y() * h2) / u.z, (n1.x() * h2 - n2.x() * h1) / u.z, 0};
  }
  return true;
}

EntityClass IntersectAllPlanes(const std::vector<Vec>& points, const std::vector<Dir>& normals, Vec* point,
                               Dir* direction) {
  if (points.size() != normals.size() || points.size() < 2) return EntityClass::None;

  std::vector<Vec> linePoints;
  std::vector<Dir> lineDirs;
  for (size_t i = 0; i < points.size(); ++i) {
    for (size_t j = i + 1; j < points.size(); ++j) {
      // Coincident planes add no line, while parallel ones that lie apart rule out a common point
      // altogether.
      if (AreDirsParallel(normals[i], normals[j])) {
        if (!IsPointOnPlane(points[i], points[j], normals[j])) return EntityClass::None;
        continue;
      }
      Vec linePoint;
      Dir lineDir;
      IntersectPlanes(points[i], normals[i], points[j], normals[j], &linePoint, &lineDir);
      linePoints.push_back(linePoint);
      lineDirs.push_back(lineDir);
    }
  }
  if (linePoints.empty()) return EntityClass::None;

  std::vector<Vec> crossings;
  for (size_t i = 0; i < linePoints.size(); ++i) {
    for (size_t j = i + 1; j < linePoints.size(); ++j) {
      Vec c1, c2;
      const bool cross = GetClosestPointsOfLines(linePoints[i], lineDirs[i], linePoints[j], lineDirs[j], &c1, &c2);
      // Parallel lines that pass this test are one and the same and add no crossing. The three
      // coordinate planes give three lines and three crossing pairs, hence six points to compare
      // below.
      if (!ArePositionsCoincident(c1, c2)) return EntityClass::None;
      if (cross) crossings.insert(crossings.end(), {c1, c2});
    }
  }

  const auto mean = [](const std::vector<Vec>& all) {
    Vec sum;
    for (const Vec& p : all) sum += p;
    return sum / static_cast<double>(all.size());
  };
  if (crossings.empty()) {
    // The points may sit at different places along the line, but their mean stays on it.
    if (point) *point = mean(linePoints);
    if (direction) {
      // One line, found in either sense.
      Vec sum;
      for (const Dir& d : lineDirs) sum += AreDirsSameSense(d, lineDirs[0]) ? d : -d;
      *direction = Dir(sum);
    }
    return EntityClass::Line;
  }
  for (size_t i = 0; i < crossings.size(); ++i)
    for (size_t j = i + 1; j < crossings.size(); ++j)
      if (!ArePositionsCoincident(crossings[i], crossings[j])) return EntityClass::None;
  if (point) *point = mean(crossings);
  return EntityClass::Point;
}

bool GetPlaneContainingLines(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2, const Dir& reference,
                             Vec& point, Dir& normal) {
  point = p1;
  // GetUnitCrossProduct returns the sine and fills normal. The plane spans the first line and
  // reference, and the second line has to lie in it. Both point and normal are overwritten even
  // when the answer is false.
  if (!IsZeroAngular(GetUnitCrossProduct(d1, reference, normal))) return IsLineInPlane(p2, d2, point, normal);

  if (!IsZeroAngular(GetUnitCrossProduct(d2, reference, normal))) {
    point = p2;
    return IsLineInPlane(p1, d1, point, normal);
  }
  // Both lines now run along reference. If they are one line, a perpendicular settles the plane;
  // otherwise p2 - p1 gives its second direction. Here point is still p1.
  normal = IsPointOnLine(p1, p2, d2) ? GetPerpendicularDir(reference) : GetNormalDir(Dir(p2 - p1), d1);
  return true;
}

bool ComputeChordLengthParameters(const std::vector<Vec>& points, bool isClosed, std::vector<double>& parameters,
                                  double start, double end) {
  if (points.size() < 2 || start > end) return false;

  parameters = {0};
  // Closing adds a segment from the last point to the first, and so one parameter more than there
  // are points. Points at 0, 3 and 4 on a line, spread over 2 to 6, give 2, 5 and 6 when open and
  // 2, 3.5, 4 and 6 when closed.
  const size_t segments = isClosed ? points.size() : points.size() - 1;
  for (size_t i = 0; i < segments; ++i) {
    const double length = DistanceBetweenPoints(points[i], points[(i + 1) % points.size()]);
    parameters.push_back(parameters.back() + length);
    // Refusing repeated neighbours keeps total above zero for the division below. The caller's
    // vector is then left partly filled with unscaled lengths.
    if (IsZeroLinear(length)) return false;
  }
  const double total = parameters.back();
  for (double& parameter : parameters) parameter = parameter / total * (end - start) + start;
  return true;
}

}  // namespace VOVERAD019
