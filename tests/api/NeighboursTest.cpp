// Several interactions on the same bodies.

#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "Hosted.h"
#include "LinearDrag.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/slots/Body.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"

using namespace QOR;

namespace {

// The inherited part and other are two interactions of one host that share a single block. The
// helpers take the interaction as a parameter, so either can do the editing while the other looks
// on.
class Neighbours : public testing::Test, protected Hosted {
 protected:
  static int Refer(InteractionHandle& by, int face) { return by.Call(slot::CreateReference, face, 0); }
  // Selects the face, starts an operation along z and makes one step; a failed start leaves the
  // step out and gives false. The operation and the selection stay open, so the caller can still
  // abort, and Finish has to follow before the next drag.
  static bool Drag(InteractionHandle& by, int face, double distance) {
    by.Call(slot::AddSelectedReference, Refer(by, face));
    return StartLinearDrag(by, {0, 0, 1}) && StepLinearDrag(by, {0, 0, distance}) == UpdateStatusModelChanged;
  }
  static void Finish(InteractionHandle& by) {
    by.Call(slot::OperationEnd);
    by.Call(slot::OperationClear);
    by.Call(slot::ClearSelections);
  }

  // Base classes are built before members, so host exists here, and block comes before top and
  // bottom because both look up its faces.
  InteractionHandle other = host.CreateInteraction();
  const int block = MakeBlock();
  const int top = TopFace(block), bottom = FaceAt(block, {50, 30, 0});
};

}  // namespace

// What the one undoes takes away from the kernel how the other knows its faces.
TEST_F(Neighbours, KeepTheirReferencesWhenTheOtherUndoes) {
  VOVERAD019::BXUtils kernel;
  int mark = 0;
  // A case is a step run before part makes its references and one that undoes that step
  // afterwards. The lambdas share mark by reference, so what before stores is what after rolls to.
  const struct {
    const char* what;
    std::function<void()> before, after;
  } cases[] = {
      {"a mark", [&] { mark = other.Call(slot::CreateMark); }, [&] { other.Call(slot::RollToMark, mark); }},
      {"a drag", [&] { ASSERT_TRUE(Drag(other, top, 5)); },
       [&] {
         other.Call(slot::OperationAbort);
         Finish(other);
       }},
      {"the host", [&] { mark = kernel.PartitionMakePmark(kernel.EntityGetPartition(block)); },
       [&] { ASSERT_TRUE(kernel.PmarkGoto(mark)); }},
      {"a clean body", [] {}, [&] { part.Call(slot::CleanBody, block); }},
  };
  Refer(other, top);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    c.before();
    // Made between before and after, these fall into the stretch that is undone, and that is what
    // puts them at risk.
    const int ends[] = {Refer(part, top), Refer(part, bottom)};
    const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{ends[0], ends[1]});
    // Taken while the relation is new. The distance holds both faces together, so a drag by 3 must
    // leave this volume; if the top moved alone, 100 * 60 * 3 = 18000 would be added.
    const double volume = Volume(block);
    c.after();
    part.Call(slot::Update);  // the block may be lower again
    EXPECT_TRUE(Drag(part, top, 3));
    Finish(part);
    EXPECT_NEAR(volume, Volume(block), 1e-3) << "the bottom follows";
    EXPECT_EQ(top, part.Call(slot::ReferenceGetEntity, ends[0]));
    EXPECT_EQ(bottom, part.Call(slot::ReferenceGetEntity, ends[1]));
    EXPECT_EQ(2, part.Call(slot::RelationGetReferenceCount, distance));
    // The relation goes before its two ends, and the next case then starts without them.
    part.Call(slot::DestroyObject, distance);
    for (const int end : ends) part.Call(slot::DestroyObject, end);
  }
}

// One after the other, in any order, and each in the middle of what the others do.
TEST_F(Neighbours, WorkInTurn) {
  InteractionHandle third = host.CreateInteraction();
  InteractionHandle* const all[] = {&part, &other, &third};
  const double sides[][3] = {{50, 30, 0}, {0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}};
  // With the top in front of the five sides there are six faces, which is the range of pick(6)
  // below.
  std::vector<int> faces = {top};
  for (const auto& side : sides) faces.push_back(FaceAt(block, {side[0], side[1], side[2]}));
  std::map<InteractionHandle*, std::map<int, int>> references;  // by their faces
  std::map<InteractionHandle*, std::vector<int>> marks;
  // The seed is fixed and the standard defines the sequence of mt19937, so a failure at some step
  // comes back in the next run. A standard distribution in place of the remainder could differ
  // between libraries.
  std::mt19937 random(7);
  const auto pick = [&random](int count) { return static_cast<int>(random() % count); };

  for (int i = 0; i < 400; ++i) {
    InteractionHandle& by = *all[pick(3)];
    const int face = faces[pick(6)];
    // Five values for four branches: 3 and 4 both land in default, so about two steps in five are
    // drags.
    switch (pick(5)) {
      case 0:
        references[&by][face] = Refer(by, face);
        break;
      case 1:
        marks[&by].push_back(by.Call(slot::CreateMark));
        break;
      case 2: {
        std::vector<int>& known = marks[&by];
        // A roll without marks makes the step an empty one. Marks stay in the list after a roll,
        // so one may be rolled to repeatedly.
        if (known.empty()) break;
        by.Call(slot::RollToMark, known[pick(static_cast<int>(known.size()))]);
        references[&by].clear();  // some may be undone
        // The expectation is rebuilt by asking for the reference of each face; an answer of 0
        // leaves the face out.
        for (const int each : faces) {
          if (const int found = by.Call(slot::GetReference, each, 0)) references[&by][each] = found;
        }
        break;
      }
      default:
        EXPECT_TRUE(Drag(by, top, 1 + pick(3)));
        // Noted before the choice to abort, so the check below wants this reference to stand for
        // the top in both outcomes.
        references[&by][top] = Refer(by, top);
        if (pick(2)) by.Call(slot::OperationAbort);
        Finish(by);
    }
    // All three are checked after a step, not just the one that acted, since harm to a neighbour
    // would show there.
    for (InteractionHandle* const each : all) {
      for (const auto& [entity, reference] : references[each]) {
        ASSERT_EQ(entity, each->Call(slot::ReferenceGetEntity, reference)) << "step " << i;
      }
    }
  }
}

TEST_F(Neighbours, MayDeleteTheBodyOfAnEdit) {
  part.Call(slot::AddSelectedReference, Refer(part, top));
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1};
  part.Call(slot::OperationSetDragLinear, origin, up, origin);
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  // The kernel deletes the block directly, between configure and start, which is why the start of
  // the drag is spelled out here. The step must then fail with a result instead of working on a
  // body that is gone.
  VOVERAD019::BXUtils().EntityDelete(block);
  part.Call(slot::OperationStart);
  EXPECT_NE(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, 3}));
  EXPECT_NE(ResultTypeSuccess, part.Result());
}
