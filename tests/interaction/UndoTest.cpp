/*
 * Exercises marks and rolling on small Note objects, on instances with their references and on
 * groups of a kernel body. A test sets marks between edits, rolls to one of them and compares the
 * objects, mostly through a snapshot of tags and texts. Others watch when a destroyed object is
 * really freed, because the log has to keep it as long as a roll could bring it back. The last
 * test mixes all operations at random and checks each roll against the state noted when its mark
 * was made.
 */
#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>
#include <string>

#include "Note.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Instance.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "support/Interaction.h"
#include "update/tracking/RollbackManager.h"
#include "update/tracking/TrackingManager.h"

using namespace VOVERAD019;

namespace {

using Snapshot = std::map<int, std::string>;

// All notes of the interaction by their tags, with their texts.
Snapshot NotesOf(const Interaction* interaction) {
  // Keyed by tag rather than by address, so a snapshot compares what objects say. A note without a
  // text counts as one with an empty text.
  Snapshot notes;
  for (const auto& [tag, object] : interaction->GetTagManager()->GetTaggedEntities()) {
    const auto* const note = dynamic_cast<const Note*>(object);
    EXPECT_EQ(tag, object->GetTag());
    if (note) notes[tag] = note->GetApplicationString() ? note->GetApplicationString() : "";
  }
  return notes;
}

// A set, so that the order in which the kernel lists the groups does not matter in comparisons.
std::set<int> GroupsOf(int body) {
  const std::vector<int> groups = QORBody::FromTag(body).GetGroups();
  return {groups.begin(), groups.end()};
}

}  // namespace

TEST(Undo, RollsObjectsBackAndForward) {
  const LiveInteraction interaction;
  auto* const changed = new Note(interaction, "first");
  auto* const destroyed = new Note(interaction, "short");
  const int start = interaction->CreateMark();
  changed->SetApplicationString("second");
  // The second change makes sure that rolling restores the text from before the mark, "first", and
  // not the one before the last change.
  changed->SetApplicationString("third");
  destroyed->Destroy();
  new Note(interaction, "new");
  const Snapshot after = NotesOf(interaction);
  // Closes the edits with a mark of their own, as rolling forward needs a target that lies after
  // them.
  const int end = interaction->CreateMark();

  EXPECT_TRUE(interaction->RollToMark(start));
  EXPECT_EQ((Snapshot{{changed->GetTag(), "first"}, {destroyed->GetTag(), "short"}}), NotesOf(interaction));
  EXPECT_TRUE(interaction->RollToMark(end));
  EXPECT_EQ(after, NotesOf(interaction));
}

namespace {

// Cannot do without its reference, nor can others do without it.
struct Dependent : Note {
  Dependent(Interaction* interaction, std::vector<TaggedEntity*> others) : Note(interaction), others(others) {}
  void RemoveReference(ReferenceBase* reference) override {
    reference->RemoveUsingObject(this);
    for (TaggedEntity* const other : others) other->Destroy();
  }
  const std::vector<TaggedEntity*> others;
};

}  // namespace

TEST(Undo, BringsAnInstanceBackWithAllThatWentWithIt) {
  const LiveInteraction interaction;
  const int block = MakeBlock();
  Instance* const instance = Instance::Create(interaction, QORBody::FromTag(block), nullptr);
  Instance* const tied = Instance::Create(interaction, QORBody::FromTag(MakeBlock()), nullptr);
  CoordinateSystem* const system = CoordinateSystem::Create(interaction, block);
  ASSERT_TRUE(system->SetAuxiliaryBodyInstance(tied, instance));
  Reference* const face = Reference::Create(interaction, TopFace(block), instance);
  Reference* const edge = Reference::Create(interaction, EdgeAt(block, {50, 0, 20}), instance);
  // Destroying the instance takes its face reference along, which makes the Dependent destroy the
  // edge reference and the coordinate system, both of which belong to the same instance. The roll
  // has to restore all of them whatever the order of their end.
  face->AddUsingObject(new Dependent(interaction, {edge, system}));

  const int mark = interaction->CreateMark();
  instance->Destroy();
  interaction->RollToMark(mark);
  // Exact counts, so a reference that came back twice would be noticed as well as one that is
  // missing.
  EXPECT_EQ(2, instance->GetReferenceCount());
  EXPECT_EQ(1u, instance->GetCoordinateSystems().size());
}

namespace {

// Tells when an object is really deleted, as opposed to merely ended by Destroy. The flag is
// shared by all objects of this type, so a test sets it before the part it watches.
struct Mortal : Note {
  using Note::Note;
  ~Mortal() override { isAlive = false; }
  static inline bool isAlive = true;
};

}  // namespace

// An edit may still change what the host has ended in a callback.
TEST(Undo, BringsBackForGoodWhatHasChangedAfterItsEnd) {
  const LiveInteraction interaction;
  auto* const ended = new Mortal(interaction, "ended");
  const int start = interaction->CreateMark();
  ended->Destroy();
  const int between = interaction->CreateMark();
  // The end lies before the mark between, this change after it. Deleting that mark joins both
  // stretches, so the joined log holds a change that is later than the end of the same object.
  ended->SetApplicationString("late");
  interaction->CreateMark();
  interaction->DeleteMark(between);
  interaction->RollToMark(start);
  // From here the flag watches only DisableRollback. The roll has brought the note back to life,
  // so dropping the log must not delete it as if it were still ended.
  Mortal::isAlive = true;
  interaction->DisableRollback();
  EXPECT_TRUE(Mortal::isAlive);
}

// While one interaction asks the host, that may end what an edit of another one knows.
TEST(Undo, KeepsWhatACallbackEnds) {
  const LiveInteraction asking, other;
  TrackingManager &question = *asking->GetTrackingManager(), &call = *other->GetTrackingManager();
  Mortal::isAlive = true;
  // Both interactions have a scope open when the note ends, the outer one standing for an edit
  // that waits for the host.
  question.BeginTrackingScope(true, true);
  call.BeginTrackingScope(true, true);
  (new Mortal(other))->Destroy();
  EXPECT_TRUE(Mortal::isAlive);
  call.EndTrackingScope();
  question.EndTrackingScope();
  // With both scopes closed nobody can still hold the note, and only now may the log delete it.
  other->GetRollbackManager()->ForgetEnded();
  EXPECT_FALSE(Mortal::isAlive);
}

TEST(Undo, DropsWhatNoMarkHasClosed) {
  const LiveInteraction interaction;
  const int mark = interaction->CreateMark();
  // No mark follows, so there is nothing to roll forward to. The second roll to the same mark must
  // not bring the note back.
  new Note(interaction);
  interaction->RollToMark(mark);
  EXPECT_TRUE(NotesOf(interaction).empty());
  interaction->RollToMark(mark);
  EXPECT_TRUE(NotesOf(interaction).empty());
}

TEST(Undo, EndsWhatWasRead) {
  const LiveInteraction interaction;
  const int mark = interaction->CreateMark();
  SnapshotXMLIO reader("R", false, false);
  // The reader has to know the block before the instance is made, since partRef in the text refers
  // to a body by its id.
  reader.AddBodyId(QOR::kNewestVersion, QORBody::FromTag(MakeBlock()), 1, 0, false);
  ASSERT_TRUE(reader.LoadNodeFromString("<R><Instance id='id9' applicationString='a' partRef='id1'/></R>", "R") &&
              reader.BeginElement("R"));
  const Instance* const instance = Instance::CreateFromXML(interaction, reader);
  ASSERT_NE(nullptr, instance);
  // Kept as a number because the instance itself may not be touched after the roll.
  const int tag = instance->GetTag();
  interaction->RollToMark(mark);
  // Asks the kernel rather than the interaction: the item made there while reading has to be gone
  // too.
  EXPECT_FALSE(BXUtils().AppitemIs(tag));
}

TEST(Undo, ANewMarkDropsThoseAhead) {
  const LiveInteraction interaction;
  const int first = interaction->CreateMark();
  new Note(interaction, "dropped");
  const int second = interaction->CreateMark();
  interaction->RollToMark(first);
  new Note(interaction, "kept");
  // Made while the log stands at first, this mark starts a new branch, and second, which lay
  // ahead, is lost together with the note "dropped". First and the new one remain, which makes
  // two.
  interaction->CreateMark();
  EXPECT_EQ(nullptr, interaction->GetMarkByTag(second));
  EXPECT_EQ(2, interaction->GetMarkCount());
  EXPECT_TRUE(interaction->RollToMark(second)) << "a mark that is gone changes nothing";
  EXPECT_EQ(1u, NotesOf(interaction).size());
}

TEST(Undo, KnowsWhetherAnythingHappenedSinceTheMark) {
  const LiveInteraction interaction;
  auto* const note = new Note(interaction);
  const int mark = interaction->CreateMark();
  bool isUnchanged = false;
  // The mark is the same before and after the edit; only the flag tells whether the state still
  // matches it.
  EXPECT_EQ(mark, interaction->GetCurrentMark(isUnchanged));
  EXPECT_TRUE(isUnchanged);
  note->SetApplicationString("changed");
  EXPECT_EQ(mark, interaction->GetCurrentMark(isUnchanged));
  EXPECT_FALSE(isUnchanged);
}

TEST(Undo, SumsUpTheChangesAfterAMark) {
  const LiveInteraction interaction;
  auto* const changed = new Note(interaction);
  auto* const destroyed = new Note(interaction);
  auto* const changedAndDestroyed = new Note(interaction);
  const int mark = interaction->CreateMark();
  changed->SetApplicationString("a");
  changedAndDestroyed->SetApplicationString("a");
  auto* const fleeting = new Note(interaction);
  auto* const created = new Note(interaction);
  // A mark in the middle, so that the summary has to join two stretches of the log.
  interaction->CreateMark();
  changed->SetApplicationString("b");
  created->SetApplicationString("b");
  changedAndDestroyed->Destroy();
  destroyed->Destroy();
  fleeting->Destroy();

  const std::map<RollableEntity*, const RollbackAction*, CreatedBefore> changes =
      interaction->GetChangesAfterMark(mark);
  // One action remains for each object. Changed and then destroyed counts as deleted, created and
  // then changed as created, and what was both created and destroyed after the mark does not
  // appear.
  std::map<const RollableEntity*, RollbackAction::ActionType> notes;
  for (const auto& [object, action] : changes) {
    // Other entities may have changed as well, so only the notes are compared.
    if (dynamic_cast<Note*>(object)) notes[object] = action->GetActionType();
  }
  EXPECT_EQ((std::map<const RollableEntity*, RollbackAction::ActionType>{
                {changed, RollbackAction::Modified},
                {destroyed, RollbackAction::Deleted},
                {changedAndDestroyed, RollbackAction::Deleted},
                {created, RollbackAction::Created},
            }),
            notes);
}

TEST(Undo, CanBeSwitchedOff) {
  const LiveInteraction interaction;
  interaction->CreateMark();
  interaction->DisableRollback();
  new Note(interaction);
  // No mark is made while the log is off, and 0 says so. Rolling to an unknown mark still reports
  // success.
  EXPECT_EQ(0, interaction->CreateMark());
  EXPECT_TRUE(interaction->RollToMark(7));
  interaction->EnableRollback();
  // Switching off has also dropped the mark made before it, so the count starts at zero again.
  EXPECT_EQ(0, interaction->GetMarkCount());

  // A log that is only paused goes on after any roll.
  RollbackManager log(*interaction);
  log.DisableRollback();
  EXPECT_TRUE(log.RollToMark(7));
  EXPECT_TRUE(log.IsRollbackEnabled());
}

// Whatever is done between marks, and however these are made, deleted and rolled to, each brings back its own state of
// objects and model.
TEST(Undo, EveryMarkBringsBackItsState) {
  // Fixed seeds make a failure repeatable from the seed and step in its message.
  for (unsigned seed = 0; seed < 20; ++seed) {
    const LiveInteraction interaction;
    BXUtils kernel;
    const int body = MakeBlock();
    // Makes the body's partition roll along with the marks; the groups below live in the kernel,
    // not among the objects of the interaction.
    interaction->PartitionSetRolling(kernel.EntityGetPartition(body));
    std::mt19937 random(seed);
    // The container must not be empty, as the remainder by zero is undefined; the callers check
    // this first. The result is a copy.
    const auto anyOf = [&](const auto& items) { return *std::next(items.begin(), random() % items.size()); };
    std::map<int, std::pair<Snapshot, std::set<int>>> marks;

    for (int step = 0; step < 300; ++step) {
      const std::string text = std::to_string(step);
      // Taken before the action, so that a new mark is stored with the state it was made in.
      const Snapshot notes = NotesOf(interaction);
      const std::set<int> groups = GroupsOf(body);
      const auto anyNote = [&] {
        // The cast is sound because NotesOf lists only tags whose object is a Note.
        return static_cast<Note*>(interaction->GetTagManager()->FindTaggedEntityFromTag(anyOf(notes).first));
      };
      // Two of the nine values create a note and only one destroys one, so the notes tend to grow
      // in number.
      const int action = random() % 9;
      if (action < 2) new Note(interaction, text.c_str());
      if (action == 2 && !notes.empty()) anyNote()->SetApplicationString(text.c_str());
      if (action == 3 && !notes.empty()) anyNote()->Destroy();
      if (action == 4) kernel.GroupCreateFromEntities(body, {});
      if (action == 5 && !groups.empty()) kernel.EntityDelete(anyOf(groups));
      if (action == 6) marks[interaction->CreateMark()] = {notes, groups};
      if (action == 7 && !marks.empty()) interaction->DeleteMark(anyOf(marks).first);
      if (action == 8 && !marks.empty()) {
        const auto [mark, state] = anyOf(marks);
        ASSERT_TRUE(interaction->RollToMark(mark));
        ASSERT_EQ(state, std::pair(NotesOf(interaction), GroupsOf(body))) << "seed " << seed << " step " << step;
      }
      // A new mark drops those ahead of it, and deleting removes one. Such marks are forgotten
      // here, since rolling to a missing mark succeeds without changing anything and the
      // comparison would then fail.
      std::erase_if(marks, [&](const auto& mark) { return !interaction->GetMarkByTag(mark.first); });
    }
  }
}
