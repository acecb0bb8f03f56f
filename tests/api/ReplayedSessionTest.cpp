// A session that a host has put on record, played again by another one.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "HostedEdit.h"
#include "LinearDrag.h"
#include "adaptors/kernel/BXUtils.h"
#include "api/Places.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Journal.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Part.h"
#include "support/Files.h"

using namespace QOR;

namespace {

// What a host writes down: the interactions as they are, then each call with the bodies that it took.
class Journal {
 public:
  void Add(InteractionHandle& part) {
    SnapshotRepresentation snapshot;
    EXPECT_TRUE(part.Call(slot::GetSnapshot, snapshot));
    text_ += snapshot.GetCharRep();
  }
  // Writes the call as a Function element with two arguments: the tag that the interaction has in
  // this session, and the body itself. The inner blocks close one Argument before the next begins,
  // and both before the text is taken.
  void AddCall(const InteractionHandle& part, int body) {
    VOVERAD019::SnapshotXMLIO call("Function", true, false);
    {
      const VOVERAD019::SnapshotXMLElementScope argument(call, "Argument");
      std::string type = "InteractionTag";
      int tag = part.Tag();
      call.DoIO("type", type);
      call.DoIO("tag", tag);
    }
    {
      const VOVERAD019::SnapshotXMLElementScope argument(call, "Argument");
      auto taken = VOVERAD019::QORBody::FromTag(body);
      int noId = 0;
      EXPECT_TRUE(call.DoIOBody(kNewestVersion, taken, noId, false));
    }
    std::string text;
    call.GetCurrentElementText(text);
    text_ += text;
  }
  // The temporary stream is destroyed at the end of the statement, so the file is complete and
  // closed when the caller reads it.
  void Write(const std::string& file) const {
    std::ofstream(file, std::ios::binary) << "<QORJournal>" << text_ << "</QORJournal>";
  }

 private:
  std::string text_;
};

// The bodies that an interaction knows.
std::vector<int> BodiesOf(InteractionHandle& part) {
  SnapshotRepresentation snapshot;
  EXPECT_TRUE(part.Call(slot::GetSnapshot, snapshot));
  std::vector<int> bodies;
  for (const SnapshotEntityData& entity : snapshot.entityData) bodies.push_back(entity.body);
  return bodies;
}
// The two sessions work on different bodies, so these are compared by their dumps and not by tag.
// A multiset ignores their order but still counts equal ones.
std::multiset<std::string> LookAt(InteractionHandle& part) {
  std::multiset<std::string> looks;
  for (const int body : BodiesOf(part)) looks.insert(Dump(body, DumpWith::Labels));
  return looks;
}

// Clears the operation and the selections at the end, or the next drag would begin with this top
// face still selected. It returns nothing because ASSERT_TRUE needs a void function; a failure
// there leaves this function but not its caller.
void DragUp(InteractionHandle& part, int body, double way) {
  const int top = part.Call(slot::CreateReference, TopFace(body), 0);
  part.Call(slot::AddSelectedReference, top);
  ASSERT_TRUE(StartLinearDrag(part, {0, 0, 1})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {0, 0, way}));
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  part.Call(slot::ClearSelections);
}

// The bodies of a session: two that the interactions begin with, and two that come in on the way.
struct Bodies {
  int block, other, boss, third;
};

// Both sessions go through these same steps, so that a difference at the end points to the replay.
// The block grows to 100 * 60 * 25 = 150000, and the boss of 20 * 20 * 10 = 4000 is put on its new
// top at z = 25.
void Play(InteractionHandle& part, InteractionHandle& second, const Bodies& bodies) {
  DragUp(part, bodies.block, 5);
  EXPECT_NEAR(150000, Volume(bodies.block), 1e-6);
  DragUp(second, bodies.other, 2);
  const int target = part.Call(slot::CreateInstance, bodies.block, MovedBy({}));
  const int tool = part.Call(slot::CreateInstance, bodies.boss, MovedBy({40, 20, 25}));
  part.Call(slot::PasteBody, tool, target, part.Call(slot::CreatePasteOptions));
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_NEAR(154000, Volume(bodies.block), 1e-6);
  part.Call(slot::CreateInstance, bodies.third, MovedBy({200, 0, 0}));

  // Set after the paste, so the roll takes back the drag of the third body from 37 to 30 but not
  // its coming in. What the roll does to the other interaction is left to the comparison at the
  // end of the test.
  const int mark = part.Call(slot::CreateMark);
  DragUp(part, bodies.third, 7);
  EXPECT_NEAR(30 * 30 * 37, Volume(bodies.third), 1e-6);
  DragUp(second, bodies.other, 1);
  part.Call(slot::RollToMark, mark);
  EXPECT_NEAR(30 * 30 * 30, Volume(bodies.third), 1e-6);
}

}  // namespace

TEST(ReplayedSessions, EndAsTheFirstOne) {
  Hosted hosted;
  // The & belongs to part alone; second is an object of its own.
  InteractionHandle &part = hosted.part, second = hosted.host.CreateInteraction();
  VOVERAD019::BXUtils kernel;
  // Each with its bodies in a partition of its own.
  const auto makeApart = [&](const std::vector<Vec3>& sizes) {
    kernel.PartitionSetCurrent(kernel.PartitionCreateEmpty());
    std::vector<int> made;
    for (const Vec3& size : sizes) made.push_back(MakeBlock(size.x, size.y, size.z));
    return made;
  };
  const std::vector<int> own = makeApart({{100, 60, 20}, {20, 20, 10}, {30, 30, 30}}),
                         others = makeApart({{50, 50, 50}});
  const Bodies bodies{own[0], others[0], own[1], own[2]};
  // The reference makes the body known to the interaction. Boss and third get none, so the
  // snapshots lack them and they have to reach the replay through the recorded calls.
  part.Call(slot::CreateReference, TopFace(bodies.block), 0);
  second.Call(slot::CreateReference, TopFace(bodies.other), 0);

  Journal journal;
  journal.Add(part);
  journal.Add(second);
  // Taken now because Play changes the bodies.
  const auto start = std::pair(LookAt(part), LookAt(second));
  const std::string boss = Dump(bodies.boss), third = Dump(bodies.third);
  for (const int body : {bodies.boss, bodies.third}) journal.AddCall(part, body);
  Play(part, second, bodies);

  const std::string file = TestFilePath("ReplayedSessionTest.xml");
  journal.Write(file);
  Array<int> tags;
  part.Call(slot::DebugCreateMultipleFromFile, kNewestVersion, file.c_str(), tags);
  std::filesystem::remove(file);
  ASSERT_EQ(2, tags.GetSize()) << part.Result();
  InteractionHandle again = hosted.host.Adopt(tags[0]), secondAgain = hosted.host.Adopt(tags[1]);

  const auto find = [](InteractionHandle& where, const std::string& look) {
    for (const int body : BodiesOf(where)) {
      if (Dump(body) == look) return body;
    }
    return 0;
  };
  // Play has changed the first block and other by now, so fresh blocks of the same sizes show how
  // they began. Boss and third are sought by the dumps taken earlier.
  const Bodies replayed{find(again, Dump(MakeBlock())), find(secondAgain, Dump(MakeBlock(50, 50, 50))),
                        find(again, boss), find(again, third)};
  ASSERT_TRUE(replayed.block && replayed.other && replayed.boss && replayed.third);
  EXPECT_EQ(start.second, LookAt(secondAgain));
  // The block from the snapshot and the two bodies from the calls.
  EXPECT_EQ(3u, LookAt(again).size());
  EXPECT_EQ(start.first, std::multiset{Dump(replayed.block, DumpWith::Labels)});
  Play(again, secondAgain, replayed);
  EXPECT_EQ(LookAt(part), LookAt(again));
  EXPECT_EQ(LookAt(second), LookAt(secondAgain));
  std::string differences;
  EXPECT_TRUE(part.Call(slot::DebugCompare, again.Tag(), InteractionCompareType{0}, &differences)) << differences;
  EXPECT_TRUE(second.Call(slot::DebugCompare, secondAgain.Tag(), InteractionCompareType{0}, &differences))
      << differences;
}
