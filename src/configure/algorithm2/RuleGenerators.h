#pragma once

#include <set>

#include "configure/algorithm2/ConfigureStep.h"

namespace VOVERAD019 {

class ConfigureRule;
class Dir;
class ReferenceBase;

// Makes the rules that keep what the edit does not drive: sizes, directions, axes, spacings.
class RuleGenerators : public ConfigureStep {
 public:
  explicit RuleGenerators(ConfigureManager2& manager) : ConfigureStep(manager) {}

  // One for each kind of behaviour, over the pairs of one expansion. [RuleGenerators.cpp]
  void GenerateInternalFreedomRules(const Pairs& pairs);
  void GenerateCantedRules(const Pairs& pairs);
  void GenerateBlendRadiusBehaviourRules(int blend);
  void GenerateSlidePreventionRules(const Pairs& pairs);
  void GenerateCoplaxisMemberRules(const Pairs& pairs);
  void GenerateAxisLockingRules(const Pairs& pairs);
  void GenerateFacePatternSpacingRules(const Pairs& pairs);
  void GenerateOwnedGeometryRules(const Pairs& pairs);

  // Of several rules of the configure, by position, one that holds all of them or none. -1 when it cannot be made.
  int GenerateCompositeRule(const std::vector<int>& members);

  bool EntityAxisIsLockable(int entity);

  // Hidden rules that stand for others: these get the answer. [RuleGeneratorsResults.cpp]
  void ProcessConeHalfAngleRuleRecording(const ConfigureRule& hidden);
  void ProcessParallelRuleRecording(const ConfigureRule& hidden);

 private:
  // Whether a pair may get a rule of the kind. [RuleGeneratorsDecisions.cpp]
  bool ShouldGenerateInternalFreedomRule(const RefDefPair& pair);
  bool ShouldGenerateCantedRule(const RefDefPair& pair);
  bool ShouldGenerateSlidePreventionRule(const RefDefPair& pair);

  // The rules themselves. [RuleGeneratorsKinds.cpp]
  void LockSizes(const RefDefPair& pair);
  void LockDirections(const Pairs& pairs);
  void ProcessRDPForOrthoLocking(const RefDefPair& pair, const std::vector<Dir>& directions);
  void MakeBlendBehaviourClusters(int blend);
  void PreventSliding(const RefDefPair& pair);
  void KeepInCoplaxisPlane(const RefDefPair& pair, const ReferenceBase& planeMember);
  void LockAxis(const RefDefPair& pair);
  void KeepPatternSpacings(const Pairs& pairs);
  void KeepOwnedPoints(const Pairs& pairs);

  std::set<int> internalFreedom_;  // entities that were asked, here and below
  std::set<int> slidePrevention_;
};

}  // namespace VOVERAD019
