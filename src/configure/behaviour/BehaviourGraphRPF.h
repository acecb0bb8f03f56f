/*
 * Joins a feature's own nodes at no cost and puts the nodes it stands on one step further,
 * whichever of them the search comes from. Both lists are registered once, on construction.
 */
#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// A feature that moves as a whole, and a step from it what it stands on.
class BehaviourGraphRPF : public BehaviourGraphConnectingObject {
 public:
  BehaviourGraphRPF(BehaviourGraph& graph, int feature, const Nodes& own, const Nodes& unders)
      : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::RPF, CompletedBy::All),
        feature_(feature),
        own_(own),
        unders_(unders) {
    Register(BehaviourGraphRPF::GetNodes());
  }

  Nodes GetNodes() const override {
    Nodes nodes = own_;
    nodes.insert(nodes.end(), unders_.begin(), unders_.end());
    return nodes;
  }
  std::string GetDebugString() const override { return "RPF " + std::to_string(feature_) + "\n"; }

 private:
  // Own nodes cost 0 even when entered from an under node: from an under node at depth 3 the
  // feature's own nodes get 3, and the other under nodes 4.
  std::vector<Step> FollowFrom(BehaviourNode& from) override {
    std::vector<Step> steps;
    AddSteps(own_, from, 0, steps);
    AddSteps(unders_, from, 1, steps);
    return steps;
  }

  const int feature_;
  const Nodes own_;
  const Nodes unders_;
};

}  // namespace VOVERAD019
