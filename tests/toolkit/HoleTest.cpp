/*
 * Drills holes described as a list of segments into bodies, and checks them by the volume that
 * goes, the number of faces and the description read back. Record turns a segment list into the
 * input, and Text turns a finished hole into one line that can be compared. The tests go from one
 * block to several bodies, to obstacles along the axis and to rims that meet edges, and end with a
 * hole declared on a face that is already there. Expected volumes are sums of cylinders and cones,
 * mostly with pi taken out.
 */
#include "Changing.h"

namespace {

class ToolkitHole : public KernelTest {};

// From the middle of the top of a block 100 x 60 x 20 down.
KYM_hole_s Record(std::vector<KYM_hole_segment_s>& segments, int type) {
  KYM_hole_s record;
  record.origin = {{50, 30, 20}}, record.axis = {{0, 0, -1}};
  // The record only points into the caller's vector, so that must outlive the record and must not
  // grow while it is in use.
  record.segmentCount = static_cast<int>(segments.size()), record.segments = segments.data();
  record.type = type;
  return record;
}

// Writes a hole as its identifier, the x and z of its origin, and kind/depth/value for each
// segment. The through hole of radius 5 reads "3 at 50 20: 9/0/5 0/20/5 9/20/5".
std::string Text(int hole) {
  KYM_hole_s record;
  int identifier = 0;
  EXPECT_EQ(0, KYM_HOLE_ask(hole, nullptr, &record, &identifier, nullptr));
  std::ostringstream text;
  text << identifier << " at " << record.origin.coord[0] << " " << record.origin.coord[2] << ":";
  for (int i = 0; i < record.segmentCount; ++i) {
    const KYM_hole_segment_s& segment = record.segments[i];
    // Kinds are printed as their distance from Straight, which makes Straight 0 and OpenEnd 9 and
    // keeps the expected texts short.
    text << " " << segment.kind - KYM::HoleSegment::Straight << "/" << segment.depth << "/" << segment.value;
  }
  // The call that answers allocates the segments, and they belong to the caller from then on.
  std::free(record.segments);
  return text.str();
}

// Each hole is read back twice, once as made and once after its faces have moved. The second
// answer can only be right if depths and origin are taken from the faces as they stand and not
// from the record.
TEST_F(ToolkitHole, IsSunkAndAnswersAsItsFacesStand) {
  using namespace KYM::HoleSegment;
  const double cone = kernel::kPi / 4;
  const struct {
    const char* what;
    std::vector<KYM_hole_segment_s> segments;
    int type, faces;
    // In units of pi, and 0 where it is not checked. The pointed hole takes 8 * 36 for the
    // cylinder and 36 * 6 / 3 = 72 for the tip, which is as deep as its radius of 6 because the
    // cone leans by 45 degrees. The one that widens by a cone has a radius of 12 at depth 20,
    // hence 6 at depth 14, and that part takes 6 / 3 * (36 + 72 + 144).
    double volume;
    const char *made, *moved;
  } cases[] = {
      {"through",
       {{OpenEnd, 0, 5}, {Straight, 20, 5}, {OpenEnd, 20, 5}},
       KYM::HoleType::Through,
       7,
       500,
       "3 at 50 20: 9/0/5 0/20/5 9/20/5",
       "3 at 57 25: 9/0/5 0/25/5 9/25/5"},
      {"flat",
       {{OpenEnd, 0, 5}, {Straight, 8, 5}, {ClosedEnd, 8, 5}},
       KYM::HoleType::Blind,
       8,
       200,
       "3 at 50 20: 9/0/5 0/8/5 10/8/5",
       "3 at 57 25: 9/0/5 0/13/5 10/13/5"},
      {"pointed",
       {{OpenEnd, 0, 6}, {Straight, 8, 6}, {Taper1, 14, cone}, {ClosedEnd, 14, 0}},
       KYM::HoleType::Blind,
       8,
       8 * 36 + 72,
       "3 at 50 20: 9/0/6 0/8/6 1/14/0.785398 10/14/0",
       "3 at 57 25: 9/0/6 0/13/6 1/19/0.785398 10/19/0"},
      {"stepped",
       {{OpenEnd, 0, 8}, {Straight, 6, 8}, {Step1, 6, 4}, {Straight, 20, 4}, {OpenEnd, 20, 4}},
       KYM::HoleType::Through,
       9,
       6 * 64 + 14 * 16,
       "3 at 50 20: 9/0/8 0/6/8 7/6/4 0/20/4 9/20/4",
       "3 at 57 25: 9/0/8 0/11/8 7/11/4 0/25/4 9/25/4"},
      {"wider below",
       {{OpenEnd, 0, 4}, {Straight, 14, 4}, {Step2, 14, 4}, {Straight, 20, 8}, {OpenEnd, 20, 8}},
       KYM::HoleType::Through,
       9,
       6 * 64 + 14 * 16,
       "3 at 50 20: 9/0/4 0/14/4 8/14/4 0/20/8 9/20/8",
       "3 at 57 25: 9/0/4 0/19/4 8/19/4 0/25/8 9/25/8"},
      {"wider below, by a cone",
       {{OpenEnd, 0, 4}, {Straight, 14, 4}, {Step2, 14, 4}, {Taper2, 20, cone}, {OpenEnd, 20, 12}},
       KYM::HoleType::Through,
       9,
       14 * 16 + 2 * (36 + 72 + 144),
       "3 at 50 20: 9/0/4 0/14/4 8/14/4 2/20/0.785398 9/20/12",
       "3 at 57 25: 9/0/4 0/19/4 8/19/4 2/25/0.785398 9/25/12"},
      {"rounded",
       {{OpenEnd, 0, 7}, {Blend1, 2, 2}, {Straight, 20, 5}, {OpenEnd, 20, 5}},
       KYM::HoleType::Through,
       8,
       0,
       "3 at 50 20: 9/0/7 3/2/2 0/20/5 9/20/5",
       nullptr},
  };
  // A copy, because Record wants segments that it may point to without const.
  for (auto c : cases) {
    // The sheet is passed along with the block but is not in the way of the hole, so the count
    // that comes back is 1.
    const int bodies[] = {MakeBlock(), MakeSheetAt(90)};
    const int body = bodies[0], top = TopFace(body);
    KYM_hole_s record = Record(c.segments, c.type);
    record.under = top;
    int hole = 0, count = 0, *faces = nullptr;
    KYM_ENTITY_track_r_s tracking;
    // The 3 after the bodies is the identifier, and it comes back as the first number in Text.
    ASSERT_EQ(0, KYM_BODY_make_hole(2, bodies, 3, &record, nullptr, &hole, &count, nullptr, &tracking)) << c.what;
    KYM_ENTITY_track_r_f(&tracking);
    EXPECT_EQ(1, count);
    EXPECT_EQ(0, BX_BODY_ask_faces(body, &count, nullptr));
    // The block brings 6 faces, and each wall, floor, cone, step or rounding adds one. The stepped
    // hole has two walls and a ring between them, which makes 9.
    EXPECT_EQ(c.faces, count) << c.what;
    if (c.volume > 0) {
      EXPECT_NEAR(120000 - kernel::kPi * c.volume, Volume(body), 1e-4) << c.what;
    }
    EXPECT_EQ(c.made, Text(hole)) << c.what;

    if (!c.moved) continue;
    ASSERT_EQ(0, KYM_FEAT_ask_topols(hole, &count, &faces, nullptr));
    // The top rises by 5 and all faces of the hole shift by 7 along x in one change. As floors and
    // steps keep their height, each depth below the opening grows by 5: the step at 6 is then at
    // 11, and the origin is at 57 and 25.
    std::vector<Wish> wishes{{top, Moved(0, 0, 5)}};
    for (int i = 0; i < count; ++i) wishes.push_back({faces[i], Moved(7, 0, 0)});
    BX_MEMORY_free(faces);
    ASSERT_EQ(0, Change(wishes)) << c.what;
    EXPECT_EQ(c.moved, Text(hole)) << c.what;
  }
}

// Two blocks on each other and one beside them. Each gets the part of the hole that lies in it.
TEST_F(ToolkitHole, GoesThroughSeveralBodies) {
  using namespace KYM::HoleSegment;
  const struct {
    const char* what;
    std::vector<KYM_hole_segment_s> segments;
    // Volumes in units of pi for each of the two blocks in the way. The hole that ends at depth 30
    // runs 20 through the upper block, 20 * 25 = 500, and 10 into the lower one, 10 * 25 = 250.
    double upper, lower;
  } cases[] = {
      {"through", {{OpenEnd, 0, 5}, {Straight, 40, 5}, {OpenEnd, 40, 5}}, 500, 500},
      {"stepped above",
       {{OpenEnd, 0, 8}, {Straight, 6, 8}, {Step1, 6, 5}, {Straight, 40, 5}, {OpenEnd, 40, 5}},
       6 * 64 + 14 * 25,
       500},
      {"stepped between",
       {{OpenEnd, 0, 8}, {Straight, 20, 8}, {Step1, 20, 5}, {Straight, 40, 5}, {OpenEnd, 40, 5}},
       20 * 64,
       500},
      {"ends below", {{OpenEnd, 0, 5}, {Straight, 30, 5}, {ClosedEnd, 30, 5}}, 500, 250},
  };
  const auto blockAt = [](double x, double z) {
    const int block = MakeBlock();
    const int motion = MakeMotion(kernel::Transform::Translation({x, 0, z}));
    EXPECT_EQ(0, BX_BODY_transform_2(block, motion, 0, nullptr, nullptr, nullptr));
    return block;
  };
  for (auto c : cases) {
    // The first two blocks fill z from 20 down to -20 and the third stands 200 aside. The sheet
    // comes last, so that the second call can leave it out by passing a count of 3.
    const int bodies[] = {blockAt(0, 0), blockAt(0, -20), blockAt(200, 0), MakeSheetAt(-5)};
    const KYM_hole_s record = Record(c.segments, KYM::HoleType::Through);
    int hole = 0, count = 0;
    // A sheet has no room for a wall, so nothing is drilled.
    const std::string before = Dump(bodies[0], DumpWith::Labels);
    EXPECT_EQ(KYM::Error::Clash, KYM_BODY_make_hole(4, bodies, 3, &record, nullptr, &hole, &count, nullptr, nullptr));
    EXPECT_EQ(before, Dump(bodies[0], DumpWith::Labels)) << c.what;
    ASSERT_EQ(0, KYM_BODY_make_hole(3, bodies, 3, &record, nullptr, &hole, &count, nullptr, nullptr)) << c.what;
    // Three bodies are given but the hole meets two, and the one aside is not counted.
    EXPECT_EQ(2, count) << c.what;
    EXPECT_NEAR(120000 - kernel::kPi * c.upper, Volume(bodies[0]), 1e-4) << c.what;
    EXPECT_NEAR(120000 - kernel::kPi * c.lower, Volume(bodies[1]), 1e-4) << c.what;
    BX_LOGICAL_t isOnSeveral = 0;
    EXPECT_EQ(0, KYM_HOLE_ask(hole, nullptr, nullptr, nullptr, &isOnSeveral));
    EXPECT_TRUE(isOnSeveral);
    // Each answers the whole hole.
    const std::string end = "/" + std::to_string(int(c.segments.back().depth)) + "/5";
    EXPECT_TRUE(Text(hole).starts_with("3 at 50 20: 9/0/") && Text(hole).ends_with(end)) << Text(hole);
  }
}

// A hole may leave the body and enter it again. The walls of the channel fill x from 0 to 10 and
// from 70 to 80, so an axis at z = 35 passes through 20 of material over a depth of 80, and only
// through 10 if it ends at 40 in the gap.
TEST_F(ToolkitHole, LeadsThroughAllThatStandsInItsWay) {
  using namespace KYM::HoleSegment;
  const auto channel = [] {
    return MakeProfile({{0, 0}, {80, 0}, {80, 50}, {70, 50}, {70, 10}, {10, 10}, {10, 50}, {0, 50}});
  };
  // A hole aslant between two parallel planes takes its cross section times the length along the
  // axis, here 20 / cos(0.3), about 20.9. The ends are ellipses, but what one lacks the other has.
  const double lean = 0.3;
  const struct {
    const char* what;
    int body;
    BX_VECTOR_s origin, axis;
    KYM_hole_segment_s end;
    double length;  // within the body
  } cases[] = {
      {"two walls", channel(), {{0, 30, 35}}, {{1, 0, 0}}, {OpenEnd, 80, 5}, 20},
      {"one wall, ending behind it", channel(), {{0, 30, 35}}, {{1, 0, 0}}, {ClosedEnd, 40, 5}, 10},
      {"aslant",
       MakeBlock(),
       {{40, 30, 20}},
       {{std::sin(lean), 0, -std::cos(lean)}},
       {OpenEnd, 80, 5},
       20 / std::cos(lean)},
  };
  for (const auto& c : cases) {
    std::vector<KYM_hole_segment_s> segments{{OpenEnd, 0, 5}, {Straight, c.end.depth, 5}, c.end};
    KYM_hole_s record = Record(segments, KYM::HoleType::Through);
    // The reference direction along y is at right angles to both axes used here, the one along x
    // and the one that leans in the xz plane.
    record.origin = c.origin, record.axis = c.axis, record.refDirection = {{0, 1, 0}};
    const double before = Volume(c.body);
    int hole = 0;
    ASSERT_EQ(0, KYM_BODY_make_hole(1, &c.body, 3, &record, nullptr, &hole, nullptr, nullptr, nullptr)) << c.what;
    EXPECT_NEAR(before - kernel::kPi * 25 * c.length, Volume(c.body), 1e-4) << c.what;
  }
}

// Beyond a rim, over another hole or along a wall it takes all that it covers, and nothing else.
TEST_F(ToolkitHole, IsCutWhereItsRimMeetsEdges) {
  using namespace KYM::HoleSegment;
  // The pocket spans x from 50 to 70 and y from 20 to 40 and is 5 deep. The circle about (55, 25)
  // touches two of its walls from within, so only the 15 below the floor go; the one about (45,
  // 30) touches it from outside and takes the full 20.
  const PlateShape pocket{.pockets = {{60, 30, 20, 20, 5}}};
  const auto ribbed = [] { return MakeRibbedPlate(1).body; };
  const double circle = 25 * kernel::kPi;
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 origin, axis;
    // The volume counts only material that was there. Over the side, the centre is 4 from the edge
    // and the radius 5, so a segment of 25 * acos(0.8) - 12, about 4.09, hangs outside, and 20 *
    // (78.54 - 4.09) gives about 1489.05. Over the narrower hole the body loses 10 * (64 - 25) =
    // 390 times pi.
    double radius, depth, volume;  // of what goes
    int end = OpenEnd;
  } cases[] = {
      {"over a side", [] { return MakeBlock(); }, {4, 30, 20}, {0, 0, -1}, 5, 20, 1489.045771},
      {"aslant over a side", [] { return MakeBlock(); }, {50, 3, 20}, {0.3, 0, -1}, 5, 25, 1406.464553},
      {"a hair below a groove's top", MakeGroovedBlock, {20, 30, 20 - 1e-9}, {0, 0, -1}, 5, 8, 8 * circle, ClosedEnd},
      {"touching a side", [] { return MakeBlock(); }, {5, 30, 20}, {0, 0, -1}, 5, 20, 20 * circle},
      {"into its like",
       [] {
         return MakePlate({.holes = {{43, 30, 5}}});
       },
       {50, 30, 20},
       {0, 0, -1},
       5,
       20,
       1275.297481},
      {"over a narrower one",
       [] {
         return MakePlate({.holes = {{50, 30, 5}}});
       },
       {50, 30, 20},
       {0, 0, -1},
       8,
       10,
       390 * kernel::kPi,
       ClosedEnd},
      {"in the corner of a pocket", [=] { return MakePlate(pocket); }, {55, 25, 20}, {0, 0, -1}, 5, 20, 15 * circle},
      {"touching a pocket", [=] { return MakePlate(pocket); }, {45, 30, 20}, {0, 0, -1}, 5, 20, 20 * circle},
      {"touching a groove from below", MakeGroovedBlock, {0, 30, 10}, {1, 0, 0}, 5, 100, 100 * circle},
      {"touching a fillet", [] { return MakeFilletBlock(6); }, {90, 30, 20}, {0, 0, -1}, 4, 20, 320 * kernel::kPi},
      {"over the foot of a rib", ribbed, {41, 30, 20}, {0, 0, -1}, 5, 20, 20 * circle + 0.244715},
      {"over the foot of a rib, from below", ribbed, {41, 30, 0}, {0, 0, 1}, 5, 20, 20 * circle + 0.244715},
      {"touching the foot of a rib", ribbed, {42, 30, 20}, {0, 0, -1}, 5, 20, 20 * circle},
      {"half under a rib", ribbed, {37, 30, 20}, {0, 0, -1}, 5, 20, 20 * circle},
      {"through a shaft, over its end",
       [] { return MakeCylinder(20, 40); },
       {20, 0, 38},
       {-1, 0, 0},
       5,
       40,
       2328.796697},
  };
  for (const auto& c : cases)
    for (const bool isTurned : {false, true}) {
      const int body = c.make();
      const auto motion = isTurned ? kernel::Transform::Rotation({10, 20, 30}, kernel::Unit({1, -2, 3}), 0.7)
                                   : kernel::Transform::Translation({});
      ASSERT_EQ(0, BX_BODY_transform_2(body, MakeMotion(motion), 0, nullptr, nullptr, nullptr));
      const double before = Volume(body);
      std::vector<KYM_hole_segment_s> segments{
          {OpenEnd, 0, c.radius}, {Straight, c.depth, c.radius}, {c.end, c.depth, c.radius}};
      KYM_hole_s record = Record(segments, KYM::HoleType::Through);
      // The record has to follow the body, so origin and axis go through the same motion. The
      // reference direction only needs to be at right angles to the axis, since these holes are
      // round.
      const Vec3 origin = motion.Point(c.origin), axis = motion.Direction(c.axis), across = kernel::AnyAcross(axis);
      record.origin = {{origin.x, origin.y, origin.z}};
      record.axis = {{axis.x, axis.y, axis.z}}, record.refDirection = {{across.x, across.y, across.z}};
      int hole = 0;
      EXPECT_EQ(0, KYM_BODY_make_hole(1, &body, 3, &record, nullptr, &hole, nullptr, nullptr, nullptr)) << c.what;
      EXPECT_NEAR(c.volume, before - Volume(body), 1e-4) << c.what << isTurned;
    }
}

// Nothing is cut here: the wall of a hole in the plate is declared to be a segment of a hole. The
// result has to behave as a feature of its own class, while a feature made from a plain face must
// not pass for a hole.
TEST_F(ToolkitHole, IsMadeOfFaces) {
  const int body = MakePlate({.holes = {{50, 30, 5}}});
  std::vector<KYM_hole_segment_s> segments{
      {KYM::HoleSegment::OpenEnd, 0, 5}, {KYM::HoleSegment::Straight, 20, 5}, {KYM::HoleSegment::OpenEnd, 20, 5}};
  KYM_hole_s record = Record(segments, KYM::HoleType::Through);
  // The number given with a face is the index of its segment, from 0. The wall belongs to 1, the
  // straight one between the two open ends, and 3 is beyond the last.
  const int wall = FaceAt(body, {55, 30, 10}), plain = FaceAt(body, {0, 30, 10}), wrong = 3, segment = 1;
  int hole = 0, feature = 0;
  const auto make = [&](const int* as) {
    return KYM_FACE_make_hole(1, &wall, as, 3, &record, nullptr, &hole, nullptr, nullptr);
  };
  EXPECT_EQ(KYM::Error::WrongEntity, make(&wrong));
  ASSERT_EQ(0, make(&segment));
  ASSERT_EQ(0, KYM_TOPOL_make_feat(1, &plain, nullptr, 1, 4, nullptr, &feature));
  int cls = 0, count = 0, *roles = nullptr, type = 0;
  EXPECT_EQ(0, KYM_ITEM_ask_class(hole, nullptr, &cls));
  EXPECT_EQ(KYM_CLASS_hole, cls);
  EXPECT_EQ(0, KYM_FEAT_ask_type(hole, nullptr, &type));
  EXPECT_EQ(KYM::FeatureType::Rigid, type);
  ASSERT_EQ(0, KYM_FEAT_ask_topols_2(hole, nullptr, &count, nullptr, nullptr, &roles));
  ASSERT_EQ(1, count);
  EXPECT_EQ(segment, roles[0]);
  BX_MEMORY_free(roles);
  const int asked[] = {feature, hole};
  // Both start as 1, so the 0 expected for the plain feature must have been written by the call.
  int holes[] = {1, 1};
  EXPECT_EQ(0, KYM_FEAT_ask_holes(2, asked, nullptr, holes));
  EXPECT_EQ(0, holes[0]);
  EXPECT_EQ(hole, holes[1]);
}

}  // namespace
