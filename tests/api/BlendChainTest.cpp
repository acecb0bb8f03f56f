#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "Hosted.h"
#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/Features.h"
#include "host/slots/Blend.h"
#include "host/slots/Options.h"
#include "kernel/bx.h"

using namespace QOR;

namespace {

struct BlendChains : testing::Test, Hosted {
  const int block = MakeBlock();

  std::vector<BlendData> Identify(const Array<int>& faces, BlendIdentifyType type, int options = 0) {
    int body = 0;
    BX_FACE_ask_body(faces[0], &body);
    const std::string before = Dump(body, DumpWith::Labels);
    Array<Array<BlendData>> chains;
    const int count = part.Call(slot::IdentifyBlends, Array<int>(faces), type, options, chains);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(before, Dump(body, DumpWith::Labels));
    std::vector<BlendData> blends;
    for (const Array<BlendData>& chain : chains) blends.insert(blends.end(), chain.begin(), chain.end());
    EXPECT_EQ(count, static_cast<int>(blends.size()));
    return blends;
  }
};

std::vector<int> FacesOf(const std::vector<BlendData>& blends) {
  std::vector<int> faces;
  for (const BlendData& blend : blends) faces.push_back(blend.GetBlendFace());
  return faces;
}

}  // namespace

// A fillet of 8, and one of 3 round its end.
TEST_F(BlendChains, RunAlongARimInOrder) {
  const double diagonal = std::sqrt(0.5), side = 3 * (1 - diagonal);
  ASSERT_TRUE(RoundEdges(block, {{100, 30, 20}}, 8));
  ASSERT_TRUE(RoundEdges(block, {{50, 0, 20}, {92 + 8 * diagonal, 0, 12 + 8 * diagonal}, {100, 0, 6}}, 3));
  const double inner = 8 - side;  // how far the middle of the arc's blend is from the axis of the fillet
  const int large = FaceAt(block, {92 + 8 * diagonal, 30, 12 + 8 * diagonal});
  const std::vector<int> rim = {FaceAt(block, {50, side, 20 - side}),
                                FaceAt(block, {92 + inner * diagonal, side, 12 + inner * diagonal}),
                                FaceAt(block, {100 - side, side, 6})};

  Array<int> all = {TopFace(block), FaceAt(block, {0, 30, 10}), large};
  for (const int face : rim) all.Add(face);
  std::vector<double> radii;
  for (const BlendData& blend : Identify(all, BlendIdentifyTypeBlends)) {
    radii.push_back(blend.GetBlendParameters()[0]);
    EXPECT_EQ(2, blend.GetBlendUnders().GetSize());
  }
  std::ranges::sort(radii);
  ASSERT_EQ(4u, radii.size());
  for (const int i : {0, 1, 2}) EXPECT_NEAR(3, radii[i], 1e-8);
  EXPECT_NEAR(8, radii[3], 1e-8);

  std::vector<int> chain = FacesOf(Identify({rim[1]}, BlendIdentifyTypeExclusiveChain));
  if (!chain.empty() && chain.front() == rim.back()) std::ranges::reverse(chain);
  EXPECT_EQ(rim, chain);
  EXPECT_EQ(std::vector<int>{rim[1]}, FacesOf(Identify({large}, BlendIdentifyTypeDependentBlends)));
}

// Levels at z = 20 and z = 12, joined by two fillets of 5 that run into each other.
TEST_F(BlendChains, HoldBlendsThatRestOnEachOtherWhenTheHostWantsThem) {
  const double apart = std::sqrt(96.0);  // of their centres along x
  const int step = MakeRoundedProfile({{0, 0},
                                       {100, 0},
                                       {100, 12},
                                       {50 + apart, 12, -1, 50 + apart, 17},
                                       {50 + apart / 2, 16, 1, 50, 15},
                                       {50, 20},
                                       {0, 20}},
                                      60);
  const Array<int> both = {FaceAt(step, {53, 30, 19}), FaceAt(step, {47 + apart, 30, 13})};
  EXPECT_TRUE(Identify(both, BlendIdentifyTypeBlends).empty());
  part.Call(slot::SetIncludeMutuallyDependentBlends, true);
  EXPECT_EQ(2u, Identify(both, BlendIdentifyTypeBlends).size());

  ASSERT_TRUE(RoundEdges(block, {{100, 30, 20}}, 5));
  const double side = 5 * (1 - std::sqrt(0.5));
  const struct {
    int face;
    ResultType result;
  } cases[] = {{both[0], ResultTypeSuccess},
               {both[1], ResultTypeSuccess},
               {FaceAt(block, {100 - side, 30, 20 - side}), ResultTypeNotFound}};
  for (const auto& c : cases) {
    part.Call(slot::BlendAttributeSetRadiusChangeBehaviourType, c.face, BlendRadiusChangeBehaviourTypeUnders);
    EXPECT_EQ(c.result, part.Result()) << &c - cases;
  }

  int definition = 0;
  ASSERT_EQ(0, BX_ATTDEF_find("ZOL/QOR_BLEND", &definition));
  const auto attributes = VOVERAD019::BXUtils().EntityGetAttribs(both[0], definition);
  ASSERT_EQ(1u, attributes.size());
  for (const auto& [version, result] : {std::pair(1, ResultTypeSuccess), {2, ResultTypeFailed}}) {
    ASSERT_TRUE(VOVERAD019::BXUtils().AttribSetInts(attributes[0], 0, {version}));
    part.Call(slot::BlendAttributeGetRadiusChangeBehaviourType, both[0]);
    EXPECT_EQ(result, part.Result()) << "written by version " << version;
  }
}

TEST_F(BlendChains, HoldThePatchOfTheirCorner) {
  ASSERT_TRUE(RoundEdges(block, {{50, 0, 20}, {100, 30, 20}, {100, 0, 10}}, 5));
  const double side = 5 * (1 - std::sqrt(0.5)), deep = 5 * (1 - std::sqrt(1.0 / 3));
  const int fillet = FaceAt(block, {50, side, 20 - side}), patch = FaceAt(block, {100 - deep, deep, 20 - deep});
  EXPECT_EQ(4u, Identify({fillet}, BlendIdentifyTypeInclusiveChain).size());

  const int options = part.Call(slot::CreateIdentifyBlendsOptions);
  part.Call(slot::IdentifyBlendsOptionsSetOptimiseChainType, options, IdentifyBlendsOptimiseChainTypeForDelete);
  const std::vector<BlendData> ordered = Identify({fillet}, BlendIdentifyTypeInclusiveChain, options);
  ASSERT_EQ(4u, ordered.size());
  EXPECT_EQ(patch, ordered[0].GetBlendFace());
  EXPECT_EQ(3, ordered[0].GetBlendUnders().GetSize());
}

// A step from z = 20 down to z = 16, joined only by the lower part of a blend. It touches the floor.
TEST_F(BlendChains, HoldNotchesWhenTheHostAsksForThem) {
  const int step = MakeRoundedProfile({{0, 0}, {100, 0}, {100, 16}, {60, 16, -1, 60, 26}, {52, 20}, {0, 20}}, 60);
  const double half = std::sqrt(0.5);
  const int notch = FaceAt(step, {60 - 10 * half, 30, 26 - 10 * half}), floor = FaceAt(step, {80, 30, 16});
  const int options = part.Call(slot::CreateIdentifyBlendsOptions);
  for (const int asked : {notch, floor}) {
    const BlendIdentifyType type = asked == floor ? BlendIdentifyTypeDependentBlends : BlendIdentifyTypeBlends;
    EXPECT_TRUE(Identify({asked}, type, options).empty());
    part.Call(slot::IdentifyBlendsOptionsSetBlendRecognitionMethod, options, BlendRecognitionMethodInferConsumedUnders);
    const std::vector<BlendData> found = Identify({asked}, type, options);
    ASSERT_EQ(std::vector{notch}, FacesOf(found));
    EXPECT_NEAR(10, found[0].GetBlendParameters()[0], 1e-12);
    EXPECT_EQ((std::vector{0, floor}), (std::vector{found[0].GetBlendUnders()[0][0], found[0].GetBlendUnders()[1][0]}));
    part.Call(slot::IdentifyBlendsOptionsSetBlendRecognitionMethod, options, BlendRecognitionMethodNormal);
  }
}
