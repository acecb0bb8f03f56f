#pragma once

#include "geometry/owned/OwnedGeometry.h"

namespace VOVERAD019 {

// A point that a curve interpolates.
class InterpolationPoint : public OwnedGeometry {
 public:
  ~InterpolationPoint() override = default;

 protected:
  using OwnedGeometry::OwnedGeometry;
};

}  // namespace VOVERAD019
