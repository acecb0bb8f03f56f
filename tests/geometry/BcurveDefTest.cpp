/*
 * Tests the definitions of B-curves and conics: exchange with the kernel's form, equality,
 * derivative conditions, movement and validity. Most curve tests start from one cubic of a single
 * span and change a copy of it. Conditions are kept in maps by the index of their point, so a
 * point without one has no entry.
 */
#include "geometry/BcurveDef.h"

#include <gtest/gtest.h>

#include "geometry/Bezier.h"
#include "geometry/ConicDef.h"
#include "geometry/Tolerances.h"
#include "kernel/bx.h"

namespace VOVERAD019 {
namespace {

// Four points give degree 3 and the knots 0, 0, 0, 0, 1, 1, 1, 1.
BcurveDef Cubic() { return MakeBezier({{0, 0, 0}, {1, 2, 0}, {3, 2, 0}, {4, 0, 0}}); }

TEST(BcurveDef, ReadsAndWritesTheKernelsForm) {
  // Rational vertices are stored multiplied by their weight, with the weight last: 2, 4, 6, 2 is
  // the point (1, 2, 3) with weight 2.
  double vertices[] = {0, 0, 0, 1, 2, 4, 6, 2, 3, 3, 3, 1, 4, 0, 0, 1};
  double knots[] = {0, 1};
  // The kernel lists distinct knots with their multiplicities, while the definition repeats them.
  // Four points and degree 3 need 4 + 3 + 1 = 8 knots, here 4 + 4.
  int multiplicities[] = {4, 4};
  BX_BCURVE_sf_s form;
  form.degree = 3;
  form.vertexCount = 4;
  form.vertexDim = 4;
  form.rational = 1;
  form.vertices = vertices;
  form.knotCount = 2;
  form.knots = knots;
  form.multiplicities = multiplicities;

  BcurveDef curve;
  ASSERT_TRUE(curve.SetFromStandardForm(form));
  EXPECT_TRUE(ArePositionsCoincident({1, 2, 3}, curve.controlPoints[1]));
  EXPECT_EQ(2, curve.weights[1]);
  EXPECT_EQ((std::vector<double>{0, 0, 0, 0, 1, 1, 1, 1}), curve.knots);
  EXPECT_EQ(0, curve.start);
  EXPECT_EQ(1, curve.end);

  BX_BCURVE_sf_s written;
  curve.GetStandardForm(written);
  EXPECT_TRUE(std::equal(vertices, std::end(vertices), written.vertices));
  ASSERT_EQ(2, written.knotCount);
  EXPECT_EQ(4, written.multiplicities[1]);
  // The written arrays belong to the caller and go back to the kernel's own allocator.
  for (void* array : {static_cast<void*>(written.vertices), static_cast<void*>(written.knots),
                      static_cast<void*>(written.multiplicities)})
    BX_MEMORY_free(array);

  EXPECT_FALSE(BcurveDef().SetFromStandardForm({}));
}

TEST(BcurveDef, EqualWithinTheTolerances) {
  const BcurveDef curve = Cubic();
  // Points may differ by a small distance, 5e-9 but not 2e-8. Knots are held to a tighter limit,
  // and the form and range take no part in the comparison.
  const struct {
    const char* what;
    void (*change)(BcurveDef&);
    bool isEqual;
  } cases[] = {
      {"form and range", [](BcurveDef& c) { c.form = 7, c.end = 9; }, true},
      {"a point by rounding", [](BcurveDef& c) { c.controlPoints[1].x += 5e-9; }, true},
      {"a point", [](BcurveDef& c) { c.controlPoints[1].x += 2e-8; }, false},
      {"a knot", [](BcurveDef& c) { c.knots[4] += 1e-10; }, false},
      {"closed", [](BcurveDef& c) { c.isClosed = true; }, false},
      {"a condition", [](BcurveDef& c) { c.firstDerivativeMagnitudes[0] = 1; }, false},
  };
  for (const auto& c : cases) {
    BcurveDef changed = curve;
    c.change(changed);
    EXPECT_EQ(c.isEqual, curve == changed) << c.what;
  }
}

TEST(BcurveDef, ConditionsThatLackAHalf) {
  BcurveDef curve = Cubic();
  std::set<int> withoutDirection, withoutMagnitude;
  std::map<int, double> parameters;
  EXPECT_FALSE(curve.GetIncompleteDerivativeConditions(withoutDirection, withoutMagnitude, &parameters));

  // Point 3 gets a direction alone and point 1 a magnitude alone. The second derivative at point 0
  // needs both halves of the first, so 0 is in both sets.
  curve.firstDerivativeDirections[3] = GetXAxisDir();
  curve.firstDerivativeMagnitudes[1] = 2;
  curve.secondDerivatives[0] = {0, 1, 0};
  EXPECT_TRUE(curve.GetIncompleteDerivativeConditions(withoutDirection, withoutMagnitude, &parameters));
  EXPECT_EQ((std::set<int>{0, 1}), withoutDirection);
  EXPECT_EQ((std::set<int>{0, 3}), withoutMagnitude);
  // Without interpolation points only the ends have parameters.
  EXPECT_EQ((std::map<int, double>{{0, 0}, {3, 1}}), parameters);
}

TEST(BcurveDef, MovesAndMirrorsWithItsConditions) {
  BcurveDef curve = Cubic();
  curve.firstDerivativeDirections[0] = Dir(1, 2, 0);
  curve.secondDerivatives[0] = {0, 3, 0};
  BcurveDef moved = curve;
  const Xform x(Rot(GetZAxisDir(), 1), {1, 2, 3});
  moved.Transform(x);
  EXPECT_TRUE(ArePositionsCoincident(x * Vec{4, 0, 0}, moved.controlPoints[3]));
  // A derivative turns with the curve but is not shifted, so its length stays 3 in spite of the
  // translation.
  EXPECT_NEAR(3, moved.secondDerivatives[0].Length(), 1e-15);
  moved.Transform(x.Inverse());
  EXPECT_TRUE(moved == curve);

  // The mirror plane is x = 2, which takes the start from x = 0 to x = 4. A direction just has its
  // x reversed, wherever the plane lies.
  moved.Mirror({2, 0, 0}, GetXAxisDir());
  EXPECT_TRUE(ArePositionsCoincident({4, 0, 0}, moved.controlPoints[0]));
  EXPECT_TRUE(AreDirsEqual(Dir(-1, 2, 0), moved.firstDerivativeDirections[0]));
}

TEST(ConicDef, UsableWithThreePointsApart) {
  const std::vector<Vec> points = {{0, 0, 0}, {1, 1, 0}, {2, 0, 0}};
  // Three points are needed, the middle one apart from both ends, and a rho that is clearly above
  // zero.
  const struct {
    std::vector<Vec> points;
    double rho;
    bool isValid;
  } cases[] = {
      {points, 0.5, true},
      {points, 1e-9, false},
      {points, -1, false},
      {{points[0], points[0], points[2]}, 0.5, false},
      {{points[0], points[1], points[1]}, 0.5, false},
      {{points[0], points[1]}, 0.5, false},
      {{}, 0.5, false},
  };
  for (const auto& c : cases) EXPECT_EQ(c.isValid, ConicDef(c.points, c.rho).IsValid()) << c.rho;
  // Two values of rho count as equal at a difference of 1e-12, but no longer at 1e-10.
  EXPECT_TRUE(ConicDef(points, 0.5).IsEqual(ConicDef(points, 0.5 + 1e-12)));
  EXPECT_FALSE(ConicDef(points, 0.5).IsEqual(ConicDef(points, 0.5 + 1e-10)));
}

}  // namespace
}  // namespace VOVERAD019
