#pragma once

#include "geometry/owned/OwnedGeometry.h"

namespace VOVERAD019 {

// A point on a curve.
class CoincidentPoint : public OwnedGeometry {
 public:
  ~CoincidentPoint() override = default;

 protected:
  using OwnedGeometry::OwnedGeometry;
};

}  // namespace VOVERAD019
