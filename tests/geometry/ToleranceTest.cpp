/*
 * Fixes which side of each tolerance limit belongs to which predicate, for lengths, angles,
 * parameters and vectors. Values are placed just below, on or just above 1e-8 for lengths and
 * 1e-11 for angles.
 */
#include <gtest/gtest.h>

#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// The answers are computed while the table is built, and the loop only compares them. The zero
// tests include the limit on both sides. Positive means at least the tolerance, not merely above
// 0, and less means smaller by more than the tolerance. NaN compares false with everything, so it
// is not zero.
TEST(Tolerances, LimitsBelongToThePredicatesAsNamed) {
  const struct {
    const char* what;
    bool answer;
    bool expected;
  } cases[] = {
      {"zero length at the limit", IsZeroLinear(1e-8), true},
      {"zero length above", IsZeroLinear(1.01e-8), false},
      {"zero length below minus the limit", IsZeroLinear(-1.01e-8), false},
      {"equal lengths below", IsEqualLinear(1.0, 1.0 + 9.9e-9), true},
      {"equal lengths above", IsEqualLinear(1.0, 1.0 + 1.01e-8), false},
      {"less by less than the limit", IsLessLinear(1.0, 1.0 + 9.9e-9), false},
      {"less by more than the limit", IsLessLinear(1.0, 1.0 + 2e-8), true},
      {"positive at the limit", IsPositiveLinear(1e-8), true},
      {"positive below", IsPositiveLinear(5e-9), false},
      {"not negative at the limit", IsNonNegativeLinear(-1e-8), true},
      {"not negative below", IsNonNegativeLinear(-1.01e-8), false},
      {"zero angle at the limit", IsZeroAngular(-1e-11), true},
      {"zero angle below", IsZeroAngular(-1.01e-11), false},
      {"positive angle at zero", IsPositiveAngular(0), false},
      {"negative angle at the limit", IsNegativeAngular(-1e-11), true},
      {"negative angle above", IsNegativeAngular(-9e-12), false},
      {"equal parameters above", IsEqualParameter(0.5, 0.5 + 2e-11), false},
      {"zero vector at the limit", IsZeroLengthVec({0, 0, 1e-8}), true},
      {"coincident above", ArePositionsCoincident({1, 1, 1}, {1, 1, 1 + 1.1e-8}), false},
      {"not a number is nowhere zero", IsZeroLinear(NAN), false},
  };
  for (const auto& c : cases) EXPECT_EQ(c.expected, c.answer) << c.what;
}

// The tolerance applies to the angle: an offset of 1e-9 over 1000 is 1e-12 and passes, 1e-7 over
// 1000 is 1e-10 and fails, whatever the length of the other vector. A zero vector has no
// direction, so it is neither parallel nor perpendicular to anything.
TEST(Tolerances, AnglesBetweenVectorsIgnoreTheirLengths) {
  for (const double length : {1e-6, 1.0, 1e6}) {
    const Vec along{length, 0, 0};
    EXPECT_TRUE(AreVecsParallel(along, {-1000, 1e-9, 0})) << length;
    EXPECT_FALSE(AreVecsParallel(along, {1000, 1e-7, 0})) << length;
    EXPECT_TRUE(AreVecsPerpendicular(along, {1e-9, 1000, 0})) << length;
    EXPECT_FALSE(AreVecsPerpendicular(along, {1e-7, 1000, 0})) << length;
    EXPECT_FALSE(AreVecsParallel(along, {})) << length;
    EXPECT_FALSE(AreVecsPerpendicular({}, along)) << length;
  }
}

TEST(Tolerances, WholeMultiples) {
  const struct {
    double value, step;
    bool isMultiple;
    int multiple;
  } cases[] = {
      {6, 2, true, 3},      {5.999999999, 2, true, 3},   {2.0000000001, 1, true, 2},
      {5, 2, false, 2},     {-5.999999999, 2, true, -3}, {5, 0, false, 0},
      {1e300, 1, false, 0},  // more than an int can tell
  };
  for (const auto& c : cases) {
    // A value that no row expects, so a call that fails without writing the output is noticed. A
    // zero step or an oversized quotient must write 0.
    int multiple = -99;
    EXPECT_EQ(c.isMultiple, IsMultipleOfLinear(c.value, c.step, &multiple)) << c.value;
    EXPECT_EQ(c.multiple, multiple) << c.value;
  }
  // Being off by 1e-9 is within the linear tolerance but not within the angular one.
  EXPECT_FALSE(IsMultipleOfAngular(5.999999999, 2));
}

}  // namespace
}  // namespace VOVERAD019
