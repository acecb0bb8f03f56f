#include <algorithm>

#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/SymmetryFinder.h"

// Members on different sides of a symmetry plane follow each other through the symmetry, not as one group.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;
using Members = GeometricFinder::Members;

std::set<Instance*> GetInstances(const FoundRelationshipMember& member) {
  const std::vector<Instance*> instances = member.GetInstances();
  std::set<Instance*> placed(instances.begin(), instances.end());
  placed.erase(nullptr);
  return placed;
}

// When members are seen in one instance they cannot follow each other there: all but the first stand alone.
void SplitGroupsSharingInstances(const Members& members, Type type, int nextGroup, std::vector<int>& groups) {
  if (type == QOR::GeometricFindRelationshipTypeCoplaxis || type == QOR::GeometricFindRelationshipTypeSymmetric) return;
  std::map<int, std::vector<int>> membersOfGroup;
  for (std::size_t i = 0; i < members.size(); ++i) membersOfGroup[groups[i]].push_back(static_cast<int>(i));
  for (const auto& [group, indices] : membersOfGroup) {
    const auto first = std::ranges::find_if(indices, [&](int i) { return !GetInstances(members[i]).empty(); });
    std::set<Instance*> known;
    bool isShared = false;
    for (auto i = first; i != indices.end(); ++i) {
      for (Instance* const instance : GetInstances(members[*i])) isShared = !known.insert(instance).second || isShared;
    }
    if (!isShared) continue;
    for (auto i = first + 1; i != indices.end(); ++i) groups[*i] = nextGroup++;
  }
}

}  // namespace

std::optional<GeometricFinder::MemberGroups> GeometricFinder::GroupFoundRelationshipMembersBySymmetry(
    const Members& members, Type type, FoundRelationshipAuxInfo& info, std::vector<SymmetricMembersInfo>& symmetries) {
  const bool arePoints = type == QOR::GeometricFindRelationshipTypeIdentical && !members.empty() &&
                         members.front().GetGeometryData().GetType() == QOR::GeometricFindGeometryTypePoint;
  const bool usesSymmetry = type != QOR::GeometricFindRelationshipTypeSymmetric && members.size() > 1 && !arePoints &&
                            desiredTypes_[QOR::GeometricFindRelationshipTypeSymmetric] &&
                            symmetryFinder_->HasSymmetryPlanes();
  std::vector<SymmetricMembersInfo> pairs;
  std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan> usedPlanes;
  if (usesSymmetry && !FindSymmetricMemberPairs(members, type, info, pairs, usedPlanes)) return std::nullopt;

  std::vector<int> groupOfMember(members.size());
  int groupCount = 1;
  if (!usedPlanes.empty()) {
    groupOfMember = GroupMembersBySenses(members, type, info, usedPlanes);
    groupCount = std::ranges::max(groupOfMember) + 1;
  }
  SplitGroupsSharingInstances(members, type, groupCount, groupOfMember);
  MemberGroups groups(std::ranges::max(groupOfMember) + 1);
  for (std::size_t i = 0; i < members.size(); ++i) groups[groupOfMember[i]].push_back(members[i]);

  for (SymmetricMembersInfo& pair : pairs) {
    pair.first = groupOfMember[pair.first];
    pair.second = groupOfMember[pair.second];
    if (std::ranges::find(symmetries, pair) == symmetries.end()) symmetries.push_back(pair);
  }
  if (pairs.empty() && type == QOR::GeometricFindRelationshipTypeSymmetric && !info.flag) {
    symmetries = GetSymmetricMembersInfo(members, info);
  }
  return groups;
}

bool GeometricFinder::SymmetricMembersInfo::operator==(const SymmetricMembersInfo& other) const {
  return plane == other.plane && std::minmax({first, second}) == std::minmax({other.first, other.second});
}

// Of a symmetry between two members: which of their entities are images of each other.
std::vector<GeometricFinder::SymmetricMembersInfo> GeometricFinder::GetSymmetricMembersInfo(
    const Members& members, const FoundRelationshipAuxInfo& info) const {
  if (members.size() != 2) return {};
  std::map<RefDefPair, int, RefDefPairLessThan> places[2];
  for (int side = 0; side < 2; ++side) {
    int place = 0;
    for (const RefDefPair& pair : members[side].GetRefDefPairs()) places[side][pair] = place++;
  }
  std::vector<SymmetricMembersInfo> symmetries;
  for (const auto& [a, b] : info.satisfyingPairs) {
    const auto first = places[0].find(a);
    const auto second = places[1].find(b);
    if (first == places[0].end() || second == places[1].end()) continue;
    symmetries.push_back({first->second, second->second, {info.refDefPair, nullptr}});
  }
  return symmetries;
}

}  // namespace VOVERAD019
