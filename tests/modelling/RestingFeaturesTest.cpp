// Features that rest on others, and what belongs to them.

#include <gtest/gtest.h>

#include "FeatureHosts.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Debug.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Feature.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Part.h"

using namespace QOR;

// One pocket rests on the end of the plate, the other one on a wall of the first.
TEST(ComplexFeatures, AreMadeAnewWithWhatTheyRestOn) {
  HostedEdit edit([] {
    return MakePlate({.pockets = {{80, 30, 10, 20, 10}, {55, 30, 10, 20, 10}, {30, 30, 10, 20, 10}}});
  });
  // Each pocket has its floor at z = 10 and its walls 5 to either side in x and 10 in y. The one
  // at x = 80 has walls at 75 and 85. The point given as under picks the face that the pocket
  // rests on.
  const auto make = [&](double x, const Vec3& under, int identifier) {
    return MakeFeature(edit.body, KYM::FeatureType::Complex,
                       {{x, 30, 10}, {x - 5, 30, 15}, {x + 5, 30, 15}, {x, 20, 15}, {x, 40, 15}}, {under}, 0,
                       identifier);
  };
  // The three form a chain: 75 is a wall of the pocket at 80, and 50 is a wall of the pocket at
  // 55. Only the first rests on the face that is dragged, so the counts of 3 below show that the
  // others follow through the chain.
  ASSERT_NE(0, make(80, {100, 30, 10}, 7));
  ASSERT_NE(0, make(55, {75, 30, 15}, 8));
  ASSERT_NE(0, make(30, {50, 30, 15}, 9));
  const std::string before = Dump(edit.body);
  PocketHost::Attach(edit.part);
  edit.Select(FaceAt(edit.body, {100, 30, 10}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0})) << edit.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {10, 0, 0})) << edit.part.Result();
  EXPECT_EQ(3, PocketHost::removed);
  EXPECT_EQ(3, PocketHost::recreated);
  // This is 132000, the plate made 10 longer with none of the three pockets of 2000 cut out. The
  // count of recreated features therefore tells of calls to the host, not of pockets in the body.
  EXPECT_NEAR(110 * 60 * 20, Volume(edit.body), 1e-5);
  edit.part.Call(slot::OperationAbort);
  EXPECT_EQ(before, Dump(edit.body));
}

// The host has tied it to a face, which can be dragged all the same when it is gone.
TEST(ComplexFeatures, HoldNoFaceOnceTheyAreGone) {
  HostedEdit edit([] { return MakePlate({.bosses = {{50, 30, 20, 20, 10}}}); });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int feature = MakeFeature(edit.body, KYM::FeatureType::Complex, kBoss, {{5, 5, 20}});
  const int bottom = edit.Select(FaceAt(edit.body, {5, 5, 0}));
  // The feature is tied to the selected reference first and deleted afterwards, so the drag starts
  // from a reference whose feature no longer exists.
  edit.part.Call(slot::ReferenceSetFeatures, bottom, Array<int>{feature});
  edit.part.Call(slot::FeatureDelete, feature);
  ASSERT_EQ(ResultTypeSuccess, edit.part.Result());
  ASSERT_TRUE(StartLinearDrag(edit.part, {0, 0, 1})) << edit.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 0, -3}));
  // The bottom goes from z = 0 to -3, so the plate is 23 thick. The boss of 20 * 20 * 10 = 4000
  // still counts, as only the feature was deleted.
  EXPECT_NEAR(100 * 60 * 23 + 4000, Volume(edit.body), 1e-5);
}

TEST(RigidFeatures, TakeTheirFrameAlong) {
  HostedEdit edit([] { return MakePlate({.bosses = {{50, 30, 20, 20, 10}}}); });
  InteractionHandle& part = edit.part;
  const int feature = MakeFeature(edit.body, KYM::FeatureType::Rigid, kBoss, {{5, 5, 20}});
  const int frame = part.Call(slot::CreateCoordinateSystem, feature);
  ASSERT_NE(0, frame) << part.Result();
  const int mark = part.Call(slot::CreateMark);
  // Either way of deleting must take the frame along. The mark is set once feature and frame
  // exist, so rolling back revives both under their old tags and the second pass starts where the
  // first one did.
  for (const bool keepsFaces : {true, false}) {
    if (keepsFaces) {
      part.Call(slot::DeleteFeature, feature, false);
    } else {
      part.Call(slot::FeatureDelete, feature);
    }
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(ObjectTypeUnknown, part.Call(slot::GetObjectType, frame));
    EXPECT_TRUE(part.Call(slot::DebugCheckValidity, part.Tag(), nullptr, nullptr));
    part.Call(slot::RollToMark, mark);
    EXPECT_EQ(ObjectTypeCoordinateSystem, part.Call(slot::GetObjectType, frame));
  }
}

// The whole feature moves when a wall of the body that comes with it is offset.
TEST(RigidFeatures, KeepTheShapeOfTheBodyOfTheirFrame) {
  HostedEdit edit([] { return MakePlate({.bosses = {{50, 30, 20, 20, 10}}}); });
  InteractionHandle& part = edit.part;
  const int helper = MakeBlock(5, 5, 5), feature = MakeFeature(edit.body, KYM::FeatureType::Rigid, kBoss, {{5, 5, 20}});
  part.Call(slot::CreatePart, Array<int>{edit.body, helper});
  const int frame = part.Call(slot::CreateCoordinateSystem, feature);
  part.Call(slot::CoordinateSystemSetOrigin, frame, Position{50, 30, 20});
  part.Call(slot::CoordinateSystemSetAuxiliaryBody, frame, helper);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(UpdateStatusModelChanged,
            part.Call(slot::OffsetFaces, Array<int>{FaceAt(helper, {0, 2, 2})}, Array<double>{2}, 0));
  // Moving the one wall alone would give 7 * 5 * 5 = 175. The volume stays at 125 because the
  // opposite wall follows, and the helper shifts by 2 as a whole.
  EXPECT_NEAR(125, Volume(helper), 1e-6);
  EXPECT_NE(0, FaceAt(helper, {-2, 2, 2}));
  // The wall of the boss was at x = 40 and has taken the same step of -2, although only a face of
  // the helper was offset.
  EXPECT_NE(0, FaceAt(edit.body, {38, 30, 25}));
}

TEST(RigidFeatures, KeepTheirPlaceOnAFaceThatTurns) {
  for (const bool hasFrame : {false, true}) {
    HostedEdit edit([] { return MakePlate({.bosses = {{50, 30, 20, 20, 60}}}); });
    InteractionHandle& part = edit.part;
    std::vector<Vec3> faces = {{50, 30, 80}, {40, 30, 50}, {60, 30, 50}, {50, 20, 50}, {50, 40, 50}};
    const int feature = MakeFeature(edit.body, KYM::FeatureType::Rigid, faces, {{5, 5, 20}});
    if (hasFrame) {
      const int frame = part.Call(slot::CreateCoordinateSystem, feature);
      part.Call(slot::CoordinateSystemSetOrigin, frame, Position{50, 30, 20});
      part.Call(slot::CoordinateSystemSetConstrainingType, frame, CoordinateSystemConstrainingTypeRigidToNCS);
      ASSERT_EQ(ResultTypeSuccess, part.Result());
    }
    // Only the top of the plate is selected. The boss has to turn because its feature rests on
    // that face, with or without a frame.
    edit.Select(FaceAt(edit.body, {5, 5, 20}));
    const double foot[] = {50, 30, 20}, axis[] = {0, 1, 0}, angle = 0.2;
    part.Call(slot::OperationSetDragRotate, foot, axis);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRotate, angle);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    // The corner of the foot at (40, 20, 20) turns with the face to about (40.20, 20, 21.99). Had
    // the walls stayed upright, it would be at (40, 20, 22.03) instead. VertexAt throws if there
    // is no vertex at the place.
    EXPECT_NO_THROW(VertexAt(edit.body, {50 - 10 * std::cos(angle), 20, 20 + 10 * std::sin(angle)})) << hasFrame;
  }
}
