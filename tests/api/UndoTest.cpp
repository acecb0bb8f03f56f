/*
 * Checks that rolling an interaction between marks restores both the host's objects and the kernel
 * body. The first test lets RandomHost edit a block at random. At each mark it stores a text from
 * Describe and Dump, and on each later roll to that mark it expects the same text again. The
 * second test checks which calls leave the marks ahead of the model in place and which end them.
 * The third makes every kernel call of a small edit fail in turn, and expects the next edit to
 * succeed with the shape and the number of live arrays unchanged.
 */
#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <sstream>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/EntryScope.h"
#include "geometry/BcurveDef.h"
#include "geometry/Bezier.h"
#include "geometry/Dir.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/OwnedPoint.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/VirtualVertex.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "kernel/bx_tokens.h"

using namespace QOR;

namespace {

// The points are the middles of the faces of a block of 100 by 60 by 20 with one corner at the
// origin: 0 is the top, 1 the bottom, 2 and 3 the ends in x, 4 and 5 the sides in y. The number
// must be from 0 to 5, which Number(6) guarantees.
int FaceOf(int block, int number) {
  const Vec3 points[] = {{50, 30, 20}, {50, 30, 0}, {0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}};
  return FaceAt(block, points[number]);
}

// Goes past the slots to the tag manager of the interaction itself. The cast yields null when the
// tag belongs to an object of another class, so callers can use the result as a test of the kind
// of object.
template <class T>
T* ObjectOf(InteractionHandle& part, int tag) {
  auto* const interaction = VOVERAD019::TagManager::FindInteractionFromTag(part.Tag());
  return dynamic_cast<T*>(interaction->GetTagManager()->FindTaggedEntityFromTag(tag));
}

// All that the host can see of the interaction.
std::string Describe(InteractionHandle& part) {
  std::ostringstream text;
  Array<int> tags;
  // The text follows the order in which the slot lists the tags, so two states are equal only if
  // that order has come back as well.
  part.Call(slot::GetAllTaggedEntities, &tags);
  for (const int tag : tags) {
    const ObjectType type = part.Call(slot::GetObjectType, tag);
    text << tag << ": " << type << ", id " << part.Call(slot::ObjectGetId, tag) << ", data "
         << part.Call(slot::ObjectGetApplicationData, tag);
    // The shift in x stands for the whole placement, because it is the one entry that Move
    // changes.
    if (type == ObjectTypeInstance) {
      Double4x4 transform;
      part.Call(slot::InstanceGetTransform, tag, transform);
      text << ", body " << part.Call(slot::InstanceGetBody, tag) << " at " << transform.m[0][3];
    } else if (type == ObjectTypeReference) {
      // A reference can outlast its entity. Its tag is printed either way, but the word before it
      // tells whether the kernel still knows it, so an entity that was not revived by a roll shows
      // up as a difference.
      const int entity = part.Call(slot::ReferenceGetEntity, tag);
      text << (VOVERAD019::BXUtils().EntityIsValid(entity) ? ", entity " : ", dead ") << entity << " in "
           << part.Call(slot::ReferenceGetInstance, tag) << (part.Call(slot::ReferenceIsSelected, tag) ? " *" : "");
    } else if (type == ObjectTypeVirtualVertex) {
      Array<int> references;
      part.Call(slot::VirtualVertexGetDefiningReferences, tag, references);
      text << ", point " << part.Call(slot::VirtualVertexGetVirtualPointEntityTag, tag) << " of";
      for (const int reference : references) text << " " << reference;
    } else if (const auto* const point = ObjectOf<VOVERAD019::OwnedGeometry>(part, tag)) {
      // Recognised by class and not by ObjectType, so that one branch serves the different kinds
      // of owned points. The proxy is printed because DoSomething can add one to a point that
      // exists already.
      text << ", point " << VOVERAD019::TagOf(point->GetGeometryReference()) << " of "
           << VOVERAD019::TagOf(point->GetOwnerEntityReference()) << " with "
           << VOVERAD019::TagOf(point->GetProxyReference());
    }
    text << "\n";
  }
  return text.str();
}

// A host that does one thing after the other without a plan.
class RandomHost {
 public:
  RandomHost(InteractionHandle& part, int block)
      : part_(part), block_(block), curve_(MakeCurve()), circle_(MakeCircle()) {}

  // Gives 0 to below - 1. The argument must be positive, as a remainder by zero is undefined.
  // Every call advances the generator, so an added or removed draw changes all the steps that
  // follow.
  int Number(int below) { return static_cast<int>(random_() % below); }

  // Results of the calls are ignored on purpose: the object is drawn before the action is chosen,
  // so it may be of the wrong kind, or 0 when there is none. A call that is refused must leave a
  // state that can be rolled like any other.
  void DoSomething() {
    const int object = AnyObject();
    switch (Number(14)) {
      case 0:
        part_.Call(slot::CreateInstance, block_, Double4x4());
        break;
      case 1:
        // In about half of the cases the reference is asked for in the drawn object, which need
        // not be an instance, and otherwise in the body itself.
        part_.Call(slot::CreateReference, FaceOf(block_, Number(6)), Number(2) ? object : 0);
        break;
      case 2:
        part_.Call(slot::ObjectSetApplicationData, object, Number(100));
        break;
      case 3:
        Move(object);
        break;
      case 4:
        Number(2) ? part_.Call(slot::AddSelectedReference, object) : part_.Call(slot::RemoveSelectedReference, object);
        break;
      case 5:
        // Three times in four one object is destroyed, otherwise the references that nothing uses
        // are swept away together.
        Number(4) ? part_.Call(slot::DestroyObject, object) : part_.Call(slot::DestroyUnusedReferences);
        break;
      case 6:
        part_.Call(slot::CreatePart, Array<int>{block_});
        break;
      case 7:
        part_.Call(slot::CreateCoordinateSystem, block_);
        break;
      case 8:
        // The curve has three control points and three interpolation points, so 0 to 2 are the
        // valid indices here and in the next case.
        part_.Call(slot::CreateControlPoint, part_.Call(slot::CreateReference, curve_, 0), Number(3), 0);
        break;
      case 9:
        part_.Call(slot::CreateInterpolationPoint, part_.Call(slot::CreateReference, curve_, 0), Number(3));
        break;
      case 10:
        MakePointOfCircle();
        break;
      case 11:
        MakeVirtualVertex();
        break;
      case 12:
        // This edit is made on the object directly and not through a slot. For a drawn object of
        // another class nothing happens in this step.
        if (auto* const point = ObjectOf<VOVERAD019::OwnedGeometry>(part_, object)) point->GetOrMakeProxyReference();
        break;
      case 13:
        part_.Call(slot::TaggedEntitySetId, object, 1000 + Number(1000));
        break;
    }
  }

 private:
  // Free, in the body of the block.
  int MakeCurve() {
    // The curve floats at z = 30, above the block, whose top is at 20, and belongs to the same
    // body, so that the dump of the block covers it.
    VOVERAD019::BcurveDef curve = MakeBezier({{0, 0, 30}, {40, 20, 30}, {90, 0, 30}});
    curve.form = BX::BcurveForm::Unset;
    curve.knotType = BX::KnotType::Unset;
    curve.selfIntersection = BX::SelfIntersection::Unset;
    // These have to lie on the Bezier curve at the parameters below. At 0.5 the weights are 1/4,
    // 1/2 and 1/4, which gives x = 20 + 22.5 = 42.5 and y = 10.
    curve.interpolationPoints = {{0, 0, 30}, {42.5, 10, 30}, {90, 0, 30}};
    curve.interpolationParameters = {0, 0.5, 1};
    const auto body = VOVERAD019::QORBody::FromTag(block_);
    return VOVERAD019::BXUtils().BcurveCreate(curve, &body);
  }

  int MakeCircle() {
    const auto body = VOVERAD019::QORBody::FromTag(block_);
    return VOVERAD019::BXUtils().CircleCreate({50, 30, 30}, VOVERAD019::GetZAxisDir(), 5, nullptr, &body);
  }

  // The host has them only on circles of profiles.
  void MakePointOfCircle() {
    using namespace VOVERAD019;
    Interaction* const interaction = TagManager::FindInteractionFromTag(part_.Tag());
    Reference* const circle = Reference::Create(interaction, circle_, nullptr);
    ResultType result{};
    const bool isCentre = Number(2);
    // The place must fit the kind of point: (50, 30, 30) is the centre of the circle, and with its
    // radius of 5 the extreme in positive x is (55, 30, 30).
    Reference* const point =
        OwnedGeometry::MakePointReference(interaction, circle, {isCentre ? 50. : 55., 30, 30}, result);
    TaggedEntity* made = nullptr;
    if (isCentre) {
      made = new CentrePoint(interaction, circle, point);
    } else {
      made = new CoincidentPoint(interaction, circle, point, CoincidentPointTypeExtremePositiveX);
    }
    made->RegisterWithInteraction();
  }

  // The place of one made by the host is solved for; here it is given.
  void MakeVirtualVertex() {
    using namespace VOVERAD019;
    Interaction* const interaction = TagManager::FindInteractionFromTag(part_.Tag());
    std::vector<Reference*> references;
    // The two faces are drawn independently, so about once in six times both references are made
    // for the same face.
    for (const int face : {Number(6), Number(6)}) {
      references.push_back(Reference::Create(interaction, FaceOf(block_, face), nullptr));
    }
    const QORBody body = QORBody::FromTag(block_);
    // The point lies at z = 40, clear of the block and the curves, with x from 0 to 80 in steps of
    // ten.
    VirtualVertex::CreateForEntity(interaction, references, BXUtils().PointCreate({Number(9) * 10., 0, 40}, &body));
  }

  // Returns 0 when there are no objects, which also keeps Number from being called with zero.
  int AnyObject() {
    Array<int> tags;
    const int count = part_.Call(slot::GetAllTaggedEntities, &tags);
    return count ? tags[Number(count)] : 0;
  }

  // Shifts by a whole number from 0 to 49 along x and leaves the rest of the placement at its
  // default. The argument is whatever object was drawn, not necessarily an instance.
  void Move(int instance) {
    Double4x4 placement;
    placement.m[0][3] = Number(50);
    part_.Call(slot::InstanceSetTransform, instance, placement);
  }

  InteractionHandle& part_;
  // Must stay declared before the curve and the circle, as their initialisers read it and members
  // are initialised in the order of declaration.
  const int block_;
  const int curve_, circle_;
  // Left with its default seed, so a build repeats the same steps on every run and a failing step
  // number can be reached again.
  std::mt19937 random_;
};

}  // namespace

TEST(Undo, BringsBackEveryStateOfObjectsAndModel) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  part.Call(slot::CreateReference, TopFace(block), 0);  // from here on the body rolls
  RandomHost host(part, block);

  std::vector<std::pair<int, std::string>> states;  // each with its mark
  int current = -1;                                 // where the model has last been put
  // Questions cost no redo, also when the host has them tracked.
  const auto describe = [&] {
    // Tracking is switched on just for the questions and off again at once, so that the random
    // edits themselves run untracked.
    part.TrackNextCalls(true);
    const std::string text = Describe(part) + Dump(block, DumpWith::Labels);
    part.TrackNextCalls(false);
    return text;
  };
  for (int step = 0; step < 3000; ++step) {
    const int choice = host.Number(3);
    if (states.empty() || choice == 0) {
      // The resize only ever shortens. With four states and the model last put at index 1, it
      // keeps indices 0 and 1, and the new mark becomes index 2, which is then also the current
      // one.
      states.resize(++current);  // a new mark ends those ahead
      states.emplace_back(part.Call(slot::CreateMark), describe());
    } else if (choice == 1) {
      // Any mark may be drawn, behind or ahead of the model, so undo and redo are both covered, as
      // is a roll to the mark where the model already stands.
      current = host.Number(static_cast<int>(states.size()));
      part.Call(slot::RollToMark, states[current].first);
      ASSERT_EQ(states[current].second, describe()) << "step " << step;
    } else {
      // The states stay as they are: marks ahead are expected to outlast these calls, and a later
      // roll may still go to them. A kept change of the shape, as in the next test, does end them.
      host.DoSomething();
    }
    part.TrackNextCalls(true);
    ASSERT_EQ(static_cast<int>(states.size()), part.Call(slot::GetMarkCount)) << "those of calls are no marks";
    part.TrackNextCalls(false);
  }
}

// What the user has cancelled, or the model refused, is no edit.
TEST(Undo, KeepsTheMarksAheadUntilAnEditIsKept) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const auto offset = [&](double by) {
    part.Call(slot::OffsetFaces, Array<int>{TopFace(block)}, Array<double>{by}, 0);
  };
  const auto drag = [&](bool isStarted) {
    // The drag goes up by 5 from the top at z = 20, the same change as the offset that is kept
    // below.
    const double start[] = {0, 0, 20}, up[] = {0, 0, 1}, end[] = {0, 0, 25};
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, TopFace(block), 0));
    part.Call(slot::OperationSetDragLinear, start, up, start);
    // A failed ASSERT leaves just this lambda, which for that reason must return nothing; the test
    // itself goes on.
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    if (isStarted) {
      part.Call(slot::OperationStart);
      part.Call(slot::OperationStepDragLinear, end);
      ASSERT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
      // The body has really been changed by now, so this case shows that an abort takes the change
      // back without costing the mark ahead.
      part.Call(slot::OperationAbort);
    }
    part.Call(slot::OperationClear);
  };
  const int before = part.Call(slot::CreateMark);
  offset(5);
  const std::string edited = Dump(block);
  const int after = part.Call(slot::CreateMark);
  // In order: a drag that is configured but never started, one that is aborted after a step, an
  // offset that would take 200 off a height of 20, and an update with nothing to do.
  const std::function<void()> none[] = {[&] { drag(false); }, [&] { drag(true); }, [&] { offset(-200); },
                                        [&] { part.Call(slot::Update); }};
  for (const auto& edit : none) {
    // Every case starts at the first mark with the second one ahead, which is the situation in
    // which a real edit would drop it.
    part.Call(slot::RollToMark, before);
    edit();
    EXPECT_EQ(2, part.Call(slot::GetMarkCount));
    part.Call(slot::RollToMark, after);
    EXPECT_EQ(edited, Dump(block));
  }
  part.Call(slot::RollToMark, before);
  offset(3);
  // The offset by 3 was kept while the model stood at the first mark, so the second is gone and
  // one remains.
  EXPECT_EQ(1, part.Call(slot::GetMarkCount));
}

TEST(Undo, SurvivesAnyFailureOfTheKernel) {
  const KernelSession session;
  Host host;
  const int block = MakeBlock();
  const int top = TopFace(block);
  const std::string shape = Dump(block);
  // The interaction is created inside, so every run starts with a fresh one and nothing is carried
  // over from a run that failed.
  const auto edit = [&] {
    InteractionHandle part = host.CreateInteraction();
    const int mark = part.Call(slot::CreateMark);
    part.Call(slot::CreateReference, top, part.Call(slot::CreateInstance, block, Double4x4()));
    part.Call(slot::RollToMark, mark);
    return part.Result();
  };
  // A first run without failures counts the kernel calls of one edit, which sets how many failures
  // are tried.
  const int before = CallsSoFar();
  edit();
  const int calls = CallsSoFar() - before;
  // Counted after that first run, so that arrays which are made once and then kept belong to the
  // baseline.
  const int arrays = LiveArrays();
  // Guards against a loop that runs hardly at all and so proves nothing.
  ASSERT_GT(calls, 20);
  for (int nth = 1; nth <= calls; ++nth) {
    SCOPED_TRACE("failure of call " + std::to_string(nth));
    {
      // The inner scope ends the failure before the next edit, which must succeed. What the
      // disturbed edit returns is not checked, since a failure may also be absorbed.
      const FailingCall failure(nullptr, nth, 999);
      edit();
    }
    EXPECT_EQ(ResultTypeSuccess, edit());
    EXPECT_EQ(shape, Dump(block));
    EXPECT_EQ(arrays, LiveArrays());
  }
}
