/*
 * Checks that nested groups pass between host arrays and vectors with their order and empty groups
 * kept.
 */
#include "interaction/base/HostArrays.h"

#include <gtest/gtest.h>

namespace VOVERAD019 {
namespace {

TEST(HostArrays, ConvertGroupsAndReplaceWhatWasThere) {
  const QOR::Array<QOR::Array<int>> groups = {{1, 2}, {}, {3}};
  const std::vector<std::vector<int>> expected = {{1, 2}, {}, {3}};
  EXPECT_EQ(expected, FromHost(groups));

  // The 9 must vanish, since the output is replaced and not extended.
  QOR::Array<QOR::Array<int>> output = {{9}};
  ToHost(expected, &output);
  EXPECT_EQ(groups, output);
  // A null output is allowed and ignored.
  ToHost(expected, static_cast<QOR::Array<QOR::Array<int>>*>(nullptr));
}

}  // namespace
}  // namespace VOVERAD019
