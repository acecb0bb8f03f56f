#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// A rule ties what it is about together once it is imposed.
class BehaviourGraphRule : public BehaviourGraphConnectingObject {
 public:
  // The rule is named by its position in the configure.
  BehaviourGraphRule(BehaviourGraph& graph, int rule, const Nodes& nodes)
      : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Rule, CompletedBy::All),
        rule_(rule),
        nodes_(nodes) {
    Register(nodes_);
  }

  Nodes GetNodes() const override { return nodes_; }
  std::string GetDebugString() const override;

 private:
  friend class BehaviourGraphTester;

  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  const int rule_;
  const Nodes nodes_;
};

}  // namespace VOVERAD019
