// What a host says must hold, through every kind of edit.

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <set>

#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/Hosted.h"
#include "api/HostedEdit.h"
#include "api/HostedFind.h"
#include "api/LinearDrag.h"
#include "api/Places.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Debug.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Drag.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FindOptions.h"
#include "host/slots/FoundData.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Plate.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Replace.h"
#include "host/slots/Selection.h"
#include "host/slots/Shell.h"
#include "host/slots/Stepping.h"
#include "host/slots/VirtualVertex.h"
#include "kernel/bx.h"
#include "modelling/Bodies.h"
#include "modelling/OpenShell.h"
#include "support/CutBlocks.h"
#include "support/Finding.h"
#include "support/Kernel.h"
#include "support/KernelAsk.h"
#include "support/Turned.h"

using namespace QOR;
using VOVERAD019::AreDirsEqual;
using VOVERAD019::BXUtils;
using VOVERAD019::Dir;

namespace {

using kernel::kPi;

// Builds a solid ring 20 high between the radii 10 and 8 around the z axis. Each of the four
// circles is passed twice, once per adjoining face, with opposite direction flags, so that the
// faces close up into a solid. A new face here needs the same pairing.
int MakeTube() {
  NetBuilder builder(BX::BodyType::Solid);
  const Vec3 low, high{0, 0, 20}, up{0, 0, 1};
  builder.Face(kernel::MakePlane(kernel::Frame(low, -up)), true,
               {{builder.Ring(low, 10, false)}, {builder.Ring(low, 8)}});
  builder.Face(kernel::MakePlane(kernel::Frame(high, up)), true,
               {{builder.Ring(high, 10)}, {builder.Ring(high, 8, false)}});
  builder.Face(kernel::MakeCylinder(kernel::Frame(low, up), 10), true,
               {{builder.Ring(low, 10)}, {builder.Ring(high, 10, false)}});
  // The inner cylinder is passed with false where the outer one has true: its outward side looks
  // towards the axis, because the material lies outside radius 8.
  builder.Face(kernel::MakeCylinder(kernel::Frame(low, up), 8), false,
               {{builder.Ring(low, 8, false)}, {builder.Ring(high, 8)}});
  return builder.Commit();
}

// A bulging tube between level ends: its sides are pieces of rings of radius 10.
int MakeBulgingTube(double outer, double inner) {
  // The sides are two concentric pieces of tori with ring radius 10 whose tube radii are the two
  // arguments. They bulge most at z = 0, where the surface lies at 10 plus the tube radius: 40 and
  // 37 for the arguments 30 and 27.
  NetBuilder builder(BX::BodyType::Solid);
  const Vec3 low{0, 0, -15}, high{0, 0, 15}, up{0, 0, 1};
  // Radius of the circle in which a torus meets a level end: at a height of 15 the tube circle is
  // sqrt(tube² - 15²) away from the ring. A tube of 30 gives 10 + sqrt(675), about 35.98. Both
  // tube radii must be at least 15, otherwise the root is taken of a negative number.
  const auto atEnd = [](double tube) { return 10 + std::sqrt(tube * tube - 15 * 15); };
  for (const bool isHigh : {false, true}) {
    const Vec3 end = isHigh ? high : low;
    builder.Face(kernel::MakePlane(kernel::Frame(end, isHigh ? up : -up)), true,
                 {{builder.Ring(end, atEnd(outer), isHigh)}, {builder.Ring(end, atEnd(inner), !isHigh)}});
  }
  // Takes the inner wall first and then the outer one. The same flag serves as the sense of the
  // face and as the direction of its lower circle, and the upper circle gets the opposite. The
  // level ends above use each circle the other way round, which is what joins the faces.
  for (const bool isOuter : {false, true}) {
    const double tube = isOuter ? outer : inner;
    builder.Face(kernel::MakeTorus(kernel::Frame({}, up), 10, tube), isOuter,
                 {{builder.Ring(low, atEnd(tube), isOuter)}, {builder.Ring(high, atEnd(tube), !isOuter)}});
  }
  return builder.Commit();
}

// A relation written down by points instead of by entities, so that tables can hold it before a
// body exists. Each point is looked up on the body when Relate is called, so it must lie on the
// wanted face at that moment. The order of the points becomes the order of the references; for a
// directed distance the third one gives the direction.
struct HeldRelation {
  RelationType type;
  std::vector<Vec3> places;
};

// Adds to the edited body what these tests repeat: finding a face by a point on it, relating such
// faces, and starting and stepping an operation. A test usually relates, then starts, then steps,
// and reads the volume or looks up a face to see what came of it.
struct HeldEdit : HostedEdit {
  using HostedEdit::HostedEdit;

  // The point is looked up on the body as it is now. After a step or an update the same face has
  // to be named by its new place, as the snapping tests do with z = 33 after a drag by 3.
  int At(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }
  // Makes the relation without asking that it holds already: several tests relate faces that do
  // not satisfy it and leave that to a later update. The returned tag is what values, found data
  // and satisfaction are asked with.
  int Relate(const HeldRelation& held) {
    Array<int> references;
    for (const Vec3& place : held.places) references.Add(At(place));
    const int relation = part.Call(slot::CreateRelation, held.type, references);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return relation;
  }
  // Starts the operation only when the configure accepts it. On a refusal it returns before the
  // start, so that a caller who reads part.Result() afterwards still gets the reason for the
  // refusal. What is to be dragged or driven has to be set on the part beforehand.
  bool Configure() {
    if (!part.Call(slot::OperationConfigure)) return false;
    part.Call(slot::OperationStart);
    return part.Result() == ResultTypeSuccess;
  }
  // The face is selected by its place before the drag starts, so the point must fit the body as it
  // stands. A false result means that the drag did not get under way, and callers must then not
  // step.
  bool StartDrag(const Vec3& place, const Vec3& way) {
    Select(FaceAt(body, place));
    return StartLinearDrag(part, way);
  }
  // The way counts from where the drag started and not from the step before. A step of 0.005
  // followed by one of 5 therefore leaves the face 5 away, and stepping back to a smaller way is
  // possible.
  UpdateStatus StepTo(const Vec3& way) { return StepLinearDrag(part, way); }
  // The found data of the one region that cannot be solved.
  std::set<int> Contradicting() {
    // Expects exactly one region and joins the found data of all its groups into one set. Which
    // group names a relation, and how often, thus makes no difference to the comparison with the
    // expected tags.
    Array<OverdefinedRegion> regions;
    part.Call(slot::DebugGetOverdefinedRegions, regions);
    EXPECT_EQ(1, regions.GetSize());
    std::set<int> named;
    for (const OverdefinedRegion& region : regions) {
      for (const auto& group : region.groups) named.insert(group.foundDataArray.begin(), group.foundDataArray.end());
    }
    return named;
  }
};

// MakeBlock takes sizes that have defaults, so its address does not fit a table of int (*)(). This
// wrapper does, and stands for the plain block of 100 by 60 by 20.
int MakeWhole() { return MakeBlock(); }

}  // namespace

// Drags one face and checks by volume and places that the related faces follow as told and the
// others do not. The first row has no relation and serves as the measure: the top rises by 5 under
// a boss that stays, which gives 150000 + 20 * 20 * 5 = 152000. With the distance held the boss
// rises too and keeps its 4000, which makes 154000.
TEST(HoldingRelations, TakeTheOtherFaceAlong) {
  const auto makeWalled = [] {
    return MakePlate({.roundBosses = {{70, 40, 10, 10}}, .bosses = {{20, 20, 20, 20, 10}}});
  };
  // In the plate with the two bosses the box reaches from y = 10 to 30, and the round boss about
  // (70, 40) with radius 10 just touches the plane y = 30. The tangent relation therefore holds
  // from the start, as does the symmetry about the boss wall at x = 50 between the ends at 0 and
  // 100.
  const Vec3 top{90, 50, 20}, bossTop{30, 30, 30}, up{0, 0, 5};
  const struct {
    const char* what;
    // The makers are plain function pointers, so the lambdas in the rows must not capture
    // anything.
    int (*make)();
    std::vector<HeldRelation> held;
    Vec3 dragged, way;
    // Expected after the full way. In the tangent row the box gets 25 broad, so 120000 + 20 * 25 *
    // 10 = 125000, and the round boss keeps its 1000π because its radius is held as well. Without
    // that second relation it could stay tangent by changing its size. In the symmetric row both
    // ends move out by 5: 110 * 60 * 20 + 6000 = 138000.
    double volume;
    std::vector<Vec3> places;  // on faces that must be there afterwards
  } cases[] = {
      {"nothing", MakeBossed, {}, top, up, 152000, {{30, 30, 30}}},
      {"distance", MakeBossed, {{RelationTypeDistance, {top, bossTop}}}, top, up, 154000, {{30, 30, 35}}},
      {"thickness", MakeWhole, {{RelationTypeDistance, {top, {50, 30, 0}}}}, top, up, 120000, {{50, 30, 5}}},
      {"tube",
       MakeTube,
       {{RelationTypeConcentric, {{10, 0, 10}, {8, 0, 10}}}},
       {10, 0, 10},
       {5, 0, 0},
       720 * kPi,
       {{15, 0, 10}, {13, 0, 10}}},
      {"tangent",
       makeWalled,
       {{RelationTypeTangent, {{20, 30, 25}, {80, 40, 25}}}, {RelationTypeRadius, {{80, 40, 25}}}},
       {20, 30, 25},
       {0, 5, 0},
       125000 + 1000 * kPi,
       {{80, 45, 25}}},
      {"symmetric",
       [] {
         return MakePlate({.bosses = {{35, 30, 30, 20, 10}}});
       },
       {{RelationTypeSymmetric, {{100, 30, 10}, {0, 30, 10}, {50, 30, 25}}}, {RelationTypeFixed, {{50, 30, 25}}}},
       {100, 30, 10},
       {5, 0, 0},
       138000,
       {{105, 30, 10}, {-5, 30, 10}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    HeldEdit edit(c.make);
    for (const HeldRelation& held : c.held) edit.Relate(held);
    // Taken after the relations were made, so the comparison at the end is about the drag alone.
    const std::string before = Dump(edit.body);
    ASSERT_TRUE(edit.StartDrag(c.dragged, c.way));
    // A tiny step first, then the whole way. The volume afterwards must be that of the whole way
    // alone, so a small step must neither be swallowed nor be added to the next one.
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo(c.way * 0.001));
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo(c.way));
    EXPECT_NEAR(c.volume, Volume(edit.body), 1e-4);
    for (const Vec3& place : c.places) EXPECT_NE(0, FaceAt(edit.body, place));
    // An abort has to bring back the body exactly, including the faces that moved only because a
    // relation took them along.
    edit.part.Call(slot::OperationAbort);
    EXPECT_EQ(before, Dump(edit.body));
  }
}

// No hole gets another size so that the others can stay.
TEST(HoldingRelations, TakeAllHolesOfALongRowAlong) {
  // Ten rows of 20 holes with radius 1, at a spacing of 10. Hole 0 has its centre at (10, 10), and
  // the last one at (200, 100).
  constexpr int kAlong = 20, kHoles = 10 * kAlong;
  // A point on the wall of a hole, which is 1 beside its centre: 11 instead of 10 for hole 0. The
  // builder below takes the 1 off again to get the centre, so both must change together with the
  // radius.
  static constexpr auto wallOf = [](int hole) {
    return Vec3{10.0 * (hole % kAlong) + 11, 10.0 * (hole / kAlong) + 10, 5};
  };
  HeldEdit edit([] {
    // The plate is 230 by 110. That leaves room for the way of 6: the holes of the last column end
    // at x = 201 and get to 207.
    PlateShape shape{.x = 10 * kAlong + 30, .y = 10 * kHoles / kAlong + 10, .z = 10};
    for (int i = 0; i < kHoles; ++i) shape.holes.push_back({wallOf(i).x - 1, wallOf(i).y, 1});
    return MakePlate(shape);
  });
  // A chain of 199 distances, each between neighbours in the numbering. It also leads from the end
  // of a row to the start of the next, for example from hole 19 to hole 20, so all rows hang
  // together.
  for (int i = 1; i < kHoles; ++i) edit.Relate({RelationTypeDistance, {wallOf(i - 1), wallOf(i)}});
  const double volume = Volume(edit.body);
  // Starts in the middle of the chain, at hole 100, so that the motion has to travel to both ends
  // of it.
  ASSERT_TRUE(edit.StartDrag(wallOf(kHoles / 2), {1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({6, 0, 0}));
  // Holes that move as they are leave the volume unchanged, while a single one with another radius
  // would show here. Finding the first and the last hole 6 further on then proves that the chain
  // was followed to its ends.
  EXPECT_NEAR(volume, Volume(edit.body), 1e-5);
  for (const int hole : {0, kHoles - 1}) EXPECT_NE(0, FaceAt(edit.body, wallOf(hole) + Vec3{6, 0, 0})) << hole;
}

// Rotates the top about its edge at x = 0 and expects the perpendicular end to turn by the same
// angle. The tag of the end is taken before, since its place is no longer known afterwards.
TEST(HoldingRelations, TurnTheOtherFaceToo) {
  HeldEdit edit;
  const int side = FaceAt(edit.body, {100, 30, 10});
  edit.Relate({RelationTypePerpendicular, {{50, 30, 20}, {100, 30, 10}}});
  edit.Select(edit.top);
  // The rotation is about the line through (0, 0, 20) along y. The angle of 0.1 is in radians, as
  // the cosine and sine below take it.
  const double edge[] = {0, 0, 20}, along[] = {0, 1, 0};
  edit.part.Call(slot::OperationSetDragRotate, edge, along);
  ASSERT_TRUE(edit.Configure());
  edit.part.Call(slot::OperationStepDragRotate, 0.1);
  ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  // Turning about y carries the normal (0, 0, 1) to (s, 0, c) and (1, 0, 0) to (c, 0, -s). Both
  // are compared, since the top alone would turn without any relation.
  const double c = std::cos(0.1), s = std::sin(0.1);
  EXPECT_TRUE(AreDirsEqual(Dir(s, 0, c), BXUtils().FaceGetPlaneNormal(edit.top)));
  EXPECT_TRUE(AreDirsEqual(Dir(c, 0, -s), BXUtils().FaceGetPlaneNormal(side)));
}

// Drives the radius of one hole while the second is tied to it by an equal radius. The value is
// told of the first hole alone, so the second getting it too shows that the tie is kept. At 6 both
// holes together take 2 * 20π * 36 from the plate.
TEST(HoldingRelations, AreDriven) {
  const auto hole = [](double radius) { return 20 * kPi * radius * radius; };
  HeldEdit edit([] { return MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}}); });
  edit.Relate({RelationTypeEqualRadius, {{35, 30, 10}, {75, 30, 10}}});
  const int radius = edit.Relate({RelationTypeRadius, {{35, 30, 10}}});
  edit.part.Call(slot::OperationSetDragRelationValue, radius);
  ASSERT_TRUE(edit.Configure());
  // Returns the result of setting the value and not that of an update, because a value may be
  // turned down as soon as it is stepped to.
  const auto step = [&](double value) {
    edit.part.Call(slot::OperationStepDragRelationValue, radius, value);
    return edit.part.Result();
  };
  EXPECT_EQ(ResultTypeSuccess, step(6));
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  EXPECT_NEAR(120000 - 2 * hole(6), Volume(edit.body), 1e-4);
  // A radius of zero or less is turned down by the step itself. No update follows here, and the
  // body must still have the holes of radius 6 from the last good step.
  for (const double refused : {0.0, -6.0}) {
    EXPECT_EQ(156, step(refused));
    EXPECT_NEAR(120000 - 2 * hole(6), Volume(edit.body), 1e-4);
  }
}

// Two holes are tied and one of them is deleted. The tie then has nothing to hold the other hole
// to, so this one can be placed anew against the fixed end.
TEST(HoldingRelations, HoldNobodyToWhatIsGone) {
  for (const RelationType tie : {RelationTypeEqualRadius, RelationTypeDistance}) {
    HeldEdit edit([] { return MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}}); });
    edit.Relate({tie, {{35, 30, 10}, {75, 30, 10}}});
    edit.Relate({RelationTypeFixed, {{100, 30, 10}}});
    // The distance is told before the deletion and changed after it. It grows by 3 while the end
    // at x = 100 is fixed, so the second hole moves from wall place 75 to 72.
    const int place = edit.Relate({RelationTypeDistance, {{75, 30, 10}, {100, 30, 10}}});
    edit.part.Call(slot::DeleteFaces, Array<int>{FaceAt(edit.body, {35, 30, 10})},
                   edit.part.Call(slot::CreateDeleteFacesOptions));
    ASSERT_EQ(ResultTypeSuccess, edit.part.Result());
    edit.part.Call(slot::RelationSetValue, place, edit.part.Call(slot::RelationGetValue, place) + 3);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << tie;
    EXPECT_NO_THROW(FaceAt(edit.body, {72, 30, 10}));
  }
}

// A wall of the boss has told along which way the distance counts.
TEST(HoldingRelations, HoldNobodyAlongADirectionThatIsGone) {
  HeldEdit edit([] { return MakePlate({.bosses = {{50, 30, 10, 10, 10}}}); });
  edit.Relate({RelationTypeDirectedDistance, {{0, 30, 10}, {100, 30, 10}, {45, 30, 25}}});
  Array<int> boss;
  // The five faces of the boss, its top and four walls. They are deleted in one call, and the wall
  // at x = 45, which gave the direction of the distance, goes with them.
  for (const Vec3& place : {Vec3{50, 30, 30}, {45, 30, 25}, {55, 30, 25}, {50, 25, 25}, {50, 35, 25}}) {
    boss.Add(FaceAt(edit.body, place));
  }
  edit.part.Call(slot::DeleteFaces, boss, edit.part.Call(slot::CreateDeleteFacesOptions));
  ASSERT_EQ(ResultTypeSuccess, edit.part.Result());
  edit.Select(FaceAt(edit.body, {0, 30, 10}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {-3, 0, 0}));
  // The left end alone moves out to -3 and makes the plate 103 long. Were the distance of 100
  // still held, the right end would have come along and the volume would have stayed 120000.
  EXPECT_NEAR(103 * 60 * 20, Volume(edit.body), 1e-5);
}

// Between faces or between the heads of their classes, and however far apart.
TEST(HoldingRelations, DriveOffsetsWithTheSecondAlgorithm) {
  // Four runs: a block 20 or 2000 high, each with the faces themselves or with the heads of their
  // classes as ends of the offset.
  for (const bool isLarge : {false, true}) {
    for (const bool areHeads : {false, true}) {
      SCOPED_TRACE(testing::Message() << isLarge << areHeads);
      HeldEdit edit(isLarge ? [] { return MakeBlock(100, 60, 2000); } : MakeWhole);
      edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
      Array<int> ends;
      for (const double z : {0.0, isLarge ? 2000.0 : 20.0}) {
        const int face = edit.At({50, 30, z});
        // The class is made in both kinds of runs, but it becomes an end of the offset only when
        // heads are asked for. In the other runs it merely exists beside the relation and must not
        // disturb it.
        const int alike =
            edit.part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{face}, nullptr);
        ends.Add(areHeads ? edit.part.Call(slot::EquivalenceClassCreateHeadReference, alike) : face);
      }
      // Holds the bottom, so that it is the top which has to move when the offset is driven.
      edit.Relate({RelationTypeFixed, {{50, 30, 0}}});
      const int thickness = edit.part.Call(slot::CreateRelation, RelationTypeOffset, ends);
      // Relative to the value that the offset reports, which gives 25 or 2005. The base is 100 by
      // 60, so the volume must be 6000 times that value, and a wrong starting value would show as
      // well.
      const double wanted = edit.part.Call(slot::RelationGetValue, thickness) + 5;
      edit.part.Call(slot::OperationSetDragRelationValue, thickness);
      ASSERT_TRUE(edit.Configure());
      edit.part.Call(slot::OperationStepDragRelationValue, thickness, wanted);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
      EXPECT_NEAR(6000 * wanted, Volume(edit.body), 1e-4);
    }
  }
}

// In all other edits it stays as it is.
TEST(HoldingRelations, DriveTheThicknessOfAWall) {
  // Each row names how the wall is told: the kind of relation, the algorithm, and whether the
  // inner end is the face or its lower edge. Offsets come with the second algorithm alone, since
  // the first refuses them, as RefuseOffsetsWithTheFirstAlgorithm shows.
  const struct {
    RelationType type;
    ConfigureAlgorithm algorithm;
    bool isToEdge;
  } cases[] = {{RelationTypeDistance, ConfigureAlgorithm1, false},
               {RelationTypeDistance, ConfigureAlgorithm2, false},
               {RelationTypeDistance, ConfigureAlgorithm1, true},
               {RelationTypeDistance, ConfigureAlgorithm2, true},
               {RelationTypeOffset, ConfigureAlgorithm2, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.type << c.algorithm << c.isToEdge);
    HeldEdit edit;
    ASSERT_TRUE(HollowFromBelow(edit.body));
    edit.part.Call(slot::SetConfigureAlgorithm, c.algorithm);
    // With the outer side fixed, a thicker wall can only grow into the hollow.
    edit.Relate({RelationTypeFixed, {{0, 30, 10}}});
    // The hollow leaves a wall of 2, so its inner side lies at x = 2 and ends below in an edge at
    // z = 0. Naming that edge instead of the face must lead to the same thickness.
    const int inner = c.isToEdge ? EdgeAt(edit.body, {2, 30, 0}) : FaceAt(edit.body, {2, 30, 10});
    const Array<int> sides{edit.At({0, 30, 10}), edit.part.Call(slot::CreateReference, inner, 0)};
    const int thickness = edit.part.Call(slot::CreateRelation, c.type, sides);
    const double before = Volume(edit.body);
    edit.part.Call(slot::OperationSetDragRelationValue, thickness);
    ASSERT_TRUE(edit.Configure());
    edit.part.Call(slot::OperationStepDragRelationValue, thickness, 5.0);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    // The inner side moves from x = 2 to 5 over its full width of 56 and height of 18, which adds
    // 3024. Any other wall that changed along with it would add more.
    EXPECT_NEAR(3 * 56 * 18, Volume(edit.body) - before, 1e-4);
  }
}

// By the edge that leads across it, where two openings meet.
TEST(HoldingRelations, GiveAWallAnotherThicknessByALength) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // Opens the block at the bottom and at the end x = 100, which leaves walls of 2. Where the two
    // openings meet, the front wall shows a short edge from y = 0 to 2, whose length is the
    // thickness of that wall.
    HeldEdit edit([] {
      const int body = MakeBlock();
      int openings[] = {FaceAt(body, {50, 30, 0}), FaceAt(body, {100, 30, 10})};
      KYM_BODY_hollow_o_s options;
      // The options hold a pointer to the local array of faces, so the array has to outlive the
      // call below.
      options.piercedCount = 2, options.pierced = openings;
      EXPECT_EQ(0, KYM_BODY_hollow(body, 0, 2, 1e-6, &options, nullptr));
      return body;
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.Relate({RelationTypeFixed, {{50, 0, 10}}});
    const double before = Volume(edit.body);
    // A length needs one reference only, the edge itself. The place at y = 1 is the middle of the
    // short edge.
    const Array<int> across{edit.part.Call(slot::CreateReference, EdgeAt(edit.body, {100, 1, 0}), 0)};
    const int thickness = edit.part.Call(slot::CreateRelation, RelationTypeLength, across);
    edit.part.Call(slot::OperationSetDragRelationValue, thickness);
    ASSERT_TRUE(edit.Configure());
    edit.part.Call(slot::OperationStepDragRelationValue, thickness, 5.0);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    // The outer side at y = 0 is fixed, so the wall grows inwards by 3. It is 98 long, from the
    // inner side of the closed end to the opening, and 18 high, from the opening below to the
    // ceiling.
    EXPECT_NEAR(3 * 98 * 18, Volume(edit.body) - before, 1e-4);
  }
}

// The library passes over a dimension whose ends cannot move. The second algorithm does not configure it.
TEST(HoldingRelations, AreNotDrivenWhereNothingCanMove) {
  // Top and bottom are both fixed, so the distance of 20 between them cannot change. What is
  // checked is how that is reported, which differs between the algorithms.
  HeldEdit edit;
  const int thickness = edit.Relate({RelationTypeDistance, {{50, 30, 20}, {50, 30, 0}}});
  for (const double z : {0.0, 20.0}) edit.Relate({RelationTypeFixed, {{50, 30, z}}});
  edit.part.Call(slot::OperationSetDragRelationValue, thickness);
  // Under the second algorithm the refusal of the configure is the expected end of the test. There
  // is no started operation then that could be stepped, hence the return.
  ASSERT_EQ(!IsSecondAlgorithmTested(), edit.Configure());
  if (IsSecondAlgorithmTested()) return;
  edit.part.Call(slot::OperationStepDragRelationValue, thickness, 21.0);
  EXPECT_EQ(UpdateStatusNotSolved, edit.part.Call(slot::OperationUpdate));
  // Asking for the value that the distance has already can be solved although both ends are fixed,
  // and it is reported as a change.
  edit.part.Call(slot::OperationStepDragRelationValue, thickness, 20.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
}

// A parallel relation has no number to drive. It is turned down when it is set as the thing to
// drive, before any configure.
TEST(HoldingRelations, AreDrivenOnlyByAValue) {
  HeldEdit edit;
  const int parallel = edit.Relate({RelationTypeParallel, {{50, 30, 20}, {50, 30, 0}}});
  edit.part.Call(slot::OperationSetDragRelationValue, parallel);
  EXPECT_EQ(ResultTypeFailed, edit.part.Result());
}

// The first algorithm lets an offset be made and tells its value. It is the start of an edit that
// it refuses, with a result that names this and without touching the body.
TEST(HoldingRelations, RefuseOffsetsWithTheFirstAlgorithm) {
  HeldEdit edit;
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  const int offset = edit.Relate({RelationTypeOffset, {{50, 30, 20}, {50, 30, 0}}});
  EXPECT_NEAR(20, edit.part.Call(slot::RelationGetValue, offset), 1e-9);
  const std::string before = Dump(edit.body);
  EXPECT_FALSE(edit.StartDrag({50, 30, 20}, {0, 0, 1}));
  EXPECT_EQ(ResultTypeNotAllowed, edit.part.Result());
  EXPECT_EQ(before, Dump(edit.body));
}

// Four ways in which a told value or a new relation changes the body: set and updated, dragged by
// value, brought about as a new relation of an operation, and set below zero.
TEST(HoldingRelations, AreSet) {
  const HeldRelation thickness{RelationTypeDistance, {{50, 30, 20}, {50, 30, 0}}},
      bottom{RelationTypeFixed, {{50, 30, 0}}};
  {
    HeldEdit edit;
    const int relation = edit.Relate(thickness);
    edit.Relate(bottom);
    // Setting the value stores it; the body follows with the update. As the bottom is fixed, the
    // top rises to 30, and 6000 * 30 makes 180000.
    edit.part.Call(slot::RelationSetValue, relation, 30.0);
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
    EXPECT_NEAR(180000, Volume(edit.body), 1e-4);
    EXPECT_NE(0, FaceAt(edit.body, {50, 30, 0}));
  }
  {
    HeldEdit edit;
    const int relation = edit.Relate(thickness);
    edit.Relate(bottom);
    // The same change by the drag of a value, where each call solves at once and no separate
    // operation is configured. The volume is checked after each value, so the intermediate 21 must
    // be reached as well.
    edit.part.Call(slot::DragRelationValueStart, relation);
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
    for (const double value : {21.0, 30.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::DragRelationValue, value));
      EXPECT_NEAR(6000 * value, Volume(edit.body), 1e-4);
    }
    edit.part.Call(slot::DragRelationValueEnd);
    EXPECT_NE(0, FaceAt(edit.body, {50, 30, 0}));
  }
  // A step in profile: the left half is 10 high and the right half 20, which makes 90000 in all.
  const auto step = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {50, 20}, {50, 10}, {0, 10}}); };
  // In both rows a face moves into the plane of a fixed one and becomes one face with it. The step
  // is filled to a plain block with 6 faces and 120000. The boss gets twice as long, 40 by 20 by
  // 10, and its wall at x = 20 merges with the end at x = 0, so 11 faces become 10.
  const struct {
    int (*make)();
    Vec3 moving, still;
    double volume;
    int faces;
  } merging[] = {{step, {25, 30, 10}, {75, 30, 20}, 120000, 6}, {MakeBossed, {20, 30, 25}, {0, 30, 10}, 128000, 10}};
  for (const auto& c : merging) {
    HeldEdit edit(c.make);
    // The goal is fixed first; otherwise the edit would be free to bring it to the other face
    // instead.
    edit.Relate({RelationTypeFixed, {c.still}});
    const int relation = edit.Relate({RelationTypeCoincident, {c.moving, c.still}});
    // The relation does not hold yet. Naming it as the new one of the operation makes the update
    // bring it about, with no value or drag involved.
    edit.part.Call(slot::OperationSetNewRelation, relation);
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
    ASSERT_TRUE(edit.Configure());
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    EXPECT_NEAR(c.volume, Volume(edit.body), 1e-4);
    EXPECT_EQ(c.faces, CountFaces(edit.body));
  }
  {
    HeldEdit edit(MakeGroovedBlock);
    edit.Relate({RelationTypeFixed, {{20, 30, 20}}});
    const int step = edit.Relate({RelationTypeDistance, {{20, 30, 20}, {80, 30, 20}}});
    // Both parts of the top lie at one height, so the distance is zero at first. A value of -1
    // puts the right part 1 away on the other side, which takes 40 * 60 off the 114000 of the
    // grooved block.
    edit.part.Call(slot::RelationSetValue, step, -1.0);
    // After the first update the relation reads 1 and no longer -1. The second run shows that this
    // value is then satisfied as it stands: were the sign kept, the face would jump across again.
    for (const char* const what : {"to the other side", "and no more"}) {
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << what;
      EXPECT_NEAR(1, edit.part.Call(slot::RelationGetValue, step), 1e-9) << what;
      EXPECT_NEAR(114000 - 40 * 60, Volume(edit.body), 1e-4) << what;
    }
  }
}

// Driven, or set and updated.
TEST(HoldingRelations, LeadToTheOtherSideBelowZero) {
  // The tops lie at 30 and 35, so the moved one is 5 above the held one. The bottom serves as the
  // direction for the directed distance.
  const Vec3 held{20, 30, 30}, moved{70, 30, 35}, bottom{50, 30, 0};
  for (const HeldRelation& step : {HeldRelation{RelationTypeDistance, {held, moved}},
                                   {RelationTypeDirectedDistance, {held, moved, bottom}},
                                   {RelationTypeOffset, {held, moved}}}) {
    for (const bool isDriven : {false, true}) {
      SCOPED_TRACE(testing::Message() << step.type << isDriven);
      HeldEdit edit([] { return MakePlate({.bosses = {{20, 30, 20, 20, 10}, {70, 30, 20, 20, 15}}}); });
      // The first algorithm refuses offsets, so this row needs the second one whatever the default
      // is.
      if (step.type == RelationTypeOffset) edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
      edit.Relate({RelationTypeFixed, {held}});
      const int relation = edit.Relate(step);
      if (isDriven) edit.part.Call(slot::DragRelationValueStart, relation);
      if (!isDriven) edit.part.Call(slot::RelationSetValue, relation, -3.0);
      // A driven value is solved by the call itself, while a set one needs the update. Both ways
      // must end at the same place.
      EXPECT_EQ(UpdateStatusModelChanged,
                isDriven ? edit.part.Call(slot::DragRelationValue, -3.0) : edit.part.Call(slot::Update));
      EXPECT_NEAR(3, edit.part.Call(slot::RelationGetValue, relation), 1e-9);
      // A value of -3 brings the top from 35 to 27, which is 3 below the held one at 30. The
      // second boss is then 7 high, and the relation reads 3.
      EXPECT_NEAR(120000 + 400 * (10 + 7), Volume(edit.body), 1e-4);
    }
  }
}

// The thickness is held and the bottom is fixed, so the top cannot be dragged. Both relations must
// be named as the cause, and taking one of them away must make the same drag possible.
TEST(HoldingRelations, AreNamedWhenTheyContradict) {
  HeldEdit edit;
  const int thickness = edit.Relate({RelationTypeDistance, {{50, 30, 20}, {50, 30, 0}}});
  const int fixed = edit.Relate({RelationTypeFixed, {{50, 30, 0}}});
  const std::string before = Dump(edit.body);
  // The contradiction may come up at the configure or only at the step, depending on the
  // algorithm. The check below accepts both, as long as the body does not change.
  const bool isConfigured = edit.StartDrag({50, 30, 20}, {0, 0, 5});
  EXPECT_FALSE(isConfigured && edit.StepTo({0, 0, 5}) == UpdateStatusModelChanged);
  EXPECT_EQ(before, Dump(edit.body));
  // Both relations belong to the contradiction: either of them alone would allow the drag. The
  // sets are compared whole, so naming too much fails as well.
  EXPECT_EQ((std::set<int>{edit.part.Call(slot::ObjectGetFoundData, thickness),
                           edit.part.Call(slot::ObjectGetFoundData, fixed)}),
            edit.Contradicting());
  SolveInformation information;
  edit.part.Call(slot::OperationGetSolveInformation, thickness, 0, information);
  EXPECT_EQ(SolveStatusNotSolved, information.solveStatus);

  // Only an operation that was started has to be aborted. After that it is cleared, since the one
  // below is set up afresh.
  if (isConfigured) edit.part.Call(slot::OperationAbort);
  edit.part.Call(slot::OperationClear);
  // With the bottom free again the thickness still holds, so the same drag takes the bottom along
  // from 0 to 5.
  edit.part.Call(slot::DestroyObject, fixed);
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
  // StartDrag selects the top once more, so the selection from the failed attempt is taken away
  // first.
  edit.part.Call(slot::ClearSelections);
  ASSERT_TRUE(edit.StartDrag({50, 30, 20}, {0, 0, 5}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, 5}));
  EXPECT_NE(0, FaceAt(edit.body, {50, 30, 5}));
}

// A value that cannot be reached names what stands in its way.
TEST(HoldingRelations, AreNamedWhenAValueCannotBeReached) {
  const Vec3 left{0, 30, 10}, right{100, 30, 10};
  // Two ways to hold a length of 100: both ends are fixed, or a second distance is told between
  // the same ends in reverse order. In neither can the length become 120.
  const std::vector<HeldRelation> cases[] = {{{RelationTypeFixed, {left}}, {RelationTypeFixed, {right}}},
                                             {{RelationTypeDistance, {right, left}}}};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& held : cases) {
      SCOPED_TRACE(testing::Message() << "algorithm " << algorithm << ", held by " << held.size());
      HeldEdit edit;
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int length = edit.Relate({RelationTypeDistance, {left, right}});
      std::vector<int> relations = {length};
      for (const HeldRelation& one : held) relations.push_back(edit.Relate(one));
      edit.part.Call(slot::OperationSetDragRelationValue, length);
      // An algorithm may see already in the configure that the value is out of reach. There is
      // nothing to step then, but the names below are asked for all the same.
      if (edit.Configure()) {
        edit.part.Call(slot::OperationStepDragRelationValue, length, 120.0);
        EXPECT_EQ(UpdateStatusNotSolved, edit.part.Call(slot::OperationUpdate));
      }
      // The driven length itself belongs to the expected names along with what holds it: three
      // relations in the first case and two in the second.
      std::set<int> expected;
      for (const int relation : relations) expected.insert(edit.part.Call(slot::ObjectGetFoundData, relation));
      EXPECT_EQ(expected, edit.Contradicting());
    }
  }
}

// During a drag the host offers a relation, and the snap moves the dragged face so that it holds.
// The top was dragged from 30 to 33 and has to end at 35, level with the other boss.
TEST(HoldingRelations, AreSnappedTo) {
  HeldEdit edit([] { return MakePlate({.bosses = {{20, 30, 20, 20, 10}, {70, 30, 20, 20, 15}}}); });
  const Vec3 low{20, 30, 30}, high{70, 30, 35};
  ASSERT_TRUE(edit.StartDrag(low, {0, 0, 5}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, 3}));
  // Made in the middle of the drag, so the dragged top has to be named at z = 33. Before the snap
  // the relation does not hold.
  const int relation = edit.Relate({RelationTypeCoPlanar, {{20, 30, 33}, high}});
  Array<SnappingConditionStatus> status;
  EXPECT_EQ(UpdateStatusModelChanged,
            edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{relation}}, 0, &status));
  EXPECT_EQ(Array<SnappingConditionStatus>{SnappingConditionStatusApplied}, status);
  // Both bosses are now 15 high: 120000 + 2 * 400 * 15. Had the higher one come down instead, the
  // volume would be smaller.
  EXPECT_NEAR(132000, Volume(edit.body), 1e-4);
}

// The second top keeps its distance of 5 and so runs ahead of the dragged one. No way makes them
// level, and the snap has to say so instead of breaking the distance.
TEST(HoldingRelations, AreNotSnappedToWhatTheyTakeAlong) {
  HeldEdit edit([] { return MakePlate({.bosses = {{20, 30, 20, 20, 10}, {70, 30, 20, 20, 15}}}); });
  const Vec3 low{20, 30, 30};
  edit.Relate({RelationTypeDistance, {low, {70, 30, 35}}});
  ASSERT_TRUE(edit.StartDrag(low, {0, 0, 5}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, 3}));
  const int relation = edit.Relate({RelationTypeCoPlanar, {{20, 30, 33}, {70, 30, 38}}});
  EXPECT_EQ(UpdateStatusNotSolved,
            edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{relation}}, 0, nullptr));
  // The state of the last good step stays: bosses of 13 and 18, which make 120000 + 400 * 31.
  EXPECT_NEAR(132400, Volume(edit.body), 1e-4);
}

// The next update does not bring the old value back.
TEST(HoldingRelations, KeepTheValueThatIsDrivenBeforeASnap) {
  // The radius is driven from 4 to 6 within the operation, and then the hole is snapped to another
  // place. The point is that the radius remains 6 after the operation has ended.
  HeldEdit edit([] { return MakePlate({.holes = {{50, 30, 4}}}); });
  const int radius = edit.Relate({RelationTypeRadius, {{54, 30, 10}}});
  edit.part.Call(slot::OperationSetDragRelationValue, radius);
  ASSERT_TRUE(edit.Configure());
  edit.part.Call(slot::OperationStepDragRelationValue, radius, 6.0);
  ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  // This distance runs from the left side to the near wall of the hole and not to its axis. With
  // the centre at 50 and a radius of 6 it is 44 at first.
  const int distance = edit.Relate({RelationTypeDistance, {{56, 30, 10}, {0, 30, 10}}});
  edit.part.Call(slot::RelationSetValue, distance, 40.0);
  EXPECT_EQ(UpdateStatusModelChanged,
            edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{distance}}, 0, nullptr));
  edit.part.Call(slot::OperationEnd);
  edit.part.Call(slot::OperationClear);
  edit.part.Call(slot::Update);
  EXPECT_EQ(6, edit.part.Call(slot::RelationGetValue, radius));
  // A distance of 40 puts the near wall at x = 40 and the centre at 46, so the far wall is at 52.
  // With the old radius of 4 it would be found at 48 instead.
  EXPECT_NE(0, FaceAt(edit.body, {52, 30, 10}));
}

// The two sides are 3 apart, with tube radii of 30 and 27. Offsetting the outer one alone by 1
// must make the inner one follow to 28, which is compared with a tube built that way.
TEST(HoldingRelations, HoldBetweenRings) {
  HeldEdit edit([] { return MakeBulgingTube(30, 27); });
  ASSERT_NE(0, edit.Relate({RelationTypeOffset, {{37, 0, 0}, {40, 0, 0}}}));
  EXPECT_EQ(UpdateStatusModelChanged,
            edit.part.Call(slot::OffsetFaces, Array<int>{FaceAt(edit.body, {40, 0, 0})}, Array<double>{1}, 0));
  EXPECT_NEAR(Volume(MakeBulgingTube(31, 28)), Volume(edit.body), 1e-4);
}

// Two conditions are offered, and the first one cannot hold: the top of a boss is never parallel
// to the upright end while that end and the boss are to stay as they are. The second one could
// hold.
TEST(HoldingRelations, TellWhichOneCannotBeSnappedTo) {
  HeldEdit edit([] { return MakePlate({.bosses = {{20, 30, 20, 20, 10}, {70, 30, 20, 20, 15}}}); });
  ASSERT_TRUE(edit.StartDrag({20, 30, 30}, {0, 0, 5}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, 3}));
  const int cannotHold = edit.Relate({RelationTypeParallel, {{20, 30, 33}, {100, 30, 10}}});
  const int canHold = edit.Relate({RelationTypeCoPlanar, {{20, 30, 33}, {70, 30, 35}}});
  Array<SnappingConditionStatus> status;
  EXPECT_EQ(UpdateStatusNotSolved,
            edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{cannotHold}, {canHold}}, 0, &status));
  // Conditions are taken in their order. The first that fails is given up and the rest are not
  // tried, so the second one is not applied even though it could be.
  const Array<SnappingConditionStatus> expected{SnappingConditionStatusGivenUp, SnappingConditionStatusNotTried};
  EXPECT_EQ(expected, status);
  // The dragged boss stays 13 high as after the last step: 130000 + 400 * 3.
  EXPECT_NEAR(131200, Volume(edit.body), 1e-4);
}

// The edge runs where the round end of the rib touches its side. Both can move so that they meet at another place.
TEST(HoldingRelations, HoldBetweenEdgesWhereFacesTouchOrNothingMoves) {
  // Steps from tiny to large and one backwards, each on a fresh body. Either outcome is accepted,
  // but nothing in between: the relation holds after a change, or the body is exactly as before.
  for (const double step : {1e-6, 0.01, 1.0, 3.0, -2.0}) {
    HeldEdit edit([] { return MakeSlotted(6); });
    const int edges[] = {EdgeAt(edit.body, {60, 25, 23}), EdgeAt(edit.body, {100, 0, 10})};
    Array<int> references;
    for (const int edge : edges) references.Add(edit.part.Call(slot::CreateReference, edge, 0));
    const int distance = edit.part.Call(slot::CreateRelation, RelationTypeDistance, references);
    const std::string before = Dump(edit.body);
    ASSERT_TRUE(edit.StartDrag({65, 30, 23}, {1, 0, 0}));
    if (edit.StepTo({step, 0, 0}) == UpdateStatusModelChanged) {
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, distance)) << step;
    } else {
      EXPECT_EQ(before, Dump(edit.body)) << step;
    }
  }
}

// From the centre of a rim where the other edge lies at another height, and along an edge from corner to corner. One
// boss is cut off aslant.
TEST(HoldingRelations, HoldEdgesOfABodyAndAreDriven) {
  // The first boss has its centre at (60, 50) and its rim at z = 30, the second at (140, 50) and z
  // = 34. Counted between centres that is hypot(80, 4). From the first centre to the end edge at x
  // = 200 and z = 20 it is hypot(140, 10). The place on the slanted rim follows from the sloping
  // cut: 40 + 0.75 * 8 = 46 at x = 108.
  const Vec3 rim{68, 50, 30}, higher{148, 50, 34}, slanted{108, 80, 46}, end{200, 50, 20};
  const struct {
    RelationType type;
    std::vector<Vec3> edges;
    double value;
    Vec3 dragged, way;
  } cases[] = {{RelationTypeDistance, {rim, higher}, std::hypot(80, 4), {68, 50, 25}, {3, 2, 0}},
               {RelationTypeDistance, {rim, end}, std::hypot(140, 10), {68, 50, 25}, {3, 2, 0}},
               {RelationTypeMinorRadius, {slanted}, 8, {108, 80, 25}, {3, 2, 0}},
               {RelationTypeLength, {end}, 100, {100, 0, 10}, {0, 3, 0}}};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& c : cases) {
      SCOPED_TRACE(testing::Message() << algorithm << ' ' << c.value);
      HeldEdit edit([] {
        return MakePlate({.x = 200, .y = 100, .roundBosses = {{60, 50, 8, 10}, {140, 50, 8, 14}, {100, 80, 8, 20}}});
      });
      // The normal (-0.6, 0, 0.8) makes the cut rise by 0.75 per unit of x. The upright round boss
      // is thus cut in an ellipse whose smaller radius is that of the boss, 8, which is the value
      // expected in the third row.
      const int slope = BXUtils().PlaneCreate({100, 80, 40}, {-0.6, 0, 0.8});
      edit.part.Call(slot::ReplaceFaces, Array<int>{FaceAt(edit.body, {100, 80, 40})}, Array<int>{slope}, Array<int>{1},
                     0);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      Array<int> edges;
      for (const Vec3& place : c.edges) {
        edges.Add(edit.part.Call(slot::CreateReference, EdgeAt(edit.body, place), 0));
      }
      const int relation = edit.part.Call(slot::CreateRelation, c.type, edges);
      EXPECT_NEAR(c.value, edit.part.Call(slot::RelationGetValue, relation), 1e-9);
      // The face to drag is looked up before the value is changed, because the update may move it
      // away from the place in the table. Its tag stays good.
      const int dragged = FaceAt(edit.body, c.dragged);
      // First the value is set and solved, then a face is dragged. The relation must hold after
      // both, so the drag starts from the new value and not from the old one.
      edit.part.Call(slot::RelationSetValue, relation, c.value + 5);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, relation));
      edit.Select(dragged);
      ASSERT_TRUE(StartLinearDrag(edit.part, c.way));
      EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo(c.way));
      EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, relation));
    }
  }
}

// The height of a boss. Another one is as high, and planes are looked for.
TEST(HoldingRelations, TakeWhatLiesInOnePlaneAlongWhenEdgesAreDriven) {
  // The same height of 10, told in three ways: by the length of an upright edge, by the edges at
  // foot and top, and by two corners. All of them must lead to the same result.
  const struct {
    RelationType type;
    int (*find)(int body, const Vec3& place);
    std::vector<Vec3> places;
  } cases[] = {{RelationTypeLength, EdgeAt, {{20, 20, 25}}},
               {RelationTypeDistance, EdgeAt, {{30, 20, 20}, {30, 20, 30}}},
               {RelationTypeDistance, VertexAt, {{20, 20, 20}, {20, 20, 30}}}};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& c : cases) {
      HeldEdit edit([] { return MakePlate({.bosses = {{30, 30, 20, 20, 10}, {70, 30, 20, 20, 10}}}); });
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      // Sets up what is looked for, so that faces in one plane are found and move together. The
      // second boss takes part through this alone; no relation names it.
      LookAsTheGuideSays(part);
      // The top of the plate is held, so it is the tops of the bosses that rise.
      part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{edit.At({5, 5, 20})});
      Array<int> ends;
      for (const Vec3& place : c.places) ends.Add(part.Call(slot::CreateReference, c.find(edit.body, place), 0));
      const int size = part.Call(slot::CreateRelation, c.type, ends);
      part.Call(slot::OperationSetDragRelationValue, size);
      ASSERT_TRUE(edit.Configure());
      part.Call(slot::OperationStepDragRelationValue, size, 13.0);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
      // Both bosses end at 13 although the size is told of one: 120000 + 2 * 400 * 13 = 130400.
      EXPECT_NEAR(120000 + 2 * 400 * 13, Volume(edit.body), 1e-6);
    }
  }
}

// Where its round corners begin, outside and inside.
TEST(HoldingRelations, GiveTheWallOfATrayAnotherThicknessByItsEdges) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const double thickness : {4.0, 7.0}) {
      HeldEdit edit([] {
        // The pocket leaves walls of 5. The left corners are rounded with 8 outside and 3 inside,
        // so both roundings begin at y = 8: the outer one 8 from the front, the inner one 3 from
        // the pocket side at y = 5.
        const int body = MakePlate({.pockets = {{50, 30, 90, 50, 10}}});
        EXPECT_TRUE(RoundEdges(body, {{0, 0, 10}, {0, 60, 10}}, 8) && RoundEdges(body, {{5, 5, 15}, {5, 55, 15}}, 3));
        return body;
      });
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      LookAsTheGuideSays(part);
      edit.Relate({RelationTypeFixed, {{0, 30, 10}}});
      const double before = Volume(edit.body);
      Array<int> ends;
      // The two edges stand opposite each other at y = 8, one on the outer side at x = 0 and one
      // on the inner side at x = 5. Their distance is the thickness of the wall.
      for (const Vec3& place : {Vec3{0, 8, 10}, Vec3{5, 8, 15}}) {
        ends.Add(part.Call(slot::CreateReference, EdgeAt(edit.body, place), 0));
      }
      const int size = part.Call(slot::CreateRelation, RelationTypeDistance, ends);
      part.Call(slot::OperationSetDragRelationValue, size);
      ASSERT_TRUE(edit.Configure());
      part.Call(slot::OperationStepDragRelationValue, size, thickness);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
      // The pocket is 50 broad and 10 deep, so the change is 500 per unit: -500 for a wall of 4
      // and +1000 for one of 7. This comes out only when the inner corners move with the wall and
      // keep their radius.
      EXPECT_NEAR(before + 50 * 10 * (thickness - 5), Volume(edit.body), 1e-4);
    }
  }
}

// The corners go with the sides at which they end. What is flush with these goes along where that is looked for.
TEST(HoldingRelations, TellHowFarRoundCornersAreApart) {
  // The boss is 20 long with corners of 4, so the straight part of its side runs from x = 24 to 36
  // and is 12 long. The rows tell this by the edge, by its two ends, and by the upright edges at
  // which the corners begin.
  const struct {
    RelationType type;
    int (*find)(int body, const Vec3& place);
    std::vector<Vec3> places;
  } cases[] = {{RelationTypeLength, EdgeAt, {{30, 10, 30}}},
               {RelationTypeDistance, VertexAt, {{24, 10, 30}, {36, 10, 30}}},
               {RelationTypeDistance, EdgeAt, {{24, 10, 25}, {36, 10, 25}}}};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isDriven : {false, true}) {
      for (const auto& c : cases) {
        HeldEdit edit([] {
          const int body = MakePlate({.bosses = {{30, 15, 20, 10, 10}, {30, 45, 20, 10, 10}}});
          EXPECT_TRUE(RoundEdges(body, {{20, 10, 25}, {40, 10, 25}, {20, 20, 25}, {40, 20, 25}}, 4));
          return body;
        });
        InteractionHandle& part = edit.part;
        part.Call(slot::SetConfigureAlgorithm, algorithm);
        LookAsTheGuideSays(part);
        // One side is held, so the boss can grow only at the other side, from x = 40 to 43.
        edit.Relate({RelationTypeFixed, {{20, 15, 25}}});
        const double before = Volume(edit.body);
        Array<int> ends;
        for (const Vec3& place : c.places) ends.Add(part.Call(slot::CreateReference, c.find(edit.body, place), 0));
        const int size = part.Call(slot::CreateRelation, c.type, ends);
        if (isDriven) {
          part.Call(slot::OperationSetDragRelationValue, size);
          ASSERT_TRUE(edit.Configure());
          part.Call(slot::OperationStepDragRelationValue, size, 15.0);
          EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
        } else {
          part.Call(slot::RelationSetValue, size, 15.0);
          EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
        }
        // The boss grows by 3 over a section of 10 by 10, which is 300. The second boss is flush
        // with the moving side: it goes along when the size is driven, and stays when the value is
        // set and updated.
        EXPECT_NEAR(before + (isDriven ? 2 : 1) * 3 * 10 * 10, Volume(edit.body), 1e-4);
      }
    }
  }
}

// The outline gives radius and height: a cylinder of radius 10 up to 30 and a bevel of 45 degrees
// to radius 7 at 33. The upper rim is told a radius of 6.
TEST(HoldingRelations, KeepABevelAsSteepWhereItsRimGetsAnotherRadius) {
  for (const bool isDriven : {false, true}) {
    HeldEdit edit([] { return MakeTurned({{10, 0}, {10, 30}, {7, 33}}); });
    InteractionHandle& part = edit.part;
    const int rim = part.Call(slot::CreateReference, EdgeAt(edit.body, {7, 0, 33}), 0);
    const int size = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{rim});
    if (isDriven) {
      part.Call(slot::OperationSetDragRelationValue, size);
      ASSERT_TRUE(edit.Configure());
      part.Call(slot::OperationStepDragRelationValue, size, 6.0);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    } else {
      part.Call(slot::RelationSetValue, size, 6.0);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
    }
    // The top stays at 33 and the bevel keeps its slope, so its foot sinks from 30 to 29 and its
    // height is 4. Had the foot stayed, the bevel would have become flatter and the volume
    // another.
    EXPECT_NEAR(kPi * 100 * 29 + Frustum(10, 6, 4), Volume(edit.body), 1e-6);
  }
}

// A drafted boss gets wider as a whole, with its chamfer. A taper that another round face carries on opens about their
// rim, also until it leans the other way, and stays where a cylinder gets another radius.
TEST(HoldingRelations, LeaveTheOtherFacesWhereTheRimOfAConeGetsAnotherRadius) {
  using Outline = std::vector<std::array<double, 2>>;
  // The outlines are pairs of radius and height. The boss narrows from 10 to 9 over 20; the pin,
  // the waist and the shaft have tapers that are carried on by another round face.
  const Outline boss{{40, 0}, {40, 20}, {10, 20}, {9, 40}}, pin{{4, 0}, {5, 5}, {5, 45}, {4, 50}};
  const Outline waist{{15, 0}, {10, 20}, {15, 40}}, shaft{{20, 0}, {20, 20}, {15, 40}, {15, 60}};
  const Outline chamfered{{40, 0}, {40, 20}, {10, 20}, {9, 40}, {7, 42}};
  // Worked rows: the foot of the boss goes from 10 to 12, and its top from 9 to 11 with it, so the
  // draft is kept. The shaft narrows by 5 over 20; when its lower cylinder gets 17, that meets the
  // unchanged taper at 20 + 3 * 4 = 32. The pin shows the other case, where the taper opens about
  // its rim at (5, 5).
  const struct {
    Outline outline;
    Vec3 rim;
    double radius;
    Outline expected;
  } cases[] = {{boss, {10, 0, 20}, 12, {{40, 0}, {40, 20}, {12, 20}, {11, 40}}},
               {boss, {9, 0, 40}, 7, {{40, 0}, {40, 20}, {8, 20}, {7, 40}}},
               {chamfered, {10, 0, 20}, 8, {{40, 0}, {40, 20}, {8, 20}, {7, 40}, {5, 42}}},
               {chamfered, {9, 0, 40}, 11, {{40, 0}, {40, 20}, {12, 20}, {11, 40}, {9, 42}}},
               {pin, {4, 0, 0}, 4.5, {{4.5, 0}, {5, 5}, {5, 45}, {4, 50}}},
               {pin, {4, 0, 0}, 6, {{6, 0}, {5, 5}, {5, 45}, {4, 50}}},
               {waist, {10, 0, 20}, 11, {{15, 0}, {11, 20}, {15, 40}}},
               {shaft, {20, 0, 20}, 17, {{17, 0}, {17, 32}, {15, 40}, {15, 60}}}};
  for (const auto& [outline, rim, radius, expected] : cases) {
    SCOPED_TRACE(testing::Message() << "a rim of " << rim.x << " at " << rim.z);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = MakeTurned(outline);
    const Array<int> ends{part.Call(slot::CreateReference, EdgeAt(body, rim), 0)};
    part.Call(slot::RelationSetValue, part.Call(slot::CreateRelation, RelationTypeRadius, ends), radius);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
    // The result is compared as a whole with a body turned from the expected outline, which is
    // stricter than a volume: the faces and edges have to agree as well.
    EXPECT_EQ(Dump(MakeTurned(expected)), Dump(body));
  }
}

// Its chamfer goes along only where nothing else is told of its rims.
TEST(HoldingRelations, KeepWhatIsToldOfTheRimsOfADraftedBossWithAChamfer) {
  // The foot and the top are free, while the rim between draft and chamfer is at radius 9 and
  // height 40. The chamfer rises at 45 degrees from there, so a top of 42 has radius 7 and one of
  // 43 has radius 6.
  const auto make = [](double foot, double top) {
    return MakeTurned({{40, 0}, {40, 20}, {foot, 20}, {9, 40}, {49 - top, top}});
  };
  const struct {
    RelationType told;
    bool isFootChanged;
  } cases[] = {{RelationTypeRadius, true}, {RelationTypeRadius, false}, {RelationTypeDistance, true}};
  for (const auto& [told, isFootChanged] : cases) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = make(10, 42);
    // Tells either the radius of a rim or its height above the bottom. The distance needs a second
    // end, which is the face found at the origin.
    const auto tell = [&](RelationType type, const Vec3& rim) {
      Array<int> ends{part.Call(slot::CreateReference, EdgeAt(body, rim), 0)};
      if (type == RelationTypeDistance) ends.Add(part.Call(slot::CreateReference, FaceAt(body, {}), 0));
      return part.Call(slot::CreateRelation, type, ends);
    };
    // Told but not changed: this is the relation that has to survive the edit. It speaks of the
    // rim at which the draft and the chamfer meet.
    tell(told, {9, 0, 40});
    if (isFootChanged) {
      part.Call(slot::RelationSetValue, tell(RelationTypeRadius, {10, 0, 20}), 11);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
    } else {
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, Array<int>{TopFace(body)}, Array<double>{1}, 0));
    }
    // When the foot gets 11, the told rim stays and the draft gets steeper or flatter for it,
    // rather than that the whole boss widens. When the top is offset by 1, the chamfer runs on at
    // its slope to 43 and its lower rim does not move.
    EXPECT_NEAR(Volume(isFootChanged ? make(11, 42) : make(10, 43)), Volume(body), 1e-4) << told;
  }
}

// Whichever of its rims is driven, whether it ends in a chamfer or a fillet, and also where the host locks half angles.
TEST(HoldingRelations, KeepTheDraftOfABossWhoseRimIsDriven) {
  // The fillet of radius 2 takes 2 * tan(45° - a / 2) off the top, where a is the draft with the
  // tangent 0.05. This is about 1.90, so the rim of the top lies at about 7.10 instead of 9.
  const double lip = 9 - 2 * std::tan(kPi / 4 - std::atan(0.05) / 2);  // of the fillet
  const auto make = [](double foot, bool isRound) {
    if (!isRound) return MakeTurned({{40, 0}, {40, 20}, {foot, 20}, {foot - 1, 40}, {foot - 3, 42}});
    const int body = MakeTurned({{40, 0}, {40, 20}, {foot, 20}, {foot - 1, 40}});
    EXPECT_TRUE(RoundEdges(body, {{foot - 1, 0, 40}}, 2));
    return body;
  };
  // The rims are places on the boss before the edit: the foot, the upper end of the draft, and
  // with the fillet the rim that it leaves on the top.
  const struct {
    Vec3 rim;
    bool isRound;
  } cases[] = {{{10, 0, 20}, false}, {{9, 0, 40}, false}, {{10, 0, 20}, true}, {{lip, 0, 40}, true}};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isLocked : {false, true}) {
      for (const auto& [rim, isRound] : cases) {
        Hosted hosted;
        InteractionHandle& part = hosted.part;
        const int body = make(10, isRound);
        part.Call(slot::SetConfigureAlgorithm, algorithm);
        part.Call(slot::SetLockConeHalfAngle, isLocked);
        const Array<int> ends{part.Call(slot::CreateReference, EdgeAt(body, rim), 0)};
        const int size = part.Call(slot::CreateRelation, RelationTypeRadius, ends);
        part.Call(slot::OperationSetDragRelationValue, size);
        ASSERT_TRUE(part.Call(slot::OperationConfigure));
        part.Call(slot::OperationStart);
        // Each rim is driven to 2 more than it has. Whichever it is, the foot has to end at 12
        // with draft and chamfer or fillet unchanged, so one expected body serves all rows.
        part.Call(slot::OperationStepDragRelationValue, size, rim.x + 2);
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
        EXPECT_NEAR(Volume(make(12, isRound)), Volume(body), 1e-4) << "a rim of " << rim.x;
      }
    }
  }
}

// One flank moves along the axis, and the other one stays.
TEST(HoldingRelations, GiveAGrooveAnotherDepthWhereOneOfItsRimsIsTold) {
  // A groove with two flanks of 45 degrees, 5 deep and 10 high, in a shaft of radius 20 and length
  // 50.
  HeldEdit edit([] { return MakeTurned({{20, 0}, {20, 20}, {15, 25}, {20, 30}, {20, 50}}); });
  InteractionHandle& part = edit.part;
  const auto tell = [&](const Vec3& rim) {
    const int reference = part.Call(slot::CreateReference, EdgeAt(edit.body, rim), 0);
    return part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{reference});
  };
  // Tells that the lower rim has the radius of the shaft. It is not changed and must hold after
  // the update.
  tell({20, 0, 20});
  part.Call(slot::RelationSetValue, tell({15, 0, 25}), 14.0);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
  // With a bottom radius of 14 each flank is 6 high, so the groove takes 12 of the length and
  // leaves 38 to the shaft. The groove had 10 before, and the 2 more come from the flank that
  // moved along the axis.
  EXPECT_NEAR(kPi * 400 * 38 + 2 * Frustum(20, 14, 6), Volume(edit.body), 1e-6);
}

// On the way there the cone must not turn inside out.
TEST(HoldingRelations, GiveATaperOtherDiametersAndAnotherLengthAtOnce) {
  // A taper from radius 75.1 to 66 over a height of 17.7 on a broad foot plate. It gets the radii
  // 83.65 and 80.45 and a height of 26.1 in a single update.
  HeldEdit edit([] { return MakeTurned({{300, 0}, {300, 20}, {75.1, 20}, {66, 37.7}}); });
  InteractionHandle& part = edit.part;
  // Makes the relation and sets its value without solving. All four values are told before the
  // update, which also means that the places are looked up on the body as it was built.
  const auto tell = [&](RelationType type, const Array<int>& ends, double value) {
    Array<int> references;
    for (const int end : ends) references.Add(part.Call(slot::CreateReference, end, 0));
    part.Call(slot::RelationSetValue, part.Call(slot::CreateRelation, type, references), value);
  };
  const int foot = FaceAt(edit.body, {200, 0, 20});
  tell(RelationTypeDistance, {FaceAt(edit.body, {}), foot}, 20);
  tell(RelationTypeDistance, {foot, FaceAt(edit.body, {0, 0, 37.7})}, 26.1);
  tell(RelationTypeRadius, {EdgeAt(edit.body, {75.1, 0, 20})}, 83.65);
  // Here the order of changes matters to the solver: the new upper radius of 80.45 is larger than
  // the old lower one of 75.1. With the upper rim changed alone the taper would lean the other
  // way.
  tell(RelationTypeRadius, {EdgeAt(edit.body, {66, 0, 37.7})}, 80.45);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
  EXPECT_NEAR(kPi * 300 * 300 * 20 + Frustum(83.65, 80.45, 26.1), Volume(edit.body), 1e-3);
}

// Its radius stays. That its sides tip until it is as broad as asked is no answer.
TEST(HoldingRelations, DoNotTipTheSidesOfARoundCorner) {
  // The corner has a radius of 8, so it begins at (8, 0) on the front and ends at (0, 8) on the
  // left side. The distances told are from its beginning to its end, and to the upper edge of the
  // left side.
  const Vec3 begin{8, 0, 10};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const Vec3& other : {Vec3{0, 8, 10}, Vec3{0, 30, 20}}) {
      HeldEdit edit([] {
        const int body = MakeBlock();
        EXPECT_TRUE(RoundEdges(body, {{0, 0, 10}}, 8));
        return body;
      });
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      LookAsTheGuideSays(part);
      const double before = Volume(edit.body);
      Array<int> ends;
      for (const Vec3& place : {begin, other}) {
        ends.Add(part.Call(slot::CreateReference, EdgeAt(edit.body, place), 0));
      }
      const int size = part.Call(slot::CreateRelation, RelationTypeDistance, ends);
      // To be 2 further apart, the edges would need another radius or tipped sides. Both are
      // unwanted, so the update must not report a change and the volume must stay.
      part.Call(slot::RelationSetValue, size, part.Call(slot::RelationGetValue, size) + 2);
      EXPECT_NE(UpdateStatusModelChanged, part.Call(slot::Update));
      EXPECT_NEAR(before, Volume(edit.body), 1e-6);
    }
  }
}

// Nor is it one where the host holds all of a distance and a part of it, and has one of them changed.
TEST(HoldingRelations, DoNotTipTheSidesOfRoundCornersWhereTooMuchIsTold) {
  // With corners of 8 the front and back edges are 100 - 16 = 84 long, while the sides are 100
  // apart. One of these sizes follows from the other as long as the radii stay.
  const std::vector<Vec3> front = {{50, 0, 20}}, back = {{50, 60, 20}}, apart = {{0, 30, 20}, {100, 30, 20}};
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // In each pair the first size is held and the second is asked to be 3 more. With the sides
    // kept 100 apart, an edge of 87 would need other corners. With the front edge kept at 84, a
    // back edge of 87 would need sides that are not parallel.
    for (const auto& [held, changed] : {std::pair(front, apart), {apart, front}, {front, back}}) {
      for (const bool isDriven : {false, true}) {
        HeldEdit edit([] {
          const int body = MakeBlock();
          EXPECT_TRUE(RoundEdges(body, {{0, 0, 10}, {100, 0, 10}, {0, 60, 10}, {100, 60, 10}}, 8));
          return body;
        });
        InteractionHandle& part = edit.part;
        part.Call(slot::SetConfigureAlgorithm, algorithm);
        LookAsTheGuideSays(part);
        const double before = Volume(edit.body);
        // After the loop this is the relation made last, so it is the one to change; the first of
        // the two is merely held.
        int size = 0;
        for (const auto& places : {held, changed}) {
          Array<int> ends;
          for (const Vec3& place : places) ends.Add(part.Call(slot::CreateReference, EdgeAt(edit.body, place), 0));
          size = part.Call(slot::CreateRelation, places.size() == 1 ? RelationTypeLength : RelationTypeDistance, ends);
        }
        const double value = part.Call(slot::RelationGetValue, size) + 3;
        if (isDriven) {
          part.Call(slot::OperationSetDragRelationValue, size);
          // The configure may refuse already, and then there is nothing to step. The update is
          // called in both cases and must not report a change.
          if (edit.Configure()) part.Call(slot::OperationStepDragRelationValue, size, value);
          EXPECT_NE(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
        } else {
          part.Call(slot::RelationSetValue, size, value);
          EXPECT_NE(UpdateStatusModelChanged, part.Call(slot::Update));
        }
        EXPECT_NEAR(before, Volume(edit.body), 1e-6);
      }
    }
  }
}

// The fillet at whose edge the height is told rests on a side that the corner touches, too: that says nothing of it.
TEST(HoldingRelations, ChangeAHeightThatIsToldFromARoundCorner) {
  for (const auto algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HeldEdit edit([] {
      // The upright corner at (100, 0) is rounded first, with 8, and then the upper front edge
      // with 4. The fillet of 4 starts at the front side, where the corner ends as well.
      const int body = MakeBlock();
      EXPECT_TRUE(RoundEdges(body, {{100, 0, 10}}, 8));
      EXPECT_TRUE(RoundEdges(body, {{50, 0, 20}}, 4));
      return body;
    });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    LookAsTheGuideSays(part);
    // A point on the arc of 8 half way round, about 2.34 from both sides. It serves to find the
    // arc at the bottom of the corner.
    const double off = 8 * (1 - std::sqrt(0.5));
    const int corner = part.Call(slot::CreateReference, EdgeAt(edit.body, {100 - off, off, 0}), 0);
    const int top = part.Call(slot::CreateReference, EdgeAt(edit.body, {50, 4, 20}), 0);
    part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{corner});
    // Counted from the centre of the arc at (92, 8, 0) to the upper edge of the fillet at y = 4
    // and z = 20. That is 4 across and 20 up, hence the value checked below.
    const int size = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{corner, top});
    ASSERT_NEAR(std::hypot(4, 20), part.Call(slot::RelationGetValue, size), 1e-9);
    // The new value is that of 23 up with the same 4 across. So the height alone has to change,
    // and the top is looked for at z = 23.
    part.Call(slot::RelationSetValue, size, std::hypot(4, 23));
    ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
    EXPECT_TRUE(FaceAt(edit.body, {50, 30, 23}));
  }
}

// The distance is from the foot of the fillet at z = 16 to the bottom edge. Raising the top raises
// the foot with it, unless the bottom follows.
TEST(HoldingRelations, HoldAtTheFootOfAFilletOrNothingMoves) {
  for (const double step : {1e-6, 1.0}) {
    HeldEdit edit([] { return MakeFilletBlock(4); });
    Array<int> edges;
    for (const double z : {16.0, 0.0}) {
      edges.Add(edit.part.Call(slot::CreateReference, EdgeAt(edit.body, {100, 30, z}), 0));
    }
    const int distance = edit.part.Call(slot::CreateRelation, RelationTypeDistance, edges);
    const std::string before = Dump(edit.body);
    ASSERT_TRUE(edit.StartDrag({50, 30, 20}, {0, 0, 1}));
    if (edit.StepTo({0, 0, step}) != UpdateStatusModelChanged) {
      EXPECT_EQ(before, Dump(edit.body)) << step;
    }
    // Asked in both outcomes: after a change the distance must have been kept, and without one it
    // must not have been lost.
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, distance)) << step;
  }
}

// The angle is told about the edge between the two faces, which the change of either makes anew.
TEST(HoldingRelations, KeepTheSignOfAnglesAboutEdges) {
  // A level part at height 30 and a ramp that rises from x = 100 to height 40 at x = 60. The angle
  // is between the ramp and the level part.
  HeldEdit edit([] { return MakeProfile({{0, 0}, {120, 0}, {120, 30}, {100, 30}, {60, 40}, {0, 40}}); });
  const auto referTo = [&edit](int entity) { return edit.part.Call(slot::CreateReference, entity, 0); };
  const int edge = EdgeAt(edit.body, {100, 30, 30});
  // The edge is the third reference and gives the angle its sign. It must go on serving this
  // purpose when the drag moves the level face and the edge is made anew.
  const int angle = edit.part.Call(slot::CreateRelation, RelationTypePlanarAngle,
                                   Array<int>{edit.At({80, 30, 35}), edit.At({110, 30, 30}), referTo(edge)});
  EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, angle));
  ASSERT_TRUE(edit.StartDrag({110, 30, 30}, {0, 0, 1}));
  // The steps go from tiny over up to down. After each one the angle is asked again, as a flipped
  // sign would appear only once the edge has been made anew.
  for (const double height : {1e-6, 1.0, -4.0}) {
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, height}));
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, angle)) << height;
  }
}

// Not about where the part has its origin.
TEST(HoldingRelations, TurnOtherPartsWhereTheyStand) {
  // One plate is placed twice, at x = 0 and x = 200. The sides are related so that turning the
  // first instance has to turn the second one as well.
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int plate = MakePlate({}), side = FaceAt(plate, {100, 30, 10});
  int instances[2], sides[2];
  for (const int i : {0, 1}) {
    Double4x4 placement;
    placement.m[0][3] = 200 * i;
    instances[i] = part.Call(slot::CreateInstance, plate, placement);
    sides[i] = part.Call(slot::CreateReference, side, instances[i]);
    // With this behaviour a reference stands for the position of its instance. The edit moves the
    // instances and leaves the shape of the plate, which both share, as it is.
    part.Call(slot::ReferenceSetBehaviour, sides[i], ReferenceBehaviourPositioning);
  }
  part.Call(slot::CreateRelation, RelationTypeParallel, Array<int>{sides[0], sides[1]});
  part.Call(slot::AddSelectedReference, sides[0]);
  // The rotation axis goes through the middle of the first plate. A second plate that turned about
  // the same line or about its own origin would leave its place.
  const double middle[] = {50, 30, 0}, up[] = {0, 0, 1};
  part.Call(slot::OperationSetDragRotate, middle, up);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  for (const double angle : {1e-6, 0.3, -2.0}) {
    SCOPED_TRACE(angle);
    part.Call(slot::OperationStepDragRotate, angle);
    ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    Double4x4 other;
    part.Call(slot::InstanceGetTransform, instances[1], other);
    EXPECT_NEAR(std::sin(angle), other.m[1][0], 1e-9);
    // The middle of the plate, (50, 30), is taken through the new placement. It must still be at
    // (250, 30), so the second instance turned by the same angle about its own middle.
    EXPECT_NEAR(250, other.m[0][0] * 50 + other.m[0][1] * 30 + other.m[0][3], 1e-6);
    EXPECT_NEAR(30, other.m[1][0] * 50 + other.m[1][1] * 30 + other.m[1][3], 1e-6);
  }
}

// A distance takes the holes along as they are, and a fillet grows between faces that stay.
TEST(HoldingRelations, ChangeOnlyWhatTheyMustWhenTheyAreDriven) {
  // The fillet has its axis at (97, 17) for a radius of 3, and the point lies on it at 45 degrees.
  // With top and right it gives the three faces that the second row relates.
  const Vec3 top{50, 30, 20}, right{100, 30, 10}, fillet{97 + 3 * std::sqrt(0.5), 30, 17 + 3 * std::sqrt(0.5)};
  const struct {
    const char* what;
    int (*make)();
    std::vector<HeldRelation> held;  // the last is driven
    // For the holes the distance counts from wall to wall, from 35 to 65, so 30 becomes 31 by
    // moving them. The two holes keep 2 * 20π * 25 = 1000π. The fillet takes 60 * r² * (1 - π / 4)
    // off the edge, with r² = 16 after the change.
    double value;
    double volume;
  } cases[] = {
      {"holes",
       [] {
         return MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}});
       },
       {{RelationTypeDistance, {{35, 30, 10}, {65, 30, 10}}}},
       31,
       120000 - 1000 * kPi},
      {"fillet",
       [] { return MakeFilletBlock(3); },
       {{RelationTypeTangent, {fillet, top}}, {RelationTypeTangent, {fillet, right}}, {RelationTypeRadius, {fillet}}},
       4,
       120000 - 60 * 16 * (1 - kPi / 4)},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    HeldEdit edit(c.make);
    // Ends as the relation made last, which the table defines as the driven one. The earlier ones
    // are held.
    int driven = 0;
    for (const HeldRelation& held : c.held) driven = edit.Relate(held);
    edit.part.Call(slot::OperationSetDragRelationValue, driven);
    ASSERT_TRUE(edit.Configure()) << edit.part.Result();
    edit.part.Call(slot::OperationStepDragRelationValue, driven, c.value);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    EXPECT_NEAR(c.volume, Volume(edit.body), 1e-4);
    // The neighbours of the fillet, and the same faces in the row with the holes, must still be
    // where they were: neither may give way for the new value.
    for (const Vec3& place : {top, right}) EXPECT_NE(0, FaceAt(edit.body, place));
  }
}

// The second instance is turned by 30 degrees about z, and shifted sideways and 5 up. A mate
// between two upright sides asks for turning about z and for moving in the level, but for nothing
// in height.
TEST(HoldingRelations, LeavePlacedPartsInTheirLevel) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int plate = MakePlate({});
  const double angle = kPi / 6;
  int instances[2], sides[2];
  for (const int i : {0, 1}) {
    Double4x4 placement;
    if (i == 1) {
      placement.m[0][0] = placement.m[1][1] = std::cos(angle);
      placement.m[1][0] = std::sin(angle), placement.m[0][1] = -std::sin(angle);
      placement.m[0][3] = 200, placement.m[1][3] = 10, placement.m[2][3] = 5;
    }
    instances[i] = part.Call(slot::CreateInstance, plate, placement);
    // The right side of the first plate and the left side of the second one, each looked up on the
    // shared plate in its own coordinates. The instance says which of the two plates is meant.
    sides[i] = part.Call(slot::CreateReference, FaceAt(plate, {i == 0 ? 100.0 : 0.0, 30, 10}), instances[i]);
    part.Call(slot::ReferenceSetBehaviour, sides[i], ReferenceBehaviourPositioning);
  }
  const int mate = part.Call(slot::CreateRelation, RelationTypeCoPlanar, Array<int>{sides[0], sides[1]});
  part.Call(slot::OperationSetNewRelation, mate);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  for (const int i : {0, 1}) {
    Double4x4 now;
    part.Call(slot::InstanceGetTransform, instances[i], now);
    EXPECT_NEAR(1, now.m[2][2], 1e-12);
    // Both instances share the turn: each ends at 15 degrees, the first one turned forwards and
    // the second one back. The heights of 0 and 5 remain, and the unchanged entry of z shows that
    // neither was tipped.
    EXPECT_NEAR(std::sin(angle / 2), now.m[1][0], 1e-9);
    EXPECT_NEAR(5 * i, now.m[2][3], 1e-9);
  }
}

// The second algorithm alone keeps such a distance.
TEST(HoldingRelations, KeepOffsetsWithTheSecondAlgorithm) {
  // Top and bottom are 20 apart and the top is dragged. The bottom has to be found at exactly the
  // way of the drag.
  HeldEdit edit;
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  edit.Relate({RelationTypeOffset, {{50, 30, 20}, {50, 30, 0}}});
  ASSERT_TRUE(edit.StartDrag({50, 30, 20}, {0, 0, 1}));
  // The last way of -30 is more than the block is high: the top ends at -10, below where the
  // bottom was, and the bottom at -30. The total is reached from +5 in a single step.
  for (const double way : {1e-6, 5.0, -30.0}) {
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, way})) << way;
    EXPECT_NEAR(120000, Volume(edit.body), 1e-5) << way;
    EXPECT_NE(0, FaceAt(edit.body, {50, 30, way})) << way;
  }
}

// Below zero the face goes to the other side, where the distance counts from zero again.
TEST(HoldingRelations, KeepTheSideToWhichADistanceWasDriven) {
  // The tops are at 30 and 34, and the lower one is fixed. Driving the distance below zero brings
  // the other one under it.
  HeldEdit edit([] { return MakePlate({.bosses = {{30, 30, 20, 20, 10}, {70, 30, 20, 20, 14}}}); });
  edit.Relate({RelationTypeFixed, {{30, 30, 30}}});
  const int distance = edit.Relate({RelationTypeDistance, {{30, 30, 30}, {70, 30, 34}}});
  edit.part.Call(slot::DragRelationValueStart, distance);
  // Within one drag the values go on counting on the side where it began: -1 leads to 29 and -2 to
  // 28. The relation itself tells the distance without a sign, 1 and then 2.
  for (const double value : {-1.0, -2.0}) {
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::DragRelationValue, value));
    EXPECT_NE(0, FaceAt(edit.body, {70, 30, 30 + value}));
    EXPECT_EQ(-value, edit.part.Call(slot::RelationGetValue, distance));
  }
  edit.part.Call(slot::DragRelationValueEnd);
  EXPECT_TRUE(edit.part.Call(slot::DebugIsObjectSatisfied, distance));
  edit.part.Call(slot::OperationSetDragRelationValue, distance);
  ASSERT_TRUE(edit.Configure()) << edit.part.Result();
  // A new operation counts from the side where the face is now. It lies at 28, so -2 leads across
  // to 32, not further down.
  edit.part.Call(slot::OperationStepDragRelationValue, distance, -2.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  EXPECT_NE(0, FaceAt(edit.body, {70, 30, 32}));
  EXPECT_EQ(2, edit.part.Call(slot::RelationGetValue, distance));
  edit.part.Call(slot::OperationAbort);
  // The abort returned the face to 28. Updating twice must leave it there, as a stored sign would
  // send it across with each update.
  for (int i = 0; i < 2; ++i) {
    edit.part.Call(slot::Update);
    EXPECT_NE(0, FaceAt(edit.body, {70, 30, 28}));
    EXPECT_EQ(2, edit.part.Call(slot::RelationGetValue, distance));
  }
}

// With a side, the sign of an offset says something.
TEST(HoldingRelations, KeepTheSignOfAnOffsetWithASide) {
  // The offset gets a half space for its first end, once positive and once negative. It then reads
  // -6 after being driven there, where an offset without a side reads the positive distance.
  for (const auto side : {ReferenceHalfSpaceTypePositive, ReferenceHalfSpaceTypeNegative}) {
    HeldEdit edit([] { return MakePlate({.bosses = {{30, 30, 10, 10, 10}}}); });
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    edit.Relate({RelationTypeFixed, {{50, 5, 20}}});
    const int offset = edit.Relate({RelationTypeOffset, {{50, 5, 20}, {30, 30, 30}}});
    edit.part.Call(slot::RelationSetReferenceHalfSpace, offset, edit.part.Call(slot::RelationGetReference, offset, 0),
                   side);
    edit.part.Call(slot::DragRelationValueStart, offset);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::DragRelationValue, -6.0));
    edit.part.Call(slot::DragRelationValueEnd);
    EXPECT_EQ(-6, edit.part.Call(slot::RelationGetValue, offset));
    // The volume after the drag is the measure. An update must find the value of -6 satisfied and
    // must not move the top of the boss again.
    const double volume = Volume(edit.body);
    edit.part.Call(slot::Update);
    EXPECT_NEAR(volume, Volume(edit.body), 1e-5) << side;
  }
}

// What a distance is driven between is still there afterwards.
TEST(HoldingRelations, LoseNoEndThatIsDriven) {
  // Both rows ask for a value at which one of the ends would vanish. In the first the wall at x =
  // 45 would go to 65, which lies inside the boss from 63 to 77. In the second the top would fall
  // onto the bottom.
  const struct {
    const char* what;
    int (*make)();
    Vec3 first, second;
    double value;
  } cases[] = {
      {"a side that the next boss would swallow",
       [] {
         return MakePlate({.bosses = {{20, 30, 10, 10, 10}, {50, 30, 10, 10, 10}, {70, 30, 14, 20, 15}}});
       },
       {15, 30, 25},
       {45, 30, 25},
       50},
      {"a plate without thickness", MakeWhole, {50, 30, 20}, {50, 30, 0}, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    HeldEdit edit(c.make);
    edit.Relate({RelationTypeFixed, {c.first}});
    const int distance = edit.Relate({RelationTypeDistance, {c.first, c.second}});
    const double value = edit.part.Call(slot::RelationGetValue, distance);
    const std::string before = Dump(edit.body);
    edit.part.Call(slot::DragRelationValueStart, distance);
    // The refusal is reported as solved without a change. The body stays, and the relation goes
    // back to the value it had before the drag, so no later update brings the refused one about.
    EXPECT_EQ(UpdateStatusSolvedWithoutChange, edit.part.Call(slot::DragRelationValue, c.value));
    edit.part.Call(slot::DragRelationValueEnd);
    EXPECT_EQ(before, Dump(edit.body));
    EXPECT_EQ(value, edit.part.Call(slot::RelationGetValue, distance));
  }

  // Two walls of the boss that meet at a right angle cannot become parallel without one of them
  // being lost. This is refused in the configure, before anything can be stepped.
  HeldEdit edit(MakeBossed);
  const std::string before = Dump(edit.body);
  edit.part.Call(slot::OperationSetNewRelation, edit.Relate({RelationTypeParallel, {{40, 30, 25}, {30, 40, 25}}}));
  EXPECT_FALSE(edit.Configure());
  EXPECT_EQ(before, Dump(edit.body));
}

// A value that was refused waits. It takes no boss off when another one is dragged.
TEST(HoldingRelations, LoseNoEndToAValueThatWasRefused) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // The round boss has its wall at 45 and the other boss begins at 75, so they are 30 apart. A
    // distance of 60 is more than the update accepts here.
    HeldEdit edit([] { return MakePlate({.roundBosses = {{40, 30, 5, 8}}, .bosses = {{80, 30, 10, 10, 12}}}); });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const double before = Volume(edit.body);
    const int distance = edit.Relate({RelationTypeDistance, {{45, 30, 24}, {75, 30, 25}}});
    // Unlike the drag of a value, setting it leaves it with the relation after the refusal. The
    // drag below has to cope with a relation that is not satisfied.
    edit.part.Call(slot::RelationSetValue, distance, 60.0);
    EXPECT_EQ(UpdateStatusSolvedWithoutChange, edit.part.Call(slot::Update));
    ASSERT_TRUE(edit.StartDrag({45, 30, 24}, {1, 0, 0}));
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({2, 0, 0}));
    // The round boss moves by 2 as it is, so nothing is gained or lost. Had the waiting value been
    // applied to the second boss, the volume could not be the same.
    EXPECT_NEAR(before, Volume(edit.body), 1e-6) << algorithm;
  }
}

// Nor does it turn into one that the next edit brings about.
TEST(HoldingRelations, KeepAValueThatWasRefused) {
  // A width of -30 is refused and waits. Edits of the top must neither bring it about nor change
  // the value that was set.
  HeldEdit edit([] { return MakeBlock(); });
  const int width = edit.Relate({RelationTypeDistance, {{0, 30, 10}, {100, 30, 10}}});
  edit.part.Call(slot::RelationSetValue, width, -30.0);
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, edit.part.Call(slot::Update));
  // Each run offsets the top by 1, and the number is the height that results. The width is still
  // 100 in both, while the relation goes on reading -30.
  for (const double height : {21, 22}) {
    EXPECT_EQ(UpdateStatusModelChanged,
              edit.part.Call(slot::OffsetFaces, Array<int>{TopFace(edit.body)}, Array<double>{1.0}, 0));
    EXPECT_EQ(-30, edit.part.Call(slot::RelationGetValue, width));
    EXPECT_NEAR(100 * 60 * height, Volume(edit.body), 1e-6);
  }
}

// A side that leans against the end of its part has nothing left there, nor has the flat of a round bar that is to
// touch it.
TEST(HoldingRelations, LoseNoEndThatIsSet) {
  // Tells two angles and gives both a new value at once, without solving. The update in the loop
  // below has to cope with them together.
  const std::function<void(HeldEdit&)> lean = [](HeldEdit& edit) {
    const int slope = edit.Relate({RelationTypeAngle, {{40, 30, 40}, {0, 30, 20}}});
    const int side = edit.Relate({RelationTypeAngle, {{90, 30, 20}, {50, 60, 20}}});
    edit.part.Call(slot::RelationSetValue, slope, 2.5);
    edit.part.Call(slot::RelationSetValue, side, 0.7);
  };
  // No value is set here; the relation itself does not hold yet and the update is asked to bring
  // it about.
  const std::function<void(HeldEdit&)> touch = [](HeldEdit& edit) {
    edit.Relate({RelationTypeTangent, {{16, 0, -20}, {-20, 0, -20}}});
  };
  const std::pair<int (*)(), std::function<void(HeldEdit&)>> cases[] = {
      {[] {
         return MakeProfile({{0, 0}, {100, 0}, {80, 40}, {0, 40}});
       },
       lean},
      {MakeFlattenedBar, touch},
  };
  for (const auto& [make, relate] : cases) {
    HeldEdit edit(make);
    // Taken before the relations are made, so the comparison covers making them and setting their
    // values as well as the update.
    const std::string before = Dump(edit.body);
    relate(edit);
    EXPECT_EQ(UpdateStatusSolvedWithoutChange, edit.part.Call(slot::Update));
    EXPECT_EQ(before, Dump(edit.body));
  }
}

// The top would have to follow the corner that is held above the bottom. The second algorithm counts what an end leans
// on for the edit alone that makes the relation.
TEST(HoldingRelations, LetSupportsOfAVirtualVertexStay) {
  // The corner where top, end and back meet is held 20 above the bottom. The rows differ in what
  // is said of the top, on which this corner leans: whether it may move for the distance.
  const struct {
    RelationEndBehaviourType top;
    UpdateStatus expected;
  } cases[] = {
      {RelationEndBehaviourTypeMoving, UpdateStatusModelChanged},
      {RelationEndBehaviourTypePotentiallyFixed, UpdateStatusNotSolved},
      {RelationEndBehaviourTypeFixed, UpdateStatusNotSolved},
  };
  for (const auto& c : cases) {
    HeldEdit edit;
    InteractionHandle& part = edit.part;
    const double corner[] = {100, 60, 20};
    const int top = edit.At({50, 30, 20});
    const Array<int> planes = {top, edit.At({100, 30, 10}), edit.At({50, 60, 10})};
    // The corner is made of the three planes and is not a vertex of the body. Its point has a tag
    // of its own, which is what the distance refers to.
    const int vertex = part.Call(slot::CreateVirtualVertex, planes, corner);
    const int point =
        part.Call(slot::CreateReference, part.Call(slot::VirtualVertexGetVirtualPointEntityTag, vertex), 0);
    const int height = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{point, edit.At({50, 30, 0})});
    // Says for the end at the corner that it leans on the top, and how the top behaves. The other
    // two planes are left out, since they do not decide the height.
    part.Call(slot::RelationSetEndData, height, point, Array<int>{}, Array<int>{top},
              Array<RelationEndBehaviourType>{c.top});
    ASSERT_TRUE(edit.StartDrag({50, 30, 0}, {0, 0, -5})) << part.Result();
    // The second algorithm takes the end data into account just for the edit that makes the
    // relation. Here another edit follows, so the top is free to move whatever the row says.
    const UpdateStatus expected = IsSecondAlgorithmTested() ? UpdateStatusModelChanged : c.expected;
    EXPECT_EQ(expected, edit.StepTo({0, 0, -5})) << c.top;
    // Either the top has followed the bottom by 5 to 15, or the drag was refused and the top is
    // still at 20.
    EXPECT_NE(0, FaceAt(edit.body, {50, 30, expected == UpdateStatusModelChanged ? 15.0 : 20.0})) << c.top;
  }
}

// The corner is not held any more, and still is where its faces meet.
TEST(HoldingRelations, LeaveAVirtualVertexOnItsFacesWhenLetGo) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HeldEdit edit;
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    const double corner[] = {100, 60, 20};
    const Array<int> planes = {edit.At({50, 30, 20}), edit.At({100, 30, 10}), edit.At({50, 60, 10})};
    const int vertex = part.Call(slot::CreateVirtualVertex, planes, corner);
    const int point =
        part.Call(slot::CreateReference, part.Call(slot::VirtualVertexGetVirtualPointEntityTag, vertex), 0);
    // This distance from the corner to the left side would hinder the drag of the right end, or
    // make the left side follow. It is let go below.
    const int width = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{point, edit.At({0, 30, 10})});
    edit.Select(FaceAt(edit.body, {100, 30, 10}));
    const double origin[] = {0, 0, 0}, along[] = {1, 0, 0};
    part.Call(slot::OperationSetDragLinear, origin, along, origin);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    // The first configure is there so that the distance has found data whose state can be changed.
    // The configure after it then takes the relaxed state into account.
    part.Call(slot::FoundDataSetState, part.Call(slot::ObjectGetFoundData, width), FoundDataStateRelax);
    ASSERT_TRUE(edit.Configure()) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({3, 0, 0}));
    VOVERAD019::GeometryDefinition place;
    BXUtils().EntityGetGeometryDefinition(part.Call(slot::ReferenceGetEntity, point), place);
    // The corner was made at x = 100, and the end moved by 3. The point has to be where the three
    // faces meet now, although nothing held it there during the drag.
    EXPECT_NEAR(103, place.position.x, 1e-9) << algorithm;
  }
}

// A hole in the plane is dragged out of it.
TEST(HoldingRelations, HoldAPlaneOfSymmetry) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isFixed : {false, true}) {
      HostedFind host;
      InteractionHandle& part = host.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      // The wall of the pocket at x = 50 is the plane of symmetry. Two holes lie at 20 and 80,
      // mirrored about it, and the third has its centre in the plane.
      const int body = MakePlate({.holes = {{20, 45, 5}, {80, 45, 5}, {50, 45, 5}}, .pockets = {{60, 20, 20, 10, 5}}});
      const int wall = part.Call(slot::CreateReference, FaceAt(body, {50, 20, 17}), 0);
      if (isFixed) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{wall});
      part.Call(slot::SetSymmetryPlanes, Array<int>{wall});
      host.LookFor({{GeometricFindRelationshipTypeSymmetric, GeometricFindLevelAll},
                    {GeometricFindRelationshipTypeSameShape, GeometricFindLevelAll}});
      part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(body, {55, 45, 10}), 0));
      ASSERT_TRUE(StartLinearDrag(part, {3, 0, 0})) << part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {3, 0, 0})) << part.Result();
      FaceAt(body, {58, 45, 10});
      // The middle hole goes from 50 to 53 in both runs. A fixed plane stays at 50 and lets the
      // hole leave it; a free one goes along with the hole to 53.
      FaceAt(body, {isFixed ? 50.0 : 53.0, 20, 17});
    }
  }
}

TEST(HoldingRelations, HoldAWallByEitherSide) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isPlate : {false, true}) {
      // The wall between top and bottom is made known once as a plate and once as an offset. Held
      // at the bottom, it must not let the top go either way.
      HostedEdit edit;
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      const int bottom = FaceAt(edit.body, {50, 30, 0}), held = part.Call(slot::CreateReference, bottom, 0);
      if (isPlate) {
        part.Call(slot::MakePlate, 1, Array<int>{edit.top}, Array<int>{bottom}, 20.0, Array<int>{}, 0);
      } else {
        part.Call(slot::MakeOffset, edit.body, Array<Array<int>>{{edit.top}}, Array<Array<int>>{{bottom}},
                  Array<double>{20}, 0);
      }
      ASSERT_EQ(ResultTypeSuccess, part.Result());
      // The top is selected and at the same time made rigid with the bottom, and the bottom is
      // fixed. Together this leaves the dragged top no way to move.
      part.Call(slot::CreateRelation, RelationTypeRigid, Array<int>{edit.Select(edit.top), held});
      part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{held});
      // The start may refuse already. If it does not, the step must. In both cases the faces are
      // looked for at 0 and 20.
      if (StartLinearDrag(part, {0, 0, 3})) {
        EXPECT_EQ(UpdateStatusNotSolved, StepLinearDrag(part, {0, 0, 3}));
      }
      for (const double z : {0, 20}) EXPECT_NE(0, FaceAt(edit.body, {50, 30, z})) << algorithm << isPlate;
    }
  }
}

// The face change knows no edges.
TEST(HoldingRelations, KeepOffsetsOfEdgesWithTheSecondAlgorithm) {
  HeldEdit edit;
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  Array<int> edges;
  // The upper edges of the right and left ends, 100 apart. The offset is between edges and not
  // between faces, so the ends can keep it only when the edges are known to the solver.
  for (const double x : {100.0, 0.0}) {
    edges.Add(edit.part.Call(slot::CreateReference, EdgeAt(edit.body, {x, 30, 20}), 0));
  }
  const int offset = edit.part.Call(slot::CreateRelation, RelationTypeOffset, edges);
  ASSERT_TRUE(edit.StartDrag({100, 30, 10}, {1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({5, 0, 0}));
  EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, offset));
  // The left end has followed by 5. The satisfied offset alone would not tell that, as it would be
  // so with nothing moved.
  EXPECT_NE(0, FaceAt(edit.body, {5, 30, 10}));
}

// The face change could keep the distance alone, but for what else holds the other face. The host may let it go.
TEST(HoldingRelations, ShowOffsetsThatOtherRelationsShare) {
  // Three faces in a row: the offset ties the top to the bottom, and the distance ties the bottom
  // to the top of the boss. Dragging the first has to reach the last.
  HeldEdit edit(MakeBossed);
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int offset = edit.Relate({RelationTypeOffset, {{90, 30, 20}, {50, 30, 0}}});
  edit.Relate({RelationTypeDistance, {{50, 30, 0}, {30, 30, 30}}});
  ASSERT_TRUE(edit.StartDrag({90, 30, 20}, {0, 0, 1}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, 5}));
  EXPECT_NE(0, FaceAt(edit.body, {30, 30, 35}));
  // The offset must have found data after the drag. This is what a host needs in order to find the
  // relation and change its state.
  EXPECT_NE(0, edit.part.Call(slot::ObjectGetFoundData, offset));
}

TEST(HoldingRelations, MoveTheEndThatNothingFixes) {
  // The step has 10 on the left and 20 on the right. With the lower face fixed the higher one
  // comes down and leaves 60000; with the higher one fixed the lower one rises and makes 120000.
  const double volumes[] = {60000, 120000};
  for (const int fixed : {0, 1}) {
    HeldEdit edit([] { return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {50, 20}, {50, 10}, {0, 10}}); });
    const Array<int> ends{edit.At({25, 30, 10}), edit.At({75, 30, 20})};
    const int relation = edit.part.Call(slot::CreateRelation, RelationTypeCoincident, ends);
    // The fixing is said of an end of this relation and not as a relation of its own. The end
    // names itself as what it leans on, so it alone must stay.
    edit.part.Call(slot::RelationSetEndData, relation, ends[fixed], Array<int>{}, Array<int>{ends[fixed]},
                   Array<RelationEndBehaviourType>{RelationEndBehaviourTypeFixed});
    edit.part.Call(slot::OperationSetNewRelation, relation);
    ASSERT_TRUE(edit.Configure());
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    EXPECT_NEAR(volumes[fixed], Volume(edit.body), 1e-4);
  }
}

// What an end leans on was said of the edit that made the relation. The first algorithm holds on to it.
TEST(HoldingRelations, TakeEdgesAlongWithTheFacesThatTheyLeanOn) {
  HeldEdit edit;
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  Array<int> edges;
  for (const double x : {100.0, 0.0}) {
    edges.Add(edit.part.Call(slot::CreateReference, EdgeAt(edit.body, {x, 30, 20}), 0));
  }
  const int distance = edit.part.Call(slot::CreateRelation, RelationTypeDistance, edges);
  constexpr auto kFixed = RelationEndBehaviourTypeFixed;
  // Says that both faces at the right edge are fixed, although the drag below moves one of them.
  // That must not hinder the later edit with the second algorithm.
  edit.part.Call(slot::RelationSetEndData, distance, edges[0], Array<int>{},
                 Array<int>{edit.At({100, 30, 10}), edit.At({50, 30, 20})},
                 Array<RelationEndBehaviourType>{kFixed, kFixed});
  ASSERT_TRUE(edit.StartDrag({100, 30, 10}, {1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({5, 0, 0}));
  EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, distance));
  // The distance of 100 between the edges is kept by the left end, which goes from 0 to 5.
  EXPECT_NE(0, FaceAt(edit.body, {5, 30, 10}));
}

// What the configure leaves out must hold all the same.
TEST(HoldingRelations, HoldUnderScalingOrNothingMoves) {
  HeldEdit edit(MakeWhole);
  // The height of 20 cannot stay while all six faces are scaled by 2 about the origin, so the
  // scaling as a whole must have no effect.
  const int height = edit.Relate({RelationTypeDistance, {{50, 30, 20}, {50, 30, 0}}});
  Array<int> faces;
  for (const Vec3& place : {Vec3{0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}, {50, 30, 0}, {50, 30, 20}}) {
    faces.Add(FaceAt(edit.body, place));
  }
  const double centre[] = {0, 0, 0};
  edit.part.Call(slot::OperationSetDragScaleValue, faces, centre, 0);
  ASSERT_TRUE(edit.Configure());
  edit.part.Call(slot::OperationStepDragScaleValue, 2.0);
  // The operation itself is in order, as its result shows. What is missing is a change, since the
  // relation would have been broken by it.
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, edit.part.Call(slot::OperationUpdate));
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
  EXPECT_NEAR(120000, Volume(edit.body), 1e-6);
  // The operation is aborted before the relation is destroyed. The scaling stays set, so it is
  // enough to configure again.
  edit.part.Call(slot::OperationAbort);
  edit.part.Call(slot::DestroyObject, height);
  ASSERT_TRUE(edit.Configure());
  edit.part.Call(slot::OperationStepDragScaleValue, 2.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  // Without the relation all three sizes double, which makes eight times 120000.
  EXPECT_NEAR(960000, Volume(edit.body), 1e-5);
}

TEST(HoldingRelations, ChangeSeveralOffsetsAtOnce) {
  // The first of the two heights is an offset or a distance and the second is always an offset, so
  // relations of different kinds are driven together as well.
  for (const RelationType first : {RelationTypeOffset, RelationTypeDistance}) {
    HeldEdit edit([] { return MakePlate({.bosses = {{30, 30, 10, 10, 10}, {70, 30, 10, 10, 10}}}); });
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    edit.Relate({RelationTypeFixed, {{50, 5, 20}}});
    const Array<int> heights = {edit.Relate({first, {{50, 5, 20}, {30, 30, 30}}}),
                                edit.Relate({RelationTypeOffset, {{50, 5, 20}, {70, 30, 30}}})};
    edit.part.Call(slot::OperationSetDragEqualRelationsValue, heights);
    ASSERT_TRUE(edit.Configure()) << edit.part.Result();
    for (const double height : {14.0, 7.0}) {
      // The value is given for one relation, and the other gets the same. Each boss covers 100, so
      // the volume grows by 200 per unit of height: 122800 at 14 and 121400 at 7.
      edit.part.Call(slot::OperationStepDragRelationValue, heights[1], height);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate)) << height;
      EXPECT_NEAR(120000 + 200 * height, Volume(edit.body), 1e-5);
    }
  }
}

TEST(HoldingRelations, ForbidNothingWhenTheyWereBrokenBefore) {
  // The relation asks two sides at a right angle to be parallel and was never satisfied. A drag of
  // the top does not make that worse, so it has to go through in full.
  HeldEdit edit(MakeWhole);
  const int broken = edit.Relate({RelationTypeParallel, {{100, 30, 10}, {50, 0, 10}}});
  ASSERT_FALSE(edit.part.Call(slot::ObjectIsSatisfied, broken));
  ASSERT_TRUE(edit.StartDrag({50, 30, 20}, {0, 0, 1}));
  for (const double step : {1e-6, 5.0}) {
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, step}));
    EXPECT_NEAR(120000 + 6000 * step, Volume(edit.body), 1e-5);
  }
}

// The radius is told by the arc at the front end of the fillet and not by its face. Driving it has
// to change the fillet all along the block.
TEST(HoldingRelations, GiveAFilletTheRadiusOfTheArcAtItsEnd) {
  HeldEdit edit([] { return MakeFilletBlock(3); });
  // A place half way round the arc: with a radius of 3 it lies 3 - 3 / √2, about 0.88, inside both
  // sides.
  const double inset = 3 - 3 / std::sqrt(2.0);
  const int arc = edit.part.Call(slot::CreateReference, EdgeAt(edit.body, {100 - inset, 0, 20 - inset}), 0);
  const int radius = edit.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{arc});
  edit.part.Call(slot::OperationSetDragRelationValue, radius);
  ASSERT_TRUE(edit.Configure());
  // A radius of 25 has no room in a block that is 20 high, so this step ends without a change. The
  // step before it comes very near the first radius, where a small difference must still count.
  const std::pair<double, UpdateStatus> steps[] = {
      {4, UpdateStatusModelChanged}, {3.000001, UpdateStatusModelChanged}, {25, UpdateStatusSolvedWithoutChange}};
  for (const auto& [value, status] : steps) {
    edit.part.Call(slot::OperationStepDragRelationValue, radius, value);
    EXPECT_EQ(status, edit.part.Call(slot::OperationUpdate)) << value;
    // After the refused step the fillet has the radius from the start of the operation and not the
    // 3.000001 of the step before. The tolerance of 1e-5 is fine enough to tell them apart, as the
    // volumes differ by about 8e-5.
    const double now = status == UpdateStatusModelChanged ? value : 3;
    EXPECT_NEAR(120000 - 60 * now * now * (1 - kPi / 4), Volume(edit.body), 1e-5) << value;
  }
}

// The rim has one radius all round, and the corner below keeps its own.
TEST(HoldingRelations, DriveAFilletWhereItTurnsACorner) {
  const double half = std::sqrt(0.5);
  HeldEdit edit(MakeWhole);
  // The order matters: the upright corner is rounded with 10 first, so that the fillet of 3 along
  // the upper rim has an arc to run round.
  ASSERT_TRUE(RoundEdges(edit.body, {{100, 0, 10}}, 10));
  ASSERT_TRUE(RoundEdges(edit.body, {{50, 0, 20}, {90 + 10 * half, 10 - 10 * half, 20}, {100, 30, 20}}, 3));
  // A place on the fillet where it runs round the corner, half way along the turn and half way up.
  // The corner has its axis at (90, 10), and the fillet turns on a ring of radius 10 minus its
  // own.
  const auto onTurn = [&](double radius) {
    const double out = (10 - radius + radius * half) * half;
    return Vec3{90 + out, 10 - out, 20 - radius + radius * half};
  };
  const int turn = edit.Relate({RelationTypeRadius, {onTurn(3)}});
  edit.part.Call(slot::OperationSetDragRelationValue, turn);
  ASSERT_TRUE(edit.Configure());
  // The radius told of this face is that of the ring, 10 - 3 = 7. Driven to 8, it leaves 10 - 8 =
  // 2 for the fillet itself, which is why the result is looked for with a radius of 2.
  edit.part.Call(slot::OperationStepDragRelationValue, turn, 8.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  EXPECT_NO_THROW(FaceAt(edit.body, onTurn(2))) << Dump(edit.body);
}

// Planes that meet have no distance, in no direction.
TEST(HoldingRelations, DoNotHoldAsADistanceOfPlanesThatMeet) {
  // Top and side stand at a right angle. The directed distance names the bottom as its direction,
  // and that must not make the relation count as satisfied either.
  HeldEdit edit(MakeWhole);
  const Vec3 top{50, 30, 20}, side{0, 30, 10}, bottom{50, 30, 0};
  for (const HeldRelation& held :
       {HeldRelation{RelationTypeDistance, {top, side}}, {RelationTypeDirectedDistance, {top, side, bottom}}}) {
    EXPECT_FALSE(edit.part.Call(slot::ObjectIsSatisfied, edit.Relate(held))) << held.type;
  }
}

// No value was told, and an update that gave them 0 would flatten the part. Nor do they hold what is dragged.
TEST(HoldingRelations, AlignNothingThatStandsAcross) {
  for (const RelationType type : {RelationTypeDistance, RelationTypeParallel}) {
    // The bottom is related to an upright wall, once the end of the block and once a wall of the
    // boss. Neither a distance nor a parallel holds between them.
    for (const Vec3& wall : {Vec3{0, 30, 10}, Vec3{40, 30, 25}}) {
      HeldEdit edit(MakeBossed);
      const std::string before = Dump(edit.body);
      edit.Relate({type, {{50, 30, 0}, wall}});
      EXPECT_NE(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << type;
      EXPECT_EQ(before, Dump(edit.body));
      // The relation is still broken here. Dragging the bottom, one of its ends, must work all the
      // same.
      ASSERT_TRUE(edit.StartDrag({50, 30, 0}, {0, 0, 1})) << type;
      EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, -5})) << type;
    }
    // The same with an edge as the second end: the lower front edge runs along x and so meets the
    // wall at x = 0 at a right angle.
    HeldEdit edit;  // an edge that runs into the wall
    const std::string before = Dump(edit.body);
    const int edge = edit.part.Call(slot::CreateReference, EdgeAt(edit.body, {50, 0, 0}), 0);
    EXPECT_NE(0, edit.part.Call(slot::CreateRelation, type, Array<int>{edit.At({0, 30, 10}), edge}));
    EXPECT_NE(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << type;
    EXPECT_EQ(before, Dump(edit.body));
  }
}

// What no update has brought about is left to the next one that is about it.
TEST(HoldingRelations, GiveNoPartAnotherShapeWhenSomethingElseIsDragged) {
  // Places on a plate with a countersunk hole at (50, 30) and a chamfered round boss at (20, 30).
  // The relations below join faces that do not satisfy them and are never updated.
  const Vec3 end{100, 30, 10}, side{50, 0, 10}, chamfer{25.25, 30, 29.25}, countersink{56, 30, 19}, wall{14, 30, 25};
  const HeldRelation cases[] = {
      {RelationTypeDistance, {end, chamfer}},       {RelationTypeTangent, {end, countersink}},
      {RelationTypeCoincident, {end, countersink}}, {RelationTypeConcentric, {wall, countersink}},
      {RelationTypeParallel, {side, chamfer}},      {RelationTypeCoPlanar, {end, {0, 30, 10}}}};
  for (const HeldRelation& held : cases) {
    // One drag is of a face that most of the relations name, the other of the wall of the boss. In
    // both the relation is broken before and must not shape anything.
    for (const Vec3& dragged : {end, wall}) {
      HeldEdit edit([] { return MakePlate({.holes = {{50, 30, 5, 2}}, .roundBosses = {{20, 30, 6, 10, 1.5}}}); });
      const double before = Volume(edit.body);
      edit.Relate(held);
      ASSERT_TRUE(edit.StartDrag(dragged, {1, 0, 0}));
      EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({2, 0, 0})) << held.type;
      // Moving the end out by 2 adds 2 * 60 * 20 = 2400 and nothing else. Moving the boss leaves
      // the volume as it was, so chamfer and countersink must have kept their sizes.
      EXPECT_NEAR(before + (dragged.x == end.x ? 2400 : 0), Volume(edit.body), 1e-4) << held.type;
    }
  }
}

// Nor has a plane one to an axis that runs into it, and an update does not tell that it has given one.
TEST(HoldingRelations, DoNotHoldAsADistanceToAnAxisThatRunsIntoAPlane) {
  HeldEdit tube(MakeTube);
  // From the top of the tube to the axis of its outer wall, counted along the normal of the
  // bottom. The axis runs through the top, so there is no distance to measure or to set.
  const int height = tube.Relate({RelationTypeDirectedDistance, {{9, 0, 20}, {10, 0, 10}, {9, 0, 0}}});
  EXPECT_FALSE(tube.part.Call(slot::ObjectIsSatisfied, height));
  tube.part.Call(slot::RelationSetValue, height, 15.0);
  EXPECT_NE(UpdateStatusModelChanged, tube.part.Call(slot::Update));
}

// The size of the fillet is asked for, and what else has it.
TEST(HoldingRelations, AreSolvedAtAFilletBeforeAnythingWasLookedFor) {
  HeldEdit edit([] { return MakeFilletBlock(3); });
  edit.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
  const double inset = 3 - 3 / std::sqrt(2.0);
  const int width = edit.Relate({RelationTypeDistance, {{100 - inset, 30, 20 - inset}, {0, 30, 10}}});
  // The value is set straight after the relation is made, with no operation before. The update has
  // to work out by itself what is found at the fillet.
  edit.part.Call(slot::RelationSetValue, width, 100.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
  EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, width));
}

// Two relations lead to one corner about which a side could tip.
TEST(HoldingRelations, AreDrivenBetweenRoundCorners) {
  HeldEdit edit([] {
    const int block = MakeBlock();
    EXPECT_TRUE(RoundEdges(block, {{0, 0, 10}, {100, 0, 10}, {0, 60, 10}, {100, 60, 10}}, 3));
    return block;
  });
  // Goes through all pairs of geometry types, so that faces which are tangent at an edge are found
  // whatever their kinds. The corners then hang together with the sides beside them.
  for (int from = 0; from < FindGeometryTypeMax; ++from) {
    for (int to = 0; to < FindGeometryTypeMax; ++to) {
      edit.part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, FindGeometryType(from),
                     FindGeometryType(to), 1);
    }
  }
  edit.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
  // Half way round a corner of radius 3 a place lies about 0.88 inside both sides. All four
  // corners can be named that way.
  const double in = 3 - 3 / std::sqrt(2.0);
  const Vec3 side{100, 30, 10}, near{100 - in, in, 10}, far{100 - in, 60 - in, 10};
  // Both corners lie at the end x = 100. One relation is the angle between them, the next makes
  // the farther one rigid with the end, so the end and its corners are tied twice over when the
  // width is driven.
  edit.Relate({RelationTypeAngle, {near, far}});
  edit.Relate({RelationTypeRigid, {far, side}});
  const int width = edit.Relate({RelationTypeDistance, {{in, in, 10}, side}});
  edit.part.Call(slot::OperationSetDragRelationValue, width);
  ASSERT_TRUE(edit.Configure());
  edit.part.Call(slot::OperationStepDragRelationValue, width, 95.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
}

// A corner goes where its faces meet. These do not move a little towards it.
TEST(HoldingRelations, LetNoFaceGiveWayForItsCorner) {
  HeldEdit edit;
  const int corner = edit.part.Call(slot::CreateReference, VertexAt(edit.body, {100, 0, 0}), 0);
  // The corner lies on the front from the start, so the relation holds before the edit. It could
  // also be kept by a front that moves slightly, and this is what must not happen.
  edit.part.Call(slot::CreateRelation, RelationTypeTangent, Array<int>{corner, edit.At({50, 0, 10})});
  ASSERT_EQ(ResultTypeSuccess, edit.part.Result());
  const int far = VertexAt(edit.body, {0, 0, 0});
  edit.Select(FaceAt(edit.body, {100, 30, 10}));
  // The axis leans in the plane of x and z, so the end is turned out of its upright position and
  // the corner slides to another place on the front.
  const double centre[] = {0, 30, 0}, axis[] = {0.6, 0, 0.8};
  edit.part.Call(slot::OperationSetDragRotate, centre, axis);
  ASSERT_TRUE(edit.Configure());
  edit.part.Call(slot::OperationStepDragRotate, -0.025);
  ASSERT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
  // The other corner of the front, at the origin, is the witness. Were the front tipped or moved
  // towards the dragged corner, its y would no longer be zero.
  EXPECT_NEAR(0, BXUtils().VertexGetPosition(far).y, 1e-7);
}

// What is snapped to may be part of the edit already.
TEST(HoldingRelations, StillHoldAfterASnapToThem) {
  HeldEdit edit([] { return MakePlate({.bosses = {{20, 30, 20, 20, 10}, {70, 30, 20, 20, 10}}}); });
  // Both tops are at 30, so the relation holds before the drag and the second boss goes along: 13
  // each makes 130400.
  const int relation = edit.Relate({RelationTypeCoPlanar, {{20, 30, 30}, {70, 30, 30}}});
  ASSERT_TRUE(edit.StartDrag({20, 30, 30}, {0, 0, 5}));
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, 3}));
  EXPECT_NEAR(130400, Volume(edit.body), 1e-4);
  Array<SnappingConditionStatus> status;
  // The snap offers a relation that is already part of the edit. It must count as applied, and the
  // relation must not be used up by it: the next step still lifts both tops, to 15 each.
  edit.part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{relation}}, 0, &status);
  EXPECT_EQ(Array<SnappingConditionStatus>{SnappingConditionStatusApplied}, status);
  EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({0, 0, 5}));
  EXPECT_NEAR(132000, Volume(edit.body), 1e-4);
}

// The floor of what was cut out becomes one face with the top, to which the angle is.
TEST(HoldingRelations, HoldWhereAPastedPocketIsFilledAgain) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeChamferBlock(5);
  // A block of 20 by 20 by 3 is subtracted at the top, which leaves a pocket with its floor at 17.
  const int tool = part.Call(slot::CreateInstance, MakeBlock(20, 20, 3), MovedBy({40, 20, 17}));
  const int options = part.Call(slot::CreatePasteOptions);
  part.Call(slot::PasteOptionsSetPasteType, options, PasteTypeSubtract);
  part.Call(slot::PasteBody, tool, part.Call(slot::CreateInstance, body, MovedBy({})), options);
  const int floor = FaceAt(body, {50, 30, 17}), cut = FaceAt(body, {97.5, 30, 17.5});
  const Array<int> ends{part.Call(slot::CreateReference, floor, 0), part.Call(slot::CreateReference, cut, 0)};
  // The angle is between the floor and the chamfer. Its first end is a face that is about to
  // vanish into the top.
  const int angle = part.Call(slot::CreateRelation, RelationTypeAngle, ends);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, Array<int>{floor}, Array<double>{3}, 0));
  EXPECT_NEAR(Volume(MakeChamferBlock(5)), Volume(body), 1e-6);
  // Offset by 3, the floor reaches 20 and merges with the top. The volume is that of the block
  // without a pocket, and the relation must have passed on to the merged face, which has the same
  // direction.
  EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, angle));
}

TEST(HoldingRelations, HoldWhereACupIsFilledAgain) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeProfile({{0, 0}, {100, 0}, {100, 10}, {90, 20}, {0, 20}});
  const int options = part.Call(slot::CreateShellOptions);
  part.Call(slot::ShellOptionsSetShellType, options, ShellTypeInwards);
  part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(body)});
  // Hollows the body inwards by 2 and leaves the top open, so the floor lies at 2 and the sloping
  // wall keeps its outer side, which is the other end of the angle.
  part.Call(slot::Shell, 2.0, body, options);
  const int floor = FaceAt(body, {50, 30, 2}), slope = FaceAt(body, {95, 30, 15});
  const Array<int> ends{part.Call(slot::CreateReference, floor, 0), part.Call(slot::CreateReference, slope, 0)};
  const int angle = part.Call(slot::CreateRelation, RelationTypeAngle, ends);
  part.Call(slot::RemoveFaceShellPersistentData, floor,
            part.Call(slot::CreateRemoveFaceShellPersistentDataOptions));  // else its outer side comes along
  // The floor rises by 18 to 20 and fills the hollow. What is left is the full profile: (100 * 20
  // - 50) * 60 = 117000.
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, Array<int>{floor}, Array<double>{18}, 0));
  EXPECT_NEAR(117000, Volume(body), 1e-6);
  EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, angle));
}

// The inner side of a wall takes its round corners along when the outer one is dragged.
TEST(HoldingRelations, LeaveTheRoundCornersOfACupToItsWalls) {
  // Places half way round the corners: outside with a radius of 6, and inside with 3, where the
  // wall of 3 has to be added. The relation joins an outer corner with an inner one at the other
  // side of the same end.
  const double outer = 6 * (1 - std::sqrt(0.5)), inner = 3 + 3 * (1 - std::sqrt(0.5));
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HeldEdit edit([] {
      const int body = MakeBlock(100, 60, 30);
      EXPECT_TRUE(RoundEdges(body, {{0, 0, 15}, {100, 0, 15}, {0, 60, 15}, {100, 60, 15}}, 6));
      return body;
    });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int options = edit.part.Call(slot::CreateShellOptions);
    edit.part.Call(slot::ShellOptionsSetShellType, options, ShellTypeInwards);
    edit.part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(edit.body)});
    edit.part.Call(slot::Shell, 3.0, edit.body, options);
    edit.Relate({RelationTypeDistance, {{100 - outer, 60 - outer, 15}, {100 - inner, inner, 15}}});
    const double before = Volume(edit.body);
    ASSERT_TRUE(edit.StartDrag({100, 30, 15}, {-1, 0, 0}));
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({-4, 0, 0}));
    // Moving the end in by 4 takes a piece of 4 off the whole section of 60 by 30, less the hollow
    // of 54 by 27. That holds only if the wall is still 3 thick, so its inner side and the inner
    // corners came along.
    EXPECT_NEAR(before - 4 * (60 * 30 - 54 * 27), Volume(edit.body), 1e-4) << algorithm;
  }
}

// What nobody holds goes with the wall of its hole, and so does what is rigid with something that can go there, too.
TEST(HoldingRelations, FixACountersinkWhoseHoleMoves) {
  enum class Held { Not, Fixed, WithTop, WithEnd };
  // Four ways to hold the countersink while its hole is dragged: not at all, fixed, rigid with the
  // top, or rigid with the end. The top can stay in its plane when the hole slides, but the end at
  // x = 100 cannot go along that way.
  for (const Held held : {Held::Not, Held::Fixed, Held::WithTop, Held::WithEnd}) {
    const bool isFixed = held == Held::Fixed || held == Held::WithEnd;
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int plate = MakePlate({.holes = {{50, 30, 8, 2}}});
    const int countersink = part.Call(slot::CreateReference, FaceAt(plate, {59, 30, 19}), 0);
    const int top = part.Call(slot::CreateReference, TopFace(plate), 0);
    const int end = part.Call(slot::CreateReference, FaceAt(plate, {100, 30, 10}), 0);
    if (held == Held::Fixed) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{countersink});
    if (held == Held::WithTop) part.Call(slot::CreateRelation, RelationTypeRigid, Array<int>{countersink, top});
    if (held == Held::WithEnd) part.Call(slot::CreateRelation, RelationTypeRigid, Array<int>{countersink, end});
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(plate, {58, 30, 10}), 0));
    ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0})) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {1, 0, 0})) << part.Result();
    EXPECT_NE(0, FaceAt(plate, {43, 30, 10}));
    // At z = 19 the countersink has a radius of 9. It is found at 42 when it went along to the new
    // centre of 51, and at 41 when it stayed about 50. The reference must still lead to the same
    // face in either case.
    EXPECT_EQ(part.Call(slot::ReferenceGetEntity, countersink), FaceAt(plate, {isFixed ? 41.0 : 42.0, 30, 19}));
  }
}

// A countersink has the axis of its hole: whichever is named, the edit is the same.
TEST(HoldingRelations, HoldAHoleByItsCountersink) {
  // The distance is from the left side to the axis of the hole at x = 50. It is named once by the
  // wall of the hole and once by the countersink, and the drags below must come out alike.
  const Vec3 side{0, 30, 10}, drilling{45, 30, 5}, countersink{44, 30, 19};
  const struct {
    const char* what;
    Vec3 dragged, way;
    // The change of volume. A plate 4 thicker gains 4 * (6000 - 25π), as the countersink keeps its
    // size and the hole gets longer. Dragging the side or the hole by 5 takes the other along, so
    // the plate gains or loses 5 * 60 * 20 = 6000.
    double more;
  } cases[] = {{"a thicker plate", {5, 5, 20}, {0, 0, 4}, 4 * (6000 - 25 * kPi)},
               {"the side", side, {-5, 0, 0}, 6000},
               {"the drilling", drilling, {5, 0, 0}, -6000},
               {"the countersink", countersink, {5, 0, 0}, -6000}};
  for (const auto& c : cases) {
    for (const Vec3& named : {drilling, countersink}) {
      SCOPED_TRACE(std::string(c.what) + (named.x == countersink.x ? ", told of the countersink" : ""));
      HeldEdit edit([] { return MakePlate({.holes = {{50, 30, 5, 2}}}); });
      edit.part.Call(slot::SetFindGeometricChamfers, true);
      // Asked for in both directions, from the cylinder to the cone and back, so that it does not
      // matter which of the two faces the edit begins with.
      const auto lookFor = [&](FindGeometryType from, FindGeometryType to) {
        edit.part.Call(slot::SetRelationGeometryOption, FindRelationTypeConcentric, from, to, 1);
      };
      lookFor(FindGeometryTypeCylinderFull, FindGeometryTypeConeFull);
      lookFor(FindGeometryTypeConeFull, FindGeometryTypeCylinderFull);
      const int place = edit.Relate({RelationTypeDistance, {side, named}});
      // Without this the distance would count to the near wall, which lies at another place for
      // the countersink than for the hole. About the axis both mean the same.
      edit.part.Call(slot::RelationSetSubtype, place, edit.At(named), RelationSubtypeAxis, true);
      const double before = Volume(edit.body);
      ASSERT_TRUE(edit.StartDrag(c.dragged, c.way));
      EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo(c.way));
      EXPECT_NEAR(before + c.more, Volume(edit.body), 1e-4);
    }
  }
}

// Whatever is told of a countersink that holds wherever it lies on its axis.
TEST(HoldingRelations, LeaveACountersinkToItsHole) {
  // Two holes at x = 40 and 80, each with a countersink of 2. The plate is cut in halves, so that
  // the places 34 and 46 lie on two faces of the same countersink.
  const Vec3 countersink{34, 30, 19}, half{46, 30, 19}, other{74, 30, 19}, drilling{35, 30, 5}, side{0, 30, 10},
      front{50, 0, 10};
  for (const HeldRelation& held : {HeldRelation{RelationTypeHalfAngle, {countersink}},
                                   {RelationTypeSimilar, {countersink, other}},
                                   {RelationTypeCoincident, {countersink, drilling}},
                                   {RelationTypeTangent, {countersink, half}},
                                   {RelationTypeCoincident, {countersink, half}},
                                   {RelationTypePlanarAngle, {countersink, side, front}},
                                   {RelationTypeDirectedDistance, {countersink, other, side}}}) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      HeldEdit edit([] { return InHalves(MakePlate({.holes = {{40, 30, 5, 2}, {80, 30, 5, 2}}}), 0.7); });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      edit.part.Call(slot::SetFindGeometricChamfers, true);
      edit.Relate(held);
      const double before = Volume(edit.body);
      const Array<int> top{TopFace(edit.body)};
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, top, Array<double>{4}, 0));
      // The top rises by 4. The countersinks have to rise with it as they are, so only the two
      // holes of radius 5 get longer: 4 * (6000 - 50π).
      EXPECT_NEAR(before + 4 * (6000 - 50 * kPi), Volume(edit.body), 1e-4) << held.type << ' ' << algorithm;
    }
  }
}

// They are one bevel that a slot has parted.
TEST(HoldingRelations, LeaveTheHalvesOfABevelToTheirFaces) {
  for (const bool isClass : {false, true}) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      // The bevel is in two pieces, one at y = 5 and one at y = 55. They are joined either by a
      // class or by a relation, and neither may keep the bevel where it is when the end moves out
      // by 3.
      HeldEdit edit(MakeCutEdgeWithSlot);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      edit.part.Call(slot::SetFindGeometricChamfers, true);
      const Array<int> halves{edit.At({97.5, 5, 17.5}), edit.At({97.5, 55, 17.5})};
      if (isClass) {
        edit.part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, halves, nullptr);
      } else {
        edit.part.Call(slot::CreateRelation, RelationTypeCoincident, halves);
      }
      const Array<int> end{FaceAt(edit.body, {100, 5, 5})};
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, end, Array<double>{3}, 0));
      EXPECT_NEAR(102500, Volume(edit.body), 1e-4) << isClass << ' ' << algorithm;
    }
  }
}

// Nor does a class hold a bevel that says what is so again.
TEST(HoldingRelations, LeaveABevelToItsFacesWithClasses) {
  // Both makers take the height and keep the bevel as large as it is, so the same function gives
  // the body to start from and the one to expect.
  static constexpr auto makeSunk = [](double height) {
    return MakePlate({.z = height, .holes = {{40, 30, 5, 2}, {80, 30, 5, 2}}});
  };
  static constexpr auto makeBevelled = [](double height) {
    return MakeProfile({{0, 0}, {100, 0}, {100, height - 4}, {96, height}, {0, height}});
  };
  const struct {
    int (*make)();
    int (*makeAnew)();
    std::vector<Vec3> members;
    EquivalenceClassType type;
  } cases[] = {
      {[] { return makeSunk(20); },
       [] { return makeSunk(24); },
       {{45, 30, 5}, {46, 30, 19}},
       EquivalenceClassTypeSameAxis},
      {[] { return makeSunk(20); },
       [] { return makeSunk(24); },
       {{46, 30, 19}, {86, 30, 19}},
       EquivalenceClassTypeSameShape},
      {[] { return makeBevelled(20); }, [] { return makeBevelled(24); }, {{98, 30, 18}}, EquivalenceClassTypeIdentical},
  };
  for (const auto& c : cases) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      HeldEdit edit(c.make);
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      edit.part.Call(slot::SetFindGeometricChamfers, true);
      Array<int> classes;
      // Each face first gets a class of its own. The class of the row is then made from these
      // classes, except where the row asks for the class of one face alone.
      for (const Vec3& place : c.members) {
        const Array<int> face{edit.At(place)};
        classes.Add(edit.part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, face, nullptr));
      }
      if (c.type != EquivalenceClassTypeIdentical) {
        ASSERT_NE(0, edit.part.Call(slot::CreateEquivalenceClass, c.type, classes, nullptr));
      }
      const Array<int> top{FaceAt(edit.body, {1, 1, 20})};
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, top, Array<double>{4}, 0));
      // The top went from 20 to 24. A bevel held back by its class would lie too deep or get
      // another size, which the body made anew for 24 would show.
      EXPECT_NEAR(Volume(c.makeAnew()), Volume(edit.body), 1e-4) << c.type << ' ' << algorithm;
    }
  }
}

// They slide along the slope beside one of them, which stays.
TEST(HoldingRelations, LeaveFilletsToTheirFaces) {
  // The slope falls by 0.75 per unit from (20, 65) and ends at the upright end: at a height of 20
  // for an end at 80, and at 16.25 for one at 85. Both bodies thus have the same slope and differ
  // in where it is cut off.
  static constexpr auto makeSloping = [](double end) {
    const double high = 80 - 0.75 * end;
    const int body = MakeProfile({{0, 0}, {end, 0}, {end, high}, {20, 65}, {0, 65}});
    EXPECT_TRUE(RoundEdges(body, {{end, 30, high}, {0, 30, 0}}, 5));
    return body;
  };
  const double in = 5 - 5 / std::sqrt(2.0);
  // The fillet has its axis at (75, 17.5), 5 from the end and 5 from the slope. The point lies in
  // the direction (2, 1), which halves the angle between the two. The other fillet is at the edge
  // along the origin.
  const Vec3 fillet{75 + 2 * std::sqrt(5.0), 30, 17.5 + std::sqrt(5.0)}, other{in, 30, in};
  for (const HeldRelation& held : {HeldRelation{RelationTypeRadius, {fillet}},
                                   {RelationTypeEqualRadius, {fillet, other}},
                                   {RelationTypeParallel, {fillet, other}},
                                   {RelationTypeDistance, {fillet, {80, 30, 5}}}}) {
    HeldEdit edit([] { return makeSloping(80); });
    edit.Relate(held);
    const Array<int> end{FaceAt(edit.body, {80, 30, 5})};
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, end, Array<double>{5}, 0));
    // The fillet beside the moved end keeps its radius and moves 5 out and down the slope, while
    // the one at the origin stays. That is the body made for 85.
    EXPECT_NEAR(Volume(makeSloping(85)), Volume(edit.body), 1e-4) << held.type;
  }
}

// It is made again in its direction. When the side turns on which it rests, it keeps what was told.
TEST(HoldingRelations, LeaveABevelWithAToldDirectionToItsFaces) {
  static constexpr auto makeBevelled = [](double end) {
    return MakeProfile({{0, 0}, {end, 0}, {end, 26}, {end - 4, 30}, {0, 30}});
  };
  const Vec3 bevel{98, 30, 28}, end{100, 30, 10}, bottom{50, 30, 0}, front{50, 0, 10};
  for (const HeldRelation& held : {HeldRelation{RelationTypeAngle, {bevel, end}},
                                   {RelationTypeAngle, {bevel, bottom}},
                                   {RelationTypePerpendicular, {bevel, front}}}) {
    SCOPED_TRACE(held.type);
    HeldEdit edit([] { return makeBevelled(100); });
    edit.part.Call(slot::SetFindGeometricChamfers, true);
    const int told = edit.Relate(held);
    const int slope = edit.Relate({RelationTypeAngle, {end, bottom}});
    const Array<int> side{FaceAt(edit.body, end)};
    // First the end moves out by 5 as it stands. The bevel has to follow at its old size, although
    // its direction is told.
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, side, Array<double>{5}, 0));
    EXPECT_NEAR(Volume(makeBevelled(105)), Volume(edit.body), 1e-4);
    // Now the end is tipped by 0.1 through its angle to the bottom. The bevel rests on it, but the
    // relation told of the bevel must still be satisfied.
    edit.part.Call(slot::RelationSetValue, slope, edit.part.Call(slot::RelationGetValue, slope) + 0.1);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, told));
  }
}

TEST(HoldingRelations, LeaveABevelWithToldEdgesToItsFaces) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HeldEdit edit([] { return MakeChamferBlock(5); });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.part.Call(slot::SetFindGeometricChamfers, true);
    Array<int> edges;
    // The upper edge of the bevel and an edge at the far bottom, both along y. They stay parallel
    // wherever the bevel goes, so the relation gives no reason to hold it back.
    for (const Vec3& place : {Vec3{95, 30, 20}, Vec3{0, 30, 0}})
      edges.Add(edit.part.Call(slot::CreateReference, EdgeAt(edit.body, place), 0));
    ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeParallel, edges));
    const double before = Volume(edit.body);
    ASSERT_TRUE(edit.StartDrag({100, 30, 5}, {1, 0, 0}));
    EXPECT_EQ(UpdateStatusModelChanged, edit.StepTo({5, 0, 0}));
    // The end moves out by 5 and adds a full section of 60 by 20. This comes out right only if the
    // bevel moved with it unchanged.
    EXPECT_NEAR(before + 5 * 60 * 20, Volume(edit.body), 1e-4) << algorithm;
  }
}

// The sizes of the bevel are told by its edges. It is not made again as large as it was when its sides move, too.
TEST(HoldingRelations, GiveABevelAndItsSidesOtherSizesAtOnce) {
  // The defaults are the body to start from. A wanted size names only what differs, so the first
  // row means 97 by 20 with a bevel 5 wide and 4 deep.
  struct Sizes {
    double length = 100, height = 20, width = 4, depth = 4;
  };
  static constexpr auto make = [](const Sizes& is) {
    return MakeProfile(
        {{0, 0}, {is.length, 0}, {is.length, is.height - is.depth}, {is.length - is.width, is.height}, {0, is.height}});
  };
  for (const Sizes& wanted : {Sizes{.length = 97, .width = 5}, {.height = 22, .depth = 3.5}, {110, 25, 3, 3}}) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      HeldEdit edit([] { return make(Sizes()); });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      edit.part.Call(slot::SetFindGeometricChamfers, true);
      const Vec3 left{0, 30, 5}, right{100, 30, 5}, bottom{50, 30, 0}, top{50, 30, 20};
      edit.Relate({RelationTypeFixed, {left}}), edit.Relate({RelationTypeFixed, {bottom}});
      // The width of the bevel is told from the end to its upper edge, and its depth from the top
      // to its lower edge. Both distances are 4 at first.
      const auto tellEdge = [&](const Vec3& side, const Vec3& place) {
        const Array<int> ends{edit.At(side), edit.part.Call(slot::CreateReference, EdgeAt(edit.body, place), 0)};
        return edit.part.Call(slot::CreateRelation, RelationTypeDistance, ends);
      };
      // All four relations are made on the body as it was built, since their places are those of
      // the default sizes. The values follow in a loop of their own and are solved by a single
      // update.
      const std::pair<int, double> values[] = {{edit.Relate({RelationTypeDistance, {left, right}}), wanted.length},
                                               {edit.Relate({RelationTypeDistance, {bottom, top}}), wanted.height},
                                               {tellEdge(right, {96, 30, 20}), wanted.width},
                                               {tellEdge(top, {100, 30, 16}), wanted.depth}};
      for (const auto& [relation, value] : values) edit.part.Call(slot::RelationSetValue, relation, value);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
      // The end, the top and the bevel change together. A bevel that was simply made again with
      // its old 4 by 4 would miss the wanted volume.
      EXPECT_NEAR(Volume(make(wanted)), Volume(edit.body), 1e-4) << wanted.length << ' ' << algorithm;
    }
  }
}

TEST(HoldingRelations, GiveABevelledPinAnotherDiameterAndLength) {
  // The radius of the shaft and that of the rim are kept apart, so the bevel need not have 45
  // degrees. In the first row the shaft gets 10.5 while the rim stays 8, which makes the bevel 2.5
  // wide and 2 deep.
  struct Sizes {
    double radius = 10, length = 40, bevel = 2, rim = 8;
  };
  static constexpr auto make = [](const Sizes& is) {
    return MakeTurned({{is.radius, 0}, {is.radius, is.length - is.bevel}, {is.rim, is.length}});
  };
  for (const Sizes& wanted : {Sizes{.radius = 10.5}, {.length = 43, .bevel = 2.5}, {12, 35, 3, 9}}) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      HeldEdit edit([] { return make(Sizes()); });
      edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
      edit.part.Call(slot::SetFindGeometricChamfers, true);
      const Vec3 bottom{5, 0, 0}, top{5, 0, 40}, wall{10, 0, 5};
      edit.Relate({RelationTypeFixed, {bottom}});
      const auto edgeAt = [&](const Vec3& place) {
        return edit.part.Call(slot::CreateReference, EdgeAt(edit.body, place), 0);
      };
      // The bevel is told by two circles: the upper rim by its radius, and the lower one by its
      // distance from the top. Together with radius and length this settles the outline.
      const Array<int> rim{edgeAt({8, 0, 40})}, bevel{edit.At(top), edgeAt({10, 0, 38})};
      const std::pair<int, double> values[] = {
          {edit.Relate({RelationTypeRadius, {wall}}), wanted.radius},
          {edit.Relate({RelationTypeDistance, {bottom, top}}), wanted.length},
          {edit.part.Call(slot::CreateRelation, RelationTypeDistance, bevel), wanted.bevel},
          {edit.part.Call(slot::CreateRelation, RelationTypeRadius, rim), wanted.rim}};
      for (const auto& [relation, value] : values) edit.part.Call(slot::RelationSetValue, relation, value);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
      EXPECT_NEAR(Volume(make(wanted)), Volume(edit.body), 1e-4) << wanted.radius << ' ' << algorithm;
    }
  }
}

// The slope of a conical bevel is its half angle; what it is told to some plane is the angle of their directions.
TEST(HoldingRelations, KeepTheBevelOfAPinOfWhichOnlyTheDepthIsTold) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HeldEdit edit([] { return MakeTurned({{10, 0}, {10, 38}, {8, 40}}); });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.part.Call(slot::SetFindGeometricChamfers, true);
    const Vec3 bottom{5, 0, 0}, top{5, 0, 40}, bevel{9, 0, 39};
    edit.Relate({RelationTypeFixed, {bottom}}), edit.Relate({RelationTypeDistance, {bottom, top}});
    // The angle between the top and the bevel is held at its present value, as is the depth told
    // below. Nothing tells the radius of the upper rim, so that is free to change.
    edit.Relate({RelationTypeAngle, {top, bevel}});
    const Array<int> depth{edit.At(top), edit.part.Call(slot::CreateReference, EdgeAt(edit.body, {10, 0, 38}), 0)};
    edit.part.Call(slot::CreateRelation, RelationTypeDistance, depth);
    edit.part.Call(slot::RelationSetValue, edit.Relate({RelationTypeRadius, {{10, 0, 5}}}), 11.0);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
    // The pin gets a radius of 11. With slope and depth kept the rim grows by the same 1, from 8
    // to 9, and the bevel is as large as before.
    EXPECT_NEAR(Volume(MakeTurned({{11, 0}, {11, 38}, {9, 40}})), Volume(edit.body), 1e-4) << algorithm;
  }
}

// The place of the hole is told by the rim of its bevel, and how deep this is.
TEST(HoldingRelations, KeepTheBevelOfAHoleThatIsPlacedByItsRim) {
  // A hole of radius 5 with a chamfer of 2: its mouth is a circle of radius 5 at z = 18, and its
  // rim one of radius 7 on the top.
  static constexpr auto make = [](double radius) {
    return MakePlate({.holes = {{.x = 40, .y = 30, .radius = radius, .chamfer = 2}}});
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HeldEdit edit([] { return make(5); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    part.Call(slot::SetFindGeometricChamfers, true);
    const Vec3 left{0, 30, 5}, front{50, 0, 5}, bottom{5, 5, 0}, top{5, 5, 20}, wall{45, 30, 5};
    for (const Vec3& side : {left, front, bottom, top}) edit.Relate({RelationTypeFixed, {side}});
    const int rim = part.Call(slot::CreateReference, EdgeAt(edit.body, {47, 30, 20}), 0);
    for (const Vec3& side : {left, front}) {
      const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{edit.At(side), rim});
      // The rim gives the place of the hole through its axis. Counted to the rim itself, the
      // distances would hinder it from growing when the hole gets wider.
      part.Call(slot::RelationSetSubtype, distance, rim, RelationSubtypeAxis, true);
    }
    const int mouth = part.Call(slot::CreateReference, EdgeAt(edit.body, {45, 30, 18}), 0);
    part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{edit.At(top), mouth});
    part.Call(slot::RelationSetValue, edit.Relate({RelationTypeRadius, {wall}}), 6.0);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
    // The hole gets a radius of 6 about the same axis, and the chamfer stays 2 by 2, so the rim
    // grows from 7 to 8.
    EXPECT_NEAR(Volume(make(6)), Volume(edit.body), 1e-4) << algorithm;
  }
}

// What is told of the edge of a bevel holds again when that is made again as large as it was, and so does not keep it.
TEST(HoldingRelations, TakeABevelAlongThatKeepsWhatIsToldOfItsEdge) {
  static constexpr auto makeHole = [](double radius) {
    return MakePlate({.holes = {{.x = 40, .y = 30, .radius = radius, .chamfer = 2}}});
  };
  static constexpr auto makeSide = [](double length) {
    return MakeProfile({{0, 0}, {length, 0}, {length, 16}, {length - 4, 20}, {0, 20}});
  };
  const Vec3 bottom{5, 5, 0}, wall{45, 30, 5}, left{0, 30, 5}, right{100, 30, 5};
  // Each row tells something of an edge of the bevel that is still true when the bevel is made
  // again at its old size: that the rim shares the axis, or how high an edge lies. The last two
  // columns of a row are what that edge is told from and what is driven.
  const struct {
    const char* what;
    int (*make)();
    int (*makeAnew)();
    double size;
    Vec3 edge;
    RelationType told;
    Vec3 from;
    std::vector<Vec3> driven;
  } cases[] = {
      {"the rim of a hole is about its axis",
       [] { return makeHole(5); },
       [] { return makeHole(6); },
       6,
       {47, 30, 20},
       RelationTypeConcentric,
       wall,
       {wall}},
      {"how high the mouth of a hole is",
       [] { return makeHole(5); },
       [] { return makeHole(6); },
       6,
       {45, 30, 18},
       RelationTypeDistance,
       bottom,
       {wall}},
      {"how high a side is",
       [] { return makeSide(100); },
       [] { return makeSide(105); },
       105,
       {96, 30, 20},
       RelationTypeDistance,
       bottom,
       {left, right}},
  };
  for (const auto& c : cases) {
    for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
      HeldEdit edit(c.make);
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      part.Call(slot::SetFindGeometricChamfers, true);
      // The left side is held, so in the last row it is the right end that moves when the length
      // is driven to 105. For the holes it has no bearing on the radius.
      edit.Relate({RelationTypeFixed, {left}});
      const int edge = part.Call(slot::CreateReference, EdgeAt(edit.body, c.edge), 0);
      ASSERT_NE(0, part.Call(slot::CreateRelation, c.told, Array<int>{edge, edit.At(c.from)}));
      // One face means that its radius is driven, two that their distance is. The next test
      // chooses in the same way.
      const int size = edit.Relate({c.driven.size() == 1 ? RelationTypeRadius : RelationTypeDistance, c.driven});
      part.Call(slot::OperationSetDragRelationValue, size);
      ASSERT_TRUE(edit.Configure()) << c.what;
      part.Call(slot::OperationStepDragRelationValue, size, c.size);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << c.what;
      // The expected body has the new radius or length and a bevel of the old size. A bevel held
      // by its told edge would come out larger or smaller.
      EXPECT_NEAR(Volume(c.makeAnew()), Volume(edit.body), 1e-4) << c.what << ", algorithm " << algorithm;
    }
  }
}

// The bevel around a hole then does not go along as it is.
TEST(HoldingRelations, ChangeABevelThatIsToldHowFarItReaches) {
  // The first hole has a radius of 4 and a chamfer of 3, so its mouth lies at z = 17 and its rim
  // has a radius of 7. The second hole has no chamfer and is tied to the first by an equal radius.
  const Vec3 left{0, 30, 5}, bottom{5, 5, 0}, top{5, 5, 20}, wall{44, 30, 5}, other{84, 30, 5};
  const struct {
    const char* what;
    Vec3 edge;
    std::vector<Vec3> from;
    std::vector<Vec3> driven;
    double size;
    PlateShape anew;
  } cases[] = {
      {"down the hole", {44, 30, 17}, {bottom}, {bottom, top}, 21, {.z = 21, .holes = {{40, 30, 4, 4}, {80, 30, 4}}}},
      {"on the top", {47, 30, 20}, {}, {wall}, 5, {.holes = {{40, 30, 5, 2}, {80, 30, 5}}}},
      {"towards a side", {47, 30, 20}, {{100, 30, 5}}, {wall}, 5, {.holes = {{40, 30, 5, 2}, {80, 30, 5}}}},
      {"when its hole follows another one", {47, 30, 20}, {}, {other}, 5, {.holes = {{40, 30, 5, 2}, {80, 30, 5}}}},
  };
  for (const auto& c : cases) {
    HeldEdit edit([] { return MakePlate({.holes = {{40, 30, 4, 3}, {80, 30, 4}}}); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetFindGeometricChamfers, true);
    for (const Vec3& held : {left, bottom}) edit.Relate({RelationTypeFixed, {held}});
    edit.Relate({RelationTypeEqualRadius, {wall, other}});
    Array<int> told{part.Call(slot::CreateReference, EdgeAt(edit.body, c.edge), 0)};
    for (const Vec3& face : c.from) told.Add(edit.At(face));
    // An edge alone is told its radius, and an edge with a face its distance from that face.
    part.Call(slot::CreateRelation, c.from.empty() ? RelationTypeRadius : RelationTypeDistance, told);
    const int size = edit.Relate({c.driven.size() == 1 ? RelationTypeRadius : RelationTypeDistance, c.driven});
    part.Call(slot::OperationSetDragRelationValue, size);
    ASSERT_TRUE(edit.Configure()) << c.what;
    part.Call(slot::OperationStepDragRelationValue, size, c.size);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << c.what;
    EXPECT_NEAR(Volume(MakePlate(c.anew)), Volume(edit.body), 1e-4) << c.what;
  }
}

// Of the first of some bosses in a row all is told.
TEST(HoldingRelations, LeaveBevelsThatAPatternRepeatsAlike) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // Three round bosses of radius 6 with a bevel of 2, at a spacing of 25. Their upper rims thus
    // have a radius of 4.
    HeldEdit edit([] {
      return MakePlate({.roundBosses = {{20, 30, 6, 10, 2}, {45, 30, 6, 10, 2}, {70, 30, 6, 10, 2}}});
    });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    part.Call(slot::SetFindGeometricChamfers, true);
    Array<Array<int>> bosses;
    Array<int> rims;
    for (const double x : {20, 45, 70}) {
      // Each boss is given to the pattern with its wall, its top and its bevel, in the same order,
      // so that the members correspond to each other.
      bosses.Add({edit.At({x + 6, 30, 25}), edit.At({x, 30, 30}), edit.At({x + 5, 30, 29})});
      rims.Add(part.Call(slot::CreateReference, EdgeAt(edit.body, {x + 4, 30, 30}), 0));
    }
    ASSERT_NE(0, part.Call(slot::CreateRectangularPattern, bosses, 3, 1, 25.0, 0.0, edit.At({100, 30, 10}), 0));
    edit.Relate({RelationTypeDistance, {{5, 5, 20}, {20, 30, 30}}});
    const int mouth = part.Call(slot::CreateReference, EdgeAt(edit.body, {26, 30, 28}), 0);
    part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{edit.At({20, 30, 30}), mouth});
    part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{rims[0]});
    // The wall of the first boss gets 7, while its rim is told to keep 4 and its bevel the depth
    // of 2. The other two get all this through the pattern alone, as nothing is told of them
    // directly.
    part.Call(slot::RelationSetValue, edit.Relate({RelationTypeRadius, {{26, 30, 25}}}), 7.0);
    part.Call(slot::Update);
    for (const int rim : rims) {
      const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{rim});
      // Measured by new relations on the rims. A bevel that kept its width of 2 on one of the
      // repeated bosses would give 5 there instead of 4.
      EXPECT_NEAR(4, part.Call(slot::RelationGetValue, radius), 1e-6) << algorithm;
    }
  }
}

// Only the bottom is fixed. Another width of the bevel is refused rather than that the ends tip for it.
TEST(HoldingRelations, DoNotTipTheFacesBesideABevel) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    // A bevel of 4 at both ends. Length and height are held, but the ends have nothing that keeps
    // them upright except their neighbours.
    HeldEdit edit([] { return MakeProfile({{0, 0}, {100, 0}, {100, 16}, {96, 20}, {4, 20}, {0, 16}}); });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    part.Call(slot::SetFindGeometricChamfers, true);
    const Vec3 left{0, 30, 5}, right{100, 30, 5}, bottom{50, 30, 0}, top{50, 30, 20};
    edit.Relate({RelationTypeFixed, {bottom}});
    edit.Relate({RelationTypeDistance, {left, right}}), edit.Relate({RelationTypeDistance, {bottom, top}});
    const auto tellEdge = [&](const Vec3& side, const Vec3& place) {
      const Array<int> ends{edit.At(side), part.Call(slot::CreateReference, EdgeAt(edit.body, place), 0)};
      return part.Call(slot::CreateRelation, RelationTypeDistance, ends);
    };
    tellEdge(top, {100, 30, 16});
    // The width would have to go from 4 to 5 while the depth of 4 is told, too. The result of the
    // update is not asked for, only what it leaves behind.
    part.Call(slot::RelationSetValue, tellEdge(right, {96, 30, 20}), 5.0);
    part.Call(slot::Update);
    // Looks for the end near its foot and near the bevel. An end that had tipped could not pass
    // through x = 100 at both heights.
    EXPECT_NE(0, FaceAt(edit.body, {100, 30, 1})) << algorithm;
    EXPECT_NE(0, FaceAt(edit.body, {100, 30, 15})) << algorithm;
  }
}

// A groove is told from the edge of a bevel. This tells where the groove is, and not how wide the bevel.
TEST(HoldingRelations, LeaveABevelAsWideAsItIsWhenSomethingIsToldFromItsEdge) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HeldEdit edit([] {
      // A bevel of 4 at the right end, and a groove from x = 50 to 60 in the top.
      return MakeProfile({{0, 0}, {100, 0}, {100, 16}, {96, 20}, {60, 20}, {60, 15}, {50, 15}, {50, 20}, {0, 20}});
    });
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    part.Call(slot::SetFindGeometricChamfers, true);
    const Vec3 left{0, 30, 5}, right{100, 30, 5}, bottom{50, 30, 0}, top{80, 30, 20};
    edit.Relate({RelationTypeFixed, {left}}), edit.Relate({RelationTypeFixed, {bottom}});
    edit.Relate({RelationTypeDistance, {bottom, top}}), edit.Relate({RelationTypeAngle, {top, {98, 30, 18}}});
    const int edge = part.Call(slot::CreateReference, EdgeAt(edit.body, {96, 30, 20}), 0);
    // From the wall of the groove at 60 to the upper edge of the bevel at 96. When the end moves,
    // either the groove has to follow or the bevel has to get wider, and the first is what is
    // wanted.
    part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{edit.At({60, 30, 18}), edge});
    const Array<int> ends{edit.At(right), edge};
    part.Call(slot::RelationSetValue, edit.Relate({RelationTypeDistance, {left, right}}), 105.0);
    part.Call(slot::Update);
    // The width is measured by a relation that is made only after the update, so it cannot have
    // influenced the result. The end moved by 5 and the bevel must still be 4 wide.
    EXPECT_NEAR(4, part.Call(slot::RelationGetValue, part.Call(slot::CreateRelation, RelationTypeDistance, ends)),
                1e-6);
  }
}

// Where a fillet runs round a leaning wall it gets wider or narrower as its ground sinks or rises. The wall stays.
TEST(HoldingRelations, LeaveTheWallThatAFilletRunsRound) {
  // The wall runs along the radius 12 - 0.1 * z whatever the height of the ground, so the foot of
  // the wall shifts while the wall itself stays. The fillet of 2 lies where both meet.
  static constexpr auto make = [](double ground) {
    const int body = MakeTurned({{30, 0}, {30, ground}, {12 - 0.1 * ground, ground}, {9, 30}});
    EXPECT_TRUE(RoundEdges(body, {{12 - 0.1 * ground, 0, ground}}, 2));
    return body;
  };
  // Finds a place on the fillet. Its centre is 2 above the ground at 10, so at a height of 12, and
  // 2 / cos(lean) outside the wall, measured level. From there the point lies half way between
  // straight down and the direction to the wall.
  const double lean = std::atan(0.1), up = (std::numbers::pi / 2 - lean) / 2, away = 2 / std::cos(lean);
  const Vec3 fillet{12 - 0.1 * 12 + away - 2 * std::sin(up), 0, 12 - 2 * std::cos(up)}, wall{10, 0, 20};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HeldEdit edit([] { return make(10); });
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    edit.Relate({RelationTypeConcentric, {fillet, wall}});
    const Array<int> ground{FaceAt(edit.body, {25, 0, 10})};
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OffsetFaces, ground, Array<double>{2}, 0));
    // The ground rises by 2, where the wall has a smaller radius, so the ring of the fillet gets
    // narrower. The body made for a ground of 12 has the same wall and shows that it was not
    // moved.
    EXPECT_NEAR(Volume(make(12)), Volume(edit.body), 1e-4) << algorithm;
  }
}

// The side of the boss follows; no top has to rise or sink for that.
TEST(HoldingRelations, LeaveTheHeightsOfEdgesThatTheyHoldApart) {
  HostedEdit edit([] { return MakePlate({.bosses = {{20, 30, 10, 10, 10}}}); });
  // The upper edge of the end at (100, 20) and the upper edge of the boss at (25, 30), so they are
  // 75 apart along x and 10 in height.
  const int edges[] = {EdgeAt(edit.body, {100, 30, 20}), EdgeAt(edit.body, {25, 30, 30})};
  Array<int> ends;
  for (const int edge : edges) ends.Add(edit.part.Call(slot::CreateReference, edge, 0));
  ASSERT_NE(0, edit.part.Call(slot::CreateRelation, RelationTypeDistance, ends)) << edit.part.Result();
  edit.Select(FaceAt(edit.body, {100, 30, 10}));
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0})) << edit.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {3, 0, 0}));
  // The end goes to 103 and makes 123600. The side of the boss follows from 25 to 28, which makes
  // the boss 13 by 10 by 10 and adds 1300. With another height of either top the sum would not be
  // 124900.
  EXPECT_NEAR(124900, Volume(edit.body), 1e-3);
}
