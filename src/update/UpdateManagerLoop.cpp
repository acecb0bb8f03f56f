// One update: back to the start of the edit, a solve, and the model after it.

#include <algorithm>

#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "update/RollbackAction.h"
#include "update/SmallChangeDetector.h"
#include "update/TrackingData.h"
#include "update/TrackingManager.h"
#include "update/UpdateChangeRecord.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

constexpr int kMaximumPasses = 20;

// Whether faces are to change whatever the solver says.
bool ResizesFaces(const OperationsManager& operations) {
  return std::ranges::any_of(operations.GetOperations(), [](const auto& operation) {
    return As<BlendRadiusOperation>(operation.get()) || As<OffsetFacesOperation>(operation.get());
  });
}

}  // namespace

QOR::UpdateStatus UpdateManager::Update(OperationsManager* operations, QOR::ResultType& result) {
  const QOR::UpdateStatus status = PrepareAndConfigure(operations, false, result)
                                       ? DoSolverOperationAndUpdateModel(operations, false, nullptr, nullptr, result)
                                       : QOR::UpdateStatusNotSolved;
  if (hooks_.postUpdate) hooks_.postUpdate(this);
  return status;
}

QOR::UpdateStatus UpdateManager::Snapdate(OperationsManager* operations, const std::vector<Object*>& snappingObjects,
                                          std::vector<QOR::SnappingConditionStatus>& snappingStatuses,
                                          QOR::ResultType& result) {
  return DoSolverOperationAndUpdateModel(operations, true, &snappingObjects, &snappingStatuses, result);
}

QOR::UpdateStatus UpdateManager::DoSolverOperationAndUpdateModel(
    OperationsManager* operations, bool isStaged, const std::vector<Object*>* snappingObjects,
    std::vector<QOR::SnappingConditionStatus>* snappingStatuses, QOR::ResultType& result) {
  renewTrackingMark_ = true;
  interaction_->ClearUpdateMethodFaces();
  changeRecords_.clear();
  int updateMark = interaction_->CreateMark();

  const bool isSnap = snappingObjects != nullptr;
  const bool isRefused = !rigidFeaturesToRemove_.empty() && !(interaction_->GetRigidFeatureProcedureRemoveCallback() &&
                                                              interaction_->GetRigidFeatureProcedureRecreateCallback());
  QOR::UpdateStatus status = QOR::UpdateStatusFailed;
  try {
    if (isRefused) {
      result = QOR::ResultTypeRigidCallbacksMissing;
    } else {
      result = isSnap ? solver_->DoSnappingConditions(*snappingObjects, snappingStatuses) : SolveStep(*operations);
    }
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionUpdateSolved)) result = QOR::ResultTypeAborted;

    state_ = result ? State::NeedsUpdate : State::Solved;
    if (!result && solver_->GetSolvedStatus() != SolvedStatus::Solved) {
      status = QOR::UpdateStatusNotSolved;
    } else if (!result && isSnap && !RollBackForSnap()) {
      result = QOR::ResultTypeFailed;
    } else if (!result) {
      status = ApplySolution(*operations, isStaged, isSnap, result);
    }
  } catch (...) {  // from a callback of the host, or for want of memory
    state_ = State::NeedsUpdate;
    result = QOR::ResultTypeFailed;
  }

  if (status == QOR::UpdateStatusModelChanged) {
    solver_->UpdateDimSysNodes();
    state_ = isSnap ? State::SnapUpdated : State::Updated;
  } else if (interaction_->GetUpdateMethod() != QOR::UpdateMethodAutomaticRecovery) {
    status = TakeBack(status, isSnap || isRefused ? updateMark : 0, operations, isStaged, snappingStatuses);
  }
  DeleteMark(updateMark);
  if (hooks_.postUpdate) hooks_.postUpdate(this);
  if (status == QOR::UpdateStatusModelChanged) interaction_->UpdateBodyToParentBodyCache();
  return status;
}

// Every step counts from where the edit started.
QOR::ResultType UpdateManager::SolveStep(OperationsManager& operations) {
  times_.solve = -1;
  const Stopwatch stopwatch;
  if (!RollToSolveUndoMark(true) && solveUndoMark_) return QOR::ResultTypeFailed;
  const QOR::ResultType result = operations.DoOperations(*solver_);
  times_.solve = stopwatch.TimeElapsedSeconds();
  CallStatusHook();
  return result;
}

// Again as long as the model needs repair.
QOR::UpdateStatus UpdateManager::ApplySolution(OperationsManager& operations, bool isStaged, bool isSnap,
                                               QOR::ResultType& result) {
  const FilterCornerCPFs filter(*interaction_, true);
  for (int pass = 1; pass <= kMaximumPasses; ++pass) {
    if (!isSnap) solver_->BackupDimSysNodeData();
    const bool isChanged = PostSolverOperation(operations, isStaged, isSnap, result);
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionUpdateApplied)) result = QOR::ResultTypeAborted;
    if (result == QOR::ResultTypeAborted) return QOR::UpdateStatusFailed;
    const bool canNeedRepair = interaction_->SurfaceExtensionCallbackIsSet() || !discoveredFeatures_.empty();
    const bool isRepaired = canNeedRepair && PostUpdateModelRepair(isChanged, operations, result);
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionUpdateRepaired)) result = QOR::ResultTypeAborted;
    if (result == QOR::ResultTypeAborted) return QOR::UpdateStatusFailed;
    if (isRepaired || pass == kMaximumPasses) continue;
    // When none of the faces was touched, the kernel has lost them on the way.
    const bool isDone =
        isChanged && (isStaged || !ResizesFaces(operations) || !interaction_->GetFaceChangedFaces().empty());
    const bool isFine = isDone && (!result || result == QOR::ResultTypeWarning);
    return isFine ? QOR::UpdateStatusModelChanged : QOR::UpdateStatusSolvedWithoutChange;
  }
  result = QOR::ResultTypeTooManyIterations;
  return QOR::UpdateStatusSolvedWithoutChange;
}

// An ordinary update goes back to the start of the edit, a snap and what was refused at once to what was there before.
// When that is gone, the update is done again without the snap.
QOR::UpdateStatus UpdateManager::TakeBack(QOR::UpdateStatus status, int updateMark, OperationsManager* operations,
                                          bool isStaged, std::vector<QOR::SnappingConditionStatus>* snappingStatuses) {
  if (updateMark && interaction_->GetMarkByTag(updateMark)) {
    RollTo(updateMark);
  } else if (snappingStatuses && status == QOR::UpdateStatusSolvedWithoutChange) {
    QOR::ResultType unused{};
    DoSolverOperationAndUpdateModel(operations, isStaged, nullptr, nullptr, unused);
    std::ranges::fill(*snappingStatuses, QOR::SnappingConditionStatusGivenUp);
    state_ = State::Solved;
  } else {
    RollToSolveUndoMark(true);
  }
  return status;
}

// The snap has solved from the last update's model; the change starts from that of the edit. The host is told of the
// objects that vanish with the roll.
bool UpdateManager::RollBackForSnap() {
  std::set<int> created;
  for (const auto& [object, action] : interaction_->GetChangesAfterMark(solveUndoMark_)) {
    const auto* const entity = dynamic_cast<const TaggedEntity*>(object);
    if (entity && action->GetActionType() == RollbackAction::Created) created.insert(entity->GetTag());
  }
  if (!RollToSolveUndoMark(false)) return false;
  TrackingManager& tracking = *interaction_->GetTrackingManager();
  for (const int tag : created) {
    TrackingData::CreateQORData(tracking, QOR::TrackingDataTypeDeleted)->AddOldTag(tag);
  }
  tracking.RestartTrackingMark();
  return true;
}

// The host's tests hear of them after every update.
void UpdateManager::ReportSmallChangesInTest() {
  if (!smallChanges_ || !interaction_->GetSmallChangeReportingFlag()) return;
  constexpr double kThreshold = 100 * LinearTolerance;
  QOR::SmallChangeData thresholds;
  thresholds.distance = thresholds.radius1 = thresholds.radius2 = kThreshold;
  thresholds.angle1 = thresholds.angle2 = thresholds.halfAngle = kThreshold;
  const QOR::SmallChangeReport report = smallChanges_->BuildReport(thresholds);
  constexpr int kSmallChanges = 21;
  std::vector<std::string> counts;
  for (const int count : {report.distanceChangeCount, report.radius1ChangeCount, report.radius2ChangeCount,
                          report.angle1ChangeCount, report.angle2ChangeCount, report.halfAngleChangeCount}) {
    counts.push_back(std::to_string(count));
  }
  QOR::StaticData::ReportInfoTrueInTest(kSmallChanges, counts);
}

QOR::SmallChangeReport UpdateManager::ReportSmallChanges(const QOR::SmallChangeData& thresholds) {
  if (!smallChanges_) return {};
  QOR::SmallChangeReport report = smallChanges_->BuildReport(thresholds);
  interaction_->SetFacesThatMoved(smallChanges_->GetMovedEntities());
  return report;
}

}  // namespace VOVERAD019
