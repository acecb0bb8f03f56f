/*
 * Builds rules, guards the details of planar angles and compares rules by value. The internal type
 * must be set to a planar angle before its details are stored or read, since otherwise the calls
 * return false and change neither the rule nor the outputs. Details about an axis and about points
 * share one relation id, so the later setter decides it for both.
 */
#include "relations/records/RuleData.h"

#include <algorithm>
#include <tuple>

#include "geometry/Tolerances.h"
#include "host/Enums.h"

namespace VOVERAD019 {
namespace {

bool IsPlanarAngle(RuleData::InternalRuleType type) {
  return type == RuleData::PlanarAngle || type == RuleData::PlanarAngleRigid;
}

}  // namespace

RuleData::RuleData(QOR::RuleType ruleType, const std::vector<RefDefPair>& pairs, const Vec& direction,
                   CSysRuleType cSysRole, PatternRuleType patternRole, SolverSlotdog* heldSlotdog)
    : type(ruleType),
      translateDirOrAxis(direction),
      cSysRuleType(cSysRole),
      patternRuleType(patternRole),
      slotdog(heldSlotdog) {
  // Pairs start out as whole geometry; SetRefDefGeometrySubType narrows them afterwards. The
  // internal type is still Standard here.
  for (const RefDefPair& pair : pairs) refDefPairs.emplace_back(pair, GeometrySubtype::Whole);
}

bool RuleData::IsDoNotMoveRule() const { return type == QOR::RuleTypeDoNotMove; }

bool RuleData::SetRefDefGeometrySubType(const RefDefPair& pair, GeometrySubtype subtype) {
  const auto found = std::ranges::find(refDefPairs, pair, &Member::first);
  if (found == refDefPairs.end()) return false;
  found->second = subtype;
  return true;
}

// Planar angles.

bool RuleData::SetPlanarAngleGlobalRotationDetails(const Vec& point, const Dir& axis, int relation) {
  if (!IsPlanarAngle(internalRuleType)) return false;
  planarAngleGlobalRotationPoint_ = point;
  planarAngleGlobalRotationAxis_ = axis;
  planarAngleRelationId_ = relation;
  return true;
}

bool RuleData::GetPlanarAngleGlobalRotationDetails(Vec& point, Dir& axis, int& relation, Members& members) const {
  if (!IsPlanarAngle(internalRuleType)) return false;
  point = planarAngleGlobalRotationPoint_;
  axis = planarAngleGlobalRotationAxis_;
  relation = planarAngleRelationId_;
  members = refDefPairs;
  return true;
}

bool RuleData::SetPlanarAngleLocalRotationDetails(const std::vector<Vec>& points, int relation) {
  // Storing points does not switch the rule to local rotation; that flag is set on its own with
  // SetIsPlanarAngleGlobalRotation.
  if (!IsPlanarAngle(internalRuleType)) return false;
  planarAngleLocalRotationPoints_ = points;
  planarAngleRelationId_ = relation;
  return true;
}

bool RuleData::GetPlanarAngleLocalRotationDetails(std::vector<Vec>& points, int& relation, Members& members) const {
  if (!IsPlanarAngle(internalRuleType)) return false;
  points = planarAngleLocalRotationPoints_;
  relation = planarAngleRelationId_;
  members = refDefPairs;
  return true;
}

bool RuleData::SetPlanarAngleRigidRuleDetails(int relation, const RuleData& rule) {
  // Stricter than the other setters, which take both kinds of planar angle.
  if (internalRuleType != PlanarAngleRigid) return false;
  planarAngleRigidRelationId_ = relation;
  // A class cannot hold itself by value, so the kept rule is a copy on the heap. Copies of this
  // rule share it, which is why it is const.
  nestedRuleData_ = std::make_shared<const RuleData>(rule);
  return true;
}

bool RuleData::GetPlanarAngleRigidRuleDetails(int& relation, Members& members, RuleData& rule) {
  if (internalRuleType != PlanarAngleRigid) return false;
  relation = planarAngleRigidRelationId_;
  members = refDefPairs;
  // A second call still returns true and fills the other outputs, but leaves the rule as the
  // caller passed it. A copy made earlier has its own pointer and can still hand the rule over.
  if (const auto nested = std::exchange(nestedRuleData_, nullptr)) rule = *nested;
  return true;
}

bool RuleData::operator==(const RuleData& other) const {
  const auto values = [](const RuleData& rule) {
    // Ties references, so comparing does not copy the member lists.
    return std::tie(rule.type, rule.cSysRuleType, rule.patternRuleType, rule.isForAsymmetricBond, rule.refDefPairs,
                    rule.isHardRule, rule.patternOccurrence, rule.slotdog, rule.connector, rule.wrapCut,
                    rule.softRuleData, rule.conicControlPointIndex, rule.offsetRelation, rule.bondEndRdps);
  };
  // The direction is computed geometry and goes through IsZeroLinear by component, so it stays out
  // of the exact comparison of the tied fields.
  const Vec apart = translateDirOrAxis - other.translateDirOrAxis;
  return IsZeroLinear(apart.x) && IsZeroLinear(apart.y) && IsZeroLinear(apart.z) && values(*this) == values(other);
}

}  // namespace VOVERAD019
