#include <gtest/gtest.h>

#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/blends/BlendAttributeData.h"
#include "features/blends/KYMBlendStructs.h"
#include "features/blends/MissingBlendUnders.h"
#include "features/blends/TemporaryNotchBlendLabelManager.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// A block whose edge of top and right is round, in an interaction.
class BlendOfInteraction : public testing::Test {
 protected:
  // As if the right side were not known to be an under.
  std::vector<BlendDataUnit> NotchOnTop() const {
    BlendDataUnit notch;
    notch.blendFace = fillet_;
    notch.isNotch = true;
    notch.unders = {{0}, {top_}};
    notch.orientationTypes = {QOR::BlendOrientationTypeBehind, QOR::BlendOrientationTypeBehind};
    notch.parameterType = QOR::BlendParameterTypeFaceOffset;
    notch.parameters = {5, 5};
    return {notch};
  }
  bool IsLabelled() const { return KYMUtils::BodyHasBlendRelations(QOR::kNewestVersion, block_); }
  size_t CountConstructionBodies() const {
    return QORBody::FromTag(block_).GetConstructionBodies(QOR::kNewestVersion).size();
  }

  const LiveInteraction interaction_;
  const int block_ = MakeFilletBlock(5);
  const int top_ = FaceAt(block_, {50, 30, 20});
  const int right_ = FaceAt(block_, {100, 30, 10});
  const int left_ = FaceAt(block_, {0, 30, 10});
  const int fillet_ = FaceAt(block_, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
};

}  // namespace

TEST_F(BlendOfInteraction, IsLabelledOverATemporaryUnder) {
  int body = 0, under = 0;
  {
    TemporaryNotchBlendLabelManager labels(*interaction_);
    std::vector<BlendDataUnit> chain = NotchOnTop();
    ASSERT_TRUE(labels.LabelNotchBlends(chain));
    EXPECT_TRUE(IsLabelled());
    under = chain[0].GetNotchBlendVirtualUnder();
    body = QORBody::QORBodyOfEntity(under).tag();
    EXPECT_NE(block_, body);
    EXPECT_TRUE(labels.Contains(body));
    EXPECT_FALSE(labels.Contains(block_));
    EXPECT_EQ(1u, CountConstructionBodies());
    EXPECT_TRUE(Reference::Create(interaction_, under, nullptr)) << "as a find does";
  }
  EXPECT_FALSE(interaction_->GetBXUtils().EntityIsValid(body));
  EXPECT_TRUE(interaction_->FindAllInReferenceMap(under).empty());
  EXPECT_EQ(0u, CountConstructionBodies());
  EXPECT_FALSE(IsLabelled());
}

TEST_F(BlendOfInteraction, LeavesNoBodyWhenItCannotBeLabelled) {
  TemporaryNotchBlendLabelManager labels(*interaction_);
  std::vector<BlendDataUnit> whole = NotchOnTop(), plain = NotchOnTop();
  whole[0].unders = {{right_}, {top_}};
  EXPECT_FALSE(labels.LabelNotchBlends(whole)) << "nothing is missing";
  plain[0].isNotch = false;
  EXPECT_FALSE(labels.LabelNotchBlends(plain)) << "it has no virtual under";
  std::vector<BlendDataUnit> notch = NotchOnTop();
  const FailingCall failure("KYM_FACE_set_blend", 1, 18512);
  EXPECT_FALSE(labels.LabelNotchBlends(notch));
  EXPECT_EQ(0u, CountConstructionBodies());
}

TEST_F(BlendOfInteraction, TakesTheUnderMadeForIt) {
  std::vector<BlendDataUnit> blends = NotchOnTop();
  KYMEntityTrackInfo tracking;
  EXPECT_FALSE(MatchNotchBlendsToMissingUnders(QOR::kNewestVersion, blends, tracking)) << "none is made yet";
  const KYMBlendStructs structs(blends);
  std::vector<int> made;
  ASSERT_EQ(0, KYMUtils::FaceMakeBlendUnders(QOR::kNewestVersion, structs.GetBlendFaces(), structs.GetRecords(), made,
                                             &tracking.held));
  ASSERT_EQ(1u, made.size());
  const struct {
    const char* what;
    BlendDataUnit::Unders before, after;
  } cases[] = {
      {"a missing one", {{right_}, {0}, {0}}, {{right_}, made, {0}}},
      {"one that the new face covers", {{top_}, {left_, right_}}, {{top_}, made}},
      {"none", {{top_}, {left_}}, {{top_}, {left_}}},
  };
  for (const auto& c : cases) {
    blends[0].unders = c.before;
    EXPECT_EQ(c.before != c.after, MatchNotchBlendsToMissingUnders(QOR::kNewestVersion, blends, tracking)) << c.what;
    EXPECT_EQ(c.after, blends[0].unders) << c.what;
  }
  blends[0].blendFace = top_;
  EXPECT_FALSE(MatchNotchBlendsToMissingUnders(QOR::kNewestVersion, blends, tracking)) << "made for another blend";
}

TEST_F(BlendOfInteraction, KeepsWhatTheUserWantsOfIt) {
  using enum QOR::BlendRadiusChangeBehaviourType;
  BXUtils& kernel = interaction_->GetBXUtils();
  BlendAttributeData data(interaction_, fillet_);
  EXPECT_TRUE(data.SetRadiusChangeBehaviourType(BlendRadiusChangeBehaviourTypeNone)) << "as it is";
  EXPECT_EQ(0, data.GetAttribute());
  EXPECT_TRUE(data.SetRadiusChangeBehaviourType(BlendRadiusChangeBehaviourTypeUnders));
  const BlendAttributeData read(interaction_, fillet_);
  EXPECT_EQ(BlendRadiusChangeBehaviourTypeUnders, read.GetRadiusChangeBehaviourType());
  EXPECT_EQ(1, read.GetVersion());
  EXPECT_TRUE(data.SetRadiusChangeBehaviourType(BlendRadiusChangeBehaviourTypeNone));
  EXPECT_FALSE(kernel.EntityIsValid(read.GetAttribute()));

  BlendAttributeData ofEdge(interaction_, EdgeAt(block_, {50, 0, 0}));
  EXPECT_FALSE(ofEdge.SetRadiusChangeBehaviourType(BlendRadiusChangeBehaviourTypeBlend));
  EXPECT_EQ(BlendRadiusChangeBehaviourTypeNone, ofEdge.GetRadiusChangeBehaviourType());

  ASSERT_TRUE(data.SetRadiusChangeBehaviourType(BlendRadiusChangeBehaviourTypeBlend));
  kernel.AttribSetInts(data.GetAttribute(), 0, {2});
  BlendAttributeData ofLaterVersion(interaction_, fillet_);
  EXPECT_EQ(BlendRadiusChangeBehaviourTypeNone, ofLaterVersion.GetRadiusChangeBehaviourType());
  EXPECT_FALSE(ofLaterVersion.SetRadiusChangeBehaviourType(BlendRadiusChangeBehaviourTypeBlend));
  EXPECT_FALSE(ofLaterVersion.SetRadiusChangeBehaviourType(BlendRadiusChangeBehaviourTypeNone));
  EXPECT_TRUE(kernel.EntityIsValid(ofLaterVersion.GetAttribute()));
}

TEST(LaminarEdgeControlLists, KnowTheFacesThatEdgesFollow) {
  LaminarEdgeControlDataUnit unit;
  unit.entities = {7, 5, 7};
  LaminarEdgeControlDataUnit other = unit;
  other.offset = 1e-15;
  LaminarEdgeControlDataUnitArray list;
  for (const LaminarEdgeControlDataUnit& each : {unit, unit, other}) list.Add(each);
  EXPECT_EQ(2u, list.GetUnits().size());
  EXPECT_EQ((std::vector{0, 0, 1, 1}), list.GetLaminarEdgeControlDataUnitIndexByFace(7));
  EXPECT_TRUE(list.GetLaminarEdgeControlDataUnitIndexByFace(6).empty());
  EXPECT_EQ((std::vector{5, 7}), list.GetAllFacesInLaminarEdgeControls());
}
