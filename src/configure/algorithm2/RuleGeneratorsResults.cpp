// Rules that the host knows, where a hidden one stood for them.

#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "host/Enums.h"
#include "relations/Rule.h"

namespace VOVERAD019 {

// One rule that holds several axes.
void RuleGenerators::ProcessConeHalfAngleRuleRecording(const ConfigureRule& hidden) {
  const bool isImposed = manager_.IsRuleImposed(hidden);
  const bool isSolved = manager_.WasRuleSolved(hidden, isImposed);
  const std::vector<ConfigureRule> rules = manager_.GetRules().GetRules();
  for (const RefDefPair& pair : hidden.GetPairs()) {
    for (const ConfigureRule& rule : rules) {
      const bool isMember = rule.type == QOR::RuleTypeDoNotMove &&
                            rule.internalRuleType != RuleData::DNMAxisLockingComposite && !rule.refDefPairs.empty() &&
                            rule.GetRefDefPair() == pair;
      if (isMember) RecordMember(rule, isImposed, isSolved);
    }
  }
}

// One rule about which a face tips, of several that are equally good.
void RuleGenerators::ProcessParallelRuleRecording(const ConfigureRule& hidden) {
  const bool isImposed = manager_.IsRuleImposed(hidden);
  const bool isSolved = manager_.WasRuleSolved(hidden, isImposed);
  if (!isSolved) return;
  for (const int member : hidden.compositeRuleMemberPositions) {
    RecordMember(manager_.GetRules().GetRules().at(member), isImposed, isSolved);
  }
}

void RuleGenerators::RecordMember(const ConfigureRule& member, bool isImposed, bool isSolved) {
  if (Rule* const existing = manager_.FindExistingRule(member)) {
    existing->SetFoundInLastConfigure(isImposed);
    existing->SetAppliedInLastConfigure(isSolved);
  } else if (isSolved) {
    Rule::CreateFromConfigureRule(&interaction_, member, isSolved);
  }
}

}  // namespace VOVERAD019
