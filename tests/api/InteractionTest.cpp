/*
 * Checks the life of an interaction as the host sees it: creating it, ending the program while it
 * is alive, calling it when it is gone, and rolling its objects back and forward. Some tests call
 * the slots' entries directly, because they need a handle or an incoming result that the usual
 * handle would not pass on. Kernel sessions are opened before the host and interaction that depend
 * on them.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>

#include "Hosted.h"
#include "HostedOptions.h"
#include "host/StaticData.h"
#include "host/slots/Body.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Debug.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

using namespace QOR;

// Adds nothing to its base; the tests take their suite name from the class.
class HostedInstances : public HostedOptions {};

namespace {

// A document that a program keeps in a global object, which is there before the unit is loaded.
struct Document {
  Host host;
  InteractionHandle part = host.CreateInteraction();
};
std::unique_ptr<Document> document;

}  // namespace

TEST(CreateInteraction, LetsAProgramEndWithItsDocument) {
  const auto end = [] {
#ifdef __SANITIZE_ADDRESS__
    __lsan_disable();  // the document stays as it is until the program has ended
#endif
    const KernelSession session;
    // It is left to std::exit to destroy this global. That call does not destroy locals, so the
    // session above has not been closed when the document goes.
    document = std::make_unique<Document>();
    document->part.Call(slot::CreateReference, TopFace(MakeBlock()), 0);
    // The exit code is the result of the last call, so a reference that could not be made fails
    // the test too.
    std::exit(document->part.Result());
  };
  // The program ends in a child process, so the document is never set in the process that runs the
  // other tests.
  EXPECT_EXIT(end(), testing::ExitedWithCode(0), "");
}

TEST(CreateInteraction, SaysWhatStandsAgainstIt) {
  const struct {
    const char* what;
    bool rollback;
    int version;
    ResultType result;
  } cases[] = {
      {"this version", true, 1902, ResultTypeSuccess},
      {"an older one", true, 1200, ResultTypeSuccess},
      {"too new", true, 1903, ResultTypeVersionTooNew},
      {"no rollback", false, 1903, ResultTypeRollbackOff},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const KernelSession session(c.rollback);
    Host host;
    const InteractionHandle handle = host.CreateInteraction(Version(c.version));
    EXPECT_EQ(c.result, handle.Result());
    EXPECT_EQ(c.result == ResultTypeSuccess, handle.Tag() != 0);
  }
}

TEST(CreateInteraction, KeepsTheFailureThatTheHostBrings) {
  Hosted hosted;
  ResultType result = ResultTypeFailed;
  // The entry is called directly so that a failed result can be brought in. It must make nothing
  // and leave that result standing.
  EXPECT_EQ(0, slot::CreateInteraction.Get(hosted.host.Record().words.data())(kNewestVersion, result));
  EXPECT_EQ(ResultTypeFailed, result);
}

TEST(Entries, RefuseAnInteractionThatIsGone) {
  Hosted hosted;
  std::vector<int> positions;
  StaticData::RecordPositions(&positions);
  EntryHandle gone;
  gone.interactionTag = hosted.part.Tag();
  // Replacing the handle ends its interaction. What was recorded until then is dropped, so that
  // the list holds only what the refused calls below leave.
  hosted.part = InteractionHandle(hosted.host.Record());
  positions.clear();

  void** const words = hosted.host.Record().words.data();
  // The tag of the ended interaction, no tag, a number far beyond those in use, and a tag that
  // exists but belongs to a body.
  for (const int tag : {gone.interactionTag, 0, 1 << 30, MakeBlock()}) {
    gone.interactionTag = tag;
    ResultType result = ResultTypeSuccess;
    EXPECT_EQ(0, slot::CreateMark.Get(words)(gone, result));
    EXPECT_EQ(ResultTypeFailed, result);
    EXPECT_TRUE(slot::GetMergeFaces.Get(words)(gone, result)) << "its own answer without an interaction";
    result = ResultTypeSuccess;
    slot::PasteOptionsSetPasteType.Get(words)(gone, 0, PasteType(PasteTypeSubtract + 1), result);
    EXPECT_EQ(ResultTypeFailed, result) << "also with a value that changes nothing";
    // This entry gives no result; it only has to return.
    slot::DestroyInteraction.Get(words)(gone);
  }
  EXPECT_TRUE(positions.empty());
  // Recording must stop before the list is destroyed, which happens ahead of the host's own
  // teardown.
  StaticData::RecordPositions(nullptr);
  EXPECT_NE(0, hosted.host.CreateInteraction().Tag()) << "the next good call works";
}

TEST(Entries, RefuseAHandleWhoseInteractionHasMoved) {
  Hosted hosted;
  // The handle that was moved from is used on purpose below: its calls must fail instead of
  // reaching the interaction, which now answers to the new handle.
  InteractionHandle now = std::move(hosted.part);
  EXPECT_NE(0, now.Call(slot::CreateMark));
  EXPECT_EQ(0, hosted.part.Call(slot::CreateMark));
  EXPECT_EQ(ResultTypeFailed, hosted.part.Result());
}

TEST(Entries, MakeTheBodiesOfTheirArgumentsKnown) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock(), top = TopFace(block);
  double radius = 0;
  // Both passes share one block, so the pass that expects it to be still unseen has to come first.
  for (const bool keepsTrackingData : {true, false}) {
    part.KeepTrackingData(keepsTrackingData);
    part.Call(slot::DebugIsEntityReblended, top, radius);
    EXPECT_EQ(!keepsTrackingData, part.Call(slot::IsSeenBody, block));
  }
}

TEST(Marks, RollObjectsBackAndForward) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int body = MakeBlock();
  const int before = part.Call(slot::CreateMark);
  const int instance = part.Call(slot::CreateInstance, body, Double4x4());
  ASSERT_NE(0, instance) << part.Result();
  const int after = part.Call(slot::CreateMark);
  EXPECT_EQ(2, part.Call(slot::GetMarkCount));
  EXPECT_EQ(after, part.Call(slot::GetMark, 1));
  // Marks are counted from 0, so with two of them index 2 is past the end.
  EXPECT_EQ(0, part.Call(slot::GetMark, 2));
  EXPECT_EQ(ResultTypeFailed, part.Result());

  part.Call(slot::RollToMark, before);
  EXPECT_EQ(0, part.Call(slot::GetInstanceCount));
  part.Call(slot::RollToMark, after);
  // Rolling forward must bring back the same tag, not a new instance like the old one, and its tie
  // to the body.
  EXPECT_EQ(instance, part.Call(slot::GetInstance, 0));
  EXPECT_EQ(body, part.Call(slot::InstanceGetBody, instance));
}

TEST_F(HostedInstances, GoWithThePartOfTheirBody) {
  // The instance must end up in the body's part whether it is placed before the part is made or
  // after.
  for (const bool isPlacedFirst : {false, true}) {
    SCOPED_TRACE(isPlacedFirst);
    const int body = MakeBlock(), mark = part.Call(slot::CreateMark);
    int instance = isPlacedFirst ? part.Call(slot::CreateInstance, body, Double4x4()) : 0;
    const int owner = part.Call(slot::CreatePart, Array<int>{body});
    if (!instance) instance = part.Call(slot::CreateInstance, body, Double4x4());
    EXPECT_EQ(owner, part.Call(slot::InstanceGetPart, instance));
    EXPECT_NE(0, part.Call(slot::CreateReference, TopFace(body), instance));
    // Done while part, instance and reference all exist, so that the file has to carry them. The
    // copy is dropped at once.
    ReadBack();
    part.Call(slot::DestroyObject, owner);
    EXPECT_EQ(0, part.Call(slot::GetInstanceCount));
    // Takes the objects back to where this pass began, so that the next one starts without them.
    part.Call(slot::RollToMark, mark);
  }
}
