// A host that replaces faces or tapers them without staging it.

#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <functional>
#include <map>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/HostedEdit.h"
#include "host/Operations.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "host/slots/Replace.h"
#include "host/slots/Taper.h"
#include "kernel/bx.h"
#include "modelling/Bodies.h"
#include "modelling/OpenShell.h"
#include "modelling/PatchFaces.h"
#include "support/Workpiece.h"

using namespace QOR;
using VOVERAD019::BXUtils;
using VOVERAD019::Dir;

namespace {

// Reaches 10 beyond the block of 100 by 60 on all sides, so the walls of the block can run up into
// it without meeting its rim.
int MakeSheetAt(double height) {
  NetBuilder net(BX::BodyType::Sheet);
  net.Polygon(std::vector<Vec3>{{-10, -10, height}, {110, -10, height}, {110, 70, height}, {-10, 70, height}});
  return net.Commit();
}

using Action = std::function<void()>;

// Splits an edit in two: the entities are found or made now, and the returned action only calls
// the slot. So a test can count or fail the calls of the edit alone. The part is held by reference
// and must outlive the action. Sense 1 means that the normal of the surface points out of the
// material, and 0 that it points in.
Action PrepareReplace(InteractionHandle& part, int face, int surface, int sense) {
  return [=, &part] { part.Call(slot::ReplaceFaces, Array<int>{face}, Array<int>{surface}, Array<int>{sense}, 0); };
}

// Replaces the bore of 5 about {30, 30} by a cylinder about the same axis. The normal of a
// cylinder points away from its axis and so into the plate, hence sense 0.
Action PrepareBore(InteractionHandle& part, int body, double radius) {
  return PrepareReplace(part, FaceAt(body, {35, 30, 10}), BXUtils().CylinderCreate({30, 30, 0}, Dir(0, 0, 1), radius),
                        0);
}

// The plane rises by 0.1 for each unit of x and has the given height in the middle of the block.
// What it adds on one side it takes on the other, so a height of 25 gives 6000 * 25 = 150000.
Action PrepareTiltedTop(InteractionHandle& part, int body, double height) {
  return PrepareReplace(part, TopFace(body), BXUtils().PlaneCreate({50, 30, height}, Dir(-0.1, 0, 1)), 1);
}

// The face is sought at height 5, which is clear of a fillet along the upper edge.
Action PrepareSide(InteractionHandle& part, int body, double x) {
  return PrepareReplace(part, FaceAt(body, {100, 30, 5}), BXUtils().PlaneCreate({x, 0, 0}, Dir(1, 0, 0)), 1);
}

// The cylinder of radius 30 spans the whole width of 60 and reaches the given x at y = 30. At 33
// it cuts into the bore, which runs from 25 to 35.
Action PrepareRoundSide(InteractionHandle& part, int body, double x) {
  return PrepareReplace(part, FaceAt(body, {100, 30, 5}), BXUtils().CylinderCreate({x - 30, 30, 0}, Dir(0, 0, 1), 30),
                        1);
}

// A sheet that cannot be used is still there.
Action PrepareSheet(InteractionHandle& part, int body, double height) {
  const int top = TopFace(body), sheet = MakeSheetAt(height);
  const int options = part.Call(slot::CreateReplaceFacesWithSheetOptions);
  return [=, &part] {
    part.Call(slot::ReplaceFacesWithSheet, Array<int>{top}, sheet, options);
    // A result of zero is success, and then the sheet may have been used up. After a refusal it
    // must still be valid, since the host keeps it.
    EXPECT_TRUE(!part.Result() || BXUtils().EntityIsValid(sheet));
  };
}

// The side turns about its lower edge, which stays. An angle of 0.1 takes a wedge of 60 * 20 * 20
// * tan(0.1) / 2 = 1204 off the 120000. The bad value of -1.6 is more than a quarter turn.
Action PrepareTaper(InteractionHandle& part, int body, double angle) {
  const int side = FaceAt(body, {100, 30, 10}), edge = EdgeAt(body, {100, 30, 0});
  const int options = part.Call(slot::CreateTaperOptions);
  return [=, &part] {
    const double up[] = {0, 0, 1};
    part.Call(slot::Taper, Array<int>{side}, up, angle, Array<Array<int>>{{edge}}, options);
  };
}

// About an edge that is level when the direction has no slope.
Action PrepareTaperBySurface(InteractionHandle& part, int body, double slope) {
  // The value varied here is the slope of the direction, while the angle stays 0.1. Without slope
  // the result has the same volume as that of PrepareTaper.
  const int side = FaceAt(body, {100, 30, 10}), edge = EdgeAt(body, {100, 30, 0});
  const int options = part.Call(slot::CreateTaperOptions);
  part.Call(slot::TaperOptionsSetTaperMethodType, options, TaperMethodTypeSurface);
  return [=, &part] {
    const double up[] = {0, slope, 1};
    part.Call(slot::Taper, Array<int>{side}, up, 0.1, Array<Array<int>>{{edge}}, options);
  };
}

// Lifts the one face of a flat sheet onto a plane at height 5. The options say where a corner or a
// rim has to go.
Action PrepareSheetAt5(InteractionHandle& part, int sheet, int options) {
  const int face = FaceAt(sheet, {50, 30, 0}), plane = BXUtils().PlaneCreate({0, 0, 5}, Dir(0, 0, 1));
  return [=, &part] { part.Call(slot::ReplaceFaces, Array<int>{face}, Array<int>{plane}, Array<int>{1}, options); };
}

// Moves one corner from x = 100 to 110, which adds a triangle of 10 * 60 / 2 = 300 to the area of
// 6000. The corner has to lie on the new plane within 1e-6, so height 5 fits and 7 is refused.
Action PrepareCorner(InteractionHandle& part, int sheet, double height) {
  const int options = part.Call(slot::CreateReplaceOptions), corner = VertexAt(sheet, {100, 60, 0});
  part.Call(slot::ReplaceOptionsSetVertexData, options, Array<int>{corner}, Array<Position>{{110, 60, height}},
            Array<double>{1e-6});
  return PrepareSheetAt5(part, sheet, options);
}

// Gives the rim at x = 100 a line to follow at x = 90, with an offset of 3. It ends up at 93, and
// the area is 93 * 60 = 5580. A line at height 7 does not lie in the plane at 5 and is refused.
Action PrepareRim(InteractionHandle& part, int sheet, double height) {
  const int options = part.Call(slot::CreateReplaceOptions);
  EdgeChangeData beside;
  beside.edges = {EdgeAt(sheet, {100, 30, 0})};
  beside.entity = BXUtils().LineCreate({90, 0, height}, Dir(0, 1, 0));
  beside.offset = 3;
  beside.useType = ReplaceEdgesUseTypeYes;
  part.Call(slot::ReplaceOptionsSetEdgeChangeData, options, Array<EdgeChangeData>{beside});
  return PrepareSheetAt5(part, sheet, options);
}

// Puts the taper of PrepareTaper by 0.1 into a staged operation, with the same side and the same
// foot, so both ways have to reach the same volume.
void StageTaper(InteractionHandle& part, int body) {
  const double up[] = {0, 0, 1};
  part.Call(slot::OperationSetTaper, Array<int>{FaceAt(body, {100, 30, 10})},
            Array<Array<int>>{{EdgeAt(body, {100, 30, 0})}}, Array<double>{0.1}, up,
            part.Call(slot::CreateTaperOptions));
}

// Takes a staged edit through its whole cycle. No step is needed, as the set call has already
// brought the values. The first check concerns that set call, so nothing else may be called on the
// part between it and this function.
UpdateStatus RunStaged(InteractionHandle& part) {
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_TRUE(part.Call(slot::OperationConfigure));
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  part.Call(slot::OperationStart);
  const UpdateStatus status = part.Call(slot::OperationUpdate);
  // The result has to be read before the end and the clear, because it tells of the latest call
  // and they would replace it.
  const ResultType result = part.Result();
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  EXPECT_EQ(ResultTypeSuccess, result);
  return status;
}

int MakeShellWithFilletInside() {
  // The walls are 2 thick, so the inner side stands at x = 98 and the ceiling at 18, and the
  // fillet of 3 runs where these meet. With the outer side at 105 the inner one has to follow to
  // 103: 126000 - 101 * 56 * 18 plus 108.16 for the fillet gives 24300.16.
  const int body = MakeBlock();
  EXPECT_TRUE(HollowFromBelow(body) && RoundEdges(body, {{98, 30, 18}}, 3));
  return body;
}

// Each with a value that fits and one that does not.
const struct FaceEdit {
  const char* what;
  int (*make)();
  // Called anew for every body, since an action holds the entities of the body it was prepared
  // for.
  Action (*prepare)(InteractionHandle& part, int body, double value);
  // The volume that the good value leads to; for a sheet it is the area. A bore of 10 leaves
  // 120000 - 2000 pi = 113716.81, and a side at 105 with its fillet of 3 leaves 126000 - 115.88.
  double value, volume;
  // The bad value is tried first and has to be refused with the result beside it. A tilted top at
  // -5, for instance, lies at or below the bottom everywhere and would leave no block.
  double badValue;
  ResultType refusal;
} faceEdits[] = {
    {"bore", MakeHoledAside, PrepareBore, 10, 113716.814693, 40, ResultTypeFaceChangeFailed},
    {"tilted top", [] { return MakeBlock(); }, PrepareTiltedTop, 25, 150000, -5, ResultTypeFaceChangeFailed},
    {"round side that opens a bore", MakeHoledAside, PrepareRoundSide, 33, 30542.579199, -5,
     ResultTypeFaceChangeFailed},
    {"side with its fillet", [] { return MakeFilletBlock(3); }, PrepareSide, 105, 125884.115008, -5,
     ResultTypeFaceChangeFailed},
    {"wall with a fillet on its other side", MakeShellWithFilletInside, PrepareSide, 105, 24300.159326, -5,
     ResultTypeFaceChangeFailed},
    {"sheet", [] { return MakeBlock(); }, PrepareSheet, 24, 144000, -4, ResultTypeFaceChangeFailed},
    {"taper", [] { return MakeBlock(); }, PrepareTaper, 0.1, 118795.983935, -1.6, ResultTypeFailed},
    {"taper by another method", [] { return MakeBlock(); }, PrepareTaperBySurface, 0, 118795.983935, 0.1,
     ResultTypeFailed},
    {"corner of a sheet", [] { return MakeSheet(100, 60); }, PrepareCorner, 5, 6300, 7, ResultTypeFaceChangeFailed},
    {"rim of a sheet", [] { return MakeSheet(100, 60); }, PrepareRim, 5, 5580, 7, ResultTypeFaceChangeFailed},
};

}  // namespace

// Tries the bad value and then the good one on the same body, so a refusal must leave the part fit
// for further edits. Dumps are compared as a whole, which also shows changes that keep the volume.
TEST(ReplaceFaces, ChangesTheModelOrLeavesIt) {
  for (const FaceEdit& edit : faceEdits) {
    SCOPED_TRACE(edit.what);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    // The point at y = 1 is on the bottom of the solids beside any bore or hollow, and on the
    // single face of the sheets. The reference to it has to give the same face after the edit,
    // even for a sheet whose only face was replaced.
    const int body = edit.make(), bottom = FaceAt(body, {80, 1, 0});
    const int reference = part.Call(slot::CreateReference, bottom, 0);
    const std::string before = Dump(body);
    edit.prepare(part, body, edit.badValue)();
    EXPECT_EQ(edit.refusal, part.Result());
    EXPECT_EQ(before, Dump(body));

    const int mark = part.Call(slot::CreateMark);
    edit.prepare(part, body, edit.value)();
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_NEAR(edit.volume, Volume(body), 1e-5);
    EXPECT_EQ(bottom, part.Call(slot::ReferenceGetEntity, reference));
    const std::string after = Dump(body);
    // The second mark keeps the state after the edit, so the part can roll back to the first one
    // and then forward again. Both states have to return exactly.
    const int secondMark = part.Call(slot::CreateMark);
    part.Call(slot::RollToMark, mark);
    EXPECT_EQ(before, Dump(body));
    part.Call(slot::RollToMark, secondMark);
    EXPECT_EQ(after, Dump(body));
  }
}

TEST(ReplaceFaces, RunsAsAStagedOperation) {
  const struct {
    const char* what;
    int (*make)();
    void (*stage)(InteractionHandle& part, int body);
    double volume;
  } cases[] = {
      {"bore", MakeHoledAside,
       [](InteractionHandle& part, int body) {
         const int surface = BXUtils().CylinderCreate({30, 30, 0}, Dir(0, 0, 1), 10);
         part.Call(slot::OperationSetReplace, Array<int>{FaceAt(body, {35, 30, 10})}, Array<int>{surface},
                   Array<int>{0}, 0);
       },
       113716.814693},
      {"sheet", [] { return MakeBlock(); },
       [](InteractionHandle& part, int body) {
         // The slot takes a sheet body here in the place of a surface, and the sheet at 24 becomes
         // the top.
         part.Call(slot::OperationSetReplace, Array<int>{TopFace(body)}, Array<int>{MakeSheetAt(24)}, Array<int>{1}, 0);
       },
       144000},
      {"offset", [] { return MakeBlock(); },
       [](InteractionHandle& part, int body) {
         // The distance is the one between top and bottom after the edit and not a shift: with -24
         // the block of 20 becomes 24 high, which makes 6000 * 24 = 144000.
         const Array<Array<int>> top = {{TopFace(body)}}, bottom = {{FaceAt(body, {80, 30, 0})}};
         part.Call(slot::OperationSetCreateOffset, top, bottom, Array<double>{-24}, 0);
       },
       144000},
      {"taper", [] { return MakeBlock(); }, StageTaper, 118795.983935},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    const int body = c.make();
    c.stage(hosted.part, body);
    EXPECT_EQ(UpdateStatusModelChanged, RunStaged(hosted.part));
    EXPECT_NEAR(c.volume, Volume(body), 1e-5);
  }
}

// What the host has not said of one edit is not said of the next one, which may lay more groups.
TEST(ReplaceFaces, LeavesTheOptionsOfAnOffsetAsTheyWere) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int options = part.Call(slot::CreateCreateOffsetOptions);
  const Array<Array<int>> top = {{edit.top}}, bottom = {{FaceAt(edit.body, {80, 30, 0})}};
  part.Call(slot::OperationSetCreateOffset, top, bottom, Array<double>{-24}, options);
  EXPECT_EQ(UpdateStatusModelChanged, RunStaged(part));
  // Asks for the count alone, without an array to fill. The first edit must not have written
  // alignments into the options, as these would be meant for its single group.
  EXPECT_EQ(0, part.Call(slot::CreateOffsetOptionsGetAlignments, options, nullptr));

  // Two groups now use the same options. The sides are set 110 and 70 from those opposite, and the
  // height of 24 still stems from the first edit.
  const Array<Array<int>> sides = {{FaceAt(edit.body, {100, 30, 10})}, {FaceAt(edit.body, {50, 60, 10})}};
  const Array<Array<int>> across = {{FaceAt(edit.body, {0, 30, 10})}, {FaceAt(edit.body, {50, 0, 10})}};
  part.Call(slot::CreateOffset, sides, across, Array<double>{-110, -70}, options);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_NEAR(110 * 70 * 24, Volume(edit.body), 1e-5);
}

// An edge, a solid and a plane that has gone by the time of the configure have no surface to give.
// A cylinder beyond the end passes the top and the bottom twice. Only its far side closes the block.
TEST(ReplaceFaces, MeetTheirNeighboursWhereEdgesOrCornersAreTold) {
  // The cylinder has its axis at x = 120 and height 10 and a radius of 30. It meets the planes at
  // 0 and 20 where x = 120 ± 28.28, so at 91.72 and 148.28. The segment is what bulges beyond the
  // farther crossing: the sector of 900 * asin(1/3) = 305.85 less the triangle of 282.84, so
  // 23.01.
  const double reach = std::sqrt(800.0), x = 120 + reach, segment = 900 * std::asin(1 / 3.0) - 10 * reach;
  for (const bool areCorners : {false, true}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = MakeBlock(), options = part.Call(slot::CreateReplaceOptions);
    Array<int> entities;
    Array<Position> places;
    for (const double z : {0, 20}) {
      // Either the four corners of the side are told or the middles of its upper and lower edges.
      // Entities and places are filled in step, as they are paired by index.
      for (const double y : areCorners ? std::vector<double>{0, 60} : std::vector<double>{30}) {
        entities.Add(areCorners ? VertexAt(body, {100, y, z}) : EdgeAt(body, {100, y, z}));
        places.Add({x, y, z});
      }
    }
    // The places choose between the two crossings. All of them name the farther one at 148.28, so
    // the block becomes longer and not shorter.
    part.Call(areCorners ? slot::ReplaceOptionsSetVertexHelp : slot::ReplaceOptionsSetEdgeHelp, options, entities,
              places);
    part.Call(slot::ReplaceFaces, Array<int>{FaceAt(body, {100, 30, 10})},
              Array<int>{BXUtils().CylinderCreate({120, 0, 10}, Dir(0, 1, 0), 30)}, Array<int>{1}, options);
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << areCorners;
    EXPECT_NEAR(60 * (20 * x + segment), Volume(body), 1e-6) << areCorners;
  }
}

TEST(ReplaceFaces, RefusesWhatHasNoSurface) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeBlock(), plane = BXUtils().PlaneCreate({0, 0, 24}, Dir(0, 0, 1));
  const std::string before = Dump(body);
  for (const int given : {EdgeAt(body, {50, 0, 20}), MakeBlock(), plane}) {
    part.Call(slot::OperationSetReplace, Array<int>{TopFace(body)}, Array<int>{given}, Array<int>{1}, 0);
    // The plane still exists when it is given to the operation and has gone before the configure.
    // So the loss can only be noticed later, and the update has to end without a change instead of
    // failing.
    if (given == plane) {
      EXPECT_EQ(0, BX_ENTITY_delete(1, &given));
    }
    EXPECT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusSolvedWithoutChange, part.Call(slot::OperationUpdate));
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    EXPECT_EQ(before, Dump(body));
  }
}

namespace {

// Height and lean are template arguments because the tables hold plain function pointers, which
// cannot carry values. A tilt of 0 gives a level plane and 1 the lean of 0.1.
template <int kHeight, int kTilt>
void StageTop(InteractionHandle& part, int body) {
  const int plane = BXUtils().PlaneCreate({50, 30, kHeight}, Dir(-0.1 * kTilt, 0, 1));
  part.Call(slot::OperationSetReplace, Array<int>{TopFace(body)}, Array<int>{plane}, Array<int>{1}, 0);
}

void StageRoundTop(InteractionHandle& part, int body) {
  // The axis runs along x at height -100, so with radius 125 the crown is at 25 above y = 30 and
  // drops to 21.35 at the sides.
  const int cylinder = BXUtils().CylinderCreate({50, 30, -100}, Dir(1, 0, 0), 125);
  part.Call(slot::OperationSetReplace, Array<int>{TopFace(body)}, Array<int>{cylinder}, Array<int>{1}, 0);
}

// About the bore, or about a line beside its middle.
template <int radius>
void StageRoundEnd(InteractionHandle& part, int body) {
  // The axis lies the radius back from x = 100, so the cylinder touches the old end in its middle.
  // With 70 the axis is at x = 30, which is that of the bore; with 73 it is at 27.
  const int cylinder = BXUtils().CylinderCreate({100 - radius, 30, 0}, Dir(0, 0, 1), radius);
  part.Call(slot::OperationSetReplace, Array<int>{FaceAt(body, {100, 30, 10})}, Array<int>{cylinder}, Array<int>{1}, 0);
}

}  // namespace

// The other face keeps its distance, and leans as the new surface does.
TEST(ReplaceFaces, KeepsRelationsThatTheNewSurfaceCanHold) {
  // Ties the replaced face to a second one and looks at what becomes of the relation. Where it
  // holds, the second face moves: a top at 25 pulls the bottom up to 5, and the volume stays 20 *
  // (6000 - 25 pi) = 118429.20.
  const struct {
    const char* what;
    Vec3 face, partner;
    RelationType type;
    void (*stage)(InteractionHandle& part, int body);
    // Number of references left to the relation: 2 where it still holds, 1 where the replaced face
    // had to be let go. The volume then shows that the other face stayed.
    int ends;
    double volume;
  } cases[] = {
      {"higher top", {90, 30, 20}, {90, 30, 0}, RelationTypeDistance, StageTop<25, 0>, 2, 118429.203673},
      {"tilted top", {90, 30, 20}, {90, 30, 0}, RelationTypeDistance, StageTop<25, 1>, 2, 119019.876682},
      {"round top", {90, 30, 20}, {90, 30, 0}, RelationTypeParallel, StageRoundTop, 1, 140774.943713},
      {"round top with its height", {90, 30, 20}, {90, 30, 0}, RelationTypeDistance, StageRoundTop, 1, 140774.943713},
      {"end about a bore", {100, 30, 10}, {35, 30, 10}, RelationTypeDistance, StageRoundEnd<70>, 2, 115781.817914},
      {"end beside it", {100, 30, 10}, {35, 30, 10}, RelationTypeDistance, StageRoundEnd<73>, 2, 115896.874544},
      {"tapered side", {100, 30, 10}, {0, 30, 10}, RelationTypeDistance, StageTaper, 2, 119031.713879},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = MakeHoledAside();
    const int end = part.Call(slot::CreateReference, FaceAt(body, c.face), 0);
    const int other = part.Call(slot::CreateReference, FaceAt(body, c.partner), 0);
    const int relation = part.Call(slot::CreateRelation, c.type, Array<int>{end, other});
    c.stage(part, body);
    EXPECT_EQ(UpdateStatusModelChanged, RunStaged(part));
    EXPECT_NEAR(c.volume, Volume(body), 1e-5);
    EXPECT_EQ(c.ends, part.Call(slot::RelationGetReferenceCount, relation));
    EXPECT_EQ(1u, VOVERAD019::QORBody::GetSessionMainBodies({}).size());  // no sheet is left
  }
}

// It would count to the other side of the cylinder, and the next update made the block more than twice as long.
TEST(ReplaceFaces, LetGoOfTheLengthToARoundSide) {
  for (const bool isSheet : {false, true}) {
    SCOPED_TRACE(isSheet);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const Vec3 side{100, 30, 10};
    const auto round = [&](int block) {
      // The axis is at x = 25 and the radius is 80, so the side bulges to 105 in its middle at y =
      // 30.
      PrepareReplace(part, FaceAt(block, side), BXUtils().CylinderCreate({25, 30, 0}, Dir(0, 0, 1), 80), 1)();
    };
    const int body = MakeBlock();
    const int end = part.Call(slot::CreateReference, FaceAt(body, side), 0);
    const int other = part.Call(slot::CreateReference, FaceAt(body, {0, 30, 10}), 0);
    part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{end, other});
    if (isSheet) {
      // For the sheet a second block gets the round side, and that face alone is taken from it as
      // a sheet body. The first block then meets the very same surface by the other slot.
      const int pattern = MakeBlock();
      round(pattern);
      const int face = FaceAt(pattern, {105, 30, 10});
      int sheet = 0;
      ASSERT_EQ(0, BX_FACE_make_sheet_body(1, &face, &sheet));
      part.Call(slot::ReplaceFacesWithSheet, Array<int>{FaceAt(body, side)}, sheet,
                part.Call(slot::CreateReplaceFacesWithSheetOptions));
    } else {
      round(body);
    }
    ASSERT_EQ(ResultTypeSuccess, part.Result());
    const double volume = Volume(body);
    // Nothing has been changed since the replacement, so an update has nothing to do. A distance
    // that still counted would move a face here and show in the volume.
    part.Call(slot::Update);
    EXPECT_NEAR(volume, Volume(body), 1e-5);
  }
}

// Of a ring that is the small one. What has to change lets its dimension go, and nothing else gives way for it.
TEST(ReplaceFaces, KeepsTheRadiiThatATaperLeaves) {
  const Workpiece plate = Block({}, {100, 60, 20});
  // The boss of 10 reaches height 35, and the fillet of 3 at its foot is a ring whose centre
  // circle has radius 13 at height 23. The point on it lies 2.12 nearer to the boss and to the
  // plate.
  const Workpiece bossed = Workpiece(plate).Add(Rod({50, 30, 15}, {50, 30, 35}, 10)).Round({{60, 30, 20}}, 3);
  const Workpiece drilled = Workpiece(plate).Add(Rod({80, 30, 15}, {80, 30, 35}, 8)).Drill({{50, 30, -1}}, 22, 5);
  const double aside = 3 * std::sqrt(0.5);
  const Vec3 onRing{63 - aside, 30, 23 - aside};
  const struct {
    const char* what;
    const Workpiece& workpiece;
    // The wall that is tapered and the edge about which it turns. The boss turns about its upper
    // rim, so its foot moves and with it the large radius of the ring. The hole turns about its
    // lower rim, whose radius stays.
    Vec3 wall, pivot;
    int (*find)(int body, const Vec3& place);
    Vec3 place;
    RelationType type;
    // References left to the radius relation after the taper: 1 where the size can stay and 0
    // where the taper changes it.
    int ends;
  } cases[] = {
      {"ring", bossed, {60, 30, 30}, {60, 30, 35}, FaceAt, onRing, RelationTypeMinorRadius, 1},
      {"size of a ring", bossed, {60, 30, 30}, {60, 30, 35}, FaceAt, onRing, RelationTypeRadius, 0},
      {"far rim of a ring", bossed, {60, 30, 30}, {60, 30, 35}, EdgeAt, {63, 30, 20}, RelationTypeRadius, 0},
      {"rim that stays", drilled, {55, 30, 10}, {55, 30, 0}, EdgeAt, {55, 30, 0}, RelationTypeRadius, 1},
  };
  for (const auto& c : cases) {
    // The first pass has no relation and sets the volume to compare with. The second adds the
    // relation and has to reach the same shape, so the order of the two passes matters.
    std::optional<double> free;
    for (const bool isTold : {false, true}) {
      SCOPED_TRACE(testing::Message() << c.what << ", told " << isTold);
      Hosted hosted;
      InteractionHandle& part = hosted.part;
      const int body = c.workpiece.Make(part), end = part.Call(slot::CreateReference, c.find(body, c.place), 0);
      const int radius = isTold ? part.Call(slot::CreateRelation, c.type, Array<int>{end}) : 0;
      const double up[] = {0, 0, 1};
      part.Call(slot::OperationSetTaper, Array<int>{FaceAt(body, c.wall)}, Array<Array<int>>{{EdgeAt(body, c.pivot)}},
                Array<double>{0.05}, up, part.Call(slot::CreateTaperOptions));
      EXPECT_EQ(UpdateStatusModelChanged, RunStaged(part));
      if (!free) free = Volume(body);
      EXPECT_NEAR(*free, Volume(body), 1e-5);
      if (!isTold) continue;
      EXPECT_EQ(c.ends, part.Call(slot::RelationGetReferenceCount, radius));
    }
  }
}

TEST(ReplaceFaces, KeepsAnglesWhicheverWayTheNewPlaneRuns) {
  for (const double way : {1, -1}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = MakeChamferBlock(5), cut = FaceAt(body, {97.5, 30, 17.5});
    const Array<int> ends{part.Call(slot::CreateReference, cut, 0), part.Call(slot::CreateReference, TopFace(body), 0)};
    const int angle = part.Call(slot::CreateRelation, RelationTypeAngle, ends);
    // The new plane is parallel to the chamfer, as x + z goes from 115 to 113. The second way
    // turns its normal round and the sense with it, so both describe the same face and the angle
    // to the top has to stay satisfied.
    PrepareReplace(part, cut, BXUtils().PlaneCreate({96, 30, 17}, Dir(way, 0, way)), way > 0)();
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, angle)) << way;
  }
}

// It crosses each of them twice, and only one crossing lies on the block.
TEST(ReplaceFaces, TapersSidesBetweenFillets) {
  for (const double y : {0.0, 60.0}) {
    Hosted hosted;
    const int body = MakeBlock();
    // Rounds both upright edges of the side, so its two ends are fillets and not flat walls. The
    // taper therefore takes off 882.84 and not the 100 * 20 * 20 * tan(0.05) / 2 = 1000.83 of a
    // side with sharp ends.
    ASSERT_TRUE(RoundEdges(body, {{0, y, 10}, {100, y, 10}}, 8));
    const double before = Volume(body), up[] = {0, 0, 1};
    hosted.part.Call(slot::Taper, Array<int>{FaceAt(body, {50, y, 10})}, up, 0.05,
                     Array<Array<int>>{{EdgeAt(body, {50, y, 0})}}, hosted.part.Call(slot::CreateTaperOptions));
    EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
    EXPECT_NEAR(before - 882.843068, Volume(body), 1e-5);
  }
}

// The fillet gives way where the side turns about the edge between the two.
TEST(ReplaceFaces, TapersASideThatMeetsItsFilletSmoothly) {
  Hosted hosted;
  const int body = MakeFilletBlock(5);
  const double up[] = {0, 0, 1}, angle = 0.1;
  hosted.part.Call(slot::OperationSetTaper, Array<int>{FaceAt(body, {100, 30, 5})},
                   Array<Array<int>>{{EdgeAt(body, {100, 30, 15})}}, Array<double>{angle}, up,
                   hosted.part.Call(slot::CreateTaperOptions));
  EXPECT_EQ(UpdateStatusModelChanged, RunStaged(hosted.part));
  // The side turns about the line at x = 100 and height 15. An axis 5 below the top stays at
  // height 15, and to be 5 from the leaning side it has to go 5 / cos(0.1) = 5.025 back, to
  // 94.975.
  const Vec3 axis{100 - 5 / std::cos(angle), 30, 15};  // of the fillet: 5 from the side and from the top
  // Follows the normal of the leaning side from the axis to where the fillet now touches it, at
  // about {99.95, 30, 15.5}. An edge there shows that the fillet was made again and still runs
  // smoothly into the side.
  EXPECT_NE(0, EdgeAt(body, axis + 5 * Vec3{std::cos(angle), 0, std::sin(angle)}));
}

TEST(ReplaceFaces, LeavesAChamferItsSizeBesideATaper) {
  Hosted hosted;
  const int body = MakeChamferBlock(5), options = hosted.part.Call(slot::CreateTaperOptions);
  hosted.part.Call(slot::TaperOptionsSetRechamferFaces, options, Array<int>{FaceAt(body, {97.5, 30, 17.5})});
  // Where the tapered side would meet the top without its chamfer: 100 - 20 * tan(0.2) = 95.95.
  const double up[] = {0, 0, 1}, angle = 0.2, rim = 100 - 20 * std::tan(angle);
  hosted.part.Call(slot::Taper, Array<int>{FaceAt(body, {100, 30, 5})}, up, angle,
                   Array<Array<int>>{{EdgeAt(body, {100, 30, 0})}}, options);
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  // The chamfer still takes 5 along the top, so it begins at 90.95. On the side the 5 are measured
  // down the slope, which ends it at about {96.94, 30, 15.1}.
  EXPECT_NE(0, EdgeAt(body, {rim - 5, 30, 20}));
  EXPECT_NE(0, EdgeAt(body, {rim + 5 * std::sin(angle), 30, 20 - 5 * std::cos(angle)}));
}

TEST(ReplaceFaces, KeepsTheRadiusOfAHoleInANewTop) {
  HostedEdit edit(MakeHoledAside);
  const int rim = edit.part.Call(slot::CreateReference, EdgeAt(edit.body, {35, 30, 20}), 0);
  const int radius = edit.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{rim});
  // The top rises level from 20 to 25, so the rim is still a circle of 5 although it lies
  // elsewhere. Its radius relation has to keep its reference.
  StageTop<25, 0>(edit.part, edit.body);
  EXPECT_EQ(UpdateStatusModelChanged, RunStaged(edit.part));
  EXPECT_EQ(1, edit.part.Call(slot::RelationGetReferenceCount, radius));
}

// The plate is not made thinner for it.
TEST(ReplaceFaces, TapersAHoleWhoseRimHasARadius) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int plate = MakePlate({.holes = {{30, 30, 5}}, .roundBosses = {{70, 30, 8, 10}}});
  const int rim = part.Call(slot::CreateReference, EdgeAt(plate, {35, 30, 20}), 0);
  const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{rim});
  // The hole turns about its lower rim and opens upwards, from 5 to 5 + 20 * tan(0.05) = 6.0 at
  // the top.
  const double up[] = {0, 0, 1}, angle = 0.05, wider = 5 + 20 * std::tan(angle), before = Volume(plate);
  part.Call(slot::OperationSetTaper, Array<int>{FaceAt(plate, {35, 30, 10})},
            Array<Array<int>>{{EdgeAt(plate, {35, 30, 0})}}, Array<double>{angle}, up,
            part.Call(slot::CreateTaperOptions));
  EXPECT_EQ(UpdateStatusModelChanged, RunStaged(part));
  // What is lost is a cone frustum of 20 between the two radii less the old bore. The thickness of
  // 20 is part of it, so a plate that had become thinner to hold the radius would miss this value.
  EXPECT_NEAR(before - kernel::kPi * 20 * ((25 + 5 * wider + wider * wider) / 3 - 25), Volume(plate), 1e-5);
  // The upper rim no longer has its old radius, so the relation has to let it go.
  EXPECT_EQ(0, part.Call(slot::RelationGetReferenceCount, radius));
}

TEST(ReplaceFaces, KeepsTheWallsOfShells) {
  Hosted hosted;
  const int block = MakeBlock();
  ASSERT_TRUE(HollowFromBelow(block));
  StageTop<30, 0>(hosted.part, block);
  EXPECT_EQ(UpdateStatusModelChanged, RunStaged(hosted.part));
  // The ceiling 2 below the top follows it from 18 to 28, and the hollow of 96 by 56 grows by as
  // much.
  EXPECT_NEAR(180000 - 96 * 56 * 28, Volume(block), 1e-5);
  PrepareTiltedTop(hosted.part, block, 25)();
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  // The wall is 2 thick square to its faces. Under the lean of 0.1 that is 2 * 1.005 upwards, so
  // the hollow is 25 - 2.01 high on average.
  EXPECT_NEAR(150000 - 96 * 56 * (25 - 2 * std::hypot(1, 0.1)), Volume(block), 1e-5);
}

// The top of a shell becomes 5 thick, or its side leans more outside than inside.
TEST(ReplaceFaces, GiveBothSidesOfAWallTheirPlaces) {
  const struct {
    const char* what;
    void (*stage)(InteractionHandle& part, int block);
    double volume;
  } cases[] = {
      {"surfaces",
       [](InteractionHandle& part, int block) {
         // Top and ceiling each get a plane of their own, at 30 and 25, in place of the ceiling
         // following 2 below. The ceiling looks down, so its plane is made with a normal downwards
         // and both senses are 1.
         const Array<int> tops = {TopFace(block), FaceAt(block, {50, 30, 18})};
         const Array<int> planes = {BXUtils().PlaneCreate({0, 0, 30}, Dir(0, 0, 1)),
                                    BXUtils().PlaneCreate({0, 0, 25}, Dir(0, 0, -1))};
         part.Call(slot::OperationSetReplace, tops, planes, Array<int>{1, 1}, 0);
       },
       180000 - 96 * 56 * 25},
      {"tapers",
       [](InteractionHandle& part, int block) {
         const Array<int> sides = {FaceAt(block, {100, 30, 10}), FaceAt(block, {98, 30, 10})};
         const Array<Array<int>> feet = {{EdgeAt(block, {100, 30, 0})}, {EdgeAt(block, {98, 30, 0})}};
         const double up[] = {0, 0, 1};
         // A positive angle takes material from a wall and a negative one adds to it. The outer
         // side loses 60 * 200 * tan(0.05) over its 20 of height, and the inner one gains 56 * 162
         // * tan(0.02) over its 18. Both lean the same way, as they look in opposite directions.
         part.Call(slot::OperationSetTaper, sides, feet, Array<double>{0.05, -0.02}, up,
                   part.Call(slot::CreateTaperOptions));
       },
       23232 - 60 * 200 * std::tan(0.05) + 56 * 162 * std::tan(0.02)},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    const int block = MakeBlock();
    ASSERT_TRUE(HollowFromBelow(block));
    c.stage(hosted.part, block);
    EXPECT_EQ(UpdateStatusModelChanged, RunStaged(hosted.part));
    EXPECT_NEAR(c.volume, Volume(block), 1e-5);
  }
}

// The sheet is used up by both.
TEST(ReplaceFaces, CoversSeveralBodiesWithOneSheet) {
  Hosted hosted;
  const int block = MakeBlock(), smaller = MakeBlock(50, 50, 10), sheet = MakeSheetAt(24);
  const int options = hosted.part.Call(slot::CreateReplaceFacesWithSheetOptions);
  // The two tops start at 20 and 10 and both end on the sheet at 24, which makes 6000 * 24 and
  // 2500 * 24. Afterwards only the two blocks are left in the session.
  hosted.part.Call(slot::ReplaceFacesWithSheet, Array<int>{TopFace(block), TopFace(smaller)}, sheet, options);
  EXPECT_EQ(ResultTypeSuccess, hosted.part.Result());
  EXPECT_NEAR(144000, Volume(block), 1e-5);
  EXPECT_NEAR(60000, Volume(smaller), 1e-5);
  EXPECT_EQ(2u, VOVERAD019::QORBody::GetSessionMainBodies({}).size());
}

// A hole through what gives way to a roof is the same hole afterwards, with its relations.
TEST(ReplaceFaces, KeepsWhatStandsInThem) {
  HostedEdit edit([] { return MakePlate({.holes = {{30, 30, 5}}}); });
  const int wall = edit.part.Call(slot::CreateReference, FaceAt(edit.body, {35, 30, 10}), 0);
  const int radius = edit.part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{wall});
  NetBuilder builder(BX::BodyType::Sheet);
  // Two sloping halves meet in a ridge of 30 at x = 50 and fall to 24 at either end. Over the
  // block the height runs from 25 to 30 and back, which is 27.5 on average.
  builder.Polygon(std::vector<Vec3>{{-10, -10, 24}, {50, -10, 30}, {50, 70, 30}, {-10, 70, 24}});
  builder.Polygon(std::vector<Vec3>{{50, -10, 30}, {110, -10, 24}, {110, 70, 24}, {50, 70, 30}});
  const int roof = builder.Commit(), options = edit.part.Call(slot::CreateReplaceFacesWithSheetOptions);
  edit.part.Call(slot::ReplaceFacesWithSheet, Array<int>{FaceAt(edit.body, {5, 5, 20})}, roof, options);
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
  EXPECT_EQ(FaceAt(edit.body, {35, 30, 10}), edit.part.Call(slot::ReferenceGetEntity, wall));
  // Changing the radius afterwards proves that the relation still acts on the hole. The roof is 24
  // + 0.1 * 40 = 28 high over its centre at x = 30, so a bore of 4 takes away 16 * 28 * pi.
  edit.part.Call(slot::RelationSetValue, radius, 4.0);
  EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
  EXPECT_NEAR(6000 * 27.5 - 16 * 28 * std::acos(-1), Volume(edit.body), 1e-5);
}

// One call of the kernel or the toolkit fails, each in turn.
TEST(ReplaceFaces, SurvivesEveryFailure) {
  for (const FaceEdit& edit : faceEdits) {
    int calls = 0;
    // The first round, with 0, fails nothing and counts the calls of the edit. The rounds after it
    // let the first call fail, then the second, up to that count. The loop ends at the first
    // failed check.
    for (int nth = 0; nth <= calls && !HasFailure(); ++nth) {
      SCOPED_TRACE(edit.what + (" " + std::to_string(nth)));
      Hosted hosted;
      const int body = edit.make();
      const Action change = edit.prepare(hosted.part, body, edit.value);
      const std::string before = Dump(body);
      // Counted after the edit has been prepared, so only what the action itself calls and
      // allocates is measured.
      const int arrays = LiveArrays(), callsBefore = CallsSoFar();
      {
        // Acts until the end of this block, so the dump below reads the body without a failing
        // call.
        const FailingCall failure(nullptr, nth ? nth : INT_MAX, 999);
        change();
        if (!nth) calls = CallsSoFar() - callsBefore;
      }
      EXPECT_EQ(arrays, LiveArrays());
      // Two outcomes are right: the body is as it was, or the edit got over the failed call and
      // reports success. A changed body with a refusal is not.
      EXPECT_TRUE(before == Dump(body) || !hosted.part.Result());
    }
  }
}

TEST(ReplaceFaces, RefusesWhatItCannotUse) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeBlock(), top = TopFace(body);
  const std::string before = Dump(body);
  const double up[] = {0, 0, 1};
  // Face and edge exist, but the taper is given 0 for its options. The replacements here do accept
  // 0 in that place.
  part.Call(slot::Taper, Array<int>{top}, up, 0.1, Array<Array<int>>{{EdgeAt(body, {100, 30, 20})}}, 0);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  const int plane = BXUtils().PlaneCreate({0, 0, 25}, Dir(0, 0, 1)), sheet = MakeSheetAt(24);
  const struct {
    const char* what;
    Array<int> faces, surfaces;
    ResultType result;
  } cases[] = {
      {"no such face", {INT_MAX}, {plane}, ResultTypeNotFound},
      {"no such surface", {top}, {INT_MAX}, ResultTypeNotFound},
      {"one face twice", {top, top}, {plane, plane}, ResultTypeRepeated},
      {"too few surfaces", {top}, {}, ResultTypeNotAllowed},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // A copy of the surfaces, just to have as many senses as there are surfaces. The refusals are
    // expected whatever the senses say.
    const Array<int> senses(c.surfaces);
    part.Call(slot::ReplaceFaces, c.faces, c.surfaces, senses, 0);
    EXPECT_EQ(c.result, part.Result());
    // The staged slot has to refuse the same input with the same result, and nothing may be left
    // behind that a configure could run on.
    part.Call(slot::OperationSetReplace, c.faces, c.surfaces, senses, 0);
    EXPECT_EQ(c.result, part.Result());
    EXPECT_FALSE(part.Call(slot::OperationConfigure));
  }
  // A reference to its face is enough to make the sheet unfit to be used up, so it has to be made
  // before the replacement is tried.
  part.Call(slot::CreateReference, FaceAt(sheet, {50, 30, 24}), 0);
  part.Call(slot::ReplaceFacesWithSheet, Array<int>{top}, sheet, part.Call(slot::CreateReplaceFacesWithSheetOptions));
  EXPECT_EQ(ResultTypeSheetNotBare, part.Result());
  EXPECT_EQ(before, Dump(body));
}

// In a steep face the mouth of a bore runs up and down its wall. A bore through a rod has two between the same faces.
TEST(ReplacedFaces, TakeTheOneRoundMouthOfABoreAlong) {
  using Make = Workpiece (*)(const Vec3& at, double radius);
  // The top climbs at 45 degrees along x, so a mouth of radius 8 runs from height 37 to 53. The
  // slit of 4 leads from the bore out through the side at y = 40, which leaves the wall and its
  // mouth open on that side.
  const Make slit = [](const Vec3& at, double radius) {
    return Bar({{-40, 0}, {40, 0}, {40, 85}, {-40, 5}}, -40, 40)
        .Cut(Rod({at.x, at.y, -90}, {at.x, at.y, 90}, radius))
        .Cut(Block({-2, at.y, -5}, {2, 45, 90}))
        .Round({at + Vec3{0, -radius, 45}}, 1);
  };
  // The bore leaves the rod of 30 above and below, and only the upper mouth is rounded. The point
  // on it is the highest z at y = 8, the root of 900 - 64, so 28.91.
  const Make through = [](const Vec3& at, double radius) {
    const double y = at.y + radius;
    return Rod({-60, 0, 0}, {60, 0, 0}, 30)
        .Cut(Rod({at.x, at.y, -90}, {at.x, at.y, 90}, radius))
        .Round({{at.x, y, std::sqrt(900 - y * y)}}, 1);
  };
  const struct {
    Make make;
    // A point on the old wall, and where the axis of the new bore goes. For the slit the point
    // lies opposite the opening, where there is still wall.
    Vec3 onWall, aside;
  } cases[] = {{slit, {0, -8, 5}, {0, 16, 0}}, {through, {8, 0, 0}, {9, -3, 0}}};
  for (const auto& c : cases) {
    Hosted host;
    const int body = c.make({}, 8).Make(host.part);
    PrepareReplace(host.part, FaceAt(body, c.onWall),
                   BXUtils().CylinderCreate({c.aside.x, c.aside.y, 0}, Dir(0, 0, 1), 10), 0)();
    // The bore moves and widens from 8 to 10 at once. The body has to equal one made that way from
    // the start, with the mouth rounded by 1 again.
    EXPECT_NEAR(Volume(c.make(c.aside, 10).Make(host.part)), Volume(body), 1e-5);
  }
}

// A plane has no rim that goes round. The fillet makes the plate a sheet with a bend, where holes are cut anew.
TEST(ReplacedFaces, DoNotCloseAHoleWithAPlane) {
  HostedEdit edit([] { return MakePlate({.holes = {{50, 30, 5}}}); });
  ASSERT_TRUE(RoundEdges(edit.body, {{100, 30, 20}}, 3));
  const std::string before = Dump(edit.body);
  // The plane touches the bore of 5 about x = 50 along its line at 45, so it could stand in for
  // the wall at that point but nowhere else.
  const int plane = BXUtils().PlaneCreate({45, 30, 10}, Dir(1, 0, 0));
  edit.part.Call(slot::ReplaceFaces, Array<int>{FaceAt(edit.body, {45, 30, 10})}, Array<int>{plane}, Array<int>{1}, 0);
  EXPECT_NE(ResultTypeSuccess, edit.part.Result());
  EXPECT_EQ(before, Dump(edit.body));
}

// The new plane cuts a fillet away as a whole; it must not grow round into a nose that stands out of the plane.
TEST(ReplacedFaces, CutFilletsAwayThatTheyPass) {
  // The area that a fillet of 4 takes from an edge where the outline turns by 45 degrees: 16 *
  // (tan(22.5°) - pi / 8) = 0.34.
  const double diagonal = std::sqrt(0.5), section = (std::tan(std::acos(-1) / 8) - std::acos(-1) / 8) * 16;
  for (const double depth : {1.5, 2.0, 3.0}) {
    HostedEdit edit([] {
      const int body = MakeProfile({{0, 0}, {100, 0}, {70, 30}, {20, 30}});
      EXPECT_TRUE(RoundEdges(body, {{70, 30, 30}}, 4));
      return body;
    });
    const double before = Volume(edit.body);
    const int face = FaceAt(edit.body, {90, 30, 10});
    const int plane = BXUtils().PlaneCreate({90 - depth * diagonal, 30, 10 - depth * diagonal}, Dir(1, 0, 1));
    // Options with nothing set are passed here in place of 0. The fillet is not wanted back, so
    // the volume below counts a sharp edge.
    const int leavesFillets = edit.part.Call(slot::CreateReplaceOptions);
    edit.part.Call(slot::ReplaceFaces, Array<int>{face}, Array<int>{plane}, Array<int>{1}, leavesFillets);
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
    // The slope is 30 / diagonal = 42.43 long and loses the depth all along it. What the fillet
    // had already taken is not lost again. For 1.5 that makes 60 * (63.64 - 0.34) = 3797.8.
    EXPECT_NEAR(-60 * (depth * 30 / diagonal - section), Volume(edit.body) - before, 0.1) << depth;
  }
}

// A lean of 1e-4 makes an ellipse of a fillet's end that hardly differs from its circle, yet by more than the
// precision.
TEST(TaperedFaces, AreSoundFarFromTheOrigin) {
  HostedEdit edit;
  ASSERT_TRUE(RoundEdges(edit.body, {{0, 0, 10}, {100, 0, 10}}, 3));
  // The middle of an upright fillet of 3 lies 0.88 in from both sides.
  const double near = 3 * (1 - std::sqrt(0.5)), up[] = {0, 0, 1};
  const Array<int> side = {FaceAt(edit.body, {50, 0, 10})};
  const Array<Array<int>> foot = {{EdgeAt(edit.body, {50, 0, 0})}};
  const Array<int> fillets = {FaceAt(edit.body, {near, near, 10}), FaceAt(edit.body, {100 - near, near, 10})};
  const BX_VECTOR_s away = {{1e4, 1e4, -1e4}};
  int transf = 0, faults = 0;
  ASSERT_EQ(0, BX_TRANSF_create_translation(&away, &transf));
  // Faces, edge and fillets were found near the origin beforehand and are used after the move, so
  // the places above need not take the shift into account.
  ASSERT_EQ(0, BX_BODY_transform_2(edit.body, transf, 0, nullptr, nullptr, nullptr));
  const int options = edit.part.Call(slot::CreateTaperOptions);
  edit.part.Call(slot::TaperOptionsSetReblendFaces, options, fillets);
  edit.part.Call(slot::Taper, side, up, -1e-4, foot, options);
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
  // Success alone is not enough here: the kernel checks the finished body and must find no fault
  // in it.
  EXPECT_EQ(0, BX_BODY_check(edit.body, nullptr, &faults, nullptr));
  EXPECT_EQ(0, faults);
}

TEST(FaceMaps, AreComposedThroughTheOneBetween) {
  using Map = std::map<int, int>;
  const Map first = {{1, 11}, {2, 12}, {3, 13}}, second = {{11, 101}, {21, 201}, {13, 103}};
  const auto compose = [&](const Map& middle, bool useWithout) {
    Map composed = {{1, 7}};
    // Follows the faces 1 to 4 through first, middle and second. The map starts with an entry for
    // 1, so it also shows whether an earlier entry is kept or replaced.
    VOVERAD019::ComposeFaceMaps({1, 2, 3, 4}, first, second, middle, composed, useWithout);
    return composed;
  };
  // With no middle and no leave to skip it no chain is complete, and the earlier entry stays.
  EXPECT_EQ((Map{{1, 7}}), compose({}, false));
  // With leave to skip the middle, 1 goes by 11 to 101 and 3 by 13 to 103. The chain of 2 ends at
  // 12, which second does not know, and 4 is not in first.
  EXPECT_EQ((Map{{1, 101}, {3, 103}}), compose({}, true));
  // Now 1 goes by 11 and 21 to 201. The chain of 2 ends at 22, which second lacks, and that of 3
  // at 13, which the middle lacks.
  EXPECT_EQ((Map{{1, 201}}), compose({{11, 21}, {12, 22}}, false));
}
