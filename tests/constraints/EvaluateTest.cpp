/*
 * Checks the solver itself: given shapes and the dimensions between them, it finds moves that
 * satisfy the dimensions and tells a status for both. A test builds a model, sets values, calls
 * Evaluate and reads the moves through MoveOf, while the shapes stay as they were until Apply puts
 * the moves into them. RollBack takes the shapes back, and undo_evaluation makes the system forget
 * its result. Sizes in a move are changes, not new values. Small models with known answers come
 * with long chains, contradictions and limits that are hard to reach.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <numbers>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;
using std::numbers::pi;

// Asks for a pure translation first, since a shift alone would not show that the shape has turned
// as well. The text names the case in the output.
void ExpectShift(const Point& expected, const Move& move, const char* what = "") {
  EXPECT_TRUE(move.IsTranslation()) << what;
  EXPECT_NEAR(expected.x, move.Shift().x, kClose) << what;
  EXPECT_NEAR(expected.y, move.Shift().y, kClose) << what;
  EXPECT_NEAR(expected.z, move.Shift().z, kClose) << what;
}

TEST(ConstraintEvaluation, ADrivenPlaneMovesAlongItsNormal) {
  App app;
  auto& ground = app.Fixed(app.AddPlane(0));
  auto& plane = app.AddPlane(10);
  auto& bond = app.AddDistance(ground, plane, 10, false);
  app.Evaluate();
  // The value fits the model as it stands, so no move at all may be reported, not even a tiny one.
  EXPECT_EQ(0, app.MoveOf(plane).change);

  bond.value = 15;
  app.Evaluate();
  ExpectShift({0, 0, 5}, app.MoveOf(plane));
  // The flags are compared as a whole, so a change of size beside the motion would fail as well.
  EXPECT_EQ(QS3X_QSN3_change_motion, app.MoveOf(plane).change);
  EXPECT_EQ(0, app.MoveOf(ground).change);
  EXPECT_EQ(GStatus::Fixed, app.Status(ground));
  EXPECT_EQ(GStatus::WellDefined, app.Status(plane));
  EXPECT_EQ(DStatus::Solved, app.Status(bond));
}

// Planes at 0 (fixed), 10 and 25.
struct Chain : App {
  Geometry& ground = Fixed(AddPlane(0));
  Geometry& first = AddPlane(10);
  Geometry& second = AddPlane(25);
  // The members are made in the order of declaration, so the planes have to come before the
  // distances that refer to them.
  Bond& driven = AddDistance(ground, first, 10, false);
  Bond& between = AddDistance(first, second, 15);
};

TEST(ConstraintEvaluation, WhatHangsOnAPlaneFollowsIt) {
  Chain chain;
  chain.driven.value = 12;
  chain.Evaluate();
  ExpectShift({0, 0, 2}, chain.MoveOf(chain.first));
  ExpectShift({0, 0, 2}, chain.MoveOf(chain.second));
}

// Circles of equal radius with parallel axes, the first of them held by a point that is driven along x.
TEST(ConstraintEvaluation, WhatRestsWhileOthersMoveIsNeverOutOfDate) {
  App app;
  auto& ground = app.Fixed(app.AddPlane({0, 0, 0}, {1, 0, 0}));
  auto& point = app.AddPoint({10, 0, 0});
  auto& place = app.AddDistance(ground, point, 10, false);
  std::vector<Geometry*> circles;
  for (const double x : {10, 20, 30, 40}) {
    circles.push_back(&app.Add({.type = GType::Circle, .point = {x, 0, 0}, .direction = {0, 0, 1}, .a = 2}));
    // The first circle has none before it to be tied to. The later ones are tied to it and not to
    // each other, by radius and direction but not by place.
    if (circles.size() == 1) continue;
    for (const DType type : {DType::EqualRadius, DType::Parallel}) {
      app.Add({.type = type, .ends = {circles[0], circles.back()}});
    }
  }
  app.Add({.type = DType::Concentric, .ends = {&point, circles[0]}});
  auto& size = app.Add({.type = DType::Radius, .value = 2, .isRigid = false, .ends = {circles[1]}});
  // Takes the shapes back first, so that place and size count from the first model, and applies
  // the moves last, so that the next step begins with shapes that have changed. In between it
  // checks that the first circle alone changes its place, by x - 10, while the radius is the same
  // for the whole group.
  const auto step = [&](double x, double radius) {
    app.RollBack();
    place.value = x, size.value = radius;
    app.Evaluate();
    for (const Geometry* circle : circles) {
      EXPECT_NEAR(circle == circles[0] ? x - 10 : 0, app.MoveOf(*circle).Shift().x, kClose) << x << ", " << radius;
      EXPECT_NEAR(radius - circle->a, app.MoveOf(*circle).a, kClose) << x << ", " << radius;
    }
    app.Apply();
  };
  step(11, 2);
  // Counts how often the last circle has been read. It rests while the first moves, so the second
  // step must not read it again.
  const int reads = circles[3]->reads;
  step(12, 2);
  EXPECT_EQ(reads, circles[3]->reads);
  // Now the resting circles change after all, in size, and then have to find their way back to a
  // radius of 2.
  step(12, 3);
  step(13, 2);
  // Another circle stands there now.
  app.RollBack();
  circles[3]->a = 5;
  // As a circle at rest is not read at each evaluation, the system would go on with the size it
  // knows. It has to be told that the model has changed outside it.
  app.system.read_anew();
  step(11, 4);
}

TEST(ConstraintEvaluation, ARedundantDimensionDoesNoHarm) {
  Chain chain;
  // The value agrees with the others once the first plane is at 12, as 12 + 15 = 27.
  auto& redundant = chain.AddDistance(chain.ground, chain.second, 27);
  chain.driven.value = 12;
  chain.Evaluate();
  ExpectShift({0, 0, 2}, chain.MoveOf(chain.second));
  for (auto* bond : {&chain.driven, &chain.between, &redundant}) EXPECT_EQ(DStatus::Solved, chain.Status(*bond));
}

TEST(ConstraintEvaluation, AContradictionIsBlamedOnTheRelationAndMovesNothing) {
  Chain chain;
  // With the first plane driven to 12, the second would have to be at 12 + 15 = 27 and at 25 at
  // once.
  auto& contrary = chain.AddDistance(chain.ground, chain.second, 25);
  auto& apart = chain.AddPlane({0, 0, 0}, {1, 0, 0});
  chain.driven.value = 12;
  chain.Evaluate();
  EXPECT_EQ(0, chain.MoveOf(chain.first).change);
  EXPECT_EQ(0, chain.MoveOf(chain.second).change);
  EXPECT_EQ(DStatus::OverDefined, chain.Status(contrary));
  // The driving dimension counts as solved although nothing moved, for the blame goes to the
  // relation alone.
  EXPECT_EQ(DStatus::Solved, chain.Status(chain.driven));
  EXPECT_EQ(GStatus::OverDefined, chain.Status(chain.second));
  EXPECT_EQ(GStatus::NotChanged, chain.Status(chain.first));
  EXPECT_EQ(GStatus::UnderDefined, chain.Status(apart));
}

TEST(ConstraintEvaluation, WhatIsOutOfReachIsNotConsistent) {
  App app;
  auto& left = app.Fixed(app.AddPoint({-10, 0, 0}));
  auto& right = app.Fixed(app.AddPoint({10, 0, 0}));
  // The fixed points are 20 apart and two distances of 5 reach only 10, so no place satisfies
  // both.
  auto& point = app.AddPoint({1, 8, 0});
  auto& a = app.AddDistance(left, point, 5);
  auto& b = app.AddDistance(right, point, 5);
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(point).change);
  EXPECT_EQ(GStatus::NotConsistent, app.Status(point));
  // Just one of the two has to take the blame. Which one is left open.
  EXPECT_EQ(1, (app.Status(a) == DStatus::NotConsistent) + (app.Status(b) == DStatus::NotConsistent));
}

TEST(ConstraintEvaluation, ReadsAndMovesOnlyWhatADragReaches) {
  Chain chain;
  auto& a = chain.AddPoint({1, 2, 3});
  auto& b = chain.AddPoint({4, 5, 6});
  // The two points are tied to each other but not to the chain. They differ by 3 in each
  // direction, so the distance, the root of 27, holds already.
  chain.Add({.type = DType::Distance, .value = std::sqrt(27.0), .ends = {&a, &b}});
  for (const double value : {11, 12, 13}) {
    chain.driven.value = value;
    chain.Evaluate();
    EXPECT_EQ(0, chain.MoveOf(a).change);
    void* moved[2] = {};
    EXPECT_EQ(2, chain.system.list_moved_g_nodes(2, nullptr, moved));
    // Besides their number, the call gives the moved shapes as the application knows them, in the
    // order they were made here.
    EXPECT_TRUE(moved[0] == &chain.first && moved[1] == &chain.second);
  }
  // Three evaluations read the point once, since no drag reaches it.
  EXPECT_EQ(1, a.reads);
}

TEST(ConstraintEvaluation, ASetMovesAsOneAndKeepsItsSizes) {
  App app;
  auto& ground = app.Fixed(app.AddPlane(0));
  auto& plane = app.AddPlane(10);
  auto& line = app.AddLine({1, 2, 3}, {1, 0, 0});
  auto& cylinder = app.Add({.type = GType::Cylinder, .point = {5, 5, 5}, .direction = {0, 0, 1}, .a = 3});
  auto& set = app.AddSet({&plane, &line, &cylinder});
  // Takes the plane from 10 to 15, and the rest of the set has to come along by the same 5.
  app.AddDistance(ground, plane, 15);
  // Both ends are in the set, where nothing can move against anything else. The distance is
  // therefore left out, and its value of 99 does no harm.
  auto& inside = app.AddDistance(line, plane, 99);
  app.Evaluate();
  for (auto* member : {&plane, &line, &cylinder, &set}) {
    ExpectShift({0, 0, 5}, app.MoveOf(*member));
    EXPECT_EQ(QS3X_QSN3_change_motion, app.MoveOf(*member).change);
  }
  EXPECT_EQ(DStatus::InOneSet, app.Status(inside)) << "not imposed, whatever its value";
}

TEST(ConstraintEvaluation, AnAppliedEvaluationIsDoneAndARolledBackOneComesAgain) {
  Chain chain;
  chain.driven.value = 12;
  chain.Evaluate();
  chain.Apply();
  // The second plane stood at 25 and now really stands 2 higher.
  EXPECT_DOUBLE_EQ(27, chain.second.point.z);
  chain.Evaluate();
  // The shapes satisfy the driven value now, so there is nothing left to move.
  EXPECT_EQ(0, chain.MoveOf(chain.second).change);

  chain.RollBack();
  // The shapes are back, but the system still has its last result. Undoing it clears the moves and
  // the statuses, so that the next evaluation finds the same shift anew.
  chain.system.undo_evaluation(QS3X_QSN3_undo_mode::Evaluation);
  EXPECT_EQ(0, chain.MoveOf(chain.second).change);
  EXPECT_EQ(DStatus::Unknown, chain.Status(chain.driven));
  chain.Evaluate();
  ExpectShift({0, 0, 2}, chain.MoveOf(chain.second));
}

// A distance between two shapes that is satisfied as they stand, or moves the second along z.
struct SideCase {
  const char* what;
  Geometry first, second;
  HalfSpace side1, side2;
  // A shift of 0 also says that the distance has to count as satisfied before the evaluation.
  double value, shift;
};

TEST(ConstraintEvaluation, HalfSpacesSayOnWhichSideADistanceLies) {
  using enum HalfSpace;
  const Geometry low{.type = GType::Plane, .direction = {0, 0, 1}};
  const Geometry high{.type = GType::Plane, .point = {0, 0, 2}, .direction = {0, 0, 1}};
  // Two of these about one axis are apart by the difference of their radii, 5 - 3 = 2, wherever
  // they slide along it.
  auto cylinder = [](double radius) { return Geometry{.type = GType::Cylinder, .direction = {0, 0, 1}, .a = radius}; };
  // The sides fix the sign of a distance, so the same planes are at 2 or, turned over, at -2.
  // Crossing over goes from 2 to -5, a shift of -7. Without sides the start decides: the second
  // plane lies 2 below the first and goes on down to 3 below, a shift of -1.
  const SideCase cases[] = {
      {"plane on the normal side", low, high, Positive, Negative, 2, 0},
      {"turned over", low, high, Negative, Positive, -2, 0},
      {"the side of the start", low, high, NotGiven, NotGiven, 2, 0},
      {"crossing over", low, high, Positive, Negative, -5, -7},
      {"at the start side", high, low, NotGiven, NotGiven, 3, -1},
      {"larger coaxial cylinder second", cylinder(3), cylinder(5), Positive, Negative, 2, 0},
      {"turned over cylinders", cylinder(3), cylinder(5), Negative, Positive, -2, 0},
      {"cylinders without sides", cylinder(3), cylinder(5), NotGiven, NotGiven, 2, 0},
  };
  for (const auto& c : cases) {
    App app;
    auto& first = app.Fixed(app.Add(c.first));
    auto& second = app.Add(c.second);
    auto& bond = app.Add({.value = c.value, .ends = {&first, &second}, .sides = {c.side1, c.side2}});
    EXPECT_EQ(c.shift == 0, app.system.satisfied(bond.d, 1e-8, 1000) == QS3X_QSN3_satisfied_status::Satisfied)
        << c.what;
    app.Evaluate();
    ExpectShift({0, 0, c.shift}, app.MoveOf(second), c.what);
    // A distance between cylinders must not be had by changing a radius.
    EXPECT_EQ(0, app.MoveOf(second).a) << c.what;
    EXPECT_EQ(QS3X_QSN3_satisfied_status::Satisfied, app.system.satisfied(bond.d, 1e-8, 1000)) << c.what;
  }
}

TEST(ConstraintEvaluation, APlaneTurnsAboutItsHinge) {
  App app;
  auto& ground = app.Fixed(app.AddPlane(0));
  auto& hinge = app.Fixed(app.AddLine({5, 0, 0}, {0, 1, 0}));
  auto& wall = app.AddPlane({5, 3, 7}, {1, 0, 0});
  app.Add({.type = DType::Coincident, .ends = {&hinge, &wall}});
  auto& angle = app.Add({.type = DType::Angle, .value = pi / 2, .isRigid = false, .ends = {&ground, &wall}});
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(wall).change);

  angle.value = 60 * kDegree;
  app.Evaluate();
  const Move move = app.MoveOf(wall);
  // The 0 leaves the shift out, as a direction has no place. The other point lies on the hinge and
  // is moved with the wall.
  const Point normal = move.Apply(wall.direction, 0), onHinge = move({5, -4, 0});
  // The angle between the normals is 60 degrees, and the ground faces along z, so z is cos(60) =
  // 0.5.
  EXPECT_NEAR(0.5, normal.z, kClose);
  EXPECT_NEAR(0, normal.y, kClose);
  // The moved point must still lie in a plane through the hinge, which runs at x = 5 and z = 0.
  // The term for y is left out, as the normal has no part along y.
  EXPECT_NEAR(0, (onHinge.x - 5) * normal.x + onHinge.z * normal.z, kClose);
  EXPECT_EQ(GStatus::WellDefined, app.Status(wall));
}

TEST(ConstraintEvaluation, AnAngleCrossesZeroOnTheShortWay) {
  App app;
  auto& axis = app.Fixed(app.AddLine({}, {0, 0, 1}));
  auto& ground = app.Fixed(app.AddLine({}, {1, 0, 0}));
  // The hand stands at 350 degrees and is to go to 10. Both are 10 degrees from the ground line,
  // and only the reference axis tells the two sides apart. The turn between them is 20 degrees.
  auto& hand = app.AddLine({}, {std::cos(350 * kDegree), std::sin(350 * kDegree), 0});
  app.Add({.type = DType::Perpendicular, .ends = {&axis, &hand}});
  app.Add(
      {.type = DType::Angle, .value = 10 * kDegree, .isRigid = false, .ends = {&ground, &hand}, .reference = &axis});
  app.Evaluate();
  const Move move = app.MoveOf(hand);
  EXPECT_NEAR(std::sin(20 * kDegree), move.m[1][0], kClose);
  EXPECT_NEAR(std::cos(20 * kDegree), move.m[0][0], kClose);
}

TEST(ConstraintEvaluation, ALongStackOfPlanesTurnsWhole) {
  App app;
  std::vector<Geometry*> planes;
  constexpr int kCount = 300;
  for (int i = 0; i < kCount; ++i) planes.push_back(&app.AddPlane(i * 10));
  for (int i = 1; i < kCount; ++i) app.AddDistance(*planes[i - 1], *planes[i], 10);
  const double angle = 10 * kDegree;
  // The ground is tilted by 10 degrees and ties only the first plane. The distances keep
  // neighbours parallel, so the tilt has to go through all 300 planes.
  auto& ground = app.Fixed(app.AddPlane({}, {std::sin(angle), 0, std::cos(angle)}));
  app.Add({.type = DType::Coincident, .ends = {&ground, planes[0]}});
  app.Evaluate();
  for (auto* plane : planes) {
    const Point normal = app.MoveOf(*plane).Apply(plane->direction, 0);
    EXPECT_NEAR(std::sin(angle), normal.x, kClose);
  }
}

// Each plane that hangs on the hub is a little off after the first step: together more than the hub was before.
TEST(ConstraintEvaluation, WhatHangsOnOnePlaneTurnsWithItHoweverManyThereAre) {
  App app;
  Geometry& base = app.Fixed(app.AddPlane({}, {std::sin(1.0), 0, std::cos(1.0)}));
  Geometry& hub = app.AddPlane(10);
  app.AddDistance(base, hub, 10, false);
  // The distances run from 0 to 90 and repeat, so many planes share a place and some lie on the
  // hub itself.
  for (int i = 1; i < 1000; ++i) app.AddDistance(hub, app.AddPlane(10 + 10 * (i % 10)), 10 * (i % 10));
  app.Evaluate();
  EXPECT_EQ(GStatus::WellDefined, app.Status(hub));
  // The last plane made has to be as steep as the base. The tolerance is given here by itself, as
  // many small errors could add up in such a star.
  EXPECT_NEAR(std::cos(1.0), app.MoveOf(app.geometries.back()).Apply({0, 0, 1}, 0).z, 1e-9);
}

// Each joint hangs on the two before it, so that a push at the end works through all.
TEST(ConstraintEvaluation, ALongTrussIsPushedAtItsEnd) {
  App app;
  auto& level = app.Fixed(app.AddPlane(0));
  auto& wall = app.Fixed(app.AddPlane({}, {0, 1, 0}));
  std::vector<Geometry*> joints;
  for (int i = 0; i < 1000; ++i) {
    // The whole division i / 2 gives two joints the same x, one at y = 0 and one at y = 10: (0,
    // 0), (0, 10), (10, 0), (10, 10) and so on.
    joints.push_back(&app.AddPoint({10.0 * (i / 2), i % 2 * 10.0, 0}));
    app.Add({.type = DType::Coincident, .ends = {joints[i], &level}});
    // From an even joint to the odd one after it the way is straight up, 10. From an odd one to
    // the next it is a diagonal, 10 along and 10 down.
    if (i > 0) app.AddDistance(*joints[i - 1], *joints[i], i % 2 != 0 ? 10 : std::hypot(10, 10));
    if (i > 1) app.AddDistance(*joints[i - 2], *joints[i], 10);
  }
  app.Fixed(*joints.front());
  // The last joint, number 999, is at y = 10, so a distance of 11 pushes it by 1. The first joint
  // is fixed, and the truss has to turn about it.
  app.AddDistance(wall, *joints.back(), 11, false);
  app.Evaluate();
  EXPECT_NEAR(1, app.MoveOf(*joints.back()).Shift().y, 1e-6);
}

// The two angles leave the plane one place, which it only touches on its way.
TEST(ConstraintEvaluation, WhatCanOnlyJustHoldIsReached) {
  App app;
  auto& wall = app.Fixed(app.AddPlane({}, {1, 0, 0}));
  auto& next = app.Fixed(app.AddPlane({}, {0, 1, 0}));
  // The factors make this a unit vector, as 0.6 * 0.6 + 0.8 * 0.8 = 1. It starts a little off the
  // plane z = 0, in which the answer lies.
  auto& plane = app.AddPlane({30, 20, 5}, {0.6 * std::cos(0.01), 0.8 * std::cos(0.01), std::sin(0.01)});
  auto& first = app.Add({.type = DType::Angle, .value = 60 * kDegree, .ends = {&wall, &plane}});
  auto& second = app.Add({.type = DType::Angle, .value = 30 * kDegree, .ends = {&next, &plane}});
  app.Evaluate();
  for (auto* angle : {&first, &second}) EXPECT_EQ(DStatus::Solved, app.Status(*angle));
  // The angles ask for cos(60) = 0.5 along x and cos(30), about 0.866, along y. Their squares add
  // up to 1 and leave 0 for z. Near there an error of 1e-10 in x shows as about 1e-5 in z, hence
  // the wide tolerance.
  EXPECT_NEAR(0, app.MoveOf(plane).Apply(plane.direction, 0).z, 1e-5);
}

TEST(ConstraintEvaluation, ATangentPlaneFollowsTheRadius) {
  App app;
  auto& axis = app.Fixed(app.AddLine({}, {1, 0, 0}));
  auto& cylinder = app.Add({.type = GType::Cylinder, .direction = {1, 0, 0}, .a = 3});
  auto& plane = app.AddPlane(3);
  app.Add({.type = DType::Concentric, .ends = {&axis, &cylinder}});
  app.Add({.type = DType::Tangent, .ends = {&cylinder, &plane}});
  auto& radius = app.Add({.type = DType::Radius, .value = 3, .isRigid = false, .ends = {&cylinder}});
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(cylinder).change);

  radius.value = 4;
  app.Evaluate();
  // The axis is fixed, so the cylinder may grow but not move. The plane that touches it rises by
  // the same 1.
  EXPECT_EQ(QS3X_QSN3_change_first_size, app.MoveOf(cylinder).change);
  EXPECT_NEAR(1, app.MoveOf(cylinder).a, kClose);
  ExpectShift({0, 0, 1}, app.MoveOf(plane));
}

TEST(ConstraintEvaluation, NoiseInTheModelDoesNotTurnIt) {
  Chain chain;
  // A tilt of 1e-12 is far below what counts as an angle here. If it were taken for one, the move
  // would no longer be a pure translation.
  chain.second.direction = {1e-12, 0, 1};
  chain.driven.value = 12;
  chain.Evaluate();
  ExpectShift({0, 0, 2}, chain.MoveOf(chain.second));
}

TEST(ConstraintEvaluation, ADimensionMovesOnlyWhatItMayDrive) {
  for (const bool isFollowerDriven : {false, true}) {
    App app;
    auto& ground = app.Fixed(app.AddPlane(0));
    auto& leader = app.AddPlane(10);
    auto& follower = app.AddPlane(10);
    // The relation may move the follower but not the leader. Driving the leader to 15 takes both
    // along by 5. Driving the follower moves neither, since it cannot leave a leader that it must
    // not pull.
    app.Add({.type = DType::Coincident, .ends = {&follower, &leader}, .cannotDrive = &leader});
    app.AddDistance(ground, isFollowerDriven ? follower : leader, 15, false);
    app.Evaluate();
    EXPECT_NEAR(isFollowerDriven ? 0 : 5, app.MoveOf(leader).Shift().z, kClose);
    EXPECT_NEAR(isFollowerDriven ? 0 : 5, app.MoveOf(follower).Shift().z, kClose);
  }
}

TEST(ConstraintEvaluation, ADirectedDistanceIsMeasuredAlongItsDirection) {
  App app;
  auto& origin = app.Fixed(app.AddPoint({}));
  auto& along = app.Fixed(app.AddLine({}, {1, 0, 0}));
  auto& point = app.AddPoint({3, 4, 0});
  // The point is 5 from the origin already, as 3 * 3 + 4 * 4 = 25. Along x it is only at 3, so it
  // has to go 2 further and keeps its y.
  app.Add({.value = 5, .ends = {&origin, &point}, .reference = &along});
  app.Evaluate();
  ExpectShift({2, 0, 0}, app.MoveOf(point));
}

TEST(ConstraintEvaluation, TwoFreeConesAgreeOnAHalfAngleBetweenTheirs) {
  for (const double half : {0.2, 0.5}) {
    App app;
    auto& wide = app.Add({.type = GType::Cone, .direction = {0, 0, 1}, .a = 1, .b = 10});
    auto& narrow = app.Add({.type = GType::Cone, .point = {50, 0, 0}, .direction = {0, 0.6, 0.8}, .a = half, .b = 5});
    app.Add({.type = DType::Coincident, .ends = {&wide, &narrow}});
    app.Evaluate();
    // For a cone, a is the half angle. Both may change, so neither starting value is the answer:
    // the common one has to lie strictly between them.
    const double common = 1 + app.MoveOf(wide).a;
    EXPECT_NEAR(common, half + app.MoveOf(narrow).a, kClose);
    EXPECT_LT(half, common);
    EXPECT_GT(1, common);
  }
}

// A shaft of radius 5 stands on a plate; a fillet of radius 2 touches both.
TEST(ConstraintEvaluation, AFilletFollowsItsShaft) {
  App app;
  auto& plate = app.Fixed(app.AddPlane(0));
  auto& shaft = app.Add({.type = GType::Cylinder, .direction = {0, 0, 1}, .a = 5});
  // The ring fits from the start: its major radius is 5 + 2 = 7, and its centre is 2 above the
  // plate.
  auto& fillet = app.Add({.type = GType::Torus, .point = {0, 0, 2}, .direction = {0, 0, 1}, .a = 7, .b = 2});
  auto& axis = app.Fixed(app.AddLine({3, 4, 0}, {0, 0, 1}));
  app.Add({.type = DType::Tangent, .ends = {&fillet, &plate}});
  app.Add({.type = DType::Tangent, .ends = {&shaft, &fillet}});
  app.Add({.type = DType::Concentric, .ends = {&axis, &shaft}});
  app.Add({.type = DType::Radius, .value = 6, .ends = {&shaft}});
  app.Add({.type = DType::MinorRadius, .value = 2, .ends = {&fillet}});
  app.Evaluate();
  ExpectShift({3, 4, 0}, app.MoveOf(fillet));
  // The shaft grows to 6, so the major radius becomes 6 + 2 = 8. The minor one is held at 2 and
  // must not take up any of the change.
  EXPECT_NEAR(1, app.MoveOf(fillet).a, kClose);
  EXPECT_NEAR(0, app.MoveOf(fillet).b, kClose);
}

// However much else is said of the fillet.
TEST(ConstraintEvaluation, AFilletRoundALeaningWallGetsNarrowerAsItsGroundRises) {
  const double lean = std::atan(0.1);
  for (const int others : {0, 5}) {
    App app;
    auto& ground = app.AddPlane(0);
    auto& wall = app.Add({.type = GType::Cone, .direction = {0, 0, -1}, .a = lean, .b = 12});
    // The wall has a radius of 12 at the ground and loses 0.1 for each unit of height, which
    // leaves 11.8 at height 2. The ring's centre line is further out by 2 / cos(lean), since the
    // radius of 2 is measured square to the leaning wall.
    auto& fillet = app.Add(
        {.type = GType::Torus, .point = {0, 0, 2}, .direction = {0, 0, 1}, .a = 11.8 + 2 / std::cos(lean), .b = 2});
    app.Add({.type = DType::Tangent, .ends = {&fillet, &ground}});
    app.Add({.type = DType::Tangent, .ends = {&fillet, &wall}});
    app.Add({.type = DType::MinorRadius, .value = 2, .ends = {&fillet}});
    // These relations hold already and add nothing new. They must not change how the solver shares
    // out the move.
    for (int i = 0; i < others; ++i)
      app.Add({.type = DType::Parallel, .ends = {&fillet, &app.AddLine({30.0 + i, 0, 0}, {0, 0, 1})}});
    // Raises the ground from 0 to 1. The fillet goes up by 1 with it, where the wall is narrower
    // by 0.1.
    app.AddDistance(app.Fixed(app.AddPlane(-10)), ground, 11);
    app.Evaluate();
    EXPECT_EQ(0, app.MoveOf(wall).change) << others;
    EXPECT_NEAR(-0.1, app.MoveOf(fillet).a, kClose) << others;
    EXPECT_NEAR(0, app.MoveOf(fillet).b, kClose) << others;
  }
}

// Both its sides give way: if one stayed, the bore would go aside. The hub between is tied to the eye first.
TEST(ConstraintEvaluation, AnEyeThatItsBoreCarriesSlidesAlongNoSide) {
  App app;
  const Point centre{0, 0, 40}, along{0, 1, 0};
  auto& bore = app.Add({.type = GType::Cylinder, .point = centre, .direction = along, .a = 5});
  auto& eye = app.Add({.type = GType::Cylinder, .point = centre, .direction = along, .a = 10});
  auto& hub = app.Add({.type = GType::Cylinder, .point = centre, .direction = along, .a = 8});
  app.Add({.type = DType::Concentric, .ends = {&hub, &eye}});
  app.Add({.type = DType::Concentric, .ends = {&bore, &hub}});
  // Holds the three radii, so that the eye cannot make room by shrinking.
  for (Geometry* const round : {&bore, &hub, &eye})
    app.Add({.type = DType::Radius, .value = round->a, .ends = {round}});
  std::vector<Geometry*> sides;
  // Both normals have length 1, so each plane touches the eye of radius 10 from the start.
  for (const Point& normal : {Point{0.96, 0, 0.28}, Point{-0.8, 0, 0.6}}) {
    sides.push_back(&app.AddPlane({10 * normal.x, 0, 40 + 10 * normal.z}, normal));
    app.Add({.type = DType::Tangent, .ends = {&eye, sides.back()}});
  }
  // Lowers the bore from 40 to 39. If the first side stayed, the eye would have to slide along it
  // and go 0.28 / 0.96, about 0.29, aside.
  app.AddDistance(app.Fixed(app.AddPlane(0)), bore, 39);
  app.Evaluate();
  for (const Geometry* side : sides) EXPECT_NE(0, app.MoveOf(*side).change);
}

// A relation between fixed shapes and a free last one, which ends where it is expected.
TEST(ConstraintEvaluation, RelationsBringShapesTogether) {
  auto point = [](double x, double y, double z) { return Geometry{.type = GType::Point, .point = {x, y, z}}; };
  auto line = [](const Point& at, const Point& along) {
    return Geometry{.type = GType::Line, .point = at, .direction = along};
  };
  auto round = [](GType type, const Point& at, double a, double b = 0) {
    return Geometry{.type = type, .point = at, .direction = {0, 0, 1}, .a = a, .b = b};
  };
  const Geometry wall{.type = GType::Plane, .direction = {1, 0, 0}};
  struct {
    const char* what;
    DType type;
    std::vector<Geometry> shapes;
    // The expected translation of the last shape. The field after it is the change of its first
    // size.
    Point shift;
    double a;
  } const cases[] = {
      {"point on plane", DType::Coincident, {wall, point(3, 4, 5)}, {-3, 0, 0}, 0},
      {"point on line", DType::Coincident, {line({}, {0, 0, 1}), point(3, 4, 5)}, {-3, -4, 0}, 0},
      {"point on cylinder", DType::Coincident, {round(GType::Cylinder, {}, 1), point(3, 0, 5)}, {-2, 0, 0}, 0},
      {"point behind a narrow cone",
       DType::Coincident,
       {round(GType::Cone, {0, 0, 20}, 0.1, 20 * std::tan(0.1)), point(3, 4, -5)},
       {-3, -4, 5},
       0},
      {"line on cone",
       DType::Coincident,
       {round(GType::Cone, {}, std::numbers::pi / 4, 5), line({5, 3, 0}, {std::sqrt(0.5), 0, std::sqrt(0.5)})},
       {0, -3, 0},
       0},
      {"point on torus", DType::Coincident, {round(GType::Torus, {}, 5, 1), point(8, 0, 0)}, {-2, 0, 0}, 0},
      {"concentric holes",
       DType::Concentric,
       {round(GType::Cylinder, {}, 1), round(GType::Cylinder, {3, 4, 5}, 2)},
       {-3, -4, 0},
       0},
      {"sphere in a hole",
       DType::Concentric,
       {round(GType::Cylinder, {}, 1), round(GType::Sphere, {3, 4, 5}, 2)},
       {-3, -4, 0},
       0},
      {"equal radius", DType::EqualRadius, {round(GType::Cylinder, {}, 1), round(GType::Sphere, {3, 4, 5}, 3)}, {}, -2},
      {"midpoint", DType::Midpoint, {point(0, 0, 0), point(4, 2, 0), point(2, 2, 2)}, {0, -1, -2}, 0},
      {"symmetric planes",
       DType::Symmetric,
       {{.type = GType::Plane, .point = {-4, 0, 0}, .direction = {1, 0, 0}},
        wall,
        {.type = GType::Plane, .point = {3, 0, 0}, .direction = {-1, 0, 0}}},
       {1, 0, 0},
       0},
      {"tangent spheres",
       DType::Tangent,
       {round(GType::Sphere, {}, 2), round(GType::Sphere, {6, 0, 0}, 2)},
       {-2, 0, 0},
       0},
  };
  // Some answers from the table: the midpoint of (0, 0, 0) and (4, 2, 0) is (2, 1, 0), so (2, 2,
  // 2) goes by (0, -1, -2). The narrow cone has its tip at the origin, and the point behind it
  // goes to that tip. The mirror image of the plane at -4 is at 4, one further than 3.
  for (const auto& c : cases) {
    App app;
    std::vector<Geometry*> ends;
    for (const auto& shape : c.shapes) ends.push_back(&app.Add(shape));
    // Has to be taken before the ends are swapped below, as it stands for the last shape of the
    // case and not for the last end.
    auto& free = *ends.back();
    for (auto* end : ends) {
      if (end != &free) app.Fixed(*end);
    }
    // The table lists the mirror in the middle to keep the free shape last, whereas the dimension
    // takes the mirror as its last end.
    if (c.type == DType::Symmetric) std::swap(ends[1], ends[2]);
    app.Add({.type = c.type, .ends = ends});
    app.Evaluate();
    ExpectShift(c.shift, app.MoveOf(free), c.what);
    EXPECT_NEAR(c.a, app.MoveOf(free).a, kClose) << c.what;
  }
}

// A quarter of a circle, as its turn wants it. A whole circle has no ends.
TEST(ConstraintEvaluation, AnArcHasTheLengthGiven) {
  // A quarter of a circle of radius 5 is 5 * pi / 2 long.
  const double quarter = 2.5 * std::numbers::pi;
  const struct {
    // The direction of the circle decides which way the arc runs from its start at (5, 0, 0).
    // Three quarters one way and one quarter the other way both end at (0, -5, 0), a shift of -10
    // along y.
    double up, length;
    Point shift;
    GStatus status = GStatus::WellDefined;
  } cases[] = {{1, 2 * quarter, {-5, -5, 0}},
               {1, 3 * quarter, {0, -10, 0}},
               {-1, quarter, {0, -10, 0}},
               {1, 4 * quarter, {}, GStatus::NotConsistent},
               {1, 5 * quarter, {}, GStatus::NotConsistent}};
  for (const auto& c : cases) {
    App app;
    auto& circle = app.Fixed(app.Add({.type = GType::Circle, .direction = {0, 0, c.up}, .a = 5}));
    auto &start = app.Fixed(app.AddPoint({5, 0, 0})), &end = app.AddPoint({0, 5, 0});
    app.Add({.type = DType::Coincident, .ends = {&end, &circle}});
    // The ends are the start, the end and then the circle that carries the arc.
    app.Add({.type = DType::ArcLength, .value = c.length, .ends = {&start, &end, &circle}});
    app.Evaluate();
    EXPECT_EQ(c.status, app.Status(end)) << c.length;
    ExpectShift(c.shift, app.MoveOf(end), "arc");
  }
}

// A lid that opens on its hinge, and a corner at given distances from three points and on the lid's plane.
struct Box {
  // Builds the same figure at another place, in another size and with its dimensions in either
  // order, and evaluates it at once. What is read from it later is thus the finished result.
  Box(const Point& at, double size, bool isBackwards) : size(size), at(at) {
    // Takes a point from the box's own measure to the model. Directions and the angle are not
    // scaled, but the distances below are multiplied by the size.
    auto place = [&](double x, double y, double z) { return Point{at.x + x * size, at.y + y * size, at.z + z * size}; };
    Geometry* const posts[] = {&app.AddPoint(place(0, 0, 0)), &app.AddPoint(place(4, 0, 0)),
                               &app.AddPoint(place(0, 4, 0))};
    for (auto* post : posts) app.Fixed(*post);
    auto& hinge = app.Fixed(app.AddLine(place(0, 0, 1), {0, 1, 0}));
    auto& ground = app.Fixed(app.AddPlane(place(0, 0, 0), {0, 0, 1}));
    lid = &app.AddPlane(place(2, 1, 1), {0, 0, 1});
    corner = &app.AddPoint(place(1, 1, 2));
    follower = &app.AddPoint(place(3, 0, 1));

    std::vector<Bond> bonds = {
        {.type = DType::Coincident, .ends = {&hinge, lid}},
        {.type = DType::Angle, .value = 0.4, .ends = {&ground, lid}},
        {.type = DType::Coincident, .ends = {follower, lid}},
        {.value = 3 * size, .ends = {posts[1], follower}},
        {.value = 5 * size, .ends = {posts[2], follower}},
    };
    for (auto* post : posts) bonds.push_back({.value = 3 * size, .ends = {post, corner}});
    // Reverses the order in which the dimensions are made, without changing what they say.
    if (isBackwards) std::reverse(bonds.begin(), bonds.end());
    for (const auto& bond : bonds) made.push_back(&app.Add(bond));
    app.Evaluate();
  }
  // Where a point went, in the box's own measure.
  Point Place(const Geometry& point) const {
    const Point p = app.MoveOf(point)(point.point);
    return {(p.x - at.x) / size, (p.y - at.y) / size, (p.z - at.z) / size};
  }

  App app;
  double size;
  Point at;
  Geometry *lid, *corner, *follower;
  std::vector<Bond*> made;
};

TEST(ConstraintEvaluation, PlaceSizeAndOrderOfMakingDoNotMatter) {
  const Box reference({}, 1, false);
  EXPECT_NEAR(1, reference.Place(*reference.corner).z, kClose) << "3 from each post: (2, 2, 1)";
  struct {
    Point at;
    double size;
    bool isBackwards;
  } const cases[] = {{{}, 1, true}, {{1e5, -1e5, 1e5}, 2, false}, {{}, 2e-5, false}};
  for (const auto& c : cases) {
    Box box(c.at, c.size, c.isBackwards);
    for (auto* bond : box.made) EXPECT_EQ(DStatus::Solved, box.app.Status(*bond));
    // A pointer to a member picks the same point from both boxes.
    for (auto member : {&Box::corner, &Box::follower}) {
      const Point expected = reference.Place(*(reference.*member)), place = box.Place(*(box.*member));
      EXPECT_NEAR(expected.x, place.x, 4 * kClose) << c.size;
      EXPECT_NEAR(expected.y, place.y, 4 * kClose) << c.size;
      EXPECT_NEAR(expected.z, place.z, 4 * kClose) << c.size;
    }
  }
}

TEST(ConstraintEvaluation, TheSameSystemGivesTheSameBits) {
  const Box first({}, 1, false);
  std::vector<std::unique_ptr<Box>> between;  // so that the second stands elsewhere in memory
  for (int i = 0; i < 3; ++i) between.push_back(std::make_unique<Box>(Point{}, 3, i == 1));
  // Removing the first box also frees memory between those in use, so the next one is likely to be
  // laid out differently. A result that hung on addresses, such as an order by pointers, could
  // then show.
  between.erase(between.begin());
  const Box second({}, 1, false);
  for (auto member : {&Box::lid, &Box::corner, &Box::follower}) {
    const Move a = first.app.MoveOf(*(first.*member)), b = second.app.MoveOf(*(second.*member));
    // Compares the bits and not the values, which is stricter: 0.0 and -0.0 are equal as numbers
    // but differ here.
    EXPECT_EQ(0, std::memcmp(a.m, b.m, sizeof a.m));
  }
}

TEST(ConstraintEvaluation, AStoppedOneMovesNothingAndCanBeDoneAgain) {
  Chain chain;
  chain.driven.value = 12;
  // The solver asks this hook whether to go on. A no leaves the shapes without a move and the
  // dimensions without a verdict.
  chain.goOn = [](int) { return false; };
  chain.Evaluate();
  EXPECT_EQ(0, chain.MoveOf(chain.second).change);
  EXPECT_EQ(DStatus::Unknown, chain.Status(chain.driven));

  chain.goOn = nullptr;
  // Clears what the stopped run left, so that the next evaluation starts from the beginning and
  // reaches the usual shift of 2.
  chain.system.reset();
  chain.Evaluate();
  ExpectShift({0, 0, 2}, chain.MoveOf(chain.second));
}

}  // namespace
