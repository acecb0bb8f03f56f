/*
 * Checks how references live: there is one for each pair of entity and instance, they can be moved
 * to another entity, take over from one another, and go when nothing wants them. Every test has a
 * Hosted of its own and works through the slots of its part, reading Result straight after the
 * call it belongs to. Marks are used to show that swaps and deletions can be taken back. Two tests
 * reach past the slots, to the kernel and to the timers of the interaction.
 */
#include <gtest/gtest.h>

#include "Hosted.h"
#include "adaptors/kernel/QORBody.h"
#include "api/EntryTimers.h"
#include "host/slots/Body.h"
#include "host/slots/Debug.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"
#include "kernel/bx.h"

using namespace QOR;

TEST(References, AreOnePerEntityAndInstance) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int top = TopFace(block);
  const int instance = part.Call(slot::CreateInstance, block, Double4x4());
  const int reference = part.Call(slot::CreateReference, top, 0);
  ASSERT_NE(0, reference) << part.Result();
  // Asking again for the same face gives the reference that is there, so callers may use the call
  // as a lookup.
  EXPECT_EQ(reference, part.Call(slot::CreateReference, top, 0));
  // The same face seen through an instance is another pair and gets its own reference.
  const int placed = part.Call(slot::CreateReference, top, instance);
  EXPECT_NE(reference, placed);
  EXPECT_EQ(instance, part.Call(slot::ReferenceGetInstance, placed));
  EXPECT_EQ(top, part.Call(slot::ReferenceGetEntity, placed));
  Array<int> all;
  EXPECT_EQ(2, part.Call(slot::GetReferences, &all));
  EXPECT_EQ((Array<int>{reference, placed}), all);
}

TEST(References, AreSwappedOnlyForTheSameGeometry) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int top = TopFace(block);
  const int bottom = FaceAt(block, {50, 30, 0});
  const int reference = part.Call(slot::CreateReference, top, 0);
  constexpr bool deleteOld = false;
  // The last argument asks for equal geometry. Top and bottom lie in different planes, so the swap
  // is refused and the reference stays on the top.
  part.Call(slot::ReferenceSwapEntity, reference, bottom, deleteOld, true);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  EXPECT_EQ(top, part.Call(slot::ReferenceGetEntity, reference));
  part.Call(slot::ReferenceSwapEntity, reference, bottom, deleteOld, false);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(bottom, part.Call(slot::ReferenceGetEntity, reference));
  // The lookup by face has to follow the swap, or a second reference could be made for the bottom.
  EXPECT_EQ(reference, part.Call(slot::GetReference, bottom, 0));

  const int placed = part.Call(slot::CreateReference, top, part.Call(slot::CreateInstance, block, Double4x4()));
  // The new face belongs to a second block, which this instance does not place. The refusal holds
  // although equal geometry is not asked for.
  part.Call(slot::ReferenceSwapEntity, placed, TopFace(MakeBlock()), deleteOld, false);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "its instance places another body";
  EXPECT_EQ(top, part.Call(slot::ReferenceGetEntity, placed));
}

TEST(References, TakeOverFromTheOneThatAFaceHad) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int bottom = FaceAt(block, {50, 30, 0}), side = FaceAt(block, {0, 30, 10});
  const int first = part.Call(slot::CreateReference, TopFace(block), 0);
  const int second = part.Call(slot::CreateReference, bottom, 0);
  const int third = part.Call(slot::CreateReference, side, 0);
  // The bottom's reference is end 0 and the side's is end 1, which the swaps below rely on.
  const int square = part.Call(slot::CreateRelation, RelationTypePerpendicular, Array<int>{second, third});
  const int mark = part.Call(slot::CreateMark);
  // The bottom already has a reference, second. As a face can have only one, first takes its
  // place, in the relation as well.
  part.Call(slot::ReferenceSwapEntity, first, bottom, false, false);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(first, part.Call(slot::CreateReference, bottom, 0));
  EXPECT_EQ(first, part.Call(slot::RelationGetReference, square, 0));
  // The side belongs to third, the other end of the relation that first is now in. Taking over
  // there would relate first to itself.
  part.Call(slot::ReferenceSwapEntity, first, side, false, false);
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "both ends of a relation";
  EXPECT_EQ(bottom, part.Call(slot::ReferenceGetEntity, first));
  // One roll takes back both the swap and the change in the relation, so second is end 0 again.
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(second, part.Call(slot::RelationGetReference, square, 0));
  EXPECT_EQ(second, part.Call(slot::GetReference, bottom, 0));
  // After the roll first is no end of the relation, so the swap is no longer barred by that. Being
  // selected is a use that is not handed on, and third has to keep it.
  part.Call(slot::AddSelectedReference, third);
  part.Call(slot::ReferenceSwapEntity, first, side, false, false);
  EXPECT_TRUE(part.Call(slot::ReferenceIsSelected, third)) << "what more than relations need stays";
}

// By swapping, or as the groove between two halves of a top goes.
TEST(References, HandOnWhatIsSaidOfTheirFaces) {
  for (const bool isSwapped : {true, false}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int block = MakeGroovedBlock(), half = FaceAt(block, {90, 30, 20});
    // For the swap first starts on the bottom, otherwise on the left half of the top, which is to
    // become one face with the right half.
    const int first = part.Call(slot::CreateReference, FaceAt(block, {10, 30, isSwapped ? 0.0 : 20.0}), 0);
    const int second = part.Call(slot::CreateReference, half, 0);
    const int side = part.Call(slot::CreateReference, FaceAt(block, {0, 30, 10}), 0);
    // The side comes first here, so second is end 1, and that is the end to look at afterwards.
    const int angle = part.Call(slot::CreateRelation, RelationTypePerpendicular, Array<int>{side, second});
    part.Call(slot::RelationSetReferenceHalfSpace, angle, second, ReferenceHalfSpaceTypePositive);
    if (isSwapped) {
      part.Call(slot::ReferenceSwapEntity, first, half, false, false);
    } else {
      // The two walls at x 40 and 60 and the floor at z 15. Without them the halves of the top
      // close up into one face, where two references meet and only first stays.
      const Array<int> groove{FaceAt(block, {40, 30, 18}), FaceAt(block, {50, 30, 15}), FaceAt(block, {60, 30, 18})};
      part.Call(slot::DeleteFaces, groove, part.Call(slot::CreateDeleteFacesOptions));
    }
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(first, part.Call(slot::RelationGetReference, angle, 1));
    // What was said of second, its half space, must now be answered for first.
    EXPECT_EQ(ReferenceHalfSpaceTypePositive, part.Call(slot::RelationGetReferenceHalfSpace, angle, first));
  }
}

TEST(References, StayWhileSomethingWantsThem) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int kept = part.Call(slot::CreateReference, TopFace(block), 0);
  // The behaviour set here is what keeps this reference. The one on the bottom has nothing to hold
  // it.
  part.Call(slot::ReferenceSetBehaviour, kept, ReferenceBehaviourPositioning);
  part.Call(slot::CreateReference, FaceAt(block, {50, 30, 0}), 0);
  part.Call(slot::DestroyObject, kept);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "references go by themselves";
  part.Call(slot::DestroyUnusedReferences);
  Array<int> left;
  part.Call(slot::GetReferences, &left);
  EXPECT_EQ(Array<int>{kept}, left);

  // An entity may also be a whole body, and it takes a behaviour as a face does.
  const int whole = part.Call(slot::CreateReference, block, 0);
  part.Call(slot::ReferenceSetBehaviour, whole, ReferenceBehaviourPositioning);
  EXPECT_EQ(ReferenceBehaviourPositioning, part.Call(slot::ReferenceGetBehaviour, whole));
}

TEST(References, RefuseWhatIsNoEntity) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int instance = part.Call(slot::CreateInstance, block, Double4x4());
  const int otherFace = TopFace(MakeBlock());
  // Each case must give 0 and a result other than success. The third passes the tag of an
  // instance, which is an object of the interaction and no entity of the kernel.
  const struct {
    const char* what;
    int entity, instance;
  } cases[] = {
      {"nothing", 0, 0},
      {"no entity", 1 << 30, 0},
      {"an object", instance, 0},
      {"a face of another body", otherFace, instance},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(0, part.Call(slot::CreateReference, c.entity, c.instance)) << c.what;
    EXPECT_NE(ResultTypeSuccess, part.Result()) << c.what;
  }
  // The same instance accepts a face of its own body, so the last case was refused for its face
  // and not for the instance.
  EXPECT_NE(0, part.Call(slot::CreateReference, TopFace(block), instance));
}

// The interaction does not hear of it.
TEST(References, LeadNowhereWhenTheKernelHasDeletedTheirBody) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock(), top = TopFace(block);
  const int reference = part.Call(slot::CreateReference, top, 0);
  const int before = part.Call(slot::CreateMark);
  // Goes straight to the kernel and past the slots, so the reference still exists but has no face
  // to name.
  ASSERT_EQ(0, BX_ENTITY_delete(1, &block));
  EXPECT_EQ(0, part.Call(slot::ReferenceGetEntity, reference));
  EXPECT_EQ(ResultTypeFailed, part.Result());
  part.Call(slot::RollToMark, before);
  // Rolling back restores the body, and the reference finds its face under the same tag.
  EXPECT_EQ(top, part.Call(slot::ReferenceGetEntity, reference));
}

TEST(References, CountAsPartOfAConfigureWhileItRuns) {
  using VOVERAD019::InfocollectorMainFunctions;
  Hosted hosted;
  const int block = MakeBlock();
  auto* const interaction = VOVERAD019::TagManager::FindInteractionFromTag(hosted.part.Tag());
  VOVERAD019::InfoCollector& collector = interaction->GetInfoCollector();
  // The first reference is made while Configure is being collected and is the one to be counted.
  collector.StartInfoCollectionForFunction(InfocollectorMainFunctions::Configure);
  hosted.part.Call(slot::CreateReference, TopFace(block), 0);
  { const VOVERAD019::ProfiledCall ofACallback(*interaction, InfocollectorMainFunctions::Configure); }
  // The ProfiledCall before this begins and ends the same function inside the outer one. It must
  // not end the collection, so stopping it here still has to succeed.
  EXPECT_TRUE(collector.StopInfoCollectionForFunction(InfocollectorMainFunctions::Configure, 1));
  // Made after the collection has stopped, so the count stays at 1.
  hosted.part.Call(slot::CreateReference, FaceAt(block, {50, 30, 0}), 0);
  double seconds = 0;
  int count = 0;
  collector.GetGenericTimer(VOVERAD019::InfoCollectorType::CreateReference, seconds, count);
  EXPECT_EQ(1, count);
}

// The kernel copies all that it keeps with a body, also what says that a reference is there.
TEST(References, AreNotThoseOfACopiedBody) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int reference = part.Call(slot::CreateReference, TopFace(block), 0);
  part.Call(slot::ReferenceSetBehaviour, reference, ReferenceBehaviourPositioning);
  const int copy = VOVERAD019::QORBody::FromTag(block).Copy(kNewestVersion).tag();
  const int own = part.Call(slot::CreateReference, TopFace(copy), 0);
  // The original was set to positioning. The face of the copy must not inherit that, or the two
  // would share one reference.
  EXPECT_EQ(ReferenceBehaviourModelling, part.Call(slot::ReferenceGetBehaviour, own));
  part.Call(slot::ReferenceSetBehaviour, own, ReferenceBehaviourModelling);
  // Setting the behaviour on the copy must leave the original's untouched.
  EXPECT_EQ(ReferenceBehaviourPositioning, part.Call(slot::ReferenceGetBehaviour, reference));
  EXPECT_TRUE(part.Call(slot::DebugCheckValidity, part.Tag(), nullptr, nullptr));

  // No reference is made on this copy, so it carries only what the kernel copied. Deleting it must
  // work all the same.
  const int unused = VOVERAD019::QORBody::FromTag(block).Copy(kNewestVersion).tag();
  part.Call(slot::DeleteBody, unused, 0);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
}
