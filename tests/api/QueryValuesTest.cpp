/*
 * Checks the queries that judge values before they are used: tags, ranges, axes, splines, profiles
 * and loops. The fixture offers a block with one face and one edge, and Check makes a query and
 * hands back its code. Some tests go through stages, where the same query must answer differently
 * once a profile or a loop has been made, so their lines cannot be reordered. The last test needs
 * almost nothing but plain numbers and gathers its answers in a table before comparing them.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "api/QueryAnswers.h"
#include "host/Operations.h"
#include "host/slots/Loop.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "host/slots/QueryBodies.h"
#include "host/slots/QueryObjects.h"
#include "host/slots/QueryProfiles.h"
#include "host/slots/QueryReferences.h"
#include "host/slots/QueryRelations.h"
#include "host/slots/QueryValues.h"

using namespace QOR;

namespace {

class ThingsToCheck : public testing::Test, protected Hosted {
 protected:
  template <class Slot, class... Arguments>
  ResultType Check(const Slot& entry, const Arguments&... arguments) {
    part.Call(entry, arguments...);
    return part.Result();
  }

  // The face and the edge are looked up on body, which must therefore be declared before them.
  const int body = MakeBlock(), face = TopFace(body), edge = EdgeAt(body, {50, 0, 20});
};

}  // namespace

TEST_F(ThingsToCheck, AreKnownByTheirTags) {
  const int top = part.Call(slot::CreateReference, face, 0), rim = part.Call(slot::CreateReference, edge, 0);
  const int loop = part.Call(slot::CreateLoop, Array<int>{rim}), own = part.Tag(), none = 0;
  EXPECT_EQ(kFine, Check(slot::QueryObjectIsOfType, int(ObjectTypeInteraction), own));
  EXPECT_EQ(kFine, Check(slot::QueryObjectsAreOfType, int(ObjectTypeReference), Array<int>{top, rim}));
  // One loop among the references is enough to refuse the whole list.
  EXPECT_EQ(kWrong, Check(slot::QueryObjectsAreOfType, int(ObjectTypeReference), Array<int>{top, loop}));
  const struct {
    const char* what;
    int tag;
    // The four questions divide the same tags differently. A loop passes the second but is no
    // reference, and a body is an entity yet fails where a loop is asked for. Tag 0 is refused by
    // the first three and accepted by the last.
    ResultType isEntityOrObject, isEntityOrLoop, isReferenceOrStructure, isConstraintOrEntity;
  } cases[] = {
      {"face", face, kFine, kFine, kWrong, ResultTypeNotAllowed}, {"body", body, kFine, kWrong, kWrong, kWrong},
      {"reference", top, kFine, kWrong, kFine, kWrong},           {"loop", loop, kFine, kFine, kWrong, kWrong},
      {"nothing", none, kWrong, kWrong, kWrong, kFine},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.isEntityOrObject, Check(slot::QueryTagIsEntityOrObject, c.tag)) << c.what;
    EXPECT_EQ(c.isEntityOrLoop, Check(slot::QueryTagIsEntityOrLoop, c.tag)) << c.what;
    EXPECT_EQ(c.isReferenceOrStructure, Check(slot::QueryObjectIsReferenceOrStructure, c.tag)) << c.what;
    EXPECT_EQ(c.isConstraintOrEntity, Check(slot::QueryTagIsConstraintObjectOrEntity, c.tag, 0)) << c.what;
  }
  EXPECT_EQ(kFine, Check(slot::QueryReferencesArePlanar, Array<int>{top}));
  // A reference to an edge is a proper reference but not a planar one, so it gets code 8, while a
  // loop in place of a reference gives kWrong.
  EXPECT_EQ(ResultType(8), Check(slot::QueryReferencesArePlanar, Array<int>{top, rim}));
  EXPECT_EQ(kWrong, Check(slot::QueryReferencesArePlanar, Array<int>{loop, rim}));
  // Each accepted group begins with 0, followed by its entities. The same face and edge without
  // the leading 0 are refused below.
  EXPECT_EQ(kFine, Check(slot::QueryEntityGroupsAreValid, Array<Array<int>>{{0, body}, {0, face, edge}}));
  EXPECT_EQ(kWrong, Check(slot::QueryEntityGroupsAreValid, Array<Array<int>>{{face, edge}}));
  // The 0 may appear in both lists without counting as a repetition, whereas the face in two lists
  // makes them overlap.
  EXPECT_EQ(kFine, Check(slot::QueryTagListsAreDistinct, Array<Array<int>>{{0, face}, {0, edge}}));
  EXPECT_EQ(kWrong, Check(slot::QueryTagListsAreDistinct, Array<Array<int>>{{face}, {edge, face}}));
  EXPECT_EQ(kFine, Check(slot::QueryEntityHandleDataIsValid, Array<int>{face, edge}, 1001, 1, 0));
  // The second face is from a new block, and one handle cannot cover entities of two bodies.
  EXPECT_EQ(kWrong, Check(slot::QueryEntityHandleDataIsValid, Array<int>{face, TopFace(MakeBlock())}, 1001, 1, 0));
}

TEST_F(ThingsToCheck, AreBodiesFitForProfiles) {
  // The corners form a closed triangle in the plane z = 0. Three equal wires are made because one
  // of them is spoiled by the instance below and must not disturb the others.
  const std::vector<Vec3> corners{{0, 0, 0}, {60, 0, 0}, {60, 40, 0}};
  const int wire = MakeWire(corners, true), other = MakeWire(corners, true), instanced = MakeWire(corners, true);
  part.Call(slot::CreateInstance, instanced, Double4x4());
  // This code covers both a body that is no wire and a wire that is in use through an instance.
  constexpr auto kNotFree = ResultType(124);
  const struct {
    const char* what;
    Array<int> bodies;
    ResultType result;
  } cases[] = {{"wires", {wire, other}, kFine},
               {"none", {}, kWrong},
               {"a face", {face}, kWrong},
               {"a block", {wire, body}, kNotFree},
               {"one seen in an instance", {instanced}, kNotFree}};
  // up has a length of 2, so the accepted rows also show that a direction need not have unit
  // length.
  const double origin[] = {0, 0, 0}, above[] = {0, 0, 1}, up[] = {0, 0, 2}, along[] = {1, 0, 0};
  for (const auto& c : cases) {
    EXPECT_EQ(c.result, Check(slot::QueryBodiesAreBareWires, c.bodies)) << c.what;
    // The origin and the axes are good here, so both queries must give the same code for the same
    // bodies.
    EXPECT_EQ(c.result, Check(slot::QueryProfileDataIsValid, c.bodies, origin, up, along)) << c.what;
  }
  // The wire lies at z = 0, but a plane through above with the normal along z lies at z = 1.
  EXPECT_EQ(kNotFree, Check(slot::QueryProfileDataIsValid, Array<int>{wire}, above, up, along)) << "off the plane";
  // The same direction is given twice, so the two axes span no plane.
  EXPECT_EQ(ResultType(123), Check(slot::QueryProfileDataIsValid, Array<int>{wire}, origin, up, up));

  // The points are the middles of the three sides; (30, 20) is halfway along the slanted one.
  const int first = EdgeAt(wire, {30, 0, 0}), second = EdgeAt(wire, {60, 20, 0}), third = EdgeAt(wire, {30, 20, 0});
  const struct {
    const char* what;
    Array<int> edges;
    // Kept as a number so that the codes can be compared and printed as they are. The wire belongs
    // to no profile, which alone gives 124. The rows with all edges, a repeated edge or an edge of
    // another body still expect 126, 69 and 52, so those faults are reported ahead of it.
    int result;
  } deletions[] = {{"none", {}, 5},
                   {"all", {first, second, third}, 126},
                   {"of no profile", {first}, 124},
                   {"one twice", {first, first}, 69},
                   {"of two bodies", {first, edge}, 52},
                   {"a face", {face}, 81}};
  for (const auto& c : deletions) {
    EXPECT_EQ(c.result, int(Check(slot::QueryProfileEdgesCanBeDeleted, c.edges, 0))) << c.what;
  }
  EXPECT_EQ(kFine, Check(slot::QueryEntityBelongsToOwner, face, body));
  EXPECT_EQ(kWrong, Check(slot::QueryEntityBelongsToOwner, face, wire));
  EXPECT_EQ(kWrong, Check(slot::QueryEntitiesAreOfOneKind, Array<int>{face, body}, 0));
  EXPECT_EQ(ResultTypeGeometryUnfit, Check(slot::QueryEntitiesAreOfOneKind, Array<int>{edge}, 0)) << "of no profile";
}

TEST_F(ThingsToCheck, MakeCapsOfLoops) {
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {60, 0, 0}, {60, 40, 0}, {0, 40, 0}}, true);
  Array<int> edges;
  // The places go round the rectangle, so neighbours in edges touch each other, and so do the last
  // and the first.
  for (const Vec3& place : {Vec3{30, 0, 0}, {60, 20, 0}, {30, 40, 0}, {0, 20, 0}}) {
    edges.Add(part.Call(slot::CreateReference, EdgeAt(wire, place), 0));
  }
  // Must come before the profile is made: the same references are refused now and accepted
  // afterwards.
  EXPECT_EQ(ResultTypeNoSuchGeometry, Check(slot::QueryLoopReferencesAreValid, edges)) << "of no profile";
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  ASSERT_NE(0, part.Call(slot::CreateProfile, Array<int>{wire}, origin, up, along));
  EXPECT_EQ(kFine, Check(slot::QueryLoopReferencesAreValid, edges));
  // These are the lower and the upper side of the rectangle, which share no corner.
  EXPECT_EQ(ResultTypeLoopNotChained, Check(slot::QueryLoopReferencesAreValid, Array<int>{edges[0], edges[2]}));
  EXPECT_EQ(ResultTypeRepeated, Check(slot::QueryLoopReferencesAreValid, Array<int>{edges[0], edges[0]}));
  // The checks of free references have to be done by now, because from here on the edges belong to
  // this loop and the query gives ResultTypeAlreadyInLoop.
  const int whole = part.Call(slot::CreateLoop, edges);
  EXPECT_EQ(ResultTypeAlreadyInLoop, Check(slot::QueryLoopReferencesAreValid, edges));
  // edges[3] is the last of the loop and counts as an end, but only with 1 as the flag. With 0 it
  // is a conflict, while edges[1] in the middle is no end at all.
  EXPECT_EQ(kFine, Check(slot::QueryLoopEndReferenceIsValid, whole, edges[3], 1, 0));
  EXPECT_EQ(ResultTypeConflict, Check(slot::QueryLoopEndReferenceIsValid, whole, edges[3], 0, 0));
  EXPECT_EQ(kWrong, Check(slot::QueryLoopEndReferenceIsValid, whole, edges[1], 0, 0));
  EXPECT_EQ(kFine, Check(slot::QueryReferenceIsInLoop, whole, edges[3]));
  EXPECT_EQ(kFine, Check(slot::QueryLoopCapEdgeIsValid, whole, edges[0], LoopEdgeCapTypeLine)) << "it is closed";
  EXPECT_EQ(ResultTypeConflict, Check(slot::QueryLoopCapEdgeIsValid, whole, edges[0], LoopEdgeCapTypeArc));
  // A cap on edges[3] blocks edges[0], its neighbour across the place where the loop closes.
  // edges[1] does not touch edges[3] and is still free for a cap.
  part.Call(slot::LoopEdgeSetCapType, whole, edges[3], LoopEdgeCapTypeLine);
  EXPECT_EQ(ResultTypeConflict, Check(slot::QueryLoopCapEdgeIsValid, whole, edges[0], LoopEdgeCapTypeLine));
  EXPECT_EQ(kFine, Check(slot::QueryLoopCapEdgeIsValid, whole, edges[1], LoopEdgeCapTypeLine));
  // The loop's own tag stands where an edge is wanted, which gives a code other than a conflict.
  EXPECT_EQ(ResultTypeFailed, Check(slot::QueryLoopCapEdgeIsValid, whole, whole, LoopEdgeCapTypeLine));

  // The two edges are the ones that meet at this corner.
  const int corner = VertexAt(wire, {60, 0, 0}), first = EdgeAt(wire, {30, 0, 0}), second = EdgeAt(wire, {60, 20, 0});
  // The groups must hold every edge at the corner exactly once: naming one twice or leaving one
  // out is refused.
  EXPECT_EQ(kFine, Check(slot::QueryVertexEdgeGroupsAreValid, corner, Array<Array<int>>{{first}, {second}}, 0));
  EXPECT_EQ(kWrong, Check(slot::QueryVertexEdgeGroupsAreValid, corner, Array<Array<int>>{{first}, {first}}, 0));
  EXPECT_EQ(kWrong, Check(slot::QueryVertexEdgeGroupsAreValid, corner, Array<Array<int>>{{first}}, 0));
}

TEST_F(ThingsToCheck, LieWithinTheirRanges) {
  const struct {
    double minimum, maximum;
    // A bound of -1 counts as open, so {5, -1} passes as distances, but 5 is too large for an
    // angle. Other negative bounds fail, as -2 does. Equal bounds pass, and angles may reach pi
    // itself: 3.2 is just beyond it.
    ResultType asDistances, asAngles;
  } ranges[] = {{5, 3, kWrong, kWrong}, {5, -1, kFine, kWrong},  {-1, 3, kFine, kFine},
                {2, 2, kFine, kFine},   {0, 3.2, kFine, kWrong}, {0, std::numbers::pi, kFine, kFine},
                {-2, 3, kWrong, kWrong}};
  for (const auto& range : ranges) {
    EXPECT_EQ(range.asDistances, Check(slot::QueryDistanceRangeIsValid, range.minimum, range.maximum)) << range.minimum;
    EXPECT_EQ(range.asAngles, Check(slot::QueryAngleRangeIsValid, range.minimum, range.maximum)) << range.minimum;
  }
  // tiny has a length that is almost nothing, yet it is accepted as the second direction of a
  // circle, while a first direction of zero is not.
  const Direction x{1, 0, 0}, z{0, 0, 1}, none{0, 0, 0}, tiny{1e-20, 0, 0};
  // A circle may have a radius of 0, whereas the ellipse below is refused for a second radius of
  // 1e-9.
  EXPECT_EQ(kFine, Check(slot::QueryCircleDataIsValid, CircleData{{}, z, x, 0}));
  EXPECT_EQ(kFine, Check(slot::QueryCircleDataIsValid, CircleData{{}, z, tiny, 1}));
  EXPECT_EQ(ResultTypeAxesInvalid, Check(slot::QueryCircleDataIsValid, CircleData{{}, none, x, 1}));
  // Both directions are the same, so they fix no plane for the circle.
  EXPECT_EQ(ResultTypeAxesInvalid, Check(slot::QueryCircleDataIsValid, CircleData{{}, x, x, 1}));
  EXPECT_EQ(ResultTypeOutOfRange, Check(slot::QueryEllipseDataIsValid, EllipseData{{}, z, x, 5, 1e-9}));
  EXPECT_EQ(kFine, Check(slot::QueryRhoValuesAreValid, Array<double>{0.5, 0.1}));
  // The upper bound itself is excluded: 1 is refused, and one such value spoils the list.
  EXPECT_EQ(ResultTypeOutOfRange, Check(slot::QueryRhoValuesAreValid, Array<double>{0.5, 1}));
  EXPECT_EQ(kWrong, Check(slot::QueryFactorIsInUnitRange, 1.1));

  // A curve of degree 1 with two control points needs 2 + 1 + 1 = 4 knots, which is what it gets.
  SplineCurveData curve{.degree = 1, .knotVector = {0, 0, 1, 1}};
  curve.controlPointData = {{.position = {0, 0, 0}}, {.position = {9, 0, 0}}};
  EXPECT_EQ(kFine, Check(slot::QuerySplineCurveDataIsValid, curve));
  // The number of knots is still right, but they fall from 1 back to 0.
  curve.knotVector = {0, 1, 0, 1};
  EXPECT_EQ(ResultTypeKnotsInvalid, Check(slot::QuerySplineCurveDataIsValid, curve));
  // Degree 2 with two points would need five knots, and there are four. The knots still fall as
  // well, so the expected code shows which fault is reported first.
  curve.degree = 2;
  EXPECT_EQ(ResultTypeCurveNotMade, Check(slot::QuerySplineCurveDataIsValid, curve));

  EdgeChangeData change{.edges = {edge}, .method = EdgeChangeMethodTypeSwept, .direction = z};
  EXPECT_EQ(kFine, Check(slot::QueryEdgeChangeDataAreValid, Array<EdgeChangeData>{change}));
  // Only the direction changes, so the refusal must come from the sweep having nowhere to go.
  change.direction = none;
  EXPECT_EQ(kWrong, Check(slot::QueryEdgeChangeDataAreValid, Array<EdgeChangeData>{change}));
}

TEST_F(ThingsToCheck, AreJudgedByThemselves) {
  // y has a length of 2 and still passes as perpendicular to x, so the length does not matter as
  // long as it is not zero.
  const double x[] = {1, 0, 0}, y[] = {0, 2, 0}, aslant[] = {1, 1, 0}, none[] = {0, 0, 0};
  int record = 0, zero = 0, one = 1;
  const auto across = [&](const double* a, const double* b) {
    return Check(slot::QueryDirectionsArePerpendicular, &record, a, b);
  };
  const auto angle = [&](double value) { return Check(slot::QueryAngleIsUnsetOrPositive, value); };
  // The points are left at their defaults, so rho is all that differs between the two calls.
  const auto conic = [&](double rho) { return Check(slot::QueryConicDataIsValid, ConicData{{}, {}, {}, rho}); };
  using Ends = Array<TagIndexPair>;
  // The rows on ends need a real curve; its ends are numbered 0 and 1, which is why 2 is refused.
  const int line = VOVERAD019::BXUtils().LineCreate({0, 0, 0}, {1, 0, 0});
  const auto join = [&](const Ends& a, const Ends& b) { return Check(slot::QueryCurveEndPairsAreValid, a, b); };
  // Only the two directions vary. Opposite ones, such as (1, 0, 0) and (-1, 0, 0), lie on one line
  // and fix no plane.
  const auto dimension = [&](const Direction& horizontal, const Direction& vertical) {
    DimensionDefinition definition;
    definition.dimensionPlane = {{0, 0, 0}, horizontal, vertical};
    return Check(slot::QueryDimensionDefinitionIsValid, definition);
  };
  const struct {
    const char* what;
    // Holds an answer already given, since the queries run while the table is filled. zero and one
    // must have their values before that, as the rows pass their addresses.
    ResultType expected, result;
  } cases[] = {
      {"at right angles", kFine, across(x, y)},
      {"aslant", ResultTypePlaneInvalid, across(x, aslant)},
      {"no direction", ResultTypePlaneInvalid, across(x, none)},
      {"no place for one", ResultTypePlaneInvalid, across(x, nullptr)},
      {"an unset angle", kFine, angle(-1)},
      {"a negative angle", kWrong, angle(-0.5)},
      {"a conic", kFine, conic(0.5)},
      {"a straight conic", ResultTypeOutOfRange, conic(0)},
      {"conic edges", kWrong, Check(slot::QueryConicEdgesAreValid, Array<int>{edge})},
      {"a line without direction", ResultType(150), Check(slot::QueryLineDataIsValid, LineData{})},
      {"a plane", kFine, Check(slot::QueryPlaneDataIsValid, PlaneData{{}, {0, 0, 1}})},
      {"ends of curves", kFine, join({{line, 0}}, {{line, 1}})},
      {"a third end", kWrong, join({{line, 0}}, {{line, 2}})},
      {"an end without another", kWrong, join({{line, 0}}, {})},
      {"zero", kFine, Check(slot::QueryValueIsZero, &zero)},
      {"one", kWrong, Check(slot::QueryValueIsZero, &one)},
      {"nothing at all", kWrong, Check(slot::QueryValueIsZero, nullptr)},
      {"a supported value", kFine, Check(slot::QueryValueIsSupported, 7)},
      {"another", kWrong, Check(slot::QueryValueIsSupported, 8)},
      {"a dimension", kFine, dimension({1, 0, 0}, {0, 1, 0})},
      {"one in no plane", ResultTypePlaneInvalid, dimension({1, 0, 0}, {-1, 0, 0})},
      {"lists in pairs", kFine,
       Check(slot::QueryEntityListPairsAreValid, Array<Array<int>>{{face}}, Array<Array<int>>{{}})},
      {"two empty lists", kWrong,
       Check(slot::QueryEntityListPairsAreValid, Array<Array<int>>{{}}, Array<Array<int>>{{}})},
      {"this interaction", kFine, Check(slot::QueryInteractionExists, 0)},
  };
  for (const auto& c : cases) EXPECT_EQ(c.expected, c.result) << c.what;
}
