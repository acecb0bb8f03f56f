/*
 * Checks that the orderings treat values within the tolerance as equal and that swapping the
 * operands reverses the result.
 */
#include "geometry/ValueOrderings.h"

#include <gtest/gtest.h>

namespace VOVERAD019 {
namespace {

TEST(ValueOrderings, RoundingMakesNoDifference) {
  EXPECT_FALSE(DoubleLessThan()(1, 1 + 5e-9));
  EXPECT_TRUE(DoubleLessThan()(1, 1 + 2e-8));
  // The numbers count as equal, so the flag decides, and true sorts before false.
  EXPECT_TRUE(DoubleFlagPairLessThan()({1 + 5e-9, true}, {1, false}));
  EXPECT_FALSE(DoubleFlagPairLessThan()({1, false}, {1 + 5e-9, true}));

  const Dir a(0.5, 0.5, 1), b(0.5, 0.5 + 6e-9, 1), c(0.5 + 2e-9, 0.6, 1);
  EXPECT_FALSE(DirLessThan()(a, b) || DirLessThan()(b, a));
  EXPECT_TRUE(DirLessThan()(c, a) != DirLessThan()(a, c));
}

// Differences are first judged together: three of 9e-9 make a distance of about 1.56e-8, which is
// above the limit. In the third row the 5e-9 in x is skipped and y decides.
TEST(ValueOrderings, FirstCoordinateThatDiffersDecides) {
  const struct {
    Vec a, b;
    int expected;
  } cases[] = {
      {{0, 0, 0}, {0, 0, 9e-9}, 0},
      {{0, 0, 0}, {9e-9, 9e-9, 9e-9}, -1},  // none alone, but together apart
      {{5e-9, 1, 0}, {0, 2, 0}, -1},
      {{1, 1, 0}, {0, 2, 0}, 1},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, CompareVecs(c.a, c.b)) << c.b.x;
    EXPECT_EQ(-c.expected, CompareVecs(c.b, c.a)) << c.b.x;
  }
  // With the last argument true, opposite directions compare as equal.
  EXPECT_EQ(0, CompareDirs(Dir(1, 0, 0), Dir(-1, 0, 0), true));
  EXPECT_EQ(1, CompareDirs(Dir(1, 0, 0), Dir(-1, 0, 0), false));
}

}  // namespace
}  // namespace VOVERAD019
