#pragma once

#include "configure/algorithm2/ConfigureManager2.h"

namespace VOVERAD019 {

// The second configure algorithm without an update in mind: from the entities it goes as far as anything leads. No rule
// holds anything back, and the library has no say.
class ConfigureExhaustivePropagationManager : public ConfigureManager2 {
 public:
  // The entities are those to start from, unless operations are staged.
  ConfigureExhaustivePropagationManager(Interaction* interaction, UpdateManager* updateManager,
                                        OperationsManager* operationsManager, ConfigureConnectionArray* connections,
                                        const Pairs& entities, bool forChangeableEntities);

  bool Configure() override;

  void GetSeedData(Pairs& seeds) override;
  std::set<int> GetPreviewConfigureEntities() override;
  bool IsRefDefPairFixedForSubtype(const RefDefPair& pair, QOR::RelationSubtype subtype) override;
  bool GetFoundDataSolverStatus(const ConfigureFoundData& data, bool* isInSolver, bool* isImpure) override;
  bool IsExcludedFromOrtholock(const RefDefPair&) override { return false; }
  bool IsRedundantConditionTypeIgnored(RedundantConditionType type) override;  // what another edit could let go

  bool IsPropagatingFoundDataType(ConfigureFoundDataType type) const override;
  bool GeneratesBehaviourRules() const override { return false; }
  bool IsRuleImposed(const ConfigureRule&) override { return true; }
  bool WasRuleSolved(const ConfigureRule&, bool) override { return false; }
  bool IsPersistentRuleWanted(const ConfigureRule& rule, bool isApplied) override;

 private:
  void AddEntitiesToSolver();

  const Pairs entities_;
};

}  // namespace VOVERAD019
