/*
 * Creates a bond between a spline and a circle and, given a help point, two further constraints
 * that fix where on the spline it acts. The main bond has to exist first, because the parameter
 * constraint refers to it. The bond then keeps pointers to the two, and the caller fetches them to
 * add them along with it.
 */
#include "solver/dimsys/EqualCurvatureBond.h"

#include "solver/dimsys/EqualParameterConstraint.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

GeometryBase* FindGNodeOfGType(const std::vector<GeometryBase*>& geometries, DimSysGType type) {
  for (GeometryBase* geometry : geometries) {
    DimSysGType own;
    // The type is compared only after the call has succeeded, as it is uninitialized until then.
    if (geometry->GetGType(own) && own == type) return geometry;
  }
  return nullptr;
}

HelpPointConstruction HelpPointConstruction::Make(TypedBond& condition, GeometryBase* spline, GeometryBase* helpPoint) {
  DimSys& dimSys = condition.GetDimSys();
  TypedBond* coincident = TypedBond::Create(dimSys, DimSysDTypeCoincident, helpPoint, spline);
  EqualParameterConstraint* parameter = EqualParameterConstraint::Create(dimSys, spline, coincident, &condition);
  // An empty pair keeps the rule of both or neither, so AppendTo needs to test one pointer only.
  if (!parameter) return {};
  return {coincident, parameter};
}

void HelpPointConstruction::AppendTo(std::vector<Bond*>& bonds) const {
  if (equalParameter) bonds.insert(bonds.end(), {coincidentBond, equalParameter});
}

EqualCurvatureBond* EqualCurvatureBond::Create(DimSys& dimSys, const std::vector<GeometryBase*>& geometries,
                                               GeometryBase* helpPoint) {
  GeometryBase* spline = FindGNodeOfGType(geometries, DimSysGTypeSplineCurve);
  // Tested before anything is created, so a null result leaves no bond behind.
  if (!spline || !FindGNodeOfGType(geometries, DimSysGTypeCircle)) return nullptr;
  auto* bond = new EqualCurvatureBond(dimSys, DimSysDTypeEqualCurvature, NodesOf(geometries));
  if (helpPoint) bond->helpPoint_ = HelpPointConstruction::Make(*bond, spline, helpPoint);
  return bond;
}

EqualCurvatureBond::~EqualCurvatureBond() = default;

std::string EqualCurvatureBond::ToString() const { return "EqualCurvatureBond"; }

std::vector<Bond*> EqualCurvatureBond::GetConstructionBonds() const {
  // Stays empty without a help point; otherwise the coincidence comes before the parameter
  // constraint.
  std::vector<Bond*> bonds;
  helpPoint_.AppendTo(bonds);
  return bonds;
}

}  // namespace VOVERAD019
