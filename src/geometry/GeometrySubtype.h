#pragma once

namespace VOVERAD019 {

// What of a geometry is meant.
enum class GeometrySubtype : int { Whole, Centre, Axis, Plane };

}  // namespace VOVERAD019
