/*
 * Divides the members of a relationship into groups by the side of the symmetry planes on which
 * they lie, and reports the symmetries between those groups. MirrorPairSearch supplies mirror
 * pairs and the planes they use, GroupMembersBySenses turns the planes into group numbers, and
 * SplitGroupsSharingInstances breaks up groups that meet in one instance. Not until the numbers
 * are final are the symmetries rewritten from members to groups.
 */
#include <algorithm>

#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/IndexVectorDistanceLessThan.h"
#include "relations/finder/MirrorPairSearch.h"
#include "relations/finder/SymmetryFinder.h"

// Members on different sides of a symmetry plane follow each other through the symmetry, not as one group.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;
using Members = GeometricFinder::Members;

// Each once.
std::vector<Instance*> GetInstances(const FoundRelationshipMember& member) {
  std::vector<Instance*> instances = member.GetInstances();
  std::erase(instances, nullptr);
  // Sorting by address merely brings equal instances together for unique. A member that names an
  // instance twice thus does not seem to share it with itself.
  std::ranges::sort(instances, std::less());
  instances.erase(std::ranges::unique(instances).begin(), instances.end());
  return instances;
}

// When members are seen in one instance they cannot follow each other there: all but the first stand alone.
void SplitGroupsSharingInstances(const Members& members, Type type, int nextGroup, std::vector<int>& groups) {
  if (type == QOR::GeometricFindRelationshipTypeCoplaxis || type == QOR::GeometricFindRelationshipTypeSymmetric) return;
  std::map<int, std::vector<int>> membersOfGroup;
  for (std::size_t i = 0; i < members.size(); ++i) membersOfGroup[groups[i]].push_back(static_cast<int>(i));
  // The indices were gathered beforehand, so new numbers given in this loop do not disturb the
  // groups still to come.
  for (const auto& [group, indices] : membersOfGroup) {
    auto first = indices.end();
    std::set<Instance*> known;
    bool isShared = false;
    for (auto i = indices.begin(); i != indices.end(); ++i) {
      const std::vector<Instance*> placed = GetInstances(members[*i]);
      if (first == indices.end() && !placed.empty()) first = i;
      // The insertion stands first so that it takes place even after sharing is known.
      for (Instance* const instance : placed) isShared = !known.insert(instance).second || isShared;
    }
    if (!isShared) continue;
    // Sharing implies that some member has an instance, so first is valid here. If member 0 has no
    // instance, members 1 and 2 share one and the next number is 1, then 0 and 1 stay in group 0
    // and 2 moves to group 1.
    for (auto i = first + 1; i != indices.end(); ++i) groups[*i] = nextGroup++;
  }
}

}  // namespace

std::optional<GeometricFinder::MemberGroups> GeometricFinder::GroupFoundRelationshipMembersBySymmetry(
    const Members& members, Type type, FoundRelationshipAuxInfo& info, std::vector<SymmetricMembersInfo>& symmetries) {
  const bool arePoints = type == QOR::GeometricFindRelationshipTypeIdentical && !members.empty() &&
                         members.front().GetGeometryData().GetType() == QOR::GeometricFindGeometryTypePoint;
  // Symmetries themselves, single members and identical points are not searched for mirror pairs.
  const bool usesSymmetry = type != QOR::GeometricFindRelationshipTypeSymmetric && members.size() > 1 && !arePoints &&
                            desiredTypes_[QOR::GeometricFindRelationshipTypeSymmetric] &&
                            symmetryFinder_->HasSymmetryPlanes();
  MirrorPairSearch search(*this, members, type);
  if (usesSymmetry && !search.Run()) {
    // An aborted search gives no groups at all, which callers can tell from a result by the
    // missing value.
    result_ = QOR::ResultTypeAborted;
    return std::nullopt;
  }
  info.grouping.symmetricMemberPairs = search.memberPairs;
  std::vector<SymmetricMembersInfo>& pairs = search.symmetries;

  std::vector<int> groupOfMember = GroupMembersBySenses(members, info, search.usedPlanes);
  if (!BaseOf(interaction_)->GetInstances().empty()) {
    SplitGroupsSharingInstances(members, type, std::ranges::max(groupOfMember) + 1, groupOfMember);
  }
  // The numbers have no gaps, because each stands for a combination of senses that some member has
  // or for a member split off, so no group stays empty.
  MemberGroups groups(std::ranges::max(groupOfMember) + 1);
  for (std::size_t i = 0; i < members.size(); ++i) groups[groupOfMember[i]].push_back(members[i]);

  for (SymmetricMembersInfo& pair : pairs) {
    // Several member pairs can become the same group pair. With members 0 and 1 in group 0 and 2
    // and 3 in group 1, the pairs (0, 2) and (1, 3) both become (0, 1), and about one plane the
    // second is dropped.
    pair.first = groupOfMember[pair.first];
    pair.second = groupOfMember[pair.second];
    if (std::ranges::find(symmetries, pair) == symmetries.end()) symmetries.push_back(pair);
  }
  if (pairs.empty() && type == QOR::GeometricFindRelationshipTypeSymmetric && !info.flag) {
    symmetries = GetSymmetricMembersInfo(members, info);
  }
  return groups;
}

// The number of each member's group. The group on the side of the seeds comes first.
std::vector<int> GeometricFinder::GroupMembersBySenses(
    const Members& members, FoundRelationshipAuxInfo& info,
    const std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan>& usedPlanes) {
  // Without a used plane all members share group 0.
  if (usedPlanes.empty()) return std::vector<int>(members.size());
  // Two members are parted without computing senses, so none are recorded in the info for them.
  if (members.size() == 2) return {0, 1};

  const std::vector<SymmetryPlaneDefPair> planes(usedPlanes.begin(), usedPlanes.end());
  std::vector<std::vector<int>> sensesOfMember, different;
  for (const FoundRelationshipMember& member : members) {
    std::vector<int>& senses = sensesOfMember.emplace_back();
    for (const auto& side : symmetryFinder_->ComputeSensesAboutSymmetryPlanes(member.GetRefDefPairs(), planes)) {
      const bool isMerged =
          side.sense == 0 && selfSymmetricBehaviour_ == QOR::SelfSymmetricBehaviourTypeMergeIntoPositiveSide;
      // The number of senses so far is the index of the current plane, so this must precede the
      // push. When merging into the positive side, senses of 0 and -1 are recorded as 1 and -1.
      info.AddSymmetricMemberIndex(member, isMerged ? 1 : side.sense, planes[senses.size()]);
      senses.push_back(isMerged ? 1 : side.sense);
    }
    if (std::ranges::find(different, senses) == different.end()) different.push_back(senses);
  }

  std::vector<int> seedSenses;
  for (const auto& [plane, instance] : planes) {
    const auto sense = symmetryFinder_->GetSeedSenses().find(plane);
    if (!instance && sense != symmetryFinder_->GetSeedSenses().end()) seedSenses.push_back(sense->second);
  }
  // The senses of the seeds can be compared only if they are known for every plane, since the
  // vectors must match place by place. Otherwise the groups keep the order in which their senses
  // first appeared.
  if (seedSenses.size() == planes.size()) {
    std::ranges::stable_sort(different, IndexVectorDistanceLessThan(&seedSenses));
  }
  std::vector<int> groups;
  for (const std::vector<int>& senses : sensesOfMember) {
    // The position after sorting is the group number, so this lookup cannot move into the loop
    // above.
    groups.push_back(static_cast<int>(std::ranges::find(different, senses) - different.begin()));
  }
  return groups;
}

bool GeometricFinder::SymmetricMembersInfo::operator==(const SymmetricMembersInfo& other) const {
  // The order of the two does not matter: (0, 1) and (1, 0) about one plane are equal.
  return plane == other.plane && std::minmax({first, second}) == std::minmax({other.first, other.second});
}

// Of a symmetry between two members: which of their entities are images of each other.
std::vector<GeometricFinder::SymmetricMembersInfo> GeometricFinder::GetSymmetricMembersInfo(
    const Members& members, const FoundRelationshipAuxInfo& info) const {
  if (members.size() != 2) return {};
  std::map<RefDefPair, int, RefDefPairLessThan> places[2];
  for (int side = 0; side < 2; ++side) {
    int place = 0;
    // The numbers are positions of entities within their member, not of members or groups.
    for (const RefDefPair& pair : members[side].GetRefDefPairs()) places[side][pair] = place++;
  }
  std::vector<SymmetricMembersInfo> symmetries;
  for (const auto& [a, b] : info.satisfyingPairs) {
    const auto first = places[0].find(a);
    const auto second = places[1].find(b);
    // The first entity is sought in the first member and the second in the second, so a pair
    // stored the other way round is passed over.
    if (first == places[0].end() || second == places[1].end()) continue;
    symmetries.push_back({first->second, second->second, {info.refDefPair, nullptr}});
  }
  return symmetries;
}

}  // namespace VOVERAD019
