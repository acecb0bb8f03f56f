// Rules, which shape the solution as far as they can hold together.

#include "configure/ConfigureRuleArray.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "solver/Solver.h"
#include "solver/SolverRule.h"
#include "solver/dimsys/DimSys.h"
#include "solver/nodes/Set.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Null has two meanings here: the rule could not be built, in which case nothing is stored, or it
// is a hard rule, which has a bond and no node. The behaviour matters only for a rule that is
// already known, as a new one is simply created.
RuleNode* Solver::AddOrUpdateRule(const RuleData& rule, double priority, RuleUpdateBehaviour behaviour) {
  SolverRule* known = FindSolverRule(rule);
  if (known) {
    known->Update(behaviour, priority);
  } else {
    std::unique_ptr<SolverRule> made = SolverRule::Create(*this, rule, priority);
    if (!made) return nullptr;
    known = made.get();
    solverRules_[rule] = std::move(made);
  }
  return known->GetRuleNode();
}

// A rebuild is carried out even for a rule that would not be added now.
RuleNode* Solver::AddOrUpdateConfigureRuleC2(const ConfigureRule& rule, RuleUpdateBehaviour behaviour,
                                             const ConfigureRule* replaced) {
  if (behaviour != RuleUpdateBehaviour::Rebuild && !rule.ShouldAddToSolver(*this)) return nullptr;
  if (!replaced) return AddOrUpdateRule(rule.GetRuleData(), 0, behaviour);
  RuleNode* const node = AddOrUpdateRule(replaced->GetRuleData(), 0, behaviour);
  const auto known = solverRules_.find(replaced->GetRuleData());
  // Files the same solver rule under the new data as well. The entry for the replaced rule stays,
  // so both keys lead to one object.
  if (node && known != solverRules_.end()) solverRules_[rule.GetRuleData()] = known->second;
  return node;
}

RuleNode* Solver::AddC1ConfigureRule(const ConfigureRule& rule, double priority) {
  // A known rule is left untouched, so the Keep passed below only ever accompanies a rule that is
  // new to the solver.
  if (FindSolverRule(rule.GetRuleData()) || !rule.ShouldAddToSolver(*this)) return nullptr;
  return AddOrUpdateRule(rule.GetRuleData(), priority, RuleUpdateBehaviour::Keep);
}

bool Solver::AddArrayOfRulesAndAttemptAutoDefineC1(const ConfigureRuleArray& rules) {
  return AddRulesAndAttemptAutoDefine(rules, false);
}

bool Solver::AddLateRulesAndAttemptC1AutoDefine(const ConfigureRuleArray& rules) {
  return AddRulesAndAttemptAutoDefine(rules, true);
}

// Earlier rules win: the place of a rule is its priority.
bool Solver::AddRulesAndAttemptAutoDefine(const ConfigureRuleArray& rules, bool rebuildKnown) {
  bool hasNode = false;
  double priority = 0;
  for (const ConfigureRule& rule : rules.GetRules()) {
    // Must be asked before anything is added, because AddC1ConfigureRule turns away a known rule.
    // Only the late pass rebuilds such rules; the first pass skips them.
    const bool isRebuilt = rebuildKnown && FindSolverRule(rule.GetRuleData());
    const RuleNode* const node = isRebuilt ? AddOrUpdateRule(rule.GetRuleData(), priority, RuleUpdateBehaviour::Rebuild)
                                           : AddC1ConfigureRule(rule, priority);
    if (node) SetConfigureRuleStatus(rule, ConfigureRule::Taken);
    hasNode = hasNode || node;
    // Counts places in the list, not rules that were added: if the second of three rules is turned
    // away, the others still get 0 and 2.
    ++priority;
  }
  // With no new or rebuilt node there is nothing to define, and that counts as success.
  if (!hasNode) return true;
  if (QOR::StaticData::GetQuaSenJournalling()) LabelNodesForJournal();
  return AttemptAutoDefine();
}

bool Solver::AttemptAutoDefine() {
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionBeforeAutodefine)) return false;
  libraryStopwatch_ = Stopwatch();
  isSolveTimerRunning_ = true;
  const DimSysAutodefineResult outcome = dimSys_->Autodefine();
  isSolveTimerRunning_ = false;
  UpdateManager::IncrementQ3Time(libraryStopwatch_.TimeElapsedSeconds());
  // A stop at this point gives false even when the library succeeded.
  return !QOR::StaticData::IsStoppedAt(QOR::CodePositionAfterAutodefine) && outcome == DimSysAutodefineOutcomeSucceeded;
}

// The solver still knows the rule.
void Solver::RemoveRule(const RuleData& rule) {
  // As the entry stays in place, AddC1ConfigureRule will skip this rule afterwards, while the late
  // pass will rebuild it.
  if (SolverRule* const known = FindSolverRule(rule)) known->RemoveFromQuaSen();
}

int Solver::GetConfigureRuleStatus(const ConfigureRule& rule) const {
  const SolverRule* const known = FindSolverRule(rule.GetRuleData());
  return known ? known->GetRuleSolverStatus() : ConfigureRule::NotAdded;
}

void Solver::SetConfigureRuleStatus(const ConfigureRule& rule, int status) {
  if (SolverRule* const known = FindSolverRule(rule.GetRuleData())) known->SetRuleSolverStatus(status);
}

// Keeps the order of arrival and lets duplicates in; ReapplyDeferredSetRules filters them.
void Solver::AddSetRuleData(Set* set, const RuleData& rule) { rulesBySet_[set].push_back(rule); }

// The set has become part of another.
void Solver::ReapplyDeferredSetRules(Set* set) {
  // Taking the whole entry out of the map first means that the loop walks a list of its own, which
  // stays intact if a rebuild files rules for the same set again. A list of R1, R2, R1 rebuilds R1
  // and R2 once each, in that order.
  const auto deferred = rulesBySet_.extract(set);
  if (!deferred) return;
  std::set<RuleData, RuleDataLessThan> rebuilt;  // one that was built before is there again
  for (const RuleData& rule : deferred.mapped()) {
    if (rebuilt.insert(rule).second) AddOrUpdateRule(rule, 0, RuleUpdateBehaviour::Rebuild);
  }
}

}  // namespace VOVERAD019
