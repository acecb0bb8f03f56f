/*
 * Checks that kernel bodies and the interaction's own objects go back and forth together when it
 * rolls to a mark. Most tests follow one order: make a block, register its partition with
 * PartitionSetRolling, take a mark, change the block by adding a group to it, roll, and ask the
 * kernel whether the group is still valid. Others cover partitions that are deleted or must not be
 * rolled, and kernel calls that are made to fail. Where the kernel is examined after an
 * interaction has ended, a separate KernelSession is declared first so that it outlives the
 * interaction.
 */
#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "support/Interaction.h"
#include "support/Kernel.h"
#include "update/tracking/RollbackManager.h"

using namespace VOVERAD019;

namespace {

// Which face comes first doesn't matter, as it only serves as the member of a group. The body must
// have at least one face, because front() on an empty vector is undefined.
int AnyFace(int body) {
  const std::vector<int> faces = QORBody::FromTag(body).GetOwnFaces();
  return faces.front();
}

}  // namespace

TEST(ModelUndo, RollsBodiesWithTheMarks) {
  const LiveInteraction interaction;
  BXUtils kernel;
  const int block = MakeBlock();
  // Registered before the first mark, so that mark already covers the block's partition.
  interaction->PartitionSetRolling(kernel.EntityGetPartition(block));
  const int before = interaction->CreateMark();
  // A group is a small change to the body that leaves the block itself in place, so its validity
  // shows which state the kernel is in.
  const int group = kernel.GroupCreateFromEntities(block, {AnyFace(block)});
  ASSERT_TRUE(kernel.EntityIsValid(group));
  const int after = interaction->CreateMark();

  // Rolling back keeps the later mark usable: the group goes with the first roll and returns under
  // the same tag with the second. The block is older than both marks and stays throughout.
  EXPECT_TRUE(interaction->RollToMark(before));
  EXPECT_FALSE(kernel.EntityIsValid(group));
  EXPECT_TRUE(kernel.EntityIsValid(block));
  EXPECT_TRUE(interaction->RollToMark(after));
  EXPECT_TRUE(kernel.EntityIsValid(group));
}

// A mark from before the interaction knew the partition takes it back to where it was first seen.
TEST(ModelUndo, StartsWhereThePartitionWasFirstSeen) {
  const LiveInteraction interaction;
  BXUtils kernel;
  const int block = MakeBlock();
  const int mark = interaction->CreateMark();
  // Made after the mark but before the partition is registered. The roll can go back no further
  // than the registration, so this group stays, while the later one goes.
  const int earlier = kernel.GroupCreateFromEntities(block, {AnyFace(block)});
  interaction->PartitionSetRolling(kernel.EntityGetPartition(block));
  const int later = kernel.GroupCreateFromEntities(block, {AnyFace(block)});

  EXPECT_TRUE(interaction->RollToMark(mark));
  EXPECT_TRUE(kernel.EntityIsValid(earlier));
  EXPECT_FALSE(kernel.EntityIsValid(later));
}

TEST(ModelUndo, NoticesAChangedBody) {
  const LiveInteraction interaction;
  BXUtils kernel;
  const int block = MakeBlock();
  interaction->PartitionSetRolling(kernel.EntityGetPartition(block));
  const int mark = interaction->CreateMark();
  // Starts as false, so the true that is expected next has to come from the call.
  bool isUnchanged = false;
  EXPECT_EQ(mark, interaction->GetCurrentMark(isUnchanged));
  EXPECT_TRUE(isUnchanged);
  // Changes the body directly in the kernel, without telling the interaction, which has to notice
  // it by itself.
  kernel.GroupCreateFromEntities(block, {AnyFace(block)});
  interaction->GetCurrentMark(isUnchanged);
  EXPECT_FALSE(isUnchanged);
}

TEST(ModelUndo, SaysWhenTheKernelCannotRoll) {
  const LiveInteraction interaction;
  const int block = MakeBlock();
  interaction->PartitionSetRolling(BXUtils().EntityGetPartition(block));
  const int mark = interaction->CreateMark();
  // A change to the interaction's own state, which shows whether the objects were rolled as well
  // as the bodies.
  interaction->SetMergeFaces(false);
  {
    // Makes the first call of this kernel function fail. The block around it ends the failure
    // before the second attempt.
    const FailingCall failure("BX_PMARK_goto_2", 1, 999);
    EXPECT_FALSE(interaction->RollToMark(mark));
  }
  // A roll that fails must leave the option at false; otherwise objects and bodies would stand at
  // different marks. The same mark stays usable, and the next roll sets the option back to true.
  EXPECT_FALSE(interaction->GetMergeFaces()) << "objects stay with the model";
  EXPECT_TRUE(interaction->RollToMark(mark));
  EXPECT_TRUE(interaction->GetMergeFaces());
}

TEST(ModelUndo, GoesOnWithoutAPartitionThatTheHostDeleted) {
  const LiveInteraction interaction;
  BXUtils kernel;
  const int closed = kernel.PartitionCreateEmpty();
  // Makes a second partition current before the block is made, so the block doesn't lie in the one
  // that is deleted later.
  const CurrentPartitionSwitch open(kernel.PartitionCreateEmpty());
  const int block = MakeBlock();
  // Both partitions are registered before the mark, and the empty one comes first, so the roll has
  // to get past it to reach the block.
  interaction->PartitionSetRolling(closed);
  interaction->PartitionSetRolling(kernel.EntityGetPartition(block));
  const int mark = interaction->CreateMark();
  const int group = kernel.GroupCreateFromEntities(block, {AnyFace(block)});
  ASSERT_TRUE(kernel.PartitionDelete(closed));
  EXPECT_TRUE(interaction->RollToMark(mark));
  EXPECT_FALSE(kernel.EntityIsValid(group));
  // After the roll the model has to count as unchanged, even though one of the registered
  // partitions no longer exists.
  bool isUnchanged = false;
  interaction->GetCurrentMark(isUnchanged);
  EXPECT_TRUE(isUnchanged);
}

// Its own partition holds the marks and would take them along.
TEST(ModelUndo, NeverRollsTheInteractionsOwnPartition) {
  const LiveInteraction interaction;
  const int own = interaction->GetQORPartition(false);
  // With tag 0 the check below would say nothing about a real partition.
  ASSERT_NE(0, own);
  interaction->PartitionSetRolling(own);
  EXPECT_FALSE(interaction->IsRollingPartition(own));
}

TEST(ModelUndo, AnInteractionLeavesNothingInTheKernel) {
  // Keeps the kernel running after the interaction has ended, so that the two tags can still be
  // looked up.
  const KernelSession session;
  int own = 0;
  int tag = 0;
  {
    const LiveInteraction interaction(session);
    own = interaction->GetQORPartition(false);
    tag = interaction->GetTag();
    // Gives the interaction a mark of its own to clear away when the scope ends.
    interaction->CreateMark();
  }
  BXUtils kernel;
  EXPECT_FALSE(kernel.AppitemIs(tag));
  EXPECT_EQ(0, kernel.PartitionGetPmark(own)) << "the partition is gone";
}

// Whatever kernel call fails while an interaction is made, used and ended: no crash, and the next one works.
TEST(ModelUndo, AnInteractionSurvivesAnyFailureOfTheKernel) {
  const KernelSession session;
  const int block = MakeBlock();
  // The interaction is made and ended inside the lambda, so a failing call can fall into its
  // construction and its destruction as well as its use.
  const auto useInteraction = [&] {
    const LiveInteraction interaction(session);
    interaction->PartitionSetRolling(BXUtils().EntityGetPartition(block));
    const int mark = interaction->CreateMark();
    interaction->SetMergeFaces(false);
    interaction->RollToMark(mark);
  };
  // A run without failures gives the number of kernel calls. The loop then repeats the run that
  // many times and lets call 1 fail, then call 2, and so on to the last.
  const int before = CallsSoFar();
  useInteraction();
  const int calls = CallsSoFar() - before;
  // Guards the loop: if the calls were not counted, it would run hardly at all and the test would
  // pass without checking anything.
  ASSERT_GT(calls, 5);
  for (int nth = 1; nth <= calls; ++nth) {
    {
      // No function is named, so calls of every kind count towards nth.
      const FailingCall failure(nullptr, nth, 999);
      useInteraction();
    }
    useInteraction();
    // The block is shared by all the runs, so damage from any failure would show here as a number
    // of faces other than six.
    EXPECT_EQ(6u, QORBody::FromTag(block).GetOwnFaces().size()) << "failure of call " << nth;
  }
}
