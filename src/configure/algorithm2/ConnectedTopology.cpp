/*
 * Turns what touches an entity into groups for the solver and clusters for the behaviour graph.
 * Faces are taken apart into edges and vertices, and each of these that purity reports as held
 * gathers its neighbours into one topological group. Offsets and coincident unders have their own
 * entry points and do not pass through those groups. A set of processed entities, together with a
 * flag on each offset connection, keeps repeated calls from adding the same things again.
 */
#include "configure/algorithm2/ConnectedTopology.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

// Only faces are checked against the processed set here. For edges and vertices the check is made
// further down, so a wire edge may come by again without harm to the marks.
void ConnectedTopology::AddConnectedTopologicalData(int entity) {
  switch (kernel_.EntityGetClass(entity)) {
    case EntityClass::Face: {
      if (!processed_.insert(entity).second) return;
      const auto parts = kernel_.FaceGetEdgesAndVertices(entity);
      // Looks up the relations of all parts in one go, before the loop asks about them one at a
      // time.
      manager_.Find().FindRelationsAhead({parts.begin(), parts.end()});
      for (const int part : parts) AddConnectedTopologicalDataFromEdgeOrVertex(part);
      if (kernel_.FaceIsPlanar(entity)) AddArcsOfHeldCircles(entity);
      return;
    }
    case EntityClass::Edge: {
      const bool isOfWire = BaseOf(interaction_).IsProfileOrSketchEntity(entity);
      if (!isOfWire) AddConnectedTopologicalDataFromEdgeOrVertex(entity);
      // An ordinary edge of a body is done at this point. Wire edges go on to their ends, as do
      // edges at either end of the height of a cylinder.
      if (!isOfWire && !kernel_.EntityIsEdgeOfType3701(entity) && !IsEndOfCylinderHeight(entity)) return;
      for (const int vertex : kernel_.EdgeGetVertices(entity)) {
        if (vertex) AddConnectedTopologicalDataFromEdgeOrVertex(vertex);
      }
      return;
    }
    case EntityClass::Vertex:
      return AddConnectedTopologicalDataFromEdgeOrVertex(entity);
    default:
      return;
  }
}

// The edge may lie on several faces, and one cylinder among them that it bounds in height is
// enough.
bool ConnectedTopology::IsEndOfCylinderHeight(int edge) const {
  return std::ranges::any_of(kernel_.EdgeGetFaces(edge), [&](int face) {
    int first = 0, second = 0;
    return manager_.Profiles().GetCylinderHeight(face, &first, &second, nullptr) && (edge == first || edge == second);
  });
}

// A round rim that others have cut, as the flats of a hexagon head, is held as one. Relations are found for one arc.
void ConnectedTopology::AddArcsOfHeldCircles(int face) {
  const auto isHeld = [this](int arc) { return manager_.Purity().QueryEntityImpurityOfEnds(arc); };
  for (const int loop : kernel_.FaceGetLoops(face)) {
    std::vector<int> arcs = kernel_.LoopGetEdges(loop);
    // With a single edge in the loop there is no other arc that could share its circle.
    if (arcs.size() < 2) continue;
    std::erase_if(arcs, [this](int edge) { return !kernel_.EntityIsCircular(edge); });
    // Held arcs are moved to the front, and the returned range covers the rest. With H held and A
    // and B not, A and B are each compared with H alone. If none is held, the front is empty and
    // nothing is added.
    const auto others = std::ranges::stable_partition(arcs, isHeld);
    for (const int arc : others) {
      const auto isSameCircle = [&](int held) { return kernel_.EntitiesAreCoincident(held, arc); };
      if (std::any_of(arcs.begin(), others.begin(), isSameCircle)) AddTopologicalGroup(arc);
    }
  }
}

// Faces that meet where something else is held move as one with it. The face change sees to all others.
void ConnectedTopology::AddConnectedTopologicalDataFromEdgeOrVertex(int entity) {
  // The mark is set before purity is asked, so each entity gets one try here, whatever the answer.
  if (processed_.insert(entity).second && manager_.Purity().QueryEntityImpurityOfEnds(entity)) {
    AddTopologicalGroup(entity);
  }
}

void ConnectedTopology::AddTopologicalGroup(int entity) {
  // On a body with a coordinate system, an entity that is no initial seed needs a reference, and
  // relations that are not confined to one such body.
  if (!manager_.IsInitialSeedEntity(entity) && manager_.IsEntityOnBodyWithCoordinateSystem(entity)) {
    const Reference* const reference = FindReference({entity, nullptr});
    if (!reference || manager_.Relations().AreRelationsOfReferenceOnOneCoordinateSystemBody(*reference)) return;
  }
  // The entity has to stay first, because the graph below takes it apart from its neighbours by
  // position.
  std::vector<int> group = {entity};
  if (BaseOf(interaction_).EntityIsProfileOrSketchVertex(entity)) {
    if (!manager_.Profiles().AppendEdgesHeldTogether(entity, group)) return;
  } else {
    // A face that is to be reblended joins only if the solver needs it.
    std::ranges::copy_if(kernel_.EdgeOrVertexGetFaces(entity), std::back_inserter(group),
                         [this](int face) { return !manager_.IsReblend(face) || IsBlendNeeded(face); });
    if (kernel_.EntityIsVertex(entity))
      std::ranges::copy(kernel_.VertexGetEdgesOfType(entity), std::back_inserter(group));
  }
  // An entity with no neighbours left ties nothing together.
  if (group.size() < 2) return;
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Topological, .entities = group});
  manager_.GetBehaviourGraph().AddTopological(entity, {group.begin() + 1, group.end()});
}

void ConnectedTopology::AddConnectedOffsetData(int face, bool isNeeded) {
  if (manager_.IsEntityOnBodyWithCoordinateSystem(face) || BaseOf(interaction_).Model()->FaceIsLayerFace(face)) return;
  ConfigureConnectionArray& connections = manager_.Purity().GetConnections();
  for (ConfigureConnection* const connection :
       connections.GetDependentObjectsOfType(face, ConfigureConnectionTypeOffset)) {
    // A pure connection is taken only when the caller needs it. One already used is skipped in
    // either case, so that an offset reached from both of its sides goes in once.
    if ((connection->IsPure() && !isNeeded) || connection->IsUsedInConfigurePropagation()) continue;
    connection->SetPurity(false);
    connection->SetUsedInConfigurePropagation(true);
    AddImpureOffset(static_cast<const OffsetData&>(*connection));
  }
}

void ConnectedTopology::AddImpureOffset(const OffsetData& offset) {
  Pairs pairs;
  for (const int face : offset.GetAllFaces()) pairs.push_back({face, nullptr});
  // If all faces of the offset are already rigid to each other, their distance cannot change, and
  // there is nothing to add.
  if (manager_.AreReferencesRigid(pairs, true)) return;
  manager_.GetBehaviourGraph().AddOffsetCluster(offset.GetSide1Faces(), offset.GetSide2Faces(), offset.GetAlignment());
  // Looks among the found data for the same relation through the first face, and adds the first
  // match only. The graph has its cluster by then, even if there is no match.
  for (ConfigureFoundData* const data : manager_.GetFoundData().ContainsFaceInOffsetData(pairs.front().entity)) {
    if (!data->offset.IsEquivalent(offset.GetRelation())) continue;
    manager_.AddKnownFoundDataToSolver(*data);
    return;
  }
}

// Adds the unders as one set of found data. Ties receive them as further pairs, but whether they
// are one body is left as it was.
void ConnectedTopology::AddConnectedCoiUnders(int entity, bool onlyNonConstrainable, RigidTies* ties) {
  if (manager_.IsEntityOnBodyWithCoordinateSystem(entity)) return;
  // With this flag, an entity for which the solver has a geometry class to constrain is left out.
  if (onlyNonConstrainable && Geometry::FindConstrainableGeomClassFromEntity(entity, nullptr, nullptr)) return;
  const std::vector<int> unders = manager_.TakeCoincidentUnders(entity);
  if (unders.empty()) return;
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::CoincidentFeatureUnders, .entities = unders});
  for (const int under : unders) {
    if (ties) ties->pairs.push_back({under, nullptr});
  }
}

}  // namespace VOVERAD019
