#include <gtest/gtest.h>

#include <numbers>

#include "constraints/FakeApp.h"

// Of many motions that satisfy a model, users expect the simplest.
namespace {

using namespace fake;
constexpr double kClose = 1e-9;
constexpr double kDegree = std::numbers::pi / 180;

// What a case moves, and how it ends. Shapes of which nothing is said stay as they are.
struct MotionCase {
  const char* what;
  std::vector<Geometry> shapes;
  int fixed;  // so many of them, the first
  std::vector<std::pair<Bond, std::vector<int>>> bonds;
  std::vector<std::pair<int, Geometry>> ends;
};

Geometry Wall(double x) { return {.type = GType::Plane, .point = {x, 2, 1}, .direction = {1, 0, 0}}; }
Geometry Floor(double z) { return {.type = GType::Plane, .point = {1, 2, z}, .direction = {0, 0, 1}}; }
Geometry Rod(double x, double z, double radius) {
  return {.type = GType::Cylinder, .point = {x, 7, z}, .direction = {0, 1, 0}, .a = radius};
}

TEST(ConstraintMotions, WhatNeedNotChangeStaysAsItIs) {
  const Bond touches{.type = DType::Tangent};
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
      {"what follows a size follows it", {Wall(0), Rod(10, 0, 10), Wall(20)}, 2, {}, {}},
  };
  for (const auto& c : cases) {
    App app;
    std::vector<Geometry*> shapes;
    for (const auto& shape : c.shapes) shapes.push_back(&app.Add(shape));
    for (int i = 0; i < c.fixed; ++i) app.Fixed(*shapes[i]);
    for (auto [bond, ends] : c.bonds) {
      for (const int end : ends) bond.ends.push_back(shapes[end]);
      app.Add(bond);
    }
    app.Evaluate();
    for (const auto& bond : app.bonds) EXPECT_EQ(DStatus::Solved, app.Status(bond)) << c.what;
    auto expected = c.shapes;
    for (const auto& [shape, end] : c.ends) expected[shape] = end;
    for (size_t i = 0; i < shapes.size(); ++i) {
      const Move move = app.MoveOf(*shapes[i]);
      const Point place = move(shapes[i]->point);
      EXPECT_TRUE(move.IsTranslation()) << c.what << ", shape " << i;
      EXPECT_NEAR(expected[i].point.x, place.x, kClose) << c.what << ", shape " << i;
      EXPECT_NEAR(expected[i].point.z, place.z, kClose) << c.what << ", shape " << i;
      EXPECT_NEAR(expected[i].a, shapes[i]->a + move.a, kClose) << c.what << ", shape " << i;
    }
  }
}

}  // namespace
