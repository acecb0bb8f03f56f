#pragma once

#include <cstddef>
#include <functional>
#include <unordered_map>
#include <unordered_set>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

// For what is only looked up: nobody may go through these in their own order.
struct RefDefPairHash {
  std::size_t operator()(const RefDefPair& pair) const noexcept {  // so that nobody has to keep what it answers
    return std::hash<int>()(pair.entity) * 31 + std::hash<const void*>()(pair.instance);
  }
};
template <class Value>
using LookUpByPair = std::unordered_map<RefDefPair, Value, RefDefPairHash>;
using PairLookUp = std::unordered_set<RefDefPair, RefDefPairHash>;

}  // namespace VOVERAD019
