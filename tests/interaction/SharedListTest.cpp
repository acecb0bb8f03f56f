/*
 * Random edits go to a shared list and a shared order, and the same edits to a std::vector and a
 * std::multimap that serve as the truth. Copies of all four are stored along the way, and now and
 * then the run goes on from an old one. The comparison waits until the end, when later edits have
 * had their chance to disturb the older copies.
 */
#include "interaction/base/SharedList.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <vector>

using namespace VOVERAD019;

// Undo keeps a copy for each mark and rolls to any of them, while the list grows, shrinks and empties.
TEST(SharedList, KeepsEachCopyAsItWas) {
  std::mt19937 random(5);
  const auto below = [&random](std::size_t end) { return static_cast<std::ptrdiff_t>(random() % end); };
  using Order = SharedOrder<std::pair<int, int>, std::less<>, KeyOfEntry>;
  struct State {
    SharedList<int> list;
    std::vector<int> expectedList;
    Order order;
    std::multimap<int, int> expectedOrder;
  } state;
  std::vector<State> marks;
  for (int i = 0; i < 60'000; ++i) {
    auto& [list, expectedList, order, expectedOrder] = state;
    // Steps 0 to 14,999 insert about 70 times in 100, the next 15,000 only 25 times, so the
    // containers shrink again.
    const bool isGrowing = i / 15'000 % 2 == 0;
    if (below(100) < (isGrowing ? 70 : 25) || list.empty()) {
      const std::ptrdiff_t place = i % 3 ? below(list.size() + 1) : static_cast<std::ptrdiff_t>(list.size());
      list.insert(list.begin() + place, i);
      expectedList.insert(expectedList.begin() + place, i);
      const std::pair entry(i % 3 ? static_cast<int>(below(5'000)) : i, i);
      order.Add(entry);
      expectedOrder.insert(entry);
    } else {
      const std::ptrdiff_t place = below(list.size());
      list.erase(list.begin() + place);
      expectedList.erase(expectedList.begin() + place);
      const int key = std::next(order.begin(), below(order.size()))->first;
      ASSERT_EQ(expectedOrder.count(key), order.EqualRange(key).size());
      order.Remove(key);
      expectedOrder.erase(expectedOrder.find(key));
    }
    // Storing comes before going back: step 0 does both, and below() would divide by zero if marks
    // were empty.
    if (i % 1'000 == 0) marks.push_back(state);
    if (i % 7'000 == 0) state = marks[below(marks.size())];
  }
  marks.push_back(state);
  for (const auto& [list, expectedList, order, expectedOrder] : marks) {
    EXPECT_TRUE(std::ranges::equal(expectedList, list));
    EXPECT_TRUE(std::equal(expectedList.rbegin(), expectedList.rend(), list.rbegin(), list.rend()));
    EXPECT_TRUE(
        std::ranges::equal(expectedOrder, order, {}, [](const auto& entry) { return std::pair<int, int>(entry); }));
  }
}
