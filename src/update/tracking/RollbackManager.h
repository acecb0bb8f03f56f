#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "adaptors/kernel/PartitionMarks.h"
#include "common/MemoryReserve.h"
#include "update/tracking/RollbackState.h"

namespace VOVERAD019 {

class Interaction;

// The undo log of one interaction. Every mark also holds a kernel mark of each partition that the interaction works
// in, so that the model and the objects always roll together.
class RollbackManager {
 public:
  using Changes = std::map<RollableEntity*, const RollbackAction*, CreatedBefore>;

  explicit RollbackManager(Interaction& interaction);
  ~RollbackManager();

  // Reports of the objects, made before the change takes place; nothing while recording is off.
  void ObjectCreated(RollableEntity* object);
  void ObjectModified(RollableEntity* object);
  void ObjectDeleted(RollableEntity* object);

  // Marks, named by tags. 0, and no mark, when the kernel fails. Those ahead of the present one come back when the edit
  // that needed the new one has ended, unless somebody drops them before.
  int CreateMark();
  void DropMarksAhead();
  // False, and no change, when the kernel cannot roll. A tag that names no mark changes nothing. Throws half-way where
  // there is no memory to put the objects back, too: they still have to follow the bodies.
  bool RollToMark(int tag);
  bool IsRolling() const { return rollingTo_ != 0; }
  void FinishRoll();
  // The changes up to a deleted mark pass to the one after it.
  void DeleteMark(int tag);
  // 0 without marks. `isUnchanged`: nothing has happened since, to objects or bodies.
  int GetCurrentMark(bool& isUnchanged);
  const RollbackState* GetMark(int position) const;
  const RollbackState* GetMarkByTag(int tag) const;
  int GetMarkCount() const { return static_cast<int>(marks_.size()); }
  bool IsMarkState(const Entity* entity) const;
  // One action for each object: what all states after the mark come to together.
  Changes GetChangesAfterMark(int tag) const;

  // A call of the host, which can be taken back while it is under way. That ends no mark. Who changes bodies before any
  // object names their partitions, unless the call changes bodies anyway: then all that it meets are marked. In a
  // staged edit a call is its own until the edit uses one of its marks.
  void BeginCall(bool isInEdit, bool changesBodies, bool changesObjects);
  void EditTakesOver();
  bool IsInCall() const { return isInCall_; }
  bool IsCallInEdit() const { return isInEdit_; }
  const RollbackState* GetChangesOfCall() const { return isInCall_ && call_ ? open_.get() : nullptr; }  // null for none
  void EndCall();
  void TakeCallBack();                                 // can be begun again when there was no memory for it
  [[nodiscard]] bool PartitionChanges(int partition);  // false when there is no way back

  // What the host ends in a staged edit or in any callback lives on: an edit or a call at work may know it. This is for
  // when the interaction has neither.
  void ForgetEnded() { endedByHost_.clear(); }

  // Kernel partitions that roll with the marks.
  void RegisterPartition(int partition);
  std::vector<int> GetPartitions() const;
  bool IsRollingPartition(int partition) const { return partitions_.contains(partition); }

  void EnableRollback() { isRecording_ = true; }
  void DisableRollback() { isRecording_ = false; }
  bool IsRollbackEnabled() const { return isRecording_; }

 private:
  static constexpr int kNoMark = -1;

  int FindMark(int tag) const;
  void DeleteMarkAt(int position);
  void SetAside();
  void BringBack();
  void RollObjectsTo(int position);
  RollbackState& OpenState();
  void NoteCallStart();
  void TakeBack();
  void MarkForCall(int partition);
  void SeeInCall(int partition);
  void Record(RollbackAction::ActionType type, RollableEntity* object);

  Interaction& interaction_;
  std::vector<std::unique_ptr<RollbackState>> marks_;  // oldest first, each with what led to it
  std::unique_ptr<RollbackState> open_;                // changes since the newest mark or the last roll
  int current_ = kNoMark;                              // where the model stands
  std::vector<std::unique_ptr<RollbackState>> ahead_;  // of the present mark when an edit began
  int aheadOf_ = 0;                                    // that mark
  RollbackState::Pmarks partitions_;                   // registered, with a mark of that moment, 0 without marks
  bool isRecording_ = true;
  MemoryReserve reserve_;
  int rollingTo_ = 0;  // where the bodies are already

  // What was open when the call began to change something. It stands among the marks, without a tag, once the call has
  // made one itself.
  struct CallStart {
    explicit CallStart(BXUtils& kernel) : bodies(kernel) {}
    std::unique_ptr<RollbackState> open;
    int position = kNoMark;
    PartitionMarks bodies;
  };
  std::optional<CallStart> call_;  // none before the first change
  std::set<int> seenInCall_;       // partitions that the call may change
  bool isInCall_ = false;
  bool isInEdit_ = false;
  bool changesBodies_ = false;
  bool changesObjects_ = false;
  std::vector<RollableReference> endedByHost_;
};

}  // namespace VOVERAD019
