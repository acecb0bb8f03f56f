/*
 * Checks how features are made, asked, edited and deleted through KYMUtils, first on one block and
 * then as one rigid feature that spans two. Faces are found by the middle of their side, so the
 * tests can name them by side and block. The spanning feature is kept as siblings, one or more on
 * each body, which answer as one. parameters_ knows the bodies and remembers the siblings it has
 * found, so tests renew it with Anew() around edits to have the model read again.
 */
#include <algorithm>

#include "adaptors/Answers.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;

// Features on one body, and a rigid one that spans several.

class FeaturesOnBlocks : public KernelTest {
 protected:
  FeaturesOnBlocks() {
    AttributeDefinition description;
    FeatureProperties::InitialiseAttDefDescription(description);
    KYMUtils::CreateAttDef(kVersion, description, attdef_);
  }
  void TearDown() override {
    QOR::StaticData::Reset();
    KernelTest::TearDown();
  }

  enum Side { Top, Bottom, Left, Right, Front, Back };
  // The middles of the sides of a block of 100 by 60 by 20, in the order of Side, which must not
  // change without them. The same points fit both blocks; the body's tag decides which one gives
  // the face.
  KernelTag Face(Side side, int block = 0) const {
    constexpr Vec3 middles[] = {{50, 30, 20}, {50, 30, 0}, {0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}};
    return FaceAt(blocks_[block].tag(), middles[side]);
  }
  // A feature of one body. Its faces get the labels 1, 2, ...
  KernelTag MakeFeature(int type, const KernelTags& faces, const KernelTags& unders = {}, int identifier = 5,
                        bool staysVariational = false) {
    // The canonical counts equal the number of faces given, which makes the feature complete and
    // pristine from the start. Labels of faces and of unders each count from 1. The tag that comes
    // back is 0 if nothing was made.
    FeatureDefinition definition{.topols = faces,
                                 .canonicalTopols = static_cast<int>(faces.size()),
                                 .unders = unders,
                                 .canonicalUnders = static_cast<int>(unders.size()),
                                 .type = type,
                                 .identifier = identifier};
    for (std::size_t i = 0; i < faces.size(); ++i) definition.labels.push_back(static_cast<int>(i) + 1);
    for (std::size_t i = 0; i < unders.size(); ++i) definition.underLabels.push_back(static_cast<int>(i) + 1);
    if (staysVariational) {
      definition.variationalLabels = definition.labels;
      definition.variationalRoles.assign(faces.size(), KYM::Role::RemainsVariational);
    }
    return KYMUtils::MakeFeature(parameters_, definition);
  }

  const std::vector<QORBody> blocks_ = {QORBody::FromTag(MakeBlock()), QORBody::FromTag(MakeBlock())};
  KernelTag attdef_ = 0;
  // Knows one block and no attribute definition, which is enough for features of one body. Tests
  // that span blocks assign parameters with both blocks and attdef_. It has to be declared after
  // blocks_, which its initialiser reads.
  FeatureMultipleBodyParameters parameters_{{blocks_[0]}, kVersion, 0, false, true};
  QOR::ResultType result_ = QOR::ResultTypeSuccess;
};

TEST_F(FeaturesOnBlocks, KnowTheirFacesAndUnders) {
  const KernelTag feature = MakeFeature(KYM::FeatureType::Complex, {Face(Top), Face(Left)}, {Face(Front)});
  ASSERT_NE(0, feature);
  EXPECT_TRUE(KYMUtils::IsFeature(kVersion, feature));
  EXPECT_TRUE(KYMUtils::IsFeatureOfType(kVersion, feature, KYM::FeatureType::Complex));
  EXPECT_EQ(5, KYMUtils::AskFeatureIdentifier(feature));
  EXPECT_TRUE(KYMUtils::IsFeatureComplete(feature, parameters_));
  EXPECT_TRUE(KYMUtils::IsFeaturePristine(feature, parameters_));
  EXPECT_TRUE(KYMUtils::FeatureTopolsAreAllFaces(feature, parameters_));

  KernelTags topols;
  std::vector<int> labels;
  std::vector<int> roles;
  EXPECT_EQ(2, KYMUtils::AskFeatureTopolsWithRoles(kVersion, feature, parameters_, &topols, &labels, &roles));
  EXPECT_EQ((KernelTags{Face(Top), Face(Left)}), topols);
  EXPECT_EQ((std::vector<int>{1, 2}), labels);
  EXPECT_EQ((std::vector<int>{KYM::Role::NotVariational, KYM::Role::NotVariational}), roles);
  EXPECT_TRUE(KYMUtils::AskFeatureUnders(feature, parameters_, topols, &labels));
  EXPECT_EQ(KernelTags{Face(Front)}, topols);
  // Nothing stays variational, yet the call succeeds and empties the list, which still held the
  // front face.
  EXPECT_TRUE(KYMUtils::CollectRemainVariationalTopols(kVersion, feature, parameters_, topols));
  EXPECT_TRUE(topols.empty());

  EXPECT_TRUE(KYMUtils::TopolHasNonVariationalComplexFeature(kVersion, Face(Top)));
  EXPECT_FALSE(KYMUtils::TopolHasNonVariationalComplexFeature(kVersion, Face(Right)));
  // The edge was not put into a feature itself; it counts because the top, one of its two faces,
  // is in one.
  const KernelTag edge = EdgeAt(blocks_[0].tag(), {50, 60, 20});  // of the top
  EXPECT_TRUE(KYMUtils::EntityHasNonVariationalComplexFeature(kVersion, edge));
  EXPECT_FALSE(KYMUtils::AskTopolFeatures(kVersion, 0, parameters_, topols));
  EXPECT_TRUE(KYMUtils::DeleteFeature(feature, parameters_));
  EXPECT_FALSE(KYMUtils::IsItem(kVersion, feature));
  EXPECT_FALSE(KYMUtils::DeleteFeature(feature, parameters_));
}

TEST_F(FeaturesOnBlocks, HoldFacesTogetherWhenTheyAreRigid) {
  // The left face is in both features, so sharing a feature is not enough: it has to be a rigid
  // one that holds all the faces given. An empty list does not count as rigid.
  MakeFeature(KYM::FeatureType::Rigid, {Face(Top), Face(Left)});
  MakeFeature(KYM::FeatureType::Complex, {Face(Left), Face(Front)});
  const struct {
    const char* what;
    KernelTags faces;
    bool areRigid;
  } cases[] = {
      {"both in the rigid one", {Face(Top), Face(Left)}, true},
      {"both in the complex one", {Face(Left), Face(Front)}, false},
      {"one in none", {Face(Top), Face(Right)}, false},
      {"no face", {}, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.areRigid, KYMUtils::TopolsShareRigidFeature(kVersion, c.faces, parameters_)) << c.what;
  }
}

// The host marks complex features of its corners, and does not want to see them.
TEST_F(FeaturesOnBlocks, AreLeftOutWhenTheyBelongToCorners) {
  const KernelTag complex = MakeFeature(KYM::FeatureType::Complex, {Face(Top)});
  const KernelTag rigid = MakeFeature(KYM::FeatureType::Rigid, {Face(Top)});
  for (const KernelTag feature : {complex, rigid}) FeatureProperties(attdef_, kVersion, feature).SetFlag(true);
  QOR::StaticData::SetCornerCPFAttDefForFiltering(attdef_);
  KernelTags features;
  // Both features are marked. Asked without a type, the top gives neither of them; asked by type,
  // the rigid one comes back and the complex one stays hidden.
  EXPECT_TRUE(KYMUtils::AskTopolFeatures(kVersion, Face(Top), parameters_, features));
  EXPECT_TRUE(features.empty());
  KYMUtils::AskTopolFeaturesOfType(kVersion, Face(Top), KYM::FeatureType::Complex, parameters_, features);
  EXPECT_TRUE(features.empty());
  KYMUtils::AskTopolFeaturesOfType(kVersion, Face(Top), KYM::FeatureType::Rigid, parameters_, features);
  EXPECT_EQ(KernelTags{rigid}, features);
  EXPECT_TRUE(KYMUtils::FindPartFeatures(blocks_[0].tag(), 0, features));
  EXPECT_TRUE(features.empty());
}

// rigid (top) <- complex (right, on top) <- complex (back, on right); another one rests on what stays variational.
TEST_F(FeaturesOnBlocks, DependOnEachOtherThroughTheirUnders) {
  const KernelTag rigid = MakeFeature(KYM::FeatureType::Rigid, {Face(Top)}, {Face(Bottom)});
  const KernelTag onTop = MakeFeature(KYM::FeatureType::Complex, {Face(Right)}, {Face(Top)});
  const KernelTag onRight = MakeFeature(KYM::FeatureType::Complex, {Face(Back)}, {Face(Right)}, 5, true);
  const KernelTag onBack = MakeFeature(KYM::FeatureType::Complex, {Face(Left)}, {Face(Back)});
  KernelTags features;
  // The walk goes from the faces of a feature to those that have them as unders. It does not go on
  // from onRight, whose back face stays variational, and so misses onBack. The walk over
  // topologies below follows such faces too and finds it.
  EXPECT_TRUE(KYMUtils::FindDependentFeatures(kVersion, rigid, parameters_, features));
  EXPECT_EQ(Sorted({onTop, onRight}), features);
  EXPECT_TRUE(KYMUtils::FindDependentFeaturesOfTopols(kVersion, rigid, parameters_, features));
  EXPECT_EQ(Sorted({onTop, onRight, onBack}), features);
  // The other way, from unders to the features that own them: the right face leads to onTop, whose
  // under, the top, leads to rigid.
  EXPECT_TRUE(KYMUtils::FindDependentFeaturesOfUnders(kVersion, onRight, parameters_, features));
  EXPECT_EQ(Sorted({rigid, onTop}), features);
  EXPECT_TRUE(KYMUtils::EntityHasDependentFeatures(Face(Top), parameters_));
  EXPECT_FALSE(KYMUtils::EntityHasDependentFeatures(Face(Left), parameters_));

  // A refused call must leave the list as it was, so its last content is kept for comparison.
  const KernelTags before = features;
  EXPECT_FALSE(KYMUtils::AskDependentFeatures(kVersion, blocks_[0].tag(), parameters_, features)) << "no topology";
  EXPECT_EQ(before, features);

  // Around the rigid one: each after what depends on it.
  EXPECT_EQ((KernelTags{onBack, onRight, onTop}),
            KYMUtils::RemoveComplexProceduralFeatures(kVersion, {rigid}, parameters_));

  KernelTag face = 0;
  EXPECT_TRUE(KYMUtils::GetRigidFeaturePlanarUnder(kVersion, rigid, parameters_, face));
  EXPECT_EQ(Face(Bottom), face);
  EXPECT_FALSE(KYMUtils::GetRigidFeaturePlanarUnder(kVersion, onTop, parameters_, face));
}

TEST_F(FeaturesOnBlocks, EndWalksOverACycle) {
  // Each rests on the face of the other, so the walk comes back to where it began. It must not go
  // round again, and the start is part of the answer, once.
  const KernelTag first = MakeFeature(KYM::FeatureType::Complex, {Face(Top)}, {Face(Right)});
  const KernelTag second = MakeFeature(KYM::FeatureType::Complex, {Face(Right)}, {Face(Top)});
  KernelTags features;
  EXPECT_TRUE(KYMUtils::FindDependentFeatures(kVersion, first, parameters_, features));
  EXPECT_EQ(Sorted({first, second}), features);
}

TEST_F(FeaturesOnBlocks, AreTwoOnOneBodyThoughTheyShareAnIdentifier) {
  parameters_ = {blocks_, kVersion, attdef_, true, true};
  // An equal identifier on the same body does not make two features siblings, whether it is 9 or
  // 0. The second feature outlives its round, so in the next one the left face is in two rigid
  // features.
  for (const int identifier : {9, 0}) {
    const KernelTag first = MakeFeature(KYM::FeatureType::Rigid, {Face(Top)}, {}, identifier);
    const KernelTag second = MakeFeature(KYM::FeatureType::Rigid, {Face(Left)}, {}, identifier);
    // Drops what parameters_ may remember from making the two, so that the questions below are
    // answered from the model.
    parameters_ = parameters_.Anew();
    KernelTags topols;
    EXPECT_TRUE(KYMUtils::AskFeatureTopolList(first, parameters_, topols));
    EXPECT_EQ(KernelTags{Face(Top)}, topols) << identifier;
    EXPECT_TRUE(KYMUtils::DeleteFeature(first, parameters_));
    EXPECT_FALSE(KYMUtils::IsItem(kVersion, first)) << identifier;
    EXPECT_TRUE(KYMUtils::IsItem(kVersion, second)) << identifier;
  }
}

class RigidFeatureOnTwoBlocks : public FeaturesOnBlocks {
 protected:
  RigidFeatureOnTwoBlocks() {
    // Needs attdef_, which the base constructor has made by now. With both blocks known, the
    // definition below is split into one feature for each body.
    parameters_ = {blocks_, kVersion, attdef_, true, true};
    feature_ = KYMUtils::MakeFeature(parameters_, {.topols = {Face(Top, 0), Face(Top, 1)},
                                                   .labels = {1, 2},
                                                   .canonicalTopols = 2,
                                                   .type = KYM::FeatureType::Rigid,
                                                   .identifier = 7});
    parameters_ = parameters_.Anew();
    parameters_.FindRPFSiblingFeatures(feature_, siblings_);
  }

  KernelTag feature_ = 0;
  KernelTags siblings_;
};

TEST_F(RigidFeatureOnTwoBlocks, IsOneFeatureToEveryQuestion) {
  ASSERT_EQ(2u, siblings_.size());
  EXPECT_EQ(blocks_[0], QORBody::QORBodyOfEntity(siblings_[0]));
  EXPECT_EQ(blocks_[1], QORBody::QORBodyOfEntity(siblings_[1]));
  // Either sibling answers for the whole: asked alone, it gives the faces of both blocks, in the
  // order of the blocks. The lowest tag stands for the group.
  for (const KernelTag sibling : siblings_) {
    KernelTags topols;
    EXPECT_TRUE(KYMUtils::AskFeatureTopolList(sibling, parameters_, topols));
    EXPECT_EQ((KernelTags{Face(Top, 0), Face(Top, 1)}), topols);
    EXPECT_TRUE(KYMUtils::IsFeatureComplete(sibling, parameters_));
    EXPECT_TRUE(FeatureProperties(attdef_, kVersion, sibling).IsMultiBody());
    EXPECT_EQ(std::ranges::min(siblings_), parameters_.GetMasterFeature(sibling));
  }
  KernelTags features = siblings_;
  EXPECT_TRUE(parameters_.ReduceToMasterFeatures(features));
  EXPECT_EQ(KernelTags{std::ranges::min(siblings_)}, features);
  EXPECT_TRUE(KYMUtils::TopolsShareRigidFeature(kVersion, {Face(Top, 0), Face(Top, 1)}, parameters_));

  // Each is alone while nobody looks for siblings.
  parameters_.SetMode(false);
  EXPECT_TRUE(parameters_.FindRPFSiblingFeatures(siblings_[1], features));
  EXPECT_EQ(KernelTags{siblings_[1]}, features);
}

TEST_F(RigidFeatureOnTwoBlocks, AsksTheToolkitOnceForItsSiblings) {
  // Counts the toolkit calls of one lookup. The constructor has asked parameters_ for the same
  // siblings already, so they should come from memory here.
  const auto countCalls = [&](KernelTag feature) {
    KernelTags found;
    const int before = CallsSoFar();
    parameters_.FindRPFSiblingFeatures(feature, found);
    return CallsSoFar() - before;
  };
  EXPECT_LE(countCalls(siblings_[0]), 1) << "only whether it is a hole";
}

TEST_F(RigidFeatureOnTwoBlocks, LosesASiblingWithItsTopologies) {
  // Takes the only face of the sibling on the second block, which goes with it. The one that is
  // left loses its mark of being on several bodies.
  EXPECT_TRUE(KYMUtils::FeatureRemoveTopols(kVersion, feature_, {Face(Top, 1)}, {}, parameters_, &result_));
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  EXPECT_TRUE(KYMUtils::IsFeature(kVersion, siblings_[0]));
  EXPECT_FALSE(KYMUtils::IsFeature(kVersion, siblings_[1]));
  EXPECT_FALSE(FeatureProperties(attdef_, kVersion, siblings_[0]).IsMultiBody());

  // And gets it back, made anew.
  parameters_ = parameters_.Anew();
  // siblings_[1] is dead from the removal on, so the result is read through siblings_[0], which
  // has to find the new sibling.
  KYMUtils::FeatureRestoreTopols(kVersion, feature_, {Face(Top, 1)}, {2}, {}, parameters_, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  parameters_ = parameters_.Anew();
  KernelTags topols;
  KYMUtils::AskFeatureTopolList(siblings_[0], parameters_, topols);
  EXPECT_EQ((KernelTags{Face(Top, 0), Face(Top, 1)}), topols);
  // The feature was made for two canonical topologies, which have the labels 1 and 2 again, so a
  // third one is refused.
  KYMUtils::FeatureRestoreTopols(kVersion, feature_, {Face(Left, 1)}, {3}, {}, parameters_, &result_);
  EXPECT_EQ(QOR::ResultTypeTooManyLabels, result_);
}

// Without labels too.
TEST_F(RigidFeatureOnTwoBlocks, StaysOnTheOtherBodyWhenOneLosesItsFaces) {
  const KernelTag feature = KYMUtils::MakeFeature(
      parameters_,
      {.topols = {Face(Left), Face(Left, 1)}, .labels = {0, 0}, .type = KYM::FeatureType::Rigid, .identifier = 8});
  // Runs one edit with renewed parameters and reads the faces back with renewed ones, so neither
  // step relies on siblings remembered from before. The tag in feature has to stay valid through
  // both edits.
  const auto edit = [&](const auto& change) {
    parameters_ = parameters_.Anew();
    change();
    EXPECT_EQ(QOR::ResultTypeSuccess, result_);
    parameters_ = parameters_.Anew();
    KernelTags topols;
    KYMUtils::AskFeatureTopolList(feature, parameters_, topols);
    return topols;
  };
  EXPECT_EQ(KernelTags{Face(Left)}, edit([&] {
              KYMUtils::FeatureRemoveTopols(kVersion, feature, {Face(Left, 1)}, {}, parameters_, &result_);
            }));
  EXPECT_EQ((KernelTags{Face(Left), Face(Left, 1)}), edit([&] {
              KYMUtils::FeatureRestoreTopols(kVersion, feature, {Face(Left, 1)}, {0}, {}, parameters_, &result_);
            }));
}

TEST_F(RigidFeatureOnTwoBlocks, IsMadeOnBothOrNotAtAll) {
  // The first block's single face would fit the canonical count of 1, but the second block's two
  // do not. Nothing may then remain on the first block either, which the search for identifier 8
  // shows.
  EXPECT_EQ(0, KYMUtils::MakeFeature(parameters_, {.topols = {Face(Left), Face(Left, 1), Face(Front, 1)},
                                                   .labels = {1, 2, 3},
                                                   .canonicalTopols = 1,
                                                   .type = KYM::FeatureType::Rigid,
                                                   .identifier = 8}));
  KernelTags features;
  KYMUtils::FindPartFeatures(blocks_[0].tag(), 8, features);
  EXPECT_TRUE(features.empty());
}

TEST_F(RigidFeatureOnTwoBlocks, KeepsUndersInFeaturesOfTheirOwn) {
  // The number passed is the count of unders the feature has after the change: 1 here, 2 when
  // another is added, and back down to 0.
  KYMUtils::FeatureSetUnders(kVersion, feature_, 1, parameters_, {.newUnders = {Face(Bottom, 1)}, .newLabels = {1}},
                             &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  parameters_ = parameters_.Anew();
  KernelTags unders;
  EXPECT_TRUE(KYMUtils::AskFeatureUnders(feature_, parameters_, unders));
  EXPECT_EQ(KernelTags{Face(Bottom, 1)}, unders);
  KernelTag holder = 0;
  // The second block now has two features of the group, the sibling with the top and this holder
  // of the under. The holder becomes the master, a place that went to the lowest tag while there
  // were no unders.
  ASSERT_TRUE(parameters_.FindSiblingFeatureOnBody(blocks_[1].tag(), feature_, holder, false));
  EXPECT_EQ(holder, parameters_.GetMasterFeature(feature_)) << "it stands for the others";

  // It goes with its last under.
  KYMUtils::FeatureSetUnders(kVersion, feature_, 2, parameters_, {.newUnders = {Face(Left, 1)}, .newLabels = {2}});
  KYMUtils::FeatureSetUnders(kVersion, feature_, 1, parameters_, {.deletedUnders = unders}, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  EXPECT_TRUE(KYMUtils::AskFeatureUnders(holder, parameters_, unders));
  EXPECT_EQ(KernelTags{Face(Left, 1)}, unders);
  KYMUtils::FeatureSetUnders(kVersion, feature_, 0, parameters_, {.deletedLabels = {2}}, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  EXPECT_FALSE(KYMUtils::IsItem(kVersion, holder));
  KYMUtils::FeatureSetUnders(kVersion, feature_, 0, parameters_, {.deletedLabels = {9}}, &result_);
  EXPECT_EQ(QOR::ResultTypeLabelUnknown, result_);
}

// Unders from the time when it was on one body lie with its topologies, which stay when these unders go.
TEST_F(RigidFeatureOnTwoBlocks, StaysWhenTheOnlyUnderNextToItsTopologiesGoes) {
  // Face and under lie in one feature on the first block. Two more unders make three. Removing the
  // bottom then takes the last under from that feature, but it still owns the left face and must
  // stay.
  const KernelTag feature = MakeFeature(KYM::FeatureType::Rigid, {Face(Left)}, {Face(Bottom)}, 8);
  KYMUtils::FeatureSetUnders(kVersion, feature, 3, parameters_,
                             {.newUnders = {Face(Top), Face(Bottom, 1)}, .newLabels = {2, 3}});
  parameters_ = parameters_.Anew();
  KYMUtils::FeatureSetUnders(kVersion, feature, 2, parameters_, {.deletedUnders = {Face(Bottom)}}, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  parameters_ = parameters_.Anew();
  KernelTags topols;
  KernelTags unders;
  EXPECT_TRUE(KYMUtils::AskFeatureTopolList(feature, parameters_, topols));
  EXPECT_TRUE(KYMUtils::AskFeatureUnders(feature, parameters_, unders));
  EXPECT_EQ(KernelTags{Face(Left)}, topols);
  EXPECT_EQ((KernelTags{Face(Top), Face(Bottom, 1)}), unders);
}

// Also next to another feature that has its identifier.
TEST_F(RigidFeatureOnTwoBlocks, StaysOneWhereItIsMarkedAsSuch) {
  // Three features share the identifier 7. This one is on a single block and must not take in the
  // tops of feature_, which spans both.
  const KernelTag other = MakeFeature(KYM::FeatureType::Rigid, {Face(Left)}, {}, 7);
  const KernelTag further = KYMUtils::MakeFeature(
      parameters_,
      {.topols = {Face(Front), Face(Front, 1)}, .labels = {0, 0}, .type = KYM::FeatureType::Rigid, .identifier = 7});
  parameters_ = parameters_.Anew();
  KernelTags topols;
  EXPECT_TRUE(KYMUtils::AskFeatureTopolList(other, parameters_, topols));
  EXPECT_EQ(KernelTags{Face(Left)}, topols);
  EXPECT_TRUE(KYMUtils::AskFeatureTopolList(further, parameters_, topols));
  EXPECT_TRUE(std::ranges::count(topols, Face(Front, 1))) << "both parts of it";
}

TEST_F(RigidFeatureOnTwoBlocks, IsRestoredWhereItCanBe) {
  ASSERT_TRUE(KYMUtils::FeatureRemoveTopols(kVersion, feature_, {Face(Top, 1)}, {}, parameters_));
  parameters_ = parameters_.Anew();
  // One face is refused and the other restored: the result reports the repeated top of the first
  // block, yet the second block gets its top back. An error here does not mean that nothing has
  // changed.
  KYMUtils::FeatureRestoreTopols(kVersion, feature_, {Face(Top), Face(Top, 1)}, {1, 2}, {}, parameters_, &result_);
  EXPECT_EQ(QOR::ResultTypeRepeated, result_) << "the first body has its face";
  parameters_ = parameters_.Anew();
  KernelTags topols;
  KYMUtils::AskFeatureTopolList(feature_, parameters_, topols);
  EXPECT_EQ((KernelTags{Face(Top), Face(Top, 1)}), topols);
}

TEST_F(RigidFeatureOnTwoBlocks, GoesWithItsLastFaceWhateverItRestsOn) {
  KYMUtils::FeatureSetUnders(kVersion, feature_, 2, parameters_,
                             {.newUnders = {Face(Bottom), Face(Bottom, 1)}, .newLabels = {1, 2}});
  parameters_ = parameters_.Anew();
  // Both faces go in one call. The unders do not keep the feature alive, so neither block is left
  // with anything of identifier 7.
  KYMUtils::FeatureRemoveTopols(kVersion, feature_, {Face(Top), Face(Top, 1)}, {}, parameters_, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  for (const QORBody& block : blocks_) {
    KernelTags features;
    KYMUtils::FindPartFeatures(block.tag(), 7, features);
    EXPECT_TRUE(features.empty());
  }
}

TEST_F(RigidFeatureOnTwoBlocks, LeavesNothingBehindThatOnlyHoldsUnders) {
  KYMUtils::FeatureSetUnders(kVersion, feature_, 2, parameters_,
                             {.newUnders = {Face(Bottom), Face(Bottom, 1)}, .newLabels = {1, 2}});
  parameters_ = parameters_.Anew();
  // Answers true though nothing is orphaned: the second block keeps both its sibling with the top
  // and its holder of the bottom.
  EXPECT_TRUE(KYMUtils::DeleteOrphanUnderOnlyFeatures(parameters_));
  KernelTags features;
  KYMUtils::FindPartFeatures(blocks_[1].tag(), 7, features);
  EXPECT_EQ(2u, features.size()) << "the unders are still wanted";
  // Deletes the siblings by themselves and leaves the holders, which makes them orphans.
  // parameters_ is renewed afterwards, so that it does not count on siblings that are gone.
  for (const KernelTag sibling : siblings_) KYMUtils::DeleteFeatureOnly(sibling);
  parameters_ = parameters_.Anew();
  EXPECT_TRUE(KYMUtils::DeleteOrphanUnderOnlyFeatures(parameters_));
  for (const QORBody& block : blocks_) {
    KYMUtils::FindPartFeatures(block.tag(), 7, features);
    EXPECT_TRUE(features.empty());
  }
}

TEST_F(FeaturesOnBlocks, IncludeHoles) {
  PlateShape shape;
  shape.holes = {{50, 30, 5}};
  const KernelTag plate = MakePlate(shape);
  const KernelTag wall = FaceAt(plate, {55, 30, 10});
  // The hole starts on the top and runs down. Between its two open ends is one straight part, 20
  // long like the plate is thick, with the radius 5 of the wall.
  const KYMHoleRecord record{.origin = {50, 30, 20},
                             .axis = Dir(0, 0, -1),
                             .under = TopFace(plate),
                             .segments = {{KYM::HoleSegment::OpenEnd, 0, 0},
                                          {KYM::HoleSegment::Straight, 20, 5},
                                          {KYM::HoleSegment::OpenEnd, 0, 0}},
                             .identifier = 11};
  KernelTags created;
  const KernelTag hole = KYMUtils::FaceMakeHole({wall}, {1}, record, created);
  ASSERT_TRUE(KYMUtils::IsHole(kVersion, hole));
  KYMHoleRecord read;
  KYMUtils::AskHole(hole, read);
  EXPECT_EQ(11, read.identifier);
  EXPECT_FALSE(read.isOnSeveralBodies);
  ASSERT_EQ(3u, read.segments.size());
  EXPECT_EQ(5, read.segments[1].value);

  const KernelTag plain = MakeFeature(KYM::FeatureType::Rigid, {Face(Top)});
  KernelTags holes;
  // The answer keeps a place for each feature asked, with 0 for one that is no hole, so its
  // positions match those of the question. Such a feature is not an error.
  EXPECT_EQ(0, KYMUtils::AskHoles(kVersion, {plain, hole}, holes));
  EXPECT_EQ((KernelTags{0, hole}), holes);
}
