#pragma once

#include "geometry/Dir.h"

namespace VOVERAD019 {

// An ellipse. The first radius lies along the reference direction and may be the smaller one.
struct EllipseDefinition {
  double firstRadius = 0;
  double secondRadius = 0;
  Dir axis;
  Dir refDirection;
  Vec centre;
};

}  // namespace VOVERAD019
