#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "relations/records/RuleData.h"
#include "relations/records/TippingPointData.h"
#include "solver/dimsys/DimSysEnums.h"
#include "solver/dimsys/Node.h"
#include "solver/rules/HardOrthoLockingConstruction.h"
#include "solver/rules/SolverRule.h"

namespace VOVERAD019 {

class ConfigureRule;
class ConfigureRuleArray;
class RuleNode;
class Set;
class Solver;

// Rules in the solver, which shape the solution as far as they can hold together, and the points about which faces tip.
class SolverRules {
 public:
  explicit SolverRules(Solver& solver);
  ~SolverRules();

  // Null for a hard rule, and for one that is not wanted or cannot be built.
  RuleNode* AddOrUpdateRule(const RuleData& rule, double priority, RuleUpdateBehaviour behaviour);
  // One rule at a time. It may take the place of another, which is then known by both.
  RuleNode* AddOrUpdateConfigureRuleC2(const ConfigureRule& rule, RuleUpdateBehaviour behaviour,
                                       const ConfigureRule* replaced);
  // By the order of the array. False when the rules cannot all hold; the late ones take part again.
  bool AddArrayOfRulesAndAttemptAutoDefineC1(const ConfigureRuleArray& rules);
  bool AddLateRulesAndAttemptC1AutoDefine(const ConfigureRuleArray& rules);
  void RemoveRule(const RuleData& rule);
  // Before it is added: it is no mere wish, and others go as far as they have to for it.
  void Demand(const RuleData& rule) { demanded_.insert(rule); }

  using Rules = std::map<RuleData, std::shared_ptr<SolverRule>, RuleDataLessThan>;  // one may stand under several
  const Rules& GetSolverRules() const { return rules_; }
  SolverRule* FindSolverRule(const RuleData& rule) const;
  RuleNode* FindRuleNode(const RuleData& rule) const;  // null for a hard rule too
  int GetConfigureRuleStatus(const ConfigureRule& rule) const;
  void SetConfigureRuleStatus(const ConfigureRule& rule, int status);
  DimSysRuleStatus GetRuleImposedStatus(const RuleData& rule) const;
  bool HasConfiguredHardRuleBond(const RuleData& rule) const;

  int CountRebuiltRules() const { return rebuiltRuleCount_; }  // whose status starts anew

  // Rules about a set are built again when it becomes part of another.
  void AddSetRuleData(Set* set, const RuleData& rule);
  void ReapplyDeferredSetRules(Set* set);

  HardOrthoLockingConstruction& GetHardOrthoLockingConstruction() { return hardOrthoLocking_; }

  // Tipping points. [SolverRulesTipping.cpp]
  void AddTippingPoint(TippingPointData& point);  // which gets what was made for it
  const std::vector<TippingPointData>& GetTippingPointDataForVertex(int vertex) const;
  static bool IsTippingPointAbleToMove(const TippingPointData& point);
  bool HasTippingPointData(const std::vector<int>& vertices) const;  // of just these together
  bool IsVertexUnableToMoveDueToTippingPointData(int vertex) const;  // every pivot that it has is held
  // False, and nothing removed, unless all stand for one pivot.
  bool RemoveTippingPoints(const std::vector<TippingPointData>& points);

 private:
  friend class SolverTester;

  RuleNode* AddC1ConfigureRule(const ConfigureRule& rule, double priority);
  bool AddRulesAndAttemptAutoDefine(const ConfigureRuleArray& rules, bool rebuildKnown);

  Solver& solver_;
  Rules rules_;
  std::set<RuleData, RuleDataLessThan> demanded_;
  int rebuiltRuleCount_ = 0;
  std::map<Set*, std::vector<RuleData>, NodePtrLessThan> rulesBySet_;
  std::map<std::set<int>, std::vector<TippingPointData>> tippingPointData_;  // by vertices
  std::set<int> fixedByTippingPoints_;                                       // who is or was in one of them
  HardOrthoLockingConstruction hardOrthoLocking_;
};

}  // namespace VOVERAD019
