// What rules say as values, and their order: those that say the same are neither before nor after each other, whoever
// made them.

#include <algorithm>
#include <compare>
#include <tuple>

#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "relations/records/RuleData.h"
#include "solver/SolverSlotdog.h"

namespace VOVERAD019 {
namespace {

// Builds a three-way result from a strict order: -1, 1, or 0 when neither side is less. A 0 thus
// means equivalent under isLess, which need not be the same as operator==.
template <class Value, class Less = std::less<>>
int Compare(const Value& a, const Value& b, const Less& isLess = {}) {
  return isLess(a, b) ? -1 : isLess(b, a) ? 1 : 0;
}

// What has something comes before what has nothing.
template <class Order>
int CompareOptional(bool a, bool b, const Order& order) {
  // With only a present this gives 0 - 1 = -1, and with neither 0. The order is called only when
  // both are present, so it may dereference what it compares.
  return a && b ? order() : int(b) - int(a);
}

// An equivalence class outranks a relation: once either side has one, the relations are not looked
// at. The isTangentAtEdge flag takes no part in the order.
int CompareSoft(const SoftRuleData& a, const SoftRuleData& b) {
  const TaggedEntityPtrLessThan byTag;
  if (a.equivalenceClass || b.equivalenceClass) {
    return CompareOptional(a.equivalenceClass, b.equivalenceClass, [&] {
      const int order = Compare(a.equivalenceClass, b.equivalenceClass, byTag);
      return order ? order : Compare(a.bondGroupIndex, b.bondGroupIndex);
    });
  }
  return CompareOptional(a.relation, b.relation, [&] { return Compare(a.relation, b.relation, byTag); });
}

int CompareDirections(const Vec& a, const Vec& b) {
  for (const double Vec::*coordinate : {&Vec::x, &Vec::y, &Vec::z}) {
    // Coordinates within the linear tolerance count as equal and leave the choice to the next one:
    // (0, 0, 1) comes before (0, 1, 0) because y decides.
    if (!IsEqualLinear(a.*coordinate, b.*coordinate)) return Compare(a.*coordinate, b.*coordinate);
  }
  return 0;
}

bool IsMemberLess(const RuleData::Member& a, const RuleData::Member& b) {
  const int order = Compare(a.first, b.first, RefDefPairLessThan());
  return order ? order < 0 : a.second < b.second;
}

// Their order says nothing, but for the last one of a planar angle: the axis.
template <class Members>
auto EndOfUnordered(const RuleData& rule, Members& members) {
  // The check for empty members keeps the end from moving before the beginning.
  return members.end() - (rule.type == QOR::RuleTypeKeepPlanarAngle && !members.empty() ? 1 : 0);
}

RuleData::Members SortedMembers(const RuleData& rule) {
  RuleData::Members members = rule.refDefPairs;
  std::sort(members.begin(), EndOfUnordered(rule, members), IsMemberLess);
  return members;
}

bool AreMembersSorted(const RuleData& rule) {
  return std::is_sorted(rule.refDefPairs.begin(), EndOfUnordered(rule, rule.refDefPairs), IsMemberLess);
}

// Members [B, A] and [A, B] compare as equal, and for a planar angle so do [B, A, X] and [A, B,
// X], but not [A, X, B]. Sorted copies are made only when one of the two rules is out of order.
int CompareMembers(const RuleData& a, const RuleData& b) {
  const auto compare = [](const RuleData::Members& first, const RuleData::Members& second) {
    return Compare(first, second, [](const auto& x, const auto& y) {
      return std::ranges::lexicographical_compare(x, y, IsMemberLess);
    });
  };
  return AreMembersSorted(a) && AreMembersSorted(b) ? compare(a.refDefPairs, b.refDefPairs)
                                                    : compare(SortedMembers(a), SortedMembers(b));
}

}  // namespace

bool RuleData::LessThan(const RuleData& other) const {
  return isHardRule != other.isHardRule ? isHardRule : LessThanIgnoringHardFlag(other);
}

// Each step returns only on a difference, so a later field matters only among rules that agree on
// all before it. Members, which may need sorting, come near the end.
bool RuleData::LessThanIgnoringHardFlag(const RuleData& other) const {
  const auto kind = [](const RuleData& rule) {
    // The negation puts rules for an asymmetric bond first, as false is less than true.
    return std::tuple(rule.type, rule.cSysRuleType, rule.patternRuleType, !rule.isForAsymmetricBond,
                      rule.patternOccurrence);
  };
  if (const int order = Compare(kind(*this), kind(other))) return order < 0;
  if (const int order = CompareOptional(
          slotdog, other.slotdog, [&] { return Compare(slotdog->GetIdentifier(), other.slotdog->GetIdentifier()); })) {
    return order < 0;
  }
  if (const int order = Compare(std::tie(connector, wrapCut), std::tie(other.connector, other.wrapCut))) {
    return order < 0;
  }
  if (const int order = CompareSoft(softRuleData, other.softRuleData)) return order < 0;
  // Any negative index means no control point: -1 and -2 are equal, and 0 comes before both.
  const int index = conicControlPointIndex, otherIndex = other.conicControlPointIndex;
  if (const int order = CompareOptional(index >= 0, otherIndex >= 0, [&] { return Compare(index, otherIndex); })) {
    return order < 0;
  }
  if (const int order = CompareMembers(*this, other)) return order < 0;
  return CompareDirections(translateDirOrAxis, other.translateDirOrAxis) < 0;
}

// Reference subtypes are the first geometry subtypes.
RuleData::RuleData(const Rule& rule) : type(rule.GetRuleType()), translateDirOrAxis(rule.GetDirection()) {
  for (const ReferenceBase* const reference : rule.GetReferences()) {
    // Preset, so that the pair has a defined subtype even if the call below leaves it unset.
    QOR::ReferenceSubtype subtype = QOR::ReferenceSubtypeBoundary;
    rule.GetReferenceSubtype(reference, subtype);
    refDefPairs.emplace_back(reference->GetRefDefPair(), static_cast<GeometrySubtype>(subtype));
  }
}

// The relation is dereferenced at once and must not be null.
void RuleData::SetSoftRelation(Relation* relation) {
  softRuleData.relation = relation;
  softRuleData.isTangentAtEdge = relation->IsTangentAtEdgeRelation(nullptr, nullptr, true, nullptr);
}

}  // namespace VOVERAD019
