// Any calls at random of a host with some interactions, a tenth of them from within its callbacks. The variable
// RANDOM_CALLS asks for that many runs, RANDOM_CALLS_FIRST for the first one. A single run tells each call, in this
// process.

#include <gtest/gtest.h>

#include <deque>
#include <iostream>

#include "AnyInput.h"
#include "OneOfEach.h"
#include "Processes.h"
#include "RandomChoices.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/Places.h"
#include "host/slots/All.h"
#include "modelling/FeatureHosts.h"

using namespace QOR;

namespace {

using List = Array<int>;

// Run calls LookForOthers before its body stands, and that body needs the complete struct, so both
// are declared ahead.
struct RandomCalls;
void LookForOthers(RandomCalls& model, InteractionHandle& part);

// One run is a chain of weighted draws from kSteps. Call draws and takes a step, the step calls
// the host, and a callback of the host may come back through Interfere into Call. OneOfEach stands
// before RandomChoices among the bases, because bases are built in that order and RandomChoices
// keeps references to host and part.
struct RandomCalls : testing::Test, OneOfEach, RandomChoices {
  static constexpr int kCalls = 80;  // of one run

  RandomCalls() : RandomChoices(host, part) {
    MakeFeature(featured, KYM::FeatureType::Rigid, kBoss, {{5, 5, 20}});
    MakeFeature(featured, KYM::FeatureType::Complex,
                {{20, 30, 10}, {10, 30, 15}, {30, 30, 15}, {20, 20, 15}, {20, 40, 15}}, {{5, 5, 20}});
    bodies.push_back(featured);
    // The faces get references up front, so that AnyReference has some to pick from at the first
    // call.
    for (const int body : {plate, featured}) {
      for (const int face : VOVERAD019::QORBody::FromTag(body).GetOwnFaces()) Refer(face);
    }
  }

  // An entry of the table. The weight counts against the sum of all weights, so a new entry makes
  // every other one a little rarer.
  struct Step {
    const char* what;
    int weight;
    void (*take)(RandomCalls& model, InteractionHandle& part);
  };
  static const std::vector<Step> kSteps;

  // Both generators start from the number, so a run can be repeated by its number. Telling draws
  // nothing and so doesn't change the choices.
  void Run(int number, bool tells) {
    random.seed(number);
    dice.seed(number);
    onlyKnownEnumerators = true;
    // This comes before SetCallbacks and LookForOthers, so callbacks can already interfere while
    // the run is being set up.
    asked = this;
    isTelling = tells;
    SetCallbacks(part);
    LookForOthers(*this, part);
    // The loop has no increment since Call counts for itself, inner calls included. A batch within
    // a callback can therefore carry the count a little past kCalls.
    for (calls = 0; calls < kCalls;) Call();
    // From here on Interfere returns at once, so callbacks during the teardown of the fixture make
    // no more calls.
    asked = nullptr;
  }
  void Call() {
    // The tags are collected at counts 0, 8, 16 and so on, so they exist before the first step is
    // taken.
    if (calls++ % 8 == 0) CollectTags();
    // Three of four calls go to part, the fourth to one of the others once there are some. Ended
    // interactions stay in that list and can be drawn as well.
    InteractionHandle& own = others.empty() || Any(4) ? part : others[Any(int(others.size()))];
    int left = 0;
    for (const Step& step : kSteps) left += step.weight;
    // A draw below the sum of the weights walks down the table until it falls within an entry.
    // With 47, "any" takes off 40 and "selection" 5, and the remaining 2 is below the 5 of
    // "stage", which is taken. As the draw is less than the sum, the walk can't pass the last
    // entry.
    left = Any(left);
    const Step* step = kSteps.data();
    while (left >= step->weight) left -= step++->weight;
    // This is written before the step is taken, so the last line names the culprit when a call
    // ends the process. Calls from within callbacks are indented by their depth.
    if (isTelling) std::cerr << std::string(2 * depth, ' ') << own.Tag() << " " << step->what << std::endl;
    step->take(*this, own);
  }

  // What a callback does before it answers. Some are asked thousands of times.
  static void Interfere() {
    // No calls are made outside a run, at the second level of nesting, or while inner calls are
    // more than a tenth of all. With 30 calls, 3 inner ones still let it go on and 4 don't. Of
    // what is left, half is drawn to do nothing. Any comes last, so that callbacks turned away
    // earlier use up no random number.
    if (!asked || asked->depth == 2 || 10 * asked->callsWithin > asked->calls || asked->Any(2)) return;
    ++asked->depth;
    // One to eight calls. The limit of a tenth is checked before a batch only, so a batch can
    // overshoot it, and the next ones wait until the count has caught up.
    for (int i = asked->Any(8); i >= 0; --i, ++asked->callsWithin) asked->Call();
    --asked->depth;
  }
  template <class Callback>
  struct Asks;
  // Takes the signature apart to make a function that fits the callback type exactly, whatever its
  // parameters. It ignores them, interferes, and answers true for bool, otherwise the
  // value-initialised answer, which is zero for numbers and enumerators and nothing for void.
  template <class Answer, class... Parameters>
  struct Asks<Answer (*)(Parameters...)> {
    static Answer Call(Parameters...) {
      Interfere();
      if constexpr (std::is_same_v<Answer, bool>) return true;
      return Answer();
    }
  };
  // Here PocketHost does the removal and its status is the answer. Other calls can come both
  // before the removal and after it, while the host is still waiting for that answer.
  static FeatureProcedureCallbackStatus RemovePocket(int a, int feature, int b, int c, int d, int e) {
    Interfere();
    const auto status = PocketHost::Remove(a, feature, b, c, d, e);
    Interfere();
    return status;
  }
  // Static and given its interaction, so that the steps which make a further interaction can use
  // it too.
  static void SetCallbacks(InteractionHandle& part) {
    part.Call(slot::SetFindAcceptRelationCallback, Asks<AcceptRelationCallback>::Call);
    part.Call(slot::SetFoundRelationshipCallback, Asks<FoundRelationshipCallback>::Call);
    part.Call(slot::SetClashCallback, Asks<ClashCallback>::Call, nullptr, "");
    part.Call(slot::SetSurfaceExtensionCallback, Asks<SurfaceExtensionCallback>::Call);
    part.Call(slot::SetFeatureTransformCallback, Asks<FeatureTransformCallback>::Call);
    part.Call(slot::SetFeaturePostApplyCallback, Asks<FeaturePostApplyCallback>::Call);
    part.Call(slot::SetFeatureRemakeCallback, Asks<FeatureRemakeCallback>::Call);
    part.Call(slot::SetComplexProceduralFeatureCallbacks, RemovePocket, Asks<ComplexFeatureRecreateCallback>::Call,
              Asks<ComplexFeaturePriorityCallback>::Call, Asks<ComplexFeatureConstructionCallback>::Call);
    part.Call(slot::SetRigidProceduralFeatureRemoveRecreateCallbacks, Asks<RigidFeatureRemoveCallback>::Call,
              Asks<RigidFeatureRecreateCallback>::Call);
  }

  // Builds the list anew from the objects, part, and the bodies still valid, with about one in six
  // of their faces and edges. Until the next time it can hold tags of things that have ended
  // since.
  void CollectTags() {
    const std::vector<int> all = All();
    tags.assign(all.begin(), all.end());
    tags.push_back(part.Tag());
    for (const int body : bodies) {
      // A body that has ended stays in bodies, so it has to be asked for before its shape is read.
      if (!VOVERAD019::BXUtils().EntityIsValid(body)) continue;
      const VOVERAD019::QORBody shape = VOVERAD019::QORBody::FromTag(body);
      tags.push_back(body);
      for (const auto& entities : {shape.GetOwnFaces(), shape.GetOwnEdges()}) {
        for (const int entity : entities) {
          if (Any(6) == 0) tags.push_back(entity);
        }
      }
    }
  }
  // Answers 0 when the drawn body has ended or has no faces. The steps pass that on to the host
  // like any other tag.
  int AnyFace() {
    const int body = AnyOf(bodies);
    if (!VOVERAD019::BXUtils().EntityIsValid(body)) return 0;
    const auto faces = VOVERAD019::QORBody::FromTag(body).GetOwnFaces();
    return AnyOf({faces.begin(), faces.end()});
  }
  // Lengths run from -7.5 to 7.5 in steps of 1 along a single axis. The half keeps them from being
  // zero.
  Vec3 AnyPlace() {
    const double length = Any(16) - 7.5;
    const Vec3 ways[] = {{length, 0, 0}, {0, length, 0}, {0, 0, length}};
    return ways[Any(3)];
  }

  // A deque, because Call holds a reference to an element while the step it takes, or a callback
  // within it, may push another one. Adding at the end of a deque leaves references valid, which a
  // vector wouldn't.
  std::deque<InteractionHandle> others;
  int calls = 0, callsWithin = 0, depth = 0;  // within callbacks
  bool isTelling = false;
  // The callbacks are plain functions without an object, so this is their way to the model of the
  // current run.
  static inline RandomCalls* asked = nullptr;
  // Initialised before the body of the constructor, which puts its features on this plate.
  const int featured = MakePlate({.pockets = {{20, 30, 20, 20, 10}}, .bosses = {{50, 30, 20, 20, 10}}});
};

void StepAnywhere(RandomCalls& model, InteractionHandle& part) {
  const Vec3 to = model.AnyPlace();
  const double place[] = {to.x, to.y, to.z};
  // Only one coordinate differs from zero, so the sum is the signed length of the way: {0, -2.5,
  // 0} gives -2.5.
  Array<double> offsets{to.x + to.y + to.z};
  // Both kinds of step are sent, whichever kind of drag was staged, and also when none was.
  part.Call(slot::OperationStepDragLinear, place);
  part.Call(slot::OperationStepDragOffsetValues, offsets);
  part.Call(slot::OperationUpdate);
}

void Stage(RandomCalls& model, InteractionHandle& part) {
  const double origin[] = {0, 0, 0};
  const Vec3 to = model.AnyPlace();
  const double way[] = {to.x, to.y, to.z};
  // One in five stages an offset, one in five the value of a relation, and the remaining three a
  // linear drag. Without any relation the value is asked of tag 0.
  switch (model.Any(5)) {
    case 0:
      part.Call(slot::OperationSetDragOffsetValues, List{model.AnyFace()}, 0);
      break;
    case 1:
      part.Call(slot::OperationSetDragRelationValue, model.AnyOf(model.All(ObjectTypeRelation)));
      break;
    default:
      part.Call(slot::AddSelectedReference, model.AnyReference());
      part.Call(slot::OperationSetDragLinear, origin, way, origin);
  }
}

void LookForOthers(RandomCalls& model, InteractionHandle& part) {
  const bool areClasses = model.Any(2);
  part.Call(slot::SetGeometricFindAlgorithm,
            areClasses ? GeometricFindAlgorithmEquivalenceClassBased : GeometricFindAlgorithmRelationBased);
  part.Call(slot::SetRelationGeometryOption, FindRelationType(model.Any(6)), FindGeometryTypePlane,
            FindGeometryTypePlane, model.Any(3));
  GeometricFindData data;
  part.Call(slot::GetGeometricFindData, data);
  // The data is read, changed and written back, so what isn't touched here keeps its value. A
  // single draw decides a whole row, which is wanted in one of three cases, and levels that aren't
  // supported stay marked as such.
  for (auto& levels : data.levels) {
    const bool isWanted = model.Any(3) == 0;
    for (GeometricFindLevel& level : levels) {
      if (level != GeometricFindLevelNotSupported) level = isWanted ? GeometricFindLevelAll : GeometricFindLevelNone;
    }
  }
  part.Call(slot::SetGeometricFindData, data);
}

// The lambdas capture nothing, since only then do they convert to the function pointer in Step.
// What they need comes in as model and part.
const std::vector<RandomCalls::Step> RandomCalls::kSteps = {
    {"any", 40,
     [](RandomCalls& model, InteractionHandle& part) {
       const std::span<const AnyEntry> entries = AnyEntries();
       const AnyEntry& entry = entries[model.Any(int(entries.size()))];
       // The interaction may have ended while its handle is still in others, so it is looked up
       // anew and nothing is called when none is found. Entries that would end it are left to the
       // step for that, which spares part.
       Interface* const own = InterfaceManager::FindInterface(part.Tag());
       if (!own || EndsTheInteraction(entry)) return;
       if (model.isTelling) std::cerr << std::string(2 * model.depth, ' ') << "  " << entry.name << std::endl;
       entry.Call(model.host.Record().words.data(), *own);
     }},
    {"selection", 5,
     [](RandomCalls& model, InteractionHandle& part) {
       part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, model.AnyFace(), 0));
     }},
    {"stage", 5, Stage},
    {"configure", 4, [](RandomCalls&, InteractionHandle& part) { part.Call(slot::OperationConfigure); }},
    {"start", 4, [](RandomCalls&, InteractionHandle& part) { part.Call(slot::OperationStart); }},
    {"step", 6, StepAnywhere},
    {"end", 2, [](RandomCalls&, InteractionHandle& part) { part.Call(slot::OperationEnd); }},
    {"abort", 2, [](RandomCalls&, InteractionHandle& part) { part.Call(slot::OperationAbort); }},
    {"reset", 2, [](RandomCalls&, InteractionHandle& part) { part.Call(slot::OperationResetConfigure); }},
    {"clear", 4, [](RandomCalls&, InteractionHandle& part) { part.Call(slot::OperationClear); }},
    {"drag", 10,
     [](RandomCalls& model, InteractionHandle& part) {
       // A whole drag in its proper order, with one to three steps. Clearing before, ending and
       // clearing after are each left out at times, so later calls also meet an operation that is
       // still open.
       if (model.Any(2)) part.Call(slot::OperationClear);
       Stage(model, part);
       part.Call(slot::OperationConfigure);
       part.Call(slot::OperationStart);
       for (int i = model.Any(3); i >= 0; --i) StepAnywhere(model, part);
       if (model.Any(3)) part.Call(slot::OperationEnd);
       if (model.Any(3)) part.Call(slot::OperationClear);
     }},
    {"find", 6,
     [](RandomCalls& model, InteractionHandle& part) {
       part.Call(slot::FindGeometricRelations, Array<List>{{model.AnyOf(model.bodies), model.AnyFace()}},
                 Array<List>());
     }},
    {"other finds", 3, LookForOthers},
    {"algorithm", 2,
     [](RandomCalls& model, InteractionHandle& part) {
       part.Call(slot::SetConfigureAlgorithm, model.Any(2) ? ConfigureAlgorithm1 : ConfigureAlgorithm2);
     }},
    {"end of a find", 2,
     [](RandomCalls& model, InteractionHandle& part) { part.Call(slot::ClearFoundRelationships, model.Any(2) == 0); }},
    {"relation", 6,
     [](RandomCalls& model, InteractionHandle& part) {
       const RelationType types[] = {RelationTypeDistance, RelationTypeParallel, RelationTypeConcentric,
                                     RelationTypeCoPlanar, RelationTypeFixed,    RelationTypeRadius};
       // The order of types matters: the last two, at 4 and 5, take one end, and those up to 3
       // take two. The same reference can be drawn for both ends.
       const int type = model.Any(6);
       const List ends = type > 3 ? List{model.AnyReference()} : List{model.AnyReference(), model.AnyReference()};
       part.Call(slot::CreateRelation, types[type], ends);
     }},
    {"pattern", 3,
     [](RandomCalls& model, InteractionHandle& part) {
       part.Call(slot::CreateRectangularPattern, Array<List>{{model.AnyReference()}, {model.AnyReference()}}, 2, 1,
                 30.0, 0.0, model.AnyReference(), 0);
     }},
    {"mirror", 2,
     [](RandomCalls& model, InteractionHandle& part) {
       part.Call(slot::CreateMirror, model.AnyReference(), List{model.AnyReference()}, List{model.AnyReference()});
     }},
    {"class", 3,
     [](RandomCalls& model, InteractionHandle& part) {
       part.Call(slot::CreateEquivalenceClass, EquivalenceClassType(model.Any(4)),
                 List{model.AnyReference(), model.AnyReference()}, nullptr);
     }},
    {"end of an object", 5,
     [](RandomCalls& model, InteractionHandle& part) { part.Call(slot::DestroyObject, model.AnyOf(model.All())); }},
    {"bare", 1,
     [](RandomCalls& model, InteractionHandle& part) {
       part.Call(slot::MakeBodyBare, List{model.AnyOf(model.bodies)});
     }},
    {"deleted face", 3,
     [](RandomCalls& model, InteractionHandle& part) {
       part.Call(slot::DeleteFaces, List{model.AnyFace()}, part.Call(slot::CreateDeleteFacesOptions));
     }},
    {"offset", 3,
     [](RandomCalls& model, InteractionHandle& part) {
       part.Call(slot::OffsetFaces, List{model.AnyFace()}, Array<double>{model.Any(8) - 3.5}, 0);
     }},
    {"update", 2, [](RandomCalls&, InteractionHandle& part) { part.Call(slot::Update); }},
    {"propagation", 2,
     [](RandomCalls& model, InteractionHandle& part) {
       const List references{model.AnyReference()};
       part.Call(slot::OperationPropagate, &references);
     }},
    {"changeable", 1,
     [](RandomCalls&, InteractionHandle& part) {
       List entities;
       part.Call(slot::ComputeChangeableEntities, 0, nullptr, &entities);
     }},
    {"mark", 5, [](RandomCalls&, InteractionHandle& part) { part.Call(slot::CreateMark); }},
    {"roll", 5,
     [](RandomCalls& model, InteractionHandle& part) {
       const int count = part.Call(slot::GetMarkCount);
       // Any takes a remainder by its argument, so it must not be asked when there are no marks.
       if (count > 0) part.Call(slot::RollToMark, part.Call(slot::GetMark, model.Any(count)));
     }},
    {"file", 2,
     [](RandomCalls& model, InteractionHandle& part) {
       const std::string file = TestFilePath("RandomCalls.xml");
       part.Call(slot::DebugSaveToFile, file.c_str());
       const int read = part.Call(slot::DebugCreateFromFile, kNewestVersion, file.c_str());
       // The file is removed whether or not it could be read. Only an interaction that was made
       // joins the others, and it gets the callbacks as well.
       std::filesystem::remove(file);
       if (!read) return;
       model.others.push_back(model.host.Adopt(read));
       SetCallbacks(model.others.back());
     }},
    {"interaction", 2,
     [](RandomCalls& model, InteractionHandle&) {
       model.others.push_back(model.host.CreateInteraction());
       SetCallbacks(model.others.back());
     }},
    {"end of an interaction", 1,
     [](RandomCalls& model, InteractionHandle& part) {
       // Part must last for the whole run, because All and CollectTags ask it for the objects.
       // Others may end, and their handles stay in the list.
       if (part.Tag() != model.part.Tag()) part.Call(slot::DestroyInteraction);
     }},
};

}  // namespace

TEST_F(RandomCalls, EndNoProgram) {
  const int runs = NumberFrom("RANDOM_CALLS", 40), first = NumberFrom("RANDOM_CALLS_FIRST", 0);
  // A single run stays in this process and tells its calls, which suits a debugger.
  if (runs == 1) return Run(first, true);
  InProcesses([&](int share, int shares) {
    // The shares interleave: of 4, share 1 takes runs 1, 5, 9 and so on when first is 0. Run
    // expects nothing of the answers itself; what counts is that each process comes to its end
    // within the limit.
    for (int run = first + share; run < first + runs; run += shares) {
      SCOPED_TRACE("run " + std::to_string(run));
      InProcess([&] {
        LimitProcessorTime(60);
        Run(run, false);
        return "";
      });
    }
  });
}
