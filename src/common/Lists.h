#pragma once

#include <algorithm>
#include <initializer_list>
#include <iterator>
#include <set>
#include <type_traits>
#include <vector>

namespace VOVERAD019 {

template <class List>
void RemoveEqualLists(std::vector<List>& lists, const List& list) {
  std::erase(lists, list);
}

// For short lists; what is asked often belongs in a set.
template <class List, class Value>
bool Contains(const List& list, const Value& value) {
  return std::ranges::find(list, value) != std::ranges::end(list);
}

// Takes out and adds what another list has lost and got.
template <class List>
void FollowChange(List& list, const List& before, const List& now) {
  const std::set former(before.begin(), before.end()), present(now.begin(), now.end());
  std::erase_if(list, [&](const auto& value) { return former.contains(value) && !present.contains(value); });
  std::ranges::copy_if(now, std::back_inserter(list),
                       [&](const auto& value) { return !former.contains(value) && !Contains(list, value); });
}

template <class Value>
bool IsOneOf(const Value& value, std::initializer_list<std::type_identity_t<Value>> values) {
  return Contains(values, value);
}

// What a map has under a key, or what stands for an unknown one.
template <class Map, class Key>
typename Map::mapped_type FindOr(const Map& map, const Key& key, const typename Map::mapped_type& missing) {
  const auto found = map.find(key);
  return found == map.end() ? missing : found->second;
}

// What a map of pointers has under a key, owned or not. Null for an unknown key.
template <class Map>
auto* FindOrNull(const Map& map, const typename Map::key_type& key) {
  const auto found = map.find(key);
  using Value = typename Map::mapped_type;
  if constexpr (std::is_pointer_v<Value>) {
    return found == map.end() ? Value{} : found->second;
  } else {
    return found == map.end() ? nullptr : found->second.get();
  }
}

}  // namespace VOVERAD019
