/*
 * Checks the order in which features are created again and the groups in which they are removed.
 * The tests put features on the faces of a block, where the under of one is the face of another,
 * and so build chains, diamonds and loops of dependencies. Identifiers often run against these
 * dependencies, so an order by identifier alone would fail. Features are looked up through
 * interaction_, and Group leaves its result in groups_.
 */
#include "features/FeatureSort.h"

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "support/Interaction.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;

// One on each face of a block.
class FeatureOrder : public KernelTest {
 protected:
  KernelTag MakeFeature(int identifier, KernelTag face, const KernelTags& unders, int type = KYM::FeatureType::Rigid) {
    // The labels for the unders are cut from this pair: one under gets {1}, two get {1, 2}. More
    // than two would run past its end.
    const std::vector<int> labels = {1, 2};
    return KYMUtils::MakeFeature(*interaction_->GetFeatureMultipleBodyParameters(block_),
                                 {.topols = {face},
                                  .labels = {1},
                                  .canonicalTopols = 1,
                                  .unders = unders,
                                  .underLabels = {labels.begin(), labels.begin() + unders.size()},
                                  .canonicalUnders = static_cast<int>(unders.size()),
                                  .variationalLabels = {1},
                                  .variationalRoles = {KYM::Role::NotVariational},
                                  .type = type,
                                  .identifier = identifier});
  }
  // Works on a copy, as the sort changes the list in place and can also shorten it.
  std::vector<int> InRecreateOrder(std::vector<int> features) {
    FeatureSort::SortFeaturesInRecreateOrder(interaction_, features);
    return features;
  }
  bool Group(const std::vector<int>& features) {
    return FeatureSort::GetSortedArrayOfFeaturesAndDependenciesInRemoveOrder(interaction_, features, groups_);
  }

  const LiveInteraction interaction_{session};
  const int block_ = MakeBlock();
  const int top_ = FaceAt(block_, {50, 30, 20}), bottom_ = FaceAt(block_, {50, 30, 0});
  const int left_ = FaceAt(block_, {0, 30, 10}), right_ = FaceAt(block_, {100, 30, 10});
  const int front_ = FaceAt(block_, {50, 0, 10}), back_ = FaceAt(block_, {50, 60, 10});
  std::vector<std::vector<int>> groups_;
};

TEST_F(FeatureOrder, PutsFeaturesAfterThoseTheyRestOn) {
  const int base = MakeFeature(30, top_, {bottom_}), alone = MakeFeature(40, left_, {bottom_});
  const int onBase = MakeFeature(20, right_, {top_}), onBoth = MakeFeature(10, front_, {right_, top_});
  // base (30) and alone (40) rest on no feature and come first, 30 before 40 although alone was
  // given earlier. onBase (20) and onBoth (10) follow in the order of their dependencies, despite
  // their lower identifiers.
  EXPECT_EQ((std::vector{base, alone, onBase, onBoth}), InRecreateOrder({onBoth, alone, onBase, base}));
  EXPECT_EQ((std::vector{base, onBoth}), InRecreateOrder({onBoth, base})) << "through one that is not asked for";
}

TEST_F(FeatureOrder, PutsAFeatureAfterAllThatShareTheFaceItRestsOn) {
  const int first = MakeFeature(30, top_, {}), below = MakeFeature(20, left_, {});
  const int second = MakeFeature(40, top_, {left_}), onBoth = MakeFeature(10, right_, {top_});
  // Both first and second own top_, so onBoth has to wait for the two of them. Had it waited for
  // first alone, its identifier 10 could have put it before second, which itself waits for below.
  EXPECT_EQ((std::vector{below, first, second, onBoth}), InRecreateOrder({onBoth, second, first, below}));
}

TEST_F(FeatureOrder, PutsAFeatureAfterTheHoleThatItRestsOn) {
  const int plate = MakePlate({.holes = {{50, 30, 5}}});
  const int wall = FaceAt(plate, {55, 30, 10});
  std::vector<int> created;
  // The wall is already there in the plate and is only recorded as a hole: from the top at z = 20
  // the axis goes down 20, right through to z = 0.
  const int hole = KYMUtils::FaceMakeHole({wall}, {1},
                                          {.origin = {50, 30, 20},
                                           .axis = Dir(0, 0, -1),
                                           .under = TopFace(plate),
                                           .segments = {{KYM::HoleSegment::OpenEnd, 0, 0},
                                                        {KYM::HoleSegment::Straight, 20, 5},
                                                        {KYM::HoleSegment::OpenEnd, 0, 0}},
                                           .identifier = 20},
                                          created);
  const int onWall = MakeFeature(10, FaceAt(plate, {0, 30, 10}), {wall});
  EXPECT_EQ((std::vector{hole, onWall}), InRecreateOrder({onWall, hole}));
}

TEST_F(FeatureOrder, LeavesOutFeaturesInACycle) {
  const int first = MakeFeature(1, top_, {right_}), second = MakeFeature(2, right_, {top_});
  const int alone = MakeFeature(3, left_, {bottom_});
  // first and second rest on each other, so neither can come before the other, and both are
  // dropped from the list instead of being put in some arbitrary order.
  EXPECT_EQ(std::vector{alone}, InRecreateOrder({first, second, alone}));
  EXPECT_FALSE(Group({first}));
}

TEST_F(FeatureOrder, GroupsWhatIsRemovedTogether) {
  const int base = MakeFeature(1, top_, {bottom_}), onBase = MakeFeature(2, right_, {top_});
  const int complex = MakeFeature(3, front_, {right_}, KYM::FeatureType::Complex);
  const int onComplex = MakeFeature(4, back_, {front_});
  EXPECT_TRUE(Group({onBase, base}));
  // onBase rests on base, so both land in one group. The complex feature is left out, but the walk
  // goes on through it and brings in onComplex, which nobody asked for.
  EXPECT_EQ((std::vector<std::vector<int>>{{base, onBase, onComplex}}), groups_);
  EXPECT_TRUE(Group({complex}));
  EXPECT_EQ(std::vector<std::vector<int>>{{onComplex}}, groups_);
}

TEST_F(FeatureOrder, GroupsAFeatureOnceThoughTwoWaysLeadToIt) {
  MakeFeature(1, top_, {bottom_});
  MakeFeature(2, left_, {top_});
  MakeFeature(3, right_, {top_});
  const int onBoth = MakeFeature(4, front_, {left_, right_}), last = MakeFeature(5, back_, {front_});
  EXPECT_TRUE(Group({onBoth, last}));
  // onBoth can be reached over left_ and over right_, and last is both asked for and found behind
  // onBoth, yet each is listed once. The features below onBoth are not pulled in.
  EXPECT_EQ((std::vector<std::vector<int>>{{onBoth, last}}), groups_);
}

TEST_F(FeatureOrder, FindsNoGroupBelowTwoRoots) {
  const int base = MakeFeature(1, top_, {bottom_});
  MakeFeature(2, left_, {bottom_});
  EXPECT_TRUE(Group({base}));
  MakeFeature(3, back_, {top_, left_});
  // The third feature rests on base and also on the one at left_, which has no feature below it
  // either. With two such roots there is no group, even though only base is asked for.
  EXPECT_FALSE(Group({base}));
}
