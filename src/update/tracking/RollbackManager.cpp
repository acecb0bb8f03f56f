/*
 * Records changes of objects in an open state, closes that state into a mark on request, and rolls
 * objects and kernel partitions between marks. A state in marks_ holds the changes that led to it,
 * and current_ tells which of them the model has reached. The first change in a host call sets the
 * open state aside in call_, so that the call collects its own changes: EndCall merges the two,
 * TakeCallBack undoes the newer. Bodies roll before objects, because the kernel can refuse.
 */
#include "update/tracking/RollbackManager.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

// Putting states back is not to be recorded itself.
class RecordingPause {
 public:
  // This is a switch, not a counter: the end of an inner pause turns recording on although an
  // outer one still stands. In RollToMark nothing that must go unrecorded may therefore follow
  // FinishRoll.
  explicit RecordingPause(RollbackManager& manager) : manager_(manager) { manager_.DisableRollback(); }
  ~RecordingPause() { manager_.EnableRollback(); }
  RecordingPause(const RecordingPause&) = delete;
  RecordingPause& operator=(const RecordingPause&) = delete;

 private:
  RollbackManager& manager_;
};

// Folds a later action of an object into the one that sums up the earlier ones.
void AddChange(RollbackManager::Changes& changes, RollableEntity* object, const RollbackAction* later) {
  // The first action stays when an object is modified twice, or created and then modified. Created
  // in one state and deleted in a later one cancels out, and the object leaves the list.
  const auto [known, isFirst] = changes.emplace(object, later);
  if (isFirst) return;
  const auto before = known->second->GetActionType();
  const auto after = later->GetActionType();
  if (before == RollbackAction::Modified && after == RollbackAction::Deleted) {
    known->second = later;
  } else if (after != RollbackAction::Modified || before == RollbackAction::Deleted) {
    changes.erase(known);
  }
}

}  // namespace

RollbackManager::RollbackManager(Interaction& interaction) : interaction_(interaction) {}

RollbackManager::~RollbackManager() {
  isRecording_ = false;
  open_.reset();
  // The oldest first: what comes after a mark that has gone stays where it is.
  for (std::unique_ptr<RollbackState>& mark : marks_) mark.reset();
  // These marks were made on registration and belong to no state, so no state deletes them.
  for (const auto& [partition, pmark] : partitions_) {
    if (pmark) BaseOf(interaction_).GetBXUtils().PmarkDelete(pmark);
  }
}

RollbackState& RollbackManager::OpenState() {
  if (!open_) open_ = std::make_unique<RollbackState>(BaseOf(interaction_));
  return *open_;
}

void RollbackManager::ObjectCreated(RollableEntity* object) {
  if (!isRecording_) return;
  const auto* const tagged = object->AsTaggedEntity();
  const QOR::ObjectType type = tagged ? tagged->GetType() : QOR::ObjectTypeUnknown;
  if (type == QOR::ObjectTypeInstance) {
    const auto* const instance = static_cast<const Instance*>(tagged);
    for (const int partition : instance->GetQORPart().GetPartitions()) RegisterPartition(partition);
  } else if (const auto* const reference = ObjectCast<Reference>(tagged); reference && reference->GetEntityTag()) {
    const QORBody body = QORBody::QORBodyOfEntity(reference->GetEntityTag());
    RegisterPartition(body.IsNotNull()
                          ? body.GetPartition()
                          : BaseOf(interaction_).GetBXUtils().EntityGetPartition(reference->GetEntityTag()));
  }
  // Last: the log holds whole objects only.
  Record(RollbackAction::Created, object);
}

void RollbackManager::ObjectModified(RollableEntity* object) {
  if (isRecording_) Record(RollbackAction::Modified, object);
}

void RollbackManager::ObjectDeleted(RollableEntity* object) {
  if (!isRecording_) return;
  if ((isInCall_ && isInEdit_ && changesObjects_) || TrackingManager::IsAnyCalledBack()) {
    // The entry comes before the added reference, so that a failure to grow the list leaves no
    // stray count behind.
    endedByHost_.emplace_back(object);
    object->AddReference();
  }
  Record(RollbackAction::Deleted, object);
}

void RollbackManager::Record(RollbackAction::ActionType type, RollableEntity* object) {
  // Must come before the state is fetched. It moves the open state into call_, and otherwise the
  // first change of a call would land among the changes from before it and could not be taken back
  // alone.
  NoteCallStart();
  RollbackState& state = OpenState();  // may fail
  TrackingManager* const tracking = BaseOf(interaction_).GetTrackingManager();
  if (tracking) tracking->ObjectChanged(type, object);
  state.AddAction(type, object);
}

void RollbackManager::NoteCallStart() {
  if (!isInCall_ || !isRecording_ || call_) return;
  // Makes sure there is a state to set aside, even an empty one. From here on an empty call_->open
  // means that the call has made a mark and its start has moved into marks_.
  OpenState();
  call_.emplace(BaseOf(interaction_).GetBXUtils()).open = std::move(open_);
  // Nothing has changed yet, so the partitions met earlier in the call can still be marked in
  // their state from its beginning.
  for (const int partition : seenInCall_) MarkForCall(partition);
}

// Without memory for the mark there is no way back, and nothing may change.
void RollbackManager::MarkForCall(int partition) {
  const AnswerScope answers;
  if (!call_->bodies.Mark(partition) && !answers.AreAllAnswered()) throw std::bad_alloc();
}

void RollbackManager::BeginCall(bool isInEdit, bool changesBodies, bool changesObjects) {
  // call_ is not reset here, so EndCall or TakeCallBack has to finish one call before the next
  // begins.
  isInCall_ = true;
  isInEdit_ = isInEdit;
  changesBodies_ = changesBodies;
  changesObjects_ = changesObjects;
  seenInCall_.clear();
}

void RollbackManager::EditTakesOver() {
  if (isInEdit_) EndCall();
}

bool RollbackManager::PartitionChanges(int partition) {
  const bool rolls = isRecording_ && partition != BaseOf(interaction_).GetQORPartition(false);
  // Starts the log of the call first, so that registering marks the partition at once instead of
  // only noting it in seenInCall_.
  NoteCallStart();
  RegisterPartition(partition);
  return !rolls || !call_ || call_->bodies.GetMarks().contains(partition);
}

// Only a call that changes something pays for marks.
void RollbackManager::SeeInCall(int partition) {
  if (!isInCall_ || !isRecording_) return;
  if (changesBodies_) NoteCallStart();
  if (call_) MarkForCall(partition);
  if (!call_) seenInCall_.insert(partition);
}

void RollbackManager::EndCall() {
  isInCall_ = false;
  if (call_) {
    call_->bodies.Keep();
    if (call_->open) {
      // The call has made no mark: what was open before it goes beneath its own changes, and one
      // open state is left.
      if (open_) open_->MergePreviousState(*call_->open);
      if (!open_) open_ = std::move(call_->open);
    } else if (call_->position != kNoMark) {
      // The start of the call dissolves into the state after it. With marks at 0 and 1, a first
      // mark made in the call puts the start at 2 and itself at 3; afterwards it stands at 2 and
      // holds both sets of changes.
      DeleteMarkAt(call_->position);
    }
    call_.reset();
  }
  BringBack();
}

// Marks that the call has made are of no use any more.
void RollbackManager::TakeCallBack() {
  const RecordingPause pause(*this);
  if (call_) TakeBack();
  // Comes after TakeBack, so that the call still stands when that throws and can be taken back in
  // a second attempt.
  isInCall_ = false;
}

void RollbackManager::TakeBack() {
  const AnswerScope answers;
  const bool areBack = call_->bodies.GoBack() || call_->bodies.GoBack();
  if (!areBack && !answers.AreAllAnswered()) throw std::bad_alloc();
  // A roll left half-way is dropped, since the bodies now stand where the call began and no longer
  // at that mark.
  rollingTo_ = 0;
  // The call has deleted a present mark at or below its own start, and DeleteMarkAt has removed
  // the start with it.
  if (!call_->open && call_->position == kNoMark) {
    call_.reset();
    return;
  }
  if (!call_->open) {
    // The state at this position holds what was open before the call, so it must stay applied;
    // only what lies above it is undone. It then becomes the open state again, and its emptied
    // slot goes with the marks above.
    reserve_.Do([this] { RollObjectsTo(call_->position); });
    call_->open = std::move(marks_[call_->position]);
    while (GetMarkCount() > call_->position) marks_.pop_back();
    current_ = call_->position - 1;
  } else if (open_) {
    reserve_.Do([this] { open_->Rollback(); });
  }
  open_ = std::move(call_->open);
  call_.reset();
  BringBack();
}

// The first mark that a call makes may be the first of an edit.
void RollbackManager::SetAside() {
  if (!call_ || !call_->open || !ahead_.empty() || current_ + 1 == GetMarkCount()) return;
  const auto first = marks_.begin() + current_ + 1;
  ahead_.assign(std::make_move_iterator(first), std::make_move_iterator(marks_.end()));
  marks_.erase(first, marks_.end());
  // There is a present mark here: without marks current_ + 1 is 0, equals the count, and the
  // method has returned.
  aheadOf_ = marks_[current_]->GetTag();
}

// Needs no memory: there was room for them before.
void RollbackManager::BringBack() {
  if (ahead_.empty() || current_ == kNoMark || marks_[current_]->GetTag() != aheadOf_) return;
  if (current_ + 1 == GetMarkCount()) std::ranges::move(ahead_, std::back_inserter(marks_));
  DropMarksAhead();
}

void RollbackManager::DropMarksAhead() {
  while (!ahead_.empty()) ahead_.pop_back();
}

int RollbackManager::CreateMark() {
  NoteCallStart();
  RollbackState& mark = OpenState();
  const int tag = BaseOf(interaction_).CreateEntityTag(&mark);
  // On failure the tag is given back and the open state stays open, so its changes are not lost
  // and go into the next mark.
  if (!tag || !mark.MakePmarks(partitions_)) {
    if (tag) BaseOf(interaction_).DeleteEntityTag(tag);
    return 0;
  }
  mark.SetTag(tag);
  // Room for two more, the start of the call and the new mark, is made before states move, so
  // adding them can't fail in between. With 3 marks and room for 4 it grows to 8.
  if (marks_.capacity() < marks_.size() + 2) marks_.reserve(2 * marks_.size() + 2);
  // Has to come before the loop below, which would destroy the marks ahead.
  SetAside();
  while (GetMarkCount() > current_ + 1) marks_.pop_back();
  if (call_ && call_->open) {
    call_->position = GetMarkCount();
    marks_.push_back(std::move(call_->open));
  }
  marks_.push_back(std::move(open_));
  current_ = GetMarkCount() - 1;
  return tag;
}

// The kernel first: it can refuse, the objects can't.
bool RollbackManager::RollToMark(int tag) {
  const RecordingPause pause(*this);  // it leaves recording on
  const int target = FindMark(tag);
  if (target == kNoMark) return true;
  if (!marks_[target]->GotoPmarks(partitions_)) return false;

  if (!call_ || call_->open) EndCall();  // the call is the roll
  // Stays set when FinishRoll throws, so IsRolling reports the unfinished roll and FinishRoll can
  // be called again.
  rollingTo_ = tag;
  FinishRoll();
  return true;
}

void RollbackManager::FinishRoll() {
  const RecordingPause pause(*this);
  const int target = FindMark(rollingTo_);
  if (target != kNoMark) reserve_.Do([=, this] { RollObjectsTo(target); });
  rollingTo_ = 0;
}

void RollbackManager::RollObjectsTo(int position) {
  if (open_) open_->Rollback();
  open_.reset();
  // Going from 3 to 1 undoes the states 3 and 2; going from 1 to 3 redoes 2 and 3. current_ moves
  // only after a whole state is done, so a roll begun again resumes at the state that failed.
  for (; current_ > position; --current_) marks_[current_]->Rollback();
  for (; current_ < position; ++current_) marks_[current_ + 1]->Rollforward();
}

void RollbackManager::DeleteMark(int tag) {
  const int position = FindMark(tag);
  if (position != kNoMark) DeleteMarkAt(position);
}

void RollbackManager::DeleteMarkAt(int position) {
  if (call_ && !call_->open) {
    // Deleting the present mark removes all from there up, perhaps with the start of the call.
    // Otherwise the start moves down by one when the deleted mark lies below it: from 3 to 2 when
    // mark 1 goes.
    const bool endsWithThose = position == current_ && position <= call_->position;
    call_->position = endsWithThose ? kNoMark : call_->position - (position < call_->position);
  }
  if (marks_[position]->GetTag() == aheadOf_) DropMarksAhead();
  if (position == current_) {
    if (open_) {
      open_->MergePreviousState(*marks_[position]);
    } else {
      // Nothing has changed since the mark, so it becomes the open state itself, without its tag
      // and kernel marks.
      open_ = std::move(marks_[position]);
      open_->Reopen();
    }
    while (GetMarkCount() > position) marks_.pop_back();
    current_ = position - 1;
    return;
  }
  // Without a following mark it lay ahead of the model, and its changes go with it.
  if (position + 1 < GetMarkCount()) marks_[position + 1]->MergePreviousState(*marks_[position]);
  marks_.erase(marks_.begin() + position);
  if (position < current_) --current_;
}

int RollbackManager::GetCurrentMark(bool& isUnchanged) {
  isUnchanged = false;
  if (current_ == kNoMark) return 0;

  const RollbackState& mark = *marks_[current_];
  const auto standsAtMark = [&](const std::pair<const int, int>& registered) {
    if (!BaseOf(interaction_).GetBXUtils().PartitionIsValid(registered.first)) return true;  // deleted by the host
    const auto mine = mark.GetPmarks().find(registered.first);
    bool isAtNewest = false;
    const int newest = BaseOf(interaction_).GetBXUtils().PartitionGetPmark(registered.first, &isAtNewest);
    // A partition registered after this mark is unknown to it, so the kernel mark from its
    // registration is compared instead.
    return isAtNewest && newest == (mine == mark.GetPmarks().end() ? registered.second : mine->second);
  };
  isUnchanged =
      (!open_ || open_->GetActions().empty()) && std::all_of(partitions_.begin(), partitions_.end(), standsAtMark);
  return mark.GetTag();
}

int RollbackManager::FindMark(int tag) const {
  // Tag 0 must not be searched for: the start of a call can stand among the marks without a tag.
  if (!tag) return kNoMark;
  int position = GetMarkCount() - 1;  // mostly it is one of the newest
  while (position != kNoMark && marks_[position]->GetTag() != tag) --position;
  return position;
}

const RollbackState* RollbackManager::GetMark(int position) const {
  return position >= 0 && position < GetMarkCount() ? marks_[position].get() : nullptr;
}

const RollbackState* RollbackManager::GetMarkByTag(int tag) const { return GetMark(FindMark(tag)); }

bool RollbackManager::IsMarkState(const Entity* entity) const {
  return std::any_of(marks_.begin(), marks_.end(), [&](const auto& mark) { return mark.get() == entity; });
}

RollbackManager::Changes RollbackManager::GetChangesAfterMark(int tag) const {
  Changes changes;
  const int mark = FindMark(tag);
  const auto addAll = [&](const RollbackState& state) {
    for (const auto& [object, action] : state.GetActions()) AddChange(changes, object, &action);
  };
  if (mark != kNoMark) {
    for (int position = mark + 1; position < GetMarkCount(); ++position) addAll(*marks_[position]);
  }
  if (open_) addAll(*open_);
  // The pointers lead into the actions of the states themselves, so use them before anything is
  // recorded, merged or deleted.
  return changes;
}

void RollbackManager::RegisterPartition(int partition) {
  if (!isRecording_ || !partition || partition == BaseOf(interaction_).GetQORPartition(false)) return;
  // Comes before the return for known partitions, because each call needs its own mark of them
  // too.
  SeeInCall(partition);
  if (IsRollingPartition(partition)) return;
  // Older marks don't know this partition. Rolling to one of them takes it back to the kernel mark
  // made here.
  partitions_[partition] = marks_.empty() ? 0 : BaseOf(interaction_).GetBXUtils().PartitionMakePmark(partition);
}

std::vector<int> RollbackManager::GetPartitions() const {
  std::vector<int> partitions;
  for (const auto& [partition, pmark] : partitions_) partitions.push_back(partition);
  return partitions;
}

}  // namespace VOVERAD019
