#pragma once

#include "configure/algorithm2/ConfigureStep.h"

namespace VOVERAD019 {

// Pulls wires off what they meet, in place of an expansion. The host's settings that this suspends come back with the
// end of the configure, whatever became of it.
class DetachMode : public ConfigureStep {
 public:
  explicit DetachMode(ConfigureManager2& manager) : ConfigureStep(manager) {}

  bool IsOn() const;  // and something is staged
  bool AddDetachModeData();
};

}  // namespace VOVERAD019
