#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "interaction/base/Entity.h"
#include "update/tracking/RollbackAction.h"

namespace VOVERAD019 {

class BXUtils;
class InteractionBase;

// The changes between two marks, at most one action for each object. A closed state is the mark at its end: it has
// a tag, and a kernel mark of every partition that rolls.
class RollbackState : public Entity {
 public:
  using Actions = std::map<RollableEntity*, RollbackAction, CreatedBefore>;
  using Pmarks = std::map<int, int>;  // kernel mark by partition

  explicit RollbackState(InteractionBase& interaction);
  ~RollbackState() override;

  const Actions& GetActions() const { return actions_; }
  int GetTag() const { return tag_; }
  void SetTag(int tag) { tag_ = tag; }

  void AddAction(RollbackAction::ActionType type, RollableEntity* object);
  void Reopen();  // is no mark any more, and takes in further changes
  // Puts the changes of the state before in front of the own ones; `previous` is to be destroyed afterwards.
  void MergePreviousState(RollbackState& previous);

  void Rollback();
  void Rollforward();

  // One for each registered partition that the host has not deleted. False, and none, when the kernel fails.
  [[nodiscard]] bool MakePmarks(const Pmarks& registered);
  // Rolls every registered partition to this mark, one registered later to where it was first seen; passes those that
  // the host has deleted. False when the kernel cannot roll one of them, and then none has rolled.
  [[nodiscard]] bool GotoPmarks(const Pmarks& registered) const;
  const Pmarks& GetPmarks() const { return pmarks_; }

 private:
  void DeletePmarks();

  InteractionBase& interaction_;
  BXUtils& kernel_;
  const std::uint32_t number_;  // what the objects of the actions are recorded in
  Actions actions_;
  Pmarks pmarks_;  // empty while the state is open
  int tag_ = 0;    // the application item that names the mark, 0 while the state is open
};

}  // namespace VOVERAD019
