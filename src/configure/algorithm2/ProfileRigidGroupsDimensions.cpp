// What dimensions hold to an edge that is dragged, and what pins its ends when it is lifted.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/ProfileRigidGroups.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "configure/purity/PurityManager.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"

namespace VOVERAD019 {

// Tries three sources and stops at the first that answers: the two ends of the edge, its two
// tangent neighbours, then its virtual vertices. It gives nothing unless exactly one entity is
// rigidly selected and the operation is a positional drag. The result holds at most one group.
ProfileRigidGroups::Groups ProfileRigidGroups::GetRigidEntitiesBasedOnDimensions(const RefDefPair& edge) {
  QOR::OperationType drag{};
  const bool isSingle = manager_.GetRigidlySelected().size() == 1;
  if (!isSingle || !manager_.GetOperationsManager()->GetPositionalDragType(drag)) return {};
  // Passed on unchanged to every distance check below; only a rotating drag turns it off.
  const bool countDirected = drag != QOR::OperationTypeDragRotate;

  const std::vector<int> vertices = kernel_.EdgeGetVertices(edge.entity);
  if (vertices.size() == 2) {
    // References are looked up in the instance of the edge, so the answer can differ between a
    // pair with an instance and the same edge without one.
    const Reference* const ends[] = {FindReference({vertices[0], edge.instance}),
                                     FindReference({vertices[1], edge.instance})};
    if (ends[0] && ends[1] && ConnectedProfiles::ReferencesShareDistanceRelation(*ends[0], *ends[1], countDirected)) {
      return {vertices};
    }
  }
  std::vector<int> group = NeighbourTangentEdgesRigidByDimension(edge, countDirected);
  if (group.empty()) group = FindDistanceRelatedVirtualVertexPair(edge, countDirected);
  return group.empty() ? Groups() : Groups{group};
}

// Covers an edge that sits between two tangent neighbours whose distance, or that of their
// centres, is fixed. If edge 10 shares vertex 1 with arc 11 and vertex 2 with arc 12 and is
// tangent to both there, the group is {11, 12, 1, 2}: the neighbours, then the touching vertices.
std::vector<int> ProfileRigidGroups::NeighbourTangentEdgesRigidByDimension(const RefDefPair& edge, bool countDirected) {
  const auto tangent = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(edge.entity, false);
  if (tangent.edges.size() != 2) return {};
  const Reference* const first = FindReference({tangent.edges[0], edge.instance});
  const Reference* const second = FindReference({tangent.edges[1], edge.instance});
  const bool areHeld = first && second &&
                       (ConnectedProfiles::ReferencesShareDistanceRelation(*first, *second, countDirected) ||
                        ConnectedProfiles::ReferencesHaveCentresWithDistanceRelation(*first, *second, countDirected));
  if (!areHeld) return {};
  std::vector<int> group = tangent.edges;
  for (const auto& [vertex, edges] : tangent.byVertex) group.push_back(vertex);
  return group;
}

std::vector<int> ProfileRigidGroups::FindDistanceRelatedVirtualVertexPair(const RefDefPair& edge,
                                                                          bool countDirected) const {
  const Reference* const reference = FindReference(edge);
  if (!reference) return {};
  const std::vector<VirtualVertex*> points = reference->GetVirtualVertices();
  // Each pair is tried once, and the first that shares a distance relation wins; with three points
  // the order is 0-1, 0-2, 1-2. Points without a reference are passed over.
  for (std::size_t i = 0; i < points.size(); ++i) {
    for (std::size_t j = i + 1; j < points.size(); ++j) {
      const Reference *const first = points[i]->GetPointReference(), *const second = points[j]->GetPointReference();
      if (first && second && ConnectedProfiles::ReferencesShareDistanceRelation(*first, *second, countDirected)) {
        return {first->GetEntityTag(), second->GetEntityTag()};
      }
    }
  }
  return {};
}

// Treats each end on its own, so an edge can yield one group per end, or more where arcs of
// different classes touch it.
ProfileRigidGroups::Groups ProfileRigidGroups::IdentifyRigidEntitiesAtProfileEdgeEnds(int edge) {
  const auto tangent = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(edge, false);
  Groups groups;
  const auto add = [&groups](const std::vector<int>& group) {
    if (!group.empty()) groups.push_back(group);
  };
  for (const int vertex : kernel_.EdgeGetVertices(edge)) {
    if (const auto there = tangent.byVertex.find(vertex); there != tangent.byVertex.end()) {
      // Arcs of one identical class are judged together and form one group. Arcs without a class
      // all land under the null key and are dropped.
      std::map<EquivalenceClass*, std::vector<int>, TaggedEntityPtrLessThan> byClass;
      for (const int arc : there->second) {
        byClass[manager_.Relations().RefDefPairGetUsingIdenticalClass({arc, nullptr})].push_back(arc);
      }
      byClass.erase(nullptr);
      for (const auto& [members, arcs] : byClass) add(AddArcsWithOtherIdenticalTangents(edge, vertex, arcs));
      // An end with tangent edges never falls through to the pivot search, even if no group came
      // out of it.
      continue;
    }
    const std::vector<int> others = kernel_.VertexGetOtherEdges(edge, vertex);
    // Nothing else meets this end, so the vertex itself is what goes along.
    if (others.empty()) {
      add({vertex});
    } else if (!manager_.IsReblend(edge)) {
      const int pivot = ProfileEdgeEndPivot(edge, others.front(), vertex, {tangent.edges.begin(), tangent.edges.end()});
      if (pivot) add({pivot});
    }
  }
  return groups;
}

// Arcs that are also tangent to something else than the edge cannot let it go.
std::vector<int> ProfileRigidGroups::AddArcsWithOtherIdenticalTangents(int edge, int vertex,
                                                                       const std::vector<int>& arcs) {
  // One arc that is no circle, or that already goes with the selection, rules out the whole group.
  if (!std::ranges::all_of(arcs, [this](int arc) { return IsCircle(arc) && !IsCarried(arc); })) return {};
  const auto getClass = [this](int entity) {
    return manager_.Relations().RefDefPairGetUsingIdenticalClass({entity, nullptr});
  };
  const EquivalenceClass* const own = getClass(edge);
  for (const int arc : arcs) {
    for (const int other : manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(arc, false).edges) {
      const EquivalenceClass* const members = getClass(other);
      // This passes over the edge itself, which is also among the tangents of the arc: either its
      // class equals own, or it has no class at all. One other classed tangent is enough to return
      // the vertex followed by all the arcs.
      if (!members || members == own) continue;
      std::vector<int> group = {vertex};
      group.insert(group.end(), arcs.begin(), arcs.end());
      return group;
    }
  }
  return {};
}

// What pins the end of an edge where it meets a neighbour; 0 for nothing.
int ProfileRigidGroups::ProfileEdgeEndPivot(int edge, int neighbour, int vertex, const std::set<int>& tangent) {
  // The checks run from cheap to costly, and each return settles the matter. A neighbour that
  // already moves pins nothing; a plain neighbour pins the vertex unless it is tangent.
  if (IsHeld(neighbour)) return 0;
  const bool isSelected = manager_.IsEffectivelySelected({edge, nullptr});
  std::vector<int> unders;
  const bool isChamfer = manager_.IsChamfer(neighbour, &unders);
  // Asked only when the neighbour is no chamfer, so a chamfer's list of underlying edges is not
  // overwritten.
  const bool isReblend = !isChamfer && manager_.IsReblend(neighbour, nullptr, &unders);
  if (!isChamfer && !isReblend) return tangent.contains(neighbour) ? 0 : vertex;
  // Looks at the underlying edge on the far side of the chamfer or blend; if that moves too, this
  // end needs no pivot.
  if (unders.size() == 2 && IsHeld(unders[0] == edge ? unders[1] : unders[0])) return 0;
  if (isReblend && manager_.Purity().QueryEntityImpurity(neighbour)) return isSelected ? vertex : neighbour;

  VirtualVertexFoundation::Pivots pivots;
  VirtualVertexFoundation::s_findPivotPointsForEntity(&interaction_, &manager_.Purity(), {vertex}, edge, 0, true,
                                                      pivots);
  if (!pivots.empty() && pivots.front().isVirtual) {
    // A virtual vertex is preferred as the pivot. When none can be set up, the real vertex serves,
    // but only for an edge that is effectively selected.
    const int point = manager_.Topology().SetUpVirtualVertex(pivots.front(), {edge}, false).entity;
    if (point) return point;
  }
  return isSelected ? vertex : 0;
}

}  // namespace VOVERAD019
