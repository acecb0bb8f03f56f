// What a host reads back of the objects that it has made.

#include <gtest/gtest.h>

#include <numbers>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/Operations.h"
#include "host/slots/Body.h"
#include "host/slots/EntityHandle.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "host/slots/Selection.h"
#include "host/slots/Structure.h"
#include "host/slots/Tracking.h"
#include "host/slots/VirtualVertex.h"

using namespace QOR;

namespace {

using List = Array<int>;

// Each test gets its own plate, 20 thick, with three bores of radius 5 along y = 30. The members
// top, bottom, side and holes are references, not faces; where a slot wants the entity itself, the
// tests pass body or what FaceAt finds.
class HostedObjects : public testing::Test, protected Hosted {
 protected:
  int ReferTo(int entity) { return part.Call(slot::CreateReference, entity, 0); }
  int At(const Vec3& place) { return ReferTo(FaceAt(body, place)); }
  // One for which the entry answers its count, with and without a list.
  template <class Slot, class... Arguments>
  List Read(const Slot& entry, const Arguments&... arguments) {
    // The list starts with a stray entry. A slot that added to the list instead of replacing its
    // content would leave one more than it counts, and the size check would fail.
    List tags = {12345};
    const int count = part.Call(entry, arguments..., &tags);
    EXPECT_EQ(count, tags.GetSize());
    EXPECT_EQ(count, part.Call(entry, arguments..., nullptr));
    return tags;
  }

  const int body = MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}, {80, 30, 5}}});
  // The centre of the plate, x = 50 and y = 30, lies in the second bore, so the points for top and
  // bottom are moved to y = 50, clear of the bores, which end at y = 35.
  const int top = At({50, 50, 20}), bottom = At({50, 50, 0}), side = At({100, 50, 10});
  // A point on a bore's wall is its centre plus the radius in x, at half the height: 20 + 5 = 25
  // for the first.
  const int holes[3] = {At({25, 30, 10}), At({55, 30, 10}), At({85, 30, 10})};
};

}  // namespace

TEST_F(HostedObjects, AreFoundByTheirIds) {
  const int relation = part.Call(slot::CreateRelation, RelationTypeDistance, List{top, bottom});
  const int id = part.Call(slot::ObjectGetId, relation);
  // Tag and id are two numbers for the same object. Two slots lead from the id to the tag and two
  // lead back, and both pairs must agree.
  EXPECT_EQ(relation, part.Call(slot::ObjectFindFromId, id));
  EXPECT_EQ(relation, part.Call(slot::GetTagFromId, id));
  EXPECT_EQ(id, part.Call(slot::TaggedEntityGetId, relation));
  EXPECT_EQ(id, part.Call(slot::TaggedEntityGetIdAgain, relation));
  // An id that nothing has gives 0, and the reason is then in the result.
  EXPECT_EQ(0, part.Call(slot::ObjectFindFromId, 987654));
  EXPECT_EQ(ResultTypeNotFound, part.Result());

  part.Call(slot::ObjectSetApplicationString, relation, "wall");
  EXPECT_STREQ("wall", part.Call(slot::ObjectGetApplicationString, relation));
  // An object that was given no string answers with a null pointer, not with an empty text, so a
  // host has to check before it reads.
  EXPECT_EQ(nullptr, part.Call(slot::ObjectGetApplicationString, top));
  part.Call(slot::ObjectSetApplicationProperty, relation, 7, true);
  EXPECT_TRUE(part.Call(slot::ObjectHasApplicationProperty, relation, 7));
  part.Call(slot::ObjectSetApplicationProperty, relation, 7, false);
  EXPECT_FALSE(part.Call(slot::ObjectHasApplicationProperty, relation, 7));
}

TEST_F(HostedObjects, KnowTheirUsers) {
  const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, List{top, bottom});
  const int rule = part.Call(slot::CreateRuleForReferences, RuleTypeDoNotMove, List{top}, nullptr);
  const int alike = part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, List{top}, nullptr);
  // The users come in the order in which they were made: relation, rule, class. Creating them
  // above in another order would change the expected list.
  EXPECT_EQ((List{distance, rule, alike}), Read(slot::ObjectGetUsers, top));
  EXPECT_EQ((List{distance, rule, alike}), Read(slot::ReferenceListObjects, top));
  // Nothing uses side, so the list has to come back empty, without the stray entry that Read put
  // in.
  EXPECT_EQ(List(), Read(slot::ObjectGetUsers, side));
  List rules;
  part.Call(slot::ReferenceGetRules, top, rules);
  EXPECT_EQ(List{rule}, rules);
  EXPECT_EQ(alike, part.Call(slot::GetEquivalenceClass, 0));
  // There is one class, so index 1 is past the end. The answer is 0 with ResultTypeFailed, whereas
  // a selected reference out of range gives ResultTypeNotFound.
  EXPECT_EQ(0, part.Call(slot::GetEquivalenceClass, 1));
  EXPECT_EQ(ResultTypeFailed, part.Result());
}

TEST_F(HostedObjects, AreSelectedInOrder) {
  // The fixture made top before side. Selecting them the other way round shows that the index
  // follows the selection and not the age of the references.
  for (const int reference : {side, top}) part.Call(slot::AddSelectedReference, reference);
  EXPECT_EQ(2, part.Call(slot::GetSelectedReferenceCount));
  EXPECT_EQ(side, part.Call(slot::GetSelectedReference, 0));
  EXPECT_EQ(top, part.Call(slot::GetSelectedReference, 1));
  // With two selected, the valid indices are 0 and 1; these are the nearest ones outside on either
  // side.
  for (const int outside : {-1, 2}) {
    EXPECT_EQ(0, part.Call(slot::GetSelectedReference, outside));
    EXPECT_EQ(ResultTypeNotFound, part.Result());
  }
}

TEST_F(HostedObjects, BelongToParts) {
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {60, 0, 0}, {60, 40, 0}}, true), other = MakeBlock();
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  const int profile = part.Call(slot::CreateProfile, List{wire}, origin, up, along);
  // A body and a profile go in as one list, and the slots below sort them by kind again: one body,
  // one profile and no sketch.
  const int whole = part.Call(slot::CreatePart, List{other, profile});
  ASSERT_NE(0, whole) << part.Result();
  List bodies, profiles, sketches;
  EXPECT_EQ(1, part.Call(slot::PartGetBodies, whole, bodies));
  EXPECT_EQ(List{other}, bodies);
  EXPECT_EQ(1, part.Call(slot::PartGetProfiles, whole, profiles));
  EXPECT_EQ(List{profile}, profiles);
  EXPECT_EQ(0, part.Call(slot::PartGetThreeDSketches, whole, sketches));
  EXPECT_EQ(List(), Read(slot::PartGetFeatures, whole, 0));
  EXPECT_FALSE(part.Call(slot::IsASectionInstance, part.Call(slot::CreateInstance, whole, Double4x4())));
}

TEST_F(HostedObjects, TellHowPatternsRepeat) {
  constexpr double kTurn = 2 * std::numbers::pi / 3;
  PlateShape shape = {.holes = {{50, 30, 3}}};
  // The first bore, at (50, 30), is the axis. The others stand around it at a distance of 15, a
  // third of a turn apart: (65, 30), then about (42.5, 43) and (42.5, 17).
  for (int i = 0; i < 3; ++i) shape.holes.push_back({50 + 15 * std::cos(i * kTurn), 30 + 15 * std::sin(i * kTurn), 3});
  const int flange = MakePlate(shape);
  std::vector<int> walls;
  Array<Double4x4> shifts = {{}, {}};
  for (const auto& hole : shape.holes) walls.push_back(ReferTo(FaceAt(flange, {hole.x + 3, hole.y, 10})));
  for (int i = 0; i < 2; ++i) {
    // A shift leads from the first seed to a later one and has its x and y in the last column. For
    // i = 0 the x is 42.5 - 65 = -22.5. Three seeds therefore need two shifts.
    shifts[i].m[0][3] = shape.holes[i + 2].x - shape.holes[1].x;
    shifts[i].m[1][3] = shape.holes[i + 2].y - shape.holes[1].y;
  }
  // walls[0] is left out of the seeds because it serves as the axis of both circular patterns.
  const Array<List> seeds = {{walls[1]}, {walls[2]}, {walls[3]}};
  const int open = part.Call(slot::LayoutCircularPatternOpen, seeds, kTurn, walls[0]);
  const int closed = part.Call(slot::LayoutCircularPatternClosed, seeds, walls[0]);
  const int free = part.Call(slot::LayoutUserDefinedPattern, seeds, shifts);
  ASSERT_TRUE(open && closed && free);
  EXPECT_EQ(2, part.Call(slot::GetCircularPatternCount));
  // Open and closed patterns are counted together, in the order of their creation, so the closed
  // one has index 1.
  EXPECT_EQ(closed, part.Call(slot::GetCircularPattern, 1));
  EXPECT_EQ(1, part.Call(slot::GetUserDefinedPatternCount));
  EXPECT_EQ(free, part.Call(slot::GetUserDefinedPattern, 0));
  EXPECT_EQ(0, part.Call(slot::GetRectangularPatternCount));
  EXPECT_EQ(0, part.Call(slot::GetRectangularPattern, 0));
  EXPECT_EQ(ResultTypeFailed, part.Result());

  EXPECT_FALSE(part.Call(slot::CircularPatternGetIsClosed, open));
  EXPECT_NEAR(kTurn, part.Call(slot::CircularPatternGetSpacing, open), 1e-12);
  EXPECT_EQ(walls[0], part.Call(slot::CircularPatternGetAxis, open));
  int count = 0, axis = 0;
  bool isClosed = false;
  double spacing = 0;
  part.Call(slot::CircularPatternGetValues, closed, count, isClosed, spacing, axis);
  EXPECT_EQ(3, count);
  EXPECT_TRUE(isClosed);
  // No angle was given for the closed pattern. Its three members share a full turn, which gives
  // the same spacing as the open one was told.
  EXPECT_NEAR(2 * std::numbers::pi / 3, spacing, 1e-12);
  EXPECT_EQ(walls[0], axis);
  // A user defined pattern has no such values. The call fails, and count must be set back to 0
  // instead of keeping the 3 from the call before.
  part.Call(slot::CircularPatternGetValues, free, count, isClosed, spacing, axis);
  EXPECT_NE(ResultTypeSuccess, part.Result());
  EXPECT_EQ(0, count);

  part.Call(slot::StructureObjectSetBehaviour, open, 0, StructureObjectBehaviourTypeChangeSpacing);
  int changing = 0;
  EXPECT_EQ(StructureObjectBehaviourTypeChangeSpacing, part.Call(slot::StructureObjectGetBehaviour, open, changing));
  // The object passed on setting was 0, yet the pattern itself is what comes back as the changing
  // one.
  EXPECT_EQ(open, changing);
}

TEST_F(HostedObjects, StandInMirrors) {
  // The plane x = 50 maps the bore at 20 onto the one at 100 - 20 = 80, so the first and the last
  // hole are true mirror images.
  const int middle = VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0});
  const int plane = ReferTo(middle);
  const int mirror = part.Call(slot::CreateMirror, plane, List{holes[0]}, List{holes[2]});
  ASSERT_NE(0, mirror) << part.Result();
  List members, parents = {12345};
  part.Call(slot::ObjectGetTopLevelParents, holes[0], parents);
  EXPECT_EQ(List{mirror}, parents);
  part.Call(slot::ObjectGetTopLevelStructureMembers, holes[0], members);
  // Starting from one hole, the members are both sides, the mirror itself and its plane, in this
  // order.
  EXPECT_EQ((List{holes[0], holes[2], mirror, plane}), members);
  const Array<List> rigid = {{holes[0], holes[2]}};
  Array<List> groups;
  // Setting takes no structure, just the groups; reading them back is done for one structure, here
  // the mirror that the holes belong to.
  part.Call(slot::StructureSetRigidObjectGroups, rigid);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  part.Call(slot::StructureGetRigidObjectGroups, mirror, groups);
  EXPECT_EQ(rigid, groups);
  part.Call(slot::StructureGetImpliedRigidObjectGroups, mirror, groups);
  EXPECT_EQ(Array<List>{{mirror}}, groups) << "both sides are the whole";

  const int height = part.Call(slot::CreateRelation, RelationTypeDistance, List{top, bottom});
  part.Call(slot::StructureSetRigidObjectGroups, Array<List>{{holes[0], height}});
  // Without the relation the group would hold a single object. It disappears as a whole instead of
  // staying with one member.
  part.Call(slot::DestroyObject, height);
  part.Call(slot::StructureGetRigidObjectGroups, mirror, groups);
  EXPECT_EQ(Array<List>(), groups) << "one of them is gone";
}

TEST_F(HostedObjects, MeetAtVirtualVertices) {
  const double corner[] = {100, 60, 20};
  // The three faces lie in z = 20, x = 100 and y = 60, so their planes meet in the corner given
  // above. The defining references must come back in the order of this list.
  const List planes = {top, side, At({50, 60, 10})};
  const int vertex = part.Call(slot::CreateVirtualVertex, planes, corner);
  ASSERT_NE(0, vertex) << part.Result();
  List defining;
  part.Call(slot::VirtualVertexGetDefiningReferences, vertex, defining);
  EXPECT_EQ(planes, defining);
  // Top and bottom are parallel, so there is no point to make a vertex of.
  EXPECT_EQ(0, part.Call(slot::CreateVirtualVertex, List{top, bottom}, corner)) << "they never meet";
  EXPECT_NE(ResultTypeSuccess, part.Result());
}

TEST_F(HostedObjects, HaveHandlesAndConstructionBodies) {
  // The handle is made on the face itself, not on a reference to it. As the checks below show,
  // 1001 comes back as its type and 1 as its identifier.
  const int face = FaceAt(body, {50, 50, 20}), handle = part.Call(slot::MakeEntityHandle, List{face}, 1001, 1, 0);
  ASSERT_NE(0, handle) << part.Result();
  EXPECT_EQ(1, part.Call(slot::EntityHandleGetIdentifier, handle, 0));
  EXPECT_EQ(1001, part.Call(slot::EntityHandleGetType, handle, 0));
  EXPECT_EQ(List{handle}, Read(slot::BodyGetEntityHandles, body, 0, 1));
  part.Call(slot::DeleteEntityHandle, handle, 0);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(List(), Read(slot::BodyGetEntityHandles, body, 0, 1));

  const int main = MakeBlock(), helper = MakeBlock(10, 10, 10);
  // Being generic, this asks any slot that takes a tag and a trailing 0. Both slots below answer
  // for one body, so parent and helper are asked separately.
  const auto is = [&](const auto& slot, int tag) { return part.Call(slot, tag, 0); };
  EXPECT_FALSE(is(slot::BodyIsParentBody, main) || is(slot::BodyIsConstructionBody, helper));
  part.Call(slot::MakeConstructionBody, main, helper, 0);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_TRUE(is(slot::BodyIsParentBody, main) && is(slot::BodyIsConstructionBody, helper));
  EXPECT_EQ(main, part.Call(slot::BodyGetParentBody, helper, 0));
  List helpers;
  EXPECT_EQ(1, part.Call(slot::BodyAskConstructionBodies, main, 0, &helpers));
  EXPECT_EQ(List{helper}, helpers);
  part.Call(slot::MakeConstructionBody, main, helper, 0);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "it is one already";
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {10, 0, 0}}, false);
  const double position[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  // The profile is what turns the wire into a drawing, and a drawing is refused as a construction
  // body. Without this call the refusal below would have no cause.
  ASSERT_NE(0, part.Call(slot::CreateProfile, List{wire}, position, normal, x));
  part.Call(slot::MakeConstructionBody, main, wire, 0);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "it is a drawing";

  // Packed into the main body, and unpacked again.
  const int onHelper = part.Call(slot::CreateReference, TopFace(helper), 0);
  part.Call(slot::BodyContractConstruction, helper, 0);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "it is not the main one";
  part.Call(slot::BodyContractConstruction, main, 0);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  // Packing deletes the helper from the kernel, and the reference to its top goes too: its type is
  // then 0. Tags kept from before the packing must not be used again.
  EXPECT_FALSE(VOVERAD019::BXUtils().EntityIsValid(helper));
  EXPECT_EQ(0, part.Call(slot::GetObjectType, onHelper));
  part.Call(slot::BodyExpandConstructionBodies, main, 0);
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "without options";
  part.Call(slot::BodyExpandConstructionBodies, main, part.Call(slot::CreateBodyExpandConstructionBodiesOptions));
  // The list still names the deleted helper, while helpers[0] below has to be the unpacked body.
  // That body is recognised by its volume, 10 * 10 * 10 = 1000, since the old tag is gone.
  helpers.RemoveAll();
  ASSERT_EQ(1, part.Call(slot::BodyAskConstructionBodies, main, 0, &helpers));
  EXPECT_NEAR(1000, Volume(helpers[0]), 1e-6);
}

TEST_F(HostedObjects, AreTrackedAsTheHostWants) {
  // Checks the value that a new interaction starts with, then flips it once. The switch stays
  // flipped, which is harmless to the others because each call is for a different pair of slots.
  const auto expectSwitch = [this](const auto& set, const auto& get, bool initial) {
    EXPECT_EQ(initial, part.Call(get));
    part.Call(set, !initial);
    EXPECT_EQ(!initial, part.Call(get));
  };
  expectSwitch(slot::TrackingSetTrackChanges, slot::TrackingGetTrackChanges, true);
  expectSwitch(slot::TrackingSetMergeCallbackData, slot::TrackingGetMergeCallbackData, false);
  expectSwitch(slot::TrackingSetReportUpdateData, slot::TrackingGetReportUpdateData, false);
}
