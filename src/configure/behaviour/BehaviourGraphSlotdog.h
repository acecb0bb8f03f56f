#pragma once

#include <array>

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// A slot: a step lies between its ends and its sides, two between both ends or both sides.
class BehaviourGraphSlotdog : public BehaviourGraphConnectingObject {
 public:
  BehaviourGraphSlotdog(BehaviourGraph& graph, int slot, const Nodes& ends, const Nodes& firstSide,
                        const Nodes& secondSide);

  Nodes GetNodes() const override;
  std::string GetDebugString() const override { return "Slotdog " + std::to_string(slot_); }

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  const int slot_;
  const Nodes ends_;
  const std::array<Nodes, 2> sides_;
};

}  // namespace VOVERAD019
