/*
 * Keeps undo for an interaction by passing object changes and marks to a rollback manager that
 * exists only while rollback is enabled. Objects report their creation, change and deletion here,
 * a mark names a point in that log, and rolling to it restores the objects and then brings
 * tracking, the body cache and the journal into line. Without a manager the reports are dropped,
 * new marks are 0 and queries come back empty. A staged edit rolls back through a variant that
 * carries the current settings across.
 */
#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "host/Journal.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionState.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/TagManager.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/GeometricFindOptions.h"
#include "solver/SolutionChangeDataRollable.h"
#include "update/tracking/RollbackManager.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {

// Enabling twice keeps the existing manager, and with it the marks made so far.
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

// Tracking and the journal are told even when rollback is off, and then get mark 0.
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
  // Looked up before the roll, so that tracking and the journal are told only of a mark that was
  // known then. With rollback off this is false, and the roll just refreshes the body cache and
  // succeeds.
  const bool isKnown = GetMarkByTag(mark);
  if (rollbackManager_ && !rollbackManager_->RollToMark(mark)) return false;
  if (isKnown) trackingManager_->RolledToMark(mark);
  UpdateBodyToParentBodyCache();
  if (isKnown) QOR::JournalReplay::RollToMark(mark);
  return true;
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

bool Interaction::RollEditToMark(int mark, bool keepsSolution) {
  // Copies, not references, because the roll may replace the state that these are read from. They
  // are put back only after it succeeds.
  const InteractionOptions options = *state_->options;
  const InteractionCallbacks callbacks = *state_->callbacks;
  const RollableReference finding = geometricFindOptions_->Clone(), configuring = configureOptions_->Clone();
  const SolutionChangeData solution = keepsSolution ? GetCachedSolutionChangeData() : SolutionChangeData();
  if (!RollToMark(mark)) return false;
  // Change reports the interaction as modified, so equal options are left alone and add nothing to
  // the undo log.
  if (*state_->options != options) Change(state_->options) = options;
  if (*state_->callbacks != callbacks) Change(state_->callbacks) = callbacks;
  geometricFindOptions_->KeepChoices(*finding);
  configureOptions_->KeepChoices(*configuring);
  if (!solution.IsEmpty()) SetCachedSolutionChangeData(solution);
  operationsManager_->DropLostOperations();
  return true;
}

void Interaction::GetPMarkEntities(int mark, std::vector<int>& deleted, std::vector<int>& modified,
                                   std::vector<int>& created) {
  // Cleared first, so an unknown mark gives three empty lists.
  for (std::vector<int>* const entities : {&deleted, &modified, &created}) entities->clear();
  const RollbackState* const state = GetMarkByTag(mark);
  if (!state) return;
  for (const auto& [partition, pmark] : state->GetPmarks()) {
    std::vector<int> createdHere, modifiedHere, deletedHere;
    // The kernel fills created, modified, deleted, the reverse of this method's own parameters.
    // Each partition has its own pmark, and their answers are added up.
    kernel_->PmarkAskEntities(pmark, &createdHere, &modifiedHere, &deletedHere);
    Append(created, createdHere);
    Append(modified, modifiedHere);
    Append(deleted, deletedHere);
  }
}

}  // namespace VOVERAD019
