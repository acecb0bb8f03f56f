#pragma once

#include <memory>
#include <set>
#include <vector>

#include "relations/finder/FoundRelationship.h"
#include "relations/redundancy/RedundantCondition.h"
#include "relations/redundancy/RedundantDataManager.h"

namespace VOVERAD019 {

// Also of the groups that it makes.
class RedundantDataManagerTester {
 public:
  using Manager = RedundantDataManager;
  using Type = RedundantConditionType;
  using Pairs = RedundantDataManager::Pairs;
  using PairSet = RedundantDataManager::PairSet;
  using Members = std::vector<FoundRelationshipMember>;

  // Conditions. One that ties nothing is not added.
  static void TestAddRedundantCondition(Manager& manager, std::unique_ptr<RedundantCondition> condition) {
    if (!condition->GetRefDefPairSubsets().empty()) manager.AddRedundantCondition(std::move(condition));
  }
  static void TestAddRedundantConditionForRefDefPair(Manager& manager, RedundantCondition& condition,
                                                     const RefDefPair& pair) {
    manager.AddRedundantConditionForRefDefPair(pair, condition);
  }
  static Manager::Conditions TestFindRedundantConditionsOfType(Manager& manager, const RefDefPair& pair, Type type) {
    manager.SearchRedundantConditionsOfType(pair, type);
    return manager.GetRedundantConditionsOfTypeForRefDefPair(pair, type);
  }
  // How many there are, 0 for a pair that was not searched.
  static int TestIsRefDefPairProcessedForRedundantConditionsOfType(const Manager& manager, const RefDefPair& pair,
                                                                   Type type);
  static PairSet TestCollectEffectivelyRigidVertices(Manager& manager, const Pairs& members);

  // Of members that are identical, as if the finder had found them. All that the manager has is answered.
  struct Found {
    const std::vector<std::unique_ptr<RedundantCondition>>& conditions;
    int pairCount = 0;  // those with a record
  };
  static Found TestFindRedundantConditions(Manager& manager, const Members& members);
  static const Manager::Groups& TestCreateRedundantGroups(Manager& manager, const Members& members,
                                                          const FoundRelationshipAuxInfo* info = nullptr);
  static int TestCreateRedundantGroupsForOffsets(Manager& manager, const std::vector<Members>& memberGroups);

  // What is settled before a seed is completed: whether it is what is expected.
  static PairSet TestPreFilterCollectRefDefPairsFromRedundantConditions(Manager& manager, const RefDefPair& seed) {
    return manager.PreFilterCollectRefDefPairsFromRedundantConditions(seed).redundant;
  }
  static bool TestPreFilterRedundantDataAndExternalData(Manager& manager, const RefDefPair& seed,
                                                        const PairSet& redundant, const PairSet& external);
  static bool TestPreFilterSeed(Manager& manager, const RefDefPair& seed, const PairSet& preFiltered,
                                const PairSet& completed);

  // Groups. The first member stands for the others.
  static bool TestAddRedundantGroup(FoundRelationship& relationship,
                                    const std::shared_ptr<const RedundantGroup>& group);
  static Members TestGetRedudantGroupMembers(const RedundantGroup& group) { return group.members; }
  static bool TestGroupRepresentative(const RedundantGroup& group, const FoundRelationshipMember& member) {
    return group.members.front() == member;
  }
  static bool TestRedundantGroupMembers(const RedundantGroup& group, const Members& members, bool countOnly);
  static bool TestSpecifyGroupRepresentative(RedundantGroup& group, const FoundRelationshipMember& member);
};

}  // namespace VOVERAD019
