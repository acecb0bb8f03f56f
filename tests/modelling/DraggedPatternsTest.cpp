// Faces that repeat follow the one that a host drags.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/DrawnEdit.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Relation.h"
#include "host/slots/Stepping.h"
#include "host/slots/Structure.h"
#include "modelling/FeatureHosts.h"
#include "support/Kernel.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

using kernel::kPi;

// Holds one hosted part with a body in it and gives the tests the steps they share: referring to a
// face at a point, laying out the usual row, and dragging. The function passed to the constructor
// builds the body. A drag needs something selected first, then Start with a direction, then StepTo
// with a displacement counted from where the drag began. Results are looked up by position, where
// a 0 from FaceAt counts as no face there.
struct PatternEdit : HostedEdit {
  using HostedEdit::HostedEdit;

  // The final 0 stands where an instance may be named; a face of the body itself needs none.
  // Patterns and selections take the reference that comes back, not the face.
  int Refer(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }
  // Three holes of radius 5 in a row, 25 apart. The side of the plate gives the direction.
  int MakeRow() {
    // Points on the walls, not the centres: 25 + 5 = 30, 50 + 5 = 55 and 75 + 5 = 80, halfway up a
    // plate 20 thick. One inner array is one occurrence.
    const Array<Array<int>> walls = {{Refer({30, 20, 10})}, {Refer({55, 20, 10})}, {Refer({80, 20, 10})}};
    // Three occurrences along the first direction and one across it, so the second spacing is 0.0
    // and the second direction 0. The side at x = 100 has its normal along the row.
    return part.Call(slot::CreateRectangularPattern, walls, 3, 1, 25.0, 0.0, Refer({100, 30, 10}), 0);
  }
  bool Start(const Vec3& direction) { return StartLinearDrag(part, direction); }
  UpdateStatus StepTo(const Vec3& place) { return StepLinearDrag(part, place); }
};

// Holes are given as x, y and radius, in a plate 100 by 60 by 20 with a corner at the origin.
// MakeRow relies on these centres and radii.
int MakeRowOfHoles() { return MakePlate({.holes = {{25, 20, 5}, {50, 20, 5}, {75, 20, 5}}}); }
int MakeRingOfHoles() {
  // The first hole has radius 5 and is the middle of the ring. The other four have radius 4 and
  // centres 20 away from it, a quarter turn apart and in counterclockwise order.
  return MakePlate({.holes = {{50, 30, 5}, {70, 30, 4}, {50, 50, 4}, {30, 30, 4}, {50, 10, 4}}});
}

}  // namespace

TEST(DraggedPatterns, MoveEveryCopyAsTheDraggedOne) {
  PatternEdit edit(MakeRowOfHoles);
  ASSERT_NE(0, edit.MakeRow());
  edit.Select(FaceAt(edit.body, {30, 20, 10}));
  ASSERT_TRUE(edit.Start({0, 1, 0}));
  // Steps count from the start of the drag: after 3.0, the step of 10.0 leaves the holes 10
  // further up, not 13. The step of 1e-4 shows that even a tiny move counts as a change of the
  // model.
  for (const double step : {1e-4, 3.0, 10.0}) {
    ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo({0, step, 0})) << step;
    // The wall is looked for 5 above the centre, which began at y = 20. With a step of 10 that
    // gives y = 35.
    for (const double x : {25, 50, 75}) EXPECT_NE(0, FaceAt(edit.body, {x, 25 + step, 10})) << x;
  }
  // The holes keep their radius and still go through: 120000 less three cylinders of 25 * pi * 20
  // is about 115287.6.
  EXPECT_NEAR(120000 - 3 * 25 * kPi * 20, Volume(edit.body), 1e-5);
}

TEST(DraggedPatterns, LetTheFaceMoveThatGivesTheirDirection) {
  PatternEdit edit(MakeRowOfHoles);
  ASSERT_NE(0, edit.MakeRow());
  // This side is not a member of the pattern but gives its direction. Moved along its own normal
  // it keeps that direction, so the pattern still holds. The plate becomes 107 long and the holes
  // keep their size.
  edit.Select(FaceAt(edit.body, {100, 30, 10}));
  ASSERT_TRUE(edit.Start({1, 0, 0}));
  ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo({7, 0, 0}));
  EXPECT_NEAR(107 * 60 * 20 - 3 * 25 * kPi * 20, Volume(edit.body), 1e-5);
}

TEST(DraggedPatterns, TurnAroundTheirAxis) {
  PatternEdit edit(MakeRingOfHoles);
  const Array<Array<int>> walls = {
      {edit.Refer({74, 30, 10})}, {edit.Refer({54, 50, 10})}, {edit.Refer({34, 30, 10})}, {edit.Refer({54, 10, 10})}};
  // With true the angle is given as 0.0, whereas the tests that need a certain angle pass false
  // and kPi / 2. The axis comes from the wall of the middle hole, found at 50 + 5 = 55.
  ASSERT_NE(0, edit.part.Call(slot::CreateCircularPattern, walls, 0, true, 0.0, edit.Refer({55, 30, 10})));
  edit.Select(FaceAt(edit.body, {74, 30, 10}));
  ASSERT_TRUE(edit.Start({1, 0, 0}));
  ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo({-5, 0, 0}));
  // The dragged hole goes 5 towards the axis, so each of the others does so along its own radius,
  // and the ring shrinks from 20 to 15. The upper hole goes from (50, 50) to (50, 45), which puts
  // its wall at x = 54, y = 45.
  for (const Vec3& place : {Vec3{69, 30, 10}, {54, 45, 10}, {39, 30, 10}, {54, 15, 10}}) {
    EXPECT_NE(0, FaceAt(edit.body, place)) << place.x << ", " << place.y;
  }
}

// A face across their axis may rise, but not lean.
TEST(DraggedPatterns, StayUprightOnTheFaceThatGivesTheirAxis) {
  PatternEdit edit([] {
    // A round boss of radius 5 and height 10 takes the place of the middle hole. Its flat top at z
    // = 30 gives the axis by its normal, so leaning the top would lean the axis too.
    return MakePlate({.holes = {{70, 30, 4}, {50, 50, 4}, {30, 30, 4}, {50, 10, 4}}, .roundBosses = {{50, 30, 5, 10}}});
  });
  const Array<Array<int>> walls = {
      {edit.Refer({74, 30, 10})}, {edit.Refer({54, 50, 10})}, {edit.Refer({34, 30, 10})}, {edit.Refer({54, 10, 10})}};
  const int top = edit.Refer({50, 30, 30});
  ASSERT_NE(0, edit.part.Call(slot::CreateCircularPattern, walls, 0, true, 0.0, top));
  // The selection outlasts the abort and the clear further down, so the later rise starts without
  // selecting the top again.
  edit.part.Call(slot::AddSelectedReference, top);
  const double middle[] = {50, 30, 30}, along[] = {1, 0, 0};
  edit.part.Call(slot::OperationSetDragRotate, middle, along);
  // The turn of 0.05 may be turned down here already, and then there is nothing to step. If it
  // gets further, the update has to report that it is not solved.
  if (edit.part.Call(slot::OperationConfigure)) {
    edit.part.Call(slot::OperationStart);
    edit.part.Call(slot::OperationStepDragRotate, 0.05);
    EXPECT_EQ(UpdateStatusNotSolved, edit.part.Call(slot::OperationUpdate));
  }
  // The turn is dropped and its setup cleared, so that what follows is a plain drag of the top
  // along its normal. That leaves the axis in place, and the ring allows it.
  edit.part.Call(slot::OperationAbort);
  edit.part.Call(slot::OperationClear);
  ASSERT_TRUE(edit.Start({0, 0, 1}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, 3}));
}

// About the hole in the middle, which may grow all the same.
TEST(DraggedPatterns, KeepTheirAxisNotItsSize) {
  PatternEdit edit(MakeRingOfHoles);
  const Array<Array<int>> walls = {
      {edit.Refer({74, 30, 10})}, {edit.Refer({54, 50, 10})}, {edit.Refer({34, 30, 10})}, {edit.Refer({54, 10, 10})}};
  const int centre = edit.Refer({55, 30, 10});
  ASSERT_NE(0, edit.part.Call(slot::CreateCircularPattern, walls, 0, true, 0.0, centre));
  // The inner call makes a radius relation on the middle wall, and its id goes straight into the
  // outer call, which asks for 7.0.
  edit.part.Call(slot::RelationSetValue, edit.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{centre}),
                 7.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
  // The middle hole stays centred at x = 50 and has grown to radius 7, hence 57. The ring takes
  // its axis from this wall, and the axis is the same for both radii.
  EXPECT_NE(0, FaceAt(edit.body, {57, 30, 10}));
}

// Two bosses in each occurrence, whose sides lie in one plane.
TEST(DraggedPatterns, TakeAlongWhatIsFoundBesideTheDraggedFace) {
  for (const int dragged : {0, 1, 2}) {
    PatternEdit edit([] {
      PlateShape shape;
      for (const double x : {20, 50, 80}) {
        // A boss is given by its centre, its two widths and its height. At x = 20 with a width of
        // 10 its right side lies at x = 25.
        for (const double y : {15, 45}) shape.bosses.push_back({x, y, 10, 10, 10});
      }
      return MakePlate(shape);
    });
    edit.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
    GeometricFindData find;
    // The find settings are read, changed for one relationship and written back, so that the other
    // levels keep what the part had.
    edit.part.Call(slot::GetGeometricFindData, find);
    find.SetFindLevel(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypePlane, GeometricFindLevelOne);
    edit.part.Call(slot::SetGeometricFindData, find);
    Array<Array<int>> sides;
    for (const double x : {25, 55, 85}) sides.Add({edit.Refer({x, 15, 25}), edit.Refer({x, 45, 25})});
    ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, sides, 3, 1, 30.0, 0.0, edit.Refer({100, 30, 10}), 0));
    // Just the side at y = 15 is selected. Its neighbour at y = 45 lies in the same plane, so the
    // find has to bring it along, and the pattern has to carry both sides to the other two
    // occurrences.
    edit.part.Call(slot::AddSelectedReference, sides[dragged][0]);
    ASSERT_TRUE(edit.Start({1, 0, 0}));
    ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo({3, 0, 0}));
    for (const double x : {28, 58, 88}) {
      for (const double y : {15, 45}) EXPECT_NE(0, FaceAt(edit.body, {x, y, 25})) << dragged << ", " << x << ", " << y;
    }
  }
}

// The top of each boss rises with the edge, or the corner, that repeats.
TEST(DraggedPatterns, TakeAlongTheFacesAtTheirEdgesAndCorners) {
  for (const bool areEdges : {true, false}) {
    for (const double dragged : {20, 45, 70}) {
      PatternEdit edit([] {
        return MakePlate({.bosses = {{20, 30, 10, 10, 10}, {45, 30, 10, 10, 10}, {70, 30, 10, 10, 10}}});
      });
      Array<Array<int>> members;
      for (const double x : {20, 45, 70}) {
        // The edge is the front one of the boss's top, at y = 25, and the vertex is the right end
        // of that edge.
        const int member = areEdges ? EdgeAt(edit.body, {x, 25, 30}) : VertexAt(edit.body, {x + 5, 25, 30});
        members.Add({edit.part.Call(slot::CreateReference, member, 0)});
      }
      ASSERT_NE(0,
                edit.part.Call(slot::CreateRectangularPattern, members, 3, 1, 25.0, 0.0, edit.Refer({100, 30, 10}), 0));
      // The top face is dragged, which is no member of the pattern. It meets the edge or corner
      // that is one, and through these the motion has to reach the other two tops, from z = 30 to
      // z = 33.
      edit.Select(FaceAt(edit.body, {dragged, 30, 30}));
      ASSERT_TRUE(edit.Start({0, 0, 1}));
      ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, 3}));
      for (const double x : {20, 45, 70}) EXPECT_NE(0, FaceAt(edit.body, {x, 30, 33})) << areEdges << dragged << x;
    }
  }
}

// Counterbored holes, dragged by one wall. One of them is blind, and lacks the drill's way out.
TEST(DraggedPatterns, MoveWholeHolesWhicheverIsDragged) {
  const Vec3 middle{50, 50, 0};
  // The feet go round the square, each a quarter turn from the one before, as the circle needs
  // them. The rows pick them by index instead.
  const std::vector<Vec3> feet = {{20, 20, 0}, {80, 20, 0}, {80, 80, 0}, {20, 80, 0}};
  const auto at = [&feet](double height) {
    std::vector<Vec3> places;
    for (const Vec3& foot : feet) places.push_back(foot + Vec3{0, 0, height});
    return places;
  };
  // Each drilling begins where the last one ended: radius 2 over a height of 6, radius 4 over the
  // next 8 and radius 7 over the last 6, together the 20 of the block. The first leaves out
  // feet[3], so that hole ends blind at z = 6.
  const Workpiece plate =
      Block({0, 0, 0}, {100, 100, 20}).Drill({feet[0], feet[1], feet[2]}, 6, 2).Drill(at(6), 8, 4).Drill(at(14), 6, 7);
  // Offsets from a foot to a point on each wall, the widest first. The y part is the radius and
  // the z part lies within the height of that wall, such as 17 between 14 and 20.
  const std::vector<Vec3> walls = {{0, 7, 17}, {0, 4, 10}, {0, 2, 3}};
  for (const bool areInCircle : {true, false}) {
    for (const int dragged : {0, 1, 2, 3}) {
      for (const int wall : {0, 1}) {
        SCOPED_TRACE(testing::Message() << (areInCircle ? "circle" : "rows") << dragged << wall);
        Hosted hosted;
        InteractionHandle& part = hosted.part;
        const int body = plate.Make(part);
        part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
        GeometricFindData find;
        part.Call(slot::GetGeometricFindData, find);
        // The walls of a counterbored hole share an axis, so finding cylinders on the same axis
        // lets one dragged wall bring the rest of its hole along.
        find.SetFindLevel(GeometricFindRelationshipTypeSameAxis, GeometricFindGeometryTypeCylinder,
                          GeometricFindLevelOne);
        part.Call(slot::SetGeometricFindData, find);

        const auto refer = [&](const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); };
        Array<Array<int>> holes;
        for (const Vec3& foot : feet) {
          // The size is read before the hole is added. It is 0, 1 and 2 for the holes that go
          // through and 3 for the blind one, which gets a 0 in the third place. That way a given
          // index means the same wall in every occurrence.
          holes.Add({refer(foot + walls[0]), refer(foot + walls[1]), holes.GetSize() < 3 ? refer(foot + walls[2]) : 0});
        }
        if (areInCircle) {
          // No face lies about the centre of the block, so a line without a body gives the axis.
          const int axis = part.Call(slot::CreateLine, LineData{{50, 50, 0}, {0, 0, 1}});
          ASSERT_NE(0, part.Call(slot::CreateCircularPattern, holes, 0, true, 0.0,
                                 part.Call(slot::CreateReference, axis, 0)));
        } else {
          const int along = refer({100, 50, 10}), across = refer({50, 100, 10});
          Array<Array<int>> rows;
          // The second row is listed as 3, 2 so that it runs from x = 20 to x = 80 like the first.
          // Both rows are patterns themselves and become the members of an outer pattern, which
          // sets them 60 apart in y.
          for (const auto& row : {Array<Array<int>>{holes[0], holes[1]}, Array<Array<int>>{holes[3], holes[2]}}) {
            rows.Add({part.Call(slot::CreateRectangularPattern, row, 2, 1, 60.0, 0.0, along, 0)});
          }
          ASSERT_NE(0, part.Call(slot::CreateRectangularPattern, rows, 2, 1, 60.0, 0.0, across, 0));
        }

        constexpr double kShare = 0.02;
        // For the foot at (20, 20) this is 0.02 * (-30, -30), so -0.6 in x and in y. It points
        // straight away from the middle, which keeps the quarter turns of the circle; a hole
        // dragged sideways would break them.
        const Vec3 way = kShare * (feet[dragged] - middle);
        const double volume = Volume(body);
        part.Call(slot::AddSelectedReference, holes[dragged][wall]);
        ASSERT_TRUE(StartLinearDrag(part, way)) << part.Result();
        ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way));
        // The holes are moved but not reshaped, and they stay clear of each other and of the
        // block's sides, so the volume is as before.
        EXPECT_NEAR(volume, Volume(body), 1e-5);
        for (const Vec3& foot : feet) {
          // In the circle a hole goes out along its own diagonal, while in the rows all take the
          // step of the dragged one. For the hole opposite the dragged one the two moves have
          // opposite signs.
          const Vec3 place = foot + (areInCircle ? kShare * (foot - middle) : way);
          // The drill's wall is left out, as the blind hole has none.
          for (const int each : {0, 1}) EXPECT_NE(0, FaceAt(body, place + walls[each])) << foot.x << ", " << foot.y;
        }
      }
    }
  }
}

TEST(DraggedPatterns, FollowTheirAxisWhereverThePartLies) {
  // Once where it was made and once 5000 away from there, as 3000 and 4000 are the short sides of
  // a right triangle. Coordinates of that size leave fewer digits for the small steps.
  for (const Vec3& at : {Vec3{}, {3000, -4000, 0}}) {
    SCOPED_TRACE(at.x);
    PatternEdit edit(MakeRingOfHoles);
    const int centre = FaceAt(edit.body, {55, 30, 10});
    const Array<Array<int>> walls = {
        {edit.Refer({74, 30, 10})}, {edit.Refer({54, 50, 10})}, {edit.Refer({34, 30, 10})}};
    const int axis = edit.part.Call(slot::CreateReference, centre, 0);
    VOVERAD019::BXUtils kernel;
    // The body is moved after its walls were referred to and before the pattern is made. From here
    // on points given to FaceAt need the shift added, while the steps of the drag are
    // displacements and do not.
    ASSERT_TRUE(kernel.BodyTransform(edit.body, kernel.TransfCreateTranslation({at.x, at.y, at.z}), 1e-8));
    const int ring = edit.part.Call(slot::CreateCircularPattern, walls, 0, false, kPi / 2, axis);
    edit.part.Call(slot::FacePatternSetSpacingBehaviour, ring, FacePatternSpacingBehaviourTypeChange);
    edit.Select(centre);
    ASSERT_TRUE(edit.Start({3, 4, 0}));
    // The direction (3, 4, 0) has length 5, so a step of 0.5 moves the axis by 1.5 in x and 2 in
    // y. The step of -0.5 is again counted from the start and ends on the opposite side of it.
    for (const double step : {1e-4, 0.5, -0.5}) {
      EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({3 * step, 4 * step, 0})) << step;
      EXPECT_NE(0, FaceAt(edit.body, at + Vec3{55 + 3 * step, 30 + 4 * step, 10})) << step;
    }
  }
}

TEST(DraggedPatterns, StayOnTheirRingWhenTheirSpacingChanges) {
  PatternEdit edit(MakeRingOfHoles);
  InteractionHandle& part = edit.part;
  const Array<Array<int>> walls = {{edit.Refer({74, 30, 10})}, {edit.Refer({54, 50, 10})}, {edit.Refer({34, 30, 10})}};
  const int pattern = part.Call(slot::CreateCircularPattern, walls, 0, false, kPi / 2, edit.Refer({55, 30, 10}));
  part.Call(slot::FacePatternSetSpacingBehaviour, pattern, FacePatternSpacingBehaviourTypeChange);
  // The list begins with a change of 1e-6 and ends with the spacing that the pattern was made
  // with, reached again after the much narrower 1.0.
  for (const double spacing : {kPi / 2 + 1e-6, 1.5, 1.0, kPi / 2}) {
    SCOPED_TRACE(spacing);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::CircularPatternEditSpacing, pattern, spacing));
    EXPECT_NEAR(spacing, part.Call(slot::CircularPatternGetSpacing, pattern), 1e-9);
    for (const int copy : {0, 1, 2}) {
      const double angle = copy * spacing;
      // The first hole stays at angle 0. With a spacing of 1.0 the third is at angle 2, where 50 +
      // 20 * cos(2) = 41.68 and 30 + 20 * sin(2) = 48.19. The 4 is added in x without being
      // turned, since a round hole has a wall on that side at any angle.
      EXPECT_NE(0, FaceAt(edit.body, {50 + 20 * std::cos(angle) + 4, 30 + 20 * std::sin(angle), 10})) << copy;
    }
  }
}

// Also those that else move as one.
TEST(DraggedPatterns, TellHowTheirOccurrencesMove) {
  PatternEdit edit(MakeRowOfHoles);
  InteractionHandle& part = edit.part;
  const int pattern = edit.MakeRow();
  part.Call(slot::StructureObjectSetBehaviour, pattern, 0, StructureObjectBehaviourTypeAllRigid);
  // m[0][3] is the shift in x. Written as first + each * copy it covers a new spacing, where the
  // shift grows from copy to copy, and a move of the whole row, where it is the same for all.
  const auto expectMoves = [&](double first, double each) {
    for (const int copy : {0, 1, 2}) {
      Double4x4 move;
      part.Call(slot::OperationGetPatternOccurrenceTransform, 0, pattern, copy, move);
      EXPECT_NEAR(first + each * copy, move.m[0][3], 1e-9) << copy;
    }
  };
  part.Call(slot::OperationSetDragRectangularFacePatternXSpacing, pattern);
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRectangularFacePatternXSpacing, pattern, 28.0);
  ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  // With the spacing going from 25 to 28 the first hole stays, the second moves by 3 and the third
  // by 6.
  expectMoves(0, 3);
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  // The first hole did not move when the spacing changed, so its wall is still at x = 30.
  edit.Select(FaceAt(edit.body, {30, 20, 10}));
  ASSERT_TRUE(edit.Start({1, 0, 0}));
  ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo({4, 0, 0}));
  // The shifts belong to this drag alone: 4 for each copy, without the 3 and 6 of the operation
  // before.
  expectMoves(4, 0);
}

TEST(DraggedPatterns, ChangeTheirSpacing) {
  PatternEdit edit(MakeRowOfHoles);
  const int pattern = edit.MakeRow();
  // The pattern is given leave to change its spacing. Without it the occurrences have to stay as
  // far apart as they are.
  edit.part.Call(slot::FacePatternSetSpacingBehaviour, pattern, FacePatternSpacingBehaviourTypeChange);
  edit.part.Call(slot::OperationSetDragRectangularFacePatternXSpacing, pattern);
  ASSERT_EQ(ResultTypeSuccess, edit.part.Result());
  ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
  edit.part.Call(slot::OperationStart);
  edit.part.Call(slot::OperationStepDragRectangularFacePatternXSpacing, pattern, 20.0);
  ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  // Centres at 25, 25 + 20 and 25 + 40, and 5 more for the wall.
  for (const double x : {25, 45, 65}) EXPECT_NE(0, FaceAt(edit.body, {x + 5, 20, 10})) << x;
  for (const int copy : {0, 1, 2}) {
    Double4x4 move;
    edit.part.Call(slot::OperationGetPatternOccurrenceTransform, 0, pattern, copy, move);
    // The spacing shrinks by 5, so the second hole moves by -5 and the third by -10, from 75 to
    // 65.
    EXPECT_NEAR(-5 * copy, move.m[0][3], 1e-9) << copy;
  }
  EXPECT_NEAR(120000 - 3 * 25 * kPi * 20, Volume(edit.body), 1e-5);

  // Nothing moves in a step that is refused.
  edit.part.Call(slot::OperationStepDragRectangularFacePatternXSpacing, pattern, 90.0);
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, edit.part.Call(slot::OperationUpdate));
  Double4x4 unused;
  edit.part.Call(slot::OperationGetPatternOccurrenceTransform, 0, pattern, 1, unused);
  // The query has to say that there is no transform, rather than hand out the -5 of the step
  // before.
  EXPECT_EQ(ResultTypeNoOccurrenceTransform, edit.part.Result());
}

// What one edit lets them do ends with it.
TEST(DraggedPatterns, MoveWholeAfterTheirSpacingWasChanged) {
  PatternEdit edit(MakeRowOfHoles);
  InteractionHandle& part = edit.part;
  // Set before the pattern is made. The test never calls FacePatternSetSpacingBehaviour: under
  // this setting, dragging the spacing is enough to let it change for that operation.
  part.Call(slot::SetPatternBehaviourType, PatternBehaviourTypeAutomatic);
  const int pattern = edit.MakeRow();
  part.Call(slot::OperationSetDragRectangularFacePatternXSpacing, pattern);
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRectangularFacePatternXSpacing, pattern, 20.0);
  ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  // The spacing is now 20, so the third hole stands at 25 + 40 = 65 and its wall at 70.
  edit.Select(FaceAt(edit.body, {70, 20, 10}));
  ASSERT_TRUE(edit.Start({1, 0, 0}));
  ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo({3, 0, 0}));
  // Were the spacing still free, the third hole could go alone or spread the row. Instead the
  // centres 25, 45 and 65 all shift by 3.
  for (const double x : {28, 48, 68}) EXPECT_NE(0, FaceAt(edit.body, {x + 5, 20, 10})) << x;
}

// Another boss stands in line with the second one, and the host looks for what lies in one plane.
TEST(EditedPatterns, TakeANewSpacingByThemselves) {
  for (const bool isDragged : {true, false}) {
    SCOPED_TRACE(isDragged);
    PatternEdit edit([] {
      // The last boss reaches from x = 40 to x = 50 just like the second, so their sides lie in
      // the same planes, yet it belongs to no occurrence.
      return MakePlate(
          {.bosses = {{20, 20, 10, 10, 5}, {45, 20, 10, 10, 5}, {70, 20, 10, 10, 5}, {45, 45, 10, 10, 5}}});
    });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetPatternBehaviourType, PatternBehaviourTypeAutomatic);
    part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
    GeometricFindData found;
    part.Call(slot::GetGeometricFindData, found);
    // The levels of this relationship are all raised to their widest, except those marked as not
    // supported, which keep their mark. This gives the find every chance to draw in the fourth
    // boss.
    for (GeometricFindLevel& level : found.levels[GeometricFindRelationshipTypeIdentical]) {
      if (level != GeometricFindLevelNotSupported) level = GeometricFindLevelAll;
    }
    part.Call(slot::SetGeometricFindData, found);
    Array<Array<int>> sides;
    // Both sides of a boss go into its occurrence, at x - 5 and x + 5, so that the boss moves and
    // keeps its width.
    for (const double x : {20, 45, 70}) sides.Add({edit.Refer({x - 5, 20, 22}), edit.Refer({x + 5, 20, 22})});
    const int row = part.Call(slot::CreateRectangularPattern, sides, 3, 1, 25.0, 0.0, edit.Refer({100, 30, 10}), 0);

    EditRectangularFacePatternData data;
    data.SetNewXDirectionSpacing(28);
    // Two ways to the same spacing. The drag learns its value from a step after the start, while
    // the edit carries the 28 in its data and needs no step.
    if (isDragged) {
      part.Call(slot::OperationSetDragRectangularFacePatternXSpacing, row);
    } else {
      part.Call(slot::OperationSetEditRectangularFacePattern, row, data, 0);
    }
    Array<int> edited;
    part.Call(slot::OperationGetObjects, edited);
    // Either way the operation must name the row, and nothing else, as what it works on.
    EXPECT_EQ(Array<int>{row}, edited);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    if (isDragged) part.Call(slot::OperationStepDragRectangularFacePatternXSpacing, row, 28.0);
    ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    // The second boss goes from 45 to 48 and the third from 70 to 76, which puts their right sides
    // at 53 and 81. The first one stays, and so does the boss at y = 45, whose side is still at
    // 50.
    for (const Vec3& side : {Vec3{25, 20, 22}, {53, 20, 22}, {81, 20, 22}, {50, 45, 22}}) {
      EXPECT_NE(0, FaceAt(edit.body, side)) << side.x;
    }
  }
}

// A pattern has a place for each occurrence: what the host adds there or takes away moves the others, where they may.
TEST(EditedPatterns, MakeRoomAndCloseUpOrStayAsTheyAre) {
  constexpr auto keep = EditFacePatternActionTypeKeep, remove = EditFacePatternActionTypeRemove,
                 add = EditFacePatternActionTypeAdd;
  using Actions = Array<EditFacePatternActionType>;
  // A kept hole ends at 25 + index * spacing, where the index counts the actions that are not a
  // removal. In the second case the kept ones have 0, 2 and 3, and with a spacing of 18 they go to
  // 25, 61 and 79. The place at 43 is the one that was added.
  const struct {
    const char* what;
    // Removing takes an occurrence out of the pattern but leaves its hole in the plate, so the
    // first case still finds one at 75. That is also why the fourth case is refused: the third
    // hole would move up to 50, where the removed one still stands.
    Actions actions;
    double spacing;
    bool mayMove;
    std::vector<double> places;  // none: it is refused
  } cases[] = {
      {"the last leaves", {keep, keep, remove}, 25, false, {25, 50, 75}},
      {"one comes between", {keep, add, keep, keep}, 18, true, {25, 61, 79}},
      {"closer together", {keep, keep, keep}, 20, true, {25, 45, 65}},
      {"onto one that left", {keep, remove, keep}, 25, true, {}},
      {"between those that stay", {keep, add, keep, keep}, 25, false, {}},
      {"closer, but they stay", {keep, keep, keep}, 20, false, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    PatternEdit edit(MakeRowOfHoles);
    InteractionHandle& part = edit.part;
    const int pattern = edit.MakeRow();
    // Without this leave a kept hole may not shift. That rules out the last two cases: an added
    // place at 25 would push holes to 75 and 100, and a spacing of 20 would pull them to 45 and
    // 65.
    if (c.mayMove) {
      part.Call(slot::FacePatternSetSpacingBehaviour, pattern, FacePatternSpacingBehaviourTypeChange);
    }
    EditRectangularFacePatternData data;
    data.SetXDirectionActions(c.actions);
    data.SetNewXDirectionSpacing(c.spacing);
    part.Call(slot::OperationSetEditRectangularFacePattern, pattern, data, 0);
    // A refusal may come when configuring or at the update, and both count the same.
    bool isDone = part.Call(slot::OperationConfigure);
    if (isDone) {
      part.Call(slot::OperationStart);
      isDone = part.Call(slot::OperationUpdate) == UpdateStatusModelChanged;
    }
    EXPECT_EQ(c.places.empty(), !isDone) << part.Result();
    // After a refusal the holes must be where they were at first, so the starting places stand in
    // for the empty list.
    for (const double x : c.places.empty() ? std::vector<double>{25, 50, 75} : c.places) {
      EXPECT_NE(0, FaceAt(edit.body, {x + 5, 20, 10})) << x;
    }
  }
}

// Teeth that ran into each other would lose their flanks, and could never be spread again.
TEST(EditedPatterns, StayWhole) {
  PatternEdit edit([] {
    // The side view of a comb: a base 20 high with three teeth on it, each 10 wide and 10 high.
    // They begin at x = 10, 30 and 50, so they are 20 apart with gaps of 10.
    return MakeProfile({{0, 0},
                        {80, 0},
                        {80, 20},
                        {60, 20},
                        {60, 30},
                        {50, 30},
                        {50, 20},
                        {40, 20},
                        {40, 30},
                        {30, 30},
                        {30, 20},
                        {20, 20},
                        {20, 30},
                        {10, 30},
                        {10, 20},
                        {0, 20}});
  });
  Array<Array<int>> teeth;
  for (const double x : {10, 30, 50}) {
    // An occurrence holds both flanks and the top of a tooth.
    teeth.Add({edit.Refer({x, 30, 25}), edit.Refer({x + 10, 30, 25}), edit.Refer({x + 5, 30, 30})});
  }
  const int row = edit.part.Call(slot::CreateRectangularPattern, teeth, 3, 1, 20.0, 0.0, edit.Refer({80, 30, 10}), 0);
  // Comparing the whole dump shows that a refused edit leaves nothing changed in the body, which a
  // few looked-up faces could not.
  const std::string before = Dump(edit.body);
  // At 10 the second tooth would begin at x = 20, just where the first one ends, and at 8 they
  // would overlap by 2. The 11 tried afterwards leaves a gap of 1 and goes through.
  for (const double spacing : {10.0, 8.0}) {
    EXPECT_NE(UpdateStatusModelChanged, edit.part.Call(slot::RectangularPatternEditXSpacing, row, spacing)) << spacing;
    EXPECT_EQ(before, Dump(edit.body)) << spacing;
  }
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::RectangularPatternEditXSpacing, row, 11.0));
}

// The fillets belong to the pattern, and join its bosses to the plate.
TEST(DraggedPatterns, TakeTheirFootFilletsAlong) {
  PatternEdit edit([] {
    const int plate = MakePlate({.bosses = {{20, 30, 10, 20, 10}, {50, 30, 10, 20, 10}}});
    // An ASSERT cannot be used here, since it returns without a value and this function has to
    // return the plate.
    EXPECT_TRUE(RoundEdges(plate, {{15, 30, 20}, {45, 30, 20}}, 2));
    return plate;
  });
  // How far the middle of a fillet of radius 2 lies from the old corner, in x and in z alike. The
  // arc for the corner at x = 15, z = 20 is centred at (13, 22), and its middle is 2 * sqrt(0.5)
  // from there on each axis: (14.41, 20.59), so 0.59 off the corner.
  const double near = 2 * (1 - std::sqrt(0.5));
  Array<Array<int>> bosses;
  for (const double x : {15, 45}) {
    // Four sides, the top and the fillet. The left side is picked at z = 26, clear of the fillet
    // that takes up its lowest 2.
    bosses.Add({edit.Refer({x, 30, 26}), edit.Refer({x + 10, 30, 25}), edit.Refer({x + 5, 20, 25}),
                edit.Refer({x + 5, 40, 25}), edit.Refer({x + 5, 30, 30}), edit.Refer({x - near, 30, 20 + near})});
  }
  const int row = edit.part.Call(slot::CreateRectangularPattern, bosses, 2, 1, 30.0, 0.0, edit.Refer({100, 30, 10}), 0);
  edit.part.Call(slot::StructureObjectSetBehaviour, row, 0, StructureObjectBehaviourTypeAllRigid);
  // The right side is dragged, away from the fillet on the left, which has to come along as a
  // member of the same rigid occurrence.
  edit.Select(FaceAt(edit.body, {25, 30, 25}));
  ASSERT_TRUE(edit.Start({1, 0, 0})) << edit.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({5, 0, 0}));
  EXPECT_NE(0, FaceAt(edit.body, {50 - near, 30, 20 + near}));
  // Each boss has 10 * 20 * 10 = 2000, and its fillet fills a square of 2 by 2 less a quarter
  // circle, about 0.858, over a length of 20. In all that makes about 124034.3.
  EXPECT_NEAR(120000 + 2 * (2000 + 20 * 4 * (1 - kPi / 4)), Volume(edit.body), 1e-3);
}

// A corner of two lines in each of three rows, beside a line that gives the direction. With the first algorithm what a
// pattern holds keeps its direction.
TEST(DraggedPatterns, TakeTheEndsOfLinesAlong) {
  const struct {
    ConfigureAlgorithm algorithm;
    StructureObjectBehaviourType behaviour;
    // The shift of the corner at (30, y) and of the tip at (30, y + 10). In the third case the
    // first line stays level, so its corner rises by 3 with the dragged end, and the upright line
    // gets shorter as its tip stays. In the fourth the corner stays and the first line leans
    // instead.
    Vec3 corner, tip;  // how they move
  } cases[] = {{ConfigureAlgorithm1, StructureObjectBehaviourTypeAllRigid, {6, 3, 0}, {6, 3, 0}},
               {ConfigureAlgorithm2, StructureObjectBehaviourTypeAllRigid, {6, 3, 0}, {6, 3, 0}},
               {ConfigureAlgorithm1, StructureObjectBehaviourTypeChangeLeafShape, {0, 3, 0}, {}},
               {ConfigureAlgorithm2, StructureObjectBehaviourTypeChangeLeafShape, {}, {}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.algorithm << " " << c.behaviour);
    DrawnEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      for (const double y : {0, 20, 40}) {
        builder.Straight({0, y, 0}, {30, y, 0});
        builder.Straight({30, y, 0}, {30, y + 10, 0});
      }
      builder.Straight({-20, 0, 0}, {-20, 40, 0});
      return builder.Commit();
    });
    edit.part.Call(slot::SetConfigureAlgorithm, c.algorithm);
    const auto refer = [&](const Vec3& place) { return edit.part.Call(slot::CreateReference, edit.At(place), 0); };
    Array<Array<int>> corners;
    // Points halfway along the lines pick the edges themselves, not their ends.
    for (const double y : {0, 20, 40}) corners.Add({refer({15, y, 0}), refer({30, y + 5, 0})});
    const int rows = edit.part.Call(slot::CreateRectangularPattern, corners, 3, 1, 20.0, 0.0, refer({-20, 20, 0}), 0);
    edit.part.Call(slot::StructureObjectSetBehaviour, rows, 0, c.behaviour);
    // The free left end of the middle row is dragged, so the other two rows move through the
    // pattern alone.
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({0, 20, 0}), {6, 3, 0})) << edit.part.Result();
    // The line that gives the direction keeps both of its ends in all four cases.
    std::vector<Vec3> ends = {{-20, 0, 0}, {-20, 40, 0}};
    for (const double y : {0, 20, 40}) {
      ends.insert(ends.end(), {{6, y + 3, 0}, Vec3{30, y, 0} + c.corner, Vec3{30, y + 10, 0} + c.tip});
    }
    ExpectEnds(edit.wire, ends);
  }
}

// As with a single one: the other ends of its lines stay.
TEST(DraggedPatterns, MoveTheCornersOfLinesAlone) {
  // Each of the three rows has its corner dragged in turn, so the result cannot depend on which
  // occurrence comes first.
  for (const double dragged : {0, 50, 100}) {
    DrawnEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      for (const double y : {0, 50, 100}) DrawPieces(builder, {0, y, 0}, {{{30, y, 0}}, {{30, y + 20, 0}}});
      builder.Straight({-20, 0, 0}, {-20, 40, 0});
      return builder.Commit();
    });
    const auto refer = [&](const Vec3& place) { return edit.part.Call(slot::CreateReference, edit.At(place), 0); };
    Array<Array<int>> hooks;
    for (const double y : {0, 50, 100}) hooks.Add({refer({15, y, 0}), refer({30, y + 10, 0})});
    const int rows = edit.part.Call(slot::CreateRectangularPattern, hooks, 3, 1, 50.0, 0.0, refer({-20, 20, 0}), 0);
    edit.part.Call(slot::StructureObjectSetBehaviour, rows, 0, StructureObjectBehaviourTypeChangeLeafShape);
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({30, dragged, 0}), {6, 3, 0})) << edit.part.Result();
    std::vector<Vec3> ends = {{-20, 0, 0}, {-20, 40, 0}};
    // The corner goes from (30, y) to (36, y + 3). The outer ends at (0, y) and (30, y + 20) stay,
    // so both lines turn and change their length.
    for (const double y : {0, 50, 100}) ends.insert(ends.end(), {{0, y, 0}, {36, y + 3, 0}, {30, y + 20, 0}});
    ExpectEnds(edit.wire, ends);
  }
}

// Circles without a body, which the solver moves as well. When the spacing may change, the first algorithm keeps it,
// and the second one the first circle.
TEST(DraggedPatterns, TakeFreeGeometryAlong) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SCOPED_TRACE(algorithm);
    PatternEdit edit([] { return MakeBlock(); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    std::vector<int> circles;
    Array<Array<int>> row;
    for (const double x : {20, 45, 70}) {
      const int circle = part.Call(slot::CreateCircle, CircleData{{x, 30, 20}, {0, 0, 1}, {1, 0, 0}, 4});
      // The references are kept, and each check asks them anew for the entity that they stand for.
      circles.push_back(part.Call(slot::CreateReference, circle, 0));
      row.Add({circles.back()});
    }
    const int pattern = part.Call(slot::CreateRectangularPattern, row, 3, 1, 25.0, 0.0, edit.Refer({100, 30, 10}), 0);
    ASSERT_NE(0, pattern);
    const auto expectCircles = [&](double first, double spacing, double radius) {
      for (int i = 0; i < 3; ++i) {
        VOVERAD019::GeometryDefinition circle;
        VOVERAD019::BXUtils().EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, circles[i]), circle);
        EXPECT_NEAR(first + spacing * i, circle.position.x, 1e-8);
        EXPECT_NEAR(radius, circle.radius, 1e-8);
      }
    };
    // The operation is ended and cleared and the selection emptied, so that the middle circle does
    // not remain selected for the next one. A failed ASSERT in here leaves this function but not
    // the test.
    const auto dragMiddle = [&] {
      part.Call(slot::AddSelectedReference, circles[1]);
      ASSERT_TRUE(edit.Start({1, 0, 0})) << part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({3, 0, 0}));
      part.Call(slot::OperationEnd);
      part.Call(slot::OperationClear);
      part.Call(slot::ClearSelections);
    };
    dragMiddle();
    // All three go along by 3: 23, 48 and 73.
    expectCircles(23, 25, 4);

    // The radius of the middle circle alone is dragged from 4 to 5, and the pattern has to give it
    // to the other two without moving any centre.
    const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{circles[1]});
    part.Call(slot::OperationSetDragRelationValue, radius);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, radius, 5.0);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    expectCircles(23, 25, 5);
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);

    part.Call(slot::StructureObjectSetBehaviour, pattern, 0, StructureObjectBehaviourTypeChangeSpacing);
    dragMiddle();
    // The middle circle goes from 48 to 51 either way. With the spacing kept at 25 the first one
    // is drawn along to 26. With the first one kept at 23 the spacing becomes 51 - 23 = 28.
    if (algorithm == ConfigureAlgorithm1) {
      expectCircles(26, 25, 5);
    } else {
      expectCircles(23, 28, 5);
    }
  }
}

TEST(DraggedPatterns, TakeFreeGeometryAlongWhereTheFirstIsMissing) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    PatternEdit edit([] { return MakeBlock(); });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    Array<int> points;
    for (const double x : {45, 70}) {
      points.Add(edit.part.Call(slot::CreateReference, edit.part.Call(slot::CreatePoint, PointData{{x, 30, 20}}), 0));
    }
    // The first occurrence is empty but still holds its place, so the points at 45 and 70 are the
    // second and third, 25 apart.
    const Array<Array<int>> row = {{}, {points[0]}, {points[1]}};
    ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, row, 3, 1, 25.0, 0.0, edit.Refer({100, 30, 10}), 0));
    // The last point is dragged by 3 in y, and the other one has to follow from 30 to 33 although
    // there is no first occurrence to measure from.
    edit.part.Call(slot::AddSelectedReference, points[1]);
    ASSERT_TRUE(edit.Start({0, 1, 0})) << edit.part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 3, 0}));
    for (const int point : points) {
      VOVERAD019::GeometryDefinition place;
      VOVERAD019::BXUtils().EntityGetGeometryDefinition(edit.part.Call(slot::ReferenceGetEntity, point), place);
      EXPECT_NEAR(33, place.position.y, 1e-8) << algorithm;
    }
  }
}

// Every slot gets wider, and its ends get a larger radius.
TEST(DraggedPatterns, TakeTheRoundEndsOfDrawnSlotsAlong) {
  for (const double dragged : {20, 50, 80}) {
    DrawnEdit edit([] {
      NetBuilder builder(BX::BodyType::Wire);
      builder.Straight({0, -20, 0}, {100, -20, 0});
      for (const double x : {20, 50, 80}) {
        const Vec3 left = {x - 4, 0, 0}, right = {x + 4, 0, 0}, up = {0, 3, 0};
        // A piece with a second point is an arc about that point. The slot runs along the bottom,
        // round the right end about right, back along the top and round the left end, with a
        // radius of 3.
        DrawPieces(builder, left - up, {{right - up}, {right + up, right}, {left + up}, {left - up, left}});
      }
      return builder.Commit();
    });
    const auto refer = [&](const Vec3& place) { return edit.part.Call(slot::CreateReference, edit.At(place), 0); };
    Array<Array<int>> slots;
    // The round ends are picked at their furthest points, at 4 + 3 = 7 from the middle of the
    // slot.
    for (const double x : {20, 50, 80})
      slots.Add({refer({x, -3, 0}), refer({x + 7, 0, 0}), refer({x, 3, 0}), refer({x - 7, 0, 0})});
    ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, slots, 3, 1, 30.0, 0.0, refer({50, -20, 0}), 0));
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag(edit.At({dragged, -3, 0}), {0, -2, 0})) << edit.part.Result();
    for (const double x : {20, 50, 80}) {
      // The bottom line goes from y = -3 to -5 while the top stays at 3. The slot is then 8 wide,
      // its ends have radius 4 about y = -1, and they reach 4 + 4 = 8 from the middle.
      for (const double end : {-8, 8}) EXPECT_NO_THROW(EdgeAt(edit.wire, {x + end, -1, 0})) << Dump(edit.wire);
    }
  }
}

// Each would go another way than it is dragged.
TEST(DraggedPatterns, StayRoundTheirAxisWhenAllAreDragged) {
  PatternEdit edit(MakeRingOfHoles);
  const Array<Array<int>> walls = {
      {edit.Refer({74, 30, 10})}, {edit.Refer({54, 50, 10})}, {edit.Refer({34, 30, 10})}, {edit.Refer({54, 10, 10})}};
  ASSERT_NE(0, edit.part.Call(slot::CreateCircularPattern, walls, 0, true, 0.0, edit.Refer({55, 30, 10})));
  // All four are to go by -5 in x, which takes the right hole towards the axis and the left one
  // away from it. No ring about the middle hole allows that.
  for (const Array<int>& wall : walls) edit.part.Call(slot::AddSelectedReference, wall[0]);
  // Either the start or the step may refuse; the step is not tried when the start fails.
  EXPECT_FALSE(edit.Start({1, 0, 0}) && edit.StepTo({-5, 0, 0}) == UpdateStatusModelChanged);
}

// The axis lies in no body.
TEST(DraggedPatterns, StayWithTheirAxis) {
  for (const bool isFixed : {true, false}) {
    PatternEdit edit([] { return MakePlate({.holes = {{30, 30, 4}, {70, 30, 4}}}); });
    const int line = edit.part.Call(slot::CreateLine, LineData{{50, 30, 0}, {0, 0, 1}});
    const int axis = edit.part.Call(slot::CreateReference, line, 0);
    const Array<Array<int>> holes = {{edit.Refer({34, 30, 10})}, {edit.Refer({74, 30, 10})}};
    // Two holes closed to a ring lie half a turn apart, here at x = 30 and x = 70 about the line
    // at x = 50.
    const int ring = edit.part.Call(slot::LayoutCircularPatternClosed, holes, axis);
    edit.part.Call(slot::StructureObjectSetBehaviour, ring, 0, StructureObjectBehaviourTypeAllRigid);
    if (isFixed) {
      // With the axis held in place, a hole cannot go up by 4 in y, as the ring would have to
      // leave its axis.
      ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{axis}));
      edit.Select(FaceAt(edit.body, {34, 30, 10}));
      EXPECT_FALSE(edit.Start({0, 1, 0}) && edit.StepTo({0, 4, 0}) == UpdateStatusModelChanged);
    } else {
      // Here the axis itself is dragged, and the walls at x = 34 and x = 74 have to follow it from
      // y = 30 to y = 34.
      edit.part.Call(slot::AddSelectedReference, axis);
      ASSERT_TRUE(edit.Start({0, 1, 0})) << edit.part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 4, 0}));
      for (const double x : {34, 74}) EXPECT_NE(0, FaceAt(edit.body, {x, 34, 10})) << x;
    }
  }
}

// Two holes and a face that has become something else.
TEST(DraggedPatterns, SayWhenTheyCannotHold) {
  PatternEdit edit(MakeRowOfHoles);
  const int odd = edit.Refer({80, 20, 10});
  const Array<Array<int>> holes = {{edit.Refer({30, 20, 10})}, {edit.Refer({55, 20, 10})}, {odd}};
  ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, holes, 3, 1, 25.0, 0.0, edit.Refer({100, 30, 10}), 0));
  // The third member now stands for the flat top of the plate, while the pattern still expects it
  // to match the round walls of the other two.
  edit.part.Call(slot::ReferenceSwapEntity, odd, FaceAt(edit.body, {50, 50, 20}), false, false);
  edit.Select(FaceAt(edit.body, {30, 20, 10}));
  EXPECT_FALSE(edit.Start({0, 1, 0}));
  // The drag is turned down at its start, before any step, and the part has to report a failure.
  EXPECT_EQ(ResultTypeFailed, edit.part.Result());
}

// The side of a boss gives the plane, which holds by itself.
TEST(DraggedMirrors, MoveTheirOtherSide) {
  PatternEdit edit([] { return MakePlate({.holes = {{30, 15, 4}, {70, 15, 4}}, .bosses = {{55, 45, 10, 10, 10}}}); });
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int left = edit.Refer({34, 15, 10}), right = edit.Refer({74, 15, 10});
  // The left side of the boss, at 55 - 5 = 50, lies midway between the holes at 30 and 70 and
  // serves as the mirror.
  ASSERT_NE(0, edit.part.Call(slot::CreateMirror, edit.Refer({50, 45, 25}), Array<int>{left}, Array<int>{right}));
  edit.Select(FaceAt(edit.body, {34, 15, 10}));
  ASSERT_TRUE(edit.Start({1, 0, 0})) << edit.part.Result();
  ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo({5, 0, 0}));
  // The left hole goes by 5 to 35 and its image by -5 to 65, which puts the walls at 39 and 69.
  for (const double x : {39, 69}) EXPECT_NE(0, FaceAt(edit.body, {x, 15, 10})) << x;
  // The mirror must not give way to the drag, so the side of the boss is still at x = 50.
  EXPECT_NE(0, FaceAt(edit.body, {50, 45, 25}));
}

// Bosses that are features of the host, and move as a whole. Either the mirror or the drag sees them in an instance.
TEST(DraggedMirrors, MoveFeaturesHoweverTheyAreSeen) {
  for (const bool isMirrorPlaced : {true, false}) {
    PatternEdit edit([] { return MakePlate({.bosses = {{20, 30, 10, 20, 10}, {80, 30, 10, 20, 10}}}); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    for (const double x : {20, 80}) {
      // The top and the four sides of a boss, which make up one rigid feature.
      const std::vector<Vec3> faces = {{x, 30, 30}, {x - 5, 30, 25}, {x + 5, 30, 25}, {x, 20, 25}, {x, 40, 25}};
      MakeFeature(edit.body, KYM::FeatureType::Rigid, faces, {{5, 5, 20}}, 0, static_cast<int>(x));
    }
    const int instance = part.Call(slot::CreateInstance, edit.body, Double4x4{});
    // The same face can be referred to directly, with 0, or as it appears in the instance. The
    // mirror uses one way and the selection the other, so the part has to recognise them as the
    // same feature.
    const auto refer = [&](const Vec3& place, bool isPlaced) {
      return part.Call(slot::CreateReference, FaceAt(edit.body, place), isPlaced ? instance : 0);
    };
    const int middle = part.Call(slot::CreateReference, VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0}), 0);
    ASSERT_NE(0, part.Call(slot::CreateMirror, middle, Array<int>{refer({20, 30, 30}, isMirrorPlaced)},
                           Array<int>{refer({80, 30, 30}, isMirrorPlaced)}));
    part.Call(slot::AddSelectedReference, refer({20, 30, 30}, !isMirrorPlaced));
    ASSERT_TRUE(edit.Start({0, 1, 0})) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 3, 0}));
    // Mirrored and dragged are the tops alone. The side at y = 40 is found at 43 only if the whole
    // feature moved, and the move runs along the mirror, so both bosses go the same way.
    for (const double x : {20, 80}) EXPECT_NE(0, FaceAt(edit.body, {x, 43, 25})) << isMirrorPlaced;
  }
}

// The dimension runs across the row.
TEST(DraggedPatterns, MoveAsAWholeThoughOneIsDimensioned) {
  PatternEdit edit(MakeRowOfHoles);
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  edit.part.Call(slot::FacePatternSetSpacingBehaviour, edit.MakeRow(), FacePatternSpacingBehaviourTypeChange);
  // From the wall of the first hole to the side of the plate at y = 0. A move in x does not change
  // this distance.
  const Array<int> ends{edit.Refer({30, 20, 10}), edit.Refer({50, 0, 10})};
  ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeDistance, ends)) << edit.part.Result();
  edit.Select(FaceAt(edit.body, {80, 20, 10}));
  ASSERT_TRUE(edit.Start({1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({3, 0, 0}));
  // The third hole is dragged while the first bears the dimension. The spacing may change, yet it
  // stays 25 and all three go by 3.
  for (const double x : {33.0, 58.0, 83.0}) EXPECT_NE(0, FaceAt(edit.body, {x, 20, 10})) << x;
}
