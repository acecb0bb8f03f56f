// What a host has said must hold, written to a file and read back.

#include <gtest/gtest.h>

#include <filesystem>

#include "adaptors/kernel/QORBody.h"
#include "api/HostedEdit.h"
#include "host/Enums.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Dimension.h"
#include "host/slots/Drag.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "host/slots/Stepping.h"
#include "host/slots/Structure.h"
#include "support/Files.h"

using namespace QOR;

// Six kinds of statement about one plate go into the file, and the copy is compared as a whole;
// then one of them, the distance between the two tops, is put to work in a drag.
TEST(SavedIntent, HoldsInTheCopy) {
  HostedEdit hosted([] { return MakePlate({.bosses = {{40, 30, 20, 20, 10}}}); });
  InteractionHandle& part = hosted.part;
  const auto referTo = [&part](int entity) { return part.Call(slot::CreateReference, entity, 0); };
  const int body = hosted.body;
  const int top = referTo(FaceAt(body, {90, 30, 20})), bossTop = referTo(FaceAt(body, {40, 30, 30}));
  const int front = referTo(FaceAt(body, {50, 0, 10})), bottom = referTo(FaceAt(body, {50, 30, 0}));
  const Array<int> corners{referTo(EdgeAt(body, {0, 0, 10})), referTo(EdgeAt(body, {100, 0, 10}))};
  DimensionDefinition width;
  width.dimensionEnds = {{DimensionEndTypeSimple, {referTo(VertexAt(body, {0, 0, 0}))}},
                         {DimensionEndTypeSimple, {referTo(VertexAt(body, {100, 0, 0}))}}};
  width.dimensionPlane = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
  const double origin[] = {0, 0, 0}, outwards[] = {0, -1, 0};
  const Array<int> left{referTo(FaceAt(body, {0, 30, 10}))}, right{referTo(FaceAt(body, {100, 30, 10}))};
  // This is a side of the boss, which spans x 30 to 50, so it lies halfway between the ends at 0
  // and 100 that it has to mirror.
  const int middle = referTo(FaceAt(body, {50, 30, 25}));
  const int mirror = part.Call(slot::CreateMirror, middle, left, right);

  // The distance relation comes first and names the top first, since the copy is later asked for
  // relation 0 and its reference 0.
  const int made[] = {
      part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bossTop}),
      part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{front}, nullptr),
      part.Call(slot::CreateRule, RuleTypeDoNotMove, bottom, nullptr),
      part.Call(slot::CreateDimension, width),
      part.Call(slot::CreateCoplaxisPlane, corners, origin, outwards),
      part.Call(slot::CreateMirror, front, Array<int>{mirror}, Array<int>{0}),
  };
  for (const int object : made) EXPECT_NE(0, object);
  const std::string path = TestFilePath("SavedIntentTest.xml");
  part.Call(slot::DebugSaveToFile, path.c_str());
  const int tag = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
  // The file goes before the assertion, which would otherwise leave it behind on failure.
  std::filesystem::remove(path);
  ASSERT_NE(0, tag) << part.Result();
  InteractionHandle copy = hosted.host.Adopt(tag);
  std::string differences;
  EXPECT_TRUE(part.Call(slot::DebugCompare, tag, InteractionCompareType{0}, &differences)) << differences;

  // The file holds the body too.
  const double up[] = {0, 0, 1}, position[] = {0, 0, 5};
  // Tags of the original mean nothing for the copy, so the top and its body are found again
  // through the relation that was read back.
  const int copiedTop = copy.Call(slot::RelationGetReference, copy.Call(slot::GetRelation, 0), 0);
  const int copiedBody = VOVERAD019::QORBody::QORBodyOfEntity(copy.Call(slot::ReferenceGetEntity, copiedTop)).tag();
  copy.Call(slot::AddSelectedReference, copiedTop);
  copy.Call(slot::OperationSetDragLinear, origin, up, origin);
  ASSERT_TRUE(copy.Call(slot::OperationConfigure)) << copy.Result();
  copy.Call(slot::OperationStart);
  copy.Call(slot::OperationStepDragLinear, position);
  EXPECT_EQ(UpdateStatusModelChanged, copy.Call(slot::OperationUpdate)) << copy.Result();
  // The plate gains 100 * 60 * 5 = 30000 over 124000. Had the boss not come along at its distance
  // of 10, it would lose 20 * 20 * 5 and leave 152000.
  EXPECT_NEAR(154000, Volume(copiedBody), 1e-5);
  // The original, 100 * 60 * 20 + 20 * 20 * 10, must not notice the drag in the copy.
  EXPECT_NEAR(124000, Volume(body), 1e-5);
}
