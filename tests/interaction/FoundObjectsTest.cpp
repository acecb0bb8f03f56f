#include <gtest/gtest.h>

#include "Note.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

TEST(FoundObjects, AreTakenBackAndThatIsUndone) {
  const LiveInteraction interaction;
  NonPersistentObjectManager& found = interaction->GetNonPersistentObjectManager();
  auto* const changed = new Note(interaction, "before");
  found.AddPreFindObject(changed);
  changed->SetApplicationString("found");
  found.AddFoundObject(new Note(interaction, "new"), 1);

  const int mark = interaction->CreateMark();
  found.Clear(true);
  EXPECT_STREQ("before", changed->GetApplicationString());
  EXPECT_TRUE(found.GetCreatedObjects().empty());
  interaction->RollToMark(mark);
  EXPECT_STREQ("found", changed->GetApplicationString());
  EXPECT_EQ(1u, found.GetCreatedObjects().size());
}

// What is destroyed meanwhile must not come back as a user of what is put back.
TEST(FoundObjects, LeaveNoLinkToWhatIsGone) {
  const LiveInteraction interaction;
  NonPersistentObjectManager& found = interaction->GetNonPersistentObjectManager();
  Reference* const face = Reference::Create(interaction, TopFace(MakeBlock()), nullptr);
  auto* const user = new Note(interaction);
  face->AddUsingObject(user);
  face->AddUsingObject(nullptr);  // as a file leaves one that it does not hold
  found.AddPreFindObject(face);
  found.AddPreFindObject(user);

  face->RemoveUsingObject(user);
  user->Destroy();
  found.Clear(true);
  EXPECT_EQ(0, face->GetObjectCount());
  face->Destroy();
}

TEST(FoundObjects, LeaveLinksToWhatTheHostHasMade) {
  const LiveInteraction interaction;
  NonPersistentObjectManager& found = interaction->GetNonPersistentObjectManager();
  Reference* const face = Reference::Create(interaction, TopFace(MakeBlock()), nullptr);
  found.AddPreFindObject(face);
  auto* const user = new Note(interaction);
  face->AddUsingObject(user);
  found.Clear(true);
  EXPECT_EQ(std::list<Object*>{user}, face->GetUsingObjects());
  face->RemoveUsingObject(user);
}
