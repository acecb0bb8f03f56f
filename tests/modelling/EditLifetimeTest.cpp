// What an edit knows ends with it, and no other edit slips in while it lasts.

#include <gtest/gtest.h>

#include <functional>
#include <span>

#include "adaptors/kernel/QORBody.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "api/Places.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/slots/Body.h"
#include "host/slots/CutPaste.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Drag.h"
#include "host/slots/Feature.h"
#include "host/slots/Mapping.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Part.h"
#include "host/slots/Plate.h"
#include "host/slots/Relation.h"
#include "host/slots/Replace.h"
#include "host/slots/Rule.h"
#include "host/slots/Section.h"
#include "host/slots/Shell.h"
#include "host/slots/Taper.h"
#include "interaction/base/HostArrays.h"
#include "modelling/FeatureHosts.h"

using namespace QOR;

namespace {

// The middle of the floor at z = 10 and of the four walls at z = 15, for a pocket 20 by 20 and 10
// deep around (70, 30) in a plate 20 thick.
const std::vector<Vec3> kPocket = {{70, 30, 10}, {60, 30, 15}, {80, 30, 15}, {70, 20, 15}, {70, 40, 15}};

// Counts over the whole session, with what other tests may have left. Only the difference between
// two counts means something.
std::size_t CountBodies() { return VOVERAD019::QORBody::GetSessionMainBodies(kNewestVersion).size(); }

// Stages a linear drag of the top face but does not configure it, so that a test can act before
// the configure, between it and the start, or afterwards. The body is a plain block unless a test
// gives its own.
struct DragOfTop : HostedEdit {
  explicit DragOfTop(int (*make)() = [] { return MakeBlock(); }) : HostedEdit(make) {
    Select(top);
    EXPECT_EQ(ResultTypeSuccess, StageLinear());
  }

  // Checks only the configure. The result of the start is left for the test to read.
  void Start() {
    EXPECT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
  }
  // The height is where the top should be and not how far it moves. From 20, Step(25) makes a
  // block of 100 * 60 * 25 = 150000.
  UpdateStatus Step(double height) {
    const double place[] = {57, 31, height};
    part.Call(slot::OperationStepDragLinear, place);
    return part.Call(slot::OperationUpdate);
  }
};

}  // namespace

// The host wants a boss made anew and does not offer to do it.
TEST(EditLifetime, LeavesNoDemandForTheNextEdit) {
  // The drag is refused because the callbacks it needs are missing. After the abort and the clear
  // that need must be forgotten, or the offset of another body would be refused for the same
  // reason.
  HostedEdit edit([] { return MakePlate({.bosses = {{50, 30, 20, 20, 10}}}); });
  BossHost::MakeFeature(edit.body);
  BossHost::Attach(edit.part, true);
  // Takes away the callbacks for removing and making anew, while the boss still asks for them.
  edit.part.Call(slot::SetRigidProceduralFeatureRemoveRecreateCallbacks, nullptr, nullptr);
  for (const Vec3& place : kBoss) edit.Select(FaceAt(edit.body, place));
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0}));
  StepLinearDrag(edit.part, {5, 0, 0});
  EXPECT_EQ(ResultTypeRigidCallbacksMissing, edit.part.Result());
  edit.part.Call(slot::OperationAbort);
  edit.part.Call(slot::OperationClear);
  const int other = MakeBlock();
  // The same interaction but another body, which has no boss. An offset of 5 brings it from 120000
  // to 150000.
  edit.part.Call(slot::OffsetFaces, Array<int>{TopFace(other)}, Array<double>{5}, 0);
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
  EXPECT_NEAR(150000, Volume(other), 1e-6);
}

// While a drag is staged, the interaction refuses each of these edits, even on bodies the drag
// does not touch. The refusals must change neither those bodies nor the drag.
TEST(EditLifetime, LetsNoOtherEditIn) {
  DragOfTop edit;
  InteractionHandle& part = edit.part;
  const int other = MakeBlock(), third = MakeBlock();
  const auto face = [&](const Vec3& place) { return Array<int>{FaceAt(other, place)}; };
  const Array<int> none;
  const int deleting = part.Call(slot::CreateDeleteFacesOptions), tapering = part.Call(slot::CreateTaperOptions);
  const int cutting = part.Call(slot::CreateCutOptions), shelling = part.Call(slot::CreateShellOptions);
  part.Call(slot::ShellOptionsSetShellType, shelling, ShellTypeInwards);
  // The edits capture the ids by reference and are run twice, once while the drag is only staged
  // and once after its start.
  const struct {
    const char* what;
    std::function<void()> run;
  } edits[] = {
      {"delete faces",
       [&] {
         part.Call(slot::DeleteFaces, face({50, 30, 20}), deleting);
       }},
      {"replace",
       [&] {
         part.Call(slot::ReplaceFaces, face({50, 30, 20}), face({50, 30, 0}), Array<int>{1}, 0);
       }},
      {"taper",
       [&] {
         const Array<Array<int>> feet = {{EdgeAt(other, {100, 30, 0})}};
         part.Call(slot::Taper, face({100, 30, 10}), kUp, 0.1, feet, tapering);
       }},
      {"cut",
       [&] {
         part.Call(slot::Cut, face({50, 30, 20}), 0, cutting);
       }},
      {"shell", [&] { part.Call(slot::Shell, 1.0, other, shelling); }},
      {"plate",
       [&] {
         part.Call(slot::MakePlate, 1, face({50, 30, 20}), face({50, 30, 0}), 20.0, none, 0);
       }},
      {"rejoin",
       [&] {
         part.Call(slot::RejoinBodies, Array<int>{other, third});
       }},
      {"delete body", [&] { part.Call(slot::DeleteBody, third, 0); }},
  };
  const std::string before = Dump(other, DumpWith::Labels);
  for (const bool isStarted : {false, true}) {
    if (isStarted) edit.Start();
    // This name hides the body of the same name inside the loop. The edits still use the body,
    // because they captured it where they were written.
    for (const auto& other : edits) {
      other.run();
      EXPECT_EQ(ResultTypeOperationStaged, part.Result()) << other.what;
    }
  }
  EXPECT_EQ(before, Dump(other, DumpWith::Labels));
  // The drag still works after all the refusals.
  EXPECT_EQ(UpdateStatusModelChanged, edit.Step(25));
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  // Refused in the loop and accepted now, so it was the staged drag that stood in the way.
  part.Call(slot::DeleteBody, third, 0);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
}

// Objects can change until the start. Afterwards the next step would take that back, and only what a snap needs is
// made.
TEST(EditLifetime, KeepsEveryObjectThatTheHostMakes) {
  DragOfTop edit;
  InteractionHandle& part = edit.part;
  const auto refer = [&](const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(edit.body, place), 0); };
  const int left = refer({0, 30, 10}), right = refer({100, 30, 10}), front = refer({50, 0, 10});
  const int other = MakeBlock(), options = part.Call(slot::CreateTaperOptions);
  const int instance = part.Call(slot::CreateInstance, other, Double4x4());
  // Declared before the table, since the last two entries read it when they run. They act on the
  // relation that was made last.
  int relation = 0;
  const struct {
    const char* what;
    std::function<void()> run;
  } changes[] = {
      {"instance", [&] { part.Call(slot::CreateInstance, other, Double4x4()); }},
      {"moved instance", [&] { part.Call(slot::InstanceSetTransform, instance, Double4x4()); }},
      {"rule", [&] { part.Call(slot::CreateRule, RuleTypeDoNotMove, left, nullptr); }},
      {"section", [&] { part.Call(slot::CreateSection, left); }},
      {"options", [&] { part.Call(slot::TaperOptionsSetMaintainShell, options, true); }},
      {"data", [&] { part.Call(slot::ObjectSetApplicationData, instance, 5); }},
      {"identifier", [&] { part.Call(slot::TaggedEntitySetId, instance, 4711); }},
      {"value", [&] { part.Call(slot::RelationSetValue, relation, 101.0); }},
      {"end of a relation", [&] { part.Call(slot::DestroyObject, relation); }},
  };
  // Replaces the relation that the table works on. It is needed again after each full pass that
  // succeeds, because the last entry destroys it.
  const auto relate = [&](int a, int b) {
    relation = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{a, b});
    EXPECT_NE(0, relation) << part.Result();
  };
  const auto change = [&](ResultType expected) {
    for (const auto& c : changes) {
      c.run();
      EXPECT_EQ(expected, part.Result()) << c.what;
    }
  };
  // Staged but not started, the edit lets all the changes through.
  relate(left, right);
  change(ResultTypeSuccess);
  relate(left, right);
  edit.Start();
  // Each round is refused, and the step that follows must work as if nobody had tried.
  for (const double height : {25, 30}) {
    change(ResultTypeOperationStaged);
    EXPECT_EQ(UpdateStatusModelChanged, edit.Step(height));
  }
  // The refused rounds have not destroyed this relation, so it can be used again after the end.
  const int old = relation;
  // Made after the start, as a snap would need it. The host may change and destroy this one,
  // unlike those from before.
  relate(refer({50, 60, 10}), front);
  // Counts on the two changes of a relation standing last in the table. Put new entries before
  // them.
  for (const auto& own : std::span(changes).last(2)) {
    own.run();
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << own.what << " of this moment";
  }
  part.Call(slot::OperationEnd);
  relation = old;
  // The edit has ended but is still staged. That alone does not forbid changes.
  change(ResultTypeSuccess);
}

// The host fills its pocket with the calls of the unit, in the middle of the edit that asks for it.
TEST(EditLifetime, TakesWhatACallbackChanges) {
  // The callbacks are static members of a local struct and can capture nothing, so what they need
  // is kept in static variables that the test fills in.
  static InteractionHandle* part = nullptr;
  static int relation = 0;
  struct Host {
    static FeatureProcedureCallbackStatus Construct(int, int, int, int, Array<int>&, Array<Array<IntegerDoublePair>>&) {
      part->Call(slot::DestroyObject, relation);  // the configure knows it already
      return {};
    }
    static FeatureProcedureCallbackStatus Remove(int, int feature, int, int, int, int) {
      std::vector<int> faces;
      VOVERAD019::KYMUtils::AskSingleFeatureTopols(feature, faces);
      const int options = part->Call(slot::CreateDeleteFacesOptions);
      // Another edit in the same interaction, which would be refused from outside. It is let in
      // here because the running edit has asked for the pocket to be removed.
      part->Call(slot::DeleteFaces, VOVERAD019::ToHost(faces), options);
      // Gives 0 when the faces were deleted and 1 when not, so a failure in here is passed on to
      // the edit.
      return FeatureProcedureCallbackStatus(part->Result() != ResultTypeSuccess);
    }
  };
  DragOfTop edit([] { return MakePlate({.pockets = {{70, 30, 20, 20, 10}}}); });
  part = &edit.part;
  MakeFeature(edit.body, KYM::FeatureType::Complex, kPocket, {{5, 5, 20}});
  part->Call(slot::SetComplexProceduralFeatureCallbacks, Host::Remove, PocketHost::Recreate, nullptr, Host::Construct);
  const auto refer = [&](const Vec3& place) { return part->Call(slot::CreateReference, FaceAt(edit.body, place), 0); };
  relation = part->Call(slot::CreateRelation, RelationTypeParallel, Array<int>{refer({5, 5, 20}), refer({5, 5, 0})});
  edit.Start();
  EXPECT_EQ(ResultTypeSuccess, part->Result());
  EXPECT_EQ(UpdateStatusModelChanged, edit.Step(25));
  // The full block up to 25. With the pocket still in it the volume would be smaller.
  EXPECT_NEAR(150000, Volume(edit.body), 1e-6);
  // The relation that was destroyed during the configure must not come back with the step.
  EXPECT_EQ(0, part->Call(slot::GetRelationCount));
}

// The host also fills the pocket of another interaction's plate.
TEST(EditLifetime, LetsACallbackChangeAnotherPart) {
  // A callback of one edit changes a part that belongs to another interaction. Nothing is staged
  // there, so the call goes through as an edit of its own.
  static InteractionHandle* other = nullptr;
  static int plate = 0;
  struct Host {
    static FeatureProcedureCallbackStatus Remove(int a, int feature, int b, int c, int d, int e) {
      Array<int> faces;
      for (const Vec3& place : kPocket) faces.Add(FaceAt(plate, place));
      other->Call(slot::DeleteFaces, faces, other->Call(slot::CreateDeleteFacesOptions));
      EXPECT_EQ(ResultTypeSuccess, other->Result());
      // The pocket that the drag asks about still has to be removed, and this does it in the usual
      // way.
      return PocketHost::Remove(a, feature, b, c, d, e);
    }
  };
  DragOfTop edit([] { return MakePlate({.pockets = {{70, 30, 20, 20, 10}}}); });
  MakeFeature(edit.body, KYM::FeatureType::Complex, kPocket, {{5, 5, 20}});
  edit.part.Call(slot::SetComplexProceduralFeatureCallbacks, Host::Remove, PocketHost::Recreate, nullptr, nullptr);
  InteractionHandle own = edit.host.CreateInteraction();
  other = &own;
  plate = MakePlate({.pockets = {{70, 30, 20, 20, 10}}});
  const int floor = own.Call(slot::CreateReference, FaceAt(plate, kPocket.front()), 0);
  edit.Start();
  EXPECT_EQ(UpdateStatusModelChanged, edit.Step(25));
  // The reference stood on the floor of the pocket, which the callback deleted. Its interaction
  // has to notice, although the change came in the middle of an edit elsewhere.
  EXPECT_EQ(ObjectTypeUnknown, own.Call(slot::GetObjectType, floor)) << "it goes with its face";
}

// A staged edit that was configured is started before it moves; the step is forgotten.
TEST(EditLifetime, HasStepsOnlyAfterItsStart) {
  // The direct step can also drive an edit that was staged, but not before its start.
  DragOfTop edit;
  InteractionHandle& part = edit.part;
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  const double place[] = {57, 31, 25};
  part.Call(slot::DragLinearStep, place);
  EXPECT_EQ(ResultTypeNotStarted, part.Result());
  part.Call(slot::OperationStart);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  // The update had no step to apply. Had the refused one been kept, the volume would be 150000
  // here already.
  EXPECT_NEAR(120000, Volume(edit.body), 1e-6);
  // The same step again, now after the start. It updates by itself and raises the top to 25.
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::DragLinearStep, place));
  EXPECT_NEAR(150000, Volume(edit.body), 1e-6);
  for (const auto& leave : {slot::OperationEnd, slot::OperationClear}) {
    part.Call(leave);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
  }
  // With the edit ended and cleared, the interaction gives out a mark again.
  EXPECT_NE(0, part.Call(slot::CreateMark));
}

// A face may not be bound late while an edit moves it. Afterwards it may.
TEST(EditLifetime, FreesItsFaces) {
  // The side face is dragged first, then offered as a late binding from a callback. If the drag
  // kept its hold on the face after the clear, the entry would be refused.
  static InteractionHandle* part = nullptr;
  static int side = 0;
  static ResultType bound{};
  struct Host {
    static FeatureProcedureCallbackStatus Remove(int, int, int, int, int lateBindings, int) {
      // The result is kept in a static variable, because the test can read it only after the call
      // that led here has returned.
      part->Call(slot::MappingDataAddEntry, lateBindings, 0, side);
      bound = part->Result();
      return {};
    }
  };
  HostedEdit edit([] { return MakePlate({.pockets = {{70, 30, 20, 20, 10}}}); });
  part = &edit.part;
  side = FaceAt(edit.body, {0, 30, 10});
  const int pocket = MakeFeature(edit.body, KYM::FeatureType::Complex, kPocket, {{5, 5, 20}});
  edit.Select(side);
  ASSERT_TRUE(StartLinearDrag(edit.part, {1, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(edit.part, {-5, 0, 0}));
  part->Call(slot::OperationEnd);
  part->Call(slot::OperationClear);
  part->Call(slot::SetComplexProceduralFeatureCallbacks, Host::Remove, PocketHost::Recreate, nullptr, nullptr);
  // Asks for the pocket to be worked on with no drag staged, which brings the callback into play.
  part->Call(slot::EditProceduralFeature, pocket);
  EXPECT_EQ(ResultTypeSuccess, bound);
}

// The solver has looked at the new faces on sheets.
TEST(EditLifetime, LeavesNoSheetOfAConfigure) {
  // The configure may make sheets of its own, and the reset has to remove them all.
  const struct {
    const char* what;
    std::function<void(HostedEdit&)> stage;
  } edits[] = {
      {"taper",
       [](HostedEdit& edit) {
         edit.part.Call(slot::OperationSetTaper, Array<int>{FaceAt(edit.body, {100, 30, 10})},
                        Array<Array<int>>{{EdgeAt(edit.body, {100, 30, 0})}}, Array<double>{0.1}, kUp,
                        edit.part.Call(slot::CreateTaperOptions));
       }},
      {"create offset",
       [](HostedEdit& edit) {
         edit.part.Call(slot::OperationSetCreateOffset, Array<Array<int>>{{edit.top}},
                        Array<Array<int>>{{FaceAt(edit.body, {50, 30, 0})}}, Array<double>{-24}, 0);
       }},
  };
  for (const auto& c : edits) {
    HostedEdit edit;
    // A relation makes the configure ask where the faces will be.
    const auto refer = [&](const Vec3& place) {
      return edit.part.Call(slot::CreateReference, FaceAt(edit.body, place), 0);
    };
    for (const Vec3& place : {Vec3{100, 30, 10}, {50, 30, 20}}) {
      edit.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{refer(place), refer({50, 0, 10})});
    }
    // Taken after the body and the relations are made and before the staging, and anew for each
    // case.
    const std::size_t bodies = CountBodies();
    c.stage(edit);
    EXPECT_TRUE(edit.part.Call(slot::OperationConfigure)) << c.what << edit.part.Result();
    // Makes sure that sheets were made at all. Otherwise the equal count after the reset would
    // prove nothing.
    EXPECT_LT(bodies, CountBodies()) << c.what;
    edit.part.Call(slot::OperationResetConfigure);
    EXPECT_EQ(bodies, CountBodies()) << c.what;
  }
}
