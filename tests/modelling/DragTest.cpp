/*
 * Runs staged drags of faces and fillet radii on small solids and compares the resulting volumes
 * with closed formulas. A test names what is dragged, configures and starts the operation, then
 * pairs a step with an update and measures the body. Steps give a place or a radius counted from
 * the start, not from the step before, so one formula serves whatever order they come in. Dumps
 * taken before and after show whether an abort, a preview or a return to the first value leaves
 * the body exactly as it was.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/Array.h"
#include "host/slots/Debug.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "modelling/OpenShell.h"
#include "support/Kernel.h"

using namespace QOR;

namespace {

// Rounds the three edges that meet at the corner (100, 0, 20), all with a radius of 3.
int MakeRoundCorner() {
  const int block = MakeBlock();
  EXPECT_TRUE(RoundEdges(block, {{100, 30, 20}, {50, 0, 20}, {100, 0, 10}}, 3));
  return block;
}

// All upright edges are round, then the edges of the top.
int MakeRoundPad() {
  const int block = MakeBlock();
  EXPECT_TRUE(RoundEdges(block, {{0, 0, 10}, {100, 0, 10}, {100, 60, 10}, {0, 60, 10}}, 10));
  // The uprights come first because the top then has arcs of radius 10 at its corners, which the
  // second call names by their middles. Such a middle lies 10 * (1 - 0.7071) = 2.93 from both
  // sides, so far is 97.07 and back is 57.07.
  const double near = 10 * (1 - std::sqrt(0.5)), far = 100 - near, back = 60 - near;
  EXPECT_TRUE(RoundEdges(block,
                         {{50, 0, 20},
                          {100, 30, 20},
                          {50, 60, 20},
                          {0, 30, 20},
                          {near, near, 20},
                          {far, near, 20},
                          {near, back, 20},
                          {far, back, 20}},
                         3));
  return block;
}

}  // namespace

// A side or the top moves there and back; what is round stays round, so the body grows by a slice of its section.
TEST(StagedDrag, KeepsFillets) {
  const struct {
    const char* what;
    int (*make)();
    Vec3 face, way;
  } cases[] = {
      {"side at a round corner", MakeRoundCorner, {100, 30, 10}, {1, 0, 0}},
      {"top at a round corner", MakeRoundCorner, {50, 30, 20}, {0, 0, 1}},
      {"side of a round pad", MakeRoundPad, {100, 30, 10}, {1, 0, 0}},
      {"top of a round pad", MakeRoundPad, {50, 30, 20}, {0, 0, 1}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = c.make();
    const std::string before = Dump(body);
    const double volume = Volume(body);
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(body, c.face), 0));
    // Both the distance and the returned change of volume count from the start, so a step does not
    // add to the one before.
    const auto stepTo = [&](double distance) {
      const double place[] = {c.way.x * distance, c.way.y * distance, c.way.z * distance};
      part.Call(slot::OperationStepDragLinear, place);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << distance;
      return Volume(body) - volume;
    };
    const double start[] = {0, 0, 0}, way[] = {c.way.x, c.way.y, c.way.z};
    part.Call(slot::OperationSetDragLinear, start, way, start);
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    const double slice = stepTo(1);
    // A side has nearly 60 * 20 = 1200 of section and the top nearly 100 * 60 = 6000, less what
    // the fillets take.
    EXPECT_GT(slice, 1000);
    EXPECT_NEAR(-5 * slice, stepTo(-5), 1e-4);
    // A side gains about 0.12 here, far more than the tolerance, so an update that ignored so
    // small a step would show.
    EXPECT_NEAR(1e-4 * slice, stepTo(1e-4), 1e-4);
    EXPECT_NEAR(50 * slice, stepTo(50), 1e-3);
    part.Call(slot::OperationAbort);
    EXPECT_EQ(before, Dump(body));
  }
}

// A fillet of a shell, open below with walls of 2. The inner one follows, and comes back after it was gone.
TEST(StagedDrag, ChangesARadiusOfAShell) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeFilletBlock(5), fillet = FaceAt(block, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  ASSERT_TRUE(HollowFromBelow(block));
  const std::string before = Dump(block);
  part.Call(slot::OperationSetDragBlendRadius, Array<int>{fillet});
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  for (const double radius : {8.0, 1.0, 2.5, 5.0}) {
    part.Call(slot::OperationStepDragBlendRadius, radius);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << radius;
    // The inner fillet shares its centre with the outer one and is smaller by the wall: 8 gives 6,
    // while 1 gives 0, a sharp edge. A fillet takes radius * radius * cut from its section, the
    // square corner less a quarter of a circle.
    const double inner = std::max(radius - 2, 0.0), cut = 1 - std::acos(-1) / 4;
    // For a radius of 8 the outside is 119175.9 and the cavity 96335.4, which leaves 22840.6.
    const double outside = 120000 - 60 * radius * radius * cut, inside = 96 * 56 * 18 - 56 * inner * inner * cut;
    EXPECT_NEAR(outside - inside, Volume(block), 1e-5) << radius;
  }
  // The loop ends on the radius the block was made with, so the dumps agree without an abort. Keep
  // 5.0 last.
  EXPECT_EQ(before, Dump(block));
}

// The other side of the wall and the faces beside both go along.
TEST(StagedDrag, MovesARoundCornerOfAShell) {
  HostedEdit edit([] { return MakeFilletBlock(5); });
  ASSERT_TRUE(HollowFromBelow(edit.body));
  edit.Select(FaceAt(edit.body, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0}));
  for (const double way : {3, -2}) {
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {way, 0, 0}));
    const double cut = 1 - std::acos(-1) / 4;
    // The radii stay 5 outside and 3 inside while both lengths change: a way of 3 gives 123278.1 -
    // 99683.8 = 23594.3.
    const double outside = (100 + way) * 1200 - 60 * 25 * cut, inside = (96 + way) * 56 * 18 - 56 * 9 * cut;
    EXPECT_NEAR(outside - inside, Volume(edit.body), 1e-5) << way;
  }
}

// A host that only looks reads what would happen; the model stays.
TEST(StagedDrag, TellsWhatItWouldDo) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeFilletBlock(3), top = TopFace(block), side = FaceAt(block, {100, 30, 5});
  const int fillet = FaceAt(block, {97 + 3 * std::sqrt(0.5), 30, 17 + 3 * std::sqrt(0.5)});
  const std::string before = Dump(block);
  part.Call(slot::SetPreviewMode, PreviewModeAlways);
  // The radius starts at -1, so that the 0 expected below must have been written by the call.
  double transform[4][4], radius = -1;

  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, top, 0));
  const double start[] = {0, 0, 0}, up[] = {0, 0, 1}, end[] = {0, 0, 5};
  part.Call(slot::OperationSetDragLinear, start, up, start);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragLinear, end);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  EXPECT_TRUE(part.Call(slot::DebugIsEntityTransformed, top, transform));
  // The last column holds the shift, and row 2 is z.
  EXPECT_DOUBLE_EQ(5, transform[2][3]);
  EXPECT_FALSE(part.Call(slot::DebugIsEntityTransformed, side, transform));
  EXPECT_TRUE(part.Call(slot::DebugIsEntityReblended, fillet, radius));
  EXPECT_EQ(0, radius) << "it keeps its own";
  part.Call(slot::OperationAbort);
  part.Call(slot::OperationClear);

  part.Call(slot::OperationSetDragBlendRadius, Array<int>{fillet});
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragBlendRadius, 8.0);
  part.Call(slot::OperationUpdate);
  EXPECT_TRUE(part.Call(slot::DebugIsEntityReblended, fillet, radius));
  EXPECT_DOUBLE_EQ(8, radius);
  EXPECT_EQ(before, Dump(block));
}

// One of three fillets at a corner grows: the other two run round it.
TEST(StagedDrag, ChangesOneRadiusAtACorner) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeRoundCorner();
  const double near = 3 * (1 - std::sqrt(0.5)), cut = 1 - std::acos(-1) / 4;
  const std::string before = Dump(block);
  part.Call(slot::OperationSetDragBlendRadius, Array<int>{FaceAt(block, {100 - near, 30, 20 - near})});
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  // 3.001 is hardly more than the radius of the other two, so the corner stops being one of equal
  // radii by the smallest margin.
  for (const double radius : {3.001, 8.0, 4.0}) {
    part.Call(slot::OperationStepDragBlendRadius, radius);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << radius;
    // The middle of what a small fillet takes away goes round in a quarter of a circle.
    const double middle = radius - 3 * (10 - std::acos(-1) * 3) / (12 - std::acos(-1) * 3);
    const double path = (100 - radius) + (20 - radius) + middle * std::acos(0);
    // For a radius of 8 the path is 92 + 12 + 7.33 * 1.5708 = 115.5, and the volume 118952.8.
    EXPECT_NEAR(120000 - cut * (60 * radius * radius + 9 * path), Volume(block), 1e-4) << radius;
  }
  part.Call(slot::OperationStepDragBlendRadius, 25.0);
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, part.Call(slot::OperationUpdate)) << "the block is thinner";
  // The step before had changed the body to a radius of 4. The step that fails leaves the starting
  // shape, not that one.
  EXPECT_EQ(before, Dump(block));
}

// A fillet that outgrew the others at its corner can come back to them.
TEST(StagedDrag, GivesAFilletTheRadiusOfTheOthersAgain) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeRoundCorner(),
            fillet = FaceAt(block, {100 - 3 * (1 - std::sqrt(0.5)), 30, 20 - 3 * (1 - std::sqrt(0.5))});
  const double before = Volume(block);
  // Both radii are whole operations with an end and a clear, so the second starts from a body that
  // really has the 6. The same face tag has to serve both.
  for (const double radius : {6.0, 3.0}) {
    part.Call(slot::OperationSetDragBlendRadius, Array<int>{fillet});
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragBlendRadius, radius);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << radius;
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    // Holds in both directions: the volume must differ after 6 and must be the first one again
    // after 3.
    EXPECT_EQ(radius == 3, std::abs(Volume(block) - before) < 1e-5) << radius;
  }
}
