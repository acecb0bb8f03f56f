/*
 * Turns a relation into steps between its groups of nodes, the ends, and for a symmetry also
 * between the node pairs at its boundary. FollowFrom works out what one step costs, gathers the
 * nodes of the other ends, and hands over to FollowBoundary when the search comes from the
 * symmetry plane or from a node that is in the boundary alone. If there is a boundary, there must
 * be at least three ends and the third must not be empty, as its first node is taken as the plane.
 */
#include "configure/behaviour/BehaviourGraphRelation.h"

#include <algorithm>

#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "host/EnumNames.h"
#include "host/Enums.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"

namespace VOVERAD019 {

BehaviourGraphRelation::BehaviourGraphRelation(BehaviourGraph& graph, Relation& relation, std::vector<Nodes> ends,
                                               std::vector<Nodes> boundary)
    : BehaviourGraphRelation(graph, BehaviourGraphObjectType::Relation, relation, std::move(ends),
                             std::move(boundary)) {}

BehaviourGraphRelation::BehaviourGraphRelation(BehaviourGraph& graph, BehaviourGraphObjectType type, Relation& relation,
                                               std::vector<Nodes> ends, std::vector<Nodes> boundary)
    : BehaviourGraphConnectingObject(graph, type, CompletedBy::Any),
      relation_(relation),
      ends_(std::move(ends)),
      boundary_(std::move(boundary)),
      isUsedByEquation_(graph.GetManager().Relations().IsRelationUsedByEquation(&relation)) {
  Register(BehaviourGraphRelation::GetNodes());
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphRelation::GetNodes() const {
  Nodes nodes;
  for (const auto* const groups : {&ends_, &boundary_}) {
    for (const Nodes& group : *groups) nodes.insert(nodes.end(), group.begin(), group.end());
  }
  return nodes;
}

std::string BehaviourGraphRelation::GetDebugString() const {
  return "Relation \n" + GetObjectText(relation_, QOR::EnumToName(relation_.GetRelationType()));
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphRelation::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  const int increment = GetIncrement();
  bool isEnd = false;
  for (const Nodes& end : ends_) {
    const bool isOwn = std::ranges::count(end, &from) > 0;
    if (!isOwn) AddSteps(end, from, increment, steps);
    isEnd = isEnd || isOwn;
  }
  // The steps were gathered before it was known whether the node is in an end at all. If it is in
  // none, they do not apply, and the boundary alone can lead on.
  if (!isEnd) steps.clear();
  const bool isPlane = !boundary_.empty() && ends_[2].front() == &from;
  if (!boundary_.empty() && (!isEnd || isPlane)) FollowBoundary(from, increment, steps);
  return steps;
}

// The order of the cases matters: a relation that moves as one costs 0 even when an equation uses
// it, and a symmetry never costs 2. From a node at depth 3, the other ends thus come to lie at 3,
// 4 or 5.
int BehaviourGraphRelation::GetIncrement() const {
  const QOR::RelationType type = relation_.GetRelationType();
  if (TraitsOf(type).movesAsOne) return 0;
  if (type == QOR::RelationTypeSymmetric) return IsPlaneHeld() ? 0 : 1;
  return isUsedByEquation_ ? 2 : 1;
}

bool BehaviourGraphRelation::IsPlaneHeld() const {
  const ReferenceBase* const plane = relation_.GetNumReferences() == 3 ? relation_.GetReference(2) : nullptr;
  // An unknown answer counts as able to move, so the plane is held just when the graph definitely
  // says that it cannot move.
  return plane && !graph_.IsAbleToMove(plane->GetRefDefPair()).value_or(true);
}

void BehaviourGraphRelation::FollowBoundary(BehaviourNode& from, int increment, std::vector<Step>& steps) const {
  BehaviourNode& plane = *ends_[2].front();
  // A boundary node leads to its partner and to the plane, but not straight to other pairs. The
  // first pair that contains it is the one used.
  if (&from != &plane) {
    const auto own =
        std::ranges::find_if(boundary_, [&](const Nodes& pair) { return std::ranges::count(pair, &from); });
    if (own == boundary_.end()) return;
    AddSteps(*own, from, increment, steps);
    steps.push_back({&plane, increment});
    return;
  }
  // A node can occur in several pairs, and the plane leads to it once.
  std::set<const BehaviourNode*, BehaviourNodeLessThan> met;
  for (const Nodes& pair : boundary_) {
    for (BehaviourNode* const node : pair) {
      if (met.insert(node).second) steps.push_back({node, increment});
    }
  }
}

}  // namespace VOVERAD019
