/*
 * Puts one object back to an earlier state and forward again by assigning copies into the object
 * itself, so pointers to it stay valid. The copy for going back is made on construction, the one
 * for going forward by Rollback. Creations and deletions also shift the reference count, and
 * Rollforward reverses that shift.
 */
#include "update/tracking/RollbackAction.h"

namespace VOVERAD019 {
namespace {

RollableReference Share(RollableEntity* object) {
  object->AddReference();
  return RollableReference(object);
}

}  // namespace

RollbackAction::RollbackAction(ActionType type, RollableEntity* object) : type_(type), object_(Share(object)) {
  if (type != Created) before_ = object->Clone();
}

RollbackAction::~RollbackAction() = default;

void RollbackAction::AddActionType(ActionType type) {
  if (type_ == Modified && type == Deleted) type_ = Deleted;
}

void RollbackAction::MergePreviousAction(RollbackAction& earlier) {
  if (type_ == Created) return;
  // Created and then modified is a creation as a whole, and before_ becomes empty with it.
  if (type_ == Modified) type_ = earlier.type_;  // an edit may still touch what has ended
  before_ = std::move(earlier.before_);
}

void RollbackAction::Rollback() {
  if (isRolledBack_) return;
  // Taken anew each time: a merge may have added later changes.
  if (type_ != Deleted) after_ = object_->Clone();
  if (type_ != Created) object_->AssignFrom(*before_);
  // Set after the copying, so that a second attempt after a throw starts over, but a finished roll
  // is not repeated.
  isRolledBack_ = true;
  if (type_ == Created) object_->Release();
  if (type_ == Deleted) object_->AddReference();
}

void RollbackAction::Rollforward() {
  if (!isRolledBack_) return;
  if (type_ != Deleted) object_->AssignFrom(*after_);
  isRolledBack_ = false;
  if (type_ == Created) object_->AddReference();
  if (type_ == Deleted) object_->Release();
}

}  // namespace VOVERAD019
