#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Tracking.h"

using namespace QOR;

TEST(TrackedCalls, TellWhatTheyChanged) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.TrackNextCalls(true);
  const int instance = part.Call(slot::CreateInstance, MakeBlock(), Double4x4());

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
