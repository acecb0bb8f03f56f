#pragma once

#include <cstdint>
#include <cstdlib>
#include <vector>

namespace VOVERAD019 {

// Orders lists of small numbers by how near they come to a reference; earlier entries count ten times the next.
// The reference must outlive the sort, and no list may be shorter.
class IndexVectorDistanceLessThan {
 public:
  explicit IndexVectorDistanceLessThan(const std::vector<int>* reference) : reference_(*reference) {}

  bool operator()(const std::vector<int>& a, const std::vector<int>& b) const { return Distance(a) < Distance(b); }

 private:
  std::int64_t Distance(const std::vector<int>& values) const {
    std::int64_t distance = 0;
    for (std::size_t i = 0; i < reference_.size(); ++i) distance = 10 * distance + std::abs(values[i] - reference_[i]);
    return distance;
  }

  const std::vector<int>& reference_;
};

}  // namespace VOVERAD019
