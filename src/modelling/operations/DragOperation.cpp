#include "modelling/operations/DragOperation.h"

#include "common/Stopwatch.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/nodes/Set.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

DragBond::DragBond(Bond* driving) : bond(driving) { bond->GetValue(initialValue); }

void DragBond::Drive(double amount) const {
  if (bond) bond->SetValue(initialValue + amount);
}

DragOperation::DragOperation(Interaction* interaction) : Operation(interaction) { isAdaptiveLiftAllowed_ = true; }

void DragOperation::AddSolverData(Solver& solver, bool) { MakeRigidGroupFromSelection(solver, false); }

bool DragOperation::AddLateSolverData(Solver& solver) {
  const bool usesBonds = BaseOf(interaction_)->GetExactDragging() || BaseOf(interaction_)->GetProfileSolverType() == 0;
  if (!usesBonds || !rigidGroup_) return true;

  const Stopwatch stopwatch;
  std::vector<Bond*> bonds;
  const bool isAccepted = AddDesiredMotion(solver.GetDimSys(), rigidGroup_->GetDragSet(), bonds);
  UpdateManager::IncrementQ3Time(stopwatch.TimeElapsedSeconds());
  if (!isAccepted) return false;
  solver.SetDrivingDimensions(bonds);
  KeepBonds(bonds);
  return true;
}

void DragOperation::KeepBonds(const std::vector<Bond*>&) {}

void DragOperation::GetSeedData(RefDefPairs& seeds) {
  SelectionManager& selection = BaseOf(interaction_)->GetSelectionManager();
  for (const Reference* const reference : selection.GetFilteredSelectedReferences()) {
    seeds.push_back({reference->GetEntityTag(), reference->GetInstance()});
  }
  const RefDefPairs& additional = selection.GetAdditionalRDPsToBeIncludedInSelection();
  seeds.insert(seeds.end(), additional.begin(), additional.end());
  GetAdaptiveLiftSeedData(seeds);
}

QOR::StepFaceType DragOperation::GetStepFaceType() const {
  return BaseOf(interaction_)->GetExactDragging() ? BaseOf(interaction_)->GetStepFaceTypeDragging() : QOR::StepFaceOff;
}

DimSysTransformData DragOperation::MakeTransformData(const KernelMatrix& change, DimSysDragTransformation kind) const {
  return {rigidGroup_->GetDragSet(), change, kind,
          BaseOf(interaction_)->GetExactDragging() ? DimSysDragOptionSpecific : DimSysDragOptionPossible};
}

DimSysTransformData DragOperation::MakeTranslationData(const Vec& translation) const {
  return MakeTransformData(Xform(Rot(), translation).ToKernelTransform(), DimSysDragTransformationTranslation);
}

}  // namespace VOVERAD019
