/*
 * Decides which arcs and B-curves of profiles keep their height and passes them on as rules, found
 * data and tipping conditions. The two ShouldAdd methods give a yes or no per entity and store it
 * once the effective selection is known. AddProfileCurveHeightLocking acts on that answer for one
 * edge, and CollectAndSetHeightLockedBcurveEntities uses it to filter a whole set for the solver.
 * Whether a curve qualifies depends on the ends that are held, while the rules themselves name
 * both of its ends.
 */
#include "configure/algorithm2/ProfileHeights.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/behaviour/TippingCondition.h"
#include "configure/purity/PurityManager.h"
#include "geometry/BcurveDef.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/EquivalenceClass.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

void ProfileHeights::AddProfileCurveHeightLocking(int edge) {
  // The edge is marked before the tests, so it gets one chance. A call made before the effective
  // selection is computed gets false from both tests, and a later call returns here without asking
  // again.
  if (!lockedCurves_.insert(edge).second) return;
  if (ShouldAddProfileArcHeightConstruction(edge)) {
    AddProfileArcHeightRule(edge);
  } else if (ShouldAddProfileBcurveHeightConstruction(edge)) {
    AddProfileBcurveHeightConstruction(edge);
  }
}

void ProfileHeights::AddProfileArcHeightRule(int edge) {
  const std::vector<int> ends = ComputeDefiningEndsForProfileEdge(edge);
  // The computed list has two ends or none, so a filled one has both ends[0] and ends[1]. Lists
  // given to SetDefiningEnds must keep to that as well.
  if (!kernel_.EntityIsEdge(edge) || ends.empty()) return;
  manager_.Profiles().ProcessDefiningVirtualVertices(edge, ends);
  manager_.AddNewRuleWithCluster(ConfigureRule::CreateKeepCurveHeightRule({edge, nullptr}, ends[0], ends[1]),
                                 ConfigureRuleCluster::KeepArcHeight);
}

void ProfileHeights::AddProfileBcurveHeightConstruction(int edge) {
  if (!kernel_.EntityIsEdge(edge)) return;
  const std::vector<int> ends = ComputeDefiningEndsForProfileEdge(edge);
  std::vector<int> group = {edge};
  // Pure vertices without a single open edge stay out of the group. With ends 31, an impure
  // vertex, and 32, a pure one without such an edge, the group is the edge and 31, and the
  // behaviour graph links the edge to 31 alone.
  std::ranges::copy_if(ends, std::back_inserter(group), [this](int end) {
    return !kernel_.EntityIsVertex(end) || kernel_.VertexGetSingleOpenEdge(end) ||
           manager_.Purity().QueryEntityImpurity(end);
  });
  manager_.GetBehaviourGraph().AddTopological(edge, {group.begin() + 1, group.end()});
  // Sent even when there are no ends; the group is then just the edge.
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::HeightLockedBcurve, .entities = group});
  if (ends.empty()) return;
  manager_.Profiles().ProcessDefiningVirtualVertices(edge, ends);
  const auto tangent = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(edge, false);
  // Tipping is set up when the curve is tangent to a neighbour at one of its ends at least, and
  // then it covers both ends together.
  if (!std::ranges::any_of(ends, [&](int end) { return tangent.byVertex.contains(end); })) return;
  TippingCondition first = TippingCondition::AboutNeighbour({edge, nullptr}, ends[0], false);
  TippingCondition second = TippingCondition::AboutNeighbour({edge, nullptr}, ends[1], false);
  manager_.Tipping().ProcessDualConditionTipping(first, second);
}

void ProfileHeights::CollectAndSetHeightLockedBcurveEntities(const Pairs& seeds) {
  Pairs pairs = seeds;
  std::ranges::copy(manager_.GetEffectivelySelectedEntities(), std::back_inserter(pairs));
  // Collected generously: tangent neighbours and the edges that define a virtual vertex may be of
  // another kind of curve. The set merges duplicates, and the filter at the end drops what is no
  // B-curve.
  std::set<int> candidates;
  for (const RefDefPair& pair : pairs) {
    std::vector<VirtualVertex*> virtualVertices;
    if (kernel_.EntityIsEdge(pair.entity)) {
      candidates.insert(pair.entity);
      const auto tangent = manager_.Profiles().Tangency().ProfileEdgeGetTangentEdges(pair.entity, true);
      candidates.insert(tangent.edges.begin(), tangent.edges.end());
    } else if (kernel_.EntityIsVertex(pair.entity)) {
      const std::vector<int> edges = kernel_.VertexGetBcurveEdges(pair.entity);
      candidates.insert(edges.begin(), edges.end());
    } else if (VirtualVertex::FindVirtualVertexPointReferences(&interaction_, pair.entity, &virtualVertices)) {
      for (const VirtualVertex* const virtualVertex : virtualVertices) {
        for (const Reference* const defining : virtualVertex->GetDefiningReferenceArray()) {
          candidates.insert(defining->GetEntityTag());
        }
      }
    }
  }
  for (const Profile* const profile : BaseOf(interaction_).GetProfiles()) {
    for (const QORBody& wire : profile->GetWireBodies()) {
      std::ranges::copy_if(wire.GetOwnEdges(), std::inserter(candidates, candidates.end()),
                           [this](int edge) { return kernel_.EntityGetGeometryClass(edge) == EntityClass::Bcurve; });
    }
  }
  // Answers stored here are found again by AddProfileCurveHeightLocking. If nothing remains, the
  // solver is not called.
  std::erase_if(candidates, [this](int entity) { return !ShouldAddProfileBcurveHeightConstruction(entity); });
  if (!candidates.empty()) manager_.GetSolver()->SetHeightLockedBcurveEdges(candidates);
}

// Which curves keep their height.

bool ProfileHeights::ShouldAddProfileArcHeightConstruction(int entity) {
  // This early false is not stored, so the question stays open until the selection is known.
  if (!manager_.GetExpansion().AreEffectivelySelectedComputed()) return false;
  if (const auto known = arcHeights_.find(entity); known != arcHeights_.end()) return known->second;
  bool isKept = false;
  if (kernel_.EntityGetGeometryClass(entity) == EntityClass::Circle) {
    // Geometry that is no edge is judged by the one edge in its class. Without such a member it is
    // tested itself, and IsArcHeightKept refuses what is no profile or sketch edge.
    const int member = kernel_.EntityIsEdge(entity) ? 0 : GetOnlyMember(entity);
    isKept = member ? ShouldAddProfileArcHeightConstruction(member) : IsArcHeightKept(entity);
  }
  return arcHeights_[entity] = isKept;
}

bool ProfileHeights::IsArcHeightKept(int edge) {
  if (!BaseOf(interaction_).EntityIsProfileOrSketchEdge(edge)) return false;
  const bool isDetaching = BaseOf(interaction_).GetOperationDetachMode() == QOR::OperationDetachModeOn;
  if (IsHeld(edge) || manager_.EntityIsOnRotateAxis(edge) || (!isDetaching && manager_.IsReblend(edge))) return false;
  const std::vector<int> vertices = kernel_.EdgeGetVertices(edge);
  // Exactly one end may be held: with none or two, no end goes away from the other. A closed
  // circle fails on its vertices, which are fewer than two or the same one twice.
  return vertices.size() == 2 && vertices[0] != vertices[1] && ProfileEdgeGetDefiningEnds(edge).size() == 1 &&
         IsIdenticalToItselfOnly(edge) && !kernel_.EdgeGetZeroLengthPoint(edge);
}

bool ProfileHeights::ShouldAddProfileBcurveHeightConstruction(int entity) {
  if (!manager_.GetExpansion().AreEffectivelySelectedComputed()) return false;
  if (const auto known = bcurveHeights_.find(entity); known != bcurveHeights_.end()) return known->second;
  int curve = 0;
  BcurveDef definition;
  // The curve must be open and defined without interpolation points or conditions.
  bool isKept = kernel_.EntityGetGeometryDefinition(entity, &curve) == EntityClass::Bcurve &&
                !kernel_.BcurveIsPeriodic(entity) && kernel_.BcurveGetData(curve, definition) &&
                !definition.HasInterpolationPoints() && !definition.HasConditionsWithoutInterpolationPoints();
  if (isKept) {
    const int member = kernel_.EntityIsEdge(entity) ? 0 : GetOnlyMember(entity);
    // The offset test applies to the entity and, through the recursion, to its member, so an
    // offset of either one rules out the entity.
    isKept = (member ? ShouldAddProfileBcurveHeightConstruction(member) : IsBcurveHeightKept(entity)) &&
             kernel_.EntityGetOffsetEntities(entity).empty();
  }
  return bcurveHeights_[entity] = isKept;
}

bool ProfileHeights::IsBcurveHeightKept(int edge) {
  if (!BaseOf(interaction_).EntityIsProfileOrSketchEdge(edge) || manager_.IsEntityRigidlySelected({edge, nullptr}))
    return false;
  // Unlike an arc, a B-curve may have one or two defining ends here.
  if (ProfileEdgeGetDefiningEnds(edge).empty()) return false;
  // A head that the class got for its tangency is no other curve.
  manager_.Find().FindEquivalenceClassesAndRelations({{edge, nullptr}});
  // Asked after the search above, which can still put the edge in a class. No class at all is
  // fine; a second reference in it means that the shape is shared.
  const EquivalenceClass* const members = manager_.Relations().RefDefPairGetUsingIdenticalClass({edge, nullptr});
  if (members && members->GetAllReferences().size() > 1) return false;
  const std::vector<Reference*> references = Reference::FindInteractionReferences(&interaction_, edge);
  if (references.size() == 1 && references.front()->GetPatternCount() > 0) return false;
  return manager_.Purity().ShouldHeightLockProfileBcurve(edge);
}

bool ProfileHeights::IsIdenticalToItselfOnly(int edge) {
  const Pairs members = manager_.Relations().RefDefPairGetIdenticalMembers({edge, nullptr});
  // An empty list gives false too: the edge has to be listed as its own single member.
  return members.size() == 1 && members.front() == RefDefPair{edge, nullptr};
}

int ProfileHeights::GetOnlyMember(int entity) {
  EquivalenceClass* headed = nullptr;
  if (!manager_.Relations().IsRefDefPairHeadReferenceOfIdenticalClasses({entity, nullptr}, &headed)) return 0;
  const Pairs members = headed->GetAllReferences();
  // A class of two or more gives 0, the same as an entity that heads no class.
  return members.size() == 1 ? members.front().entity : 0;
}

}  // namespace VOVERAD019
