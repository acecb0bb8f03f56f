#pragma once

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace VOVERAD019 {

class Instance;

// Positions in a list that do not count for one question: what other instances of its part show. Without a list, none.
class LeftOut {
 public:
  LeftOut() = default;
  // The instance that shows each, where it is one of the part; the list must outlive it.
  LeftOut(const std::vector<const Instance*>& shownBy, const Instance& own) : shownBy_(&shownBy), own_(&own) {}

  bool Has(int position) const {
    const Instance* const instance = shownBy_ ? (*shownBy_)[position] : nullptr;
    return instance && instance != own_;
  }

 private:
  const std::vector<const Instance*>* shownBy_ = nullptr;
  const Instance* own_ = nullptr;
};

// Positions in a list, sorted by a place along a line each.
class SortedPlaces {
 public:
  explicit SortedPlaces(std::vector<std::pair<double, int>> places) : sorted_(std::move(places)) {
    std::ranges::sort(sorted_);
  }

  // Well beyond the tolerance of lengths: what comes of it is compared exactly.
  static bool IsNear(double other, double place) { return std::abs(other - place) <= GetReach(place); }

  std::size_t GetSize() const { return sorted_.size(); }
  // In the order of the list, without those that are left out.
  std::vector<int> FindNear(double place, const LeftOut& leftOut = {}) const {
    std::vector<int> near;
    for (auto next = std::ranges::lower_bound(sorted_, place - GetReach(place), {}, &std::pair<double, int>::first);
         next != sorted_.end() && next->first <= place + GetReach(place); ++next) {
      if (!leftOut.Has(next->second)) near.push_back(next->second);
    }
    if (!std::ranges::is_sorted(near)) std::ranges::sort(near);  // those at one place are in order
    return near;
  }

 private:
  static double GetReach(double place) { return 1e-6 * (1 + std::abs(place)); }

  std::vector<std::pair<double, int>> sorted_;
};

}  // namespace VOVERAD019
