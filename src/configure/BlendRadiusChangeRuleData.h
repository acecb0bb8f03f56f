#pragma once

#include <vector>

namespace VOVERAD019 {

// A face that must get rules because blends change their radius.
struct BlendRadiusChangeRuleData {
  bool areRulesMade = false;
  std::vector<int> blends;  // those that roll on it and keep their unders in place
  int axisEntity = 0;       // itself, when it carries the change
  bool isHardRule = false;  // one of the blends is chained
};

}  // namespace VOVERAD019
