#pragma once

#include <map>
#include <set>
#include <vector>

#include "configure/algorithm2/ConfigureStep.h"
#include "geometry/Dir.h"
#include "host/Names.h"

namespace VOVERAD019 {

class CoincidentPoint;
class ConfigureRule;
class EquivalenceClass;
class OwnedGeometry;
class Pattern;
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
  bool EntityAxisIsLockable(int entity);  // while something turns

  // Hidden rules that stand for others: these get the answer. [RuleGeneratorsResults.cpp]
  void ProcessConeHalfAngleRuleRecording(const ConfigureRule& hidden);
  void ProcessParallelRuleRecording(const ConfigureRule& hidden);

 private:
  friend class ConfigureManager2Tester;

  // Whether a pair may get a rule of the kind. [RuleGeneratorsDecisions.cpp]
  bool ShouldGenerateInternalFreedomRule(const RefDefPair& pair);
  bool ShouldGenerateCantedRule(const RefDefPair& pair);
  bool ShouldGenerateSlidePreventionRule(const RefDefPair& pair);
  bool EquivalenceClassAxisIsLockable(const EquivalenceClass& equivalenceClass);
  bool IsTurning() const;  // the staged operation, something about an axis

  void KeepSizeOfAlike(const RefDefPair& pair);

  // Directions and axes. [RuleGeneratorsDirections.cpp]
  enum class OrthoLocking { HardOnly, All };
  void LockDirections(const Pairs& pairs);
  bool ProcessRDPForOrthoLocking(const RefDefPair& pair, OrthoLocking which);  // false: left for later
  bool IsLockedWithItsPlate(int thicknessFace, const Dir& direction);          // by another face of it
  void AddOrtholockingRule(bool isHard, const RefDefPair& pair, QOR::RuleType type, const Vec& direction);
  void LockAxis(const RefDefPair& pair);
  static EquivalenceClass* GetSameAxisEquivalenceClass(const Reference& reference);
  void KeepInCoplaxisPlane(const RefDefPair& pair, const ReferenceBase& planeMember);

  // Blends, patterns, points. [RuleGeneratorsKinds.cpp]
  void MakeBlendBehaviourClusters(int blend);
  void KeepPatternSpacings(const Pairs& pairs);
  void KeepOwnedPoints(const Pairs& pairs);
  void KeepRadiusAbout(const OwnedGeometry& point);
  void KeepLineAbout(const OwnedGeometry& middle);
  void AddHiddenRules(std::vector<ConfigureRule> rules, int behaviourClass);  // one behaviour

  void RecordMember(const ConfigureRule& member, bool isImposed, bool isSolved);

  std::set<int> internalFreedom_;  // entities that were asked, here and below
  std::set<int> slidePrevention_;
  std::set<int> blendsWithRules_;
  std::map<int, std::vector<Dir>> lockedPlateDirections_;  // by thickness faces
  std::set<const Pattern*> spacedPatterns_;
  std::set<const OwnedGeometry*> keptPoints_;
};

}  // namespace VOVERAD019
