/*
 * Joins the ends and both sides of a slot, so that depth passes between them with a cost that
 * depends on where a step starts and lands.
 */
#include "configure/behaviour/BehaviourGraphSlotdog.h"

#include "common/Lists.h"

namespace VOVERAD019 {

BehaviourGraphSlotdog::BehaviourGraphSlotdog(BehaviourGraph& graph, int slot, const Nodes& ends, const Nodes& firstSide,
                                             const Nodes& secondSide)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Slotdog, CompletedBy::All),
      slot_(slot),
      ends_(ends),
      sides_({firstSide, secondSide}) {
  // Must come after the members are set, since the node list is built from ends_ and sides_.
  Register(BehaviourGraphSlotdog::GetNodes());
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphSlotdog::GetNodes() const {
  Nodes nodes = ends_;
  for (const Nodes& side : sides_) nodes.insert(nodes.end(), side.begin(), side.end());
  return nodes;
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphSlotdog::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  const bool isEnd = Contains(ends_, &from);
  // From an end, ends cost 2 and sides 1. From a side, ends cost 1, the same side 0 and the
  // opposite side 2.
  AddSteps(ends_, from, isEnd ? 2 : 1, steps);
  for (const Nodes& side : sides_) AddSteps(side, from, isEnd ? 1 : Contains(side, &from) ? 0 : 2, steps);
  return steps;
}

}  // namespace VOVERAD019
