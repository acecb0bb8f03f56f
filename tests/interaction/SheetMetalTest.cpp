#include <gtest/gtest.h>

#include <numbers>

#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

constexpr QOR::Version kVersion = QOR::kNewestVersion;

// A level plate and one that stands up, of thickness 2, joined by a bend that a complex feature keeps.
class BentSheet : public testing::Test {
 protected:
  BentSheet() {
    const QORBody body = QORBody::FromTag(body_);
    body.MakeOffsetRelations(kVersion,
                             {{.first = {levelInner_}, .second = {levelOuter_}, .offset = 2},
                              {.first = {uprightInner_}, .second = {uprightOuter_}, .offset = 2}},
                             1e-6, 1e-6);
    level_ = KYMUtils::MakePlate(kVersion, {levelInner_}, {levelOuter_}, 1);
    upright_ = KYMUtils::MakePlate(kVersion, {uprightInner_}, {uprightOuter_}, 2);
    const double radius = 3;
    joint_ = KYMUtils::MakeJoint(kVersion, level_, upright_, 3, &radius, KYM::JointAxis::InsidePlusOffset);
    feature_ = KYMUtils::MakeFeature(*interaction_->GetFeatureMultipleBodyParameters(body),
                                     {.topols = {innerBend_, outerBend_},
                                      .labels = {1, 2},
                                      .canonicalTopols = 2,
                                      .unders = {levelInner_, uprightInner_},
                                      .underLabels = {1, 2},
                                      .canonicalUnders = 2,
                                      .type = KYM::FeatureType::Complex,
                                      .identifier = 4});
  }

  const LiveInteraction interaction_;
  const int body_ = MakeRoundedProfile(
      {{0, 0}, {100, 0, 1, 100, 5}, {105, 5}, {105, 60}, {103, 60}, {103, 5, -1, 100, 5}, {100, 2}, {0, 2}}, 40);
  const int levelInner_ = FaceAt(body_, {50, 20, 2});
  const int levelOuter_ = FaceAt(body_, {50, 20, 0});
  const int uprightInner_ = FaceAt(body_, {103, 20, 30});
  const int uprightOuter_ = FaceAt(body_, {105, 20, 30});
  const int innerBend_ = FaceAt(body_, {100 + 3 * std::numbers::sqrt2 / 2, 20, 5 - 3 * std::numbers::sqrt2 / 2});
  const int outerBend_ = FaceAt(body_, {100 + 5 * std::numbers::sqrt2 / 2, 20, 5 - 5 * std::numbers::sqrt2 / 2});
  const int end_ = FaceAt(body_, {0, 20, 1});
  int level_ = 0;
  int upright_ = 0;
  int joint_ = 0;
  int feature_ = 0;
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
