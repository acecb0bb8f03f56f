#pragma once

#include "configure/behaviour/BehaviourGraphRigidGroup.h"

namespace VOVERAD019 {

// All that a body with a coordinate system takes along.
class BehaviourGraphBodyCoordinate : public BehaviourGraphRigidGroup {
 public:
  BehaviourGraphBodyCoordinate(BehaviourGraph& graph, const Nodes& nodes)
      : BehaviourGraphRigidGroup(graph, BehaviourGraphObjectType::BodyCoordinate, nodes) {}

  std::string GetDebugString() const override { return "Body Coordinate System\n"; }
};

}  // namespace VOVERAD019
