#include <gtest/gtest.h>

#include <random>
#include <sstream>

#include "Hosted.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"

using namespace QOR;

namespace {

int FaceOf(int block, int number) {
  const Vec3 points[] = {{50, 30, 20}, {50, 30, 0}, {0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}};
  return FaceAt(block, points[number]);
}

// All that the host can see of the interaction.
std::string Describe(InteractionHandle& part) {
  std::ostringstream text;
  Array<int> tags;
  part.Call(slot::GetAllTaggedEntities, &tags);
  for (const int tag : tags) {
    const ObjectType type = part.Call(slot::GetObjectType, tag);
    text << tag << ": " << type << ", data " << part.Call(slot::ObjectGetApplicationData, tag);
    if (type == ObjectTypeInstance) {
      Double4x4 transform;
      part.Call(slot::InstanceGetTransform, tag, transform);
      text << ", body " << part.Call(slot::InstanceGetBody, tag) << " at " << transform.m[0][3];
    } else if (type == ObjectTypeReference) {
      text << ", entity " << part.Call(slot::ReferenceGetEntity, tag) << " in "
           << part.Call(slot::ReferenceGetInstance, tag) << (part.Call(slot::ReferenceIsSelected, tag) ? " *" : "");
    }
    text << "\n";
  }
  return text.str();
}

// A host that does one thing after the other without a plan.
class RandomHost {
 public:
  RandomHost(InteractionHandle& part, int block) : part_(part), block_(block) {}

  int Number(int below) { return static_cast<int>(random_() % below); }

  void DoSomething() {
    const int object = AnyObject();
    switch (Number(6)) {
      case 0:
        part_.Call(slot::CreateInstance, block_, Double4x4());
        break;
      case 1:
        part_.Call(slot::CreateReference, FaceOf(block_, Number(6)), Number(2) ? object : 0);
        break;
      case 2:
        part_.Call(slot::ObjectSetApplicationData, object, Number(100));
        break;
      case 3:
        Move(object);
        break;
      case 4:
        part_.Call(slot::RemoveSelectedReference, object);
        break;
      case 5:
        Number(4) ? part_.Call(slot::DestroyObject, object) : part_.Call(slot::DestroyUnusedReferences);
        break;
    }
  }

 private:
  int AnyObject() {
    Array<int> tags;
    const int count = part_.Call(slot::GetAllTaggedEntities, &tags);
    return count ? tags[Number(count)] : 0;
  }

  void Move(int instance) {
    Double4x4 placement;
    placement.m[0][3] = Number(50);
    part_.Call(slot::InstanceSetTransform, instance, placement);
  }

  InteractionHandle& part_;
  const int block_;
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
  const auto describe = [&] { return Describe(part) + Dump(block, DumpWith::Labels); };
  for (int step = 0; step < 1000; ++step) {
    if (states.empty() || host.Number(3) == 0) {
      states.emplace_back(part.Call(slot::CreateMark), describe());
    } else if (host.Number(2)) {
      const int target = host.Number(static_cast<int>(states.size()));
      part.Call(slot::RollToMark, states[target].first);
      ASSERT_EQ(states[target].second, describe()) << "step " << step;
      if (host.Number(2)) continue;  // forward again perhaps
      states.resize(target + 1);     // what comes now takes their place
      host.DoSomething();
    } else {
      part.Call(slot::RollToMark, states.back().first);
      host.DoSomething();
    }
  }
}

TEST(Undo, SurvivesAnyFailureOfTheKernel) {
  const KernelSession session;
  Host host;
  const int block = MakeBlock();
  const int top = TopFace(block);
  const std::string shape = Dump(block);
  const auto edit = [&] {
    InteractionHandle part = host.CreateInteraction();
    const int mark = part.Call(slot::CreateMark);
    part.Call(slot::CreateReference, top, part.Call(slot::CreateInstance, block, Double4x4()));
    part.Call(slot::RollToMark, mark);
    return part.Result();
  };
  const int before = CallsSoFar();
  edit();
  const int calls = CallsSoFar() - before;
  const int arrays = LiveArrays();
  ASSERT_GT(calls, 20);
  for (int nth = 1; nth <= calls; ++nth) {
    SCOPED_TRACE("failure of call " + std::to_string(nth));
    {
      const FailingCall failure(nullptr, nth, 999);
      edit();
    }
    EXPECT_EQ(ResultTypeSuccess, edit());
    EXPECT_EQ(shape, Dump(block));
    EXPECT_EQ(arrays, LiveArrays());
  }
}
