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

GeometryDefinition AxisOf(BXUtils& kernel, KernelTag round) {
  GeometryDefinition geometry;
  kernel.EntityGetGeometryDefinition(round, geometry);
  return geometry;
}

bool AreAxesParallel(BXUtils& kernel, KernelTag one, KernelTag other) {
  return AreDirsParallel(AxisOf(kernel, one).axis, AxisOf(kernel, other).axis);
}

bool AreOnOneAxis(BXUtils& kernel, KernelTag one, KernelTag other) {
  const GeometryDefinition a = AxisOf(kernel, one), b = AxisOf(kernel, other);
  return AreLinesCoincident(a.position, a.axis, b.position, b.axis);
}

template <class Is>
KernelTags FindSmoothNeighbours(BXUtils& kernel, KernelTag face, const Is& is) {
  KernelTags faces = kernel.FaceGetSmoothlyAdjacentFaces(face, true);
  std::erase_if(faces, [&](KernelTag neighbour) { return !is(neighbour); });
  return faces;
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

bool EnclosesBore(BXUtils& kernel, KernelTag round) {
  const auto isFlat = [&](KernelTag face) { return kernel.FaceIsPlanar(face); };
  const auto isBore = [&](KernelTag face) {
    return face != round && kernel.FaceIsCylindrical(face) && AreOnOneAxis(kernel, round, face) &&
           std::ranges::none_of(kernel.FaceGetSmoothlyAdjacentFaces(face, true), isFlat);
  };
  return std::ranges::any_of(kernel.FaceGetAdjacentFaces(round), [&](KernelTag end) {
    return isFlat(end) && std::ranges::any_of(kernel.FaceGetAdjacentFaces(end), isBore);
  });
}

KernelTags FindEyesOfCrank(BXUtils& kernel, KernelTag face) {
  KernelTags eyes = {face};
  bool isSquare = true;
  for (std::size_t i = 0; i < eyes.size(); ++i) {
    const KernelTag eye = eyes[i];
    const KernelTags sides =
        FindSmoothNeighbours(kernel, eye, [&](KernelTag side) { return kernel.FaceIsPlanar(side); });
    if (!kernel.FaceIsCylindrical(eye) || sides.size() != 2 || !EnclosesBore(kernel, eye)) return {};
    isSquare &= AreDirsPerpendicular(kernel.FaceGetPlaneNormal(sides[0]), kernel.FaceGetPlaneNormal(sides[1]));
    for (const KernelTag side : sides) {
      const KernelTags ends = FindSmoothNeighbours(kernel, side, [&](KernelTag end) {
        return kernel.FaceIsCylindrical(end) && AreAxesParallel(kernel, eye, end);
      });
      if (ends.size() != 2) return {};
      for (const KernelTag end : ends)
        if (!std::ranges::count(eyes, end)) eyes.push_back(end);
    }
  }
  return isSquare ? KernelTags() : eyes;
}

}  // namespace VOVERAD019
