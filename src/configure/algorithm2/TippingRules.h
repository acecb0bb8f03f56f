#pragma once

#include <map>
#include <set>

#include "configure/ConfigureRule.h"
#include "configure/algorithm2/ConfigureStep.h"
#include "interaction/base/Orderings.h"
#include "relations/records/TippingData.h"

namespace VOVERAD019 {

class TippingCondition;
class VirtualVertex;

// Decides where a face may tip about a neighbour instead of dragging it along, and makes the rules that hold the place.
class TippingRules : public ConfigureStep {
 public:
  explicit TippingRules(ConfigureManager2& manager) : ConfigureStep(manager) {}

  void GenerateTippingRules(const Pairs& seeds);  // [TippingRules.cpp]
  void PreventTippingBehaviour(const ConfigureRule& rule);
  void GenerateLatentRules(const Pairs& pairs);  // that waited for the pairs to come into the solver

  void ProcessDualConditionTipping(TippingCondition& first, TippingCondition& second);

  // What a seed could tip about. [TippingRulesConditions.cpp]
  std::vector<TippingCondition> CollectTippingConditions(const RefDefPair& seed);
  bool HasSingleTippingCondition(int vertex);

  // After the configure.
  void UpdateTippingVerticesAfterConfigure();
  bool IsTippingPoint(int entity) const { return records_.contains(entity); }
  bool IsVirtualVertexCreatedForTipping(const VirtualVertex* virtualVertex) const;

 private:
  bool ShouldGenerateTippingRuleFromSeed(const RefDefPair& seed);
  bool CanMemberTip(const RefDefPair& member);
  bool CanWireEntityTip(const RefDefPair& pair);
  bool IsHeadOrDirectedDistanceEnd(const RefDefPair& pair);
  bool CanEntityTip(const RefDefPair& pair);
  bool CanEntityTipInPatterns(const RefDefPair& pair);
  void ProcessTippingConditions(const RefDefPair& seed, std::vector<TippingCondition>& conditions);
  std::vector<TippingCondition> CollectTippingConditionsForProfileSeed(const RefDefPair& seed);
  std::vector<TippingCondition> CollectTippingConditionsForIdenticalClassSeed(const RefDefPair& seed);
  std::vector<TippingCondition> CollectTippingConditionsForModelSeed(const RefDefPair& seed);
  std::vector<TippingCondition> CollectTippingConditionsOfTiedSeed(const RefDefPair& seed);
  void DeleteVirtualVertexIfUnused(const TippingData& tipping);

  std::set<RefDefPair, RefDefPairLessThan> processed_;
  std::vector<std::pair<RefDefPair, ConfigureRule>> latentRules_;
  std::map<int, std::vector<TippingData>> records_;  // by tipping vertex
  std::set<const VirtualVertex*> pivots_;            // virtual vertices that were made to tip about
};

}  // namespace VOVERAD019
