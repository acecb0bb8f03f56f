/*
 * Describes a plane by a point on it and its normal.
 */
#pragma once

#include "geometry/Dir.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {

struct PlateConstruction::HealPlane {
  Vec position;
  Dir normal;
};

}  // namespace VOVERAD019
