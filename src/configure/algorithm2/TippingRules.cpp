#include "configure/algorithm2/TippingRules.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/behaviour/TippingCondition.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/Slotdog.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

void TippingRules::GenerateTippingRules(const Pairs& seeds) {
  for (const RefDefPair& seed : seeds) {
    if (ShouldGenerateTippingRuleFromSeed(seed)) {
      std::vector<TippingCondition> conditions = CollectTippingConditions(seed);
      if (!conditions.empty()) ProcessTippingConditions(seed, conditions);
    }
    manager_.Find().FindEquivalenceClassesAndRelations({seed});
    for (const RefDefPair& member : manager_.Relations().GetIdenticalClassMembers(seed)) processed_.insert(member);
  }
}

bool TippingRules::ShouldGenerateTippingRuleFromSeed(const RefDefPair& seed) {
  if (seed.instance || processed_.contains(seed)) return false;
  const Pairs members = manager_.Relations().GetIdenticalClassMembers(seed);
  return std::ranges::all_of(members, [this](const RefDefPair& member) { return CanMemberTip(member); });
}

bool TippingRules::CanMemberTip(const RefDefPair& member) {
  const int entity = member.entity;
  const bool isOfWire = interaction_.IsProfileOrSketchEntity(entity);
  if (isOfWire && !CanWireEntityTip(member)) return false;
  if (!isOfWire && !kernel_.EntityIsFace(entity) && !IsHeadOrDirectedDistanceEnd(member)) return false;
  const OperationsManager& operations = *manager_.GetOperationsManager();
  if (operations.IsOffsetFacesSeed(entity) || operations.IsShellThicknessSeed(entity)) return false;
  std::vector<Slotdog> slots;
  return !kernel_.EntityIsFace(entity) || !interaction_.FaceFindSlotdogs(entity, slots);
}

bool TippingRules::IsHeadOrDirectedDistanceEnd(const RefDefPair& pair) {
  const Reference* const reference = FindReference(pair);
  if (!reference) return false;
  if (reference->IsEquivalenceClassHeadReference()) return true;
  return interaction_.GetGenerateTippingRulesOnDirectedDistanceEnds() &&
         kernel_.EntityGetGeometryClass(pair.entity) == EntityClass::Point &&
         !reference->GetRelationsOfType(QOR::RelationTypeDirectedDistance, false).empty();
}

std::vector<TippingCondition> TippingRules::CollectTippingConditions(const RefDefPair& seed) {
  if (interaction_.IsProfileOrSketchEntity(seed.entity)) return CollectTippingConditionsForProfileSeed(seed);
  if (manager_.Relations().RefDefPairGetUsingIdenticalClass(seed)) {
    return CollectTippingConditionsForIdenticalClassSeed(seed);
  }
  return CollectTippingConditionsForModelSeed(seed);
}

// A face tips about what is tangent to it: without a relation that says so there is nothing.
std::vector<TippingCondition> TippingRules::CollectTippingConditionsForModelSeed(const RefDefPair& seed) {
  const Reference* const reference = FindReference(seed);
  const bool isTied = reference && std::ranges::any_of(reference->GetRelations(), [](const Relation* relation) {
                        return relation->GetRelationType() == QOR::RelationTypeTangent ||
                               relation->GetRelationType() == QOR::RelationTypeDirectedDistance;
                      });
  const bool keepsHeight = manager_.GetEntityRecordFlag(seed.entity, nullptr, nullptr, nullptr);
  return isTied || keepsHeight ? CollectTippingConditionsOfTiedSeed(seed) : std::vector<TippingCondition>();
}

void TippingRules::GenerateLatentRules(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) {
    for (std::size_t i = 0; i < latentRules_.size(); ++i) {
      const auto [waiting, rule] = latentRules_[i];
      if (waiting == pair && manager_.GetSolver()->FindGeometry(pair, false)) manager_.RefreshRuleInSolver(rule);
    }
  }
}

// Pivots whose rule was not needed go, with the virtual vertex that was made for them.
void TippingRules::UpdateTippingVerticesAfterConfigure() {
  const std::vector<ConfigureRule> rules = manager_.GetRules().GetRules();
  for (const auto& [vertex, tipping] : records_) {
    const TippingData& first = tipping.front();
    const bool isHeld = first.rulePosition >= 0 && manager_.IsRuleImposed(rules[first.rulePosition]) &&
                        manager_.WasRuleSolved(rules[first.rulePosition], true);
    if (!isHeld) DeleteVirtualVertexIfUnused(first);
  }
}

}  // namespace VOVERAD019
