#include "update/EditMarks.h"

#include <utility>

#include "interaction/Interaction.h"
#include "update/tracking/RollbackManager.h"

namespace VOVERAD019 {

// 0 is a mark only where nothing is to be undone at all.
bool EditMarks::Begin(int& mark) {
  mark = interaction_.CreateMark();
  TakeOverCall();
  return mark || !interaction_.IsRollbackEnabled();
}

void EditMarks::Forget(int& mark) {
  if (!mark) return;
  TakeOverCall();
  interaction_.DeleteMark(mark);
  mark = 0;
}

void EditMarks::TakeOverCall() {
  if (RollbackManager* const log = interaction_.GetRollbackManager()) log->EditTakesOver();
}

bool EditMarks::ReturnTo(int mark, bool keepsSolution) {
  if (!interaction_.IsRollbackEnabled()) return true;
  if (!interaction_.GetMarkByTag(mark)) return false;
  TakeOverCall();
  isReturning_ = true;
  const bool hasReturned = interaction_.RollEditToMark(mark, keepsSolution);
  isReturning_ = false;
  return hasReturned;
}

// What a replacement has made the model forget comes back with the first of its configures.
bool EditMarks::BeginConfigure() {
  if (hasForgotten_) return true;
  int mark = 0;
  if (!Begin(mark)) return false;
  Forget(configure_);
  configure_ = mark;
  return true;
}

bool EditMarks::BeginRemoval() { return removal_ || Begin(removal_); }

bool EditMarks::BeginSteps() {
  model_ = Model::AtStart;
  return Begin(steps_);
}

bool EditMarks::BeginStepsAnew() {
  int mark = 0;
  if (!Begin(mark)) return false;
  if (!removal_) removal_ = std::exchange(steps_, 0);
  Forget(steps_);
  steps_ = mark;
  return true;
}

bool EditMarks::EndRemoval() {
  if (removal_ && !ReturnTo(removal_)) {
    model_ = Model::Unfinished;
    return false;
  }
  Forget(removal_);
  return true;
}

bool EditMarks::BeginSnap() { return Begin(snap_); }

void EditMarks::EndSnap() { Forget(snap_); }

void EditMarks::EndSteps() {
  Forget(snap_);
  Forget(steps_);
  Forget(removal_);
  model_ = Model::AtStart;
}

// The host's own objects vanish with a way back, so there is none where everything stands as at the start.
bool EditMarks::End() {
  const bool standsOtherwise = model_ == Model::Unfinished || removal_ || hasForgotten_;
  if (model_ != Model::Changed && standsOtherwise && !ReturnToStart()) return false;
  bool isAtMark = false;
  interaction_.GetCurrentMark(isAtMark);
  const bool isKept = model_ == Model::Changed && !isAtMark;  // a step may have had nothing to do
  EndSteps();
  Forget(configure_);
  hasForgotten_ = false;
  // What the host could do again led on from another model.
  if (RollbackManager* const log = interaction_.GetRollbackManager(); log && isKept) log->DropMarksAhead();
  return true;
}

bool EditMarks::ReturnToSteps(bool isNewStep) {
  const bool hasReturned = ReturnTo(steps_, !isNewStep);
  model_ = hasReturned ? Model::AtStart : Model::Unfinished;
  return hasReturned;
}

bool EditMarks::HasSnap() const { return interaction_.GetMarkByTag(snap_) != nullptr; }

// A snap follows an update that has changed the model.
bool EditMarks::ReturnFromSnap() {
  const bool hasReturned = ReturnTo(snap_);
  model_ = hasReturned ? Model::Changed : Model::Unfinished;
  return hasReturned;
}

bool EditMarks::ReturnBeforeRemoval() { return ReturnTo(removal_ ? removal_ : steps_); }

bool EditMarks::ReturnToStart() {
  if (!(hasForgotten_ ? ReturnTo(configure_) : ReturnBeforeRemoval())) return false;
  model_ = Model::AtStart;
  hasForgotten_ = false;
  return true;
}

bool EditMarks::ReturnToConfigure() {
  if (!ReturnTo(configure_)) return false;
  Forget(configure_);
  hasForgotten_ = false;
  return true;
}

bool EditMarks::LookBeforeRemoval(const std::function<void()>& look) {
  int present = 0;
  if (!Begin(present)) return false;
  const bool isBefore = ReturnBeforeRemoval();
  if (isBefore) look();
  const bool isBack = !isBefore || ReturnTo(present);
  if (!isBack) model_ = Model::Unfinished;
  Forget(present);
  return isBefore && isBack;
}

Trial::Trial(EditMarks& marks) : marks_(marks), hasBegun_(marks.Begin(mark_)) {}

Trial::~Trial() {
  if (hasBegun_) marks_.Forget(mark_);
}

bool Trial::End() { return marks_.ReturnTo(mark_); }

}  // namespace VOVERAD019
