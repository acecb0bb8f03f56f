/*
 * Works out what has to go along with a profile vertex or edge that an edit moves, and marks it in
 * the manager as made rigid or as scaled. One entity comes in; groups are collected first from
 * dimensions or, in adaptive lift mode, from the ends of the edge, and then from the places where
 * wires meet it. Edges also push what they add onto the caller's list of further seeds, and groups
 * of two or more go to the solver. The checks ask the manager what is selected, scaled or made
 * rigid at that moment, so results depend on when a call is made.
 */
#include "configure/algorithm2/ProfileRigidGroups.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

// The two halves are independent: an edge that fails the initial checks still gets its junctions
// looked at below. Vertices added through AddEntitiesOfVertex are marked only, since that method
// is not given the list of further seeds.
void ProfileRigidGroups::AddEffectivelySelectedProfileEntities(const RefDefPair& pair, Pairs& next) {
  if (AddAdaptiveLiftInitialChecks(pair)) {
    Groups groups;
    if (BaseOf(interaction_).GetAdaptiveLiftMode()) {
      groups = IdentifyRigidEntitiesAtProfileEdgeEnds(pair.entity);
    } else {
      groups = GetRigidEntitiesBasedOnDimensions(pair);
      // Most dimensions are made in the drawing itself, wherever it is seen.
      if (groups.empty() && pair.instance) groups = GetRigidEntitiesBasedOnDimensions({pair.entity, nullptr});
    }
    ProcessEntitiesRigidByDimensions(pair, groups, next);
  }
  if (!BaseOf(interaction_).IsProfileEntity(pair.entity)) return;
  if (kernel_.EntityIsVertex(pair.entity)) AddEntitiesOfVertex(pair.entity);
  if (kernel_.EntityIsEdge(pair.entity)) AddEntitiesOfEdge(pair, next);
}

// What lies at its ends can go along with an edge that the edit moves.
bool ProfileRigidGroups::AddAdaptiveLiftInitialChecks(const RefDefPair& pair) const {
  // An entity that was merely made rigid or scaled does not pass, and neither does a closed edge
  // without vertices, as it has no ends to hold anything.
  const bool isSelected = manager_.IsEntityRigidlySelected(pair) || manager_.IsEffectivelySelected(pair);
  return isSelected && BaseOf(interaction_).EntityIsProfileOrSketchEdge(pair.entity) &&
         !kernel_.EdgeGetVertices(pair.entity).empty();
}

void ProfileRigidGroups::AddEntitiesOfVertex(int vertex) {
  std::vector<int> vertices;
  if (!BaseOf(interaction_).GetProfileModelUtils().ProfileVertexIsAtYJunction(vertex, &vertices)) return;
  // Members that are already selected keep that state; only the rest are marked.
  for (const int each : vertices) {
    const RefDefPair pair = {each, nullptr};
    if (!manager_.IsEntityRigidlySelected(pair) && !manager_.IsEffectivelySelected(pair)) AddMovingEntity(each);
  }
}

void ProfileRigidGroups::AddEntitiesOfEdge(const RefDefPair& pair, Pairs& next) {
  const int edge = pair.entity;
  const ProfileTangency::TangentEdges tangent = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(edge, true);
  std::map<int, std::vector<int>> vertices = tangent.byVertex;
  for (const int vertex : kernel_.EdgeGetVertices(edge)) {
    // Indexing alone creates an empty list for an end without a tangent edge, so that the junction
    // check below also runs there. A list that is already present stays as it is, and tag 0 stands
    // for no vertex.
    if (vertex) vertices[vertex];
  }
  Groups groups;
  for (const auto& [vertex, edges] : vertices) {
    groups.push_back(ProfileEdgeVertexGetJunctionEntities(edge, vertex, edges));
  }
  ProcessEntitiesRigidByDimensions(pair, groups, next);

  // These are marked and searched further, but no rigid group is recorded for them, unlike the
  // groups above.
  for (const std::vector<int>& group : ProfileEdgeGetTJunctionGroups(edge, tangent.edges)) {
    for (const int entity : group) {
      AddMovingEntity(entity);
      next.push_back({entity, nullptr});
    }
  }
  if (IsCircle(edge) && manager_.IsRigidlySelectedOrMadeRigid(pair) && !manager_.EntityIsOnRotateAxis(edge)) {
    ProcessEntitiesRigidByDimensions(pair, {FindArcsAroundSameCentre(edge)}, next);
  }
}

void ProfileRigidGroups::AddMovingEntity(int entity) {
  if (manager_.GetOperationsManager()->GetFirstOperationType() == QOR::OperationTypeDragScaleValue) {
    manager_.AddEffectivelyScaledEntity({entity, nullptr});
  } else {
    manager_.AddMadeRigidEntity({entity, nullptr});
  }
}

// All of them move with the seed. Around what goes with the selection the groups stay apart: each moves by itself.
void ProfileRigidGroups::ProcessEntitiesRigidByDimensions(const RefDefPair& seed, const Groups& groups, Pairs& next) {
  // With seed 5 and groups {7} and {8, 9}, a seed that is effectively selected gives the records
  // {7} and {8, 9}; another seed gives the single record {5, 7, 8, 9}. Either way a record exists
  // before records.back() is used.
  const bool isScaled = manager_.IsEffectivelySelectedOrScaled(seed);
  const bool areApart = manager_.IsEffectivelySelected(seed);
  Groups records;
  if (!areApart) records.push_back({seed.entity});
  for (const std::vector<int>& group : groups) {
    for (const int entity : group) {
      const RefDefPair pair = {entity, nullptr};
      if (isScaled) {
        manager_.AddEffectivelyScaledEntity(pair);
      } else {
        manager_.AddMadeRigidEntity(pair);
      }
      next.push_back(pair);
    }
    if (areApart) records.emplace_back();
    records.back().insert(records.back().end(), group.begin(), group.end());
  }
  for (const std::vector<int>& record : records) {
    // A single entity has nothing to be rigid with, so {7}, or a seed without groups, sends
    // nothing to the solver.
    if (record.size() < 2) continue;
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::RigidEntityGroup, .entities = record});
  }
}

bool ProfileRigidGroups::IsCarried(int entity) const {
  return manager_.IsRigidlySelectedOrMadeRigid({entity, nullptr});
}

bool ProfileRigidGroups::IsHeld(int entity) const {
  return IsCarried(entity) || manager_.IsEffectivelySelectedOrScaled({entity, nullptr});
}

bool ProfileRigidGroups::IsCircle(int edge) const {
  return kernel_.EntityGetGeometryClass(edge) == EntityClass::Circle;
}

// Only those that a smooth joint to another curve holds: the others can change their radius.
std::vector<int> ProfileRigidGroups::FindArcsAroundSameCentre(int circle) {
  std::vector<int> arcs;
  const EquivalenceClass* const own = manager_.Relations().RefDefPairGetUsingIdenticalClass({circle, nullptr});
  if (!own) return arcs;
  // Climbs from the class of the circle to the axis or centre classes that contain it, then down
  // to their other member classes, each represented by one edge.
  for (const auto& [parent, instance] : own->GetParents()) {
    const QOR::EquivalenceClassType type = parent->GetClassType();
    if (type != QOR::EquivalenceClassTypeSameAxis && type != QOR::EquivalenceClassTypeSameCentre) continue;
    const std::vector<Object*> members = parent->GetMembers();  // the find can add to them
    for (const Object* const member : members) {
      const auto* const others = dynamic_cast<const EquivalenceClass*>(member);
      const bool isOther =
          others && others != own && !BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(others, parent);
      const int arc = isOther ? GetFirstEdge(*others) : 0;
      // The same class can be reached through both an axis and a centre, hence the check for an
      // arc that is already listed.
      if (arc && !std::ranges::count(arcs, arc) && IsTangentToCurve(arc)) arcs.push_back(arc);
    }
  }
  return arcs;
}

// Gives the first edge whose membership is not relaxed, or 0 when there is none.
int ProfileRigidGroups::GetFirstEdge(const EquivalenceClass& members) {
  for (const Object* const member : members.GetMembers()) {
    const auto* const reference = dynamic_cast<const Reference*>(member);
    const bool isEdge = reference && kernel_.EntityIsEdge(reference->GetEntityTag()) &&
                        !BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(reference, &members);
    if (isEdge) return reference->GetEntityTag();
  }
  return 0;
}

bool ProfileRigidGroups::IsTangentToCurve(int arc) {
  // Only tangent relations count here, not tangency found geometrically. A straight neighbour
  // alone does not qualify.
  const auto tangent = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(arc, false);
  return std::ranges::any_of(tangent.edges, [this](int edge) {
    return IsCircle(edge) || kernel_.EntityGetGeometryClass(edge) == EntityClass::Bcurve;
  });
}

}  // namespace VOVERAD019
