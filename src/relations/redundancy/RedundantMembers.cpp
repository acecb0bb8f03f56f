/*
 * Finds which members of a relationship are tied already, by joining their entities through shared
 * conditions and then carrying the groups over to the members. Group runs the steps in a fixed
 * order: collect and thin out conditions, group entities with the auxiliary ones first, group
 * members, and accept or drop the result. Each step reads what the one before left in the fields.
 * Nothing is reset, so an object serves for one call of Group, and AreTiedByChangingDistanceOnly
 * has an answer only after it.
 */
#include "relations/redundancy/RedundantMembers.h"

#include <algorithm>

#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/redundancy/RedundantCondition.h"
#include "relations/redundancy/RedundantDataManager.h"

namespace VOVERAD019 {
namespace {

using Type = RedundantConditionType;

// Ties of these types are held back in AddRefDefPairToGroups when they lead outside the group of
// the auxiliary entities.
bool IsRigid(Type type) {
  return type == Type::RigidFeature || type == Type::RigidRelation || type == Type::CoordinateSystemBody;
}

}  // namespace

RedundantMembers::Groups RedundantMembers::Group() {
  if (relationship_.GetMemberCount() < 2) return {};
  CollectConditionsOfMembers();
  GroupRefDefPairsByConditions();
  const Groups groups = GroupMembersByRefDefPairGroups();
  return AreRedundantGroupsAcceptable(groups) ? groups : Groups();
}

// Reads the conditions that really joined something during Group. The size is tested before the
// first one is taken, as the set may be empty.
bool RedundantMembers::AreTiedByChangingDistanceOnly() const {
  return relationship_.GetType() == QOR::GeometricFindRelationshipTypeOffset && groupingConditions_.size() == 1 &&
         (*groupingConditions_.begin())->GetType() == Type::RelationToChange &&
         (*groupingConditions_.begin())->IsFromDistanceRelation();
}

void RedundantMembers::CollectConditionsOfMembers() {
  Pairs all;
  for (int i = 0; i < relationship_.GetMemberCount(); ++i) {
    for (const RefDefPair& pair : relationship_.GetMembers()[i].GetEffectiveRefDefPairs()) {
      const RedundantDataManager::Conditions& conditions = manager_.GetAllRedundantConditionsForRefDefPair(pair);
      if (conditions.empty()) continue;
      Entity& entity = entities_[pair];
      // No members yet means that the pair is met for the first time: it is listed once and its
      // conditions are filtered once. If members 0 and 2 share a pair, it ends with members 0 and
      // 2, and each of its conditions ties both.
      if (entity.members.empty()) {
        all.push_back(pair);
        std::ranges::copy_if(conditions, std::back_inserter(entity.conditions),
                             [this](const RedundantCondition* condition) { return IsRelevant(*condition); });
      }
      entity.members.push_back(i);
      for (const RedundantCondition* const condition : entity.conditions) tiedMembers_[condition].insert(i);
    }
  }
  // Needs the finished loop, since only then is it known how many members each condition ties.
  OrderRefDefPairs(all);
  auxiliaryPairs_ = GetAuxiliaryRefDefPairs();
}

bool RedundantMembers::IsRelevant(const RedundantCondition& condition) const {
  if (!condition.IsValidForRelationshipType(relationship_.GetType()) ||
      condition.GetType() == Type::SymmetricRelationship) {
    return false;
  }
  // A condition that holds for a certain plane helps a coplaxis relationship only if that is the
  // relationship's own plane. One without a plane holds for any.
  const GeometryData* const plane = condition.GetConditionGeometry();
  return relationship_.GetType() != QOR::GeometricFindRelationshipTypeCoplaxis || !plane ||
         CompareGeometryData(*plane, relationship_.GetAuxiliaryGeometry()).isIdentical;
}

// What only one member has ties none.
void RedundantMembers::OrderRefDefPairs(const Pairs& all) {
  Pairs others;
  for (const RefDefPair& pair : all) {
    auto& conditions = entities_[pair].conditions;
    // Counts members, not entities: a condition on two entities of member 3 alone has the set {3}
    // and goes. A pair that loses all its conditions stays in the order, but is passed over when
    // grouping.
    std::erase_if(conditions,
                  [this](const RedundantCondition* condition) { return tiedMembers_[condition].size() < 2; });
    // Asked after the erasing, so a condition that ties nothing cannot put a pair in front. Within
    // both lists the order of the members is kept.
    const bool isPreferred = std::ranges::any_of(
        conditions, [&pair](const auto* condition) { return condition->IsRefDefPairInPreferredSubset(pair); });
    (isPreferred ? order_ : others).push_back(pair);
  }
  order_.insert(order_.end(), others.begin(), others.end());
}

RedundantMembers::Pairs RedundantMembers::GetAuxiliaryRefDefPairs() const {
  if (relationship_.GetType() == QOR::GeometricFindRelationshipTypeCoplaxis) {
    return relationship_.GetAuxiliarRefDefPairArray();
  }
  const bool isBetweenMembers =
      relationship_.GetType() == QOR::GeometricFindRelationshipTypeSymmetric && !relationship_.IsSelfSymmetry();
  return isBetweenMembers ? Pairs{relationship_.GetAuxiliarRefDefPair(0)} : Pairs();
}

// Entities that are rigid with each other still tell something of a plane, unless it is rigid with them too.
void RedundantMembers::GroupRefDefPairsByConditions() {
  // The auxiliary entities go first, so if they all fall into one group it has number 0. Merging
  // goes into the lowest number, so 0 remains theirs.
  for (const RefDefPair& pair : auxiliaryPairs_) AddRefDefPairToGroups(pair, true, kNone);
  const bool areTogether = groups_.size() == 1 && groups_.front().size() == auxiliaryPairs_.size();
  for (const RefDefPair& pair : order_) AddRefDefPairToGroups(pair, false, areTogether ? 0 : kNone);
}

// It joins all groups with which a condition ties it, and makes them one. Each condition ties it to one group only.
void RedundantMembers::AddRefDefPairToGroups(const RefDefPair& pair, bool isAuxiliary, int auxiliaryGroup) {
  const auto entity = entities_.find(pair);
  if (entity == entities_.end() || entity->second.conditions.empty()) return;
  std::set<int> joined;
  // An auxiliary entity that is also a member's comes a second time and starts from the group it
  // has.
  if (entity->second.group != kNone) joined.insert(entity->second.group);
  for (const RedundantCondition* const condition : entity->second.conditions) {
    const int group = FindGroup(pair, *condition, joined);
    const bool isOutside = !isAuxiliary && !auxiliaryPairs_.empty() && group != auxiliaryGroup;
    // With kNone as the auxiliary group every rigid tie is outside, so none of them joins while
    // the auxiliary entities are not together.
    if (group == kNone || (isOutside && IsRigid(condition->GetType()))) continue;
    joined.insert(group);
    groupingConditions_.insert(condition);
  }
  // Tied to nothing so far, it opens a group that later pairs can join.
  if (joined.empty()) {
    joined.insert(static_cast<int>(groups_.size()));
    groups_.emplace_back();
  }
  // The set is ordered, so this is the lowest number. A pair tied to groups 0 and 2 moves the
  // entities of 2 into 0 and then goes there itself.
  const int first = *joined.begin();
  for (const int group : joined) {
    if (group != first) Merge(group, first);
  }
  if (entity->second.group == kNone) Put(pair, first);
}

// The first one that has an entity of another subset.
int RedundantMembers::FindGroup(const RefDefPair& pair, const RedundantCondition& condition,
                                const std::set<int>& joined) const {
  const int own = condition.GetSubsetOfRefDefPair(pair);
  const auto known = subsetsInGroups_.find(&condition);
  if (own == RedundantCondition::kNone || known == subsetsInGroups_.end()) return kNone;
  for (const auto& [group, subsets] : known->second) {
    // A condition ties entities of different subsets, not those within one. For a pair of subset
    // 1, a group that has only {1} is passed over and one with {0} is taken. With two subsets or
    // more, one must differ. No set here is empty: Put fills it, and Merge erases the whole entry.
    if (!joined.contains(group) && (subsets.size() > 1 || *subsets.begin() != own)) return group;
  }
  return kNone;
}

void RedundantMembers::Put(const RefDefPair& pair, int group) {
  Entity& entity = entities_[pair];
  entity.group = group;
  groups_[group].push_back(pair);
  // Enters the subsets for all conditions of the pair, also those that did not join it, so that
  // later pairs can find this group through them.
  for (const RedundantCondition* const condition : entity.conditions) {
    const int subset = condition->GetSubsetOfRefDefPair(pair);
    if (subset != RedundantCondition::kNone) subsetsInGroups_[condition][group].insert(subset);
  }
}

void RedundantMembers::Merge(int from, int into) {
  // The emptied slot stays, since group numbers are positions in this vector and others would
  // shift.
  const Pairs pairs = std::move(groups_[from]);
  groups_[from].clear();
  for (const RefDefPair& pair : pairs) {
    // Everything under the old number can go, as each entity of that group is put again and enters
    // its subsets under the new one.
    for (const RedundantCondition* const condition : entities_[pair].conditions)
      subsetsInGroups_[condition].erase(from);
    Put(pair, into);
  }
}

// A member that stands for entities of several groups makes them one.
RedundantMembers::Groups RedundantMembers::GroupMembersByRefDefPairGroups() const {
  Groups groups;
  std::vector<int> groupOfMember(relationship_.GetMemberCount(), kNone);
  std::map<int, int> mergedInto;
  int first = kNone;
  for (const RefDefPair& pair : order_) {
    const Entity& entity = entities_.at(pair);
    int group = entity.group;
    // Follows merges to the group that is still there: with 5 merged into 3 and 3 into 1, an
    // entity of 5 counts for 1.
    for (auto merged = mergedInto.find(group); merged != mergedInto.end(); merged = mergedInto.find(group)) {
      group = merged->second;
    }
    if (group == kNone) continue;
    for (const int member : entity.members) {
      const int other = groupOfMember[member];
      if (other == kNone) {
        groups[group].push_back(member);
        groupOfMember[member] = group;
        if (first == kNone) first = group;
      } else if (other != group) {
        // The key opened first is never given up. With members {0, 1} under 0 and {2} under 1, an
        // entity of group 1 that also stands for member 1 gives {0, 1, 2} under 0. The rest of its
        // members then go on with 0.
        const int gone = group == first ? other : group;
        group = group == first ? group : other;
        mergedInto[gone] = group;
        for (const int moved : groups[gone]) groupOfMember[moved] = group;
        groups[group].insert(groups[group].end(), groups[gone].begin(), groups[gone].end());
        groups.erase(gone);
      }
    }
  }
  // For a self symmetry the groups count only if its first member is in one.
  return relationship_.IsSelfSymmetry() && groupOfMember.front() == kNone ? Groups() : groups;
}

// Copies of a pattern follow each other: of a class they must not hide what else belongs to it.
bool RedundantMembers::AreRedundantGroupsAcceptable(const Groups& groups) const {
  // A member is in one group at most, so the sum equals the number of members just when none is
  // left out. Then any grouping is accepted.
  std::size_t count = 0;
  for (const auto& [key, members] : groups) count += members.size();
  if (count == relationship_.GetMembers().size()) return true;
  const auto type = relationship_.GetType();
  // If a pattern had a part in grouping three of five members of such a type, all groups are
  // dropped. Other types keep a partial grouping.
  if (!FoundRelationship::IsECRelationshipType(type) && type != QOR::GeometricFindRelationshipTypeCoplaxis) return true;
  return std::ranges::none_of(groupingConditions_,
                              [](const auto* condition) { return condition->GetType() == Type::Pattern; });
}

}  // namespace VOVERAD019
