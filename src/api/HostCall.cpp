#include "api/HostCall.h"

#include <new>
#include <optional>

#include "adaptors/kernel/AnswerScope.h"
#include "interaction/InteractionBase.h"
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

HostCall::HostCall(bool changesBodies) {
  if (depth++ > 0) return;
  areBodiesChanged = changesBodies;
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
  isInEdit = base->IsOperationSet();
  base->GetRollbackManager()->BeginCall(isInEdit, areBodiesChanged);
}

void HostCall::Forget(const Interaction* interaction) {
  if (changed == BaseOf(interaction)) changed = nullptr;
}

void HostCall::End() {
  if (depth == 1 && changed) {
    RollbackManager& log = *changed->GetRollbackManager();
    if (log.IsInCall() && (isRefused || !answers->AreAllAnswered())) throw std::bad_alloc();
    log.EndCall();
    changed = nullptr;
  }
  hasEnded_ = true;
}

}  // namespace VOVERAD019
