#include "sheetmetal/OutwardPlane.h"

#include "adaptors/kernel/BXUtils.h"
#include "update/EntityChangesForUpdate.h"

namespace VOVERAD019 {

OutwardPlane ReadOutwardPlane(int face) {
  OutwardPlane plane;
  BXUtils().FaceGetPlaneData(face, plane.normal, &plane.position);
  return plane;
}

OutwardPlane TransformPlanarFace(int face, const QORBody& body, const EntityChangesForUpdate& changes) {
  const OutwardPlane plane = ReadOutwardPlane(face);
  GeometryChangeForUpdate change;
  if (!changes.EntityHasAChange(body, face, &change)) return plane;
  const auto& replacement = change.GetReplacement();
  if (replacement && replacement->kind == GeometryChangeForUpdate::Replacement::Kind::Plane) {
    return {replacement->position, replacement->normal};
  }
  const Xform move(change.GetTransform());
  return {move * plane.position, move * plane.normal};
}

}  // namespace VOVERAD019
