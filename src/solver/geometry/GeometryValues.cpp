/*
 * Answers what shape a Geometry has: its type, place, directions and radii, and the fuller data of
 * cones, tori and ellipses. Values in Known() go before those that the kernel gives for
 * GetFrustumGeomTag(). Places on lines, planes, cylinders and cones can be drawn towards the
 * middle of the entity, which is kept in middle_ so that later answers agree with earlier ones.
 * FillSubstituteGeomProperties gathers the answers into one set, and MoveToKernelsPlace carries a
 * solved change of a cone over to the kernel's own origin.
 */
#include <algorithm>
#include <cmath>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "geometry/GeometryUtils.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUserExtension.h"
#include "solver/geometry/EntityMiddle.h"
#include "solver/geometry/Geometry.h"
#include "solver/geometry/SubstituteGeomProperties.h"

namespace VOVERAD019 {
namespace {

// What the kernel says of the geometry, when it is of one of the classes.
bool Read(int geometry, std::initializer_list<EntityClass> classes, GeometryDefinition& definition) {
  // The kernel gets the definition before the class is compared, so false says only that the class
  // is not in the list. GetDefinition goes on after a false when the class itself is substituted.
  const EntityClass entityClass = BXUtils().EntityGetGeometryDefinition(geometry, definition);
  return std::ranges::count(classes, entityClass) > 0;
}

// An extension, where there is one, decides what the middle is; FindMiddleOfEntity serves only
// without one.
Vec FindMiddle(const Geometry& geometry) {
  DimSysUserExtension* const extension = geometry.GetDimSys().GetUserExtension();
  return extension ? extension->FindMiddle(geometry.GetEntityTag()) : FindMiddleOfEntity(geometry.GetEntityTag());
}

// Whether it is an edge between faces of these classes.
bool IsBetween(int edge, EntityClass one, EntityClass other) {
  // A multiset ignores the order of the faces but keeps duplicates: cone and cylinder match either
  // way round, while two cylinders, or an edge with a single face, do not match a cylinder and a
  // cone.
  std::multiset<EntityClass> sides;
  for (const int face : BXUtils().EdgeGetFaces(edge)) sides.insert(BXUtils().EntityGetGeometryClass(face));
  return sides == std::multiset{one, other};
}

}  // namespace

bool Geometry::GetGType(DimSysGType& type) const {
  const EntityClass entityClass =
      Known().entityClass ? *Known().entityClass : BXUtils().EntityGetClass(GetFrustumGeomTag());
  // Set before the conversion, so that the caller's type has a value if ConvertClassToGType fails
  // without writing one.
  type = DimSysGTypePoint;
  return ConvertClassToGType(entityClass, &type);
}

// The kernel's definition with what is substituted, for geometries that are asked for as a whole.
bool Geometry::GetDefinition(EntityClass entityClass, GeometryDefinition& definition) const {
  const bool isKernels = Read(GetFrustumGeomTag(), {entityClass}, definition);
  // A substituted class overrules the kernel's. With a kernel circle substituted as an ellipse,
  // asking for Ellipse goes on and asking for Circle gives false. With no class substituted, the
  // kernel's has to be the one asked for.
  if (Known().entityClass.value_or(isKernels ? entityClass : EntityClass::None) != entityClass) return false;
  definition.position = Known().position.value_or(definition.position);
  definition.axis = Known().axis.value_or(definition.axis);
  definition.radius = Known().radius.value_or(definition.radius);
  definition.minorRadius = Known().minorRadius.value_or(definition.minorRadius);
  definition.halfAngle = Known().halfAngle.value_or(definition.halfAngle);
  return true;
}

bool Geometry::GetLocation(Vec& location, bool global) const {
  GeometryDefinition definition;
  // A substituted position is taken as it is, without GetPlace moving it to the middle of the
  // entity.
  if (Known().position) {
    definition.position = *Known().position;
  } else {
    BXUtils kernel;
    const EntityClass entityClass = kernel.EntityGetGeometryDefinition(GetFrustumGeomTag(), definition);
    // Cones and tori are not in this list: without a substituted position they give false here,
    // and GetConeData and GetTorusData tell their places.
    if (!IsOneOf(entityClass, {EntityClass::Line, EntityClass::Plane, EntityClass::Cylinder, EntityClass::Sphere,
                               EntityClass::Circle, EntityClass::Ellipse, EntityClass::Point})) {
      return false;
    }
    definition.position = GetPlace(entityClass, definition);
  }
  location = Placed(definition.position, global);
  return true;
}

// The point of its plane, axis or line where an entity lies, wherever its geometry has its origin.
Vec Geometry::GetPlace(EntityClass entityClass, const GeometryDefinition& definition) const {
  BXUtils kernel;
  // The middle counts only where the entity fits the geometry: an edge on a line, or a face on a
  // plane or cylinder. Anything else, such as a circle or a sphere, keeps the origin of its
  // definition.
  const bool isPlane = entityClass == EntityClass::Plane;
  const bool hasMiddle = entityClass == EntityClass::Line
                             ? kernel.EntityIsEdge(pair_.entity)
                             : (isPlane || entityClass == EntityClass::Cylinder) && kernel.EntityIsFace(pair_.entity);
  if (!hasMiddle) return definition.position;
  // Asked once: the entity may grow while it is edited.
  if (!middle_) middle_ = FindMiddle(*this);
  // The middle of a face or edge may lie off its plane or axis, so it is projected. For a cylinder
  // about the z axis and a middle at (2, 0, 5), the place is (0, 0, 5).
  return isPlane ? ProjectPointOnPlane(*middle_, definition.position, definition.axis)
                 : ProjectPointOnLine(*middle_, definition.position, definition.axis);
}

void Geometry::TurnAbout(const Vec& position, const Dir& direction) {
  // Takes a fresh middle instead of the kept one and puts it on the given axis. It is stored
  // before TellOfReplacement, so that whatever asks for the place during that call already gets
  // the new one.
  middle_ = ProjectPointOnLine(FindMiddle(*this), position, direction);
  TellOfReplacement();
}

bool Geometry::GetDirection(Dir& direction, bool global) const {
  GeometryDefinition definition;
  // That of an ellipse is its long axis.
  if (Known().direction && Known().entityClass != EntityClass::Ellipse)
    definition.axis = *Known().direction;
  else if (!Read(GetFrustumGeomTag(), {EntityClass::Line}, definition))
    return false;
  direction = Placed(definition.axis, global);
  return true;
}

bool Geometry::GetAxis(Dir& axis, bool global) const {
  GeometryDefinition definition;
  if (Known().axis)
    definition.axis = *Known().axis;
  else if (!Read(GetFrustumGeomTag(),
                 {EntityClass::Cylinder, EntityClass::Cone, EntityClass::Torus, EntityClass::Circle,
                  EntityClass::Ellipse},
                 definition))
    return false;
  axis = Placed(definition.axis, global);
  return true;
}

bool Geometry::GetNormal(Dir& normal, bool global) const {
  GeometryDefinition definition;
  if (!Read(GetFrustumGeomTag(), {EntityClass::Plane}, definition)) return false;
  BXUtils kernel;
  // A substituted normal goes first. The face's own normal is taken only when orientation is
  // wanted and neither another geometry nor another entity stands in for the face; otherwise the
  // axis of the kernel's plane remains.
  if (Known().normal)
    definition.axis = *Known().normal;
  else if (isNormalFaceOriented_ && !frustumGeometry_ && !alternateEntity_ && kernel.EntityIsFace(pair_.entity))
    definition.axis = kernel.FaceGetPlaneNormal(pair_.entity);
  normal = Placed(definition.axis, global);
  return true;
}

bool Geometry::GetRadius(double& radius) const {
  GeometryDefinition definition;
  // For an ellipse this is the major radius. Cones and tori without a substituted radius give
  // false, as theirs come with GetConeData and GetTorusData.
  if (Known().radius)
    definition.radius = *Known().radius;
  else if (!Read(GetFrustumGeomTag(),
                 {EntityClass::Cylinder, EntityClass::Sphere, EntityClass::Circle, EntityClass::Ellipse}, definition))
    return false;
  radius = definition.radius;
  return true;
}

bool Geometry::GetMinorRadius(double& radius) const {
  GeometryDefinition definition;
  if (Known().minorRadius)
    definition.minorRadius = *Known().minorRadius;
  else if (!Read(GetFrustumGeomTag(), {EntityClass::Torus, EntityClass::Ellipse}, definition))
    return false;
  radius = definition.minorRadius;
  return true;
}

// About which it opens. Where one of its rims is told, that is the other one.
Vec Geometry::GetPlaceOfCone(const GeometryDefinition& cone) const {
  DimSysUserExtension* const extension = GetDimSys().GetUserExtension();
  if (!middle_ && extension) {
    // The kernel's origin is kept first, as the answer when the rims do not decide. As middle_ is
    // then set, nodes made later for a rim do not change the place.
    middle_ = cone.position;
    const KernelTags rims = BXUtils().FaceGetEdgesOfGeometryClass(pair_.entity, EntityClass::Circle);
    const auto isTold = [&](int rim) { return extension->FindGeometryNode(rim, pair_.instance) != nullptr; };
    // Needs exactly two circular rims with exactly one of them told. The index is then the untold
    // rim: if rims[0] is told, true picks rims[1]; if not, false picks rims[0].
    if (rims.size() == 2 && isTold(rims[0]) != isTold(rims[1])) middle_ = FindMiddleOfEdges({rims[isTold(rims[0])]});
  }
  return middle_ ? ProjectPointOnLine(*middle_, cone.position, cone.axis) : cone.position;
}

// The solver tells where the place of a cone goes. Where that opens, the kernel's goes farther.
void Geometry::MoveToKernelsPlace(Transition& change) const {
  GeometryDefinition cone;
  // For a cone, radiusChange is the change of the half angle, as the sum in the next step shows.
  // Without such a change, or for another shape, the transition stays as it is.
  if (change.radiusChange == 0 || !Read(GetFrustumGeomTag(), {EntityClass::Cone}, cone)) return;
  const double lean = std::tan(cone.halfAngle + change.radiusChange);
  if (lean == 0) return;  // no cone has that half angle
  const Vec off = cone.position - GetPlaceOfCone(cone);
  // Keeps the radius at the kernel's origin while the angle changes about the solver's place. If
  // the tangent goes from 0.5 to 0.25, farther is 1: an origin 4 from the place moves to 8 from
  // it, and 4 * 0.5 equals 8 * 0.25.
  const double farther = std::tan(cone.halfAngle) / lean - 1;
  // The difference of two placed points leaves only the turned shift, since the translation of the
  // placement cancels out.
  const Vec shift = Placed(cone.position + farther * off, true) - Placed(cone.position, true);
  if (shift.IsZero()) return;
  // The shift joins the matrix that the solver gave and does not replace it; the Moved bit is
  // added because the change may so far have been one of angle only.
  change.matrix = Compose(Xform(Rot(), shift).ToKernelTransform(), change.matrix);
  change.kind |= Transition::Moved;
}

bool Geometry::GetConeData(Vec& position, Dir& axis, double& radius, double& halfAngle, bool global) const {
  GeometryDefinition definition;
  if (!GetDefinition(EntityClass::Cone, definition)) return false;
  // Moving the place along the axis changes the radius there, so both are changed together. With
  // radius 5, a tangent of 0.5 and a place 4 farther along the axis, the radius becomes 5 + 4 *
  // 0.5 = 7. The radius has to be worked out before the position is overwritten. A substituted
  // position is left alone, and so is its radius.
  if (!Known().position) {
    const Vec place = GetPlaceOfCone(definition);
    definition.radius += DotProduct(place - definition.position, definition.axis) * std::tan(definition.halfAngle);
    definition.position = place;
  }
  position = Placed(definition.position, global);
  axis = Placed(definition.axis, global);
  radius = definition.radius;
  halfAngle = definition.halfAngle;
  return true;
}

bool Geometry::GetTorusData(Vec& centre, Dir& axis, double& majorRadius, double& minorRadius, bool global) const {
  GeometryDefinition definition;
  if (!GetDefinition(EntityClass::Torus, definition)) return false;
  centre = Placed(definition.position, global);
  axis = Placed(definition.axis, global);
  // The major radius may come with a negative sign; callers get its size, so -3 becomes 3.
  majorRadius = std::abs(definition.radius);
  minorRadius = definition.minorRadius;
  return true;
}

bool Geometry::GetEllipseData(Vec& centre, Dir& axis, Dir& majorDirection, double& majorRadius, double& minorRadius,
                              bool global) const {
  GeometryDefinition definition;
  if (!GetDefinition(EntityClass::Ellipse, definition)) return false;
  centre = Placed(definition.position, global);
  axis = Placed(definition.axis, global);
  // GetDefinition does not merge the direction, so a substituted long axis is put in here.
  // GetDirection passes it over for ellipses.
  majorDirection = Placed(Known().direction ? *Known().direction : definition.refDirection, global);
  majorRadius = definition.radius;
  minorRadius = definition.minorRadius;
  return true;
}

// Whether it goes along its axis as far as its size wants. The rim between a cylinder and a cone does, and a cone that
// neither a cylinder nor another taper carries on: a chamfer only ends it.
bool Geometry::SlidesAlongAxis() const {
  BXUtils kernel;
  if (kernel.EntityIsEdge(pair_.entity)) return IsBetween(pair_.entity, EntityClass::Cylinder, EntityClass::Cone);
  const int face = pair_.entity;
  DimSysUserExtension* const extension = GetDimSys().GetUserExtension();
  const auto isChamfer = [&](int cone) { return extension && extension->IsChamfer(cone); };
  // A cylinder beyond the rim always carries the cone on. Another cone does so only if neither of
  // the two is a chamfer; without an extension none counts as one.
  const auto isCarriedOn = [&](int rim) {
    const int beyond = kernel.EdgeGetOtherFace(face, rim);
    const EntityClass shape = kernel.EntityGetGeometryClass(beyond);
    return shape == EntityClass::Cylinder || (shape == EntityClass::Cone && !isChamfer(beyond) && !isChamfer(face));
  };
  // The face test comes first, so that the later questions are put to a face only. A cone without
  // circular rims has nothing to carry it on and slides.
  return kernel.EntityIsFace(face) && kernel.EntityGetGeometryClass(face) == EntityClass::Cone &&
         std::ranges::none_of(kernel.FaceGetEdgesOfGeometryClass(face, EntityClass::Circle), isCarriedOn);
}

// Asked once, as its middle.
bool Geometry::GetAllowCircleInversion() const {
  // The answer is kept, so neighbours that change during an edit do not switch it. Either the flag
  // or the sliding is enough.
  if (!slidesAlongAxis_) slidesAlongAxis_ = SlidesAlongAxis();
  return allowCircleInversion_ || *slidesAlongAxis_;
}

bool Geometry::GetParameterForPosition(const Vec& position, double& u, double& v) const {
  constexpr bool kNearest = true;
  return BXUtils().EntityParameteriseVector(GetFrustumGeomTag(), position, &u, &v, kNearest);
}

// Holes come by the thousand: one question to the kernel does for each.
bool Geometry::FillSubstituteCylinder(SubstituteGeomProperties& shape) const {
  GeometryDefinition definition;
  // With a substitute present the kernel's values may not be the ones that count, so this gives
  // false and the slower way through the single getters is taken.
  if (substitute_ || !Read(GetFrustumGeomTag(), {EntityClass::Cylinder}, definition)) return false;
  shape.entityClass = EntityClass::Cylinder;
  shape.position = GetPlace(EntityClass::Cylinder, definition);
  shape.axis = definition.axis;
  shape.radius = definition.radius;
  return true;
}

bool Geometry::FillSubstituteGeomProperties(SubstituteGeomProperties& shape) const {
  // The short way for plain cylinders; everything else is sorted by type below, with the values
  // asked for as not global.
  if (FillSubstituteCylinder(shape)) return true;
  DimSysGType type;
  if (!GetGType(type)) return false;
  Vec position;
  Dir axis, majorDirection;
  double radius = 0, second = 0;
  switch (type) {
    case DimSysGTypePoint:
      GetLocation(position, false);
      shape.entityClass = EntityClass::Point;
      break;
    case DimSysGTypeLine:
      GetLocation(position, false);
      GetDirection(axis, false);
      shape.direction = axis;
      shape.entityClass = EntityClass::Line;
      break;
    case DimSysGTypePlane:
      GetLocation(position, false);
      GetNormal(axis, false);
      shape.normal = axis;
      shape.entityClass = EntityClass::Plane;
      break;
    case DimSysGTypeCircle:
    case DimSysGTypeCylinder:
      GetLocation(position, false);
      GetAxis(axis, false);
      shape.axis = axis;
      GetRadius(radius);
      shape.radius = radius;
      shape.entityClass = type == DimSysGTypeCircle ? EntityClass::Circle : EntityClass::Cylinder;
      break;
    case DimSysGTypeSphere:
      GetLocation(position, false);
      GetRadius(radius);
      shape.radius = radius;
      shape.entityClass = EntityClass::Sphere;
      break;
    case DimSysGTypeCone:
      // The last number depends on the shape: the half angle of a cone here, the minor radius of a
      // torus or an ellipse below. The radius of the cone belongs to the position that comes with
      // it, so the two have to be stored together.
      GetConeData(position, axis, radius, second, false);
      shape.axis = axis;
      shape.radius = radius;
      shape.halfAngle = second;
      shape.entityClass = EntityClass::Cone;
      break;
    case DimSysGTypeTorus:
      GetTorusData(position, axis, radius, second, false);
      shape.axis = axis;
      shape.radius = radius;
      shape.minorRadius = second;
      shape.entityClass = EntityClass::Torus;
      break;
    case DimSysGTypeEllipse:
      GetEllipseData(position, axis, majorDirection, radius, second, false);
      shape.axis = axis;
      shape.direction = majorDirection;
      shape.radius = radius;
      shape.minorRadius = second;
      shape.entityClass = EntityClass::Ellipse;
      break;
    default:
      // Curves outside the list fill the shape on their own, and their result is returned before
      // the shared position is stored.
      return FillSubstituteCurve(type, shape);
  }
  shape.position = position;
  return true;
}

}  // namespace VOVERAD019
