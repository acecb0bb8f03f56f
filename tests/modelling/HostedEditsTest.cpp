#include <gtest/gtest.h>

#include <cmath>

#include "api/Hosted.h"
#include "host/Features.h"
#include "host/slots/Blend.h"
#include "host/slots/Chamfer.h"
#include "host/slots/Offset.h"

using namespace QOR;

TEST(HostedEdits, GiveFilletsAnotherRadius) {
  Hosted hosted;
  const int block = MakeFilletBlock(5), fillet = FaceAt(block, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  Array<Array<BlendData>> chains;
  ASSERT_EQ(1, hosted.part.Call(slot::IdentifyBlends, Array<int>{fillet}, BlendIdentifyTypeBlends, 0, chains));
  const struct {
    double radius;
    ResultType result;
    double volume;
  } cases[] = {
      {8, ResultTypeSuccess, 119175.929},
      {25, ResultTypeFailed, 119175.929},
      {5, ResultTypeSuccess, 119678.097},
      {1e-3, ResultTypeSuccess, 120000},
      {19.99, ResultTypeSuccess, 120000 - 60 * 19.99 * 19.99 * (1 - std::acos(-1) / 4)},
  };
  BlendData blend = chains[0][0];
  for (const auto& c : cases) {
    const std::string before = Dump(block);
    blend.SetBlendParameters({c.radius, c.radius});
    hosted.part.Call(slot::CreateBlends, Array<BlendData>{blend});
    EXPECT_EQ(c.result, hosted.part.Result()) << c.radius;
    EXPECT_NEAR(c.volume, Volume(block), 1e-2) << c.radius;
    EXPECT_EQ(c.result != ResultTypeSuccess, before == Dump(block)) << c.radius;
  }
}

TEST(HostedEdits, GiveChamfersOtherSizes) {
  Hosted hosted;
  const int block = MakeChamferBlock(5);
  ChamferData chamfer;
  chamfer.chamferFace = FaceAt(block, {97.5, 30, 17.5});
  chamfer.unders = {{TopFace(block)}, {FaceAt(block, {100, 30, 5})}};
  chamfer.params = {5, 5};
  chamfer.orientations = {ChamferOrientationTypeSecond, ChamferOrientationTypeSecond};
  chamfer.chamferType = ChamferTypeEdgeOffset;
  hosted.part.Call(slot::MakeChamfer, chamfer);
  ASSERT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_NEAR(119250, Volume(block), 1e-3);
  chamfer.params = {8, 8};
  hosted.part.Call(slot::EditChamfers, Array<Array<ChamferData>>{{chamfer}},
                   hosted.part.Call(slot::CreateEditChamfersOptions));
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_NEAR(118080, Volume(block), 1e-3);
}

TEST(HostedEdits, LayAFaceAtADistance) {
  Hosted hosted;
  const int block = MakePlate({.holes = {{30, 30, 5}}});
  const int top = TopFace(block), bottom = FaceAt(block, {80, 30, 0});
  const Array<Array<int>> moved = {{top}}, base = {{bottom}};
  const int options = hosted.part.Call(slot::CreateCreateOffsetOptions);
  hosted.part.Call(slot::CreateOffset, moved, base, Array<double>{25}, options);
  EXPECT_EQ(ResultTypeFailed, hosted.part.Result());
  EXPECT_NEAR(118429.204, Volume(block), 1e-3);
  hosted.part.Call(slot::CreateOffset, moved, base, Array<double>{-25}, options);
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_NEAR(148036.505, Volume(block), 1e-3);
  hosted.part.Call(slot::CreateOffset, moved, base, Array<double>{-25}, 1 << 30);
  EXPECT_EQ(ResultTypeNotFound, hosted.part.Result());
}
