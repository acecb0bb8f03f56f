/*
 * Opens the single steps of the symmetry and tangency tests, so that they can be called with
 * chosen geometry. The symmetry steps mostly build a MirrorImages from the given plane for the one
 * call, while the full symmetry test goes through the query. Most of the tangency steps take
 * geometry data that the caller has ready. The last one starts from pairs and works out where they
 * meet.
 */
#pragma once

#include <optional>
#include <vector>

#include "relations/finder/MirrorImages.h"
#include "relations/finder/RelationQuery.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

// Also of the images that it compares.
class RelationQueryTester {
 public:
  using Query = RelationQuery;
  using Answer = RelationQuery::Answer;

  // Symmetry.
  static Answer TestDoSymmetricGeometricTests(Query& query, const GeometryData& first, const GeometryData& second,
                                              const GeometryData& plane) {
    return query.AreSymmetric(first, second, plane);
  }
  static Answer TestDoSymmetricFaceAlignmentTests(const GeometryData& first, const GeometryData& second,
                                                  const GeometryData& plane) {
    // The images are built anew from the plane for this call, so nothing carries over from an
    // earlier one.
    return MirrorImages(plane).AreAligned(first, second);
  }
  static Answer TestDoSymmetricFaceBoxTests(const RefDefPair& first, const RefDefPair& second,
                                            const GeometryData& plane) {
    // Takes pairs where the alignment test takes geometry data, since the boxes are those of the
    // entities.
    return MirrorImages(plane).HaveMirroredBoxes(first, second);
  }
  static bool TestBoxesCoincide(const AlignedBox& a, const AlignedBox& b) { return MirrorImages::BoxesCoincide(a, b); }
  static Vec TestMirrorVertex(int vertex, const Instance* instance, const GeometryData& plane) {
    const MirrorImages images(plane);
    // Corners are made from a list, so the vertex goes in as a list of one and the first corner is
    // its own. Only the position of the mirrored corner is answered.
    return images.Mirror(MirrorImages::GetCorners({vertex}, instance).front()).position;
  }

  static Dir TestGetPlaneReferenceDirection(const GeometryData& plane) {
    // Any direction square to the plane's direction will do, so callers can rely on the right
    // angle but not on a particular direction.
    return GetArbitraryPerpendicularDir(plane.GetDirection());
  }

  // Tangency where two entities meet.
  static auto TestDoTangentAtEdgeGeometricTests(Query& query, const GeometryData& first, const GeometryData& second,
                                                int vertex) {
    return query.DoTangentAtEdgeGeometricTests(first, second, vertex);
  }
  static bool TestHasSmoothLinearOrCircularEdge(const GeometryData& first, const GeometryData& second,
                                                const std::vector<int>& edges, double size, bool isOfCone) {
    // The geometric outcome is put together here as Tangent, with the size and cone flag of the
    // caller, so the edge test runs without the geometric tests before it.
    return Query::HasSmoothLinearOrCircularEdge(first, second, {Query::TAEGeomResult::Tangent, size, isOfCone}, edges);
  }
  static double TestComputeSmoothConeEdgeTolerance(const GeometryData& first, const GeometryData& second, int edge) {
    return Query::ComputeSmoothConeEdgeTolerance(first, second, edge);
  }
  // Finds itself what the two have in common, and answers for the ends of edges that only lie on each other.
  static Answer TestDoTangentAtEdgeIsSatisfiedQuery(Query& query, const RefDefPair& first, const RefDefPair& second,
                                                    std::vector<int>* tangentVertices = nullptr);
};

}  // namespace VOVERAD019
