/*
 * Rules go into one vector from which nothing is erased here, so the index of a rule can name it.
 * AddRule keeps two maps in step with the vector, from rule to position and from pair to
 * positions, and the lookups read only these. AddRedundantRule adds a further key for a position
 * that exists, without a rule of its own.
 */
#include "configure/ConfigureRuleArray.h"

namespace VOVERAD019 {

std::pair<int, bool> ConfigureRuleArray::AddRule(const ConfigureRule& rule) {
  // The next free index is offered before the push_back below makes it real. A known key keeps its
  // old position, also when it was entered as redundant.
  const auto [known, isNew] = positions_.try_emplace(rule, static_cast<int>(rules_.size()));
  const int position = known->second;
  if (!isNew) return {position, false};
  rules_.push_back(rule);
  for (const auto& [pair, subtype] : rule.refDefPairs) {
    std::vector<int>& positions = positionsByPair_[pair];
    // A rule that lists a pair twice is entered once. Looking at the last entry is enough, because
    // positions only grow.
    if (positions.empty() || positions.back() != position) positions.push_back(position);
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
  // Points into the vector, so a later AddRule that makes it grow leaves the pointer dangling.
  return position ? &rules_[*position] : nullptr;
}

std::vector<int> ConfigureRuleArray::GetPositionsOfRulesOn(const RefDefPair& pair) const {
  const auto found = positionsByPair_.find(pair);
  return found == positionsByPair_.end() ? std::vector<int>() : found->second;
}

void ConfigureRuleArray::SetUserDefinedRulesFound(const RefDefPair& pair, int foundLevel) {
  for (const int position : GetPositionsOfRulesOn(pair)) {
    if (!rules_[position].isUserDefined) continue;
    rules_[position].wasFound = true;
    rules_[position].foundLevel = foundLevel;
  }
}

void ConfigureRuleArray::SetRuleFound(int position) {
  rules_.at(position).wasFound = true;
  rules_.at(position).foundLevel = 0;
}

}  // namespace VOVERAD019
