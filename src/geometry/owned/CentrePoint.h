#pragma once

#include "geometry/owned/OwnedGeometry.h"

namespace VOVERAD019 {

// The centre of a circle.
class CentrePoint : public OwnedGeometry {
 public:
  ~CentrePoint() override = default;

 protected:
  using OwnedGeometry::OwnedGeometry;
};

}  // namespace VOVERAD019
