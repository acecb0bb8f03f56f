// What objects that belong together do when one of them ends.

#include <gtest/gtest.h>

#include <algorithm>

#include "HostedOptions.h"
#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/Pattern.h"
#include "host/slots/Body.h"
#include "host/slots/Debug.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Loop.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Pattern.h"
#include "host/slots/Profile.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

using List = Array<int>;

// The tests here end a body, an object or a merged class and then look at what is left of the
// things that referred to it. Refer makes the references they hand out, and ExpectSound is the
// closing check.
struct EndedObjects : HostedOptions {
  int Refer(int entity) { return part.Call(slot::CreateReference, entity, 0); }
  // Asks the part for invalid objects and then reads it back, since a leftover link may show in
  // either. The trace names the step for failures inside ReadBack too, and the number printed is
  // how many objects were invalid.
  void ExpectSound(const char* what) {
    SCOPED_TRACE(what);
    List invalid;
    EXPECT_TRUE(part.Call(slot::DebugCheckValidity, part.Tag(), &invalid, nullptr)) << invalid.GetSize();
    ReadBack();
  }
};

// A drawing of two rectangles, the outer one 5 away from the other, with the edges of each in order.
struct OffsetLoops : EndedObjects {
  // Margin 0 gives a rectangle from (0, 0) to (60, 40), margin 5 one from (-5, -5) to (65, 45).
  // The edges are added as bottom, right, top, left, so equal indices in two lists are edges that
  // face each other across the gap.
  int MakeRectangle(double margin, List& edges) {
    const double x = 60 + margin, y = 40 + margin;
    const Vec3 corners[] = {{-margin, -margin, 0}, {x, -margin, 0}, {x, y, 0}, {-margin, y, 0}};
    const int wire = MakeWire(corners, true);
    for (const Vec3& place : {Vec3{30, -margin, 0}, {x, 20, 0}, {30, y, 0}, {-margin, 20, 0}}) {
      edges.Add(Refer(EdgeAt(wire, place)));
    }
    return wire;
  }

  // The order of these members matters, as they are initialised from top to bottom: the lists must
  // exist before MakeRectangle fills them, and the loops can only be made from filled lists.
  List inner, outer;
  const int wires[2] = {MakeRectangle(0, inner), MakeRectangle(5, outer)};
  const double origin[3] = {0, 0, 0}, normal[3] = {0, 0, 1}, x[3] = {1, 0, 0};
  const int drawing = part.Call(slot::CreateProfile, List{wires[0], wires[1]}, origin, normal, x);
  const int loops[2] = {part.Call(slot::CreateLoop, inner), part.Call(slot::CreateLoop, outer)};
};

}  // namespace

TEST_F(OffsetLoops, KeepTheirDistance) {
  const int offset = part.Call(slot::CreateRelation, RelationTypeOffset, List{Refer(loops[1]), Refer(loops[0])});
  // Edges 0 and 2 are bottom and top of the inner rectangle, so this distance starts at 40.
  const int width = part.Call(slot::CreateRelation, RelationTypeDistance, List{inner[0], inner[2]});
  const int bottom = Refer(FaceAt(block, {50, 30, 0}));
  const int height = part.Call(slot::CreateRelation, RelationTypeDistance, List{Refer(top), bottom});
  EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, offset));
  // Each change below starts from this state, so that one value can't help or hinder the next.
  const int mark = part.Call(slot::CreateMark);
  // The first pair fixes the type for the braced ones. The offset goes from 5 to 7, the width from
  // 40 to 45, and the height belongs to the block.
  for (const auto& [relation, value] : {std::pair(offset, 7.0), {width, 45}, {height, 25}}) {
    part.Call(slot::RelationSetValue, relation, value);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update)) << value;
    // The offset is asked for after each change: a wider inner rectangle has to take the outer one
    // along, and a change to the block must not disturb it.
    for (const int held : {relation, offset}) EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, held)) << value;
    part.Call(slot::RollToMark, mark);
  }
}

TEST_F(OffsetLoops, ForgetTheirEdges) {
  const int mark = part.Call(slot::CreateMark);
  // An offset relation can be given loops or single edges, and either kind must let go of its edge
  // mapping. The second round begins again from the mark, with loops and wires restored.
  for (const bool isByLoops : {true, false}) {
    const List ends = isByLoops ? List{Refer(loops[0]), Refer(loops[1])} : List{inner[0], outer[0]};
    const int offset = part.Call(slot::CreateRelation, RelationTypeOffset, ends);
    ASSERT_NE(0, offset) << part.Result();
    Array<List> mapping;
    // Pairs facing edges: bottom with bottom, right with right, and so on.
    for (int i = 0; i < 4; ++i) mapping.Add({inner[i], outer[i]});
    part.Call(slot::RelationSetOffsetLoopEdgeMapping, offset, mapping);
    for (const int loop : loops) part.Call(slot::DestroyObject, loop);
    part.Call(slot::MakeBodyBare, List{wires[0]});  // of the whole drawing
    // The list still holds the four pairs set above, so it is the returned count that tells
    // whether the relation has forgotten them.
    EXPECT_EQ(0, part.Call(slot::RelationGetOffsetLoopEdgeMapping, offset, mapping));
    ExpectSound(isByLoops ? "between loops" : "between edges");
    part.Call(slot::RollToMark, mark);
  }
}

// Builds a pattern whose members are patterns, then takes away first its direction and then one of
// its members. Neither may leave a link to something that has ended.
TEST_F(EndedObjects, LeaveEveryPlaceInAPattern) {
  const int plate = MakePlate({.holes = {{20, 30, 4}, {40, 30, 4}, {60, 30, 4}, {80, 30, 4}}});
  // The outer pattern runs along a face of the block, the inner ones along a face of the plate
  // itself. Ending the block therefore takes the direction from the outer pattern alone.
  const int direction = Refer(side), own = Refer(FaceAt(plate, {100, 30, 10}));
  const auto row = [&](const Array<List>& members, double spacing, int along) {
    return part.Call(slot::CreateRectangularPattern, members, 2, 1, spacing, 0.0, along, 0);
  };
  // With a radius of 4, the point at x + 4 lies on the wall of the hole: 24 for the hole at 20.
  const auto hole = [&](double x) { return List{Refer(FaceAt(plate, {x + 4, 30, 10}))}; };
  const int child = row({hole(20), hole(40)}, 20, own), other = row({hole(60), hole(80)}, 20, own);
  // The holes at 20 and 40 repeat as those at 60 and 80, hence a spacing of 40.
  const int pattern = row({{child}, {other}}, 40, direction);
  ASSERT_NE(0, pattern) << part.Result();
  part.Call(slot::MakeBodyBare, List{block});
  List members;
  part.Call(slot::FacePatternGetOccurrence, pattern, 0, members);
  EXPECT_EQ(List{child}, members);
  // The link from child to parent is looked at as well, as the slot above only shows the way down.
  EXPECT_EQ(1, Find<VOVERAD019::Pattern>(part.Tag(), child).GetStructureObjectParents().size());
  ExpectSound("without a direction");
  part.Call(slot::DestroyObject, child);
  // Emptied first, so that what is counted comes from the next call alone.
  members.RemoveAll();
  part.Call(slot::FacePatternGetOccurrence, pattern, 0, members);
  EXPECT_EQ(0, std::ranges::count(members, child));
  ExpectSound("without its child");
}

TEST_F(EndedObjects, IncludeClassesThatHaveBecomeEmpty) {
  const int tops = part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, List{Refer(top)}, nullptr);
  const int other = part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, List{Refer(top)}, nullptr);
  // Each identical class gets a plane class that holds nothing else, which makes four in all.
  for (const int one : {tops, other}) {
    part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSamePlane, List{one}, nullptr);
  }
  EXPECT_EQ(4, part.Call(slot::GetEquivalenceClassCount));
  part.Call(slot::EquivalenceClassMerge, tops, other);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(2, part.Call(slot::GetEquivalenceClassCount)) << "the merged ones, and what only held them";
  // Moves the only member into a new class. The old one is left empty and ends, and so does the
  // plane class around it, so the count falls from 2 to 1.
  const int split = part.Call(slot::EquivalenceClassSplit, tops, List{Refer(top)}, List{0});
  // The one class that remains has to be the new one.
  EXPECT_EQ(ObjectTypeEquivalenceClass, part.Call(slot::GetObjectType, split));
  EXPECT_EQ(1, part.Call(slot::GetEquivalenceClassCount)) << "the one that has lost all members, and what held it";
  // Taking out the last member ends a class just as merging and splitting do.
  part.Call(slot::EquivalenceClassRemoveMember, split, Refer(top), 0);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(0, part.Call(slot::GetEquivalenceClassCount));
  ExpectSound("without classes");
}

TEST_F(EndedObjects, LeaveOneVertexToEachReference) {
  const Vec3 path[] = {{0, 0, 0}, {30, 0, 0}, {30, 20, 0}};
  const int wire = MakeWire(path, false), corner = VertexAt(wire, path[1]);
  // The reference is made before the split, when both edges still share one vertex. Afterwards
  // there are two vertices, and it must not be left with both.
  Refer(corner);
  const Array<List> sides = {{EdgeAt(wire, {15, 0, 0})}, {EdgeAt(wire, {30, 10, 0})}};
  List vertices;
  part.Call(slot::VertexSplitWireBody, corner, sides, 0, vertices);
  EXPECT_EQ(2, vertices.GetSize());
  ExpectSound("after a split");
}

TEST_F(EndedObjects, LeaveRelationsThatStopNoEdit) {
  const int plate = MakePlate({.bosses = {{25, 30, 20, 20, 10}, {75, 30, 20, 20, 10}}});
  for (const RelationType type : {RelationTypeFixed, RelationTypeRigid, RelationTypeDistance}) {
    List ends = {Refer(FaceAt(plate, {0, 30, 10}))};
    // A fixed relation takes one face, the other two kinds take a pair.
    if (type != RelationTypeFixed) ends.Add(Refer(FaceAt(plate, {100, 30, 10})));
    EXPECT_NE(0, part.Call(slot::CreateRelation, type, ends)) << type;
  }
  part.Call(slot::MakeBodyBare, List{plate});
  // The relations outlive the faces they were made on, and the edit below has to succeed with all
  // three still in the part.
  EXPECT_EQ(3, part.Call(slot::GetRelationCount));

  part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane, 1);
  // The plate is 20 thick and the boss 10 high, so its top lies at 30 and the drag to 33 raises it
  // by 3. The other boss has its top in the same plane, which gives the coplanar find something to
  // meet.
  const List ends = {Refer(FaceAt(plate, {25, 30, 30})), Refer(FaceAt(plate, {50, 30, 0}))};
  const int height = part.Call(slot::CreateRelation, RelationTypeDistance, ends);
  part.Call(slot::OperationSetDragRelationValue, height);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRelationValue, height, 33.0);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
}

TEST_F(EndedObjects, AreOnlyThoseOfAnEdit) {
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const Vec3 path[] = {{0, 0, 5}, {10, 0, 6}, {10, 10, 20}, {30, 0, 20}};
  const int wire = MakeWire(path, false);
  ASSERT_NE(0, part.Call(slot::CreateThreeDSketch, List{wire}));
  // The middle of the second edge: halfway from (10, 0, 6) to (10, 10, 20).
  const int line = Refer(EdgeAt(wire, {10, 5, 13}));
  part.Call(slot::AddSelectedReference, line);
  const double origin[] = {0, 0, 0}, way[] = {0, 0, 1};
  part.Call(slot::OperationSetDragLinear, origin, way, origin);
  for (const bool isAskedFor : {false, true}) {
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    List own = {line}, references;
    part.Call(slot::GetObjectsOfType, ObjectTypeReference, &references);
    // The line and two more that configuring has made.
    EXPECT_EQ(3, references.GetSize());
    // The comparison serves as an index: if the line comes first it picks entry 1, otherwise entry
    // 0, so it is never the line. Referring to that entity during the edit makes the reference the
    // host's own, and it must survive the clearing.
    if (isAskedFor) own.Add(Refer(part.Call(slot::ReferenceGetEntity, references[references[0] == line])));
    part.Call(slot::OperationClear);
    part.Call(slot::GetObjectsOfType, ObjectTypeReference, &references);
    EXPECT_EQ(own, references) << references.GetSize();
    part.Call(slot::OperationSetDragLinear, origin, way, origin);
  }
}

// What the host makes after it has read a file lies where it was working.
TEST_F(EndedObjects, LeaveTheCurrentPartitionAsItWas) {
  // The handle is kept in a variable, so it is still alive while the next block is made.
  const InteractionHandle copy = ReadBack();
  VOVERAD019::BXUtils kernel;
  EXPECT_EQ(kernel.EntityGetPartition(block), kernel.EntityGetPartition(MakeBlock()));
}
