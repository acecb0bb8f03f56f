/*
 * Checks the settings of an interaction: which of them roll with its marks, when a new value is
 * reported, and how callbacks and search options come and go. Each test starts with a fresh
 * LiveInteraction and relies on its initial values, such as face merging being on.
 */
#include <gtest/gtest.h>

#include "host/Enums.h"
#include "host/Result.h"
#include "relations/GeometricFindOptions.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

TEST(Options, RollWithTheMarks) {
  const LiveInteraction interaction;
  EXPECT_TRUE(interaction->GetMergeFaces());
  const int mark = interaction->CreateMark();
  interaction->SetMergeFaces(false);
  interaction->SetModellingTolerance(1e-5);
  interaction->SetClientData(7);
  // The value is refused, and the axis type stays at Inside.
  EXPECT_EQ(QOR::ResultTypeNotFound, interaction->SetConnectorAxisType(QOR::ConnectorAxisTypeDefault));
  EXPECT_EQ(QOR::ConnectorAxisTypeInside, interaction->GetConnectorAxisType());

  // Both the switch and the tolerance return to what they were at the mark, the latter to exactly
  // 1e-6.
  interaction->RollToMark(mark);
  EXPECT_TRUE(interaction->GetMergeFaces());
  EXPECT_EQ(1e-6, interaction->GetModellingTolerance());
  EXPECT_EQ(7u, interaction->GetClientData()) << "undo leaves it alone";
}

TEST(Options, ReportOnlyNewValues) {
  const LiveInteraction interaction;
  interaction->ResetObjectActionReceived();
  // Merging is on from the start, so this sets nothing new and must not be reported.
  interaction->SetMergeFaces(true);
  EXPECT_FALSE(interaction->GetObjectActionReceived());
  interaction->SetMergeFaces(false);
  EXPECT_TRUE(interaction->GetObjectActionReceived());
}

TEST(Options, KnowWhichCallbacksAreRegistered) {
  const LiveInteraction interaction;
  // Captures nothing, so it can be passed as a plain function pointer.
  const auto recreate = [](int, const QOR::Array<QOR::Array<QOR::FeatureDefinitionData>>&, int) {
    return QOR::FeatureProcedureCallbackStatusSuccess;
  };
  // One callback of the two is enough to count as registered; only null for both clears them.
  interaction->SetRigidProceduralFeatureRemoveRecreateCallbacks(nullptr, recreate);
  EXPECT_TRUE(interaction->RPFRemoveRecreateCallbacksAreSet());
  interaction->SetRigidProceduralFeatureRemoveRecreateCallbacks(nullptr, nullptr);
  EXPECT_FALSE(interaction->RPFRemoveRecreateCallbacksAreSet());
}

TEST(Options, OfASearchEndForTheUndoLogToo) {
  const LiveInteraction interaction;
  const int mark = interaction->CreateMark();
  (new GeometricFindOptions(interaction))->Destroy();
  // The options were made and destroyed after the mark, so the two cancel out and no change is
  // left to list.
  EXPECT_TRUE(interaction->GetChangesAfterMark(mark).empty());
  EXPECT_TRUE(interaction->RollToMark(mark));
}
