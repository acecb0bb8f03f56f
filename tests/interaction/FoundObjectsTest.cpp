/*
 * Checks that what a find has changed or made can be taken back. NonPersistentObjectManager is
 * given an object before the find changes it and keeps its state, while new objects are announced
 * as found. Clear(true) then restores the former and removes the latter. The tests also cover
 * links between objects, undo of the clearing itself, and keeping the saved states in a file.
 */
#include <gtest/gtest.h>

#include "Note.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Instance.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

TEST(FoundObjects, AreTakenBackAndThatIsUndone) {
  const LiveInteraction interaction;
  NonPersistentObjectManager& found = interaction->GetNonPersistentObjectManager();
  auto* const changed = new Note(interaction, "before");
  // The state is saved at this call, so it has to come before the change. Afterwards it would save
  // "found".
  found.AddPreFindObject(changed);
  changed->SetApplicationString("found");
  found.AddFoundObject(new Note(interaction, "new"), 1);

  // The mark is set after the find and before the clearing, so rolling to it brings back the
  // changed text and the new note.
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
  // Both are saved while the face still lists the user, so the saved state holds a link that is
  // outdated by the time it is restored.
  found.AddPreFindObject(face);
  found.AddPreFindObject(user);

  face->RemoveUsingObject(user);
  user->Destroy();
  found.Clear(true);
  // Neither the destroyed user nor the null entry may count as a user after the restore.
  EXPECT_EQ(0, face->GetObjectCount());
  face->Destroy();
}

TEST(FoundObjects, LeaveLinksToWhatTheHostHasMade) {
  const LiveInteraction interaction;
  NonPersistentObjectManager& found = interaction->GetNonPersistentObjectManager();
  Reference* const face = Reference::Create(interaction, TopFace(MakeBlock()), nullptr);
  found.AddPreFindObject(face);
  // This note is made after the face was saved and is not announced as found. It therefore belongs
  // to the host, and restoring the face must keep the link to it.
  auto* const user = new Note(interaction);
  face->AddUsingObject(user);
  found.Clear(true);
  EXPECT_EQ(std::list<Object*>{user}, face->GetUsingObjects());
  face->RemoveUsingObject(user);
}

// A file keeps them too, so that a find can still be taken back after it is read.
TEST(FoundObjects, KeepTheStateFromBeforeInAFile) {
  const LiveInteraction interaction;
  NonPersistentObjectManager& found = interaction->GetNonPersistentObjectManager();
  const int block = MakeBlock();
  Reference* const top = Reference::Create(interaction, TopFace(block), nullptr);
  Reference* const bottom = Reference::Create(interaction, FaceAt(block, {50, 30, 0}), nullptr);
  QOR::ResultType result{};
  auto* const identical = EquivalenceClass::Create(interaction, QOR::EquivalenceClassTypeIdentical, {top}, result);
  Instance* const instance = Instance::Create(interaction, QORBody::QORBodyOfEntity(block), nullptr);
  auto* const seen = EquivalenceClassReference::Create(interaction, identical, instance, &result);
  auto* const plane = EquivalenceClass::Create(interaction, QOR::EquivalenceClassTypeSamePlane, {seen}, result);
  Relation* const relation = Relation::Create(interaction, QOR::RelationTypeDistance, {top, bottom}, result);
  ASSERT_TRUE(seen && plane && relation);
  found.AddPreFindObjects();
  // The relation is added by name, next to what the call above collects.
  found.AddPreFindObject(relation);
  const std::size_t count = found.TestGetPreFindObjectMap().size();

  SnapshotXMLIO writer("R", false, false);
  // The block's id must be the same here and in the reader, as the saved references lead to its
  // faces.
  writer.AddBodyId(QOR::kNewestVersion, QORBody::QORBodyOfEntity(block), 1, 0, true);
  ASSERT_TRUE(found.DoIO(writer));
  std::string text;
  writer.GetCurrentElementText(text);
  // Emptying the manager first makes sure that the states counted below come from the text.
  found.ClearPreFindObjects();
  SnapshotXMLIO reader("R", false, false);
  reader.AddBodyId(QOR::kNewestVersion, QORBody::QORBodyOfEntity(block), 1, 0, true);
  ASSERT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R") && found.DoIO(reader)) << text;

  EXPECT_EQ(count, found.TestGetPreFindObjectMap().size());
  // Merging adds the bottom face's class to the plane, which gives the restore a member to take
  // out again.
  ASSERT_TRUE(plane->Merge(
      EquivalenceClass::Create(
          interaction, QOR::EquivalenceClassTypeSamePlane,
          {EquivalenceClass::Create(interaction, QOR::EquivalenceClassTypeIdentical, {bottom}, result)}, result),
      result));
  relation->SetValue(7);
  found.Clear(true);
  EXPECT_EQ(std::vector<Object*>{seen}, plane->GetMembers());
  // The top lies at z = 20 and the bottom at z = 0, so the distance from before was 20, and the 7
  // is gone.
  EXPECT_DOUBLE_EQ(20, relation->GetValue());
}
