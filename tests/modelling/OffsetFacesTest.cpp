// Faces that are offset, and walls that change their thickness, seen by a host.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/slots/Body.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Relation.h"
#include "host/slots/Shell.h"
#include "host/slots/Stepping.h"
#include "modelling/Bodies.h"
#include "support/Kernel.h"
#include "support/Turned.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

using kernel::kPi;

// Both rims of a hole of radius 5 about (50, 30) are rounded by 2; (55, 30) lies on them at z = 20
// and z = 0. The helpers check with EXPECT, as ASSERT needs a function that returns void, so the
// plate is handed back even when the rounding fails.
int MakeRimmedHole() {
  const int plate = MakeHoled();
  EXPECT_TRUE(RoundEdges(plate, {{55, 30, 20}, {55, 30, 0}}, 2));
  return plate;
}
// The boss has radius 8 and stands on the top, so (58, 30, 20) picks the circle at its foot. The
// fillet of 2 ends at z = 22, below the place at z = 25 where MovesThemOutwards looks for the wall
// of the boss.
int MakeFootedBoss() {
  const int plate = MakePlate({.roundBosses = {{50, 30, 8, 10}}});
  EXPECT_TRUE(RoundEdges(plate, {{58, 30, 20}}, 2));
  return plate;
}

// Hollows a block of 100 x 60 x 20 with its top open. A thickness of 2 leaves a hollow of 96 x 56
// x 18, so a volume of 120000 - 96768 = 23232, the number that the thickness tests below start
// from.
int MakeShell(InteractionHandle& part, double thickness) {
  const int block = MakeBlock(), options = part.Call(slot::CreateShellOptions);
  part.Call(slot::ShellOptionsSetShellType, options, ShellTypeInwards);
  part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(block)});
  part.Call(slot::Shell, thickness, block, options);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  return block;
}

// Of a plate that is open below, its corners at x = 100 round and most walls 3 thick.
double VolumeOfHollow(const PlateShape& shape, double corner, const std::vector<std::pair<Vec3, double>>& own) {
  Hosted hosted;
  const int plate = MakePlate(shape), options = hosted.part.Call(slot::CreateShellOptions);
  // A corner of 0 skips the rounding and still passes. The faces are looked up after it, so the
  // places in own have to lie on the rounded plate.
  EXPECT_TRUE(corner == 0 || RoundEdges(plate, {{100, 0, 10}, {100, 60, 10}}, corner));
  Array<int> walls;
  Array<double> thicknesses;
  // Fills two lists in step: a thickness belongs to the wall at the same index. With an empty own
  // both stay empty, and the walls get the 3 that the shell is given.
  for (const auto& [wall, thickness] : own) walls.Add(FaceAt(plate, wall)), thicknesses.Add(thickness);
  hosted.part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{FaceAt(plate, {50, 30, 0})});
  hosted.part.Call(slot::ShellOptionsSetOffsetInFaces, options, walls, thicknesses);
  hosted.part.Call(slot::Shell, 3.0, plate, options);
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  return Volume(plate);
}

}  // namespace

// The fillets between that wall and the next ones stay round inside, too.
TEST(Shell, GivesOneWallItsOwnThicknessBesideFillets) {
  for (const double own : {1.5, 3.5}) {
    Hosted hosted;
    const int block = MakeBlock();
    ASSERT_TRUE(RoundEdges(block, {{100, 0, 10}, {100, 60, 10}}, 8));
    const int options = hosted.part.Call(slot::CreateShellOptions);
    hosted.part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(block)});
    hosted.part.Call(slot::ShellOptionsSetOffsetInFaces, options, Array<int>{FaceAt(block, {100, 30, 10})},
                     Array<double>{own});
    hosted.part.Call(slot::Shell, 2.5, block, options);
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result()) << own;
    // A rounding of radius r takes r * r * (1 - pi / 4) from a square corner, and there are two.
    const auto corners = [](double radius, double height) { return (2 - kPi / 2) * radius * radius * height; };
    // The hollow runs from x = 2.5 to 100 - own, is 60 - 5 = 55 wide and 17.5 deep. Its corners
    // have radius 8 - 2.5 = 5.5 whether own is 1.5 or 3.5, so the unlike wall must not change
    // them.
    const double hollow = (97.5 - own) * 55 * 17.5 - corners(5.5, 17.5);
    EXPECT_NEAR(120000 - corners(8, 20) - hollow, Volume(block), 1e-6) << own;
  }
}

// A boss that is no wider than its two walls stays solid, and one with thinner walls hollow.
TEST(Shell, LeavesANarrowBossAsItIsBesideAWallOfItsOwn) {
  const Vec3 end{100, 30, 10}, side{37.5, 30, 25}, otherSide{42.5, 30, 25};
  const PlateShape shape{.bosses = {{40, 30, 5, 20, 10}}};
  // An end wall of 4 in place of 3 takes a slab of 1 x 54 x 17 from the hollow: 60 less two walls
  // of 3, and 20 less the 3 of the top. The boss is 5 wide, less than 3 + 3, and adds nothing to
  // the difference.
  EXPECT_NEAR(VolumeOfHollow(shape, 8, {}) + 54 * 17, VolumeOfHollow(shape, 8, {{end, 4}}), 1e-6);
  // Walls of 1.5 leave a room of 5 - 3 = 2 in the boss. The thicker end must still cost 54 * 17 =
  // 918, which it would not if that room got lost on the way.
  EXPECT_NEAR(VolumeOfHollow(shape, 8, {{side, 1.5}, {otherSide, 1.5}}) + 54 * 17,
              VolumeOfHollow(shape, 8, {{side, 1.5}, {otherSide, 1.5}, {end, 4}}), 1e-6);
}

// There is room between that wall and a pocket, but not for two thicker ones.
TEST(Shell, HollowsANarrowRoomBehindAThinnerWall) {
  const PlateShape shape{.z = 30, .pockets = {{90, 30, 10, 20, 12}}};
  const auto byCorners = [&shape](double end) {
    // Taking off the same plate with sharp corners leaves what the rounding alone does. The pocket
    // ends at x = 95, 5 before the end: walls of 1 and 3 leave a room of 1, while 3 and 3 would
    // need 6. The rounding must make the same difference either way.
    return VolumeOfHollow(shape, 8, {{{100, 30, 10}, end}}) - VolumeOfHollow(shape, 0, {{{100, 30, 10}, end}});
  };
  EXPECT_NEAR(byCorners(3), byCorners(1), 1e-6);
}

// Who names the fillet at the foot of a wall, but not the floor, gets it as round as it was.
TEST(EditThickness, LetsAFilletFollowTheWallAlone) {
  for (const double thickness : {1.0, 3.0}) {
    Hosted hosted;
    const int block = MakeBlock();
    ASSERT_TRUE(RoundEdges(block, {{100, 30, 0}}, 5));
    const int options = hosted.part.Call(slot::CreateShellOptions);
    hosted.part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(block)});
    hosted.part.Call(slot::Shell, 2.0, block, options);
    const double before = Volume(block), half = 3 * std::sqrt(0.5);
    // The inner fillet has radius 5 - 2 = 3 about x = 95, z = 5, and half leads to its middle at
    // 45 degrees. Both faces are looked up before the edit, while the wall is still at x = 98.
    const Array<int> wall{FaceAt(block, {98, 30, 10}), FaceAt(block, {95 + half, 30, 5 - half})};
    EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::EditThickness, wall, thickness, false)) << thickness;
    // As the fillet keeps its radius and moves with the wall, the change is a plain slab: 56 * 18
    // = 1008 more at a thickness of 3, and as much less at 1.
    EXPECT_NEAR(before + (thickness - 2) * 56 * 18, Volume(block), 1e-6) << thickness;
  }
}

// Who names the whole inside but one wall means the fillets, too, that go all round the floor.
TEST(EditThickness, LetsAllFilletsFollowThatReachAWallThatStays) {
  const auto volumeAfter = [](bool isAllNamed) {
    Hosted hosted;
    const int block = MakeBlock(100, 60, 30), options = hosted.part.Call(slot::CreateShellOptions);
    // Middles of arcs, measured from the sides of the block: edge on the outer corner of radius 8,
    // about 2.34; corner on the inner one of radius 6, about 3.76; foot on the inner fillet of
    // radius 3 at the floor, about 2.88.
    const double half = std::sqrt(0.5), edge = 8 - 8 * half, corner = 8 - 6 * half, foot = 5 - 3 * half;
    EXPECT_TRUE(RoundEdges(block, {{0, 0, 15}, {0, 60, 15}, {100, 0, 15}, {100, 60, 15}}, 8));
    // The upright edges were rounded first, so the rim of the bottom has eight pieces by now, four
    // straight ones and four arcs.
    EXPECT_TRUE(RoundEdges(block,
                           {{50, 0, 0},
                            {50, 60, 0},
                            {0, 30, 0},
                            {100, 30, 0},
                            {edge, edge, 0},
                            {edge, 60 - edge, 0},
                            {100 - edge, edge, 0},
                            {100 - edge, 60 - edge, 0}},
                           5));
    hosted.part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(block)});
    hosted.part.Call(slot::Shell, 2.0, block, options);
    // The wall at x = 98 is left out. The second run also names the two fillets that reach it and
    // those along the floor; both runs must end with the same volume.
    std::vector<Vec3> inside = {{2, 30, 15}, {50, 2, 15},          {50, 58, 15},
                                {50, 30, 2}, {corner, corner, 15}, {corner, 60 - corner, 15}};
    if (isAllNamed) {
      for (const Vec3& fillet : {Vec3{100 - corner, corner, 15},
                                 {100 - corner, 60 - corner, 15},
                                 {50, foot, foot},
                                 {50, 60 - foot, foot},
                                 {foot, 30, foot},
                                 {100 - foot, 30, foot}})
        inside.push_back(fillet);
    }
    Array<int> faces;
    for (const Vec3& place : inside) faces.Add(FaceAt(block, place));
    EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::EditThickness, faces, 3.0, false)) << isAllNamed;
    return Volume(block);
  };
  EXPECT_NEAR(volumeAfter(false), volumeAfter(true), 1e-6);
}

// It would no longer touch the walls beside it, though the host has that looked for.
TEST(EditThickness, RefusesToDragARoundCornerOutOfItsWalls) {
  Hosted hosted;
  const int block = MakeBlock(), options = hosted.part.Call(slot::CreateShellOptions);
  ASSERT_TRUE(RoundEdges(block, {{100, 0, 10}}, 8));
  hosted.part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(block)});
  hosted.part.Call(slot::Shell, 2.0, block, options);
  // The corner has its centre at (92, 8), so this leads to the middle of its outer face, about
  // (97.66, 2.34). The inner face has radius 6 and is not the one that is dragged.
  const double half = 8 * std::sqrt(0.5);
  hosted.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  hosted.part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, FindGeometryTypePlane,
                   FindGeometryTypeCylinderPartial, 1);
  hosted.part.Call(slot::OperationSetDragShellThickness, Array<int>{FaceAt(block, {92 + half, 8 - half, 10})}, false);
  EXPECT_FALSE(hosted.part.Call(slot::OperationConfigure));
}

TEST(OffsetFaces, MovesThemOutwards) {
  const struct {
    const char* what;
    int (*make)();
    std::vector<Vec3> faces;
    // Counted outwards from the material, which for the wall of a hole is towards its axis: -2
    // widens radius 5 to 7, 2 narrows it to 3, and 5 closes the hole. For the boss of radius 8, -9
    // is more than there is, so it goes.
    double offset;
    // Two sides moved by 5 make 110 x 60 x 20 = 132000. The smallest move adds 6000 * 1e-5 = 0.06,
    // far above the tolerance, so it would show if it was dropped.
    double volume;
  } cases[] = {
      {"hole made wider", MakeHoled, {{55, 30, 10}}, -2, 120000 - 49 * kPi * 20},
      {"hole made smaller", MakeHoled, {{55, 30, 10}}, 2, 120000 - 9 * kPi * 20},
      {"hole filled", MakeHoled, {{55, 30, 10}}, 5, 120000},
      {"hole filled with its fillets", MakeRimmedHole, {{55, 30, 10}}, 5, 120000},
      {"boss gone with its fillet", MakeFootedBoss, {{58, 30, 25}}, -9, 120000},
      {"top", [] { return MakeBlock(); }, {{50, 30, 20}}, 5, 150000},
      {"two opposite sides", [] { return MakeBlock(); }, {{0, 30, 10}, {100, 30, 10}}, 5, 132000},
      {"by very little", [] { return MakeBlock(); }, {{50, 30, 20}}, 1e-5, 120000.06},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    const int body = c.make();
    Array<int> faces;
    for (const Vec3& place : c.faces) faces.Add(FaceAt(body, place));
    EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::OffsetFaces, faces, Array<double>{c.offset}, 0));
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
    EXPECT_NEAR(c.volume, Volume(body), 1e-6);
  }
}

// A barrel with a rib gets narrower: its rims have no corners that could lie beyond the rib.
TEST(OffsetFaces, DrawInARoundSideWithARib) {
  const auto makeBarrel = [](double radius, double off) {
    const Workpiece barrel([radius, off](InteractionHandle&) {
      const Vec3 low, high{0, 0, 60};
      // The side is an arc about a point at half height that lies off beyond the axis. The rims
      // are 30 above and below it, hence the 900; for 70 and 40 they get a radius of about 23.2.
      // The same off with a radius smaller by 1 is the exact inward offset, so it serves as the
      // expected barrel.
      const double rim = std::sqrt(radius * radius - 900) - off;
      NetBuilder builder(BX::BodyType::Solid);
      builder.Face(kernel::MakePlane(kernel::Frame(low, {0, 0, -1})), true, {{builder.Ring(low, rim, false)}});
      builder.Face(kernel::MakePlane(kernel::Frame(high, {0, 0, 1})), true, {{builder.Ring(high, rim)}});
      const kernel::CurvePtr arc = kernel::MakeCircle(kernel::Frame({-off, 0, 30}, {0, -1, 0}, {1, 0, 0}), radius);
      builder.Face(kernel::MakeSpun(arc, low, {0, 0, 1}), false,
                   {{builder.Ring(low, rim)}, {builder.Ring(high, rim, false)}});
      return builder.Commit();
    });
    return Workpiece(barrel).Add(Block({-40, -2, 15}, {0, 2, 40}));
  };
  for (const bool areHalves : {false, true}) {
    const double radius = areHalves ? 90 : 70, off = areHalves ? 63 : 40;
    Hosted hosted;
    const int barrel = makeBarrel(radius, off).Make(hosted.part);
    const int expected = makeBarrel(radius - 1, off).Make(hosted.part);
    if (areHalves) InHalves(barrel, 0.7);
    // Height 50 is 20 above the middle, hence the 400. The positive x keeps clear of the rib,
    // which stands on the other side.
    const Array<int> side{FaceAt(barrel, {std::sqrt(radius * radius - 400) - off, 0, 50})};
    EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::OffsetFaces, side, Array<double>{-1}, 0)) << areHalves;
    EXPECT_NEAR(Volume(expected), Volume(barrel), 1e-3) << areHalves;
  }
}

// Who names one half of each means all of a round wall, with the fillet in it.
TEST(OffsetFaces, TakeTheOtherHalvesAlong) {
  const double root = std::sqrt(5.0), radius = 8;
  // The centre lies 8 inside the wall of radius 20, at y = 12, and 8 inside the cone 2y + z = 60,
  // at z = 36 - 8 * root. The sum of the two normals, (1, 0) and (2, 1) / root, points to the
  // middle of the fillet.
  const Vec3 fillet = Vec3{0, 12, 36 - 8 * root} + radius * kernel::Unit(Vec3{0, root + 2, 1});
  double volumes[2];
  for (const bool areHalves : {false, true}) {
    Hosted hosted;
    const int body = MakeTurned({{20, 0}, {20, 20}, {10, 40}});
    ASSERT_TRUE(RoundEdges(body, {{0, 20, 20}}, radius));
    if (areHalves) InHalves(body);
    const Array<int> wall{FaceAt(body, {0, 20, 5}), FaceAt(body, fillet), FaceAt(body, {0, 15, 30})};
    EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::OffsetFaces, wall, Array<double>{1}, 0)) << areHalves;
    volumes[areHalves] = Volume(body);
  }
  EXPECT_NEAR(volumes[0], volumes[1], 1e-6);
}

// It would touch the end in a line, and hang beyond that.
TEST(OffsetFaces, TakeWhatStandsAtTheirEndAlong) {
  Hosted hosted;
  const Workpiece rib = Bar({{50, 25}, {60, 25}, {55, 35}}, 10, 20);
  const int body = Block({0, 0, 0}, {60, 10, 40}).Add(rib).Make(hosted.part);
  const Array<int> end{FaceAt(body, {60, 5, 10})};
  // The end goes from x = 60 to 50, where the outline of the rib has its corner (50, 25). The 50 x
  // 10 x 40 = 20000 that are left hold nothing of the rib.
  EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::OffsetFaces, end, Array<double>{-10}, 0));
  EXPECT_NEAR(20000, Volume(body), 1e-6);
}

// The underside of a block that hangs over the side grows inwards, past another block.
TEST(OffsetFaces, DrawASideInUnderWhatHangsOverIt) {
  Hosted hosted;
  const int body = Block({0, 0, 0}, {60, 40, 10})
                       .Add(Block({15, 25, 10}, {45, 45, 25}))
                       .Add(Block({5, 5, 10}, {30, 30, 20}))
                       .Make(hosted.part);
  const double before = Volume(body);
  // The side goes from y = 40 to 26. The block that starts at y = 25 keeps a strip of 1 to stand
  // on, and the one that ends at y = 30 comes to hang over by 4. Both stay whole, so just the
  // lowest layer loses volume.
  const Array<int> side{FaceAt(body, {3, 40, 5})};
  EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::OffsetFaces, side, Array<double>{-14}, 0));
  EXPECT_NEAR(before - 60 * 14 * 10, Volume(body), 1e-6);
}

TEST(OffsetFaces, EditsThicknessOfAWall) {
  Hosted hosted;
  const int body = MakeShell(hosted.part, 2);
  EXPECT_NEAR(23232, Volume(body), 1e-6);
  const Array<int> side = {FaceAt(body, {100, 30, 10})};
  // The outer face moves and the inner one stays, so a unit adds 60 * 20 = 1200, and 5 gives 23232
  // + 3600. The second 6 alters no volume and is still reported as a change.
  const struct { double thickness, volume; } steps[] = {{5, 26832}, {6, 28032}, {6, 28032}, {2, 23232}};
  for (const auto& [thickness, volume] : steps) {
    EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::EditThickness, side, thickness, false)) << thickness;
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
    EXPECT_NEAR(volume, Volume(body), 1e-6);
  }
}

TEST(OffsetFaces, FollowsEachStep) {
  const auto area = [](double radius) { return 6000 - kPi * radius * radius; };
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeHoled();
  part.Call(slot::OperationSetDragOffsetValues, Array<int>{FaceAt(body, {55, 30, 10})}, 0);
  // Offsets count from the start of the operation, not from the last step. The radius is 5 -
  // offset, so 6, 2, 0 and 7; after the step that closes the hole, the next has to bring it back.
  const auto step = [&](double offset) {
    Array<double> offsets = {offset};
    part.Call(slot::OperationStepDragOffsetValues, offsets);
    return part.Call(slot::OperationUpdate);
  };
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  for (const double offset : {-1.0, 3.0, 5.0, -2.0}) {
    EXPECT_EQ(UpdateStatusModelChanged, step(offset));
    EXPECT_NEAR(20 * area(5 - offset), Volume(body), 1e-6);
  }
  // A radius of 45 does not fit into a block 60 wide. The step fails without ending the operation,
  // and the next one still counts from the same start.
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, step(-40));
  EXPECT_EQ(UpdateStatusModelChanged, step(-2));
  part.Call(slot::OperationEnd);

  // The faces named above serve a second run. It starts from the radius 7 that the first has left,
  // so 1 gives 6, and the abort leads back to 7, not to 5.
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  EXPECT_EQ(UpdateStatusModelChanged, step(1));
  EXPECT_NEAR(20 * area(6), Volume(body), 1e-6);
  part.Call(slot::OperationAbort);
  EXPECT_NEAR(20 * area(7), Volume(body), 1e-6);
}

// The thickness that the last drag has left counts for the next.
TEST(OffsetFaces, DragsThicknessAgain) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeShell(part, 2);
  // The face is named once for the three runs. The thickness is absolute: after 6, a step to 1
  // gives 23232 - 1200.
  part.Call(slot::OperationSetDragShellThickness, Array<int>{FaceAt(body, {100, 30, 10})}, false);
  for (const double thickness : {5.0, 6.0, 1.0}) {
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragShellThickness, thickness);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    EXPECT_NEAR(23232 + 1200 * (thickness - 2), Volume(body), 1e-6);
    part.Call(slot::OperationEnd);
  }
}

TEST(OffsetFaces, KnowsTheWallsThatTheBodyRemembers) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeShell(part, 2);
  const Array<int> side = {FaceAt(body, {100, 30, 10})}, opposite = {FaceAt(body, {0, 30, 10})};
  const auto edit = [&part](const Array<int>& faces, double thickness) {
    part.Call(slot::EditThickness, faces, thickness, false);
    return part.Result();
  };
  const int removal = part.Call(slot::CreateRemoveFaceShellPersistentDataOptions);
  part.Call(slot::RemoveFaceShellPersistentData, side[0], removal);
  EXPECT_EQ(ResultTypeNotFound, edit(side, 5));
  EXPECT_EQ(ResultTypeSuccess, edit(opposite, 5));

  const int extraction = part.Call(slot::CreateExtractBodyPersistentDataOptions);
  part.Call(slot::ExtractBodyPersistentDataOptionsSetStoreRelations, extraction, true);
  part.Call(slot::ExtractBodyPersistentData, body, extraction);
  EXPECT_EQ(ResultTypeNotFound, edit(opposite, 6));
  part.Call(slot::RestoreBodyPersistentData, body, part.Call(slot::CreateRestoreBodyPersistentDataOptions));
  EXPECT_EQ(ResultTypeSuccess, edit(opposite, 6));
  // The opposite wall is 6 thick and the first one still 2, hence 23232 + 4 * 1200.
  EXPECT_NEAR(28032, Volume(body), 1e-6);
}

// What the drag has found goes with it.
TEST(OffsetFaces, FollowsADragThatWasUndone) {
  Hosted hosted;
  const int body = MakeShell(hosted.part, 2);
  const int side = FaceAt(body, {100, 30, 10}), mark = hosted.part.Call(slot::CreateMark);
  hosted.part.Call(slot::AddSelectedReference, hosted.part.Call(slot::CreateReference, side, 0));
  ASSERT_TRUE(StartLinearDrag(hosted.part, {1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(hosted.part, {5, 0, 0}));
  hosted.part.Call(slot::OperationEnd);
  hosted.part.Call(slot::OperationClear);
  hosted.part.Call(slot::RollToMark, mark);
  EXPECT_NEAR(23232, Volume(body), 1e-6);
  EXPECT_EQ(UpdateStatusModelChanged, hosted.part.Call(slot::OffsetFaces, Array<int>{side}, Array<double>{5}, 0));
  // An offset takes the inner face of the wall along, unlike an edit of the thickness: the hollow
  // grows from 96 to 101, and the wall stays 2 thick. With the outer face alone it would be 29232
  // and not 24192.
  EXPECT_NEAR(105 * 60 * 20 - 101 * 56 * 18, Volume(body), 1e-6);
}

TEST(OffsetFaces, RefusesWhatCannotBe) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeHoled(), top = TopFace(body), wall = FaceAt(body, {55, 30, 10});
  const std::string before = Dump(body, DumpWith::Labels);
  const struct {
    const char* what;
    Array<int> faces;
    Array<double> offsets;
    ResultType result;
    UpdateStatus status;
  } cases[] = {
      {"to the bottom", {top}, {-20}, ResultTypeFailed, UpdateStatusSolvedWithoutChange},
      {"through the bottom", {top}, {-30}, ResultTypeFailed, UpdateStatusSolvedWithoutChange},
      {"wider than the block", {wall}, {-50}, ResultTypeFailed, UpdateStatusSolvedWithoutChange},
      {"no number", {top}, {std::nan("")}, ResultTypeNotFound, {}},
      {"two values", {top, wall}, {1, 2}, ResultTypeNotFound, {}},
      {"one face twice", {top, top}, {1}, ResultTypeRepeated, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    EXPECT_EQ(c.status, part.Call(slot::OffsetFaces, c.faces, c.offsets, 0));
    EXPECT_EQ(c.result, part.Result());
    EXPECT_EQ(before, Dump(body, DumpWith::Labels));
  }
  for (const auto& [type, held, result] : {std::tuple{RelationTypeFixed, top, ResultTypeFaceFixed},
                                           {RelationTypeRadius, wall, ResultTypeFaceRadiusGiven}}) {
    const int relation = part.Call(slot::CreateRelation, type, Array<int>{part.Call(slot::CreateReference, held, 0)});
    part.Call(slot::OffsetFaces, Array<int>{held}, Array<double>{1}, 0);
    EXPECT_EQ(result, part.Result());
    // The relation has to go, or the fixed top would refuse the last offset of this test.
    part.Call(slot::DestroyObject, relation);
  }
  EXPECT_EQ(UpdateStatus{}, part.Call(slot::EditThickness, Array<int>{top}, 2.0, false));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, Array<int>{top}, Array<double>{5}, 0));
  EXPECT_NEAR((6000 - 25 * kPi) * 25, Volume(body), 1e-6);
}

// Edits in one call take the kernel's tags, and a reference has one, too.
TEST(OffsetFaces, TakesNoReferencesAndLaysNoEdges) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeBlock(), top = part.Call(slot::CreateReference, TopFace(body), 0);
  part.Call(slot::OffsetFaces, Array<int>{top}, Array<double>{5}, 0);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  part.Call(slot::OperationSetDragOffsetValues, Array<int>{top}, 0);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  const Array<Array<int>> bottom = {{FaceAt(body, {80, 30, 0})}};
  const int edge = EdgeAt(body, {50, 0, 20});
  for (const int other : {top, edge}) {
    part.Call(slot::OperationSetCreateOffset, Array<Array<int>>{{other}}, bottom, Array<double>{-24}, 0);
    EXPECT_EQ(ResultTypeNotFound, part.Result());
  }
}
