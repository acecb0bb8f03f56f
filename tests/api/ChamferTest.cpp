/*
 * Labels, finds and edits chamfers through the hosted slots, on the fixture HostedOptions under
 * another name. Labels are descriptions attached to a face: they can be made on a plain block,
 * identified again and deleted. Editing starts from descriptions that were found, whose sizes are
 * changed and sent back as whole chains. The expected edges and volumes are worked out from the
 * cross-section of each body, so a change to a shape must be carried into its numbers.
 */
#include <cmath>
#include <numbers>

#include "HostedOptions.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Features.h"
#include "host/slots/Chamfer.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/Replace.h"
#include "support/CutBlocks.h"
#include "support/Turned.h"

using namespace QOR;

using HostedChamfer = HostedOptions;

// The side of a plain block is labelled as if it were a chamfer between top and bottom, so the
// description is judged and not the shape. Missing or zero sizes give NotFound, while a face named
// as its own under gives Failed. A vertex chamfer needs neither sizes nor orientations.
TEST_F(HostedChamfer, IsMadeOfAWholeDescriptionOnly) {
  const Array<ChamferOrientationType> sides = {ChamferOrientationTypeFirst, ChamferOrientationTypeSecond};
  const struct {
    const char* what;
    Array<Array<int>> unders;
    Array<double> params;
    Array<ChamferOrientationType> orientations;
    int type;
    ResultType result;
  } cases[] = {
      {"no unders", {}, {5, 5}, {}, ChamferTypeFaceOffset, ResultTypeNotFound},
      {"no size", {{top}, {bottom}}, {}, sides, ChamferTypeFaceOffset, ResultTypeNotFound},
      {"one side unsaid", {{top}, {bottom}}, {5, 5}, {sides[0]}, ChamferTypeEdgeOffset, ResultTypeNotFound},
      {"no such type", {{top}, {bottom}}, {5, 5}, sides, 4, ResultTypeNotFound},
      {"a face under itself", {{top}, {side}}, {5, 5}, sides, ChamferTypeEdgeOffset, ResultTypeFailed},
      {"without a size", {{top}, {bottom}}, {0, 5}, sides, ChamferTypeEdgeOffset, ResultTypeNotFound},
      {"of two sizes", {{top}, {bottom}}, {4, 5}, sides, ChamferTypeEdgeOffset, ResultTypeSuccess},
      {"at a vertex", {{top}, {bottom}}, {}, {}, ChamferTypeVertex, ResultTypeSuccess},
  };
  for (const auto& c : cases) {
    ChamferData chamfer;
    chamfer.chamferFace = side;
    chamfer.unders = c.unders;
    chamfer.params = c.params;
    chamfer.orientations = c.orientations;
    chamfer.chamferType = ChamferType(c.type);
    part.Call(slot::MakeChamfer, chamfer);
    EXPECT_EQ(c.result, part.Result()) << c.what;
    EXPECT_EQ(c.result == ResultTypeSuccess, VOVERAD019::KYMUtils::IdentifyChamfers(kNewestVersion, side)) << c.what;
    // Clears the face for the next case. Without it a label from a successful case would make a
    // later refusal look like a success.
    part.Call(slot::DeleteChamferLabels, side);
  }
}

TEST_F(HostedChamfer, IsIdentifiedByItsLabel) {
  ChamferData chamfer;
  chamfer.chamferFace = side;
  chamfer.unders = {{top}, {bottom}};
  chamfer.params = {4, 5};
  chamfer.orientations = {ChamferOrientationTypeSecond, ChamferOrientationTypeSecond};
  chamfer.chamferType = ChamferTypeEdgeOffset;
  part.Call(slot::MakeChamfer, chamfer);
  const int options = part.Call(slot::CreateIdentifyChamfersOptions);
  const struct {
    const char* what;
    Array<int> faces;
    int type;
    int count;
    ResultType result;
  } cases[] = {
      {"itself", {top, side}, ChamferIdentifyTypeOwn, 1, ResultTypeSuccess},
      {"its chain", {side}, ChamferIdentifyTypeFirstChain, 1, ResultTypeSuccess},
      {"what rests on an under", {top}, ChamferIdentifyTypeDependent, 1, ResultTypeSuccess},
      {"an under", {top}, ChamferIdentifyTypeOwn, 0, ResultTypeSuccess},
      {"what rests on it", {side}, ChamferIdentifyTypeDependent, 0, ResultTypeSuccess},
      {"no such question", {side}, 4, 0, ResultTypeNotFound},
  };
  for (const auto& c : cases) {
    Array<int> faces = c.faces;
    // Starts with one empty chain, so the cases that expect none also show that the output is
    // cleared.
    Array<Array<ChamferData>> chains = {{}};
    EXPECT_EQ(c.count, part.Call(slot::IdentifyChamfers, faces, ChamferIdentifyType(c.type), options, chains))
        << c.what;
    EXPECT_EQ(c.result, part.Result()) << c.what;
    ASSERT_EQ(c.count, chains.GetSize()) << c.what;
    if (c.count > 0) {
      EXPECT_EQ(chamfer.params, chains[0][0].params) << c.what;
    }
  }
  // Unlike IdentifyBlends, which takes 0 for its options, this call fails without them.
  Array<Array<ChamferData>> chains;
  Array<int> faces = {side};
  part.Call(slot::IdentifyChamfers, faces, ChamferIdentifyTypeOwn, 0, chains);
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "options are needed";
}

// From any of them all three are found, with the corner that ties them.
TEST_F(HostedChamfer, IsChainedByTheCornersBetweenThem) {
  const int block = MakeCutCorner();
  Array<Array<ChamferData>> chains;
  part.Call(slot::FindGeometricChamfers, part.Call(slot::CreateFindGeometricChamfersOptions), Array<int>{block},
            chains);
  ASSERT_EQ(1, chains.GetSize());
  // A copy, because chains is written again by each call in the loop below.
  const Array<ChamferData> all = chains[0];
  for (const ChamferData& chamfer : all) part.Call(slot::MakeChamfer, chamfer);
  const int options = part.Call(slot::CreateIdentifyChamfersOptions);
  for (const ChamferData& chamfer : all) {
    Array<int> faces = {chamfer.chamferFace};
    // The call counts chamfers and not chains: three cuts and their corner make 4, all in one
    // chain.
    EXPECT_EQ(4, part.Call(slot::IdentifyChamfers, faces, ChamferIdentifyTypeFirstChain, options, chains));
    EXPECT_EQ(1, chains.GetSize());
  }
}

// One side lies level, the other leans by 3 to 4, and the corner is cut by 5 along both. Then planes upright on the
// sides, 2 and 4 long, meet over the edges of the cut. On a cone each size is how far the edge across lies away.
TEST_F(HostedChamfer, IsEditedByTheSizesThatAreFound) {
  // Take the outer corner at (100, 20). The cut starts 5 back on each side, at (95, 20) and (97,
  // 16). The cosine between the sides is 0.6 and the sine 0.8, so sizes 2 on the level side and 4
  // on the leaning one put the edges at (4 + 2 * 0.6) / 0.8 = 6.5 and (2 + 4 * 0.6) / 0.8 = 5.5.
  const struct {
    const char* what;
    int body;
    double x, y;  // of the corner, which is 20 high
    int way;      // along x, in which the sides go from there
    double onLevel, onLeaning;
  } cases[] = {
      {"outer", MakeProfile({{0, 0}, {85, 0}, {97, 16}, {95, 20}, {0, 20}}), 100, 30, -1, 6.5, 5.5},
      {"inner", MakeProfile({{0, 0}, {70, 0}, {70, 20}, {55, 20}, {53, 24}, {65, 40}, {0, 40}}), 50, 30, 1, 6.5, 5.5},
      {"round", MakeTurned({{5, 0}, {17, 16}, {15, 20}}), 20, 0, -1, 4, 2},
  };
  const int find = part.Call(slot::CreateFindGeometricChamfersOptions),
            edit = part.Call(slot::CreateEditChamfersOptions);
  part.Call(slot::FindGeometricChamfersOptionsSetOffsetChamferType, find, ChamferTypeFaceOffset);
  for (const auto& c : cases) {
    Array<Array<ChamferData>> chains;
    ASSERT_EQ(1, part.Call(slot::FindGeometricChamfers, find, Array<int>{c.body}, chains)) << c.what;
    // Sending back the sizes just as they were found must change nothing, which shows that finding
    // and editing measure alike.
    const std::string before = Dump(c.body);
    part.Call(slot::EditChamfers, chains, edit);
    EXPECT_EQ(before, Dump(c.body)) << c.what;

    const Vec3 corner{c.x, c.y, 20}, level{1.0 * c.way, 0, 0}, leaning{0.6 * c.way, 0, 0.8 * c.way};
    // Either side may come first in unders, and params follow that order. The probe lies 10 from
    // the corner, beyond the cut of 5, so it hits the level face itself.
    const bool isLevelFirst = chains[0][0].unders[0][0] == FaceAt(c.body, corner + level * 10);
    chains[0][0].params = isLevelFirst ? Array<double>{2, 4} : Array<double>{4, 2};
    part.Call(slot::EditChamfers, chains, edit);
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << c.what;
    EXPECT_NO_THROW(EdgeAt(c.body, corner + level * c.onLevel)) << c.what;
    EXPECT_NO_THROW(EdgeAt(c.body, corner + leaning * c.onLeaning)) << c.what;
  }
}

// As other systems write a countersink: who names one half means both.
TEST_F(HostedChamfer, IsEditedWithItsOtherHalf) {
  const int options = part.Call(slot::CreateIdentifyChamfersOptions);
  // The plate carries no labels, so without this option its countersink would not be identified.
  part.Call(slot::IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers, options, true);
  for (const double y : {26, 34}) {
    const int plate = InHalves(MakePlate({.holes = {{50, 30, 2, 3}}}));
    // At z = 19 the cone is 4 from the axis at y = 30, so y = 26 and y = 34 each hit a different
    // half.
    Array<int> half{FaceAt(plate, {50, y, 19})};
    Array<Array<ChamferData>> chains;
    ASSERT_EQ(1, part.Call(slot::IdentifyChamfers, half, ChamferIdentifyTypeOwn, options, chains));
    chains[0][0].params = {2, 2};
    const double before = Volume(plate);
    part.Call(slot::EditChamfers, chains, part.Call(slot::CreateEditChamfersOptions));
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << y;
    // The sink was 3 deep and opened from radius 2 to 5. Now it is 2 deep and opens to 4, with 1
    // more of the plain hole of radius 2 below, which is the 4 * pi. The gain is 39 pi - 18.67 pi
    // - 4 pi, about 51.3, and half of that if one half were left behind.
    EXPECT_NEAR(Frustum(2, 5, 3) - Frustum(2, 4, 2) - 4 * std::numbers::pi, Volume(plate) - before, 1e-6) << y;
  }
}

// However its label measures it, that stays when the faces beneath lean towards each other.
TEST_F(HostedChamfer, KeepsTheSizesOfItsLabel) {
  const double lean = 0.2, corner = std::numbers::pi / 2 + lean, right = std::numbers::pi / 4, size = 5;
  // By the law of sines in the triangle that is cut off: 5 lies on the top, with 45 degrees beside
  // it, and the leaning side gets about 6.40.
  const double besideAngle = size * std::sin(right) / std::sin(std::numbers::pi - corner - right);
  const struct {
    ChamferType type;
    double second, onTop, onSide;
  } cases[] = {
      {ChamferTypeFaceOffset, size, size * std::tan(right - lean / 2), size * std::tan(right - lean / 2)},
      {ChamferTypeEdgeOffset, size, size, size},
      {ChamferTypeEdgeAngle, right, size, besideAngle},
  };
  for (const auto& c : cases) {
    const int body = MakeChamferBlock(size), leaning = FaceAt(body, {100, 30, 5});
    ChamferData chamfer;
    chamfer.chamferFace = FaceAt(body, {97.5, 30, 17.5});
    chamfer.unders = {{TopFace(body)}, {leaning}};
    chamfer.params = {size, c.second};
    chamfer.orientations = {ChamferOrientationTypeSecond, ChamferOrientationTypeSecond};
    chamfer.chamferType = c.type;
    part.Call(slot::MakeChamfer, chamfer);
    const int plane =
        VOVERAD019::BXUtils().PlaneCreate({100, 0, 0}, VOVERAD019::Dir(std::cos(lean), 0, std::sin(lean)));
    part.Call(slot::ReplaceFaces, Array<int>{leaning}, Array<int>{plane}, Array<int>{1}, 0);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    // The block's section is 100 * 20 = 2000. The leaning side takes off a triangle 20 high and 20
    // * tan(lean) wide, and the chamfer takes another with the angle corner between its two sides.
    const double section = 2000 - 200 * std::tan(lean) - c.onTop * c.onSide * std::sin(corner) / 2;
    EXPECT_NEAR(60 * section, Volume(body), 1e-6) << c.type;
  }
}
