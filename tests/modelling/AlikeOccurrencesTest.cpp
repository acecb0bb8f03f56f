// What one occurrence of a pattern takes, all take, or it leaves the pattern.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "api/Places.h"
#include "host/Operations.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Relation.h"
#include "host/slots/Replace.h"
#include "host/slots/Stepping.h"
#include "host/slots/Structure.h"
#include "host/slots/Taper.h"

using namespace QOR;
using VOVERAD019::BXUtils;

namespace {

using List = Array<int>;

// Gives the tests their shared steps. Faces are found by a point on them and turned into
// references, which can still be asked for their face after an edit. An operation that a test has
// set up goes through Run, while Drag sets up and finishes one of its own.
struct AlikeEdit : HostedEdit {
  using HostedEdit::HostedEdit;

  // The face is looked up where it lies now, so the place has to fit the model at the time of the
  // call. With instance 0 it is the face of the body itself, otherwise the face as seen in that
  // placed instance.
  int Refer(const Vec3& place, int instance = 0) {
    return part.Call(slot::CreateReference, FaceAt(body, place), instance);
  }
  // Expects that the test has already set an operation on the part. The status is that of the one
  // update, kept aside because end and clear still have to follow. What cannot be configured is
  // not started and counts as failed.
  UpdateStatus Run() {
    if (!part.Call(slot::OperationConfigure)) return UpdateStatusFailed;
    part.Call(slot::OperationStart);
    const UpdateStatus status = part.Call(slot::OperationUpdate);
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    return status;
  }
  // Takes the whole way in one step. The reference is added to the selection, not put in its
  // place, so the selection is cleared at the end; otherwise the next drag would take this
  // reference along too.
  UpdateStatus Drag(int reference, const Vec3& way) {
    part.Call(slot::AddSelectedReference, reference);
    if (!StartLinearDrag(part, way)) return UpdateStatusFailed;
    const UpdateStatus status = StepLinearDrag(part, way);
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
    return status;
  }
  // Where it stands, and how wide it is; nowhere when it is not straight.
  Vec3 ShapeOf(int wall) {
    VOVERAD019::GeometryDefinition shape;
    const int face = part.Call(slot::ReferenceGetEntity, wall);
    // A drafted hole is a cone, so it gives zeros here and cannot pass for a straight hole of some
    // radius. The reference is resolved anew on each call, which lets the same one be measured
    // before and after an edit.
    const bool isStraight = BXUtils().EntityGetGeometryDefinition(face, shape) == VOVERAD019::EntityClass::Cylinder;
    return isStraight ? Vec3{shape.position.x, shape.position.y, shape.radius} : Vec3{};
  }
  // Expected holds the x and y of the axis and, in z, the radius: {40, 48, 7.5} is a hole of
  // radius 7.5 around (40, 48). The height of the axis position is not compared, since it says
  // nothing about an upright hole.
  void ExpectHole(int wall, const Vec3& expected) {
    const Vec3 shape = ShapeOf(wall);
    EXPECT_NEAR(expected.x, shape.x, 1e-6);
    EXPECT_NEAR(expected.y, shape.y, 1e-6);
    EXPECT_NEAR(expected.z, shape.z, 1e-6);
  }
};

// Four places on a circle of radius 30 around (100, 100), a quarter turn apart and in order of
// rotation. The circular patterns rely on that order, as they take their occurrences in the order
// of this list.
const std::vector<PlateShape::Hole> kHoleRing = {{130, 100, 4}, {100, 130, 4}, {70, 100, 4}, {100, 70, 4}};

// The centres are 40 apart, which is the spacing that the patterns below state. A wall is found at
// centre plus radius, so at x = 35 and x = 75.
int MakeTwoHoles() { return MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}}); }
int MakeRow() { return MakePlate({.holes = {{20, 30, 4}, {40, 30, 4}, {60, 30, 4}, {80, 30, 4}}}); }

// By an angle of 0.05 from the foot of a hole.
int MakeCone(double x) {
  // The foot lies on the bottom of the plate, z = 0, where the cone has the radius 5 of the hole
  // it replaces. This makes it the same shape as a taper of 0.05 about the bottom edge.
  const VOVERAD019::Vec at(x, 30, 0);
  const VOVERAD019::Dir axis(0, 0, 1);
  const double radius = 5, angle = 0.05;
  return BXUtils().GeometryCreate(VOVERAD019::EntityClass::Cone, 0, nullptr, &at, &axis, &radius, &angle);
}
// The plate is 20 high, so the radius grows from 5 to 5 + 20 * tan(0.05) = 6.0008, and the volume
// is pi * 20 / 3 * (25 + 30.004 + 36.010) = 1906.2. A hole left straight would take only 1570.8,
// which a check of the volume tells apart.
constexpr double kOfCone = 1906.1966;  // in the plate

enum class Tie { Pattern, Mirror };

}  // namespace

// Whichever of them gets it, and whatever ties them.
TEST(AlikeOccurrences, TakeTheShapeThatOneGets) {
  for (const Tie tie : {Tie::Pattern, Tie::Mirror}) {
    // The mirror cases run only where the second algorithm is tested; the pattern cases run in any
    // case.
    if (tie == Tie::Mirror && !IsSecondAlgorithmTested()) continue;
    // Edits the first hole in one round and the second in the other, so that neither has to be the
    // one that leads.
    for (const double edited : {30.0, 70.0}) {
      for (const bool isTapered : {true, false}) {
        SCOPED_TRACE(testing::Message() << "mirror " << int(tie) << " edited " << edited << " tapered " << isTapered);
        AlikeEdit edit(MakeTwoHoles);
        const List first{edit.Refer({35, 30, 10})}, second{edit.Refer({75, 30, 10})};
        // The plane x = 50 lies midway between the holes at 30 and 70, so each is the mirror image
        // of the other. It is made in both cases but used only by the mirror.
        const int middle = edit.part.Call(slot::CreateReference, BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0}), 0);
        ASSERT_NE(0, tie == Tie::Mirror ? edit.part.Call(slot::CreateMirror, middle, first, second)
                                        : edit.part.Call(slot::CreateRectangularPattern, Array<List>{first, second}, 2,
                                                         1, 40.0, 0.0, edit.Refer({100, 30, 10}), 0));
        const List hole{FaceAt(edit.body, {edited + 5, 30, 10})};
        if (isTapered) {
          // The bottom edge is the foot of the draft, so the hole keeps its radius of 5 at z = 0
          // and widens towards the top.
          edit.part.Call(slot::OperationSetTaper, hole, Array<List>{{EdgeAt(edit.body, {edited + 5, 30, 0})}},
                         Array<double>{0.05}, kUp, edit.part.Call(slot::CreateTaperOptions));
        } else {
          edit.part.Call(slot::OperationSetReplace, hole, List{MakeCone(edited)}, List{0}, 0);
        }
        EXPECT_EQ(UpdateStatusModelChanged, edit.Run()) << edit.part.Result();
        // Only one hole was given to the operation, yet the volume must lack two cones. Had the
        // other stayed straight, it would be about 335 larger.
        EXPECT_NEAR(120000 - 2 * kOfCone, Volume(edit.body), 1e-3);
        // Drags the first hole alone to show that the tie has outlived the change of shape. Both
        // feet still have radius 5, so after the move their edges pass through (35, 33, 0) and
        // (75, 33, 0).
        EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(first[0], {0, 3, 0}));
        for (const double x : {30, 70}) EXPECT_NO_THROW(EdgeAt(edit.body, {x + 5, 33, 0}));
      }
    }
  }
}

// The second column stands 10 higher than the first, half of the spacing of 20 in y. The walls are
// listed with x running fastest: (30, 15), (70, 25), (30, 35), (70, 45).
TEST(AlikeOccurrences, TakeTheShapeInStaggeredColumnsToo) {
  AlikeEdit edit([] { return MakePlate({.holes = {{30, 15, 5}, {70, 25, 5}, {30, 35, 5}, {70, 45, 5}}}); });
  Array<List> walls;
  for (const Vec3& wall : {Vec3{35, 15, 10}, {75, 25, 10}, {35, 35, 10}, {75, 45, 10}}) walls.Add({edit.Refer(wall)});
  const int pattern = edit.part.Call(slot::CreateRectangularPattern, walls, 2, 2, 40.0, 20.0, edit.Refer({100, 30, 10}),
                                     edit.Refer({50, 60, 10}));
  // The pattern is made as a plain grid first and told of the stagger afterwards. Without this the
  // holes at x = 70 would not stand where a grid of 40 by 20 puts them.
  edit.part.Call(slot::RectangularPatternSetYStaggerType, pattern, StaggerTypeHalfOffset);
  // Drafts a hole of the shifted column, and the four cones in the volume show that the draft
  // reached both columns.
  edit.part.Call(slot::OperationSetTaper, List{FaceAt(edit.body, {75, 25, 10})},
                 Array<List>{{EdgeAt(edit.body, {75, 25, 0})}}, Array<double>{0.05}, kUp,
                 edit.part.Call(slot::CreateTaperOptions));
  EXPECT_EQ(UpdateStatusModelChanged, edit.Run()) << edit.part.Result();
  EXPECT_NEAR(120000 - 4 * kOfCone, Volume(edit.body), 1e-3);
}

// One that was changed alone no longer repeats the others, which still follow each other.
TEST(AlikeOccurrences, StayTogetherWithoutOneThatWasChangedAlone) {
  for (const bool isTapered : {true, false}) {
    // Changes the first or the middle pocket. The third is left as it was, so it can lead the
    // edits that follow.
    for (const int changed : {0, 1}) {
      SCOPED_TRACE(testing::Message() << "tapered " << isTapered << " changed " << changed);
      AlikeEdit edit([] {
        return MakePlate({.pockets = {{20, 30, 10, 10, 8}, {50, 30, 10, 10, 8}, {80, 30, 10, 10, 8}}});
      });
      Array<List> walls;
      // These are the left walls of the pockets, at centre minus 5. The pockets are 8 deep, so
      // their floor is at z = 12 and z = 16 is halfway up the wall.
      for (const double x : {15.0, 45.0, 75.0}) walls.Add({edit.Refer({x, 30, 16})});
      const int pattern =
          edit.part.Call(slot::CreateRectangularPattern, walls, 3, 1, 30.0, 0.0, edit.Refer({100, 30, 10}), 0);
      const double x = 15 + 30 * changed;
      const List wall{FaceAt(edit.body, {x, 30, 16})};
      if (isTapered) {
        // Drafts at once, not through an operation that is configured and run. Here the change
        // stays with the one wall, whereas OperationSetTaper in the first test carries it over to
        // the others.
        edit.part.Call(slot::Taper, wall, kUp, 0.05, Array<List>{{EdgeAt(edit.body, {x, 30, 12})}},
                       edit.part.Call(slot::CreateTaperOptions));
      } else {
        edit.part.Call(slot::ReplaceFaces, wall, List{BXUtils().PlaneCreate({x - 1, 0, 0}, {1, 0, 0})}, List{1}, 0);
      }
      // Measured after the lone change, so that the checks below count only what the later edits
      // add.
      const double volume = Volume(edit.body);
      const auto offset = [&](double distance) {
        return edit.part.Call(slot::OffsetFaces, List{FaceAt(edit.body, {75, 30, 16})}, Array<double>{distance}, 0);
      };
      // Lets the offset of 0.5 be undone, so that the drags start from the model that volume was
      // measured on.
      const int mark = edit.part.Call(slot::CreateMark);
      // An offset this large cannot succeed. It must leave the pattern as it was, so the changed
      // wall is still listed as its occurrence afterwards.
      EXPECT_NE(UpdateStatusModelChanged, offset(-500));
      List known;
      edit.part.Call(slot::FacePatternGetOccurrence, pattern, changed, known);
      EXPECT_EQ(walls[changed], known) << "after an edit that is refused";
      EXPECT_EQ(UpdateStatusModelChanged, offset(0.5));
      // Two walls of 10 by 8 move by 0.5, which adds 80: the third wall and the other unchanged
      // one. If the changed wall went along there would be three, and 120.
      EXPECT_NEAR(volume + 2 * 0.5 * 10 * 8, Volume(edit.body), 1e-6);
      edit.part.Call(slot::RollToMark, mark);

      // The changed wall can still be dragged. A move in y slides it within its own surface,
      // drafted or not, so the volume stays the same.
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(walls[changed][0], {0, 2, 0}));
      EXPECT_NEAR(volume, Volume(edit.body), 1e-6) << "along itself";
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(walls[2][0], {2, 0, 0}));
      // Again two walls follow, now by 2, which adds 320.
      EXPECT_NEAR(volume + 2 * 2 * 10 * 8, Volume(edit.body), 1e-6);
    }
  }
}

// From the top of the plate.
TEST(AlikeOccurrences, AreLaidAtTheSameDistance) {
  for (const Tie tie : {Tie::Pattern, Tie::Mirror}) {
    if (tie == Tie::Mirror && !IsSecondAlgorithmTested()) continue;
    for (const double edited : {30.0, 70.0}) {
      SCOPED_TRACE(testing::Message() << "mirror " << int(tie) << " edited " << edited);
      // The bosses are 5 high on a plate of 20, so their tops lie at z = 25.
      AlikeEdit edit([] { return MakePlate({.bosses = {{30, 30, 10, 10, 5}, {70, 30, 10, 10, 5}}}); });
      const List first{edit.Refer({30, 30, 25})}, second{edit.Refer({70, 30, 25})};
      const int middle = edit.part.Call(slot::CreateReference, BXUtils().PlaneCreate({50, 0, 0}, {1, 0, 0}), 0);
      ASSERT_NE(0, tie == Tie::Mirror ? edit.part.Call(slot::CreateMirror, middle, first, second)
                                      : edit.part.Call(slot::CreateRectangularPattern, Array<List>{first, second}, 2, 1,
                                                       40.0, 0.0, edit.Refer({100, 30, 10}), 0));
      const int options = edit.part.Call(slot::CreateCreateOffsetOptions);
      edit.part.Call(slot::CreateOffsetOptionsSetAlignments, options, Array<AlignmentType>{AlignmentTypeAligned});
      // The distance is taken from the top of the plate, not from where the boss top is now. The
      // result is a boss 8 high, not 5 + 8.
      edit.part.Call(slot::OperationSetCreateOffset, Array<List>{{FaceAt(edit.body, {edited, 30, 25})}},
                     Array<List>{{FaceAt(edit.body, {5, 5, 20})}}, Array<double>{8}, options);
      EXPECT_EQ(UpdateStatusModelChanged, edit.Run()) << edit.part.Result();
      // Both bosses are 10 by 10 and now 8 high, which makes 121600. If only one had followed it
      // would be 121300.
      EXPECT_NEAR(120000 + 2 * 8 * 10 * 10, Volume(edit.body), 1e-6);
    }
  }
}

// Also step by step, and however their places are told.
TEST(AlikeOccurrences, KeepTogetherWhenAllIsScaled) {
  for (const bool isRow : {true, false}) {
    SCOPED_TRACE(isRow);
    AlikeEdit edit(MakeTwoHoles);
    const Array<List> walls = {{edit.Refer({35, 30, 10})}, {edit.Refer({75, 30, 10})}};
    // The same two holes are tied once by a spacing along x and once by a matrix that moves by 40.
    // The scale has to reach the spacing in either form.
    const int pattern =
        isRow ? edit.part.Call(slot::CreateRectangularPattern, walls, 2, 1, 40.0, 0.0, edit.Refer({100, 30, 10}), 0)
              : edit.part.Call(slot::LayoutUserDefinedPattern, walls, Array<Double4x4>{MovedBy({40, 0, 0})});
    List faces;
    // Takes every face of the body, so that the plate grows along with its holes.
    for (const int face : VOVERAD019::QORBody::FromTag(edit.body).GetOwnFaces()) faces.Add(face);
    const double centre[] = {10, 0, 0};
    edit.part.Call(slot::OperationSetDragScaleValue, faces, centre, 0);
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    // The second value is smaller than the first to show that each scale counts from the start of
    // the drag. The spacing goes from 120 to 60; scales multiplied step by step would give 180.
    for (const double scale : {3.0, 1.5}) {
      edit.part.Call(slot::OperationStepDragScaleValue, scale);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
      double way[4][4];
      edit.part.Call(slot::FacePatternGetOccurrenceTransform, pattern, 0, 1, way);
      EXPECT_NEAR(40 * scale, way[0][3], 1e-8);
    }
    edit.part.Call(slot::OperationEnd);
    edit.part.Call(slot::OperationClear);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(walls[0][0], {0, 3, 0}));
    // Scaling by 1.5 about (10, 0, 0) takes the centre (30, 30) to (40, 45) and the radius 5 to
    // 7.5. The drag then adds 3 in y. The second hole goes from x = 70 to 10 + 60 * 1.5 = 100, and
    // follows the drag.
    edit.ExpectHole(walls[0][0], {40, 48, 7.5});
    edit.ExpectHole(walls[1][0], {100, 48, 7.5});
  }
}

// Each leans outwards from its own foot.
TEST(AlikeOccurrences, LeanTheirOwnWay) {
  for (const bool isFromFloor : {true, false}) {
    AlikeEdit edit([] {
      PlateShape shape{.x = 200, .y = 200, .roundBosses = {{100, 100, 10, 10}}};
      for (const auto& hole : kHoleRing) shape.pockets.push_back({hole.x, hole.y, 12, 12, 5});
      return MakePlate(shape);
    });
    // A point on the pocket wall that faces away from the centre. The pockets stand 30 from the
    // centre and are 12 wide, so a fifth of that distance is the half width of 6: for (100, 130)
    // the wall is at y = 136.
    const auto outside = [](const PlateShape::Hole& at, double z) {
      return Vec3{at.x + (at.x - 100) / 5, at.y + (at.y - 100) / 5, z};
    };
    Array<List> walls;
    for (const auto& hole : kHoleRing) walls.Add({edit.Refer(outside(hole, 17))});
    ASSERT_NE(0, edit.part.Call(slot::LayoutCircularPatternClosed, walls, edit.Refer({110, 100, 25})));
    // The direction leans towards +y, which is outwards for the edited pocket at (100, 130) only.
    // For the others it has to turn with the occurrence; taken as it is, it would lean sideways or
    // inwards there.
    const double volume = Volume(edit.body), tilted[] = {0, 0.1, 1};
    // The foot is given as the floor of the pocket or as the edge between floor and wall. Both
    // keep the wall in place at z = 15, so the result must be the same.
    const int foot = isFromFloor ? FaceAt(edit.body, {kHoleRing[1].x, kHoleRing[1].y, 15})
                                 : EdgeAt(edit.body, outside(kHoleRing[1], 15));
    edit.part.Call(slot::OperationSetTaper, List{FaceAt(edit.body, outside(kHoleRing[1], 17))}, Array<List>{{foot}},
                   Array<double>{0.1}, tilted, edit.part.Call(slot::CreateTaperOptions));
    EXPECT_EQ(UpdateStatusModelChanged, edit.Run()) << edit.part.Result();
    // The direction itself leans by atan(0.1) and the draft adds 0.1 to it, so the wall moves out
    // by 0.2024 for each unit of height.
    const double lean = std::tan(0.1 + std::atan(0.1));
    // Each pocket grows by a wedge 12 wide, 5 high and 5 * lean deep at the top. Four of them take
    // about 121.4 from the plate.
    EXPECT_NEAR(-4 * 12 * 5 * 5 * lean / 2, Volume(edit.body) - volume, 1e-5);
  }
}

// One becomes a sphere that touches it in the middle.
TEST(AlikeOccurrences, RoundTheirTops) {
  for (const double edited : {30.0, 70.0}) {
    AlikeEdit edit([] { return MakePlate({.roundBosses = {{30, 30, 8, 10}, {70, 30, 8, 10}}}); });
    const Array<List> tops = {{edit.Refer({30, 30, 30})}, {edit.Refer({70, 30, 30})}};
    ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, tops, 2, 1, 40.0, 0.0, edit.Refer({100, 30, 10}), 0));
    const double volume = Volume(edit.body);
    // The sphere has its centre at z = 10 and radius 20, so it reaches z = 30 just at the middle
    // of the flat top. Towards the rim it falls below it, so material is only taken away.
    edit.part.Call(slot::OperationSetReplace, List{FaceAt(edit.body, {edited, 30, 30})},
                   List{BXUtils().SphereCreate({edited, 30, 10}, 20)}, List{1}, 0);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Run()) << edit.part.Result();
    // Under the flat top of radius 8 the sphere leaves out pi * 64 * 20 - 2 * pi / 3 * (8000 -
    // 336^1.5) = 165.42 for each boss.
    EXPECT_NEAR(-2 * 165.42, Volume(edit.body) - volume, 0.1);
  }
}

// Both cases leave the holes unlike each other, one by a draft on the first alone, the other by
// two different angles in one operation. The pattern must then let go without refusing the edit.
TEST(AlikeOccurrences, LeaveThePatternWithAnotherShape) {
  const struct {
    const char* what;
    void (*edit)(AlikeEdit& edit, const List& holes, const Array<List>& feet);
  } cases[] = {
      {"one drafted at once",
       [](AlikeEdit& edit, const List& holes, const Array<List>& feet) {
         edit.part.Call(slot::Taper, List{holes[0]}, kUp, 0.05, Array<List>{feet[0]},
                        edit.part.Call(slot::CreateTaperOptions));
       }},
      {"two drafted unlike each other",
       [](AlikeEdit& edit, const List& holes, const Array<List>& feet) {
         edit.part.Call(slot::OperationSetTaper, holes, feet, Array<double>{0.05, 0.1}, kUp,
                        edit.part.Call(slot::CreateTaperOptions));
         EXPECT_EQ(UpdateStatusModelChanged, edit.Run()) << edit.part.Result();
       }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    AlikeEdit edit(MakeTwoHoles);
    const Array<List> walls = {{edit.Refer({35, 30, 10})}, {edit.Refer({75, 30, 10})}};
    ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, walls, 2, 1, 40.0, 0.0, edit.Refer({100, 30, 10}), 0));
    c.edit(edit, {FaceAt(edit.body, {35, 30, 10}), FaceAt(edit.body, {75, 30, 10})},
           {{EdgeAt(edit.body, {35, 30, 0})}, {EdgeAt(edit.body, {75, 30, 0})}});
    const double volume = Volume(edit.body);
    // Drags the first hole and expects the second to stay. The feet keep radius 5, so their edges
    // are found at y = 33 for the first and still at y = 30 for the second.
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(walls[0][0], {0, 3, 0}));
    EXPECT_NEAR(volume, Volume(edit.body), 1e-6);
    EXPECT_NO_THROW(EdgeAt(edit.body, {35, 33, 0}));
    EXPECT_NO_THROW(EdgeAt(edit.body, {75, 30, 0}));
  }
}

// Holes, and what was said of them in a placed part.
TEST(AlikeOccurrences, FollowWhereverTheyAreSeen) {
  for (const bool isMadeOfSeen : {false, true}) {
    SCOPED_TRACE(isMadeOfSeen);
    AlikeEdit edit(MakeRow);
    const int instance = edit.part.Call(slot::CreateInstance, edit.body, Double4x4());
    Array<List> walls;
    for (const double x : {20, 40, 60, 80}) {
      const bool isSeen = x == 20 || x == 80;
      // References to the outer holes as seen in the instance are made in both rounds. In one they
      // form the pattern together with the inner holes of the body; in the other they merely exist
      // beside it, and must not disturb it.
      const int seen = isSeen ? edit.Refer({x + 4, 30, 10}, instance) : 0;
      walls.Add({isSeen && isMadeOfSeen ? seen : edit.Refer({x + 4, 30, 10})});
    }
    ASSERT_NE(0, edit.part.Call(slot::CreateRectangularPattern, walls, 4, 1, 20.0, 0.0, edit.Refer({100, 30, 10}), 0));
    // Drags an inner hole, which is referred to in the body itself, so that the outer ones have to
    // follow across the instance when they are given as seen there.
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(walls[1][0], {0, 5, 0})) << edit.part.Result();
    for (int i = 0; i < 4; ++i) edit.ExpectHole(walls[i][0], {20.0 * i + 20, 35, 4});
    // The radius is set on a single hole and solved by Update, without a drag. The others take it
    // over and keep their places at y = 35.
    const int radius = edit.part.Call(slot::CreateRelation, RelationTypeRadius, List{walls[1][0]});
    edit.part.Call(slot::RelationSetValue, radius, 5.0);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update)) << edit.part.Result();
    for (int i = 0; i < 4; ++i) edit.ExpectHole(walls[i][0], {20.0 * i + 20, 35, 5});
  }
}

TEST(AlikeOccurrences, TellWhereTheyStand) {
  for (const bool isFirstFixed : {true, false}) {
    SCOPED_TRACE(isFirstFixed);
    AlikeEdit edit(MakeTwoHoles);
    const int first = edit.Refer({35, 30, 10}), second = edit.Refer({75, 30, 10});
    Double4x4 away;
    for (int i = 0; i < 4; ++i) away.m[i][i] = 1;
    // The last column holds the shift, so this moves by 40 in x without turning. The test goes on
    // using the matrix to keep count of the transform it expects.
    away.m[0][3] = 40;
    const int pattern =
        edit.part.Call(slot::LayoutUserDefinedPattern, Array<List>{{first}, {second}}, Array<Double4x4>{away});
    ASSERT_NE(0, pattern);
    // Allows the distance between the occurrences to change; with one hole fixed, the other can
    // move only if the spacing gives way.
    edit.part.Call(slot::FacePatternSetSpacingBehaviour, pattern, FacePatternSpacingBehaviourTypeChange);
    edit.part.Call(slot::CreateRelation, RelationTypeFixed, List{isFirstFixed ? first : second});
    const int moving = isFirstFixed ? second : first;
    const auto expectMoved = [&](double way) {
      // Moving the second hole by +5 widens the spacing from 40 to 45, moving the first by +5
      // narrows it to 35. The count carries on from call to call, so the step of -3 leads to 42 or
      // 38.
      away.m[0][3] += isFirstFixed ? way : -way;
      double transform[4][4];
      edit.part.Call(slot::FacePatternGetOccurrenceTransform, pattern, 0, 1, transform);
      EXPECT_NEAR(away.m[0][3], transform[0][3], 1e-8);
    };
    for (const double step : {5.0, -3.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(moving, {step, 0, 0}));
      expectMoved(step);
    }

    // This drag is left running, as the relation has to be added and changed in the middle of it.
    edit.part.Call(slot::AddSelectedReference, moving);
    ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0}));
    EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {5, 0, 0}));
    const int distance =
        edit.part.Call(slot::CreateRelation, RelationTypeDistance, List{moving, edit.Refer({100, 30, 10})});
    const double value = edit.part.Call(slot::RelationGetValue, distance);
    // The distance is to the side of the plate at x = 100, so 3 less takes the hole 3 further in
    // +x.
    edit.part.Call(slot::RelationSetValue, distance, value - 3);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationSnapUpdate, Array<List>{{distance}}, 0, nullptr));
    // The step of 5 was not counted yet, so both parts are added here: the spacing ends at 42 + 8
    // = 50 or 38 - 8 = 30.
    expectMoved(5 + 3);
  }
}

TEST(AlikeOccurrences, RoundTheirCornersAlikeWhereverItBegins) {
  for (const int dragged : {0, 1, 2}) {
    SCOPED_TRACE(dragged);
    AlikeEdit edit([] {
      const int plate = MakePlate({.pockets = {{20, 30, 10, 10, 5}, {50, 30, 10, 10, 5}, {80, 30, 10, 10, 5}}});
      // Rounds one upright edge in each pocket, the corner at (x + 5, 35), before anything refers
      // to the faces.
      EXPECT_TRUE(RoundEdges(plate, {{25, 35, 17}, {55, 35, 17}, {85, 35, 17}}, 2));
      return plate;
    });
    // The rounding of radius 2 has its axis 3 from the centre of the pocket in x and y. Halfway
    // round, its surface lies 2 * sqrt(0.5) further, at 4.414.
    const double onCorner = 3 + 2 * std::sqrt(0.5);
    Array<List> pockets;
    List corners;
    for (const double x : {20, 50, 80}) {
      corners.Add(edit.Refer({x + onCorner, 30 + onCorner, 17}));
      // An occurrence is the whole pocket: four walls, the floor and the rounded corner. The same
      // order is kept for each pocket, so that the faces correspond.
      pockets.Add({edit.Refer({x - 5, 30, 17}), edit.Refer({x + 5, 30, 17}), edit.Refer({x, 25, 17}),
                   edit.Refer({x, 35, 17}), edit.Refer({x, 30, 15}), corners[corners.GetSize() - 1]});
    }
    ASSERT_NE(0,
              edit.part.Call(slot::CreateRectangularPattern, pockets, 3, 1, 30.0, 0.0, edit.Refer({100, 30, 10}), 0));
    const int blend = edit.part.Call(slot::ReferenceGetEntity, corners[dragged]);
    edit.part.Call(slot::OperationSetDragBlendRadius, List{blend});
    ASSERT_TRUE(edit.part.Call(slot::OperationConfigure)) << edit.part.Result();
    edit.part.Call(slot::OperationStart);
    edit.part.Call(slot::OperationStepDragBlendRadius, 3.0);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::OperationUpdate));
    // Checked while the drag is still running, so the other corners must follow in the update
    // itself and not only once it ends.
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(3, edit.ShapeOf(corners[i]).z, 1e-6) << i;
    edit.part.Call(slot::OperationEnd);
    edit.part.Call(slot::OperationClear);
    const int radius = edit.part.Call(slot::CreateRelation, RelationTypeRadius, List{corners[dragged]});
    // Goes below the first radius of 2 after the drag went above it, this time through a relation,
    // so both ways of setting a radius are tried.
    edit.part.Call(slot::RelationSetValue, radius, 1.5);
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(1.5, edit.ShapeOf(corners[i]).z, 1e-6) << i;
  }
}

// A boss gives the axis of a circle of holes.
TEST(AlikeOccurrences, GoAlongWithTheirAxisWhenTheirSpacingChanges) {
  for (const bool isClosed : {true, false}) {
    SCOPED_TRACE(isClosed);
    AlikeEdit edit([] {
      return MakePlate({.x = 200, .y = 200, .holes = kHoleRing, .roundBosses = {{100, 100, 10, 10}}});
    });
    Array<List> walls;
    for (const auto& hole : kHoleRing) walls.Add({edit.Refer({hole.x + 4, hole.y, 10})});
    // The boss is not an occurrence. It only gives the axis, so it can be dragged on its own and
    // the ring has to react.
    const int boss = edit.Refer({110, 100, 25});
    // The closed pattern needs no angle for its four occurrences, while the open one is told the
    // quarter turn between them.
    const int ring = isClosed ? edit.part.Call(slot::LayoutCircularPatternClosed, walls, boss)
                              : edit.part.Call(slot::LayoutCircularPatternOpen, walls, std::numbers::pi / 2, boss);
    edit.part.Call(slot::FacePatternSetSpacingBehaviour, ring, FacePatternSpacingBehaviourTypeChange);
    // The holes move by the same (4, 3) as the boss and keep their radius, so the ring is carried
    // along as a whole.
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(boss, {4, 3, 0})) << edit.part.Result();
    for (int i = 0; i < 4; ++i) edit.ExpectHole(walls[i][0], {kHoleRing[i].x + 4, kHoleRing[i].y + 3, 4});
  }
}

// As made, it keeps its axis where that is.
TEST(AlikeOccurrences, GoAlongWithTheirAxisWhenAllIsRigid) {
  for (const bool isBossDragged : {true, false}) {
    SCOPED_TRACE(isBossDragged);
    AlikeEdit edit([] {
      return MakePlate({.x = 200, .y = 200, .holes = kHoleRing, .roundBosses = {{100, 100, 10, 10}}});
    });
    Array<List> walls;
    for (const auto& hole : kHoleRing) walls.Add({edit.Refer({hole.x + 4, hole.y, 10})});
    const int boss = edit.Refer({110, 100, 25});
    const int ring = edit.part.Call(slot::LayoutCircularPatternClosed, walls, boss);
    ASSERT_NE(0, ring) << edit.part.Result();
    const int dragged = isBossDragged ? boss : walls[1][0];
    if (isBossDragged) {
      // Before the behaviour is set, the ring holds its axis in place and a drag of the boss does
      // not change the model.
      EXPECT_NE(UpdateStatusModelChanged, edit.Drag(dragged, {4, 0, 0}));
    }
    // From here on the ring and its axis move as one, whether the boss or one of the holes is
    // dragged.
    edit.part.Call(slot::StructureObjectSetBehaviour, ring, 0, StructureObjectBehaviourTypeAllRigid);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Drag(dragged, {4, 0, 0})) << edit.part.Result();
    for (int i = 0; i < 4; ++i) edit.ExpectHole(walls[i][0], {kHoleRing[i].x + 4, kHoleRing[i].y, 4});
    // The wall of the boss was at x = 110, so it has moved by 4 too, also when a hole was dragged.
    EXPECT_NO_THROW(FaceAt(edit.body, {114, 100, 25}));
  }
}

// Rows of a pattern repeat their spacing, also where one of them has lost a hole.
TEST(AlikeOccurrences, KeepTheSpacingOfTheirSiblings) {
  for (const bool isFixed : {false, true}) {
    SCOPED_TRACE(isFixed);
    AlikeEdit edit([] { return MakePlate({.holes = {{30, 20, 4}, {50, 20, 4}, {30, 40, 4}, {50, 40, 4}}}); });
    const int x = edit.Refer({100, 30, 10}), y = edit.Refer({50, 60, 10});
    List rows, walls;
    for (const double place : {20, 40}) {
      walls.Add(edit.Refer({34, place, 10}));
      walls.Add(edit.Refer({54, place, 10}));
      // Each row takes the two walls added last, so walls holds the first row at 0 and 1 and the
      // second at 2 and 3.
      const Array<List> row = {{walls[walls.GetSize() - 2]}, {walls[walls.GetSize() - 1]}};
      rows.Add(edit.part.Call(slot::CreateRectangularPattern, row, 2, 1, 20.0, 0.0, x, 0));
    }
    const int both =
        edit.part.Call(slot::CreateRectangularPattern, Array<List>{{rows[0]}, {rows[1]}}, 1, 2, 0.0, 20.0, 0, y);
    ASSERT_NE(0, both) << edit.part.Result();
    // Takes away the second hole of the first row. That row has nothing left to measure its
    // spacing by, but it still states one.
    edit.part.Call(slot::DeleteFaces, List{edit.part.Call(slot::ReferenceGetEntity, walls[1])},
                   edit.part.Call(slot::CreateDeleteFacesOptions));
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
    if (isFixed) edit.part.Call(slot::CreateRelation, RelationTypeFixed, List{walls[0]});
    // Edits the spacing on the row that lost its hole, so the value has to pass from there to the
    // complete row.
    EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::RectangularPatternEditXSpacing, rows[0], 25.0));
    for (const int row : rows) EXPECT_EQ(25, edit.part.Call(slot::RectangularPatternGetXSpacing, row));
    // Only the second row still has both holes, so the new distance of 25 is measured there.
    EXPECT_NEAR(25, edit.ShapeOf(walls[3]).x - edit.ShapeOf(walls[2]).x, 1e-6);
  }
}
