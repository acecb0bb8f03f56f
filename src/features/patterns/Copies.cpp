/*
 * Compares two pieces of geometry by type, then by direction, then by position, where only that
 * part of the gap counts in which a shift of such geometry would show.
 */
#include "features/patterns/Copies.h"

#include "geometry/Dir.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// How much of a shift shows: a plane may slide in itself, a cylinder along its axis. Free-form curves tell nothing.
Vec GetVisiblePart(const Vec& shift, const GeometryData& geometry) {
  const Vec along = geometry.GetDirection() * DotProduct(shift, geometry.GetDirection());
  switch (geometry.GetType()) {
    case QOR::GeometricFindGeometryTypePlane:
      return along;
    case QOR::GeometricFindGeometryTypeCylinder:
    case QOR::GeometricFindGeometryTypeCone:
    case QOR::GeometricFindGeometryTypeLine:
      return shift - along;
    case QOR::GeometricFindGeometryTypeTorus:
    case QOR::GeometricFindGeometryTypeSphere:
    case QOR::GeometricFindGeometryTypeCircle:
    case QOR::GeometricFindGeometryTypePoint:
    case QOR::GeometricFindGeometryTypeEllipse:
      return shift;
    default:
      return {};
  }
}

}  // namespace

bool IsCopyInPlace(const GeometryData& copy, const GeometryData& expected, double way, const Dir* shifted) {
  constexpr double kRounded = 1e-4;
  if (expected.GetType() != copy.GetType()) return false;
  const bool isDirected = copy.HasAxis() || copy.GetType() == QOR::GeometricFindGeometryTypePlane;
  // The cross product vanishes for opposite directions too, so a flipped normal or axis still
  // passes.
  if (isDirected && CrossProduct(expected.GetDirection(), copy.GetDirection()).Length() > kRounded) return false;
  Vec gap = GetVisiblePart(copy.GetPosition() - expected.GetPosition(), copy);
  const Vec along = shifted ? GetVisiblePart(*shifted, copy) : Vec();
  // Takes out what runs along the shift: with a shift along x, a gap of (3, 4, 0) leaves (0, 4,
  // 0). A shift that does not show is left out, which also avoids a division by zero.
  if (along.Length() > kRounded) gap -= along * (DotProduct(gap, along) / along.SquaredLength());
  return gap.Length() <= LinearTolerance + kRounded * way;
}

}  // namespace VOVERAD019
