// The plates beside a corner: their layers, the bends below them, and the plane that parts them.

#include <algorithm>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/OutwardPlane.h"

namespace VOVERAD019 {

// Takes half the angle between two normals. The tolerance is taken off, so a right angle, whose
// half is 45 degrees, does not count as below.
bool IsAngleBelowQuarterPi(double angle) { return angle < std::numbers::pi / 4 - AngularTolerance; }

bool FaceNormalsWithinRightAngle(int face, int otherFace, double* halfAngle) {
  // Reads the faces as they stand in the body, without pending changes. Normals 60 degrees apart
  // give 30 and true; 90 apart give 45 and false. The half angle is handed out in both cases.
  const double half = AngleBetweenDirs(ReadOutwardPlane(face).normal, ReadOutwardPlane(otherFace).normal) / 2;
  if (halfAngle) *halfAngle = half;
  return IsAngleBelowQuarterPi(half);
}

Corner::LevelLayers Corner::DetermineNearFarSideFacesForGeneralCornerLevel(
    const Sides<int>& plates, const Dir& normal, const Sides<Dir>& axes, const EntityChangesForUpdate& changes) const {
  const QORBody body = GetBody();
  LevelLayers layers;
  Sides<Dir> normals;  // of the first layers
  for (int side = 0; side < 2; ++side) {
    std::vector<int> first, second;
    KYMUtils::AskPlateLayerFacesBySide(GetVersion(), plates[side], &first, &second);
    // The empty result has no face tags, which `SideLayerFacesAgreeWithNearFaces` turns down.
    if (first.empty() || second.empty()) return {};
    layers.faces[side] = {first.front(), second.front()};
    normals[side] = TransformPlanarFace(first.front(), body, changes).normal;
    layers.isParallel[side] = AreDirsParallel(normals[side], normal);
  }
  // Keeps each pair as near layer, then far layer. The normal is negated together with the swap,
  // because the second loop compares the normals of near layers.
  const auto turnIf = [&](int side, bool isFar) {
    if (!isFar) return;
    std::swap(layers.faces[side].first, layers.faces[side].second);
    normals[side] = -normals[side];
  };
  const bool areBothParallel = layers.isParallel[0] && layers.isParallel[1];
  for (int side = 0; side < 2; ++side) {
    if (layers.isParallel[side] && !areBothParallel) continue;
    // The near layer looks against this direction. If both plates lie across a normal of (0, 0, 1)
    // and a first layer looks the same way, the product is 1 and the pair is swapped.
    const Dir away = areBothParallel ? normal : GetNormalDir(axes[side], normal);
    turnIf(side, DotProduct(away, normals[side]) > 0);
  }
  // A plate that lies across the normal has its near layer on the side of the other one's.
  for (int side = 0; side < 2 && !areBothParallel; ++side) {
    // Needs the other side's normal as the loop above has settled it, so the two loops cannot be
    // merged.
    if (layers.isParallel[side]) turnIf(side, DotProduct(normals[1 - side], normals[side]) < 0);
  }
  return layers;
}

bool Corner::SideLayerFacesAgreeWithNearFaces(const Sides<int>& plates, const Sides<int>& faces,
                                              const LevelLayers& layers) const {
  const auto isNear = [&](int side) {
    const auto isOnFirst = [&](int face) { return KYMUtils::IsFaceOnFirstLayer(GetVersion(), face, plates[side]); };
    return isOnFirst(faces[side]) == isOnFirst(layers.faces[side].first);
  };
  // Both faces near or both far will do; one of each means that the sides do not run on the same
  // side of the corner.
  return layers.faces[0].first && layers.faces[1].first && isNear(0) == isNear(1);
}

std::optional<OutwardPlane> Corner::ComputeBasePlateSymmetryPlane(const EntityChangesForUpdate& changes) const {
  const auto& [first, second] = state_.bases;
  if (!first || !second || BasePlatesAreSame()) return std::nullopt;
  const QORBody body = GetBody();
  const auto normalBetween = [](const OutwardPlane& a, const OutwardPlane& b) { return Dir(a.normal - b.normal); };
  const OutwardPlane a = ReadOutwardPlane(first->GetEntityTag()), b = ReadOutwardPlane(second->GetEntityTag());
  const OutwardPlane nextA = TransformPlanarFace(first->GetEntityTag(), body, changes);
  const OutwardPlane nextB = TransformPlanarFace(second->GetEntityTag(), body, changes);
  Vec line, inside;
  OutwardPlane between;
  if (!IntersectPlanes(a.position, a.normal, b.position, b.normal, &line) ||
      !IntersectPlanes(nextA.position, nextA.normal, nextB.position, nextB.normal, &between.position)) {
    return std::nullopt;
  }
  BXUtils().FaceFindInteriorVector(first->GetEntityTag(), inside);
  // An interior point can only be read from the body as it is, so the direction is settled on the
  // old planes and then carried over to the new ones. With normals (0, 0, 1) and (1, 0, 0), the
  // line at the origin and `inside` at (-5, 0, 0), the difference (-1, 0, 1) gives a negative
  // product; the order is reversed, and the result points away from the first plate.
  const bool isFromFirst = DotProduct(line - inside, normalBetween(a, b)) > 0;
  between.normal = isFromFirst ? normalBetween(nextA, nextB) : normalBetween(nextB, nextA);
  return between;
}

std::optional<Corner::BendFaces> Corner::FindMatchingBendFaces(const Sides<int>& below, const Sides<int>& above) const {
  BXUtils kernel;
  BendFaces bends;
  Sides<GeometryDefinition> inner;
  for (int side = 0; side < 2; ++side) {
    std::vector<int> edges;
    KYMUtils::FindBendFacesOfPlates(GetVersion(), below[side], above[side], bends.inner[side], bends.outer[side],
                                    edges);
    if (!bends.inner[side] || !bends.outer[side]) return std::nullopt;
    GeometryDefinition outer;
    kernel.EntityGetGeometryDefinition(bends.inner[side], inner[side]);
    kernel.EntityGetGeometryDefinition(bends.outer[side], outer);
    // Inner and outer face must share one axis, since callers take the axis of the inner face for
    // the whole bend.
    if (!AreLinesCoincident(inner[side].position, inner[side].axis, outer.position, outer.axis)) return std::nullopt;
  }
  const auto& [a, b] = inner;
  // The axes of the two sides have to lie in one plane and the inner radii have to match, or the
  // sides do not count as one level.
  const bool match = AreLinesCoplanar(a.position, a.axis, b.position, b.axis) && IsEqualLinear(a.radius, b.radius);
  return match ? std::optional(bends) : std::nullopt;
}

std::optional<Corner::FacesBesideBends> Corner::FindLayerFacesAdjacentToBends(const Sides<int>& plates,
                                                                              const Sides<int>& bends) const {
  Interaction& interaction = *GetInteraction();
  FacesBesideBends found;
  for (int side = 0; side < 2; ++side) {
    for (const int face : BXUtils().FaceGetAdjacentFaceSet(bends[side])) {
      if (!BaseOf(interaction).Model()->FaceIsLayerFace(face)) continue;
      // Compared with the plates of both sides; a layer face on neither of them counts as below.
      const bool isAbove = std::ranges::count(plates, BaseOf(interaction).Model()->FaceGetPlate(face)) > 0;
      int& place = isAbove ? found.above[side] : found.below[side];
      // The first face found keeps its place, so further neighbours do not replace it.
      if (!place) place = face;
    }
    if (!found.above[side] || !found.below[side]) return std::nullopt;
  }
  return found;
}

}  // namespace VOVERAD019
