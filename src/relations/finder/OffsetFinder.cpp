#include "relations/finder/OffsetFinder.h"

#include "relations/GeometricFindOptions.h"

namespace VOVERAD019 {

GeometricFinder::OffsetFinder::OffsetFinder(GeometricFinder& finder) : finder_(finder) {}
GeometricFinder::OffsetFinder::~OffsetFinder() = default;

void GeometricFinder::OffsetFinder::Initialise(const GeometricFindOptions& options) {
  minimumOffsetSizeRatio_ = options.GetMinimumOffsetSizeRatio();
  Clear();
}

void GeometricFinder::OffsetFinder::Clear() {}

}  // namespace VOVERAD019
