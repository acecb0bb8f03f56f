/*
 * Plays random edits on a model and holds what its marks, differences and rollbacks answer against
 * full copies kept beside it. RandomSession stores a Table for each mark it makes; going to that
 * mark must give the same Table again, and the differences the partition reports must equal those
 * worked out from two Tables. The later tests use a Model directly: one runs out of tags, the
 * others count record swaps. Writes come after a Savepoint or before the first mark, and a Commit
 * ends them before a mark is made or visited.
 */
#include <gtest/gtest.h>

#include <limits>
#include <map>
#include <random>

#include "kernel/model/Call.h"
#include "kernel/model/Model.h"

namespace kernel {
namespace {

// A whole copy of what a partition holds, as the journal never makes one.
struct Seen {
  std::uint64_t revision;
  int body;
  void* value;
  bool operator==(const Seen&) const = default;
};
using Table = std::map<int, Seen>;

// Asks for every tag in turn, so the result owes nothing to the journal that is under test. Erased
// tags and those of other partitions are left out; an entity that is no AppItem gets a null value.
Table TableOf(const Model& model, int partition) {
  Table table;
  for (int tag = 1; tag <= model.HighestTag(); ++tag) {
    const Entity* head = model.Head(tag);
    if (!head || head->partition != partition) continue;
    const AppItem* item = model.Find<AppItem>(tag);
    table[tag] = {head->revision, head->body, item ? item->pointer : nullptr};
  }
  return table;
}

struct Tags {
  std::vector<int> created, modified, deleted;
};

// A changed revision alone makes a tag modified, whatever its value. Both maps are walked in
// ascending order of tags, so the three lists come out sorted, and ExpectSame requires that same
// order from the partition.
Tags DifferenceOf(const Table& from, const Table& to) {
  Tags difference;
  for (const auto& [tag, seen] : from) {
    if (!to.contains(tag)) difference.deleted.push_back(tag);
    if (to.contains(tag) && to.at(tag).revision != seen.revision) difference.modified.push_back(tag);
  }
  for (const auto& [tag, seen] : to)
    if (!from.contains(tag)) difference.created.push_back(tag);
  return difference;
}

std::vector<int> TagsIn(const std::vector<Difference::Item>& items) {
  std::vector<int> tags;
  for (const auto& item : items) tags.push_back(item.tag);
  return tags;
}

void ExpectSame(const Tags& expected, const Difference& answer) {
  EXPECT_EQ(expected.created, TagsIn(answer.created));
  EXPECT_EQ(expected.modified, TagsIn(answer.modified));
  EXPECT_EQ(expected.deleted, TagsIn(answer.deleted));
}

class RandomSession {
 public:
  // The partition is asked from model_, so model_ has to stay declared ahead of partition_:
  // members are built in the order of their declaration.
  explicit RandomSession(unsigned seed) : random_(seed), partition_(model_.CurrentPartition()) {}

  void Step() {
    // Of 100 draws, 60 write, 15 make a mark, 15 go to one and 10 delete one.
    const int what = Any(100);
    if (what < 60) return Write();
    if (what < 75) {
      const int mark = model_.MakeMark(partition_);
      marks_[mark] = TableOf(model_, partition_);
      return;
    }
    // Any needs at least one thing to choose from.
    if (marks_.empty()) return;
    const auto mark = std::next(marks_.begin(), Any(static_cast<int>(marks_.size())));
    // Both may be the same mark, and then the expected difference is empty.
    const auto other = std::next(marks_.begin(), Any(static_cast<int>(marks_.size())));
    if (what < 90) {
      // The null mark stands for the present state, so both differences are asked before GoTo
      // changes what is present.
      const Partition& partition = model_.GetPartition(partition_);
      ExpectSame(DifferenceOf(TableOf(model_, partition_), mark->second),
                 partition.Between(nullptr, model_.FindMark(mark->first)));
      ExpectSame(DifferenceOf(other->second, mark->second),
                 partition.Between(model_.FindMark(other->first), model_.FindMark(mark->first)));
      model_.GoTo(mark->first);
      // No mark is dropped here, so marks made after this one must remain reachable from the
      // earlier state.
      EXPECT_EQ(mark->second, TableOf(model_, partition_));
      EXPECT_TRUE(partition.StandsAtPresent());
    } else {
      const Table before = TableOf(model_, partition_);
      model_.DeleteMark(mark->first);
      marks_.erase(mark);
      EXPECT_EQ(before, TableOf(model_, partition_));
    }
  }

  void ExpectAllMarksReachable() {
    for (const auto& [mark, table] : marks_) {
      model_.GoTo(mark);
      ASSERT_EQ(table, TableOf(model_, partition_));
      std::set<int> loose, bodies;
      // A body's record names itself as its body. Whatever does not do so is expected among the
      // loose ones.
      for (const auto& [tag, seen] : table) (seen.body == tag ? bodies : loose).insert(tag);
      EXPECT_EQ(loose, model_.GetPartition(partition_).loose);
      EXPECT_EQ(bodies, model_.GetPartition(partition_).bodies);
    }
  }

 private:
  // Both bounds of the distribution are inclusive, so Any(3) gives 0, 1 or 2. Zero as an argument
  // would make the range empty.
  int Any(int below) { return std::uniform_int_distribution(0, below - 1)(random_); }

  // One call with several writes, some of them in an inner call that fails.
  void Write() {
    model_.Savepoint();
    WriteSome();
    if (Any(3) == 0) {
      const Table before = TableOf(model_, partition_);
      const std::size_t inner = model_.Savepoint();
      WriteSome();
      // Takes back the inner writes only. Those made before the inner savepoint stay, and the ones
      // that follow join them in the same commit.
      model_.UndoTo(inner);
      EXPECT_EQ(before, TableOf(model_, partition_));
      WriteSome();
    }
    model_.Commit();
  }

  void WriteSome() {
    for (int n = 1 + Any(4); n > 0; --n) {
      // Gathered anew for each write, since the one before may have created or erased a tag.
      std::vector<int> live;
      for (const auto& [tag, seen] : TableOf(model_, partition_)) live.push_back(tag);
      const int tag = live.empty() ? 0 : live[Any(static_cast<int>(live.size()))];
      // With nothing alive the tag is 0, and the only thing left to do is to create an item.
      switch (tag ? Any(5) : 0) {
        case 0:
          model_.Create(partition_, 0, AppItem());
          break;
        case 1:
          model_.Create(partition_, 0, Body());
          break;
        case 2:
          model_.Erase(tag);
          break;
        case 3:
          model_.Touch(tag);
          break;
        default:
          // A chosen body is left as it is. The pointer is just a number from 0 to 999 that gets
          // compared and never followed.
          if (model_.Find<AppItem>(tag))
            model_.Edit<AppItem>(tag).pointer = reinterpret_cast<void*>(std::uintptr_t(Any(1000)));
      }
    }
  }

  Model model_;
  std::mt19937 random_;
  int partition_;
  std::map<int, Table> marks_;
};

TEST(Marks, BringBackEveryState) {
  for (unsigned seed = 1; seed <= 30; ++seed) {
    SCOPED_TRACE(seed);
    RandomSession session(seed);
    for (int step = 0; step < 150; ++step) session.Step();
    session.ExpectAllMarksReachable();
    // An ASSERT within the session leaves only its own function, so failures are looked up here;
    // the trace then names the first seed that failed.
    if (testing::Test::HasFailure()) return;
  }
}

// After days of work.
TEST(Marks, LeadBackWhenNoTagIsLeft) {
  // Starts so near the greatest int that the endless loop in fill soon runs out of tags.
  Model model(std::numeric_limits<int>::max() - 100);
  const int partition = model.CurrentPartition();
  const int item = model.Create(partition, 0, AppItem());
  model.Commit();
  const int mark = model.MakeMark(partition);
  model.Savepoint();
  model.Erase(item);
  const auto fill = [&] {
    while (true) model.Create(partition, 0, AppItem());
  };
  EXPECT_THROW(fill(), std::bad_alloc);
  // Running out is lasting: a second attempt must fail in the same way.
  EXPECT_THROW(model.Create(partition, 0, AppItem()), std::bad_alloc);
  model.Commit();
  // Bringing the item back has to work without any new tag.
  model.GoTo(mark);
  EXPECT_TRUE(model.IsLive(item));
}

// Records swapped by marking, changing one item and rolling back among so many.
int SwapsAmong(int items) {
  Model model;
  const int partition = model.CurrentPartition();
  int last = 0;
  for (int i = 0; i < items; ++i) last = model.Create(partition, 0, AppItem());
  model.Commit();
  const int mark = model.MakeMark(partition);
  model.Savepoint();
  model.Modify<AppItem>(last);
  model.Commit();
  // Taken after the commit, so that only the swaps made by GoTo are counted.
  const int before = model.SwapCount();
  model.GoTo(mark);
  return model.SwapCount() - before;
}

TEST(Marks, CostWhatChangedNotWhatExists) {
  EXPECT_EQ(1, SwapsAmong(10));
  EXPECT_EQ(1, SwapsAmong(100'000));
}

TEST(Marks, LongJournalsKeepOneRecordOfEach) {
  Model model;
  const int partition = model.CurrentPartition();
  const int item = model.Create(partition, 0, AppItem());
  model.Commit();
  const int first = model.MakeMark(partition);
  int value = 0;
  for (int i = 0; i < 50'000; ++i) {
    model.Savepoint();
    model.Edit<AppItem>(item).pointer = &value;
    model.Commit();
    // Makes and deletes 500 marks on the way, which must not leave records behind for each of
    // them.
    if (i % 100 == 0) model.DeleteMark(model.MakeMark(partition));
  }
  const int last = model.MakeMark(partition);
  const int before = model.SwapCount();
  model.GoTo(first);
  EXPECT_EQ(nullptr, model.Get<AppItem>(item).pointer);
  // One record for each commit would take 50,000 swaps.
  EXPECT_LT(model.SwapCount() - before, 10'000);
  model.GoTo(last);
  EXPECT_EQ(&value, model.Get<AppItem>(item).pointer);
}

}  // namespace
}  // namespace kernel
