#pragma once

#include <bitset>
#include <memory>
#include <set>
#include <span>
#include <vector>

#include "interaction/base/Orderings.h"
#include "interaction/base/RefDefPairHash.h"

namespace VOVERAD019 {

class FoundRelationship;
class GeometricFinder;
class Interaction;
class RedundantCondition;
class RedundantConditionFinder;
enum class RedundantConditionType : int;
struct RedundantGroup;

// Knows what ties entities together besides the relationships that a find looks for, so that those which say nothing
// new count as redundant. It owns the conditions that tell so, and remembers for each entity what was searched.
class RedundantDataManager {
 public:
  using Type = RedundantConditionType;
  using Pairs = std::vector<RefDefPair>;
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;
  using Conditions = std::vector<RedundantCondition*>;
  using Groups = std::vector<std::shared_ptr<const RedundantGroup>>;

  RedundantDataManager();
  ~RedundantDataManager();
  RedundantDataManager(const RedundantDataManager&) = delete;
  RedundantDataManager& operator=(const RedundantDataManager&) = delete;

  void SetInteraction(Interaction* interaction);
  void Initialise(GeometricFinder* finder, bool clear);
  void Clear();
  void TakeOverRigidGroups(const RedundantDataManager& other);  // that a configure has found

  // After each completed seed: looks at all that was found since.
  void UpdateRedundantData();
  void UpdateRedundantDataForFoundRelationship(FoundRelationship& relationship) { Update({&relationship}); }

  // Before a seed is completed: what is rigid with it is settled together. [RedundantDataPreFilter.cpp]
  void PreFilterSeed(const RefDefPair& seed);
  bool IsRefDefPairPreFiltered(const RefDefPair& pair) const;
  struct RigidSurroundings {
    PairSet redundant;
    PairSet external;  // what the conditions tie to them besides
  };
  RigidSurroundings PreFilterCollectRefDefPairsFromRedundantConditions(const RefDefPair& seed);

  // Searches a pair for what ties it in one way, unless that was done.
  void SearchRedundantConditionsOfType(const RefDefPair& pair, Type type);

  // Conditions by pair and type, in the order of adding. Adding takes one over, and knows it for all its pairs.
  void AddRedundantCondition(std::unique_ptr<RedundantCondition> condition);
  void RegisterRedundantCondition(RedundantCondition& condition);
  void AddRedundantConditionForRefDefPair(const RefDefPair& pair, RedundantCondition& condition);
  void SetRefDefPairProcessedForRedundantConditionsOfType(const RefDefPair& pair, Type type);
  // False also for what can change while an edit is configured, which is searched every time.
  bool IsRefDefPairProcessedForRedundantConditionsOfType(const RefDefPair& pair, Type type) const;
  Conditions GetRedundantConditionsOfTypeForRefDefPair(const RefDefPair& pair, Type type) const;
  const Conditions& GetAllRedundantConditionsForRefDefPair(const RefDefPair& pair) const;  // the last type first
  RedundantCondition* GetFirstRedundantConditionOfTypeForRefDefPair(const RefDefPair& pair, Type type) const;
  const std::vector<std::unique_ptr<RedundantCondition>>& GetAllRedundantConditions() const { return conditions_; }
  const Groups& GetAllRedundantGroups() const { return groups_; }

 private:
  friend class RedundantDataManagerTester;

  RedundantConditionFinder& GetConditionFinder();  // made at the first search
  void Update(const std::vector<FoundRelationship*>& relationships);
  // Those that anything in the model or the edit can make. It is the same for thousands of entities.
  std::vector<Type> SelectPossibleTypes(std::span<const Type> types);
  struct PossibleTypes {
    std::vector<Type> withinInstance, anywhere;
  };
  void FindRedundantConditions(const FoundRelationship& relationship, const PossibleTypes& types);
  void SearchRedundantConditions(const RefDefPair& pair, std::span<const Type> possibleTypes);
  void PreFilterCollectContourFlangeRefDefPairs(const RefDefPair& seed, PairSet& pairs);
  void PreFilterCollectPatternRefDefPairs(const RefDefPair& seed, PairSet& pairs);
  void CreateRedundantGroups(FoundRelationship& relationship);
  void CreateBetweenGroupCondition(const FoundRelationship& relationship);

  Interaction* interaction_ = nullptr;
  GeometricFinder* geometricFinder_ = nullptr;
  std::vector<std::unique_ptr<RedundantCondition>> conditions_;
  struct Record {
    std::bitset<32> searched;  // by type; nothing more comes of those
    Conditions conditions;     // the last type first, those of one type in the order of adding
    bool isPreFiltered = false;
  };
  LookUpByPair<Record> records_;
  Groups groups_;
  std::unique_ptr<RedundantConditionFinder> conditionFinder_;
};

}  // namespace VOVERAD019
