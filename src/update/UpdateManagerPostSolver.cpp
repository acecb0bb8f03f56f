// From a solution to the changed model.

#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "update/bodies/BodyUpdate.h"
#include "update/bodies/ComplexFeatures.h"
#include "update/drawings/WireUpdate.h"
#include "update/intent/Refusals.h"
#include "update/patterns/PatternUpdate.h"
#include "update/sheetmetal/SheetMetalUpdate.h"
#include "update/solved/FollowingObjects.h"
#include "update/solved/SolvedMoves.h"
#include "update/solved/VirtualGeometryUpdate.h"
#include "update/tracking/SmallChangeDetector.h"

namespace VOVERAD019 {

// Runs one pass of ApplySolution. What the previous pass left in the access data, the transform
// cache and the pass itself is cleared first, so that nothing from it is applied a second time.
StepOutcome UpdateManager::PostSolverOperation(OperationsManager& operations, bool isStaged, bool isSnap) {
  times_.apply = -1;
  const Stopwatch stopwatch;
  UnitAccessData& access = interaction_->GetUnitAccessData();
  access.reblendEntities.clear();
  access.rechamferEntities.clear();
  access.profileBcurveChanges.clear();
  edit_->ClearBXTransformCache();
  // This drops the intent and the detector of small changes as well, so ApplyToModel has to make
  // the intent anew.
  edit_->update.pass = {};
  const StepOutcome outcome = ApplyToModel(operations, isStaged, isSnap);
  times_.apply = stopwatch.TimeElapsedSeconds();
  CallStatusHook();
  return outcome;
}

// The story of an update, subject by subject. Where the model has nothing of a subject, it is passed by. After a
// failure only those go on that clean up, or that show the host where things would be.
StepOutcome UpdateManager::ApplyToModel(OperationsManager& operations, bool isStaged, bool isSnap) {
  InfoCollector& collector = interaction_->GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::PostSolverOperation);
  // Without a solution there is nothing to apply, so this leaves before the model is touched.
  if (edit_->solver->GetSolvedStatus() != SolvedStatus::Solved) return WhyNotSolved(*edit_->solver);
  const bool onlyDriven = isStaged && edit_->solver->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2;
  SolvedMoves moves(*this, *edit_);
  SheetMetalUpdate sheetMetal(*this, *edit_);
  WireUpdate wires(*this, *edit_);
  BodyUpdate bodies(*this, *edit_);
  VirtualGeometryUpdate geometry(*this, *edit_);
  PatternUpdate patterns(*this, *edit_);
  ComplexFeatures features(*this, *edit_, marks_);
  FollowingObjects objects(*this, *edit_);
  SolvedChanges changes;
  // Made before the first subject runs, as TellOfChanged and TellOfMergedEnds reach it through the
  // edit while the model changes.
  edit_->update.pass.intent = std::make_unique<HeldIntent>(*interaction_, operations, edit_->knownIntent);
  // A snap adds to the solution data already cached. Any other step starts empty and overwrites
  // old data at once, so that a failure does not leave it for the host to read.
  if (isSnap) {
    changes.solution = interaction_->GetCachedSolutionChangeData();
    changes.solution.SetAccumulate(true);
  } else if (!interaction_->GetCachedSolutionChangeData().IsEmpty()) {
    interaction_->SetCachedSolutionChangeData(changes.solution);
  }

  // What the solver moved, and what goes along.
  StepOutcome result;
  {
    const StageTimer moving(collector, InfoCollectorType::GetTransforms);
    // Comes first, as the subjects after it add to the moves it has put into changes. From here on
    // each guarded step is passed by once result holds a refusal.
    result = moves.GetTransforms(onlyDriven, changes);
    if (!result) geometry.VirtualGeometryPropagateTransforms(changes);
    if (!result) result = sheetMetal.GetTransforms(changes);
    if (!result) moves.ProfileHeightLockedBcurveGetTransforms(changes);
    if (!result) patterns.GetTransforms(changes);
    // Edges can move only along with a face of theirs. When changes holds no move at all by now,
    // going on would leave the request silently undone.
    if (!result && changes.movesEdgesOfFaces && changes.IsEmpty()) {
      result = Refusal{"solver", "edges are to move, and none of their faces does"};
    }
  }

  // Not bound to result, and done while the bodies are still as they were.
  objects.CollectBodies(operations);

  // Bodies. Edges of wires that others depend on are faces for a while, so that one change of faces does for all.
  if (!result) {
    result = wires.PrepareProfilesForUpdate(operations, changes, isSnap);
    // The intent learns what is to move even when preparing the profiles has failed.
    edit_->update.pass.intent->AddMoved(changes);
    if (!result) objects.CollectControlPointCurves(changes);
    sheetMetal.CollectJoints(operations, changes);
    if (!result) result = wires.ApplyWirebodyEdgeTransforms(operations, changes);
    if (!result) result = wires.ApplyProfileEdgeChanges(changes);
    if (!result) result = bodies.ApplyFaceTransforms(operations, changes);
    if (!result) result = bodies.ApplyBodyTransforms(changes);
    // Takes the result instead of being guarded by it, because edges that were made into faces
    // must be turned back after a failure too.
    result = wires.RevertSweptProfiles(changes, result);
  }
  // Also handed the result, so it runs either way and decides for itself what a failure leaves to
  // do.
  result = geometry.Apply(changes, result);
  if (!result && !interaction_->DeleteOrphanUnderOnlyFeatures()) {
    result = Refusal{"kernel", "features that rest on nothing any more do not go"};
  }

  const QOR::PreviewMode preview = interaction_->GetPreviewMode();
  const bool showsFailure = preview == QOR::PreviewModeFailureOnly;
  // Written in three cases: the preview is always on, it is for failures and there is one, or the
  // host wants solution data. With a failure-only preview and a good result, the cache is left
  // alone unless that data is on.
  if (preview == QOR::PreviewModeAlways || (showsFailure && result) ||
      interaction_->GetSolutionDataMode() == QOR::SolutionDataModeOn) {
    interaction_->SetCachedSolutionChangeData(changes.solution);
  }

  // Objects that follow the model.
  if (!result || showsFailure) objects.MoveInstances(onlyDriven);
  // In a permanent preview the model is not kept, so neither this check nor the one of corner ends
  // may refuse it.
  if (!result && preview != QOR::PreviewModeAlways && !operations.AreDrivenEndsKept()) {
    result = Refusal{"relation", "what the driven value lies between has gone"};
  }
  if (!result && preview != QOR::PreviewModeAlways) result = sheetMetal.CheckCornerEnds(changes);
  if (!result) result = sheetMetal.UpdateConnectors(operations, changes);
  if (!result) interaction_->BringGeometryToItsMembers();
  if (!result) objects.UpdateCoordinateSystemAttributes();
  if (!result) edit_->solver->ReadBackRelationsAfterSolve();
  if (!result) result = patterns.UpdatePatternsFromSolver(changes);
  if (!result) objects.TellOfFeatures();
  if (!result) result = sheetMetal.CheckWrapCuts();
  if (!result) objects.DeleteControlPointsOfChangedCurves(changes);
  if (!result) result = features.RecreateFeatures();
  // Runs after a failure as well and hands back the result that counts from here, which is why the
  // last step asks for it once more.
  result = objects.RegenerateSections(changes, operations, result);
  if (!result) interaction_->RunAfterSolverOperation();
  return result;
}

// Runs this single step of ApplyToModel on its own. It needs a running edit.
void UpdateManager::TestUpdateCoordinateSystemAttributes() {
  FollowingObjects(*this, *edit_).UpdateCoordinateSystemAttributes();
}

}  // namespace VOVERAD019
