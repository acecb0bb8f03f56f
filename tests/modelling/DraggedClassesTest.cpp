// Faces that a host has declared the same, and what a drag does to them.

#include <gtest/gtest.h>

#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "api/DrawnEdit.h"
#include "api/HostedEdit.h"
#include "api/HostedFind.h"
#include "api/LinearDrag.h"
#include "geometry/Bezier.h"
#include "geometry/CurveDescriptor.h"
#include "host/Enums.h"
#include "host/slots/Coincident.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Debug.h"
#include "host/slots/Drag.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FoundData.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "host/slots/Replace.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/Taper.h"
#include "host/slots/VirtualVertex.h"
#include "kernel/bx_tokens.h"

using namespace QOR;

namespace {

// A block with a groove across its top: two tops at one height.
class DraggedClasses : public testing::Test {
 protected:
  // The last argument is the instance, and 0 means the face is referred to without one.
  int ReferTo(const Vec3& place) { return part_.Call(slot::CreateReference, FaceAt(body_, place), 0); }
  int Identical(const Array<int>& members) {
    return part_.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, members, nullptr);
  }

  // Drags the left top up, and back again.
  double VolumeAfter(double height) {
    // The volume is read between the update and the abort, while the step is in the body. The
    // abort then brings the body back, so calls can follow each other and start from the same
    // 114000. What has moved can be read from the result: the two tops have 40 * 60 = 2400 each,
    // so a height of 5 gives 126000 for the left one alone and 138000 for both.
    const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, position[] = {0, 0, height};
    const int selected = ReferTo(left_);
    part_.Call(slot::AddSelectedReference, selected);
    part_.Call(slot::OperationSetDragLinear, origin, up, origin);
    EXPECT_TRUE(part_.Call(slot::OperationConfigure)) << part_.Result();
    part_.Call(slot::OperationStart);
    part_.Call(slot::OperationStepDragLinear, position);
    EXPECT_EQ(UpdateStatusModelChanged, part_.Call(slot::OperationUpdate)) << part_.Result();
    const double volume = Volume(body_);
    part_.Call(slot::OperationAbort);
    part_.Call(slot::OperationClear);
    return volume;
  }

  Hosted hosted_;
  // Members are initialised in the order they stand in, so this reference has to come after
  // hosted_.
  InteractionHandle& part_ = hosted_.part;
  const int body_ = MakeGroovedBlock();
  const Vec3 left_{20, 30, 20}, right_{80, 30, 20};
};

}  // namespace

TEST_F(DraggedClasses, MoveAsOneUntilTheyAreSplit) {
  // The class has to outlive the aborted drag, the split and the roll back, because the same tag
  // is asked again at the end.
  const int left = ReferTo(left_), right = ReferTo(right_);
  const int tops = Identical({left, right});
  ASSERT_NE(0, tops);
  EXPECT_NEAR(138000, VolumeAfter(5), 1e-5);
  // The abort inside VolumeAfter has taken the drag back.
  EXPECT_NEAR(114000, Volume(body_), 1e-5);

  const int mark = part_.Call(slot::CreateMark);
  // Moves the right top into a class of its own, so the drag that follows takes only the left one:
  // 114000 + 2400 * 5 = 126000.
  EXPECT_NE(0, part_.Call(slot::EquivalenceClassSplit, tops, Array<int>{right}, Array<int>{0}));
  EXPECT_NEAR(126000, VolumeAfter(5), 1e-5);
  part_.Call(slot::RollToMark, mark);
  // Rolling back must also restore the membership, not just make the split class disappear.
  EXPECT_EQ(2, part_.Call(slot::EquivalenceClassGetMembers, tops, nullptr, nullptr));
  EXPECT_NEAR(138000, VolumeAfter(5), 1e-5);
}

TEST_F(DraggedClasses, MayBeLabelledOnTheFacesThemselves) {
  // These are the faces themselves and not references to them. Labels made on them have to be
  // found by a drag that selects through a reference.
  const Array<int> tops{FaceAt(body_, left_), FaceAt(body_, right_)};
  // A top at z = 20 and the bottom at z = 0 are not in one place, so the call must refuse them.
  // The refusal must not spoil the valid pair that follows.
  part_.Call(slot::MakeCoincident, Array<int>{tops[0], FaceAt(body_, {50, 30, 0})}, 0);
  EXPECT_NE(ResultTypeSuccess, part_.Result()) << "they are apart";
  part_.Call(slot::MakeCoincident, tops, 0);
  EXPECT_EQ(ResultTypeSuccess, part_.Result());
  EXPECT_NEAR(138000, VolumeAfter(5), 1e-5);
  // With the labels gone the left top moves alone again.
  part_.Call(slot::DeleteCoincidentRelations, tops, 0);
  EXPECT_NEAR(126000, VolumeAfter(5), 1e-5);
}

TEST_F(DraggedClasses, FollowThroughOtherClassesAndRelations) {
  // The tops start in two classes with one member each. What ties them together is added by the
  // case, so a drag that carries both has followed the link between the classes.
  const int left = Identical({ReferTo(left_)}), right = Identical({ReferTo(right_)});
  const auto headOf = [this](int tops) { return part_.Call(slot::EquivalenceClassCreateHeadReference, tops); };
  const int bottom = ReferTo({50, 30, 0});
  // The volumes are those for a height of 5. A common plane lifts both tops. In the last case the
  // bottom follows the left top at its distance: the top adds 12000, the bottom takes 6000 * 5 =
  // 30000 away, and 96000 remains.
  const struct {
    const char* what;
    std::function<int()> hold;
    double volume;
  } cases[] = {
      {"one plane",
       [&] {
         return part_.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSamePlane, Array<int>{left, right},
                           nullptr);
       },
       138000},
      {"one plane, with heads",
       [&] {
         headOf(right);
         return headOf(
             part_.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSamePlane, Array<int>{left, right}, nullptr));
       },
       138000},
      {"a distance from the head",
       [&] {
         return part_.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{headOf(left), bottom});
       },
       96000},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // The mark is taken before the link is made, and the roll back removes it, so no case inherits
    // the link of the one before.
    const int mark = part_.Call(slot::CreateMark);
    ASSERT_NE(0, c.hold()) << part_.Result();
    for (const double height : {5.0, 1e-4}) {
      // The change of volume is linear in the height. For 1e-4 the common plane gives 114000.48
      // and the distance 113999.64, so even this small step has to carry the linked face.
      EXPECT_NEAR(114000 + (c.volume - 114000) * height / 5, VolumeAfter(height), 1e-5) << height;
    }
    part_.Call(slot::RollToMark, mark);
  }
}

// An update without an edit holds no classes.
TEST_F(DraggedClasses, FollowARelationOnTheirHeadOrStay) {
  // The relation refers to the head, not to a face, so the tops can only follow it through their
  // class.
  const int tops = Identical({ReferTo(left_), ReferTo(right_)}), bottom = ReferTo({50, 30, 0});
  const int head = part_.Call(slot::EquivalenceClassCreateHeadReference, tops);
  const int height = part_.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{bottom, head});
  part_.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{bottom});
  // The bodies stand 20 apart here, so 25 asks for a change. The plain update does not make it,
  // and the body keeps its volume.
  part_.Call(slot::RelationSetValue, height, 25.0);
  EXPECT_NE(UpdateStatusModelChanged, part_.Call(slot::Update));
  EXPECT_NEAR(114000, Volume(body_), 1e-5);

  // Sets the value back to the real distance, so that the drag starts from a relation that holds.
  part_.Call(slot::RelationSetValue, height, 20.0);
  part_.Call(slot::OperationSetDragRelationValue, height);
  ASSERT_TRUE(part_.Call(slot::OperationConfigure)) << part_.Result();
  part_.Call(slot::OperationStart);
  part_.Call(slot::OperationStepDragRelationValue, height, 25.0);
  EXPECT_EQ(UpdateStatusModelChanged, part_.Call(slot::OperationUpdate)) << part_.Result();
  part_.Call(slot::OperationEnd);
  part_.Call(slot::OperationClear);
  EXPECT_NEAR(138000, Volume(body_), 1e-5);
  // The stepped value stays in the relation after the operation has ended and been cleared.
  EXPECT_EQ(25, part_.Call(slot::RelationGetValue, height));
}

// Where nothing else ties them the face change alone sees to it, and leaves the heads on the body.
TEST_F(DraggedClasses, AreDrivenApartByTheirHeads) {
  // Neither side is fixed in this test.
  part_.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  Array<int> heads;
  // Makes one class with the bottom alone and one with both tops, and keeps only their heads for
  // the relation.
  for (const Array<int>& members : {Array<int>{ReferTo({50, 30, 0})}, {ReferTo(left_), ReferTo(right_)}}) {
    heads.Add(part_.Call(slot::EquivalenceClassCreateHeadReference, Identical(members)));
  }
  const int offset = part_.Call(slot::CreateRelation, RelationTypeOffset, heads);
  part_.Call(slot::OperationSetDragRelationValue, offset);
  ASSERT_TRUE(part_.Call(slot::OperationConfigure)) << part_.Result();
  part_.Call(slot::OperationStart);
  part_.Call(slot::OperationStepDragRelationValue, offset, 25.0);
  EXPECT_EQ(UpdateStatusModelChanged, part_.Call(slot::OperationUpdate)) << part_.Result();
  // The volume also tells which side has moved: both tops going up by 5 add 24000, whereas the
  // bottom going down by 5 would add 30000.
  EXPECT_NEAR(138000, Volume(body_), 1e-5);
}

TEST(FixedClasses, LetOtherFacesMove) {
  HostedEdit hosted(MakeGroovedBlock);
  InteractionHandle& part = hosted.part;
  const auto referTo = [&](const Vec3& place) {
    return part.Call(slot::CreateReference, FaceAt(hosted.body, place), 0);
  };
  const Array<int> tops{referTo({20, 30, 20}), referTo({80, 30, 20})};
  // The tops are fixed one by one and are in one class besides, so the same thing is said twice.
  // That must not stop the configure.
  for (const int top : tops) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{top});
  ASSERT_NE(0, part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, tops, nullptr));
  const int side = hosted.Select(FaceAt(hosted.body, {50, 0, 5}));
  // Ties the dragged side to a fixed top without hindering it, since a side that moves along y
  // stays perpendicular.
  part.Call(slot::CreateRelation, RelationTypePerpendicular, Array<int>{side, tops[0]});
  ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, -6, 0}));
  // The section along y is 100 * 20 less the groove, 114000 / 60 = 1900, and 6 more of it makes
  // 11400.
  EXPECT_NEAR(125400, Volume(hosted.body), 1e-5);
}

TEST(NewClasses, BringTheirMembersTogether) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The bosses end at z = 25 and z = 30, so the plate starts with 126000.
  const int plate = MakePlate({.bosses = {{20, 30, 20, 20, 5}, {70, 30, 20, 20, 10}}});
  const auto referTo = [&](const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(plate, place), 0); };
  const Array<int> tops{referTo({20, 30, 25}), referTo({70, 30, 30})};
  const int both = part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, tops, nullptr);
  // With the lower top fixed, the higher one has to come down: 120000 + 2 * 400 * 5 = 124000.
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{tops[0]});
  part.Call(slot::OperationSetNewEquivalenceClass, both);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  // There is no step, for the class itself says where its members have to go. One update after the
  // start brings them there.
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  EXPECT_NEAR(124000, Volume(plate), 1e-5);
}

// The plate keeps its thickness, which is found, also when that has been found before.
TEST(NewClasses, BringTheirMembersTogetherWhenConfiguredAgain) {
  for (const int configures : {1, 2}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    // The find is set up before the plate is made and applies to the configures below.
    LookForAll(part, GeometricFindRelationshipTypeOffset);
    const int plate = MakePlate({.bosses = {{30, 30, 20, 20, 10}}});
    Array<int> tops;
    for (const Vec3& place : {Vec3{30, 30, 30}, {80, 30, 20}})
      tops.Add(part.Call(slot::CreateReference, FaceAt(plate, place), 0));
    part.Call(slot::OperationSetNewEquivalenceClass,
              part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, tops, nullptr));
    // The second configure meets what the first one has found and must lead to the same result.
    for (int i = 0; i < configures; ++i) ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    // The top of the boss comes down from 30 to the plate at 20 and the boss disappears, leaving
    // 100 * 60 * 20. Had the plate risen to the boss instead, the volume would be 180000.
    EXPECT_NEAR(120000, Volume(plate), 1e-5) << configures;
  }
}

// One is drafted at once. It can no longer be of their shape, nor keep its radius, and all can still be dragged.
TEST(ClassesOfRoundFaces, LetGoOfAnotherShape) {
  // The walls are held alike in two ways: as classes of one shape, or by a radius relation on each
  // wall.
  for (const bool haveOneShape : {true, false}) {
    HostedEdit hosted([] { return MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}, {80, 30, 5}}}); });
    InteractionHandle& part = hosted.part;
    Array<int> walls, classes;
    for (const double x : {25, 55, 85}) {
      walls.Add(part.Call(slot::CreateReference, FaceAt(hosted.body, {x, 30, 10}), 0));
      // The reference that was just added, taken as the only member.
      const Array<int> wall{walls[walls.GetSize() - 1]};
      if (haveOneShape) {
        classes.Add(part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, wall, nullptr));
      } else {
        part.Call(slot::CreateRelation, RelationTypeRadius, wall);
      }
    }
    if (haveOneShape) part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSameShape, classes, nullptr);
    const double up[] = {0, 0, 1};
    // The draft turns the first wall about its edge at z = 0, so the hole keeps its radius of 5
    // there and changes it further up.
    part.Call(slot::Taper, Array<int>{FaceAt(hosted.body, {25, 30, 10})}, up, 0.05,
              Array<Array<int>>{{EdgeAt(hosted.body, {25, 30, 0})}}, part.Call(slot::CreateTaperOptions));
    ASSERT_EQ(ResultTypeSuccess, part.Result());
    // The drafted hole comes first, then the two that are still cylinders. The selection is taken
    // back after a drag, otherwise the next one would move the earlier holes as well.
    for (int i = 0; i < 3; ++i) {
      part.Call(slot::AddSelectedReference, walls[i]);
      ASSERT_TRUE(StartLinearDrag(part, {0, 3, 0})) << part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 3, 0}));
      part.Call(slot::OperationEnd);
      part.Call(slot::OperationClear);
      part.Call(slot::RemoveSelectedReference, walls[i]);
      // Looks at z = 0, where all three holes still have a radius of 5. That allows one formula
      // for the drafted hole and the others: the middle one is expected at (55, 33, 0).
      EXPECT_NO_THROW(EdgeAt(hosted.body, {25 + 30.0 * i, 33, 0}));
    }
  }
}

// The boss would have to stand on the hole. As they never had one axis, a drag does not give them one.
TEST(ClassesOfRoundFaces, LoseNoHoleUnderABoss) {
  HostedEdit hosted([] { return MakePlate({.holes = {{30, 30, 5}}, .roundBosses = {{70, 30, 8, 10}}}); });
  InteractionHandle& part = hosted.part;
  // Selects the hole, so the boss would move only on account of the class.
  const int hole = hosted.Select(FaceAt(hosted.body, {35, 30, 10}));
  const int boss = part.Call(slot::CreateReference, FaceAt(hosted.body, {78, 30, 25}), 0);
  Array<int> classes;
  for (const int wall : {hole, boss}) {
    classes.Add(part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{wall}, nullptr));
  }
  part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSameAxis, classes, nullptr);
  ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 3, 0}));
  // The hole has gone from y = 30 to 33 while the boss has kept its place, so both walls still
  // exist.
  for (const Vec3& wall : {Vec3{35, 33, 10}, {78, 30, 25}}) EXPECT_NO_THROW(FaceAt(hosted.body, wall)) << wall.x;
}

TEST(ClassesOfPlanes, GiveNoPartAnotherShapeBeforeTheyHold) {
  HostedEdit hosted([] { return MakeChamferBlock(5); });
  // These two planes are perpendicular, so the class cannot hold as the block stands.
  const Array<int> sideAndTop{hosted.Select(FaceAt(hosted.body, {0, 30, 10})),
                              hosted.part.Call(slot::CreateReference, FaceAt(hosted.body, {50, 30, 20}), 0)};
  ASSERT_NE(0, hosted.part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, sideAndTop, nullptr));
  ASSERT_TRUE(StartLinearDrag(hosted.part, {1, 0, 0})) << hosted.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(hosted.part, {-2, 0, 0}));
  // The side at x = 0 has its full 60 * 20, so moving it out by 2 adds 2400. More or less than
  // that would mean the top or the chamfer had been changed as well.
  EXPECT_NEAR(Volume(MakeChamferBlock(5)) + 2400, Volume(hosted.body), 1e-5);
}

// While they are found to be one, all axes hang on the first.
TEST(PlanesOfAxes, StayWithTheirOwnAxes) {
  HostedFind host;
  InteractionHandle& part = host.part;
  // The plane of index 0 takes the holes at x = 20 and 40, the other one those at 60 and 80.
  const int plate = MakePlate({.holes = {{20, 30, 5}, {40, 30, 5}, {60, 30, 5}, {80, 30, 5}}});
  const int side = part.Call(slot::CreateReference, FaceAt(plate, {0, 30, 10}), 0);
  part.Call(slot::SetCoplaxisReferences, Array<int>{side});
  host.LookFor(GeometricFindRelationshipTypeCoplaxis, {GeometricFindGeometryTypeCylinder});
  int planes[2];
  for (const int i : {0, 1}) {
    const double position[] = {0, 30, 0}, normal[] = {0, 1, 0};
    const int plane = part.Call(slot::CreateCoplaxisPlane, Array<int>{side}, position, normal);
    planes[i] = part.Call(slot::CoplaxisGetPlaneReference, plane);
    for (const double x : {15.0, 35.0}) {
      // The walls are picked 5 to the left of their axes: 15 and 35, then 55 and 75.
      int member = part.Call(slot::CreateReference, FaceAt(plate, {x + 40 * i, 30, 10}), 0);
      // The variable holds the reference first and then the class made of it, so the class of the
      // axis contains the class of the wall. The head is taken from the outer one.
      for (const auto type : {EquivalenceClassTypeIdentical, EquivalenceClassTypeSameAxis}) {
        member = part.Call(slot::CreateEquivalenceClass, type, Array<int>{member}, nullptr);
      }
      const int axis = part.Call(slot::EquivalenceClassCreateHeadReference, member);
      EXPECT_NE(0, part.Call(slot::CreateRelation, RelationTypeCoincident, Array<int>{planes[i], axis}));
    }
  }
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(plate, {15, 30, 10}), 0));
  ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 5, 0}));
  part.Call(slot::OperationEnd);
  // The last hole belongs to the second plane and was not selected. Its wall at y = 35 shows that
  // the whole row has moved.
  EXPECT_NE(0, FaceAt(plate, {75, 35, 10}));
  for (const int plane : planes) {
    VOVERAD019::GeometryDefinition shape;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, plane), shape);
    // The planes are read through their references after the end of the operation, so both must
    // have gone along from 30 to 35.
    EXPECT_NEAR(35, shape.position.y, 1e-9);
  }
}

TEST(HeadsOfClasses, TakeThePlaceAndSizeOfTheirMembers) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int plate = MakePlate({.holes = {{30, 30, 5}}, .roundBosses = {{70, 30, 8, 10}}});
  const int walls[] = {part.Call(slot::CreateReference, FaceAt(plate, {35, 30, 10}), 0),
                       part.Call(slot::CreateReference, FaceAt(plate, {78, 30, 25}), 0)};
  Array<int> classes;
  int heads[2];
  for (int i = 0; i < 2; ++i) {
    classes.Add(part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{walls[i]}, nullptr));
    // Heads are made before either edit, so what is read at the end has been carried through both.
    heads[i] = part.Call(slot::EquivalenceClassCreateHeadReference, classes[i]);
  }
  const int alike = part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSameShape, classes, nullptr);
  // The first operation gives the hole of radius 5 and the boss of radius 8 one size, which is (5
  // + 8) / 2 = 6.5 with neither of them fixed.
  part.Call(slot::OperationSetNewEquivalenceClass, alike);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  part.Call(slot::OperationEnd);
  // Cleared, so that the linear drag below is set up as an operation of its own.
  part.Call(slot::OperationClear);

  const double origin[] = {0, 0, 0}, way[] = {0, 1, 0}, position[] = {0, 3, 0};
  part.Call(slot::AddSelectedReference, walls[0]);
  part.Call(slot::OperationSetDragLinear, origin, way, origin);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragLinear, position);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  part.Call(slot::OperationEnd);
  // The classes share their shape and not their place. Only the hole moves, from y = 30 to 33, and
  // the boss stays where it was.
  const double places[][2] = {{30, 33}, {70, 30}};
  for (int i = 0; i < 2; ++i) {
    VOVERAD019::GeometryDefinition head;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, heads[i]), head);
    EXPECT_NEAR(places[i][0], head.position.x, 1e-9);
    EXPECT_NEAR(places[i][1], head.position.y, 1e-9);
    EXPECT_NEAR(6.5, head.radius, 1e-9);
  }
}

// And so does the point where they would meet.
TEST(HeadsOfClasses, FollowEditsInOneCall) {
  // Two direct calls reach the same shape without a staged operation: one offsets the side by 5,
  // the other replaces its surface by a plane at x = 105.
  for (const bool isReplaced : {false, true}) {
    SCOPED_TRACE(isReplaced);
    HostedEdit hosted;
    InteractionHandle& part = hosted.part;
    const auto refer = [&](const Vec3& place) {
      return part.Call(slot::CreateReference, FaceAt(hosted.body, place), 0);
    };
    const int side = refer({100, 30, 10});
    const int head =
        part.Call(slot::EquivalenceClassCreateHeadReference,
                  part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{side}, nullptr));
    // Names the corner where the right side, the top and the front meet before the edit.
    const double near[] = {100, 0, 20};
    const int corner =
        part.Call(slot::CreateVirtualVertex, Array<int>{side, refer({50, 30, 20}), refer({50, 0, 10})}, near);
    const Array<int> sides{FaceAt(hosted.body, {100, 30, 10})};
    VOVERAD019::BXUtils kernel;
    if (isReplaced) {
      part.Call(slot::ReplaceFaces, sides, Array<int>{kernel.PlaneCreate({105, 0, 0}, {1, 0, 0})}, Array<int>{1}, 0);
    } else {
      part.Call(slot::OffsetFaces, sides, Array<double>{5}, 0);
    }
    // 105 * 60 * 20. Asserted first, because the places checked below mean something only if the
    // side has moved.
    ASSERT_NEAR(126000, Volume(hosted.body), 1e-5);
    VOVERAD019::GeometryDefinition common, point;
    kernel.EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, head), common);
    EXPECT_NEAR(105, common.position.x, 1e-9);
    kernel.EntityGetGeometryDefinition(part.Call(slot::VirtualVertexGetVirtualPointEntityTag, corner), point);
    // Two of the three planes have stayed, so the common point moves along x alone.
    EXPECT_NEAR(0, Length(Vec3{point.position.x, point.position.y, point.position.z} - Vec3{105, 0, 20}), 1e-9);
  }
}

// What the members have in common goes where they go, also what the solver cannot move.
TEST_F(DraggedClasses, TakeTheirCommonCurveAlong) {
  using namespace VOVERAD019;
  BXUtils kernel;
  const QORBody body = QORBody::FromTag(body_);
  const auto makeBcurve = [&](double y) { return kernel.BcurveCreate(MakeBezier({{0, y, 0}, {10, y, 0}}), &body); };
  const int offset = makeBcurve(3);
  // The fourth curve lies 3 beside a straight one at y = 0, and the two have to be joined into a
  // group before the offset curve is used.
  kernel.OffsetCurveSetData(offset, 3, 0, false);
  ASSERT_TRUE(kernel.OffsetCurveGroupJoin(makeBcurve(0), offset));
  // All the curves start in the plane z = 0, whatever their kind. The z of a point on one is then
  // the height it was dragged to.
  const struct {
    const char* what;
    int curve;
  } cases[] = {{"line", kernel.LineCreate({0, 0, 0}, GetXAxisDir(), &body)},
               {"B-curve", makeBcurve(5)},
               {"conic", kernel.ConicCreate(ConicDef({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}, 0.4), &body)},
               {"offset curve", offset}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int member = part_.Call(slot::CreateReference, c.curve, 0);
    // A class with a single member is enough: its head is a curve of its own, which has to follow
    // the member.
    const int common = part_.Call(slot::EquivalenceClassCreateHeadReference, Identical({member}));
    ASSERT_NE(0, common) << part_.Result();
    part_.Call(slot::AddSelectedReference, member);
    ASSERT_TRUE(StartLinearDrag(part_, {0, 0, 1}));
    // A middling, a tiny and a large step, the last one to the other side. Heights count from the
    // start, so no step adds to the one before.
    for (const double height : {5.0, 1e-6, -40.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part_, {0, 0, height}));
      std::vector<Vec> position;
      // Evaluates the head at its parameter 0.5 without derivatives, so the result holds just the
      // point.
      ASSERT_TRUE(kernel.CurveEvaluate(part_.Call(slot::ReferenceGetEntity, common), 0.5, 0, position));
      EXPECT_NEAR(height, position.front().z, 1e-9);
    }
    part_.Call(slot::OperationEnd);
    part_.Call(slot::OperationClear);
    // Otherwise the next case would drag this curve too.
    part_.Call(slot::RemoveSelectedReference, member);
  }
}

namespace {

// 20 x 60, with a notch 5 deep between every two lands of 40, and a bore through all of them.
int MakeBoredLands(int lands) {
  // The land with index n reaches from z = 60 * n to 60 * n + 40. The bore, at x = 17.5 with a
  // radius of 1, passes through the notches, which are open from x = 15 to 20. They divide its
  // wall into one cylinder for each land.
  NetBuilder builder(BX::BodyType::Solid);
  std::vector<std::array<double, 2>> outline = {{0, 0}, {20, 0}};
  for (int land = 1; land < lands; ++land) {
    // For the first notch these are z = 40 and 60. Two lands thus give eight corners and a height
    // of 100.
    const double end = 60 * land - 20, next = 60 * land;
    outline.insert(outline.end(), {{20, end}, {15, end}, {15, next}, {20, next}});
  }
  outline.insert(outline.end(), {{20, 60.0 * lands - 20}, {0, 60.0 * lands - 20}});
  std::vector<Vec3> front, back;
  for (const auto& [x, z] : outline) front.push_back({x, 0, z}), back.push_back({x, 60, z});
  // A side of the outline becomes a rectangle from the front to the back, and the last corner is
  // joined to the first.
  for (std::size_t i = 0; i < front.size(); ++i) {
    const std::size_t next = (i + 1) % front.size();
    kernel::Net::Face& face = builder.Polygon(std::array{front[next], front[i], back[i], back[next]});
    // Level sides are the ends of lands, and the bore passes through them. They have even indices:
    // with two lands 0 and 4 are undersides, 2 and 6 upper sides. The remainder by 4 therefore
    // tells which way round the hole has to run.
    if (front[i].z == front[next].z)
      face.loops.push_back({.fins = {builder.Ring({17.5, 30, front[i].z}, 1, i % 4 == 0)}});
  }
  builder.Polygon(front);
  // Turned round only after the loop, which pairs front and back corners by index. The polygon of
  // the back has to run the other way so that it faces outwards.
  std::ranges::reverse(back);
  builder.Polygon(back);
  // The rings of the wall run opposite to those of the holes at the same heights, because an edge
  // is passed in both directions by its two faces.
  for (int land = 0; land < lands; ++land) {
    const Vec3 start{17.5, 30, 60.0 * land}, end{17.5, 30, 60.0 * land + 40};
    builder.Face(kernel::MakeCylinder(kernel::Frame(start, {0, 0, 1}), 1), false,
                 {{builder.Ring(start, 1, false)}, {builder.Ring(end, 1)}});
  }
  return builder.Commit();
}

}  // namespace

// The class of the two walls was only found: the host may have it let go where it contradicts what is fixed.
TEST(FoundClasses, GiveWayWhenTheHostWantsIt) {
  for (const bool relaxes : {false, true}) {
    HostedFind hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    // The host's choice consists of the solver and the mode together. The assertion makes sure
    // both were accepted before the outcome is blamed on the drag.
    if (relaxes) {
      part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
      part.Call(slot::SetConfigureAutoRelaxMode, AutoRelaxModeFoundOnly);
      ASSERT_EQ(ResultTypeSuccess, part.Result());
    }
    hosted.LookFor(GeometricFindRelationshipTypeSameAxis, {GeometricFindGeometryTypeCylinder});
    const int body = MakeBoredLands(2);
    // A point on the wall is 17.5 - 1 = 16.5 in x, half way up each of the two lands.
    const int walls[] = {FaceAt(body, {16.5, 30, 20}), FaceAt(body, {16.5, 30, 80})};
    const int fixed = part.Call(slot::CreateReference, walls[0], 0);
    part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{fixed});
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, walls[1], 0));
    const std::string before = Dump(body);
    const bool isConfigured = StartLinearDrag(part, {1, 0, 0});
    // The step is taken only if the configure has succeeded, since without the choice the
    // contradiction may already end there.
    const bool isChanged = isConfigured && StepLinearDrag(part, {0.5, 0, 0}) == UpdateStatusModelChanged;
    EXPECT_EQ(relaxes, isChanged) << part.Result();
    if (!relaxes) {
      EXPECT_EQ(before, Dump(body));
      continue;
    }
    EXPECT_NE(0, FaceAt(body, {16.5, 30, 20}));
    // The second wall has gone from 16.5 to 17, away from the fixed one, so the two no longer
    // share an axis.
    EXPECT_NE(0, FaceAt(body, {17, 30, 80}));
    int count = 0;
    // The classes include others than the one looked for, so they are filtered by type.
    for (int i = 0; i < part.Call(slot::GetEquivalenceClassCount); ++i) {
      const int shared = part.Call(slot::GetEquivalenceClass, i);
      if (part.Call(slot::EquivalenceClassGetType, shared) != EquivalenceClassTypeSameAxis) continue;
      const int found = part.Call(slot::ObjectGetFoundData, shared);
      EXPECT_EQ(FoundDataStateRelax, part.Call(slot::FoundDataGetState, found));
      Array<int> members;
      part.Call(slot::EquivalenceClassGetMembers, shared, &members, nullptr);
      for (const int member : members) {
        EXPECT_EQ(FoundDataStateRelax, part.Call(slot::FoundDataGetMemberState, found, member, 0));
        ++count;
      }
    }
    // Makes sure that the checks in the loops have run at all: one class with both walls, both let
    // go.
    EXPECT_EQ(2, count);
  }
}

// Without the host's choice: one region of what contradicts is enough to go on.
TEST(FoundClasses, GiveWayAmongWhatContradicts) {
  HostedFind hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  // Here the letting go is switched on by a debug option, and the relax mode is left alone.
  part.Call(slot::DebugSetAutoRelaxOverdefined, true);
  hosted.LookFor(GeometricFindRelationshipTypeSameAxis, {GeometricFindGeometryTypeCylinder});
  const int body = MakeBoredLands(2);
  // With nothing selected the configure must say just that, even though it is allowed to relax.
  // The same host is then used for a drag that succeeds.
  EXPECT_FALSE(StartLinearDrag(part, {1, 0, 0}));
  EXPECT_EQ(ResultTypeNothingSelected, part.Result());

  const int fixed = part.Call(slot::CreateReference, FaceAt(body, {16.5, 30, 20}), 0);
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{fixed});
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(body, {16.5, 30, 80}), 0));
  ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0.5, 0, 0}));
  EXPECT_NE(0, FaceAt(body, {16.5, 30, 20}));
  EXPECT_NE(0, FaceAt(body, {17, 30, 80}));
  Array<OverdefinedRegion> relaxed;
  part.Call(slot::DebugGetAutoRelaxedOverdefinedRegions, relaxed);
  // The region is reported after the update, so it is kept beyond the configure that relaxed it.
  EXPECT_EQ(1, relaxed.GetSize());
}

// The one in the middle is dragged. What is free follows it, wherever the fixed one stands. That is what the host
// reads, and what another configure keeps to.
TEST(FoundClasses, LoseOnlyWhatCannotFollow) {
  // The fixed land is once below and once above the dragged one, so the result must not depend on
  // the order of the members.
  for (const int fixed : {0, 2}) {
    SCOPED_TRACE(fixed);
    HostedFind hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetProfileSolverType, ProfileSolverType2D);
    part.Call(slot::SetConfigureAutoRelaxMode, AutoRelaxModeFoundOnly);
    hosted.LookFor(GeometricFindRelationshipTypeSameAxis, {GeometricFindGeometryTypeCylinder});
    const int body = MakeBoredLands(3);
    const auto wallOf = [&](int land) { return FaceAt(body, {16.5, 30, 60.0 * land + 20}); };
    // The tags are taken while all walls stand at x = 16.5, because the lambda would miss a wall
    // that has moved. They are compared with the members later.
    const int walls[] = {wallOf(0), wallOf(1), wallOf(2)};
    const auto referTo = [&](int land) { return part.Call(slot::CreateReference, walls[land], 0); };
    part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{referTo(fixed)});
    part.Call(slot::AddSelectedReference, referTo(1));
    ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0})) << part.Result();
    // The second round follows an abort and another configure. It starts from the first shape
    // again and has to let go of the same member.
    for (const bool isAgain : {false, true}) {
      SCOPED_TRACE(isAgain);
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0.5, 0, 0}));
      // The dragged land and the free one reach 17, the fixed one stays at 16.5.
      for (const int land : {0, 1, 2}) EXPECT_NE(0, FaceAt(body, {land == fixed ? 16.5 : 17, 30, 60.0 * land + 20}));
      for (int i = 0; i < part.Call(slot::GetEquivalenceClassCount); ++i) {
        const int shared = part.Call(slot::GetEquivalenceClass, i);
        if (part.Call(slot::EquivalenceClassGetType, shared) != EquivalenceClassTypeSameAxis) continue;
        const int found = part.Call(slot::ObjectGetFoundData, shared);
        Array<int> members;
        part.Call(slot::EquivalenceClassGetMembers, shared, &members, nullptr);
        EXPECT_EQ(3, members.GetSize());
        for (const int member : members) {
          const bool isLetGo = part.Call(slot::FoundDataGetMemberState, found, member, 0) == FoundDataStateRelax;
          // Both ways: the member with the fixed wall is let go, and the other two are not.
          EXPECT_EQ(isLetGo, hosted.FacesOf(member).contains({walls[fixed], 0}));
        }
      }
      // The abort takes the body back, so the next step of 0.5 must again lead to 17 and not to
      // 17.5. The operation is not cleared in between.
      part.Call(slot::OperationAbort);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
    }
  }
}

// The distance holds between the classes, and so between their faces.
TEST(FoundClasses, KeepTheirDistance) {
  HostedFind hosted;
  hosted.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  hosted.LookFor(GeometricFindRelationshipTypeOffset);
  const int plate = MakePlate({.bosses = {{20, 10, 10, 10, 5}}});
  const int top = hosted.part.Call(slot::CreateReference, FaceAt(plate, {5, 30, 20}), 0);
  hosted.part.Call(slot::AddSelectedReference, top);
  ASSERT_TRUE(StartLinearDrag(hosted.part, {0, 0, 1})) << hosted.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(hosted.part, {0, 0, 1}));
  // The bottom keeps its 20 below the top and rises with it to z = 1. The top of the boss stays at
  // 25, so the boss is 4 high instead of 5: 120000 + 100 * 4.
  EXPECT_NEAR(120400, Volume(plate), 1e-5);
  EXPECT_NE(0, FaceAt(plate, {50, 30, 1}));
}

// Whatever fails when the edit is cleared: the host clears again.
TEST(FoundClasses, LeaveNothingBehind) {
  // Makes the first call fail, then the second and so on, with a new host and body for each. The
  // loop ends when the clear reports success in spite of the failure that was asked for, and
  // starting with a failed result gets it going.
  for (int nth = 1, code = ResultTypeFailed; code; ++nth) {
    HostedFind hosted;
    InteractionHandle& part = hosted.part;
    hosted.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
    const int block = MakeFilletBlock(5), instance = part.Call(slot::CreateInstance, block, Double4x4());
    // Selects the top within an instance of the block, so the edit has instances to clear away as
    // well.
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, TopFace(block), instance));
    ASSERT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 5}));
    part.Call(slot::OperationEnd);
    {
      // The block limits the failure to this one clear, and the result is read before another call
      // can replace it. The second clear runs undisturbed.
      const FailingCall failure(nullptr, nth, BX::Error::NoMemory);
      part.Call(slot::OperationClear);
      code = part.Result();
    }
    part.Call(slot::OperationClear);
    Array<int> invalid;
    // The validity is asked of the whole part, and the message names the failure that left
    // something behind.
    EXPECT_TRUE(part.Call(slot::DebugCheckValidity, part.Tag(), &invalid, nullptr)) << "failure of call " << nth;
  }
}

// The find makes one class of both. What was about the head of the second is about the first one's then.
TEST(FoundClasses, KeepWhatIsAboutTheirHeads) {
  // The head is used in two ways: as the end of a driven distance, and as something that only has
  // to keep up while the bottom is dragged.
  for (const bool isDriven : {false, true}) {
    HostedFind host;
    InteractionHandle& part = host.part;
    host.LookFor(GeometricFindRelationshipTypeIdentical);
    const int plate = MakePlate({.bosses = {{20, 30, 10, 10, 5}, {40, 30, 10, 10, 5}, {60, 30, 10, 10, 5}}});
    const auto refer = [&](const Vec3& at) { return part.Call(slot::CreateReference, FaceAt(plate, at), 0); };
    int planes[2];
    for (const int i : {0, 1}) {
      Array<int> tops;
      // The first plane holds the boss at x = 20, the second those at 40 and 60. All tops lie at z
      // = 25, which lets the find make one class of them.
      for (const double x : i == 0 ? std::vector{20.0} : std::vector{40.0, 60.0}) {
        const Array<int> top{refer({x, 30, 25})};
        tops.Add(part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, top, nullptr));
      }
      planes[i] = part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSamePlane, tops, nullptr);
    }
    // Takes the head of the second plane, the one that is merged into the first, so the relation
    // has to change over to the class that remains.
    const int bottom = refer({50, 30, 0}), head = part.Call(slot::EquivalenceClassCreateHeadReference, planes[1]);
    const int height = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{head, bottom});
    if (isDriven) {
      part.Call(slot::OperationSetDragRelationValue, height);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      // The distance starts at 25, from the bottom to the tops.
      part.Call(slot::OperationStepDragRelationValue, height, 30.0);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    } else {
      part.Call(slot::AddSelectedReference, bottom);
      ASSERT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 2}));
    }
  }
}

// Each of the tops is found by itself, and the host has them in one plane.
TEST(FoundClasses, MeetInAClassOfTheHost) {
  HostedFind host;
  InteractionHandle& part = host.part;
  // The first boss ends at z = 25 and the other two at 29, so the dragged top is in neither of the
  // host's classes.
  const int plate = MakePlate({.bosses = {{15, 30, 8, 8, 5}, {60, 30, 8, 8, 9}, {85, 30, 8, 8, 9}}});
  host.LookFor(GeometricFindRelationshipTypePerpendicular, {GeometricFindGeometryTypePlane});
  const auto refer = [&](double x, double z) { return part.Call(slot::CreateReference, FaceAt(plate, {x, 30, z}), 0); };
  Array<int> tops;
  for (const double x : {60.0, 85.0}) {
    tops.Add(part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{refer(x, 29)}, nullptr));
  }
  // Joins the two higher tops through their classes, as the find might otherwise meet them one by
  // one.
  ASSERT_NE(0, part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSamePlane, tops, nullptr));
  part.Call(slot::AddSelectedReference, refer(15, 25));
  ASSERT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 2}));
}

// Their planes are no faces: each member goes by itself.
TEST(OffsetPlanes, AreDrivenApart) {
  HostedFind hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int plate =
      MakePlate({.bosses = {{15, 30, 10, 10, 5}, {35, 30, 10, 10, 5}, {60, 30, 10, 10, 9}, {85, 30, 10, 10, 9}}});
  // Wraps the faces into classes of their own, joins these in one plane and returns the head of
  // it. The relation is then between two heads and names no face.
  const auto makePlane = [&](const std::vector<Vec3>& places) {
    Array<int> members;
    for (const Vec3& place : places) {
      const int face = part.Call(slot::CreateReference, FaceAt(plate, place), 0);
      members.Add(part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{face}, nullptr));
    }
    const int plane = part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSamePlane, members, nullptr);
    return part.Call(slot::EquivalenceClassCreateHeadReference, plane);
  };
  const int low = makePlane({{15, 30, 25}, {35, 30, 25}}), high = makePlane({{60, 30, 29}, {85, 30, 29}});
  // With the lower plane fixed, the higher one has to do all the moving.
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{low});
  const int offset = part.Call(slot::CreateRelation, RelationTypeOffset, Array<int>{low, high});
  part.Call(slot::OperationSetDragRelationValue, offset);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRelationValue, offset, 10.0);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  // The planes start 4 apart. At 10 the higher bosses end at 25 + 10 = 35 and are 15 high, so they
  // have 1500 each, and the lower ones keep their 500.
  EXPECT_NEAR(120000 + 2 * 500 + 2 * 1500, Volume(plate), 1e-4);
}

// The edges of two bosses lie in line. Those belong to their faces, which have to go along.
TEST(DraggedEdgeClasses, TakeTheFacesAlong) {
  HostedFind edit;
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  // Looks for lines alone, so no class ties the two tops to each other directly. They are linked
  // through their edges.
  edit.LookFor(GeometricFindRelationshipTypeIdentical, {GeometricFindGeometryTypeLine});
  const int body = MakePlate({.bosses = {{20, 30, 20, 20, 10}, {60, 30, 20, 20, 10}}});
  edit.part.Call(slot::AddSelectedReference, edit.part.Call(slot::CreateReference, FaceAt(body, {20, 30, 30}), 0));
  ASSERT_TRUE(StartLinearDrag(edit.part, {0, 0, 1})) << edit.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 0, 4}));
  // Both bosses are 14 high afterwards: 120000 + 2 * 400 * 14. If only the selected one had moved,
  // it would be 129600.
  EXPECT_NEAR(131200, Volume(body), 1e-5);
}
