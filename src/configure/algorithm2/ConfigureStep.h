#pragma once

#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class BXUtils;
class ConfigureManager2;
class Interaction;
class Reference;

// Sees to one subject of a configure by the second algorithm. The manager owns it, and hands it to the others.
class ConfigureStep {
 public:
  using Pairs = std::vector<RefDefPair>;

  ConfigureStep(const ConfigureStep&) = delete;
  ConfigureStep& operator=(const ConfigureStep&) = delete;

 protected:
  explicit ConfigureStep(ConfigureManager2& manager);
  ~ConfigureStep() = default;

  Reference* FindReference(const RefDefPair& pair) const;  // the only one; null for none, or several

  ConfigureManager2& manager_;
  Interaction& interaction_;
  BXUtils& kernel_;
};

// What the walk along rigid ties collects from one pair: where it goes on, and whether all that it reaches moves as one
// body. The steps that can tie rigidly get it; without it they hand what they find to the solver.
struct RigidTies {
  std::vector<RefDefPair> pairs;
  bool areOneBody = false;
};

}  // namespace VOVERAD019
