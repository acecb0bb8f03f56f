/*
 * Keeps a host call whole: what it changed stands when it ends well and is taken back otherwise.
 * The outermost HostCall sets up the shared state, Concerns begins the call in the rollback log of
 * the first interaction it meets, and End closes it. A call destroyed before that is undone by the
 * destructor, or by the next FindInteraction if memory ran out.
 */
#include "api/HostCall.h"

#include <new>
#include <optional>
#include <utility>

#include "adaptors/kernel/AnswerScope.h"
#include "diagnostics/InfoCollector.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/TagManager.h"
#include "modelling/operations/OperationsManager.h"
#include "update/UpdateManager.h"
#include "update/tracking/RollbackManager.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

// Callbacks call in turn, and belong to the call that asks them.
int depth = 0;
// Set by any call, also a nested one, that goes without reaching its End. It then spoils the
// outermost call too.
bool isRefused = false;
// The interaction whose log has a call open. Still set in the outermost destructor, it means that
// there is something to take back.
InteractionBase* changed = nullptr;
bool areBodiesChanged = false;
bool areObjectsChanged = false;  // by the host itself, not by an edit or a find
std::optional<AnswerScope> answers;

void TakeBack(InteractionBase& interaction) {
  RollbackManager& log = *interaction.GetRollbackManager();
  if (!log.IsInCall()) return;
  interaction.DeleteModelDataCache();
  if (!log.IsCallInEdit()) {
    if (interaction.GetUpdateManager()) interaction.GetUpdateManager()->Clear();
    interaction.GetOperationsManager()->Clear();
  }
  interaction.GetTrackingManager()->CallTakenBack();
  interaction.UpdateBodyToParentBodyCache();
  log.TakeCallBack();
}

// What there was no memory for.
void FinishLast(InteractionBase& interaction) {
  RollbackManager* const log = interaction.GetRollbackManager();
  if (!log) return;
  if (log->IsRolling()) {
    interaction.UpdateBodyToParentBodyCache();
    log->FinishRoll();
  }
  TakeBack(interaction);
}

}  // namespace

HostCall::HostCall(bool changesBodies, bool changesObjects) {
  if (depth++ > 0) return;
  areBodiesChanged = changesBodies;
  areObjectsChanged = changesObjects;
  isRefused = false;
  answers.emplace();
}

HostCall::~HostCall() {
  if (!hasEnded_) isRefused = true;
  if (--depth > 0) return;
  answers.reset();
  InteractionBase* const unfinished = std::exchange(changed, nullptr);
  if (!unfinished) return;
  unfinished->GetInfoCollector().EndRefusedCall();
  try {
    TakeBack(*unfinished);
  } catch (const std::bad_alloc&) {  // before the next call, then
  }
}

Interaction* HostCall::FindInteraction(int tag) {
  Interaction* const interaction = TagManager::FindInteractionFromTag(tag);
  // The interaction of the running call is left out, or its own changes would be taken back
  // midway.
  if (interaction && BaseOf(interaction) != changed) FinishLast(*BaseOf(interaction));
  return interaction;
}

void HostCall::Concerns(Interaction* interaction) {
  InteractionBase* const base = BaseOf(interaction);
  RollbackManager* const log = base->GetRollbackManager();
  if (depth == 0 || !log) return;
  if (!base->IsOperationSet() && !base->GetTrackingManager()->IsCallAtWork()) log->ForgetEnded();
  if (changed) return;
  changed = base;
  base->ForgetFeatureMultipleBodyParameters();
  base->GetInfoCollector().BeginCall();
  if (areBodiesChanged) base->GetInfoCollector().SetRefusal({});
  log->BeginCall(base->IsOperationSet(), areBodiesChanged, areObjectsChanged);
}

void HostCall::Forget(const Interaction* interaction) {
  // Otherwise the destructor would reach into an interaction that has ended.
  if (changed == BaseOf(interaction)) changed = nullptr;
}

void HostCall::End(bool isRefusedByEntry) {
  if (depth == 1 && changed) {
    RollbackManager& log = *changed->GetRollbackManager();
    // Thrown while changed is set and hasEnded_ is false, so the destructor does the taking back.
    if (log.IsInCall() && (isRefused || !answers->AreAllAnswered())) throw std::bad_alloc();
    const RollbackState* const changes = areObjectsChanged ? log.GetChangesOfCall() : nullptr;
    // Before EndCall, while the changes are still those of an open call.
    if (changes) changed->GetNonPersistentObjectManager().FollowHost(*changes);
    log.EndCall();
    if (isRefusedByEntry) changed->GetInfoCollector().EndRefusedCall();
    changed = nullptr;
  }
  hasEnded_ = true;
}

}  // namespace VOVERAD019
