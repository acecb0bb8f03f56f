/*
 * Compares two bodies by their vertices and edges and lists what differs. Vertices are first
 * grouped by place, then paired by whether the edges around them fit, which also settles the edge
 * partners; edges left over are compared by geometry alone. The candidate and partner maps are
 * kept in both directions and carry the result from one step to the next, so the steps have to run
 * in this order. In a difference, a 0 on one side means that the other body has no counterpart.
 */
#include "adaptors/kernel/BodyCompareContext.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

namespace {

// For an edge with vertices {a, b} this gives b for a, and a for b. A closed edge with one vertex
// gives that same vertex, and an edge without vertices gives 0.
KernelTag OtherEnd(const KernelTags& vertices, KernelTag vertex) {
  if (vertices.empty()) return 0;
  return vertices.front() != vertex ? vertices.front() : vertices.back();
}

}  // namespace

// Bodies of different type fail at once and leave differences untouched. Otherwise the bodies
// match exactly when no difference was found.
bool BodyCompareContext::Match(const QORBody& first, const QORBody& second, Differences* differences) {
  if (first.GetType() != second.GetType()) return false;
  Differences found;
  MatchVertices(first, second, found);

  // Several vertices may share a place: each is paired with the first one there whose edges fit.
  for (const auto& [vertex, candidates] : vertexCandidates_) {
    KernelTagSet free = candidates;
    KernelTags unpaired;
    // The candidates share a place, so the first of them is enough to find the vertices of the
    // first body there. The set is never empty, because an entry is only made when a candidate is
    // inserted.
    for (const KernelTag atSamePlace : reverseVertexCandidates_[*candidates.begin()]) {
      const KernelTags edges = bx_.VertexCollectEdges(atSamePlace);
      // The test also records the edge partners when it succeeds. The search stops at the first
      // success, so only the chosen candidate leaves its edges in the maps.
      const auto partner = std::ranges::find_if(free, [&](KernelTag candidate) {
        return MatchEdgesAtVertices(atSamePlace, edges, candidate, bx_.VertexCollectEdges(candidate));
      });
      if (partner == free.end()) {
        unpaired.push_back(atSamePlace);
      } else {
        free.erase(partner);
      }
    }
    ReportUnpairedVertices(unpaired, {free.begin(), free.end()}, found);
  }

  const KernelTags firstEdges = first.GetEdges(version_);
  const KernelTags secondEdges = second.GetEdges(version_);
  // Edges that were not reached from a vertex are still without a partner, which shows as a
  // difference in the counts.
  if (firstEdges.size() != edgeMatches_.size() || secondEdges.size() != reverseEdgeMatches_.size()) {
    MatchRemainingEdges(firstEdges, secondEdges);
  }
  ReportUnmatchedEdges(firstEdges, secondEdges, found);
  const bool match = found.empty();
  if (differences) *differences = std::move(found);
  return match;
}

// Enters each coincident pair in both maps. If two vertices of each body lie at one place, each of
// the four gets two candidates, and the choice is left to the edges.
bool BodyCompareContext::MatchVertices(const QORBody& first, const QORBody& second, Differences& differences) {
  const KernelTags firstVertices = first.GetVertices(version_);
  const KernelTags secondVertices = second.GetVertices(version_);
  std::vector<Vec> secondPositions;
  for (const KernelTag vertex : secondVertices) secondPositions.push_back(bx_.VertexGetPosition(vertex));
  for (const KernelTag a : firstVertices) {
    const Vec position = bx_.VertexGetPosition(a);
    for (size_t i = 0; i < secondVertices.size(); ++i) {
      if (!ArePositionsCoincident(position, secondPositions[i])) continue;
      vertexCandidates_[a].insert(secondVertices[i]);
      reverseVertexCandidates_[secondVertices[i]].insert(a);
    }
  }
  ReportUnmatchedVertices(firstVertices, secondVertices, differences);
  return true;
}

// Finds a different partner at the second vertex for each edge at the first. The pairs are
// collected first and entered only when all fit, so a failed attempt leaves the maps as they were.
bool BodyCompareContext::MatchEdgesAtVertices(KernelTag firstVertex, const KernelTags& firstEdges,
                                              KernelTag secondVertex, const KernelTags& secondEdges) {
  if (firstEdges.size() != secondEdges.size()) return false;
  std::map<KernelTag, KernelTag> pairs;
  KernelTagSet taken;
  for (const KernelTag edge : firstEdges) {
    // An edge is usually met from both its ends. A partner chosen at the first end is binding, and
    // has to be found at this vertex too.
    KernelTag partner = GetMatchedEdge(edge);
    if (partner == 0) {
      // The far ends must lie at the same place as well, otherwise two equal curves running to
      // different vertices could be taken for each other.
      const auto nearThere = vertexCandidates_.find(OtherEnd(GetEdgeVertices(edge), firstVertex));
      const auto fits = [&](KernelTag candidate) {
        return !reverseEdgeMatches_.contains(candidate) && !taken.contains(candidate) &&
               nearThere != vertexCandidates_.end() &&
               nearThere->second.contains(OtherEnd(GetEdgeVertices(candidate), secondVertex)) &&
               EdgesMatch(edge, candidate);
      };
      const auto found = std::ranges::find_if(secondEdges, fits);
      if (found == secondEdges.end()) return false;
      partner = *found;
    }
    const bool isHere = Contains(secondEdges, partner);
    if (!isHere || !taken.insert(partner).second) return false;
    pairs[edge] = partner;
  }
  for (const auto& [edge, partner] : pairs) {
    edgeMatches_[edge] = partner;
    reverseEdgeMatches_[partner] = edge;
  }
  return true;
}

// Without exact_, coinciding geometry is enough. With it, the curves must also be defined alike,
// with a test that depends on their class.
bool BodyCompareContext::EdgesMatch(KernelTag first, KernelTag second) {
  if (!exact_) return GeometriesMatch(first, second);
  const EntityClass entityClass = bx_.EntityGetGeometryClass(first);
  if (entityClass != bx_.EntityGetGeometryClass(second)) return false;

  GeometryDefinition a;
  GeometryDefinition b;
  bx_.EntityGetGeometryDefinition(first, a);
  bx_.EntityGetGeometryDefinition(second, b);
  // Circles can coincide and still start at another angle or run the other way round, so the
  // directions are compared too.
  const auto sameFrame = [&] { return AreDirsEqual(a.axis, b.axis) && AreDirsEqual(a.refDirection, b.refDirection); };
  switch (entityClass) {
    case EntityClass::Circle:
      return GeometriesMatch(first, second) && bx_.TopolGetGeometrySense(first) == bx_.TopolGetGeometrySense(second) &&
             sameFrame();
    case EntityClass::Ellipse:
      return GeometriesMatch(first, second) && IsEqualLinear(a.radius, b.radius) &&
             IsEqualLinear(a.minorRadius, b.minorRadius) && ArePositionsCoincident(a.position, b.position) &&
             sameFrame();
    case EntityClass::Bcurve:
      return bx_.BcurvesAreEqual(a.geometry, b.geometry);
    case EntityClass::Conic: {
      std::vector<Vec> points[2];
      double rhos[2] = {};
      return GeometriesMatch(first, second) && bx_.ConicGetData(first, points[0], rhos[0]) &&
             bx_.ConicGetData(second, points[1], rhos[1]) && IsEqualAngular(rhos[0], rhos[1]) &&
             std::ranges::equal(points[0], points[1], ArePositionsCoincident);
    }
    case EntityClass::OffsetCurve: {
      OffsetCurveData offsets[2];
      if (!bx_.EntityGetOffsetCurveData(first, offsets[0]) || !bx_.EntityGetOffsetCurveData(second, offsets[1]) ||
          !IsEqualLinear(offsets[0].distance, offsets[1].distance) || offsets[0].side != offsets[1].side ||
          offsets[0].approximate != offsets[1].approximate) {
        return false;
      }
      // Offset curves are compared through what they are offset from. Each base must belong to
      // exactly one edge, and these two edges are then matched by the same rules.
      const KernelTags baseEdges[] = {bx_.CurveGetEdges(offsets[0].base), bx_.CurveGetEdges(offsets[1].base)};
      return baseEdges[0].size() == 1 && baseEdges[1].size() == 1 &&
             EdgesMatch(baseEdges[0].front(), baseEdges[1].front());
    }
    default:
      return GeometriesMatch(first, second);
  }
}

bool BodyCompareContext::GeometriesMatch(KernelTag first, KernelTag second) {
  const KernelTag a = bx_.EntityGetGeometry(first);
  const KernelTag b = bx_.EntityGetGeometry(second);
  // Two polylines are compared point by point against the tolerance of this context; any other
  // combination is left to the kernel's own test.
  if (!bx_.EntityIsClass(a, EntityClass::Polyline) || !bx_.EntityIsClass(b, EntityClass::Polyline)) {
    return bx_.GeometryIsCoincident(a, b);
  }
  BX_PLINE_sf_s polyline;
  if (BX_PLINE_ask(a, &polyline) != BX::Error::Ok) return false;
  KernelArray<BX_VECTOR_s> points;
  points.count = polyline.count;
  points.array = polyline.points;
  return std::ranges::all_of(points, [&](const BX_VECTOR_s& point) {
    double distance = 0;
    // A point passes up to and including the tolerance: a distance equal to it leaves 0, which is
    // not positive.
    return bx_.GeometryGetDistanceToVector(b, ToVec(point), distance) && !IsPositiveLinear(distance - tolerance_);
  });
}

KernelTag BodyCompareContext::GetMatchedEdge(KernelTag firstEdge) const {
  const auto found = edgeMatches_.find(firstEdge);
  return found == edgeMatches_.end() ? 0 : found->second;
}

// Takes the first free candidate whose curve matches. Pairs are entered at once, so a partner is
// not given out twice.
void BodyCompareContext::MatchRemainingEdges(const KernelTags& firstEdges, const KernelTags& secondEdges) {
  for (const KernelTag edge : firstEdges) {
    if (GetMatchedEdge(edge) || !bx_.EdgeTypeIs3652(edge)) continue;
    const auto partner = std::ranges::find_if(secondEdges, [&](KernelTag candidate) {
      return !reverseEdgeMatches_.contains(candidate) && bx_.EdgeTypeIs3652(candidate) && EdgesMatch(edge, candidate);
    });
    if (partner == secondEdges.end()) continue;
    edgeMatches_[edge] = *partner;
    reverseEdgeMatches_[*partner] = edge;
  }
}

void BodyCompareContext::ReportUnmatchedVertices(const KernelTags& first, const KernelTags& second,
                                                 Differences& differences) const {
  for (const KernelTag vertex : first) {
    if (!vertexCandidates_.contains(vertex)) differences.emplace_back(vertex, 0);
  }
  for (const KernelTag vertex : second) {
    if (!reverseVertexCandidates_.contains(vertex)) differences.emplace_back(0, vertex);
  }
}

// Must run after the edge matching is finished. Returns true if it added nothing, whatever the
// list already held.
bool BodyCompareContext::ReportUnmatchedEdges(const KernelTags& first, const KernelTags& second,
                                              Differences& differences) const {
  const size_t before = differences.size();
  for (const KernelTag edge : first) {
    if (!edgeMatches_.contains(edge)) differences.emplace_back(edge, 0);
  }
  for (const KernelTag edge : second) {
    if (!reverseEdgeMatches_.contains(edge)) differences.emplace_back(0, edge);
  }
  return differences.size() == before;
}

// Leftover vertices are first reported one-sided. If there is exactly one on each side, the likely
// pairs are added to those entries and do not replace them.
void BodyCompareContext::ReportUnpairedVertices(const KernelTags& first, const KernelTags& second,
                                                Differences& differences) const {
  for (const KernelTag vertex : first) differences.emplace_back(vertex, 0);
  for (const KernelTag vertex : second) differences.emplace_back(0, vertex);
  if (first.size() != 1 || second.size() != 1) return;

  // One of each at one place: then they belong together, and so do the edges that have no partner yet.
  KernelTags firstEdges = bx_.VertexGetOrientedEdges(first.front());
  KernelTags secondEdges = bx_.VertexGetOrientedEdges(second.front());
  // Pairs can only be formed from equal numbers, both of the edges and of those still without a
  // partner.
  if (firstEdges.size() != secondEdges.size()) return;
  std::erase_if(firstEdges, [this](KernelTag edge) { return edgeMatches_.contains(edge); });
  std::erase_if(secondEdges, [this](KernelTag edge) { return reverseEdgeMatches_.contains(edge); });
  if (firstEdges.size() != secondEdges.size()) return;
  // Pairing goes by position in the lists: {e1, e2} and {f1, f2} give (e1, f1) and (e2, f2). These
  // pairs are only reported, not entered in the maps.
  for (size_t i = 0; i < firstEdges.size(); ++i) differences.emplace_back(firstEdges[i], secondEdges[i]);
  differences.emplace_back(first.front(), second.front());
}

// Asks the kernel once per edge, as the matching needs the same vertices for many candidates. An
// edge without vertices is remembered too, as an empty list.
const KernelTags& BodyCompareContext::GetEdgeVertices(KernelTag edge) {
  const auto [entry, isNew] = edgeVertices_.try_emplace(edge);
  if (isNew) entry->second = bx_.EdgeGetVertices(edge);
  return entry->second;
}

}  // namespace VOVERAD019
