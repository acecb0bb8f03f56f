#include "adaptors/kernel/BXUtils.h"
#include "host/Journal.h"
#include "interaction/Interaction.h"
#include "update/RollbackManager.h"
#include "update/TrackingManager.h"

namespace VOVERAD019 {

void Interaction::EnableRollback() {
  if (!rollbackManager_) rollbackManager_ = std::make_unique<RollbackManager>(*this);
}

void Interaction::DisableRollback() { rollbackManager_.reset(); }

void InteractionBase::ObjectCreated(RollableEntity* object) {
  if (!rollbackManager_) return;
  objectActionReceived_ = true;
  rollbackManager_->ObjectCreated(object);
}

void InteractionBase::ObjectModified(RollableEntity* object) {
  if (!rollbackManager_) return;
  objectActionReceived_ = true;
  rollbackManager_->ObjectModified(object);
}

void InteractionBase::ObjectDeleted(RollableEntity* object) {
  if (!rollbackManager_) return;
  objectActionReceived_ = true;
  rollbackManager_->ObjectDeleted(object);
}

int InteractionBase::CreateMark() {
  const int mark = rollbackManager_ ? rollbackManager_->CreateMark() : 0;
  trackingManager_->MarkCreated(mark);
  QOR::JournalReplay::CreateMark(mark);
  return mark;
}

void InteractionBase::DeleteMark(int mark) {
  if (rollbackManager_) rollbackManager_->DeleteMark(mark);
}

bool InteractionBase::RollToMark(int mark) {
  const bool isKnown = GetMarkByTag(mark);
  const bool hasRolled = !rollbackManager_ || rollbackManager_->RollToMark(mark);
  if (isKnown) trackingManager_->RolledToMark(mark);
  UpdateBodyToParentBodyCache();
  QOR::JournalReplay::RollToMark(mark);
  return hasRolled;
}

int InteractionBase::GetCurrentMark(bool& isUnchanged) {
  return rollbackManager_ ? rollbackManager_->GetCurrentMark(isUnchanged) : 0;
}

const RollbackState* InteractionBase::GetMark(int index) const {
  return rollbackManager_ ? rollbackManager_->GetMark(index) : nullptr;
}

const RollbackState* InteractionBase::GetMarkByTag(int mark) const {
  return rollbackManager_ ? rollbackManager_->GetMarkByTag(mark) : nullptr;
}

int InteractionBase::GetMarkCount() const { return rollbackManager_ ? rollbackManager_->GetMarkCount() : 0; }

std::map<RollableEntity*, const RollbackAction*, CreatedBefore> InteractionBase::GetChangesAfterMark(int mark) {
  return rollbackManager_ ? rollbackManager_->GetChangesAfterMark(mark) : RollbackManager::Changes();
}

bool InteractionBase::IsRollingPartition(int partition) const {
  return rollbackManager_ && rollbackManager_->IsRollingPartition(partition);
}

void InteractionBase::PartitionSetRolling(int partition) {
  if (rollbackManager_) rollbackManager_->RegisterPartition(partition);
}

void Interaction::GetPMarkEntities(int mark, std::vector<int>& deleted, std::vector<int>& modified,
                                   std::vector<int>& created) {
  for (std::vector<int>* const entities : {&deleted, &modified, &created}) entities->clear();
  const RollbackState* const state = GetMarkByTag(mark);
  if (!state) return;
  for (const auto& [partition, pmark] : state->GetPmarks()) {
    std::vector<int> createdHere, modifiedHere, deletedHere;
    kernel_->PmarkAskEntities(pmark, &createdHere, &modifiedHere, &deletedHere);
    Append(created, createdHere);
    Append(modified, modifiedHere);
    Append(deleted, deletedHere);
  }
}

}  // namespace VOVERAD019
