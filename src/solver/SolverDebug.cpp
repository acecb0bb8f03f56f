// The library's own lists.

#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"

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

}  // namespace VOVERAD019
