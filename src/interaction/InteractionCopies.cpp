/*
 * Saves the undoable state of an interaction in a detached copy and brings it back. CopyStateTo
 * fills an InteractionCopy from the live state and managers, and RestoreStateFrom writes the same
 * five pieces back. A piece added to one of them must be added to the other and to the saved
 * struct, or undo would lose it.
 */
#include "interaction/InteractionState.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/SelectionManager.h"
#include "relations/RelationFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// The undo copy: the state without anything that works on it.
class InteractionCopy : public RollableEntity {
 public:
  ~InteractionCopy() override = default;

  RollableReference Clone() const override { return FillCopy(new InteractionCopy); }
  void CopyStateTo(RollableEntity& target) const override {
    if (auto* const copy = dynamic_cast<InteractionCopy*>(&target)) copy->saved = saved;
  }
  void RestoreStateFrom(const RollableEntity& source) override {
    if (const auto* const copy = dynamic_cast<const InteractionCopy*>(&source)) saved = copy->saved;
  }

  struct {
    InteractionState state;
    SelectionManager selection;
    NonPersistentObjectManager nonPersistentObjects;
    RelationFinder relationFinder;
    RelationshipFinder::RollableState relationshipFinder;
  } saved;
};

}  // namespace

RollableReference Interaction::Clone() const { return FillCopy(new InteractionCopy); }

// A target of another type is left as it is.
void Interaction::CopyStateTo(RollableEntity& target) const {
  auto* const copy = dynamic_cast<InteractionCopy*>(&target);
  if (!copy) return;
  copy->saved.state = *state_;
  copy->saved.selection = *selectionManager_;
  copy->saved.nonPersistentObjects = *nonPersistentObjects_;
  copy->saved.relationFinder = *relationFinder_;
  copy->saved.relationshipFinder = relationshipFinder_->GetRollableState();
}

void Interaction::AssignFrom(const RollableEntity& copy) {
  // The update manager is not part of the copy, so it is dropped before the state changes under
  // it, unless it is to be kept.
  if (updateManager_ && !ShouldKeepUpdateManager()) updateManager_.reset();
  RestoreStateFrom(copy);
}

// A source of another type changes nothing. The managers are assigned to in place, so pointers to
// them stay valid.
void Interaction::RestoreStateFrom(const RollableEntity& source) {
  const auto* const copy = dynamic_cast<const InteractionCopy*>(&source);
  if (!copy) return;
  *state_ = copy->saved.state;
  *selectionManager_ = copy->saved.selection;
  *nonPersistentObjects_ = copy->saved.nonPersistentObjects;
  *relationFinder_ = copy->saved.relationFinder;
  relationshipFinder_->SetRollableState(copy->saved.relationshipFinder);
}

}  // namespace VOVERAD019
