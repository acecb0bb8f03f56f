#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

#include "host/Enums.h"

// Tables of what is true of each type that a host can name.
namespace VOVERAD019 {

// How many there are, where they count from 0.
template <class Type>
constexpr auto CountOfTypes() {
  return std::ranges::count(std::string_view(QOR::NamesOf<Type>::enumerators), ',') + 1;
}

// Whether each type has a row, in their order.
template <class Rows>
constexpr bool HasRowForEachType(const Rows& rows) {
  int next = 0;
  return std::ssize(rows) == CountOfTypes<decltype(rows[0].type)>() &&
         std::ranges::all_of(rows, [&next](const auto& row) { return row.type == next++; });
}

}  // namespace VOVERAD019
