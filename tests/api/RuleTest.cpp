/*
 * Checks rules, which tell a drag what to keep between or about references, from their creation
 * through their effect to undo and saving. The fixture offers a plate with a boss and a helper
 * that runs a whole drag, and volumes show whether the boss went along. Ordinary rules are made
 * before the operation is configured; late ones are taken between configure and start. After a
 * configure, a rule can be asked whether it was found and whether it was applied.
 */
#include <gtest/gtest.h>

#include <limits>

#include "HostedEdit.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "host/slots/Stepping.h"
#include "support/Files.h"

using namespace QOR;

namespace {

// The boss has its top at z = 20 + 10 = 30 and adds 20 * 20 * 10 = 4000 to the plate's 120000.
int MakeBossed() { return MakePlate({.bosses = {{30, 30, 20, 20, 10}}}); }

// A plate with one boss.
class Rules : public testing::Test, protected HostedEdit {
 protected:
  Rules() : HostedEdit(MakeBossed) {}

  int ReferTo(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }
  int Make(RuleType type, const Array<int>& references, const double* direction = nullptr) {
    return part.Call(slot::CreateRuleForReferences, type, references, direction);
  }
  // Selects, stages, configures and starts in the order that the operation needs, then drags the
  // plate's top from z = 20 to 20 + height. The operation is left open, so a caller has to abort
  // and clear it before the next drag.
  bool StepUp(double height) {
    part.Call(slot::AddSelectedReference, upper);
    if (StageLinear() != ResultTypeSuccess || !part.Call(slot::OperationConfigure)) return false;
    part.Call(slot::OperationStart);
    const double place[] = {57, 31, 20 + height};
    part.Call(slot::OperationStepDragLinear, place);
    return part.Call(slot::OperationUpdate) == UpdateStatusModelChanged;
  }

  const int upper = ReferTo({80, 10, 20}), boss = ReferTo({30, 30, 30}), side = ReferTo({0, 30, 10});
};

}  // namespace

TEST_F(Rules, AreKeptByADragAsFarAsTheyCanBe) {
  const int rule = Make(RuleTypeKeepDistance, {upper, boss});
  ASSERT_NE(0, rule) << part.Result();
  ASSERT_TRUE(StepUp(5));
  // The boss goes up with the plate and keeps its full height: 100 * 60 * 25 + 4000.
  EXPECT_NEAR(154000, Volume(body), 1e-5);
  EXPECT_TRUE(part.Call(slot::RuleIsFoundInLastConfigure, rule));
  EXPECT_TRUE(part.Call(slot::RuleIsAppliedInLastConfigure, rule));
  part.Call(slot::OperationAbort);
  part.Call(slot::OperationClear);

  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{boss});
  ASSERT_TRUE(StepUp(5));
  // Fixed at z = 30, the boss now stands out of the raised plate by 5: 150000 + 20 * 20 * 5. The
  // rule gives way and the drag still goes through.
  EXPECT_NEAR(152000, Volume(body), 1e-5);
  EXPECT_FALSE(part.Call(slot::RuleIsAppliedInLastConfigure, rule));
}

TEST_F(Rules, AreOneWhenTheySayTheSame) {
  const double up[] = {0, 0, 1}, down[] = {0, 0, -2}, along[] = {1, 0, 0};
  const int distance = Make(RuleTypeKeepDistance, {upper, boss}), way = Make(RuleTypeTranslateInDir, {boss}, up);
  ASSERT_TRUE(distance && way) << part.Result();
  // A direction counts as a line without sense or length: (0, 0, -2) finds the rule made with (0,
  // 0, 1). Giving none makes a rule of its own.
  const struct {
    const char* what;
    RuleType type;
    Array<int> references;
    const double* direction;
    int same;  // or 0 for another one
  } cases[] = {
      {"exchanged", RuleTypeKeepDistance, {boss, upper}, nullptr, distance},
      {"another type", RuleTypeKeepParallel, {upper, boss}, nullptr, 0},
      {"the opposite way", RuleTypeTranslateInDir, {boss}, down, way},
      {"another way", RuleTypeTranslateInDir, {boss}, along, 0},
      {"no way", RuleTypeTranslateInDir, {boss}, nullptr, 0},
  };
  for (const auto& c : cases) {
    const int made = Make(c.type, c.references, c.direction);
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << c.what;
    EXPECT_TRUE(c.same ? made == c.same : made && made != distance && made != way) << c.what;
  }
  // This rule has two references, so there is no single one to return.
  EXPECT_EQ(0, part.Call(slot::RuleGetReference, distance));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  EXPECT_EQ(boss, part.Call(slot::RuleGetReference, way));
}

TEST_F(Rules, RefuseWhatDoesNotFit) {
  // An empty list gives another result than a list that holds the tag 0.
  const struct {
    const char* what;
    RuleType type;
    Array<int> references;
    ResultType expected;
  } cases[] = {
      {"nothing", RuleTypeDoNotMove, {}, ResultTypeNotFound},
      {"no reference", RuleTypeDoNotMove, {0}, ResultTypeFailed},
      {"one of two", RuleTypeKeepDistance, {upper}, ResultTypeFailed},
      {"twice the same", RuleTypeKeepDistance, {upper, upper}, ResultTypeFailed},
      {"of its own making", RuleTypeDoNotSlide, {upper}, ResultTypeFailed},
      {"an unknown type", RuleType(99), {upper}, ResultTypeFailed},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(0, Make(c.type, c.references)) << c.what;
    EXPECT_EQ(c.expected, part.Result()) << c.what;
  }
  const double nowhere[] = {0, 0, std::numeric_limits<double>::quiet_NaN()};
  EXPECT_EQ(0, Make(RuleTypeTranslateInDir, {upper}, nowhere)) << "no file could hold it";
}

TEST_F(Rules, ComeLateOnlyBetweenConfigureAndStart) {
  const auto makeLate = [&](const Array<int>& references) {
    return part.Call(slot::CreateLateRuleForReferences, RuleTypeKeepDistance, references, nullptr);
  };
  const int early = Make(RuleTypeKeepDistance, {upper, boss});
  // The references are looked at before the state of the operation: there is none yet, and still
  // the result is Failed and not NoOperation.
  EXPECT_EQ(0, makeLate({boss, boss}));
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "twice the same";
  const int bottom = ReferTo({50, 30, 0});
  makeLate({boss, bottom});
  EXPECT_EQ(ResultTypeNoOperation, part.Result());
  part.Call(slot::AddSelectedReference, upper);
  ASSERT_EQ(ResultTypeSuccess, StageLinear());
  makeLate({boss, bottom});
  EXPECT_EQ(ResultTypeNotConfigured, part.Result());
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  // This pair has an ordinary rule already and so can't get a late one. Further down it is the
  // other way round: a pair with a late rule can't get an ordinary one, and exchanging its
  // references gives the same late rule again.
  makeLate({upper, boss});
  EXPECT_EQ(ResultTypeRuleNotLate, part.Result());
  const int late = makeLate({boss, bottom});
  EXPECT_NE(0, late);
  EXPECT_EQ(late, makeLate({bottom, boss}));
  EXPECT_EQ(0, Make(RuleTypeKeepDistance, {boss, bottom}));
  EXPECT_EQ(ResultTypeRuleLate, part.Result());
  part.Call(slot::OperationStart);
  makeLate({boss, bottom});
  EXPECT_EQ(ResultTypeAlreadyStarted, part.Result());
  EXPECT_EQ(RuleTypeKeepDistance, part.Call(slot::RuleGetType, early));
}

TEST_F(Rules, TakePartLateAsFarAsTheyCanBeKept) {
  part.Call(slot::AddSelectedReference, upper);
  ASSERT_EQ(ResultTypeSuccess, StageLinear());
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  const double up[] = {0, 0, 1};
  const int along = part.Call(slot::CreateLateRule, RuleTypeTranslateInDir, upper, up);
  const int still = part.Call(slot::CreateLateRule, RuleTypeDoNotMove, upper, nullptr);
  const int far = part.Call(slot::CreateLateRuleForReferences, RuleTypeKeepDistance, Array<int>{upper, boss}, nullptr);
  ASSERT_TRUE(along && still && far);
  // True although just one of the three is applied. Moving along z agrees with the drag, while
  // standing still contradicts it.
  EXPECT_TRUE(part.Call(slot::OperationProcessLateRules)) << part.Result();
  EXPECT_TRUE(part.Call(slot::RuleIsAppliedInLastConfigure, along));
  EXPECT_FALSE(part.Call(slot::RuleIsAppliedInLastConfigure, still));
  EXPECT_FALSE(part.Call(slot::RuleIsAppliedInLastConfigure, far)) << "the configure had not reached the boss";
  part.Call(slot::OperationStart);
  const double place[] = {57, 31, 25};
  part.Call(slot::OperationStepDragLinear, place);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  // The boss has stayed at z = 30, so 5 of its height are left above the plate: 150000 + 400 * 5.
  EXPECT_NEAR(152000, Volume(body), 1e-5);
}

TEST_F(Rules, AreUndoneAndSaved) {
  // Both numbers are exact in binary, which allows the exact comparison below. The vector is not
  // of length 1, so it also shows that a direction comes back as it was given.
  const double way[] = {0.5, 0, 0.25};
  const int rule = Make(RuleTypeTranslateInDir, {boss}, way);
  Make(RuleTypeKeepDistance, {boss, upper});
  const int mark = part.Call(slot::CreateMark);
  part.Call(slot::RuleSetState, rule, RuleStateRelax);
  EXPECT_EQ(RuleStateRelax, part.Call(slot::RuleGetState, rule));

  const std::string file = TestFilePath("RuleTest.xml");
  // Saved while the rule is relaxed, so the copy equals the interaction now and differs from it
  // once the roll has brought back the applied state.
  part.Call(slot::DebugSaveToFile, file.c_str());
  const int copyTag = part.Call(slot::DebugCreateFromFile, kNewestVersion, file.c_str());
  std::filesystem::remove(file);
  ASSERT_NE(0, copyTag) << part.Result();
  const InteractionHandle copy = host.Adopt(copyTag);
  std::string differences;
  EXPECT_TRUE(part.Call(slot::DebugCompare, copyTag, InteractionCompareType{0}, &differences)) << differences;

  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(RuleStateApply, part.Call(slot::RuleGetState, rule));
  double direction[3] = {};
  part.Call(slot::RuleGetVector, rule, direction);
  EXPECT_EQ(0.25, direction[2]);
  EXPECT_FALSE(part.Call(slot::DebugCompare, copyTag, InteractionCompareType{0}, nullptr)) << "another state";

  // The mark can be rolled to a second time and brings the destroyed rule back under its former
  // tag.
  part.Call(slot::DestroyObject, rule);
  Array<int> references;
  EXPECT_EQ(0, part.Call(slot::RuleGetReferences, rule, references));
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(1, part.Call(slot::RuleGetReferences, rule, references));
}

TEST_F(Rules, TellWhatOfAReferenceIsMeant) {
  // With a radius of 10, the point (10, 0, 10) is on the curved side of the cylinder, which has an
  // axis, unlike the plane of upper.
  const int hole = part.Call(slot::CreateReference, FaceAt(MakeCylinder(10, 20), {10, 0, 10}), 0);
  const int turn = Make(RuleTypeDoNotRotate, {hole}), flat = Make(RuleTypeDoNotMove, {upper});
  const struct {
    const char* what;
    int rule, reference;
    ReferenceSubtype subtype;
    ResultType expected;
  } cases[] = {
      {"the axis does not turn", turn, hole, ReferenceSubtypeAxis, ResultTypeSuccess},
      {"a centre can't", turn, hole, ReferenceSubtypeCentre, ResultTypeFailed},
      {"a plane has none", flat, upper, ReferenceSubtypeAxis, ResultTypeFailed},
      {"of another rule", turn, upper, ReferenceSubtypeAxis, ResultTypeFailed},
      {"of none", turn, 0, ReferenceSubtypeAxis, ResultTypeNotFound},
  };
  for (const auto& c : cases) {
    part.Call(slot::RuleSetReferenceSubtype, c.rule, c.reference, c.subtype);
    EXPECT_EQ(c.expected, part.Result()) << c.what;
  }
  // The centre was refused after the axis had been set and must not have replaced it. The other
  // rule still has the boundary, since its one attempt was refused.
  EXPECT_EQ(ReferenceSubtypeAxis, part.Call(slot::RuleGetReferenceSubtype, turn, hole));
  EXPECT_EQ(ReferenceSubtypeBoundary, part.Call(slot::RuleGetReferenceSubtype, flat, upper));
}
