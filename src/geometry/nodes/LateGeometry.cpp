/*
 * Places the defaulted LateGeometry destructor in this one translation unit.
 */
#include "geometry/nodes/LateGeometry.h"

namespace VOVERAD019 {

LateGeometry::~LateGeometry() = default;

}  // namespace VOVERAD019
