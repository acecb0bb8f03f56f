// Whatever way a host leaves an edit, either it is done or it has never happened.

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "api/Places.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/StaticData.h"
#include "host/slots/Blend.h"
#include "host/slots/Debug.h"
#include "host/slots/Drag.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/Taper.h"
#include "host/slots/Tracking.h"
#include "kernel/bx.h"
#include "modelling/FeatureHosts.h"

using namespace QOR;
using VOVERAD019::BXUtils;
using VOVERAD019::Dir;

namespace {

// The middle of the top at z = 30, then the middles of the four walls at z = 25, of the boss that
// stands on the 20 thick plate around (150, 30). The walls lie 10 from that centre, so a change to
// the boss in MakePart must be repeated here.
const std::vector<Vec3> kSecondBoss = {{150, 30, 30}, {140, 30, 25}, {160, 30, 25}, {150, 20, 25}, {150, 40, 25}};

// The first boss is a rigid feature, the pocket a complex one. The second boss is dragged into it.
int MakePart() {
  // Three holes stand 25 apart at x = 30, 55 and 80 and become a pattern later. The fourth at x =
  // 170 stays out of it and carries the radius relation. The pocket spans x from 100 to 120, just
  // left of the second boss.
  const int body = MakePlate({.x = 200,
                              .y = 100,
                              .holes = {{30, 80, 5}, {55, 80, 5}, {80, 80, 5}, {170, 80, 5}},
                              .pockets = {{110, 30, 20, 20, 10}},
                              .bosses = {{50, 30, 20, 20, 10}, {150, 30, 20, 20, 10}}});
  // The long edge at the back of the top gets a blend of radius 3, which the blend edits change.
  EXPECT_TRUE(RoundEdges(body, {{100, 100, 20}}, 3));
  return body;
}

// One part for many runs. The face ids below are found by member initialisers, after the base has
// built the body and before the constructor's own statements, so these can already use them. The
// ids are taken once. Running an edit again after a roll back works only because the roll brings
// the same faces back under the same ids, and Describe would show it if it did not.
struct EditedPart : HostedEdit {
  EditedPart() : HostedEdit(MakePart) {
    // The floor of the pocket at z = 10 and its four walls, together with a point on the top face
    // of the plate.
    MakeFeature(body, KYM::FeatureType::Complex,
                {{110, 30, 10}, {100, 30, 15}, {120, 30, 15}, {110, 20, 15}, {110, 40, 15}}, {{5, 5, 20}});
    EXPECT_NE(0, BossHost::MakeFeature(body));
    PocketHost::Attach(part);
    BossHost::Attach(part, false);
    // The block is made while a new, empty partition is the current one, so it does not share one
    // with the edited body. Describe covers both, and an edit that disturbed the block would show
    // there.
    const VOVERAD019::CurrentPartitionSwitch own(BXUtils().PartitionCreateEmpty());
    other = MakeBlock();
    Refer(other, {50, 30, 20});
    // From the top of the second boss at 30 to the top of the plate at 20, so the value starts at
    // 10.
    distance = Relate(RelationTypeDistance, {{150, 30, 30}, {5, 5, 20}});
    // The wall of the fourth hole, 170 + 5 = 175. The edits of a relation value drive this radius
    // from 5.
    radius = Relate(RelationTypeRadius, {{175, 80, 10}});
    Relate(RelationTypeParallel, {{100, 0, 10}, {100, 100, 10}});
    part.Call(slot::CreateReference, fillet, 0);
    for (const Vec3& place : kSecondBoss) boss.push_back(Refer(body, place));
    // The right side of the plate does two jobs: it gives the pattern its direction, and the
    // "linear" edit drags it.
    direction = Refer(body, {200, 50, 10});
    // One inner array for each hole of the row, each with a single wall, in the order in which
    // they stand.
    Array<Array<int>> walls;
    for (const double x : {35, 60, 85}) walls.Add({Refer(body, {x, 80, 10})});
    pattern = part.Call(slot::CreateRectangularPattern, walls, 3, 1, 25.0, 0.0, direction, 0);
    EXPECT_NE(0, pattern) << part.Result();
    part.Call(slot::FacePatternSetSpacingBehaviour, pattern, FacePatternSpacingBehaviourTypeChange);
    // Comes last, so that the calls that set the part up are over before tracking is asked for.
    part.TrackNextCalls(true);
  }

  // Makes a new reference at each call, even for a face that has one. Describe lists the
  // references, so tests should make theirs before they take the text to compare with.
  int Refer(int to, const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(to, place), 0); }
  int Relate(RelationType type, const std::vector<Vec3>& places) {
    Array<int> references;
    for (const Vec3& place : places) references.Add(Refer(body, place));
    return part.Call(slot::CreateRelation, type, references);
  }
  // All that an edit can change, as a text.
  std::string Describe() {
    // Two texts are equal only if the bodies, the relation values and the references agree, ids
    // and order included. That is stricter than the same shape: a face that came back under a new
    // id would count as a difference.
    std::string text = Dump(body, DumpWith::Labels) + Dump(other, DumpWith::Labels);
    for (int i = 0; i < part.Call(slot::GetRelationCount); ++i) {
      text += std::to_string(part.Call(slot::RelationGetValue, part.Call(slot::GetRelation, i))) + '\n';
    }
    Array<int> references;
    part.Call(slot::GetObjectsOfType, ObjectTypeReference, &references);
    for (const int reference : references) {
      // A reference can still name an entity that is gone. The number alone would look unchanged,
      // so the text also says when the entity is dead.
      const int entity = part.Call(slot::ReferenceGetEntity, reference);
      text += std::to_string(entity) + (BXUtils().EntityIsValid(entity) ? "\n" : " dead\n");
    }
    return text;
  }

  // How many records of the last call the host can read.
  int CountTold() {
    // The reads below are calls of the part as well. The records are held while they run, so that
    // they count what the call before them left, and let go again at the end.
    part.KeepTrackingData(true);
    Array<FeatureTracking> features;
    part.Call(slot::GetFeatureTracking, features);
    int count = features.GetSize();
    for (const auto& list : {slot::TrackingGetBrentaMapData, slot::TrackingGetBrentaLabelData, slot::TrackingGetQORData,
                             slot::TrackingGetQORUpdateData}) {
      // With nowhere to write, each list still returns its length, which is enough here.
      count += part.Call(list, nullptr);
    }
    part.KeepTrackingData(false);
    return count;
  }

  // The blend of radius 3 has its axis at y = 97, z = 17. The point half way round it is 3 *
  // sqrt(0.5), about 2.12, further on both ways: (100, 99.12, 19.12).
  const int fillet = FaceAt(body, {100, 97 + 3 * std::sqrt(0.5), 17 + 3 * std::sqrt(0.5)});
  // The right side at x = 200, the back at y = 100, and the bottom edge of the back, about which
  // the taper turns it.
  const int side = FaceAt(body, {200, 50, 10}), back = FaceAt(body, {100, 100, 10}), foot = EdgeAt(body, {100, 100, 0});
  const int hole = FaceAt(body, {35, 80, 10});
  // Leans a little: over the height of the plate y runs from 102 at z = 0 to 101 at z = 20. It
  // stays just behind the back face at y = 100, so the plate can grow to meet it.
  const int farPlane = BXUtils().PlaneCreate({0, 102, 0}, Dir(0, 1, 0.05));
  // The same lean, but y runs from -10 to -11, in front of the front face at y = 0. If the back
  // moved there, the plate would have nothing left between the two.
  const int lostPlane = BXUtils().PlaneCreate({0, -10, 0}, Dir(0, 1, 0.05));
  std::vector<int> boss;  // references
  int other = 0, distance = 0, radius = 0, pattern = 0, direction = 0;
};

using Step = std::function<UpdateStatus(EditedPart&, bool isGood)>;

// After a step, unless that was refused.
UpdateStatus Update(EditedPart& subject) {
  // The result is that of the call before, a step or the start. Going on to the update would
  // overwrite it, and the caller could no longer read why the step was refused.
  if (subject.part.Result()) return UpdateStatusFailed;
  const UpdateStatus status = subject.part.Call(slot::OperationUpdate);
  // An update that reports itself aborted must not leave records either, or the host would follow
  // a change that the model does not have.
  EXPECT_TRUE(subject.part.Result() != ResultTypeAborted || subject.CountTold() == 0) << "nothing has happened";
  return status;
}

// No part of the edit: a call that has failed is repeated.
void Select(EditedPart& subject, const std::vector<int>& references) {
  // With a face missing the edit would still run, but as another edit than the one whose outcome
  // the tests have noted. The second try keeps the selection whole when a single call fails.
  for (const int reference : references) {
    subject.part.Call(slot::AddSelectedReference, reference);
    if (subject.part.Result()) subject.part.Call(slot::AddSelectedReference, reference);
  }
}

// The shift stands in the last column of the y row. The other entries stay as Double4x4 makes
// them.
Double4x4 MovedAlongY(double way) {
  Double4x4 matrix;
  matrix.m[1][3] = way;
  return matrix;
}

// Each with a value that the model takes and one that it does not.
const struct Edit {
  const char* what;
  // The flag matters here only where staging already fixes the value, as for "taper" and
  // "replace". The others ignore it and take their value in the step.
  std::function<void(EditedPart&, bool isGood)> begin;  // none for an edit in one call
  // Returns UpdateStatusModelChanged when the edit is done. It may run twice within one edit,
  // first good and then bad, so each value counts from the start of the edit and not from the last
  // step.
  Step step;
  // This member and begin tell three kinds apart: begin alone is staged, begin with end is a
  // direct drag, and neither is a single call. Start, End and IsStaged branch on nothing else, so
  // a new entry gets its handling from which of them it fills in.
  std::function<void(EditedPart&)> end = nullptr;  // of a direct drag; the others are staged
} edits[] = {
    {"linear",
     [](EditedPart& subject, bool) {
       Select(subject, {subject.direction});
       subject.part.Call(slot::OperationSetDragLinear, kOrigin, kAlongX, kOrigin);
     },
     [](EditedPart& subject, bool isGood) {
       // The side goes from x = 200 to 205, or to -50, which is past the left side at 0.
       const double position[] = {isGood ? 5.0 : -250.0, 0, 0};
       subject.part.Call(slot::OperationStepDragLinear, position);
       return Update(subject);
     }},
    {"planar",
     [](EditedPart& subject, bool) {
       Select(subject, subject.boss);
       subject.part.Call(slot::OperationSetDragPlanar, kOrigin, kUp, kOrigin);
     },
     [](EditedPart& subject, bool isGood) {
       // The boss goes from x = 150 to 120 and then spans 110 to 130, over the pocket that ends at
       // 120. With 300 it would stand at 450, far off the plate.
       const double position[] = {isGood ? -30.0 : 300.0, 0, 0};
       subject.part.Call(slot::OperationStepDragPlanar, position);
       return Update(subject);
     }},
    {"turned",
     [](EditedPart& subject, bool) {
       Select(subject, subject.boss);
       subject.part.Call(slot::OperationSetDragRotate, kOrigin, kUp);
     },
     [](EditedPart& subject, bool isGood) {
       // About the origin, 0.1 radian takes the centre of the boss from (150, 30) to about (146,
       // 45), still on the plate. With 1.5 it comes to about (-19, 152), off it.
       subject.part.Call(slot::OperationStepDragRotate, isGood ? 0.1 : 1.5);
       return Update(subject);
     }},
    {"free",
     [](EditedPart& subject, bool) {
       Select(subject, subject.boss);
       subject.part.Call(slot::OperationSetDragByTransform);
     },
     [](EditedPart& subject, bool isGood) {
       // A shift by 10 leaves the boss between y = 30 and 50. One by 300 takes it off the plate,
       // which ends at 100.
       subject.part.Call(slot::OperationStepDragByTransform, MovedAlongY(isGood ? 10 : 300).m);
       return Update(subject);
     }},
    {"relation value",
     [](EditedPart& subject, bool) { subject.part.Call(slot::OperationSetDragRelationValue, subject.radius); },
     [](EditedPart& subject, bool isGood) {
       // The hole has its centre 20 from the back and 30 from the right side. Radius 6 fits, 40
       // would cut through both.
       subject.part.Call(slot::OperationStepDragRelationValue, subject.radius, isGood ? 6.0 : 40.0);
       return Update(subject);
     }},
    {"blend radius",
     [](EditedPart& subject, bool) {
       subject.part.Call(slot::OperationSetDragBlendRadius, Array<int>{subject.fillet});
     },
     [](EditedPart& subject, bool isGood) {
       // Radius 4 fits the edge. A radius of 40 is twice the thickness of the plate.
       subject.part.Call(slot::OperationStepDragBlendRadius, isGood ? 4.0 : 40.0);
       return Update(subject);
     }},
    {"offset",
     [](EditedPart& subject, bool) {
       subject.part.Call(slot::OperationSetDragOffsetValues, Array<int>{subject.side}, 0);
     },
     [](EditedPart& subject, bool isGood) {
       // The same two targets for the right side as in "linear": x = 205 or -50.
       Array<double> offsets = {isGood ? 5.0 : -250.0};
       subject.part.Call(slot::OperationStepDragOffsetValues, offsets);
       return Update(subject);
     }},
    {"taper",
     [](EditedPart& subject, bool isGood) {
       // The angle is fixed at staging, so the step has only to update. 0.05 radian moves the
       // upper end of the 20 high face by about 1, while -1.6 is more than a quarter turn, about
       // 1.571.
       subject.part.Call(slot::OperationSetTaper, Array<int>{subject.back}, Array<Array<int>>{{subject.foot}},
                         Array<double>{isGood ? 0.05 : -1.6}, kUp, subject.part.Call(slot::CreateTaperOptions));
     },
     [](EditedPart& subject, bool) { return Update(subject); }},
    {"replace",
     [](EditedPart& subject, bool isGood) {
       // Staged with its target, like the taper, so the choice of plane decides whether the step
       // can succeed.
       const int plane = isGood ? subject.farPlane : subject.lostPlane;
       subject.part.Call(slot::OperationSetReplace, Array<int>{subject.back}, Array<int>{plane}, Array<int>{1}, 0);
     },
     [](EditedPart& subject, bool) { return Update(subject); }},
    {"radiate",
     [](EditedPart& subject, bool) {
       RadiateGroup hole;
       hole.SetEntities({subject.hole});
       // The axis stands upright at (60, 50), and the hole at (30, 80) lies about 42 from it.
       subject.part.Call(slot::OperationSetDragRadiateValues, Array<RadiateGroup>{hole}, Position{60, 50, 0},
                         Direction{0, 0, 1}, 0);
     },
     [](EditedPart& subject, bool isGood) {
       RadiateMotion motion;
       // Moved outwards by 2 the hole comes to about (28.6, 81.4). By 200 it would come to about
       // (-111, 221), outside the plate.
       motion.SetRadialDisplacement(isGood ? 2 : 200);
       subject.part.Call(slot::OperationStepDragRadiateValues, Array<RadiateMotion>{motion});
       return Update(subject);
     }},
    {"spacing",
     [](EditedPart& subject, bool) {
       subject.part.Call(slot::OperationSetDragRectangularFacePatternXSpacing, subject.pattern);
     },
     [](EditedPart& subject, bool isGood) {
       // The holes are 10 wide and 25 apart. At 20 there is still 10 between them, at 7 they would
       // run into each other.
       subject.part.Call(slot::OperationStepDragRectangularFacePatternXSpacing, subject.pattern, isGood ? 20.0 : 7.0);
       return Update(subject);
     }},
    {"direct linear",
     [](EditedPart& subject, bool) {
       Select(subject, subject.boss);
       subject.part.Call(slot::DragLinearStart, kOrigin, kAlongX, kOrigin);
     },
     [](EditedPart& subject, bool isGood) {
       // The same two places for the boss as in "planar". A direct step also updates, so its
       // status is returned as it is and Update is not needed.
       const double position[] = {isGood ? -30.0 : 300.0, 0, 0};
       return subject.part.Call(slot::DragLinearStep, position);
     },
     [](EditedPart& subject) { subject.part.Call(slot::DragLinearEnd); }},
    {"direct relation value",
     [](EditedPart& subject, bool) { subject.part.Call(slot::DragRelationValueStart, subject.radius); },
     [](EditedPart& subject, bool isGood) { return subject.part.Call(slot::DragRelationValue, isGood ? 6.0 : 40.0); },
     [](EditedPart& subject) { subject.part.Call(slot::DragRelationValueEnd); }},
    {"offset in one call", nullptr,
     [](EditedPart& subject, bool isGood) {
       // There is nothing to start or end, so a refusal stays the last result of the part. The
       // first test allows for that.
       return subject.part.Call(slot::OffsetFaces, Array<int>{subject.side}, Array<double>{isGood ? 5.0 : -250.0}, 0);
     }},
    {"blend radius in one call", nullptr,
     [](EditedPart& subject, bool isGood) {
       return subject.part.Call(slot::EditBlendRadius, Array<int>{subject.fillet}, isGood ? 4.0 : 40.0);
     }},
    {"spacing in one call", nullptr,
     [](EditedPart& subject, bool isGood) {
       return subject.part.Call(slot::RectangularPatternEditXSpacing, subject.pattern, isGood ? 20.0 : 7.0);
     }},
};

// Brings an edit to the point where its step may run. False means that a staged edit was not
// configured or not started. Direct drags and single calls report true here, and a failure in them
// shows up in the step.
bool Start(EditedPart& subject, const Edit& edit, bool isGood) {
  if (edit.begin) edit.begin(subject, isGood);
  if (!edit.begin || edit.end) return true;
  // The start needs a configure that worked, so there is no point in going on without one.
  if (!subject.part.Call(slot::OperationConfigure)) return false;
  subject.part.Call(slot::OperationStart);
  return subject.part.Result() == ResultTypeSuccess;
}

// When the kernel cannot go back, the edit is still there, and the host tries again.
void End(EditedPart& subject, const Edit& edit) {
  // An edit in one call is over when the call returns, so there is nothing to leave.
  if (!edit.begin) return;
  const auto end = [&] { edit.end ? edit.end(subject) : subject.part.Call(slot::OperationEnd); };
  end();
  // One more try is enough where a single kernel call was made to fail. The second call then has
  // to finish what the first could not.
  if (subject.part.Result()) end();
  if (edit.end) return;
  // The updates have told the host what changed. The end of a staged edit adds no records.
  EXPECT_EQ(0, subject.CountTold());
  // An ended edit is still staged, and other edits are refused until it is cleared. A direct drag
  // has returned before this.
  subject.part.Call(slot::OperationClear);
}

using Exit = std::function<void(EditedPart&, const Edit&)>;

// Only these have a configure, a start and an abort, which some of the exits need.
bool IsStaged(const Edit& edit) { return edit.begin && !edit.end; }

// A step that is done, one that is refused, and the end.
void EndAfterRefusal(EditedPart& subject, const Edit& edit) {
  // A bad value must not stop the configure or the start, it has to be found by the step. The
  // assertion leaves this function only, so a caller that changed a mode still sets it back.
  ASSERT_TRUE(Start(subject, edit, false)) << subject.part.Result();
  // The status is not checked, because "taper" and "replace" were staged with their bad value and
  // refuse this step too. An edit in one call is left out: it would be done for good, and the
  // comparison with the untouched model would fail.
  if (edit.begin) edit.step(subject, true);
  EXPECT_NE(UpdateStatusModelChanged, edit.step(subject, false));
  // With automatic recovery the refused state may stay in the model until the end, and then the
  // host may be told of it. With the other method a refused step must leave no records.
  const bool isLeftStanding = subject.part.Call(slot::GetUpdateMethod) == UpdateMethodAutomaticRecovery;
  EXPECT_TRUE(isLeftStanding || subject.CountTold() == 0);
  End(subject, edit);
}

// None of these leaves the edit done, even where a good step has gone before. With "linear" the
// side goes to 205, the next step is refused, and after the end it is back at 200. Hence the test
// compares each of them with the text from before the edit.
const struct {
  const char* what;
  Exit leave;
  // True for exits that call the configure or the abort themselves.
  bool isForStaged = false;
} exits[] = {
    {"refused step, end", EndAfterRefusal},
    {"refused step that was left standing, end",
     [](EditedPart& subject, const Edit& edit) {
       subject.part.Call(slot::SetUpdateMethod, UpdateMethodAutomaticRecovery);
       EndAfterRefusal(subject, edit);
       // Set back at once, because the test runs the whole edit again after each exit and expects
       // the outcome it noted without recovery.
       subject.part.Call(slot::SetUpdateMethod, UpdateMethodFaceChange);
     }},
    {"refused step that was shown, end",
     [](EditedPart& subject, const Edit& edit) {
       // Here the refused state is shown to the host. The end has to take it out of the model
       // again.
       subject.part.Call(slot::SetPreviewMode, PreviewModeFailureOnly);
       EndAfterRefusal(subject, edit);
       subject.part.Call(slot::SetPreviewMode, PreviewModeOff);
     }},
    {"preview, end",
     [](EditedPart& subject, const Edit& edit) {
       // With a preview even a step that succeeds is only shown, so the end goes back to the model
       // from before.
       subject.part.Call(slot::SetPreviewMode, PreviewModeAlways);
       ASSERT_TRUE(Start(subject, edit, true));
       edit.step(subject, true);
       End(subject, edit);
       subject.part.Call(slot::SetPreviewMode, PreviewModeOff);
     }},
    {"abort",
     [](EditedPart& subject, const Edit& edit) {
       ASSERT_TRUE(Start(subject, edit, true));
       EXPECT_EQ(UpdateStatusModelChanged, edit.step(subject, true));
       // The abort takes back a step that was done. The edit is staged even then, so the clear is
       // still needed.
       subject.part.Call(slot::OperationAbort);
       EXPECT_EQ(ResultTypeSuccess, subject.part.Result());
       subject.part.Call(slot::OperationClear);
     },
     true},
    {"clear after a configure",
     [](EditedPart& subject, const Edit& edit) {
       // Calls begin itself, because Start would go on to start the edit, and this exit is about
       // one that never was.
       edit.begin(subject, true);
       EXPECT_TRUE(subject.part.Call(slot::OperationConfigure));
       subject.part.Call(slot::OperationClear);
     },
     true},
    {"reset",
     [](EditedPart& subject, const Edit& edit) {
       edit.begin(subject, true);
       // A second configure must be accepted on top of the first, and the one reset below must
       // undo both.
       for (int i = 0; i < 2; ++i) EXPECT_TRUE(subject.part.Call(slot::OperationConfigure));
       subject.part.Call(slot::OperationResetConfigure);
       EXPECT_EQ(ResultTypeSuccess, subject.part.Result());
       subject.part.Call(slot::OperationClear);
     },
     true},
};

// The whole edit. True when its step says that the model has changed.
bool RunEdit(EditedPart& subject, const Edit& edit) {
  // The step runs only after a start that worked.
  const bool isDone = Start(subject, edit, true) && edit.step(subject, true) == UpdateStatusModelChanged;
  // Runs whether or not the edit was started or done, so that a run which broke off leaves nothing
  // staged for the next one.
  End(subject, edit);
  // For a staged edit this comes after the clear in End, and so clears again if that one failed.
  // The other kinds have had no clear so far.
  subject.part.Call(slot::OperationClear);
  return isDone;
}

}  // namespace

// Each edit gets a new part. It is run once to learn what the model looks like afterwards and
// rolled back. Then each exit starts from that same state, must leave it as it was, and must not
// keep the edit from giving the same outcome as the first time.
TEST(EditExits, LeaveTheModelAsItWasOrTheEditDone) {
  for (const Edit& edit : edits) {
    SCOPED_TRACE(edit.what);
    EditedPart subject;
    const std::string before = subject.Describe();
    const int mark = subject.part.Call(slot::CreateMark);
    EXPECT_TRUE(RunEdit(subject, edit)) << subject.part.Result();
    const std::string after = subject.Describe();
    // Without a difference the comparisons below would prove nothing.
    EXPECT_TRUE(before != after);
    // Rolls back and reports whether that brought the first text back, so each use is a check as
    // well.
    const auto goBack = [&] {
      subject.part.Call(slot::RollToMark, mark);
      return before == subject.Describe();
    };
    EXPECT_TRUE(goBack());

    for (const auto& exit : exits) {
      if (exit.isForStaged && !IsStaged(edit)) continue;
      SCOPED_TRACE(exit.what);
      exit.leave(subject, edit);
      // An edit in one call has no end that could succeed after the refusal, so its last result
      // may be the refusal itself.
      EXPECT_TRUE(!edit.begin || subject.part.Result() == ResultTypeSuccess) << subject.part.Result();
      EXPECT_EQ(before, subject.Describe());
      // An exit may look right and still leave something staged or a mode changed. Running the
      // edit again brings that to light.
      EXPECT_TRUE(RunEdit(subject, edit) && after == subject.Describe()) << "works afterwards";
      EXPECT_TRUE(goBack());
    }
  }
}

// A reset goes back to the moment before the configure and takes along relations that were made
// after it. One made before the configure stays, and so does the staging that belongs to it.
TEST(EditExits, TakeAlongWhatWasMadeSince) {
  HostedEdit edit([] { return MakePlate({.bosses = {{30, 30, 20, 20, 10}}}); });
  InteractionHandle& part = edit.part;
  const auto relate = [&](const Vec3& a, const Vec3& b) {
    const auto refer = [&](const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(edit.body, place), 0); };
    return part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{refer(a), refer(b)});
  };
  // From the top at 20 to the bottom at 0, so 20 at first.
  const int thickness = relate({90, 50, 20}, {90, 50, 0});
  part.Call(slot::OperationSetDragRelationValue, thickness);
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  const int length = relate({0, 30, 10}, {100, 30, 10});
  // Stages a relation that the reset is about to remove. The reset must drop it from the staged
  // edit too, while the thickness stays staged.
  part.Call(slot::OperationSetDragRelationValue, length);
  part.Call(slot::OperationResetConfigure);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  // The relation is gone, so asking for its value fails.
  part.Call(slot::RelationGetValue, length);
  EXPECT_EQ(ResultTypeFailed, part.Result());

  // What is left staged works, and what is made after an abort outlives a reset of the next configure.
  const auto start = [&] {
    EXPECT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, thickness, 25.0);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  };
  start();
  part.Call(slot::OperationAbort);
  // Made while the edit is staged but not configured. The next configure starts after it, so the
  // reset leaves it alone and its value is still 100.
  const int later = relate({0, 30, 10}, {100, 30, 10});
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationResetConfigure);
  EXPECT_EQ(100, part.Call(slot::RelationGetValue, later));
  // The abort and the reset have left the staging in place, so the edit starts once more without
  // being staged again.
  start();
  EXPECT_EQ(25, part.Call(slot::RelationGetValue, thickness));
}

// The edit stays as it is, and the next try works.
TEST(EditExits, AreRefusedWhereTheKernelCannotGoBack) {
  // Kernel calls are made to fail by name: first the one that sets a mark, so that the edit cannot
  // start, then the one that returns to a mark, so that it cannot be left. Each failure is bound
  // to a scope, and the same call is made again once that scope is over.
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const std::string before = Dump(edit.body);
  edit.Select(edit.top);
  ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  {
    const FailingCall failure("BX_PARTITION_make_pmark_2", 1, BX::Error::NoMemory);
    part.Call(slot::OperationStart);
    EXPECT_EQ(ResultTypeFailed, part.Result());
    // Without its mark the edit would have no way back, so it must not count as started.
    EXPECT_FALSE(part.Call(slot::OperationGetStarted));
  }
  part.Call(slot::OperationStart);
  // With a preview the end has to go back as the abort does, so the same kernel failure stops
  // both.
  part.Call(slot::SetPreviewMode, PreviewModeAlways);
  const double place[] = {57, 31, 25};
  // The first pass leaves the edit started, which is why the second can step again without a new
  // start.
  for (const auto& leave : {slot::OperationAbort, slot::OperationEnd}) {
    part.Call(slot::OperationStepDragLinear, place);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    // Made after the update, so that the failure is kept for the call that leaves.
    const FailingCall failure("BX_PMARK_goto_2", 1, BX::Error::NoMemory);
    part.Call(leave);
    EXPECT_EQ(ResultTypeFailed, part.Result());
    EXPECT_TRUE(part.Call(slot::OperationGetStarted));
  }
  part.Call(slot::OperationEnd);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  // The end went through this time and took the preview away, so the body is the one from before.
  EXPECT_EQ(before, Dump(edit.body));
}

// The offset is staged once and run twice, with no clear in between. Only the first run has a
// step.
TEST(EditExits, BeginTheNextEditWhereTheLastOneEnded) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  part.Call(slot::OperationSetDragOffsetValues, Array<int>{edit.top}, 0);
  for (const bool isStepped : {true, false}) {
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    Array<double> offsets = {5};
    if (isStepped) part.Call(slot::OperationStepDragOffsetValues, offsets);
    part.Call(slot::OperationUpdate);
    part.Call(slot::OperationEnd);
    // The block is 100 by 60 by 20, and the offset of 5 makes 100 * 60 * 25 = 150000. The second
    // run must neither add another 5, which would give 180000, nor take the first back, which
    // would give 120000.
    EXPECT_NEAR(150000, Volume(edit.body), 1e-6);
  }

  part.Call(slot::OperationClear);
  // The clear has left nothing selected, so this drag has nothing to move. Its steps must go on
  // saying so, the second as well as the first.
  part.Call(slot::DragLinearStart, kOrigin, kUp, kOrigin);
  for (int i = 0; i < 2; ++i) {
    part.Call(slot::DragLinearStep, kUp);
    EXPECT_EQ(ResultTypeNothingSelected, part.Result()) << i;
  }
}

// The boss cannot leave its plate, so the update before the snap stands, and counts. It has taken a pocket away.
TEST(EditExits, LeaveTheUpdateBeforeARefusedSnap) {
  // The plate holds 120000. The pocket takes 4000 away and the boss adds 4000.
  HostedEdit edit([] { return MakePlate({.pockets = {{70, 30, 20, 20, 10}}, .bosses = {{30, 30, 20, 20, 10}}}); });
  InteractionHandle& part = edit.part;
  MakeFeature(edit.body, KYM::FeatureType::Complex,
              {{70, 30, 10}, {60, 30, 15}, {80, 30, 15}, {70, 20, 15}, {70, 40, 15}}, {{5, 5, 20}});
  PocketHost::Attach(part);
  // Kept, because the snap needs a reference to this wall. The boss is selected whole, with the
  // other walls and the top below.
  const int side = edit.Select(FaceAt(edit.body, {20, 30, 25}));
  for (const Vec3& place : {Vec3{40, 30, 25}, {30, 20, 25}, {30, 40, 25}, {30, 30, 30}}) {
    edit.Select(FaceAt(edit.body, place));
  }
  const int border = part.Call(slot::CreateReference, FaceAt(edit.body, {100, 30, 10}), 0);
  ASSERT_TRUE(StartLinearDrag(part, {1, 0, 0}));
  // The boss moves from x = 30 to 60 and spans 50 to 70. It meets the pocket, which begins at 60,
  // and the host takes that away.
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {30, 0, 0}));
  // The snap would bring the left wall of the boss to the right side of the plate at x = 100, and
  // the boss would stand beside the plate.
  const int relation = part.Call(slot::CreateRelation, RelationTypeCoPlanar, Array<int>{side, border});
  Array<SnappingConditionStatus> status;
  EXPECT_EQ(UpdateStatusSolvedWithoutChange,
            part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{relation}}, 0, &status));
  EXPECT_EQ(Array<SnappingConditionStatus>{SnappingConditionStatusGivenUp}, status);
  for (const auto& next : {slot::OperationEnd, slot::OperationClear}) {
    // 120000 and the boss of 4000, with no pocket any more. Looked at before each call, so once
    // while the edit is open and once after its end.
    EXPECT_NEAR(124000, Volume(edit.body), 1e-6);
    part.Call(next);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
  }
}

// On its way the boss takes a pocket out, so the update before the snap is made again.
TEST(EditExits, LeaveTheValueThatWasDrivenBeforeARefusedSnap) {
  // The boss has radius 10 around x = 30, and the pocket spans x from 45 to 65.
  HostedEdit edit([] { return MakePlate({.roundBosses = {{30, 30, 10, 10}}, .pockets = {{55, 30, 20, 20, 10}}}); });
  InteractionHandle& part = edit.part;
  MakeFeature(edit.body, KYM::FeatureType::Complex,
              {{55, 30, 10}, {45, 30, 15}, {65, 30, 15}, {55, 20, 15}, {55, 40, 15}}, {{5, 5, 20}});
  PocketHost::Attach(part);
  const int wall = edit.Select(FaceAt(edit.body, {20, 30, 25}));
  const int left = part.Call(slot::CreateReference, FaceAt(edit.body, {0, 30, 10}), 0);
  const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{wall});
  part.Call(slot::OperationSetDragRelationValue, radius);
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  part.Call(slot::OperationStart);
  // With radius 13 the boss reaches x = 43, just short of the pocket at 45. This update takes no
  // pocket out.
  part.Call(slot::OperationStepDragRelationValue, radius, 13.0);
  ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{wall, left});
  // Measured from the axis, the distance is 30 now. At 60 the boss would span 47 to 73 and run
  // into the pocket.
  part.Call(slot::RelationSetSubtype, distance, wall, RelationSubtypeAxis, true);
  part.Call(slot::RelationSetValue, distance, 60.0);
  EXPECT_EQ(UpdateStatusSolvedWithoutChange,
            part.Call(slot::OperationSnapUpdate, Array<Array<int>>{{distance}}, 0, nullptr));
  EXPECT_EQ(1, PocketHost::removed);
  // The refused snap must give back the radius that the step has driven, and not the 10 from
  // before the edit.
  EXPECT_EQ(13, part.Call(slot::RelationGetValue, radius));
}

// Questions are asked before an edit, after it and after a roll back. None of them may change the
// body or spoil the mark. The profile and the instance are there so that the questions meet a part
// with more in it than a body.
TEST(EditExits, LeaveNothingOfAQuestion) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 50}, {10, 0, 50}, {10, 10, 50}}, false);
  const double position[] = {0, 0, 50};
  ASSERT_NE(0, part.Call(slot::CreateProfile, Array<int>{wire}, position, kUp, kAlongX));
  ASSERT_NE(0, part.Call(slot::CreateInstance, wire, Double4x4()));
  const auto ask = [&part] {
    Array<int> entities;
    part.Call(slot::ComputeChangeableEntities, 0, nullptr, &entities);
    Array<OverdefinedRegion> regions;
    part.Call(slot::DebugGetOverdefinedRegions, regions);
    // The second question is about an edit, and the first must not have left one behind that could
    // answer it.
    EXPECT_EQ(ResultTypeFailed, part.Result()) << "of no edit";
  };
  const int mark = part.Call(slot::CreateMark);
  ask();
  part.Call(slot::OffsetFaces, Array<int>{edit.top}, Array<double>{5}, 0);
  ask();
  EXPECT_NEAR(150000, Volume(edit.body), 1e-6);
  // The mark is older than the first question, and rolling back past both the questions and the
  // offset has to work.
  part.Call(slot::RollToMark, mark);
  ask();
  EXPECT_NEAR(120000, Volume(edit.body), 1e-6);
}

// A staged edit holds on to its options. The host cannot destroy them before the clear, and
// afterwards it can.
TEST(EditExits, KeepTheOptionsOfAStagedEdit) {
  HostedEdit edit;
  const int options = edit.part.Call(slot::CreateOffsetFacesOptions);
  edit.part.Call(slot::OperationSetDragOffsetValues, Array<int>{edit.top}, options);
  edit.part.Call(slot::DestroyObject, options);
  EXPECT_EQ(ResultTypeFailed, edit.part.Result());
  edit.part.Call(slot::OperationClear);
  edit.part.Call(slot::DestroyObject, options);
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
}

// The host can stop an edit at many places, the kernel can fail at any call.
TEST(EditExits, AreSafeWhereverAnEditStops) {
  for (const Edit& edit : edits) {
    SCOPED_TRACE(edit.what);
    EditedPart subject;
    const std::string before = subject.Describe();
    const int mark = subject.part.Call(slot::CreateMark);
    const auto goBack = [&] { subject.part.Call(slot::RollToMark, mark); };
    std::vector<int> positions;
    // The first run notes the places where the host could stop the edit and counts its kernel
    // calls. Both lists of trials below come from this run, so they fit the edit at hand.
    StaticData::RecordPositions(&positions);
    const int callsBefore = CallsSoFar();
    ASSERT_TRUE(RunEdit(subject, edit));
    const int calls = CallsSoFar() - callsBefore;
    // Ends the noting before anything else runs, so that the list holds the places of this one
    // edit.
    StaticData::RecordPositions(nullptr);
    const std::string after = subject.Describe();
    goBack();
    // What RunEdit reported decides which text must match. A change that was reported as not done,
    // or the other way round, is as wrong as a model left half way. Then the edit must work again
    // from the start.
    const auto check = [&](bool isDone) {
      EXPECT_TRUE((isDone ? after : before) == subject.Describe()) << (isDone ? "done" : "not done");
      goBack();
      EXPECT_TRUE(RunEdit(subject, edit) && after == subject.Describe()) << "works afterwards";
      goBack();
    };

    // An edit can pass the same place several times. The set tries each one once.
    for (const int position : std::set<int>(positions.begin(), positions.end())) {
      SCOPED_TRACE("stopped at " + std::to_string(position));
      StaticData::AbortAt(position);
      const bool isDone = RunEdit(subject, edit);
      // Both the place and the abort that may have happened have to go before the check, which
      // runs the edit again and expects it to succeed.
      StaticData::AbortAt(0);
      StaticData::ClearAbort();
      check(isDone);
    }
    constexpr int kEvery = 401;
    // Takes a sample of the calls: with 1000 of them the 1st, the 402nd and the 803rd fail, each
    // in a run of its own.
    for (int nth = 1; nth <= calls; nth += kEvery) {
      SCOPED_TRACE("failure of call " + std::to_string(nth));
      bool isDone = false;
      {
        // Without a name the count runs over all kernel calls. The scope ends before the check, so
        // that the edit can then run undisturbed.
        const FailingCall failure(nullptr, nth, BX::Error::NoMemory);
        isDone = RunEdit(subject, edit);
      }
      check(isDone);
    }
  }
}
