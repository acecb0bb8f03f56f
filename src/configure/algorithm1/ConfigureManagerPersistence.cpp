// What configures leave for one another: the host sees it between them, and may relax it.

#include <algorithm>

#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "interaction/InteractionBase.h"
#include "relations/FoundData.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/Rule.h"

namespace VOVERAD019 {

void ConfigureManager::MapExistingFoundDataAndRules() {
  BaseOf(interaction_)->GetFoundDataManager().ReInitialise();
  MapInteractionRules();
}

void ConfigureManager::MapInteractionRules() {
  existingRules_.clear();
  MapExistingRules(BaseOf(interaction_)->GetRules(), false, -1);
}

// The user's own take part again, the others only tell what was relaxed.
void ConfigureManager::MapExistingRules(const std::vector<Rule*>& rules, bool foundInLastConfigure, int level) {
  for (Rule* const rule : rules) {
    rule->SetFoundInLastConfigure(foundInLastConfigure);
    if (rule->GetIsDangling() || !rule->IsValid(nullptr)) continue;
    ConfigureRule configureRule{RuleData(*rule)};
    configureRule.foundLevel = level;
    existingRules_.insert_or_assign(configureRule, rule);
    if (!rule->IsApplicationDefined() || rule->GetState() != QOR::RuleStateApply) continue;
    configureRule.isUserDefined = true;
    configureRule.wasFound = foundInLastConfigure;
    rules_.AddRule(configureRule);
  }
}

Rule* ConfigureManager::FindExistingRule(const ConfigureRule& rule) {
  const auto found = existingRules_.find(rule);
  return found == existingRules_.end() ? nullptr : found->second;
}

// A virtual vertex and a blend that is made again are no part of the model that the library solves.
bool ConfigureManager::GetFoundDataSolverStatus(const ConfigureFoundData& data, bool* isInSolver, bool* isImpure) {
  if (data.type == ConfigureFoundDataType::VirtualVertex || data.type == ConfigureFoundDataType::Reblend) {
    *isInSolver = false;
  } else {
    *isInSolver = *isImpure = data.IsEffectivelyInSolver(*solver_);
  }
  return true;
}

bool ConfigureManager::UpdatePersistentRules() {
  for (const ConfigureRule& rule : rules_.GetRules()) {
    if (!rule.isExternallyVisible) continue;
    const bool isSolved = rule.WasSolved(solver_);
    if (Rule* const existing = FindExistingRule(rule)) {
      existing->SetFoundInLastConfigure(!rule.isUserDefined || rule.wasFound);
      existing->SetAppliedInLastConfigure(isSolved);
    } else if (isSolved) {
      Rule::CreateFromConfigureRule(interaction_, rule, true);
    }
  }
  return true;
}

}  // namespace VOVERAD019
