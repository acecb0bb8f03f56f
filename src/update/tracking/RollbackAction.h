#pragma once

#include "interaction/base/RollableEntity.h"

namespace VOVERAD019 {

// What happened to one object between two marks, with the states to put back. The object and its copies stay
// alive as long as the action does.
class RollbackAction {
 public:
  enum ActionType { Created, Modified, Deleted };

  // Takes the copy for rolling back at once, so it is made before the object changes.
  RollbackAction(ActionType type, RollableEntity* object);
  ~RollbackAction();
  RollbackAction(RollbackAction&&) = default;
  RollbackAction& operator=(RollbackAction&&) = default;

  ActionType GetActionType() const { return type_; }
  RollableEntity* GetActionObject() const { return object_.get(); }
  const RollableEntity* GetRollbackObject() const { return before_.get(); }
  const RollableEntity* GetRollforwardObject() const { return after_.get(); }

  // A later change of the same object between the same marks.
  void AddActionType(ActionType type);
  // Takes over what an earlier state holds of the same object; `earlier` is of no use afterwards.
  void MergePreviousAction(RollbackAction& earlier);

  // Both can be begun again when there was no memory for them.
  void Rollback();
  void Rollforward();

 private:
  ActionType type_;
  bool isRolledBack_ = false;
  RollableReference object_;
  RollableReference before_;  // none for a creation
  RollableReference after_;   // taken anew at every roll back
};

}  // namespace VOVERAD019
