/*
 * Checks how the toolkit identifies blends and how it marks chamfers. Most tests use a block with
 * one rounded edge of radius 5, whose faces the fixture finds by points on them; the last builds a
 * step with two rounds. Identifying works on the geometry but also heeds features that hold the
 * faces, while a chamfer is a label that can be set on a plain face. A count of 0 can mean none
 * found or a failed call, and result_ tells the two apart.
 */
#include "RoundedProfile.h"

#include <array>
#include <cmath>
#include <set>

#include "adaptors/Answers.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;

// A block whose edge of top and right is round.
class BlendOnBlock : public KernelTest {
 protected:
  // The list is emptied first, so that after each count blends_ holds the faces of that count
  // alone.
  int CountBlends() {
    const KernelTags faces = QORBody::FromTag(block_).GetOwnFaces();
    blends_.clear();
    const KYMIdentifyBlendsOptions options{.version = kVersion, .tolerance = 1e-6};
    return KYMUtils::IdentifyBlends(options, faces, KYM::Identify::OfFaces, nullptr, &blends_, &result_);
  }
  // It returns nothing because a fatal assertion leaves the function with a bare return.
  void MakeComplexFeature(KernelTag face, int role) {
    auto parameters = FeatureMultipleBodyParameters::OfBodyWith(kVersion, block_);
    ASSERT_NE(0, KYMUtils::MakeFeature(parameters, {.topols = {face},
                                                    .labels = {1},
                                                    .canonicalTopols = 1,
                                                    .variationalLabels = {1},
                                                    .variationalRoles = {role},
                                                    .type = KYM::FeatureType::Complex,
                                                    .identifier = 3}));
  }

  const KernelTag block_ = MakeFilletBlock(5);
  const KernelTag top_ = FaceAt(block_, {50, 30, 20});
  const KernelTag right_ = FaceAt(block_, {100, 30, 10});
  // The round has its axis at x = 95, z = 15. The point halfway along the arc is 5 * sqrt(0.5) =
  // 3.54 further on both ways, about (98.54, 18.54).
  const KernelTag fillet_ = FaceAt(block_, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  KernelTags blends_;
  QOR::ResultType result_ = QOR::ResultTypeSuccess;
};

TEST_F(BlendOnBlock, IsIdentifiedWithItsUnders) {
  EXPECT_EQ(1, CountBlends());
  EXPECT_EQ(KernelTags{fillet_}, blends_);
  KYMIdentifyBlendsResults results;
  EXPECT_EQ(1, QORBody::FromTag(block_).IdentifyBlendsOnFaces(kVersion, results));
  ASSERT_EQ(1, results.GetNumberOfBlendGroups());
  // The faces next to the round are its unders, compared as a set so that their order does not
  // matter. A face that is no blend yields null, as the top does below.
  const KYM_blend_data_s& blend = *results.GetFaceBlendData(fillet_);
  ASSERT_EQ(2, blend.underCount);
  EXPECT_EQ((std::set{top_, right_}), (std::set{blend.unders[0].array[0], blend.unders[1].array[0]}));
  EXPECT_NEAR(5, blend.parameters[0], 1e-8);
  EXPECT_EQ(nullptr, results.GetFaceBlendData(top_));

  KernelTags dependent;
  // This asks the other way round: given an under, it finds the blend that depends on it.
  EXPECT_EQ(1, KYMUtils::IdentifyBlends({.version = kVersion, .tolerance = 1e-6}, {top_},
                                        KYM::Identify::DependentOfEach, nullptr, &dependent));
  EXPECT_EQ(KernelTags{fillet_}, dependent);
}

TEST_F(BlendOnBlock, DoesNotCountWhereAFeatureHoldsTheFaces) {
  // A feature on the round itself does no harm while its role lets it remain variational. One on
  // an under with the role of not being variational takes the blend out of the count, and that is
  // still a success.
  MakeComplexFeature(fillet_, KYM::Role::RemainsVariational);
  EXPECT_EQ(1, CountBlends());
  MakeComplexFeature(right_, KYM::Role::NotVariational);  // an under
  EXPECT_EQ(0, CountBlends());
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  const FailingCall failure("KYM_FACE_identify_blends", 1, 18512);
  EXPECT_EQ(0, CountBlends());
  EXPECT_EQ(QOR::ResultTypeFailed, result_);
}

TEST_F(BlendOnBlock, CanBearAMark) {
  const KernelTag left = FaceAt(block_, {0, 30, 10});
  const KernelTag bottom = FaceAt(block_, {50, 30, 0});
  std::array unders = {top_, bottom};
  std::array<BX_ENTITY_array_s, 2> sides;
  for (int i = 0; i < 2; ++i) {
    // The chamfer data only point to these arrays and to the offsets, so all of them have to
    // outlive the calls that take the data.
    sides[i].array = &unders[i];
    sides[i].count = 1;
  }
  std::array offsets = {4.0, 6.0};
  const KYM_chamfer_data_s chamfer{.underCount = 2,
                                   .unders = sides.data(),
                                   .parameterType = KYM::BlendParameters::FaceOffsets,
                                   .parameterCount = 2,
                                   .parameters = offsets.data()};
  EXPECT_FALSE(KYMUtils::IdentifyChamfers(kVersion, left));
  KYMUtils::SetChamfer(kVersion, left, chamfer, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  // A second mark is refused and the first one stays, with its unders and offsets in the order
  // given.
  KYMUtils::SetChamfer(kVersion, left, chamfer, &result_);
  EXPECT_EQ(QOR::ResultTypeChamferAlreadyLabelled, result_);
  ChamferDescription read;
  EXPECT_TRUE(KYMUtils::IdentifyChamfersWithOptions(kVersion, left, read, &result_));
  EXPECT_EQ((std::vector<KernelTags>{{top_}, {bottom}}), read.unders);
  EXPECT_EQ((std::vector<double>{4, 6}), read.parameters);
  EXPECT_TRUE(KYMUtils::BodyHasChamferRelations(kVersion, block_));

  // Without faces nothing is asked for, and the result stays.
  result_ = QOR::ResultTypeWarning;
  KYMUtils::UnsetBlends(kVersion, {}, &result_);
  EXPECT_EQ(QOR::ResultTypeWarning, result_);
  KYMUtils::UnsetChamfers(kVersion, {left}, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  EXPECT_FALSE(KYMUtils::IdentifyChamfers(kVersion, left));
}

// Two equal rounds that run into each other, down a step: each rests on the other.
TEST_F(BlendOnBlock, CountsTogetherWithOneThatItRestsOnOnlyWhenAsked) {
  // The filled corner about (60, 15) ends at (55, 15), where the round about (50, 15) begins. Both
  // have radius 5 and are upright there, so they run smoothly into each other with no flat face
  // between them.
  const KernelTag step = MakeRoundedProfile(
      {{0, 0}, {100, 0}, {100, 10}, {60, 10, -1, 60, 15}, {55, 15, 1, 50, 15}, {50, 20}, {0, 20}}, 60);
  const KernelTags faces = QORBody::FromTag(step).GetOwnFaces();
  KYMIdentifyBlendsOptions options{.version = kVersion, .tolerance = 1e-6};
  EXPECT_EQ(0, KYMUtils::IdentifyBlends(options, faces, KYM::Identify::OfFaces));
  options.includeMutuallyDependentBlends = true;
  EXPECT_EQ(2, KYMUtils::IdentifyBlends(options, faces, KYM::Identify::OfFaces));
}
