#pragma once

#include <map>
#include <set>

#include "configure/ConfigureRule.h"
#include "configure/algorithm2/ConfigureStep.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Relation;

// Looks in the model for relationships of what a configure reaches, each pair once.
class ConfigureFind : public ConfigureStep {
 public:
  explicit ConfigureFind(ConfigureManager2& manager) : ConfigureStep(manager) {}

  // Extended: also from the heads of the classes that the seeds are in. False when it failed or the host stops it.
  bool FindEquivalenceClassesAndRelations(const Pairs& seeds, bool isExtended = true);
  bool FindGeometricMirrors();  // of what the staged operations move as one

  // The rules that came with what was found, by the entities that they name.
  void AddRuleToCache(const ConfigureRule& rule);
  bool IsEntityAssociatedWithUnRelaxedRule(int entity, bool countAutoRelaxed) const;

 private:
  // The seeds, completed.
  Pairs CollectEquivalenceClassHeadReferenceSeeds(const Pairs& seeds) const;
  Pairs CollectOpenEndProfileEdgeSeeds(const Pairs& seeds) const;
  bool FindForSeed(const RefDefPair& seed);

  std::set<RefDefPair, RefDefPairLessThan> searched_;
  std::map<int, std::vector<ConfigureRule>> rulesOfEntities_;
};

}  // namespace VOVERAD019
