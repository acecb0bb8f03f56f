/*
 * Drives edits through the slots of an interaction handle and reads Result() after the calls to
 * see which were accepted. HostedEdit supplies the part, its top face and the staging of a linear
 * drag, and the tests select that face before they stage. Result() speaks of the latest call, so
 * it is read before the next one is made.
 */
#include <gtest/gtest.h>

#include <functional>
#include <limits>

#include "HostedEdit.h"
#include "host/slots/Drag.h"
#include "host/slots/Operation.h"
#include "host/slots/Stepping.h"

using namespace QOR;

TEST(HostedOperations, AreStagedOneAtATime) {
  HostedEdit edit;
  edit.Ask(slot::OperationGetDirection);
  EXPECT_EQ(ResultTypeNoOperation, edit.part.Result());

  // The face selected here is the single entity that the staged drag has to report further down.
  edit.Select(edit.top);
  ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
  EXPECT_EQ(OperationTypeDragLinear, edit.part.Call(slot::OperationGetType));
  EXPECT_EQ(Position(50, 30, 20), edit.Ask(slot::OperationGetStagedPosition));
  EXPECT_EQ(Position(0, 0, 1), edit.Ask(slot::OperationGetDirection));
  Array<int> entities;
  edit.part.Call(slot::OperationGetEntities, entities);
  ASSERT_EQ(1, entities.GetSize());
  EXPECT_EQ(edit.top, entities[0]);

  // Both refusals leave the linear drag alone, but they differ: a second staged operation answers
  // AlreadyStaged, while a direct drag answers OperationStaged.
  const double axis[] = {0, 0, 0}, direction[] = {1, 0, 0};
  edit.part.Call(slot::OperationSetDragRotate, axis, direction);
  EXPECT_EQ(ResultTypeAlreadyStaged, edit.part.Result());
  EXPECT_EQ(OperationTypeDragLinear, edit.part.Call(slot::OperationGetType));
  edit.part.Call(slot::DragLinearStart, axis, direction, axis);
  EXPECT_EQ(ResultTypeOperationStaged, edit.part.Result());
}

// What each call answers before a configure.
TEST(HostedOperations, RefuseWhatComesTooEarly) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const double position[] = {50, 30, 25};
  // Each row holds one call and its two expected codes. A step of the staged kind goes from 29 to
  // 32 once a drag is staged, while the planar step stays at 29, as a staged linear drag does not
  // count for it.
  const struct {
    const char* what;
    std::function<void()> call;
    int withNothingStaged, staged;
  } cases[] = {
      {"start", [&] { part.Call(slot::OperationStart); }, 29, 32},
      {"step", [&] { part.Call(slot::OperationStepDragLinear, position); }, 29, 32},
      {"step of another kind", [&] { part.Call(slot::OperationStepDragPlanar, position); }, 29, 29},
      {"update", [&] { part.Call(slot::OperationUpdate); }, 29, 32},
      {"abort", [&] { part.Call(slot::OperationAbort); }, 29, 32},
      {"end", [&] { part.Call(slot::OperationEnd); }, 0, 0},
      {"reset of the configure", [&] { part.Call(slot::OperationResetConfigure); }, 29, 32},
      {"staging", [&] { edit.StageLinear(); }, 0, 33},
      {"clear", [&] { part.Call(slot::OperationClear); }, 0, 0},
  };
  edit.Select(edit.top);
  for (const auto& c : cases) {
    part.Call(slot::OperationClear);
    c.call();
    EXPECT_EQ(c.withNothingStaged, part.Result()) << c.what << " with nothing staged";
    // The call under test may itself have staged something. After the "staging" row, StageLinear
    // on the next line would answer 33 instead of 0 without this clear.
    part.Call(slot::OperationClear);
    ASSERT_EQ(0, edit.StageLinear());
    c.call();
    EXPECT_EQ(c.staged, part.Result()) << c.what << " with a drag staged";
  }
}

// A step without a drag tells of its failure twice, by its return value and by the reason in
// Result(). An end has to match its begin: the linear end fails while a drag by transform is open,
// and that drag can still be ended properly afterwards.
TEST(HostedOperations, TellWhatADirectDragNeeds) {
  HostedEdit edit;
  const double point[] = {0, 0, 0}, normal[] = {0, 0, 1};
  edit.part.Call(slot::DragPlanarStart, point, normal, point);
  EXPECT_EQ(ResultTypeNothingSelected, edit.part.Result());
  EXPECT_EQ(UpdateStatusFailed, edit.part.Call(slot::DragLinearStep, point));
  EXPECT_EQ(ResultTypeNoDirectDrag, edit.part.Result());
  edit.part.Call(slot::DragByTransformBegin);
  ASSERT_EQ(ResultTypeSuccess, edit.part.Result());
  edit.part.Call(slot::DragLinearEnd);
  EXPECT_EQ(ResultTypeFailed, edit.part.Result());
  edit.part.Call(slot::DragByTransformEnd);
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
}

TEST(HostedOperations, KeepTheShapesThatTheHostHasWorkedOut) {
  HostedEdit edit;
  EntityChange change;
  change.newRadius = 3;
  SplineCurveData spline;
  spline.degree = 1;
  // The points differ in x, and only the first gets a derivative magnitude, so the reads below
  // would notice swapped points or a lost field.
  for (const double x : {0.0, 5.0}) {
    ControlPointData point;
    point.position = {x, 2, 1};
    if (x == 0) point.firstDerivativeMagnitude = 7.0;
    spline.controlPointData.Add(point);
  }
  // A spline of degree 1 with two points needs 2 + 1 + 1 = 4 knots.
  spline.knotVector = Array<double>{0, 0, 1, 1};
  change.newSplineCurveData = spline;
  change.newConicData.end = {2, 0, 0};
  change.newConicData.control = {1, 1, 0};
  change.newConicData.rho = 0.4;
  edit.part.Call(slot::OperationSetEntityChanges, Array<int>{edit.top}, Array<EntityChange>{change});
  ASSERT_EQ(ResultTypeSuccess, edit.part.Result());

  Array<int> entities;
  Array<EntityChange> changes;
  edit.part.Call(slot::OperationGetEntityChanges, entities, changes);
  ASSERT_EQ(1, changes.GetSize());
  EXPECT_EQ(edit.top, entities[0]);
  EXPECT_EQ(3, changes[0].newRadius);
  EXPECT_EQ(change.newConicData.control, changes[0].newConicData.control);
  const Array<ControlPointData>& points = changes[0].newSplineCurveData.controlPointData;
  ASSERT_EQ(2, points.GetSize());
  EXPECT_EQ(Position(5, 2, 1), points[1].position);
  EXPECT_EQ(7.0, points[0].firstDerivativeMagnitude);
  // Storing the changes succeeds and reading them back works; the refusal comes only at the
  // configure.
  EXPECT_FALSE(edit.part.Call(slot::OperationConfigure)) << "nothing would take these shapes";
  EXPECT_EQ(ResultTypeNotAllowed, edit.part.Result());
}
