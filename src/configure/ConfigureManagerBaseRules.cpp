// The rules of one configure, whatever the algorithm.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/CoincidentControlData.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureRuleArray.h"
#include "configure/OffsetDataArray.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"

namespace VOVERAD019 {

bool ConfigureManagerBase::IsRuleAdded(const ConfigureRule& rule) {
  return GetRules().GetRulePosition(rule).has_value();
}

ConfigureRule* ConfigureManagerBase::GetAddedRule(const ConfigureRule& rule) { return GetRules().GetAddedRule(rule); }

int ConfigureManagerBase::TestCountUserDefinedRules() {
  return static_cast<int>(std::ranges::count_if(GetRules().GetRules(), &ConfigureRule::isUserDefined));
}

int ConfigureManagerBase::TestCountFoundRules() {
  return static_cast<int>(GetRules().GetRules().size()) - TestCountUserDefinedRules();
}

// Rules that say the same of entities that move together.

bool ConfigureManagerBase::FindEquivalentConnectionRule(const ConfigureRule& rule, ConfigureRule& found) {
  if (rule.refDefPairs.size() != 1) return false;
  const int entity = rule.GetBXEntity();
  for (OffsetData* const offset : GetOffsetDataArray().GetOffsetDataPointers(entity)) {
    if (offset->FindExistingRule(this, rule, found) && AreRulesEquivalent(rule, found)) return true;
  }
  CoincidentControlData* const control = GetCoincidentControlDataArray().CoincidentControlDataOfFace(entity);
  if (control && control->FindExistingRule(this, rule, found) && AreRulesEquivalent(rule, found)) return true;
  return FindRuleOfEquivalenceClass(rule, found);
}

// The first rule of its type on a member of a class stands for the others.
bool ConfigureManagerBase::FindRuleOfEquivalenceClass(const ConfigureRule& rule, ConfigureRule& found) {
  const bool isOfSheetMetal = rule.internalRuleType == RuleData::KeepThicknessFaceRigidToPlate ||
                              rule.internalRuleType == RuleData::KeepThicknessFaceRigidToConnector ||
                              rule.internalRuleType == RuleData::KeepWrapCutRigidToConnector;
  const Reference* const reference = interaction_->FindInReferenceMap(rule.GetBXEntity(), nullptr);
  if (isOfSheetMetal || !reference) return false;
  const std::vector<EquivalenceClass*> classes = reference->GetEquivalenceClasses();
  if (classes.size() != 1) return false;
  const bool isHead = classes.front()->GetHeadReference() == reference;
  if (!isHead && interaction_->GetFoundDataManager().IsMembershipRelaxed(reference, classes.front())) return false;

  const auto [first, isNew] = rulesByEquivalenceClass_[classes.front()->GetId()].try_emplace(rule.type, rule);
  if (isNew) return false;
  found = first->second;
  return found != rule && AreRulesEquivalent(rule, found);
}

bool ConfigureManagerBase::AreRulesEquivalent(const ConfigureRule& a, const ConfigureRule& b) {
  const Vec difference = a.translateDirOrAxis - b.translateDirOrAxis;
  const bool isSameDirection = std::ranges::all_of(std::initializer_list{difference.x, difference.y, difference.z},
                                                   [](double each) { return IsZeroLinear(each); });
  BXUtils& kernel = interaction_->GetBXUtils();
  return a.isForAsymmetricBond == b.isForAsymmetricBond && a.cSysRuleType == b.cSysRuleType && isSameDirection &&
         a.isHardRule == b.isHardRule && a.conicControlPointIndex == b.conicControlPointIndex &&
         std::ranges::equal(a.refDefPairs, b.refDefPairs, [&](const auto& mine, const auto& other) {
           return mine.second == other.second &&
                  kernel.EntityGetGeometryClass(mine.first.entity) == kernel.EntityGetGeometryClass(other.first.entity);
         });
}

}  // namespace VOVERAD019
