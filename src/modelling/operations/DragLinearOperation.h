/*
 * Declares the drag along a line, whose state is the line itself, the steps on it and the bond
 * that may carry them.
 */
#pragma once

#include "modelling/operations/DragOperation.h"

namespace VOVERAD019 {

// Moves the selection along a line. Positions beside the line count by their projections.
class DragLinearOperation : public DragOperation {
 public:
  DragLinearOperation(Interaction* interaction, const Vec& origin, const Vec& direction, const Vec& position);

  QOR::OperationType GetType() const override;
  void ResetConfigure() override;
  void SetupForSolve(Solver& solver) override;
  bool GetSolveParameters(bool& isDrag, DimSysTransformData& transform, bool& solveFlag, bool& useTransform) override;
  // Tells which of the two ways carries the motion. It turns true once KeepBonds has received a
  // bond and false again on ResetConfigure.
  bool IsDrivenByBonds() const override { return dragBond_.bond != nullptr; }
  void SetNodesForBetweenStatusCheck(Solver& solver) override;

  QOR::ResultType StepDragLinear(const Vec& position) override;
  QOR::ResultType GetNewDragPosition(Vec& position) const override;
  QOR::ResultType GetDirection(Vec& direction) const override;
  QOR::ResultType GetStartPosition(Vec& position) const override;

  const Vec& TestGetCurrentPos() const { return positions_.GetCurrent(); }
  const Vec& TestGetNewDragPos() const { return positions_.GetNew(); }
  const Vec& TestGetOperationStartPos() const { return positions_.GetStart(); }

 protected:
  bool AddDesiredMotion(DimSys& dimSys, GNode* dragSet, std::vector<Bond*>& bonds) override;
  void KeepBonds(const std::vector<Bond*>& bonds) override;

 private:
  // The line has to be declared before positions_: members are initialised in this order, and the
  // constructor projects the start position with both origin_ and direction_.
  const Vec origin_;
  const Dir direction_;
  DragSteps<Vec> positions_;
  // Empty when the solve gets the move as a transform.
  DragBond dragBond_;
};

}  // namespace VOVERAD019
