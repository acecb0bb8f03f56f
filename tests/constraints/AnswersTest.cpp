/*
 * Checks what the constraint library answers for small sketches made of parts and of links between
 * them. The tests run through tables. A Made builds each sketch in every order that it offers, and
 * then the parts and the status of the links are read back from it. The first test compares places
 * and sizes with known numbers, and the second expects a single link to report the failure. The
 * links name their parts by position in the sketch, so reordering the parts of a case also means
 * changing its links and the part that is checked.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "constraints/Sketch.h"

namespace {

using namespace fake;
using std::numbers::pi;
using enum HalfSpace;

constexpr double kAnswersClose = 1e-8;

Geometry At(const Point& point) { return {.type = GType::Point, .point = point}; }
Geometry Plane(const Point& point, const Point& normal = {0, 0, 1}) {
  return {.type = GType::Plane, .point = point, .direction = normal};
}
Geometry Line(const Point& point, const Point& along) {
  return {.type = GType::Line, .point = point, .direction = along};
}
// The axis runs along z. For a torus, a is the radius of the ring and b that of its tube; a sphere
// or a cylinder needs only a.
Geometry Round(GType type, const Point& point, double a, double b = 0) {
  return {.type = type, .point = point, .direction = {0, 0, 1}, .a = a, .b = b};
}
// The axis runs along x, so the lowest line of the surface is at z minus the radius.
Geometry Lying(double z, double radius) {
  return {.type = GType::Cylinder, .point = {0, 0, z}, .direction = {1, 0, 0}, .a = radius};
}

struct SolvedCase {
  const char* what;
  Sketch sketch;
  int part;  // stands there, and is so large
  Point place;
  double a = 0;
};

TEST(ConstraintAnswers, AreTheSameInEveryOrderOfMaking) {
  const Geometry torus = Round(GType::Torus, {}, 10, 2);
  const Geometry low = Plane({}), middle = Plane({0, 0, 10});
  // The tube of the torus spans x 8 to 12. Without sides the start decides: from 20 a sphere of
  // radius 3 comes to rest outside at 12 + 3 = 15, and from 10.5 one of radius 1 inside at 12 - 1
  // = 11. Given sides overrule the start, so from 11.5 it goes out to 13 and from 14 in to 11.
  auto touching = [&](double from, double radius, std::vector<HalfSpace> sides) {
    return Sketch{{{torus, true}, {Round(GType::Sphere, {from, 0, 0}, radius)}},
                  {{DType::Tangent, {0, 1}, 0, -1, std::move(sides)}, {DType::Radius, {1}, radius}}};
  };
  // Distances run to the surface: a rod of radius 1 at 15 from a plane has its axis at 16, and a
  // sphere of radius 2 at 5 from a point its middle at 7. The ring of 10 and 2 leaves a hole of
  // radius 8, so it shifts by 8 - 3 = 5 to touch the rod of 3. In the ball of 20 the ring of 3 and
  // 1 goes out to 20 - 4 = 16. In the last case the radius of the sphere is free and grows from 2
  // to the tube's 3.
  const SolvedCase cases[] = {
      {"a distance along the normal of a plane that moves",
       {{{low, true}, {middle}, {At({0, 0, 1})}, {At({3, 0, 6})}},
        {{DType::Distance, {0, 1}, 15}, {DType::Distance, {2, 3}, 5, 1}}},
       1,
       {0, 0, 15}},
      {"an angle about the normal of a plane that moves",
       {{{low, true}, {middle}, {Line({}, {1, 0, 0})}, {Line({}, {0, 1, 0})}},
        {{DType::Distance, {0, 1}, 15}, {DType::Angle, {2, 3}, pi / 2, 1}}},
       1,
       {0, 0, 15}},
      {"a radius that has no room",
       {{{Plane({}), true}, {Lying(10, 1)}}, {{DType::Distance, {0, 1}, 15}}},
       1,
       {0, 0, 16},
       1},
      {"a distance across a line that others turn into the first one's direction",
       {{{Line({}, {1, 0, 0}), true}, {Line({0, 0, 5}, {0, 1, 0})}, {Plane({}, {1, 0, 0}), true}},
        {{DType::Distance, {0, 1}, 7}, {DType::Parallel, {1, 2}}}},
       1,
       {0, 0, 7}},
      {"a point, told on which side of it a sphere lies",
       {{{At({0, 0, 0}), true}, {Round(GType::Sphere, {9, 0, 0}, 2)}},
        {{DType::Distance, {0, 1}, 5, -1, {Negative, Positive}}, {DType::Radius, {1}, 2}}},
       1,
       {7, 0, 0},
       2},
      {"a sphere outside a torus", touching(20, 3, {}), 1, {15, 0, 0}, 3},
      {"a sphere inside a torus", touching(10.5, 1, {}), 1, {11, 0, 0}, 1},
      {"a sphere that is to touch from outside", touching(11.5, 1, {Positive, NotGiven}), 1, {13, 0, 0}, 1},
      {"a sphere that is to touch from inside", touching(14, 1, {Negative, NotGiven}), 1, {11, 0, 0}, 1},
      {"a rod about the same axis as another that it is to touch from outside",
       {{{Round(GType::Cylinder, {}, 5), true}, {Round(GType::Cylinder, {}, 3)}},
        {{DType::Tangent, {0, 1}, 0, -1, {Positive, Positive}}, {DType::Radius, {1}, 3}}},
       1,
       {8, 0, 0},
       3},
      {"a ring about a thinner rod",
       {{{Round(GType::Cylinder, {}, 3), true}, {Round(GType::Torus, {}, 10, 2)}},
        {{DType::Tangent, {0, 1}}, {DType::Radius, {1}, 10}, {DType::MinorRadius, {1}, 2}}},
       1,
       {-5, 0, 0},
       10},
      {"a ring in a hollow ball",
       {{{Round(GType::Sphere, {}, 20), true}, {Round(GType::Torus, {14, 0, 0}, 3, 1)}},
        {{DType::Tangent, {0, 1}}, {DType::Radius, {1}, 3}, {DType::MinorRadius, {1}, 1}}},
       1,
       {16, 0, 0},
       3},
      {"a sphere that closes a pipe",
       {{{torus}, {Round(GType::Sphere, {10, 0, 0}, 2)}}, {{DType::Tangent, {0, 1}}, {DType::MinorRadius, {0}, 3}}},
       1,
       {10, 0, 0},
       3},
  };
  for (const auto& c : cases) {
    for (int order = 0; order < c.sketch.Orders(); ++order) {
      // Built anew for each order, since a solved sketch has already moved its parts.
      const Made made(c.sketch, order);
      const Geometry now = made.Now(c.part);
      EXPECT_NEAR(c.place.x, now.point.x, kAnswersClose) << c.what << ", order " << order;
      EXPECT_NEAR(c.place.y, now.point.y, kAnswersClose) << c.what << ", order " << order;
      EXPECT_NEAR(c.place.z, now.point.z, kAnswersClose) << c.what << ", order " << order;
      EXPECT_NEAR(c.a, now.a, kAnswersClose) << c.what << ", order " << order;
      // Right places are not enough: each link must report for itself that it is solved.
      for (auto* link : made.links) EXPECT_EQ(DStatus::Solved, made.app.Status(*link)) << c.what;
    }
  }
}

// One link tells that it does not hold; nothing leaves the library that geometry cannot take.
TEST(ConstraintAnswers, TellWhatCannotHold) {
  // The first line runs along the normal of the floor used below. Seen along that normal it has no
  // direction, so an angle about the normal cannot be measured to it.
  const Geometry along = Line({}, {0, 0, 1}), across = Line({5, 5, 5}, {1, 0, 0});
  struct {
    const char* what;
    Sketch sketch;
    // The status that a single link must show. A pin of radius 6 cannot touch a hole of radius 5
    // from inside, for example, so one of its two links is not consistent.
    DStatus expected;
  } const cases[] = {
      {"a cylinder between a floor and a lid below it",
       {{{Plane({}), true}, {Lying(1, 1)}, {Plane({0, 0, 2})}},
        {{DType::Tangent, {0, 1}},
         {DType::Tangent, {1, 2}, 0, -1, {NotGiven, Negative}},
         {DType::Distance, {0, 2}, -2, -1, {Positive, Negative}}}},
       DStatus::NotConsistent},
      {"a pin that outgrows the hole in which it is to touch",
       {{{Round(GType::Cylinder, {}, 5), true}, {Round(GType::Cylinder, {2, 0, 0}, 3)}},
        {{DType::Tangent, {0, 1}, 0, -1, {Negative, NotGiven}}, {DType::Radius, {1}, 6}}},
       DStatus::NotConsistent},
      {"an angle of 0 to a leg along its axis",
       {{{Plane({}), true}, {along}, {across}, {At({3, 0, 0}), true}},
        {{DType::Angle, {1, 2}, 0, 0}, {DType::Coincident, {1, 3}}}},
       DStatus::Collapsed},
      {"a right angle to a leg along its axis",
       {{{Plane({}), true}, {along}, {across, true}}, {{DType::Angle, {1, 2}, pi / 2, 0}, {DType::Parallel, {0, 1}}}},
       DStatus::Collapsed},
      {"a distance that is no number",
       {{{Plane({}), true}, {Plane({0, 0, 5})}}, {{DType::Distance, {0, 1}, std::nan("")}}},
       DStatus::NotConsistent},
      {"a place that is no number",
       {{{Plane({}), true}, {At({0, 0, std::nan("")})}}, {{DType::Coincident, {0, 1}}}},
       DStatus::OverDefined},
  };
  for (const auto& c : cases) {
    for (int order = 0; order < c.sketch.Orders(); ++order) {
      const Made made(c.sketch, order);
      int told = 0;
      // The comparison yields 0 or 1, so this counts the links that report the expected status.
      // The others may report something else, but not the same.
      for (auto* link : made.links) told += made.app.Status(*link) == c.expected;
      EXPECT_EQ(1, told) << c.what << ", order " << order;
      EXPECT_EQ(0, made.app.system.all_hold()) << c.what;
      for (const auto* part : made.parts) {
        const Move move = made.app.MoveOf(*part);
        // One check covers all three shifts, because a sum with an infinite term or one that is no
        // number is not finite either.
        EXPECT_TRUE(std::isfinite(move.m[0][3] + move.m[1][3] + move.m[2][3])) << c.what;
        // A part whose a is 0 has no radius to watch. For the others the change is added to the
        // old radius, and the outcome must stay above 0 even though the sketch has no solution.
        EXPECT_TRUE(part->a == 0 || part->a + move.a > 0) << c.what;
      }
    }
  }
}

}  // namespace
