// Parts with any choice of features, so that it is known what stays when some of them are deleted.
#include <numeric>

#include "Changing.h"
#include "kernel/model/Call.h"
#include "kernel/topology/Nearby.h"
#include "support/FoldedSheets.h"
#include "support/Turned.h"
#include "toolkit/change/placing/Blends.h"

using namespace kernel;

namespace {

class Deletion : public KernelTest {
 protected:
  using Outline = std::vector<std::array<double, 2>>;  // radius and height
  using Choice = std::set<int>;

  static int FaceCount(int body) {
    int count = 0;
    EXPECT_EQ(0, BX_BODY_ask_faces(body, &count, nullptr));
    return count;
  }
  static std::set<int> CountFaces(int body) {
    int count = 0, *faces = nullptr;
    EXPECT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
    const std::set<int> all(faces, faces + count);
    BX_MEMORY_free(faces);
    return all;
  }
  static int Delete(const std::set<int>& faces) {
    const std::vector<int> list(faces.begin(), faces.end());
    return KYM_FACE_delete(static_cast<int>(list.size()), list.data(), nullptr, nullptr);
  }
  static std::string TextOf(const Choice& choice) {
    std::string text;
    for (const int feature : choice) text += " " + std::to_string(feature);
    return text;
  }
  // Each feature alone, each pair, and all.
  static std::set<Choice> ChoicesOf(int features) {
    std::set<Choice> choices;
    Choice all;
    for (int i = 0; i < features; ++i) {
      all.insert(i);
      for (int k = 0; k <= i; ++k) choices.insert({i, k});
    }
    choices.insert(all);
    return choices;
  }
};

// Chamfers, fillets, necks and bores that go round: only those that are named go, whether round faces are whole, in
// halves, or parted in another place each.
TEST_F(Deletion, TakesOnlyTheRoundFeaturesNamed) {
  // Two points for a corner that is cut off.
  const auto add = [](Outline& outline, bool isCut, const std::array<double, 2>& corner, const Outline& cut) {
    if (isCut)
      outline.insert(outline.end(), cut.begin(), cut.end());
    else
      outline.push_back(corner);
  };
  const auto neck = [&](const Choice& has) {
    Outline outline;
    add(outline, has.contains(0), {16, 0}, {{15, 0}, {16, 1}});
    add(outline, has.contains(1), {16, 20}, {{16, 19}, {15, 20}});
    add(outline, has.contains(2), {12, 20}, {{13, 20}, {12, 21}});
    add(outline, has.contains(3), {12, 30}, {{12, 29}, {13, 30}});
    outline.insert(outline.end(), {{16, 30}, {16, 50}});
    return MakeTurned(outline);
  };
  const auto grooved = [](const Choice& has) {
    Outline outline{{16, 0}};
    if (has.contains(0)) outline.insert(outline.end(), {{16, 10}, {12, 10}, {12, 15}, {16, 15}});
    if (has.contains(1)) outline.insert(outline.end(), {{16, 30}, {20, 30}, {20, 35}, {16, 35}});
    outline.push_back({16, 50});
    return MakeTurned(outline);
  };
  const auto cone = [&](const Choice& has) {
    Outline outline{{30, 0}, {30, 10}, {20, 10}};
    add(outline, has.contains(0), {15.6, 32}, {{16, 30}, {14, 32}});
    return MakeTurned(outline);
  };
  const auto boss = [](const Choice& has) {
    NetBuilder builder(BX::BodyType::Solid);
    AddTurned(builder, {{40, 0}, {40, 20}, {10, 20}, {10, 35}});
    const int body = builder.Commit();
    EXPECT_TRUE(!has.contains(0) || RoundEdges(body, {{10, 0, 20}}, 2));
    EXPECT_TRUE(!has.contains(1) || RoundEdges(body, {{10, 0, 35}}, 1));
    return body;
  };
  const double foot = 2 * (1 - std::sqrt(0.5));
  const struct {
    const char* what;
    std::function<int(const Choice&)> make;
    std::vector<Outline> features;  // a place on each face
  } parts[] = {
      {"chamfers of a shaft and its neck", neck, {{{15.5, 0.5}}, {{15.5, 19.5}}, {{12.5, 20.5}}, {{12.5, 29.5}}}},
      {"neck and collar", grooved, {{{14, 10}, {12, 12}, {14, 15}}, {{18, 30}, {20, 32}, {18, 35}}}},
      {"chamfer of a cone", cone, {{{15, 31}}}},
      {"fillets of a boss", boss, {{{10 + foot, 20 + foot}}, {{10 - foot / 2, 35 - foot / 2}}}},
  };
  for (const auto& part : parts) {
    const int features = static_cast<int>(part.features.size());
    for (const Choice& going : ChoicesOf(features)) {
      Choice all, staying;
      for (int i = 0; i < features; ++i) {
        all.insert(i);
        if (!going.contains(i)) staying.insert(i);
      }
      const int expected = part.make(staying);
      for (const double turn : {-1.0, 0.0, 0.7}) {
        const int body = turn < 0 ? part.make(all) : InHalves(part.make(all), turn);
        std::set<int> faces;
        for (const int feature : going)
          for (const auto& [radius, height] : part.features[feature])
            for (int i = 0; i < 4; ++i) {
              const double angle = 0.3 + i * kPi / 2;
              faces.insert(FaceAt(body, {radius * std::cos(angle), radius * std::sin(angle), height}));
            }
        EXPECT_EQ(0, Delete(faces)) << part.what << TextOf(going) << ", " << turn;
        EXPECT_NEAR(Volume(expected), Volume(body), 1e-5) << part.what << TextOf(going) << ", " << turn;
        if (turn < 0) {
          EXPECT_EQ(FaceCount(expected), FaceCount(body)) << part.what << TextOf(going);
        }
      }
    }
  }
}

// The corners, the foot and the rim of a square boss or pocket, with a hole beside it: any of them go and the others
// close up.
TEST_F(Deletion, TakesOnlyTheFilletsNamed) {
  constexpr double kCorner = 4, kInwards = kCorner * 0.2928932188134525;
  struct Part {
    int body;
    std::vector<std::set<int>> features;
  };
  const auto make = [](double height, const Choice& has) {
    const PlateShape::Step step{35, 30, 30, 24, std::abs(height)};
    PlateShape shape;
    (height > 0 ? shape.bosses : shape.pockets) = {step};
    if (has.contains(3)) shape.holes = {{80, 30, 5}};
    Part part{MakePlate(shape), std::vector<std::set<int>>(4)};
    if (has.contains(3)) part.features[3] = {FaceAt(part.body, {75, 30, 10})};
    const auto round = [&](int feature, const std::vector<Vec3>& places, double radius) {
      if (!has.contains(feature)) return;
      const std::set<int> before = CountFaces(part.body);
      EXPECT_TRUE(RoundEdges(part.body, places, radius)) << feature;
      for (const int face : CountFaces(part.body))
        if (!before.contains(face)) part.features[feature].insert(face);
    };
    std::vector<Vec3> corners, foot, rim;
    const double in = has.contains(0) ? kInwards : 0, end = 20 + height;
    for (const double side : {-1.0, 1.0}) {
      for (const double other : {-1.0, 1.0}) {
        corners.push_back({35 + 15 * side, 30 + 12 * other, 20 + height / 2});
        if (in > 0) foot.push_back({35 + (15 - in) * side, 30 + (12 - in) * other, 20});
      }
      foot.insert(foot.end(), {{35 + 15 * side, 30, 20}, {35, 30 + 12 * side, 20}});
    }
    for (const Vec3& p : foot) rim.push_back({p.x, p.y, end});
    round(0, corners, kCorner), round(1, foot, height > 0 ? 2 : 1), round(2, rim, height > 0 ? 1 : 2);
    return part;
  };
  const Choice all{0, 1, 2, 3};
  for (const double height : {12.0, -12.0})
    for (const Choice& going : {Choice{0}, {1}, {0, 1}, {0, 2, 3}, {1, 2}, {0, 1, 2}, all}) {
      Choice staying;
      std::ranges::set_difference(all, going, std::inserter(staying, staying.end()));
      const Part part = make(height, all);
      std::set<int> faces;
      for (const int feature : going) faces.insert(part.features[feature].begin(), part.features[feature].end());
      EXPECT_EQ(0, Delete(faces)) << height << TextOf(going);
      EXPECT_NEAR(Volume(make(height, staying).body), Volume(part.body), 1e-5) << height << TextOf(going);
    }
  // One corner alone, between the chains round the foot and the rim.
  const Part part = make(12, all);
  const double before = Volume(part.body);
  EXPECT_EQ(0, Delete({FaceAt(part.body, {20 + kInwards, 18 + kInwards, 26})}));
  EXPECT_NEAR(42.494013, Volume(part.body) - before, 1e-5);
}

// The ends of a bent plate are in parts. That of the bend is nothing but a line once both of its sides are sharp.
TEST_F(Deletion, SharpensBothSidesOfABend) {
  const double half = std::sqrt(0.5);
  for (const double radius : {5.0, 8.0}) {
    const int block = MakeFilletBlock(5);
    const int faces[] = {TopFace(block), FaceAt(block, {95 + 5 * half, 30, 15 + 5 * half}),
                         FaceAt(block, {100, 30, 5})};
    int plate = 0;
    ASSERT_EQ(0, BX_FACE_make_sheet_body(3, faces, &plate));
    ASSERT_EQ(0, BX_BODY_thicken_3(plate, 0, 2, 1e-8, nullptr, nullptr, nullptr));
    const int outer = FaceAt(plate, {95 + 5 * half, 30, 15 + 5 * half});
    const int inner = FaceAt(plate, {95 + 3 * half, 30, 15 + 3 * half});
    if (radius > 5) {  // the inner side is not in the middle of the outer one
      ASSERT_EQ(0, Change({{outer, Blended(radius)}}));
      EXPECT_EQ(0, Delete({outer}));
      EXPECT_EQ(0, Delete({inner}));
    } else {
      EXPECT_EQ(0, Delete({outer, inner}));
    }
    EXPECT_NEAR(60 * 2 * (100 + 18), Volume(plate), 1e-6) << radius;
  }
}

// The ends of its bend are not named, nor those of a flange with a window: they hang on nothing else, and the base ends
// where the bend began.
TEST_F(Deletion, LeavesTheBaseOfAFlange) {
  const double half = std::sqrt(0.5);
  for (const auto& [from, to] : {std::pair{0.0, 60.0}, {10.0, 50.0}, {0.0, 40.0}})
    for (const bool hasWindow : {false, true}) {
      const int sheet = MakeFoldedSheet(100, 60, {{1, from, to, from, to}});
      std::vector<Vec3> places = {{103, 32, 30},
                                  {105, 32, 30},
                                  {104, 32, 40},
                                  {100 + 3 * half, 32, 5 - 3 * half},
                                  {100 + 5 * half, 32, 5 - 5 * half}};
      if (hasWindow) {
        const KYM_BODY_paste_o_s options{.type = KYM::PasteType::Subtract};
        const int at = MakeMotion(Transform::Translation({102, 15, 15}));
        EXPECT_EQ(0, KYM_BODY_paste(sheet, MakeBlock(4, 15, 10), at, &options, nullptr));
        places.insert(places.end(), {{104, 15, 20}, {104, 30, 20}, {104, 20, 15}, {104, 20, 25}});
      } else {
        places.insert(places.end(), {{104, from, 30}, {104, to, 30}});
      }
      std::set<int> faces;
      for (const Vec3& place : places) faces.insert(FaceAt(sheet, place));
      EXPECT_EQ(0, Delete(faces)) << from << hasWindow;
      EXPECT_NEAR(12000, Volume(sheet), 1e-6) << from << hasWindow;
      EXPECT_EQ(6, FaceCount(sheet)) << from << hasWindow;
    }
}

// Its round corners touch the sides, which go on as those of the base.
TEST_F(Deletion, LeavesTheBaseOfARoundedFlange) {
  const double half = std::sqrt(0.5), in = 5 - 5 * half;
  const int sheet = MakeFoldedBar();
  ASSERT_TRUE(RoundEdges(sheet, {{79, 0, 40}, {79, 60, 40}}, 5));
  std::set<int> faces;
  for (const Vec3& place : std::vector<Vec3>{{78, 30, 30},
                                             {80, 30, 30},
                                             {79, 30, 40},
                                             {79, in, 40 - in},
                                             {79, 60 - in, 40 - in},
                                             {75 + 3 * half, 30, 5 - 3 * half},
                                             {75 + 5 * half, 30, 5 - 5 * half}})
    faces.insert(FaceAt(sheet, place));
  EXPECT_EQ(0, Delete(faces));
  EXPECT_NEAR(75 * 60 * 2, Volume(sheet), 1e-6);
  EXPECT_EQ(6, FaceCount(sheet));
}

// Beside the flange the base ends farther out than its bend begins, and nearer than the flange stands.
TEST_F(Deletion, SharpensABendThatReachesPastACorner) {
  const double half = std::sqrt(0.5);
  const int sheet = MakeLippedCorner();
  ASSERT_EQ(0, Change(WithBlends(sheet, {FaceAt(sheet, {103, 50, 20}), Moved(-3, 0, 0)})));
  const double before = Volume(sheet);
  EXPECT_EQ(0, Delete({FaceAt(sheet, {97 + 3 * half, 50, 5 - 3 * half})}));
  EXPECT_NEAR(83 * 9 * (1 - kPi / 4), before - Volume(sheet), 1e-6);
}

// The fillet goes on to the front once the other one is gone. A caller to whom it must not is told.
TEST_F(Deletion, LetsABlendEndWhereItsCapIs) {
  const int body = MakeBlock();
  ASSERT_TRUE(RoundEdges(body, {{100, 30, 20}}, 5) && RoundEdges(body, {{50, 0, 20}}, 3));
  const double half = std::sqrt(0.5);
  int blend = FaceAt(body, {95 + 5 * half, 30, 15 + 5 * half});
  const int other = FaceAt(body, {50, 3 - 3 * half, 17 + 3 * half});
  int count = 0, *edges = nullptr;
  ASSERT_EQ(0, BX_FACE_ask_edges(other, &count, &edges));
  const std::set<int> ofOther(edges, edges + count);
  BX_MEMORY_free(edges);
  ASSERT_EQ(0, BX_FACE_ask_edges(blend, &count, &edges));
  const int* const common = std::find_if(edges, edges + count, [&](int edge) { return ofOther.contains(edge); });
  ASSERT_NE(edges + count, common);
  KYM_blend_delete_caps_s cap{blend, *common, KYM_blend_delete_keep_yes_c};
  BX_MEMORY_free(edges);
  KYM_FACE_delete_o_s options;
  options.blendFaceCount = options.capCount = 1, options.blendFaces = &blend, options.caps = &cap;
  const std::string before = Dump(body);
  EXPECT_EQ(KYM::Error::NotListedBlend, KYM_FACE_delete(1, &other, &options, nullptr));
  EXPECT_EQ(before, Dump(body));
  cap.entity = EdgeAt(body, {95 + 5 * half, 60, 15 + 5 * half});
  EXPECT_EQ(0, KYM_FACE_delete(1, &other, &options, nullptr));
}

// What widens a bore goes, and the bore stays.
TEST_F(Deletion, LeavesTheBoreUnderItsSink) {
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<std::array<double, 2>> places;
  } cases[] = {
      {"countersink", MakeCountersunk, {{6, 19}}},
      {"counterbore", MakeCounterbored, {{6.5, 14}, {8, 17}}},
  };
  for (const auto& c : cases)
    for (const bool inHalves : {false, true}) {
      const int body = inHalves ? InHalves(c.make()) : c.make();
      std::set<int> faces;
      for (const auto& [radius, height] : c.places)
        for (const double side : {-1.0, 1.0}) faces.insert(FaceAt(body, {50, 30 + side * radius, height}));
      EXPECT_EQ(0, Delete(faces)) << c.what << inHalves;
      EXPECT_NEAR(120000 - 500 * kPi, Volume(body), 1e-6) << c.what << inHalves;
    }
}

// The sink ends in a point, from 7 to 0 wide.
TEST_F(Deletion, ClosesASinkWithoutItsBore) {
  for (const bool inHalves : {false, true}) {
    const int body = inHalves ? InHalves(MakeCountersunk()) : MakeCountersunk();
    EXPECT_EQ(0, Delete({FaceAt(body, {50, 35, 10}), FaceAt(body, {50, 25, 10})})) << inHalves;
    EXPECT_NEAR(120000 - kPi * 343 / 3, Volume(body), 1e-6) << inHalves;
  }
}

// The walls of a hole alone hold no material, and a sink between two gaps does not fold onto itself.
TEST_F(Deletion, LeavesNoHoleWithoutItsPlate) {
  const std::vector<Vec3> plate{{5, 5, 0}, {5, 5, 20}, {50, 0, 10}, {50, 60, 10}, {0, 30, 10}, {100, 30, 10}};
  const auto facesAt = [](int body, const std::vector<Vec3>& places) {
    std::set<int> faces;
    for (const Vec3& place : places) faces.insert(FaceAt(body, place));
    return faces;
  };
  const int through = MakeCountersunk(), hollow = MakePlate({});
  EXPECT_EQ(KYM::Error::CannotHeal, Delete(facesAt(through, plate)));
  KYM_BODY_paste_o_s options;
  options.type = KYM::PasteType::Subtract;
  const int inside = MakeMotion(Transform::Translation({50, 30, 5}));
  ASSERT_EQ(0, KYM_BODY_paste(hollow, MakeCylinder(3, 5), inside, &options, nullptr));
  EXPECT_EQ(KYM::Error::CannotHeal, Delete(facesAt(hollow, plate)));
  EXPECT_NEAR(120000 - 45 * kPi, Volume(hollow), 1e-6);

  // The sink widens until it has cut off the sides, and ends on the cap over its neck.
  const int sunk = MakeCountersunk(), open = MakeCountersunk();
  ASSERT_EQ(0, Delete(facesAt(sunk, {{5, 5, 0}, {5, 5, 20}, {50, 35, 10}})));
  ASSERT_EQ(0, Delete(facesAt(open, {{5, 5, 20}})));
  EXPECT_NEAR(Volume(open) + 5 * 5 * 18 * kPi, Volume(sunk), 1e-3);
}

// The sides end at the bottom, which has to come back; they must not shrink up to the top until nothing is between.
TEST_F(Deletion, LeavesThePlateOfAHole) {
  const int body = MakePlate({.holes = {{50, 30, 5}}});
  EXPECT_EQ(0, Delete({FaceAt(body, {5, 5, 0}), FaceAt(body, {55, 30, 10})}));
  EXPECT_NEAR(120000, Volume(body), 1e-6);
  EXPECT_EQ(6, FaceCount(body));
}

// What had stood in the ground of something goes on to the face that closes over it, with its round or cut mouth. This
// goes only where that is asked.
TEST_F(Deletion, LeavesTheHolesInAGround) {
  const struct {
    const char* what;
    double ground;
    Vec3 corner, size;
    std::vector<Vec3> faces;
  } features[] = {
      {"pocket", 14, {20, 10, 14}, {60, 40, 9}, {{50, 12, 14}, {20, 12, 17}, {80, 12, 17}, {50, 10, 17}, {50, 50, 17}}},
      {"groove", 14, {20, -5, 14}, {60, 70, 9}, {{50, 12, 14}, {20, 12, 17}, {80, 12, 17}}},
      {"step", 14, {20, -5, 14}, {85, 70, 9}, {{50, 12, 14}, {20, 12, 17}}},
      {"pad", 26, {20, 10, 20}, {60, 40, 6}, {{50, 12, 26}, {20, 12, 23}, {80, 12, 23}, {50, 10, 23}, {50, 50, 23}}},
  };
  enum Mouth { Sharp, Round, Cut };
  const auto paste = [](int body, int tool, const Vec3& at, int type) {
    const KYM_BODY_paste_o_s options{.type = type};
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(Transform::Translation(at)), &options, nullptr));
  };
  const auto bore = [&](int body, double ground, Mouth mouth) {
    for (const double x : {38.0, 62.0}) {
      paste(body, MakeCylinder(5, 50), {x, 30, -5}, KYM::PasteType::Subtract);
      if (mouth == Round) {
        EXPECT_TRUE(RoundEdges(body, {{x + 5, 30, ground}}, 1));
      }
      if (mouth == Cut) paste(body, MakeTurned({{5, -1}, {6, 0}, {6, 1}}), {x, 30, ground}, KYM::PasteType::Subtract);
    }
  };
  for (const auto& [what, ground, corner, size, places] : features)
    for (const auto& [mouth, isAsked] :
         {std::pair(Sharp, false), {Round, false}, {Cut, false}, {Round, true}, {Cut, true}}) {
      const int body = MakeBlock(), wanted = MakeBlock();
      paste(body, MakeBlock(size.x, size.y, size.z), corner,
            ground > 20 ? KYM::PasteType::Add : KYM::PasteType::Subtract);
      bore(body, ground, mouth), bore(wanted, 20, isAsked ? Sharp : mouth);
      std::set<int> faces;
      for (const Vec3& place : places) faces.insert(FaceAt(body, place));
      const double aside = mouth == Round ? 1 - std::sqrt(0.5) : 0.5;  // on the mouths, from their ends
      for (const double x : {43 + aside, 67 + aside})
        if (isAsked) faces.insert(FaceAt(body, {x, 30, ground - aside}));
      EXPECT_EQ(0, Delete(faces)) << what << mouth << isAsked;
      EXPECT_NEAR(Volume(wanted), Volume(body), 1e-6) << what << mouth << isAsked;
      EXPECT_EQ(FaceCount(wanted), FaceCount(body)) << what << mouth << isAsked;
    }
}

// Nothing closes over what stands in a face when the body has no other one there.
TEST_F(Deletion, LeavesWallsBetweenTwoLevels) {
  for (const auto& [type, level] : {std::pair(KYM::PasteType::Subtract, 15.0), {KYM::PasteType::Add, 25.0}}) {
    const int body = MakeBlock();
    const KYM_BODY_paste_o_s options{.type = type};
    const int place = MakeMotion(Transform::Translation({30, 20, 15}));
    EXPECT_EQ(0, KYM_BODY_paste(body, MakeBlock(40, 20, 10), place, &options, nullptr));
    const double volume = Volume(body);
    EXPECT_EQ(KYM::Error::CannotHeal, Delete({FaceAt(body, {5, 5, 20}), FaceAt(body, {50, 30, level})})) << level;
    EXPECT_EQ(volume, Volume(body)) << level;
  }
  const int parted = MakeTurned({{10, 0}, {12, 0}, {12, 10}, {10, 10}});  // each end into a disc and a ring
  EXPECT_EQ(KYM::Error::CannotHeal, Delete({FaceAt(parted, {11, 0, 0}), FaceAt(parted, {12, 0, 5})}));
}

// Some faces on either side of all that is left do not take it along, nor does the rim take the walls that nobody
// named. With all of these it goes down to the ground, whichever was named first, also round a rib from wall to wall.
TEST_F(Deletion, LeavesTheRestOfATray) {
  const auto rounded = [](double x, double y, double z, double radius) {
    const int body = MakeBlock(x, y, z);
    EXPECT_TRUE(RoundEdges(body, {{0, 0, z / 2}, {x, 0, z / 2}, {x, y, z / 2}, {0, y, z / 2}}, radius));
    return body;
  };
  const int body = rounded(100, 60, 20, 8);
  const auto paste = [&](int tool, const Vec3& at, int type) {
    const KYM_BODY_paste_o_s options{.type = type};
    ASSERT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(Transform::Translation(at)), &options, nullptr));
  };
  paste(rounded(92, 52, 20, 4), {4, 4, 4}, KYM::PasteType::Subtract);
  const double corner = 8 - 4 * std::sqrt(0.5), volume = Volume(body);
  const Vec3 rim{50, 2, 20};
  const std::vector<Vec3> choices[] = {{{50, 30, 0}, rim, {50, 0, 10}, {96, 30, 10}}, {rim, {corner, corner, 10}}};
  for (const std::vector<Vec3>& choice : choices) {
    std::set<int> faces;
    for (const Vec3& place : choice) faces.insert(FaceAt(body, place));
    EXPECT_EQ(KYM::Error::CannotHeal, Delete(faces)) << faces.size();
    EXPECT_EQ(volume, Volume(body)) << faces.size();
  }

  const double ground = Volume(rounded(100, 60, 4, 8));
  paste(MakeBlock(2, 56, 10), {49, 2, 4}, KYM::PasteType::Add);
  const int top = FaceAt(body, {50, 30, 14});
  int cut = 0;
  EXPECT_EQ(KYM::Error::CannotHeal, KYM_FACE_cut(1, &top, nullptr, &cut, nullptr));  // without its sides
  std::vector<int> walls{FaceAt(body, rim)};
  for (const double x : {corner, 100 - corner})
    for (const double y : {corner, 60 - corner}) walls.push_back(FaceAt(body, {x, y, 10}));
  for (const Vec3& place : {Vec3{4, 30, 10}, {96, 30, 10}, {30, 4, 10}, {30, 56, 10}})
    walls.push_back(FaceAt(body, place));
  for (const bool isReversed : {false, true}) {
    ChangeScope undone;
    if (isReversed) std::ranges::reverse(walls);
    EXPECT_EQ(0, KYM_FACE_delete(static_cast<int>(walls.size()), walls.data(), nullptr, nullptr)) << isReversed;
    EXPECT_NEAR(ground + 2 * 60 * 10, Volume(body), 1e-6) << isReversed;
  }
}

// A hole that ended in a wall of the pocket ends there without it, unless another one goes on beyond. Of two levels
// each hole goes on to that above it, and what does not reach up to one is gone.
TEST_F(Deletion, ClosesAPocketOverWhatStandsInIt) {
  struct Tool {
    int body;
    Transform place;
    int type = KYM::PasteType::Subtract;
  };
  const auto at = [](const Vec3& place) { return Transform::Translation(place); };
  const auto along = [&](double from) { return Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(at({from, 30, 15})); };
  const auto drill = [&](double x, double radius) { return Tool{MakeCylinder(radius, 40), at({x, 25, -5})}; };
  const auto paste = [](int body, const Tool& tool) {
    const KYM_BODY_paste_o_s options{.type = tool.type};
    ASSERT_EQ(0, KYM_BODY_paste(body, tool.body, MakeMotion(tool.place), &options, nullptr));
  };
  const struct {
    const char* what;
    std::vector<Tool> before, after;  // the pocket was cut
    double drilled;                   // by pi
    int faces;
  } cases[] = {
      {"a hole in its wall", {}, {{MakeCylinder(2, 25), along(-5)}, drill(40, 1), drill(80, 5)}, 600, 10},
      {"holes in both walls", {}, {{MakeCylinder(2, 120), along(-5)}, drill(40, 1)}, 420, 8},
      {"a low boss", {}, {{MakeCylinder(4, 5), at({40, 30, 10}), KYM::PasteType::Add}, drill(40, 1)}, 20, 7},
      {"two levels", {{MakeBlock(60, 70, 9), at({45, -5, 15})}}, {drill(30, 3), drill(55, 3)}, 315, 10},
  };
  for (const auto& [what, before, after, drilled, faces] : cases) {
    const int body = MakeBlock();
    for (const Tool& tool : before) paste(body, tool);
    const double wanted = Volume(body);
    paste(body, {MakeBlock(40, 20, 20), at({20, 20, 10})});
    for (const Tool& tool : after) paste(body, tool);
    std::set<int> pocket;
    for (const Vec3& place : {Vec3{21, 21, 10}, {20, 21, 12}, {60, 21, 12}, {21, 20, 12}, {21, 40, 12}})
      pocket.insert(FaceAt(body, place));
    EXPECT_EQ(0, Delete(pocket)) << what;
    EXPECT_NEAR(wanted - drilled * kPi, Volume(body), 1e-6) << what;
    EXPECT_EQ(faces, FaceCount(body)) << what;
  }
}

// As if it had been drilled as far as the axis of the other one. A hole in the ground of that goes on up.
TEST_F(Deletion, EndsADrillingThatHadOpenedIntoABore) {
  const Transform along = Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(Transform::Translation({-5, 36, 16}));
  for (const bool hasGround : {false, true}) {
    const int body = MakePlate({.holes = {{50, 30, hasGround ? 3.0 : 10.0}}});
    const auto cut = [&](int tool, const Transform& place) {
      const KYM_BODY_paste_o_s options{.type = KYM::PasteType::Subtract};
      ASSERT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(place), &options, nullptr));
    };
    if (hasGround) cut(MakeCylinder(10, 20), Transform::Translation({50, 30, 12}));
    cut(MakeCylinder(2, 50), along);
    std::set<int> bore{FaceAt(body, {50, 40, 16})};
    if (hasGround) bore.insert(FaceAt(body, {50, 37, 12}));
    EXPECT_EQ(0, Delete(bore)) << hasGround;
    EXPECT_NEAR(120000 - (4 * 50 + hasGround * 9 * 20) * kPi, Volume(body), 1e-6) << hasGround;
    EXPECT_EQ(8 + hasGround, FaceCount(body)) << hasGround;
  }
}

// The holes in the lugs of a round cover reach into that. One lug goes with its hole: the other holes stay open.
TEST_F(Deletion, LeavesTheHolesOfOtherLugsOpen) {
  const auto makeCover = [](const std::vector<double>& lugs) {
    const int body = MakeCylinder(90, 12);
    for (const auto& [radius, type] : {std::pair{11.0, KYM::PasteType::Add}, {5.5, KYM::PasteType::Subtract}})
      for (const double x : lugs) {
        const KYM_BODY_paste_o_s options{.type = type};
        EXPECT_EQ(0, KYM_BODY_paste(body, MakeCylinder(radius, 12), Moved(x, 0, 0).transform, &options, nullptr));
      }
    return body;
  };
  const int body = makeCover({95, -95}), expected = makeCover({-95});
  EXPECT_EQ(0, Delete({FaceAt(body, {106, 0, 6}), FaceAt(body, {100.5, 0, 6})}));
  EXPECT_EQ(Dump(expected), Dump(body));
}

// The slot opens into a wider one: what lies over that closes again, and so does the top.
TEST_F(Deletion, ClosesASlotOverAnother) {
  const int body = MakeProfile({{0, 0},
                                {50, 0},
                                {50, 30},
                                {29, 30},
                                {29, 16},
                                {35, 16},
                                {35, 8},
                                {15, 8},
                                {15, 16},
                                {20, 16},
                                {20, 30},
                                {0, 30}});
  EXPECT_EQ(0, Delete({FaceAt(body, {20, 30, 20}), FaceAt(body, {29, 30, 20})}));
  EXPECT_NEAR(60 * (50 * 30 - 20 * 8), Volume(body), 1e-6);
  EXPECT_EQ(10u, CountFaces(body).size());
}

// The notch had cut away a side of the hole, which parts the notch's own wall.
TEST_F(Deletion, ClosesANotchThatOpenedAHole) {
  const int body = MakeBlock();
  KYM_BODY_paste_o_s options;
  options.type = KYM::PasteType::Subtract;
  ASSERT_EQ(0, KYM_BODY_paste(body, MakeCylinder(5, 20), Moved(50, 12, 0).transform, &options, nullptr));
  ASSERT_EQ(0, KYM_BODY_paste(body, MakeBlock(10, 25, 20), Moved(52, 0, 0).transform, &options, nullptr));
  const std::set<int> notch = {FaceAt(body, {52, 3, 10}), FaceAt(body, {52, 20, 10}), FaceAt(body, {57, 25, 10}),
                               FaceAt(body, {62, 10, 10})};
  EXPECT_EQ(0, Delete(notch));
  EXPECT_NEAR(120000 - 500 * kPi, Volume(body), 1e-6);
}

// A hole from each side, on one axis.
TEST_F(Deletion, LeavesOneHoleWithoutTheWebInIt) {
  const int body = MakeBlock();
  KYM_BODY_paste_o_s options;
  options.type = KYM::PasteType::Subtract;
  for (const double z : {0.0, 12.0})
    ASSERT_EQ(0, KYM_BODY_paste(body, MakeCylinder(10, 8), Moved(50, 30, z).transform, &options, nullptr));
  EXPECT_EQ(0, Delete({FaceAt(body, {50, 30, 8}), FaceAt(body, {50, 30, 12})}));
  EXPECT_NEAR(120000 - 2000 * kPi, Volume(body), 1e-6);
  EXPECT_EQ(7, FaceCount(body));
}

// Those between four pockets: what one of them leaves is whole before the next one goes. Two of them leave an angled
// room. Where only one would stay, with nothing that could end it, nothing goes.
TEST_F(Deletion, TakesWallsThatCross) {
  const std::vector<std::vector<Vec3>> walls = {{{30, 15, 15}, {34, 15, 15}},
                                                {{20, 25, 15}, {20, 29, 15}},
                                                {{30, 39, 15}, {34, 39, 15}},
                                                {{44, 25, 15}, {44, 29, 15}}};
  const struct {
    std::size_t count;
    double volume;
  } cases[] = {{2, 8 * 2 * 80}, {3, 0}, {4, 8 * (44 * 44 - 4 * 400)}};
  for (const auto& [count, volume] : cases) {
    const int body =
        MakePlate({.pockets = {{20, 15, 20, 20, 8}, {44, 15, 20, 20, 8}, {20, 39, 20, 20, 8}, {44, 39, 20, 20, 8}}});
    std::set<int> sides;
    for (const std::vector<Vec3>& wall : std::span(walls).first(count))
      for (const Vec3& side : wall) sides.insert(FaceAt(body, side));
    const double before = Volume(body);
    EXPECT_EQ(volume > 0 ? 0 : KYM::Error::CannotHeal, Delete(sides)) << count;
    EXPECT_NEAR(volume, before - Volume(body), 1e-6) << count;
  }
}

// Round the bottom of a comb there are far more ways to close it than could be tried.
TEST_F(Deletion, AnswersSoonWhereManyWallsEnd) {
  constexpr int kTeeth = 30;
  std::vector<Vec3> outline{{10.0 * kTeeth, -10, 0}, {10.0 * kTeeth, 0, 0}};
  for (int tooth = kTeeth - 1; tooth >= 0; --tooth)
    for (const auto& [x, y] : std::vector<std::array<double, 2>>{{8, 0}, {7, 9}, {3, 9}, {2, 0}})
      outline.push_back({10.0 * tooth + x, y, 0});
  outline.insert(outline.end(), {{0, 0, 0}, {0, -10, 0}});
  const Vec3 up{0, 0, 5};
  NetBuilder builder(BX::BodyType::Solid);
  std::vector<Vec3> top;
  for (std::size_t i = 0; i < outline.size(); ++i) {
    const Vec3 &from = outline[i], &to = outline[(i + 1) % outline.size()];
    builder.Polygon(std::array{from, to, to + up, from + up});
    top.push_back(from + up);
  }
  builder.Polygon(top);
  std::ranges::reverse(outline);
  builder.Polygon(outline);
  const int body = builder.Commit();
  const double before = Volume(body);
  EXPECT_EQ(KYM::Error::CannotHeal,
            Delete({FaceAt(body, {80, -5, 0}), FaceAt(body, {85, 9, 2.5}), FaceAt(body, {87.5, 4.5, 2.5})}));
  EXPECT_EQ(before, Volume(body));
}

// A hole runs across a shaft, through its neck or beside that, and ends in what closes there.
TEST_F(Deletion, LeavesAHoleAcrossANeck) {
  const Transform across = Transform::Rotation({}, {0, 1, 0}, kPi / 2);
  const auto make = [&](const Outline& outline, double height) {
    const int body = MakeTurned(outline), drill = MakeCylinder(3, 60);
    const Transform place = across.Then(Transform::Translation({-30, 0, height}));
    EXPECT_EQ(0, BX_BODY_transform_2(drill, MakeMotion(place), 0, nullptr, nullptr, nullptr));
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Subtract;
    EXPECT_EQ(0, KYM_BODY_paste(body, drill, 0, &options, nullptr));
    return body;
  };
  for (const double height : {21.0, 25.0})
    for (const bool isInHalves : {false, true}) {
      SCOPED_TRACE(std::to_string(height) + (isInHalves ? " in halves" : ""));
      const double expected = Volume(make({{16, 0}, {16, 50}}, height));
      const int body = make({{16, 0}, {16, 20}, {12, 20}, {12, 30}, {16, 30}, {16, 50}}, height);
      const int wall = FaceAt(body, {0, 12, 29.5});
      std::set<int> neck{wall, FaceAt(body, {0, 14, 20}), FaceAt(body, {0, -14, 20}), FaceAt(body, {0, 14, 30})};
      const std::set<int> before = CountFaces(body);
      for (const double u : isInHalves ? std::vector{0.0, kPi} : std::vector<double>())
        EXPECT_EQ(0,
                  BX_FACE_split_at_param(wall, u, BX::ParamDirection::U, nullptr, nullptr, nullptr, nullptr, nullptr));
      std::ranges::set_difference(CountFaces(body), before, std::inserter(neck, neck.end()));
      EXPECT_EQ(0, Delete(neck));
      EXPECT_NEAR(expected, Volume(body), 1e-4);
    }
}

// Of two conical pockets that meet, what is left of one must not end in its tip far below the body.
TEST_F(Deletion, LetsNoPocketRunOutOfTheBody) {
  const int body = MakeBlock(), pocket = MakeTurned({{7.5, 0}, {8, 10}});
  KYM_BODY_paste_o_s options;
  options.type = KYM::PasteType::Subtract;
  for (const double x : {50.0, 56.0})
    ASSERT_EQ(0, KYM_BODY_paste(body, pocket, Moved(x, 30, 10).transform, &options, nullptr));
  const std::string before = Dump(body);
  EXPECT_EQ(KYM::Error::CannotHeal, Delete({FaceAt(body, {42.25, 30, 15}), FaceAt(body, {53, 30, 10})}));
  EXPECT_EQ(before, Dump(body));
}

// Two pins stand out over the back. Without it and the end of one the edges that would close their walls have no place
// yet when it is asked what these bound.
TEST_F(Deletion, LeavesThePinsOverASide) {
  const int body = MakeBlock();
  const KYM_BODY_paste_o_s options{.type = KYM::PasteType::Add};
  for (const auto& [x, y, radius] : {std::array{50.0, 55.0, 10.0}, {10, 50, 15}})
    ASSERT_EQ(0, KYM_BODY_paste(body, MakeCylinder(radius, 10), Moved(x, y, 20).transform, &options, nullptr));
  const std::string before = Dump(body);
  EXPECT_EQ(KYM::Error::CannotHeal, Delete({FaceAt(body, {70, 60, 10}), FaceAt(body, {10, 50, 30})}));
  EXPECT_EQ(before, Dump(body));
}

// Also a fillet that is larger than its pin.
TEST_F(Deletion, TakesAPinWithTheFilletAtItsFoot) {
  for (const double radius : {1.0, 5.0}) {
    const int body = MakePlate({.roundBosses = {{50, 30, radius, 10}}});
    ASSERT_TRUE(RoundEdges(body, {{50 + radius, 30, 20}}, 2));
    const int pin[] = {FaceAt(body, {50 + radius, 30, 28}), FaceAt(body, {50, 30, 30})};
    KYM_FACE_delete_o_s options;
    options.dependentBlends = 1;
    EXPECT_EQ(0, KYM_FACE_delete(2, pin, &options, nullptr)) << radius;
    EXPECT_EQ(Dump(MakeBlock()), Dump(body)) << radius;
  }
}

// What is left of its top goes along, though another boss stands there, too.
TEST_F(Deletion, TakesAPinByItsWall) {
  const int body = MakePlate({.roundBosses = {{50, 30, 10, 5}}});
  const KYM_BODY_paste_o_s options{.type = KYM::PasteType::Add};
  ASSERT_EQ(0, KYM_BODY_paste(body, MakeBlock(30, 20, 10), Moved(55, 20, 20).transform, &options, nullptr));
  EXPECT_EQ(0, Delete({FaceAt(body, {40, 30, 22})}));
  EXPECT_NEAR(126000, Volume(body), 1e-6);
}

// Also where the fillet at the foot of that wall was named.
TEST_F(Deletion, TakesABossWithTheWallThatWasNotNamed) {
  const int body = MakeBlock();
  const KYM_BODY_paste_o_s options{.type = KYM::PasteType::Add};
  ASSERT_EQ(0, KYM_BODY_paste(body, MakeBlock(20, 20, 15), Moved(40, 20, 20).transform, &options, nullptr));
  ASSERT_TRUE(RoundEdges(body, {{50, 20, 20}, {50, 40, 20}, {40, 30, 20}, {60, 30, 20}}, 2));
  std::set<int> boss;
  for (const int face : CountFaces(body))
    if (BoxOfFace(TheModel(), face).Centre().z > 20.1) boss.insert(face);
  ASSERT_EQ(9u, boss.size());
  boss.erase(FaceAt(body, {50, 40, 30}));
  EXPECT_EQ(0, Delete(boss));
  EXPECT_EQ(Dump(MakeBlock()), Dump(body));
}

// Its other side had stood between the two parts of the top.
TEST_F(Deletion, LeavesNoLineWhereARibStood) {
  const int body = MakeBlock();
  const KYM_BODY_paste_o_s options{.type = KYM::PasteType::Add};
  ASSERT_EQ(0, KYM_BODY_paste(body, MakeBlock(10, 60, 5), Moved(40, 0, 20).transform, &options, nullptr));
  EXPECT_EQ(0, Delete({FaceAt(body, {45, 30, 25}), FaceAt(body, {40, 30, 22})}));
  EXPECT_EQ(Dump(MakeBlock()), Dump(body));
}

// The round ends of a slot are no fillets, also where its sides taper: without its floor there is nothing to close it.
TEST_F(Deletion, KeepsTheEndsOfASlot) {
  for (const double end : {5.0, 4.5}) {
    const int body = MakeSlotted(-8, end), floor = FaceAt(body, {50, 30, 12});
    const std::set<int> all = CountFaces(body);
    const std::vector<int> faces(all.begin(), all.end());
    std::vector<int> places(faces.size());
    std::iota(places.begin(), places.end(), 0);
    EXPECT_EQ(0u, toolkit::RecipesOf(toolkit::ReadShape(faces), places).size()) << end;
    KYM_FACE_delete_o_s options;
    options.dependentBlends = 1;
    EXPECT_EQ(KYM::Error::CannotHeal, KYM_FACE_delete(1, &floor, &options, nullptr)) << end;
  }
}

// The hollow of a block, a cube that floats in it, and a block beside it.
TEST_F(Deletion, TakesPiecesThatStandAlone) {
  const auto cubeAt = [](NetBuilder& builder, double low, double high, bool isHollow) {
    for (int axis = 0; axis < 3; ++axis)
      for (const double at : {low, high}) {
        std::vector<Vec3> corners;
        for (const auto& [a, b] : {std::pair{low, low}, {high, low}, {high, high}, {low, high}}) {
          Vec3& p = corners.emplace_back();
          p[axis] = at, p[(axis + 1) % 3] = a, p[(axis + 2) % 3] = b;
        }
        if ((at == low) != isHollow) std::reverse(corners.begin(), corners.end());
        builder.Polygon(corners);
      }
  };
  const double sizes[] = {64000, -8000, 1000, 8000};
  for (int piece = 1; piece < 4; ++piece) {
    NetBuilder builder(BX::BodyType::Solid);
    cubeAt(builder, 0, 40, false), cubeAt(builder, 10, 30, true), cubeAt(builder, 15, 25, false);
    cubeAt(builder, 50, 70, false);
    const int body = builder.Commit();
    std::set<int> faces;
    for (int i = 0; i < 6; ++i) faces.insert(builder.net.faces[6 * piece + i].tag);
    const bool isFull = piece == 1;  // what floats in the hollow would lie in the material
    EXPECT_EQ(isFull ? KYM::Error::CannotHeal : 0, Delete(faces)) << piece;
    EXPECT_NEAR(65000 - (isFull ? 0 : sizes[piece]), Volume(body), 1e-6) << piece;
  }
}

// Three that meet in a corner, and one that leads on to the next: two of them end at each other without the third.
TEST_F(Deletion, TakesAnyFilletOfACorner) {
  const std::pair<Vec3, Vec3> edges[] = {// each with the way into the block
                                         {{0, 0, 10}, {1, 1, 0}},
                                         {{0, 30, 20}, {1, 0, -1}},
                                         {{50, 0, 20}, {0, 1, -1}},
                                         {{100, 0, 10}, {-1, 1, 0}}};
  for (const auto& [going, inwards] : edges) {
    std::vector<Vec3> all, staying;
    for (const auto& [edge, way] : edges) {
      all.push_back(edge);
      if (edge != going) staying.push_back(edge);
    }
    const int body = MakeBlock(), expected = MakeBlock();
    ASSERT_TRUE(RoundEdges(body, all, 3) && RoundEdges(expected, staying, 3)) << going.x;
    EXPECT_EQ(0, Delete({FaceAt(body, going + 3 * inwards - 3 * Unit(inwards))})) << going.x;
    EXPECT_EQ(Dump(expected), Dump(body)) << going.x;
  }
}

// All edges of a block are round, one of them by less: another fillet goes, and each of the rest keeps its size.
TEST_F(Deletion, KeepsTheSizesOfTheOtherFillets) {
  std::vector<Vec3> large;
  for (const double x : {0.0, 50.0, 100.0})
    for (const double y : {0.0, 30.0, 60.0})
      for (const double z : {0.0, 10.0, 20.0})
        if ((x == 50) + (y == 30) + (z == 10) == 1) large.push_back({x, y, z});
  const Vec3 small{50, 0, 0}, going{50, 60, 20};
  std::erase(large, small);
  const int body = MakeBlock(), expected = MakeBlock();
  ASSERT_TRUE(RoundEdges(body, large, 3) && RoundEdges(body, {small}, 1));
  std::erase(large, going);
  ASSERT_TRUE(RoundEdges(expected, large, 3) && RoundEdges(expected, {small}, 1));
  EXPECT_EQ(0, Delete({FaceAt(body, Vec3{50, 57, 17} + 3 * Unit({0, 1, 1}))}));
  EXPECT_EQ(Dump(expected), Dump(body));
}

// A window through the whole end of a tray, down to the fillets of its floor: the wall beneath comes back without them.
TEST_F(Deletion, SharpensAFloorBelowAWindow) {
  const struct {
    const char* what;
    double sill, head;
    int told;
  } cases[] = {
      {"above the fillet", 10, 17, 0},
      {"where that ends", 8, 17, 0},
      {"within it", 7, 17, 0},
      {"where it ends, and open above", 8, 30, 0},
      {"within it, and open above: nothing tells how the wall had stood", 7, 30, KYM::Error::CannotHeal},
  };
  const std::vector<Vec3> edges = {{50, 10, 5}, {50, 50, 5}, {10, 30, 5}, {90, 30, 5}};
  for (const auto& c : cases) {
    const auto make = [&](bool isRound) {
      const int body = MakePlate({.pockets = {{50, 30, 80, 40, 15}}});
      EXPECT_TRUE(!isRound || RoundEdges(body, edges, 3));
      const KYM_BODY_paste_o_s options{.type = KYM::PasteType::Subtract};
      const int window = MakeBlock(40, 40, c.head - c.sill);
      EXPECT_EQ(0, KYM_BODY_paste(body, window, Moved(70, 10, c.sill).transform, &options, nullptr));
      return body;
    };
    const int body = make(true), expected = make(!!c.told);
    std::set<int> fillets;
    for (const Vec3& edge : edges) {
      const Vec3 inwards = Unit(Vec3{50, 30, 5} - edge) + Vec3{0, 0, 1};
      fillets.insert(FaceAt(body, edge + 3 * inwards - 3 * Unit(inwards)));
    }
    EXPECT_EQ(c.told, Delete(fillets)) << c.what;
    EXPECT_NEAR(Volume(expected), Volume(body), 1e-6) << c.what;
    EXPECT_EQ(FaceCount(expected), FaceCount(body)) << c.what;
  }
}

// Where more than two features run through each other, the others meet as if the one that goes had never been there.
TEST_F(Deletion, ClosesAGapThatOthersCross) {
  struct Feature {
    Vec3 low, size;     // a rod has its foot there
    double radius = 0;  // 0 for a box
    bool isCut = true;
  };
  const struct {
    const char* what;
    std::vector<Feature> features;  // in the order in which they were made
    std::size_t going;
  } cases[] = {
      {"a pocket across a rib, and a deeper one in it",
       {{{10, 20, 20}, {80, 5, 10}, 0, false}, {{30, 15, 12}, {45, 25, 30}}, {{50, 10, 8}, {15, 20, 40}}},
       1},
      {"a step through which holes lead, one with a counterbore",
       {{{70, 8, 0}, {0, 0, 20}, 3},
        {{0, 0, 10}, {100, 11, 10}},
        {{30, 6, 0}, {0, 0, 20}, 3},
        {{30, 6, 17}, {0, 0, 3}, 7}},
       1},
      {"a boss in which ribs cross",
       {{{50, 30, 20}, {0, 0, 12}, 8, false},
        {{20, 28, 20}, {60, 4, 6}, 0, false},
        {{48, 10, 20}, {4, 40, 9}, 0, false}},
       0},
  };
  for (const auto& c : cases) {
    const auto make = [&](bool isWhole) {
      const int body = MakeBlock();
      for (std::size_t i = 0; i < c.features.size(); ++i) {
        if (i == c.going && !isWhole) continue;
        const auto& [low, size, radius, isCut] = c.features[i];
        const int tool = radius > 0 ? MakeCylinder(radius, size.z) : MakeBlock(size.x, size.y, size.z);
        const KYM_BODY_paste_o_s options{.type = isCut ? KYM::PasteType::Subtract : KYM::PasteType::Add};
        EXPECT_EQ(0, KYM_BODY_paste(body, tool, Moved(low.x, low.y, low.z).transform, &options, nullptr)) << c.what;
      }
      return body;
    };
    const int body = make(true), expected = make(false);
    const std::set<int> staying = CountFaces(expected);
    std::set<int> going;
    for (const int face : CountFaces(body)) {
      const Vec3 inside = *InteriorPoint(PatchOf(TheModel(), face));
      if (std::ranges::none_of(staying, [&](int other) { return HoldingOf(PatchOf(TheModel(), other), inside).place; }))
        going.insert(face);
    }
    EXPECT_EQ(0, Delete(going)) << c.what;
    EXPECT_NEAR(Volume(expected), Volume(body), 1e-6) << c.what;
    EXPECT_EQ(FaceCount(expected), FaceCount(body)) << c.what;
  }
}

}  // namespace
