// Edges of sketches and profiles are dragged as faces are.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "kernel/bx.h"

using namespace QOR;

namespace {

// This closed loop measures 2 * (100 + 60) = 320 round its edges, the figure that changed lengths
// below are judged against.
const std::vector<Vec3> kRectangle = {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}};

// Adds up the edge lengths of a body, whether its wire is open or closed. It returns a value, so
// it can use EXPECT but not ASSERT: a failed kernel call is reported and the sum goes on with the
// zeros set beforehand.
double MeasureEdges(int body) {
  int count = 0, *edges = nullptr;
  EXPECT_EQ(0, BX_BODY_ask_edges(body, &count, &edges));
  double all = 0;
  for (int i = 0; i < count; ++i) {
    int curve = 0;
    BX_INTERVAL_s interval;
    double length = 0;
    EXPECT_EQ(0, BX_EDGE_ask_curve(edges[i], &curve));
    // A line as a curve has no ends, so the length is taken over the interval that the edge
    // covers.
    EXPECT_EQ(0, BX_EDGE_find_interval(edges[i], &interval));
    EXPECT_EQ(0, BX_CURVE_find_length(curve, interval, &length));
    all += length;
  }
  // The kernel allocated the edge array, and the caller has to give it back.
  BX_MEMORY_free(edges);
  return all;
}

}  // namespace

// The profile and the sketch take part in the same solve, but just the top face is selected.
TEST(DraggedWires, LetBodiesBesideThemBeEdited) {
  HostedEdit edit;
  const double origin[] = {0, 0, 0}, z[] = {0, 0, 1}, x[] = {1, 0, 0};
  const Array<int> drawing{MakeWire(kRectangle, true)}, sketch{MakeWire(kRectangle, true)};
  ASSERT_NE(0, edit.part.Call(slot::CreateProfile, drawing, origin, z, x)) << edit.part.Result();
  ASSERT_NE(0, edit.part.Call(slot::CreateThreeDSketch, sketch)) << edit.part.Result();
  edit.Select(edit.top);
  ASSERT_TRUE(StartLinearDrag(edit.part, {0, 0, 5})) << edit.part.Result();
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 0, 5}));
  EXPECT_NEAR(150000, Volume(edit.body), 1e-6);
}

// With the first algorithm their lines keep their directions, in space, too.
struct BentWire : HostedEdit {
  // Three edges of 50, 40 and 30 run along x, y and z. As a member, the wire is made after the
  // HostedEdit base and before the constructor body puts it into a sketch.
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}, {50, 40, 0}, {50, 40, 30}}, false);

  BentWire() {
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
    EXPECT_NE(0, part.Call(slot::CreateThreeDSketch, Array<int>{wire}));
  }
  // Wraps one entity in a reference and relates that alone. The result is the relation itself,
  // which a test can go on to drive by value.
  int Relate(RelationType type, int entity) {
    return part.Call(slot::CreateRelation, type, Array<int>{part.Call(slot::CreateReference, entity, 0)});
  }
  // Relies on VertexAt throwing where it finds no vertex. Further vertices elsewhere would go
  // unnoticed.
  void ExpectCorners(const std::vector<Vec3>& corners) const {
    for (const Vec3& corner : corners) EXPECT_NO_THROW(VertexAt(wire, corner)) << Dump(wire);
  }
};

TEST(DraggedWires, TakeAlongWhatMeetsThemInSpace) {
  // In the first case the y edge moves by 10, so the x edge grows to 60 and the z edge shifts
  // along. In the second the corner also rises by 5: the x edge must stay parallel to x, so its
  // far end rises too, while the z edge shrinks from 30 to 25 with its top still at 30.
  const struct {
    Vec3 dragged, step;
    std::vector<Vec3> corners;
  } drags[] = {{{50, 20, 0}, {10, 0, 0}, {{0, 0, 0}, {60, 0, 0}, {60, 40, 0}, {60, 40, 30}}},
               {{50, 0, 0}, {5, 0, 5}, {{0, 0, 5}, {55, 0, 5}, {55, 40, 5}, {55, 40, 30}}}};
  for (const auto& c : drags) {
    BentWire edit;
    // The y coordinate tells the cases apart: 0 is the corner, 20 the middle of an edge.
    edit.Select(c.dragged.y == 0 ? VertexAt(edit.wire, c.dragged) : EdgeAt(edit.wire, c.dragged));
    ASSERT_TRUE(StartLinearDrag(edit.part, c.step));
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, c.step));
    edit.ExpectCorners(c.corners);
  }
}

TEST(DraggedWires, HaveLengthsInSpace) {
  BentWire edit;
  // With this corner held, the added length can only show at the other end, which goes from y = 40
  // to 45 and takes the z edge with it.
  edit.Relate(RelationTypeFixed, VertexAt(edit.wire, {50, 0, 0}));
  const int length = edit.Relate(RelationTypeLength, EdgeAt(edit.wire, {50, 20, 0}));
  // The relation is announced as driven before configuring; its new value follows after the start.
  edit.part.Call(slot::OperationSetDragRelationValue, length);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure));
  edit.part.Call(slot::OperationStart);
  // The value is the length to reach, not an increment.
  edit.part.Call(slot::OperationStepDragRelationValue, length, 45.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  edit.ExpectCorners({{0, 0, 0}, {50, 0, 0}, {50, 45, 0}, {50, 45, 30}});
}

// The fixed z edge holds the corner it shares with the dragged y edge, which would have to turn to
// move in x. Refusal at the start or at the step is equally accepted, as long as the wire is
// unchanged.
TEST(DraggedWires, KeepToWhatTheirEdgesAllow) {
  BentWire edit;
  edit.Relate(RelationTypeFixed, EdgeAt(edit.wire, {50, 40, 15}));
  const std::string before = Dump(edit.wire);
  edit.Select(EdgeAt(edit.wire, {50, 20, 0}));
  if (StartLinearDrag(edit.part, {10, 0, 0})) {
    EXPECT_NE(UpdateStatusModelChanged, StepLinearDrag(edit.part, {10, 0, 0}));
  }
  EXPECT_EQ(before, Dump(edit.wire));
}

TEST(DraggedWires, MoveRoundEdgesAsAWhole) {
  HostedEdit edit;
  const int wire = [] {
    BX_CIRCLE_sf_s circle;
    circle.radius = 10;
    int curve = 0, body = 0;
    EXPECT_EQ(0, BX_CIRCLE_create(&circle, &curve));
    // A full turn makes the circle a single closed edge.
    const BX_INTERVAL_s whole = {0, 2 * std::numbers::pi};
    EXPECT_EQ(0, BX_CURVE_make_wire_body_2(1, &curve, &whole, nullptr, &body, nullptr, nullptr, nullptr));
    return body;
  }();
  const double origin[] = {0, 0, 0}, z[] = {0, 0, 1}, x[] = {1, 0, 0};
  ASSERT_NE(0, edit.part.Call(slot::CreateProfile, Array<int>{wire}, origin, z, x)) << edit.part.Result();
  edit.Select(EdgeAt(wire, {0, 10, 0}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {5, 0, 0})) << edit.part.Result();
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {5, 0, 0}));
  // This point lies on the circle moved by 5, but about 11.2 from the old centre, so an unmoved
  // circle of radius 10 would miss it.
  EXPECT_NE(0, EdgeAt(wire, {5, -10, 0}));
  EXPECT_NEAR(20 * std::numbers::pi, MeasureEdges(wire), 1e-9);
}

TEST(DraggedWires, TakeTheirNeighboursAlong) {
  HostedEdit edit;
  const int wire = MakeWire(kRectangle, true);
  ASSERT_NE(0, edit.part.Call(slot::CreateThreeDSketch, Array<int>{wire}));
  edit.Select(EdgeAt(wire, {100, 30, 0}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {5, 0, 0})) << edit.part.Result();
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {5, 0, 0}));
  // The two edges along x grow from 100 to 105, giving 2 * (105 + 60) = 330.
  EXPECT_NEAR(330, MeasureEdges(wire), 1e-9);
}

TEST(DraggedWires, TakeTheirFreeEndsAlong) {
  // The edge is dragged along its own direction, both ways. Its corner stays and its free end
  // moves, so 50 + 30 becomes 50 + 35 or 50 + 25.
  for (const double way : {5.0, -5.0}) {
    HostedEdit edit;
    const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}, {50, 30, 0}}, false);
    const double origin[] = {0, 0, 0}, z[] = {0, 0, 1}, x[] = {1, 0, 0};
    ASSERT_NE(0, edit.part.Call(slot::CreateProfile, Array<int>{wire}, origin, z, x)) << edit.part.Result();
    edit.Select(EdgeAt(wire, {50, 15, 0}));
    ASSERT_TRUE(StartLinearDrag(edit.part, {0, way, 0})) << edit.part.Result();
    ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, way, 0}));
    EXPECT_NEAR(80 + way, MeasureEdges(wire), 1e-9);
  }
}

// The front of a frame gets another diagonal: its corner slides along the upper edge, and no other line turns.
TEST(DraggedWires, KeepTheirDirectionsInSpace) {
  HostedEdit edit;
  // Two rectangles of 50 by 20, at y = 0 and y = 30, are joined by four edges along y.
  NetBuilder frame(BX::BodyType::Wire);
  for (const double y : {0.0, 30.0}) {
    const std::vector<Vec3> corners = {{0, y, 0}, {50, y, 0}, {50, y, 20}, {0, y, 20}};
    for (std::size_t i = 0; i < 4; ++i) frame.Straight(corners[i], corners[(i + 1) % 4]);
    for (const Vec3& corner : corners) {
      if (y == 0) frame.Straight(corner, corner + Vec3{0, 30, 0});
    }
  }
  const int wire = frame.Commit();
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  ASSERT_NE(0, edit.part.Call(slot::CreateThreeDSketch, Array<int>{wire}));
  const Array<int> ends = {edit.part.Call(slot::CreateReference, VertexAt(wire, {0, 0, 0}), 0),
                           edit.part.Call(slot::CreateReference, VertexAt(wire, {50, 0, 20}), 0)};
  // The diagonal is a distance between two corners, not an edge of the wire.
  const int diagonal = edit.part.Call(slot::CreateRelation, RelationTypeDistance, ends);
  edit.part.Call(slot::OperationSetDragRelationValue, diagonal);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  edit.part.Call(slot::OperationStart);
  // From hypot(50, 20) to hypot(60, 20): with the height kept at 20, the upper corner has to reach
  // x = 60.
  edit.part.Call(slot::OperationStepDragRelationValue, diagonal, std::hypot(60, 20));
  ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  EXPECT_NE(0, VertexAt(wire, {60, 0, 20})) << Dump(wire);
}

// What no profile and no sketch knows, nothing would move.
TEST(DraggedWires, AreRefusedOutsideOfDrawings) {
  HostedEdit edit;
  const int wire = MakeWire(kRectangle, true);
  edit.Select(EdgeAt(wire, {100, 30, 0}));
  // The start still succeeds; that nothing moves shows in the status of the step.
  ASSERT_TRUE(StartLinearDrag(edit.part, {5, 0, 0})) << edit.part.Result();
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, StepLinearDrag(edit.part, {5, 0, 0}));
}

TEST(DraggedWires, KeepTheirShapeWhenAllIsDragged) {
  BentWire edit;
  // The selections add up, so all three edges are dragged together and the outer ends move as
  // well, unlike when one edge is dragged.
  for (const Vec3& place : {Vec3{25, 0, 0}, {50, 20, 0}, {50, 40, 15}}) edit.Select(EdgeAt(edit.wire, place));
  ASSERT_TRUE(StartLinearDrag(edit.part, {3, 0, 4}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {3, 0, 4}));
  edit.ExpectCorners({{3, 0, 4}, {53, 0, 4}, {53, 40, 4}, {53, 40, 34}});
}
