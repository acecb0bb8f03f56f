// Which rules a drag keeps with the second configure algorithm, and how the host can ask and relax.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/HostedEdit.h"
#include "api/LinearDrag.h"
#include "diagnostics/TestAttributeCollector.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/Operation.h"
#include "host/slots/Pattern.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/Structure.h"
#include "support/Files.h"

using namespace QOR;
using VOVERAD019::BXUtils;
using VOVERAD019::GeometryDefinition;

namespace {

// Binds a hosted part to one drag per test. A derived fixture or test makes references and
// relations on it first, then calls Drag, which stages, configures, starts and steps in that
// order. To drag again, the caller first calls OperationAbort.
struct RuledDrag : HostedEdit {
  explicit RuledDrag(int (*make)()) : HostedEdit(make) { part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2); }

  // Makes a reference to the face at a point. A face that is to be dragged has to be selected as
  // well, as the pattern test does with AddSelectedReference.
  int At(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }
  // What an earlier drag has staged stays, so that the configure knows what the host has relaxed.
  UpdateStatus Drag(const Vec3& way) {
    const double origin[] = {0, 0, 0}, along[] = {way.x, way.y, way.z};
    // Staged once per edit, so rules and their states survive from one Drag to the next. The
    // vector is kept too: a later call with another way would still configure along the first one.
    if (!isStaged) part.Call(slot::OperationSetDragLinear, origin, along, origin);
    isStaged = true;
    // A failed configure returns before the operation is started, so a test sees the same kind of
    // status for it as for a failed step.
    if (!part.Call(slot::OperationConfigure)) return UpdateStatusNotSolved;
    part.Call(slot::OperationStart);
    return StepLinearDrag(part, way);
  }
  bool IsApplied(int rule) { return part.Call(slot::RuleIsAppliedInLastConfigure, rule); }

  bool isStaged = false;
};

// A round boss touches the plane of a square one's side, which moves towards it.
struct TouchingBosses : RuledDrag {
  // The square boss ends at y = 20 + 10 = 30 and the round one begins at y = 40 - 10 = 30, so the
  // tangent relation already holds before anything moves.
  TouchingBosses()
      : RuledDrag([] {
          return MakePlate({.roundBosses = {{70, 40, 10, 10}}, .bosses = {{20, 20, 20, 20, 10}}});
        }) {
    part.Call(slot::CreateRelation, RelationTypeTangent, Array<int>{Select(FaceAt(body, {20, 30, 25})), wall});
    EXPECT_EQ(ResultTypeSuccess, part.Result());
  }

  Array<int> GetRules() {
    Array<int> rules;
    part.Call(slot::ReferenceGetRules, wall, rules);
    return rules;
  }

  const int wallFace = FaceAt(body, {80, 40, 25});
  // Relies on being declared after wallFace, as members are initialised in that order. Both are
  // set before the constructor's body, which needs wall for the relation.
  const int wall = part.Call(slot::CreateReference, wallFace, 0);
};

// The plate is 100 x 60 x 20 = 120000, and the square boss grows from 20 to 25 in y, adding 25 x
// 20 x 10 = 5000. With its radius of 10 kept, the round boss adds 1000 pi = 3141.593. With its
// centre kept at y = 40, the radius shrinks to 40 - 35 = 5 and it adds 250 pi = 785.398.
constexpr double kMovedBoss = 128141.593, kThinnerBoss = 125785.398;

}  // namespace

TEST(DragRules, KeepARadiusUntilTheHostLetsItGo) {
  TouchingBosses bosses;
  InteractionHandle& part = bosses.part;
  // No rule is created by hand here: the one found on the wall after the drag comes from this
  // option.
  part.Call(slot::SetLockCylinderRadius, true);
  ASSERT_EQ(UpdateStatusModelChanged, bosses.Drag({0, 5, 0})) << part.Result();
  EXPECT_NEAR(kMovedBoss, Volume(bosses.body), 1e-3);
  const Array<int> rules = bosses.GetRules();
  ASSERT_EQ(1, rules.GetSize());
  EXPECT_EQ(RuleTypeKeepRadius, part.Call(slot::RuleGetType, rules[0]));
  EXPECT_TRUE(part.Call(slot::RuleIsFoundInLastConfigure, rules[0]) && bosses.IsApplied(rules[0]));

  part.Call(slot::OperationAbort);
  // Relaxes the rule the first configure made. The second Drag does not stage anew, so the same
  // rule id must come back still relaxed, which the checks below confirm.
  part.Call(slot::RuleSetState, rules[0], RuleStateRelax);
  ASSERT_EQ(UpdateStatusModelChanged, bosses.Drag({0, 5, 0})) << part.Result();
  EXPECT_EQ(rules, bosses.GetRules());
  EXPECT_EQ(RuleStateRelax, part.Call(slot::RuleGetState, rules[0]));
  GeometryDefinition round;
  BXUtils().EntityGetGeometryDefinition(bosses.wallFace, round);
  // With the radius free, the solver may move the centre, change the radius or do both, so neither
  // is pinned. What must hold is the tangency: the round wall's lowest point follows the square
  // side from y = 30 to 35.
  EXPECT_NEAR(35, round.position.y - round.radius, 1e-6) << "the walls touch";
  EXPECT_FALSE(bosses.IsApplied(rules[0]));
}

// Both ends stay square to the axes of the part, as whatever else can move.
TEST(DragRules, KeepTheDirectionsOfWhatARelationDrives) {
  RuledDrag edit([] { return MakeBlock(); });
  InteractionHandle& part = edit.part;
  part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
  const int ends[] = {edit.At({0, 30, 10}), edit.At({100, 30, 10})};
  const int length = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{ends[0], ends[1]});
  // Drives the distance between the ends in place of a linear drag, so the Drag helper is not
  // used. The rules are there to read once the configure is done, without starting the operation.
  part.Call(slot::OperationSetDragRelationValue, length);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  for (const int end : ends) {
    Array<int> rules;
    part.Call(slot::ReferenceGetRules, end, rules);
    const auto keepsDirection = [&](int rule) { return part.Call(slot::RuleGetType, rule) == RuleTypeDoNotRotate; };
    // Other rules may sit on the same end, so one that keeps the direction is enough.
    EXPECT_TRUE(std::ranges::any_of(rules, keepsDirection));
  }
}

// A wall that goes along with a grid gives it its direction. The host reads that it does not turn, and may let it.
TEST(DragRules, KeepTheDirectionOfAPatternUntilTheHostLetsItGo) {
  RuledDrag edit([] { return MakePlate({.holes = {{25, 20, 5}, {50, 20, 5}, {75, 20, 5}}}); });
  InteractionHandle& part = edit.part;
  const int wall = edit.At({100, 30, 10}), last = edit.At({80, 20, 10});
  const Array<Array<int>> holes = {{edit.At({30, 20, 10})}, {edit.At({55, 20, 10})}, {last}};
  // Three by one holes at a spacing of 25, which matches their centres at x = 25, 50 and 75. The
  // wall is passed as the reference that gives the row its direction.
  const int row = part.Call(slot::CreateRectangularPattern, holes, 3, 1, 25.0, 0.0, wall, 0);
  part.Call(slot::StructureObjectSetBehaviour, row, 0, StructureObjectBehaviourTypeChangeSpacing);
  part.Call(slot::FacePatternSetSpacingBehaviour, row, FacePatternSpacingBehaviourTypeFixedIfPossible);
  part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{last, wall});
  part.Call(slot::AddSelectedReference, last);
  Array<int> rules;
  // The first pass runs with the rule as the configure made it. The relaxing at the end of that
  // pass is what the second pass tests, so the order of the two values matters.
  for (const bool isKept : {true, false}) {
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag({3, 0, 0})) << part.Result();
    // The wall is not selected. It gets from x = 100 to 103 through its distance to the last hole,
    // which is, and it must do so whether or not the rule is applied.
    EXPECT_NE(0, FaceAt(edit.body, {103, 30, 10}));
    part.Call(slot::ReferenceGetRules, wall, rules);
    ASSERT_EQ(1, rules.GetSize());
    EXPECT_EQ(RuleTypeDoNotRotate, part.Call(slot::RuleGetType, rules[0]));
    EXPECT_EQ(isKept, edit.IsApplied(rules[0]));
    part.Call(slot::OperationAbort);
    part.Call(slot::RuleSetState, rules[0], RuleStateRelax);
  }
}

// Keeping the radius and keeping the place cannot both hold once the square side moves by 5, so
// the rule made first wins and the other is not applied. In the locked case the radius rule comes
// from the option and yields to the one the host made.
TEST(DragRules, GiveWayToEarlierOnes) {
  const struct {
    const char* what;
    bool isLocked;
    std::vector<RuleType> rules;
    double volume;
  } cases[] = {
      {"the radius first", false, {RuleTypeKeepRadius, RuleTypeMinimiseTranslation}, kMovedBoss},
      {"the place first", false, {RuleTypeMinimiseTranslation, RuleTypeKeepRadius}, kThinnerBoss},
      {"the host before the options", true, {RuleTypeMinimiseTranslation}, kThinnerBoss},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    TouchingBosses bosses;
    bosses.part.Call(slot::SetLockCylinderRadius, c.isLocked);
    std::vector<int> rules;
    // The order of creation is the precedence under test, so the rules have to be made in the
    // order of the table.
    for (const RuleType type : c.rules) rules.push_back(bosses.part.Call(slot::CreateRule, type, bosses.wall, nullptr));
    ASSERT_EQ(UpdateStatusModelChanged, bosses.Drag({0, 5, 0})) << bosses.part.Result();
    EXPECT_NEAR(c.volume, Volume(bosses.body), 1e-3);
    // In each case the first rule is the one that holds. The locked case has a single rule of the
    // host's, which must be applied.
    for (std::size_t i = 0; i < rules.size(); ++i) EXPECT_EQ(i == 0, bosses.IsApplied(rules[i])) << i;
  }
}

// Across the face and along it.
TEST(DragRules, TakeAnEdgeAlongThatIsRigidToTheDraggedFace) {
  // The result must not depend on which of the two references is named first in the rule.
  for (const bool isEdgeFirst : {false, true}) {
    RuledDrag edit([] { return MakePlate({.bosses = {{35, 30, 30, 20, 10}, {80, 30, 10, 10, 10}}}); });
    const int side = edit.Select(FaceAt(edit.body, {50, 30, 25}));
    const int corner = edit.part.Call(slot::CreateReference, EdgeAt(edit.body, {75, 25, 25}), 0);
    const Array<int> references = isEdgeFirst ? Array<int>{corner, side} : Array<int>{side, corner};
    edit.part.Call(slot::CreateRuleForReferences, RuleTypeKeepRigid, references, nullptr);
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag({3, 4, 0})) << edit.part.Result();
    // The dragged side is square to x, so it takes just the 3 and its boss becomes 33 long. The
    // edge takes both parts of the move: its corner goes from (75, 25) to (78, 29), which leaves
    // the small boss 85 - 78 = 7 by 35 - 29 = 6.
    EXPECT_NEAR(120000 + 33 * 20 * 10 + 7 * 6 * 10, Volume(edit.body), 1e-3) << isEdgeFirst;
  }
}

TEST(DragRules, HoldToWhatStandsStill) {
  for (const bool isRuled : {true, false}) {
    RuledDrag edit([] { return MakePlate({.bosses = {{35, 30, 30, 20, 10}}}); });
    const int left = edit.At({20, 30, 25}), middle = edit.At({50, 30, 25});
    const int end = edit.Select(FaceAt(edit.body, {100, 30, 10}));
    // The boss side at x = 50 is the middle between the plate's ends at 0 and 100. Dragging one
    // end therefore has to move the other end, the middle or both.
    edit.part.Call(slot::CreateRelation, RelationTypeSymmetric, Array<int>{end, edit.At({0, 30, 10}), middle});
    edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{left});
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
    const int rule =
        isRuled ? edit.part.Call(slot::CreateRuleForReferences, RuleTypeKeepDistance, Array<int>{middle, left}, nullptr)
                : 0;
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag({5, 0, 0})) << edit.part.Result();
    // With the rule, the middle stays 30 from the fixed side, so the far end goes to -5: 110 x 60
    // x 20 + 30 x 20 x 10 = 138000. Without it, the move is shared so that the sum of squares is
    // least: the far end goes to -1 and the middle to (105 - 1) / 2 = 52, giving 106 x 1200 + 32 x
    // 200 = 133600.
    EXPECT_NEAR(isRuled ? 138000 : 133600, Volume(edit.body), 1e-3);
    EXPECT_TRUE(!isRuled || edit.IsApplied(rule));
  }
}

// The boss is reached by the second rule alone.
TEST(DragRules, HoldWhatALaterOneWouldMove) {
  for (const bool isBossHeldFirst : {true, false}) {
    RuledDrag edit([] { return MakePlate({.bosses = {{35, 30, 30, 20, 10}}}); });
    const int top = edit.Select(FaceAt(edit.body, {90, 30, 20})), bossTop = edit.At({35, 30, 30});
    const auto hold = [&] { return edit.part.Call(slot::CreateRule, RuleTypeDoNotMove, bossTop, nullptr); };
    // Zero stands for a rule not made yet. The hold is then created after the distance rule, which
    // gives it the lower precedence.
    int held = isBossHeldFirst ? hold() : 0;
    const int height =
        edit.part.Call(slot::CreateRuleForReferences, RuleTypeKeepDistance, Array<int>{top, bossTop}, nullptr);
    if (!held) held = hold();
    ASSERT_EQ(UpdateStatusModelChanged, edit.Drag({0, 0, 5})) << edit.part.Result();
    // The plate's top rises from 20 to 25, making 150000. If the boss top is held at 30, 5 of the
    // boss is left above it: 30 x 20 x 5 = 3000. If the distance of 10 is kept, the boss top rises
    // to 35 and adds 6000.
    EXPECT_NEAR(isBossHeldFirst ? 153000 : 156000, Volume(edit.body), 1e-3);
    EXPECT_EQ(isBossHeldFirst, edit.IsApplied(held));
    EXPECT_EQ(!isBossHeldFirst, edit.IsApplied(height));
  }
}

// One of the two has to give way.
TEST(DragRules, CountWhereTheyHold) {
  RuledDrag edit([] { return MakePlate({.roundBosses = {{75, 40, 10, 10}, {50, 36, 6, 10}}}); });
  InteractionHandle& part = edit.part;
  const int walls[] = {FaceAt(edit.body, {85, 40, 25}), FaceAt(edit.body, {56, 36, 25})};
  const double radii[] = {10, 6};
  int references[2];
  Array<int> classes;
  for (const int i : {0, 1}) {
    references[i] = part.Call(slot::CreateReference, walls[i], 0);
    classes.Add(
        part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{references[i]}, nullptr));
  }
  // Each wall has a class of its own, and the outer class asks the two for the same shape. Radii
  // of 10 and 6 cannot both be kept then, though the lock asks for both.
  part.Call(slot::OperationSetNewEquivalenceClass,
            part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeSameShape, classes, nullptr));
  part.Call(slot::SetLockCylinderRadius, true);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  // There is no drag vector: the new class alone changes the model, so a single update is enough.
  ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  for (const int i : {0, 1}) {
    GeometryDefinition wall;
    BXUtils().EntityGetGeometryDefinition(walls[i], wall);
    Array<int> rules;
    part.Call(slot::ReferenceGetRules, references[i], rules);
    const bool isApplied = std::ranges::any_of(rules, [&](int rule) { return edit.IsApplied(rule); });
    // Does not say which radius gives way. It ties the report to the geometry: a rule on a wall
    // counts as applied exactly when that wall still has its old radius.
    EXPECT_EQ(std::abs(wall.radius - radii[i]) < 1e-9, isApplied) << i;
  }
}

// By type: how many there were, and how many of them the library was never given to try.
TEST(DragRules, AreCountedForTests) {
  struct Listener : TestDataCallbackHandler {
    // Keeps the latest rule report, replacing the earlier one. Other kinds of information are
    // ignored.
    void ReportInfoTrue(int infoType, const std::vector<std::string>& texts) override {
      if (infoType == RuleStatus) counts = texts;
    }
    void ReportOperationCalled(const char*) override {}
    void ReportOperationConfigured(OperationType) override {}
    void ReportConfigureFoundData(int, bool) override {}
    std::vector<std::string> counts;
  } listener;
  TouchingBosses bosses;
  bosses.part.Call(slot::SetLockCylinderRadius, true);
  // Nothing reaches the plate's ends.
  const Array<int> ends{bosses.At({0, 30, 10}), bosses.At({100, 30, 10})};
  bosses.part.Call(slot::CreateRuleForReferences, RuleTypeKeepParallel, ends, nullptr);
  StaticData::SetTestDataCallbackHandler(&listener);
  bosses.Drag({0, 5, 0});
  ASSERT_EQ(2u, listener.counts.size());
  const auto countOf = [&](RuleType type) {
    // Each type has one character at twice its value, with one more between neighbours. This
    // indexing holds while every count is a single digit.
    return std::pair(listener.counts[0].at(2 * type), listener.counts[1].at(2 * type));
  };
  EXPECT_EQ(std::pair('1', '0'), countOf(RuleTypeKeepRadius));
  // The parallel rule is counted once and also as never tried, since the drag does not reach the
  // ends. The radius rule above is counted but was tried.
  EXPECT_EQ(std::pair('1', '1'), countOf(RuleTypeKeepParallel));
  bosses.part.Call(slot::OperationAbort);
  bosses.part.Call(slot::OperationClear);
  // After the clear, Drag has to stage its vector again, which it does when this is false.
  bosses.isStaged = false;
  bosses.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  bosses.Drag({0, 5, 0});
  // The listener still held two texts from the first drag, so an empty list shows that the first
  // algorithm reported too, with nothing in it.
  EXPECT_EQ(std::vector<std::string>(), listener.counts);
  StaticData::SetTestDataCallbackHandler(nullptr);
}

// Or, for drawings, with what took part in the solve.
TEST(DragRules, AreReportedWithTheAlgorithm) {
  using VOVERAD019::TestAttributeCollector;
  const std::string report = TestFilePath("DragRulesTest.xml");
  for (const bool isOfDrawings : {false, true}) {
    // The collector's settings are made before the part exists and are reset after each pass, so
    // that neither the mode nor the test's name carries over.
    StaticData::SetCollectTestAttributeData2DMode(isOfDrawings);
    StaticData::SetTestAttributeExportFilename(report);
    StaticData::SetCurrentTestNameIsAvailable(true);
    StaticData::SetCurrentTestName("rules");
    {
      // The inner scope ends the edit before the report is removed and the static data reset.
      RuledDrag edit([] { return MakeBlock(); });
      edit.Select(edit.top);
      EXPECT_EQ(UpdateStatusModelChanged, edit.Drag({0, 0, 5}));
      const auto& attributes = TestAttributeCollector::Get()->TestGetDataObjects();
      EXPECT_EQ(isOfDrawings ? 0u : 1u, attributes.count("ConfigureAlgorithm"));
      EXPECT_EQ(isOfDrawings ? 1u : 0u, attributes.count("OperationType"));
    }
    std::filesystem::remove(report);
    StaticData::Reset();
  }
}
