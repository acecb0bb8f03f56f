/*
 * Reads the state of a solver for checks and tests without changing it. One group of functions
 * passes on the node lists of the dimensional system or filters them; the other gathers kept or
 * scaled heights from the solver's rules and its height-locked curves. The three height functions
 * share one helper, which takes the rule type to look for, and the one for profile edges then adds
 * the locked curves to its result.
 */
#include "solver/SolverDebug.h"

#include <algorithm>

#include "solver/Solver.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/nodes/RuleNode.h"
#include "solver/rules/SolverRule.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {
namespace {

// By the first entity of each rule. A soft rule of a curve keeps its height with the first bond of its node.
std::map<int, KeptHeight> GetKeptHeights(const Solver& solver, RuleData::InternalRuleType type) {
  std::map<int, KeptHeight> heights;
  for (const auto& [data, rule] : solver.Rules().GetSolverRules()) {
    // Rules of another type, without an entity to file them under, or without two chord ends are
    // left out.
    if (data.internalRuleType != type || data.refDefPairs.empty() || data.chordEndEntities.size() < 2) continue;
    // Rules with the same first entity share one entry, and the ends of the later rule replace
    // those of the earlier.
    KeptHeight& kept = heights[data.refDefPairs.front().first.entity];
    kept.ends = {data.chordEndEntities[0], data.chordEndEntities[1]};
    // A hard rule has its bond at hand. Only a curve's rule without one falls back on the rule
    // node, which is then recorded in the entry too.
    const Bond* bond = rule ? rule->GetHardRuleBond() : nullptr;
    if (rule && !bond && type == RuleData::KeepCurveHeight) {
      kept.ruleNode = rule->GetRuleNode();
      if (kept.ruleNode && !kept.ruleNode->GetBondArray().empty()) bond = kept.ruleNode->GetBondArray().front();
    }
    // The height starts at -1 and the bond writes its value over it. Without a bond the height
    // stays empty, which differs from a height of 0.
    if (bond) bond->GetValue(kept.height.emplace(-1));
  }
  return heights;
}

}  // namespace

std::vector<GNode*> GetGNodesFromQSN(const Solver& solver) { return solver.GetDimSys().ListGNodes(); }

std::vector<GNode*> GetPassiveGNodesFromQSN(const Solver& solver) { return solver.GetDimSys().ListPassiveGNodes(); }

std::vector<Bond*> GetBondsFromQSN(const Solver& solver) {
  std::vector<Bond*> bonds = solver.GetDimSys().ListDNodes();
  std::ranges::copy(solver.GetDimSys().ListRNodes(), std::back_inserter(bonds));
  return bonds;
}

std::vector<RuleNode*> GetRulesFromQSN(const Solver& solver) { return solver.GetDimSys().ListRuleNodes(); }

std::vector<Bond*> DebugFindAddedQSNBondBetweenGeoms(const Solver& solver, const GeometryBase* first,
                                                     const GeometryBase* second, DimSysDType type) {
  // Only the measured bonds are searched, not those from ListRNodes.
  std::vector<Bond*> bonds = solver.GetDimSys().ListDNodes();
  std::erase_if(bonds, [&](const Bond* bond) {
    DimSysDType own{};
    const std::pair<const GeometryBase*, const GeometryBase*> ends(bond->GetGeom(0), bond->GetGeom(1));
    // A bond that has no such type to give is dropped, as is one of another type. Comparing with
    // both orders of the pair makes the order of the arguments irrelevant.
    return !bond->GetDType(own) || own != type ||
           (ends != std::pair(first, second) && ends != std::pair(second, first));
  });
  return bonds;
}

std::vector<int> GetHeightLockedBcurveEntities(const Solver& solver) {
  std::vector<int> edges;
  for (const auto& [edge, curve] : solver.TestGetSolverHeightLockedBcurveMap()) edges.push_back(edge);
  return edges;
}

std::map<int, KeptHeight> DebugGenerateHeightLockedCylindersData(const Solver& solver) {
  return GetKeptHeights(solver, RuleData::KeepCylinderHeight);
}

std::map<int, KeptHeight> DebugGenerateScaledCylindersData(const Solver& solver) {
  return GetKeptHeights(solver, RuleData::ScaleCylinder);
}

std::map<int, KeptHeight> DebugGenerateHeightLockedProfileEdges(const Solver& solver) {
  std::map<int, KeptHeight> heights = GetKeptHeights(solver, RuleData::KeepCurveHeight);
  for (const auto& [edge, curve] : solver.TestGetSolverHeightLockedBcurveMap()) {
    const std::vector<int> ends = curve->GetEndVertices();
    // A locked curve replaces an entry that a rule made for the same edge. Its height is 0 and it
    // names no rule node. A curve with fewer than two end vertices adds nothing.
    if (ends.size() >= 2) heights[edge] = {.ends = {ends.front(), ends.back()}, .height = 0};
  }
  return heights;
}

}  // namespace VOVERAD019
