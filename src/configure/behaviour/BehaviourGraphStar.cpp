/*
 * Ties outer nodes to one centre: a step from an outer node leads only to the centre, and from
 * there to the others.
 */
#include "configure/behaviour/BehaviourGraphStar.h"

namespace VOVERAD019 {

BehaviourGraphStar::BehaviourGraphStar(BehaviourGraph& graph, BehaviourGraphObjectType type, BehaviourNode& centre,
                                       Nodes others)
    : BehaviourGraphConnectingObject(graph, type, CompletedBy::All), centre_(centre), others_(std::move(others)) {
  Register(BehaviourGraphStar::GetNodes());
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphStar::GetNodes() const {
  Nodes nodes = others_;
  nodes.push_back(&centre_);
  return nodes;
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphStar::FollowFrom(BehaviourNode& from) {
  // The increment is asked for the outer node in both directions, so a step costs the same there
  // and back.
  if (&from != &centre_) return {{&centre_, GetIncrement(from)}};
  std::vector<Step> steps;
  steps.reserve(others_.size());
  for (BehaviourNode* const other : others_) steps.push_back({other, GetIncrement(*other)});
  return steps;
}

}  // namespace VOVERAD019
