/*
 * Works out where the thickness faces on the two sides of a corner end, and records the moves that
 * take them there. An upright end plane for each side is computed from the layers and the plane
 * between them, the distance at which present ends stood aside may then be added, and the result
 * goes into a change set that the caller shares with other steps. Two separate queries find the
 * faces beside a plate's corners and the step by which a bend's end meets a slanted one.
 */
#include "sheetmetal/CornerEnds.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "update/solved/EntityChangesForUpdate.h"

namespace VOVERAD019 {
namespace {

bool IsSamePlane(const OutwardPlane& a, const OutwardPlane& b) {
  return ArePlanesCoincident(a.position, a.normal, b.position, b.normal);
}

}  // namespace

std::optional<CornerThicknessFacePlanes> ComputeCornerThicknessFacePlanes(const CornerFaces& faces,
                                                                          const std::array<OutwardPlane, 2>& layers,
                                                                          const OutwardPlane& between, double gap,
                                                                          CornerGap measure) {
  // The sides look at each other.
  const bool isFromFirst = DotProduct(ReadOutwardPlane(faces[0].front()).normal, between.normal) > 0;
  CornerThicknessFacePlanes ends;
  for (int side = 0; side < 2; ++side) {
    const auto& [position, normal] = layers[side];
    // Points from this side to the other one, hence the opposite signs; what remains of it within
    // the layer is the way the end looks.
    const Dir across = isFromFirst == (side == 0) ? between.normal : -between.normal;
    const Vec along = across - DotProduct(across, normal) * normal;
    if (IsZeroLengthVec(along) ||
        !IntersectPlanes(position, normal, between.position, between.normal, &ends.lines[side])) {
      return std::nullopt;
    }
    const Dir outward(along);
    // A gap measured from the plane is longer along a slanting layer: with `outward` at 45 degrees
    // to `across`, a gap of 1 becomes 1 / 0.707 = 1.414.
    const double distance = measure == CornerGap::FromPlane ? gap / DotProduct(outward, across) : gap;
    ends.planes[side] = {ends.lines[side] - distance * outward, outward};
  }
  return ends;
}

void KeepEndsAside(const CornerFaces& faces, const std::array<OutwardPlane, 2>& belonged,
                   std::array<OutwardPlane, 2>& planes) {
  for (int side = 0; side < 2; ++side) {
    const OutwardPlane end = ReadOutwardPlane(faces[side].front());
    if (IsSamePlane(end, belonged[side]) || !AreDirsParallel(end.normal, belonged[side].normal)) continue;
    // Signed along the old outward direction: an end at 12 that belonged at 10 gives 2, so a new
    // plane at 15 moves on to 17. Tilted ends were skipped above, as they have no single distance.
    const double aside = DotProduct(end.position - belonged[side].position, belonged[side].normal);
    planes[side].position = planes[side].position + aside * planes[side].normal;
  }
}

bool ApplyCornerThicknessFacePlanes(const CornerFaces& faces, const std::array<OutwardPlane, 2>& planes,
                                    const QORBody& body, bool isOnce, std::set<int>& seen,
                                    EntityChangesForUpdate& changes) {
  for (int side = 0; side < 2; ++side) {
    if (IsSamePlane(ReadOutwardPlane(faces[side].front()), planes[side])) {
      seen.insert(faces[side].begin(), faces[side].end());
      continue;
    }
    for (const int face : faces[side]) {
      // Must be asked before the new change is recorded below, which would hide where the face was
      // going.
      const bool isElsewhere =
          changes.EntityHasAChange(body, face) && !IsSamePlane(TransformPlanarFace(face, body, changes), planes[side]);
      // The insertion stands first so that the face is marked as seen whatever the other two
      // conditions say.
      if (!seen.insert(face).second && isOnce && isElsewhere) return false;
      GeometryChangeForUpdate change;
      change.SetChange(GeometryChangeForUpdate::Moved);
      change.SetReplacement({.position = planes[side].position, .normal = planes[side].normal});
      changes.AddOrUpdateEntityChange(body, face, change);
    }
  }
  return true;
}

std::vector<int> FindFacesBesideCorners(Interaction& interaction, int plate) {
  BXUtils kernel;
  std::vector<int> found;
  const QOR::Version version = BaseOf(interaction).GetInterfaceVersion();
  const std::vector<int> layers = KYMUtils::AskPlateLayerFaces(version, plate);
  for (const int border : KYMUtils::AskPlateBorderFaces(version, plate)) {
    if (!interaction.IsCornerThicknessFace(border)) continue;
    for (const int face : kernel.FaceGetAdjacentFaceSet(border)) {
      const std::set<int> beside = kernel.FaceGetAdjacentFaceSet(face);
      const bool isOnPlate = std::ranges::any_of(layers, [&](int layer) { return beside.contains(layer); });
      if (isOnPlate && !std::ranges::count(layers, face) && !std::ranges::count(found, face)) found.push_back(face);
    }
  }
  return found;
}

Vec FindStepAlongBend(Interaction& interaction, int end, const std::function<Xform(const Dir&)>& motionOf,
                      const EntityChangesForUpdate* changes) {
  BXUtils kernel;
  const Dir along = ReadOutwardPlane(end).normal;
  for (const int beside : kernel.FaceGetAdjacentFaceSet(end)) {
    if (!kernel.FaceIsPlanar(beside) || !interaction.IsCornerThicknessFace(beside)) continue;
    const OutwardPlane slanted =
        changes ? TransformPlanarFace(beside, QORBody::QORBodyOfEntity(end), *changes) : ReadOutwardPlane(beside);
    // A parallel face does not cut the axis at a slant, and a perpendicular one would make the
    // divisor below zero.
    if (AreDirsParallel(along, slanted.normal) || AreDirsPerpendicular(along, slanted.normal)) continue;
    Dir edge;
    Vec middle;
    kernel.EdgeEvaluateAtMidParameter(kernel.FacesGetCommonEdge(end, beside), edge, &middle);
    const Vec start = motionOf(GetNormalDir(edge, along)) * middle;
    // Slides `start` along the axis until it lies in the slanted plane: with 2.4 left along the
    // plane's normal and a cosine of 0.8, the step is 3. The first slanted neighbour decides.
    return DotProduct(slanted.position - start, slanted.normal) / DotProduct(along, slanted.normal) * along;
  }
  return {};
}

}  // namespace VOVERAD019
