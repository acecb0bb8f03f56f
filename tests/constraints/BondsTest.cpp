/*
 * Turns relations between shapes into dimensions and checks where these move the free shapes. A
 * relation goes in through add_bonds, which answers 0 where it is taken and 1 where its shapes do
 * not suit it. Then get_bonds hands the dimensions to the application, which gathers them in made,
 * and Evaluate works out the moves. So get_bonds has to come after add_bonds and before Evaluate.
 */
#include <gtest/gtest.h>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;
using Relation = QS3X_JXM_relation_type;

// Fills the ends in the order of the list, which counts for relations whose ends play different
// parts. The list must not be longer than data.end.
QS3X_JXM_dnode_data_s Between(Relation type, std::initializer_list<Geometry*> ends) {
  QS3X_JXM_dnode_data_s data{.type = type};
  int i = 0;
  for (auto* end : ends) data.end[i++] = {.g = end->node, .application = end};
  return data;
}

TEST(ConstraintBonds, ARelationshipBecomesDimensionsThatTheApplicationTakesOver) {
  App app;
  auto& plane = app.Fixed(app.AddPlane(0));
  auto& other = app.AddPlane(4);
  const auto coplanar = Between(Relation::Coplanar, {&plane, &other});
  EXPECT_EQ(0, app.maker.add_bonds(&coplanar, 1, nullptr, 0));
  app.maker.get_bonds(&app);
  ASSERT_EQ(1u, app.made.size());
  EXPECT_EQ(DType::Coincident, app.made[0]->type);
  EXPECT_EQ((std::vector<Geometry*>{&plane, &other}), app.made[0]->ends);
  app.Evaluate();
  EXPECT_NEAR(-4, app.MoveOf(other).Shift().z, kClose);

  // A point has no plane to share, so the relation is turned down.
  const auto unfit = Between(Relation::Coplanar, {&plane, &app.AddPoint({})});
  EXPECT_EQ(1, app.maker.add_bonds(&unfit, 1, nullptr, 0));
}

TEST(ConstraintBonds, APlaneHoldsAxesRingsAndCentres) {
  const struct {
    const char* what;
    Geometry shape, holder;
  } cases[] = {
      {"edge", {.type = GType::Line, .direction = {1, 0, 0}}, {.type = GType::Plane}},
      {"axis", {.type = GType::Cylinder, .direction = {1, 0, 0}, .a = 2}, {.type = GType::Plane}},
      {"round edge", {.type = GType::Circle, .direction = {0, 0, 1}, .a = 2}, {.type = GType::Plane}},
      {"level ring", {.type = GType::Torus, .direction = {0, 0, 1}, .a = 9, .b = 2}, {.type = GType::Plane}},
      {"upright ring", {.type = GType::Torus, .direction = {1, 0, 0}, .a = 9, .b = 2}, {.type = GType::Plane}},
      {"ball", {.type = GType::Sphere, .a = 2}, {.type = GType::Plane}},
      {"ball in a ring", {.type = GType::Sphere, .a = 2}, {.type = GType::Torus, .a = 9, .b = 2}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    App app;
    Geometry holder = c.holder;
    holder.point = {0, 0, 4}, holder.direction = {0, 0, 1};
    auto& fixed = app.Fixed(app.Add(holder));
    auto& shape = app.Add(c.shape);
    // The same relation goes in twice, with its ends swapped. Either order must be understood, and
    // the second must not contradict the first.
    for (const auto& ends :
         {Between(Relation::Coplanar, {&fixed, &shape}), Between(Relation::Coplanar, {&shape, &fixed})}) {
      EXPECT_EQ(0, app.maker.add_bonds(&ends, 1, nullptr, 0));
    }
    app.maker.get_bonds(&app);
    app.Evaluate();
    // The holder stands at height 4, so the centre of the shape, or a point of its axis, has to
    // come up there.
    EXPECT_NEAR(4, app.MoveOf(shape)(shape.point).z, kClose);
  }
}

TEST(ConstraintBonds, SimilarToriShareBothRadii) {
  App app;
  auto torus = [](double a, double b) {
    return Geometry{.type = GType::Torus, .direction = {0, 0, 1}, .a = a, .b = b};
  };
  auto& first = app.Fixed(app.Add(torus(9, 2)));
  auto& second = app.Add(torus(7, 1));
  const auto similar = Between(Relation::Similar, {&first, &second});
  EXPECT_EQ(0, app.maker.add_bonds(&similar, 1, nullptr, 0));
  app.maker.get_bonds(&app);
  ASSERT_EQ(2u, app.made.size());
  EXPECT_FALSE(app.made[0]->isMinor[0]);
  EXPECT_TRUE(app.made[1]->isMinor[1]);
  app.Evaluate();
  // A move tells the change of a size, not the size: 9 - 7 = 2 here and 2 - 1 = 1 for the minor
  // radius.
  EXPECT_NEAR(2, app.MoveOf(second).a, kClose);
  EXPECT_NEAR(1, app.MoveOf(second).b, kClose);
}

TEST(ConstraintBonds, TwoAxesComeIntoOnePlane) {
  App app;
  auto hole = [](const Point& at) {
    return Geometry{.type = GType::Cylinder, .point = at, .direction = {0, 0, 1}, .a = 1};
  };
  auto& first = app.Fixed(app.Add(hole({})));
  auto& second = app.Add(hole({10, 3, 0}));
  auto& side = app.Fixed(app.AddPlane({}, {1, 0, 0}));
  // The side plane faces along x, so the common plane of the axes has to run along x too. The
  // second axis goes from y = 3 to 0 and keeps its x of 10.
  const auto inLine = Between(Relation::Coplaxis, {&first, &second, &side});
  EXPECT_EQ(0, app.maker.add_bonds(&inLine, 1, nullptr, 0));
  app.maker.get_bonds(&app);
  EXPECT_EQ(3u, app.made.size());
  app.Evaluate();
  EXPECT_NEAR(0, app.MoveOf(second)(second.point).y, kClose);
  EXPECT_NEAR(10, app.MoveOf(second)(second.point).x, kClose);
}

TEST(ConstraintBonds, APointHoldsNoTwoAxesInOnePlane) {
  App app;
  auto hole = [](const Point& at) {
    return Geometry{.type = GType::Cylinder, .point = at, .direction = {1, 1, 1}, .a = 1};
  };
  // The third end has to give a direction, which a point lacks.
  const auto inLine = Between(Relation::Coplaxis, {&app.Add(hole({})), &app.Add(hole({10, 3, 0})), &app.AddPoint({})});
  EXPECT_EQ(1, app.maker.add_bonds(&inLine, 1, nullptr, 0));
  app.maker.get_bonds(&app);
  EXPECT_TRUE(app.made.empty());
}

}  // namespace
