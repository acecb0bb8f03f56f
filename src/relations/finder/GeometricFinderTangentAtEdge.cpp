/*
 * Checks whether two faces or two edges are tangent where they meet, and gathers the edges around
 * an edge or a vertex. A check first collects the entities that connect the pair and hands them to
 * the relation query, which decides. Confirmed partners are sorted by their place of contact
 * before relationships are made of them. The neighbour searches draw on kIdentical and kLiesOnEdge
 * results of the finder itself, so a seed has to be completed before its found data is read.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/ValueOrderings.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/LiesOnFinder.h"
#include "relations/finder/RelationQuery.h"
#include "relations/finder/RelationshipTypes.h"
#include "relations/finder/TangentAtEdgeFinder.h"

namespace VOVERAD019 {
namespace {

// Edges with a vertex on the edge.
std::vector<int> CollectEdgesAtVerticesOnEdge(GeometricFinder& finder, int edge) {
  const RefDefPair pair{edge, nullptr};
  const GeometricFinder::Pairs targets = finder.CollectTargetRefDefPairs(pair);
  // Without this the found data could lack vertices that nobody has asked about yet.
  finder.CompleteSeedForRelationshipType(pair, &targets, kLiesOnEdge);
  BXUtils kernel;
  std::vector<int> edges;
  for (const FoundRelationship* const relationship : finder.GetFoundData().GetFoundRelationships(pair, kLiesOnEdge)) {
    for (const RefDefPair& member : relationship->GetMemberRefDefPairs())
      if (kernel.EntityIsVertex(member.entity)) Append(edges, kernel.VertexGetOrientedEdges(member.entity));
  }
  return edges;
}

// Edges that have a vertex, or pass, where the edge ends.
std::vector<int> CollectEdgesAtCoincidentVertices(GeometricFinder& finder, int edge) {
  BXUtils kernel;
  std::vector<int> edges;
  for (const int vertex : kernel.EdgeGetVertices(edge)) {
    const RefDefPair pair{vertex, nullptr};
    finder.CompleteSeedForRelationshipType(pair, nullptr, kLiesOnEdge);
    const GeometricFinder::Relationships identical = finder.GetFoundData().GetFoundRelationships(pair, kIdentical);
    // Such a vertex is skipped whole, including the edges it lies on.
    if (identical.empty()) continue;
    for (const RefDefPair& member : identical.front()->GetMemberRefDefPairs())
      if (member.entity != vertex && kernel.EntityIsVertex(member.entity))
        Append(edges, kernel.VertexGetOrientedEdges(member.entity));
    for (const FoundRelationship* const relationship : finder.GetFoundData().GetFoundRelationships(pair, kLiesOnEdge))
      for (const RefDefPair& member : relationship->GetMemberRefDefPairs())
        if (member.entity != edge && kernel.EntityIsEdge(member.entity)) edges.push_back(member.entity);
  }
  return edges;
}

}  // namespace

// A missing list means the pair is neither two faces nor two edges, and the answer is false. An
// empty list only means that nothing connects them, which still goes to the query unless both
// belong to one body in one place.
bool GeometricFinder::CheckTangentAtEdge(const RefDefPair& a, const RefDefPair& b, std::vector<int>* tangentVertices) {
  const std::optional<std::vector<int>> connecting = CollectConnectingEntitiesForTangentAtEdge(a, b);
  // Most that are asked about lie far apart. Without a common edge only those of two bodies, or of two places of one,
  // may touch.
  const int body = BXUtils().EntityGetOwningBody(a.entity);
  // A body of 0 cannot show that the two belong together, so it does not allow the early exit.
  const bool areOfOneBody = body && a.instance == b.instance && BXUtils().EntityGetOwningBody(b.entity) == body;
  if (connecting && connecting->empty() && areOfOneBody) return false;
  return connecting && GetRelationQuery() &&
         GetRelationQuery()->DoTangentAtEdgeIsSatisfiedQuery(a, b, *connecting, tangentVertices) == true;
}

// The lines and circles in which two faces meet, or the vertices at which two edges do. None for anything else.
std::optional<std::vector<int>> GeometricFinder::CollectConnectingEntitiesForTangentAtEdge(const RefDefPair& a,
                                                                                           const RefDefPair& b) {
  BXUtils kernel;
  if (kernel.EntityIsFace(a.entity) && kernel.EntityIsFace(b.entity)) {
    KernelTags edges = kernel.FacesGetCommonEdges(a.entity, b.entity);
    // Faces that meet only along other curves, a spline for example, end up with an empty list,
    // not with none.
    std::erase_if(edges, [&](int edge) {
      const EntityClass curve = kernel.EntityGetGeometryClass(edge);
      return curve != EntityClass::Line && curve != EntityClass::Circle;
    });
    return edges;
  }
  if (!kernel.EntityIsEdge(a.entity) || !kernel.EntityIsEdge(b.entity)) return {};

  std::vector<int> vertices;
  // These two switches widen the search to vertices that merely lie on the other edge or coincide
  // with its end. A vertex that both edges share counts without them.
  const bool canLieOnEdge = IsFindEnabled(QOR::GeometricFindGeometryTypePoint, kLiesOnEdge);
  const bool canCoincide = IsFindEnabled(QOR::GeometricFindGeometryTypePoint, kIdentical);
  const auto isAtEndOf = [&](int vertex, int edge) {
    return std::ranges::any_of(kernel.EdgeGetVertices(edge), [&](int end) {
      return ArePositionsCoincident(kernel.VertexGetPosition(end), kernel.VertexGetPosition(vertex));
    });
  };
  const auto addVerticesOn = [&](int edge, int other, bool coincidentCount) {
    for (const int vertex : kernel.EdgeGetVertices(edge)) {
      // A shared vertex comes up in both calls below but is listed once.
      if (std::ranges::count(vertices, vertex)) continue;
      if (kernel.EdgeHasVertex(vertex, other) ||
          (canLieOnEdge && GetLiesOnFinder()
                               .CheckLiesOnEdge(GeometryData({vertex, nullptr}), GeometryData({other, nullptr}))
                               .isWithinEdge) ||
          (coincidentCount && isAtEndOf(vertex, other)))
        vertices.push_back(vertex);
    }
  };
  // Coincidence is tested from one side only: where an end of a meets an end of b, the vertex of a
  // already stands for that place. With ends 1 and 2 on a and 2 and 3 on b, the first call adds 2,
  // and the second skips 2 and asks only whether 3 lies on a.
  addVerticesOn(a.entity, b.entity, canCoincide);
  addVerticesOn(b.entity, a.entity, false);
  return vertices;
}

// Returns the connected edges themselves, not a yes or no. The three sources overlap, so only the
// first occurrence of each edge is kept: 7, 9, 7 becomes 7, 9.
std::vector<int> GeometricFinder::EdgesAreConnected(int edge) {
  std::vector<int> connected = BXUtils().EdgeGetAdjacentEdges(edge);
  Append(connected, CollectEdgesAtVerticesOnEdge(*this, edge));
  Append(connected, CollectEdgesAtCoincidentVertices(*this, edge));
  std::set<int> met;
  std::erase_if(connected, [&](int found) { return !met.insert(found).second; });
  return connected;
}

std::vector<int> GeometricFinder::CollectNeighbourEdgesAtVertex(int vertex) {
  const RefDefPair pair{vertex, nullptr};
  // A vertex that is not completed yet is searched here for both types at once. Identical vertices
  // are processed first, and the edges it lies on follow only if that succeeded and there are any.
  if (!cache_->IsRefDefPairCompletedForRelationshipType(pair, kLiesOnEdge)) {
    FindRelationshipTypes types;
    types.set(kIdentical).set(kLiesOnEdge);
    Findings findings = FindRelationshipsFromSeed(pair, nullptr, types);
    if (ProcessEquivalenceTypeFoundData(pair, findings, kIdentical) && findings.others.contains(kLiesOnEdge))
      ProcessFoundData(pair, findings, kLiesOnEdge);
  }
  if (!cache_->GetFoundRelationshipData(pair)) return {};

  BXUtils kernel;
  std::vector<int> edges;
  const Relationships identical = cache_->GetFoundRelationships(pair, kIdentical);
  // With no identical set the vertex stands alone, so its own edges are still collected.
  for (const RefDefPair& member : identical.empty() ? Pairs{pair} : identical.front()->GetMemberRefDefPairs())
    Append(edges, kernel.VertexGetOrientedEdges(member.entity));
  for (const FoundRelationship* const relationship : cache_->GetFoundRelationships(pair, kLiesOnEdge)) {
    if (relationship->IsFrameworkVisited()) continue;
    for (const auto& [first, second] : relationship->GetPairsThatSatisfyRelationship()) {
      // The vertex may be on either side of a satisfied pair; the other side is the edge. Pairs
      // that belong to another member are passed over.
      if (first == pair) {
        edges.push_back(second.entity);
      } else if (second == pair) {
        edges.push_back(first.entity);
      }
    }
  }
  return edges;
}

// One set of relationships for each place at which edges are tangent, and one for all faces.
bool GeometricFinder::ProcessTangentAtEdgeFoundData(const RefDefPair& seed, Findings& findings) {
  Relationships identical;
  CreateEquivalenceRelationships({seed}, kIdentical, &identical);
  // Nothing is marked as completed in this case.
  if (identical.empty()) return true;
  const Pairs members = identical.front()->GetMemberRefDefPairs();
  const Pairs& targets = findings.classes[kTangentAtEdge];
  if (!targets.empty()) {
    FoundRelationshipAuxInfo blank;
    blank.type = kTangentAtEdge;
    FoundRelationshipAuxInfo atEdges = blank;
    // Keyed by position, not by vertex, so that distinct vertices at one place share a single set.
    std::map<Vec, FoundRelationshipAuxInfo, PositionLessThan> atVertices;
    for (const RefDefPair& member : members) {
      std::map<int, Pairs> byVertex;
      const Pairs partners = GetTangentAtEdgeFinder().GetTangentAtEdgeRefDefPairs(member, &byVertex);
      // Partners start out here and leave once a vertex claims them; what is left touches along an
      // edge. An edge tangent to 8 at one end and to 9 at the other gives two vertex sets and
      // nothing left over.
      PairSet remaining(partners.begin(), partners.end());
      for (const auto& [vertex, touching] : byVertex) {
        const Vec position = BXUtils().VertexGetPosition(vertex);
        FoundRelationshipAuxInfo& info = atVertices.try_emplace(position, blank).first->second;
        for (const RefDefPair& partner : touching) {
          info.touchPositionMap[partner] = position;
          info.refDefPairSet.insert(partner);
          info.satisfyingPairs.emplace_back(member, partner);
          remaining.erase(partner);
        }
      }
      for (const RefDefPair& partner : remaining) {
        atEdges.refDefPairSet.insert(partner);
        atEdges.satisfyingPairs.emplace_back(member, partner);
      }
    }
    for (auto& [position, info] : atVertices) FindRelationshipsOfType({seed}, targets, kTangentAtEdge, &info);
    FindRelationshipsOfType({seed}, targets, kTangentAtEdge, &atEdges);
  }
  // Done even without targets, so that the same members are not searched again for this type.
  cache_->SetRefDefPairsCompletedForRelationshipType(members, kTangentAtEdge);
  return true;
}

}  // namespace VOVERAD019
