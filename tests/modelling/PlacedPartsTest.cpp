// An assembly: parts that are moved against each other keep their shapes.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

#include "api/Hosted.h"
#include "api/LinearDrag.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "kernel/geometry/Transform.h"
#include "support/Turned.h"

using namespace QOR;
using kernel::Transform;

namespace {

// A block of 100 x 60 x 20 less a bore of radius 5 through its height: 25 * 20 = 500 times pi.
constexpr double kPlate = 120000 - 500 * std::numbers::pi;

int MakeBoredPlate() { return MakePlate({.holes = {{50, 30, 5}}}); }

// The same assembly as it is told, with the whole world turned about a slanting axis, or with the
// parts mirrored in themselves. The expected places are written once for the three, so that a
// mix-up of a part's own directions with those of the world can show.
enum class Lie { Upright, Askew, Mirrored };
constexpr Lie kLies[] = {Lie::Upright, Lie::Askew, Lie::Mirrored};

// Parts side by side along y. Ways and places are told as when it stands upright.
struct Assembly : Hosted {
  explicit Assembly(Lie lie) : isMirrored(lie == Lie::Mirrored) {
    if (lie == Lie::Askew) world = Transform::Rotation({10, 20, 30}, kernel::Unit({1, 2, 3}), 0.7);
  }

  int Place(int body, const Vec3& at) {
    // The mirror plane x = 50 goes through the middle of a 100 x 60 x 20 part, so such a part
    // fills the same space as before. The shift comes next and the world's turn last, since at is
    // told in upright directions and has to be turned with the rest.
    const Transform own = isMirrored ? Transform::Reflection({50, 30, 10}, {1, 0, 0}) : Transform();
    const Transform placement = own.Then(Transform::Translation(at)).Then(world);
    Double4x4 matrix;
    std::copy(&placement.m[0][0], &placement.m[0][0] + 16, &matrix.m[0][0]);
    return part.Call(slot::CreateInstance, body, matrix);
  }
  // With an instance of 0 the entity is meant in the part itself, not in one of its places. The
  // behaviour decides what gives way to a relation or a drag: the shape of the body with
  // modelling, the place of the instance with positioning.
  int Refer(int entity, int instance, ReferenceBehaviour behaviour) {
    const int reference = part.Call(slot::CreateReference, entity, instance);
    part.Call(slot::ReferenceSetBehaviour, reference, behaviour);
    return reference;
  }
  // The way is turned as a direction, without the world's shift, and serves both as the direction
  // of the drag and as its first step. The operation is left open, so that a test can step on or
  // snap; before another drag it has to be ended and cleared, and the selection emptied.
  UpdateStatus Drag(int reference, const Vec3& way) {
    part.Call(slot::AddSelectedReference, reference);
    const Vec3 there = world.Vector(way);
    return StartLinearDrag(part, there) ? StepLinearDrag(part, there) : UpdateStatusNotSolved;
  }
  // Where the middle of a part of 100 x 60 x 20 is.
  void ExpectMiddle(int instance, const Vec3& expected) {
    Double4x4 matrix;
    part.Call(slot::InstanceGetTransform, instance, matrix);
    Transform now;
    std::copy(&matrix.m[0][0], &matrix.m[0][0] + 16, &now.m[0][0]);
    // It is the point (50, 30, 10) of the part that is compared, whatever its size. For a pin or a
    // shaft it lies outside the body, and the expected numbers below are shifted accordingly.
    EXPECT_NEAR(0, Length(now.Point({50, 30, 10}) - world.Point(expected)), 1e-6);
  }

  const bool isMirrored;
  Transform world;
};

constexpr ReferenceBehaviour kShaped = ReferenceBehaviourModelling, kPlaced = ReferenceBehaviourPositioning;

}  // namespace

// Three plates in a row, the first one tied to the second, that to the third.
TEST(PlacedParts, KeepTheirShapeWhenTheyAreMoved) {
  const Vec3 top{5, 5, 20}, side{100, 5, 10}, bottom{5, 5, 0};
  const struct {
    const char* what;
    RelationType type;
    Vec3 first;
    // The first two belong to the relation between plates 0 and 1, the last two to the one between
    // 1 and 2.
    ReferenceBehaviour ends[4];
    // Factors on kPlate. Plate 0 goes up by 8: a top that follows makes a plate 28 / 20 = 1.4 as
    // thick, a bottom that follows 12 / 20 = 0.6. The bore runs through, so its share changes by
    // the same factor.
    double volumes[2];  // of those that follow
    double ways[2];     // upwards
  } cases[] = {
      {"a shift changes no direction", RelationTypeParallel, top, {kShaped, kShaped, kShaped, kShaped}, {1, 1}, {}},
      {"nor an angle", RelationTypePerpendicular, side, {kShaped, kShaped, kShaped, kShaped}, {1, 1}, {}},
      {"the next one follows with a face",
       RelationTypeDistance,
       top,
       {kShaped, kShaped, kShaped, kShaped},
       {1.4, 1},
       {}},
      {"or as a whole", RelationTypeCoPlanar, top, {kPlaced, kPlaced, kPlaced, kPlaced}, {1, 1}, {8, 8}},
      {"and then takes others along", RelationTypeDistance, top, {kShaped, kPlaced, kShaped, kPlaced}, {1, 1}, {8, 8}},
      {"who may follow with a face", RelationTypeDistance, top, {kShaped, kPlaced, kShaped, kShaped}, {1, 0.6}, {8, 0}},
  };
  for (const auto& c : cases) {
    for (const Lie lie : kLies) {
      SCOPED_TRACE(testing::Message() << c.what << ", lie " << static_cast<int>(lie));
      Assembly assembly(lie);
      int plates[3], instances[3];
      for (const int i : {0, 1, 2}) {
        plates[i] = MakeBoredPlate();
        instances[i] = assembly.Place(plates[i], {0, 100.0 * i, 0});
      }
      const auto relate = [&](RelationType type, int first, const Vec3& place, const Vec3& next, const auto* ends) {
        const Array<int> references = {assembly.Refer(FaceAt(plates[first], place), instances[first], ends[0]),
                                       assembly.Refer(FaceAt(plates[first + 1], next), instances[first + 1], ends[1])};
        EXPECT_NE(0, assembly.part.Call(slot::CreateRelation, type, references)) << assembly.part.Result();
      };
      relate(c.type, 0, c.first, top, c.ends);
      // This one ties two bottoms. If plate 1 grows at its top, its bottom rests and plate 2 has
      // nothing to follow; if plate 1 rises as a whole, plate 2 rises too or has its bottom drawn
      // up, depending on its behaviour.
      relate(RelationTypeDistance, 1, bottom, bottom, c.ends + 2);
      // The body is referred to, not a face, and with positioning. Plate 0 therefore moves as a
      // whole and keeps its volume even where its tied face has the modelling behaviour.
      const int whole = assembly.Refer(plates[0], instances[0], kPlaced);
      EXPECT_EQ(UpdateStatusModelChanged, assembly.Drag(whole, {0, 6, 8})) << assembly.part.Result();
      EXPECT_NEAR(kPlate, Volume(plates[0]), 1e-5);
      assembly.ExpectMiddle(instances[0], {50, 36, 18});
      for (const int i : {0, 1}) {
        EXPECT_NEAR(c.volumes[i] * kPlate, Volume(plates[i + 1]), 1e-5) << i;
        // The 6 along y is not passed on: the relations of the table still hold when the plates
        // slide along the tied faces, so the followers stay at y = 130 and 230.
        assembly.ExpectMiddle(instances[i + 1], {50, 130.0 + 100 * i, 10 + c.ways[i]});
      }
    }
  }
}

TEST(PlacedParts, StayWhereOneOfTheirFacesIsFixed) {
  for (const ReferenceBehaviour behaviour : {kShaped, kPlaced}) {
    Assembly assembly(Lie::Upright);
    const int plate = MakeBoredPlate(), instance = assembly.Place(plate, {});
    const Array<int> top = {assembly.Refer(FaceAt(plate, {5, 5, 20}), instance, behaviour)};
    assembly.part.Call(slot::CreateRelation, RelationTypeFixed, top);
    // Dragging the whole plate would carry the fixed face away. Neither behaviour lets the drag
    // through, and the plate is not stretched instead.
    EXPECT_EQ(UpdateStatusNotSolved, assembly.Drag(assembly.Refer(plate, instance, kPlaced), {0, 6, 8}));
    EXPECT_NEAR(kPlate, Volume(plate), 1e-5);
    assembly.ExpectMiddle(instance, {50, 30, 10});
  }
}

TEST(PlacedParts, StayWhenADistanceDoesNotHold) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SCOPED_TRACE(algorithm);
    Assembly assembly(Lie::Upright);
    assembly.part.Call(slot::SetConfigureAlgorithm, algorithm);
    int instances[3], fronts[3];
    for (const int i : {0, 1, 2}) {
      const int plate = MakeBoredPlate();
      instances[i] = assembly.Place(plate, {0, 100.0 * i, 0});
      fronts[i] = assembly.Refer(FaceAt(plate, {5, 0, 5}), instances[i], kPlaced);
    }
    const int near = assembly.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{fronts[0], fronts[1]});
    assembly.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{fronts[1], fronts[2]});
    // The fronts are 100 apart, so a value of -30 does not hold from the outset. The drag must not
    // enforce it: plate 0 stays, while plate 2 goes by 3 and takes plate 1 along through the
    // distance that does hold. The value stays as it was told.
    assembly.part.Call(slot::RelationSetValue, near, -30.0);
    EXPECT_EQ(UpdateStatusModelChanged, assembly.Drag(fronts[2], {0, 3, 0})) << assembly.part.Result();
    assembly.ExpectMiddle(instances[0], {50, 30, 10});
    assembly.ExpectMiddle(instances[1], {50, 133, 10});
    assembly.ExpectMiddle(instances[2], {50, 233, 10});
    EXPECT_EQ(-30, assembly.part.Call(slot::RelationGetValue, near));
  }
}

TEST(PlacedParts, AreNotMirrored) {
  Assembly assembly(Lie::Upright);
  InteractionHandle& part = assembly.part;
  const int plate = MakeBoredPlate(), instance = assembly.Place(plate, {});
  part.Call(slot::AddSelectedReference, assembly.Refer(FaceAt(plate, {5, 5, 20}), instance, kPlaced));
  part.Call(slot::OperationSetDragByTransform);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  // Turns x round and nothing else, so its determinant is -1 and no turn or shift leads there. The
  // step is not solved, and the plate stays.
  const double mirrored[4][4] = {{-1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
  part.Call(slot::OperationStepDragByTransform, mirrored);
  EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::OperationUpdate));
  assembly.ExpectMiddle(instance, {50, 30, 10});
}

// One that can be placed goes to the other, which keeps its shape.
TEST(PlacedParts, ComeToWhatTheyAreMatedWith) {
  for (const Lie lie : kLies) {
    SCOPED_TRACE(static_cast<int>(lie));
    Assembly assembly(lie);
    const int low = MakeBlock(), high = MakePlate({.z = 10});
    const int instances[] = {assembly.Place(low, {}), assembly.Place(high, {0, 0, 50})};
    // The upper plate may be placed and the lower block may not, so the upper one makes the whole
    // way, from z = 50 to 20. It is 10 thick, so the point that ExpectMiddle looks at lies on its
    // top, at 30.
    const Array<int> faces = {assembly.Refer(FaceAt(high, {50, 30, 0}), instances[1], kPlaced),
                              assembly.Refer(FaceAt(low, {50, 30, 20}), instances[0], kShaped)};
    const int mate = assembly.part.Call(slot::CreateRelation, RelationTypeCoPlanar, faces);
    assembly.part.Call(slot::OperationSetNewRelation, mate);
    ASSERT_TRUE(assembly.part.Call(slot::OperationConfigure)) << assembly.part.Result();
    assembly.part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, assembly.part.Call(slot::OperationUpdate));
    EXPECT_NEAR(120000, Volume(low), 1e-5);
    assembly.ExpectMiddle(instances[0], {50, 30, 10});
    assembly.ExpectMiddle(instances[1], {50, 30, 30});
  }
}

// After a step, from where they are then.
TEST(PlacedParts, AreSnappedTo) {
  for (const Lie lie : kLies) {
    SCOPED_TRACE(static_cast<int>(lie));
    Assembly assembly(lie);
    const int low = MakeBlock(), high = MakeBlock();
    const int instances[] = {assembly.Place(low, {}), assembly.Place(high, {0, 100, 50})};
    const Array<int> faces = {assembly.Refer(FaceAt(high, {50, 30, 0}), instances[1], kPlaced),
                              assembly.Refer(FaceAt(low, {50, 30, 20}), instances[0], kShaped)};
    // The foot is at z = 47 after this step, and the mate is made only now, with the drag still
    // open. The snap brings the foot to 20 and the middle to 30. It leaves y at 130, as the two
    // faces just have to share a plane.
    ASSERT_EQ(UpdateStatusModelChanged, assembly.Drag(faces[0], {0, 0, -3})) << assembly.part.Result();
    const int mate = assembly.part.Call(slot::CreateRelation, RelationTypeCoPlanar, faces);
    EXPECT_EQ(UpdateStatusModelChanged,
              assembly.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{mate}}, 0, nullptr));
    assembly.ExpectMiddle(instances[0], {50, 30, 10});
    assembly.ExpectMiddle(instances[1], {50, 130, 30});
  }
}

// Also where both show the same body, and once more.
TEST(PlacedParts, GoOnAfterASnap) {
  Assembly assembly(Lie::Upright);
  const int body = MakeBlock();
  const int instances[] = {assembly.Place(body, {}), assembly.Place(body, {0, 100, 50})};
  const int bottom = assembly.Refer(FaceAt(body, {50, 30, 0}), instances[1], kPlaced);
  ASSERT_EQ(UpdateStatusModelChanged, assembly.Drag(bottom, {0, 0, -3})) << assembly.part.Result();
  // At 20 the foot comes into the plane of the other's top, at 0 into that of its bottom, so the
  // middle lies at 30 and then at 10. The two stand 100 apart along y and do not meet.
  for (const double height : {20, 0}) {
    const Array<int> faces = {bottom, assembly.Refer(FaceAt(body, {50, 30, height}), instances[0], kPlaced)};
    const int mate = assembly.part.Call(slot::CreateRelation, RelationTypeCoPlanar, faces);
    EXPECT_EQ(UpdateStatusModelChanged,
              assembly.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{mate}}, 0, nullptr));
    assembly.ExpectMiddle(instances[1], {50, 130, height + 10});
    // A step counts from the start of the drag, not from the snap before it: 50 - 5 + 10 = 55 both
    // times.
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(assembly.part, {0, 0, -5}));
    assembly.ExpectMiddle(instances[1], {50, 130, 55});
  }
}

TEST(PlacedParts, AreNotSnappedToWhatGoesAlong) {
  Assembly assembly(Lie::Upright);
  InteractionHandle& part = assembly.part;
  const int low = MakeBlock(), high = MakeBlock();
  const int instances[] = {assembly.Place(low, {}), assembly.Place(high, {0, 100, 50})};
  const int bottom = assembly.Refer(FaceAt(low, {50, 30, 0}), instances[0], kPlaced);
  const Array<int> tied = {assembly.Refer(FaceAt(low, {50, 30, 20}), instances[0], kPlaced),
                           assembly.Refer(FaceAt(high, {50, 30, 0}), instances[1], kPlaced)};
  ASSERT_NE(0, part.Call(slot::CreateRelation, RelationTypeDistance, tied));
  ASSERT_EQ(UpdateStatusModelChanged, assembly.Drag(bottom, {0, 0, 3})) << part.Result();
  const Array<int> faces = {bottom, assembly.Refer(FaceAt(high, {50, 30, 20}), instances[1], kPlaced)};
  const int mate = part.Call(slot::CreateRelation, RelationTypeCoPlanar, faces);
  // The drag of 3 has lifted both blocks, as the distance ties them. A further move of the lower
  // one would take the upper one along and leave the gap as it is. The snap is not solved, and the
  // middles stay at 13 and 63, where the last step put them.
  EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{mate}}, 0, nullptr));
  assembly.ExpectMiddle(instances[0], {50, 30, 13});
  assembly.ExpectMiddle(instances[1], {50, 130, 63});
}

// Nor could they be moved again if that was asked of them.
TEST(PlacedParts, KeepTheirRadii) {
  for (const double radius : {5.0, 6.0}) {
    for (const RelationType type : {RelationTypeEqualRadius, RelationTypeCoincident}) {
      Assembly assembly(Lie::Upright);
      const int plate = MakeBoredPlate(), other = MakePlate({.holes = {{50, 30, radius}}});
      const int instances[] = {assembly.Place(plate, {}), assembly.Place(other, {0, 0, 50})};
      const Array<int> bores = {assembly.Refer(FaceAt(plate, {55, 30, 10}), instances[0], kPlaced),
                                assembly.Refer(FaceAt(other, {50 + radius, 30, 10}), instances[1], kPlaced)};
      // Both bores are referred to with positioning, so neither radius may give way. 5 fits 5, but
      // 5 does not fit 6, and then no relation is made and the call gives 0.
      const bool isMade = assembly.part.Call(slot::CreateRelation, type, bores) != 0;
      EXPECT_EQ(radius == 5, isMade) << type;
    }
  }
}

// A plate is shown twice, a block stands beside the first one. The plate's right side goes inwards by 1, told in the
// part or in its second place.
TEST(PlacedParts, AreFollowedByWhatLiesInTheirPlanes) {
  // Takes x to y, shifted by 900: the right side at x = 100 comes to y = 1000, where inwards is
  // -y.
  const Double4x4 turned = {{{0, -1, 0, 0}, {1, 0, 0, 900}, {0, 0, 1, 50}, {0, 0, 0, 1}}};
  // Takes x to 100 - x. The right side comes to x = 0, where inwards is +x, and the left one to x
  // = 100, into the plane of the right side in the first place.
  const Double4x4 mirrored = {{{-1, 0, 0, 100}, {0, 1, 0, 900}, {0, 0, 1, 50}, {0, 0, 0, 1}}};
  const struct {
    const char* what;
    Double4x4 second;
    Vec3 way;  // there
    bool isWidthKept;
    // Turned, just the right side moves, and with it the block's: 99 of 100 are left. Mirrored,
    // the left side in the second place follows the right one in the first, so the plate shrinks
    // to 1 to 99, and the block follows at both ends. With the width kept, the left side goes out
    // by what the right one goes in, and both bodies keep their volume.
    double plate, block;  // how much of each is left
  } cases[] = {
      {"turned elsewhere", turned, {0, -1, 0}, false, 0.99, 0.99},
      {"mirrored, so that its left side lies in the same plane", mirrored, {1, 0, 0}, false, 0.98, 0.98},
      {"what the host's relation moves is followed, too", turned, {0, -1, 0}, true, 1, 1},
  };
  for (const auto& c : cases) {
    for (const bool isOffset : {true, false}) {
      SCOPED_TRACE(testing::Message() << c.what << (isOffset ? ", offset" : ", dragged"));
      Assembly assembly(Lie::Upright);
      InteractionHandle& part = assembly.part;
      const int plate = MakeBoredPlate(), block = MakeBlock(), right = FaceAt(plate, {100, 30, 10});
      assembly.Place(plate, {});
      assembly.Place(block, {0, 300, 7});
      const int second = part.Call(slot::CreateInstance, plate, c.second);
      if (c.isWidthKept) {
        // An instance of 0 lays the distance between the two sides of the part itself, not between
        // two places of it.
        const Array<int> sides = {assembly.Refer(right, 0, kShaped),
                                  assembly.Refer(FaceAt(plate, {0, 30, 10}), 0, kShaped)};
        part.Call(slot::CreateRelation, RelationTypeDistance, sides);
      }
      part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
                1);
      if (isOffset) {
        part.Call(slot::OperationSetDragOffsetValues, Array<int>{right}, 0);
        EXPECT_TRUE(part.Call(slot::OperationConfigure));
        part.Call(slot::OperationStart);
        Array<double> inwards = {-1};
        part.Call(slot::OperationStepDragOffsetValues, inwards);
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
      } else {
        EXPECT_EQ(UpdateStatusModelChanged, assembly.Drag(assembly.Refer(right, second, kShaped), c.way));
      }
      const double hole = 120000 - kPlate;
      // The plate gets shorter but not thinner, so the bore keeps its volume. The factor therefore
      // goes on the full block before the hole is taken off, unlike in the first table.
      EXPECT_NEAR(c.plate * 120000 - hole, Volume(plate), 1e-5);
      EXPECT_NEAR(c.block * 120000, Volume(block), 1e-5);
    }
  }
}

// Pins stand in a ring of holes, and go wherever the plate does.
TEST(PlacedParts, TakeWhatStandsInTheirPatternsAlong) {
  Assembly assembly(Lie::Upright);
  InteractionHandle& part = assembly.part;
  const int plate = MakePlate({.holes = {{50, 30, 5}, {70, 30, 4}, {50, 50, 4}}}), pin = MakeCylinder(4, 40);
  const int instance = assembly.Place(plate, {});
  const auto refer = [&](const Vec3& place) { return assembly.Refer(FaceAt(plate, place), instance, kShaped); };
  const Array<Array<int>> holes = {{refer({74, 30, 10})}, {refer({54, 50, 10})}};
  // A quarter turn about the bore at (50, 30) leads from the hole at (70, 30) to the one at (50,
  // 50), so the pattern fits the holes as they are.
  ASSERT_NE(0, part.Call(slot::CreateCircularPattern, holes, 0, false, std::numbers::pi / 2, refer({55, 30, 10})));
  const int pins[] = {assembly.Place(pin, {70, 30, 0}), assembly.Place(pin, {50, 50, 0})};
  for (const int i : {0, 1}) {
    const int wall = assembly.Refer(FaceAt(pin, {4, 0, 20}), pins[i], kPlaced);
    part.Call(slot::CreateRelation, RelationTypeConcentric, Array<int>{wall, holes[i][0]});
  }
  ASSERT_EQ(UpdateStatusModelChanged, assembly.Drag(assembly.Refer(plate, instance, kPlaced), {6, 0, 8}));
  assembly.ExpectMiddle(instance, {56, 30, 18});
  // The point (50, 30, 10) of this pin starts at (120, 60, 10). It goes along by 6 with its hole
  // but not up by 8, since a pin that is concentric with a hole stays free along their axis.
  assembly.ExpectMiddle(pins[0], {126, 60, 10});
  assembly.ExpectMiddle(pins[1], {106, 80, 10});
}

// A stepped pin is mated to the second of two plates, with one of its walls. The other one stands about the same axis.
TEST(PlacedParts, GoAlongThoughMoreOfThemIsInLine) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SCOPED_TRACE(algorithm);
    Assembly assembly(Lie::Upright);
    InteractionHandle& part = assembly.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeConcentric, FindGeometryTypeCylinderFull,
              FindGeometryTypeCylinderFull, 1);
    int walls[2];
    for (const int i : {0, 1}) {
      const int plate = MakeBoredPlate();
      walls[i] = assembly.Refer(FaceAt(plate, {55, 30, 10}), assembly.Place(plate, {0, 0, 20.0 * i}), kShaped);
    }
    const int pin = MakeShaft({5, 8});
    const int placed = assembly.Place(pin, {50, 30, 10});
    const int thin = assembly.Refer(FaceAt(pin, {5, 0, 10}), placed, kPlaced);
    ASSERT_NE(0, part.Call(slot::CreateRelation, RelationTypeConcentric, Array<int>{walls[1], thin}));
    EXPECT_EQ(UpdateStatusModelChanged, assembly.Drag(walls[0], {0, 7, 0}));
    // The dragged bore moves within its plate by 7. The bore of the second plate has to be found
    // on the same axis and moved too, and the relation then takes the pin along. Its point starts
    // at (50, 30, 10) + (50, 30, 10), and just y changes.
    assembly.ExpectMiddle(placed, {100, 67, 20});
  }
}

// Both are done in one call. What has placed the low block was told first.
TEST(PlacedParts, AreShapedWhereTheyAreMated) {
  Assembly assembly(Lie::Askew);
  InteractionHandle& part = assembly.part;
  const int low = MakeBlock(), high = MakeBlock(), top = FaceAt(low, {50, 30, 20});
  const int instances[] = {assembly.Place(low, {}), assembly.Place(high, {0, 0, 20})};
  const int foot = assembly.Refer(FaceAt(low, {50, 30, 0}), instances[0], kPlaced);
  const int mated = assembly.Refer(top, instances[0], kPlaced);
  ASSERT_NE(0, part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{foot}));
  ASSERT_NE(0, part.Call(slot::CreateRelation, RelationTypeCoPlanar,
                         Array<int>{mated, assembly.Refer(FaceAt(high, {50, 30, 0}), instances[1], kPlaced)}));

  // These references name no place, so the distance is one within the block. Set to 110, it makes
  // 110 x 60 x 20 = 132000.
  const Array<int> sides = {part.Call(slot::CreateReference, FaceAt(low, {0, 30, 10}), 0),
                            part.Call(slot::CreateReference, FaceAt(low, {100, 30, 10}), 0)};
  part.Call(slot::RelationSetValue, part.Call(slot::CreateRelation, RelationTypeDistance, sides), 110.0);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
  EXPECT_NEAR(132000, Volume(low), 1e-5);

  // The top could only place the block before; now its reference lets the block be shaped. The
  // fixed foot stays and the top goes up by 5, so the block gets 110 x 60 x 25 = 165000. The one
  // mated to it has to be lifted in the same call, to a middle of 25 + 10 = 35.
  part.Call(slot::ReferenceSetBehaviour, mated, kShaped);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, Array<int>{top}, Array<double>{5}, 0));
  EXPECT_NEAR(165000, Volume(low), 1e-5);
  assembly.ExpectMiddle(instances[1], {50, 30, 35});
}

// What runs on smoothly is followed, round all corners.
TEST(PlacedParts, GetOtherFilletsWhereTheyAreMated) {
  Assembly assembly(Lie::Askew);
  InteractionHandle& part = assembly.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, FindGeometryTypePlane,
            FindGeometryTypeCylinderPartial, 1);
  const int low = MakeBlock(), high = MakeBlock();
  ASSERT_TRUE(RoundEdges(high, {{0, 0, 10}, {100, 0, 10}, {100, 60, 10}, {0, 60, 10}}, 4));
  const Array<int> mated = {assembly.Refer(FaceAt(low, {50, 30, 20}), assembly.Place(low, {}), kPlaced),
                            assembly.Refer(FaceAt(high, {50, 30, 0}), assembly.Place(high, {0, 0, 20}), kPlaced)};
  ASSERT_NE(0, part.Call(slot::CreateRelation, RelationTypeCoPlanar, mated));

  // The middle of a fillet of radius 4 lies 4 - 4 * sqrt(0.5) from both sides, about 1.17.
  const double inwards = 4 - std::sqrt(8);
  part.Call(slot::OperationSetDragBlendRadius, Array<int>{FaceAt(high, {inwards, inwards, 10})});
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragBlendRadius, 5.0);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  // A rounded corner of radius r lacks (4 - pi) / 4 * r * r of its square. Three corners still
  // have 16 and one has 25: the dragged fillet changes alone, though tangent neighbours are looked
  // for.
  EXPECT_NEAR(120000 - 20 * (4 - std::numbers::pi) * (3 * 16 + 25) / 4, Volume(high), 1e-5);
}

// Their sides lie in one plane, so the other leaf would have to lean until its countersunk holes open.
TEST(PlacedParts, LeanWithNoLeafOfAHinge) {
  Assembly hinge(Lie::Upright);
  InteractionHandle& part = hinge.part;
  part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane, 1);
  int leaves[2], instances[2];
  for (const int i : {0, 1}) {
    leaves[i] = MakePlate({.z = 4, .holes = {{30, 30, 2, 1}}});
    instances[i] = hinge.Place(leaves[i], {100.0 * i, 0, 0});
  }
  const std::string before = Dump(leaves[1]);
  part.Call(slot::AddSelectedReference, hinge.Refer(leaves[0], instances[0], kPlaced));
  // The axis runs along y where the two leaves meet, at x = 100. A turn about it leads the first
  // leaf out of the planes that its top and bottom share with the other.
  const double pin[] = {100, 0, 0}, along[] = {0, 1, 0};
  part.Call(slot::OperationSetDragRotate, pin, along);
  EXPECT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRotate, -std::numbers::pi / 3);
  EXPECT_NE(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  // The full dump is compared, so the other leaf must not even be altered in a detail that leaves
  // its volume alone.
  EXPECT_EQ(before, Dump(leaves[1]));
}

// Plates on each other, with round holes; the lowest stands still.
struct Linkage : Assembly {
  explicit Linkage(const std::vector<std::vector<PlateShape::Hole>>& holes) : Assembly(Lie::Upright) {
    for (const auto& own : holes) {
      plates.push_back(MakePlate({.holes = own}));
      // The size is read before this instance is added, so the plates come to heights of 0, 20, 40
      // and so on.
      instances.push_back(Place(plates.back(), {0, 0, 20.0 * instances.size()}));
      const int plate = static_cast<int>(plates.size()) - 1;
      // Lying on the plate below, a plate may still slide and turn, but not lift or tilt. The
      // place (5, 5) is used on the plates, so no hole may be put there.
      if (plate > 0) Mate(RelationTypeCoPlanar, {{plate - 1, {5, 5, 20}}, {plate, {5, 5, 0}}});
    }
    // Three faces at right angles to each other leave the lowest plate no way to go and no axis to
    // turn about.
    for (const Vec3& face : {Vec3{5, 5, 20}, Vec3{100, 30, 10}, Vec3{50, 0, 10}}) Mate(RelationTypeFixed, {{0, face}});
  }
  // The place is told in the plate's own coordinates, so it finds the same face after the plate
  // has moved.
  int At(int plate, const Vec3& place) { return Refer(FaceAt(plates[plate], place), instances[plate], kPlaced); }
  void Mate(RelationType type, const std::vector<std::pair<int, Vec3>>& ends) {
    Array<int> references;
    for (const auto& [plate, place] : ends) references.Add(At(plate, place));
    EXPECT_NE(0, part.Call(slot::CreateRelation, type, references)) << part.Result();
  }
  // The selection and the kind of drag have to be set before, and slot has to be the step that
  // belongs to that kind. The operation is left open after its one step.
  UpdateStatus Run(const auto& slot, const auto& step) {
    EXPECT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot, step);
    return part.Call(slot::OperationUpdate);
  }
  // Held at the right end.
  UpdateStatus Pull(int plate, double x, double y) {
    part.Call(slot::SetExactDragging, false);
    part.Call(slot::AddSelectedReference, At(plate, {100, 30, 10}));
    // The grip is told in the world, at the middle of the right end as the plate was first placed,
    // so this is meant for a plate that has not moved yet. The mouse stays at the same height and
    // thus in the plane of the drag.
    const double height = 20.0 * plate + 10, grip[] = {100, 30, height}, up[] = {0, 0, 1}, mouse[] = {x, y, height};
    part.Call(slot::OperationSetDragPlanar, grip, up, grip);
    return Run(slot::OperationStepDragPlanar, mouse);
  }
  double Turned(int plate) {
    Double4x4 now;
    part.Call(slot::InstanceGetTransform, instances[plate], now);
    // Reads the angle about z off the turned x direction. It lies between -pi and pi, so a half
    // turn may come out with either sign.
    return std::atan2(now.m[1][0], now.m[0][0]);
  }

  std::vector<int> plates, instances;
};

// Two on one pin, the upper one as it lies on the lower one.
struct Levers : Linkage {
  // The three holes share the axis at (20, 30). The concentric mates would let the levers turn one
  // by one; the parallel ends make the third plate turn with the second.
  Levers() : Linkage({{{20, 30, 5}}, {{20, 30, 5}}, {{20, 30, 5}}}) {
    for (const int i : {1, 2}) Mate(RelationTypeConcentric, {{i - 1, {25, 30, 10}}, {i, {25, 30, 10}}});
    Mate(RelationTypeParallel, {{1, {100, 30, 10}}, {2, {100, 30, 10}}});
  }
};

TEST(PlacedParts, TurnFarInOneStep) {
  for (const double angle : {2.0, -std::numbers::pi}) {
    Levers levers;
    levers.part.Call(slot::AddSelectedReference, levers.At(1, {100, 30, 10}));
    levers.part.Call(slot::OperationSetDragByTransform);
    const Transform turn = Transform::Rotation({20, 30, 0}, {0, 0, 1}, angle);
    EXPECT_EQ(UpdateStatusModelChanged, levers.Run(slot::OperationStepDragByTransform, turn.m)) << angle;
    // The cosines are compared because pi and -pi are the same turn but differ as numbers.
    for (const int i : {1, 2}) EXPECT_NEAR(std::cos(angle), std::cos(levers.Turned(i)), 1e-9) << i;
  }
}

// In more steps from 20 degrees on.
TEST(PlacedParts, SlideSteadilyOnWhatTurns) {
  double places[2];
  for (const int i : {0, 1}) {
    Assembly assembly(Lie::Upright);
    InteractionHandle& part = assembly.part;
    const int block = MakeBlock(), lower = assembly.Place(block, {}), upper = assembly.Place(block, {0, 0, 20});
    part.Call(slot::CreateRelation, RelationTypeCoPlanar,
              Array<int>{assembly.Refer(FaceAt(block, {50, 30, 20}), lower, kPlaced),
                         assembly.Refer(FaceAt(block, {50, 30, 0}), upper, kPlaced)});
    part.Call(slot::AddSelectedReference, assembly.Refer(FaceAt(block, {0, 30, 10}), lower, kPlaced));
    part.Call(slot::OperationSetDragByTransform);
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    // 0.349 is nearly 20 degrees, and the second run goes 0.002 further. The mate leaves the upper
    // block free to slide on the tilted top, so where it ends is the solver's choice. Two turns
    // that are nearly alike must give nearly the same x.
    part.Call(slot::OperationStepDragByTransform, Transform::Rotation({}, {0, 1, 0}, 0.349 + 0.002 * i).m);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    Double4x4 now;
    part.Call(slot::InstanceGetTransform, upper, now);
    places[i] = now.m[0][3];
  }
  EXPECT_NEAR(places[0], places[1], 0.2);
}

// A crank, a rod and what slides along the front, nearly from one dead centre to the other. The mouse is beside its
// way.
TEST(PlacedParts, TurnNoCrankOver) {
  for (const double beside : {0, 15}) {
    Linkage linkage({{{40, 30, 5}}, {{40, 30, 5}, {20, 37, 5}}, {{20, 37, 5}, {90, 30, 5}}, {{90, 30, 5}}});
    linkage.Mate(RelationTypeConcentric, {{0, {45, 30, 10}}, {1, {45, 30, 10}}});
    linkage.Mate(RelationTypeConcentric, {{1, {25, 37, 10}}, {2, {25, 37, 10}}});
    linkage.Mate(RelationTypeConcentric, {{2, {95, 30, 10}}, {3, {95, 30, 10}}});
    linkage.Mate(RelationTypeCoPlanar, {{0, {50, 0, 10}}, {3, {50, 0, 10}}});
    // The crank's pin is about 21.19 from its axis and the rod 70.35 long. Turned by -2.4, the pin
    // comes to about (59.48, 38.35), which puts the end of the rod at x = 129.33, 39.33 further
    // than at the start; hence 100 + 39.3282. The mirrored position, with the pin below y = 30,
    // would fit the same place, but the crank must not flip there.
    EXPECT_EQ(UpdateStatusModelChanged, linkage.Pull(3, 139.3282, 30 + beside));
    EXPECT_NEAR(-2.4, linkage.Turned(1), 1e-4) << beside;
  }
}

TEST(PlacedParts, FollowTheMouseWhereItHoldsThem) {
  Levers levers;
  // The grip is 80 from the pin and the mouse 90, so it cannot be reached. The lever has to point
  // towards it, at an angle of 0.5, and the upper one with it.
  EXPECT_EQ(UpdateStatusModelChanged, levers.Pull(1, 20 + 90 * std::cos(0.5), 30 + 90 * std::sin(0.5)));
  for (const int i : {1, 2}) EXPECT_NEAR(0.5, levers.Turned(i), 1e-3) << i;
}

// What hangs on a pin at its end may turn as it likes.
TEST(PlacedParts, TakeAlongWhatHangsOnThem) {
  Linkage linkage({{{20, 30, 5}}, {{20, 30, 5}, {80, 30, 5}}, {{80, 30, 5}}});
  linkage.Mate(RelationTypeConcentric, {{0, {25, 30, 10}}, {1, {25, 30, 10}}});
  linkage.Mate(RelationTypeConcentric, {{1, {85, 30, 10}}, {2, {85, 30, 10}}});
  // Here the mouse is 80 from the pin, just as the grip is, so the end can meet it exactly and the
  // angle is 1. The hanging plate's own angle is left open by its mate and not checked.
  EXPECT_EQ(UpdateStatusModelChanged, linkage.Pull(1, 20 + 80 * std::cos(1), 30 + 80 * std::sin(1)));
  EXPECT_NEAR(1, linkage.Turned(1), 1e-6);
}

// That a part was placed once says nothing about later edits. Three ribs stand in a row, their fronts in one plane with
// the side of a block.
TEST(PlacedParts, AreShapedAsAnyOtherAfterwards) {
  for (const bool startsElsewhere : {false, true}) {
    SCOPED_TRACE(startsElsewhere ? "the block is dragged" : "a rib is dragged");
    Assembly assembly(Lie::Upright);
    InteractionHandle& part = assembly.part;
    const RibbedPlate plate = MakeRibbedPlate(3);
    const int block = MakeBlock();
    const int instance = assembly.Place(plate.body, {0, -2, 0}), other = assembly.Place(block, {-200, 10, 7});
    // The plate was placed 2 short, and this brings it to y = 0. From now on the fronts of the
    // ribs at y = 10 share a plane with the front of the block, which was placed at y = 10. The
    // drag is then closed and the selection emptied, so that the next one starts afresh.
    EXPECT_EQ(UpdateStatusModelChanged, assembly.Drag(assembly.Refer(plate.body, instance, kPlaced), {0, 2, 0}));
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);

    part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
    GeometricFindData find;
    // The settings are fetched, changed in one entry and set again, so that the others keep what
    // they were.
    part.Call(slot::GetGeometricFindData, find);
    find.SetFindLevel(GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypePlane, GeometricFindLevelOne);
    part.Call(slot::SetGeometricFindData, find);
    const int dragged = startsElsewhere ? assembly.Refer(FaceAt(block, {50, 0, 10}), other, kShaped)
                                        : assembly.Refer(FaceAt(plate.body, {30, 10, 30}), instance, kShaped);
    EXPECT_EQ(UpdateStatusModelChanged, assembly.Drag(dragged, {0, -1, 0}));
    // A face found at y = 9 shows that this rib's front went along by 1, whichever body was
    // dragged. The block grows by the same 1 at its front: 100 * 20 = 2000 more.
    for (const double x : {30, 70, 110}) EXPECT_NE(0, FaceAt(plate.body, {x, 9, 30})) << x;
    EXPECT_NEAR(122000, Volume(block), 1e-5);
  }
}

// Their bottoms lie in one plane, and so do the rims of their holes. What lies there is not related to each rim.
TEST(PlacedParts, AddAsManyRelationsAsThoseBefore) {
  const auto countRelations = [](int parts) {
    Assembly assembly(Lie::Upright);
    InteractionHandle& part = assembly.part;
    part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
    GeometricFindData find;
    part.Call(slot::GetGeometricFindData, find);
    // Planes and circles are looked for at full level, both as lying in the same plane and as
    // lying on a plane. The coplanar bottoms and the rims of the bores there could then be related
    // in many more pairs than are needed.
    for (const auto type : {GeometricFindRelationshipTypeSamePlane, GeometricFindRelationshipTypeLiesOnPlane})
      for (const auto geometry : {GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCircle})
        find.SetFindLevel(type, geometry, GeometricFindLevelAll);
    part.Call(slot::SetGeometricFindData, find);
    int plate = 0, instance = 0;
    // After the loop, plate and instance hold the last ones made, and it is the bottom of that
    // plate that is dragged.
    for (int i = 0; i < parts; ++i) instance = assembly.Place(plate = MakeBoredPlate(), {0, 100.0 * i, 0});
    EXPECT_EQ(UpdateStatusModelChanged,
              assembly.Drag(assembly.Refer(FaceAt(plate, {5, 5, 0}), instance, kShaped), {0, 0, -1}));
    return static_cast<int>(part.Call(slot::GetRelationCount));
  };
  const int three = countRelations(3);
  // Without this, a search that finds nothing would pass the next line with 0 on both sides.
  EXPECT_LT(0, three);
  // The fourth plate must add as many relations as the third did. If they were laid between all
  // pairs, the number would grow faster with each plate.
  EXPECT_EQ(three - countRelations(2), countRelations(4) - three);
}

namespace {

// Two equal bars, side by side and mated there, whose tops lie in one plane with those of their bosses.
struct FlushBars : Assembly {
  FlushBars() : Assembly(Lie::Upright) {
    for (const int i : {0, 1}) {
      bars[i] =
          MakePlate({.x = 60, .y = 20, .z = 10, .bosses = {{10, 10, 5, 5, 5}, {30, 10, 5, 5, 5}, {50, 10, 5, 5, 5}}});
      instances[i] = Place(bars[i], {0, 20.0 * i, 0});
    }
    // The bars meet at y = 20, the back of the first and the front of the second. This face is
    // kept as the one to drag by. The mate holds them together along y but lets them slide on each
    // other in x and z.
    mated = Refer(FaceAt(bars[1], {5, 0, 5}), instances[1], kPlaced);
    part.Call(slot::CreateRelation, RelationTypeCoPlanar,
              Array<int>{Refer(FaceAt(bars[0], {5, 20, 5}), instances[0], kPlaced), mated});
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
              1);
  }
  // The bars are placed at z = 0, so the shift along z is the height that a bar was lifted by.
  double Rise(int i) {
    Double4x4 place;
    part.Call(slot::InstanceGetTransform, instances[i], place);
    return place.m[2][3];
  }

  int bars[2], instances[2], mated = 0;
};

}  // namespace

// A part that is dragged by its mate goes alone, whatever the host has named of it.
TEST(PlacedParts, GoAsIfNothingElseWasNamed) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isNamed : {false, true}) {
      FlushBars assembly;
      assembly.part.Call(slot::SetConfigureAlgorithm, algorithm);
      if (isNamed) assembly.Refer(FaceAt(assembly.bars[1], {20, 10, 10}), assembly.instances[1], kShaped);
      // The mate allows this way upwards, so the other bar can stay at 0. The reference that is
      // made when isNamed is set has the modelling behaviour but is not selected, and it must not
      // draw the first bar along through the tops.
      EXPECT_EQ(UpdateStatusModelChanged, assembly.Drag(assembly.mated, {0, 0, 5}));
      EXPECT_NEAR(5, assembly.Rise(1), 1e-9);
      EXPECT_NEAR(0, assembly.Rise(0), 1e-9) << algorithm << isNamed;
    }
  }
}

// Of the faces in one plane of a body that is dragged, one ties it to another one there.
TEST(PlacedParts, AreTiedByOneFaceOfEachPlane) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    FlushBars assembly;
    assembly.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int whole = assembly.Refer(assembly.bars[1], assembly.instances[1], kPlaced);
    assembly.part.Call(slot::AddSelectedReference, whole);
    ASSERT_TRUE(StartLinearDrag(assembly.part, {0, 0, 1}));
    // The mate; the tops of three bosses, their six sides, and the bar's top, bottom and ends.
    EXPECT_EQ(1 + 3 + 6 + 4, assembly.part.Call(slot::GetRelationCount));
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(assembly.part, {0, 0, 5}));
    // Dragged as a whole and not by its mate, the bar takes the other one along, through the
    // planes that they share.
    EXPECT_NEAR(5, assembly.Rise(0), 1e-9);
  }
}
