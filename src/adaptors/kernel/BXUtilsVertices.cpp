/*
 * Answers questions about a vertex and what meets there: its position and precision, its edges and
 * faces, and whether two edges or faces run smoothly through it. Most edge queries start from
 * VertexGetOrientedEdges, which gives the kernel's list together with a sense for each entry, 1
 * where the edge starts at the vertex and -1 otherwise. That list may name an edge twice, and
 * VertexCollectEdges gives it without repeats. EdgesAreTangentAtVertex uses the senses to turn the
 * tangents so that they leave the vertex.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

bool BXUtils::VertexGetPoint(KernelTag vertex, Vec& position) {
  KernelTag point = 0;
  BX_POINT_sf_s definition;
  // Two steps: the vertex gives the tag of its point, and the point gives the coordinates. If
  // either fails, position is left alone.
  if (BX_VERTEX_ask_point(vertex, &point) != BX::Error::Ok || BX_POINT_ask(point, &definition) != BX::Error::Ok) {
    return false;
  }
  position = ToVec(definition.position);
  return true;
}

Vec BXUtils::VertexGetPosition(KernelTag vertex) {
  Vec position;
  // A failure is not reported, and the caller then gets a Vec as it is first constructed. Use
  // VertexGetPoint where the difference matters.
  VertexGetPoint(vertex, position);
  return position;
}

bool BXUtils::VertexGetPrecision(KernelTag vertex, double& precision) {
  return BX_VERTEX_ask_precision(vertex, &precision) == BX::Error::Ok;
}

bool BXUtils::VertexIsTolerant(KernelTag vertex) {
  double sessionPrecision = 0;
  BX_SESSION_ask_precision(&sessionPrecision);
  double precision = 0;
  // The bound is half the session's precision: with 0.01 for the session, a vertex at 0.004 is not
  // tolerant and one at 0.01 is. A vertex whose precision cannot be read counts as not tolerant.
  return VertexGetPrecision(vertex, precision) && precision > 0.5 * sessionPrecision;
}

bool BXUtils::VertexIsAtCurveEnd(KernelTag vertex, KernelTag edge) {
  return PositionIsAtCurveEnd(VertexGetPosition(vertex), edge);
}

KernelTags BXUtils::VertexGetOrientedEdges(KernelTag vertex, std::vector<int>* senses) {
  KernelArray<int> edges;
  KernelArray<BX_LOGICAL_t> starts;
  BX_VERTEX_ask_oriented_edges(vertex, &edges.count, &edges.array, &starts.array);
  if (senses) {
    senses->clear();
    // Entry i belongs to edge i, so the two lists must be filtered together if at all.
    for (int i = 0; i < edges.count; ++i) senses->push_back(FromKernelLogical(starts[i]) ? 1 : -1);
  }
  return edges.ToVector();
}

KernelTags BXUtils::VertexCollectEdges(KernelTag vertex, std::vector<int>* senses) {
  std::vector<int> allSenses;
  const KernelTags all = VertexGetOrientedEdges(vertex, &allSenses);
  KernelTags edges;
  if (senses) senses->clear();
  for (size_t i = 0; i < all.size(); ++i) {
    // The first entry wins, along with its sense: edges 7, 7, 9 with senses 1, -1, 1 become 7, 9
    // with 1, 1.
    if (std::ranges::find(edges, all[i]) != edges.end()) continue;
    edges.push_back(all[i]);
    if (senses) senses->push_back(allSenses[i]);
  }
  return edges;
}

int BXUtils::VertexGetEdgeSense(KernelTag vertex, KernelTag edge) {
  std::vector<int> senses;
  const KernelTags edges = VertexGetOrientedEdges(vertex, &senses);
  const auto found = std::ranges::find(edges, edge);
  // 0 means that the edge does not meet the vertex. An edge listed twice gives the sense of its
  // first entry.
  return found == edges.end() ? 0 : senses[found - edges.begin()];
}

KernelTags BXUtils::VertexGetFaces(KernelTag vertex) { return AskList(BX_VERTEX_ask_faces, vertex); }

KernelTags BXUtils::VertexGetBcurveEdges(KernelTag vertex) {
  KernelTags edges = VertexGetOrientedEdges(vertex);
  std::erase_if(edges, [this](KernelTag edge) { return TopolGetGeometryClass(edge) != EntityClass::Bcurve; });
  return edges;
}

bool BXUtils::VertexGetEdgesSplitZeroLength(KernelTag vertex, KernelTags* zeroLength, KernelTags* others) {
  if (zeroLength) zeroLength->clear();
  if (others) others->clear();
  bool found = false;
  for (const KernelTag edge : VertexGetOrientedEdges(vertex)) {
    const bool hasNoLength = EdgeGetZeroLengthPoint(edge);
    found |= hasNoLength;
    // Each entry goes to one of the lists. A null list drops its edges, but one of no length still
    // counts for the answer.
    if (KernelTags* list = hasNoLength ? zeroLength : others) list->push_back(edge);
  }
  return found;
}

bool BXUtils::VertexFindEdgeOfType(KernelTag vertex, KernelTag* edge) {
  const KernelTags edges = VertexGetOrientedEdges(vertex);
  const auto found = std::ranges::find_if(edges, [this](KernelTag e) { return EdgeTypeIs3651(e); });
  if (found == edges.end()) return false;
  if (edge) *edge = *found;
  return true;
}

KernelTags BXUtils::VertexGetEdgesOfType(KernelTag vertex) {
  // Other entities give an empty list instead of reaching the kernel's vertex query.
  if (!EntityIsVertex(vertex)) return {};
  KernelTags edges = VertexGetOrientedEdges(vertex);
  std::erase_if(edges, [this](KernelTag edge) { return !EntityIsEdgeOfType3701(edge); });
  return edges;
}

KernelTags BXUtils::VertexGetTypedEdgesOnFace(KernelTag vertex, KernelTag face) {
  KernelTags edges = VertexGetEdgesOfType(vertex);
  std::erase_if(edges, [&](KernelTag edge) { return !Contains(EdgeGetFaces(edge), face); });
  return edges;
}

bool BXUtils::VertexGetSingleOpenEdge(KernelTag vertex, KernelTag* edge) {
  const KernelTags edges = VertexGetOrientedEdges(vertex);
  if (edges.size() != 1) return false;
  const KernelTags vertices = EdgeGetVertices(edges.front());
  // The edge must run between two different vertices, so a ring or an edge closed on itself is
  // refused.
  if (vertices.size() != 2 || vertices.front() == vertices.back()) return false;
  if (edge) *edge = edges.front();
  return true;
}

bool BXUtils::EdgeHasVertex(KernelTag vertex, KernelTag edge) {
  const KernelTags vertices = EdgeGetVertices(edge);
  return Contains(vertices, vertex);
}

KernelTag BXUtils::EdgeFindMatchingVertex(KernelTag vertex, KernelTag edge, int* index) {
  // Stays -1 when nothing matches, in step with the returned 0.
  if (index) *index = -1;
  const KernelTags vertices = EdgeGetVertices(edge);
  // The vertex itself is looked for before one that merely coincides with it, so an exact match
  // wins even if another end lies at the same place.
  auto found = std::ranges::find(vertices, vertex);
  if (found == vertices.end()) {
    found = std::ranges::find_if(vertices, [&](KernelTag v) { return EntitiesAreCoincident(v, vertex); });
  }
  if (found == vertices.end()) return 0;
  if (index) *index = static_cast<int>(found - vertices.begin());
  return *found;
}

bool BXUtils::FacesMeetSmoothlyAtVertex(KernelTag vertex, KernelTag firstFace, KernelTag secondFace) {
  return std::ranges::any_of(FacesGetCommonEdges(firstFace, secondFace), [&](KernelTag edge) {
    return EdgeHasVertex(vertex, edge) && EdgeIsSmooth(edge, AngularTolerance);
  });
}

bool BXUtils::EdgesAreTangentAtVertex(KernelTag vertex, KernelTag first, KernelTag second, double tolerance,
                                      bool opposed) {
  // Each tangent leaves the vertex along its edge.
  std::vector<Dir> tangents;
  const auto addTangentAt = [&](KernelTag end, KernelTag edge, int sense) {
    // An edge with sense -1 arrives at the vertex, so its tangent is turned round to point away
    // from it.
    Dir tangent;
    if (EdgeGetTangentAtVertex(edge, end, tangent)) tangents.push_back(sense == -1 ? -tangent : tangent);
  };

  // Edges found at the vertex are struck off, and what remains has to be looked up by position.
  // Being a set, it holds one entry if both arguments name the same edge.
  KernelTagSet missing = {first, second};
  std::vector<int> senses;
  const KernelTags edges = VertexGetOrientedEdges(vertex, &senses);
  for (size_t i = 0; i < edges.size(); ++i) {
    if (edges[i] != first && edges[i] != second) continue;
    missing.erase(edges[i]);
    addTangentAt(vertex, edges[i], senses[i]);
  }

  if (!missing.empty()) {
    // Only one missing edge is looked up. If two different edges are both missing, at most one
    // tangent is found and the count below refuses them.
    const KernelTag edge = *missing.begin();
    const Vec position = VertexGetPosition(vertex);
    KernelTag holder = 0;
    if (EdgeContainsPosition(edge, position, &holder, true)) {
      // When the edge itself is the holder, the position lies along it and not at one of its ends.
      // A holding vertex with an edge of the special type is treated the same way.
      if (holder == edge || VertexFindEdgeOfType(holder)) {
        // The edge passes through: it has a line of motion here, but no way out of the vertex.
        Dir tangent;
        if (EdgeGetTangentAtPosition(edge, position, tangent)) tangents.push_back(tangent);
        opposed = false;
      } else {
        // The edge ends at another vertex in the same place, so the sense is taken from that
        // vertex and not from the one passed in.
        addTangentAt(holder, edge, VertexGetEdgeSense(holder, edge));
      }
    }
  }

  // Too many tangents fail as well as too few: an edge that meets the vertex at both ends gives
  // two by itself, and a second edge would make three.
  if (tangents.size() != 2) return false;
  // For opposed edges direction counts: tangents (1, 0, 0) and (-1, 0, 0) match, since the first
  // reversed equals the second, so one edge carries on where the other stops. Two tangents of (1,
  // 0, 0) lie 2 apart after the reversal and fail. Otherwise only the parallel test applies.
  return opposed ? ArePositionsWithinTolerance(-tangents[0], tangents[1], tolerance)
                 : AreDirsParallelWithinTolerance(tangents[0], tangents[1], tolerance);
}

bool BXUtils::VertexAttachPoints(KernelTag vertex, KernelTag point) {
  return BX_VERTEX_attach_points(1, &vertex, &point) == BX::Error::Ok;
}

bool BXUtils::VertexDeleteAcorn(KernelTag vertex) { return BX_VERTEX_delete_acorn(1, &vertex) == BX::Error::Ok; }

}  // namespace VOVERAD019
