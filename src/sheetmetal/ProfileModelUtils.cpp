/*
 * Orders the edges of a loop into a directed chain, gathers what meets at a vertex across bodies,
 * finds the offset relations that bear on a loop edge, and merges coincident vertices of a body.
 * The vertex questions build on each other: the identical class gives the coincident vertices,
 * these and the T junctions give the edges, and the tests for an open end and for differing edges
 * read that list. The list is kept in vertexEdges_ once asked for, so after a change of topology
 * it is out of date until Clear. Initialise must come before the vertex questions, which use the
 * interaction unchecked.
 */
#include "sheetmetal/ProfileModelUtils.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/ValueOrderings.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/Model.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {
namespace {

// An edge with its vertices as it lists them.
struct ListedEdge {
  // The kernel is asked once here, since Chain looks at the same edge again as the neighbour of
  // the one before and of the one after it.
  explicit ListedEdge(int tag) : edge(tag) {
    BXUtils bx;
    hasNoLength = bx.EdgeGetZeroLengthPoint(tag);
    vertices = bx.EdgeGetVertices(tag);
  }

  int edge;
  bool hasNoLength;
  std::vector<int> vertices;
};

// Edges meet where their vertices lie on each other; at one without a length only in the same vertex.
bool Meet(int vertex, int other, bool mustBeSame) {
  // The ends of an edge without a length lie in one place, so a test by position would match
  // either of them and could not tell which way the edge runs.
  return vertex == other || (!mustBeSame && BXUtils().EntitiesAreCoincident(vertex, other));
}

// Needs an edge with two vertices. The sense is that of the curve: an edge that runs backward and
// whose geometry sense is false gets true, since the two reversals cancel out.
LoopTopology::Edge MakeEdge(const ListedEdge& listed, bool isForward) {
  LoopTopology::Edge edge;
  edge.edge = listed.edge;
  edge.startVertex = listed.vertices[isForward ? 0 : 1];
  edge.endVertex = listed.vertices[isForward ? 1 : 0];
  edge.sense = isForward == BXUtils().TopolGetGeometrySense(listed.edge);
  return edge;
}

LoopTopology MakeLoopOfOne(int edge) {
  const ListedEdge listed(edge);
  LoopTopology topology;
  // Anything but two different vertices means closed. Such an edge names no vertices and keeps the
  // default sense, so callers see 0 for both ends.
  topology.isClosed = listed.vertices.size() != 2 || listed.vertices[0] == listed.vertices[1];
  topology.edges.push_back(topology.isClosed ? LoopTopology::Edge{.edge = edge} : MakeEdge(listed, true));
  return topology;
}

double Distance(int vertex, int other) {
  return (BXUtils().VertexGetPosition(vertex) - BXUtils().VertexGetPosition(other)).Length();
}

// Takes the smaller of the two distances for each vertex: with 3 and 7 against 4 and 5 it compares
// 3 with 4 and answers true. A tie goes to the first vertex.
bool IsNearer(int vertex, int other, const ListedEdge& edge) {
  const auto distanceOf = [&](int end) {
    return std::min(Distance(end, edge.vertices[0]), Distance(end, edge.vertices[1]));
  };
  return distanceOf(vertex) <= distanceOf(other);
}

// Each edge begins where the one before it ends, and the first one runs towards the second, forward if it touches it
// with both ends. A row that is torn is none, but its edges still have their order: it goes on at the nearer end.
LoopTopology Chain(const std::vector<ListedEdge>& listed) {
  LoopTopology topology;
  std::set<int> seen;
  const auto isPiece = [&](const ListedEdge& each) {
    // An edge that is listed twice, or has fewer than two vertices, leaves no order to speak of.
    // The answer then has no edges at all, unlike that for a torn row.
    return seen.insert(each.edge).second && each.vertices.size() >= 2;
  };
  if (!std::ranges::all_of(listed, isPiece)) return {.result = QOR::ResultTypeLoopNotChained};

  for (std::size_t i = 0; i < listed.size(); ++i) {
    const ListedEdge& own = listed[i];
    // The 0 for the first edge is a filler that is not compared with anything, as each use of it
    // asks for i first.
    const int start = own.vertices[0], end = own.vertices[1], last = i ? topology.edges.back().endVertex : 0;
    const auto meetsLast = [&](int vertex) {
      return i && Meet(vertex, last, own.hasNoLength || listed[i - 1].hasNoLength);
    };
    const auto meetsNext = [&](int vertex) {
      if (i + 1 == listed.size()) return false;
      const ListedEdge& next = listed[i + 1];
      const auto isThere = [&](int other) { return Meet(vertex, other, own.hasNoLength || next.hasNoLength); };
      return isThere(next.vertices[0]) || isThere(next.vertices[1]);
    };
    // The start is tried first, so an edge that touches the one before with both ends runs
    // forward. Take edges with vertices (1,2), (3,2) and (3,4): the first runs 1 to 2, the second
    // meets 2 with its end and is turned to 2 to 3, the third runs 3 to 4.
    bool isForward = meetsLast(start);
    if (!isForward && !meetsLast(end)) {
      // The first edge gets here, having none before it, and so does an edge after a gap. Both
      // take their direction from the next edge, but for the first one this is no fault as long as
      // one of its ends meets it.
      isForward = meetsNext(end);
      const bool isAlone = !isForward && !meetsNext(start);
      // Nothing touches, so distance decides: a later edge starts at the end nearer to the last
      // one, the first edge ends at the end nearer to the second. There is a second one, since a
      // single edge does not come to Chain.
      if (isAlone) isForward = i ? Distance(start, last) <= Distance(end, last) : IsNearer(end, start, listed[1]);
      if (i || isAlone) topology.result = QOR::ResultTypeLoopNotChained;
    }
    topology.edges.push_back(MakeEdge(own, isForward));
  }
  // A torn row cannot be closed. Two edges that both have vertices (1,2) run 1 to 2 and 2 to 1,
  // and so close.
  topology.isClosed = !topology.result && Meet(topology.edges.front().startVertex, topology.edges.back().endVertex,
                                               listed.front().hasNoLength || listed.back().hasNoLength);
  return topology;
}

std::vector<Relation*> GetLoopOffsets(const Reference* edge) {
  std::vector<Relation*> relations = edge->GetRelationsOfType(QOR::RelationTypeOffset, false);
  std::erase_if(relations, [](const Relation* relation) { return !relation->IsLoopOffsetRelation(); });
  return relations;
}
bool HasLoopOffset(const Reference* edge) { return !GetLoopOffsets(edge).empty(); }

// Offsets of the loop as a whole.
std::vector<Relation*> GetOffsetsOfWhole(const Interaction& interaction, Loop* loop) {
  const LoopReference* const whole = interaction.FindInLoopReferenceMap(loop, nullptr);
  if (!whole) return {};
  std::vector<Relation*> relations = whole->GetRelationsOfType(QOR::RelationTypeOffset, false);
  // An offset that maps single edges is not one of the whole; GetLoopOffsets looks for offsets on
  // the references of the edges themselves.
  std::erase_if(relations, [](const Relation* relation) { return !relation->GetOffsetLoopEdgeMapping().empty(); });
  return relations;
}

// A closed edge is listed twice at its vertex, once for each end, so two equal entries mean that
// nothing else ends there.
bool IsOnlyVertexOfClosedEdge(BXUtils& kernel, int vertex) {
  const std::vector<int> edges = kernel.VertexGetOrientedEdges(vertex);
  return edges.size() == 2 && edges[0] == edges[1] && kernel.EdgeTypeIs3651(edges[0]);
}

}  // namespace

ProfileModelUtils::ProfileModelUtils() = default;
ProfileModelUtils::~ProfileModelUtils() = default;

// A single edge has no neighbour to take a direction from, so it runs forward without Chain.
LoopTopology ProfileModelUtils::ComputeLoopTopology(const std::vector<Reference*>& edges) {
  if (edges.empty()) return {.result = QOR::ResultTypeLoopNotChained};
  std::vector<ListedEdge> listed;
  for (const Reference* const edge : edges) listed.emplace_back(edge->GetEntityTag());
  return listed.size() == 1 ? MakeLoopOfOne(listed[0].edge) : Chain(listed);
}

// Where an edge has gone from a closed row, the others begin after the gap.
LoopTopology ProfileModelUtils::ComputeLoopTopology(const Loop& loop) {
  std::vector<Reference*> references = loop.GetReferences();
  LoopTopology topology = ComputeLoopTopology(references);
  // The last edge is not compared with the first, so an open row whose ends are already first and
  // last is left as it is. For edges A, B, C, D with a gap after B, the index is 1 and the
  // rotation by 2 gives C, D, A, B. That mends one gap; with a second one the result stays an
  // error.
  const auto gap = std::ranges::adjacent_find(topology.edges, [](const auto& edge, const auto& next) {
    return !Meet(edge.endVertex, next.startVertex, false);
  });
  if (topology.result && gap != topology.edges.end()) {
    std::ranges::rotate(references, references.begin() + (gap - topology.edges.begin()) + 1);
    topology = ComputeLoopTopology(references);
  }
  // The references were rotated along with the edges, so an index means the same edge in both.
  // When Chain has given up there are no edges and nothing is looked up.
  for (std::size_t i = 0; i < topology.edges.size(); ++i) {
    LoopTopology::Edge& edge = topology.edges[i];
    edge.isCapped = loop.EdgeIsCapEdge(references[i], &edge.capType);
    edge.startMode = loop.GetEdgePointConstrainMode(references[i], Loop::End::Start);
    edge.endMode = loop.GetEdgePointConstrainMode(references[i], Loop::End::End);
  }
  return topology;
}

// An offset of the loop as a whole takes its caps along, and so does one of the edges beside a cap.
bool ProfileModelUtils::EntityIsCapEdgeInLoopOffsetRelation(int entity) {
  if (!interaction_ || interaction_->GetLoops().empty() || !interaction_->EntityIsProfileEdge(entity)) return false;
  const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
  Loop* const loop = reference ? reference->GetOwningLoop() : nullptr;
  if (!loop || !loop->EdgeIsCapEdge(reference)) return false;
  if (!GetOffsetsOfWhole(*interaction_, loop).empty()) return true;
  return std::ranges::any_of(loop->GetNearestNonCapEdges(reference), HasLoopOffset);
}

std::vector<Relation*> ProfileModelUtils::ProfileEdgeGetUsingLoopOffsetRelations(int edge) {
  std::vector<Relation*> found;
  if (!interaction_ || interaction_->GetLoops().empty()) return found;
  const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
  Loop* const loop = reference ? reference->GetOwningLoop() : nullptr;
  if (!loop) return found;
  const auto add = [&found](const std::vector<Relation*>& relations) {
    for (Relation* const relation : relations) {
      // One relation can be reached in several ways, say through both neighbours of a cap, and is
      // to be listed once.
      if (std::ranges::find(found, relation) == found.end()) found.push_back(relation);
    }
  };
  add(GetLoopOffsets(reference));
  add(GetOffsetsOfWhole(*interaction_, loop));
  if (loop->EdgeIsCapEdge(reference)) {
    for (const Reference* const neighbour : loop->GetNearestNonCapEdges(reference)) add(GetLoopOffsets(neighbour));
  }
  return found;
}

// Those of its identical class. While an edit brings that class together its members still lie apart.
std::vector<int> ProfileModelUtils::ProfileVertexGetCoincidentVertices(int vertex) {
  // Has to come before the lookup, as the class may only come into being through it.
  SeedGeometricFind(vertex);
  std::vector<RefDefPair> members;
  EquivalenceClass* const identical =
      EquivalenceClass::RefDefPairGetUsingIdenticalClass(interaction_, {vertex, nullptr}, nullptr, &members);
  // In each of these cases the vertex stands alone, and the callers get a list of one instead of
  // an empty one.
  if (!identical || members.empty() || interaction_->IsEquivalenceClassUsedInOperation(identical)) return {vertex};
  std::vector<int> vertices;
  for (const RefDefPair& member : members) {
    if (interaction_->GetBXUtils().EntityIsVertex(member.entity)) vertices.push_back(member.entity);
  }
  return vertices;
}

// The reference stays good while other vertices are added, as a std::map does not move its
// entries, but not beyond Clear.
const std::vector<int>& ProfileModelUtils::ProfileVertexGetAllEdges(int vertex) {
  const auto known = vertexEdges_.find(vertex);
  if (known != vertexEdges_.end()) return known->second;
  BXUtils& kernel = interaction_->GetBXUtils();
  std::vector<int> edges;
  const auto add = [&edges](const std::vector<int>& more) {
    for (const int edge : more) {
      if (std::ranges::find(edges, edge) == edges.end()) edges.push_back(edge);
    }
  };
  // The vertex's own edges go in first, so that the front of the list is one of them if it has
  // any. Repeats are dropped, so a closed edge counts once here.
  add(kernel.VertexGetOrientedEdges(vertex));
  for (const int coincident : ProfileVertexGetCoincidentVertices(vertex))
    add(kernel.VertexGetOrientedEdges(coincident));
  add(ProfileVertexGetTJunctions(vertex));
  return vertexEdges_[vertex] = std::move(edges);
}

int ProfileModelUtils::ProfileVertexIsOpenEnd(int vertex) {
  // The kernel's test is the cheaper one and spares the search. After it, a single further edge
  // that touches from another body makes the list two long and the answer 0.
  if (!interaction_->GetBXUtils().VertexGetSingleOpenEdge(vertex)) return 0;
  const std::vector<int>& edges = ProfileVertexGetAllEdges(vertex);
  return edges.size() == 1 ? edges.front() : 0;
}

// Counts ends, not edges: a closed edge and a line at its vertex make 2 + 1 = 3 and pass, two
// lines that meet make 2 and do not. The lists are added to, not cleared, and are filled even if
// the answer is false. Edges that merely pass through the vertex do not count.
bool ProfileModelUtils::ProfileVertexIsAtYJunction(int vertex, std::vector<int>* vertices, std::vector<int>* edges) {
  std::size_t ends = 0;
  for (const int member : ProfileVertexGetCoincidentVertices(vertex)) {
    const std::vector<int> ending = interaction_->GetBXUtils().VertexGetOrientedEdges(member);
    ends += ending.size();
    if (vertices) vertices->push_back(member);
    if (edges) edges->insert(edges->end(), ending.begin(), ending.end());
  }
  return ends >= 3;
}

bool ProfileModelUtils::ProfileVertexEdgesDiffer(int vertex) {
  const std::vector<int>& edges = ProfileVertexGetAllEdges(vertex);
  return std::ranges::any_of(edges, [&](int edge) {
    return edge != edges.front() && !interaction_->GetBXUtils().EntitiesAreCoincident(edges.front(), edge);
  });
}

// Gathers the vertices by position, knits those that share one, then deletes the redundant ones.
// With a list, only its vertices open a place and the rest of the body can merely join one; an
// empty list counts as none.
bool ProfileModelUtils::ProfileBodyMergeCoiVertices(QOR::Version version, const QORBody& body,
                                                    const std::set<int>* vertices) {
  BXUtils& kernel = interaction_->GetBXUtils();
  std::map<Vec, std::set<int>, PositionLessThan> places;
  std::set<int> redundant;
  const auto isMergeable = [this](int vertex) {
    int result = 0;
    return interaction_->VertexIsMergeable(vertex, result);
  };
  const auto add = [&](int vertex, bool isNewPlace) {
    // Such a vertex is to vanish, not to be merged, so it must not take a place, where it could
    // become the one that is kept.
    if (IsOnlyVertexOfClosedEdge(kernel, vertex)) {
      redundant.insert(vertex);
      return;
    }
    const Vec place = kernel.VertexGetPosition(vertex);
    if (isNewPlace || places.contains(place)) places[place].insert(vertex);
  };
  const bool isRestricted = vertices && !vertices->empty();
  if (isRestricted) {
    for (const int vertex : *vertices) {
      if (isMergeable(vertex) && !kernel.VertexGetOrientedEdges(vertex).empty()) add(vertex, true);
    }
  }
  for (const int vertex : body.GetVertices(version)) {
    if (!kernel.VertexGetOrientedEdges(vertex).empty() && !kernel.VertexGetEdgesSplitZeroLength(vertex) &&
        isMergeable(vertex)) {
      add(vertex, !isRestricted);
    }
  }

  std::vector<std::pair<int, int>> keptAndMerged;
  for (const auto& [place, together] : places) {
    for (const int vertex : together) {
      // The set is sorted, so the lowest tag is kept: 4, 7 and 9 in one place give the pairs (4,7)
      // and (4,9). A place with one vertex gives none.
      if (vertex != *together.begin()) keptAndMerged.emplace_back(*together.begin(), vertex);
    }
  }
  if (!keptAndMerged.empty() && !Model::KnitBodies(interaction_, body, keptAndMerged)) return false;
  return redundant.empty() || Model::DeleteRedundantTopology(interaction_, body, {redundant.begin(), redundant.end()});
}

std::vector<Dir> ProfileModelUtils::GetProfilePlaneDirections() const {
  const SharedList<Profile*> profiles = BaseOf(interaction_)->GetProfiles();
  if (profiles.empty()) return {};
  Vec position;
  Dir normal, x;
  (*profiles.begin())->GetPlaneDefinition(position, normal, x);
  // A profile keeps only its normal and its x axis, so y is derived from these two.
  return {x, GetNormalDir(normal, x)};
}

}  // namespace VOVERAD019
