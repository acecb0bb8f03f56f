/*
 * Covers vector normalisation, the limits of vector and direction comparison, and the construction
 * of perpendiculars and mirror images. Several cases are degenerate on purpose, such as a zero
 * vector, parallel inputs and rounded cosines.
 */
#include <gtest/gtest.h>

#include "geometry/Dir.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// Normalise returns the length and writes the direction. Squaring 3e-300 underflows and squaring
// 3e300 overflows, so a plain root of the sum of squares would fail these rows. Zero length yields
// the z direction.
TEST(Vec, NormalisesEveryLengthButZero) {
  const struct {
    Vec v;
    double length;
    Vec dir;
  } cases[] = {
      {{0, 0, 0}, 0, {0, 0, 1}},
      {{0, 0, -5}, 5, {0, 0, -1}},
      {{3e-300, 4e-300, 0}, 5e-300, {0.6, 0.8, 0}},
      {{3e300, 0, -4e300}, 5e300, {0.6, 0, -0.8}},
      {{1e-320, 0, 0}, 1e-320, {1, 0, 0}},
  };
  for (const auto& c : cases) {
    Dir dir(1, 1, 1);
    EXPECT_DOUBLE_EQ(c.length, c.v.Normalise(dir));
    EXPECT_LT((dir - c.dir).Length(), 1e-15) << c.length;
  }
}

TEST(Vec, ZeroExcludesTheLimitThatZeroLengthIncludes) {
  const Vec v{1e-8, 0, 0};
  EXPECT_FALSE(v.IsZero());
  EXPECT_TRUE(IsZeroLengthVec(v));
}

TEST(Vec, EqualInLengthAndDirection) {
  EXPECT_TRUE(AreVectorsEqual({}, {0, 0, 5e-9}));
  EXPECT_TRUE(AreVectorsEqual({1, 0, 0}, {1 + 5e-9, 0, 0}));
  EXPECT_FALSE(AreVectorsEqual({1, 0, 0}, {2, 0, 0}));
  EXPECT_FALSE(AreVectorsEqual({}, {0, 0, 1}));
  EXPECT_FALSE(AreVectorsEqual({1, 0, 0}, {-1, 0, 0}));
}

// For nearly aligned unit vectors the sideways part is about the angle, so 9e-12 passes the limit
// of 1e-11 and 1.1e-11 fails.
TEST(Dir, ComparesWithinTheAngularTolerance) {
  const Dir x(1, 0, 0);
  const struct {
    Dir other;
    bool equal, parallel, perpendicular;
  } cases[] = {
      {Dir(1, 9e-12, 0), true, true, false},   {Dir(1, 1.1e-11, 0), false, false, false},
      {Dir(-1, 9e-12, 0), false, true, false}, {Dir(-1, 1.1e-11, 0), false, false, false},
      {Dir(9e-12, 1, 0), false, false, true},  {Dir(1.1e-11, 0, 1), false, false, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.equal, AreDirsEqual(x, c.other)) << c.other.y();
    EXPECT_EQ(c.parallel, AreDirsParallel(x, c.other)) << c.other.y();
    EXPECT_EQ(c.perpendicular, AreDirsPerpendicular(x, c.other)) << c.other.x();
  }
}

TEST(Dir, PerpendicularsExistForEveryDirection) {
  const Dir first(1.1198765432198765, 0.22298765432198767, 0.33339876543219876);  // the reference direction itself
  for (const Dir& d : {Dir(1, 0, 0), Dir(0, 1, 0), Dir(0, 0, -1), Dir(1, 2, 3), first, -first}) {
    Dir u, v;
    GetOrthonormalFrame(d, u, v);
    EXPECT_TRUE(AreDirsPerpendicular(d, u));
    EXPECT_TRUE(AreDirsEqual(Dir(CrossProduct(d, u)), v));
    // Opposite directions have no cross product to normalise, so the normal falls back to the
    // arbitrary perpendicular.
    EXPECT_TRUE(AreDirsEqual(GetNormalDir(d, -d), GetArbitraryPerpendicularDir(d)));
  }
}

// Rounding can push the dot product of equal unit vectors above 1, where an arc cosine gives NaN,
// and NaN fails EXPECT_NEAR. The margin is wide because an error of 1e-16 in the cosine already
// shifts the angle by about 1e-8.
TEST(Dir, AngleOfEqualDirectionsIsANumber) {
  const Dir d(0.1, 0.7, 0.3);
  EXPECT_NEAR(0, AngleBetweenUnitDirs(d, d), 1e-7);
  EXPECT_NEAR(M_PI, AngleBetweenUnitDirs(d, -d), 1e-7);
}

TEST(Dir, Mirrors) {
  EXPECT_TRUE(AreDirsEqual(Dir(-1, 1, 0), MirrorDir(Dir(1, 1, 0), Dir(1, 0, 0))));
  // The mirror plane is x = 1, so x = 3, two units beyond it, goes to -1.
  const Vec image = Vec{3, 4, 5}.MirrorInPlane({1, 0, 0}, GetXAxisDir());
  EXPECT_TRUE(ArePositionsCoincident({-1, 4, 5}, image));
}

}  // namespace
}  // namespace VOVERAD019
