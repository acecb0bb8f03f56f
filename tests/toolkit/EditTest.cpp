/*
 * Runs the edits that delete faces, cut or copy them out, paste them elsewhere, hollow a body, or
 * split and rejoin bodies, and holds the results against figures worked out by hand. A test
 * usually builds a body from simple shapes, finds its faces by a point or a box, makes the edit,
 * and compares volume, face count or the text of Dump with what a directly built body gives. Faces
 * that are cut or copied become a tool body, which is then pasted at a place given by a transform,
 * 0 for no motion. Where a call has to fail, a dump taken before it often shows that the body
 * stayed as it was. The order matters: faces and dumps are taken before the edit, since an edit
 * can end the life of a face.
 */
#include "Changing.h"
#include "support/FoldedSheets.h"
#include "support/KernelAsk.h"
#include "support/Turned.h"
#include "toolkit/change/reading/Joining.h"

using namespace kernel;

namespace {

// The fixtures here are empty. They group the tests by the kind of edit and get what they share,
// such as the switch checksBodies, from KernelTest.
class FaceDelete : public KernelTest {};

// The faces of a body whose boxes lie in a box.
std::vector<int> FacesWithin(int body, const Vec3& low, const Vec3& high) {
  std::vector<int> within;
  for (const int face : FacesIn(body)) {
    BX_BOX_s box;
    // A fatal assertion needs a function without a result, so a query that fails is noted here and
    // the loop goes on.
    EXPECT_EQ(0, BX_TOPOL_find_box(face, &box));
    bool isIn = true;
    // The margin of 1e-6 lets a face count that lies exactly in a side of the box, as a flat top
    // at z = 20 does with a box that begins at 20. A face that is partly outside is left out,
    // which some tests use to leave a fillet or a bore behind.
    for (int i = 0; i < 3; ++i) isIn = isIn && box.low.coord[i] > low[i] - 1e-6 && box.high.coord[i] < high[i] + 1e-6;
    if (isIn) within.push_back(face);
  }
  return within;
}

TEST_F(FaceDelete, ClosesTheGap) {
  const auto plate = [] {
    // Seventeen faces: six of the block, one of the hole, five of the pocket and five of the boss.
    // So 16 stay without the hole, and 12 without the pocket or the boss.
    return MakePlate({.holes = {{80, 45, 5}}, .pockets = {{85, 20, 10, 10, 5}}, .bosses = {{30, 30, 20, 20, 10}}});
  };
  // Eight faces, six along the outline and two at the ends. Without the two of the step the block
  // has its six again.
  const auto step = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 10}, {60, 10}, {60, 20}, {0, 20}}); };
  const auto fillet = [] { return MakeFilletBlock(5); };
  const auto chamfer = [] { return MakeChamferBlock(5); };
  const auto rounded = [] {
    const int body = MakeBlock();
    EXPECT_TRUE(RoundEdges(body, {{100, 30, 20}, {50, 0, 20}, {0, 30, 20}, {50, 60, 20}}, 5));
    return body;
  };
  // The hole takes 25π · 20 = 500π and the pocket 10 · 10 · 5 = 500, while the boss adds 20 · 20 ·
  // 10 = 4000. Deleting one of them changes the volume by just its own term.
  const double hole = kPi * 500, plain = 120000 - hole - 500 + 4000;
  // Along an edge a fillet of radius 5 takes away a square less a quarter disc, 25 − 25π/4. Where
  // two meet, both count the same corner piece, the integral of (5 − √(25 − z²))² from 0 to 5, or
  // 125(5/3 − π/2), so it is added back. Without the fillet that is 100 long, 60 + 100 + 60 = 220
  // of edge and two such corners stay.
  const double off = 25 * (1 - kPi / 4), mitre = 125 * (5.0 / 3 - kPi / 2);  // of a fillet, and where two meet
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 low, high;
    double volume;
    int faces;
  } cases[] = {
      {"hole", plate, {70, 40, 0}, {90, 50, 20}, plain + hole, 16},
      {"pocket", plate, {80, 15, 15}, {90, 25, 20}, plain + 500, 12},
      {"boss", plate, {20, 20, 20}, {40, 40, 30}, plain - 4000, 12},
      {"fillet", fillet, {95, 0, 15}, {100, 60, 20}, 120000, 6},
      {"one fillet of four", rounded, {0, 0, 15}, {100, 5, 20}, 120000 - 220 * off + 2 * mitre, 9},
      {"chamfer", chamfer, {95, 0, 15}, {100, 60, 20}, 120000, 6},
      {"step", step, {60, 0, 10}, {100, 60, 20}, 120000, 6},
  };
  for (const auto& c : cases) {
    const int body = c.make();
    const std::vector<int> faces = FacesWithin(body, c.low, c.high);
    // Has to be taken before the call: what is deleted can no longer be found on the body
    // afterwards, but the tracking is judged against both states.
    const std::set<int> before = EntitiesOf({body});
    KYM_ENTITY_track_r_s tracking;
    EXPECT_EQ(0, KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), nullptr, &tracking)) << c.what;
    ExpectTold(before, EntitiesOf({body}), tracking);
    // Frees what the call has put into the record; each case has a record of its own.
    KYM_ENTITY_track_r_f(&tracking);
    EXPECT_NEAR(c.volume, Volume(body), 1e-5) << c.what;
    EXPECT_EQ(c.faces, static_cast<int>(FacesIn(body).size())) << c.what;
  }
}

// Plates of one width meet where their bend was, also when one is narrower than what it stands on. Between others each
// gets an end.
TEST_F(FaceDelete, TakesABendOut) {
  // The bend is a quarter of a ring between the radii 3 and 5, π/4 · (25 − 9) = 4π. The square
  // corner that replaces it is 5² − 3² = 16, so a unit of length gains 16 − 4π ≈ 3.43.
  const double cross = 4 * kPi;  // of the bend; that of the corner is 16
  const struct {
    FoldedFlange flange;
    double more;  // for the length of the bend
    int faces;
  } cases[] = {
      {{1, 0, 60, 0, 60}, 16 - cross, 10}, {{1, 5, 50, 5, 50}, 16 - cross, 12}, {{1, 5, 50, 10, 45}, -cross, 12}};
  for (const auto& [flange, more, faces] : cases) {
    const int body = MakeFoldedSheet(100, 60, {flange});
    const double before = Volume(body), length = flange.bendTo - flange.bendFrom, diagonal = std::sqrt(0.5);
    // The bend runs about the line x = 100, z = 5. Points at 45° on the radii 3 and 5 lie on its
    // inner and outer side, and the radius 4, halfway through the sheet, finds its two ends.
    std::vector<int> bend;
    for (const double radius : {3.0, 5.0})
      bend.push_back(FaceAt(body, {100 + radius * diagonal, 30, 5 - radius * diagonal}));
    for (const double end : {flange.bendFrom, flange.bendTo})
      bend.push_back(FaceAt(body, {100 + 4 * diagonal, end, 5 - 4 * diagonal}));
    const std::set<int> all = EntitiesOf({body});
    KYM_ENTITY_track_r_s tracking;
    EXPECT_EQ(0, KYM_FACE_delete(4, bend.data(), nullptr, &tracking)) << flange.from;
    ExpectTold(all, EntitiesOf({body}), tracking);
    KYM_ENTITY_track_r_f(&tracking);
    EXPECT_NEAR(length * more, Volume(body) - before, 1e-6) << flange.from;
    EXPECT_EQ(faces, static_cast<int>(FacesIn(body).size())) << flange.from;
    // In the last case the plates do not grow together. They are two blocks of six faces each, and
    // there is no corner that could be rounded again.
    if (more < 0) continue;
    // The new bend just reaches the sides of the base.
    EXPECT_TRUE(RoundEdges(body, {{103, 30, 2}}, 3) && RoundEdges(body, {{105, 30, 0}}, 5)) << flange.from;
    // The inner edge gets 3 and the outer one 5, both about the old line of the bend, so the sheet
    // is 2 thick there as before and has its old volume.
    EXPECT_NEAR(before, Volume(body), 1e-6) << flange.from;
  }
}

// Two blocks on a pin: without it two pieces are left. With a second pin they stay one.
TEST_F(FaceDelete, LeavesAsManyPiecesAsHangTogether) {
  // The lower block goes from z = 0 to 10 and the upper one from 20 to 30, and just the pins join
  // them. The body is built face by face, so that the blocks and pins are one solid from the
  // start.
  for (const int pins : {1, 2}) {
    NetBuilder builder(BX::BodyType::Solid);
    const auto block = [&](double low, double high) {
      const Vec3 base[] = {{0, 0, low}, {40, 0, low}, {40, 20, low}, {0, 20, low}};
      std::vector<Vec3> top(std::begin(base), std::end(base));
      for (Vec3& p : top) p.z = high;
      // Along the bottom edge and back along the top, so that the sides look outwards. The bottom
      // below is listed in reverse for the same reason.
      for (int i = 0; i < 4; ++i) builder.Polygon(std::array{base[i], base[(i + 1) % 4], top[(i + 1) % 4], top[i]});
      // The index that the bottom is about to get. The top comes right after it, at first + 1.
      const std::size_t first = builder.net.faces.size();
      builder.Polygon(std::vector<Vec3>(std::rbegin(base), std::rend(base)));
      builder.Polygon(top);
      return first;
    };
    // The pins stand on the top of the lower block and end at the bottom of the upper one, so the
    // first index is moved on by one and the second is not.
    const std::size_t lower = block(0, 10) + 1, upper = block(20, 30);
    for (int pin = 0; pin < pins; ++pin) {
      // The axes of the pins are at x = 10 and x = 30, both well within the blocks, which are 40
      // long.
      const Vec3 low{10.0 + 20 * pin, 10, 10}, high = low + Vec3{0, 0, 10};
      builder.Face(MakeCylinder(Frame(low, {0, 0, 1}), 3), true,
                   {{builder.Ring(low, 3)}, {builder.Ring(high, 3, false)}});
      // Each ring is used twice in opposite directions, once at an end of the pin's wall and once
      // as an inner loop in the face of a block. In a closed solid an edge needs both uses.
      builder.net.faces[lower].loops.push_back({.fins = {builder.Ring(low, 3, false)}});
      builder.net.faces[upper].loops.push_back({.fins = {builder.Ring(high, 3)}});
    }
    const int body = builder.Commit(), wall = FaceAt(body, {13, 10, 15});
    ASSERT_EQ(0, KYM_FACE_delete(1, &wall, nullptr, nullptr));
    // Each block has 40 · 20 · 10 = 8000, and a pin that still stands has 9π · 10 = 90π.
    EXPECT_NEAR(2 * 8000 + (pins - 1) * 90 * kPi, Volume(body), 1e-6);
    int count = 0;
    ASSERT_EQ(0, BX_BODY_ask_regions(body, &count, nullptr));
    EXPECT_EQ(pins == 1 ? 3 : 2, count) << "the outside, and one for each piece";
  }
}

// A hollow that is still closed makes a solid of what is left, and that may not end in an open side.
TEST_F(FaceDelete, LeavesNoSolidOpen) {
  const int body = MakeBlock();
  // The options are left as they are, so no face is pierced and the hollow has an outer and an
  // inner skin without a way between them.
  const KYM_BODY_hollow_o_s hollow;
  ASSERT_EQ(0, KYM_BODY_hollow(body, 0, 2, 1e-6, &hollow, nullptr));
  KYM_FACE_delete_o_s options;
  options.heal = KYM::Heal::LeaveLaminar;
  const std::string before = Dump(body);
  // With walls that are 2 thick, 20 is the top of the outer skin and 18 that of the inner one.
  // Whichever is opened, the other skin stays closed.
  for (const double z : {20.0, 18.0}) {
    const int face = FaceAt(body, {50, 30, z});
    EXPECT_EQ(KYM::Error::CannotHeal, KYM_FACE_delete(1, &face, &options, nullptr)) << z;
    EXPECT_EQ(before, Dump(body)) << z;
  }
}

// What ends at a deleted face and else in the open is no leftover of that.
TEST_F(FaceDelete, LeavesTheRestOfASheet) {
  for (const bool withBlend : {false, true})
    for (const Vec3& place : {Vec3{50, 30, 20}, {20, 30, 0}}) {
      const int body = MakeBentSheet().body, face = FaceAt(body, place);
      // The sheet is two flat faces with a fillet between them. Without one flat face two faces
      // are left, or just one where the fillet that depends on it goes as well.
      const KYM_FACE_delete_o_s options{.dependentBlends = withBlend};
      EXPECT_EQ(0, KYM_FACE_delete(1, &face, &options, nullptr));
      EXPECT_EQ(withBlend ? 1 : 2, static_cast<int>(FacesIn(body).size())) << place.x;
    }
}

// The top of a block leaves walls that never meet.
TEST_F(FaceDelete, HealsAsAsked) {
  const struct {
    int heal, code, faces, type;
    double volume;
  } cases[] = {
      {KYM::Heal::CloseOrCap, KYM::Error::CannotHeal, 6, BX::BodyType::Solid, 120000},
      {KYM::Heal::PlanarCap, 0, 6, BX::BodyType::Solid, 120000},
      {KYM::Heal::LeaveOpen, KYM::Error::CannotHeal, 6, BX::BodyType::Solid, 120000},
      {KYM::Heal::CapsOnly, KYM::Error::CannotHeal, 6, BX::BodyType::Solid, 120000},
      {KYM::Heal::LeaveLaminar, 0, 5, BX::BodyType::Sheet, 0},
  };
  for (const auto& c : cases) {
    // The top is looked up anew for each case, as the body of the case before may have lost its
    // own.
    const int body = MakeBlock(), top = TopFace(body);
    const std::string before = Dump(body);
    KYM_FACE_delete_o_s options;
    options.heal = c.heal;
    EXPECT_EQ(c.code, KYM_FACE_delete(1, &top, &options, nullptr)) << c.heal;
    int type = 0;
    EXPECT_EQ(0, BX_BODY_ask_type(body, &type));
    EXPECT_EQ(c.type, type) << c.heal;
    EXPECT_EQ(c.faces, static_cast<int>(FacesIn(body).size())) << c.heal;
    // A volume above 0 marks the cases that end as a whole block. The planar cap is one of them:
    // the new top lies where the old one was, and the dump does not tell them apart.
    if (c.volume > 0) {
      EXPECT_EQ(before, Dump(body)) << c.heal;
    }
    BX_LOGICAL_t isThere = 0;
    EXPECT_EQ(0, BX_ENTITY_is(top, &isThere));
    // The old top lives on just where the call has failed. A cap is a new face, even if it lies in
    // the same plane.
    EXPECT_EQ(c.code != 0, isThere != 0) << c.heal;
  }

  const int body = MakeBlock();
  // With all faces named there is nothing left to heal, and the body itself goes with them.
  const std::vector<int> all = FacesIn(body);
  KYM_ENTITY_track_r_s tracking;
  EXPECT_EQ(0, KYM_FACE_delete(6, all.data(), nullptr, &tracking));
  // Six faces, twelve edges and eight vertices: the tracking has to tell of all that went, not
  // just of the faces that were named.
  EXPECT_EQ(6 + 12 + 8, tracking.count);
  KYM_ENTITY_track_r_f(&tracking);
  BX_LOGICAL_t isLive = 1;
  EXPECT_EQ(0, BX_ENTITY_is(body, &isLive));
  EXPECT_FALSE(isLive);
}

// Two bosses go: where one stood there is a dome afterwards, though the plane would close both gaps. That may look
// either way.
TEST_F(FaceDelete, CapsEachGapWithTheSurfaceMeantForIt) {
  for (const double up : {1, -1}) {
    const int plate = MakePlate({.roundBosses = {{20, 30, 5, 10}, {60, 30, 5, 10}}});
    // Side and top of the first boss, then those of the second. The groups below point into this
    // array, so the order counts.
    int faces[] = {FaceAt(plate, {25, 30, 25}), FaceAt(plate, {20, 30, 30}), FaceAt(plate, {65, 30, 25}),
                   FaceAt(plate, {60, 30, 30})};
    const BX_PLANE_sf_s level{{{{0, 0, 20}}, {{0, 0, up}}}};
    // The centre lies 3 below the top of the plate, so the ball meets that in a circle of radius
    // √(34 − 9) = 5, which is just the foot of the boss.
    const BX_SPHERE_sf_s ball{{{{60, 30, 17}}}, std::sqrt(34.0)};
    int surfaces[2] = {};
    ASSERT_EQ(0, BX_PLANE_create(&level, &surfaces[0]));
    ASSERT_EQ(0, BX_SPHERE_create(&ball, &surfaces[1]));
    // Group i is closed by surfaces[i]: the first two faces by the plane and the other two by the
    // ball.
    BX_ENTITY_array_s capped[] = {{faces, 2}, {faces + 2, 2}};
    KYM_FACE_delete_o_s options;
    options.heal = KYM::Heal::CapsOnly;
    options.cappingSurfaceCount = 2, options.cappingSurfaces = surfaces, options.cappedFaces = capped;
    EXPECT_EQ(0, KYM_FACE_delete(4, faces, &options, nullptr)) << up;
    const double height = ball.radius - 3;
    // The part of the ball above the plate: with R ≈ 5.831 and a height h of R − 3 ≈ 2.831, πh²(R
    // − h/3) gives about 123.05.
    EXPECT_NEAR(120000 + kPi * height * height * (ball.radius - height / 3), Volume(plate), 1e-6) << up;
  }
}

// A round wall that a drill or a cutter went through becomes whole again, out of a bore as round a shaft.
TEST_F(FaceDelete, CapsARoundWallAllRoundIt) {
  // Turns the axis of the tool from z to x and starts it at x = −30. A drill that is 60 long then
  // goes right through the shaft of radius 20, at half its height.
  const Transform across = Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(Transform::Translation({-30, 0, 50}));
  const struct {
    int body, tool;
    Transform place;
    // A point on each face that the tool leaves behind: the wall of a bore, the two ends and the
    // bottom of a cut, or floor, ceiling and wall of a groove within a hole.
    std::vector<Vec3> gone;
    BX_CYL_sf_s wall;
  } cases[] = {
      {MakeCylinder(20, 100), MakeCylinder(4, 60), across, {{0, 4, 50}}, {{{{0, 0, 0}}}, 20}},
      {MakeCylinder(20, 100),
       MakeBlock(40, 60, 20),
       Transform::Translation({-10, -30, 40}),
       {{0, 0, 40}, {0, 0, 60}, {-10, 0, 50}},
       {{{{0, 0, 0}}}, 20}},
      {MakePlate({.holes = {{50, 30, 5}}}),
       MakeCylinder(8, 4),
       Transform::Translation({50, 30, 8}),
       {{57, 30, 8}, {57, 30, 12}, {58, 30, 10}},
       {{{{50, 30, 0}}}, 5}},
  };
  for (const auto& [body, tool, place, gone, wall] : cases) {
    // Measured before the tool cuts into the body, since the cap has to bring back just this
    // volume.
    const double whole = Volume(body);
    KYM_BODY_paste_o_s pasting;
    pasting.type = KYM::PasteType::Subtract;
    ASSERT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(place), &pasting, nullptr));
    std::vector<int> faces;
    for (const Vec3& p : gone) faces.push_back(FaceAt(body, p));
    int surface = 0;
    ASSERT_EQ(0, BX_CYL_create(&wall, &surface));
    BX_ENTITY_array_s capped{faces.data(), static_cast<int>(faces.size())};
    KYM_FACE_delete_o_s options;
    options.heal = KYM::Heal::CapsOnly;
    // One group and one surface: all faces of the gap together give way to a piece of the wall's
    // own cylinder.
    options.cappingSurfaceCount = 1, options.cappingSurfaces = &surface, options.cappedFaces = &capped;
    EXPECT_EQ(0, KYM_FACE_delete(capped.count, faces.data(), &options, nullptr)) << gone.size();
    EXPECT_NEAR(whole, Volume(body), 1e-6) << gone.size();
  }
}

// They go on in each other. One had been cut by a side of the slot.
TEST_F(FaceDelete, LeavesAllHolesThatASlotHadCrossed) {
  // The third hole has its axis at y = 11 and the radius 3, so it reaches from 8 to 14 and lies
  // across the side of the slot at y = 10.
  const int body = MakePlate({.holes = {{20, 30, 5}, {50, 30, 4}, {35, 11, 3}}});
  const auto cut = [body](int tool, const Vec3& at) {
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Subtract;
    ASSERT_EQ(0, KYM_BODY_paste(body, tool, Moved(at.x, at.y, at.z).transform, &options, nullptr));
  };
  // A square hole. The tool goes 1 beyond the plate above and below, so that none of its faces
  // falls into one of the plate's.
  cut(MakeBlock(10, 10, 22), {75, 25, -1});
  // Taken after the square hole and before the slot, so this is the state that the deletion has to
  // restore.
  const std::string whole = Dump(body);
  cut(MakeBlock(102, 40, 6), {-1, 10, 7});
  // Floor, ceiling and the side at y = 50, then the side at y = 10 twice, since the third hole
  // splits that into a left and a right piece.
  std::vector<int> slot;
  for (const Vec3& place : {Vec3{1, 30, 7}, {1, 30, 13}, {1, 50, 10}, {1, 10, 10}, {99, 10, 10}})
    slot.push_back(FaceAt(body, place));
  KYM_FACE_delete_o_s options;
  EXPECT_EQ(0, KYM_FACE_delete(static_cast<int>(slot.size()), slot.data(), &options, nullptr));
  EXPECT_EQ(whole, Dump(body));
}

// A hollow plate has a wall about its hole, and its boss is hollow too: without these, the hole and the inside of the
// boss would stand in the open.
TEST_F(FaceDelete, KeepsTheWallsOfHollows) {
  for (const bool isOpen : {false, true}) {
    const int plate = MakePlate({.holes = {{20, 30, 5}}, .roundBosses = {{60, 30, 8, 12}}});
    int side = FaceAt(plate, {0, 30, 10});
    KYM_BODY_hollow_o_s options;
    // False and true give a count of 0 and 1, so in the closed case the pointer is set but no face
    // is pierced.
    options.piercedCount = isOpen, options.pierced = &side;
    ASSERT_EQ(0, KYM_BODY_hollow(plate, 0, 2, 1e-6, &options, nullptr));
    // Side and top of the boss outside, and the wall that the hollowing has put round the hole, 5
    // + 2 = 7 from its axis and so at x = 27.
    const int boss[] = {FaceAt(plate, {68, 30, 25}), FaceAt(plate, {60, 30, 32})}, wall = FaceAt(plate, {27, 30, 10});
    EXPECT_EQ(KYM::Error::CannotHeal, KYM_FACE_delete(2, boss, nullptr, nullptr)) << isOpen;
    EXPECT_EQ(KYM::Error::CannotHeal, KYM_FACE_delete(1, &wall, nullptr, nullptr)) << isOpen;
    // The boss outside at 68 and 32 and inside at 66 and 30, and both sides of the wall round the
    // hole. Named together they leave a plain hollow plate.
    const int all[] = {
        boss[0], boss[1], FaceAt(plate, {66, 30, 25}), FaceAt(plate, {60, 30, 30}), wall, FaceAt(plate, {25, 30, 10})};
    EXPECT_EQ(0, KYM_FACE_delete(6, all, nullptr, nullptr)) << isOpen;
    // The inside of the closed plate is 96 · 56 · 16. Open at x = 0 it runs on to that side and is
    // 98 long.
    EXPECT_NEAR(120000 - (isOpen ? 98 : 96) * 56 * 16, Volume(plate), 1e-6) << isOpen;
  }
}

// Where a fillet goes out of a chain, those before and behind it run on until they meet.
TEST_F(FaceDelete, RunsAChainOfFilletsIntoTheGap) {
  const int body = MakeBlock();
  ASSERT_TRUE(RoundEdges(body, {{100, 0, 10}, {100, 60, 10}, {0, 0, 10}, {0, 60, 10}}, 8));
  // Seen from above, a rounded corner is an arc of radius 8 about (8, 8), and its middle lies at 8
  // − 8√½ ≈ 2.34 in both directions. The edge round the top has arcs of its own there, each of
  // which needs a point.
  const double low = 8 * (1 - std::sqrt(0.5)), high = 60 - low, far = 100 - low;
  ASSERT_TRUE(RoundEdges(body,
                         {{50, 0, 20},
                          {100, 30, 20},
                          {50, 60, 20},
                          {0, 30, 20},
                          {low, low, 20},
                          {far, low, 20},
                          {far, high, 20},
                          {low, high, 20}},
                         3));
  // Fillets of radius 3 reach from 17 to 20. The straight ones run far beyond 8 in x or y, so the
  // box catches just the one round this corner.
  const std::vector<int> fillet = FacesWithin(body, {0, 0, 17}, {8, 8, 20});
  ASSERT_EQ(1u, fillet.size());
  const double before = Volume(body);
  EXPECT_EQ(0, KYM_FACE_delete(1, fillet.data(), nullptr, nullptr));
  EXPECT_NEAR(11.1757, Volume(body) - before, 1e-3);
}

// With every edge round, or with fillets that rest on others, nothing but a few planes stays.
TEST_F(FaceDelete, TakesOffAllFilletsAtOnce) {
  const int block = MakeRoundBlock(3), plain = MakeBlock();
  std::vector<int> fillets;
  // Sorted by the class of the surface. A block with all its edges round has six planes; the rest
  // are twelve fillets along edges and eight at corners, 20 in all.
  for (const int face : FacesIn(block)) {
    int surface = 0, cls = 0;
    EXPECT_EQ(0, BX_FACE_ask_surf(face, &surface));
    EXPECT_EQ(0, BX_ENTITY_ask_class(surface, &cls));
    if (cls != BX_CLASS_plane) fillets.push_back(face);
  }
  ASSERT_EQ(20u, fillets.size());
  EXPECT_EQ(0, KYM_FACE_delete(20, fillets.data(), nullptr, nullptr));
  EXPECT_EQ(Dump(plain), Dump(block));

  const RibbedPlate plate = MakeRibbedPlate(2);
  EXPECT_EQ(0, KYM_FACE_delete(static_cast<int>(plate.fillets.size()), plate.fillets.data(), nullptr, nullptr));
  // The 120000 of the plate and 12000 for what stands on it, with no trace of the fillets.
  EXPECT_NEAR(100 * 60 * 20 + 2 * 10 * 40 * 15, Volume(plate.body), 1e-6);

  const BentSheet sheet = MakeBentSheet();
  EXPECT_EQ(0, KYM_FACE_delete(1, &sheet.fillet, nullptr, nullptr));
  // For a sheet the figure is an area: 60 by 80 once the two flat faces meet in an edge.
  EXPECT_NEAR(60 * 80, Volume(sheet.body), 1e-6);
}

class CutAndPaste : public KernelTest {};

// Faces that are cut out and pasted back leave the model they came from; with a motion between it is the one that a
// direct change gives.
TEST_F(CutAndPaste, GivesBackWhatItTook) {
  const auto plate = [] {
    return MakePlate({.holes = {{80, 45, 5}},
                      .roundBosses = {{15, 15, 5, 8}},
                      .pockets = {{85, 20, 10, 10, 5}},
                      .bosses = {{30, 40, 20, 20, 10}}});
  };
  const auto step = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 10}, {60, 10}, {60, 20}, {0, 20}}); };
  const auto rib = [] {
    return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {60, 20}, {60, 30}, {40, 30}, {40, 20}, {0, 20}});
  };
  const auto pin = [] {
    const int body = MakePlate({.roundBosses = {{30, 30, 10, 15}}});
    EXPECT_TRUE(RoundEdges(body, {{40, 30, 20}}, 3));
    return body;
  };
  // Between two parts of radius 16, a radius of 12 gives a neck and one of 20 a collar.
  const auto shaft = [](double radius) {
    return [radius] { return MakeTurned({{16, 0}, {16, 20}, {radius, 20}, {radius, 30}, {16, 30}, {16, 50}}); };
  };
  const auto hub = [] {
    NetBuilder builder(BX::BodyType::Solid);
    AddTurned(builder, {{30, 0}, {30, 10}, {12, 10}, {12, 25}});
    const Vec3 low{}, high{0, 0, 25};
    // AddTurned has put the lower end first and the upper one second. Both get a loop for the
    // bore, which the outline does not have.
    builder.net.faces[0].loops.push_back({.fins = {builder.Ring(low, 5)}});
    builder.net.faces[1].loops.push_back({.fins = {builder.Ring(high, 5, false)}});
    // The wall of a bore looks towards its axis, hence the reversed sense, and its rings run
    // against those in the two ends.
    builder.Face(MakeCylinder(Frame(), 5), false, {{builder.Ring(low, 5, false)}, {builder.Ring(high, 5)}});
    return builder.Commit();
  };
  const struct {
    const char* what;
    std::function<int()> make;
    // The box between low and high picks what is cut. It leaves out the foot of the pin, which
    // reaches from z = 20 to 23, and the bore of the hub, which goes from 0 to 25, so the cut has
    // to cope with such neighbours.
    Vec3 low, high, by;
    // A point on the fillet before the move. Its arc has the radius 3 about x = 43, z = 23, and
    // the middle of that is at (40.88, 20.88).
    std::optional<Vec3> blend = {};  // that follows
  } cases[] = {
      {"boss", plate, {20, 30, 20}, {40, 50, 30}, {5, -7, 0}},
      {"round boss", plate, {10, 10, 20}, {20, 20, 28}, {3, 4, 0}},
      {"pocket", plate, {80, 15, 15}, {90, 25, 20}, {-20, 0, 0}},
      {"hole", plate, {75, 40, 0}, {85, 50, 20}, {-10, -5, 0}},
      {"step", step, {60, 0, 10}, {100, 60, 20}, {-7, 0, 2}},
      {"rib", rib, {40, 0, 20}, {60, 60, 30}, {15, 0, 0}},
      {"fillet", [] { return MakeFilletBlock(5); }, {95, 0, 15}, {100, 60, 20}, {0, 0, 0}},
      {"pin with a rounded foot",
       pin,
       {20, 20, 22},
       {40, 40, 35},
       {20, 0, 0},
       Vec3{43 - 3 * std::sqrt(0.5), 30, 23 - 3 * std::sqrt(0.5)}},
      {"neck", shaft(12), {-20, -20, 20}, {20, 20, 30}, {0, 0, 5}},
      {"collar", shaft(20), {-20, -20, 20}, {20, 20, 30}, {0, 0, -5}},
      {"hub without its bore", hub, {-12, -12, 10}, {12, 12, 25}, {0, 0, 0}},
      {"counterbore without its bore", MakeCounterbored, {42, 22, 14}, {58, 38, 20}, {0, 0, 0}},
  };
  for (const auto& c : cases) {
    for (const bool isMoved : {false, true}) {
      const int body = c.make(), expected = c.make();
      const std::vector<int> faces = FacesWithin(body, c.low, c.high);
      const int count = static_cast<int>(faces.size());
      const KYM_FACE_change_s move = Moved(c.by.x, c.by.y, c.by.z);
      // Without a motion a fresh body is what must come out. With one, the same faces are moved by
      // a direct change, and a fillet at their foot has to be named as a blend there so that it is
      // made again.
      if (isMoved) {
        std::vector<Wish> wishes;
        for (const int face : FacesWithin(expected, c.low, c.high)) wishes.push_back({face, move});
        if (c.blend) wishes.push_back({FaceAt(expected, *c.blend), Blended()});
        ASSERT_EQ(0, Change(wishes)) << c.what;
      }
      int tool = 0;
      BX_LOGICAL_t isTool = 0;
      // Recorded before either edit, first for the body alone and then for body and tool, because
      // the cut spreads the entities over both.
      const std::set<int> whole = EntitiesOf({body});
      KYM_ENTITY_track_r_s cut, pasted;
      ASSERT_EQ(0, KYM_FACE_cut(count, faces.data(), nullptr, &tool, &cut)) << c.what;
      ExpectTold(whole, EntitiesOf({body, tool}), cut);
      KYM_ENTITY_track_r_f(&cut);
      // The faces that were cut out have to be accepted as a tool before they are used as one.
      EXPECT_EQ(0, KYM_BODY_is_paste_tool(tool, nullptr, &isTool));
      EXPECT_TRUE(isTool);
      const std::set<int> rest = EntitiesOf({body, tool});
      EXPECT_EQ(0, KYM_BODY_paste(body, tool, isMoved ? move.transform : 0, nullptr, &pasted)) << c.what << isMoved;
      ExpectTold(rest, EntitiesOf({body, tool}), pasted);
      KYM_ENTITY_track_r_f(&pasted);
      EXPECT_EQ(Dump(expected), Dump(body)) << c.what << isMoved;
    }
  }
}

// What was left open closes again with what had been cut out, and is a solid as before.
TEST_F(CutAndPaste, ClosesWhatWasLeftOpen) {
  const int body = MakePlate({.holes = {{80, 30, 5}}, .roundBosses = {{30, 30, 10, 15}}});
  ASSERT_TRUE(RoundEdges(body, {{40, 30, 20}}, 3));
  const std::string before = Dump(body);
  KYM_FACE_cut_o_s options;
  // The gap is not healed, so the body stays open until the tool comes back.
  options.heal = KYM::Heal::LeaveLaminar;
  // Both lists are made before the first pass. The wall of the hole can be named that early, as
  // the first cut and paste take away and bring back just the pin.
  for (const std::vector<int>& faces : {FacesWithin(body, {20, 20, 22}, {40, 40, 35}), {FaceAt(body, {85, 30, 10})}}) {
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_cut(static_cast<int>(faces.size()), faces.data(), &options, &tool, nullptr));
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, 0, nullptr, nullptr));
    EXPECT_EQ(before, Dump(body));
  }
}

// A rounded foot that does not fit where the pin is put is not left out unsaid.
TEST_F(CutAndPaste, KeepsItsBlendsOrFails) {
  const int body = MakePlate({.roundBosses = {{30, 30, 10, 15}}});
  ASSERT_TRUE(RoundEdges(body, {{40, 30, 20}}, 3));
  // The box begins at 22 and so misses the foot, which goes from 20 to 23. The fillet is not
  // named, but the tool has to remember it.
  const std::vector<int> faces = FacesWithin(body, {20, 20, 22}, {40, 40, 35});
  int tool = 0;
  ASSERT_EQ(0, KYM_FACE_cut(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
  const std::string cut = Dump(body);
  KYM_BODY_paste_o_s options;
  // Puts the axis of the pin at x = 12. The pin with its radius of 10 still stands on the plate,
  // but the foot needs 13 and would go over the side at x = 0.
  const int atTheBorder = Moved(-18, 0, 0).transform;
  EXPECT_EQ(KYM::Error::BlendDoesNotFit, KYM_BODY_paste(body, tool, atTheBorder, &options, nullptr));
  EXPECT_EQ(cut, Dump(body));
  options.reblend = KYM::Reblend::No;
  // The same tool is used again, so the failed call may not have spoiled it. Told not to blend,
  // the paste leaves a bare pin of 100π · 15.
  EXPECT_EQ(0, KYM_BODY_paste(body, tool, atTheBorder, &options, nullptr));
  EXPECT_NEAR(120000 + kPi * 100 * 15, Volume(body), 1e-6);
}

// All fillets of a boss go with its plane faces, also those that rest on others, and come back with them.
TEST_F(CutAndPaste, TakesFilletsAlong) {
  // Radii of the upright edges, of the foot and of the rim on top. A 0 leaves those edges sharp.
  const struct { double corner, foot, top; } cases[] = {{0, 0, 1}, {2, 1, 0}, {1, 2, 0.5}};
  for (const auto& c : cases) {
    const auto what = ::testing::Message() << c.corner << ' ' << c.foot << ' ' << c.top;
    const int body = MakePlate({.bosses = {{50, 30, 30, 20, 10}}});
    // How far the middle of a rounded corner lies inside the sharp one, along x as along y: 0.586
    // for a radius of 2.
    const double inwards = c.corner * (1 - std::sqrt(0.5));
    // Names the edges round the boss at the height z by a point on each: its four sides, and the
    // four arcs between them where the corners are round.
    const auto rim = [&](double z) {
      std::vector<Vec3> places{{50, 20, z}, {50, 40, z}, {35, 30, z}, {65, 30, z}};
      for (const int a : {-1, 1})
        for (const int b : {-1, 1})
          if (c.corner > 0) places.push_back({50 + a * (15 - inwards), 30 + b * (10 - inwards), z});
      return places;
    };
    // The upright edges come first, because the arcs that rim names at foot and top exist only
    // after that.
    if (c.corner > 0) {
      ASSERT_TRUE(RoundEdges(body, {{35, 20, 25}, {65, 20, 25}, {35, 40, 25}, {65, 40, 25}}, c.corner));
    }
    ASSERT_TRUE(c.foot == 0 || RoundEdges(body, rim(20), c.foot));
    ASSERT_TRUE(c.top == 0 || RoundEdges(body, rim(30), c.top));
    const std::string before = Dump(body);
    // Just the five planes are named. That the cut leaves a plain block shows that the fillets
    // went along on their own.
    const int planes[] = {FaceAt(body, {50, 30, 30}), FaceAt(body, {50, 20, 25}), FaceAt(body, {50, 40, 25}),
                          FaceAt(body, {35, 30, 25}), FaceAt(body, {65, 30, 25})};
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_cut(5, planes, nullptr, &tool, nullptr)) << what;
    EXPECT_EQ(Dump(MakeBlock()), Dump(body)) << what;
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, 0, nullptr, nullptr)) << what;
    EXPECT_EQ(before, Dump(body)) << what;
  }
}

// What a pasted pocket takes away does not depend on how far above a slanted face it stood.
TEST_F(CutAndPaste, ReachesASlantedFaceFromAnyHeight) {
  // A rectangle of 30 by 20 whose four round corners lack (4 − π) · 16 together, which leaves
  // about 586.27.
  const double corner = 4, section = 30 * 20 - (4 - kPi) * corner * corner;
  const int source = MakePlate({.pockets = {{50, 30, 30, 20, 12}}});
  ASSERT_TRUE(RoundEdges(source, {{35, 20, 14}, {65, 20, 14}, {65, 40, 14}, {35, 40, 14}}, corner));
  const std::vector<int> faces = FacesWithin(source, {35, 20, 8}, {65, 40, 20});
  int tool = 0;
  ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
  for (const double lean : {0.05, 0.3})
    for (const double height : {-2.0, 1e-6, 1e-3, 1.0, 3.0, 7.0}) {
      const int body = MakeBlock();
      // The top turns about a line through the middle of the pocket, at x = 50. So the block keeps
      // its volume, and the mean depth of the pocket is the one in its middle, however much the
      // top leans.
      ASSERT_EQ(0, Change({{TopFace(body), Transformed(Transform::Rotation({50, 30, 20}, {0, 1, 0}, lean))}}));
      EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(Transform::Translation({0, 0, height})), nullptr, nullptr))
          << lean << " " << height;
      // The floor lies at 8 + height under a mean ground of 20, which gives 12 − height. For the
      // greatest height, 7, the floor at 15 is still under the lowest ground, 20 − 15 · tan 0.3 ≈
      // 15.36.
      EXPECT_NEAR(120000 - section * (12 - height), Volume(body), 1e-5) << lean << " " << height;
    }
}

// A feature goes with the faces that are cut out and comes back with them; pasted beside itself it is one feature.
TEST_F(CutAndPaste, TakesFeaturesAlong) {
  const int body = MakePlate({.bosses = {{30, 30, 20, 20, 10}}});
  const auto boss = [&] { return FacesWithin(body, {20, 20, 20}, {40, 40, 30}); };
  std::vector<int> faces = boss(), labels{1, 2, 3, 4, 5};
  int feature = 0, tool = 0;
  ASSERT_EQ(0, KYM_TOPOL_make_feat(5, faces.data(), labels.data(), 5, 7, nullptr, &feature));
  // Gives the number of features of type 7 and how many entities the feature holds. With none or
  // several the second number stays 0.
  const auto topolsOfFeature = [&] {
    int count = 0, *features = nullptr, topols = 0;
    EXPECT_EQ(0, KYM_PART_find_feats(body, 7, &count, &features));
    if (count == 1) {
      EXPECT_EQ(0, KYM_FEAT_ask_topols(features[0], &topols, nullptr, nullptr));
    }
    // The kernel has made the list of features, and the caller has to free it.
    BX_MEMORY_free(features);
    return std::pair(count, topols);
  };
  ASSERT_EQ(0, KYM_FACE_cut(5, faces.data(), nullptr, &tool, nullptr));
  EXPECT_EQ(std::pair(0, 0), topolsOfFeature());
  ASSERT_EQ(0, KYM_BODY_paste(body, tool, 0, nullptr, nullptr));
  EXPECT_EQ(std::pair(1, 5), topolsOfFeature());
  // The first paste has not used up the tool. Its second copy, 40 further on, brings five more
  // faces to the feature that is there.
  ASSERT_EQ(0, KYM_BODY_paste(body, tool, Moved(40, 0, 0).transform, nullptr, nullptr));
  EXPECT_EQ(std::pair(1, 10), topolsOfFeature());
}

// A boss that comes to stand against another one would take it along.
TEST_F(CutAndPaste, LosesNothingBesideTheTool) {
  // The other boss begins at x = 50, and the moved one ends at 49.99 or at 50. They stand a hair
  // apart or touch, with the other one lower, just as high, or higher.
  for (const double height : {5.0, 10.0, 15.0})
    for (const double by : {9.99, 10.0}) {
      const int body = MakePlate({.bosses = {{30, 30, 20, 20, 10}, {60, 30, 20, 20, height}}});
      const std::vector<int> faces = FacesWithin(body, {20, 20, 20}, {40, 40, 30});
      int tool = 0;
      ASSERT_EQ(0, KYM_FACE_cut(5, faces.data(), nullptr, &tool, nullptr));
      EXPECT_EQ(0, KYM_BODY_paste(body, tool, Moved(by, 0, 0).transform, nullptr, nullptr)) << height << ' ' << by;
      // The 120000 of the plate, 4000 for the moved boss and 20 · 20 · height for the other.
      EXPECT_NEAR(124000 + 400 * height, Volume(body), 1e-6) << height << ' ' << by;
    }
}

// Of two bosses under one top a copy lacks the wall between them. Where it finds no way round it must not keep what is
// within it and take the rest of the body away, nor the head of what is taller.
TEST_F(CutAndPaste, TakesNoBodyForABossThatLacksAWall) {
  const struct {
    const char* what;
    // In both cases the two bosses run into each other, cones that are 3 apart and cylinders of
    // radius 8 that are 14 apart, so their tops become one face.
    double top, apart;  // the radius there; 8 at the foot
    Vec3 by;
  } cases[] = {{"a cone, aside", 8.8, 3, {5, 0, -1}}, {"a cylinder, lower", 8, 14, {0, 0, -2}}};
  for (const auto& c : cases) {
    const int body = MakeBlock();
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Add;
    for (const double x : {40.0, 40 + c.apart}) {
      const int boss = MakeTurned({{8, 0}, {c.top, 10}});
      ASSERT_EQ(0, KYM_BODY_paste(body, boss, Moved(x, 30, 20).transform, &options, nullptr)) << c.what;
    }
    // Halfway up the radius is the mean of both, 8.4 for the cone, which puts the first point on
    // the side of the boss that is turned away from the other one.
    const int faces[] = {FaceAt(body, {40 - (8 + c.top) / 2, 30, 25}), FaceAt(body, {40, 30, 30})};
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(2, faces, nullptr, &tool, nullptr));
    const std::string before = Dump(body);
    const int by = Moved(c.by.x, c.by.y, c.by.z).transform;
    EXPECT_EQ(KYM::Error::Clash, KYM_BODY_paste(body, tool, by, nullptr, nullptr)) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

// Its bend runs on in the base where it lies already. The ends must not go on over that and cut off all beside it.
TEST_F(CutAndPaste, LaysAFlangeOnItself) {
  KYM_BODY_paste_o_s options;
  options.type = KYM::PasteType::Subtract;
  // Each pass turns the body by another 0.7 about an axis that is parallel to none of the
  // coordinates, so the outcome may not hang on the directions of the faces.
  for (int i = 0; i < 8; ++i) {
    const int body = MakeFoldedBar();
    // Takes 10 off either end of the flange, below y = 10 and above y = 50. The flange is then
    // narrower than the base it stands on.
    for (const double y : {-10, 50})
      ASSERT_EQ(0, KYM_BODY_paste(body, MakeBlock(20, 20, 60), Moved(75, y, -10).transform, &options, nullptr));
    // The box is parallel to the axes, so the faces have to be picked before the body is turned.
    const std::vector<int> faces = FacesWithin(body, {75, 10, 0}, {80, 50, 40});
    MoveBody(body, Transform::Rotation({}, Unit({1, 2, 3}), 0.7 * i));
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
    const std::string before = Dump(body);
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, 0, nullptr, nullptr)) << i;
    EXPECT_EQ(before, Dump(body)) << i;
  }
}

// Faces that touch in a corner alone have one open boundary, which goes through that twice, wherever it begins.
TEST_F(CutAndPaste, GoesOrNotWhereFacesTouchInACorner) {
  // In rising order to begin with, so that next_permutation goes through all six orders.
  std::vector<int> order{0, 1, 2};
  do {
    const int body = MakeBlock(60, 40, 10);
    // The hole goes from x = 10 to 30 and from y = 25 to 35. The added block hangs 5 over the side
    // at x = 0 and ends at y = 30, right over the hole.
    for (const auto& [type, size, at] : {std::tuple(KYM::PasteType::Subtract, Vec3{20, 10, 12}, Vec3{10, 25, -1}),
                                         {KYM::PasteType::Add, Vec3{20, 30, 15}, Vec3{-5, 0, 10}}}) {
      const KYM_BODY_paste_o_s options{.type = type};
      const int place = Moved(at.x, at.y, at.z).transform;
      ASSERT_EQ(0, KYM_BODY_paste(body, MakeBlock(size.x, size.y, size.z), place, &options, nullptr));
    }
    // A side of the added block, the underside of what hangs over, and a wall of the hole. The
    // side at y = 30 and the wall at x = 10 share just the point (10, 30, 10).
    const Vec3 places[] = {{-2.5, 30, 17.5}, {-2.5, 15, 10}, {10, 27.5, 5}};
    std::vector<int> faces;
    for (const int i : order) faces.push_back(FaceAt(body, places[i]));
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(3, faces.data(), nullptr, &tool, nullptr));
    const std::string before = Dump(body);
    const int code = KYM_BODY_paste(body, tool, Moved(7, 3, 0).transform, nullptr, nullptr);
    // Both outcomes are accepted, but a refusal must leave the body as it was and a success must
    // have changed it.
    EXPECT_EQ(code != 0, before == Dump(body)) << code;  // and it is sound
  } while (std::ranges::next_permutation(order).found);
}

// A block that was level with sides of its plate has no faces of its own there. Elsewhere it is as whole, in whatever
// order they are named.
TEST_F(CutAndPaste, ClosesABlockWhereItsPlateWentOn) {
  const KYM_BODY_paste_o_s adding{.type = KYM::PasteType::Add}, cutting{.type = KYM::PasteType::Subtract};
  // Half a turn about the middle of the plate. It takes the block to the opposite corner, where it
  // is level with the other two sides.
  const Transform turn = Transform::Rotation({50, 30, 0}, {0, 0, 1}, kPi);
  const struct {
    const char* what;
    Vec3 size;
    Transform motion;
    // The reference is built from blocks that are not turned, so it needs the lower corner. A
    // block from (0, 0) to (20, 10) lies from (80, 50) to (100, 60) after half a turn, which makes
    // that (80, 50).
    Vec3 end;  // where its own corner is then
  } cases[] = {
      {"from corner to corner", {20, 10, 5}, turn, {80, 50, 20}},
      {"from a corner along the side", {20, 10, 5}, Transform::Translation({30, 0, 0}), {30, 0, 20}},
      {"from a corner inwards", {20, 10, 5}, Transform::Translation({30, 20, 0}), {30, 20, 20}},
      {"from a corner past the end", {20, 10, 5}, Transform::Translation({90, 20, 0}), {90, 20, 20}},
      {"from end to end", {20, 60, 5}, turn, {80, 0, 20}},
      {"from side to side", {100, 10, 5}, turn, {0, 50, 20}},
  };
  for (const auto& c : cases) {
    const auto make = [&](const std::vector<Vec3>& places) {
      const int body = MakeBlock();
      for (const Vec3& at : places)
        EXPECT_EQ(0, KYM_BODY_paste(body, MakeBlock(c.size.x, c.size.y, c.size.z), Moved(at.x, at.y, at.z).transform,
                                    &adding, nullptr));
      return body;
    };
    const std::string expected = Dump(make({{0, 0, 20}, c.end}));
    std::vector<int> order;
    // What the body has beyond the six faces of the plate belongs to the block: three faces at a
    // corner, and two where it goes from one side of the plate to the other.
    for (std::size_t i = 0; i < FacesIn(make({{0, 0, 20}})).size() - 6; ++i) order.push_back(static_cast<int>(i));
    do {
      const int body = make({{0, 0, 20}});
      std::vector<int> own = FacesWithin(body, {0, 0, 20}, c.size + Vec3{0, 0, 20}), faces;
      std::erase_if(own, [&](int face) { return face == FaceAt(body, {99, 59, 20}); });
      ASSERT_EQ(order.size(), own.size()) << c.what;
      for (const int i : order) faces.push_back(own[i]);
      int tool = 0;
      ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
      const int there = MakeMotion(c.motion);
      // What was a block cannot be taken away. The refusal must leave body and tool alone, since
      // the next call uses both.
      EXPECT_EQ(KYM::Error::Clash, KYM_BODY_paste(body, tool, there, &cutting, nullptr)) << c.what;
      // The first face in the order decides whether adding is asked for or the type is left to the
      // paste, so both ways are gone with the same faces.
      EXPECT_EQ(0, KYM_BODY_paste(body, tool, there, order[0] % 2 ? &adding : nullptr, nullptr)) << c.what;
      EXPECT_EQ(expected, Dump(body)) << c.what;
    } while (std::ranges::next_permutation(order).found);
  }
}

// Also where a fillet leads on smoothly into the side, or into the ground.
TEST_F(CutAndPaste, ClosesARoundBlockWhereItsPlateWentOn) {
  const KYM_BODY_paste_o_s adding{.type = KYM::PasteType::Add};
  const std::vector<Vec3> top{{10, 0, 5}, {10, 10, 5}, {0, 5, 5}, {20, 5, 5}};
  std::vector<Vec3> rim = top;  // beside round corners
  // The middle of an arc of radius 2 lies 2 − 2√½ = 2 − √2 ≈ 0.586 inside the sharp corner.
  const double in = 2 - std::sqrt(2);
  for (const double x : {in, 20 - in})
    for (const double y : {in, 10 - in}) rim.push_back({x, y, 5});
  const struct {
    const char* what;
    std::vector<std::pair<double, std::vector<Vec3>>> fillets;  // radii and edges, seen from the block's corner
  } cases[] = {
      {"its top", {{1, top}}},
      {"its corners and its top", {{2, {{0, 0, 3}, {20, 0, 3}, {20, 10, 3}, {0, 10, 3}}}, {1, rim}}},
      {"its foot", {{1, {{10, 10, 0}, {0, 5, 0}, {20, 5, 0}}}}},
  };
  for (const auto& c : cases) {
    const auto make = [&](const std::vector<Vec3>& places) {
      const int body = MakeBlock();
      for (const Vec3& at : places) {
        EXPECT_EQ(0, KYM_BODY_paste(body, MakeBlock(20, 10, 5), Moved(at.x, at.y, at.z).transform, &adding, nullptr));
        // The edges are copied, as they are shifted to where this block stands while the table
        // keeps them for the next one.
        for (auto [radius, edges] : c.fillets) {
          for (Vec3& edge : edges) edge = edge + at;
          EXPECT_TRUE(RoundEdges(body, edges, radius)) << c.what;
        }
      }
      return body;
    };
    const int body = make({{20, 0, 20}});
    // The box is 1 wider than the block on three sides, which is how far a fillet of radius 1 at
    // its foot reaches out. At y = 0 the block is level with the plate and has no foot.
    const std::vector<int> faces = FacesWithin(body, {19, 0, 20}, {41, 11, 25});
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, Moved(30, 25, 0).transform, nullptr, nullptr)) << c.what;
    EXPECT_EQ(Dump(make({{20, 0, 20}, {50, 25, 20}})), Dump(body)) << c.what;
  }
}

// Also against a wall, where its ground falls away, and over a hole, into which it does not reach.
TEST_F(CutAndPaste, StandsWholeOnOtherGround) {
  const KYM_BODY_paste_o_s adding{.type = KYM::PasteType::Add}, cutting{.type = KYM::PasteType::Subtract};
  const auto drill = [&](int body, const Vec3& at) {  // the eye of a lug
    // Turns the axis from z to y. The cylinder is 10 long and begins 2 before the lug, so it comes
    // out again behind its thickness of 5.
    const Transform along = Transform::Rotation({}, {1, 0, 0}, -kPi / 2).Then(Transform::Translation(at));
    EXPECT_EQ(0, KYM_BODY_paste(body, MakeCylinder(3, 10), MakeMotion(along), &cutting, nullptr));
    return body;
  };
  const auto makeWalls = [] {
    // These options are its own and not those outside: a lambda with a capture would not turn into
    // the plain function pointer that the table holds.
    const KYM_BODY_paste_o_s adding{.type = KYM::PasteType::Add};
    const int body = MakeProfile({{0, 0}, {100, 0}, {100, 20}, {10, 20}, {10, 50}, {0, 50}});
    EXPECT_EQ(0, KYM_BODY_paste(body, MakeBlock(100, 10, 30), Moved(0, 0, 20).transform, &adding, nullptr));
    return body;
  };
  const auto makeSlanted = [] {
    const int body = MakeBlock();
    EXPECT_EQ(0, Change({{TopFace(body), Transformed(Transform::Rotation({50, 30, 20}, {0, 1, 0}, 0.1))}}));
    return body;
  };
  const struct {
    const char* what;
    double x;  // of the lug in its own plate
    int (*make)();
    Vec3 to;
    // How far below 20 the reference block begins. The slanted ground falls with x, and at x = 90
    // it is 40 · tan 0.1 ≈ 4.01 lower, so with 5 the block is rooted in it all over.
    double deep;
    bool isDrilled;
  } cases[] = {{"a corner against a wall", 0, makeWalls, {50, 10, 20}, 0, false},
               {"a side on slanted ground", 40, makeSlanted, {40, 20, 20}, 5, true},
               {"a side at the side of slanted ground", 40, makeSlanted, {70, 0, 20}, 5, true},
               {"a side over a counterbore", 40, MakeCounterbored, {40, 25, 20}, 0, false}};
  for (const auto& c : cases) {
    const int source = MakeBlock(), body = c.make(), expected = c.make();
    ASSERT_EQ(0, KYM_BODY_paste(source, MakeBlock(20, 5, 15), Moved(c.x, 0, 20).transform, &adding, nullptr));
    // The source is drilled before its faces are picked, so the eye is copied with the lug. The
    // reference gets its own at the new place.
    if (c.isDrilled) drill(source, {c.x + 10, -2, 28});
    const std::vector<int> faces = FacesWithin(source, {c.x, 0, 20}, {c.x + 20, 5, 35});
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, Moved(c.to.x - c.x, c.to.y, 0).transform, nullptr, nullptr)) << c.what;
    ASSERT_EQ(0, KYM_BODY_paste(expected, MakeBlock(20, 5, 15 + c.deep), Moved(c.to.x, c.to.y, 20 - c.deep).transform,
                                &adding, nullptr));
    if (c.isDrilled) drill(expected, {c.to.x + 10, c.to.y - 2, 28});
    EXPECT_EQ(Dump(expected), Dump(body)) << c.what;
  }
}

// Half over a rim and too low, a block would reach down to the other side of the plate, and leave a plug in its bore.
TEST_F(CutAndPaste, IsNotSunkIntoARim) {
  const KYM_BODY_paste_o_s adding{.type = KYM::PasteType::Add}, cutting{.type = KYM::PasteType::Subtract};
  const struct {
    const char* what;
    // Where the block stands and how far it goes aside. From 20 and by −25 it comes to lie from y
    // = −5 to 5, half beyond the rim.
    double y, by;
    bool isDrilled;
  } cases[] = {{"a block", 20, -25, false}, {"a block with a bore", 0, 0, true}};
  for (const auto& c : cases) {
    const int body = MakeBlock();
    ASSERT_EQ(0, KYM_BODY_paste(body, MakeBlock(20, 10, 5), Moved(20, c.y, 20).transform, &adding, nullptr));
    if (c.isDrilled) {
      // Goes through block and plate, so the wall of the bore reaches from z = 0 to 25 and is one
      // face for both.
      ASSERT_EQ(0, KYM_BODY_paste(body, MakeCylinder(3, 40), Moved(30, c.y + 5, -5).transform, &cutting, nullptr));
    }
    // The box goes down to 0 to take in the whole bore and not just the part within the block.
    const std::vector<int> faces = FacesWithin(body, {20, c.y, 0}, {40, c.y + 10, 25});
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
    const std::string before = Dump(body);
    EXPECT_EQ(KYM::Error::Clash, KYM_BODY_paste(body, tool, Moved(40, c.by, -2).transform, nullptr, nullptr)) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

// A notch is open at its side, too. It finds its way over a corner and through a thinner plate.
TEST_F(CutAndPaste, TakesANotchOverACorner) {
  const KYM_BODY_paste_o_s cutting{.type = KYM::PasteType::Subtract};
  // The block begins 10 before the given place and is 16 long. So the notch is open at the side of
  // the plate and goes 6 into it.
  const auto cut = [&](int body, const Vec3& at) {
    EXPECT_EQ(0,
              KYM_BODY_paste(body, MakeBlock(10, 16, 25), Moved(at.x, at.y - 10, at.z).transform, &cutting, nullptr));
    return body;
  };
  const int source = cut(MakeBlock(), {40, 0, 12});
  const std::vector<int> faces = FacesWithin(source, {40, 0, 12}, {50, 6, 20});
  int tool = 0;
  ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
  // At x = −5 and 95 half of the notch, which is 10 wide, lies beyond the plate. The plate of 5 is
  // thinner than the notch is deep, 20 − 12 = 8.
  const struct { double thick, x; } cases[] = {{20, -5}, {20, 95}, {5, 30}, {5, -5}};
  for (const auto& [thick, x] : cases) {
    const int body = MakeBlock(100, 60, thick);
    // Keeps the notch level with the top. For the plate of 5 it goes down by 15, so that its floor
    // comes to −3 and nothing is left under it.
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, Moved(x - 40, 0, thick - 20).transform, nullptr, nullptr)) << thick << x;
    EXPECT_EQ(Dump(cut(MakeBlock(100, 60, thick), {x, 0, thick - 8})), Dump(body)) << thick << x;
  }
}

// Also where that is lower, or lies on two levels: a block that was level with a side reaches down to it all round.
TEST_F(CutAndPaste, StandsABlockOnLowerGround) {
  const KYM_BODY_paste_o_s adding{.type = KYM::PasteType::Add};
  const int source = MakeBlock();
  ASSERT_EQ(0, KYM_BODY_paste(source, MakeBlock(20, 10, 5), Moved(20, 0, 20).transform, &adding, nullptr));
  std::vector<int> faces = FacesWithin(source, {20, 0, 20}, {40, 10, 25});
  // The top and three sides. The fourth side is one face with that of the plate.
  ASSERT_EQ(4u, faces.size());
  // Sorted, so that the loop goes through all 24 orders and not just those after the one they were
  // found in.
  std::ranges::sort(faces);
  do {
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(4, faces.data(), nullptr, &tool, nullptr));
    // From 50 the block lies across the step at x = 60, and from 70 it stands wholly on the lower
    // level of 15. At y = 0 it is level with a side again, at 20 it is not.
    for (const double x : {50.0, 70.0})
      for (const double y : {0.0, 20.0}) {
        const auto makeStep = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 15}, {60, 15}, {60, 20}, {0, 20}}); };
        const int body = makeStep(), expected = makeStep();
        // Begins at 10, below both levels, and ends at 25, as high as the pasted block.
        const int whole = MakeBlock(20, 10, 15), there = Moved(x, y, 10).transform;
        ASSERT_EQ(0, KYM_BODY_paste(expected, whole, there, &adding, nullptr));
        EXPECT_EQ(0, KYM_BODY_paste(body, tool, Moved(x - 20, y, 0).transform, nullptr, nullptr)) << x << ' ' << y;
        EXPECT_EQ(Dump(expected), Dump(body)) << x << ' ' << y;
      }
  } while (std::ranges::next_permutation(faces).found);
}

// Two walls tell all of a block or pocket, as long as nothing else stands in that. One wall does not.
TEST_F(CutAndPaste, MakesAWholeOfSomeWallsOrNothing) {
  using Steps = std::vector<PlateShape::Step>;
  // The second place is the first moved by (40, 10), which is the motion that the paste gets.
  const Steps one{{20, 20, 20, 20, 10}}, both{{20, 20, 20, 20, 10}, {60, 30, 20, 20, 10}};
  const struct {
    const char* what;
    PlateShape from;
    std::vector<Vec3> walls;
    // The plate that has to come out. Left empty, the paste must be refused and the body stay as
    // it was.
    std::optional<PlateShape> to = {};
    bool isDrilled = false;
  } cases[] = {
      {"a block", {.bosses = one}, {{30, 20, 25}, {20, 30, 25}}, PlateShape{.bosses = both}},
      {"a pocket", {.pockets = one}, {{30, 20, 15}, {20, 30, 15}}, PlateShape{.pockets = both}},
      {"one wall", {.bosses = one}, {{30, 20, 25}}},
      {"a block with a hole", {.bosses = one}, {{30, 20, 25}, {20, 30, 25}}, {}, true},
      {"a top", {.bosses = one}, {{20, 20, 30}}},
  };
  for (const auto& c : cases) {
    const int body = MakePlate(c.from);
    const KYM_BODY_paste_o_s cutting{.type = KYM::PasteType::Subtract};
    if (c.isDrilled) {
      // Drilled through the middle of the block, so that the hole stands in what the two walls
      // enclose.
      ASSERT_EQ(0, KYM_BODY_paste(body, MakeCylinder(5, 40), Moved(20, 20, -5).transform, &cutting, nullptr));
    }
    std::vector<int> faces;
    for (const Vec3& wall : c.walls) faces.push_back(FaceAt(body, wall));
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
    const std::string before = Dump(body);
    const int code = KYM_BODY_paste(body, tool, Moved(40, 10, 0).transform, nullptr, nullptr);
    EXPECT_EQ(c.to ? 0 : KYM::Error::Clash, code) << c.what;
    EXPECT_EQ(c.to ? Dump(MakePlate(*c.to)) : before, Dump(body)) << c.what;
  }
}

// What is pasted where its like lies already changes nothing.
TEST_F(CutAndPaste, LeavesRoundFeaturesInTheirPlace) {
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 low, high;
  } cases[] = {
      {"hole",
       [] {
         return MakePlate({.holes = {{50, 30, 5}}});
       },
       {44, 24, 0},
       {56, 36, 20}},
      {"boss",
       [] {
         return MakePlate({.roundBosses = {{50, 30, 5, 8}}});
       },
       {44, 24, 20},
       {56, 36, 28}},
      {"counterbore", MakeCounterbored, {42, 22, 0}, {58, 38, 20}},
  };
  for (const auto& c : cases) {
    const int body = c.make();
    const std::vector<int> faces = FacesWithin(body, c.low, c.high);
    int tool = 0;
    // A copy takes nothing from the body, so the tool is pasted onto the very faces it comes from.
    ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
    const std::string before = Dump(body);
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, 0, nullptr, nullptr)) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

// A hole with a round mouth does not reach the top of a thicker plate. It must not end under that.
TEST_F(CutAndPaste, LeavesNoCeilingOverAHole) {
  // The wide boss, from x = 50 to 90, makes the plate 30 thick where the second hole is to go. At
  // the first one it is 20.
  const int body = MakePlate({.holes = {{25, 30, 5}}, .bosses = {{70, 30, 40, 40, 10}}});
  ASSERT_TRUE(RoundEdges(body, {{30, 30, 20}}, 2));
  // The wall and the round mouth. The arc of the mouth has the radius 2 about a point 7 from the
  // axis at z = 18, so its middle is 7 − √2 from the axis, at z = 18 + √2.
  const int faces[] = {FaceAt(body, {30, 30, 10}), FaceAt(body, {30 + 2 - std::sqrt(2), 30, 18 + std::sqrt(2)})};
  int tool = 0;
  ASSERT_EQ(0, KYM_FACE_copy(2, faces, nullptr, &tool, nullptr));
  const std::string before = Dump(body);
  // At its old height the mouth ends at 20, with 10 of the boss still above it.
  EXPECT_EQ(KYM::Error::Clash, KYM_BODY_paste(body, tool, Moved(45, 0, 0).transform, nullptr, nullptr));
  EXPECT_EQ(before, Dump(body));
  // Lifted by 10, the mouth fits the top at 30. The wall then begins at 10 and has to be led down
  // to the underside.
  EXPECT_EQ(0, KYM_BODY_paste(body, tool, Moved(45, 0, 10).transform, nullptr, nullptr));
}

// Wherever its rings begin, and also where its floor lies above the lower part. It is not led over a gap into the next
// wall.
TEST_F(CutAndPaste, TakesACounterboreOverAStep) {
  const int source = MakeCounterbored();
  const std::vector<int> faces = FacesWithin(source, {42, 22, 0}, {58, 38, 20});
  const KYM_BODY_paste_o_s cutting{.type = KYM::PasteType::Subtract};
  int tool = 0;
  ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
  const auto makeStep = [](double low) {
    return MakeProfile({{0, -5}, {100, -5}, {100, low}, {60, low}, {60, 20}, {0, 20}});
  };
  const struct {
    double low;
    // The axis comes to x = 57 or 63, beside the step at 60, so the radius of 8 reaches over both
    // levels. In the last case the floor at 14 lies above the lower level of 13.
    Vec3 by;
  } cases[] = {{10, {7, 0, -10}}, {10, {13, 0, -10}}, {13, {7, 0, 0}}};
  for (const auto& [low, by] : cases) {
    // The counterbore as a solid, with radius 5 up to 14 and radius 8 above, led far beyond both
    // ends. Taking it away gives the volume that is expected.
    const int expected = makeStep(low), closed = MakeTurned({{5, -50}, {5, 14}, {8, 14}, {8, 50}});
    ASSERT_EQ(0, KYM_BODY_paste(expected, closed, Moved(50 + by.x, 30, by.z).transform, &cutting, nullptr));
    for (int i = 0; i < 8; ++i) {
      // About its own axis the counterbore can be turned without a change of shape, but the points
      // where its rings begin go on by 45° each time.
      const Transform turn = Transform::Rotation({50, 30, 0}, {0, 0, 1}, i * kPi / 4);
      const int body = makeStep(low);
      EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(turn.Then(Transform::Translation(by))), nullptr, nullptr));
      EXPECT_NEAR(Volume(expected), Volume(body), 1e-5) << low << ' ' << by.x << ' ' << i;
    }
  }
  // The upper arm is the step with the level 13 from above. A second arm lies 25 below it, from
  // −40 to −30, so the tool that fits the step alone has to be refused here.
  const int bracket = MakeProfile(
      {{0, -40}, {100, -40}, {100, -30}, {10, -30}, {10, -5}, {100, -5}, {100, 13}, {60, 13}, {60, 20}, {0, 20}});
  const std::string before = Dump(bracket);
  EXPECT_EQ(KYM::Error::Clash, KYM_BODY_paste(bracket, tool, Moved(7, 0, 0).transform, nullptr, nullptr));
  EXPECT_EQ(before, Dump(bracket));
}

// What stands where a pocket is put would hang in the air.
TEST_F(CutAndPaste, TakesAwayWhatStandsOverAPocket) {
  // The boss has the radius 8 and stands wholly over the 20 by 20 that the pocket takes up after
  // the move.
  const int body = MakePlate({.roundBosses = {{75, 30, 8, 10}}, .pockets = {{25, 30, 20, 20, 5}}});
  const std::vector<int> faces = FacesWithin(body, {15, 20, 15}, {35, 40, 20});
  int tool = 0;
  ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
  EXPECT_EQ(0, KYM_BODY_paste(body, tool, Moved(50, 0, 0).transform, nullptr, nullptr));
  EXPECT_EQ(Dump(MakePlate({.pockets = {{25, 30, 20, 20, 5}, {75, 30, 20, 20, 5}}})), Dump(body));
}

// A flange as wide as its base has no ends of its own. It gets them where it comes to lie beside those of the base.
TEST_F(CutAndPaste, TakesAFlangePastTheEndOfItsBase) {
  // The bar is 60 wide. Moved by −45 the flange shares 15 of its width with the base, moved by 5
  // it shares 55, and moved by 60 it just touches the end.
  for (const double by : {-45.0, 5.0, 60.0}) {
    const int body = MakeFoldedBar();
    const double volume = Volume(body);
    const std::vector<int> faces = FacesWithin(body, {75, 0, 0}, {80, 60, 40});
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_cut(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
    // What a refused paste must leave: the base without its flange, not the whole bar.
    const double left = Volume(body);
    const bool isBeside = by == 60;
    EXPECT_EQ(isBeside ? KYM::Error::Clash : 0, KYM_BODY_paste(body, tool, Moved(0, by, 0).transform, nullptr, nullptr))
        << by;
    EXPECT_NEAR(isBeside ? left : volume, Volume(body), 1e-6) << by;
  }
}

// Beyond a rim, level with a side, over half a hole, round something taller: what runs into each other is cut.
TEST_F(CutAndPaste, NeedsLittleRoom) {
  const PlateShape plate{.holes = {{80, 45, 6}}, .bosses = {{30, 30, 20, 20, 10}, {80, 15, 6, 6, 14}}};
  const struct {
    const char* what;
    Vec3 low, high, by;
    int code;
    // Measured against the plate before the cut, so 0 means that the feature is whole in its new
    // place. Round the taller boss 6 · 6 · 10 = 360 is filled already. Half of the hole, 36π · 20
    // / 2 = 360π, lies beyond the rim and no longer counts.
    double growth;
    int type = KYM::PasteType::Add;
  } cases[] = {
      {"boss over the rim", {20, 20, 20}, {40, 40, 30}, {-26, 3, 0}, 0, 0},
      {"boss over a corner", {20, 20, 20}, {40, 40, 30}, {-25, -27, 0}, 0, 0},
      {"boss level with a side", {20, 20, 20}, {40, 40, 30}, {-20, 0, 0}, 0, 0},
      {"boss over half a hole", {20, 20, 20}, {40, 40, 30}, {40, 13, 0}, 0, 0},
      {"boss round a taller one", {20, 20, 20}, {40, 40, 30}, {49, -13, 0}, 0, -360},
      {"boss beside the plate", {20, 20, 20}, {40, 40, 30}, {300, 0, 0}, KYM::Error::Clash, 0},
      {"hole over the rim", {74, 39, 0}, {86, 51, 20}, {20, 0, 0}, 0, 360 * kPi, KYM::PasteType::Subtract},
      {"hole beside the plate", {74, 39, 0}, {86, 51, 20}, {300, 0, 0}, KYM::Error::Clash, 0, KYM::PasteType::Subtract},
  };
  for (const auto& c : cases) {
    const int body = MakePlate(plate);
    const double volume = Volume(body);
    const std::vector<int> faces = FacesWithin(body, c.low, c.high);
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_cut(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr)) << c.what;
    const std::string before = Dump(body);
    const int move = Moved(c.by.x, c.by.y, c.by.z).transform;
    KYM_BODY_paste_o_s options;
    // The wrong way first: a boss is not to be taken away, nor a hole added. Body and tool must
    // come out of that unchanged, since the right way uses them next.
    options.type = c.type == KYM::PasteType::Add ? KYM::PasteType::Subtract : KYM::PasteType::Add;
    EXPECT_EQ(KYM::Error::Clash, KYM_BODY_paste(body, tool, move, &options, nullptr)) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
    options.type = c.type;
    EXPECT_EQ(c.code, KYM_BODY_paste(body, tool, move, &options, nullptr)) << c.what;
    if (c.code == 0) {
      EXPECT_NEAR(c.growth, Volume(body) - volume, 1e-5) << c.what;
    } else {
      EXPECT_EQ(before, Dump(body)) << c.what;
    }
  }
}

// A curve may end where it begins and have a kink there, as where two bends cross that rest on one plane.
TEST_F(CutAndPaste, EndsEdgesOnTheirOwnSideOfAKink) {
  Net net;
  // Leaves the origin along x and comes back to it along y. Halfway it passes (11.25, 11.25),
  // where the second vertex is put.
  Net::Edge edge{.curve = MakeBCurve({3, {0, 0, 0, 0, 1, 1, 1, 1}}, {{0, 0, 0}, {30, 0, 0}, {0, 30, 0}, {0, 0, 0}})};
  net.vertices = {{.point = {0, 0, 0}}, {.point = edge.curve->Point(0.5)}};
  const struct {
    int start, end;
    bool isForward;
    double from, to;
  } cases[] = {
      {0, 1, true, 0, 0.5}, {1, 0, true, 0.5, 1}, {0, 1, false, 0.5, 1}, {1, 0, false, 0, 0.5}, {0, 0, true, 0, 1}};
  for (const auto& c : cases) {
    edge.start = c.start, edge.end = c.end, edge.forward = c.isForward;
    // The vertex in the origin lies at 0 as well as at 1, so its place does not tell the parameter
    // and the direction has to. Against the curve, the way from vertex 0 to vertex 1 goes from 1
    // back to 0.5, and it is still given as 0.5 to 1.
    toolkit::FitEnds(net, edge);
    EXPECT_NEAR(c.from, edge.t0, 1e-9) << c.start << c.end << c.isForward;
    EXPECT_NEAR(c.to, edge.t1, 1e-9) << c.start << c.end << c.isForward;
  }
}

// The middle of each side of the sheet lies nearest to a corner of the bar.
TEST_F(CutAndPaste, CutsABarThatTurnsItsCornersToTheSheet) {
  // A square that stands on a corner, with an area of 2 · 20 · 20 = 800, drawn out by 60 along y.
  const int bar = MakeProfile({{0, -20}, {20, 0}, {0, 20}, {-20, 0}});
  NetBuilder builder(BX::BodyType::Sheet);
  builder.Polygon(std::vector<Vec3>{{-30, 15, -30}, {30, 15, -30}, {30, 15, 30}, {-30, 15, 30}});
  ASSERT_EQ(0, KYM_BODY_paste(bar, builder.Commit(), 0, nullptr, nullptr));
  // The sheet lies at y = 15, and the part beyond it stays, 45 of the 60.
  EXPECT_NEAR(800 * 45, Volume(bar), 1e-6);
}

// The way round a wall in halves goes from one into the other where a tool in halves does, too.
TEST_F(CutAndPaste, GoesRoundWallsInHalves) {
  // A negative depth makes a groove in the shaft of radius 16, the positive one a ridge round it.
  for (const double deep : {-5.0, -2.0, 4.0})
    for (const double wide : {4.0, 7.0, 10.0}) {
      // Each slope gets a quarter of the width and the flat part between them half. With a width
      // of 4 the slopes go from 17 to 18 and from 20 to 21.
      const double low = 17, high = low + wide, aside = wide / 4;
      const int grooved = InHalves(
          MakeTurned({{16, 0}, {16, low}, {16 + deep, low + aside}, {16 + deep, high - aside}, {16, high}, {16, 40}}));
      const int plain = InHalves(MakeTurned({{16, 0}, {16, 40}}));
      const std::vector<int> faces = FacesWithin(grooved, {-30, -30, low}, {30, 30, high});
      int tool = 0;
      ASSERT_EQ(0, KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), nullptr, &tool, nullptr));
      // The shafts stand in the same place, so the tool needs no motion and has to turn the plain
      // one into the other.
      EXPECT_EQ(0, KYM_BODY_paste(plain, tool, 0, nullptr, nullptr)) << deep << ' ' << wide;
      EXPECT_EQ(Dump(grooved), Dump(plain)) << deep << ' ' << wide;
    }
}

// Its rims have corners only where its faces end, which are none of the thicker part.
TEST_F(CutAndPaste, LeadsABoreThroughAThickerPlate) {
  // The plus sign makes a plain function pointer of the lambda, so that both entries of the list
  // can have one type.
  for (const auto& [what, part] : {std::pair(
                                       "whole", +[](int body) { return body; }),
                                   {"with a seam", WithSeams}}) {
    // The wall is 20 long and the new plate 30 thick, so the bore has to be led on by 10 to come
    // out.
    const int thin = part(MakePlate({.holes = {{50, 30, 5}}})), thick = MakeBlock(100, 60, 30),
              wall = FaceAt(thin, {50, 35, 10});
    int tool = 0;
    ASSERT_EQ(0, KYM_FACE_copy(1, &wall, nullptr, &tool, nullptr));
    EXPECT_EQ(0, KYM_BODY_paste(thick, tool, 0, nullptr, nullptr)) << what;
    EXPECT_NEAR(180000 - 25 * kPi * 30, Volume(thick), 1e-5) << what;
  }
}

// The surface of a lofted side ends at its rims, as most systems write it.
TEST_F(CutAndPaste, JoinsAPinToALoftedBody) {
  const Interval round{0, kTurn};
  const Vec3 top{0, 0, 40};
  const CurvePtr foot = MakeEllipse(Frame({}, kUp), 30, 20), rim = MakeCircle(Frame(top, kUp), 15);
  NetBuilder builder(BX::BodyType::Solid);
  // The foot looks down, so its loop runs against the ellipse. The side uses the same two curves
  // in the opposite directions, which closes the solid.
  builder.Face(MakePlane(Frame({}, -kUp)), true, {{builder.Along(foot, round, false)}});
  builder.Face(MakePlane(Frame(top, kUp)), true, {{builder.Along(rim, round)}});
  builder.Face(MakeRuled(*foot, round, *rim, round), true,
               {{builder.Along(foot, round)}, {builder.Along(rim, round, false)}});
  const int body = builder.Commit();
  const double before = Volume(body);
  KYM_BODY_paste_o_s options;
  options.type = KYM::PasteType::Add;
  EXPECT_EQ(0, KYM_BODY_paste(body, MakeCylinder(5, 30), Moved(0, 0, 20).transform, &options, nullptr));
  // The pin goes from z = 20 to 50 and the body ends at 40, so just the upper 10 of it are new.
  EXPECT_NEAR(before + 25 * kPi * 10, Volume(body), 1e-5);
}

// What a solid covers is added or taken away, whether its round walls are whole or in halves.
TEST_F(CutAndPaste, AddsAndTakesSolids) {
  const auto rod = [] { return MakeCylinder(5, 40); };
  const auto pin = [] { return MakeCylinder(5, 10); };
  const auto brick = [] { return MakeBlock(20, 20, 20); };
  const auto equal = [] { return MakeBlock(); };
  const double section = 25 * kPi;
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 at;
    // Over a corner, 10 · 10 · 10 of the brick's 8000 lie in the block, so adding gives 7000 and
    // taking away −1000. A 0 stands where nothing would change, and also where nothing would be
    // left.
    double more, less;  // 0: refused
  } cases[] = {
      {"through", rod, {50, 30, -10}, 20 * section, -20 * section},
      {"within", pin, {50, 30, 5}, 0, -10 * section},
      {"within, level with the top", pin, {50, 30, 10}, 0, -10 * section},
      {"on the top", pin, {50, 30, 20}, 10 * section, 0},
      {"beside", pin, {50, 30, 50}, 10 * section, 0},
      {"over a corner", brick, {-10, -10, 10}, 8000 - 1000, -1000},
      {"at a corner", brick, {-20, -20, 20}, 8000, 0},
      {"level with a side", brick, {90, 20, 0}, 4000, -4000},
      {"against a side", brick, {100, 20, 0}, 8000, 0},
      {"in its place", equal, {0, 0, 0}, 0, 0},
  };
  for (const auto& c : cases)
    for (const bool inHalves : {false, true})
      for (const int type : {KYM::PasteType::Add, KYM::PasteType::Subtract}) {
        const int body = MakeBlock(), tool = inHalves ? InHalves(c.make()) : c.make();
        const double growth = type == KYM::PasteType::Add ? c.more : c.less;
        const std::string before = Dump(body);
        KYM_BODY_paste_o_s options;
        options.type = type;
        const int at = Moved(c.at.x, c.at.y, c.at.z).transform;
        EXPECT_EQ(growth ? 0 : KYM::Error::Clash, KYM_BODY_paste(body, tool, at, &options, nullptr)) << c.what << type;
        EXPECT_NEAR(growth, Volume(body) - 120000, 1e-5) << c.what << type << inHalves;
        // True where the tool lies wholly inside or wholly outside. The pin within takes away
        // 250π, which is its own volume, so adding it again has to give the old block.
        if (std::abs(std::abs(growth) - Volume(tool)) < 1e-5) {  // all of it: the way back is clear
          options.type = type == KYM::PasteType::Add ? KYM::PasteType::Subtract : KYM::PasteType::Add;
          EXPECT_EQ(0, KYM_BODY_paste(body, tool, at, &options, nullptr)) << c.what << type;
        }
        // Refused, or there and back: both must end with the first dump. The type in the options
        // differs from that of the loop just when the way back was gone.
        if (growth == 0 || options.type != type) {
          EXPECT_EQ(before, Dump(body)) << c.what << type << inHalves;
        }
      }
}

// Below a neck as well as above it: the wall is of one surface with that beyond the neck.
TEST_F(CutAndPaste, DrillsThroughBothEndsOfAShaft) {
  std::vector<double> volumes;
  // Both heights are 15 away from the middle of the shaft at 25, so the two bores have to take
  // away the same.
  for (const double z : {10.0, 40.0}) {
    const int shaft = MakeTurned({{16, 0}, {16, 20}, {12, 20}, {12, 30}, {16, 30}, {16, 50}}),
              drill = MakeCylinder(3, 60);
    // Lays the drill along x from −30 to 30, right through the radius of 16 at the height z.
    const Transform across = Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(Transform::Translation({-30, 0, z}));
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Subtract;
    EXPECT_EQ(0, KYM_BODY_paste(shaft, drill, MakeMotion(across), &options, nullptr)) << z;
    volumes.push_back(Volume(shaft));
  }
  EXPECT_NEAR(volumes[0], volumes[1], 1e-5);
}

class Hollow : public KernelTest {};

TEST_F(Hollow, LeavesAWallWithOpenings) {
  const auto block = [] { return MakeBlock(); };
  const auto plate = [] { return MakePlate({.holes = {{50, 30, 5}}}); };
  // The wall round the hole is 2 thick, so the inside keeps 7 away from the axis and not 5.
  const double hole = kPi * 25, widened = kPi * 49;
  // The outline has an area of 80 · 20 + 20 · 30 = 2200. The inside is open at the height of 20
  // and has 76 · 18 + 16 · 28 = 1816.
  const auto step = [] { return MakeProfile({{0, 0}, {80, 0}, {80, 20}, {20, 20}, {20, 50}, {0, 50}}); };
  // What is thinner than its walls stays solid.
  const auto bosses = [] { return MakePlate({.roundBosses = {{20, 20, 1.5, 5}}, .bosses = {{60, 30, 20, 10, 5}}}); };
  const auto rib = [] { return MakePlate({.bosses = {{50, 30, 3, 30, 8}}}); };
  // The mouth of a bottle: between its fillet and the end of the inside.
  const auto bottle = [] {
    const int body = MakeCylinder(30, 40);
    EXPECT_TRUE(RoundEdges(body, {{30, 0, 40}}, 3));
    return body;
  };
  const auto rounded = [](double radius, double height, double rim) {  // a cylinder with such an end
    // Up to the rim it is a plain cylinder. In the rim a slice has the radius within + √(rim² −
    // z²), whose square, summed over the height, gives within² · rim, π/2 · within · rim² and 2/3
    // · rim³.
    const double within = radius - rim;
    return kPi * (radius * radius * (height - rim) + within * within * rim + kPi / 2 * within * rim * rim +
                  rim * rim * rim * 2 / 3);
  };
  // A pocket with a corner at the foot of a boss. Within the wall the side of the boss cuts that off.
  const auto corner = [] {
    // The triangle has a right angle at (50, 20), right at the foot of the boss, and an area of
    // 100.
    const int body = MakePlate({.bosses = {{50, 30, 20, 20, 10}}}),
              tool = MakeProfile({{40, 10}, {60, 10}, {50, 20}}, 10);
    // Stands the profile up, so that its second coordinate becomes y and its depth goes from z =
    // 25 down to 15. That is 5 into the plate, a volume of 500.
    const Transform upright = Transform::Rotation({}, {1, 0, 0}, -kPi / 2).Then(Transform::Translation({0, 0, 25}));
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Subtract;
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(upright), &options, nullptr));
    return body;
  };
  // With a wall of 2 the triangle goes from y = 8 to a tip at 20 + √8. With its right angle at the
  // tip, its area is the square of its height, (12 + √8)². The side of the boss at 22 cuts off a
  // tip of (√8 − 2)², which leaves about 219.20.
  const double pocket = std::pow(12 + std::sqrt(8), 2) - std::pow(std::sqrt(8) - 2, 2);
  // Beside the trough 4 are left on either side, less than the two walls of 3 need there, so the
  // inside comes into two parts.
  const auto trough = [] { return MakePlate({.pockets = {{50, 30, 30, 52, 10}}}); };
  // The bosses are 3 apart, as are the pockets in the next line. Two walls of 2 need 4 there, so
  // they grow into one block of 23 + 20 + 4 = 47 by 24.
  const auto towers = [] { return MakePlate({.bosses = {{30, 30, 20, 20, 10}, {53, 30, 20, 20, 10}}}); };
  const auto pockets = [] { return MakePlate({.pockets = {{30, 30, 20, 20, 10}, {53, 30, 20, 20, 10}}}); };
  const auto round = [](double x, double y, double z, double r) {  // all that is within a distance of a block
    // The block itself, a slab on each side, quarters of a cylinder along the edges, and eighths
    // of a ball in the corners.
    return x * y * z + 2 * r * (x * y + y * z + z * x) + kPi * r * r * (x + y + z) + kPi * r * r * r * 4 / 3;
  };
  const auto pebble = [] { return MakeRoundBlock(4); };
  // Both skins lie round a core of 92 by 52 by 12, one at a distance of 4 and the other at 3. The
  // opening takes out the flat part of the top, which is 1 thick.
  const double pebbleWall = round(92, 52, 12, 4) - round(92, 52, 12, 3) - 92 * 52;
  const struct {
    const char* what;
    std::function<int()> make;
    double outwards, inwards;
    std::vector<Vec3> pierced;
    // Written as what the outer skin holds less the inside. Outwards by 1 and open above, the
    // block becomes 102 by 62 by 21: on the open side it does not grow.
    double volume;
    // A closed block has six faces outside and six inside. For each opening the inside has one
    // less, which gives 11, 10 and 9.
    int faces;
  } cases[] = {
      {"closed", block, 0, 2, {}, 120000 - 96 * 56 * 16, 12},
      {"open above", block, 0, 2, {{5, 5, 20}}, 120000 - 96 * 56 * 18, 11},
      {"open above and aside", block, 0, 2, {{5, 5, 20}, {100, 5, 5}}, 120000 - 98 * 56 * 18, 10},
      {"open at a corner", block, 0, 2, {{5, 5, 20}, {100, 5, 5}, {5, 0, 5}}, 120000 - 98 * 58 * 18, 9},
      {"outwards too", block, 1, 2, {{5, 5, 20}}, 102 * 62 * 21 - 96 * 56 * 18, 11},
      {"thicker than its fillets", [] { return MakeRoundBlock(3); }, 0, 4, {}, round(94, 54, 14, 3) - 92 * 52 * 12, 32},
      {"open above, round all over", pebble, 0, 1, {{50, 30, 20}}, pebbleWall, 54},
      {"round a hole", plate, 0, 2, {{5, 5, 20}}, 20 * (6000 - hole) - 18 * (96 * 56 - widened), 14},
      {"open within a fillet", bottle, 0, 1, {{0, 0, 40}}, rounded(30, 40, 3) - rounded(29, 38, 2) - kPi * 729, 7},
      {"open before a wall", step, 0, 2, {{40, 5, 20}}, 60 * 2200 - 56 * 1816, 16},
      {"round a corner at a boss", corner, 0, 2, {{5, 5, 0}}, 123500 - 96 * 56 * 18 + 5 * pocket - 2560, 29},
      {"outwards between two bosses", towers, 2, 0, {{5, 5, 0}}, 104 * 64 * 22 + 47 * 24 * 10 - 128000, 26},
      {"open above round a trough", trough, 0, 3, {{5, 5, 20}}, 104400 - 94 * 54 * 17 + 36 * 54 * 13, 19},
      {"thicker than half of what parts two pockets",
       pockets,
       0,
       2,
       {{5, 5, 0}},
       112000 - 96 * 56 * 18 + 47 * 24 * 10,
       26},
      {"under a thin pin", bosses, 0, 2, {}, 121000 + kPi * 11.25 - 96 * 56 * 16 - 16 * 6 * 5, 24},
      {"open under a thin rib", rib, 0, 2, {{5, 5, 0}}, 120720 - 96 * 56 * 18, 16},
      {"open where a fillet ends, whose halves are others than those of its wall",
       [&] { return InHalves(bottle(), 0.3); },
       0,
       3,
       {{0, 0, 40}},
       rounded(30, 40, 3) - kPi * 729 * 37,
       7},
      {"open within a thin fillet", bottle, 0, 4, {{0, 0, 40}}, rounded(30, 40, 3) - kPi * 676 * 36, 6},
  };
  for (const auto& c : cases) {
    const int body = c.make();
    std::vector<int> pierced;
    for (const Vec3& p : c.pierced) pierced.push_back(FaceAt(body, p));
    KYM_BODY_hollow_o_s options;
    options.piercedCount = static_cast<int>(pierced.size());
    options.pierced = pierced.data();
    EXPECT_EQ(0, KYM_BODY_hollow(body, c.outwards, c.inwards, 1e-6, &options, nullptr)) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-5) << c.what;
    EXPECT_EQ(c.faces, static_cast<int>(FacesIn(body).size())) << c.what;
  }
  // A boss would float over the opening.
  const int bossed = MakePlate({.bosses = {{50, 30, 20, 20, 30}}});
  int top = FaceAt(bossed, {5, 5, 20}), elsewhere = TopFace(MakeBlock());
  KYM_BODY_hollow_o_s options;
  options.piercedCount = 1, options.pierced = &top;
  EXPECT_EQ(KYM::Error::Clash, KYM_BODY_hollow(bossed, 0, 2, 1e-6, &options, nullptr));
  // This face belongs to another block than the one that is hollowed, so it is refused as the
  // wrong entity and not as a clash.
  options.pierced = &elsewhere;
  EXPECT_EQ(KYM::Error::WrongEntity, KYM_BODY_hollow(MakeBlock(), 0, 2, 1e-6, &options, nullptr));
}

// Though it could be made in another way.
TEST_F(Hollow, IsNotMadeWhereTheHostHasStoppedIt) {
  const int body = MakePlate({.pockets = {{30, 30, 20, 20, 10}, {53, 30, 20, 20, 10}}});
  const std::string before = Dump(body);
  int bottom = FaceAt(body, {5, 5, 0}), asked = 0;
  KYM_BODY_hollow_o_s options;
  options.piercedCount = 1, options.pierced = &bottom, options.context = &asked;
  // The callback has no capture, so its count comes in through the context. It asks to stop at the
  // first clash, and any later call would show in the count.
  options.clash = [](int, int, int*, int, int*, int, int*, void* context, int* behaviour) {
    if (++*static_cast<int*>(context) == 1) *behaviour = KYM::ClashBehaviour::Stop;
  };
  EXPECT_EQ(KYM::Error::Clash, KYM_BODY_hollow(body, 0, 2, 1e-6, &options, nullptr));
  EXPECT_EQ(1, asked);
  EXPECT_EQ(before, Dump(body));
}

// On its inside the top has come into two pieces.
TEST_F(Hollow, KeepsPiecesOfAWallWithTheirOtherSide) {
  // The pocket is 52 wide and needs 58 with walls of 3, more than the 54 that the inside has. So
  // its walls cut the underside of the top in two.
  const int body = MakePlate({.pockets = {{50, 30, 30, 52, 10}}});
  int bottom = FaceAt(body, {5, 5, 0});
  KYM_BODY_hollow_o_s options;
  options.piercedCount = 1, options.pierced = &bottom;
  ASSERT_EQ(0, KYM_BODY_hollow(body, 0, 3, 1e-6, &options, nullptr));
  KYM_FACE_find_offset_relns_r_s found;
  EXPECT_EQ(0, KYM_FACE_find_offset_relns(FaceAt(body, {5, 5, 20}), nullptr, &found));
  ASSERT_EQ(1, found.count);
  // The top outside is still one face, and a single relation has to name both pieces within.
  EXPECT_EQ(2, found.relations[0].secondCount);
  KYM_FACE_find_offset_relns_r_f(&found);
}

class Disjoin : public KernelTest {};

// Bodies that lie in each other are not put together.
TEST_F(Disjoin, RejoinsWhatLiesApart) {
  const struct {
    const char* what;
    Vec3 by;
    int code;
  } cases[] = {
      {"apart", {120, 0, 0}, 0},
      {"in one place", {}, KYM::Error::CannotRebuild},
      {"half in each other", {50, 0, 0}, KYM::Error::CannotRebuild},
      {"over a corner", {50, 30, 10}, KYM::Error::CannotRebuild},
  };
  for (const auto& c : cases) {
    const int bodies[] = {MakeBlock(), MakeBlock()};
    int body = 0;
    ASSERT_EQ(0, BX_BODY_transform_2(bodies[1], Moved(c.by.x, c.by.y, c.by.z).transform, 0, nullptr, nullptr, nullptr));
    EXPECT_EQ(c.code, KYM_BODY_rejoin(2, bodies, &body)) << c.what;
    // The first body takes in the second, which doubles its 120000. After a refusal it has to be
    // as large as before.
    EXPECT_NEAR(c.code ? 120000 : 240000, Volume(bodies[0]), 1e-6) << c.what;
  }
}

// A bridge between two blocks is cut through; a feature of both stands on each of the two bodies then,
// a distance between them on neither.
TEST_F(Disjoin, GivesEachPieceABody) {
  const int first = MakeBlock(10, 10, 10), second = MakeBlock(10, 10, 10);
  const std::vector<int> all = FacesIn(second);
  std::vector<Wish> away;
  // Takes the second block to x = 30 to 40 by moving all its faces at once.
  for (const int face : all) away.push_back({face, Moved(30, 0, 0)});
  ASSERT_EQ(0, Change(away));
  // A solid and a sheet, which cannot become one body.
  const int pair[] = {first, second}, unlike[] = {first, MakeSheetAt(50)};
  int body = 0, feature = 0, count = 0, *bodies = nullptr;
  EXPECT_EQ(KYM::Error::CannotRebuild, KYM_BODY_rejoin(2, unlike, &body));
  ASSERT_EQ(0, KYM_BODY_rejoin(2, pair, &body));
  // The joined body goes on under the number of the first one.
  EXPECT_EQ(first, body);
  EXPECT_EQ(12u, FacesIn(body).size());
  const int faces[] = {FaceAt(body, {5, 5, 10}), FaceAt(body, {35, 5, 10})}, labels[] = {1, 2};
  ASSERT_EQ(0, KYM_TOPOL_make_feat(2, faces, labels, 2, 7, nullptr, &feature));
  // The outer ends of the two blocks, at x = 0 and x = 40. After the split each body has just one
  // of them.
  int ends[] = {FaceAt(body, {0, 5, 5}), FaceAt(body, {40, 5, 5})};
  const KYM_offset_relation_s offset{&ends[0], 1, &ends[1], 1, 40, KYM::Dominance::None};
  ASSERT_EQ(0, KYM_BODY_make_offset(body, 1, &offset, nullptr));

  ASSERT_EQ(0, KYM_BODY_disjoin(body, nullptr, &count, &bodies));
  ASSERT_EQ(2, count);
  for (int i = 0; i < count; ++i) {
    int features = 0;
    EXPECT_NEAR(1000, Volume(bodies[i]), 1e-9);
    EXPECT_EQ(0, KYM_PART_find_feats(bodies[i], 7, &features, nullptr));
    EXPECT_EQ(1, features) << i;
    int relations = 0;  // a distance to nothing is none
    EXPECT_EQ(0, KYM_BODY_has_relations(bodies[i], nullptr, &relations));
    EXPECT_EQ(KYM::RelationStatus::HasNone, relations) << i;
  }
  BX_MEMORY_free(bodies);
}

class FailedEdit : public KernelTest {};

// Whatever call within an edit fails, the body is as it was, and the edit works the next time.
TEST_F(FailedEdit, LeavesNoTrace) {
  const int body = MakePlate({.holes = {{80, 45, 5}}, .bosses = {{30, 30, 20, 20, 10}}}), top = TopFace(body);
  const std::vector<int> boss = FacesWithin(body, {20, 20, 20}, {40, 40, 30});
  const KYM_FACE_change_s up = Moved(0, 0, 3);
  int tool = 0;
  ASSERT_EQ(0, KYM_FACE_copy(5, boss.data(), nullptr, &tool, nullptr));
  const int beside = Moved(25, 0, 0).transform, zero = 0;
  const std::vector<std::pair<const char*, std::function<int()>>> edits = {
      {"change", [&] { return KYM_FACE_change(1, &top, &zero, 1, &up, 1e-6, nullptr, nullptr); }},
      {"delete", [&] { return KYM_FACE_delete(5, boss.data(), nullptr, nullptr); }},
      {"cut", [&] { return KYM_FACE_cut(5, boss.data(), nullptr, nullptr, nullptr); }},
      {"paste", [&] { return KYM_BODY_paste(body, tool, beside, nullptr, nullptr); }},
      {"hollow", [&] { return KYM_BODY_hollow(body, 0, 2, 1e-6, nullptr, nullptr); }},
  };
  const std::string before = Dump(body, DumpWith::Labels);
  for (const auto& [what, edit] : edits) {
    int calls = 0;
    // The first pass lets the first call fail, the second pass the second call, and so on, until
    // the edit needs fewer calls than that and succeeds. The limit ends the loop if it never does.
    for (bool hasFailed = true; hasFailed && calls < 100; ++calls) {
      int mark = 0;
      // Marked in each pass and gone back to at its end, so that all start from the same body, and
      // so does the next edit after the pass that succeeds.
      ASSERT_EQ(0, BX_PARTITION_make_pmark(1, &mark)) << what;
      {
        // Lives for the edit alone. The dump and the way back to the mark use the kernel too and
        // must not be hit.
        const FailingCall failure(nullptr, calls + 1, KYM::Error::BadResult);
        hasFailed = edit() != 0;
      }
      if (hasFailed) {
        EXPECT_EQ(before, Dump(body, DumpWith::Labels)) << what << calls;
      }
      ASSERT_EQ(0, BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
      EXPECT_EQ(before, Dump(body, DumpWith::Labels)) << what << calls;
    }
    // With 1 the edit would have succeeded in the first pass, without a single failure put to the
    // test.
    EXPECT_GT(calls, 1) << what;
    EXPECT_LT(calls, 100) << what;
  }
}

// A neighbour that lost its surface can follow nothing, and is no under of a blend.
TEST_F(FailedEdit, IsThatBesideAFaceWithoutSurface) {
  // From here on the test works with a body that has a face without a surface, so the checks of
  // bodies are switched off first.
  checksBodies = false;
  const int body = MakeFilletBlock(5), top = TopFace(body), sheet = MakeSheetAt(10);
  // The middle of the fillet. Its arc lies about x = 95, z = 15, and 5√½ ≈ 3.54 is added to both.
  const int fillet = FaceAt(body, {100 - 5 + 5 * std::sqrt(0.5), 30, 20 - 5 + 5 * std::sqrt(0.5)});
  // The side next to the fillet loses its surface. The other faces were looked up before that,
  // while the body was still whole.
  ASSERT_EQ(0, BX_TOPOL_detach_geom(FaceAt(body, {100, 30, 10})));
  EXPECT_EQ(KYM::Error::CannotRebuild, Change({{top, Moved(0, 0, 3)}, {fillet, Blended()}}));
  EXPECT_EQ(KYM::Error::CannotRebuild, KYM_FACE_delete(1, &fillet, nullptr, nullptr));
  EXPECT_EQ(KYM::Error::CannotRebuild, KYM_BODY_paste(body, sheet, 0, nullptr, nullptr));
  KYM_FACE_identify_blends_r_s blends;
  // To look for blends changes nothing, so this call succeeds and finds none, where the edits
  // above are refused.
  EXPECT_EQ(0, KYM_FACE_identify_blends(1, &fillet, KYM::Identify::OfFaces, nullptr, &blends));
  EXPECT_EQ(0, blends.count);
}

}  // namespace
