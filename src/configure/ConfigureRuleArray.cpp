#include "configure/ConfigureRuleArray.h"

namespace VOVERAD019 {

std::pair<int, bool> ConfigureRuleArray::AddRule(const ConfigureRule& rule) {
  const auto [known, isNew] = positions_.try_emplace(rule, static_cast<int>(rules_.size()));
  const int position = known->second;
  if (!isNew) return {position, false};
  rules_.push_back(rule);
  if (rule.isUserDefined) {
    for (const auto& [pair, subtype] : rule.refDefPairs) userDefined_[pair].push_back(position);
  }
  return {position, true};
}

void ConfigureRuleArray::AddRedundantRule(const ConfigureRule& existing, const ConfigureRule& redundant) {
  if (const std::optional<int> position = GetRulePosition(existing)) positions_.try_emplace(redundant, *position);
}

std::optional<int> ConfigureRuleArray::GetRulePosition(const ConfigureRule& rule) const {
  const auto found = positions_.find(rule);
  return found == positions_.end() ? std::nullopt : std::optional(found->second);
}

ConfigureRule* ConfigureRuleArray::GetAddedRule(const ConfigureRule& rule) {
  const std::optional<int> position = GetRulePosition(rule);
  return position ? &rules_[*position] : nullptr;
}

void ConfigureRuleArray::SetUserDefinedRulesFound(const RefDefPair& pair, int foundLevel) {
  const auto held = userDefined_.find(pair);
  if (held == userDefined_.end()) return;
  for (const int position : held->second) {
    rules_[position].wasFound = true;
    rules_[position].foundLevel = foundLevel;
  }
}

void ConfigureRuleArray::SetRuleFound(int position) {
  rules_.at(position).wasFound = true;
  rules_.at(position).foundLevel = 0;
}

}  // namespace VOVERAD019
