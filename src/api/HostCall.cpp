#include "api/HostCall.h"

#include <new>
#include <optional>

#include "adaptors/kernel/AnswerScope.h"
#include "diagnostics/InfoCollector.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "modelling/operations/OperationsManager.h"
#include "update/RollbackManager.h"
#include "update/TrackingManager.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Callbacks call in turn, and belong to the call that asks them.
int depth = 0;
bool isRefused = false;
InteractionBase* changed = nullptr;
bool isInEdit = false;  // which the host has staged before
bool areBodiesChanged = false;
bool areObjectsChanged = false;  // by the host itself, not by an edit or a find
std::optional<AnswerScope> answers;

void TakeBack(InteractionBase& interaction) {
  RollbackManager& log = *interaction.GetRollbackManager();
  if (!log.IsInCall()) return;
  interaction.DeleteModelDataCache();
  if (!isInEdit) {
    if (interaction.GetUpdateManager()) interaction.GetUpdateManager()->Clear();
    interaction.GetOperationsManager()->Clear();
  }
  log.TakeCallBack();
  interaction.GetTrackingManager()->CallTakenBack();
  interaction.UpdateBodyToParentBodyCache();
}

}  // namespace

HostCall::HostCall(bool changesBodies, bool changesObjects) {
  if (depth++ > 0) return;
  areBodiesChanged = changesBodies;
  areObjectsChanged = changesObjects;
  isRefused = false;
  changed = nullptr;
  answers.emplace();
}

HostCall::~HostCall() {
  if (!hasEnded_) isRefused = true;
  if (--depth > 0) return;
  answers.reset();
  if (!changed) return;
  try {
    TakeBack(*changed);
  } catch (const std::bad_alloc&) {
  }
}

void HostCall::Concerns(Interaction* interaction) {
  InteractionBase* const base = BaseOf(interaction);
  if (changed || !base->GetRollbackManager()) return;
  changed = base;
  base->ForgetFeatureMultipleBodyParameters();
  if (areBodiesChanged) base->GetInfoCollector().SetRefusal({});
  isInEdit = base->IsOperationSet();
  base->GetRollbackManager()->BeginCall(isInEdit, areBodiesChanged, areObjectsChanged);
}

void HostCall::Forget(const Interaction* interaction) {
  if (changed == BaseOf(interaction)) changed = nullptr;
}

void HostCall::End() {
  if (depth == 1 && changed) {
    RollbackManager& log = *changed->GetRollbackManager();
    if (log.IsInCall() && (isRefused || !answers->AreAllAnswered())) throw std::bad_alloc();
    const RollbackState* const changes = areObjectsChanged ? log.GetChangesOfCall() : nullptr;
    if (changes) changed->GetNonPersistentObjectManager().FollowHost(*changes);
    log.EndCall();
    changed = nullptr;
  }
  hasEnded_ = true;
}

}  // namespace VOVERAD019
