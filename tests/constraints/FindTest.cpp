/*
 * Runs the library's search for relations between faces of small solid bodies and compares what it
 * reports with an exact expected set. A test makes the bodies, turns on pairs of relation and
 * geometry kind with Enable, and calls Between, which empties the shared set, searches and returns
 * what the callback put there meanwhile. Bodies and faces are named by their kernel entities, and
 * an optional address beside one tells which placed instance is meant.
 */
#include <gtest/gtest.h>

#include <set>
#include <tuple>

#include "constraints/FakeApp.h"
#include "support/Kernel.h"

namespace {

using Option = QS3X160000::QS3X_JXM_option_relation_type;
using Kind = QS3X160000::QS3X_JXM_option_geom_type;
using Relation = QS3X160000::QS3X_JXM_relation_type;
using QS3X160000::QS3X_JXM_pointer_s;

// Finds between entities of the model and keeps what it was told.
struct Search {
  using Found = std::tuple<Relation, int, int, int>;

  // Asks for the present table first and replaces two entries, so the rest goes back as it came.
  // The callbacks capture nothing, which is why found has to be static.
  Search() {
    found.clear();
    QS3X160000::QS3X_JXM_frustum_functions table;
    app.maker.ask_frustum(table);
    table.found_relationship = [](const QS3X160000::QS3X_JXM_dnode_data_s& data) {
      // The third entity is 0 where a relation needs no reference plane. Being a set, found makes
      // the order of the reports irrelevant.
      found.insert({data.type, data.end[0].entity, data.end[1].entity, data.end[2].entity});
    };
    // Lifts whatever instance is asked about by 5 along z. The other elements stay as the caller
    // filled them in.
    table.transform_of_instance = [](void*, double out[4][4]) { out[2][3] = 5; };
    app.maker.register_frustum(table);
  }
  void Enable(Option relation, Kind a, Kind b) { EXPECT_EQ(1, app.maker.set_fr_option(relation, a, b, true)); }
  std::set<Found> Between(const std::vector<QS3X_JXM_pointer_s>& from, const std::vector<QS3X_JXM_pointer_s>& to = {},
                          const std::vector<QS3X_JXM_pointer_s>& done = {}) {
    // Without this the finds of an earlier call would count for this one.
    found.clear();
    auto count = [](const auto& list) { return static_cast<int>(list.size()); };
    // An empty second list makes the search compare the entities of the first list with one
    // another.
    EXPECT_EQ(0, app.maker.find_relationships(1e-8, 1e-11, options, from.data(), count(from), to.data(), count(to),
                                              done.data(), count(done), nullptr, nullptr, nullptr));
    return found;
  }

  fake::App app;
  QS3X160000::QS3X_JXM_fr_option_s options;
  static inline std::set<Found> found;
};

// A plate with two holes of radius 5 and one of 8, all in one line, and a block as high as the plate.
struct Parts {
  // Has to be declared before the bodies: members are initialised in this order, so the session
  // runs before a body is made and ends after them.
  KernelSession session;
  int plate = MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}, {80, 30, 8}}});
  int block = MakeBlock();
  // The point lies on the wall of the hole, not on its axis: HoleAt(20, 5) asks at (25, 30, 10).
  int HoleAt(double x, double radius) const { return FaceAt(plate, {x + radius, 30, 10}); }
};

TEST(ConstraintFinding, FindsCoplanarFacesOfTwoBodiesOnce) {
  Parts parts;
  Search search;
  search.Enable(Option::Coplanar, Kind::Plane, Kind::Plane);
  const int top = TopFace(parts.plate), other = TopFace(parts.block);
  EXPECT_EQ((std::set<Search::Found>{{Relation::Coplanar, top, other, 0}}), search.Between({{top}}, {{parts.block}}));
  EXPECT_TRUE(search.Between({{top}}, {{other}}, {{other}}).empty()) << "it was handled before";

  // With within at 0 two entities of the first list are not compared with each other, even if the
  // body of one is also in the second list.
  EXPECT_TRUE(search.Between({{top}, {other}}, {{parts.block}}).empty()) << "both are where it starts";
  search.options.within = 1;
  EXPECT_EQ((std::set<Search::Found>{{Relation::Coplanar, top, other, 0}}),
            search.Between({{top}, {other}}, {{parts.block}}));
  search.options.within = 0;

  // Its address alone marks the instance. The callback lifts that face by 5, out of the plane of
  // the other.
  int instance = 0;
  EXPECT_TRUE(search.Between({{top}}, {{other, &instance}}).empty()) << "lifted by its instance";
}

TEST(ConstraintFinding, FindsHolesThatAreAlikeInLineOrSymmetric) {
  Parts parts;
  const int left = parts.HoleAt(20, 5), middle = parts.HoleAt(50, 5), right = parts.HoleAt(80, 8);
  const int front = FaceAt(parts.plate, {50, 0, 10}), side = FaceAt(parts.plate, {0, 30, 10});
  Search search;
  // The holes all lie at y = 30. The plane through their axes is square to the side face, but none
  // of them has a mirror image about the front at y = 0.
  QS3X_JXM_pointer_s upright{side}, mirror{front};
  search.options.coplaxis = &upright, search.options.coplaxisCount = 1;
  search.options.symmetryPlanes = &mirror, search.options.symmetryPlaneCount = 1;
  for (auto option : {Option::Similar, Option::Coplaxis, Option::Symmetric, Option::Concentric, Option::Parallel}) {
    search.Enable(option, Kind::CylinderFull, Kind::CylinderFull);
  }
  // Three holes make three pairs. Similar leaves out those with the radius of 8, and no two axes
  // coincide, so Concentric and Symmetric add nothing.
  const std::set<Search::Found> expected = {
      {Relation::Similar, left, middle, 0},    {Relation::Coplaxis, left, middle, side},
      {Relation::Coplaxis, left, right, side}, {Relation::Coplaxis, middle, right, side},
      {Relation::Parallel, left, middle, 0},   {Relation::Parallel, left, right, 0},
      {Relation::Parallel, middle, right, 0},
  };
  EXPECT_EQ(expected, search.Between({{left}, {middle}, {right}}));
}

// A part is searched once, and then from each place only for what lies beside it, or is mirrored about something there.
TEST(ConstraintFinding, LeavesOutWhatIsKnownOfAnInstance) {
  Parts parts;
  const int left = parts.HoleAt(20, 5), middle = parts.HoleAt(50, 5);
  // Stands at x = 35, midway between the holes at 20 and 50.
  const int mirror = FaceAt(MakePlate({.x = 35}), {35, 30, 10});
  int place = 0, other = 0;
  Search search;
  search.Enable(Option::Similar, Kind::CylinderFull, Kind::CylinderFull);
  search.Enable(Option::Symmetric, Kind::CylinderFull, Kind::CylinderFull);
  search.options.apart = 1;
  EXPECT_TRUE(search.Between({{left, &place}}, {{parts.plate, &place}}).empty());
  // A hole in one place is similar to itself in another, so the same entity may be on both ends.
  const std::set<Search::Found> beside = {{Relation::Similar, left, left, 0}, {Relation::Similar, left, middle, 0}};
  EXPECT_EQ(beside, search.Between({{left, &place}}, {{parts.plate, &place}, {parts.plate, &other}}));
  EXPECT_EQ((std::set<Search::Found>{{Relation::Similar, left, left, 0}, {Relation::Similar, middle, middle, 0}}),
            search.Between({{left, &place}, {middle, &other}}, {{left, &place}, {middle, &place}, {left, &other}}));

  // The mirror plane belongs to neither place, so with apart set a pair within one place is still
  // reported as symmetric, though not as similar.
  QS3X_JXM_pointer_s plane{mirror};
  search.options.symmetryPlanes = &plane, search.options.symmetryPlaneCount = 1;
  EXPECT_EQ((std::set<Search::Found>{{Relation::Symmetric, left, middle, mirror}}),
            search.Between({{left, &place}}, {{parts.plate, &place}}));
}

TEST(ConstraintFinding, SeesAnAxisThatStandsOnAPlaneAsPerpendicular) {
  Parts parts;
  const int hole = parts.HoleAt(20, 5), top = TopFace(parts.plate), side = FaceAt(parts.plate, {0, 30, 10});
  Search search;
  for (const auto option : {Option::Parallel, Option::Perpendicular}) {
    search.Enable(option, Kind::Plane, Kind::CylinderFull);
  }
  // A cylinder counts by its axis and a plane by its surface, not its normal. The hole is named
  // first because the search starts from it, although Enable named the plane first.
  EXPECT_EQ((std::set<Search::Found>{{Relation::Perpendicular, hole, top, 0}, {Relation::Parallel, hole, side, 0}}),
            search.Between({{hole}}, {{top}, {side}}));
}

TEST(ConstraintFinding, KnowsFacesThatMeetSmoothly) {
  KernelSession session;
  const int block = MakeFilletBlock(5);
  // Picks the fillet halfway round: its axis is at x = 95, z = 15, and 5 * sqrt(0.5) is about
  // 3.54, which gives (98.54, 30, 18.54).
  const int top = TopFace(block),
            round = FaceAt(block, {100 - 5 + 5 * std::sqrt(0.5), 30, 20 - 5 + 5 * std::sqrt(0.5)});
  // Meets the end of the fillet at a sharp edge, so it must not be reported.
  const int front = FaceAt(block, {50, 0, 10});
  Search search;
  search.Enable(Option::TangentAtEdge, Kind::Plane, Kind::CylinderPartial);
  EXPECT_EQ((std::set<Search::Found>{{Relation::Tangent, round, top, 0}}), search.Between({{round}}, {{top}, {front}}));
}

}  // namespace
