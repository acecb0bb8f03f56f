// A host that replaces faces or tapers them without staging it.

#include <gtest/gtest.h>

#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "api/HostedEdit.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "host/slots/Replace.h"
#include "host/slots/Taper.h"
#include "interaction/InteractionBase.h"
#include "kernel/bx.h"

using namespace QOR;
using VOVERAD019::BXUtils;
using VOVERAD019::Dir;

namespace {

int MakeHoled() { return MakePlate({.holes = {{30, 30, 5}}}); }

int MakeSheetAt(double height) {
  NetBuilder net(BX::BodyType::Sheet);
  net.Polygon(std::vector<Vec3>{{-10, -10, height}, {110, -10, height}, {110, 70, height}, {-10, 70, height}});
  return net.Commit();
}

void ReplaceOne(InteractionHandle& part, int face, int surface, int sense) {
  part.Call(slot::ReplaceFaces, Array<int>{face}, Array<int>{surface}, Array<int>{sense}, 0);
}

void SetBore(InteractionHandle& part, int body, double radius) {
  ReplaceOne(part, FaceAt(body, {35, 30, 10}), BXUtils().CylinderCreate({30, 30, 0}, Dir(0, 0, 1), radius), 0);
}

void TiltTop(InteractionHandle& part, int body, double height) {
  ReplaceOne(part, TopFace(body), BXUtils().PlaneCreate({50, 30, height}, Dir(-0.1, 0, 1)), 1);
}

void CoverWithSheet(InteractionHandle& part, int body, double height) {
  const int sheet = MakeSheetAt(height), options = part.Call(slot::CreateReplaceFacesWithSheetOptions);
  part.Call(slot::ReplaceFacesWithSheet, Array<int>{TopFace(body)}, sheet, options);
  EXPECT_EQ(part.Result() != ResultTypeSuccess, BXUtils().EntityIsValid(sheet));
}

void TaperSide(InteractionHandle& part, int body, double angle) {
  const double up[] = {0, 0, 1};
  const int options = part.Call(slot::CreateTaperOptions);
  part.Call(slot::Taper, Array<int>{FaceAt(body, {100, 30, 10})}, up, angle,
            Array<Array<int>>{{EdgeAt(body, {100, 30, 0})}}, options);
}

UpdateStatus RunStaged(InteractionHandle& part) {
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_TRUE(part.Call(slot::OperationConfigure));
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  part.Call(slot::OperationStart);
  const UpdateStatus status = part.Call(slot::OperationUpdate);
  const ResultType result = part.Result();
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  EXPECT_EQ(ResultTypeSuccess, result);
  return status;
}

// Each with a value that fits and one that does not.
const struct Edit {
  const char* what;
  int (*make)();
  void (*change)(InteractionHandle& part, int body, double value);
  double value, volume;
  double badValue;
  ResultType refusal;
} edits[] = {
    {"bore", MakeHoled, SetBore, 10, 113716.814693, 40, ResultTypeFaceChangeFailed},
    {"tilted top", [] { return MakeBlock(); }, TiltTop, 25, 150000, -5, ResultTypeFaceChangeFailed},
    {"sheet", [] { return MakeBlock(); }, CoverWithSheet, 24, 144000, -4, ResultTypeFaceChangeFailed},
    {"taper", [] { return MakeBlock(); }, TaperSide, 0.1, 118795.983935, -1.6, ResultTypeFailed},
};

}  // namespace

TEST(ReplaceFaces, ChangesTheModelOrLeavesIt) {
  for (const Edit& edit : edits) {
    SCOPED_TRACE(edit.what);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = edit.make(), bottom = FaceAt(body, {80, 30, 0});
    const int reference = part.Call(slot::CreateReference, bottom, 0);
    const std::string before = Dump(body);
    edit.change(part, body, edit.badValue);
    EXPECT_EQ(edit.refusal, part.Result());
    EXPECT_EQ(before, Dump(body));

    const int mark = part.Call(slot::CreateMark);
    edit.change(part, body, edit.value);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_NEAR(edit.volume, Volume(body), 1e-5);
    EXPECT_EQ(bottom, part.Call(slot::ReferenceGetEntity, reference));
    const std::string after = Dump(body);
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
      {"bore", MakeHoled,
       [](InteractionHandle& part, int body) {
         const int surface = BXUtils().CylinderCreate({30, 30, 0}, Dir(0, 0, 1), 10);
         part.Call(slot::OperationSetReplace, Array<int>{FaceAt(body, {35, 30, 10})}, Array<int>{surface},
                   Array<int>{0}, 0);
       },
       113716.814693},
      {"sheet", [] { return MakeBlock(); },
       [](InteractionHandle& part, int body) {
         part.Call(slot::OperationSetReplace, Array<int>{TopFace(body)}, Array<int>{MakeSheetAt(24)}, Array<int>{1}, 0);
       },
       144000},
      {"taper", [] { return MakeBlock(); },
       [](InteractionHandle& part, int body) {
         const double up[] = {0, 0, 1};
         part.Call(slot::OperationSetTaper, Array<int>{FaceAt(body, {100, 30, 10})},
                   Array<Array<int>>{{EdgeAt(body, {100, 30, 0})}}, Array<double>{0.1}, up,
                   part.Call(slot::CreateTaperOptions));
       },
       118795.983935},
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

// The bottom keeps its distance from the top, also when that is tilted.
TEST(ReplaceFaces, KeepsRelationsThatTheNewSurfaceCanHold) {
  const struct {
    const char* what;
    Vec3 face, partner;
    RelationType type;
    int (*makeSurface)();
    int ends;
    double volume;
  } cases[] = {
      {"higher top",
       {90, 30, 20},
       {90, 30, 0},
       RelationTypeDistance,
       [] {
         return BXUtils().PlaneCreate({0, 0, 25}, Dir(0, 0, 1));
       },
       2,
       118429.203673},
      {"tilted top",
       {90, 30, 20},
       {90, 30, 0},
       RelationTypeDistance,
       [] {
         return BXUtils().PlaneCreate({50, 30, 25}, Dir(-0.1, 0, 1));
       },
       2,
       119019.876682},
      {"cylindrical top",
       {90, 30, 20},
       {90, 30, 0},
       RelationTypeParallel,
       [] {
         return BXUtils().CylinderCreate({50, 30, -100}, Dir(1, 0, 0), 125);
       },
       1,
       140774.943713},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int body = MakeHoled(), face = FaceAt(body, c.face);
    const int end = part.Call(slot::CreateReference, face, 0);
    const int other = part.Call(slot::CreateReference, FaceAt(body, c.partner), 0);
    const int relation = part.Call(slot::CreateRelation, c.type, Array<int>{end, other});
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    part.Call(slot::OperationSetReplace, Array<int>{face}, Array<int>{c.makeSurface()}, Array<int>{1}, 0);
    EXPECT_EQ(UpdateStatusModelChanged, RunStaged(part));
    EXPECT_NEAR(c.volume, Volume(body), 1e-5);
    EXPECT_EQ(c.ends, part.Call(slot::RelationGetReferenceCount, relation));
  }
}
