#include <algorithm>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/model/Definitions.h"

using namespace kernel;

namespace {

std::vector<int> TagsOf(const std::vector<Difference::Item>& items, const BX_CLASS_list_s& wanted) {
  const std::span<const int> classes = Given(wanted.count, wanted.classes);
  std::vector<int> tags;
  for (const auto& item : items) {
    if (item.cls == BX_CLASS_null) continue;  // a group's link to its member
    const auto isSubclass = [&](int cls) { return IsSubclass(item.cls, cls); };
    if (classes.empty() || std::ranges::any_of(classes, isSubclass)) tags.push_back(item.tag);
  }
  return tags;
}

// The three lists in which a call tells what changed.
class ChangeLists {
 public:
  struct Place {
    int* count;
    int** entities;
  };

  template <class Options>
  ChangeLists(const Difference& difference, const Options& options, Place created, Place modified, Place deleted)
      : created_(List(options.wantNew, difference.created, options.newClasses), created.count, created.entities),
        modified_(List(options.wantModified, difference.modified, options.modifiedClasses), modified.count,
                  modified.entities),
        deleted_(List(options.wantDeleted, difference.deleted, options.deletedClasses), deleted.count,
                 deleted.entities) {}

  void Give() {
    created_.Give();
    modified_.Give();
    deleted_.Give();
  }

 private:
  static std::vector<int> List(BX_LOGICAL_t isWanted, const std::vector<Difference::Item>& items,
                               const BX_CLASS_list_s& classes) {
    return isWanted ? TagsOf(items, classes) : std::vector<int>();
  }

  OutList<int> created_, modified_, deleted_;
};

template <class Options>
bool WantsLists(const Options& options) {
  return options.wantNew || options.wantModified || options.wantDeleted;
}

// None when all classes are wanted in one of the lists.
template <class Options>
std::vector<int> WantedClasses(const Options& options) {
  std::vector<int> classes;
  for (const auto& [isWanted, list] :
       {std::pair(options.wantNew, options.newClasses), std::pair(options.wantModified, options.modifiedClasses),
        std::pair(options.wantDeleted, options.deletedClasses)}) {
    const std::span<const int> wanted = Given(list.count, list.classes);
    if (isWanted && wanted.empty()) return {};
    if (isWanted) classes.insert(classes.end(), wanted.begin(), wanted.end());
  }
  return classes;
}

const Mark& GetMark(int tag) {
  const Mark* const mark = TheModel().FindMark(tag);
  Require(mark, BX::Error::WrongEntity);
  return *mark;
}

}  // namespace

int BX_PARTITION_create_empty(int* partition) {
  return Ask(__func__, [&] { Put(partition, TheModel().CreatePartition()); });
}

int BX_PARTITION_delete(int partition, const BX_PARTITION_delete_o_s*) {
  return Roll(__func__, [&] { TheModel().DeletePartition(partition); });
}

int BX_PARTITION_set_current(int partition) {
  return Ask(__func__, [&] { TheModel().SetCurrentPartition(partition); });
}

int BX_PARTITION_ask_geoms(int partition, int* count, int** geoms) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    std::vector<int> orphans;
    for (const int tag : model.GetPartition(partition).loose) {
      if (model.Find<Geometry>(tag)) orphans.push_back(tag);
    }
    HandOut(orphans, count, geoms);
  });
}

int BX_PARTITION_make_pmark(int partition, int* pmark) {
  return Roll(__func__, [&] { Put(pmark, TheModel().MakeMark(partition)); });
}

int BX_PARTITION_make_pmark_2(int partition, const BX_PARTITION_make_pmark_o_s* options, int* pmark, int* newCount,
                              int** newEntities, int* modifiedCount, int** modifiedEntities, int* deletedCount,
                              int** deletedEntities) {
  return Roll(__func__, [&] {
    const BX_PARTITION_make_pmark_o_s chosen = Chosen(options);
    const Partition& marked = TheModel().GetPartition(partition);
    const Mark* const before = marked.Present();
    Difference since;
    if (before && WantsLists(chosen)) since = marked.Between(before, nullptr, WantedClasses(chosen));
    ChangeLists lists(since, chosen, {newCount, newEntities}, {modifiedCount, modifiedEntities},
                      {deletedCount, deletedEntities});
    Put(pmark, TheModel().MakeMark(partition));
    lists.Give();
  });
}

int BX_PARTITION_ask_pmark(int partition, int* pmark, BX_LOGICAL_t* standsAt) {
  return Ask(__func__, [&] {
    const Partition& asked = TheModel().GetPartition(partition);
    const Mark* const present = asked.Present();
    Put(pmark, present ? present->tag : 0);
    Put(standsAt, BX_LOGICAL_t(asked.StandsAtPresent()));
  });
}

int BX_PMARK_is(int tag, BX_LOGICAL_t* isMark) {
  return Ask(__func__, [&] { Put(isMark, BX_LOGICAL_t(TheModel().FindMark(tag) != nullptr)); });
}

int BX_PMARK_goto_2(int pmark, const BX_PMARK_goto_o_s* options, int* newCount, int** newEntities, int* modifiedCount,
                    int** modifiedEntities, int* deletedCount, int** deletedEntities) {
  return Roll(__func__, [&] {
    const BX_PMARK_goto_o_s chosen = Chosen(options);
    const Mark& target = GetMark(pmark);
    Difference ahead;
    if (WantsLists(chosen))
      ahead = TheModel().GetPartition(target.partition).Between(nullptr, &target, WantedClasses(chosen));
    ChangeLists lists(ahead, chosen, {newCount, newEntities}, {modifiedCount, modifiedEntities},
                      {deletedCount, deletedEntities});
    TheModel().GoTo(pmark);
    lists.Give();
  });
}

int BX_PMARK_ask_entities(int pmark, const BX_PMARK_ask_entities_o_s* options, int* newCount, int** newEntities,
                          int* modifiedCount, int** modifiedEntities, int* deletedCount, int** deletedEntities) {
  return Roll(__func__, [&] {
    const BX_PMARK_ask_entities_o_s chosen = Chosen(options);
    const Mark* older = &GetMark(pmark);
    const Mark* newer = chosen.otherMark ? &GetMark(chosen.otherMark) : nullptr;
    Require(!newer || newer->partition == older->partition);
    const Partition& partition = TheModel().GetPartition(older->partition);
    if (partition.IsOlder(newer, older)) std::swap(older, newer);
    ChangeLists(partition.Between(older, newer, WantedClasses(chosen)), chosen, {newCount, newEntities},
                {modifiedCount, modifiedEntities}, {deletedCount, deletedEntities})
        .Give();
  });
}

int BX_PMARK_delete(int count, const int* pmarks, int* notDeletedCount) {
  return Roll(__func__, [&] {
    const std::span<const int> marks = Given(count, pmarks);
    for (const int mark : marks) GetMark(mark);
    for (const int mark : marks) {
      if (TheModel().FindMark(mark)) TheModel().DeleteMark(mark);
    }
    Put(notDeletedCount, 0);
  });
}
