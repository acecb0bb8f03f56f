/*
 * Checks the search for features that rest on each other in a loop. A feature rests on another
 * when one of its unders is a face of that other one, so the tests link faces of one block this
 * way and look for a cycle. Creation and search both read parameters_, and the search leaves its
 * answer in cycle_ and topols_.
 */
#include "features/FeatureCycles.h"

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;

class FeatureCycles : public KernelTest {
 protected:
  // One face and one under, so two calls with the same two faces swapped make a loop of two. The
  // identifier is counted up before use: the first feature of a test gets 1, the next one 2.
  KernelTag MakeFeature(KernelTag face, KernelTag under, int role) {
    return KYMUtils::MakeFeature(parameters_, {.topols = {face},
                                               .labels = {1},
                                               .canonicalTopols = 1,
                                               .unders = {under},
                                               .underLabels = {1},
                                               .canonicalUnders = 1,
                                               .variationalLabels = {1},
                                               .variationalRoles = {role},
                                               .type = KYM::FeatureType::Complex,
                                               .identifier = ++identifier_});
  }
  bool Find(const KernelTags& features, FeatureDependency dependency) {
    return FindFeatureDependencyCycle(QOR::kNewestVersion, features, dependency, parameters_, cycle_, topols_);
  }

  const KernelTag body_ = MakeBlock();
  const KernelTag top_ = FaceAt(body_, {50, 30, 20});
  const KernelTag right_ = FaceAt(body_, {100, 30, 10});
  const KernelTag front_ = FaceAt(body_, {50, 0, 10});
  FeatureMultipleBodyParameters parameters_{{QORBody::FromTag(body_)}, QOR::kNewestVersion, 0, false, true};
  int identifier_ = 0;
  KernelTags cycle_;
  std::vector<KernelTags> topols_;
};

TEST_F(FeatureCycles, AreFoundWithTheTopologiesThatCloseThem) {
  const KernelTag onRight = MakeFeature(top_, right_, KYM::Role::NotVariational);
  const KernelTag onTop = MakeFeature(right_, top_, KYM::Role::NotVariational);
  ASSERT_TRUE(Find({onRight}, FeatureDependency::ThroughTopols));
  EXPECT_EQ((KernelTags{onRight, onTop}), cycle_);
  // Entry i is the face through which feature i of the cycle rests on the next: onRight needs
  // right_, a face of onTop, which in turn needs top_, a face of onRight.
  EXPECT_EQ((std::vector<KernelTags>{{right_}, {top_}}), topols_);
  EXPECT_TRUE(Find({onTop}, FeatureDependency::ThroughUnders));
  // Starts as a failure, so that the success expected below can only come from the call.
  QOR::ResultType result = QOR::ResultTypeFailed;
  EXPECT_TRUE(FindFeatureDependencyCycleOfBody(QOR::kNewestVersion, QORBody::FromTag(body_), parameters_, cycle_,
                                               topols_, &result));
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
}

TEST_F(FeatureCycles, AreLookedForInEveryWayFromOneFeatureBeforeTheNext) {
  const KernelTag onCycle = MakeFeature(front_, top_, KYM::Role::NotVariational);
  const KernelTag first = MakeFeature(top_, right_, KYM::Role::NotVariational);
  const KernelTag second = MakeFeature(right_, top_, KYM::Role::NotVariational);
  // Nothing rests on front_, so onCycle leads into the loop through top_ without being a part of
  // it.
  ASSERT_TRUE(Find({first, onCycle}, FeatureDependency::Both));
  EXPECT_EQ((KernelTags{first, second, first}), cycle_) << "what the first one rests on";
}

TEST_F(FeatureCycles, NeedFacesThatDoNotStayVariational) {
  const KernelTag first = MakeFeature(top_, right_, KYM::Role::RemainsVariational);
  const KernelTag second = MakeFeature(right_, top_, KYM::Role::NotVariational);
  const KernelTag chained = MakeFeature(front_, right_, KYM::Role::NotVariational);
  // The loop would have to close through top_, but that face stays variational in first, so the
  // link does not count. Giving first twice must not pass for a cycle either.
  EXPECT_FALSE(Find({first, second, chained, first}, FeatureDependency::Both));
  EXPECT_TRUE(cycle_.empty());
}

TEST_F(FeatureCycles, NameFeaturesThatAreGoneByBodyAndIdentifier) {
  const KernelTag feature = MakeFeature(top_, right_, KYM::Role::NotVariational);
  const FeatureBodyId id(feature);
  EXPECT_EQ(body_, id.body.tag());
  EXPECT_EQ(1, id.identifier);
  EXPECT_EQ(9, FeatureBodyId(0, {}, 9).identifier);
}
