/*
 * Checks that a partition pair is found by its first number and that the map of alternate bodies
 * rolls back with the journal's marks.
 */
#include "host/Journal.h"

#include <gtest/gtest.h>

namespace QOR {
namespace {

TEST(ReplayPartitionPairArray, RefusesPartitionsItDoesNotKnow) {
  ReplayPartitionPairArray pairs;
  pairs.Add(3, 30);
  int partition = 0;
  EXPECT_TRUE(pairs.GetPartitionToUse(3, partition));
  EXPECT_EQ(30, partition);
  EXPECT_FALSE(pairs.GetPartitionToUse(4, partition));
}

TEST(JournalReplay, RollsItsBodiesWithTheMarks) {
  const JournalReplay::AlternatesOfBodies before = {{1, {11}}}, after = {{1, {11, 12}}};
  JournalReplay::SetBodyToAllAlternateBodyInLoadOrderMap(before);
  JournalReplay::CreateMark(5);
  JournalReplay::SetBodyToAllAlternateBodyInLoadOrderMap(after);
  // No mark 6 was made, so the map stays as it is, while mark 5 brings back the earlier one.
  JournalReplay::RollToMark(6);
  EXPECT_EQ(after, JournalReplay::GetBodyToAllAleternateBodyInLoadOrderMap());
  JournalReplay::RollToMark(5);
  EXPECT_EQ(before, JournalReplay::GetBodyToAllAleternateBodyInLoadOrderMap());
  // The map is static and would otherwise be left for later tests.
  JournalReplay::SetBodyToAllAlternateBodyInLoadOrderMap({});
}

}  // namespace
}  // namespace QOR
