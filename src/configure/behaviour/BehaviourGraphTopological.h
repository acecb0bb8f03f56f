#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// An edge or a vertex, or a virtual one, and what meets there.
class BehaviourGraphTopological : public BehaviourGraphConnectingObject {
 public:
  // Some neighbours may be marked: they lie as deep as the entity.
  BehaviourGraphTopological(BehaviourGraph& graph, BehaviourNode& centre, const Nodes& neighbours,
                            const std::set<int>& atSameDepth);

  Nodes GetNodes() const override;
  std::string GetDebugString() const override;
  int GetDepthForARuleOnThisObject() const override;  // that of the edge or vertex

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override;
  int GetIncrement(const BehaviourNode& neighbour) const;

  BehaviourNode& centre_;
  const Nodes neighbours_;
  const std::set<int> atSameDepth_;
};

}  // namespace VOVERAD019
