#include <gtest/gtest.h>

#include "adaptors/BentPlate.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/Result.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

struct HasInteraction {
  const LiveInteraction interaction_;
};

class BentSheet : public testing::Test, protected HasInteraction, protected BentPlate {
 protected:
  const int feature_ = MakeBendFeature(*interaction_->GetFeatureMultipleBodyParameters(QORBody::FromTag(body_)));
};

}  // namespace

TEST_F(BentSheet, IsKnownByItsPlatesAndFeatures) {
  EXPECT_EQ(level_, interaction_->FaceGetPlate(levelInner_));
  EXPECT_EQ(0, interaction_->FaceGetPlate(EdgeAt(body_, {50, 0, 2}))) << "no face";
  EXPECT_TRUE(interaction_->FaceIsLayerFace(uprightOuter_));
  EXPECT_FALSE(interaction_->FaceIsLayerFace(innerBend_));
  EXPECT_EQ(feature_, interaction_->TopolGetComplexFeature(innerBend_));
  EXPECT_EQ(0, interaction_->TopolGetRigidFeature(innerBend_));
  EXPECT_EQ(0, interaction_->TopolGetComplexFeature(end_));

  std::vector<int> features;
  EXPECT_TRUE(interaction_->EntityGetDependentComplexFeatures(levelInner_, features));
  EXPECT_EQ(std::vector{feature_}, features);
  EXPECT_FALSE(interaction_->EntityHasDependentFeature(end_));
  EXPECT_EQ(joint_, interaction_->DetermineConnectorForCPF(feature_));
  EXPECT_EQ(feature_, interaction_->DetermineCPFForConnector(joint_));
}

TEST_F(BentSheet, KeepsTheNeutralFactorsOfItsConnectors) {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  EXPECT_EQ(0, interaction_->ConnectorGetNeutralFactor(joint_, result));
  EXPECT_EQ(QOR::ResultTypeNoNeutralFactor, result);
  interaction_->ConnectorGetNeutralFactor(level_, result);
  EXPECT_EQ(QOR::ResultTypeNotFound, result) << "a plate";

  result = QOR::ResultTypeSuccess;
  interaction_->ConnectorSetNeutralFactor(joint_, 0.44, result);
  EXPECT_EQ(0.44, interaction_->ConnectorGetNeutralFactor(joint_, result));
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
  EXPECT_EQ(0, interaction_->ConnectorGetOperationNeutralFactor(joint_, result)) << "nothing is staged";
}

// What the host keeps asking about stays where it is, whatever caches come and go meanwhile.
TEST_F(BentSheet, KeepsTheParametersOfAPartInPlace) {
  const QORBody body = QORBody::FromTag(body_);
  FeatureMultipleBodyParameters* const parameters = interaction_->GetFeatureMultipleBodyParameters(body);
  interaction_->MakeModelDataCache(true);
  EXPECT_EQ(parameters, interaction_->GetFeatureMultipleBodyParameters(body));
  interaction_->DeleteModelDataCache();
  interaction_->ClearAllFeatureMultipleBodyParameters();
  EXPECT_EQ(parameters, interaction_->GetFeatureMultipleBodyParameters(levelInner_));
  EXPECT_EQ(std::vector{body}, parameters->GetBodies());
}
