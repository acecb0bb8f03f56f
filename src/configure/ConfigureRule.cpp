#include "configure/ConfigureRule.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityText.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/StringHelpers.h"
#include "host/EnumNames.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverSlotdog.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

std::string Format(const char* format, auto... values) {
  std::string text;
  return FormatString(text, format, values...);
}

const char* GetRoleText(const ConfigureRule& rule) {
  switch (rule.cSysRuleType) {
    case RuleData::CsysNone:
      break;
    case RuleData::CsysAxisX:
      return "CsysAxisX";
    case RuleData::CsysAxisY:
      return "CsysAxisY";
    case RuleData::CsysAxisZ:
      return "CsysAxisZ";
    case RuleData::CsysOrigin:
      return "CsysOrigin";
    case RuleData::CsysRPFUnder:
      return "CsysRPFUnder";
  }
  switch (rule.patternRuleType) {
    case RuleData::KeepX:
      return "KeepX";
    case RuleData::KeepY:
      return "KeepY";
    case RuleData::KeepAxis:
      return "KeepAxis";
    default:
      return "";
  }
}

// A plate, joint or feature; empty for others.
std::string GetToolkitText(QOR::Version version, int tag) {
  if (KYMUtils::IsPlate(version, tag)) {
    return Format("Plate %i (kymid=\"%i\")", tag, KYMUtils::AskPlateIdentifier(version, tag));
  }
  if (KYMUtils::IsJoint(version, tag)) {
    return Format("Connector %i (kymid=\"%i\")", tag, KYMUtils::AskJointIdentifier(version, tag));
  }
  if (KYMUtils::IsFeature(version, tag)) {
    return Format("Feature %i (kymid=\"%i\")", tag, KYMUtils::AskFeatureIdentifier(tag));
  }
  return {};
}

std::string GetEntityText(QOR::Version version, int tag) {
  BXUtils kernel;
  const std::string text = GetToolkitText(version, tag);
  if (!text.empty()) return text;
  if (kernel.AppitemIs(tag)) return Format("AppItem %i", tag);
  return kernel.EntityIsValid(tag) ? GetEntityDebugString(tag) : "";
}

std::string GetFirstEntityText(QOR::Version version, int tag) {
  std::string text = GetEntityText(version, tag);
  if (text.empty()) return GetEntityDebugString(tag);
  if (BXUtils().EntityIsFace(tag) && KYMUtils::IsBorderFace(version, tag)) {
    text += " - " + GetToolkitText(version, KYMUtils::AskFacePlate(version, tag));
  }
  return text;
}

}  // namespace

ConfigureRule::Pairs ConfigureRule::GetPairs() const {
  Pairs pairs;
  for (const auto& [pair, subtype] : refDefPairs) pairs.push_back(pair);
  return pairs;
}

ConfigureRule::RuleSolverStatus ConfigureRule::GetConfigureRuleStatus(const Solver* solver) const {
  return solver ? static_cast<RuleSolverStatus>(solver->Rules().GetConfigureRuleStatus(*this)) : NotAdded;
}

void ConfigureRule::SetConfigureRuleStatus(Solver* solver, RuleSolverStatus status) const {
  if (solver) solver->Rules().SetConfigureRuleStatus(*this, status);
}

DimSysRuleStatus ConfigureRule::GetRuleImposedStatus(const Solver* solver) const {
  return solver ? solver->Rules().GetRuleImposedStatus(*this) : DimSysRuleStatusNotImposedRedundant;
}

bool ConfigureRule::ShouldAddToSolver(const Solver& solver) const {
  return (wasFound || !isUserDefined) && solver.Rules().GetConfigureRuleStatus(*this) == NotAdded;
}

bool ConfigureRule::WasSolved(const Solver* solver) const {
  if (!solver) return false;
  if (isHardRule && solver->Rules().HasConfiguredHardRuleBond(*this)) return true;
  const DimSysRuleStatus status = GetRuleImposedStatus(solver);
  return status == DimSysRuleStatusImposed || status == DimSysRuleStatusNotImposedRedundant;
}

bool ConfigureRule::operator==(const ConfigureRule& other) const {
  return isExternallyVisible == other.isExternallyVisible && isAutoRelaxed == other.isAutoRelaxed &&
         RuleData::operator==(other);
}

std::string ConfigureRule::GetRuleConfigureRuleString(QOR::Version version) const {
  std::string name = Format("(%s)", QOR::RuleTypeToString(type));
  switch (internalRuleType) {
    case KeepWrapCutRigidToConnector:
      return Format("%-25s WrapCut %u (con %u)", name.c_str(), wrapCut, connector);
    case KeepThicknessFaceRigidToConnector:
      return Format("%-25s %s/WrapCut [w%u c%u]", name.c_str(), GetEntityDebugString(GetBXEntity()).c_str(), wrapCut,
                    connector);
    case SlotdogKeepConnectorsParallel:
      return Format("Slotdog %d Keep connectors parallel", slotdog->GetIdentifier());
    default:
      break;
  }

  std::string detail = GetRoleText(*this);
  if (cSysRuleType == CsysNone && patternRuleType == DoNotMoveOcc) {
    detail = Format("DoNotMoveOcc [%i]", patternOccurrence);
  } else if (cSysRuleType == CsysNone && patternRuleType == PatternNone) {
    const auto nameObject = [&](const char* typeName, const char* kind, const Object& object) {
      name = Format("(%s)", typeName);
      detail = Format("    (%s(%d)[%d])", kind, object.GetTag(), object.GetId());
    };
    if (internalRuleType == SoftRelation) {
      const Relation& relation = *softRuleData.relation;
      nameObject(QOR::RelationTypeToString(relation.GetRelationType()), "Relation", relation);
    } else if (internalRuleType == SoftEquivalenceClass) {
      const EquivalenceClass& held = *softRuleData.equivalenceClass;
      nameObject(QOR::EquivalenceClassTypeToString(held.GetClassType()), "EC", held);
    }
  }

  std::string entities = GetFirstEntityText(version, GetBXEntity());
  if (refDefPairs.size() > 1) entities += ", " + GetEntityText(version, GetBXEntity(1));
  return Format("%-25s %s %s", name.c_str(), entities.c_str(), detail.c_str());
}

}  // namespace VOVERAD019
