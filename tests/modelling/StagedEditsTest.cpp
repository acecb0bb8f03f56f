// Staged edits of several faces at once, and what cannot be staged, seen by a host.

#include <gtest/gtest.h>

#include <numbers>

#include "api/HostedEdit.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "host/slots/Chamfer.h"
#include "host/slots/Operation.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

bool Start(InteractionHandle& part) {
  if (!part.Call(slot::OperationConfigure)) return false;
  part.Call(slot::OperationStart);
  return part.Result() == ResultTypeSuccess;
}

}  // namespace

TEST(StagedEdits, ScaleAllFaces) {
  HostedEdit edit;
  Array<int> faces;
  for (const Vec3& place : {Vec3{0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}, {50, 30, 0}, {50, 30, 20}}) {
    faces.Add(FaceAt(edit.body, place));
  }
  const double centre[] = {0, 0, 0};
  edit.part.Call(slot::OperationSetDragScaleValue, faces, centre, 0);
  ASSERT_TRUE(Start(edit.part));
  for (const double scale : {1.5, 0.01, 2.0}) {
    edit.part.Call(slot::OperationStepDragScaleValue, scale);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    EXPECT_NEAR(120000 * scale * scale * scale, Volume(edit.body), 1e-6);
  }
}

TEST(StagedEdits, MoveHoleAndBossAwayFromAnAxis) {
  HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5}}, .roundBosses = {{70, 30, 5, 10}}}); });
  const double volume = Volume(edit.body);
  const int hole = FaceAt(edit.body, {35, 30, 10}), boss = FaceAt(edit.body, {75, 30, 25});
  RadiateGroup holes, bosses;
  holes.SetEntities({hole});
  bosses.SetEntities({boss, FaceAt(edit.body, {70, 30, 30})});
  const Position centre = {50, 30, 0};
  const Direction up = {0, 0, 1};
  edit.part.Call(slot::OperationSetDragRadiateValues, Array<RadiateGroup>{holes, bosses}, centre, up, 0);
  ASSERT_TRUE(Start(edit.part));
  RadiateMotion motion;
  motion.SetRadialDisplacement(10);
  edit.part.Call(slot::OperationStepDragRadiateValues, Array<RadiateMotion>{motion, motion});
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  EXPECT_NEAR(volume, Volume(edit.body), 1e-6);
  EXPECT_EQ(hole, FaceAt(edit.body, {25, 30, 10}));  // about x = 20
  EXPECT_EQ(boss, FaceAt(edit.body, {85, 30, 25}));  // about x = 80
}

TEST(StagedEdits, GiveAChamferOtherOffsets) {
  HostedEdit edit([] { return MakeChamferBlock(5); });
  ChamferData chamfer;
  chamfer.chamferFace = FaceAt(edit.body, {97.5, 30, 17.5});
  chamfer.unders = {{edit.top}, {FaceAt(edit.body, {100, 30, 5})}};
  chamfer.params = {5, 5};
  chamfer.orientations = {ChamferOrientationTypeSecond, ChamferOrientationTypeSecond};
  chamfer.chamferType = ChamferTypeEdgeOffset;
  edit.part.Call(slot::MakeChamfer, chamfer);
  chamfer.params = {4, 10};
  edit.part.Call(slot::OperationSetEditChamfers, Array<Array<ChamferData>>{{chamfer}}, 0);
  ASSERT_TRUE(Start(edit.part));
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  EXPECT_NEAR(118800, Volume(edit.body), 1e-6);
}

TEST(StagedEdits, SayWhatTheyNeed) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const Array<int> top = {edit.top};
  part.Call(slot::OperationSetDragConicRho, top);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  part.Call(slot::OperationSetDragCircularFacePatternSpacing, 0);
  EXPECT_EQ(ResultTypeFailed, part.Result());

  part.Call(slot::OperationProcessLateRules);
  EXPECT_EQ(ResultTypeNoOperation, part.Result());
  part.Call(slot::OperationSetDragOffsetValues, top, 0);
  part.Call(slot::OperationProcessLateRules);
  EXPECT_EQ(ResultTypeNotConfigured, part.Result());
  ASSERT_TRUE(Start(part));
  part.Call(slot::OperationProcessLateRules);
  EXPECT_EQ(ResultTypeAlreadyStarted, part.Result());
}
