// The table of all entities, and the journal that puts old records back.
#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <new>
#include <type_traits>
#include <vector>

#include "kernel/model/Partition.h"
#include "kernel/model/Records.h"

namespace kernel {

// Thrown inside a call; the frame of the call undoes what was written and answers the code.
struct Refusal {
  int code;                // BX::Error
  bool isForGood = false;  // what is asked for must not be tried in another way
};
[[noreturn]] void Refuse(int code);  // apart, so that what seldom refuses stays short

class Model {
 public:
  explicit Model(int highestTag = 0);  // as if so many had been given away
  ~Model();
  Model(const Model&) = delete;
  Model& operator=(const Model&) = delete;

  // Reading. A dead tag finds null, get refuses it.
  const Record& At(int tag) const {
    const Slot* slot = SlotOf(tag);
    return slot ? slot->record : kEmpty;
  }
  bool IsLive(int tag) const { return !IsEmpty(At(tag)); }
  const Entity* Head(int tag) const { return HeadOf(At(tag)); }
  template <class T>
  const T* Find(int tag) const {
    return std::get_if<T>(&At(tag));
  }
  template <class T>
  const T& Get(int tag) const {
    if (const T* found = Find<T>(tag)) return *found;
    Refuse(BX::Error::WrongEntity);
  }

  // Writing, inside a call that changes. The reference is good until the call ends or the entity is erased.
  // Partition and body of an entity are written by Place alone.
  template <class T>
  T& Edit(int tag) {
    if constexpr (std::is_same_v<T, Entity>) {
      return EditHead(tag);
    } else {
      Get<T>(tag);
      Save(tag);
      return *std::get_if<T>(&SlotOf(tag)->record);
    }
  }
  Entity& EditHead(int tag);
  template <class T>
  int Create(int partition, int body, T record = {}) {
    record.body = body;
    return Put(partition, std::move(record));
  }
  // Any record, its body given within.
  int Put(int partition, Record record);
  void Erase(int tag);
  void Place(int tag, int partition, int body);
  // Everything of the body goes to the other partition, where it counts as created. No mark of the old one can bring
  // it back; refused when something of it lay in another body at a mark that still lives.
  void MoveBody(int body, const std::vector<int>& content, int partition);
  // Edits and renews the revision: the entity counts as modified.
  template <class T>
  T& Modify(int tag) {
    T& record = Edit<T>(tag);
    record.revision = ++clock_;
    return record;
  }
  void Touch(int tag) { EditHead(tag).revision = ++clock_; }

  // As long as it stays the same so does all that was worked out from the body. 0 in the middle of a change.
  std::uint64_t VersionOf(int body) const { return IsIdle() ? Get<Body>(body).version : 0; }
  int HighestTag() const { return highest_; }
  const std::set<int>& AttributesOf(int definition, int body) const;

  // No roll touches partitions and marks themselves.
  int CreatePartition();
  void DeletePartition(int tag);
  Partition* FindPartition(int tag) const;
  Partition& GetPartition(int tag) const;
  int CurrentPartition() const { return current_; }
  void SetCurrentPartition(int tag);
  const std::map<int, std::unique_ptr<Partition>>& Partitions() const { return partitions_; }
  const Mark* FindMark(int tag) const;

  int MakeMark(int partition);
  // To any live mark of a partition, back or forward. What changed since the last mark is lost.
  void GoTo(int mark);
  void DeleteMark(int mark);

  // The journal of the open call, for the frame of the call and for nested ones.
  std::size_t Savepoint();             // what is written from now on can be undone alone
  void UndoTo(std::size_t savepoint);  // puts back what was written since
  void Commit();                       // the outermost call has succeeded: hands its changes to their partitions
  bool IsIdle() const { return open_.empty(); }
  int SwapCount() const { return swaps_; }  // records swapped by undoing and rolling, for the proofs of its cost

  // Who keeps something worked out from faces and edges, as their boxes are, is told when one is written or swapped.
  // It may be written on without a word while its record is open.
  struct Listener {
    virtual ~Listener() = default;
    virtual void Written(int faceOrEdge) = 0;
  };
  std::unique_ptr<Listener> listener;
  bool IsOpen(int tag) const {
    const Slot* slot = SlotOf(tag);
    return slot && slot->stamp == stamp_;
  }

  // None comes again: with the last one the session is at its end, and all that makes something is refused.
  int NewTag() {
    if (highest_ == std::numeric_limits<int>::max() - 1) throw std::bad_alloc();
    return ++highest_;
  }

 private:
  friend class Partition;

  // Small: of thousands that came and went since an undo mark, a single entity may be left.
  static constexpr int kPageSize = 32;
  struct Slot {
    Record record;
    std::uint64_t stamp = 0;    // of the stretch of writing in which the record was saved last
    std::uint64_t stretch = 0;  // between two marks, in which its partition kept the record last
  };
  struct Page {
    std::array<Slot, kPageSize> slots;
    int live = 0;
  };

  // A session that runs for days uses up billions of tags, and few of them live.
  static constexpr int kShelfSize = 512;
  struct Shelf {
    std::array<std::unique_ptr<Page>, kShelfSize> pages;
    int used = 0;
  };

  Page* PageOf(int tag) const {
    const std::size_t page = static_cast<unsigned>(tag) / kPageSize, shelf = page / kShelfSize;
    return shelf < shelves_.size() && shelves_[shelf] ? shelves_[shelf]->pages[page % kShelfSize].get() : nullptr;
  }
  const Slot* SlotOf(int tag) const {
    Page* const page = PageOf(tag);
    return page ? &page->slots[static_cast<unsigned>(tag) % kPageSize] : nullptr;
  }
  Slot* SlotOf(int tag) { return const_cast<Slot*>(std::as_const(*this).SlotOf(tag)); }
  Slot& NeedSlot(int tag);
  void Save(int tag);
  void RenewVersions();
  void Swap(Saved& saved);  // with the table's record
  void Enrol(int tag, const Entity& head, bool add);
  void EnrolAttribute(int tag, const Attribute& attribute, bool add);
  void Tell(int tag, const Record& record) {
    if (listener && (std::holds_alternative<Face>(record) || std::holds_alternative<Edge>(record)))
      listener->Written(tag);
  }
  Mark& GetMark(int tag);
  void Discard(int tag);  // for good, without a trace in the journal
  void ReleasePages();

  static const Record kEmpty;
  std::vector<std::unique_ptr<Shelf>> shelves_;
  std::size_t pageCount_ = 0;
  std::map<std::pair<int, int>, std::set<int>> attributes_;  // by body and definition
  std::vector<int> emptied_;  // a tag of each page without a live record, released between calls
  Changes open_;              // of the open call, in all partitions
  struct Move {
    std::size_t at;  // place in the journal
    int body, from, to;
    std::vector<int> tags;
  };
  std::vector<Move> moves_;  // of bodies between partitions, in the open call
  std::uint64_t stamp_ = 1;
  std::uint64_t clock_ = 0;
  int highest_ = 0;
  int swaps_ = 0;

  std::map<int, std::unique_ptr<Partition>> partitions_;
  std::map<int, Mark> marks_;  // by the tags that they were made with
  std::uint64_t stretches_ = 0;
  int current_ = 0;
};

// That of the session, there at the first call. Every question begins with it.
Model& OpenModel();
extern Model* openModel;
inline Model& TheModel() { return openModel ? *openModel : OpenModel(); }

}  // namespace kernel
