#pragma once

#include "relations/finder/GeometricFinder.h"

namespace VOVERAD019 {

// Finds the neighbours that are tangent to an entity where they meet it, and remembers them.
class GeometricFinder::TangentAtEdgeFinder {
 public:
  explicit TangentAtEdgeFinder(GeometricFinder& finder) : finder_(finder) {}

  void Clear();

 private:
  GeometricFinder& finder_;
};

}  // namespace VOVERAD019
