#pragma once

#include "modelling/operations/DragOperation.h"

namespace VOVERAD019 {

// Turns the selection about an axis, by an angle in radians.
class DragRotateOperation : public DragOperation {
 public:
  DragRotateOperation(Interaction* interaction, const Vec& axisPoint, const Vec& axisDirection);

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  void ResetConfigure() override;
  void SetupForSolve(Solver& solver) override;
  bool GetSolveParameters(bool& isDrag, DimSysTransformData& transform, bool& solveFlag, bool& useTransform) override;
  bool IsDrivenByBonds() const override { return dragBond_.bond != nullptr; }
  void SetNodesForBetweenStatusCheck(Solver& solver) override;

  QOR::ResultType SetNewValue(double angle) override;
  QOR::ResultType GetNewValue(double& angle) const override;
  QOR::ResultType GetDirection(Vec& direction) const override;
  QOR::ResultType GetPosition(Vec& position) const override;

  double TestGetCurrentValue() const { return angles_.GetCurrent(); }
  double TestGetNewValue() const { return angles_.GetNew(); }

 protected:
  bool AddDesiredMotion(DimSys& dimSys, GNode* dragSet, std::vector<Bond*>& bonds) override;
  void KeepBonds(const std::vector<Bond*>& bonds) override;

 private:
  const Vec axisPoint_;
  const Dir axisDirection_;
  GeometryBase* axis_ = nullptr;  // fixed, in the solver
  DragSteps<double> angles_{0};
  DragBond dragBond_;
};

}  // namespace VOVERAD019
