// Drawings, as a host makes and keeps them.

#include <gtest/gtest.h>

#include <functional>

#include "HostedEdit.h"
#include "HostedOptions.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/slots/Body.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/OwnedPoint.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"

using namespace QOR;

// An empty class that gives these tests a suite name; part, block, top and ReadBack are inherited,
// and googletest builds a new fixture object for every test.
class HostedProfiles : public HostedOptions {};

TEST_F(HostedProfiles, AreKeptWithTheirPlane) {
  const std::vector<Vec3> bent = {{0, 0, 5}, {10, 0, 5}, {10, 10, 5}}, slanted = {{0, 0, 5}, {10, 0, 6}};
  const int level = MakeWire(bent, false), other = MakeWire(slanted, false);
  const double position[] = {0, 0, 5}, normal[] = {0, 0, 1}, x[] = {0, 1, 0};
  // The second wire climbs from z 5 to z 6, and one wire out of the plane refuses the whole list,
  // though level is accepted alone further down. A refusal returns 0 and leaves its reason in
  // Result, to be read before the next call.
  EXPECT_EQ(0, part.Call(slot::CreateProfile, Array<int>{level, other}, position, normal, x));
  EXPECT_EQ(ResultTypeBodyNotInPlane, part.Result());
  EXPECT_EQ(0, part.Call(slot::CreateProfile, Array<int>{}, position, normal, x));
  EXPECT_EQ(ResultTypeFailed, part.Result());

  // Set before the profile exists, so that rolling back to this mark at the end takes the profile
  // away again.
  const int mark = part.Call(slot::CreateMark);
  const int made = part.Call(slot::CreateProfile, Array<int>{level}, position, normal, x);
  InteractionHandle copy = ReadBack();
  const int profile = OnlyOne(copy, ObjectTypeProfile);
  // A wire belongs to one drawing at a time: a second profile is refused with the same result as a
  // wire off the plane, and a sketch may not take it either.
  EXPECT_EQ(0, part.Call(slot::CreateProfile, Array<int>{level}, position, normal, x)) << "it has a profile";
  EXPECT_EQ(ResultTypeBodyNotInPlane, part.Result());
  EXPECT_EQ(0, part.Call(slot::CreateThreeDSketch, Array<int>{level}));
  Array<int> bodies;
  ASSERT_EQ(1, copy.Call(slot::ProfileGetBodies, profile, bodies));
  EXPECT_EQ(Dump(level), Dump(bodies[0]));
  double read[3][3];
  copy.Call(slot::ProfileGetPlaneDefinition, profile, read[0], read[1], read[2]);
  // The vectors must come through writing and reading without the least change. As x is {0, 1, 0},
  // a plane rebuilt from its normal with the first axis of space as x would be noticed.
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(position[i], read[0][i]);
    EXPECT_EQ(normal[i], read[1][i]);
    EXPECT_EQ(x[i], read[2][i]);
  }

  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(0, part.Call(slot::ProfileGetBodies, made, bodies)) << "it was undone";
}

TEST_F(HostedProfiles, HavePointsThatBelongToTheirCurves) {
  NetBuilder rings(BX::BodyType::Wire);
  // The circle of radius 10 about {50, 30, 0} passes through {60, 30, 0}, which serves to pick its
  // edge and, below, as its extreme point.
  rings.Ring({50, 30, 0}, 10);
  const int ring = rings.Commit(), path = MakeWire(std::vector<Vec3>{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, false);
  const int circle = part.Call(slot::CreateReference, EdgeAt(ring, {60, 30, 0}), 0);
  const int line = part.Call(slot::CreateReference, EdgeAt(path, {5, 0, 0}), 0);
  const double position[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  const auto centreOf = [this](int curve) { return part.Call(slot::CreateCentrePoint, curve); };
  const auto pointOn = [this](int curve, CoincidentPointType type) {
    return part.Call(slot::CreateCoincidentPoint, curve, type, nullptr);
  };
  // Has to be asked before CreateProfile, because the same reference yields a centre once its wire
  // belongs to a profile.
  EXPECT_EQ(0, centreOf(circle));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "no drawing yet";
  ASSERT_NE(0, part.Call(slot::CreateProfile, Array<int>{ring, path}, position, normal, x));

  const int centre = centreOf(circle);
  EXPECT_NE(0, centre);
  // Asking again finds the centre point already made. OnlyOne relies on that when it looks for a
  // centre point in the copy.
  EXPECT_EQ(centre, centreOf(circle));
  EXPECT_EQ(circle, part.Call(slot::CentrePointGetOwnerEntityReference, centre));
  EXPECT_NE(0, part.Call(slot::CentrePointGetPointReference, centre));
  // A straight line has no centre, and a full circle has no ends between which a middle could lie,
  // so both calls return 0.
  EXPECT_EQ(0, centreOf(line));
  EXPECT_EQ(0, pointOn(circle, CoincidentPointTypeMidPoint)) << "it has no ends";
  // The places follow from the curves: the line from {0, 0, 0} to {10, 0, 0} has its middle at x =
  // 10 / 2 = 5, and the circle reaches x = 50 + 10 = 60.
  const struct {
    int curve;
    CoincidentPointType type;
    Position place;
  } points[] = {{line, CoincidentPointTypeMidPoint, {5, 0, 0}},
                {circle, CoincidentPointTypeExtremePositiveX, {60, 30, 0}}};
  for (const auto& c : points) {
    const int point = pointOn(c.curve, c.type);
    Position place;
    part.Call(slot::CoincidentPointGetPosition, point, place);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_TRUE(place.x == c.place.x && place.y == c.place.y && place.z == c.place.z) << c.type;
    EXPECT_EQ(c.type, part.Call(slot::CoincidentPointGetType, point));
    EXPECT_EQ(c.curve, part.Call(slot::CoincidentPointGetOwnerEntityReference, point));
    EXPECT_NE(0, part.Call(slot::CoincidentPointGetPointReference, point));
  }
  InteractionHandle copy = ReadBack();
  const int read = OnlyOne(copy, ObjectTypeCentrePoint);
  EXPECT_NE(0, copy.Call(slot::CentrePointGetOwnerEntityReference, read));
}

// What a curve takes along with it is no longer in the file, which can be read all the same.
TEST_F(HostedProfiles, LoseTheirPointsWithTheirCurves) {
  const double position[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  const auto drawRing = [&] {
    NetBuilder rings(BX::BodyType::Wire);
    rings.Ring({50, 30, 0}, 10);
    return rings.Commit();
  };
  // Every case is handed all three tags and uses one. The last deletes the wire in the kernel
  // without a call to part, so the points lose their curve behind its back.
  const struct {
    const char* what;
    std::function<void(int profile, int ring, int circle)> lose;
  } cases[] = {
      {"profile destroyed", [&](int profile, int, int) { part.Call(slot::DestroyObject, profile); }},
      {"wire made bare", [&](int, int ring, int) { part.Call(slot::MakeBodyBare, Array<int>{ring}); }},
      {"reference destroyed", [&](int, int, int circle) { part.Call(slot::DestroyObject, circle); }},
      {"wire deleted", [&](int, int ring, int) { VOVERAD019::BXUtils().EntityDelete(ring); }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int mark = part.Call(slot::CreateMark), ring = drawRing();
    const int profile = part.Call(slot::CreateProfile, Array<int>{ring}, position, normal, x);
    const int circle = part.Call(slot::CreateReference, EdgeAt(ring, {60, 30, 0}), 0);
    ASSERT_NE(0, part.Call(slot::CreateCentrePoint, circle));
    ASSERT_NE(0, part.Call(slot::CreateCoincidentPoint, circle, CoincidentPointTypeExtremePositiveX, nullptr));
    c.lose(profile, ring, circle);
    // The handle is dropped, as the reading itself is the test. It must come before RollToMark,
    // which undoes the whole case and would leave no loss to write.
    ReadBack();
    part.Call(slot::RollToMark, mark);
  }
}

TEST_F(HostedProfiles, MayBeStraightLinesInSpace) {
  const std::vector<Vec3> path = {{0, 0, 5}, {10, 0, 6}, {10, 10, 20}};
  const int wire = MakeWire(path, false);
  NetBuilder ring(BX::BodyType::Wire);
  ring.Ring({}, 5);
  // One unfit member refuses the whole list, and the kind of misfit decides the result: nothing at
  // all, a circle or a solid. The wire in two of these lists is accepted alone afterwards, so a
  // refused call leaves it free.
  const struct {
    Array<int> bodies;
    ResultType result;
  } refused[] = {{{}, ResultTypeFailed},
                 {{wire, ring.Commit()}, ResultTypeGeometryNotSolvable},
                 {{block, wire}, ResultTypeBodyNotInPlane}};
  for (const auto& [bodies, result] : refused) {
    EXPECT_EQ(0, part.Call(slot::CreateThreeDSketch, bodies));
    EXPECT_EQ(result, part.Result());
  }
  ASSERT_NE(0, part.Call(slot::CreateThreeDSketch, Array<int>{wire}));
  InteractionHandle copy = ReadBack();
  Array<int> bodies;
  ASSERT_EQ(1, copy.Call(slot::ThreeDSketchGetBodies, OnlyOne(copy, ObjectTypeThreeDSketch), bodies));
  EXPECT_EQ(Dump(wire), Dump(bodies[0]));
}

TEST_F(HostedProfiles, AreTakenApartAndJoinedAtTheirVertices) {
  NetBuilder star(BX::BodyType::Wire);
  const Vec3 tips[] = {{10, 0, 0}, {0, 10, 0}, {-10, 0, 0}, {0, -10, 0}};
  for (const Vec3& tip : tips) star.Straight({}, tip);
  const int wire = star.Commit(), centre = VertexAt(wire, {}), tip = VertexAt(wire, tips[0]);
  int edges[4];
  for (int i = 0; i < 4; ++i) edges[i] = EdgeAt(wire, tips[i] * 0.5);
  const std::string whole = Dump(wire);
  // The first group stays at the given vertex and each further group gets a vertex of its own,
  // returned in the order of the groups. A refused call leaves the list empty.
  const auto split = [&](int vertex, const Array<Array<int>>& groups) {
    Array<int> vertices;
    part.Call(slot::VertexSplitWireBody, vertex, groups, 0, vertices);
    return vertices;
  };
  const auto knit = [&](const Array<int>& vertices) {
    part.Call(slot::VertexKnitWireBodies, vertices, 0);
    return part.Result();
  };

  // Only edges[0] arrives at tip, so edges[1] is foreign there. In the fourth row the second and
  // third groups carry off all four edges, which would leave centre with none.
  const struct {
    const char* what;
    int vertex;
    Array<Array<int>> groups;
  } refused[] = {{"an empty group", centre, {{edges[0]}, {}}},
                 {"an edge given twice", centre, {{edges[0]}, {edges[1]}, {edges[1]}}},
                 {"an edge from elsewhere", tip, {{edges[0]}, {edges[1]}}},
                 {"nothing left at the vertex", centre, {{}, {edges[0], edges[1]}, {edges[2], edges[3]}}},
                 {"a solid", VertexAt(block, {}), {{}, {EdgeAt(block, {5, 0, 0})}}},
                 {"no vertex", edges[0], {{}, {edges[0]}}}};
  for (const auto& c : refused) {
    EXPECT_EQ(Array<int>(), split(c.vertex, c.groups)) << c.what;
    EXPECT_EQ(ResultTypeFailed, part.Result()) << c.what;
    EXPECT_EQ(whole, Dump(wire)) << c.what;
  }
  // A single group asks for no division: the vertex comes back alone, and the three edges that are
  // not named stay with it.
  EXPECT_EQ(Array<int>{centre}, split(centre, {{edges[0]}}));
  EXPECT_EQ(whole, Dump(wire));

  const int mark = part.Call(slot::CreateMark);
  const Array<int> vertices = split(centre, {{edges[0]}, {edges[1], edges[2]}, {edges[3]}});
  ASSERT_EQ(3, vertices.GetSize()) << part.Result();
  EXPECT_EQ(centre, vertices[0]);
  VOVERAD019::BXUtils kernel;
  EXPECT_EQ(2u, kernel.VertexGetOrientedEdges(vertices[1]).size());
  EXPECT_EQ(1u, kernel.VertexGetOrientedEdges(vertices[2]).size());

  // One vertex alone gets a result of its own. The other lists fail by how their vertices relate:
  // 10 apart, one and the same, or, like the corner of block, at the origin too but in another
  // body.
  EXPECT_EQ(ResultTypeNotFound, knit({centre}));
  EXPECT_EQ(ResultTypeFailed, knit({centre, tip})) << "they lie apart";
  EXPECT_EQ(ResultTypeFailed, knit({centre, centre}));
  EXPECT_EQ(ResultTypeFailed, knit({VertexAt(block, {}), vertices[1]})) << "of another body";
  EXPECT_EQ(ResultTypeSuccess, knit(vertices));
  // The edges of the three groups meet at centre again, 1 + 2 + 1 = 4. The full comparison with
  // whole comes after rolling back.
  EXPECT_EQ(4u, kernel.VertexGetOrientedEdges(centre).size());
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(whole, Dump(wire));
}

TEST_F(HostedProfiles, KeepVerticesApartThatTheHostMarks) {
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, false);
  const int vertex = VertexAt(wire, {10, 0, 0});
  const int mark = part.Call(slot::CreateMark);
  // The sequence sets a value that holds already, repeats one and changes it both ways. It ends
  // with false so that rolling back has something to undo; a vertex is mergeable until the host
  // says otherwise.
  for (const bool mergeable : {true, false, false, true, false}) {
    part.Call(slot::VertexSetMergeable, vertex, mergeable);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(mergeable, part.Call(slot::VertexIsMergeable, vertex));
  }
  part.Call(slot::RollToMark, mark);
  EXPECT_TRUE(part.Call(slot::VertexIsMergeable, vertex));

  for (const int unfit : {0, wire, top, VertexAt(block, {})}) {
    part.Call(slot::VertexSetMergeable, unfit, false);
    EXPECT_EQ(ResultTypeNotFound, part.Result()) << unfit;
  }
  part.Call(slot::VertexIsMergeable, top);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
}

TEST(ProfilesInADrag, WaitForAConfigureThatKnowsTheirInstances) {
  for (const bool isPlacedFirst : {false, true}) {
    SCOPED_TRACE(isPlacedFirst);
    HostedEdit edit;
    const std::vector<Vec3> line = {{0, 0, 0}, {10, 0, 0}};
    const double position[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
    const int wire = MakeWire(line, false);
    if (isPlacedFirst) edit.part.Call(slot::CreateInstance, wire, Double4x4());
    const int profile = edit.part.Call(slot::CreateProfile, Array<int>{wire}, position, normal, x);
    if (!isPlacedFirst) edit.part.Call(slot::CreateInstance, wire, Double4x4());
    edit.Select(edit.top);
    // Staging goes through and the refusal comes at OperationConfigure, although the selected face
    // is no part of the drawing. The staged edit outlives the refusal: the same call succeeds once
    // the profile is gone, with the wire and its instance still there.
    EXPECT_EQ(ResultTypeSuccess, edit.StageLinear());
    EXPECT_FALSE(edit.part.Call(slot::OperationConfigure));
    EXPECT_EQ(ResultTypeNotAllowed, edit.part.Result());
    edit.part.Call(slot::DestroyObject, profile);
    EXPECT_TRUE(edit.part.Call(slot::OperationConfigure)) << "a wire by itself is no profile";
  }
}

TEST_F(HostedProfiles, ArePlacedWithAllTheirWires) {
  const std::vector<Vec3> outer = {{0, 0, 5}, {90, 0, 5}, {90, 90, 5}}, inner = {{60, 10, 5}, {70, 10, 5}, {70, 20, 5}};
  const int wires[] = {MakeWire(outer, true), MakeWire(inner, true)};
  const double position[] = {0, 0, 5}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  ASSERT_NE(0, part.Call(slot::CreateProfile, Array<int>{wires[0], wires[1]}, position, normal, x));
  ASSERT_NE(0, part.Call(slot::CreateInstance, wires[0], Double4x4()));
  InteractionHandle copy = ReadBack();
  Array<int> bodies;
  ASSERT_EQ(2, copy.Call(slot::ProfileGetBodies, OnlyOne(copy, ObjectTypeProfile), bodies));
  const int instance = OnlyOne(copy, ObjectTypeInstance);
  for (const int body : bodies) {
    // A reference within an instance needs an edge that the instance holds, so one edge tells
    // whether its wire was placed. Both wires must pass, though CreateInstance was given the outer
    // one alone.
    const int edge = VOVERAD019::QORBody::FromTag(body).GetOwnEdges().front();
    EXPECT_NE(0, copy.Call(slot::CreateReference, edge, instance)) << copy.Result();
  }
}

TEST_F(HostedProfiles, BelongToTheLatestPartThatTakesThem) {
  const std::vector<Vec3> line = {{0, 0, 5}, {10, 0, 5}};
  const double position[] = {0, 0, 5}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  const int profile = part.Call(slot::CreateProfile, Array<int>{MakeWire(line, false)}, position, normal, x);
  const int first = part.Call(slot::CreatePart, Array<int>{block, profile});
  // A profile named twice counts once, and taking it here removes it from first, which is left
  // with none.
  const int latest = part.Call(slot::CreatePart, Array<int>{MakeBlock(), profile, profile});
  Array<int> profiles;
  EXPECT_EQ(0, part.Call(slot::PartGetProfiles, first, profiles));
  EXPECT_EQ(1, part.Call(slot::PartGetProfiles, latest, profiles));
  // Destroying the profile also strikes it from the part that holds it, and the file must still be
  // readable afterwards.
  part.Call(slot::DestroyObject, profile);
  EXPECT_EQ(0, part.Call(slot::PartGetProfiles, latest, profiles));
  ReadBack();
}

TEST(SketchesAfterADrag, AreKnownLikeThoseBefore) {
  HostedEdit edit;
  const std::vector<Vec3> line = {{0, 0, 50}, {10, 0, 60}};
  ASSERT_NE(0, edit.part.Call(slot::CreateThreeDSketch, Array<int>{MakeWire(line, false)}));
  edit.Select(edit.top);
  EXPECT_EQ(ResultTypeSuccess, edit.StageLinear());
  EXPECT_TRUE(edit.part.Call(slot::OperationConfigure));
  edit.part.Call(slot::OperationClear);
  const int wire = MakeWire(line, false), sketch = edit.part.Call(slot::CreateThreeDSketch, Array<int>{wire});
  const int whole = edit.part.Call(slot::CreatePart, Array<int>{sketch});
  // The instance is made from the wire, not from the sketch, so the way to whole leads from the
  // wire to its sketch and on to the part that took it. A sketch added after a finished operation
  // must be found on this way too.
  EXPECT_EQ(whole, edit.part.Call(slot::InstanceGetPart, edit.part.Call(slot::CreateInstance, wire, Double4x4())));
}
