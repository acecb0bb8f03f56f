#pragma once

#include <vector>

#include "geometry/EntityClass.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

// The small questions of all finders. A plane is a point and its normal, a line a point and its direction, a circle
// its centre, normal and radius, a cylinder a point of its axis, the axis and the radius, a cone a point of its axis,
// the axis, the half angle and the radius at that point. What cannot be answered is false, and leaves outputs alone.

// Angles and directions.
double AbsoluteMinRadAngleBetweenDirs(const Dir& a, const Dir& b);  // between the lines: at most a right angle
double AngleBetweenDirs(const Dir& a, const Dir& b);
double GetAngleAboutAxis(const Dir& a, const Dir& b, const Dir& axis);  // from a to b, in [0, 2 pi)
bool AreDirsSameSense(const Dir& a, const Dir& b);
bool AreDirsNearerParallelThanPerpendicular(const Dir& a, const Dir& b);
Dir GetPerpendicularDir(const Dir& d);  // an axis direction where one is perpendicular
void OrientDirTowardsNearestAxis(Dir& d);

// Points.
double DistanceBetweenPoints(const Vec& p, const Vec& q);
Vec ProjectPointOnLine(const Vec& q, const Vec& linePoint, const Dir& direction);
Vec ProjectPointOnPlane(const Vec& q, const Vec& planePoint, const Dir& normal);
Vec MirrorPointInPlane(const Vec& q, const Vec& planePoint, const Dir& normal);
double DistancePointToLine(const Vec& q, const Vec& linePoint, const Dir& direction);
double DistancePointToPlane(const Vec& q, const Vec& planePoint, const Dir& normal);  // never negative
bool IsPointOnLine(const Vec& q, const Vec& linePoint, const Dir& direction);
bool IsPointOnPlane(const Vec& q, const Vec& planePoint, const Dir& normal);
bool IsPointAtDistanceFromPlane(const Vec& q, double distance, const Vec& planePoint, const Dir& normal);
bool IsMirrorImageInPlane(const Vec& p, const Vec& q, const Vec& planePoint, const Dir& normal);

// Lines and planes.
bool IsLineInPlane(const Vec& linePoint, const Dir& direction, const Vec& planePoint, const Dir& normal);
bool AreLinesCoincident(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2);
bool AreLinesCoplanar(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2);
// False for parallel lines, which also have a pair of closest points.
bool GetClosestPointsOfLines(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2, Vec* c1, Vec* c2);
double DistanceBetweenLines(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2);
bool DoLinesIntersect(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2);
bool IntersectLineWithPlane(const Vec& linePoint, const Dir& direction, const Vec& planePoint, const Dir& normal,
                            Vec* out = nullptr);
bool ArePlanesCoincident(const Vec& p1, const Dir& n1, const Vec& p2, const Dir& n2);
double DistanceBetweenParallelPlanes(const Vec& p1, const Dir& n1, const Vec& p2, const Dir& n2);
bool IntersectPlanes(const Vec& p1, const Dir& n1, const Vec& p2, const Dir& n2, Vec* point = nullptr,
                     Dir* direction = nullptr);
// Point, Line or None.
EntityClass IntersectAllPlanes(const std::vector<Vec>& points, const std::vector<Dir>& normals, Vec* point = nullptr,
                               Dir* direction = nullptr);
// The plane holds both lines and the reference direction; false when there is none, though point and normal are set.
bool GetPlaneContainingLines(const Vec& p1, const Dir& d1, const Vec& p2, const Dir& d2, const Dir& reference,
                             Vec& point, Dir& normal);

// Circles.
bool IsPointOnCircle(const Vec& q, const Vec& centre, const Dir& normal, double radius);
bool IsLineTangentToCircle(const Vec& linePoint, const Dir& direction, const Vec& centre, const Dir& normal,
                           double radius);
void IntersectCircleWithLine(const Vec& centre, const Dir& normal, double radius, const Vec& linePoint,
                             const Dir& direction, std::vector<Vec>& points);
bool DoesCircleIntersectLine(const Vec& linePoint, const Dir& direction, const Vec& centre, const Dir& normal,
                             double radius);
bool DoCirclesIntersect(const Vec& c1, const Dir& n1, double r1, const Vec& c2, const Dir& n2, double r2);

// Cylinders and cones.
bool IsLineOnCylinder(const Vec& linePoint, const Dir& direction, const Vec& axisPoint, const Dir& axis, double radius);
bool AreCylindersCoincident(const Vec& p1, const Dir& a1, double r1, const Vec& p2, const Dir& a2, double r2);
bool AreConesCoincident(const Vec& p1, const Dir& a1, double halfAngle1, double r1, const Vec& p2, const Dir& a2,
                        double halfAngle2, double r2);
// Both tangency tests give the line of contact.
bool IsCylinderTangentToPlane(const Vec& axisPoint, const Dir& axis, double radius, const Vec& planePoint,
                              const Dir& normal, Vec* point = nullptr, Dir* direction = nullptr);
bool AreCylindersTangent(const Vec& p1, const Dir& a1, double r1, const Vec& p2, const Dir& a2, double r2, Vec& point,
                         Dir& direction);

// Coincident once the transform has moved the second one.
bool ArePlanesCoincidentWithXform(const Vec& p1, const Dir& n1, const Vec& p2, const Dir& n2, const Xform& x);
bool AreCylindersCoincidentWithXform(const Vec& p1, const Dir& a1, double r1, const Vec& p2, const Dir& a2, double r2,
                                     const Xform& x);
bool AreConesCoincidentWithXform(const Vec& p1, const Dir& a1, double halfAngle1, double r1, const Vec& p2,
                                 const Dir& a2, double halfAngle2, double r2, const Xform& x);
bool AreSpheresCoincidentWithXform(const Vec& c1, double r1, const Vec& c2, double r2, const Xform& x);
bool AreToriCoincidentWithXform(const Vec& c1, const Dir& a1, double majorRadius1, double minorRadius1, const Vec& c2,
                                const Dir& a2, double majorRadius2, double minorRadius2, const Xform& x);

// One parameter for each point, by the lengths of the chords. A closed list comes back to its first point and has one
// more. False when two neighbours coincide.
bool ComputeChordLengthParameters(const std::vector<Vec>& points, bool isClosed, std::vector<double>& parameters,
                                  double start = 0, double end = 1);

}  // namespace VOVERAD019
