// A host that drags the faces of bent sheet metal.

#include <gtest/gtest.h>

#include <algorithm>

#include "adaptors/BentPlate.h"
#include "adaptors/CornerSheet.h"
#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "api/Hosted.h"
#include "api/LinearDrag.h"
#include "geometry/Dir.h"
#include "host/Geometry.h"
#include "host/Operations.h"
#include "host/slots/Blend.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Connector.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Part.h"
#include "host/slots/Plate.h"
#include "host/slots/Relation.h"
#include "host/slots/Section.h"
#include "host/slots/Selection.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Net.h"
#include "modelling/AlternateHost.h"
#include "support/Finding.h"
#include "support/FoldedSheets.h"
#include "support/KernelAsk.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

// A host with one bent plate that the tests select, drag and measure. The expected numbers rest on
// its shape: a level plate from x = 0 to 100 with z from 0 to 2, an upright one with x from 103 to
// 105 that reaches z = 60, both 40 wide, and a quarter bend about x = 100, z = 5 with the radii 3
// and 5. Its volume is thus 40 * (2 * 100 + 2 * 55 + 4 * pi) = 12902.655, from which the volumes
// after an edit are counted.
struct SheetMetalEdit : Hosted, BentPlate {
  using BentPlate::level_, BentPlate::levelOuter_, BentPlate::upright_, BentPlate::uprightOuter_;

  // The selection takes references, so the face gets one first. Has to come before Start, which
  // drags what is selected.
  void Select(int face) { part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0)); }
  bool Start(const Vec3& direction) { return StartLinearDrag(part, direction); }
  // The place is counted from where the drag began, not from the last step: after a step to 5 and
  // one to -40, the outer side is looked for at 105 - 40 = 65.
  UpdateStatus StepTo(const Vec3& place) { return StepLinearDrag(part, place); }
  int Face(const Vec3& place) const { return FaceAt(body_, place); }
  int End() const { return end_; }
  // Gives the end at x = 0 to the level plate as a border face. A test that needs this calls it
  // before it configures its operation.
  void MakeEndABorder() { VOVERAD019::KYMUtils::AddPlateBorderFaces(kVersion, level_, {end_}); }
  double StartVolume() const { return start_; }
  int Outer() const { return uprightOuter_; }
  int Body() const { return body_; }
  int InnerBend() const { return innerBend_; }
  int OuterBend() const { return outerBend_; }
  int Joint() const { return joint_; }
  double JointRadius() const { return VOVERAD019::KYMUtils::AskJointRadius(kVersion, joint_); }
  // Lets a test give the joint a radius that differs from that of its bend.
  void SetJointRadius(double radius) { VOVERAD019::KYMUtils::SetJointRadius(kVersion, joint_, radius); }

 private:
  // Read while the fixture is built. The bases come first, so body_ exists by then, and nothing
  // has been dragged yet.
  const double start_ = Volume(body_);
};

// Parts a bend along its axis, as other systems write them.
void PartIntoStrips(int body, int bend, int strips) {
  // The surface and the limits are read before the first cut, and the cuts are made from these
  // values alone. So it does not matter that a cut changes the faces.
  const kernel::Net net = kernel::ReadNet(std::array{bend});
  const kernel::Surface& surface = *net.faces[0].surface;
  // A point inside the face is the origin from which its angles are unwrapped. Its v also gives
  // the height at which the strips are looked up later.
  const kernel::Uv amid = surface.Nearest(*kernel::InteriorPoint(kernel::PatchOf(net, 0)));
  double low = amid.u, high = amid.u;
  for (const kernel::Net::Loop& loop : net.faces[0].loops)
    for (const kernel::Net::Fin& fin : loop.fins) {
      // The starts of the fins suffice to find the limits, since the corners of the face lie at
      // its lowest and its highest angle.
      const double u = surface.Nearest(kernel::ArcOf(net, fin).Start()).u;
      // Shifts the angle by whole turns to the one nearest to the inner point. With amid.u = 6.2
      // and u = 0.1 the quotient is 0.97, which rounds to 1 and gives 6.383. This holds for a face
      // that reaches less than half a turn to either side of that point.
      const double there = u + kernel::kTurn * std::round((amid.u - u) / kernel::kTurn);  // the seam may lie between
      low = std::min(low, there), high = std::max(high, there);
    }
  const double width = (high - low) / strips;
  // One cut fewer than there are strips, so a count of 1 leaves the face whole.
  for (int i = 1; i < strips; ++i) {
    // The middle of strip i lies beyond the cut at i * width, hence in the piece that is still
    // undivided. For three strips from 0 to 1.5, the first round looks at 0.75 and cuts at 0.5,
    // the second looks at 1.25 and cuts at 1.0. The face is looked up anew because the former cut
    // has divided it.
    const int rest = FaceAt(body, surface.Point({low + (i + 0.5) * width, amid.v}));
    EXPECT_EQ(0, BX_FACE_split_at_param(rest, low + i * width, BX::ParamDirection::U, nullptr, nullptr, nullptr,
                                        nullptr, nullptr));
  }
}

// A second plate of the same kind that lends its body and its joint to an alternate host. It has
// no Hosted of its own and opens just the two members needed for that.
struct CopiedPlate : BentPlate {
  using BentPlate::body_, BentPlate::joint_;
};

}  // namespace

// Drags the outer side of the upright plate alone and expects the inner one to follow, for steps
// outwards as well as inwards.
TEST(DraggedSheetMetal, KeepsItsThickness) {
  SheetMetalEdit edit;
  edit.Select(edit.Outer());
  ASSERT_TRUE(edit.Start({1, 0, 0})) << edit.part.Result();
  for (const double step : {1e-6, 1e-3, 5.0, -40.0}) {
    SCOPED_TRACE(step);
    // Even a step of 1e-6 has to count as a change of the model.
    ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo({step, 0, 0})) << edit.part.Result();
    EXPECT_NE(0, edit.Face({103 + step, 20, 30}));
    EXPECT_NE(0, edit.Face({105 + step, 20, 30}));
    // The level plate gets longer by the step and has a section of 2 by 40, while the bend and the
    // upright plate keep their volume. A step of 5 adds 400, one of -40 takes 3200.
    EXPECT_NEAR(edit.StartVolume() + step * 2 * 40, Volume(edit.Body()), 1e-6);
  }
}

// The solver keeps the plates, but has no part in this.
TEST(DraggedSheetMetal, KeepsItsThicknessWhereASideGetsAnotherSurface) {
  for (const bool isScaled : {false, true}) {
    SheetMetalEdit edit;
    InteractionHandle& part = edit.part;
    const Array<int> side{edit.Outer()};
    if (isScaled) {
      // Scaled by 1.1 about x = 55, the outer side goes from 105 to 55 + 50 * 1.1 = 110. That is
      // where the other branch puts its plane, so both share the checks below.
      const double centre[] = {55, 0, 0};
      part.Call(slot::OperationSetDragScaleValue, side, centre, 0);
    } else {
      const int further = VOVERAD019::BXUtils().PlaneCreate({110, 0, 0}, {1, 0, 0});
      part.Call(slot::OperationSetReplace, side, Array<int>{further}, Array<int>{1}, 0);
    }
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << isScaled << ": " << part.Result();
    part.Call(slot::OperationStart);
    // The scale has a value to step, whereas the replacement has none and is carried out by the
    // update alone.
    if (isScaled) part.Call(slot::OperationStepDragScaleValue, 1.1);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << isScaled;
    // The inner side is not part of the operation, and yet has to go from 103 to 108 if the plate
    // is to stay 2 thick.
    EXPECT_NE(0, edit.Face({108, 20, 30})) << isScaled;
    EXPECT_NEAR(edit.StartVolume() + 5 * 2 * 40, Volume(edit.Body()), 1e-6) << isScaled;
  }
}

// The bend keeps its shape, and goes where the plates meet.
TEST(DraggedSheetMetal, TakesItsBendAlong) {
  // Here way is the drag and axis the place to which the middle line of the bend should go. The
  // upright plate lengthens the level one by 10, which adds 10 * 2 * 40 = 800. The level plate,
  // lowered by 5, lengthens the upright one and adds 400.
  const struct {
    const char* what;
    bool isUpright;
    Vec3 way;
    double volume;
    Vec3 axis;
  } cases[] = {
      {"the upright plate", true, {10, 0, 0}, 13702.655, {110, 20, 5}},
      {"the level plate", false, {0, 0, -5}, 13302.655, {100, 20, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    SheetMetalEdit edit;
    edit.Select(c.isUpright ? edit.uprightOuter_ : edit.levelOuter_);
    ASSERT_TRUE(edit.Start(c.way)) << edit.part.Result();
    ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo(c.way)) << edit.part.Result();
    EXPECT_NEAR(c.volume, Volume(edit.Body()), 1e-3);
    // The middle of the quarter bend lies at 45 degrees, outwards and down from the axis. Looking
    // there at the distances 3 and 5 finds both round faces, so neither radius has changed.
    const double half = std::numbers::sqrt2 / 2;
    for (const double radius : {3.0, 5.0}) {
      EXPECT_NE(0, edit.Face(c.axis + radius * Vec3{half, 0, -half})) << radius;
    }
    // The level plate lies below the axis, with its inner side at the depth of the inner radius
    // and its outer side at that of the outer one.
    for (const double depth : {3.0, 5.0}) EXPECT_NE(0, edit.Face(c.axis + Vec3{-50, 0, -depth})) << "level plate";
  }
}

// It stands on a part of that side: its bend begins where the base ends beside it.
TEST(DraggedSheetMetal, TakesANarrowFlangeAlongWithItsSide) {
  // Unnamed, as just this test needs it: a corner sheet in a host, with its body opened up for the
  // checks.
  struct : Hosted, CornerSheet {
    using CornerSheet::body_;
  } sheet;
  LookAsTheGuideSays(sheet.part);
  const double before = Volume(sheet.body_);
  // At y = 2 the place lies beside the narrow flange and picks the side of the base. The flange
  // itself is not selected.
  const int side = FaceAt(sheet.body_, {100, 2, 1});
  sheet.part.Call(slot::AddSelectedReference, sheet.part.Call(slot::CreateReference, side, 0));
  ASSERT_TRUE(StartLinearDrag(sheet.part, {1, 0, 0})) << sheet.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(sheet.part, {10, 0, 0}));
  // The base gets longer by 10 over its whole width of 60, also where the flange stands, which
  // makes 1200. The flange merely moves and adds nothing.
  EXPECT_NEAR(before + 10 * 60 * 2, Volume(sheet.body_), 1e-6);
  // The outer side of the flange has gone along by 10, to x = 115.
  EXPECT_NO_THROW(FaceAt(sheet.body_, {115, 30, 30}));
}

// Its sides share their planes with those of the other one in the row, whose round ends come along.
TEST(DraggedSheetMetal, MovesASlotWithItsRow) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SCOPED_TRACE(algorithm);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The second slot is not selected, so it depends on what is found: coplanar planes bring its
    // straight sides along, and tangent edges bring the round ends along with the sides.
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
              1);
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, FindGeometryTypePlane,
              FindGeometryTypeCylinderPartial, 1);
    Workpiece workpiece = Block({0, 0, 0}, {100, 40, 2});
    // The slots have the radius 4 about y = 20, so their sides lie at y = 16 and 24 and their left
    // ends reach x = 16 and 56. The cut starts at z = -1 to go right through the sheet.
    for (const double x : {20, 60}) workpiece.Cut(Oblong({x, 20, -1}, {x + 15, 20, -1}, 4, 4));
    const int sheet = workpiece.Make(part);
    // The order counts: the four walls of the slot at x = 20 come first, so the indices 0 to 3
    // select that slot alone. Within a slot, the two round ends come before the two straight
    // sides.
    Array<int> walls;
    for (const double x : {20, 60}) {
      for (const Vec3& place : {Vec3{x - 4, 20, 1}, {x + 19, 20, 1}, {x + 5, 16, 1}, {x + 5, 24, 1}})
        walls.Add(FaceAt(sheet, place));
    }
    ASSERT_NE(0, part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, {1, 1, 2})},
                           Array<int>{FaceAt(sheet, {1, 1, 0})}, 2.0, walls, 0));
    for (int i = 0; i < 4; ++i) part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, walls[i], 0));
    ASSERT_TRUE(StartLinearDrag(part, {0, 1, 0})) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 3, 0}));
    // Both left ends are found with their middle at y = 20 + 3 = 23: the one at x = 16 belongs to
    // the selected slot, the one at x = 56 to the slot that followed.
    for (const double x : {16, 56}) EXPECT_NE(0, FaceAt(sheet, {x, 23, 1})) << x;
  }
}

// Its sides belong to the plate. One that stayed would push the slot aside.
TEST(DraggedSheetMetal, WidensASlotAboutItsMiddle) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SCOPED_TRACE(algorithm);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, FindGeometryTypePlane,
              FindGeometryTypeCylinderPartial, 1);
    const int sheet = Block({0, 0, 0}, {100, 40, 2}).Cut(Oblong({20, 20, -1}, {35, 20, -1}, 4, 4)).Make(part);
    Array<int> walls;
    // The left round end comes first, as the radius below is given to walls[0].
    for (const Vec3& place : {Vec3{16, 20, 1}, {39, 20, 1}, {25, 16, 1}, {25, 24, 1}}) walls.Add(FaceAt(sheet, place));
    ASSERT_NE(0, part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, {1, 1, 2})},
                           Array<int>{FaceAt(sheet, {1, 1, 0})}, 2.0, walls, 0));
    const Array<int> end{part.Call(slot::CreateReference, walls[0], 0)};
    const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, end);
    part.Call(slot::OperationSetDragRelationValue, radius);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    // The radius goes from 4 to 5. It is asked of the left end alone, so the other walls have to
    // follow from what is found and from the plate.
    part.Call(slot::OperationStepDragRelationValue, radius, 5.0);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    // The sides have gone by 1 each, from 16 to 15 and from 24 to 25. Had one of them stayed, the
    // other would have gone by 2 and the middle of the slot by 1.
    for (const double y : {15, 25}) EXPECT_NE(0, FaceAt(sheet, {25, y, 1})) << y;
  }
}

// The ends of the sheet are divided where the bend begins: there the parts belong to the plates.
TEST(DraggedSheetMetal, TakesTheDividedEndsOfItsBendAlong) {
  using namespace VOVERAD019;
  // The volumes start from 12902.655. Along x the level plate changes by 2 * 40 per unit, so -20
  // takes 1600 and 5 adds 400. Raising the level plate by 3 shortens the upright one and takes
  // 240.
  const struct {
    bool isUpright;
    Vec3 way;
    double volume;
  } cases[] = {{true, {-20, 0, 0}, 11302.654825}, {true, {5, 0, 0}, 13302.654825}, {false, {0, 0, 3}, 12662.654825}};
  for (const auto& c : cases) {
    SheetMetalEdit edit;
    const QORBody body = QORBody::FromTag(edit.Body());
    // The two planes pass through the lines where the bend meets its plates. They divide just the
    // two ends at y = 0 and y = 40, into three parts each, so that ten faces become 14.
    EXPECT_TRUE(body.ImprintPlane(BXUtils().PlaneCreate({100, 0, 0}, GetXAxisDir())));
    EXPECT_TRUE(body.ImprintPlane(BXUtils().PlaneCreate({0, 0, 5}, GetZAxisDir())));
    ASSERT_EQ(14, body.GetFaces(kNewestVersion).size());
    edit.Select(c.isUpright ? edit.uprightOuter_ : edit.levelOuter_);
    ASSERT_TRUE(edit.Start(c.way)) << edit.part.Result();
    ASSERT_EQ(UpdateStatusModelChanged, edit.StepTo(c.way)) << edit.part.Result();
    EXPECT_NEAR(c.volume, Volume(edit.Body()), 1e-6);
    // The parts have to stretch or move with their plates. The same count as before tells that
    // none has vanished and no new one has come up.
    EXPECT_EQ(14, body.GetFaces(kNewestVersion).size());
  }
}

// A joint whose radius is its own keeps it.
TEST(DraggedSheetMetal, TellsItsJointTheRadiusOfTheBend) {
  for (const bool isOwn : {false, true}) {
    SheetMetalEdit edit;
    // The bend has the inner radius 3, so 7 is a radius that the joint does not take from it.
    if (isOwn) edit.SetJointRadius(7);
    // Two edits in a row: the joint has to follow also when its radius comes from an earlier edit.
    for (const double radius : {4.0, 2.5}) {
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::EditBlendRadius, Array<int>{edit.InnerBend()}, radius));
      EXPECT_NEAR(isOwn ? 7 : radius, edit.JointRadius(), 1e-8);
    }
  }
  SheetMetalEdit edit;
  const CopiedPlate copy;
  // Pairs the two bodies and their joints. It has to exist before the edit, which is made on the
  // first body, while the radius is read from the joint of the copy: it can get there just by this
  // pairing.
  const AlternateHost host(edit.Body(), copy.body_, {{edit.Joint(), copy.joint_}});
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::EditBlendRadius, Array<int>{edit.InnerBend()}, 4.0));
  EXPECT_NEAR(4, VOVERAD019::KYMUtils::AskJointRadius(kNewestVersion, copy.joint_), 1e-8);
}

// Whichever of its round faces gets another radius, and whatever is looked for: both share their axis by themselves,
// and so do the arcs that a section shows of them.
TEST(DraggedSheetMetal, KeepsTheThicknessOfItsBend) {
  // Three ways to set up what the host looks for: nothing, concentric partial cylinders, and
  // shared axes and centres by equivalence classes. The checks below are the same for the three of
  // them.
  void (*const finds[])(InteractionHandle&) = {
      [](InteractionHandle&) {},
      [](InteractionHandle& part) {
        part.Call(slot::SetRelationGeometryOption, FindRelationTypeConcentric, FindGeometryTypeCylinderPartial,
                  FindGeometryTypeCylinderPartial, 1);
      },
      [](InteractionHandle& part) {
        part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);
        GeometricFindData data;
        // The data is read, changed and written back, so that the levels not named here keep their
        // values.
        part.Call(slot::GetGeometricFindData, data);
        // Cylinders are for the round faces themselves, circles for the arcs that a section shows
        // of them.
        for (const auto shape : {GeometricFindGeometryTypeCylinder, GeometricFindGeometryTypeCircle}) {
          data.levels[GeometricFindRelationshipTypeSameAxis][shape] = GeometricFindLevelOne;
        }
        data.levels[GeometricFindRelationshipTypeSameCentre][GeometricFindGeometryTypeCircle] = GeometricFindLevelOne;
        part.Call(slot::SetGeometricFindData, data);
      }};
  for (const auto& find : finds) {
    for (const auto& [isOuter, isCut] : {std::pair{false, false}, {true, false}, {false, true}, {true, true}}) {
      // As find refers to an element of the array, its distance from the start gives the index for
      // the trace. A copy of the element would not do.
      SCOPED_TRACE(testing::Message() << "find " << &find - finds << " outer " << isOuter << " cut " << isCut);
      SheetMetalEdit edit;
      InteractionHandle& part = edit.part;
      find(part);
      int bend = isOuter ? edit.OuterBend() : edit.InnerBend();
      if (isCut) {  // what it shows of the bend gets the radius
        // The plane cuts across the sheet at y = 20, the middle of its width, where the round
        // faces show as arcs.
        const int plane = part.Call(slot::CreatePlane, PlaneData{{0, 20, 0}, {0, 1, 0}});
        const int section = part.Call(slot::CreateSection, part.Call(slot::CreateReference, plane, 0));
        const int instance = part.Call(slot::CreateInstance, edit.Body(), Double4x4());
        int made = 0;
        Array<int> sources, edges;
        ASSERT_TRUE(part.Call(slot::SectionGenerateGeometry, section, instance, made, &sources, &edges));
        // The arrays sources and edges run in parallel, so the position of the bend among the
        // sources gives its arc. This needs the bend to be one of the sources. From here on, bend
        // names that edge and no longer the face.
        bend = edges[int(std::ranges::find(sources, bend) - sources.begin())];
      }
      const int round = part.Call(slot::CreateReference, bend, 0);
      const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{round});
      part.Call(slot::OperationSetDragRelationValue, radius);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      // Either the inner radius goes from 3 to 4 or the outer one from 5 to 6. Both ask for the
      // same bend, so one volume and one joint radius serve for every case.
      part.Call(slot::OperationStepDragRelationValue, radius, isOuter ? 6.0 : 4.0);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
      // The plates stay, hence the axis goes to x = 99, z = 6, and the plates end there: 40 * (2 *
      // 99 + 2 * 54 + pi / 4 * (36 - 16)) = 12868.3185.
      EXPECT_NEAR(12868.318531, Volume(edit.Body()), 1e-6);
      EXPECT_NEAR(4, edit.JointRadius(), 1e-8);
    }
  }
}

// It would get the thickness of its plates again by the face that is held.
TEST(DraggedSheetMetal, LeavesABendWhoseOtherFaceIsHeld) {
  for (const bool isOuter : {false, true}) {
    SheetMetalEdit edit;
    const int held = edit.part.Call(slot::CreateReference, isOuter ? edit.InnerBend() : edit.OuterBend(), 0);
    // A radius relation holds the opposite face at the radius it has now.
    const int radius = edit.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{held});
    const Array<int> face{isOuter ? edit.OuterBend() : edit.InnerBend()};
    // With 5 held outside, a radius of 4 inside would leave the bend 1 thick; with 3 held inside,
    // 6 outside would make it 3 thick. So the edit is expected to end without a change, and the
    // volume below confirms it.
    EXPECT_EQ(UpdateStatusSolvedWithoutChange, edit.part.Call(slot::EditBlendRadius, face, isOuter ? 6.0 : 4.0));
    EXPECT_TRUE(edit.part.Call(slot::ObjectIsSatisfied, radius));
    EXPECT_NEAR(edit.StartVolume(), Volume(edit.Body()), 1e-6);
  }
}

// Here both radii are told before anything is solved, so together they decide how thick the bend
// is. The radii 4 and 6 keep it at 2, whereas 4 and 5.2 would make it 1.2, and the sheet has to
// stay as it was.
TEST(DraggedSheetMetal, GivesBothFacesOfABendOnlyRadiiThatKeepItsThickness) {
  for (const bool isKept : {true, false}) {
    SheetMetalEdit edit;
    // Creates a radius relation for the face and gives it a value. The result is checked with the
    // Update below, when both faces have theirs.
    const auto tell = [&part = edit.part](int face, double radius) {
      const Array<int> end{part.Call(slot::CreateReference, face, 0)};
      part.Call(slot::RelationSetValue, part.Call(slot::CreateRelation, RelationTypeRadius, end), radius);
    };
    tell(edit.InnerBend(), 4), tell(edit.OuterBend(), isKept ? 6 : 5.2);
    EXPECT_EQ(isKept, edit.part.Call(slot::Update) == UpdateStatusModelChanged);
    EXPECT_NEAR(isKept ? 12868.318531 : edit.StartVolume(), Volume(edit.Body()), 1e-6);
  }
}

namespace {

// A level plate with a flange on its left and one on its right, whose upper ends are borders.
struct TwoFlanges : Hosted {
  // Makes the sheet and then tells the host what it consists of: a base, a plate for either
  // flange, and a connector between the base and each flange. The sheet comes first, in the
  // initializer list, since plates are named by faces found on it. Another workpiece may be
  // passed, as long as the places used here still lie on the same faces.
  explicit TwoFlanges(const Workpiece& folded = Folded()) : sheet(folded.Make(part)) {
    const int base = MakePlate({50, 20, 2}, {50, 20, 0}, {});
    for (const double x : {-5, 105}) {
      // Goes by the thickness of 2 towards the middle of the sheet: -5 gives -3, and 105 gives
      // 103. Halfway between the two sides, at z = 40, lies the upper end that becomes the border.
      const double inner = x < 0 ? x + 2 : x - 2;
      const int flange = MakePlate({inner, 20, 30}, {x, 20, 30}, {FaceAt(sheet, {(x + inner) / 2, 20, 40})});
      const int options = part.Call(slot::CreateConnectorOptions);
      part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeInsidePlusOffset);
      // The offset is the inner radius: the axis of the right bend lies 3 inside the flange's
      // inner side, at x = 103 - 3 = 100, and 3 above the base's upper side, at z = 5.
      part.Call(slot::ConnectorOptionsSetAxisOffset, options, 3.0);
      EXPECT_NE(0, part.Call(slot::MakeConnector, 2, base, flange, options)) << part.Result();
    }
  }

  // Static, as the constructor uses it for its default argument, when there is no object yet.
  // Tests also call it to cut or round the sheet before it is made.
  static Workpiece Folded() {
    return Workpiece([](InteractionHandle&) {
      return MakeFoldedSheet(100, 40, {{1, 0, 40, 0, 40}, {3, 0, 40, 0, 40}});
    });
  }

  const int sheet;

 private:
  // Names a plate by one face on its inner side and one on its outer side, which have to lie 2
  // apart. The border may be empty, as it is for the base.
  int MakePlate(const Vec3& inner, const Vec3& outer, const Array<int>& border) {
    const int plate = part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, inner)}, Array<int>{FaceAt(sheet, outer)},
                                2.0, border, 0);
    EXPECT_NE(0, plate) << part.Result();
    return plate;
  }
};

}  // namespace

// Slits part it from the side, which can go alone.
TEST(DraggedSheetMetal, LeavesAFlangeBetweenSlitsWhereItIs) {
  // The right flange reaches just from y = 10 to 30, while the left one takes the whole width.
  TwoFlanges edit(Workpiece([](InteractionHandle&) {
    return MakeFoldedSheet(100, 40, {{1, 10, 30, 10, 30, 8}, {3, 0, 40, 0, 40}});
  }));
  LookAsTheGuideSays(edit.part);
  const double volume = Volume(edit.sheet);
  edit.part.Call(slot::AddSelectedReference, edit.part.Call(slot::CreateReference, FaceAt(edit.sheet, {100, 2, 1}), 0));
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0})) << edit.part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {10, 0, 0}));
  // Of the 40 of that side, 24 stay: 20 for the flange and 4 for its slits. The remaining 16 gain
  // 10 * 16 * 2 = 320.
  EXPECT_NEAR(volume + 10 * (40 - 24) * 2, Volume(edit.sheet), 1e-6);
}

// Its border goes along, and leaves the plane in which it lay with that of the other one.
TEST(DraggedSheetMetal, TurnsOneOfTwoFlanges) {
  // The upper ends of both flanges lie in one plane at first. Whichever level the coplanar search
  // has, this must not hold back the flange that turns.
  for (const int level : {1, 2}) {
    SCOPED_TRACE(level);
    TwoFlanges edit;
    InteractionHandle& part = edit.part;
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
              level);
    const double volume = Volume(edit.sheet);
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(edit.sheet, {105, 20, 30}), 0));
    // The turn is about the axis of the bend itself, so the bend can stay in place and merely
    // sweep another angle.
    const double axis[] = {100, 0, 5}, along[] = {0, 1, 0};
    part.Call(slot::OperationSetDragRotate, axis, along);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    for (const double angle : {0.1, -0.1}) {
      part.Call(slot::OperationStepDragRotate, angle);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
      // A bend that sweeps an angle a has the section a * (25 - 9) / 2. A positive angle leans the
      // flange outwards, so the bend sweeps less: 0.1 takes 0.1 * 40 * 8 = 32, and -0.1 adds as
      // much. Both are counted from the start of the drag.
      EXPECT_NEAR(volume - angle * 40 * (25 - 9) / 2, Volume(edit.sheet), 1e-6);
    }
  }
}

// Parallel plates do not tell where the bend lies between them: it stays.
TEST(DraggedSheetMetal, FoldsAFlangeFlat) {
  TwoFlanges edit;
  InteractionHandle& part = edit.part;
  const double volume = Volume(edit.sheet), axis[] = {100, 0, 5}, along[] = {0, 1, 0};
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(edit.sheet, {105, 20, 30}), 0));
  part.Call(slot::OperationSetDragRotate, axis, along);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  // A quarter turn inwards lays the flange over the base, parallel to it, so the bend sweeps half
  // a turn.
  part.Call(slot::OperationStepDragRotate, -kernel::kPi / 2);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  // The bend gains another quarter turn, which is pi / 2 * 40 * 8 = 502.655, as much as it had
  // before. Neither plate changes its length.
  EXPECT_NEAR(volume + kernel::kPi / 2 * 40 * (25 - 9) / 2, Volume(edit.sheet), 1e-6);
  // The outermost place of the bend, at its outer radius of 5 beside the axis. It tells that the
  // axis still lies at x = 100, z = 5.
  EXPECT_NE(0, FaceAt(edit.sheet, {105, 20, 5}));
}

// What was inside the bend is outside now: the sheet is as thick there as it was. A bevelled corner goes along.
TEST(DraggedSheetMetal, TurnsAFlangeToTheOtherSide) {
  // Tilts the cutting block by 45 degrees about the line y = 1.5, z = 38.5. It takes off the
  // corner at y = 0, z = 40 by 3 along both edges, and the middle of the bevel lies on that line.
  const auto leaning = kernel::Transform::Rotation({0, 1.5, 38.5}, {1, 0, 0}, kernel::kPi / 4);
  TwoFlanges edit(TwoFlanges::Folded().Cut(Block({100, -10, 38.5}, {110, 10, 50}).At(leaning)));
  InteractionHandle& part = edit.part;
  // The bevel is not among the border faces given to the plate. It has to follow as a chamfer that
  // is found.
  part.Call(slot::SetFindGeometricChamfers, true);
  const double axis[] = {100, 0, 5}, along[] = {0, 1, 0}, half = std::numbers::sqrt2 / 2;
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(edit.sheet, {105, 20, 30}), 0));
  part.Call(slot::OperationSetDragRotate, axis, along);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  // Half a turn about x = 100, z = 5 takes x to 200 - x and z to 10 - z. The sides at 103 and 105
  // go to 97 and 95, and the flange hangs down from the base.
  part.Call(slot::OperationStepDragRotate, kernel::kPi);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  // The bend now lies below the base, about x = 92, z = -3, which is 3 from the base's lower side
  // at z = 0 and 3 from the flange's side at x = 95. The side that had the radius 5 has 3 now, and
  // the other way round.
  for (const double radius : {3, 5}) EXPECT_NO_THROW(FaceAt(edit.sheet, {92 + radius * half, 20, -3 + radius * half}));
  // The middle of the bevel was at x = 104, z = 38.5. It goes to 200 - 104 = 96 and 10 - 38.5 =
  // -28.5.
  EXPECT_NO_THROW(FaceAt(edit.sheet, {96, 1.5, -28.5}));
}

// However far it is turned about its foot, one with round corners comes back from there.
TEST(DraggedSheetMetal, TurnsAFlangeThereAndBack) {
  // Beyond 90 degrees the flange points below the base and the bend changes sides. At 150 it still
  // leans away from the base, at 200 it leans back under it.
  for (const double degrees : {150, 200}) {
    SCOPED_TRACE(degrees);
    TwoFlanges edit(TwoFlanges::Folded().Round({{104, 0, 40}, {104, 40, 40}}, 4));
    InteractionHandle& part = edit.part;
    // The foot is where the inner side of the flange and the upper side of the base would meet
    // without a bend, not the axis of the bend. So the bend has to move when the flange turns.
    const double volume = Volume(edit.sheet), foot[] = {103, 0, 2}, along[] = {0, 1, 0};
    const int flange = part.Call(slot::CreateReference, FaceAt(edit.sheet, {105, 20, 30}), 0);
    // Takes degrees and runs one turn as an operation of its own. The operation is ended and
    // cleared, and the selection too, so that the next call starts afresh. The reference to the
    // flange is made once, before the first turn, and has to hold for both.
    const auto turn = [&](double angle) {
      part.Call(slot::AddSelectedReference, flange);
      part.Call(slot::OperationSetDragRotate, foot, along);
      EXPECT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      part.Call(slot::OperationStepDragRotate, angle * kernel::kPi / 180);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << angle;
      part.Call(slot::OperationEnd);
      part.Call(slot::OperationClear);
      part.Call(slot::ClearSelections);
    };
    turn(degrees);
    // The base and the flange are in line at 90 degrees, so the bend sweeps what goes beyond: for
    // 150 degrees that is 60, and half of it 30.
    const double half = (degrees - 90) / 2 * kernel::kPi / 180;  // of what the bend turns by
    for (const double radius : {3, 5}) {
      // The sides that now have the radius 5 still meet at the foot, so the axis lies 5 *
      // tan(half) before it and 3 below the base's lower side. For 150 degrees that is x = 103 -
      // 2.887 = 100.113, z = -3. From there the middle of the bend lies at the angle half from the
      // vertical.
      const Vec3 middle{103 - 5 * std::tan(half) + radius * std::sin(half), 20, radius * std::cos(half) - 3};
      EXPECT_NO_THROW(FaceAt(edit.sheet, middle)) << radius;
    }
    turn(-degrees);
    // A length or a round corner that got lost on the way there would show here as a different
    // volume.
    EXPECT_NEAR(volume, Volume(edit.sheet), 1e-6);
  }
}

// Its ends lean from where the bend ends, and meet that elsewhere once it is turned: the sheet never does without it.
TEST(DraggedSheetMetal, TurnsAMitredFlangeWithItsBendOrNotAtAll) {
  // The cut leans by 0.2 about the line y = 0, z = 5, where the bend ends. At z = 40 it has come
  // 35 * tan(0.2) = 7.1 into the flange, while the bend keeps its full width.
  const auto leaning = kernel::Transform::Rotation({0, 0, 5}, {1, 0, 0}, -0.2);
  TwoFlanges edit(TwoFlanges::Folded().Cut(Block({100, -20, 5}, {110, 0, 60}).At(leaning)));
  InteractionHandle& part = edit.part;
  const int faces = CountFaces(edit.sheet);
  const double axis[] = {100, 0, 5}, along[] = {0, 1, 0};
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(edit.sheet, {105, 20, 30}), 0));
  part.Call(slot::OperationSetDragRotate, axis, along);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRotate, 2.0);
  // The status is not checked, as the turn may be done or refused. Either way the sheet must have
  // as many faces as before, the bend among them.
  part.Call(slot::OperationUpdate);
  EXPECT_EQ(faces, CountFaces(edit.sheet));
}

// It does not slide in its bend.
TEST(DraggedSheetMetal, KeepsTheLengthOfAFlangeThatTurns) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const double turn : {0.5, -0.5}) {
      TwoFlanges edit;
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      const double volume = Volume(edit.sheet);
      const int base = part.Call(slot::CreateReference, FaceAt(edit.sheet, {50, 20, 2}), 0);
      const int flange = part.Call(slot::CreateReference, FaceAt(edit.sheet, {103, 20, 30}), 0);
      // With the base fixed, the flange is what has to turn to reach the angle.
      part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{base});
      const int angle = part.Call(slot::CreateRelation, RelationTypeAngle, Array<int>{base, flange});
      part.Call(slot::OperationSetDragRelationValue, angle);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      // The turn is added to the value that the angle has at first, so nothing here depends on how
      // the angle between the two faces is counted.
      part.Call(slot::OperationStepDragRelationValue, angle, part.Call(slot::RelationGetValue, angle) + turn);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
      // Only the bend may change: half a radian gives 0.5 * 40 * 8 = 160. A flange that slid in
      // its bend would add or take another 80 per unit of length.
      EXPECT_NEAR(volume + turn * 40 * (25 - 9) / 2, Volume(edit.sheet), 1e-6) << algorithm;
    }
  }
}

// A hole in a flange that turns, and the flange's end, keep their places on it, whatever sizes they are given.
TEST(DraggedSheetMetal, TurnsAFlangeWithItsDimensions) {
  // The places in of pick the faces for the dimension: z = 24 is the top of the hole, z = 40 the
  // end of the flange, and y = 0 its side.
  const struct {
    const char* what;
    RelationType type;
    std::vector<Vec3> of;
  } cases[] = {{"radius", RelationTypeRadius, {{104, 20, 24}}},
               {"distance to the end", RelationTypeDistance, {{104, 20, 24}, {104, 20, 40}}},
               {"angle of the end", RelationTypeAngle, {{104, 20, 40}, {104, 0, 20}}}};
  // An angle in radians for this test, not the full turn that the kernel's constant of this name
  // stands for.
  constexpr double kTurn = 0.3;
  // Tells where a place within the flange goes when the flange turns inwards about x = 100, z = 5.
  // The top of the hole at (104, 24) goes to (98.21, 24.33). It has to match the axis and the
  // direction given to the drag below.
  const auto turned = [](double x, double z) {
    return Vec3{100 + (x - 100) * std::cos(kTurn) - (z - 5) * std::sin(kTurn), 20,
                5 + (x - 100) * std::sin(kTurn) + (z - 5) * std::cos(kTurn)};
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& c : cases) {
      SCOPED_TRACE(testing::Message() << c.what << ", algorithm " << algorithm);
      Hosted hosted;
      InteractionHandle& part = hosted.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      const Workpiece folded([](InteractionHandle&) { return MakeFoldedSheet(100, 40, {{1, 0, 40, 0, 40}}); });
      // The rod has the radius 4 about z = 20 and goes right through the flange, so the top of the
      // hole lies at z = 24.
      const int sheet = Workpiece(folded).Cut(Rod({102, 20, 20}, {106, 20, 20}, 4)).Make(part);
      const int hole = FaceAt(sheet, {104, 20, 24}), end = FaceAt(sheet, {104, 20, 40});
      const int base = part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, {50, 20, 2})},
                                 Array<int>{FaceAt(sheet, {50, 20, 0})}, 2.0, Array<int>(), 0);
      const int flange = part.Call(slot::MakePlate, 2, Array<int>{FaceAt(sheet, {103, 20, 30})},
                                   Array<int>{FaceAt(sheet, {105, 20, 30})}, 2.0, Array<int>{hole, end}, 0);
      const int bend = part.Call(slot::CreateConnectorOptions);
      part.Call(slot::ConnectorOptionsSetAxisType, bend, ConnectorAxisTypeInsidePlusOffset);
      part.Call(slot::ConnectorOptionsSetAxisOffset, bend, 3.0);
      part.Call(slot::MakeConnector, 3, base, flange, bend);
      Array<int> dimensioned;
      for (const Vec3& place : c.of) dimensioned.Add(part.Call(slot::CreateReference, FaceAt(sheet, place), 0));
      ASSERT_NE(0, part.Call(slot::CreateRelation, c.type, dimensioned)) << part.Result();

      // The direction is -y, so a positive angle leans the flange inwards here, as turned expects
      // it.
      const double axis[] = {100, 0, 5}, along[] = {0, -1, 0};
      part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(sheet, {105, 20, 30}), 0));
      part.Call(slot::OperationSetDragRotate, axis, along);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      part.Call(slot::OperationStepDragRotate, kTurn);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
      // The tags are compared, so the hole and the end have to be the same faces as before and not
      // new ones at these places.
      EXPECT_EQ(hole, FaceAt(sheet, turned(104, 24)));
      EXPECT_EQ(end, FaceAt(sheet, turned(104, 40)));
    }
  }
}

// A lip that is held to it goes along, and neither slides in its bend.
TEST(DraggedSheetMetal, TurnsAFlangeWithItsLip) {
  struct Case {
    ConfigureAlgorithm algorithm;
    RelationType tie;
    bool isUpdate;
    double turn;
  };
  // Two algorithms, two ties, two ways to solve and two turns make 16 cases.
  std::vector<Case> cases;
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2})
    for (const RelationType tie : {RelationTypeRigid, RelationTypeAngle})
      for (const bool isUpdate : {false, true})
        for (const double turn : {0.4, -0.2}) cases.push_back({algorithm, tie, isUpdate, turn});
  for (const auto& [algorithm, tie, isUpdate, turn] : cases) {
    SCOPED_TRACE(testing::Message() << "algorithm " << algorithm << " tie " << tie << " update " << isUpdate);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The corners go round counter-clockwise in x and z. One with five numbers starts an arc to
    // the next corner about the centre given last, counter-clockwise for 1 and clockwise for -1:
    // {60, 0, 1, 60, 4} goes to {64, 4} with the radius 4. The sheet is 3 thick, and its two bends
    // have the radii 1 and 4.
    const int sheet = MakeRoundedProfile({{0, 0},
                                          {60, 0, 1, 60, 4},
                                          {64, 4},
                                          {64, 44, 1, 60, 44},
                                          {60, 48},
                                          {40, 48},
                                          {40, 45},
                                          {60, 45, -1, 60, 44},
                                          {61, 44},
                                          {61, 4, -1, 60, 4},
                                          {60, 3},
                                          {0, 3}},
                                         40);
    // The origin stands for no border, so it cannot be used as the place of one.
    const auto name = [&](const Vec3& inside, const Vec3& outside, const Vec3& border) {
      const Array<int> borders = border == Vec3{} ? Array<int>() : Array<int>{FaceAt(sheet, border)};
      return part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, inside)}, Array<int>{FaceAt(sheet, outside)}, 3.0,
                       borders, 0);
    };
    const int plates[] = {name({30, 20, 3}, {30, 20, 0}, {0, 20, 1}), name({61, 20, 20}, {64, 20, 20}, {}),
                          name({50, 20, 45}, {50, 20, 48}, {40, 20, 46})};
    // Joins the base with the flange, then the flange with the lip. The offset of 1 is the inner
    // radius of both bends.
    for (const int first : {0, 1}) {
      const int bend = part.Call(slot::CreateConnectorOptions);
      part.Call(slot::ConnectorOptionsSetAxisType, bend, ConnectorAxisTypeInsidePlusOffset);
      part.Call(slot::ConnectorOptionsSetAxisOffset, bend, 1.0);
      part.Call(slot::MakeConnector, first, plates[first], plates[first + 1], bend);
    }
    Array<int> faces;
    for (const Vec3& place : {Vec3{30, 20, 3}, {61, 20, 20}, {50, 20, 45}})
      faces.Add(part.Call(slot::CreateReference, FaceAt(sheet, place), 0));
    part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{faces[0]});
    // Ties the lip to the flange, so that the turn changes the first bend and leaves the second as
    // it is.
    part.Call(slot::CreateRelation, tie, Array<int>{faces[1], faces[2]});
    const int angle = part.Call(slot::CreateRelation, RelationTypeAngle, Array<int>{faces[0], faces[1]});
    const double volume = Volume(sheet), value = part.Call(slot::RelationGetValue, angle);
    // Both values count from the one read before the loop: for a turn of 0.4, the angle goes to
    // 0.8 above it and then back to 0.4 above it.
    for (const double to : {2 * turn, turn}) {  // farther, and back
      if (isUpdate) {
        part.Call(slot::RelationSetValue, angle, value + to);
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
      } else {
        part.Call(slot::OperationSetDragRelationValue, angle);
        ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
        part.Call(slot::OperationStart);
        part.Call(slot::OperationStepDragRelationValue, angle, value + to);
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
        // Ended and cleared, as the next round configures an operation anew.
        part.Call(slot::OperationEnd);
        part.Call(slot::OperationClear);
      }
      // Just the first bend changes, with the radii 4 and 1: 0.8 adds 0.8 * 40 * 7.5 = 240. A
      // different second bend or a plate that slid would show here.
      EXPECT_NEAR(volume + to * 40 * (16 - 1) / 2, Volume(sheet), 1e-6);
    }
    const double half = std::numbers::sqrt2 / 2;
    // The middle of the first bend's outer side, where it was made: its axis is still at x = 60, z
    // = 4.
    EXPECT_NE(0, FaceAt(sheet, {60 + 4 * half, 20, 4 - 4 * half})) << "the bend stays";
  }
}

// The plates of a hem lie parallel: they do not tell where it bends, nor how wide it is.
TEST(DraggedSheetMetal, TakesItsHemAlong) {
  constexpr double kTurn = 0.2;
  const double sine = std::sin(kTurn), cosine = std::cos(kTurn);
  // The places bend and hem start at (63, 3) and (50, 6) and tell where these faces should be
  // after the edit. Opening the hem by 2 makes it 8 high, so the bend has the outer radius 4 about
  // z = 4. Raising the inner radius from 1 to 2 gives the same, hence the equal rows.
  const struct {
    const char* edit;
    Vec3 bend, hem;
  } cases[] = {{"moved", {63, 20, -2}, {50, 20, 1}},
               {"turned",
                {63 * cosine - 3 * sine, 20, 63 * sine + 3 * cosine},
                {50 * cosine - 6 * sine, 20, 50 * sine + 6 * cosine}},
               {"opened", {64, 20, 4}, {50, 20, 8}},
               {"rounded", {64, 20, 4}, {50, 20, 8}},
               {"rounded, with nothing fixed", {64, 20, 4}, {50, 20, 8}},
               {"rounded at once, with nothing fixed", {64, 20, 4}, {50, 20, 8}},
               {"unbent", {63, 20, 3}, {60 - 10 * cosine + 3 * sine, 20, 3 + 10 * sine + 3 * cosine}}};
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& c : cases) {
      SCOPED_TRACE(testing::Message() << c.edit << " by algorithm " << algorithm);
      const std::string_view edit = c.edit;
      Hosted hosted;
      InteractionHandle& part = hosted.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      part.Call(slot::SetRelationGeometryOption, FindRelationTypeTangentAtEdge, FindGeometryTypeCylinderPartial,
                FindGeometryTypePlane, 1);
      // A level plate with z from 0 to 2 is folded back over itself by half a turn about x = 60, z
      // = 3, with the radii 1 and 3. The hem has z from 4 to 6 and ends at x = 40.
      const int sheet = MakeRoundedProfile(
          {{0, 0}, {60, 0, 1, 60, 3}, {60, 6}, {40, 6}, {40, 4}, {60, 4, -1, 60, 3}, {60, 2}, {0, 2}}, 40);
      const int level = FaceAt(sheet, {30, 20, 0}), hem = FaceAt(sheet, {50, 20, 6}), bend = FaceAt(sheet, {63, 20, 3});
      const Array<int> inner[] = {{FaceAt(sheet, {30, 20, 2})}, {FaceAt(sheet, {50, 20, 4})}};
      const Array<int> border{FaceAt(sheet, {40, 20, 5})};
      const int plates[] = {part.Call(slot::MakePlate, 1, inner[0], Array<int>{level}, 2.0, Array<int>(), 0),
                            part.Call(slot::MakePlate, 2, inner[1], Array<int>{hem}, 2.0, border, 0)};
      const int options = part.Call(slot::CreateConnectorOptions);
      part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeInsidePlusOffset);
      part.Call(slot::ConnectorOptionsSetAxisOffset, options, 1.0);
      ASSERT_NE(0, part.Call(slot::MakeConnector, 3, plates[1], plates[0], options)) << part.Result();

      const int ends[] = {part.Call(slot::CreateReference, level, 0), part.Call(slot::CreateReference, hem, 0)};
      if (edit == "moved") {
        // Just the level plate is selected, so the hem and the bend have to follow by themselves.
        // For the turn below, both plates are selected.
        part.Call(slot::AddSelectedReference, ends[0]);
        ASSERT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
        EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, -5}));
      } else if (edit == "turned") {
        const double axis[] = {0, 0, 0}, along[] = {0, -1, 0};
        for (const int end : ends) part.Call(slot::AddSelectedReference, end);
        part.Call(slot::OperationSetDragRotate, axis, along);
        ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
        part.Call(slot::OperationStart);
        part.Call(slot::OperationStepDragRotate, kTurn);
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
      } else {
        // In the rows with nothing fixed, the solver is free to move either plate, and yet the
        // level one is expected to stay.
        if (!edit.ends_with("nothing fixed")) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{ends[0]});
        const int inside = part.Call(slot::CreateReference, FaceAt(sheet, {61, 20, 3}), 0);
        const auto relate = [&](RelationType type, const Array<int>& faces) {
          return part.Call(slot::CreateRelation, type, faces);
        };
        const Array<int> both{ends[0], ends[1]};
        // The conditional creates just the relation that belongs to the edit, so no other one
        // holds the hem. Opening adds 2 to the distance of 6, unbending takes 0.2 from the angle,
        // and rounding adds 1 to the inner radius of 1.
        const auto [size, by] = edit == "opened"   ? std::pair(relate(RelationTypeDistance, both), 2.0)
                                : edit == "unbent" ? std::pair(relate(RelationTypeAngle, both), -kTurn)
                                                   : std::pair(relate(RelationTypeRadius, {inside}), 1.0);
        const double value = part.Call(slot::RelationGetValue, size) + by;
        // This row sets the value and solves in one go, where the others drag it there.
        if (edit.starts_with("rounded at once")) {
          part.Call(slot::RelationSetValue, size, value);
          EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update));
        } else {
          part.Call(slot::OperationSetDragRelationValue, size);
          ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
          part.Call(slot::OperationStart);
          part.Call(slot::OperationStepDragRelationValue, size, value);
          EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
        }
      }
      // The same faces as before have to lie at the new places, so neither the bend nor the hem
      // may be replaced by a new face.
      EXPECT_EQ(bend, FaceAt(sheet, c.bend));
      EXPECT_EQ(hem, FaceAt(sheet, c.hem));
    }
  }
}

// One plate is named by its outer side first, the other by its inner one. The hem goes with the longer plate, so that
// the outside of both stays.
TEST(DraggedSheetMetal, GetsThickerBesideItsHem) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int sheet = MakeRoundedProfile(
        {{0, 0}, {60, 0, 1, 60, 3}, {60, 6}, {40, 6}, {40, 4}, {60, 4, -1, 60, 3}, {60, 2}, {0, 2}}, 40);
    const int inner[] = {FaceAt(sheet, {30, 20, 2}), FaceAt(sheet, {50, 20, 4})};
    const int outer[] = {FaceAt(sheet, {30, 20, 0}), FaceAt(sheet, {50, 20, 6})};
    const auto name = [&](int first, int second) {
      return part.Call(slot::MakePlate, 1, Array<int>{first}, Array<int>{second}, 2.0, Array<int>(), 0);
    };
    const int level = name(outer[0], inner[0]), hem = name(inner[1], outer[1]);
    ASSERT_NE(0, part.Call(slot::MakeConnector, 2, level, hem, part.Call(slot::CreateConnectorOptions)));
    // The second thickness is given to the sheet that the first one has left, so the outside has
    // to outlast both changes.
    for (const double thickness : {2.5, 1.5}) {
      part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{sheet}, Array<double>{thickness}, 0);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
      part.Call(slot::OperationEnd);
      part.Call(slot::OperationClear);
      // The outer radius stays 3, so the middle line of the bend has the radius (6 - t) / 2 and,
      // over half a turn, the length pi / 2 * (6 - t). For t = 2.5 this makes 40 * 2.5 * (60 + 20
      // + 5.498) = 8549.8.
      EXPECT_NEAR(40 * thickness * (60 + 20 + kernel::kPi / 2 * (6 - thickness)), Volume(sheet), 1e-6) << algorithm;
    }
  }
}

// A border takes no plate along, so that the other flange turns.
TEST(DraggedSheetMetal, TurnsAFlangeAgainstTheBorderOfTheOther) {
  TwoFlanges edit;
  InteractionHandle& part = edit.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  Array<int> ends;
  // The first place lies on the upper end of the right flange, which is a border, the second on
  // the inner side of the left flange.
  for (const Vec3& place : {Vec3{104, 20, 40}, {-3, 20, 30}})
    ends.Add(part.Call(slot::CreateReference, FaceAt(edit.sheet, place), 0));
  const int angle = part.Call(slot::CreateRelation, RelationTypeAngle, ends);
  part.Call(slot::OperationSetDragRelationValue, angle);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  const double asked = part.Call(slot::RelationGetValue, angle) + 0.1;
  part.Call(slot::OperationStepDragRelationValue, angle, asked);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  EXPECT_NEAR(asked, part.Call(slot::RelationGetValue, angle), 1e-9);
  // The right flange, whose border is in the relation, is still where it was. So the left one has
  // made up the whole 0.1.
  EXPECT_NE(0, FaceAt(edit.sheet, {105, 20, 30}));
}

// The rim is bevelled for a weld, so that it stands askew on its plate.
TEST(DraggedSheetMetal, TakesABevelledRimAlong) {
  constexpr double kTurn = 0.2;
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The upright plate has x from 63 to 65. Its rim runs from (65, 38) to (63, 40), at 45 degrees
    // to the sides, and has its middle at (64, 39).
    const int sheet = MakeRoundedProfile(
        {{0, 0}, {60, 0, 1, 60, 5}, {65, 5}, {65, 38}, {63, 40}, {63, 5, -1, 60, 5}, {60, 2}, {0, 2}}, 40);
    const int upright = FaceAt(sheet, {63, 20, 20}), rim = FaceAt(sheet, {64, 20, 39});
    const int plates[] = {part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, {30, 20, 2})},
                                    Array<int>{FaceAt(sheet, {30, 20, 0})}, 2.0, Array<int>(), 0),
                          part.Call(slot::MakePlate, 2, Array<int>{upright}, Array<int>{FaceAt(sheet, {65, 20, 20})},
                                    2.0, Array<int>{rim}, 0)};
    const int options = part.Call(slot::CreateConnectorOptions);
    ASSERT_NE(0, part.Call(slot::MakeConnector, 3, plates[0], plates[1], options)) << part.Result();

    const double axis[] = {60, 0, 5}, along[] = {0, -1, 0};
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, upright, 0));
    part.Call(slot::OperationSetDragRotate, axis, along);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << algorithm << ": " << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRotate, kTurn);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << algorithm;
    const double sine = std::sin(kTurn), cosine = std::cos(kTurn);
    // The middle of the rim lies 4 beside and 34 above the axis at x = 60, z = 5. Turned inwards
    // by 0.2 it goes to (57.17, 39.12), where the same face has to be found.
    EXPECT_EQ(rim, FaceAt(sheet, {60 + 4 * cosine - 34 * sine, 20, 5 + 4 * sine + 34 * cosine})) << algorithm;
  }
}

// 2 thick and 40 wide, its end rolled up about x = 40, z = 5. Places tell the inner and the outer side of that end.
struct HingeLeaf {
  // The members are made in this order: part refers to what hosted holds, and body has to exist
  // before the constructor names plates on it.
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  int body;

  // Names the base and the end as plates and joins them; the roll belongs to neither and is left
  // to the connector. An outline needs its base at z from 0 to 2 around x = 20, where the base is
  // looked up.
  HingeLeaf(const std::vector<ProfileCorner>& outline, const Vec3& inner, const Vec3& outer)
      : body(MakeRoundedProfile(outline, 40)) {
    const int base = Name(1, {20, 20, 2}, {20, 20, 0}), end = Name(2, inner, outer);
    EXPECT_NE(0, part.Call(slot::MakeConnector, 3, base, end, part.Call(slot::CreateConnectorOptions)));
  }
  int Name(int identifier, const Vec3& inner, const Vec3& outer) {
    return part.Call(slot::MakePlate, identifier, Array<int>{FaceAt(body, inner)}, Array<int>{FaceAt(body, outer)}, 2.0,
                     Array<int>(), 0);
  }
};

// For a larger pin. The roll turns by three quarters, and still runs on smoothly into both plates.
TEST(RolledSheetMetal, GetsAnotherRadius) {
  // The roll leaves the base at x = 40 and goes round by the right and the top to the end plate,
  // with the radii 3 and 5. The end plate has x from 35 to 37 and is just 1 long.
  HingeLeaf leaf({{0, 0}, {40, 0, 1, 40, 5}, {35, 5}, {35, 4}, {37, 4}, {37, 5, -1, 40, 5}, {40, 2}, {0, 2}},
                 {37, 20, 4.5}, {35, 20, 4.5});
  // The inner side of the roll: 43 is the axis at 40 plus the radius 3.
  const int roll = leaf.part.Call(slot::CreateReference, FaceAt(leaf.body, {43, 20, 5}), 0);
  const int radius = leaf.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{roll});
  leaf.part.Call(slot::RelationSetValue, radius, 4.0);
  EXPECT_EQ(UpdateStatusModelChanged, leaf.part.Call(slot::Update));
  // Both plates stay, so the new axis lies 4 from their inner sides, at x = 37 + 4 = 41 and z = 2
  // + 4 = 6. The radii 4 and 6 reach x = 45 and 47 from there.
  for (const Vec3& place : {Vec3{45, 20, 6}, {47, 20, 6}}) EXPECT_NE(0, FaceAt(leaf.body, place));
}

// The end leans little, so that the roll goes farther than it is wide.
TEST(RolledSheetMetal, FollowsItsEnd) {
  HingeLeaf leaf(
      {{0, 0}, {40, 0, 1, 40, 5}, {38.6, 9.8}, {37.64, 9.52}, {38.2, 7.6}, {39.16, 7.88, -1, 40, 5}, {40, 2}, {0, 2}},
      {38.68, 20, 7.74}, {38.12, 20, 9.66});
  // The direction along is the normal of the end plate with the length 1, as 0.28 * 0.28 + 0.96 *
  // 0.96 = 1. The way is 2 along it.
  const double origin[] = {0, 0, 0}, along[] = {0.28, 0, -0.96}, way[] = {0.56, 0, -1.92};
  leaf.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);  // the other one moves the base instead
  leaf.part.Call(slot::AddSelectedReference,
                 leaf.part.Call(slot::CreateReference, FaceAt(leaf.body, {38.12, 20, 9.66}), 0));
  leaf.part.Call(slot::OperationSetDragLinear, origin, along, origin);
  ASSERT_TRUE(leaf.part.Call(slot::OperationConfigure));
  leaf.part.Call(slot::OperationStart);
  leaf.part.Call(slot::OperationStepDragLinear, way);
  EXPECT_EQ(UpdateStatusModelChanged, leaf.part.Call(slot::OperationUpdate));
  // The roll has to go on touching the base, so its axis stays at z = 5 and slides along x. A
  // slide by d moves it by 0.28 * d along the normal of the end, so the 2 that are asked take 2 /
  // 0.28 = 7.14.
  for (const double radius : {3.0, 5.0}) EXPECT_NE(0, FaceAt(leaf.body, {40 + 2 / 0.28 + radius, 20, 5}));
}

// An arch of two rolled plates with a level one between them.
TEST(RolledSheetMetal, KeepsItsThicknessWhereItsRadiusChanges) {
  const double half = std::numbers::sqrt2 / 2;
  for (const bool isTied : {false, true}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    // The two rolled plates are quarters about x = 0 and x = -50 at z = 0, with the radii 28 and
    // 30. The level plate joins their tops with z from 28 to 30.
    const int body = MakeRoundedProfile({{30, 0, 1, 0, 0},
                                         {0, 30},
                                         {-50, 30, 1, -50, 0},
                                         {-80, 0},
                                         {-78, 0, -1, -50, 0},
                                         {-50, 28},
                                         {0, 28, -1, 0, 0},
                                         {28, 0}},
                                        40);
    // Finds the side of a plate that has the given radius. On the rolled plates 0 and 2 it looks
    // at 45 degrees; for the level plate 1 the radius is just the height, since its sides touch
    // the tops of the rolls.
    const auto at = [&](int plate, double radius) {
      const Vec3 places[] = {
          {radius * half, 20, radius * half}, {-25, 20, radius}, {-50 - radius * half, 20, radius * half}};
      return FaceAt(body, places[plate]);
    };
    int plates[3], outer[3];
    for (int i = 0; i < 3; ++i) {
      plates[i] = part.Call(slot::MakePlate, i + 1, Array<int>{at(i, 28)}, Array<int>{at(i, 30)}, 2.0, Array<int>(), 0);
      outer[i] = part.Call(slot::CreateReference, at(i, 30), 0);
    }
    // With the tie the other rolled plate has to take the new radius as well, which is why the two
    // cases end with different volumes.
    if (isTied) part.Call(slot::CreateRelation, RelationTypeEqualRadius, Array<int>{outer[0], outer[2]});
    const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{outer[0]});
    part.Call(slot::OperationSetDragRelationValue, radius);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, radius, 32.0);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    EXPECT_NEAR(isTied ? 11752.451 : 11520.473, Volume(body), 1e-3);
    // The host, too, has to report the old thickness for all three plates, not just the volume has
    // to fit.
    for (const int plate : plates) EXPECT_NEAR(2, part.Call(slot::PlateGetThickness, plate), 1e-8);
  }
}

// Between a rolled plate and an upright one, whichever layers stay.
TEST(RolledSheetMetal, KeepsTheThicknessOfItsBend) {
  const struct {
    bool isRollOuter, isUprightOuter;  // made first
    double thickness, volume;
  } cases[] = {{false, false, 3, 10865.840132}, {false, true, 3, 10797.344573}, {true, true, 1.5, 5428.887603}};
  for (const auto& c : cases) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    // The bend curves the other way than the rolled plate: its axis at x = 0, z = 35 lies outside
    // the roll. Its radius 5 touches the roll at 30, and its radius 7 touches it at 28.
    const int body = MakeRoundedProfile({{30, 0, 1, 0, 0},
                                         {0, 30, -1, 0, 35},
                                         {-5, 35},
                                         {-5, 70},
                                         {-7, 70},
                                         {-7, 35, 1, 0, 35},
                                         {0, 28, -1, 0, 0},
                                         {28, 0}},
                                        40);
    const double half = std::numbers::sqrt2 / 2;
    // Index 0 is the side at the radius 28 or at x = -5, index 1 the one at the radius 30 or at x
    // = -7. As the bend curves the other way, its inner side joins index 1 of the roll with index
    // 0 of the upright plate.
    const Vec3 layers[][2] = {{{28 * half, 20, 28 * half}, {30 * half, 20, 30 * half}}, {{-5, 20, 50}, {-7, 20, 50}}};
    int plates[2];
    for (const int i : {0, 1}) {
      // The flag serves as an index: it picks the side that is made first, and 1 - first gives the
      // other one.
      const int first = i == 0 ? c.isRollOuter : c.isUprightOuter;
      plates[i] = part.Call(slot::MakePlate, i + 1, Array<int>{FaceAt(body, layers[i][first])},
                            Array<int>{FaceAt(body, layers[i][1 - first])}, 2.0, Array<int>(), 0);
    }
    const int options = part.Call(slot::CreateConnectorOptions);
    part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeInsidePlusOffset);
    part.Call(slot::ConnectorOptionsSetAxisOffset, options, 5.0);
    EXPECT_NE(0, part.Call(slot::MakeConnector, 3, plates[0], plates[1], options)) << part.Result();
    part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{body}, Array<double>{c.thickness}, 0);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    EXPECT_NEAR(c.volume, Volume(body), 1e-5) << c.isRollOuter << c.isUprightOuter;
  }
}

// A joggle: its end laps over a sheet that is as thick as itself. One side of it lies in a plane with the other side of
// the rest, which is no reason to stay as thick.
TEST(SheetMetalThickness, ChangesAlsoWhereTheSheetLapsOverAnother) {
  // Names two plates, the lower side first in both, so that they grow upwards. Returns the two
  // upper sides, which are the ones expected to move.
  const auto makePlates = [](InteractionHandle& part, int sheet) {
    const Array<int> sides[] = {{FaceAt(sheet, {15, 20, 0})},
                                {FaceAt(sheet, {15, 20, 2})},
                                {FaceAt(sheet, {50, 20, 2})},
                                {FaceAt(sheet, {50, 20, 4})}};
    for (const int i : {0, 2}) part.Call(slot::MakePlate, i + 1, sides[i], sides[i + 1], 2.0, Array<int>(), 0);
    return std::pair(sides[1][0], sides[3][0]);
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    // Coplanar planes are looked for, so the upper side of the one plate and the lower side of the
    // other are found together: both lie at z = 2.
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
              1);
    Array<int> sheets;
    std::vector<std::pair<int, int>> tops;
    const Array<double> thicknesses = {3, 2.5};
    // Two equal sheets get different thicknesses in one operation. The values go by position, so
    // sheets and thicknesses have to keep the same order.
    for (int i = 0; i < thicknesses.GetSize(); ++i) {
      sheets.Add(MakeProfile({{0, 0}, {30, 0}, {34, 2}, {60, 2}, {60, 4}, {33, 4}, {29, 2}, {0, 2}}));
      tops.push_back(makePlates(part, sheets[i]));
    }
    part.Call(slot::OperationSetChangeSheetMetalThicknessValues, sheets, thicknesses, 0);
    Array<int> edited;
    // The operation has to know its sheets, in the given order, before it is configured.
    part.Call(slot::OperationGetObjects, edited);
    EXPECT_EQ(sheets, edited);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << algorithm;
    for (int i = 0; i < sheets.GetSize(); ++i) {
      EXPECT_EQ(thicknesses[i], part.Call(slot::OperationGetDragValue, sheets[i]));
      // The lower sides stay at z = 0 and z = 2. For a thickness of 3 the same upper sides as
      // before are thus found at z = 3 and z = 5.
      EXPECT_EQ(tops[i].first, FaceAt(sheets[i], {15, 20, thicknesses[i]}));
      EXPECT_EQ(tops[i].second, FaceAt(sheets[i], {50, 20, 2 + thicknesses[i]}));
    }
  }
}

// As at a closed corner: the end goes along with the other plate, and what else is in its own plate stays.
TEST(SheetMetalThickness, TakesAnEndThatIsFlushWithAnotherPlateAlong) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
              1);
    // An almost closed section with a gap between z = 28 and 30 on the right. There the upper
    // plate ends at x = 60, in one plane with the outer side of the upright plate. The hole about
    // x = 30 has its wall at x = 35.
    const int sheet =
        Bar({{0, 0}, {60, 0}, {60, 28}, {58, 28}, {58, 2}, {2, 2}, {2, 30}, {60, 30}, {60, 32}, {0, 32}}, 0, 40)
            .Drill({{30, 20, 29}}, 4, 5)
            .Make(part);
    const int end = FaceAt(sheet, {60, 20, 31}), hole = FaceAt(sheet, {35, 20, 31});
    // The end and the hole are told to the plate in the same way, as borders, and yet one has to
    // move and the other has to stay.
    part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, {10, 20, 30})}, Array<int>{FaceAt(sheet, {10, 20, 32})}, 2.0,
              Array<int>{end, hole}, 0);
    // The inner side at x = 58 is named first and stays, so the outer one goes from 60 to 61 for
    // the thickness of 3, and the end of the upper plate with it.
    part.Call(slot::MakePlate, 2, Array<int>{FaceAt(sheet, {58, 20, 10})}, Array<int>{FaceAt(sheet, {60, 20, 10})}, 2.0,
              Array<int>(), 0);
    part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{sheet}, Array<double>{3}, 0);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << algorithm;
    EXPECT_EQ(end, FaceAt(sheet, {61, 20, 31})) << algorithm;
    EXPECT_EQ(hole, FaceAt(sheet, {35, 20, 31})) << algorithm;
  }
}

// The layer that a plate has first stays, and the bend with it.
TEST(SheetMetalThickness, ReachesTheBend) {
  // For a thickness of 3, kept inner layers give the bend the radii 3 and 6: 40 * (3 * 155 + pi /
  // 4 * 27) = 19448.23. Kept outer layers give 2 and 5: 40 * (3 * 155 + pi / 4 * 21) = 19259.73.
  // With one of each the radii are 3 and 6, but the axis moves by 1 and one plate loses 1 of its
  // length: 40 * (3 * 154 + pi / 4 * 27) = 19328.23.
  const struct {
    const char* what;
    bool isLevelOuter, isUprightOuter;  // made first
    double thickness, volume;
  } cases[] = {
      {"inner layers stay", false, false, 3, 19448.230016},    {"thinner", false, false, 1, 6419.911486},
      {"outer layers stay", true, true, 3, 19259.734457},      {"one of each", true, false, 3, 19328.230016},
      {"the other one of each", false, true, 3, 19328.230016},
  };
  for (const auto& c : cases) {
    // The result must depend neither on whether concentric faces are looked for nor on how many
    // faces a round side consists of. With more than one strip, each of them has to get the new
    // radius.
    for (const auto& [isConcentricFound, strips] : {std::pair(false, 1), {true, 1}, {false, 2}, {true, 3}}) {
      SheetMetalEdit edit;
      InteractionHandle& part = edit.part;
      for (const int bend : {edit.InnerBend(), edit.OuterBend()}) PartIntoStrips(edit.Body(), bend, strips);
      if (isConcentricFound) {
        part.Call(slot::SetRelationGeometryOption, FindRelationTypeConcentric, FindGeometryTypeCylinderPartial,
                  FindGeometryTypeCylinderPartial, 1);
      }
      // Makes the outer side the first one of its plate, so that it stays and the inner side
      // moves.
      if (c.isLevelOuter) part.Call(slot::PlateSetFirstSideFaces, edit.level_, Array<int>{edit.levelOuter_});
      if (c.isUprightOuter) part.Call(slot::PlateSetFirstSideFaces, edit.upright_, Array<int>{edit.uprightOuter_});
      part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{edit.Body()}, Array<double>{c.thickness},
                0);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << c.what;
      part.Call(slot::OperationStart);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << c.what;
      EXPECT_NEAR(c.volume, Volume(edit.Body()), 1e-6) << c.what;
      const bool isInnerSideMoved = c.isLevelOuter && c.isUprightOuter;
      // The inner radius changes just where both inner sides move: with the outer one held at 5, a
      // thickness of 3 leaves 2. In the other cases it stays 3.
      EXPECT_NEAR(isInnerSideMoved ? 5 - c.thickness : 3, edit.JointRadius(), 1e-8) << c.what;
    }
  }
}

// Where the host has said it, the bend goes aside with the layers that move.
TEST(SheetMetalThickness, LeavesABendItsRadius) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2})
    for (const bool isInnerSaid : {true, false}) {
      SheetMetalEdit edit;
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      if (isInnerSaid) {  // the outer layers stay
        part.Call(slot::PlateSetFirstSideFaces, edit.level_, Array<int>{edit.levelOuter_});
        part.Call(slot::PlateSetFirstSideFaces, edit.upright_, Array<int>{edit.uprightOuter_});
      }
      const int bend = isInnerSaid ? edit.InnerBend() : edit.OuterBend();
      // The relation gets no new value, so it holds the radius that the face has: 3 inside or 5
      // outside.
      part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{part.Call(slot::CreateReference, bend, 0)});
      part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{edit.Body()}, Array<double>{3}, 0);
      ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
      part.Call(slot::OperationStart);
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << algorithm;
      // With the outer layers kept and 3 inside, the axis goes to x = 99, z = 6: 40 * (3 * (99 +
      // 54) + pi / 4 * 27) = 19208.23. With the inner layers kept and 5 outside, the inner radius
      // becomes 2 and the axis goes to x = 101, z = 4: 40 * (3 * (101 + 56) + pi / 4 * 21) =
      // 19499.73.
      EXPECT_NEAR(isInnerSaid ? 19208.230016 : 19499.734457, Volume(edit.Body()), 1e-6) << algorithm;
    }
}

// However far it turns: the bend goes aside, not the plates.
TEST(DraggedSheetMetal, GivesABendAnotherRadiusBetweenPlatesThatStay) {
  const double half = std::numbers::sqrt2 / 2;
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The bend turns by 135 degrees about x = 60, z = 3, with the radii 3 and 5. The second plate
    // then leans back over the base and is 30 long.
    const int sheet = MakeRoundedProfile({{0, -2},
                                          {60, -2, 1, 60, 3},
                                          {60 + 5 * half, 3 + 5 * half},
                                          {60 - 25 * half, 3 + 35 * half},
                                          {60 - 27 * half, 3 + 33 * half},
                                          {60 + 3 * half, 3 + 3 * half, -1, 60, 3},
                                          {60, 0},
                                          {0, 0}},
                                         40);
    // For either plate a place on its inner and one on its outer side. Those on the leaning plate
    // lie 10 beyond the end of the bend, so they stay on the plate when the bend grows.
    const Vec3 layers[][2] = {{{30, 20, 0}, {30, 20, -2}},
                              {{60 - 7 * half, 20, 3 + 13 * half}, {60 - 5 * half, 20, 3 + 15 * half}}};
    int plates[2];
    for (const int i : {0, 1})
      plates[i] = part.Call(slot::MakePlate, i + 1, Array<int>{FaceAt(sheet, layers[i][0])},
                            Array<int>{FaceAt(sheet, layers[i][1])}, 2.0, Array<int>(), 0);
    const int options = part.Call(slot::CreateConnectorOptions);
    part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeInsidePlusOffset);
    part.Call(slot::ConnectorOptionsSetAxisOffset, options, 3.0);
    ASSERT_NE(0, part.Call(slot::MakeConnector, 3, plates[0], plates[1], options)) << part.Result();
    const Array<int> bend{part.Call(slot::CreateReference, FaceAt(sheet, {63, 20, 3}), 0)};
    const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, bend);
    part.Call(slot::OperationSetDragRelationValue, radius);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, radius, 4.0);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << algorithm;
    // From radius 3 to 4 the bend takes (4 - 3) * tan(67.5 degrees) = 2.41 more of each plate,
    // which spares these places. Finding them all tells that neither plate has moved.
    for (const auto& ofPlate : layers)
      for (const Vec3& place : ofPlate) EXPECT_NE(0, FaceAt(sheet, place)) << algorithm;
  }
}

// The round corners of the two come to lie on one axis, and the sides of the sheet touch both.
TEST(DraggedSheetMetal, RaisesAFlangeToTheHeightOfTheOther) {
  // How far the middle of a round corner of radius 5 lies in from both edges: 5 - 3.536 = 1.464.
  const double in = 5 - 5 * std::numbers::sqrt2 / 2;
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    SCOPED_TRACE(algorithm);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    const Workpiece channel([](InteractionHandle&) {
      return MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}, {3, 0, 60, 0, 60}});
    });
    // The right flange is cut down to z = 35 while the left one still reaches 40. Then the upper
    // corners of both get the radius 5.
    const int sheet = Workpiece(channel)
                          .Cut(Block({101, -1, 35}, {106, 61, 41}))
                          .Round({{104, 0, 35}, {104, 60, 35}, {-4, 0, 40}, {-4, 60, 40}}, 5)
                          .Make(part);
    const auto name = [&](int identifier, const Vec3& inside, const Vec3& outside, const std::vector<Vec3>& around) {
      Array<int> border;
      for (const Vec3& place : around) border.Add(FaceAt(sheet, place));
      return part.Call(slot::MakePlate, identifier, Array<int>{FaceAt(sheet, inside)},
                       Array<int>{FaceAt(sheet, outside)}, 2.0, border, 0);
    };
    const int base = name(1, {50, 30, 2}, {50, 30, 0}, {});
    // The border of a flange takes in its upper end and both round corners, so that these go along
    // when the end is raised.
    const int flanges[] = {
        name(2, {103, 30, 20}, {105, 30, 20}, {{104, 30, 35}, {104, in, 35 - in}, {104, 60 - in, 35 - in}}),
        name(3, {-3, 30, 20}, {-5, 30, 20}, {{-4, 30, 40}, {-4, in, 40 - in}, {-4, 60 - in, 40 - in}})};
    for (const int flange : flanges)
      ASSERT_NE(0, part.Call(slot::MakeConnector, 3 + flange, base, flange, part.Call(slot::CreateConnectorOptions)));
    const double before = Volume(sheet);
    // Just the straight upper end of the right flange is given. Raised by 5, it comes to lie at z
    // = 40, level with the left one.
    const Array<int> top{FaceAt(sheet, {104, 30, 35})};
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OffsetFaces, top, Array<double>{5}, 0)) << part.Result();
    // The round corners move up without a change of shape, so the flange gains a full strip of 5 *
    // 60 * 2 = 600.
    EXPECT_NEAR(before + 5 * 60 * 2, Volume(sheet), 1e-6);
  }
}

// The plate stays, and its end stands upright on it.
TEST(DraggedSheetMetal, TurnsTheEndOfAPlateWithinThePlate) {
  // The end faces along x. Turned about y, it would lean across the thickness of the plate and no
  // longer stand upright on it, so no solution is expected. Turned about z, it stays upright and
  // just runs askew across the width.
  const struct {
    Vec3 axis;
    UpdateStatus expected;
  } cases[] = {{{0, 1, 0}, UpdateStatusNotSolved}, {{0, 0, 1}, UpdateStatusModelChanged}};
  for (const auto& c : cases) {
    SheetMetalEdit edit;
    // Comes first, so that the end belongs to the level plate by the time the turn is configured.
    edit.MakeEndABorder();
    edit.Select(edit.End());
    // The turn is about the middle of the end, at half the width of 40 and half the thickness of
    // 2.
    const double place[] = {0, 20, 1}, axis[] = {c.axis.x, c.axis.y, c.axis.z};
    edit.part.Call(slot::OperationSetDragRotate, place, axis);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    edit.part.Call(slot::OperationStepDragRotate, 0.2);
    EXPECT_EQ(c.expected, edit.part.Call(slot::OperationUpdate)) << c.axis.z;
  }
}
