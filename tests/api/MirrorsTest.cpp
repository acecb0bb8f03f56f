/*
 * Checks mirrors that are given to the host outright and symmetry that it finds by itself. The
 * fixture supplies a plate with paired bores and the references for a mirror; its tests create
 * that mirror, then roll back, read a copy or drag a bore to see what is left of it. The other
 * tests build their own plates: one turns a flat mirror into nested ones, and two drag a single
 * face and look in the model for the faces that had to follow.
 */
#include <gtest/gtest.h>

#include "HostedFind.h"
#include "HostedOptions.h"
#include "LinearDrag.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Geometry.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/Structure.h"

using namespace QOR;

namespace {

// Four bores, two on each side of a wall that can be a mirror.
class HostedMirrors : public HostedOptions {
 protected:
  int ReferTo(const Vec3& position) { return part.Call(slot::CreateReference, FaceAt(plate, position), 0); }

  struct Sides {
    int plane = 0;
    Array<int> first, second;

    // Covers the plane and both lists, so a changed order within a side counts as a difference.
    bool operator==(const Sides&) const = default;
  };
  // A mirror that has been rolled away fills nothing in, so it reads as plane 0 with two empty
  // sides. The count returned by the call is that of the second side.
  static Sides Ask(InteractionHandle& interaction, int mirror) {
    Sides sides;
    const int count = interaction.Call(slot::MirrorGetObjects, mirror, sides.plane, sides.first, sides.second);
    EXPECT_EQ(sides.second.GetSize(), count);
    return sides;
  }

  // The pocket is 10 wide about x = 55, so its wall at x = 50 lies midway between the bores at 20
  // and 80. The plate has to be declared ahead of expected, because ReferTo reads it while
  // expected is being initialised.
  const int plate =
      MakePlate({.holes = {{20, 10, 5}, {20, 50, 5}, {80, 10, 5}, {80, 50, 5}}, .pockets = {{55, 35, 10, 10, 5}}});
  const Sides expected = {ReferTo({50, 35, 18}),
                          {ReferTo({15, 10, 10}), ReferTo({15, 50, 10})},
                          {ReferTo({75, 10, 10}), ReferTo({75, 50, 10})}};
};

}  // namespace

TEST_F(HostedMirrors, TellTheirPlaneAndBothSidesInOrder) {
  const int before = part.Call(slot::CreateMark);
  const int mirror = part.Call(slot::CreateMirror, expected.plane, expected.first, expected.second);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(expected, Ask(part, mirror));

  // With a mark on either side of the creation, rolling to the first takes the mirror away and
  // rolling on to the second brings it back under the same tag.
  const int after = part.Call(slot::CreateMark);
  part.Call(slot::RollToMark, before);
  EXPECT_EQ(Sides(), Ask(part, mirror));
  EXPECT_NE(ResultTypeSuccess, part.Result());
  part.Call(slot::RollToMark, after);
  EXPECT_EQ(expected, Ask(part, mirror));

  InteractionHandle copy = ReadBack();
  const Sides read = Ask(copy, OnlyOne(copy, ObjectTypeMirror));
  EXPECT_EQ(2, read.first.GetSize());
  EXPECT_EQ(2, read.second.GetSize());
}

TEST_F(HostedMirrors, NeedAPlane) {
  // Neither a missing reference nor the round wall of a bore will do as a plane.
  for (const int plane : {0, expected.first[0]}) {
    part.Call(slot::CreateMirror, plane, expected.first, expected.second);
    EXPECT_EQ(ResultTypeFailed, part.Result());
  }
}

// The file holds all that the host has, also once the face in the middle is gone.
TEST_F(HostedMirrors, AreKeptWithoutTheirPlane) {
  part.Call(slot::CreateMirror, expected.plane, expected.first, expected.second);
  // The four walls of the pocket and its floor at z = 15; the wall at x = 50 was the plane of the
  // mirror.
  const Array<int> pocket = {FaceAt(plate, {50, 35, 18}), FaceAt(plate, {60, 35, 18}), FaceAt(plate, {55, 30, 18}),
                             FaceAt(plate, {55, 40, 18}), FaceAt(plate, {55, 35, 15})};
  part.Call(slot::DeleteFaces, pocket, part.Call(slot::CreateDeleteFacesOptions));
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  InteractionHandle copy = ReadBack();
  const Sides read = Ask(copy, OnlyOne(copy, ObjectTypeMirror));
  EXPECT_EQ(0, read.plane);
  EXPECT_EQ(2, read.first.GetSize());
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  part.Call(slot::AddSelectedReference, expected.first[0]);
  ASSERT_TRUE(StartLinearDrag(part, {2, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {2, 0, 0}));
  // Were the mirror still at work, the right bore would go from x = 80 to 78 and its wall from 75
  // to 73, leaving no face at this point.
  EXPECT_NO_THROW(FaceAt(plate, {75, 10, 10}));  // nothing follows
}

TEST_F(HostedMirrors, HavePartnersForAll) {
  EXPECT_EQ(0, part.Call(slot::CreateMirror, expected.plane, expected.first, Array<int>{expected.second[0]}));
  EXPECT_EQ(ResultTypeFailed, part.Result());
}

// Four holes in a row: the outer two pairs mirror each other, and so do the two on the left.
TEST(HostedStructures, SayOutrightWhatNests) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakePlate({.holes = {{20, 30, 3}, {40, 30, 3}, {60, 30, 3}, {80, 30, 3}}});
  const auto hole = [&](double x) { return part.Call(slot::CreateReference, FaceAt(body, {x + 3, 30, 10}), 0); };
  const auto planeAt = [&](double x) {
    return part.Call(slot::CreateReference, VOVERAD019::BXUtils().PlaneCreate({x, 0, 0}, {1, 0, 0}), 0);
  };
  const int holes[] = {hole(20), hole(40), hole(60), hole(80)};
  using List = Array<int>;
  const int inner = part.Call(slot::CreateMirror, planeAt(30), List{holes[0]}, List{holes[1]});
  const int mark = part.Call(slot::CreateMark);
  // 0 leaves the second hole without a partner. Rolling back removes the outer mirror of the round
  // before, while inner, made ahead of the mark, stays.
  for (const int partner : {0, holes[2]}) {
    part.Call(slot::RollToMark, mark);
    const int outer = part.Call(slot::CreateMirror, planeAt(50), List{holes[0], holes[1]}, List{holes[3], partner});

    List changed, made, side1, side2;
    part.Call(slot::StructureStandardise, 0, changed, made, 0);
    ASSERT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(List{outer}, changed);
    ASSERT_EQ(1, made.GetSize());
    int plane = 0;
    part.Call(slot::MirrorGetObjects, outer, plane, side1, side2);
    // The outer mirror now takes inner onto the new one, which pairs the holes at 80 and 60 in the
    // order of their originals at 20 and 40.
    EXPECT_EQ(std::pair(List{inner}, made), std::pair(side1, side2));
    part.Call(slot::MirrorGetObjects, made[0], plane, side1, side2);
    EXPECT_EQ(std::pair(List{holes[3]}, List{partner}), std::pair(side1, side2));
    VOVERAD019::GeometryDefinition middle;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, plane), middle);
    // The plane at 30 reflected in the one at 50: 2 * 50 - 30 = 70.
    EXPECT_NEAR(70, middle.position.x, 1e-9);

    // Both lists still hold the first answer, so the comparison also shows that the call empties
    // them.
    part.Call(slot::StructureStandardise, 0, changed, made, 0);
    EXPECT_EQ(std::pair(List(), List()), std::pair(changed, made)) << "nothing is left to say";
  }
}

// A bore is dragged towards the middle of its plate, and the other one comes to meet it.
TEST(HostedStructures, AreFoundWhereverAnInstanceIsPlaced) {
  Double4x4 turned;
  // A turn about z with cosine 0.6 and sine 0.8; the other placement only shifts by 1000 along x.
  turned.m[0][0] = turned.m[1][1] = 0.6;
  turned.m[0][1] = -0.8;
  turned.m[1][0] = 0.8;
  Double4x4 away;
  away.m[0][3] = 1000;
  for (const Double4x4& place : {turned, away}) {
    HostedFind host;
    InteractionHandle& part = host.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetFindGeometricMirrorsMode, FindGeometricMirrorsModeObjectBased);
    host.LookFor(GeometricFindRelationshipTypeSymmetric, {GeometricFindGeometryTypeCylinder});
    const int plate = MakePlate({.holes = {{20, 30, 5}, {80, 30, 5}}, .pockets = {{60, 50, 20, 10, 5}}});
    const int instance = part.Call(slot::CreateInstance, plate, place);
    const int middle = part.Call(slot::CreateReference, FaceAt(plate, {50, 50, 18}), instance);
    part.Call(slot::SetSymmetryPlanes, Array<int>{middle});
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(plate, {15, 30, 10}), instance));
    // The first column of the placement is the plate's own x axis seen from outside, so in the
    // turned case a drag by 3 ends at {1.8, 2.4, 0}.
    const double start[] = {0, 0, 0}, along[] = {place.m[0][0], place.m[1][0], 0},
                 end[] = {3 * along[0], 3 * along[1], 0};
    part.Call(slot::OperationSetDragLinear, start, along, start);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragLinear, end);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    // Faces are looked up in the plate's own coordinates, whatever the placement. The bore at 20
    // moves to 23 and its partner from 80 to 77, which puts their walls at 18 and 72.
    EXPECT_NO_THROW(FaceAt(plate, {18, 30, 10}));
    EXPECT_NO_THROW(FaceAt(plate, {72, 30, 10}));
  }
}

// The plane runs through the boss in the middle, whichever of them is dragged.
TEST(HostedStructures, KeepWhatIsSymmetricInItselfTogether) {
  for (const double dragged : {20, 50}) {
    HostedFind host;
    InteractionHandle& part = host.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    host.LookFor({{GeometricFindRelationshipTypeSamePlane, GeometricFindLevelAll},
                  {GeometricFindRelationshipTypeSymmetric, GeometricFindLevelAll}});
    const int plate = MakePlate({.bosses = {{20, 30, 10, 10, 10}, {50, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
    const int middle = VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0});
    part.Call(slot::GeometryAddToBody, middle, plate, 0LL);
    part.Call(slot::SetSymmetryPlanes, Array<int>{part.Call(slot::CreateReference, middle, 0)});
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(plate, {dragged, 30, 30}), 0));
    ASSERT_TRUE(StartLinearDrag(part, {0, 0, 3})) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 3}));
    // The plate of 100 by 60 by 20 has 120000, and each boss of 10 by 10 grows from 10 to 13 in
    // height. Had one boss risen alone, the sum would be 123300 instead of 123900.
    EXPECT_NEAR(120000 + 3 * 1300, Volume(plate), 1e-5) << dragged;
  }
}
