/*
 * Holds a fixed list of nodes and leads from each to the others at increment 0, so that a depth
 * found for one carries over to the rest.
 */
#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// Nodes that move as one, and so lie equally deep.
class BehaviourGraphRigidGroup : public BehaviourGraphConnectingObject {
 public:
  Nodes GetNodes() const override { return nodes_; }

 protected:
  BehaviourGraphRigidGroup(BehaviourGraph& graph, BehaviourGraphObjectType type, Nodes nodes)
      : BehaviourGraphConnectingObject(graph, type, CompletedBy::Any), nodes_(std::move(nodes)) {
    // The member is registered, not the parameter, which has been moved from by now.
    Register(nodes_);
  }

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override {
    std::vector<Step> steps;
    AddSteps(nodes_, from, 0, steps);
    return steps;
  }

  const Nodes nodes_;
};

}  // namespace VOVERAD019
