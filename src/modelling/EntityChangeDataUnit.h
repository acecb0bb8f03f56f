#pragma once

#include <optional>

#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

// What the host wants of one entity. Each part is there only when it changes something.
struct EntityChangeDataUnit {
  int entity = 0;
  std::optional<Xform> transform;
  std::optional<double> newRadius;
  std::optional<double> newMinorRadius;
  std::optional<BcurveDef> newSplineCurve;
  std::optional<ConicDef> newConic;
};

}  // namespace VOVERAD019
