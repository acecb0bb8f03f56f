// Fillets that get another radius, seen by a host.

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <numbers>

#include "adaptors/RoundedProfile.h"
#include "api/HostedEdit.h"
#include "api/HostedFind.h"
#include "host/slots/Blend.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Pattern.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Shell.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "modelling/Bodies.h"
#include "modelling/OpenShell.h"
#include "support/Finding.h"
#include "support/FoldedSheets.h"
#include "support/Turned.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

Array<int> FilletOf(int body) {
  // The fillet is round an axis at x 97 and z 17 with a radius of 3. Its middle lies diagonally
  // out from there, at 97 + 2.12 and 17 + 2.12, so the place holds for a fillet that has not been
  // resized yet.
  const double out = 3 * std::sqrt(0.5);
  return {FaceAt(body, {97 + out, 30, 17 + out})};
}

// Open above, with one round corner outside and one inside of it.
int MakeRoundBox(Hosted& host, double outer, double inner, double front = 5, double left = 5) {
  // The room reaches up to 30 while the box ends at 20, so cutting it leaves the top open. The
  // room's far sides stay at 75 and 45 whatever is passed, so front and left are just the
  // thicknesses of the two walls that meet at the round corner.
  Workpiece room = Block({left, front, 5}, {75, 45, 30});
  room.Round({{left, front, 20}}, inner);
  // With the defaults, an outer radius of 10 and an inner one of 5 share an axis: the inner corner
  // begins at 5 and adds 5, which gives (10, 10) as for the outer one. The tests below build on
  // that.
  return Block({0, 0, 0}, {80, 50, 20}).Round({{0, 0, 10}}, outer).Cut(room).Make(host.part);
}

}  // namespace

TEST(BlendRadius, IsEditedOrStays) {
  // The outcome must not depend on this switch, so the same refusals and the same edit are
  // expected with it off and on.
  for (const bool isControlled : {false, true}) {
    HostedEdit edit(MakeFilleted);
    InteractionHandle& part = edit.part;
    part.Call(slot::SetUseBlendRadiusChangeBehaviourControl, isControlled);
    const std::string before = Dump(edit.body, DumpWith::Labels);
    const Array<int> fillet = FilletOf(edit.body);
    // A radius of 25 is more than the 20 that the block is high. Zero, a negative one and NaN are
    // no radii at all. The four run on one body, so a refusal that left something behind would
    // show in the next comparison.
    for (const double radius : {25.0, 0.0, -1.0, std::nan("")}) {
      EXPECT_NE(UpdateStatusModelChanged, part.Call(slot::EditBlendRadius, fillet, radius)) << radius;
      EXPECT_EQ(ResultTypeFailed, part.Result());
      EXPECT_EQ(before, Dump(edit.body, DumpWith::Labels));
    }
    // The top is no fillet. That is told apart from a radius that cannot be had: the result is not
    // found instead of failed.
    part.Call(slot::EditBlendRadius, Array<int>{edit.top}, 5.0);
    EXPECT_EQ(ResultTypeNotFound, part.Result());
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::EditBlendRadius, fillet, 5.0));
    // A block of 100 by 60 by 20 has 120000. A fillet of radius r takes (1 - pi / 4) * r * r from
    // each unit of its edge, here 0.2146 * 25 * 60 = 321.9027, which leaves 119678.0972.
    EXPECT_NEAR(119678.097245, Volume(edit.body), 1e-6);
  }
}

// Nothing has been looked for before.
TEST(BlendRadius, FollowsARelationInTheFirstUpdate) {
  HostedFind host;
  host.LookFor(GeometricFindRelationshipTypeSameShape);
  const int body = MakeFilleted();
  const int fillet = host.part.Call(slot::CreateReference, FilletOf(body)[0], 0);
  const int radius = host.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{fillet});
  // The relation is made at the radius the fillet has and gets its new value afterwards. Nothing
  // moves until the update, which then has to do its first search and the change in one go. The
  // volume is the same as after a direct edit to 5.
  host.part.Call(slot::RelationSetValue, radius, 5.0);
  EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::Update));
  EXPECT_NEAR(119678.097245, Volume(body), 1e-6);
}

// The host tells the ring that a fillet makes.
TEST(BlendRadius, IsWhatItsRingLeavesOfIt) {
  const auto makeRim = [](double radius) {
    const int shaft = MakeShaft({20});
    RoundEdges(shaft, {{20, 0, 40}}, radius);
    return shaft;
  };
  const auto makeFoot = [](double radius) {
    const int shaft = MakeShaft({30, 10});
    RoundEdges(shaft, {{10, 0, 40}}, radius);
    return shaft;
  };
  const struct {
    // The lambdas above capture nothing and so turn into plain function pointers, which lets one
    // table hold both shapes.
    int (*make)(double radius);
    Vec3 middle;  // of the ring
    double side;  // on which it leaves the shaft
  } cases[] = {{makeRim, {16, 0, 36}, 1}, {makeFoot, {14, 0, 44}, -1}};
  for (const auto& c : cases) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      Hosted host;
      host.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int body = c.make(4);
      // The place is on the fillet at 45 degrees from the middle of its tube. For the rim that is
      // 2.83 outwards and up from (16, 36), for the foot 2.83 inwards and down from (14, 44).
      const double out = 4 * std::sqrt(0.5) * c.side;
      const int fillet = host.part.Call(slot::CreateReference, FaceAt(body, c.middle + Vec3{out, 0, out}), 0);
      const int ring = host.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{fillet});
      // The relation measures the large radius of the ring, not that of the fillet. At the rim 16
      // becomes 17, and as the shaft stays at 20 the fillet is left with 3. At the foot 14 becomes
      // 13, and 13 - 10 is 3 again.
      host.part.Call(slot::RelationSetValue, ring, c.middle.x + c.side);
      EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::Update));
      EXPECT_EQ(Dump(c.make(3)), Dump(body));
    }
  }
}

// All four are found to be alike. A size between edges where some begin leads to these before that is known.
TEST(BlendRadius, IsDrivenTogetherWithEqualOnes) {
  const auto make = [](double radius) {
    const int block = MakeBlock();
    EXPECT_TRUE(RoundEdges(block, {{0, 0, 10}, {100, 0, 10}, {100, 60, 10}, {0, 60, 10}}, radius));
    return block;
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedFind host;
    InteractionHandle& part = host.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    host.LookFor({{GeometricFindRelationshipTypeSameDirection, GeometricFindLevelAll},
                  {GeometricFindRelationshipTypeSameShape, GeometricFindLevelAll}});
    const int block = make(5);
    const auto refer = [&](int entity) { return static_cast<int>(part.Call(slot::CreateReference, entity, 0)); };
    // The second edge is where the fillet of the corner at (0, 60) begins, at y = 60 - 5. The
    // first runs along y and the second along z, so they are 100 apart along x. A larger radius
    // moves the second along y, and the distance still holds.
    part.Call(slot::CreateRelation, RelationTypeDistance,
              Array<int>{refer(EdgeAt(block, {100, 30, 20})), refer(EdgeAt(block, {0, 55, 10}))});
    // This is how far the middle of a fillet of radius 5 lies from both sides of its corner, about
    // 1.46. The place is then (98.54, 1.46), on the corner at (100, 0).
    const double in = 5 * (1 - std::sqrt(0.5));
    const int radius =
        part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{refer(FaceAt(block, {100 - in, in, 10}))});
    // The relation to drag has to be named before configuring, as that works out what moves with
    // it. Start comes next, and a step sets the value that the update then applies.
    part.Call(slot::OperationSetDragRelationValue, radius);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, radius, 6.0);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    // One fillet was driven, yet all four must have 6. The corners then take 0.2146 * 36 * 20 * 4
    // = 618 from the block. Had the other three stayed at 5 it would be about 476, far outside the
    // tolerance.
    EXPECT_NEAR(Volume(make(6)), Volume(block), 1e-4);
  }
}

// The foot of a rib goes round its corner as a ring. With other radii beside it that is none, and has no such distance.
TEST(BlendRadius, LeavesFacesBetweenWhichADistanceIsHeld) {
  HostedEdit edit([] { return MakeRibbedPlate(1).body; });
  InteractionHandle& part = edit.part;
  // The ring has its axis at (32, 47), a large radius of 5 and a tube of radius 2 whose middle is
  // at z = 22. The place is on the tube at 45 degrees, 5 - 1.41 from the axis. Along x and y that
  // is 5 * half - 1 each.
  const double half = std::sqrt(0.5), out = 5 * half - 1;
  const int ring = FaceAt(edit.body, {32 + out, 47 + out, 22 - 2 * half});
  const int ends[] = {part.Call(slot::CreateReference, FaceAt(edit.body, {30, 50, 28}), 0),
                      part.Call(slot::CreateReference, ring, 0)};
  const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{ends[0], ends[1]});
  const std::string before = Dump(edit.body);
  // The edit is answered with a solution that changes nothing, not with a failure. The relation
  // must still hold afterwards and the body must be the same as before, so the fillet gives way to
  // the distance.
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, part.Call(slot::EditBlendRadius, Array<int>{ring}, 1.0));
  EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, distance));
  EXPECT_EQ(before, Dump(edit.body));
}

// One that ends at a smaller one, or gets larger than that.
TEST(BlendRadius, ChangesBesideAnotherOneAndBack) {
  // The neighbour is rounded first and on its own, so that the second fillet is made to end at one
  // that is there already.
  const auto make = [](double beside, double radius) {
    const int block = MakeBlock();
    EXPECT_TRUE(RoundEdges(block, {{100, 30, 20}}, beside) && RoundEdges(block, {{50, 0, 20}}, radius));
    return block;
  };
  // In the first two the resized fillet is larger than its neighbour and stays so. In the last two
  // it begins smaller, 2 beside 3, and gets past it, which changes how the two end at each other.
  for (const auto& [beside, from, to] :
       {std::tuple{1.0, 5.0, 1.5}, {1.0, 4.0, 2.0}, {3.0, 2.0, 4.0}, {3.0, 2.0, 7.0}}) {
    SCOPED_TRACE(testing::Message() << beside << ' ' << from << ' ' << to);
    Hosted hosted;
    const int block = make(beside, from);
    // The first volume is that of a block made with the new radius, the second that of the block
    // before any edit. Step 0 goes to the first and step 1 back to the second, so it must be taken
    // here, before the loop.
    const double volumes[] = {Volume(make(beside, to)), Volume(block)}, radii[] = {from, to};
    for (const int step : {0, 1}) {
      // The face is looked for anew in each step, from the radius it has by then. For 5 the place
      // is 1.46 in from both sides, for 1.5 it is 0.44.
      const double out = radii[step] * (1 - std::sqrt(0.5));
      const Array<int> fillet{FaceAt(block, {50, out, 20 - out})};
      EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::EditBlendRadius, fillet, radii[1 - step]));
      EXPECT_NEAR(volumes[step], Volume(block), 1e-4);
    }
  }
}

// The wall goes on beneath a window whose sill lies where the fillet of the floor had begun. Some are open above.
TEST(BlendRadius, GetsSmallerOrGoesBeneathAWindow) {
  // The floor is at 5, so a fillet of radius 4 begins on the wall at 9, exactly at the sill. With
  // 3 it begins at 8, and a strip of wall 1 high has to appear beneath the window. A top of 41 is
  // above the box, which ends at 40, and leaves the window open.
  static constexpr auto makeBox = [](double radius, double top) {
    return Block({0, 0, 0}, {80, 50, 40})
        .Cut(Block({5, 5, 5}, {75, 45, 41}))
        .Round({{5, 25, 5}, {75, 25, 5}, {40, 5, 5}, {40, 45, 5}}, radius)
        .Cut(Block({-1, 20, 9}, {6, 30, top}));
  };
  const double in = 4 - 4 * std::sqrt(0.5);
  const std::vector<Vec3> ofBox{
      {5 + in, 13, 5 + in}, {75 - in, 25, 5 + in}, {40, 5 + in, 5 + in}, {40, 45 - in, 5 + in}};
  const struct {
    const char* what;
    Workpiece (*make)(double radius);
    std::vector<Vec3> fillets;
  } cases[] = {{"window", [](double radius) { return makeBox(radius, 25); }, ofBox},
               {"open window", [](double radius) { return makeBox(radius, 41); }, ofBox},
               {"round room with both",
                [](double radius) {
                  return Block({0, 0, 0}, {80, 80, 40})
                      .Cut(Rod({40, 40, 5}, {40, 40, 41}, 25))
                      .Round({{40, 65, 5}}, radius)
                      .Cut(Block({-1, 35, 9}, {30, 45, 41}))
                      .Cut(Block({50, 35, 9}, {81, 45, 30}));
                },
                {{40, 65 - in, 5 + in}}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const auto volumeOf = [&](double radius) { return Volume(c.make(radius).Make(part)); };
    // The same piece is made twice, since resizing and deleting must both begin from a radius of
    // 4.
    const int resized = c.make(4).Make(part), sharp = c.make(4).Make(part);
    // Just the first fillet is named, but the volume is compared with a piece in which the whole
    // floor is rounded with 3. In the box the other three have to follow.
    part.Call(slot::EditBlendRadius, Array<int>{FaceAt(resized, c.fillets[0])}, 3.0);
    EXPECT_NEAR(volumeOf(3), Volume(resized), 1e-4);
    Array<int> fillets;
    for (const Vec3& place : c.fillets) fillets.Add(FaceAt(sharp, place));
    // Without its fillets the wall has to go down to the floor beneath the sill, from 9 to 5. All
    // places are passed here, in one call. The outcome is compared with the same piece made with
    // radius 0.
    part.Call(slot::DeleteFaces, fillets, part.Call(slot::CreateDeleteFacesOptions));
    EXPECT_NEAR(volumeOf(0), Volume(sharp), 1e-4);
  }
}

// Plates side by side, each with a bead amid it. Between its top and the plate there is nothing but two fillets.
struct Bead {
  // The heights of the bead's top and of the plate, and half the width of one plate. A bead is the
  // same on both sides of kMiddle, so plates repeat every 160.
  static constexpr double kHigh = 30, kLow = 20, kMiddle = 80;

  double at, upper, lower;  // where the upper fillet begins on the left, and the radii

  double Foot() const {
    // The two arcs touch, so their centres are as far apart as both radii together. With 5 and 4
    // that is 9; the centres are at z 25 and 24, which is a rise of 1, and the rest is sqrt(81 -
    // 1) = 8.94 along x. The radii must add up to at least half the height of the bead, here 5, or
    // the root has no value.
    const double sum = upper + lower, rise = kHigh - kLow - sum;
    return at - std::sqrt(sum * sum - rise * rise);
  }
  int Make(int beads = 1) const {
    // The arcs meet on the line between their centres, and part is how much of it belongs to the
    // upper radius. For 5 and 4 at 60 that is 5 / 9 of the way from (60, 25) to (51.06, 24), so
    // the joint is at (55.03, 24.44).
    const double foot = Foot(), part = upper / (upper + lower), from = kHigh - upper, to = kLow + lower;
    const double joint = at - part * (at - foot), height = from + part * (to - from);
    std::vector<ProfileCorner> outline = {{0, 0}, {2 * kMiddle * beads, 0}, {2 * kMiddle * beads, kLow}};
    // The outline goes along the bottom to the right and comes back above to the left, so the
    // beads are added from the last to the first. In the other order it would cross itself.
    for (int i = beads; i > 0; --i) {
      const double left = 2 * kMiddle * (i - 1), right = 2 * kMiddle * i;
      // A corner with five numbers begins an arc round the centre in the last two, up to the next
      // corner. The sign is the sense of turning: -1 for the hollow lower fillets, 1 for the upper
      // ones. Both arcs of a side need the same joint, or the outline would not run on smoothly.
      outline.insert(outline.end(), {{right - foot, kLow, -1, right - foot, to},
                                     {right - joint, height, 1, right - at, from},
                                     {right - at, kHigh},
                                     {left + at, kHigh, 1, left + at, from},
                                     {left + joint, height, -1, left + foot, to},
                                     {left + foot, kLow}});
    }
    outline.push_back({0, kLow});
    return MakeRoundedProfile(outline, 40);
  }
  // Places on both sides.
  std::array<Vec3, 2> OnUpper() const { return On(at - upper * std::sin(0.3), kHigh - upper * (1 - std::cos(0.3))); }
  // Both places are 0.3 radians round from where the fillet leaves the plate. That is about 17
  // degrees, well before the arcs meet with the radii used here.
  std::array<Vec3, 2> OnLower() const { return On(Foot() + lower * std::sin(0.3), kLow + lower * (1 - std::cos(0.3))); }
  static std::array<Vec3, 2> On(double x, double z) { return {{{x, 20, z}, {2 * kMiddle - x, 20, z}}}; }
};

// What is resized rolls on the other one, on both sides alike.
TEST(BlendRadius, ChangesWhereTwoRunIntoEachOther) {
  // How far the two centres are apart along x. It depends on the radii alone, as the 60 cancels
  // out.
  const auto between = [](double upper, double lower) { return 60 - Bead{60, upper, lower}.Foot(); };
  const struct {
    Bead before;
    bool isUpper, isLower;
    // The fillet that keeps its radius keeps its place. With 5 and 4 the foot stays at 51.06, and
    // an upper one of 6 is 10 from it, so it begins at 61.06. When both change, the lower one
    // first rolls on the upper one at 60 to 49.05, and then the upper one on that to 60.88.
    double at;  // afterwards
  } cases[] = {{{60, 5, 5}, true, true, 60 - between(5, 6) + between(6, 6)},
               {{60, 5, 4}, true, false, 60 - between(5, 4) + between(6, 4)},
               {{60, 4, 5}, false, true, 60}};
  for (const auto& [before, isUpper, isLower, at] : cases) {
    SCOPED_TRACE(testing::Message() << before.upper << ' ' << before.lower);
    Hosted hosted;
    const int bead = before.Make();
    Array<int> fillets;
    for (const Vec3& place : before.OnUpper())
      if (isUpper) fillets.Add(FaceAt(bead, place));
    for (const Vec3& place : before.OnLower())
      if (isLower) fillets.Add(FaceAt(bead, place));
    EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::EditBlendRadius, fillets, 6.0));
    // What was not named must have its old radius, so the expected bead takes the new one just for
    // those that were passed.
    const Bead after{at, isUpper ? 6 : before.upper, isLower ? 6 : before.lower};
    EXPECT_NEAR(Volume(after.Make()), Volume(bead), 1e-6);
  }
}

// The larger of the two, too.
TEST(BlendRadius, ChangesInAllCopiesWhereTwoRunIntoEachOther) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const Bead bead{60, 5, 4};
  const int plate = bead.Make(2);
  Array<Array<int>> copies;
  // A second bead lies one plate width further on. Its faces are collected in the same order as
  // those of the first, so that the entries of the two copies correspond.
  for (const double shift : {0.0, 2 * Bead::kMiddle}) {
    copies.Add({});
    for (const Vec3& place : bead.OnUpper()) {
      const int face = FaceAt(plate, place + Vec3{shift, 0, 0});
      copies[copies.GetSize() - 1].Add(part.Call(slot::CreateReference, face, 0));
    }
  }
  const int along = part.Call(slot::CreateReference, part.Call(slot::CreateLine, LineData{{}, {1, 0, 0}}), 0);
  ASSERT_NE(0, part.Call(slot::LayoutRectangularPattern, copies, 2, 1, 2 * Bead::kMiddle, 0.0, along, 0));
  // The fillets of the first bead alone are passed. The pattern has to carry the change over to
  // the second, as the expected plate has both beads changed.
  Array<int> fillets;
  for (const Vec3& place : bead.OnUpper()) fillets.Add(FaceAt(plate, place));
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::EditBlendRadius, fillets, 6.0));
  // The lower fillets stay where they are, at 51.06, and with 6 and 4 the upper ones begin 10
  // further in, at 61.06.
  EXPECT_NEAR(Volume(Bead{bead.Foot() + 60 - Bead{60, 6, 4}.Foot(), 6, 4}.Make(2)), Volume(plate), 1e-6);
}

TEST(BlendRadius, StaysStagedWhereTwoRunIntoEachOther) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const Bead bead{60, 5, 4};
  // One fillet is named, that on the left. It is set once before the loop, and the second round
  // must be able to configure again from what the first one left, with a radius of 6 by then.
  part.Call(slot::OperationSetDragBlendRadius, Array<int>{FaceAt(bead.Make(), bead.OnUpper()[0])});
  for (const double radius : {6.0, 7.0}) {
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << radius;
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragBlendRadius, radius);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << radius;
    part.Call(slot::OperationEnd);
  }
}

// A joggled sheet: of the two fillets below the larger one could not follow.
TEST(BlendRadius, KeepsTheThicknessWhereTwoRunIntoEachOther) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The sheet is 2 thick throughout. Above, both arcs have a radius of 5, round (60, 25) and (50,
  // 25). Below, those round the same centres have 3 and 7, so that each pair shares an axis.
  const int sheet = MakeRoundedProfile({{0, 18},
                                        {50, 18, 1, 50, 25},
                                        {57, 25, -1, 60, 25},
                                        {60, 28},
                                        {100, 28},
                                        {100, 30},
                                        {60, 30, 1, 60, 25},
                                        {55, 25, -1, 50, 25},
                                        {50, 20},
                                        {0, 20}},
                                       40);
  const auto at = [&](double x, double z) { return FaceAt(sheet, {x, 20, z}); };
  // The places are 3, 4, 5 triangles from the centres: (56, 28) is 4 and 3 away from (60, 25), and
  // (54, 22) is 4 and 3 away from (50, 25). Below, the same directions are scaled to 3 and 7.
  const Array<int> above = {at(56, 28), at(54, 22)},
                   below = {at(60 - 3 * 0.8, 25 + 3 * 0.6), at(50 + 7 * 0.8, 25 - 7 * 0.6)};
  part.Call(slot::MakeOffset, sheet, Array<Array<int>>{above}, Array<Array<int>>{below}, Array<double>{2},
            part.Call(slot::CreateMakeOffsetOptions));
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  // For a sheet of 2 the fillets below would have to go from 3 to 4 and from 7 to 8 when those
  // above go to 6. The edit is to be refused as a conflict rather than make the sheet thinner.
  part.Call(slot::EditBlendRadius, above, 6.0);
  EXPECT_EQ(ResultTypeBlendConflict, part.Result());
}

// A hole through the corner of a shell has taken the fillet inside.
TEST(BlendRadius, ChangesWhereNoFilletIsLeftAcrossTheWall) {
  Hosted hosted;
  const int shell = Workpiece([](InteractionHandle&) {
                      const int block = MakeBlock();
                      EXPECT_TRUE(RoundEdges(block, {{0, 0, 10}}, 5) && HollowFromBelow(block));
                      return block;
                    })
                        .Drill({{3, 3, -1}}, 15, 2)
                        .Make(hosted.part);
  // The corner gets back what the smaller radius no longer takes: 0.2146 * (25 - 16) over a height
  // of 20 is 38.63. Nothing is counted for the inside, so any change there would show.
  const double volume = Volume(shell), gained = (1 - std::numbers::pi / 4) * (5 * 5 - 4 * 4) * 20;
  const int corner = FaceAt(shell, Around({0, 0, 0}, {100, 60, 20}, 5, 10)[4]);
  EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::EditBlendRadius, Array<int>{corner}, 4.0));
  EXPECT_NEAR(volume + gained, Volume(shell), 1e-6);
}

// The two larger ones of a corner meet where the third ends, and all have a round corner again when they are equal.
TEST(BlendRadius, MayBeSmallerThanOthersAtACorner) {
  // All three edges end at the corner (0, 0, 20), and with equal radii they are rounded in one
  // call.
  HostedEdit edit([] {
    const int block = MakeBlock();
    EXPECT_TRUE(RoundEdges(block, {{0, 0, 10}, {0, 30, 20}, {50, 0, 20}}, 3));
    return block;
  });
  // The radius it has now is needed to find the fillet, as its middle moves with it: 0.88 in from
  // both sides for 3, and 0.59 for 2.
  const auto setRadius = [&](double from, double to) {
    const double out = from * (1 - std::sqrt(0.5));
    return edit.part.Call(slot::EditBlendRadius, Array<int>{FaceAt(edit.body, {50, out, 20 - out})}, to);
  };
  const std::string before = Dump(edit.body);
  const int expected = MakeBlock();
  // The two larger ones are made first and the smaller one after them, so this block has the
  // corner that the edit is to arrive at. The dumps are compared, not just volumes, so the faces
  // there must match too.
  ASSERT_TRUE(RoundEdges(expected, {{0, 0, 10}, {0, 30, 20}}, 3) && RoundEdges(expected, {{50, 0, 20}}, 2));
  EXPECT_EQ(UpdateStatusModelChanged, setRadius(3, 2));
  EXPECT_EQ(Dump(expected), Dump(edit.body));
  EXPECT_EQ(UpdateStatusModelChanged, setRadius(2, 3));
  EXPECT_EQ(before, Dump(edit.body));
}

// On both sides of a rib they lie between the same two faces, and each ends at a corner of its own.
TEST(BlendRadius, ChangesOnBothSidesOfARib) {
  const double left = 4 * (1 - kDiagonal), right = 3 * (1 - kDiagonal);
  const Vec3 atFoot{20, 40 - left, 10 + left};
  // The first of these lies between floor and wall like the one at the foot, but beyond the rib.
  // The second stands upright between the rib and the wall.
  for (const Vec3& other : {Vec3{80, 40 - right, 10 + right}, {55 + right, 40 - right, 25}}) {
    std::string expected;
    for (const bool isAtOnce : {false, true}) {
      Hosted hosted;
      const int body = Block({0, 0, 0}, {100, 60, 10})
                           .Add(Block({0, 40, 10}, {100, 60, 50}))
                           .Add(Block({45, 10, 10}, {55, 40, 40}))
                           .Round({{20, 40, 10}, {45, 25, 10}, {45, 40, 25}}, 4)
                           .Round({{80, 40, 10}, {55, 25, 10}, {55, 40, 25}}, 3)
                           .Make(hosted.part);
      std::vector<Array<int>> calls = {{FaceAt(body, atFoot)}, {FaceAt(body, other)}};
      // Both fillets go into one call here, instead of one call for each. The result may not
      // depend on that, although they begin with 4 and 3.
      if (isAtOnce) calls = {{calls[0][0], calls[1][0]}};
      for (const Array<int>& fillets : calls) {
        EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::EditBlendRadius, fillets, 6.0)) << isAtOnce;
      }
      // The first pass, with separate calls, sets what the second is compared with. The string is
      // therefore declared outside this loop.
      if (!isAtOnce) expected = Dump(body);
      EXPECT_EQ(expected, Dump(body));
    }
  }
}

// The two sides of a bend share their axis anyway. A host can say that this ties nothing: nor do the edges round them.
TEST(BlendRadius, LeavesAnUnnamedSheetItsThickness) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted host;
    host.part.Call(slot::SetConfigureAlgorithm, algorithm);
    host.part.Call(slot::SetShellLikeMode, ShellLikeModeIgnoreShellLikeConcentricCylinders);
    // The option is kept for each pair of geometry types in both orders, so all of them have to be
    // set.
    for (int from = 0; from < FindGeometryTypeMax; ++from) {
      for (int to = 0; to < FindGeometryTypeMax; ++to) {
        host.part.Call(slot::SetRelationGeometryOption, FindRelationTypeConcentric, FindGeometryType(from),
                       FindGeometryType(to), 1);
      }
    }
    const int sheet = MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}});
    // The bend has its axis at x 100 and z 5, and its outer side has a radius of 5. The place is
    // out and down from there, at (103.54, 1.46).
    const double out = 5 * std::sqrt(0.5);
    const int outside = FaceAt(sheet, {100 + out, 30, 5 - out});
    host.part.Call(slot::OperationSetDragBlendRadius, Array<int>{outside});
    ASSERT_TRUE(host.part.Call(slot::OperationConfigure));
    host.part.Call(slot::OperationStart);
    host.part.Call(slot::OperationStepDragBlendRadius, 7.0);
    EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::OperationUpdate));
    // The flat part begins at z = 0, and its upper side must still be found at 2 after the outer
    // radius went from 5 to 7.
    EXPECT_NE(0, FaceAt(sheet, {50, 30, 2})) << algorithm;
  }
}

// The two cannot keep their axis then, as the other wall stays.
TEST(BlendRadius, StaysBesideAWallThatGetsThicker) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted host;
    host.part.Call(slot::SetConfigureAlgorithm, algorithm);
    LookForAllRelations(host.part);
    // The expected box has a front wall of 7 and the same radii. Its inner corner has moved along
    // with the wall, from an axis at (10, 10) to (10, 12), while the outer one is still at (10,
    // 10).
    const int box = MakeRoundBox(host, 10, 5), expected = MakeRoundBox(host, 10, 5, 7);
    const int outside = host.part.Call(slot::CreateReference, FaceAt(box, {40, 0, 10}), 0),
              inside = host.part.Call(slot::CreateReference, FaceAt(box, {40, 5, 10}), 0);
    // With the outer side fixed, the wall can get thicker only inwards.
    host.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{outside});
    const int thickness = host.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{outside, inside});
    host.part.Call(slot::OperationSetDragRelationValue, thickness);
    ASSERT_TRUE(host.part.Call(slot::OperationConfigure));
    host.part.Call(slot::OperationStart);
    host.part.Call(slot::OperationStepDragRelationValue, thickness, 7.0);
    EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::OperationUpdate)) << algorithm;
    EXPECT_EQ(Dump(expected), Dump(box)) << algorithm;
  }
}

// The host wants both on one axis, and the walls beside them thicker.
TEST(BlendRadius, IsWhatTheWallsLeaveOfIt) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted host;
    host.part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The axis stays at (10, 10), as the outer corner does not move. Walls of 7 leave 10 - 7 = 3
    // for the inner radius.
    const int box = MakeRoundBox(host, 10, 5), expected = MakeRoundBox(host, 10, 3, 7, 7);
    const auto refer = [&](const Vec3& place) { return host.part.Call(slot::CreateReference, FaceAt(box, place), 0); };
    constexpr double kOut = 10 * (1 - kDiagonal), kIn = 5 + 5 * (1 - kDiagonal);
    host.part.Call(slot::CreateRelation, RelationTypeConcentric,
                   Array<int>{refer({kOut, kOut, 10}), refer({kIn, kIn, 10})});
    // First the front wall, then the wall on the left. Both get their value before the one update,
    // since with a single thicker wall the inner corner could not touch both walls and keep the
    // axis.
    for (const auto& [outside, inside] : {std::pair(Vec3{40, 0, 10}, Vec3{40, 5, 10}), {{0, 25, 10}, {5, 25, 10}}}) {
      const Array<int> ends{refer(outside), refer(inside)};
      host.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{ends[0]});
      const int thickness = host.part.Call(slot::CreateRelation, RelationTypeDistance, ends);
      host.part.Call(slot::RelationSetValue, thickness, 7.0);
    }
    EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::Update)) << algorithm;
    EXPECT_EQ(Dump(expected), Dump(box)) << algorithm;
  }
}

// The corners of a box and of its room have one axis, by relations or classes that are looked for. Either takes the
// other along, unless the host holds that, and the walls stay.
TEST(BlendRadius, TakesAlongTheOneOnTheOtherSideOfAWall) {
  constexpr double kOut = 10 * (1 - kDiagonal), kIn = 5 + 5 * (1 - kDiagonal);
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2})
    for (const bool areClasses : {false, true})
      for (const bool isOuter : {false, true})
        for (const double by : {-4.5, -2.0, 6.0})
          for (const bool isHeld : {false, true}) {
            SCOPED_TRACE(testing::Message() << algorithm << ", classes " << areClasses << ", outer " << isOuter
                                            << " by " << by << ", held " << isHeld);
            HostedFind host;
            host.part.Call(slot::SetConfigureAlgorithm, algorithm);
            areClasses ? host.LookFor(GeometricFindRelationshipTypeSameAxis) : LookForAllRelations(host.part);
            // What is driven always changes, and the other one changes by as much unless it is
            // held. With -2 on the outer one that is 8 and 3, or 8 and 5 when held. Equal changes
            // keep a common axis: 0 + 8 and 5 + 3 are both 8.
            const int box = MakeRoundBox(host, 10, 5),
                      expected = MakeRoundBox(host, isOuter || !isHeld ? 10 + by : 10, isOuter && isHeld ? 5 : 5 + by);
            const auto measure = [&](bool ofOuter) {
              const int corner = FaceAt(box, ofOuter ? Vec3{kOut, kOut, 10} : Vec3{kIn, kIn, 10});
              return host.part.Call(slot::CreateRelation, RelationTypeRadius,
                                    Array<int>{host.part.Call(slot::CreateReference, corner, 0)});
            };
            // A radius relation whose value is not set holds the radius as it is. It goes to the
            // corner that is not driven.
            if (isHeld) measure(!isOuter);
            const int size = measure(isOuter);
            host.part.Call(slot::OperationSetDragRelationValue, size);
            ASSERT_TRUE(host.part.Call(slot::OperationConfigure));
            host.part.Call(slot::OperationStart);
            // The step takes the new radius itself, not the change. The smallest is 0.5, for the
            // inner corner with -4.5.
            host.part.Call(slot::OperationStepDragRelationValue, size, (isOuter ? 10 : 5) + by);
            EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::OperationUpdate));
            EXPECT_EQ(Dump(expected), Dump(box));
          }
}

// A cup from another system, hollowed: one half of the fillet below stands for both, and the wall stays as thick.
TEST(BlendRadius, IsThatOfBothHalvesOfAFillet) {
  double volumes[2];
  for (const bool areHalves : {false, true}) {
    Hosted host;
    const int cup = MakeTurned({{20, 0}, {20, 40}});
    ASSERT_TRUE(RoundEdges(cup, {{0, 20, 0}}, 5));
    // The faces are divided after rounding and before hollowing, so the inner side is made from
    // halves too.
    if (areHalves) InHalves(cup);
    const int options = host.part.Call(slot::CreateShellOptions);
    host.part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(cup)});
    host.part.Call(slot::Shell, 2, cup, options);
    const Array<int> fillet{FaceAt(cup, {0, 15 + 5 * kDiagonal, 5 - 5 * kDiagonal})};
    EXPECT_EQ(UpdateStatusModelChanged, host.part.Call(slot::EditBlendRadius, fillet, 7)) << areHalves;
    // The index is the flag: the whole cup comes first and the divided one second. Had just one
    // half been resized, the volumes would differ.
    volumes[areHalves] = Volume(cup);
  }
  EXPECT_NEAR(volumes[0], volumes[1], 1e-6);
}

// Two that end at each other, however much smaller or larger they get.
TEST(BlendRadius, IsThatOfBothWhereTwoMeet) {
  const std::vector<Vec3> edges{{50, 0, 20}, {0, 30, 20}};
  for (const double radius : {0.2, 1.0, 8.0}) {
    HostedEdit edit;
    const int expected = MakeBlock();
    ASSERT_TRUE(RoundEdges(edit.body, edges, 5) && RoundEdges(expected, edges, radius));
    const double out = 5 * (1 - std::sqrt(0.5));
    // One of the two is named, but the expected block has the new radius on both edges, which meet
    // at (0, 0, 20).
    const Array<int> fillet = {FaceAt(edit.body, {50, out, 20 - out})};
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::EditBlendRadius, fillet, radius)) << radius;
    EXPECT_EQ(Dump(expected), Dump(edit.body)) << radius;
  }
}

// The way to a radius must leave no trace: going to 5 directly and by way of 12 and 25 have to end
// in the same body.
TEST(BlendRadius, EndsTheSameByWhateverSteps) {
  std::string dumps[2];
  for (const bool isLong : {false, true}) {
    HostedEdit edit(MakeFilleted);
    InteractionHandle& part = edit.part;
    part.Call(slot::SetRepairDistantClashMode, RepairDistantClashModeOn);
    part.Call(slot::OperationSetDragBlendRadius, FilletOf(edit.body));
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    // The largest uses up the side.
    for (const double radius : isLong ? std::vector<double>{12, 25, 5} : std::vector<double>{5}) {
      part.Call(slot::OperationStepDragBlendRadius, radius);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    }
    // These are refused when stepping, with a result of their own, and no update follows. The body
    // must stay as the last good step left it, which the dump after the end confirms.
    for (const double radius : {0.0, -1.0, std::nan("")}) {
      part.Call(slot::OperationStepDragBlendRadius, radius);
      EXPECT_EQ(ResultTypeRadiusCrossesZero, part.Result()) << radius;
    }
    part.Call(slot::OperationEnd);
    // Labels are compared as well, so the side that 25 used up has to come back as the same one,
    // not just in the same place.
    dumps[isLong] = Dump(edit.body, DumpWith::Labels);
  }
  EXPECT_EQ(dumps[0], dumps[1]);
}
