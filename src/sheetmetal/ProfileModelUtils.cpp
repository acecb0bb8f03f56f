#include "sheetmetal/ProfileModelUtils.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"

namespace VOVERAD019 {
namespace {

// An edge with its vertices as it lists them.
struct ListedEdge {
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
  return vertex == other || (!mustBeSame && BXUtils().EntitiesAreCoincident(vertex, other));
}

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
  topology.isClosed = listed.vertices.size() != 2 || listed.vertices[0] == listed.vertices[1];
  topology.edges.push_back(topology.isClosed ? LoopTopology::Edge{.edge = edge} : MakeEdge(listed, true));
  return topology;
}

// Each edge begins where the one before it ends. The first one runs towards the second, forward if it touches it with
// both ends.
LoopTopology Chain(const std::vector<ListedEdge>& listed) {
  LoopTopology topology;
  topology.result = QOR::ResultTypeLoopNotChained;
  std::set<int> seen;
  for (std::size_t i = 0; i < listed.size(); ++i) {
    const ListedEdge &own = listed[i], &other = listed[i ? i - 1 : 1];
    if (!seen.insert(own.edge).second || own.vertices.size() < 2 || other.vertices.size() < 2) return topology;
    const bool mustBeSame = own.hasNoLength || other.hasNoLength;
    const auto isAtOther = [&](int vertex) {
      if (i) return Meet(vertex, topology.edges.back().endVertex, mustBeSame);
      return Meet(vertex, other.vertices[0], mustBeSame) || Meet(vertex, other.vertices[1], mustBeSame);
    };
    const bool isForward = isAtOther(own.vertices[i ? 0 : 1]);
    if (!isForward && !isAtOther(own.vertices[i ? 1 : 0])) return topology;
    topology.edges.push_back(MakeEdge(own, isForward));
  }
  topology.isClosed = Meet(topology.edges.front().startVertex, topology.edges.back().endVertex,
                           listed.front().hasNoLength || listed.back().hasNoLength);
  topology.result = QOR::ResultTypeSuccess;
  return topology;
}

bool HasLoopOffset(const Reference* edge) {
  return std::ranges::any_of(edge->GetRelationsOfType(QOR::RelationTypeOffset, false),
                             [](const Relation* relation) { return relation->IsLoopOffsetRelation(); });
}

}  // namespace

ProfileModelUtils::ProfileModelUtils() = default;
ProfileModelUtils::~ProfileModelUtils() = default;

LoopTopology ProfileModelUtils::ComputeLoopTopology(const std::vector<Reference*>& edges) {
  if (edges.empty()) return {.result = QOR::ResultTypeLoopNotChained};
  std::vector<ListedEdge> listed;
  for (const Reference* const edge : edges) listed.emplace_back(edge->GetEntityTag());
  return listed.size() == 1 ? MakeLoopOfOne(listed[0].edge) : Chain(listed);
}

LoopTopology ProfileModelUtils::ComputeLoopTopology(const Loop& loop) {
  const std::vector<Reference*> references = loop.GetReferences();
  LoopTopology topology = ComputeLoopTopology(references);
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
  if (const LoopReference* const whole = interaction_->FindInLoopReferenceMap(loop, nullptr)) {
    const auto isOfWhole = [](const Relation* relation) { return relation->GetOffsetLoopEdgeMapping().empty(); };
    if (std::ranges::any_of(whole->GetRelationsOfType(QOR::RelationTypeOffset, false), isOfWhole)) return true;
  }
  return std::ranges::any_of(loop->GetNearestNonCapEdges(reference), HasLoopOffset);
}

}  // namespace VOVERAD019
