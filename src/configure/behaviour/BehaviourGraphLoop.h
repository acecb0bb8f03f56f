#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

class Loop;

// Edges in a row: a step lies between each and its ends.
class BehaviourGraphLoop : public BehaviourGraphConnectingObject {
 public:
  struct Edge {
    BehaviourNode* edge = nullptr;
    BehaviourNode* start = nullptr;  // null without vertices
    BehaviourNode* end = nullptr;
  };

  BehaviourGraphLoop(BehaviourGraph& graph, const Loop& loop, const std::vector<Edge>& edges, bool isClosed);

  Nodes GetNodes() const override;
  std::string GetDebugString() const override;

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  const Loop& loop_;
  const std::vector<Edge> edges_;
  const bool isClosed_;
};

}  // namespace VOVERAD019
