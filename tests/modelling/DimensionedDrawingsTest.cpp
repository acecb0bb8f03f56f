// Drawings with dimensions, which follow what the user pulls at and the values that he gives.

#include <gtest/gtest.h>

#include <map>
#include <numbers>
#include <vector>

#include "adaptors/kernel/KernelRecords.h"
#include "api/DrawnEdit.h"
#include "geometry/GeometryUtils.h"
#include "host/Operations.h"
#include "host/slots/FoundData.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Loop.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/OwnedPoint.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "modelling/Bodies.h"

using namespace QOR;

namespace {

// Small wires are drawn with coordinates worked out by hand, tied by relations and dimensions,
// then dragged, driven or updated, and the corners and arcs that result are compared with places
// calculated beforehand. A test builds this edit from a draw function, relates what lies at given
// places, and runs one operation through configure, start, step and update on the part and wire
// that the edit holds. Tags taken from a place before a change are used after it to ask where the
// same corner or arc has gone. An operation stays open after its update, so it has to be ended
// before the next drag sets out from the new shape.
struct DimensionedEdit : DrawnEdit {
  using DrawnEdit::DrawnEdit;

  // The place is where the thing lies now, not where it was first drawn. A second drag therefore
  // starts from the place plus the step of the first one, as the tests that drag back do. The
  // selection made here is added for the coming operation and is not taken away again by this
  // method.
  UpdateStatus DragInPlane(const Vec3& place, const Vec3& step) {
    Select(At(place));
    return DragSelectedInPlane(step);
  }
  // Works on whatever is selected already, which lets a test select the handle of an arc or side
  // instead of the edge itself. The operation is left open, so a caller may step it further or ask
  // for its solve information, and has to end it before another one begins.
  UpdateStatus DragSelectedInPlane(const Vec3& step) {
    const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, to[] = {step.x, step.y, step.z};
    // The origin serves both as the point of the plane and as the start of the drag. What is
    // stepped to is then the whole displacement since the start: {3, 2, 0} means 3 to the right
    // and 2 up, wherever the dragged thing lies.
    part.Call(slot::OperationSetDragPlanar, origin, up, origin);
    // A drag that cannot even be configured is reported like one that found no solution. A test
    // that expects UpdateStatusNotSolved therefore accepts either of the two, and the operation is
    // neither started nor stepped.
    if (!part.Call(slot::OperationConfigure)) return UpdateStatusNotSolved;
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragPlanar, to);
    return part.Call(slot::OperationUpdate);
  }

  // By a distance from the middle of a side to the centre of an arc or circle.
  void TieMiddle(const Vec3& side, const Vec3& round) {
    const int owner = part.Call(slot::CreateReference, At(side), 0);
    const int other = part.Call(slot::CreateReference, At(round), 0);
    // The relation needs a point to hold on to, and a side has none at its middle. The coincident
    // point supplies it and keeps its meaning when the side gets longer: it stays half way between
    // the ends, rather than at the place where it was made.
    const int middle = part.Call(slot::CreateCoincidentPoint, owner, CoincidentPointTypeMidPoint, nullptr);
    const Array<int> ends{part.Call(slot::CoincidentPointGetPointReference, middle), other};
    const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, ends);
    // Without this the distance would count from the round edge itself, as it does between a ring
    // of radius 7 and a curve 24 above its centre, where it reads 17. With the centre as subtype
    // the radius of the circle or arc no longer enters into the value.
    part.Call(slot::RelationSetSubtype, distance, other, RelationSubtypeCentre, true);
  }

  // A joint is smooth only if exactly two edges meet in it and their tangents there are parallel.
  // The count is tested first, because the two indices after it rely on it. An open end with one
  // edge, or a corner where three meet, is reported as not smooth.
  static bool IsSmoothAt(int joint) {
    VOVERAD019::BXUtils kernel;
    const auto edges = kernel.VertexGetOrientedEdges(joint);
    VOVERAD019::Dir first, second;
    return edges.size() == 2 && kernel.EdgeGetTangentAtVertex(edges[0], joint, first) &&
           kernel.EdgeGetTangentAtVertex(edges[1], joint, second) && VOVERAD019::AreDirsParallel(first, second);
  }
};

// The last argument closes the wire, so three corners give three sides. The base is 100 long and
// level, and the tip stands above its middle at a height of 40.
int MakeTriangle() { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {50, 40, 0}}, true); }
int MakeLine() { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}}, false); }

// A piece is the point where it ends, and with a second point it is an arc about that centre,
// counterclockwise unless -1 follows. This one runs from straight below the centre to its right, a
// quarter of a circle with radius 20 and a length of 10 pi, about 31.4. With its ends swapped the
// same notation gives the remaining 270 degrees.
int MakeArc() { return DrawWire({0, 0, 0}, {{{20, 20, 0}, {{0, 20, 0}}}}); }
// The same circle, the other way round.
int MakeLongArc() { return DrawWire({20, 20, 0}, {{{0, 0, 0}, {{0, 20, 0}}}}); }
// The middle of the quarter arc about {0, 20, 0}, at 45 degrees: 20 times 0.7071 is 14.14, so the
// point is {14.14, 5.86, 0}. Edges are looked up by a place on them, and one well away from the
// ends cannot be taken for a corner.
const Vec3 kOnArc{20 * std::sqrt(0.5), 20 - 20 * std::sqrt(0.5), 0};
// The same for the arc of the bend, whose centre is {30, 20, 0}. The point is {44.14, 5.86, 0}.
const Vec3 kOnBend{30 + 20 * std::sqrt(0.5), 20 - 20 * std::sqrt(0.5), 0};
// A line of 30, a quarter arc of radius 20 and another line of 30. The arc leaves {30, 0, 0} level
// and arrives at {50, 20, 0} upright, so both joints are smooth as drawn, though nothing but the
// coordinates says so.
int MakeBend() { return DrawWire({0, 0, 0}, {{{30, 0, 0}}, {{50, 20, 0}, {{30, 20, 0}}}, {{50, 50, 0}}}); }
// Its lines lean on the lower arc.
int MakeKeyhole() {
  // The lower arc has a radius of 6 and its lines leave it upright, which makes those joints
  // smooth. The upper one has a radius of 10, as 6 and 8 are the legs of its triangle, and the
  // lines meet it at an angle. It runs from {6, -8, 0} the long way over the top.
  return DrawWire({-6, -60, 0},
                  {{{6, -60, 0}, {{0, -60, 0}}}, {{6, -8, 0}}, {{-6, -8, 0}, {{0, 0, 0}}}, {{-6, -60, 0}}});
}
// Two straight sides of 60 that are 20 apart, closed by half circles of radius 10 about {60, 10,
// 0} and {0, 10, 0}. The outermost points are {70, 10, 0} and {-10, 10, 0}, and all four joints
// are smooth.
int MakeSlot() {
  return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 20, 0}, {{60, 10, 0}}}, {{0, 20, 0}}, {{0, 0, 0}, {{0, 10, 0}}}});
}
// 20 and 10 large at its ends.
const double kLeverCosine = std::sqrt(0.99);
// The sides touch both circles, which are 100 apart. The radii differ by 10, so the direction to a
// touching point has a sine of 10 / 100 = 0.1 and a cosine of the root of 0.99. That gives 20 *
// 0.1 = 2 at the large end and 100 + 10 * 0.1 = 101 at the small one. Each side is the root of
// 9900 long, with its middle at x = 51.5.
void DrawLever(NetBuilder& builder) {
  DrawPieces(builder, {2, -20 * kLeverCosine, 0},
             {{{101, -10 * kLeverCosine, 0}},
              {{101, 10 * kLeverCosine, 0}, {{100, 0, 0}}},
              {{2, 20 * kLeverCosine, 0}},
              {{2, -20 * kLeverCosine, 0}, {{0, 0, 0}}}});
}
// The drawing itself is kept in a function of its own, so that a test can add bores to the same
// net before it is committed.
int MakeLever() {
  NetBuilder builder(BX::BodyType::Wire);
  DrawLever(builder);
  return builder.Commit();
}
// Tests reach into this by index or take the first entry to drive, so the order counts: the large
// radius, the small one, then the distance. The flag on the last one makes it count between the
// centres. Driven to 120, it puts the far end at 120 + 10 = 130.
const std::vector<Held> kLever = {{RelationTypeRadius, {{-20, 0, 0}}},
                                  {RelationTypeRadius, {{110, 0, 0}}},
                                  {RelationTypeDistance, {{-20, 0, 0}, {110, 0, 0}}, true}};
// Its flanks are arcs, too.
int MakeCam() {
  // The flank centres are 50 from the origin, as 2400 + 100 is 2500, and 70 from the nose, as 2400
  // + 2500 is 4900. These distances decide the radii at the two ends.
  const Vec3 right{std::sqrt(2400), -10, 0}, left{-right.x, -10, 0}, nose{0, 40, 0};
  // Goes from a flank's centre through another centre, 80 in all. Past the origin that leaves 80 -
  // 50 = 30, and past the nose 80 - 70 = 10, which are the radii of the base and the nose. A point
  // on the line through both centres is where the circles touch, so each joint comes out smooth.
  const auto awayFrom = [](const Vec3& flank, const Vec3& other) { return flank + Unit(other - flank) * 80; };
  return DrawWire(awayFrom(right, {}), {{awayFrom(left, {}), {{0, 0, 0}}},
                                        {awayFrom(left, nose), left},
                                        {awayFrom(right, nose), nose},
                                        {awayFrom(right, {}), right}});
}
// Two sides of 100 and 60 that meet at a right angle and stay open. A relation over the lengths of
// both has a total of 160 to start from.
int MakeCorner() { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {100, 60, 0}}, false); }

// Its corners are round.
int MakeSlab() {
  // A rectangle of 100 by 60 whose corners have a radius of 8. The straight parts therefore end at
  // 8 and 92 across, and at 8 and 52 upwards. The centres of the arcs lie 8 inside both sides that
  // they join, so the joints are smooth.
  return DrawWire({8, 0, 0}, {{{92, 0, 0}},
                              {{100, 8, 0}, {{92, 8, 0}}},
                              {{100, 52, 0}},
                              {{92, 60, 0}, {{92, 52, 0}}},
                              {{8, 60, 0}},
                              {{0, 52, 0}, {{8, 52, 0}}},
                              {{0, 8, 0}},
                              {{8, 0, 0}, {{8, 8, 0}}}});
}

// 100 by 60, without a border of that width.
void DrawFrame(NetBuilder& builder, double width) {
  // The width is taken off on each side: 0 gives the full outline, and 5 gives corners at {5, 5,
  // 0} and {95, 55, 0}. The last piece leads back to where the first began, so the outline is
  // closed.
  const double right = 100 - width, top = 60 - width;
  DrawPieces(builder, {width, width, 0},
             {{{right, width, 0}}, {{right, top, 0}}, {{width, top, 0}}, {{width, width, 0}}});
}
// One place on each side, in the order in which the sides are drawn: bottom, right, top, left.
// Neighbours in the list are neighbours in the outline, which tests use to relate each side to the
// next. Reversing the list gives a loop that runs the other way.
std::vector<Vec3> SidesOfFrame(double width) {
  return {{50, width, 0}, {100 - width, 30, 0}, {50, 60 - width, 0}, {width, 30, 0}};
}
// The full outline and one 5 inside it, in one wire and with no edge between them. An offset
// between the two therefore starts with the value 5.
int MakeFrames() {
  NetBuilder builder(BX::BodyType::Wire);
  DrawFrame(builder, 0);
  DrawFrame(builder, 5);
  return builder.Commit();
}

// Of two loops, by places on their edges.
int OffsetLoops(DimensionedEdit& edit, const std::vector<Vec3>& first, const std::vector<Vec3>& second) {
  // Each list of places becomes a loop, and the relation takes references to the loops rather than
  // to their edges. The order of the places is the order in which the loop is told its edges, so
  // it also says which way round the loop runs.
  Array<int> loops;
  for (const auto& places : {first, second}) {
    Array<int> edges;
    for (const Vec3& place : places) edges.Add(edit.part.Call(slot::CreateReference, edit.At(place), 0));
    loops.Add(edit.part.Call(slot::CreateReference, edit.part.Call(slot::CreateLoop, edges), 0));
  }
  // The first loop comes first in the relation. The tests that swap the two rely on this argument
  // order to ask whether it makes a difference to the result.
  return edit.part.Call(slot::CreateRelation, RelationTypeOffset, loops);
}

// A quarter of a circle, and what runs on smoothly from it.
void DrawArcAndFreeCurve(NetBuilder& builder) {
  // The arc has a radius of 10 and arrives at {10, 10, 0} upright. The free curve is told by four
  // control points, and the step from its first to its second, {10, 10, 0} to {10, 18, 0}, points
  // upright as well. That shared direction makes the joint smooth. At its far end the curve runs
  // level.
  DrawPieces(builder, {0, 0, 0}, {{{10, 10, 0}, {{0, 10, 0}}}});
  DrawFreeCurve(builder, {{{10, 10, 0}, {10, 18, 0}, {20, 30, 0}, {40, 30, 0}}});
}
// The middle of the quarter arc about {0, 10, 0} with a radius of 10, which is {7.07, 2.93, 0}.
const Vec3 kOnQuarter{10 * std::sqrt(0.5), 10 - 10 * std::sqrt(0.5), 0};
// Ties the curve to the arc by their direction at the joint. It needs the arc still to be where it
// is drawn, as it looks for it by place, so it has to be called before anything is moved.
void KeepFreeCurveSmooth(DimensionedEdit& edit) {
  const int arc = edit.part.Call(slot::CreateReference, edit.At(kOnQuarter), 0);
  const int joint = edit.At({10, 10, 0});
  // The curve is reached over the joint, as the edge there that is not the arc. No point on the
  // curve has to be calculated for that.
  const auto edges = VOVERAD019::BXUtils().VertexGetOtherEdges(edit.At(kOnQuarter), joint);
  // A failed assertion leaves only this helper, not the test that called it. It keeps the index
  // below from reading an empty list.
  ASSERT_EQ(1, edges.size());
  const int curve = edit.part.Call(slot::CreateReference, edges[0], 0);
  const int smooth = edit.part.Call(slot::CreateRelation, RelationTypeEqualDirection, Array<int>{curve, arc});
  // Equal directions alone do not say where along the two edges they should be equal. The joint is
  // given as the point for both references, so the curve and the arc are compared where they meet.
  const ReferenceHelpData help{.referenceHelpDataType = ReferenceHelpDataTypePoint,
                               .pointReferenceTag = edit.part.Call(slot::CreateReference, joint, 0)};
  for (const int reference : {curve, arc}) edit.part.Call(slot::RelationSetReferenceHelpData, smooth, reference, help);
}

// Nothing in it is quite smooth or level. Its right end is a half circle, but for the given way of its centre.
int MakeSlotByHand(double centre) {
  // The centre lies on a line half way between the ends of the right arc, and the argument takes
  // it to the left of them. At 0 it would be a true half circle. At 0.1 its tangent is about 1.2
  // degrees off where it meets the bottom, and at 0.4 about 4.7 degrees. The top falls from 10.6
  // to 9.8.
  return DrawWire(
      {0, 0, 0},
      {{{40, 0, 0}}, {{40, 9.8, 0}, {{40 - centre, 4.9, 0}}}, {{0, 10.6, 0}}, {{0, 0, 0}, {{-0.2, 5.3, 0}}}});
}

}  // namespace

// One dimension holds while a corner or side is pulled. Three things are asked of each result: the
// dragged place arrives exactly, no corner has run far away, and the dimension still holds. A
// solution that flips or stretches the figure can meet the last of these and still fail the
// second.
TEST(DimensionedDrawings, FollowADraggedCorner) {
  // An L of 100 by 60 that is only 60 wide above a height of 40. The side on its upper right is at
  // x = 60, so the dimension in its case ties two sides that are not the outermost ones.
  const auto makeL = [] {
    const std::vector<Vec3> corners = {{0, 0, 0}, {100, 0, 0}, {100, 40, 0}, {60, 40, 0}, {60, 60, 0}, {0, 60, 0}};
    return MakeWire(corners, true);
  };
  const auto makeSharp = [] { return MakeWire(std::vector<Vec3>{{84, 17, 0}, {1, 80, 0}, {-51, -60, 0}}, true); };
  const auto makeKite = [] {
    return MakeWire(std::vector<Vec3>{{63, 26, 0}, {-24, 75, 0}, {-85, 33, 0}, {-8, -65, 0}}, true);
  };
  const auto makeOther = [] {
    return MakeWire(std::vector<Vec3>{{68, -23, 0}, {1, 81, 0}, {-87, -3, 0}, {-34, -68, 0}}, true);
  };
  const auto makeBend = [] { return MakeWire(std::vector<Vec3>{{71, 9, 0}, {7, 96, 0}, {-65, -32, 0}}, false); };
  const auto makeLean = [] {
    return MakeWire(std::vector<Vec3>{{94, 18, 0}, {-9, 81, 0}, {-82, 9, 0}, {26, -55, 0}}, true);
  };
  const auto makeTriangle = [] { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {50, 60, 0}}, true); };
  // The draw functions are plain pointers, which a lambda turns into only as long as it captures
  // nothing. Each dimension is told by the places it holds, and the dragged place may be a corner
  // or a point on a side.
  const struct {
    const char* what;
    int (*draw)();
    Held held;
    Vec3 dragged, step;
  } cases[] = {
      {"width", MakeRectangle, {RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}}, {100, 60, 0}, {3, 2, 0}},
      {"width a bit", MakeRectangle, {RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}}, {100, 60, 0}, {.03, .02, 0}},
      {"L", makeL, {RelationTypeDistance, {{0, 30, 0}, {60, 50, 0}}}, {0, 0, 0}, {3, 2, 0}},
      {"triangle", makeTriangle, {RelationTypeLength, {{50, 0, 0}}}, {75, 30, 0}, {3, 2, 0}},
      {"far", makeSharp, {RelationTypeLength, {{-25, 10, 0}}}, {-51, -60, 0}, {-18, -13, 0}},
      {"far kite", makeKite, {RelationTypeDistance, {{63, 26, 0}, {-24, 75, 0}}}, {-24, 75, 0}, {-5, 28, 0}},
      {"far other", makeOther, {RelationTypeDistance, {{68, -23, 0}, {1, 81, 0}}}, {1, 81, 0}, {18, 10, 0}},
      {"far bend", makeBend, {RelationTypeLength, {{39, 52.5, 0}}}, {-29, 32, 0}, {-34, 26, 0}},
      {"nearly parallel", makeLean, {RelationTypeLength, {{-45.5, 45, 0}}}, {-28, -23, 0}, {-34, -34, 0}},
      {"line across", MakeLine, {RelationTypeDistance, {{0, 0, 0}, {100, 0, 0}}}, {100, 0, 0}, {0, 5, 0}},
  };
  for (const auto& c : cases) {
    for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      SCOPED_TRACE(c.what + std::to_string(algorithm));
      DimensionedEdit edit(c.draw);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int relation = edit.Relate(c.held);
      const UpdateStatus status = edit.DragInPlane(c.dragged, c.step);
      EXPECT_EQ(UpdateStatusModelChanged, status) << edit.part.Result();
      // When the update has failed the corner has not arrived, and looking for it would throw and
      // end the remaining cases.
      if (status != UpdateStatusModelChanged) continue;
      // The result is not used: looking for something where there is nothing throws, and that
      // fails the test.
      edit.At(c.dragged + c.step);
      for (const int corner : VOVERAD019::QORBody::FromTag(edit.wire).GetVertices(Version{})) {
        // The drawings begin within 120 of the origin and the steps are below 50, so 300 leaves
        // room for a side that has to reach farther. It still catches lines that run nearly
        // parallel and are made to meet far out.
        EXPECT_LT(VOVERAD019::BXUtils().VertexGetPosition(corner).Length(), 300);
      }
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, relation)) << Dump(edit.wire);
    }
  }
}

// Where lines that run nearly alike have to meet, another answer lies nearer.
TEST(DimensionedDrawings, StayWhereTheyAreDrawn) {
  // Each figure has several answers that fulfil its dimensions. The drags aim at spots where a
  // neighbouring line is nearly parallel to the dragged one, or where a line could be left alone
  // but an easier step would turn it. The last case has no told relation at all and relies on its
  // joints being kept smooth.
  const struct {
    const char* what;
    int (*draw)();
    std::vector<Held> held;
    Vec3 dragged, step;
  } cases[] = {
      {"all of it",
       [] {
         return MakeWire(std::vector<Vec3>{{86, 8, 0}, {-37, 88, 0}, {-69, -4, 0}, {-11, -56, 0}}, true);
       },
       {{RelationTypeLength, {{-53, 42, 0}}},
        {RelationTypeDistance, {{-11, -56, 0}, {86, 8, 0}}},
        {RelationTypeLength, {{-40, -30, 0}}}},
       {-40, -30, 0},
       {-44, -23, 0}},
      {"a corner beside a line that is held",
       [] {
         return MakeWire(
             std::vector<Vec3>{{94, 15, 0}, {46, 43, 0}, {-17, 70, 0}, {-56, -15, 0}, {-28, -53, 0}, {19, -73, 0}},
             false);
       },
       {{RelationTypeDistance, {{19, -73, 0}, {-36.5, 27.5, 0}}},
        {RelationTypeDistance, {{-56, -15, 0}, {19, -73, 0}}},
        {RelationTypeDistance, {{-28, -53, 0}, {70, 29, 0}}}},
       {70, 29, 0},
       {18, 18, 0}},
      {"a line that could stay",
       [] {
         // The arc at the top left has its centre at {8.5, 79.5, 0} and a radius of about 12. It
         // runs over the top from {17, 88, 0} to {0, 88, 0} and meets both upright sides at 45
         // degrees, so there is no smooth joint for it to keep.
         return DrawWire({0, 0, 0}, {{{71, 0, 0}},
                                     {{71, 46, 0}},
                                     {{37, 46, 0}},
                                     {{37, 33, 0}},
                                     {{17, 33, 0}},
                                     {{17, 88, 0}},
                                     {{0, 88, 0}, {{8.5, 79.5, 0}}},
                                     {{0, 0, 0}}});
       },
       {{RelationTypeDistance, {{71, 0, 0}, {17, 88, 0}}},
        {RelationTypeLength, {{54, 46, 0}}},
        {RelationTypeDistance, {{0, 88, 0}, {37, 39.5, 0}}}},
       {71, 23, 0},
       {-17.6705, 11.1048, 0}},
      {"a corner between lines that run nearly alike",
       [] {
         return MakeWire(
             std::vector<Vec3>{{-1, 61, 0}, {-49, 64, 0}, {-53, 23, 0}, {-64, -21, 0}, {-30, -49, 0}, {35, -90, 0}},
             false);
       },
       {{RelationTypeDistance, {{35, -90, 0}, {-58.5, 1, 0}}}},
       {-51, 43.5, 0},
       {-30, 23, 0}},
      {"a corner that no relation speaks of",
       [] {
         return MakeWire(std::vector<Vec3>{{79, 11, 0}, {56, 39, 0}, {26, 64, 0}, {-1, 56, 0}}, false);
       },
       {{RelationTypeLength, {{12.5, 60, 0}}}},
       {67.5, 25, 0},
       {3.7, 2.1, 0}},
      {"a side that keeps its length",
       [] {
         return MakeWire(std::vector<Vec3>{{78, 13, 0}, {50, 62, 0}, {-66, 60, 0}, {-37, -46, 0}, {35, -47, 0}}, false);
       },
       {{RelationTypeLength, {{-51.5, 7, 0}}}},
       {-8, 61, 0},
       {-2.5, 5, 0}},
      {"a cam, whose arcs keep their radii", MakeCam, {}, {-std::sqrt(2400) / 7, 40 + 50 / 7.0, 0}, {2, 3, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DimensionedEdit edit(c.draw);
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    edit.KeepRoundCorners();
    for (const Held& held : c.held) edit.Relate(held);
    // Positions by the tag of the corner, noted before the drag. The same tags are asked again
    // afterwards, so a corner is compared with itself even if another one has come to lie where it
    // was.
    std::map<int, VOVERAD019::Vec> places;
    for (const int corner : VOVERAD019::QORBody::FromTag(edit.wire).GetVertices(Version{})) {
      places[corner] = VOVERAD019::BXUtils().VertexGetPosition(corner);
    }
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(c.dragged, c.step)) << edit.part.Result();
    for (const auto& [corner, place] : places) {
      const VOVERAD019::Vec way = VOVERAD019::BXUtils().VertexGetPosition(corner) - place;
      // The bound grows with the step. A drag by {3.7, 2.1, 0} is 4.25 long and lets a corner go
      // about 21, which is enough to follow the drag but not to settle in a far solution.
      EXPECT_LT(way.Length(), 5 * Length(c.step)) << Dump(edit.wire);
    }
  }
}

// How they were drawn holds nothing: not where a circle begins, nor that smoothness was found.
TEST(DimensionedDrawings, MoveByWhatIsDrawn) {
  // The middle of a round corner with a radius of 8 lies 8 * 0.7071 = 5.66 from its centre in both
  // directions. Around the centre {8, 8, 0} that is the place {2.34, 2.34, 0}.
  const double slant = 8 * std::sqrt(0.5);
  const auto drawHoles = [] {
    NetBuilder builder(BX::BodyType::Wire);
    // The last corner is joined to the first one by the remainder of 4, which closes the outline.
    // Both holes come after it in the same net, the right one first.
    const Vec3 corners[] = {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}};
    for (int i = 0; i < 4; ++i) builder.Straight(corners[i], corners[(i + 1) % 4]);
    for (const double x : {80, 20}) DrawHole(builder, {x, 30, 0}, 5);
    return builder.Commit();
  };
  // For the plate, the hole is 20 from the right side, so a side at 103 takes it from 80 to 83
  // while the other hole stays at 20. For the slab, a step of {3, 2, 0} takes the left side to 3.
  // The told width of 100 takes the right one to 103, and the top goes up from 60 to 62, with its
  // joints at 54.
  const struct {
    const char* what;
    int (*draw)();
    std::vector<Held> held;
    Vec3 dragged, step;
    std::vector<Vec3> places;  // of corners, and on edges
  } cases[] = {
      {"side that a hole keeps its distance from",
       drawHoles,
       {{RelationTypeDistance, {{80, 35, 0}, {100, 30, 0}}, true},
        {RelationTypeEqualRadius, {{80, 35, 0}, {20, 35, 0}}}},
       {100, 30, 0},
       {3, 0, 0},
       {{103, 0, 0}, {83, 35, 0}, {83, 25, 0}, {20, 35, 0}, {20, 25, 0}}},
      {"round corner beside upright sides",
       MakeSlab,
       {{RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}},
        {RelationTypeEqualRadius, {{8 - slant, 8 - slant, 0}, {92 + slant, 8 - slant, 0}}},
        {RelationTypeEqualRadius, {{8 - slant, 8 - slant, 0}, {92 + slant, 52 + slant, 0}}},
        {RelationTypeEqualRadius, {{8 - slant, 8 - slant, 0}, {8 - slant, 52 + slant, 0}}}},
       {8 - slant, 52 + slant, 0},
       {3, 2, 0},
       {{3, 8, 0}, {3, 54, 0}, {103, 8, 0}, {103, 54, 0}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DimensionedEdit edit(c.draw);
    // The smooth joints come from a find and not from a told relation here. Without it the round
    // corner of the slab would have nothing but its equal radius to keep it against its sides.
    edit.KeepRoundCorners();
    for (const Held& held : c.held) edit.Relate(held);
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(c.dragged, c.step)) << edit.part.Result();
    for (const Vec3& place : c.places) EXPECT_NO_THROW(edit.At(place)) << Dump(edit.wire);
  }
}

// Of two lines that could stay it is the same one, whichever way the wire was drawn.
TEST(DimensionedDrawings, MoveAlikeWhicheverWayTheyRun) {
  // An S of two quarter arcs, the second turning clockwise. The other function draws the same
  // figure from its far end, so both the order of the edges and the sense of each arc are swapped.
  const auto drawOn = [] {
    return DrawWire({0, 0, 0},
                    {{{30, 0, 0}}, {{40, 10, 0}, {{30, 10, 0}}}, {{50, 20, 0}, {{50, 10, 0}}, -1}, {{90, 20, 0}}});
  };
  const auto drawBack = [] {
    return DrawWire({90, 20, 0},
                    {{{50, 20, 0}}, {{40, 10, 0}, {{50, 10, 0}}}, {{30, 0, 0}, {{30, 10, 0}}, -1}, {{0, 0, 0}}});
  };
  // The plus turns each lambda into a plain function pointer. The two have different types of
  // their own, and the list needs one that they share.
  for (int (*const draw)() : {+drawOn, +drawBack}) {
    DimensionedEdit edit(draw);
    edit.KeepRoundCorners();
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({40, 10, 0}, {3, 2, 0})) << edit.part.Result();
    // As drawn, the lower line ends at x = 30, and the arc above x = 33 is already at a height of
    // 10 less the root of 91, about 0.46. An edge at {33, 0, 0} shows that the lower line has kept
    // its height and the arc has come along by 3.
    EXPECT_NO_THROW(EdgeAt(edit.wire, {33, 0, 0})) << Dump(edit.wire);
  }
}

// Where relations leave an arc the choice, nothing about the drawing's place decides.
TEST(DimensionedDrawings, MoveAlikeWhereverTheyLie) {
  // The figure is a letter D of 30 by 60 whose round end may grow or shift. It is solved once as
  // drawn and once turned by half a radian, with the step turned likewise, and only a length is
  // compared, which does not depend on the turn.
  std::vector<double> lengths;
  for (const double angle : {0.0, 0.5}) {
    const auto place = kernel::Transform::Rotation({}, {0, 0, 1}, angle);
    DimensionedEdit edit(
        [] {
          return DrawWire({0, 0, 0}, {{{30, 0, 0}}, {{30, 60, 0}, {{30, 30, 0}}}, {{0, 60, 0}}, {{0, 0, 0}}});
        },
        place);
    // The dragged corner is the origin, which the rotation leaves in place, so it is looked up
    // without the transform. The other one has to be sought where the turn takes it.
    const int dragged = edit.At({0, 0, 0}), free = edit.At(place.Point({30, 60, 0}));
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
    edit.Relate({RelationTypeDistance, {place.Point({15, 0, 0}), place.Point({15, 60, 0})}});
    edit.Relate({RelationTypeLength, {place.Point({15, 0, 0})}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({0, 0, 0}, place.Vector({6, 12, 0}))) << edit.part.Result();
    VOVERAD019::BXUtils kernel;
    // The two tags are from before the drag. As drawn these corners are about 67.1 apart, and the
    // relations leave this length open, which is why both runs must settle it alike.
    lengths.push_back((kernel.VertexGetPosition(free) - kernel.VertexGetPosition(dragged)).Length());
  }
  EXPECT_NEAR(lengths[0], lengths[1], 1e-6);
}

TEST(DimensionedDrawings, TakeValuesAlikeWhereverTheyLie) {
  using kernel::Transform;
  // Far from the origin, rounding in the coordinates is larger in comparison with the figure. A
  // solver that counts its rules by a fixed threshold could find more or fewer of them here.
  const Transform away = Transform::Translation({800, -500, 300});
  // Of the sides, which touch both arcs.
  const auto findEnds = [](double radius) {
    // The same calculation as for the drawn lever, with the large radius left open. For 22 the
    // sine is 12 / 100 = 0.12 and the cosine about 0.9928. The ends are then at {2.64, 21.84, 0}
    // and {101.2, 9.93, 0}, and their mirror images below.
    const double sine = (radius - 10) / 100, cosine = std::sqrt(1 - sine * sine);
    const double x = radius * sine, y = radius * cosine;
    return std::vector<Vec3>{
        {x, y, 0}, {x, -y, 0}, {100 + 10 * sine, 10 * cosine, 0}, {100 + 10 * sine, -10 * cosine, 0}};
  };
  const struct {
    const char* what;
    int (*draw)();
    std::vector<Held> held;
    double value;  // of the first one
    std::vector<Vec3> ends;
    Transform place;
  } cases[] = {
      // Both arcs stay where they are.
      {"a lever", MakeLever, kLever, 22, findEnds(22), Transform::Rotation({}, {0, 0, 1}, 0.3).Then(away)},
      {"a smaller lever", MakeLever, kLever, 19, findEnds(19), Transform::Rotation({}, {0, 0, 1}, 0.3).Then(away)},
      // Far from the origin the rules for its ends seem to say more than they do.
      {"a slot",
       MakeSlot,
       {{RelationTypeDistance, {{30, 0, 0}, {30, 20, 0}}}, {RelationTypeLength, {{30, 0, 0}}}},
       16,
       {{0, 0, 0}, {60, 0, 0}, {60, 16, 0}, {0, 16, 0}},
       Transform::Rotation({}, Unit(Vec3{1, 2, 3}), 2.4).Then(away)},
  };
  for (const auto& c : cases) {
    for (const Transform& place : {Transform(), c.place}) {
      SCOPED_TRACE(c.what);
      DimensionedEdit edit(c.draw, place);
      std::vector<int> relations;
      // Taken by value, as the places are changed in the next step. The case itself has to stay as
      // it was told, for it is used once in its own position and once moved.
      for (Held held : c.held) {
        for (Vec3& each : held.places) each = place.Point(each);
        relations.push_back(edit.Relate(held));
      }
      // The first relation is the one that is driven, and the rest only hold. For the slot this is
      // the height, which goes from 20 to 16, and for the levers the large radius.
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(relations.front(), c.value)) << edit.part.Result();
      std::vector<Vec3> ends;
      for (const Vec3& each : c.ends) ends.push_back(place.Point(each));
      ExpectEnds(edit.wire, ends);
    }
  }
}

TEST(DimensionedDrawings, ComeBackWhenTheyAreDraggedBack) {
  // Each figure is pulled out and back by the same step, and one corner is watched. The way out
  // can end in a shape that has more than one way back, so returning is not a matter of course.
  // Where half a unit of leeway is given, that corner only has to come back nearly.
  const struct {
    const char* what;
    int (*draw)();
    std::vector<Held> held;
    Vec3 dragged, step, corner;
    double off = 1e-5;
    ConfigureAlgorithm algorithm = ConfigureAlgorithm2;
    bool keepsRoundCorners = true;
  } cases[] = {
      // Its sides slant on the way, and would meet far behind it.
      {"an end that rounds no corner",
       [] {
         return DrawWire({0, 0, 0}, {{{30, 0, 0}}, {{30, 40, 0}, {{30, 20, 0}}}, {{0, 40, 0}}, {{0, 0, 0}}});
       },
       {},
       {0, 40, 0},
       {3, 2, 0},
       {30, 40, 0},
       0.5},
      // On the way back it could go down the side that slants by then.
      {"a side of a given length",
       [] {
         return DrawWire({0, 0, 0}, {{{80, 0, 0}},
                                     {{85, 5, 0}, {{80, 5, 0}}},
                                     {{85, 21, 0}},
                                     {{23, 21, 0}},
                                     {{23, 87, 0}},
                                     {{0, 87, 0}},
                                     {{0, 0, 0}}});
       },
       {{RelationTypeLength, {{54, 21, 0}}}},
       {23, 54, 0},
       {3, -4, 0},
       {85, 21, 0}},
      {"a corner beside one",
       [] {
         return DrawWire({0, 0, 0}, {{{94, 0, 0}},
                                     {{94, 22, 0}},
                                     {{35, 22, 0}},
                                     {{28, 29, 0}, {{35, 29, 0}}, -1},
                                     {{28, 52, 0}},
                                     {{0, 52, 0}},
                                     {{0, 0, 0}}});
       },
       {{RelationTypeLength, {{14, 52, 0}}}},
       {0, 52, 0},
       {-4, 0, 0},
       {28, 52, 0}},
      // Along the bottom it would find its distances far away, too.
      {"a hole between two sides",
       [] {
         // The top side falls slightly, from 62 to 60, so the two sides that the hole is tied to
         // are not parallel. The watched corner is where the hole's circle begins, 5 to the right
         // of its centre {20, 20, 0}.
         NetBuilder builder(BX::BodyType::Wire);
         const Vec3 corners[] = {{0, 0, 0}, {100, 0, 0}, {100, 62, 0}, {0, 60, 0}};
         for (int i = 0; i < 4; ++i) builder.Straight(corners[i], corners[(i + 1) % 4]);
         DrawHole(builder, {20, 20, 0}, 5);
         return builder.Commit();
       },
       {{RelationTypeDistance, {{20, 25, 0}, {50, 0, 0}}, true},
        {RelationTypeDistance, {{20, 25, 0}, {50, 61, 0}}, true}},
       {100, 62, 0},
       {0, 4, 0},
       {25, 20, 0},
       0.5},
      // The side that slants by then could stay, were it not for the corner that has to go down on it.
      {"a length beside a hole",
       [] {
         NetBuilder builder(BX::BodyType::Wire);
         // Seven corners give six straight sides and leave the outline open from {0, 2, 0} to {2,
         // 0, 0}. The arc added below fills that gap.
         const Vec3 corners[] = {{2, 0, 0}, {91, 0, 0}, {91, 24, 0}, {25, 24, 0}, {25, 53, 0}, {0, 53, 0}, {0, 2, 0}};
         for (int i = 0; i < 6; ++i) builder.Straight(corners[i], corners[i + 1]);
         const kernel::Frame corner({2, 2, 0}, {0, 0, 1}, {1, 0, 0});
         // From half a turn to three quarters of one about {2, 2, 0}, with a radius of 2. That
         // runs from {0, 2, 0} to {2, 0, 0}, exactly the ends that the straight sides have left
         // open.
         builder.Along(kernel::MakeCircle(corner, 2), {std::numbers::pi, 1.5 * std::numbers::pi});
         DrawHole(builder, {10, 10, 0}, 3);
         return builder.Commit();
       },
       {{RelationTypeLength, {{12.5, 53, 0}}}, {RelationTypeDistance, {{10, 13, 0}, {0, 27.5, 0}}, true}},
       {25, 53, 0},
       {4, -2, 0},
       {0, 53, 0}},
      // It need not turn, though it could by then.
      {"a side of a given length, straight on",
       MakeRectangle,
       {{RelationTypeLength, {{0, 30, 0}}}},
       {0, 0, 0},
       {0, -4, 0},
       {0, 60, 0}},
      // The sides that turn with it have other middles then.
      {"the other end of a side of a given length",
       [] {
         return MakeWire(std::vector<Vec3>{{95, -8, 0}, {-4, 80, 0}, {-88, -29, 0}, {13, -75, 0}}, true);
       },
       {{RelationTypeDistance, {{95, -8, 0}, {-4, 80, 0}}}},
       {95, -8, 0},
       {-3, -4, 0},
       {-4, 80, 0}},
      {"a hole beside a side that turns",
       [] {
         NetBuilder builder(BX::BodyType::Wire);
         // The hole has its centre 10 from the left side and begins at {13, 10, 0}, which is the
         // corner watched. Only its distance from that side is told, so sliding along the side
         // would satisfy it as well.
         const Vec3 corners[] = {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}};
         for (int i = 0; i < 4; ++i) builder.Straight(corners[i], corners[(i + 1) % 4]);
         DrawHole(builder, {10, 10, 0}, 3);
         return builder.Commit();
       },
       {{RelationTypeDistance, {{10, 13, 0}, {0, 30, 0}}, true}},
       {0, 0, 0},
       {4, 1, 0},
       {13, 10, 0}},
      {"a cam, whose joints follow its arcs",
       MakeCam,
       {},
       {-std::sqrt(2400) / 7, 40 + 50 / 7.0, 0},
       {2, 3, 0},
       {-0.6 * std::sqrt(2400), 6, 0},
       1e-5,
       ConfigureAlgorithm1},
      // The far line would come to lie beside the upper arc, were it to stay.
      {"a keyhole", MakeKeyhole, {}, {-6, -8, 0}, {6, -5, 0}, {6, -8, 0}, 1e-5, ConfigureAlgorithm1},
      // The arc cannot reach so far without the bottom, which need not go back with it.
      {"a round corner that is pulled open",
       [] {
         return DrawWire({4, 0, 0}, {{{80, 0, 0}}, {{80, 50, 0}}, {{0, 50, 0}}, {{0, 4, 0}}, {{4, 0, 0}, {{4, 4, 0}}}});
       },
       {},
       {0, 4, 0},
       {0, 5, 0},
       {80, 0, 0},
       1e-5,
       ConfigureAlgorithm1,
       false},
      // One side could stay, were its arc to go aside for that.
      {"a lever, by the end of a side",
       MakeLever,
       {},
       {2, -20 * kLeverCosine, 0},
       {0, 6, 0},
       {101, 10 * kLeverCosine, 0},
       1e-5,
       ConfigureAlgorithm1,
       false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DimensionedEdit edit(c.draw);
    edit.part.Call(slot::SetConfigureAlgorithm, c.algorithm);
    if (c.keepsRoundCorners) edit.KeepRoundCorners();
    for (const Held& held : c.held) edit.Relate(held);
    // Taken as a tag before the first drag. After both drags the question is where this very
    // corner lies, not whether some corner is at the old place.
    const int corner = VertexAt(edit.wire, c.corner);
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(c.dragged, c.step)) << edit.part.Result();
    // The first operation has to be over before the second is set up. The way back then begins
    // from the solved shape instead of from what was drawn, which is what makes this test harder
    // than a drag that is stepped back.
    edit.Finish();
    // What was pulled now lies at its old place plus the step, so that is where it is picked up.
    // The step is turned round to lead to the start.
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(c.dragged + c.step, c.step * -1)) << edit.part.Result();
    const VOVERAD019::Vec end = VOVERAD019::BXUtils().VertexGetPosition(corner);
    EXPECT_LT(Distance(c.corner, {end.x, end.y, end.z}), c.off) << Dump(edit.wire);
  }
}

// The other end of a tongue, or of a straight piece, does not creep away.
TEST(DimensionedDrawings, ComeBackWhenTheirValuesDo) {
  // The D has a half circle of radius 30 between sides that are 60 apart. Its height is held while
  // its lower side is driven from 30 to 36 and back.
  const auto makeLetter = [] {
    return DrawWire({0, 0, 0}, {{{30, 0, 0}}, {{30, 60, 0}, {{30, 30, 0}}}, {{0, 60, 0}}, {{0, 0, 0}}});
  };
  // A base of radius 30 and a nose of radius 10 are 50 apart, so the sine for the touching points
  // is 20 / 50 = 0.4 and the cosine is the root of 0.84. The values are static so that the lambda
  // that draws with them captures nothing and can still become a plain function pointer.
  static const double cosine = std::sqrt(0.84);
  // On the base the ends are at 30 * 0.4 = 12 above its centre, and on the nose at 50 + 10 * 0.4 =
  // 54. Across they are about 27.5 and 9.2 from the middle. The order runs up the right flank and
  // down the left one, as the wire is drawn.
  static const std::vector<Vec3> cam = {
      {30 * cosine, 12, 0}, {10 * cosine, 54, 0}, {-10 * cosine, 54, 0}, {-30 * cosine, 12, 0}};
  const auto makeStraightCam = [] {
    return DrawWire(cam[0], {{cam[1]}, {cam[2], {{0, 50, 0}}}, {cam[3]}, {cam[0], {{0, 0, 0}}}});
  };
  const Held height{RelationTypeDistance, {{15, 0, 0}, {15, 60, 0}}};
  const struct {
    const char* what;
    int (*draw)();
    std::vector<Held> others;
    Held held;
    double before, value;
    bool isSmoothnessFound;
    std::vector<Vec3> corners;
  } cases[] = {
      {"the end of a tongue",
       MakeSlot,
       {},
       {RelationTypeRadius, {{70, 10, 0}}},
       10,
       13,
       true,
       {{0, 0, 0}, {60, 0, 0}, {60, 20, 0}, {0, 20, 0}}},
      // Its flanks go on touching both arcs.
      {"the length of a cam",
       makeStraightCam,
       {{RelationTypeRadius, {{0, -30, 0}}}, {RelationTypeRadius, {{0, 60, 0}}}},
       {RelationTypeDistance, {{0, -30, 0}, {0, 60, 0}}, true},
       50,
       55,
       false,
       cam},
      {"the length of a letter D",
       makeLetter,
       {height},
       {RelationTypeLength, {{15, 0, 0}}},
       30,
       36,
       false,
       {{0, 0, 0}, {30, 0, 0}, {30, 60, 0}, {0, 60, 0}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DimensionedEdit edit(c.draw);
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
    if (c.isSmoothnessFound) edit.KeepRoundCorners();
    for (const Held& other : c.others) edit.Relate(other);
    const int relation = edit.Relate(c.held);
    // First to the new value and then to the one that was drawn, each as an operation of its own.
    // The second solve knows only the shape that the first has left, so any drift in a corner that
    // neither value asks for would show at the end.
    for (const double value : {c.value, c.before}) {
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(relation, value)) << edit.part.Result();
      edit.Finish();
    }
    ExpectEnds(edit.wire, c.corners);
  }
}

// The corner is pulled by 3 across and 2 up with the width held at 100. Both upright sides shift
// by 3 and the top rises by 2, while the bottom keeps its height. Leaning the sides could fulfil
// the width too, and the exact corners rule that out.
TEST(DimensionedDrawings, DoNotTurnWhereTheirWidthHolds) {
  DimensionedEdit edit(MakeRectangle);
  edit.Relate({RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}});
  ASSERT_EQ(UpdateStatusModelChanged, edit.DragInPlane({100, 60, 0}, {3, 2, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{3, 0, 0}, {103, 0, 0}, {103, 62, 0}, {3, 62, 0}});
}

// Driven, or set and updated.
TEST(DimensionedDrawings, TakeTheValuesGiven) {
  // The two fixed relations are shared by several cases. The first holds only a corner and leaves
  // the direction of a side open, while the second holds the bottom line itself.
  const Held corner{RelationTypeFixed, {{0, 0, 0}}}, bottom{RelationTypeFixed, {{50, 0, 0}}};
  // A step whose lower tread is at a height of 20 and whose upper one is at 30, so the distance
  // between them starts at 10. A value of -5 puts the upper tread at 20 - 5 = 15, on the other
  // side of the fixed lower one.
  const auto makeStep = [] {
    return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 30, 0}}, {{30, 30, 0}}, {{30, 20, 0}}, {{0, 20, 0}}, {{0, 0, 0}}});
  };
  // Where nothing is fixed the change is shared: a line of 100 told 120 grows by 10 at either end,
  // and a pair of 100 and 60 told 180 in all gets 10 on each. Where one side is fixed the other
  // makes the whole way. An empty list of corners means that only the status, the value and the
  // relation are checked.
  const struct {
    const char* what;
    int (*draw)();
    std::vector<Held> others;
    Held held;
    double value;  // below zero it leads to the other side, and counts from zero again there
    std::vector<Vec3> corners;
    bool withFirst = true;  // which does not let a corner go for a radius, and knows no drawings solved in 2D
    ProfileSolverType solver = ProfileSolverType3D;
  } cases[] = {
      {"line", MakeLine, {}, {RelationTypeLength, {{50, 0, 0}}}, 120, {{-10, 0, 0}, {110, 0, 0}}},
      {"ends", MakeLine, {}, {RelationTypeDistance, {{0, 0, 0}, {100, 0, 0}}}, 120, {{-10, 0, 0}, {110, 0, 0}}},
      {"bottom",
       MakeRectangle,
       {corner, bottom},
       {RelationTypeDistance, {{0, 0, 0}, {100, 0, 0}}},
       120,
       {{0, 0, 0}, {120, 0, 0}, {0, 60, 0}}},
      // The base leads, and stays level.
      {"base", MakeTriangle, {corner}, {RelationTypeDistance, {{0, 0, 0}, {100, 0, 0}}}, 120, {{0, 0, 0}, {120, 0, 0}}},
      {"base by its length", MakeTriangle, {corner}, {RelationTypeLength, {{50, 0, 0}}}, 120, {{120, 0, 0}}},
      {"lines about an axis",
       [] {
         // The lines at -8 and 8 are held symmetric about the third one, which is fixed. Driving
         // their distance from 16 to 20 therefore has to move both by 2, to -10 and 10.
         NetBuilder builder(BX::BodyType::Wire);
         for (const double x : {-8, 8, 0}) builder.Straight({x, 0, 0}, {x, 60, 0});
         return builder.Commit();
       },
       {{RelationTypeSymmetric, {{-8, 30, 0}, {8, 30, 0}, {0, 30, 0}}}, {RelationTypeFixed, {{0, 30, 0}}}},
       {RelationTypeDistance, {{-8, 30, 0}, {8, 30, 0}}},
       20,
       {{-10, 0, 0}, {10, 60, 0}}},
      {"height beside a free curve",
       DrawWithFreeCurve,
       {{RelationTypeFixed, {{25, 0, 0}}}},
       {RelationTypeDistance, {{25, 0, 0}, {25, 40, 0}}},
       50,
       {{0, 0, 0}, {50, 0, 0}, {50, 50, 0}, {0, 50, 0}}},
      {"ends of a free curve",
       DrawWithFreeCurve,
       {},
       {RelationTypeDistance, {{50, 0, 0}, {50, 40, 0}}},
       50,
       {{50, -5, 0}, {50, 45, 0}}},
      {"radius over a chord",
       MakeArc,
       {{RelationTypeDistance, {{0, 0, 0}, {20, 20, 0}}}},
       {RelationTypeRadius, {{20 * std::sqrt(0.5), 20 - 20 * std::sqrt(0.5), 0}}},
       22,
       {},
       false},
      {"lines",
       MakeCorner,
       {},
       {RelationTypeLength, {{50, 0, 0}, {100, 30, 0}}},
       180,
       {{-10, 0, 0}, {100, 0, 0}, {100, 70, 0}}},
      {"width of a keyhole",
       MakeKeyhole,
       {{RelationTypeFixed, {{-6, -34, 0}}},
        {RelationTypeFixed, {{-6, -60, 0}}},
        {RelationTypeTangent, {{-6, -34, 0}, {0, -66, 0}}},
        {RelationTypeTangent, {{6, -34, 0}, {0, -66, 0}}},
        {RelationTypeEqualLength, {{-6, -34, 0}, {6, -34, 0}}},
        {RelationTypeLength, {{-6, -34, 0}}},
        {RelationTypeRadius, {{0, 10, 0}}}},
       {RelationTypeDistance, {{-6, -34, 0}, {6, -34, 0}}},
       14,
       {{8, -60, 0}, {8, -8, 0}, {-6, -8, 0}},
       false,
       ProfileSolverType2D},
      {"round corner",
       MakeSlab,
       {{RelationTypeFixed, {{50, 0, 0}}}, {RelationTypeFixed, {{100, 30, 0}}}},
       {RelationTypeRadius, {{92 + 8 * std::sqrt(0.5), 8 - 8 * std::sqrt(0.5), 0}}},
       10,
       {{90, 0, 0}, {100, 10, 0}}},
      {"line before an arc", MakeBend, {}, {RelationTypeLength, {{15, 0, 0}}}, 20, {{50, 20, 0}, {50, 50, 0}}},
      {"arc", MakeArc, {}, {RelationTypeLength, {kOnArc}}, 35, {}},
      {"long arc", MakeLongArc, {}, {RelationTypeLength, {{-20, 20, 0}}}, 100, {}},
      {"arc of a held circle",
       MakeArc,
       {{RelationTypeFixed, {kOnArc}}, corner},
       {RelationTypeLength, {kOnArc}},
       20 * std::numbers::pi / 3,
       {{10 * std::sqrt(3), 10, 0}}},
      {"arc between held lines",
       MakeBend,
       {{RelationTypeFixed, {{15, 0, 0}}}, {RelationTypeFixed, {{50, 35, 0}}}},
       {RelationTypeLength, {kOnBend}},
       35,
       {{0, 0, 0}, {50, 50, 0}}},
      {"line and arc", MakeBend, {}, {RelationTypeLength, {{15, 0, 0}, kOnBend}}, 70, {}},
      {"line and fixed circle",
       [] {
         // The circumference of the circle is about 31.4 and the line is 20 long, 51.4 together.
         // The sum is driven to 60 with the circle fixed, which leaves the missing 8.6 to the
         // line.
         NetBuilder builder(BX::BodyType::Wire);
         DrawHole(builder, {0, 0, 0}, 5);
         builder.Straight({10, 0, 0}, {30, 0, 0});
         return builder.Commit();
       },
       {{RelationTypeFixed, {{-5, 0, 0}}}},
       {RelationTypeLength, {{-5, 0, 0}, {20, 0, 0}}},
       60,
       {}},
      {"offset to the other side",
       makeStep,
       {{RelationTypeFixed, {{15, 20, 0}}}},
       {RelationTypeOffset, {{15, 20, 0}, {45, 30, 0}}},
       -5,
       {{30, 15, 0}, {60, 15, 0}},
       false},
      {"directed distance to the other side",
       makeStep,
       {{RelationTypeFixed, {{15, 20, 0}}}},
       {RelationTypeDirectedDistance, {{15, 20, 0}, {45, 30, 0}, {0, 10, 0}}},
       -5,
       {{30, 15, 0}, {60, 15, 0}}},
  };
  for (const auto& c : cases) {
    // Each case is driven under both algorithms. Setting the value and updating the whole part is
    // tried with the second one only.
    for (const auto& [algorithm, isDriven] :
         {std::pair(ConfigureAlgorithm1, true), {ConfigureAlgorithm2, true}, {ConfigureAlgorithm2, false}}) {
      if (algorithm == ConfigureAlgorithm1 && !c.withFirst) continue;
      SCOPED_TRACE(std::string(c.what) + (isDriven ? " driven " : " set ") + std::to_string(algorithm));
      DimensionedEdit edit(c.draw, {}, c.solver);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      for (const Held& other : c.others) edit.Relate(other);
      const int relation = edit.Relate(c.held);
      // Only the value is stored here. Nothing moves until the update below, which is what tells
      // this way from driving, where the value is given to an operation.
      if (!isDriven) edit.part.Call(slot::RelationSetValue, relation, c.value);
      EXPECT_EQ(UpdateStatusModelChanged, isDriven ? edit.Drive(relation, c.value) : edit.part.Call(slot::Update))
          << edit.part.Result();
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, relation));
      // The sign only says to which side the value leads. Once the thing has crossed over, the
      // relation counts from zero again there, so -5 reads back as 5.
      EXPECT_EQ(std::abs(c.value), edit.part.Call(slot::RelationGetValue, relation));
      for (const Vec3& corner : c.corners) EXPECT_NO_THROW(VertexAt(edit.wire, corner)) << Dump(edit.wire);
    }
  }
}

// The line keeps its length, and turns towards where its end is pulled.
TEST(DimensionedDrawings, GoAsNearAsTheyCan) {
  // The end is pulled to {80, 80, 0}, but it has to stay 100 from the fixed start. The nearest
  // point on that circle lies at 45 degrees, at 100 * 0.7071 in both directions.
  DimensionedEdit edit(MakeLine);
  // An exact drag would have to reach the place or fail. With this off, the nearest place that the
  // relations allow counts as an answer.
  edit.part.Call(slot::SetExactDragging, false);
  edit.Relate({RelationTypeFixed, {{0, 0, 0}}});
  edit.Relate({RelationTypeDistance, {{0, 0, 0}, {100, 0, 0}}});
  EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({100, 0, 0}, {-20, 80, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {50 * std::numbers::sqrt2, 50 * std::numbers::sqrt2, 0}});
}

// Dimensions hold all of it together, and nothing has to turn. Where only the one end is dragged a bit, its sides do.
TEST(DimensionedDrawings, ShiftWithADraggedEnd) {
  // With the dimensions the whole lever can only go along, so its corners keep to the step within
  // 1e-6. With nothing held, a step of about 8e-4 at one end turns the sides a little, and the
  // bound of 2e-4 allows for that: the corners follow, but not quite.
  const struct {
    const char* what;
    std::vector<Held> held;
    Vec3 dragged, step;
    std::vector<Vec3> corners;  // that go along
    double off;
  } cases[] = {
      {"all", kLever, {110, 0, 0}, {-1.4, -3.85, 0}, {{2, 20 * kLeverCosine, 0}, {101, -10 * kLeverCosine, 0}}, 1e-6},
      {"one end", {}, {-20, 0, 0}, {4e-4, 7e-4, 0}, {{2, 20 * kLeverCosine, 0}, {2, -20 * kLeverCosine, 0}}, 2e-4},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DimensionedEdit edit(MakeLever);
    edit.part.Call(slot::SetExactDragging, false);
    for (const Held& held : c.held) edit.Relate(held);
    std::vector<int> corners;
    // Found before the drag, in the order of the places given. The check afterwards pairs each tag
    // with its place by the index.
    for (const Vec3& corner : c.corners) corners.push_back(VertexAt(edit.wire, corner));
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(c.dragged, c.step)) << edit.part.Result();
    for (std::size_t i = 0; i < corners.size(); ++i) {
      const VOVERAD019::Vec end = VOVERAD019::BXUtils().VertexGetPosition(corners[i]);
      EXPECT_LT(Distance(c.corners[i] + c.step, {end.x, end.y, end.z}), c.off) << Dump(edit.wire);
    }
  }
}

// Between flanks that are nearer to each other its ends would lie far away.
TEST(DimensionedDrawings, GoAlongWithTheFlankOfALever) {
  // One side is pulled by its middle, up and to the left. The sides could lie nearer to each other
  // and still touch both ends if the ends went far apart, so the distance between the two centres
  // is the thing to watch.
  DimensionedEdit edit(MakeLever);
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  // Tags of the two arcs, by their outermost points. After the drag these points may lie
  // elsewhere, but the tags still lead to the circles.
  const int ends[] = {edit.At({-20, 0, 0}), edit.At({110, 0, 0})};
  EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({51.5, -15 * kLeverCosine, 0}, {-4, 3, 0}));
  VOVERAD019::GeometryDefinition circles[2];
  for (const int i : {0, 1}) VOVERAD019::BXUtils().EntityGetGeometryDefinition(ends[i], circles[i]);
  EXPECT_NEAR(100, (circles[1].position - circles[0].position).Length(), 1e-6) << Dump(edit.wire);
}

// By less than the tolerance corners leave the places that they had.
TEST(DimensionedDrawings, TurnABitHoweverLargeTheyAre) {
  // The side on the right is 100 long and turns by 1e-5 about its foot, which moves its upper end
  // by only 100 * 1e-5 = 0.001 to the left. That is expected at {599.999, 100, 0}. The figure is
  // 600 wide, so the change is very small beside it, and an update that takes it for nothing
  // fails.
  DimensionedEdit edit([] {
    return MakeWire(std::vector<Vec3>{{0, 0, 0}, {600, 0, 0}, {600, 100, 0}, {100, 600, 0}, {0, 600, 0}}, true);
  });
  edit.part.Call(slot::SetExactDragging, false);
  // Bottom, left and right side keep their lengths of 600, 600 and 100. The turn therefore has to
  // be made by directions and cannot be hidden in a stretched side.
  for (const Vec3& side : {Vec3{300, 0, 0}, {0, 300, 0}, {600, 50, 0}}) edit.Relate({RelationTypeLength, {side}});
  edit.Select(edit.At({600, 50, 0}));
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1};
  edit.part.Call(slot::OperationSetDragRotate, origin, up);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  edit.part.Call(slot::OperationStart);
  edit.part.Call(slot::OperationStepDragRotate, 1e-5);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << edit.part.Result();
  EXPECT_NO_THROW(VertexAt(edit.wire, {599.999, 100, 0})) << Dump(edit.wire);
}

// A wall that is turned over takes the other one along on the spot, while floor and roof cannot turn.
TEST(DimensionedDrawings, DoNotFold) {
  // A house with walls of 40 under a roof. The walls are told to be parallel, and half a turn
  // leaves a wall parallel to where it was, so by direction alone the relation would be satisfied
  // at once.
  DimensionedEdit edit([] {
    return MakeWire(std::vector<Vec3>{{0, 0, 0}, {60, 0, 0}, {60, 40, 0}, {30, 60, 0}, {0, 40, 0}}, true);
  });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  edit.Relate({RelationTypeParallel, {{0, 20, 0}, {60, 20, 0}}});
  // The whole wire as text, for comparison after the attempt. That covers each corner and edge at
  // once, including any that the drag did not touch.
  const std::string before = Dump(edit.wire);
  edit.Select(edit.At({60, 20, 0}));
  const double foot[] = {60, 0, 0}, up[] = {0, 0, 1};
  edit.part.Call(slot::OperationSetDragRotate, foot, up);
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  edit.part.Call(slot::OperationStart);
  // Half a turn about the foot would point the right wall straight down below the floor. The
  // expected answer is that the solve ends without a change, which is a status of its own and not
  // a failed solve.
  edit.part.Call(slot::OperationStepDragRotate, kernel::kPi);
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, edit.part.Call(slot::OperationUpdate));
  EXPECT_EQ(before, Dump(edit.wire));
}

// Its round corner grows from a quarter to three quarters, however it lies.
TEST(DimensionedDrawings, TurnASideOverAndBack) {
  // The side stands on the end of a round corner of radius 10 and turns about that joint by half a
  // turn, then back. Several angles are tried, as the arc's ends pass the places where angles
  // begin to count anew at different moments.
  for (const double angle : {0., 0.3, 1., 2., 3., 4., 5.}) {
    SCOPED_TRACE(angle);
    const auto turn = kernel::Transform::Rotation({}, {0, 0, 1}, angle);
    // Coordinates are written as for the unturned figure and taken to the turned one here, so the
    // drawing, the selected side and the pivot stay together.
    const auto at = [&](double x, double y) { return turn.Point({x, y, 0}); };
    DimensionedEdit edit([&] {
      return DrawWire(at(-20, 0), {{at(10, 0)}, {at(20, 10), {at(10, 10)}}, {at(20, 50)}, {at(-20, 50)}, {at(-20, 0)}});
    });
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
    edit.KeepRoundCorners();
    // A reference to the side rather than its place. After the first turn the side hangs from the
    // joint to the other side, and looking at its old place would find nothing.
    const int side = edit.part.Call(slot::CreateReference, edit.At(at(20, 30)), 0);
    const Vec3 foot = at(20, 10);
    const double pivot[] = {foot.x, foot.y, 0}, up[] = {0, 0, 1};
    for (const double by : {kernel::kPi, -kernel::kPi}) {
      // Selected anew for each of the two turns, because each is an operation of its own that is
      // finished at the end of the pass.
      edit.part.Call(slot::AddSelectedReference, side);
      edit.part.Call(slot::OperationSetDragRotate, pivot, up);
      ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
      edit.part.Call(slot::OperationStart);
      edit.part.Call(slot::OperationStepDragRotate, by);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << by;
      edit.Finish();
    }
  }
}

// To which side a riser turns that stands upright on its tread, rounding does not choose.
TEST(DimensionedDrawings, LayARiserDownHoweverTheyLie) {
  // Two treads of 100 and 60 are joined by an upright riser of 60, and the riser is told to be
  // parallel to the lower tread. It stands exactly square to it, so turning left or right is
  // equally far, and rounding differs with each angle tried.
  for (const double angle : {0., 0.3, 1., 2., 3., 4., 5.}) {
    SCOPED_TRACE(angle);
    const auto turn = kernel::Transform::Rotation({}, {0, 0, 1}, angle);
    const auto at = [&](double x, double y) { return turn.Point({x, y, 0}); };
    DimensionedEdit edit([&] {
      return MakeWire(std::vector<Vec3>{at(0, 0), at(100, 0), at(100, 60), at(160, 60)}, false);
    });
    // The relation is handed to the operation as new. The solve is then about bringing this one
    // relation in, instead of about a drag or a value.
    edit.part.Call(slot::OperationSetNewRelation, edit.Relate({RelationTypeParallel, {at(50, 0), at(100, 30)}}));
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    // In the figure's own coordinates, the corners all end at a height of 60. The lower tread
    // rises to the upper one, which stays on its line, and the riser lies down between them.
    ExpectEnds(edit.wire, {at(0, 60), at(100, 60), at(130, 60), at(160, 60)});
  }
}

// Deleted are a hole that another one had a distance from, and a round corner whose radius was told.
TEST(DimensionedDrawings, HoldNobodyToWhatIsGone) {
  // Relations whose partner is deleted must neither block later solves nor be lost for good. The
  // test deletes, works with the rest, rolls back, and then checks that the old tie is in force
  // again.
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    const double cosine = std::sqrt(0.5);
    // The middle of the lower right corner, about {97.07, 2.93, 0}. It serves to tell that corner
    // its radius and later to find the arc that is deleted.
    const Vec3 other{90 + 10 * cosine, 10 - 10 * cosine, 0};
    DimensionedEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawPieces(builder, {10, 0, 0},
                 {{{90, 0, 0}},
                  {{100, 10, 0}, {{90, 10, 0}}},
                  {{100, 60, 0}},
                  {{0, 60, 0}},
                  {{0, 10, 0}},
                  {{10, 0, 0}, {{10, 10, 0}}}});
      // The inner outline lies 4 inside the outer one. Its round corner has a radius of 6 about
      // {10, 10, 0}, the same centre as the outer corner of 10, which makes the concentric
      // relation below hold from the start.
      DrawPieces(builder, {10, 4, 0},
                 {{{96, 4, 0}}, {{96, 56, 0}}, {{4, 56, 0}}, {{4, 10, 0}}, {{10, 4, 0}, {{10, 10, 0}}}});
      for (const double x : {30, 70}) DrawHole(builder, {x, 30, 0}, 5);
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int width = edit.Relate({RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}});
    edit.Relate(
        {RelationTypeConcentric, {{10 - 10 * cosine, 10 - 10 * cosine, 0}, {10 - 6 * cosine, 10 - 6 * cosine, 0}}});
    const int radius = edit.Relate({RelationTypeRadius, {other}});
    edit.Relate({RelationTypeEqualRadius, {{25, 30, 0}, {65, 30, 0}}});
    // The distance is told between the centre points and not between the holes. When a hole is
    // deleted its centre has nothing left to follow, so the relation depends on what is gone only
    // by way of that point.
    Array<int> centres;
    for (const double x : {25, 65}) {
      const int hole = edit.part.Call(slot::CreateReference, edit.At({x, 30, 0}), 0);
      const int centre = edit.part.Call(slot::CreateCentrePoint, hole);
      centres.Add(edit.part.Call(slot::CentrePointGetPointReference, centre));
    }
    ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeDistance, centres)) << edit.part.Result();
    // The mark is set after the relations and before the deletion. Rolling back to it restores
    // both the edges and what was tied to them.
    const int options = edit.part.Call(slot::CreateDeleteProfileEdgesOptions), whole = edit.part.Call(slot::CreateMark);
    for (const Vec3& gone : {Vec3{25, 30, 0}, other}) {
      edit.part.Call(slot::DeleteProfileEdges, Array<int>{edit.At(gone)}, options);
      ASSERT_EQ(ResultTypeSuccess, edit.part.Result());
    }
    // One of the two relations is the radius of the deleted corner. The call has to be refused as
    // a whole, and the drag after it shows that the refusal left nothing behind that hinders
    // another operation.
    edit.part.Call(slot::OperationSetDragEqualRelationsValue, Array<int>{width, radius});
    EXPECT_EQ(ResultTypeFailed, edit.part.Result()) << "there is nothing of that radius";
    // With the other hole gone, the remaining one can go 5 to the right by itself. Its leftmost
    // point is then found at 70 instead of 65.
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({65, 30, 0}), {5, 0, 0})) << algorithm;
    edit.Finish();
    EXPECT_NO_THROW(edit.At({70, 30, 0})) << Dump(edit.wire);
    edit.part.Call(slot::RelationSetValue, width, 104);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << algorithm;
    edit.part.Call(slot::RollToMark, whole);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({65, 30, 0}), {5, 0, 0})) << algorithm;
    edit.Finish();
    // After the roll back the hole at 30 exists again and its centre is tied to the other one. The
    // drag of 5 takes it along, so its leftmost point goes from 25 to 30.
    EXPECT_NO_THROW(edit.At({30, 30, 0})) << "the centres are there again\n" << Dump(edit.wire);
  }
}

// The mitres of a frame turn with it. Kept in their directions they would have no length any more.
TEST(DimensionedDrawings, TurnWithWhatTheyJoin) {
  // An outer and an inner outline are joined at their corners by four slanted edges, and the
  // bottom is turned by 0.3 about its middle. Relations hold the outlines square and parallel and
  // the mitres square to their neighbours, so the whole has to turn as one.
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      for (const double width : {0.0, 8.0}) DrawFrame(builder, width);
      for (const double x : {0, 100}) {
        // Each mitre runs from an outer corner to the inner one 8 away in both directions, for
        // example from {100, 0, 0} to {92, 8, 0}. Its middle, here {96, 4, 0}, is the place by
        // which it is related below.
        for (const double y : {0, 60}) builder.Straight({x, y, 0}, {x == 0 ? 8. : 92, y == 0 ? 8. : 52, 0});
      }
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    for (const double width : {0.0, 8.0}) {
      const std::vector<Vec3> sides = SidesOfFrame(width);
      // Three right angles in a row are enough for four sides, since the fourth follows from them.
      // Each of the two outlines is held square in this way.
      for (const int i : {0, 1, 2}) edit.Relate({RelationTypePerpendicular, {sides[i], sides[i + 1]}});
    }
    edit.Relate({RelationTypeParallel, {{50, 0, 0}, {50, 8, 0}}});
    for (const Vec3& next : {Vec3{96, 4, 0}, {4, 56, 0}}) edit.Relate({RelationTypePerpendicular, {{4, 4, 0}, next}});
    edit.Select(edit.At({50, 0, 0}));
    const double middle[] = {50, 0, 0}, up[] = {0, 0, 1};
    edit.part.Call(slot::OperationSetDragRotate, middle, up);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    edit.part.Call(slot::OperationStepDragRotate, 0.3);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << edit.part.Result();
    // Four outer sides, four inner ones and four mitres. A mitre that had shrunk to nothing would
    // be missing from the count.
    EXPECT_EQ(12, VOVERAD019::QORBody::FromTag(edit.wire).GetOwnEdges().size()) << algorithm << Dump(edit.wire);
  }
}

// The bottom is made of two edges in one line, and its left end is pulled to {3, 2, 0} while {100,
// 0, 0} stays. The relation keeps both halves on one line, so the corner between them has to leave
// its height and follow.
TEST(DimensionedDrawings, KeepTheHalvesOfASideInLine) {
  DimensionedEdit edit([] {
    return MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}, true);
  });
  const int tie = edit.Relate({RelationTypeCoincident, {{25, 0, 0}, {75, 0, 0}}});
  ASSERT_EQ(UpdateStatusModelChanged, edit.DragInPlane({0, 0, 0}, {3, 2, 0})) << edit.part.Result();
  EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, tie)) << Dump(edit.wire);
  // The line now runs along {97, -2}, whose squared length is 9413. The middle corner was 50 from
  // the right end, and its nearest point on the new line is 50 * 97 / 9413 of the way along it.
  // That is {50.02, 1.03, 0}, so the corner goes straight to the line and does not slide.
  for (const Vec3& place : {Vec3{3, 2, 0}, {100 - 4850 * 97 / 9413.0, 9700 / 9413.0, 0}, {100, 0, 0}}) edit.At(place);
}

// The cut from {100, 50, 0} to {90, 60, 0} has a told length of about 14.14. When the right side
// goes out by 3, the cut shifts with it, to {103, 50, 0} and {93, 60, 0}. It could keep its length
// by turning, too, and the expected corners exclude that.
TEST(DimensionedDrawings, KeepACutCornerOfGivenLengthAtItsAngle) {
  DimensionedEdit edit([] {
    return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {100, 50, 0}, {90, 60, 0}, {0, 60, 0}}, true);
  });
  edit.Relate({RelationTypeLength, {{95, 55, 0}}});
  ASSERT_EQ(UpdateStatusModelChanged, edit.DragInPlane({100, 25, 0}, {3, 0, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {103, 0, 0}, {103, 50, 0}, {93, 60, 0}, {0, 60, 0}});
}

// The leaf of a hinge: both pieces of its side stay beside the knuckle.
TEST(DimensionedDrawings, ShiftASideThatIsInPieces) {
  // The right side is in two pieces at x = 100, above and below a knuckle that reaches to 104.
  // They share no corner, so a solver that follows only neighbouring edges would move one and
  // leave the other.
  DimensionedEdit edit([] {
    const std::vector<Vec3> corners = {{0, 0, 0},    {100, 0, 0},  {100, 20, 0}, {104, 20, 0},
                                       {104, 40, 0}, {100, 40, 0}, {100, 60, 0}, {0, 60, 0}};
    return MakeWire(corners, true);
  });
  // The find tells that the two pieces lie on the same line. No told relation ties the upper one
  // to the length that is driven at the bottom.
  edit.LookFor(GeometricFindRelationshipTypeIdentical);
  edit.Relate({RelationTypeDistance, {{50, 0, 0}, {50, 60, 0}}});
  const int length = edit.Relate({RelationTypeLength, {{50, 0, 0}}});
  // The side first goes out past the knuckle, then back in past it, and then to where it began. At
  // 110 the short edges of the knuckle run the other way than at 90, and in each of the three
  // states both pieces have the same value.
  for (const double value : {110.0, 90.0, 100.0}) {
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drive(length, value)) << edit.part.Result();
    edit.Finish();
    ExpectEnds(edit.wire, {{0, 0, 0},
                           {value, 0, 0},
                           {value, 20, 0},
                           {104, 20, 0},
                           {104, 40, 0},
                           {value, 40, 0},
                           {value, 60, 0},
                           {0, 60, 0}});
  }
}

// The centre of the arc is at {0, 20, 0} and the arc is dragged by {7, 3, 0}, so the point on the
// centre has to be found at {7, 23, 0}. It is no part of the wire and follows only by its tie to
// the arc.
TEST(DimensionedDrawings, TakeCentrePointsAlong) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit(MakeArc);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int arc = edit.part.Call(slot::CreateReference, edit.At(kOnArc), 0);
    const int centre = edit.part.Call(slot::CreateCentrePoint, arc);
    ASSERT_EQ(UpdateStatusModelChanged, edit.DragInPlane(kOnArc, {7, 3, 0})) << edit.part.Result();
    PointData point;
    const int place = edit.part.Call(slot::CentrePointGetPointReference, centre);
    // The place is read through the reference after the drag. The entity behind the reference is
    // asked for at that moment, so the data are those of the solved state.
    edit.part.Call(slot::EntityGetPointData, edit.part.Call(slot::ReferenceGetEntity, place), &point);
    EXPECT_NEAR(7, point.position.x, 1e-6);
    EXPECT_NEAR(23, point.position.y, 1e-6);
  }
}

// The bottom runs from 8 to 92 between round corners and has its middle at 50. Giving a distance
// from that point to the hole has to move the hole. The side stays, for its middle must not slip
// because an end slides along into its round corner.
TEST(DimensionedDrawings, LeaveTheMiddleOfASideBetweenRoundCorners) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawPieces(builder, {8, 0, 0},
                 {{{92, 0, 0}},
                  {{100, 8, 0}, {{92, 8, 0}}},
                  {{100, 60, 0}},
                  {{0, 60, 0}},
                  {{0, 8, 0}},
                  {{8, 0, 0}, {{8, 8, 0}}}});
      DrawHole(builder, {30, 20, 0}, 5);
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int side = edit.part.Call(slot::CreateReference, edit.At({50, 0, 0}), 0);
    const int middle = edit.part.Call(slot::CreateCoincidentPoint, side, CoincidentPointTypeMidPoint, nullptr);
    const int place = edit.part.Call(slot::CoincidentPointGetPointReference, middle);
    const int hole = edit.part.Call(slot::CreateReference, edit.At({25, 20, 0}), 0);
    const int way = edit.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{place, hole});
    edit.part.Call(slot::RelationSetValue, way, 30);
    ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << algorithm;
    // Checks the tied point and the edge under it together. The point alone could be right by its
    // number while the side has gone elsewhere.
    const auto expectAt = [&](double x) {
      PointData point;
      edit.part.Call(slot::EntityGetPointData, edit.part.Call(slot::ReferenceGetEntity, place), &point);
      EXPECT_NEAR(x, point.position.x, 1e-6) << algorithm;
      EXPECT_NO_THROW(edit.At({x, 0, 0})) << Dump(edit.wire);
    };
    expectAt(50);
    // The arc's middle is 8 - 5.66 = 2.34 from both sides, so the lower right corner is found at
    // {97.66, 2.34, 0}.
    const double inset = 8 - 8 * std::sqrt(0.5);
    edit.part.Call(slot::DeleteProfileEdges, Array<int>{edit.At({100 - inset, inset, 0})},
                   edit.part.Call(slot::CreateDeleteProfileEdgesOptions));
    // Without its round corner the bottom reaches to 100, so it runs from 8 to 100 and its middle
    // is at 54. The tied point follows the new ends of the side although no solve is asked for
    // after the deletion.
    expectAt(54);
  }
}

// The drag is exact and outwards, so it cuts nothing. The test is that the ban on crossing does
// not refuse a plain widening, in which neighbouring sides share their corners throughout.
TEST(DimensionedDrawings, GrowWithoutCrossing) {
  DimensionedEdit edit(MakeRectangle);
  edit.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  edit.part.Call(slot::SetAllowSelfIntersectingProfileBodies, false);
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {100, 30, 0}), {10, 0, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {110, 0, 0}, {110, 60, 0}, {0, 60, 0}});
}

// But for centre lines, which do so from the start: also where an edge or a hole comes to another one.
TEST(DimensionedDrawings, CrossOnlyWhereTheyMay) {
  // The fork has prongs of 30 on both sides of a gap from 30 to 70. Taking the left edge of the
  // gap by 45 puts it at 75, beyond the other edge, while 10 is harmless. The hole of radius 4 may
  // go down by 34, as it ends 2 above the bottom, but 15 to the right puts its centre on the outer
  // side.
  const struct {
    Vec3 dragged, way;
    UpdateStatus status;
  } cases[] = {{{30, 40, 0}, {45, 0, 0}, UpdateStatusSolvedWithoutChange},
               {{30, 40, 0}, {10, 0, 0}, UpdateStatusModelChanged},
               {{40, 20, 0}, {0, -15, 0}, UpdateStatusModelChanged},
               {{85, 44, 0}, {0, -34, 0}, UpdateStatusModelChanged},
               {{85, 44, 0}, {15, 0, 0}, UpdateStatusSolvedWithoutChange}};
  for (const auto& c : cases) {
    DimensionedEdit fork([] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawPieces(builder, {0, 0, 0},
                 {{{100, 0, 0}},
                  {{100, 60, 0}},
                  {{70, 60, 0}},
                  {{70, 20, 0}},
                  {{30, 20, 0}},
                  {{30, 60, 0}},
                  {{0, 60, 0}},
                  {{0, 0, 0}}});
      DrawHole(builder, {85, 40, 0}, 4);
      // These two lines reach beyond the outline and cut it as drawn. What crosses from the start
      // is not held against a solve, so the bottom of the gap may go from 20 to 5, past the line
      // at 10.
      builder.Straight({50, -10, 0}, {50, 70, 0});
      builder.Straight({-10, 10, 0}, {110, 10, 0});
      return builder.Commit();
    });
    fork.KeepRoundCorners();
    fork.part.Call(slot::SetAllowSelfIntersectingProfileBodies, false);
    EXPECT_EQ(c.status, fork.Drag(fork.At(c.dragged), c.way)) << c.dragged.x << ' ' << c.way.x << ' ' << c.way.y;
  }
}

// Making a loop of the sides names them together and does not tie them. One side can be pulled out
// alone, and after that a single corner can be pulled to {113, 62, 0}. Its two sides then slant,
// which they could not do if the loop kept shapes or angles.
TEST(DimensionedDrawings, AreNotHeldByALoop) {
  DimensionedEdit edit(MakeRectangle);
  Array<int> sides;
  for (const Vec3& place : {Vec3{50, 0, 0}, {100, 30, 0}, {50, 60, 0}, {0, 30, 0}}) {
    sides.Add(edit.part.Call(slot::CreateReference, edit.At(place), 0));
  }
  EXPECT_NE(0, edit.part.Call(slot::CreateLoop, sides)) << edit.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({100, 30, 0}, {10, 0, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {110, 0, 0}, {110, 60, 0}, {0, 60, 0}});
  edit.Finish();
  EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({110, 60, 0}, {3, 2, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {110, 0, 0}, {113, 62, 0}, {0, 60, 0}});
}

// A band around a bend, as wide everywhere.
TEST(DimensionedDrawings, KeepOffsetsBetweenTheirLoops) {
  // An outer edge with a bend of radius 20 and an inner one with a radius of 15 share the centre
  // {30, 20, 0}. Straight parts and arc are thus 5 apart all along, and the offset is satisfied as
  // drawn.
  const auto makeBand = [] {
    return DrawWire({0, 0, 0}, {{{30, 0, 0}},
                                {{50, 20, 0}, {{30, 20, 0}}},
                                {{50, 50, 0}},
                                {{45, 50, 0}},
                                {{45, 20, 0}},
                                {{30, 5, 0}, {{30, 20, 0}}, -1},
                                {{0, 5, 0}},
                                {{0, 0, 0}}});
  };
  const double slant = std::sqrt(0.5);
  // Chooses the two edges of the band by how far inside they lie and gives their loops in the
  // order of the widths. With a width of 5 the place on the arc is {40.6, 9.4, 0}, at a radius of
  // 15.
  const auto makeOffset = [&](DimensionedEdit& edit, const std::array<double, 2>& widths) {
    Array<int> loops;
    for (const double width : widths) {
      const double x = 30 + (20 - width) * slant, y = 20 - (20 - width) * slant;
      Array<int> edges;
      for (const Vec3& place : {Vec3{15, width, 0}, {x, y, 0}, {50 - width, 35, 0}}) {
        edges.Add(edit.part.Call(slot::CreateReference, edit.At(place), 0));
      }
      const int loop = edit.part.Call(slot::CreateLoop, edges);
      loops.Add(edit.part.Call(slot::CreateReference, loop, 0));
    }
    return edit.part.Call(slot::CreateRelation, RelationTypeOffset, loops);
  };
  for (const auto& widths : {std::array{5.0, 0.0}, {0.0, 5.0}}) {
    for (const auto& [algorithm, isDriven] : {std::pair(ConfigureAlgorithm1, false),
                                              {ConfigureAlgorithm1, true},
                                              {ConfigureAlgorithm2, false},
                                              {ConfigureAlgorithm2, true}}) {
      SCOPED_TRACE(testing::Message() << algorithm << isDriven);
      DimensionedEdit edit(makeBand);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int offset = makeOffset(edit, widths);
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, offset)) << edit.part.Result();
      // Either the value is changed to 8, or the outer side is dragged by 10 and the value of 5
      // has to survive. The relation must be satisfied in both, also when the loop of the dragged
      // side comes second.
      const UpdateStatus status = isDriven ? edit.Drive(offset, 8) : edit.DragInPlane({50, 35, 0}, {10, 0, 0});
      EXPECT_EQ(UpdateStatusModelChanged, status) << edit.part.Result();
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, offset)) << edit.part.Result();
      EXPECT_EQ(isDriven ? 8 : 5, edit.part.Call(slot::RelationGetValue, offset));
    }
    // The lines beside the arc shift with it.
    DimensionedEdit edit(makeBand);
    edit.KeepRoundCorners();
    makeOffset(edit, widths);
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(kOnBend, {3, 2, 0})) << edit.part.Result();
    // The bend is pulled by {3, 2, 0}, so the lower line rises to 2 and the upright one goes to
    // 53. Their far ends show that the lines have shifted whole and have not turned about them.
    for (const Vec3& end : {Vec3{0, 2, 0}, {53, 50, 0}}) EXPECT_NO_THROW(VertexAt(edit.wire, end)) << Dump(edit.wire);
  }
}

// Whichever of the two comes first, the value counts from the side on which the other one was drawn.
TEST(DimensionedDrawings, OffsetWhatNothingElseHolds) {
  // In each case the two things are 6 apart and are driven to 8, and neither is fixed. The first
  // stays and the second goes 2 farther out: from 6 to 8 for the lines, and from a radius of 26 to
  // 28 for the circles and arcs.
  const struct {
    const char* what;
    std::function<void(NetBuilder&)> draw;
    Vec3 first, second, moved;
  } cases[] = {
      {"lines",
       [](NetBuilder& net) {
         // Both lines run to the right. In the last case the outer arc is drawn clockwise and the
         // inner one counterclockwise. The side of an offset read from the direction of an edge
         // would there come out the other way round.
         net.Straight({0, 0, 0}, {20, 0, 0});
         net.Straight({0, 6, 0}, {20, 6, 0});
       },
       {10, 0, 0},
       {10, 6, 0},
       {10, 8, 0}},
      {"circles",
       [](NetBuilder& net) {
         DrawHole(net, {0, 0, 0}, 20);
         DrawHole(net, {0, 0, 0}, 26);
       },
       {-20, 0, 0},
       {-26, 0, 0},
       {-28, 0, 0}},
      {"arcs that run opposite ways",
       [](NetBuilder& net) {
         DrawPieces(net, {20, 0, 0}, {{{-20, 0, 0}, {{0, 0, 0}}}});
         DrawPieces(net, {-26, 0, 0}, {{{26, 0, 0}, {{0, 0, 0}}, -1}});
         net.Straight({20, 0, 0}, {26, 0, 0});
       },
       {0, 20, 0},
       {0, 26, 0},
       {0, 28, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // The function given to the edit captures the case here, so it is wrapped in place. The case
    // only draws into a net that is handed to it, and the commit is the same for each.
    DimensionedEdit edit([&c] {
      NetBuilder builder(BX::BodyType::Wire);
      c.draw(builder);
      return builder.Commit();
    });
    const int offset = edit.Relate({RelationTypeOffset, {c.first, c.second}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(offset, 8)) << edit.part.Result();
    EXPECT_NO_THROW(EdgeAt(edit.wire, c.moved)) << Dump(edit.wire);
  }
}

// One side is slanted.
TEST(DimensionedDrawings, AreFreeWhereLinesHaveNoOffset) {
  // The bottom rises from 0 to 8 and the top is level, so no single offset exists between them.
  // The relation is therefore not satisfied from the start. It must not stop the top from being
  // pulled up by 3, nor turn a side to make itself come true.
  DimensionedEdit edit([] {
    return MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 8, 0}, {50, 40, 0}, {0, 40, 0}}, true);
  });
  const int offset = edit.Relate({RelationTypeOffset, {{25, 4, 0}, {25, 40, 0}}});
  EXPECT_FALSE(edit.part.Call(slot::ObjectIsSatisfied, offset));
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({25, 40, 0}), {0, 3, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {50, 8, 0}, {50, 43, 0}, {0, 43, 0}});
}

TEST(DimensionedDrawings, OffsetALoopToEitherSideOfAnother) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // Whichever loop is drawn and named first, the fixed one is that of width 0. The value has to
    // count from the side on which the free loop lies, so the expectations below are the same for
    // both orders.
    for (const auto& widths : {std::array{0., 5.}, {5., 0.}}) {
      DimensionedEdit edit([&] {
        NetBuilder builder(BX::BodyType::Wire);
        for (const double width : widths) DrawFrame(builder, width);
        return builder.Commit();
      });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      Array<int> loops;
      for (const double width : widths) {
        Array<int> edges;
        for (const Vec3& place : {Vec3{50, width, 0}, {100 - width, 30, 0}, {50, 60 - width, 0}, {width, 30, 0}}) {
          edges.Add(edit.part.Call(slot::CreateReference, edit.At(place), 0));
          // Only the outer loop is fixed, one side at a time. The inner one is then what has to
          // move for each value.
          if (width == 0) edit.Relate({RelationTypeFixed, {place}});
        }
        loops.Add(edit.part.Call(slot::CreateReference, edit.part.Call(slot::CreateLoop, edges), 0));
      }
      const int offset = edit.part.Call(slot::CreateRelation, RelationTypeOffset, loops);
      EXPECT_EQ(5, edit.part.Call(slot::RelationGetValue, offset));
      // At -3 the free loop lies outside the fixed one with a corner at {-3, -3, 0}, at 0 both
      // coincide, and at 4 it is inside again. The signs keep counting from the side on which it
      // was drawn, even after it has been on the other one.
      for (const double width : {-3, 0, 4}) {
        EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(offset, width)) << edit.part.Result();
        edit.Finish();
        EXPECT_NO_THROW(VertexAt(edit.wire, {width, width, 0})) << Dump(edit.wire);
        EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, offset));
      }
    }
  }
}

TEST(DimensionedDrawings, HoldNoOffsetOfLoopsThatRunAgainstEachOther) {
  // The inner loop is given once in the sense of the outer one and once reversed. The edges and
  // their distances are the same both times, and only the sense of the loop decides whether the
  // offset is satisfied.
  for (const bool isTurned : {false, true}) {
    DimensionedEdit edit(MakeFrames);
    std::vector<Vec3> sides = SidesOfFrame(5);
    if (isTurned) std::ranges::reverse(sides);
    const int offset = OffsetLoops(edit, SidesOfFrame(0), sides);
    EXPECT_EQ(!isTurned, edit.part.Call(slot::ObjectIsSatisfied, offset));
  }
}

// The other loop lies where it is drawn, whichever comes first.
TEST(DimensionedDrawings, DriveOffsetsOfRoundLoops) {
  const double slant = std::sqrt(0.5);
  // Directions of length 1, which are scaled by the radius of each arc. One drawing thus serves
  // for the inner and the outer one.
  const Vec3 start{1, 0, 0}, end{0, 1, 0};
  const struct {
    const char* what;
    std::function<void(NetBuilder&, double)> draw;
    Vec3 middle;
  } cases[] = {
      {"circles", [](NetBuilder& net, double radius) { DrawHole(net, {}, radius); }, {-1, 0, 0}},
      {"arcs with free ends",
       [&](NetBuilder& net, double radius) {
         DrawPieces(net, radius * start, {{radius * end, Vec3{}}});
       },
       {slant, slant, 0}},
  };
  for (const auto& c : cases) {
    // Held at 20 with the other at 15, an offset of 7 leads to a radius of 13. Held at 15 with the
    // other at 20, it leads to 22. The free loop goes farther to the side on which it lies, so the
    // same value shrinks it once and lets it grow once.
    for (const auto& [held, other, moved] : {std::tuple(20., 15., 13.), {15., 20., 22.}}) {
      for (const bool isHeldFirst : {true, false}) {
        SCOPED_TRACE(testing::Message() << c.what << held << isHeldFirst);
        DimensionedEdit edit([&] {
          NetBuilder builder(BX::BodyType::Wire);
          for (const double radius : {held, other}) c.draw(builder, radius);
          return builder.Commit();
        });
        // A point on each round by its radius. For the circles it lies on the left, opposite to
        // where the circle begins, so the edge is found and not its corner.
        const Vec3 fixed = held * c.middle, free = other * c.middle;
        const int offset = OffsetLoops(edit, {isHeldFirst ? fixed : free}, {isHeldFirst ? free : fixed});
        EXPECT_NEAR(5, edit.part.Call(slot::RelationGetValue, offset), 1e-9);
        // Fixed only after the offset exists and its value has been read as 5. Which of the two is
        // held is thus independent of which came first in the relation.
        edit.Relate({RelationTypeFixed, {fixed}});
        EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(offset, 7)) << edit.part.Result();
        EXPECT_NO_THROW(EdgeAt(edit.wire, moved * c.middle)) << Dump(edit.wire);
      }
    }
  }
}

// Whatever the order in which the host lists the edges.
TEST(DimensionedDrawings, OffsetLoopsAsTheirEdgesArePaired) {
  const std::vector<Vec3> outer = SidesOfFrame(0), inner = SidesOfFrame(5);
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // The inner sides are named once beginning with another side and once the other way round.
    // Matched by their position in the list, the bottom of the outer loop would go with the right
    // side of the inner one in the first order, and with its left side in the second.
    for (const auto& order : {std::array{1, 2, 3, 0}, {3, 2, 1, 0}}) {
      DimensionedEdit edit(MakeFrames);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      std::vector<Vec3> listed;
      for (const int side : order) listed.push_back(inner[side]);
      const int offset = OffsetLoops(edit, outer, listed);
      Array<Array<int>> pairs;
      // Each pair is an outer side and the inner one beside it, taken from two lists in the same
      // order. These pairs say which edges belong together, whatever the order in which the loop
      // was told them.
      for (std::size_t i = 0; i < outer.size(); ++i) {
        pairs.Add({edit.part.Call(slot::CreateReference, edit.At(outer[i]), 0),
                   edit.part.Call(slot::CreateReference, edit.At(inner[i]), 0)});
      }
      // Set before the value is read and before the drag. Once the pairs are known, the offset
      // reads 5 and is satisfied even for the loop that was listed in reverse.
      edit.part.Call(slot::RelationSetOffsetLoopEdgeMapping, offset, pairs);
      EXPECT_EQ(5, edit.part.Call(slot::RelationGetValue, offset));
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, offset));
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({100, 30, 0}), {6, 0, 0})) << edit.part.Result();
      // The outer right side goes from 100 to 106 and its partner from 95 to 101. The other sides
      // stay, as their distance of 5 already holds.
      ExpectEnds(edit.wire,
                 {{0, 0, 0}, {106, 0, 0}, {106, 60, 0}, {0, 60, 0}, {5, 5, 0}, {101, 5, 0}, {101, 55, 0}, {5, 55, 0}});
    }
  }
}

TEST(DimensionedDrawings, LetAFreeOffsetFollow) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit(MakeFrames);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int offset = OffsetLoops(edit, SidesOfFrame(0), SidesOfFrame(5));
    // The relation goes on asking for one common distance on all sides but no longer for a certain
    // one. Its value becomes a result of the drag.
    edit.part.Call(slot::RelationSetValueConstrained, offset, false);
    for (const Vec3& side : SidesOfFrame(0)) edit.Relate({RelationTypeFixed, {side}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({95, 30, 0}), {-4, 0, 0})) << edit.part.Result();
    // The outer loop is fixed and the inner right side goes from 95 to 91, which is 9 from its
    // partner. The other inner sides have to take the same distance, so the corners are at {9, 9,
    // 0} and {91, 51, 0}.
    EXPECT_NEAR(9, edit.part.Call(slot::RelationGetValue, offset), 1e-9);
    for (const Vec3& corner : {Vec3{9, 9, 0}, {91, 51, 0}}) EXPECT_NO_THROW(VertexAt(edit.wire, corner));
  }
}

// It holds for the sides that are left, also apart from each other.
TEST(DimensionedDrawings, KeepTheOffsetOfALoopThatLosesSides) {
  // Deleted are the inner right side alone, both right sides, or the right and left sides of the
  // inner loop. In the last case the inner top and bottom have no corner in common any more and
  // are held only by the offset.
  const std::vector<Vec3> cases[] = {{{95, 30, 0}}, {{95, 30, 0}, {100, 30, 0}}, {{95, 30, 0}, {5, 30, 0}}};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& deleted : cases) {
      SCOPED_TRACE(testing::Message() << algorithm << ' ' << deleted.size() << deleted.back().x);
      DimensionedEdit edit(MakeFrames);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      OffsetLoops(edit, SidesOfFrame(0), SidesOfFrame(5));
      const int options = edit.part.Call(slot::CreateDeleteProfileEdgesOptions);
      // The gaps have to stay open. Were the neighbouring sides extended to close them, the loops
      // would be whole again and the test would say nothing about pieces.
      edit.part.Call(slot::DeleteProfileEdgesOptionsSetHealAction, options,
                     int(DeleteProfileEdgesOptionsHealActionDoNotHeal));
      Array<int> edges;
      for (const Vec3& place : deleted) edges.Add(edit.At(place));
      edit.part.Call(slot::DeleteProfileEdges, edges, options);
      // The outer bottom goes down by 4, to -4. At a distance of 5 the inner one follows to 1,
      // which the corner at {5, 1, 0} shows.
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({50, 0, 0}), {0, -4, 0})) << edit.part.Result();
      EXPECT_NO_THROW(VertexAt(edit.wire, {5, 1, 0})) << Dump(edit.wire);
    }
  }
}

TEST(DimensionedDrawings, FollowADragBesideARoundCorner) {
  // The plate has one round corner of radius 20 between straight corners. The told length and the
  // dragged place lie on different sides of it, so the change has to pass through the arc or be
  // kept away from it.
  const auto makePlate = [] {
    return DrawWire({0, 0, 0},
                    {{{80, 0, 0}}, {{100, 20, 0}, {{80, 20, 0}}}, {{100, 60, 0}}, {{0, 60, 0}}, {{0, 0, 0}}});
  };
  const struct {
    const char* what;
    int (*draw)();
    Held held;
    Vec3 dragged;
  } cases[] = {
      {"line of given ends", MakeBend, {RelationTypeDistance, {{0, 0, 0}, {30, 0, 0}}}, {15, 0, 0}},
      {"corner after the next", makePlate, {RelationTypeLength, {{40, 0, 0}}}, {100, 60, 0}},
      {"corner before", makePlate, {RelationTypeLength, {{100, 40, 0}}}, {0, 0, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    DimensionedEdit edit(c.draw);
    const int relation = edit.Relate(c.held);
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(c.dragged, {6, -4, 0})) << edit.part.Result();
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, relation)) << Dump(edit.wire);
    // Throws if the pulled thing has not arrived at the whole step, even when the relation holds.
    edit.At(c.dragged + Vec3{6, -4, 0});
  }
}

// Whether a find keeps the joints smooth or not.
TEST(DimensionedDrawings, TakeAnArcWhereItIsDragged) {
  const double root = std::sqrt(0.5);
  const struct {
    const char* what;
    int (*draw)();
    Held held;
    Vec3 centre;
    double radius;
    Vec3 dragged, step;
  } cases[] = {
      {"end of a slot",
       MakeSlot,
       {RelationTypeDistance, {{30, 0, 0}, {30, 20, 0}}},
       {60, 10, 0},
       10,
       {70, 10, 0},
       {7, 4, 0}},
      {"small round corner",
       [] {
         // Three corners have a radius of 4 and the fourth one of 13. The short side between the
         // upper two is 16 long, while the drag is more than 22, so the corner goes much farther
         // than its own size.
         return DrawWire({0, 4, 0}, {{{4, 0, 0}, {{4, 4, 0}}},
                                     {{29, 0, 0}},
                                     {{33, 4, 0}, {{29, 4, 0}}},
                                     {{33, 77, 0}},
                                     {{29, 81, 0}, {{29, 77, 0}}},
                                     {{13, 81, 0}},
                                     {{0, 68, 0}, {{13, 68, 0}}},
                                     {{0, 4, 0}}});
       },
       {RelationTypeRadius, {{29 + 4 * root, 4 - 4 * root, 0}}},
       {29, 4, 0},
       4,
       {29 + 4 * root, 4 - 4 * root, 0},
       {-10, -20, 0}},
  };
  for (const auto& c : cases) {
    for (const bool isSmooth : {false, true}) {
      SCOPED_TRACE(c.what + std::to_string(isSmooth));
      DimensionedEdit edit(c.draw);
      edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
      if (isSmooth) edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
      // The arc is looked up before the drag, as the figure may have other edges at that place
      // later. The tag then gives the circle, whose centre and radius are compared instead of a
      // point on it.
      const int relation = edit.Relate(c.held), arc = edit.At(c.dragged);
      EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(c.dragged, c.step)) << edit.part.Result();
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, relation)) << Dump(edit.wire);
      VOVERAD019::GeometryDefinition circle;
      VOVERAD019::BXUtils().EntityGetGeometryDefinition(arc, circle);
      // The centre has to make the same step as the place that was pulled, and the radius has to
      // stay. An arc that only passed through the target with another radius would fail one of the
      // two.
      const Vec3 centre = c.centre + c.step;
      EXPECT_LT((circle.position - VOVERAD019::Vec(centre.x, centre.y, centre.z)).Length(), 1e-6) << Dump(edit.wire);
      EXPECT_NEAR(c.radius, circle.radius, 1e-6);
    }
  }
}

// The ends of an arc stay, or the lines that run smoothly into it and leave it another radius; and so does the centre
// of a circle.
TEST(DimensionedDrawings, AreReshapedByTheHandlesOfTheirArcs) {
  const auto makeCircle = [] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawHole(builder, {30, 20, 0}, 10);
    return builder.Commit();
  };
  // The centre decides what the arc is: at a height of 70 a half circle that runs smoothly into
  // the walls, at 30 a flat vault, and far below almost a line. The returned function captures it,
  // so the cases keep functions and not plain pointers.
  const auto drawArch = [](const Vec3& centre) {
    return [centre] { return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 70, 0}}, {{0, 70, 0}, centre}, {{0, 0, 0}}}); };
  };
  const auto makeRounded = [] {
    return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 30, 0}}, {{50, 40, 0}, {{50, 30, 0}}}, {{0, 40, 0}}, {{0, 0, 0}}});
  };
  // Corners of radius 10 and 20 that touch the same two sides have their centres 10 apart in both
  // directions. Their middles differ by 10 - 7.07 = 2.93 each way, and that is the step that asks
  // for the larger one.
  const double half = std::sqrt(0.5), way = 10 - 10 * half;  // from a round corner of 10 to one of 20
  // The expected circles follow from three points. For the vault the ends stay at {0, 70, 0} and
  // {60, 70, 0} and the handle goes to {33, 85, 0}. Equal distances from all of them give the
  // centre {30, 47.8, 0}. The whole circle keeps its centre, and its handle goes from {40, 20, 0}
  // to {45, 23, 0}, which gives the root of 234.
  const struct {
    const char* what;
    std::function<int()> draw;
    Vec3 onArc, step, centre;
    double radius;
    CoincidentPointType handle = CoincidentPointTypeMidPoint;
  } cases[] = {
      {"circle",
       makeCircle,
       {20, 20, 0},
       {5, 3, 0},
       {30, 20, 0},
       std::hypot(15, 3),
       CoincidentPointTypeExtremePositiveX},
      {"vault", drawArch({30, 30, 0}), {30, 80, 0}, {3, 5, 0}, {30, 47.8, 0}, std::hypot(3, 37.2)},
      {"turned over", drawArch({30, 30, 0}), {30, 80, 0}, {0, -25, 0}, {30, 92.5, 0}, 37.5},
      {"from flat to round", drawArch({30, -379.5, 0}), {30, 71, 0}, {0, 9, 0}, {30, 30, 0}, 50},
      {"on legs", drawArch({30, 70, 0}), {30, 100, 0}, {0, 5, 0}, {30, 75, 0}, 30},
      {"aside with its legs", drawArch({30, 70, 0}), {30, 100, 0}, {-4, 3, 0}, {26, 73, 0}, 30},
      {"round corner", makeRounded, {50 + 10 * half, 30 + 10 * half, 0}, {-way, -way, 0}, {40, 20, 0}, 20},
  };
  for (const auto& c : cases) {
    for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      SCOPED_TRACE(testing::Message() << c.what << algorithm);
      DimensionedEdit edit(c.draw);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int arc = edit.At(c.onArc), owner = edit.part.Call(slot::CreateReference, arc, 0);
      const int handle = edit.part.Call(slot::CreateCoincidentPoint, owner, c.handle, nullptr);
      // The handle is selected and not the arc. Selecting the arc itself would ask for a shift
      // with the same radius, as other tests here do, and not for another shape.
      edit.part.Call(slot::AddSelectedReference, edit.part.Call(slot::CoincidentPointGetPointReference, handle));
      EXPECT_EQ(UpdateStatusModelChanged, edit.DragSelectedInPlane(c.step)) << edit.part.Result();
      VOVERAD019::GeometryDefinition circle;
      VOVERAD019::BXUtils().EntityGetGeometryDefinition(arc, circle);
      EXPECT_LT(Distance(c.centre, {circle.position.x, circle.position.y, circle.position.z}), 1e-6) << Dump(edit.wire);
      EXPECT_NEAR(c.radius, circle.radius, 1e-6);
    }
  }
}

// Not along the line that touches it at its handle.
TEST(DimensionedDrawings, MoveACircleStraightAwayByItsHandle) {
  // The line runs along {0.6, 0.8}, and the handle on the right of the circle is at {65, 20, 0}.
  // Its distance is 0.8 * 65 - 0.6 * 20 = 40. To get 45 the circle goes 5 straight away from the
  // line, along {0.8, -0.6}, so its centre comes to {64, 17, 0}.
  DimensionedEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    builder.Straight({0, 0, 0}, {60, 80, 0});
    DrawHole(builder, {60, 20, 0}, 5);
    return builder.Commit();
  });
  const int circle = edit.At({55, 20, 0}), owner = edit.part.Call(slot::CreateReference, circle, 0);
  const int handle = edit.part.Call(slot::CreateCoincidentPoint, owner, CoincidentPointTypeExtremePositiveX, nullptr);
  const Array<int> ends{edit.part.Call(slot::CoincidentPointGetPointReference, handle),
                        edit.part.Call(slot::CreateReference, edit.At({30, 40, 0}), 0)};
  const int distance = edit.part.Call(slot::CreateRelation, RelationTypeDistance, ends);
  EXPECT_NEAR(40, edit.part.Call(slot::RelationGetValue, distance), 1e-9);
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drive(distance, 45)) << edit.part.Result();
  VOVERAD019::GeometryDefinition moved;
  VOVERAD019::BXUtils().EntityGetGeometryDefinition(circle, moved);
  EXPECT_LT(Distance(Vec3{64, 17, 0}, {moved.position.x, moved.position.y, moved.position.z}), 1e-6) << Dump(edit.wire);
}

// The centre of the arc is at a height of 10 and the line at 30, so the told distance of 20 is
// driven to 22. Between them is a free curve whose direction is tied to the arc at one end, and
// which meets the line at the other. It has to give way without holding either back.
TEST(DimensionedDrawings, ChangeTheDistanceOfALineFromAnArcThatAFreeCurveLeadsTo) {
  DimensionedEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawArcAndFreeCurve(builder);
    builder.Straight({40, 30, 0}, {80, 30, 0});
    return builder.Commit();
  });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  KeepFreeCurveSmooth(edit);
  const int distance = edit.Relate({RelationTypeDistance, {kOnQuarter, {60, 30, 0}}, true});
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(distance, 22));
  EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, distance)) << Dump(edit.wire);
}

// It slides along its tangent: the curve moves no further than the arc makes it.
TEST(DimensionedDrawings, KeepTheTangentWhereAFreeCurveGoesOnFromAnArcOfAnotherRadius) {
  // The line at height 0 touches the arc at its start. With a radius of 13 the arc's centre is at
  // {-3, 13, 0}, so the line ends at -3 and the joint with the curve rises from {10, 10, 0} to
  // {10, 13, 0}. The curve goes along by the same 3, and its far end comes to {40, 33, 0}.
  DimensionedEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawPieces(builder, {-40, 0, 0}, {{{0, 0, 0}}});
    DrawArcAndFreeCurve(builder);
    return builder.Commit();
  });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  KeepFreeCurveSmooth(edit);
  // The tangent is told besides the equal directions at the other end. Both ends of the arc are
  // thus held smooth when its radius changes, each by a relation of its own.
  edit.Relate({RelationTypeTangent, {{-20, 0, 0}, kOnQuarter}});
  ASSERT_EQ(UpdateStatusModelChanged, edit.Drive(edit.Relate({RelationTypeRadius, {kOnQuarter}}), 13));
  ExpectEnds(edit.wire, {{-40, 0, 0}, {-3, 0, 0}, {10, 13, 0}, {40, 33, 0}});
}

// Which end is meant, the host has said once.
TEST(DimensionedDrawings, StaySmoothAtBothEndsOfAnArc) {
  // The arc and the curve meet at both ends, so two equal relations between the same two edges
  // differ only in the position that is given as help. If that were lost, both would speak of the
  // same end.
  DimensionedEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawPieces(builder, {-20, 0, 0}, {{{20, 0, 0}, {{0, 0, 0}}}});
    DrawFreeCurve(builder, {{{20, 0, 0}, {20, 25, 0}, {-20, 25, 0}, {-20, 0, 0}}});
    return builder.Commit();
  });
  const int arc = edit.part.Call(slot::CreateReference, edit.At({0, -20, 0}), 0);
  const int curve = edit.part.Call(slot::CreateReference, edit.At({0, 18.75, 0}), 0);
  int smooth = 0;
  ReferenceHelpData help{.referenceHelpDataType = ReferenceHelpDataTypePosition};
  // One relation for each end. The variable keeps the last one, for the right end, which is the
  // one that is asked again below.
  for (const double end : {-20, 20}) {
    smooth = edit.part.Call(slot::CreateRelation, RelationTypeTangent, Array<int>{arc, curve});
    help.value = {end, 0, 0};
    edit.part.Call(slot::RelationSetReferenceHelpData, smooth, arc, help);
  }
  const int radius = edit.Relate({RelationTypeRadius, {{0, -20, 0}}});
  for (const double value : {22, 25}) {
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drive(radius, value)) << edit.part.Result();
    edit.Finish();
    // The left end stays at -20, so the right one lies a whole diameter farther: 2 * 22 - 20 = 24
    // and then 2 * 25 - 20 = 30.
    ExpectEnds(edit.wire, {{-20, 0, 0}, {2 * value - 20, 0, 0}});
    // The position that was given has to move along with its end. Left at 20, it would lie away
    // from the joint after the first drive, and the second one starts from there.
    edit.part.Call(slot::RelationGetReferenceHelpData, smooth, arc, help);
    EXPECT_NEAR(2 * value - 20, help.value[0], 1e-6);
  }
}

// By its middle: it keeps its length, and its round ends touch both sides.
TEST(DimensionedDrawings, ShiftASideThereAndBack) {
  // The lower side is pulled by its middle 5 to the right and back. Its corners are watched for
  // two things: that the side is shifted whole, and that the four joints are smooth after each of
  // the steps.
  DimensionedEdit edit(MakeLever);
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const Vec3 ends[] = {{2, -20 * kLeverCosine, 0}, {101, -10 * kLeverCosine, 0}};
  const int side = edit.part.Call(slot::CreateReference, edit.At(0.5 * (ends[0] + ends[1])), 0);
  std::vector<int> corners;
  for (const Vec3& end : ends) {
    // Both the ends of the pulled side and their mirror images on the other one. The joints of the
    // far side could break as well, since the same arcs end there.
    for (const double y : {end.y, -end.y}) corners.push_back(VertexAt(edit.wire, {end.x, y, 0}));
  }
  for (const Vec3& step : {Vec3{5, 0, 0}, Vec3{-5, 0, 0}}) {
    // The handle is made for each pass and destroyed at its end. That way no point from the first
    // drag takes part in the second.
    const int handle = edit.part.Call(slot::CreateCoincidentPoint, side, CoincidentPointTypeMidPoint, nullptr);
    edit.part.Call(slot::AddSelectedReference, edit.part.Call(slot::CoincidentPointGetPointReference, handle));
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragSelectedInPlane(step)) << edit.part.Result();
    // Ended and cleared by hand, together with the selection. The next pass adds a new handle, and
    // an old one that was still selected would be dragged along with it.
    edit.part.Call(slot::OperationEnd);
    edit.part.Call(slot::OperationClear);
    edit.part.Call(slot::ClearSelections);
    edit.part.Call(slot::DestroyObject, handle);
    // The first step leaves the side 5 to the right, and the second one brings it to where it was
    // drawn. The expected shift is counted from the drawing, so it is zero after the way back.
    const Vec3 shift = step.x > 0 ? step : Vec3{};
    for (const Vec3& end : ends) EXPECT_NO_THROW(VertexAt(edit.wire, end + shift)) << Dump(edit.wire);
    for (const int corner : corners) EXPECT_TRUE(edit.IsSmoothAt(corner)) << Dump(edit.wire);
  }
  ExpectEnds(edit.wire, {ends[0], ends[1], {101, 10 * kLeverCosine, 0}, {2, 20 * kLeverCosine, 0}});
}

// However sharp it is, and whether it is known that they run smoothly into it or not.
TEST(DimensionedDrawings, RoundACornerBetweenSidesThatStay) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& [degrees, isSmoothnessFound] : {std::pair(15, false), {15, true}, {75, false}, {75, true}}) {
      SCOPED_TRACE(testing::Message() << algorithm << ' ' << degrees << isSmoothnessFound);
      // For a radius of 1 the arc begins this far from the tip of the corner. At 15 degrees it is
      // about 7.6 and at 75 degrees about 1.3. The sharper the corner, the farther its ends have
      // to travel for the same change of radius.
      const double angle = degrees * std::numbers::pi / 180, away = 1 / std::tan(angle / 2);  // at a radius of 1
      const Vec3 along{std::cos(angle), std::sin(angle), 0};
      DimensionedEdit edit([=] {
        // The arc of radius 4 is drawn where it touches both sides, which start at the origin and
        // have a length of 100 to their far ends. At 15 degrees it begins about 30.4 from the tip.
        const Vec3 from{4 * away, 0, 0}, centre{4 * away, 4, 0};
        return DrawWire(from, {{{100, 0, 0}}, {100 * along}, {4 * away * along}, {from, centre}});
      });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      if (isSmoothnessFound) edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
      // The middle of the arc lies on the line that halves the angle. Its centre is away from the
      // tip by the hypotenuse of 4 * away and 4, and the arc is nearer by its radius of 4.
      const Vec3 tip = (std::hypot(4 * away, 4) - 4) * kernel::Unit(along + Vec3{1, 0, 0});
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(edit.Relate({RelationTypeRadius, {tip}}), 5));
      // At a radius of 5 the ends lie five times the unit distance from the tip, on the same two
      // sides. The far ends of the sides have not moved, so neither side has turned or shifted to
      // make room.
      ExpectEnds(edit.wire, {{5 * away, 0, 0}, 5 * away * along, {100, 0, 0}, 100 * along});
    }
  }
}

// Neither wall makes way alone.
TEST(DimensionedDrawings, WidenAnArchOnBothSides) {
  // The half circle goes from a radius of 30 to 32 between its walls. With its centre still at x =
  // 30 the walls are at -2 and 62, so each has made way by 2. Had one of them stayed, the centre
  // would be at 28 or 32.
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit([] {
      return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 70, 0}}, {{0, 70, 0}, {{30, 70, 0}}}, {{0, 0, 0}}});
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int arc = edit.At({30, 100, 0}), radius = edit.Relate({RelationTypeRadius, {{30, 100, 0}}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(radius, 32)) << edit.part.Result();
    VOVERAD019::GeometryDefinition circle;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(arc, circle);
    EXPECT_NEAR(30, circle.position.x, 1e-6) << Dump(edit.wire);
    EXPECT_NEAR(32, circle.radius, 1e-6);
  }
}

TEST(DimensionedDrawings, KeepTheWidthOfAFrame) {
  // The inner outline is 5 inside the outer one, and no relation is told between them. Keeping
  // that width is left to what is found when the outer side is dragged.
  const auto makeFrame = [] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawPieces(builder, {0, 0, 0}, {{{100, 0, 0}}, {{100, 60, 0}}, {{0, 60, 0}}, {{0, 0, 0}}});
    DrawPieces(builder, {5, 5, 0}, {{{95, 5, 0}}, {{95, 55, 0}}, {{5, 55, 0}}, {{5, 5, 0}}});
    return builder.Commit();
  };
  for (const auto solver : {ProfileSolverType3D, ProfileSolverType2D}) {
    SCOPED_TRACE(solver);
    DimensionedEdit edit(makeFrame, {}, solver);
    // The offset is found and not told. The dragged side goes to 110, and the inner one has to
    // follow from 95 to 105 while the other inner sides stay. Both solvers have to agree on that.
    edit.LookFor(GeometricFindRelationshipTypeOffset);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({100, 30, 0}), {10, 0, 0})) << edit.part.Result();
    const std::vector<Vec3> outer = {{0, 0, 0}, {110, 0, 0}, {110, 60, 0}, {0, 60, 0}};
    ExpectEnds(edit.wire, {outer[0], outer[1], outer[2], outer[3], {5, 5, 0}, {105, 5, 0}, {105, 55, 0}, {5, 55, 0}});
  }
}

// What it found would forbid the change, or stay behind in the document.
TEST(DimensionedDrawings, AreUpdatedWithNothingLookedFor) {
  for (const auto type : {GeometricFindRelationshipTypeSymmetric, GeometricFindRelationshipTypeLiesOnAxis}) {
    SCOPED_TRACE(type);
    DimensionedEdit edit(MakeFrames);
    // Everything of the given type is to be looked for. Around the middle plane the frames are
    // symmetric, so a find would have plenty to report, and a change on one side only contradicts
    // it.
    LookForAll(edit.part, type);
    const int middle = VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0});
    // The plane at x = 50 is added to the body before it is referred to as a symmetry plane. It
    // runs through the middle of both frames.
    edit.part.Call(slot::GeometryAddToBody, middle, edit.wire, 0LL);
    edit.part.Call(slot::SetSymmetryPlanes, Array<int>{edit.part.Call(slot::CreateReference, middle, 0)});
    const int width = edit.Relate({RelationTypeDistance, {{0, 30, 0}, {5, 30, 0}}});
    edit.part.Call(slot::RelationSetValue, width, 8.0);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
    // The told distance and nothing else. Relations that an update had found for itself would be
    // counted here and stay with the part.
    EXPECT_EQ(1, edit.part.Call(slot::GetRelationCount));
  }
}

// Its sides turn for the new value, and no eye gets a radius that nobody has told, unless they cannot turn.
TEST(DimensionedDrawings, KeepTheEyesOfALeverInAnUpdate) {
  // The last case holds the angle between the sides. They then cannot turn, and their sine of 0.1
  // stays. With the large radius at 18 the small one has to be 18 - 0.1 * 100 = 8, which puts the
  // end of the upper side at {100.8, 8 * cosine, 0}.
  const Held angle{RelationTypeAngle, {{51.5, -15 * kLeverCosine, 0}, {51.5, 15 * kLeverCosine, 0}}};
  // In the other cases the told value shows at its own end only: a radius of 24 at -24, one of 12
  // at 112, and a distance of 120 at 120 + 10 = 130. The second place in each list shows that the
  // other eye has kept its radius.
  const struct {
    Held told;
    double value;
    std::vector<Vec3> places;  // on both eyes
    std::vector<Held> held = {};
  } cases[] = {{kLever[0], 24, {{-24, 0, 0}, {110, 0, 0}}},
               {kLever[1], 12, {{-20, 0, 0}, {112, 0, 0}}},
               {kLever[2], 120, {{-20, 0, 0}, {130, 0, 0}}},
               {kLever[0], 18, {{1.8, 18 * kLeverCosine, 0}, {100.8, 8 * kLeverCosine, 0}}, {angle}}};
  for (const auto& c : cases) {
    DimensionedEdit edit(MakeLever);
    edit.KeepRoundCorners();
    // The flag makes this hold the centre of the large eye and not its circle. The radius can then
    // still be told, and the positions expected below count from a centre at the origin.
    edit.Relate({RelationTypeFixed, {{-20, 0, 0}}, true});
    for (const Held& held : c.held) edit.Relate(held);
    edit.part.Call(slot::RelationSetValue, edit.Relate(c.told), c.value);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << edit.part.Result();
    for (const Vec3& place : c.places) EXPECT_NO_THROW(edit.At(place)) << c.value << Dump(edit.wire);
  }
}

// Both bores stay where they can, but not when a side gets another length. Eyes that are free get another radius, too.
TEST(DimensionedDrawings, PartTheEyesOfALeverForALongerSide) {
  // Both bores lie in the eyes and are concentric with them. A longer side can be had only by
  // larger radii or by eyes that are farther apart, and which of the two happens depends on
  // whether the joints are kept smooth by a find.
  for (const bool isRoundnessKept : {true, false}) {
    DimensionedEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawLever(builder);
      DrawHole(builder, {0, 0, 0}, 8);
      DrawHole(builder, {100, 0, 0}, 5);
      return builder.Commit();
    });
    if (isRoundnessKept) edit.KeepRoundCorners();
    edit.Relate({RelationTypeConcentric, {{-20, 0, 0}, {-8, 0, 0}}});
    edit.Relate({RelationTypeConcentric, {{110, 0, 0}, {95, 0, 0}}});
    const int length = edit.Relate({RelationTypeLength, {{51.5, 15 * kLeverCosine, 0}}});
    // A side that touches both eyes is shorter than the distance of their centres: its square is
    // that of the distance less that of the difference in radius, 10. This is the length for
    // centres that are 120 apart, with both radii kept.
    edit.part.Call(slot::RelationSetValue, length, std::sqrt(120 * 120 - 10 * 10));
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << edit.part.Result();
    // Without the find the radii are free, so no single shape can be expected. Only the status of
    // the update is checked in that case.
    if (!isRoundnessKept) continue;
    for (const double x : {-20, -8, 115, 130}) EXPECT_NO_THROW(edit.At({x, 0, 0})) << x << Dump(edit.wire);
  }
}

// Those beside it keep their lengths, and turn. The base stays level whichever side is driven, also an upright one.
TEST(DimensionedDrawings, KeepTheBaseOfATriangleOfLengths) {
  // Builds a triangle with all three lengths told, changes one, and compares the tip with what the
  // lengths demand. A triangle of three lengths could still turn about its fixed corner, so the
  // level base is a demand of the test and not of the relations.
  const auto drive = [&](double top, int driven, double value) {
    DimensionedEdit edit([=] { return MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {top, 40, 0}}, true); });
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    edit.Relate({RelationTypeFixed, {{0, 0, 0}}});
    const Vec3 sides[] = {{50, 0, 0}, {top / 2, 20, 0}, {50 + top / 2, 20, 0}};
    int relations[3];
    for (int i = 0; i < 3; ++i) relations[i] = edit.Relate({RelationTypeLength, {sides[i]}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(relations[driven], value));
    double lengths[] = {100, std::hypot(top, 40), std::hypot(100 - top, 40)};
    lengths[driven] = value;
    const auto& [base, left, right] = lengths;
    // The foot of the tip on the base, from the law of cosines. With the base at 110 and both
    // other sides at 64.03 it is 55. With the left side at 45 and the right one at 107.7 over a
    // base of 100 it is 2.125. The upright side thus no longer stands quite upright, but the base
    // stays level.
    const double x = (left * left - right * right + base * base) / (2 * base);
    ExpectEnds(edit.wire, {{0, 0, 0}, {base, 0, 0}, {x, std::sqrt(left * left - x * x), 0}});
  };
  drive(50, 0, 110);
  drive(50, 1, 70);
  drive(50, 2, 70);
  drive(0, 1, 45);
}

// All that contradicts a drag at once, and only where the host wants it.
TEST(DimensionedDrawings, LetGoWhatWasFound) {
  // In each case the fixed corners and edges leave no room for what was found, once the last
  // corner is pulled. The box would lose its right angles or its locked directions, and the arch
  // the smooth joint at its right wall.
  const auto makeBox = [] { return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 70, 0}}, {{0, 70, 0}}, {{0, 0, 0}}}); };
  const auto makeArch = [] {
    return DrawWire({0, 0, 0}, {{{60, 0, 0}}, {{60, 70, 0}}, {{0, 70, 0}, {{30, 70, 0}}}, {{0, 0, 0}}});
  };
  const struct {
    const char* what;
    int (*draw)();
    GeometricFindRelationshipType found;
    OrthoLockingMode lock;
    std::vector<Vec3> fixed;
    Vec3 dragged, step;
  } cases[] = {
      {"square corners",
       makeBox,
       GeometricFindRelationshipTypePerpendicular,
       OrthoLockingModeOff,
       {{0, 0, 0}, {60, 0, 0}, {0, 70, 0}},
       {60, 70, 0},
       {5, 0, 0}},
      {"smooth joints",
       makeArch,
       GeometricFindRelationshipTypeTangentAtEdge,
       OrthoLockingModeOff,
       {{30, 100, 0}, {60, 70, 0}, {0, 70, 0}},
       {60, 0, 0},
       {5, 0, 0}},
      {"locked directions",
       makeBox,
       GeometricFindRelationshipTypeTangentAtEdge,
       OrthoLockingModeLocalXYZRelationshipBased,
       {{0, 0, 0}, {60, 0, 0}, {0, 70, 0}},
       {60, 70, 0},
       {5, 5, 0}},
  };
  for (const auto& c : cases) {
    for (const bool relaxes : {false, true}) {
      SCOPED_TRACE(c.what);
      DimensionedEdit edit(c.draw, {}, ProfileSolverType2D);
      edit.LookFor(c.found);
      edit.part.Call(slot::SetOrthoLockingMode, c.lock);
      // With the mode off the found relations count as much as the told ones, and the drag has to
      // fail. With it on, only the found ones may be given up, while those that are told as fixed
      // go on holding.
      edit.part.Call(slot::SetConfigureAutoRelaxMode, relaxes ? AutoRelaxModeFoundOnly : AutoRelaxModeOff);
      for (const Vec3& place : c.fixed) edit.Relate({RelationTypeFixed, {place}});
      const UpdateStatus status = edit.Drag(edit.At(c.dragged), c.step);
      EXPECT_EQ(relaxes ? UpdateStatusModelChanged : UpdateStatusNotSolved, status) << edit.part.Result();
      if (relaxes) {
        EXPECT_NO_THROW(VertexAt(edit.wire, c.dragged + c.step)) << Dump(edit.wire);
      }
      for (int i = 0; i < edit.part.Call(slot::GetRelationCount); ++i) {
        const int relation = edit.part.Call(slot::GetRelation, i),
                  found = edit.part.Call(slot::ObjectGetFoundData, relation);
        // Relations without found data were told by the test, so they are left out. When nothing
        // may be relaxed there is nothing to compare either.
        if (!relaxes || !found) continue;
        // The state says whether the solve went on applying what it had found. It is compared with
        // the geometry itself: what is marked as kept has to be satisfied, and what is marked
        // otherwise has to be broken in fact.
        const bool isKept = edit.part.Call(slot::FoundDataGetState, found) == FoundDataStateApply;
        EXPECT_EQ(isKept, edit.part.Call(slot::ObjectIsSatisfied, relation)) << "the host is told what was let go";
      }
    }
  }
}

// Where the two touch changes as one of them is dragged.
TEST(DimensionedDrawings, KeepAnEllipseOnItsLine) {
  // The ellipse is 40 wide and 20 high about {50, 10, 0}, so its lowest point touches the line at
  // {50, 0, 0}. First the ellipse is pulled and the line has to follow, and then the line is
  // pulled and the ellipse has to.
  const auto draw = [] {
    NetBuilder builder(BX::BodyType::Wire);
    builder.Straight({0, 0, 0}, {100, 0, 0});
    const kernel::Frame frame({50, 10, 0}, {0, 0, 1}, {1, 0, 0});
    builder.Along(kernel::MakeEllipse(frame, 20, 10), {0, 2 * std::numbers::pi});
    return builder.Commit();
  };
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SCOPED_TRACE(algorithm);
    DimensionedEdit edit(draw);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int relation = edit.Relate({RelationTypeTangent, {{10, 0, 0}, {30, 10, 0}}}), ellipse = edit.At({30, 10, 0});
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({30, 10, 0}, {5, 6, 0})) << edit.part.Result();
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, relation)) << Dump(edit.wire);
    edit.Finish();

    const auto getCentre = [&] {
      VOVERAD019::GeometryDefinition shape;
      VOVERAD019::BXUtils().EntityGetGeometryDefinition(ellipse, shape);
      return shape.position;
    };
    const VOVERAD019::Vec before = getCentre();
    // After the first drag by {5, 6, 0} the line lies at a height of 6, so that is where it is
    // taken up. Its step of 5 straight up has to arrive at the ellipse as the same step, without a
    // shift along the line or a turn.
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({10, 6, 0}, {0, 5, 0})) << edit.part.Result();
    EXPECT_LT((getCentre() - before - VOVERAD019::Vec(0, 5, 0)).Length(), 1e-4) << "it goes straight with its line";
  }
}

// A ring, a free curve 17 above it, an ellipse 24 beside it, and another one on that; far off a curve that ends 20 from
// the ring.
TEST(DimensionedDrawings, HoldBetweenCurvesWhereTheyComeNearest) {
  // The free curves are told by four control points and pass through a weighted mean of these,
  // with 1, 3, 3 and 1 over 8. The upper one has its middle at a height of (30 + 66 + 66 + 30) / 8
  // = 24. The second ellipse ends below at 8 - 3 = 5, where the first one ends above, so they
  // touch.
  const auto draw = [] {
    NetBuilder builder(BX::BodyType::Wire);
    DrawHole(builder, {0, 0, 0}, 7);
    DrawFreeCurve(builder, {{{-15, 30, 0}, {-5, 22, 0}, {5, 22, 0}, {15, 30, 0}}});
    for (const auto& [y, height] : {std::pair(0.0, 5.0), {8.0, 3.0}}) {
      const kernel::Frame frame({40, y, 0}, {0, 0, 1}, {1, 0, 0});
      builder.Along(kernel::MakeEllipse(frame, 9, height), {0, 2 * std::numbers::pi});
    }
    DrawFreeCurve(builder, {{{0, -27, 0}, {0, -40, 0}, {10, -50, 0}, {30, -50, 0}}});
    return builder.Commit();
  };
  // Places to pick the curves by, not the points where they come nearest. The lower curve is
  // picked at its middle {7.5, -43.375, 0}, while its distance to the ring counts from its end at
  // {0, -27, 0}.
  const Vec3 ring{-7, 0, 0}, curve{0, 24, 0}, ellipse{31, 0, 0}, upper{40, 11, 0}, below{7.5, -43.375, 0};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& [other, gap] : {std::pair(curve, 17.0), {ellipse, 24.0}, {below, 20.0}}) {
      DimensionedEdit edit(draw);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int distance = edit.Relate({RelationTypeDistance, {ring, other}});
      // The measured values are 24 - 7 = 17 for the upper curve, 31 - 7 = 24 for the ellipse and
      // 27 - 7 = 20 for the end of the lower curve. The last one is at an end, where the shortest
      // way need not be square to the curve.
      EXPECT_NEAR(gap, edit.part.Call(slot::RelationGetValue, distance), 1e-6);
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(distance, gap + 3)) << algorithm;
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, distance)) << algorithm;
    }
    DimensionedEdit edit(draw);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int contact = edit.Relate({RelationTypeTangent, {ellipse, upper}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(upper, {5, 4, 0})) << algorithm;
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, contact)) << algorithm;
  }
}

// Where they come nearest says little of how near that is: the distance counts.
TEST(DimensionedDrawings, DriveEllipsesApart) {
  // One ellipse ends at 9 and the other begins at 30 - 6 = 24, so their gap is 15 and is driven to
  // 15.5. The outer tips serve to pick them and lie away from the gap. As little as half a unit
  // can be made up by a small slip aside, which changes the nearest points much more than the
  // distance.
  const Vec3 left{-9, 0, 0}, right{36, 0, 0};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      for (const auto& [x, width, height] : {std::tuple(0.0, 9.0, 5.0), {30.0, 6.0, 3.0}}) {
        const kernel::Frame frame({x, 0, 0}, {0, 0, 1}, {1, 0, 0});
        builder.Along(kernel::MakeEllipse(frame, width, height), {0, 2 * std::numbers::pi});
      }
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int distance = edit.Relate({RelationTypeDistance, {left, right}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(distance, 15.5)) << algorithm;
  }
}

// Where an arc goes on in a free curve, also when their joint itself is dragged, or the other end of the arc.
TEST(DimensionedDrawings, StaySmoothWhereAFreeCurveBegins) {
  // The quarter arc about {20, 0, 0} reaches the joint going upright, and the first control step
  // of the curve, from {40, 0, 0} to {40, 15, 0}, is upright too. When the joint is pulled, both
  // edges get a new end at once and have to agree on a new direction.
  const Vec3 start{20, -20, 0}, joint{40, 0, 0};
  for (const Vec3& dragged : {start, joint}) {
    DimensionedEdit edit([&] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawPieces(builder, start, {{joint, {{20, 0, 0}}}});
      DrawFreeCurve(builder, {{joint, {40, 15, 0}, {50, 30, 0}, {65, 30, 0}}});
      return builder.Commit();
    });
    edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
    const int corner = edit.At(joint);
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(dragged, {2, -3, 0})) << dragged.x;
    EXPECT_TRUE(edit.IsSmoothAt(corner)) << dragged.x;
  }
}

// With either algorithm, and also where relations hold the ends of an arc.
TEST(DimensionedDrawings, StaySmoothAtTheirRoundCorners) {
  // Nothing told here speaks of smoothness. The test runs with and without a find for tangents,
  // and in both the arcs have to stay smooth. A drag must thus not break such a joint just because
  // no relation was there to hold it.
  const Held length{RelationTypeLength, {{15, 0, 0}}};
  const struct {
    const char* what;
    int (*draw)();
    std::vector<Held> held;
    Vec3 dragged, step;
  } cases[] = {
      {"width", MakeSlab, {{RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}}}, {100, 30, 0}, {6, 0, 0}},
      {"length of the other line", MakeBend, {length}, {50, 50, 0}, {-3, -1, 0}},
      {"both ends of the arc", MakeBend, {length, {RelationTypeLength, {{50, 35, 0}}}}, {50, 50, 0}, {-3, -1, 0}},
      {"line behind the next corner",
       [] {
         return DrawWire({0, 0, 0}, {{{30, 0, 0}}, {{50, 20, 0}, {{30, 20, 0}}}, {{50, 50, 0}}, {{0, 70, 0}}});
       },
       {length},
       {25, 60, 0},
       {3, 4, 0}},
      {"side of a slot", MakeSlot, {}, {30, 0, 0}, {-4, 3, 0}},
      {"flank of a lever", MakeLever, {}, {51.5, -15 * kLeverCosine, 0}, {-4, 3, 0}},
      {"line before the arc", MakeBend, {{RelationTypeDistance, {{0, 0, 0}, {50, 20, 0}}}}, {15, 0, 0}, {0, 5, 0}},
  };
  for (const auto& c : cases) {
    for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      for (const bool areFound : {false, true}) {
        SCOPED_TRACE(c.what + std::to_string(algorithm) + (areFound ? " found" : ""));
        DimensionedEdit edit(c.draw);
        edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
        if (areFound) edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
        std::vector<int> relations;
        for (const Held& held : c.held) relations.push_back(edit.Relate(held));
        EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(c.dragged, c.step)) << edit.part.Result();
        for (const int relation : relations) EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, relation));
        VOVERAD019::BXUtils kernel;
        for (const int corner : VOVERAD019::QORBody::FromTag(edit.wire).GetVertices(Version{})) {
          const auto isArc = [&](int edge) {
            return kernel.EntityGetGeometryClass(edge) == VOVERAD019::EntityClass::Circle;
          };
          // Only joints with an arc are asked. Others, such as the one at {50, 50, 0} between two
          // lines, are true corners and would fail. In these drawings each arc has an edge at
          // either end, so no open end is tested by mistake.
          if (std::ranges::none_of(kernel.VertexGetOrientedEdges(corner), isArc)) continue;
          EXPECT_TRUE(edit.IsSmoothAt(corner)) << Dump(edit.wire);
        }
      }
    }
  }
}

// Where the host holds a side of a round end, the other one goes for both, or all goes along as a whole.
TEST(DimensionedDrawings, StaySmoothBesideAHeldSide) {
  // A step of zero serves as the mark for a case in which the radius is driven instead of the arc
  // dragged, so it must not stand for a real drag. One rule forbids the side any movement, while
  // the other one only forbids it to turn.
  const Vec3 slot{30, 0, 0}, lever{51.5, -15 * kLeverCosine, 0}, stays{};
  const struct {
    const char* what;
    int (*draw)();
    Vec3 side, arc, step;  // no step: the arc gets a larger radius, and the side stays
    RuleType rule;
  } cases[] = {
      {"a wider slot", MakeSlot, slot, {70, 10, 0}, stays, RuleTypeDoNotMove},
      {"a larger eye", MakeLever, lever, {-20, 0, 0}, stays, RuleTypeDoNotMove},
      {"a larger small eye", MakeLever, lever, {110, 0, 0}, stays, RuleTypeDoNotMove},
      {"the end of a slot aside", MakeSlot, slot, {70, 10, 0}, {0, 5, 0}, RuleTypeDoNotRotate},
      {"an eye aside", MakeLever, lever, {110, 0, 0}, {0, 5, 0}, RuleTypeDoNotRotate},
  };
  VOVERAD019::BXUtils kernel;
  for (const auto& c : cases) {
    for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      SCOPED_TRACE(c.what + std::to_string(algorithm));
      DimensionedEdit edit(c.draw);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int side = edit.At(c.side), arc = edit.At(c.arc);
      edit.part.Call(slot::CreateRule, c.rule, edit.part.Call(slot::CreateReference, side, 0), nullptr);
      VOVERAD019::GeometryDefinition before, after;
      kernel.EntityGetGeometryDefinition(side, before);
      if (c.step == stays) {
        const int radius = edit.Relate({RelationTypeRadius, {c.arc}});
        // One more than what is there, so the same lines serve for ends of 10 and of 20. Half a
        // slot that grows from 10 to 11 beside a held side has to move its other side by 2.
        const double value = edit.part.Call(slot::RelationGetValue, radius) + 1;
        EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(radius, value)) << edit.part.Result();
      } else {
        EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(arc, c.step)) << edit.part.Result();
      }
      kernel.EntityGetGeometryDefinition(side, after);
      // The direction of the side has to stay under either rule. Only where it may not move at all
      // is its place compared as well.
      EXPECT_TRUE(AreDirsParallel(before.axis, after.axis)) << Dump(edit.wire);
      if (c.step == stays) {
        // Measured to the old line and not to the old point. The position that describes a line
        // may slide along it when its ends change, and that is no movement of the side.
        EXPECT_NEAR(0, DistancePointToLine(after.position, before.position, before.axis), 1e-6);
      }
      for (const int corner : VOVERAD019::QORBody::FromTag(edit.wire).GetVertices(Version{})) {
        EXPECT_TRUE(edit.IsSmoothAt(corner)) << Dump(edit.wire);
      }
    }
  }
}

// The curve follows its ends.
TEST(DimensionedDrawings, StaySmoothBesideAFreeCurve) {
  // The line and the curve meet upright at {0, 30, 0}. Pulling the joint to {3, 32, 0} turns the
  // line, since its other end stays at the origin, so the curve has to begin in the new direction
  // although its far end keeps its place.
  DimensionedEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    builder.Straight({0, 0, 0}, {0, 30, 0});
    DrawFreeCurve(builder, {{{0, 30, 0}, {0, 45, 0}, {20, 50, 0}, {50, 50, 0}}});
    return builder.Commit();
  });
  edit.KeepRoundCorners();
  EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({0, 30, 0}, {3, 2, 0})) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {3, 32, 0}, {50, 50, 0}});
  EXPECT_TRUE(edit.IsSmoothAt(VertexAt(edit.wire, {3, 32, 0})));
}

// It bends, and runs on as the relation asks.
TEST(DimensionedDrawings, StaySmoothWhereTheOpenEndOfAFreeCurveIsDragged) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SCOPED_TRACE(algorithm);
    DimensionedEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      builder.Straight({0, 0, 0}, {0, 30, 0});
      DrawFreeCurve(builder, {{{0, 30, 0}, {0, 45, 0}, {20, 50, 0}, {50, 50, 0}}});
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The curve is found over the joint, as the other edge beside the line. The joint is kept as a
    // tag for the check after the drag.
    const int line = EdgeAt(edit.wire, {0, 15, 0}), joint = VertexAt(edit.wire, {0, 30, 0});
    Array<int> edges;
    for (const int edge : {line, VOVERAD019::BXUtils().VertexGetOtherEdges(line, joint).at(0)})
      edges.Add(edit.part.Call(slot::CreateReference, edge, 0));
    edit.part.Call(slot::CreateRelation, RelationTypeTangent, edges);
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({50, 50, 0}, {3, 5, 0})) << edit.part.Result();
    // The open end has to arrive at the whole step. The call throws if there is no corner, so the
    // result is not needed.
    VertexAt(edit.wire, {53, 55, 0});
    EXPECT_TRUE(edit.IsSmoothAt(joint));
  }
}

// The one corner of each goes along, and draws at nothing.
TEST(DimensionedDrawings, LeaveWholeCirclesInTheirPlaces) {
  const Vec3 centres[] = {{0, 0, 0}, {30, 4, 0}};
  DimensionedEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    // The circles have radii of 5 and 8 and are told to have equal ones. Nothing prefers either,
    // so both come to the mean of 6.5.
    for (const auto& [centre, radius] : {std::pair(Vec3{0, 0, 0}, 5.0), {{30, 4, 0}, 8.0}}) {
      // The ring is first made without a corner. Its start and end are then set to the number that
      // the next vertex will get, so the vertex has to be added directly after and before any
      // other. The result is a whole circle that has one corner, at its right.
      auto& edge = builder.net.edges[builder.Ring(centre, radius).edge];
      edge.start = edge.end = static_cast<int>(builder.net.vertices.size());
      builder.net.vertices.push_back({.point = centre + Vec3{radius, 0, 0}});
    }
    builder.Straight({-20, -20, 0}, {-20, 40, 0});
    return builder.Commit();
  });
  edit.Relate({RelationTypeEqualRadius, {{0, -5, 0}, {30, -4, 0}}});
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
  for (const Vec3& centre : centres) {
    VOVERAD019::GeometryDefinition circle;
    // The edge is looked for 6.5 below the old centre, which already asks for the new radius and
    // for a centre that has not moved. The comparison after it is for the finer tolerance.
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(EdgeAt(edit.wire, centre - Vec3{0, 6.5, 0}), circle);
    EXPECT_NEAR(0, Length(Vec3{circle.position.x, circle.position.y, 0} - centre), 1e-7);
  }
}

// A wall of 5 that is bent once. Its corners have one axis.
struct BentWall : DimensionedEdit {
  // The holes are drawn into the same wire as the wall, each with a radius of 1. The relation
  // between the two round corners is added once the base has drawn them, so each test that uses
  // this starts with it in place.
  explicit BentWall(ConfigureAlgorithm algorithm, const std::vector<Vec3>& holes = {})
      : DimensionedEdit([&] {
          NetBuilder builder(BX::BodyType::Wire);
          // The outer corner has a radius of 8 and the inner one of 3, both about {8, 8, 0}, and
          // the legs are 5 thick. The inner corner is drawn clockwise, as the outline comes back
          // along the inside.
          DrawPieces(builder, {0, 60, 0},
                     {{{0, 8, 0}},
                      {{8, 0, 0}, {{8, 8, 0}}},
                      {{70, 0, 0}},
                      {{70, 5, 0}},
                      {{8, 5, 0}},
                      {{5, 8, 0}, {{8, 8, 0}}, -1},
                      {{5, 60, 0}},
                      {{0, 60, 0}}});
          for (const Vec3& hole : holes) DrawHole(builder, hole, 1);
          return builder.Commit();
        }) {
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    // Places on the middle of the two arcs, at 45 degrees from their common centre: about 2.34 for
    // the outer one and 5.88 for the inner one.
    const double slant = std::sqrt(0.5), outer = 8 - 8 * slant, inner = 8 - 3 * slant;
    Relate({RelationTypeConcentric, {{outer, outer, 0}, {inner, inner, 0}}});
  }
};

// It gets as thick all round: no side leans, though nobody has said that they are parallel.
TEST(DimensionedDrawings, DragAWallBesideConcentricCorners) {
  // The inner side of the lower leg goes from 5 to 6 while the outer side is fixed. The common
  // centre stays at {8, 8, 0}, so the inner corner shrinks from 3 to 2, and the inner side of the
  // other leg has to come to 6 as well to touch it.
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    BentWall edit(algorithm);
    edit.Relate({RelationTypeFixed, {{40, 0, 0}}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({40, 5, 0}), {0, 1, 0}));
    ExpectEnds(edit.wire, {{0, 60, 0}, {0, 8, 0}, {8, 0, 0}, {70, 0, 0}, {70, 6, 0}, {8, 6, 0}, {6, 8, 0}, {6, 60, 0}});
  }
}

// A hole has its distances from both legs. That holds neither of them beside the other, so the dragged leg goes along
// as thick as it is.
TEST(DimensionedDrawings, DragAWallWhoseHoleIsTiedToAFixedSideAcross) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // The hole is in the middle of the lower leg, 60 from the left side and 2.5 from the bottom.
    // Only the left side is fixed.
    BentWall edit(algorithm, {{60, 2.5, 0}});
    edit.Relate({RelationTypeFixed, {{0, 40, 0}}});
    for (const Vec3& side : {Vec3{0, 40, 0}, {40, 0, 0}})
      edit.Relate({RelationTypeDistance, {{60, 1.5, 0}, side}, true});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({40, 5, 0}), {0, 1, 0}));
    // The bottom has gone up by 1 together with the dragged side, so the leg is still 5 thick. The
    // hole follows the bottom by its distance.
    EXPECT_NE(0, edit.At({40, 1, 0})) << algorithm;
  }
}

// The distance runs aslant: the side shifts, and does not lean or slip along itself.
TEST(DimensionedDrawings, ShiftASideBetweenRoundCornersByTheDistanceOfItsMiddle) {
  const std::pair<ConfigureAlgorithm, ProfileSolverType> solvers[] = {{ConfigureAlgorithm1, ProfileSolverType3D},
                                                                      {ConfigureAlgorithm2, ProfileSolverType3D},
                                                                      {ConfigureAlgorithm2, ProfileSolverType2D}};
  const Vec3 side{70, 60, 0}, circle{30, 14, 0};
  // The middle of the top is at {50, 60, 0} and the centre of the hole at {30, 20, 0}, so the
  // square of their distance is 400 + 1600 = 2000. When the hole goes 5 to the right, only 15
  // remain across. The height then has to be 20 plus the root of 1775, about 62.1. The top comes
  // up by that and stays level.
  const struct {
    Vec3 dragged, way;
    double height;
  } cases[] = {{side, {0, 5, 0}, 65}, {circle, {5, 0, 0}, 20 + std::sqrt(2000 - 15 * 15)}};
  for (const auto& [algorithm, solver] : solvers) {
    for (const auto& c : cases) {
      DimensionedEdit edit(
          [] {
            NetBuilder builder(BX::BodyType::Wire);
            DrawPieces(builder, {0, 0, 0},
                       {{{100, 0, 0}},
                        {{100, 52, 0}},
                        {{92, 60, 0}, {{92, 52, 0}}},
                        {{8, 60, 0}},
                        {{0, 52, 0}, {{8, 52, 0}}},
                        {{0, 0, 0}}});
            DrawHole(builder, {30, 20, 0}, 6);
            return builder.Commit();
          },
          {}, solver);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      edit.TieMiddle(side, circle);
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At(c.dragged), c.way)) << algorithm << ' ' << solver;
      // The four ends of the round corners, 8 in from each side and 8 below the top. A top that
      // leaned or slid along itself would put at least one of them elsewhere.
      for (const Vec3& joint :
           {Vec3{8, c.height, 0}, {92, c.height, 0}, {0, c.height - 8, 0}, {100, c.height - 8, 0}}) {
        EXPECT_NO_THROW(VertexAt(edit.wire, joint)) << algorithm << ' ' << solver << Dump(edit.wire);
      }
    }
  }
}

// Less would move if they leaned.
TEST(DimensionedDrawings, StaySquareWhereTheMiddleOfASideKeepsItsDistance) {
  // The middle of the bottom is tied to the centre of the upper left corner, {5, 55, 0}. The three
  // edits lengthen the left side, pull the top, or pull the bottom itself. In each of them a
  // slight lean of the sides would fulfil the tie with less movement.
  const double inset = 5 - 5 * std::sqrt(0.5);
  const Vec3 left{0, 30, 0}, lower{30, 0, 0}, rounded{inset, 60 - inset, 0};
  const struct {
    const char* name;
    ConfigureAlgorithm algorithm;
    std::function<UpdateStatus(DimensionedEdit&)> edit;
  } cases[] = {
      {"a longer side", ConfigureAlgorithm1,
       [&](DimensionedEdit& edit) {
         return edit.Drive(edit.Relate({RelationTypeLength, {left}}), 52);
       }},
      {"the side across", ConfigureAlgorithm2,
       [&](DimensionedEdit& edit) {
         return edit.Drag(edit.At({30, 60, 0}), {0, 5, 0});
       }},
      {"the side itself", ConfigureAlgorithm2,
       [&](DimensionedEdit& edit) {
         return edit.Drag(edit.At(lower), {0, 5, 0});
       }},
  };
  for (const auto& c : cases) {
    DimensionedEdit edit([] {
      return DrawWire({5, 0, 0}, {{{55, 0, 0}},
                                  {{60, 5, 0}, {{55, 5, 0}}},
                                  {{60, 55, 0}},
                                  {{55, 60, 0}, {{55, 55, 0}}},
                                  {{5, 60, 0}},
                                  {{0, 55, 0}, {{5, 55, 0}}},
                                  {{0, 5, 0}},
                                  {{5, 0, 0}, {{5, 5, 0}}}});
    });
    edit.part.Call(slot::SetConfigureAlgorithm, c.algorithm);
    edit.TieMiddle(lower, rounded);
    EXPECT_EQ(UpdateStatusModelChanged, c.edit(edit)) << c.name;
    for (const int edge : VOVERAD019::QORBody::FromTag(edit.wire).GetOwnEdges()) {
      if (VOVERAD019::BXUtils().EntityGetGeometryClass(edge) != VOVERAD019::EntityClass::Line) continue;
      VOVERAD019::Vec from, half, to;
      VOVERAD019::BXUtils().EdgeGetStartMidEndPoints(edge, from, half, to);
      // For a line that runs level or upright one of the two differences is zero, so their product
      // is, too. One test thus serves for sides of both directions, and the arcs are left out
      // before it.
      EXPECT_NEAR(0, (to.x - from.x) * (to.y - from.y), 1e-6) << c.name << Dump(edit.wire);
    }
  }
}

// The middle of its side slips along it, and the circle goes a little with that.
TEST(DimensionedDrawings, KeepTheirSidesWhenACornerBesideATiedMiddleIsToldItsRadius) {
  // The right side ends at 52 below a corner of radius 8, so its middle is at 26. With a radius of
  // 12 it ends at 48 and the middle slips to 24. The sides are expected to stay where they are, so
  // it is the tied circle that gives way.
  const double inset = 8 - 8 * std::sqrt(0.5);
  const Vec3 side{100, 30, 0}, corner{100 - inset, 60 - inset, 0};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawPieces(builder, {0, 0, 0},
                 {{{100, 0, 0}}, {{100, 52, 0}}, {{92, 60, 0}, {{92, 52, 0}}}, {{0, 60, 0}}, {{0, 0, 0}}});
      DrawHole(builder, {30, 30, 0}, 6);
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.TieMiddle(side, {24, 30, 0});
    edit.part.Call(slot::RelationSetValue, edit.Relate({RelationTypeRadius, {corner}}), 12);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << edit.part.Result();
    for (const Vec3& joint : {Vec3{0, 0, 0}, {100, 0, 0}, {100, 48, 0}, {88, 60, 0}, {0, 60, 0}})
      EXPECT_NO_THROW(VertexAt(edit.wire, joint)) << algorithm << Dump(edit.wire);
  }
}

TEST(DimensionedDrawings, KeepTheirSidesWhenAnAcuteCornerIsToldItsRadius) {
  // The corner at {100, 0, 0} is between the level bottom and a side at 45 degrees. The arc begins
  // at the radius times 1 plus the root of 2 from the tip, on both sides. For 8 that is about
  // 19.3, and for 10 about 24.1.
  const auto endsOfArc = [](double radius) {
    const double off = radius * (1 + std::numbers::sqrt2), slant = off * std::sqrt(0.5);
    return std::array{Vec3{100 - off, 0, 0}, Vec3{100 - slant, slant, 0}};
  };
  const std::array before = endsOfArc(8), after = endsOfArc(10);
  // The centre is 8 / sin(22.5 degrees), about 20.9, from the tip, so the arc's nearest point is
  // at 12.9. Taken along the line that halves the angle, this gives the place by which the arc is
  // found.
  const double near = 8 / std::sin(kernel::kPi / 8) - 8;
  const Vec3 corner{100 - near * std::cos(kernel::kPi / 8), near * std::sin(kernel::kPi / 8), 0};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit([&] {
      return DrawWire({0, 0, 0}, {{before[0]}, {before[1], {{before[0].x, 8, 0}}}, {{0, 100, 0}}, {{0, 0, 0}}});
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.part.Call(slot::RelationSetValue, edit.Relate({RelationTypeRadius, {corner}}), 10);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << edit.part.Result();
    // The outer corners of the triangle have to be where they were drawn, and the ends of the arc
    // at the places for a radius of 10. The sides therefore keep their lines, and only the arc's
    // ends slide along them.
    for (const Vec3& joint : {Vec3{0, 0, 0}, after[0], after[1], {0, 100, 0}})
      EXPECT_NO_THROW(VertexAt(edit.wire, joint)) << algorithm << Dump(edit.wire);
  }
}

// Nobody has told either radius: both get one between, however the host asks for it.
TEST(DimensionedDrawings, MakeRoundCornersAlikeByAllOfThem) {
  const double slant = std::sqrt(0.5);
  // The middles of a corner of radius 10 at the lower left and of one of radius 5 at the lower
  // right. Both are expected to come to the mean of 7.5.
  const Vec3 corners[] = {{10 - 10 * slant, 10 - 10 * slant, 0}, {95 + 5 * slant, 5 - 5 * slant, 0}};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isStaged : {false, true}) {
      DimensionedEdit edit([] {
        return DrawWire({10, 0, 0}, {{{95, 0, 0}},
                                     {{100, 5, 0}, {{95, 5, 0}}},
                                     {{100, 60, 0}},
                                     {{0, 60, 0}},
                                     {{0, 10, 0}},
                                     {{10, 0, 0}, {{10, 10, 0}}}});
      });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int arcs[] = {edit.At(corners[0]), edit.At(corners[1])};
      const int alike = edit.Relate({RelationTypeEqualRadius, {corners[0], corners[1]}});
      // Either the relation is handed to an operation as new, or the part is simply updated with
      // it. The host may go either way, and the answer must not depend on it: if the operation
      // took one corner as the leader, the result would be 10 or 5.
      if (isStaged) {
        edit.part.Call(slot::OperationSetNewRelation, alike);
        edit.part.Call(slot::OperationConfigure);
        edit.part.Call(slot::OperationStart);
      }
      EXPECT_EQ(UpdateStatusModelChanged,
                isStaged ? edit.part.Call(slot::OperationUpdate) : edit.part.Call(slot::Update));
      for (const int arc : arcs) EXPECT_NEAR(7.5, VOVERAD019::BXUtils().EntityGetRadius(arc), 1e-6) << algorithm;
    }
  }
}

// The line keeps its distance from the curve, which goes along.
TEST(DimensionedDrawings, KeepADistanceToAFreeCurveWhoseOpenEndIsDragged) {
  // The crown is the middle of the free curve, from its control points: (50 + 180 + 225 + 85) / 8
  // = 67.5 across and (-10 + 24 + 24 - 10) / 8 = 3.5 up. The dragged end is a foot of the curve.
  // Pulling it bends the curve and would change how near it comes to the line, if neither gave
  // way.
  const Vec3 end{50, -10, 0}, line{20, 20, 0}, crown{67.5, 3.5, 0};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      builder.Straight({0, 20, 0}, {40, 20, 0});
      DrawFreeCurve(builder, {{{50, -10, 0}, {60, 8, 0}, {75, 8, 0}, {85, -10, 0}}});
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int distance = edit.Relate({RelationTypeDistance, {line, crown}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane(end, {0.8, 0.6, 0})) << edit.part.Result();
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, distance)) << algorithm;
  }
}

TEST(DimensionedDrawings, GrowBelowAFreeCurve) {
  // Three straight sides stay open at the top and the free curve closes them. It begins upright at
  // {100, 30, 0}, in line with the right side. When the width goes from 100 to 110 the curve has
  // to stretch and still begin upright.
  DimensionedEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    const Vec3 corners[] = {{0, 40, 0}, {0, 0, 0}, {100, 0, 0}, {100, 30, 0}};
    for (int i = 0; i < 3; ++i) builder.Straight(corners[i], corners[i + 1]);
    DrawFreeCurve(builder, {{{100, 30, 0}, {100, 45, 0}, {50, 60, 0}, {0, 40, 0}}});
    return builder.Commit();
  });
  edit.KeepRoundCorners();
  const int joint = VertexAt(edit.wire, {100, 30, 0});
  const int width = edit.Relate({RelationTypeDistance, {{0, 20, 0}, {100, 15, 0}}});
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(width, 110)) << edit.part.Result();
  EXPECT_TRUE(edit.IsSmoothAt(joint));
}

TEST(DimensionedDrawings, KeepTheRadiusOfACorner) {
  // Only the lower right corner has a told radius. With the bottom 2 higher, the lower joints are
  // at a height of 2 on the bottom and of 10 on the sides. Both lower corners have thus risen
  // whole with their radius of 8, rather than grown or shrunk to fill the change.
  DimensionedEdit edit(MakeSlab);
  edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
  const double reach = 8 * std::sqrt(0.5);
  edit.Relate({RelationTypeRadius, {{92 + reach, 8 - reach, 0}}});
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(EdgeAt(edit.wire, {50, 0, 0}), {0, 2, 0})) << edit.part.Result();
  for (const Vec3& joint : {Vec3{8, 2, 0}, {92, 2, 0}, {100, 10, 0}, {0, 10, 0}}) VertexAt(edit.wire, joint);
}

// Driven, and then dragged beside it.
TEST(DimensionedDrawings, KeepTheLengthOfAnArc) {
  // The arc of the bend is 10 pi long, about 31.4, and is driven to 40. Then the free end of the
  // first line is pulled, which must not change that length. Whether the joints are also found to
  // be smooth decides how the arc may get longer.
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool areSmooth : {false, true}) {
      SCOPED_TRACE(std::to_string(algorithm) + (areSmooth ? " smooth" : ""));
      DimensionedEdit edit(MakeBend);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      if (areSmooth) edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
      const int arc = EdgeAt(edit.wire, kOnBend), first = VertexAt(edit.wire, {0, 0, 0});
      const int relation = edit.Relate({RelationTypeLength, {kOnBend}});
      // Takes the status of the solve that has just run and measures the arc itself, rather than
      // asking whether the relation is satisfied. The arc is known by its tag, as its place
      // changes in both solves.
      const auto expectLength = [&](UpdateStatus status) {
        double length = 0;
        EXPECT_EQ(UpdateStatusModelChanged, status) << edit.part.Result();
        EXPECT_TRUE(VOVERAD019::BXUtils().EdgeGetLength(arc, length));
        EXPECT_NEAR(40, length, 1e-7) << Dump(edit.wire);
      };
      expectLength(edit.Drive(relation, 40));
      edit.part.Call(slot::OperationEnd);
      edit.part.Call(slot::OperationClear);
      // Driving the length may have moved the first corner, and the drag has to take hold of it
      // where it lies now.
      const auto start = VOVERAD019::BXUtils().VertexGetPosition(first);
      expectLength(edit.DragInPlane({start.x, start.y, start.z}, {3, 2, 0}));
    }
  }
}

TEST(DimensionedDrawings, GrowBesideARoundCorner) {
  // The line goes from 30 to 35. Its right end joins the round corner at {30, 0, 0} and stays with
  // it, so the free end makes the whole way to -5.
  DimensionedEdit edit(MakeBend);
  edit.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  const int length = edit.Relate({RelationTypeDistance, {{0, 0, 0}, {30, 0, 0}}});
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(length, 35)) << edit.part.Result();
  ExpectEnds(edit.wire, {{-5, 0, 0}, {30, 0, 0}, {50, 20, 0}, {50, 50, 0}});
}

// Its ends follow, as they run smoothly into the side.
TEST(DimensionedDrawings, GrowBetweenRoundEnds) {
  // The lower side is driven from 60 to 66 and grows by 3 at each end. Nothing is told about the
  // upper side, yet it has to reach from -3 to 63 as well, or the half circles would no longer run
  // smoothly into both.
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    DimensionedEdit edit(MakeSlot);
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.KeepRoundCorners();
    const int length = edit.Relate({RelationTypeLength, {{30, 0, 0}}});
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(length, 66)) << edit.part.Result();
    ExpectEnds(edit.wire, {{-3, 0, 0}, {63, 0, 0}, {63, 20, 0}, {-3, 20, 0}});
  }
}

// An update that is about them is refused, and what is dragged leaves them as they are.
TEST(DimensionedDrawings, AreDraggedBesideWhatCannotHoldInTheirOutline) {
  // None of the relations can hold without the outline falling together: opposite sides on one
  // line, the centre of a corner on the far side, or both ends of a side in one point. They are
  // told all the same and stay open during the drag.
  const Vec3 bottom{50, 0, 0}, right{100, 30, 0}, top{50, 60, 0}, left{0, 30, 0};
  const double in = 8 - 8 * std::sqrt(0.5);
  const Vec3 bend{in, in, 0};
  const Held cases[] = {{RelationTypeCoincident, {bottom, top}},
                        {RelationTypeCoincident, {bend, top}, true},
                        {RelationTypeCoincident, {{0, 8, 0}, {0, 52, 0}}}};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const Held& impossible : cases) {
      SCOPED_TRACE(testing::Message() << impossible.type << ", algorithm " << algorithm);
      DimensionedEdit edit(MakeSlab);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int open = edit.Relate(impossible);
      // An update is asked to fulfil what was told, so it must not report a change here. The drag
      // that follows is about something else and has to succeed in spite of it.
      EXPECT_NE(UpdateStatusModelChanged, edit.part.Call(slot::Update));
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At(right), {3, 0, 0})) << edit.part.Result();
      // Only the right side has moved, by 3. A drag that had tried to bring the open relation a
      // little nearer would have shifted the bottom, the top, the left side or the round corner.
      for (const Vec3& place : {bottom, top, left, bend, right + Vec3{3, 0, 0}}) EXPECT_NO_THROW(edit.At(place));
      EXPECT_FALSE(edit.part.Call(slot::ObjectIsSatisfied, open));
      edit.Finish();
      edit.Relate({RelationTypeFixed, {left}});
      // The side is now both fixed and dragged, so this one has to fail. It shows that letting an
      // open relation be does not turn into letting every contradiction be.
      EXPECT_NE(UpdateStatusModelChanged, edit.Drag(edit.At(left), {-3, 0, 0})) << "for another reason";
    }
  }
}

// The end that would have to move is dragged, by the way or straight to its place. What refused the length has gone.
TEST(DimensionedDrawings, AreDraggedAsIfNothingWereOpen) {
  // The three states are a triangle whose base has no told length, one with a told length that has
  // not been tried, and one for which an update has already refused it. The drag has to give the
  // same figure for all of them.
  enum class Length { NotTold, Told, Refused };
  // Once straight to the place, and once by way of a point far below the base. Steps count from
  // the start of the drag, so both end at {4, 3, 0} and must leave the same wire.
  const std::vector<Vec3> ways[] = {{{4, 3, 0}}, {{60, -50, 0}, {4, 3, 0}}};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // Filled by the first run of each algorithm, in which no length is told, and compared with the
    // runs after it. The two algorithms are not compared with each other.
    std::string expected;
    for (const Length told : {Length::NotTold, Length::Told, Length::Refused}) {
      for (const auto& steps : ways) {
        SCOPED_TRACE(testing::Message() << "algorithm " << algorithm << ", length " << int(told) << ", steps "
                                        << steps.size());
        DimensionedEdit edit(MakeTriangle);
        edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
        edit.Relate({RelationTypeFixed, {{0, 0, 0}}});
        int length = 0;
        if (told != Length::NotTold) {
          const int fixed = edit.Relate({RelationTypeFixed, {{100, 0, 0}}});
          length = edit.Relate({RelationTypeLength, {{50, 0, 0}}});
          // The base is 100 long and both its ends are fixed at this moment, so 150 cannot be
          // reached. That is what makes the update below fail in the case in which it is tried.
          edit.part.Call(slot::RelationSetValue, length, 150.0);
          if (told == Length::Refused) {
            EXPECT_NE(UpdateStatusModelChanged, edit.part.Call(slot::Update));
          }
          // The right end is freed again. From here on the length could be fulfilled, but the drag
          // is about the end and not about the length.
          edit.part.Call(slot::DestroyObject, fixed);
        }
        EXPECT_EQ(UpdateStatusModelChanged, edit.DragInPlane({100, 0, 0}, steps.front())) << edit.part.Result();
        for (std::size_t i = 1; i < steps.size(); ++i) {
          const double to[] = {steps[i].x, steps[i].y, 0};
          edit.part.Call(slot::OperationStepDragPlanar, to);
          EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
        }
        SolveInformation information;
        // Asked while the operation is still open, as it concerns this solve. The length has to be
        // reported as not solved, even though the drag as such has succeeded.
        if (length) edit.part.Call(slot::OperationGetSolveInformation, length, 0, information);
        EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
        if (length) {
          EXPECT_EQ(SolveStatusNotSolved, information.solveStatus);
        }
        edit.Finish();
        if (expected.empty()) expected = Dump(edit.wire);
        EXPECT_EQ(expected, Dump(edit.wire));
        if (!length) continue;
        EXPECT_EQ(150, edit.part.Call(slot::RelationGetValue, length));
        // With the drag over, the length is still told as 150. A plain update now has a free end
        // to move and has to fulfil it.
        EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
        EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, length));
      }
    }
  }
}

// The end gets smaller. With its old radius it could only lean to one side or the other.
TEST(DimensionedDrawings, NarrowWithTheirRoundEnd) {
  // The half circle has a radius of 20 between sides that are 40 apart. At a width of 34 a half
  // circle that touches both has a radius of 17. The left side keeps its length of 50, so the
  // upper corners stay at the same height.
  DimensionedEdit edit([] {
    return DrawWire({0, 0, 0}, {{{40, 0, 0}}, {{40, 50, 0}}, {{0, 50, 0}, {{20, 50, 0}}}, {{0, 0, 0}}});
  });
  const int width = edit.Relate({RelationTypeDistance, {{0, 25, 0}, {40, 25, 0}}});
  edit.Relate({RelationTypeLength, {{0, 25, 0}}});
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(width, 34)) << edit.part.Result();
  ExpectEnds(edit.wire, {{0, 0, 0}, {34, 0, 0}, {34, 50, 0}, {0, 50, 0}});
}

// As solves and other systems leave them.
TEST(DimensionedDrawings, StaySmoothWhereAJointLiesALittleBeside) {
  // The joint is taken 1e-6 along the circle of the small end: the tangent there is {-cosine,
  // 0.1}, which gives the two small terms. It still lies on the arc, but the side that ends in it
  // no longer touches the circle exactly.
  const Vec3 beside{101 - 1e-6 * kLeverCosine, 10 * kLeverCosine + 1e-7, 0};
  for (const bool areFound : {false, true}) {
    DimensionedEdit edit([&] {
      return DrawWire({2, -20 * kLeverCosine, 0}, {{{101, -10 * kLeverCosine, 0}},
                                                   {beside, {{100, 0, 0}}},
                                                   {{2, 20 * kLeverCosine, 0}},
                                                   {{2, -20 * kLeverCosine, 0}, {{0, 0, 0}}}});
    });
    if (areFound) edit.KeepRoundCorners();
    // The joint is kept by a reference, and the entity behind it is asked for again after the
    // drag. The check then follows the joint even if the solve should leave it with another tag.
    const int joint = edit.part.Call(slot::CreateReference, edit.At(beside), 0);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({110, 0, 0}), {3, 1, 0})) << areFound;
    EXPECT_TRUE(edit.IsSmoothAt(edit.part.Call(slot::ReferenceGetEntity, joint))) << areFound;
  }
}

// A letter D and an egg. Each drag sets out from what the last one has left.
TEST(DimensionedDrawings, StaySmoothBesideHalfAnEllipse) {
  // Both figures begin at {0, 10, 0} and end at {0, -10, 0}. The D goes round by three straight
  // sides and the egg by a half circle of radius 10. The ellipse closes them on the right.
  const std::vector<Piece> back = {{{-8, 10, 0}}, {{-8, -10, 0}}, {{0, -10, 0}}}, round = {{{0, -10, 0}, {{0, 0, 0}}}};
  for (const std::vector<Piece>& pieces : {back, round}) {
    SCOPED_TRACE(pieces.size());
    DimensionedEdit edit([&pieces] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawPieces(builder, {0, 10, 0}, pieces);
      const kernel::Frame frame({0, 0, 0}, {0, 0, 1}, {-1, 0, 0});
      // The half axes are 17 and 10. The frame's first axis points to the left, so the middle of
      // the range, half a turn, lies at {17, 0, 0} on the right. The ends are at {0, -10, 0} and
      // {0, 10, 0}, where the ellipse runs level as the neighbouring edges do.
      builder.Along(kernel::MakeEllipse(frame, 17, 10), {std::numbers::pi / 2, 3 * std::numbers::pi / 2});
      return builder.Commit();
    });
    edit.KeepRoundCorners();
    const int ellipse = edit.At({17, 0, 0}), joints[] = {edit.At({0, 10, 0}), edit.At({0, -10, 0})};
    // The ellipse is picked by its tag each time, since the first drag takes it away from where it
    // was drawn. The second step therefore acts on a shape that is no longer symmetric.
    for (const Vec3& way : {Vec3{-1, -2, 0}, {0, 2, 0}}) {
      edit.Select(ellipse);
      EXPECT_EQ(UpdateStatusModelChanged, edit.DragSelectedInPlane(way)) << way.x;
      edit.Finish();
      for (const int joint : joints) EXPECT_TRUE(edit.IsSmoothAt(joint)) << way.x;
    }
  }
}

// The necks between two ends touch these far from where they did.
TEST(DimensionedDrawings, GiveNecksAnotherRadius) {
  // A neck touches an end on the line between their centres, 12 from the end's centre. For a
  // height of 72 that line is 78 long and the neck has a radius of 66. For 40 it is 50 long, the
  // neck has 38, and the touching point is at {22.8, 9.6, 0}.
  const auto getCorners = [](double height) {  // of the necks' centres over the ends, which are 12 large
    const double x = 30 - 12 * 30 / std::hypot(30, height), y = 12 * height / std::hypot(30, height);
    return std::vector<Vec3>{{x, -y, 0}, {x, y, 0}, {-x, y, 0}, {-x, -y, 0}};
  };
  DimensionedEdit edit([&] {
    const auto corners = getCorners(72);
    return DrawWire(corners[0], {{corners[1], {{30, 0, 0}}},
                                 {corners[2], {{0, 72, 0}}, -1},
                                 {corners[3], {{-30, 0, 0}}},
                                 {corners[0], {{0, -72, 0}}, -1}});
  });
  edit.KeepRoundCorners();
  // Both ends are held as they are, so the necks can only get their radius by moving their centres
  // up and down.
  for (const double x : {-42, 42}) edit.Relate({RelationTypeFixed, {{x, 0, 0}}});
  edit.Relate({RelationTypeEqualRadius, {{0, 6, 0}, {0, -6, 0}}});
  // The neck is found at {0, 6, 0}, as 72 - 66 = 6. Its centre has to come down from 72 to 40 for
  // the radius of 38, so the touching points go from {25.4, 11.1, 0} to {22.8, 9.6, 0}.
  EXPECT_EQ(UpdateStatusModelChanged, edit.Drive(edit.Relate({RelationTypeRadius, {{0, 6, 0}}}), 38));
  ExpectEnds(edit.wire, getCorners(40));
}

TEST(DimensionedDrawings, AreSmoothWhereTheyAreToldSo) {
  // The tangents are told one after another, and each gets an operation of its own. Later ones
  // must not undo the earlier ones, so the joints are checked only after the last.
  DimensionedEdit edit([] { return MakeSlotByHand(0.1); });
  edit.KeepRoundCorners();
  std::vector<int> edges, joints;
  // A place on each edge in the order of the outline: bottom, right end, top, left end. The round
  // ones are taken at the height of their centres, a radius away. Their neighbours in the list are
  // their neighbours in the wire.
  for (const Vec3& place :
       {Vec3{20, 0, 0}, {39.9 + std::hypot(0.1, 4.9), 4.9, 0}, {20, 10.2, 0}, {-0.2 - std::hypot(0.2, 5.3), 5.3, 0}})
    edges.push_back(edit.part.Call(slot::CreateReference, edit.At(place), 0));
  for (const Vec3& place : {Vec3{40, 0, 0}, {40, 9.8, 0}, {0, 10.6, 0}, {0, 0, 0}})
    joints.push_back(edit.part.Call(slot::CreateReference, edit.At(place), 0));
  // Each edge is tied to the next, and the last one to the first, so the four relations cover the
  // four joints. References are used for all of it, because the edges move a little with each
  // operation.
  for (int i = 0; i < 4; ++i) {
    const int tangent =
        edit.part.Call(slot::CreateRelation, RelationTypeTangent, Array<int>{edges[i], edges[(i + 1) % 4]});
    edit.part.Call(slot::OperationSetNewRelation, tangent);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << i;
    edit.part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << i;
    edit.Finish();
  }
  for (const int joint : joints) EXPECT_TRUE(edit.IsSmoothAt(edit.part.Call(slot::ReferenceGetEntity, joint)));
}

TEST(DimensionedDrawings, GiveAnEndDrawnByHandItsRadius) {
  // The end has a radius of about 4.90 for the smaller offset and 4.92 for the larger one, and is
  // told 5.2. Its joints are not quite smooth as drawn, so whatever is found about them holds only
  // roughly. The value still has to be reached.
  for (const double centre : {0.1, 0.4}) {
    DimensionedEdit edit([centre] { return MakeSlotByHand(centre); });
    edit.KeepRoundCorners();
    const int radius = edit.Relate({RelationTypeRadius, {{40 - centre + std::hypot(centre, 4.9), 4.9, 0}}});
    edit.part.Call(slot::RelationSetValue, radius, 5.2);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << centre;
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, radius)) << Dump(edit.wire);
  }
}

// Its ends go apart with it. Along its sides they would only meet the wider half circle far away.
TEST(DimensionedDrawings, WidenWithTheirRoundBottom) {
  // The bottom is a half circle over a slightly slanted chord from {0, 0, 0} to {60, 1, 0}. It
  // hangs below the two nearly upright sides, which could meet a wider half circle only if they
  // were followed a very long way.
  DimensionedEdit edit([] {
    return DrawWire({0, 0, 0}, {{{60, 1, 0}, {{30, 0.5, 0}}}, {{60, 40, 0}}, {{0, 40, 0}}, {{0, 0, 0}}});
  });
  const Vec3 end{60, 1, 0}, outwards = Unit(end);
  // Half the chord is the radius of the half circle, about 30.01.
  const double half = Length(end) / 2;
  // From the middle of the chord, square to it and downwards by the radius: the lowest place of
  // the arc, about {30.5, -29.5, 0}.
  const int radius = edit.Relate({RelationTypeRadius, {{30 + half * outwards.y, 0.5 - half * outwards.x, 0}}});
  edit.part.Call(slot::RelationSetValue, radius, half + 2);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
  // A radius that is 2 larger makes the chord 4 longer, and each end goes out by 2 along it. The
  // upper corners stay, so the sides lean a little.
  ExpectEnds(edit.wire, {-2 * outwards, end + 2 * outwards, {60, 40, 0}, {0, 40, 0}});
}

// The other end follows only once the hole has left its place, and then against a rule.
TEST(DimensionedHoles, GoAlongWhereTheirDistanceAsksForIt) {
  // Works on a plate with two holes instead of a wire, so faces are looked up and not edges. The
  // dragged hole goes 2 across, the told distance asks the other one to follow, and a rule forbids
  // that one to move. The expected outcome is that the relation wins over the rule.
  HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}}); });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int ruled = edit.part.Call(slot::CreateReference, FaceAt(edit.body, {35, 30, 10}), 0);
  // Selecting returns the reference of the face, which is used for the relation as well. The drag
  // and the distance thus speak of the same hole.
  const int dragged = edit.Select(FaceAt(edit.body, {75, 30, 10}));
  EXPECT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{ruled, dragged}));
  const double origin[] = {0, 0, 0}, across[] = {0, 2, 0};
  edit.part.Call(slot::OperationSetDragLinear, origin, across, origin);
  // The rule is made once the drag has been set up but before the operation is configured.
  EXPECT_NE(0, edit.part.Call(slot::CreateRule, RuleTypeDoNotMove, ruled, nullptr));
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  edit.part.Call(slot::OperationStart);
  ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 2, 0}));
  FaceAt(edit.body, {75, 32, 10});
  // There is nothing any more at the wall of the hole that the rule was given for, so it has gone
  // along. A throw is the success here.
  EXPECT_THROW(FaceAt(edit.body, {35, 30, 10}), std::exception);
}

// Along the side it can go, away from it it cannot. An inexact drag takes it as far as it can go, and no farther to
// turn the part that it is seen in.
TEST(DimensionedHoles, GoAlongASideThatTheyKeepTheirDistanceFrom) {
  // The hole keeps its distance from a fixed side that runs along x. The 10 along the side are
  // allowed and the 5 away from it are not. The exact drag fails as a whole, while the inexact one
  // makes the 10 and leaves out the 5.
  const struct {
    Vec3 step;
    UpdateStatus expected;
    bool isExact = true;
  } cases[] = {{{10, 0, 0}, UpdateStatusModelChanged},
               {{10, 5, 0}, UpdateStatusNotSolved},
               {{10, 5, 0}, UpdateStatusModelChanged, false}};
  for (const auto& c : cases) {
    HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5}}}); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetExactDragging, c.isExact);
    const int instance = part.Call(slot::CreateInstance, edit.body, Double4x4());
    const int side = part.Call(slot::CreateReference, FaceAt(edit.body, {50, 0, 10}), 0);
    const int wall = FaceAt(edit.body, {35, 30, 10}), hole = part.Call(slot::CreateReference, wall, 0);
    // Selected in the instance, while the relations speak of the face in the part itself. The drag
    // therefore has two ways to move what is seen: the hole within the plate, or the whole
    // instance.
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, wall, instance));
    part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{side});
    EXPECT_NE(0, part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{side, hole}));
    const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, to[] = {c.step.x, c.step.y, 0};
    part.Call(slot::OperationSetDragPlanar, origin, up, origin);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragPlanar, to);
    EXPECT_EQ(c.expected, part.Call(slot::OperationUpdate)) << c.step.y;
    // The wall was at 35 and is at 45 once the hole has gone along by 10. The height of 30 is the
    // same in both results, also for the step that asked for 5 more. After a failed drag the hole
    // is where it was drawn.
    FaceAt(edit.body, {c.expected == UpdateStatusModelChanged ? 45.0 : 35.0, 30, 10});
  }
}

// Where a circle begins does not draw it aside.
TEST(DimensionedHoles, GoStraightAwayFromEachOther) {
  // The centres are 60 apart as drawn, one above the other, and are brought to 30 and to 120. The
  // radii of 20 and 5 make 25, so the circles do not touch even at the smaller value.
  for (const double apart : {30, 120}) {
    DimensionedEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      DrawHole(builder, {0, 0, 0}, 20);
      DrawHole(builder, {0, 60, 0}, 5);
      return builder.Commit();
    });
    edit.Relate({RelationTypeFixed, {{-20, 0, 0}}});
    // The flag makes the distance count between the centres. It says nothing about the direction,
    // so the second hole could lie anywhere on a circle around the first.
    const int distance = edit.Relate({RelationTypeDistance, {{-20, 0, 0}, {-5, 60, 0}}, true});
    edit.part.Call(slot::RelationSetValue, distance, apart);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << edit.part.Result();
    // The leftmost point of the small hole at the new height, which requires its centre to be at x
    // = 0 still. A solve that took the point where the circle begins, on its right, for the thing
    // to move least would end a little aside.
    EXPECT_NO_THROW(edit.At({-5, apart, 0})) << Dump(edit.wire);
  }
}
