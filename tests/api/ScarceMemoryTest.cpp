// Memory may run out at any moment of an edit, and any call of the kernel may fail for reasons of its own. Then the
// edit is done or has never happened, and the next try works.

#include "ScarceMemory.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <climits>
#include <cmath>
#include <cstdlib>
#include <filesystem>

#include "HostedEdit.h"
#include "LinearDrag.h"
#include "ModelText.h"
#include "Processes.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/Places.h"
#include "host/Features.h"
#include "host/slots/All.h"
#include "interaction/TagManager.h"
#include "kernel/bx.h"
#include "kernel/geometry/Intersect.h"
#include "support/Files.h"

using namespace QOR;

namespace {

// The middles of the top and the four sides of the boss that MakeBody puts around (85, 45): 10
// wide, it has sides at x 80 and 90 and at y 40 and 50, and it stands on the plate from z 20 to
// 30. The top comes first, and FacesOfBoss keeps that order.
const std::vector<Vec3> kBoss = {{85, 45, 30}, {80, 45, 25}, {90, 45, 25}, {85, 40, 25}, {85, 50, 25}};

int MakeBody() {
  const int body = MakePlate({.holes = {{20, 15, 5}, {40, 15, 5}, {60, 15, 5}}, .bosses = {{85, 45, 10, 10, 10}}});
  EXPECT_TRUE(RoundEdges(body, {{50, 60, 20}}, 3));
  return body;
}

// All that the edits need. Each of them finds it untouched.
struct Workshop : HostedEdit {
  Workshop() : HostedEdit(MakeBody) {
    EXPECT_NE(0, part.Call(slot::CreateProfile, Array<int>{drawing}, kOrigin, kUp, kAlongX));
    Relate(RelationTypeDistance, {At({5, 5, 20}), At({5, 5, 0})});
    // Each place lies on the wall of a hole: the one around x 20 with a radius of 5 is met at x
    // 25. The holes stand 20 apart, which is the spacing given to the pattern.
    const Array<Array<int>> holes{{Refer(At({25, 15, 10}))}, {Refer(At({45, 15, 10}))}, {Refer(At({65, 15, 10}))}};
    pattern = part.Call(slot::CreateRectangularPattern, holes, 3, 1, 20.0, 0.0, Refer(At({100, 30, 10})), 0);
    EXPECT_NE(0, pattern);
    part.Call(slot::FacePatternSetSpacingBehaviour, pattern, FacePatternSpacingBehaviourTypeChange);
  }

  int At(const Vec3& place) { return FaceAt(body, place); }
  Array<int> FacesOfBoss() {
    Array<int> faces;
    for (const Vec3& place : kBoss) faces.Add(At(place));
    return faces;
  }
  int Refer(int entity) { return part.Call(slot::CreateReference, entity, 0); }
  int Relate(RelationType type, const Array<int>& entities) {
    Array<int> references;
    for (const int entity : entities) references.Add(Refer(entity));
    return part.Call(slot::CreateRelation, type, references);
  }
  bool IsDone() const { return part.Result() == ResultTypeSuccess; }
  std::string Look() const {
    // The count shows bodies that a refused edit has left behind or lost, also those that are none
    // of the three dumped here.
    const std::size_t count = VOVERAD019::QORBody::GetSessionMainBodies(kNewestVersion).size();
    return std::to_string(count) + " bodies\n" + DumpAll({body, other, drawing});
  }
  std::vector<int> GetBodies() const { return {body, other, drawing}; }

  const int other = MakeBlock(),
            drawing = MakeWire(std::vector<Vec3>{{0, 0, 0}, {50, 0, 0}, {60, 10, 0}, {60, 40, 0}, {0, 40, 0}}, true);
  int pattern = 0;
};

// Answers whether the edit is done. It can be tried again.
using Action = std::function<bool()>;

// A step of a staged edit. Where one is refused, the host gives up.
Action Stage(Workshop& shop, const std::function<void()>& stage, const std::function<void()>& step) {
  // Copies stage and step, which may be gone before the action runs, but refers to shop, which has
  // to outlive it. However the steps end, the action clears the staged operation, so that it can
  // be run again.
  return [=, &shop] {
    InteractionHandle& part = shop.part;
    // Stops at the first refusal, as each call builds on the one before. A null step, as the
    // staged taper has, goes from the start straight to the update.
    const auto isDone = [&] {
      stage();
      if (!shop.IsDone() || !part.Call(slot::OperationConfigure)) return false;
      part.Call(slot::OperationStart);
      if (!shop.IsDone()) return false;
      if (step) step();
      return shop.IsDone() && part.Call(slot::OperationUpdate) == UpdateStatusModelChanged;
    };
    // Looks at the call just made. If that was refused, memory is freed first, since a failure
    // that lasts could refuse the second call as well.
    const auto hasToAskAgain = [&] {
      if (!shop.IsDone()) FreeMemory();
      return !shop.IsDone();
    };
    const auto leave = [&](const auto& way) {
      part.Call(way);
      if (hasToAskAgain()) part.Call(way);
      return shop.IsDone();
    };
    bool areStepsDone = false;
    try {
      areStepsDone = isDone();
    } catch (const std::bad_alloc&) {  // the host's own
    }
    // The steps may have stopped anywhere, even in an exception, so the interaction itself is
    // asked whether there is an operation to end. The answer of a refused call is not relied on
    // while asking again can help.
    bool isStarted = part.Call(slot::OperationGetStarted);
    if (hasToAskAgain()) isStarted = part.Call(slot::OperationGetStarted);
    // Done steps are ended and refused ones aborted, each with one more try. An end that succeeds
    // only at the second call still counts as done, since areStepsDone is what the action returns.
    if (isStarted && !leave(areStepsDone ? slot::OperationEnd : slot::OperationAbort)) ADD_FAILURE() << "never ends";
    if (!leave(slot::OperationClear)) ADD_FAILURE() << "stays staged";
    return areStepsDone;
  };
}

// The algorithm and the selection are set once, outside the action, so their allocations are not
// among those that fail. The way serves both as direction and as goal: {-5, 0, 0} drags the face
// at x 0 towards x -5.
Action DragAlong(Workshop& shop, int entity, const Vec3& way, ConfigureAlgorithm algorithm) {
  shop.part.Call(slot::SetConfigureAlgorithm, algorithm);
  shop.Select(entity);
  const auto stage = [&part = shop.part, way] {
    const double direction[] = {way.x, way.y, way.z};
    part.Call(slot::OperationSetDragLinear, kOrigin, direction, kOrigin);
  };
  const auto step = [&part = shop.part, way] {
    const double place[] = {way.x, way.y, way.z};
    part.Call(slot::OperationStepDragLinear, place);
  };
  return Stage(shop, stage, step);
}

// To a mark with so many relations. A roll that the bodies have made already is ended by the next call.
Action Roll(Workshop& shop, int mark, int relations) {
  return [=, &shop] {
    shop.part.Call(slot::RollToMark, mark);
    if (shop.IsDone()) return true;
    // A refused roll may still have happened, and the number of relations tells: undo goes back to
    // the 1 that Workshop made, redo forward to 2. Memory is freed before the question, which
    // could otherwise be refused too.
    FreeMemory();
    return shop.part.Call(slot::GetRelationCount) == relations;
  };
}

template <class Slot, class... Arguments>
Action Prepare(Workshop& shop, const Slot& slot, const Arguments&... arguments) {
  // Copies the arguments. They are worked out once, during the preparation, so looking up faces
  // and making references is no part of what Follow counts or Try makes fail.
  return [=, &shop] {
    shop.part.Call(slot, arguments...);
    return shop.IsDone();
  };
}

const struct Edit {
  const char* what;
  Action (*prepare)(Workshop& shop);
  bool leavesLabels = false;  // on the bodies, where no memory is left to remove them
} edits[] = {
    {"reference",
     [](Workshop& shop) {
       return Prepare(shop, slot::CreateReference, shop.At({0, 30, 10}), 0);
     }},
    {"relation",
     [](Workshop& shop) {
       const Array<int> sides{shop.Refer(shop.At({0, 30, 10})), shop.Refer(shop.At({100, 30, 10}))};
       return Prepare(shop, slot::CreateRelation, RelationTypeDistance, sides);
     }},
    {"relation in a drag",
     [](Workshop& shop) {
       const Array<int> sides{shop.Refer(shop.At({0, 30, 10})), shop.Refer(shop.At({100, 30, 10}))};
       const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, height[] = {0, 0, 3};
       shop.Select(TopFace(shop.other));
       shop.part.Call(slot::OperationSetDragLinear, origin, up, origin);
       shop.part.Call(slot::OperationConfigure);
       shop.part.Call(slot::OperationStart);
       shop.part.Call(slot::OperationStepDragLinear, height);
       EXPECT_EQ(UpdateStatusModelChanged, shop.part.Call(slot::OperationUpdate));
       // The drag of the other body is still open here, stepped by 3 and not ended, so the
       // relation is made or refused in the midst of it.
       return Prepare(shop, slot::CreateRelation, RelationTypeDistance, sides);
     }},
    {"instance",
     [](Workshop& shop) {
       return Prepare(shop, slot::CreateInstance, shop.other, MovedBy({300, 0, 0}));
     }},
    {"pattern",
     [](Workshop& shop) {
       const Array<Array<int>> sides{{shop.Refer(FaceAt(shop.other, {0, 30, 10}))},
                                     {shop.Refer(FaceAt(shop.other, {100, 30, 10}))}};
       return Prepare(shop, slot::LayoutUserDefinedPattern, sides, Array<Double4x4>{MovedBy({100, 0, 0})});
     }},
    {"mirror",
     [](Workshop& shop) {
       const int middle = shop.Refer(VOVERAD019::BXUtils().PlaneCreate({50, 30, 0}, VOVERAD019::GetXAxisDir()));
       return Prepare(shop, slot::CreateMirror, middle, Array<int>{shop.Refer(FaceAt(shop.other, {0, 30, 10}))},
                      Array<int>{shop.Refer(FaceAt(shop.other, {100, 30, 10}))});
     }},
    {"taper",
     [](Workshop& shop) {
       const int options = shop.part.Call(slot::CreateTaperOptions);
       return Prepare(shop, slot::Taper, Array<int>{shop.At({0, 30, 10})}, kUp, 0.05,
                      Array<Array<int>>{{EdgeAt(shop.body, {0, 30, 0})}}, options);
     }},
    {"staged taper",  // whose configure makes a sheet, to see how the face will lie to the other one
     [](Workshop& shop) {
       const Array<Array<int>> feet{{EdgeAt(shop.other, {0, 30, 0})}};
       const int options = shop.part.Call(slot::CreateTaperOptions), side = FaceAt(shop.other, {0, 30, 10});
       shop.Relate(RelationTypePerpendicular, {side, FaceAt(shop.other, {50, 0, 10})});
       return Stage(
           shop,
           [=, &shop] {
             shop.part.Call(slot::OperationSetTaper, Array<int>{side}, feet, Array<double>{0.05}, kUp, options);
           },
           nullptr);
     }},
    {"replace",
     [](Workshop& shop) {
       const int plane = VOVERAD019::BXUtils().PlaneCreate({-2, 0, 0}, VOVERAD019::Dir(-1, 0, 0.05));
       return Prepare(shop, slot::ReplaceFaces, Array<int>{shop.At({0, 30, 10})}, Array<int>{plane}, Array<int>{1}, 0);
     }},
    {"delete",
     [](Workshop& shop) {
       const int options = shop.part.Call(slot::CreateDeleteFacesOptions);
       return Prepare(shop, slot::DeleteFaces, shop.FacesOfBoss(), options);
     }},
    {"cut",
     [](Workshop& shop) {
       const int options = shop.part.Call(slot::CreateCutOptions);
       return Prepare(shop, slot::Cut, shop.FacesOfBoss(), 0, options);
     }},
    {"paste",
     [](Workshop& shop) {
       const int tool = shop.part.Call(slot::Copy, shop.FacesOfBoss(), 0, shop.part.Call(slot::CreateCopyOptions));
       shop.part.Call(slot::InstanceSetTransform, tool, MovedBy({-70, 0, 0}));
       const int target = shop.part.Call(slot::CreateInstance, shop.body, MovedBy({0, 0, 0}));
       return Prepare(shop, slot::PasteBody, tool, target, shop.part.Call(slot::CreatePasteOptions));
     }},
    {"plate",
     [](Workshop& shop) {
       const Array<int> top{TopFace(shop.other)}, bottom{FaceAt(shop.other, {50, 30, 0})};
       return Prepare(shop, slot::MakePlate, 1, top, bottom, 20.0, Array<int>(), 0);
     }},
    {"feature",
     [](Workshop& shop) -> Action {
       const int options = shop.part.Call(slot::CreateMakeFeatureOptions);
       shop.part.Call(slot::MakeFeatureOptionsSetUnders, options, Array<int>{shop.At({5, 5, 20})}, Array<int>{1}, 1);
       return [&shop, options, faces = shop.FacesOfBoss()] {
         // Made anew at each try, so that a call that changes the labels cannot spoil the next
         // one. They number the faces in the order of kBoss, the top first.
         Array<int> labels{1, 2, 3, 4, 5};
         shop.part.Call(slot::MakeFeature, faces, labels, 5, 7, options);
         return shop.IsDone();
       };
     }},
    {"shell",
     [](Workshop& shop) {
       const int options = shop.part.Call(slot::CreateShellOptions);
       shop.part.Call(slot::ShellOptionsSetShellType, options, ShellTypeInwards);
       shop.part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(shop.other)});
       return Prepare(shop, slot::Shell, 2.0, shop.other, options);
     }},
    {"offset",
     [](Workshop& shop) {
       return Prepare(shop, slot::OffsetFaces, Array<int>{shop.At({0, 30, 10})}, Array<double>{5}, 0);
     }},
    {"blend radius",
     [](Workshop& shop) {
       // A place on the middle of the rounding along the edge at y 60 and z 20. Its axis runs at y
       // 57 and z 17, and half way round, the radius of 3 adds 2.12 to each, which gives y 59.12
       // and z 19.12.
       const double aside = 3 * std::sqrt(0.5);
       return Prepare(shop, slot::EditBlendRadius, Array<int>{shop.At({50, 57 + aside, 17 + aside})}, 4.0);
     }},
    {"spacing", [](Workshop& shop) { return Prepare(shop, slot::RectangularPatternEditXSpacing, shop.pattern, 18.0); }},
    {"staged spacing",
     [](Workshop& shop) {
       const auto stage = [&shop] {
         shop.part.Call(slot::OperationSetDragRectangularFacePatternXSpacing, shop.pattern);
       };
       const auto step = [&shop] {
         shop.part.Call(slot::OperationStepDragRectangularFacePatternXSpacing, shop.pattern, 18.0);
       };
       return Stage(shop, stage, step);
     }},
    {"update",
     [](Workshop& shop) -> Action {
       // The value is only set here. The bodies follow in the action, where Update has to bring
       // the two faces from 20 apart to 25. Success is read from the status it returns, not from
       // Result.
       shop.part.Call(slot::RelationSetValue, shop.part.Call(slot::GetRelation, 0), 25.0);
       return [&shop] { return shop.part.Call(slot::Update) == UpdateStatusModelChanged; };
     }},
    {"drag",
     [](Workshop& shop) {
       return DragAlong(shop, shop.At({0, 30, 10}), {-5, 0, 0}, ConfigureAlgorithm1);
     }},
    {"drag with the second algorithm",
     [](Workshop& shop) {
       return DragAlong(shop, shop.At({0, 30, 10}), {-5, 0, 0}, ConfigureAlgorithm2);
     }},
    {"drag of a drawing",
     [](Workshop& shop) {
       return DragAlong(shop, EdgeAt(shop.drawing, {60, 25, 0}), {5, 0, 0}, ConfigureAlgorithm2);
     }},
    {"direct drag",  // a step that is refused leaves the next one free
     [](Workshop& shop) -> Action {
       shop.Select(shop.At({0, 30, 10}));
       return [&shop] {
         const double out[] = {-1, 0, 0}, place[] = {-5, 0, 0};
         shop.part.Call(slot::DragLinearStart, kOrigin, out, kOrigin);
         if (!shop.IsDone()) return false;
         const auto step = [&] { return shop.part.Call(slot::DragLinearStep, place) == UpdateStatusModelChanged; };
         // A refused step has to leave the drag running: once memory is freed, the same step is
         // expected to succeed without a new start.
         if (!step()) {
           FreeMemory();
           EXPECT_TRUE(step()) << shop.part.Result();
         }
         shop.part.Call(slot::DragLinearEnd);
         if (shop.IsDone()) return true;
         FreeMemory();
         shop.part.Call(slot::DragLinearEnd);
         return shop.IsDone();
       };
     }},
    {"deleted edge",
     [](Workshop& shop) {
       const int options = shop.part.Call(slot::CreateDeleteProfileEdgesOptions);
       return Prepare(shop, slot::DeleteProfileEdges, Array<int>{EdgeAt(shop.drawing, {55, 5, 0})}, options);
     }},
    {"relation value",
     [](Workshop& shop) {
       const int relation = shop.part.Call(slot::GetRelation, 0);
       const auto stage = [&shop, relation] { shop.part.Call(slot::OperationSetDragRelationValue, relation); };
       const auto step = [&shop, relation] { shop.part.Call(slot::OperationStepDragRelationValue, relation, 25.0); };
       return Stage(shop, stage, step);
     }},
    {"undo",
     [](Workshop& shop) {
       const int mark = shop.part.Call(slot::CreateMark);
       shop.Relate(RelationTypeParallel, {shop.At({0, 30, 10}), shop.At({100, 30, 10})});
       shop.part.Call(slot::OffsetFaces, Array<int>{shop.At({0, 30, 10})}, Array<double>{5}, 0);
       return Roll(shop, mark, 1);
     }},
    {"redo",
     [](Workshop& shop) {
       const int mark = shop.part.Call(slot::CreateMark);
       shop.Relate(RelationTypeParallel, {shop.At({0, 30, 10}), shop.At({100, 30, 10})});
       shop.part.Call(slot::OffsetFaces, Array<int>{shop.At({0, 30, 10})}, Array<double>{5}, 0);
       const int done = shop.part.Call(slot::CreateMark);
       shop.part.Call(slot::RollToMark, mark);
       return Roll(shop, done, 2);
     }},
    {"file",
     [](Workshop& shop) -> Action {
       return [&shop, file = TestFilePath("ScarceMemoryTest.xml")] {
         shop.part.Call(slot::DebugSaveToFile, file.c_str());
         std::filesystem::remove(file);
         return shop.IsDone();
       };
     },
     true},
};

// Of an edit: the calls that it makes of the kernel and the toolkit, which fail with a code, or its allocations.
struct Failure {
  int code;    // none for an allocation
  bool lasts;  // until the host frees memory
  int nth = 0;
};

struct Course {
  int allocations = 0, calls = 0;
  std::string bodies;  // afterwards
};

// What an edit does that has all the memory it needs.
Course Follow(Workshop& shop, const Action& run) {
  // The edit runs in a process of its own, so that shop stays as prepared for the tries to come.
  // Only text comes back, hence the counts are written into it.
  const std::string told = InProcess([&] {
    const int allocations = AllocationsSoFar(), calls = CallsSoFar();
    EXPECT_TRUE(run()) << shop.part.Result();
    // Taken before Look, whose own allocations and calls do not belong to the edit.
    const int allocated = AllocationsSoFar() - allocations, called = CallsSoFar() - calls;
    return std::to_string(allocated) + ' ' + std::to_string(called) + ' ' + shop.Look();
  });
  Course course;
  int end = 0;
  // %n gives the length of what was read, and the rest is the look: of "120 35 2 bodies", the
  // first 7 characters go to the counts and the look starts at the 2.
  std::sscanf(told.c_str(), "%d %d %n", &course.allocations, &course.calls, &end);
  course.bodies = told.substr(end);
  return course;
}

// All, or some fifty, the last ones among them: what fails late finds much to take back.
std::vector<Failure> ChooseFailures(const Course& course, bool areAll) {
  std::vector<Failure> chosen;
  const Failure kinds[] = {
      {BX::Error::Ok, false}, {BX::Error::Ok, true}, {BX::Error::NoMemory, false}, {BX::Error::WrongEntity, false}};
  for (const auto& [code, lasts, first] : kinds) {
    const int count = code ? course.calls : course.allocations;
    constexpr int kSome = 20, kLast = 5;
    // With 1000 allocations the step is 50: 50, 100 and so on to 950 are chosen, then 996 to 1000,
    // 24 in all. A count below 40 gives a step of 1, so nothing is left out. The two loops do not
    // overlap, and a count of 0 gives no failure.
    const int step = areAll ? 1 : std::max(1, count / kSome);
    for (int nth = step; nth <= count - kLast; nth += step) chosen.push_back({code, lasts, nth});
    for (int nth = std::max(1, count - kLast + 1); nth <= count; ++nth) chosen.push_back({code, lasts, nth});
  }
  return chosen;
}

void Try(Workshop& shop, const Action& run, const Failure& failure, const std::string& before,
         const std::string& after) {
  // There have to be as many live arrays after the first run, done or refused, as before it; more
  // would be a leak.
  const int arrays = LiveArrays();
  bool isDone = false;
  {
    // Both guards are set each time, and one of them is idle: INT_MAX lies far beyond the calls of
    // an edit, and 0 fails no allocation. The block ends them before the checks, which need memory
    // themselves, and before the next try.
    const FailingCall call(nullptr, failure.code ? failure.nth : INT_MAX, failure.code);
    const FailingAllocation allocation(failure.code ? 0 : failure.nth, failure.lasts);
    try {
      isDone = run();
    } catch (const std::bad_alloc&) {  // the host's own
    }
  }
  EXPECT_EQ(arrays, LiveArrays());
  if (!isDone) {
    ExpectSameText(before, DescribeModel(shop.part, shop.GetBodies()), "refused");
    // Nothing is prepared again in between, so a refusal also has to leave usable what the action
    // has captured, such as faces and options.
    EXPECT_TRUE(run()) << "the next try is refused with " << shop.part.Result();
  }
  // Both ways lead to the model that Follow saw, so a late success may differ in nothing from an
  // unhindered one.
  ExpectSameText(after, shop.Look(), isDone ? "done" : "done at the next try");
  shop.part = InteractionHandle(shop.host.Record());  // what is left over shows when it ends
}

}  // namespace

// With EVERY_FAILURE_OF set to the name of an edit, or to "all", no allocation and no call is left out.
TEST(ScarceMemory, LeavesEditsDoneOrUndone) {
  const char* const chosen = std::getenv("EVERY_FAILURE_OF");
  Workshop shop;
  const auto tryShare = [&](int share, int shares) {
    for (const Edit& edit : edits) {
      if (chosen && std::string_view(chosen) != "all" && std::string_view(chosen) != edit.what) continue;
      // One process for each edit, as its preparation changes shop and the next edit has to find
      // it untouched.
      InProcess([&] {
        SCOPED_TRACE(edit.what);
        const Action run = edit.prepare(shop);
        const std::string before = DescribeModel(shop.part, shop.GetBodies());
        const Course course = Follow(shop, run);
        // Any value of the variable makes the pointer true, so the edits it names are tried with
        // each of their failures.
        const std::vector<Failure> failures = ChooseFailures(course, chosen);
        // The shares take turns: of 4, share 1 takes the failures 1, 5, 9 and so on. Each share
        // prepares and follows the edit itself, so all have to arrive at the same list for nothing
        // to be missed.
        for (std::size_t j = share; j < failures.size(); j += shares) {
          if (edit.leavesLabels && failures[j].lasts) continue;
          const char* const kind = failures[j].code ? "call " : failures[j].lasts ? "from allocation " : "allocation ";
          SCOPED_TRACE(kind + std::to_string(failures[j].nth));
          // Another process for each failure, since Try leaves shop with a changed model and its
          // interaction ended.
          InProcess([&] {
            LimitProcessorTime(60);
            Try(shop, run, failures[j], before, course.bodies);
            return std::string();
          });
        }
        return std::string();
      });
    }
  };
  InProcesses(tryShare);
}

// An interaction that could not be made is known to nobody.
TEST(ScarceMemory, MakesAnInteractionOrNone) {
  Host host;
  const auto make = [&] { return InteractionHandle(host.Record()).Call(slot::CreateInteraction, kNewestVersion); };
  const int before = AllocationsSoFar();
  host.Adopt(make());
  // Takes in adopting and ending as well, so the last values of nth may lie beyond what make
  // allocates. Then it simply succeeds.
  const int count = AllocationsSoFar() - before;
  for (int nth = 1; nth <= count; ++nth) {
    int tag = 0;
    {
      const FailingAllocation allocation(nth);
      tag = make();
    }
    EXPECT_EQ(tag ? 1 : 0, VOVERAD019::TagManager::GetThisUnitInteractionCount()) << nth;
    // The handle that Adopt returns is dropped at once, which ends the interaction, so the next
    // round starts from none. The failure is over by then.
    host.Adopt(tag);
  }
}

// Who closes a document has no other way to be rid of it.
TEST(ScarceMemory, EndsAnInteraction) {
  Workshop shop;
  // Runs in a process of its own, so that each call finds the interaction of shop still open. It
  // answers with the number of allocations, which the first call, with an nth of 0, measures
  // without any failure.
  const auto end = [&](int nth, bool lasts) {
    return InProcess([&] {
      const int before = AllocationsSoFar();
      {
        const FailingAllocation allocation(nth, lasts);
        shop.part = InteractionHandle(shop.host.Record());
      }
      EXPECT_EQ(0, VOVERAD019::TagManager::GetThisUnitInteractionCount());
      return std::to_string(AllocationsSoFar() - before);
    });
  };
  const int count = std::stoi(end(0, false));
  for (int nth = 1; nth <= count; ++nth) {
    SCOPED_TRACE("allocation " + std::to_string(nth));
    end(nth, false);
    end(nth, true);
  }
}

// A document is read whole or not at all, whichever call of the kernel or allocation fails.
TEST(ScarceMemory, ReadsAWholeDocumentOrNone) {
  HostedEdit edit;
  const int top = edit.part.Call(slot::CreateReference, edit.top, 0);
  // The id is what finds this reference to the body again in a document that has been read, to
  // show that it came with its entity.
  const int id = edit.part.Call(slot::ObjectGetId, edit.part.Call(slot::CreateReference, edit.body, 0));
  edit.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{top});
  const std::string file = TestFilePath("ScarceMemoryTest.xml");
  edit.part.Call(slot::DebugSaveToFile, file.c_str());
  const auto read = [&] {
    return InteractionHandle(edit.host.Record()).Call(slot::DebugCreateFromFile, kNewestVersion, file.c_str());
  };
  const auto countBodies = [] { return VOVERAD019::QORBody::GetSessionMainBodies(kNewestVersion).size(); };
  // Measures one read without failure. The counts below take in adopting and ending too, so the
  // highest values of nth may fail nothing in the read, which then gives a document.
  const int calls = CallsSoFar(), allocations = AllocationsSoFar();
  edit.host.Adopt(read());
  const struct {
    const char* what;
    int count;
    bool isCall, lasts;
  } kinds[] = {
      {"call ", CallsSoFar() - calls, true, false},
      {"allocation ", AllocationsSoFar() - allocations, false, false},
      {"from allocation ", AllocationsSoFar() - allocations, false, true},
  };
  InProcesses([&](int share, int shares) {
    for (const auto& kind : kinds) {
      for (int nth = 1 + share; nth <= kind.count; nth += shares) {
        SCOPED_TRACE(kind.what + std::to_string(nth));
        // Many rounds share one process, so each compares with counts taken at its own start.
        const std::size_t bodies = countBodies();
        const int interactions = VOVERAD019::TagManager::GetThisUnitInteractionCount();
        int tag = 0;
        {
          const FailingCall call(nullptr, kind.isCall ? nth : INT_MAX, BX::Error::NoMemory);
          const FailingAllocation allocation(kind.isCall ? 0 : nth, kind.lasts);
          tag = read();
        }
        if (tag) {
          InteractionHandle part = edit.host.Adopt(tag);
          // A tag promises the whole document: the reference has to be there under its id and lead
          // to an entity.
          EXPECT_NE(0, part.Call(slot::ReferenceGetEntity, part.Call(slot::ObjectFindFromId, id)));
        } else if (!kind.lasts) {  // else there is no memory to delete a body either
          EXPECT_EQ(bodies, countBodies());
        }
        // The handle above has gone out of scope and ended its interaction, so the count has to be
        // the same with a document or without.
        EXPECT_EQ(interactions, VOVERAD019::TagManager::GetThisUnitInteractionCount());
      }
    }
  });
  std::filesystem::remove(file);
}

// A host that cannot end its edit gives it up.
TEST(ScarceMemory, LetsAnEditBeAbortedThatCannotEnd) {
  Workshop shop;
  InteractionHandle& part = shop.part;
  const std::string before = shop.Look();
  part.Call(slot::OperationSetDragOffsetValues, Array<int>{shop.At({0, 30, 10})}, 0);
  EXPECT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  Array<double> offset{5};
  part.Call(slot::OperationStepDragOffsetValues, offset);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  // Ended in another process, so that the edit here stays open for each round below.
  const int count = std::stoi(InProcess([&] {
    const int allocations = AllocationsSoFar();
    part.Call(slot::OperationEnd);
    return std::to_string(AllocationsSoFar() - allocations);
  }));
  // Without allocations the loop would test nothing and still pass.
  EXPECT_LT(0, count);
  for (int nth = 1; nth <= count; ++nth) {
    SCOPED_TRACE(nth);
    InProcess([&] {
      {
        const FailingAllocation allocation(nth);
        part.Call(slot::OperationEnd);
      }
      if (shop.IsDone()) return std::string();
      // Called with memory at hand again. It has to take back the offset of 5 as well, to the look
      // that shop had before the operation was staged.
      part.Call(slot::OperationAbort);
      EXPECT_TRUE(shop.IsDone()) << part.Result();
      ExpectSameText(before, shop.Look(), "aborted");
      return std::string();
    });
  }
}

// Also where a host ends its edit after a step that was refused, as those before it were not.
TEST(ScarceMemory, KeepsNothingOfARefusedStep) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const std::string before = Dump(edit.body);
  edit.Select(edit.top);
  EXPECT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 3})) << part.Result();
  const int count = std::stoi(InProcess([&] {
    const int allocations = AllocationsSoFar();
    StepLinearDrag(part, {0, 0, 5});
    return std::to_string(AllocationsSoFar() - allocations);
  }));
  constexpr int kLast = 100;  // what fails late finds much to take back
  // Where the step takes 100 allocations or fewer, nth starts below 1. FailingAllocation then
  // fails nothing, as its run lies no later than the allocations already made, and the step goes
  // through.
  for (int nth = count - kLast; nth <= count; ++nth) {
    SCOPED_TRACE(nth);
    InProcess([&] {
      UpdateStatus status = UpdateStatusFailed;
      {
        const FailingAllocation allocation(nth);
        status = StepLinearDrag(part, {0, 0, 5});
      }
      part.Call(slot::OperationEnd);
      // Ending after a refused step drops the whole drag: the body is back where it was before the
      // step to 3, although that one had succeeded.
      if (status != UpdateStatusModelChanged) ExpectSameText(before, Dump(edit.body), "ended");
      return std::string();
    });
  }
}

namespace {

// Curves and surfaces remember what they have looked for. They answer the same when there was no memory for that.
template <class Make, class Error>
void ExpectSameAnswers(const Make& make, const Error& errorOf) {
  bool isRefused = true;
  // Fails one allocation later in each round, until a round passes with no bad_alloc. The geometry
  // is made anew before memory gets scarce, so it has been asked nothing yet.
  for (int nth = 1; isRefused; ++nth) {
    const auto geometry = make();
    isRefused = false;
    // The second pass asks the same geometry with memory at hand, to see that a failure in the
    // first has left nothing half remembered.
    for (const bool isScarce : {true, false}) {
      const FailingAllocation allocation(isScarce ? nth : 0);
      try {
        const double off = errorOf(*geometry);
        // Written so that NaN counts as wrong too, which a test for off >= 1e-9 would let pass.
        if (!(off < 1e-9)) ADD_FAILURE() << off << " off after allocation " << nth;
      } catch (const std::bad_alloc&) {
        isRefused = true;
      }
    }
  }
}

}  // namespace

// Cuts the blend between two cylinders with a slanted plane and builds the curve of that cut
// afresh for each round. Its points are compared with those of the first curve at 51 parameters
// along the piece, and the greatest distance counts.
TEST(ScarceMemory, LeavesCurvesWhereTheyRun) {
  const kernel::Box room = kernel::Box::Around({}, 12);
  const kernel::SurfacePtr thick = kernel::MakeCylinder({}, 5), thin = kernel::MakeCylinder({{}, {1, 0, 0}}, 2),
                           fillet = kernel::MakeBlend(thick, thin, 1, 1, {6, 0, 3}, room),
                           wall = kernel::MakePlane({{0, 0.5, 0}, {0, 1, 0.1}});
  const kernel::MeetingPiece piece = kernel::IntersectSurfaces(fillet, wall, room).pieces.at(0);
  const auto& known = dynamic_cast<const kernel::IntersectionCurve&>(*piece.curve);
  ExpectSameAnswers([&] { return kernel::MakeIntersectionCurve(known.a, known.b, known.chart); },
                    [&](const kernel::Curve& curve) {
                      double most = 0;
                      for (int i = 0; i <= 50; ++i) {
                        const double t = piece.interval.At(i / 50.0);
                        most = std::max(most, kernel::Distance(known.Point(t), curve.Point(t)));
                      }
                      return most;
                    });
}

// Who looks from the other end of most of a circle does not come to the nearest place.
TEST(ScarceMemory, LeavesNearestPlacesWhereTheyAre) {
  const kernel::CurvePtr low = kernel::MakeCircle({}, 20), high = kernel::MakeCircle({{0, 0, 50}, {0, 0, 1}}, 20);
  const kernel::Interval most{0, 4.4};
  // The factor 0.9 puts the place 2 inside the circle of 20, on the same ray, so the nearest point
  // is the one at 4.2. On the way there from t 0 the distance first grows, up to t 1.06 opposite
  // the place, so a search that only goes downhill from that end would stay at 0.
  const Vec3 nearest = low->Point(4.2), place = 0.9 * nearest;
  const auto errorOf = [&](const auto& geometry) {
    return kernel::Distance(nearest, geometry.Point(geometry.Nearest(place)));
  };
  const auto readLow = [&](double t, Vec3 d[2]) { low->Evaluate(t, 1, d); };
  ExpectSameAnswers([&] { return kernel::FitHermite(readLow, {0, 1, 2, 3, 4.2, 4.4}, 1e-12, false); }, errorOf);
  ExpectSameAnswers([&] { return kernel::MakeRuled(*low, most, *high, most); }, errorOf);
}
