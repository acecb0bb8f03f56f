/*
 * Checks that calls made through the unit's slots reach the right entry, and that an interaction
 * lives exactly as long as its handle. SmallUnit writes its own functions into the record of a
 * Host, so a call runs from an InteractionHandle through a slot into one of them, and what they
 * saw comes back through static members. Those members are shared by the whole process, so
 * building a SmallUnit resets them. InterfaceManager and StaticData hold shared state too, which
 * is why a test that changes a setting puts it back.
 */
#include "host/Host.h"

#include <gtest/gtest.h>

#include <functional>

#include "host/Geometry.h"
#include "host/StaticData.h"
#include "host/slots/Drag.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"

namespace QOR {
namespace {

// A unit of few entries, put into the record in place of the real ones. Interactions get the tags 1, 2, 3, ...
struct SmallUnit {
  Host host;

  // The entries are static functions without a unit to refer to, so what they record and what they
  // run has to be static as well.
  static inline std::vector<int> destroyed;
  static inline std::function<void()> callback;
  static inline int lastTag;

  // A refusal gives tag 0 and leaves the counter alone, so the next accepted interaction still
  // gets the next number.
  static int CreateInteraction(Version version, ResultType& result) {
    if (version <= kNewestVersion) return ++lastTag;
    result = ResultTypeVersionTooNew;
    return 0;
  }
  static void DestroyInteraction(EntryHandle& handle) { destroyed.push_back(handle.interactionTag); }
  // The callback runs before the result is written, so calls nested in it happen while this one is
  // still open. The return value hands back the handle's trackCall, which shows whether the
  // setting arrived.
  static bool OperationConfigure(EntryHandle& handle, ResultType& result) {
    if (callback) callback();
    if (handle.interactionTag == 0) result = ResultTypeFailed;
    return handle.trackCall;
  }
  // The sign of z picks the result, while the return value stays the same. A test can thus tell
  // the two ways back apart.
  static UpdateStatus DragLinearStep(EntryHandle&, const double* position, ResultType& result) {
    result = position[2] > 0 ? ResultTypeSuccess : ResultTypeNoDirectDrag;
    return UpdateStatusModelChanged;
  }
  // Every interaction has the partition of its own tag, and shares partition 100.
  static int GetInteractionPartitions(EntryHandle& handle, Array<int>* tags, ResultType&) {
    // The partitions are asked for by the manager and not by a test, so this is where the handle
    // it passes can be checked.
    EXPECT_TRUE(handle.keepTrackingData);
    *tags = {handle.interactionTag, 100};
    return 2;
  }

  SmallUnit() {
    destroyed.clear();
    callback = nullptr;
    lastTag = 0;
    void** words = host.Record().words.data();
    slot::CreateInteraction.Put(words, CreateInteraction);
    slot::DestroyInteraction.Put(words, DestroyInteraction);
    slot::OperationConfigure.Put(words, OperationConfigure);
    slot::DragLinearStep.Put(words, DragLinearStep);
    slot::GetInteractionPartitions.Put(words, GetInteractionPartitions);
  }
};

TEST(InteractionHandle, PassesArgumentsAndKeepsTheResult) {
  SmallUnit unit;
  InteractionHandle part = unit.host.CreateInteraction();
  part.TrackNextCalls(true);
  EXPECT_TRUE(part.Call(slot::OperationConfigure));
  // With z = -1 the step still returns its status, and the refusal is found in Result() alone.
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::DragLinearStep, Position{0, 0, -1}.Data()));
  EXPECT_EQ(ResultTypeNoDirectDrag, part.Result());
  part.Call(slot::DragLinearStep, Position{0, 0, 1}.Data());
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  // What is refused to a callback is no result of the call that it was made from.
  SmallUnit::callback = [&] {
    part.Call(slot::DragLinearStep, Position{0, 0, -1}.Data());
    EXPECT_EQ(ResultTypeNoDirectDrag, part.Result());
  };
  // The nested drag step leaves NoDirectDrag behind, and the outer call must replace it with its
  // own success once it returns.
  part.Call(slot::OperationConfigure);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
}

TEST(InteractionHandle, EndsItsInteractionOnce) {
  SmallUnit unit;
  {
    InteractionHandle first = unit.host.CreateInteraction();
    // Moving takes the tag along and leaves 0 in the source. Both handles end at the brace below,
    // yet the tag may be destroyed just once.
    const InteractionHandle second = std::move(first);
    EXPECT_EQ(1, second.Tag());
    EXPECT_EQ(0, first.Tag());
    EXPECT_NE(nullptr, InterfaceManager::FindInterface(1));
  }
  EXPECT_EQ(std::vector<int>{1}, SmallUnit::destroyed);
  EXPECT_EQ(nullptr, InterfaceManager::FindInterface(1));
}

TEST(InteractionHandle, CallsNobodyOnceItsHostIsGone) {
  auto unit = std::make_unique<SmallUnit>();
  {
    const InteractionHandle part = unit->host.CreateInteraction();
    // The host goes first while the handle is still alive. The handle's end must then not call an
    // entry, and the manager must have dropped the tag.
    unit.reset();
  }
  EXPECT_TRUE(SmallUnit::destroyed.empty());
  EXPECT_EQ(nullptr, InterfaceManager::FindInterface(1));
}

TEST(InteractionHandle, TellsWhyAnInteractionWasRefused) {
  SmallUnit unit;
  {
    // 2000 lies above kNewestVersion, so the handle holds tag 0. It can still make calls, which
    // the entry answers with Failed, and its end destroys nothing.
    InteractionHandle refused = unit.host.CreateInteraction(Version{2000});
    EXPECT_EQ(ResultTypeVersionTooNew, refused.Result());
    refused.Call(slot::OperationConfigure);
    EXPECT_EQ(ResultTypeFailed, refused.Result());
  }
  EXPECT_TRUE(SmallUnit::destroyed.empty());
}

// A second one is asked for, and some for files that cannot be read and for what has ended.
TEST(InteractionHandle, IsTheOnlyOneOfItsInteraction) {
  SmallUnit unit;
  const InteractionHandle own = unit.host.CreateInteraction();
  {
    const InteractionHandle second = unit.host.Adopt(own.Tag());
    EXPECT_EQ(0, second.Tag());
    EXPECT_EQ(ResultTypeNotAllowed, second.Result());
    const int ended = own.Tag() + 1;
    // Tag 2 was not handed out, as the one interaction has tag 1. Asking twice for the same tag
    // shows that a failed attempt leaves nothing behind that changes the second answer.
    for (const int tag : {0, 0, ended, ended}) {
      const InteractionHandle none = unit.host.Adopt(tag);
      EXPECT_EQ(0, none.Tag());
      EXPECT_EQ(ResultTypeFailed, none.Result());
    }
  }
  EXPECT_EQ(1, own.Tag());
  EXPECT_TRUE(SmallUnit::destroyed.empty());
}

TEST(InteractionHandle, NamesASlotWithoutEntry) {
  SmallUnit unit;
  slot::OperationConfigure.Put(unit.host.Record().words.data(), nullptr);
  try {
    InteractionHandle(unit.host.Record()).Call(slot::OperationConfigure);
    FAIL();
  } catch (const std::logic_error& error) {
    EXPECT_STREQ("slot 275 is not registered", error.what());
  }
}

TEST(APISupport, SeesCallsMadeFromACallback) {
  SmallUnit unit;
  InteractionHandle part = unit.host.CreateInteraction();
  std::vector<int> levels;
  SmallUnit::callback = [&] {
    levels.push_back(APISupport::GetApiLevel());
    // Only the first run calls again. Without the size check the callback would call itself
    // without end.
    if (levels.size() == 1) part.Call(slot::OperationConfigure);
  };
  part.Call(slot::OperationConfigure);
  EXPECT_EQ((std::vector<int>{1, 2}), levels);
  EXPECT_EQ(0, APISupport::GetApiLevel());
}

TEST(InterfaceManager, TellsALiveInterfaceFromADeadOne) {
  SmallUnit unit;
  const void* pointer = nullptr;
  {
    const InteractionHandle part = unit.host.CreateInteraction();
    pointer = InterfaceManager::FindInterface(part.Tag());
    EXPECT_TRUE(InterfaceManager::IsInterfacePointer(pointer));
  }
  // The interaction has ended, so the pointer serves purely as a value to look up here.
  EXPECT_FALSE(InterfaceManager::IsInterfacePointer(pointer));
}

TEST(InterfaceManager, KeepsInteractionsOutOfOneAnothersPartitions) {
  SmallUnit unit;
  const InteractionHandle first = unit.host.CreateInteraction(), second = unit.host.CreateInteraction();
  EXPECT_EQ(ResultTypeSuccess, InterfaceManager::CheckPartitionForInteractionUsage(first.Tag(), first.Tag()));
  // Interaction 1 lists the partitions 1 and 100, and interaction 2 lists 2 and 100, so partition
  // 2 is foreign to the first.
  EXPECT_EQ(ResultTypePartitionsDiffer, InterfaceManager::CheckPartitionForInteractionUsage(first.Tag(), second.Tag()));

  StaticData::SetAllowMultipleInteractions(true);
  EXPECT_EQ(ResultTypeSuccess, InterfaceManager::CheckPartitionForInteractionUsage(first.Tag(), 100));
  StaticData::Reset();
}

TEST(InterfaceManager, AsksTheUnitWhicheverHostEndsFirst) {
  auto older = std::make_unique<Host>();
  SmallUnit unit;
  // The host that was built first also ends first. The manager must go on asking the remaining one
  // for partitions.
  older.reset();
  const InteractionHandle first = unit.host.CreateInteraction(), second = unit.host.CreateInteraction();
  EXPECT_EQ(ResultTypePartitionsDiffer, InterfaceManager::CheckPartitionForInteractionUsage(first.Tag(), second.Tag()));
}

TEST(Host, SaysWhyTheUnitIsNotThere) {
  EXPECT_THROW(Host("/no/such/unit.so"), std::runtime_error);
  EXPECT_EQ((std::array<int, 4>{978, 157, 8, 10}), Host().EntryCounts());
}

}  // namespace
}  // namespace QOR
