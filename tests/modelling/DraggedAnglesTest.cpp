// Angles that the host changes turn their ends about the line in which these meet.

#include <gtest/gtest.h>

#include "api/HostedEdit.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"
#include "host/slots/Relation.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

// The corner between the two ends is cut out, so that neither has an edge there.
int MakeNotched() { return MakeProfile({{10, 0}, {100, 0}, {100, 30}, {0, 30}, {0, 10}, {10, 10}}); }

}  // namespace

TEST(DraggedAngles, TurnAboutTheCommonLine) {
  HostedEdit edit(MakeNotched);
  InteractionHandle& part = edit.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const auto referTo = [&](const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(edit.body, place), 0); };
  const int bottom = referTo({50, 30, 0});
  const int angle = part.Call(slot::CreateRelation, RelationTypePlanarAngle,
                              Array<int>{referTo({0, 30, 20}), bottom, referTo({50, 0, 20})});
  ASSERT_NE(0, angle) << part.Result();
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{bottom});
  const double start = part.Call(slot::RelationGetValue, angle);
  part.Call(slot::OperationSetDragRelationValue, angle);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  const struct {
    double change, volume;
  } steps[] = {{0.1, 171591.968}, {-0.1, 176408.032}};
  for (const auto& [change, volume] : steps) {
    part.Call(slot::OperationStepDragRelationValue, angle, start + change);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    EXPECT_NEAR(volume, Volume(edit.body), 1e-3) << change;
  }
}
