#pragma once

#include <algorithm>
#include <cmath>
#include <ranges>
#include <type_traits>

#include "host/Geometry.h"

namespace VOVERAD019 {

// Whether all numbers in it are some: no file could be read that holds another.
template <class Value>
bool IsFinite(const Value& value) {
  if constexpr (std::is_floating_point_v<Value>) {
    return std::isfinite(value);
  } else if constexpr (std::is_base_of_v<QOR::Coordinates, Value>) {
    return std::isfinite(value.x) && std::isfinite(value.y) && std::isfinite(value.z);
  } else if constexpr (std::ranges::range<const Value>) {
    return std::ranges::all_of(value, [](const auto& item) { return IsFinite(item); });
  } else {
    return true;
  }
}

}  // namespace VOVERAD019
