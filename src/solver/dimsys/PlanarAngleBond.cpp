/*
 * Measures and constrains an angle that has a sense of rotation, which takes a third geometry for
 * the direction to turn about. Creation can also make two perpendicular bonds that hold the sides
 * to that third geometry.
 */
#include "solver/dimsys/PlanarAngleBond.h"

#include <algorithm>
#include <numbers>

#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

PlanarAngleBond* PlanarAngleBond::Create(DimSys& dimSys, DimSysDType type, const std::vector<GeometryBase*>& geometries,
                                         double value, bool withConstruction, void* quaSenNode) {
  auto* bond = new PlanarAngleBond(dimSys, type, NodesOf(geometries), value, quaSenNode);
  if (withConstruction && geometries.size() == 3) {
    for (GeometryBase* side : {geometries[0], geometries[1]})
      bond->constructionBonds_.push_back(TypedBond::Create(dimSys, DimSysDTypePerpendicular, side, geometries[2]));
  }
  return bond;
}

PlanarAngleBond::~PlanarAngleBond() = default;

std::string PlanarAngleBond::ToString() const { return "PlanarAngleBond"; }

GeometryBase* PlanarAngleBond::GetPlaneGeometry() const { return GetGeoms().size() == 3 ? GetGeom(2) : nullptr; }

// For each geometry the normal is preferred, then the direction, then the axis. A result of 0 may
// be a true angle or mean that none was found.
double PlanarAngleBond::CalculateAngle(const std::vector<GeometryBase*>& geometries) {
  if (geometries.size() != 3) return 0;
  Dir directions[3];
  for (int i = 0; i < 3; ++i) {
    const GeometryBase* geometry = geometries[i];
    if (!geometry->GetNormal(directions[i], true) && !geometry->GetDirection(directions[i], true) &&
        !geometry->GetAxis(directions[i], true))
      return 0;
  }
  return CalculateAngle(directions[0], directions[1], directions[2]);
}

// The arc cosine alone cannot tell a turn from its reverse, so the cross product is compared with
// the normal. From X to Y about Z gives pi/2, but about -Z it gives 2 pi - pi/2 = 3 pi/2.
double PlanarAngleBond::CalculateAngle(const Dir& a, const Dir& b, const Dir& normal) {
  const double cosine = std::clamp(DotProduct(a, b), -1.0, 1.0);
  // For parallel directions the cross product vanishes and its sign says nothing, so they are
  // settled before it is used.
  if (AreDirsParallel(a, b)) return cosine > 0 ? 0 : std::numbers::pi;
  const double angle = std::acos(cosine);
  return DotProduct(CrossProduct(a, b), normal) > 0 ? angle : 2 * std::numbers::pi - angle;
}

}  // namespace VOVERAD019
