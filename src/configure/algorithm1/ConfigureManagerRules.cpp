// Rules that a configure proposes: what stays, what stays square to the lock directions, and which sizes hold.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/EntitiesWithImpliedRadius.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Rule.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {

int ConfigureManager::AddFoundRule(ConfigureRule rule) {
  rule.foundLevel = propagationLevel_;
  ConfigureRule standing = rule;
  if (!FindEquivalentConnectionRule(rule, standing)) standing = rule;
  const Rule* const existing = FindExistingRule(standing);
  if (existing && existing->GetState() == QOR::RuleStateRelax) return -1;
  const int position = rules_.AddRule(standing).first;
  if (standing != rule) rules_.AddRedundantRule(standing, rule);
  return position;
}

// Locking.

void ConfigureManager::GenerateLockingRules(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) {
    if (!pair.instance) AddBlendBehaviourRules(pair.entity);
  }
  GenerateInternalFreedomRules(pairs);
  GenerateCantedRules(pairs);
}

// A face that keeps its place or its radius while blends on it change theirs.
void ConfigureManager::AddBlendBehaviourRules(int blend) {
  const auto found = blendRadiusChangeRuleData_.find(blend);
  if (found == blendRadiusChangeRuleData_.end() || found->second.areRulesMade) return;
  BlendRadiusChangeRuleData& data = found->second;
  const RefDefPair pair{blend, nullptr};
  if (!data.blends.empty()) {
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
    rule.SetRefDefGeometrySubType(pair, GeometrySubtype::Axis);
    AddFoundRule(rule);
    data.areRulesMade = true;
  }
}

void ConfigureManager::AddRPFCsysRules(int, std::vector<ConfigureRule> rules) {
  for (const ConfigureRule& rule : rules) AddFoundRule(rule);
}

// Sizes.

namespace {

// Sizes that the host can lock, each with the rule that holds it and the relations that decide it already.
struct SizeLock {
  EntityClass kind;
  bool (ConfigureOptions::*isLocked)() const;
  QOR::RuleType rule;
  std::vector<QOR::RelationType> decidedBy;
};

const std::vector<SizeLock>& GetSizeLocks() {
  using Options = ConfigureOptions;
  constexpr QOR::RuleType radius = QOR::RuleTypeKeepRadius;
  constexpr QOR::RuleType minorRadius = QOR::RuleTypeKeepMinorRadius;
  const std::vector<QOR::RelationType> anyRadius = {QOR::RelationTypeRadius, QOR::RelationTypeEqualRadius};
  static const std::vector<SizeLock> locks = {
      {EntityClass::Cylinder, &Options::GetLockCylinderRadius, radius, anyRadius},
      {EntityClass::Circle, &Options::GetLockCircleRadius, radius, anyRadius},
      {EntityClass::Sphere, &Options::GetLockSphereRadius, radius, anyRadius},
      {EntityClass::Torus, &Options::GetLockTorusRadius, radius, anyRadius},
      {EntityClass::Torus, &Options::GetLockTorusMinorRadius, minorRadius, {QOR::RelationTypeMinorRadius}},
      {EntityClass::Ellipse, &Options::GetLockEllipseRadius, radius, {QOR::RelationTypeRadius}},
      {EntityClass::Ellipse, &Options::GetLockEllipseMinorRadius, minorRadius, {QOR::RelationTypeMinorRadius}},
      {EntityClass::Cone, &Options::GetLockConeHalfAngle, QOR::RuleTypeKeepHalfAngle, {QOR::RelationTypeRadius}},
  };
  return locks;
}

}  // namespace

void ConfigureManager::GenerateInternalFreedomRules(const Pairs& pairs) {
  const ConfigureOptions& options = *interaction_->GetConfigureOptions();
  std::vector<SizeLock> locks;
  std::ranges::copy_if(GetSizeLocks(), std::back_inserter(locks),
                       [&](const SizeLock& lock) { return (options.*lock.isLocked)(); });
  if (locks.empty()) return;
  for (const RefDefPair& pair : pairs) {
    if (!ShouldGenerateInternalFreedomRule(pair)) continue;
    ruledEntities_.insert(pair.entity);
    const EntityClass kind = interaction_->GetBXUtils().EntityGetGeometryClass(pair.entity);
    for (const SizeLock& lock : locks) {
      if (lock.kind != kind || IsSizeDecided(pair.entity, lock.kind, lock.rule)) continue;
      const bool isDecided = std::ranges::any_of(
          lock.decidedBy, [&](QOR::RelationType type) { return HasUnrelaxedRelationOfType(pair.entity, type); });
      if (!isDecided) AddFoundRule({lock.rule, {pair}});
    }
  }
}

// An ellipse can owe its radii to others.
bool ConfigureManager::IsSizeDecided(int entity, EntityClass kind, QOR::RuleType rule) {
  if (kind != EntityClass::Ellipse) return false;
  const EntitiesWithImpliedRadius::Answer answer = entitiesWithImpliedRadius_->IsRadiusConstrained(entity);
  return rule == QOR::RuleTypeKeepRadius ? answer.isConstrained : answer.isMinorConstrained;
}

bool ConfigureManager::ShouldGenerateInternalFreedomRule(const RefDefPair& pair) {
  const int entity = pair.entity;
  if (pair.instance || ruledEntities_.contains(entity)) return false;
  BXUtils& kernel = interaction_->GetBXUtils();
  const EntityClass kind = kernel.EntityGetGeometryClass(entity);
  if (!kernel.EntityIsFace(entity) && kind != EntityClass::Circle && kind != EntityClass::Ellipse) return false;
  const bool isSeed = IsInitialSeedOrOffsetOfSeed(entity, true, false);
  return !IsEntityOnBodyWithCoordinateSystem(entity) && (!isSeed || operationsManager_->IsObjectOfOperation(entity)) &&
         !HasUnrelaxedRelationOfType(entity, QOR::RelationTypeFixed) &&
         !HasUnrelaxedRelationOfType(entity, QOR::RelationTypeRigid) && !connections_->ContainsTagAsBlend(entity) &&
         !IsChamfer(entity) && !IsInOffsetRelationWithChamfer(entity) && !AreReferencesRigid({pair}, true) &&
         !redundantRuleFaces_.contains(entity) && GetCoordinateSystemsOnAuxiliaryBodyOfEntity(entity).empty();
}

// Directions.

void ConfigureManager::GenerateCantedRules(const Pairs& pairs) {
  if (interaction_->GetConfigureOptions()->GetOrthoLockingMode() == QOR::OrthoLockingModeOff) return;
  CalculateOrthoLockingDirections();
  for (const RefDefPair& pair : pairs) {
    if (ShouldGenerateCantedRule(pair)) MakeCantedRule(pair);
    CollectOrthoLockedEntities(pair);
  }
}

// What is square to two lock directions must not turn. What is square to one may only turn about it.
void ConfigureManager::MakeCantedRule(const RefDefPair& pair) {
  const QOR::OrthoLockingMode mode = interaction_->GetConfigureOptions()->GetOrthoLockingMode();
  Profile* profile = nullptr;
  if (mode == QOR::OrthoLockingModeLocalXYZ && interaction_->IsProfileEntity(pair.entity, &profile)) {
    Vec position;
    Dir normal;
    Dir xDirection;
    profile->GetPlaneDefinition(position, normal, xDirection);
    localXYZDirections_ = {normal, xDirection, GetNormalDir(normal, xDirection)};
  }
  GeometryDefinition geometry;
  const EntityClass kind = interaction_->GetBXUtils().EntityGetGeometryDefinition(pair.entity, geometry);
  std::vector<Dir> square = CollectOrthoLockingDirections(mode, pair);
  std::erase_if(square, [&](const Dir& direction) { return !AreDirsPerpendicular(geometry.axis, direction); });

  const bool isSketchLine = kind == EntityClass::Line && interaction_->IsSketchEntity(pair.entity);
  const bool isRedundant = !pair.instance && redundantRuleFaces_.contains(pair.entity);
  if (square.size() == 1 && (kind == EntityClass::Plane || isSketchLine)) {
    AddFoundRule({QOR::RuleTypeRelativeAngle, {pair}, square.front()});
  } else if (square.size() == 2 && !isRedundant) {
    AddFoundRule({QOR::RuleTypeDoNotRotate, {pair}});
  }
  if (kind == EntityClass::Plane && interaction_->Model()->FaceIsThicknessFace(pair.entity))
    orthoLockedPairs_.insert(pair);
}

bool ConfigureManager::ShouldGenerateCantedRule(const RefDefPair& pair) {
  const int entity = pair.entity;
  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  Reference::FindBehaviourForEntity(interaction_, entity, behaviour);
  const bool isPositioned =
      behaviour == QOR::ReferenceBehaviourPositioning && !GetCoordinateSystemsOnAuxiliaryBodyOfEntity(entity).empty();
  if (pair.instance ? !isPositioned : isPositioned || IsEntityOnBodyWithCoordinateSystem(entity)) return false;

  BXUtils& kernel = interaction_->GetBXUtils();
  if (!kernel.EntityIsFace(entity) && !interaction_->EntityIsProfileOrSketchEdge(entity)) return false;
  const EntityClass kind = kernel.EntityGetGeometryClass(entity);
  const bool hasAxis = kind == EntityClass::Plane || kind == EntityClass::Cylinder || kind == EntityClass::Cone ||
                       kind == EntityClass::Line;
  return hasAxis && !orthoLockedPairs_.contains(pair) && !IsInitialSeedOrOffsetOfSeed(entity, true, false) &&
         !IsChamfer(entity) && !IsInOffsetRelationWithChamfer(entity) && IsFreeOfContourFlanges(entity) &&
         (!thicknessFaces_.Contains(entity) || thicknessFaces_.AreDependentComplexFeaturesIn(entity, handledFeatures_));
}

// Only thickness faces at the ends of an open flange, which the edit leaves as it is.
bool ConfigureManager::IsFreeOfContourFlanges(int face) {
  if (interaction_->GetContourFlanges().empty()) return true;
  const auto* const positions = GetContourFlangePlatePositionsOfPlate(interaction_->Model()->FaceGetPlate(face));
  return !positions || std::ranges::all_of(*positions, [&](const FlangePosition& position) {
    const bool isAtEnd = position.column < 1 || position.column >= position.flange->GetColumnCount() - 1;
    return GetContourFlangeEditType(position.flange) == QOR::ContourFlangeEditType{} && position.flange->GetIsOpen() &&
           isAtEnd && interaction_->Model()->FaceIsThicknessFace(face) && !GetContourFlangeStructure(face);
  });
}

// For the host's test harness.

std::vector<std::string> ConfigureManager::TestGetRuleTypeStatistics() { return {}; }

}  // namespace VOVERAD019
