// Solving, and the nodes' data around a solve.

#include <algorithm>

#include "diagnostics/InfoCollector.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/GNode.h"
#include "solver/geometry/EntityMiddle.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

void Solver::SetSolveResult(QOR::ResultType result) {
  // A default result is ignored, so it cannot wipe out one that was recorded earlier.
  if (result != QOR::ResultType{}) solverResult_ = result;
}

// Runs one evaluation and records how it ended. A stop before or after it resets the library,
// undoes the evaluation and gives Aborted, even if the evaluation itself succeeded. An evaluation
// that the library turns down gives Refused; otherwise CalculateDimSysStatus decides.
SolvedStatus Solver::SolveSystem(const DimSysTransformData* drag, bool full) {
  const auto abort = [this] {
    dimSys_->Reset();
    dimSys_->UndoEvaluation();
    return solvedStatus_ = SolvedStatus::Aborted;
  };
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionBeforeSolve)) return abort();
  if (!areNodesLabelledForJournal_ && QOR::StaticData::GetQuaSenJournalling()) {
    LabelNodesForJournal();
    areNodesLabelledForJournal_ = true;
  }
  // An earlier outcome is undone first, so that the new evaluation does not start on top of it.
  if (solvedStatus_ != SolvedStatus::NotSolved) dimSys_->UndoEvaluation();

  const Stopwatch stopwatch;
  const bool isEvaluated = CallReEvaluate(drag, full);
  if (interaction_) BaseOf(interaction_)->GetInfoCollector().IncrementSolveTime(stopwatch.TimeElapsedSeconds());

  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionAfterSolve)) return abort();
  if (isEvaluated) {
    CalculateDimSysStatus();
  } else {
    solvedStatus_ = SolvedStatus::Refused;
  }
  return solvedStatus_;
}

SolvedStatus Solver::BringSolutionUpToDate() {
  // When this check holds, only the status is worked out again and no evaluation takes place.
  if (dimSys_->CheckNextReEvaluateType()) {
    CalculateDimSysStatus();
    return solvedStatus_;
  }
  return SolveSystem(nullptr, false);
}

bool Solver::CallReEvaluate(const DimSysTransformData* drag, bool full) {
  const KnownMiddles middles;
  libraryStopwatch_ = Stopwatch();
  isSolveTimerRunning_ = true;
  const bool isEvaluated = dimSys_->Evaluate(drag, full);
  // The flag is up only while the library evaluates. The time is added whether or not the
  // evaluation succeeded.
  isSolveTimerRunning_ = false;
  UpdateManager::IncrementQ3Time(libraryStopwatch_.TimeElapsedSeconds());
  return isEvaluated;
}

void Solver::BackupDimSysNodeData() {
  // What vanishes with the first step must have been read before it.
  const bool isKnown = backup_.reading == dimSys_->GetReading() && backup_.nodes == dimSys_->CountNodes();
  for (GNode* const node : isKnown ? dimSys_->ListMovedGNodes() : dimSys_->ListGNodes()) node->BackupNodeData();
  if (!isKnown) {
    backup_ = {dimSys_->GetReading(), dimSys_->CountNodes(), dimSys_->ListDNodes()};
    // Keeps just the bonds that carry help data. UpdateDimSysNodes and RollToInitialDimSysNodes
    // walk this list, so a backup must come before them for such bonds to be covered.
    std::erase_if(backup_.placedBonds, [](const Bond* bond) { return !bond->HasHelpData(); });
  }
  for (Bond* const bond : backup_.placedBonds) bond->BackupNodeData();
}

void Solver::UpdateDimSysNodes() {
  for (GNode* const node : dimSys_->ListMovedGNodes()) node->UpdateFromQuaSen();
  for (Bond* const bond : backup_.placedBonds) bond->UpdateFromQuaSen();
}

void Solver::RollToInitialDimSysNodes() {
  for (GNode* const node : dimSys_->ListMovedGNodes()) node->RollToInitial();
  for (Bond* const bond : backup_.placedBonds) bond->RollToInitial();
}

void Solver::LabelNodesForJournal() {
  for (GNode* const node : dimSys_->ListGNodes()) dimSys_->SetLabel(node, (node->ToString() + ' ').c_str());

  const std::vector<Bond*> dimensions = dimSys_->ListDNodes(), unary = dimSys_->ListRNodes();
  // Without bonds to label, the relations need not be asked for their labels.
  if (dimensions.empty() && unary.empty()) return;
  SolverRelation::BondLabels labels;
  for (const auto& [relation, solverRelation] : solverRelations_) solverRelation->AddBondLabels(labels);
  for (const std::vector<Bond*>* const bonds : {&dimensions, &unary}) {
    for (Bond* const bond : *bonds) {
      const auto label = labels.find(bond);
      // Bonds that no relation named, or named with an empty text, are left without a label from
      // here.
      if (label != labels.end() && !label->second.empty()) dimSys_->SetLabel(bond, label->second.c_str());
    }
  }
}

bool Solver::AttemptAutoDefine() {
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionBeforeAutodefine)) return false;
  libraryStopwatch_ = Stopwatch();
  isSolveTimerRunning_ = true;
  const DimSysAutodefineResult outcome = dimSys_->Autodefine();
  isSolveTimerRunning_ = false;
  UpdateManager::IncrementQ3Time(libraryStopwatch_.TimeElapsedSeconds());
  return !QOR::StaticData::IsStoppedAt(QOR::CodePositionAfterAutodefine) && outcome == DimSysAutodefineOutcomeSucceeded;
}

}  // namespace VOVERAD019
