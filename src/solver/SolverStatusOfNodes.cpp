// How the statuses of an object's nodes become the object's own.

#include <algorithm>

#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/GNode.h"

namespace VOVERAD019 {
namespace {

// The sizes to which angles are held.
constexpr double kSize = LinearTolerance / AngularTolerance;

}  // namespace

// At a distance of kSize an angle that is off by AngularTolerance shifts a point by about
// LinearTolerance, so lengths and angles are judged alike. An answer other than Satisfied counts
// as not satisfied.
bool Solver::IsNodeSatisfied(const Node* node) const {
  return GetDimSys().IsSatisfied(node, LinearTolerance, kSize) == DimSysSatisfiedStatusSatisfied;
}

// Picks the bonds and nodes whose statuses count for the object. The chosen lists are added to,
// not cleared, so a caller can gather from several sources. False means that there was nothing to
// pick from.
bool Solver::ExtractNodesForSolveStatus(const std::vector<Bond*>& bonds, const std::vector<GNode*>& nodes,
                                        std::vector<Bond*>& chosenBonds, std::vector<GNode*>& chosenNodes,
                                        QOR::SolveStatus& status, bool checkSatisfied) {
  if (bonds.empty() && nodes.empty()) return false;
  // With the other algorithms all bonds and nodes count, and the status is left as it came.
  if (GetConfigureAlgorithm() != QOR::ConfigureAlgorithm2) {
    chosenBonds.insert(chosenBonds.end(), bonds.begin(), bonds.end());
    chosenNodes.insert(chosenNodes.end(), nodes.begin(), nodes.end());
    return true;
  }

  for (Bond* const bond : bonds) {
    if (bond->IsConfigured()) {
      chosenBonds.push_back(bond);
      continue;
    }
    // A bond whose ends cannot move is no failure, unless it does not hold.
    const DimSysDNodeStatus found = bond->GetDStatus();
    const bool isInOneSet = found == DimSysDNodeStatusWithinSet;
    const bool isBetweenFixed = found == DimSysDNodeStatusBetweenFixed;
    // An R node whose ends cannot move sets Solved over whatever status came in. A D node may
    // speak only while the status is still Unset.
    if (bond->GetDimSysNodeType() == DimSysNodeTypeRNode) {
      if (isInOneSet || isBetweenFixed) status = QOR::SolveStatusSolved;
    } else if (bond->GetDimSysNodeType() == DimSysNodeTypeDNode && status == QOR::SolveStatusUnset) {
      if (isInOneSet || (isBetweenFixed && (!checkSatisfied || !IsNodeSatisfied(bond))))
        status = QOR::SolveStatusSolved;
    }
  }
  std::ranges::copy_if(nodes, std::back_inserter(chosenNodes), [](GNode* node) { return node->IsConfigured(); });
  return true;
}

bool Solver::ExtractSolveStatusFromInputStatus(const std::vector<Bond*>& bonds, const std::vector<GNode*>& nodes,
                                               QOR::SolveStatus& status, bool checkSatisfied) {
  if (bonds.empty() && nodes.empty()) {
    // Without bonds and nodes a status that was found before stands as the answer. Unset becomes
    // NotSolved, with false.
    if (status != QOR::SolveStatusUnset) return true;
    status = QOR::SolveStatusNotSolved;
    return false;
  }
  const auto updateFromBond = [&](const Bond* bond) {
    // The bond works on a copy, so the status so far is untouched when it gives no answer.
    QOR::SolveStatus updated = status;
    if (!bond->UpdateInputStatus(updated)) return false;
    const bool isDoubtful = checkSatisfied && bond->GetDimSysNodeType() == DimSysNodeTypeDNode &&
                            updated == QOR::SolveStatusSolved && bond->GetDStatus() == DimSysDNodeStatusBetweenFixed;
    if (!isDoubtful || !IsNodeSatisfied(bond)) status = updated;
    return true;
  };
  // Each bond and then each node updates the status that the ones before it left. The first that
  // gives no answer ends the walk, and the nodes are not asked if a bond fails.
  if (std::ranges::all_of(bonds, updateFromBond) &&
      std::ranges::all_of(nodes, [&](const GNode* node) { return node->UpdateInputStatus(status); })) {
    return true;
  }
  // What was gathered up to the failure is dropped.
  status = QOR::SolveStatusNotSolved;
  return false;
}

}  // namespace VOVERAD019
