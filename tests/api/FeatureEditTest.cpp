#include <gtest/gtest.h>

#include "Hosted.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/slots/Body.h"
#include "host/slots/Feature.h"

using namespace QOR;
using namespace VOVERAD019;

class ProceduralFeatures : public testing::Test {
 protected:
  int MakeFeature(int type, int face, int under) {
    return KYMUtils::MakeFeature(body_, {.topols = {face},
                                         .labels = {1},
                                         .canonicalTopols = 1,
                                         .unders = {under},
                                         .underLabels = {1},
                                         .canonicalUnders = 1,
                                         .variationalLabels = {1},
                                         .variationalRoles = {KYM::Role::NotVariational},
                                         .type = type,
                                         .identifier = ++identifier_});
  }

  Hosted hosted_;
  const int block_ = MakeBlock();
  const int top_ = TopFace(block_), bottom_ = FaceAt(block_, {50, 30, 0});
  const int left_ = FaceAt(block_, {0, 30, 10}), right_ = FaceAt(block_, {100, 30, 10});

 private:
  FeatureMultipleBodyParameters body_{{QORBody::FromTag(block_)}, kNewestVersion, 0, false, true};
  int identifier_ = 0;
};

TEST_F(ProceduralFeatures, AreEditedOnlyWhereTheyCanBeMadeAnew) {
  const int inCycle = MakeFeature(KYM::FeatureType::Complex, top_, right_);
  MakeFeature(KYM::FeatureType::Complex, right_, top_);
  const struct {
    const char* what;
    int feature;
    ResultType result;
  } cases[] = {
      {"a face", top_, ResultTypeNotFound},
      {"nothing", 0, ResultTypeNotFound},
      {"a plain feature", MakeFeature(KYM::FeatureType::Plain, left_, bottom_), ResultTypeNotFound},
      {"without a callback", MakeFeature(KYM::FeatureType::Rigid, bottom_, left_), ResultTypeFailed},
      {"in a cycle", inCycle, ResultTypeRecreateCycle},
  };
  for (const auto& c : cases) {
    hosted_.part.Call(slot::EditProceduralFeature, c.feature);
    EXPECT_EQ(c.result, hosted_.part.Result()) << c.what;
  }
}

TEST_F(ProceduralFeatures, ThatDependOnEachOtherAreFoundInTheirBody) {
  Array<int> features;
  Array<Array<int>> topologies;
  const int onRight = MakeFeature(KYM::FeatureType::Complex, top_, right_);
  MakeFeature(KYM::FeatureType::Complex, left_, top_);
  EXPECT_FALSE(hosted_.part.Call(slot::BodyFindFeatures, block_, features, topologies));
  EXPECT_EQ(ResultTypeSuccess, hosted_.part.Result());

  const int onTop = MakeFeature(KYM::FeatureType::Complex, right_, top_);
  EXPECT_TRUE(hosted_.part.Call(slot::BodyFindFeatures, block_, features, topologies));
  EXPECT_EQ((Array<int>{onRight, onTop}), features);
  EXPECT_EQ((Array<Array<int>>{{right_}, {top_}}), topologies);
}
