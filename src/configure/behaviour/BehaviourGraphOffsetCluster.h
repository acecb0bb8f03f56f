/*
 * Adds an alignment and a debug text of its own to a rigid group, which takes the faces. The
 * alignment is set at construction and can't change afterwards.
 */
#pragma once

#include "configure/behaviour/BehaviourGraphRigidGroup.h"

namespace VOVERAD019 {

// Faces on two sides that keep their distance.
class BehaviourGraphOffsetCluster : public BehaviourGraphRigidGroup {
 public:
  BehaviourGraphOffsetCluster(BehaviourGraph& graph, const Nodes& faces, int alignment)
      : BehaviourGraphRigidGroup(graph, BehaviourGraphObjectType::OffsetCluster, faces), alignment_(alignment) {}

  int GetAlignment() const { return alignment_; }
  std::string GetDebugString() const override;

 private:
  const int alignment_;
};

}  // namespace VOVERAD019
