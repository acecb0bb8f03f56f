// The library's own lists, and what of the model tests and checks want to see.

#include <algorithm>

#include "solver/Solver.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/SolverRule.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/nodes/RuleNode.h"

namespace VOVERAD019 {

std::vector<GNode*> Solver::GetGNodesFromQSN() const { return dimSys_->ListGNodes(); }

std::vector<GNode*> Solver::GetPassiveGNodesFromQSN() const { return dimSys_->ListPassiveGNodes(); }

std::vector<Bond*> Solver::GetBondsFromQSN() const {
  std::vector<Bond*> bonds = dimSys_->ListDNodes();
  const std::vector<Bond*> unary = dimSys_->ListRNodes();
  bonds.insert(bonds.end(), unary.begin(), unary.end());
  return bonds;
}

std::vector<RuleNode*> Solver::GetRulesFromQSN() const { return dimSys_->ListRuleNodes(); }

std::vector<Bond*> Solver::DebugFindAddedQSNBondsBetweenGeoms(const GeometryBase* first, const GeometryBase* second,
                                                              DimSysDType type) const {
  std::vector<Bond*> bonds = dimSys_->ListDNodes();
  std::erase_if(bonds, [&](const Bond* bond) {
    DimSysDType found{};
    const GeometryBase *const a = bond->GetGeom(0), *const b = bond->GetGeom(1);
    return !bond->GetDType(found) || found != type || !((a == first && b == second) || (a == second && b == first));
  });
  return bonds;
}

std::map<int, Solver::KeptHeight> Solver::DebugGenerateHeightLockedCylindersData() const {
  return GetKeptHeights(RuleData::KeepCylinderHeight);
}

std::map<int, Solver::KeptHeight> Solver::DebugGenerateScaledCylindersData() const {
  return GetKeptHeights(RuleData::ScaleCylinder);
}

std::map<int, Solver::KeptHeight> Solver::DebugGenerateHeightLockedProfileEdges() const {
  std::map<int, KeptHeight> heights = GetKeptHeights(RuleData::KeepCurveHeight);
  for (const auto& [edge, curve] : heightLockedBcurves_) {
    const std::vector<int> ends = curve->GetEndVertices();
    if (ends.size() >= 2) heights[edge] = {.ends = {ends.front(), ends.back()}, .height = 0};
  }
  return heights;
}

// By the first entity of each rule. A soft rule of a curve keeps its height with the first bond of its node.
std::map<int, Solver::KeptHeight> Solver::GetKeptHeights(RuleData::InternalRuleType type) const {
  std::map<int, KeptHeight> heights;
  for (const auto& [data, rule] : solverRules_) {
    if (data.internalRuleType != type || data.refDefPairs.empty() || data.chordEndEntities.size() < 2) continue;
    KeptHeight& kept = heights[data.refDefPairs.front().first.entity];
    kept.ends = {data.chordEndEntities[0], data.chordEndEntities[1]};
    const Bond* bond = rule ? rule->GetHardRuleBond() : nullptr;
    if (rule && !bond && type == RuleData::KeepCurveHeight) {
      kept.ruleNode = rule->GetRuleNode();
      if (kept.ruleNode && !kept.ruleNode->GetBondArray().empty()) bond = kept.ruleNode->GetBondArray().front();
    }
    if (bond) bond->GetValue(kept.height.emplace(-1));
  }
  return heights;
}

}  // namespace VOVERAD019
