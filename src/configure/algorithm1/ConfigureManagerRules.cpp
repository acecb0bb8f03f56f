// Rules that a configure proposes: what stays, what stays square to the lock directions, and which sizes hold.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "relations/Rule.h"

namespace VOVERAD019 {

// Stamps the rule with the current propagation level and returns its position in rules_, or -1
// when the same rule is already there in the relaxed state. Nothing is added then, so a caller
// that uses the position must test for it.
int ConfigureManager::AddFoundRule(ConfigureRule rule) {
  rule.foundLevel = propagationLevel_;
  ConfigureRule standing = rule;
  // When the search fails, standing is set back to the rule itself, so nothing the search may have
  // written into it is used.
  if (!FindEquivalentConnectionRule(rule, standing)) standing = rule;
  const Rule* const existing = FindExistingRule(standing);
  if (existing && existing->GetState() == QOR::RuleStateRelax) return -1;
  const int position = rules_.AddRule(standing).first;
  if (standing != rule) rules_.AddRedundantRule(standing, rule);
  return position;
}

// Faces that cannot all stay leave it to the solver which of them do.
void ConfigureManager::KeepInPlace(const std::vector<int>& together) {
  // The list must hold at least one entity, and the first one decides for all: a face gives one
  // set rule, anything else one plain rule over all the pairs.
  Pairs pairs;
  for (const int entity : together) pairs.push_back({entity, nullptr});
  ConfigureRule rule = BaseOf(interaction_)->GetBXUtils().EntityIsFace(together.front())
                           ? ConfigureRule::CreateDoNotMoveSetRule(pairs)
                           : ConfigureRule(QOR::RuleTypeDoNotMove, pairs);
  rule.isExternallyVisible = false;
  AddFoundRule(rule);
  isAnyKeptInPlace_ = true;
}

// Locking.

void ConfigureManager::GenerateLockingRules(const Pairs& pairs) {
  // Only an unplaced pair is asked, as the blend rules name the entity without an instance. They
  // come first, so a face fixed there is already fixed when sizes and directions are handled.
  for (const RefDefPair& pair : pairs) {
    if (!pair.instance) AddBlendBehaviourRules(pair.entity);
  }
  GenerateInternalFreedomRules(pairs);
  GenerateCantedRules(pairs);
}

// A face that keeps its place or its radius while blends on it change theirs.
void ConfigureManager::AddBlendBehaviourRules(int blend) {
  const auto found = blendRadiusChangeRuleData_.find(blend);
  // Rules are made once per entity. An entry with neither blends nor an axis entity stays open and
  // is looked at again on the next call.
  if (found == blendRadiusChangeRuleData_.end() || found->second.areRulesMade) return;
  BlendRadiusChangeRuleData& data = found->second;
  const RefDefPair pair{blend, nullptr};
  if (!data.blends.empty()) {
    // A hard rule is not proposed as a rule: the face is fixed at once and recorded as found data.
    // Otherwise a rule is added, unless the face is fixed already.
    if (data.isHardRule) {
      AddFixedReference(pair);
      foundData_->AddData({.type = ConfigureFoundDataType::FixedEntity, .entity = blend});
    } else if (!fixedReferences_.IsFixed(pair)) {
      AddFoundRule({QOR::RuleTypeDoNotMove, {pair}});
    }
    data.areRulesMade = true;
  }
  if (data.axisEntity) {
    ConfigureRule rule(QOR::RuleTypeDoNotMove, {pair});
    // Narrowed to the axis, so the rule does not hold the radius.
    rule.SetRefDefGeometrySubType(pair, GeometrySubtype::Axis);
    AddFoundRule(rule);
    data.areRulesMade = true;
  }
}

void ConfigureManager::AddRPFCsysRules(int, std::vector<ConfigureRule> rules) {
  for (const ConfigureRule& rule : rules) AddFoundRule(rule);
}

// Sizes.

void ConfigureManager::GenerateInternalFreedomRules(const Pairs& pairs) {
  const ConfigureOptions& options = *BaseOf(interaction_)->GetConfigureOptions();
  const bool isAnyLocked = options.IsAnySizeLocked();
  const bool keepsDrafts = options.GetOrthoLockingMode() != QOR::OrthoLockingModeOff;
  for (const RefDefPair& pair : pairs) {
    const bool isDraft = keepsDrafts && IsDrafted(pair.entity);
    // One reason is enough: some size is locked, the face is drafted while directions are locked,
    // or the pair is carried. With no size locked and the locking mode off, for instance, only
    // carried pairs get through.
    if (!(isAnyLocked || isDraft || IsCarried(pair)) || !ShouldGenerateInternalFreedomRule(pair)) continue;
    ruledEntities_.insert(pair.entity);
    for (const ConfigureRule& rule : MakeSizeRules(pair)) AddFoundRule(rule);
    if (IsCarried(pair)) std::ranges::copy(MakeCarriedSizeRules(pair), std::back_inserter(carriedSizes_));
    if (isDraft) {
      carriedSizes_.push_back({QOR::RuleTypeDoNotSlide, {pair}});
      carriedSizes_.back().isExternallyVisible = false;
    }
  }
}

bool ConfigureManager::ShouldGenerateInternalFreedomRule(const RefDefPair& pair) {
  // The test is by entity, not by pair, so the first place that gets its rules settles it for the
  // others.
  return !ruledEntities_.contains(pair.entity) && CanSizeBeLocked(pair) &&
         !connections_->ContainsTagAsBlend(pair.entity);
}

// Directions.

void ConfigureManager::GenerateCantedRules(const Pairs& pairs) {
  if (BaseOf(interaction_)->GetConfigureOptions()->GetOrthoLockingMode() == QOR::OrthoLockingModeOff) return;
  CalculateOrthoLockingDirections();
  for (const RefDefPair& pair : pairs) {
    if (ShouldGenerateCantedRule(pair)) MakeCantedRule(pair);
    // Runs for each pair, also where no canted rule was due.
    CollectOrthoLockedEntities(pair);
  }
}

void ConfigureManager::MakeCantedRule(const RefDefPair& pair) {
  if (const std::optional<OrthoLock> lock = FindOrthoLock(pair)) AddFoundRule({lock->type, {pair}, lock->direction});
  const bool isPlane = BaseOf(interaction_)->GetBXUtils().EntityGetGeometryClass(pair.entity) == EntityClass::Plane;
  if (isPlane && BaseOf(interaction_)->Model()->FaceIsThicknessFace(pair.entity)) orthoLockedPairs_.insert(pair);
}

// What the edit moves turns only with it. A face of which a section shows a line that is moved could still turn about
// that.
bool ConfigureManager::ShouldGenerateCantedRule(const RefDefPair& pair) {
  const int entity = pair.entity;
  const auto isShownBySeed = [&] {
    return !IsRefDefPairSelected(pair) && std::ranges::any_of(interaction_->GetSectionEntitiesIncludingVertices(entity),
                                                              [this](int shown) { return IsInitialSeedEntity(shown); });
  };
  // A seed, or an offset of one, gets a rule only if the pair itself is unselected and a section
  // entity of it is a seed. A thickness face also needs its dependent complex features to be among
  // handledFeatures_.
  return CanDirectionBeLocked(pair, false) && (!IsInitialSeedOrOffsetOfSeed(entity, true, false) || isShownBySeed()) &&
         !IsChamfer(entity) && !IsInOffsetRelationWithChamfer(entity) &&
         (!thicknessFaces_.Contains(entity) || thicknessFaces_.AreDependentComplexFeaturesIn(entity, handledFeatures_));
}

// For the host's test harness.

std::vector<std::string> ConfigureManager::TestGetRuleTypeStatistics() { return {}; }

}  // namespace VOVERAD019
