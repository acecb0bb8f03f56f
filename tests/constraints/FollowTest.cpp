/*
 * Gives some curves of a flat sketch a motion and checks where the others end up, or whether the
 * solver finds an answer at all. A test draws the shapes, hands over the known motions with Give,
 * calls follow, which returns 1 when it succeeds, and then reads the results with MoveOf. The
 * motions start from the places where the shapes were drawn.
 */
#include <gtest/gtest.h>

#include "constraints/Points.h"

namespace {

using namespace fake;

// A sketch in the fixed plane z = 0. Whatever is drawn is made coincident with that plane, so it
// can't leave it.
struct Drawing : App {
  Drawing() { Fixed(plane); }
  Geometry& Draw(const Geometry& shape) {
    Geometry& drawn = Add(shape);
    Add({.type = DType::Coincident, .ends = {&plane, &drawn}});
    return drawn;
  }
  Geometry& DrawLine(const Point& at, const Point& along) {
    return Draw({.type = GType::Line, .point = at, .direction = along});
  }
  // A corner of two edges.
  Geometry& Join(Geometry& a, Geometry& b, const Point& at) {
    Geometry& corner = Draw({.type = GType::Point, .point = at});
    // For a closed curve a and b are the same, and the corner is then bound to it twice, as its
    // beginning and its end.
    for (Geometry* const edge : {&a, &b}) Add({.type = DType::Coincident, .ends = {&corner, edge}});
    return corner;
  }
  void Give(const Geometry& g, const Point& shift) {
    // A pure shift. The two zeros after the matrix leave the radii as they are.
    const double m[4][4] = {{1, 0, 0, shift.x}, {0, 1, 0, shift.y}, {0, 0, 1, shift.z}, {0, 0, 0, 1}};
    system.give(g.node, m, 0, 0, QS3X_QSN3_drag_option::Specific);
  }

  Geometry& plane = AddPlane(0);
};

// However far the line goes past it.
TEST(ConstraintFollow, ACircleStaysOnItsSideOfALine) {
  for (const bool isCorner : {false, true}) {
    // The circle could also touch from below, 20 lower: for -30 its centre would go to -40.
    // Staying above means -20, the same shift as the line's.
    for (const double way : {3., -30., -300.}) {
      Drawing drawing;
      Geometry& line = drawing.DrawLine({}, {1, 0, 0});
      Geometry& circle = drawing.Draw({.type = GType::Circle, .point = {0, 10, 0}, .direction = {0, 0, 1}, .a = 10});
      // Holds the size, so that the circle has to move instead of growing or shrinking.
      drawing.Add({.type = DType::Radius, .value = 10, .ends = {&circle}});
      if (isCorner) {
        drawing.Join(line, circle, {});
      } else {
        drawing.Add({.type = DType::Tangent, .ends = {&line, &circle}});
      }
      drawing.Give(line, {0, way, 0});
      EXPECT_EQ(1, drawing.system.follow()) << way;
      EXPECT_NEAR(way, drawing.MoveOf(circle).Shift().y, 1e-7) << isCorner;
    }
  }
}

// However far that takes it.
TEST(ConstraintFollow, ACornerSlidesAlongTheEdgeThatStays) {
  for (const double slope : {1., 0.1}) {
    Drawing drawing;
    Geometry &moved = drawing.DrawLine({}, {1, 0, 0}), &still = drawing.DrawLine({}, {1, slope, 0});
    const Geometry& corner = drawing.Join(moved, still, {});
    drawing.Join(still, drawing.DrawLine({90, 90 * slope, 0}, {0, 1, 0}), {90, 90 * slope, 0});  // so large is it
    drawing.Give(moved, {0, 2, 0});
    // An empty shift is a statement too: it holds this line where it is. The corner must then be
    // where y = slope * x reaches 2, at x = 2 or x = 20.
    drawing.Give(still, {});
    EXPECT_EQ(1, drawing.system.follow()) << slope;
    EXPECT_NEAR(2 / slope, drawing.MoveOf(corner).Shift().x, 1e-7) << slope;
  }
}

// Where an ellipse begins and ends, however it lies.
TEST(ConstraintFollow, ACornerGoesAlongWithItsEllipse) {
  for (const Point& way : {Point{7, -4, 0}, {-20, 15, 0}, {300, 0, 0}}) {
    Drawing drawing;
    // The major direction need not have unit length. The corner is the end of that axis: (50, 50)
    // + 10 * (0.6, 0.8) = (56, 58).
    Geometry& ellipse = drawing.Draw(
        {.type = GType::Ellipse, .point = {50, 50, 0}, .direction = {0, 0, 1}, .major = {3, 4, 0}, .a = 10, .b = 5});
    const Geometry& corner = drawing.Join(ellipse, ellipse, {56, 58, 0});
    drawing.Give(ellipse, way);
    drawing.Give(corner, way);
    EXPECT_EQ(1, drawing.system.follow()) << way.x;
  }
}

// An ellipse that gets another form; it begins and ends at the corner.
TEST(ConstraintFollow, ACornerFindsItsPlaceOnAReshapedEllipse) {
  Drawing drawing;
  Geometry& ellipse = drawing.Draw(
      {.type = GType::Ellipse, .point = {50, 50, 0}, .direction = {0, 0, 1}, .major = {3, 4, 0}, .a = 10, .b = 5});
  const Geometry& corner = drawing.Join(ellipse, ellipse, {56, 58, 0});
  const double stays[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
  // The centre stays and the radii change by 30 and -2, to 40 and 3. The corner goes to (62.48,
  // 70.64), which is 24 along the major axis and 2.4 along the minor one: 0.6² + 0.8² = 1.
  drawing.system.give(ellipse.node, stays, 30, -2, QS3X_QSN3_drag_option::Specific);
  drawing.Give(corner, {6.48, 12.64, 0});
  EXPECT_EQ(1, drawing.system.follow());
}

// A side between a round corner and the top, which comes down past the corner.
TEST(ConstraintFollow, NoLineRunsBackOnItsArc) {
  for (const double way : {-6., -9.}) {
    Drawing drawing;
    Geometry& arc = drawing.Draw({.type = GType::Circle, .point = {50, 5, 0}, .direction = {0, 0, 1}, .a = 5});
    Geometry &side = drawing.DrawLine({55, 8, 0}, {0, 1, 0}), &top = drawing.DrawLine({20, 12, 0}, {1, 0, 0});
    drawing.Join(arc, side, {55, 5, 0});
    drawing.Join(side, top, {55, 12, 0});
    for (const Geometry* const edge : {&arc, &side}) drawing.Give(*edge, {});
    drawing.Give(top, {0, way, 0});
    // The side begins on the arc at y = 5 and ends at the top, y = 12. Down by 6 leaves it a
    // length of 1; down by 9 would turn it round, so follow must not succeed.
    EXPECT_EQ(way > -7, drawing.system.follow() == 1) << way;
  }
}

}  // namespace
