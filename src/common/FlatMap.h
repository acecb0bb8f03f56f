#pragma once

#include <algorithm>
#include <utility>
#include <vector>

namespace VOVERAD019 {

// A map in one piece, in the order of its keys. It takes little room where there are thousands of small ones, and is
// filled as quickly as a list by those who know the order.
template <class Key, class Value, class Less>
class FlatMap : public std::vector<std::pair<Key, Value>> {
 public:
  auto Find(const Key& key) const {
    const auto place = std::ranges::lower_bound(*this, key, Less(), &std::pair<Key, Value>::first);
    return place == this->end() || Less()(key, place->first) ? this->end() : place;
  }
  Value& operator[](const Key& key) {
    const bool isLast = this->empty() || Less()(this->back().first, key);
    const auto place =
        isLast ? this->end() : std::ranges::lower_bound(*this, key, Less(), &std::pair<Key, Value>::first);
    const bool isKnown = place != this->end() && !Less()(key, place->first);
    return (isKnown ? place : this->insert(place, {key, Value()}))->second;
  }
  void Remove(const Key& key) {
    if (const auto place = Find(key); place != this->end()) this->erase(place);
  }
};

}  // namespace VOVERAD019
