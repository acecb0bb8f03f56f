#pragma once

#include "configure/behaviour/BehaviourGraphLink.h"

namespace VOVERAD019 {

// An entity of a part and the same one in an instance. Where the part is edited the instance stays, and both are
// equally deep.
class BehaviourGraphInstance : public BehaviourGraphLink {
 public:
  BehaviourGraphInstance(BehaviourGraph& graph, BehaviourNode& inPart, BehaviourNode& inInstance);

  std::string GetDebugString() const override;
};

}  // namespace VOVERAD019
