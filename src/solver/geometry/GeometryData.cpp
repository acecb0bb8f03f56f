/*
 * Reads the geometry of a kernel entity into a value that holds a position, a direction, radii
 * and, for a few kinds, a shared extra record. SetGeometryData looks the kernel's class up in the
 * Kind table, fills the fields in the entity's own frame, moves them through the instance and
 * applies the subtype last. The Create functions build the same value without an entity. The
 * subtype doesn't change the stored numbers, only how GetType and GetEffectiveKind answer, and the
 * comparisons and axis or centre tests build on GetType. Transform and Mirror work on copies, so
 * the source stays as it was.
 */
#include "solver/geometry/GeometryData.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Instance.h"

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindGeometryType;

constexpr Type kPlane = QOR::GeometricFindGeometryTypePlane;
constexpr Type kCylinder = QOR::GeometricFindGeometryTypeCylinder;
constexpr Type kCone = QOR::GeometricFindGeometryTypeCone;
constexpr Type kTorus = QOR::GeometricFindGeometryTypeTorus;
constexpr Type kSphere = QOR::GeometricFindGeometryTypeSphere;
constexpr Type kLine = QOR::GeometricFindGeometryTypeLine;
constexpr Type kCircle = QOR::GeometricFindGeometryTypeCircle;
constexpr Type kPoint = QOR::GeometricFindGeometryTypePoint;
constexpr Type kEllipse = QOR::GeometricFindGeometryTypeEllipse;

// A direction belongs to the geometry itself, not to a choice that was made for it.
bool IsDirected(Type type) {
  // Spheres and points carry a direction only as a filler, so they are left out, as are the
  // free-form curves. Mirror relies on this to decide whether the direction is reflected, and
  // HasAxis to rule geometry out.
  return type == kPlane || type == kCylinder || type == kCone || type == kTorus || type == kLine || type == kCircle ||
         type == kEllipse;
}

// The curve behind an edge or a curve, over the edge's or the curve's own range.
std::shared_ptr<const BcurveDef> ReadBcurve(BXUtils& kernel, int entity) {
  auto definition = std::make_shared<BcurveDef>();
  Interval range;
  int curve = 0;
  // An entity that is neither an edge nor a curve leaves the curve at 0, which the check below
  // turns into null.
  if (kernel.EntityIsEdge(entity)) {
    if (!kernel.EdgeGetInterval(entity, range, &curve)) return nullptr;
  } else if (kernel.EntityIsCurve(entity)) {
    curve = entity;
    if (!kernel.CurveGetInterval(curve, range)) return nullptr;
  }
  if (!curve || !kernel.BcurveGetData(curve, *definition) || !definition->IsValid()) return nullptr;
  // The limits go in after the kernel has filled the definition, so an edge on part of a curve
  // keeps the edge's own ends.
  definition->start = range.low;
  definition->end = range.high;
  return definition;
}

}  // namespace

// One row ties together the kernel's class, the solver's kind and the host's type, so the three
// can't drift apart. A new analytic kind needs a row here as well as its cases in the switches
// below.
struct GeometryData::Kind {
  EntityClass entityClass;
  DimSysGType kind;
  Type type;

  static const Kind* Find(EntityClass entityClass) {
    static constexpr Kind kinds[] = {
        {EntityClass::Plane, DimSysGTypePlane, kPlane},
        {EntityClass::Cylinder, DimSysGTypeCylinder, kCylinder},
        {EntityClass::Cone, DimSysGTypeCone, kCone},
        {EntityClass::Sphere, DimSysGTypeSphere, kSphere},
        {EntityClass::Torus, DimSysGTypeTorus, kTorus},
        {EntityClass::Line, DimSysGTypeLine, kLine},
        {EntityClass::Circle, DimSysGTypeCircle, kCircle},
        {EntityClass::Ellipse, DimSysGTypeEllipse, kEllipse},
        {EntityClass::Bcurve, DimSysGTypeSplineCurve, QOR::GeometricFindGeometryTypeBCurve},
        {EntityClass::Point, DimSysGTypePoint, kPoint},
        {EntityClass::Conic, DimSysGTypeConic, QOR::GeometricFindGeometryTypeConic},
        {EntityClass::OffsetCurve, DimSysGTypeOffsetCurve, QOR::GeometricFindGeometryTypeOffsetCurve},
    };
    for (const Kind& kind : kinds)
      if (kind.entityClass == entityClass) return &kind;
    // Null means a class without a row. SetGeometryData turns that into no geometry, while the
    // constructor dereferences the result and so may be given only classes from the table.
    return nullptr;
  }
};

GeometryData::GeometryData(EntityClass entityClass, const Vec& position, const Dir& direction)
    : position_(position), direction_(direction) {
  SetKind(*Kind::Find(entityClass));
}

void GeometryData::SetKind(const Kind& kind) {
  kind_ = kind.kind;
  type_ = kind.type;
}

// The false is there for callers to pass on directly. The kind becomes a point but the type is
// none, so a comparison by type finds nothing equal to it. Position and radii keep what was read.
bool GeometryData::SetNone() {
  kind_ = DimSysGTypePoint;
  type_ = kNoGeometry;
  pair_ = {};
  return false;
}

// The pair comes by value because the object is reset before the pair is stored: a reference to
// this object's own pair would be wiped by then. When only the subtype is refused, the geometry
// stays loaded as a whole.
bool GeometryData::SetGeometryData(RefDefPair pair, GeometrySubtype subtype) {
  BXUtils kernel;
  GeometryDefinition definition;
  const Kind* kind = Kind::Find(kernel.EntityGetGeometryDefinition(pair.entity, definition));

  *this = GeometryData();
  pair_ = pair;
  position_ = definition.position;
  direction_ = definition.axis;
  radius_ = definition.radius;
  minorRadius_ = definition.minorRadius;
  halfAngle_ = definition.halfAngle;
  if (!kind) return SetNone();
  SetKind(*kind);

  switch (kind->entityClass) {
    case EntityClass::Plane: {
      // The sense starts as true, so the face counts as looking along its surface normal unless
      // the kernel says otherwise.
      bool sense = true;
      kernel.TopolGetOrientedGeometry(pair.entity, sense);
      faceSense_ = sense ? 1 : -1;
      break;
    }
    case EntityClass::Ellipse:
      // This needs the axis stored above, as a direction that is not perpendicular to it is
      // dropped.
      SetReferenceDirection(definition.refDirection);
      break;
    case EntityClass::Bcurve:
      rare_.Edit().bcurve = ReadBcurve(kernel, pair.entity);
      // A B-curve without a readable definition counts as no geometry, so the B-curve type set
      // here comes with a definition.
      if (!rare_->bcurve) return SetNone();
      break;
    case EntityClass::Conic:
      rare_.Edit().conic = std::make_shared<ConicDef>(pair.entity, &kernel);
      break;
    case EntityClass::OffsetCurve: {
      int side = 0;
      Rare& rare = rare_.Edit();
      kernel.OffsetCurveGetUltimateBase(pair.entity, rare.offsetBase, &rare.offset, &side);
      // Zero is the first side and any other value the second.
      rare.offsetSide = side ? DimSysOffsetCurveSideSecond : DimSysOffsetCurveSideFirst;
      break;
    }
    default:
      break;
  }
  // Moving comes after the switch so that the reference direction, conic and B-curve go into the
  // assembly along with the position. The subtype comes last because its test needs the type.
  if (pair.instance) *this = Transform(pair.instance->GetXform());
  return SetSubType(subtype);
}

// The x axis only fills the direction, which has no meaning for a point.
GeometryData GeometryData::CreatePoint(const Vec& position) { return {EntityClass::Point, position, GetXAxisDir()}; }

GeometryData GeometryData::CreateLine(const Vec& position, const Dir& direction) {
  return {EntityClass::Line, position, direction};
}

GeometryData GeometryData::CreatePlane(const Vec& position, const Dir& normal) {
  return {EntityClass::Plane, position, normal};
}

// The plane's position is the point nearest the origin: distance 5 along (0, 0, 1) gives (0, 0,
// 5), and a negative distance puts it on the other side.
GeometryData GeometryData::CreatePlane(const Dir& normal, double distance) {
  return CreatePlane(distance * normal, normal);
}

GeometryData GeometryData::CreateCircle(const Vec& centre, const Dir& axis, double radius) {
  GeometryData data(EntityClass::Circle, centre, axis);
  data.radius_ = radius;
  return data;
}

GeometryData GeometryData::CreateCylinder(const Vec& position, const Dir& axis, double radius) {
  GeometryData data(EntityClass::Cylinder, position, axis);
  data.radius_ = radius;
  return data;
}

// The radius is the one at the position, the half angle is in radians, and the cone widens along
// the axis direction.
GeometryData GeometryData::CreateCone(const Vec& position, const Dir& axis, double radius, double halfAngle) {
  GeometryData data(EntityClass::Cone, position, axis);
  data.radius_ = radius;
  data.halfAngle_ = halfAngle;
  return data;
}

GeometryData GeometryData::CreateSphere(const Vec& centre, const Dir& direction, double radius) {
  GeometryData data(EntityClass::Sphere, centre, direction);
  data.radius_ = radius;
  return data;
}

GeometryData GeometryData::CreateTorus(const Vec& centre, const Dir& axis, double majorRadius, double minorRadius) {
  GeometryData data(EntityClass::Torus, centre, axis);
  data.radius_ = majorRadius;
  data.minorRadius_ = minorRadius;
  return data;
}

// The base is paired with the curve's own instance, as both are seen in the same place. On false
// the outputs are untouched.
bool GeometryData::GetOffsetCurveData(double& offset, DimSysOffsetCurveSide& side, RefDefPair& base) const {
  if (kind_ != DimSysGTypeOffsetCurve) return false;
  offset = rare_->offset;
  side = rare_->offsetSide;
  base = {rare_->offsetBase, pair_.instance};
  return true;
}

bool GeometryData::GetConeApex(Vec& apex) const {
  if (type_ != kCone) return false;
  // The cone narrows against its direction, and the radius reaches zero after radius /
  // tan(halfAngle). With radius 2, tangent 1, position (0, 0, 5) and direction (0, 0, 1) the apex
  // is (0, 0, 3). The half angle must not be zero.
  apex = position_ - radius_ / std::tan(halfAngle_) * direction_;
  return true;
}

// On false an earlier reference direction stays in place.
bool GeometryData::SetReferenceDirection(const Dir& direction) {
  if (!AreDirsPerpendicular(direction, direction_)) return false;
  rare_.Edit().referenceDirection = direction;
  return true;
}

bool GeometryData::CalculateReferenceDirection() {
  if (kind_ != DimSysGTypePlane || subtype_ != GeometrySubtype::Whole) return false;
  GeometryDefinition definition;
  if (BXUtils().EntityGetGeometryDefinition(pair_.entity, definition) != EntityClass::Plane) return false;
  // The kernel answers in the part's frame while the stored normal is already in the assembly.
  // Without the instance's transform the perpendicularity test would mix two frames.
  return SetReferenceDirection(pair_.instance ? pair_.instance->GetXform() * definition.refDirection
                                              : definition.refDirection);
}

// A subtype overrides the type of the whole, so a torus taken by its centre is a point.
// GetEffectiveKind must keep the same mapping.
Type GeometryData::GetType() const {
  switch (subtype_) {
    case GeometrySubtype::Centre:
      return kPoint;
    case GeometrySubtype::Axis:
      return kLine;
    case GeometrySubtype::Plane:
      return kPlane;
    default:
      return type_;
  }
}

DimSysGType GeometryData::GetEffectiveKind() const {
  switch (subtype_) {
    case GeometrySubtype::Centre:
      return DimSysGTypePoint;
    case GeometrySubtype::Axis:
      return DimSysGTypeLine;
    case GeometrySubtype::Plane:
      return DimSysGTypePlane;
    default:
      return kind_;
  }
}

// A plane has a direction, but it is a normal and not an axis.
bool GeometryData::HasAxis() const { return IsDirected(GetType()) && GetType() != kPlane; }

bool GeometryData::HasCentre() const {
  const Type type = GetType();
  return type == kTorus || type == kSphere || type == kCircle || type == kPoint || type == kEllipse;
}

// The tests go by the type under the current subtype. A circle already set to its centre counts as
// a point and is refused an axis, so return to Whole first, which is accepted from any state.
bool GeometryData::SetSubType(GeometrySubtype subtype) {
  const Type type = GetType();
  if (subtype == GeometrySubtype::Axis && !HasAxis()) return false;
  if (subtype == GeometrySubtype::Centre && !HasCentre()) return false;
  if (subtype == GeometrySubtype::Plane && type != kPlane && type != kTorus && type != kCircle && type != kEllipse)
    return false;
  subtype_ = subtype;
  return true;
}

// Types are compared with the subtype counted, so the axis of a cylinder can equal a plain line.
// Each case tests only the values that shape that type.
bool GeometryData::AreGeometriesIdentical(const GeometryData& a, const GeometryData& b) {
  const Type type = a.GetType();
  if (type != b.GetType()) return false;

  const auto sameCentre = [&] { return ArePositionsCoincident(a.position_, b.position_); };
  const auto sameAxis = [&] { return AreLinesCoincident(a.position_, a.direction_, b.position_, b.direction_); };
  const auto sameDirection = [&] { return AreDirsParallel(a.direction_, b.direction_); };
  const auto sameRadius = [&] { return IsEqualLinear(a.radius_, b.radius_); };
  // Cones may be told at different places: what counts is how wide the one is where the other is told.
  const auto sameRadiusThere = [&] {
    // The signed distance along a's axis gives a's radius at b's position. With radius 2, tangent
    // 1 and b 3 further along, b must have radius 5. The senses must agree, since a cone on the
    // same axis that points the other way opens the other way.
    const double height = DotProduct(b.position_ - a.position_, a.direction_);
    return AreDirsSameSense(a.direction_, b.direction_) &&
           IsEqualLinear(a.radius_ + height * std::tan(a.halfAngle_), b.radius_);
  };
  const auto sameMinorRadius = [&] { return IsEqualLinear(a.minorRadius_, b.minorRadius_); };
  switch (type) {
    case kPlane:
      return ArePlanesCoincident(a.position_, a.direction_, b.position_, b.direction_);
    case kCylinder:
      return sameAxis() && sameRadius();
    case kCone:
      return sameAxis() && IsEqualLinear(a.halfAngle_, b.halfAngle_) && sameRadiusThere();
    case kTorus:
      return sameCentre() && sameDirection() && sameRadius() && sameMinorRadius();
    case kSphere:
      return sameCentre() && sameRadius();
    case kLine:
      return sameAxis();
    case kCircle:
      return sameCentre() && sameDirection() && sameRadius();
    case kPoint:
      return sameCentre();
    case kEllipse:
      // Without a major direction on both sides nothing can be said, so the answer is no. Either
      // sense will do, as half a turn maps an ellipse onto itself.
      return sameCentre() && sameDirection() && a.rare_->referenceDirection && b.rare_->referenceDirection &&
             AreDirsParallel(*a.rare_->referenceDirection, *b.rare_->referenceDirection) && sameRadius() &&
             sameMinorRadius();
    default:
      return false;
  }
}

// Radii, half angle and rho are carried over unchanged, so the transform is expected to keep
// lengths. The pair and the subtype stay as well.
GeometryData GeometryData::Transform(const Xform& x) const {
  GeometryData moved = *this;
  moved.position_ = x * position_;
  moved.direction_ = x * direction_;
  if (const auto& direction = rare_->referenceDirection) moved.rare_.Edit().referenceDirection = x * *direction;
  if (const ConicDef* const conic = GetConicDef()) {
    std::vector<Vec> points = conic->GetPoints();
    for (Vec& point : points) point = x * point;
    moved.rare_.Edit().conic = std::make_shared<ConicDef>(points, conic->GetRho());
  }
  if (const BcurveDef* const own = GetBcurveDef()) {
    // The definition is shared and const, so a copy is moved and put in its place. Other values
    // that point to the old one don't see the change.
    BcurveDef bcurve = *own;
    bcurve.Transform(x);
    moved.rare_.Edit().bcurve = std::make_shared<BcurveDef>(bcurve);
  }
  return moved;
}

// Only the position and direction of the given plane are read, and its type is not checked.
GeometryData GeometryData::Mirror(const GeometryData& plane) const {
  const Vec& point = plane.position_;
  const Dir& normal = plane.direction_;
  GeometryData image = *this;
  image.pair_ = {};
  image.position_ = MirrorPointInPlane(position_, point, normal);
  const bool isDirected = IsDirected(GetType());
  if (isDirected) image.direction_ = MirrorDir(direction_, normal);
  if (const auto& direction = rare_->referenceDirection) {
    // The reference direction is reflected together with the main one, which keeps them
    // perpendicular. Where the main direction is left alone, the reference direction is dropped.
    image.rare_.Edit().referenceDirection = isDirected ? std::optional(MirrorDir(*direction, normal)) : std::nullopt;
  }
  if (const ConicDef* const own = GetConicDef()) {
    ConicDef conic = *own;
    conic.MirrorInPlane(point, normal);
    image.rare_.Edit().conic = std::make_shared<ConicDef>(conic);
  }
  if (const BcurveDef* const own = GetBcurveDef()) {
    BcurveDef bcurve = *own;
    bcurve.Mirror(point, normal);
    image.rare_.Edit().bcurve = std::make_shared<BcurveDef>(bcurve);
  }
  return image;
}

// The changes are a bit set: 3 moves the geometry and adds the radius change, but ignores the
// minor one. The matrix is read only when the Moved bit is set, and the radius changes are added
// to the old values, not put in their place.
GeometryData GeometryData::ApplyGeometryChange(int changes, const KernelMatrix& matrix, double radiusChange,
                                               double minorRadiusChange) const {
  GeometryData changed = changes & Moved ? Transform(Xform(matrix)) : *this;
  if (changes & RadiusChanged) changed.radius_ += radiusChange;
  if (changes & MinorRadiusChanged) changed.minorRadius_ += minorRadiusChange;
  return changed;
}

}  // namespace VOVERAD019
