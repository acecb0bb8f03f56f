/*
 * Gives the geometry tests a named direction along each coordinate axis.
 */
#pragma once

#include "geometry/Dir.h"

namespace VOVERAD019 {

inline const Dir x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);

}  // namespace VOVERAD019
