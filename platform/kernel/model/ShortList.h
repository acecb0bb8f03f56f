#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <span>
#include <vector>

#include "kernel/model/TagNumbers.h"

namespace kernel {

// The items of an answer. Most answers are short, and are asked for again and again: they need no memory.
template <class T>
class ShortList {
 public:
  static constexpr std::size_t kFew = 16;

  void Add(const T& item) {
    if (count_ < kFew) {
      few_[count_] = item;
    } else {
      if (count_ == kFew) all_.assign(few_.begin(), few_.end());
      all_.push_back(item);
    }
    ++count_;
  }
  std::span<const T> Items() const { return count_ <= kFew ? std::span(few_).first(count_) : std::span<const T>(all_); }

 private:
  std::array<T, kFew> few_;  // the first ones
  std::size_t count_ = 0;
  std::vector<T> all_;  // once there are more
};

// Tags other than 0, each once, in the order of first meeting.
class UniqueTags {
 public:
  // False for one that is known.
  bool Add(int tag) {
    const std::span<const int> met = met_.Items();
    const bool areFew = met.size() < ShortList<int>::kFew;  // to look through them is quicker than any table
    if (tag == 0 || (areFew ? std::find(met.begin(), met.end(), tag) != met.end() : !seen_.Add(tag))) return false;
    met_.Add(tag);
    if (areFew && met.size() + 1 == ShortList<int>::kFew)
      for (const int known : met_.Items()) seen_.Add(known);
    return true;
  }
  // Before all others: it counts as known, and is none of the answer.
  void Hide(int tag) { hidden_ += Add(tag); }
  std::span<const int> Tags() const { return met_.Items().subspan(hidden_); }

 private:
  ShortList<int> met_;
  std::size_t hidden_ = 0;
  TagNumbers seen_;  // all, once there are more than a few
};

}  // namespace kernel
