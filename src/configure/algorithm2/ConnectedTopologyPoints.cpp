// Points that an entity owns, loops that it belongs to.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

// Without a reference for the pair there are no virtual vertices to follow, so nothing is added.
// Each vertex that the reference lists goes to the solver, unless ProcessVirtualVertexData sorts
// it out.
void ConnectedTopology::AddConnectedVirtualVertexData(const RefDefPair& pair) {
  const Reference* const reference = FindReference(pair);
  if (!reference) return;
  for (VirtualVertex* const vertex : reference->GetVirtualVertices()) ProcessVirtualVertexData(*vertex, true);
}

// The vertex is marked before the other tests, so one that is relaxed or left out below is not
// looked at again when another of its defining entities leads here.
void ConnectedTopology::ProcessVirtualVertexData(VirtualVertex& vertex, bool addToSolver) {
  if (!manager_.MarkProcessed(vertex) || manager_.IsVirtualVertexRelaxed(&vertex)) return;
  std::vector<int> entities;
  for (const Reference* const defining : vertex.GetDefiningReferenceArray())
    entities.push_back(defining->GetEntityTag());
  // This is settled before the virtual point joins the list: only the defining entities have to be
  // topology, while the test for a common body below covers the point as well.
  const bool isOnTopology =
      std::ranges::all_of(entities, [this](int entity) { return kernel_.EntityIsTopology(entity); });
  entities.push_back(vertex.GetVirtualPointEntityTag());
  if (isOnTopology && manager_.Relations().AreEntitiesOnOneCoordinateSystemBody(entities)) return;

  const ConfigureFoundData data{.type = ConfigureFoundDataType::VirtualVertex, .object = &vertex};
  // With addToSolver false the vertex is only recorded as found data. Neither the solver nor the
  // behaviour graph hears of it, and a later call with true stops at the mark above.
  if (!addToSolver) {
    manager_.AddFoundData(data);
    return;
  }
  manager_.AddFoundDataToSolver(data);
  manager_.GetBehaviourGraph().AddVirtualVertex(vertex);
}

// Yields the point about which something pivots, with the defining entities that are not held. A
// real vertex is its own point and needs no more. For a virtual one a common vertex is looked up
// first and created only if there is none. An empty PivotPoint, with no entity, tells the caller
// that no point could be set up.
ConnectedTopology::PivotPoint ConnectedTopology::SetUpVirtualVertex(const PivotVertexData& pivot,
                                                                    const std::set<int>& heldEntities,
                                                                    bool isRecorded) {
  PivotPoint point;
  if (!pivot.isVirtual) point.entity = pivot.vertex;
  std::vector<Reference*> references;
  for (const int entity : pivot.definingEntities) {
    if (!heldEntities.contains(entity)) point.freeEntities.push_back({entity, nullptr});
    if (pivot.isVirtual) references.push_back(Reference::Create(&interaction_, entity, nullptr));
  }
  if (!pivot.isVirtual) return point;
  // At least one defining entity of a virtual pivot must be held. With three of them and one held,
  // two are free and the work goes on; with none held, three equal three and the result is empty.
  // A reference that could not be created ends it, too, since the vertex is defined by all of
  // them.
  if (point.freeEntities.size() == pivot.definingEntities.size() || std::ranges::count(references, nullptr)) return {};

  NonPersistentObjectManager& found = interaction_.GetNonPersistentObjectManager();
  // The position goes along with the references, and an existing vertex is taken before a second
  // one is made for the same entities.
  VirtualVertex* vertex = interaction_.FindCommonVirtualVertex(references, &pivot.position);
  if (!vertex) {
    const int entity =
        VirtualVertexFoundation::s_computeVirtualVertexPosition(&interaction_, references, pivot.position);
    // A tag of zero means that no position was computed, so no vertex is created from it.
    vertex = entity ? VirtualVertex::CreateForEntity(&interaction_, references, entity) : nullptr;
    if (!vertex) return {};
    found.AddFoundObject(vertex, 0);
  }
  // This also covers a created vertex that the lookup above returned, so its level is set to 0
  // again. Tipping keeps the vertex only when the caller asks for that with isRecorded.
  if (found.IsCreatedVirtualVertex(vertex)) {
    found.SetFoundLevel(vertex, 0);
    if (isRecorded) manager_.Tipping().KeepVirtualVertex(*vertex);
  }
  point.entity = vertex->GetVirtualPointEntityTag();
  point.virtualVertex = vertex;
  return point;
}

// Each centre point goes to the solver once, and the graph links its geometry to the entity that
// owns it, so that a change can be followed from one to the other.
void ConnectedTopology::AddConnectedCentrePoints(const RefDefPair& pair) {
  const Reference* const reference = FindReference(pair);
  if (!reference) return;
  for (CentrePoint* const point : OwnedPointsOf<CentrePoint>(*reference)) {
    if (!manager_.MarkProcessed(*point)) continue;
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::CentrePoint, .object = point});
    manager_.GetBehaviourGraph().AddVirtualGeometryToEntity(point->GetGeometryReference()->GetRefDefPair(),
                                                            point->GetOwnerEntityReference()->GetRefDefPair(), 1);
  }
}

// At a profile vertex the points owned by the edges that meet there count as well. All of them are
// looked up in the instance of the given pair.
void ConnectedTopology::AddConnectedCoincidentPoints(const RefDefPair& pair) {
  std::vector<int> entities = {pair.entity};
  if (interaction_.EntityIsProfileVertex(pair.entity)) {
    for (const int edge : kernel_.VertexGetOrientedEdges(pair.entity)) entities.push_back(edge);
  }
  for (const int entity : entities) {
    const Reference* const reference = FindReference({entity, pair.instance});
    if (!reference) continue;
    for (CoincidentPoint* const point : OwnedPointsOf<CoincidentPoint>(*reference)) {
      // The vertex and its edges are searched in turn, so a point that was already taken is passed
      // over here.
      if (!manager_.MarkProcessed(*point)) continue;
      manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::CoincidentPoint, .object = point});
      const RefDefPair geometry = point->GetGeometryReference()->GetRefDefPair();
      BehaviourGraph& graph = manager_.GetBehaviourGraph();
      graph.AddVirtualGeometryToEntity(geometry, point->GetOwnerEntityReference()->GetRefDefPair(), 1);
      // A proxy is linked to the geometry of the point, not to the owner; it reaches the owner
      // only through that geometry.
      if (const Reference* const proxy = point->GetProxyReference()) {
        graph.AddVirtualGeometryToEntity(proxy->GetRefDefPair(), geometry, 0);
      }
    }
  }
}

// Starts from an edge, or from the edges at a vertex; for other entities the list stays empty and
// nothing happens. Two edges of one loop that meet at the vertex add it once, as the second finds
// it marked.
void ConnectedTopology::AddConnectedLoopData(const RefDefPair& pair) {
  if (interaction_.GetLoops().empty()) return;
  std::vector<int> edges;
  if (kernel_.EntityIsEdge(pair.entity)) edges = {pair.entity};
  if (kernel_.EntityIsVertex(pair.entity)) edges = kernel_.VertexGetOrientedEdges(pair.entity);
  for (const int edge : edges) {
    const Reference* const reference = FindReference({edge, pair.instance});
    Loop* const loop = reference ? reference->GetOwningLoop() : nullptr;
    // Without an offset it ties nothing.
    const bool isTied =
        loop && !BaseOf(interaction_).GetProfileModelUtils().ProfileEdgeGetUsingLoopOffsetRelations(edge).empty();
    // The test for an offset comes before the mark. An edge without one therefore does not use up
    // the loop for a neighbour that has one.
    if (!isTied || !manager_.MarkProcessed(*loop)) continue;
    // If all its references are collected rigidly, the loop has nothing left for the solver to
    // decide.
    if (manager_.GetExpansion().AreReferencesRigidlyCollected(loop->GetReferences())) continue;
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Loop, .object = loop});
    manager_.GetBehaviourGraph().AddLoop(*loop);
  }
}

// The insertion comes first, so a point is tested once, whatever the answer was.
void ConnectedTopology::AddConnectedScaledVertexData(int point) {
  if (scaledPoints_.insert(point).second && manager_.IsEffectivelyScaled({point, nullptr})) AddScaledVertex(point);
}

// One point of an identical class stands for all.
void ConnectedTopology::AddScaledVertex(int point) {
  // Anything but a vertex passes. A vertex passes only if at least one of its profile edges is
  // effectively selected; one without such edges stays out.
  const bool isHeldByWire =
      !kernel_.EntityIsVertex(point) ||
      std::ranges::any_of(interaction_.GetProfileModelUtils().ProfileVertexGetAllEdges(point), [this](int edge) {
        return manager_.IsEffectivelySelected({edge, nullptr});
      });
  if (!isHeldByWire) return;
  // If points 5 and 7 share a class, 5 enters the class in the set and is added, and 7 then stops
  // here. A point without a class is added on its own account.
  EquivalenceClass* const identical = manager_.Relations().RefDefPairGetUsingIdenticalClass({point, nullptr});
  if (identical && !scaledClasses_.insert(identical).second) return;
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ScaledEdgeOrVertex, .entity = point});
}

}  // namespace VOVERAD019
