#pragma once

#include <array>

#include "configure/behaviour/BehaviourGraphConnectingObject.h"
#include "relations/records/RuleData.h"

namespace VOVERAD019 {

class CoordinateSystem;

// The coordinate system of a rigid feature: its origin and its axes, which lie a step from it unless it is rigid.
class BehaviourGraphRPFCsys : public BehaviourGraphConnectingObject {
 public:
  using Axes = std::array<BehaviourNode*, 3>;  // null for those that it does not have

  BehaviourGraphRPFCsys(BehaviourGraph& graph, int rigidFeature, const CoordinateSystem* system, BehaviourNode* origin,
                        const Axes& axes);

  BehaviourNode* GetNode(RuleData::CSysRuleType about) const;  // null for none
  Nodes GetNodes() const override;                             // the origin first
  std::string GetDebugString() const override;
  int GetDepthForARuleOnThisObject() const override;  // that of the nearest axis

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  const int rigidFeature_;
  const CoordinateSystem* const system_;
  BehaviourNode* const origin_;
  const Axes axes_;
};

}  // namespace VOVERAD019
