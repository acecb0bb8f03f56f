#pragma once

#include "configure/behaviour/BehaviourGraphStar.h"

namespace VOVERAD019 {

// What a section has left of an instance, with the entities that it was cut from and the plane of the section, the
// last.
class BehaviourGraphSectionCluster : public BehaviourGraphStar {
 public:
  BehaviourGraphSectionCluster(BehaviourGraph& graph, BehaviourNode& entity, const Nodes& sourcesAndPlane)
      : BehaviourGraphStar(graph, BehaviourGraphObjectType::SectionCluster, entity, sourcesAndPlane) {}

  std::string GetDebugString() const override;
};

}  // namespace VOVERAD019
