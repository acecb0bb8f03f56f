#pragma once

// The kernel's numbers under their names, for all who pass them on or compare them: classes, types of bodies, edges and
// loops, fields of attributes. They stand in one place, and nobody types them anew.
#include <limits>

#include "kernel/bx_tokens.h"

namespace VOVERAD019 {

constexpr double kEndless = std::numeric_limits<double>::infinity();  // how far a line goes on

}  // namespace VOVERAD019
