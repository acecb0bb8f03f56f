/*
 * Asks an interaction about a bent plate with a bend feature: which plate and feature a face
 * belongs to, what lies across the thickness, who refers to a face and which neutral factor a
 * connector has. The fixture builds interaction, plate and feature anew for each of its tests, and
 * some tests add a ModelDataCache to see that the answers stay the same. The last test needs no
 * model and follows the places in a list of plates.
 */
#include <gtest/gtest.h>

#include "adaptors/BentPlate.h"
#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "host/Result.h"
#include "interaction/Reference.h"
#include "sheetmetal/PotentialFixedPlateList.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// A base of its own, listed before BentPlate, because bases are built in that order: the
// interaction exists before the plate is made and goes only after it.
struct HasInteraction {
  const LiveInteraction interaction_;
};

class BentSheet : public testing::Test, protected HasInteraction, protected BentPlate {
 protected:
  // Member initialisers run after the bases, so interaction_ and body_ are ready here. The pointer
  // is dereferenced unchecked: the body must have parameters.
  const int feature_ = MakeBendFeature(*interaction_->GetFeatureMultipleBodyParameters(QORBody::FromTag(body_)));
};

}  // namespace

TEST_F(BentSheet, IsKnownByItsPlatesAndFeatures) {
  // A cache, which a configure has, answers as the toolkit does; from the second time on it knows.
  for (const int questions : {0, 1, 2}) {
    // Round 0 asks before this cache is made, round 1 asks it for the first time, and round 2
    // repeats the questions.
    if (questions == 1) interaction_->MakeModelDataCache(true);
    EXPECT_EQ(level_, interaction_->Model()->FaceGetPlate(levelInner_));
    EXPECT_EQ(0, interaction_->Model()->FaceGetPlate(EdgeAt(body_, {50, 0, 2}))) << "no face";
    EXPECT_TRUE(interaction_->Model()->FaceIsLayerFace(uprightOuter_));
    EXPECT_FALSE(interaction_->Model()->FaceIsLayerFace(innerBend_));
    EXPECT_EQ(feature_, interaction_->Model()->TopolGetComplexFeature(innerBend_));
    EXPECT_EQ(0, interaction_->Model()->TopolGetRigidFeature(innerBend_));
    EXPECT_EQ(0, interaction_->Model()->TopolGetComplexFeature(end_));

    std::vector<int> features;
    EXPECT_TRUE(interaction_->EntityGetDependentComplexFeatures(levelInner_, features));
    EXPECT_EQ(std::vector{feature_}, features);
    EXPECT_FALSE(interaction_->Model()->EntityHasDependentFeature(end_));
    // The two lookups are each other's inverse: from the feature to its joint and back again.
    EXPECT_EQ(joint_, interaction_->Model()->DetermineConnectorForCPF(feature_));
    EXPECT_EQ(feature_, interaction_->Model()->DetermineCPFForConnector(joint_));
  }
}

// A relation that a cache has found for one face it knows for all of them.
TEST_F(BentSheet, IsAskedOnceForAnOffset) {
  ModelDataCache& cache = *interaction_->MakeModelDataCache(true);
  QOROffsetData outer, inner;
  ASSERT_TRUE(cache.FaceGetOpposedOffsetData(levelOuter_, outer));
  // From here on the kernel's search for offsets fails. The answer for levelInner_ can then only
  // come from what was found for levelOuter_, while uprightInner_ belongs to another relation and
  // has to fail.
  const FailingCall failure("KYM_FACE_find_offset_relns", 1, 18512);
  EXPECT_TRUE(cache.FaceGetOpposedOffsetData(levelInner_, inner));
  EXPECT_EQ(outer, inner);
  EXPECT_FALSE(cache.FaceGetOpposedOffsetData(uprightInner_, inner)) << "this one is asked for";
}

TEST_F(BentSheet, KeepsItsThickness) {
  std::vector<QOROffsetData> offsets;
  EXPECT_TRUE(interaction_->Model()->FaceGetOffsetData(levelOuter_, offsets));
  ASSERT_EQ(1u, offsets.size());
  // One record serves both faces: its sides are told relative to the face that is passed in.
  EXPECT_EQ(std::vector{levelOuter_}, offsets[0].GetSideOf(levelOuter_));
  EXPECT_EQ(std::vector{levelInner_}, offsets[0].GetSideAcross(levelOuter_));
  EXPECT_NEAR(2, offsets[0].thickness, 1e-9);
  QOROffsetData opposed;
  EXPECT_TRUE(interaction_->Model()->FaceGetOpposedOffsetData(levelOuter_, opposed));
  EXPECT_EQ(offsets[0], opposed);
  EXPECT_FALSE(interaction_->Model()->FaceGetOpposedOffsetData(end_, opposed));
  EXPECT_FALSE(interaction_->Model()->FaceGetOffsetData(body_, offsets)) << "no face";
  EXPECT_FALSE(interaction_->Model()->FaceGetOffsetData(end_, offsets)) << "no offset";
  // The record from the first question is still there after two failed ones, so a caller may keep
  // using its vector.
  EXPECT_EQ(1u, offsets.size()) << "a failure changes nothing";

  std::vector<std::vector<int>> groups;
  EXPECT_TRUE(interaction_->AreFacesShellLike(levelInner_, levelOuter_, false, groups));
  // The whole vector is compared, so the order counts too: the pair of the bend comes before the
  // pair that was asked about.
  EXPECT_EQ((std::vector<std::vector<int>>{{innerBend_, outerBend_}, {levelInner_, levelOuter_}}), groups);
  EXPECT_FALSE(interaction_->AreFacesShellLike(levelInner_, uprightOuter_, false, groups));
  EXPECT_FALSE(interaction_->AreFacesShellLike(end_, end_, false, groups));
}

// The toolkit groups faces for itself.
TEST_F(BentSheet, IsReferredTo) {
  Reference* const reference = Reference::Create(interaction_, levelInner_, nullptr);
  ASSERT_TRUE(reference);
  std::vector<Reference*> found = Reference::FindInteractionReferences(interaction_, levelInner_);
  EXPECT_EQ(std::vector{reference}, found);
  found = Reference::FindInteractionReferences(interaction_, uprightInner_);
  EXPECT_TRUE(found.empty());
}

TEST_F(BentSheet, KeepsTheNeutralFactorsOfItsConnectors) {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  // A return of 0 alone does not tell a missing factor from a real zero; the result code does.
  EXPECT_EQ(0, interaction_->ConnectorGetNeutralFactor(joint_, result));
  EXPECT_EQ(QOR::ResultTypeNoNeutralFactor, result);
  interaction_->ConnectorGetNeutralFactor(level_, result);
  EXPECT_EQ(QOR::ResultTypeNotFound, result) << "a plate";

  // Set back because the question about the plate left NotFound here, which could otherwise be
  // taken for the outcome of the next calls.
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
  // The same address is expected after the clearing, and a face of the body leads to it as well as
  // the body itself.
  EXPECT_EQ(parameters, interaction_->GetFeatureMultipleBodyParameters(levelInner_));
  EXPECT_EQ(std::vector{body}, parameters->GetBodies());
}

TEST(PotentialFixedPlates, KeepTheirPlaces) {
  PotentialFixedPlateList plates;
  EXPECT_TRUE(plates.AddPlate(7, 1));
  EXPECT_FALSE(plates.AddPlate(7, 2));
  EXPECT_TRUE(plates.AddPlate(8, 2));
  EXPECT_TRUE(plates.RemovePlate(7));
  EXPECT_FALSE(plates.GetEntry(0));
  // Plate 7 had place 0 and plate 8 has place 1. The freed place is not used again, so 7 now gets
  // place 2, and GetEntries counts just the two plates that are present.
  EXPECT_TRUE(plates.AddPlate(7, 3));
  EXPECT_EQ(2, plates.FindPlate(7));
  EXPECT_EQ(2u, plates.GetEntries().size());
  EXPECT_TRUE(plates.RemovePlate(7) && plates.RemovePlate(8));
  plates.AddPlate(9, 1);
  EXPECT_EQ(0, plates.FindPlate(9)) << "an empty list starts anew";
}
