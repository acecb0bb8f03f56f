#pragma once

#include "adaptors/kernel/EntityText.h"
#include "configure/behaviour/BehaviourGraphLink.h"

namespace VOVERAD019 {

// A curve, and the one that it keeps its distance to.
class BehaviourGraphOffsetCurve : public BehaviourGraphLink {
 public:
  BehaviourGraphOffsetCurve(BehaviourGraph& graph, BehaviourNode& base, BehaviourNode& curve)
      : BehaviourGraphLink(graph, BehaviourGraphObjectType::OffsetCurve, base, curve, 1) {}

  std::string GetDebugString() const override { return GetEntityDebugString(GetSecond().GetRefDefPair().entity); }
};

}  // namespace VOVERAD019
