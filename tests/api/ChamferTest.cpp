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

using namespace QOR;

using HostedChamfer = HostedOptions;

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
    Array<Array<ChamferData>> chains = {{}};
    EXPECT_EQ(c.count, part.Call(slot::IdentifyChamfers, faces, ChamferIdentifyType(c.type), options, chains))
        << c.what;
    EXPECT_EQ(c.result, part.Result()) << c.what;
    ASSERT_EQ(c.count, chains.GetSize()) << c.what;
    if (c.count > 0) {
      EXPECT_EQ(chamfer.params, chains[0][0].params) << c.what;
    }
  }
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
  const Array<ChamferData> all = chains[0];
  for (const ChamferData& chamfer : all) part.Call(slot::MakeChamfer, chamfer);
  const int options = part.Call(slot::CreateIdentifyChamfersOptions);
  for (const ChamferData& chamfer : all) {
    Array<int> faces = {chamfer.chamferFace};
    EXPECT_EQ(4, part.Call(slot::IdentifyChamfers, faces, ChamferIdentifyTypeFirstChain, options, chains));
    EXPECT_EQ(1, chains.GetSize());
  }
}

// However its label measures it, that stays when the faces beneath lean towards each other.
TEST_F(HostedChamfer, KeepsTheSizesOfItsLabel) {
  const double lean = 0.2, corner = std::numbers::pi / 2 + lean, right = std::numbers::pi / 4, size = 5;
  const double besideAngle = size * std::sin(right) / std::sin(std::numbers::pi - corner - right);
  const struct {
    ChamferType type;
    double second, onTop, onSide;
  } cases[] = {
      {ChamferTypeFaceOffset, size, size / std::sin(corner), size / std::sin(corner)},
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
    const double section = 2000 - 200 * std::tan(lean) - c.onTop * c.onSide * std::sin(corner) / 2;
    EXPECT_NEAR(60 * section, Volume(body), 1e-6) << c.type;
  }
}
