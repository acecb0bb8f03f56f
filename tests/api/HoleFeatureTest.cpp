/*
 * Checks how a hole in a plate becomes a feature, is read back, follows its wall, is looked up by
 * identifier, and is refused or cut into solid material. The tests start from one valid
 * description and alter it where their case needs it. A segment that names faces ties the feature
 * to walls that exist, while one without faces can have them cut. Calls go through the host's
 * slots, but the frame kept with a feature is read from inside the interaction.
 */
#include <cmath>

#include "HostedOptions.h"
#include "LinearDrag.h"
#include "api/HostHoles.h"
#include "host/Features.h"
#include "host/slots/Body.h"
#include "host/slots/Feature.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Tracking.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/CoordinateSystem.h"

using namespace QOR;

namespace {

// A plate with a hole, which has no feature yet.
struct HostedHole : HostedOptions {
  // The base classes come first, so the kernel session runs before the plate is made. The plate
  // must stay ahead of the wall, which is looked up on it.
  const int plate = MakePlate({.holes = {{50, 30, 5}}});
  // The wall is met at x = 50 + 5, the hole's centre plus its radius, halfway up the plate.
  const int wall = FaceAt(plate, {55, 30, 10});

  HoleFeatureData Describe() const {
    // The hole runs from z = 20 down to its open end at z = 0, which agrees with the depth of 20
    // in its one segment.
    HoleFeatureData hole(HoleFeatureTypeThrough, {50, 30, 20}, {0, 0, -1}, {0, 1, 0}, {TopFace(plate)}, {}, 0, {}, 0, 0,
                         {50, 30, 0}, 0);
    hole.updateType = HoleFeatureUpdateTypeSecond;
    hole.identifier = 3;
    hole.holeSignature.holeSignatureComponentArray = {{HoleSignatureComponentTypeStraight, 20, 5, 0, 0, {wall}}};
    return hole;
  }
};

}  // namespace

TEST_F(HostedHole, BecomesAFeatureAndIsToldAsItWas) {
  const HoleFeatureData made = Describe();
  // Tracking has to be asked for before the feature is made, because the events read below are
  // those of that call.
  part.TrackNextCalls(true);
  const int feature = part.Call(slot::CreateHoleFeature, made);
  ASSERT_NE(0, feature) << part.Result();
  part.KeepTrackingData(true);
  Array<FeatureTracking> tracked;
  ASSERT_EQ(1, part.Call(slot::GetFeatureTracking, tracked));
  EXPECT_EQ(3, tracked[0].identifier);
  EXPECT_EQ(feature, tracked[0].events[0].newFeatureTag);
  part.KeepTrackingData(false);

  HoleFeatureData told;
  part.Call(slot::HoleGetFeatureData, feature, told);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(VOVERAD019::HoleFeatureDataToUnit(made), VOVERAD019::HoleFeatureDataToUnit(told));

  // Its frame stays on it.
  VOVERAD019::CSysAttribData frame(VOVERAD019::CoordinateSystem::FindCSysAttrib(Inside(part.Tag()), feature));
  ASSERT_TRUE(frame.ReadAttributeData());
  // The description gives an x and a z axis alone, so the middle one stays unset.
  EXPECT_TRUE(frame.axes[0].isSet && !frame.axes[1].isSet && frame.axes[2].isSet);
  EXPECT_EQ(-1, frame.axes[2].direction.z);
  EXPECT_EQ(50, frame.origin.x);
}

TEST_F(HostedHole, TakesItsFrameAlong) {
  const int feature = part.Call(slot::CreateHoleFeature, Describe());
  // The wall is selected, not the feature, so the frame has to follow from the move of the face:
  // the wall goes from x = 55 to 65 and the origin from 50 to 60.
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, wall, 0));
  ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0})) << part.Result();
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {10, 0, 0}));
  ASSERT_NE(0, FaceAt(plate, {65, 30, 10}));
  VOVERAD019::CSysAttribData frame(VOVERAD019::CoordinateSystem::FindCSysAttrib(Inside(part.Tag()), feature));
  ASSERT_TRUE(frame.ReadAttributeData());
  EXPECT_NEAR(60, frame.origin.x, 1e-8);
}

TEST_F(HostedHole, IsToldFromAnotherWithItsIdentifier) {
  HoleFeatureData fromBelow = Describe();
  // The same hole described from its other end. Both keep identifier 3, so a search for 3 must
  // give two features.
  fromBelow.origin = {50, 30, 0};
  fromBelow.zAxis = {0, 0, 1};
  for (const HoleFeatureData& hole : {Describe(), fromBelow}) ASSERT_NE(0, part.Call(slot::CreateHoleFeature, hole));
  const struct {
    int identifier, count;
    ResultType result;
  } cases[] = {{3, 2, ResultTypeSuccess}, {4, 0, ResultTypeFailed}};
  for (const auto& c : cases) {
    Array<int> found;
    part.Call(slot::BodyFindFeaturesById, plate, c.identifier, found);
    EXPECT_EQ(c.count, found.GetSize());
    EXPECT_EQ(c.result, part.Result());
  }
  ReadBack();  // which is equal
}

TEST_F(HostedHole, IsRefusedWhenItIsNotWhole) {
  HoleFeatureData withoutAxis = Describe(), withoutSegments = Describe(), ofAnotherKind = Describe(),
                  endless = Describe(), withoutStep = Describe();
  withoutAxis.xAxis = {0, 0, 0};
  withoutSegments.holeSignature = {};
  ofAnotherKind.holeSignature.holeSignatureComponentArray[0].faces = {TopFace(plate)};  // its under
  endless.holeSignature.holeSignatureComponentArray[0].depth = INFINITY;
  // No wall stands behind the segment now, so its depth has to count. Infinity is refused, while
  // the test below has a finite 1e10 accepted for a through hole.
  endless.holeSignature.holeSignatureComponentArray[0].faces = {};
  withoutStep.origin = {20, 30, 20};  // beside the hole, from a radius of 8 to one of 5
  withoutStep.holeSignature.holeSignatureComponentArray = {{HoleSignatureComponentTypeStraight, 6, 8, 0, 0, {}},
                                                           {HoleSignatureComponentTypeStraight, 20, 5, 0, 0, {}}};
  for (const HoleFeatureData& hole : {withoutAxis, withoutSegments, ofAnotherKind, endless, withoutStep}) {
    EXPECT_EQ(0, part.Call(slot::CreateHoleFeature, hole));
    EXPECT_EQ(ResultTypeFailed, part.Result());
  }
  HoleFeatureData told;
  part.Call(slot::HoleGetFeatureData, wall, told);
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "a face is no hole";
}

// Some hosts say "through all" by a depth beyond everything; no bottom can lie there.
TEST_F(HostedHole, GoesThroughHoweverDeepItIsSaidToBe) {
  const double before = Volume(plate), depth = 1e10;
  HoleFeatureData hole = Describe();
  hole.origin = {20, 30, 20};
  hole.openEndOrigin = {20, 30, 20 - depth};
  hole.holeSignature.holeSignatureComponentArray = {{HoleSignatureComponentTypeStraight, depth, 5, 0, 0, {}},
                                                    {HoleSignatureComponentTypeEnd, depth, 5, 0, 0, {}}};
  hole.holeType = HoleFeatureTypeBlind;
  // A blind hole would need its bottom 1e10 below the top. The volume is compared exactly, since a
  // refused call must leave the plate untouched.
  EXPECT_EQ(0, part.Call(slot::CreateHoleFeature, hole));
  EXPECT_EQ(before, Volume(plate));
  hole.holeType = HoleFeatureTypeThrough;
  hole.holeSignature.holeSignatureComponentArray = {{HoleSignatureComponentTypeStraight, depth, 5, 0, 0, {}}};
  EXPECT_NE(0, part.Call(slot::CreateHoleFeature, hole));
  // Only the plate's thickness of 20 is removed, whatever the depth says: pi * 5 * 5 * 20 = 500
  // pi, with pi taken from acos(-1).
  EXPECT_NEAR(before - 500 * std::acos(-1), Volume(plate), 1e-5);
}

TEST_F(HostedHole, IsSunkWhereItHasNoFacesAndFilledAgain) {
  const double before = Volume(plate);
  HoleFeatureData hole = Describe();
  // The plate is solid here, 30 away from its own hole, so the wall has to be cut.
  hole.origin = {20, 30, 20};
  hole.openEndOrigin = {20, 30, 0};
  hole.holeSignature.holeSignatureComponentArray[0].faces = {};
  const int feature = part.Call(slot::CreateHoleFeature, hole);
  ASSERT_NE(0, feature) << part.Result();
  EXPECT_NEAR(before - 500 * std::acos(-1), Volume(plate), 1e-5);
  EXPECT_NE(0, FaceAt(plate, {25, 30, 10}));
  // The volume is compared with a tolerance afterwards, as the plate has been cut and filled in
  // between.
  part.Call(slot::DeleteFeature, feature, true);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_NEAR(before, Volume(plate), 1e-5);
}
