#include "configure/algorithm2/ConfigureFind.h"

#include <algorithm>

#include "configure/algorithm2/ConfigureManager2.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Rule.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019 {

// The other ways to find bring in nothing here: what they find, the relations of the model tell.
bool ConfigureFind::FindEquivalenceClassesAndRelations(const Pairs& seeds, bool isExtended) {
  if (manager_.GetGeometricFindAlgorithm() != QOR::GeometricFindAlgorithmEquivalenceClassBased) return true;
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::GeometricFind);
  const Pairs completed = CollectInstanceSeeds(
      CollectOpenEndProfileEdgeSeeds(isExtended ? CollectEquivalenceClassHeadReferenceSeeds(seeds) : seeds));
  return std::ranges::all_of(
      completed, [this](const RefDefPair& seed) { return !searched_.insert(seed).second || FindForSeed(seed); });
}

bool ConfigureFind::FindGeometricMirrors() {
  const GeometricFindOptions* const options = interaction_.GetGeometricFindOptions();
  const bool isWanted = options &&
                        options->GetFindGeometricMirrorsMode() == QOR::FindGeometricMirrorsModeRelationshipBased &&
                        manager_.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  if (!isWanted) return true;
  const Stopwatch stopwatch;
  Pairs seeds;
  manager_.GetOperationsManager()->GetRigidGroupRefDefPairs(seeds);
  const bool areFound = std::ranges::all_of(seeds, [this](const RefDefPair& seed) {
    const QOR::ResultType result =
        interaction_.GetRelationshipFinder().FindRelationshipBasedGeometricMirrors(seed, true).result;
    if (result) manager_.SetConfigureResult(result);
    return !result;
  });
  interaction_.GetInfoCollector().SetFindGeometricMirrorsTime(stopwatch.TimeElapsedSeconds());
  return areFound;
}

void ConfigureFind::AddRuleToCache(const ConfigureRule& rule) {
  for (const RefDefPair& pair : rule.GetPairs()) rulesOfEntities_[pair.entity].push_back(rule);
}

bool ConfigureFind::IsEntityAssociatedWithUnRelaxedRule(int entity, bool countAutoRelaxed) const {
  const auto rules = rulesOfEntities_.find(entity);
  return rules != rulesOfEntities_.end() && std::ranges::any_of(rules->second, [&](const ConfigureRule& rule) {
           if (rule.isAutoRelaxed && !countAutoRelaxed) return false;
           const Rule* const existing = manager_.FindExistingRule(rule);
           return !existing || existing->GetState() != QOR::RuleStateRelax;
         });
}

}  // namespace VOVERAD019
