// What the steps find and propose: each thing once, and nothing that the host has let go.

#include <algorithm>

#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/Object.h"
#include "relations/FoundDataManager.h"
#include "relations/Rule.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/nodes/RuleNode.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {

// Refuses relaxed data before anything is recorded. True means that the data went into foundData_;
// the solver has not seen it yet.
bool ConfigureManager2::AddFoundData(const ConfigureFoundData& data) {
  if (BaseOf(interaction_)->GetFoundDataManager().IsRelaxed(data)) return false;
  foundData_->AddData(data);
  return true;
}

// The order matters: back() must be the record that AddFoundData has just added, and it is read
// only if that call succeeded. The stored record is handed on rather than the argument, because
// HandToSolver needs one that can be changed. False has two meanings: the data was relaxed and not
// recorded, or it was recorded but the solver did not take it.
bool ConfigureManager2::AddFoundDataToSolver(const ConfigureFoundData& data) {
  return AddFoundData(data) && HandToSolver(foundData_->GetRecords().back());
}

// For data that already has a record: it adds no second one and does not ask again whether the
// data is relaxed. The caller's own record loses its purity before the solver sees it.
bool ConfigureManager2::AddKnownFoundDataToSolver(ConfigureFoundData& known) {
  known.isPure = false;
  return HandToSolver(known);
}

// A refusal changes configureResult_ only if the solver also gives a nonzero result, so a plain
// refusal leaves an earlier result standing. A later failure replaces an earlier one.
bool ConfigureManager2::HandToSolver(ConfigureFoundData& data) {
  QOR::ResultType result{};
  const bool isTaken = solver_->AddFoundData(data, &result);
  if (!isTaken && result) configureResult_ = result;
  return isTaken;
}

// Tests and marks in one call: true the first time, false from then on until ForgetProcessed
// removes the object. Objects are told apart by address, not by content.
bool ConfigureManager2::MarkProcessed(Object& object) { return processedObjects_.insert(&object).second; }

bool ConfigureManager2::IsProcessed(Object& object) const { return processedObjects_.contains(&object); }

void ConfigureManager2::ForgetProcessed(Object& object) { processedObjects_.erase(&object); }

// The read must come first, so that the set returned is the one that stands after it. The caller
// gets a copy, and the member keeps its contents.
std::set<int> ConfigureManager2::TakeOperationBlendData() {
  ReadOperationBlendData();
  return nonReblendFaces_;
}

// Rigidly selected pairs come first. The two sets are joined without comparing them, so a pair
// that is in both appears twice.
ConfigureManager2::Pairs ConfigureManager2::GetSelectedToMove() const {
  Pairs pairs(rigidlySelected_.begin(), rigidlySelected_.end());
  pairs.insert(pairs.end(), effectivelySelected_.begin(), effectivelySelected_.end());
  return pairs;
}

ConfigureManager2::Pairs ConfigureManager2::GetEffectivelySelectedEntities() const {
  Pairs pairs(madeRigid_.begin(), madeRigid_.end());
  pairs.insert(pairs.end(), effectivelyScaled_.begin(), effectivelyScaled_.end());
  return pairs;
}

// Rules.

ConfigureManager2::AddedRule ConfigureManager2::AddRule(const ConfigureRule& rule) {
  ConfigureRule standing = rule;
  // A failed search may have written to its second argument, so the rule itself is put back.
  if (!FindEquivalentConnectionRule(rule, standing)) standing = rule;
  // The lookup uses the standing rule, so relaxing that one also keeps out the rules it stands
  // for. Nothing is added in that case.
  const Rule* const existing = FindExistingRule(standing);
  if (existing && existing->GetState() == QOR::RuleStateRelax) return {};

  const auto [position, isNew] = rules_.AddRule(standing);
  const bool isRedundant = standing != rule;
  if (isRedundant) rules_.AddRedundantRule(standing, rule);
  // A redundant rule counts as new even if the one that stands for it was there before. If B is
  // already in the list and A is equivalent to it, adding A gives isNew true, isRedundant true and
  // the position of B, so AddNewRule still offers A to the solver.
  return {.isNew = isNew || isRedundant, .isRedundant = isRedundant, .position = position};
}

// A rule that another one stands for is built as that one.
void ConfigureManager2::AddRuleToSolver(const ConfigureRule& rule) {
  // One excluded pair is enough to keep the whole rule out.
  const bool isDriven = std::ranges::any_of(
      rule.GetPairs(), [this](const RefDefPair& pair) { return excludedFromSolverRules_.contains(pair); });
  // Rules that the solver already has stop here too, so repeated calls reach neither the graph nor
  // the solver.
  if (isDriven || solver_->Rules().FindSolverRule(rule)) return;
  graph_->AddRule(rule);
  const ConfigureRule* const added = GetAddedRule(rule);
  // The standing rule is passed along only if its data differs. Null tells that the rule is built
  // as itself.
  const bool isStoodFor = added && !(added->GetRuleData() == rule.GetRuleData());
  solver_->Rules().AddOrUpdateConfigureRuleC2(rule, RuleUpdateBehaviour::SetPriority, isStoodFor ? added : nullptr);
}

// Hands on the rule as the caller gave it; AddRuleToSolver looks up for itself which one stands
// for it. isNew does not prove that the solver has the rule, since AddRuleToSolver may return
// early.
ConfigureManager2::AddedRule ConfigureManager2::AddNewRule(const ConfigureRule& rule) {
  const AddedRule added = AddRule(rule);
  if (added.isNew) AddRuleToSolver(rule);
  return added;
}

bool ConfigureManager2::DefineRuleCluster(const ConfigureRuleCluster& cluster) {
  return graph_->DefineRuleCluster(cluster);
}

ConfigureManager2::AddedRule ConfigureManager2::AddNewRuleWithCluster(const ConfigureRule& rule, int behaviourClass) {
  const AddedRule added = AddNewRule(rule);
  // Both flags are needed, because AddRule reports redundant rules as new. The cast is unchecked,
  // so behaviourClass must be a value of ClusterBehaviourClass.
  if (added.isNew && !added.isRedundant) {
    DefineRuleCluster({static_cast<ConfigureRuleCluster::ClusterBehaviourClass>(behaviourClass), {rule}});
  }
  return added;
}

// The cluster is defined after all its rules are added, and holds the whole list, including rules
// that were there before. Without rules there is no cluster.
void ConfigureManager2::AddRPFCsysRules(int rigidFeature, const std::vector<ConfigureRule>& rules) {
  if (rules.empty()) return;
  for (const ConfigureRule& rule : rules) AddNewRule(rule);
  DefineRuleCluster({ConfigureRuleCluster::RPFCsys, rules, {.tag = rigidFeature}});
}

// What became of a rule.

namespace {

bool IsInConfigure(ConfigureRule::RuleSolverStatus status) {
  return status == ConfigureRule::Built || status == ConfigureRule::Taken;
}

}  // namespace

// Answers for the rule that was added in place of this one, if there is such a rule; a rule that
// was never added is unknown.
DimSysRuleStatus ConfigureManager2::GetRuleImposedStatus(const ConfigureRule& rule) {
  const ConfigureRule* const added = GetAddedRule(rule);
  return added ? added->GetRuleImposedStatus(solver_) : DimSysRuleStatusUnknown;
}

// The node is looked up for the added rule, since a redundant rule is built as that one. A rule
// that is neither built nor taken gives false before the node is sought.
bool ConfigureManager2::AreRuleNodeGeometriesExcited(const ConfigureRule& rule) {
  const ConfigureRule* const added = GetAddedRule(rule);
  if (!added || !IsInConfigure(added->GetConfigureRuleStatus(solver_))) return false;
  const RuleNode* const node = solver_->Rules().FindRuleNode(*added);
  return node && solver_->GetDimSys().IsRuleExcited(node);
}

// Rebuilds only what already has a node, and never brings a rule into the solver for the first
// time. AddRuleToSolver does that, and sets the priority instead.
void ConfigureManager2::RefreshRuleInSolver(const ConfigureRule& rule) {
  if (!solver_->Rules().FindRuleNode(rule)) return;
  const ConfigureRule* const added = GetAddedRule(rule);
  const bool isStoodFor = added && !(added->GetRuleData() == rule.GetRuleData());
  solver_->Rules().AddOrUpdateConfigureRuleC2(rule, RuleUpdateBehaviour::Rebuild, isStoodFor ? added : nullptr);
}

bool ConfigureManager2::IsRuleImposed(const ConfigureRule& rule) {
  const ConfigureRule* const added = GetAddedRule(rule);
  if (!added) return false;
  const bool isInConfigure = IsInConfigure(added->GetConfigureRuleStatus(solver_));
  // Until the library can tell its status, being built or taken has to be enough.
  if (!solver_->GetVRMConfigureStatusIsAvailable()) return isInConfigure;
  // A hard rule can still hold through a bond when its added rule is not in the configure. This
  // asks about the caller's rule, not the added one.
  if (!isInConfigure) return rule.isHardRule && solver_->Rules().HasConfiguredHardRuleBond(rule);
  RuleNode* const node = solver_->Rules().FindRuleNode(*added);
  // One that holds what nothing else has reached counts too.
  return node && (node->IsConfigured() || node->GetImposedStatus() == DimSysRuleStatusImposed);
}

// A rule that was not applied is not solved, and the solver is then not asked.
bool ConfigureManager2::WasRuleSolved(const ConfigureRule& rule, bool isApplied) {
  return isApplied && rule.WasSolved(solver_);
}

bool ConfigureManager2::IsPersistentRuleWanted(const ConfigureRule& rule, bool isApplied) {
  return isApplied && WasRuleSolved(rule, isApplied);
}

}  // namespace VOVERAD019
