/*
 * Checks two things that a host can ask about the geometry of a block. The first test gives the
 * kernel an offset between top and bottom and asks four slots about it from either face, and from
 * a side that has no part in it. The second computes the point in which three faces would meet if
 * a fillet did not separate them.
 */
#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/Operations.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/VirtualVertex.h"
#include "toolkit/kym.h"

using namespace QOR;

TEST(OffsetFaces, AreToldAsTheFaceSeesThem) {
  Hosted host;
  const int block = MakeBlock();
  int top = TopFace(block), bottom = FaceAt(block, {50, 30, 0});
  const int side = FaceAt(block, {0, 30, 10});
  // The distance of 20 is the height of the block.
  const KYM_offset_relation_s relation{&top, 1, &bottom, 1, 20, KYM::Dominance::First};
  ASSERT_EQ(0, KYM_BODY_make_offset(block, 1, &relation, nullptr));

  const struct {
    int face;
    Array<int> own, across;
    bool isFound;
  } cases[] = {{top, {top}, {bottom}, true}, {bottom, {bottom}, {top}, true}, {side, {}, {}, false}};
  // Own and across swap with the face that is asked, so neither side is fixed as the first.
  for (const auto& c : cases) {
    Array<int> own, across;
    double thickness = -1;
    OffsetDominanceType dominance{};
    EXPECT_EQ(c.isFound, host.part.Call(slot::FindOffsetFaces, c.face, own, across, thickness, &dominance));
    EXPECT_EQ(c.own, own);
    EXPECT_EQ(c.across, across);
    EXPECT_EQ(c.isFound ? 20 : 0, thickness);
    EXPECT_EQ(c.isFound, host.part.Call(slot::FindFaceOffsetFaces, c.face, own, across, nullptr));

    Array<OffsetClusterData> clusters{OffsetClusterData()};
    EXPECT_EQ(c.isFound ? 1 : 0, host.part.Call(slot::FindOffsetFacesClusters, c.face, 0, &clusters));
    EXPECT_EQ(c.isFound ? 2 : 1, clusters.GetSize()) << "appended";

    // These lists start filled: a failed search must leave them as they were, a successful one
    // replaces them.
    Array<int> first{1}, second{2};
    host.part.Call(slot::FindShellSideFaces, c.face, first, second, thickness);
    EXPECT_EQ(c.isFound ? ResultTypeSuccess : ResultTypeFailed, host.part.Result());
    EXPECT_EQ(c.isFound ? c.own : Array<int>{1}, first);
    EXPECT_EQ(c.isFound ? c.across : Array<int>{2}, second);
  }
}

TEST(VirtualVertices, AreWhereFacesWouldMeet) {
  Hosted host;
  const int block = MakeFilletBlock(3);
  const Array<int> faces = {FaceAt(block, {50, 30, 20}), FaceAt(block, {50, 60, 10}), FaceAt(block, {0, 30, 10})};
  const Position near = {5, 55, 15};
  Position corner;
  EXPECT_TRUE(host.part.Call(slot::GenerateVirtualVertexData, faces, near.Data(), corner.Data()));
  // The faces lie in x = 0, y = 60 and z = 20; the near point is 5 away from each.
  const double expected[] = {0, 60, 20};
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(expected[i], corner.Data()[i], 1e-8);
  EXPECT_FALSE(host.part.Call(slot::GenerateVirtualVertexData, Array<int>(), near.Data(), corner.Data()));
  EXPECT_EQ(near, corner) << "without a common point the given one is the answer";
}
