#pragma once

#include "configure/behaviour/BehaviourGraphStar.h"

namespace VOVERAD019 {

// An edge or a vertex, or a virtual one, and what meets there.
class BehaviourGraphTopological : public BehaviourGraphStar {
 public:
  // Some neighbours may be marked: they lie as deep as the entity.
  BehaviourGraphTopological(BehaviourGraph& graph, BehaviourNode& centre, const Nodes& neighbours,
                            const std::set<int>& atSameDepth)
      : BehaviourGraphStar(graph, BehaviourGraphObjectType::Topological, centre, neighbours),
        atSameDepth_(atSameDepth) {}

  std::string GetDebugString() const override;
  int GetDepthForARuleOnThisObject() const override;  // that of the edge or vertex

 private:
  int GetIncrement(const BehaviourNode& neighbour) const override;

  const std::set<int> atSameDepth_;
};

}  // namespace VOVERAD019
