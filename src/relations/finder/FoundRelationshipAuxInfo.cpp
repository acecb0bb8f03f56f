/*
 * Decides whether two descriptions of a relationship agree, reading only the fields that their
 * type uses, and fills and prunes the tables in the grouping. Comparison leaves the grouping,
 * parameters and satisfying pairs out, so descriptions that differ only there are equal.
 */
#include "relations/finder/FoundRelationshipAuxInfo.h"

#include <algorithm>

#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// Of the entities that both know.
bool AreTouchPositionsEqual(const FoundRelationshipAuxInfo& a, const FoundRelationshipAuxInfo& b) {
  // An entity that one side lacks is skipped, so maps without a common entity, or an empty one,
  // count as equal. Equality of tangencies is therefore not transitive: one without positions
  // equals two that contradict each other.
  return std::ranges::all_of(a.touchPositionMap, [&](const auto& entry) {
    const auto other = b.touchPositionMap.find(entry.first);
    return other == b.touchPositionMap.end() || ArePositionsCoincident(entry.second, other->second);
  });
}

}  // namespace

bool FoundRelationshipAuxInfo::operator==(const FoundRelationshipAuxInfo& other) const {
  if (type != other.type) return false;
  switch (type) {
    case QOR::GeometricFindRelationshipTypeLiesOnPlane:
    case QOR::GeometricFindRelationshipTypeLiesOnAxis:
    case QOR::GeometricFindRelationshipTypeCoplaxis:
      return index == other.index;
    case QOR::GeometricFindRelationshipTypeSymmetric:
      return refDefPair == other.refDefPair && flag == other.flag && indexLists == other.indexLists;
    case QOR::GeometricFindRelationshipTypeTangent:
      return AreTouchPositionsEqual(*this, other);
    case QOR::GeometricFindRelationshipTypeOffset:
      // The distance is compared within tolerance, the index lists exactly, order included.
      return IsEqualLinear(value, other.value) && indexLists == other.indexLists;
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
    case QOR::GeometricFindRelationshipTypeLiesOnCurve:
      return flag == other.flag;
    case QOR::GeometricFindRelationshipTypeSameProjection:
      return AreDirsEqual(direction, other.direction);
    default:
      return true;
  }
}

void FoundRelationshipAuxInfo::AddMemberIndex(const FoundRelationshipMember& member, int memberIndex) {
  grouping.memberIndexSets[member].insert(memberIndex);
}

void FoundRelationshipAuxInfo::AddSymmetricMemberIndex(const FoundRelationshipMember& member, int memberIndex,
                                                       const SymmetryPlaneDefPair& plane) {
  grouping.symmetricMemberIndices[plane].emplace(member, memberIndex);
}

void FoundRelationshipAuxInfo::RemoveDegenerateSymmetryData(
    const std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan>& planes) {
  const auto removeFrom = [](auto& table, const SymmetryPlaneDefPair& plane, const auto& isDegenerate) {
    const auto entry = table.find(plane);
    if (entry == table.end()) return;
    // A plane goes when its last entry does: (A,A) and (A,B) leave (A,B), while (A,A) alone
    // removes the plane.
    if (std::erase_if(entry->second, isDegenerate) && entry->second.empty()) table.erase(entry);
  };
  for (const SymmetryPlaneDefPair& plane : planes) {
    removeFrom(grouping.symmetricMemberPairs, plane, [](const auto& pair) { return pair.first == pair.second; });
    // Index 0 marks a member as its own image. As the first index stays, a member added with 0 and
    // then 3 is still dropped.
    removeFrom(grouping.symmetricMemberIndices, plane, [](const auto& entry) { return entry.second == 0; });
  }
}

}  // namespace VOVERAD019
