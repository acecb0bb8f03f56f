/*
 * Leads from one node of a dimension to the nodes of all its ends at once, so a single followed
 * node completes it for a search. The constructor registers it on the nodes of each end.
 */
#include "configure/behaviour/BehaviourGraphDimension.h"

#include <algorithm>

#include "host/EnumNames.h"
#include "relations/Dimension.h"

namespace VOVERAD019 {

BehaviourGraphDimension::BehaviourGraphDimension(BehaviourGraph& graph, const Dimension& dimension,
                                                 std::vector<Nodes> ends)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Dimension, CompletedBy::Any),
      dimension_(dimension),
      ends_(std::move(ends)) {
  Register(BehaviourGraphDimension::GetNodes());
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphDimension::GetNodes() const {
  Nodes nodes;
  for (const Nodes& end : ends_) nodes.insert(nodes.end(), end.begin(), end.end());
  return nodes;
}

std::string BehaviourGraphDimension::GetDebugString() const {
  return "Dimension \n" + GetObjectText(dimension_, QOR::EnumToName(dimension_.GetDimensionType()));
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphDimension::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  // With ends {A, B} and {C}, following A gives B at 0 and C at 1; AddSteps leaves out A itself.
  for (const Nodes& end : ends_) AddSteps(end, from, std::ranges::count(end, &from) ? 0 : 1, steps);
  return steps;
}

}  // namespace VOVERAD019
