// Of many motions that serve, a user expects one: what he pulls goes where he pulls, what is tied follows, all else
// stays. Wherever the part is placed, and however often.

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>

#include "api/HostedFind.h"
#include "api/LinearDrag.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "support/Finding.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

constexpr double kPi = std::numbers::pi;

// A part with faces that are looked for: those in one plane, about one axis, and tangent at an edge.
struct PlacedPart : HostedFind {
  PlacedPart(int (*make)(), int times) : body(make()) {
    for (int i = 0; i < times; ++i) {
      const double turn = i == 0 ? 0.5 : 0;
      Double4x4 place;
      place.m[0][3] = 300 * i;
      place.m[0][0] = place.m[1][1] = std::cos(turn);
      place.m[1][0] = std::sin(turn), place.m[0][1] = -std::sin(turn);
      part.Call(slot::CreateInstance, body, place);
    }
  }

  void LookFor(std::initializer_list<std::pair<GeometricFindRelationshipType, GeometricFindGeometryType>> wanted) {
    HostedFind::LookFor({});
    GeometricFindData data;
    part.Call(slot::GetGeometricFindData, data);
    for (const auto& [type, geometry] : wanted) data.levels[type][geometry] = GeometricFindLevelAll;
    part.Call(slot::SetGeometricFindData, data);
  }
  void LookForTangents() {
    LookFor({{GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypePlane},
             {GeometricFindRelationshipTypeSameAxis, GeometricFindGeometryTypeCylinder},
             {GeometricFindRelationshipTypeTangentAtEdge, GeometricFindGeometryTypePlane},
             {GeometricFindRelationshipTypeTangentAtEdge, GeometricFindGeometryTypeCylinder}});
  }
  // Between planes and partial cylinders.
  void LookForRelations(std::initializer_list<FindRelationType> types) {
    constexpr FindGeometryType kFaces[] = {FindGeometryTypePlane, FindGeometryTypeCylinderPartial};
    part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
    for (const FindRelationType type : types) {
      for (const FindGeometryType face : kFaces) {
        for (const FindGeometryType other : kFaces) {
          part.Call(slot::SetRelationGeometryOption, type, face, other, 2);
        }
      }
    }
  }

  int Face(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }
  int Vertex(const Vec3& place) { return part.Call(slot::CreateReference, VertexAt(body, place), 0); }
  int Relate(RelationType type, const Array<int>& ends) {
    const int relation = part.Call(slot::CreateRelation, type, ends);
    EXPECT_NE(0, relation) << part.Result();
    return relation;
  }

  bool Start() {
    if (!part.Call(slot::OperationConfigure)) return false;
    part.Call(slot::OperationStart);
    return part.Result() == ResultTypeSuccess;
  }
  void Drive(int relation, double change) {
    part.Call(slot::OperationSetDragRelationValue, relation);
    ASSERT_TRUE(Start()) << part.Result();
    part.Call(slot::OperationStepDragRelationValue, relation, part.Call(slot::RelationGetValue, relation) + change);
  }

  const int body;
};

int MakeLowered() { return MakeProfile({{0, 0}, {100, 0}, {100, 40}, {0, 39.9}}); }
int MakeHoles() { return MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}, {80, 30, 5}}}); }
int MakeSlot() { return MakeSlotted(-10); }
// A rib with a bore through each of its round ends.
int MakeBoredRib() {
  NetBuilder builder(BX::BodyType::Solid);
  AddSlotted(builder, 6);
  constexpr int kBottom = 0, kEnd = 6;
  for (const double x : {40, 60}) {
    const Vec3 low{x, 30, 0}, high{x, 30, 26};
    builder.net.faces[kBottom].loops.push_back({.fins = {builder.Ring(low, 2)}});
    builder.net.faces[kEnd].loops.push_back({.fins = {builder.Ring(high, 2, false)}});
    builder.Face(kernel::MakeCylinder(kernel::Frame(low, {0, 0, 1}), 2), false,
                 {{builder.Ring(low, 2, false)}, {builder.Ring(high, 2)}});
  }
  return builder.Commit();
}

}  // namespace

TEST(GivingWay, IsTheSameWhereverAPartIsPlaced) {
  const double fillet = 96 + 4 * std::sqrt(0.5);
  const struct {
    const char* what;
    int (*make)();
    std::function<void(PlacedPart&)> edit;
    double volume, tolerance;
    std::vector<Vec3> places;  // on faces that must be there afterwards
  } cases[] = {
      {"the top tips, and no side goes far",
       MakeLowered,
       [](PlacedPart& p) {
         const int right = p.Relate(RelationTypeDistance, {p.Vertex({100, 0, 0}), p.Vertex({100, 0, 40})});
         p.Relate(RelationTypeDistance, {p.Vertex({0, 0, 0}), p.Vertex({0, 0, 39.9})});
         p.Drive(right, 1);
       },
       242700,
       1e-3,
       {{0, 30, 10}, {100, 30, 10}}},
      {"a fillet grows alone",
       [] { return MakeFilletBlock(4); },
       [=](PlacedPart& p) {
         p.Drive(p.Relate(RelationTypeRadius, {p.Face({fillet, 30, fillet - 80})}), 2);
       },
       120000 - 60 * 36 * (1 - kPi / 4),
       1e-3,
       {{100, 30, 10}, {50, 30, 20}}},
      {"holes keep their size",
       MakeHoles,
       [](PlacedPart& p) {
         const int left = p.Face({25, 30, 10}), middle = p.Face({55, 30, 10}), right = p.Face({85, 30, 10});
         p.Relate(RelationTypeDistance, {left, middle});
         p.Relate(RelationTypeDistance, {middle, right});
         p.part.Call(slot::AddSelectedReference, right);
         ASSERT_TRUE(StartLinearDrag(p.part, {1, 0, 0}));
         const double position[] = {2, 0, 0};
         p.part.Call(slot::OperationStepDragLinear, position);
       },
       120000 - 1500 * kPi,
       1e-3,
       {{27, 30, 10}, {57, 30, 10}, {87, 30, 10}}},
      {"the end and the chamfer of a bar stay where its wall moves",
       [] {
         return MakeTurned({{12, 0}, {12, 39}, {11, 40}});
       },
       [](PlacedPart& p) {
         p.LookFor({{GeometricFindRelationshipTypeSameAxis, GeometricFindGeometryTypeCylinder},
                    {GeometricFindRelationshipTypeSameAxis, GeometricFindGeometryTypeCircle}});
         p.part.Call(slot::OperationSetDragOffsetValues, Array<int>{FaceAt(p.body, {12, 0, 20})}, 0);
         ASSERT_TRUE(p.Start()) << p.part.Result();
         Array<double> offsets{2};
         p.part.Call(slot::OperationStepDragOffsetValues, offsets);
       },
       196 * 37 * kPi + Frustum(14, 11, 3),
       1e-3,
       {{0, 0, 40}, {11.5, 0, 39.5}}},
      {"a slot stays one when a side turns",
       MakeSlot,
       [](PlacedPart& p) {
         p.LookForTangents();
         p.part.Call(slot::AddSelectedReference, p.Face({50, 25, 15}));
         const double middle[] = {50, 25, 0}, up[] = {0, 0, 1};
         p.part.Call(slot::OperationSetDragRotate, middle, up);
         ASSERT_TRUE(p.Start()) << p.part.Result();
         p.part.Call(slot::OperationStepDragRotate, 0.04);
       },
       120000 - 10 * SlotArea(20, 5),
       5,
       {{50, 35, 15}}},
      {"a slot gets wider when a side shifts",
       MakeSlot,
       [](PlacedPart& p) {
         p.LookForTangents();
         p.part.Call(slot::AddSelectedReference, p.Face({50, 25, 15}));
         p.part.Call(slot::OperationSetDragByTransform);
         ASSERT_TRUE(p.Start()) << p.part.Result();
         Double4x4 shift;
         shift.m[1][3] = -1;
         p.part.Call(slot::OperationStepDragByTransform, shift.m);
       },
       120000 - 10 * SlotArea(20, 5.5),
       1e-3,
       {{50, 35, 15}}},
      {"a shaft in halves goes along whole",
       [] {
         return InHalves(MakeShaft({10, 15, 10}));
       },
       [](PlacedPart& p) {
         p.LookForTangents();
         p.part.Call(slot::AddSelectedReference, p.Face({0, 10, 20}));
         ASSERT_TRUE(StartLinearDrag(p.part, {1, 0, 0})) << p.part.Result();
         const double position[] = {1.5, 0, 0};
         p.part.Call(slot::OperationStepDragLinear, position);
       },
       40 * 425 * kPi,
       1e-3,
       {{1.5, 10, 20}, {1.5, -15, 60}}},
      {"a groove round a shaft keeps its width",
       [] {
         return MakeTurned({{10, 0}, {10, 30}, {8, 30}, {8, 34}, {10, 34}, {10, 60}});
       },
       [](PlacedPart& p) {
         p.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);  // the first one takes no offsets
         p.LookFor({{GeometricFindRelationshipTypeOffset, GeometricFindGeometryTypePlane},
                    {GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypePlane},
                    {GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypeCircle}});
         p.part.Call(slot::AddSelectedReference, p.Face({9, 0, 30}));
         ASSERT_TRUE(StartLinearDrag(p.part, {0, 0, 1})) << p.part.Result();
         const double position[] = {0, 0, 1.5};
         p.part.Call(slot::OperationStepDragLinear, position);
       },
       (56 * 100 + 4 * 64) * kPi,
       1e-3,
       {{9, 0, 31.5}, {9, 0, 35.5}}},
      {"both ends of a rib go with their bores",
       MakeBoredRib,
       [](PlacedPart& p) {
         p.LookForTangents();
         p.Drive(p.Relate(RelationTypeDistance, {p.Face({38, 30, 10}), p.Face({62, 30, 10})}), 1.5);
       },
       120000 + 6 * SlotArea(21.5, 5) - 2 * 26 * 4 * kPi,
       1e-3,
       {{34.25, 30, 23}, {65.75, 30, 23}}},
      {"both ends of a slot go",
       MakeSlot,
       [](PlacedPart& p) {
         p.LookForTangents();
         p.Drive(p.Relate(RelationTypeDistance, {p.Face({35, 30, 15}), p.Face({65, 30, 15})}), 1.5);
       },
       120000 - 10 * SlotArea(21.5, 5),
       1e-3,
       {{34.25, 30, 15}, {65.75, 30, 15}}},
  };
  for (const auto& c : cases) {
    for (const int times : {0, 1, 2}) {
      SCOPED_TRACE(testing::Message() << c.what << ", placed " << times << " times");
      PlacedPart part(c.make, times);
      ASSERT_NO_FATAL_FAILURE(c.edit(part));
      EXPECT_EQ(UpdateStatusModelChanged, part.part.Call(slot::OperationUpdate)) << part.part.Result();
      EXPECT_NEAR(c.volume, Volume(part.body), c.tolerance);
      for (const Vec3& place : c.places) EXPECT_NE(0, FaceAt(part.body, place));
    }
  }
}

// The sides of a prism that stand square to nothing can still make room.
TEST(GivingWay, FindsAWayWhereCornersAreHeldFromASlantedSide) {
  PlacedPart prism([] { return MakeProfile({{0, 0}, {100, 0}, {80, 40}, {10, 45}}); }, 0);
  const int side = prism.Face({5, 30, 22.5});
  const int driven = prism.Relate(RelationTypeDistance, {prism.Vertex({100, 0, 0}), side});
  prism.Relate(RelationTypeDistance, {prism.Vertex({100, 60, 0}), side});
  prism.Drive(driven, 1);
  EXPECT_EQ(UpdateStatusModelChanged, prism.part.Call(slot::OperationUpdate)) << prism.part.Result();
  EXPECT_NEAR(217700, Volume(prism.body), 300);
}

// Its other side stays, as it does without the instance.
TEST(GivingWay, NarrowsASlotThatIsDraggedInAnInstance) {
  for (const bool isPlaced : {false, true}) {
    PlacedPart slot([] { return MakeSlotted(-8); }, 0);
    InteractionHandle& part = slot.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const int instance = isPlaced ? part.Call(slot::CreateInstance, slot.body, Double4x4()) : 0;
    slot.LookForRelations({FindRelationTypeParallel, FindRelationTypeTangent});
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(slot.body, {50, 25, 16}), instance));
    ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0})) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 1.5, 0}));
    EXPECT_NEAR(120000 - 8 * SlotArea(20, 4.25), Volume(slot.body), 1e-3) << isPlaced;
  }
}

// Where faces of the two stood in one plane, they do so no longer.
TEST(GivingWay, TurnsAPartBesideItsCopy) {
  for (const bool areClassesFound : {false, true}) {
    SCOPED_TRACE(areClassesFound);
    PlacedPart block(MakeGroovedBlock, 0);
    InteractionHandle& part = block.part;
    if (areClassesFound) {
      block.LookForTangents();
    } else {
      block.LookForRelations({FindRelationTypeCoPlanar, FindRelationTypeParallel});
    }
    int instance = 0;
    for (const double x : {0, 150}) {
      Double4x4 place;
      place.m[0][3] = x;
      instance = part.Call(slot::CreateInstance, block.body, place);
    }
    const int bottom = FaceAt(block.body, {50, 30, 0});
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, bottom, instance));
    const double middle[] = {200, 30, 0}, across[] = {0, 1, 0};
    part.Call(slot::OperationSetDragRotate, middle, across);
    ASSERT_TRUE(block.Start()) << part.Result();
    part.Call(slot::OperationStepDragRotate, 0.04);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    EXPECT_NE(0, FaceAt(block.body, {20, 30, 30 * std::tan(0.04)}));
  }
}

// Each face is tied to most others. Were a far corner held, the block would tip and get flat.
TEST(GivingWay, WidensABlockWithRoundEdges) {
  constexpr double kNear = 3 - 3 / std::numbers::sqrt2;  // from the middle of a round edge to either side
  for (const bool isFixedFirst : {false, true}) {
    PlacedPart block([] { return MakeRoundBlock(3); }, 0);
    block.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    LookForAllRelations(block.part);
    const int back = block.Face({50, 60 - kNear, kNear}), front = block.Face({50, kNear, kNear});
    block.Relate(RelationTypeFixed, {front});
    const double before = Volume(block.body);
    block.Drive(block.Relate(RelationTypeDistance, isFixedFirst ? Array{front, back} : Array{back, front}), 1.5);
    EXPECT_EQ(UpdateStatusModelChanged, block.part.Call(slot::OperationUpdate)) << block.part.Result();
    EXPECT_NEAR(before + 1.5 * (100 * 20 - (4 - kPi) * 9), Volume(block.body), 1e-3) << isFixedFirst;
  }
}
