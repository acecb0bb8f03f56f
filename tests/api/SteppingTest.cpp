// What a host can ask while an edit is staged.

#include <gtest/gtest.h>

#include <functional>

#include "HostedEdit.h"
#include "host/slots/Debug.h"
#include "host/slots/Drag.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Stepping.h"

using namespace QOR;

// Each case gives one kind of drag with the step and the question that belong to it, and the loop
// takes them all through the same course on one block: stage, configure, start, step, update,
// abort, clear. Aborting gives the model back, so the relation in the last case still finds its
// faces at z = 20 and z = 0.
TEST(StagedDrags, TellHowFarTheyAre) {
  // One target serves two cases. The line reads z, which goes from 20 to 7, and the plane reads y,
  // which goes from 2 at the corner to 5.
  const double origin[] = {0, 0, 0}, corner[] = {1, 2, 0}, along[] = {1, 0, 0}, there[] = {1, 5, 7};
  // The shift stands in the last column, so the 3 in the third row is a lift along z, read back as
  // transform[2][3].
  const double lifted[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 3}, {0, 0, 0, 1}};
  // Kept outside the table because the staging sets it and the step and the question read it
  // later, all by reference.
  int thickness = 0;
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const Array<int> top = {edit.top};
  const struct {
    const char* what;
    std::function<void()> stage, step;
    std::function<double()> ask;
    double before, after;
  } cases[] = {
      {"a line", [&] { edit.StageLinear(); }, [&] { part.Call(slot::OperationStepDragLinear, there); },
       [&] { return edit.Ask(slot::OperationGetDragDirection).z; }, 20, 7},
      {"a plane", [&] { part.Call(slot::OperationSetDragPlanar, corner, along, corner); },
       [&] { part.Call(slot::OperationStepDragPlanar, there); },
       [&] { return edit.Ask(slot::OperationGetDragDirection).y; }, 2, 5},
      {"an angle", [&] { part.Call(slot::OperationSetDragRotate, origin, along); },
       [&] { part.Call(slot::OperationStepDragRotate, 0.1); },
       [&] { return part.Call(slot::OperationGetDragValue, 0); }, 0, 0.1},
      {"a transform", [&] { part.Call(slot::OperationSetDragByTransform); },
       [&] { part.Call(slot::OperationStepDragByTransform, lifted); },
       [&] {
         double transform[4][4] = {};
         part.Call(slot::OperationGetDragTransform, transform);
         return transform[2][3];
       },
       0, 3},
      {"a size", [&] { part.Call(slot::OperationSetDragScaleValue, top, origin, 0); },
       [&] { part.Call(slot::OperationStepDragScaleValue, 1.5); },
       [&] { return part.Call(slot::OperationGetDragScaleValue); }, 1, 1.5},
      {"an offset", [&] { part.Call(slot::OperationSetDragOffsetValues, top, 0); },
       [&] {
         Array<double> offsets = {3};
         part.Call(slot::OperationStepDragOffsetValues, offsets);
       },
       [&] { return part.Call(slot::OperationGetDragValue, edit.top); }, 0, 3},
      {"a relation",
       [&] {
         Array<int> ends;
         // These are the top and the bottom of the block, so the distance starts at 20 and the
         // step takes it to 25.
         for (const double z : {20.0, 0.0}) {
           ends.Add(part.Call(slot::CreateReference, FaceAt(edit.body, {50, 30, z}), 0));
         }
         thickness = part.Call(slot::CreateRelation, RelationTypeDistance, ends);
         part.Call(slot::OperationSetDragRelationValue, thickness);
       },
       [&] { part.Call(slot::OperationStepDragRelationValue, thickness, 25.0); },
       [&] { return part.Call(slot::OperationGetDragValue, thickness); }, 20, 25},
  };
  // Made once, ahead of a loop that aborts and clears the operation after every case.
  edit.Select(edit.top);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    c.stage();
    ASSERT_EQ(ResultTypeSuccess, part.Result());
    // Staging alone neither configures nor solves, and configuring does not start. A host can tell
    // the three states apart by these questions.
    EXPECT_FALSE(part.Call(slot::OperationGetConfigured) || part.Call(slot::OperationGetSolveStatusAvailable));
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    EXPECT_TRUE(part.Call(slot::OperationGetConfigured) && part.Call(slot::OperationGetSolveStatusAvailable));
    EXPECT_FALSE(part.Call(slot::OperationGetStarted));
    part.Call(slot::OperationStart);
    EXPECT_TRUE(part.Call(slot::OperationGetStarted));
    EXPECT_NEAR(c.before, c.ask(), 1e-12);
    c.step();
    // The step hands over the new target, and the update carries it into the model. The answer is
    // checked after both.
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    EXPECT_NEAR(c.after, c.ask(), 1e-12);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    part.Call(slot::OperationAbort);
    part.Call(slot::OperationClear);
    // Once the operation is cleared there is nothing to measure. The number returned is ignored,
    // and only the result code counts.
    c.ask();
    EXPECT_EQ(ResultTypeNoOperation, part.Result());
  }
}

// A direct drag needs no configure or update call: begin, step and end suffice, and every step
// returns the update status itself.
TEST(DirectDrags, AreDoneStepByStep) {
  const double origin[] = {0, 0, 0}, along[] = {1, 0, 0}, there[] = {0, 0, 5};
  const double lifted[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 5}, {0, 0, 0, 1}};
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  edit.Select(edit.top);
  const int side = FaceAt(edit.body, {100, 30, 10});
  // The places come in by reference, so a point stays an array of three and a matrix one of four
  // by four, and one lambda serves both.
  const auto stepTo = [&](const auto& slot, const auto& place) { return part.Call(slot, place); };
  const struct {
    const char* what;
    std::function<void()> begin;
    std::function<UpdateStatus()> step;
    std::function<void()> end;
  } cases[] = {
      {"in a plane", [&] { part.Call(slot::DragPlanarStart, origin, along, origin); },
       [&] { return stepTo(slot::DragPlanarStep, there); }, [&] { part.Call(slot::DragPlanarEnd); }},
      {"by a transform",
       [&] {
         // The tag of this reference is kept nowhere, so only the drag still holds it when the
         // unused ones are destroyed.
         part.Call(slot::DragByTransformBeginAboutReference, part.Call(slot::CreateReference, side, 0));
         part.Call(slot::DestroyUnusedReferences);  // the drag uses it
       },
       [&] { return stepTo(slot::DragByTransformStep, lifted); }, [&] { part.Call(slot::DragByTransformEnd); }},
      {"by a transform that turns", [&] { part.Call(slot::DragRotateBegin); },
       [&] { return stepTo(slot::DragByTransformStep, lifted); }, [&] { part.Call(slot::DragByTransformEnd); }},
  };
  // The block measures 100 x 60 x 20. Every case lifts the top by 5 and adds 100 x 60 x 5 = 30000,
  // giving 150000, 180000 and 210000 in turn.
  double volume = 120000;
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // A step outside a drag must fail. From the second case on, this also shows that the end
    // before it really closed its drag.
    EXPECT_EQ(UpdateStatusFailed, c.step());
    EXPECT_EQ(ResultTypeNoDirectDrag, part.Result());
    c.begin();
    ASSERT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(UpdateStatusModelChanged, c.step());
    c.end();
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_NEAR(volume += 30000, Volume(edit.body), 1e-6) << "what the last step made stays";
  }
}

TEST(SolvedChanges, AreToldToAHostThatWantsThem) {
  for (const SolutionDataMode mode : {SolutionDataModeOff, SolutionDataModeOn}) {
    // Every mode gets a new plate, so neither the setting nor the changed radius reaches the next
    // round.
    HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5}}}); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetSolutionDataMode, mode);
    // The hole is centred at (30, 30) with radius 5, so x = 35 is a point on its wall.
    const int hole = FaceAt(edit.body, {35, 30, 10});
    const Array<int> wall = {part.Call(slot::CreateReference, hole, 0)};
    const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, wall);
    part.Call(slot::OperationSetDragRelationValue, radius);
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, radius, 6.0);
    ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));

    const bool isTold = mode == SolutionDataModeOn;
    Array<int> changed;
    // With the mode off the call answers false with ResultTypeNotFound and leaves the array empty.
    // With it on, the wall of the hole is the one entity reported.
    EXPECT_EQ(isTold, part.Call(slot::DebugGetChangedEntities, &changed));
    EXPECT_EQ(isTold ? ResultTypeSuccess : ResultTypeNotFound, part.Result());
    EXPECT_EQ(isTold ? Array<int>{hole} : Array<int>(), changed);
    bool hasNewRadius = false, hasNewMinorRadius = false;
    double newRadius = 0, newMinorRadius = 0, halfAngle = 0;
    EXPECT_EQ(isTold, part.Call(slot::DebugIsEntityRadiusChanged, hole, hasNewRadius, newRadius, hasNewMinorRadius,
                                newMinorRadius));
    // The drag took the radius from 5 to 6. Where nothing is told, the variable keeps its initial
    // 0.
    EXPECT_EQ(isTold ? 6 : 0, newRadius);
    // A cylinder has neither a minor radius nor a half angle, so both answers are no in either
    // mode.
    EXPECT_FALSE(hasNewMinorRadius || part.Call(slot::DebugIsEntityHalfAngleChanged, hole, halfAngle));
    // Whether relations hold can be asked in both modes, unlike the changes themselves.
    EXPECT_TRUE(part.Call(slot::DebugAreRelationsSatisfied));
    EXPECT_TRUE(part.Call(slot::DebugIsObjectSatisfied, radius));
  }
}
