/*
 * Solves small models that have many solutions and checks that the solver picks the plain one:
 * shapes shift before they turn, parts stay level, and sizes stay unless a rule says otherwise. A
 * test builds shapes and bonds in an App, evaluates, and applies the resulting Move to the
 * original point of a shape to see where it ends. Many bonds don't hold at first or get a new
 * value before the evaluation, and that difference is what drives the motion.
 */
#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "constraints/FakeApp.h"

// Of many motions that satisfy a model, users expect the simplest.
namespace {

using namespace fake;

// What a case moves, and how it ends. Shapes of which nothing is said stay as they are.
struct MotionCase {
  const char* what;
  std::vector<Geometry> shapes;
  int fixed;  // so many of them, the first
  // The numbers are indices into shapes. The bonds here have no ends yet, since the geometries
  // exist only once the case runs.
  std::vector<std::pair<Bond, std::vector<int>>> bonds;
  std::vector<std::pair<int, Geometry>> ends;
};

Geometry Wall(double x) { return {.type = GType::Plane, .point = {x, 2, 1}, .direction = {1, 0, 0}}; }
Geometry Floor(double z) { return {.type = GType::Plane, .point = {1, 2, z}, .direction = {0, 0, 1}}; }
// The axis runs along y, so a place along it says nothing; the table test compares x and z.
Geometry Rod(double x, double z, double radius) {
  return {.type = GType::Cylinder, .point = {x, 7, z}, .direction = {0, 1, 0}, .a = radius};
}

TEST(ConstraintMotions, WhatNeedNotChangeStaysAsItIs) {
  const Bond touches{.type = DType::Tangent};
  // Distances count from surface to surface. Rods of radius 5 at 0 and 30 are 20 apart, so 21 puts
  // the second at 31. A fillet of radius 4 touches both faces from (4, 4). Walls 25 apart put the
  // second at 5, and the boss of radius 10 follows to 15 instead of shrinking to 5.
  const MotionCase cases[] = {
      {"holes keep their size when their distance is driven",
       {Rod(0, 0, 5), Rod(30, 0, 5)},
       1,
       {{{.value = 21, .isRigid = false}, {0, 1}}},
       {{1, Rod(31, 0, 5)}}},
      {"faces stay beside a fillet that grows",
       {Floor(0), Wall(0), Rod(3, 3, 3)},
       0,
       {{touches, {0, 2}}, {touches, {1, 2}}, {{.type = DType::Radius, .value = 4, .isRigid = false}, {2}}},
       {{2, Rod(4, 4, 4)}}},
      {"a round boss is pushed away whole",
       {Wall(-20), Wall(0), Rod(10, 0, 10)},
       1,
       {{touches, {1, 2}}, {{.value = 25, .isRigid = false}, {0, 1}}},
       {{1, Wall(5)}, {2, Rod(15, 0, 10)}}},
  };
  for (const auto& c : cases) {
    App app;
    std::vector<Geometry*> shapes;
    for (const auto& shape : c.shapes) shapes.push_back(&app.Add(shape));
    for (int i = 0; i < c.fixed; ++i) app.Fixed(*shapes[i]);
    // Takes copies, so that filling in the ends leaves the table as it is.
    for (auto [bond, ends] : c.bonds) {
      for (const int end : ends) bond.ends.push_back(shapes[end]);
      app.Add(bond);
    }
    app.Evaluate();
    for (const auto& bond : app.bonds) EXPECT_EQ(DStatus::Solved, app.Status(bond)) << c.what;
    // Starts from the original shapes, so one that the case doesn't name is checked for having
    // stayed.
    auto expected = c.shapes;
    for (const auto& [shape, end] : c.ends) expected[shape] = end;
    for (size_t i = 0; i < shapes.size(); ++i) {
      const Move move = app.MoveOf(*shapes[i]);
      const Point place = move(shapes[i]->point);
      // Exact, unlike the places below: a tiny turn would already be a failure.
      EXPECT_TRUE(move.IsTranslation()) << c.what << ", shape " << i;
      EXPECT_NEAR(expected[i].point.x, place.x, kClose) << c.what << ", shape " << i;
      EXPECT_NEAR(expected[i].point.z, place.z, kClose) << c.what << ", shape " << i;
      EXPECT_NEAR(expected[i].a, shapes[i]->a + move.a, kClose) << c.what << ", shape " << i;
    }
  }
}

// The axis of a bend goes where its plates meet. The other plate does not come towards it.
TEST(ConstraintMotions, AnAxisSlidesAlongThePlateThatStays) {
  App app;
  auto& ground = app.Fixed(app.Add(Floor(-20)));
  auto& level = app.Add(Floor(0));
  auto& slope = app.Add({.type = GType::Plane, .direction = {0.6, 0, 0.8}});
  auto& centre = app.Add({.type = GType::Point});
  auto& axis = app.Add({.type = GType::Line, .direction = {0, 1, 0}});
  app.AddSet({&centre, &axis});
  for (auto* plate : {&level, &slope}) app.Add({.type = DType::Coincident, .ends = {&axis, plate}});
  // Made with the distance that holds now and then changed, so the evaluation has to raise the
  // level plate by 3. On the slope 0.6x + 0.8z = 0 a height of 3 belongs to x = -4.
  app.AddDistance(ground, level, 20, false).value = 23;
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(slope)({}).x);
  const Point place = app.MoveOf(axis)({});
  EXPECT_NEAR(-4, place.x, kClose);
  EXPECT_NEAR(3, place.z, kClose);
}

// The boss of the last case above, held at its place by a rule.
TEST(ConstraintMotions, ASizeGivesWayWhereARuleAsksForIt) {
  App app;
  auto& ground = app.Fixed(app.Add(Wall(-20)));
  auto& wall = app.Add(Wall(0));
  auto& boss = app.Add(Rod(10, 0, 10));
  app.Add({.type = DType::Tangent, .ends = {&wall, &boss}});
  auto& driving = app.AddDistance(ground, wall, 20, false);
  int application = 0;
  app.system.add_rule(&application, {{boss.node}, QS3X_VRM_rule_type::MinimiseTranslation}, 1);
  // Called while the model still fits at 20; the new value comes afterwards. The wall then goes to
  // 5, and with its centre kept at 10 the boss must shrink from 10 to 5.
  app.system.autodefine();
  driving.value = 25;
  app.Evaluate();
  EXPECT_EQ(QS3X_QSN3_change_first_size, app.MoveOf(boss).change);
  EXPECT_NEAR(-5, app.MoveOf(boss).a, kClose);
}

// A part that lies level, 100 x 60 x 20, with a hole.
struct Plate {
  // Follows the order in which the constructor adds the faces, because operator[] uses these as
  // indices. A new part needs its place in both.
  enum { Right, Back, Left, Front, Top, Hole, Edge };

  Plate(App& app, const Point& at, double turn) {
    const double c = std::cos(turn), s = std::sin(turn);
    // Turns the point and direction about the vertical, then shifts the point to where the part
    // lies.
    auto add = [&](GType type, const Point& p, const Point& d, double a = 0) {
      const Point place{at.x + c * p.x - s * p.y, at.y + s * p.x + c * p.y, at.z + p.z};
      parts.push_back(
          &app.Add({.type = type, .point = place, .direction = {c * d.x - s * d.y, s * d.x + c * d.y, d.z}, .a = a}));
    };
    add(GType::Plane, {50, 0, 0}, {1, 0, 0}), add(GType::Plane, {0, 30, 0}, {0, 1, 0});
    add(GType::Plane, {-50, 0, 0}, {-1, 0, 0}), add(GType::Plane, {0, -30, 0}, {0, -1, 0});
    add(GType::Plane, {0, 0, 10}, {0, 0, 1});
    add(GType::Cylinder, {-40, 0, 3}, {0, 0, 1}, 5), add(GType::Line, {50, 30, -7}, {0, 0, 1});
    // Binds them into one body; the tests read the motion of the part from this set.
    set = &app.AddSet(parts);
  }
  Geometry& operator[](int part) const { return *parts[part]; }

  std::vector<Geometry*> parts;
  Geometry* set;
};

// How a part turned, when it stayed in its level.
double TurnInLevel(const Move& move) {
  // With these two at zero the vertical stays vertical, and the first column alone gives the
  // angle.
  EXPECT_NEAR(0, std::hypot(move.m[2][0], move.m[2][1]), kClose);
  return std::atan2(move.m[1][0], move.m[0][0]);
}

TEST(ConstraintMotions, BothPlatesTurnToAMateAndStayLevel) {
  App app;
  // The mating faces are 30 degrees from being opposite and neither part is fixed, so each turns
  // by half of that, in opposite senses.
  const Plate first(app, {}, 0), second(app, {200, 10, 5}, 30 * kDegree);
  app.Add({.type = DType::Coincident, .ends = {&first[Plate::Right], &second[Plate::Left]}});
  app.Evaluate();
  EXPECT_NEAR(15 * kDegree, TurnInLevel(app.MoveOf(*first.set)), kClose);
  EXPECT_NEAR(-15 * kDegree, TurnInLevel(app.MoveOf(*second.set)), kClose);
}

// Who turns, and about what, is for the faces to say, wherever their common plane has its origin.
TEST(ConstraintMotions, ThePlaneThatFacesHaveInCommonCountsNowhere) {
  std::vector<Point> ends;
  for (const double origin : {0, 100}) {
    App app;
    Geometry& common =
        app.Add({.type = GType::Plane, .point = {origin, 0, 20}, .direction = {0, 0, 1}, .standsForOthers = true});
    Geometry &left = app.AddPlane({20, 0, 20}, {0, 0, 1}), &right = app.AddPlane({80, 0, 20}, {0, 0, 1});
    for (Geometry* face : {&left, &right}) app.Add({.type = DType::Coincident, .ends = {&common, face}});
    Geometry& side = app.AddPlane({0, 0, 10}, {1, 0, 0});
    app.Add({.type = DType::Angle, .value = 80 * kDegree, .isRigid = false, .ends = {&left, &side}});
    app.Evaluate();
    // Midway between the points of the faces, at 20 and 80. The tilt of 10 degrees should leave it
    // at its height; about an axis through x = 20 it could change by up to 30 * sin 10°, about
    // 5.2.
    ends.push_back(app.MoveOf(left)({50, 0, 20}));
  }
  EXPECT_NEAR(ends[0].z, ends[1].z, 1e-6);
  EXPECT_NEAR(20, ends[0].z, 0.1);
}

// Each hole keeps its distance by its axis, which stands for it.
TEST(ConstraintMotions, ARowOfHundredsGoesWhereTheFirstOneGoes) {
  App app;
  Geometry& ground = app.Fixed(app.Add(Wall(-20)));
  std::vector<Geometry*> holes, axes;
  for (int i = 0; i < 1000; ++i) {
    holes.push_back(&app.Add(Rod(10 * i, 0, 2)));
    axes.push_back(
        &app.Add({.type = GType::Line, .point = {10.0 * i, 0, 0}, .direction = {0, 1, 0}, .standsForOthers = true}));
    app.Add({.type = DType::Coincident, .ends = {axes[i], holes[i]}});
    if (i > 0) app.AddDistance(*axes[i - 1], *axes[i], 10);
  }
  // Measured to the surface of the hole: 20 less the radius of 2 is 18. With 23 the first hole
  // shifts by 5, and the chain of distances between the axes has to carry that through to the last
  // one.
  app.AddDistance(ground, *holes[0], 18, false).value = 23;
  app.Evaluate();
  for (const int i : {0, 1, 500, 999}) {
    const Point place = app.MoveOf(*holes[i])(holes[i]->point);
    EXPECT_NEAR(10 * i + 5, place.x, kClose) << i;
    EXPECT_NEAR(0, place.z, kClose) << i;
  }
}

TEST(ConstraintMotions, ASideTurnsWithItsHoleAndDoesNotTip) {
  App app;
  const double turn = 0.3;
  auto& side = app.Add(Wall(0));
  auto& hole = app.Add(Rod(30, 40, 5));
  // The axis stays level but is turned by 0.3. To be parallel to it the side must turn by the same
  // angle; it could also tip, which the test rules out.
  hole.point = {42, -8, 40}, hole.direction = {-std::sin(turn), std::cos(turn), 0};
  app.AddDistance(app.Fixed(hole), side, 25);
  app.Evaluate();
  EXPECT_NEAR(turn, TurnInLevel(app.MoveOf(side)), kClose);
}

// No direction has to change, and yet shifts do not do.
TEST(ConstraintMotions, ALinkageMovesInItsLevel) {
  App app;
  // The holes are 40 to the left of each centre, so the link's edge is 90 along and 30 across from
  // the common axis. The front is 30 from the axis, which leaves 70 of the 100 for 90 sin + 30
  // cos. At 0.5 that is about 69.5, so a small turn is needed.
  const Plate base(app, {}, 0), link(app, {0, 0, 40}, 0.5);
  app.Add({.type = DType::Concentric, .ends = {&base[Plate::Hole], &link[Plate::Hole]}});
  app.AddDistance(base[Plate::Front], link[Plate::Edge], 100, false);
  app.Evaluate();
  // Neither part is fixed, so only the difference of their turns is determined.
  const double turn = TurnInLevel(app.MoveOf(*link.set)) - TurnInLevel(app.MoveOf(*base.set));
  EXPECT_NEAR(70, 90 * std::sin(0.5 + turn) + 30 * std::cos(0.5 + turn), kClose);
}

// Mates that hold for parts that are set out along a grid; then each is put aside, and half of the times turned.
TEST(ConstraintMotions, NoPartOfALevelAssemblyLeavesItsLevelOrTurnsWhenItCanShift) {
  for (int seed = 0; seed < 200; ++seed) {
    std::mt19937 random(seed);
    // Plain arithmetic on the generator's output. The standard distributions may give different
    // numbers with different libraries, and a seed should stand for the same case.
    auto in = [&](double low, double high) { return low + (high - low) * (random() / 4294967296.0); };
    auto below = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    App app;
    std::vector<Plate> plates;
    std::vector<Point> places;
    const bool areTurned = seed % 2 != 0;
    const double grid = in(0, 3);
    for (int i = 2 + below(7); i > 0; --i) {
      const double x = 200 * i, y = in(-400, 400), z = 60 * below(9), turn = areTurned ? in(-0.4, 0.4) : 0;
      // The exact places, before anything is put aside. The mates take their values from these, so
      // they can all hold together.
      places.push_back({x, y, z});
      plates.emplace_back(app,
                          Point{std::cos(grid) * x - std::sin(grid) * y + in(-9, 9),
                                std::sin(grid) * x + std::cos(grid) * y + in(-9, 9), z + in(-9, 9)},
                          grid + turn);
    }
    // Together with areTurned, four seeds in a row give each mixture of turned or not and fixed or
    // free.
    if (seed % 4 < 2) app.Fixed(*plates[below(static_cast<int>(plates.size()))].set);
    for (size_t i = 1; i < plates.size(); ++i) {
      for (int mates = 1 + below(3); mates > 0; --mates) {
        // An earlier part, so the assembly hangs together. The same mate may come up twice, then
        // with the same value.
        const int other = below(static_cast<int>(i)), face = below(3);
        const Point &a = places[other], &b = places[i];
        const int faces[] = {Plate::Right, Plate::Back, Plate::Top};
        // May be negative or zero.
        const double gaps[] = {b.x - a.x, b.y - a.y, b.z - a.z};
        app.Add({.value = gaps[face],
                 .ends = {&plates[other][faces[face]], &plates[i][faces[face]]},
                 .sides = {HalfSpace::Positive, HalfSpace::Negative}});
      }
    }
    app.Evaluate();
    for (const auto& bond : app.bonds) EXPECT_EQ(DStatus::Solved, app.Status(bond)) << seed;
    for (const Plate& plate : plates) {
      const Move move = app.MoveOf(*plate.set);
      EXPECT_NEAR(0, std::hypot(move.m[2][0], move.m[2][1]), kClose) << seed;
      // Without a turn shifts are enough, so the motion has to be exactly a shift.
      EXPECT_TRUE(areTurned || move.IsTranslation()) << seed;
    }
  }
}

}  // namespace
