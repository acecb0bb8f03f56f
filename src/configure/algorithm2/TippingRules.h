#pragma once

#include <map>
#include <optional>
#include <set>

#include "configure/ConfigureRule.h"
#include "configure/algorithm2/ConfigureStep.h"
#include "configure/behaviour/TippingRulePrioritiser.h"
#include "interaction/base/Orderings.h"
#include "relations/records/TippingData.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Relation;
class TippingCondition;
class VirtualVertex;
struct PivotVertexData;

// Decides where a face may tip about a neighbour instead of dragging it along, and makes the rules that hold the place.
class TippingRules : public ConfigureStep {
 public:
  using Conditions = std::vector<TippingCondition>;

  explicit TippingRules(ConfigureManager2& manager) : ConfigureStep(manager) {}

  void GenerateTippingRules(const Pairs& seeds);  // [TippingRules.cpp]
  void GenerateLatentRules(const Pairs& pairs);   // that waited for the pairs to come into the solver
  bool ShouldGenerateTippingRuleFromSeed(const RefDefPair& seed);
  void AddProcessedClass(const RefDefPair& member);  // it tips about nothing further
  bool HasChangedMidPointDistance(int edge) const;   // of a profile: the edit drives its middle by a distance

  // What a seed could tip about. [TippingRulesConditions.cpp]
  Conditions CollectTippingConditions(const RefDefPair& seed);
  bool IsLoneTangentTippingVertex(int vertex);  // it lies on a face that tips about just one tangent neighbour
  // What is tangent to a seed, each with all that is identical to it: by a relation, or as the find sees it.
  std::vector<Pairs> CollectTangentPivots(const RefDefPair& seed, bool isHead);
  std::vector<Pairs> FindTangentAtEdgePivots(const RefDefPair& seed);
  Pairs CollectTrueMembers(const EquivalenceClass& identical) const;  // that are not relaxed
  bool IsSupportHeldBySelection(const TippingCondition& condition);

  // The rules. [TippingRulesPriority.cpp]
  void ProcessDualConditionTipping(TippingCondition& first, TippingCondition& second);
  void PreventTippingBehaviour(const ConfigureRule& rule);
  void DefineThicknessFaceTippingRule(int face);  // one that the construction of a feature touches

  // After the configure.
  void UpdateTippingVerticesAfterConfigure();
  bool IsTippingPoint(int entity) const { return records_.contains(entity); }
  // Virtual vertices that were made for a configure and stay, whether their pivot is needed or not.
  void KeepVirtualVertex(const VirtualVertex& vertex) { pivots_.insert(&vertex); }
  bool IsVirtualVertexCreatedForTipping(const VirtualVertex* virtualVertex) const {
    return pivots_.contains(virtualVertex);
  }

 private:
  friend class ConfigureManager2Tester;

  using Criteria = TippingRulePrioritiser::Criteria;

  void KeepDrivenDirection(const RefDefPair& line);
  void KeepDirectionsBesideCorner(int corner);
  bool IsDirectionShared(int line) const;
  bool IsSideOfRoundEnd(int line, int arc) const;
  std::set<int> FindLinesIntoArc(int arc) const;

  // Which seeds may tip.
  Pairs GetMembers(const RefDefPair& seed) const;
  bool CanMemberTip(const RefDefPair& member, bool isHead);
  bool EntityIsLocatedByDirectedDistance(const RefDefPair& pair) const;
  bool CanWireEntityTip(const RefDefPair& pair, bool isHead);
  bool CanEntityTip(const RefDefPair& pair);
  bool CanEntityTipInPatterns(const RefDefPair& pair) const;
  bool IsOfFreeConic(const RefDefPair& seed) const;

  // Conditions.
  Conditions CollectTippingConditionsForIdenticalClassSeed(const RefDefPair& seed);
  Conditions CollectTippingConditionsForModelSeed(const RefDefPair& seed);
  Conditions CollectTippingConditionsForDirectedDistanceEnd(const RefDefPair& seed,
                                                            const std::vector<Relation*>& distances);
  Pairs GetFacesAtPoint(const RefDefPair& point) const;
  bool IsTangentForTipping(const Relation& relation, bool isHead) const;
  static bool EquivalentECRelationExists(const Relation& relation);
  bool HasKeptHeight(const Pairs& pairs) const;

  // Rules.
  void KeepCarriedSizes(const RefDefPair& seed, const Conditions& conditions);
  void ProcessTippingConditions(const RefDefPair& seed, Conditions& conditions);
  void ProcessTippingCondition(TippingCondition& condition);
  void ProcessPivotTipping(const TippingCondition& condition);
  void ProcessConicTipping(const RefDefPair& seed);
  void DefineRulesForTippingCondition(TippingCondition& condition);
  std::optional<ConfigureRule> DefinePivotRule(const TippingCondition& condition);
  std::optional<ConfigureRule> DefineVertexTippingRule(const RefDefPair& seed, int pivot, VirtualVertex* virtualVertex,
                                                       const Pairs& adjacent);
  ConfigureRule DefineDoNotMoveRule(const RefDefPair& pivot);
  std::optional<PivotVertexData> FindTippingPivot(const Pairs& members, const Pairs& tangents);
  void CompletePivotOfWire(PivotVertexData& pivot, const std::set<int>& members);
  RefDefPair GetRepresentative(const RefDefPair& pair) const;
  bool CanPivotTipFaces(const RefDefPair& seed, int pivot, const VirtualVertex* virtualVertex) const;
  int GetRulePosition(const ConfigureRule& rule) const;  // -1 for none, as the host has relaxed it
  bool IsOfSelection(const ConfigureRule& rule) const;
  bool GivesWayToRadius(int pivot) const;  // that the edit drives
  bool DefineTippingRuleCluster(const ConfigureRule& rule);
  void RegisterRule(const ConfigureRule& rule, Criteria criteria);
  void OfferDualCondition(TippingCondition& condition, const TippingCondition& other, std::optional<double> weight);
  void OfferRule(const ConfigureRule& rule, int seed);
  void AddCriteriaOfWire(const RefDefPair& pivot, int seed, Criteria& criteria) const;
  bool LeadsAlongChangedDistance(int edge) const;
  void LinkVirtualVertices(const RefDefPair& seed, const Conditions& conditions);

  void AttemptToDeleteCreatedVirtualVertex(const TippingData& tipping);

  std::set<RefDefPair, RefDefPairLessThan> processed_;
  std::vector<std::pair<RefDefPair, ConfigureRule>> latentRules_;
  std::map<int, std::vector<TippingData>> records_;  // by tipping vertex
  std::set<const VirtualVertex*> pivots_;
};

}  // namespace VOVERAD019
