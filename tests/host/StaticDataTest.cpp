/*
 * Checks the process-wide state in StaticData: stop requests, the heavyweight mutex and the
 * callback for alternates. The fixture resets it after each test, so a request or callback does
 * not leak into the next.
 */
#include "host/StaticData.h"

#include <gtest/gtest.h>

#include <thread>

#include "host/Array.h"

namespace QOR {
namespace {

struct StaticDataTest : testing::Test {
  ~StaticDataTest() override { StaticData::Reset(); }
};

TEST_F(StaticDataTest, HearsOfAStopWhereItCanStop) {
  bool abort = false;
  std::vector<int> reached;
  StaticData::RecordPositions(&reached);
  StaticData::SetAbortableCodePositionReached(CodePositionBeforeSolve, abort);
  EXPECT_FALSE(abort);

  // The request comes from another thread, and joining it makes sure that it is in place before
  // the next position.
  std::thread(StaticData::RequestAbort).join();
  // This kind of position is recorded but has no flag to set, so the stop waits for the next
  // abortable one.
  StaticData::SetCodePositionReached(CodePositionEntry);
  EXPECT_FALSE(abort);
  StaticData::SetAbortableCodePositionReached(CodePositionAfterSolve, abort);
  EXPECT_TRUE(abort);

  StaticData::ClearAbort();
  StaticData::SetAbortableCodePositionReached(CodePositionConfigured, abort);
  EXPECT_TRUE(abort) << "the flag is the caller's and stays set";
  // Both kinds of position are recorded in the order of the calls: 12 before the solve, 47 on
  // entry, 13 after the solve, 17 when configured.
  EXPECT_EQ((std::vector<int>{12, 47, 13, 17}), reached);
}

TEST_F(StaticDataTest, StopsAtAPositionAndAfterIt) {
  bool abort = false;
  StaticData::AbortAt(CodePositionPropagationPair);
  StaticData::SetAbortableCodePositionReached(CodePositionAfterLibraryConfigure, abort);
  EXPECT_FALSE(abort);
  // The chosen position is passed where nothing can stop, so the stop is due at the next abortable
  // one.
  StaticData::SetCodePositionReached(CodePositionPropagationPair);
  StaticData::SetAbortableCodePositionReached(CodePositionConfigured, abort);
  EXPECT_TRUE(abort);
}

TEST_F(StaticDataTest, RefusesAHeavyCallWhileAnotherThreadHoldsTheMutex) {
  ASSERT_TRUE(StaticData::TryLockHeavyweightMutex());
  EXPECT_TRUE(StaticData::TryLockHeavyweightMutex()) << "a callback inside a heavy call may make another";
  // Two locks were taken and one is given back, so the mutex is still held when the other thread
  // tries.
  StaticData::UnlockHeavyweightMutex();

  bool locked = true;
  std::thread([&] { locked = StaticData::TryLockHeavyweightMutex(); }).join();
  EXPECT_FALSE(locked);
  StaticData::UnlockHeavyweightMutex();
}

TEST_F(StaticDataTest, AsksTheHostForAlternates) {
  std::vector<int> alternates = {1};
  // Without a callback the old content is cleared too: {1} becomes empty.
  StaticData::GetAlternateEntities(7, 5004, alternates);
  EXPECT_TRUE(alternates.empty());

  StaticData::SetGetAlternateEntitiesCallback([](const Array<int>& entities, int, Array<Array<int>>& found) {
    for (const int entity : entities) found.Add({entity * 10, entity * 10 + 1});
  });
  StaticData::GetAlternateEntities(7, 5004, alternates);
  EXPECT_EQ((std::vector<int>{70, 71}), alternates);
}

}  // namespace
}  // namespace QOR
