#pragma once

#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/EllipseDefinition.h"
#include "geometry/EntityClass.h"

namespace VOVERAD019 {

// An offset curve by what it was made from: the curve at the end of its chain of bases, and the way from there.
struct OffsetCurveDefinition {
  OffsetCurveDefinition() = default;
  // That of an entity's curve; empty when this is no offset curve.
  explicit OffsetCurveDefinition(int entity);

  // The base, which fills the one of its class.
  EllipseDefinition ellipse;
  ConicDef conic;
  BcurveDef bcurve;
  EntityClass baseClass{};

  int side = 0;  // of the curve on its own base, as the kernel tells it
  double offset = 0;
};

}  // namespace VOVERAD019
