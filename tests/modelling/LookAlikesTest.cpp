// What a host has looked for ties what belongs together, not what only looks alike.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "api/HostedEdit.h"
#include "host/Operations.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Plate.h"
#include "host/slots/Relation.h"
#include "host/slots/Stepping.h"
#include "modelling/Bodies.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

// The numbers show up in the messages of failed tests, from 0 for Nothing to 8 for OnAxes. Those
// from Concentric to Tangent are set for pairs of geometry types, the later ones by the levels of
// the other algorithm.
enum class Find { Nothing, Concentric, CoPlanar, Tangent, SameAxis, SameAxisOfAll, InPlanes, OnPlanes, OnAxes };

// A body in a host that looks for one kind of relation. The constructor sets the find before any
// edit, and each comparison makes a new object, so that no find or changed shape is carried over
// to the next.
struct FindingEdit : HostedEdit {
  FindingEdit(int (*make)(), Find find) : HostedEdit(make) {
    part.Call(slot::SetFindGeometricChamfers, true);
    const std::map<Find, FindRelationType> relations = {{Find::Concentric, FindRelationTypeConcentric},
                                                        {Find::CoPlanar, FindRelationTypeCoPlanar},
                                                        {Find::Tangent, FindRelationTypeTangent}};
    // Kinds that are not in the map fall through to the levels below; Nothing takes neither way
    // and leaves just the chamfers on.
    if (const auto relation = relations.find(find); relation != relations.end()) {
      for (int from = 0; from < FindGeometryTypeMax; ++from)
        for (int to = 0; to < FindGeometryTypeMax; ++to)
          part.Call(slot::SetRelationGeometryOption, relation->second, FindGeometryType(from), FindGeometryType(to), 1);
    } else if (find != Find::Nothing) {
      part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
      GeometricFindData data;
      // The present data is read first, so that handing it back changes one row of levels and
      // keeps the others.
      part.Call(slot::GetGeometricFindData, data);
      const bool isAboutPlaces = find == Find::InPlanes || find == Find::OnPlanes || find == Find::OnAxes;
      // This is a reference into the data, so the levels set in the loop are those handed back
      // after it. SameAxis and SameAxisOfAll share the last row and differ in the level alone.
      auto& levels = data.levels[find == Find::InPlanes   ? GeometricFindRelationshipTypeSamePlane
                                 : find == Find::OnPlanes ? GeometricFindRelationshipTypeLiesOnPlane
                                 : find == Find::OnAxes   ? GeometricFindRelationshipTypeLiesOnAxis
                                                          : GeometricFindRelationshipTypeSameAxis];
      for (int geometry = 0; geometry < GeometricFindGeometryTypeMax; ++geometry) {
        const bool isRound =
            geometry == GeometricFindGeometryTypeCylinder || geometry == GeometricFindGeometryTypeCircle;
        // Finds about axes are switched on for cylinders and circles only, those about planes and
        // places for each geometry. An entry that is marked as not supported is left as it is.
        if ((isRound || isAboutPlaces) && levels[geometry] != GeometricFindLevelNotSupported)
          levels[geometry] = find == Find::SameAxis ? GeometricFindLevelOne : GeometricFindLevelAll;
      }
      part.Call(slot::SetGeometricFindData, data);
      EXPECT_EQ(ResultTypeSuccess, part.Result());
    }
  }

  // The kind of drag has to be set before this is called, as the configuration comes first. If
  // that fails, the assertion leaves this function without a step or an update, and the caller
  // goes on to compare the bodies.
  void Run(const auto& step) {
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    step();
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  }
  void DragRadius(const Vec3& fillet, double radius) {
    part.Call(slot::OperationSetDragBlendRadius, Array<int>{FaceAt(body, fillet)});
    Run([&] { part.Call(slot::OperationStepDragBlendRadius, radius); });
  }
  // This reaches the same radius by way of a relation: the relation is made first and its value is
  // then dragged. A ring has two radii, so its caller names the minor one as the type.
  void DriveRadius(const Vec3& fillet, double radius, RelationType type = RelationTypeRadius) {
    const int reference = part.Call(slot::CreateReference, FaceAt(body, fillet), 0);
    const int relation = part.Call(slot::CreateRelation, type, Array<int>{reference});
    part.Call(slot::OperationSetDragRelationValue, relation);
    Run([&] { part.Call(slot::OperationStepDragRelationValue, relation, radius); });
  }
};

// Their corners have a radius of 4 and their floors one of 1.5, and those in front lie in one line.
int MakePockets() {
  const int plate = MakePlate({.pockets = {{25, 30, 30, 20, 7}, {75, 30, 30, 20, 7}}});
  std::vector<Vec3> corners, floors;
  // Each pocket is 30 by 20 with its floor at z = 13, so its corners lie 15 and 10 from the
  // middle. The floor has four straight edges and, once the corners are round, four arcs between
  // them.
  for (const double x : {25, 75}) {
    for (const double a : {-1, 1}) {
      floors.insert(floors.end(), {{x + 15 * a, 30, 13}, {x, 30 + 10 * a, 13}});
      for (const double b : {-1, 1}) {
        corners.push_back({x + 15 * a, 30 + 10 * b, 17});
        // A corner of radius 4 has its axis 11 and 6 from the middle of the pocket, and the middle
        // of its arc lies 4 * kDiagonal farther out each way. For the first pocket this gives
        // about {38.83, 38.83}.
        floors.push_back({x + (11 + 4 * kDiagonal) * a, 30 + (6 + 4 * kDiagonal) * b, 13});
      }
    }
  }
  // The corners have to come first: the arcs in the list of floor edges exist only after that. If
  // the corners fail, the floors are not tried.
  EXPECT_TRUE(RoundEdges(plate, corners, 4) && RoundEdges(plate, floors, 1.5));
  return plate;
}
// The front wall is at y = 20 and the floor at z = 13, so the fillet of 1.5 has its axis at y =
// 21.5, z = 14.5. The middle of its arc lies 1.06 from that each way, at about y = 20.44, z =
// 13.44.
const Vec3 kFloorFillet = {25, 21.5 - 1.5 * kDiagonal, 14.5 - 1.5 * kDiagonal};

// The upright edges by 10, then the rim of the top by 4.
int MakeRoundedBlock() {
  const int block = MakeBlock(120, 80, 30);
  EXPECT_TRUE(RoundEdges(block, {{0, 0, 15}, {120, 0, 15}, {0, 80, 15}, {120, 80, 15}}, 10));
  std::vector<Vec3> rim = {{60, 0, 30}, {60, 80, 30}, {0, 40, 30}, {120, 40, 30}};
  // Between the straight edges the rim has an arc at each corner, about an axis 10 from both
  // sides. At the first corner the middle of the arc is at 10 - 7.07 = 2.93 in x and y. These arcs
  // are there only once the upright edges are round.
  for (const double x : {10, 110})
    for (const double y : {10, 70})
      rim.push_back({x + (x > 60 ? 10 : -10) * kDiagonal, y + (y > 40 ? 10 : -10) * kDiagonal, 30});
  EXPECT_TRUE(RoundEdges(block, rim, 4));
  return block;
}

}  // namespace

// Each edit gives the same with every find as without any.
TEST(LookAlikes, AreNotTied) {
  // The cases hold plain function pointers, which a lambda turns into only if it captures nothing.
  // That is why the edits get all they need from their argument and from constants.
  const struct {
    const char* what;
    int (*make)();
    void (*edit)(FindingEdit& edit);
  } cases[] = {
      {"fillets in one line", MakePockets, [](FindingEdit& edit) { edit.DragRadius(kFloorFillet, 1); }},
      {"with a relation", MakePockets, [](FindingEdit& edit) { edit.DriveRadius(kFloorFillet, 1); }},
      {"a corner and the ends of its rim", MakeRoundedBlock,
       [](FindingEdit& edit) {
         // The upright corner goes from 10 to 6, which is still more than the 4 of the rim. The
         // ring above it then keeps a major radius of 2.
         edit.DragRadius({10 - 10 * kDiagonal, 10 - 10 * kDiagonal, 15}, 6);
       }},
      {"a rim, by the ring at its corner", MakeRoundedBlock,
       [](FindingEdit& edit) {
         // The ring has its centre at {10, 10, 26}, a major radius of 10 - 4 = 6 and a minor one
         // of 4. Halfway round both ways it is 8.83 from the axis, which gives 3.76 in x and y and
         // 28.83 in z.
         const double in = 10 - (6 + 4 * kDiagonal) * kDiagonal;
         edit.DriveRadius({in, in, 26 + 4 * kDiagonal}, 3, RelationTypeMinorRadius);
       }},
      {"a rim, by a straight piece", MakeRoundedBlock,
       [](FindingEdit& edit) {
         edit.DriveRadius({60, 4 - 4 * kDiagonal, 26 + 4 * kDiagonal}, 5);
       }},
      {"a bore, the edges of its chamfer, and those of another one",
       [] {
         // Both bores have a radius of 4 and a chamfer of 1, so they look alike in all but their
         // place. Just the wall of the first one is offset, to a radius of 6.
         return MakePlate({.holes = {{50, 30, 4, 1}, {80, 40, 4, 1}}});
       },
       [](FindingEdit& edit) {
         edit.part.Call(slot::OperationSetDragOffsetValues, Array<int>{FaceAt(edit.body, {54, 30, 10})}, 0);
         edit.Run([&] {
           Array<double> wider = {-2};
           edit.part.Call(slot::OperationStepDragOffsetValues, wider);
         });
       }},
      {"a fillet and its ends", [] { return MakeFilletBlock(5); },
       [](FindingEdit& edit) {
         const double point[] = {0, 0, 10}, along[] = {1, 0, 0};
         edit.Select(FaceAt(edit.body, {50, 0, 10}));
         edit.part.Call(slot::OperationSetDragRotate, point, along);
         edit.Run([&] { edit.part.Call(slot::OperationStepDragRotate, 0.04); });
       }},
      {"a side, and a countersink that its foot would touch farther on",
       [] {
         // The countersink has a radius of 5 + 2 = 7 about x = 40, and the side of the boss is at
         // 57 - 10 = 47. The line of its foot would thus touch the mouth of the hole at y = 30,
         // though the boss only begins at y = 45.
         return MakePlate({.holes = {{40, 30, 5, 2}}, .bosses = {{57, 50, 20, 10, 8}}});
       },
       [](FindingEdit& edit) {
         // The constructor has switched this on for all cases. This one goes without it, and as
         // each run has its own object the others are not affected.
         edit.part.Call(slot::SetFindGeometricChamfers, false);
         const double start[] = {0, 0, 0}, along[] = {1, 0, 0}, end[] = {2, 0, 0};
         edit.Select(FaceAt(edit.body, {47, 50, 24}));
         edit.part.Call(slot::OperationSetDragLinear, start, along, start);
         edit.Run([&] { edit.part.Call(slot::OperationStepDragLinear, end); });
       }},
  };
  for (const auto& c : cases) {
    std::string expected;
    // Nothing has to come first, as its outcome is what the others are compared with.
    for (const Find find : {Find::Nothing, Find::Concentric, Find::CoPlanar, Find::Tangent, Find::SameAxis,
                            Find::SameAxisOfAll, Find::InPlanes, Find::OnPlanes, Find::OnAxes}) {
      // The trace also marks failures inside Run, which would not tell by themselves which case
      // and find they belong to.
      SCOPED_TRACE(testing::Message() << c.what << ", find " << int(find));
      FindingEdit edit(c.make, find);
      const std::string before = Dump(edit.body);
      c.edit(edit);
      if (find == Find::Nothing) expected = Dump(edit.body);
      // An edit without effect would give the same body with each find, and the comparison below
      // would then prove nothing.
      EXPECT_NE(before, expected);
      EXPECT_EQ(expected, Dump(edit.body));
    }
  }
}

// Equal fillets in one line go with their own floors, also when they are dragged themselves.
TEST(LookAlikes, StayWhenAPocketMoves) {
  const std::function<void(FindingEdit&)> edits[] = {
      [](FindingEdit& edit) {
        edit.part.Call(slot::OperationSetDragOffsetValues, Array<int>{FaceAt(edit.body, {25, 30, 13})}, 0);
        edit.Run([&] {
          // The floor goes from z = 13 to 12, and the fillets round it have to go along with their
          // radius kept.
          Array<double> deeper = {-1};
          edit.part.Call(slot::OperationStepDragOffsetValues, deeper);
        });
      },
      [](FindingEdit& edit) {
        // Starting from the floor, faces are gathered over their neighbours until no new one turns
        // up. The top is left out, or the search would run on over the whole plate.
        std::vector<int> pocket = {FaceAt(edit.body, {25, 30, 13})};
        // The loop goes by index because the list grows inside it, which could leave iterators
        // dangling. Each face is selected once, as a neighbour already in the list is not added
        // again.
        for (std::size_t i = 0; i < pocket.size(); ++i) {
          edit.Select(pocket[i]);
          for (const int next : VOVERAD019::BXUtils().FaceGetAdjacentFaceSet(pocket[i])) {
            if (next != edit.top && !std::ranges::count(pocket, next)) pocket.push_back(next);
          }
        }
        const double start[] = {0, 0, 0}, along[] = {0, 1, 0}, end[] = {0, 1.5, 0};
        edit.part.Call(slot::OperationSetDragLinear, start, along, start);
        edit.Run([&] { edit.part.Call(slot::OperationStepDragLinear, end); });
      }};
  for (const auto& apply : edits) {
    std::string expected;
    for (const Find find : {Find::Nothing, Find::Concentric, Find::SameAxis, Find::SameAxisOfAll}) {
      FindingEdit edit(MakePockets, find);
      apply(edit);
      if (find == Find::Nothing) expected = Dump(edit.body);
      EXPECT_EQ(expected, Dump(edit.body)) << int(find);
    }
  }
}

// A pocket begins where the corners of its plate and a hole have their axes: by chance, whichever of them changes.
TEST(LookAlikes, LeaveThePlaneOfAnAxis) {
  const auto make = [] {
    // The plane x = 10 holds the left wall of the pocket, as 25 - 15 = 10, the axis of the hole,
    // and the axes of the two left corners of radius 10.
    const int plate = MakePlate({.holes = {{10, 46, 3}}, .pockets = {{25, 30, 30, 20, 7}}});
    EXPECT_TRUE(RoundEdges(plate, {{0, 0, 10}, {100, 0, 10}, {0, 60, 10}, {100, 60, 10}}, 10));
    return plate;
  };
  // Being static, it can be used by the lambdas below without a capture, so that they still turn
  // into function pointers.
  static constexpr auto drag = [](FindingEdit& edit, const Vec3& face) {
    const double start[] = {0, 0, 0}, along[] = {1, 0, 0}, end[] = {2, 0, 0};
    edit.Select(FaceAt(edit.body, face));
    edit.part.Call(slot::OperationSetDragLinear, start, along, start);
    edit.Run([&] { edit.part.Call(slot::OperationStepDragLinear, end); });
  };
  void (*const edits[])(FindingEdit&) = {
      [](FindingEdit& edit) {
        // With a radius of 8 the axis of this corner moves to x = 8, and the pocket and the hole
        // must not follow it.
        edit.DragRadius({10 - 10 * kDiagonal, 10 - 10 * kDiagonal, 10}, 8);
      },
      [](FindingEdit& edit) {
        drag(edit, {10, 30, 17});
      },
      [](FindingEdit& edit) {
        // The point is on the wall of the hole, 3 from its axis. A drag by 2 takes the axis to x =
        // 12, while the side of the pocket has to stay at 10.
        drag(edit, {13, 46, 10});
      },
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& apply : edits) {
      std::string expected;
      for (const Find find : {Find::Nothing, Find::CoPlanar, Find::OnPlanes}) {
        SCOPED_TRACE(testing::Message() << "algorithm " << algorithm << ", find " << int(find));
        FindingEdit edit(make, find);
        // This has to be set before the edit, since Run configures the operation with it.
        edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
        apply(edit);
        if (find == Find::Nothing) expected = Dump(edit.body);
        EXPECT_EQ(expected, Dump(edit.body));
      }
    }
  }
}

// Two bosses are as high as each other, and the host has told the height of both: one gets another. Heights are told
// from the plate, from edges at the foot, and by edges and corners alone.
TEST(LookAlikes, GiveWayToWhatTheHostTells) {
  const auto make = [] { return MakePlate({.bosses = {{20, 30, 10, 10, 8}, {50, 30, 10, 10, 8}}}); };
  struct End {
    int (*find)(int body, const Vec3& place);
    Vec3 place;  // from the middle of the boss
  };
  // The height of 8 is told from the top to the plate, from the top to an edge at the foot,
  // between two edges, between two corners, and as the length of an upright edge. Places count
  // from the middle of the boss at the level of the plate.
  const std::vector<End> heights[] = {{{FaceAt, {0, 0, 8}}},
                                      {{FaceAt, {0, 0, 8}}, {EdgeAt, {0, -5, 0}}},
                                      {{EdgeAt, {0, -5, 8}}, {EdgeAt, {0, -5, 0}}},
                                      {{VertexAt, {5, -5, 8}}, {VertexAt, {5, -5, 0}}},
                                      {{EdgeAt, {5, -5, 4}}}};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const std::vector<End>& height : heights) {
      // The two ends are named in either order, as the outcome must not depend on which comes
      // first. A length has one end, so there both rounds are the same.
      for (const bool isFirst : {true, false}) {
        std::string expected;
        for (const Find find : {Find::Nothing, Find::CoPlanar, Find::InPlanes}) {
          SCOPED_TRACE(testing::Message() << "algorithm " << algorithm << ", height " << &height - heights << ", first "
                                          << isFirst << ", find " << int(find));
          FindingEdit edit(make, find);
          edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
          const int plate = edit.part.Call(slot::CreateReference, FaceAt(edit.body, {90, 10, 20}), 0);
          // The row is known by its address: the first one lacks its second end, which is the
          // plate, and the last one is a length instead of a distance.
          const bool isFromPlate = &height == heights, isLength = &height == std::end(heights) - 1;
          // The plate is held fast in each row but the second, where the height is told from the
          // top face to an edge at the foot.
          if (height[0].find != FaceAt || isFromPlate)
            edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{plate});
          int driven = 0;
          // Both bosses get their height told, and the one at x = 20 comes last, so that its
          // relation is the one left to be driven.
          for (const double x : {50, 20}) {
            std::vector<int> named;
            for (const End& end : height) {
              const int entity = end.find(edit.body, Vec3{x, 30, 20} + end.place);
              named.push_back(edit.part.Call(slot::CreateReference, entity, 0));
            }
            if (isFromPlate) named.push_back(plate);
            if (!isFirst) std::ranges::reverse(named);
            Array<int> ends;
            for (const int end : named) ends.Add(end);
            driven = edit.part.Call(slot::CreateRelation, isLength ? RelationTypeLength : RelationTypeDistance, ends);
          }
          edit.part.Call(slot::OperationSetDragRelationValue, driven);
          edit.Run([&] { edit.part.Call(slot::OperationStepDragRelationValue, driven, 11.0); });
          if (find == Find::Nothing) expected = Dump(edit.body);
          EXPECT_EQ(expected, Dump(edit.body));
          // The driven boss goes from 8 to 11 and ends at z = 31, the other stays at 28. Comparing
          // the dumps alone would not show that the right one has moved.
          EXPECT_TRUE(FaceAt(edit.body, {20, 30, 31}) && FaceAt(edit.body, {50, 30, 28}));
        }
      }
    }
  }
}

// Two bosses are as high as each other until one of them is driven away from an edge or a corner of the other one.
TEST(LookAlikes, PartWhereOneIsDrivenFromAnEdgeOfTheOther) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // The edge and the corner both belong to the top of the first boss, which spans x = 15 to 25
    // and y = 25 to 35 at z = 28.
    for (const auto& [find, place] : {std::pair(&EdgeAt, Vec3{20, 25, 28}), {&VertexAt, {25, 25, 28}}}) {
      FindingEdit edit(
          [] {
            return MakePlate({.bosses = {{20, 30, 10, 10, 8}, {50, 30, 10, 10, 8}}});
          },
          Find::CoPlanar);
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      const auto refer = [&part](int entity) { return part.Call(slot::CreateReference, entity, 0); };
      // The first boss is held by its top, so it must be the second one that gives way.
      part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{refer(FaceAt(edit.body, {20, 30, 28}))});
      const Array<int> ends{refer(find(edit.body, place)), refer(FaceAt(edit.body, {50, 30, 28}))};
      const int driven = part.Call(slot::CreateRelation, RelationTypeDistance, ends);
      const double before = Volume(edit.body);
      part.Call(slot::OperationSetDragRelationValue, driven);
      edit.Run([&] { part.Call(slot::OperationStepDragRelationValue, driven, 2.0); });
      // Both tops start at the same height, so the distance grows from 0 to 2, and the sign of the
      // move is left open: up or down counts alike. A top of 10 by 10 moved by 2 changes the
      // volume by 200.
      EXPECT_NEAR(2 * 100, std::abs(Volume(edit.body) - before), 1e-6);
    }
  }
}

// Two plates lie as high as each other, with both sides.
TEST(LookAlikes, GiveWayWithBothSidesOfAPlate) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const Find find : {Find::CoPlanar, Find::InPlanes}) {
      SCOPED_TRACE(testing::Message() << "algorithm " << algorithm << ", find " << int(find));
      const auto make = [] {
        // The profile is a channel with a rim at either side. Both rims are 2 thick, between
        // heights 18 and 20, and the underside of the channel is at 0.
        return MakeProfile({{20, 0},
                            {80, 0},
                            {80, 18},
                            {100, 18},
                            {100, 20},
                            {70, 20},
                            {70, 5},
                            {30, 5},
                            {30, 20},
                            {0, 20},
                            {0, 18},
                            {20, 18}});
      };
      FindingEdit edit(make, find);
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      const auto refer = [&](const Vec3& place) {
        return part.Call(slot::CreateReference, FaceAt(edit.body, place), 0);
      };
      const int bottom = refer({50, 20, 0});
      part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{bottom});
      int driven = 0;
      // The plate at x = 90 comes last, so its distance is the one that is driven. Both plates get
      // a height of 20 from the fixed bottom, told from their upper side alone.
      for (const double x : {10, 90}) {
        part.Call(slot::MakePlate, int(x), Array<int>{FaceAt(edit.body, {x, 20, 20})},
                  Array<int>{FaceAt(edit.body, {x, 20, 18})}, 2.0, Array<int>{}, 0);
        ASSERT_EQ(ResultTypeSuccess, part.Result());
        driven = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{refer({x, 20, 20}), bottom});
      }
      part.Call(slot::OperationSetDragRelationValue, driven);
      edit.Run([&] { part.Call(slot::OperationStepDragRelationValue, driven, 23.0); });
      // The driven plate rises by 3 with both sides, from 18 and 20 to 21 and 23, and so keeps its
      // thickness. The other one must still be found where it was.
      for (const double z : {18, 20}) EXPECT_TRUE(FaceAt(edit.body, {10, 20, z}) && FaceAt(edit.body, {90, 20, z + 3}));
    }
  }
}

// The rims of a counterbored hole have their axis from it, not from the face in which it begins.
TEST(LookAlikes, LeaveABoreWhenItsWallIsTurned) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2})
    for (const auto make : {MakeCounterbored, MakeCountersunk}) {
      std::string expected;
      for (const Find find : {Find::Nothing, Find::Concentric, Find::SameAxis, Find::SameAxisOfAll}) {
        FindingEdit edit(make, find);
        edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
        // The top is turned about a line along x through {50, 30, 20}. The bore must keep its
        // axis, so each find has to give the same body as none.
        const double point[] = {50, 30, 20}, along[] = {1, 0, 0};
        edit.Select(edit.top);
        edit.part.Call(slot::OperationSetDragRotate, point, along);
        edit.Run([&] { edit.part.Call(slot::OperationStepDragRotate, 0.035); });
        if (find == Find::Nothing) expected = Dump(edit.body);
        EXPECT_EQ(expected, Dump(edit.body)) << "algorithm " << algorithm << ", find " << int(find);
      }
    }
}
