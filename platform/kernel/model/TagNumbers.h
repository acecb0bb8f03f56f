#pragma once

#include <bit>
#include <cstdint>
#include <utility>
#include <vector>

namespace kernel {

// Tags, each with a number, side by side: a change of a large part asks for thousands. Tag 0 is never among them.
class TagNumbers {
 public:
  // What the next calls of Add need no memory for.
  void Reserve(std::size_t tags) {
    if (2 * tags > slots_.size()) Spread(std::bit_ceil(2 * tags + 2));
  }
  // False for a tag that is known: it keeps its number.
  bool Add(int tag, int number = 0) {
    if (tag == 0) return false;
    Reserve(count_ + 1);
    Slot& slot = slots_[PlaceOf(tag)];
    if (slot.tag == tag) return false;
    slot = {tag, number};
    ++count_;
    return true;
  }
  void Set(int tag, int number) {
    if (!Add(tag, number) && tag != 0) slots_[PlaceOf(tag)].number = number;
  }
  // Null for a tag that is not known.
  const int* Find(int tag) const {
    if (count_ == 0 || tag == 0) return nullptr;
    const Slot& slot = slots_[PlaceOf(tag)];
    return slot.tag == tag ? &slot.number : nullptr;
  }
  bool contains(int tag) const { return Find(tag) != nullptr; }

 private:
  struct Slot {
    int tag = 0, number = 0;
  };

  // Of the tag, or else the free one that it would take.
  std::size_t PlaceOf(int tag) const {
    const std::size_t last = slots_.size() - 1;
    std::size_t place = (static_cast<std::uint32_t>(tag) * 0x9E3779B9u >> 7) & last;
    while (slots_[place].tag != 0 && slots_[place].tag != tag) place = (place + 1) & last;
    return place;
  }
  void Spread(std::size_t size) {
    const std::vector<Slot> old = std::exchange(slots_, std::vector<Slot>(size));
    for (const Slot& slot : old)
      if (slot.tag != 0) slots_[PlaceOf(slot.tag)] = slot;
  }

  std::vector<Slot> slots_;  // a power of two, at least half of them free
  std::size_t count_ = 0;
};

}  // namespace kernel
