/*
 * Checks that the cache answers questions about blends and features correctly, without asking the
 * toolkit again for what it knows. The fixture rounds three edges of a block that meet at one
 * corner, which leaves four blend faces: one for each edge and one for the corner. Tests compare
 * the count of toolkit calls before and after a question, or ask in different orders and expect
 * equal answers. Others feed the cache answers, make a toolkit call fail, or do without the
 * running cache.
 */
#include "features/ModelDataCache.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "adaptors/Answers.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/blends/KYMBlendStructs.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

using Tags = std::vector<int>;

constexpr double kRadius = 5;
const double kInto = kRadius * (1 - std::sqrt(0.5));  // how far a round edge lies below the sharp one, along each face

// A block with three round edges that meet at one corner, in an interaction that keeps its answers.
class CachedModel : public testing::Test {
 protected:
  // Runs after the members are initialised, so the cache already exists while the edges become
  // round. Nothing may be asked of it earlier, when the block is still sharp.
  void SetUp() override { ASSERT_TRUE(RoundEdges(block_, {{100, 30, 20}, {50, 0, 20}, {100, 0, 10}}, kRadius)); }
  int Calls() const { return cache_.GetCounters().kymCalls; }
  // Blend faces are found by a point in their middle. With radius 5, kInto is 5 * (1 - 0.7071) =
  // 1.46, so AlongX is looked up at (50, 1.46, 18.54).
  int At(double x, double y, double z) const { return FaceAt(block_, {x, y, z}); }
  int AlongX() const { return At(50, kInto, 20 - kInto); }
  int AlongY() const { return At(100 - kInto, 30, 20 - kInto); }
  int Upright() const { return At(100 - kInto, kInto, 10); }
  int Corner() const {
    // The corner is part of a ball, whose middle is equally far from three faces: 5 * (1 - 0.5774)
    // = 2.11 from each.
    const double into = kRadius * (1 - std::sqrt(1.0 / 3));
    return At(100 - into, into, 20 - into);
  }

  const LiveInteraction interaction_;
  const int block_ = MakeBlock();
  // The interaction can delete this cache, after which the reference must not be used.
  ModelDataCache& cache_ = *interaction_->MakeModelDataCache(true);
};

}  // namespace

TEST_F(CachedModel, AsksTheToolkitOnceAboutAFace) {
  Tags found;
  const int top = TopFace(block_);
  // top touches the blends along x and y, hence 2. The upright one does not reach it. The whole
  // chain has 4 faces, the three edges and their corner.
  const struct {
    const char* what;
    bool expected;
    std::function<bool()> ask;
  } questions[] = {
      {"a blend", true, [&] { return cache_.EntityIsBlend(AlongY()); }},
      {"no blend", false, [&] { return cache_.EntityIsBlend(top); }},
      {"blends on a face", true, [&] { return cache_.EntityGetDependentBlends(top, found) && found.size() == 2; }},
      {"a chain", true, [&] { return cache_.EntityGetBlendExcChain(AlongX(), found) && found == Tags{AlongX()}; }},
      {"a whole chain", true, [&] { return cache_.EntityGetBlendIncChain(Upright(), found) && found.size() == 4; }},
      {"an under", true, [&] { return cache_.EntityIsBlendUnder(top); }},
  };
  // found is shared and not cleared here, so an answer has to replace its content: if it were
  // added to, the second round would find 4 blends on top and not 2.
  for (const auto& question : questions) {
    EXPECT_EQ(question.expected, question.ask()) << question.what;
    const int calls = Calls();
    EXPECT_EQ(question.expected, question.ask()) << question.what;
    // The first round may call the toolkit, the second may not. This holds for a negative answer
    // as well.
    EXPECT_EQ(calls, Calls()) << question.what;
  }
}

// The toolkit leaves them out, and they come with what a host needs to make them again.
TEST_F(CachedModel, DescribesLabelledBlendsThatOnlyTouchAFace) {
  BlendChainDataUnit chains;
  ASSERT_EQ(1, cache_.FaceIdentifyBlends(cache_.GetIdentifyBlendsOptions(), {AlongX()}, QOR::BlendIdentifyTypeBlends,
                                         &chains, nullptr, nullptr, nullptr));
  const KYMBlendStructs structs(chains.GetAllBlendChains()[0]);
  // Labels the face with the records made from its own description.
  KYMUtils::SetBlend(QOR::kNewestVersion, AlongX(), structs.GetRecords()[0]);

  // A new cache has no answers from before the label was set.
  ModelDataCache later(interaction_);
  // The face at x = 0 meets the blend along x only at its end; it is not one of the two faces that
  // the blend joins.
  ASSERT_EQ(1, later.FaceIdentifyBlends(later.GetIdentifyBlendsOptions(), {At(0, 30, 10)},
                                        QOR::BlendIdentifyTypeDependentBlends, &chains, nullptr, nullptr, nullptr));
  const BlendDataUnit& blend = chains.GetAllBlendChains()[0][0];
  EXPECT_EQ(AlongX(), blend.blendFace);
  EXPECT_NEAR(kRadius, blend.GetBlendRadius(), 1e-8);
  EXPECT_EQ(QOR::BlendParameterTypeFaceOffset, blend.parameterType);
  EXPECT_EQ(QOR::BlendConvexityTypeAny, blend.convexityType);
}

TEST_F(CachedModel, GivesTheSameAnswerWhateverWasAskedBefore) {
  const Tags blends = {AlongX(), AlongY(), Upright(), Corner()};
  Tags faces = blends;
  for (const int face : {TopFace(block_), At(50, 30, 0), At(100, 30, 10)}) faces.push_back(face);
  Tags first, second;
  // Asked alone first, so that the next question finds one of its seven faces already known and
  // the others not.
  ASSERT_TRUE(cache_.EntityIsBlend(Corner()));
  EXPECT_TRUE(cache_.EntityIsBlend(faces, first));
  EXPECT_TRUE(cache_.EntityIsBlend(faces, second));
  EXPECT_EQ(Sorted(blends), Sorted(first));
  EXPECT_EQ(Sorted(blends), Sorted(second));
  Tags unders;
  double radius = 0;
  EXPECT_TRUE(cache_.EntityGetBlendUnders(AlongY(), unders));
  // The two faces that met at the sharp edge, which are those the blend lies between.
  EXPECT_EQ(Sorted({TopFace(block_), At(100, 30, 10)}), Sorted(unders));
  EXPECT_TRUE(cache_.EntityGetBlendRadius(AlongY(), radius));
  EXPECT_DOUBLE_EQ(kRadius, radius);
  // The blend along x is now in the list at both ends, yet must come back once.
  faces.push_back(faces.front());
  EXPECT_TRUE(cache_.EntityIsBlendWithMutuallyDependent(faces, second)) << "a face may be named twice";
  EXPECT_EQ(Sorted(blends), Sorted(second));
}

// That between two corners has more hanging on it than those beside it.
TEST_F(CachedModel, TellsWholeChainsForEachBlendAlone) {
  const int block = MakeBlock();
  // Five edges and the two corners at x = 0 and x = 100 make seven blends. The edge along x at y =
  // 0 joins the corners.
  ASSERT_TRUE(RoundEdges(block, {{50, 0, 20}, {100, 30, 20}, {100, 0, 10}, {0, 30, 20}, {0, 0, 10}}, kRadius));
  Tags found;
  EXPECT_TRUE(cache_.EntityGetBlendIncChain(FaceAt(block, {100 - kInto, kInto, 10}), found));
  EXPECT_EQ(5u, found.size());
  // Asked while the chain of five is already kept, which must not be given as the answer here.
  EXPECT_TRUE(cache_.EntityGetBlendIncChain(FaceAt(block, {50, kInto, 20 - kInto}), found));
  EXPECT_EQ(7u, found.size());
}

TEST_F(CachedModel, BelievesWhatItIsTold) {
  const int calls = Calls();
  cache_.AddOperationsNonBlendFaces({AlongX()}, 0);
  // Both entities are counted, the vertex as well as the face.
  EXPECT_EQ(2, cache_.PrePopulateCacheWithFalse({AlongY(), VertexAt(block_, {0, 0, 0})}, true, true));
  EXPECT_FALSE(cache_.EntityIsBlend(AlongX()));
  EXPECT_FALSE(cache_.EntityIsBlend(AlongY()));
  EXPECT_EQ(calls, Calls());
  Tags found;
  // The two blends on top are those just declared to be none, so nothing is left to list. The
  // upright one was not mentioned and stays a blend.
  EXPECT_FALSE(cache_.EntityGetDependentBlends(TopFace(block_), found)) << "nor as an answer for another face";
  EXPECT_TRUE(cache_.EntityIsBlend(Upright()));
  cache_.SetBlendQueriesSuppressed(true);
  // The cache gave the opposite answer two lines above, so suppression outranks what it knows.
  EXPECT_FALSE(cache_.EntityIsBlend(Upright()));
}

TEST_F(CachedModel, AsksAgainAfterAFailure) {
  {
    // Fails the call as long as this object lives, hence the block around it.
    const FailingCall failure("KYM_FACE_identify_blends", 1, 18512);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    EXPECT_EQ(0, cache_.FaceIdentifyBlends(cache_.GetIdentifyBlendsOptions(), {AlongX()}, QOR::BlendIdentifyTypeBlends,
                                           nullptr, nullptr, nullptr, &result));
    EXPECT_EQ(QOR::ResultTypeFailed, result);
  }
  // The failure must not have been kept as the answer that this is no blend.
  EXPECT_TRUE(cache_.EntityIsBlend(AlongX()));
}

TEST_F(CachedModel, KnowsTheFeaturesOfEachKindOnAFace) {
  const int top = TopFace(block_);
  // Both features lie on the same face and differ in type and identifier, so each lookup has to go
  // by type.
  const auto makeFeature = [&](int type) {
    return KYMUtils::MakeFeature(*interaction_->GetFeatureMultipleBodyParameters(block_),
                                 {.topols = {top},
                                  .labels = {1},
                                  .canonicalTopols = 1,
                                  .variationalLabels = {1},
                                  .variationalRoles = {KYM::Role::NotVariational},
                                  .type = type,
                                  .identifier = type});
  };
  const int rigid = makeFeature(KYM::FeatureType::Rigid), complex = makeFeature(KYM::FeatureType::Complex);
  for (const char* const cache : {"the running one", "one for each question"}) {
    EXPECT_EQ(rigid, interaction_->Model()->TopolGetRigidFeature(top)) << cache;
    EXPECT_EQ(complex, interaction_->Model()->TopolGetComplexFeature(top)) << cache;
    EXPECT_TRUE(interaction_->Model()->TopolHasNonVariationalComplexFeature(top)) << cache;
    // Makes the second round work without the cache of the fixture, and expects the same answers
    // from it.
    interaction_->DeleteModelDataCache();
  }
}
