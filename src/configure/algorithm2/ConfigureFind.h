#pragma once

#include <map>
#include <memory>
#include <set>

#include "configure/ConfigureRule.h"
#include "configure/algorithm2/ConfigureStep.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class RelationFinderInfo;

// Looks in the model for relationships of what a configure reaches, each pair once.
class ConfigureFind : public ConfigureStep {
 public:
  explicit ConfigureFind(ConfigureManager2& manager);
  ~ConfigureFind();

  // Extended: also from the heads of the classes that the seeds are in. False when it failed or the host stops it.
  bool FindEquivalenceClassesAndRelations(const Pairs& seeds, bool isExtended = true);
  // Of those that are about to be asked for one by one: so the body is read once for all of them.
  void FindRelationsAhead(const std::vector<int>& entities);
  bool FindGeometricMirrors();  // of what the staged operations move as one

  // The rules that came with what was found, by the entities that they name.
  void AddRuleToCache(const ConfigureRule& rule);
  bool IsEntityAssociatedWithUnRelaxedRule(int entity, bool countAutoRelaxed) const;

 private:
  friend class ConfigureManager2Tester;

  bool GoesWithItsPlate(int entity) const;

  // Relation by relation, each kind as far from the edit as the host asks.
  bool FindRelations(const Pairs& seeds, bool areApart = false);
  struct Reach {
    int level = 1;
    bool isTied = false;  // by its place to what is dragged, also over others: it keeps its smooth neighbours
  };
  Reach GetReach(const RefDefPair& seed) const;
  bool FollowLateRelations(const std::vector<Relation*>& relations);

  // By classes. The seeds, completed.
  Pairs CollectEquivalenceClassHeadReferenceSeeds(const Pairs& seeds) const;
  Pairs CollectOpenEndProfileEdgeSeeds(const Pairs& seeds) const;
  bool FindForSeed(const RefDefPair& seed);

  std::set<RefDefPair, RefDefPairLessThan> searched_;
  std::map<int, Reach> reaches_;  // of the entities that relations were looked for, the seeds at 1
  std::unique_ptr<RelationFinderInfo> relationFinderInfo_;
  std::set<int> movedByValues_;    // the faces that lead what the values of the edit move
  const bool areRelationsWanted_;  // at any level
  std::map<int, std::vector<ConfigureRule>> rulesOfEntities_;
};

}  // namespace VOVERAD019
