// What follows a dragged face on a real body, seen by a host.

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <set>

#include "OpenShell.h"
#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/HostedEdit.h"
#include "api/HostedFind.h"
#include "api/LinearDrag.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "host/StaticData.h"
#include "host/slots/Chamfer.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Drag.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "host/slots/Stepping.h"
#include "host/slots/Tracking.h"
#include "kernel/bx.h"
#include "kernel/geometry/Surface.h"
#include "kernel/operations/Imprint.h"
#include "modelling/Bodies.h"
#include "support/CutBlocks.h"
#include "support/FoldedSheets.h"
#include "support/Kernel.h"
#include "support/Turned.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

using kernel::kPi;
const double kHole = 25 * kPi * 20;        // of radius 5 through the block
// A corner of 3 by 3 loses all but a quarter disc: 9 - 9 * pi / 4, about 1.93.
const double kFillet = (1 - kPi / 4) * 9;  // cut away by a radius of 3, for each unit of length

// One drag of one body, in the order that the calls need: faces are selected, Start is given the
// direction, and StepTo is called as often as wanted. It keeps a reference to the host's part, so
// the Hosted object has to outlive it.
struct Drag {
  explicit Drag(Hosted& hosted, int body) : part(hosted.part), body(body) {}

  // The face is looked up on the body as it is now, so places are given for the shape before the
  // drag. The tests pass 0 as the instance of a body that has none. The assertion returns from
  // this method alone: a test whose selection fails is marked as failed but runs on.
  void Select(const Vec3& place, int instance = 0) {
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(body, place), instance));
    ASSERT_EQ(ResultTypeSuccess, part.Result());
  }
  // The chamfers come in chains, and each one found gets a label of its own on the body. The tests
  // that call this leave SetFindGeometricChamfers unset, so the labels are what a drag can know
  // them by.
  void LabelChamfers() {
    Array<Array<ChamferData>> chains;
    part.Call(slot::FindGeometricChamfers, part.Call(slot::CreateFindGeometricChamfersOptions), Array<int>{body},
              chains);
    for (const Array<ChamferData>& chain : chains) {
      for (const ChamferData& chamfer : chain) part.Call(slot::MakeChamfer, chamfer);
    }
  }
  bool Start(const Vec3& direction) { return StartLinearDrag(part, direction); }
  // A place is counted from where the drag was started, not from the last step: {0, 0, 5} after
  // {0, 0, 20} leaves a face 5 above its start.
  UpdateStatus StepTo(const Vec3& place) { return StepLinearDrag(part, place); }

  InteractionHandle& part;
  const int body;
};

}  // namespace

// The volumes are those of the finished shapes. The wall of the hole is shifted, so the hole keeps
// its 500 * pi. The side makes the block 105 * 60 * 20 = 126000, the top 100 * 60 * 25 = 150000,
// and both together 105 * 60 * 25 = 157500. Aslant by {6, 8, 0}, the 8 runs within the side and
// counts for nothing: 106 * 60 * 20 = 127200.
TEST(DraggedFaces, TakeTheirNeighboursAlong) {
  const struct {
    const char* what;
    int (*make)();
    std::vector<Vec3> selected;
    Vec3 way;
    double volume;
    Vec3 place;  // on a face that must be there afterwards
  } cases[] = {
      {"wall of a hole", MakeHoled, {{55, 30, 10}}, {10, 0, 0}, 120000 - kHole, {65, 30, 10}},
      {"side beside a fillet", MakeFilleted, {{100, 30, 5}}, {5, 0, 0}, 126000 - 60 * kFillet, {105, 30, 5}},
      {"top beside a fillet", MakeFilleted, {{50, 30, 20}}, {0, 0, 5}, 150000 - 60 * kFillet, {50, 30, 25}},
      {"top and side", [] { return MakeBlock(); }, {{50, 30, 20}, {100, 30, 10}}, {5, 0, 5}, 157500, {105, 30, 10}},
      {"side, aslant", [] { return MakeBlock(); }, {{100, 30, 10}}, {6, 8, 0}, 127200, {106, 30, 10}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    Drag drag(hosted, c.make());
    // Taken before anything is selected: after the abort the whole dump has to match it, not just
    // the volume.
    const std::string before = Dump(drag.body);
    for (const Vec3& place : c.selected) drag.Select(place);
    ASSERT_TRUE(drag.Start(c.way));
    // The first step must leave no trace in the second. If steps added up, the side beside the
    // fillet would end at 106.5 instead of 105.
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(c.way * 0.3));
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(c.way));
    EXPECT_NEAR(c.volume, Volume(drag.body), 1e-5);
    EXPECT_NE(0, FaceAt(drag.body, c.place));
    drag.part.Call(slot::OperationAbort);
    EXPECT_EQ(before, Dump(drag.body));
  }
}

// Relations are looked for between all that can have them, also the edges of holes and of a boss.
TEST(DraggedFaces, TakeAlongWhatIsFoundAboutRoundFacesAndEdges) {
  // Three holes of radius 4 in a row along x, and a round boss of radius 6 that rises 8 above the
  // top. Lifting the end of the boss from 28 to 30 adds 2 * 36 * pi. Moving the wall of the first
  // hole by 5 in y has to bring the other two along, which changes no volume.
  const auto make = [] {
    return MakePlate({.holes = {{40, 30, 4}, {60, 30, 4}, {80, 30, 4}}, .roundBosses = {{15, 30, 6, 8, 1}}});
  };
  const struct {
    FindRelationType type;
    Vec3 dragged, way;
    double added;
    std::vector<Vec3> places;
  } cases[] = {{FindRelationTypeConcentric, {15, 30, 28}, {0, 0, 2}, 2 * 36 * kPi, {{15, 30, 30}}},
               {FindRelationTypeCoPlaxis, {44, 30, 10}, {0, 5, 0}, 0, {{44, 35, 10}, {64, 35, 10}, {84, 35, 10}}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.type);
    Hosted hosted;
    Drag drag(hosted, make());
    drag.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    drag.part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
    // An option is set from one geometry type to another, so the loops go through all pairs in
    // both orders: edges against faces as well as faces against edges.
    for (int from = 0; from < FindGeometryTypeMax; ++from) {
      for (int to = 0; to < FindGeometryTypeMax; ++to) {
        drag.part.Call(slot::SetRelationGeometryOption, c.type, FindGeometryType(from), FindGeometryType(to), 1);
      }
    }
    // The row needs a direction: a line along x is put into the body, and a reference to it is
    // handed to the host. The holes follow one another along this line and move across it.
    const int line = drag.part.Call(slot::CreateLine, LineData{{0, 0, 0}, {1, 0, 0}});
    drag.part.Call(slot::GeometryAddToBody, line, drag.body, 0LL);
    drag.part.Call(slot::SetCoplaxisReferences, Array<int>{drag.part.Call(slot::CreateReference, line, 0)});
    // Measured once the line is in the body, so that the difference is due to the drag alone.
    const double before = Volume(drag.body);
    drag.Select(c.dragged);
    ASSERT_TRUE(drag.Start(c.way)) << drag.part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(c.way));
    EXPECT_NEAR(before + c.added, Volume(drag.body), 1e-5);
    for (const Vec3& place : c.places) EXPECT_NO_THROW(FaceAt(drag.body, place)) << place.x;
  }
}

// The high top of a step comes level with the low one. What the host holds of both stays, if it wants no merging.
TEST(DraggedFaces, StayApartIfTheHostWantsIt) {
  Hosted hosted;
  // Lowering the high top from 40 to 20 takes 40 * 20 * 60 = 48000 from the 168000 of the step and
  // leaves a plain block of 120000.
  Drag drag(hosted, MakeProfile({{0, 0}, {100, 0}, {100, 20}, {40, 20}, {40, 40}, {0, 40}}));
  const int low = FaceAt(drag.body, {70, 30, 20}), high = FaceAt(drag.body, {20, 30, 40});
  const int references[] = {drag.part.Call(slot::CreateReference, low, 0),
                            drag.part.Call(slot::CreateReference, high, 0)};
  // The two faces end up in one plane, where merging would leave a single face for two references.
  // The tags are compared after the operation has ended, so the faces must not be joined at that
  // point either.
  drag.part.Call(slot::SetMergeFaces, false);
  drag.part.Call(slot::AddSelectedReference, references[1]);
  ASSERT_TRUE(drag.Start({0, 0, 1}));
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, -20}));
  drag.part.Call(slot::OperationEnd);
  EXPECT_NEAR(120000, Volume(drag.body), 1e-6);
  EXPECT_EQ(low, drag.part.Call(slot::ReferenceGetEntity, references[0]));
  EXPECT_EQ(high, drag.part.Call(slot::ReferenceGetEntity, references[1]));
  EXPECT_EQ(low, FaceAt(drag.body, {70, 30, 20}));
  EXPECT_EQ(high, FaceAt(drag.body, {20, 30, 20}));
}

// The tops of two ridges go up together. With steps each keeps its width, without them it runs along the slopes.
TEST(DraggedFaces, GetTheStepsThatTheHostWantsForThem) {
  // Each top is 20 wide and 60 long, and rises by 5. With steps it goes straight up: 20 * 5 * 60 =
  // 6000. Without them its sides run on along slopes of 45 degrees, which narrow it from 20 to 10,
  // and the mean width of 15 gives 4500.
  const double withSteps = 20 * 5 * 60, withoutSteps = 15 * 5 * 60;
  // The first option is for the dragged face and the second for the one that follows it. In the
  // last case the two ridges are treated differently: 6000 + 4500 = 10500.
  const struct {
    StepFaceType selected, others;
    double grown;
  } cases[] = {{StepFaceOff, StepFaceOff, 2 * withoutSteps},
               {StepFaceOff, StepFaceOnAllEdges, 2 * withSteps},  // counts for all then
               {StepFaceOnAllEdges, StepFaceOff, withSteps + withoutSteps}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.selected << ", " << c.others);
    Hosted hosted;
    Drag drag(hosted, MakeProfile({{0, 0},
                                   {100, 0},
                                   {100, 20},
                                   {90, 20},
                                   {80, 30},
                                   {60, 30},
                                   {50, 20},
                                   {40, 30},
                                   {20, 30},
                                   {10, 20},
                                   {0, 20}}));
    const double before = Volume(drag.body);
    const int other = drag.part.Call(slot::CreateReference, FaceAt(drag.body, {70, 30, 30}), 0);
    const int top = drag.part.Call(slot::CreateReference, FaceAt(drag.body, {30, 30, 30}), 0);
    // This relation is what takes the right ridge along, as the left top alone is selected.
    drag.part.Call(slot::CreateRelation, RelationTypeCoPlanar, Array<int>{top, other});
    drag.part.Call(slot::SetStepFaceTypeDragging, c.selected);
    drag.part.Call(slot::SetStepFaceType, c.others);
    drag.part.Call(slot::AddSelectedReference, top);
    ASSERT_TRUE(drag.Start({0, 0, 5}));
    ASSERT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 5}));
    EXPECT_NEAR(c.grown, Volume(drag.body) - before, 1e-6);
  }
}

TEST(DraggedFaces, MoveInTheirInstance) {
  Hosted hosted;
  Drag drag(hosted, MakeBlock());
  Double4x4 turned{};  // by a right angle about x, and set aside
  // The last column moves and the rest turns: a point (x, y, z) of the body is seen at (x + 200,
  // -z, y). The top, which looks along z in the body, looks along -y in the instance.
  const double rows[4][4] = {{1, 0, 0, 200}, {0, 0, -1, 0}, {0, 1, 0, 0}, {0, 0, 0, 1}};
  std::copy(&rows[0][0], &rows[0][0] + 16, &turned.m[0][0]);
  const int instance = drag.part.Call(slot::CreateInstance, drag.body, turned);
  ASSERT_NE(0, instance);
  drag.Select({50, 30, 20}, instance);
  // The direction is that of the instance, so 5 along -y raise the top of the body itself from 20
  // to 25: 100 * 60 * 25 = 150000. Read in the axes of the body, the same way would slide the top
  // within its plane and change nothing.
  ASSERT_TRUE(drag.Start({0, -1, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, -5, 0}));
  EXPECT_NEAR(150000, Volume(drag.body), 1e-5);
}

TEST(DraggedFaces, GoBackWhenAStepIsImpossible) {
  Hosted hosted;
  Drag drag(hosted, MakeHoled());
  const std::string before = Dump(drag.body);
  drag.Select({20, 30, 20});
  ASSERT_TRUE(drag.Start({0, 0, 1}));
  // The top stands at 20, so -20 presses the block flat and the other two turn it inside out. Such
  // a step is not an error: the result stays a success, the status tells that nothing changed, and
  // the body is as it was before the drag, not as after the last good step. The step to 5 after
  // each of them shows that the drag goes on.
  for (const double height : {-25.0, -20.0, -1000.0}) {
    EXPECT_EQ(UpdateStatusSolvedWithoutChange, drag.StepTo({0, 0, height})) << height;
    EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
    EXPECT_EQ(before, Dump(drag.body)) << height;
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 5}));
  }
  // The hole is now 25 long instead of 20, hence 1.25 times its volume.
  EXPECT_NEAR(150000 - 1.25 * kHole, Volume(drag.body), 1e-5);
}

// A boss hangs over the rim when it may be cut and pasted, or when clashes are repaired.
TEST(DraggedFaces, GoOverARimIfTheyMay) {
  // The boss covers x from 20 to 40 and goes towards the rim at 0. After 15 it still stands
  // inside, after 20 its side is flush with the rim, after 28 it hangs over by 8, and 5 brings it
  // back. What is allowed decides about the 28 alone.
  const struct {
    const char* what;
    UpdateMethod method;
    RepairDistantClashMode repair;
    bool isDone, isRounded = false;
  } cases[] = {{"neither", UpdateMethodFaceChange, RepairDistantClashModeOff, false},
               {"cut and paste", UpdateMethodAutomaticRecovery, RepairDistantClashModeOff, true},
               {"cut and paste with fillets", UpdateMethodAutomaticRecovery, RepairDistantClashModeOff, true, true},
               {"repair", UpdateMethodFaceChange, RepairDistantClashModeOn, true}};
  for (const auto& c : cases) {
    Hosted hosted;
    Drag drag(hosted, MakePlate({.bosses = {{30, 30, 20, 20, 10}}}));
    if (c.isRounded) {
      ASSERT_TRUE(RoundEdges(drag.body, {{20, 20, 25}, {40, 20, 25}, {40, 40, 25}, {20, 40, 25}}, 3));
    }
    const double volume = Volume(drag.body);
    drag.part.Call(slot::SetUpdateMethod, c.method);
    drag.part.Call(slot::SetRepairDistantClashMode, c.repair);
    // The four sides and the top are selected, but not the fillets between the sides: in the
    // rounded case those have to follow.
    for (const Vec3& p : {Vec3{20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}, {30, 30, 30}}) drag.Select(p);
    const std::string before = Dump(drag.body);
    ASSERT_TRUE(drag.Start({-1, 0, 0}));
    for (const double way : {15.0, 20.0, 28.0, 5.0}) {
      // Up to 20 a change of the faces is enough for all cases. After a refused step the side is
      // looked for at 20, where the drag began, and not at 0, where the step before had left it.
      const bool isDone = c.isDone || way <= 20;
      EXPECT_EQ(isDone ? UpdateStatusModelChanged : UpdateStatusSolvedWithoutChange, drag.StepTo({-way, 0, 0}))
          << c.what << way;
      EXPECT_NEAR(volume, Volume(drag.body), 1e-5) << c.what << way;
      EXPECT_NE(0, FaceAt(drag.body, {isDone ? 20 - way : 20, 30, 25})) << c.what << way;
    }
    drag.part.Call(slot::OperationAbort);
    EXPECT_EQ(before, Dump(drag.body)) << c.what;
  }
}

// The end of a slot opens all that it goes over: a hole that it leaves behind, and the rim.
TEST(DraggedFaces, LengthenASlotThroughHolesAndRims) {
  // The slot is 10 wide and has round ends, the right one about (end, 30). A drilled hole of
  // radius 3 stands in its way at x = 60.
  const auto plate = [](double end) {
    return Block({0, 0, 0}, {100, 60, 20}).Drill({{60, 30, 0}}, 20, 3).Cut(Oblong({20, 30, 0}, {end, 30, 0}, 5, 20));
  };
  // The end comes to 40 + way, with its tip 5 farther. A way of 17 cuts into the hole, which
  // reaches from 57 to 63, with a tip at 62; 25 swallows it; 45 stops short of the rim at 100; 58
  // and 70 break through the rim, and 200 lies far outside. The 5 comes last, so that both the
  // hole and the rim have to return.
  const double ways[] = {17, 25, 45, 58, 70, 200, 5};
  std::vector<std::string> anew;
  // For each way the same shape is made from scratch, with a host of its own. The dragged body has
  // to give the very same dump, which asks for more than the right volume.
  for (const double way : ways) {
    Hosted hosted;
    anew.push_back(Dump(plate(40 + way).Make(hosted.part)));
  }
  Hosted hosted;
  Drag drag(hosted, plate(40).Make(hosted.part));
  drag.part.Call(slot::SetRepairDistantClashMode, RepairDistantClashModeOn);
  drag.Select({45, 30, 10});
  ASSERT_TRUE(drag.Start({1, 0, 0}));
  for (std::size_t i = 0; i < anew.size(); ++i) {
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({ways[i], 0, 0})) << ways[i];
    EXPECT_EQ(anew[i], Dump(drag.body)) << ways[i];
  }
}

// A groove goes past a hole, which lies in the other half of the top then. Where it may not, nothing is lost.
TEST(DraggedFaces, LeaveTheHoleThatAGrooveHasGonePast) {
  // The floor of the hole lies at 14 and that of the groove at 8, so where they overlap the groove
  // takes the hole away to its full depth.
  const auto plate = [](double groove) {
    return Block({0, 0, 0}, {120, 60, 20}).Drill({{70, 30, 14}}, 6, 4).Cut(Block({groove, 0, 8}, {groove + 8, 60, 20}));
  };
  // From 26 the groove comes to 46, 70, 86 and 114. The hole reaches from 66 to 74: the second
  // place cuts it in half, the third is past it, and at the last one the groove, 8 wide, runs over
  // the rim at 120. The first way meets neither and needs no repair.
  const double ways[] = {20, 44, 60, 88};
  std::vector<std::string> anew;
  for (const double way : ways) {
    Hosted hosted;
    anew.push_back(Dump(plate(26 + way).Make(hosted.part)));
  }
  for (const RepairDistantClashMode repair : {RepairDistantClashModeOff, RepairDistantClashModeOn}) {
    Hosted hosted;
    Drag drag(hosted, plate(26).Make(hosted.part));
    const std::string before = Dump(drag.body);
    drag.part.Call(slot::SetRepairDistantClashMode, repair);
    // Both walls and the floor are selected, so the groove keeps its width and depth on the way.
    for (const Vec3& p : {Vec3{26, 5, 15}, {34, 5, 15}, {30, 5, 8}}) drag.Select(p);
    ASSERT_TRUE(drag.Start({1, 0, 0}));
    for (std::size_t i = 0; i < anew.size(); ++i) {
      const bool isDone = i == 0 || repair == RepairDistantClashModeOn;
      EXPECT_EQ(isDone ? UpdateStatusModelChanged : UpdateStatusSolvedWithoutChange, drag.StepTo({ways[i], 0, 0}))
          << ways[i];
      // A refused step has to show the body from before the drag, although the first step had
      // already been done.
      EXPECT_EQ(isDone ? anew[i] : before, Dump(drag.body)) << ways[i];
    }
  }
}

// Of the side nothing is left between a notch that gets wider and the end.
TEST(DraggedFaces, GoNoFartherThanANotchLeavesRoom) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The notch is 10 wide at z = 0 and closes at z = 10, so it widens by 1 for each 1 that the
  // bottom goes down. With the bottom moved out by 10 it would reach from 40 to 60, exactly to the
  // end of the block, and the strip beside it would have no width. The call has to fail then and
  // leave the body as it was.
  const int body = Block({0, 0, 0}, {60, 10, 40}).Cut(Bar({{45, 0}, {55, 0}, {50, 10}}, 5, 11)).Make(part);
  const std::string before = Dump(body);
  part.Call(slot::OffsetFaces, Array<int>{FaceAt(body, {30, 2, 0})}, Array<double>{10}, 0);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  EXPECT_EQ(before, Dump(body));
}

// Their corners are round: they come along, as far as they lie on the plate, and lead nowhere else.
TEST(DraggedFaces, TakeRoundBossesAndPocketsOverTheRim) {
  for (const double way : {10, -10}) {
    const bool isBoss = way > 0;
    const PlateShape::Step step{40, 30, 20, 20, 10};
    Hosted hosted;
    const int plate = MakePlate(isBoss ? PlateShape{.bosses = {step}} : PlateShape{.pockets = {step}});
    // The middle is half way up the walls, at 25 for a boss and at 15 for a pocket. The corner is
    // what a rounding of radius 3 takes for each unit of height.
    const double middle = 20 + way / 2, corner = 9 - 9 * std::numbers::pi / 4;
    ASSERT_TRUE(RoundEdges(plate, {{30, 20, middle}, {50, 20, middle}, {50, 40, middle}, {30, 40, middle}}, 3));
    Drag drag(hosted, plate);
    drag.part.Call(slot::SetUpdateMethod, UpdateMethodAutomaticRecovery);
    for (const Vec3& p : {Vec3{30, 30, middle}, {50, 30, middle}, {40, 20, middle}, {40, 40, middle}}) drag.Select(p);
    drag.Select({40, 30, 20 + way});
    ASSERT_TRUE(drag.Start({-1, 0, 0}));
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({-35, 0, 0}));
    // The step goes from 30 to 50 in x to -5 to 15. A boss stays whole beyond the rim: 20 * 20 *
    // 10 = 4000 less four corners, each 10 high. Of a pocket only what lies in the plate is left:
    // 15 * 20 * 10 = 3000, less the two corners at its right end.
    const double added = isBoss ? 4000 - 40 * corner : -(3000 - 20 * corner);
    EXPECT_NEAR(120000 + added, Volume(plate), 1e-5);
    EXPECT_NE(0, FaceAt(plate, {15, 30, middle}));
  }
}

// The upper half of a step comes down below the lower one, or yields to that.
TEST(DraggedFaces, YieldToFixedOnesIfTheHostWants) {
  for (const bool isFixedGrowing : {true, false}) {
    Hosted hosted;
    Drag drag(hosted, MakeProfile({{0, 0}, {100, 0}, {100, 30}, {50, 30}, {50, 20}, {0, 20}}));
    // The right half drops from 30 to 15, below the left one at 20. If the fixed face grows, it
    // covers everything at 20: 100 * 20 * 60 = 120000. If the moving one grows, it does so at 15,
    // which makes 90000.
    drag.part.Call(slot::SetGrowFaceType, isFixedGrowing ? GrowFaceTypeFixed : GrowFaceTypeMoving);
    drag.Select({75, 30, 30});
    ASSERT_TRUE(drag.Start({0, 0, -1}));
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, -15}));
    EXPECT_NEAR(isFixedGrowing ? 120000 : 90000, Volume(drag.body), 1e-5);
  }
}

// A pocket whose floor has left the plate is a hole, if clashes are repaired, in whatever way the faces are changed.
TEST(DraggedFaces, GoThroughTheirBodyIfTheyMay) {
  for (const UpdateMethod method : {UpdateMethodFaceChange, UpdateMethodAutomaticRecovery, UpdateMethodAutomatic})
    for (const RepairDistantClashMode repair : {RepairDistantClashModeOff, RepairDistantClashModeOn}) {
      Hosted hosted;
      Drag drag(hosted, MakePlate({.pockets = {{30, 30, 20, 20, 5}}}));
      drag.part.Call(slot::SetUpdateMethod, method);
      drag.part.Call(slot::SetRepairDistantClashMode, repair);
      // The walls slide within their own planes along z, so it is the floor that shapes the
      // result.
      for (const Vec3& p : {Vec3{20, 30, 17}, {40, 30, 17}, {30, 20, 17}, {30, 40, 17}, {30, 30, 15}}) drag.Select(p);
      ASSERT_TRUE(drag.Start({0, 0, 1}));
      const bool isDone = repair == RepairDistantClashModeOn;
      // The floor starts at 15: -16 puts it 1 below the plate and -25 puts it 10 below. In both
      // cases the pocket becomes a hole of 20 * 20 * 20 = 8000, and what lies beyond the plate
      // must not count. Where the step is refused, the pocket keeps its 20 * 20 * 5 = 2000.
      for (const double way : {-16.0, -25.0}) {
        EXPECT_EQ(isDone ? UpdateStatusModelChanged : UpdateStatusSolvedWithoutChange, drag.StepTo({0, 0, way})) << way;
        EXPECT_NEAR(isDone ? 112000 : 118000, Volume(drag.body), 1e-5) << way;
      }
    }
}

// The floor of the pocket rises from 15 to the top at 20, where its walls have no height left and
// the block is full. The next step needs those walls again, so it must come out as if the first
// had not been. The floor is then at 10, and the pocket takes 20 * 10 * 10 = 2000.
TEST(DraggedFaces, ComeBackWithinOneDrag) {
  Hosted hosted;
  Drag drag(hosted, MakePlate({.pockets = {{50, 30, 20, 10, 5}}}));
  drag.Select({50, 30, 15});
  ASSERT_TRUE(drag.Start({0, 0, 1}));
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 5}));
  EXPECT_NEAR(120000, Volume(drag.body), 1e-5);
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, -5}));
  EXPECT_NEAR(118000, Volume(drag.body), 1e-5);
}

// A boss that is a feature of its own: it stays whole, and stands on the top.
TEST(DraggedFaces, TakeRigidFeaturesAlong) {
  // The block has 120000 and the boss 20 * 20 * 10 = 4000. One side of the boss moves it whole:
  // its left side goes from 40 to 47 and the volume stays, and a way of 0.0001 has to do the same.
  // Raising the top by 5 carries the boss up: 150000 + 4000. The side of the block leaves it in
  // its place: 126000 + 4000.
  const struct {
    const char* what;
    Vec3 selected, way;
    double volume;
    Vec3 place;
  } cases[] = {
      {"side of the boss", {60, 30, 25}, {7, 0, 0}, 124000, {47, 30, 25}},
      {"a hair", {60, 30, 25}, {1e-4, 0, 0}, 124000, {40.0001, 30, 25}},
      {"top", {10, 10, 20}, {0, 0, 5}, 154000, {50, 30, 35}},
      {"side of the block", {100, 30, 10}, {5, 0, 0}, 130000, {50, 30, 30}},
  };
  for (const auto& c : cases) {
    for (const UpdateMethod method : {UpdateMethodFaceChange, UpdateMethodAutomatic}) {
      SCOPED_TRACE(c.what + (" " + std::to_string(method)));
      Hosted hosted;
      Drag drag(hosted, MakePlate({.bosses = {{50, 30, 20, 20, 10}}}));
      std::vector<int> faces;
      // The top comes first and then the four sides; the labels 1 to 5 are given in this order.
      // The face that the boss stands on is not part of it and is named separately, as what lies
      // under it.
      for (const Vec3& point : {Vec3{50, 30, 30}, {40, 30, 25}, {60, 30, 25}, {50, 20, 25}, {50, 40, 25}}) {
        faces.push_back(FaceAt(drag.body, point));
      }
      FeatureMultipleBodyParameters body{{VOVERAD019::QORBody::FromTag(drag.body)}, kNewestVersion, 0, false, true};
      const int feature = VOVERAD019::KYMUtils::MakeFeature(body, {.topols = faces,
                                                                   .labels = {1, 2, 3, 4, 5},
                                                                   .canonicalTopols = 5,
                                                                   .unders = {FaceAt(drag.body, {10, 10, 20})},
                                                                   .underLabels = {1},
                                                                   .canonicalUnders = 1,
                                                                   .type = KYM::FeatureType::Rigid,
                                                                   .identifier = 7});
      const int system = drag.part.Call(slot::CreateCoordinateSystem, feature);
      // Compared after the step as an entity, not by its place: the drag has to keep the origin
      // that the host knows and not put another one there.
      const int origin = drag.part.Call(slot::CoordinateSystemSetOrigin, system, Position{50, 30, 20});
      ASSERT_NE(0, origin) << drag.part.Result();
      drag.part.Call(slot::SetUpdateMethod, method);
      drag.Select(c.selected);
      ASSERT_TRUE(drag.Start(c.way)) << drag.part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(c.way));
      EXPECT_NEAR(c.volume, Volume(drag.body), 1e-5);
      EXPECT_NE(0, FaceAt(drag.body, c.place));
      EXPECT_EQ(origin, drag.part.Call(slot::CoordinateSystemGetOrigin, system)) << "its frame, too";
    }
  }
}

// The second algorithm keeps a slot whole where the host has slots found: its sides move together, and an end that
// moves aside turns it about the other one.
TEST(DraggedFaces, TakeTheirSlotsAlong) {
  // The slot has a radius of 5 and its axes at x = 40 and 70, so it takes a full circle and 10
  // times the distance of the axes. Drawn out by 3 the distance is 33. With its right end moved
  // aside by 2 it turns about the left one, and the axes are sqrt(30 * 30 + 2 * 2) = 30.07 apart.
  const struct {
    const char* what;
    Vec3 selected, way, leftEnd, rightEnd;
    double length;
  } cases[] = {
      {"a side", {55, 5, 25}, {0, 0, 2}, {35, 5, 22}, {75, 5, 22}, 30},
      {"an end outwards", {75, 5, 20}, {3, 0, 0}, {35, 5, 20}, {78, 5, 20}, 33},
      {"an end aside", {75, 5, 20}, {0, 0, 2}, {35, 5, 20}, {75, 5, 22}, std::hypot(30, 2)},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    // A corner with five numbers begins an arc: its own place, the sense of turning, and the
    // centre. So {40, 15, -1, 40, 20} leads round (40, 20) to the next corner at (40, 25).
    Drag drag(hosted, MakeRoundedProfile({{0, 0}, {100, 0}, {100, 40}, {0, 40}}, 10,
                                         {{{40, 15, -1, 40, 20}, {40, 25}, {70, 25, -1, 70, 20}, {70, 15}}}));
    drag.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    drag.part.Call(slot::SetFindGeometricSlotdogsMode, FindGeometricSlotdogsTypeAuto);
    drag.Select(c.selected);
    ASSERT_TRUE(drag.Start(c.way)) << drag.part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(c.way));
    EXPECT_NEAR(40000 - 10 * (25 * kPi + 10 * c.length), Volume(drag.body), 1e-5);
    EXPECT_NE(0, FaceAt(drag.body, c.leftEnd));
    EXPECT_NE(0, FaceAt(drag.body, c.rightEnd));
  }
}

// An edge at the foot of a round shoulder is dragged out of its wall.
TEST(DraggedFaces, StretchRoundOnesWithTheirEdges) {
  // The shoulder is an arc of 60 degrees with a radius of 20 about (80, 20). It goes from (100,
  // 20), where the wall ends, up to (90, top), and sine is that of 60 degrees.
  const double sine = std::sqrt(0.75), top = 20 + 20 * sine;
  for (const GeometryStretchMode mode : {GeometryStretchModeHeightLocked, GeometryStretchModeScaled}) {
    HostedEdit edit;
    const int body = MakeRoundedProfile({{0, 0}, {100, 0}, {100, 20, 1, 80, 20}, {90, top}, {0, top}}, 40);
    // Found in the middle of the arc, at 30 degrees, before anything moves. The radius is read by
    // this tag after both steps, so the face has to remain the same one.
    const int shoulder = FaceAt(body, {80 + 20 * sine, 20, 30});
    edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    edit.part.Call(slot::SetGeometryStretchMode, GeometryTypeCylinder, mode);
    edit.Select(EdgeAt(body, {100, 20, 20}));
    ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0})) << edit.part.Result();
    for (const double step : {1.0, -3.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {step, 0, 0}));
      // The upper edge at x = 90 stays, so the chord leads from there to the dragged edge. At
      // first it is as long as the radius, since the arc has 60 degrees, and the arc rises 20 * (1
      // - cos 30) = 2.68 above it; sine serves as cos 30.
      const double chord = std::hypot(10 + step, top - 20), height = 20 * (1 - sine);
      // Scaled, the arc keeps its 60 degrees, so radius and chord stay equal. With the height
      // locked, the radius follows from chord and height as c * c / (8 * h) + h / 2. A step of 1
      // gives a chord of 20.52, and so a radius of 20.52 or of 20.98.
      const double radius = mode == GeometryStretchModeScaled ? chord : chord * chord / (8 * height) + height / 2;
      VOVERAD019::GeometryDefinition cylinder;
      VOVERAD019::BXUtils().EntityGetGeometryDefinition(shoulder, cylinder);
      EXPECT_NEAR(radius, cylinder.radius, 1e-6) << step;
    }
  }
}

// Two cylinders that form an S, between a floor and a top that they meet at an angle.
struct StretchedS : HostedFind {
  explicit StretchedS(GeometryStretchMode mode) {
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetGeometryStretchMode, GeometryTypeCylinder, mode);
  }

  // Good for one drag of one edge, which goes the whole way in a single step. It uses EXPECT
  // because an ASSERT cannot stand in a method that returns a value.
  UpdateStatus DragEdge(const Vec3& edge, const Vec3& way) {
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, EdgeAt(body, edge), 0));
    EXPECT_TRUE(StartLinearDrag(part, way)) << part.Result();
    return StepLinearDrag(part, way);
  }
  VOVERAD019::GeometryDefinition ReadHalf(bool isLower) const {
    VOVERAD019::GeometryDefinition half;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(isLower ? lower : upper, half);
    return half;
  }
  // Both axes run along y, so their distance is taken in x and z. At the start it is 40, and less
  // the two radii of 20 the gap is 0. It is positive where the cylinders are apart and negative
  // where they cross.
  double MeasureGap() const {  // 0 where they are tangent
    const auto a = ReadHalf(true), b = ReadHalf(false);
    const VOVERAD019::Vec between = a.position - b.position;
    return std::hypot(between.x, between.z) - a.radius - b.radius;
  }

  // The order of these members matters, as they are initialised in it: the points need the sine,
  // the body needs the points, and the faces are looked up on the finished body.
  const double sine = std::sqrt(0.75);
  // Both arcs span 60 degrees with a radius of 20, the lower one about (80, 30) and the upper one
  // about (40, 30). They meet at (60, 30), on the line between their centres, which is why they
  // are tangent there.
  const Vec3 foot{70, 20, 30 - 20 * sine}, middle{60, 20, 30}, top{50, 20, 30 + 20 * sine};
  const int body = MakeRoundedProfile({{0, 0},
                                       {100, 0},
                                       {100, foot.z},
                                       {foot.x, foot.z, -1, 80, 30},
                                       {middle.x, middle.z, 1, 40, 30},
                                       {top.x, top.z},
                                       {0, top.z}},
                                      40);
  const int lower = FaceAt(body, {80 - 20 * sine, 20, 20}), upper = FaceAt(body, {40 + 20 * sine, 20, 40});
};

// They stay tangent where the host looks for that: the one at the dragged edge stretches about the edge between them,
// and the other one, which turns there, keeps its far edge.
TEST(DraggedFaces, StretchTheNearHalfOfAnS) {
  for (const GeometryStretchMode mode : {GeometryStretchModeHeightLocked, GeometryStretchModeScaled}) {
    for (const bool isFoot : {true, false})
      for (const Vec3& way : {Vec3{0, 0, 2}, {3, 0, 0}, {-3, 0, 0}}) {
        SCOPED_TRACE(testing::Message() << mode << (isFoot ? " foot by " : " top by ") << way.x << " " << way.z);
        StretchedS edit(mode);
        edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
        const Vec3 dragged = isFoot ? edit.foot : edit.top;
        EXPECT_EQ(UpdateStatusModelChanged, edit.DragEdge(dragged, way));
        for (const Vec3& place : {edit.middle, isFoot ? edit.top : edit.foot}) EXPECT_NE(0, EdgeAt(edit.body, place));
        // The chord of the near half leads from the middle, which stays, to the dragged edge. For
        // the foot by {3, 0, 0} it grows from 20 to sqrt(13 * 13 + 300) = 21.66. That is the
        // radius when scaled; with the height of 2.68 locked the radius is 23.22.
        const double chord = Distance(edit.middle, dragged + way), height = 20 * (1 - edit.sine);
        EXPECT_NEAR(mode == GeometryStretchModeScaled ? chord : chord * chord / (8 * height) + height / 2,
                    edit.ReadHalf(isFoot).radius, 1e-6);
        // The near half now leaves the middle at another angle. The gap can be closed only if the
        // other half has turned with it, although both of its edges are where they were.
        EXPECT_NEAR(0, edit.MeasureGap(), 1e-6);
      }
  }
}

// The edge between them is dragged: one stretches about its far edge, and the other goes on from it.
TEST(DraggedFaces, StretchOneHalfOfAnSFromItsMiddle) {
  for (const auto mode : {GeometryStretchModeHeightLocked, GeometryStretchModeScaled})
    for (const Vec3& way : {Vec3{0, 0, 2}, {0, 0, 4}, {3, 0, 0}}) {
      SCOPED_TRACE(testing::Message() << mode << " by " << way.x << " " << way.z);
      StretchedS edit(mode);
      edit.LookFor(GeometricFindRelationshipTypeTangentAtEdge);
      EXPECT_EQ(UpdateStatusModelChanged, edit.DragEdge(edit.middle, way));
      EXPECT_NE(0, EdgeAt(edit.body, edit.middle + way));
      // The lower half is held at the foot. The upper edge is not asked for: that half goes on
      // from the moved middle and need not end where it did.
      EXPECT_NE(0, EdgeAt(edit.body, edit.foot));
      EXPECT_NEAR(0, edit.MeasureGap(), 1e-6);
    }
}

// Both stretch or turn, and cross twice, also where they had touched: the edge between them is where it was dragged to.
TEST(DraggedFaces, MeetWhereTheirEdgeIsDragged) {
  for (const auto mode : {GeometryStretchModeOff, GeometryStretchModeHeightLocked, GeometryStretchModeScaled})
    for (const double way : {-3, 2, 4}) {
      SCOPED_TRACE(testing::Message() << mode << " by " << way);
      // Unlike in the two tests before, no tangency is looked for, so the gap between the halves
      // is not measured.
      StretchedS edit(mode);
      EXPECT_EQ(UpdateStatusModelChanged, edit.DragEdge(edit.middle, {0, 0, way}));
      EXPECT_NE(0, EdgeAt(edit.body, edit.middle + Vec3{0, 0, way}));
      // With stretching off, the place of the dragged edge is all that is asked for. In the other
      // modes both far edges have to stay as well.
      if (mode == GeometryStretchModeOff) continue;
      for (const Vec3& place : {edit.foot, edit.top}) EXPECT_NE(0, EdgeAt(edit.body, place));
    }
}

// A fillet keeps its radius, so its edge goes where the faces do that it rests on, or stays.
TEST(DraggedFaces, TakeTheEdgesOfFilletsAlong) {
  const struct {
    Vec3 way;
    UpdateStatus expected;
  } cases[] = {{{0, 0, 2}, UpdateStatusModelChanged},
               {{2, 0, 0}, UpdateStatusSolvedWithoutChange},
               {{-3, 0, 0}, UpdateStatusSolvedWithoutChange}};
  for (const auto& c : cases) {
    HostedEdit edit;
    const int body = MakeFilletBlock(5);
    // The round face is to be known as a fillet, which is what ties it to its radius in the steps
    // below.
    edit.part.Call(slot::SetFindGeometricBlends, true);
    edit.Select(EdgeAt(body, {95, 30, 20}));
    ASSERT_TRUE(StartLinearDrag(edit.part, c.way)) << edit.part.Result();
    EXPECT_EQ(c.expected, StepLinearDrag(edit.part, c.way));
    // Upwards the top goes along, and the edge is found at 22. Sideways the step changes nothing,
    // and as the z of those ways is 0, the same line then asks for the edge in its old place.
    EXPECT_NE(0, EdgeAt(body, {95, 30, 20 + c.way.z}));
  }
}

// The rim's edges at the fillets go along with the others: nothing that these rest on moves.
TEST(DraggedFaces, GrowToTheRimOfAnOpenShellWithRoundCorners) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedEdit edit;
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const Vec3 low{0, 0, 0}, high{100, 60, 20};
    const int block = RoundBlock(low, high, 5).Make(edit.part);
    std::vector<int> walls;
    // The flat walls and the round corners between them are found half way up and made into a
    // sheet without floor or lid. Its upper edges, at z = 20, are the rim that is dragged to 23.
    for (const Vec3& place : Around(low, high, 5, 10)) walls.push_back(FaceAt(block, place));
    int shell = 0;
    ASSERT_EQ(0, BX_FACE_make_sheet_body(static_cast<int>(walls.size()), walls.data(), &shell));
    for (const Vec3& place : Around(low, high, 5, 20)) edit.Select(EdgeAt(shell, place));
    ASSERT_TRUE(StartLinearDrag(edit.part, {0, 0, 3})) << edit.part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {0, 0, 3})) << algorithm;
    for (const Vec3& place : Around(low, high, 5, 23)) EXPECT_NE(0, EdgeAt(shell, place)) << algorithm;
  }
}

// The halves of a top that a groove divides.
TEST(DraggedFaces, TakeAlongWhatLiesInTheirPlane) {
  const Vec3 left{20, 30, 20}, right{80, 30, 20};
  // Level 0 looks for nothing, and level 1 finds the other half. A half is 40 * 60 = 2400, so 5
  // more add 12000 to the 114000 of the grooved block, or 24000 if both go up.
  for (const int level : {0, 1}) {
    Hosted hosted;
    Drag drag(hosted, MakeGroovedBlock());
    drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane,
                   FindGeometryTypePlane, level);
    drag.Select(left);
    ASSERT_TRUE(drag.Start({0, 0, 1}));
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 5}));
    EXPECT_NEAR(level ? 138000 : 126000, Volume(drag.body), 1e-5);
    drag.part.Call(slot::OperationEnd);

    // Steps go on counting from where the drag was staged.
    ASSERT_TRUE(drag.part.Call(slot::OperationConfigure));
    drag.part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 1}));
    // The body has kept the 5 of the first drag and gets 1 more: 2400 for one half or 4800 for
    // both.
    EXPECT_NEAR(level ? 142800 : 128400, Volume(drag.body), 1e-5);
    EXPECT_EQ(level, drag.part.Call(slot::GetRelationCount));
    drag.part.Call(slot::OperationEnd);
    // Makes room for the next drag. The selection outlives it: the left half is dragged again
    // below without being picked anew.
    drag.part.Call(slot::OperationClear);
    if (!level) continue;

    // The right half stands at 26 by now. Held there it cannot follow, while at level 1 the left
    // half is not to go without it.
    const int held = drag.part.Call(slot::CreateReference, FaceAt(drag.body, right + Vec3{0, 0, 6}), 0);
    drag.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{held});
    ASSERT_EQ(ResultTypeSuccess, drag.part.Result());
    const std::string before = Dump(drag.body);
    // The refusal may come from the start or from the step, and the step is tried only if the
    // start has passed. In either case the body has to be untouched.
    const bool isRefused = !drag.Start({0, 0, 1}) || drag.StepTo({0, 0, 5}) == UpdateStatusNotSolved;
    EXPECT_TRUE(isRefused);
    EXPECT_EQ(before, Dump(drag.body));
  }
}

namespace {

// A plate with two slots in a row, each other's image in the plane x = 50. They are looked for with their round ends.
struct SlotDrag : Drag {
  // The level is set for both directions of the pair, from plane to round face and back, so that a
  // side can lead to an end and an end to a side. The left slot is selected whole, and the tests
  // look at whether the right one follows.
  SlotDrag(Hosted& hosted, int level) : Drag(hosted, Make()) {
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, kPlane, kRound, level);
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, kRound, kPlane, level);
    for (const Vec3& place : {Vec3{25, 5, 15}, {25, 5, 25}, {10, 5, 20}, {40, 5, 20}}) Select(place);
  }
  // Static, as the base class is given the body before this object exists. It also serves a test
  // that wants the same plate without this selection.
  static int Make() {
    // Here x is the axis of the left round end, and the other one is 20 farther. With a radius of
    // 5 the slots reach from 10 to 40 and from 60 to 90.
    const auto slotFrom = [](double x) {
      return std::vector<ProfileCorner>{{x, 15, -1, x, 20}, {x, 25}, {x + 20, 25, -1, x + 20, 20}, {x + 20, 15}};
    };
    return MakeRoundedProfile({{0, 0}, {100, 0}, {100, 40}, {0, 40}}, 10, {slotFrom(15), slotFrom(65)});
  }
  static constexpr auto kPlane = FindGeometryTypePlane, kRound = FindGeometryTypeCylinderPartial;
};

}  // namespace

// Sides in one plane, which bring their round ends along.
TEST(DraggedFaces, TakeAlongASlotInARow) {
  Hosted hosted;
  SlotDrag drag(hosted, 1);
  // This leads from the sides of the first slot to those of the second, which lie in the same
  // planes. The round ends of the second one follow by the tangent pairs that SlotDrag has set.
  // Shifted slots keep their volume, so the places below tell whether the second one came along.
  drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, drag.kPlane, drag.kPlane, 1);
  const double before = Volume(drag.body);
  ASSERT_TRUE(drag.Start({0, 0, 1})) << drag.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 0.7}));
  EXPECT_NEAR(before, Volume(drag.body), 1e-5);
  for (const Vec3& place : {Vec3{75, 5, 15.7}, {75, 5, 25.7}, {60, 5, 20.7}, {90, 5, 20.7}}) {
    EXPECT_NE(0, FaceAt(drag.body, place));
  }
}

// Neither end loses touch with the side that stays, nor do the ends of the slot in a row: by classes at level one, nor
// by relations without a word of edges.
TEST(DraggedFaces, LeaveTheEndsOfTheirSlotsRound) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const bool isByClasses : {true, false}) {
      SCOPED_TRACE(testing::Message() << algorithm << (isByClasses ? " by classes" : " by relations"));
      Hosted hosted;
      Drag drag(hosted, SlotDrag::Make());
      drag.part.Call(slot::SetConfigureAlgorithm, algorithm);
      if (isByClasses) {
        drag.part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
        // The data is read, changed in a few places and handed back, so that the other levels stay
        // as the host had them.
        GeometricFindData data;
        drag.part.Call(slot::GetGeometricFindData, data);
        data.levels[GeometricFindRelationshipTypeSamePlane][GeometricFindGeometryTypePlane] = GeometricFindLevelOne;
        for (const auto shape : {GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCylinder}) {
          data.levels[GeometricFindRelationshipTypeTangentAtEdge][shape] = GeometricFindLevelOne;
        }
        drag.part.Call(slot::SetGeometricFindData, data);
      } else {
        constexpr auto kPlane = SlotDrag::kPlane, kRound = SlotDrag::kRound;
        drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, kPlane, kPlane, 1);
        drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangent, kPlane, kRound, 1);
        drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangent, kRound, kPlane, 1);
      }
      // One side is dragged, from 15 to 17, while the opposite one stays at 25. Both slots are
      // then 8 wide instead of 10, and ends that still touch both sides have a radius of 4. With
      // the axes 20 apart as before, each slot takes 10 * (16 * pi + 8 * 20).
      drag.Select({25, 5, 15});
      ASSERT_TRUE(drag.Start({0, 0, 1})) << drag.part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 2}));
      EXPECT_NEAR(40000 - 20 * (16 * kPi + 8 * 20), Volume(drag.body), 1e-5);
    }
  }
}

// The plane between them stays.
TEST(DraggedFaces, TakeAlongTheImageOfASlot) {
  Hosted hosted;
  SlotDrag drag(hosted, 2);
  // The plane at x = 50 is put into the body and named as symmetry plane. Sides are then matched
  // with sides and round ends with round ends.
  const int mirror = VOVERAD019::BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0});
  drag.part.Call(slot::GeometryAddToBody, mirror, drag.body, 0LL);
  drag.part.Call(slot::SetSymmetryPlanes, Array<int>{drag.part.Call(slot::CreateReference, mirror, 0)});
  for (const auto shape : {drag.kPlane, drag.kRound}) {
    drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeSymmetric, shape, shape, 2);
  }
  ASSERT_TRUE(drag.Start({1, 0, 0})) << drag.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0.7, 0, 0}));
  // The left slot goes from 10 and 40 to 10.7 and 40.7. Its image goes the other way, from 60 and
  // 90 to 59.3 and 89.3.
  for (const double x : {10.7, 40.7, 59.3, 89.3}) EXPECT_NE(0, FaceAt(drag.body, {x, 5, 20}));
}

// A pivot that would hold what lies in the dragged plane is let go.
TEST(DraggedFaces, TakeAlongARoundedBossInTheirPlane) {
  Hosted hosted;
  const int plate = MakePlate({.bosses = {{30, 30, 20, 20, 10}, {70, 30, 20, 20, 10}}});
  std::vector<Vec3> corners;
  // The eight upright edges of the two bosses.
  for (const double x : {20, 40, 60, 80}) corners.insert(corners.end(), {{x, 20, 25}, {x, 40, 25}});
  ASSERT_TRUE(RoundEdges(plate, corners, 3));
  Drag drag(hosted, plate);
  drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane,
                 FindGeometryTypePlane, 1);
  drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangent, FindGeometryTypePlane,
                 FindGeometryTypeCylinderPartial, 1);
  const double before = Volume(drag.body);
  drag.Select({30, 40, 25});
  ASSERT_TRUE(drag.Start({0, 1, 0})) << drag.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 5, 0}));
  // The dragged side and the one in its plane are each 20 long and 10 high, so 5 more add 1000 to
  // either boss. The fillets are moved and keep their radius, so what they take stays the same.
  EXPECT_NEAR(before + 2000, Volume(drag.body), 1e-5);
}

// The fillet that follows it looks for nothing of its own: the round corner behind that one stays.
TEST(DraggedFaces, LeaveWhatOnlyTheirFilletsAreTiedTo) {
  Hosted hosted;
  const int angle = MakeProfile({{0, 0}, {50, 0}, {50, 5}, {5, 5}, {5, 40}, {0, 40}});
  ASSERT_TRUE(RoundEdges(angle, {{5, 30, 5}}, 3));
  // The inner fillet of 3 and this outer one of 8 are both about (8, 8), as the walls are 5 thick.
  // They are concentric, so the option set below would tie them together if the search went on
  // from the fillet.
  ASSERT_TRUE(RoundEdges(angle, {{0, 30, 0}}, 8));
  Drag drag(hosted, angle);
  drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeConcentric, FindGeometryTypeCylinderPartial,
                 FindGeometryTypeCylinderPartial, 1);
  drag.Select({30, 30, 5});
  ASSERT_TRUE(drag.Start({0, 0, 1})) << drag.part.Result();
  const double before = Volume(angle);
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 1}));
  // The dragged face and its fillet together cover x from 5 to 50, and go up by 1: 45 * 60 * 1.
  EXPECT_NEAR(before + 45 * 60, Volume(angle), 1e-5);
}

// It has a label, or the host wants those that are known by their shape.
TEST(DraggedFaces, KeepAChamferThatIsKnown) {
  enum Known { No, ByLabel, ByShape };
  for (const Known known : {No, ByLabel, ByShape}) {
    SCOPED_TRACE(known);
    Hosted hosted;
    Drag drag(hosted, MakeChamferBlock(5));
    ChamferData chamfer;
    chamfer.chamferFace = FaceAt(drag.body, {97.5, 30, 17.5});
    chamfer.unders = {{TopFace(drag.body)}, {FaceAt(drag.body, {100, 30, 5})}};
    chamfer.params = {5, 5};
    chamfer.orientations = {ChamferOrientationTypeSecond, ChamferOrientationTypeSecond};
    chamfer.chamferType = ChamferTypeEdgeOffset;
    if (known == ByLabel) drag.part.Call(slot::MakeChamfer, chamfer);
    if (known == ByShape) drag.part.Call(slot::SetFindGeometricChamfers, true);
    drag.Select({50, 30, 20});
    ASSERT_TRUE(drag.Start({0, 0, 1}));
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 5}));
    // The top goes from 20 to 25. A plain face runs on in its plane, and the cut grows to 10 by
    // 10: 150000 - 50 * 60 = 147000. A known chamfer is taken along and stays 5 by 5: 150000 -
    // 12.5 * 60 = 149250.
    EXPECT_NEAR(known == No ? 147000 : 149250, Volume(drag.body), 1e-5);
  }
}

// The block gets thinner than the chamfer is deep, and thicker again: without its side the chamfer is a plain face.
TEST(DraggedFaces, MoveOnOnceALabelledChamferHasLostItsSide) {
  Hosted hosted;
  Drag drag(hosted, MakeChamferBlock(5));
  drag.LabelChamfers();
  drag.Select({50, 30, 20});
  // Down by 16 the block is 4 high, and a chamfer of 5 leaves nothing of the side at x = 100: 60 *
  // (400 - 12) = 23280. Its face lies in the plane x + z = 99 now. Up by 8, it runs on in that
  // plane to x = 87 at the new top, z = 12: 60 * (12 * 99 - 72) = 66960.
  for (const auto& [way, volume] : {std::pair(-16, 23280), std::pair(8, 66960)}) {
    ASSERT_TRUE(drag.Start({0, 0, 1}));
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, double(way)}));
    EXPECT_NEAR(volume, Volume(drag.body), 1e-5);
    // Ended, not aborted: the second drag starts from the thin block, and the selection still
    // holds for it.
    drag.part.Call(slot::OperationEnd);
    drag.part.Call(slot::OperationClear);
  }
}

// Where the top is in two, or all that is round, a chamfer lies beside several faces on either side. Cut lengthwise it
// is made of strips, of which one may touch neither of them.
TEST(DraggedFaces, KeepChamfersInPiecesOrBesideThem) {
  const auto makeCutRim = [] {
    const int body = MakeCutRim();
    // With the top cut in two, a chamfer at the rim can have two faces above it. The case selects
    // both halves.
    EXPECT_EQ(0, BX_FACE_split_at_param(TopFace(body), 38, BX::ParamDirection::U, nullptr, nullptr, nullptr, nullptr,
                                        nullptr));
    return body;
  };
  // The lip of a flange ends aslant, and its edge is in two: the longer part reaches far enough away from there only
  // with the other.
  const auto makeLipped = [] {
    const int body = MakeLippedCorner();
    ImprintPlane(body, kernel::MakePlane(kernel::Frame({35, 0, 0}, {1, 0, 0})));
    return body;
  };
  // The planes stand across the given unit vector, at these distances from the origin. Along x, 96
  // and 98 divide a chamfer between 95 and 100 into three strips, of which the middle one touches
  // neither the top nor the side.
  const auto cutAt = [](int body, const Vec3& across, std::initializer_list<double> places) {
    for (const double place : places) ImprintPlane(body, kernel::MakePlane(kernel::Frame(place * across, across)));
    return body;
  };
  const Vec3 end{99 - 10 * std::sqrt(2.0), 104, 34.5}, along{1, 0, 0}, up{0, 0, 1};
  // Cutting faces into pieces takes nothing away, so the volumes are those of whole shapes. The
  // countersunk block has a hole of radius 5 with a chamfer of 2, which takes pi * (20 + 8 / 3) =
  // 71.21 beside the hole. With the top raised by 2 this leaves 132000 - 550 * pi - 71.21 =
  // 130200.91, and where the hole is shifted, 118357.99.
  const struct {
    const char* what;
    // Some of the makers capture the helper above, so a plain pointer to a function would not do.
    std::function<int()> make;
    std::vector<Vec3> faces;
    Vec3 way;
    double volume;
  } cases[] = {
      {"a lip in two", makeLipped, {end}, {-1, 0, 0}, 37883.737806},
      {"a top in two", makeCutRim, {{20, 30, 20}, {80, 30, 20}}, {0, 0, 2}, 128166.666667},
      {"over halves", [] { return InHalves(MakeCountersunk(), 0.7); }, {{5, 5, 20}}, {0, 0, 2}, 130200.914661},
      {"halves", [] { return InHalves(MakeCountersunk(), 0.7); }, {{45, 30, 5}, {55, 30, 5}}, {1.5, 1, 0}, 118357.994},
      {"past a seam", [&] { return cutAt(MakeCountersunk(), along, {40}); }, {{45, 30, 9}}, {-8, 0, 0}, 118357.994},
      {"strips",
       [&] {
         return cutAt(MakeChamferBlock(5), along, {96, 98});
       },
       {{50, 30, 20}},
       {0, 0, 5},
       149250},
      {"round strips",
       [&] {
         // The countersink lies between 18 and 20, so 18.5 and 19 make three rings of it. The cut
         // at 16.5 divides the wall of the hole below.
         return cutAt(MakeCountersunk(), up, {16.5, 18.5, 19});
       },
       {{5, 5, 20}},
       {0, 0, 2},
       130200.914661},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    Drag drag(hosted, c.make());
    drag.part.Call(slot::SetFindGeometricChamfers, true);
    for (const Vec3& place : c.faces) drag.Select(place);
    ASSERT_TRUE(drag.Start(c.way));
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(c.way));
    // Coarser than elsewhere, as some of the expected volumes are given with three decimals.
    EXPECT_NEAR(c.volume, Volume(drag.body), 1e-3);
  }
}

// As if the shell had been made afterwards. Its inner corner meets other faces than the outer one.
TEST(DraggedFaces, KeepTheWallsBehindACutCorner) {
  // The same body is dragged twice, hollowed before the drag in one round and after it in the
  // other. The volumes have to agree, so no expected number is needed. The flag is also the index:
  // 0 for the shell made last, 1 for the one that was dragged.
  double volumes[2];
  for (const bool isShell : {false, true}) {
    HostedFind hosted;
    Drag drag(hosted, MakeCutCorner());
    if (isShell) {
      ASSERT_TRUE(HollowFromBelow(drag.body));
    }
    // Offsets are looked for, so that the inner faces can follow the outer ones at the thickness
    // of the wall.
    hosted.LookFor(GeometricFindRelationshipTypeOffset);
    drag.part.Call(slot::SetFindGeometricChamfers, true);
    drag.Select({50, 30, 20});
    ASSERT_TRUE(drag.Start({0, 0, 1}));
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 3}));
    if (!isShell) {
      ASSERT_TRUE(HollowFromBelow(drag.body));
    }
    volumes[isShell] = Volume(drag.body);
  }
  EXPECT_NEAR(volumes[0], volumes[1], 1e-6);
}

TEST(DraggedFaces, KeepCornersBesideThem) {
  const auto makeRounded = [] {
    const int block = MakeBlock();
    // The three edges meet at (100, 0, 20), where the fillets of radius 5 leave a round patch
    // between them.
    EXPECT_TRUE(RoundEdges(block, {{50, 0, 20}, {100, 30, 20}, {100, 0, 10}}, 5));
    return block;
  };
  // 4 high, and wider cut than that at (100, 60).
  const auto makeCutPlate = [] {
    const std::vector<Vec3> low = {{0, 0, 0}, {100, 0, 0}, {100, 50, 0}, {90, 60, 0}, {0, 60, 0}};
    NetBuilder builder(BX::BodyType::Solid);
    std::vector<Vec3> high = low;
    for (Vec3& corner : high) corner.z = 4;
    // The outline runs anticlockwise seen from above. The bottom takes it in reverse, so that it
    // faces down, and the walls follow it from corner to corner, so that they face outwards.
    builder.Polygon(std::vector<Vec3>(low.rbegin(), low.rend()));
    builder.Polygon(high);
    for (std::size_t i = 0; i < low.size(); ++i) {
      const std::size_t next = (i + 1) % low.size();
      builder.Polygon(std::vector<Vec3>{low[i], low[next], high[next], high[i]});
    }
    return builder.Commit();
  };
  // With the top at 25 the fillets are 95, 55 and 20 long up to the corner and take 170 * 5.365 =
  // 912.06. The patch takes 125 - 125 * pi / 6 = 59.55, which leaves 149028.39. The corner of the
  // thin plate stays cut by 10 by 10: 4 * (105 * 60 - 50) = 25000.
  const struct {
    const char* what;
    int (*make)();
    Vec3 place, way;
    double volume;
  } cases[] = {
      {"three fillets and their patch", makeRounded, {50, 30, 20}, {0, 0, 5}, 149028.39},
      {"a cut corner", makeCutPlate, {100, 20, 2}, {5, 0, 0}, 25000},
      {"three cuts and their corner", MakeCutCorner, {100, 30, 5}, {2, 0, 0}, 120208.33},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    Drag drag(hosted, c.make());
    drag.part.Call(slot::SetFindGeometricChamfers, true);
    drag.Select(c.place);
    // Dumped with its labels, as the abort has to bring those back too.
    const std::string before = Dump(drag.body, DumpWith::Labels);
    ASSERT_TRUE(drag.Start(c.way));
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(c.way));
    EXPECT_NEAR(c.volume, Volume(drag.body), 0.01);
    drag.part.Call(slot::OperationAbort);
    EXPECT_EQ(before, Dump(drag.body, DumpWith::Labels));
  }
}

// The corner rests on the chamfers alone, not on the dragged face.
TEST(DraggedFaces, KeepTheCornerOfLabelledChamfers) {
  Hosted hosted;
  Drag drag(hosted, MakeCutCorner());
  drag.LabelChamfers();
  drag.Select({100, 30, 5});
  ASSERT_TRUE(drag.Start({1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({2, 0, 0}));
  // The same volume as in the test before, where the chamfers are known by their shape: 102 * 60 *
  // 20 = 122400, less 2191.67 for the three cuts and their corner.
  EXPECT_NEAR(120208.33, Volume(drag.body), 0.01);
}

// Every other kind of drag: what it is staged and stepped with.
TEST(DraggedFaces, FollowEveryKindOfDrag) {
  const double up[] = {0, 0, 1}, along[] = {0, 1, 0}, top[] = {0, 0, 20}, edge[] = {100, 0, 0};
  // The boss has a radius of 8 and a height of 10 and is shifted, so it keeps its 640 * pi. The
  // side is turned by 0.1 about its lower edge: at the top it leans out by 20 * tan(0.1), a wedge
  // of 60 * 200 * tan(0.1). The transform lifts the top by 5.
  const struct {
    const char* what;
    int (*make)();
    Vec3 selected;
    std::function<void(InteractionHandle&)> stage, step;
    double volume;
    Vec3 place;
  } cases[] = {
      {"round boss in a plane",
       [] {
         return MakePlate({.roundBosses = {{30, 30, 8, 10}}});
       },
       {38, 30, 25},
       [&](InteractionHandle& part) { part.Call(slot::OperationSetDragPlanar, top, up, top); },
       [](InteractionHandle& part) {
         // This is a place, not a way. Seen from the start at (0, 0, 20) it is a move by (10, 5,
         // 0), which brings the selected point from {38, 30, 25} to {48, 35, 25}.
         const double place[] = {10, 5, 20};
         part.Call(slot::OperationStepDragPlanar, place);
       },
       120000 + 640 * kPi,
       {48, 35, 25}},
      {"side turned",
       [] { return MakeBlock(); },
       {100, 30, 10},
       [&](InteractionHandle& part) { part.Call(slot::OperationSetDragRotate, edge, along); },
       [](InteractionHandle& part) { part.Call(slot::OperationStepDragRotate, 0.1); },
       120000 + 60 * 200 * std::tan(0.1),
       {100 + 10 * std::tan(0.1), 30, 10}},
      {"top by a transform",
       [] { return MakeBlock(); },
       {50, 30, 20},
       [](InteractionHandle& part) { part.Call(slot::OperationSetDragByTransform); },
       [](InteractionHandle& part) {
         const double matrix[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 5}, {0, 0, 0, 1}};
         part.Call(slot::OperationStepDragByTransform, matrix);
       },
       150000,
       {50, 30, 25}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    Drag drag(hosted, c.make());
    drag.Select(c.selected);
    // The order counts: the kind of drag is staged, then configured, then started. The step gives
    // the new target, and the update returns what became of it.
    c.stage(drag.part);
    ASSERT_EQ(ResultTypeSuccess, drag.part.Result());
    ASSERT_TRUE(drag.part.Call(slot::OperationConfigure));
    drag.part.Call(slot::OperationStart);
    c.step(drag.part);
    EXPECT_EQ(UpdateStatusModelChanged, drag.part.Call(slot::OperationUpdate));
    EXPECT_NEAR(c.volume, Volume(drag.body), 1e-5);
    EXPECT_NE(0, FaceAt(drag.body, c.place));
  }
}

// The upright edge at (20, 0) lies in three planes: one is dragged, and one of the others has to follow.
TEST(DraggedFaces, TurnAlikeInWhicheverOrderTheyArePicked) {
  const kernel::Transform upright = kernel::Transform::Rotation({}, {1, 0, 0}, kPi / 2);
  // The outline of a bar is given in x and z, and the bar lies between 10 and 15 in y. Turned by a
  // right angle about x it stands upright: its corners are (25, 20), (30, 0) and (20, 0) seen from
  // above, and it goes from 10 to 15 in z.
  const Workpiece rib = Bar({{25, -20}, {30, 0}, {20, 0}}, 10, 15).At(upright);
  const double place[] = {0, 0, 5}, along[] = {0, 1, 0};
  for (const bool isSideFirst : {true, false}) {
    SCOPED_TRACE(isSideFirst);
    Hosted hosted;
    Drag drag(hosted, Block({}, {60, 40, 10}).Add(Block({20, 10, 10}, {50, 30, 20})).Add(rib).Make(hosted.part));
    drag.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    for (const auto from : {FindGeometryTypePlane, FindGeometryTypeLinearEdge}) {
      for (const auto to : {FindGeometryTypePlane, FindGeometryTypeLinearEdge})
        drag.part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, from, to, 1);
    }
    // The slanted face leads from (20, 0) to (25, 20), so at y = 5 it has come 1.25 farther in x.
    const Vec3 side = {50, 20, 15}, slanted = {21.25, 5, 12.5};
    drag.Select(isSideFirst ? side : slanted);
    drag.Select(isSideFirst ? slanted : side);
    drag.part.Call(slot::OperationSetDragRotate, place, along);
    ASSERT_TRUE(drag.part.Call(slot::OperationConfigure));
    drag.part.Call(slot::OperationStart);
    drag.part.Call(slot::OperationStepDragRotate, 0.07);
    EXPECT_EQ(UpdateStatusModelChanged, drag.part.Call(slot::OperationUpdate));
    // The front of the lower block has to stay, although its plane goes through the edge that the
    // slanted face takes along.
    EXPECT_NE(0, FaceAt(drag.body, {5, 0, 5}));
    // Before the turn there are 24000 + 6000, and 375 of the rib outside the upper block: 30375
    // together. Both orders of picking have to come to this one volume.
    EXPECT_NEAR(30360.829, Volume(drag.body), 1e-3);
  }
}

TEST(DraggedFaces, AreDraggedWithoutStaging) {
  Hosted hosted;
  Drag drag(hosted, MakeHoled());
  drag.Select({20, 30, 20});
  const double origin[] = {0, 0, 20}, up[] = {0, 0, 1};
  drag.part.Call(slot::DragLinearStart, origin, up, origin);
  ASSERT_EQ(ResultTypeSuccess, drag.part.Result());
  // A second start is refused while the first drag is on, and must not disturb it: the steps below
  // still work.
  drag.part.Call(slot::DragLinearStart, origin, up, origin);
  EXPECT_EQ(ResultTypeOperationStaged, drag.part.Result());
  // The heights are places in space: from the origin at 20, a step to 25 makes the block 25 high.
  // The 3 and 3 lie across the direction and count for nothing. Going to 27 and back shows that 25
  // is reached from above as well.
  for (const double height : {25.0, 27.0, 25.0}) {
    const double place[] = {3, 3, height};
    EXPECT_EQ(UpdateStatusModelChanged, drag.part.Call(slot::DragLinearStep, place));
    EXPECT_NEAR((6000 - 25 * kPi) * height, Volume(drag.body), 1e-5);
  }
  drag.part.Call(slot::DragLinearEnd);
  EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
  EXPECT_NEAR((6000 - 25 * kPi) * 25, Volume(drag.body), 1e-5);
}

TEST(DraggedFaces, GoWithTheHostsUndo) {
  Hosted hosted;
  Drag drag(hosted, MakeHoled());
  const int reference = drag.part.Call(slot::CreateReference, FaceAt(drag.body, {20, 30, 20}), 0);
  drag.part.Call(slot::AddSelectedReference, reference);
  const std::string before = Dump(drag.body);
  // One mark is made before the drag and the other after it has been cleared, so rolling between
  // them spans the whole operation.
  const int first = drag.part.Call(slot::CreateMark);
  ASSERT_TRUE(drag.Start({0, 0, 1}));
  drag.part.TrackNextCalls(true);
  for (const double height : {3.0, 5.0}) {
    EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, height}));
    // Held while the records are read, as the reading is itself done by calls. It is let go before
    // the next step, which has to bring records of its own.
    drag.part.KeepTrackingData(true);
    Array<int> records;
    int named = 0;
    drag.part.Call(slot::TrackingGetBrentaMapData, &records);
    for (const int record : records) {
      Array<int> tags;
      drag.part.Call(slot::TrackingDataGetNewTags, record, &tags);
      for (const int tag : tags) named += tag == TopFace(drag.body);
    }
    EXPECT_EQ(2, named) << "by the kernel's marks and by the toolkit, at " << height;
    drag.part.KeepTrackingData(false);
  }
  drag.part.Call(slot::OperationEnd);
  drag.part.Call(slot::OperationClear);
  const std::string after = Dump(drag.body);
  const int second = drag.part.Call(slot::CreateMark);
  // Several rounds, as a single one would not tell whether the marks outlast the rolling. The
  // reference is older than both marks, and has to lead to the top again after each roll forward.
  for (int i = 0; i < 3; ++i) {
    drag.part.Call(slot::RollToMark, first);
    EXPECT_EQ(before, Dump(drag.body));
    drag.part.Call(slot::RollToMark, second);
    EXPECT_EQ(after, Dump(drag.body));
    EXPECT_EQ(TopFace(drag.body), drag.part.Call(slot::ReferenceGetEntity, reference));
  }
}

TEST(DraggedFaces, TellTheirSmallChanges) {
  Hosted hosted;
  Drag drag(hosted, MakeBlock());
  drag.Select({50, 30, 20});
  SmallChangeData thresholds;
  // A step of 0.001 lies below this and is reported as one change of distance. A step of 5 lies
  // above it and is not reported.
  thresholds.distance = 0.01;
  SmallChangeReport report;
  const auto ask = [&] {
    // Emptied first, so that no count can be left over from the question before.
    report = {};
    drag.part.Call(slot::OperationGetSmallChangeReport, thresholds, 0, report);
    return drag.part.Result();
  };
  drag.part.Call(slot::SetSmallChangeReportingFlag, true);
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1};
  drag.part.Call(slot::OperationSetDragLinear, origin, up, origin);
  // Being staged is not enough: there is no report before the operation is configured.
  EXPECT_EQ(ResultTypeNotConfigured, ask());
  ASSERT_TRUE(drag.part.Call(slot::OperationConfigure));
  drag.part.Call(slot::OperationStart);
  drag.StepTo({0, 0, 0.001});
  EXPECT_EQ(ResultTypeSuccess, ask());
  EXPECT_EQ(1, report.distanceChangeCount);
  drag.StepTo({0, 0, 5});
  EXPECT_EQ(ResultTypeSuccess, ask());
  EXPECT_EQ(0, report.distanceChangeCount);

  drag.part.Call(slot::OperationAbort);
  drag.part.Call(slot::OperationClear);
  // Switched off before the next drag starts. Asking fails then, although the step is just as
  // small as the first one was.
  drag.part.Call(slot::SetSmallChangeReportingFlag, false);
  ASSERT_TRUE(drag.Start({0, 0, 1}));
  drag.StepTo({0, 0, 0.001});
  EXPECT_EQ(ResultTypeFailed, ask());
}

TEST(DraggedFaces, SurviveWhatFailsOnTheWay) {
  Hosted hosted;
  Drag drag(hosted, MakeFilleted());
  drag.Select({50, 30, 20});
  const std::string before = Dump(drag.body);
  ASSERT_TRUE(drag.Start({0, 0, 1}));
  std::vector<int> positions;
  // One good step is watched: the positions that it passes and the number of calls that it makes.
  // The failures below are placed by these.
  StaticData::RecordPositions(&positions);
  const int callsBefore = CallsSoFar();
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 5}));
  const int calls = CallsSoFar() - callsBefore;
  StaticData::RecordPositions(nullptr);
  const std::string after = Dump(drag.body);
  // The step is repeated before the arrays are counted, so that the count belongs to a drag that
  // is already under way.
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo({0, 0, 5}));
  const int arrays = LiveArrays();
  // Asked after each failure: the same step has to give the same status and the same body, and
  // leave as many arrays alive as before.
  const auto works = [&] {
    return drag.StepTo({0, 0, 5}) == UpdateStatusModelChanged && after == Dump(drag.body) && arrays == LiveArrays();
  };

  // As a set, a position is tried once, however often the step passes it.
  for (const int position : std::set<int>(positions.begin(), positions.end())) {
    if (position == 47) continue;
    StaticData::AbortAt(position);
    drag.StepTo({0, 0, 5});
    EXPECT_EQ(ResultTypeAborted, drag.part.Result()) << position;
    // An aborted step puts the body back to where the drag began, not to the good step of 5 that
    // came before it.
    EXPECT_EQ(before, Dump(drag.body)) << position;
    // Both the position and the abort that it raised are taken back before the drag is tried
    // again.
    StaticData::AbortAt(0);
    StaticData::ClearAbort();
    EXPECT_TRUE(works()) << position;
  }
  // The calls fail in turn for want of memory, from the first to the last that a good step makes.
  for (int nth = 1; nth <= calls; ++nth) {
    UpdateStatus status{};
    {
      // The failure is in force for this one step. Its scope ends before the body is dumped and
      // before the step that has to work again.
      const FailingCall failure(nullptr, nth, BX::Error::NoMemory);
      status = drag.StepTo({0, 0, 5});
    }
    // A call refused at the door leaves the last step.
    const std::string shape = Dump(drag.body);
    // Two endings are right. Either the step is done in spite of the failure, or refused with
    // ResultTypeFailed, and the body has the shape of the step to 5, which the good step before
    // had left. Or the step is not done, and the body is back where the drag began.
    const bool isDone = status == UpdateStatusModelChanged || drag.part.Result() == ResultTypeFailed;
    EXPECT_TRUE((isDone && shape == after) || (status != UpdateStatusModelChanged && shape == before))
        << "failure of call " << nth;
    EXPECT_TRUE(works()) << "after the failure of call " << nth;
  }
}
