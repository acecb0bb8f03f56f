/*
 * Adds to the solve what curves of profiles and sketches need when something connected to them
 * moves: rules that keep shapes or hold ends to edges, corners behind fillets, offset curves and
 * height locks. The entry points take an entity reached by the selection and hand rules, found
 * data or corners to the shared manager; heights and rigid groups are left to helper objects on
 * that same manager. Most of them first ask whether the model has wires at all, so that other
 * parts cost little. What is already rigid, scaled together or processed is generally left out, so
 * results depend on how far the expansion has come.
 */
#include "configure/algorithm2/ConnectedProfiles.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/EntitiesWithImpliedRadius.h"
#include "configure/VertexPatternFinder.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConicsWithChangeableRho.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/algorithm2/ProfileHeights.h"
#include "configure/algorithm2/ProfileRigidGroups.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

ConnectedProfiles::ConnectedProfiles(ConfigureManager2& manager)
    : ConfigureStep(manager),
      tangency_(std::make_unique<ProfileTangency>(manager)),
      heights_(std::make_unique<ProfileHeights>(manager)),
      conicsWithChangeableRho_(std::make_unique<ConicsWithChangeableRho>(manager)),
      rigidGroups_(std::make_unique<ProfileRigidGroups>(manager)) {}

// Defaulted here, where the headers of the helpers are included, because a unique_ptr can delete
// only a complete type.
ConnectedProfiles::~ConnectedProfiles() = default;

// Most parts have no wires: nothing of this concerns them.
bool ConnectedProfiles::HasWires() const {
  return !interaction_.GetProfiles().empty() || !interaction_.GetThreeDSketches().empty();
}

void ConnectedProfiles::AddConnectedEllipseKeepShapeConstruction(int entity) {
  const bool isEllipse =
      HasWires() && kernel_.EntityIsEdge(entity) && kernel_.EntityGetGeometryClass(entity) == EntityClass::Ellipse;
  if (!isEllipse) return;
  const auto implied = manager_.TestGetEntitiesWithImpliedRadiusCache().IsRadiusConstrained(entity);
  // With either radius constrained, the ellipse gets no rule to keep its shape.
  if (implied.isConstrained || implied.isMinorConstrained) return;
  const ConfigureRule rule = ConfigureRule::CreateKeepEllipseShapeRule({entity, nullptr});
  manager_.AddNewRule(rule);
  // The cluster is defined with the very rule just added, so both must be made from the same
  // object.
  manager_.DefineRuleCluster({ConfigureRuleCluster::EllipseKeepRadiusRatio, {rule}});
}

// A fillet beside an exact conic keeps the corner that it rounds.
void ConnectedProfiles::AddConnectedConicBlendVirtualVertices(const RefDefPair& pair) {
  if (!HasWires() || !interaction_.EntityIsProfileOrSketchEdge(pair.entity)) return;
  std::vector<int> blends = {pair.entity};
  // A fillet is taken by itself; for another edge, the fillets that depend on it are looked up, so
  // that moving a neighbour also keeps the corner.
  if (!interaction_.Model()->EntityIsBlend(pair.entity)) {
    interaction_.Model()->EntityGetDependentBlends(pair.entity, blends);
  }
  for (const int blend : blends) {
    std::vector<int> unders;
    if (!interaction_.Model()->EntityGetBlendUnders(blend, unders) || unders.size() < 2) continue;
    const EntityClass kinds[] = {kernel_.EntityGetGeometryClass(unders[0]), kernel_.EntityGetGeometryClass(unders[1])};
    // At least one side must be a conic and none a B-curve: conic and line pass, conic and B-curve
    // or line and circle do not.
    if (!std::ranges::count(kinds, EntityClass::Conic) || std::ranges::count(kinds, EntityClass::Bcurve)) continue;
    Vec middle;
    PivotVertexData pivot;
    bool isUnderDefined = true;
    // The middle of the fillet is found first, since the corner is made from it and from the two
    // edges. If either step fails, this fillet is skipped and the others still get their turn.
    if (!kernel_.EdgeGetMidPosition(blend, middle) ||
        !VirtualVertexFoundation::s_makeVirtualVertexData(&interaction_, unders, middle, pivot, isUnderDefined, true)) {
      continue;
    }
    VirtualVertex* const corner = manager_.Topology().SetUpVirtualVertex(pivot, {unders[0]}, true).virtualVertex;
    if (corner) manager_.Topology().ProcessVirtualVertexData(*corner, true);
  }
}

void ConnectedProfiles::AddConnectedOffsetCurveData(int entity) {
  if (!HasWires() || (!kernel_.EntityIsEdge(entity) && !kernel_.EntityIsCurve(entity))) return;
  for (const int curve : kernel_.EntityGetOffsetEntities(entity)) {
    const Reference* const reference = FindReference({curve, nullptr});
    // An offset curve that heads an equivalence class is passed over here.
    if (reference && reference->IsEquivalenceClassHeadReference()) continue;
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::EntityGeometry, .entity = curve});
    // The solver gets the geometry of the offset curve, and the behaviour graph learns which
    // entity it is offset from.
    manager_.GetBehaviourGraph().AddOffsetCurve({curve, nullptr}, {entity, nullptr});
  }
  if (!kernel_.EntityIsLabelledOffsetCurve(entity)) return;
  const Pairs* const group =
      manager_.GetExpansion().GetRigidCollections().IsRefDefPairInEntityCollection({entity, nullptr});
  // A group of one has nothing to be rigid with.
  if (!group || group->size() < 2) return;
  std::vector<int> entities;
  for (const RefDefPair& member : *group) entities.push_back(member.entity);
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::RigidEntityGroup, .entities = entities});
}

void ConnectedProfiles::AddConnectedProfileEdgeHeightConstruction(int entity) {
  if (!HasWires()) return;
  std::vector<VirtualVertex*> corners;
  if (kernel_.EntityIsEdge(entity)) {
    heights_->AddProfileCurveHeightLocking(entity);
  } else if (kernel_.EntityIsVertex(entity)) {
    // A vertex locks no height by itself: the edges that meet in it are locked instead, and for
    // the point of a virtual vertex the entities that define it.
    const std::vector<int> edges = interaction_.GetProfileModelUtils().ProfileVertexGetAllEdges(entity);
    for (const int edge : edges) heights_->AddProfileCurveHeightLocking(edge);
  } else if (VirtualVertex::FindVirtualVertexPointReferences(&interaction_, entity, &corners)) {
    for (const VirtualVertex* const corner : corners) {
      const std::vector<Reference*> defining = corner->GetDefiningReferenceArray();
      for (const Reference* const reference : defining) {
        heights_->AddProfileCurveHeightLocking(reference->GetEntityTag());
      }
    }
  }
}

// Corners that a rounded edge ends at, when what meets it there moves too.
void ConnectedProfiles::ProcessDefiningVirtualVertices(int edge, const std::vector<int>& ends) {
  for (const int end : ends) {
    std::vector<VirtualVertex*> corners;
    // Real vertices are skipped, as only points of virtual vertices lead to such corners.
    if (kernel_.EntityIsVertex(end) || !VirtualVertex::FindVirtualVertexPointReferences(&interaction_, end, &corners)) {
      continue;
    }
    for (VirtualVertex* const corner : corners) {
      const std::vector<Reference*>& defining = corner->GetDefiningReferenceArray();
      // A corner is processed once, and it takes two defining references for there to be another
      // one besides the edge.
      if (manager_.IsProcessed(*corner) || defining.size() < 2) continue;
      // With edge 7, the definitions 7, 9 and 9, 7 both give 9.
      const Reference* const other = defining[defining[0]->GetEntityTag() == edge ? 1 : 0];
      if (!manager_.GetExpansion().IsRigidlyPropagated(other->GetRefDefPair())) continue;
      manager_.Topology().ProcessVirtualVertexData(*corner, true);
    }
  }
}

// Adds to the group the edges that must follow the vertex, and rules for ends that go with their
// edge. False means that nothing was added; true can also come with an unchanged group.
bool ConnectedProfiles::AppendEdgesHeldTogether(int vertex, std::vector<int>& group) {
  // A seed, or the open end of a rigidly selected line, is handled even if it is a mere copy in
  // its patterns.
  const bool isFreeEnd = manager_.IsInitialSeedEntity(vertex) || IsVertexOpenEndOnRigidlySelectedLine(vertex);
  if (!isFreeEnd && !interaction_.GetPatterns().empty() &&
      VertexPatternFinder(*manager_.GetInteraction(), vertex).IsNonMasterInAllVertexPatterns()) {
    return false;
  }
  const std::vector<int> edges = kernel_.VertexGetOrientedEdges(vertex);
  if (edges.empty()) return false;
  const bool isScaled = manager_.IsEffectivelyScaled({vertex, nullptr});
  // Left out are edges that already share a collection with the vertex, selected edges at a scaled
  // vertex, and reblends unless they are impure.
  std::ranges::copy_if(edges, std::back_inserter(group), [&](int edge) {
    return !AreInOneCollection(vertex, edge) && !(isScaled && manager_.IsEffectivelySelected({edge, nullptr})) &&
           (!manager_.IsReblend(edge) || manager_.Purity().QueryEntityImpurity(edge));
  });
  // Testing the first edge is enough, because the check demands a single open edge at the vertex.
  if (CanVertexBeRigidToEdge(vertex, edges.front())) {
    manager_.AddNewRuleWithCluster(ConfigureRule::CreateKeepProfileVertexRigidToEdgeRule(vertex, edges.front()),
                                   ConfigureRuleCluster::ProfileOpenEndRigidity);
  }
  // The end of a dragged arc slides along the other edge as long as that reaches the arc, and else goes with the arc.
  for (const int edge : edges) {
    // A lone edge was dealt with above. Here an arc must be rigidly selected and not yet share a
    // collection with the vertex, or the rule would only repeat that.
    if (edges.size() < 2 || kernel_.EntityGetGeometryClass(edge) != EntityClass::Circle ||
        !manager_.IsEntityRigidlySelected({edge, nullptr}) || AreInOneCollection(vertex, edge)) {
      continue;
    }
    manager_.AddNewRuleWithCluster(ConfigureRule::CreateKeepProfileVertexRigidToEdgeRule(vertex, edge),
                                   ConfigureRuleCluster::ProfileOpenEndRigidity);
  }
  return true;
}

bool ConnectedProfiles::AreInOneCollection(int vertex, int edge) const {
  Expansion& expansion = manager_.GetExpansion();
  return expansion.GetRigidCollections().AreEntitiesInSameEntityCollection(vertex, edge, nullptr) ||
         expansion.GetScalableCollections().AreEntitiesInSameEntityCollection(vertex, edge, nullptr);
}

// A free end that nothing else places can go along with its edge as it is. A curve allows it once it moves as a whole,
// an arc also when its radius stays.
bool ConnectedProfiles::CanVertexBeRigidToEdge(int vertex, int edge) {
  if (!kernel_.VertexGetSingleOpenEdge(vertex) || AreInOneCollection(vertex, edge)) return false;
  // Both already move rigidly, so a rule between them would add nothing.
  if (manager_.IsRigidlySelectedOrMadeRigid({vertex, nullptr}) &&
      manager_.IsRigidlySelectedOrMadeRigid({edge, nullptr})) {
    return false;
  }
  const auto movesAsWhole = [&] {
    return manager_.GetExpansion().GetRigidCollections().IsRefDefPairInEntityCollection({edge, nullptr}) != nullptr;
  };
  const auto changesRadius = [](const Relation* relation) {
    return relation->GetRelationType() == QOR::RelationTypeRadius || relation->IsLoopOffsetRelation();
  };
  bool isFit = true;
  switch (kernel_.EntityGetGeometryClass(edge)) {
    case EntityClass::Circle:
      // An arc that does not move as a whole needs a constrained radius, and no relation being
      // changed may be a radius or a loop offset, as these would alter it after all.
      isFit = movesAsWhole() ||
              (manager_.TestGetEntitiesWithImpliedRadiusCache().IsRadiusConstrained(edge).isConstrained &&
               std::ranges::none_of(manager_.GetOperationsManager()->GetRelationsToChange(), changesRadius));
      break;
    case EntityClass::Ellipse:
    case EntityClass::OffsetCurve:
      isFit = movesAsWhole();
      break;
    case EntityClass::Bcurve:
    case EntityClass::Conic:
      // A vertex at the end of the curve itself is refused, even if the curve moves as a whole.
      isFit = movesAsWhole() && !kernel_.VertexIsAtCurveEnd(vertex, edge);
      break;
    // Lines and other kinds need no more than the checks around this switch.
    default:
      break;
  }
  return isFit && !interaction_.GetProfileModelUtils().ProfileVertexEdgesDiffer(vertex);
}

bool ConnectedProfiles::IsVertexOpenEndOnRigidlySelectedLine(int vertex) {
  if (!kernel_.EntityIsVertex(vertex)) return false;
  const int edge = interaction_.GetProfileModelUtils().ProfileVertexIsOpenEnd(vertex);
  // The edge is 0 when the vertex is no open end, and then neither the selection nor the geometry
  // is asked.
  return edge && manager_.IsEntityRigidlySelected({edge, nullptr}) &&
         kernel_.EntityGetGeometryClass(edge) == EntityClass::Line;
}

void ConnectedProfiles::CollectAndSetHeightLockedBcurveEntities(const Pairs& seeds) {
  // Asks for profiles alone: sketches without a profile do not get this locking.
  if (!interaction_.GetProfiles().empty()) heights_->CollectAndSetHeightLockedBcurveEntities(seeds);
}

bool ConnectedProfiles::AddEffectivelySelectedProfileEntities(const RefDefPair& pair, Pairs& next) {
  if (interaction_.IsProfileOrSketchEntity(pair.entity)) {
    rigidGroups_->AddEffectivelySelectedProfileEntities(pair, next);
  }
  // True as long as the manager holds no configure result, so a caller can stop expanding once
  // there is one. Entities outside profiles and sketches add nothing but still report this state.
  return !manager_.GetConfigureResult();
}

bool ConnectedProfiles::ShouldAddProfileArcHeightConstruction(int entity) {
  // Without wires the answer is false and the helper is not asked.
  return HasWires() && heights_->ShouldAddProfileArcHeightConstruction(entity);
}

bool ConnectedProfiles::ShouldAddProfileBcurveHeightConstruction(int entity) {
  return HasWires() && heights_->ShouldAddProfileBcurveHeightConstruction(entity);
}

}  // namespace VOVERAD019
