// What the relation-based find ties to a face that a host edits.

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/Operations.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "support/Turned.h"

using namespace QOR;
using kernel::kPi;

namespace {

// One part of a shaft gets wider. A plane through the axis mirrors each part in the others.
TEST(FoundSymmetries, TieSizesOnlyWhenTheseWereCompared) {
  // The three parts of the shaft are 40 long each and follow one another along z.
  const double start[] = {10, 15, 10};
  const struct {
    bool isExact;
    int driven;
    std::vector<double> radii;
  } cases[] = {{false, 1, {10, 17, 10}}, {false, 0, {12, 15, 10}}, {true, 0, {12, 15, 12}}};
  // Where radii are not compared exactly, the part that is driven changes by itself. Where they
  // are, the last part was found equal to the first, 10 and 10, and follows it to 12.
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.isExact << c.driven);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = MakeShaft({start[0], start[1], start[2]});
    const int middle = VOVERAD019::BXUtils().PlaneCreate({0, 0, 0}, {1, 0, 0});
    part.Call(slot::GeometryAddToBody, middle, body, 0LL);
    part.Call(slot::SetSymmetryPlanes, Array<int>{part.Call(slot::CreateReference, middle, 0)});
    part.Call(slot::SetSymmetryMatchExact, c.isExact);
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeSymmetric, FindGeometryTypeCylinderFull,
              FindGeometryTypeCylinderFull, 1);
    // On the wall in the middle of the driven part: part 1 has a radius of 15 and is met at (0,
    // 15, 60).
    const Vec3 place{0, start[c.driven], 40.0 * c.driven + 20};
    const int wall = part.Call(slot::CreateReference, FaceAt(body, place), 0);
    const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{wall});
    part.Call(slot::OperationSetDragRelationValue, radius);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, radius, c.radii[c.driven]);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    double volume = 0;
    // The sum of three cylinders, 40 long each, by the radii expected afterwards.
    for (const double each : c.radii) volume += 40 * kPi * each * each;
    EXPECT_NEAR(volume, Volume(body), 1e-4);
  }
}

// The edges between a fillet and its neighbours tie them where they are, and not to those of the part's other image.
TEST(FoundTangencies, HoldWithinOneImage) {
  for (const int images : {0, 1, 2}) {
    SCOPED_TRACE(images);
    HostedEdit edit([] { return MakeFilletBlock(5); });
    InteractionHandle& part = edit.part;
    int instance = 0;
    // Places the images 150 apart and keeps the last one. With no image, instance stays 0 and the
    // body is edited by itself.
    for (int i = 0; i < images; ++i) {
      Double4x4 place;
      place.m[0][3] = 150 * i;
      instance = part.Call(slot::CreateInstance, edit.body, place);
    }
    // A plane beside the fillet, and a fillet beside a fillet: both pairs can meet at an edge.
    for (const FindGeometryType face : {FindGeometryTypePlane, FindGeometryTypeCylinderPartial}) {
      part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, face, FindGeometryTypeCylinderPartial,
                2);
    }
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, edit.top, instance));
    ASSERT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 1.5}));
    // 100 x 60 x 21.5, less what a fillet of 5 takes from an edge 60 long. The same volume in
    // every round shows that the fillet went up with the top.
    EXPECT_NEAR(129000 - 60 * 25 * (1 - kPi / 4), Volume(edit.body), 1e-5);
  }
}

// Ties the top to the straight edges in its plane. These have to go with it and not hold it back:
// 100 x 60 x 25 = 150000.
TEST(FoundPlanes, MayHoldEdges) {
  HostedEdit edit;
  edit.part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane,
                 FindGeometryTypeLinearEdge, 1);
  edit.Select(edit.top);
  ASSERT_TRUE(StartLinearDrag(edit.part, {0, 0, 1})) << edit.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 0, 5}));
  EXPECT_NEAR(150000, Volume(edit.body), 1e-5);
}

}  // namespace
