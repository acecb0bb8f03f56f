// What a configure keeps of its connections. Tags of faces are only numbers here.

#include <gtest/gtest.h>

#include <memory>

#include "configure/ConfigureConnectionArray.h"
#include "configure/DependentChamferConnection.h"
#include "configure/SheetMetalConnections.h"
#include "toolkit/kym_tokens.h"

using namespace VOVERAD019;

namespace {

using Tags = std::vector<int>;

OffsetData Offset(const Tags& side1, const Tags& side2, QOR::AlignmentType alignment = QOR::AlignmentTypeOpposed) {
  QOROffsetData relation;
  relation.side1Faces = side1;
  relation.side2Faces = side2;
  relation.alignmentType = alignment;
  return OffsetData(relation);
}

// One flag for each blend, all of them false.
ReblendChain Chain(const Tags& blends) { return ReblendChain(blends, std::vector<bool>(blends.size()), 5); }

ChamferDataUnit Chamfer(int face, const Tags& unders) {
  ChamferDataUnit chamfer;
  chamfer.chamferEntity = face;
  chamfer.SetSingleEntityUnders(unders);
  return chamfer;
}

}  // namespace

TEST(ConfigureConnectionArray, JoinsChainsThatShareABlend) {
  ConfigureConnectionArray connections;
  EXPECT_EQ((Tags{1, 2}), connections.AddReblendChain(Chain({1, 2})));
  // Blend 2 is known already, so only 3 is reported as new, and the two chains become one.
  EXPECT_EQ((Tags{3}), connections.AddReblendChain(Chain({2, 3})));
  const ReblendChain* const chain = connections.ContainsTagAsBlend(3);
  ASSERT_TRUE(chain);
  EXPECT_EQ((Tags{1, 2, 3}), chain->GetBlendFaces());
  // One each, also for 2, which was in both chains: no second connection is left over from the
  // join.
  for (const int face : {1, 2, 3}) EXPECT_EQ(1u, connections.GetDependentObjects(face).size()) << face;
  EXPECT_FALSE(connections.ContainsTagAsBlend(4));
}

TEST(ConfigureConnectionArray, SharesDependentBlendsAmongFacesThatActAsOne) {
  ConfigureConnectionArray connections;
  connections.AddReblendDependentChain(10, Chain({1}));
  connections.AddReblendDependentChain(20, Chain({2, 3}));
  connections.AddReblendDependentChain(10, Chain({4}));
  // False means that nothing was shared: a single face has no partner, and 30 and 40 have no
  // blends between them.
  EXPECT_FALSE(connections.MergeDependentChains({10}));
  EXPECT_FALSE(connections.MergeDependentChains({30, 40}));
  EXPECT_TRUE(connections.MergeDependentChains({10, 20}));
  for (const int face : {10, 20}) {
    // Both faces now have the chains {1}, {4} and {2, 3}. The next count is four because it goes
    // by blends: 1 + 1 + 2.
    EXPECT_EQ(3u, connections.ContainsTagAsBlendUnder(face).size());
    EXPECT_EQ(4u, connections.GetDependentObjects(face).size());
  }
  // The chain of 3 came from face 20, which stays in front. Face 10 was added by the merge.
  EXPECT_EQ((Tags{20, 10}), connections.GetReblendChainArray().ContainsTagAsDependentBlend(3).masterFaces);
}

TEST(ConfigureConnectionArray, KnowsOneOffsetOfAFaceForEachAlignment) {
  ConfigureConnectionArray connections;
  connections.AddOffsetData(Offset({1}, {2}, QOR::AlignmentTypeAligned));
  connections.AddOffsetData(Offset({1}, {3}));
  // Opposed like the one before, so it takes the place of {3} for face 1. The aligned one stays
  // beside it.
  connections.AddOffsetData(Offset({1}, {4, 5}));
  const std::vector<const OffsetData*> offsets = connections.GetOffsetData(1);
  ASSERT_EQ(2u, offsets.size());
  // The opposed offset comes first although the aligned one was added before it.
  EXPECT_EQ((Tags{4, 5}), offsets[0]->GetSide2Faces());
  EXPECT_EQ((Tags{2}), offsets[1]->GetSide2Faces());
  // The face itself is among the answer when it has offsets. A face without them, such as 9, gets
  // nothing, not even itself.
  EXPECT_EQ((Tags{1, 2, 4, 5}), connections.GetOffsetsFaces(1));
  EXPECT_EQ(Tags{}, connections.GetOffsetsFaces(9));
  EXPECT_EQ((Tags{2}), connections.GetOffsetConnectionOfFace(1, KYM::Alignment::Aligned)->GetSide2Faces());

  // What any impure tie holds is not pure; what is not decided yet is.
  connections.GetOffsetDataArray().GetOffsetDataPointers(2).front()->SetPurity(false);
  EXPECT_EQ((std::set<int>{3, 4, 5}), connections.GetAllPureEntities());
}

// A copy answers as the original does, with connections of its own, whatever becomes of the original.
TEST(ConfigureConnectionArray, IsCopiedWithItsConnections) {
  // Serves only as half of a label, so it needs no real corner.
  Corner* const corner = nullptr;
  auto original = std::make_unique<ConfigureConnectionArray>();
  original->AddReblendChain(Chain({1, 2}));
  original->AddReblendDependentChain(10, Chain({3, 4}));
  original->AddReblendDependentChain(20, Chain({3}));
  original->AddOffsetData(Offset({10}, {20}));
  original->AddCoincidentControlData(CoincidentControlData({10, 30}));
  original->AddDependentChamferConnection(std::make_unique<DependentChamferConnection>(Chamfer(5, {10, 30})));
  original->AddCornerThicknessFaceConnection(
      std::make_unique<CornerThicknessFaceConnection>(std::pair(corner, 1), Tags{40}, Tags{41}, Tags{42}));
  ConfigureConnectionArray copy = *original;
  // All that is compared later is read now, while the original exists. It is destroyed before the
  // copy is asked, so that a copy which still leaned on it would show.
  const std::set<int> faces = original->GetAllFaces();
  std::map<int, std::size_t> counts;
  for (const int face : original->GetAllMasterFaces()) counts[face] = original->GetDependentObjects(face).size();
  original.reset();

  EXPECT_EQ(faces, copy.GetAllFaces());
  for (const auto& [face, count] : counts) EXPECT_EQ(count, copy.GetDependentObjects(face).size()) << face;
  EXPECT_EQ((Tags{10, 30}), copy.ContainsCoincidentControlFace(30)->GetCoincidentFaces());
  EXPECT_TRUE(copy.GetDependentChamferConnectionOfChamferEntity(5));
  // Stored under 1, yet found under either sign of the label.
  for (const int label : {1, -1}) EXPECT_EQ(1u, copy.GetCornerThicknessFaceConnectionsForLabel({corner, label}).size());

  // Other stores take the place of those that it has. What it owns itself stays.
  copy.CopyFrom({}, {}, {}, {});
  // Left are the chamfer face 5 and the three faces of the corner connection. The faces under the
  // chamfer, 10 and 30, aren't listed, but 10 still leads to the chamfer, its one remaining
  // dependent.
  EXPECT_EQ((std::set<int>{5, 40, 41, 42}), copy.GetAllFaces());
  EXPECT_EQ(1u, copy.GetDependentObjects(10).size());
  // Unlike CopyFrom with empty stores, this also drops the owned connections.
  copy.Clear();
  EXPECT_EQ(std::set<int>{}, copy.GetAllFaces());
}
