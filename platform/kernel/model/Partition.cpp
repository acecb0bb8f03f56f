/*
 * Keeps the history of a partition as a tree of marks: a mark holds the changes that lead to it
 * from its parent, and open_ those since here_. Swapping a list with the table turns it round, so
 * on the way from the root to here_ the lists hold older records, elsewhere newer ones. Add fills
 * the open list as calls are committed, and MakeMark closes it. GoTo undoes up to the common
 * ancestor and redoes down to the target. Comparisons read the same lists and leave the table
 * alone, while Tidy drops or joins deleted marks.
 */
#include "kernel/model/Partition.h"

#include <algorithm>
#include <functional>
#include <new>
#include <unordered_set>
#include <utility>

#include "kernel/model/Definitions.h"
#include "kernel/model/Model.h"
#include "kernel/model/TagNumbers.h"

namespace kernel {

namespace {

// One entry can stand for a run of new entities: tag 40 with 2 followers means 40, 41 and 42.
template <class Visit>
void ForEachTag(const Saved& saved, const Visit& visit) {
  for (int i = 0; i <= saved.followers; ++i) visit(saved.tag + i);
}

std::size_t CountTags(const Changes& changes) {
  std::size_t count = 0;
  for (const Saved& saved : changes) count += 1 + saved.followers;
  return count;
}

// Each created entity needs room for its record before it can be undone.
void MakeRoom(Changes& changes) {
  const std::size_t count = CountTags(changes);
  if (count == changes.size()) return;
  Changes roomy;
  // All the room is taken before an entry is moved, so a failure here leaves the list as it was.
  roomy.reserve(count);
  for (Saved& saved : changes) {
    const Saved first{saved.tag, saved.partition, {}};
    const int followers = std::exchange(saved.followers, 0);
    roomy.push_back(std::move(saved));
    for (int i = 1; i <= followers; ++i) roomy.push_back({first.tag + i, first.partition, {}});
  }
  changes.swap(roomy);
}

// One record of each tag is enough: the first while the changes are done, the last while they are undone. Those
// between are only passed through.
void DropRepeated(Changes& changes, bool isDone) {
  TagNumbers met;
  try {
    met.Reserve(CountTags(changes));
  } catch (const std::bad_alloc&) {
    changes.roomy = 2 * changes.size();  // another time
    return;
  }
  // A run stays as long as one of its tags is new. Copies of the predicate share the set by
  // reference.
  const auto isRepeated = [&](const Saved& saved) {
    bool isNew = false;
    ForEachTag(saved, [&](int tag) { isNew |= met.Add(tag); });
    return !isNew;
  };
  if (isDone) {
    std::erase_if(changes, isRepeated);
  } else {
    // Walking backwards meets the last entry of a tag first and gathers those kept at the end, in
    // their order. Then the front is cut off.
    const auto rest = std::remove_if(changes.rbegin(), changes.rend(), isRepeated);
    changes.erase(changes.begin(), rest.base());
  }
  // With 100 entries left the next pass waits for more than 200 at least, so a long list is not
  // searched at each joining.
  changes.roomy = std::max(changes.roomy, 2 * changes.size());
}

void Append(Changes& to, Changes&& more, bool isDone) {
  if (to.empty()) {
    std::swap(to, more);
    return;
  }
  to.insert(to.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
  more.clear();
  if (to.size() > to.roomy) DropRepeated(to, isDone);
}

// An entity that is none any more counts as any. Those of geometry may take another shape, so they count as one class.
bool IsOfClasses(const Record& record, std::span<const int> classes) {
  if (classes.empty() || IsEmpty(record)) return true;
  if (std::holds_alternative<Geometry>(record)) {
    // Tested the other way round than below: one wanted class within geometry lets all geometry
    // through.
    return std::ranges::any_of(classes, [](int wanted) { return IsSubclass(wanted, BX_CLASS_geom); });
  }
  const int cls = ClassOf(record);
  return std::ranges::any_of(classes, [cls](int wanted) { return IsSubclass(cls, wanted); });
}

// A parent is born before its child, so the younger of two marks cannot be the ancestor and
// climbs. With 20 and 30 both below 10, first 30 climbs, then 20. Both must belong to one tree.
const Mark* CommonAncestor(const Mark* a, const Mark* b) {
  while (a != b) {
    const Mark*& younger = a->born > b->born ? a : b;
    younger = younger->parent;
  }
  return a;
}

// A mark counts as below itself.
bool IsBelow(const Mark* mark, const Mark* above) { return CommonAncestor(mark, above) == above; }

template <class Iterator, class Swap>
void SwapAll(Iterator first, Iterator last, const Swap& swap) {
  Iterator next = first;
  try {
    // The step comes after the swap, so a record whose swap failed, and which Model::Swap has put
    // back, is not swapped again.
    for (; next != last; ++next) swap(*next);
  } catch (const std::bad_alloc&) {
    while (next != first) swap(*--next);
    throw;
  }
}

std::uint64_t RevisionOf(const Record& record) { return HeadOf(record)->revision; }

}  // namespace

void Partition::Add(const Saved& change) {
  // Without a mark there is nothing to go back to.
  if (!root_) return;
  // What has come since the last mark goes with it, and of the others the first record is enough: what they were in
  // between is of no use.
  if (!IsEmpty(change.record) && here_ && change.tag > here_->born) return;
  Model::Slot* const slot = model_.SlotOf(change.tag);
  // The slot carries the number of the stretch, so a record already kept is recognized without a
  // search.
  if (slot && slot->stretch == stretch_) return;
  if (IsEmpty(change.record)) {
    // With 57 and 2 followers in the run, tag 60 becomes the third. The index can be out of date
    // once the list has been exchanged, hence the tests of size, record and partition.
    Saved* const run = newestRun_ < open_.size() ? &open_[newestRun_] : nullptr;
    if (run && IsEmpty(run->record) && run->partition == change.partition &&
        run->tag + run->followers + 1 == change.tag) {
      ++run->followers;
      return;
    }
    newestRun_ = open_.size();
  }
  open_.push_back(change);
  if (slot) slot->stretch = stretch_;
}

Changes Partition::TakeOpen() {
  // The numbers come from the model, so no two partitions share one, and what one has kept is not
  // taken as kept by another.
  stretch_ = ++model_.stretches_;
  return std::exchange(open_, {});
}

// Both swap all records or none.
void Partition::Undo(Changes& changes) {
  // Last to first, so that of several records of one tag the oldest ends in the table. Redo runs
  // the other way and exchanges them back.
  SwapAll(changes.rbegin(), changes.rend(), [&](Saved& s) { model_.Swap(s); });
}
void Partition::Redo(Changes& changes) {
  SwapAll(changes.begin(), changes.end(), [&](Saved& s) { model_.Swap(s); });
}

Mark* Partition::MakeMark(int tag) {
  // The map does not move its marks, so pointers between them hold while others come and go.
  Mark& mark = model_.marks_[tag];
  mark.tag = mark.born = tag;
  mark.partition = tag_;
  mark.parent = here_;
  mark.sibling = std::exchange(here_ ? here_->child : root_, &mark);
  mark.changes = TakeOpen();
  here_ = &mark;
  // The parent is no longer the present mark. If it was deleted before, it may now be joined with
  // the new one.
  Tidy(mark.parent);
  return here_;
}

// There, or nowhere.
void Partition::GoTo(Mark* target) {
  struct Step {
    Changes* changes;
    void (Partition::*go)(Changes&);
    void (Partition::*goBack)(Changes&);
  };
  const Mark* const common = CommonAncestor(here_, target);
  // An undone entry takes in a single record, so runs are split first. Lists to be redone were
  // split when they were undone.
  MakeRoom(open_);
  for (Mark* mark = here_; mark != common; mark = mark->parent) MakeRoom(mark->changes);
  std::vector<Step> way = {{&open_, &Partition::Undo, &Partition::Redo}};
  for (Mark* mark = here_; mark != common; mark = mark->parent) {
    way.push_back({&mark->changes, &Partition::Undo, &Partition::Redo});
  }
  const auto turn = static_cast<std::ptrdiff_t>(way.size());
  for (Mark* mark = target; mark != common; mark = mark->parent) {
    // The climb begins at the target but redoing begins below the ancestor, so each step goes in
    // front. With 20 and 30 below 10, and 25 below 20, the way from 30 to 25 is: undo open_, undo
    // 30, redo 20, redo 25.
    way.insert(way.begin() + turn, {&mark->changes, &Partition::Redo, &Partition::Undo});
  }
  std::size_t done = 0;
  try {
    // The list that fails puts itself back, so the return begins with the one before it.
    for (; done < way.size(); ++done) (this->*way[done].go)(*way[done].changes);
  } catch (const std::bad_alloc&) {
    while (done-- > 0) (this->*way[done].goBack)(*way[done].changes);
    throw;
  }
  TakeOpen();
  Mark* const before = std::exchange(here_, target);
  // A deleted mark may have stayed just because it was the present one.
  if (before != here_) Tidy(before);
}

void Partition::Delete(Mark* mark) {
  // The field born is left alone: it remains the key in the map and still tells the age.
  mark->tag = 0;
  Tidy(mark);
}

// Drops nameless marks, or joins them with their only child, as soon as nothing depends on them. Where there is no
// memory to join them, they stay.
void Partition::Tidy(Mark* mark) try {
  while (mark && mark->tag == 0) {
    Mark *const parent = mark->parent, *const child = mark->child;
    if (!child) {
      if (mark == here_) {
        // What led to the mark and what came after it now follow on from its parent.
        Append(mark->changes, std::move(open_), true);
        open_ = std::move(mark->changes);
        here_ = parent;
      }
      // With the last mark gone there is no state left to return to.
      if (!parent) TakeOpen();
      Replace(mark, mark->sibling);
      // Having lost a child, the parent may now be ready to go as well.
      mark = parent;
    } else if (!child->sibling && mark != here_) {
      // Nobody can go above the root, so it has no changes.
      if (parent) Append(mark->changes, std::move(child->changes), IsBelow(here_, child));
      // Here_ lies either at or below the child or outside this mark, so both lists are turned the
      // same way and can be joined.
      child->changes = std::move(mark->changes);
      child->parent = parent;
      child->sibling = mark->sibling;
      // This frees the mark, so what is needed of it is taken over before.
      Replace(mark, child);
      return;
    } else {
      return;
    }
  }
} catch (const std::bad_alloc&) {
}

void Partition::Replace(Mark* mark, Mark* successor) {
  Mark** place = mark->parent ? &mark->parent->child : &root_;
  while (*place != mark) place = &(*place)->sibling;
  *place = successor;
  // Found by born, as a deleted mark has tag 0. Pointers to the mark end here.
  model_.marks_.erase(model_.marks_.find(mark->born));
}

// Climbs over deleted marks to the nearest one that still has its name, or gives null.
const Mark* Partition::Present() const {
  const Mark* mark = here_;
  while (mark && mark->tag == 0) mark = mark->parent;
  return mark;
}

// What came and went since the mark leaves nothing. The first record saved of each tag is that at the mark.
bool Partition::StandsAtPresent() const {
  if (!here_ || here_->tag == 0) return false;
  std::set<int> seen;
  return std::ranges::all_of(open_, [&](const Saved& saved) {
    bool isAtMark = true;
    ForEachTag(saved, [&](int tag) {
      // A tag met before is already settled. A new one passes just when it was created since the
      // mark and is dead by now.
      isAtMark &= !seen.insert(tag).second || (IsEmpty(saved.record) && !model_.IsLive(tag));
    });
    return isAtMark;
  });
}

// The state at a mark of all that differs from the present one: the first record met on the way from there to here.
void Partition::CollectStates(const Mark* at, std::span<const int> classes, States& states) const {
  // The states point into the lists, so they hold just until a list changes.
  const auto meet = [&](const Saved& saved) {
    if (!IsOfClasses(saved.record, classes)) return;
    ForEachTag(saved, [&](int tag) { states.emplace_back(tag, &saved.record); });
  };
  if (at) {
    const Mark* const common = CommonAncestor(at, here_);
    // Off the way to here_ the lists hold newer records, so the last of a tag is its state at the
    // mark. From the ancestor down to here_ they hold older ones, and the first counts.
    for (; at != common; at = at->parent) std::for_each(at->changes.rbegin(), at->changes.rend(), meet);
    std::vector<const Mark*> way;
    for (const Mark* step = here_; step != common; step = step->parent) way.push_back(step);
    for (auto step = way.rbegin(); step != way.rend(); ++step) std::ranges::for_each((*step)->changes, meet);
    std::ranges::for_each(open_, meet);
  }
  // Stable, so that of several records of one tag the first met stays in front and is the one
  // kept.
  std::ranges::stable_sort(states, std::less<>{}, &States::value_type::first);
  const auto repeated = std::ranges::unique(states, std::equal_to<>{}, &States::value_type::first);
  states.erase(repeated.begin(), repeated.end());
}

Difference Partition::Between(const Mark* from, const Mark* to, std::span<const int> classes) const {
  States before, after;
  CollectStates(from, classes, before);
  CollectStates(to, classes, after);

  Difference difference;
  auto b = before.begin();
  auto a = after.begin();
  while (b != before.end() || a != after.end()) {
    // Takes the smaller of the next two tags. With 12 and 15 before but just 15 after, 12 has not
    // changed between the second state and the present, so its other record comes from the table.
    const int tag = a == after.end() ? b->first : b == before.end() ? a->first : std::min(a->first, b->first);
    const Record& was = b != before.end() && b->first == tag ? *(b++)->second : model_.At(tag);
    const Record& is = a != after.end() && a->first == tag ? *(a++)->second : model_.At(tag);
    if (IsEmpty(was) && IsEmpty(is)) continue;
    if (IsEmpty(was)) {
      difference.created.push_back({tag, ClassOf(is)});
    } else if (IsEmpty(is)) {
      difference.deleted.push_back({tag, ClassOf(was)});
    } else if (RevisionOf(was) != RevisionOf(is)) {
      // An edit that did not renew the revision is not reported.
      difference.modified.push_back({tag, ClassOf(is)});
    }
  }
  return difference;
}

bool Partition::IsOlder(const Mark* a, const Mark* b) const {
  const Mark* const nodeA = a ? a : here_;
  const Mark* const nodeB = b ? b : here_;
  const Mark* const common = CommonAncestor(nodeA, nodeB);
  // Equal places are told apart by null alone: a mark is older than the present that stands at it,
  // not the reverse.
  if (nodeA == nodeB) return a != nullptr;  // the present state is the mark's, or comes after it
  if (common == nodeA) return true;
  if (common == nodeB) return false;
  // On separate branches birth decides, and the present is younger than any mark: of 20 and 30, 20
  // is older.
  return a && (!b || a->born < b->born);
}

std::vector<Changes*> Partition::Lists() {
  std::vector<Changes*> lists = {&open_};
  // The map is shared by all partitions. Deleted marks that are still in it count too, as their
  // changes can still be rolled.
  for (auto& [born, mark] : model_.marks_) {
    if (mark.partition == tag_) lists.push_back(&mark.changes);
  }
  return lists;
}

bool Partition::LayElsewhere(const std::set<int>& tags, int body) {
  for (const Changes* changes : Lists()) {
    for (const Saved& saved : *changes) {
      const Entity* const head = HeadOf(saved.record);
      // Loose and empty records do not count as lying in another body.
      if (head && head->body != body && head->body != 0 && tags.contains(saved.tag)) return true;
    }
  }
  return false;
}

void Partition::Forget(std::set<int> tags, int body) {
  // Slots still carry the old number for records that are removed here, and Add would take them as
  // kept.
  stretch_ = ++model_.stretches_;
  const std::vector<Changes*> lists = Lists();
  // This finds what lay in the body at some mark, even if it has died since. Its records can also
  // stand in lists already passed, so removing takes a second round.
  for (const Changes* changes : lists) {
    for (const Saved& saved : *changes) {
      const Entity* const head = HeadOf(saved.record);
      if (head && head->body == body) tags.insert(saved.tag);
    }
  }
  for (Changes* changes : lists) {
    // A run can hold tags that stay beside one that goes, so it is split before.
    MakeRoom(*changes);
    std::erase_if(*changes, [&](const Saved& saved) { return tags.contains(saved.tag); });
  }
}

}  // namespace kernel
