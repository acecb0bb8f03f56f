/*
 * Drives a collector by hand with fixed times and checks its rules for nested timers and for one
 * measured function at a time.
 */
#include "diagnostics/InfoCollector.h"

#include <gtest/gtest.h>

using namespace VOVERAD019;

TEST(InfoCollector, AddsOnlyTheTimeOfTheOutermostScope) {
  InfoCollector collector;
  constexpr auto stage = InfoCollectorType::CreateReference;
  collector.IncrementNestedCallCount(stage);
  collector.IncrementNestedCallCount(stage);
  // Two scopes are open, so this inner second is counted as a call but its time is dropped. The
  // outer call then adds 3, which leaves 3 seconds and 2 calls.
  collector.AddOrUpdateGenericTimer(stage, 1, 1);
  collector.AddOrUpdateGenericTimer(stage, 3, 1);
  double seconds = 0;
  int count = 0;
  collector.GetGenericTimer(stage, seconds, count);
  EXPECT_EQ(3, seconds);
  EXPECT_EQ(2, count);
}

TEST(InfoCollector, MeasuresOneCallAtATime) {
  InfoCollector collector;
  EXPECT_TRUE(collector.StartInfoCollectionForFunction(InfocollectorMainFunctions::Configure));
  EXPECT_FALSE(collector.StartInfoCollectionForFunction(InfocollectorMainFunctions::Update));
  // Stopping a function that was not started is refused and leaves the running one open.
  EXPECT_FALSE(collector.StopInfoCollectionForFunction(InfocollectorMainFunctions::Update, 1));
  EXPECT_TRUE(collector.StopInfoCollectionForFunction(InfocollectorMainFunctions::Configure, 1));
  EXPECT_EQ("OperationConfigure", collector.GetFunctionName());
}
