/*
 * Tells how the values of each simple shape follow a solve and how they are exchanged.
 * AnalyticNode drives both: UpdateFromQuaSen asks for the node's own change and hands it to
 * Change, which adds to the present values, while ReplaceGeometryData calls Replace, which
 * overwrites them. Because Change builds on what is there, one solve must be applied only once.
 * The values are in the part's frame, and the getters place them when a global answer is wanted.
 */
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GCone.h"
#include "solver/geometry/GCylinder.h"
#include "solver/geometry/GEllipse.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/GSphere.h"
#include "solver/geometry/GTorus.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

GPoint::~GPoint() = default;

// A point has no size, so both numbers are ignored.
void GPointValues::Change(const Xform& change, double, double) { position = change * position; }

void GPointValues::Replace(const GeometryData& data) { position = data.GetPosition(); }

GLine::~GLine() = default;

void GLineValues::Change(const Xform& change, double, double) {
  position = change * position;
  direction = change * direction;
}

void GLineValues::Replace(const GeometryData& data) {
  position = data.GetPosition();
  direction = data.GetDirection();
}

GPlane::~GPlane() = default;

void GPlaneValues::Change(const Xform& change, double, double) {
  position = change * position;
  normal = change * normal;
}

void GPlaneValues::Replace(const GeometryData& data) {
  position = data.GetPosition();
  normal = data.GetDirection();
}

GCircle::~GCircle() = default;

void GCircleValues::Change(const Xform& change, double radiusChange, double) {
  centre = change * centre;
  axis = change * axis;
  // The number is a difference and not the new radius: 5 with a change of -0.5 becomes 4.5.
  radius += radiusChange;
}

void GCircleValues::Replace(const GeometryData& data) {
  centre = data.GetPosition();
  axis = data.GetDirection();
  radius = data.GetRadius();
}

GCylinder::~GCylinder() = default;

void GCylinderValues::Change(const Xform& change, double radiusChange, double) {
  position = change * position;
  axis = change * axis;
  radius += radiusChange;
}

void GCylinderValues::Replace(const GeometryData& data) {
  position = data.GetPosition();
  axis = data.GetDirection();
  radius = data.GetRadius();
}

GCone::~GCone() = default;

// For a cone the first number changes the half angle, not a radius; the radius stays as it was.
void GConeValues::Change(const Xform& change, double halfAngleChange, double) {
  position = change * position;
  axis = change * axis;
  halfAngle += halfAngleChange;
}

void GConeValues::Replace(const GeometryData& data) {
  position = data.GetPosition();
  axis = data.GetDirection();
  radius = data.GetRadius();
  halfAngle = data.GetHalfAngle();
}

bool GCone::GetConeData(Vec& position, Dir& axis, double& radius, double& halfAngle, bool global) const {
  // Sizes do not depend on the frame and are given directly; only position and axis go through the
  // placement.
  radius = values_.radius;
  halfAngle = values_.halfAngle;
  return GetLocation(position, global) && GetAxis(axis, global);
}

GSphere::~GSphere() = default;

void GSphereValues::Change(const Xform& change, double radiusChange, double) {
  // A sphere has no axis to turn, so only its centre moves.
  centre = change * centre;
  radius += radiusChange;
}

void GSphereValues::Replace(const GeometryData& data) {
  centre = data.GetPosition();
  radius = data.GetRadius();
}

GTorus::~GTorus() = default;

// The major radius comes first here and in the ellipse.
void GTorusValues::Change(const Xform& change, double majorRadiusChange, double minorRadiusChange) {
  centre = change * centre;
  axis = change * axis;
  majorRadius += majorRadiusChange;
  minorRadius += minorRadiusChange;
}

void GTorusValues::Replace(const GeometryData& data) {
  centre = data.GetPosition();
  axis = data.GetDirection();
  majorRadius = data.GetRadius();
  minorRadius = data.GetMinorRadius();
}

bool GTorus::GetTorusData(Vec& centre, Dir& axis, double& majorRadius, double& minorRadius, bool global) const {
  // The sign is dropped only for the caller. A stored -2 is given as 2, but Change adds to the
  // signed value: with 0.5 it becomes -1.5 and is given as 1.5.
  majorRadius = std::abs(values_.majorRadius);
  minorRadius = values_.minorRadius;
  return GetLocation(centre, global) && GetAxis(axis, global);
}

GEllipse::~GEllipse() = default;

void GEllipseValues::Change(const Xform& change, double majorRadiusChange, double minorRadiusChange) {
  centre = change * centre;
  axis = change * axis;
  // The major direction has to turn together with the axis, or the ellipse would twist in its own
  // plane.
  majorDirection = change * majorDirection;
  majorRadius += majorRadiusChange;
  minorRadius += minorRadiusChange;
}

void GEllipseValues::Replace(const GeometryData& data) {
  centre = data.GetPosition();
  axis = data.GetDirection();
  majorRadius = data.GetRadius();
  minorRadius = data.GetMinorRadius();
  // The reference direction is optional in the data; without one, the ellipse keeps its old major
  // direction.
  if (const Dir* direction = data.GetReferenceDirection()) majorDirection = *direction;
}

bool GEllipse::GetEllipseData(Vec& centre, Dir& axis, Dir& majorDirection, double& majorRadius, double& minorRadius,
                              bool global) const {
  majorRadius = values_.majorRadius;
  minorRadius = values_.minorRadius;
  return GetLocation(centre, global) && GetAxis(axis, global) && Give(values_.majorDirection, majorDirection, global);
}

}  // namespace VOVERAD019
