#include "relations/finder/SymmetryFinder.h"

#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"

namespace VOVERAD019 {

GeometricFinder::SymmetryFinder::SymmetryFinder(GeometricFinder& finder) : finder_(finder) {}
GeometricFinder::SymmetryFinder::~SymmetryFinder() = default;

void GeometricFinder::SymmetryFinder::Initialise(const GeometricFindOptions& options) {
  planes_.clear();
  for (const Reference* const plane : options.GetSymmetryPlanes()) {
    const RefDefPair pair = plane->GetRefDefPair();
    planes_.insert_or_assign(pair, GeometryData(pair));
  }
  Clear();
}

void GeometricFinder::SymmetryFinder::Clear() {}

}  // namespace VOVERAD019
