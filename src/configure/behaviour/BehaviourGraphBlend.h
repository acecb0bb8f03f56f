#pragma once

#include "configure/behaviour/BehaviourGraphStar.h"

namespace VOVERAD019 {

// A blend face, and what it rests on.
class BehaviourGraphBlend : public BehaviourGraphStar {
 public:
  BehaviourGraphBlend(BehaviourGraph& graph, BehaviourNode& blend, const Nodes& supports)
      : BehaviourGraphStar(graph, BehaviourGraphObjectType::Blend, blend, supports) {}

  std::string GetDebugString() const override { return "Blend " + GetIdentifierText(GetCentre().GetRefDefPair()); }
};

}  // namespace VOVERAD019
