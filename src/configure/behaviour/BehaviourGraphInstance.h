#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// An entity of a part and the same one in an instance. Where the part is edited the instance stays, and both are
// equally deep.
class BehaviourGraphInstance : public BehaviourGraphConnectingObject {
 public:
  BehaviourGraphInstance(BehaviourGraph& graph, BehaviourNode& inPart, BehaviourNode& inInstance);

  Nodes GetNodes() const override { return {&inPart_, &inInstance_}; }
  std::string GetDebugString() const override;

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  BehaviourNode& inPart_;
  BehaviourNode& inInstance_;
  bool isTransformFixed_ = true;
};

}  // namespace VOVERAD019
