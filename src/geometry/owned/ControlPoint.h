#pragma once

#include "geometry/owned/OwnedGeometry.h"

namespace VOVERAD019 {

// A control point of a curve.
class ControlPoint : public OwnedGeometry {
 public:
  ~ControlPoint() override = default;

 protected:
  using OwnedGeometry::OwnedGeometry;
};

}  // namespace VOVERAD019
