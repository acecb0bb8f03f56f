/*
 * Checks chamfer records on a real block: their way through the host's data and back, their text,
 * the blend they make the toolkit cut, the labels they lend to faces, and the merging and ordering
 * of their sides and chains. The fixture builds the block, finds its faces by points on them and
 * hands out records of its one chamfer; a test changes only what it is about. The chain tests need
 * no geometry, since their records bear nothing but an entity number.
 */
#include "features/chamfers/ChamferDataUnit.h"

#include "adaptors/Answers.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/chamfers/ChamferChainArray.h"
#include "features/chamfers/KYMChamferStructs.h"
#include "host/Features.h"
#include "support/Interaction.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;
using Chains = ChamferDataUnit::Chains;

namespace {

// A block with a chamfer of width 5 on the edge of top and right.
class ChamferRecords : public KernelTest {
 protected:
  ChamferDataUnit Chamfer(const std::vector<double>& params = {5, 5}) const {
    ChamferDataUnit chamfer;
    chamfer.chamferEntity = face_;
    chamfer.unders = {{top_}, {right_}};
    chamfer.orientations = {QOR::ChamferOrientationTypeFirst, QOR::ChamferOrientationTypeSecond};
    chamfer.chamferType = QOR::ChamferTypeEdgeOffset;
    chamfer.params = params;
    return chamfer;
  }
  ChamferDataUnit BetweenNothing(const std::vector<double>& params) const {
    ChamferDataUnit chamfer = Chamfer(params);
    chamfer.unders = {{top_}, {}};
    return chamfer;
  }
  static ChamferDataUnit ChamferOf(int entity) {
    ChamferDataUnit chamfer;
    chamfer.chamferEntity = entity;
    return chamfer;
  }
  static Chains ChainsOf(const std::vector<std::vector<int>>& entities) {
    Chains chains;
    for (const std::vector<int>& chain : entities) {
      chains.emplace_back();
      for (const int entity : chain) chains.back().push_back(ChamferOf(entity));
    }
    return chains;
  }

  // The block comes first because members are initialised in the order they are declared, and the
  // faces are looked up on it. In x and z the chamfer runs from (95, 20) to (100, 15), so its
  // middle is at 97.5 and 17.5.
  const int block_ = MakeChamferBlock(5);
  const int top_ = TopFace(block_), right_ = FaceAt(block_, {100, 30, 5}), face_ = FaceAt(block_, {97.5, 30, 17.5});
  const int left_ = FaceAt(block_, {0, 30, 5}), bottom_ = FaceAt(block_, {50, 30, 0});
};

}  // namespace

TEST_F(ChamferRecords, AreWhatTheHostSays) {
  QOR::ChamferData data;
  Chamfer({2, 3}).PopulateChamferData(data);
  EXPECT_EQ(Chamfer({2, 3}), ChamferDataUnit(data));

  BXUtils kernel;
  std::ostringstream name;
  name << "Chamfer E(" << face_ << ")[" << kernel.EntityGetIdentifier(face_) << "]";
  // The text leaves out what is incomplete: a record with an empty side shows its sizes but no
  // unders, one with a single size its unders but no sizes.
  EXPECT_EQ(name.str() + " Params{2.000,3.000}", BetweenNothing({2, 3}).ToString());
  name << " Unders [(" << top_ << ")" << kernel.EntityGetIdentifier(top_) << ", (" << right_ << ")"
       << kernel.EntityGetIdentifier(right_) << "]";
  EXPECT_EQ(name.str(), Chamfer({2}).ToString());
}

TEST_F(ChamferRecords, TellTheToolkitHowToCut) {
  KYMChamferChange cut(Chamfer({4, 8}));
  KYM_FACE_change_blend_o_s options = cut.GetOptions();
  KYM_FACE_change_s change;
  change.token = KYM::Change::Blend;
  change.options = &options;
  EXPECT_EQ(0, KYMUtils::FaceChange(kVersion, {face_}, {0}, {change}, 1e-6, {}, nullptr));
  // The sizes replace the old ones instead of cutting further: the whole block has 100 * 60 * 20 =
  // 120000, and a wedge of 4 * 8 / 2 * 60 = 960 goes off that, which leaves 119040.
  EXPECT_NEAR(120000 - 4 * 8 / 2 * 60, Volume(block_), 1e-6);
}

TEST_F(ChamferRecords, LabelFacesForAWhile) {
  const LiveInteraction interaction(session);
  const auto isLabelled = [](int face) { return KYMUtils::IdentifyChamfers(kVersion, face); };
  ChamferDataUnit chamfer = Chamfer(), partner = Chamfer();
  partner.chamferEntity = left_;
  chamfer.offsetConfiguration = ChamferDataUnit::OffsetConfiguration::Second;
  chamfer.offsetPartner = {partner};

  chamfer.CreateTemporaryChamferLabelData(*interaction);
  QOR::ResultType result = QOR::ResultTypeFailed;
  // The result is read as well as written: a failure handed in keeps the labels from being set.
  chamfer.labelData->SetChamferLabels(result);
  EXPECT_FALSE(isLabelled(face_)) << "something went wrong before";

  // What the face is labelled as already, it stays.
  result = QOR::ResultTypeSuccess;
  KYMChamferStruct label(partner.GetKYMChamferData());
  // Left bears its label before the temporary ones are set, so taking those away again must leave
  // it alone.
  KYMUtils::SetChamfer(kVersion, left_, label.GetRecord());
  TemporaryChamferLabelData labels = *chamfer.labelData;
  labels.SetChamferLabels(result);
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
  ChamferDescription read;
  ASSERT_TRUE(KYMUtils::IdentifyChamfersWithOptions(kVersion, face_, read));
  EXPECT_EQ(Chamfer(), ChamferDataUnit(face_, read));
  labels.UnsetChamferLabels(result);
  EXPECT_FALSE(isLabelled(face_));
  EXPECT_TRUE(isLabelled(left_));

  // A label that cannot be set keeps the one that needs it from being set.
  chamfer.offsetPartner[0].unders = {{left_}, {top_}};
  chamfer.CreateTemporaryChamferLabelData(*interaction);
  chamfer.labelData->SetChamferLabels(result);
  EXPECT_NE(QOR::ResultTypeSuccess, result) << "a face under itself";
  EXPECT_FALSE(isLabelled(face_));
}

TEST_F(ChamferRecords, MergeAlongOneSurface) {
  ChamferDataUnit chamfer = Chamfer({1, 2});
  // The case that merges has to be the last, because it changes the chamfer the others are held
  // against. In it top is the second side, so 5 stands against 1 and 2 against 2: one equal size
  // is enough once the sides are matched.
  const struct {
    const char* what;
    std::vector<double> params;
    ChamferDataUnit::Unders unders;
    bool merges;
  } cases[] = {
      {"other sizes", {3, 4}, {{top_}, {left_}}, false},
      {"one size", {1}, {{top_}, {left_}}, false},
      {"other surfaces", {1, 2}, {{left_}, {bottom_}}, false},
      {"a side without faces", {1, 2}, {{top_}, {}}, false},
      {"named from the other side", {2, 5}, {{left_}, {top_}}, true},
  };
  for (const auto& c : cases) {
    ChamferDataUnit other = Chamfer(c.params);
    other.unders = c.unders;
    EXPECT_EQ(c.merges, chamfer.Merge(other)) << c.what;
  }
  EXPECT_EQ(std::vector{top_}, chamfer.unders[0]);
  // The joined side is sorted by tag.
  EXPECT_EQ((std::vector{std::min(left_, right_), std::max(left_, right_)}), chamfer.unders[1]);
}

TEST_F(ChamferRecords, PutTheirLargestSideFirst) {
  ChamferDataUnit chamfer = Chamfer({1, 2});
  std::map<int, double> areas;
  chamfer.OrderUndersByArea(areas);
  EXPECT_EQ((ChamferDataUnit::Unders{{top_}, {right_}}), chamfer.unders);
  // The map is filled on the way: the chamfer took 5 of the 100 along the top, which leaves 95 x
  // 60.
  EXPECT_NEAR(95 * 60, areas[top_], 1e-6);
  areas[right_] = 1e6;  // it is not measured again
  chamfer.OrderUndersByArea(areas);
  EXPECT_EQ((ChamferDataUnit::Unders{{right_}, {top_}}), chamfer.unders);
  EXPECT_EQ((std::vector<double>{2, 1}), chamfer.params) << "sizes go along";

  const int along = EdgeAt(block_, {50, 0, 0}), across = EdgeAt(block_, {0, 30, 0});
  chamfer.unders = {{across}, {along}};
  chamfer.OrderEdgeUnders();
  EXPECT_EQ((ChamferDataUnit::Unders{{along}, {across}}), chamfer.unders);
}

TEST_F(ChamferRecords, StandInChains) {
  const auto merge = [](const std::vector<std::vector<int>>& a, const std::vector<std::vector<int>>& b) {
    return ChamferDataUnit::MergeChamferChainArrays(ChainsOf(a), ChainsOf(b));
  };
  // What a chain has besides the shared chamfer goes in right behind that one, in its own order: 3
  // and 4 come after 2. A chain that shares nothing, such as {6} below, is added at the end.
  EXPECT_EQ(ChainsOf({{1, 2, 3, 4}}), merge({{1, 2}}, {{3, 2, 4}}));
  EXPECT_EQ(ChainsOf({{1, 4, 2, 5}, {3}, {6}}), merge({{1, 2}, {3}}, {{1, 4}, {6}, {2, 5}}));
  EXPECT_EQ(ChainsOf({{1}}), merge({}, {{1}}));

  Chains chains = ChainsOf({{1, 2}, {3}});
  // Taking out its only member takes the chain away too.
  EXPECT_TRUE(ChamferDataUnit::RemoveChamferFromWithinChainArray(3, chains));
  EXPECT_FALSE(ChamferDataUnit::RemoveChamferFromWithinChainArray(3, chains));
  EXPECT_EQ(ChainsOf({{1, 2}}), chains);

  ChamferChainArray array;
  EXPECT_EQ(-1, array.AddChain({}));
  EXPECT_EQ(2, array.AddChain(ChainsOf({{1, 2, 3}})[0]));
  // 4 is new and goes to index 3, but 2 stands at index 1 already, and that is what comes back.
  EXPECT_EQ(1, array.AddChain(ChainsOf({{4, 2}})[0])) << "where the last one stands";
  EXPECT_EQ(ChainsOf({{1}, {2}, {3}, {4}}), array.GetAllChamferData());
  array.Clear();
  EXPECT_FALSE(array.ContainsChamferEntity(1));
}
