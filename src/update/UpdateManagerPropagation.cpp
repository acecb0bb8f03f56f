// Configures that reach as far as they can, for questions about the model.

#include "configure/ConfigureConnectionArray.h"
#include "configure/algorithm2/ConfigureExhaustivePropagationManager.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Takes out the pairs that the solver cannot change. The system must have been solved before, as
// the answers come from the solver's state.
QOR::ResultType KeepChangeable(const Solver& solver, std::vector<RefDefPair>& pairs) {
  const StageTimer timer(BaseOf(solver.GetInteraction())->GetInfoCollector(),
                         InfoCollectorType::QuerySolverForChangeableEntities);
  bool isStopped = false;
  std::erase_if(pairs, [&](const RefDefPair& pair) {
    // The stop is asked for before each pair until it comes. After that the solver is not asked
    // again and the remaining pairs are all erased.
    isStopped = isStopped || QOR::StaticData::IsStoppedAt(QOR::CodePositionChangeableEntitySeed);
    return isStopped || !solver.EntityIsChangeable(pair);
  });
  return isStopped ? QOR::ResultTypeAborted : QOR::ResultTypeSuccess;
}

}  // namespace

// Works on the connections of the running edit through a pointer, so the edit must outlive the
// call. The return value tells whether it configured, and result tells why not.
bool UpdateManager::ConfigureWithExhaustivePropagation(const std::vector<RefDefPair>& pairs, bool forChangeableEntities,
                                                       QOR::ResultType& result) {
  ConfigureExhaustivePropagationManager manager(interaction_, this, BaseOf(interaction_)->GetOperationsManager(),
                                                &edit_->connections, pairs, forChangeableEntities);
  const bool isConfigured = manager.Configure();
  result = manager.GetConfigureResult();
  return isConfigured;
}

// The options stay locked, as after a configure.
QOR::ResultType UpdateManager::ComputeChangeableEntities(std::vector<RefDefPair>& pairs) {
  // The question is tried out on the model and then undone. If the trial cannot begin, nothing has
  // been changed and the list is emptied, as after any other failure.
  Trial trial(marks_);
  if (!trial.HasBegun()) {
    pairs.clear();
    return QOR::ResultTypeFailed;
  }
  isAsked_ = true;
  CreateSolver();
  edit_->solver->CreateVRMEmulator();
  QOR::ResultType result = QOR::ResultTypeSuccess;
  if (InitialiseProfileData(result)) ConfigureWithExhaustivePropagation(pairs, true, result);
  if (!result) {
    const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::ChangeableEntitiesSolveSystem);
    // Pairs can be judged only on a solved system, so a configure that failed skips both this and
    // the filter.
    edit_->solver->SolveSystem(nullptr, true);
    result = edit_->solver->GetSolverResult();
  }
  if (!result) result = KeepChangeable(*edit_->solver, pairs);
  // The trial is ended whatever came before, and while the solver still exists. A model that does
  // not go back overrules a good answer.
  if (!trial.End()) result = QOR::ResultTypeFailed;
  Clear();  // the solver knows relations that were made for the question alone
  // A list that was filtered halfway must not pass for an answer. Stopped at the fourth of ten
  // pairs, the filter would leave up to three, and these go too.
  if (result) pairs.clear();
  return result;
}

// What it finds is read from the interaction, so the solver stays.
void UpdateManager::Propagate(const std::vector<RefDefPair>& pairs, QOR::ResultType& result) {
  // Stands as the answer when the mark or the replacement lookup fails, since neither of them is
  // given result to write to.
  result = QOR::ResultTypeFailed;
  bool isPrepared = false;
  {
    const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::PreConfigure);
    CreateSolver();
    edit_->solver->CreateVRMEmulator();
    // The mark comes first, so that what the later two steps do lies behind it. Each runs only
    // when the one before it has succeeded.
    isPrepared = marks_.BeginConfigure() && ConstructReplacementLookup(BaseOf(interaction_)->GetOperationsManager()) &&
                 InitialiseProfileData(result);
  }
  if (isPrepared) {
    state_ = State::Propagating;
    ConfigureWithExhaustivePropagation(pairs, false, result);
  }
  state_ = State::Propagated;
}

}  // namespace VOVERAD019
