#pragma once

#include <algorithm>
#include <initializer_list>
#include <type_traits>

namespace VOVERAD019 {

// For short lists; what is asked often belongs in a set.
template <class List, class Value>
bool Contains(const List& list, const Value& value) {
  return std::ranges::find(list, value) != std::ranges::end(list);
}

template <class Value>
bool IsOneOf(const Value& value, std::initializer_list<std::type_identity_t<Value>> values) {
  return Contains(values, value);
}

}  // namespace VOVERAD019
