/*
 * Defines the defaulted Geometry destructor where both property headers are included.
 */
#include "geometry/nodes/Geometry.h"

#include "geometry/nodes/DimSysUserCurveData.h"
#include "geometry/nodes/SubstituteGeomProperties.h"

namespace VOVERAD019 {

Geometry::~Geometry() = default;

}  // namespace VOVERAD019
