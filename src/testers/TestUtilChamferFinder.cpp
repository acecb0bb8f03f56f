/*
 * Checks single steps of chamfer recognition and, where the finder merely refuses an edge, works
 * out which condition failed. The finder gives a yes or no, so after a refusal the conditions are
 * tried again here in order and the number of the first that fails is stored for the header's
 * getter. The other methods compare geometry definitions fetched from the finder's kernel, or pass
 * a question on to it.
 */
#include "testers/TestUtilChamferFinder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {

std::optional<ChamferDataUnit> TestUtilChamferFinder::TestEntityIsChamfer(int entity, ChamferDataUnit::EntityType type,
                                                                          QOR::ChamferType sizes) {
  // The type stays set after the call, so later tests that use the stored type measure in the same
  // way.
  SetOffsetChamferType(sizes);
  // Cleared before the early return for faces, so a number from an earlier edge does not survive a
  // later call.
  edgeIsChamferFailCondition_ = 0;
  if (type != ChamferDataUnit::EntityType::Edge) return finder_.FaceIsChamfer(entity, sizes);
  const auto chamfer = finder_.EdgeIsChamfer(entity, sizes);
  // Only a refused edge costs the second pass; a recognised one leaves 0.
  if (!chamfer) edgeIsChamferFailCondition_ = FindFailedCondition(entity);
  return chamfer;
}

// It must be a line with two ends, each with one more edge. Those are lines too, none of the three is a point, and the
// two lie in one plane and meet beyond the chamfer.
int TestUtilChamferFinder::FindFailedCondition(int edge) {
  BXUtils& kernel = finder_.kernel_;
  if (!kernel.EntityIsLinear(edge)) return 1;
  // An edge that does not have exactly two vertices, such as a closed one, stops here.
  const Tags vertices = kernel.EdgeGetVertices(edge);
  if (vertices.size() != 2) return 2;
  Tags edges = {edge};
  for (const int vertex : vertices) {
    const Tags around = kernel.VertexGetOrientedEdges(vertex);
    if (around.size() != 2) return 3;
    // Takes whichever of the two is not the edge itself. For edge 12, a vertex with 12 and 15 adds
    // 15, and one with 9 and 12 adds 9. After the loop the list holds the edge, then its two
    // neighbours.
    edges.push_back(around[0] == edge ? around[1] : around[0]);
  }
  // The edge has already passed this as condition 1, so a 4 points to a neighbour.
  if (!std::ranges::all_of(edges, [&](int each) { return kernel.EntityIsLinear(each); })) return 4;
  if (std::ranges::any_of(edges, [&](int each) { return kernel.EdgeGetZeroLengthPoint(each); })) return 5;
  // Position and axis describe a line only because all three edges passed as linear above, so this
  // part must come last.
  GeometryDefinition first, second;
  kernel.EntityGetGeometryDefinition(edges[1], first);
  kernel.EntityGetGeometryDefinition(edges[2], second);
  // Lines in different planes give 6. The last condition is not tested: 7 is what remains once the
  // others hold.
  return AreLinesCoplanar(first.position, first.axis, second.position, second.axis) ? 7 : 6;
}

ChamferFinder::TagSet TestUtilChamferFinder::TestFindChamferNeighborFaces(int face) {
  return finder_.kernel_.FaceGetAdjacentFaceSet(face);
}

ChamferFinder::TagSet TestUtilChamferFinder::TestFindCircularlEdges(const TagSet& edges) {
  // Copied because the input is const; the edges that are not circular are then erased from the
  // copy.
  TagSet circles = edges;
  std::erase_if(circles, [this](int edge) { return !finder_.kernel_.EntityIsCircular(edge); });
  return circles;
}

bool TestUtilChamferFinder::TestConeChamferUndersAreCoaxial(int first, int second) {
  GeometryDefinition a, b;
  finder_.kernel_.EntityGetGeometryDefinition(first, a);
  finder_.kernel_.EntityGetGeometryDefinition(second, b);
  // The axes must be one and the same line, not merely parallel: two cones side by side do not
  // pass.
  return AreLinesCoincident(a.position, a.axis, b.position, b.axis);
}

bool TestUtilChamferFinder::TestChamferGetOffsets(int face, TagPair unders, std::pair<double, double>& sizes) {
  ChamferDataUnit chamfer;
  chamfer.chamferEntity = face;
  chamfer.SetSingleEntityUnders({unders.first, unders.second});
  // The sizes are read from the chamfer after the finder has worked on it. On false the caller's
  // pair is left untouched.
  if (!finder_.ChamferGetOffsets(chamfer)) return false;
  sizes = {chamfer.params[0], chamfer.params[1]};
  return true;
}

bool TestUtilChamferFinder::TestChamferGetCornerConeOffsets(int face, TagPair unders,
                                                            std::pair<double, double>& sizes) {
  return TestChamferGetOffsets(face, unders, sizes);
}

ChamferFinder::Tags TestUtilChamferFinder::TestAskFacesByVertex(int edge) {
  return finder_.kernel_.EdgeGetVertexFaces(edge);
}

ChamferFinder::TagSet TestUtilChamferFinder::TestFaceAskOuterLoopEdges(int face) {
  return finder_.kernel_.FaceGetLoopEdges(face);
}

double TestUtilChamferFinder::TestGetCenterDistance(int a, int b) {
  return finder_.kernel_.EdgesCircleCentreDistance(a, b);
}

bool TestUtilChamferFinder::TestIsEdgesParallel(int a, int b) {
  GeometryDefinition first, second;
  finder_.kernel_.EntityGetGeometryDefinition(a, first);
  finder_.kernel_.EntityGetGeometryDefinition(b, second);
  // Compares directions alone and ignores position, so it also serves entities other than edges
  // that have an axis.
  return AreDirsParallel(first.axis, second.axis);
}

}  // namespace VOVERAD019
