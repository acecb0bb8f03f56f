/*
 * Asks a ChamferFinder about faces and edges of bodies built to known sizes and compares the
 * optional record it answers with: the entities on either side, the sizes, the type and the
 * orientation. Faces and edges are named by points on them, so the coordinates in the tables are
 * worked out from the profiles of the bodies. Records from the table of faces go back into
 * ChamferIsValid, which has to accept what the finder itself has made.
 */
#include "features/chamfers/ChamferFinder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/Answers.h"
#include "adaptors/RoundedProfile.h"
#include "host/Result.h"
#include "kernel/bx.h"
#include "support/CutBlocks.h"
#include "support/Interaction.h"
#include "support/Turned.h"

using namespace VOVERAD019;

namespace {

using Tags = std::vector<int>;

// A block whose upright edge at (100, 0) is round by 5. The cut of 5 along its top runs round there as a cone.
int MakeCutAroundFillet() {
  using namespace kernel;
  // Tip is where the cut ends on the top; front and side are the ends of the arc below it. Corners
  // run anticlockwise as seen from outside, so two faces that meet run along their common edge in
  // opposite directions.
  const Vec3 up{0, 0, 1}, tip{95, 5, 20}, front{95, 0, 15}, side{100, 5, 15};
  NetBuilder builder(BX::BodyType::Solid);
  for (const std::vector<Vec3>& corners :
       std::vector<std::vector<Vec3>>{{{0, 5, 20}, tip, {95, 60, 20}, {0, 60, 20}},
                                      {{100, 5, 0}, {100, 60, 0}, {100, 60, 15}, side},
                                      {{0, 0, 0}, {95, 0, 0}, front, {0, 0, 15}},
                                      {tip, side, {100, 60, 15}, {95, 60, 20}},
                                      {{0, 0, 15}, front, tip, {0, 5, 20}},
                                      {{0, 60, 0}, {0, 60, 20}, {95, 60, 20}, {100, 60, 15}, {100, 60, 0}},
                                      {{0, 0, 0}, {0, 0, 15}, {0, 5, 20}, {0, 60, 20}, {0, 60, 0}}}) {
    builder.Polygon(corners);
  }
  // Angle 0 is in front and a quarter turn leads to the side, from (95, 0) to (100, 5). Each
  // height is run once forwards and once backwards, by the two faces that share the arc.
  const auto arc = [&](double z, bool forward) {
    return builder.Along(MakeCircle(Frame({95, 5, z}, up, {0, -1, 0}), 5), {0, std::numbers::pi / 2}, forward);
  };
  const Vec3 lowFront{95, 0, 0}, lowSide{100, 5, 0};
  builder.Face(MakeCylinder(Frame({95, 5, 0}, up), 5), true,
               {{arc(0, true), builder.Straight(lowSide, side), arc(15, false), builder.Straight(front, lowFront)}});
  // The axis points down, since a cone widens along it: with radius 5 at height 15 and a slope of
  // 45 degrees it closes at height 20, right in the tip. So it meets the top in a single point,
  // and still the top has to be found as one of its unders.
  builder.Face(MakeCone(Frame({95, 5, 15}, -up), 5, std::numbers::pi / 4), true,
               {{arc(15, true), builder.Straight(side, tip), builder.Straight(tip, front)}});
  builder.Face(MakePlane(Frame({}, -up)), true,
               {{builder.Straight({0, 0, 0}, {0, 60, 0}), builder.Straight({0, 60, 0}, {100, 60, 0}),
                 builder.Straight({100, 60, 0}, lowSide), arc(0, false), builder.Straight(lowFront, {0, 0, 0})}});
  return builder.Commit();
}

class ChamferShapes : public testing::Test {
 protected:
  // The finder is made from the interaction, so that is declared first and destroyed last.
  const LiveInteraction interaction_;
  ChamferFinder finder_{*interaction_};
};

}  // namespace

TEST_F(ChamferShapes, AreMeasuredBetweenTheirUnders) {
  const int block = MakeChamferBlock(5);
  // Points are radius and height. The pin loses 4 of its radius over the last 3 of its height,
  // hence the sizes 3 and 4.
  const int pin = MakeTurned({{20, 0}, {20, 27}, {16, 30}}),
            funnel = MakeTurned({{20, 0}, {20, 20}, {30, 25}, {30, 40}});
  // The slant fills the inner corner at (40, 10), from 7 along the floor to 5 up the wall.
  const int bracket = MakeRoundedProfile({{0, 0}, {100, 0}, {100, 10}, {47, 10}, {40, 15}, {40, 50}, {0, 50}}, 60);
  const struct {
    const char* what;
    int face;
    Tags unders;
    QOR::ChamferType type;
    std::vector<double> sizes;  // none: no chamfer
    bool isFilled = false;
  } cases[] = {
      {"filled corner",
       FaceAt(bracket, {43.5, 30, 12.5}),
       {FaceAt(bracket, {80, 30, 10}), FaceAt(bracket, {40, 30, 40})},
       QOR::ChamferTypeEdgeOffset,
       {5, 7},
       true},
      {"cut edge",
       FaceAt(block, {97.5, 30, 17.5}),
       {TopFace(block), FaceAt(block, {100, 30, 10})},
       QOR::ChamferTypeEdgeOffset,
       {5, 5}},
      {"cut edge, offset faces",
       FaceAt(block, {97.5, 30, 17.5}),
       {TopFace(block), FaceAt(block, {100, 30, 10})},
       QOR::ChamferTypeFaceOffset,
       {5, 5}},
      {"end of a block", FaceAt(block, {50, 0, 10}), {}, QOR::ChamferTypeEdgeOffset, {}},
      {"rim of a pin",
       FaceAt(pin, {18, 0, 28.5}),
       {TopFace(pin), FaceAt(pin, {20, 0, 10})},
       QOR::ChamferTypeEdgeOffset,
       {3, 4}},
      {"rim of a pin, offset faces",
       FaceAt(pin, {18, 0, 28.5}),
       {TopFace(pin), FaceAt(pin, {20, 0, 10})},
       QOR::ChamferTypeFaceOffset,
       {3, 4}},
      {"cone between coaxial cylinders", FaceAt(funnel, {25, 0, 22.5}), {}, QOR::ChamferTypeEdgeOffset, {}},
  };
  for (const auto& c : cases) {
    const auto chamfer = finder_.FaceIsChamfer(c.face, c.type);
    EXPECT_EQ(!c.sizes.empty(), chamfer.has_value()) << c.what;
    if (!chamfer || c.sizes.empty()) continue;
    EXPECT_EQ(Sorted(c.unders), Sorted(chamfer->GetFlatUnders())) << c.what;
    // Which side comes first is not tested here, so the sizes are compared in ascending order.
    std::vector<double> sizes = chamfer->params;
    std::ranges::sort(sizes);
    ASSERT_EQ(2u, sizes.size()) << c.what;
    for (const int i : {0, 1}) EXPECT_NEAR(c.sizes[i], sizes[i], 1e-8) << c.what;
    EXPECT_EQ(c.isFilled ? QOR::ChamferOrientationTypeFirst : QOR::ChamferOrientationTypeSecond,
              chamfer->orientations[0])
        << c.what;
    ChamferDataUnit again = *chamfer;
    EXPECT_TRUE(finder_.ChamferIsValid(again)) << c.what;
  }
}

TEST_F(ChamferShapes, MeetInACornerThatIsOneAsWell) {
  const int body = MakeCutCorner();
  // The middle of the triangle between (95, 5, 20), (95, 0, 15) and (100, 5, 15), where the three
  // cuts end.
  const int corner = FaceAt(body, {290.0 / 3, 10.0 / 3, 50.0 / 3});
  const Tags cuts =
      Sorted({FaceAt(body, {97.5, 30, 17.5}), FaceAt(body, {50, 2.5, 17.5}), FaceAt(body, {97.5, 2.5, 5})});
  auto chamfer = finder_.FaceIsChamfer(corner, QOR::ChamferTypeEdgeOffset);
  ASSERT_TRUE(chamfer);
  EXPECT_EQ(QOR::ChamferTypeVertex, chamfer->chamferType);
  // Such a corner rests on the cuts around it, not on faces of the block, and has no sizes of its
  // own.
  EXPECT_EQ(cuts, Sorted(chamfer->GetFlatUnders()));
  EXPECT_TRUE(chamfer->params.empty());
  EXPECT_TRUE(finder_.ChamferIsValid(*chamfer));

  // What rests on the top: two cuts, and the corner over them.
  QOR::ResultType result = QOR::ResultTypeSuccess;
  const auto resting = finder_.IdentifyChamfers({TopFace(body)}, QOR::ChamferTypeEdgeOffset,
                                                QOR::ChamferIdentifyTypeDependent, {}, true, result);
  // The upright cut is left out, as it lies between front and right and ends below the top.
  EXPECT_EQ(3u, resting.size());
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
}

TEST_F(ChamferShapes, RunRoundCorners) {
  const int body = MakeCutAroundFillet();
  // At height 17.5 the cone has a radius of 2.5, and the point lies 45 degrees round, halfway
  // between front and side.
  const double across = 2.5 * std::sqrt(0.5);
  const auto cone = finder_.FaceIsChamfer(FaceAt(body, {95 + across, 5 - across, 17.5}), QOR::ChamferTypeEdgeOffset);
  ASSERT_TRUE(cone);
  const double out = 5 * std::sqrt(0.5);
  EXPECT_EQ(Sorted({TopFace(body), FaceAt(body, {95 + out, 5 - out, 5})}), Sorted(cone->GetFlatUnders()));
  ASSERT_EQ(2u, cone->params.size());
  for (const double size : cone->params) EXPECT_NEAR(5, size, 1e-8);
  const auto cut = finder_.FaceIsChamfer(FaceAt(body, {50, 2.5, 17.5}), QOR::ChamferTypeEdgeOffset);
  ASSERT_TRUE(cut);
  EXPECT_EQ(Sorted({TopFace(body), FaceAt(body, {50, 0, 5})}), Sorted(cut->GetFlatUnders()));
}

// The second edge of an open wire.
TEST_F(ChamferShapes, CutTheCornersOfDrawings) {
  // Sizes are measured from where the neighbours would meet. In the first case that is (15, 0), 5
  // from one end and 8 from the other, and as the second neighbour is 12 long against 10, its 8
  // comes first. Offsets are measured across the neighbours instead of along them, which swaps the
  // two. In the sharp corner the lines meet at (16, 0), 6 from (10, 0) and the root of 18 from
  // (13, 3).
  const struct {
    const char* what;
    std::vector<Vec3> corners;
    QOR::ChamferType type;
    std::vector<double> sizes;  // that on the longer neighbour first; none: no chamfer
  } cases[] = {
      {"a cut corner", {{0, 0, 0}, {10, 0, 0}, {15, 8, 0}, {15, 20, 0}}, QOR::ChamferTypeEdgeOffset, {8, 5}},
      {"its offsets", {{0, 0, 0}, {10, 0, 0}, {15, 8, 0}, {15, 20, 0}}, QOR::ChamferTypeFaceOffset, {5, 8}},
      {"a sharp corner",
       {{0, 0, 0}, {10, 0, 0}, {13, 3, 0}, {5, 11, 0}},
       QOR::ChamferTypeEdgeOffset,
       {std::sqrt(18), 6}},
      {"a step", {{0, 0, 0}, {10, 0, 0}, {15, 5, 0}, {30, 5, 0}}, QOR::ChamferTypeEdgeOffset, {}},
      {"a way back", {{0, 0, 0}, {10, 0, 0}, {15, 5, 0}, {15, -9, 0}}, QOR::ChamferTypeEdgeOffset, {}},
      {"one line in pieces", {{0, 0, 0}, {10, 0, 0}, {15, 0, 0}, {15, 20, 0}}, QOR::ChamferTypeEdgeOffset, {}},
      {"a line out of the plane", {{0, 0, 0}, {10, 0, 0}, {15, 5, 1}, {15, 20, 1}}, QOR::ChamferTypeEdgeOffset, {}},
      {"an end", {{0, 0, 0}, {10, 0, 0}, {15, 8, 0}}, QOR::ChamferTypeEdgeOffset, {}},
  };
  for (const auto& c : cases) {
    const int wire = MakeWire(c.corners, false);
    const auto chamfer = finder_.EdgeIsChamfer(EdgeAt(wire, 0.5 * (c.corners[1] + c.corners[2])), c.type);
    ASSERT_EQ(!c.sizes.empty(), chamfer.has_value()) << c.what;
    if (!chamfer) continue;
    EXPECT_EQ(ChamferDataUnit::EntityType::Edge, chamfer->entityType) << c.what;
    for (const int i : {0, 1}) EXPECT_NEAR(c.sizes[i], chamfer->params[i], 1e-12) << c.what;
  }
}
