#pragma once

#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class Bond;
class GeometryBase;
class GNode;
class ReferenceBase;
class RuleNode;
class Solver;

// What checks and tests want to see of a solver.

std::vector<GNode*> GetGNodesFromQSN(const Solver& solver);
std::vector<GNode*> GetPassiveGNodesFromQSN(const Solver& solver);
std::vector<Bond*> GetBondsFromQSN(const Solver& solver);  // those that are measured first
std::vector<RuleNode*> GetRulesFromQSN(const Solver& solver);
// The bonds of a type between two geometries, whichever comes first.
std::vector<Bond*> DebugFindAddedQSNBondBetweenGeoms(const Solver& solver, const GeometryBase* first,
                                                     const GeometryBase* second, DimSysDType type);
std::vector<int> GetHeightLockedBcurveEntities(const Solver& solver);

// What keeps its height, or scales it, by its face or edge.
struct KeptHeight {
  std::pair<int, int> ends;  // entities
  std::optional<double> height;
  RuleNode* ruleNode = nullptr;  // that keeps it, unless it is kept for certain
};
std::map<int, KeptHeight> DebugGenerateHeightLockedCylindersData(const Solver& solver);
std::map<int, KeptHeight> DebugGenerateScaledCylindersData(const Solver& solver);
std::map<int, KeptHeight> DebugGenerateHeightLockedProfileEdges(const Solver& solver);

// The kind of geometry that a reference names, as the host's tests read it.
std::string GetReferenceLabel(const ReferenceBase* reference);
// Tells the host's tests what took part in the configure. [SolverTestAttributes.cpp]
void AddSolverTestAttributes(const Solver& solver);

}  // namespace VOVERAD019
