/*
 * These functions read the plane of a face, find the step that shifts two planes by given
 * distances, and work out where a face's plane will be after an update.
 */
#include "sheetmetal/OutwardPlane.h"

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "update/solved/EntityChangesForUpdate.h"

namespace VOVERAD019 {

OutwardPlane ReadOutwardPlane(int face) {
  OutwardPlane plane;
  BXUtils().FaceGetPlaneData(face, plane.normal, &plane.position);
  return plane;
}

// The step is a sum of both normals whose dot product with each gives its way. With normals (1, 0,
// 0) and (0.6, 0.8, 0) and both ways 1, the cosine is 0.6 and square 0.64, so both factors are
// 0.625 and the step is (1, 0.5, 0). Parallel normals would make square zero.
std::optional<Vec> FindStepWithPlanes(const Dir& first, double firstWay, const Dir& second, double secondWay) {
  if (AreDirsParallel(first, second)) return std::nullopt;
  const double cosine = DotProduct(first, second), square = 1 - cosine * cosine;
  return (firstWay - cosine * secondWay) / square * first + (secondWay - cosine * firstWay) / square * second;
}

OutwardPlane TransformPlanarFace(int face, const QORBody& body, const EntityChangesForUpdate& changes) {
  const OutwardPlane plane = ReadOutwardPlane(face);
  GeometryChangeForUpdate change;
  if (!changes.EntityHasAChange(body, face, &change)) return plane;
  const auto& replacement = change.GetReplacement();
  // A recorded replacement plane wins over the transform. A replacement of another kind is passed
  // over, and the old plane is moved.
  if (replacement && replacement->kind == GeometryChangeForUpdate::Replacement::Kind::Plane) {
    return {replacement->position, replacement->normal};
  }
  const Xform move(change.GetTransform());
  return {move * plane.position, move * plane.normal};
}

}  // namespace VOVERAD019
