// How round entities lie to the plane of a section.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Xform.h"
#include "interaction/Reference.h"
#include "sheetmetal/Section.h"

namespace VOVERAD019 {
namespace {

// Serves two purposes: for the section plane it holds a point on the plane and the plane's normal,
// for a round entity its centre and axis direction.
struct Axis {
  Vec position;
  Dir direction;
};

Axis GetPlane(const Section& section) {
  BXUtils kernel;
  Axis plane;
  Dir unused;
  kernel.PlaneGetFrame(kernel.EntityGetGeometry(section.GetSectionPlane()->GetEntityTag()), plane.direction, unused,
                       plane.position);
  return plane;
}

// The place is applied to position and axis alike, while GetPlane applies none, so the place must
// bring the entity into the space of the section plane.
Axis GetAxis(int entity, const Xform& place) {
  GeometryDefinition shape;
  BXUtils().EntityGetGeometryDefinition(entity, shape);
  return {place * shape.position, place * shape.axis};
}

}  // namespace

// An axis at right angles to the normal only runs parallel to the plane, so a point of it is
// tested too. With the plane z = 0, an axis along x through (0, 0, 5) passes the first test and
// fails the second.
bool Section::IsTheAxisOnSectionPlane(int entity, const Xform& place) const {
  return AreDirsPerpendicular(GetAxis(entity, place).direction, GetPlane(*this).direction) &&
         IsCentreOnSectionPlane(entity, place);
}

// The comparison is with the plane's normal, so this holds for an axis that stands upright on the
// plane, not for one that runs along it.
bool Section::IsTheAxisParallelToSectionPlane(int entity, const Xform& place) const {
  return AreDirsParallel(GetAxis(entity, place).direction, GetPlane(*this).direction);
}

bool Section::IsCentreOnSectionPlane(int entity, const Xform& place) const {
  const Axis plane = GetPlane(*this);
  return IsPointOnPlane(GetAxis(entity, place).position, plane.position, plane.direction);
}

// The spine circle lies around the centre at right angles to the torus axis, so it is in the
// section plane when the axis follows the normal and the centre is on the plane.
bool Section::IsTorusSpinePlaneCoincidentToSectionPlane(int entity, const Xform& place) const {
  return IsTheAxisParallelToSectionPlane(entity, place) && IsCentreOnSectionPlane(entity, place);
}

}  // namespace VOVERAD019
