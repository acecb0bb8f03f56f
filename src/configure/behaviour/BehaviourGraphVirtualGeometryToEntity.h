#pragma once

#include "configure/behaviour/BehaviourGraphLink.h"

namespace VOVERAD019 {

// Geometry that lies on no body, and the entity to which it belongs.
class BehaviourGraphVirtualGeometryToEntity : public BehaviourGraphLink {
 public:
  BehaviourGraphVirtualGeometryToEntity(BehaviourGraph& graph, BehaviourNode& geometry, BehaviourNode& entity,
                                        int increment)
      : BehaviourGraphLink(graph, BehaviourGraphObjectType::VirtualGeometryToEntity, geometry, entity, increment) {}

  std::string GetDebugString() const override { return "VGToEntity"; }
};

}  // namespace VOVERAD019
