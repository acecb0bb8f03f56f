// Undo of one partition: a journal of saved records, cut by marks. Making a mark and rolling cost what changed.
#pragma once

#include <set>
#include <span>
#include <vector>

#include "kernel/model/Records.h"

namespace kernel {

class Model;

// A record on the other side of a change: what was before while the change is done, what came after once it is undone.
struct Saved {
  int tag = 0;
  int partition = 0;
  Record record;
  int followers = 0;  // with the next tags and an empty record like this one: what a call has created
};
// In the order of writing.
struct Changes : std::vector<Saved> {
  std::size_t roomy = 4096;  // a longer list drops what repeats
};

// A marked state. Marks form a tree; the model stands at one node, plus the open changes.
struct Mark {
  int tag = 0;   // 0: deleted, kept while the tree branches here
  int born = 0;  // the tag it was made with: above that of its parent
  int partition = 0;
  Mark* parent = nullptr;
  Mark *child = nullptr, *sibling = nullptr;  // the newest first
  Changes changes;                            // on the way here from the parent
};

// What differs between two states, as seen from the first; each list ascends by tag.
struct Difference {
  struct Item {
    int tag = 0;
    int cls = 0;  // BX_CLASS_..., of a deleted one as well
  };
  std::vector<Item> created, modified, deleted;
};

class Partition {
 public:
  Partition(Model& model, int tag) : model_(model), tag_(tag) {}

  int Tag() const { return tag_; }
  // Kept up by the model; caches, not state.
  std::set<int> bodies, loose;  // loose: everything that lies in no body

  void Add(const Saved& change);  // of a call that has succeeded
  bool HasMarks() const { return root_ != nullptr; }

  Mark* MakeMark(int tag);
  void GoTo(Mark* target);
  void Delete(Mark* mark);
  // The nearest mark that the present state comes from; null when there is none.
  const Mark* Present() const;
  bool StandsAtPresent() const;

  // A null mark is the present state. Of all classes, or only of some: a change of a large part leaves thousands.
  Difference Between(const Mark* from, const Mark* to, std::span<const int> classes = {}) const;
  bool IsOlder(const Mark* a, const Mark* b) const;

  // Whether one of the entities lay in another body at a mark that still lives.
  bool LayElsewhere(const std::set<int>& tags, int body);
  // No roll will touch the body's entities any more.
  void Forget(std::set<int> tags, int body);

 private:
  using States = std::vector<std::pair<int, const Record*>>;

  void Undo(Changes& changes);
  void Redo(Changes& changes);
  void Tidy(Mark* mark);
  void Replace(Mark* mark, Mark* successor);  // in the tree, and drops it
  void CollectStates(const Mark* at, std::span<const int> classes, States& states) const;
  std::vector<Changes*> Lists();  // of all marks, and the open one
  Changes TakeOpen();

  Model& model_;
  int tag_;
  Mark* root_ = nullptr;  // the model owns all marks
  Mark* here_ = nullptr;
  Changes open_;
  std::size_t newestRun_ = 0;  // where among them those stand that were created last
  std::uint64_t stretch_ = 0;  // an entity whose slot bears this number is among the open changes
};

}  // namespace kernel
