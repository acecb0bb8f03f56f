#pragma once

#include <vector>

namespace VOVERAD019 {

class CoincidentPoint;
class ConfigureRule;

// What stays, if it can, while a round edge is reshaped by a handle on it. Earlier rules win.
std::vector<ConfigureRule> MakeHandleRules(const CoincidentPoint& handle);

}  // namespace VOVERAD019
