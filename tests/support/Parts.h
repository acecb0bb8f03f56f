#pragma once

#include <gtest/gtest.h>

#include <vector>

// Long tables of cases are gone through in parts, which ctest runs side by side. A test takes the number of its part.
constexpr int kParts = 8;
inline auto EachPart() { return testing::Range(0, kParts); }

// Neighbours, which often take equally long, go to different parts.
template <class Cases>
auto PartOf(const Cases& cases, int part) {
  std::vector<std::decay_t<decltype(*std::begin(cases))>> own;
  int i = 0;
  for (const auto& each : cases) {
    if (i++ % kParts == part) own.push_back(each);
  }
  return own;
}
