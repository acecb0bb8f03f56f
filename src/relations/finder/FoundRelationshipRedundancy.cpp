#include <algorithm>

#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometryComparison.h"

namespace VOVERAD019 {
namespace {

using Members = FoundRelationship::Members;

enum class AxesOfMembers { Coincident, Parallel, Crossing };

// How the members lie to the first one.
AxesOfMembers CompareAxes(const Members& members) {
  const GeometryData first = members.front().GetGeometryData();
  AxesOfMembers all = AxesOfMembers::Coincident;
  for (std::size_t i = 1; i < members.size(); ++i) {
    bool areParallel = false;
    const bool areCoincident = AreAxesCoincident(members[i].GetGeometryData(), first, &areParallel);
    if (!areParallel) return AxesOfMembers::Crossing;
    if (!areCoincident) all = AxesOfMembers::Parallel;
  }
  return all;
}

bool AreAllBlends(const Members& members, Interaction& interaction) {
  return std::ranges::all_of(FoundRelationshipMember::CollectRefDefPairs(members), [&](const RefDefPair& pair) {
    return BaseOf(interaction).Model()->EntityIsBlend(pair.entity);
  });
}

}  // namespace

bool FoundRelationship::IsECRelationshipType(Type type) {
  return type <= QOR::GeometricFindRelationshipTypeSameShape ||
         type == QOR::GeometricFindRelationshipTypeSameProjection;
}

bool FoundRelationship::ValidateMemberCount(Type type, int count, bool isSelfSymmetry) {
  if (IsECRelationshipType(type) || type == QOR::GeometricFindRelationshipTypeCoplaxis) return count >= 1;
  if (type == QOR::GeometricFindRelationshipTypeSymmetric && isSelfSymmetry) return count >= 3;
  return type < QOR::GeometricFindRelationshipTypeMax && count == 2;
}

// Something that lies on a plane or an axis is no part of what makes the plane or the axis.
bool FoundRelationship::ValidateMembers(Type type, const Members& members, const FoundRelationshipAuxInfo* info) {
  if (!ValidateMemberCount(type, static_cast<int>(members.size()), info && info->flag)) return false;
  if (type != QOR::GeometricFindRelationshipTypeLiesOnPlane && type != QOR::GeometricFindRelationshipTypeLiesOnAxis)
    return true;
  const FoundRelationship* const first = members[0].GetMemberRelationship();
  const FoundRelationship* const second = members[1].GetMemberRelationship();
  if (!first || !second) return true;
  return std::ranges::none_of(first->members_, [&](const FoundRelationshipMember& member) {
    return !member.IsRefDefPairMember() && std::ranges::count(second->members_, member);
  });
}

bool FoundRelationship::AreCoplaxisMembersRedundant(Type type, const Members& members,
                                                    const FoundRelationshipAuxInfo* info, Interaction& interaction) {
  if (type != QOR::GeometricFindRelationshipTypeCoplaxis || !info) return false;
  if (members.size() < 2) return true;
  const AxesOfMembers axes = CompareAxes(members);
  if (axes == AxesOfMembers::Coincident || AreAllBlends(members, interaction)) return true;
  if (axes == AxesOfMembers::Crossing) return false;
  const GeometryData first = members.front().GetGeometryData();
  return std::ranges::all_of(info->refDefPairSet,
                             [&](const RefDefPair& pair) { return AreDirectionsParallel(GeometryData(pair), first); });
}

bool FoundRelationship::IsRedundant() const {
  if (isRejected_ || isMarkedRedundant_) return true;
  const int count = CountEffectiveMembers(3);
  if (IsECRelationshipType(type_)) return count < 2 && !HasUserThatCounts();
  if (type_ == QOR::GeometricFindRelationshipTypeCoplaxis)
    return (count < 2 || GetAuxiliarRefDefPairArray().empty()) && !HasUserThatCounts();
  if (isSelfSymmetry_) return members_.empty() || members_.front().GetRedundantGroup() || count < 3;
  return count < 2;
}

// Large classes are asked often, so that counting stops where nothing more is to be known.
int FoundRelationship::CountEffectiveMembers(int most) const {
  if (members_.size() == 1) return 1;  // most classes of a placed part
  std::set<const RedundantGroup*> met;
  int count = 0;
  for (const FoundRelationshipMember& member : members_) {
    const RedundantGroup* const group = member.GetRedundantGroup().get();
    count += !group || met.insert(group).second;
    if (count == most) break;
  }
  return count;
}

// A symmetry that only ties rigid groups, or that others use in their turn, says nothing of its members.
bool FoundRelationship::HasUserThatCounts() const {
  return std::ranges::any_of(usingRelationships_, [](const Use& use) {
    const FoundRelationship& user = *use.first;
    if (user.type_ == QOR::GeometricFindRelationshipTypeSymmetric &&
        (user.isSymmetryBetweenRigidGroups_ || !user.usingRelationships_.empty()))
      return false;
    return !user.IsRedundant();
  });
}

void FoundRelationship::SetAsRedundant() {
  isMarkedRedundant_ = true;
  usingRelationships_.clear();
}

// Parallel axes lie in a plane by themselves, so directions along them do not make one.
void FoundRelationship::UpdateCoplaxisRedundancy() {
  if (type_ != QOR::GeometricFindRelationshipTypeCoplaxis || !usingRelationships_.empty() || members_.size() < 2)
    return;
  const AxesOfMembers axes = CompareAxes(members_);
  if (axes == AxesOfMembers::Crossing) return;
  if (axes == AxesOfMembers::Parallel && details_) {
    const GeometryData first = members_.front().GetGeometryData();
    std::erase_if(details_->auxiliaryRefDefPairs,
                  [&](const RefDefPair& pair) { return AreDirectionsParallel(GeometryData(pair), first); });
    if (!details_->auxiliaryRefDefPairs.empty()) return;
  }
  SetAsRedundant();
}

void FoundRelationship::SetRedundantGroups(const std::map<int, std::vector<int>>& groups) {
  for (FoundRelationshipMember& member : members_) {
    const bool wasEffective = member.IsEffective();
    member.SetRedundantGroup(nullptr);
    if (!wasEffective && member.IsEffective()) RegisterWith(member);
  }
  if (details_) details_->redundantGroups.clear();

  for (const auto& [key, positions] : groups) {
    if (key == -1 || positions.size() < 2) continue;
    auto group = std::make_shared<RedundantGroup>();
    for (const int position : positions) group->members.push_back(members_.at(position));
    for (const int position : positions) members_[position].SetRedundantGroup(group);
    EditDetails().redundantGroups.push_back(std::move(group));
  }
  for (const FoundRelationshipMember& member : members_)
    if (!member.IsEffective()) UnregisterFrom(member);
}

std::vector<std::pair<FoundRelationship*, std::set<RefDefPair, RefDefPairLessThan>>>
ConstructFoundRelationshipRefDefPairSetVec(const std::vector<FoundRelationship*>& relationships) {
  std::vector<std::pair<FoundRelationship*, std::set<RefDefPair, RefDefPairLessThan>>> found;
  for (FoundRelationship* const relationship : relationships) {
    const Members members = relationship->GetEffectiveMembers();
    if (members.size() < 2) continue;
    auto& pairs = found.emplace_back(relationship, std::set<RefDefPair, RefDefPairLessThan>()).second;
    for (const FoundRelationshipMember& member : members) {
      const std::vector<RefDefPair> own = member.GetEffectiveRefDefPairs();
      pairs.insert(own.begin(), own.end());
    }
  }
  return found;
}

}  // namespace VOVERAD019
