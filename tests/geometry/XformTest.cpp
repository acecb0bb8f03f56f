/*
 * Checks rotations and rigid transforms by applying them, taking them apart and putting them
 * together again. Rotations are decomposed into an axis with sine and cosine, transforms into a
 * screw motion, and both are compared under strict, default or explicit tolerances. The extracted
 * axis points opposite to the one passed to the constructor, a convention that the rebuilding
 * functions and callers have to share.
 */
#include "geometry/Xform.h"

#include <gtest/gtest.h>

#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

constexpr double kPi = 3.14159265358979323846;

// Writes the entries directly, so it can also make matrices that are no rotations, such as
// reflections and scalings.
Rot Diagonal(double x, double y, double z) {
  Rot r;
  r.m = {x, 0, 0, 0, y, 0, 0, 0, z};
  return r;
}

double Difference(const Rot& a, const Rot& b) {
  double largest = 0;
  for (int i = 0; i < 9; ++i) largest = std::fmax(largest, std::abs(a.m[i] - b.m[i]));
  return largest;
}

TEST(Rot, TurnsRightHanded) {
  const Rot quarter(GetZAxisDir(), kPi / 2);
  EXPECT_TRUE(AreDirsEqual(GetYAxisDir(), quarter * GetXAxisDir()));
  const AxisSinCos turn = quarter.GetAxisSinCos();
  // The quarter turn about z is reported as axis -z with sine +1, so a caller that assumes the
  // constructor's convention would turn the wrong way.
  EXPECT_TRUE(AreDirsEqual(Dir(0, 0, -1), turn.axis));
  EXPECT_NEAR(1, turn.sine, 1e-15);
  EXPECT_NEAR(0, turn.cosine, 1e-15);
}

// The angles crowd around 0 and pi because the sine vanishes there and the antisymmetric part of
// the matrix no longer gives a usable axis. At 0 the axis is arbitrary, so the rebuilt matrix is
// compared and not the axis.
TEST(Rot, AxisAndAngleRebuildTheMatrix) {
  const Dir axes[] = {Dir(1, 0, 0), Dir(0, -1, 0), Dir(0, 0, 1), Dir(1, 2, 3), Dir(-3, 1, -0.1), Dir(1, -1, 1)};
  for (const Dir& axis : axes) {
    for (const double angle : {0.0, 1e-12, 1e-3, 1.0, kPi - 1e-4, kPi - 1e-9, kPi - 1e-14, kPi, kPi + 1e-5, 5.0}) {
      const Rot r(axis, angle);
      const AxisSinCos turn = r.GetAxisSinCos();
      Rot rebuilt;
      rebuilt.SetFromAxisSinCos(turn.axis, turn.sine, turn.cosine);
      EXPECT_LT(Difference(r, rebuilt), 1e-14) << axis.x() << " " << angle;
      EXPECT_TRUE((r * r.GetInverse()).IsIdentity()) << angle;
    }
  }
}

TEST(Rot, TurnsOneDirectionOntoAnother) {
  const Dir x(1, 0, 0), z(0, 0, 1);
  for (const Dir& to :
       {Dir(1, 0, 0), Dir(0, 1, 0), Dir(-1, 0, 0), Dir(-1, 1e-12, 0), Dir(-1, 1e-9, 0), Dir(2, -1, 5)}) {
    // The axis is optional, and x, which cannot turn x onto anything else, must not spoil the
    // result. The cast gives the list elements one type, without which the loop would not compile.
    for (const Dir* axis : {static_cast<const Dir*>(nullptr), &z, &x}) {
      Rot r;
      r.SetRotationBetween(x, to, axis);
      EXPECT_LT((r * x - to).Length(), 1e-15) << to.x() << " " << to.y();
    }
  }
  Rot half;
  // Infinitely many half turns take x to -x; the given axis chooses among them, and z stays fixed.
  half.SetRotationBetween(x, -x, &z);
  EXPECT_TRUE(AreDirsEqual(z, half * z));
}

// The strict test rejects even a turn of 9e-12, which the default accepts. The half turn and the
// reflection have no off-diagonal entries, so only the signs on their diagonals give them away.
TEST(Rot, IdentityWithinTheTolerance) {
  const struct {
    const char* what;
    Rot r;
    bool strict, loose;
  } cases[] = {
      {"identity", Rot(), true, true},
      {"below", Rot(Dir(1, 1, 0), 9e-12), false, true},
      {"above", Rot(GetZAxisDir(), 1.1e-11), false, false},
      {"half turn", Diagonal(1, -1, -1), false, false},
      {"reflection", Diagonal(1, 1, -1), false, false},
      {"scaled, the diagonal is only looked at for its sign", Diagonal(0.5, 0.5, 0.5), true, true},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.strict, c.r.IsIdentity(true)) << c.what;
    EXPECT_EQ(c.loose, c.r.IsIdentity()) << c.what;
  }
}

TEST(Rot, NotQuiteOrthogonalMatricesStillDecompose) {
  Rot r(Dir(1, 2, 3), 0.7);
  for (int i = 0; i < 9; ++i) r.m[i] += (i % 2 ? 1 : -1) * 3e-10;
  // After the disturbance of 3e-10 a transposed matrix would miss the identity by far more than
  // 1e-15, so a true inverse is needed.
  EXPECT_LT(Difference(Rot(), r * r.GetInverse()), 1e-15);
  EXPECT_TRUE(r.IsEquivalent(Rot(Dir(1, 2, 3), 0.7), 1e-8));
  EXPECT_FALSE(r.IsEquivalent(Rot(Dir(1, 2, 3), 0.7), 1e-12));

  Rot half = Diagonal(1 + 1e-12, -1, -1 - 1e-12);  // more than a cosine can be
  const AxisSinCos turn = half.GetAxisSinCos();
  EXPECT_TRUE(AreDirsParallel(GetXAxisDir(), turn.axis));
  EXPECT_EQ(-1, turn.cosine);
}

TEST(Xform, ComposesTheSecondFirst) {
  const Xform move(Rot(), {1, 0, 0}), turn(Rot(GetZAxisDir(), kPi / 2), {});
  // The turn takes (1, 0, 0) to (0, 1, 0) and the move then gives (1, 1, 0). In the other order
  // the point first moves to (2, 0, 0) and ends at (0, 2, 0).
  EXPECT_TRUE(ArePositionsCoincident({1, 1, 0}, Xform(move, turn) * Vec{1, 0, 0}));
  EXPECT_TRUE(ArePositionsCoincident({0, 2, 0}, Xform(turn, move) * Vec{1, 0, 0}));
  EXPECT_TRUE(Xform(Xform(move, turn), Xform(move, turn).Inverse()).IsIdentity());
}

TEST(Xform, MapsFromAFrame) {
  const Xform frame({10, 0, 0}, GetYAxisDir(), GetZAxisDir(), GetXAxisDir());
  // The frame's axes are y, z and x, so the point is the origin (10, 0, 0) plus 1 along y, 2 along
  // z and 3 along x.
  EXPECT_TRUE(ArePositionsCoincident({13, 1, 2}, frame * Vec{1, 2, 3}));
}

TEST(Xform, ComparesWithinTheTolerances) {
  const Rot r(Dir(1, 2, 3), 1);
  const Xform x(r, {1, 2, 3});
  EXPECT_TRUE(x.IsEqualTo(Xform(r, {1, 2, 3 + 5e-9})));
  EXPECT_FALSE(x.IsEqualTo(Xform(r, {1, 2, 3 + 2e-8})));
  // A turn of 1e-10 is too much for the angular tolerance, although it would pass as a length.
  EXPECT_FALSE(x.IsEqualTo(Xform(Rot(Dir(1, 2, 3), 1 + 1e-10), {1, 2, 3})));
  EXPECT_TRUE(x.IsEquivalent(Xform(Rot(Dir(1, 2, 3), 1.001), {1, 2, 3.001}), 0.01, 0.01));
  EXPECT_FALSE(x.IsEquivalent(Xform(r, {1, 2, 3.1}), 0.01, 0.01));
  EXPECT_FALSE(Xform(Rot(), {0, 0, 1e-8}).HasZeroTranslation());
}

TEST(Xform, KernelMatrixAndText) {
  const Xform x(Rot(GetZAxisDir(), kPi / 2), {1, 2, 3});
  const KernelMatrix matrix = x.ToKernelTransform();
  // The matrix is stored by rows, with the translation in elements 3, 7 and 11.
  EXPECT_EQ(1, matrix[3]);
  EXPECT_EQ(3, matrix[11]);
  EXPECT_NEAR(-1, matrix[1], 1e-15);
  EXPECT_TRUE(x.IsEqualTo(Xform(matrix)));
  EXPECT_EQ("1 0 0 0  0 1 0 0  0 0 1 0  0 0 0 1  ", Xform().ToString());

  KernelMatrix half = Xform(Rot(), {2, 0, 0}).ToKernelTransform();
  // The last element divides the result: (4, 6, 8) plus (2, 0, 0) is (6, 6, 8), and half of that
  // is (3, 3, 4).
  half[15] = 2;
  Vec p{4, 6, 8};
  EXPECT_TRUE(TransformPositionByKernelMatrix(half, p));
  EXPECT_TRUE(ArePositionsCoincident({3, 3, 4}, p));
}

TEST(Xform, ScrewMotionKeepsItsAxis) {
  for (const Dir& axis : {Dir(1, 0, 0), Dir(0, 1, 0), Dir(0, 0, 1), Dir(1, -2, 3)}) {
    const Vec through{5, -3, 2};
    const Rot r(axis, 2.5);
    // Subtracting r * through keeps that point on the axis, so the remaining motion is a slide of
    // 7 along it.
    const Xform screw(r, through - r * through + 7 * axis);
    Vec point, along;
    Dir found;
    double angle;
    ASSERT_TRUE(screw.GetScrewParameters(point, found, angle, along));
    // The axis comes back reversed with the angle still positive, while the slide keeps its true
    // direction.
    EXPECT_TRUE(AreDirsEqual(-axis, found));
    EXPECT_NEAR(2.5, angle, 1e-14);
    EXPECT_LT((along - 7 * axis).Length(), 1e-14);
    // The returned point need not equal through, but being on the axis it may only be moved by the
    // slide.
    EXPECT_LT((screw * point - point - along).Length(), 1e-13);
  }
}

TEST(Xform, PureTranslationHasNoRotationAxis) {
  Vec point{9, 9, 9}, along;
  Dir axis;
  double angle;
  // Without a rotation the call returns false and leaves the point untouched, but still reports
  // the translation.
  EXPECT_FALSE(Xform(Rot(), {1, 2, 3}).GetScrewParameters(point, axis, angle, along));
  EXPECT_EQ(9, point.x);
  EXPECT_TRUE(ArePositionsCoincident({1, 2, 3}, along));
}

}  // namespace
}  // namespace VOVERAD019
