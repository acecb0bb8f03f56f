#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class FoundRelationship;
class FoundRelationshipMember;
class Interaction;
class RedundantCondition;
class RedundantDataManager;

// What one found relationship implies for others of its type. When two entities are symmetric, say, all that is tied to
// one of them is so with all that is tied to the other one.
class BetweenGroupCondition {
 public:
  BetweenGroupCondition(const RedundantDataManager& manager, Interaction& interaction,
                        const FoundRelationship& relationship)
      : manager_(manager), interaction_(interaction), relationship_(relationship) {}

  std::unique_ptr<RedundantCondition> Make();  // null when it implies nothing

 private:
  using Pairs = std::vector<RefDefPair>;
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;
  using Conditions = std::vector<const RedundantCondition*>;

  void CollectConditionsOfMember(const FoundRelationshipMember& member);
  void AddOffsetConditions();
  bool IsImpliedAlready(std::size_t countOfLastList) const;
  std::vector<Pairs> MakeSubsets() const;
  bool IsEndOfOpenProfile(const RefDefPair& pair) const;
  Pairs GetAuxiliaryRefDefPairs() const;

  bool IsConditionSetByOperation(const RedundantCondition& condition) const;
  bool IsConditionOverriddenByRelationToChange(const RedundantCondition& condition) const;
  bool IsOffsetBeingChanged(const RedundantCondition& condition) const;

  const RedundantDataManager& manager_;
  Interaction& interaction_;
  const FoundRelationship& relationship_;
  Pairs ownPairs_;
  Conditions sources_;  // each once, as those of offsets
  Conditions offsets_;
  std::set<const FoundRelationshipMember*> impliedMembers_;  // tied by an earlier relationship of the type
};

}  // namespace VOVERAD019
