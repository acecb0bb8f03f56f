// Rules, which shape the solution as far as they can hold together.

#include "solver/rules/SolverRules.h"

#include "common/Lists.h"
#include "configure/ConfigureOptions.h"
#include "configure/ConfigureRuleArray.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/Set.h"
#include "solver/rules/SolverRule.h"

namespace VOVERAD019 {
namespace {

// Whether both hold pivots about which faces may tip, or sides of a corner, found at one level: neither was there
// first.
bool ArePeers(const ConfigureRule& a, const ConfigureRule& b) {
  // Two sides of a corner count as peers from level 0 on, two rules of which at least one is a
  // plain pivot only from level 1. So two plain pivots both found at level 0 are ranked one after
  // the other, while at level 1 they tie.
  const auto isSide = [](const ConfigureRule& rule) { return rule.internalRuleType == RuleData::DoNotMoveGroup; };
  const int first = isSide(a) && isSide(b) ? 0 : 1;
  return a.type == QOR::RuleTypeDoNotMove && b.type == a.type && a.foundLevel >= first && a.foundLevel == b.foundLevel;
}

}  // namespace

// Without an interaction, or in another locking mode, the locking construction stays as its
// default constructor left it. Otherwise the solver's dimension system must already be there,
// since the base axis lines are made in it at once.
SolverRules::SolverRules(Solver& solver) : solver_(solver) {
  const Interaction* const interaction = solver.GetInteraction();
  if (interaction && BaseOf(interaction)->GetConfigureOptions()->GetOrthoLockingMode() ==
                         QOR::OrthoLockingModeLocalXYZRelationshipBased) {
    hardOrthoLocking_.GenerateFixedBaseAxisLines(solver.GetDimSys());
  }
}

SolverRules::~SolverRules() = default;

SolverRule* SolverRules::FindSolverRule(const RuleData& rule) const { return FindOrNull(rules_, rule); }

// A null result does not tell a failed build from a hard rule, which is filed but has no node.
// Callers that need to know the difference have to look the rule up afterwards.
RuleNode* SolverRules::AddOrUpdateRule(const RuleData& rule, double priority, RuleUpdateBehaviour behaviour) {
  SolverRule* known = FindSolverRule(rule);
  if (known) {
    known->Update(behaviour, priority);
    // Only a rebuild of a rule already on file is counted; one that is made here for the first
    // time is not.
    if (behaviour == RuleUpdateBehaviour::Rebuild) ++rebuiltRuleCount_;
  } else {
    std::unique_ptr<SolverRule> made = SolverRule::Create(solver_, rule, priority);
    if (!made) return nullptr;
    known = made.get();
    rules_[rule] = std::move(made);
  }
  RuleNode* const node = known->GetRuleNode();
  // Set again on each call, so a demand made after the rule was added shows only at its next
  // update.
  if (node) node->SetIsDemanded(demanded_.contains(rule));
  return node;
}

// A rebuild is carried out even for a rule that would not be added now.
RuleNode* SolverRules::AddOrUpdateConfigureRuleC2(const ConfigureRule& rule, RuleUpdateBehaviour behaviour,
                                                  const ConfigureRule* replaced) {
  if (behaviour != RuleUpdateBehaviour::Rebuild && !rule.ShouldAddToSolver(solver_)) return nullptr;
  if (rule.isUserDefined) Demand(rule.GetRuleData());
  if (!replaced) return AddOrUpdateRule(rule.GetRuleData(), 0, behaviour);
  // A copy, so that the key used for the lookup below stays the same whatever the build does to
  // the records.
  const RuleData standing = replaced->GetRuleData();  // what is built can bring in further rules
  RuleNode* const node = AddOrUpdateRule(standing, 0, behaviour);
  const auto known = rules_.find(standing);
  // Both keys now share one solver rule, so a status set or a removal asked for under either is
  // seen under the other. Without a node no second key is filed.
  if (node && known != rules_.end()) rules_[rule.GetRuleData()] = known->second;
  return node;
}

// A rule that is already known gives null and keeps its first priority, so a duplicate further
// down the array changes nothing.
RuleNode* SolverRules::AddC1ConfigureRule(const ConfigureRule& rule, double priority) {
  if (FindSolverRule(rule.GetRuleData()) || !rule.ShouldAddToSolver(solver_)) return nullptr;
  if (rule.isUserDefined) Demand(rule.GetRuleData());
  return AddOrUpdateRule(rule.GetRuleData(), priority, RuleUpdateBehaviour::Keep);
}

bool SolverRules::AddArrayOfRulesAndAttemptAutoDefineC1(const ConfigureRuleArray& rules) {
  return AddRulesAndAttemptAutoDefine(rules, false);
}

bool SolverRules::AddLateRulesAndAttemptC1AutoDefine(const ConfigureRuleArray& rules) {
  return AddRulesAndAttemptAutoDefine(rules, true);
}

// Earlier rules win: the place of a rule is its priority. Peers share one.
bool SolverRules::AddRulesAndAttemptAutoDefine(const ConfigureRuleArray& rules, bool rebuildKnown) {
  bool hasNode = false;
  double priority = 0;
  const ConfigureRule* last = nullptr;
  for (const ConfigureRule& rule : rules.GetRules()) {
    // Only neighbours in the array are compared, so peers must stand next to each other to tie.
    // Rules A, B, C, D of which just B and C are peers get 0, 1, 1, 2. The count also goes on past
    // rules that are then not added, which leaves gaps but keeps the order.
    if (last && !ArePeers(*last, rule)) ++priority;
    last = &rule;
    const bool isRebuilt = rebuildKnown && FindSolverRule(rule.GetRuleData());
    const RuleNode* const node = isRebuilt ? AddOrUpdateRule(rule.GetRuleData(), priority, RuleUpdateBehaviour::Rebuild)
                                           : AddC1ConfigureRule(rule, priority);
    // Marked before the solve below, and only for rules that gave a node in this call; a hard rule
    // or one skipped as known keeps its status.
    if (node) SetConfigureRuleStatus(rule, ConfigureRule::Taken);
    hasNode = hasNode || node;
  }
  // With no new or rebuilt node there is nothing to solve again, and that counts as success.
  if (!hasNode) return true;
  if (QOR::StaticData::GetQuaSenJournalling()) solver_.LabelNodesForJournal();
  return solver_.AttemptAutoDefine();
}

// The solver still knows the rule.
void SolverRules::RemoveRule(const RuleData& rule) {
  // The entry stays in the map, so the rule keeps its status and AddC1ConfigureRule will not add
  // it a second time.
  if (SolverRule* const known = FindSolverRule(rule)) known->RemoveFromQuaSen();
}

int SolverRules::GetConfigureRuleStatus(const ConfigureRule& rule) const {
  const SolverRule* const known = FindSolverRule(rule.GetRuleData());
  return known ? known->GetRuleSolverStatus() : ConfigureRule::NotAdded;
}

void SolverRules::SetConfigureRuleStatus(const ConfigureRule& rule, int status) {
  if (SolverRule* const known = FindSolverRule(rule.GetRuleData())) known->SetRuleSolverStatus(status);
}

void SolverRules::AddSetRuleData(Set* set, const RuleData& rule) { rulesBySet_[set].push_back(rule); }

// The set has become part of another.
void SolverRules::ReapplyDeferredSetRules(Set* set) {
  // The list is taken out of the map before anything is rebuilt. If a rebuild files rules for this
  // set again, they go into a new list and do not disturb the loop, and a second call finds only
  // those.
  const auto deferred = rulesBySet_.extract(set);
  if (!deferred) return;
  std::set<RuleData, RuleDataLessThan> rebuilt;  // one that was built before is there again
  for (const RuleData& rule : deferred.mapped()) {
    // A list of R1, R2, R1 rebuilds R1 and R2 once each, in that order.
    if (rebuilt.insert(rule).second) AddOrUpdateRule(rule, 0, RuleUpdateBehaviour::Rebuild);
  }
}

RuleNode* SolverRules::FindRuleNode(const RuleData& rule) const {
  const SolverRule* const solved = FindSolverRule(rule);
  return solved ? solved->GetRuleNode() : nullptr;
}

// Unknown is also the answer for a hard rule, as it has no node to ask; HasConfiguredHardRuleBond
// asks its bond instead.
DimSysRuleStatus SolverRules::GetRuleImposedStatus(const RuleData& rule) const {
  const RuleNode* const node = FindRuleNode(rule);
  return node ? node->GetImposedStatus() : DimSysRuleStatusUnknown;
}

bool SolverRules::HasConfiguredHardRuleBond(const RuleData& rule) const {
  const SolverRule* const solved = FindSolverRule(rule);
  Bond* const bond = solved ? solved->GetHardRuleBond() : nullptr;
  return bond && bond->IsConfigured();
}

}  // namespace VOVERAD019
