#pragma once

namespace VOVERAD019 {

// Its sign orders the two. A difference would not do: it may lie beyond all numbers.
template <class T>
constexpr int CompareNumbers(T a, T b) {
  return (a > b) - (a < b);
}

}  // namespace VOVERAD019
