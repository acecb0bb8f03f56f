// Points that an entity owns, loops that it belongs to.

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "sheetmetal/Loop.h"

namespace VOVERAD019 {

void ConnectedTopology::AddConnectedVirtualVertexData(const RefDefPair& pair) {
  const Reference* const reference = FindReference(pair);
  if (!reference) return;
  for (VirtualVertex* const vertex : reference->GetVirtualVertices()) AddVirtualVertexData(*vertex, true);
}

void ConnectedTopology::AddConnectedCentrePoints(const RefDefPair& pair) {
  const Reference* const reference = FindReference(pair);
  if (!reference) return;
  for (Object* const user : reference->GetObjects()) {
    auto* const point = dynamic_cast<CentrePoint*>(user);
    if (!point || !manager_.MarkProcessed(*point)) continue;
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::CentrePoint, .object = point});
    manager_.GetBehaviourGraph().AddVirtualGeometryToEntity(point->GetGeometryReference()->GetRefDefPair(),
                                                            point->GetOwnerEntityReference()->GetRefDefPair(), 1);
  }
}

void ConnectedTopology::AddConnectedCoincidentPoints(const RefDefPair& pair) {
  std::vector<int> entities = {pair.entity};
  if (interaction_.EntityIsProfileVertex(pair.entity)) {
    for (const int edge : kernel_.VertexGetOrientedEdges(pair.entity)) entities.push_back(edge);
  }
  for (const int entity : entities) {
    const Reference* const reference = FindReference({entity, pair.instance});
    if (!reference) continue;
    for (Object* const user : reference->GetObjects()) {
      auto* const point = dynamic_cast<CoincidentPoint*>(user);
      if (!point || !manager_.MarkProcessed(*point)) continue;
      manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::CoincidentPoint, .object = point});
      const RefDefPair geometry = point->GetGeometryReference()->GetRefDefPair();
      BehaviourGraph& graph = manager_.GetBehaviourGraph();
      graph.AddVirtualGeometryToEntity(geometry, point->GetOwnerEntityReference()->GetRefDefPair(), 1);
      if (const Reference* const proxy = point->GetProxyReference()) {
        graph.AddVirtualGeometryToEntity(proxy->GetRefDefPair(), geometry, 0);
      }
    }
  }
}

void ConnectedTopology::AddConnectedLoopData(const RefDefPair& pair) {
  if (interaction_.GetLoops().empty()) return;
  std::vector<int> edges;
  if (kernel_.EntityIsEdge(pair.entity)) edges = {pair.entity};
  if (kernel_.EntityIsVertex(pair.entity)) edges = kernel_.VertexGetOrientedEdges(pair.entity);
  for (const int edge : edges) {
    const Reference* const reference = FindReference({edge, pair.instance});
    Loop* const loop = reference ? reference->GetOwningLoop() : nullptr;
    if (!loop || !manager_.MarkProcessed(*loop)) continue;
    if (manager_.GetExpansion().AreReferencesRigidlyCollected(loop->GetReferences())) continue;
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Loop, .object = loop});
    manager_.GetBehaviourGraph().AddLoop(*loop);
  }
}

void ConnectedTopology::AddConnectedScaledVertexData(int point) {
  if (scaledPoints_.insert(point).second && manager_.IsEffectivelyScaled({point, nullptr})) AddScaledVertex(point);
}

}  // namespace VOVERAD019
