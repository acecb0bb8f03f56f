/*
 * Steps one staged drag of a drilled plate's top face through several heights, checking after each
 * update the volume and that the reference still finds the top, then aborts and expects the first
 * dump again.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "api/HostedEdit.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/Stepping.h"

using namespace QOR;

TEST(HostedDrags, MoveTheModelStepByStep) {
  HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5}}}); });
  InteractionHandle& part = edit.part;
  const int reference = edit.Select(edit.top);
  const std::string before = Dump(edit.body);
  ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  for (const double height : {25.0, 27.0, 32.0, 25.0}) {
    // Heights are absolute, not added up: 27 and then 32 gives a plate 32 high.
    const double position[] = {57, 31, height};
    part.Call(slot::OperationStepDragLinear, position);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << height;
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_NEAR((6000 - 25 * std::acos(-1)) * height, Volume(edit.body), 1e-5) << height;
    EXPECT_EQ(TopFace(edit.body), part.Call(slot::ReferenceGetEntity, reference));
  }
  part.Call(slot::OperationAbort);
  EXPECT_EQ(before, Dump(edit.body));
}
