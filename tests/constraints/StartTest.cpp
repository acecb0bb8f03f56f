/*
 * Checks awkward starts, where small steps lead nowhere, and a drag that a fixed face blocks. The
 * first test takes a table of starts and adds the bonds of each in every possible order, with a
 * new app each time, since the answer must not depend on that order. The second builds a set of
 * faces in three orders, sees the drag fail, asks which pieces are to blame, then frees the
 * blocking face and evaluates again.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;

// Relations that cannot be met by any small step from where they start, though a larger one to the side does.
struct DeadCentre {
  const char* what;
  std::vector<Geometry> shapes;
  int fixed;                // so many of them, the first
  std::vector<Bond> bonds;  // between shapes by number: see `ends`
  std::vector<std::vector<int>> ends;
};

Geometry PointAt(double x, double y = 0, double z = 0) { return {.type = GType::Point, .point = {x, y, z}}; }

TEST(ConstraintStarts, ADeadCentreIsLeftToTheSide) {
  const Geometry line{.type = GType::Line, .direction = {1, 0, 0}};
  const Geometry plane{.type = GType::Plane, .direction = {0, 0, 1}};
  const Geometry rod{.type = GType::Cylinder, .direction = {0, 0, 1}, .a = 2};
  const Geometry ball{.type = GType::Sphere, .a = 6};
  // In each case the shapes start in line or centred, where a step to the side changes the
  // measured lengths only to second order. The midway point has to reach 13 from both ends, which
  // are 10 away, and so goes sqrt(169 - 100), about 8.3, to the side. The folded chain has four
  // links of 5 to fit between ends that are 16 apart, so it must bend. The crank and its rod, 3
  // and 5 long, lie stretched to 8 and have to shorten to 7.
  const DeadCentre cases[] = {
      {"midway between two points",
       {PointAt(-10), PointAt(10), PointAt(0)},
       2,
       {{.value = 13}, {.value = 13}},
       {{0, 2}, {1, 2}}},
      {"a crank pushed by its slider",
       {PointAt(0), line, plane, PointAt(3), PointAt(8)},
       3,
       {{.value = 3},
        {.value = 5},
        {.type = DType::Coincident},
        {.type = DType::Coincident},
        {.value = 7, .isRigid = false}},
       {{0, 3}, {3, 4}, {1, 4}, {2, 3}, {0, 4}}},
      {"a ball round a rod",
       {rod, ball},
       1,
       {{.type = DType::Tangent}, {.type = DType::Radius, .value = 6}},
       {{0, 1}, {1}}},
      {"a ball round a rod, of any size", {rod, ball}, 1, {{.type = DType::Tangent}}, {{0, 1}}},
      {"a pin in a wide hole",
       {rod, {.type = GType::Cylinder, .direction = {0, 0, 1}, .a = 1}},
       1,
       {{.type = DType::Tangent}, {.type = DType::Radius, .value = 1}},
       {{0, 1}, {1}}},
      {"a folded chain",
       {PointAt(0), PointAt(16), PointAt(4), PointAt(8), PointAt(12)},
       2,
       {{.value = 5}, {.value = 5}, {.value = 5}, {.value = 5}},
       {{0, 2}, {2, 3}, {3, 4}, {4, 1}}},
  };
  for (const auto& c : cases) {
    std::vector<size_t> order(c.bonds.size());
    // next_permutation reaches all orders only from the ascending one; five bonds give 120 rounds.
    for (size_t i = 0; i < order.size(); ++i) order[i] = i;
    do {
      App app;
      std::vector<Geometry*> made;
      for (const auto& shape : c.shapes) made.push_back(&app.Add(shape));
      for (int i = 0; i < c.fixed; ++i) app.Fixed(*made[i]);
      for (const size_t i : order) {
        // A copy, so that the ends added here do not pile up in the table from round to round.
        Bond bond = c.bonds[i];
        for (const int end : c.ends[i]) bond.ends.push_back(made[end]);
        app.Add(bond);
      }
      app.Evaluate();
      for (const auto& bond : app.bonds) {
        EXPECT_EQ(DStatus::Solved, app.Status(bond)) << c.what;
        if (bond.d) {
          EXPECT_EQ(QS3X_QSN3_satisfied_status::Satisfied, app.system.satisfied(bond.d, 1e-7, 1000)) << c.what;
        }
      }
    } while (std::next_permutation(order.begin(), order.end()));
  }
}

// A free set with a fixed face; another of its faces is driven from a wall. What stops the drag is no relation, so the
// drag itself is over-defined, together with the face.
TEST(ConstraintFailures, ADragThatAFixedFaceBlocksIsOverDefined) {
  // The order decides which face is made first and named first in the set, and whether the drag is
  // added before or after the other distance.
  for (const int order : {0, 1, 2}) {
    App app;
    auto& wall = app.Fixed(app.AddPlane(0));
    Geometry* faces[3];
    // The faces stand at 20, 30 and 40 whatever the order, so the follower at 50 is already 20
    // from the second.
    for (const int i : {order, (order + 1) % 3, (order + 2) % 3}) faces[i] = &app.AddPlane(20 + 10 * i);
    auto& set = app.AddSet({faces[order], faces[(order + 1) % 3], faces[(order + 2) % 3]});
    auto& follower = app.AddPlane(50);
    Bond* distance = nullptr;
    if (order > 0) distance = &app.AddDistance(wall, *faces[0], 20, false);
    auto& apart = app.AddDistance(*faces[1], follower, 20);
    if (order == 0) distance = &app.AddDistance(wall, *faces[0], 20, false);
    app.Fixed(*faces[2]);
    // The set would have to move by -5, which its fixed third face forbids.
    distance->value = 15;
    app.Evaluate();
    EXPECT_EQ(0, app.MoveOf(set).change);
    EXPECT_EQ(DStatus::OverDefined, app.Status(*distance));
    EXPECT_EQ(DStatus::Solved, app.Status(apart));
    EXPECT_EQ(GStatus::OverDefined, app.Status(*faces[0]));

    QS3X_QSN3_piece_data pieces[9];
    // At least two entries must be filled before they are read below; there is room for 9.
    ASSERT_LE(2, app.system.get_overdefined_region(0, nullptr, 9, pieces));
    EXPECT_EQ(distance, pieces[0].application1);
    EXPECT_EQ(faces[2], pieces[1].application1);
    // The second call on the same face frees it again, and now the whole set can follow the drag
    // from 20 to 15.
    app.Fixed(*faces[2]);
    app.Evaluate();
    EXPECT_NEAR(-5, app.MoveOf(set).Shift().z, 1e-9);
    EXPECT_EQ(DStatus::Solved, app.Status(*distance));
  }
}

}  // namespace
