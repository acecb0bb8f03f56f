#pragma once

#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "configure/ConfigureRule.h"

namespace VOVERAD019 {

// All rules of one configure, by the order of adding: a rule's position names it, and stays. A rule that another one
// stands for is known under the other's position.
class ConfigureRuleArray {
 public:
  const std::vector<ConfigureRule>& GetRules() const { return rules_; }

  // Its position, and whether it is new. One that is known already keeps its flags.
  std::pair<int, bool> AddRule(const ConfigureRule& rule);
  void AddRedundantRule(const ConfigureRule& existing, const ConfigureRule& redundant);
  std::optional<int> GetRulePosition(const ConfigureRule& rule) const;
  ConfigureRule* GetAddedRule(const ConfigureRule& rule);  // which stands for it; null when there is none
  std::vector<int> GetPositionsOfRulesOn(const RefDefPair& pair) const;

  void SetRuleFound(int position);  // by this configure, from the start
  // The user's own rules that hold the pair were found again.
  void SetUserDefinedRulesFound(const RefDefPair& pair, int foundLevel);

 private:
  std::vector<ConfigureRule> rules_;
  std::map<ConfigureRule, int, ConfigureRuleLessThan> positions_;
  std::map<RefDefPair, std::vector<int>, RefDefPairLessThan> positionsByPair_;
};

}  // namespace VOVERAD019
