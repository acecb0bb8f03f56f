// The way of an edit from its configure to its end.

#include "update/UpdateManager.h"

#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelResults.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/FeatureCycles.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/blends/TemporaryNotchBlendLabelManager.h"
#include "host/Enums.h"
#include "host/Interface.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/Interaction.h"
#include "modelling/RigidFeatureRecord.h"
#include "relations/OverdefinedRegion.h"
#include "solver/Solver.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/dimsys/DimSys.h"
#include "update/GeometryChangeForUpdate.h"
#include "update/HealFaces.h"
#include "update/HeldIntent.h"
#include "update/OverdefiningRelationsAndECs.h"
#include "update/ProfileSweepManager.h"
#include "update/SmallChangeDetector.h"
#include "update/UpdateChangeRecord.h"

namespace VOVERAD019 {

UpdateManager::UpdateManager(Interaction* interaction)
    : interaction_(interaction),
      marks_(*interaction),
      connections_(std::make_unique<ConfigureConnectionArray>()),
      overdefining_(std::make_unique<OverdefiningRelationsAndECs>()),
      laminarEdgeControls_(std::make_unique<LaminarEdgeControlDataUnitArray>()),
      healFaces_(std::make_unique<HealFaces>()),
      faceChangeReport_(std::make_unique<KernelReport>()),
      intent_(std::make_unique<HeldIntent>(*interaction)),
      notchBlendLabels_(std::make_unique<TemporaryNotchBlendLabelManager>(*interaction)) {}

UpdateManager::~UpdateManager() { Clear(); }

// Solver. It writes a journal of its own when the host wants one.

void UpdateManager::CreateSolver() {
  const int behaviour = GetQS3XVersion(interaction_->GetInterfaceVersion(), QOR::InterfaceManager::GetCurrentVersion());
  solver_ = std::make_unique<Solver>(interaction_, nullptr, false, behaviour);
}

void UpdateManager::DestroySolver() {
  solver_.reset();
  marks_.EndSteps();
}

QOR::ResultType UpdateManager::InitialiseForFinding() {
  Clear();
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
  if (!marks_.BeginConfigure()) {
    result = QOR::ResultTypeFailed;
    state_ = failed;
    return false;
  }
  const bool isConfigured = PrepareAndConfigure(operations, true, result);
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionConfigured)) {
    result = QOR::ResultTypeAborted;
    state_ = aborted;
    return false;
  }
  if (!isConfigured && !result) result = QOR::ResultTypeFailed;
  // What was made without an answer of the kernel may be wrong, and goes. The host can reset all the same.
  if (!AnswerScope::AreAllAnswered() && !ResetConfigure()) isAsked_ = true;
  state_ = isConfigured ? configured : failed;
  return isConfigured;
}

QOR::ResultType UpdateManager::Start() {
  if (marks_.HasBegunSteps()) return QOR::ResultTypeFailed;
  if (const QOR::ResultType result = BeginSteps()) {
    geometryToFaceLateBinding_.clear();
    // What cannot come back now does so when the host ends the edit.
    if (!marks_.EndRemoval()) state_ = State::NeedsUpdate;
    return result;
  }
  state_ = State::Started;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType UpdateManager::BeginSteps() {
  // The host may have deleted a body since the configure.
  const auto isGone = [this](int entity) { return !interaction_->GetBXUtils().EntityIsValid(entity); };
  if (std::ranges::any_of(configuredEntities_, isGone)) return QOR::ResultTypeNotFound;
  if (!recreateFeatures_.empty()) {
    const FilterCornerCPFs filter(*interaction_, true);
    if (!marks_.BeginRemoval()) return QOR::ResultTypeFailed;
    if (const QOR::ResultType result = RemoveComplexProceduralFeatures()) return result;
  }
  solver_->GetDimSys().ReadAnew();
  return AnswerScope::AreAllAnswered() && marks_.BeginSteps() ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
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
  notchBlendLabels_->ClearWithoutDeleting();
  Clear();
  return QOR::ResultTypeSuccess;
}

void UpdateManager::Clear() {
  DestroySolver();
  CleanOperationData();
  state_ = State::Idle;
  ClearBXTransformCache();
  configuredEntities_.clear();
  fixedBoundaryPairs_.clear();
  fixedAxisPairs_.clear();
  notFixedPairs_.clear();
  profileBodies_.clear();
  sketchBodies_.clear();
  if (profileSweep_) {
    profileSweep_->RevertSweptProfiles();
    profileSweep_->Clear();
  }
  if (smallChanges_) smallChanges_->Clear();
  intent_->Clear();
  overdefinedRegions_.clear();
  notchBlendLabels_->Clear();
  interaction_->ClearUpdateMethodFaces();
  changeRecords_.clear();
  occurrenceTransforms_.clear();
  previewPairs_.clear();
  declinedSurfaces_.clear();
}

// Tool bodies that the host made for rigid features end with the edit.
void UpdateManager::CleanOperationData() {
  for (auto& [feature, record] : rigidFeatures_) EndToolBody(*interaction_, record);
  rigidFeatures_.clear();
  recreateFeatures_.clear();
  geometryToFaceLateBinding_.clear();
  sheetMetal_ = {};
  *healFaces_ = {};
  pureConfiguredRepresentativeFaces_.clear();
  recreatedFeatures_.clear();
}

void UpdateManager::ClearBXTransformCache() {
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const auto& [matrix, transform] : kernelTransforms_) {
    if (kernel.EntityIsValid(transform)) kernel.EntityDelete(transform);
  }
  kernelTransforms_.clear();
}

bool UpdateManager::RollToSolveUndoMark(bool isNewStep) {
  const bool hasReturned = marks_.ReturnToSteps(isNewStep);
  solver_->RollToInitialDimSysNodes();
  return hasReturned;
}

}  // namespace VOVERAD019
