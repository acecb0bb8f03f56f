#include "modelling/operations/DragRotateOperation.h"

#include "adaptors/kernel/KernelRecords.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

DragRotateOperation::DragRotateOperation(Interaction* interaction, const Vec& axisPoint, const Vec& axisDirection)
    : DragOperation(interaction), axisPoint_(axisPoint), axisDirection_(axisDirection) {}

QOR::OperationType DragRotateOperation::GetType() const { return QOR::OperationTypeDragRotate; }

void DragRotateOperation::AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) {
  if (axis_) {
    axis_->ReplaceGeometryData(GeometryData::CreateLine(axisPoint_, axisDirection_));
  } else {
    GeometryDefinition line;
    line.position = axisPoint_;
    line.axis = axisDirection_;
    axis_ = solver.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Line, line, true);
    if (axis_) {
      axis_->SetGeometryPurpose(GeometryPurpose::Other);
      solver.GetDimSys().Fix(axis_);
    }
  }
  DragOperation::AddSolverData(solver, allSuitMultipleRigidGroups);
}

void DragRotateOperation::ResetConfigure() {
  Operation::ResetConfigure();
  axis_ = nullptr;
  angles_.Reset();
  dragBond_ = {};
}

bool DragRotateOperation::AddDesiredMotion(DimSys& dimSys, GNode* dragSet, std::vector<Bond*>& bonds) {
  return dimSys.AddDesiredRotation(dragSet, axisPoint_, axisDirection_, bonds);
}

void DragRotateOperation::KeepBonds(const std::vector<Bond*>& bonds) {
  if (!bonds.empty()) dragBond_ = DragBond(bonds.back());
}

void DragRotateOperation::SetupForSolve(Solver&) { dragBond_.Drive(angles_.GetNew()); }

bool DragRotateOperation::GetSolveParameters(bool&, DimSysTransformData& transform, bool&, bool& useTransform) {
  if (!rigidGroup_) return false;
  if (IsDrivenByBonds()) return true;
  const Rot turn(axisDirection_, angles_.GetNew());
  transform = MakeTransformData(Xform(turn, axisPoint_ - turn * axisPoint_).ToKernelTransform(),
                                DimSysDragTransformationAxialRotation);
  useTransform = true;
  return true;
}

void DragRotateOperation::SetNodesForBetweenStatusCheck(Solver& solver) { solver.SetBondDriving(dragBond_.bond); }

QOR::ResultType DragRotateOperation::SetNewValue(double angle) {
  angles_.Step(angle);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragRotateOperation::GetNewValue(double& angle) const {
  angle = angles_.GetNew();
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragRotateOperation::GetDirection(Vec& direction) const {
  direction = axisDirection_;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragRotateOperation::GetPosition(Vec& position) const {
  position = axisPoint_;
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019
