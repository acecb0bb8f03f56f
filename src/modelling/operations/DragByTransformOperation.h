#pragma once

#include "modelling/operations/DragOperation.h"

namespace VOVERAD019 {

class Reference;

// Moves the selection by a whole transform.
class DragByTransformOperation : public DragOperation {
 public:
  enum class TransformType : int {
    General,
    AboutAxis,
    AboutReference
  };  // the last two turn about the reference's axis

  DragByTransformOperation(Interaction* interaction, TransformType type, Reference* reference);  // which may be null

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  void ResetConfigure() override;
  bool GetSolveParameters(bool& isDrag, DimSysTransformData& transform, bool& solveFlag, bool& useTransform) override;
  QOR::StepFaceType GetStepFaceType() const override;

  QOR::ResultType StepDragByTransform(const KernelMatrix& transform) override;
  QOR::ResultType GetNewDragTransform(KernelMatrix& transform) const override;

  Xform TestGetCurrentDragTransform() const { return Xform(transforms_.GetCurrent()); }
  Xform TestGetNewDragTransform() const { return Xform(transforms_.GetNew()); }

 protected:
  bool AddDesiredMotion(DimSys& dimSys, GNode* dragSet, std::vector<Bond*>& bonds) override;

 private:
  const TransformType type_;
  const int reference_;  // by its tag: it may go before the drag does
  GeometryBase* referenceGeometry_ = nullptr;
  DragSteps<KernelMatrix> transforms_;
};

}  // namespace VOVERAD019
