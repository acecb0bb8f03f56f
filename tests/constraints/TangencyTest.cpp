/*
 * Checks that round surfaces, planes and lines touch where they should and get there by the
 * shortest plain motion. Shapes are placed by calculation, so that they touch exactly or miss by a
 * known gap, and the expected shift is that gap taken back. Sizes are usually held by bonds of
 * their own, as otherwise a shape could grow or shrink to meet its partner instead of moving. Most
 * tests ask both for the status of the bond and whether the system finds it satisfied within a
 * tolerance.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "constraints/Points.h"

namespace {

using namespace fake;
constexpr auto kSatisfied = QS3X_QSN3_satisfied_status::Satisfied;

// A surface through a point, with its normal outwards there; `along` lies in it and decides how it is turned.
Geometry Through(GType type, const Point& at, const Point& normal, const Point& along) {
  Geometry g{.type = type, .a = 5};
  if (type == GType::Plane) {
    g.direction = normal, g.point = at;
  } else if (type == GType::Cylinder) {
    g.direction = along;
    // The axis runs 5 behind the point, and the cylinder's own point lies 7 further along it, away
    // from the contact.
    g.point = at - normal * g.a + along * 7;
  } else if (type == GType::Cone) {
    constexpr double kFromApex = 20, kHeight = 15;
    // `a` is the half angle and `b` the radius at the cone's own point, 15 from the apex: 15 *
    // tan(0.4) is about 6.3.
    g.a = 0.4, g.b = kHeight * std::tan(g.a);
    g.direction = along * std::cos(g.a) - normal * std::sin(g.a);
    // The apex lies 20 back along the side from the contact, and the cone's own point 15 up the
    // axis from the apex.
    g.point = at - along * kFromApex + g.direction * kHeight;
  } else {
    // The middle of its tube lies behind the point, and the ring bends away from there.
    g.a = 9, g.b = 2;
    g.direction = along * 0.8 + normal * 0.6;
    // `a` is the radius of the ring and `b` that of its tube. The direction in brackets is at
    // right angles to the axis (0.8 * 0.6 - 0.6 * 0.8 = 0), so stepping back 9 along it from the
    // middle of the tube reaches the centre of the ring.
    g.point = at - normal * g.b - (normal * 0.8 - along * 0.6) * g.a;
  }
  return g;
}

struct Place {
  Point at, normal, first, second;  // the last two lie across the normal
};

// The second place is far from the origin and tilted. Its normal has length 1, and both directions
// across are at right angles to it, but not to each other: they are about 52 degrees apart, where
// the first place has 90.
const Place kPlaces[] = {
    {{}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}},
    {{1000, -2000, 500}, {0.36, 0.48, 0.8}, Unit({4, -3, 0}), Unit(Point{4, -3, 0} * 0.7 + Point{-2.4, -3.2, 3} * 0.9)},
};

TEST(ConstraintTangency, RoundSurfacesTouchAtAPoint) {
  using enum GType;
  const struct {
    const char* what;
    GType first, second;
  } cases[] = {{"rod and cone", Cylinder, Cone}, {"two cones", Cone, Cone},       {"rod and ring", Cylinder, Torus},
               {"cone and ring", Cone, Torus},   {"wall and ring", Plane, Torus}, {"two rings", Torus, Torus}};
  for (const auto& c : cases) {
    for (const Place& place : kPlaces) {
      for (const double gap : {0.0, 0.01, -0.01}) {
        App app;
        auto& first = app.Fixed(app.Add(Through(c.first, place.at, place.normal, place.first)));
        // The normal is reversed, so the two surfaces lie back to back at the point and touch from
        // outside.
        Geometry other = Through(c.second, place.at, place.normal * -1, place.second);
        // A positive gap pulls them apart, a negative one lets them overlap.
        other.point = other.point + place.normal * gap;
        auto& second = app.Add(other);
        auto& tangent = app.Add({.type = DType::Tangent, .ends = {&first, &second}});
        const auto size = second.type == Cone ? DType::HalfAngle : DType::Radius;
        app.Add({.type = size, .value = second.a, .ends = {&second}});
        if (second.type == Torus) app.Add({.type = DType::MinorRadius, .value = second.b, .ends = {&second}});
        // Before anything is solved, only the case without a gap may count as touching; 0.01 is
        // far above the tolerance.
        EXPECT_EQ(gap == 0, app.system.satisfied(tangent.d, 1e-8, 1000) == kSatisfied) << c.what << " " << gap;

        app.Evaluate();
        EXPECT_EQ(DStatus::Solved, app.Status(tangent)) << c.what << " " << gap;
        const Move move = app.MoveOf(second);
        EXPECT_TRUE(move.IsTranslation()) << c.what;
        // Without a turn, the shift must be the gap taken back along the normal; a slide along the
        // surfaces would show here.
        EXPECT_NEAR(0, Length(move.Shift() + place.normal * gap), 1e-4) << c.what << ": straight back, " << gap;
        EXPECT_EQ(kSatisfied, app.system.satisfied(tangent.d, 1e-8, 1000)) << c.what << " " << gap;
      }
    }
  }
}

// A round corner between two sides, and where it begins: its place would slide along the side, as all that both say of
// it at first is how high it lies.
TEST(ConstraintTangency, WhatLiesWhereARoundCornerBeginsTakesItAlong) {
  for (const GType type : {GType::Point, GType::Line}) {
    for (const double step : {-1.0, 1.0, 30.0}) {
      App app;
      const Point up{0, 0, 1};
      auto& side = app.Fixed(app.AddPlane({}, {0, -1, 0}));
      auto& end = app.AddPlane({}, {-1, 0, 0});
      // The cylinder of radius 10 round (10, 10) touches y = 0 at (10, 0), where `begin` lies, and
      // x = 0, where `end` stands.
      auto& corner = app.Add({.type = GType::Cylinder, .point = {10, 10, 0}, .direction = up, .a = 10});
      auto& begin = app.Add({.type = type, .point = {10, 0, 0}, .direction = up});
      auto& from = app.Fixed(app.AddPlane({50, 0, 0}, {1, 0, 0}));
      app.Add({.type = DType::Radius, .value = 10, .ends = {&corner}});
      for (Geometry* const face : {&side, &end}) app.Add({.type = DType::Tangent, .ends = {&corner, face}});
      for (Geometry* const face : {&side, &corner}) app.Add({.type = DType::Coincident, .ends = {&begin, face}});
      // `begin` has to go to x = 50 - (40 + step) = 10 - step. The corner, and with it the end
      // face, must go along by the same -step.
      app.AddDistance(from, begin, 40 + step);
      app.Evaluate();
      for (const Geometry* const moved : {&begin, &corner, &end})
        EXPECT_NEAR(-step, app.MoveOf(*moved).Shift().x, 1e-6);
    }
  }
}

// Cones of 45 and 30 degrees whose tips point down, and what lies along their side or comes to do so.
TEST(ConstraintTangency, ConesTouchAlongALine) {
  const double pi = std::numbers::pi;
  const Geometry cone{.type = GType::Cone, .direction = {0, 0, 1}, .a = pi / 4, .b = 10};
  const Point side = Unit({1, 0, 1}), out = Unit({1, 0, -1});  // up along the cone, and away from it
  const Point foot = {10, 0, 0};
  auto rod = [](const Point& at, const Point& along) {
    return Geometry{.type = GType::Cylinder, .point = at, .direction = along, .a = 2};
  };
  auto roller = [&](double gap, double sense) {
    // The axis leans 30 degrees outwards from the side, which is the roller's own half angle, so
    // one line of the roller runs parallel to the side at the given gap. With a negative sense the
    // tip lies 20 further up and the roller opens downwards.
    const Point axis = side * (sense * std::cos(pi / 6)) + out * std::sin(pi / 6);
    const Point tip = foot + side * (sense > 0 ? 0 : 20) + out * gap;
    return Geometry{
        .type = GType::Cone, .point = tip + axis * 5, .direction = axis, .a = pi / 6, .b = 5 * std::tan(pi / 6)};
  };
  // The axis of the fixed cone is 45 degrees from its side and that of the roller 30 degrees, so
  // they are 75 degrees apart, or 165 when the roller points the other way. The upright rod has to
  // turn, since no rod parallel to the axis lies along the side.
  const struct {
    const char* what;
    Geometry shape;
    Point shift;
    double angle;  // between the axes
  } cases[] = {
      {"a rod on its side", rod(foot + out * 2, side), {}, pi / 4},
      {"a rod above its side", rod(foot + out * 3, side), out * -1, pi / 4},
      {"a roller beside it", roller(1, 1), out * -1, pi * 5 / 12},
      {"a roller that points the other way", roller(1, -1), out * -1, pi * 11 / 12},
      {"an upright rod", rod({30, 0, 0}, {0, 0, 1}), {}, pi / 4},
  };
  for (const auto& c : cases) {
    App app;
    auto& fixed = app.Fixed(app.Add(cone));
    auto& shape = app.Add(c.shape);
    auto& tangent = app.Add({.type = DType::Tangent, .ends = {&fixed, &shape}});
    // Whichever size the shape has is held, so only a motion can close the gap.
    app.Add({.type = shape.type == GType::Cone ? DType::HalfAngle : DType::Radius, .value = shape.a, .ends = {&shape}});
    app.Evaluate();
    EXPECT_EQ(DStatus::Solved, app.Status(tangent)) << c.what;
    EXPECT_EQ(kSatisfied, app.system.satisfied(tangent.d, 1e-8, 1000)) << c.what;
    const Move move = app.MoveOf(shape);
    // The fixed cone points along z, so the z of the turned direction is the cosine between the
    // axes.
    EXPECT_NEAR(std::cos(c.angle), move.Apply(shape.direction, 0).z, kClose) << c.what;
    // The shift is compared only when nothing turned; the upright rod is judged by its angle
    // alone.
    EXPECT_TRUE(!move.IsTranslation() || Length(move.Shift() - c.shift) < kClose) << c.what;
  }
}

TEST(ConstraintTangency, APlaneKeepsItsDistanceFromTheSideOfACone) {
  const Geometry cone{.type = GType::Cone, .direction = {0, 0, 1}, .a = std::numbers::pi / 4, .b = 10};
  const Point foot = {10, 0, 0}, out = Unit({1, 0, -1});
  for (const double sense : {1.0, -1.0}) {
    App app;
    auto& fixed = app.Fixed(app.Add(cone));
    // The plane starts 3 outside the side of the cone, and its normal points away from the cone or
    // towards it. Either way, going from 3 to 5 must move it outwards by 2.
    auto& plane = app.Add({.type = GType::Plane, .point = foot + out * 3, .direction = out * sense});
    auto& distance = app.Add({.type = DType::Distance, .value = 3, .ends = {&plane, &fixed}});
    EXPECT_EQ(kSatisfied, app.system.satisfied(distance.d, 1e-8, 1000)) << sense;
    distance.value = 5;
    app.Evaluate();
    EXPECT_EQ(DStatus::Solved, app.Status(distance)) << sense;
    EXPECT_NEAR(0, Length(app.MoveOf(plane).Shift() - out * 2), kClose) << sense;
  }
}

// The apex of a slender cone lies far away. A wall beside it is as far off as it looks beside the cone's own point,
// also when it leans by what the last decimals leave open.
TEST(ConstraintTangency, TheApexOfASlenderConeMovesNoWall) {
  constexpr double kLean = 0.0125, kRadius = 88, kOff = 5e-12;
  // The direction that runs up the wall, which leans by 5e-12 more than the side of the cone.
  const Point side{std::sin(kLean + kOff), 0, std::cos(kLean + kOff)};
  App app;
  auto& wall = app.Fixed(app.Add({.type = GType::Plane, .direction = {side.z, 0, -side.x}}));
  // With a radius of 88 at its own point, the cone has its apex about 88 / 0.0125 = 7040 below.
  // Measured there, the extra lean would count as 7040 * 5e-12, about 3.5e-8, which is more than
  // the 1e-9 allowed below.
  auto& corner =
      app.Add({.type = GType::Cone, .point = {-kRadius, 0, 0}, .direction = {0, 0, 1}, .a = kLean, .b = kRadius});
  auto& tangent = app.Add({.type = DType::Tangent, .ends = {&wall, &corner}});
  app.Add({.type = DType::HalfAngle, .value = kLean, .ends = {&corner}});
  app.Evaluate();
  EXPECT_EQ(DStatus::Solved, app.Status(tangent));
  EXPECT_LT(Length(app.MoveOf(corner).Shift()), 1e-9);
}

// What comes from below the tip of an upright cone has to go up beside it.
TEST(ConstraintTangency, NothingTouchesBeyondTheTipOfACone) {
  const Geometry cases[] = {
      {.type = GType::Cylinder, .point = {0, 1, -20}, .direction = {1, 0, 0}, .a = 2},
      {.type = GType::Torus, .point = {3, 0, -20}, .direction = {0, 0, 1}, .a = 10, .b = 2},
  };
  for (const Geometry& c : cases) {
    App app;
    // A radius of 10 at z = 10 and 45 degrees put the tip at the origin, so both shapes start well
    // below it.
    auto& cone = app.Fixed(app.Add(
        {.type = GType::Cone, .point = {0, 0, 10}, .direction = {0, 0, 1}, .a = std::numbers::pi / 4, .b = 10}));
    auto& shape = app.Add(c);
    auto& tangent = app.Add({.type = DType::Tangent, .ends = {&cone, &shape}});
    app.Add({.type = DType::Radius, .value = c.a, .ends = {&shape}});
    if (c.type == GType::Torus) app.Add({.type = DType::MinorRadius, .value = c.b, .ends = {&shape}});
    app.Evaluate();
    EXPECT_EQ(DStatus::Solved, app.Status(tangent)) << static_cast<int>(c.type);
    EXPECT_EQ(kSatisfied, app.system.satisfied(tangent.d, 1e-8, 1000)) << static_cast<int>(c.type);
    // The formula of a cone also describes its mirror image below the tip; a solution there would
    // leave z negative.
    EXPECT_LT(0, app.MoveOf(shape)(c.point).z) << static_cast<int>(c.type);
  }
}

}  // namespace
