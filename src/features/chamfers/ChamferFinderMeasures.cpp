/*
 * Measures a chamfer from its face and its two unders: the two sizes, the angle between the
 * unders, and the sharp corner with the directions from it to both sides. ChamferGetOffsets picks
 * one of four ways to measure, by the edges shared with the unders, the requested type and the
 * surface of the face. Both edge offsets and corner directions start from the curve in which the
 * unders would intersect. Normals and middles are kept in maps of the finder, as the same faces
 * are asked for again and again while pairs of unders are compared.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/chamfers/ChamferFinder.h"
#include "features/chamfers/UndersIntersectionCurve.h"
#include "geometry/GeometryUtils.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

using Sizes = std::optional<std::pair<double, double>>;

// Distances along the unders, from the edge that is gone to those of the chamfer: at their middles, as lines that are
// not quite parallel come to each other far away.
Sizes GetEdgeOffsets(BXUtils& kernel, int face, std::pair<int, int> unders, std::pair<int, int> edges) {
  const UndersIntersectionCurve corner(kernel, face, unders);
  Vec first, second;
  double toFirst = 0, toSecond = 0;
  if (!corner || !kernel.EdgeGetMidPosition(edges.first, first) || !kernel.EdgeGetMidPosition(edges.second, second) ||
      !kernel.GeometryGetDistanceToVector(corner.GetTag(), first, toFirst) ||
      !kernel.GeometryGetDistanceToVector(corner.GetTag(), second, toSecond)) {
    return {};
  }
  return std::pair(toFirst, toSecond);
}

// How far the unders would have to be offset to meet in the chamfer. Planes upright on them, through the edges of the
// chamfer, meet in the line where the offset unders do.
Sizes GetFaceOffsetsOfPlane(BXUtils& kernel, std::pair<int, int> unders, std::pair<int, int> edges) {
  struct Side {
    Vec point;
    Dir along, upright;
    double length = 0;
    // As far as the edge goes.
    bool RunsAlong(const Dir& line) const {
      return AreDirsParallelWithinTolerance(along, line, BXUtils::AngularToleranceForDistance(length));
    }
  };
  const auto sideAt = [&](int under, int edge) -> std::optional<Side> {
    Side side;
    Dir normal;
    if (!kernel.EdgeEvaluateAtMidParameter(edge, side.along, &side.point) ||
        !kernel.FaceEvaluateAtPosition(under, side.point, &normal)) {
      return {};
    }
    kernel.LinearEdgeGetLength(edge, side.length);
    // Lies in the under and is perpendicular to the edge, so it is the normal of the plane that
    // contains the edge and stands upright on the under.
    side.upright = Dir(CrossProduct(normal, side.along));
    return side;
  };
  const std::optional<Side> first = sideAt(unders.first, edges.first), second = sideAt(unders.second, edges.second);
  Vec point;
  Dir direction;
  // The line of intersection must run along both edges. Otherwise the distance to it would change
  // along the chamfer, and no single size would describe it.
  if (!first || !second ||
      !IntersectPlanes(first->point, first->upright, second->point, second->upright, &point, &direction) ||
      !first->RunsAlong(direction) || !second->RunsAlong(direction)) {
    return {};
  }
  return std::pair(DistancePointToLine(first->point, point, direction),
                   DistancePointToLine(second->point, point, direction));
}

// What the edge on one under is away from the corner, the other under is offset by.
Sizes GetFaceOffsetsOfCone(BXUtils& kernel, int face, std::pair<int, int> unders, std::pair<int, int> edges) {
  const Sizes alongUnders = GetEdgeOffsets(kernel, face, unders, edges);
  // Edge distances of 2 and 3 become face offsets of 3 and 2.
  return alongUnders ? Sizes(std::pair(alongUnders->second, alongUnders->first)) : std::nullopt;
}

// A cone that only touches an under at its tip is as wide there as its radius.
Sizes GetOffsetsOfCornerCone(BXUtils& kernel, int face, std::pair<int, int> unders, bool missesFirstOnly) {
  GeometryDefinition cone;
  if (kernel.EntityGetGeometryDefinition(face, cone) != EntityClass::Cone ||
      !kernel.FacesGetCommonVertex(face, unders.first) || !kernel.FacesGetCommonVertex(face, unders.second)) {
    return {};
  }
  // A radius of 2 and a half angle whose tangent is 0.5 give a height of 4. The under without a
  // common edge gets the radius, the other one the height.
  const double height = cone.radius / std::tan(cone.halfAngle);
  return missesFirstOnly ? std::pair(cone.radius, height) : std::pair(height, cone.radius);
}

}  // namespace

bool ChamferFinder::ChamferGetOffsets(ChamferDataUnit& chamfer) {
  const int face = chamfer.chamferEntity;
  const Tags flat = chamfer.GetFlatUnders();
  // The chamfer may have been found earlier, so its tags are checked before anything is measured
  // on them.
  if (flat.size() != 2 || !kernel_.EntityIsValid(face) || !kernel_.EntityIsValid(flat[0]) ||
      !kernel_.EntityIsValid(flat[1])) {
    return false;
  }
  const TagPair unders(flat[0], flat[1]);
  const TagPair edges(GetCommonEdge(face, unders.first), GetCommonEdge(face, unders.second));
  const EntityClass entityClass = kernel_.EntityGetGeometryClass(face);
  Sizes sizes;
  // A missing edge decides before the requested type does: corner cones are measured in one way
  // for all types. In this branch a second edge implies that it is the first that is missing.
  if (!edges.first || !edges.second) {
    sizes = GetOffsetsOfCornerCone(kernel_, face, unders, edges.second != 0);
  } else if (chamfer.chamferType == QOR::ChamferTypeEdgeOffset) {
    sizes = GetEdgeOffsets(kernel_, face, unders, edges);
  } else if (chamfer.chamferType == QOR::ChamferTypeFaceOffset && entityClass == EntityClass::Plane) {
    sizes = GetFaceOffsetsOfPlane(kernel_, unders, edges);
  } else if (chamfer.chamferType == QOR::ChamferTypeFaceOffset && entityClass == EntityClass::Cone) {
    sizes = GetFaceOffsetsOfCone(kernel_, face, unders, edges);
  }
  // A size of zero counts as none. The parameters are written only after this check, so a failed
  // call leaves the chamfer as it was.
  if (!sizes || IsZeroLinear(sizes->first) || IsZeroLinear(sizes->second)) return false;
  chamfer.params = {sizes->first, sizes->second};
  return true;
}

double ChamferFinder::ChamferGetAngleBetweenFaces(int face, TagPair unders, bool* arePerpendicular) {
  // The second call may add to the map while the first reference is held. That works because a
  // std::map does not move its entries when others are inserted.
  const Dir &first = GetNormalBeside(face, unders.first), &second = GetNormalBeside(face, unders.second);
  if (arePerpendicular) *arePerpendicular = AreDirsPerpendicular(first, second);
  // The normals of two faces of a box are 90 degrees apart, which gives 90 degrees. Normals 60
  // degrees apart give 120, and equal normals give 180, a flat continuation.
  return std::numbers::pi - AngleBetweenUnitDirs(first, second);
}

const Dir& ChamferFinder::GetNormalBeside(int face, int under) {
  const auto [known, isNew] = normalsBeside_.try_emplace({face, under});
  if (!isNew) return known->second;
  // The middle is computed once for each face and shared by all unders that are tried with it.
  const auto [middle, isNewMiddle] = middles_.try_emplace(face);
  Dir ownNormal;
  if (isNewMiddle) kernel_.FaceGetMidPointAndNormal(face, middle->second, ownNormal);
  Vec nearest;
  kernel_.FaceGetClosestPosition(under, middle->second, &nearest);
  kernel_.FaceEvaluateAtPosition(under, nearest, &known->second);
  return known->second;
}

std::optional<ChamferFinder::Corner> ChamferFinder::ChamferGetCornerDirections(int face, TagPair unders) {
  const UndersIntersectionCurve meeting(kernel_, face, unders);
  if (!meeting) return {};
  Corner corner;
  double distance = 0;
  Vec onFirst;
  const int firstEdge = GetCommonEdge(face, unders.first);
  // A corner cone may have no edge on the first under. The vertex of its straight edges, its tip,
  // takes the place of the edge's middle then.
  if (!(firstEdge ? kernel_.EdgeGetMidPosition(firstEdge, onFirst) : GetVertexOfLinearEdges(face, onFirst)) ||
      !kernel_.GeometryGetDistanceToVector(meeting.GetTag(), onFirst, distance, nullptr, false, &corner.point)) {
    return {};
  }
  // When the edge lies on the corner itself there is no direction to give, and the default one
  // stays.
  if (!IsZeroLinear(distance)) corner.toFirstUnder = Dir(onFirst - corner.point);

  Vec onSecond;
  const int secondEdge = GetCommonEdge(face, unders.second);
  // Measured from the corner point already found, not from the middle of the second edge, so that
  // both directions start at the same point.
  const bool isFound = secondEdge ? kernel_.GeometryGetDistanceToVector(kernel_.EdgeGetCurve(secondEdge), corner.point,
                                                                        distance, nullptr, false, &onSecond)
                                  : GetVertexOfLinearEdges(face, onSecond);
  if (isFound && !(onSecond - corner.point).IsZero()) corner.toSecondUnder = Dir(onSecond - corner.point);
  return corner;
}

// Where the two straight edges of a corner cone meet.
bool ChamferFinder::GetVertexOfLinearEdges(int face, Vec& position) {
  Tags lines = kernel_.FaceGetEdges(face);
  std::erase_if(lines, [this](int edge) { return !kernel_.EntityIsLinear(edge); });
  if (lines.empty()) return false;
  const std::vector<Vec> last = kernel_.EdgeGetVertexPositions(lines.back());
  for (const Vec& end : kernel_.EdgeGetVertexPositions(lines.front())) {
    if (std::ranges::none_of(last, [&](const Vec& other) { return (end - other).IsZero(); })) continue;
    position = end;
    return true;
  }
  return false;
}

}  // namespace VOVERAD019
