/*
 * Drags the selection by a matrix, either as a free rigid motion or as a turn about the axis of a
 * reference. StepDragByTransform stores the matrix counted from the start of the drag, and
 * GetSolveParameters hands the newest one to the solve. A turn also needs the geometry that
 * AddSolverData fetches for the reference, so that has to run first after each ResetConfigure.
 */
#include "modelling/operations/DragByTransformOperation.h"

#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

DragByTransformOperation::DragByTransformOperation(Interaction* interaction, TransformType type, Reference* reference)
    : DragOperation(interaction),
      type_(type),
      reference_(reference ? reference->GetTag() : 0),
      transforms_(Xform::Identity().ToKernelTransform()) {}

QOR::OperationType DragByTransformOperation::GetType() const { return QOR::OperationTypeDragByTransform; }

void DragByTransformOperation::AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) {
  // The reference is looked up by tag each time. If it is gone, referenceGeometry_ stays null and
  // a turn gets no solve parameters.
  if (auto* const reference = dynamic_cast<Reference*>(BaseOf(interaction_)->FindTaggedEntityFromTag(reference_))) {
    referenceGeometry_ = solver.GetOrMakeGeometry(reference);
    if (referenceGeometry_) referenceGeometry_->AddToQuaSen();
  }
  DragOperation::AddSolverData(solver, allSuitMultipleRigidGroups);
}

void DragByTransformOperation::ResetConfigure() {
  Operation::ResetConfigure();
  transforms_.Reset();
  referenceGeometry_ = nullptr;
}

// The bonds made here are not kept, as KeepBonds is not overridden: the motion reaches the solve
// as a transform.
bool DragByTransformOperation::AddDesiredMotion(DimSys& dimSys, GNode* dragSet, std::vector<Bond*>& bonds) {
  return dimSys.AddDesiredGeneralTransform(dragSet, bonds);
}

bool DragByTransformOperation::GetSolveParameters(bool&, DimSysTransformData& transform, bool&, bool& useTransform) {
  // MakeTransformData reads the drag set of the group, so the group has to be there.
  if (!rigidGroup_) return false;
  if (type_ == TransformType::General) {
    // Through a rigid transform, so that nothing else of the matrix gets through.
    transform = MakeTransformData(Xform(transforms_.GetNew()).ToKernelTransform(), DimSysDragTransformationGeneral);
  } else if (referenceGeometry_) {
    transform = MakeTransformData(transforms_.GetNew(), DimSysDragTransformationAxialRotation);
  } else {
    return false;
  }
  useTransform = true;
  return true;
}

QOR::StepFaceType DragByTransformOperation::GetStepFaceType() const {
  return type_ == TransformType::General ? QOR::StepFaceOff : DragOperation::GetStepFaceType();
}

QOR::ResultType DragByTransformOperation::StepDragByTransform(const KernelMatrix& transform) {
  // The matrix replaces the last one and is not multiplied onto it.
  transforms_.Step(transform);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragByTransformOperation::GetNewDragTransform(KernelMatrix& transform) const {
  transform = transforms_.GetNew();
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019
