// One update: back to the start of the edit, a solve, and the model after it.

#include <algorithm>
#include <optional>

#include "adaptors/kernel/AnswerScope.h"
#include "diagnostics/InfoCollector.h"
#include "features/CurrentModelDataCache.h"
#include "features/FeatureCycles.h"
#include "geometry/Tolerances.h"
#include "host/Operations.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/Interaction.h"
#include "modelling/RigidFeatureRecord.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"
#include "update/bodies/ComplexFeatures.h"
#include "update/intent/HeldIntent.h"
#include "update/intent/Refusals.h"
#include "update/tracking/RollbackAction.h"
#include "update/tracking/SmallChangeDetector.h"
#include "update/tracking/TrackingData.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

constexpr int kMaximumPasses = 20;

const Refusal kNoWayBack{"kernel", "the model does not go back to a mark of the edit"};
const Refusal kNoAnswer{"kernel", "a question behind the edit was not answered"};

}  // namespace

// Configures, then solves and changes the model. An edit that was running before the call outlives
// a failure here, and only one that this call has begun is cleared.
QOR::UpdateStatus UpdateManager::Update(OperationsManager* operations, QOR::ResultType& result) {
  const bool wasStarted = IsStarted();
  bool isConfigured = false;
  try {
    isConfigured = PrepareAndConfigure(operations, false, result);
  } catch (...) {
    // The exception still goes to the caller, but must not leave behind a half-made edit that the
    // caller never began.
    if (!wasStarted) Clear();
    throw;
  }
  QOR::UpdateStatus status = QOR::UpdateStatusNotSolved;
  if (isConfigured) {
    status = DoSolverOperationAndUpdateModel(operations, false, nullptr, result);
  } else if (!wasStarted) {
    Clear();  // the next step configures anew
  }
  if (hooks_.postUpdate) hooks_.postUpdate(this);
  return status;
}

// Nobody can end it later, so a way back that the kernel refuses is tried again.
QOR::UpdateStatus UpdateManager::UpdateOnce(OperationsManager& operations, QOR::ResultType& result) {
  const QOR::UpdateStatus status = Update(&operations, result);
  // End gives a non-zero result when it fails, so the second call happens only after a failed
  // first one. When both fail, the edit is dropped and result says so, while status still tells
  // how the update itself went.
  if (End() && End()) {
    result = QOR::ResultTypeFailed;
    Clear();
  }
  return status;
}

QOR::UpdateStatus UpdateManager::Snapdate(OperationsManager* operations, const std::vector<Object*>& snappingObjects,
                                          std::vector<QOR::SnappingConditionStatus>& snappingStatuses,
                                          QOR::ResultType& result) {
  // Lives on the stack for this one call. The solver writes the statuses through it, and the step
  // later marks those that were taken back.
  const Snap snap{snappingObjects, snappingStatuses};
  return DoSolverOperationAndUpdateModel(operations, true, &snap, result);
}

// Solves, applies the solution, checks the intent, and then either keeps the step or takes it
// back. A StepOutcome that tests true is a refusal or a failure, so the good path runs through the
// tests for !outcome. Its code is tested apart where only a real failure counts.
QOR::UpdateStatus UpdateManager::DoSolverOperationAndUpdateModel(OperationsManager* operations, bool isStaged,
                                                                 const Snap* snap, QOR::ResultType& result) {
  const AnswerScope answers;
  interaction_->ClearUpdateMethodFaces();
  // The last update's outcome is set aside, since a refused snap has to put it back in
  // TakeBackSnap.
  UpdateOutcome before = std::exchange(edit_->update, {});
  // Asked before the step, so that TakeBackStep can tell features removed earlier in the edit from
  // those that a repair removes now.
  const bool hadRemovedFeatures = !edit_->recreateFeatures.empty();
  const bool mustRecreate =
      std::ranges::any_of(edit_->rigidFeatures, [](const auto& entry) { return entry.second.forceRecreate; });
  // Recreating takes both callbacks, one to remove and one to make again. It is checked before the
  // solve, while the step has not yet touched the model.
  if (mustRecreate && !(interaction_->GetRigidFeatureProcedureRemoveCallback() &&
                        interaction_->GetRigidFeatureProcedureRecreateCallback())) {
    result = QOR::ResultTypeRigidCallbacksMissing;
    state_ = State::NeedsUpdate;
    return QOR::UpdateStatusFailed;
  }

  QOR::UpdateStatus status = QOR::UpdateStatusFailed;  // unless the step gets farther
  std::unique_ptr<HeldIntent> brokenIntent;
  StepOutcome outcome;
  try {
    outcome = snap ? SolveSnap(*snap) : SolveStep(*operations);
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionUpdateSolved)) outcome = QOR::ResultTypeAborted;
    state_ = outcome ? State::NeedsUpdate : State::Solved;
    // The order of the branches counts. A missing solution is told first. For a solved snap the
    // condition then rolls the model back itself, so that ApplySolution starts from the edit's
    // beginning.
    if (!outcome && edit_->solver->GetSolvedStatus() != SolvedStatus::Solved) {
      status = QOR::UpdateStatusNotSolved;
      outcome = WhyNotSolved(*edit_->solver);
    } else if (!outcome && snap && !RollBackForSnap()) {
      outcome = {kNoWayBack, QOR::ResultTypeFailed};
    } else if (!outcome) {
      outcome = ApplySolution(*operations, isStaged, snap != nullptr);
      // The solver had an answer, so a refusal from here on is no longer a failed solve. Only an
      // abort keeps the status at failed.
      if (outcome.code != QOR::ResultTypeAborted) status = QOR::UpdateStatusSolvedWithoutChange;
      if (!outcome && interaction_->GetPreviewMode() != QOR::PreviewModeAlways) {
        outcome = edit_->update.pass.intent->Check(*operations, *edit_->solver);
        // Moved out of the edit because taking back a snap replaces edit_->update, and this object
        // is still asked further down.
        if (outcome) brokenIntent = std::move(edit_->update.pass.intent);
      }
    }
    // Comes before KeepStep, since a step must not be kept on the strength of a question that got
    // no answer.
    if (!outcome.code && !answers.AreAllAnswered()) outcome = {kNoAnswer, QOR::ResultTypeFailed};
    if (!outcome) KeepStep();
  } catch (...) {
    // The exception ends here and becomes an outcome, so that the code below still takes the step
    // back and tells the host.
    state_ = State::NeedsUpdate;
    status = QOR::UpdateStatusFailed;
    outcome = {{"host", "a callback has thrown, or memory was short"}, QOR::ResultTypeFailed};
  }
  if (outcome.code) edit_->solver->GetDimSys().ReadAnew();  // what it has read may be wrong

  if (!outcome) {
    status = QOR::UpdateStatusModelChanged;
    state_ = snap ? State::SnapUpdated : State::Updated;
    // Each way here began where the edit did, and driven values were other ones.
    if (isStaged) operations->UpdateRelationValuesFromSolver(*edit_->solver);
  } else if (!brokenIntent && interaction_->GetUpdateMethod() == QOR::UpdateMethodAutomaticRecovery) {
    // A step that broke the intent does not get here and is taken back even with automatic
    // recovery.
    marks_.SetModel(EditMarks::Model::Unfinished);  // until the edit ends, so that the host can look at it
  } else if (snap) {
    outcome = TakeBackSnap(*operations, isStaged, std::move(before), std::move(outcome));
  } else if (!TakeBackStep(hadRemovedFeatures)) {
    outcome = {kNoWayBack, QOR::ResultTypeFailed};
  }
  if (snap && outcome) {  // without a solution they tell which one had none
    const bool isSolved = status != QOR::UpdateStatusNotSolved;
    // With a solution, every status of the refused snap becomes given up. Without one, only those
    // told as applied do: of applied and some other status, the first changes, and the second
    // still shows which condition had no solution.
    const auto isTakenBack = [isSolved](auto told) { return isSolved || told == QOR::SnappingConditionStatusApplied; };
    std::ranges::replace_if(snap->statuses, isTakenBack, QOR::SnappingConditionStatusGivenUp);
  }
  marks_.EndSnap();
  // The step is done again from the model just taken back when the intent was broken before it as
  // well. A taking back that failed has left a code in outcome and so bars the repeat. The inner
  // call sets result and runs the hook.
  if (brokenIntent && !outcome.code && brokenIntent->WasBrokenBefore()) {
    return DoSolverOperationAndUpdateModel(operations, isStaged, snap, result);
  }
  result = outcome.code;
  TellOfRefusal(outcome);
  if (hooks_.postUpdate) hooks_.postUpdate(this);
  return status;
}

// The intent is there only once ApplyToModel has made it for the current pass. What is told before
// that, or without an edit, is passed over.
void UpdateManager::TellOfChanged(const std::vector<Reference*>& references) {
  if (edit_ && edit_->update.pass.intent) edit_->update.pass.intent->AddChanged(references);
}

void UpdateManager::TellOfMergedEnds(const Relation& relation) {
  if (edit_ && edit_->update.pass.intent) edit_->update.pass.intent->AddMerged(relation);
}

// Where the measures of the call stand, too.
void UpdateManager::TellOfRefusal(const StepOutcome& outcome) {
  // A good outcome is set too, which replaces the refusal of an earlier step. A failure that has
  // only a code gets its words from RefusedWith.
  const bool isTold = !outcome || !outcome.why.reason.empty();
  interaction_->GetInfoCollector().SetRefusal(isTold ? outcome.why : RefusedWith(outcome.code));
}

void UpdateManager::KeepStep() {
  edit_->solver->UpdateDimSysNodes();
  interaction_->UpdateBodyToParentBodyCache();
  // A preview is not a change to keep, so its model is marked unfinished even though the step went
  // well.
  const bool isPreview = interaction_->GetPreviewMode() == QOR::PreviewModeAlways;
  marks_.SetModel(isPreview ? EditMarks::Model::Unfinished : EditMarks::Model::Changed);
}

// Features that a repair has taken out for this step alone come back with it.
bool UpdateManager::TakeBackStep(bool hadRemovedFeatures) {
  bool hasSteps = true;
  // Ending the removal brings the features back but leaves the edit without its steps mark, so a
  // new one is begun. The list is emptied, as nothing is left to make again.
  if (!hadRemovedFeatures && !edit_->recreateFeatures.empty() && marks_.EndRemoval()) {
    edit_->recreateFeatures = {};
    hasSteps = marks_.BeginSteps();
    edit_->solver->GetDimSys().ReadAnew();
  }
  // The roll stands first, so it is tried even when the new steps could not begin. Both must
  // succeed for the step to count as taken back.
  return edit_->RollToSolveUndoMark(marks_) && hasSteps;
}

// Every step counts from where the edit started.
StepOutcome UpdateManager::SolveStep(OperationsManager& operations) {
  // Stays at -1 when the roll fails, so that no time of an earlier solve is taken for this one.
  times_.solve = -1;
  const Stopwatch stopwatch;
  if (!edit_->RollToSolveUndoMark(marks_, true)) return {kNoWayBack, QOR::ResultTypeFailed};
  const CurrentModelDataCache cache(*interaction_);  // the solver asks of each face what lies beside it
  const QOR::ResultType result = operations.DoOperations(*edit_->solver);
  times_.solve = stopwatch.TimeElapsedSeconds();
  CallStatusHook();
  return result;
}

StepOutcome UpdateManager::SolveSnap(const Snap& snap) {
  // The mark has to stand before the solver runs, as TakeBackSnap returns to it.
  if (!marks_.BeginSnap()) return {kNoWayBack, QOR::ResultTypeFailed};
  return edit_->solver->DoSnappingConditions(snap.objects, &snap.statuses);
}

// Again as long as the model needs repair.
StepOutcome UpdateManager::ApplySolution(OperationsManager& operations, bool isStaged, bool isSnap) {
  const FilterCornerCPFs filter(*interaction_, true);
  // An empty outcome from the repair asks for another pass, with the solution applied afresh. The
  // count ends a model that would ask for one each time.
  for (int pass = 1; pass <= kMaximumPasses; ++pass) {
    if (!isSnap) edit_->solver->BackupDimSysNodeData();
    const StepOutcome applied = PostSolverOperation(operations, isStaged, isSnap);
    // An abort is looked for after applying and again after the repair, and neither place waits
    // for a further pass.
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionUpdateApplied)) return QOR::ResultTypeAborted;
    const std::optional<StepOutcome> outcome =
        ComplexFeatures(*this, *edit_, marks_).PostUpdateModelRepair(operations, applied);
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionUpdateRepaired)) return QOR::ResultTypeAborted;
    if (outcome && pass < kMaximumPasses) return *outcome;
  }
  return {{"feature", "ever more features or surfaces would have to be made again: a smaller step may do", {}},
          QOR::ResultTypeTooManyIterations};
}

// The update before it stands again. When its mark is gone, it is done again without the snap.
StepOutcome UpdateManager::TakeBackSnap(OperationsManager& operations, bool isStaged, UpdateOutcome before,
                                        StepOutcome outcome) {
  // While the mark stands, the model and the saved outcome go back together, because the one
  // describes the other.
  if (marks_.HasSnap()) {
    edit_->update = std::move(before);
    return marks_.ReturnFromSnap() ? outcome : StepOutcome(kNoWayBack, QOR::ResultTypeFailed);
  }
  QOR::ResultType unused{};
  // Without a snap this call cannot come back here. Its result is dropped, as the host is to hear
  // why the snap was refused.
  DoSolverOperationAndUpdateModel(&operations, isStaged, nullptr, unused);
  state_ = State::Solved;
  return outcome;
}

// The snap has solved from the last update's model; the change starts from that of the edit. The host is told of the
// objects that vanish with the roll.
bool UpdateManager::RollBackForSnap() {
  // Tags are gathered before the roll, since the objects themselves vanish with it. They are told
  // as deleted only after the roll has succeeded.
  std::set<int> created;
  for (const auto& [object, action] : interaction_->GetChangesAfterMark(marks_.GetSteps())) {
    const auto* const entity = dynamic_cast<const TaggedEntity*>(object);
    if (entity && action->GetActionType() == RollbackAction::Created) created.insert(entity->GetTag());
  }
  if (!marks_.ReturnToSteps(true)) return false;
  TrackingManager& tracking = *interaction_->GetTrackingManager();
  for (const int tag : created) {
    TrackingData::CreateQORData(tracking, QOR::TrackingDataTypeDeleted)->AddOldTag(tag);
  }
  tracking.RestartTrackingMark();
  return true;
}

// The host's tests hear of them after every update.
void UpdateManager::ReportSmallChangesInTest() {
  if (!interaction_->GetSmallChangeReportingFlag()) return;
  constexpr double kThreshold = 100 * LinearTolerance;
  QOR::SmallChangeData thresholds;
  // One threshold, a hundred times the linear tolerance, serves for lengths and angles alike.
  thresholds.distance = thresholds.radius1 = thresholds.radius2 = kThreshold;
  thresholds.angle1 = thresholds.angle2 = thresholds.halfAngle = kThreshold;
  const QOR::SmallChangeReport report = ReportSmallChanges(thresholds);
  constexpr int kSmallChanges = 21;
  std::vector<std::string> counts;
  for (const int count : {report.distanceChangeCount, report.radius1ChangeCount, report.radius2ChangeCount,
                          report.angle1ChangeCount, report.angle2ChangeCount, report.halfAngleChangeCount}) {
    counts.push_back(std::to_string(count));
  }
  QOR::StaticData::ReportInfoTrueInTest(kSmallChanges, counts);
}

QOR::SmallChangeReport UpdateManager::ReportSmallChanges(const QOR::SmallChangeData& thresholds) {
  const SmallChangeDetector* const changes = GetOutcome().pass.smallChanges.get();
  // Without a detector in the current pass the report is empty, and the faces last set as moved
  // stay as they were.
  if (!changes) return {};
  std::set<int> moved;
  const QOR::SmallChangeReport report = changes->BuildReport(thresholds, &moved);
  interaction_->SetFacesThatMoved(moved);
  return report;
}

}  // namespace VOVERAD019
