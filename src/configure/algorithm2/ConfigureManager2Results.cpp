// What a configure has reached, and what became of its rules.

#include <algorithm>
#include <iterator>

#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

// With what pure connections carry along: the solver does not know it.
void ConfigureManager2::CollectReached() {
  // The solver's answer has to come first, since the steps below only add to these two sets.
  solver_->ComputeChangeableEntities(configured_, ableToMove_);
  // The tags are gathered before ableToMove_ grows, so the dependents are sought from what the
  // solver itself can move.
  std::set<int> moving;
  for (const RefDefPair& pair : ableToMove_) moving.insert(pair.entity);
  for (const int entity : purity_->GetConfiguredOutsideSolver()) configured_.insert({entity, nullptr});
  for (const int entity : purity_->CollectDependentEntitiesOfSeeds(moving)) ableToMove_.insert({entity, nullptr});
  recreateFeatures_ = features_->CalculateRecreateFeatures();

  // Dependents of configured entities are kept apart and take over the instance of their pair.
  // They go only to the relationship finder, so CollectConfiguredEntities does not report them.
  PairSet dependent;
  for (const RefDefPair& pair : configured_) {
    for (const int entity : purity_->GetAllDependentEntities(pair.entity)) dependent.insert({entity, pair.instance});
  }
  interaction_->GetRelationshipFinder().RetainConfigureSeeds(configured_, dependent);
}

// Instances are dropped, so an entity configured in several of them appears once.
void ConfigureManager2::CollectConfiguredEntities(std::set<int>& entities) {
  entities.clear();
  for (const RefDefPair& pair : configured_) entities.insert(pair.entity);
}

void ConfigureManager2::CollectUnfixedConfiguredRefDefPairs(PairSet& pairs) { pairs = ableToMove_; }

// Leaves out the pairs that belong to an instance, which CollectUnfixedConfiguredRefDefPairs
// keeps.
void ConfigureManager2::CollectUnfixedConfiguredEntityRefDefPairs(PairSet& pairs) {
  pairs.clear();
  std::ranges::copy_if(ableToMove_, std::inserter(pairs, pairs.end()),
                       [](const RefDefPair& pair) { return !pair.instance; });
}

// Nothing is cleared here, so the results of several patterns, and of several calls, gather in the
// same members.
void ConfigureManager2::CollectPatternRedundantData(const std::vector<Pattern*>& patterns) {
  for (Pattern* const pattern : patterns) {
    pattern->InsertRedundantData(interaction_->IsStructureSupportedForSparseSolving(pattern), redundantRuleFaces_,
                                 impliedNCSRPFs_, redundantPositions_);
  }
}

bool ConfigureManager2::WasValueApplied(const ConfigureFoundData& data) {
  const std::vector<ConfigureRule>& rules = rules_.GetRules();
  // Positions index rules_, and at() throws for one that is out of range.
  const auto wasSolved = [&](int position) { return rules.at(position).WasSolved(solver_); };
  // A radius constraint settles it for a reblend. Otherwise its first rule decides alone, and
  // without rules the value was not applied.
  if (data.type == ConfigureFoundDataType::Reblend) {
    return data.reblend.addRadiusConstraint ||
           (!data.configureRulePositions.empty() && wasSolved(data.configureRulePositions.front()));
  }
  const auto* const relation =
      data.type == ConfigureFoundDataType::Relation ? static_cast<const Relation*>(data.object) : nullptr;
  // Of the relations, only offsets can have had a value applied. If their distance is defined as
  // rules, one solved rule is enough; if not, the relation itself knows.
  if (!relation || relation->GetRelationType() != QOR::RelationTypeOffset) return false;
  return interaction_->DefineOffsetRelationDistanceAsRules(const_cast<Relation*>(relation))
             ? std::ranges::any_of(data.configureRulePositions, wasSolved)
             : relation->GetIsValueConstrained();
}

// The host's rules, and those of former configures. The host's own take part again.

void ConfigureManager2::MapInteractionRules() {
  // Cleared only here and not in MapRulesToConfigureRules, which ConnectedFeatures also calls to
  // add the rules of a construction to those already mapped.
  existingRules_.clear();
  MapRulesToConfigureRules(interaction_->GetRules());
}

void ConfigureManager2::MapRulesToConfigureRules(const std::vector<Rule*>& rules) {
  for (Rule* const rule : rules) {
    // Reset before the tests below, so that a dangling or invalid rule does not keep the flag from
    // the last configure.
    rule->SetFoundInLastConfigure(false);
    if (rule->GetIsDangling() || !rule->IsValid(nullptr)) continue;
    ConfigureRule configureRule{RuleData(*rule)};
    // Relaxed rules are mapped too, because AddRule must find them to refuse them. Of two rules
    // with equal keys the later one stays.
    existingRules_.insert_or_assign(configureRule, rule);
    if (!rule->IsApplicationDefined() || rule->GetState() != QOR::RuleStateApply) continue;
    configureRule.isUserDefined = true;
    // Being put in here does not count as found. RecordRule asks for wasFound when the rule is
    // user-defined, so an imposed rule that still has it false is not reported as found.
    configureRule.wasFound = false;
    rules_.AddRule(configureRule);
    DefineRuleCluster({ConfigureRuleCluster::UserDefined, {configureRule}});
  }
}

Rule* ConfigureManager2::FindExistingRule(const ConfigureRule& rule) {
  const auto found = existingRules_.find(rule);
  return found == existingRules_.end() ? nullptr : found->second;
}

bool ConfigureManager2::UpdatePersistentRules() {
  // A copy, so that a change to rules_ while the records are written cannot upset the loop.
  const std::vector<ConfigureRule> rules = rules_.GetRules();
  for (const ConfigureRule& rule : rules) {
    if (rule.isExternallyVisible) {
      // Rules that are not visible outside leave no record of their own, except for the two
      // composite types below, which the generators record.
      RecordRule(rule, IsRuleImposed(rule), rule.isUserDefined);
    } else if (rule.internalRuleType == RuleData::DNMAxisLockingComposite) {
      generators_->ProcessConeHalfAngleRuleRecording(rule);
    } else if (rule.internalRuleType == RuleData::DualConditionTippingComposite) {
      generators_->ProcessParallelRuleRecording(rule);
    }
  }
  return true;
}

// An existing rule has both flags updated whatever the outcome, while a new one is created only if
// the rule was imposed and solved. For example, a user-defined rule that is imposed and solved but
// has wasFound false ends up as applied, yet not as found.
void ConfigureManager2::RecordRule(const ConfigureRule& rule, bool isImposed, bool mustBeFound) {
  const bool isSolved = WasRuleSolved(rule, isImposed);
  if (Rule* const existing = FindExistingRule(rule)) {
    existing->SetFoundInLastConfigure(isImposed && (!mustBeFound || rule.wasFound));
    existing->SetAppliedInLastConfigure(isSolved);
  } else if (IsPersistentRuleWanted(rule, isImposed)) {
    Rule::CreateFromConfigureRule(interaction_, rule, isSolved);
  }
}

void ConfigureManager2::RecordThicknessFaceRigidity() {
  UnitAccessData& data = interaction_->GetUnitAccessData();
  for (const ConfigureRule& rule : rules_.GetRules()) {
    if (rule.type != QOR::RuleTypeKeepRigid) continue;
    const bool isOfWrapCut = rule.internalRuleType == RuleData::KeepThicknessFaceRigidToConnector;
    for (const RefDefPair& pair : rule.GetPairs()) {
      // A face without an imposed rule gets no entry, which differs from an entry of false: that
      // one was imposed but not solved. If several rules name the same face, the last one in the
      // list decides.
      if (!interaction_->Model()->FaceIsThicknessFace(pair.entity) || !IsRuleImposed(rule)) continue;
      (isOfWrapCut ? data.rigidIfPossibleWrapCutFaces : data.rigidIfPossibleThicknessFaces)[pair.entity] =
          rule.WasSolved(solver_);
    }
  }
}

}  // namespace VOVERAD019
