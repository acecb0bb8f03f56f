/*
 * Checks how wire bodies are made from curves and how they hold together when edges are deleted,
 * replaced by lines or moved to other bodies. A test builds a wire from points, with NetBuilder or
 * from curves and intervals, picks edges by a point on them or by their index in the returned
 * list, edits the body and looks at what is left. Edges without length get special attention:
 * their curve is kept by other means than an ordinary edge's, and has to move and vanish along
 * with the edge.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "adaptors/Answers.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "host/Enums.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

namespace {

class KernelWires : public testing::Test {
 protected:
  // Gives the text of a freshly made open wire, so that the expected shape of an edited body can
  // be written down as its corners.
  static std::string Wire(std::vector<Vec3> points) { return Dump(MakeWire(points, false)); }

  // Has to stay ahead of bx_, so that the session is opened first and closed last.
  KernelSession session_;
  BXUtils bx_;
};

}  // namespace

TEST_F(KernelWires, CloseOverADeletedChain) {
  // A corner that was cut off by two edges, and a bump in a straight side.
  const Vec3 points[] = {{0, 0, 0},   {0, 8, 0},   {1, 10, 0},  {3, 11, 0},
                         {12, 11, 0}, {13, 12, 0}, {14, 11, 0}, {20, 11, 0}};
  const KernelTag body = MakeWire(points, false);
  std::vector<TrackRecord> track;
  // Two separate chains go in one call, and 0 means success. At the cut corner the neighbours x =
  // 0 and y = 11 are extended until they meet at (0, 11). At the bump both neighbours already lie
  // on y = 11 and become one edge, so of the seven edges two are left.
  ASSERT_EQ(0, bx_.EdgesDeleteVersioned(kVersion,
                                        {EdgeAt(body, {0.5, 9, 0}), EdgeAt(body, {2, 10.5, 0}),
                                         EdgeAt(body, {12.5, 11.5, 0}), EdgeAt(body, {13.5, 11.5, 0})},
                                        &track));
  EXPECT_EQ(Wire({{0, 0, 0}, {0, 11, 0}, {20, 11, 0}}), Dump(body));
  EXPECT_FALSE(track.empty());
}

// EdgesDelete leaves the gap as it is, in contrast to EdgesDeleteVersioned above, which closes it.
// The two remaining edges no longer touch but still belong to one body.
TEST_F(KernelWires, StayOpenWhereEdgesAreDeleted) {
  const Vec3 points[] = {{0, 0, 0}, {5, 0, 0}, {6, 3, 0}, {9, 3, 0}};
  const KernelTag body = MakeWire(points, false);
  const KernelTag first = EdgeAt(body, {2, 0, 0}), middle = EdgeAt(body, {5.5, 1.5, 0}), last = EdgeAt(body, {8, 3, 0});
  EXPECT_TRUE(bx_.EdgesDelete({middle}));
  EXPECT_FALSE(bx_.EntityIsValid(middle));
  // 0 is the null tag: the edges have no vertex in common.
  EXPECT_EQ(0, bx_.EdgesGetCommonVertex(first, last));
  EXPECT_EQ(2u, QORBody::FromTag(body).GetOwnEdges().size());

  const KernelTag solid = EdgeAt(MakeBlock(), {50, 0, 0});
  // Whether an edge of a solid can be deleted is left open here. What counts is that the result
  // agrees with the state of the edge afterwards.
  EXPECT_EQ(bx_.EdgesDelete({solid}), !bx_.EntityIsValid(solid)) << "true only when it is gone";
}

TEST_F(KernelWires, ReplaceChainsByLines) {
  const Vec3 points[] = {{0, 0, 0}, {5, 0, 0}, {6, 3, 0}, {8, 4, 0}, {10, 0, 0}, {15, 0, 0}};
  const KernelTag body = MakeWire(points, false);
  std::vector<TrackRecord> track;
  const KernelTags bump = {EdgeAt(body, {5.5, 1.5, 0}), EdgeAt(body, {7, 3.5, 0}), EdgeAt(body, {9, 2, 0})};
  // The line from (5, 0, 0) to (10, 0, 0) lies in line with the edges before and after it, so the
  // vertices at 5 and 10 disappear as well and a single edge from 0 to 15 remains.
  ASSERT_EQ(0, bx_.EdgeChainsReplaceByLines(bump, &track));
  EXPECT_EQ(Wire({{0, 0, 0}, {15, 0, 0}}), Dump(body)) << "the line runs on with its neighbours";
  // That single edge is now the whole wire, and replacing it is refused with a code other than 0.
  EXPECT_EQ(525, bx_.EdgeChainsReplaceByLines({EdgeAt(body, {7, 0, 0})}, &track));

  // Three sides of a rectangle leave no room: the fourth runs where the line would.
  const Vec3 corners[] = {{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}};
  const KernelTag rectangle = MakeWire(corners, true);
  // Taken before the call, to show below that a refusal leaves the body exactly as it was.
  const std::string before = Dump(rectangle);
  const KernelTags sides = {EdgeAt(rectangle, {10, 0, 0}), EdgeAt(rectangle, {20, 5, 0}),
                            EdgeAt(rectangle, {10, 10, 0})};
  EXPECT_EQ(525, bx_.EdgeChainsReplaceByLines(sides, &track));
  EXPECT_EQ(before, Dump(rectangle));
}

TEST_F(KernelWires, KeepTheirTypeWhenAClosedChainGoes) {
  // Two separate triangles in one general body, the second 20 further along x.
  NetBuilder triangles(BX::BodyType::General);
  for (const double x : {0.0, 20.0}) {
    triangles.Straight({x, 0, 0}, {x + 10, 0, 0});
    triangles.Straight({x + 10, 0, 0}, {x, 10, 0});
    triangles.Straight({x, 10, 0}, {x, 0, 0});
  }
  const QORBody body = QORBody::FromTag(triangles.Commit());
  const KernelTags gone = {EdgeAt(body.tag(), {5, 0, 0}), EdgeAt(body.tag(), {5, 5, 0}), EdgeAt(body.tag(), {0, 5, 0})};
  // All three sides of the first triangle form a closed chain, which has no two ends to draw a
  // line between. The edges just go, and the body stays general although only one plain loop is
  // left.
  ASSERT_EQ(0, bx_.EdgeChainsReplaceByLines(gone));
  EXPECT_EQ(3u, body.GetOwnEdges().size());
  EXPECT_TRUE(body.IsGeneralBody());
}

TEST_F(KernelWires, RunOnWhereAnEdgeHasGone) {
  // Index 2 + gone is the spoke to delete and 3 - gone the one that stays. The wire is built anew
  // for each, since the deletion changes it.
  for (const int gone : {0, 1}) {
    const Dir x = GetXAxisDir();
    // Each half of the circle has a curve of its own. The halves meet at (5, 0, 0) and (-5, 0, 0),
    // where the spokes start, so three edges share each of these vertices.
    const KernelTag arcs[] = {bx_.CircleCreate({}, GetZAxisDir(), 5, &x), bx_.CircleCreate({}, GetZAxisDir(), 5, &x)};
    const KernelTag spokes[] = {bx_.LineCreate(5 * x, x), bx_.LineCreate(-5 * x, -x)};
    constexpr double kHalf = std::numbers::pi;
    KernelTags edges;
    ASSERT_NE(0,
              bx_.CurvesMakeKnittedWireBody(kVersion, {arcs[0], arcs[1], spokes[0], spokes[1]},
                                            {{0, kHalf}, {kHalf, 2 * kHalf}, {0, 3}, {0, 3}}, true, nullptr, &edges));
    ASSERT_EQ(0, bx_.EdgesDeleteVersioned(kVersion, {edges[2 + gone]}));
    // Without its spoke a vertex joins only the two halves, and they merge into one edge.
    // Otherwise three edges would be left.
    EXPECT_EQ(2u, QORBody::QORBodyOfEntity(edges[3 - gone]).GetOwnEdges().size()) << "the circle and the other spoke";
  }
}

TEST_F(KernelWires, KeepEdgesTogetherThatLeaveAVertex) {
  NetBuilder star(BX::BodyType::General);
  for (const Vec3& tip : {Vec3{10, 0, 0}, Vec3{0, 10, 0}, Vec3{-10, 0, 0}, Vec3{0, -10, 0}}) star.Straight({}, tip);
  const KernelTag body = star.Commit();
  const KernelTag centre = VertexAt(body, {});
  const KernelTags leaving = {EdgeAt(body, {5, 0, 0}), EdgeAt(body, {0, 5, 0})};
  KernelTags made;
  // Two of the four edges are taken off the centre and stay together at one new vertex, while the
  // other two keep the old one. The body is not divided by this; only BodyDisjoin below makes two
  // bodies of it.
  ASSERT_TRUE(bx_.WireBodyRemoveEdges(kVersion, centre, leaving, 0, 0, nullptr, true, &made));
  ASSERT_EQ(1u, made.size());
  EXPECT_EQ(2u, bx_.VertexGetOrientedEdges(made[0]).size());
  EXPECT_EQ(2u, bx_.VertexGetOrientedEdges(centre).size());
  EXPECT_EQ(body, QORBody::QORBodyOfEntity(leaving[0]).tag());
  std::vector<QORBody> pieces;
  ASSERT_TRUE(bx_.BodyDisjoin(body, pieces));
  EXPECT_EQ(2u, pieces.size());
}

TEST_F(KernelWires, HoldEdgesOfNoLength) {
  const KernelTag line = bx_.LineCreate(Vec(0, 0, 0), Dir(1, 0, 0)),
                  other = bx_.LineCreate(Vec(10, 0, 0), Dir(0, 1, 0));
  KernelTags edges;
  // The interval {0, 0} gives the second edge no length. It sits at (10, 0, 0), where the first
  // edge ends.
  const KernelTag body =
      bx_.CurvesMakeKnittedWireBody(kVersion, {line, other}, {{0, 10}, {0, 0}}, true, nullptr, &edges);
  ASSERT_NE(0, body);
  ASSERT_EQ(2u, edges.size());
  EXPECT_TRUE(bx_.EdgeGetZeroLengthPoint(edges[1]));
  // The edge has no length, yet its curve can still be found, and it is the very one passed in.
  EXPECT_EQ(other, bx_.EdgeGetCurve(edges[1]));
  EXPECT_EQ(body, QORBody::QORBodyOfEntity(edges[1]).tag());
  EXPECT_TRUE(LinksAgree(body));

  // They go like any other.
  ASSERT_TRUE(bx_.EdgesDelete({edges[0]}));
  ASSERT_TRUE(bx_.EdgesDelete({edges[1]}));
  const KernelTags left = QORBody::FromTag(body).GetOwnEdges();
  // The body outlives its last edge and is merely empty. Neither the curve nor a group that
  // belonged to the edge may stay behind.
  EXPECT_TRUE(left.empty());
  EXPECT_FALSE(bx_.EntityIsValid(other)) << "what stood for the curve";
  EXPECT_TRUE(QORBody::FromTag(body).GetGroups().empty());
}

TEST_F(KernelWires, AreCheckedBeyondWhatIsForgiven) {
  KernelTags lines, edges;
  // Twelve lines, 10 apart and each with the interval {0, 0}, give twelve edges without length
  // that do not touch.
  for (int i = 0; i < 12; ++i) lines.push_back(bx_.LineCreate({10.0 * i, 0, 0}, GetYAxisDir()));
  const QORBody body = QORBody::FromTag(
      bx_.CurvesMakeKnittedWireBody(kVersion, lines, std::vector<Interval>(12, {0, 0}), true, nullptr, &edges));
  ASSERT_TRUE(body.IsNotNull());
  EXPECT_TRUE(body.Check());
  // An edge without a curve is a fault unless something stands for the curve.
  const KernelTags groups = bx_.EntityGetOwningGroups(edges.back());
  // The groups of the last edge hold what stands for its curve. With them gone only this edge is
  // reported, and the other eleven are still forgiven.
  ASSERT_TRUE(bx_.EntitiesDelete(groups));
  std::vector<std::pair<int, KernelTag>> faults;
  EXPECT_FALSE(body.Check(&faults));
  ASSERT_EQ(1u, faults.size());
  EXPECT_EQ(edges.back(), faults[0].second);
}

TEST_F(KernelWires, KeepTheCurvesOfTheirPoints) {
  const KernelTag point = bx_.CircleCreate({}, GetZAxisDir(), 0);
  KernelTags first, others;
  const QORBody body =
      QORBody::FromTag(bx_.CurvesMakeKnittedWireBody(kVersion, {point}, {{0, 1}}, true, nullptr, &first));
  // The same curve is used again, twice in one call, though an edge of the first body already has
  // it.
  ASSERT_NE(0, bx_.CurvesMakeKnittedWireBody(kVersion, {point, point}, {{0, 1}, {0, 1}}, true, nullptr, &others));
  // Asked only after the second body was made, to show that the first edge did not lose its curve
  // to it. The later edges need only some circle of radius zero, so their tags are not compared.
  EXPECT_EQ(point, bx_.EdgeGetCurve(first[0]));
  EXPECT_TRUE(body.Check());
  for (const KernelTag edge : others) EXPECT_TRUE(bx_.CurveIsZeroRadiusCircle(bx_.EdgeGetCurve(edge)));
}

TEST_F(KernelWires, TakePiecesOfOneCurve) {
  const KernelTag line = bx_.LineCreate({}, GetXAxisDir());
  KernelTags edges;
  // Both edges come from the same line, and their lengths 1 and 2 show that each kept its own
  // interval, in the order in which the curves were given.
  ASSERT_NE(0, bx_.CurvesMakeKnittedWireBody(kVersion, {line, line}, {{0, 1}, {1, 3}}, true, nullptr, &edges));
  ASSERT_EQ(2u, edges.size());
  for (const int i : {0, 1}) {
    double length = 0;
    EXPECT_TRUE(bx_.EdgeGetLength(edges[i], length));
    EXPECT_NEAR(i + 1, length, 1e-12);
  }
}

// Joining takes the wire apart for a moment, and its corners go to other bodies and back.
TEST_F(KernelWires, KeepTheCurvesOfCornersWithoutRadius) {
  const KernelTag first = bx_.LineCreate({}, GetXAxisDir()), second = bx_.LineCreate({10, 0, 0}, GetYAxisDir()),
                  third = bx_.LineCreate({10, 10, 0}, GetXAxisDir());
  const KernelTag corner = bx_.CircleCreate({10, 0, 0}, GetZAxisDir(), 0),
                  nextCorner = bx_.CircleCreate({10, 10, 0}, GetZAxisDir(), 0);
  // Each entry ties one end of a curve, 0 for its start and 1 for its end, to the ends it meets. A
  // circle of radius zero has both ends at one point, so position alone cannot tell which of them
  // meets the line before and which the line after.
  const BXUtils::CurveEndConnections connections = {
      {{corner, 0}, {{first, 1}}},
      {{corner, 1}, {{second, 0}}},
      {{nextCorner, 0}, {{second, 1}}},
      {{nextCorner, 1}, {{third, 0}}},
  };
  KernelTags edges;
  const QORBody body = QORBody::FromTag(
      bx_.CurvesMakeKnittedWireBody(kVersion, {first, nextCorner, second, corner, third},
                                    {{0, 10}, {0, 0}, {0, 10}, {0, 0}, {0, 10}}, true, &connections, &edges));
  ASSERT_TRUE(body.IsNotNull());
  EXPECT_TRUE(body.Check());
  EXPECT_EQ(nextCorner, bx_.EdgeGetCurve(edges[1]));
  EXPECT_EQ(corner, bx_.EdgeGetCurve(edges[3]));

  std::vector<QORBody> bodies, others;
  BXUtils::EntityPairs pairs;
  // The edge moves to a body of its own and has to take its curve along; that body must pass the
  // check too.
  ASSERT_TRUE(bx_.EdgesRemoveToBodies(kVersion, {edges[1]}, false, bodies, others, pairs, 0));
  EXPECT_NE(body, QORBody::QORBodyOfEntity(edges[1]));
  EXPECT_EQ(nextCorner, bx_.EdgeGetCurve(edges[1])) << "it went along";
  EXPECT_TRUE(QORBody::QORBodyOfEntity(edges[1]).Check());
  // These are all the edges still in the body, so this time the move empties it.
  const KernelTags rest = {edges[0], edges[2], edges[3], edges[4]};
  ASSERT_TRUE(bx_.EdgesRemoveToBodies(kVersion, rest, false, bodies, others, pairs, 0));
  EXPECT_EQ(corner, bx_.EdgeGetCurve(edges[3])) << "also when nothing stays behind";
}

TEST_F(KernelWires, TakeTheCurvesOfReplacedCornersAlong) {
  const KernelTag first = bx_.LineCreate({}, GetXAxisDir()), second = bx_.LineCreate({10, 0, 0}, GetYAxisDir()),
                  third = bx_.LineCreate({10, 10, 0}, GetXAxisDir());
  const KernelTag corner = bx_.CircleCreate({10, 0, 0}, GetZAxisDir(), 0);
  const BXUtils::CurveEndConnections connections = {{{corner, 0}, {{first, 1}}}, {{corner, 1}, {{second, 0}}}};
  KernelTags edges;
  const QORBody body = QORBody::FromTag(bx_.CurvesMakeKnittedWireBody(
      kVersion, {first, corner, second, third}, {{0, 10}, {0, 0}, {0, 10}, {0, 10}}, true, &connections, &edges));
  ASSERT_TRUE(body.IsNotNull());
  // The corner and the second line are replaced by one line from (10, 0, 0) to (10, 10, 0), so
  // four edges become three.
  ASSERT_EQ(0, bx_.EdgeChainsReplaceByLines({edges[1], edges[2]}));
  EXPECT_EQ(3u, body.GetOwnEdges().size());
  // The corner's curve was tied to its edge and has to go with it, leaving neither a group nor a
  // loose curve in the body.
  EXPECT_EQ(KernelTags(), body.GetGroups());
  EXPECT_EQ(KernelTags(), body.GetCurves(kVersion));
  EXPECT_FALSE(bx_.EntityIsValid(corner));
}

TEST_F(KernelWires, MeetAnEllipseWhereItStarts) {
  const Dir back(-1, 0, 0);
  for (const auto& [first, second] : {std::pair{5.0, 3.0}, {3.0, 5.0}}) {
    const KernelTag line = bx_.LineCreate({}, GetXAxisDir());
    // The first axis points back along x, so parameter 0 lies at 10 + first - first = 10, right at
    // the end of the line. This must hold too when the second radius is the larger one.
    const KernelTag ellipse = bx_.EllipseCreate({10 + first, 0, 0}, GetZAxisDir(), back, first, second);
    KernelTags edges;
    ASSERT_NE(0, bx_.CurvesMakeKnittedWireBody(kVersion, {line, ellipse}, {{0, 10}, {0, 2 * std::numbers::pi}}, true,
                                               nullptr, &edges));
    // A common vertex shows that the two were really joined there and do not merely touch.
    EXPECT_NE(0, bx_.EdgesGetCommonVertex(edges[0], edges[1])) << first;
  }
}

TEST_F(KernelWires, StartAtTheirVertexOnceRoundAnEllipse) {
  for (const auto& [first, second] : {std::pair{5.0, 3.0}, {3.0, 5.0}}) {
    const KernelTag ellipse = bx_.EllipseCreate({}, GetZAxisDir(), GetXAxisDir(), first, second);
    KernelTags edges;
    // A whole turn that starts at 1 instead of 0. The edge has to keep this start, and with it the
    // place of its vertex, and not fall back to the range from 0 to 2 pi, whichever radius is
    // larger.
    ASSERT_NE(
        0, bx_.CurvesMakeKnittedWireBody(kVersion, {ellipse}, {{1, 1 + 2 * std::numbers::pi}}, true, nullptr, &edges));
    Interval interval;
    ASSERT_TRUE(bx_.EdgeGetInterval(edges[0], interval));
    EXPECT_NEAR(1, interval.low, 1e-12) << first;
    EXPECT_NEAR(1 + 2 * std::numbers::pi, interval.high, 1e-12) << first;
  }
}
