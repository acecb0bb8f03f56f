// What the second configure algorithm keeps of wires that are drawn in a plane.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "api/DrawnEdit.h"
#include "api/Places.h"
#include "host/Enums.h"
#include "host/Features.h"
#include "host/Geometry.h"
#include "host/Operations.h"
#include "host/slots/Blend.h"
#include "host/slots/Chamfer.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Debug.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Loop.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Options.h"
#include "host/slots/OwnedPoint.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "host/slots/Stepping.h"
#include "host/slots/Tracking.h"
#include "kernel/bx.h"
#include "modelling/Bodies.h"
#include "support/Kernel.h"

using namespace QOR;

namespace {

using kernel::kPi;

// The wire is open: a line to (50, 0), a quarter circle of radius 10 about (50, 10) and a line up
// to (60, 40). Where a piece names a second point, that is the centre of an arc, which runs
// counter-clockwise unless -1 follows. Tests find the arc at its middle, (50 + 10 √0.5, 10 - 10
// √0.5), about (57.07, 2.93).
int DrawRoundCorner() { return DrawWire({0, 0, 0}, {{{50, 0, 0}}, {{60, 10, 0}, {{50, 10, 0}}}, {{60, 40, 0}}}); }

// All corners are round. They follow each other counter-clockwise.
int DrawRoundTriangle(const std::array<Vec3, 3>& corners, double radius) {
  std::vector<Piece> pieces;
  for (int i = 0; i < 3; ++i) {
    // Both vectors lead away from the corner, to the one before and the one after. Adding 2 in
    // place of subtracting 1 keeps the index from getting negative: for corner 0 the one before is
    // corner 2.
    const Vec3 &corner = corners[i], before = corners[(i + 2) % 3] - corner, after = corners[(i + 1) % 3] - corner;
    const Vec3 back = before * (1 / Length(before)), on = after * (1 / Length(after));
    // The arc touches both sides at this distance from the sharp corner, the radius divided by the
    // tangent of half the angle there. At a right angle with radius 5 that is 5. At (0, 0) between
    // (60, 0) and (25, 50) the angle is about 63.4 degrees and the distance 8.09, where one of the
    // tests below looks for the joint.
    const double reach = radius / std::tan(std::acos(Dot(back, on)) / 2);
    // A straight piece up to where the arc begins. It starts where the arc of the corner before
    // ended, so the order in which pieces are added is the order of the outline.
    pieces.push_back({corner + back * reach});
    // The cross product with z turns the way back by a right angle to the right, which points into
    // the triangle as long as the corners go round counter-clockwise. In the other order the
    // centre would land outside.
    pieces.push_back({corner + on * reach, corner + back * reach + Cross(back, {0, 0, 1}) * radius});
  }
  // The last arc ends on the side that leads to the first corner, so starting there closes the
  // outline: the first piece then covers that side.
  return DrawWire(pieces.back().to, pieces);
}

// What the host wants detached: a selected entity, and the edges that come off there.
void Detach(DrawnEdit& edit, const Array<int>& group) {
  edit.part.Call(slot::SetOperationDetachMode, OperationDetachModeOn);
  OperationDetachData data;
  data.SetSelectionEdgeData({group});
  edit.part.Call(slot::SetOperationDetachData, data);
}

// 2 thick, with a corner cut by 5.
int DrawWall() {
  NetBuilder builder(BX::BodyType::Wire);
  // The cut of the inner outline is shorter, so that the slanting side is 2 thick as well. The
  // outer cut lies on x + y = 65. Moved inwards by 2 it lies on x + y = 65 - 2 √2, about 62.17,
  // and measured from the inner corner (38, 28) that leaves 66 - 62.17 = 3.83.
  const double cut = 5 - 2 * (2 - std::numbers::sqrt2);
  const std::vector<Vec3> outlines[] = {{{0, 0, 0}, {40, 0, 0}, {40, 25, 0}, {35, 30, 0}, {0, 30, 0}},
                                        {{2, 2, 0}, {38, 2, 0}, {38, 28 - cut, 0}, {38 - cut, 28, 0}, {2, 28, 0}}};
  // The remainder leads from the last corner back to the first, which closes both outlines. They
  // share no corner, so the wire has ten edges and ten vertices.
  for (const std::vector<Vec3>& corners : outlines)
    for (std::size_t i = 0; i < corners.size(); ++i) builder.Straight(corners[i], corners[(i + 1) % corners.size()]);
  return builder.Commit();
}

// 2 thick, with a round corner.
int DrawRoundedWall() {
  NetBuilder builder(BX::BodyType::Wire);
  DrawPieces(builder, {0, 5, 0}, {{{5, 0, 0}, Vec3{5, 5, 0}}, {{40, 0, 0}}, {{40, 30, 0}}, {{0, 30, 0}}, {{0, 5, 0}}});
  DrawPieces(builder, {2, 5, 0}, {{{5, 2, 0}, Vec3{5, 5, 0}}, {{38, 2, 0}}, {{38, 28, 0}}, {{2, 28, 0}}, {{2, 5, 0}}});
  return builder.Commit();
}

// The wire stays open, with three vertices and two edges that meet at (50, 0). The tests about
// detaching use it, because there is just one corner at which something can come off.
int DrawCorner() { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}, {50, 30, 0}}, false); }

// An arch over walls, which runs smoothly into them.
int DrawEllipticArch() {
  NetBuilder builder(BX::BodyType::Wire);
  DrawPieces(builder, {-20, 0, 0}, {{{-20, -30, 0}}, {{20, -30, 0}}, {{20, 0, 0}}});
  // The interval is one of the curve's parameter. From 0 to half a turn it goes over the top, (0,
  // 10), and ends where the pieces above began, so the outline is closed.
  builder.Along(kernel::MakeEllipse({{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, 20, 10), {0, kPi});
  return builder.Commit();
}

// The joints at both ends of the edge are compared with whatever other edges meet there, to within
// 1e-6. An open end has no other edge, so nothing is asked there and the check passes. A failure
// prints the height of the joint, which tells the ends apart.
void ExpectSmoothJoints(int edge) {
  VOVERAD019::BXUtils kernel;
  for (const int joint : kernel.EdgeGetVertices(edge)) {
    for (const int other : kernel.VertexGetOtherEdges(edge, joint)) {
      EXPECT_TRUE(kernel.EdgesAreTangentAtVertex(joint, edge, other, 1e-6, true)) << kernel.VertexGetPosition(joint).y;
    }
  }
}

// The edges have the order of their curves, each within an interval of that.
struct DrawnProfile {
  Array<int> wires, edges;
};
// Curves and intervals go together by their index, and so do the edges that come back. Tests count
// on that when they take edges[0] for the first curve. The profile lies in the plane through the
// origin with z as its normal and x as its first direction.
DrawnProfile DrawProfile(InteractionHandle& part, const Array<int>& curves, const Array<DoubleDoublePair>& intervals) {
  DrawnProfile drawn;
  part.Call(slot::CreateWireBodies, curves, intervals, 0, drawn.wires, drawn.edges);
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  // ASSERT_NE would not compile here, since a fatal check of googletest returns without a value
  // and this function has one to return. The test goes on after a failure, with whatever tags it
  // has got.
  EXPECT_NE(0, part.Call(slot::CreateProfile, drawn.wires, origin, up, along)) << part.Result();
  return drawn;
}

// A conic between two lines that meet at its tip.
auto DrawSmoothConic(InteractionHandle& part) {
  const Array<int> curves = {part.Call(slot::CreateConic, ConicData{{40, 0, 0}, {60, 30, 0}, {60, 0, 0}, 0.5}),
                             part.Call(slot::CreateLine, LineData{{40, 0, 0}, {-1, 0, 0}}),
                             part.Call(slot::CreateLine, LineData{{60, 30, 0}, {0, 1, 0}})};
  return DrawProfile(part, curves, {{0, 1}, {0, 40}, {0, 20}});
}

}  // namespace

// The rectangle is 100 by 60 with a corner at the origin. Its right side goes 5 outwards, both
// corners go with it, and the lower and upper side grow from 100 to 105. The other two corners
// stay.
TEST(DraggedProfiles, TakeTheirCornersAlong) {
  DrawnEdit edit(MakeRectangle);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {100, 30, 0}), {5, 0, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {105, 0, 0}, {105, 60, 0}, {0, 60, 0}});
}

// A side that is fixed stands still, until the host lets it go.
TEST(DraggedProfiles, TellOfASideThatIsFreeAgain) {
  DrawnEdit edit(MakeRectangle, {}, ProfileSolverType2D);
  const int side = edit.Select(edit.At({50, 0, 0}));
  const int fixed = edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{side});
  // The status is asked of the operation as it stands at that moment, so the same question can be
  // put after the refused configure and again after the one that succeeds.
  const auto ask = [&edit] {
    SolveInformation information;
    edit.part.Call(slot::OperationGetSolveInformation, 0, 0, information);
    return information.solveStatus;
  };
  const double start[] = {50, 0, 0}, up[] = {0, 0, 1};
  edit.part.Call(slot::OperationSetDragPlanar, start, up, start);
  // The side is fixed and is also what shall be dragged, so the configure itself fails before any
  // step is made. The status then has to say that nothing was solved.
  EXPECT_FALSE(edit.part.Call(slot::OperationConfigure));
  EXPECT_EQ(SolveStatusNotSolved, ask());
  // The refused configure is put aside before the relation is destroyed. What follows uses the
  // same selection and the same drag plane, so a leftover of the first answer would show in the
  // second status.
  edit.part.Call(slot::OperationResetConfigure);
  edit.part.Call(slot::DestroyObject, fixed);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  EXPECT_NE(SolveStatusNotSolved, ask());
}

// The upper side comes off with its other corner, and this one stays with what is said of it.
TEST(DraggedProfiles, LeaveTheCornerWhereTheyComeOff) {
  DrawnEdit edit(MakeRectangle);
  // The relation is tied to the corner (100, 60), which the upper side leaves below. It must end
  // up with the corner that stays behind and not with the one that goes.
  const int height = edit.Relate({RelationTypeDistance, {{100, 60, 0}, {100, 0, 0}}});
  edit.part.Call(slot::SetOperationDetachMode, OperationDetachModeOn);
  // The side is selected and then its left corner is dragged, so both belong to what moves. The
  // right corner is not selected, and with detaching switched on it is left to the side below it.
  edit.Select(edit.At({50, 60, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({0, 60, 0}), {0, 5, 0}));
  edit.Finish();
  edit.part.Call(slot::SetOperationDetachMode, OperationDetachModeOff);
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({100, 30, 0}), {5, 0, 0}));
  edit.Finish();
  // The last two edits show that the corner is still whole. The right side can be dragged with
  // detaching switched off, and the height between its ends can be driven from 60 to 50, which
  // needs a relation that still refers to a living corner.
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(height, 50));
}

// Both lines, the arc and one of its joints are scaled about (10, 0), so a place x goes to 10 + (x
// - 10) s and y to y s. For 0.5 the ends are (5, 0), (30, 0), (35, 5) and (35, 20).
TEST(DraggedProfiles, ScaleAsAWhole) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit(DrawRoundCorner);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    Array<int> entities;
    for (const Vec3& place : {Vec3{25, 0, 0}, {60, 25, 0}, {60, 10, 0}}) entities.Add(edit.At(place));
    entities.Add(EdgeAt(edit.wire, {50 + 10 * std::sqrt(0.5), 10 - 10 * std::sqrt(0.5), 0}));
    const double centre[] = {10, 0, 0};
    edit.part.Call(slot::OperationSetDragScaleValue, entities, centre, 0);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    // Both steps belong to one operation and count from the drawing as it was at the start. After
    // 0.5, the factor 2 gives (90, 0) for the end that was at (50, 0), not the (50, 0) that two
    // factors in a row would give.
    for (const double scale : {0.5, 2.0}) {
      edit.part.Call(slot::OperationStepDragScaleValue, scale);
      ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << edit.part.Result();
      ExpectEnds(edit.wire, {{10 - 10 * scale, 0, 0},
                             {10 + 40 * scale, 0, 0},
                             {10 + 50 * scale, 10 * scale, 0},
                             {10 + 50 * scale, 40 * scale, 0}});
    }
  }
}

// Here the arc alone is scaled, about its own centre, so its radius goes from 10 to 12. The lines
// are not part of it. They have to turn about their far ends, (0, 0) and (60, 40), until they
// touch the larger circle again.
TEST(DraggedProfiles, ScaleOneSideAndTakeTheOthersAlong) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit(DrawRoundCorner);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const double centre[] = {50, 10, 0};
    const int arc = EdgeAt(edit.wire, {50 + 10 * std::sqrt(0.5), 10 - 10 * std::sqrt(0.5), 0});
    edit.part.Call(slot::OperationSetDragScaleValue, Array<int>{arc}, centre, 0);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    edit.part.Call(slot::OperationStepDragScaleValue, 1.2);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    // Both lines touch it from where they end.
    const double far = 50 * 50 + 10 * 10, along = std::sqrt(far - 12 * 12);
    // This is the foot of that tangent. With the numbers above it comes to about (49.52, -1.99),
    // which is 12 away from (50, 10) and below it, where the first line touched the arc before.
    const Vec3 touch = along / far * Vec3{50 * along + 10 * 12, 10 * along - 50 * 12, 0};
    EXPECT_NO_THROW(VertexAt(edit.wire, touch)) << Dump(edit.wire);
    for (const Vec3& end : {Vec3{}, {60, 40, 0}}) EXPECT_NO_THROW(VertexAt(edit.wire, end));
    ExpectSmoothJoints(arc);
  }
}

// A fixed side may slide along itself, and a circle with a fixed centre get another radius.
TEST(DraggedProfiles, AreScaledUnlessWhatIsFixedWouldMove) {
  // A plate of 60 by 40 with a bore of radius 5 about (30, 20). The bore is found at (30, 25), its
  // highest place, both for the relation and for the scaling.
  const auto draw = [] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawPieces(builder, {0, 0, 0}, {{{60, 0, 0}}, {{60, 40, 0}}, {{0, 40, 0}}, {{0, 0, 0}}});
    DrawHole(builder, {30, 20, 0}, 5);
    return builder.Commit();
  };
  const std::vector<Vec3> sides = {{30, 0, 0}, {60, 20, 0}, {30, 40, 0}, {0, 20, 0}}, circle = {{30, 25, 0}};
  const struct {
    const char* what;
    Held held;
    std::vector<Vec3> scaled;
    Vec3 about;
    bool isDone;
    Vec3 now;  // where an edge runs through
  } cases[] = {
      {"side, about its corner", {RelationTypeFixed, {{30, 0, 0}}}, sides, {}, true, {72, 20, 0}},
      {"side, about one beyond", {RelationTypeFixed, {{30, 0, 0}}}, sides, {0, 40, 0}, false, {60, 20, 0}},
      {"side alone", {RelationTypeFixed, {{60, 20, 0}}}, {{60, 20, 0}}, {10, 0, 0}, false, {60, 20, 0}},
      {"corner, about it", {RelationTypeFixed, {{0, 0, 0}}}, sides, {}, true, {72, 20, 0}},
      {"corner, about another", {RelationTypeFixed, {{0, 0, 0}}}, sides, {60, 0, 0}, false, {0, 20, 0}},
      {"centre, about it", {RelationTypeFixed, circle, true}, circle, {30, 20, 0}, true, {30, 26, 0}},
      {"centre, about a corner", {RelationTypeFixed, circle, true}, circle, {}, false, {30, 25, 0}},
      {"circle, about its centre", {RelationTypeFixed, circle}, circle, {30, 20, 0}, false, {30, 25, 0}},
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& c : cases) {
      DrawnEdit edit(draw);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      edit.Relate(c.held);
      Array<int> edges;
      for (const Vec3& place : c.scaled) edges.Add(edit.At(place));
      const double centre[] = {c.about.x, c.about.y, 0};
      edit.part.Call(slot::OperationSetDragScaleValue, edges, centre, 0);
      // The answer is not checked here, because the two algorithms refuse at different moments:
      // one of them does so in the configure, the other may get as far as the update. What counts
      // is the result of the update below, which must not tell of a change in a refused case.
      edit.part.Call(slot::OperationConfigure);  // the second algorithm already refuses it here
      edit.part.Call(slot::OperationStart);
      edit.part.Call(slot::OperationStepDragScaleValue, 1.2);
      EXPECT_EQ(c.isDone, edit.part.Call(slot::OperationUpdate) == UpdateStatusModelChanged)
          << c.what << ' ' << algorithm;
      // In a refused case this place is one of the old drawing, such as (60, 20) on the right
      // side. So it also shows that nothing was left half moved.
      EXPECT_NO_THROW(EdgeAt(edit.wire, c.now)) << c.what << ' ' << algorithm;
    }
  }
}

// Where only the ends of the side say where that is, too: the host and the solver know it by its tag.
TEST(DraggedProfiles, KeepThePointInTheMiddleOfASide) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {80, 60, 0}, {0, 60, 0}}, true); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int side = edit.At({90, 30, 0}), reference = part.Call(slot::CreateReference, side, 0);
    const int middle = part.Call(slot::CreateCoincidentPoint, reference, CoincidentPointTypeMidPoint, nullptr);
    // The point is asked for by its tag before the drag, and the same tag is read afterwards. An
    // update that made a new point in its place would fail here, even if the new one lay in the
    // middle.
    const int point = part.Call(slot::ReferenceGetEntity, part.Call(slot::CoincidentPointGetPointReference, middle));
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(side, {5, 0, 0})) << part.Result();

    PointData place;
    Array<int> records, told;
    part.KeepTrackingData(true);
    EXPECT_TRUE(part.Call(slot::EntityGetPointData, point, &place)) << algorithm;
    // The side went 5 to the right, and so did its middle, from 90 to 95. This is the point's own
    // position, not one worked out from the ends of the side.
    EXPECT_NEAR(95, place.position.x, 1e-6) << algorithm;
    part.Call(slot::TrackingGetBrentaMapData, &records);
    // The tags of all records are gathered in one list. It is enough that the point appears among
    // the new ones, as this is how the host learns that it has to read the point again.
    for (const int record : records) part.Call(slot::TrackingDataGetNewTags, record, &told);
    EXPECT_GT(std::ranges::count(told, point), 0) << algorithm;
  }
}

// It gets another radius, and so does the other end.
TEST(DraggedProfiles, ScaleOneEndOfASlot) {
  DrawnEdit edit([] {
    return DrawWire({0, 0, 0}, {{{50, 0, 0}}, {{50, 40, 0}, {{50, 20, 0}}}, {{0, 40, 0}}, {{0, 0, 0}, {{0, 20, 0}}}});
  });
  edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
  const double tip[] = {70, 20, 0};
  edit.part.Call(slot::OperationSetDragScaleValue, Array<int>{edit.At({70, 20, 0})}, tip, 0);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  edit.part.Call(slot::OperationStart);
  edit.part.Call(slot::OperationStepDragScaleValue, 1.2);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  // The sides stay level and touch the larger end at 20 - 24 = -4 and 20 + 24 = 44. The left end
  // has to reach both, so it takes the radius 24 as well and keeps its centre at x = 0.
  ExpectEnds(edit.wire, {{0, -4, 0}, {46, -4, 0}, {46, 44, 0}, {0, 44, 0}});
}

// The corner gets the radius 4, once as an operation with a step and once by a single call. Both
// have to give the same drawing: the lines grow towards the sharp corner (60, 0), and the arc
// touches them 4 before it, at (56, 0) and (60, 4).
TEST(DraggedProfiles, RoundTheirCornersByAnotherRadius) {
  for (const bool isStaged : {false, true}) {
    DrawnEdit edit(DrawRoundCorner);
    const Array<int> arc{EdgeAt(edit.wire, Vec3{50, 10, 0} + Vec3{std::sqrt(0.5), -std::sqrt(0.5), 0} * 10)};
    if (isStaged) {
      edit.part.Call(slot::OperationSetDragBlendRadius, arc);
      ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
      edit.part.Call(slot::OperationStart);
      edit.part.Call(slot::OperationStepDragBlendRadius, 4.0);
    }
    // Both branches return an update status, so one check serves both ways. The staged one has
    // already been given its radius by the step above.
    EXPECT_EQ(UpdateStatusModelChanged,
              isStaged ? edit.part.Call(slot::OperationUpdate) : edit.part.Call(slot::EditBlendRadius, arc, 4.0));
    ExpectEnds(edit.wire, {{0, 0, 0}, {56, 0, 0}, {60, 4, 0}, {60, 40, 0}});
  }
}

// The arc lies between a line and a free curve, so there is no sharp corner from which the new
// joints could be measured. The test asks for the radius instead, and then drags the line to see
// that the outline can still be edited.
TEST(DraggedProfiles, RoundTheWayToAFreeCurve) {
  const auto drawBottle = [] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawPieces(builder, {0, 0, 0}, {{{40, 0, 0}}, {{50, 10, 0}, {{40, 10, 0}}}});
    // The first two control points have the same x, so the curve leaves (50, 10) straight upwards.
    // That is the direction in which the arc ends there, and the joint is smooth from the
    // beginning.
    DrawFreeCurve(builder, {{{50, 10, 0}, {50, 25, 0}, {48, 38, 0}, {45, 50, 0}}});
    return builder.Commit();
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit(drawBottle);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int line = edit.At({20, 0, 0}),
              arc = EdgeAt(edit.wire, {40 + 10 * std::sqrt(0.5), 10 - 10 * std::sqrt(0.5), 0});
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::EditBlendRadius, Array<int>{arc}, 14.0));
    // The arc is asked by the tag that it had before the edit. It has to be the same edge with
    // another radius, not a new one in its place.
    EXPECT_NEAR(14, VOVERAD019::BXUtils().EntityGetRadius(arc), 1e-6);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(line, {0, -4, 0})) << edit.part.Result();
  }
}

// Its edge behind the arc is a free curve, or a part of an ellipse.
TEST(DraggedProfiles, StaySmoothBesideAnyCurve) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isEllipse : {false, true}) {
      DrawnEdit edit([isEllipse] {
        NetBuilder builder(BX::BodyType::Wire);
        DrawPieces(builder, {0, 0, 0}, {{{40, 0, 0}}, {{50, 10, 0}, {{40, 10, 0}}}});
        if (isEllipse) {
          // A quarter of an ellipse about (20, 10) with half-axes 30 and 20. It begins at (50,
          // 10), where it goes straight up like the end of the arc, and ends at (20, 30).
          builder.Along(kernel::MakeEllipse({{20, 10, 0}, {0, 0, 1}, {1, 0, 0}}, 30, 20), {0, kPi / 2});
        } else {
          DrawFreeCurve(builder, {{{50, 10, 0}, {50, 25, 0}, {48, 38, 0}, {45, 50, 0}}});
        }
        return builder.Commit();
      });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int arc = EdgeAt(edit.wire, {40 + 10 * std::sqrt(0.5), 10 - 10 * std::sqrt(0.5), 0});
      ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({20, 0, 0}), {0, -4, 0})) << edit.part.Result();
      EXPECT_NEAR(10, VOVERAD019::BXUtils().EntityGetRadius(arc), 1e-9);
      ExpectSmoothJoints(arc);
    }
  }
}

// A round end closes the way to a free curve, which stays, and bends no more than it must where its joints are found.
TEST(DraggedProfiles, EndRoundAtAFreeCurve) {
  struct Case {
    bool isFound;
    Vec3 dragged, way;
    std::vector<Vec3> ends;
  };
  const Vec3 joint{60, 20, 0}, top{0, 30, 0};
  // In the first case the lower line goes down by 3 while the curve stays. The half circle then
  // spans from (60, -3) to (60, 20) and so needs the radius 11.5. In the last one the curve is
  // dragged by 3, takes the arc and its own far end along, and the corner (0, 0) stays.
  const std::vector<Case> cases = {{false, {30, 0, 0}, {0, -3, 0}, {{0, -3, 0}, {60, -3, 0}, joint, top}},
                                   {true, {0, 0, 0}, {3, 0, 0}, {{3, 0, 0}, {60, 0, 0}, joint, top}},
                                   {true, {30, 25, 0}, {3, 0, 0}, {{}, {63, 0, 0}, {63, 20, 0}, {3, 30, 0}}}};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& [isFound, dragged, way, ends] : cases) {
      if (isFound && algorithm == ConfigureAlgorithm2) continue;  // takes more along
      DrawnEdit edit([&] {
        NetBuilder builder(BX::BodyType::Wire);
        DrawPieces(builder, {}, {{{60, 0, 0}}, {joint, {{60, 10, 0}}}});
        DrawFreeCurve(builder, {{joint, {40, 20, 0}, {20, 30, 0}, top}});
        builder.Straight(top, {});
        return builder.Commit();
      });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      if (isFound) edit.KeepRoundCorners();
      // The arc is found at its tip before the drag and then checked by its tag, since its radius
      // and place may be others afterwards.
      const int arc = EdgeAt(edit.wire, {70, 10, 0});
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At(dragged), way)) << edit.part.Result();
      ExpectEnds(edit.wire, ends);
      ExpectSmoothJoints(arc);
    }
  }
}

// As far as the line between them is long, which has no length then. Farther they would have to leave their sides.
TEST(DraggedProfiles, LeaveRoomForRoundCorners) {
  // The short side runs from (20, 3) to (20, 6), between an arc of radius 3 and one of radius 4
  // that turns the other way. The upper level is dragged down, so there is room for exactly 3.
  const std::vector<Piece> step = {{{17, 0, 0}},  {{20, 3, 0}, {{17, 3, 0}}},
                                   {{20, 6, 0}},  {{24, 10, 0}, {{24, 6, 0}}, -1},
                                   {{60, 10, 0}}, {{60, 30, 0}},
                                   {{0, 30, 0}},  {{}}};
  // A plate of 50 by 30 whose corners have the radius 13. The upright sides are left with a length
  // of 4, from 13 to 17, so the lower side cannot be dragged up by 5.
  const std::vector<Piece> plate = {
      {{37, 0, 0}},  {{50, 13, 0}, {{37, 13, 0}}}, {{50, 17, 0}}, {{37, 30, 0}, {{37, 17, 0}}},
      {{13, 30, 0}}, {{0, 17, 0}, {{13, 17, 0}}},  {{0, 13, 0}},  {{13, 0, 0}, {{13, 13, 0}}}};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    const auto drag = [&](const Vec3& from, const std::vector<Piece>& pieces, const Vec3& dragged, const Vec3& way) {
      DrawnEdit edit([&] { return DrawWire(from, pieces); });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const std::string before = Dump(edit.wire);
      const bool isDone = edit.Drag(edit.At(dragged), way) == UpdateStatusModelChanged;
      // A refused drag must leave the drawing unchanged to the last digit of its dump. Here an
      // update that moved something and then told of a failure would be caught.
      EXPECT_TRUE(isDone || Dump(edit.wire) == before);
      // This place belongs to the drag by -3, the one below that is expected to work. The second
      // arc had its centre at (24, 6), which then is at (24, 3), and its middle lies at 135
      // degrees, 4 away from there.
      if (isDone) ExpectSmoothJoints(EdgeAt(edit.wire, Vec3{24, 3, 0} + 4 * Vec3{-std::sqrt(0.5), std::sqrt(0.5), 0}));
      return isDone;
    };
    // With -3 the joint (20, 6) arrives at (20, 3), where the other arc ends, and the two arcs
    // follow each other directly. With -3.5 they would overlap.
    EXPECT_TRUE(drag({}, step, {40, 10, 0}, {0, -3, 0}));
    EXPECT_FALSE(drag({}, step, {40, 10, 0}, {0, -3.5, 0}));
    EXPECT_FALSE(drag({13, 0, 0}, plate, {25, 0, 0}, {0, 5, 0}));
    EXPECT_FALSE(drag({13, 0, 0}, plate, {13, 0, 0}, {-7, 5, 0}));
  }
}

// They go on from each other, and the line behind them stays.
TEST(DraggedProfiles, KeepTheRadiiOfABend) {
  const double sine = 0.6, cosine = 0.8;
  // The first arc has the radius 20 and turns until its sine is 0.6 and its cosine 0.8, so it ends
  // at (42, 4). The second one has the radius 12 and turns back by the same angle: 20 + 12 = 32
  // gives its end, (49.2, 6.4). There the wire is level again.
  const Vec3 middle{30 + 20 * sine, 20 - 20 * cosine, 0}, end{30 + 32 * sine, 32 - 32 * cosine, 0};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([&] {
      return DrawWire({0, 0, 0},
                      {{{30, 0, 0}}, {middle, {{30, 20, 0}}}, {end, {{end.x, end.y - 12, 0}}, -1}, {{90, end.y, 0}}});
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The middle of the first arc, at half of its angle. With the cosine 0.8 the sine of the half
    // is √((1 - 0.8) / 2) = √0.1, and the cosine √0.9.
    const int first = EdgeAt(edit.wire, Vec3{30, 20, 0} + 20 * Vec3{std::sqrt(0.1), -std::sqrt(0.9), 0});
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({15, 0, 0}), {0, -2, 0})) << edit.part.Result();
    EXPECT_NEAR(20, VOVERAD019::BXUtils().EntityGetRadius(first), 1e-9);
    ExpectSmoothJoints(first);
    EXPECT_NO_THROW(VertexAt(edit.wire, {90, end.y, 0})) << Dump(edit.wire);
  }
}

// Whatever has to give way for what is dragged or turned, at once or little by little.
TEST(DraggedProfiles, StaySmoothOnTheirWay) {
  VOVERAD019::BXUtils kernel;
  // A half of a bottle. The arc at its foot runs into a free curve, and this runs into the upright
  // line at x = 30, because its last two control points have the same x. So a smooth joint leads
  // to the next one from (40, 0) up to (30, 70).
  const auto drawBottle = [] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawPieces(builder, {0, 50, 0}, {{{}}, {{40, 0, 0}}, {{50, 10, 0}, {{40, 10, 0}}}});
    DrawFreeCurve(builder, {{{50, 10, 0}, {50, 22, 0}, {30, 38, 0}, {30, 50, 0}}});
    DrawPieces(builder, {30, 50, 0}, {{{30, 70, 0}}, {{0, 70, 0}}, {{0, 50, 0}}});
    return builder.Commit();
  };
  // The upright sides are 4 long between corners of radius 13. A drag of the lower side by 3
  // leaves 1 of that, so the case is still possible, but close to its limit.
  const auto drawPlate = [] {
    return DrawWire({13, 0, 0}, {{{37, 0, 0}},
                                 {{50, 13, 0}, {{37, 13, 0}}},
                                 {{50, 17, 0}},
                                 {{37, 30, 0}, {{37, 17, 0}}},
                                 {{13, 30, 0}},
                                 {{0, 17, 0}, {{13, 17, 0}}},
                                 {{0, 13, 0}},
                                 {{13, 0, 0}, {{13, 13, 0}}}});
  };
  const auto drawTriangle = [] { return DrawRoundTriangle({Vec3{}, {60, 0, 0}, {25, 50, 0}}, 5); };
  const struct {
    const char* what;
    std::function<int()> draw;
    Vec3 at, way;
    double degrees = 0;  // about the end of the line, in place of the way
    bool areRadiiHeld = false;
  } cases[] = {
      {"a joint beside a free curve", drawBottle, {50, 10, 0}, {-15, 9, 0}},
      {"the other end of that arc", drawBottle, {40, 0, 0}, {-15, 9, 0}},
      {"a line that runs on into a free curve", drawBottle, {30, 60, 0}, {-5, 0, 0}},
      {"a corner that such a line turns about", drawBottle, {30, 70, 0}, {5, 0, 0}},
      {"a side between short ones", drawPlate, {25, 0, 0}, {0, 3, 0}},
      {"likewise, whose radii are held", drawPlate, {25, 0, 0}, {0, -4, 0}, 0, true},
      {"a side that leads far away", drawTriangle, {8.0901699437494745, 0, 0}, {}, -40},
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const int steps : {1, 10}) {
      for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.what << ", algorithm " << algorithm << ", steps " << steps);
        DrawnEdit edit(c.draw);
        edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
        // The joint is kept as tags and not as a place, so that the same pair of edges can be
        // asked again when all of them have moved.
        struct Joint {
          int vertex, edge, next;
        };
        std::vector<Joint> joints;
        const auto isSmooth = [&kernel](const Joint& joint) {
          return kernel.EdgesAreTangentAtVertex(joint.vertex, joint.edge, joint.next, 1e-6, true);
        };
        for (const int edge : VOVERAD019::QORBody::FromTag(edit.wire).GetOwnEdges()) {
          const int reference = edit.part.Call(slot::CreateReference, edge, 0);
          const bool isRound = kernel.EntityGetGeometryClass(edge) == VOVERAD019::EntityClass::Circle;
          // Holding the radii takes a relation for each arc. With them the solver may not get
          // round a difficulty by making a corner smaller.
          if (c.areRadiiHeld && isRound)
            edit.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{reference});
          for (const int vertex : kernel.EdgeGetVertices(edge)) {
            for (const int next : kernel.VertexGetOtherEdges(edge, vertex)) {
              // Sharp corners are left out, since they need not become smooth. A joint between two
              // edges comes into the list twice, once from either side, which does no harm.
              if (const Joint joint{vertex, edge, next}; isSmooth(joint)) joints.push_back(joint);
            }
          }
        }
        // With an empty list the last check would pass without looking at anything, so the drawing
        // has to have smooth joints at the start.
        ASSERT_FALSE(joints.empty());
        const int corner = edit.At(c.at);
        int dragged = corner;
        if (c.degrees != 0) {
          // A drag takes the vertex itself, but a turn needs an edge. Of the edges at the vertex
          // the line is taken, as the other one is the arc of the round corner.
          for (const int edge : kernel.VertexGetOrientedEdges(corner)) {
            if (kernel.EntityGetGeometryClass(edge) == VOVERAD019::EntityClass::Line) dragged = edge;
          }
        }
        for (int i = 0; i < steps; ++i) {
          if (c.degrees == 0) {
            ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(dragged, c.way * (1.0 / steps))) << edit.part.Result();
          } else {
            // The place of the end is read anew for each step, because the step before may have
            // shifted it. An old place would turn the line about a point beside its end.
            const VOVERAD019::Vec pivot = kernel.VertexGetPosition(corner);
            // The angle is shared among the steps and converted to radians: -40 degrees in ten
            // steps are -4 degrees, about -0.07, for each.
            const double place[] = {pivot.x, pivot.y, 0}, z[] = {0, 0, 1}, angle = c.degrees / steps * kPi / 180;
            edit.Select(dragged);
            edit.part.Call(slot::OperationSetDragRotate, place, z);
            ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
            edit.part.Call(slot::OperationStart);
            edit.part.Call(slot::OperationStepDragRotate, angle);
            ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << edit.part.Result();
          }
          // The operation is ended after every step, so that the next one configures from the
          // changed drawing and does not go on from the old start.
          edit.Finish();
        }
        // The joints gathered at the start are asked again by their tags. An edge that had been
        // replaced on the way would fail here as one that has a kink.
        EXPECT_TRUE(std::ranges::all_of(joints, isSmooth)) << Dump(edit.wire);
      }
    }
  }
}

// The curves meet at (40, 20), where the neighbouring control points (30, 20) and (55, 20) are at
// the same height. So both are level there. When the joint is lifted by 5, the points beside it
// have to go along in some way that keeps them in line.
TEST(DraggedProfiles, RunOnWhereFreeCurvesMeet) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawFreeCurve(builder, {{{0, 0, 0}, {10, 15, 0}, {30, 20, 0}, {40, 20, 0}}});
      DrawFreeCurve(builder, {{{40, 20, 0}, {55, 20, 0}, {70, 5, 0}, {80, -10, 0}}});
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
    const int joint = edit.At({40, 20, 0});
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(joint, {0, 5, 0})) << edit.part.Result();
    // One of the two curves is enough, since a joint is compared from either side alike. The other
    // end of that curve is open and has nothing to be compared with.
    ExpectSmoothJoints(VOVERAD019::BXUtils().VertexGetOrientedEdges(joint)[0]);
  }
}

// Free curves about an axis, of which an end is dragged, and arcs, of which one is scaled.
TEST(DraggedProfiles, FollowWhatTheyMirror) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isScaled : {false, true}) {
      SCOPED_TRACE(testing::Message() << algorithm << isScaled);
      Array<int> halves;
      DrawnEdit edit([isScaled] {
        NetBuilder builder(BX::BodyType::Wire);
        // The helper turns the sign of x for the second half, so both are drawn by the same
        // numbers. An arc changes its sense when it is mirrored, which is why the side is also
        // given as the direction of the piece.
        for (const double side : {1, -1}) {
          const auto at = [side](double x, double y) { return Vec3{side * x, y, 0}; };
          if (isScaled) {
            DrawPieces(builder, at(30, 20), {{at(20, 30), at(20, 20), side}});
          } else {
            DrawFreeCurve(builder, {at(10, 0), at(25, 15), at(5, 30), at(15, 50)});
          }
        }
        builder.Straight({0, 0, 0}, {0, 50, 0});
        return builder.Commit();
      });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      VOVERAD019::BXUtils kernel;
      for (const double side : {1, -1}) {
        const int end = edit.At(isScaled ? Vec3{side * 20, 30, 0} : Vec3{side * 15, 50, 0});
        // The end belongs to one edge only, so the first edge found there is the half that is
        // meant. The relation expects the two halves first and the axis last.
        halves.Add(edit.part.Call(slot::CreateReference, kernel.VertexGetOrientedEdges(end)[0], 0));
      }
      halves.Add(edit.part.Call(slot::CreateReference, edit.At({0, 25, 0}), 0));
      ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeSymmetric, halves)) << edit.part.Result();
      if (!isScaled) {
        ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({15, 50, 0}), {0, 4, 0})) << edit.part.Result();
        // The dragged end goes from (15, 50) to (15, 54). Its image has to be at (-15, 54), though
        // nothing but the relation leads there.
        for (const double x : {15, -15}) EXPECT_NO_THROW(VertexAt(edit.wire, {x, 54, 0})) << Dump(edit.wire);
        continue;
      }
      // The edges are asked for through their references, in the order in which the halves were
      // added: the right one first, and this is the one to be scaled.
      const int arcs[] = {edit.part.Call(slot::ReferenceGetEntity, halves[0]),
                          edit.part.Call(slot::ReferenceGetEntity, halves[1])};
      const double centre[] = {20, 20, 0};
      edit.part.Call(slot::OperationSetDragScaleValue, Array<int>{arcs[0]}, centre, 0);
      ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
      edit.part.Call(slot::OperationStart);
      edit.part.Call(slot::OperationStepDragScaleValue, 1.2);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
      // 1.2 times the radius 10. The centre of the scaling belongs to the right arc alone, so the
      // left one can have got its 12 from nowhere but the relation.
      for (const int arc : arcs) EXPECT_NEAR(12, kernel.EntityGetRadius(arc), 1e-9);
    }
  }
}

TEST(DraggedProfiles, GetLargerWithTheLineThatTheyMirror) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      for (const double side : {1, -1}) builder.Straight({side * 10, 10, 0}, {side * 30, 20, 0});
      builder.Straight({0, 0, 0}, {0, 50, 0});
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    Array<int> halves;
    for (const double x : {20, -20, 0}) {
      // The places are the middles of the three lines: 20 and -20 at the height 15, and the axis,
      // x = 0, at 25.
      halves.Add(edit.part.Call(slot::CreateReference, edit.At({x, x == 0 ? 25.0 : 15.0, 0}), 0));
    }
    ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeSymmetric, halves)) << edit.part.Result();
    const double centre[] = {10, 10, 0};
    edit.part.Call(slot::OperationSetDragScaleValue, Array<int>{edit.At({20, 15, 0})}, centre, 0);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    edit.part.Call(slot::OperationStepDragScaleValue, 1.5);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    for (const double x : {40, -40}) EXPECT_NO_THROW(VertexAt(edit.wire, {x, 25, 0})) << algorithm << Dump(edit.wire);
  }
}

// The upper right corner is cut from (100, 15) to (95, 20), by 5 along both sides. It shall become
// 8 along the top and 4 along the right side, once as an operation and once by a single call.
TEST(DraggedProfiles, CutTheirCornersByOtherSizes) {
  for (const bool isStaged : {true, false}) {
    DrawnEdit edit([] {
      return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {100, 15, 0}, {95, 20, 0}, {0, 20, 0}}, true);
    });
    Array<Array<ChamferData>> chains;
    const int options = edit.part.Call(slot::CreateFindGeometricChamfersOptions);
    // The find has to see one cut corner in the wire. What it returns is changed and handed back
    // below, so the edit knows its edges from there.
    ASSERT_EQ(1, edit.part.Call(slot::FindGeometricChamfers, options, Array<int>{edit.wire}, chains));
    chains[0][0].params = {8, 4};  // the longer side first
    if (isStaged) {
      edit.part.Call(slot::OperationSetEditChamfers, chains, 0);
      ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
      // There is no step between the start and the update: the sizes came with the chains before
      // the configure. This makes it unlike the drags in the other tests.
      edit.part.Call(slot::OperationStart);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    } else {
      edit.part.Call(slot::EditChamfers, chains, edit.part.Call(slot::CreateEditChamfersOptions));
      // The single call is judged by the result that the part keeps, as its own return value is
      // not looked at.
      EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
    }
    // The sharp corner would be at (100, 20). 8 along the top gives (92, 20), and 4 down the right
    // side gives (100, 16).
    ExpectEnds(edit.wire, {{0, 0, 0}, {100, 0, 0}, {100, 16, 0}, {92, 20, 0}, {0, 20, 0}});
  }
}

// Nothing says that the sides shall stay parallel or level. So the corner moves alone to (110,
// 65), and the two sides that meet there turn about their other ends.
TEST(DraggedProfiles, TurnAtACornerThatIsDragged) {
  DrawnEdit edit(MakeRectangle);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {100, 60, 0}), {10, 5, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {100, 0, 0}, {110, 65, 0}, {0, 60, 0}});
}

// The two edges at the corner change from one side of the straight line to the other.
TEST(DraggedProfiles, MayHaveACornerPushedIn) {
  DrawnEdit edit([] { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, -20, 0}, {100, 0, 0}, {50, 60, 0}}, true); });
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {50, -20, 0}), {5, 35, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {55, 15, 0}, {100, 0, 0}, {50, 60, 0}});
}

// First the curve is dragged as a whole and its two neighbours tip about their far ends. Then the
// corner opposite is dragged and the curve must not notice: its ends (50, 0) and (50, 40) are
// where they were.
TEST(DraggedProfiles, TipAboutTheEndsBesideAFreeCurve) {
  const struct {
    const char* what;
    bool isCurve;
    Vec3 step;
    std::vector<Vec3> ends;
  } cases[] = {
      {"the curve", true, {0, 5, 0}, {{0, 0, 0}, {50, 5, 0}, {50, 45, 0}, {0, 40, 0}}},
      {"the corner opposite", false, {-5, -5, 0}, {{-5, -5, 0}, {50, 0, 0}, {50, 40, 0}, {0, 40, 0}}},
  };
  for (const auto& c : cases) {
    DrawnEdit edit(DrawWithFreeCurve);
    // (63.125, 18.125) is the place on the curve at the middle of its parameter. Many tests below
    // find the curve by it.
    const int dragged = c.isCurve ? EdgeAt(edit.wire, {63.125, 18.125, 0}) : VertexAt(edit.wire, {0, 0, 0});
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(dragged, c.step)) << c.what << ' ' << edit.part.Result();
    ExpectEnds(edit.wire, c.ends);
  }
}

// A curve that may turn does so alike wherever the drawing lies.
TEST(DraggedProfiles, MoveAFreeCurveAlikeEverywhere) {
  std::vector<double> found;
  for (const double aside : {0, 5000}) {
    DrawnEdit edit(DrawWithFreeCurve, kernel::Transform::Translation({aside, 0, 0}));
    const int corner = VertexAt(edit.wire, {aside + 50.0, 0, 0});
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {aside + 25.0, 0, 0}), {0, -5, 0}));
    found.push_back(VOVERAD019::BXUtils().VertexGetPosition(corner).x - aside);
  }
  EXPECT_NEAR(found[0], found[1], 1e-6);
}

// Other systems write what is offset as a free curve that knows its base.
TEST(DraggedProfiles, TakeOffsetCurvesAlong) {
  DrawnEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    for (const double y : {0, 3}) DrawFreeCurve(builder, {{{0, y, 0}, {20, y, 0}, {40, y, 0}, {60, y, 0}}});
    return builder.Commit();
  });
  VOVERAD019::BXUtils kernel;
  const int base = edit.At({30, 0, 0}), offset = kernel.EdgeGetCurve(edit.At({30, 3, 0}));
  // This writes the distance into the curve, and the line after it puts both curves into one
  // group. Without these two calls they would be independent curves that happen to be parallel,
  // and the drag would leave the upper one at 3.
  kernel.OffsetCurveSetData(offset, 3, 0, true);
  ASSERT_TRUE(kernel.OffsetCurveGroupJoin(kernel.EdgeGetCurve(base), offset));
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(base, {0, 5, 0}));
    ExpectEnds(edit.wire, {{0, 5, 0}, {60, 5, 0}, {0, 8, 0}, {60, 8, 0}});
    // Both algorithms use the same drawing, so it is put back before the second one starts.
    // Without that the base would begin at 5 and end at 10, and the expected ends would not fit.
    edit.part.Call(slot::OperationAbort);
    edit.Finish();
  }
}

// Any of the four control points can be pulled by a handle. It goes by (3, 1) and the other three
// stay to within 1e-9, also when it is the first or the last one, which is a corner of the outline
// at the same time.
TEST(DraggedProfiles, ReshapeAFreeCurveByItsPoints) {
  const std::pair<ConfigureAlgorithm, ProfileSolverType> cases[] = {{ConfigureAlgorithm1, ProfileSolverType3D},
                                                                    {ConfigureAlgorithm2, ProfileSolverType3D},
                                                                    {ConfigureAlgorithm2, ProfileSolverType2D}};
  for (const auto& [algorithm, solver] : cases) {
    for (const int index : {0, 1, 2, 3}) {
      DrawnEdit edit(DrawWithFreeCurve, {}, solver);
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int curve = EdgeAt(edit.wire, {63.125, 18.125, 0});
      SplineCurveData before, after;
      part.Call(slot::EntityGetSplineCurveData, curve, &before);
      // A control point belongs to a reference of the curve, and it has a reference of its own for
      // the point. This second one is what gets selected, so the drag moves the point and not the
      // whole curve.
      const int point = part.Call(slot::CreateControlPoint, part.Call(slot::CreateReference, curve, 0), index, 0);
      part.Call(slot::AddSelectedReference, part.Call(slot::ControlPointGetPointReference, point));
      ASSERT_TRUE(StartLinearDrag(part, {3, 1, 0})) << index << ' ' << part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {3, 1, 0})) << index << ' ' << part.Result();
      part.Call(slot::EntityGetSplineCurveData, curve, &after);
      for (int i = 0; i < 4; ++i) {
        // The shape is compared by its control points before and after. All four are looked at for
        // every handle, so a neighbour that moved a little along with it would be noticed.
        const Position &from = before.controlPointData[i].position, &to = after.controlPointData[i].position;
        EXPECT_NEAR(i == index ? 3 : 0, to.x - from.x, 1e-9) << index << ' ' << i;
        EXPECT_NEAR(i == index ? 1 : 0, to.y - from.y, 1e-9) << index << ' ' << i;
      }
    }
  }
}

// One of them is held; the rest of the curve goes along with the line that is dragged.
TEST(DraggedProfiles, FollowTheirNeighboursWithAFreeCurveThatIsHeldAtAPoint) {
  for (const ProfileSolverType solver : {ProfileSolverType3D, ProfileSolverType2D}) {
    DrawnEdit edit(DrawWithFreeCurve, {}, solver);
    InteractionHandle& part = edit.part;
    const int curve = EdgeAt(edit.wire, {63.125, 18.125, 0});
    const int point = part.Call(slot::CreateControlPoint, part.Call(slot::CreateReference, curve, 0), 1, 0);
    part.Call(slot::CreateRelation, RelationTypeFixed,
              Array<int>{part.Call(slot::ControlPointGetPointReference, point)});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({25, 40, 0}), {0, 5, 0})) << part.Result();
    SplineCurveData after;
    part.Call(slot::EntityGetSplineCurveData, curve, &after);
    // These are the control points in their order. The fixed one is at (70, 5), and the last one
    // is the corner that went along with the line.
    const Vec3 expected[] = {{50, 0, 0}, {70, 5, 0}, {65, 30, 0}, {50, 45, 0}};
    for (int i = 0; i < 4; ++i) {
      const Position& at = after.controlPointData[i].position;
      EXPECT_LT(Distance(expected[i], {at.x, at.y, at.z}), 1e-6) << solver << ' ' << i;
    }
  }
}

// Its points go along, with what is held to them.
TEST(DraggedProfiles, MoveAFreeCurveOnlyWithItsPoints) {
  struct Case {
    std::optional<RelationType> held;  // the point, or its distance from the left side
    std::vector<Vec3> ends;
  };
  const Case cases[] = {{{}, {{0, 0, 0}, {55, 0, 0}, {55, 40, 0}, {0, 40, 0}}},
                        {RelationTypeDistance, {{5, 0, 0}, {55, 0, 0}, {55, 40, 0}, {5, 40, 0}}},
                        {RelationTypeFixed, {{0, 0, 0}, {50, 0, 0}, {50, 40, 0}, {0, 40, 0}}}};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& [held, ends] : cases) {
      DrawnEdit edit(DrawWithFreeCurve);
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int curve = EdgeAt(edit.wire, {63.125, 18.125, 0});
      const int point = part.Call(slot::CreateControlPoint, part.Call(slot::CreateReference, curve, 0), 1, 0);
      // The list begins with the control point. For a distance the left side is added as the
      // second partner, while a fixed relation takes the point alone.
      Array<int> related{part.Call(slot::ControlPointGetPointReference, point)};
      if (held == RelationTypeDistance) related.Add(part.Call(slot::CreateReference, edit.At({0, 20, 0}), 0));
      if (held) part.Call(slot::CreateRelation, *held, related);
      // The drag has to succeed in all cases but the one with the fixed point, for both
      // algorithms. The ends are compared in either case, so the refused drag must also leave the
      // drawing as it was.
      EXPECT_EQ(held != RelationTypeFixed, edit.Drag(curve, {5, 0, 0}) == UpdateStatusModelChanged) << algorithm;
      ExpectEnds(edit.wire, ends);
    }
  }
}

// A handle that is made where a drawing is placed shapes the drawing.
TEST(DraggedProfiles, HaveTheirHandlesWhereTheyArePlaced) {
  for (const bool isPole : {true, false}) {
    DrawnEdit edit(DrawWithFreeCurve);
    InteractionHandle& part = edit.part;
    const int placed = part.Call(slot::CreateInstance, edit.wire, MovedBy({100, 0, 0}));
    const int owner =
        part.Call(slot::CreateReference, edit.At(isPole ? Vec3{63.125, 18.125, 0} : Vec3{0, 20, 0}), placed);
    const int point = isPole ? part.Call(slot::CreateControlPoint, owner, 1, 0)
                             : part.Call(slot::CreateCoincidentPoint, owner, CoincidentPointTypeMidPoint, nullptr);
    part.Call(slot::AddSelectedReference, isPole ? part.Call(slot::ControlPointGetPointReference, point)
                                                 : part.Call(slot::CoincidentPointGetPointReference, point));
    ASSERT_TRUE(StartLinearDrag(part, {3, 1, 0})) << part.Result();
    ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {3, 1, 0})) << part.Result();
    // The second of four control points has the weight 3/8 in the middle of the curve. The step
    // (3, 1) therefore moves that place by (1.125, 0.375), from (63.125, 18.125) to (64.25, 18.5).
    // The middle of the left side takes the full step and comes to (3, 21).
    EXPECT_NO_THROW(EdgeAt(edit.wire, isPole ? Vec3{64.25, 18.5, 0} : Vec3{3, 21, 0})) << Dump(edit.wire);
  }
}

// A half circle that its line cannot reach any more. The line turns then, whether the middle of the arc is shown or
// not.
TEST(DraggedProfiles, KeepTheShapeOfAnArcThatLeavesItsLine) {
  for (const bool hasHandle : {false, true}) {
    DrawnEdit edit([] { return DrawWire({100, 0, 0}, {{{0, 0, 0}, {{50, 0, 0}}}, {{-40, 0, 0}}}); });
    const int arc = edit.At({50, 50, 0}), reference = edit.part.Call(slot::CreateReference, arc, 0);
    // The handle is made but not selected. It merely exists, and its presence must not change what
    // the drag does.
    if (hasHandle) edit.part.Call(slot::CreateCoincidentPoint, reference, CoincidentPointTypeMidPoint, nullptr);
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(arc, {0, -60, 0})) << edit.part.Result();
    ExpectEnds(edit.wire, {{100, -60, 0}, {0, -60, 0}, {-40, 0, 0}});
  }
}

// Its ends slide along the lines beside it as long as these reach it.
TEST(DraggedProfiles, SlideWithAnArcWhoseMiddleIsShown) {
  DrawnEdit edit([] {
    const Vec3 middle{35, 0, 0};
    return DrawWire({}, {{{25, 0, 0}}, {{45, 0, 0}, middle}, {{70, 0, 0}}, {{70, 40, 0}}, {{0, 40, 0}}, {{0, 0, 0}}});
  });
  const int arc = edit.At({35, -10, 0}), reference = edit.part.Call(slot::CreateReference, arc, 0);
  edit.part.Call(slot::CreateCoincidentPoint, reference, CoincidentPointTypeMidPoint, nullptr);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(arc, {0, 2, 0})) << edit.part.Result();
  // Half of the chord that the line y = 0 cuts from the circle about (35, 2): √(10² - 2²) = √96,
  // about 9.8. So the ends move from 25 and 45 to about 25.2 and 44.8.
  const double half = std::sqrt(96.);
  ExpectEnds(edit.wire, {{0, 0, 0}, {35 - half, 0, 0}, {35 + half, 0, 0}, {70, 0, 0}, {70, 40, 0}, {0, 40, 0}});
}

// Its sides turn, and touch the other one where that is.
TEST(DraggedProfiles, LengthenALinkWithItsEye) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] {
      // The lines touch both circles, so their slope has the sine (20 - 10) / 100 = 0.1 and the
      // cosine √0.99. This gives the joints: 20 · 0.1 = 2 for the large eye, and 100 + 10 · 0.1 =
      // 101 for the small one.
      const double cosine = std::sqrt(0.99);
      return DrawWire({2, -20 * cosine, 0}, {{{101, -10 * cosine, 0}},
                                             {{101, 10 * cosine, 0}, {{100, 0, 0}}},
                                             {{2, 20 * cosine, 0}},
                                             {{2, -20 * cosine, 0}, {{0, 0, 0}}}});
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int eye = edit.At({110, 0, 0});
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(eye, {8, 0, 0})) << edit.part.Result();
    // The tip of the small eye goes from 110 to 118 in any case. With the first algorithm the
    // whole link moves, so the other end goes from -20 to -12. With the second the large eye stays
    // at -20, and the link gets longer.
    for (const double end : {118, algorithm == ConfigureAlgorithm1 ? -12 : -20}) EXPECT_NO_THROW(edit.At({end, 0, 0}));
    ExpectSmoothJoints(eye);
  }
}

// Its bores lie in the middle of its eyes, or only one is said to. The eye that goes along keeps its radius, also where
// no radius is locked.
TEST(DraggedProfiles, TakeTheEyeOfALinkAlongWithItsBore) {
  for (const bool areBothSaid : {true, false}) {
    DrawnEdit edit([] {
      const double cosine = std::sqrt(0.99);
      NetBuilder builder(BX::BodyType::Wire);
      DrawPieces(builder, {2, -20 * cosine, 0},
                 {{{101, -10 * cosine, 0}},
                  {{101, 10 * cosine, 0}, {{100, 0, 0}}},
                  {{2, 20 * cosine, 0}},
                  {{2, -20 * cosine, 0}, {{0, 0, 0}}}});
      DrawHole(builder, {0, 0, 0}, 8);
      DrawHole(builder, {100, 0, 0}, 5);
      return builder.Commit();
    });
    if (areBothSaid) edit.Relate({RelationTypeConcentric, {{-20, 0, 0}, {-8, 0, 0}}});
    edit.Relate({RelationTypeConcentric, {{110, 0, 0}, {95, 0, 0}}});
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({95, 0, 0}), {0, 3, 0})) << edit.part.Result();
    // The three places are the tip of the small eye and the left of its bore, both 3 higher, and
    // the far end of the large eye, which has not moved. Finding the first two shows the radii 10
    // and 5 as well.
    for (const Vec3& place : {Vec3{110, 3, 0}, Vec3{95, 3, 0}, Vec3{-20, 0, 0}}) EXPECT_NO_THROW(edit.At(place));
  }
}

// Its crown goes with the window in it, and the legs with that.
TEST(DraggedProfiles, TakeAnArchAlongWithItsWindow) {
  DrawnEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawPieces(builder, {}, {{{60, 0, 0}}, {{60, 70, 0}}, {{0, 70, 0}, {{30, 70, 0}}}, {{}}});
    DrawHole(builder, {30, 70, 0}, 10);
    return builder.Commit();
  });
  edit.Relate({RelationTypeConcentric, {{30, 100, 0}, {20, 70, 0}}});
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({20, 70, 0}), {3, 0, 0})) << edit.part.Result();
  // All four corners are 3 further to the right. The last place is the vertex of the circle
  // itself, which went from (40, 70) to (43, 70).
  ExpectEnds(edit.wire, {{3, 0, 0}, {63, 0, 0}, {63, 70, 0}, {3, 70, 0}, {43, 70, 0}});
}

// Only the wall that is turned leans: the runs beyond stay level.
TEST(DraggedProfiles, TurnOneWallOfASerpentine) {
  DrawnEdit edit([] {
    const Vec3 right{50, 15, 0}, left{10, 35, 0};
    return DrawWire({}, {{{50, 0, 0}},
                         {{50, 30, 0}, right},
                         {{10, 30, 0}},
                         {{10, 40, 0}, left, -1},
                         {{60, 40, 0}},
                         {{60, 50, 0}},
                         {{10, 50, 0}},
                         {{10, 20, 0}, left},
                         {{50, 20, 0}},
                         {{50, 10, 0}, right, -1},
                         {{0, 10, 0}},
                         {{}}});
  });
  edit.KeepRoundCorners();
  const int turned = edit.At({30, 10, 0});
  edit.Select(turned);
  const double middle[] = {30, 10, 0}, up[] = {0, 0, 1};
  edit.part.Call(slot::OperationSetDragRotate, middle, up);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  edit.part.Call(slot::OperationStart);
  edit.part.Call(slot::OperationStepDragRotate, 0.17);
  ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << edit.part.Result();
  for (const int edge : VOVERAD019::QORBody::FromTag(edit.wire).GetOwnEdges()) {
    VOVERAD019::GeometryDefinition line;
    if (VOVERAD019::BXUtils().EntityGetGeometryDefinition(edge, line) != VOVERAD019::EntityClass::Line) continue;
    // The smaller part of the direction is zero for a line that is level or upright, and more for
    // one that leans. Arcs are skipped above, since they have no such direction.
    const double lean = std::min(std::abs(line.axis.x()), std::abs(line.axis.y()));
    // The comparison works both ways: the turned wall has to lean by more than 1e-6, and none of
    // the other lines may.
    EXPECT_EQ(edge == turned, lean > 1e-6) << Dump(edit.wire);
  }
}

// The other leg of an arch gets as long.
TEST(DraggedProfiles, RaiseAnArchWithItsLeg) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] {
      return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 70, 0}}, {{0, 70, 0}, {{30, 70, 0}}}, {{}}});
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(edit.Relate({RelationTypeLength, {{60, 35, 0}}}), 72));
    // The algorithms put the 2 in different places. The first lets the foot go down by 1 and the
    // top up by 1, the second leaves the foot at 0. The length and the shape are the same, so the
    // ends are counted from the foot.
    const double foot = algorithm == ConfigureAlgorithm1 ? -1 : 0;
    ExpectEnds(edit.wire, {{0, foot, 0}, {60, foot, 0}, {60, foot + 72, 0}, {0, foot + 72, 0}});
    // The crown has the radius 30 and stands on legs of 72, so its highest place is foot + 102.
    ExpectSmoothJoints(edit.At({30, foot + 102, 0}));
  }
}

// The circle has the radius 8 about (20, 20) and a handle at its rightmost place, (28, 20). When
// the radius is driven to 5, the centre has to stay and the handle has to come in to (25, 20). If
// the handle held its place instead, the centre would slide to 23.
TEST(DraggedProfiles, LeaveACircleWithAHandleItsCentre) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawHole(builder, {20, 20, 0}, 8);
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int circle = edit.part.Call(slot::CreateReference, edit.At({20, 28, 0}), 0);
    const int handle =
        edit.part.Call(slot::CreateCoincidentPoint, circle, CoincidentPointTypeExtremePositiveX, nullptr);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(edit.Relate({RelationTypeRadius, {{20, 28, 0}}}), 5));
    EXPECT_NO_THROW(edit.At({15, 20, 0})) << algorithm << Dump(edit.wire);
    Position place;
    edit.part.Call(slot::CoincidentPointGetPosition, handle, place);
    EXPECT_NEAR(25, place.x, 1e-6) << algorithm;
  }
}

// The point of its centre, which nothing else uses, goes along.
TEST(DraggedProfiles, WidenAnArchWithItsCentre) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] {
      return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 70, 0}}, {{0, 70, 0}, {{30, 70, 0}}}, {{}}});
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int arc = edit.part.Call(slot::CreateReference, edit.At({30, 100, 0}), 0);
    const int centre = edit.part.Call(slot::CreateCentrePoint, arc);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({60, 35, 0}), {10, 0, 0}));
    ExpectEnds(edit.wire, {{0, 0, 0}, {70, 0, 0}, {70, 70, 0}, {0, 70, 0}});
    PointData point;
    // The centre point has a reference of its own, and from there the test gets to the point in
    // the model. Its stored position is read, not one that is worked out from the arc.
    const int place = edit.part.Call(slot::CentrePointGetPointReference, centre);
    edit.part.Call(slot::EntityGetPointData, edit.part.Call(slot::ReferenceGetEntity, place), &point);
    EXPECT_NEAR(35, point.position.x, 1e-6) << algorithm;
  }
}

// Its sides would have to cross for that.
TEST(DraggedProfiles, DoNotRoundACornerFromOutside) {
  DrawnEdit edit(DrawRoundCorner);
  InteractionHandle& part = edit.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  const int arc = part.Call(slot::CreateReference, edit.At({50 + 10 * std::sqrt(0.5), 10 - 10 * std::sqrt(0.5), 0}), 0);
  const int middle = part.Call(slot::CreateCoincidentPoint, arc, CoincidentPointTypeMidPoint, nullptr);
  part.Call(slot::AddSelectedReference, part.Call(slot::CoincidentPointGetPointReference, middle));
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1};
  part.Call(slot::OperationSetDragPlanar, origin, up, origin);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  // The first step is 2 √2 long, about 2.83, which leaves an arc of radius 3.2 or so. The second
  // is about 7.07 long and would take the middle beyond the sharp corner, so the update may not
  // tell of a change.
  for (const auto& [way, hasRoom] : {std::pair{2., true}, {5., false}}) {
    const double step[] = {way, -way, 0};
    part.Call(slot::OperationStepDragPlanar, step);
    EXPECT_EQ(hasRoom, part.Call(slot::OperationUpdate) == UpdateStatusModelChanged) << way << '\n' << Dump(edit.wire);
  }
}

// By a handle, also over the sides of an outline, or by the end of a line that is tied to it. Where edges may come off,
// this one stays at its ends.
TEST(DraggedProfiles, TurnAnArcOverWithItsMiddle) {
  struct Case {
    bool isTied = false, isClosed = false;
    OperationDetachMode mode = OperationDetachModeOff;
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& [isTied, isClosed, mode] :
         {Case{}, Case{.isTied = true}, Case{.isClosed = true}, Case{.mode = OperationDetachModeOn}}) {
      if (algorithm == ConfigureAlgorithm2 && mode == OperationDetachModeOn) continue;  // asks what comes off
      SCOPED_TRACE(testing::Message() << algorithm << isTied << isClosed << mode);
      DrawnEdit edit([&] {
        NetBuilder builder(BX::BodyType::Wire);
        DrawPieces(builder, {100, 0, 0}, {{{0, 0, 0}, {{50, 0, 0}}}});
        // Three sides close the outline below the arc, down to -80. At the height -40 the middle
        // of the arc hangs inside them, so it has passed the line between its ends without
        // touching the rest.
        if (isClosed) DrawPieces(builder, {0, 0, 0}, {{{0, -80, 0}}, {{100, -80, 0}}, {{100, 0, 0}}});
        if (isTied) builder.Straight({50, 50, 0}, {50, 90, 0});
        return builder.Commit();
      });
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      part.Call(slot::SetOperationDetachMode, mode);
      const int arc = EdgeAt(edit.wire, {50, 50, 0});
      const Vec3 ends[] = {{0, 0, 0}, {100, 0, 0}}, middle{50, 50, 0};
      for (const Vec3& end : ends) edit.Relate({RelationTypeFixed, {end}});
      const int reference = part.Call(slot::CreateReference, arc, 0);
      int dragged = 0;
      if (isTied) {
        dragged = part.Call(slot::CreateReference, VertexAt(edit.wire, middle), 0);
        part.Call(slot::CreateRelation, RelationTypeCoincident, Array<int>{reference, dragged});
        // The end of the extra line lies on the arc by one relation. This one keeps it halfway
        // between the ends of the arc, so that dragging it means dragging the middle.
        edit.Relate({RelationTypeMidPoint, {ends[0], ends[1], middle}});
      } else {
        const int point = part.Call(slot::CreateCoincidentPoint, reference, CoincidentPointTypeMidPoint, nullptr);
        // Either way a reference to a point is selected: the vertex at the end of the extra line,
        // or the point of a handle on the arc. From here on the two kinds are treated alike.
        dragged = part.Call(slot::CoincidentPointGetPointReference, point);
      }
      part.Call(slot::AddSelectedReference, dragged);
      const double origin[] = {0, 0, 0}, up[] = {0, 0, 1};
      part.Call(slot::OperationSetDragPlanar, origin, up, origin);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      // The heights change their side twice, from 10 to -10 and from -40 to 20. None of them is 0,
      // where the arc would be a straight line and have no finite radius.
      for (const double height : {10, -10, -40, 20}) {
        // Steps count from the start, where the middle was at 50. For the height 10 the step is
        // -40, and for -40 it is -90.
        const double step[] = {0, height - 50, 0};
        part.Call(slot::OperationStepDragPlanar, step);
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << height;
        VOVERAD019::Vec reached;
        // The arc keeps its tag through all steps, and its middle is measured on the curve itself.
        // So this would fail if merely the handle had moved.
        VOVERAD019::BXUtils().EdgeGetMidPosition(arc, reached);
        EXPECT_NEAR(height, reached.y, 1e-6);
      }
    }
  }
}

// It keeps its height over the line between its ends.
TEST(DraggedProfiles, TakeAConicAlongWithItsCorner) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  const Array<int> curves = {part.Call(slot::CreateConic, ConicData{{0, 0, 0}, {50, 0, 0}, {20, 30, 0}, 0.5}),
                             part.Call(slot::CreateLine, LineData{{50, 0, 0}, {0, -1, 0}})};
  const auto [wires, edges] = DrawProfile(part, curves, {{0, 1}, {0, 40}});
  const int corner = VertexAt(wires[0], {50, 0, 0});
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, corner, 0));
  ASSERT_TRUE(StartLinearDrag(part, {10, 0, 0})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {10, 0, 0})) << part.Result();
  ConicData conic;
  // For the shape value 0.5 the middle of the conic is a quarter of the start, plus half of the
  // control point, plus a quarter of the end. With the new ends and (24, 36) that gives (27, 18),
  // and the edge has to be found there.
  ASSERT_TRUE(part.Call(slot::EntityGetConicData, EdgeAt(wires[0], {27, 18, 0}), &conic));
  // The line between the ends grew from 50 to 60, by the factor 1.2. The control point goes in the
  // same proportion, from (20, 30) to (24, 36).
  EXPECT_NEAR(24, conic.control.x, 1e-9);
  EXPECT_NEAR(36, conic.control.y, 1e-9);
}

// Also where only a neighbour is dragged, and the curve gives way by itself.
TEST(DraggedProfiles, LeaveNoPointBesideItsCurve) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    SplineCurveData drawn{.degree = 2, .knotVector = {0, 0, 0, 1, 1, 1}};
    for (const Position& place : {Position{0, 0, 0}, {30, 40, 0}, {60, 0, 0}}) drawn.controlPointData.Add({place});
    // With the control points (0, 0), (30, 40) and (60, 0) a curve of degree 2 passes (30, 20) in
    // its middle, so the three places really lie on it.
    for (const Position& place : {Position{0, 0, 0}, {30, 20, 0}, {60, 0, 0}})
      drawn.interpolationPointData.Add({place});
    const Array<int> curves = {part.Call(slot::CreateSplineCurve, drawn),
                               part.Call(slot::CreateLine, LineData{{60, 0, 0}, {0, -1, 0}})};
    const auto [wires, edges] = DrawProfile(part, curves, {{0, 1}, {0, 40}});
    const int curve = part.Call(slot::CreateReference, edges[0], 0);
    const int control = part.Call(slot::CreateControlPoint, curve, 1, 0);
    const int passed = part.Call(slot::CreateInterpolationPoint, curve, 1);
    // The place in the curve's data is compared with the point that the host's reference leads to.
    // The tolerance of 1e-8 covers rounding and nothing more.
    const auto expectAt = [&](const Position& place, int reference) {
      PointData point;
      part.Call(slot::EntityGetPointData, part.Call(slot::ReferenceGetEntity, reference), &point);
      EXPECT_NEAR(0, std::hypot(place.x - point.position.x, place.y - point.position.y), 1e-8) << algorithm;
    };

    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, edges[1], 0));
    ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0})) << part.Result();
    ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {10, 0, 0})) << part.Result();
    SplineCurveData moved;
    ASSERT_TRUE(part.Call(slot::EntityGetSplineCurveData, edges[0], &moved));
    // The line went 10 to the right, and the middle control point must have gone more than 1 with
    // it. Without this check a curve that did not change its shape could pass the two that follow.
    EXPECT_GT(moved.controlPointData[1].position.x, 31);
    expectAt(moved.controlPointData[1].position, part.Call(slot::ControlPointGetPointReference, control));
    expectAt(moved.interpolationPointData[1].position, part.Call(slot::InterpolationPointGetPointReference, passed));
  }
}

// It follows its points, and they follow it.
TEST(DraggedProfiles, BendAConicByItsPoints) {
  const struct {
    int point;  // that is dragged, or the edge beside the conic
    Position start, control, end;
  } cases[] = {{0, {43, -2, 0}, {70, 30, 0}, {100, 0, 0}},
               {1, {40, 0, 0}, {73, 28, 0}, {100, 0, 0}},
               {2, {40, 0, 0}, {70, 30, 0}, {103, -2, 0}},
               {-1, {40, 0, 0}, {71.5, 31.5, 0}, {103, 0, 0}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.point);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
    part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
    const Array<int> curves = {part.Call(slot::CreateConic, ConicData{{40, 0, 0}, {100, 0, 0}, {70, 30, 0}, 0.5}),
                               part.Call(slot::CreateLine, LineData{{100, 0, 0}, {0, -1, 0}})};
    const auto [wires, edges] = DrawProfile(part, curves, {{0, 1}, {0, 40}});
    const int curve = part.Call(slot::CreateReference, edges[0], 0);
    std::array<int, 3> points;
    for (int i = 0; i < 3; ++i) {
      points[i] = part.Call(slot::ControlPointGetPointReference, part.Call(slot::CreateControlPoint, curve, i, 0));
    }
    part.Call(slot::AddSelectedReference,
              c.point < 0 ? part.Call(slot::CreateReference, edges[1], 0) : points[c.point]);
    ASSERT_TRUE(StartLinearDrag(part, {3, -2, 0})) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {3, -2, 0})) << part.Result();
    ConicData conic;
    ASSERT_TRUE(part.Call(slot::EntityGetConicData, edges[0], &conic));
    const std::pair<Position, Position> places[] = {
        {c.start, conic.start}, {c.control, conic.control}, {c.end, conic.end}};
    for (int i = 0; i < 3; ++i) {
      const auto& [expected, place] = places[i];
      PointData point;
      part.Call(slot::EntityGetPointData, part.Call(slot::ReferenceGetEntity, points[i]), &point);
      // The first of the two checks reads the conic, the second the point of the handle. They can
      // differ if one follows the drag and the other is forgotten.
      EXPECT_NEAR(0, std::hypot(expected.x - place.x, expected.y - place.y), 1e-8) << place.x << ' ' << place.y;
      EXPECT_NEAR(0, std::hypot(expected.x - point.position.x, expected.y - point.position.y), 1e-8) << i;
    }
    EXPECT_NO_THROW(VertexAt(wires[0], {c.end.x, c.end.y, 0}));
  }
}

// Its points were made for a free curve, which has more of them.
TEST(DraggedProfiles, LeaveAConicAloneThatIsSwappedForTheCurveOfAPoint) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  SplineCurveData drawn{.degree = 3, .knotVector = {0, 0, 0, 0, 1, 1, 1, 1}};
  for (const Position& place : {Position{0, 0, 0}, {10, 20, 0}, {50, 20, 0}, {60, 0, 0}})
    drawn.controlPointData.Add({place});
  const Array<int> curves = {part.Call(slot::CreateSplineCurve, drawn),
                             part.Call(slot::CreateConic, ConicData{{60, 0, 0}, {100, 0, 0}, {80, 30, 0}, 0.5})};
  const auto [wires, edges] = DrawProfile(part, curves, {{0, 1}, {0, 1}});
  const int curve = part.Call(slot::CreateReference, edges[0], 0);
  const int point = part.Call(slot::CreateControlPoint, curve, 3, 0);
  part.Call(slot::ReferenceSwapEntity, curve, edges[1], false, false);
  part.Call(slot::AddSelectedReference, part.Call(slot::ControlPointGetPointReference, point));
  ASSERT_TRUE(StartLinearDrag(part, {3, 1, 0})) << part.Result();
  // What the step returns is left open. The test cares for the conic alone, which must still have
  // its control point at x = 80, without even a rounding error.
  StepLinearDrag(part, {3, 1, 0});
  ConicData conic;
  ASSERT_TRUE(part.Call(slot::EntityGetConicData, edges[1], &conic));
  EXPECT_EQ(80, conic.control.x);
}

// The lines beside it meet at its tip, and do so after one of them has moved, or the conic itself, also in a loop.
TEST(DraggedProfiles, KeepAConicSmooth) {
  for (const auto& [dragged, isInLoop] : {std::pair(2, false), {0, false}, {2, true}}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
    LookForAll(part, GeometricFindRelationshipTypeTangentAtEdge);
    const auto [wires, edges] = DrawSmoothConic(part);
    Array<int> references;
    for (const int edge : edges) references.Add(part.Call(slot::CreateReference, edge, 0));
    if (isInLoop) part.Call(slot::CreateLoop, references);
    part.Call(slot::AddSelectedReference, references[dragged]);
    ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0})) << part.Result();
    for (const double way : {6.0, -5.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {way, 0, 0})) << part.Result();
      ConicData conic;
      ASSERT_TRUE(part.Call(slot::EntityGetConicData, edges[0], &conic));
      // The steps count from the start, so the second one leaves the tip at 55 and not at 61.
      EXPECT_NEAR(60 + way, conic.control.x, 1e-9);
      EXPECT_NEAR(0, conic.control.y, 1e-9);
      // The far end of the upright line was at (60, 50). It has to go sideways with the rest, so
      // the line is still upright and the conic has not got its smoothness from a line that leans.
      EXPECT_NO_THROW(VertexAt(wires[0], {60 + way, 50, 0})) << dragged;
    }
  }
}

// Its ends have points of their own, which go with its corners, and take these along. It bends only where its tip is
// held.
TEST(DraggedProfiles, KeepAConicWithPointsSmooth) {
  const struct {
    int dragged;  // a point, or the second line
    bool isTipFixed;
    Position control;
  } cases[] = {{-1, false, {64, 0, 0}},
               {-1, true, {60, 0, 0}},
               {0, false, {60, 3 * 60 / 44.0, 0}},
               {2, false, {60 + 4 * 50 / 17.0, 0, 0}}};
  for (const auto& [dragged, isTipFixed, control] : cases) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
    LookForAll(part, GeometricFindRelationshipTypeIdentical);
    // Smoothness is looked for only where a point is dragged. In the cases with the line the conic
    // has to do without that find.
    if (dragged >= 0) LookForAll(part, GeometricFindRelationshipTypeTangentAtEdge);
    const auto [wires, edges] = DrawSmoothConic(part);
    const int curve = part.Call(slot::CreateReference, edges[0], 0);
    std::array<int, 3> points;
    for (int i = 0; i < 3; ++i) {
      points[i] = part.Call(slot::ControlPointGetPointReference, part.Call(slot::CreateControlPoint, curve, i, 0));
    }
    if (isTipFixed) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{points[1]});
    part.Call(slot::AddSelectedReference,
              dragged < 0 ? part.Call(slot::CreateReference, edges[2], 0) : points[dragged]);
    const Vec3 way{4, dragged < 0 ? 0.0 : 3.0, 0};
    ASSERT_TRUE(StartLinearDrag(part, way)) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way)) << part.Result();
    ConicData conic;
    ASSERT_TRUE(part.Call(slot::EntityGetConicData, edges[0], &conic));
    EXPECT_NEAR(control.x, conic.control.x, 1e-9) << dragged;
    EXPECT_NEAR(control.y, conic.control.y, 1e-9) << dragged;
  }
}

// The solver knows no other point of it, which could take it along.
TEST(DraggedProfiles, LeaveTheTipOfAConicWhereItIsFixed) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  const auto [wires, edges] = DrawSmoothConic(part);
  const int tip = part.Call(slot::CreateControlPoint, part.Call(slot::CreateReference, edges[0], 0), 1, 0);
  const Array<int> fixed = {part.Call(slot::ControlPointGetPointReference, tip)};
  ASSERT_TRUE(part.Call(slot::CreateRelation, RelationTypeFixed, fixed));
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, edges[2], 0));
  ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0})) << part.Result();
  StepLinearDrag(part, {6, 0, 0});
  ConicData conic;
  ASSERT_TRUE(part.Call(slot::EntityGetConicData, edges[0], &conic));
  EXPECT_EQ(60, conic.control.x);
}

// The points through which a curve was drawn stay on it, with what the host has put there: where it moves, comes off or
// gets another shape.
TEST(DraggedProfiles, TakeThePointsOfACurveAlong) {
  const std::pair<bool, OperationDetachMode> cases[] = {
      {false, OperationDetachModeOff}, {false, OperationDetachModeOn}, {true, OperationDetachModeOff}};
  for (const auto& [isCorner, mode] : cases) {
    SCOPED_TRACE(testing::Message() << isCorner << mode);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    LookForAll(part, GeometricFindRelationshipTypeTangentAtEdge);
    part.Call(slot::SetAllowSelfIntersectingProfileBodies, true);
    part.Call(slot::SetOperationDetachMode, mode);
    SplineCurveData drawn{.degree = 3, .knotVector = {0, 0, 0, 0, 1, 1, 1, 1}};
    for (const Position& place : {Position{40, 0, 0}, {50, 15, 0}, {90, 15, 0}, {100, 0, 0}})
      drawn.controlPointData.Add({.position = place});
    for (const Position& place : {Position{40, 0, 0}, {70, 11.25, 0}, {100, 0, 0}})
      drawn.interpolationPointData.Add({.position = place});
    const Array<int> curves = {part.Call(slot::CreateSplineCurve, drawn),
                               part.Call(slot::CreateLine, LineData{{100, 0, 0}, {0, -1, 0}})};
    const auto [wires, edges] = DrawProfile(part, curves, {{0, 1}, {0, 40}});
    const int curve = part.Call(slot::CreateReference, edges[0], 0);
    const int point = part.Call(slot::CreateInterpolationPoint, curve, 1);
    const int handle = part.Call(slot::InterpolationPointGetPointReference, point);
    const int corner = part.Call(slot::CreateReference, VertexAt(wires[0], {100, 0, 0}), 0);
    part.Call(slot::AddSelectedReference, isCorner ? corner : curve);
    ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0})) << part.Result();
    for (const double way : {5.0, -3.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, way, 0})) << part.Result();
      SplineCurveData moved;
      part.Call(slot::EntityGetSplineCurveData, edges[0], &moved);
      // The number is checked first, and the check is fatal, because the next line reads the
      // second point of the list.
      ASSERT_EQ(3, moved.interpolationPointData.GetSize());
      const Position& through = moved.interpolationPointData[1].position;
      // The place from the curve's data is looked up in the wire and has to lead to this very
      // edge. So the point is on the curve as it is drawn now, not merely stored with it.
      EXPECT_EQ(edges[0], EdgeAt(wires[0], {through.x, through.y, 0}));
      PointData at;
      part.Call(slot::EntityGetPointData, part.Call(slot::ReferenceGetEntity, handle), &at);
      EXPECT_NEAR(0, kernel::Distance({through.x, through.y, 0}, {at.position.x, at.position.y, 0}), 1e-9);
    }
  }
}

// The lines beside the arc turn, and must not leave the plane.
TEST(DraggedProfiles, StaySmoothInAnyPlane) {
  // The rows have the length 1 and stand square to each other, so this turns and shifts without
  // scaling: 0.6² + 0.8² = 1 in the first one. None of the drawing's directions falls on an axis
  // of space.
  const kernel::Transform place = {
      {{0.6, -0.8, 0, 4000}, {0.48, 0.36, -0.8, 3000}, {0.64, 0.48, 0.6, -2000}, {0, 0, 0, 1}}};
  const auto draw = [] { return DrawWire({0, 0, 0}, {{{50, 0, 0}}, {{50, 40, 0}, {{50, 20, 0}}}, {{0, 40, 0}}}); };
  DrawnEdit edit(draw, place);
  edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
  const int arc = EdgeAt(edit.wire, place.Point({70, 20, 0}));
  // A place has to be turned and shifted, but the step is only a direction with a length. Shifting
  // it as well would add thousands to the 5 that are meant.
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(arc, place.Vector({0, 5, 0})));
}

// Classes that the configure has just made are not the host's, though it may relax all of those.
TEST(DraggedProfiles, AreScaledWhereAllMayBeRelaxed) {
  DrawnEdit edit(MakeRectangle, {}, ProfileSolverType2D);
  for (int type = 0; type < GeometricFindRelationshipTypeMax; ++type) {
    edit.LookFor(static_cast<GeometricFindRelationshipType>(type));
  }
  edit.part.Call(slot::SetRelaxableObjectMode, RelaxableObjectTypeApplicationConstraint, RelaxableObjectModeAll);
  Array<int> sides;
  for (const Vec3& place : {Vec3{50, 0, 0}, {100, 30, 0}, {50, 60, 0}, {0, 30, 0}}) sides.Add(edit.At(place));
  const double corner[] = {0, 0, 0};
  edit.part.Call(slot::OperationSetDragScaleValue, sides, corner, 0);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  edit.part.Call(slot::OperationStart);
  edit.part.Call(slot::OperationStepDragScaleValue, 1.5);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  ExpectEnds(edit.wire, {{0, 0, 0}, {150, 0, 0}, {150, 90, 0}, {0, 90, 0}});
}

// Whether the host's class is still supported is asked in the middle of the find.
TEST(DraggedProfiles, LeaveNothingOfWhatMayBeRelaxed) {
  DrawnEdit edit(DrawCorner, {}, ProfileSolverType2D);
  InteractionHandle& part = edit.part;
  edit.LookFor(GeometricFindRelationshipTypeSameDirection);
  edit.LookFor(GeometricFindRelationshipTypePerpendicular);
  part.Call(slot::SetRelaxableObjectMode, RelaxableObjectTypeApplicationConstraint, RelaxableObjectModeAll);
  const Array<int> members{part.Call(slot::CreateReference, edit.At({25, 0, 0}), 0)};
  part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, members, nullptr);
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({50, 30, 0}), {5, 0, 0}));
  edit.Finish();
  Array<int> invalid;
  EXPECT_TRUE(part.Call(slot::DebugCheckValidity, part.Tag(), &invalid, nullptr));
}

// Two classes of the host are found to have one direction, which the head of the second one follows.
TEST(DraggedProfiles, StayParallelWhereClassesHaveHeads) {
  DrawnEdit edit(MakeRectangle);
  edit.LookFor(GeometricFindRelationshipTypeSameDirection);
  for (const double y : {0, 60}) {
    int top = edit.part.Call(slot::CreateReference, edit.At({50, y, 0}), 0);
    for (const auto type :
         {EquivalenceClassTypeIdentical, EquivalenceClassTypeSameAxis, EquivalenceClassTypeSameDirection}) {
      // The new class takes the place of its member, so that the next round wraps it in turn.
      // After the loop the variable holds the class of the direction.
      top = edit.part.Call(slot::CreateEquivalenceClass, type, Array<int>{top}, nullptr);
    }
    ASSERT_NE(0, edit.part.Call(slot::EquivalenceClassCreateHeadReference, top)) << edit.part.Result();
  }
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({100, 60, 0}), {4, 3, 0}));
  // The corner goes by (4, 3). As the sides stay parallel, the right one goes to 104 and the upper
  // one to 63 as a whole, and the rectangle remains one.
  ExpectEnds(edit.wire, {{0, 0, 0}, {104, 0, 0}, {104, 63, 0}, {0, 63, 0}});
}

// The lower and the upper side are held parallel by a relation that is marked as one of the host's
// own. If such relations may be relaxed, the upper side tips when its right corner goes up by 10.
// If not, its left corner has to go up to 70, too.
TEST(DraggedProfiles, TurnEdgesWhoseRelationIsRelaxed) {
  for (const bool isRelaxed : {false, true}) {
    DrawnEdit edit(MakeRectangle, {}, ProfileSolverType2D);
    const int relation = edit.Relate({RelationTypeParallel, {{50, 0, 0}, {50, 60, 0}}});
    edit.part.Call(slot::ObjectSetApplicationProperty, relation, RelaxableObjectTypeApplicationConstraint, true);
    const RelaxableObjectMode mode = isRelaxed ? RelaxableObjectModeAll : RelaxableObjectModeNone;
    edit.part.Call(slot::SetRelaxableObjectMode, RelaxableObjectTypeApplicationConstraint, mode);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({100, 60, 0}), {0, 10, 0}));
    ExpectEnds(edit.wire, {{0, 0, 0}, {100, 0, 0}, {100, 70, 0}, {0, isRelaxed ? 60.0 : 70.0, 0}});
  }
}

// Both upright sides have to be equally long. The solver for the plane makes the relation, and
// lifting the right corner by 5 lifts the left one as well. The solver for space makes none and
// returns 0, so the rest is skipped for it.
TEST(DraggedProfiles, KeepEdgesThatShallBeEquallyLong) {
  for (const ProfileSolverType solver : {ProfileSolverType2D, ProfileSolverType3D}) {
    DrawnEdit edit(MakeRectangle, {}, solver);
    const Array<int> sides{edit.Select(EdgeAt(edit.wire, {0, 30, 0})), edit.Select(EdgeAt(edit.wire, {100, 30, 0}))};
    const int relation = edit.part.Call(slot::CreateRelation, RelationTypeEqualLength, sides);
    EXPECT_EQ(solver == ProfileSolverType2D, relation != 0) << "in space nothing keeps it";
    if (!relation) continue;
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {100, 60, 0}), {0, 5, 0}));
    ExpectEnds(edit.wire, {{0, 0, 0}, {100, 0, 0}, {100, 65, 0}, {0, 65, 0}});
  }
}

// The rest of the wire is in two pieces as long as the edges beside the corner are changed.
TEST(DraggedProfiles, StayInOnePiece) {
  DrawnEdit edit([] {
    return MakeWire(std::vector<Vec3>{{0, 0, 0}, {10, 9, 0}, {20, 0, 0}, {30, 9, 0}, {40, 0, 0}}, false);
  });
  edit.KeepRoundCorners();
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {20, 0, 0}), {1, 2, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {10, 9, 0}, {21, 2, 0}, {30, 9, 0}, {40, 0, 0}});
}

// With the directions locked to those of the plane a dragged corner moves whole sides. The right
// one goes to 110 and the upper one to 65, where without the lock the corner would move alone.
TEST(DraggedProfiles, StaySquareToTheirPlane) {
  DrawnEdit edit(MakeRectangle);
  edit.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {100, 60, 0}), {10, 5, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {110, 0, 0}, {110, 65, 0}, {0, 65, 0}});
}

TEST(DraggedProfiles, KeepTheirRoundCorners) {
  DrawnEdit edit(DrawRoundCorner);
  edit.KeepRoundCorners();
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {60, 25, 0}), {5, 0, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {55, 0, 0}, {65, 10, 0}, {65, 40, 0}});
  // The lookup itself is the check, as the arc must have its new middle there: still 10 from the
  // centre, which went from (50, 10) to (55, 10).
  EdgeAt(edit.wire, Vec3{55, 10, 0} + Vec3{std::sqrt(0.5), -std::sqrt(0.5), 0} * 10);
}

// The place where the arc meets the upright line is dragged. The first line stays on y = 0 and the
// arc keeps its radius, so the arc has to roll along that line until it passes the new place, and
// the other line turns to touch it there.
TEST(DraggedProfiles, StaySmoothWhereTheirJointsAreDragged) {
  for (const Vec3& step : {Vec3{2, -1.3, 0}, Vec3{0, 3, 0}, Vec3{1e-4, 2e-4, 0}}) {
    DrawnEdit edit(DrawRoundCorner);
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {60, 10, 0}), step)) << step.y;
    const Vec3 joint = Vec3{60, 10, 0} + step;
    // The centre stays at the height 10, and the new joint is 10 away from it. For the step (0, 3)
    // the joint is 3 above the centre, so the centre is √(100 - 9), about 9.54, to the left of it,
    // at x = 50.46.
    const Vec3 centre{joint.x - std::sqrt(100 - (joint.y - 10) * (joint.y - 10)), 10, 0};
    VertexAt(edit.wire, {centre.x, 0, 0});
    // The line turns about the arc.
    EdgeAt(edit.wire, joint + Cross({0, 0, 1}, joint - centre));
  }
}

// Where the end of a round corner comes to its old centre, or the centre to the old end, nothing there tells on which
// side the corner was.
TEST(DraggedProfiles, GoAsFarAsTheirCornerIsRound) {
  const auto draw = [] { return DrawWire({0, 40, 0}, {{{0, 10, 0}}, {{10, 0, 0}, Vec3{10, 10, 0}}, {{60, 0, 0}}}); };
  // The distance of the middle of the arc from the sharp corner at the origin, measured along
  // either axis, about 2.93.
  const double in = 10 - 10 * std::sqrt(0.5);
  for (const double way : {10, -10}) {
    DrawnEdit edit(draw);
    edit.KeepRoundCorners();
    edit.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
    edit.Select(way > 0 ? VertexAt(edit.wire, {0, 10, 0}) : EdgeAt(edit.wire, {in, in, 0}));
    edit.part.Call(slot::OperationSetDragByTransform);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    // The matrix has its shift in the last column, so this moves by the given way along x and does
    // nothing else.
    const double shift[4][4] = {{1, 0, 0, way}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
    edit.part.Call(slot::OperationStepDragByTransform, shift);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << way;
    ExpectEnds(edit.wire, {{way, 40, 0}, {way, 10, 0}, {way + 10, 0, 0}, {60, 0, 0}});
  }
}

// An edge has no side of its own: the options say which way it goes.
TEST(DraggedProfiles, AreOffsetInTheDirectionGiven) {
  for (const bool isStaged : {false, true}) {
    DrawnEdit edit([] { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}, true); });
    const int side = edit.At({100, 30, 0}), options = edit.part.Call(slot::CreateOffsetFacesOptions);
    edit.part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, options,
                   Array<OffsetDirectionData>{{side, {100, 30, 0}, {1, 0, 0}}});
    Array<double> value{5};
    if (isStaged) {
      edit.part.Call(slot::OperationSetDragOffsetValues, Array<int>{side}, options);
      ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
      edit.part.Call(slot::OperationStart);
      edit.part.Call(slot::OperationStepDragOffsetValues, value);
    }
    // Value and options are the same for both ways. The operation has been given its value by the
    // step above, and the single call takes it as an argument.
    EXPECT_EQ(UpdateStatusModelChanged, isStaged ? edit.part.Call(slot::OperationUpdate)
                                                 : edit.part.Call(slot::OffsetFaces, Array<int>{side}, value, options));
    ExpectEnds(edit.wire, {{0, 0, 0}, {105, 0, 0}, {105, 60, 0}, {0, 60, 0}});
  }
}

// A corner of a rectangle with round corners, whether it is known that these are smooth or not.
TEST(DraggedProfiles, ShiftTheirSidesWithARoundCorner) {
  for (const bool isSmoothnessFound : {false, true}) {
    DrawnEdit edit([] {
      return DrawWire({10, 0, 0}, {{{40, 0, 0}},
                                   {{50, 10, 0}, {{40, 10, 0}}},
                                   {{50, 30, 0}},
                                   {{40, 40, 0}, {{40, 30, 0}}},
                                   {{10, 40, 0}},
                                   {{0, 30, 0}, {{10, 30, 0}}},
                                   {{0, 10, 0}},
                                   {{10, 0, 0}, {{10, 10, 0}}}});
    });
    if (isSmoothnessFound) edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
    const double half = 10 * std::numbers::sqrt2 / 2;
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {40 + half, 10 - half, 0}), {2, -1, 0}));
    // All radii are still 10. The lower left corner has gone down and now reaches from (0, 9) to
    // (10, -1), and the upper right one has gone out and reaches from (52, 30) to (42, 40).
    ExpectEnds(edit.wire,
               {{10, -1, 0}, {42, -1, 0}, {52, 9, 0}, {52, 30, 0}, {42, 40, 0}, {10, 40, 0}, {0, 30, 0}, {0, 9, 0}});
  }
}

// Their joints are as exact as a host has them that rounds, which is more than the kernel asks for.
TEST(DraggedProfiles, StaySmoothWherePlacesAreRounded) {
  const auto drawOval = [] {
    // The small arcs have the radius 10 about (20, 0) and (-20, 0), the large ones the radius 40
    // about (0, -far) and (0, far). The centres are 30 apart, since 20² + 22.36² = 900, which is
    // the difference of the radii. So the arcs touch smoothly.
    const double x = 26.666666667, y = 7.453559925, far = 22.360679775;  // of four arcs
    return DrawWire({x, -y, 0}, {{{x, y, 0}, {{20, 0, 0}}},
                                 {{-x, y, 0}, {{0, -far, 0}}},
                                 {{-x, -y, 0}, {{-20, 0, 0}}},
                                 {{x, -y, 0}, {{0, far, 0}}}});
  };
  VOVERAD019::BXUtils kernel;
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit(drawOval);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {30, 0, 0}), {0, 3, 0})) << edit.part.Result();
    for (const int joint : VOVERAD019::QORBody::FromTag(edit.wire).GetVertices(Version{})) {
      const std::vector<int> edges = kernel.VertexGetOrientedEdges(joint);
      // The oval is closed, so two edges meet at each of its vertices and both indices exist.
      EXPECT_TRUE(kernel.EdgesAreTangentAtVertex(joint, edges[0], edges[1], 1e-6, true)) << Dump(edit.wire);
    }
  }
}

// Its foot slides on.
TEST(DraggedProfiles, TurnALineWithTheFreeCurveThatItRunsInto) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      builder.Straight({0, 0, 0}, {30, 0, 0});
      builder.Straight({30, 0, 0}, {30, 40, 0});
      DrawFreeCurve(builder, {{{30, 40, 0}, {30, 60, 0}, {10, 70, 0}, {0, 70, 0}}});
      builder.Straight({0, 70, 0}, {0, 0, 0});
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const double joint[] = {30, 40, 0}, up[] = {0, 0, 1}, angle = 0.2, sine = std::sin(angle), cosine = std::cos(angle);
    edit.part.Call(slot::AddSelectedReference, edit.part.Call(slot::CreateReference, edit.At({18.75, 62.5, 0}), 0));
    edit.part.Call(slot::OperationSetDragRotate, joint, up);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    edit.part.Call(slot::OperationStepDragRotate, angle);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << edit.part.Result();
    // The line is 40 high and leans by the angle, so its foot goes to 30 + 40 tan 0.2, about
    // 38.11. The far end of the curve was at (-30, 30) from the joint, and turning this gives (-30
    // (cos + sin), 30 (cos - sin)).
    ExpectEnds(edit.wire, {{0, 0, 0},
                           {30 + 40 * std::tan(angle), 0, 0},
                           {30, 40, 0},
                           {30 - 30 * (cosine + sine), 40 + 30 * (cosine - sine), 0}});
  }
}

// Its lines grow to where it ends then. It stays a free curve of its own: one that knows where it came from would take
// longer each time.
TEST(DraggedProfiles, OffsetFreeCurves) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit(DrawWithFreeCurve);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int curve = EdgeAt(edit.wire, {63.125, 18.125, 0}), options = edit.part.Call(slot::CreateOffsetFacesOptions);
    edit.part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, options,
                   Array<OffsetDirectionData>{{curve, {63.125, 18.125, 0}, {1, 0, 0}}});
    EXPECT_EQ(UpdateStatusModelChanged,
              edit.part.Call(slot::OffsetFaces, Array<int>{curve}, Array<double>{2}, options));
    // In the middle the curve leads along (-3.75, 48.75). Turned to the right that is (48.75,
    // 3.75), and dividing by half its length makes a step of 2: from (63.125, 18.125) to about
    // (65.12, 18.28).
    const double way = std::hypot(3.75, 48.75) / 2;  // it leads there
    EXPECT_NO_THROW(EdgeAt(edit.wire, {63.125 + 48.75 / way, 18.125 + 3.75 / way, 0})) << Dump(edit.wire);
    EXPECT_NO_THROW(EdgeAt(edit.wire, {52, 0, 0})) << Dump(edit.wire);
    EXPECT_EQ(VOVERAD019::EntityClass::Bcurve, VOVERAD019::BXUtils().EntityGetGeometryClass(curve));
  }
}

// All edges go out by 2 at once, with a direction given for each, so the corners have to be found
// where the moved edges meet. For the drawing with the free curve the corner at the origin goes to
// (-2, -2). For the arch the top of the ellipse goes from 10 to 12 and the joint with the wall
// from 20 to 22.
TEST(DraggedProfiles, AreOffsetAsAWholeWithTheirCurves) {
  const struct {
    int (*draw)();
    std::vector<std::pair<Vec3, Vec3>> places;  // on each edge, with the way out
    Vec3 corner, edge;
  } cases[] = {
      {DrawWithFreeCurve,
       {{{25, 0, 0}, {0, -1, 0}}, {{63.125, 18.125, 0}, {1, 0, 0}}, {{25, 40, 0}, {0, 1, 0}}, {{0, 20, 0}, {-1, 0, 0}}},
       {-2, -2, 0},
       {50, -2, 0}},
      {DrawEllipticArch,
       {{{0, -30, 0}, {0, -1, 0}}, {{20, -15, 0}, {1, 0, 0}}, {{0, 10, 0}, {0, 1, 0}}, {{-20, -15, 0}, {-1, 0, 0}}},
       {22, 0, 0},
       {0, 12, 0}},
  };
  for (const auto& c : cases) {
    DrawnEdit edit(c.draw);
    const int options = edit.part.Call(slot::CreateOffsetFacesOptions);
    Array<int> edges;
    Array<OffsetDirectionData> ways;
    for (const auto& [place, out] : c.places) {
      edges.Add(EdgeAt(edit.wire, place));
      // The direction data must name the same edge that was just added, so its tag is read back
      // from the end of the list.
      ways.Add({edges[edges.GetSize() - 1], {place.x, place.y, 0}, {out.x, out.y, 0}});
    }
    edit.part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, options, ways);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, edges, Array<double>{2, 2, 2, 2}, options));
    EXPECT_NO_THROW(VertexAt(edit.wire, c.corner)) << Dump(edit.wire);
    EXPECT_NO_THROW(EdgeAt(edit.wire, c.edge)) << Dump(edit.wire);
  }
}

// The level line is offset by 4, to either side. The value stays positive and the direction alone
// decides which way it goes. The arc goes along with its radius of 10, and the upright line gets
// shorter or longer to meet it.
TEST(DraggedProfiles, TakeTheirRoundCornersAlongWhenOffset) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const double way : {-4.0, 4.0}) {
      DrawnEdit edit(DrawRoundCorner);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int side = edit.At({25, 0, 0}), options = edit.part.Call(slot::CreateOffsetFacesOptions);
      edit.part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, options,
                     Array<OffsetDirectionData>{{side, {25, 0, 0}, {0, way, 0}}});
      EXPECT_EQ(UpdateStatusModelChanged,
                edit.part.Call(slot::OffsetFaces, Array<int>{side}, Array<double>{4}, options));
      ExpectEnds(edit.wire, {{0, way, 0}, {50, way, 0}, {60, 10 + way, 0}, {60, 40, 0}});
    }
  }
}

// The right side of a tab with a round top is dragged by 3. The top could get wider, but round
// corners keep their radius here, so the left side comes along and the tab stays 40 wide.
TEST(DraggedProfiles, KeepTheSidesOfATabParallel) {
  DrawnEdit edit([] {
    return DrawWire({0, 0, 0}, {{{40, 0, 0}}, {{40, 50, 0}}, {{0, 50, 0}, {{20, 50, 0}}}, {{0, 0, 0}}});
  });
  edit.KeepRoundCorners();
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({40, 25, 0}), {3, 0, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{3, 0, 0}, {43, 0, 0}, {43, 50, 0}, {3, 50, 0}});
}

// The small arc rounds the way from the large one to the line, and rolls along both.
TEST(DraggedProfiles, RoundTheWayToAnArcThatIsDragged) {
  const Vec3 small{10 * std::sqrt(3), 20, 0};
  // Both are static because the lambda below captures nothing and can still use them. The joint
  // lies on the line through both centres, 1.5 times as far from the large one as the small centre
  // is.
  static const Vec3 joint{15 * std::sqrt(3), 15, 0}, end = small + Vec3{10, 0, 0};
  DrawnEdit edit([] {
    return DrawWire({0, 0, 0}, {{joint, {{0, 30, 0}}}, {end, {{end.x - 10, end.y, 0}}}, {{end.x, 50, 0}}});
  });
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {18, 6, 0}), {2, 0, 0})) << edit.part.Result();
  // The large centre goes to (2, 30). The small one keeps its x, about 17.32, and must be 20 away,
  // so it is 15.32 to the side and √(400 - 234.7), about 12.86, below.
  const Vec3 centre{2, 30, 0}, way{small.x - 2, -std::sqrt(400 - (small.x - 2) * (small.x - 2)), 0};
  ExpectEnds(edit.wire, {{2, 0, 0}, centre + way * 1.5, centre + way + Vec3{10, 0, 0}, {end.x, 50, 0}});
}

// The line behind the two arcs turns on the way to where they meet again, and lies as before in the end.
TEST(DraggedProfiles, KeepTheEndOfALineThatStays) {
  static const double reach = 5 * std::sqrt(3);
  DrawnEdit edit([] {
    return DrawWire({0, 0, 0},
                    {{{reach, 5, 0}, {{0, 10, 0}}}, {{2 * reach, 10, 0}, {{2 * reach, 0, 0}}, -1}, {{50, 10, 0}}});
  });
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {reach, 5, 0}), {0, 3, 0}));
  VertexAt(edit.wire, {50, 10, 0});
}

// The end of the upright line goes 5 to the side. The line does not turn about its joint with the
// arc but about the sharp corner (60, 0) that the arc stands for, and the arc finds its new joints
// from there.
TEST(DraggedProfiles, TipAboutTheCornerThatIsRounded) {
  DrawnEdit edit(DrawRoundCorner);
  edit.KeepRoundCorners();
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {60, 40, 0}), {5, 0, 0})) << edit.part.Result();
  // The line now goes from (60, 0) to (65, 40), and the angle at the corner is about 97 degrees.
  // The radius 10 divided by the tangent of half of it is 8.83, which puts the first joint at 60 -
  // 8.83 = 51.17.
  ExpectEnds(edit.wire, {{0, 0, 0}, {51.172178, 0, 0}, {61.094957, 8.759653, 0}, {65, 40, 0}});
}

// The top is held. What is dragged is the joint of the round corner beside it, or that of a ridge, whose eaves are
// held.
TEST(DraggedProfiles, SwingNoSideAboutARoundCorner) {
  const auto drawPlate = [] {
    return DrawWire({0, 0, 0},
                    {{{100, 0, 0}}, {{100, 54, 0}}, {{94, 60, 0}, {{94, 54, 0}}}, {{0, 60, 0}}, {{0, 0, 0}}});
  };
  const auto drawHouse = [] {
    return DrawWire(
        {0, 0, 0},
        {{{80, 0, 0}}, {{80, 40, 0}}, {{45, 75, 0}}, {{35, 75, 0}, {{40, 70, 0}}}, {{0, 40, 0}}, {{0, 0, 0}}});
  };
  const struct {
    std::function<int()> draw;
    std::vector<Vec3> held;
    Vec3 joint, way;
    UpdateStatus status;
  } cases[] = {{drawPlate, {{50, 60, 0}}, {100, 54, 0}, {0, 1, 0}, UpdateStatusSolvedWithoutChange},
               {drawPlate, {{50, 60, 0}}, {100, 54, 0}, {1, 0.1, 0}, UpdateStatusSolvedWithoutChange},
               {drawPlate, {{50, 60, 0}}, {100, 54, 0}, {1, 0, 0}, UpdateStatusModelChanged},
               {drawHouse, {{80, 40, 0}, {0, 40, 0}}, {45, 75, 0}, {0, 1, 0}, UpdateStatusModelChanged}};
  for (const auto& one : cases) {
    DrawnEdit edit(one.draw);
    edit.KeepRoundCorners();
    for (const Vec3& held : one.held) edit.Relate({RelationTypeFixed, {held}});
    EXPECT_EQ(one.status, edit.Drag(edit.At(one.joint), one.way)) << Dump(edit.wire);
  }
}

// Farther than that, the side between would run back into the round corner.
TEST(DraggedProfiles, GoNoFartherThanARoundCorner) {
  for (const double way : {-6, -9}) {
    DrawnEdit edit([] {
      return DrawWire({0, 0, 0}, {{{50, 0, 0}}, {{55, 5, 0}, {{50, 5, 0}}}, {{55, 12, 0}}, {{0, 12, 0}}, {{0, 0, 0}}});
    });
    edit.KeepRoundCorners();
    const bool hasRoom = way > -7;
    EXPECT_EQ(hasRoom ? UpdateStatusModelChanged : UpdateStatusSolvedWithoutChange,
              edit.Drag(edit.At({20, 12, 0}), {0, way, 0}));
    VertexAt(edit.wire, {55, hasRoom ? 12 + way : 12, 0});
  }
}

// Lines go on as far as that takes.
TEST(DraggedProfiles, TipAboutARoundedCornerFarAlongTheirEdges) {
  DrawnEdit edit([] {
    return DrawWire({0, 0, 0}, {{{500, 0, 0}}, {{600, 100, 0}, {{500, 100, 0}}}, {{600, 400, 0}}});
  });
  edit.KeepRoundCorners();
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {600, 400, 0}), {50, 0, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {511.721778, 0, 0}, {610.949566, 87.596527, 0}, {650, 400, 0}});
}

// The free end has room, and takes the same place in it.
TEST(DraggedProfiles, FollowAnEdgeAlikeWhereverTheyLie) {
  static constexpr auto draw = [](const Vec3& at) {
    return DrawWire(at, {{at + Vec3{50, 0, 0}}, {at + Vec3{50, 20, 0}, {at + Vec3{50, 10, 0}}}, {at + Vec3{0, 20, 0}}});
  };
  const Vec3 far = {3000, -4000, 0};
  for (const Vec3& at : {Vec3{}, far}) {
    // The plus turns both lambdas into plain function pointers. Without it they would be two
    // different types, and the conditional could not choose between them.
    DrawnEdit edit(at == far ? +[] { return draw({3000, -4000, 0}); } : +[] { return draw({}); });
    edit.KeepRoundCorners();
    edit.Select(EdgeAt(edit.wire, at + Vec3{25, 0, 0}));
    const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, step[] = {-5, 3, 0};
    edit.part.Call(slot::OperationSetDragPlanar, origin, up, origin);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    edit.part.Call(slot::OperationStepDragPlanar, step);
    ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << edit.part.Result();
    // The arc keeps its radius of 10. Its lower joint is right below the centre, (50.192807, 13),
    // and the upper one is where the other line, now leaning a little, touches it.
    ExpectEnds(edit.wire, {at + Vec3{-5, 3, 0}, at + Vec3{50.192807, 3, 0}, at + Vec3{49.592597, 22.981971, 0},
                           at + Vec3{0, 20, 0}});
  }
}

// As drawn, turned, far off, or where an instance shows it.
TEST(DraggedProfiles, EndAlikeWhereverTheyLieAndAreSeen) {
  struct Case {
    const char* what;
    int (*draw)();
    RelationType relation;
    std::vector<Vec3> ends;  // of the relation
    Vec3 dragged, step;
  };
  const double root = std::numbers::sqrt2;
  const Case cases[] = {
      {"an arc between lines",
       [] {
         return DrawWire({0, 0, 0}, {{{26, 0, 0}}, {{26, 21, 0}, {{15.5, 10.5, 0}}}, {{64, 21, 0}}});
       },
       RelationTypeRadius,
       {{15.5 + 10.5 * root, 10.5, 0}},
       {15.5 + 10.5 * root, 10.5, 0},
       {-17, 12, 0}},
      {"the end of two arcs",
       [] {
         return DrawWire({0, 0, 0}, {{{10, 0, 0}, {{5, 5, 0}}}, {{10, 28, 0}, {{-4, 14, 0}}}});
       },
       RelationTypeRadius,
       {{-4 + 14 * root, 14, 0}},
       {0, 0, 0},
       {7, -5, 0}},
      {"an arc that keeps its distance",
       [] {
         return DrawWire({80, -40, 0}, {{{0, 80, 0}, {{-20, -20, 0}}}, {{-50, -50, 0}}});
       },
       RelationTypeDistance,
       {{80, -40, 0}, {-25, 15, 0}},
       {-20 + 60 * root, -20 + 40 * root, 0},
       {-6, 6, 0}},
      {"a line beside an arc",
       [] {
         return DrawWire({80, -16, 0}, {{{0, 56, 0}}, {{-54, 20, 0}}, {{42, -88, 0}, {{48, 14, 0}}}});
       },
       RelationTypeDistance,
       {{80, -16, 0}, {-54, 20, 0}},
       {42, -88, 0},
       {-12, 7, 0}},
  };
  const auto turn = kernel::Transform::Rotation({10, -20, 5}, Unit(Vec3{1, 2, 3}), 0.7);
  const auto away = kernel::Transform::Rotation({}, {0, 0, 1}, 0.4).Then(kernel::Transform::Translation({4000, 0, 0}));
  const struct {
    kernel::Transform drawn, shown;
    bool isShown;
  } tellings[] = {{}, {turn}, {away}, {{}, turn, true}};
  // In the last setting the drawing stays in its own place and only the instance is turned. Two
  // transforms are kept apart for this: where it is drawn and where it is shown.
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    std::vector<Vec3> ends;
    for (const auto& [drawn, shown, isShown] : tellings) {
      DrawnEdit edit(c.draw, drawn);
      InteractionHandle& part = edit.part;
      Double4x4 place;
      std::copy(&shown.m[0][0], &shown.m[0][0] + 16, &place.m[0][0]);
      const int instance = isShown ? part.Call(slot::CreateInstance, edit.wire, place) : 0;
      Array<int> references;
      for (const Vec3& end : c.ends) references.Add(part.Call(slot::CreateReference, edit.At(drawn.Point(end)), 0));
      // The relation refers to the drawing itself, but what is dragged is picked in the instance,
      // if there is one. So the solver has to bring the two together.
      ASSERT_NE(0, part.Call(slot::CreateRelation, c.relation, references)) << part.Result();
      part.Call(slot::AddSelectedReference,
                part.Call(slot::CreateReference, edit.At(drawn.Point(c.dragged)), instance));
      // The plane and the step are given as the host sees them. They go through both transforms,
      // first where the drawing lies, then where it is shown. As directions they are turned but
      // not shifted.
      const Vec3 normal = shown.Vector(drawn.Vector({0, 0, 1})), way = shown.Vector(drawn.Vector(c.step));
      const double origin[] = {0, 0, 0}, up[] = {normal.x, normal.y, normal.z}, step[] = {way.x, way.y, way.z};
      part.Call(slot::OperationSetDragPlanar, origin, up, origin);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      part.Call(slot::OperationStepDragPlanar, step);
      ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
      // In the first setting nothing is turned, so the ends are noted in the drawing's own
      // coordinates. For the others they are placed by the transform before they are compared.
      if (ends.empty()) {
        for (const int vertex : VOVERAD019::QORBody::FromTag(edit.wire).GetVertices(Version{})) {
          const VOVERAD019::Vec end = VOVERAD019::BXUtils().VertexGetPosition(vertex);
          ends.push_back({end.x, end.y, end.z});
        }
      }
      std::vector<Vec3> expected;
      for (const Vec3& end : ends) expected.push_back(drawn.Point(end));
      ExpectEnds(edit.wire, expected);
    }
  }
}

// The distance between its ends is held, so that they go with it.
TEST(DraggedProfiles, TakeTheWholeEdgeWhereverItIsSeen) {
  for (const bool isPlaced : {false, true}) {
    SCOPED_TRACE(isPlaced);
    DrawnEdit edit([] { return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{70, 50, 0}}, {{-10, 40, 0}}, {{0, 0, 0}}}); });
    InteractionHandle& part = edit.part;
    // The instance is chosen for each reference. The relation is made on the drawing itself, with
    // 0, and the dragged edge may be picked in the instance. Both must lead to the same result.
    const auto refer = [&](const Vec3& place, int instance) {
      return part.Call(slot::CreateReference, edit.At(place), instance);
    };
    part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{refer({0, 0, 0}, 0), refer({60, 0, 0}, 0)});
    const int instance = isPlaced ? part.Call(slot::CreateInstance, edit.wire, Double4x4()) : 0;
    part.Call(slot::AddSelectedReference, refer({30, 0, 0}, instance));
    ASSERT_TRUE(StartLinearDrag(part, {5, -10, 0})) << part.Result();
    ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {5, -10, 0})) << part.Result();
    ExpectEnds(edit.wire, {{5, -10, 0}, {65, -10, 0}, {70, 50, 0}, {-10, 40, 0}});
  }
}

// Smoothly, whether that is looked for or not: else they would not come back.
TEST(DraggedProfiles, TipBesideAHalfCircleThatIsDragged) {
  for (const bool isLookedFor : {true, false}) {
    DrawnEdit edit([] { return DrawWire({0, 0, 0}, {{{50, 0, 0}}, {{50, 20, 0}, {{50, 10, 0}}}, {{0, 20, 0}}}); });
    if (isLookedFor) edit.KeepRoundCorners();
    const int arc = EdgeAt(edit.wire, {60, 10, 0});
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(arc, {0, 5, 0})) << edit.part.Result();
    // The centre is at (50, 15) and the radius still 10. The lower joint is where a line from (0,
    // 0) touches this circle, and the upper one where a line from (0, 20) does.
    ExpectEnds(edit.wire, {{0, 0, 0}, {50.985399, 5.048669, 0}, {48.994936, 24.949364, 0}, {0, 20, 0}});
    // The first drag is ended here, so the second one starts from the changed drawing and has to
    // find the old one by itself.
    edit.Finish();
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(arc, {0, -5, 0})) << edit.part.Result();
    ExpectEnds(edit.wire, {{0, 0, 0}, {50, 0, 0}, {50, 20, 0}, {0, 20, 0}});
  }
}

// However far they turn, their corners do not slide to where they would look back, nor to where nothing is left of
// them.
TEST(DraggedProfiles, PointWhereTheirEdgesAreTurned) {
  const std::vector<Vec3> rectangle = {{0, 0, 0}, {60, 0, 0}, {60, 40, 0}, {0, 40, 0}},
                          triangle = {{60, 0, 0}, {20, 40, 0}, {0, 0, 0}};
  const auto turn = [&](ConfigureAlgorithm algorithm, const std::vector<Vec3>& corners, double degrees, double share) {
    SCOPED_TRACE(testing::Message() << corners.size() << " corners, " << degrees << " about " << share);
    DrawnEdit edit([&] { return MakeWire(corners, true); });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The share says where on the side the pivot lies: 0 is its first corner and 0.5 its middle.
    const Vec3 way = corners[1] - corners[0], pivot = corners[0] + way * share;
    edit.Select(EdgeAt(edit.wire, corners[0] + way * 0.5));
    const double place[] = {pivot.x, pivot.y, 0}, z[] = {0, 0, 1}, angle = degrees * kPi / 180;
    // A fatal check inside the lambda leaves only the lambda. So the other shapes and angles below
    // are still tried after one has failed.
    edit.part.Call(slot::OperationSetDragRotate, place, z);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    edit.part.Call(slot::OperationStepDragRotate, angle);
    ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    const Vec3 turned{way.x * std::cos(angle) - way.y * std::sin(angle),
                      way.x * std::sin(angle) + way.y * std::cos(angle), 0};
    // This is the middle of the side after the turn. From its first corner that is half the turned
    // side away, and for a turn about the middle it is the pivot itself.
    EXPECT_NE(0, EdgeAt(edit.wire, pivot + turned * (0.5 - share)));
    int faults = 0;
    EXPECT_EQ(0, BX_BODY_check(edit.wire, nullptr, &faults, nullptr));
    EXPECT_EQ(0, faults);
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const double degrees : {5.0, 90.0, 135.0, 180.0, -170.0}) {
      for (const auto* const corners : {&rectangle, &triangle}) turn(algorithm, *corners, degrees, 0);
      turn(algorithm, rectangle, degrees, 0.5);
    }
  }
}

// Also where the corner is cut at another angle then, by as much along both sides.
TEST(DraggedProfiles, KeepTheThicknessOfAWall) {
  DrawnEdit edit(DrawWall);
  edit.LookFor(GeometricFindRelationshipTypeOffset);
  edit.part.Call(slot::SetFindGeometricChamfers, true);
  edit.Select(EdgeAt(edit.wire, {20, 30, 0}));
  const double corner[] = {0, 30, 0}, z[] = {0, 0, 1};
  edit.part.Call(slot::OperationSetDragRotate, corner, z);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  edit.part.Call(slot::OperationStart);
  edit.part.Call(slot::OperationStepDragRotate, 0.1);
  ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  // Without the cut the outer corner would be at 30 + 40 tan 0.1, about 34.01. The cut ends 5
  // below that, at 29.01, and 5 back along the slanting side, at x = 35.02. The inner upper side
  // starts at x = 2, lower than the outer one there by 2 / cos 0.1, at 28.19.
  ExpectEnds(edit.wire, {{0, 0, 0},
                         {40, 0, 0},
                         {40, 29.013387, 0},
                         {35.024979, 33.51422, 0},
                         {0, 30, 0},
                         {2, 2, 0},
                         {38, 2, 0},
                         {38, 28.125756, 0},
                         {34.341449, 31.435596, 0},
                         {2, 28.190628, 0}});
}

// Whichever outline is dragged, and whatever the wall's other corners are like.
TEST(DraggedProfiles, ASideOfAWallTipsAboutItsOtherEnd) {
  const struct {
    const char* what;
    int (*draw)();
    Vec3 corner, otherEnd;  // as the side has it then
  } cases[] = {
      {"beside a cut corner", DrawWall, {40, 0, 0}, {0, 0, 0}},
      {"inside, beside a cut corner", DrawWall, {38, 2, 0}, {2, 2, 0}},
      {"inside, to a round corner", DrawRoundedWall, {38, 2, 0}, {5.12489163, 2.13020382, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DrawnEdit edit(c.draw);
    edit.LookFor(GeometricFindRelationshipTypeOffset);
    edit.part.Call(slot::SetFindGeometricChamfers, true);
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At(c.corner), {0, 1.5, 0})) << edit.part.Result();
    // A lookup can also hit an edge that merely passes there. That the result is a vertex shows
    // that the side still ends at this place.
    EXPECT_TRUE(VOVERAD019::BXUtils().EntityIsVertex(edit.At(c.otherEnd))) << Dump(edit.wire);
  }
}

// All others that are parallel would turn with them.
TEST(DraggedProfiles, ParallelSidesGoAlongWithACorner) {
  const std::vector<Vec3> corners = {{0, 0, 0}, {60, 0, 0}, {60, 25, 0}, {25, 25, 0}, {25, 60, 0}, {0, 60, 0}};
  DrawnEdit edit([&] { return MakeWire(corners, true); });
  edit.LookFor(GeometricFindRelationshipTypeSameDirection);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({25, 25, 0}), {2, 1, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {60, 0, 0}, {60, 26, 0}, {27, 26, 0}, {27, 60, 0}, {0, 60, 0}});
}

// A drag brings an edge to the length zero and the outline has to close without it. The test also
// asks what the host is told about it, and whether the edge comes back when the operation is
// aborted.
TEST(DraggedProfiles, MayLoseAnEdge) {
  const struct {
    const char* what;
    int (*draw)();
    Vec3 edge, step;
    std::vector<Vec3> ends;
  } cases[] = {
      {"its neighbours meet",
       [] {
         return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {70, 30, 0}, {30, 30, 0}}, true);
       },
       {50, 30, 0},
       {0, 20, 0},
       {{0, 0, 0}, {100, 0, 0}, {50, 50, 0}}},
      {"in line with the next but one",
       [] {
         const std::vector<Vec3> corners = {{0, 0, 0}, {60, 0, 0}, {60, 30, 0}, {80, 30, 0}, {80, 60, 0}, {0, 60, 0}};
         return MakeWire(corners, true);
       },
       {60, 15, 0},
       {20, 0, 0},
       {{0, 0, 0}, {80, 0, 0}, {80, 30, 0}, {80, 60, 0}, {0, 60, 0}}},
      {"at the end", DrawCorner, {25, 0, 0}, {0, 30, 0}, {{0, 30, 0}, {50, 30, 0}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DrawnEdit edit(c.draw);
    const std::string before = Dump(edit.wire);
    const VOVERAD019::QORBody body = VOVERAD019::QORBody::FromTag(edit.wire);
    // All edges and vertices are noted before the drag. Later no record may name an old tag that
    // is not in this list, such as one of an entity that was made and removed on the way.
    std::vector<int> known = body.GetEdges(kNewestVersion);
    for (const int corner : body.GetVertices(kNewestVersion)) known.push_back(corner);
    edit.part.TrackNextCalls(true);
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, c.edge), c.step)) << edit.part.Result();
    ExpectEnds(edit.wire, c.ends);
    // The host hears of nothing that was there for the change alone.
    edit.part.KeepTrackingData(true);
    Array<int> records;
    EXPECT_NE(0, edit.part.Call(slot::TrackingGetBrentaMapData, &records));
    for (const int record : records) {
      Array<int> tags;
      edit.part.Call(slot::TrackingDataGetOldTags, record, &tags);
      for (const int tag : tags) EXPECT_TRUE(std::ranges::count(known, tag)) << tag;
    }
    edit.part.KeepTrackingData(false);
    // The abort has to bring back the lost edge with its place. The dump is compared as text, so
    // it has to be the same in every figure.
    edit.part.Call(slot::OperationAbort);
    EXPECT_EQ(before, Dump(edit.wire));
  }
}

// The line ran on into one that stays. What comes between them can be dragged, too.
TEST(DraggedProfiles, MayGetAnEdge) {
  DrawnEdit edit([] {
    return DrawWire({0, 0, 0}, {{{50, 0, 0}}, {{100, 0, 0}}, {{100, 60, 0}}, {{0, 60, 0}}, {{0, 0, 0}}});
  });
  edit.part.Call(slot::SetStepFaceTypeDragging, StepFaceOnSmoothEdges);
  edit.Relate({RelationTypeFixed, {{75, 0, 0}}});
  edit.part.TrackNextCalls(true);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({25, 0, 0}), {0, -3, 0}));
  edit.part.KeepTrackingData(true);
  Array<int> records, created, deleted;
  edit.part.Call(slot::TrackingGetBrentaMapData, &records);
  // The new tags of all records go into one list, the old tags only where the record tells of
  // something deleted. Nothing was lost here, so the second list has to be empty.
  for (const int record : records) {
    edit.part.Call(slot::TrackingDataGetNewTags, record, &created);
    if (edit.part.Call(slot::TrackingDataGetType, record) == TrackingDataTypeDeleted) {
      edit.part.Call(slot::TrackingDataGetOldTags, record, &deleted);
    }
  }
  edit.part.KeepTrackingData(false);
  EXPECT_EQ(0, deleted.GetSize());
  // The new edge runs from (50, -3) to (50, 0), so it is found at (50, -1). It has to be among the
  // tags that the host was told of, and the next line asks that all of these are alive.
  EXPECT_TRUE(std::ranges::count(created, edit.At({50, -1, 0})));
  for (const int tag : created) EXPECT_TRUE(VOVERAD019::BXUtils().EntityIsValid(tag)) << tag;
  edit.Finish();
  ExpectEnds(edit.wire, {{0, -3, 0}, {50, -3, 0}, {50, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}});
  // The edge that was just made can be dragged like any other. It goes 6 to the right, and its
  // upper end slides along the fixed line, which keeps its direction and gets shorter.
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({50, -1, 0}), {6, 0, 0}));
  ExpectEnds(edit.wire, {{0, -3, 0}, {56, -3, 0}, {56, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}});
}

// Together with those of a solid.
TEST(DraggedProfiles, TellTheirSmallChanges) {
  DrawnEdit edit(MakeRectangle);
  InteractionHandle& part = edit.part;
  Array<int> together;
  part.Call(slot::GetObjectsOfType, ObjectTypeProfile, &together);
  together.Add(edit.body);
  // The profile and the solid are put into one part before the report is asked for, since they
  // shall be moved together.
  ASSERT_NE(0, part.Call(slot::CreatePart, together)) << part.Result();
  part.Call(slot::SetSmallChangeReportingFlag, true);
  edit.Select(FaceAt(edit.body, {100, 30, 10}));
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {100, 30, 0}), {0.001, 0, 0})) << part.Result();
  SmallChangeData thresholds;
  thresholds.distance = 0.01;
  SmallChangeReport report;
  part.Call(slot::OperationGetSmallChangeReport, thresholds, 0, report);
  EXPECT_EQ(2, report.distanceChangeCount);
}

// What nothing holds goes from corner to corner where its curve does not reach.
TEST(DraggedProfiles, KeepTheirCornersClosed) {
  const auto drawSlot = [] {
    return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 30, 0}, {{60, 15, 0}}}, {{0, 30, 0}}, {{0, 0, 0}, {{0, 15, 0}}}});
  };
  const auto drawRound = [] {
    return DrawWire({0, 0, 0},
                    {{{110, 0, 0}}, {{120, 10, 0}, {{110, 10, 0}}}, {{120, 80, 0}}, {{0, 80, 0}}, {{0, 0, 0}}});
  };
  const auto drawSplit = [] {
    return MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}, true);
  };
  const struct {
    const char* what;
    int (*draw)();
    Vec3 dragged, step;
    std::vector<Vec3> ends;
  } cases[] = {
      {"through the drawing",
       MakeRectangle,
       {100, 60, 0},
       {-120, -80, 0},
       {{0, 0, 0}, {100, 0, 0}, {-20, -20, 0}, {0, 60, 0}}},
      {"far aside", MakeRectangle, {100, 60, 0}, {-120, 80, 0}, {{0, 0, 0}, {100, 0, 0}, {-20, 140, 0}, {0, 60, 0}}},
      {"joint of a round corner",
       drawRound,
       {110, 0, 0},
       {-3, -2, 0},
       {{0, -2, 0}, {107, -2, 0}, {117, 8, 0}, {117, 80, 0}, {0, 80, 0}}},
      {"slot", drawSlot, {30, 0, 0}, {0, -2, 0}, {{0, -2, 0}, {60, -2, 0}, {60, 30, 0}, {0, 30, 0}}},
      {"half of a side",
       drawSplit,
       {25, 0, 0},
       {0, -5, 0},
       {{0, -5, 0}, {50, -5, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DrawnEdit edit(c.draw);
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At(c.dragged), c.step)) << edit.part.Result();
    ExpectEnds(edit.wire, c.ends);
  }
}

// A line ends on the ellipse that is dragged.
TEST(DraggedProfiles, TakeAlongWhatLiesOnAnEllipse) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      builder.Along(kernel::MakeEllipse({{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, 20, 10), {0, 2 * kPi});
      builder.Straight({0, 10, 0}, {20, 40, 0});
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int relation = edit.Relate({RelationTypeCoincident, {{0, 10, 0}, {-20, 0, 0}}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({-20, 0, 0}), {3, 2, 0})) << edit.part.Result();
    EXPECT_NE(0, EdgeAt(edit.wire, {-17, 2, 0}));
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, relation)) << Dump(edit.wire);
  }
}

// It stays while its lines reach it, and else keeps its shape.
TEST(DraggedProfiles, StayClosedByAnEllipse) {
  const std::vector<Vec3> below = {{-20, 0, 0}, {-20, -30, 0}, {20, -30, 0}, {20, 0, 0}};
  const std::vector<Vec3> beside = {{0, 10, 0}, {0, 0, 0}, {20, 0, 0}};
  const struct {
    const std::vector<Vec3>& lines;
    Vec3 dragged, step;
    std::vector<Vec3> ends;
    double radius;
  } cases[] = {
      {beside, {10, 0, 0}, {0, -5, 0}, {{0, 10, 0}, {0, -5, 0}, {20 * std::sqrt(0.75), -5, 0}}, 20},
      {below, {20, -15, 0}, {5, 0, 0}, {{-20, 0, 0}, {-20, -30, 0}, {25, -30, 0}, {25, 0, 0}}, 22.5},
      {below, {20, 0, 0}, {0, 5, 0}, {{-20, 0, 0}, {-20, -30, 0}, {20, -30, 0}, {20, 5, 0}}, 20.981},
  };
  for (const auto& c : cases) {
    // The first set of lines starts at (0, 10), the top of the ellipse, so a quarter closes it.
    // The second starts at (-20, 0) and needs the upper half.
    const double end = c.lines.front().y > 0 ? kPi / 2 : kPi;
    DrawnEdit edit([&] {
      NetBuilder builder(BX::BodyType::Wire);
      for (std::size_t i = 1; i < c.lines.size(); ++i) builder.Straight(c.lines[i - 1], c.lines[i]);
      builder.Along(kernel::MakeEllipse({{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, 20, 10), {0, end});
      return builder.Commit();
    });
    // The place at half of the parameter. For the quarter this is 45 degrees, about (14.14, 7.07),
    // and for the half it is the top.
    const int ellipse = EdgeAt(edit.wire, {20 * std::cos(end / 2), 10 * std::sin(end / 2), 0});
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At(c.dragged), c.step)) << edit.part.Result();
    ExpectEnds(edit.wire, c.ends);
    VOVERAD019::GeometryDefinition shape;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(ellipse, shape);
    EXPECT_NEAR(c.radius, shape.radius, 1e-3);
    EXPECT_NEAR(c.radius / 2, shape.minorRadius, 1e-3);
  }
}

// A plane at x = 50 stands in the middle of the rectangle and is set as a plane of symmetry. The
// upper left corner goes to (2, 61), so its image on the right has to go to (98, 61).
TEST(DraggedProfiles, TakeAlongTheImageOfACorner) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit(MakeRectangle);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.LookFor(GeometricFindRelationshipTypeSymmetric);
    const int middle = VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0});
    // The plane becomes part of the wire body, so that a reference to it can be made. It is then
    // fixed, as otherwise the symmetry could also be kept by moving the plane.
    edit.part.Call(slot::GeometryAddToBody, middle, edit.wire, 0LL);
    const Array<int> planes{edit.part.Call(slot::CreateReference, middle, 0)};
    edit.part.Call(slot::SetSymmetryPlanes, planes);
    edit.part.Call(slot::CreateRelation, RelationTypeFixed, planes);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(VertexAt(edit.wire, {0, 60, 0}), {2, 1, 0})) << edit.part.Result();
    EXPECT_NO_THROW(VertexAt(edit.wire, {2, 61, 0}));
    EXPECT_NO_THROW(VertexAt(edit.wire, {98, 61, 0}));
  }
}

// The whole outline gets its x reversed. With 1 for z the matrix is a mirror image, and with -1 it
// is half a turn about y, which can be done with a real body. In the plane both give the same
// ends.
TEST(DraggedProfiles, AreMirroredAndTurnedOver) {
  for (const double up : {1, -1}) {
    DrawnEdit edit(DrawRoundCorner);
    for (const Vec3& place : {Vec3{25, 0, 0}, {60, 25, 0}}) edit.Select(edit.At(place));
    edit.Select(edit.At({50 + 10 * std::sqrt(0.5), 10 - 10 * std::sqrt(0.5), 0}));
    edit.part.Call(slot::OperationSetDragByTransform);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    const double way[4][4] = {{-1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, up, 0}, {0, 0, 0, 1}};
    edit.part.Call(slot::OperationStepDragByTransform, way);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << up;
    ExpectEnds(edit.wire, {{0, 0, 0}, {-50, 0, 0}, {-60, 10, 0}, {-60, 40, 0}});
  }
}

// The lower line of an open corner comes off and goes by (-10, -10) as a whole. The corner is then
// two vertices: one goes with the line to (40, -10), the other stays at (50, 0) with the upright
// one.
TEST(DetachedProfiles, LeaveTheEdgesThatTheyMeet) {
  DrawnEdit edit(DrawCorner);
  edit.part.Call(slot::SetOperationDetachMode, OperationDetachModeOn);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {25, 0, 0}), {-10, -10, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{-10, -10, 0}, {40, -10, 0}, {50, 0, 0}, {50, 30, 0}});
}

// The right side is tied to the left one by a distance of 100, but when it comes off it leaves
// that behind as well. The left side does not follow to keep the 100, and the four old corners
// stay, so there are six ends.
TEST(DetachedProfiles, LeaveWhatRelationsTieThemTo) {
  DrawnEdit edit(MakeRectangle);
  edit.Relate({RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}});
  edit.part.Call(slot::SetOperationDetachMode, OperationDetachModeOn);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({100, 30, 0}), {5, 3, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}, {105, 3, 0}, {105, 63, 0}});
}

// Here the corner is dragged, not the edge, and the group says which edge goes with it. The lower
// line keeps its far end at (0, 0) and turns, while the upright one keeps the old corner.
TEST(DetachedProfiles, LeaveACornerToItsOtherEdge) {
  DrawnEdit edit(DrawCorner);
  const int corner = VertexAt(edit.wire, {50, 0, 0});
  Detach(edit, {corner, EdgeAt(edit.wire, {25, 0, 0})});
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(corner, {-10, -10, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {40, -10, 0}, {50, 0, 0}, {50, 30, 0}});
}

// A line between another one and a quarter circle, in which it goes on smoothly. The middle of what comes off is shown.
TEST(DetachedProfiles, ComeOffAloneAndAsTheyAre) {
  enum class Pulled { Corner, SmoothCorner, Line, Arc };
  // From (-5, -5) to the centre (30, 20) it is (35, 25), whose square is 1850. The tangent to the
  // circle of radius 20 has the square 1850 - 400 = 1450. The first value leads from the centre
  // back along that way, the second square to it, and together they give the place (32.72, 0.19)
  // or so.
  const double a = 400.0 / 1850, b = 20 * std::sqrt(1450.0) / 1850;  // where a tangent from (-5, -5) touches
  // The level line or its left corner is pulled, or the quarter circle. The list names the ends of
  // what moves and what it left behind. The upright line in front is not touched in any case, and
  // its ends are added below.
  const struct {
    const char* what;
    Pulled pulled;
    Vec3 step;
    std::vector<Vec3> ends;
  } cases[] = {
      {"along itself", Pulled::Corner, {-5, 0, 0}, {{-5, 0, 0}, {30, 0, 0}, {50, 20, 0}}},
      {"turned",
       Pulled::SmoothCorner,
       {-5, -5, 0},
       {{-5, -5, 0}, {30 - 35 * a + 25 * b, 20 - 25 * a - 35 * b, 0}, {50, 20, 0}}},
      {"whole", Pulled::Line, {5, -5, 0}, {{5, -5, 0}, {35, -5, 0}, {30, 0, 0}, {50, 20, 0}}},
      {"whole with an open end", Pulled::Arc, {5, -5, 0}, {{30, 0, 0}, {35, -5, 0}, {55, 15, 0}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DrawnEdit edit([] { return DrawWire({0, -30, 0}, {{{0, 0, 0}}, {{30, 0, 0}}, {{50, 20, 0}, {{30, 20, 0}}}}); });
    const bool isWhole = c.pulled == Pulled::Line || c.pulled == Pulled::Arc;
    const int corner = edit.At({0, 0, 0}), edge = c.pulled == Pulled::Arc
                                                      ? edit.At({30 + 20 * std::sqrt(0.5), 20 - 20 * std::sqrt(0.5), 0})
                                                      : edit.At({15, 0, 0});
    if (c.pulled == Pulled::SmoothCorner) edit.KeepRoundCorners();
    edit.part.Call(slot::CreateCoincidentPoint, edit.part.Call(slot::CreateReference, edge, 0),
                   CoincidentPointTypeMidPoint, nullptr);
    // An edge that is pulled as a whole comes off at both ends by the mode alone. For a corner the
    // host has to say which of its edges goes, so the group is needed.
    if (isWhole) {
      edit.part.Call(slot::SetOperationDetachMode, OperationDetachModeOn);
    } else {
      Detach(edit, {corner, edge});
    }
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(isWhole ? edge : corner, c.step)) << edit.part.Result();
    // These are the ends of the first line. The second one is the old corner, which remains there
    // even when the level line has left it.
    std::vector<Vec3> ends = {{0, -30, 0}, {0, 0, 0}};
    ends.insert(ends.end(), c.ends.begin(), c.ends.end());
    ExpectEnds(edit.wire, ends);
  }
}

// Its chord stays where it is when the end goes along it.
TEST(DetachedProfiles, KeepTheHeightOfAnArc) {
  DrawnEdit edit([] { return DrawWire({60, 0, 0}, {{{60, 70, 0}}, {{0, 70, 0}, {{30, 70, 0}}}, {{0, 0, 0}}}); });
  const int corner = edit.At({60, 70, 0});
  Detach(edit, {corner, edit.At({30, 100, 0})});
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(corner, {5, 0, 0})) << edit.part.Result();
  EXPECT_NO_THROW(EdgeAt(edit.wire, {32.5, 100, 0})) << Dump(edit.wire);
}

// The corner with the arc slides along it.
TEST(DetachedProfiles, StaySmoothAtTheirOtherEnds) {
  DrawnEdit edit([] { return DrawWire({0, 0, 0}, {{{50, 0, 0}}, {{50, 30, 0}}, {{40, 40, 0}, {{40, 30, 0}}}}); });
  edit.KeepRoundCorners();
  const int corner = VertexAt(edit.wire, {50, 0, 0});
  Detach(edit, {corner, EdgeAt(edit.wire, {50, 15, 0})});
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(corner, {8, 4, 0})) << edit.part.Result();
  // (49.6, 32.8) is (9.6, 2.8) from the centre, which is 10 long. The way from there to (58, 4) is
  // (8.4, -28.8), and the two are square to each other: 80.64 - 80.64 = 0. So the line touches the
  // arc there.
  ExpectEnds(edit.wire, {{0, 0, 0}, {50, 0, 0}, {58, 4, 0}, {49.6, 32.8, 0}, {40, 40, 0}});
}

// The first algorithm does not take edges apart. With detaching switched on it must not tell of a
// change, and the rectangle has to keep its four corners as they are.
TEST(DetachedProfiles, StayTogetherWithTheFirstAlgorithm) {
  DrawnEdit edit(MakeRectangle);
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  edit.part.Call(slot::SetOperationDetachMode, OperationDetachModeOn);
  EXPECT_NE(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {100, 30, 0}), {5, 3, 0}));
  ExpectEnds(edit.wire, {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}});
}

// The right side comes off and is pushed into the rectangle, so it crosses the upper side, which
// reaches from 0 to 100 at the height 60. This is allowed. The abort then has to join the side to
// its old corners, and the two additional ends are gone.
TEST(DetachedProfiles, MayCrossTheRest) {
  DrawnEdit edit(MakeRectangle);
  edit.part.Call(slot::SetOperationDetachMode, OperationDetachModeOn);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {100, 30, 0}), {-20, 10, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}, {80, 10, 0}, {80, 70, 0}});
  edit.part.Call(slot::OperationAbort);
  ExpectEnds(edit.wire, {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}});
}

// The host finds its settings as they were.
TEST(DetachedProfiles, AreRefusedWithoutEdgesToLeave) {
  enum class Dragged { Corner, Face };
  const struct {
    const char* what;
    Dragged dragged;
    std::vector<Vec3> edges;
    ResultType expected;
    bool isNamed = true;
  } cases[] = {
      {"nothing said", Dragged::Corner, {}, ResultTypeNothingToDetach, false},
      {"no edge", Dragged::Corner, {}, ResultTypeNothingToDetach},
      {"all edges", Dragged::Corner, {{25, 0, 0}, {50, 15, 0}}, ResultTypeAllEdgesDetached},
      {"a solid", Dragged::Face, {}, ResultTypeNotAllowed},
  };
  for (const auto& c : cases) {
    DrawnEdit edit(DrawCorner);
    edit.KeepRoundCorners();
    edit.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
    const std::string before = Dump(edit.wire) + Dump(edit.body);
    const int corner = VertexAt(edit.wire, {50, 0, 0});
    // The group starts with the corner alone. With no places to add it names no edge, and with
    // both edges nothing would be left at the corner.
    Array<int> group = {corner};
    for (const Vec3& place : c.edges) group.Add(EdgeAt(edit.wire, place));
    if (c.isNamed) Detach(edit, group);
    // The mode is set once more, because the first case does not go through the helper and would
    // otherwise run without detaching.
    edit.part.Call(slot::SetOperationDetachMode, OperationDetachModeOn);
    edit.Select(c.dragged == Dragged::Corner ? corner : edit.top);
    EXPECT_FALSE(StartLinearDrag(edit.part, {-10, -10, 0})) << c.what;
    EXPECT_EQ(c.expected, edit.part.Result()) << c.what;
    EXPECT_EQ(before, Dump(edit.wire) + Dump(edit.body)) << c.what;
    // The failing configure has to leave the way of finding and the locked directions as the test
    // has set them, so that the host's next operation works under its own settings.
    EXPECT_EQ(GeometricFindAlgorithmEquivalenceClassBased, edit.part.Call(slot::GetGeometricFindAlgorithm));
    EXPECT_EQ(OrthoLockingModeLocalXYZ, edit.part.Call(slot::GetOrthoLockingMode));
  }
}

// The corner that a round one stands for holds its place only where that is needed.
TEST(DraggedProfiles, FollowWhereACornerNeedNotBeHeld) {
  constexpr double kRadius = 37;
  DrawnEdit edit([] { return DrawRoundTriangle({{{274, -114, 0}, {-206, 248, 0}, {-155, -335, 0}}}, kRadius); });
  edit.KeepRoundCorners();
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {34, 67, 0}), {-0.8, -0.4, 0})) << edit.part.Result();
}

// Two lines whose ends are one point because a class says so.
struct MeetingLines : HostedEdit {
  MeetingLines() {
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const double origin[] = {0, 0, 0}, z[] = {0, 0, 1}, x[] = {1, 0, 0};
    EXPECT_NE(0, part.Call(slot::CreateProfile, Array<int>{level, upright}, origin, z, x));
    for (const int wire : {level, upright}) {
      corner.Add(part.Call(slot::CreateReference, VertexAt(wire, {50, 0, 0}), 0));
    }
    EXPECT_NE(0, part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, corner, nullptr));
  }

  // The height counts from the start of the drag, not from the last step. The level line goes
  // there as a whole, and the upright one has just its lower end moved, so it gets shorter.
  void ExpectCornerAfterStepTo(double y) {
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, y, 0}));
    ExpectEnds(level, {{0, y, 0}, {50, y, 0}});
    ExpectEnds(upright, {{50, y, 0}, {50, 40, 0}});
  }

  const int level = MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}}, false);
  const int upright = MakeWire(std::vector<Vec3>{{50, 0, 0}, {50, 40, 0}}, false);
  Array<int> corner;
};

// One of the two lines is also shown by an instance that is turned out of the plane. The drag goes
// on in the original, and the corner must hold there. The place of the copy must not be mixed up
// with that of the line.
TEST(DraggedProfiles, MeetAlsoWhereTheyArePlaced) {
  MeetingLines edit;
  Double4x4 turned;  // by a right angle about x, and set aside
  // The rows send y to z, and z to -y with 300 added. So the copy stands upright in space, and no
  // point of it lies where the original has it.
  const double rows[4][4] = {{1, 0, 0, 0}, {0, 0, -1, 300}, {0, 1, 0, 0}, {0, 0, 0, 1}};
  std::copy(&rows[0][0], &rows[0][0] + 16, &turned.m[0][0]);
  ASSERT_NE(0, edit.part.Call(slot::CreateInstance, edit.level, turned));
  edit.Select(EdgeAt(edit.level, {25, 0, 0}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {0, 1, 0})) << edit.part.Result();
  edit.ExpectCornerAfterStepTo(5);
}

// Rounding does not hold what lies aslant.
TEST(DraggedProfiles, GiveACornerWhereverTheyArePlaced) {
  for (const double turn : {0.3, 0.7, 1.1, 1.6, 2.2, 2.9}) {
    DrawnEdit edit([] { return MakeWire(std::vector<Vec3>{{0, 30, 0}, {20, 30, 0}, {20, 40, 0}, {0, 40, 0}}, true); });
    const kernel::Transform place =
        kernel::Transform::Rotation({}, {1, 2, 3}, turn).Then(kernel::Transform::Translation({300 * turn, -700, 150}));
    Double4x4 placed;
    std::copy(&place.m[0][0], &place.m[0][0] + 16, &placed.m[0][0]);
    const int instance = edit.part.Call(slot::CreateInstance, edit.wire, placed);
    edit.part.Call(slot::AddSelectedReference,
                   edit.part.Call(slot::CreateReference, VertexAt(edit.wire, {20, 30, 0}), instance));
    // The difference between two placed points is the step as it is seen in space. The shift is in
    // both and drops out, so just the turn is left.
    const Vec3 step = place.Point({3, -2, 0}) - place.Point({});
    ASSERT_TRUE(StartLinearDrag(edit.part, step)) << edit.part.Result();
    ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, step)) << turn;
    ExpectEnds(edit.wire, {{0, 30, 0}, {23, 28, 0}, {20, 40, 0}, {0, 40, 0}});
  }
}

// In the middle of a drag the host asks for a snap to the distance between the two ends of the
// dragged line. That one holds already. The snap is applied, and afterwards the next step has to
// move both lines as if nothing had happened.
TEST(DraggedProfiles, StillMeetAfterASnapToTheirCorner) {
  MeetingLines edit;
  const int start = edit.part.Call(slot::CreateReference, VertexAt(edit.level, {0, 0, 0}), 0);
  edit.Select(EdgeAt(edit.level, {25, 0, 0}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {0, 1, 0}));
  edit.ExpectCornerAfterStepTo(5);
  // The corner has two references, one in each wire. The snap is tried with both, since the second
  // one belongs to the dragged line only through the class.
  for (const int end : {edit.corner[0], edit.corner[1]}) {
    const int distance = edit.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{start, end});
    Array<SnappingConditionStatus> status;
    edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{distance}}, 0, &status);
    EXPECT_EQ(Array<SnappingConditionStatus>{SnappingConditionStatusApplied}, status);
    edit.ExpectCornerAfterStepTo(8);
  }
}

// The corner moves neither of the two.
TEST(DraggedProfiles, AreNotSnappedWhereNothingMoves) {
  DrawnEdit edit([] { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {80, 60, 0}, {0, 60, 0}}, true); });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const Array<int> ends{edit.part.Call(slot::CreateReference, edit.At({0, 30, 0}), 0),
                        edit.part.Call(slot::CreateReference, edit.At({80, 60, 0}), 0)};
  edit.Select(edit.At({100, 0, 0}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {0, 1, 0})) << edit.part.Result();
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 3, 0}));
  const int distance = edit.part.Call(slot::CreateRelation, RelationTypeDistance, ends);
  edit.part.Call(slot::RelationSetValue, distance, 82.0);
  Array<SnappingConditionStatus> status;
  EXPECT_EQ(UpdateStatusNotSolved,
            edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{distance}}, 0, &status));
  EXPECT_EQ(Array<SnappingConditionStatus>{SnappingConditionStatusGivenUp}, status);
}

// The next corner would follow the edge between the two.
TEST(DraggedProfiles, AreSnappedToTheirOwnCorners) {
  DrawnEdit edit([] { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {90, 60, 0}, {0, 60, 0}}, true); });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  const Array<int> corners{edit.part.Call(slot::CreateReference, edit.At({0, 0, 0}), 0),
                           edit.part.Call(slot::CreateReference, edit.At({0, 60, 0}), 0)};
  edit.Select(edit.At({0, 0, 0}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0})) << edit.part.Result();
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {3, 0, 0}));
  const int distance = edit.part.Call(slot::CreateRelation, RelationTypeDistance, corners);
  edit.part.Call(slot::RelationSetValue, distance, 65.0);
  EXPECT_EQ(UpdateStatusModelChanged,
            edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{distance}}, 0, nullptr));
  // A new relation between the same corners measures what the distance really is. The first one
  // would tell the 65 that was put into it.
  EXPECT_NEAR(
      65, edit.part.Call(slot::RelationGetValue, edit.part.Call(slot::CreateRelation, RelationTypeDistance, corners)),
      1e-6);
}

// The open ends go with what is held rigid to the dragged line, and take it along where they are snapped to something.
TEST(DraggedProfiles, KeepTheirOpenEnds) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isHeld : {false, true}) {  // the line whose end is snapped
      SCOPED_TRACE(testing::Message() << algorithm << isHeld);
      DrawnEdit edit([] {
        NetBuilder builder(BX::BodyType::Wire);
        for (const auto& [from, to] : {std::pair<Vec3, Vec3>{{0, 0, 0}, {50, 0, 0}}, {{0, 30, 0}, {30, 40, 0}}})
          builder.Straight(from, to);
        DrawPieces(builder, {80, 30, 0}, {{{60, 30, 0}, {{70, 30, 0}}}});
        builder.Straight({100, 20, 0}, {130, 20, 0});
        return builder.Commit();
      });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      for (const Vec3& other : {Vec3{15, 35, 0}, {70, 40, 0}}) edit.Relate({RelationTypeRigid, {{25, 0, 0}, other}});
      const Vec3 end = isHeld ? Vec3{30, 40, 0} : Vec3{50, 0, 0};
      const int snapped = edit.part.Call(slot::CreateReference, edit.At(end), 0),
                target = edit.part.Call(slot::CreateReference, edit.At({115, 20, 0}), 0);
      // The first three parts go up or down together, so their ends are shifted by the same way.
      // The line at y = 20 is what is snapped to, and its ends are added unchanged.
      const auto expectShift = [&](double way) {
        std::vector<Vec3> ends = {{0, 0, 0}, {50, 0, 0}, {0, 30, 0}, {30, 40, 0}, {80, 30, 0}, {60, 30, 0}};
        for (Vec3& each : ends) each.y += way;
        ends.insert(ends.end(), {{100, 20, 0}, {130, 20, 0}});
        ExpectEnds(edit.wire, ends);
      };
      edit.Select(edit.At({25, 0, 0}));
      ASSERT_TRUE(StartLinearDrag(edit.part, {0, 1, 0})) << edit.part.Result();
      ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 3, 0}));
      expectShift(3);
      const int distance = edit.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{snapped, target});
      edit.part.Call(slot::RelationSetValue, distance, 4.0);
      Array<SnappingConditionStatus> status;
      edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{distance}}, 0, &status);
      EXPECT_EQ(Array<SnappingConditionStatus>{SnappingConditionStatusApplied}, status);
      // After the first step the ends are at 43 and at 3. A distance of 4 from y = 20 means 24 or
      // 16, and the nearer one is taken. For the slanting line, which began at 40, this is 24, a
      // shift of -16. For the level one, which began at 0, it is 16.
      expectShift(isHeld ? -16 : 16);
    }
  }
}

// The upper one has no open end that anything holds, until it is snapped.
TEST(DraggedProfiles, KeepTheirDistanceWhenAnEndIsSnapped) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SCOPED_TRACE(algorithm);
    DrawnEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      for (const double y : {0, 30, 60}) builder.Straight({0, y, 0}, {50, y, 0});
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.Relate({RelationTypeDistance, {{25, 0, 0}, {25, 30, 0}}});
    const int end = edit.part.Call(slot::CreateReference, edit.At({50, 30, 0}), 0),
              roof = edit.part.Call(slot::CreateReference, edit.At({25, 60, 0}), 0);
    edit.Select(edit.At({25, 0, 0}));
    ASSERT_TRUE(StartLinearDrag(edit.part, {0, 1, 0})) << edit.part.Result();
    ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 3, 0}));
    const int coincident = edit.part.Call(slot::CreateRelation, RelationTypeCoincident, Array<int>{end, roof});
    Array<SnappingConditionStatus> status;
    edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{coincident}}, 0, &status);
    EXPECT_EQ(Array<SnappingConditionStatus>{SnappingConditionStatusApplied}, status);
    // The middle line arrives at 60 and lies on the top one. The distance takes the dragged line
    // along to 30, so it went further than the 3 of the step.
    ExpectEnds(edit.wire, {{0, 30, 0}, {50, 30, 0}, {0, 60, 0}, {50, 60, 0}, {0, 60, 0}, {50, 60, 0}});
  }
}

// The open end of the line follows the wall, or its distance from it, but not past the other end.
TEST(DraggedProfiles, AreNotTurnedByAnOpenEndThatIsHeld) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isDriven : {false, true}) {
      SCOPED_TRACE(testing::Message() << algorithm << isDriven);
      DrawnEdit edit([] {
        NetBuilder builder(BX::BodyType::Wire);
        builder.Straight({0, 30, 0}, {30, 40, 0});
        builder.Straight({80, 10, 0}, {80, 60, 0});
        return builder.Commit();
      });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int distance = edit.Relate({RelationTypeDistance, {{30, 40, 0}, {80, 35, 0}}});
      const auto bringNearer = [&](double way) {
        return isDriven ? edit.Drive(distance, 50 + way) : edit.Drag(edit.At({80, 35, 0}), {-way, 0, 0});
      };
      // Bringing them nearer by 60 asks for an end at x = 30 - 60 = -30, beyond the other end of
      // the line at 0. So this is refused, and the drawing stays as it is.
      EXPECT_NE(UpdateStatusModelChanged, bringNearer(60));
      ExpectEnds(edit.wire, {{0, 30, 0}, {30, 40, 0}, {80, 10, 0}, {80, 60, 0}});
      edit.Finish();
      EXPECT_EQ(UpdateStatusModelChanged, bringNearer(15));
      const double wall = isDriven ? 80 : 65;
      // By 15 the end goes back to x = 15, halfway along the line, where its height is 35. Either
      // the wall stays at 80 and is 65 away, or it has come to 65 and is 50 away.
      ExpectEnds(edit.wire, {{0, 30, 0}, {15, 35, 0}, {wall, 10, 0}, {wall, 60, 0}});
    }
  }
}

// An offset of the base alone leaves another distance than the one that the curve beside it tells.
TEST(DraggedProfiles, ReleaseOffsetCurvesThatTheirBaseLeaves) {
  DrawnEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    for (const double y : {0, 10}) DrawFreeCurve(builder, {{{0, y, 0}, {20, y, 0}, {40, y, 0}, {60, y, 0}}});
    return builder.Commit();
  });
  VOVERAD019::BXUtils kernel;
  const int base = edit.At({30, 0, 0}), beside = edit.At({30, 10, 0});
  kernel.OffsetCurveSetData(kernel.EdgeGetCurve(beside), 10, 0, false);
  ASSERT_TRUE(kernel.OffsetCurveGroupJoin(kernel.EdgeGetCurve(base), kernel.EdgeGetCurve(beside)));
  const int options = edit.part.Call(slot::CreateOffsetFacesOptions);
  edit.part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, options,
                 Array<OffsetDirectionData>{{base, {30, 0, 0}, {0, 1, 0}}});
  ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, Array<int>{base}, Array<double>{3}, options));
  ExpectEnds(edit.wire, {{0, 3, 0}, {60, 3, 0}, {0, 10, 0}, {60, 10, 0}});
  EXPECT_FALSE(kernel.EntityIsLabelledOffsetCurve(beside));
}

// The end of a line would else come nearer to the other end of the arc beside it, and nothing be left of that.
TEST(DraggedProfiles, StayWhenTheyAreDraggedAlongThemselves) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const double way : {7.0, 15.0, 60.0}) {
      DrawnEdit edit([] {  // a plate with a tab
        return DrawWire({0, 0, 0},
                        {{{25, 0, 0}}, {{45, 0, 0}, {{35, 0, 0}}}, {{70, 0, 0}}, {{70, 40, 0}}, {{0, 0, 0}}});
      });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({12, 0, 0}), {way, 0, 0})) << algorithm << ' ' << way;
      ExpectEnds(edit.wire, {{0, 0, 0}, {25, 0, 0}, {45, 0, 0}, {70, 0, 0}, {70, 40, 0}});
    }
    DrawnEdit bottle([] {  // its shoulder is a free curve
      NetBuilder builder(BX::BodyType::Wire);
      DrawPieces(builder, {12, 70, 0}, {{{12, 90, 0}}, {{0, 90, 0}}, {{0, 0, 0}}, {{30, 0, 0}}, {{30, 40, 0}}});
      DrawFreeCurve(builder, {{{30, 40, 0}, {30, 52, 0}, {12, 58, 0}, {12, 70, 0}}});
      return builder.Commit();
    });
    bottle.part.Call(slot::SetConfigureAlgorithm, algorithm);
    bottle.KeepRoundCorners();
    // The upright line runs on into the shoulder, and it is dragged upwards, along itself. No ends
    // are compared here, only that the step is solved when a free curve is the neighbour.
    EXPECT_EQ(UpdateStatusModelChanged, bottle.Drag(bottle.At({30, 20, 0}), {0, 3, 0})) << algorithm;
  }
}

// It bends so that it still runs on into both, though nobody has that looked for.
TEST(DraggedProfiles, KeepAFreeCurveBetweenThemSmooth) {
  DrawnEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawPieces(builder, {12, 70, 0}, {{{12, 90, 0}}, {{0, 90, 0}}, {{0, 0, 0}}, {{30, 0, 0}}, {{30, 40, 0}}});
    DrawFreeCurve(builder, {{{30, 40, 0}, {30, 52, 0}, {12, 58, 0}, {12, 70, 0}}});
    return builder.Commit();
  });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  const int shoulder = edit.At({21, 55, 0});
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({30, 20, 0}), {5, 0, 0}));
  ExpectSmoothJoints(shoulder);
}

// They would lie on each other, and the third side would have no length.
TEST(DraggedProfiles, MakeNoSidesOfATriangleParallel) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DrawnEdit edit([] { return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{25, 50, 0}}, {{0, 0, 0}}}); });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.Relate({RelationTypeParallel, {{30, 0, 0}, {42.5, 25, 0}}});
    EXPECT_EQ(UpdateStatusSolvedWithoutChange, edit.part.Call(slot::Update)) << algorithm;
    ExpectEnds(edit.wire, {{0, 0, 0}, {60, 0, 0}, {25, 50, 0}});
  }
}

// An edge without length is a part of its corner.
TEST(DraggedProfiles, TakeAPointBetweenThemAlong) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    Array<int> curves;
    for (const LineData& line : {LineData{{0, 0, 0}, {1, 0, 0}}, {{10, 0, 0}, {0, 1, 0}}, {{10, 0, 0}, {0, 1, 0}}})
      curves.Add(part.Call(slot::CreateLine, line));
    const int options = part.Call(slot::CreateCreateWireBodiesOptions);
    // Three edges have four ends at the same place, so the places do not tell what follows what.
    // The pairs do: the end of the first line joins the start of the short edge, and the end of
    // that joins the start of the last line.
    part.Call(slot::CreateWireBodiesOptionsSetConnectedEnds, options,
              Array<TagIndexPair>{{curves[0], 1}, {curves[1], 1}}, Array<TagIndexPair>{{curves[1], 0}, {curves[2], 0}});
    Array<int> wires, edges;
    part.Call(slot::CreateWireBodies, curves, Array<DoubleDoublePair>{{0, 10}, {0, 0}, {0, 10}}, options, wires, edges);
    const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
    ASSERT_NE(0, part.Call(slot::CreateProfile, wires, origin, up, along)) << part.Result();
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, edges[0], 0));
    ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0})) << part.Result();
    for (const double way : {-3.0, 2.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, way, 0})) << algorithm;
      VOVERAD019::BXUtils kernel;
      for (const int edge : edges) {
        const std::vector<VOVERAD019::Vec> ends = kernel.EdgeGetVertexPositions(edge);
        // The test accepts either end of the edge, as the order of its vertices does not matter.
        // It compares the sum of the differences in x and y with 1e-9.
        const bool isThere = std::ranges::any_of(
            ends, [way](const VOVERAD019::Vec& end) { return std::abs(end.x - 10) + std::abs(end.y - way) < 1e-9; });
        EXPECT_TRUE(isThere) << algorithm << " " << edge;
      }
      // The short edge must not be stretched to bridge a gap. It has to be a single point still,
      // after it has gone along with the corner.
      EXPECT_TRUE(kernel.EdgeGetZeroLengthPoint(edges[1]));
    }
  }
}
