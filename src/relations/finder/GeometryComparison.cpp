/*
 * Compares two geometries of one type and reports by flags how far they agree. CompareGeometryData
 * picks the comparison for the type; those for richer types start from the result for an axis or a
 * centre and narrow it by radii, angles or apexes. Separate predicates ask whether the centre or
 * axis of one geometry lies on the other, and a small table turns entity classes into the types of
 * the find. Nothing is kept between calls, so the answers depend on the arguments alone.
 */
#include "relations/finder/GeometryComparison.h"

#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// The null instance leaves the entity where its part has it, so no placement enters the
// comparison.
GeometryData InPart(int entity) { return GeometryData({entity, nullptr}); }

// Takes the position of a and the axis of b. Swapping the two asks something else, unless their
// directions are parallel.
bool IsPositionOnAxis(const GeometryData& a, const GeometryData& b) {
  return IsPointOnLine(a.GetPosition(), b.GetPosition(), b.GetDirection());
}

bool HaveEqualRadii(const GeometryData& a, const GeometryData& b) {
  return IsEqualLinear(a.GetRadius(), b.GetRadius());
}

bool HaveEqualMinorRadii(const GeometryData& a, const GeometryData& b) {
  return IsEqualLinear(a.GetMinorRadius(), b.GetMinorRadius());
}

// Each comparison is a chain: what comes later is only asked, and only true, when all before it holds.

GeometryComparison ComparePlanes(const GeometryData& a, const GeometryData& b) {
  GeometryComparison result;
  // The call writes isParallel before its result is assigned to the other two flags. The planes z
  // = 0 and z = 5 therefore come out with isParallel alone.
  result.hasSamePlane = result.isIdentical = AreGeometriesCoplanar(a, b, &result.isParallel);
  return result;
}

GeometryComparison CompareLines(const GeometryData& a, const GeometryData& b) {
  GeometryComparison result;
  result.hasSameAxis = result.isIdentical = AreAxesCoincident(a, b, &result.isParallel);
  return result;
}

// CompareLines has set isIdentical from the axis alone, so it must be overwritten here: coaxial
// cylinders with radii 5 and 8 keep hasSameAxis and isParallel but are not identical.
GeometryComparison CompareCylinders(const GeometryData& a, const GeometryData& b) {
  GeometryComparison result = CompareLines(a, b);
  result.hasSameSize = result.isIdentical = result.hasSameAxis && HaveEqualRadii(a, b);
  return result;
}

GeometryComparison CompareCones(const GeometryData& a, const GeometryData& b) {
  GeometryComparison result = CompareLines(a, b);
  // The size of a cone is its half angle. The radius is not asked, because it depends on where
  // along the axis the position lies.
  result.hasSameSize = result.hasSameAxis && IsEqualLinear(a.GetHalfAngle(), b.GetHalfAngle());
  Vec apexA, apexB;
  // Coaxial cones with one half angle can still open opposite ways or be shifted along the axis.
  // Hence the directions must agree in sense, not just be parallel, and the apexes must meet. If
  // either apex cannot be had, the cones are not identical.
  result.isIdentical = result.hasSameSize && AreDirsEqual(a.GetDirection(), b.GetDirection()) && a.GetConeApex(apexA) &&
                       b.GetConeApex(apexB) && ArePositionsCoincident(apexA, apexB);
  return result;
}

GeometryComparison CompareCentres(const GeometryData& a, const GeometryData& b) {
  GeometryComparison result;
  result.hasSameCentre = result.isIdentical = AreLocationsCoincident(a, b);
  return result;
}

// Circles and ellipses start from this result too, so they report hasSamePoint when their centres
// meet. Tori and spheres start from CompareCentres and leave that flag false.
GeometryComparison ComparePoints(const GeometryData& a, const GeometryData& b) {
  GeometryComparison result = CompareCentres(a, b);
  result.hasSamePoint = result.hasSameCentre;
  return result;
}

GeometryComparison CompareSpheres(const GeometryData& a, const GeometryData& b) {
  GeometryComparison result = CompareCentres(a, b);
  result.hasSameSize = result.isIdentical = result.hasSameCentre && HaveEqualRadii(a, b);
  return result;
}

// Tori and circles: with one centre and parallel axes they share axis and plane.
GeometryComparison CompareRings(GeometryComparison result, const GeometryData& a, const GeometryData& b) {
  // The caller hands in the centres already compared. When they differ, isParallel stays false
  // even for parallel axes, so a false flag here does not prove that the directions differ.
  result.isParallel = result.hasSameAxis = result.hasSamePlane = result.hasSameCentre && AreDirectionsParallel(a, b);
  result.hasSameSize = result.isIdentical = result.hasSamePlane && HaveEqualRadii(a, b);
  return result;
}

GeometryComparison CompareTori(const GeometryData& a, const GeometryData& b) {
  GeometryComparison result = CompareRings(CompareCentres(a, b), a, b);
  // CompareRings has judged the size by GetRadius alone. With equal radii of 10 but minor radii of
  // 1 and 2, both flags are taken back here, while axis, plane and centre stay shared.
  result.hasSameSize = result.isIdentical = result.isIdentical && HaveEqualMinorRadii(a, b);
  return result;
}

GeometryComparison CompareEllipses(const GeometryData& a, const GeometryData& b) {
  GeometryComparison result = ComparePoints(a, b);
  const Dir* const majorA = a.GetReferenceDirection();
  const Dir* const majorB = b.GetReferenceDirection();
  // A null major axis on either side clears all three flags, even if the centres and normals
  // agree. Parallel major axes are enough, since an ellipse turned by 180 degrees in its plane
  // covers itself.
  result.isParallel = result.hasSameAxis = result.hasSamePlane =
      result.hasSameCentre && AreDirectionsParallel(a, b) && majorA && majorB && AreDirsParallel(*majorA, *majorB);
  result.hasSameSize = result.isIdentical = result.isParallel && HaveEqualRadii(a, b) && HaveEqualMinorRadii(a, b);
  return result;
}

// For types that are compared as a whole: even when they are the same, the flags for axis, plane,
// centre and size stay false.
GeometryComparison OnlyIdentical(bool isIdentical) {
  GeometryComparison result;
  result.isIdentical = isIdentical;
  return result;
}

}  // namespace

GeometryComparison CompareGeometryData(const GeometryData& a, const GeometryData& b) {
  // From here on both have one type, so each comparison may read the values of that type from
  // either argument.
  if (a.GetType() != b.GetType()) return {};
  switch (a.GetType()) {
    case QOR::GeometricFindGeometryTypePlane:
      return ComparePlanes(a, b);
    case QOR::GeometricFindGeometryTypeCylinder:
      return CompareCylinders(a, b);
    case QOR::GeometricFindGeometryTypeCone:
      return CompareCones(a, b);
    case QOR::GeometricFindGeometryTypeTorus:
      return CompareTori(a, b);
    case QOR::GeometricFindGeometryTypeSphere:
      return CompareSpheres(a, b);
    case QOR::GeometricFindGeometryTypeLine:
      return CompareLines(a, b);
    case QOR::GeometricFindGeometryTypeCircle:
      return CompareRings(ComparePoints(a, b), a, b);
    case QOR::GeometricFindGeometryTypePoint:
      return ComparePoints(a, b);
    case QOR::GeometricFindGeometryTypeEllipse:
      return CompareEllipses(a, b);
    case QOR::GeometricFindGeometryTypeBCurve:
      // Null definitions are ruled out before they are dereferenced. Two curves that both lack one
      // are not identical.
      return OnlyIdentical(a.GetBcurveDef() && b.GetBcurveDef() && *a.GetBcurveDef() == *b.GetBcurveDef());
    case QOR::GeometricFindGeometryTypeConic:
      return OnlyIdentical(a.GetConicDef() && b.GetConicDef() && a.GetConicDef()->IsEqual(*b.GetConicDef()));
    case QOR::GeometricFindGeometryTypeOffsetCurve:
      // Offset curves are compared by reference, not by shape. The entity is tested first because
      // two pairs without one could be equal too and would pass as the same curve.
      return OnlyIdentical(a.GetRefDefPair().entity && a.GetRefDefPair() == b.GetRefDefPair());
    default:
      return {};
  }
}

GeometryComparison CompareEntityGeometryData(int a, int b) { return CompareGeometryData(InPart(a), InPart(b)); }

// One geometry lies on another.

bool HasPlane(const GeometryData& data) {
  // For these four, GetPosition and GetDirection are used as a point and the normal of the plane.
  // Cylinders and cones have a direction as well, but it spans no plane of their own.
  const QOR::GeometricFindGeometryType type = data.GetType();
  return type == QOR::GeometricFindGeometryTypePlane || type == QOR::GeometricFindGeometryTypeTorus ||
         type == QOR::GeometricFindGeometryTypeCircle || type == QOR::GeometricFindGeometryTypeEllipse;
}

bool IsAxisInPlane(const GeometryData& a, const GeometryData& b) {
  return a.HasAxis() && HasPlane(b) &&
         IsLineInPlane(a.GetPosition(), a.GetDirection(), b.GetPosition(), b.GetDirection());
}

bool IsCentreOnAxis(const GeometryData& a, const GeometryData& b) {
  return a.HasCentre() && b.HasAxis() && IsPositionOnAxis(a, b);
}

bool IsCentreOnPlane(const GeometryData& a, const GeometryData& b) {
  return a.HasCentre() && HasPlane(b) && IsPointOnPlane(a.GetPosition(), b.GetPosition(), b.GetDirection());
}

// When each centre lies on the axis of the other, the answer is {1, 0}, in this order. It is empty
// when neither does.
std::vector<int> GetLiesOnAxisCodes(const GeometryData& a, const GeometryData& b) {
  std::vector<int> codes;
  if (IsCentreOnAxis(a, b)) codes.push_back(1);
  if (IsCentreOnAxis(b, a)) codes.push_back(0);
  return codes;
}

// If b has the plane, the code is 2 * 1 = 2 for the centre of a and 2 * 1 + 1 = 3 for its axis. If
// a has it, the codes are 0 and 1. Those with the plane of b come first, so the list is not sorted
// by value.
std::vector<int> GetLiesOnPlaneCodes(const GeometryData& a, const GeometryData& b) {
  std::vector<int> codes;
  if (IsCentreOnPlane(a, b)) codes.push_back(2);
  if (IsAxisInPlane(a, b)) codes.push_back(3);
  if (IsCentreOnPlane(b, a)) codes.push_back(0);
  if (IsAxisInPlane(b, a)) codes.push_back(1);
  return codes;
}

// Single questions.

bool AreDirectionsPerpendicular(const GeometryData& a, const GeometryData& b) {
  return AreDirsPerpendicular(a.GetDirection(), b.GetDirection());
}

bool AreEntityDirectionsPerpendicular(int a, int b) { return AreDirectionsPerpendicular(InPart(a), InPart(b)); }

bool AreDirectionsParallel(const GeometryData& a, const GeometryData& b) {
  return AreDirsParallel(a.GetDirection(), b.GetDirection());
}

// areParallel is written even when the result is false, which lets CompareLines tell parallel
// lines that lie apart from lines that cross. One point is enough afterwards: a parallel line
// through a point of the other is that line.
bool AreAxesCoincident(const GeometryData& a, const GeometryData& b, bool* areParallel) {
  const bool isParallel = AreDirectionsParallel(a, b);
  if (areParallel) *areParallel = isParallel;
  return isParallel && IsPositionOnAxis(a, b);
}

// Takes both directions as normals and does not check the types. With parallel normals, one point
// of a on the plane of b puts the whole plane there.
bool AreGeometriesCoplanar(const GeometryData& a, const GeometryData& b, bool* areParallel) {
  const bool isParallel = AreDirectionsParallel(a, b);
  if (areParallel) *areParallel = isParallel;
  return isParallel && IsPointOnPlane(a.GetPosition(), b.GetPosition(), b.GetDirection());
}

bool AreLocationsCoincident(const GeometryData& a, const GeometryData& b) {
  return ArePositionsCoincident(a.GetPosition(), b.GetPosition());
}

bool HaveSameShape(const GeometryData& a, const GeometryData& b, bool checkDirections) {
  if (a.GetType() != b.GetType()) return false;
  // Positions play no part here, unlike in CompareGeometryData: two parallel cylinders of radius 5
  // match wherever they lie. Without checkDirections they match at any angle.
  const bool areParallel = !checkDirections || AreDirectionsParallel(a, b);
  switch (a.GetType()) {
    case QOR::GeometricFindGeometryTypeSphere:
      return HaveEqualRadii(a, b);
    case QOR::GeometricFindGeometryTypeCylinder:
    case QOR::GeometricFindGeometryTypeCircle:
      return areParallel && HaveEqualRadii(a, b);
    case QOR::GeometricFindGeometryTypeCone:
      return areParallel && IsEqualLinear(a.GetHalfAngle(), b.GetHalfAngle());
    case QOR::GeometricFindGeometryTypeTorus:
      return areParallel && HaveEqualRadii(a, b) && HaveEqualMinorRadii(a, b);
    // Planes, lines, ellipses and the other types get false even when the two are equal.
    default:
      return false;
  }
}

// Types of geometry.

bool GetFindGeometryTypeOfClass(EntityClass entityClass, QOR::GeometricFindGeometryType& type) {
  // Plane is the only surface in this table.
  static constexpr std::pair<EntityClass, QOR::GeometricFindGeometryType> types[] = {
      {EntityClass::Plane, QOR::GeometricFindGeometryTypePlane},
      {EntityClass::Line, QOR::GeometricFindGeometryTypeLine},
      {EntityClass::Circle, QOR::GeometricFindGeometryTypeCircle},
      {EntityClass::Ellipse, QOR::GeometricFindGeometryTypeEllipse},
      {EntityClass::Bcurve, QOR::GeometricFindGeometryTypeBCurve},
      {EntityClass::Point, QOR::GeometricFindGeometryTypePoint},
      {EntityClass::Conic, QOR::GeometricFindGeometryTypeConic},
      {EntityClass::OffsetCurve, QOR::GeometricFindGeometryTypeOffsetCurve},
  };
  for (const auto& [known, found] : types) {
    if (known != entityClass) continue;
    // Written only on success. When false is returned, the caller's variable is as it was.
    type = found;
    return true;
  }
  return false;
}

bool IsCurveGeometryType(QOR::GeometricFindGeometryType type) {
  switch (type) {
    case QOR::GeometricFindGeometryTypeLine:
    case QOR::GeometricFindGeometryTypeCircle:
    case QOR::GeometricFindGeometryTypeBCurve:
    case QOR::GeometricFindGeometryTypeEllipse:
    case QOR::GeometricFindGeometryTypeConic:
    case QOR::GeometricFindGeometryTypeOffsetCurve:
      return true;
    default:
      return false;
  }
}

// Spheres and tori are left out, although they have centres that the comparisons above use.
bool IsPointLikeGeometryType(QOR::GeometricFindGeometryType type) {
  return type == QOR::GeometricFindGeometryTypeCircle || type == QOR::GeometricFindGeometryTypePoint ||
         type == QOR::GeometricFindGeometryTypeEllipse;
}

bool IsCurveEntityClass(EntityClass entityClass) {
  // Has no value until the lookup succeeds. The order of the && below keeps it from being read
  // before that.
  QOR::GeometricFindGeometryType type;
  return GetFindGeometryTypeOfClass(entityClass, type) && IsCurveGeometryType(type);
}

bool IsPointLikeEntityClass(EntityClass entityClass) {
  QOR::GeometricFindGeometryType type;
  return GetFindGeometryTypeOfClass(entityClass, type) && IsPointLikeGeometryType(type);
}

}  // namespace VOVERAD019
