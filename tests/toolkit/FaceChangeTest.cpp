/*
 * Changes single faces of small solids and sheets whose volume can be worked out by hand, and
 * holds the result against that sum. A test finds a face by a point on it, pairs its tag with a
 * change in a Wish, and gives a list of wishes to Change, in one call where faces depend on each
 * other. Return code, volume and face count are checked, and often Dump, a text of the body that
 * must be the same after a change and its opposite, after two routes to one shape, or after a
 * refusal. Points refer to the body as it is at that moment, so faces are looked up before they
 * move. Options and size arrays are passed by pointer and have to live until the call returns.
 */
#include <random>

#include "Changing.h"
#include "adaptors/RoundedProfile.h"
#include "kernel/geometry/Work.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "kernel/operations/Imprint.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Walk.h"
#include "support/BoredBlock.h"
#include "support/CutBlocks.h"
#include "support/FoldedSheets.h"
#include "support/Turned.h"

using namespace kernel;

namespace {

class FaceChange : public KernelTest {};

TEST_F(FaceChange, TellsWhatFollowsADraggedTop) {
  const int block = MakeBlock(100, 60, 20), top = TopFace(block);
  Fates fates;
  ASSERT_EQ(0, Change({{top, Moved(0, 0, 5)}}, &fates));
  EXPECT_NEAR(100 * 60 * 25, Volume(block), 1e-9);
  // The tag stays with the face when it moves, which is what lets later tests move a face back by
  // the tag they found before.
  EXPECT_EQ(top, TopFace(block));
  // All but the bottom and what bounds it.
  EXPECT_EQ(1u, fates.size());
  // Five faces, the top and four sides; eight edges, four round the top and four upright; and the
  // four upper vertices.
  EXPECT_EQ(5u + 8 + 4, fates[KYM::Track::Modified].size());
}

// A loop of its own, to which no edge leads.
TEST_F(FaceChange, TakesTheTipOfAConeAlong) {
  NetBuilder builder(BX::BodyType::Solid);
  // Radius 3 at the base and a half angle with tangent 3/4 put the tip at height 4.
  builder.Face(MakeCone(Frame({}, {0, 0, -1}), 3, std::atan2(3, 4)), true, {{builder.Ring({}, 3)}});
  builder.net.vertices.push_back({.point = {0, 0, 4}});
  // Vertex 0 is the one added just above, so nothing before it may have put a vertex into the net.
  // The loop consists of this vertex alone.
  builder.net.faces.back().loops.push_back({.vertex = 0});
  builder.Face(MakePlane(Frame({}, {0, 0, -1})), true, {{builder.Ring({}, 3, false)}});
  const int cone = builder.Commit();
  ASSERT_EQ(0, Change({{FaceAt(cone, {1.5, 0, 2}), Moved(10, 0, 1)}}));
  // The tip was at (0, 0, 4) and has gone along by (10, 0, 1), though no edge ties it to the rest
  // of the cone.
  EXPECT_NE(0, VertexAt(cone, {10, 0, 5}));
}

// Nobody says that they belong to the wall, but they have no place without it. The roof in which a hole ends stays.
TEST_F(FaceChange, TakesTheRoundEndsOfAWallAlong) {
  // The boss has radius 8 about x = 50 and a chamfer of 2 at its top, whose middle lies at radius
  // 7 and z 29. After the wall has moved by 3 that point is at 53 + 7 = 60. In the drilled hole
  // the middle of the countersink, at radius 6, comes to 9 in the same way.
  const auto boss = [] { return MakePlate({.roundBosses = {{50, 30, 8, 10, 2}}}); };
  const auto inHalves = [&] { return InHalves(boss(), 0.7); };
  const auto drilled = [] { return MakeBored({{7, 0, 20}, {5, 0, 18}, {5, 0, 12}, {0, 0, 9}}); };
  const auto roof = [] {
    // A cone whose height falls by 1 for each unit of radius. Radius 9 at z 1 is a point of the
    // roof where it stood before the change, which shows that it did not go along with the hole.
    const int body = MakeTurned({{10, 0}, {1, 9}});
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Subtract;
    EXPECT_EQ(0, KYM_BODY_paste(body, MakeCylinder(4, 20), MakeMotion({}), &options, nullptr));
    return body;
  };
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<Vec3> wall;
    Vec3 end;  // where it is afterwards
  } cases[] = {{"chamfered boss", boss, {{58, 30, 24}, {42, 30, 24}}, {60, 30, 29}},
               {"chamfered boss in halves", inHalves, {{58, 30, 24}, {42, 30, 24}}, {60, 30, 29}},
               {"drilled hole", drilled, {{5, 0, 15}, {-5, 0, 15}}, {9, 0, 19}},
               {"hole in a roof", roof, {{4, 0, 3}, {-4, 0, 3}}, {9, 0, 1}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int body = c.make();
    // A whole cylinder answers both points with the same face, one in halves with two. The set
    // drops the repetition, since a face given twice is refused.
    std::set<int> wall;
    for (const Vec3& p : c.wall) wall.insert(FaceAt(body, p));
    std::vector<Wish> wishes;
    for (const int face : wall) wishes.push_back({face, Moved(3, 0, 0)});
    EXPECT_EQ(0, Change(wishes));
    EXPECT_NE(0, FaceAt(body, c.end));
  }
}

// A rod between two balls tips about the one that nobody drags, though it slides along itself, too.
TEST_F(FaceChange, LeavesTheBallThatARodTipsAbout) {
  const Vec3 foot, head{0, 0, 30}, dragged{-2, 0, 0};
  NetBuilder builder(BX::BodyType::Solid);
  builder.Face(MakeSphere(Frame(), 10), true, {{builder.Ring(foot, 10, false)}});
  builder.Face(MakeCylinder(Frame(), 10), true, {{builder.Ring(foot, 10)}, {builder.Ring(head, 10, false)}});
  builder.Face(MakeSphere(Frame().MovedTo(head), 10), true, {{builder.Ring(head, 10)}});
  const int rod = builder.Commit();
  // The turn about the head brings the foot from the origin towards (-2, 0, 0): the tangent of the
  // angle is 2/30. The slide along the rod afterwards leaves the cylinder where it is, yet makes
  // the motion differ from a plain turn about the head.
  const Transform tipped = Transform::Rotation(head, {0, 1, 0}, std::atan2(2, 30));
  const Transform slid = Transform::Translation(0.1 * Unit(head - dragged));
  ASSERT_EQ(0, Change({{FaceAt(rod, {0, 0, -10}), Moved(-2, 0, 0)},
                       {FaceAt(rod, {10, 0, 15}), Transformed(tipped.Then(slid))}}));
  EXPECT_NE(0, FaceAt(rod, {0, 0, 40}));
  // Two half balls make one of 4/3 * pi * 1000, which is 100 * pi * 40/3, and the rod between them
  // has the length sqrt(904), about 30.07.
  EXPECT_NEAR(kPi * 100 * (Distance(dragged, head) + 40.0 / 3), Volume(rod), 1e-6);
}

// Each change gives a body worked out by hand, and its opposite the one before.
TEST_F(FaceChange, KeepsTheNeighboursOfFacesThatMove) {
  const double hole = kPi * 25, boss = kPi * 64;
  const auto plate = [] {
    return MakePlate({.holes = {{30, 30, 5}}, .roundBosses = {{70, 20, 8, 10}}, .pockets = {{70, 45, 20, 10, 5}}});
  };
  // The hole goes through 20, the boss stands 10 high, and the pocket takes out 20 * 10 * 5 =
  // 1000.
  const double volume = 120000 - 20 * hole + 10 * boss - 1000;
  const Vec3 top{5, 5, 20}, side{100, 30, 10}, wall{35, 30, 10}, bossWall{78, 20, 25}, pocketWall{80, 45, 18};
  // The volumes follow from what stays put. When the top rises by 5, the boss's top stays at 30
  // and the pocket's floor at 15, so growth happens only over 6000 - hole - boss - 200. The
  // oblique side turns about its foot and adds a wedge with a section of 20 * 20 * tan(0.2) / 2. A
  // wall moved along itself changes nothing.
  const struct {
    const char* what;
    std::vector<Vec3> faces;
    KYM_FACE_change_s there, back;
    double volume;
  } cases[] = {
      {"top with all that stands on it",
       {top},
       Moved(0, 0, 5),
       Moved(0, 0, -5),
       volume + 5 * (6000 - hole - boss - 200)},
      {"side", {side}, Moved(10, 0, 0), Moved(-10, 0, 0), volume + 12000},
      {"side, also along itself", {side}, Moved(10, 7, 3), Moved(-10, -7, -3), volume + 12000},
      {"top along itself", {top}, Moved(8, 0, 0), Moved(-8, 0, 0), volume},
      {"hole", {wall}, Moved(10, 0, 0), Moved(-10, 0, 0), volume},
      {"hole made wider", {wall}, Offset(-2), Offset(2), volume - 20 * kPi * (49 - 25)},
      {"boss made thinner", {bossWall}, Offset(-2), Offset(2), volume - 10 * kPi * (64 - 36)},
      {"boss", {bossWall}, Moved(3, 2, 9), Moved(-3, -2, -9), volume},
      {"pocket wall", {pocketWall}, Moved(10, 0, 0), Moved(-10, 0, 0), volume - 500},
      {"oblique side",
       {side},
       Transformed(Transform::Rotation({100, 0, 0}, {0, 1, 0}, 0.2)),
       Transformed(Transform::Rotation({100, 0, 0}, {0, 1, 0}, -0.2)),
       volume + 60 * 200 * std::tan(0.2)},
  };
  for (const auto& c : cases) {
    const int body = plate();
    ASSERT_NEAR(volume, Volume(body), 1e-6);
    const std::string before = Dump(body);
    const int faces = CountFaces(body);
    // Both lists are made from one lookup. Afterwards the points would miss faces that have moved,
    // while the tags still name them.
    std::vector<Wish> there, back;
    for (const Vec3& p : c.faces)
      there.push_back({FaceAt(body, p), c.there}), back.push_back({there.back().face, c.back});
    EXPECT_EQ(0, Change(there)) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-5) << c.what;
    EXPECT_EQ(faces, CountFaces(body)) << c.what;
    EXPECT_EQ(0, Change(back)) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

TEST_F(FaceChange, KeepsFacesApartThatAreNotToMerge) {
  // The block has a groove between x 40 and 60 with its floor at 15. Raised by 5 the floor is
  // level with the two parts of the top: merged that makes 6 faces, left apart three strips and
  // the five others, 8.
  for (const bool merges : {true, false}) {
    const int body = MakeGroovedBlock();
    KYM_FACE_change_o_s options;
    options.mergeFaces = merges;
    EXPECT_EQ(0, Change({{FaceAt(body, {50, 30, 15}), Moved(0, 0, 5)}}, nullptr, &options));
    EXPECT_NEAR(120000, Volume(body), 1e-6);
    EXPECT_EQ(merges ? 6 : 8, CountFaces(body));

    // One wall of the groove comes to the other: nothing is left between the two parts of the top.
    const int closed = MakeGroovedBlock();
    // The wall at x = 40 moves 20 and meets the one at 60. The floor is gone then, so two strips
    // of top are left and not three, 7 faces in all.
    EXPECT_EQ(0, Change({{FaceAt(closed, {40, 30, 17}), Moved(20, 0, 0)}}, nullptr, &options));
    EXPECT_EQ(merges ? 6 : 7, CountFaces(closed));
  }
}

// What a drag passes goes, and the rest closes up.
TEST_F(FaceChange, TakesOutWhatItPasses) {
  const auto plate = [] {
    return MakePlate({.holes = {{80, 45, 5}},
                      .roundBosses = {{30, 15, 5, 10}},
                      .pockets = {{85, 20, 10, 10, 5}},
                      .bosses = {{30, 40, 20, 20, 10}}});
  };
  const auto step = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 10}, {60, 10}, {60, 20}, {0, 20}}); };
  const auto slot = [] {
    return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {60, 20}, {60, 10}, {40, 10}, {40, 20}, {0, 20}});
  };
  const auto inLine = [] { return MakePlate({.pockets = {{70, 30, 20, 20, 5}}, .bosses = {{30, 30, 20, 20, 10}}}); };
  const auto row = [] {
    return MakePlate({.bosses = {{20, 30, 20, 20, 10}, {50, 30, 20, 20, 10}, {80, 30, 20, 20, 10}}});
  };
  // Plate with hole, round boss, pocket of 10 * 10 * 5 and square boss of 20 * 20 * 10. It has 19
  // faces: 6 of the block, 1 of the hole, 2 of the round boss, and 5 each for pocket and square
  // boss.
  const double hole = kPi * 25 * 20, round = kPi * 25 * 10, plain = 120000 - hole + round - 500 + 4000;
  // A face that passes the level of its surroundings turns its feature over. The boss lowered by
  // 15 becomes a pocket 5 deep, losing 4000 and then 2000 more, with 19 faces as before; lowered
  // by just 10 it is gone, and 14 are left. In the row, the side at x = 30 moved by 35 swallows
  // the boss from 40 to 60 and ends at 65, short of the last one at 70; moved by 45 it runs into
  // that too.
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 face;
    double x, y, z;
    double volume;
    int faces;
  } cases[] = {
      {"boss to the level of the plate", plate, {30, 40, 30}, 0, 0, -10, plain - 4000, 14 - 5 + 5},
      {"boss below the plate", plate, {30, 40, 30}, 0, 0, -15, plain - 6000, 19},
      {"round boss to the level of the plate", plate, {30, 15, 30}, 0, 0, -10, plain - round, 17},
      {"round boss below the plate", plate, {30, 15, 30}, 0, 0, -14, plain - 1.4 * round, 19},
      {"pocket filled", plate, {85, 20, 15}, 0, 0, 5, plain + 500, 14},
      {"pocket raised to a boss", plate, {85, 20, 15}, 0, 0, 8, plain + 800, 19},
      {"pocket raised in line with a boss", inLine, {70, 30, 15}, 0, 0, 10, 126000, 16},
      {"boss lowered in line with a pocket", inLine, {30, 30, 30}, 0, 0, -15, 116000, 16},
      {"side past hole and pocket", plate, {100, 30, 10}, -40, 0, 0, 72000 + round + 4000, 13},
      {"side past all", plate, {100, 30, 10}, -90, 0, 0, 12000, 6},
      {"step to the end", step, {60, 30, 15}, 40, 0, 0, 120000, 6},
      {"step beyond the end", step, {60, 30, 15}, 50, 0, 0, 132000, 6},
      {"step back to the start", step, {60, 30, 15}, -60, 0, 0, 60000, 6},
      {"step back beyond the start", step, {60, 30, 15}, -70, 0, 0, 60000, 6},
      {"tread above the top", step, {80, 30, 10}, 0, 0, 15, 150000, 6},
      {"tread to the level of the top", step, {80, 30, 10}, 0, 0, 10, 120000, 6},
      {"side into the slot", slot, {100, 30, 10}, -50, 0, 0, 60 * (40 * 20 + 10 * 10), 8},
      {"side past the slot", slot, {100, 30, 10}, -70, 0, 0, 36000, 6},
      {"top beside the slot below its floor", slot, {80, 30, 20}, 0, 0, -12, 60 * (40 * 20 + 60 * 8), 8},
      {"wall of the slot closes it", slot, {60, 30, 15}, -20, 0, 0, 120000, 6},
      {"floor of the slot to the top", slot, {50, 30, 10}, 0, 0, 10, 120000, 6},
      {"side past the next boss", row, {30, 30, 25}, 35, 0, 0, 120000 + 55 * 200 + 4000, 16},
      {"side past the next boss into the last", row, {30, 30, 25}, 45, 0, 0, 120000 + 80 * 200, 11},
  };
  for (const auto& c : cases) {
    const int body = c.make(), face = FaceAt(body, c.face);
    EXPECT_EQ(0, Change({{face, Moved(c.x, c.y, c.z)}})) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-5) << c.what;
    EXPECT_EQ(c.faces, CountFaces(body)) << c.what;
  }
}

// The countersink lies above the new top, whose surface may look either way.
TEST_F(FaceChange, TakesOutWhatEitherSideOfASurfacePasses) {
  for (const double way : {1, -1}) {
    const int body = MakeCountersunk();
    int surface = 0;
    // The same plane at z 17, once with its axis up and once down.
    const BX_PLANE_sf_s plane{{.location = {{0, 0, 17}}, .axis = {{0, 0, way}}, .refDirection = {{1, 0, 0}}}};
    ASSERT_EQ(0, BX_PLANE_create(&plane, &surface));
    KYM_FACE_change_s change;
    change.token = KYM::Change::Replace;
    // The sense tells whether the face looks the way of its surface. Here it makes up for the
    // axis, so the face looks up in both rounds and the material stays below it.
    change.replacement = {surface, way > 0};
    EXPECT_EQ(0, Change({{TopFace(body), change}})) << way;
    // At 17 the countersink is cut away completely, so a plain bore of radius 5 through a thinner
    // plate is left.
    EXPECT_NEAR((6000 - 25 * kPi) * 17, Volume(body), 1e-6) << way;
  }
}

TEST_F(FaceChange, KnowsEveryKindOfChange) {
  const auto block = [] { return MakeBlock(); };
  const auto plate = [] { return MakePlate({.holes = {{30, 30, 10}}, .roundBosses = {{70, 30, 10, 10}}}); };
  const double hole = 20 * kPi * 100, boss = 10 * kPi * 100;
  // What a cone has over a cylinder of its smaller end.
  const auto flared = [](double r, double height, double rise) {
    const double wide = r + rise;
    return kPi * height / 3 * (wide * wide + wide * r + r * r) - kPi * height * r * r;
  };
  // The lambdas in the table capture nothing and repeat the 0.1, so the two must be changed
  // together. A positive angle takes material away along the given direction: the side tapered
  // from the bottom loses 60 * 200 * tan, and from its upper edge, which lies at the far end, it
  // gains as much.
  const double lean = 0.1, tan = std::tan(lean);
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<Vec3> faces;
    // A function of the body, because a taper refers to a face or edge whose tag is known only
    // once this row's body has been built.
    std::function<KYM_FACE_change_s(int body)> change;
    double volume;
  } cases[] = {
      {"side tapered from the bottom",
       block,
       {{100, 30, 10}},
       [](int body) {
         return Tapered({0, 0, 1}, 0.1, FaceAt(body, {50, 30, 0}));
       },
       120000 - 60 * 200 * tan},
      {"side tapered from an edge",
       block,
       {{100, 30, 10}},
       [](int body) {
         return Tapered({0, 0, 1}, 0.1, EdgeAt(body, {100, 30, 20}));
       },
       120000 + 60 * 200 * tan},
      {"hole tapered",
       plate,
       {{40, 30, 10}},
       [](int body) {
         return Tapered({0, 0, 1}, 0.1, FaceAt(body, {5, 5, 0}));
       },
       120000 - hole + boss - flared(10, 20, 20 * tan)},
      {"boss tapered",
       plate,
       {{80, 30, 25}},
       [](int body) {
         return Tapered({0, 0, 1}, -0.1, FaceAt(body, {5, 5, 20}));
       },
       120000 - hole + boss + flared(10, 10, 10 * tan)},
      {"hole replaced by a wider one",
       plate,
       {{40, 30, 10}},
       [](int) {
         return Replaced(BX_CLASS_cyl, {30, 30, 0}, 15, false);
       },
       120000 - 20 * kPi * 225 + boss},
      {"top replaced by a sphere",
       block,
       {{50, 30, 20}},
       [](int) {
         return Replaced(BX_CLASS_sphere, {50, 30, -1000}, 1030, true);
       },
       0},
      {"hole and boss apart",
       plate,
       {{40, 30, 10}, {80, 30, 25}},
       [](int) {
         return Radiated({50, 30, 0}, 10);
       },
       120000 - hole + boss},
      {"top patched by a sheet", block, {{50, 30, 20}}, [](int) { return Patched(MakeSheetAt(24)); }, 144000},
      {"boss mirrored",
       plate,
       {{70, 30, 30}, {80, 30, 25}},
       [](int) {
         return Transformed(Transform::Reflection({75, 0, 0}, {1, 0, 0}));
       },
       120000 - hole + boss},
      {"all that it has",
       block,
       {{50, 30, 20}, {50, 30, 0}, {0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}},
       [](int) {
         return Transformed(Transform::Scaling(2, {3, 4, 5}));
       },
       8 * 120000},
      {"mirrored",
       block,
       {{50, 30, 20}, {50, 30, 0}, {0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}},
       [](int) {
         return Transformed(Transform::Reflection({0, 0, 50}, {0, 0, 1}));
       },
       120000},
  };
  for (const auto& c : cases) {
    const int body = c.make(), faces = CountFaces(body);
    std::vector<Wish> wishes;
    const KYM_FACE_change_s change = c.change(body);
    for (const Vec3& p : c.faces) wishes.push_back({FaceAt(body, p), change});
    EXPECT_EQ(0, Change(wishes)) << c.what;
    // A volume of 0 in the table means that it is not checked. The row with the sphere is then
    // judged by the return code and the face count.
    if (c.volume > 0) {
      EXPECT_NEAR(c.volume, Volume(body), 1e-5) << c.what;
    }
    EXPECT_EQ(faces, CountFaces(body)) << c.what;
  }
}

// A part of the top that was marked off rises as a boss, sinks as a pocket, or cannot leave the rest.
TEST_F(FaceChange, LeavesStepsWhereItIsAllowed) {
  const auto markedOff = [](double x0, double x1) {
    const int body = MakeBlock();
    const int top = TopFace(body);
    // Reads the top into a net, draws the four sides of the rectangle on it and writes it back.
    Net net = ReadNet(std::span(&top, 1));
    const std::vector<Vec3> corners{{x0, 20, 20}, {x1, 20, 20}, {x1, 40, 20}, {x0, 40, 20}};
    for (std::size_t i = 0; i < 4; ++i) {
      const Vec3 a = corners[i], b = corners[(i + 1) % 4];
      // An earlier side may have split the top, so each side is drawn on all faces that lie in the
      // same surface as the first. The count is taken before the loop, as imprinting can add faces
      // while it runs.
      for (std::size_t face = 0, count = net.faces.size(); face < count; ++face)
        if (net.faces[face].surface == net.faces[0].surface)
          ImprintCurve(net, static_cast<int>(face), MakeLine(a, Unit(b - a)), {0, Distance(a, b)});
    }
    EXPECT_TRUE(CommitNet(net));
    return body;
  };
  // The marked part is 30 x 20 in each row, so moving it by 5 changes the volume by 3000. Inside
  // the top it needs four new walls, 7 + 4 = 11 faces; at the side x = 100 three are enough, since
  // the side itself reaches up. Where no step is allowed the body keeps its 7 faces.
  const struct {
    const char* what;
    double x0, x1, by;
    int step, code;
    double volume;
    int faces;
  } cases[] = {
      {"boss", 30, 60, 5, KYM::TransformStep::OnSmoothEdges, 0, 120000 + 3000, 11},
      {"pocket", 30, 60, -5, KYM::TransformStep::OnAllEdges, 0, 120000 - 3000, 11},
      {"boss at the side", 70, 100, 5, KYM::TransformStep::OnSmoothEdges, 0, 120000 + 3000, 10},
      {"none allowed", 30, 60, 5, KYM::TransformStep::None, KYM::Error::CannotRebuild, 120000, 7},
  };
  for (const auto& c : cases) {
    const int body = markedOff(c.x0, c.x1), face = FaceAt(body, {(c.x0 + c.x1) / 2, 30, 20});
    KYM_FACE_change_transform_o_s options;
    options.step = c.step;
    KYM_FACE_change_s change = Moved(0, 0, c.by);
    change.options = &options;
    EXPECT_EQ(c.code, Change({{face, change}})) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-6) << c.what;
    EXPECT_EQ(c.faces, CountFaces(body)) << c.what;
  }
}

// Two of them meet over a corner that is a ball.
TEST_F(FaceChange, LeavesStepsWhereFilletsMeet) {
  for (const double by : {5.0, -5.0}) {
    const int body = MakeRoundBlock(4);
    const double before = Volume(body);
    KYM_FACE_change_transform_o_s options;
    options.step = KYM::TransformStep::OnSmoothEdges;
    KYM_FACE_change_s change = Moved(0, 0, by);
    change.options = &options;
    EXPECT_EQ(0, Change({{TopFace(body), change}}));
    // With fillets of 4 on both sides the flat part of the top is 92 x 52. Only that rises or
    // sinks, and the fillets stay.
    EXPECT_NEAR(92 * 52 * by, Volume(body) - before, 1e-6);
    // Six flat faces, twelve fillets and eight balls make 26, and four walls of the step come on
    // top.
    EXPECT_EQ(30, CountFaces(body));
  }
}

// The fillet slides down a slanted side, as a blend or by a motion of its own.
TEST_F(FaceChange, LeavesNoStepAtAFilletThatFollows) {
  const auto raise = [](int step, bool isBlend) {
    const int body = MakeProfile({{0, 0}, {60, 0}, {60, 10}, {50, 20}, {0, 20}});
    EXPECT_TRUE(RoundEdges(body, {{50, 30, 20}}, 5));
    // The two sides turn by 45 degrees at the edge, so half of it is pi / 8. From the sharp corner
    // to the arc is 5 / cos(pi / 8) - 5 = 0.41, measured towards the arc's centre; this gives a
    // point on the fillet to find it by.
    const double half = kPi / 8, in = 5 / std::cos(half) - 5;  // from the corner, half way between both sides
    const int fillet = FaceAt(body, {50 - in * std::sin(half), 30, 20 - in * std::cos(half)});
    KYM_FACE_change_transform_o_s options;
    options.step = step;
    KYM_FACE_change_s change = Moved(0, 0, 1);
    change.options = &options;
    // The slanted side keeps to x + z = 70. When the top rises from 20 to 21 their edge goes from
    // x 50 to 49, so (-1, 0, 1) is just the motion that the fillet makes when it follows as a
    // blend.
    EXPECT_EQ(0, Change({{FaceAt(body, {5, 30, 20}), change}, {fillet, isBlend ? Blended() : Moved(-1, 0, 1)}}));
    return Dump(body);
  };
  // If a step were put in where it is allowed, the two texts would differ. None needed means the
  // same body with either setting.
  for (const bool isBlend : {true, false})
    EXPECT_EQ(raise(KYM::TransformStep::None, isBlend), raise(KYM::TransformStep::OnAllEdges, isBlend)) << isBlend;
}

// A fillet round a hole that nobody named is cut by the face that moves into it.
TEST_F(FaceChange, CutsARoundMouthThatStays) {
  const double radius = 1.5, by = 0.3;
  const int body = MakePlate({.holes = {{50, 30, 5}}});
  ASSERT_TRUE(RoundEdges(body, {{55, 30, 0}}, radius));
  const double before = Volume(body);
  EXPECT_EQ(0, Change({{FaceAt(body, {5, 5, 0}), Offset(-by)}}));
  // Adds up the opening in 1000 thin slices, each measured at its middle. The opening has radius
  // 6.5 at the old bottom and narrows along the quarter circle towards 5 at height 1.5; the new
  // bottom cuts it at 0.3.
  double hole = 0;  // what was open there
  for (int i = 0; i < 1000; ++i) {
    const double z = by * (i + 0.5) / 1000, aside = 5 + radius - std::sqrt(2 * radius * z - z * z);
    hole += kPi * aside * aside * by / 1000;
  }
  // What the plate loses is a layer of 6000 * 0.3 less the part of it that was open already. The
  // wide tolerance allows for the sum over slices.
  EXPECT_NEAR(6000 * by - hole, before - Volume(body), 1e-2);
}

// What comes level with its neighbour becomes one face with it, or stays apart if the caller wants that.
TEST_F(FaceChange, MergesFacesOnlyIfItMay) {
  // Merged and apart are face counts. The shaft has radii 20, 15 and 10: growing the middle one by
  // 5 makes it as wide as the foot, and the ring between them vanishes. Left are two ends, one
  // ring and two walls, or three walls if the equal ones stay apart.
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 face;
    double by;
    int merged, apart;
  } cases[] = {
      {"high top of a step",
       [] {
         return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {40, 20}, {40, 40}, {0, 40}});
       },
       {20, 30, 40},
       -20,
       6,
       7},
      {"boss",
       [] {
         return MakePlate({.bosses = {{50, 30, 20, 20, 10}}});
       },
       {50, 30, 30},
       -10,
       6,
       7},
      {"round boss",
       [] {
         return MakePlate({.roundBosses = {{50, 30, 10, 10}}});
       },
       {50, 30, 30},
       -10,
       6,
       7},
      {"groove", MakeGroovedBlock, {50, 30, 15}, 5, 6, 8},
      {"step of a shaft",
       [] {
         return MakeShaft({20, 15, 10});
       },
       {15, 0, 60},
       5,
       5,
       6},
  };
  for (const auto& c : cases)
    for (const bool merges : {true, false}) {
      const int body = c.make(), face = FaceAt(body, c.face);
      KYM_FACE_change_o_s options;
      options.mergeFaces = merges;
      EXPECT_EQ(0, Change({{face, Offset(c.by)}}, nullptr, &options)) << c.what;
      EXPECT_EQ(merges ? c.merged : c.apart, CountFaces(body)) << c.what;
      int cls = 0;
      // Without merging, the moved face itself has to survive under its old tag. With merging
      // nothing is asked, as another face may have taken it in.
      EXPECT_TRUE(merges || BX_ENTITY_ask_class(face, &cls) == 0) << c.what;
    }
}

// A flange ends beside a ledge, which ends at a side that runs away from it.
TEST_F(FaceChange, ReachesOutOverTheEndOfALedge) {
  // The section of the flange with its bend: a quarter ring between radii 3 and 5 has the area 4 *
  // pi, and the upright part runs from z 5 to 40 with a thickness of 2. The point 4 * sqrt(0.5)
  // from the bend's axis lies in the middle of that ring.
  const double section = 4 * kPi + 35 * 2, middle = 4 * std::sqrt(0.5);
  for (const auto& [step, code] :
       {std::pair(KYM::TransformStep::OnSmoothEdges, 0), {KYM::TransformStep::None, KYM::Error::Clash}}) {
    const int body = MakeFoldedSheet(100, 60, {{1, 5, 45, 5, 45}});
    const int side = FaceAt(body, {50, 60, 1});
    // Turns the plate's side about its end at x = 100, so that the ledge beside the flange ends at
    // a side that is not parallel to the motion.
    ASSERT_EQ(0, Change({{side, Transformed(Transform::Rotation({100, 60, 0}, {0, 0, 1}, 0.2))}}));
    const double before = Volume(body);
    KYM_FACE_change_transform_o_s options;
    options.step = step;
    KYM_FACE_change_s change = Moved(0, 20, 0);
    change.options = &options;
    const int end = FaceAt(body, {104, 45, 30}), endOfBend = FaceAt(body, {100 + middle, 45, 5 - middle});
    EXPECT_EQ(code, Change({{end, change}, {endOfBend, change}}));
    // The flange's end goes from y 45 to 65, beyond the side at 60, and adds 20 times the section.
    // If it is refused the volume must not have changed at all.
    EXPECT_NEAR(before + (code ? 0 : 20 * section), Volume(body), 1e-6);
  }
}

// Nothing of its sides is left where they come level with those of the plate: they step out over nothing.
TEST_F(FaceChange, ClosesACutCornerThatGoesOutOverBothSides) {
  for (const int step : {KYM::TransformStep::None, KYM::TransformStep::OnSmoothEdges}) {
    const int body = MakeBlock(), tool = MakeBlock(12, 10, 20);
    KYM_BODY_paste_o_s cut;
    cut.type = KYM::PasteType::Subtract;
    ASSERT_EQ(0, KYM_BODY_paste(body, tool, 0, &cut, nullptr));
    KYM_FACE_change_transform_o_s options;
    options.step = step;
    KYM_FACE_change_s out = Moved(-15, -15, 0);
    // The walls of the notch at x 12 and y 10 go to -3 and -5, past both sides of the block, so
    // what remains is the full block of 120000.
    out.options = &options;
    EXPECT_EQ(0, Change({{FaceAt(body, {12, 5, 10}), out}, {FaceAt(body, {6, 10, 10}), out}})) << step;
    EXPECT_NEAR(120000, Volume(body), 1e-6) << step;
  }
}

TEST_F(FaceChange, TakesFilletsAlong) {
  // A fillet of radius r leaves out r * r * (1 - pi / 4) along its 60. Another radius scales this
  // by the squares, hence 64 / 25 for a radius of 8 in place of 5.
  const double round = 25 * (1 - kPi / 4) * 60;  // what the fillet takes off
  const Vec3 top{5, 5, 20}, side{100, 30, 5}, fillet{95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)};
  const struct {
    const char* what;
    Vec3 face;
    // A radius of 0 in this table leaves the fillet its own size, as the expected volumes with the
    // plain value of round show. The way back names 5 only where the radius had been changed.
    KYM_FACE_change_s there, back;
    double radiusThere, volume;
  } cases[] = {
      {"top", top, Moved(0, 0, 5), Moved(0, 0, -5), 0, 150000 - round},
      {"side", side, Moved(-30, 0, 0), Moved(30, 0, 0), 0, 84000 - round},
      {"another radius", top, Moved(0, 0, 0), Moved(0, 0, 0), 8, 120000 - round * 64 / 25},
      {"both", top, Moved(0, 0, 5), Moved(0, 0, -5), 8, 150000 - round * 64 / 25},
  };
  for (const auto& c : cases) {
    const int body = MakeFilletBlock(5);
    const std::string before = Dump(body);
    const int face = FaceAt(body, c.face), blend = FaceAt(body, fillet);
    Fates fates;
    ASSERT_EQ(0, Change({{face, c.there}, {blend, Blended(c.radiusThere)}}, &fates)) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-6) << c.what;
    EXPECT_EQ(1u, fates.size()) << c.what;  // all are modified
    ASSERT_EQ(0, Change({{face, c.back}, {blend, Blended(c.radiusThere ? 5 : 0)}})) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

// The side has cut into the fillet, which rests on the top alone.
TEST_F(FaceChange, TakesAFilletAlongThatHasLostItsSide) {
  const int body = MakeFilletBlock(5);
  ASSERT_EQ(0, Change({{FaceAt(body, {100, 30, 5}), Moved(-2, 0, 0)}}));
  const std::string before = Dump(body);
  const double volume = Volume(body);
  // The usual middle of the fillet would be at x 98.54, which the side at 98 has cut away. An
  // angle of 0.3 from the top gives x 96.48, still on what is left.
  const int top = TopFace(body), front = FaceAt(body, {5, 0, 5}),
            fillet = FaceAt(body, {95 + 5 * std::sin(0.3), 30, 15 + 5 * std::cos(0.3)});
  // Raising the top adds a slab of 98 * 60 * 5, as the fillet rises with its shape unchanged.
  // Moving the front by 6 makes the body 66 long and not 60, a tenth more.
  const struct {
    const char* what;
    int face;
    Vec3 way;
    double volume;
  } cases[] = {{"top", top, {0, 0, 5}, volume + 98 * 60 * 5}, {"beside it", front, {0, -6, 0}, volume * 1.1}};
  for (const auto& c : cases) {
    ASSERT_EQ(0, Change({{c.face, Moved(c.way.x, c.way.y, c.way.z)}, {fillet, Blended()}})) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-6) << c.what;
    ASSERT_EQ(0, Change({{c.face, Moved(-c.way.x, -c.way.y, -c.way.z)}, {fillet, Blended()}})) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

// The others stay as they were, and run round the one that grows.
TEST_F(FaceChange, ResizesOneOfManyFillets) {
  const double half = std::sqrt(0.5);
  const int body = MakeRoundBlock(3), expected = MakeBlock();
  const double near = 3 * (1 - half), far = 5 * (1 - half);
  ASSERT_EQ(0, Change({{FaceAt(body, {50, near, 20 - near}), Blended(5)}}));
  // The body to compare with gets its wide fillet first. The narrow ones are then run round it,
  // over the arcs it left in both ends, at (0, 1.46, 18.54) and its counterpart at x = 100. The
  // upright edges at the front are picked at z 8, well below where the wide fillet ends.
  ASSERT_TRUE(RoundEdges(expected, {{50, 0, 20}}, 5));
  ASSERT_TRUE(RoundEdges(expected,
                         {{50, 0, 0},
                          {50, 60, 0},
                          {50, 60, 20},
                          {0, 30, 0},
                          {0, 30, 20},
                          {100, 30, 0},
                          {100, 30, 20},
                          {0, 0, 8},
                          {0, 60, 10},
                          {100, 0, 8},
                          {100, 60, 10},
                          {0, far, 20 - far},
                          {100, far, 20 - far}},
                         3));
  EXPECT_NEAR(Volume(expected), Volume(body), 1e-6);

  // A foot runs round corners that are more or less round than itself, or as much.
  const auto boss = [&](double corner) {
    const int plate = MakePlate({.bosses = {{50, 30, 20, 20, 15}}});
    std::vector<Vec3> corners, feet;
    // Half the boss's width less the way from its sharp corner to the middle of the rounding, so
    // 8.54 for a corner of 5.
    const double in = 10 - corner * (1 - half);
    for (const int x : {-1, 1}) {
      for (const int y : {-1, 1}) corners.push_back({50.0 + 10 * x, 30.0 + 10 * y, 27});
      for (const int y : {-1, 1}) feet.push_back({50 + in * x, 30 + in * y, 20});
      feet.insert(feet.end(), {{50.0 + 10 * x, 30, 20}, {50, 30.0 + 10 * x, 20}});
    }
    // The feet include points on the arcs at the corners, which are there only after the corners
    // have been rounded.
    EXPECT_TRUE(RoundEdges(plate, corners, corner) && RoundEdges(plate, feet, 2));
    return plate;
  };
  // The foot has radius 2 and the corners start at 3. They become narrower than the foot, equal to
  // it and wider, and each result must match a boss that was built with that corner from the
  // start.
  for (const double corner : {1.0, 2.0, 5.0}) {
    const int plate = boss(3);
    std::vector<Wish> wishes;
    for (const int x : {-1, 1})
      for (const int y : {-1, 1}) {
        // The faces to change are the corners as they are now, with radius 3, and not as they will
        // be.
        const double out = 10 - near;
        wishes.push_back({FaceAt(plate, {50 + out * x, 30 + out * y, 27}), Blended(corner)});
      }
    EXPECT_EQ(0, Change(wishes)) << corner;
    EXPECT_NEAR(Volume(boss(corner)), Volume(plate), 1e-6) << corner;
  }
}

// Nothing depends on how far from the beginning of its lines a change is made.
TEST_F(FaceChange, ReachesTheFarEndsOfLongBodies) {
  const double half = std::sqrt(0.5), in = 10 - 3 * (1 - half);
  const auto rounded = [](double length) {
    const int bar = MakeBlock(length);
    EXPECT_TRUE(RoundEdges(bar, {{length, 30, 20}, {length, 0, 10}, {length / 2, 0, 20}}, 4));
    return bar;
  };
  const auto resize = [&](double length) {
    const int bar = rounded(length);
    const double before = Volume(bar);
    EXPECT_EQ(0, Change({{FaceAt(bar, {length - 4 * (1 - half), 30, 20 - 4 * (1 - half)}), Blended(5)}})) << length;
    return Volume(bar) - before;
  };
  // The fillet that grows lies across the far end. What it takes off depends on the neighbours
  // there and not on the bar's length, so both bars must lose the same.
  EXPECT_NEAR(resize(100), resize(3000), 1e-4);

  const double x = 900;
  const int plate = MakePlate({.x = 1000, .bosses = {{x, 30, 20, 20, 15}}});
  std::vector<Vec3> corners, feet{{x - 10, 30, 20}, {x + 10, 30, 20}, {x, 20, 20}, {x, 40, 20}};
  // Finds the rounded corners and the arcs of the foot as in the test before, here about x = 900.
  // The side then moves from 910 to 950, still within the plate of 1000.
  for (const int a : {-1, 1})
    for (const int b : {-1, 1})
      corners.push_back({x + 10 * a, 30.0 + 10 * b, 27}), feet.push_back({x + in * a, 30 + in * b, 20});
  ASSERT_TRUE(RoundEdges(plate, corners, 3) && RoundEdges(plate, feet, 2));
  EXPECT_EQ(0, Change(WithBlends(plate, {FaceAt(plate, {x + 10, 30, 30}), Moved(40, 0, 0)})));
}

// However the side was turned in its plane besides, each fillet stays in its corner.
TEST_F(FaceChange, TurnsASideWithItsFilletsAndBack) {
  const double near = 4 * (1 - std::sqrt(0.5));
  for (const double angle : {0.05, -0.05}) {
    const int body = MakeRoundBlock(4);
    // One fillet is made wider than the others, so the side meets unequal neighbours.
    ASSERT_EQ(0, Change({{FaceAt(body, {50, near, 20 - near}), Blended(4.5)}}));
    const std::string before = Dump(body);
    const int side = FaceAt(body, {100, 30, 10});
    for (const double by : {angle, -angle}) {
      // The axis goes through a point of the side. Its part along x turns the side within its own
      // plane, its part along y tips it. The second round uses the opposite angle and must bring
      // back the old body.
      const auto turn = Transform::Rotation({100, 30, 10}, Unit({2, 1, 0}), by);
      EXPECT_EQ(0, Change(WithBlends(body, {side, Transformed(turn)}))) << by;
    }
    EXPECT_EQ(before, Dump(body)) << angle;
  }
}

// A belt round two pulleys, 60 apart, is turned about one of them; or the other one moves and the sides tip.
TEST_F(FaceChange, TurnsFacesThatRunSmoothlyIntoEachOther) {
  // The section has two half circles of radius 10 and a rectangle of 60 x 20, and the belt is 20
  // wide along y.
  const auto belt = [] { return MakeRoundedProfile({{0, -10}, {60, -10, 1, 60, 0}, {60, 10}, {0, 10, 1, 0, 0}}, 20); };
  const Vec3 sides[] = {{30, 10, 10}, {30, 10, -10}}, far{70, 10, 0}, near{-10, 10, 0}, along{0, 1, 0};
  for (const double angle : {1e-4, 1e-3, 0.1, 2.0}) {
    const int body = belt();
    const KYM_FACE_change_s turned = Transformed(Transform::Rotation({}, along, angle));
    std::vector<Wish> wishes;
    // All four faces that run smoothly into each other get the same turn in a single call. The
    // area is kept, so the volume is the same for every angle, from 0.0001 up to 2.
    for (const Vec3& p : {sides[0], sides[1], far, near}) wishes.push_back({FaceAt(body, p), turned});
    EXPECT_EQ(0, Change(wishes)) << angle;
    EXPECT_NEAR(20 * (100 * kPi + 20 * 60), Volume(body), 1e-6) << angle;
  }
  for (const double way : {0.01, 10.0, 20.0}) {
    const int body = belt();
    // The second pulley rises by way, so the sides tip by the angle whose tangent is way / 60. The
    // angle is negative because a positive turn about y lowers what lies at positive x. The sides
    // grow to hypot(60, way), and the first pulley is left unnamed.
    const KYM_FACE_change_s tipped = Transformed(Transform::Rotation({}, along, -std::atan2(way, 60)));
    EXPECT_EQ(0, Change({{FaceAt(body, sides[0]), tipped},
                         {FaceAt(body, sides[1]), tipped},
                         {FaceAt(body, far), Moved(0, 0, way)}}))
        << way;
    EXPECT_NEAR(20 * (100 * kPi + 20 * std::hypot(60, way)), Volume(body), 1e-6) << way;
  }
}

// Where the ends of a bent sheet are parted at its bend, the parting lines go along with that.
TEST_F(FaceChange, MovesPartingLinesWithinAPlane) {
  const double half = std::sqrt(0.5);
  const auto bent = [] {
    const int body = MakeRoundedProfile(
        {{0, 0}, {100, 0, 1, 100, 5}, {105, 5}, {105, 60}, {103, 60}, {103, 5, -1, 100, 5}, {100, 2}, {0, 2}}, 40);
    for (const double y : {0.0, 40.0})
      for (const auto& [from, to] : {std::pair{Vec3{100, y, 0}, Vec3{100, y, 2}}, {{103, y, 5}, {105, y, 5}}}) {
        // Looked up anew for each line: the first imprint divides the end face, and the second
        // line lies in one of the parts. Two lines in each of two ends leave three parts per end.
        const int end = FaceAt(body, (from + to) / 2);
        Net net = ReadNet(std::span(&end, 1));
        ImprintCurve(net, 0, MakeLine(from, Unit(to - from)), {0, 2});
        EXPECT_TRUE(CommitNet(net));
      }
    return body;
  };
  // The sheet is 2 thick and 40 wide, so a plate that moves by d makes the other one longer or
  // shorter by 80 * d. Upright by -20 gives -1600; the level plate raised by 3 shortens the
  // upright one by 240.
  const struct {
    const char* what;
    std::vector<Vec3> plate;
    Vec3 way;
    double growth;
  } cases[] = {
      {"upright by a little", {{103, 20, 30}, {105, 20, 30}}, {-1e-4, 0, 0}, -0.008},
      {"upright", {{103, 20, 30}, {105, 20, 30}}, {-20, 0, 0}, -1600},
      {"upright outwards", {{103, 20, 30}, {105, 20, 30}}, {5, 0, 0}, 400},
      {"level", {{50, 20, 0}, {50, 20, 2}}, {0, 0, 3}, -240},
  };
  for (const auto& c : cases) {
    const int body = bent();
    const double before = Volume(body);
    std::vector<Wish> wishes{{FaceAt(body, {100 + 3 * half, 20, 5 - 3 * half}), Blended()},
                             {FaceAt(body, {100 + 5 * half, 20, 5 - 5 * half}), Blended()}};
    for (const Vec3& p : c.plate) wishes.push_back({FaceAt(body, p), Moved(c.way.x, c.way.y, c.way.z)});
    EXPECT_EQ(0, Change(wishes)) << c.what;
    EXPECT_NEAR(c.growth, Volume(body) - before, 1e-6) << c.what;
    // Six parts of the two ends and eight faces along the sheet. A parting line that was lost or
    // doubled would show here.
    EXPECT_EQ(14, CountFaces(body)) << c.what;
  }
}

// The base grows a tongue under a flange that is narrower than itself.
TEST_F(FaceChange, MovesAShortFlangeOut) {
  const double half = std::sqrt(0.5);
  for (const double way : {1e-3, 3.0, 10.0, 200.0}) {
    const int body = MakeCornerSheet();
    const double before = Volume(body);
    std::vector<Wish> wishes;
    // The bend's axis lies at x 100 and z 5. Radius 3 belongs to the inside of the sheet and 5 to
    // the outside, so the loop names the bend and the plate on both skins. Moving one skin alone
    // would change the thickness.
    for (const double radius : {3.0, 5.0}) {
      wishes.push_back({FaceAt(body, {100 + radius * half, 30, 5 - radius * half}), Blended()});
      wishes.push_back({FaceAt(body, {100 + radius, 30, 30}), Moved(way, 0, 0)});
    }
    EXPECT_EQ(0, Change(wishes)) << way;
    // The flange is 45 wide and the sheet 2 thick, so the tongue that joins it to the base has the
    // volume way * 45 * 2.
    EXPECT_NEAR(way * 45 * 2, Volume(body) - before, 1e-6) << way;
  }
}

// The bend begins farther out where the base is higher, and the base grows a tongue up to there.
TEST_F(FaceChange, MovesTheBaseOfAFlangeThatLeansOut) {
  const double lean = 0.5, half = std::sqrt(0.5);
  const int body = MakeFoldedSheet(100, 60, {{1, 10, 50, 10, 50}});
  // Turns the flange outwards about the axis of its bend. The bend thereby keeps its radii of 3
  // and 5 and is named as a blend.
  const auto turned = Transformed(Transform::Rotation({100, 0, 5}, {0, 1, 0}, lean));
  std::vector<Wish> wishes = {{FaceAt(body, {104, 30, 40}), turned}};
  for (const double radius : {3.0, 5.0}) {
    wishes.push_back({FaceAt(body, {100 + radius, 30, 30}), turned});
    wishes.push_back({FaceAt(body, {100 + radius * half, 30, 5 - radius * half}), Blended()});
  }
  ASSERT_EQ(0, Change(wishes));
  const double before = Volume(body);
  // The lower skin goes through WithBlends so that the bends follow, and the upper one is added by
  // hand with the same motion to keep the thickness.
  wishes = WithBlends(body, {FaceAt(body, {50, 30, 0}), Moved(0, 0, 1)});
  wishes.push_back({FaceAt(body, {50, 30, 2}), Moved(0, 0, 1)});
  EXPECT_EQ(0, Change(wishes));
  // For 1 of height the bend starts tan(0.5) = 0.546 farther out, which the base gains, and the
  // flange loses 1 / cos(0.5) = 1.139 of its length. Both are 40 wide and 2 thick, about -47.5
  // together.
  EXPECT_NEAR(40 * 2 * (std::tan(lean) - 1 / std::cos(lean)), Volume(body) - before, 1e-6);
}

// Its corners open in other ways than those of the flange across.
TEST_F(FaceChange, MovesOneFlangeOfATrayOut) {
  const double half = std::sqrt(0.5);
  // The values lie on both sides of the bend's outer radius of 5, up to just past it. The growth
  // is the base's, 100 wide and 2 thick.
  for (const double way : {0.5, 2.0, 5.0, 5.1}) {
    const int tray =
        MakeFoldedSheet(100, 60, {{0, 0, 100, 0, 100}, {1, 0, 60, 0, 60}, {2, 0, 100, 0, 100}, {3, 0, 60, 0, 60}});
    const double before = Volume(tray);
    std::vector<Wish> wishes;
    for (const double radius : {3.0, 5.0}) {
      wishes.push_back({FaceAt(tray, {50, -radius, 30}), Moved(0, -way, 0)});
      wishes.push_back({FaceAt(tray, {50, -radius * half, 5 - radius * half}), Blended()});
    }
    EXPECT_EQ(0, Change(wishes)) << way;
    EXPECT_NEAR(200 * way, Volume(tray) - before, 1e-6) << way;
  }
}

// The inside of a flange comes to stand over the bend next to it, and leaves that alone.
TEST_F(FaceChange, DoesNotFillTheNextBend) {
  const int sheet = MakeFoldedSheet(100, 60, {{0, 0, 100, 0, 100}, {1, 0, 60, 0, 60}});
  const double half = std::sqrt(0.5), before = Volume(sheet);
  EXPECT_EQ(0, Change({{FaceAt(sheet, {103, 30, 30}), Moved(-1.5, 0, 0)},
                       {FaceAt(sheet, {100 + 3 * half, 30, 5 - 3 * half}), Blended()}}));
  // The inner skin of flange and bend moves by 1.5 along x, over the height from 2 to 40 and the
  // full width of 60. More than that would mean that the corner towards the other flange had been
  // filled.
  EXPECT_NEAR(1.5 * 60 * 38, Volume(sheet) - before, 1e-6);
}

// It would leave its bend to the other flange, hanging on nothing. In a second step that is no better.
TEST_F(FaceChange, PushesNoSideOfAPlateThroughTheOther) {
  const auto roundRim = [](int sheet) {
    const double near = 3 * std::sqrt(0.5);
    std::vector<Vec3> rim = {{0, 30, 2}, {103, 30, 40}};
    for (const double y : {0, 60}) rim.insert(rim.end(), {{50, y, 2}, {100 + near, y, 5 - near}, {103, y, 20}});
    return RoundEdges(sheet, rim, 0.3);
  };
  // Height 2 is the upper side of the base, pushed down, and height 0 the lower one, pushed up.
  // Both are tried with sharp rims and with rims rounded by 0.3.
  for (const auto& [height, way, isRound] : {std::tuple(2.0, -1.0, false), std::tuple(0.0, 1.0, false),
                                             std::tuple(2.0, -1.0, true), std::tuple(0.0, 1.0, true)}) {
    const int sheet = MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}}), side = FaceAt(sheet, {50, 30, height});
    ASSERT_TRUE(!isRound || roundRim(sheet));
    const auto push = [&](double by) { return Change(WithBlends(sheet, {side, Moved(0, 0, by * way)})); };
    std::string before = Dump(sheet);
    // The base is 2 thick: a push of 3 would take one side through the other and is refused. A
    // push of 1.5 leaves 0.5, so the same push again must be refused as well, now with the body as
    // the first push left it.
    EXPECT_NE(0, push(3)) << height;
    EXPECT_EQ(before, Dump(sheet)) << height;
    EXPECT_EQ(0, push(1.5)) << height;
    before = Dump(sheet);
    EXPECT_NE(0, push(1.5)) << height;
    EXPECT_EQ(before, Dump(sheet)) << height;
  }
  // Nor with flanges all round.
  const int pan =
      MakeFoldedSheet(100, 60, {{0, 0, 100, 0, 100}, {1, 0, 60, 0, 60}, {2, 0, 100, 0, 100}, {3, 0, 60, 0, 60}});
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  // Allowing repairs of distant clashes gives no way round this either.
  EXPECT_NE(0, Change(WithBlends(pan, {FaceAt(pan, {50, 30, 0}), Moved(0, 0, 3)}), nullptr, &options));
}

// Its end comes just to where the lip is cut aslant. What may cut faces finds no less.
TEST_F(FaceChange, ThickensAFlangeUpToTheCornerOfItsLip) {
  for (const int distantClashes : {KYM::DistantClashes::Refuse, KYM::DistantClashes::Repair}) {
    KYM_FACE_change_o_s options;
    options.distantClashes = distantClashes;
    // Builds a fresh corner for each list of steps and returns its text. Two steps of 2 must give
    // what one of 4 gives, and 3 with its opposite must give the corner without any step.
    const auto thicken = [&](std::initializer_list<double> steps) {
      const int sheet = MakeLippedCorner(), side = FaceAt(sheet, {103, 50, 20});
      for (const double step : steps)
        EXPECT_EQ(0, Change(WithBlends(sheet, {side, Moved(-step, 0, 0)}), nullptr, &options)) << step;
      return Dump(sheet);
    };
    EXPECT_EQ(thicken({2, 2}), thicken({4}));
    EXPECT_EQ(thicken({}), thicken({3, -3}));
  }
}

// Below the end of its bend it would go on through the base.
TEST_F(FaceChange, SinksTheEndOfABendNoDeeperThanTheBase) {
  const int sheet = MakeCornerSheet();
  const std::string before = Dump(sheet);
  EXPECT_NE(0, Change({{FaceAt(sheet, {104, 7, 5}), Offset(-4)}}));
  EXPECT_EQ(before, Dump(sheet));
}

// Both bends begin in one corner of the base. There the one that goes inwards would cut the other.
TEST_F(FaceChange, LeavesTheBendBesideAFlangeWhole) {
  const double half = std::sqrt(0.5);
  for (const double way : {0.5, 3.0, 5.0}) {
    const int sheet = MakeFoldedSheet(100, 60, {{0, 0, 100, 0, 100}, {1, 0, 60, 0, 60}});
    const std::string before = Dump(sheet);
    std::vector<Wish> wishes;
    for (const double radius : {3.0, 5.0}) {
      wishes.push_back({FaceAt(sheet, {50, -radius, 30}), Moved(0, way, 0)});
      wishes.push_back({FaceAt(sheet, {50, -radius * half, 5 - radius * half}), Blended()});
    }
    // A motion along +y goes towards the base here. Even the shortest one is refused, and the
    // sheet stays as it was.
    EXPECT_NE(0, Change(wishes)) << way;
    EXPECT_EQ(before, Dump(sheet)) << way;
  }
}

// Each of their corners opens in its own way. In the flared box some are those of another bend, too.
TEST_F(FaceChange, MovesSeveralFlangesOut) {
  const double half = std::sqrt(0.5);
  // Measures the body first, so the growth is that of this one change and nothing done earlier.
  const auto expectGrowth = [](int body, const std::vector<Wish>& wishes, double growth) {
    const double before = Volume(body);
    EXPECT_EQ(0, Change(wishes));
    EXPECT_NEAR(growth, Volume(body) - before, 1e-6);
  };
  for (const auto& [from, to] : {std::pair{0.0, 100.0}, {10.0, 90.0}}) {
    SCOPED_TRACE(from);
    std::vector<FoldedFlange> flanges;
    for (int side = 0; side < 4; ++side) flanges.push_back({side, from, to, from, to});
    const int tray = MakeFoldedSheet(100, 100, flanges);
    std::vector<Wish> wishes;
    for (const Vec3& out : {Vec3{0, -1, 0}, {1, 0, 0}, {0, 1, 0}, {-1, 0, 0}})
      for (const double radius : {3.0, 5.0}) {
        // From the middle of the square base, 50 along out leads to the middle of a side. From
        // there the points on flange and bend are found alike for all four directions, which works
        // because the base is as long as it is wide.
        const Vec3 side = Vec3{50, 50, 0} + 50 * out, way = 2 * out;
        const Vec3 onBend = side + radius * half * out + Vec3{0, 0, 5 - radius * half};
        for (const Vec3& place : {side + radius * out + Vec3{0, 0, 30}, onBend})
          wishes.push_back({FaceAt(tray, place), Moved(way.x, way.y, way.z)});
      }
    // Four flanges go out by 2 each, with a thickness of 2: 1600 for those of full width and 1280
    // for those from 10 to 90.
    expectGrowth(tray, wishes, 4 * 2 * (to - from) * 2);
  }
  const int box = MakeFlaredBox();
  std::vector<Wish> wishes;
  for (const double radius : {3.0, 5.0})
    for (const Vec3& place : {Vec3{50, -radius, -20}, {50, -radius * half, -3 + radius * half}})
      for (const Vec3& image : {place, Vec3{105 - place.z, place.y, 105 - place.x}})
        wishes.push_back({FaceAt(box, image), Moved(0, -2, 0)});
  expectGrowth(box, wishes, 2 * 2 * 90 * 2);
}

// However far the bore goes on the way, the corners of the slit go with its axis, also where its mouth is round.
TEST_F(FaceChange, LeavesTheSlitInABoreThatGoesAsideAndGetsWider) {
  const auto makeRing = [](double aside, double bore, bool isRounded) {
    const int ring = MakeCylinder(60, 15);
    KYM_BODY_paste_o_s cut;
    cut.type = KYM::PasteType::Subtract;
    // The slit starts at the bore's axis, is 4 wide and reaches 60 to the right, beyond the ring
    // in both positions. Moving the bore aside therefore has to take the slit's inner corners
    // along.
    for (const auto& [tool, x, y] :
         {std::tuple{MakeCylinder(bore, 15), aside, 0.0}, {MakeBlock(60, 4, 15), aside, -2.0}})
      EXPECT_EQ(0, KYM_BODY_paste(ring, tool, MakeMotion(Transform::Translation({x, y, 0})), &cut, nullptr));
    if (isRounded) {
      EXPECT_TRUE(RoundEdges(ring, {{aside - bore, 0, 15}}, 1));
    }
    return ring;
  };
  for (const bool isRounded : {false, true}) {
    const int ring = makeRing(0, 12, isRounded);
    // The bore goes from radius 12 about the origin to radius 15 about x = 20. The result is
    // compared with a ring that was made with these values from the start.
    std::vector<Wish> wishes{{FaceAt(ring, {-12, 0, 7}), Replaced(BX_CLASS_cyl, {20, 0, 0}, 15, false)}};
    const double near = 1 - std::sqrt(0.5);
    // The rounded mouth has radius 1, and this is the middle of its arc, 0.29 from the sharp edge
    // in both directions. It follows as a blend.
    if (isRounded) wishes.push_back({FaceAt(ring, {-12 - near, 0, 15 - near}), Blended()});
    ASSERT_EQ(0, Change(wishes)) << isRounded;
    EXPECT_NEAR(Volume(makeRing(20, 15, isRounded)), Volume(ring), 1e-6) << isRounded;
  }
}

// So it is with the round ends of a slot, when its sides move, too.
TEST_F(FaceChange, PutsTheEndsOfASlotFartherApartAndMakesThemWider) {
  const int plate = MakeSlotted(-8);
  // The ends go from radius 5 about x 40 and 60 to radius 8 about 20 and 80. The sides move out by
  // 3 to y 22 and 38, where they touch the new ends smoothly, so all four changes belong in one
  // call.
  ASSERT_EQ(0, Change({{FaceAt(plate, {35, 30, 16}), Replaced(BX_CLASS_cyl, {20, 30, 0}, 8, false)},
                       {FaceAt(plate, {65, 30, 16}), Replaced(BX_CLASS_cyl, {80, 30, 0}, 8, false)},
                       {FaceAt(plate, {50, 25, 16}), Moved(0, -3, 0)},
                       {FaceAt(plate, {50, 35, 16}), Moved(0, 3, 0)}}));
  EXPECT_NEAR(100 * 60 * 20 - 8 * SlotArea(60, 8), Volume(plate), 1e-6);
}

// The corners stay while the axis goes across.
TEST_F(FaceChange, MakesAHollowOfABulge) {
  const int block = MakeBlock(80, 60, 20), side = FaceAt(block, {40, 60, 10});
  // The cylinder about (40, 10) with radius 50 meets the ends x = 0 and 80 at y 40, as 40 and 30
  // are the legs to 50, and bulges to 60 between them.
  ASSERT_EQ(0, Change({{side, Replaced(BX_CLASS_cyl, {40, 10, 0}, 50, true)}}));
  const double bulging = Volume(block);
  // The second axis at y 70 gives the same two corners, while the face now curves inwards to y 20.
  // The sense changes with it, as the material lies outside this cylinder.
  ASSERT_EQ(0, Change({{side, Replaced(BX_CLASS_cyl, {40, 70, 0}, 50, false)}}));
  // Bulge and hollow mirror each other about y = 40, so together they fill two plain blocks of 80
  // x 40 x 20.
  EXPECT_NEAR(2 * 80 * 40 * 20, bulging + Volume(block), 1e-6);
}

// Its bend would run into what is left of the base beside it. Between slits the flange goes in as far as they are deep.
TEST_F(FaceChange, MovesAFlangeInBetweenSlits) {
  const double half = std::sqrt(0.5);
  for (const auto& [from, to] : {std::pair{0.0, 40.0}, {20.0, 60.0}, {10.0, 50.0}})
    for (const double slits : {0.0, 20.0})
      for (const double way : {1e-6, 4.0, 19.0, 20.0, 30.0}) {
        const int body = MakeFoldedSheet(100, 60, {{1, from, to, from, to, slits}});
        const double middle = (from + to) / 2, start = Volume(body);
        const std::string before = Dump(body);
        std::vector<Wish> wishes;
        for (const double radius : {3.0, 5.0}) {
          wishes.push_back({FaceAt(body, {100 + radius * half, middle, 5 - radius * half}), Blended()});
          wishes.push_back({FaceAt(body, {100 + radius, middle, 30}), Moved(-way, 0, 0)});
        }
        // There is room as far as the slits go, the full depth of 20 included. Without slits even
        // a millionth is refused.
        const bool isRoom = way <= slits;
        EXPECT_EQ(isRoom ? 0 : KYM::Error::Clash, Change(wishes)) << from << " " << slits << " " << way;
        if (isRoom)
          EXPECT_NEAR(way * -80, Volume(body) - start, 1e-6) << from << " " << slits << " " << way;
        else
          EXPECT_EQ(before, Dump(body)) << from << " " << slits << " " << way;
      }
}

// It would go on past it, straight down.
TEST_F(FaceChange, WidensNoFlangeBeyondItsBend) {
  const int sheet = MakeFoldedSheet(100, 60, {{1, 10, 50, 10, 50}});
  const std::string before = Dump(sheet);
  EXPECT_NE(0, Change({{FaceAt(sheet, {104, 50, 30}), Moved(0, 4, 0)}}));
  EXPECT_EQ(before, Dump(sheet));
}

// What is left of the base there would have to grow past the bend.
TEST_F(FaceChange, WidensNoFlangeByTheBaseBesideIt) {
  // The flange ends at y 50, and the edge of the base from there to 60 is what moves. Each
  // distance is refused, whether it is shorter or longer than the outer radius of the bend.
  for (const double way : {1.0, 5.0, 8.0}) {
    const int sheet = MakeFoldedSheet(100, 60, {{1, 0, 50, 0, 50}});
    const std::string before = Dump(sheet);
    EXPECT_NE(0, Change({{FaceAt(sheet, {100, 55, 1}), Moved(way, 0, 0)}})) << way;
    EXPECT_EQ(before, Dump(sheet)) << way;
  }
}

// Where steps are allowed, the end of a flange moves along its bend, and hangs over beyond it. What else moves finds
// its place first.
TEST_F(FaceChange, MovesTheEndOfAFlangeAlongItsBend) {
  KYM_FACE_change_transform_o_s options;
  options.step = KYM::TransformStep::OnSmoothEdges;
  const struct {
    double bendEnd;
    bool isDivided;
  } cases[] = {{50, false}, {45, false}, {50, true}, {45, true}};
  for (const auto& [bendEnd, isDivided] : cases) {
    const int body = MakeFoldedSheet(100, 60, {{1, 5, bendEnd, 10, 45}});
    const int end = FaceAt(body, {104, 45, 30}), top = FaceAt(body, {104, 30, 40});
    // A line at z 20 divides the end of the flange into a lower and an upper face that lie in one
    // plane.
    if (isDivided) {
      Net net = ReadNet(std::span(&end, 1));
      ImprintCurve(net, 0, MakeLine({103, 45, 20}, {1, 0, 0}), {0, 2});
      ASSERT_TRUE(CommitNet(net));
    }
    // Holds one tag if the end is whole and two if it is divided, so the loop below moves whatever
    // there is without a case of its own.
    const std::set<int> ends = {FaceAt(body, {104, 45, 10}), FaceAt(body, {104, 45, 30})};
    double place = 45, height = 40;
    // The end goes from 45 to 55, 40, 42, a hair beyond and about 62, so it passes the bend's end
    // in both directions and leaves the plate's width of 60. The body is not rebuilt in between;
    // each step starts from the last result.
    for (const double way : {10.0, -15.0, 2.0, 1e-6, 20.0}) {
      const double before = Volume(body), area = 2 * (place - 10) * (height - 5);
      std::vector<Wish> wishes = {{top, Moved(0, 0, 1)}};
      for (const int face : ends) {
        wishes.push_back({face, Moved(0, way, 0)});
        wishes.back().change.options = &options;
      }
      EXPECT_EQ(0, Change(wishes)) << bendEnd << ": " << place << " by " << way;
      place += way, height += 1;
      // The flange starts at y 10 and stands on the bend at z 5. The top rises by 1 in the same
      // call, so area is taken from the old place and height, and the new ones are used here.
      EXPECT_NEAR(2 * (place - 10) * (height - 5) - area, Volume(body) - before, 1e-6) << bendEnd << ": " << place;
      EXPECT_TRUE(ends.contains(FaceAt(body, {104, place, 30})));
    }
  }
}

// The top of a block becomes a roof with two sides, whether the sheet stands above it or cuts into it.
TEST_F(FaceChange, GivesWayToASheetOfSeveralFaces) {
  for (const double height : {30.0, 12.0}) {
    NetBuilder builder(BX::BodyType::Sheet);
    // The ridge lies at x 50, and the roof falls by 6 over 60 to each side. Over the block it
    // falls by 5 at the ends, which makes the mean height 2.5 less than the ridge. The sheet
    // reaches 10 beyond the block all round.
    const double eaves = height - 6;
    builder.Polygon(std::vector<Vec3>{{-10, -10, eaves}, {50, -10, height}, {50, 70, height}, {-10, 70, eaves}});
    builder.Polygon(std::vector<Vec3>{{50, -10, height}, {110, -10, eaves}, {110, 70, eaves}, {50, 70, height}});
    const int sheet = builder.Commit(), body = MakeBlock();
    EXPECT_EQ(0, Change({{TopFace(body), Patched(sheet)}})) << height;
    EXPECT_NEAR(6000 * (height - 2.5), Volume(body), 1e-6) << height;
    EXPECT_EQ(7, CountFaces(body)) << height;
    // What stands on the old face or is sunk into it reaches the new ones.
    if (height < 20) continue;
    const double disc = 25 * kPi;
    // At x = 30 the roof lies 2 below the ridge of 30. The pocket's floor stays at 15 and is 13
    // below it; the tops of the bosses stay at 35 and stand 7 above it; the hole goes through all
    // 28.
    const struct {
      const char* what;
      int body;
      double growth;  // the roof lies at 28 there
    } cases[] = {{"pocket", MakePlate({.pockets = {{30, 30, 10, 10, 5}}}), -100 * 13},
                 {"boss", MakePlate({.bosses = {{30, 30, 10, 10, 15}}}), 100 * 7},
                 {"hole", MakePlate({.holes = {{30, 30, 5}}}), -disc * 28},
                 {"round boss", MakePlate({.roundBosses = {{30, 30, 5, 15}}}), disc * 7}};
    for (const auto& c : cases) {
      // The same sheet is given to one body after the other, so the test also relies on a patch
      // leaving it usable.
      EXPECT_EQ(0, Change({{FaceAt(c.body, {5, 5, 20}), Patched(sheet)}})) << c.what;
      EXPECT_NEAR(6000 * (height - 2.5) + c.growth, Volume(c.body), 1e-6) << c.what;
    }
  }
}

// Faces that give way to a moved copy of their own move like it, beyond their own width too.
TEST_F(FaceChange, GivesWayToASheetFaceByFace) {
  const auto square = [] { return MakePlate({.bosses = {{50, 30, 10, 10, 15}}}); };
  const auto round = [] { return MakePlate({.roundBosses = {{50, 30, 5, 15}}}); };
  const auto rounded = [&] {
    const int body = square();
    EXPECT_TRUE(RoundEdges(body, {{50, 25, 35}, {50, 35, 35}, {45, 30, 35}, {55, 30, 35}}, 2));
    return body;
  };
  const auto facesOfBoss = [](int body) {
    std::vector<int> faces;
    // Picks the faces that reach above the plate's top at 20 and lie wholly beyond x = 40. This
    // takes the walls, top and fillets of the boss and leaves out the plate's own faces.
    for (const int face : TagsOf(TheModel(), kFaces, TheModel().Get<Body>(body))) {
      const Box box = BoxOfFace(TheModel(), face);
      if (box.high.z > 21 && box.low.x > 40) faces.push_back(face);
    }
    return faces;
  };
  for (const std::function<int()>& make :
       {std::function<int()>(square), std::function<int()>(round), std::function<int()>(rounded)}) {
    for (const Transform& motion :
         {Transform::Translation({1e-5, 0, 0}), Transform::Translation({4, 3, 0}), Transform::Translation({-26, 7, -2}),
          Transform::Rotation({50, 30, 0}, {0, 0, 1}, kPi / 2), Transform::Rotation({60, 30, 0}, {0, 0, 1}, 0.5)}) {
      // Two equal bodies: one has its boss patched by a moved copy of the boss's own faces, the
      // other has them moved directly. The copy has to be made and moved before the patch, while
      // the faces are still at home.
      const int body = make(), expected = make();
      const std::vector<int> boss = facesOfBoss(body);
      int sheet = 0;
      ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(boss.size()), boss.data(), nullptr, &sheet, nullptr));
      ASSERT_EQ(0, BX_BODY_transform_2(sheet, MakeMotion(motion), 0, nullptr, nullptr, nullptr));
      std::vector<Wish> patched, moved;
      for (const int face : boss) patched.push_back({face, Patched(sheet)});
      for (const int face : facesOfBoss(expected)) moved.push_back({face, Transformed(motion)});
      EXPECT_EQ(0, Change(patched));
      EXPECT_EQ(0, Change(moved));
      // Equal volumes would not tell whether the boss went to the right place or kept its tops and
      // fillets, so the whole texts are compared.
      EXPECT_EQ(Dump(expected), Dump(body));
    }
  }
}

// A face that goes all round has no side that tells where its material lies.
TEST_F(FaceChange, GivesWayToARoundSheetOnItsOwnSide) {
  // A closed surface such as a ball or a ring bounds the solid alone, with no loops at all.
  const auto solid = [](const SurfacePtr& surface) {
    NetBuilder builder(BX::BodyType::Solid);
    builder.Face(surface, true, {});
    return builder.Commit();
  };
  const struct {
    const char* what;
    int body, other;
    Vec3 face, otherFace, way;
  } cases[] = {
      {"hole",
       MakeBored({{8, 0, 20}, {8, 0, 0}}),
       MakeBored({{13, 0, 20}, {7, 0, 0}}),
       {8, 0, 10},
       {10, 0, 10},
       {2, 3}},
      {"ball", solid(MakeSphere({}, 10)), solid(MakeSphere({}, 8)), {10, 0, 0}, {8, 0, 0}, {2, -3}},
      {"ring", solid(MakeTorus({}, 10, 3)), solid(MakeTorus({}, 10, 2)), {13, 0, 0}, {12, 0, 0}, {2, 1}},
  };
  for (const auto& c : cases) {
    const int face = FaceAt(c.other, c.otherFace);
    // The copy is moved aside before it is used, while the other body stays as it is for the
    // comparison. A hole or ball moved sideways has the same volume, so its measure is still
    // right.
    int sheet = 0;
    ASSERT_EQ(0, KYM_FACE_copy(1, &face, nullptr, &sheet, nullptr));
    ASSERT_EQ(0, BX_BODY_transform_2(sheet, MakeMotion(Transform::Translation(c.way)), 0, nullptr, nullptr, nullptr));
    EXPECT_EQ(0, Change({{FaceAt(c.body, c.face), Patched(sheet)}})) << c.what;
    EXPECT_NEAR(Volume(c.other), Volume(c.body), 1e-6) << c.what;
  }
}

// Under a dome every rim is a curve of its own kind, and all of them come back with the flat top.
TEST_F(FaceChange, FollowsCurvedNeighbours) {
  const int body =
      MakePlate({.holes = {{30, 30, 6}}, .roundBosses = {{70, 30, 8, 30}}, .pockets = {{50, 45, 10, 8, 9}}});
  const std::string flat = Dump(body);
  const int top = FaceAt(body, {5, 5, 20});
  // The sphere's top is at -200 + 225 = 25. It falls away from there to about 17.3 at the plate's
  // corners, so it lies above the old top in the middle and below it outside.
  const KYM_FACE_change_s dome = Replaced(BX_CLASS_sphere, {50, 30, -200}, 225, true);
  ASSERT_EQ(0, Change({{top, dome}}));
  const std::string domed = Dump(body);
  const struct {
    const char* what;
    Vec3 face;
    KYM_FACE_change_s there, back;
  } cases[] = {
      {"hole", {36, 30, 10}, Moved(-9, 4, 0), Moved(9, -4, 0)},
      {"hole made wider", {36, 30, 10}, Offset(-3), Offset(3)},
      {"boss", {78, 30, 30}, Moved(5, 7, 0), Moved(-5, -7, 0)},
      {"side", {100, 30, 10}, Moved(20, 0, 0), Moved(-20, 0, 0)},
      {"side tilted",
       {100, 30, 10},
       Transformed(Transform::Rotation({100, 0, 0}, {0, 1, 0}, 0.3)),
       Transformed(Transform::Rotation({100, 0, 0}, {0, 1, 0}, -0.3))},
      {"dome", {50, 10, -200 + std::sqrt(225. * 225 - 400)}, Moved(3, -2, 4), Moved(-3, 2, -4)},
      {"dome lower", {50, 10, -200 + std::sqrt(225. * 225 - 400)}, Offset(-2), Offset(2)},
  };
  // All rows work on one body, each starting from the domed state that the row before must have
  // restored.
  for (const auto& c : cases) {
    const int face = FaceAt(body, c.face);
    EXPECT_EQ(0, Change({{face, c.there}})) << c.what;
    // Makes sure that the change did something; otherwise the comparison after the way back would
    // prove nothing.
    EXPECT_NE(domed, Dump(body)) << c.what;
    EXPECT_EQ(0, Change({{face, c.back}})) << c.what;
    EXPECT_EQ(domed, Dump(body)) << c.what;
  }
  const int sheet = MakeSheetAt(20);
  // A flat sheet at the old height takes the dome away again. The text must then be that of the
  // plate before the dome, curves and all.
  EXPECT_EQ(0, Change({{top, Patched(sheet)}}));
  EXPECT_EQ(flat, Dump(body));
}

// Where four faces meet in a point, one that tilts parts it, and joins it again on its way back.
TEST_F(FaceChange, PartsAndJoinsCorners) {
  NetBuilder builder(BX::BodyType::Solid);
  const std::vector<Vec3> base{{0, 0, 0}, {60, 0, 0}, {60, 60, 0}, {0, 60, 0}};
  const Vec3 tip{30, 30, 30};
  // The base is given backwards, so that it looks down and out of the pyramid, while the four
  // sides follow its order.
  builder.Polygon(std::vector<Vec3>(base.rbegin(), base.rend()));
  for (int i = 0; i < 4; ++i) builder.Polygon(std::vector<Vec3>{base[i], base[(i + 1) % 4], tip});
  const int body = builder.Commit();
  const std::string before = Dump(body);
  const int face = FaceAt(body, {50, 30, 10});
  for (const double angle : {0.1, -0.1}) {
    // Turns about the side's own foot at x = 60, so the base keeps its shape and only the tip is
    // affected.
    const auto tilt = [&](double by) { return Transformed(Transform::Rotation({60, 0, 0}, {0, 1, 0}, by)); };
    EXPECT_EQ(0, Change({{face, tilt(angle)}})) << angle;
    int vertices = 0;
    EXPECT_EQ(0, BX_BODY_ask_vertices(body, &vertices, nullptr));
    // Four corners of the base and two where the tip was: the tilted side no longer goes through
    // the point where the other three meet.
    EXPECT_EQ(6, vertices) << angle;
    EXPECT_EQ(5, CountFaces(body)) << angle;
    EXPECT_EQ(0, Change({{face, tilt(-angle)}})) << angle;
    EXPECT_EQ(before, Dump(body)) << angle;
  }
}

// Rounded all over, a block that is dragged is the rounded larger block.
TEST_F(FaceChange, KeepsChainsAndCornersOfFillets) {
  // Edges are named by fractions of the block's size, so one list serves blocks of different
  // sizes: (1, 0.5, 1) is (100, 30, 20) on the old block and (100, 30, 30) on the higher one.
  const std::vector<Vec3> corner{{1, 0.5, 1}, {0.5, 0, 1}, {1, 0, 0.5}},
      top{{1, 0.5, 1}, {0.5, 0, 1}, {0, 0.5, 1}, {0.5, 1, 1}};
  std::vector<Vec3> all = top;
  for (const Vec3& p : {Vec3{0, 0, 0.5}, {1, 0, 0.5}, {1, 1, 0.5}, {0, 1, 0.5}}) all.push_back(p);
  const auto rounded = [](const Vec3& size, const std::vector<Vec3>& edges, double radius) {
    const int body = MakeBlock(size.x, size.y, size.z);
    std::vector<Vec3> places;
    for (const Vec3& p : edges) places.push_back({p.x * size.x, p.y * size.y, p.z * size.z});
    EXPECT_TRUE(RoundEdges(body, places, radius));
    return body;
  };
  const struct {
    const char* what;
    const std::vector<Vec3>& edges;
    Vec3 size;
    double radius;
    std::optional<Vec3> unnamed = {};  // a fillet that stays as it is
  } cases[] = {
      {"corner, higher", corner, {100, 60, 30}, 5},
      {"corner, higher along a fillet",
       corner,
       {100, 60, 30},
       5,
       Vec3{95 + 5 * std::sqrt(0.5), 5 - 5 * std::sqrt(0.5), 5}},
      {"corner, shorter", corner, {70, 60, 20}, 5},
      {"corner, less round", corner, {100, 60, 20}, 3},
      {"round the top, higher", top, {100, 60, 30}, 5},
      {"round the top, shorter", top, {60, 60, 20}, 5},
      {"round the top, rounder", top, {100, 60, 20}, 8},
      {"all round, higher", all, {100, 60, 30}, 5},
      {"all round, longer", all, {130, 60, 20}, 5},
      {"all round, longer and less so", all, {130, 60, 20}, 4},
  };
  for (const auto& c : cases) {
    const int body = rounded({100, 60, 20}, c.edges, 5);
    std::vector<Wish> wishes;
    // How much the block grows along x and z compared with 100 x 60 x 20. A difference of 0 gives
    // no wish for that face.
    const double dx = c.size.x - 100, dz = c.size.z - 20;
    int count = 0, *faces = nullptr;
    ASSERT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
    for (int i = 0; i < count; ++i) {
      int surface = 0, cls = 0;
      EXPECT_EQ(0, BX_FACE_ask_surf(faces[i], &surface));
      EXPECT_EQ(0, BX_ENTITY_ask_class(surface, &cls));
      // What is not flat is a fillet or a corner here, and all of them are told to follow, except
      // the one that a row leaves unnamed to see that it keeps up by itself.
      if (cls == BX_CLASS_plane || (c.unnamed && faces[i] == FaceAt(body, *c.unnamed))) continue;
      wishes.push_back({faces[i], Blended(c.radius == 5 ? 0 : c.radius)});
    }
    BX_MEMORY_free(faces);
    if (dz != 0) wishes.push_back({FaceAt(body, {50, 30, 20}), Moved(0, 0, dz)});
    if (dx != 0) wishes.push_back({FaceAt(body, {100, 30, 10}), Moved(dx, 0, 0)});
    EXPECT_EQ(0, Change(wishes)) << c.what;
    // The expected body is a plain block of the new size that is rounded afterwards, so tops,
    // chains and corners have to agree and not just the volume.
    EXPECT_EQ(Dump(rounded(c.size, c.edges, c.radius)), Dump(body)) << c.what;
  }
}

// The patch in the corner gets no radius of its own: it is a ball between fillets of one radius. Two small ones run
// round a larger one. Round a smaller one there is no way: that ends where the larger ones meet. So does the smallest
// of three.
TEST_F(FaceChange, FillsACornerAsItsFilletsNeed) {
  const double half = std::sqrt(0.5), third = std::sqrt(1 / 3.0);
  // The radii are those along y, x and z.
  const auto make = [&](double y, double x, double z) {
    const int block = MakeBlock();
    // The order of rounding decides how the fillets run into each other, so each pattern of radii
    // has its own. Equal ones go in together and leave a ball. With x > y > z the widest goes
    // first. If y is wider than x, y goes first and the others run round its arc. If x equals z
    // and y is smaller, that pair goes first. Otherwise z goes first.
    if (y == x && x == z) {
      EXPECT_TRUE(RoundEdges(block, {{100, 30, 20}, {50, 0, 20}, {100, 0, 10}}, y));
    } else if (x > y && y > z) {
      EXPECT_TRUE(RoundEdges(block, {{50, 0, 20}}, x) && RoundEdges(block, {{100, 30, 20}}, y));
      EXPECT_TRUE(RoundEdges(block, {{100, 0, 10}}, z));
    } else if (y > x) {
      EXPECT_TRUE(RoundEdges(block, {{100, 30, 20}}, y));
      // The middle of the arc that the first fillet leaves in the side y = 0. For a radius of 8 it
      // lies 2.34 in and down from the old corner. Naming it makes the narrower fillet go on round
      // it.
      const double end = y * (1 - half);
      EXPECT_TRUE(RoundEdges(block, {{50, 0, 20}, {100 - end, 0, 20 - end}, {100, 0, 10}}, x));
    } else if (x == z) {
      EXPECT_TRUE(RoundEdges(block, {{50, 0, 20}, {100, 0, 10}}, x) && RoundEdges(block, {{100, 30, 20}}, y));
    } else {
      EXPECT_TRUE(RoundEdges(block, {{100, 0, 10}}, z));
      const double end = z * (1 - half);
      EXPECT_TRUE(RoundEdges(block, {{50, 0, 20}, {100 - end, end, 20}, {100, 30, 20}}, x));
    }
    return block;
  };
  const struct {
    double y, x, z;
    bool fits = true;
  } cases[] = {{8, 8, 8}, {1, 1, 1}, {8, 5, 5}, {5.0001, 5, 5}, {1, 1, 5}, {4, 5, 5}, {6, 8, 5}, {6, 25, 5, false}};
  for (const auto& c : cases) {
    const int block = make(5, 5, 5);
    // The ball has its centre at (95, 5, 15), and 5 / sqrt(3) along each axis leads to the middle
    // of its face. It gets a blend without a radius, while the three fillets get theirs.
    const std::vector<Wish> wishes = {{FaceAt(block, {95 + 5 * third, 5 - 5 * third, 15 + 5 * third}), Blended()},
                                      {FaceAt(block, {95 + 5 * half, 30, 15 + 5 * half}), Blended(c.y)},
                                      {FaceAt(block, {50, 5 - 5 * half, 15 + 5 * half}), Blended(c.x)},
                                      {FaceAt(block, {95 + 5 * half, 5 - 5 * half, 10}), Blended(c.z)}};
    EXPECT_EQ(c.fits ? 0 : KYM::Error::BlendDoesNotFit, Change(wishes)) << c.y << ' ' << c.z;
    EXPECT_EQ(Dump(c.fits ? make(c.y, c.x, c.z) : make(5, 5, 5)), Dump(block)) << c.y << ' ' << c.z;
  }
}

// However far a face is told to lie, when nothing says that it has moved there.
TEST_F(FaceChange, KeepsACornerOfFilletsAtAFaceThatFollowsAnother) {
  const int block = MakeBlock();
  ASSERT_TRUE(RoundEdges(block, {{100, 30, 20}, {50, 0, 20}, {100, 0, 10}}, 5));
  const double volume = Volume(block), half = std::sqrt(0.5), third = std::sqrt(1 / 3.0);
  const int left = FaceAt(block, {0, 30, 10});
  KYM_FACE_change_offset_o_s across;
  // Makes the distance one from the face on the left and not one from where the right side lies
  // now. The block is 100 long, so the side has to follow the left one by 10.
  across.reference = left;
  KYM_FACE_change_s following = Offset(-100);
  following.options = &across;
  EXPECT_EQ(0, Change({{left, Moved(10, 0, 0)},
                       {FaceAt(block, {100, 30, 10}), following},
                       {FaceAt(block, {95 + 5 * half, 30, 15 + 5 * half}), Blended()},
                       {FaceAt(block, {95 + 5 * half, 5 - 5 * half, 10}), Blended()},
                       {FaceAt(block, {95 + 5 * third, 5 - 5 * third, 15 + 5 * third}), Blended()}}));
  // Six sides, three fillets and the ball between them: the corner has been kept and not taken
  // apart.
  EXPECT_EQ(10, CountFaces(block));
  EXPECT_NEAR(volume, Volume(block), 1e-6);
}

TEST_F(FaceChange, TakesChamfersAlong) {
  const Vec3 chamfer{97.5, 30, 17.5};
  const auto turned = kernel::Transform::Rotation({100, 0, 0}, {0, 1, 0}, -0.1);  // inwards above
  // The chamfer of 5 takes off 12.5 in section. With sizes of 4 and 8 it is 4 * 8 / 2 = 16, on a
  // block that does not change otherwise.
  const struct {
    const char* what;
    Vec3 face;
    KYM_FACE_change_s change;
    std::vector<double> sizes;
    double volume;
  } cases[] = {
      {"top", {5, 5, 20}, Moved(0, 0, 5), {}, 150000 - 12.5 * 60},
      {"side", {100, 30, 5}, Moved(-30, 0, 0), {}, 84000 - 12.5 * 60},
      {"turned side", {100, 30, 5}, Transformed(turned), {}, 60 * (2000 - 200 * std::tan(0.1) - 12.5 / std::cos(0.1))},
      {"other sizes", {5, 5, 20}, Moved(0, 0, 0), {4, 8}, 120000 - 16 * 60},
  };
  for (const auto& c : cases) {
    const int body = MakeChamferBlock(5);
    KYM_FACE_change_blend_o_s options;
    options.form = KYM::CrossSection::Chamfer;
    // A copy, because the table is constant while the options take a pointer to the sizes. It has
    // to live until Change is done. With no sizes the type is None, and the chamfer keeps its own.
    std::vector<double> sizes = c.sizes;
    options.parameterCount = static_cast<int>(sizes.size());
    options.parameters = sizes.data();
    options.parameterType = sizes.empty() ? KYM::BlendParameters::None : KYM::BlendParameters::EdgeOffsets;
    KYM_FACE_change_s cut;
    cut.token = KYM::Change::Blend;
    cut.options = &options;
    EXPECT_EQ(0, Change({{FaceAt(body, c.face), c.change}, {FaceAt(body, chamfer), cut}})) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-6) << c.what;
  }
}

// Unequal fillets come off at their corner, and back on. The chamfer goes with its side meanwhile.
TEST_F(FaceChange, TakesAChamferAlongWhileACornerGetsUnequalFillets) {
  static KYM_FACE_change_blend_o_s chamfer{.form = KYM::CrossSection::Chamfer};
  const double half = 3 * std::sqrt(0.5), third = 3 * std::sqrt(1 / 3.0);
  std::string dumps[2];
  for (const bool isAtOnce : {true, false}) {
    const int body = MakeChamferBlock(5);
    ASSERT_TRUE(RoundEdges(body, {{50, 0, 0}, {0, 30, 0}, {0, 0, 10}}, 3));
    // The corner of three fillets with radius 3 gets a fillet of 2 along one edge, while the
    // others and the ball keep theirs.
    const std::vector<Wish> resized = {{FaceAt(body, {50, 3 - half, 3 - half}), Blended(2)},
                                       {FaceAt(body, {3 - half, 30, 3 - half}), Blended()},
                                       {FaceAt(body, {3 - half, 3 - half, 10}), Blended()},
                                       {FaceAt(body, {3 - third, 3 - third, 3 - third}), Blended()}};
    std::vector<Wish> moved = {{FaceAt(body, {100, 30, 5}), Moved(5, 0, 0)},
                               {FaceAt(body, {97.5, 30, 17.5}), {.token = KYM::Change::Blend, .options = &chamfer}}};
    // Done in one call or in two, the order must not show: both bodies end with the same text.
    if (isAtOnce)
      moved.insert(moved.end(), resized.begin(), resized.end());
    else
      EXPECT_EQ(0, Change(resized));
    EXPECT_EQ(0, Change(moved)) << isAtOnce;
    dumps[isAtOnce] = Dump(body);
  }
  EXPECT_EQ(dumps[0], dumps[1]);
}

TEST_F(FaceChange, CutsTheRimOfACapThatIsTurned) {
  const int pin = MakeTurned({{17, 0}, {20, 3}, {20, 27}, {17, 30}});
  const double before = Volume(pin), angle = 0.3;
  KYM_FACE_change_blend_o_s options;
  options.form = KYM::CrossSection::Chamfer;
  KYM_FACE_change_s cut;
  cut.token = KYM::Change::Blend;
  cut.options = &options;
  const auto turn = kernel::Transform::Rotation({0, 0, 30}, {0, 1, 0}, angle);
  EXPECT_EQ(0, Change({{FaceAt(pin, {0, 0, 30}), Transformed(turn)}, {FaceAt(pin, {18.5, 0, 28.5}), cut}}));
  // The chamfer takes off a triangle of 3 x 3 / 2 = 4.5 with its centroid at radius 19, a third of
  // the way in from 20. Tilting the cap about its centre alone would keep the volume; the section
  // cut off grows by 1 / cos(0.3).
  const double section = 4.5, way = 2 * kPi * 19;  // of what is cut off, and its middle
  EXPECT_NEAR(before + way * section * (1 - 1 / std::cos(angle)), Volume(pin), 1e-3);
}

// A corner cut off a thin plate is longer at top and bottom than where it meets the sides.
TEST_F(FaceChange, ChamfersRestOnTheFacesGiven) {
  NetBuilder builder(BX::BodyType::Solid);
  const std::vector<Vec3> base{{0, 0, 0}, {100, 0, 0}, {100, 50, 0}, {90, 60, 0}, {0, 60, 0}};
  std::vector<Vec3> top = base;
  for (Vec3& p : top) p.z = 4;
  for (std::size_t i = 0; i < base.size(); ++i) {
    const std::size_t next = (i + 1) % base.size();
    builder.Polygon(std::array{base[i], base[next], top[next], top[i]});
  }
  builder.Polygon(top);
  builder.Polygon(std::vector<Vec3>(base.rbegin(), base.rend()));
  const int body = builder.Commit(), side = FaceAt(body, {100, 30, 2}), back = FaceAt(body, {50, 60, 2});
  // The faces on which the chamfer rests, in the order to which the two sizes below refer.
  int unders[] = {back, side};
  double sizes[] = {10, 5};
  KYM_FACE_change_blend_o_s options;
  options.form = KYM::CrossSection::Chamfer;
  options.underCount = 2;
  options.unders = unders;
  KYM_FACE_change_s cut;
  cut.token = KYM::Change::Blend;
  cut.options = &options;
  const int corner = FaceAt(body, {95, 55, 2});
  EXPECT_EQ(0, Change({{side, Moved(5, 0, 0)}, {corner, cut}}));
  // The plate is now 105 x 60 x 4, which is 25200, and the corner still takes off a triangle of 10
  // x 10 / 2 over the height of 4.
  EXPECT_NEAR(25000, Volume(body), 1e-6);
  options.parameterType = KYM::BlendParameters::EdgeOffsets;
  options.parameterCount = 2;
  options.parameters = sizes;
  EXPECT_EQ(0, Change({{corner, cut}}));
  EXPECT_NEAR(25200 - 4 * 25, Volume(body), 1e-6);
  // With 10 along the back and 5 along the side the cut runs from (95, 60) to (105, 55), and its
  // middle is (100, 57.5). Sizes the other way round would have the same volume, so this point is
  // what tells them apart.
  EXPECT_EQ(corner, FaceAt(body, {100, 57.5, 2})) << "the first size is on the first face";
}

TEST_F(FaceChange, ReordersBlends) {
  const int body = MakeFilletBlock(5);
  const std::string before = Dump(body);
  const int fillet = FaceAt(body, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  // A single blend has nothing to change places with, so the call must succeed and leave body and
  // tag alone.
  EXPECT_EQ(0, KYM_FACE_reorder_blends(1, &fillet, 0, nullptr, nullptr, nullptr));
  EXPECT_EQ(before, Dump(body));
  EXPECT_EQ(fillet, FaceAt(body, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)}));
}

// What no other face holds goes along, or where it is told.
TEST_F(FaceChange, MovesTheOpenEdgesOfSheets) {
  const auto angle = [] {
    NetBuilder builder(BX::BodyType::Sheet);
    builder.Polygon(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}});
    builder.Polygon(std::vector<Vec3>{{0, 60, 0}, {0, 60, 40}, {0, 0, 40}, {0, 0, 0}});
    return builder.Commit();
  };
  // Expected corners of the box round the sheet. Along itself the face takes its open edge from x
  // 100 to 110; downwards it goes to z -10, and the upright face reaches down after it.
  const struct {
    const char* what;
    Vec3 by, low, high;
  } cases[] = {
      {"along itself", {10, 0, 0}, {0, 0, 0}, {110, 60, 40}},
      {"away from the other one", {0, 0, -10}, {0, 0, -10}, {100, 60, 40}},
  };
  for (const auto& c : cases) {
    const int body = angle(), face = FaceAt(body, {50, 30, 0});
    EXPECT_EQ(0, Change({{face, Moved(c.by.x, c.by.y, c.by.z)}})) << c.what;
    BX_BOX_s box;
    EXPECT_EQ(0, BX_TOPOL_find_box(body, &box));
    for (int i = 0; i < 3; ++i) {
      EXPECT_NEAR(c.low[i], box.low.coord[i], 1e-6) << c.what << i;
      EXPECT_NEAR(c.high[i], box.high.coord[i], 1e-6) << c.what << i;
    }
  }

  // One edge takes a curve, and one keeps its distance from a face.
  const int body = angle(), face = FaceAt(body, {50, 30, 0});
  int far = EdgeAt(body, {100, 30, 0}), side = EdgeAt(body, {50, 0, 0}), line = 0;
  const BX_LINE_sf_s place{{{80, 0, 0}}, {{0, 1, 0}}};
  ASSERT_EQ(0, BX_LINE_create(&place, &line));
  // The four arrays run in parallel, one entry per group of edges: the edge at x = 100 must take
  // the line at 80, and the one along y = 0 keeps what it has, hence the entity 0.
  BX_ENTITY_array_s edges[] = {{&far, 1}, {&side, 1}};
  int methods[] = {KYM::EdgeMethod::TakeEntity, KYM::EdgeMethod::TakeEntity}, entities[] = {line, 0};
  int uses[] = {KYM::EdgeUse::Must, KYM::EdgeUse::KeepExisting};
  KYM_FACE_change_o_s options;
  options.edgeChangeCount = 2;
  options.edges = edges, options.methods = methods, options.entities = entities, options.uses = uses;
  // The face itself is given no change. It is in the list so that its edges can be told where to
  // go.
  KYM_FACE_change_s none;
  EXPECT_EQ(0, Change({{face, none}}, nullptr, &options));
  BX_BOX_s box;
  EXPECT_EQ(0, BX_TOPOL_find_box(face, &box));
  EXPECT_NEAR(80, box.high.coord[0], 1e-6);
}

// One wall of a channel moves as far as the other one, and not beyond.
TEST_F(FaceChange, LeavesSomethingOfASheet) {
  NetBuilder builder(BX::BodyType::Sheet);
  builder.Polygon(std::vector<Vec3>{{0, 0, 40}, {0, 0, 0}, {0, 60, 0}, {0, 60, 40}});
  builder.Polygon(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}, {50, 60, 0}, {0, 60, 0}});
  builder.Polygon(std::vector<Vec3>{{50, 0, 0}, {50, 0, 40}, {50, 60, 40}, {50, 60, 0}});
  const int channel = builder.Commit(), wall = FaceAt(channel, {0, 30, 20});
  const std::string before = Dump(channel);
  // At 50 the wall would lie on the opposite one and leave a bottom of no width, at 70 it would
  // have passed it. With 49 a strip of 1 remains, and that is accepted.
  for (const double beyond : {50.0, 70.0}) {
    EXPECT_EQ(KYM::Error::Clash, Change({{wall, Moved(beyond, 0, 0)}}));
    EXPECT_EQ(before, Dump(channel));
  }
  EXPECT_EQ(0, Change({{wall, Moved(49, 0, 0)}}));
}

// The slanted wall of a belt comes to the foot of the next one, of which nothing is left then.
TEST_F(FaceChange, TakesAWallOutOfABelt) {
  NetBuilder builder(BX::BodyType::Sheet);
  const std::vector<Vec3> low{{0, 0, 0}, {40, 0, 0}, {40, 20, 0}, {10, 20, 0}, {0, 10, 0}};
  for (std::size_t i = 0; i < low.size(); ++i) {
    const Vec3 &from = low[i], &to = low[(i + 1) % low.size()], up{0, 0, 10};
    builder.Polygon(std::vector<Vec3>{from, to, to + up, from + up});
  }
  const int belt = builder.Commit();
  // The wall lies between (10, 20) and (0, 10) and is brought down to the line y = x. It meets the
  // front at the origin, so the wall along x = 0 has no length left, and the one along y = 20 is
  // cut back to x = 20.
  EXPECT_EQ(0, Change({{FaceAt(belt, {5, 15, 5}), Moved(0, -10, 0)}}));
  EXPECT_EQ(4, CountFaces(belt));
  // For a sheet the measure is its area. The four walls are 40, 20, 20 and 20 * sqrt(2) long and
  // 10 high.
  EXPECT_NEAR(10 * (40 + 20 + 20 + 20 * std::sqrt(2.0)), Volume(belt), 1e-6);
}

// 100 x 60 x 20, a sheet with a bottom and the first of its walls from y = 0 on.
int MakeOpenBox(int walls) {
  NetBuilder builder(BX::BodyType::Sheet);
  const Vec3 low[] = {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}, up{0, 0, 20};
  builder.Polygon(std::vector<Vec3>{low[0], low[3], low[2], low[1]});
  // The order is y = 0, x = 100, y = 60 and x = 0. With two walls the one at x = 100 thus has a
  // neighbour at y = 0 and an open edge at y = 60.
  for (int i = 0; i < walls; ++i) {
    const Vec3 &from = low[i], &to = low[(i + 1) % 4];
    builder.Polygon(std::vector<Vec3>{from, to, to + up, from + up});
  }
  return builder.Commit();
}

// The rim stays level, also where the next wall is missing.
TEST_F(FaceChange, LeansTheWallsOfOpenBoxes) {
  for (const auto& [walls, angle] : {std::pair{4, 1e-3}, {4, 0.1}, {4, -0.3}, {4, 1.0}, {2, 0.1}, {2, -0.3}}) {
    const int box = MakeOpenBox(walls), wall = FaceAt(box, {100, 30, 10});
    const double area = Volume(box), lean = 20 * std::tan(angle);
    const auto motion = kernel::Transform::Rotation({100, 0, 0}, {0, 1, 0}, angle);
    EXPECT_EQ(0, Change({{wall, Transformed(motion)}})) << walls << ' ' << angle;
    // The leaning wall is 20 / cos(angle) high, as its rim stays at 20. A neighbour gains or loses
    // a triangle of 20 * lean / 2 = 10 * lean. Four walls mean two neighbours, two walls mean one,
    // which is walls * 5 * lean in both cases.
    EXPECT_NEAR(area + 60 * (20 / std::cos(angle) - 20) + walls * 5 * lean, Volume(box), 1e-6) << walls << ' ' << angle;
    EXPECT_NE(0, EdgeAt(box, {100 + lean, 30, 20})) << walls << ' ' << angle;
  }
}

TEST_F(FaceChange, MovesTheWholeRimOfOpenBoxes) {
  for (const double up : {1e-6, 30.0, -19.0}) {
    const int box = MakeOpenBox(4);
    const double area = Volume(box);
    std::vector<Wish> walls;
    for (const Vec3& place : {Vec3{100, 30, 10}, {0, 30, 10}, {50, 0, 10}, {50, 60, 10}})
      walls.push_back({FaceAt(box, place), Moved(0, 0, up)});
    EXPECT_EQ(0, Change(walls)) << up;
    // The way round the rim is 2 * (100 + 60) = 320. The walls move along themselves, so the lower
    // edges stay at the bottom and the heights alone change.
    EXPECT_NEAR(area + 320 * up, Volume(box), 1e-6) << up;
  }
}

// Blends are only told to stay as they are.
TEST_F(FaceChange, MovesBodiesAsAWhole) {
  const auto make = [] {
    const int body = MakePlate({.holes = {{30, 30, 5}}, .pockets = {{70, 30, 20, 20, 5}}});
    EXPECT_TRUE(RoundEdges(body, {{100, 30, 20}, {50, 60, 20}, {100, 60, 10}}, 4));
    return body;
  };
  const Vec3 up{0, 0, 1};
  for (const Transform& motion : {Transform::Translation({1e-6, 0, 0}), Transform::Translation({300, -20, 7}),
                                  Transform::Rotation({}, up, 0.3), Transform::Rotation({30, 30, 0}, up, 2)}) {
    const int body = make(), other = make();
    std::vector<Wish> wishes;
    for (const int face : EntitiesOf({body})) {
      int surface = 0, cls = 0;
      // The list holds more than faces. An entity that has no surface to tell about answers with
      // an error and is passed over.
      if (BX_FACE_ask_surf(face, &surface) != 0) continue;
      EXPECT_EQ(0, BX_ENTITY_ask_class(surface, &cls));
      // Balls and cylinders are fillets, except for the wall of the hole. They get no motion, so
      // they must find their place from the neighbours that do.
      const bool isFillet = cls == BX_CLASS_sphere || (cls == BX_CLASS_cyl && face != FaceAt(body, {35, 30, 10}));
      wishes.push_back({face, isFillet ? Blended() : Transformed(motion)});
    }
    EXPECT_EQ(0, Change(wishes));
    EXPECT_EQ(0, BX_BODY_transform_2(other, MakeMotion(motion), 1e-8, nullptr, nullptr, nullptr));
    // The whole must be the same as when the body is moved in one piece, without any work on
    // single faces.
    EXPECT_EQ(Dump(other), Dump(body));
  }
}

// Beside a chamfer that was taken off its neighbour ends at a corner of three faces.
TEST_F(FaceChange, BringsOpenEdgesToTheCornersOfFaces) {
  for (const double by : {1.0, -1.5}) {
    const int rim = MakeCutRim(), front = FaceAt(rim, {50, 2.5, 17.5}), right = FaceAt(rim, {97.5, 30, 17.5});
    KYM_FACE_delete_o_s options;
    // The deleted chamfer leaves its border open and the gap is not closed, so the other chamfer
    // has a free edge there.
    options.heal = KYM::Heal::LeaveLaminar;
    ASSERT_EQ(0, KYM_FACE_delete(1, &front, &options, nullptr));
    EXPECT_EQ(0, Change({{right, Offset(by)}})) << by;
    // The chamfer lies in the plane x + z = 115. An offset by d moves that by d * sqrt(2), so at x
    // = 100 its corner is found at 15 + d * sqrt(2), 16.41 for an offset of 1.
    EXPECT_NE(0, VertexAt(rim, {100, 0, 15 + by * std::sqrt(2)})) << by;
  }
}

// The round face of a bent sheet ends in the planes in which it did, whatever its size.
TEST_F(FaceChange, KeepsTheEndsOfOpenFillets) {
  for (const double radius : {1.0, 0.01, 6.0, 29.0}) {
    const BentSheet sheet = MakeBentSheet();
    EXPECT_EQ(0, Change({{sheet.fillet, Blended(radius)}})) << radius;
    // The two legs are 40 long up to the sharp corner, and the sheet is 60 wide. A rounding of
    // radius r replaces 2 * r of them by an arc of r * pi / 2. Radius 29 still leaves 11 of each
    // leg.
    EXPECT_NEAR(60 * (80 - (2 - kPi / 2) * radius), Volume(sheet.body), 1e-6) << radius;
  }
}

TEST_F(FaceChange, ExtendsSurfacesThatEnd) {
  // A top that is bent along x and ends one beyond the block.
  const int body = MakeBlock(), top = TopFace(body);
  std::vector<Pole> poles;
  // Three rows of poles along x with two along y. The curve rises from 20 to 25 in the middle, as
  // the pole at 30 pulls it up by half, and it ends at x -1 and 101.
  for (const auto& [x, z] : {std::pair{-1, 20}, {50, 30}, {101, 20}})
    for (const int y : {-1, 61}) poles.push_back({double(x), double(y), double(z)});
  KYM_FACE_change_s change;
  change.token = KYM::Change::Replace;
  change.replacement.sense = 1;
  // Geometry made directly in the model has to be created within a kernel change. This is another
  // function than the test helper of the same name.
  ASSERT_EQ(0, kernel::Change("test", [&] {
              const SurfacePtr surface = MakeBSurface({2, {0, 0, 0, 1, 1, 1}}, {1, {0, 0, 1, 1}}, poles);
              change.replacement.surface = CreateGeometry(TheModel().CurrentPartition(), surface);
            }));
  ASSERT_EQ(0, Change({{top, change}}));
  const double volume = Volume(body);

  // Asks for the latest report and returns how many records it holds. The answer owns memory, so
  // it is given back after the count has been read.
  const auto extensions = [] {
    int report = 0;
    BX_REPORT_r_s answer;
    EXPECT_EQ(0, KYM_REPORT_identify(&report));
    EXPECT_EQ(0, BX_REPORT_ask(report, &answer));
    const int count = answer.count;
    EXPECT_EQ(0, BX_REPORT_r_f(&answer));
    return count;
  };
  EXPECT_EQ(0, extensions());
  EXPECT_EQ(0, Change({{FaceAt(body, {0, 30, 10}), Moved(20, 0, 0)}}));
  EXPECT_EQ(0, extensions());
  // The left side has just moved to 20, still under the surface, and nothing was reported. The
  // right one goes to 110, past the surface's end at 101, so the surface has to be made longer,
  // and the report says so once.
  EXPECT_EQ(0, Change({{FaceAt(body, {100, 30, 10}), Moved(10, 0, 0)}}));
  EXPECT_EQ(1, extensions());
  // Cutting off the first 20 costs less than 20 * 60 * 22, as the top is about 21.9 high there on
  // average. What is added at the other end can only raise the volume further.
  EXPECT_GT(Volume(body), volume - 20 * 60 * 22);
}

// A wall that leans already leans anew.
TEST_F(FaceChange, TapersAnewWhatWasTapered) {
  const int body = MakePlate({.holes = {{50, 30, 5}}}), bore = FaceAt(body, {55, 30, 10});
  const int foot = EdgeAt(body, {55, 30, 0});
  // One body goes through all these angles. Each is measured from the upright direction and not
  // from the previous lean, so 0.0 gives the plain bore back.
  for (const double leaning : {0.05, -0.1, 0.0, 0.02}) {
    EXPECT_EQ(0, Change({{bore, Tapered({0, 0, 1}, leaning, foot)}})) << leaning;
    // The edge at the bottom stays at radius 5, and over the height of 20 the bore widens by 20 *
    // tan(leaning). What is taken out is the frustum between the two radii.
    const double top = 5 + 20 * std::tan(leaning);
    EXPECT_NEAR(120'000 - kPi * 20 / 3 * (25 + 5 * top + top * top), Volume(body), 1e-4) << leaning;
  }
}

// Inside the bend it could go no farther than to the centre.
TEST_F(FaceChange, FoldsNoFreeForm) {
  const Vec3 up{0, 0, 10};
  const CurvePtr low = MakeBCurve({3, {0, 0, 0, 0, 1, 1, 1, 1}}, {{0, 0, 0}, {20, 5, 0}, {15, 30, 0}, {0, 40, 0}});
  const CurvePtr high = low->Transformed(Transform::Translation(up));
  for (const double by : {40, -40}) {
    NetBuilder builder(BX::BodyType::Sheet);
    builder.Face(MakeSwept(low, up), true,
                 {{builder.Along(low, {0, 1}), builder.Straight({0, 40, 0}, {0, 40, 10}),
                   builder.Along(high, {0, 1}, false), builder.Straight({0, 0, 10}, {0, 0, 0})}});
    // The middle of the curve: with weights 1, 3, 3 and 1 over 8 the x is (60 + 45) / 8 = 13.125
    // and the y is (15 + 90 + 40) / 8 = 18.125.
    const int face = FaceAt(builder.Commit(), {13.125, 18.125, 5});
    EXPECT_EQ(by > 0 ? 0 : KYM::Error::CannotRebuild, Change({{face, Offset(by)}})) << by;
  }
}

// A change that cannot be made leaves every body as it was, and does not stand in the way of the next one.
TEST_F(FaceChange, RefusesWhatCannotBe) {
  // Holes at x 30 and 60 with radius 5, so a shift of 23 makes them overlap, one of -27 lets the
  // first cross the rim, and one of -50 takes it out of the plate. The pocket's floor lies at 15,
  // and 20 down is below the bottom.
  const int plate = MakePlate(
      {.holes = {{30, 30, 5}, {60, 30, 5}}, .roundBosses = {{80, 50, 5, 10}}, .pockets = {{80, 30, 20, 10, 5}}});
  const int round = MakeFilletBlock(5), other = MakePlate({.holes = {{50, 30, 10}}});
  ASSERT_TRUE(RoundEdges(other, {{60, 30, 20}}, 2));
  const int bossed = MakePlate({.bosses = {{30, 30, 20, 20, 10}}});
  // The fillet round the hole of radius 10 has its centre at radius 12 and z 18, and this is the
  // middle of its arc.
  const int lip = FaceAt(other, {62 - std::sqrt(2), 30, 18 + std::sqrt(2)});
  const int top = TopFace(plate), wall = FaceAt(plate, {35, 30, 10}), floor = FaceAt(plate, {80, 30, 15});
  const int fillet = FaceAt(round, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  KYM_FACE_change_s unknown;
  unknown.token = 50046;
  // Has to outlive the table, because the change made from it holds a pointer.
  KYM_FACE_change_blend_o_s noNumber{.radius = std::nan("")};
  KYM_FACE_change_s unsized = Blended();
  unsized.options = &noNumber;
  // Besides clashes the rows cover sizes that are not numbers, tags that are no faces, and faces
  // given more than once. In the last one the first body could be changed and the second could
  // not, and then neither may be.
  const struct {
    const char* what;
    std::vector<Wish> wishes;
    int code;
  } cases[] = {
      {"hole into the next one", {{wall, Moved(23, 0, 0)}}, KYM::Error::Clash},
      {"hole out of the plate", {{wall, Moved(-50, 0, 0)}}, KYM::Error::Clash},
      {"hole across the rim", {{wall, Moved(-27, 0, 0)}}, KYM::Error::Clash},
      {"pocket through the bottom", {{floor, Moved(0, 0, -20)}}, KYM::Error::Clash},
      {"round boss through the bottom", {{FaceAt(plate, {80, 50, 30}), Moved(0, 0, -35)}}, KYM::Error::Clash},
      {"top below the bottom", {{top, Moved(0, 0, -30)}}, KYM::Error::Clash},
      {"side that comes to cut off the tip of a boss",
       {{FaceAt(bossed, {100, 30, 10}), Transformed(Transform::Rotation({100, 30, 25}, {0, 1, 0}, kPi / 2))}},
       KYM::Error::CannotRebuild},
      {"fillet too large", {{fillet, Blended(25)}}, KYM::Error::BlendDoesNotFit},
      {"fillet without a size", {{fillet, unsized}}, KYM::Error::BlendDoesNotFit},
      {"fillet below nothing", {{fillet, Blended(-1)}}, KYM::Error::BlendDoesNotFit},
      {"fillet that lets go of its faces", {{lip, Offset(-0.5)}}, KYM::Error::CannotRebuild},
      {"top that cuts its fillet off aslant",
       {{TopFace(other), Transformed(kernel::Transform::Rotation({50, 30, 10}, Unit({1, 2, 3}), 0.02))}},
       KYM::Error::Clash},
      {"leaning that could go to either side",
       {{top, Tapered({0, 0, 1}, 0.1, EdgeAt(plate, {100, 30, 20}))}},
       KYM::Error::CannotRebuild},
      {"no distance", {{top, Offset(std::nan(""))}}, KYM::Error::CannotRebuild},
      {"unknown change", {{top, unknown}}, KYM::Error::CannotRebuild},
      {"face patched twice",
       {{top, Patched(MakeSheetAt(24))}, {top, Patched(MakeSheetAt(25))}},
       KYM::Error::GivenTwice},
      {"face patched and changed twice",
       {{top, Moved(0, 0, 1)}, {top, Patched(MakeSheetAt(24))}, {top, Offset(1)}},
       KYM::Error::GivenTwice},
      {"no face", {{plate, Moved(0, 0, 1)}}, KYM::Error::WrongEntity},
      {"face given twice", {{top, Moved(0, 0, 1)}, {top, Moved(0, 0, 1)}}, KYM::Error::GivenTwice},
      {"second of two bodies",
       {{top, Moved(0, 0, 1)}, {FaceAt(other, {0, 30, 10}), Moved(110, 0, 0)}},
       KYM::Error::Clash},
  };
  // All three bodies are compared together, so a row that harms a body other than its own is found
  // as well.
  const std::string before = Dump(plate) + Dump(round) + Dump(other);
  for (const auto& c : cases) {
    Fates fates;
    EXPECT_EQ(c.code, Change(c.wishes, &fates)) << c.what;
    EXPECT_TRUE(fates.empty()) << c.what;
    EXPECT_EQ(before, Dump(plate) + Dump(round) + Dump(other)) << c.what;
    // A small move there and back on the same plate shows that a refusal leaves nothing behind
    // that would stop later changes. It also restores the plate for the next row.
    EXPECT_EQ(0, Change({{wall, Moved(1, 0, 0)}})) << c.what;
    EXPECT_EQ(0, Change({{wall, Moved(-1, 0, 0)}})) << c.what;
  }
}

// Whether a change is done or refused, it costs no more than so many plain moves of the same face.
TEST_F(FaceChange, CostsNoMoreThanManyMoves) {
  const Vec3 top{5, 5, 20}, side{35, 30, 30}, along{0, 1, 0};
  const struct {
    const char* what;
    int ribs;
    Vec3 face, out;
    KYM_FACE_change_s change;
  } cases[] = {
      {"plate tilted", 1, top, {0, 0, 1}, Transformed(Transform::Rotation(top, along, kPi / 180))},
      {"plate tilted askew", 1, top, {0, 0, 1}, Transformed(Transform::Rotation(top, Unit({1, 2, 0}), kPi / 180))},
      {"plate above the ribs", 1, top, {0, 0, 1}, Moved(0, 0, 50)},
      {"plate with three ribs tilted", 3, top, {0, 0, 1}, Transformed(Transform::Rotation(top, along, kPi / 180))},
      {"side of a rib tilted", 1, side, {1, 0, 0}, Transformed(Transform::Rotation({35, 30, 20}, along, 0.02))},
      {"side of a rib past the other one", 1, side, {1, 0, 0}, Moved(-15, 0, 0)},
  };
  for (const auto& c : cases) {
    // Counts the kernel's own work and not the time, so the limit does not depend on the machine.
    // Each count starts from a fresh plate. The code that Change returns is left aside, since
    // refused changes are to be as cheap.
    const auto workOf = [&](const KYM_FACE_change_s& change) {
      const RibbedPlate plate = MakeRibbedPlate(c.ribs);
      std::vector<Wish> wishes{{FaceAt(plate.body, c.face), change}};
      for (const int fillet : plate.fillets) wishes.push_back({fillet, Blended()});
      const long long before = workDone;
      Change(wishes);
      return workDone - before;
    };
    // The measure is a move by 1 straight out of the same face, with the same fillets following.
    EXPECT_LT(workOf(c.change), 120 * workOf(Moved(c.out.x, c.out.y, c.out.z))) << c.what;
  }
}

// A side with a fillet goes past a pocket of the top. The pocket goes, unless the caller wants nothing taken out.
TEST_F(FaceChange, TakesOutWhatABlendPassesIfItMay) {
  // Takes no notice of what clashes and answers that the change is to stop. It captures nothing,
  // so it can serve as a plain function pointer.
  const KYM_clash_cb stop = [](int, int, int*, int, int*, int, int*, void*, int* behaviour) {
    *behaviour = KYM::ClashBehaviour::Stop;
  };
  const struct {
    const char* what;
    int growingFaces;
    KYM_clash_cb clash;
    bool isDone;
  } cases[] = {
      {"as it comes", KYM::GrowingFaces::Automatic, nullptr, true},
      {"none grow", KYM::GrowingFaces::None, nullptr, false},
      {"growing fails", KYM::GrowingFaces::Fail, nullptr, false},
      {"stopped", KYM::GrowingFaces::Automatic, stop, false},
  };
  for (const auto& c : cases) {
    const int body = MakePlate({.pockets = {{85, 20, 10, 10, 5}}});
    ASSERT_TRUE(RoundEdges(body, {{100, 30, 20}}, 2));
    // The fillet has radius 2 and its centre at x 98 and z 18; sqrt(2) farther in both directions
    // is the middle of its arc.
    const int side = FaceAt(body, {100, 30, 5}), fillet = FaceAt(body, {98 + std::sqrt(2), 30, 18 + std::sqrt(2)});
    const std::string before = Dump(body);
    KYM_FACE_change_o_s options;
    options.growingFaces = c.growingFaces, options.clash = c.clash;
    const int code = Change({{side, Moved(-40, 0, 0)}, {fillet, Blended()}}, nullptr, &options);
    EXPECT_EQ(c.isDone ? 0 : KYM::Error::Clash, code) << c.what;
    if (c.isDone) {
      EXPECT_EQ(7, CountFaces(body)) << c.what;
      // The side goes from 100 to 60 and passes the pocket between 80 and 90. A block of 60 x 60 x
      // 20 is left, less what the fillet of radius 2 takes off, with 6 faces and the fillet.
      EXPECT_NEAR(72000 - 4 * (1 - kPi / 4) * 60, Volume(body), 1e-6) << c.what;
    } else {
      EXPECT_EQ(before, Dump(body)) << c.what;
    }
  }
}

// Whatever is dragged anywhere: the body stays sound, and while it keeps its faces the way back restores it.
TEST_F(FaceChange, StaysSoundUnderAnyDrag) {
  // A fixed seed, so that a failing round can be repeated. The messages name the number of the
  // round and the way of the drag.
  std::mt19937 random(7);
  const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  int done = 0;
  for (int i = 0; i < 300; ++i) {
    const int body = i % 3 == 0   ? MakeProfile({{0, 0}, {100, 0}, {100, 10}, {60, 10}, {60, 20}, {30, 20}, {0, 30}})
                     : i % 3 == 1 ? MakePlate({.holes = {{20, 30, 5}},
                                               .roundBosses = {{70, 15, 8, 10}},
                                               .pockets = {{70, 45, 20, 10, 5}},
                                               .bosses = {{40, 30, 10, 10, 5}}})
                                  : MakeFilletBlock(5);
    int count = 0, *faces = nullptr, faults = 0;
    ASSERT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
    // The tag is picked before the array from the kernel is given back, and only count is used
    // later.
    const int face = faces[std::uniform_int_distribution(0, count - 1)(random)];
    BX_MEMORY_free(faces);
    const Vec3 by{between(-40, 40), between(-40, 40), between(-15, 15)};
    const std::string before = Dump(body);
    const int code = Change({{face, Moved(by.x, by.y, by.z)}});
    // Asked before it is known whether the change was done, since the body has to be sound in
    // either case.
    ASSERT_EQ(0, BX_BODY_check(body, nullptr, &faults, nullptr));
    EXPECT_EQ(0, faults) << i << " by " << by.x << " " << by.y << " " << by.z << "\n" << before;
    EXPECT_GT(Volume(body), 0) << i;
    if (code != 0) {
      EXPECT_EQ(before, Dump(body)) << i;
    } else if (CountFaces(body) == count && Change({{face, Moved(-by.x, -by.y, -by.z)}}) == 0) {
      EXPECT_EQ(before, Dump(body)) << i << " by " << by.x << " " << by.y << " " << by.z;
      ++done;
    }
    EXPECT_EQ(0, BX_ENTITY_delete(1, &body));
  }
  // Without this the test would pass even if nearly all drags were refused. More than a third of
  // the 300 must go there and back.
  EXPECT_GT(done, 100);
}

}  // namespace
