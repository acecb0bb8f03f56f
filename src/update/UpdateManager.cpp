// The way of an edit from its configure to its end.

#include "update/UpdateManager.h"

#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Interface.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/Interaction.h"
#include "solver/Solver.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/dimsys/DimSys.h"
#include "update/bodies/ComplexFeatures.h"
#include "update/tracking/RollbackManager.h"

namespace VOVERAD019 {

UpdateManager::UpdateManager(Interaction* interaction) : interaction_(interaction), marks_(*interaction) {}
UpdateManager::~UpdateManager() {
  AnswerScope::TidyUp([this] { Clear(); });
}

// Whoever needs a solver begins an edit, also finders and questions.
void UpdateManager::CreateSolver() {
  Clear();
  const int behaviour = GetQS3XVersion(interaction_->GetInterfaceVersion(), QOR::InterfaceManager::GetCurrentVersion());
  EnsureEdit().solver = std::make_unique<Solver>(interaction_, nullptr, false, behaviour);
}

RunningEdit& UpdateManager::EnsureEdit() {
  if (!edit_) edit_ = std::make_unique<RunningEdit>(*interaction_);
  return *edit_;
}

void UpdateManager::DestroySolver() {
  marks_.EndSteps();
  if (edit_) edit_->solver.reset();
}

QOR::ResultType UpdateManager::InitialiseForFinding() {
  CreateSolver();
  return QOR::ResultTypeSuccess;
}

// The way.

bool UpdateManager::Initialise(OperationsManager* operations, QOR::ResultType& result) {
  return Initialise(operations, State::ConfigureAborted, State::ConfigureFailed, State::Configured, result);
}

bool UpdateManager::InitialiseForPreview(OperationsManager* operations, QOR::ResultType& result) {
  return Initialise(operations, State::PreviewConfigureAborted, State::PreviewConfigureFailed, State::PreviewConfigured,
                    result);
}

bool UpdateManager::Initialise(OperationsManager* operations, State aborted, State failed, State configured,
                               QOR::ResultType& result) {
  const AnswerScope answers;
  if (!marks_.BeginConfigure()) {
    result = QOR::ResultTypeFailed;
    state_ = failed;
    return false;
  }
  bool isConfigured = false, isWhole = false;
  try {
    isConfigured = PrepareAndConfigure(operations, true, result);
    isWhole = answers.AreAllAnswered();
  } catch (...) {  // from a callback of the host, or for want of memory
  }
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionConfigured)) {
    result = QOR::ResultTypeAborted;
    state_ = aborted;
    return false;
  }
  // What was made by half, or without an answer of the kernel, goes, at the latest with the edit. The host can reset
  // all the same.
  if (!isWhole) {
    isConfigured = false;
    marks_.SetHasForgotten();
    if (!ResetConfigure()) isAsked_ = true;
  }
  if (!isConfigured && !result) result = QOR::ResultTypeFailed;
  state_ = isConfigured ? configured : failed;
  return isConfigured;
}

QOR::ResultType UpdateManager::Start() {
  if (marks_.HasBegunSteps()) return QOR::ResultTypeFailed;
  if (const QOR::ResultType result = BeginSteps()) {
    // What cannot come back now does so when the host ends the edit.
    if (!marks_.EndRemoval()) state_ = State::NeedsUpdate;
    return result;
  }
  state_ = State::Started;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType UpdateManager::BeginSteps() {
  const AnswerScope answers;
  edit_->removed = {};
  // The host may have deleted a body since the configure.
  const auto isGone = [this](int entity) { return !interaction_->GetBXUtils().EntityIsValid(entity); };
  if (std::ranges::any_of(edit_->configured->entities, isGone)) return QOR::ResultTypeNotFound;
  if (!edit_->recreateFeatures.empty()) {
    const FilterCornerCPFs filter(*interaction_, true);
    if (!marks_.BeginRemoval()) return QOR::ResultTypeFailed;
    ComplexFeatures features(*this, *edit_, marks_);
    if (const QOR::ResultType result = features.RemoveComplexProceduralFeatures()) return result;
  }
  edit_->solver->GetDimSys().ReadAnew();
  return answers.AreAllAnswered() && marks_.BeginSteps() ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

bool UpdateManager::IsMadeSinceStart(RollableEntity* object) const {
  const RollbackManager::Changes changes = interaction_->GetChangesAfterMark(marks_.GetSteps());
  const auto found = changes.find(object);
  return found != changes.end() && found->second->GetActionType() == RollbackAction::Created;
}

QOR::ResultType UpdateManager::End() {
  if (!marks_.End()) return QOR::ResultTypeFailed;
  isAsked_ = false;
  SetClearGeometricFinderCacheBeforeConfigure(true);  // the edit can be configured again, and faces have moved
  Clear();
  return QOR::ResultTypeSuccess;
}

QOR::ResultType UpdateManager::Abort() {
  if (!IsStarted()) return QOR::ResultTypeNotStarted;
  if (!marks_.ReturnToStart()) return QOR::ResultTypeFailed;
  Clear();
  return QOR::ResultTypeSuccess;
}

QOR::ResultType UpdateManager::ResetConfigure() {
  if (!marks_.HasConfigure()) {
    return std::exchange(isAsked_, false) ? QOR::ResultTypeSuccess : QOR::ResultTypeNotConfigured;
  }
  if (!marks_.ReturnToConfigure()) return QOR::ResultTypeFailed;
  isAsked_ = false;
  if (edit_) edit_->notchBlendLabels.ClearWithoutDeleting();
  Clear();
  return QOR::ResultTypeSuccess;
}

// The marks of the configure stay: the host can go back there after an abort.
void UpdateManager::Clear() {
  DestroySolver();
  if (edit_) edit_->CleanOperationData();
  edit_.reset();
  state_ = State::Idle;
  interaction_->ClearUpdateMethodFaces();
}

}  // namespace VOVERAD019
