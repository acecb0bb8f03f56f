/*
 * Checks the numbers in a model: variables that measure dimensions, equations between them,
 * spacings of patterns, equal distances and relative transforms, and last the report on dimensions
 * that contradict each other. A variable on a dimension makes it measure instead of drive,
 * whatever value it was given; an equation over variables can then drive the geometry. Most tests
 * state a small arrangement, change or add one demand, evaluate, and compare both the motion and
 * the number that the solver reports.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;

double Height(const App& app, const Geometry& plane) { return app.MoveOf(plane).Shift().z; }

// Planes at 0 (fixed), 4 and 10; the lengths between them are variables.
struct Lengths : App {
  // The order of these members matters: the distances need the planes, and the variables need the
  // nodes of the distances.
  Geometry& ground = Fixed(AddPlane(0));
  Geometry& middle = AddPlane(4);
  Geometry& top = AddPlane(10);
  Bond& low = AddDistance(ground, middle, 0);
  Bond& high = AddDistance(middle, top, 0);
  int application = 0;
  QS3X_v_node* a = system.add_v(&application, low.d);
  QS3X_v_node* b = system.add_v(&application, high.d);
};

TEST(ConstraintNumbers, ADimensionWithAVariableOnlyMeasures) {
  Lengths app;
  EXPECT_NEAR(4, app.system.value(app.a), kClose) << "before any evaluation";
  app.Evaluate();
  EXPECT_NEAR(6, app.system.value(app.b), kClose);
  EXPECT_EQ(0, app.MoveOf(app.middle).change);
  EXPECT_EQ(0, app.MoveOf(app.top).change);
}

// Two shapes whose distance was given as 0, and only measures.
TEST(ConstraintNumbers, AMeasuredDistanceBringsNothingTogether) {
  auto line = [](const Point& at) { return Geometry{.type = GType::Line, .point = at, .direction = {0, 0, 1}}; };
  // 60 and 80 make a distance of 100. The lines run along z, so the 5 by which one of them is
  // raised doesn't count.
  const Geometry origin{.type = GType::Point}, away{.type = GType::Point, .point = {60, 80, 0}};
  struct {
    const char* what;
    Geometry first, second;
  } const cases[] = {
      {"two points", origin, away}, {"a point and a line", line({}), away}, {"two lines", line({}), line({60, 80, 5})}};
  for (const auto& c : cases) {
    // The order of the ends must make no difference.
    for (const bool isBackwards : {false, true}) {
      App app;
      auto& first = app.Add(isBackwards ? c.second : c.first);
      auto& second = app.Add(isBackwards ? c.first : c.second);
      int application = 0;
      auto& distance = app.AddDistance(first, second, 0);
      auto* length = app.system.add_v(&application, distance.d);
      EXPECT_NEAR(100, app.system.value(length), kClose) << c.what;
      auto* rule = app.system.add_rule(&application, {{first.node}, QS3X_VRM_rule_type::DoNotMove}, 1);
      app.system.add_bond_to_rule(rule, distance.d);
      app.system.autodefine();
      app.Evaluate();
      EXPECT_EQ(0, app.MoveOf(first).change | app.MoveOf(second).change) << c.what;

      // An equation says that its constant and its weighted variables add up to zero: -9 + length
      // = 0. Now the distance drives after all, and the shapes must come together to 9.
      auto* equation = app.system.add_e(&application, -9);
      app.system.add_v_to_e(1, equation, length);
      app.Evaluate();
      EXPECT_NEAR(9, app.system.value(length), kClose) << c.what;
      // Leaves out z, along which the lines run.
      EXPECT_NEAR(9,
                  std::hypot(app.MoveOf(first)(first.point).x - app.MoveOf(second)(second.point).x,
                             app.MoveOf(first)(first.point).y - app.MoveOf(second)(second.point).y),
                  kClose)
          << c.what;
    }
  }
}

TEST(ConstraintNumbers, WhatCannotBeMeasuredCountsNowhereAsSolved) {
  App app;
  // At 45 degrees to the axis of the torus, a position for which the solver has no distance. What
  // is built on that distance, the variable, the equation and the rule, must not pass for solved.
  auto& line = app.AddLine({9, 0, 0}, {1, 0, 1});
  auto& torus = app.Add({.type = GType::Torus, .direction = {0, 0, 1}, .a = 5, .b = 1});
  auto& distance = app.AddDistance(line, torus, 0);
  int application = 0;
  auto* length = app.system.add_v(&application, distance.d);
  auto* equation = app.system.add_e(&application, 0);
  app.system.add_v_to_e(1, equation, length);
  auto* rule = app.system.add_rule(&application, {{line.node, torus.node}, QS3X_VRM_rule_type::KeepDistance}, 1);
  app.system.autodefine();
  app.Evaluate();
  EXPECT_EQ(DStatus::Unknown, app.Status(distance));
  EXPECT_EQ(GStatus::Unknown, app.system.status(length));
  EXPECT_EQ(DStatus::Unknown, app.system.status(equation));
  EXPECT_EQ(QS3X_QSN3_satisfied_status::NotMeasurable, app.system.satisfied(distance.d, 1e-8, 1000));
  EXPECT_EQ(QS3X_QSN3_satisfied_status::NotMeasurable, app.system.satisfied(equation, 1e-8, 1000));
  EXPECT_EQ(QS3X_VRM_rule_status::OverDefining, app.system.get_rule_status(rule));
}

TEST(ConstraintNumbers, AnEquationBetweenLengthsMovesWhatItMust) {
  Lengths app;
  // The lengths are 4 and 6 but must add up to 12. Raising the top by 2 is enough, so the middle
  // stays and the upper length becomes 8.
  auto* sum = app.system.add_e(&app.application, -12);
  app.system.add_v_to_e(1, sum, app.a);
  app.system.add_v_to_e(1, sum, app.b);
  EXPECT_EQ(QS3X_QSN3_satisfied_status::NotSatisfied, app.system.satisfied(sum, 1e-8, 1000));
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(app.middle).change);
  EXPECT_NEAR(2, Height(app, app.top), kClose);
  EXPECT_NEAR(8, app.system.value(app.b), kClose);
  EXPECT_EQ(DStatus::Solved, app.system.status(sum));
  EXPECT_EQ(QS3X_QSN3_satisfied_status::Satisfied, app.system.satisfied(sum, 1e-8, 1000));
}

TEST(ConstraintNumbers, AFreeVariableTakesTheValueThatAnEquationGivesIt) {
  Lengths app;
  // Belongs to no dimension. The equation 2a - free = 0 gives it 8, and with the middle plane
  // fixed a can't be anything but 4, so free is well defined.
  auto* free = app.system.add_v(&app.application);
  auto* ratio = app.system.add_e(&app.application, 0);
  app.system.add_v_to_e(2, ratio, app.a);
  app.system.add_v_to_e(-1, ratio, free);
  app.Fixed(app.middle);
  app.Evaluate();
  EXPECT_NEAR(8, app.system.value(free), kClose);
  EXPECT_EQ(GStatus::WellDefined, app.system.status(free));
}

TEST(ConstraintNumbers, APatternKeepsItsCopiesEvenlySpaced) {
  App app;
  auto& direction = app.Fixed(app.AddLine({}, {0, 0, 1}));
  Geometry* const copies[] = {&app.Fixed(app.AddPlane(0)), &app.AddPlane(10), &app.AddPlane(20)};
  app.geometries.push_back({.a = 10});
  auto& spacing = app.geometries.back();
  spacing.node = app.system.add_pattern(&spacing, direction.node, QS3X_KVF_pattern_type::Linear);
  // The multiplier tells how many steps a copy is from the first one.
  for (int i : {1, 2}) app.Add({.ends = {copies[0], copies[i], &spacing}, .multiplier = i});
  auto& value = app.Add({.value = 10, .isRigid = false, .ends = {&spacing}});
  // Known from the start, before any evaluation.
  EXPECT_NEAR(10, app.system.enquire_pattern_value(spacing.node), kClose);

  value.value = 12;
  app.Evaluate();
  // Steps of 12 instead of 10 put the copies at 12 and 24, so they move by 2 and by 4.
  EXPECT_NEAR(2, Height(app, *copies[1]), kClose);
  EXPECT_NEAR(4, Height(app, *copies[2]), kClose);
  EXPECT_NEAR(12, app.system.enquire_pattern_value(spacing.node), kClose);
}

TEST(ConstraintNumbers, ACircularPatternTurnsItsCopiesByTheirSteps) {
  App app;
  const double angle = 90 * std::numbers::pi / 180;
  auto& axis = app.Fixed(app.AddLine({}, {0, 0, 1}));
  auto& first = app.Fixed(app.AddPoint({5, 0, 1}));
  auto& second = app.AddPoint({0, 5, 1});
  app.geometries.push_back({.a = angle});
  auto& spacing = app.geometries.back();
  spacing.node = app.system.add_pattern(&spacing, axis.node, QS3X_KVF_pattern_type::Circular);
  app.Add({.ends = {&first, &second, &spacing}, .multiplier = 1});
  auto& value = app.Add({.value = angle, .isRigid = false, .ends = {&spacing}});
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(second).change) << "it stands where the pattern wants it";
  // Half a turn from (5, 0) leads to (-5, 0).
  value.value = 2 * angle;
  app.Evaluate();
  const Point place = app.MoveOf(second)(second.point);
  EXPECT_NEAR(-5, place.x, kClose);
  EXPECT_NEAR(0, place.y, kClose);
}

TEST(ConstraintNumbers, EqualDistancesChangeTogether) {
  App app;
  auto& ground = app.Fixed(app.AddPlane(0));
  auto& middle = app.AddPlane(5);
  auto& top = app.AddPlane(10);
  app.geometries.push_back({.a = 5});
  auto& distance = app.geometries.back();
  distance.node = app.system.add_equal_distance_node(&distance);
  app.Add({.ends = {&ground, &middle, &distance}});
  // The third end is the plane to measure in, which two parallel planes don't need; the empty
  // place keeps the distance node in the fourth.
  app.Add({.ends = {&middle, &top, nullptr, &distance}});
  // Two equal steps that make 14 are 7 each: the planes at 5 and 10 go up by 2 and by 4.
  app.AddDistance(ground, top, 14);
  app.Evaluate();
  EXPECT_NEAR(2, Height(app, middle), kClose);
  EXPECT_NEAR(4, Height(app, top), kClose);
  EXPECT_NEAR(7, app.system.enquire_equal_distance_value(distance.node), kClose);
}

TEST(ConstraintNumbers, CirclesInAPlaneKeepAnEqualDistance) {
  for (const bool isBackwards : {false, true}) {
    App app;
    auto circle = [](double x, double z, double radius) {
      return Geometry{.type = GType::Circle, .point = {x, 0, z}, .direction = {0, 0, 1}, .a = radius};
    };
    auto& plane = app.Fixed(app.AddPlane(0));
    auto& first = app.Fixed(app.Add(circle(0, 0, 2)));
    auto& second = app.Add(circle(10, 4, 1));
    // The gap as it stands: centres 10 apart less the radii 2 and 1. For a gap of 9 the centres
    // must be 12 apart.
    app.geometries.push_back({.a = 7});
    auto& distance = app.geometries.back();
    distance.node = app.system.add_equal_distance_node(&distance);
    if (isBackwards) {
      app.Add({.ends = {&second, &first, &plane, &distance}});
    } else {
      app.Add({.ends = {&first, &second, &plane, &distance}});
    }
    app.Add({.value = 9, .ends = {&distance}});
    // Without this the gap could also widen by a smaller circle.
    app.Add({.type = DType::Radius, .value = 1, .ends = {&second}});
    app.Evaluate();
    EXPECT_NEAR(12, app.MoveOf(second)(second.point).x, kClose) << "between the circles, not their centres";
    // The circles lie at heights 0 and 4. That difference is no part of the distance, so nothing
    // may pull the second one down.
    EXPECT_EQ(0, app.MoveOf(second).Shift().z) << "seen in the plane";
  }
}

TEST(ConstraintNumbers, ARelativeTransformCarriesAChangeToTheCopy) {
  App app;
  // The copy stands 20 along x, with the same frame lines.
  auto& frame = app.Fixed(app.AddPoint({}));
  auto& copyFrame = app.Fixed(app.AddPoint({20, 0, 0}));
  auto& face = app.AddPlane(3);
  auto& copy = app.AddPlane({20, 0, 3}, {0, 0, 1});
  app.geometries.push_back({.at = {20, 0, 0}});
  auto& transform = app.geometries.back();
  transform.node = app.system.add_relative_transform(&transform);
  // Ties the transform to the two frames, which are fixed 20 apart, so its shift stays 20 when the
  // face moves.
  auto& places = app.Add({.ends = {&frame, &copyFrame, &transform}, .places = true});
  app.Add({.ends = {&face, &copy, &transform}});
  auto& ground = app.Fixed(app.AddPlane(0));
  // Asks the face to go from 3 to 4. The copy has no distance of its own and must rise by the same
  // 1 through the transform.
  app.AddDistance(ground, face, 4);
  app.Evaluate();
  EXPECT_NEAR(1, Height(app, face), kClose);
  EXPECT_NEAR(1, Height(app, copy), kClose);
  EXPECT_EQ(0, app.MoveOf(transform).change);
  EXPECT_EQ(DStatus::Solved, app.Status(places)) << "the transform can move, though both frames are fixed";
}

TEST(ConstraintFailures, ARegionNamesTheCulpritThenWhatItContradicts) {
  App app;
  auto& ground = app.Fixed(app.AddPlane(0));
  auto& first = app.AddPlane(10);
  auto& second = app.AddPlane(25);
  // With the next distance this puts the second plane at 12 + 15 = 27, while the last one demands
  // 25.
  auto& driving = app.AddDistance(ground, first, 12, false);
  auto& between = app.AddDistance(first, second, 15);
  auto& beyond = app.AddPlane(30);
  app.AddDistance(second, beyond, 5);
  // Agrees with 15 + 5, so it is superfluous but no contradiction, and the region must not name
  // it.
  app.AddDistance(first, beyond, 20);  // repeats what the others say
  auto& contrary = app.AddDistance(ground, second, 25);
  app.Evaluate();

  int count = 0;
  EXPECT_EQ(QS3X_QSN3_overdefined_regions_return::OverDefined, app.system.overdefined_regions(&count));
  EXPECT_EQ(1, count);
  QS3X_QSN3_piece_data pieces[9];
  // Asks for the first region with room for 9 pieces; the return value is how many there are.
  ASSERT_EQ(4, app.system.get_overdefined_region(0, nullptr, 9, pieces));
  // The order is part of what is checked: first the dimension that can't hold, then those it
  // conflicts with, and at the end the fixed plane they rest on.
  void* const expected[] = {&contrary, &driving, &between, &ground};
  for (int i = 0; i < 4; ++i) EXPECT_EQ(expected[i], pieces[i].application1) << i;
  EXPECT_EQ(QS3X_QSN3_piece_type::DNode, pieces[0].type);
  EXPECT_EQ(QS3X_QSN3_piece_type::GNodeFixed, pieces[3].type);
}

}  // namespace
