/*
 * Recognises a straight profile edge that cuts the corner off between two other straight edges,
 * and measures it. EdgeIsChamfer takes the neighbour at each end of the edge, extends both
 * neighbours to the corner they would share, and measures from there to the ends of the chamfer.
 * For face offsets that corner is replaced by one built from upright lines. A step that fails ends
 * the search without a chamfer.
 */
#include <array>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/chamfers/ChamferFinder.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// A straight edge beside a chamfer, seen from the vertex where the two meet.
struct Neighbour {
  int edge = 0;
  Vec meeting, farEnd;
  Dir towardsChamfer;
};

std::optional<Neighbour> FindNeighbour(BXUtils& kernel, int edge, int vertex) {
  const KernelTags edges = kernel.VertexGetOrientedEdges(vertex);
  // Exactly two different edges have to end here: at a branching vertex it would be open which of
  // the others is the neighbour.
  if (edges.size() != 2 || edges[0] == edges[1]) return {};
  Neighbour neighbour;
  neighbour.edge = edges[0] == edge ? edges[1] : edges[0];
  const KernelTags vertices = kernel.EdgeGetVertices(neighbour.edge);
  if (!kernel.EntityIsLinear(neighbour.edge) || kernel.EdgeGetZeroLengthPoint(neighbour.edge) || vertices.size() != 2) {
    return {};
  }
  neighbour.meeting = kernel.VertexGetPosition(vertex);
  neighbour.farEnd = kernel.VertexGetPosition(vertices[0] == vertex ? vertices[1] : vertices[0]);
  neighbour.towardsChamfer = Dir(neighbour.meeting - neighbour.farEnd);
  return neighbour;
}

// Where the neighbours would meet if they ran on beyond the chamfer.
std::optional<Vec> FindCorner(const std::array<Neighbour, 2>& neighbours) {
  const auto& [first, second] = neighbours;
  Vec onFirst, onSecond;
  // The corner has to lie beyond both meeting points, so that both neighbours grow to reach it. If
  // it lay on or behind one of them, nothing would have been cut off there.
  if (!AreLinesCoplanar(first.meeting, first.towardsChamfer, second.meeting, second.towardsChamfer) ||
      !GetClosestPointsOfLines(first.meeting, first.towardsChamfer, second.meeting, second.towardsChamfer, &onFirst,
                               &onSecond) ||
      !IsPositiveLinear(DotProduct(onFirst - first.meeting, first.towardsChamfer)) ||
      !IsPositiveLinear(DotProduct(onSecond - second.meeting, second.towardsChamfer))) {
    return {};
  }
  return onFirst;
}

// Offset neighbours meet where the lines upright on them do, through the ends of the chamfer.
Vec FindOffsetCorner(const std::array<Neighbour, 2>& neighbours) {
  const auto& [first, second] = neighbours;
  const Dir normal = GetNormalDir(first.towardsChamfer, second.towardsChamfer);
  Vec corner;
  GetClosestPointsOfLines(first.meeting, GetNormalDir(first.towardsChamfer, normal), second.meeting,
                          GetNormalDir(second.towardsChamfer, normal), &corner, nullptr);
  return corner;
}

}  // namespace

std::optional<ChamferDataUnit> ChamferFinder::EdgeIsChamfer(int edge, QOR::ChamferType sizes) {
  const KernelTags vertices = kernel_.EdgeGetVertices(edge);
  if (!kernel_.EntityIsLinear(edge) || kernel_.EdgeGetZeroLengthPoint(edge) || vertices.size() != 2) return {};
  const auto first = FindNeighbour(kernel_, edge, vertices[0]), second = FindNeighbour(kernel_, edge, vertices[1]);
  if (!first || !second) return {};
  const std::array neighbours = {*first, *second};
  std::optional<Vec> corner = FindCorner(neighbours);
  if (!corner) return {};
  // With neighbours that end at (8, 0) heading for +x and at (10, 3) heading for -y, the corner is
  // (10, 0) and the sizes are 2 and 3. The offset corner is (8, 3), which gives 3 and 2.
  if (sizes == QOR::ChamferTypeFaceOffset) corner = FindOffsetCorner(neighbours);

  ChamferDataUnit chamfer;
  chamfer.chamferEntity = edge;
  chamfer.entityType = ChamferDataUnit::EntityType::Edge;
  chamfer.chamferType = sizes;
  chamfer.SetSingleEntityUnders({first->edge, second->edge});
  chamfer.orientations.assign(2, QOR::ChamferOrientationTypeOther);
  chamfer.params = {DistanceBetweenPoints(*corner, first->meeting), DistanceBetweenPoints(*corner, second->meeting)};
  chamfer.OrderEdgeUnders();
  return chamfer;
}

}  // namespace VOVERAD019
