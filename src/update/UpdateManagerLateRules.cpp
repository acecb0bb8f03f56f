/*
 * Gathers the interaction's rules, late ones last, drops those that cannot apply now, and hands
 * the rest to the solver of the running edit in a single array. References that the configure has
 * not reached are fixed first, so that the solver works out the late rules around them. At the end
 * each rule is told whether this configure solved it. The call needs an edit whose solver has
 * already been made.
 */
#include <set>

#include "configure/ConfigureRuleArray.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Rule.h"
#include "solver/Solver.h"
#include "solver/rules/SolverRules.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// All rules take part again, the late ones last. What a rule ties together and the configure has not reached stays.
bool UpdateManager::AddAndConfigureLateRules(QOR::ResultType* result) {
  constexpr int kRulesRunLate = 1;  // a test of the host learns of it
  QOR::StaticData::ReportInfoTrueInTest(kRulesRunLate);
  if (result) *result = QOR::ResultTypeSuccess;
  std::vector<Rule*> rules = BaseOf(interaction_)->GetRules();
  const SharedList<Rule*> late = BaseOf(interaction_)->GetLateRules();
  rules.insert(rules.end(), late.begin(), late.end());
  std::erase_if(rules, [](const Rule* rule) {
    return rule->GetState() != QOR::RuleStateApply || rule->GetIsDangling() || !rule->IsValid(nullptr);
  });
  if (rules.empty()) return true;

  ConfigureRuleArray array;
  // A set, because several rules can share a reference, and it is to be fixed once.
  std::set<ReferenceBase*, TaggedEntityPtrLessThan> unreached;
  for (const Rule* const rule : rules) {
    ConfigureRule configured{RuleData(*rule)};
    configured.isUserDefined = true;
    array.AddRule(configured);
    // With one reference a rule ties nothing together, so nothing is held for it.
    if (rule->GetReferences().size() < 2) continue;
    for (ReferenceBase* const reference : rule->GetReferences()) {
      if (!IsAConfiguredEntity(reference->GetEntityTag())) unreached.insert(reference);
    }
  }
  edit_->solver->FixReferences({unreached.begin(), unreached.end()}, nullptr);
  // The lists are processed only when the rules have gone in.
  const bool isDone =
      edit_->solver->Rules().AddLateRulesAndAttemptC1AutoDefine(array) && edit_->solver->ProcessListsForAddBonds();
  for (Rule* const rule : rules) {
    rule->SetAppliedInLastConfigure(ConfigureRule{RuleData(*rule)}.WasSolved(edit_->solver.get()));
  }
  return isDone;
}

}  // namespace VOVERAD019
