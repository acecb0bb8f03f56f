/*
 * Checks how splines take part in relations: points that lie on them, lines that touch them,
 * circles that share their curvature, and curves that follow their holders. The tests share one
 * parabola whose exact places, slopes and radii are easy to work out. Most build an app, add
 * shapes and bonds, evaluate, and compare the start plus the move with the exact answer. Several
 * fix the curve parameter that belongs to a bond, so that the contact cannot slide along the
 * curve.
 */
#include <gtest/gtest.h>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;
constexpr double kSplineClose = 1e-8;

// y = x^2 / 10 for x from 0 to 12, as a cubic.
const std::vector<Point> kParabola = {{0, 0, 0}, {4, 0, 0}, {8, 4.8, 0}, {12, 14.4, 0}};

// The shape itself keeps its start; where it stands now is that start taken through its move.
Point PlaceOf(const App& app, const Geometry& point) { return app.MoveOf(point)(point.point); }

TEST(ConstraintSplines, APointStaysOnACurveWhileItIsDragged) {
  App app;
  auto& curve = app.Fixed(app.AddSpline(kParabola));
  auto& wall = app.Fixed(app.AddPlane({}, {1, 0, 0}));
  // The point starts on the curve and 3 from the wall, so the first evaluation has nothing to
  // move.
  auto& point = app.AddPoint({3, 0.9, 0});
  auto& on = app.Add({.type = DType::Coincident, .ends = {&point, &curve}});
  auto& distance = app.AddDistance(wall, point, 3, false);
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(point).change);
  for (const double x : {4.0, 9.0, 1.0}) {
    // The bond is a reference into the app, so the new value counts from the next evaluation on.
    distance.value = x;
    app.Evaluate();
    EXPECT_NEAR(x, PlaceOf(app, point).x, kSplineClose);
    EXPECT_NEAR(x * x / 10, PlaceOf(app, point).y, kSplineClose);
    // The control points are evenly spaced in x, which makes x = 12 t: x = 9 lies at t = 0.75,
    // where y is 8.1.
    EXPECT_NEAR(x / 12, app.system.help_parameter(curve.node, on.d), kSplineClose);
    EXPECT_EQ(GStatus::WellDefined, app.Status(point));
  }
}

TEST(ConstraintSplines, ARigidCurveMovesWithItsPointAndIsReadBack) {
  App app;
  auto& curve = app.AddSpline(kParabola);
  auto& point = app.Fixed(app.AddPoint({0, 0, 7}));
  auto& on = app.Add({.type = DType::Coincident, .ends = {&point, &curve}});
  // With its parameter held, the curve has to come to the fixed point and cannot slide past it.
  app.system.fix(app.system.parameter_node(&on, curve.node, on.d));
  app.Evaluate();
  // Room for 4 control points of 3 coordinates each, and for the 4 + 3 + 1 knots of a cubic.
  double points[12] = {}, knots[8] = {};
  QS3X_QSN3_bs_data data{.mask = 0x1F00, .knots = knots, .points = points};
  EXPECT_EQ(QS3X_QSN3_bs_status::Success, app.system.enquire_spline(curve.node, data));
  EXPECT_EQ(4, data.count);
  for (int i = 0; i < 4; ++i) {
    EXPECT_NEAR(kParabola[i].x, points[3 * i], kSplineClose);
    // The whole curve rose by 7 to reach the point, while its x values stayed.
    EXPECT_NEAR(7, points[3 * i + 2], kSplineClose);
  }
  EXPECT_EQ(1, knots[7]);
}

TEST(ConstraintSplines, ALineTouchesACurveWhereItHasItsDirection) {
  App app;
  auto& curve = app.Fixed(app.AddSpline(kParabola));
  auto& line = app.AddLine({5, -3, 0}, {1, 1, 0});
  auto& slanted = app.Fixed(app.AddLine({}, {1, 1, 0}));
  app.Add({.type = DType::Parallel, .ends = {&slanted, &line}});
  app.Add({.type = DType::Tangent, .ends = {&curve, &line}});
  app.Evaluate();
  // y = x^2 / 10 rises as fast as it goes at (5, 2.5).
  const Point place = PlaceOf(app, line);
  // The line may still slide along itself, so y - x is compared, which is the same all along it:
  // 2.5 - 5 = -2.5. It starts at -8.
  EXPECT_NEAR(-2.5, place.y - place.x, kSplineClose);
  EXPECT_NEAR(0, place.z, kSplineClose);
}

// Nowhere has the curve its direction, and it lies far off: it turns until it touches an end.
TEST(ConstraintSplines, ASteeperLineTouchesACurveAtItsEnd) {
  App app;
  auto& curve = app.Fixed(app.AddSpline(kParabola));
  // A unit vector, as 0.04 + 0.96 = 1. It falls with a slope of about -4.9, while the slope of the
  // curve, x / 5, runs from 0 to 2.4.
  auto& line = app.AddLine({-90, 20, 0}, {0.2, -std::sqrt(0.96), 0});
  auto& bond = app.Add({.type = DType::Tangent, .ends = {&curve, &line}});
  app.Evaluate();
  EXPECT_EQ(DStatus::Solved, app.Status(bond));
}

TEST(ConstraintSplines, ACircleGrowsOrShrinksUntilItIsBentLikeACurve) {
  for (const double radius : {0.01, 1.0, 4.0, 300.0}) {
    App app;
    auto& curve = app.Fixed(app.AddSpline(kParabola));
    auto& circle = app.Add({.type = GType::Circle, .direction = {0, 0, 1}, .a = radius});
    auto& bond = app.Add({.type = DType::EqualCurvature, .ends = {&curve, &circle}, .help = 0});
    // The parameter stays at 0, where y' = 0 and y'' = 1/5, so the radius of curvature is 5
    // whatever radius the circle starts with.
    app.system.fix(app.system.parameter_node(&bond, curve.node, bond.d));
    app.Evaluate();
    EXPECT_NEAR(5, radius + app.MoveOf(circle).a, kSplineClose) << radius;
    EXPECT_EQ(DStatus::Solved, app.Status(bond)) << radius;
  }
}

TEST(ConstraintSplines, ACircleIsBentLikeACurveThatItsPointsChange) {
  App app;
  std::vector<Geometry*> holders;
  for (const auto& p : kParabola) holders.push_back(&app.Fixed(app.AddPoint(p)));
  auto& curve = app.AddSpline(kParabola, holders);
  auto& circle = app.Add({.type = GType::Circle, .direction = {0, 0, 1}, .a = 5});
  auto& bond = app.Add({.type = DType::EqualCurvature, .ends = {&curve, &circle}, .help = 0});
  app.system.fix(app.system.parameter_node(&bond, curve.node, bond.d));
  // The holder is fixed already, and this second call frees it; otherwise the distance below could
  // not lower it from 4.8 to 2.4.
  app.system.fix(holders[2]->node);
  app.AddDistance(app.Fixed(app.AddPlane({}, {0, 1, 0})), *holders[2], 2.4);
  app.Evaluate();
  // At the start of the curve y'' by the parameter is 6 * 2.4 = 14.4 and x' is 12, so the
  // curvature is 14.4 / 144 = 0.1 and the radius 10. With 4.8 it was 5.
  EXPECT_NEAR(10, circle.a + app.MoveOf(circle).a, kSplineClose) << "the third point lies half as high";
}

TEST(ConstraintSplines, TwoDimensionsCanShareAParameter) {
  App app;
  auto& curve = app.Fixed(app.AddSpline(kParabola));
  auto& slanted = app.Fixed(app.AddLine({}, {1, 1, 0}));
  auto& point = app.AddPoint({2, 0.4, 0});
  auto& on = app.Add({.type = DType::Coincident, .ends = {&point, &curve}});
  auto& direction = app.Add({.type = DType::EqualDirection, .ends = {&curve, &slanted}, .help = 0.2});
  auto* first = app.system.parameter_node(&on, curve.node, on.d);
  auto* second = app.system.parameter_node(&direction, curve.node, direction.d);
  // Makes both parameters equal. The direction settles at slope 1, which is x = 5, and so the
  // point has to leave x = 2 and go there too.
  ASSERT_NE(nullptr, app.system.add_d(&app, first, second));
  app.Evaluate();
  EXPECT_NEAR(5, PlaceOf(app, point).x, kSplineClose);
  EXPECT_NEAR(2.5, PlaceOf(app, point).y, kSplineClose);
}

TEST(ConstraintSplines, ACurveFollowsThePointsThatHoldIt) {
  App app;
  std::vector<Geometry*> holders;
  for (const auto& p : kParabola) holders.push_back(&app.Fixed(app.AddPoint(p)));
  auto& curve = app.AddSpline(kParabola, holders);
  // The point of the curve at parameter 0.5, so the first evaluation leaves it where it is.
  auto& on = app.AddPoint({12 * 0.5, 3.6, 0});
  auto& bond = app.Add({.type = DType::Coincident, .ends = {&on, &curve}});
  app.system.fix(app.system.parameter_node(&bond, curve.node, bond.d));
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(on).change);

  auto& ground = app.Fixed(app.AddPlane(0));
  // A second call on a fixed holder frees it, so that the distance can lift it by 8.
  app.system.fix(holders[1]->node);
  app.AddDistance(ground, *holders[1], 8);
  app.Evaluate();
  // The weight of the second control point at t = 0.5 is 3 * 0.5 * 0.25 = 3/8, which lifts the
  // middle by 3.
  EXPECT_NEAR(8 * 3 / 8.0, PlaceOf(app, on).z, kSplineClose) << "the second of four pulls with 3/8 in the middle";
}

TEST(ConstraintSplines, ADragAlongACurveSlidesThePoint) {
  App app;
  auto& curve = app.Fixed(app.AddSpline(kParabola));
  auto& point = app.AddPoint({3, 0.9, 0});
  app.Add({.type = DType::Coincident, .ends = {&point, &curve}});
  // The last column shifts (3, 0.9, 0) to (6, 3.6, 9); the curve lies in z = 0, so the point can
  // follow only in x and y.
  const double m[4][4] = {{1, 0, 0, 3}, {0, 1, 0, 2.7}, {0, 0, 1, 9}, {0, 0, 0, 1}};  // above (6, 3.6)
  QS3X_QSN3_drag_result result;
  app.system.dynamic_evaluate(1, &point.node, m, &result, QS3X_QSN3_drag_transformation::AlongCurve,
                              QS3X_QSN3_drag_mode::Standard, QS3X_QSN3_drag_option::Specific);
  EXPECT_EQ(QS3X_QSN3_drag_result::Moved, result);
  EXPECT_NEAR(6, PlaceOf(app, point).x, kSplineClose);
  EXPECT_NEAR(3.6, PlaceOf(app, point).y, kSplineClose);
}

TEST(ConstraintSplines, AnswersOutliveACurveThatIsToldAnew) {
  App app;
  auto& curve = app.Fixed(app.AddSpline(kParabola));
  auto& point = app.AddPoint({3, 1.9, 0});
  app.Add({.type = DType::Coincident, .ends = {&point, &curve}});
  app.Evaluate();
  double knots[] = {0, 0, 1, 1}, points[] = {0, 0, 0, 12, 0, 0};
  // The new curve is the straight piece from (0, 0, 0) to (12, 0, 0).
  const QS3X_QSN3_bs_data line{.degree = 1, .knots = knots, .count = 2, .points = points};
  EXPECT_EQ(QS3X_QSN3_bs_status::Success, app.system.update_spline(curve.node, line));
  // Asked before the next evaluation: the answer found with the old curve still stands.
  EXPECT_EQ(GStatus::UnderDefined, app.Status(point));
  app.Evaluate();
  EXPECT_NEAR(0, PlaceOf(app, point).y, kSplineClose);
}

TEST(ConstraintSplines, ABrokenCurveIsRefused) {
  App app;
  double knots[] = {0, 0, 1, 1}, points[6] = {};
  // A cubic needs at least 4 control points, and 2 points of degree 3 would take 6 knots, not 4.
  QS3X_QSN3_bs_data data{.degree = 3, .knots = knots, .count = 2, .points = points};
  QS3X_QSN3_bs_status status;
  EXPECT_EQ(nullptr, app.system.add_spline_g(&app, data, &status));
  EXPECT_EQ(QS3X_QSN3_bs_status::InvalidData, status);
}

}  // namespace
