#pragma once

#include <map>
#include <vector>

#include "configure/ConfigureRule.h"

namespace VOVERAD019 {

class ConfigureManagerBase;

// The rules that stand on faces which move as one: what holds for one of them holds for all. The first that is found
// stands for its type from then on.
class ConnectionRules {
 public:
  // False when there is none on any of the faces, and for a rule between several entities that starts from a placed
  // face.
  bool FindExistingRule(ConfigureManagerBase& manager, const std::vector<int>& faces, const ConfigureRule& rule,
                        ConfigureRule& found);

 private:
  friend class CoincidentControlDataTester;

  std::map<QOR::RuleType, ConfigureRule> rules_;
};

}  // namespace VOVERAD019
