/*
 * Edits a list and a map at random and keeps a copy of both, with the expected content, for each
 * round. In the end each copy must still equal what it held.
 */
#include "interaction/CopyOnWrite.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <vector>

using namespace VOVERAD019;

// Undo keeps a copy for each mark, packs what it can, and rolls to any of them.
TEST(CopyOnWrite, ComesBackFromPackedCopies) {
  // A fixed seed makes a failure repeatable.
  std::mt19937 random(5);
  const auto below = [&random](std::size_t end) { return random() % end; };
  CopyOnWrite<std::vector<int>> list;
  CopyOnWrite<std::map<int, int>> map;
  struct Mark {
    CopyOnWrite<std::vector<int>> list;
    std::vector<int> expectedList;
    CopyOnWrite<std::map<int, int>> map;
    std::map<int, int> expectedMap;
  };
  std::vector<Mark> marks;
  for (int i = 0; i < 2000; ++i) list.Edit().push_back(i % 700);
  for (int i = 0; i < 400; ++i) {
    // First true in round 4, when four marks exist, so the choice is not made from none. Editing
    // then goes on from an older copy.
    if (i % 5 == 4) {
      const Mark& mark = marks[below(marks.size())];
      list = mark.list;
      map = mark.map;
    }
    marks.push_back({list, *list, map, *map});
    if (i % 3) list.Edit().erase(list->begin() + static_cast<int>(below(list->size())));
    if (i % 4) list.Edit().insert(list->begin() + static_cast<int>(below(list->size())), i);
    map.Edit()[static_cast<int>(below(900))] = i;
    // Packing in odd rounds alone mixes packed and unpacked copies.
    if (i % 2) {
      list.PackFormer();
      map.PackFormer();
    }
  }
  for (const Mark& mark : marks) {
    EXPECT_EQ(mark.expectedList, *mark.list);
    EXPECT_EQ(mark.expectedMap, *mark.map);
  }
}
