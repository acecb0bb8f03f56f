/*
 * Exercises an interaction as a whole: geometry made in the host's current partition, comparison
 * of two interactions, bodies exchanged through a host callback, and the merging of tag groups.
 * The tests change something through the interaction, ask the interaction or the kernel what has
 * become of it, and in places roll to an earlier mark and ask again. The two tests of alternate
 * bodies share oldBody and newBody with the callback GiveNewBody, so each has to set both before
 * it registers the callback, and takes the callback out again afterwards.
 */
#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/Xform.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

TEST(ConstructionGeometry, IsMadeInTheHostsPartitionAndRollsBack) {
  const LiveInteraction interaction;
  BXUtils kernel;
  // Taken before anything is made, so that the last roll has to empty the list of created
  // geometries.
  const int mark = interaction->CreateMark();
  QOR::ResultType result = QOR::ResultTypeSuccess;
  const int made[] = {
      interaction->CreatePoint({1, 2, 3}, result),
      interaction->CreateLine({}, GetXAxisDir(), result),
      interaction->CreatePlane({}, GetZAxisDir(), result),
      interaction->CreateCircle({}, GetZAxisDir(), 5, GetXAxisDir(), result),
      interaction->CreateEllipse({}, GetZAxisDir(), GetXAxisDir(), 5, 3, result),
  };
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
  // The five calls share one result, so each tag is also checked on its own, both in the
  // interaction's list and in the kernel.
  for (const int geometry : made)
    EXPECT_TRUE(interaction->IsCreatedGeometry(geometry) && kernel.EntityIsValid(geometry));
  // Nothing here calls PartitionSetRolling: making geometry has to be enough for the host's
  // partition to follow the marks.
  EXPECT_TRUE(interaction->IsRollingPartition(kernel.SessionGetCurrentPartition()));

  // Lies between the making of the point and its replacement, so a roll to here brings back
  // made[0] as created geometry and undoes no more than the exchange.
  const int withPoint = interaction->CreateMark();
  interaction->ReplaceCreatedGeometry(made[0], kernel.PointCreate({4, 5, 6}));
  EXPECT_FALSE(interaction->IsCreatedGeometry(made[0]));
  interaction->RollToMark(withPoint);
  EXPECT_TRUE(interaction->IsCreatedGeometry(made[0]));
  interaction->RollToMark(mark);
  EXPECT_TRUE(interaction->GetCreatedGeometries().empty());
}

TEST(ConstructionGeometry, IsRefusedInTheOwnPartition) {
  const LiveInteraction interaction;
  BXUtils kernel;
  // Kept because the current partition belongs to the session; the last line puts it back after
  // the interaction's own partition has stood in its place.
  const int hosts = kernel.SessionGetCurrentPartition();
  kernel.PartitionSetCurrent(interaction->GetQORPartition(false));
  // Cleared right before the call, so that the flag can only tell of the refused point. A refusal
  // returns tag 0, gives a reason and reports no action.
  interaction->ResetObjectActionReceived();
  QOR::ResultType result = QOR::ResultTypeSuccess;
  EXPECT_EQ(0, interaction->CreatePoint({}, result));
  EXPECT_EQ(QOR::ResultTypePartitionsDiffer, result);
  EXPECT_FALSE(interaction->GetObjectActionReceived());
  kernel.PartitionSetCurrent(hosts);
}

TEST(InteractionComparison, TellsWhatDiffers) {
  const KernelSession session;
  // A shift of 10 along x; the cases without a placement pass null to both instances.
  const KernelMatrix aside = Xform(Rot(), {10, 0, 0}).ToKernelTransform();
  // The type decides how much counts. A block of length 90 against one of the default length gives
  // BodiesDiffer with type 1, but passes with type 3, where bodies are left out. The shifted
  // instance has an equal body, so it gives ObjectsDiffer instead.
  const struct {
    const char* what;
    double length;
    const KernelMatrix* placement;
    int type;
    QOR::ResultType expected;
  } cases[] = {
      {"equal models", 100, nullptr, 0, QOR::ResultTypeSuccess},
      {"equal models, by instances", 100, nullptr, 1, QOR::ResultTypeSuccess},
      {"another placement", 100, &aside, 1, QOR::ResultTypeObjectsDiffer},
      {"another length", 90, nullptr, 1, QOR::ResultTypeBodiesDiffer},
      {"another length, objects only", 90, nullptr, 3, QOR::ResultTypeSuccess},
  };
  for (const auto& c : cases) {
    // Both interactions live in the one kernel session, so their bodies exist side by side. Each
    // case gets a fresh pair, and nothing carries over to the next.
    const LiveInteraction mine(session), theirs(session);
    Instance::Create(mine, QORBody::FromTag(MakeBlock()), nullptr);
    Instance::Create(theirs, QORBody::FromTag(MakeBlock(c.length)), c.placement);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    const auto type = static_cast<QOR::InteractionCompareType>(c.type);
    // The return value and the result have to agree: true goes with success and false with one of
    // the differences.
    EXPECT_EQ(c.expected == QOR::ResultTypeSuccess, mine->Compare(*theirs.get(), type, &result, 1e-8)) << c.what;
    EXPECT_EQ(c.expected, result) << c.what << ": " << QOR::StaticData::GetComparisonError();
  }
}

namespace {

// The callback receives a body and an output and no context, so it has to find the pair here.
int oldBody, newBody;

// Answers for the new body too, with itself, so a repeated swap changes nothing. For any other
// body the output stays as the caller set it.
void GiveNewBody(int body, int& alternate) {
  if (body == oldBody || body == newBody) alternate = newBody;
}

}  // namespace

TEST(AlternateBodies, TakeThePlaceOfThoseEdited) {
  const LiveInteraction interaction;
  oldBody = MakeBlock();
  newBody = MakeBlock();
  Instance* const instance = Instance::Create(interaction, QORBody::FromTag(oldBody), nullptr);
  interaction->SwapToAlternate();
  EXPECT_EQ(oldBody, instance->TestGetFirstBody().tag()) << "the host names none";
  // The new body is known to the interaction before the mark, so the swap has to cope with an
  // alternate that has been seen already.
  interaction->EntitySeen(newBody);
  const int mark = interaction->CreateMark();

  QOR::StaticData::SetGetAlternateBodyCallback(GiveNewBody);
  // The first pass goes from the old body to the new one. In the second the instance already holds
  // the new body, and the callback answers newBody for newBody.
  for (const char* const time : {"first", "second, where the new body stands for itself"}) {
    interaction->SwapToAlternate();
    EXPECT_EQ(newBody, instance->TestGetFirstBody().tag()) << time;
    EXPECT_FALSE(interaction->IsSeenBody(QORBody::FromTag(oldBody))) << time;
    EXPECT_TRUE(interaction->IsSeenBody(QORBody::FromTag(newBody))) << time;
  }
  // The mark was taken while the instance still had the old body, so the roll has to make that
  // body seen again.
  interaction->RollToMark(mark);
  EXPECT_TRUE(interaction->IsSeenBody(QORBody::FromTag(oldBody)));
  // The callback is set through a static function and not on the interaction, so it would outlast
  // this test and be asked in later ones.
  QOR::StaticData::SetGetAlternateBodyCallback(nullptr);
}

TEST(AlternateBodies, AreReferredToInTheInstancesOfTheirPart) {
  const LiveInteraction interaction;
  oldBody = MakeBlock();
  newBody = MakeBlock();
  Part* const part = Part::Create(interaction, {QORBody::FromTag(oldBody)});
  // Made from the part and not from a body, so the exchange has to reach the instance through its
  // part.
  Instance* const instance = Instance::Create(interaction, part, nullptr);
  QOR::StaticData::SetGetAlternateBodyCallback(GiveNewBody);
  interaction->SwapToAlternate();
  QOR::StaticData::SetGetAlternateBodyCallback(nullptr);
  // Naming a face of the new body within the instance has to succeed once the swap is done,
  // although the callback is no longer registered.
  EXPECT_NE(nullptr, Reference::Create(interaction, TopFace(newBody), instance));
}

TEST(MergingGroups, StayDisjoint) {
  const Interaction::TagGroups groups = {{1, 2}, {3, 4}, {5}};
  // The index tells where the items ended up. {2, 3} touches the first two groups, so they join as
  // {1, 2, 3, 4} at 0 and {5} moves up. {5, 9} shares 5 with the third group, which gains 9 and
  // stays at 2. {6} shares nothing and is appended at 3.
  const struct {
    std::vector<int> items;
    int index;
    Interaction::TagGroups expected;
  } cases[] = {
      {{2, 3}, 0, {{1, 2, 3, 4}, {5}}},
      {{5, 9}, 2, {{1, 2}, {3, 4}, {5, 9}}},
      {{6}, 3, {{1, 2}, {3, 4}, {5}, {6}}},
  };
  for (const auto& c : cases) {
    // AddMergingGroup changes the groups it is given, so each case works on its own copy.
    Interaction::TagGroups merged = groups;
    EXPECT_EQ(c.index, Interaction::AddMergingGroup(merged, c.items));
    EXPECT_EQ(c.expected, merged);
  }
}
