/*
 * Tests the classes that group references to identical faces, and the classes of coplanar ones
 * that hold those groups in turn. Members are added, removed, merged and split, and each step is
 * checked by reading the member lists back, often together with the classes that use them. Refused
 * calls must leave the lists as they were. Other tests save and reread the part, roll it back to a
 * mark, or run finds and drags, since classes must survive these without stale or surplus
 * references.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "HostedFind.h"
#include "LinearDrag.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Offset.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/Selection.h"
#include "support/Files.h"

using namespace QOR;

namespace {

// A plate with three bosses of one height.
class HostedClasses : public testing::Test {
 protected:
  // Members are references, not faces, so the face found at a place is wrapped in one first.
  // Instance 0 stands for the plate itself.
  int ReferTo(const Vec3& place, int instance = 0) {
    return part_.Call(slot::CreateReference, FaceAt(plate_, place), instance);
  }
  // Passing no instances puts the members in the part itself. Returns 0 when the members are
  // refused.
  int Make(EquivalenceClassType type, const Array<int>& members) {
    return part_.Call(slot::CreateEquivalenceClass, type, members, nullptr);
  }
  int Identical(int member) { return Make(EquivalenceClassTypeIdentical, {member}); }
  // The returned count must agree with the list. If instances are asked for, entry i there belongs
  // to member i.
  Array<int> MembersOf(int equivalenceClass, Array<int>* instances = nullptr) {
    Array<int> members;
    const int count = part_.Call(slot::EquivalenceClassGetMembers, equivalenceClass, &members, instances);
    EXPECT_EQ(count, members.GetSize());
    return members;
  }
  // Saves the part, reads it into a second one and compares both, which shows anything a file
  // loses or changes.
  void ExpectEqualWhenRead() {
    const std::string path = TestFilePath("EquivalenceClassTest.xml");
    part_.Call(slot::DebugSaveToFile, path.c_str());
    const int tag = part_.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
    // Removed before the assertion, so that a failed read leaves no file behind.
    std::filesystem::remove(path);
    ASSERT_NE(0, tag) << part_.Result();
    const InteractionHandle copy = hosted_.host.Adopt(tag);
    std::string differences;
    EXPECT_TRUE(part_.Call(slot::DebugCompare, tag, InteractionCompareType{0}, &differences)) << differences;
  }

  // The order counts: the part is a reference into the host, and plate and references are made in
  // that part.
  HostedFind hosted_;
  InteractionHandle& part_ = hosted_.part;
  const int plate_ = MakePlate({.bosses = {{20, 30, 10, 10, 5}, {50, 30, 10, 10, 5}, {80, 30, 10, 10, 5}}});
  // The plate is 20 thick and the bosses 5 high, so their tops lie at 25.
  const int tops_[3] = {ReferTo({20, 30, 25}), ReferTo({50, 30, 25}), ReferTo({80, 30, 25})};
};

}  // namespace

// They would be held wrongly, and a file would lose them.
TEST_F(HostedClasses, RefuseAMemberOfAnotherKindOrTwice) {
  const int side = ReferTo({100, 30, 10}), bottom = ReferTo({50, 30, 0});
  const int edge = part_.Call(slot::CreateReference, EdgeAt(plate_, {50, 0, 0}), 0);
  const int tops = Make(EquivalenceClassTypeIdentical, {tops_[0], tops_[1]});
  const int plane = Make(EquivalenceClassTypeSamePlane, {tops});
  const int count = part_.Call(slot::GetEquivalenceClassCount);
  // In turn: two faces in different planes, one side twice, one top twice, a face with an edge,
  // and a reference with a class.
  for (const auto& [type, members] : {std::pair(EquivalenceClassTypeSamePlane, Array<int>{side, bottom}),
                                      {EquivalenceClassTypeIdentical, {side, side}},
                                      {EquivalenceClassTypeIdentical, {tops_[0], tops_[0]}},
                                      {EquivalenceClassTypeIdentical, {tops_[0], edge}},
                                      {EquivalenceClassTypeIdentical, {side, tops}}}) {
    EXPECT_EQ(0, Make(type, members)) << type;
    EXPECT_EQ(ResultTypeFailed, part_.Result()) << type;
  }
  // A refused class must not stay behind half made.
  EXPECT_EQ(count, part_.Call(slot::GetEquivalenceClassCount));
  // In turn: a member it already has, a class that holds it, a bare reference where classes
  // belong, and a class it already holds.
  for (const auto& [shared, member] : {std::pair(tops, tops_[1]), {tops, plane}, {plane, tops_[2]}, {plane, tops}}) {
    const Array<int> before = MembersOf(shared);
    part_.Call(slot::EquivalenceClassAddMember, shared, member, 0);
    EXPECT_EQ(ResultTypeFailed, part_.Result()) << shared << ", " << member;
    EXPECT_EQ(before, MembersOf(shared));
  }
}

TEST_F(HostedClasses, GainAndLoseMembers) {
  const int tops = Identical(tops_[0]);
  part_.Call(slot::EquivalenceClassAddMember, tops, tops_[1], 0);
  part_.Call(slot::EquivalenceClassAddMember, tops, tops_[2], 0);
  part_.Call(slot::EquivalenceClassRemoveMember, tops, tops_[1], 0);
  EXPECT_EQ(ResultTypeSuccess, part_.Result());
  // Taking out the middle one keeps the others in their order.
  EXPECT_EQ((Array<int>{tops_[0], tops_[2]}), MembersOf(tops));
  part_.Call(slot::EquivalenceClassRemoveMember, tops, tops_[1], 0);
  EXPECT_EQ(ResultTypeFailed, part_.Result()) << "no member any more";

  const int plane = Make(EquivalenceClassTypeSamePlane, {tops});
  Array<int> classes, instances;
  // Asks upwards, for the classes that hold this one. The instance 0 says that it is held
  // directly.
  EXPECT_EQ(1, part_.Call(slot::EquivalenceClassGetUsingClasses, tops, &classes, &instances));
  EXPECT_EQ(Array<int>{plane}, classes);
  EXPECT_EQ(Array<int>{0}, instances);
  part_.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{tops_[0]});
  EXPECT_EQ(1, part_.Call(slot::EquivalenceClassGetUsingClasses, tops_[0], &classes, nullptr));
  EXPECT_EQ(Array<int>{tops}, classes) << "a relation is no class";

  const int relation = part_.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{tops_[1]});
  // Each is wrong for its own reason: a relation is no possible member, tops would hold itself
  // directly, plane would do so by way of its member, 0 is nothing, and the last is already in.
  for (const int wrong : {relation, tops, plane, 0, tops_[0]}) {
    part_.Call(slot::EquivalenceClassAddMember, tops, wrong, 0);
    EXPECT_EQ(ResultTypeFailed, part_.Result()) << "no reference or class, a member, or one that would hold itself";
  }
  EXPECT_EQ(0, Make(EquivalenceClassTypeSamePlane, {tops_[1]})) << "which holds classes of identical faces";
  EXPECT_EQ(ResultTypeFailed, part_.Result());
  EXPECT_EQ((Array<int>{tops_[0], tops_[2]}), MembersOf(tops));
}

TEST_F(HostedClasses, AreSeenInInstances) {
  const int tops = Identical(tops_[0]);
  const int instance = part_.Call(slot::CreateInstance, plate_, Double4x4());
  const int other = part_.Call(slot::CreateInstance, plate_, Double4x4());
  // A member is a class together with an instance, so the same class may be held twice if the
  // places differ.
  const Array<int> twice{tops, tops}, places{instance, other};
  const int both = part_.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, twice, &places);
  Array<int> instances;
  EXPECT_EQ(twice, MembersOf(both, &instances));
  EXPECT_EQ(places, instances);
  Array<int> classes;
  // One entry for each use, so the same class is named twice, with a different instance each time.
  EXPECT_EQ(2, part_.Call(slot::EquivalenceClassGetUsingClasses, tops, &classes, &instances));
  EXPECT_EQ((Array<int>{both, both}), classes);
  EXPECT_EQ(places, instances);
  part_.Call(slot::EquivalenceClassAddMember, tops, both, instance);
  EXPECT_EQ(ResultTypeFailed, part_.Result()) << "it would hold itself";
  // The instance decides which of the two members goes.
  part_.Call(slot::EquivalenceClassRemoveMember, both, tops, instance);
  EXPECT_EQ(Array<int>{tops}, MembersOf(both, &instances));
  EXPECT_EQ(Array<int>{other}, instances);
}

TEST_F(HostedClasses, BecomeOneOrTwo) {
  const int first = Identical(tops_[0]), second = Identical(tops_[1]), third = Identical(tops_[2]);
  const int plane = Make(EquivalenceClassTypeSamePlane, {third});
  part_.Call(slot::EquivalenceClassMerge, plane, first);
  EXPECT_EQ(ResultTypeFailed, part_.Result()) << "of another type";
  part_.Call(slot::EquivalenceClassMerge, first, first);
  EXPECT_EQ(ResultTypeFailed, part_.Result());
  // Both refused merges must leave either class with the member it had.
  EXPECT_EQ(Array<int>{third}, MembersOf(plane));
  EXPECT_EQ(Array<int>{tops_[0]}, MembersOf(first));

  // Set after the refused merges and before the first one that succeeds, so the roll at the end
  // has to undo all merges and the split together.
  const int mark = part_.Call(slot::CreateMark);
  part_.Call(slot::EquivalenceClassMerge, first, second);
  // The third class was the member of plane. It ends here, and plane must now hold the first in
  // its place instead of an ended class.
  part_.Call(slot::EquivalenceClassMerge, first, third);
  EXPECT_EQ(ResultTypeSuccess, part_.Result());
  EXPECT_EQ((Array<int>{tops_[0], tops_[1], tops_[2]}), MembersOf(first));
  EXPECT_EQ(Array<int>{first}, MembersOf(plane)) << "what held the one holds the other";

  // One member is right and one is 0. The whole split is refused, so that no member is moved
  // before the wrong one is met.
  EXPECT_EQ(0, part_.Call(slot::EquivalenceClassSplit, first, Array<int>{tops_[1], 0}, Array<int>{0, 0}));
  EXPECT_EQ(ResultTypeFailed, part_.Result());
  EXPECT_EQ(3, MembersOf(first).GetSize());
  // The two members leave for a new class, and what held the old class now holds both.
  const int split = part_.Call(slot::EquivalenceClassSplit, first, Array<int>{tops_[1], tops_[2]}, Array<int>{0, 0});
  EXPECT_EQ((Array<int>{tops_[1], tops_[2]}), MembersOf(split));
  EXPECT_EQ((Array<int>{first, split}), MembersOf(plane));
  // After the split the first class has only the first top. The class merged into it has the first
  // and the second, so it gains one member and not two.
  part_.Call(slot::EquivalenceClassMerge, first, Make(EquivalenceClassTypeIdentical, {tops_[0], tops_[1]}));
  EXPECT_EQ((Array<int>{tops_[0], tops_[1]}), MembersOf(first)) << "a common member stays one";
  part_.Call(slot::RollToMark, mark);
  EXPECT_EQ(Array<int>{tops_[0]}, MembersOf(first));
  EXPECT_EQ(Array<int>{third}, MembersOf(plane));
}

TEST_F(HostedClasses, ComeBackFromAFile) {
  const int tops = Make(EquivalenceClassTypeIdentical, {tops_[0], tops_[1]});
  // A class has no head reference until one is made.
  EXPECT_EQ(0, part_.Call(slot::EquivalenceClassGetHeadReference, tops));
  const int head = part_.Call(slot::EquivalenceClassCreateHeadReference, tops);
  EXPECT_NE(0, head);
  EXPECT_EQ(head, part_.Call(slot::EquivalenceClassGetHeadReference, tops));
  // The class made last is listed first, so the file has to keep the order of members and not that
  // of their making.
  Make(EquivalenceClassTypeSamePlane, {Identical(tops_[2]), tops});

  ExpectEqualWhenRead();
}

// The find of an edit remembers what it has changed until the next one.
TEST_F(HostedClasses, ForgetOnesThatHaveEnded) {
  hosted_.LookFor(GeometricFindRelationshipTypeSamePlane);
  const Array<int> tops{Identical(tops_[0])}, places{part_.Call(slot::CreateInstance, plate_, Double4x4())};
  // Holds the first class as seen in an instance, which gives the find a class that can end
  // between two edits.
  const int seeing = part_.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, tops, &places);
  // An edit that moves the middle top from 25 to 26 while the find is on, so that there is
  // something to remember.
  part_.Call(slot::OffsetFaces, Array<int>{FaceAt(plate_, {50, 30, 25})}, Array<double>{1}, 0);
  EXPECT_EQ(ResultTypeSuccess, part_.Result());
  // Ended between the two edits, so whatever the find still remembers of it must not be used by
  // the drag that follows.
  part_.Call(slot::DestroyObject, seeing);
  part_.Call(slot::AddSelectedReference, ReferTo({20, 30, 25}, places[0]));
  ASSERT_TRUE(StartLinearDrag(part_, {0, 0, 1})) << part_.Result();
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part_, {0, 0, 1}));
  part_.Call(slot::OperationEnd);
  part_.Call(slot::OperationClear);
  // Compared only after the drag has ended and been cleared, so that nothing of the edit itself is
  // in the file.
  ExpectEqualWhenRead();
}

// What it needs to relate them would pile up with every edit.
TEST_F(HostedClasses, KeepNoHeadOfAFind) {
  // Two classes in one plane, neither of which has a head reference yet.
  const int plane = Make(EquivalenceClassTypeSamePlane, {Identical(tops_[0]), Identical(tops_[1])});
  hosted_.LookFor(GeometricFindRelationshipTypeLiesOnPlane,
                  {GeometricFindGeometryTypePlane, GeometricFindGeometryTypePoint});
  const int top = FaceAt(plate_, {20, 30, 25});
  // Sets of counts: if each round ends with the same number, a set has one entry, and a leftover
  // from any round would add another.
  std::set<int> relations, references;
  for (int i = 0; i < 3; ++i) {
    hosted_.Find(plate_, top);
    EXPECT_NE(0, part_.Call(slot::EquivalenceClassGetHeadReference, plane));
    relations.insert(part_.Call(slot::GetRelationCount));
    // Finding again without clearing must not add to the relations of the first find.
    hosted_.Find(plate_, top);
    relations.insert(part_.Call(slot::GetRelationCount));
    part_.Call(slot::ClearFoundRelationships, true);
    // The find made the head for its own use, so clearing what was found has to take it away
    // again.
    EXPECT_EQ(0, part_.Call(slot::EquivalenceClassGetHeadReference, plane));
    references.insert(part_.Call(slot::GetObjectsOfType, ObjectTypeReference, nullptr));
  }
  EXPECT_EQ(1u, relations.size());
  EXPECT_EQ(1u, references.size());

  // The host may hold on to it.
  hosted_.Find(plate_, top);
  // Asked for by the host while the find already has a head. From here on clearing must leave it,
  // as a relation of the host rests on it.
  const int head = part_.Call(slot::EquivalenceClassCreateHeadReference, plane);
  const int height = part_.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{head, ReferTo({50, 30, 0})});
  ASSERT_NE(0, height) << part_.Result();
  part_.Call(slot::ClearFoundRelationships, true);
  EXPECT_EQ(head, part_.Call(slot::EquivalenceClassGetHeadReference, plane));
  // The relation must still have both ends, the head and the bottom face.
  EXPECT_EQ(2, part_.Call(slot::RelationGetReferenceCount, height));
}

TEST_F(HostedClasses, ComeBackWhenUndone) {
  const int tops = Make(EquivalenceClassTypeIdentical, {tops_[0], tops_[1]});
  const int head = part_.Call(slot::EquivalenceClassCreateHeadReference, tops);
  const int mark = part_.Call(slot::CreateMark);
  // Ends the class while its head reference exists, so the roll has to bring back both, under the
  // tags they had.
  part_.Call(slot::DestroyObject, tops);
  part_.Call(slot::RollToMark, mark);
  EXPECT_EQ((Array<int>{tops_[0], tops_[1]}), MembersOf(tops));
  EXPECT_EQ(head, part_.Call(slot::EquivalenceClassGetHeadReference, tops));
}

// Only classes of identical members have references in a file.
TEST_F(HostedClasses, NeverMakeAFileUnreadable) {
  // A reference beside a class in a plane class is a mixture a file can't hold. What Make returns
  // is not looked at: whether it refuses or not, the part must afterwards save to a file that
  // reads.
  Make(EquivalenceClassTypeSamePlane, {tops_[0], Identical(tops_[1])});
  const std::string path = TestFilePath("EquivalenceClassTest.xml");
  part_.Call(slot::DebugSaveToFile, path.c_str());
  const int tag = part_.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
  std::filesystem::remove(path);
  ASSERT_NE(0, tag) << part_.Result();
  const InteractionHandle copy = hosted_.host.Adopt(tag);
}
