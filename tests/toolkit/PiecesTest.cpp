// Other systems tell the same part in more faces. A change comes out as if each of them were whole, and all are left.
#include "Changing.h"
#include "kernel/model/Session.h"
#include "kernel/operations/Imprint.h"
#include "kernel/topology/Walk.h"
#include "support/FoldedSheets.h"
#include "support/Turned.h"

using namespace kernel;

namespace {

// Checks that a face parted into pieces by an imprinted line, by seams or by a split takes a
// change as the uncut face does. Five tests build the same body uncut and cut, give both the same
// change and compare their volumes; the one that deletes a fillet under a parted top compares with
// a fixed volume and looks at the tags of the two parts. Faces are found by a point that lies on
// them at that moment, so the points for a change belong to the shape before it.
class Pieces : public KernelTest {
 protected:
  // The top of a block 100 x 60 x 20, parted at x.
  static int InTwo(int body, double x) {
    const int top = TopFace(body);
    Net net = ReadNet(std::span(&top, 1));
    // The line lies at the height of the top, 20, and its range goes 1 past both ends of the 60 in
    // y, so that it crosses the two edges there.
    ImprintCurve(net, 0, MakeLine({x, 0, 20}, {0, 1, 0}), {-1, 61});
    EXPECT_TRUE(CommitNet(net));
    return body;
  }
  // Gives the tags themselves, not a number, so that equal sets mean the same faces and not just
  // as many.
  static std::set<int> CountFaces(int body) {
    const std::vector<int> faces = TagsOf(TheModel(), kFaces, TheModel().Get<Body>(body));
    return {faces.begin(), faces.end()};
  }
  static int MakeHoled() { return MakePlate({.holes = {{40, 30, 4}}}); }
  static int MakeRounded() { return MakeRoundBlock(3); }
  // A ball of radius 10, cut off on both sides.
  static int MakeBall() {
    NetBuilder builder(BX::BodyType::Solid);
    const Vec3 low{0, 0, -8}, high{0, 0, 6};
    builder.Face(MakePlane(Frame(low, -kUp)), true, {{builder.Ring(low, 6, false)}});
    // The rings follow from the radius of 10: 6 at z = -8, as 36 + 64 = 100, and 8 at z = 6. Each
    // ring bounds the ball and a flat end, in opposite directions.
    builder.Face(MakeSphere(Frame({}, kUp), 10), true, {{builder.Ring(low, 6)}, {builder.Ring(high, 8, false)}});
    builder.Face(MakePlane(Frame(high, kUp)), true, {{builder.Ring(high, 8)}});
    return builder.Commit();
  }
  // From the axis of a fillet of radius 3 to the middle of its arc, along either axis: 57 + kOut
  // and 3 - kOut give y = 59.12 and z = 0.88.
  static constexpr double kOut = 3 * 0.7071067811865476;
};

// The hole has radius 4 about x = 40. Moved by 6 it spans 42 to 50, across the line at 48; moved
// by 4 it ends at 48 and just touches it.
TEST_F(Pieces, ComeOutOfAChangeAsOneFace) {
  const struct {
    const char* what;
    std::function<int()> whole;
    std::function<int(int)> part;
    std::vector<Vec3> faces;
    KYM_FACE_change_s change;
  } cases[] = {
      {"hole over the line", MakeHoled, [](int body) { return InTwo(body, 48); }, {{44, 30, 10}}, Moved(6, 0, 0)},
      {"hole onto the line", MakeHoled, [](int body) { return InTwo(body, 48); }, {{44, 30, 10}}, Moved(4, 0, 0)},
      {"wall of a counterbore past the bore",
       MakeCounterbored,
       [](int body) { return InHalves(body, 0.7); },
       {{50, 22, 17}, {50, 38, 17}},
       Offset(4.5)},
      {"floor of a counterbore above the top",
       MakeCounterbored,
       [](int body) { return InTwo(body, 48); },
       {{43.5, 30, 14}},
       Offset(6.5)},
      {"thick part of a shaft past the thin ones",
       [] {
         // The middle part shrinks from radius 15 to 11, which is below the 12 of one neighbour
         // but still above the 10 of the other, so only one of its two steps turns round.
         return MakeShaft({10, 15, 12});
       },
       [](int body) { return InHalves(body, 0.7); },
       {{0, 15, 60}, {0, -15, 60}},
       Offset(-4)},
      {"the same with seams",
       [] {
         return MakeShaft({10, 15, 12});
       },
       WithSeams,
       {{0, 15, 60}},
       Offset(-4)},
      {"wall below a cone, aside",
       [] {
         // Once the wall has moved by 1 in x it no longer shares the cone's axis, so their common
         // circle at z = 20 cannot stay the edge between them.
         return MakeTurned({{20, 0}, {20, 20}, {10, 40}});
       },
       [](int body) { return InHalves(body); },
       {{0, 20, 10}, {0, -20, 10}},
       Moved(1, 0, 0)},
      {"ball with a seam", MakeBall, WithSeams, {{0, 10, 0}}, Offset(1)},
      {"fillet below the line",
       MakeRounded,
       [](int body) { return InTwo(body, 50); },
       {{50, 57 + kOut, 3 - kOut}},
       Blended(3.6)},
  };
  for (const auto& c : cases) {
    struct Outcome {
      double volume;
      bool areFacesLeft, isAllLeft;
    };
    const auto change = [&](int body) {
      const std::set<int> faces = CountFaces(body), all = EntitiesOf({body});
      // Keyed by face, as two places on opposite halves find the same face while the wall is
      // uncut, and that must give one wish.
      std::map<int, KYM_FACE_change_s> wishes;
      for (const Vec3& place : c.faces) wishes[FaceAt(body, place)] = c.change;
      std::vector<Wish> list;
      for (const auto& [face, wish] : wishes) list.push_back({face, wish});
      EXPECT_EQ(0, Change(list)) << c.what;
      // Both sets are sorted, as includes needs. New entities may have come; only a lost one makes
      // this false.
      return Outcome{Volume(body), CountFaces(body) == faces, std::ranges::includes(EntitiesOf({body}), all)};
    };
    // The body is built twice, because the change alters the one it is given.
    const Outcome whole = change(c.whole()), parts = change(c.part(c.whole()));
    EXPECT_NEAR(whole.volume, parts.volume, 1e-6) << c.what;
    EXPECT_TRUE(parts.areFacesLeft) << c.what;
    // Something may get lost in a case, but then it has to be so for both bodies.
    EXPECT_EQ(whole.isAllLeft, parts.isAllLeft) << c.what;  // edges and vertices, too
  }
}

// Each half of a corner is told its own half of the rim.
TEST_F(Pieces, LeanAboutOneRim) {
  double volumes[2];
  for (const bool isInHalves : {false, true}) {
    const int body = MakeBlock(60, 40);
    ASSERT_TRUE(RoundEdges(body, {{60, 0, 10}}, 5));
    if (isInHalves) {
      const int corner = FaceAt(body, {55 + 5 * std::cos(0.3), 5 - 5 * std::sin(0.3), 10});
      BX_UVBOX_s box;
      ASSERT_EQ(0, BX_FACE_find_uvbox(corner, &box));
      // The corner is a quarter turn, so 0.37 of it is 0.58 from one end or 0.99 from the other.
      // Either lies between the turns 0.3 and 1.2 used below, which thus find one half each.
      ASSERT_EQ(0, BX_FACE_split_at_param(corner, box.uLow + 0.37 * (box.uHigh - box.uLow), BX::ParamDirection::U,
                                          nullptr, nullptr, nullptr, nullptr, nullptr));
    }
    std::map<int, int> rims;  // by face
    for (const double turn : {0.3, 1.2}) {
      const Vec3 rim{55 + 5 * std::cos(turn), 5 - 5 * std::sin(turn), 20};
      // Uncut, both turns find the same face and the same rim, and one entry remains.
      rims[FaceAt(body, rim - 10 * kUp)] = EdgeAt(body, rim);
    }
    std::vector<Wish> wishes;
    for (const auto& [face, rim] : rims) wishes.push_back({face, Tapered(kUp, 0.2, rim)});
    EXPECT_EQ(0, Change(wishes)) << isInHalves;
    volumes[isInHalves] = Volume(body);
  }
  EXPECT_NEAR(volumes[0], volumes[1], 1e-5);
}

// Its wall bounds nothing that changes, but the side comes below its seam.
TEST_F(Pieces, StandAboveASideThatGrows) {
  double volumes[2];
  for (const bool hasSeams : {false, true}) {
    const int body = MakeBlock(), boss = MakeCylinder(15, 10);
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Add;
    ASSERT_EQ(0, KYM_BODY_paste(body, boss, Moved(70, 55, 20).transform, &options, nullptr));
    if (hasSeams) WithSeams(body);
    // The boss reaches y = 55 + 15 = 70. The side goes from 60 to 68, so the boss still hangs over
    // it by 2.
    EXPECT_EQ(0, Change({{FaceAt(body, {20, 60, 10}), Offset(8)}}));
    volumes[hasSeams] = Volume(body);
  }
  EXPECT_NEAR(volumes[0], volumes[1], 1e-6);
}

// Strip by strip it would get another shape where it meets the next one.
TEST_F(Pieces, OfABendRollAsOne) {
  const double inwards = 3 * std::sqrt(0.5);
  double volumes[2];
  for (const bool isInStrips : {false, true}) {
    const int tray =
        MakeFoldedSheet(100, 60, {{0, 0, 100, 0, 100}, {1, 0, 60, 0, 60}, {2, 0, 100, 0, 100}, {3, 0, 60, 0, 60}});
    // The bend has radius 3 about the axis x = 0, z = 5, and this is the middle of its arc, where
    // the line parts it into two strips.
    const Vec3 middle{-inwards, 30, 5 - inwards};
    const int bend = FaceAt(tray, middle);
    if (isInStrips) {
      Net net = ReadNet(std::span(&bend, 1));
      ImprintCurve(net, 0, MakeLine(middle, {0, 1, 0}), {-31, 31});
      ASSERT_TRUE(CommitNet(net));
    }
    // The last two places for blends lie on the arc of radius 3 as well, as 0.25 + 8.75 = 9, one
    // on either side of its middle. They name both strips, or twice the uncut bend, which the map
    // makes one wish.
    std::map<int, KYM_FACE_change_s> wishes;
    for (const Vec3& place : {Vec3{50, 30, 2}, {-3, 30, 22}}) wishes[FaceAt(tray, place)] = Offset(0.774);
    for (const Vec3& place : {Vec3{50, -inwards, 5 - inwards},
                              {50, 60 + inwards, 5 - inwards},
                              {100 + inwards, 30, 5 - inwards},
                              {-0.5, 30, 5 - std::sqrt(8.75)},
                              {-std::sqrt(8.75), 30, 4.5}})
      wishes[FaceAt(tray, place)] = Blended();
    std::vector<Wish> all;
    for (const auto& [face, wish] : wishes) all.push_back({face, wish});
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    EXPECT_EQ(0, Change(all, nullptr, &options));
    volumes[isInStrips] = Volume(tray);
  }
  EXPECT_NEAR(volumes[0], volumes[1], 1e-6);
}

TEST_F(Pieces, StayWhenAFilletIsDeleted) {
  const int body = InTwo(MakeRounded(), 50), fillet = FaceAt(body, {50, 57 + kOut, 3 - kOut});
  const int left = FaceAt(body, {20, 30, 20}), right = FaceAt(body, {80, 30, 20});
  EXPECT_EQ(0, KYM_FACE_delete(1, &fillet, nullptr, nullptr));
  // That is 120000 less 1165.182 for the eleven fillets left: 554 of length at 9 - 2.25 pi, six
  // ball corners at 27 - 4.5 pi, and two corners at 9 where just two fillets meet.
  EXPECT_NEAR(118834.818, Volume(body), 1e-3);
  EXPECT_EQ(left, FaceAt(body, {20, 30, 20}));
  EXPECT_EQ(right, FaceAt(body, {80, 30, 20}));
}

// A corner fillet comes off with those round the top, which a cut has parted along their way, and they go on again.
TEST_F(Pieces, LetAFilletGoThatLeadsToStrips) {
  double volumes[2];
  for (const bool isInStrips : {false, true}) {
    const int body = MakeRounded();
    // The fillets along y = 0 reach to y = 3, so a plane at y = 1 cuts them lengthwise. The fillet
    // deleted below stands at the far side, about y = 57.
    if (isInStrips) ImprintPlane(body, MakePlane(Frame({0, 1, 0}, {0, 1, 0})));
    const int fillet = FaceAt(body, {97 + kOut, 57 + kOut, 10});
    EXPECT_EQ(0, KYM_FACE_delete(1, &fillet, nullptr, nullptr));
    volumes[isInStrips] = Volume(body);
  }
  EXPECT_NEAR(volumes[0], volumes[1], 1e-6);
}

}  // namespace
