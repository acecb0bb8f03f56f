#include "features/blends/BlendDataUnit.h"

#include <cmath>
#include <utility>

#include "adaptors/Answers.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/blends/KYMBlendStructs.h"
#include "host/Features.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;

namespace {

BlendDataUnit BlendBetween(int face, const BlendDataUnit::Unders& unders) {
  BlendDataUnit blend;
  blend.blendFace = face;
  blend.unders = unders;
  return blend;
}

BlendDataUnit NotchWith(const BlendDataUnit::Unders& unders) {
  BlendDataUnit notch = BlendBetween(1, unders);
  notch.isNotch = true;
  return notch;
}

// A block whose edge of top and right is round.
class BlendRecords : public KernelTest {
 protected:
  BlendChainDataUnit Identify(const KernelTags& faces, bool labelledOnly = false) {
    const KYMIdentifyBlendsOptions options{
        .version = kVersion, .tolerance = 1e-6, .identifyUnLabelledBlends = !labelledOnly};
    KYMIdentifyBlendsResults results;
    KYMUtils::IdentifyBlends(options, faces, KYM::Identify::OfFaces, &results);
    BlendChainDataUnit chains;
    chains.AddKYMBlendChains(results);
    return chains;
  }

  const KernelTag block_ = MakeFilletBlock(5);
  const KernelTag top_ = FaceAt(block_, {50, 30, 20});
  const KernelTag right_ = FaceAt(block_, {100, 30, 10});
  const KernelTag left_ = FaceAt(block_, {0, 30, 10});
  const KernelTag fillet_ = FaceAt(block_, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
};

}  // namespace

TEST_F(BlendRecords, SayWhatTheToolkitFound) {
  const BlendChainDataUnit found = Identify({top_, fillet_});
  ASSERT_EQ(1u, found.GetAllBlendChains().size());
  EXPECT_EQ(std::set<int>{fillet_}, found.GetAllBlendFaces());
  const BlendDataUnit& blend = found.GetAllBlendChains()[0].at(0);
  EXPECT_EQ(fillet_, blend.blendFace);
  const std::vector<int> unders = blend.GetFlattenedUnders();
  EXPECT_EQ((std::set{top_, right_}), std::set(unders.begin(), unders.end()));
  EXPECT_EQ(std::vector(2, QOR::BlendOrientationTypeBehind), blend.orientationTypes);
  EXPECT_EQ(QOR::BlendParameterTypeFaceOffset, blend.parameterType);
  EXPECT_NEAR(5, blend.GetBlendRadius(), 1e-8);
  EXPECT_EQ(QOR::BlendConvexityTypeConvex, blend.convexityType);
}

TEST_F(BlendRecords, ComeBackFromToolkitAndHost) {
  BlendDataUnit blend = BlendBetween(left_, {{top_}, {right_, fillet_}});
  blend.orientationTypes = {QOR::BlendOrientationTypeInFront, QOR::BlendOrientationTypeUnknown};
  blend.parameterType = QOR::BlendParameterTypeFaceOffset;
  blend.parameters = {4, 4};
  QOR::BlendData data;
  blend.PopulateBlendData(data);
  EXPECT_EQ(blend, BlendDataUnit(data));

  const KYMBlendStructs structs({BlendBetween(0, {}), blend});
  EXPECT_EQ(blend, BlendDataUnit(left_, structs.GetRecords()[1]));
  KYMUtils::SetBlend(kVersion, left_, structs.GetRecords()[1]);
  const BlendChainDataUnit labelled = Identify({left_, fillet_}, true);
  ASSERT_EQ(std::set<int>{left_}, labelled.GetAllBlendFaces());
  EXPECT_EQ(blend.unders, labelled.GetAllBlendChains()[0][0].unders);
  EXPECT_EQ(blend.parameters, labelled.GetAllBlendChains()[0][0].parameters);

  blend.orientationTypes.pop_back();
  EXPECT_EQ(0, KYMBlendStructs({blend}).GetRecords()[0].orientations[1]) << "the toolkit reads one for each side";
}

TEST_F(BlendRecords, GiveAFaceChangeTheirRadius) {
  const struct {
    QOR::BlendParameterType type;
    std::vector<double> parameters;
    double radius;
  } cases[] = {
      {QOR::BlendParameterTypeFaceOffset, {3, 3}, 3},
      {QOR::BlendParameterTypeFaceOffset, {3, 3, 3}, 0},
      {QOR::BlendParameterTypeNone, {3, 3}, 0},
  };
  BlendDataUnit blend = BlendBetween(fillet_, {{top_, left_}, {}, {right_}});
  for (const auto& c : cases) {
    blend.parameterType = c.type;
    blend.parameters = c.parameters;
    KYMBlendChange change(blend);
    const KYM_FACE_change_blend_o_s options = change.GetOptions();
    EXPECT_EQ(c.radius, options.radius);
    EXPECT_EQ((std::vector{top_, 0, right_}), std::vector(options.unders, options.unders + options.underCount));
  }
}

TEST_F(BlendRecords, KeepTheVirtualUnderOfANotchApart) {
  BlendDataUnit notch = NotchWith({{7}, {right_, top_}, {left_}});
  EXPECT_EQ(7, notch.GetNotchBlendVirtualUnder());
  EXPECT_EQ((std::vector{right_, top_, left_}), notch.GetNotchBlendLiveUnderFaces());
  EXPECT_FALSE(notch.IsCylindricalOrToroidalNotch());
  notch.SetNotchBlendLiveUnders({{right_, top_}});
  EXPECT_TRUE(notch.IsCylindricalOrToroidalNotch());
  EXPECT_EQ(0, notch.GetNotchBlendVirtualUnder());
  BlendDataUnit turned = notch;
  turned.SetNotchBlendLiveUnders({{top_, right_}});
  EXPECT_EQ(notch, turned) << "the faces stand in the order of the model";

  BlendDataUnit others[] = {BlendBetween(1, {{7}, {top_}}), NotchWith({{7, 8}}), NotchWith({})};
  for (BlendDataUnit& other : others) {
    const BlendDataUnit before = other;
    other.SetNotchBlendVirtualUnder(9);
    EXPECT_EQ(before, other);
    EXPECT_EQ(0, other.GetNotchBlendVirtualUnder());
    EXPECT_TRUE(other.GetNotchBlendLiveUnders().empty());
  }
}

TEST_F(BlendRecords, ComeBackFromAFile) {
  BlendDataUnit blend = BlendBetween(fillet_, {{top_, 0}, {}, {right_}});
  blend.orientationTypes = {QOR::BlendOrientationTypeBehind, QOR::BlendOrientationTypeUnknown};
  blend.parameters = {1.0 / 3, 2};
  blend.convexityType = QOR::BlendConvexityTypeConvex;
  BlendDataUnit ofDeadFace = blend;
  ofDeadFace.blendFace = 1 << 30;
  SnapshotXMLIO writer("R", false, false);
  QORBody body = QORBody::FromTag(block_);
  int id = 1;
  ASSERT_TRUE(writer.DoIOBody(kVersion, body, id, false));
  for (BlendDataUnit* const each : {&blend, &ofDeadFace}) {
    const SnapshotXMLElementScope element(writer, "Blend");
    ASSERT_TRUE(each->DoIO(writer));
  }
  std::string text;
  writer.GetCurrentElementText(text);

  SnapshotXMLIO reader("R", false, false);
  ASSERT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R"));
  ASSERT_TRUE(reader.DoIOBody(kVersion, body, id, false));
  BlendDataUnit expected = blend;
  expected.blendFace = FaceAt(body.tag(), {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  expected.unders = {{FaceAt(body.tag(), {50, 30, 20}), 0}, {}, {FaceAt(body.tag(), {100, 30, 10})}};
  for (const int face : {expected.blendFace, 0}) {
    const SnapshotXMLElementScope element(reader, "Blend");
    BlendDataUnit read = NotchWith({{5}});
    ASSERT_TRUE(read.DoIO(reader));
    EXPECT_TRUE(std::exchange(read.isNotch, false)) << "files say nothing of it";
    expected.blendFace = face;
    EXPECT_EQ(expected, read);
  }
}

TEST(BlendChains, LoseBlendsAndUnders) {
  BlendChainDataUnit chains;
  chains.Add({BlendBetween(1, {{5}, {6}}), BlendBetween(2, {{5}, {6}})});
  chains.Add(BlendBetween(3, {{7}}));
  chains.Add({BlendBetween(2, {{6, 5}, {5}}), BlendBetween(4, {})});
  chains.SetUnderMissing(2, 8);  // it has no such under
  chains.SetUnderMissing(2, 5);
  chains.SetUnderMissing(2, 5);
  const auto& blends = chains.GetAllBlendChains();
  EXPECT_EQ((BlendDataUnit::Unders{{0}, {6}}), blends[0][1].unders);
  EXPECT_EQ((BlendDataUnit::Unders{{6, 0}, {5}}), blends[2][0].unders);

  chains.RemoveBlends({1, 3, 9});
  ASSERT_EQ(2u, blends.size());
  EXPECT_EQ(2, blends[0].at(0).blendFace);
  EXPECT_EQ((std::set{2, 4}), chains.GetAllBlendFaces());
  chains.Add(chains);
  EXPECT_EQ(4u, blends.size());
  QOR::Array<QOR::Array<QOR::BlendData>> host = {{}};
  chains.PopulateBlendData(host);
  ASSERT_EQ(4, host.GetSize());
  EXPECT_EQ(4, host[3][1].GetBlendFace());
}
