#include <gtest/gtest.h>

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/AlignedBox.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

namespace {

// A fresh kernel with a block 100 x 60 x 20, its corner at the origin.
class KernelBlock : public testing::Test {
 protected:
  KernelSession session_;
  BXUtils bx_;
  const KernelTag body_ = MakeBlock();
  const KernelTag top_ = FaceAt(body_, {50, 30, 20});
  const KernelTag right_ = FaceAt(body_, {100, 30, 10});
  const KernelTag topRight_ = EdgeAt(body_, {100, 30, 20});
};

KernelTags Sorted(KernelTags tags) {
  std::ranges::sort(tags);
  return tags;
}

}  // namespace

TEST_F(KernelBlock, KnowsWhatSurroundsAFace) {
  EXPECT_EQ(4u, bx_.FaceGetEdges(top_).size());
  EXPECT_EQ(4u, bx_.FaceGetVertices(top_).size());
  EXPECT_EQ(4u, bx_.FaceGetAdjacentFaceSet(top_).size());
  EXPECT_TRUE(bx_.FacesAreAdjacent(top_, right_));
  EXPECT_EQ(topRight_, bx_.FacesGetCommonEdge(top_, right_));
  EXPECT_EQ(right_, bx_.EdgeGetOtherFace(top_, topRight_));
  EXPECT_EQ(2u, bx_.FacesGetCommonVertices(top_, right_).size());
  EXPECT_TRUE(bx_.FaceGetOpenEdges(top_).empty());
  EXPECT_EQ(4u, bx_.FaceGetOuterLoopNeighbourFaces(top_).size());
  EXPECT_TRUE(bx_.FaceGetAdjacentFacesKernel(top_, false).empty());

  const KernelTag bottom = FaceAt(body_, {50, 30, 0});
  EXPECT_EQ(bx_.FaceGetAdjacentFacesSorted(top_), bx_.FacesGetCommonNeighbours({top_, bottom}));
  KernelTags all;
  QORBody::FromTag(body_).GetOwnFaces(&all);
  EXPECT_EQ(6u, all.size());
  EXPECT_EQ(all, bx_.FacesGetEnclosedFaces(all));
  EXPECT_TRUE(bx_.FacesGetBoundaryFaces(all).empty());
  KernelTagSet boundary, interior;
  bx_.FacesGetBoundaryAndInteriorEdges({top_, right_}, boundary, interior);
  EXPECT_EQ(KernelTagSet{topRight_}, interior);
  EXPECT_EQ(6u, boundary.size());
}

TEST_F(KernelBlock, GroupsEdgesIntoChains) {
  const KernelTags rim = bx_.FaceGetEdges(top_);
  std::vector<KernelTags> ends;
  EXPECT_EQ((std::vector<KernelTags>{rim}), bx_.EdgesGroupIntoChains(rim, &ends));
  EXPECT_TRUE(ends.front().empty());
  const KernelTag opposite = EdgeAt(body_, {0, 30, 0});
  EXPECT_EQ((std::vector<KernelTags>{{topRight_}, {opposite}}), bx_.EdgesGroupIntoChains({topRight_, opposite}, &ends));
  EXPECT_EQ(Sorted(bx_.EdgeGetVertices(topRight_)), ends.front());
  EXPECT_EQ(12u, bx_.EdgeGetConnectedEdgesWithSenses(topRight_).size());
}

TEST_F(KernelBlock, MeasuresDistancesAndBoxes) {
  double distance = 0;
  EXPECT_TRUE(bx_.TopolRangeVector(top_, {50, 30, 25}, distance));
  EXPECT_NEAR(5, distance, 1e-8);
  Vec nearest;
  EXPECT_FALSE(bx_.TopolIsWithinDistanceOfVector(top_, {50, 30, 25}, 5 - 1e-9, &nearest));
  EXPECT_TRUE(AreVectorsEqual({50, 30, 20}, nearest));
  std::pair<KernelTag, KernelTag> entities;
  EXPECT_TRUE(bx_.TopolsGetMinimumDistance({top_}, {FaceAt(body_, {50, 30, 0})}, distance, &entities));
  EXPECT_NEAR(20, distance, 1e-8);
  AlignedBox box;
  ASSERT_TRUE(bx_.TopolFindNonAlignedBox(right_, 0, {100, 0, 0}, GetXAxisDir(), GetYAxisDir(), box));
  EXPECT_TRUE(AreVectorsEqual({60, 20, 0}, box.high));
}

TEST_F(KernelBlock, KeepsAttributesAndGroups) {
  const KernelTag attdef = bx_.AttdefCreate({.name = "TEST/DATA",
                                             .attributeClass = BX::AttributeClass::Standard,
                                             .ownerClasses = {BX_CLASS_face, BX_CLASS_group},
                                             .fields = {{"numbers", BX::FieldType::Ints},
                                                        {"sizes", BX::FieldType::Doubles},
                                                        {"objects", BX::FieldType::Pointers},
                                                        {"text", BX::FieldType::String}}});
  ASSERT_NE(0, attdef);
  EXPECT_EQ(attdef, bx_.AttdefFind("TEST/DATA"));
  EXPECT_EQ(0, bx_.AttdefFind("TEST/OTHER"));
  KernelTag attrib = 0;
  EXPECT_FALSE(bx_.AttribCreateEmpty(topRight_, attdef, attrib));
  ASSERT_TRUE(bx_.AttribCreateEmpty(top_, attdef, attrib));
  EXPECT_TRUE(bx_.AttribSetInts(attrib, 0, {1, 2}));
  EXPECT_TRUE(bx_.AttribSetDoubles(attrib, 1, {0.5}));
  EXPECT_TRUE(bx_.AttribSetNamedPointers(attrib, "objects", {this}));
  EXPECT_TRUE(bx_.AttribSetNamedString(attrib, "text", "note"));
  EXPECT_EQ(body_, bx_.EntityGetOwningBody(attrib));

  EXPECT_EQ(0, bx_.AttribCopyToEntity(attrib, right_));
  const KernelTag copy = bx_.EntityGetFirstAttrib(right_, attdef);
  std::vector<int> numbers;
  std::vector<double> sizes;
  std::vector<void*> objects;
  EXPECT_TRUE(bx_.AttribGetInts(copy, 0, numbers));
  EXPECT_TRUE(bx_.AttribGetInts(copy, 0, numbers));
  EXPECT_EQ((std::vector<int>{1, 2, 1, 2}), numbers);
  EXPECT_TRUE(bx_.AttribGetNamedDoubles(copy, "sizes", sizes));
  EXPECT_EQ(std::vector<double>{0.5}, sizes);
  EXPECT_EQ(1, bx_.AttribGetNamedPointers(copy, "objects", objects));
  EXPECT_EQ(this, objects.front());
  EXPECT_EQ("note", bx_.AttribGetNamedString(copy, "text"));
  EXPECT_EQ("", bx_.AttribGetNamedString(copy, "unknown"));

  const KernelTag group = bx_.GroupCreateFromEntitiesWithLabels(body_, {top_, right_}, {{right_, 7}});
  EXPECT_EQ((KernelTags{top_, right_}), bx_.GroupGetEntities(group));
  EXPECT_EQ(7, bx_.GroupGetEntityLabel(group, right_));
  EXPECT_EQ(top_, bx_.GroupGetFirstEntity(group));
  EXPECT_EQ(0, bx_.GroupGetFirstEntity(top_));
  KernelTag first = 0, second = 0;
  ASSERT_TRUE(bx_.AttribCreateEmpty(group, attdef, first));
  EXPECT_EQ(group, bx_.EntityGetGroupWithAttdef(top_, attdef));
  ASSERT_TRUE(bx_.AttribCreateEmpty(group, attdef, second));
  EXPECT_EQ(0, bx_.EntityGetGroupWithAttdef(top_, attdef));
  EXPECT_FALSE(bx_.GroupRemoveEntities(group, {top_, topRight_}));
  EXPECT_EQ(1, bx_.GroupRemoveAllEntities(group));
}

TEST_F(KernelBlock, HoldsItemsForObjects) {
  const KernelTag item = bx_.AppitemCreate(this);
  EXPECT_TRUE(bx_.AppitemIs(item));
  EXPECT_FALSE(bx_.AppitemIs(top_));
  EXPECT_EQ(this, bx_.AppitemGetPointer(item));
  EXPECT_EQ(nullptr, bx_.AppitemGetPointer(top_));
  bx_.AppitemDelete(item);
  EXPECT_FALSE(bx_.AppitemIs(item));
}
