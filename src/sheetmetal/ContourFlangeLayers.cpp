// Which layer of a plate of a contour flange is the near one, as corners and changes of thickness see it.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/OutwardPlane.h"

namespace VOVERAD019 {
namespace {

Dir OutwardNormal(int face) { return ReadOutwardPlane(face).normal; }

// The edge at which a bend begins on a face, as the face sees it.
std::optional<Dir> FindEdgeDirection(int face, int bend) {
  BXUtils kernel;
  // A bend of 0 means that there is none, and leads to no direction.
  const std::vector<int> edges = bend ? kernel.FacesGetCommonEdges(face, bend) : std::vector<int>();
  Dir direction;
  if (edges.empty() || !kernel.EdgeGetDirectionOnFace(edges.front(), face, direction)) return std::nullopt;
  return direction;
}

}  // namespace

// On a single base this is the direction of the edge at which the column's bend begins. With
// several bases it is the outward normal of a face of the base plate that adjoins the inner bend
// face, and without an inner face there is none.
std::optional<Dir> ContourFlange::FindColumnDirection(int column) const {
  const int basePlate = GetColumnBasePlate(column), face = GetBaseFaceForColumn(column);
  int inner = 0, outer = 0;
  std::vector<int> edges;
  KYMUtils::FindBendFacesOfPlates(GetVersion(), basePlate, GetPlate(column, 0), inner, outer, edges);
  if (IsSingleBasePlateContourFlange()) {
    const auto direction = FindEdgeDirection(face, inner);
    // The outer face of the bend serves when the inner one shares no edge with the base face.
    return direction ? direction : FindEdgeDirection(face, outer);
  }
  if (!inner) return std::nullopt;
  for (const int neighbour : BXUtils().FaceGetAdjacentFaceSet(inner)) {
    if (BaseOf(GetInteraction())->Model()->FaceGetPlate(neighbour) == basePlate) return OutwardNormal(neighbour);
  }
  return std::nullopt;
}

// With the first face of the other side, in this order when the face is the near one.
std::pair<int, int> ContourFlange::WithOtherSide(int face, bool isNear) const {
  std::vector<int> sides[2];
  KYMUtils::AskPlateLayerFacesBySide(GetVersion(), BaseOf(GetInteraction())->Model()->FaceGetPlate(face), &sides[0],
                                     &sides[1]);
  // If the face is among the first side, the other side is the second, otherwise the first.
  const std::vector<int>& across = sides[std::ranges::count(sides[0], face) ? 1 : 0];
  const int other = across.empty() ? 0 : across.front();
  // With face 7 and 9 across from it, a near face gives {7, 9} and a far one {9, 7}. The place of
  // the other is 0 if that side has no faces.
  return isNear ? std::pair(face, other) : std::pair(other, face);
}

std::pair<int, int> ContourFlange::DeterminePlateLayerForCornerGapMeasurement(int column, int row, const Dir& direction,
                                                                              const Xform& baseMove,
                                                                              const Xform& rowMove) const {
  const int face = GetColumnReferences(column)[row]->GetEntityTag();
  const double sense = DotProduct(rowMove * OutwardNormal(face), baseMove * direction);
  // A face that stands square to the direction decides nothing. As long as nothing moves it then
  // counts as the near one, but after a move it needs a positive sense.
  const bool isUndecided = baseMove.IsIdentity() && rowMove.IsIdentity() && IsZeroAngular(sense);
  return WithOtherSide(face, isUndecided || sense > 0);
}

std::pair<int, int> ContourFlange::DeterminePlateLayerForClosedCornerGapMeasurement(int column, int row,
                                                                                    const Dir& direction,
                                                                                    const Xform& rowMove) const {
  const auto edge = FindBaseLine(column);
  // Without a base line both faces are 0.
  if (!edge) return {};
  const Dir base = OutwardNormal(GetBaseFaceForColumn(column));
  const bool runsAlong = DotProduct(edge->direction, direction) > 0;
  // Swapping the factors makes up for a base line that runs the other way, so the result depends
  // on the given direction and not on the sense of the line.
  const Dir across = runsAlong ? GetNormalDir(edge->direction, base) : GetNormalDir(base, edge->direction);
  const int face = GetColumnReferences(column)[row]->GetEntityTag();
  const Dir normal = OutwardNormal(face);
  // A plate parallel to the base is square to this direction and would be decided by rounding, so
  // its referenced face is taken as near.
  if (rowMove.IsIdentity() && AreDirsParallel(normal, base)) return WithOtherSide(face, true);
  return WithOtherSide(face, DotProduct(rowMove * normal, across) < 0);
}

bool ContourFlange::ShouldSwapDominanceForEditThickness(int column, int row) const {
  const auto direction = FindColumnDirection(column);
  if (!direction) return false;
  const Xform stays;
  // Asks with identity moves, thus for the plates as they stand. A far face of 0 gives false
  // below.
  const int far = IsSingleBasePlateContourFlange()
                      ? DeterminePlateLayerForClosedCornerGapMeasurement(column, row, *direction, stays).second
                      : DeterminePlateLayerForCornerGapMeasurement(column, row, *direction, stays, stays).second;
  return far && KYMUtils::IsFaceOnFirstLayer(GetVersion(), far, GetPlate(column, row));
}

}  // namespace VOVERAD019
