/*
 * Drags the selection along a line, with each mouse position first projected onto it. After
 * AddLateSolverData has offered the bonds to KeepBonds, SetupForSolve drives the kept bond by the
 * distance from the start. Without a bond, GetSolveParameters passes the same move as a
 * translation instead.
 */
#include "modelling/operations/DragLinearOperation.h"

#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {

DragLinearOperation::DragLinearOperation(Interaction* interaction, const Vec& origin, const Vec& direction,
                                         const Vec& position)
    : DragOperation(interaction),
      origin_(origin),
      direction_(direction),
      positions_(ProjectPointOnLine(position, origin_, direction_)) {}

QOR::OperationType DragLinearOperation::GetType() const { return QOR::OperationTypeDragLinear; }

void DragLinearOperation::ResetConfigure() {
  Operation::ResetConfigure();
  positions_.Reset();
  dragBond_ = {};
}

bool DragLinearOperation::AddDesiredMotion(DimSys& dimSys, GNode* dragSet, std::vector<Bond*>& bonds) {
  return dimSys.AddDesiredTranslation(dragSet, direction_, bonds);
}

void DragLinearOperation::KeepBonds(const std::vector<Bond*>& bonds) {
  // The last bond carries the drag. Its value is read now, before a step has changed it.
  if (!bonds.empty()) dragBond_ = DragBond(bonds.back());
}

void DragLinearOperation::SetupForSolve(Solver&) {
  // The amount is signed and counts from the start, so steps do not add up. With an initial value
  // of 12, moves to 5 and then to 3 along the direction set 17 and then 15.
  dragBond_.Drive(DotProduct(positions_.GetNew() - positions_.GetStart(), direction_));
}

bool DragLinearOperation::GetSolveParameters(bool&, DimSysTransformData& transform, bool&, bool& useTransform) {
  if (!rigidGroup_) return false;
  // The bond already holds the move, so the transform is left alone and useTransform is not set.
  // Setting both would apply the move twice.
  if (IsDrivenByBonds()) return true;
  transform = MakeTranslationData(positions_);
  useTransform = true;
  return true;
}

void DragLinearOperation::SetNodesForBetweenStatusCheck(Solver& solver) { solver.SetBondDriving(dragBond_.bond); }

QOR::ResultType DragLinearOperation::StepDragLinear(const Vec& position) {
  positions_.Step(ProjectPointOnLine(position, origin_, direction_));
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragLinearOperation::GetNewDragPosition(Vec& position) const {
  position = positions_.GetNew();
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragLinearOperation::GetDirection(Vec& direction) const {
  direction = direction_;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragLinearOperation::GetStartPosition(Vec& position) const {
  position = positions_.GetStart();
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019
