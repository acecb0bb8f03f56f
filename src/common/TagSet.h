#pragma once

#include <algorithm>
#include <climits>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace VOVERAD019 {

// Tags that are only looked up: an edit of a large part meets thousands. They lie side by side, in no order.
class TagSet {
 public:
  bool contains(int tag) const { return count_ > 0 && slots_[PlaceOf(tag)] == tag; }
  // False for a tag that was in it.
  bool insert(int tag) {
    if (2 * count_ >= slots_.size()) Grow();
    int& slot = slots_[PlaceOf(tag)];
    if (slot == tag) return false;
    slot = tag;
    ++count_;
    return true;
  }
  template <class Iterator>
  void insert(Iterator first, Iterator last) {
    std::for_each(first, last, [this](int tag) { insert(tag); });
  }

 private:
  static constexpr int kFree = INT_MIN;

  // Of the tag, or else the free one that it would take.
  std::size_t PlaceOf(int tag) const {
    const std::size_t last = slots_.size() - 1;
    std::size_t place = (static_cast<std::uint32_t>(tag) * 0x9E3779B9u >> 7) & last;
    while (slots_[place] != tag && slots_[place] != kFree) place = (place + 1) & last;
    return place;
  }
  void Grow() {
    const std::vector<int> old =
        std::exchange(slots_, std::vector<int>(std::max<std::size_t>(8, 2 * slots_.size()), kFree));
    for (const int tag : old) {
      if (tag != kFree) slots_[PlaceOf(tag)] = tag;
    }
  }

  std::vector<int> slots_;  // a power of two, at least half of them free
  std::size_t count_ = 0;
};

}  // namespace VOVERAD019
