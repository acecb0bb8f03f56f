#pragma once

#include <map>
#include <set>
#include <unordered_map>
#include <vector>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class FoundRelationship;
class RedundantCondition;
class RedundantDataManager;

// Groups the members of one found relationship that conditions tie together already. First come groups of entities,
// then groups of the members that they stand for.
class RedundantMembers {
 public:
  // Positions of members under the key of their group. The first one of a group stands for the others.
  using Groups = std::map<int, std::vector<int>>;

  RedundantMembers(const RedundantDataManager& manager, const FoundRelationship& relationship)
      : manager_(manager), relationship_(relationship) {}

  Groups Group();  // none when they say nothing of the relationship
  // The members are the ends of one distance that the staged edit changes, and of nothing else.
  bool AreTiedByChangingDistanceOnly() const;

 private:
  using Pairs = std::vector<RefDefPair>;
  struct Entity {
    std::vector<int> members;
    std::vector<const RedundantCondition*> conditions;
    int group = kNone;
  };
  static constexpr int kNone = -1;

  void CollectConditionsOfMembers();
  bool IsRelevant(const RedundantCondition& condition) const;
  void OrderRefDefPairs(const Pairs& all);
  Pairs GetAuxiliaryRefDefPairs() const;
  void GroupRefDefPairsByConditions();
  void AddRefDefPairToGroups(const RefDefPair& pair, bool isAuxiliary, int auxiliaryGroup);
  int FindGroup(const RefDefPair& pair, const RedundantCondition& condition, const std::set<int>& joined) const;
  void Put(const RefDefPair& pair, int group);
  void Merge(int from, int into);
  Groups GroupMembersByRefDefPairGroups() const;
  bool AreRedundantGroupsAcceptable(const Groups& groups) const;

  const RedundantDataManager& manager_;
  const FoundRelationship& relationship_;
  std::map<RefDefPair, Entity, RefDefPairLessThan> entities_;
  Pairs order_;  // those that are to represent others first
  std::unordered_map<const RedundantCondition*, std::set<int>> tiedMembers_;  // by each condition
  Pairs auxiliaryPairs_;
  std::vector<Pairs> groups_;  // of entities; one that became part of another stays, and is empty
  // The subsets that a condition has in each group.
  std::unordered_map<const RedundantCondition*, std::map<int, std::set<int>>> subsetsInGroups_;
  std::set<const RedundantCondition*> groupingConditions_;
};

}  // namespace VOVERAD019
