/*
 * Calls a RedundantDataManager step by step and answers with what it then holds. Conditions are
 * searched for pairs, groups are made from a relationship put together here out of the given
 * members, and pre-filtering is compared with sets that the caller expects. The results live in
 * the manager and stay there between calls, so a later call sees what an earlier one left. The
 * last methods work on a relationship or a group alone and need no manager.
 */
#include "testers/RedundantDataManagerTester.h"

#include <algorithm>

#include "relations/finder/GeometricFinder.h"
#include "relations/redundancy/RedundantConditionFinder.h"

namespace VOVERAD019 {

int RedundantDataManagerTester::TestIsRefDefPairProcessedForRedundantConditionsOfType(const Manager& manager,
                                                                                      const RefDefPair& pair,
                                                                                      Type type) {
  // A pair that was searched without success gives 0 as well, so the answer does not tell the two
  // cases apart.
  if (!manager.IsRefDefPairProcessedForRedundantConditionsOfType(pair, type)) return 0;
  return static_cast<int>(manager.GetRedundantConditionsOfTypeForRefDefPair(pair, type).size());
}

RedundantDataManagerTester::PairSet RedundantDataManagerTester::TestCollectEffectivelyRigidVertices(
    Manager& manager, const Pairs& members) {
  return manager.GetConditionFinder().rigidSets_.CollectEffectivelyRigidVertices(members);
}

RedundantDataManagerTester::Found RedundantDataManagerTester::TestFindRedundantConditions(Manager& manager,
                                                                                          const Members& members) {
  // This relationship serves to turn the members into their pairs; no groups are made from it.
  const auto relationship = FoundRelationship::Create(QOR::GeometricFindRelationshipTypeIdentical, members);
  for (const RefDefPair& pair : relationship->GetMemberRefDefPairs()) {
    // The cast back to Type relies on the enumerators running without gaps from 0 up to
    // RadiateFacesGroup, which is itself searched. A type placed after it would be left out.
    for (int type = 0; type <= static_cast<int>(Type::RadiateFacesGroup); ++type) {
      manager.SearchRedundantConditionsOfType(pair, Type{type});
    }
  }
  // The conditions are answered by reference and the number of records by value. A later search
  // therefore shows in the first and not in the second, and the manager must outlive the answer.
  return {manager.conditions_, static_cast<int>(manager.records_.size())};
}

const RedundantDataManager::Groups& RedundantDataManagerTester::TestCreateRedundantGroups(
    Manager& manager, const Members& members, const FoundRelationshipAuxInfo* info) {
  const auto relationship = FoundRelationship::Create(QOR::GeometricFindRelationshipTypeIdentical, members, info);
  // The relationship ends with this method, while the answer refers to the groups that the manager
  // keeps, whichever call made them.
  manager.CreateRedundantGroups(*relationship);
  return manager.GetAllRedundantGroups();
}

int RedundantDataManagerTester::TestCreateRedundantGroupsForOffsets(Manager& manager,
                                                                    const std::vector<Members>& memberGroups) {
  for (const Members& members : memberGroups) TestCreateRedundantGroups(manager, members);
  // Counted once after the last member group, so this is the manager's total and not a sum over
  // the calls.
  return static_cast<int>(manager.GetAllRedundantGroups().size());
}

// What is settled before a seed is completed.

bool RedundantDataManagerTester::TestPreFilterRedundantDataAndExternalData(Manager& manager, const RefDefPair& seed,
                                                                           const PairSet& redundant,
                                                                           const PairSet& external) {
  const Manager::RigidSurroundings found = manager.PreFilterCollectRefDefPairsFromRedundantConditions(seed);
  // Both sets must match exactly: a pair too many fails just as a missing one does.
  return found.redundant == redundant && found.external == external;
}

bool RedundantDataManagerTester::TestPreFilterSeed(Manager& manager, const RefDefPair& seed, const PairSet& preFiltered,
                                                   const PairSet& completed) {
  manager.PreFilterSeed(seed);
  // Counts flagged records over the whole manager, so pairs flagged before this seed count too.
  // With 3 pairs expected and 4 records flagged the test fails, even if the 3 are right.
  const auto count =
      std::ranges::count_if(manager.records_, [](const auto& record) { return record.second.isPreFiltered; });
  // The equal count rules out extra pairs, and the walk then checks that the expected ones are
  // flagged. Completion is compared both ways, so a pre-filtered pair that is completed but not
  // listed in completed fails too. A pair that is in completed alone is not looked at.
  return count == std::ssize(preFiltered) && std::ranges::all_of(preFiltered, [&](const RefDefPair& pair) {
           return manager.IsRefDefPairPreFiltered(pair) &&
                  manager.geometricFinder_->IsRefDefPairCompleted(pair) == completed.contains(pair);
         });
}

// Groups.

bool RedundantDataManagerTester::TestAddRedundantGroup(FoundRelationship& relationship,
                                                       const std::shared_ptr<const RedundantGroup>& group) {
  bool isAdded = false;
  for (FoundRelationshipMember& member : relationship.members_) {
    // Members are matched by equality, not by address. Without a group nothing is set and the
    // answer is false.
    if (!group || std::ranges::count(group->members, member) == 0) continue;
    member.SetRedundantGroup(group);
    isAdded = true;
  }
  return isAdded;
}

bool RedundantDataManagerTester::TestRedundantGroupMembers(const RedundantGroup& group, const Members& members,
                                                           bool countOnly) {
  using MemberSet = std::set<FoundRelationshipMember>;
  if (countOnly) return group.members.size() == members.size();
  // Sets leave out order and repeats: {a, a, b} equals {a, b} here, whereas countOnly would
  // compare 3 with 2 and fail.
  return MemberSet(group.members.begin(), group.members.end()) == MemberSet(members.begin(), members.end());
}

bool RedundantDataManagerTester::TestSpecifyGroupRepresentative(RedundantGroup& group,
                                                                const FoundRelationshipMember& member) {
  const auto found = std::ranges::find(group.members, member);
  if (found == group.members.end()) return false;
  // Moves the member to the front and keeps the order of the others: choosing c in {a, b, c, d}
  // gives {c, a, b, d}. A member that is already first stays where it is.
  std::rotate(group.members.begin(), found, found + 1);
  return true;
}

}  // namespace VOVERAD019
