/*
 * Builds graphs of the faces and edges of a region and checks where the loops of a face are cut.
 * Edges that lead out of the region are dropped from a loop, which leaves chains of edges, unless
 * whole loops are asked for. Most tests begin at the root face and look at its chains. Others turn
 * to regions on several placed bodies, to seams and the ends of sheets, and to Compare, which
 * tells whether a candidate's edge or face is like that of the sample.
 */
#include "features/clones/FaceEdgeGraph.h"

#include <algorithm>
#include <array>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/FaceEdgeGraphChain.h"
#include "host/Enums.h"
#include "kernel/bx_tokens.h"
#include "kernel/geometries.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;

namespace {

constexpr Vec3 kTop{50, 30, 20}, kFront{50, 0, 10}, kBack{50, 60, 10}, kLeft{0, 30, 10}, kRight{100, 30, 10};

class GraphOfBlock : public KernelTest {
 protected:
  KernelTagSet FacesAt(const std::vector<Vec3>& places) const {
    KernelTagSet faces;
    for (const Vec3& place : places) faces.insert(FaceAt(block, place));
    return faces;
  }

  const int block = MakeBlock();
  const int top = FaceAt(block, kTop);
};

// How many edges follow one another in each chain of a face.
std::vector<int> GetChainLengths(FaceElement& face) {
  std::vector<int> lengths;
  const EdgeChainElement* chain = face.GetLoopZero();
  for (int i = 0; i < face.GetNumLoopElements(); ++i, chain = chain->GetNextChain()) {
    lengths.push_back(chain->GetNumEdges());
  }
  std::ranges::sort(lengths);
  return lengths;
}

}  // namespace

TEST_F(GraphOfBlock, CutsLoopsWhereTheRegionEnds) {
  // Lengths are those of the chains left after cutting: with only the left and right walls two
  // single edges remain, as those in front and at the back lead out of the region. Without any
  // neighbour nothing would remain, so there the loop stays whole and counts as all boundary.
  const struct {
    const char* what;
    std::vector<Vec3> others;
    std::vector<int> lengths;
    bool isBoundary = true;
    bool isSeveral = false;
  } cases[] = {
      {"between two walls", {kLeft, kRight}, {1, 1}, true, true},
      {"a corner", {kFront, kRight}, {2}},
      {"another corner", {kFront, kLeft}, {2}},
      {"open in front", {kLeft, kBack, kRight}, {3}},
      {"open at the back", {kLeft, kFront, kRight}, {3}},
      {"open on the left", {kFront, kRight, kBack}, {3}},
      {"open on the right", {kFront, kLeft, kBack}, {3}},
      {"closed all round", {kFront, kLeft, kBack, kRight}, {4}, false},
      {"open all round", {}, {4}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    KernelTagSet faces = FacesAt(c.others);
    faces.insert(top);
    FaceEdgeGraph graph(faces, 0, top, 0, 1, QOR::BoundaryMatchTypeAuto, false);
    FaceElement& root = *graph.GetRootFaceElement();
    EXPECT_EQ(c.lengths, GetChainLengths(root));
    EXPECT_EQ(c.isBoundary, root.IsBoundary());
    EXPECT_EQ(c.others.empty(), root.GetLoopZero()->IsAllBoundary());
    EXPECT_EQ(4, root.GetNumEdges()) << "those of the border too";

    for (const auto matchType : {QOR::BoundaryMatchTypeAuto, QOR::BoundaryMatchTypeExact}) {
      FaceEdgeGraph whole(faces, 0, top, 0, 1, matchType, true);
      // Asked to keep loops whole, exact matching does so throughout, automatic matching only
      // where cutting would give several chains. Only the latter is marked as more internal.
      const bool isWhole = matchType == QOR::BoundaryMatchTypeExact || c.isSeveral;
      EXPECT_EQ(isWhole ? std::vector{4} : c.lengths, GetChainLengths(*whole.GetRootFaceElement()));
      EXPECT_EQ(c.isSeveral && matchType == QOR::BoundaryMatchTypeAuto, whole.GetRootFaceElement()->IsMoreInternal());
    }
  }
}

TEST_F(GraphOfBlock, FindsNoChainForWhatWasCutAway) {
  FaceEdgeGraph graph(FacesAt({kTop, kLeft, kRight}), 0, top, 0, 1, QOR::BoundaryMatchTypeAuto, false);
  FaceElement& root = *graph.GetRootFaceElement();
  const int left = EdgeAt(block, {0, 30, 20}), front = EdgeAt(block, {50, 0, 20});
  EXPECT_EQ(left, root.GetThisEdge(left)->GetTag());
  EXPECT_EQ(nullptr, root.GetThisEdge(front));
  EXPECT_EQ(nullptr, root.GetLoop(EdgeAt(block, {50, 0, 0}))) << "of another face";

  // This puts back the edges that were cut away, marked as boundary. From left to right it is then
  // two steps round the top, by way of front or back.
  root.UnProcessBoundaryLoops();
  EXPECT_TRUE(root.GetThisEdge(front)->GetIsBoundary());
  EXPECT_EQ(2, root.GetLoop(left)->GetEdgeDistance(left, EdgeAt(block, {100, 30, 20})));
}

TEST_F(GraphOfBlock, StartsAtTheOldestEdgeWithinTheRegion) {
  const int left = EdgeAt(block, {0, 30, 20}), right = EdgeAt(block, {100, 30, 20});
  BXUtils kernel;
  // The smaller identifier counts as the older edge. Front and back are out of the question, since
  // they are cut away.
  const int oldest = kernel.EntityGetIdentifier(left) < kernel.EntityGetIdentifier(right) ? left : right;
  const KernelTagSet faces = FacesAt({kTop, kLeft, kRight});
  for (const int chosen : {0, left, right}) {
    FaceEdgeGraph graph(faces, 0, top, chosen, 1, QOR::BoundaryMatchTypeAuto, false);
    EXPECT_EQ(chosen ? chosen : oldest, graph.GetRootFaceElement()->GetFirstEdge()->GetTag());
  }
}

TEST_F(GraphOfBlock, IsFoundByThePlaceOfItsBody) {
  const int front = FaceAt(block, kFront), bottom = FaceAt(block, {50, 30, 0});
  FaceEdgeGraphChain chain;
  chain.SetRootFaceAndZeroEdge({top, 0}, {0, 0});
  // A face is told apart by its placement as well as its tag: bottom belongs to the second region
  // in place 1, while in place 0 it is merely the neighbour of front.
  chain.Build({{{top, 0}, {front, 0}}, {{bottom, 1}}}, QOR::BoundaryMatchTypeAuto, false);
  EXPECT_EQ(bottom, chain.GetFirstGraph()->GetNextGraphRootFaceElement()->GetTag());
  EXPECT_TRUE(chain.FindFaceElement({bottom, 1})->IsBoundary());
  EXPECT_FALSE(chain.FindFaceElement({bottom, 0})->IsBoundary()) << "only beside the first region";
  EXPECT_EQ(nullptr, chain.FindFaceElement({top, 1}));
}

// The loop of the wall runs up the seam, round the top, down the seam and round the bottom.
TEST_F(KernelTest, ASeamIsNoBorderOfARegion) {
  using namespace kernel;
  constexpr Vec3 up{0, 0, 1}, high{0, 0, 10};
  // Going backwards takes both, each half reversed and the second half first, or the fins would
  // not join end to start.
  const auto arcs = [&](NetBuilder& builder, const Vec3& centre, bool forward) {
    const CurvePtr circle = MakeCircle(Frame(centre, up), 5);
    NetBuilder::Fins fins = {builder.Along(circle, {0, kPi}, forward), builder.Along(circle, {kPi, 2 * kPi}, forward)};
    if (!forward) std::ranges::reverse(fins);
    return fins;
  };
  // Six fins give six places to start the loop. With turn 2 it begins with the second upper arc
  // and ends with the first, and still the two have to come out as one chain.
  for (int turn = 0; turn < 6; ++turn) {
    NetBuilder builder(BX::BodyType::Solid);
    const SurfacePtr wall = MakeCylinder(Frame({}, up), 5);
    const Vec3 start = MakeCircle(Frame({}, up), 5)->Point(0);
    const Net::Fin seam = builder.Straight(start, start + high);
    const NetBuilder::Fins above = arcs(builder, high, false), below = arcs(builder, {}, true);
    // The wall runs along the seam twice, up and down, so this one edge gives two of the six fins
    // and has the wall on both sides.
    NetBuilder::Fins fins = {seam, above[0], above[1], {seam.edge, !seam.forward}, below[0], below[1]};
    std::ranges::rotate(fins, fins.begin() + turn);
    builder.Face(wall, true, {fins});
    builder.Face(MakePlane(Frame(high, up)), true, {arcs(builder, high, true)});
    builder.Face(MakePlane(Frame({}, -up)), true, {arcs(builder, {}, false)});
    const int body = builder.Commit();

    const int side = FaceAt(body, {0, 5, 5}), top = FaceAt(body, {0, 0, 10});
    FaceEdgeGraph graph({side, top}, 0, side, 0, 1, QOR::BoundaryMatchTypeAuto, false);
    FaceElement& element = *graph.GetRootFaceElement();
    EXPECT_EQ(6, element.GetNumEdges());
    // Only the upper arcs remain: the lower ones lead to the bottom, which is not in the region,
    // and the seam neither joins the chain nor splits it.
    EXPECT_EQ(std::vector{2}, GetChainLengths(element)) << "turned by " << turn;
  }
}

TEST_F(KernelTest, TheEndOfASheetIsABorder) {
  NetBuilder builder(BX::BodyType::Sheet);
  builder.Polygon(std::array<Vec3, 4>{{{0, 0, 0}, {10, 0, 0}, {10, 5, 0}, {0, 5, 0}}});
  builder.Polygon(std::array<Vec3, 4>{{{0, 5, 0}, {10, 5, 0}, {10, 5, 7}, {0, 5, 7}}});
  const int sheet = builder.Commit(), flat = FaceAt(sheet, {5, 2, 0}), upright = FaceAt(sheet, {5, 5, 3});
  // Three edges of the flat face have nothing beyond them and count as border, just like edges to
  // faces outside the region. Only the bend remains, and for the flat face alone that is border as
  // well.
  FaceEdgeGraph corner({flat, upright}, 0, flat, 0, 1, QOR::BoundaryMatchTypeAuto, false);
  EXPECT_EQ(std::vector{1}, GetChainLengths(*corner.GetRootFaceElement()));
  FaceEdgeGraph alone({flat}, 0, flat, 0, 1, QOR::BoundaryMatchTypeAuto, false);
  EXPECT_TRUE(alone.GetRootFaceElement()->GetLoopZero()->IsAllBoundary());
}

// What Compare says of an edge or a face of a pocket, and of one somewhere else.
TEST_F(KernelTest, AnElementIsComparedUpToTheBorder) {
  const int plate = MakePlate({.holes = {{10, 10, 3}, {20, 10, 3}, {30, 10, 3.001}},
                               .roundBosses = {{40, 10, 3, 20}},
                               .pockets = {{20, 40, 10, 20, 5}, {40, 40, 10, 20, 8}, {60, 40, 12, 20, 5}},
                               .bosses = {{80, 40, 10, 20, 5}}});
  const int floor = FaceAt(plate, {20, 40, 15}), hole = FaceAt(plate, {13, 10, 10});
  const KernelTagSet pocket = {floor, FaceAt(plate, {15, 40, 18}), FaceAt(plate, {25, 40, 18}),
                               FaceAt(plate, {20, 30, 18}), FaceAt(plate, {20, 50, 18})};
  FaceEdgeGraph candidates;
  // The first flag is for automatic, the second for exact matching. The upright edges are 5 and 8
  // long, but both rise from a floor and differ in how far away the border is, so automatic
  // matching lets them pass. The edge on the boss is as long as the one at the floor, but juts out
  // where that one is hollow.
  const struct {
    const char* what;
    Vec3 own, other;
    bool isAlike, isAlikeWithBorder;
  } edges[] = {
      {"at the floor", {20, 30, 15}, {40, 30, 12}, true, true},
      {"at a longer floor", {20, 30, 15}, {60, 30, 15}, false, false},
      {"on top of a boss", {20, 30, 15}, {80, 30, 25}, false, false},
      {"up a higher wall", {15, 30, 18}, {35, 30, 18}, true, false},
  };
  for (const auto matchType : {QOR::BoundaryMatchTypeAuto, QOR::BoundaryMatchTypeExact}) {
    FaceEdgeGraph sample(pocket, 0, floor, 0, 1, matchType, false);
    for (const auto& c : edges) {
      EXPECT_EQ(matchType == QOR::BoundaryMatchTypeAuto ? c.isAlike : c.isAlikeWithBorder,
                sample.GetOrCreateEdgeElement(EdgeAt(plate, c.own))
                    ->Compare(*candidates.GetOrCreateEdgeElement(EdgeAt(plate, c.other))))
          << c.what;
    }
  }

  FaceEdgeGraph sample({hole}, 0, hole, 0, 1, QOR::BoundaryMatchTypeAuto, false);
  // The boss has the same radius 3 as the hole, but its material is inside. In the wider hole a
  // difference of 0.001 is already too much.
  const struct {
    const char* what;
    Vec3 place;
    bool isAlike;
  } faces[] = {{"hole", {23, 10, 10}, true},
               {"slightly wider hole", {33.001, 10, 10}, false},
               {"boss", {43, 10, 30}, false},
               {"plane", {20, 40, 15}, false}};
  for (const auto& c : faces) {
    const int face = FaceAt(plate, c.place);
    EXPECT_EQ(c.isAlike, sample.GetRootFaceElement()->Compare(*candidates.GetOrCreateFaceElement(face))) << c.what;
  }
}

// Ends of copies differ by what the kernel cannot tell apart, however long the edge is.
TEST_F(KernelTest, LongEdgesAreAsLongAsTheirCopies) {
  // The copy is longer by 2e-8 and still alike, the other block by 1e-4 and no longer so.
  const int body = MakeBlock(900), copy = MakeBlock(900 + 2e-8), other = MakeBlock(900.0001);
  const int top = TopFace(body);
  FaceEdgeGraph sample({top}, 0, top, 0, 1, QOR::BoundaryMatchTypeExact, false), candidates;
  EdgeElement& edge = *sample.GetOrCreateEdgeElement(EdgeAt(body, {450, 0, 20}));
  EXPECT_TRUE(edge.Compare(*candidates.GetOrCreateEdgeElement(EdgeAt(copy, {450, 0, 20}))));
  EXPECT_FALSE(edge.Compare(*candidates.GetOrCreateEdgeElement(EdgeAt(other, {450, 0, 20}))));
}
