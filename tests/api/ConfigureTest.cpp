/*
 * Checks the configure step of an edit: what it answers, what it tells about each face, and what
 * remains after it is refused, stopped or broken. An edit is staged, configured, started, stepped
 * and ended in that order, and clearing it makes room for another. Configure returns whether the
 * edit can go ahead, Result gives the reason, and the solve information tells face by face what
 * can move. Throughout, configuring must leave the body as it was, and after an interruption it
 * must work again without new staging.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <type_traits>
#include <vector>

#include "HostedEdit.h"
#include "host/Operations.h"
#include "host/StaticData.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Relation.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

int MakeBlockWithHole() { return MakePlate({.holes = {{30, 30, 5}}}); }

struct ConfiguredEdit : HostedEdit {
  using HostedEdit::HostedEdit;

  // False does not say why. Read Result straight afterwards, before another call through the part.
  bool Configure() { return part.Call(slot::OperationConfigure); }

  SolveInformation GetSolveInformation(int entity) {
    SolveInformation information;
    part.Call(slot::OperationGetSolveInformation, entity, 0, information);
    return information;
  }
};

}  // namespace

// What each call answers from one step of an edit to the next.
TEST(HostedConfigure, AnswersByTheStepOfTheEdit) {
  // Every call is tried in every state of an edit. The columns for staged and ended are the same:
  // an ended edit is still staged, but it has to be configured again before it can start.
  ConfiguredEdit edit;
  InteractionHandle& part = edit.part;
  edit.Select(edit.top);
  const double position[] = {50, 30, 25};
  const std::function<void()> ways[] = {
      [] {},
      [&] { edit.StageLinear(); },
      [&] { edit.Configure(); },
      [&] { part.Call(slot::OperationStart); },
      [&] { part.Call(slot::OperationEnd); },
  };
  const struct {
    const char* what;
    std::function<void()> call;
    // The size comes from ways, so the table cannot have more columns than there are steps. A
    // column left out of a row would silently expect 0.
    int results[std::extent_v<decltype(ways)>];  // nothing staged, staged, configured, started, ended
  } cases[] = {
      {"staging", [&] { edit.StageLinear(); }, {0, 33, 33, 33, 33}},
      {"configure", [&] { edit.Configure(); }, {29, 0, 0, 30, 0}},
      {"start", [&] { part.Call(slot::OperationStart); }, {29, 32, 0, 30, 32}},
      {"step", [&] { part.Call(slot::OperationStepDragLinear, position); }, {29, 32, 31, 0, 32}},
      {"end", [&] { part.Call(slot::OperationEnd); }, {0, 0, 0, 0, 0}},
      {"abort", [&] { part.Call(slot::OperationAbort); }, {29, 32, 31, 0, 32}},
      {"clear", [&] { part.Call(slot::OperationClear); }, {0, 0, 0, 30, 0}},
  };
  const std::string shape = Dump(edit.body);
  for (const auto& c : cases) {
    for (std::size_t steps = 0; steps < std::size(ways); ++steps) {
      // The order matters. Clear is refused with 30 while an edit is started, whereas End is
      // accepted in every state, so ending first makes the clearing work.
      part.Call(slot::OperationEnd);
      part.Call(slot::OperationClear);
      // Runs the ways from the first up to this one, so steps = 2 means staged and then
      // configured. The first does nothing, and its check therefore reads the result of the Clear
      // above.
      for (std::size_t i = 0; i <= steps; ++i) {
        ways[i]();
        ASSERT_EQ(ResultTypeSuccess, part.Result()) << "step " << i;
      }
      c.call();
      EXPECT_EQ(c.results[steps], part.Result()) << c.what << " after step " << steps;
    }
  }
  EXPECT_EQ(shape, Dump(edit.body));
}

TEST(HostedConfigure, TellsWhatCanMove) {
  ConfiguredEdit edit(MakeBlockWithHole);
  ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
  EXPECT_FALSE(edit.Configure());
  EXPECT_EQ(ResultTypeNothingSelected, edit.part.Result());
  // The failed configure leaves the edit staged, and staging on top of that would be refused.
  edit.part.Call(slot::OperationClear);

  edit.Select(edit.top);
  ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
  EXPECT_TRUE(edit.Configure());
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
  EXPECT_EQ(0, edit.part.Call(slot::GetRelationCount));
  EXPECT_EQ(GeometryMobilityStatusCanMove, edit.GetSolveInformation(edit.top).geometryMobilityStatus);
  // The side is not part of the edit, so it has not been solved and its mobility is unknown, which
  // is different from being unable to move.
  const SolveInformation side = edit.GetSolveInformation(FaceAt(edit.body, {100, 30, 10}));
  EXPECT_EQ(SolveStatusNotSolved, side.solveStatus);
  EXPECT_EQ(GeometryMobilityStatusUnknown, side.geometryMobilityStatus);
}

TEST(HostedConfigure, FollowsWhatTheUserHasTied) {
  const struct {
    const char* what;
    bool isTied, isBottomFixed;
    GeometryMobilityStatus top, bottom;
  } cases[] = {
      {"nothing", false, false, GeometryMobilityStatusCanMove, GeometryMobilityStatusUnknown},
      {"top and bottom", true, false, GeometryMobilityStatusCanMove, GeometryMobilityStatusCanMove},
      {"and the bottom held", true, true, GeometryMobilityStatusCannotMove, GeometryMobilityStatusCannotMove},
  };
  // The distance draws the bottom into the solve although just the top is selected. Once the
  // bottom is fixed neither face can move, yet Configure still returns true here and leaves it to
  // the mobility to tell.
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    ConfiguredEdit edit;
    const int top = edit.Select(edit.top);
    const int bottomFace = FaceAt(edit.body, {50, 30, 0});
    const int bottom = edit.part.Call(slot::CreateReference, bottomFace, 0);
    if (c.isTied) edit.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom});
    if (c.isBottomFixed) edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{bottom});
    ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
    EXPECT_TRUE(edit.Configure());
    EXPECT_EQ(c.top, edit.GetSolveInformation(edit.top).geometryMobilityStatus);
    EXPECT_EQ(c.bottom, edit.GetSolveInformation(bottomFace).geometryMobilityStatus);
  }
}

// The solver may know one of them alone, or more than there are. Those that are not identical yet are no class to the
// edit.
TEST(HostedConfigure, TellsThatIdenticalFacesGoAlong) {
  const struct {
    std::vector<double> heights;  // of bosses in a row
    GeometryMobilityStatus others;
  } cases[] = {{{5, 5, 5}, GeometryMobilityStatusCanMove},
               {{5, 5, 8}, GeometryMobilityStatusUnknown},
               {std::vector<double>(12, 5), GeometryMobilityStatusCanMove}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.heights));
    PlateShape plate;
    // The size is read before the boss is added, so the bosses stand at x = 6, 14, 22 and so on.
    // Twelve of them end at 94, still on the plate.
    for (const double height : c.heights) plate.bosses.push_back({8.0 * plate.bosses.size() + 6, 30, 5, 5, height});
    ConfiguredEdit edit;
    const int body = MakePlate(plate);
    std::vector<int> tops;
    for (const auto& boss : plate.bosses) tops.push_back(FaceAt(body, {boss.x, 30, 20 + boss.height}));
    // The last boss is dragged, which in the uneven row is the one 8 high. The other tops are
    // never selected, so they can move just because of the class.
    const int dragged = tops.back();
    tops.pop_back();
    Array<int> members = {edit.Select(dragged)};
    for (const int face : tops) members.Add(edit.part.Call(slot::CreateReference, face, 0));
    // The class is created even for the uneven row. It is Configure that passes over it, leaving
    // the others unknown.
    ASSERT_NE(0, edit.part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, members, nullptr));
    ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
    ASSERT_TRUE(edit.Configure());
    EXPECT_EQ(GeometryMobilityStatusCanMove, edit.GetSolveInformation(dragged).geometryMobilityStatus);
    for (const int face : tops) EXPECT_EQ(c.others, edit.GetSolveInformation(face).geometryMobilityStatus);
  }
}

TEST(HostedConfigure, CanBeStoppedByTheHost) {
  for (const int position : {CodePositionPropagationPair, CodePositionConfigured}) {
    SCOPED_TRACE(position);
    ConfiguredEdit edit(MakeBlockWithHole);
    edit.Select(edit.top);
    ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
    StaticData::AbortAt(position);
    EXPECT_FALSE(edit.Configure());
    EXPECT_EQ(ResultTypeAborted, edit.part.Result());
    // Lifts the stop. The edit is still staged, so the next Configure must succeed from there.
    StaticData::Reset();
    EXPECT_TRUE(edit.Configure());
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
  }
}

// Wherever the library asks for something, too. A step that was left out must not pass for one that found nothing.
TEST(HostedConfigure, CanBeStoppedByTheHostWithinTheLibrary) {
  ConfiguredEdit edit;
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  edit.Select(edit.top);
  ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
  const std::string shape = Dump(edit.body);
  for (const int position :
       {CodePositionSupportAdded, CodePositionBeforeLibraryConfigure, CodePositionAfterLibraryConfigure,
        CodePositionNextRule, CodePositionExpansionPair, CodePositionDirectConditions}) {
    SCOPED_TRACE(position);
    StaticData::AbortAt(position);
    EXPECT_FALSE(edit.Configure());
    EXPECT_EQ(ResultTypeAborted, edit.part.Result());
    EXPECT_EQ(shape, Dump(edit.body));
    StaticData::Reset();
    // Configuring again must do the whole work. If the stopped run had left a step marked as done,
    // its missing result would be taken for an empty one.
    EXPECT_TRUE(edit.Configure());
    EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
  }
}

// The second algorithm sees it before the first step.
TEST(HostedConfigure, FailsWhereRelationsLeaveNoWay) {
  ConfiguredEdit edit;
  edit.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int top = edit.Select(edit.top);
  const int bottom = edit.part.Call(slot::CreateReference, FaceAt(edit.body, {50, 30, 0}), 0);
  edit.part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom});
  // Top tied to bottom and bottom fixed leaves the selected top nowhere to go. With this algorithm
  // Configure itself fails, and the body must not have changed.
  edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{bottom});
  ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
  const std::string shape = Dump(edit.body);
  EXPECT_FALSE(edit.Configure());
  EXPECT_EQ(ResultTypeFailed, edit.part.Result());
  EXPECT_EQ(shape, Dump(edit.body));
}

TEST(HostedConfigure, KeepsItsOptionsWhileItStands) {
  ConfiguredEdit edit;
  edit.Select(edit.top);
  ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
  ASSERT_TRUE(edit.Configure());
  // Refused while the configuration stands, since what was solved would no longer match the
  // option. Clearing the edit opens it again.
  edit.part.Call(slot::SetLockEllipseRadius, true);
  EXPECT_EQ(101, edit.part.Result());
  edit.part.Call(slot::OperationClear);
  edit.part.Call(slot::SetLockEllipseRadius, true);
  EXPECT_EQ(ResultTypeSuccess, edit.part.Result());
}

TEST(HostedConfigure, NeedsAnAlgorithmThatThereIs) {
  ConfiguredEdit edit;
  edit.Select(edit.top);
  // The unknown algorithm does not get in the way of staging and shows up when Configure has to
  // use it. Each round clears the edit, because it stays staged whether or not Configure worked.
  for (const auto& [algorithm, result] :
       {std::pair(ConfigureAlgorithm(3), ResultTypeFailed), std::pair(ConfigureAlgorithm1, ResultTypeSuccess)}) {
    edit.part.Call(slot::SetConfigureAlgorithm, algorithm);
    ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
    EXPECT_EQ(result == ResultTypeSuccess, edit.Configure());
    EXPECT_EQ(result, edit.part.Result());
    edit.part.Call(slot::OperationClear);
  }
}

TEST(HostedConfigure, SurvivesAnyFailureOfKernelAndToolkit) {
  const struct {
    int (*make)();
    int relations;  // found between halves of the top
    int step;       // from one call that fails to the next
  } cases[] = {{MakeBlockWithHole, 0, 1}, {MakeGroovedBlock, 1, 7}};
  for (const auto& c : cases) {
    ConfiguredEdit edit(c.make);
    edit.part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane,
                   FindGeometryTypePlane, 1);
    edit.Select(edit.top);
    ASSERT_EQ(ResultTypeSuccess, edit.StageLinear());
    const std::string shape = Dump(edit.body);
    // This first run is not counted. The failing runs come after a configuration too, so the
    // second run is the one whose calls match theirs.
    ASSERT_TRUE(edit.Configure());
    const int before = CallsSoFar();
    ASSERT_TRUE(edit.Configure());
    const int calls = CallsSoFar() - before;
    const int arrays = LiveArrays();
    // Walks the failure through the counted calls. With step 1 each call fails once, while step 7
    // takes the 1st, 8th, 15th and so on.
    for (int nth = 1; nth <= calls; nth += c.step) {
      SCOPED_TRACE("failure of call " + std::to_string(nth));
      {
        // The inner block ends the failure before the checks, which make calls of their own. What
        // Configure returns here is left open, and the state afterwards is what counts.
        const FailingCall failure(nullptr, nth, 999);
        edit.Configure();
      }
      EXPECT_EQ(shape, Dump(edit.body));
      EXPECT_TRUE(edit.Configure());
      // A relation left over from the broken run would be counted twice here, and a lost one would
      // be missing. The count of live arrays next shows that none was leaked.
      EXPECT_EQ(c.relations, edit.part.Call(slot::GetRelationCount));
      EXPECT_EQ(arrays, LiveArrays());
    }
  }
}
