#include <gtest/gtest.h>

#include "Hosted.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/slots/Feature.h"

using namespace QOR;
using namespace VOVERAD019;

TEST(ProceduralFeatures, AreEditedOnlyWhereTheyCanBeMadeAnew) {
  Hosted hosted;
  const int block = MakeBlock();
  const int top = TopFace(block), right = FaceAt(block, {100, 30, 10});
  const int left = FaceAt(block, {0, 30, 10}), bottom = FaceAt(block, {50, 30, 0});
  FeatureMultipleBodyParameters body{{QORBody::FromTag(block)}, kNewestVersion, 0, false, true};
  int identifier = 0;
  const auto make = [&](int type, int face, int under) {
    return KYMUtils::MakeFeature(body, {.topols = {face},
                                        .labels = {1},
                                        .canonicalTopols = 1,
                                        .unders = {under},
                                        .underLabels = {1},
                                        .canonicalUnders = 1,
                                        .variationalLabels = {1},
                                        .variationalRoles = {KYM::Role::NotVariational},
                                        .type = type,
                                        .identifier = ++identifier});
  };
  const int inCycle = make(KYM::FeatureType::Complex, top, right);
  make(KYM::FeatureType::Complex, right, top);
  const struct {
    const char* what;
    int feature;
    ResultType result;
  } cases[] = {
      {"a face", top, ResultTypeNotFound},
      {"nothing", 0, ResultTypeNotFound},
      {"a plain feature", make(KYM::FeatureType::Plain, left, bottom), ResultTypeNotFound},
      {"without a callback", make(KYM::FeatureType::Rigid, bottom, left), ResultTypeFailed},
      {"in a cycle", inCycle, ResultTypeRecreateCycle},
  };
  for (const auto& c : cases) {
    hosted.part.Call(slot::EditProceduralFeature, c.feature);
    EXPECT_EQ(c.result, hosted.part.Result()) << c.what;
  }
}
