/*
 * Gives a test a connecting object whose steps between nodes it sets by hand; the base class gets
 * them through FollowFrom.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// Ties nodes as a test says, without a model.
class BehaviourGraphTestObject : public BehaviourGraphConnectingObject {
 public:
  static constexpr auto kType = static_cast<BehaviourGraphObjectType>(24);

  BehaviourGraphTestObject(BehaviourGraph& graph, const Nodes& nodes)
      : BehaviourGraphConnectingObject(graph, kType, CompletedBy::All) {
    // Makes an empty entry for each node, so GetNodes also names those without steps.
    for (BehaviourNode* const node : nodes) steps_[node];
    Register(nodes);
  }

  // An increment of 2 from a to b is also 2 from b to a. Repeated calls add further steps.
  void AddSymmetricNodeNodeDistance(BehaviourNode& a, BehaviourNode& b, int increment) {
    steps_[&a].push_back({&b, increment});
    steps_[&b].push_back({&a, increment});
  }

  Nodes GetNodes() const override {
    Nodes nodes;
    for (const auto& [node, steps] : steps_) nodes.push_back(node);
    return nodes;
  }
  std::string GetDebugString() const override { return "TestObject"; }

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override { return steps_[&from]; }

  std::map<BehaviourNode*, std::vector<Step>, BehaviourNodeLessThan> steps_;
};

}  // namespace VOVERAD019
