#pragma once

#include <vector>

#include "kernel/net.h"
#include "kernel/topology/BoxGrid.h"

namespace toolkit {

// Which faces of a net may lie on the surface of another one, so that not all have to be compared. Planes are sorted by
// where they come nearest to the origin.
class SharedSurfaces {
 public:
  explicit SharedSurfaces(const kernel::Net& net);
  std::vector<int> OnThatOf(int face) const;  // ascending, with the face itself

 private:
  const kernel::Net& net_;
  kernel::BoxGrid planes_{1};
  std::vector<int> others_;
};

}  // namespace toolkit
