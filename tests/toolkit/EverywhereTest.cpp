// A change does the same to a body wherever it lies.
#include <random>

#include "Changing.h"
#include "support/CutBlocks.h"
#include "support/FoldedSheets.h"
#include "support/Parts.h"
#include "support/Turned.h"

using namespace kernel;

namespace {

// Runs one table of edits against many placements of the same body. An Edit names how to build the
// body, which faces to take and what to do to them, all in home coordinates. Try carries the body
// to a place, does the deed there and measures the result. Compare holds the outcome at home
// against the outcome at every place. The test parameter picks the share of the table that one
// instance works through.
class Everywhere : public KernelTest, public testing::WithParamInterface<int> {
 protected:
  using Faces = std::vector<int>;
  // What is done to faces of a body that was moved from home by a transform.
  using Deed = std::function<int(const Faces&, const Transform&)>;
  // The points in faces are looked up once, while the body is still at home; the tags found there
  // serve for all later places. The point order matters to deeds that give their faces different
  // parts, such as Taper.
  struct Edit {
    const char* what;
    std::function<int()> make;
    std::vector<Vec3> faces;  // at home
    // Gets the face tags in the order of faces, and the transform that carried the body from home.
    // Returns the error code of the change, which is compared too.
    Deed deed;
    std::optional<double> gain = {};  // of volume, where it is easily told
  };

  // What two runs must share. A refusal counts as an outcome like any other, so an edit that is
  // refused at home has to be refused with the same code elsewhere.
  struct Outcome {
    int code, faces, edges;
    double volume;
  };
  // Expects the body at home, because the motion is applied to wherever it lies now. The caller
  // therefore has to bring it back between two calls.
  static Outcome Try(const Edit& edit, int body, const Faces& faces, const Transform& placed) {
    EXPECT_EQ(0, BX_BODY_transform_2(body, MakeMotion(placed), 0, nullptr, nullptr, nullptr));
    // The order inside the braces matters and is fixed by the language: the deed runs first, so
    // Volume measures the body after the change. The two counts start at 0 and are filled in by
    // the calls below.
    Outcome outcome{edit.deed(faces, placed), 0, 0, Volume(body)};
    EXPECT_EQ(0, BX_BODY_ask_faces(body, &outcome.faces, nullptr));
    EXPECT_EQ(0, BX_BODY_ask_edges(body, &outcome.edges, nullptr));
    return outcome;
  }
  // Three fixed places and as many random turns as asked for, 43 with the default. The fixed seed
  // gives the same turns on each run, so a failure that names "turned 17" can be repeated.
  static std::map<std::string, Transform> Places(int turns = 40) {
    std::mt19937 random(3);
    const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    std::map<std::string, Transform> places{{"far away", Transform::Translation({3000, -4000, 0})}};
    // Turns about the origin first and is carried off afterwards. It reads the entry "far away",
    // which therefore has to be in the map already.
    places["far away and turned"] = Transform::Rotation({}, Unit({1, 2, 3}), 1).Then(places["far away"]);
    places["turned about y"] = Transform::Rotation({}, {0, 1, 0}, 0.7);  // where much is exactly zero
    for (int i = 0; i < turns; ++i) {
      const Vec3 axis = Unit({between(-1, 1), between(-1, 1), between(-1, 1)});
      // The centre of the turn is the middle of a 100 x 60 x 20 block, so these bodies stay near
      // home and differ mainly in direction.
      places["turned " + std::to_string(i)] = Transform::Rotation({50, 30, 10}, axis, between(0, kPi));
    }
    return places;
  }
  // The same body again and again, back at home each time.
  static void Compare(const Edit& edit, const std::map<std::string, Transform>& places) {
    // The body is built a single time. The function returns void because the ASSERT macros below
    // leave it with a plain return.
    const int body = edit.make();
    Faces faces;
    for (const Vec3& p : edit.faces) faces.push_back(FaceAt(body, p));
    int partition = 0, mark = 0;
    ASSERT_EQ(0, BX_SESSION_ask_curr_partition(&partition));
    // Set after the body is built and its faces are found, but before the first motion. Going back
    // to it undoes the motion and the change, and takes away what a deed created besides, such as
    // the surface made in Plane. The loop relies on the old tags naming the same body and faces
    // again afterwards.
    ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &mark));
    const auto goHome = [&] {
      EXPECT_EQ(0, BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
    };
    const double before = Volume(body);
    const Outcome home = Try(edit, body, faces, {});
    // Without a stated gain the difference is compared with itself, so the check passes. With one,
    // the home run is tied to a known number, and through the loop below so are the runs
    // elsewhere.
    EXPECT_NEAR(edit.gain.value_or(home.volume - before), home.volume - before, 1e-4) << edit.what << ", " << home.code;
    for (const auto& [where, place] : places) {
      // Needed before the first place too, since the run at home has already changed the body.
      goHome();
      const Outcome there = Try(edit, body, faces, place);
      EXPECT_EQ(home.code, there.code) << edit.what << ", " << where;
      EXPECT_EQ(home.faces, there.faces) << edit.what << ", " << where;
      EXPECT_EQ(home.edges, there.edges) << edit.what << ", " << where;
      EXPECT_NEAR(home.volume, there.volume, 1e-4) << edit.what << ", " << where;
    }
    EXPECT_EQ(0, BX_ENTITY_delete(1, &body));
  }

  // All faces go into a single call, so that faces which lean on each other, like the walls and
  // top of a boss, move together and not one after the other.
  static int ChangeAll(const Faces& faces, const KYM_FACE_change_s& change) {
    std::vector<Wish> wishes;
    for (const int face : faces) wishes.push_back({face, change});
    return Change(wishes);
  }
  // All fillets follow, but for the face itself.
  static int ChangeWithFillets(const Faces& faces, const KYM_FACE_change_s& change) {
    // Looks at the first face alone. Its own wish goes in first, and a wish that WithBlends
    // returns for the same face is dropped, because a face named twice in one call is refused.
    int body = 0;
    EXPECT_EQ(0, BX_FACE_ask_body(faces[0], &body));
    const Wish wish{faces[0], change};
    std::vector<Wish> wishes{wish};
    for (const Wish& other : WithBlends(body, wish))
      if (other.face != wish.face) wishes.push_back(other);
    return Change(wishes);
  }
  // Changes the first face alone, with distant clashes set to be repaired. The options live on the
  // stack, which is enough as the call is over before they go.
  static int ChangeRepaired(const Faces& faces, const KYM_FACE_change_s& change) {
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    return Change({{faces[0], change}}, nullptr, &options);
  }
  using Changer = int (*)(const Faces&, const KYM_FACE_change_s&);
  // Takes a motion as it would be at home and does the same to a body that lies elsewhere: back to
  // home, the motion, and out again. Without this a shift along x would push a turned body in a
  // direction of its own that differs from place to place.
  static Deed Motion(const Transform& motion, Changer changer = ChangeAll) {
    return [motion, changer](const Faces& faces, const Transform& placed) {
      // The inverse of placed. Its rotation is transposed, and the shift is turned back and
      // negated. For a pure shift by (3000, -4000, 0) the last column becomes (-3000, 4000, 0).
      // This holds for turns and shifts, which is what Places makes, but not for a scaling.
      Transform back;
      for (int i = 0; i < 3; ++i)
        for (int k = 0; k < 3; ++k) back.m[i][k] = placed.m[k][i];
      const Vec3 shift = back.Vector(placed.Point({}));
      for (int i = 0; i < 3; ++i) back.m[i][3] = -shift[i];
      return changer(faces, Transformed(back.Then(motion).Then(placed)));
    };
  }
  static Deed Shift(const Vec3& way) { return Motion(Transform::Translation(way)); }
  // Place and axis are given in home coordinates, as Motion expects them.
  static Deed Tilt(const Vec3& place, const Vec3& axis, double angle, Changer changer = ChangeAll) {
    return Motion(Transform::Rotation(place, axis, angle), changer);
  }
  // A distance along the face's own normal looks the same from everywhere, so the place is
  // ignored. Positive values add material: 5 lifts a pocket's floor from 15 to 20, and -3 widens a
  // hole of radius 5 to 8.
  static Deed Grow(double by, Changer changer = ChangeAll) {
    return [by, changer](const Faces& faces, const Transform&) { return changer(faces, Offset(by)); };
  }
  static Deed Round(double radius) {
    return [radius](const Faces& faces, const Transform&) { return ChangeAll(faces, Blended(radius)); };
  }
  static Deed Cut(double width) {
    // The options point at the captured width, hence the mutable lambda. Both structs are locals
    // that stay alive until ChangeAll returns.
    return [width](const Faces& faces, const Transform&) mutable {
      KYM_FACE_change_blend_o_s options;
      options.form = KYM::CrossSection::Chamfer;
      options.parameterCount = 1, options.parameters = &width;
      options.parameterType = KYM::BlendParameters::EdgeOffsets;
      KYM_FACE_change_s cut;
      cut.token = KYM::Change::Blend;
      cut.options = &options;
      return ChangeAll(faces, cut);
    };
  }
  // Open at the faces.
  static Deed Hollow(double by) {
    // The faces come by value, so the pointer in the options refers to a copy of this call's own.
    // The face list must not be empty, as its first entry leads to the body.
    return [by](Faces faces, const Transform&) {
      int body = 0;
      EXPECT_EQ(0, BX_FACE_ask_body(faces[0], &body));
      KYM_BODY_hollow_o_s options;
      options.piercedCount = static_cast<int>(faces.size()), options.pierced = faces.data();
      return KYM_BODY_hollow(body, 0, by, 1e-6, &options, nullptr);
    };
  }
  // By a plane through a place.
  static Deed Plane(const Vec3& place, const Vec3& normal, Changer changer = ChangeAll) {
    // The plane is made afresh for each place, with origin and normal carried along. With sense 1
    // the normal is that of the face and points out of the material: the end of a pocket at x = 70
    // takes (-1, 0, 0).
    return [place, normal, changer](const Faces& faces, const Transform& placed) {
      const Frame frame(placed.Point(place), placed.Vector(normal));
      const auto vector = [](const Vec3& v) { return BX_VECTOR_s{{v.x, v.y, v.z}}; };
      const BX_PLANE_sf_s plane{{vector(frame.origin), vector(frame.z), vector(frame.x)}};
      KYM_FACE_change_s change;
      change.token = KYM::Change::Replace, change.replacement.sense = 1;
      EXPECT_EQ(0, BX_PLANE_create(&plane, &change.replacement.surface));
      return changer(faces, change);
    };
  }
  // The first face, about the second one's plane.
  static Deed Taper(double angle) {
    // Needs two faces: the first is tapered, the second is the reference at which the taper
    // starts. The direction is the home z axis, turned with the body, while the angle needs no
    // conversion.
    return [angle](const Faces& faces, const Transform& placed) {
      return Change({{faces[0], Tapered(placed.Vector({0, 0, 1}), angle, faces[1])}});
    };
  }
  static Deed Delete() {
    return [](const Faces& faces, const Transform&) {
      return KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), nullptr, nullptr);
    };
  }
};

TEST_P(Everywhere, ChangesComeOutAlike) {
  const double half = std::sqrt(0.5);
  // Bosses and pockets are given by centre, sizes and height or depth. The pocket at (65, 45) is
  // 20 x 10 and 5 deep, so its walls lie at x 55 and 75 and its floor at z 15, where the points in
  // the table look for them.
  const auto plate = [] {
    return MakePlate({.holes = {{30, 30, 5}},
                      .roundBosses = {{85, 15, 5, 10}},
                      .pockets = {{65, 45, 20, 10, 5}},
                      .bosses = {{50, 20, 20, 20, 10}}});
  };
  // The large boss moved by (36.5, -9.6) covers x 56.5 to 76.5 and y 10.4 to 30.4. That takes in
  // the whole low boss, which spans 66 to 74 and 11 to 19, and misses the others.
  const auto crowded = [] {
    return MakePlate({.x = 160,
                      .roundBosses = {{130, 15, 4, 6}},
                      .pockets = {{70, 45, 8, 8, 5}},
                      .bosses = {{30, 30, 20, 20, 10}, {70, 15, 8, 8, 4}, {100, 30, 8, 8, 15}}});
  };
  const auto ribbed = [] { return MakeRibbedPlate(1).body; };
  const auto rounded = [] { return MakeRoundBlock(4); };
  const auto shaft = [] { return MakeShaft({20, 15, 10}); };
  // Treads at z 20, 15, 10 and 5, each 25 long. The riser at x = 75 moved by 30 ends at 105,
  // beyond the end at 100; moved by -30 it ends at 45, behind the riser at 50.
  const auto stairs = [] {
    return MakeProfile(
        {{0, 0}, {100, 0}, {100, 5}, {75, 5}, {75, 10}, {50, 10}, {50, 15}, {25, 15}, {25, 20}, {0, 20}});
  };
  const auto slot = [] { return MakeSlotted(-8); };
  const auto chamfered = [] { return MakeChamferBlock(5); };
  const auto shell = [&] {
    const int body = chamfered();
    EXPECT_EQ(0, Hollow(2)({FaceAt(body, {50, 30, 0})}, {}));
    return body;
  };
  // The middle of the chamfer outside, and the point 2 farther in along its normal: 2 * half is
  // 1.414, which gives (96.086, 30, 16.086) on the inner skin of the shell.
  const std::vector<Vec3> shellChamfer{{97.5, 30, 17.5}, {97.5 - 2 * half, 30, 17.5 - 2 * half}};
  const auto capped = [] {
    const int body = MakePlate({.roundBosses = {{40, 30, 10, 12}}});
    EXPECT_TRUE(RoundEdges(body, {{50, 30, 32}}, 1.5));
    return body;
  };
  // The sheet is 2 thick and the tools are 8 high, set at z -2, so they pass right through and end
  // in the open on both sides.
  const auto foldedWith = [](int tool, const Vec3& at) {
    const int body = MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}});
    KYM_BODY_paste_o_s cut;
    cut.type = KYM::PasteType::Subtract;
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(Transform::Translation(at)), &cut, nullptr));
    return body;
  };
  // The hole has radius 4 about x = 30. Moved by 66 its axis comes to 96 and its wall to 100, just
  // where the bend begins.
  const auto folded = [&] { return foldedWith(MakeCylinder(4, 8), {30, 30, -2}); };
  // The top lies at 20, the ribs at 25 and 28, the groove's floor at 12. Raised by 16 the floor
  // reaches 28, level with the higher rib; raised by 7 the top reaches 27, between the two ribs.
  const auto row = [] {  // a rib, a groove and a higher rib
    return MakeProfile({{0, 0},
                        {100, 0},
                        {100, 20},
                        {80, 20},
                        {80, 28},
                        {70, 28},
                        {70, 20},
                        {55, 20},
                        {55, 12},
                        {45, 12},
                        {45, 20},
                        {30, 20},
                        {30, 25},
                        {20, 25},
                        {20, 20},
                        {0, 20}});
  };
  // The slot spans x 81 to 101 and so cuts 1 into the bend. Shifted by -11 its end lies in the
  // flat at 90; shifted by -1.0005 it stops at 99.9995, within a thousandth of the line where the
  // bend starts.
  const auto slotted = [&] { return foldedWith(MakeBlock(20, 10, 8), {81, 20, -2}); };
  // A round boss that touches the front, and a thinner one that cuts into its other side.
  const auto touching = [](double besideX) {
    // The thick boss has radius 10 and its axis at y 10, so it meets the front y = 0 in a mere
    // line. The thin one sits 5 to the right or left of that axis, which gives mirrored bodies.
    // Moving the front out by 2 adds 100 * 20 * 2 = 4000 to either.
    const int body = MakeBlock();
    for (const auto& [radius, at] : {std::pair{5.0, Vec3{besideX, 15, 20}}, {10.0, Vec3{45, 10, 20}}})
      EXPECT_EQ(
          0, KYM_BODY_paste(body, MakeCylinder(radius, 5), MakeMotion(Transform::Translation(at)), nullptr, nullptr));
    return body;
  };
  const auto bridged = [] {  // from one side of its groove to the other
    const int body = MakeGroovedBlock();
    EXPECT_EQ(0, KYM_BODY_paste(body, MakeBlock(40, 20, 10), MakeMotion(Transform::Translation({30, 20, 20})), nullptr,
                                nullptr));
    return body;
  };
  // The middle of a fillet of radius r lies r * (1 - sqrt(0.5)) from the sharp edge in both
  // directions, so 0.879 for radius 3 and 0.586 for radius 2.
  const double corner = 3 * (1 - half), foot = 2 * (1 - half);  // of a rib, from the sharp one
  std::vector<Vec3> boss{{40, 20, 25}, {60, 20, 25}, {50, 10, 25}, {50, 30, 25}};
  std::vector<Vec3> wholeBoss = boss;
  wholeBoss.push_back({50, 20, 30});
  // No code is stated here for any edit: what counts is that it is the same in each place. A gain
  // of 0 says that the volume at home is as before.
  const std::vector<Edit> edits = {
      {"hole moved", plate, {{35, 30, 10}}, Shift({3, 4, 0})},
      {"hole out of the plate", plate, {{35, 30, 10}}, Shift({-30, 0, 0})},
      {"boss moved", plate, wholeBoss, Shift({3, 5, 0})},
      {"boss on top of a lower one",
       crowded,
       {{20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}, {30, 30, 30}},
       Shift({36.5, -9.6, 0})},
      {"boss lowered to the plate", plate, {{50, 20, 30}}, Shift({0, 0, -10})},
      {"boss below the plate", plate, {{50, 20, 30}}, Shift({0, 0, -13})},
      {"side past a round boss", plate, {{100, 30, 10}}, Shift({-22, 0, 0})},
      {"side tilted", plate, {{100, 30, 10}}, Tilt({100, 0, 0}, {0, 1, 0}, 0.1)},
      {"top tilted", plate, {{1, 1, 20}}, Tilt({0, 0, 20}, {0, 1, 0}, 0.05)},
      {"pocket filled", plate, {{65, 45, 15}}, Grow(5)},
      {"hole wider", plate, {{35, 30, 10}}, Grow(-3)},
      {"pocket deleted", plate, {{65, 45, 15}, {55, 45, 17}, {75, 45, 17}, {65, 40, 17}, {65, 50, 17}}, Delete()},
      {"corner of a rib rounder", ribbed, {{25 + corner, 10 + corner, 30}}, Round(4)},
      {"corner of a rib far rounder", ribbed, {{35 - corner, 50 - corner, 30}}, Round(4.5), -36.766708},
      {"corner of a rib less round", ribbed, {{25 + corner, 10 + corner, 30}}, Round(1)},
      {"one of many fillets", rounded, {{50, 4 * (1 - half), 20 - 4 * (1 - half)}}, Round(5)},
      {"one of many fillets smaller", rounded, {{50, 4 * (1 - half), 20 - 4 * (1 - half)}}, Round(3)},
      {"middle of a shaft wider", shaft, {{15, 0, 60}}, Grow(7)},
      {"middle of a shaft as its foot", shaft, {{15, 0, 60}}, Grow(5)},
      {"groove in a shaft", shaft, {{15, 0, 60}}, Grow(-6)},
      {"step deleted", stairs, {{62, 30, 10}}, Delete()},
      {"riser and step deleted", stairs, {{62, 30, 10}, {75, 30, 7}}, Delete()},
      {"step to the next one", stairs, {{62, 30, 10}}, Shift({0, 0, 5})},
      {"riser beyond the next one", stairs, {{75, 30, 7}}, Shift({30, 0, 0})},
      {"riser back beyond the next one", stairs, {{75, 30, 7}}, Shift({-30, 0, 0})},
      {"groove raised above ribs", row, {{50, 30, 12}}, Motion(Transform::Translation({0, 0, 16}), ChangeRepaired)},
      {"top raised above a rib", row, {{10, 30, 20}}, Motion(Transform::Translation({0, 0, 7}), ChangeRepaired)},
      {"end of a slot", slot, {{65, 30, 15}}, Shift({10, 0, 0})},
      {"slot wider", slot, {{50, 25, 15}, {50, 35, 15}, {65, 30, 15}, {35, 30, 15}}, Grow(-2)},
      {"hollow", plate, {{50, 30, 0}}, Hollow(2)},
      {"hollow with a shaft inside", shaft, {{0, 0, 120}}, Hollow(3)},
      {"chamfer resized", chamfered, {{97.5, 30, 17.5}}, Cut(3)},
      {"chamfer moved", chamfered, {{97.5, 30, 17.5}}, Grow(1)},
      {"chamfer deleted", chamfered, {{97.5, 30, 17.5}}, Delete()},
      {"top and side past the chamfer between them",
       MakeCutCorner,
       {{50, 30, 20}, {100, 30, 5}},
       Grow(-4),
       -25729.333333},
      {"chamfer beyond its edge", MakeCutCorner, {{97.5, 30, 17.5}}, Grow(5), 2000 / 3.0},
      {"cut corner beyond one of its edges",
       MakeCutCorner,
       {{97.5, 30, 17.5}, {97.5, 2.5, 10}, {50, 2.5, 17.5}, {100 - 10 / 3.0, 10 / 3.0, 20 - 10 / 3.0}},
       Shift({4, 0, 4}),
       13000 / 6.0 - 60},
      {"chamfer of a shell beyond its inner edge", shell, shellChamfer, Shift({2, 0, 2}), 309.608081},
      {"chamfer of a shell beyond both edges", shell, shellChamfer, Shift({3, 0, 3}), 339.608081},
      {"one foot of a rib deleted", ribbed, {{35 + foot, 30, 20 + foot}}, Delete(), -26.363588},
      {"top with a round rim deleted", capped, {{40, 30, 32}}, Delete(), 0},
      {"side away from bosses", [&] { return touching(50); }, {{50, 0, 10}}, Shift({0, -2, 0}), 4000},
      {"side away from mirrored bosses", [&] { return touching(40); }, {{50, 0, 10}}, Shift({0, -2, 0}), 4000},
      {"tops tilted below a bridge", bridged, {{20, 10, 20}, {80, 10, 20}}, Tilt({80, 0, 20}, {0, 1, 0}, 0.05)},
      {"hole to where it touches a bend", folded, {{34, 30, 1}}, Shift({66, 0, 0}), 0},
      {"end of a slot back from a bend", slotted, {{101, 25, 1}}, Shift({-11, 0, 0})},
      {"end of a slot to a hair before where a bend begins", slotted, {{101, 25, 1}}, Shift({-1.0005, 0, 0})},
  };
  // A failed ASSERT in Compare ends that edit alone, and the loop goes on with the next one.
  for (const Edit& edit : PartOf(edits, GetParam())) Compare(edit, Places());
}

// Where fillets do not follow, their neighbours leave them on both sides equally near.
TEST_P(Everywhere, ChangesBesideFilletsComeOutAlike) {
  // The digits are 1 - sqrt(0.5); std::sqrt is not portable in a constant expression. kInwards
  // comes to 1.464, the way from a sharp corner to the middle of its rounding.
  constexpr double kCorner = 5, kFloor = 2, kInwards = kCorner * 0.2928932188134525;
  // 40 x 24 x 12 about the middle: a pocket, or a boss.
  const auto round = [](const PlateShape& shape, double wall, double floor) {
    const int body = MakePlate(shape);
    std::vector<Vec3> corners, rim{{30, 30, floor}, {70, 30, floor}, {50, 18, floor}, {50, 42, floor}};
    for (const double x : {30, 70})
      for (const double y : {18, 42}) {
        corners.push_back({x, y, wall});
        rim.push_back({x + (x < 50 ? kInwards : -kInwards), y + (y < 30 ? kInwards : -kInwards), floor});
      }
    // Corners first: the rim points that lie 1.464 inwards are on arcs which exist once the
    // corners are round. The && keeps that order and skips the rim if the corners fail.
    EXPECT_TRUE(RoundEdges(body, corners, kCorner) && RoundEdges(body, rim, kFloor));
    return body;
  };
  const auto pocket = [&] { return round({.pockets = {{50, 30, 40, 24, 12}}}, 14, 8); };
  const auto boss = [&] { return round({.bosses = {{50, 30, 40, 24, 12}}}, 26, 20); };
  const auto footed = [] {
    const int body = MakePlate({.bosses = {{50, 30, 40, 24, 12}}});
    EXPECT_TRUE(RoundEdges(body, {{30, 30, 20}, {70, 30, 20}, {50, 18, 20}, {50, 42, 20}}, kFloor));
    return body;
  };
  const auto rimmed = [] {
    const int body = MakeBlock();
    EXPECT_TRUE(RoundEdges(body, {{50, 0, 20}, {50, 60, 20}, {0, 30, 20}, {100, 30, 20}}, 3));
    return body;
  };
  const auto drafted = [] {
    // The walls lean about the plane of the plate at z 20, so their lower edges stay where they
    // were and can still be found at x 30 and 70 for the rounding that follows.
    const int body = MakePlate({.bosses = {{50, 30, 40, 24, 12}}}), plate = FaceAt(body, {5, 5, 20});
    std::vector<Wish> wishes;
    for (const Vec3& side : {Vec3{30, 30, 26}, {70, 30, 26}, {50, 18, 26}, {50, 42, 26}})
      wishes.push_back({FaceAt(body, side), Tapered({0, 0, 1}, 0.06, plate)});
    EXPECT_EQ(0, Change(wishes));
    EXPECT_TRUE(RoundEdges(body, {{30, 30, 20}, {70, 30, 20}, {50, 18, 20}, {50, 42, 20}}, kFloor));
    return body;
  };
  const auto ribbed = [] { return MakeRibbedPlate(1).body; };
  const auto shaft = [] { return MakeShaft({20, 15, 10}); };
  // The cone above (15, 60) narrows by 1 for each unit of height. With the neck from z 62 to 70
  // gone it runs on from radius 13 to 5, which is the Frustum(13, 5, 8) in the table.
  const auto coned = [] {
    return MakeTurned({{20, 0}, {20, 30}, {15, 35}, {15, 60}, {13, 62}, {13, 70}, {17, 70}, {17, 90}, {15, 92}});
  };
  const auto box = [] {
    const int body = MakeBlock();
    EXPECT_TRUE(RoundEdges(body, {{0, 0, 10}, {100, 0, 10}, {0, 60, 10}, {100, 60, 10}}, 6));
    EXPECT_EQ(0, Hollow(2)({FaceAt(body, {50, 30, 20})}, {}));
    return body;
  };
  // The slot parts the rounded front edge into two pieces, 40 long each. A fillet of radius 4
  // leaves out (4 - pi) * 4 of the corner's section, so deleting one piece gives back that area
  // times 40.
  const auto slot = [] {
    const int body = MakeProfile({{0, 0}, {100, 0}, {100, 20}, {60, 20}, {60, 10}, {40, 10}, {40, 20}, {0, 20}});
    EXPECT_TRUE(RoundEdges(body, {{20, 0, 20}, {80, 0, 20}}, 4));
    return body;
  };
  const auto roundShaft = [] {
    const int body = MakeShaft({20, 15, 10});
    EXPECT_TRUE(RoundEdges(body, {{15, 0, 40}, {10, 0, 80}}, 2) && RoundEdges(body, {{20, 0, 40}}, 1.5));
    return body;
  };
  const auto flange = [] {
    const int body = MakeProfile({{0, 0}, {5, 0}, {5, 20}, {50, 20}, {50, 25}, {5, 25}, {5, 40}, {0, 40}});
    EXPECT_TRUE(RoundEdges(body, {{5, 30, 20}, {5, 30, 25}}, 3));
    return body;
  };
  // Points on curved faces. At z 27 a wall leaning by 0.06 has gone back 0.42 from x = 70. In the
  // pocket's corner the floor fillet is part of a torus: its middle lies 4.414 from the corner's
  // axis, which is 1.879 from the sharp corner in x and y.
  const double leaning = 70 - 7 * std::tan(0.06), ball = 4 / std::sqrt(3.0), slope = kFloor * 0.2928932188134525;
  const double half = std::sqrt(0.5), torus = kCorner - (kCorner - kFloor * (1 - half)) * half, foot = 4 * (1 - half);
  // The taper is about the shaft's end at z 120, so the foot widens by 120 * flare at z 0 and by
  // 80 * flare at z 40, as the two radii in its Frustum say.
  const double flare = std::tan(0.05);
  const Vec3 bottom{50, 30, 0}, aslant{std::cos(0.07), std::sin(0.07), 0};
  const std::vector<Edit> edits = {
      {"corner of a pocket's floor deleted", pocket, {{30 + torus, 18 + torus, 8 + kFloor * (1 - half)}}, Delete()},
      {"one fillet of a pocket's floor rounder", pocket, {{50, 18 + slope, 8 + slope}}, Round(2.4), 12.010835},
      {"fillet of a pocket's floor moved into the corner",
       pocket,
       {{50, 18 + slope, 8 + slope}},
       Shift({-0.7, -0.8, -1.2})},
      {"end of a pocket nearer", pocket, {{70, 30, 15}}, Plane({69, 30, 15}, {-1, 0, 0})},
      {"end of a pocket aslant", pocket, {{70, 30, 15}}, Plane({69, 30, 15}, -aslant)},
      {"side of a pocket tapered", pocket, {{50, 18, 15}, {5, 5, 20}}, Taper(0.05)},
      {"corner of a pocket tapered", pocket, {{30 + kInwards, 18 + kInwards, 15}, {5, 5, 20}}, Taper(-0.05)},
      {"corner of a boss tapered", boss, {{70 - kInwards, 42 - kInwards, 27}, {50, 30, 32}}, Taper(0.05)},
      {"corner of a boss moved", boss, {{30 + kInwards, 18 + kInwards, 27}}, Shift({-0.9, -1.2, 0})},
      {"corner of a boss moved, with its foot",
       boss,
       {{30 + kInwards, 18 + kInwards, 27}},
       Motion(Transform::Translation({-2.2 * half, -0.8 * half, 0.3}), ChangeWithFillets),
       60.80668},
      {"wall past its foot", footed, {{70, 30, 27}}, Grow(2.5)},
      {"side far past its foot", footed, {{50, 18, 27}}, Grow(9)},
      {"wall aslant over its foot", footed, {{70, 30, 27}}, Plane({71, 30, 27}, aslant)},
      {"wall of a drafted boss aslant over its foot",
       drafted,
       {{leaning, 30, 27}},
       Plane({leaning + 1, 30, 27}, Unit({1, 0.05, std::tan(0.06)})),
       264.326629},
      {"side aslant under its rounded edge",
       rimmed,
       {{100, 30, 10}},
       Plane({101, 30, 10}, aslant, ChangeWithFillets),
       1195.865377},
      {"corner of a rib tapered", ribbed, {{35 - 0.6 * kInwards, 50 - 0.6 * kInwards, 28}, {30, 30, 35}}, Taper(0.05)},
      {"foot of a shaft tapered about its end",
       shaft,
       {{20, 0, 20}, {0, 0, 120}},
       Taper(0.05),
       Frustum(20 + 120 * flare, 20 + 80 * flare, 40) - Frustum(20, 20, 40)},
      {"neck of a shaft deleted", coned, {{13, 0, 66}}, Delete(), Frustum(13, 5, 8) - Frustum(13, 13, 8)},
      {"cone of a shaft aslant", coned, {{17.5, 0, 32.5}}, Tilt({17.5, 0, 32.5}, {0, 1, 0}, 0.05)},
      {"hole under its sink moved", MakeCountersunk, {{55, 30, 9}}, Shift({-1.5, 0.7, 0})},
      {"corner of a box tapered", box, {{6 * (1 - half), 6 * (1 - half), 10}, bottom}, Taper(0.05)},
      {"rounded edge beside a slot deleted", slot, {{20, foot, 20 - foot}}, Delete(), (4 - kPi) * 4 * 40},
      {"slot wider under its rounded edges", slot, {{60, 30, 15}}, Shift({5, 0, 0})},
      {"end of a rib tapered", [] { return MakeSlotted(8); }, {{35, 30, 24}, {50, 30, 28}}, Taper(0.05)},
      {"plate aslant under the foot of a boss",
       footed,
       {{5, 5, 20}},
       Tilt({50, 30, 20}, {0, 1, 0}, 0.05, ChangeWithFillets),
       0.334773},
      {"corner of a pocket wider, with the fillets of its floor",
       pocket,
       {{70 - kInwards, 42 - kInwards, 15}},
       Grow(-0.5, ChangeWithFillets),
       -30.431719},
      {"ball of a corner moved beyond it",
       [] { return MakeRoundBlock(4); },
       {{4 - ball, 4 - ball, 16 + ball}},
       Shift({-0.9, -1.2, 0.5}),
       (2 - std::sqrt(2)) * 64 - kPi * 32 / 3},
      {"one foot of a boss less round", boss, {{50, 42 + slope, 20 + slope}}, Round(1.4), -14.25561},
      {"foot of a rib beyond its neighbours", ribbed, {{30, 50 + slope, 20 + slope}}, Grow(-6), 0},
      {"top over a countersunk hole deleted", MakeCountersunk, {{5, 5, 20}}, Delete()},
      {"wide part of a round shaft deleted", roundShaft, {{20, 0, 20}}, Delete(), -50205.821719},
      {"side of a plate where the foot of a rib ends", ribbed, {{60, 30, 10}}, Shift({-23, 0, 0}), -60 * 20 * 23},
      {"top of a flange below its bottom",
       flange,
       {{30, 30, 25}},
       Motion(Transform::Translation({0, 0, -6}), ChangeWithFillets),
       0},
  };
  // Six random turns and the three fixed places, nine in all.
  for (const Edit& edit : PartOf(edits, GetParam())) Compare(edit, Places(6));
}

// EachPart yields the numbers that PartOf takes to choose edits, so both have to agree on how many
// shares there are for no edit to be left out.
INSTANTIATE_TEST_SUITE_P(Part, Everywhere, EachPart());

}  // namespace
