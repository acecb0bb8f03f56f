/*
 * Checks whether a face's geometry, moved by a transform, falls on that of its copy, and finds
 * what corresponds at the copy to something at the face. Edges are compared by a point, other
 * entities by moved geometry.
 */
#include "modelling/RepeatedFace.h"

#include <algorithm>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {
namespace {

int FindOnMovedGeometry(BXUtils& kernel, int entity, const Xform& way, const std::vector<int>& candidates) {
  int moved = 0;
  if (!kernel.EntityTransformCopy(kernel.EntityGetGeometry(entity), way, moved)) return 0;
  const auto found = std::ranges::find_if(candidates, [&](int candidate) {
    return kernel.GeometryIsCoincident(moved, kernel.EntityGetGeometry(candidate));
  });
  // The moved geometry is a helper and is deleted whether or not something matched.
  kernel.EntityDelete(moved);
  return found == candidates.end() ? 0 : *found;
}

}  // namespace

// Planes and cylinders, which most are, need no copy in the kernel.
bool RepeatedFace::IsInPlace(BXUtils& kernel) const {
  GeometryDefinition from, to;
  const EntityClass kind = kernel.EntityGetGeometryDefinition(face, from);
  // Different kinds cannot coincide, and the comparisons below need both definitions to be of one
  // kind.
  if (kernel.EntityGetGeometryDefinition(copy, to) != kind) return false;
  const Vec position = way * from.position;
  const Dir axis = way * from.axis;
  if (kind == EntityClass::Plane) return ArePlanesCoincident(position, axis, to.position, to.axis);
  if (kind == EntityClass::Cylinder) {
    return AreCylindersCoincident(position, axis, from.radius, to.position, to.axis, to.radius);
  }
  return FindOnMovedGeometry(kernel, face, way, {copy}) != 0;
}

int RepeatedFace::FindAtCopy(BXUtils& kernel, int entity) const {
  if (kernel.EntityIsEdge(entity)) {
    Vec middle;
    if (!kernel.EdgeGetMidPosition(entity, middle)) return 0;
    const std::vector<int> edges = kernel.FaceGetEdges(copy);
    // The moved middle of the edge must lie on an edge of the copy; an edge without a middle
    // position gives 0.
    const auto found = std::ranges::find_if(
        edges, [&](int edge) { return kernel.EdgeContainsPosition(edge, way * middle, nullptr, false); });
    return found == edges.end() ? 0 : *found;
  }
  // The entity itself comes first, as it may be its own counterpart: a mirror at x = 0 leaves the
  // plane z = 0 where it is.
  std::vector<int> candidates = {entity};
  if (kernel.EntityIsFace(entity)) {
    const std::vector<int> neighbours = kernel.FaceGetAdjacentFacesSorted(copy);
    candidates.insert(candidates.end(), neighbours.begin(), neighbours.end());
  }
  return FindOnMovedGeometry(kernel, entity, way, candidates);
}

}  // namespace VOVERAD019
