#include "HostedOptions.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Features.h"
#include "host/slots/Chamfer.h"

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
