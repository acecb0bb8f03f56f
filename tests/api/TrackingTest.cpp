/*
 * Makes changes through the host calls and reads back the tracking records that tell which tags
 * were created or split. Tracking is switched on before the change, and the records are then held
 * while they are read, since a further call would otherwise drop them. With merging on, the
 * several steps inside one call have to show up as a single record.
 */
#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/Geometry.h"
#include "host/slots/Geometry.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "host/slots/Tracking.h"

using namespace QOR;

TEST(TrackedCalls, TellWhatTheyChanged) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.TrackNextCalls(true);
  const int instance = part.Call(slot::CreateInstance, MakeBlock(), Double4x4());

  // The questions below are calls too, and without this the first of them would drop the records
  // of the change.
  part.KeepTrackingData(true);
  Array<int> records;
  ASSERT_EQ(1, part.Call(slot::TrackingGetQORData, &records));
  EXPECT_EQ(TrackingDataTypeCreated, part.Call(slot::TrackingDataGetType, records[0]));
  Array<int> tags;
  part.Call(slot::TrackingDataGetNewTags, records[0], &tags);
  EXPECT_EQ(Array<int>{instance}, tags);
  part.Call(slot::TrackingDataGetType, instance);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "an object is no record";

  part.KeepTrackingData(false);
  EXPECT_EQ(0, part.Call(slot::TrackingGetQORData, nullptr)) << "a new call forgets the one before";
}

TEST(TrackedCalls, TellOfStepsThatFollowEachOtherAsOne) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  NetBuilder star(BX::BodyType::Wire);
  const Vec3 middle{0, 0, 0}, tips[] = {{20, 0, 0}, {0, 20, 0}, {-20, 0, 0}};
  // Three edges meet at one vertex, so taking it apart needs more than one split.
  for (const Vec3& tip : tips) star.Straight(middle, tip);
  const int wire = star.Commit(), vertex = VertexAt(wire, middle);
  part.Call(slot::CreateReference, vertex, 0);
  part.Call(slot::TrackingSetMergeCallbackData, true);
  Array<Array<int>> groups;
  // Half of each tip is the middle of its edge, (10, 0, 0) for the first.
  for (const Vec3& tip : tips) groups.Add({EdgeAt(wire, 0.5 * tip)});
  Array<int> pieces, records, tags;
  part.Call(slot::VertexSplitWireBody, vertex, groups, 0, pieces);
  ASSERT_EQ(3, pieces.GetSize()) << part.Result();

  part.KeepTrackingData(true);
  ASSERT_EQ(1, part.Call(slot::TrackingGetBrentaMapData, &records));
  EXPECT_EQ(TrackingDataTypeSplit, part.Call(slot::TrackingDataGetType, records[0]));
  part.Call(slot::TrackingDataGetOldTags, records[0], &tags);
  EXPECT_EQ(Array<int>{vertex}, tags);
  // The array still holds the old vertex, which must not mix with the new tags.
  tags.RemoveAll();
  part.Call(slot::TrackingDataGetNewTags, records[0], &tags);
  EXPECT_EQ(pieces, tags);
}

// Also where the host has named what neither splits nor merges.
TEST(TrackedCalls, TellOfStepsAsOneInAnyModel) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::TrackingSetMergeCallbackData, true);
  const int block = MakeBlock(), top = TopFace(block), line = part.Call(slot::CreateLine, LineData{{}, {0, 0, 1}});
  for (const int named : {block, top, line}) ASSERT_NE(0, part.Call(slot::CreateReference, named, 0));
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, Array<int>{top}, Array<double>{5.}, 0));
  // The top moved by 5, from a height of 20 to 25.
  EXPECT_NEAR(100 * 60 * 25, Volume(block), 1e-6);
}
