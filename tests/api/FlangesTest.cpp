// Flanges of a folded sheet, and the corner where they meet.

#include <gtest/gtest.h>

#include <climits>
#include <filesystem>
#include <limits>
#include <numbers>

#include "BendMaker.h"
#include "Hosted.h"
#include "LinearDrag.h"
#include "adaptors/CornerSheet.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "host/slots/Bend.h"
#include "host/slots/Blend.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Debug.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mapping.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Options.h"
#include "host/slots/Plate.h"
#include "host/slots/QueryReferences.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/SheetMetal.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "kernel/bx.h"
#include "support/Files.h"
#include "support/Finding.h"
#include "support/FoldedSheets.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

using Lists = Array<Array<int>>;

// The sheet and a host for it in one. Flange a stands up at x = 103 to 105 and flange b at y = 63
// to 65. Their ends, at y = 45 and x = 85, form the corner that the tests change.
struct HostedCorner : Hosted, CornerSheet {
  using CornerSheet::a_, CornerSheet::b_, CornerSheet::base_, CornerSheet::body_, CornerSheet::endOfA_,
      CornerSheet::endOfB_, CornerSheet::jointOfA_, CornerSheet::jointOfB_, CornerSheet::topOfA_, CornerSheet::topOfB_;

  int Refer(int entity) { return part.Call(slot::CreateReference, entity, 0); }

  // Gives back 0 when the host refuses, and checks nothing, so that tests can also try what is not
  // allowed. Both sides stand on the base here.
  int MakeCorner(const Lists& first, const Lists& second, CornerType type = CornerTypeFixedGapSize) {
    return part.Call(slot::CreateCorner, first, second, onBase, onBase, type);
  }
  // Sets the gap but moves nothing: the ends stay where they are until the corner is edited or a
  // flange is dragged.
  int MakeCorner(double gap) {
    const int corner = MakeCorner({{endOfA_}}, {{endOfB_}});
    part.Call(slot::CornerSetGapSize, corner, gap);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return corner;
  }
  // Two columns of one row each, told by the inner layers, with the top faces as their ends. The
  // last argument makes it open.
  int MakeFlange() {
    const int a = Refer(a_.inner), b = Refer(b_.inner);
    return part.Call(slot::CreateContourFlange, Lists{{a}, {b}}, Lists{{Refer(topOfA_)}, {Refer(topOfB_)}},
                     Array<int>{onBase}, true);
  }

  // Operation and selection stay with the part until they are cleared, so this comes before the
  // next operation.
  void End() {
    part.Call(slot::OperationEnd);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
  }
  void Drag(int face, const Vec3& step) {
    part.Call(slot::AddSelectedReference, Refer(face));
    ASSERT_TRUE(StartLinearDrag(part, step)) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, step)) << part.Result();
    End();
  }
  void EditCorner(int corner) {
    part.Call(slot::OperationSetEditCorners, Array<int>{corner}, 0);
    Update();
  }
  // Runs whatever operation has been set before. If it cannot be configured, the ASSERT leaves
  // this helper and End is not reached.
  void Update() {
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    End();
  }
  // Where the two flanges end.
  void ExpectEnds(double alongA, double alongB, const Vec3& moved = {}) {
    // Compares tags, so it must be the very same face that has moved there, not a new one in its
    // place. The shift applies to flange a only, since the tests move that one as a whole.
    EXPECT_EQ(endOfA_, FaceAt(body_, Vec3{104, alongA, 30} + moved));
    EXPECT_EQ(endOfB_, FaceAt(body_, {alongB, 64, 30}));
  }

  // Members are made after the base classes, so part and base_ are ready when this reference is
  // created.
  const int onBase = Refer(base_.inner);
};

// A folded sheet whose plates are told by places on their layers and borders.
struct HostedPlates : Hosted {
  struct Shape {
    // A point on each of the two layers of the plate, which are 2 apart.
    Vec3 inner, outer;
    std::vector<Vec3> borders;
    int on;  // the plate that it stands on
  };

  // Turns a plain body into plates and bends: for each shape the faces are looked up, tied
  // together as layers and made a plate, and then joined to the plate it stands on. That one must
  // come earlier in the list, as its tag is taken from plates.
  HostedPlates(int (*make)(), const std::vector<Shape>& shapes) : body(make()) {
    using VOVERAD019::KYMUtils;
    const double radius = 3;
    for (const Shape& shape : shapes) {
      const int layer = FaceAt(body, shape.inner), other = FaceAt(body, shape.outer);
      VOVERAD019::QORBody::FromTag(body).MakeOffsetRelations(
          kNewestVersion, {{.first = {layer}, .second = {other}, .offset = 2}}, 1e-6, 1e-6);
      // Plates are numbered from 1 in the order of the shapes.
      plates.push_back(KYMUtils::MakePlate(kNewestVersion, {layer}, {other}, static_cast<int>(plates.size()) + 1));
      inner.push_back(layer);
      outer.push_back(other);
      std::vector<int> borders;
      for (const Vec3& place : shape.borders) borders.push_back(FaceAt(body, place));
      // Only the first border is kept, and a plate without borders adds nothing. So ends does not
      // run parallel to plates: for the lipped corner ends[0] belongs to plate 3.
      if (!borders.empty()) ends.push_back(borders.front());
      KYMUtils::AddPlateBorderFaces(kNewestVersion, plates.back(), borders);
      if (shape.on < 0) continue;
      KYMUtils::MakeJoint(kNewestVersion, plates[shape.on], plates.back(), 9, &radius,
                          KYM::JointAxis::InsidePlusOffset);
    }
  }
  // The bases are places in the list of plates, not tags.
  int MakeCorner(const Lists& first, const Lists& second, const std::array<int, 2>& bases, CornerType type) {
    const auto refer = [this](int plate) { return part.Call(slot::CreateReference, inner[plate], 0); };
    const int corner = part.Call(slot::CreateCorner, first, second, refer(bases[0]), refer(bases[1]), type);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return corner;
  }
  void Drag(const std::vector<int>& faces, const Vec3& way) {
    for (const int face : faces) part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
    ASSERT_TRUE(StartLinearDrag(part, way)) << part.Result();
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way)) << part.Result();
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
  }
  // The value is the new one and not a step. Callers that want a change read the relation and add
  // to it. Nothing is selected for this, so no selection has to be cleared.
  void Drive(int relation, double value) {
    part.Call(slot::OperationSetDragRelationValue, relation);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, relation, value);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
  }

  const int body;
  // The first three have one entry for each shape, in the order given.
  std::vector<int> plates, inner, outer, ends;
};

// The base, the flanges on it, and the lips on these.
const std::vector<HostedPlates::Shape> kPlatesOfLippedCorner = {{{50, 50, 2}, {50, 50, 0}, {}, -1},
                                                                {{103, 50, 20}, {105, 50, 20}, {}, 0},
                                                                {{50, 103, 20}, {50, 105, 20}, {}, 0},
                                                                {{90, 50, 38}, {90, 50, 40}, {{85, 50, 39}}, 1},
                                                                {{50, 90, 38}, {50, 90, 40}, {{50, 85, 39}}, 2}};

// A flange whose bend a round hole divides: its wall touches all pieces.
int MakeBoredBend(const FoldedFlange& flange) {
  const int sheet = MakeFoldedSheet(100, 60, {flange}), tool = MakeCylinder(8, 24);
  // The tool is 24 long, so this puts its middle at height 5, on the axis of the bend at x = 100.
  MoveBody(tool, kernel::Transform::Translation({100, 30, 5 - 12}));
  // Leaning by 45 degrees about that point, the tool goes through the middle of the bend. Its
  // radius of 8 takes out y = 22 to 38, the whole width of the bend there.
  MoveBody(tool, kernel::Transform::Rotation({100, 30, 5}, {0, -1, 0}, std::numbers::pi / 4));
  KYM_BODY_paste_o_s cut;
  cut.type = KYM::PasteType::Subtract;
  EXPECT_EQ(0, KYM_BODY_paste(sheet, tool, 0, &cut, nullptr));
  return sheet;
}

}  // namespace

TEST(Corner, KeepsItsGap) {
  HostedCorner sheet;
  ASSERT_NEAR(21333.628180, Volume(sheet.body_), 1e-6);
  // The sheet is made with this gap already: 63 - 45 and 103 - 85 are both 18. So the corner is
  // satisfied before any edit.
  const int corner = sheet.MakeCorner(18);
  EXPECT_TRUE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));
  sheet.part.Call(slot::CornerSetGapSize, corner, 15.0);
  EXPECT_FALSE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));

  // The mark is set after the gap was changed to 15 but before the sheet follows. Going back to it
  // therefore brings the wide corner together with the narrow gap, which is not satisfied.
  const int before = sheet.part.Call(slot::CreateMark);
  const std::string wide = Dump(sheet.body_, DumpWith::Labels);
  sheet.EditCorner(corner);
  // A gap of 15 puts the ends at 63 - 15 = 48 and 103 - 15 = 88. Each grows by 3, and at 70 for a
  // unit of length this adds 420 to the volume.
  sheet.ExpectEnds(48, 88);
  EXPECT_NEAR(21753.628180, Volume(sheet.body_), 1e-6);
  EXPECT_TRUE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));

  const int after = sheet.part.Call(slot::CreateMark);
  const std::string narrow = Dump(sheet.body_, DumpWith::Labels);
  sheet.part.Call(slot::RollToMark, before);
  EXPECT_EQ(wide, Dump(sheet.body_, DumpWith::Labels));
  EXPECT_FALSE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));
  sheet.part.Call(slot::RollToMark, after);
  EXPECT_EQ(narrow, Dump(sheet.body_, DumpWith::Labels));
  EXPECT_TRUE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));
}

// Beyond its bend the flange that reaches over ends where the bend begins.
TEST(Corner, LetsOneFlangeReachOverTheOther) {
  // Flange b ends at 103 less the gap, as in 103 - 18 = 85. Flange a reaches over the thickness of
  // b, from 63 to 65, by the ratio: 0 gives 63, 0.5 gives 64 and 1 gives 65.
  const struct {
    double ratio, gap, alongA, alongB;
  } cases[] = {{1, 1, 65, 102}, {0.5, 18, 64, 85}, {0, 13, 63, 90}, {1, 8, 65, 95}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.gap);
    HostedCorner sheet;
    const int corner = sheet.MakeCorner({{sheet.endOfA_}}, {{sheet.endOfB_}}, CornerTypeFixedGapSizeWithOverlap);
    sheet.part.Call(slot::CornerSetOverlapRatio, corner, c.ratio);
    sheet.part.Call(slot::CornerSetGapSize, corner, c.gap);
    EXPECT_FALSE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));
    sheet.EditCorner(corner);
    sheet.ExpectEnds(c.alongA, c.alongB);
    // A flange has a section of 70, so the volume tells how far both ends have moved from 45 and
    // 85.
    EXPECT_NEAR(21333.628180 + 70 * (c.alongA - 45 + c.alongB - 85), Volume(sheet.body_), 1e-6);
    EXPECT_TRUE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));

    sheet.Drag(sheet.a_.inner, {3, 0, 0});
    // Flange a keeps its reach along y, while the end of b follows it by 3 to keep the gap.
    sheet.ExpectEnds(c.alongA, c.alongB + 3, {3, 0, 0});
    EXPECT_TRUE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));
    const double before = Volume(sheet.body_);
    // Raising the base by 1 makes the flanges shorter by 1. They are 2 thick and both begin at 10,
    // and b is 3 longer since the drag before.
    sheet.Drag(sheet.base_.inner, {0, 0, 1});
    EXPECT_NEAR(before - 2 * (c.alongA - 10 + c.alongB + 3 - 10), Volume(sheet.body_), 1e-6);
  }
}

// That ends on one line with one of them, which is found. It goes along only where that end itself is dragged.
TEST(Corner, LeavesAThirdFlangeWhereItsGapChanges) {
  const auto make = [] {
    return MakeFoldedSheet(100, 60, {{0, 10, 90, 15, 85}, {1, 5, 50, 10, 45}, {2, 10, 90, 15, 85}});
  };
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto find : {GeometricFindAlgorithmRelationBased, GeometricFindAlgorithmEquivalenceClassBased}) {
      for (const bool isEndDragged : {false, true}) {
        SCOPED_TRACE(testing::Message() << "configure " << algorithm << ", find " << find << ", " << isEndDragged);
        // Only two of the three flanges are made plates. The third is known to the host by its
        // faces alone.
        HostedPlates sheet(make, {{{50, 30, 2}, {50, 30, 0}, {}, -1},
                                  {{103, 30, 30}, {105, 30, 30}, {{104, 45, 30}}, 0},
                                  {{50, 63, 30}, {50, 65, 30}, {{85, 64, 30}}, 0}});
        InteractionHandle& part = sheet.part;
        // The end of the third flange lies at x = 85, in one plane with the end of the second.
        const int third = FaceAt(sheet.body, {85, -4, 30});
        const int corner = sheet.MakeCorner({{sheet.ends[0]}}, {{sheet.ends[1]}}, {0, 0}, CornerTypeFixedGapSize);
        part.Call(slot::SetConfigureAlgorithm, algorithm);
        part.Call(slot::SetGeometricFindAlgorithm, find);
        LookAsTheGuideSays(part);
        GeometricFindData levels;
        // The levels are read first and written back with one entry changed, so that the others
        // stay as the guide has them. That entry lets planes be found to lie in one plane.
        part.Call(slot::GetGeometricFindData, levels);
        levels.levels[GeometricFindRelationshipTypeSamePlane][GeometricFindGeometryTypePlane] = GeometricFindLevelOne;
        part.Call(slot::SetGeometricFindData, levels);
        if (isEndDragged) {
          // The end itself moves from 85 to 88 and takes the third one along. The first flange
          // stays at 45 although the gap is no longer kept.
          sheet.Drag({sheet.ends[1]}, {3, 0, 0});
        } else {
          part.Call(slot::CornerSetGapSize, corner, 15.0);
          part.Call(slot::OperationSetEditCorners, Array<int>{corner}, 0);
          ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
          part.Call(slot::OperationStart);
          ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
        }
        // With a gap of 15 both ends grow by 3, to 48 and 88, but the third end stays at 85.
        EXPECT_EQ(sheet.ends[0], FaceAt(sheet.body, {104, isEndDragged ? 45.0 : 48, 30}));
        EXPECT_EQ(sheet.ends[1], FaceAt(sheet.body, {88, 64, 30}));
        EXPECT_EQ(third, FaceAt(sheet.body, {isEndDragged ? 88.0 : 85, -4, 30}));
      }
    }
  }
}

// Where one flange ends flush with the other, that is found, too, and that its end touches the other one's bend.
TEST(Corner, ReachesAsFarOverTheOtherFlangeAsThatGetsThicker) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto look : {LookAsTheGuideSays, LookForAllRelations}) {
      SCOPED_TRACE(testing::Message() << "algorithm " << algorithm << (look == LookForAllRelations ? ", all" : ""));
      HostedCorner sheet;
      InteractionHandle& part = sheet.part;
      const int corner = sheet.MakeCorner({{sheet.endOfA_}}, {{sheet.endOfB_}}, CornerTypeFixedGapSizeWithOverlap);
      part.Call(slot::CornerSetOverlapRatio, corner, 1.0);
      part.Call(slot::CornerSetGapSize, corner, 1.0);
      // The overlap is brought in before the search for relations is switched on, so the flush end
      // and the touching bend are there to be found when the thickness changes.
      sheet.EditCorner(corner);
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      look(part);
      part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{sheet.body_}, Array<double>{3}, 0);
      sheet.Update();
      // With a ratio of 1 the first flange ends flush with the outside of the other: 63 + 2 = 65
      // before, 63 + 3 = 66 now. The gap of 1 keeps the second at 102.
      sheet.ExpectEnds(66, 102);
      EXPECT_TRUE(part.Call(slot::DebugIsObjectSatisfied, corner));
    }
  }
}

// The flange hangs on where its bend ends. A host sets the radii, or tells them and updates.
TEST(Corner, StaysClosedWhenItsBendsGetAnotherRadius) {
  for (const bool isTold : {false, true}) {
    SCOPED_TRACE(isTold);
    HostedCorner sheet;
    InteractionHandle& part = sheet.part;
    const int corner = sheet.MakeCorner(1);
    sheet.EditCorner(corner);
    const double half = std::sqrt(0.5);
    // The gap of 1 lets the flange reach to y = 62, past its bend. This is the lower side of the
    // part that reaches over, level with the axis of the bend.
    const int below = FaceAt(sheet.body_, {104, 60, 5});
    // Points on the inner side of both bends, halfway round: a radius of 3 about axes at x = 100
    // and y = 60, both at height 5.
    for (const Vec3& bend : {Vec3{100 + 3 * half, 30, 5 - 3 * half}, {50, 60 + 3 * half, 5 - 3 * half}}) {
      const int face = FaceAt(sheet.body_, bend);
      if (isTold) {
        // A relation of type radius is given the value, and the plain update, without an
        // operation, carries it out.
        const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{sheet.Refer(face)});
        part.Call(slot::RelationSetValue, radius, 2.5);
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::Update)) << part.Result();
      } else {
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::EditBlendRadius, Array<int>{face}, 2.5)) << part.Result();
      }
    }
    // The bend touches the base at height 2, so a radius of 2.5 puts its axis at 4.5. The lower
    // side has to come down with it from 5.
    EXPECT_EQ(below, FaceAt(sheet.body_, {104, 60, 4.5}));
    EXPECT_TRUE(part.Call(slot::DebugIsObjectSatisfied, corner));
  }
}

TEST(Corner, FollowsADraggedFlange) {
  HostedCorner sheet;
  const int corner = sheet.MakeCorner(18);
  sheet.Drag(sheet.a_.inner, {3, 0, 0});
  sheet.ExpectEnds(45, 88, {3, 0, 0});
  // Adds 480: the base grows by 3 * 2 * 45 = 270 along the bend of the dragged flange, and the
  // other flange by 3 * 70 = 210.
  EXPECT_NEAR(21813.628180, Volume(sheet.body_), 1e-6);
  EXPECT_TRUE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));
}

// A slot across the bend leaves it in two pieces, too.
TEST(Flanges, ChangeAllPiecesOfTheirBend) {
  const auto bored = [] { return MakeBoredBend({1, 0, 60, 0, 60}); };
  const struct {
    int (*make)();
    double end;  // along the bend
  } cases[] = {{MakeSlottedBend, 40}, {bored, 60}};
  for (const auto& c : cases) {
    // Once a point on each piece is named and once only the first. The result has to be the same,
    // as the pieces are one bend.
    for (const std::vector<double>& named : {std::vector{7.0, c.end - 7}, {7.0}}) {
      HostedPlates sheet(c.make, {{{50, 5, 2}, {50, 5, 0}, {}, -1}, {{103, 5, 39}, {105, 5, 39}, {}, 0}});
      const double half = std::sqrt(0.5);
      Array<int> bends;
      for (const double y : named) bends.Add(FaceAt(sheet.body, {100 + 3 * half, y, 5 - 3 * half}));
      EXPECT_EQ(UpdateStatusModelChanged, sheet.part.Call(slot::EditBlendRadius, bends, 4.0));
      // An inner radius of 4 makes the outer one 6, so neither 3 nor 5 may be left on any piece.
      // The blank behind the number keeps 3 from matching 30 or 3.5.
      for (const char* old : {"cylinder 3 ", "cylinder 5 "}) EXPECT_EQ(std::string::npos, Dump(sheet.body).find(old));
    }
  }
}

// Nothing is left of the base's side between them, and one is higher.
TEST(Flanges, AreOneWhereTheyComeToTouch) {
  Hosted sheet;
  // Builds the angle with or without a gap between its two flanges. Beyond y = 35 everything above
  // height 30 is cut off, which makes the one lower than the other.
  const auto make = [&sheet](double gap) {
    Workpiece angle = Bar({{0, 0}, {105, 0}, {105, 40}, {103, 40}, {103, 2}, {0, 2}}, 0, 60)
                          .Round({{103, 30, 2}}, 3)
                          .Round({{105, 30, 0}}, 5)
                          .Cut(Block({100, 35, 30}, {106, 61, 50}));
    // The cut begins below the sheet, so it also takes away the side of the base and the bend
    // between the flanges.
    if (gap > 0) angle.Cut(Block({100, 35 - gap, -1}, {106, 35, 50}));
    return angle.Make(sheet.part);
  };
  const int body = make(10);
  sheet.part.Call(slot::SetRepairDistantClashMode, RepairDistantClashModeOn);
  // The end face at y = 25 moves by 10 and meets the lower flange at y = 35 exactly.
  sheet.part.Call(slot::OffsetFaces, Array<int>{FaceAt(body, {104, 25, 20})}, Array<double>{10}, 0);
  EXPECT_EQ(ResultTypeSuccess, sheet.part.Result());
  // The result has to equal the angle that never had a gap, so no seam may remain where they met.
  EXPECT_EQ(Dump(make(0)), Dump(body));
}

// There is no plane between them that would end their bases. They follow alike whichever way the sheet lies.
TEST(ContourFlange, FollowsAcrossItsBase) {
  // The same channel lies once along x and once along y. The function place turns across, along
  // and height into coordinates, so that all points below are written only once.
  const struct {
    int (*make)();
    Vec3 (*place)(double across, double along, double height);
  } cases[] = {{[] {
                  return MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}, {3, 0, 60, 0, 60}});
                },
                [](double x, double y, double z) {
                  return Vec3{x, y, z};
                }},
               {[] {
                  return MakeFoldedSheet(60, 100, {{0, 0, 60, 0, 60}, {2, 0, 60, 0, 60}});
                },
                [](double y, double x, double z) {
                  return Vec3{x, y, z};
                }}};
  for (const auto& [make, at] : cases) {
    HostedPlates sheet(make, {{at(50, 30, 2), at(50, 30, 0), {}, -1},
                              {at(103, 30, 20), at(105, 30, 20), {at(104, 30, 40)}, 0},
                              {at(-3, 30, 20), at(-5, 30, 20), {at(-4, 30, 40)}, 0}});
    sheet.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const auto refer = [&](int face) { return static_cast<int>(sheet.part.Call(slot::CreateReference, face, 0)); };
    sheet.part.Call(slot::CreateContourFlange, Lists{{refer(sheet.inner[1])}, {refer(sheet.inner[2])}},
                    Lists{{refer(sheet.ends[0])}, {refer(sheet.ends[1])}}, Array<int>{refer(sheet.inner[0])}, true);
    const double before = Volume(sheet.body);
    sheet.Drag({sheet.ends[0]}, {0, 0, 4});
    // Only one end is dragged. Flanges 2 thick and 60 wide that get higher by 4 give 480 each, and
    // both have to grow.
    EXPECT_NEAR(2 * 4 * 60 * 2, Volume(sheet.body) - before, 1e-6);

    // Nor is there one when they lean.
    const double angle = 0.1;
    // The axis of the bend at height 5. The cross product gives y for the first sheet and minus x
    // for the second, so that a positive angle leans the flange outwards in both.
    const Vec3 axis = at(100, 0, 5), along = Cross(Vec3{0, 0, 1}, at(1, 0, 0));
    const double place[] = {axis.x, axis.y, axis.z}, direction[] = {along.x, along.y, along.z};
    sheet.part.Call(slot::AddSelectedReference, refer(sheet.inner[1]));
    sheet.part.Call(slot::OperationSetDragRotate, place, direction);
    ASSERT_TRUE(sheet.part.Call(slot::OperationConfigure)) << sheet.part.Result();
    sheet.part.Call(slot::OperationStart);
    sheet.part.Call(slot::OperationStepDragRotate, angle);
    EXPECT_EQ(UpdateStatusModelChanged, sheet.part.Call(slot::OperationUpdate));
    sheet.part.Call(slot::OperationEnd);
    sheet.part.Call(slot::OperationClear);
    sheet.part.Call(slot::ClearSelections);
    // Leaning has changed the bends and with them the volume, so the second drag is measured from
    // here.
    const double leaning = Volume(sheet.body);
    sheet.Drag({sheet.ends[0]}, {0, 0, 4});
    // The end goes straight up by 4, but the flange leans by 0.1, so it grows along itself by 4 *
    // cos(0.1) only. The other one does the same.
    EXPECT_NEAR(2 * 4 * std::cos(angle) * 60 * 2, Volume(sheet.body) - leaning, 1e-6);
  }
}

// Its columns stand on two bases that face each other.
TEST(ContourFlange, FollowsFromBaseToBase) {
  HostedPlates sheet(MakeMitredRing, {{{103, 50, 20}, {105, 50, 20}, {}, -1},
                                      {{-3, 50, 20}, {-5, 50, 20}, {}, -1},
                                      {{115, 50, 45}, {115, 50, 43}, {{120, 50, 44}}, 0},
                                      {{-15, 50, 45}, {-15, 50, 43}, {{-20, 50, 44}}, 1}});
  sheet.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const auto refer = [&](int face) { return static_cast<int>(sheet.part.Call(slot::CreateReference, face, 0)); };
  sheet.part.Call(slot::CreateContourFlange, Lists{{refer(sheet.inner[2])}, {refer(sheet.inner[3])}},
                  Lists{{refer(sheet.ends[0])}, {refer(sheet.ends[1])}},
                  Array<int>{refer(sheet.inner[0]), refer(sheet.inner[1])}, true);
  // Taken before the drag. It serves twice, for the growth and for the way back.
  const double before = Volume(sheet.body);
  sheet.Drag({sheet.ends[0]}, {4, 0, 0});
  // Each lip widens outwards, from 114 at x = 120 to 122 at x = 124, which is 118 in the middle.
  // Times 4 and the thickness of 2 this is 944 for each of the two.
  EXPECT_NEAR(2 * 2 * 4 * 118, Volume(sheet.body) - before, 1e-6);

  // So do the tips when a width is told of their corners.
  const int width = sheet.part.Call(
      slot::CreateRelation, RelationTypeDistance,
      Array<int>{refer(VertexAt(sheet.body, {124, 111, 45})), refer(VertexAt(sheet.body, {-24, 111, 45}))});
  // The tips were 140 apart, from -20 to 120, and are 148 apart after the drag. Driving them back
  // to 140 has to restore the volume.
  sheet.Drive(width, 140);
  EXPECT_NEAR(0, Volume(sheet.body) - before, 1e-6);
}

// Two of its columns face each other, and only one of these stands beside the third.
TEST(ContourFlange, FollowsRoundThreeSidesOfItsBase) {
  // On the right, behind and on the left.
  const Vec3 uprights[][2] = {
      {{103, 50, 20}, {105, 50, 20}}, {{50, 103, 20}, {50, 105, 20}}, {{-3, 50, 20}, {-5, 50, 20}}};
  const Vec3 lips[][3] = {{{115, 50, 45}, {115, 50, 43}, {120, 50, 44}},
                          {{50, 115, 45}, {50, 115, 43}, {50, 120, 44}},
                          {{-15, 50, 45}, {-15, 50, 43}, {-20, 50, 44}}};
  // The places 0, 1 and 2 mean right, behind and left. The order decides which columns are
  // neighbours in the flange, and it must not matter for the result.
  for (const std::array order : {std::array{0, 1, 2}, {0, 2, 1}, {1, 0, 2}}) {
    std::vector<HostedPlates::Shape> shapes = {{{50, 50, 2}, {50, 50, 0}, {}, -1}};
    for (const int side : order) shapes.push_back({uprights[side][0], uprights[side][1], {}, 0});
    for (int i = 0; i < 3; ++i) {
      const auto& [inner, outer, tip] = lips[order[i]];
      // The base is plate 0 and the uprights are 1 to 3, so the lip of column i stands on plate i
      // + 1 and is itself plate i + 4.
      shapes.push_back({inner, outer, {tip}, i + 1});
    }
    HostedPlates sheet(MakeMitredRing, shapes);
    sheet.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const auto refer = [&](int face) { return static_cast<int>(sheet.part.Call(slot::CreateReference, face, 0)); };
    Lists columns, tips;
    for (int i = 0; i < 3; ++i) {
      // One column goes from the upright to the lip on it, in this order, as the flange is counted
      // from its base.
      columns.Add({refer(sheet.inner[i + 1]), refer(sheet.inner[i + 4])});
      tips.Add({refer(sheet.ends[i])});
    }
    sheet.part.Call(slot::CreateContourFlange, columns, tips, Array<int>{refer(sheet.inner[0])}, true);
    const double before = Volume(sheet.body);
    // The first column stands on the right or behind, so its tip is dragged outwards along x or
    // along y.
    sheet.Drag({sheet.ends[0]}, order[0] == 0 ? Vec3{4, 0, 0} : Vec3{0, 4, 0});
    // Each lip gets wider outwards.
    EXPECT_NEAR(3 * 2 * 4 * 118, Volume(sheet.body) - before, 1e-6) << order[0] << order[1];
  }
}

// Lips make a flange of their own on the uprights, or one with them: a host sees no difference.
TEST(ContourFlange, FollowsTheOneThatItStandsOn) {
  for (const bool isOne : {true, false}) {
    HostedPlates sheet(MakeLippedCorner, kPlatesOfLippedCorner);
    sheet.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const auto refer = [&](int face) { return static_cast<int>(sheet.part.Call(slot::CreateReference, face, 0)); };
    // References are made once and used again, so that both ways of building the flange name the
    // same ones.
    const int level = refer(sheet.inner[0]), uprights[] = {refer(sheet.inner[1]), refer(sheet.inner[2])};
    const int lips[] = {refer(sheet.inner[3]), refer(sheet.inner[4])};
    const Lists tips = {{refer(sheet.ends[0])}, {refer(sheet.ends[1])}};
    const auto make = [&](const Lists& columns, const Lists& tops, const Array<int>& bases) {
      EXPECT_NE(0, sheet.part.Call(slot::CreateContourFlange, columns, tops, bases, true)) << sheet.part.Result();
    };
    if (isOne) {
      // One flange of two rows on the base. The other way needs two: the uprights end open, and
      // the lips take them as their bases, one for each column.
      make({{uprights[0], lips[0]}, {uprights[1], lips[1]}}, tips, {level});
    } else {
      make({{uprights[0]}, {uprights[1]}}, {{}, {}}, {level});
      make({{lips[0]}, {lips[1]}}, tips, {uprights[0], uprights[1]});
    }
    const double before = Volume(sheet.body);
    // Moves the upright outwards by 3 and the lip on it outwards and up by 3. The other column has
    // to do the like in its own direction, so tips are looked for at 85 + 3 and 39 + 3 on both
    // sides.
    sheet.Drag({sheet.inner[1], sheet.inner[3]}, {3, 0, 3});
    EXPECT_NEAR(2044.294, Volume(sheet.body) - before, 1e-3) << isOne;
    for (const Vec3& tip : {Vec3{88, 50, 42}, {50, 88, 42}}) EXPECT_NE(0, FaceAt(sheet.body, tip)) << isOne;

    // Nor when a lip is driven to another height above the base, which is fixed.
    sheet.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{level});
    // The distance is told first of two faces and then of two edges. Each round raises the lips by
    // 3, so the tips come from 42 to 48 in the end.
    for (const bool isOfEdges : {false, true}) {
      // The edge is looked up at 46, where the first round has left the upper side of the lip: 40
      // + 3 + 3.
      const Array<int> ends =
          isOfEdges ? Array<int>{refer(EdgeAt(sheet.body, {88, 50, 46})), refer(EdgeAt(sheet.body, {50, 0, 0}))}
                    : Array<int>{lips[0], level};
      const int height = sheet.part.Call(slot::CreateRelation, RelationTypeDistance, ends);
      sheet.Drive(height, sheet.part.Call(slot::RelationGetValue, height) + 3);
      // The relation has to go, or it would hold the lip at this height in the next round.
      sheet.part.Call(slot::DestroyObject, height);
    }
    for (const Vec3& tip : {Vec3{88, 50, 48}, {50, 88, 48}}) EXPECT_NE(0, FaceAt(sheet.body, tip)) << isOne;
  }
}

// A channel whose walls lean when an angle is driven: to the base, which is held or tips, or between them.
TEST(ContourFlange, LeansAndComesBack) {
  for (const bool isBaseFixed : {false, true}) {
    SCOPED_TRACE(isBaseFixed);
    HostedPlates channel(
        [] {
          return MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}, {3, 0, 60, 0, 60}});
        },
        {{{50, 30, 2}, {50, 30, 0}, {}, -1},
         {{103, 30, 20}, {105, 30, 20}, {{104, 30, 40}}, 0},
         {{-3, 30, 20}, {-5, 30, 20}, {{-4, 30, 40}}, 0}});
    channel.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const auto refer = [&](int face) { return static_cast<int>(channel.part.Call(slot::CreateReference, face, 0)); };
    const int base = refer(channel.inner[0]), right = refer(channel.inner[1]), left = refer(channel.inner[2]);
    channel.part.Call(slot::CreateContourFlange, Lists{{right}, {left}},
                      Lists{{refer(channel.ends[0])}, {refer(channel.ends[1])}}, Array<int>{base}, true);
    if (isBaseFixed) channel.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{base});
    // Adds to the angle between two plates and takes the relation away again, so that the next
    // angle is not held by the last one.
    const auto drive = [&](int one, int other, double by) {
      const int angle = channel.part.Call(slot::CreateRelation, RelationTypeAngle, Array<int>{one, other});
      channel.Drive(angle, channel.part.Call(slot::RelationGetValue, angle) + by);
      channel.part.Call(slot::DestroyObject, angle);
    };
    const double before = Volume(channel.body);
    drive(right, base, 0.1);
    // With the base held the walls can also be driven against each other. The steps cancel out, so
    // the channel has to come back to its first shape either way.
    if (isBaseFixed) drive(right, left, 0.1), drive(right, left, -0.1);
    drive(right, base, -0.1);
    EXPECT_NEAR(before, Volume(channel.body), 1e-6);
    EXPECT_EQ(channel.inner[1], FaceAt(channel.body, {103, 30, 20}));
  }
}

// The walls are a flange on the base, and carry lips that are one.
TEST(ContourFlange, LeansWithLipsOnIt) {
  HostedPlates sheet(MakeLippedCorner, kPlatesOfLippedCorner);
  sheet.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  std::vector<int> plates;
  for (const int face : sheet.inner) plates.push_back(sheet.part.Call(slot::CreateReference, face, 0));
  const Array<int> base = {plates[0]};
  // Two flanges are made, first the walls on the base and then the lips with the walls as their
  // bases. The ends are left empty in both.
  sheet.part.Call(slot::CreateContourFlange, Lists{{plates[1]}, {plates[2]}}, Lists{{}, {}}, base, true);
  sheet.part.Call(slot::CreateContourFlange, Lists{{plates[3]}, {plates[4]}}, Lists{{}, {}},
                  Array<int>{plates[1], plates[2]}, true);
  sheet.part.Call(slot::CreateRelation, RelationTypeFixed, base);
  const int angle = sheet.part.Call(slot::CreateRelation, RelationTypeAngle, Array<int>{plates[1], plates[0]});
  const double upright = sheet.part.Call(slot::RelationGetValue, angle);
  // Both values are absolute: out by 0.05 and back to what was read before the first drive.
  for (const double value : {upright + 0.05, upright}) sheet.Drive(angle, value);
  EXPECT_EQ(sheet.inner[1], FaceAt(sheet.body, {103, 50, 20}));
}

// They turn about the bend between them, at which the flange begins on the first one.
TEST(ContourFlange, LeavesTheBendOfItsBasesInPlace) {
  HostedPlates box(MakeFlaredBox, {{{50, 20, 2}, {50, 20, 0}, {}, -1},
                                   {{103, 20, 50}, {105, 20, 50}, {}, 0},
                                   {{50, -3, -20}, {50, -5, -20}, {{100, -4, -20}}, 0},
                                   {{125, -3, 50}, {125, -5, 50}, {{125, -4, 5}}, 1}});
  box.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  std::vector<int> plates;
  for (const int face : box.inner) plates.push_back(box.part.Call(slot::CreateReference, face, 0));
  const Array<int> bases = {plates[0], plates[1]};
  // The first column stands on the base and the second on the upright, so the two bases are given
  // in the same order as the columns.
  box.part.Call(slot::CreateContourFlange, Lists{{plates[2]}, {plates[3]}}, Lists{{}, {}}, bases, true);
  box.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{plates[0]});
  const int angle = box.part.Call(slot::CreateRelation, RelationTypeAngle, bases);
  box.Drive(angle, box.part.Call(slot::RelationGetValue, angle) + 0.05);
  // The base ends at x = 100, where the bend to the upright begins. That edge must not shift when
  // the upright leans.
  EXPECT_NE(0, EdgeAt(box.body, {100, 20, 2}));
}

// A hat section 2 thick: a base, two walls and a brim on each of them. Plates 1 and 3 are on the
// right, 2 and 4 on the left, and ends holds the right tip before the left one.
struct HostedHat : HostedPlates {
  HostedHat()
      : HostedPlates(
            [] {
              const int body = MakeProfile({{0, 0},
                                            {110, 0},
                                            {110, 48},
                                            {130, 48},
                                            {130, 50},
                                            {108, 50},
                                            {108, 2},
                                            {2, 2},
                                            {2, 50},
                                            {-20, 50},
                                            {-20, 48},
                                            {0, 48}});
              // The inner side of each bend gets 3 and the outer one 5, so that they share an axis
              // and the sheet stays 2 thick in the bends.
              EXPECT_TRUE(RoundEdges(body, {{2, 30, 2}, {108, 30, 2}, {0, 30, 48}, {110, 30, 48}}, 3));
              EXPECT_TRUE(RoundEdges(body, {{0, 30, 0}, {110, 30, 0}, {2, 30, 50}, {108, 30, 50}}, 5));
              return body;
            },
            {{{50, 30, 2}, {50, 30, 0}, {}, -1},
             {{108, 30, 20}, {110, 30, 20}, {}, 0},
             {{2, 30, 20}, {0, 30, 20}, {}, 0},
             {{120, 30, 50}, {120, 30, 48}, {{130, 30, 49}}, 1},
             {{-10, 30, 50}, {-10, 30, 48}, {{-20, 30, 49}}, 2}}) {
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  }
  int Refer(int face) { return part.Call(slot::CreateReference, face, 0); }
};

// Rows move alike, so only a column that moves as a whole gets away from one that is fixed.
TEST(ContourFlange, MovesAwayFromItsFixedColumn) {
  HostedHat hat;
  const int right = hat.Refer(hat.inner[1]), left = hat.Refer(hat.inner[2]);
  hat.part.Call(slot::CreateContourFlange, Lists{{right, hat.Refer(hat.inner[3])}, {left, hat.Refer(hat.inner[4])}},
                Lists{{hat.Refer(hat.ends[0])}, {hat.Refer(hat.ends[1])}}, Array<int>{hat.Refer(hat.inner[0])}, true);
  // The inner sides of the walls are at 108 and 2, so the width is 106 at first. It is driven to
  // 108 and back.
  const int width = hat.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{right, left});
  // The left wall is held once by its inner layer and once by its outer one, which has to come to
  // the same.
  for (const int side : {left, hat.Refer(hat.outer[2])}) {
    const int fixed = hat.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{side});
    for (const double value : {108, 106}) {
      hat.Drive(width, value);
      // The right column goes along as a whole: its wall is at the width plus 2 and its tip 22
      // further out. The left wall and its tip stay at 2 and -20.
      for (const Vec3& place : {Vec3{value + 2, 30, 20}, {value + 24, 30, 49}, {2, 30, 20}, {-20, 30, 49}})
        EXPECT_NE(0, FaceAt(hat.body, place));
    }
    hat.part.Call(slot::DestroyObject, fixed);
  }
}

// The lips alone make it, and cannot get wider where they end.
TEST(ContourFlange, MovesWhatItStandsOnWhenItsEndIsFixed) {
  HostedHat hat;
  const int right = hat.Refer(hat.inner[1]), end = hat.Refer(hat.ends[0]);
  hat.part.Call(slot::CreateContourFlange, Lists{{hat.Refer(hat.inner[3])}, {hat.Refer(hat.inner[4])}},
                Lists{{end}, {hat.Refer(hat.ends[1])}}, Array<int>{right, hat.Refer(hat.inner[2])}, true);
  // The tip is held once by its end face and once by an edge of it. It lies 22 from the wall, 130
  // - 108.
  for (const int place : {end, hat.Refer(EdgeAt(hat.body, {130, 30, 50}))}) {
    const int width = hat.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{right, place});
    const int fixed = hat.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{place});
    for (const double value : {24, 22}) {
      hat.Drive(width, value);
      // The tip stays at 130, so a greater distance moves the wall inwards: 130 - 24 = 106, and
      // then back to 108.
      EXPECT_EQ(hat.inner[1], FaceAt(hat.body, {130 - value, 30, 20}));
    }
    // Both relations are removed before the next round, which fixes the same place by the edge.
    for (const int relation : {width, fixed}) hat.part.Call(slot::DestroyObject, relation);
  }
}

// Only walls make the flange. The lip that stands on one gets another angle, and the walls stay where they are.
TEST(ContourFlange, StaysWhenALipOnItLeans) {
  HostedPlates sheet(MakeLippedCorner, {{{50, 50, 2}, {50, 50, 0}, {}, -1},
                                        {{103, 50, 20}, {105, 50, 20}, {}, 0},
                                        {{50, 103, 20}, {50, 105, 20}, {}, 0},
                                        {{90, 50, 38}, {90, 50, 40}, {{85, 50, 39}}, 1}});
  sheet.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const auto refer = [&](int plate) {
    return static_cast<int>(sheet.part.Call(slot::CreateReference, sheet.inner[plate], 0));
  };
  const int base = refer(0), wall = refer(1), lip = refer(3);
  sheet.part.Call(slot::CreateContourFlange, Lists{{wall}, {refer(2)}}, Lists{{}, {}}, Array<int>{base}, true);
  // The angle is between the lip and the wall it stands on. The base is not fixed, and yet the
  // wall has to stay and the lip has to turn.
  const int angle = sheet.part.Call(slot::CreateRelation, RelationTypeAngle, Array<int>{lip, wall});
  sheet.Drive(angle, sheet.part.Call(slot::RelationGetValue, angle) + 0.05);
  EXPECT_EQ(sheet.inner[1], FaceAt(sheet.body, {103, 50, 20}));
}

// The width over their tops is told of edges, and one of them is fixed.
TEST(ContourFlange, MovesWallsThatLeanAsAWhole) {
  const auto makeTrough = [] {
    const int body =
        MakeProfile({{0, 0}, {110, 0}, {140, 40}, {138.4, 41.2}, {109, 2}, {1, 2}, {-28.4, 41.2}, {-30, 40}});
    EXPECT_TRUE(RoundEdges(body, {{1, 30, 2}, {109, 30, 2}}, 3) && RoundEdges(body, {{0, 30, 0}, {110, 30, 0}}, 5));
    return body;
  };
  HostedPlates trough(makeTrough, {{{50, 30, 2}, {50, 30, 0}, {}, -1},
                                   {{123.7, 30, 21.6}, {125, 30, 20}, {{139.2, 30, 40.6}}, 0},
                                   {{-13.7, 30, 21.6}, {-15, 30, 20}, {{-29.2, 30, 40.6}}, 0}});
  trough.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const auto refer = [&](int entity) { return static_cast<int>(trough.part.Call(slot::CreateReference, entity, 0)); };
  trough.part.Call(slot::CreateContourFlange, Lists{{refer(trough.inner[1])}, {refer(trough.inner[2])}},
                   Lists{{refer(trough.ends[0])}, {refer(trough.ends[1])}}, Array<int>{refer(trough.inner[0])}, true);
  const int right = refer(EdgeAt(trough.body, {140, 30, 40})), left = refer(EdgeAt(trough.body, {-30, 30, 40}));
  const int width = trough.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{right, left});
  trough.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{left});
  trough.Drive(width, 172);
  // The edges were 170 apart. As the left one is fixed, the right wall takes the whole 2, and its
  // end goes from 139.2 to 141.2 at the same height.
  EXPECT_EQ(trough.ends[0], FaceAt(trough.body, {141.2, 30, 40.6}));
}

// The lips part where their bends meet, towards where their tips do.
TEST(Corner, FollowsTheBendsOfLipsInOnePlane) {
  // A slanting end that keeps 10 from the diagonal x = y is shifted by 10 * sqrt(2) along x or y,
  // about 14.14.
  const double apart = 10 * std::numbers::sqrt2;
  for (const bool haveTips : {false, true}) {
    SCOPED_TRACE(haveTips);
    std::vector<Vec3> lips[2] = {{{92, 92 - apart, 39}}, {{92 - apart, 92, 39}}};
    // The tips are added behind the slanting ends. As only the first border goes into ends, the
    // places 0 to 3 mean the same in both rounds.
    if (haveTips) lips[0].push_back({85, 50, 39}), lips[1].push_back({50, 85, 39});
    HostedPlates sheet(MakeLippedCorner, {{{50, 50, 2}, {50, 50, 0}, {}, -1},
                                          {{103, 50, 20}, {105, 50, 20}, {{104, 93, 20}}, 0},
                                          {{50, 103, 20}, {50, 105, 20}, {{93, 104, 20}}, 0},
                                          {{90, 50, 38}, {90, 50, 40}, lips[0], 1},
                                          {{50, 90, 38}, {50, 90, 40}, lips[1], 2}});
    const std::vector<int>& ends = sheet.ends;
    // Two levels on each side: the end of the upright first, then that of its lip.
    const int corner = sheet.MakeCorner({{ends[0]}, {ends[2]}}, {{ends[1]}, {ends[3]}}, {0, 0}, CornerTypeFixedGapSize);
    sheet.part.Call(slot::CornerSetGapSize, corner, 10.0);
    const int endOfBend = FaceAt(sheet.body, {99 - apart, 104, 34.5});
    sheet.Drag({sheet.inner[1], FaceAt(sheet.body, {85, 50, 39})}, {3, 0, 0});
    // The diagonal moves along x with the dragged plates, so what lies on the other flange shifts
    // by 3 as well, the end of its bend included.
    EXPECT_EQ(endOfBend, FaceAt(sheet.body, {102 - apart, 104, 34.5}));
    EXPECT_EQ(ends[0], FaceAt(sheet.body, {107, 93, 20}));
    EXPECT_EQ(ends[1], FaceAt(sheet.body, {96, 104, 20}));
    // Both slanting ends are looked up 3 further along x, and neither has changed its distance
    // from the shifted diagonal.
    EXPECT_EQ(ends[2], FaceAt(sheet.body, {95, 92 - apart, 39}));
    EXPECT_EQ(ends[3], FaceAt(sheet.body, {95 - apart, 92, 39}));
  }
}

// The gap is as wide as the bend between the plates that the flanges stand on, also while the host has taken it out.
TEST(Corner, IsAsWideAsTheBendBesideIt) {
  HostedPlates sheet(MakeBoxCorner, {{{50, 20, 2}, {50, 20, 0}, {}, -1},
                                     {{103, 20, 50}, {105, 20, 50}, {}, 0},
                                     {{30, -4, 20}, {30, -6, 20}, {{64, -5, 24}}, 0},
                                     {{85, -4, 75}, {85, -6, 75}, {{81, -5, 41}}, 1}});
  BendMaker::body = sheet.body;
  BendMaker::inner = {sheet.inner[0], sheet.inner[1]};
  BendMaker::outer = {sheet.outer[0], sheet.outer[1]};
  // Makes the bend a feature of its own, with its cylinders as faces and the two plates as what it
  // stands on.
  BendMaker::finish = [&] {
    FeatureMultipleBodyParameters parameters({VOVERAD019::QORBody::FromTag(sheet.body)}, kNewestVersion, 0, false,
                                             true);
    VOVERAD019::KYMUtils::MakeFeature(parameters, {.topols = BendMaker::FindCylinders(),
                                                   .labels = {1, 2},
                                                   .canonicalTopols = 2,
                                                   .unders = {sheet.inner[0], sheet.inner[1]},
                                                   .underLabels = {1, 1},
                                                   .canonicalUnders = 2,
                                                   .type = KYM::FeatureType::Complex,
                                                   .identifier = 5});
  };
  // Body, layers and finish have to be set before this, since BendMaker works on them once the
  // host calls it.
  BendMaker::Attach(sheet.part);
  sheet.MakeCorner({{sheet.ends[0]}}, {{sheet.ends[1]}}, {0, 1}, CornerTypeDynamicGapSize);
  // The ends come in from x + z = 88 and 122 to 105 and 111. Their middle goes from 105 to 108
  // with the plate that is dragged by 3.
  sheet.Drag({sheet.inner[1]}, {3, 0, 0});
  // Half of the bend's width lies on either side of x + z = 108.
  EXPECT_EQ(sheet.ends[0], FaceAt(sheet.body, {75, -5, 30}));
  EXPECT_EQ(sheet.ends[1], FaceAt(sheet.body, {81, -5, 30}));
}

namespace {

// A host that takes the bend between the first two plates out, and tells where they end then.
struct OpenedBend : HostedPlates {
  // Makes the bend between the plates 0 and 1 a feature with callbacks: the host is told how to
  // construct the bend, and takes it out while it changes the plates. The points used here suit a
  // bend along y from 0 to 40 at x = 100.
  OpenedBend(int (*make)(), const std::vector<Shape>& shapes) : HostedPlates(make, shapes) {
    // The callbacks are static and get no object, so they reach it through this pointer. It has to
    // be set before the host can call them, and a second object would take its place.
    present_ = this;
    // The square root of 8 along both directions makes a distance of 4 from the axis, midway
    // between the radii 3 and 5. The point is therefore on the faces that end the bend, at y = 0
    // and y = 40.
    const double x = 100 + std::sqrt(8), z = 5 - std::sqrt(8);
    BendMaker::inner = {inner[0], inner[1]};
    BendMaker::outer = {outer[0], outer[1]};
    std::vector<int> bend = BendMaker::FindCylinders();
    for (const double y : {0, 40}) bend.push_back(FaceAt(body, {x, y, z}));
    FeatureMultipleBodyParameters parameters({VOVERAD019::QORBody::FromTag(body)}, kNewestVersion, 0, false, true);
    // The labels go with the faces in order: first the cylinders, then the two end faces, four in
    // all.
    VOVERAD019::KYMUtils::MakeFeature(parameters, {.topols = bend,
                                                   .labels = {1, 2, 3, 4},
                                                   .canonicalTopols = 4,
                                                   .unders = {inner[0], inner[1]},
                                                   .underLabels = {1, 2},
                                                   .canonicalUnders = 2,
                                                   .type = KYM::FeatureType::Complex,
                                                   .identifier = 5});
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetAllowCallbackBendConstructions, true);
    part.Call(slot::SetComplexProceduralFeatureCallbacks, TakeOut, Leave, nullptr, Construct);
  }

 private:
  // Gives the host what it needs to solve for the bend: both plates, each with a plane where it
  // ends at the joint, and the bend with its inner and outer side. The planes are kept for
  // TakeOut.
  static FeatureProcedureCallbackStatus Construct(int, int, int, int, Array<int>& objects,
                                                  Array<Array<IntegerDoublePair>>&) {
    InteractionHandle& part = present_->part;
    const int joint =
        VOVERAD019::KYMUtils::GetJointConnectingPlates(kNewestVersion, present_->plates[0], present_->plates[1]);
    for (int i = 0; i < 2; ++i) {
      const int plate = part.Call(slot::CreatePlateConstruction, present_->plates[i]);
      present_->healPlanes_[i] = part.Call(slot::PlateConstructionGetOrCreateHealPlane, plate, joint);
      objects.Add(plate);
    }
    const int bend = part.Call(slot::CreateBendConstruction, joint);
    part.Call(slot::BendConstructionCreateInnerGeometry, bend);
    part.Call(slot::BendConstructionCreateOuterGeometry, bend);
    objects.Add(bend);
    return {};
  }
  // Deletes the faces of the bend and closes both plates with flat caps. A failure is passed on as
  // status 1 before anything is bound.
  static FeatureProcedureCallbackStatus TakeOut(int, int feature, int, int, int lateBindings, int) {
    std::vector<int> faces;
    VOVERAD019::KYMUtils::AskSingleFeatureTopols(feature, faces);
    KYM_FACE_delete_o_s options;
    options.heal = KYM::Heal::PlanarCap;
    if (KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), &options, nullptr)) {
      return FeatureProcedureCallbackStatus(1);
    }
    // The cap of the base is at x = 100 between the heights 0 and 2, that of the upright at height
    // 5. Their order is that of the planes kept by Construct.
    const int caps[] = {FaceAt(present_->body, {100, 20, 1}), FaceAt(present_->body, {104, 20, 5})};
    for (int i = 0; i < 2; ++i) {
      const int plane = present_->part.Call(slot::ReferenceGetEntity, present_->healPlanes_[i]);
      // Binds the plane that was only constructed to the face that now exists, so that the host
      // can go on with the real end of the plate.
      present_->part.Call(slot::MappingDataAddEntry, lateBindings, plane, caps[i]);
      EXPECT_EQ(ResultTypeSuccess, present_->part.Result());
    }
    return {};
  }
  // Does nothing but report that all went well. The bend is not put back here.
  static FeatureProcedureCallbackStatus Leave(int, int, int, int, int) { return {}; }

  static inline OpenedBend* present_ = nullptr;
  // Filled by Construct and read by TakeOut, so Construct has to run first.
  std::array<int, 2> healPlanes_{};
};

struct OpenedBox : OpenedBend {
  OpenedBox()
      : OpenedBend(MakeFlaredBox, {{{50, 20, 2}, {50, 20, 0}, {}, -1},
                                   {{103, 20, 50}, {105, 20, 50}, {}, 0},
                                   {{50, -3, -20}, {50, -5, -20}, {{100, -4, -20}}, 0},
                                   {{125, -3, 50}, {125, -5, 50}, {{125, -4, 5}}, 1}}) {}
};

}  // namespace

// Also where that bend is none of a flange.
TEST(FlaredCorner, GoesWithTheBendThatItBeginsAt) {
  OpenedBox box;
  const auto refer = [&](int plate) { return box.part.Call(slot::CreateReference, box.inner[plate], 0); };
  // The second flange runs from the base to the upright, round the bend that the host takes out.
  box.part.Call(slot::CreateContourFlange, Lists{{refer(2)}, {refer(3)}}, Lists{{}, {}}, Array<int>{refer(0), refer(1)},
                true);
  EXPECT_EQ(ResultTypeSuccess, box.part.Result());
  // A flared corner needs a bend between the two plates that its sides stand on. Here they are the
  // base and the upright, which have one.
  box.MakeCorner({{box.ends[0]}}, {{box.ends[1]}}, {0, 1}, CornerTypeFlared);
  box.Drag({box.inner[1]}, {3, 0, 0});
  // The bend goes along x by 3, and with it the end that begins at it, from 100 to 103. The other
  // end lies at the height of the bend's axis, which stays 5.
  EXPECT_EQ(box.ends[0], FaceAt(box.body, {103, -4, -20}));
  EXPECT_EQ(box.ends[1], FaceAt(box.body, {125, -4, 5}));
}

// What the host has made for the bend follows, and no plate gives way to it.
TEST(Bend, GetsAnotherRadiusBetweenItsPlates) {
  OpenedBend sheet(
      [] {
        return MakeFoldedSheet(100, 40, {{1, 0, 40, 0, 40}, {3, 0, 40, 0, 40}});
      },
      {{{50, 20, 2}, {50, 20, 0}, {}, -1},
       {{103, 20, 30}, {105, 20, 30}, {{104, 20, 40}}, 0},
       {{-3, 20, 30}, {-5, 20, 30}, {{-4, 20, 40}}, 0}});
  InteractionHandle& part = sheet.part;
  const int joint = VOVERAD019::KYMUtils::GetJointConnectingPlates(kNewestVersion, sheet.plates[0], sheet.plates[1]);
  // The relation is put on the constructed inner side of the bend and not on a face of the body,
  // which TakeOut deletes.
  const int inside =
      part.Call(slot::BendConstructionCreateInnerGeometry, part.Call(slot::CreateBendConstruction, joint));
  const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{inside});
  sheet.Drive(radius, 4);
  // The base and the upright keep their planes. With a radius of 4 the base ends at 103 - 4 = 99
  // and the upright at 2 + 4 = 6, so these are the places looked for.
  for (const Vec3& place : {Vec3{50, 20, 2}, {99, 20, 1}, {103, 20, 30}, {104, 20, 6}})
    EXPECT_NE(0, FaceAt(sheet.body, place));
}

// The gap comes in again when the corner itself is edited.
TEST(Corner, LeavesAnEndWhereTheHostHasDraggedIt) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedCorner sheet;
    sheet.part.Call(slot::SetConfigureAlgorithm, algorithm);
    const int corner = sheet.MakeCorner(18);
    // Dragging the end itself opens the gap on this side, 45 - 4 = 41, and the corner gives way to
    // it.
    sheet.Drag(sheet.endOfA_, {0, -4, 0});
    EXPECT_FALSE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));
    sheet.Drag(sheet.a_.inner, {3, 0, 0});
    // Moving the flange takes the other end along to 88, but does not close the gap on this side.
    // Only editing the corner brings that end back to 45.
    sheet.ExpectEnds(41, 88, {3, 0, 0});
    sheet.EditCorner(corner);
    sheet.ExpectEnds(45, 88, {3, 0, 0});
  }
}

TEST(Corner, PushesNoFlangeAway) {
  HostedCorner sheet;
  // This would put the end of the first flange at 63 - 60 = 3, but the flange begins at 10. The
  // edit has to leave the sheet as it is instead.
  const int corner = sheet.MakeCorner(60);
  const std::string before = Dump(sheet.body_);
  sheet.part.Call(slot::OperationSetEditCorners, Array<int>{corner}, 0);
  ASSERT_TRUE(sheet.part.Call(slot::OperationConfigure));
  sheet.part.Call(slot::OperationStart);
  EXPECT_NE(UpdateStatusModelChanged, sheet.part.Call(slot::OperationUpdate));
  sheet.End();
  EXPECT_EQ(before, Dump(sheet.body_));
}

TEST(Corner, HoldsNothingOnceAFlangeIsGone) {
  HostedCorner sheet;
  const int corner = sheet.MakeCorner(18);
  // The end goes from 45 to 5, past the beginning of the flange at 10, so nothing is left of it.
  sheet.Drag(sheet.endOfA_, {0, -40, 0});
  // A drag of the other flange must still work, although the corner has lost one side. End checks
  // that it does.
  sheet.Drag(sheet.b_.inner, {0, 1, 0});
  sheet.part.Call(slot::OperationSetEditCorners, Array<int>{corner}, 0);
  EXPECT_FALSE(sheet.part.Call(slot::OperationConfigure));
  EXPECT_EQ(ResultTypeCornerInvalid, sheet.part.Result());
}

TEST(Corner, IsEditedWhollyOrNotAtAll) {
  int calls = 0;
  // The first round lets all calls succeed and counts them. The rounds after it make one call
  // fail, each 29 further on, until the count is passed.
  for (int nth = 0; nth <= calls; nth += 29) {
    SCOPED_TRACE(nth);
    HostedCorner sheet;
    const std::string before = Dump(sheet.body_);
    const int arrays = LiveArrays(), callsBefore = CallsSoFar();
    UpdateStatus status{};
    {
      // Lives only in this block, so that the checks behind it can call the kernel without
      // failing.
      const FailingCall failure(nullptr, nth ? nth : INT_MAX, BX::Error::NoMemory);
      const int corner = sheet.MakeCorner({{sheet.endOfA_}}, {{sheet.endOfB_}});
      sheet.part.Call(slot::CornerSetGapSize, corner, 15.0);
      // Read at once, since a later call replaces the result. Without the gap the edit is not
      // started.
      const bool hasGap = !sheet.part.Result();
      sheet.part.Call(slot::OperationSetEditCorners, Array<int>{corner}, 0);
      if (hasGap && sheet.part.Call(slot::OperationConfigure)) {
        sheet.part.Call(slot::OperationStart);
        status = sheet.part.Call(slot::OperationUpdate);
        sheet.part.Call(slot::OperationEnd);
      }
      // Also runs when the edit failed or never began, so that the operation holds nothing when
      // the arrays are counted.
      sheet.part.Call(slot::OperationClear);
    }
    if (!nth) calls = CallsSoFar() - callsBefore;
    EXPECT_EQ(arrays, LiveArrays());
    // There is no third outcome: either both ends have moved or the body is exactly as before.
    if (status == UpdateStatusModelChanged) {
      sheet.ExpectEnds(48, 88);
    } else {
      EXPECT_EQ(before, Dump(sheet.body_));
    }
  }
}

// Beside the flanges, their bends end at the height of their axes.
TEST(Flanges, StandOnABaseThatMoves) {
  for (const double way : {1.0, -1.0, 1e-6, 10.0}) {
    HostedCorner sheet;
    sheet.Drag(sheet.base_.inner, {0, 0, way});
    // The flanges are 35 and 75 long, 110 together, and 2 thick, so each unit of lift takes 220
    // off them.
    EXPECT_NEAR(21333.628180 - 220 * way, Volume(sheet.body_), 1e-6) << way;
  }
}

TEST(Flanges, TakeTheEndsOfAllPiecesOfTheirBendAlong) {
  HostedPlates sheet(
      [] {
        return MakeBoredBend({1, 5, 55, 10, 50});
      },
      {{{50, 30, 2}, {50, 30, 0}, {}, -1}, {{103, 30, 39}, {105, 30, 39}, {}, 0}});
  sheet.Drag({sheet.inner[0]}, {0, 0, 1});
  // The hole leaves one piece of the bend on either side of y = 30. Beside the flange, which goes
  // from 10 to 50, both end at the height of the axis, and both have to rise from 5 to 6.
  for (const double y : {7.0, 53.0}) EXPECT_NE(0, FaceAt(sheet.body, {104, y, 6})) << y;
}

// What ends a bend at its axis goes with that, and the base grows up to it.
TEST(Flanges, StandOnABendThatGetsTighter) {
  // With 2.5 the bend, 45 wide, loses 45 * pi / 2 = 70.686. The base gains 45 * 0.5 * 2 = 45 and
  // the flange, 35 wide, gains 35, which makes 9.314 more in all.
  for (const auto& [radius, volume] : {std::pair(2.5, 21342.942345), {1.0, 21370.884841}}) {
    HostedCorner sheet;
    const double half = std::sqrt(0.5);
    const Array<int> bend{FaceAt(sheet.body_, {100 + 3 * half, 30, 5 - 3 * half})};
    EXPECT_EQ(UpdateStatusModelChanged, sheet.part.Call(slot::EditBlendRadius, bend, radius)) << sheet.part.Result();
    EXPECT_NEAR(volume, Volume(sheet.body_), 1e-6) << radius;
  }
}

TEST(Flanges, TurnWithTheEndsOfTheirBends) {
  for (const double angle : {1e-6, 0.35, -0.5}) {
    HostedCorner sheet;
    InteractionHandle& part = sheet.part;
    // This is the axis of the bend itself, so turning about it only makes the bend longer or
    // shorter.
    const double place[] = {100, 0, 5}, axis[] = {0, 1, 0};
    part.Call(slot::AddSelectedReference, sheet.Refer(sheet.a_.inner));
    part.Call(slot::OperationSetDragRotate, place, axis);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRotate, angle);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << angle;
    // The section of the bend is (25 - 9) / 2 = 8 for one radian, and it is 45 wide. A positive
    // angle leans the flange outwards and so takes volume away.
    EXPECT_NEAR(21333.628180 - 45 * 8 * angle, Volume(sheet.body_), 1e-6) << angle;
  }
}

// It has no border faces that would hold it.
TEST(Flanges, LeaveTheirBaseWhenTheyTurn) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    const auto make = [] { return MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}}); };
    HostedPlates sheet(make, {{{50, 30, 2}, {50, 30, 0}, {}, -1}, {{103, 30, 30}, {105, 30, 30}, {{104, 30, 40}}, 0}});
    sheet.part.Call(slot::SetConfigureAlgorithm, algorithm);
    // This leans towards z and is not the axis of the bend, so the bend cannot simply get longer
    // or shorter as the flange turns.
    const double place[] = {100, 0, 5}, axis[] = {0, 1, 1};
    sheet.part.Call(slot::AddSelectedReference, sheet.part.Call(slot::CreateReference, sheet.inner[1], 0));
    sheet.part.Call(slot::OperationSetDragRotate, place, axis);
    ASSERT_TRUE(sheet.part.Call(slot::OperationConfigure));
    sheet.part.Call(slot::OperationStart);
    sheet.part.Call(slot::OperationStepDragRotate, 0.1);
    EXPECT_EQ(UpdateStatusModelChanged, sheet.part.Call(slot::OperationUpdate));
    EXPECT_EQ(sheet.inner[0], FaceAt(sheet.body, {50, 30, 2}));
  }
}

TEST(Corner, TakesOnlyWhatMakesOne) {
  HostedCorner sheet;
  const int a = sheet.endOfA_, b = sheet.endOfB_;
  // Each case breaks one rule: both sides need the same number of levels, a face may be on one
  // side only, a layer is no end, the faces of a level lie in one plane, and a flared corner needs
  // a bend between its bases.
  const struct {
    const char* what;
    Lists first, second;
    CornerType type;
  } cases[] = {
      {"nothing", {}, {}, CornerTypeFixedGapSize},
      {"levels on one side", {{a}}, {}, CornerTypeFixedGapSize},
      {"a face on both sides", {{a}}, {{a}}, CornerTypeFixedGapSize},
      {"a layer", {{a}}, {{sheet.b_.inner}}, CornerTypeFixedGapSize},
      {"two planes", {{a, sheet.topOfA_}}, {{b}}, CornerTypeFixedGapSize},
      {"no bend between what the sides stand on", {{a}}, {{b}}, CornerTypeFlared},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(0, sheet.MakeCorner(c.first, c.second, c.type)) << c.what;
    EXPECT_EQ(ResultTypeNotFound, sheet.part.Result()) << c.what;
  }
  const int corner = sheet.MakeCorner(18);
  EXPECT_EQ(0, sheet.MakeCorner({{a}}, {{b}})) << "a second one of the same faces";

  // Just above zero, below it, and not a number at all. The last compares false with everything,
  // so it needs care in a check of the range.
  for (const double size : {1e-8, -1.0, std::numeric_limits<double>::quiet_NaN()}) {
    sheet.part.Call(slot::CornerSetGapSize, corner, size);
    EXPECT_EQ(ResultTypeNotFound, sheet.part.Result()) << size;
  }
  sheet.part.Call(slot::CornerSetOverlapRatio, corner, 1.01);
  EXPECT_EQ(ResultTypeNotFound, sheet.part.Result());
  sheet.part.Call(slot::CornerSetType, corner, CornerType(4));
  EXPECT_EQ(ResultTypeNotFound, sheet.part.Result());
  // None of the refused values may have got into the corner.
  EXPECT_EQ(18, sheet.part.Call(slot::CornerGetGapSize, corner));
}

TEST(ContourFlange, SharesOnlyItsOuterColumns) {
  HostedCorner sheet;
  const int a = sheet.Refer(sheet.a_.inner), b = sheet.Refer(sheet.b_.inner);
  const Array<int> bases = {sheet.onBase};
  // Only asks and makes nothing. The answer is the result of the part.
  const auto ask = [&](const Lists& columns, bool isOpen) {
    sheet.part.Call(slot::QueryContourFlangeDataIsValid, columns, Lists{{}, {}}, bases, isOpen);
    return sheet.part.Result();
  };
  EXPECT_EQ(ResultTypeSuccess, ask({{a}, {b}}, false));
  ASSERT_NE(0, sheet.MakeFlange());
  EXPECT_EQ(ResultTypeSuccess, ask({{a}, {b}}, true));
  // The columns already belong to an open flange. A second open one may share them, as they are
  // its outer ones, but a closed one has no ends at which it could.
  EXPECT_EQ(ResultTypeNotFound, ask({{a}, {b}}, false));
  EXPECT_EQ(ResultTypeNotFound, ask({{a, b}, {b}}, true)) << "it has one row";
  // A tag far beyond those in use stands for a reference that does not exist.
  EXPECT_EQ(ResultTypeNotFound, ask({{a}, {bases[0] + 1000}}, true));
}

TEST(ContourFlange, KnowsItsColumns) {
  HostedCorner sheet;
  InteractionHandle& part = sheet.part;
  const int a = sheet.Refer(sheet.a_.inner), b = sheet.Refer(sheet.b_.inner);
  const Array<int> bases = {sheet.onBase};
  EXPECT_EQ(0, part.Call(slot::CreateContourFlange, Lists{{a}}, Lists{{}}, bases, true));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  // Two columns are needed, and they must differ: neither one alone nor the same one twice will
  // do.
  EXPECT_EQ(0, part.Call(slot::CreateContourFlange, Lists{{a}, {a}}, Lists{{}, {}}, bases, true));
  EXPECT_EQ(ResultTypeNotFound, part.Result());

  const int flange = sheet.MakeFlange();
  ASSERT_NE(0, flange) << part.Result();
  Lists columns;
  part.Call(slot::ContourFlangeGetColumns, flange, columns);
  // They come back in the order in which they were given, so column 1 below is the one of flange
  // b.
  EXPECT_EQ((Lists{{a}, {b}}), columns);
  EXPECT_EQ(sheet.onBase, part.Call(slot::ContourFlangeGetBaseFaceReferenceForColumn, flange, 1));
  part.Call(slot::ContourFlangeGetEditType, flange);
  // What an edit moves is known only once an operation is configured, and here there is none.
  EXPECT_EQ(ResultTypeNotConfigured, part.Result());
  // The second column takes over the bend of the first.
  EXPECT_EQ(0, part.Call(slot::CreateBendConstruction, sheet.jointOfB_));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  EXPECT_NE(0, part.Call(slot::CreateBendConstruction, sheet.jointOfA_));
}

TEST(Corner, StaysWhileTheSheetGetsThicker) {
  HostedCorner sheet;
  const int corner = sheet.MakeCorner(18);
  sheet.part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{sheet.body_}, Array<double>{3}, 0);
  sheet.Update();
  // The inner layers stay where they are and the sheet grows outwards, so the gap of 18 measured
  // from them is kept without moving an end.
  sheet.ExpectEnds(45, 85);
  EXPECT_NEAR(32306.747554, Volume(sheet.body_), 1e-6);
  EXPECT_TRUE(sheet.part.Call(slot::DebugIsObjectSatisfied, corner));
}

TEST(Flanges, GetThickerWhicheverSideStays) {
  for (const auto& [thickness, volume] : {std::pair(1.0, 10768.915851), {3.0, 31694.136986}}) {
    HostedCorner sheet;
    for (const auto& plate : {sheet.base_, sheet.a_, sheet.b_}) {
      // Makes the outer layer the one that stays, for the base and both flanges alike, so that the
      // sheet grows or shrinks on its inside.
      sheet.part.Call(slot::PlateSetFirstSideFaces, plate.plate, Array<int>{plate.outer});
    }
    sheet.part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{sheet.body_}, Array{thickness}, 0);
    sheet.Update();
    EXPECT_NEAR(volume, Volume(sheet.body_), 1e-6) << thickness;
  }
}

// Their bends would move into the base beside them.
TEST(Flanges, GetNoThickerIntoTheirBase) {
  HostedCorner sheet;
  // Unlike the test above this turns only the flanges round, while the base still keeps its inner
  // layer.
  for (const auto& plate : {sheet.a_, sheet.b_}) {
    sheet.part.Call(slot::PlateSetFirstSideFaces, plate.plate, Array<int>{plate.outer});
  }
  const std::string before = Dump(sheet.body_);
  sheet.part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{sheet.body_}, Array<double>{3}, 0);
  ASSERT_TRUE(sheet.part.Call(slot::OperationConfigure));
  sheet.part.Call(slot::OperationStart);
  // No error, but no change either: the operation ends normally, and the body has to be what it
  // was.
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, sheet.part.Call(slot::OperationUpdate));
  sheet.End();
  EXPECT_EQ(before, Dump(sheet.body_));
}

TEST(Flanges, GetAThicknessForEachBody) {
  HostedCorner sheet;
  // Makes a second sheet and opens up its body, which the base class does not show to a test.
  struct : CornerSheet {
    using CornerSheet::body_;
  } other;
  // Thicknesses go with bodies by their place in the lists, 3 for the first and 1 for the second.
  // Neither may affect the other: the first ends with the volume it also gets alone.
  sheet.part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{sheet.body_, other.body_},
                  Array<double>{3, 1}, 0);
  sheet.Update();
  EXPECT_NEAR(32306.747554, Volume(sheet.body_), 1e-6);
  EXPECT_NEAR(10564.712329, Volume(other.body_), 1e-6);
}

TEST(Flanges, AloneHaveAThicknessToChange) {
  HostedCorner sheet;
  // A plain block has no plates, so there is nothing whose thickness could be set.
  sheet.part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{MakeBlock()}, Array<double>{3}, 0);
  EXPECT_FALSE(sheet.part.Call(slot::OperationConfigure));
  EXPECT_EQ(ResultTypeNothingSelected, sheet.part.Result());
}

TEST(ContourFlange, TellsWhatOfItAnEditMoves) {
  const struct {
    const char* what;
    bool isBase;
    Vec3 way;
    ContourFlangeEditType expected;
    // Moving the column by 5 lengthens the base and adds 5 * 2 * 45 = 450. Raising the base by 5
    // shortens the flanges and takes off 5 * 220 = 1100.
    double volume;
  } cases[] = {
      {"one column", false, {5, 0, 0}, ContourFlangeEditTypeColumn, 21783.628180},
      {"the rows", true, {0, 0, 5}, ContourFlangeEditTypeNone, 20233.628180},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    HostedCorner sheet;
    sheet.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    const int flange = sheet.MakeFlange();
    sheet.part.Call(slot::AddSelectedReference, sheet.Refer(c.isBase ? sheet.base_.inner : sheet.a_.outer));
    ASSERT_TRUE(StartLinearDrag(sheet.part, c.way)) << sheet.part.Result();
    // Asked between the start of the drag and its first step: the kind of edit is known as soon as
    // the operation is configured.
    EXPECT_EQ(c.expected, sheet.part.Call(slot::ContourFlangeGetEditType, flange));
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(sheet.part, c.way)) << sheet.part.Result();
    EXPECT_NEAR(c.volume, Volume(sheet.body_), 1e-6);
  }
}

TEST(ContourFlange, TellsThatAnEditOfFacesMovesNoColumn) {
  HostedCorner sheet;
  sheet.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int flange = sheet.MakeFlange();
  sheet.part.Call(slot::OperationSetDragOffsetValues, Array<int>{sheet.endOfA_}, 0);
  ASSERT_TRUE(sheet.part.Call(slot::OperationConfigure)) << sheet.part.Result();
  // None is an answer here and not a failure, which the result confirms. Without a configured
  // operation the result would be another.
  EXPECT_EQ(ContourFlangeEditTypeNone, sheet.part.Call(slot::ContourFlangeGetEditType, flange));
  EXPECT_EQ(ResultTypeSuccess, sheet.part.Result());
}

// Its gap is measured from the plane between the columns.
TEST(ContourFlange, KeepsTheCornerBetweenItsColumns) {
  HostedCorner sheet;
  // The flange has to be there before the corner, since the plane between its columns is what the
  // gap counts from.
  ASSERT_NE(0, sheet.MakeFlange());
  // The ends are 18 from where the inner layers cross. The plane between the columns leans by 45
  // degrees, so the distance to it is 18 * sqrt(0.5), about 12.73, for the same place of the ends.
  sheet.MakeCorner(18 * std::sqrt(0.5));
  sheet.Refer(sheet.endOfA_);  // as a selection leaves it
  sheet.Drag(sheet.a_.outer, {3, 0, 0});
  sheet.ExpectEnds(45, 88, {3, 0, 0});
}

TEST(Flanges, AreWrittenAndRead) {
  HostedCorner sheet;
  InteractionHandle& part = sheet.part;
  const int flange = sheet.MakeFlange();
  const int corner = sheet.MakeCorner(18);
  // Writes the part to a file, reads it back as a second part and has the host compare the two. It
  // is used for the whole part, for one with a broken flange and for one that was rolled back.
  const auto expectRead = [&] {
    const std::string path = TestFilePath("Flanges.xml");
    part.Call(slot::DebugSaveToFile, path.c_str());
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    const int copy = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
    // Removed before the check, so that no file stays behind when reading it has failed.
    std::filesystem::remove(path);
    ASSERT_NE(0, copy);
    const InteractionHandle other = sheet.host.Adopt(copy);
    std::string differences;
    EXPECT_TRUE(part.Call(slot::DebugCompare, copy, InteractionCompareType{0}, &differences)) << differences;
  };
  expectRead();

  const int before = part.Call(slot::CreateMark);
  // Takes away the reference to the base from under the flange. The flange then tells no columns,
  // and must still be written and read alike.
  VOVERAD019::TagManager::FindInteractionFromTag(part.Tag())->FindReferenceFromTag(sheet.onBase)->Destroy();
  Lists columns;
  part.Call(slot::ContourFlangeGetColumns, flange, columns);
  EXPECT_EQ(0, columns.GetSize());
  expectRead();
  // Going back restores the reference, and with it both columns. The gap of the corner has to come
  // through this unchanged.
  part.Call(slot::RollToMark, before);
  part.Call(slot::ContourFlangeGetColumns, flange, columns);
  EXPECT_EQ(2, columns.GetSize());
  EXPECT_EQ(18, part.Call(slot::CornerGetGapSize, corner));
  expectRead();
}
