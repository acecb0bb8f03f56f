#include "adaptors/kernel/TangentFaces.h"

#include <algorithm>
#include <limits>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {
namespace {

constexpr double kFlat = std::numeric_limits<double>::max();

// The radius by which a face turns at an edge.
double RadiusAtEdge(BXUtils& kernel, KernelTag face, KernelTag edge) {
  GeometryDefinition geometry;
  Vec onEdge;
  switch (kernel.EntityGetGeometryDefinition(face, geometry)) {
    case EntityClass::Cylinder:
    case EntityClass::Sphere:
      return geometry.radius;
    case EntityClass::Torus:
      return geometry.minorRadius;
    case EntityClass::Cone:
      return kernel.EdgeGetMidPosition(edge, onEdge) ? DistancePointToLine(onEdge, geometry.position, geometry.axis)
                                                     : kFlat;
    default:
      return kFlat;
  }
}

}  // namespace

bool IsTangentEdge(BXUtils& kernel, KernelTag edge) {
  const KernelTags faces = kernel.EdgeGetFaces(edge);
  if (faces.size() != 2 || (!kernel.EntityIsLinear(edge) && !kernel.EntityIsCircular(edge))) return false;
  const double radius = std::min(RadiusAtEdge(kernel, faces[0], edge), RadiusAtEdge(kernel, faces[1], edge));
  return kernel.EdgeIsSmooth(edge, BXUtils::AngularToleranceForDistance(radius));
}

bool AreFacesTangentAtEdge(BXUtils& kernel, KernelTag first, KernelTag second) {
  return std::ranges::any_of(kernel.FacesGetCommonEdges(first, second),
                             [&](KernelTag edge) { return IsTangentEdge(kernel, edge); });
}

bool TurnsByMoreThanQuarter(BXUtils& kernel, KernelTag face) {
  std::vector<Dir> normals;
  for (const KernelTag side : kernel.FaceGetSmoothlyAdjacentFaces(face, true)) {
    Vec place;
    Dir normal;
    const bool isKnown = kernel.EdgeGetMidPosition(kernel.FacesGetCommonEdge(face, side), place) &&
                         kernel.EntityEvaluateNormalAtPosition(face, place, normal);
    if (isKnown) normals.push_back(normal);
  }
  return normals.size() > 1 && !AreDirsPerpendicular(normals[0], normals[1]) && DotProduct(normals[0], normals[1]) < 0;
}

}  // namespace VOVERAD019
