/*
 * Turns a set of substitute values into a cylinder that is not final; values not named here keep
 * what they held.
 */
#include "solver/geometry/SubstituteGeomProperties.h"

namespace VOVERAD019 {

void SubstituteGeomProperties::DefineSubstituteCylinder(const Dir& cylinderAxis, const Vec& axisPoint,
                                                        double cylinderRadius) {
  entityClass = EntityClass::Cylinder;
  axis = cylinderAxis;
  position = axisPoint;
  radius = cylinderRadius;
  isFinal = false;
}

}  // namespace VOVERAD019
