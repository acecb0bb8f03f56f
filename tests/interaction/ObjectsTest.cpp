/*
 * Checks the life of tagged objects in an interaction: how they are found, when they report a
 * change, how ids and comparisons are kept, and what goes when a part or a whole interaction ends.
 * Note stands in where any object will do, while the tests of parts use real parts and instances.
 * Objects are made with new or a Create function and ended with Destroy, after which the undo log
 * may still hold them. Lookups go through the TagManager by tag, which is also the tag of an item
 * in the kernel.
 */
#include <gtest/gtest.h>

#include "Note.h"
#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Instance.h"
#include "interaction/Part.h"
#include "interaction/TagManager.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

TEST(Objects, AreFoundByTheirTagsAsLongAsTheyLive) {
  const LiveInteraction interaction;
  auto* const note = new Note(interaction);
  const int tag = note->GetTag();

  // Ids count within the interaction and start at 1, whereas the tag comes from the kernel.
  EXPECT_EQ(1, note->GetId());
  EXPECT_EQ(note, interaction->GetTagManager()->FindTaggedEntityFromTag(tag));
  // A tag that exists but names another kind of object gives null, not a pointer of the wrong
  // type.
  EXPECT_EQ(nullptr, interaction->GetTagManager()->FindReferenceFromTag(tag)) << "of another kind";
  EXPECT_EQ(nullptr, TagManager::FindInteractionFromTag(tag)) << "names no interaction";
  EXPECT_EQ(interaction.get(), TagManager::FindInteractionFromTag(interaction->GetTag()));

  // With a mark before it, the destruction can be undone. The note can therefore no longer be
  // found, but its item stays in the kernel.
  interaction->CreateMark();
  note->Destroy();
  EXPECT_EQ(nullptr, interaction->GetTagManager()->FindTaggedEntityFromTag(tag));
  EXPECT_TRUE(BXUtils().AppitemIs(tag)) << "the undo log may bring it back";
}

TEST(Objects, ReportOnlyRealChanges) {
  const LiveInteraction interaction;
  auto* const note = new Note(interaction);
  // The order of the cases matters, since each starts from what the one before left. Setting "a"
  // is no change the second time only because the case above it has just set "a".
  const struct {
    const char* change;
    std::function<void()> make;
    bool isReported;
  } cases[] = {
      {"no text over none", [&] { note->SetApplicationString(nullptr); }, false},
      {"a text", [&] { note->SetApplicationString("a"); }, true},
      {"the same text", [&] { note->SetApplicationString("a"); }, false},
      {"no text over a text", [&] { note->SetApplicationString(nullptr); }, true},
      {"a property", [&] { note->SetApplicationProperty(2); }, true},
      {"the same property", [&] { note->SetApplicationProperty(2); }, false},
      {"data, always", [&] { note->SetApplicationData(0); }, true},
  };
  for (const auto& c : cases) {
    // Cleared before each case, as a report from the previous one would otherwise count for this
    // one.
    interaction->ResetObjectActionReceived();
    c.make();
    EXPECT_EQ(c.isReported, interaction->GetObjectActionReceived()) << c.change;
  }
  // An object without a text returns null rather than an empty string.
  EXPECT_EQ(nullptr, note->GetApplicationString());
}

TEST(Objects, RepeatedIdsAreMadeUnique) {
  const LiveInteraction interaction;
  Note* const notes[] = {new Note(interaction), new Note(interaction), new Note(interaction)};
  notes[0]->SetId(4);
  notes[1]->SetId(4);
  notes[2]->SetId(7);
  // The ids are 4, 4 and 7. The first note keeps 4, the second gets the number after the highest,
  // 8, and so the next free id is 9.
  interaction->UpdateNextEntityId(0, true);
  EXPECT_EQ(4, notes[0]->GetId());
  EXPECT_EQ(8, notes[1]->GetId());
  EXPECT_EQ(9, interaction->GetNextEntityId());
}

TEST(Objects, RememberHowTheyCompare) {
  const LiveInteraction interaction;
  Note* const a = new Note(interaction);
  Note* const b = new Note(interaction);
  // Any value that no comparison has set; a pair that is not yet known has to leave it as it is.
  int result = 5;
  EXPECT_FALSE(a->CompareGetObjectDifference(b, result));
  EXPECT_EQ(5, result);
  // One entry serves both directions. It holds 3 for a against b, the later 9 is ignored, and
  // asking for b against a gives -3.
  a->CompareSetObjectDifference(b, 3);
  b->CompareSetObjectDifference(a, 9);  // known already
  EXPECT_TRUE(b->CompareGetObjectDifference(a, result));
  EXPECT_EQ(-3, result);
  // Any object compares as greater than null.
  EXPECT_EQ(1, a->Compare(nullptr, TaggedEntity::CompareTypeAndId));
}

TEST(Parts, TakeAllTheirInstancesAlong) {
  const LiveInteraction interaction;
  const QORBody body = QORBody::FromTag(MakeBlock());
  Part* const part = Part::Create(interaction, {body});
  Instance::Create(interaction, part, nullptr);
  // Names the body and not the part, yet this instance has to go as well, so it must belong to the
  // part that was already made from that body.
  Instance::Create(interaction, body, nullptr);
  part->Destroy();
  EXPECT_TRUE(interaction->GetInstances().empty());
}

TEST(Parts, AreReadWithoutProfilesThatAreNotThere) {
  const LiveInteraction interaction;
  // The profile "null" stands for none and the part is read without it. "id7" names an object that
  // the text doesn't contain, so the whole part is refused.
  const struct {
    const char* profile;
    bool isRead;
  } cases[] = {{"null", true}, {"id7", false}};
  for (const auto& c : cases) {
    SnapshotXMLIO reader("R", false, false);
    const std::string text =
        std::string("<R><InteractionPart id='id9'><Profile id='") + c.profile + "'/></InteractionPart></R>";
    ASSERT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R"));
    Part* const part = Part::CreateFromXML(interaction, reader);
    EXPECT_EQ(c.isRead, part != nullptr) << c.profile;
    // Both texts use the id "id9", so the part that was read is removed before the next one.
    if (part) part->Destroy();
  }
}

TEST(Interactions, AreAllEndedTogether) {
  const KernelSession session;
  // Interactions from elsewhere may be alive, so the count is checked relative to this. After the
  // deletion it has to be 0 whatever it was before.
  const int before = TagManager::GetThisUnitInteractionCount();
  // Held by plain pointers because DeleteThisUnitInteractions ends them; both pointers are dead
  // after that call.
  Interaction* const first = new Interaction(QOR::kNewestVersion);
  Interaction* const second = new Interaction(QOR::kNewestVersion);
  // Gives one of the interactions an object, so that ending a filled one is covered besides an
  // empty one.
  new Note(second);
  const int tag = first->GetTag();
  EXPECT_EQ(before + 2, TagManager::GetThisUnitInteractionCount());
  TagManager::DeleteThisUnitInteractions();
  EXPECT_EQ(0, TagManager::GetThisUnitInteractionCount());
  EXPECT_EQ(nullptr, TagManager::FindInteractionFromTag(tag));
  EXPECT_FALSE(BXUtils().AppitemIs(tag));
}
