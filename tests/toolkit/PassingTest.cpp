// A face that goes far: past grooves, fillets and bores. What it has passed goes, or turns its outside in, and nothing
// else; or the change is refused.
#include "Changing.h"
#include "kernel/model/Contents.h"
#include "kernel/topology/Nearby.h"
#include "support/BoredBlock.h"
#include "support/Turned.h"

using namespace kernel;

namespace {

// The tests here share one plan: they build a solid, pick faces by points that lie on them, pass a
// Wish for each to Change, and measure the body afterwards. What they expect is either worked out
// by hand from the sizes or taken from a second body, built with the sizes that the change should
// lead to. Many compare the number of faces as well, since a face left over or merged can leave
// the volume as it was. Where a refusal is expected, most compare Dump from before and after, so
// that a change given up halfway is noticed.
class Passing : public KernelTest {};

// Stands in a volume column for "Change must return an error". It is compared with == and never
// measured, so no case that is to succeed may expect a volume of exactly 0.
constexpr double kRefused = 0;

// The returned struct keeps a pointer to the options, so they are static: an ordinary local would
// be gone before Change reads it. All chamfer wishes therefore share one object, and nobody may
// write to it.
KYM_FACE_change_s Chamfered() {
  static KYM_FACE_change_blend_o_s options{.form = KYM::CrossSection::Chamfer};
  return {.token = KYM::Change::Blend, .options = &options};
}

// The tool is built about the origin and placed by the motion alone, so the sizes of a part stand
// in its Make call and its place in the Transform. A failure is recorded without ending the test;
// what is measured afterwards then belongs to a body without this feature.
void Paste(int body, int tool, const Transform& at, int type = KYM::PasteType::Subtract) {
  KYM_BODY_paste_o_s options;
  options.type = type;
  EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(at), &options, nullptr));
}

// Its shoulder, where it gets thicker, has a fillet of 2.
int MakeRoundShoulder(const std::vector<std::array<double, 2>>& outline) {
  // The pairs are a radius and a height. The edge is found by a point, so the outline must have
  // its inner corner at radius 10 and height 40, as both outlines passed in below do.
  const int body = MakeTurned(outline);
  EXPECT_TRUE(RoundEdges(body, {{10, 0, 40}}, 2));
  return body;
}

// Walls of 3 and a floor of 4 with a round edge, and a bore through the front.
int MakeBoredBox() {
  // The pocket leaves (60 - 54) / 2 = 3 at the ends, (40 - 34) / 2 = 3 at the front and back, and
  // 50 - 46 = 4 below.
  const int body = MakePlate({.x = 60, .y = 40, .z = 50, .pockets = {{30, 20, 54, 34, 46}}});
  // How far the middle of a rounded corner of 6 lies from each of its two walls: its axis is 6
  // from both, and the middle is 6 * sqrt(0.5) = 4.243 back towards the corner, which leaves
  // 1.757. For the corner at (3, 3) the arc in the floor is thus found at (4.757, 4.757, 4).
  const double inset = 6 - 6 * std::sqrt(0.5);
  std::vector<Vec3> upright, floor{{30, 3, 4}, {30, 37, 4}, {3, 20, 4}, {57, 20, 4}};
  for (const double x : {3.0, 57.0})
    for (const double y : {3.0, 37.0}) {
      upright.push_back({x, y, 30});
      floor.push_back({x + (x < 30 ? inset : -inset), y + (y < 20 ? inset : -inset), 4});
    }
  // The order counts: && rounds the upright edges first, and only then does the floor have the
  // arcs on which four of the points for the second call lie.
  EXPECT_TRUE(RoundEdges(body, upright, 6) && RoundEdges(body, floor, 2));
  // Turned by -90 degrees about x, the cylinder runs along +y, from y = -1 to 4. It starts 1
  // before the front and ends 1 inside the room, so neither of its ends falls into a plane of the
  // wall, which reaches from 0 to 3.
  Paste(body, MakeCylinder(4, 5),
        Transform::Rotation({}, {1, 0, 0}, -kPi / 2).Then(Transform::Translation({30, -1, 20})));
  return body;
}

int MakeBall(double radius) {
  NetBuilder builder(BX::BodyType::Solid);
  // A sphere is closed, so it bounds the solid as a single face with no loops at all.
  builder.Face(MakeSphere(Frame(), radius), true, {});
  return builder.Commit();
}
// Upright; its end is a part of a larger ball.
int MakeDomedPin(double radius, double height, double ball) {
  NetBuilder builder(BX::BodyType::Solid);
  // The centre lies on the axis, so far below the top that the ball has just the pin's radius
  // there. For 8, 6 and 10 that is sqrt(100 - 64) = 6 below, at height 0, and the dome ends at 10,
  // which is 4 above the wall. The ball must not be smaller than the pin, or the root has no
  // value.
  const Vec3 top{0, 0, height}, middle{0, 0, height - std::sqrt(ball * ball - radius * radius)};
  // Both rings serve two faces, and these must run along them in opposite senses: the foot and the
  // dome take theirs one way, the wall the other way. The foot's plane faces down, out of the
  // solid.
  builder.Face(MakePlane(Frame({}, -kUp)), true, {{builder.Ring({}, radius, false)}});
  builder.Face(MakeCylinder(Frame(), radius), true, {{builder.Ring({}, radius)}, {builder.Ring(top, radius, false)}});
  builder.Face(MakeSphere(Frame(middle, kUp), ball), true, {{builder.Ring(top, radius)}});
  return builder.Commit();
}
// What a plane cuts off a ball, with the height measured from the plane to the tip. For a ball of
// 10 and a height of 4 it is 16 * (10 - 4 / 3) * pi, about 435.6.
double CapOf(double ball, double height) { return kPi * height * height * (ball - height / 3); }

// With mergeFaces at 0 a face that arrives in the plane of another one has to stay a face of its
// own. So the counts are one above what the plain shape would have: the first case ends as a block
// of 100 by 60 by 26, which is 156000, with 7 faces and not 6, as the end of the boss is still
// told apart from the plate.
TEST_F(Passing, LeavesApartWhatComesToLieInOnePlane) {
  const double inset = 1 - std::sqrt(0.5);
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<std::pair<Vec3, KYM_FACE_change_s>> changes;
    double volume;
    int faces;
  } cases[] = {{"plate up to the end of a boss with a round foot",
                [] {
                  const int body = MakePlate({.roundBosses = {{50, 30, 8, 6}}});
                  EXPECT_TRUE(RoundEdges(body, {{58, 30, 20}}, 1));
                  return body;
                },
                {{{5, 5, 20}, Offset(6)}, {{58 + inset, 30, 20 + inset}, Blended()}},
                156000,
                7},
               {"step up to the top, with a hole in its riser",
                [] {
                  const int body = MakeProfile({{0, 0}, {100, 0}, {100, 10}, {60, 10}, {60, 20}, {0, 20}});
                  const Transform across = Transform::Rotation({}, {0, 1, 0}, kPi / 2);
                  // The hole starts at x = 45 and comes out of the riser at 60, 15 long. Raising
                  // the lower level takes the riser away, and the hole goes on through the new
                  // material to the end at 100: 55 long, or 4 * 55 * pi = 220 pi. The nine faces
                  // are five around, two tops in one plane, and the wall and floor of the hole.
                  Paste(body, MakeCylinder(2, 20), across.Then(Transform::Translation({45, 30, 15})));
                  return body;
                },
                {{{80, 30, 10}, Offset(10)}},
                120000 - 220 * kPi,
                9},
               {"step at a corner up to the top, with a pad on it",
                [] {
                  const int body = MakeBlock();
                  Paste(body, MakeBlock(40, 30, 10), Transform::Translation({60, 0, 10}));
                  // The pad reaches to 15 and the floor of the step goes from 10 to 20, so the pad
                  // is swallowed and the plain block of 120000 remains.
                  Paste(body, MakeBlock(10, 10, 5), Transform::Translation({75, 10, 10}), KYM::PasteType::Add);
                  return body;
                },
                {{{95, 5, 10}, Moved(0, 0, 10)}},
                120000,
                7}};
  KYM_FACE_change_o_s options;
  options.mergeFaces = 0;
  options.distantClashes = KYM::DistantClashes::Repair;
  for (const auto& c : cases) {
    const int body = c.make();
    std::vector<Wish> wishes;
    for (const auto& [place, change] : c.changes) wishes.push_back({FaceAt(body, place), change});
    EXPECT_EQ(0, Change(wishes, nullptr, &options)) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-6) << c.what;
    EXPECT_EQ(c.faces, CountFaces(body)) << c.what;
  }
}

// The wall of the pin ends at 26 and its dome at 30, while the plate comes up to 32. As the dome
// may not grow, a round hole of 8 stays open above it. From 20 up, the pin fills 6 * 64 * pi and
// the cap in a hole that is 12 deep, hence 6 * 64 * pi less and one cap more than the full 192000.
TEST_F(Passing, LeavesAHoleAboutADomeWhereNoFaceMayGrow) {
  const int body = MakeBlock();
  Paste(body, MakeDomedPin(8, 6, 10), Transform::Translation({50, 30, 20}), KYM::PasteType::Add);
  KYM_FACE_change_o_s options;
  options.growingFaces = KYM::GrowingFaces::None;
  EXPECT_EQ(0, Change({{FaceAt(body, {5, 5, 20}), Offset(12)}}, nullptr, &options));
  EXPECT_NEAR(192000 - 6 * 64 * kPi + CapOf(10, 4), Volume(body), 1e-6);
}

// Each case in the table is run twice, on a fresh body: once with distant clashes refused, once
// with them repaired. The functions before the table build the parts, and those with a parameter
// also build the wanted result, so that its volume need not be worked out by hand.
TEST_F(Passing, TakesWhatItHasPassedAndNothingElse) {
  // The pairs are a radius and a height: a shaft of 10 with a groove down to 8 between 50 and 52.
  // An end that goes back by 15 stops at 45, below the groove, and leaves a plain cylinder of 4500
  // pi.
  const auto grooved = [] { return MakeTurned({{10, 0}, {10, 50}, {8, 50}, {8, 52}, {10, 52}, {10, 60}}); };
  const auto rounded = [&] {
    const int body = grooved();
    EXPECT_TRUE(RoundEdges(body, {{10, 0, 60}}, 2));
    return body;
  };
  const auto cutOff = [] { return MakeTurned({{10, 0}, {10, 50}, {8, 50}, {8, 52}, {10, 52}, {10, 58.5}, {8.5, 60}}); };
  const auto pin = [] { return MakeTurned({{15, 0}, {15, 20}, {9, 20}, {9, 39}, {8, 40}}); };
  // The tool goes on to 21, 1 above the block. Its cone goes from 2 at 19 to 4 at 21, so the mouth
  // has a radius of 3 in the top, and (52.5, 30, 19.5) lies in the middle of the bevel.
  const auto drilled = [] {
    const int body = MakeBlock();
    Paste(body, MakeTurned({{2, 5}, {2, 19}, {4, 21}}), Transform::Translation({50, 30, 0}));
    return body;
  };
  const auto headed = [] { return MakeTurned({{12, 0}, {12, 23}, {8, 23}, {8, 42}, {15, 42}, {15, 53}}); };
  // Its end goes back by 22.5, from 29 to 6.5, through its own neck and into the foot. The repair
  // then takes it for the floor of a hole of 8 that goes down from 20: 144 * 20 - 64 * 13.5 =
  // 2016, with the wall and the floor of the hole among the five faces.
  const auto knob = [] { return MakeTurned({{12, 0}, {12, 20}, {6, 20}, {6, 23}, {8, 23}, {8, 29}}); };
  const auto stepped = [] {
    return MakeTurned({{10, 0}, {10, 15}, {8, 15}, {8, 17}, {10, 17}, {10, 40}, {15, 40}, {15, 80}});
  };
  // The end goes from 45 to 15, through a thinner neck and the disc. What remains is the shaft and
  // the disc, 100 * 20 + 225 * 5 = 3125, less a hole of 8 from 15 to 25, 640, which gives 2485.
  const auto disc = [] {
    return MakeTurned({{10, 0}, {10, 20}, {15, 20}, {15, 25}, {6, 25}, {6, 35}, {8, 35}, {8, 45}});
  };
  // The shaft below the collar grows to 15.5, more than the collar's 15. So the round edge at 10
  // goes, while that at 30 and the thin shaft above stay: 240.25 * 10 + 225 * 20 + 81 * 10, less
  // what the one remaining fillet cuts off.
  const auto collar = [] {
    const int body = MakeTurned({{9, 0}, {9, 10}, {15, 10}, {15, 30}, {9, 30}, {9, 40}});
    EXPECT_TRUE(RoundEdges(body, {{15, 0, 10}, {15, 0, 30}}, 1));
    return body;
  };
  const auto neck = [](double end) {
    // For an end of 60 the last section would have no length, so the outline stops at the neck.
    // The second fillet is left out for the same reason: its edge is not there. This second form
    // is the wanted result when the side of the groove moves from 46 up to the end.
    const int body = end < 60 ? MakeTurned({{10, 0}, {10, 40}, {7, 40}, {7, end}, {10, end}, {10, 60}})
                              : MakeTurned({{10, 0}, {10, 40}, {7, 40}, {7, end}});
    EXPECT_TRUE(RoundEdges(body, {{7, 0, 40}}, 1) && (end == 60 || RoundEdges(body, {{7, 0, end}}, 1)));
    return body;
  };
  // The pocket goes from x = side to 90. The hole's axis is 2.1 from both walls of the corner (10,
  // 10), a distance of 2.97, so the radius of 3 only just takes the corner away. With the side at
  // 9.5 the distance is 3.34: the corner must appear again, and the hole stands free of it.
  const auto tray = [](double side) {  // a hole has cut off a corner of its pocket
    const int body = MakePlate({.pockets = {{45 + side / 2, 30, 90 - side, 40, 15}}});
    Paste(body, MakeCylinder(3, 40), Transform::Translation({12.1, 12.1, -5}));
    return body;
  };
  // The boss reaches down to x = 9.1 and its hole to 10.7. A side at 10 meets the boss alone, one
  // at 11 the hole as well. The boss starts at 3, 2 below the floor, so that it is joined to the
  // plate by volume and not by touching planes.
  const auto bossed = [](double side) {  // with a drilled boss at it, not as high as the rim
    const int body = MakePlate({.pockets = {{45 + side / 2, 30, 90 - side, 40, 15}}});
    Paste(body, MakeCylinder(3.3, 8), Transform::Translation({12.4, 30, 3}), KYM::PasteType::Add);
    Paste(body, MakeCylinder(1.7, 40), Transform::Translation({12.4, 30, 7}));
    return body;
  };
  // The boss of 8 begins at x = 12, so a wall at 12.2 still holds on to it. But its cut through
  // the round side is only 1.78 to either side of the middle there, against 6.24 at 15, while the
  // rib is 2 to either side. Followed round the boss, the wall would seem to meet the rib on the
  // far side.
  const auto propped = [](double wall) {  // a boss at a wall, with a rib on its other side
    const int body = MakeProfile({{0, 0}, {100, 0}, {100, 5}, {wall, 5}, {wall, 30}, {0, 30}});
    Paste(body, MakeCylinder(8, 20), Transform::Translation({20, 30, 5}), KYM::PasteType::Add);
    Paste(body, MakeBlock(25, 4, 10), Transform::Translation({25, 28, 5}), KYM::PasteType::Add);
    return body;
  };
  const auto notched = [](double hole, double wedge) {  // in a plate's corner, through a pocket and a wedge
    const int body = MakeProfile({{0, 0}, {60, 0}, {60, 40}, {0, 40}}, 10);
    // One side of the wedge lies on -0.8 x + 0.6 z = 5 + wedge, the other on 0.8 x + 0.6 z = 37.
    // The factors make a vector of length 1, so a wedge of 1.3 is the first side offset by just
    // 1.3. For 0 its foot is at x = 5 and its tip at (20, 35); for 1.3 they are at 3.375 and about
    // (19.19, 36.08).
    const double foot = 5 - wedge / 0.8, top = (37 - (5 + wedge)) / 1.6;
    Paste(body, MakeProfile({{foot, 15}, {35, 15}, {top, (37 - 0.8 * top) / 0.6}}, 10),
          Transform::Translation({0, 10, 0}), KYM::PasteType::Add);
    Paste(body, MakeProfile({{0, 0}, {20, 0}, {10, 20}}, 60), Transform::Translation({0, 5, 0}));
    Paste(body, MakeCylinder(hole, 60),
          Transform::Rotation({}, {1, 0, 0}, kPi / 2).Then(Transform::Translation({5, 40, 5})));
    return body;
  };
  // A head that reaches 50 or more has swallowed the section of 15, so that is left out, and the
  // shank starts where the head ends. The pin's hole is cut last and is 60 long, more than the
  // head is wide. So it also goes right through when the head has come to cover it.
  const auto bolt = [](double head, double pin) {  // with a hole for that across it
    std::vector<std::array<double, 2>> outline{{20, 0}, {20, head}};
    if (head < 50) outline.insert(outline.end(), {{15, head}, {15, 50}});
    outline.insert(outline.end(), {{10, std::max(head, 50.0)}, {10, 80}});
    const int body = MakeTurned(outline);
    Paste(body, MakeCylinder(2, 60),
          Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(Transform::Translation({-30, 0, pin})));
    return body;
  };
  // With its ground at 30 the channel has (60 * 30 + 2 * 5 * 10) * 60 = 114000, and the hole stays
  // in its wall as a blind one, 5 deep: 16 * 5 * pi less. The same happens when the hole goes down
  // to the ground at 8: the ground is not cut, and the hole ends at x = 55.
  const auto channel = [] {  // with a hole in one side
    const int body = MakeProfile({{0, 0}, {60, 0}, {60, 40}, {55, 40}, {55, 8}, {5, 8}, {5, 40}, {0, 40}});
    Paste(body, MakeCylinder(4, 20),
          Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(Transform::Translation({50, 30, 20})));
    return body;
  };
  const auto shaft = [] { return MakeRoundShoulder({{10, 0}, {10, 40}, {15, 40}, {15, 80}}); };
  const auto chamfered = [] { return MakeRoundShoulder({{8.5, 0}, {10, 1.5}, {10, 40}, {15, 40}, {15, 80}}); };
  // Its planes look the other way than those of the plate.
  const auto cut = [] {
    const int body = MakeBlock();
    Paste(body, MakeBlock(20, 20, 10), Transform::Translation({40, 20, 15}));
    return body;
  };
  // The mouth is rounded on the level in which it lies: 30 beyond x = 50, 20 before it. A move
  // from 70 to 30 therefore has to lead to a shorter hole with the same round edge at the lower
  // level.
  const auto lipped = [](double hole) {  // with a round mouth, on one of two levels
    const int body = MakeProfile({{0, 0}, {100, 0}, {100, 30}, {50, 30}, {50, 20}, {0, 20}});
    Paste(body, MakeCylinder(5, 32), Transform::Translation({hole, 30, -1}));
    EXPECT_TRUE(RoundEdges(body, {{hole + 5, 30, hole > 50 ? 30.0 : 20.0}}, 1));
    return body;
  };
  const auto mouths = [] {  // round ones, of two holes
    const int body = MakePlate({.holes = {{30, 30, 5}, {60, 30, 5}}});
    EXPECT_TRUE(RoundEdges(body, {{35, 30, 20}, {65, 30, 20}}, 2));
    return body;
  };
  // The hole at 55.5 has a mouth of 5 + 1 = 6, which reaches back to 49.5, past the wall at 50,
  // while the bore itself ends at 50.5. The edge must be rounded while it is a full circle, and
  // the lower level cut out after that.
  const auto nicked = [] {  // the wall between the levels cuts into the mouth
    const int body = MakeBlock(100, 60, 30);
    Paste(body, MakeCylinder(5, 32), Transform::Translation({55.5, 30, -1}));
    EXPECT_TRUE(RoundEdges(body, {{60.5, 30, 30}}, 1));
    Paste(body, MakeBlock(60, 80, 20), Transform::Translation({-10, -10, 20}));
    return body;
  };
  // The rail parts the top in two, and only the part beyond x = 60 goes down. 120000 + 16000 - 40
  // * 60 * 2 makes 131200. Two of the round corners are still 20 high and two are 18, on average
  // 19, hence 19 times what all four cut off.
  const auto railed = [] {  // round corners, and a rail that hangs over two sides
    const int body = MakeBlock();
    EXPECT_TRUE(RoundEdges(body, {{0, 0, 10}, {100, 0, 10}, {0, 60, 10}, {100, 60, 10}}, 5));
    Paste(body, MakeBlock(20, 80, 10), Transform::Translation({40, -10, 20}), KYM::PasteType::Add);
    return body;
  };
  // The block stands from 20 to 40 and begins at y = 25, the rib fills x from 60 to 66 and y from
  // 10 to 25. The results add up from these: with the block's side at 63, behind a rib of the same
  // height, it is 120000 + 23 * 25 * 20 + 6 * 15 * 20 = 133300.
  const auto ribbed = [](double height, double width = 40) {  // a block with a rib before it, both on a plate
    const int body = MakeBlock();
    Paste(body, MakeBlock(width, 25, 20), Transform::Translation({40, 25, 20}), KYM::PasteType::Add);
    Paste(body, MakeBlock(6, 15, height), Transform::Translation({60, 10, 20}), KYM::PasteType::Add);
    return body;
  };
  // The first is where the middle of a round corner of 5 lies, 1.464 from either side. The second
  // is an area, 100 - 25 pi for four corners together, and has to be multiplied by their height.
  const double corner = 5 - 5 * std::sqrt(0.5), corners = 25 * (4 - kPi);               // what the four have cut off
  // A shaft of 8 and 60 long, less a slot 4 wide and 6 deep. The slot's area within the circle is
  // 4 * sqrt(60) + 128 * asin(2 / 8), the integral of the chord from -2 to 2. The head round it is
  // gone.
  const double slotted = 3840 * kPi - 6 * (4 * std::sqrt(60) + 128 * std::asin(0.25));  // a shank of 8
  const double inset = 2 - std::sqrt(2), half = std::sqrt(2);  // of the middle of a fillet of 2, and from its axis
  // Two mouths of 5 + 2 = 7 overlap at 11.5 apart, while the bores, of 5 each, do not. What both
  // take away can be taken only once, so the body keeps this much more than with the two apart.
  const double inBothMouths = 1.237897852;  // what those of holes of 5, 11.5 apart, have in common, with edges of 2
  // A shaft of 10 and 45 long with a round end of 2. The ring that is cut off has a section of 4 *
  // (1 - pi / 4); its moment about the shaft's side is 8 * (5 / 6 - pi / 4), which is 4 * (5 / 3 -
  // pi / 2). The section times 10, less this moment and times a full turn, is the volume of the
  // ring.
  const double rest = 4500 * kPi - kTurn * 4 * ((1 - kPi / 4) * 10 - (5.0 / 3 - kPi / 2));  // by Pappus
  // The part from 21 to 35: 13 of the plain boss, 1300, and the upper 1 of its fillet. There the
  // radius is 12 - sqrt(4 - t * t), with t going from 0 to 1 down from 22. Its square integrates
  // to 144 + 4 - 1 / 3 - 24 * (sqrt(0.75) + pi / 3).
  const double foot =
      kPi * (1300 + 148 - 1.0 / 3 - 24 * (std::sqrt(0.75) + kPi / 3));  // of a boss, from half a fillet on
  // The floor goes up from 4 to 26, past the bore between 16 and 24. The eight pieces of its round
  // edge, four straight and four at the corners, have to be named as well, each by a point in its
  // middle, so that they are made anew at the new height.
  std::vector<std::pair<Vec3, KYM_FACE_change_s>> floor{{{30, 20, 4}, Offset(22)}};
  for (const double side : {-1.0, 1.0}) {
    floor.push_back({{30, 20 + side * (17 - inset), 4 + inset}, Blended()});
    floor.push_back({{30 + side * (27 - inset), 20, 4 + inset}, Blended()});
    for (const double other : {-1.0, 1.0}) {
      // At a corner the wall has a radius of 6 and the fillet one of 2, so the fillet's centre
      // runs on a circle of 4 about the corner's axis, and its middle lies sqrt(2) further out.
      // The axes are 21 and 11 from the middle of the box: half the pocket less 6.
      const double out = 4 + std::sqrt(2);  // of the fillet about the axis of the corner
      const double aside = out * std::sqrt(0.5);
      floor.push_back({{30 + side * (21 + aside), 20 + other * (11 + aside), 4 + inset}, Blended()});
    }
  }
  // The pocket goes from x = 10 to the given end. At 62 its wall crosses the slot and is two
  // faces, so the cases name both. At 80 the slot lies wholly in the floor, at 50 wholly outside
  // the pocket, and in either case the wall has to become one again.
  const auto crossed = [](double end) {  // a pocket up to there, and a slot from 54 to 72 with round ends
    const int body = MakePlate({.pockets = {{end / 2 + 5, 30, end - 10, 40, 10}}});
    Paste(body, MakeBlock(12, 6, 20), Transform::Translation({57, 27, 0}));
    for (const double x : {57.0, 69.0}) Paste(body, MakeCylinder(3, 20), Transform::Translation({x, 30, 0}));
    return body;
  };
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<std::pair<Vec3, KYM_FACE_change_s>> changes;
    // The first is what comes out when distant clashes are refused, the second when they are
    // repaired. Where both are the same number, the change needs no such repair.
    double volume, repaired;
    int faces;  // after the repair
  } cases[] = {
      {"end of a shaft past its groove", grooved, {{{0, 0, 60}, Offset(-15)}}, 4500 * kPi, 4500 * kPi, 3},
      {"round end past a groove",
       rounded,
       {{{0, 0, 60}, Offset(-15)}, {{8 + half, 0, 58 + half}, Blended()}},
       rest,
       rest,
       4},
      {"side of a round groove up to the end",
       [&] { return neck(46); },
       {{{9, 0, 46}, Moved(0, 0, 14)}, {{8 - half / 2, 0, 45 + half / 2}, Blended()}},
       kRefused,
       Volume(neck(60)),
       6},
      {"round end past its shoulder",
       [] {
         // The end goes from 80 to 35, into the thinner section. The fillet follows onto that one:
         // what it cuts off is reckoned at a radius of 10 and no longer at 15, so the result is
         // the earlier one less 10 of plain shaft.
         const int body = MakeShaft({10, 15});
         EXPECT_TRUE(RoundEdges(body, {{15, 0, 80}}, 2));
         return body;
       },
       {{{0, 0, 80}, Offset(-45)}, {{13 + half, 0, 78 + half}, Blended()}},
       rest - 1000 * kPi,
       rest - 1000 * kPi,
       4},
      {"chamfered end past a groove",
       cutOff,
       {{{0, 0, 60}, Moved(0, 0, -15)}, {{9.25, 0, 59.25}, Chamfered()}},
       4350 * kPi + Frustum(10, 8.5, 1.5),
       4350 * kPi + Frustum(10, 8.5, 1.5),
       4},
      {"chamfered end just above its shoulder",
       pin,
       {{{0, 0, 40}, Offset(-19.5)}, {{8.5, 0, 39.5}, Chamfered()}},
       4500 * kPi + Frustum(8.5, 8, 0.5),
       4500 * kPi + Frustum(8.5, 8, 0.5),
       5},
      {"chamfered end level with its shoulder",
       pin,
       {{{0, 0, 40}, Offset(-20)}, {{8.5, 0, 39.5}, Chamfered()}},
       4500 * kPi,
       4500 * kPi,
       3},
      {"shoulder level with a chamfered end", pin, {{{12, 0, 20}, Offset(20)}}, 9000 * kPi, 9000 * kPi, 3},
      {"floor of a hole level with its chamfered mouth", drilled, {{{50, 30, 5}, Offset(15)}}, 120000, 120000, 6},
      {"chamfered mouth of a hole past its floor",
       drilled,
       {{{5, 5, 20}, Offset(-16)}, {{52.5, 30, 19.5}, Chamfered()}},
       24000,
       24000,
       6},
      {"the same with another hole that goes along",
       [&] {
         // This hole is 3 deep and moves down with the top, so it is still 3 deep afterwards, 16 *
         // 3 * pi. The drilled one ends at 5, above the new top at 4, and is gone.
         const int body = drilled();
         Paste(body, MakeCylinder(4, 9), Transform::Translation({20, 30, 17}));
         return body;
       },
       {{{5, 5, 20}, Moved(0, 0, -16)}, {{52.5, 30, 19.5}, Chamfered()}, {{20, 30, 17}, Moved(0, 0, -16)}},
       24000 - 48 * kPi,
       24000 - 48 * kPi,
       8},
      {"floor with a round edge level with its rim",
       [] {
         const int body = MakePlate({.pockets = {{50, 30, 40, 20, 8}}});
         EXPECT_TRUE(RoundEdges(body, {{30, 30, 12}, {70, 30, 12}, {50, 20, 12}, {50, 40, 12}}, 2));
         return body;
       },
       {{{50, 30, 12}, Offset(8)},
        {{30 + inset, 30, 12 + inset}, Blended()},
        {{70 - inset, 30, 12 + inset}, Blended()},
        {{50, 20 + inset, 12 + inset}, Blended()},
        {{50, 40 - inset, 12 + inset}, Blended()}},
       120000,
       120000,
       6},
      {"plate past a pad with a round foot, beside a sharp one",
       [] {
         // The plate comes to 28. The pad of 4 had ended at 24 and vanishes with its round foot,
         // while the one of 12 still stands out by 4, hence 256 * 4.
         const int body = MakePlate({.bosses = {{25, 30, 16, 16, 4}, {65, 30, 16, 16, 12}}});
         EXPECT_TRUE(RoundEdges(body, {{17, 30, 20}, {33, 30, 20}, {25, 22, 20}, {25, 38, 20}}, 2));
         return body;
       },
       {{{5, 5, 20}, Offset(8)},
        {{17 - inset, 30, 20 + inset}, Blended()},
        {{33 + inset, 30, 20 + inset}, Blended()},
        {{25, 22 - inset, 20 + inset}, Blended()},
        {{25, 38 + inset, 20 + inset}, Blended()}},
       6000 * 28 + 256 * 4,
       6000 * 28 + 256 * 4,
       11},
      {"plate past a pad, into a button",
       [] {
         const int body = MakePlate({.bosses = {{85, 30, 16, 16, 4}}});
         Paste(body, MakeBall(12), Transform::Translation({40, 30, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{5, 5, 20}, Offset(4)}},
       144000 + CapOf(12, 8),
       144000 + CapOf(12, 8),
       7},
      {"plate past the wall of a domed pin",
       [] {
         const int body = MakeBlock();
         Paste(body, MakeDomedPin(8, 6, 10), Transform::Translation({50, 30, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{5, 5, 20}, Offset(7)}},
       162000 + CapOf(10, 3),
       162000 + CapOf(10, 3),
       7},
      {"plate past a ring, within which it stays",
       [] {
         // The ring ends at 26 and the plate rises to 28, but the floor within the ring is another
         // face and stays at 20. A hole of 4, now 8 deep, remains: 16 * 8 * pi.
         const int body = MakePlate({.roundBosses = {{50, 30, 8, 6}}});
         Paste(body, MakeCylinder(4, 10), Transform::Translation({50, 30, 20}));
         return body;
       },
       {{{5, 5, 20}, Offset(8)}},
       168000 - 128 * kPi,
       168000 - 128 * kPi,
       8},
      {"floor level with its rim, with a hole into a shallower pocket",
       [] {
         // The floor is at 6 and rises to 20, so the left pocket is filled. The passage from x =
         // 40 to 60 stays and becomes a blind hole in the wall of the other pocket, which takes 20
         // * 6 * 6 away.
         const int body = MakePlate({.pockets = {{25, 30, 30, 40, 14}, {75, 30, 30, 40, 12}}});
         Paste(body, MakeBlock(20, 6, 6), Transform::Translation({40, 27, 10}));
         return body;
       },
       {{{25, 30, 6}, Offset(14)}},
       120000 - 30 * 40 * 12 - 20 * 6 * 6,
       120000 - 30 * 40 * 12 - 20 * 6 * 6,
       16},
      {"chamfered end below its shoulder",
       pin,
       {{{0, 0, 40}, Offset(-21)}, {{8.5, 0, 39.5}, Chamfered()}},
       kRefused,
       kRefused,
       6},
      {"end of a head past its neck", headed, {{{0, 0, 53}, Offset(-30.5)}}, 3240 * kPi, 3240 * kPi, 3},
      {"underside of a slotted head up to its end",
       [] {
         const int body = MakeTurned({{8, 0}, {8, 50}, {14, 50}, {14, 60}});
         Paste(body, MakeBlock(4, 40, 10), Transform::Translation({-2, -20, 54}));
         return body;
       },
       {{{0, 11, 50}, Offset(-10)}},
       slotted,
       slotted,
       7},
      {"shank thicker than its square head",
       [] {
         // The corners of the square are 8.49 from the axis, less than the new radius of 10. So
         // the shank ends in a full ring at 28, from where the head goes on with 6 of its height:
         // 2800 pi + 144 * 6.
         const int body = MakeCylinder(5, 30);
         Paste(body, MakeBlock(12, 12, 6), Transform::Translation({-6, -6, 28}), KYM::PasteType::Add);
         return body;
       },
       {{{5, 0, 14}, Offset(5)}},
       2800 * kPi + 864,
       2800 * kPi + 864,
       8},
      {"chamfer of a counterbore as wide as that is deep, and wider",
       [] {
         // The bevel leans by 45 degrees, so an offset of 8 * sqrt(0.5) shifts it by 8 along the
         // axis. It then goes from a radius of 18 in the top to 10 at the floor of the
         // counterbore, and the wall of 9 between them is used up.
         return MakeBored({{10, 0, 20}, {9, 0, 19}, {9, 0, 12}, {5, 0, 12}, {5, 0, 0}});
       },
       {{{9.5, 0, 19.5}, Offset(-8 * std::sqrt(0.5))}},
       32000 - 300 * kPi - Frustum(10, 18, 8),
       32000 - 300 * kPi - Frustum(10, 18, 8),
       9},
      {"end of a knob into what it stands on", knob, {{{0, 0, 29}, Offset(-22.5)}}, kRefused, 2016 * kPi, 5},
      {"end through a disc into a thicker shaft", disc, {{{0, 0, 45}, Offset(-30)}}, kRefused, 2485 * kPi, 7},
      {"end past a disc, just into a thicker shaft",
       [] {
         // The end stops at 16.5, half a unit inside the disc that ends at 17. It takes a hole of
         // 10 out of everything above: 50 from this disc, the whole neck with 1088, and 1800 from
         // the upper section. Of 7346 that leaves 4408.
         return MakeTurned(
             {{8, 0}, {8, 3}, {12, 3}, {12, 17}, {8, 17}, {8, 34}, {15, 34}, {15, 52}, {10, 52}, {10, 70}});
       },
       {{{0, 0, 70}, Offset(-53.5)}},
       kRefused,
       4408 * kPi,  // what the end has gone through is left as a ring
       11},
      {"shaft thicker than a collar with round edges",
       collar,
       {{{9, 0, 5}, Offset(6.5)}},
       kRefused,
       (2402.5 + 4500 + 810) * kPi - kTurn * ((1 - kPi / 4) * 15 - (5.0 / 6 - kPi / 4)),
       8},
      {"hole with a round mouth down a step",
       [&] { return lipped(70); },
       {{{75, 30, 10}, Moved(-40, 0, 0)}, {{76 - half / 2, 30, 29 + half / 2}, Blended()}},
       kRefused,
       Volume(lipped(30)),
       10},
      {"hole with a round mouth to the edge of a step",
       [&] { return lipped(70); },
       {{{75, 30, 10}, Moved(-14.5, 0, 0)}, {{76 - half / 2, 30, 29 + half / 2}, Blended()}},
       Volume(nicked()),
       Volume(nicked()),
       10},
      {"hole with a round mouth to where that meets another one",
       mouths,
       {{{35, 30, 5}, Moved(18.5, 0, 0)}, {{37 - half, 30, 18 + half}, Blended()}},
       Volume(mouths()) + inBothMouths,
       Volume(mouths()) + inBothMouths,
       10},
      {"pocket open to the side, whose round corner stays alone",
       [] {
         const int body = MakePlate({.pockets = {{50, 35, 20, 20, 10}}});
         EXPECT_TRUE(RoundEdges(body, {{0, 60, 10}}, 10));
         return body;
       },
       {{{50, 45, 15}, Moved(0, 20, 0)}},
       kRefused,
       113000 - (1 - kPi / 4) * 2000,
       11},
      {"shoulder past a groove", stepped, {{{12, 0, 40}, Offset(32)}}, 17000 * kPi, 17000 * kPi, 5},
      {"floor of a pocket up to the top", cut, {{{50, 30, 15}, Offset(5)}}, 120000, 120000, 6},
      {"shaft thinner than what its fillet rests on", shaft, {{{15, 0, 60}, Offset(-6)}}, kRefused, 7240 * kPi, 5},
      {"shaft thicker than its shoulder",
       chamfered,
       {{{10, 0, 20}, Offset(7)}, {{10 + inset, 0, 40 - inset}, Blended()}, {{9.25, 0, 0.75}, Chamfered()}},
       kRefused,
       38.5 * 289 * kPi + Frustum(15.5, 17, 1.5) + 9000 * kPi,
       6},
      {"top with round corners beneath a rail across it",
       railed,
       {{{80, 30, 20}, Offset(-2)},
        {{100 - corner, corner, 10}, Blended()},
        {{100 - corner, 60 - corner, 10}, Blended()}},
       131200 - 19 * corners,
       131200 - 19 * corners,
       18},
      {"side past a boss that hangs over it, with no film between them",
       [] {
         // The side goes back to x = 80, and the boss begins at 88. It is not cut: 80 * 60 * 20 +
         // 20 * 20 * 8 = 99200. The body is then two blocks that do not touch, which is why 12
         // faces are expected.
         const int body = MakeBlock();
         Paste(body, MakeBlock(20, 20, 8), Transform::Translation({88, 20, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{100, 30, 10}, Offset(-20)}},
       kRefused,
       99200,
       12},
      {"side of a block behind a rib as high",
       [&] { return ribbed(20); },
       {{{80, 40, 30}, Offset(-17)}},
       133300,
       133300,
       15},
      {"side of a block past a rib", [&] { return ribbed(12); }, {{{80, 40, 30}, Offset(-25)}}, 128580, 128580, 16},
      {"top of a block below a rib", [&] { return ribbed(12); }, {{{50, 40, 40}, Offset(-14)}}, 127080, 127080, 17},
      {"top of a block and a rib below another rib",
       [&] {
         // The rib at 60 is as high as the block and goes down with its top to 26. The one here
         // ends at 32 and keeps its height, so it stands out: 540 for the first and 1080 for the
         // second.
         const int body = ribbed(20);
         Paste(body, MakeBlock(6, 15, 12), Transform::Translation({45, 10, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{50, 40, 40}, Offset(-14)}},
       127620,
       127620,
       21},
      {"side of a block out from behind a rib as high",
       [&] { return ribbed(20, 23); },
       {{{63, 40, 30}, Offset(17)}},
       141800,
       141800,
       15},
      {"side of a block out from behind a rib",
       [&] { return ribbed(12, 23); },
       {{{63, 40, 30}, Offset(17)}},
       141080,
       141080,
       15},
      {"side of a rib past the end of a block",
       [&] { return ribbed(20); },
       {{{66, 15, 30}, Offset(20)}},
       147800,
       147800,
       15},
      {"front of a block with a ridge past the end of a rib that stands out past its corner",
       [&] {
         // The front goes from y = 25 to 7, past the rib's end at 10. The ridge on top ends in the
         // same plane and grows along to a length of 43, while the strip of the rib beyond x = 63
         // stays: 19780 + 774 + 900.
         const int body = ribbed(20, 23);
         Paste(body, MakeBlock(3, 25, 6), Transform::Translation({45, 25, 40}), KYM::PasteType::Add);
         return body;
       },
       {{{50, 25, 30}, Offset(18)}},
       141454,
       141454,
       19},
      {"front of a block past the end of a higher rib",
       [&] { return ribbed(25); },
       {{{50, 25, 30}, Offset(18)}, {{73, 25, 30}, Offset(18)}},
       154850,
       154850,
       16},
      {"front of a block on one side of a higher rib",
       [&] { return ribbed(25); },
       {{{50, 25, 30}, Offset(18)}},
       149450,
       149450,
       18},
      {"side of a block up to a rib and past it",
       [&] { return ribbed(12, 15); },
       {{{55, 40, 30}, Offset(25)}},
       141080,
       141080,
       15},
      {"one underside of a bar that stands out over both sides of a plate, past that",
       [] {
         // The bar stands out at the front and at the back, and its two undersides lie in one
         // plane. Only the front one goes down, from 20 to -5, past the plate's own underside:
         // 136000 + 20 * 10 * 25.
         const int body = MakeBlock();
         Paste(body, MakeBlock(20, 80, 10), Transform::Translation({40, -10, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{50, -5, 20}, Offset(25)}},
       141000,
       141000,
       16},
      {"underside of a lug that stands out over one side of a plate, past that",
       [] {
         const int body = MakeBlock();
         Paste(body, MakeBlock(20, 40, 10), Transform::Translation({40, -10, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{50, -5, 20}, Offset(25)}},
       133000,
       133000,
       14},
      {"top of a plate up to that of a cylinder that stands out over its side",
       [] {
         const int body = MakeBlock();
         Paste(body, MakeCylinder(8, 10), Transform::Translation({50, 60, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{50, 10, 20}, Offset(10)}},
       180000 + 320 * kPi,
       180000 + 320 * kPi,
       8},
      {"one top of a plate past a round foot at its corner, with another top behind a bar",
       [] {
         // The foot of 8 has its axis on the corner, so a quarter of it stands on the plate and is
         // swallowed. The other three quarters hang beside the plate and stay: 0.75 * 64 * 5 * pi
         // = 240 pi. The top behind the bar keeps its height.
         const int body = MakeBlock();
         Paste(body, MakeBlock(20, 80, 30), Transform::Translation({40, -10, 20}), KYM::PasteType::Add);
         Paste(body, MakeCylinder(8, 5), Transform::Translation({0, 0, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{30, 50, 20}, Offset(10)}},
       192000 + 240 * kPi,
       192000 + 240 * kPi,
       17},
      {"bore past its keyway",
       [] {
         // The corners of the keyway are sqrt(13 * 13 + 3 * 3) = 13.34 from the axis, so a bore of
         // 14 takes in all of it, and a plain ring with four faces is left.
         const int body = MakeCylinder(30, 20);
         Paste(body, MakeCylinder(10, 20), {});
         Paste(body, MakeBlock(13, 6, 20), Transform::Translation({0, -3, 0}));
         return body;
       },
       {{{-10, 0, 10}, Offset(-4)}},
       20 * (900 - 196) * kPi,
       20 * (900 - 196) * kPi,
       4},
      {"shaft past a key as long as it",
       [] {
         const int body = MakeCylinder(10, 20);
         Paste(body, MakeBlock(13, 6, 20), Transform::Translation({0, -3, 0}), KYM::PasteType::Add);
         return body;
       },
       {{{-10, 0, 10}, Offset(4)}},
       20 * 196 * kPi,
       20 * 196 * kPi,
       3},
      {"top of a block past a pillar that stands partly beside it",
       [] {
         // The top rises to 45, past the pillar's end at 40. The half of the pillar over the block
         // is gone, the half beyond x = 50 still stands from 20 to 40: 120000 + 75000 + 10 * 20 *
         // 20.
         const int body = MakeBlock();
         Paste(body, MakeBlock(50, 60, 10), Transform::Translation({0, 0, 20}), KYM::PasteType::Add);
         Paste(body, MakeBlock(20, 20, 20), Transform::Translation({40, 20, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{20, 5, 30}, Offset(15)}},
       199000,
       199000,
       12},
      {"top of a block past a round pillar at its corner",
       [] {
         const int body = MakeBlock();
         Paste(body, MakeBlock(50, 30, 10), Transform::Translation({0, 0, 20}), KYM::PasteType::Add);
         Paste(body, MakeCylinder(8, 20), Transform::Translation({50, 30, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{20, 5, 30}, Offset(15)}},
       157500 + 960 * kPi,
       157500 + 960 * kPi,
       11},
      {"side of a block past the end of a lower one and into a third",
       [] {
         const int body = MakeBlock();
         Paste(body, MakeBlock(16, 10, 20), Transform::Translation({16, 14, 15}), KYM::PasteType::Add);
         Paste(body, MakeBlock(13, 12, 10), Transform::Translation({20, 19, 15}), KYM::PasteType::Add);
         Paste(body, MakeBlock(20, 9, 15), Transform::Translation({36, 15, 15}), KYM::PasteType::Add);
         return body;
       },
       {{{32, 16, 22}, Offset(5)}},
       kRefused,
       125240,
       21},
      {"front of a block past a drilled boss that stands half out of its end",
       [] {
         // The boss reaches from y = 21 to 27 and its hole from 22.5 to 25.5. The front goes from
         // 20 to 23, so it passes the edge of both, and does so just where the block's end at x =
         // 68 runs through them.
         const int body = MakePlate({.bosses = {{54, 27, 28, 14, 8}}});
         Paste(body, MakeCylinder(3, 9), Transform::Translation({69, 24, 15}), KYM::PasteType::Add);
         Paste(body, MakeCylinder(1.5, 40), Transform::Translation({69, 24, -5}));
         return body;
       },
       {{{50, 20, 25}, Offset(-3)}},
       122380.10746,
       122380.10746,
       14},
      {"boss from the wall of a tray onto a hole in its floor",
       [] {
         // The boss goes from x = 12 to 15 and then reaches to 19, over the hole that begins at
         // 17. Both modes refuse this, so the count of faces is never read.
         const int body = MakePlate({.pockets = {{50, 30, 80, 40, 15}}});
         Paste(body, MakeCylinder(4, 11), Transform::Translation({12, 30, 4}), KYM::PasteType::Add);
         Paste(body, MakeCylinder(3, 30), Transform::Translation({20, 30, -5}));
         return body;
       },
       {{{16, 30, 10}, Moved(3, 0, 0)}},
       kRefused,
       kRefused,
       0},
      {"wall of a tray away from a boss that a hole has cut",
       [] {
         // The boss of 7 reaches down to y = 9. The wall goes from 10 to 8 and so comes clear of
         // it, and the boss has to close round behind.
         const int body = MakePlate({.pockets = {{50, 30, 80, 40, 15}}});
         Paste(body, MakeCylinder(7, 14), Transform::Translation({40, 16, 4}), KYM::PasteType::Add);
         Paste(body, MakeCylinder(3, 40), Transform::Translation({40, 16, -5}));
         Paste(body, MakeCylinder(5, 40), Transform::Translation({34, 21, -5}));
         return body;
       },
       {{{70, 10, 10}, Offset(-2)}},
       70366.98566,
       70366.98566,
       15},
      {"side past a boss that gets higher",
       [] {
         return MakePlate({.bosses = {{80, 30, 10, 10, 10}}});
       },
       {{{100, 30, 10}, Offset(-40)}, {{80, 30, 30}, Offset(5)}},
       kRefused,
       72000,
       6},
      {"side of a pocket away from a corner that a hole had cut off",
       [&] { return tray(10); },
       {{{10, 30, 10}, Offset(-0.5)}},
       Volume(tray(9.5)),
       Volume(tray(9.5)),
       15},
      {"side of a pocket over the hole in a boss",
       [&] { return bossed(10); },
       {{{10, 40, 10}, Offset(1)}},
       Volume(bossed(11)),
       Volume(bossed(11)),
       16},
      {"side of a pocket over a slot that it had cut",
       [&] { return crossed(62); },
       {{{62, 15, 15}, Offset(-18)}, {{62, 45, 15}, Offset(-18)}},
       Volume(crossed(80)),
       Volume(crossed(80)),
       15},
      {"side of a pocket away from a slot",
       [&] { return crossed(62); },
       {{{62, 15, 15}, Offset(12)}, {{62, 45, 15}, Offset(12)}},
       Volume(crossed(50)),
       Volume(crossed(50)),
       15},
      {"side of a wedge, as a hole gets narrower behind which that would meet the side of the plate",
       [&] { return notched(15, 0); },
       {{{14, 15, 27}, Offset(1.3)}, {{5 + 15 * std::sqrt(0.5), 5, 5 + 15 * std::sqrt(0.5)}, Offset(1.3)}},
       Volume(notched(13.7, 1.3)),
       Volume(notched(13.7, 1.3)),
       16},
      {"wall away from a boss, so far that it would meet the rib there beside that",
       [&] { return propped(15); },
       {{{15, 5, 20}, Offset(-2.8)}},
       Volume(propped(12.2)),
       Volume(propped(12.2)),
       14},
      {"head of a bolt past the section with its pin",
       [&] { return bolt(20, 40); },
       {{{0, 17, 20}, Offset(40)}},
       Volume(bolt(60, 40)),
       Volume(bolt(60, 40)),
       6},
      {"head of a bolt past a section and its pin",
       [&] { return bolt(20, 56); },
       {{{0, 17, 20}, Offset(40)}},
       Volume(bolt(60, 56)),
       Volume(bolt(60, 56)),
       6},
      {"ground of a channel past a hole in one side", channel, {{{30, 30, 8}, Offset(22)}}, kRefused, 113748.67259, 12},
      {"hole in one side of a channel under its ground",
       channel,
       {{{57, 34, 20}, Moved(0, 0, -14)}},
       kRefused,
       47748.67259,
       12},
      {"floor past a bore", MakeBoredBox, floor, kRefused, 76666.69535, 25},
      {"bottom into the fillet of a boss",
       [] {
         const int body = MakePlate({.roundBosses = {{40, 30, 10, 15}}});
         EXPECT_TRUE(RoundEdges(body, {{50, 30, 20}}, 2));
         return body;
       },
       {{{5, 5, 0}, Offset(-21)}},
       foot,
       foot,
       4},
      {"end past a hole and a pocket, level with a boss",
       [] {
         return MakePlate({.holes = {{10, 40, 4}}, .pockets = {{15, 15, 10, 10, 5}}, .bosses = {{40, 30, 20, 30, 8}}});
       },
       {{{0, 30, 10}, Offset(-30)}},
       88800,
       88800,
       10},
      {"side of a boss over a pocket, level with the end",
       [] {
         // The side of the boss goes over the pocket, and the pocket is not closed: it runs up
         // through the boss and is 5 + 8 = 13 deep. 120000 + 50 * 30 * 8 - 8 * 8 * 13 = 131168.
         return MakePlate({.pockets = {{10, 30, 8, 8, 5}}, .bosses = {{40, 30, 20, 30, 8}}});
       },
       {{{30, 30, 24}, Offset(30)}},
       131168,
       131168,
       15},
      {"wall of a window level with a boss, past a hole and beside another boss, which stays",
       [] {
         // The wall goes from y = 20 to 50, where the long boss begins. The hole has its axis in
         // the window's side at x = 40, so the half of it outside the window stays, 90 pi. The
         // boss at 75 is not in the way and keeps its 1000.
         const int body = MakePlate({.holes = {{40, 30, 3}}, .bosses = {{75, 35, 10, 10, 10}}});
         Paste(body, MakeBlock(10, 10, 30), Transform::Translation({40, 10, -5}));
         Paste(body, MakeBlock(20, 80, 15), Transform::Translation({10, -10, 10}));
         Paste(body, MakeBlock(30, 10, 10), Transform::Translation({40, 50, 20}), KYM::PasteType::Add);
         EXPECT_TRUE(RoundEdges(body, {{45, 20, 0}}, 1));
         return body;
       },
       {{{45, 20, 10}, Offset(-30)}, {{45, 21 - half / 2, 1 - half / 2}, Blended()}},
       kRefused,
       104000 - 90 * kPi - 10 * (1 - kPi / 4),
       25},
      {"end with round corners, level with a boss",
       [] {
         const int body = MakePlate({.bosses = {{40, 30, 20, 30, 8}}});
         EXPECT_TRUE(RoundEdges(body, {{0, 0, 10}, {0, 60, 10}}, 5));
         return body;
       },
       {{{0, 30, 10}, Offset(-30)}, {{corner, corner, 10}, Blended()}, {{corner, 60 - corner, 10}, Blended()}},
       88800 - 10 * corners,
       88800 - 10 * corners,
       12},
      {"end with round corners into a pocket",
       [] {
         // The end goes to x = 35, which lies within the pocket from 30 to 50. The pocket loses
         // its own end wall and is open there: 65 * 60 * 20 - 15 * 30 * 8 = 74400, less two round
         // corners 20 high.
         const int body = MakePlate({.pockets = {{40, 30, 20, 30, 8}}});
         EXPECT_TRUE(RoundEdges(body, {{0, 0, 10}, {0, 60, 10}}, 5));
         return body;
       },
       {{{0, 30, 10}, Offset(-35)}, {{corner, corner, 10}, Blended()}, {{corner, 60 - corner, 10}, Blended()}},
       kRefused,
       74400 - 10 * corners,
       12},
      {"pocket out through a round edge, which is round at its floor, too",
       [] {
         // The pocket's wall goes from y = 10 to -5, so the pocket opens to the front and takes 20
         // * 30 * 5 away. The edge stays round along its whole length of 100, also where it now
         // lies at the pocket's floor, hence 4 * 100 * (1 - pi / 4).
         const int body = MakePlate({.pockets = {{50, 20, 20, 20, 5}}});
         EXPECT_TRUE(RoundEdges(body, {{50, 0, 20}}, 2));
         return body;
       },
       {{{50, 10, 17}, Offset(-15)}},
       kRefused,
       117000 - 400 * (1 - kPi / 4),
       13},
      {"wall of a step amid the round mouth of a hole",
       [] {
         // The step ends on the hole's axis. Half of the bore is then 20 high and half 14, which
         // is 25 * 17 * pi = 425 pi. Half of the round mouth goes over to the lower level, so
         // together there is still one full turn of it.
         const int body = MakeProfile({{0, 0}, {100, 0}, {100, 14}, {50, 14}, {50, 20}, {0, 20}});
         Paste(body, MakeCylinder(5, 30), Transform::Translation({30, 30, -5}));
         EXPECT_TRUE(RoundEdges(body, {{25, 30, 20}}, 1));
         return body;
       },
       {{{50, 10, 17}, Offset(-20)}},
       94800 - 425 * kPi - kTurn * (35.0 / 6 - 1.5 * kPi),
       94800 - 425 * kPi - kTurn * (35.0 / 6 - 1.5 * kPi),
       12},
      {"end past a hole, with the wall of a pocket beside that looks the other way",
       [] {
         return MakePlate({.holes = {{20, 45, 4}}, .pockets = {{52, 12, 80, 14, 8}}});
       },
       {{{0, 30, 10}, Offset(-30)}, {{12, 12, 16}, Offset(30)}},
       78400,
       78400,
       11},
      {"side of a boss past a pocket",
       [] {
         return MakePlate({.pockets = {{70, 30, 10, 10, 5}}, .bosses = {{30, 30, 20, 20, 10}}});
       },
       {{{40, 30, 25}, Offset(50)}},
       132500,
       132500,
       16},
      {"wall of a pocket past a deeper one",
       [] {
         return MakePlate({.pockets = {{70, 30, 20, 20, 5}, {30, 30, 10, 10, 10}}});
       },
       {{{60, 30, 17}, Offset(-50)}},
       112500,
       112500,
       16},
      {"side of a boss, until its round corners would overlap",
       [] {
         // The boss would be 20 - 13 = 7 wide, less than the 4 + 4 of two round corners side by
         // side. There is no shape for this, and it is refused also where repairs are allowed.
         const int body = MakePlate({.bosses = {{40, 30, 20, 30, 10}}});
         EXPECT_TRUE(RoundEdges(body, {{30, 15, 25}, {30, 45, 25}, {50, 15, 25}, {50, 45, 25}}, 4));
         return body;
       },
       {{{50, 30, 25}, Offset(-13)},
        {{50 - 4 * (1 - std::sqrt(0.5)), 15 + 4 * (1 - std::sqrt(0.5)), 25}, Blended()},
        {{50 - 4 * (1 - std::sqrt(0.5)), 45 - 4 * (1 - std::sqrt(0.5)), 25}, Blended()}},
       kRefused,
       kRefused,
       0},
      {"wall of a pocket past a deeper one and a boss",
       [] {
         // The pocket comes to reach from 10 to 90. The boss stands between y = 32 and 42, within
         // the pocket's width, and goes; the deeper pocket keeps its floor at 5: 120000 - 80 * 34
         // * 10 - 10 * 6 * 5.
         return MakePlate({.pockets = {{25, 30, 30, 34, 10}, {65, 19, 10, 6, 15}}, .bosses = {{65, 37, 10, 10, 6}}});
       },
       {{{40, 30, 15}, Offset(-50)}},
       kRefused,
       92500,
       16},
      {"side of a boss over a window that gets narrower below, which would close it",
       [] {
         const int body = MakePlate({.bosses = {{30, 30, 20, 40, 10}}});
         Paste(body, MakeProfile({{58, 0}, {62, 0}, {65, 20}, {55, 20}}, 10), Transform::Translation({0, 25, 0}));
         return body;
       },
       {{{40, 30, 25}, Offset(50)}},
       kRefused,
       146600,
       16},
      {"end amid a slot",
       [] {
         // The end stops at x = 30, halfway along the slot. Left are 10 * 8 * 20 of its straight
         // part and the half circle at 40, 8 * 20 * pi.
         const int body = MakePlate({.holes = {{20, 30, 4}, {40, 30, 4}}});
         Paste(body, MakeBlock(20, 8, 30), Transform::Translation({20, 26, -5}));
         return body;
       },
       {{{0, 30, 10}, Offset(-30)}},
       84000 - 1600 - 160 * kPi,
       84000 - 1600 - 160 * kPi,
       10},
      {"side of a boss over a hole before its middle, up to a wall",
       [] {
         // The boss reaches the wall at x = 5 and covers the hole at 15, which goes on up through
         // it: 16 * 28 * pi = 448 pi. Of the boss's side nothing is left, as it meets the wall,
         // which is just as high.
         const int body = MakePlate({.holes = {{15, 30, 4}}, .bosses = {{40, 30, 20, 30, 8}}});
         Paste(body, MakeBlock(5, 60, 8), Transform::Translation({0, 0, 20}), KYM::PasteType::Add);
         return body;
       },
       {{{30, 30, 24}, Offset(25)}},
       133200 - 448 * kPi,
       133200 - 448 * kPi,
       13},
  };
  for (const auto& c : cases)
    for (const bool isRepaired : {false, true}) {
      // Change works on the body itself, so the second mode needs a new one. The points in the
      // table are places before the change and must be looked up before it, too.
      const int body = c.make();
      const std::string before = Dump(body);
      std::vector<Wish> wishes;
      for (const auto& [place, change] : c.changes) wishes.push_back({FaceAt(body, place), change});
      KYM_FACE_change_o_s options;
      options.distantClashes = isRepaired ? KYM::DistantClashes::Repair : KYM::DistantClashes::Refuse;
      const int code = Change(wishes, nullptr, &options);
      const double volume = isRepaired ? c.repaired : c.volume;
      // Both sides are yes or no, so this fails for an error that was not expected as well as for
      // a success that was not. The mode is printed after the name as 0 or 1.
      EXPECT_EQ(volume == kRefused, code != 0) << c.what << isRepaired;
      if (volume == kRefused) {
        EXPECT_EQ(before, Dump(body)) << c.what;
        // The body is as it was, so neither the volume nor the number of faces in the table
        // belongs to it.
        continue;
      }
      int faces = 0;
      EXPECT_NEAR(volume, Volume(body), 1e-3) << c.what << isRepaired;
      EXPECT_EQ(0, BX_BODY_ask_faces(body, &faces, nullptr));
      EXPECT_EQ(c.faces, faces) << c.what << isRepaired;
    }
}

// One that gets nearly as steep as the shaft does not reach the next section any more.
TEST_F(Passing, RunsNoConeOnInPlaceOfTheNextSection) {
  // The cone leans by 45 degrees, from 13 at height 12 to 9 at 16. At 0.05 from the axis it
  // changes by less than 0.91 over the 18 up to the end, and by about 0.8 over the 16 down to the
  // foot. Whichever of its edges is held, it can not bridge the 4 between the sections, and the
  // change must be refused.
  for (const Vec3& foot : {Vec3{13, 0, 12}, Vec3{9, 0, 16}}) {
    const int body = MakeTurned({{13, 0}, {13, 12}, {9, 16}, {9, 30}});
    const std::string before = Dump(body);
    EXPECT_NE(0, Change({{FaceAt(body, {11, 0, 14}), Tapered({0, 0, 1}, 0.05, EdgeAt(body, foot))}})) << foot.z;
    EXPECT_EQ(before, Dump(body)) << foot.z;
  }
}

// However the body lies: no fillet runs on over an edge that was sharp.
TEST_F(Passing, ComesLevelWithAPadBesideAFillet) {
  // The pad hides the front edge from x = 20 to 40, so the fillet ends there. When the top comes
  // up by 4 and is level with the pad, the front edge is one line of 60, but only the 20 that were
  // round may be round: 20 * 16 * (1 - pi / 4) less than the block of 57600.
  for (const double turn : {0.0, kPi}) {
    const int body = MakeBlock(60, 40, 20);
    Paste(body, MakeBlock(20, 10, 4), Transform::Translation({20, 0, 20}), KYM::PasteType::Add);
    EXPECT_TRUE(RoundEdges(body, {{10, 0, 20}}, 4));
    const Transform lying = Transform::Rotation({}, {1, 0, 0}, turn);
    MoveBody(body, lying);
    const double inset = 4 - std::sqrt(8);
    EXPECT_EQ(0, Change({{FaceAt(body, lying.Point({10, 30, 20})), Offset(4)},
                         {FaceAt(body, lying.Point({10, inset, 20 - inset})), Blended()}}));
    EXPECT_NEAR(57600 - 20 * 16 * (1 - kPi / 4), Volume(body), 1e-3) << turn;
  }
}

// Ribs between a hub and a rim: joined one after the other, one away again though both rooms beside it have holes, the
// other one level with the rim.
TEST_F(Passing, LetsRibsStandBetweenRoundWalls) {
  // A wheel with its rim from 52 to 60, its hub up to 16 and its web up to 8. The rib goes from x
  // = 13 to 55 and starts at 7, so it runs 3 into both walls and 1 into the web, and no gap is
  // left along the round walls.
  const int body = MakeTurned({{60, 0}, {60, 24}, {52, 24}, {52, 8}, {16, 8}, {16, 28}});
  for (const double y : {-34, 34}) Paste(body, MakeCylinder(5, 20), Transform::Translation({0, y, -5}));
  const double bare = Volume(body);
  const Transform out = Transform::Translation({13, -2, 7});
  Paste(body, MakeBlock(42, 4, 13), out, KYM::PasteType::Add);
  const double rib = Volume(body) - bare;
  Paste(body, MakeBlock(42, 4, 13), out.Then(Transform::Rotation({}, kUp, kPi)), KYM::PasteType::Add);
  EXPECT_NEAR(bare + 2 * rib, Volume(body), 1e-3);
  const int faces[] = {FaceAt(body, {-30, 0, 20}), FaceAt(body, {-30, 2, 15}), FaceAt(body, {-30, -2, 15})};
  // The rib is gone when its top and both of its sides are deleted together. Its room must close
  // over the web, though the web there has a hole on either side of it.
  EXPECT_EQ(0, KYM_FACE_delete(3, faces, nullptr, nullptr));
  EXPECT_NEAR(bare + rib, Volume(body), 1e-3);
  EXPECT_EQ(0, Change({{FaceAt(body, {30, 0, 20}), Moved(0, 0, 4)}}));
  // All walls round the rib are upright, so its volume goes with its height over the web: it was
  // 20 - 8 = 12 high and is now 24 - 8 = 16.
  EXPECT_NEAR(bare + rib * 16 / 12, Volume(body), 1e-3);
}

// As if the rim had been higher.
TEST_F(Passing, LetsARibStandOutOverARimThatLeans) {
  // A cup whose inner wall leans out by 1 in 10 from a floor at 5. The rib is longer than the room
  // and is cut to length by the wall, so it gets longer as it gets higher.
  const auto make = [](double rim, double rib) {
    const int body = MakeTurned({{45, 0}, {45, rim}, {36 + (rim - 5) / 10, rim}, {36, 5}});
    Paste(body, MakeBlock(80, 4, rib - 4), Transform::Translation({-40, -2, 4}), KYM::PasteType::Add);
    return body;
  };
  const int body = make(24, 18);
  const double before = Volume(body);
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  EXPECT_EQ(0, Change({{FaceAt(body, {0, 0, 18}), Moved(0, 0, 10)}}, nullptr, &options));
  // The rib at 28 stands out over the rim at 24. There it has to end on the wall's cone, drawn on
  // above the rim. A cup with a rim of 40 shows what that adds, and as the cups differ, only the
  // gain of each is compared.
  EXPECT_NEAR(Volume(make(40, 28)) - Volume(make(40, 18)), Volume(body) - before, 1e-4);
}

TEST_F(Passing, LetsABoreGoAsideFromAnotherOne) {
  const auto make = [](double radius, double x) {
    const int body = MakeBlock(60, 60, 50);
    const Transform lying = Transform::Rotation({}, {1, 0, 0}, -kPi / 2).Then(Transform::Translation({30, 0, 25}));
    Paste(body, MakeCylinder(8, 60), lying);
    Paste(body, MakeCylinder(radius, 50), Transform::Translation({x, 30, 0}));
    return body;
  };
  for (const double radius : {5.0, 8.0, 9.0})
    for (const double way : {0.5, 3.5, 10.0, 18.0}) {
      const int body = make(radius, 30);
      std::vector<Wish> wishes;
      for (const double z : {5.0, 45.0}) {
        const int wall = FaceAt(body, {30 + radius, 30, z});
        // A bore thinner than the one across it, or as thick, is cut in two, and its parts above
        // and below are separate faces. One of 9 stays in one piece, both points find the same
        // face, and that may be named only once.
        if (wishes.empty() || wishes[0].face != wall) wishes.push_back({wall, Moved(way, 0, 0)});
      }
      EXPECT_EQ(0, Change(wishes)) << radius << " by " << way;
      EXPECT_NEAR(Volume(make(radius, 30 + way)), Volume(body), 1e-4) << radius << " by " << way;
    }
}

// A boss or a hole gets so thin that it stands clear of what it had run into.
TEST_F(Passing, LetsWhatGetsThinStandAlone) {
  // The wall that changes stands at x = 80 in all three. The first boss shrinks from 8 to 1 and
  // ends at 79, clear of the other that reaches to 78; the second comes clear of a hole that ends
  // at 77. They must close to full circles again, though part of their wall had never been there.
  const auto boss = [](int body, double x, double radius) {
    Paste(body, MakeCylinder(radius, 14), Transform::Translation({x, 30, 20}), KYM::PasteType::Add);
  };
  const auto hole = [](int body, double x, double radius) {
    Paste(body, MakeCylinder(radius, 60), Transform::Translation({x, 30, -5}));
  };
  const auto besideAnother = [&](double radius) {
    const int body = MakeBlock();
    boss(body, 67, 11), boss(body, 80, radius);
    return body;
  };
  const auto atAHole = [&](double radius) {
    const int body = MakeBlock();
    boss(body, 80, radius), hole(body, 67, 10);
    return body;
  };
  const auto underABoss = [&](double radius) {
    // The hole is cut before the boss is put on, so the boss closes it from above. At 7 it reaches
    // to 87 and comes out beside the boss, which ends at 84; at 2 it lies wholly beneath and is
    // blind.
    const int body = MakeBlock();
    hole(body, 80, radius), boss(body, 72, 12);
    return body;
  };
  const struct {
    const char* what;
    std::function<int(double)> make;
    double height, from, to;  // of the wall, and its radius
  } cases[] = {{"boss with one level top for it and another one", besideAnother, 26, 8, 1},
               {"boss cut by a hole", atAHole, 26, 9, 1},
               {"hole that had come out beside a boss", underABoss, 10, 7, 2}};
  for (const auto& c : cases) {
    const int body = c.make(c.from);
    // An offset counts away from the material. That makes a boss thicker but a hole narrower, so
    // the same change of radius needs the other sign for a hole. The height tells them apart: the
    // walls of the bosses are picked at 26, above the plate, that of the hole at 10.
    const double outwards = c.height > 20 ? 1 : -1;
    EXPECT_EQ(0, Change({{FaceAt(body, {80 + c.from, 30, c.height}), Offset(outwards * (c.to - c.from))}})) << c.what;
    const int anew = c.make(c.to);
    EXPECT_NEAR(Volume(anew), Volume(body), 1e-6) << c.what;
    EXPECT_EQ(CountFaces(anew), CountFaces(body)) << c.what;
  }
}

TEST_F(Passing, LetsAWindowLeaveAHoleThatHadCutItsCorner) {
  const auto make = [](double x) {
    const int body = MakeBlock();
    Paste(body, MakeBlock(12, 15, 20), Transform::Translation({x, 25.5, 0}));
    Paste(body, MakeCylinder(7, 20), Transform::Translation({51, 20, 0}));
    return body;
  };
  // The corner (53, 25.5) is 5.85 from the axis of the hole of 7. After 2 it is 6.80 away and
  // still cut off; after 2.6 it is 7.17 away and just free, and has to be made anew; after 5 it is
  // well clear.
  for (const double way : {2.0, 2.6, 5.0}) {
    const int body = make(53), anew = make(53 + way);
    std::vector<Wish> wishes;
    for (const Vec3& p : {Vec3{53, 33, 5}, {65, 33, 5}}) wishes.push_back({FaceAt(body, p), Moved(way, 0, 0)});
    EXPECT_EQ(0, Change(wishes)) << way;
    EXPECT_NEAR(Volume(anew), Volume(body), 1e-6) << way;
    EXPECT_EQ(CountFaces(anew), CountFaces(body)) << way;
  }
}

// Both had cut into it, and come to stand close before it.
TEST_F(Passing, LeavesARoundEdge) {
  const auto makeScrewed = [](double x) {
    const int body = MakeFilletBlock(2);
    Paste(body, MakeCylinder(3, 20), Transform::Translation({x, 30, 0}));
    Paste(body, MakeCylinder(6, 5), Transform::Translation({x, 30, 15}));
    return body;
  };
  const int screwed = makeScrewed(93);
  std::vector<Wish> wishes;
  for (const Vec3& p : {Vec3{90, 30, 5}, {87, 30, 17}, {88.5, 30, 15}})
    wishes.push_back({FaceAt(screwed, p), Moved(-1.5, 0, 0)});
  EXPECT_EQ(0, Change(wishes));
  EXPECT_NEAR(Volume(makeScrewed(91.5)), Volume(screwed), 1e-6);

  const auto makePocket = [](double side) {
    const int body = MakeBlock(side);
    EXPECT_TRUE(RoundEdges(body, {{side, 30, 20}}, 2));
    // The pocket ends at x = 99 and the round edge begins at 98, so it is cut. When the side has
    // moved to 101.5 the edge begins at 99.5, half a unit beyond the pocket, and has to run
    // through without a gap.
    Paste(body, MakeBlock(12, 20, 5), Transform::Translation({87, 20, 15}));
    return body;
  };
  const int pocket = makePocket(100);
  EXPECT_EQ(0, Change(WithBlends(pocket, {FaceAt(pocket, {100, 5, 10}), Moved(1.5, 0, 0)})));
  EXPECT_NEAR(Volume(makePocket(101.5)), Volume(pocket), 1e-6);
}

// Part of its edge still lies on the corner.
TEST_F(Passing, LeavesABossThatStandsOutOverARoundCorner) {
  const auto make = [](double radius) {
    const int body = MakeBlock(60, 40, 20);
    EXPECT_TRUE(RoundEdges(body, {{60, 40, 10}}, radius));
    Paste(body, MakeBlock(6, 6, 5), Transform::Translation({53, 36, 20}), KYM::PasteType::Add);
    return body;
  };
  const int body = make(8);
  // The corner's axis is at (52, 32), and the point is 4.8 and 6.4 from that, which makes 8, the
  // radius. With 5 the axis moves to (55, 35) and the corner fills out further beneath the boss,
  // whose underside there has to get smaller.
  EXPECT_EQ(0, Change({{FaceAt(body, {56.8, 38.4, 10}), Blended(5)}}));
  EXPECT_NEAR(Volume(make(5)), Volume(body), 1e-6);
}

// Above the arm the eye goes all round, and does not end where its lower part goes over into the sides of the arm.
TEST_F(Passing, LetsAHoleOfAnArmCutTheEyeThatStandsHigher) {
  const auto make = [](double x) {
    const int body = MakeBlock(50, 20, 8);
    Paste(body, MakeCylinder(10, 16), Transform::Translation({50, 10, 0}), KYM::PasteType::Add);
    Paste(body, MakeCylinder(3, 20), Transform::Translation({x, 10, -2}));
    return body;
  };
  const int body = make(34);
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  // The hole's axis goes from 34 to 42, so its wall reaches to 45 and crosses the eye, which
  // begins at 40. Up to 8 it cuts arm and eye alike, but above the arm it has to cut the eye
  // alone, up to 16.
  EXPECT_EQ(0, Change({{FaceAt(body, {37, 10, 4}), Moved(8, 0, 0)}}, nullptr, &options));
  EXPECT_NEAR(Volume(make(42)), Volume(body), 1e-6);
}

// The plane of the bevel would go on above the top.
TEST_F(Passing, LeavesABevelledEdge) {
  const auto make = [](int type, double x, double side = 100, double width = 10) {
    const int body = MakeProfile({{0, 0}, {side, 0}, {side, 17}, {side - 3, 20}, {0, 20}});
    Paste(body, MakeBlock(width, 20, 8), Transform::Translation({x - width, 20, 16}), type);
    return body;
  };
  for (const int type : {KYM::PasteType::Add, KYM::PasteType::Subtract}) {
    // One tool makes a pad or a pocket: it goes from 16 to 24, and so ends 4 above the top or has
    // its floor 4 below it. The bevel passes x = 98.5 at a height of 18.5, so a wall there goes
    // from 18.5 up to 24 or down to 16, and low, 21 or 17, lies within it both times.
    const double end = type == KYM::PasteType::Add ? 24 : 16, low = (end + 18) / 2;
    for (const double by : {2.0, 9.0}) {
      // Three ways to the same freedom: the first body moves the whole pad or pocket back, the
      // second only its outer wall, so that it gets narrower, and the third moves the side of the
      // plate away with its bevel. At 2 the wall comes to stand at 96.5, only 0.5 short of the
      // bevel; at 9 the second body keeps a width of 1.
      const int block = make(type, 98.5), wall = make(type, 98.5), side = make(type, 98.5);
      std::vector<Wish> wishes;
      for (const Vec3& p : {Vec3{98.5, 30, low}, {88.5, 30, low}, {93, 20, low}, {93, 40, low}, {93, 30, end}})
        wishes.push_back({FaceAt(block, p), Moved(-by, 0, 0)});
      EXPECT_EQ(0, Change(wishes)) << type << ' ' << by;
      EXPECT_NEAR(Volume(make(type, 98.5 - by)), Volume(block), 1e-6) << type << ' ' << by;
      EXPECT_EQ(0, Change({{FaceAt(wall, {98.5, 30, low}), Moved(-by, 0, 0)}})) << type << ' ' << by;
      EXPECT_NEAR(Volume(make(type, 98.5 - by, 100, 10 - by)), Volume(wall), 1e-6) << type << ' ' << by;
      EXPECT_EQ(0,
                Change({{FaceAt(side, {100, 5, 10}), Moved(by, 0, 0)}, {FaceAt(side, {98.5, 5, 18.5}), Chamfered()}}))
          << type << ' ' << by;
      EXPECT_NEAR(Volume(make(type, 98.5, 100 + by)), Volume(side), 1e-6) << type << ' ' << by;
    }
  }
}

TEST_F(Passing, LeavesASideThatHardlyLeans) {
  const auto make = [](int type, double x) {
    // The side goes back by 1.6 over a height of 19, so the wall at 98.5 crosses it at a height of
    // about 18.8. That is nearly parallel: a small shift of the wall moves the crossing a long way
    // up or down.
    const int body = MakeProfile({{0, 0}, {100, 0}, {100, 1}, {98.4, 20}, {0, 20}});
    Paste(body, MakeBlock(10, 20, 8), Transform::Translation({x - 10, 20, 16}), type);
    return body;
  };
  for (const int type : {KYM::PasteType::Add, KYM::PasteType::Subtract}) {
    const double end = type == KYM::PasteType::Add ? 24 : 16, low = (end + 18) / 2;
    const int body = make(type, 98.5);
    std::vector<Wish> wishes;
    for (const Vec3& p : {Vec3{98.5, 30, low}, {88.5, 30, low}, {93, 20, low}, {93, 40, low}, {93, 30, end}})
      wishes.push_back({FaceAt(body, p), Moved(-5, 0, 0)});
    EXPECT_EQ(0, Change(wishes)) << type;
    EXPECT_NEAR(Volume(make(type, 93.5)), Volume(body), 1e-6) << type;
  }
}

// Aslant in the edge of a slope, and nearly out of it.
TEST_F(Passing, LetsAPocketLeaveThroughASide) {
  const auto make = [](double x) {
    const int body = MakeProfile({{0, 0}, {100, 0}, {100, 31.5}, {50, 40}, {0, 40}});
    const Transform aslant = Transform::Rotation({}, {0, 0, 1}, 25 * kPi / 180);
    Paste(body, MakeBlock(7, 8, 30),
          Transform::Translation({-3.5, -4, 31.3}).Then(aslant).Then(Transform::Translation({x, 30, 0})));
    return body;
  };
  // The slope ends at 31.5 over the side and the pocket's floor is at 31.3, so it is only 0.2 deep
  // there. For this reason the walls are picked 0.1 above the floor. Moved by 5, the pocket keeps
  // one corner inside, at about x = 97.3.
  const int body = make(97.2);
  std::vector<Wish> wishes;
  for (const Vec3& p : {Vec3{-3.5, 0, 0.1}, {3.5, 3, 0.1}, {-2, -4, 0.1}, {0, 4, 0.1}, {0, 0, 0}})
    wishes.push_back({FaceAt(body, Transform::Rotation({}, {0, 0, 1}, 25 * kPi / 180).Point(p) + Vec3{97.2, 30, 31.3}),
                      Moved(5, 0, 0)});
  EXPECT_EQ(0, Change(wishes));
  EXPECT_NEAR(Volume(make(102.2)), Volume(body), 1e-6);
}

// A fillet that is not told to follow does not go round past its end, also not by more than a quarter.
TEST_F(Passing, TurnsNoFilletRoundPastItsEnd) {
  const auto make = [](double radius) {
    const int body = MakeBlock();
    EXPECT_TRUE(RoundEdges(body, {{0, 0, 10}, {0, 30, 20}}, radius) && RoundEdges(body, {{50, 0, 20}}, 3));
    return body;
  };
  const int body = make(6);
  const double off = 6 - 6 * std::sqrt(0.5);
  // Both answers are allowed, but nothing between them: either the body is the same as one built
  // with fillets of 4, or it is still the one with 6. Comparing Dump and not the volume also
  // notices an edge that was merely split.
  const bool isDone =
      Change({{FaceAt(body, {off, off, 10}), Blended(4)}, {FaceAt(body, {off, 30, 20 - off}), Blended(4)}}) == 0;
  EXPECT_EQ(Dump(make(isDone ? 4 : 6)), Dump(body)) << isDone;
}

// Nor does the rim of a round corner, where a pocket that was open over it closes.
TEST_F(Passing, TurnsNoRimRoundPastItsCorner) {
  const auto make = [](double x) {
    const int body = MakeBlock(100, 60, 20);
    const double off = 14 - 14 * std::sqrt(0.5);
    EXPECT_TRUE(RoundEdges(body, {{100, 60, 10}}, 14) &&
                RoundEdges(body, {{100, 10, 20}, {100 - off, 60 - off, 20}, {10, 60, 20}}, 2));
    Paste(body, MakeBlock(24, 20, 12), Transform::Translation({x - 24, 38.4, 8}));
    return body;
  };
  const int body = make(98.4);
  std::vector<Wish> wishes;
  for (const Vec3& p : {Vec3{98.4, 40, 10}, {74.4, 40, 10}, {80, 38.4, 10}, {80, 58.4, 10}, {80, 40, 8}})
    wishes.push_back({FaceAt(body, p), Moved(-2, 0, 0)});
  // Here, too, the change may be done or refused. The volume must then fit the place at which the
  // pocket really stands, 96.4 or 98.4.
  const bool isDone = Change(wishes) == 0;
  EXPECT_NEAR(Volume(make(isDone ? 96.4 : 98.4)), Volume(body), 1e-6) << isDone;
}

// But a rim may run round by more than a half, as on a cam along which a stop goes.
TEST_F(Passing, LetsARimRunFarRoundItsCorner) {
  const auto make = [](double x) {
    // The flank from (9, 12) to (25, 0) is at right angles to the radius at its start, as 9 * 16 -
    // 12 * 12 = 0, so it goes over smoothly into the circle. The round part between the flanks
    // spans about 254 degrees, and the stop stands on it.
    const int body = MakeCylinder(15, 10);  // the flanks leave it at (9, 12), and meet at (25, 0)
    Paste(body, MakeProfile({{0, 0}, {9, -12}, {25, 0}, {9, 12}}, 10), Transform::Rotation({}, {1, 0, 0}, kPi / 2),
          KYM::PasteType::Add);
    EXPECT_TRUE(RoundEdges(body, {{-15, 0, 10}, {17, 6, 10}, {17, -6, 10}}, 2));
    Paste(body, MakeBlock(6, 18, 12), Transform::Translation({x, -20, 4}), KYM::PasteType::Add);
    return body;
  };
  const int body = make(-12);
  std::vector<Wish> wishes;
  for (const Vec3& p : {Vec3{-12, -9, 13}, {-6, -9, 13}, {-9, -20, 13}, {-9, -2, 13}, {-9, -9, 16}, {-9, -18, 4}})
    wishes.push_back({FaceAt(body, p), Moved(5, 0, 0)});
  EXPECT_EQ(0, Change(wishes));
  EXPECT_NEAR(Volume(make(-7)), Volume(body), 1e-6);
}

// The side goes by what stands out over it and by a countersink, so that it has not just left the bevel of that.
TEST_F(Passing, LetsNoPadGrowWithALeaningSide) {
  const int body = MakeProfile({{0, 0}, {60, 0}, {59, 20}, {0, 20}}, 40);
  Paste(body, MakeCylinder(2, 20), Transform::Translation({57, 10, 0}));
  // The cone goes from 2 at height 18 to 4 in the top, and with its axis at 57 it reaches to 61.
  // The side is at 59 up there, so it cuts the countersink. The pad reaches to 62 and hangs over.
  // The side moved by 8 would leave both behind, and the change has to be refused.
  Paste(body, MakeTurned({{2, 0}, {7, 5}}), Transform::Translation({57, 10, 18}));
  Paste(body, MakeBlock(12, 12, 5), Transform::Translation({50, 22, 20}), KYM::PasteType::Add);
  EXPECT_NE(0, Change({{FaceAt(body, {59.5, 17, 10}), Moved(8, 0, 0)}}));
}

// The side into which it is open ends at a cut corner, beyond which its wall would come to stand.
TEST_F(Passing, LetsAPocketCloseBesideACutCorner) {
  const int body = MakeProfile({{0, 0}, {60, 0}, {60, 30}, {40, 40}, {0, 40}}, 20);
  Paste(body, MakeCylinder(5, 20),
        Transform::Rotation({}, {1, 0, 0}, -kPi / 2).Then(Transform::Translation({48, 0, 15})));
  // Measured with the bore but before the pocket is cut. Its wall at x = 20 then goes to 70, past
  // the opposite one at 35 and past the end at 60, so no room is left in the pocket and just this
  // volume must come back.
  const double whole = Volume(body);
  Paste(body, MakeBlock(15, 10, 30), Transform::Translation({20, 10, 10}));
  EXPECT_EQ(0, Change({{FaceAt(body, {20, 15, 25}), Moved(50, 0, 0)}}));
  EXPECT_NEAR(whole, Volume(body), 1e-6);
}

TEST_F(Passing, LetsAPocketLeaveTheBevelOfADisc) {
  const auto make = [](double x) {
    const int body = MakeTurned({{40, 0}, {40, 7}, {37, 10}});
    // The outer corners of the pocket are sqrt(38.5 * 38.5 + 25) = 38.8 from the axis, beyond the
    // 37 at which the bevel starts. After the move they are 32.9 away, and both edges of the bevel
    // have to be full circles again.
    Paste(body, MakeBlock(10, 10, 30), Transform::Translation({x, -5, 6}));
    return body;
  };
  const int body = make(28.5);
  std::vector<Wish> wishes;
  for (const Vec3& p : {Vec3{28.5, 0, 7}, {38.5, 0, 7}, {33, -5, 7}, {33, 5, 7}, {33, 0, 6}})
    wishes.push_back({FaceAt(body, p), Moved(-6, 0, 0)});
  EXPECT_EQ(0, Change(wishes));
  EXPECT_NEAR(Volume(make(22.5)), Volume(body), 1e-6);
}

// The floor of a hole comes up into the bevel of its mouth, and a plate into that of a pin; or as far as they end.
TEST_F(Passing, UsesUpARoundWallBesideItsBevel) {
  // The bevels lean by 45 degrees, so their height is the difference of the radii and need not be
  // given.
  const auto frustum = [](double radius, double other) {
    return kPi / 3 * std::abs(other - radius) * (radius * radius + radius * other + other * other);
  };
  constexpr double kHigh = 14, kArea = 60 * 60;
  const struct {
    int type;
    std::vector<std::array<double, 2>> outline;
    Vec3 face;
    double by, expected;
  } cases[] = {
      {KYM::PasteType::Subtract, {{8, 5}, {8, 13}, {10, 15}}, {30, 30, 5}, 8.5, kArea * kHigh - frustum(8.5, 9)},
      {KYM::PasteType::Subtract, {{8, 5}, {8, 13}, {10, 15}}, {30, 30, 5}, 9, kArea * kHigh},
      {KYM::PasteType::Add, {{5, 13}, {5, 17}, {4, 18}}, {1, 1, 14}, 3.5, kArea * (kHigh + 3.5) + frustum(4, 4.5)},
      {KYM::PasteType::Add, {{5, 13}, {5, 17}, {4, 18}}, {1, 1, 14}, 4, kArea * (kHigh + 4)},
  };
  for (const auto& c : cases) {
    const int body = MakeBlock(60, 60, kHigh);
    Paste(body, MakeTurned(c.outline), Transform::Translation({30, 30, 0}), c.type);
    EXPECT_EQ(0, Change({{FaceAt(body, c.face), Moved(0, 0, c.by)}}));
    EXPECT_NEAR(c.expected, Volume(body), 1e-6) << c.by;
  }
}

// The end of a boss comes down level with its plate: nothing is left of it, nor of the bevel that goes along.
TEST_F(Passing, UsesUpABevelledBoss) {
  const int pad = MakeProfile({{20, 0}, {40, 0}, {40, 16}, {38, 18}, {22, 18}, {20, 16}}, 20);
  const int boss = MakeTurned({{8, 0}, {8, 16}, {6, 18}});
  const struct {
    int tool;
    Transform place;
    std::vector<Vec3> end;
  } cases[] = {{boss, Transform::Translation({30, 30, 0}), {{30, 30, 18}, {37, 30, 17}}},
               {pad, Transform::Translation({0, 20, 0}), {{30, 30, 18}, {39, 30, 17}, {21, 30, 17}}}};
  for (const auto& [tool, place, end] : cases) {
    const int body = MakeBlock(60, 60, 14);
    Paste(body, tool, place, KYM::PasteType::Add);
    std::vector<Wish> wishes;
    // The end comes down from 18 to 14, level with the plate, and the bevel beneath it from
    // between 16 and 18 to between 12 and 14, wholly inside the block. So the wall, the bevel and
    // the end all go, and six faces remain.
    for (const Vec3& p : end) wishes.push_back({FaceAt(body, p), Moved(0, 0, -4)});
    EXPECT_EQ(0, Change(wishes));
    EXPECT_EQ(6, std::ssize(FacesIn(body)));
    EXPECT_NEAR(60 * 60 * 14, Volume(body), 1e-6);
  }
}

// A bar becomes as narrow as its corners are round: nothing is left of its ends, nor of their bevels.
TEST_F(Passing, LeavesABevelledBarRoundEnds) {
  for (const double bevel : {0.5, 1.0}) {
    const auto slab = [&](double length, double depth) {
      return MakeProfile(
          {{0, 0}, {length, 0}, {length, 10 - bevel}, {length - bevel, 10}, {bevel, 10}, {0, 10 - bevel}}, depth);
    };
    // The part is put together from a slab across the full width, a second one that reaches out to
    // both ends, and a turned piece in each corner. With a width of 10 the second would have no
    // depth and is left out, and the set holds 5 only once, as both rows of corners fall together.
    const auto make = [&](double width) {
      const int body = slab(width, 50);
      MoveBody(body, Transform::Rotation({}, {0, 0, 1}, kPi / 2).Then(Transform::Translation({55, 0, 0})));
      if (width > 10) Paste(body, slab(60, width - 10), Transform::Translation({0, 5, 0}), KYM::PasteType::Add);
      for (const double x : {5, 55})
        for (const double y : std::set{5.0, width - 5})
          Paste(body, MakeTurned({{5, 0}, {5, 10 - bevel}, {5 - bevel, 10}}), Transform::Translation({x, y, 0}),
                KYM::PasteType::Add);
      return body;
    };
    const int body = make(20);
    std::vector<Wish> wishes;
    // First the upright walls, at half height, then the bevels, in their middle. For each the
    // straight side and the two corners beside it are moved by 10, so the bar goes from 20 to 10
    // and the corners meet those of the other side, with no straight end between them.
    for (const auto& [in, z] : {std::pair{0.0, 5.0}, {bevel / 2, 10 - bevel / 2}}) {
      const double aside = (5 - in) * std::sqrt(0.5);
      for (const Vec3& p : {Vec3{30, 20 - in, z}, {5 - aside, 15 + aside, z}, {55 + aside, 15 + aside, z}})
        wishes.push_back({FaceAt(body, p), Moved(0, -10, 0)});
    }
    EXPECT_EQ(0, Change(wishes)) << bevel;
    EXPECT_NEAR(Volume(make(10)), Volume(body), 1e-6) << bevel;
  }
}

// Its front and a side of the wedge meet at a sharp edge, but only above.
TEST_F(Passing, LetsAPlateGrowBelowAWedge) {
  const auto make = [](double length) {
    const int body = MakeBlock(length, 40, 10), wedge = MakeProfile({{35, 0}, {50, -20}, {65, 0}}, 10);
    // The turn lays the wedge on the plate, between 10 and 20. It is flush with the plate's front
    // from x = 35 to 65 and has its tip at (50, 20), so it stands out over the end at 60. The end
    // moves to 70, and below the wedge nothing may stop it.
    Paste(body, wedge, Transform::Rotation({0, -5, 5}, {1, 0, 0}, kPi / 2), KYM::PasteType::Add);
    return body;
  };
  const int body = make(60);
  EXPECT_EQ(0, Change({{FaceAt(body, {60, 30, 5}), Moved(10, 0, 0)}}));
  EXPECT_NEAR(Volume(make(70)), Volume(body), 1e-6);
}

// The walls of an H get thicker than its round corners.
TEST_F(Passing, EndsRoundCornersWhereTheyGoOverIntoASide) {
  const auto make = [](double wall) {
    const int body = MakeBlock(100, 40, 60);
    EXPECT_TRUE(RoundEdges(body, {{0, 0, 30}, {0, 40, 30}}, 5));
    for (const double low : {6.0, 35.0})
      Paste(body, MakeBlock(80 - wall, 40, 25), Transform::Translation({wall, 0, low}));
    return body;
  };
  const int body = make(4), anew = make(8);
  // The round corners end at x = 5. Both walls go from 4, where their inner side still met the
  // round part, to 8, where it meets the flat sides, so the corners must now end by themselves
  // where they go over into these sides.
  EXPECT_EQ(0, Change({{FaceAt(body, {4, 20, 20}), Moved(4, 0, 0)}, {FaceAt(body, {4, 20, 50}), Moved(4, 0, 0)}}));
  EXPECT_NEAR(Volume(anew), Volume(body), 1e-6);
}

// Bores that cross, and bars. One of them gets as thick as the other one or thicker, and thin again: each time the part
// comes out as if it had been built so.
TEST_F(Passing, LetsTheThickerOfTwoThatCrossGoThroughTheOther) {
  const Transform lying = Transform::Rotation({}, {1, 0, 0}, -kPi / 2).Then(Transform::Translation({0, -30, 30}));
  const auto bores = [&](double radius) {
    const int body = MakeBlock(60, 60, 60);
    Paste(body, MakeCylinder(8, 60), lying.Then(Transform::Translation({30, 30, 0})));
    Paste(body, MakeCylinder(radius, 60), Transform::Translation({30, 30, 0}));
    return body;
  };
  const auto bars = [&](double radius) {
    const int body = MakeCylinder(radius, 60);
    Paste(body, MakeCylinder(8, 60), lying, KYM::PasteType::Add);
    return body;
  };
  const struct {
    const char* what;
    std::function<int(double)> make;
    Vec3 axis;
    double outwards;
  } cases[] = {{"bores", bores, {30, 30, 0}, -1}, {"bars", bars, {0, 0, 0}, 1}};
  for (const auto& c : cases) {
    const int body = c.make(5);
    const Vec3 foot = c.axis + Vec3{0, 0, 5}, head = c.axis + Vec3{0, 0, 55};
    const std::array ends{FaceAt(body, foot + Vec3{5, 0, 0}), FaceAt(body, head + Vec3{5, 0, 0})};
    // The three steps work on the same body, one after the other: thinner to equal, equal to
    // thicker, and from that back to thinner. Whatever an earlier step spoils is therefore seen by
    // the later ones.
    for (const auto& [from, to] : std::vector<std::array<double, 2>>{{5, 8}, {8, 9}, {9, 5}}) {
      // A set, because a wall of 9 goes through the other one in a single piece, and both points
      // then give the same face. At 5 and at 8 the wall is in two parts.
      std::set<int> wall{FaceAt(body, foot + Vec3{from, 0, 0}), FaceAt(body, head + Vec3{from, 0, 0})};
      std::vector<Wish> wishes;
      for (const int face : wall) wishes.push_back({face, Offset(c.outwards * (to - from))});
      EXPECT_EQ(0, Change(wishes)) << c.what << to;
      EXPECT_NEAR(Volume(c.make(to)), Volume(body), 1e-4) << c.what << to;
      // At equal thickness both parts of the wall still exist, and they must be the faces they
      // were at the start, not merely equal ones. After 9 they have become one, so this can not be
      // asked any more.
      if (to == 8) {
        EXPECT_EQ(ends[0], FaceAt(body, foot + Vec3{to, 0, 0})) << c.what;
        EXPECT_EQ(ends[1], FaceAt(body, head + Vec3{to, 0, 0})) << c.what;
      }
    }
  }
}

// Three bores that meet, one of which gets wider; and one whose end goes back into another, with their roofs level.
TEST_F(Passing, CutsBoresThatMeetAnew) {
  struct Bores {
    // The first three are radii, and 0 leaves out the bore across or the upright one. The end is
    // where the bore along x stops, the height is that of the one across, and the floor is where
    // the upright one begins.
    double along, across, upright, end = 60, height = 30, floor = 0;
    int Make() const {
      const int body = MakeBlock(60, 60, 60);
      const auto lying = [](const Vec3& axis, double angle) { return Transform::Rotation({}, axis, angle); };
      Paste(body, MakeCylinder(along, end), lying({0, 1, 0}, kPi / 2).Then(Transform::Translation({0, 30, 30})));
      if (across > 0)
        Paste(body, MakeCylinder(across, 60), lying({1, 0, 0}, -kPi / 2).Then(Transform::Translation({30, 0, height})));
      if (upright > 0) Paste(body, MakeCylinder(upright, 60), Transform::Translation({30, 30, floor}));
      return body;
    }
  };
  const struct {
    const char* what;
    Bores from, to;
    std::vector<Vec3> faces;
    KYM_FACE_change_s change;
  } cases[] = {
      {"wider", {5, 5, 5}, {9, 5, 5}, {{2, 30, 25}, {58, 30, 25}}, Offset(-4)},
      {"end", {12, 8, 0, 45, 34}, {12, 8, 0, 30, 34}, {{45, 20, 30}}, Moved(-15, 0, 0)},
      {"end off a blind one", {4, 0, 3, 45, 0, 30}, {4, 0, 3, 20, 0, 30}, {{45, 30, 30}}, Moved(-25, 0, 0)},
      {"end from the axis of another", {4, 0, 4, 30, 0, 30}, {4, 0, 4, 32, 0, 30}, {{30, 30, 28}}, Moved(2, 0, 0)},
      {"end beyond a wider one", {4, 0, 5, 28, 0, 30}, {4, 0, 5, 38, 0, 30}, {{28, 30, 28}}, Moved(10, 0, 0)}};
  for (const auto& c : cases) {
    const int body = c.from.Make();
    std::vector<Wish> wishes;
    for (const Vec3& p : c.faces) wishes.push_back({FaceAt(body, p), c.change});
    EXPECT_EQ(0, Change(wishes)) << c.what;
    EXPECT_NEAR(Volume(c.to.Make()), Volume(body), 1e-4) << c.what;
  }
}

// A port leans about the edge at which it ends in a bore. It does not go on past its own tip.
TEST_F(Passing, TapersAPortAboutWhereItEndsInABore) {
  const struct {
    double angle;
    int answer;
    // The port is 12 long, from the bore at 38 to its wider mouth at 50. Leaning by 0.05 adds
    // about 50 to its volume, by -0.05 it takes about 41 away. At -0.3 the radius of 2 is used up
    // after some 6.5, so the cone would have its tip inside the port, and this is refused.
    double less;  // material than before
  } cases[] = {{1e-6, 0, 0}, {0.05, 0, 50.9}, {-0.05, 0, -41.6}, {-0.3, KYM::Error::CannotRebuild, 0}};
  for (const auto& c : cases) {
    const int body = MakeBlock(60, 60, 60);
    Paste(body, MakeCylinder(8, 60),
          Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(Transform::Translation({0, 30, 30})));
    Paste(body, MakeCylinder(2, 30), Transform::Translation({42, 30, 30}));
    Paste(body, MakeCylinder(4, 10), Transform::Translation({42, 30, 50}));
    const double before = Volume(body);
    const int port = FaceAt(body, {44, 30, 45}), end = EdgeAt(body, {44, 30, 38});
    EXPECT_EQ(c.answer, Change({{port, Tapered({0, 0, 1}, c.angle, end)}})) << c.angle;
    EXPECT_NEAR(c.less, before - Volume(body), 0.1) << c.angle;
  }
}

// The walls of a ring take each other's place: what was a hole in its ends bounds them now.
TEST_F(Passing, SwapsTheWallsOfARing) {
  const int body = MakeCylinder(17, 40);
  Paste(body, MakeCylinder(11, 40), {});
  const double before = Volume(body);
  const int outer = FaceAt(body, {17, 0, 20}), inner = FaceAt(body, {11, 0, 20});
  EXPECT_EQ(0, Change({{outer, Replaced(BX_CLASS_cyl, {}, 11, false)}, {inner, Replaced(BX_CLASS_cyl, {}, 17, true)}}));
  EXPECT_NEAR(before, Volume(body), 1e-6);
  // The volume alone can not tell whether the walls changed places. The end face must still reach
  // out to 17, with the former hole as its outer bound.
  EXPECT_NEAR(17, BoxOfFace(TheModel(), FaceAt(body, {14, 0, 40})).high.x, 1e-3);
}

// A shoulder turns over also where a flat or a keyway cuts it: the other part of the shaft keeps its radius.
TEST_F(Passing, TurnsShouldersThatAreCut) {
  const auto shaft = [](double foot, double end, bool isKeyed) {  // each 40 long
    const int body = MakeShaft({foot, end});
    if (isKeyed)
      Paste(body, MakeBlock(20, 4, 20), Transform::Translation({5, -2, 30}));
    else
      Paste(body, MakeBlock(20, 40, 90), Transform::Translation({7, -20, -5}));
    return body;
  };
  // Shafts of 12 and 10 to begin with. In the first case the foot goes to 9 and in the second the
  // end to 13, so the thicker section becomes the thinner one and the shoulder at 40 must look the
  // other way. The faces are picked on the -x side, which neither the flat nor the keyway touches.
  const struct {
    double foot, end;
    Vec3 face;
    double offset;
  } cases[] = {{9, 10, {-12, 0, 20}, -3}, {12, 13, {-10, 0, 60}, 3}};
  for (const bool isKeyed : {false, true})
    for (const auto& c : cases) {
      const int body = shaft(12, 10, isKeyed), wanted = shaft(c.foot, c.end, isKeyed);
      EXPECT_EQ(0, Change({{FaceAt(body, c.face), Offset(c.offset)}})) << c.offset << isKeyed;
      EXPECT_NEAR(Volume(wanted), Volume(body), 1e-5) << c.offset << isKeyed;
      EXPECT_EQ(CountFaces(wanted), CountFaces(body)) << c.offset << isKeyed;
    }
}

// Where nothing turns over, as beside a flat that ends there, no section takes the place of another.
TEST_F(Passing, SwallowsNoSectionOfAShaft) {
  const int body = MakeShaft({12, 10});
  // The flat cuts only the foot, at x = 10, and ends at 40, where the section of 10 just touches
  // its plane. So there is no shoulder at that place which could turn over when the upper section
  // grows to 13.
  Paste(body, MakeBlock(20, 40, 45), Transform::Translation({10, -20, -5}));
  const std::string before = Dump(body);
  EXPECT_NE(0, Change({{FaceAt(body, {-10, 0, 60}), Offset(3)}}));
  EXPECT_EQ(before, Dump(body));
}

// The side of a groove all round a square bar, dragged to the end of that or past it, leaves its neck.
TEST_F(Passing, TakesTheEndOffAGroovedBar) {
  for (const double way : {40.0, 55.0}) {
    const int body = MakeBlock(40, 40, 120);
    // Four blocks take 5 off each side between 40 and 80, which leaves a neck of 30 by 30. When
    // the groove's upper side reaches the end at 120, or would pass it, the head is gone and the
    // neck goes on to the end: 40 * 40 * 40 + 30 * 30 * 80, with a ledge between the two.
    for (const Vec3& p : {Vec3{-10, -55, 40}, Vec3{-10, 35, 40}, Vec3{-55, -10, 40}, Vec3{35, -10, 40}})
      Paste(body, MakeBlock(60, 60, 40), Transform::Translation(p));
    EXPECT_EQ(0, Change({{FaceAt(body, {2, 20, 80}), Moved(0, 0, way)}})) << way;
    EXPECT_NEAR(40 * 40 * 40 + 30 * 30 * 80, Volume(body), 1e-5) << way;
    EXPECT_EQ(11, CountFaces(body)) << way;
  }
}

// Two walls on a plate, with a gap between, become one. Where the bore through them gets wider there, its step stays.
TEST_F(Passing, FillsAGapAcrossWhichABoreRuns) {
  const Transform lying = Transform::Rotation({}, {0, 1, 0}, kPi / 2);
  const struct {
    double radius, beyond;
    int faces;
  } bores[] = {{2, 2, 12}, {2, 3, 14}, {3, 2, 14}};
  for (const auto& [radius, beyond, faces] : bores) {
    const int body = MakeBlock(50, 40, 5);
    for (const double x : {10.0, 18.0})
      Paste(body, MakeBlock(6, 30, 15), Transform::Translation({x, 5, 5}), KYM::PasteType::Add);
    Paste(body, MakeCylinder(radius, 10), lying.Then(Transform::Translation({7, 20, 12})));
    Paste(body, MakeCylinder(beyond, 10), lying.Then(Transform::Translation({17, 20, 12})));
    const double volume = Volume(body);
    EXPECT_EQ(0, Change({{FaceAt(body, {16, 10, 10}), Moved(2, 0, 0)}})) << radius;
    // The wall that moves brings its own hole along, so the gap of 2 is filled round a bore of the
    // first radius, whatever the second one is. With equal radii the bore becomes one face;
    // otherwise there are two and a ring between them, hence 14 faces and not 12.
    EXPECT_NEAR(volume + 2 * (30 * 15 - kPi * radius * radius), Volume(body), 1e-6) << radius;
    EXPECT_EQ(faces, CountFaces(body)) << radius;
  }
}

TEST_F(Passing, LetsAPocketTouchAnother) {
  // The pocket of 8 goes from 30 to 54 and then reaches to 62, just where the other one at 70
  // begins. A hair less or more must give the same: two pockets of full volume, and no sliver of a
  // wall or an opening between them.
  for (const double off : {-4e-9, 0.0, 4e-9}) {  // less than places are told apart
    const int body = MakePlate({});
    for (const double x : {30.0, 70.0}) Paste(body, MakeCylinder(8, 20), Transform::Translation({x, 30, 12}));
    const double volume = Volume(body);
    const KYM_FACE_change_s moved = Moved(24 + off, 0, 0);
    EXPECT_EQ(0, Change({{FaceAt(body, {38, 30, 16}), moved}, {FaceAt(body, {30, 30, 12}), moved}})) << off;
    EXPECT_NEAR(volume, Volume(body), 1e-5) << off;
  }
}

// A wall that ends at a round one moves on to what lies beside that, or leaves it, as if the part had been made so.
// Wherever the curves of the two begin; and from there it goes on.
TEST_F(Passing, LetsABoreTouchTheSideOfItsBoss) {
  for (const double angle : {0.0, 0.3, kPi}) {
    const int body = MakeBlock(40, 40, 10);
    Paste(body, MakeCylinder(10, 10), Transform::Translation({20, 20, 10}), KYM::PasteType::Add);
    Paste(body, MakeCylinder(5, 30), Transform::Translation({20, 20, -5}));
    const double volume = Volume(body);
    // The bore of 5 moves by 5 in a boss of 10, so it touches the boss's side from inside, in the
    // direction of the angle. Its wall is picked a quarter turn away from there, before the move
    // and after it, so that the point is not at the place of contact.
    const Vec3 way{5 * std::cos(angle), 5 * std::sin(angle), 0}, beside{way.y, -way.x, 0};
    EXPECT_EQ(0, Change({{FaceAt(body, Vec3{20, 20, 5} + beside), Moved(way.x, way.y, 0)}})) << angle;
    EXPECT_NEAR(volume, Volume(body), 1e-6) << angle;
    EXPECT_EQ(0, Change({{FaceAt(body, Vec3{20, 20, 5} + way + beside), Moved(-way.x, -way.y, 0)}})) << angle;
    EXPECT_NEAR(volume, Volume(body), 1e-6) << angle;
  }
}

TEST_F(Passing, EndsAtWhatComesNext) {
  const auto slot = [](double step) {  // its ends are centred at 40 and 60
    const int body = MakeSlotted(-5);
    Paste(body, MakeBlock(100, 80, 10), Transform::Translation({step, -10, 18}));
    return body;
  };
  // The round pocket reaches from x = 33 to 51. A block of 48 cuts it open at the end, one of 78
  // does not, so its wall has to close round again on both levels of the step.
  const auto pocket = [](double length) {  // it lies across a step
    const int body = MakeBlock(length, 50, 20);
    Paste(body, MakeBlock(100, 80, 10), Transform::Translation({40, -10, 12}));
    Paste(body, MakeCylinder(9, 20), Transform::Translation({42, 25, 8}));
    return body;
  };
  const auto keyed = [](double shoulder) {  // its ends are centred at 30 and 50
    const int body = MakeTurned({{12, 0}, {12, shoulder}, {10, shoulder}, {10, 80}});
    const Transform lying = Transform::Rotation({}, {0, 1, 0}, kPi / 2);
    Paste(body, MakeBlock(20, 5, 20), Transform::Translation({6, -2.5, 30}));
    // The round ends of the keyway reach from 27.5 to 52.5. A shoulder at 51 therefore meets an
    // end, one at 45 the straight sides, one at 50 just the place where the two go over, and one
    // at 25 or 58 nothing of it.
    for (const double end : {30.0, 50.0})
      Paste(body, MakeCylinder(2.5, 20), lying.Then(Transform::Translation({6, 0, end})));
    return body;
  };
  const auto flanged = [](double end) {  // with a hole beside the shaft, which has a keyway
    const int body = MakeTurned({{30, 0}, {30, end}, {10, end}, {10, 80}});
    Paste(body, MakeCylinder(3, 90), Transform::Translation({0, 20, -5}));
    Paste(body, MakeBlock(30, 5, 20), Transform::Translation({6, -2.5, 30}));
    return body;
  };
  const auto bored = [](double step) {
    const int body = MakePlate({.holes = {{50, 30, 5}}});
    Paste(body, MakeBlock(100, 80, 10), Transform::Translation({step, -10, 12}));
    return body;
  };
  const auto parted = [](double step) {  // with a hole on each side of a slot that the wall may meet
    const int body = MakePlate({});
    Paste(body, MakeBlock(100, 80, 10), Transform::Translation({step, -10, 12}));
    for (const double y : {10.0, 50.0})
      Paste(body, MakeCylinder(2, 120),
            Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(Transform::Translation({-5, y, 16})));
    Paste(body, MakeBlock(40, 20, 20), Transform::Translation({45, 20, 8}));
    return body;
  };
  const auto footed = [](double step) {  // with a round foot and a blind hole
    const int body = MakePlate({});
    Paste(body, MakeBlock(100, 80, 10), Transform::Translation({step, -10, 12}));
    EXPECT_TRUE(RoundEdges(body, {{step, 5, 12}}, 2));
    Paste(body, MakeCylinder(5, 20), Transform::Translation({50, 30, 6}));
    return body;
  };
  const auto smoothed = [](double step) {  // with round edges along its top
    const int body = MakePlate({.holes = {{50, 30, 5}}});
    Paste(body, MakeBlock(100, 80, 10), Transform::Translation({step, -10, 12}));
    EXPECT_TRUE(RoundEdges(body, {{step / 2, 0, 20}, {step / 2, 60, 20}}, 2));
    return body;
  };
  const auto broken = [](double step) {  // with a chamfer and a blind hole
    const int body = MakeProfile({{0, 0}, {100, 0}, {100, 12}, {step, 12}, {step, 18}, {step - 2, 20}, {0, 20}});
    Paste(body, MakeCylinder(5, 20), Transform::Translation({50, 30, 6}));
    return body;
  };
  const auto lipped = [bored](double step) {  // the hole has a round mouth, on one level or on both
    const int body = bored(step);
    // The hole goes from x = 45 to 55. A step before 45 leaves the whole mouth on the lower level,
    // one past 55 all of it on the upper level, and between them there are two parts at different
    // heights, each of which has to be rounded.
    EXPECT_TRUE(step < 45 || RoundEdges(body, {{45, 30, 20}}, 1));
    EXPECT_TRUE(step > 55 || RoundEdges(body, {{55, 30, 12}}, 1));
    return body;
  };
  const auto smooth = [lipped](double step) {  // and the step a round edge
    const int body = lipped(step);
    EXPECT_TRUE(RoundEdges(body, {{step, 5, 20}, {step, 55, 20}}, 1));
    return body;
  };
  const auto sunk = [bored](double step) {  // or a cut one
    const int body = bored(step);
    Paste(body, MakeTurned({{5, -1}, {6, 0}, {6, 1}}), Transform::Translation({50, 30, step > 50 ? 20.0 : 12.0}));
    return body;
  };
  const auto beveled = [](double step) {  // all edges are cut off
    const int body = MakeProfile({{0, 0}, {100, 0}, {100, 12}, {step, 12}, {step, 19}, {step - 1, 20}, {0, 20}});
    Paste(body, MakeCylinder(5, 40), Transform::Translation({50, 30, -5}));
    Paste(body, MakeTurned({{5, -1}, {6, 0}, {6, 1}}), Transform::Translation({50, 30, step > 50 ? 20.0 : 12.0}));
    return body;
  };
  const auto nicked = [](double step) {  // the hole has a round mouth that the wall cuts into, from below or from above
    // The rounded mouth reaches from 44 to 56 and the bore from 45 to 55, so a step at 44.5 or
    // 55.5 cuts the round part alone. The mouth is rounded whole first; then the upper level is
    // cut off or, for a low mouth, added on top.
    const bool isAbove = step > 50;
    const int body = MakePlate({.z = isAbove ? 20.0 : 12.0, .holes = {{50, 30, 5}}});
    EXPECT_TRUE(RoundEdges(body, {{55, 30, isAbove ? 20.0 : 12.0}}, 1));
    if (isAbove)
      Paste(body, MakeBlock(100, 80, 10), Transform::Translation({step, -10, 12}));
    else
      Paste(body, MakeBlock(step, 60, 20), Transform(), KYM::PasteType::Add);
    return body;
  };
  const auto pocketed = [](double wall) {  // with a blind hole in its floor
    const int body = MakePlate({});
    Paste(body, MakeBlock(90 - wall, 40, 10), Transform::Translation({wall, 10, 14}));
    Paste(body, MakeCylinder(8, 20), Transform::Translation({50, 30, 6}));
    return body;
  };
  const double inset = 2 - 2 * std::sqrt(0.5);
  // A riser that a slot or a hole parts is two faces, one on either side of y = 30, and both must
  // be moved. The same goes for the round edges above it.
  const std::vector<Vec3> step{{62, 10, 19}, {62, 50, 19}};
  const std::vector<Vec3> walls{{47, 5, 16}, {47, 55, 16}},
      edges{{47 - inset / 2, 5, 20 - inset / 2}, {47 - inset / 2, 55, 20 - inset / 2}};
  const std::vector<Vec3> shoulder{{-11, 0, 20}}, keyedShoulder{{-11, 0, 40}}, passedShoulder{{-11, 0, 60}};
  const struct {
    const char* what;
    std::function<int(double)> make;
    double from, to;
    std::vector<Vec3> faces, fillets = {}, chamfers = {};
  } cases[] = {
      {"step onto the sides of a slot", slot, 62, 52, step},
      {"step off a slot", slot, 62, 68, step},
      {"step past all of a slot", slot, 62, 30, step},
      {"step with holes into a slot that parts it", parted, 30, 60, {{30, 30, 16}}},
      {"step over a hole", bored, 30, 70, {{30, 30, 16}}},
      {"step back over a hole", bored, 70, 30, {{70, 30, 16}}},
      {"step up to the end of a slot", slot, 30, 35, {{30, 30, 19}}},
      {"step past all of a slot to its end", slot, 70, 35, {{70, 30, 19}}},
      {"step over a hole to its side", bored, 70, 45, {{70, 30, 16}}},
      {"round step over a blind hole", footed, 30, 70, {{30, 30, 16}}, {{30 + inset, 30, 12 + inset}}},
      {"round step back onto a blind hole", footed, 70, 51, {{70, 30, 16}}, {{70 + inset, 30, 12 + inset}}},
      {"smoothed step over a hole", smoothed, 30, 70, {{30, 30, 16}}},
      {"smoothed step back onto a hole", smoothed, 70, 51, {{70, 30, 16}}},
      {"chamfered step over a blind hole", broken, 30, 70, {{30, 30, 16}}, {}, {{29, 30, 19}}},
      {"chamfered step that a blind hole cuts", broken, 70, 56, {{70, 30, 16}}, {}, {{69, 30, 19}}},
      {"step over a hole with a round mouth", lipped, 30, 70, {{30, 30, 16}}},
      {"step off a hole with a round mouth", lipped, 47, 30, walls},
      {"round step off a hole with a round mouth", smooth, 47, 70, walls, edges},
      {"step into the round mouth of a hole", nicked, 30, 44.5, {{30, 30, 16}}},
      {"step from a round mouth below over the hole", nicked, 44.5, 70, {{44.5, 30, 16}}},
      {"step from a round mouth above over the hole", nicked, 55.5, 30, {{55.5, 30, 16}}},
      {"chamfered step from a cut mouth over the hole", beveled, 55.5, 30, {{55.5, 5, 16}}, {}, {{55, 5, 19.5}}},
      {"chamfered step off a blind hole that had cut it", broken, 56, 42, {{56, 5, 16}}, {}, {{55, 5, 19}}},
      {"step back over a hole with a cut mouth", sunk, 70, 30, {{70, 30, 16}}},
      {"chamfered step back onto a blind hole", broken, 70, 51, {{70, 30, 16}}, {}, {{69, 30, 19}}},
      {"wall of a pocket onto a hole in its floor", pocketed, 30, 47, {{30, 30, 17}}},
      {"wall of a pocket past a hole in its floor", pocketed, 30, 70, {{30, 30, 17}}},
      {"shoulder onto the end of a keyway", keyed, 40, 51, keyedShoulder},
      {"shoulder off a keyway", keyed, 40, 25, keyedShoulder},
      {"shoulder into a keyway", keyed, 60, 45, passedShoulder},
      {"shoulder to where the sides of a keyway end", keyed, 60, 50, passedShoulder},
      {"shoulder past a keyway", keyed, 20, 58, shoulder},
      {"end of a flange with a hole into a keyway", flanged, 20, 40, {{-20, 0, 20}}},
      {"end off a pocket", pocket, 48, 78, {{48, 25, 2}}}};
  const Transform mirrored = Transform::Reflection({1, 2, 3}, Unit(Vec3{1, 0.3, 0.2}));
  // Each case is run a second time as its mirror image, in a slanted position, so that nothing may
  // depend on the sense in which curves run or on planes along the axes. The volume and the number
  // of faces are the same for both, so the wanted body need not be moved.
  for (const Transform& place : {Transform(), mirrored})
    for (const auto& c : cases) {
      const int body = c.make(c.from), wanted = c.make(c.to);
      MoveBody(body, place);
      // Shafts are the parts whose first point has a negative x; their shoulder goes along z, and
      // the steps go along x. A new part must keep to this, or it is moved in the wrong direction.
      const bool isShaft = c.faces[0].x < 0;  // upright
      const Vec3 way = place.Vector((c.to - c.from) * (isShaft ? Vec3{0, 0, 1} : Vec3{1, 0, 0}));
      std::vector<Wish> wishes;
      for (const Vec3& p : c.faces) wishes.push_back({FaceAt(body, place.Point(p)), Moved(way.x, way.y, way.z)});
      for (const Vec3& p : c.fillets) wishes.push_back({FaceAt(body, place.Point(p)), Blended()});
      for (const Vec3& p : c.chamfers) wishes.push_back({FaceAt(body, place.Point(p)), Chamfered()});
      EXPECT_EQ(0, Change(wishes)) << c.what << place.Reflects();
      EXPECT_NEAR(Volume(wanted), Volume(body), 1e-5) << c.what << place.Reflects();
      EXPECT_EQ(CountFaces(wanted), CountFaces(body)) << c.what << place.Reflects();
    }

  // Rounding leaves a shoulder leaning, to either side.
  for (const Vec3& axis : {Vec3{1, 0, 0}, Vec3{-1, 0, 0}, Vec3{0, 1, 0}, Vec3{0, -1, 0}}) {
    const int body = keyed(60), wanted = keyed(45), wall = FaceAt(body, passedShoulder[0]);
    Net net = ReadNet(FacesIn(body));
    for (Net::Face& face : net.faces)
      if (face.tag == wall) face.surface = face.surface->Transformed(Transform::Rotation({0, 0, 60}, axis, 2e-12));
    ASSERT_TRUE(CommitNet(net));
    EXPECT_EQ(0, Change({{wall, Moved(0, 0, -15)}}));
    EXPECT_NEAR(Volume(wanted), Volume(body), 1e-5);
  }
}

}  // namespace
