/*
 * Checks how nodes are made, listed, refused, erased and put into sets, and what a later
 * evaluation makes of those that remain. Each node carries the address of the test's own object,
 * and the listing calls give back both. They return the full count even when the arrays are
 * shorter or null, so a test can ask for the number alone.
 */
#include <gtest/gtest.h>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;

TEST(ConstraintNodes, AreListedInTheOrderOfMaking) {
  App app;
  auto& a = app.AddPlane(0);
  auto& b = app.AddPlane(10);
  auto& bond = app.AddDistance(a, b, 10);

  QS3X_g_node* nodes[2];
  void* applications[2];
  EXPECT_EQ(2, app.system.list_g_nodes(0, nullptr, nullptr));
  EXPECT_EQ(2, app.system.list_g_nodes(1, nodes, applications)) << "counts all, writes what fits";
  EXPECT_EQ(2, app.system.get_g_of_d(bond.d, 2, nodes, applications));
  EXPECT_EQ(&a, applications[0]);
  EXPECT_EQ(&b, applications[1]);

  QS3X_d_node* d = nullptr;
  EXPECT_EQ(1, app.system.get_d_of_g(b.node, 1, &d, applications));
  EXPECT_EQ(bond.d, d);
}

TEST(ConstraintNodes, RefuseWhatCannotBeMeasured) {
  App app;
  auto& point = app.AddPoint({});
  auto& line = app.AddLine({}, {0, 0, 1});
  EXPECT_EQ(nullptr, app.Add({.type = DType::Parallel, .ends = {&point, &line}}).d);
  EXPECT_EQ(nullptr, app.Add({.type = DType::Dependence, .ends = {&line, &line}}).d);
  EXPECT_EQ(nullptr, app.Add({.type = DType::Radius, .ends = {&line}}).r);
  QS3X_g_node* const none = nullptr;
  // A null with the type of a node. The calls below put it at various ends and must each be
  // refused.
  EXPECT_EQ(nullptr, app.system.add_d(&point, point.node, none));
  EXPECT_EQ(nullptr, app.system.add_d(&point, none, none));
  EXPECT_EQ(nullptr, app.system.add_d(&point, none, none, none));
  EXPECT_EQ(nullptr, app.system.add_d(&point, none, none, none, none));
  EXPECT_EQ(nullptr, app.system.add_d(&point, point.node, line.node, none, none));
  // An equal distance between a point and a line needs a plane to measure in as its third end; a
  // point is given there instead.
  app.geometries.push_back({.a = 5});
  auto& distance = app.geometries.back();
  distance.node = app.system.add_equal_distance_node(&distance);
  EXPECT_EQ(nullptr, app.Add({.ends = {&point, &line, &point, &distance}}).d) << "measured in no plane";
  // A refused request must not leave a node behind.
  EXPECT_EQ(0, app.system.list_d_nodes(0, nullptr, nullptr));
}

TEST(ConstraintNodes, AnErasedGeometryLeavesOrphans) {
  App app;
  auto& a = app.AddPlane(0);
  auto& b = app.AddPlane(10);
  // The planes are 10 apart, so 15 would move them if both were still there.
  auto& bond = app.AddDistance(a, b, 15);
  app.system.erase(b.node);
  EXPECT_EQ(std::vector<void*>{&b}, app.deleted);

  app.Evaluate();
  EXPECT_EQ(1, app.system.list_d_nodes(0, nullptr, nullptr));
  // The dimension survives with one end. It then has no status to tell and moves nothing, until it
  // is erased itself.
  EXPECT_EQ(1, app.system.get_g_of_d(bond.d, 0, nullptr, nullptr));
  EXPECT_EQ(DStatus::Unknown, app.Status(bond));
  EXPECT_EQ(0, app.MoveOf(a).change);

  app.system.erase(bond.d);
  EXPECT_EQ(0, app.system.list_d_nodes(0, nullptr, nullptr));
  app.Evaluate();
}

TEST(ConstraintNodes, ATransformOutlivesWhatItPlaced) {
  App app;
  auto& face = app.AddPlane(0);
  auto& copy = app.AddPlane(10);
  app.geometries.push_back({.at = {0, 0, 10}});
  auto& transform = app.geometries.back();
  transform.node = app.system.add_relative_transform(&transform);
  app.Add({.ends = {&face, &copy, &transform}});
  app.system.erase(copy.node);
  // One end of the pair is gone, so the transform has nothing left to carry over and must stay as
  // it is.
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(transform).change);
}

TEST(ConstraintNodes, WhatHungOnAnErasedFixedGeometryIsFree) {
  App app;
  auto& ground = app.Fixed(app.AddPlane(0));
  auto& plane = app.AddPlane(10);
  auto& bond = app.AddDistance(ground, plane, 10, false);
  // Solves once with the ground in place, so that the second evaluation can show that nothing of
  // it lingers.
  app.Evaluate();
  app.system.erase(ground.node);
  bond.value = 12;
  app.Evaluate();
  // The new value of 12 has no effect, because its other end no longer exists.
  EXPECT_EQ(0, app.MoveOf(plane).change);
  EXPECT_EQ(GStatus::UnderDefined, app.Status(plane));
}

TEST(ConstraintNodes, FixingTwiceFreesAgainAndASetFixesItsMembers) {
  App app;
  auto& plane = app.AddPlane(10);
  auto& set = app.AddSet({&plane});
  auto& ground = app.Fixed(app.AddPlane(0));
  app.AddDistance(ground, plane, 12);
  // The distance asks for 12 while the plane is at 10; with its set fixed the plane can't follow.
  app.Fixed(set);
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(plane).change);
  EXPECT_EQ(GStatus::Fixed, app.Status(set));
  EXPECT_NE(GStatus::Fixed, app.Status(plane)) << "whoever frees the set must not free its members one by one";
  // The same call again undoes the fixing, and the plane goes up by the missing 2.
  app.Fixed(set);
  app.Evaluate();
  EXPECT_NEAR(2, app.MoveOf(plane).Shift().z, 1e-9);
}

TEST(ConstraintNodes, ASetHoldsItsMembersUntilTheyMoveOut) {
  App app;
  auto& a = app.AddPlane(0);
  auto& set = app.AddSet({&a});
  EXPECT_EQ(1, app.system.move_to_set(a.node, set.node)) << "it is there already";
  EXPECT_EQ(0, app.system.move_to_set(a.node, a.node)) << "not a set";
  EXPECT_EQ(1, app.system.get_g_of_g(set.node, 0, nullptr, nullptr));

  void* holder = nullptr;
  QS3X_g_node* node = nullptr;
  EXPECT_EQ(1, app.system.get_s_of_g(a.node, &node, &holder));
  EXPECT_EQ(&set, holder);
  // Erases the set alone: its member lives on and belongs to none.
  app.system.erase(set.node);
  EXPECT_EQ(0, app.system.get_s_of_g(a.node, &node, &holder));
}

}  // namespace
