// Sessions at random: a host makes and changes objects of its own, while finds and drags bring theirs and take them
// back. The variable RANDOM_FINDS asks for that many sessions, RANDOM_FINDS_FIRST for the first one.

#include <gtest/gtest.h>

#include "HostedFind.h"
#include "ModelText.h"
#include "RandomChoices.h"
#include "adaptors/kernel/QORBody.h"
#include "api/Places.h"
#include "host/slots/All.h"

using namespace QOR;

namespace {

using List = Array<int>;

// Plays sessions of random steps against one interaction and checks the model after every step.
// The test builds a model seeded with the session's number, calls TakeStep until kSteps are done
// or something fails, and closes with End. TakeStep picks an entry of kKinds, whose function gets
// the model and works on its part, bodies and instances. Some steps are also rolled back and
// forward again, and the described model must match both times. The choices follow from the seed
// and from the order in which they are drawn, so an added or moved draw turns a number into
// another session.
struct RandomFinds : HostedFind, RandomChoices {
  static constexpr int kSteps = 40;  // of one session

  // HostedFind stands first among the bases, so host and part exist when RandomChoices is given
  // them. The members below are initialised before this body runs, hence bodies is filled here,
  // and no member initialiser may draw a choice, as the seed is not set yet.
  explicit RandomFinds(int number) : RandomChoices(host, part) {
    random.seed(number);
    for (const int body : bodies) {
      for (const int face : VOVERAD019::QORBody::FromTag(body).GetOwnFaces()) {
        // Any(n) gives 0 to n - 1, so about half of the faces start with a reference and the
        // others get theirs during the session, if at all.
        if (Any(2)) part.Call(slot::CreateReference, face, 0);
      }
    }
    part.Call(slot::SetConfigureAlgorithm, Any(2) ? ConfigureAlgorithm1 : ConfigureAlgorithm2);
    LookForAnything();
    part.Call(slot::CreateMark);
  }

  void LookForAnything() {
    Levels levels;
    for (int type = 0; type < GeometricFindRelationshipTypeMax; ++type) {
      // Each type is looked for with a chance of one in three. The list may stay empty, which is a
      // valid choice too.
      if (Any(3) == 0) levels.emplace_back(GeometricFindRelationshipType(type), GeometricFindLevelAll);
    }
    LookFor(levels);
  }
  int AnyClass() { return AnyOf(All(ObjectTypeEquivalenceClass)); }
  int AnyRelation() { return AnyOf(All(ObjectTypeRelation)); }
  int AnyFace(int body) {
    const auto faces = VOVERAD019::QORBody::FromTag(body).GetOwnFaces();
    return AnyOf({faces.begin(), faces.end()});
  }
  EquivalenceClassType AnyType() {
    const EquivalenceClassType types[] = {EquivalenceClassTypeIdentical, EquivalenceClassTypeSamePlane,
                                          EquivalenceClassTypeSameAxis, EquivalenceClassTypeSameDirection};
    return types[Any(4)];
  }
  bool IsStaged() {
    // The answer is in the result of the call and not in what it returns, so Result has to be read
    // before any other call is made.
    part.Call(slot::OperationGetType);
    return part.Result() != ResultTypeNoOperation;
  }

  struct Step {
    const char* what;
    // A plain function pointer is enough, because the lambdas of the table capture nothing and get
    // the model as their argument.
    void (*take)(RandomFinds& model);
  };
  static const std::vector<Step> kKinds;

  void TakeStep() {
    const Step& step = kKinds[Any(static_cast<int>(kKinds.size()))];
    // The name is added before the step is taken, so that a failure inside it is traced with the
    // whole history, the failing step last.
    told += std::string(told.empty() ? "" : ", ") + step.what;
    SCOPED_TRACE(told);
    // About a quarter of the steps are tried for undo, and only where no operation is staged.
    // While one is staged the second choice is not even drawn.
    const bool isUndone = !IsStaged() && Any(4) == 0;
    const int undo = isUndone ? part.Call(slot::CreateMark) : 0;
    const std::string before = isUndone ? DescribeModel(part, bodies) : "";
    step.take(*this);
    ExpectSound();
    if (Any(4) == 0) ExpectSameInFile();
    // A step that has itself staged an operation is not rolled back, though a mark was made for
    // it.
    if (!isUndone || IsStaged()) return;
    const std::string after = DescribeModel(part, bodies);
    // This mark has to be made before rolling back, as it is the only way forward again. After the
    // second roll the model is as the step left it, and the session goes on from there.
    const int redo = part.Call(slot::CreateMark);
    part.Call(slot::RollToMark, undo);
    ExpectSameText(before, DescribeModel(part, bodies), "undone");
    part.Call(slot::RollToMark, redo);
    ExpectSameText(after, DescribeModel(part, bodies), "done again");
  }

  // Then only the host's own objects are left.
  void End() {
    SCOPED_TRACE(told);
    // The last step may have left an operation staged or found objects in the model, so these go
    // first and the checks come after.
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearFoundRelationships, true);
    ExpectSound();
    ExpectSameInFile();
  }

  std::string told;
  // The order of these members matters: bodies needs plate and placed, and instances needs placed.
  const int plate =
      MakePlate({.holes = {{20, 15, 4}, {50, 15, 4}}, .bosses = {{20, 40, 10, 10, 10}, {50, 40, 10, 10, 10}}});
  const int placed = MakeBlock(40, 30, 20);
  const std::vector<int> bodies{plate, placed};
  // Both place the same block, 50 up, the second one also 50 along x.
  const List instances{part.Call(slot::CreateInstance, placed, MovedBy({0, 0, 50})),
                       part.Call(slot::CreateInstance, placed, MovedBy({50, 0, 50}))};
};

// Each kind is equally likely. Objects are picked without asking whether they suit the call, and
// no step looks at the result, so a refused call counts as a step like any other. What matters is
// what TakeStep checks afterwards.
const std::vector<RandomFinds::Step> RandomFinds::kKinds = {
    {"find",
     [](RandomFinds& model) {
       const int body = model.AnyOf(model.bodies), face = model.AnyFace(body);
       // Only the block has instances, so a face of the plate is always named with its own body.
       const bool isPlaced = body == model.placed && model.Any(2);
       model.part.Call(slot::FindGeometricRelations,
                       Array<List>{{isPlaced ? model.instances[model.Any(2)] : body, face}}, Array<List>());
     }},
    {"end of a find", [](RandomFinds& model) { model.part.Call(slot::ClearFoundRelationships, model.Any(3) > 0); }},
    {"other options",
     [](RandomFinds& model) {
       if (!model.IsStaged()) model.LookForAnything();
     }},
    {"class",
     [](RandomFinds& model) {
       const EquivalenceClassType type = model.AnyType();
       List members;
       // Counts down to 0 inclusive, so a class gets one to three members: a draw of 2 runs for 2,
       // 1 and 0. The same member may be drawn twice.
       for (int i = model.Any(3); i >= 0; --i) {
         // Classes of identical faces gather references, those of the other types gather classes.
         members.Add(type == EquivalenceClassTypeIdentical ? model.AnyReference() : model.AnyClass());
       }
       model.part.Call(slot::CreateEquivalenceClass, type, members, nullptr);
     }},
    {"class in places",
     [](RandomFinds& model) {
       // Two members, to go with the two entries of instances.
       const List members{model.AnyClass(), model.AnyClass()};
       model.part.Call(slot::CreateEquivalenceClass, model.AnyType(), members, &model.instances);
     }},
    {"member",
     [](RandomFinds& model) {
       const int shared = model.AnyClass(), member = model.Any(2) ? model.AnyReference() : model.AnyClass();
       model.part.Call(slot::EquivalenceClassAddMember, shared, member, 0);
     }},
    {"member less",
     [](RandomFinds& model) {
       const int shared = model.AnyClass();
       List members, places;
       // Without members there is nothing to draw an index from.
       if (model.part.Call(slot::EquivalenceClassGetMembers, shared, &members, &places) == 0) return;
       const int i = model.Any(members.GetSize());
       // The member and its place are read at the same index, then either removed or split off
       // into a class.
       if (model.Any(2))
         model.part.Call(slot::EquivalenceClassRemoveMember, shared, members[i], places[i]);
       else
         model.part.Call(slot::EquivalenceClassSplit, shared, List{members[i]}, List{places[i]});
     }},
    {"two classes in one",
     [](RandomFinds& model) { model.part.Call(slot::EquivalenceClassMerge, model.AnyClass(), model.AnyClass()); }},
    {"head", [](RandomFinds& model) { model.part.Call(slot::EquivalenceClassCreateHeadReference, model.AnyClass()); }},
    {"relation",
     [](RandomFinds& model) {
       const RelationType types[] = {RelationTypeDistance, RelationTypeParallel, RelationTypeCoPlanar};
       model.part.Call(slot::CreateRelation, types[model.Any(3)], List{model.AnyReference(), model.AnyReference()});
     }},
    {"end of a relation",
     [](RandomFinds& model) {
       const int relation = model.AnyRelation(), reference = model.part.Call(slot::RelationGetReference, relation, 0);
       model.part.Call(slot::RelationSetEndData, relation, reference, List{model.AnyRelation()}, List(),
                       Array<RelationEndBehaviourType>());
     }},
    {"mirror",
     [](RandomFinds& model) {
       model.part.Call(slot::CreateMirror, model.AnyReference(), List{model.AnyReference()},
                       List{model.AnyReference()});
     }},
    {"text",
     [](RandomFinds& model) { model.part.Call(slot::ObjectSetApplicationString, model.AnyOf(model.All()), "a"); }},
    {"end of an object",
     [](RandomFinds& model) {
       const int object = model.AnyOf(model.All());
       // Instances are spared because the model keeps their tags in instances and later steps use
       // them again.
       if (model.part.Call(slot::GetObjectType, object) != ObjectTypeInstance)
         model.part.Call(slot::DestroyObject, object);
     }},
    {"selection",
     [](RandomFinds& model) {
       if (model.Any(2)) model.part.Call(slot::ClearSelections);
       model.part.Call(slot::AddSelectedReference, model.AnyReference());
     }},
    {"configure",
     [](RandomFinds& model) {
       const double origin[] = {0, 0, 0}, up[] = {0, 0, 1};
       model.part.Call(slot::OperationSetDragLinear, origin, up, origin);
       model.part.Call(slot::OperationConfigure);
     }},
    {"relaxed",
     [](RandomFinds& model) {
       model.part.Call(slot::FoundDataSetState, model.AnyOf(model.All(ObjectTypeFoundData)),
                       FoundDataState(model.Any(2)));
     }},
    {"drag",
     [](RandomFinds& model) {
       // Gives -3.5 to 3.5 in steps of 1 and never 0: a draw of 3 becomes -0.5, a draw of 4
       // becomes 0.5.
       const double to[] = {0, 0, model.Any(8) - 3.5};
       model.part.Call(slot::OperationStart);
       model.part.Call(slot::OperationStepDragLinear, to);
       model.part.Call(slot::OperationUpdate);
       model.part.Call(slot::OperationEnd);
     }},
    {"end of a drag", [](RandomFinds& model) { model.part.Call(slot::OperationClear); }},
    {"update", [](RandomFinds& model) { model.part.Call(slot::Update); }},
    {"offset",
     [](RandomFinds& model) {
       const int face = model.AnyFace(model.AnyOf(model.bodies));
       // The same eight distances as for a drag, so the face is always asked to move.
       model.part.Call(slot::OffsetFaces, List{face}, Array<double>{model.Any(8) - 3.5}, 0);
     }},
};

}  // namespace

TEST(RandomFinds, LeaveTheHostItsOwn) {
  const int sessions = NumberFrom("RANDOM_FINDS", 15), first = NumberFrom("RANDOM_FINDS_FIRST", 0);
  // RANDOM_FINDS=1 with RANDOM_FINDS_FIRST=7 runs from 7 to below 8, which is session 7 alone. The
  // loop ends at the first failure, so the trace names the session to repeat.
  for (int number = first; number < first + sessions && !testing::Test::HasFailure(); ++number) {
    SCOPED_TRACE("session " + std::to_string(number));
    RandomFinds model(number);
    for (int i = 0; i < RandomFinds::kSteps && !testing::Test::HasFailure(); ++i) model.TakeStep();
    model.End();
  }
}
