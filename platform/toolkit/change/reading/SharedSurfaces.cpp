/*
 * Puts a net's planes in a grid and its other faces in a list, from which a lookup then draws
 * candidates.
 */
#include "toolkit/change/reading/SharedSurfaces.h"

#include "kernel/geometry/Surface.h"

namespace toolkit {

using namespace kernel;

namespace {

// Large beside the precision of any plane.
Box PlaceOf(const Plane& plane) { return Box::Around(Dot(plane.frame.origin, plane.frame.z) * plane.frame.z, 1e-3); }

}  // namespace

// Only a reference is kept, so the net must outlive this.
SharedSurfaces::SharedSurfaces(const Net& net) : net_(net) {
  for (int face = 0; face < std::ssize(net.faces); ++face)
    if (const auto* plane = As<Plane>(net.faces[face].surface))
      planes_.Put(face, PlaceOf(*plane));
    else
      others_.push_back(face);
}

std::vector<int> SharedSurfaces::OnThatOf(int face) const {
  const auto* plane = As<Plane>(net_.faces[face].surface);
  // Planes that look opposite ways meet too: 5 along z and -5 along -z give one place.
  return plane ? planes_.Meeting(PlaceOf(*plane)) : others_;
}

}  // namespace toolkit
