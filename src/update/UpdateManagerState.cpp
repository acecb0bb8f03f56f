// Where an edit stands, and what the host may do then.

#include "host/Result.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Before the start the call has no effect, so it cannot lift an edit past its start.
void UpdateManager::SetNeedsUpdate() {
  if (IsStarted()) state_ = State::NeedsUpdate;
}

// This and several queries below compare states by their order in the enumeration, so a new state
// has to go in at the right place.
bool UpdateManager::IsConfigured() const { return GetSolver() && state_ >= State::Configured; }
bool UpdateManager::ConfigureHasBeenAttempted() const { return GetSolver() && state_ >= State::ConfigureAborted; }
// True strictly between Idle and Started.
bool UpdateManager::AwaitsStart() const { return state_ != State::Idle && !IsStarted(); }
bool UpdateManager::IsStarted() const { return state_ >= State::Started; }
bool UpdateManager::IsJustStarted() const { return state_ == State::Started; }
// A failed configure counts too, as IsConfigureFinished includes it.
bool UpdateManager::HasSolveInformation() const {
  return GetSolver() && (IsConfigureFinished() || IsSolvedOrUpdated());
}
bool UpdateManager::IsConfigureFinished() const {
  return state_ == State::ConfigureFailed || state_ == State::Configured;
}
bool UpdateManager::IsC2ConfigureOrPropagateInProgress() const {
  return state_ == State::Propagating || state_ == State::Configuring;
}
bool UpdateManager::IsInPreviewConfigure() const {
  return state_ >= State::PreviewConfigureAborted && state_ <= State::PreviewConfigured;
}
bool UpdateManager::IsPreviewConfigured() const { return state_ == State::PreviewConfigured; }
bool UpdateManager::IsPropagated() const { return state_ == State::Propagated; }
bool UpdateManager::IsUpdated() const { return state_ == State::Updated; }
bool UpdateManager::IsSolvedOrUpdated() const { return state_ >= State::Solved && state_ <= State::SnapUpdated; }
// Nothing runs yet, but a configure is marked or has been asked for.
bool UpdateManager::IsConfigureMarkWithoutOperation() const {
  return state_ == State::Idle && (marks_.HasConfigure() || isAsked_);
}

// The result is written only on refusal, so the caller has to set it beforehand. An idle edit with
// a configure mark is refused as well.
bool UpdateManager::OptionsCanBeChanged(QOR::ResultType& result) const {
  if (state_ == State::Idle && !IsConfigureMarkWithoutOperation()) return true;
  if (state_ == State::Propagating || IsPropagated()) {
    result = QOR::ResultTypePropagated;
  } else {
    result = IsInPreviewConfigure() ? QOR::ResultTypeConfigureInProgress : QOR::ResultTypeConfigureAttempted;
  }
  return false;
}

}  // namespace VOVERAD019
