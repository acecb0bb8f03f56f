/*
 * Checks the geometric answers of BXUtils on real kernel entities: faces, loops, transforms,
 * wires, planes and curves. Most tests make a small body or bare curve, pick faces, edges and
 * vertices by a point on them, and compare the answer with a value worked out by hand. The fixture
 * opens a session for each test, so nothing made in one test is there for the next.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/Answers.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

namespace {

using kernel::kPi;

class KernelShapes : public testing::Test {
 protected:
  // Members are built in the order of declaration and destroyed in reverse, so bx_ lives wholly
  // within the session. Keep session_ first.
  KernelSession session_;
  BXUtils bx_;
};

}  // namespace

TEST_F(KernelShapes, AnglesOnACylinderGoOverTheFace) {
  // A quarter round of radius 5 about the line x = 95, z = 15.
  const double half = 5 / std::sqrt(2);
  // 5 / sqrt(2) is about 3.54, so the point (98.54, 30, 18.54) lies halfway round the quarter turn
  // and can only be on the fillet.
  const KernelTag fillet = FaceAt(MakeFilletBlock(5), {95 + half, 30, 15 + half});
  ASSERT_TRUE(bx_.FaceIsCylindrical(fillet));
  const Vec start = {100, 10, 15};
  // The two ends differ only in y, which runs along the axis. Both must give a quarter turn, so a
  // shift along the axis does not count.
  for (const Vec& end : {Vec{95, 10, 20}, Vec{95, 50, 20}}) {
    double angle = 0;
    EXPECT_TRUE(bx_.CylindricalFaceGetAngleBetweenPositions(fillet, start, end, angle));
    EXPECT_NEAR(kPi / 2, angle, 1e-8);
  }
  Vec middle;
  EXPECT_TRUE(bx_.CylindricalFaceGetMidPosition(fillet, start, {95, 10, 20}, middle));
  // The middle halves the angle, not the chord: the middle of the chord would be (97.5, 10, 17.5),
  // which is off the face.
  ExpectNear({95 + half, 10, 15 + half}, middle);
  EXPECT_EQ(5, bx_.EntityGetRadius(fillet));

  // What is left of a round side from 3 to 1 is longer than half a turn and lies across the seam.
  const auto at = [](double angle) { return Vec{5 * std::cos(angle), 5 * std::sin(angle), 5}; };
  const KernelTag post = MakeCylinder(5, 10);
  // The probe 0.1 past each cut, at 1.1 and then 3.1, finds the face afresh, because the first
  // split has already changed the side.
  for (const double cut : {1, 3}) {
    const Vec beside = at(cut + 0.1);
    const KernelTag side = FaceAt(post, {beside.x, beside.y, beside.z});
    ASSERT_TRUE(bx_.FaceSplitAtParam(side, cut, BX::ParamDirection::U, nullptr, nullptr));
  }
  // This point is at 3 pi / 2, about 4.71, within the rest that runs from 3 to 1 + 2 pi, about
  // 7.28.
  const KernelTag rest = FaceAt(post, {0, -5, 5});
  // 5.0 to 6.5 crosses the seam at 6.28, and 6.5 to 7.0 lies beyond it. 3.5 to 7.0 is more than
  // pi, so the answer has to follow the face and not take the shorter way of 2.78 through the gap.
  for (const auto& [from, to] : {std::pair{5.0, 6.5}, {3.5, 7.0}, {6.5, 7.0}}) {
    double angle = 0;
    EXPECT_TRUE(bx_.CylindricalFaceGetAngleBetweenPositions(rest, at(from), at(to), angle));
    EXPECT_NEAR(to - from, angle, 1e-8) << from;
  }
}

TEST_F(KernelShapes, LoopsBecomePolylines) {
  const KernelTag body = MakePlate({.holes = {{50, 30, 5}}});
  const KernelTag top = FaceAt(body, {10, 10, 20});
  const KernelTags loops = bx_.FaceGetLoops(top);
  ASSERT_EQ(2u, loops.size());
  std::vector<Vec> positions;
  EXPECT_TRUE(bx_.LoopGetPolyline(loops[0], kPi / 10, positions));
  // Straight edges add only their corners, and the first corner is not repeated at the end.
  EXPECT_EQ(4u, positions.size());

  // Seen from above, a hole is passed clockwise.
  ASSERT_TRUE(bx_.LoopGetPolyline(loops[1], kPi / 10, positions));
  // A full turn in steps of at most pi / 10 needs at least 20 positions.
  EXPECT_GE(positions.size(), 20u);
  const Vec centre = {50, 30, 20};
  EXPECT_LT(CrossProduct(positions[0] - centre, positions[1] - centre).z, 0);

  const KernelTag rim = bx_.LoopGetEdges(loops[1]).front();
  const Vec extra = centre + Vec{5 * std::cos(1), 5 * std::sin(1), 0};
  const size_t count = positions.size();
  const std::map<KernelTag, std::vector<Vec>> extras = {{rim, {extra}}};
  EXPECT_TRUE(bx_.LoopGetPolyline(loops[1], kPi / 10, positions, &extras));
  // The same vector is passed again and must be filled anew; appending would give 2 * count + 1.
  // One position more, matched once below, means that the extra point was inserted and neither
  // replaced another nor was doubled.
  ASSERT_EQ(count + 1, positions.size());
  EXPECT_EQ(1, std::ranges::count_if(positions, [&](const Vec& p) { return (p - extra).Length() < 1e-8; }));
}

// Invariant means that the surface as a whole falls onto itself, not that its points stay put. A
// cylinder turned about its axis and a plane scaled about one of its own points both qualify,
// while doubling the cylinder about the origin keeps its axis but makes its radius 10.
TEST_F(KernelShapes, SomeMotionsChangeNothing) {
  const KernelTag wall = FaceAt(MakeCylinder(5, 10), {5, 0, 5});
  const KernelTag top = TopFace(MakeBlock());
  const Xform turn({GetZAxisDir(), 1}, {});
  const struct {
    const char* what;
    KernelTag transf, entity;
    bool expected;
  } cases[] = {
      {"cylinder about its axis", bx_.TransfCreate(turn), wall, true},
      {"cylinder along its axis", bx_.TransfCreateTranslation({0, 0, 3}), wall, true},
      {"cylinder across", bx_.TransfCreateTranslation({3, 0, 0}), wall, false},
      {"cylinder grown", bx_.TransfCreateEqualScaleAbout(2, {}), wall, false},
      {"plane grown about a point of it", bx_.TransfCreateEqualScaleAbout(2, {0, 0, 20}), top, true},
      {"plane lifted", bx_.TransfCreateTranslation({0, 0, 1}), top, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, bx_.EntityIsInvariantUnderTransf(c.transf, c.entity)) << c.what;
    // The same motion is asked again as a plain matrix, so the two forms of the question cannot
    // drift apart.
    KernelMatrix matrix;
    ASSERT_TRUE(bx_.TransfGetMatrix(c.transf, matrix));
    EXPECT_EQ(c.expected, bx_.EntityIsInvariantUnderXform(matrix, c.entity)) << c.what;
  }
}

// For a plane, a scale acts like a shift along its normal. The plane z = 20 is 10 above the centre
// (7, 7, 10); scaled by 3 it comes to 10 + 30 = 40, which is a shift of 20. A pure translation has
// no scale to convert and yields zero.
TEST_F(KernelShapes, ScalingMovesAPlane) {
  const KernelTag top = TopFace(MakeBlock());
  const struct {
    KernelTag transf;
    Vec expected;
  } cases[] = {{bx_.TransfCreateEqualScaleAbout(3, {7, 7, 10}), {0, 0, 20}},
               {bx_.TransfCreateTranslation({1, 2, 3}), {0, 0, 0}}};
  for (const auto& c : cases) {
    KernelTag translation = 0;
    ASSERT_TRUE(bx_.TransfScaleToTranslationForEntity(c.transf, top, translation));
    Vec moved;
    // The origin is what gets transformed, so the result is the translation itself.
    bx_.VectorTransform(translation, moved);
    ExpectNear(c.expected, moved);
  }
}

TEST_F(KernelShapes, MirroringATransformMirrorsWhatItDoes) {
  KernelTag mirrored = 0;
  const Xform motion({GetZAxisDir(), 0.5}, {1, 2, 3});
  bx_.TransfMirrorInPlane(bx_.TransfCreate(motion), {4, 0, 0}, GetXAxisDir(), mirrored);
  const auto mirror = [](const Vec& p) { return Vec{8 - p.x, p.y, p.z}; };
  Vec moved = {3, 5, 7};
  // A reflection undoes itself, so the mirrored motion is reflect, move, reflect. In the plane x =
  // 4 the point (3, 5, 7) first goes to (5, 5, 7). This has to be worked out before
  // VectorTransform overwrites moved in place.
  const Vec expected = mirror(motion * mirror(moved));
  bx_.VectorTransform(mirrored, moved);
  ExpectNear(expected, moved);
}

TEST_F(KernelShapes, RoundThingsGrowButDoNotVanish) {
  const KernelTag circle = bx_.CircleCreate({1, 0, 0}, GetZAxisDir(), 2);
  // The change is added to the radius 2, and the scale is the new radius over the old: 4 / 2 = 2
  // and 1 / 2 = 0.5. A change of -2 would leave nothing, so a tiny scale comes back instead of
  // zero.
  const struct { double change, scale; } cases[] = {{2, 2}, {-1, 0.5}, {-2, 5e-7}};
  for (const auto& c : cases) {
    double scale = 0;
    EXPECT_TRUE(bx_.TransfClassify(bx_.TransfCreateEqualScale(circle, c.change), scale));
    EXPECT_NEAR(c.scale, scale, 1e-12);
  }
  // A radius below zero cannot be reached by scaling, and the answer is the null tag.
  EXPECT_EQ(0, bx_.TransfCreateEqualScale(circle, -3));
}

TEST_F(KernelShapes, WiresRunOnOrTurn) {
  const Vec3 points[] = {{0, 0, 0}, {10, 0, 0}, {20, 0, 0}, {20, 10, 0}};
  const KernelTag wire = MakeWire(points, false);
  const KernelTag first = EdgeAt(wire, {5, 0, 0});
  const KernelTag second = EdgeAt(wire, {15, 0, 0});
  const KernelTag third = EdgeAt(wire, {20, 5, 0});
  const KernelTag joint = VertexAt(wire, {10, 0, 0});
  const KernelTag corner = VertexAt(wire, {20, 0, 0});
  EXPECT_TRUE(bx_.EdgesAreTangentAtVertex(joint, first, second, 1e-6, true));
  EXPECT_FALSE(bx_.EdgesAreTangentAtVertex(corner, second, third, 1e-6, false));
  EXPECT_TRUE(bx_.EdgeHasFreeEnd(first));
  EXPECT_FALSE(bx_.EdgeHasFreeEnd(second));
  // The joint has two edges, so it is neither an end nor a branch; only the start of the wire is
  // reported.
  EXPECT_EQ(KernelTags{VertexAt(wire, {0, 0, 0})}, bx_.EdgeGetEndOrBranchVertices(first));
  EXPECT_TRUE(bx_.EdgesShareSingleShell(first, third));
  EXPECT_TRUE(QORBody::FromTag(wire).IsWireBody());
  EXPECT_TRUE(QORBody::FromTag(wire).Check());
}

TEST_F(KernelShapes, PlanesMeetInALine) {
  const KernelTag floor = bx_.PlaneCreate({0, 0, 2}, GetZAxisDir());
  const KernelTag wall = bx_.PlaneCreate({3, 0, 0}, GetXAxisDir());
  SurfaceIntersections found;
  ASSERT_TRUE(bx_.SurfacesIntersect(floor, wall, found));
  ASSERT_EQ(1u, found.curves.size());
  GeometryDefinition line;
  EXPECT_EQ(EntityClass::Line, bx_.EntityGetGeometryDefinition(found.curves[0].curve, line));
  EXPECT_TRUE(AreDirsParallel(GetYAxisDir(), line.axis));
  // Any point of the line may serve as its position, so y is left unchecked.
  EXPECT_NEAR(3, line.position.x, 1e-8);
  EXPECT_NEAR(2, line.position.z, 1e-8);

  std::vector<Vec> points;
  std::vector<UV> parameters;
  const KernelTag ray = bx_.LineCreate({1, 1, 0}, GetZAxisDir());
  EXPECT_TRUE(bx_.SurfaceIntersectCurve(ray, floor, {0, 10}, points, parameters));
  ASSERT_EQ(1u, points.size());
  ExpectNear({1, 1, 2}, points[0]);
}

TEST_F(KernelShapes, SamplesReachBeyondACurve) {
  const KernelTag line = bx_.LineCreate({}, GetXAxisDir());
  // The line starts at the origin and runs along x, so a parameter is also the x of its point, and
  // the ends of the interval must appear as the first and last samples.
  const Interval beyond = {-600, 600};
  std::vector<Vec> points;
  std::vector<double> parameters;
  ASSERT_GT(bx_.CurveOutputVectors(line, 0, 0, 50, &beyond, points, &parameters), 2);
  ASSERT_EQ(points.size(), parameters.size());
  ExpectNear({-600, 0, 0}, points.front());
  ExpectNear({600, 0, 0}, points.back());
  EXPECT_TRUE(std::ranges::is_sorted(parameters));
}
