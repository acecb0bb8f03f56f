/*
 * Holds what the drags share: making the rigid group, asking the constraint library for bonds, and
 * building the transform for drags without them. AddSolverData makes the group first, then
 * AddLateSolverData lets the derived class add its motion and offers it the bonds through
 * KeepBonds. The transform helpers read the group as well, so callers check rigidGroup_ before
 * using them.
 */
#include "modelling/operations/DragOperation.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "common/Stopwatch.h"
#include "geometry/AlignedBox.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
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

// The bond must not be null here, as its value is read at once.
DragBond::DragBond(Bond* driving) : bond(driving) { bond->GetValue(initialValue); }

void DragBond::Drive(double amount) const {
  // Adds to the initial value and not to the present one, so a repeated call with the same amount
  // changes nothing.
  if (bond) bond->SetValue(initialValue + amount);
}

DragOperation::DragOperation(Interaction* interaction) : Operation(interaction) { isAdaptiveLiftAllowed_ = true; }

void DragOperation::AddSolverData(Solver& solver, bool) { MakeRigidGroupFromSelection(solver, false); }

bool DragOperation::AddLateSolverData(Solver& solver) {
  const bool usesBonds = BaseOf(interaction_)->GetExactDragging() || BaseOf(interaction_)->GetProfileSolverType() == 0;
  // Without bonds or a group there is nothing to add, which is no failure: only a refused motion
  // returns false.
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

// Drops the bonds. A drag that drives them itself overrides this.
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

// A lever can only turn: then what the mouse has touched follows it. A start elsewhere tells no more than the way.
DimSysTransformData DragOperation::MakeTranslationData(const DragSteps<Vec>& positions) const {
  const Xform way(Rot(), positions.GetNew() - positions.GetStart());
  DimSysTransformData drag = MakeTransformData(way.ToKernelTransform(), DimSysDragTransformationTranslation);
  // The start is held only when the library may look for a possible motion. Exact dragging asks
  // for the specific one and needs no such hint.
  if (drag.option == DimSysDragOptionPossible && TouchesPlacedPart(positions.GetStart())) {
    drag.held = positions.GetStart();
  }
  return drag;
}

// Pictures show round faces by flat pieces: the mouse touches these, a little beside the face.
bool DragOperation::TouchesPlacedPart(const Vec& position) const {
  constexpr double kBeside = 0.01;  // of its size
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  return std::ranges::any_of(rigidGroup_->GetMembers(), [&](const RefDefBehaviourPair& member) {
    const auto& [entity, instance] = member.pair;
    AlignedBox box;
    // Only placed members with positioning behaviour count, and the box is needed for the limit
    // below.
    if (!instance || member.behaviour != QOR::ReferenceBehaviourPositioning || !kernel.TopolGetBox(entity, box)) {
      return false;
    }
    // The limit grows with the diagonal of the box: a part of 30 by 40 by 0 has a diagonal of 50
    // and a limit of 0.5.
    const double limit = kBeside * (box.high - box.low).Length();
    // The entity lies in the coordinates of its instance, so the position is brought there first.
    return kernel.TopolIsWithinDistanceOfVector(entity, instance->GetXform().Inverse() * position, limit);
  });
}

}  // namespace VOVERAD019
