#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

class Dimension;

// The ends of a dimension lie a step from each other. What defines one end is equally deep.
class BehaviourGraphDimension : public BehaviourGraphConnectingObject {
 public:
  BehaviourGraphDimension(BehaviourGraph& graph, const Dimension& dimension, std::vector<Nodes> ends);

  Nodes GetNodes() const override;
  std::string GetDebugString() const override;

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  const Dimension& dimension_;
  const std::vector<Nodes> ends_;
};

}  // namespace VOVERAD019
