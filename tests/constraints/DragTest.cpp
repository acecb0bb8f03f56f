/*
 * Checks the ways to move part of a model by hand, and the rules that say what should stay
 * meanwhile. A set can be given a desired motion, which becomes dimensions whose values are then
 * changed, or a shape can be dragged by a matrix through dynamic_evaluate, which reports whether
 * it moved. Rules are added first, judged by autodefine or configure_model, and then bear on the
 * evaluations that follow. Either way the results are read as moves, and the shapes themselves
 * keep their first places.
 */
#include <gtest/gtest.h>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;

// A set that holds one plane; another plane lies on it, a third 10 away; the rest is fixed.
struct Stack : App {
  Geometry& ground = Fixed(AddPlane(0));
  Geometry& plane = AddPlane(10);
  Geometry& set = AddSet({&plane});
  Geometry& onIt = AddPlane(10);
  Geometry& above = AddPlane(20);
  Bond& touching = Add({.type = DType::Coincident, .ends = {&plane, &onIt}});
  Bond& apart = AddDistance(plane, above, 10);
};

TEST(ConstraintDrag, ADesiredTranslationDrivesASetAndAllThatFollows) {
  Stack stack;
  const auto made = stack.DriveAlong(stack.set, {0, 0, 1});
  // Two rigid dimensions keep the set on its course, and the last one, which is not rigid,
  // measures how far it has gone.
  ASSERT_EQ(3u, made.size());
  Bond& driving = *made.back();
  EXPECT_EQ(DType::Distance, driving.type);
  EXPECT_FALSE(driving.isRigid);
  EXPECT_TRUE(made[0]->isRigid && made[1]->isRigid);

  EXPECT_EQ(QS3X_VRM_autodefine_result::Succeeded, stack.system.autodefine());
  // The steps go forward, back to the start and beyond it. As the last evaluation is undone before
  // the next, each value counts from the first place and not from the step before.
  for (const double step : {1.0, 2.5, 5.0, 0.0, -5.0}) {
    driving.value = step;
    stack.system.undo_evaluation(QS3X_QSN3_undo_mode::Evaluation);
    stack.Evaluate();
    for (auto* follower : {&stack.plane, &stack.set, &stack.onIt, &stack.above}) {
      const Move move = stack.MoveOf(*follower);
      EXPECT_TRUE(move.IsTranslation());
      EXPECT_NEAR(step, move.Shift().z, kClose);
    }
    EXPECT_EQ(0, stack.MoveOf(stack.ground).change);
    EXPECT_EQ(DStatus::Solved, stack.Status(driving));
  }
}

TEST(ConstraintDrag, ADesiredRotationTurnsASetAboutItsAxis) {
  App app;
  auto& plane = app.AddPlane({5, 0, 0}, {1, 0, 0});
  auto& set = app.AddSet({&plane});
  // Drops what was gathered so far, so that the count below covers the dimensions of the rotation
  // alone.
  app.made.clear();
  const double point[] = {0, 0, 0}, axis[] = {0, 0, 1};
  ASSERT_EQ(0, app.maker.add_desired_rotation(set.node, point, axis, 0));
  app.maker.get_bonds(&app);
  ASSERT_EQ(3u, app.made.size());
  app.made.back()->value = 0.5;
  app.Evaluate();
  const Move move = app.MoveOf(plane);
  // A turn by 0.5 about z has sin(0.5), about 0.479, in row 1 and column 0. The axis goes through
  // the origin, so there is no shift.
  EXPECT_NEAR(std::sin(0.5), move.m[1][0], kClose);
  EXPECT_NEAR(0, move.Shift().x, kClose);
  EXPECT_EQ(1, app.maker.add_desired_rotation(plane.node, point, axis, 0)) << "only sets";
}

TEST(ConstraintDrag, ADesiredPlanarTranslationHasTwoValuesToDrive) {
  App app;
  auto& plane = app.AddPlane(10);
  auto& set = app.AddSet({&plane});
  const double normal[] = {0, 0, 1};
  ASSERT_EQ(0, app.maker.add_desired_planar_translate(set.node, normal, 0));
  app.maker.get_bonds(&app);
  Point expected;
  for (auto* bond : app.made) {
    // The rigid ones hold the set on its plane and have no value to drive.
    if (bond->isRigid) continue;
    // Each is driven along the normal of its first plane.
    const Point along = bond->ends[0]->direction;
    // Which two directions are chosen within the plane is left open, so the expected shift is
    // summed up from the directions found.
    bond->value = 3;
    expected = {expected.x + 3 * along.x, expected.y + 3 * along.y, expected.z + 3 * along.z};
  }
  app.Evaluate();
  const Point shift = app.MoveOf(plane).Shift();
  // Two steps of 3 at right angles give 3 * 3 + 3 * 3 = 18. Directions that were not square to
  // each other would give another sum.
  EXPECT_NEAR(18, shift.x * shift.x + shift.y * shift.y, kClose);
  EXPECT_NEAR(expected.x, shift.x, kClose);
  EXPECT_NEAR(expected.y, shift.y, kClose);
  EXPECT_NEAR(0, shift.z, kClose);
}

struct MatrixCase {
  const char* what;
  // The plane stands at 10, so a limit of 10 leaves it no way at all and a limit of 14 leaves it
  // 4.
  double limit;  // a rigid distance from the ground, 0: none
  bool isFixed;
  // Specific takes the whole motion or refuses it. Possible goes as near to it as the dimensions
  // let it, and counts as moved even if that is nowhere; only a fixed set is still refused.
  QS3X_QSN3_drag_option option;
  QS3X_QSN3_drag_result result;
  double shift;
};

TEST(ConstraintDrag, AMatrixMovesExactlyOrAsFarAsPossible) {
  using enum QS3X_QSN3_drag_option;
  using enum QS3X_QSN3_drag_result;
  const MatrixCase cases[] = {
      {"free", 0, false, Specific, Moved, 7},          {"fixed", 0, true, Possible, Refused, 0},
      {"blocked", 10, false, Specific, Refused, 0},    {"held back", 10, false, Possible, Moved, 0},
      {"to its limit", 14, false, Possible, Moved, 4},
  };
  // A shift by 7 along z, which stands in the last column.
  const double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 7}, {0, 0, 0, 1}};
  for (const auto& c : cases) {
    Stack stack;
    if (c.limit > 0) stack.AddDistance(stack.ground, stack.plane, c.limit);
    if (c.isFixed) stack.Fixed(stack.set);
    // Starts with the opposite of what is expected, so that a call that leaves the result
    // untouched fails the test.
    auto result = c.result == Moved ? Refused : Moved;
    stack.system.dynamic_evaluate(1, &stack.set.node, m, &result, QS3X_QSN3_drag_transformation::Translation,
                                  QS3X_QSN3_drag_mode::Standard, c.option);
    EXPECT_EQ(c.result, result) << c.what;
    EXPECT_NEAR(c.shift, stack.MoveOf(stack.plane).Shift().z, kClose) << c.what;
    // The plane above hangs on the dragged one by a rigid distance and has to go just as far.
    EXPECT_NEAR(c.shift, stack.MoveOf(stack.above).Shift().z, kClose) << c.what;
  }
}

TEST(ConstraintDrag, ASizeCanOnlyBecomeOneThatTheGeometryHas) {
  using enum QS3X_QSN3_drag_transformation;
  using enum QS3X_QSN3_drag_result;
  App app;
  auto& cylinder = app.Add({.type = GType::Cylinder, .direction = {0, 0, 1}, .a = 3});
  // A cylinder has a radius but neither a minor radius nor a half angle. A radius must also be a
  // positive number, so zero, -1 and NaN are refused.
  struct {
    QS3X_QSN3_drag_transformation transformation;
    double size;
    QS3X_QSN3_drag_result expected;
  } const cases[] = {{Radius, 5, Moved},        {Radius, 0, Refused},
                     {Radius, -1, Refused},     {Radius, std::nan(""), Refused},
                     {MinorRadius, 5, Refused}, {HalfAngle, 0.5, Refused}};
  for (const auto& c : cases) {
    // The option makes no difference here: a size that cannot be had is not replaced by the
    // nearest possible one.
    for (const auto option : {QS3X_QSN3_drag_option::Specific, QS3X_QSN3_drag_option::Possible}) {
      // For a drag of a size, the first row of the last column carries the new size itself, not a
      // change.
      const double m[4][4] = {{1, 0, 0, c.size}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
      auto result = c.expected == Moved ? Refused : Moved;
      app.system.dynamic_evaluate(1, &cylinder.node, m, &result, c.transformation, QS3X_QSN3_drag_mode::Standard,
                                  option);
      EXPECT_EQ(c.expected, result) << c.size;
    }
  }
}

TEST(ConstraintRules, AreTakenInTheirOrderAsFarAsTheyContradictNothing) {
  using enum QS3X_VRM_rule_type;
  using enum QS3X_VRM_rule_status;
  App app;
  auto& ground = app.Fixed(app.AddPlane(0));
  auto& driven = app.AddPlane(10);
  auto& other = app.AddPlane({3, 0, 0}, {1, 0, 0});
  auto& follower = app.AddPlane(20);
  auto& bond = app.AddDistance(ground, driven, 10, false);
  app.AddDistance(driven, follower, 10);

  int application = 0;
  // A lower order is judged earlier, whatever the order of making. The second shape is needed only
  // by rules about a pair, such as KeepDistance.
  auto rule = [&](QS3X_VRM_rule_type type, Geometry& a, double order, Geometry* b = nullptr) {
    return app.system.add_rule(&application, {{a.node, b ? b->node : nullptr}, type}, order);
  };
  struct {
    QS3X_rule_node* rule;
    QS3X_VRM_rule_status expected;
  } const cases[] = {
      {rule(DoNotMove, other, 2), Redundant},  // the one before it in order says the same
      {rule(DoNotMove, other, 1), Imposed},        {rule(DoNotMove, driven, 3), OverDefining},
      {rule(DoNotRotate, follower, 4), Redundant}, {rule(KeepDistance, driven, 5, &follower), Redundant},
  };
  // The follower is parallel to the driven plane and 10 from it already, so the rules against its
  // turning and for its distance are redundant. Holding the driven plane would contradict the
  // drive.
  EXPECT_EQ(QS3X_VRM_autodefine_result::Succeeded, app.system.autodefine());
  for (const auto& c : cases) EXPECT_EQ(c.expected, app.system.get_rule_status(c.rule));

  bond.value = 12;
  app.Evaluate();
  EXPECT_NEAR(2, app.MoveOf(follower).Shift().z, kClose);
  // The status of the rule as an imposed relation is a matter apart from the verdict of
  // autodefine, and is known only after an evaluation.
  EXPECT_EQ(DStatus::Solved, app.system.get_rule_qsn_status(cases[1].rule));
  EXPECT_EQ(GStatus::WellDefined, app.Status(other));
}

// Either end of what is driven could stay, but not both. Who is asked first stays; of equals, none does.
TEST(ConstraintRules, HoldNoEndBeforeAnEqualOne) {
  using enum QS3X_VRM_rule_status;
  const struct {
    double orders[2];
    QS3X_VRM_rule_status expected[2];
    // How far the first end goes when the distance grows from 10 to 12. If it is held it stays at
    // 0, if the other is held it goes down by 2, and with neither held they share the change, 1
    // each.
    double shift;
  } cases[] = {{{0, 1}, {Imposed, OverDefining}, 0},
               {{1, 0}, {OverDefining, Imposed}, -2},
               {{1, 1}, {OverDefining, OverDefining}, -1}};
  for (const auto& c : cases) {
    App app;
    Geometry* const ends[] = {&app.AddPlane(0), &app.AddPlane(10)};
    Bond& driving = app.AddDistance(*ends[0], *ends[1], 10, false);
    QS3X_rule_node* rules[2];
    int application = 0;
    // The rules are made in the same order in each case, so only the order numbers can decide
    // between them.
    for (const int i : {0, 1}) {
      rules[i] = app.system.add_rule(&application, {{ends[i]->node}, QS3X_VRM_rule_type::DoNotMove}, c.orders[i]);
    }
    app.system.autodefine();
    for (const int i : {0, 1}) EXPECT_EQ(c.expected[i], app.system.get_rule_status(rules[i])) << c.shift;
    driving.value = 12;
    app.Evaluate();
    EXPECT_NEAR(c.shift, app.MoveOf(*ends[0]).Shift().z, kClose);
  }
}

// A slanted plane touches a driven cylinder; a vertex of it is held. It turns about the vertex, unless it must not.
TEST(ConstraintRules, APlaneTipsAboutAHeldVertexUnlessItMustNotTurn) {
  using enum QS3X_VRM_rule_type;
  for (const bool mayTurn : {true, false}) {
    App app;
    auto& ground = app.Fixed(app.AddLine({}, {0, 1, 0}));
    auto& plane = app.AddPlane({0, 0, 3}, {std::sin(0.2), 0, std::cos(0.2)});
    // The vertex lies on the slanted plane: 10 along x the plane has fallen by 10 * tan(0.2),
    // about 2.03.
    auto& vertex = app.AddPoint({10, 0, 3 - 10 * std::tan(0.2)});
    // The distance of the slanted plane from the axis, about 2.94. With it as radius the cylinder
    // touches the plane from the start, so nothing has to move before the radius is changed.
    const double gap = 3 * std::cos(0.2);
    auto& cylinder = app.Add({.type = GType::Cylinder, .direction = {0, 1, 0}, .a = gap});
    app.Add({.type = DType::Concentric, .ends = {&ground, &cylinder}});
    app.Add({.type = DType::Coincident, .ends = {&vertex, &plane}});
    app.Add({.type = DType::Tangent, .ends = {&cylinder, &plane}});
    auto& radius = app.Add({.type = DType::Radius, .value = gap, .isRigid = false, .ends = {&cylinder}});

    int application = 0;
    // Its order is before that of the vertex, so where both cannot be kept, the hold on the vertex
    // gives way.
    if (!mayTurn) app.system.add_rule(&application, {{plane.node}, DoNotRotate}, 1);
    auto* held = app.system.add_rule(&application, {{vertex.node}, DoNotMove}, 2);
    ASSERT_EQ(QS3X_VRM_autodefine_result::Succeeded, app.system.autodefine());
    EXPECT_EQ(mayTurn ? QS3X_VRM_rule_status::Imposed : QS3X_VRM_rule_status::OverDefining,
              app.system.get_rule_status(held));

    // A larger radius pushes the plane off. It either tips and leaves the vertex where it is, or
    // goes along its normal and takes the vertex with it.
    radius.value = gap + 1;
    app.Evaluate();
    EXPECT_EQ(!mayTurn, app.MoveOf(plane).IsTranslation());
    EXPECT_NE(0, app.MoveOf(plane).change);
    EXPECT_EQ(mayTurn, app.MoveOf(vertex).change == 0);
    if (!mayTurn) continue;

    // The vertex is only about 10.05 from the axis, and a plane through it can touch no larger
    // cylinder. The evaluation then moves nothing and reports the conflict.
    radius.value = 100;  // further than the vertex reaches
    app.Evaluate();
    EXPECT_EQ(0, app.MoveOf(plane).change);
    EXPECT_EQ(QS3X_QSN3_overdefined_regions_return::NotConsistent, app.system.overdefined_regions(nullptr));
    // A failed evaluation must leave nothing behind that spoils the next one.
    radius.value = gap + 0.5;
    app.Evaluate();
    EXPECT_FALSE(app.MoveOf(plane).IsTranslation());
  }
}

TEST(ConstraintRules, GiveWayWhenADragCannotBeHadWithThem) {
  using enum QS3X_VRM_rule_type;
  App app;
  auto& centre = app.Fixed(app.AddPoint({}));
  auto& ground = app.Fixed(app.AddPlane(0));
  // The point is 5 from the centre, as 3 * 3 + 4 * 4 = 25, and the rule keeps it there.
  auto& point = app.AddPoint({3, 0, 4});
  auto& height = app.AddDistance(ground, point, 4, false);
  int application = 0;
  auto* rule = app.system.add_rule(&application, {{centre.node, point.node}, KeepDistance}, 1);
  app.system.autodefine();
  EXPECT_EQ(QS3X_VRM_rule_status::Imposed, app.system.get_rule_status(rule));
  // Up to a height of 5 the rule can be kept by going sideways: at 4.5 the point is about 2.18
  // from the vertical through the centre. At 6 the rule has to give way to the driven height, and
  // back at 4.5 it holds again.
  for (const auto& [value, status] :
       {std::pair{4.5, QS3X_VRM_rule_status::Imposed}, std::pair{6.0, QS3X_VRM_rule_status::OverDefining},
        std::pair{4.5, QS3X_VRM_rule_status::Imposed}}) {
    height.value = value;
    app.Evaluate();
    EXPECT_NEAR(value, app.MoveOf(point)(point.point).z, kClose);
    EXPECT_EQ(status, app.system.get_rule_status(rule)) << value;
  }
}

// A level plate lies under a tube, and the edge of a slanted face with the tube in the plane of the plate's top: the
// face could only turn with the plate.
TEST(ConstraintRules, KeepAPlateFromTurningAlong) {
  App app;
  // The start lies on the tube: it is 4 * sin(60) aside and 2 below the axis at height 4, which
  // gives a distance of 4. It is also at the height of the top of the plate.
  const Point start{4 * std::sin(60 * kDegree), 0, 2}, along{0, 1, 0};
  auto& tube = app.Fixed(app.Add({.type = GType::Cylinder, .point = {0, 0, 4}, .direction = along, .a = 4}));
  auto& low = app.AddPlane({}, {0, 0, -1});
  auto& high = app.AddPlane(2);
  // As one set, the two planes move together, so holding the low one holds the high one too.
  app.AddSet({&low, &high});
  auto& slanted = app.AddPlane(start, {std::sin(60 * kDegree), 0, -std::cos(60 * kDegree)});
  auto& edge = app.AddLine(start, along);
  for (Geometry* const face : {&low, &slanted}) app.Add({.type = DType::Tangent, .ends = {&tube, face}});
  // The edge lies on all three shapes. With the top of the plate at rest, it has no other place
  // near by on the tube, and so the slanted face cannot turn.
  for (Geometry* const face : {&tube, &slanted, &high}) app.Add({.type = DType::Coincident, .ends = {&edge, face}});
  int application = 0;
  QS3X_rule_node* rule = app.system.add_rule(&application, {{low.node}, QS3X_VRM_rule_type::DoNotMove}, 1);
  // Hands out the rule once and null from then on, which ends the asking.
  app.nextRule = [&] { return std::exchange(rule, nullptr); };
  app.system.configure_model();
  for (const double turn : {-30, 10}) {
    const double sine = std::sin(turn * kDegree), cosine = std::cos(turn * kDegree);
    // A turn about the axis of the tube. The last column keeps that axis in place: the point (0,
    // 0, 4) goes to x = 4 * sine - 4 * sine = 0 and z = 4 * cosine + 4 - 4 * cosine = 4.
    const double m[4][4] = {
        {cosine, 0, sine, -4 * sine}, {0, 1, 0, 0}, {-sine, 0, cosine, 4 - 4 * cosine}, {0, 0, 0, 1}};
    auto result = QS3X_QSN3_drag_result::Moved;
    app.system.dynamic_evaluate(1, &slanted.node, m, &result, QS3X_QSN3_drag_transformation::General,
                                QS3X_QSN3_drag_mode::Standard, QS3X_QSN3_drag_option::Specific);
    EXPECT_EQ(QS3X_QSN3_drag_result::Refused, result) << turn;
    // The drag must be refused rather than had by tilting the plate.
    EXPECT_EQ(0, app.MoveOf(low).change) << turn;
  }
}

}  // namespace
