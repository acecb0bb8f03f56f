/*
 * Builds bodies with holes, has the kernel find them and compares how it describes each one.
 * Finding comes first: BX_BODY_identify_details returns the faces of each hole, and
 * BX_FACE_classify_details turns these into segments from the opening inwards. HoleOf runs both
 * steps for a body with one hole and writes the segments as text, which most shape tests compare.
 * The remaining tests look at place and outline, at what counts as a hole, at groups shared
 * between holes and at the tolerance for steps out of line.
 */
#include "kernel/geometries.h"
#include "support/BoredBlock.h"
#include "support/KernelTest.h"

using namespace kernel;

namespace {

// The segments of the only hole: type, depth and value of each.
std::string HoleOf(int body, int& type, BX_HOLE_s* whole = nullptr) {
  // Asking for blind holes brings back through holes too; the type is read from the answer. With
  // no hole, or more than one, the text stays empty and the caller's type is left alone.
  const int asked = BX::DetailType::BlindHole;
  BX_BODY_identify_details_r_s details;
  EXPECT_EQ(0, BX_BODY_identify_details(body, 1, &asked, nullptr, &details));
  std::string text;
  if (details.count == 1) {
    type = details.details[0].type;
    const BX_FACE_array_s faces = {details.details[0].topols, details.details[0].count};
    BX_FACE_classify_hole_o_s hole;
    BX_FACE_classify_details_o_s options;
    options.hole = &hole;
    hole.makeProfile = whole != nullptr;
    BX_FACE_classify_details_r_s result;
    EXPECT_EQ(0, BX_FACE_classify_details(1, &faces, &type, &options, &result));
    if (const BX_HOLE_s* found = result.holes[0]) {
      for (int i = 0; i < found->segmentCount; ++i) {
        const BX_HOLE_segment_s& segment = found->segments[i];
        char line[80];
        // Types are written relative to Straight, which makes a plain wall 0 in the expected
        // texts.
        std::snprintf(line, sizeof line, "%d %.4g %.4g; ", segment.type - BX::HoleSegment::Straight, segment.depth,
                      segment.value);
        text += line;
        int members = 0;
        if (segment.group) BX_GROUP_ask_entities(segment.group, &members, nullptr);
        // An open end has just the face it opens in. A pointed end has no floor face, so its group
        // is empty or missing and counts 0.
        const bool isEnd = segment.type == BX::HoleSegment::OpenEnd;
        const bool isPoint = segment.type == BX::HoleSegment::ClosedEnd && segment.value == 0;
        EXPECT_EQ(isPoint ? 0 : isEnd ? 1 : 2, members) << "faces, then their surface";
      }
      // Copied before the result is given back, so callers should read only plain values such as
      // origin, depth and the profile's tag, not the segments.
      if (whole) *whole = *found;
    }
    BX_FACE_classify_details_r_f(&result);
  }
  BX_identify_details_r_f(&details);
  return text;
}

using Holes = KernelTest;

TEST_F(Holes, AreReadFromTheOpeningOn) {
  const int blind = BX::DetailType::BlindHole, through = BX::DetailType::ThroughHole;
  // A generator point is radius, arc and height, where a nonzero arc is the signed radius of the
  // rounding that leads to the point. Each segment gives its type, the depth at its far end and a
  // value: a radius, or the half angle of a cone. In the pointed hole the wall ends at 20 - 10 =
  // 10; the cone then loses 5 in radius over 5 in depth, so its angle is atan(1) = 0.7854, and it
  // closes at depth 15 with radius 0.
  const struct {
    const char* what;
    Generator generator;
    int type;
    const char* segments;
  } cases[] = {
      // The bottom was made first: a through hole starts there.
      {"through", {{5, 0, 20}, {5, 0, 0}}, through, "9 0 5; 0 20 5; 9 20 5; "},
      {"blind, flat", {{5, 0, 20}, {5, 0, 8}, {0, 0, 8}}, blind, "9 0 5; 0 12 5; 10 12 5; "},
      {"blind, pointed", {{5, 0, 20}, {5, 0, 10}, {0, 0, 5}}, blind, "9 0 5; 0 10 5; 1 15 0.7854; 10 15 0; "},
      {"counterbored",
       {{8, 0, 20}, {8, 0, 15}, {4, 0, 15}, {4, 0, 5}, {0, 0, 5}},
       blind,
       "9 0 8; 0 5 8; 7 5 4; 0 15 4; 10 15 4; "},
      {"undercut",
       {{4, 0, 20}, {4, 0, 15}, {8, 0, 15}, {8, 0, 5}, {0, 0, 5}},
       blind,
       "9 0 4; 0 5 4; 8 5 4; 0 15 8; 10 15 8; "},
      {"counterbored, through, from its narrow end",
       {{8, 0, 20}, {8, 0, 15}, {4, 0, 15}, {4, 0, 0}},
       through,
       "9 0 4; 0 15 4; 8 15 4; 0 20 8; 9 20 8; "},
      {"countersunk, through", {{8, 0, 20}, {4, 0, 16}, {4, 0, 0}}, through, "9 0 4; 0 16 4; 2 20 0.7854; 9 20 8; "},
      {"rounded at the mouth and the floor",
       {{7, 0, 20}, {5, -2, 18}, {5, 0, 8}, {4, 1, 7}, {0, 0, 7}},
       blind,
       "9 0 7; 3 2 2; 0 12 5; 5 13 1; 10 13 4; "},
  };
  for (const auto& c : cases) {
    int type = 0;
    EXPECT_EQ(c.segments, HoleOf(MakeBored(c.generator), type)) << c.what;
    EXPECT_EQ(c.type, type) << c.what;
  }
}

TEST_F(Holes, TellTheirPlaceAndTheirOutline) {
  const int body = MakeBored({{7, 0, 20}, {5, -2, 18}, {5, 0, 8}, {0, 0, 8}});
  int type = 0;
  BX_HOLE_s hole;
  HoleOf(body, type, &hole);
  EXPECT_LT(Distance({0, 0, 20}, FromBX(hole.origin)), 1e-9);
  EXPECT_LT(Distance({0, 0, -1}, FromBX(hole.axis)), 1e-9);
  EXPECT_NEAR(12, hole.depth, 1e-9);
  int edges = 0, *list = nullptr;
  ASSERT_EQ(0, BX_BODY_ask_edges(hole.profile, &edges, &list));
  // Rounding, wall and floor give one edge each, starting at the mouth, so the first is the arc.
  ASSERT_EQ(3, edges);
  int cls = 0, curve = 0;
  BX_EDGE_ask_curve(list[0], &curve);
  BX_ENTITY_ask_class(curve, &cls);
  EXPECT_EQ(BX_CLASS_circle, cls);
  BX_MEMORY_free(list);
}

TEST_F(Holes, MayOpenInASlope) {
  // The top rises along x; the hole, 5 wide and 12 deep, starts where its axis passes the top.
  const double rise = 0.25;
  const auto top = [&](double x, double y) { return Vec3{x, y, 20 + rise * x}; };
  const Vec3 low[] = {{-20, -20, 0}, {20, -20, 0}, {20, 20, 0}, {-20, 20, 0}};
  NetBuilder builder(BX::BodyType::Solid);
  const Vec3 high[] = {top(-20, -20), top(20, -20), top(20, 20), top(-20, 20)};
  // Reversed, so that the bottom faces down and out of the solid.
  builder.Polygon(std::vector<Vec3>(std::rbegin(low), std::rend(low)));
  for (int i = 0; i < 4; ++i) builder.Polygon(std::vector<Vec3>{low[i], low[(i + 1) % 4], high[(i + 1) % 4], high[i]});
  const Vec3 slope = Unit({1, 0, rise}), floor{0, 0, 8};
  const Frame frame(top(0, 0), Cross(slope, {0, 1, 0}), slope);
  // The slope cuts the round hole in an ellipse, 5 across and 5 * hypot(1, 0.25) = 5.15 along the
  // rise. Its rim lies between z = 18.75 and 21.25, but depth counts along the axis: 20 - 8 = 12.
  const CurvePtr rim = MakeEllipse(frame, 5 * std::hypot(1, rise), 5);
  builder.Polygon(high).loops.push_back({.fins = {builder.Along(rim, {0, kTurn}, false)}});
  builder.Face(MakeCylinder(Frame(floor, {0, 0, 1}), 5), false,
               {{builder.Along(rim, {0, kTurn})}, {builder.Ring(floor, 5, false)}});
  builder.Face(MakePlane(Frame(floor, {0, 0, 1})), true, {{builder.Ring(floor, 5)}});
  int type = 0;
  EXPECT_EQ("9 0 5; 0 12 5; 10 12 5; ", HoleOf(builder.Commit(), type));
}

TEST_F(Holes, EndWhereTheyRunOnIntoAnElbow) {
  // 10 deep from the top, then round a quarter of a turn and out on the right.
  NetBuilder builder(BX::BodyType::Solid);
  const Vec3 low{-20, -20, -20}, high{10, 20, 20}, start{0, 0, 10}, out{10, 0, 0};
  // Bits 0, 1 and 2 of the number choose the high x, y and z: corner 5 is (10, -20, 20).
  const auto corner = [&](int i) {
    return Vec3{i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
  };
  const auto side = [&](int a, int b, int c, int d) -> auto& {
    return builder.Polygon(std::vector<Vec3>{corner(a), corner(b), corner(c), corner(d)});
  };
  const CurvePtr exit = MakeCircle(Frame(out, {1, 0, 0}), 4);
  side(4, 5, 7, 6).loops.push_back({.fins = {builder.Ring({0, 0, 20}, 4, false)}});
  side(1, 3, 7, 5).loops.push_back({.fins = {builder.Along(exit, {0, kTurn}, false)}});
  side(0, 2, 3, 1), side(0, 1, 5, 4), side(3, 2, 6, 7), side(2, 0, 4, 6);
  builder.Face(MakeCylinder(Frame(start, {0, 0, 1}), 4), false,
               {{builder.Ring({0, 0, 20}, 4)}, {builder.Ring(start, 4, false)}});
  // The elbow starts at z = 10 with the same radius as the wall, but is not round about the hole's
  // axis. The hole therefore ends there, open, at depth 20 - 10 = 10.
  builder.Face(MakeTorus(Frame({10, 0, 10}, {0, 1, 0}), 10, 4), false,
               {{builder.Ring(start, 4)}, {builder.Along(exit, {0, kTurn})}});
  int type = 0;
  EXPECT_EQ("9 0 4; 0 10 4; 9 10 4; ", HoleOf(builder.Commit(), type));
}

TEST_F(Holes, AreFoundWhereAWallGoesAllTheWayRound) {
  const auto count = [](int body) {
    const int asked = BX::DetailType::BlindHole;
    BX_BODY_identify_details_r_s details;
    EXPECT_EQ(0, BX_BODY_identify_details(body, 1, &asked, nullptr, &details));
    const int found = details.count;
    BX_identify_details_r_f(&details);
    return found;
  };
  EXPECT_EQ(0, count(MakeBlock()));
  EXPECT_EQ(0, count(MakeFilletBlock(4)));
  EXPECT_EQ(0, count(MakeCylinder(5, 10)));
  // The boss has a wall all the way round as well, but with its material inside, so only the two
  // holes count.
  EXPECT_EQ(2, count(MakePlate({.holes = {{30, 30, 5}, {60, 30, 5}}, .roundBosses = {{80, 30, 5, 10}}})));

  // A wall in two halves is one segment.
  const int plate = MakePlate({.holes = {{30, 30, 5}}});
  int plane = 0;
  ASSERT_EQ(0, Change("test", [&] { plane = MakeOrphan(MakePlane(Frame({30, 0, 0}, {1, 0, 0}))); }));
  ASSERT_EQ(0, BX_BODY_imprint_plane_2(plate, plane, nullptr, nullptr));
  EXPECT_EQ(1, count(plate));
}

// Ten holes in the top, read at once: the top stands in one group.
TEST_F(Holes, ShareTheGroupOfTheFaceInWhichTheyOpen) {
  const int plate = MakePerforatedPlate(10), type = BX::DetailType::ThroughHole;
  BX_BODY_identify_details_r_s details;
  ASSERT_EQ(0, BX_BODY_identify_details(plate, 1, &type, nullptr, &details));
  std::vector<BX_FACE_array_s> holes;
  // These entries borrow the face lists in details, which must not be freed before the holes are
  // classified.
  for (int i = 0; i < details.count; ++i) holes.push_back({details.details[i].topols, details.details[i].count});
  ASSERT_EQ(10u, holes.size());
  BX_FACE_classify_details_r_s result;
  EXPECT_EQ(0, BX_FACE_classify_details(details.count, holes.data(), nullptr, nullptr, &result));
  std::set<int> openings, walls;
  for (int i = 0; i < result.count; ++i) {
    const BX_HOLE_s& hole = *result.holes[i];
    // Segments 0 and 2 are the open ends and 1 is the wall. Ten holes share one group for the top
    // and one for the bottom, but each has a wall group of its own.
    openings.insert({hole.segments[0].group, hole.segments[2].group});
    walls.insert(hole.segments[1].group);
  }
  EXPECT_EQ(2u, openings.size());
  EXPECT_EQ(10u, walls.size());
  BX_FACE_classify_details_r_f(&result);
  BX_identify_details_r_f(&details);
}

TEST_F(Holes, StepsMayLieSlightlyAside) {
  // The lower hole stands a tenth of a thousandth beside the upper one.
  const int body = MakeBored({{8, 0, 20}, {8, 0, 15}, {4, 0, 15}, {4, 0, 5}, {0, 0, 5}});
  const int wall = FaceAt(body, {4, 0, 10}), floor = FaceAt(body, {0, 0, 5});
  // The wall is listed first and so becomes face 0. It moves together with both its rims, or they
  // would no longer lie on it; moving along x keeps them in the level planes of the step and the
  // floor.
  Net net = ReadNet(std::vector<int>{wall, floor});
  const Transform aside = Transform::Translation({1e-4, 0, 0});
  net.faces[0].surface = net.faces[0].surface->Transformed(aside);
  for (const Net::Loop& loop : net.faces[0].loops) {
    Net::Edge& rim = net.edges[loop.fins[0].edge];
    rim.curve = rim.curve->Transformed(aside);
  }
  ASSERT_TRUE(CommitNet(net));

  const int asked = BX::DetailType::BlindHole;
  BX_BODY_identify_details_o_s options;
  // The offset of 1e-4 is beyond the first tolerance, so the two widths are found as separate
  // holes; within the second they make one stepped hole.
  for (const double tolerance : {1e-8, 1e-3}) {
    options.linearTolerance = tolerance;
    BX_BODY_identify_details_r_s details;
    ASSERT_EQ(0, BX_BODY_identify_details(body, 1, &asked, &options, &details));
    EXPECT_EQ(tolerance > 1e-4 ? 1 : 2, details.count);
    BX_identify_details_r_f(&details);
  }
}

}  // namespace
