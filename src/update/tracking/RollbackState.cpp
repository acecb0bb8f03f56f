/*
 * Holds the changes between two marks, one action for each object, together with the kernel marks
 * of the partitions at its end. AddAction folds repeated changes into one action, and
 * MergePreviousState does the same for two neighbouring states. Objects and partitions roll
 * through separate methods, so the caller decides their order.
 */
#include "update/tracking/RollbackState.h"

#include <iterator>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

RollbackState::RollbackState(InteractionBase& interaction)
    : interaction_(interaction), kernel_(interaction.GetBXUtils()), number_([] {
        // Counts from 1, so the 0 that AddAction leaves on an object that came and went names no
        // state.
        static std::uint32_t last = 0;
        return ++last;
      }()) {}

RollbackState::~RollbackState() { Reopen(); }

void RollbackState::Reopen() {
  DeletePmarks();
  if (tag_) interaction_.DeleteEntityTag(std::exchange(tag_, 0));
}

void RollbackState::DeletePmarks() {
  for (const auto& [partition, pmark] : pmarks_) {
    if (pmark) kernel_.PmarkDelete(pmark);
  }
  pmarks_.clear();
}

void RollbackState::AddAction(RollbackAction::ActionType type, RollableEntity* object) {
  // Most often it has changed before, or is the newest object.
  if (type == RollbackAction::Modified && object->GetRecordedIn() == number_) return;
  const std::size_t known = actions_.size();
  const bool isNewest = known > 0 && std::prev(actions_.end())->first == object;
  // With a hint, try_emplace returns no flag, so the size tells whether the action is new. For a
  // known object no action is built, and the older copy stays.
  const auto action = isNewest ? std::prev(actions_.end()) : actions_.try_emplace(actions_.end(), object, type, object);
  object->SetRecordedIn(number_);
  if (actions_.size() > known) return;
  if (action->second.GetActionType() == RollbackAction::Created && type == RollbackAction::Deleted) {
    object->SetRecordedIn(0);
    actions_.erase(action);  // it came and went between two marks
  } else {
    action->second.AddActionType(type);
  }
}

void RollbackState::MergePreviousState(RollbackState& previous) {
  // The longer list takes in the shorter one: every tracked call ends with a merge into all that happened before it.
  const bool isPreviousLonger = previous.actions_.size() > actions_.size();
  Actions& longer = isPreviousLonger ? previous.actions_ : actions_;
  Actions& shorter = isPreviousLonger ? actions_ : previous.actions_;
  // Moves over the actions of objects that the longer list lacks. What stays in the shorter one
  // are the objects in both: with 100 and 3 actions, at most 3 are left to combine.
  longer.merge(shorter);  // needs no memory
  for (auto& [object, action] : shorter) {
    const auto known = longer.find(object);
    auto& earlier = isPreviousLonger ? known->second : action;
    auto& later = isPreviousLonger ? action : known->second;
    if (earlier.GetActionType() == RollbackAction::Created && later.GetActionType() == RollbackAction::Deleted) {
      longer.erase(known);
    } else {
      later.MergePreviousAction(earlier);
      // The combined action was built in the shorter list, which is given up, so it moves into the
      // entry of the longer one.
      if (isPreviousLonger) earlier = std::move(later);
    }
  }
  if (isPreviousLonger) actions_.swap(previous.actions_);
}

void RollbackState::Rollback() {
  // When this is begun again after a failure, actions already rolled back skip themselves.
  for (auto& [object, action] : actions_) action.Rollback();
}

void RollbackState::Rollforward() {
  for (auto& [object, action] : actions_) action.Rollforward();
}

bool RollbackState::MakePmarks(const Pmarks& registered) {
  for (const auto& [partition, first] : registered) {
    const int pmark = kernel_.PartitionMakePmark(partition);
    // A partition that no longer exists gets 0 and doesn't count as a failure; a valid one without
    // a mark undoes the whole set.
    if (!pmark && kernel_.PartitionIsValid(partition)) {
      DeletePmarks();
      return false;
    }
    pmarks_[partition] = pmark;
  }
  return true;
}

// Where there are several partitions, a mark of the present state brings back those that have rolled already.
bool RollbackState::GotoPmarks(const Pmarks& registered) const {
  std::vector<int> returns;
  bool hasRolled = true;
  for (const auto& [partition, first] : registered) {
    const auto mine = pmarks_.find(partition);
    const int present = registered.size() > 1 ? kernel_.PartitionMakePmark(partition) : 0;
    if (present) returns.push_back(present);
    // A single partition needs no mark for the return, as no other can have rolled before it
    // fails.
    const bool hasReturn = present || registered.size() == 1;
    hasRolled = hasReturn && kernel_.PmarkGoto(mine == pmarks_.end() ? first : mine->second);
    if (!hasRolled && kernel_.PartitionIsValid(partition)) break;
    hasRolled = true;
  }
  if (!hasRolled) {
    // Includes the partition that failed, so all that were touched stand where they did. The
    // temporary marks are deleted only after this.
    for (const int pmark : returns) kernel_.PmarkGoto(pmark);
  }
  if (!returns.empty()) kernel_.PmarksDelete(returns);
  return hasRolled;
}

}  // namespace VOVERAD019
