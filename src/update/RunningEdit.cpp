/*
 * Carries out the clean-up, the recording and the return to the start for the state that one edit
 * owns. CleanOperationData can run before a profile was met, as it checks for the sweep manager,
 * while RollToSolveUndoMark needs the solver to exist.
 */
#include "update/RunningEdit.h"

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/StageTimer.h"
#include "interaction/InteractionBase.h"
#include "solver/Solver.h"
#include "update/drawings/ProfileSweepManager.h"

namespace VOVERAD019 {

RunningEdit::RunningEdit(Interaction& interaction) : interaction(interaction), notchBlendLabels(interaction) {}

// Defined here because the header only declares Solver and ProfileSweepManager, and unique_ptr
// needs the whole types to delete them.
RunningEdit::~RunningEdit() = default;

void RunningEdit::CleanOperationData() {
  for (auto& [feature, record] : rigidFeatures) EndToolBody(interaction, record);
  ClearBXTransformCache();
  if (profileSweep) profileSweep->RevertSweptProfiles();
  notchBlendLabels.Clear();
}

void RunningEdit::ClearBXTransformCache() {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  for (const auto& [matrix, transform] : kernelTransforms) {
    // Transforms that have already gone from the kernel are passed over.
    if (kernel.EntityIsValid(transform)) kernel.EntityDelete(transform);
  }
  kernelTransforms.clear();
}

void RunningEdit::RecordBeforeChange(const std::set<int>& entities) {
  if (!BaseOf(interaction).GetSmallChangeReportingFlag()) return;
  if (!update.pass.smallChanges) update.pass.smallChanges = std::make_unique<SmallChangeDetector>(interaction);
  const StageTimer timer(BaseOf(interaction).GetInfoCollector(), InfoCollectorType::RecordSmallChanges);
  update.pass.smallChanges->RecordEntityData(entities);
}

bool RunningEdit::RollToSolveUndoMark(EditMarks& marks, bool isNewStep) {
  const bool hasReturned = marks.ReturnToSteps(isNewStep);
  // The solver goes back even when the marks report failure, and the result speaks of the marks
  // alone.
  solver->RollToInitialDimSysNodes();
  return hasReturned;
}

}  // namespace VOVERAD019
