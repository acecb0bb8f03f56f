/*
 * Tests what structures of references and other structures have in common: walking down to the
 * leaves, the links from members back to their holders, replacing members, and destroying and
 * rolling back. A small concrete structure stands for the real ones, and the fixture fills it with
 * references to four faces of a block. Occurrences are lists of members, and a null marks a place
 * whose member is missing. The links run both ways, so most tests look at the structure and at its
 * members.
 */
#include "features/patterns/StructureObject.h"

#include <gtest/gtest.h>

#include "api/Entries.h"
#include "host/Array.h"
#include "host/Result.h"
#include "interaction/Reference.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// The smallest structure.
class Group : public StructureObject {
 public:
  // Storing the occurrences is half of the work: each member must also be told who uses it, or it
  // could not report its holders or empty its place when destroyed. Null places have nobody to
  // tell.
  explicit Group(Interaction* interaction, QOR::ObjectType type = QOR::ObjectTypeMirror,
                 const Occurrences& occurrences = {})
      : StructureObject(interaction, type) {
    NotifyCreated();
    ChangeOccurrences() = occurrences;
    for (const std::vector<Object*>& occurrence : occurrences) {
      for (Object* const member : occurrence) {
        if (member) member->AddUsingObject(this);
      }
    }
  }
  void UseNamedObjects() override {}  // they know it already
  // The copy starts without interaction and occurrences, so its constructor adds no user to any
  // member.
  RollableReference Clone() const override { return FillCopy(new Group(nullptr)); }
  // Old content of the list is dropped. Null places and repeated members are passed on as they
  // stand.
  void GetAllDirectMembers(std::vector<Object*>& members, bool) const override {
    members.clear();
    for (const std::vector<Object*>& occurrence : GetStructureMembers()) {
      members.insert(members.end(), occurrence.begin(), occurrence.end());
    }
  }
  bool IsPersistent() const override { return true; }
};

class Structures : public testing::Test {
 protected:
  // Registration follows construction, when the members and their links are already in place.
  Group* Make(const StructureObject::Occurrences& occurrences, QOR::ObjectType type = QOR::ObjectTypeMirror) {
    auto* const group = new Group(interaction_, type, occurrences);
    group->RegisterWithInteraction();
    return group;
  }
  Reference* ReferTo(const kernel::Vec3& position) {
    return Reference::Create(interaction_, FaceAt(block_, position), nullptr);
  }

  // Declared first, since the block and the references are made in it and must be gone before it
  // ends.
  const LiveInteraction interaction_;
  const int block_ = MakeBlock();
  Reference* const top_ = ReferTo({50, 30, 20});
  Reference* const left_ = ReferTo({0, 30, 10});
  Reference* const right_ = ReferTo({100, 30, 10});
  Reference* const front_ = ReferTo({50, 0, 10});
};

}  // namespace

TEST_F(Structures, AreWalkedDownToTheirLeaves) {
  Group* const inner = Make({{left_}, {right_}});
  // The inner structure is held twice and one place is empty, which tells apart the ways of
  // counting below.
  Group* const outer = Make({{top_, inner}, {nullptr, inner}});
  std::vector<Reference*> references;
  outer->GetAllLeafReferences(references, false);
  EXPECT_EQ((std::vector{top_, left_, right_, left_, right_}), references);
  // The empty place counts here though it yields no reference: 1 + 2 in the first occurrence and 1
  // + 2 in the second.
  EXPECT_EQ(6, outer->GetLeafMemberCount());
  EXPECT_TRUE(outer->HasMissingMembers());

  std::deque<Reference*> each;
  std::set<Object*, TaggedEntityPtrLessThan> structures;
  outer->CollectLeafReferencesAndStructureObjects(each, structures);
  EXPECT_EQ((std::deque{top_, left_, right_}), each) << "a structure counts once";

  std::vector<StructureObject*> mirrors;
  inner->GetTopLevelMirrors(mirrors);
  // The outer structure appears once for each place that holds the inner one. The inner one is a
  // mirror too, but not a top one.
  EXPECT_EQ((std::vector<StructureObject*>{outer, outer}), mirrors);
}

TEST_F(Structures, AreToldToTheHostWithTheirMembers) {
  const Group* const inner = Make({{left_}, {right_}});
  const Group* const outer = Make({{top_, nullptr}, {left_, right_}});
  const struct {
    const char* what;
    const Object* object;
    QOR::Array<int> expected;
  } cases[] = {
      {"a structure", outer, {top_->GetTag(), left_->GetTag(), right_->GetTag()}},
      {"a member", left_, {inner->GetTag(), outer->GetTag()}},
      {"a reference without structure", front_, {}},
  };
  QOR::EntryHandle handle;
  handle.interactionTag = interaction_->GetTag();
  for (const auto& c : cases) {
    // The 7 must be gone afterwards, even where nothing is found: the result replaces what the
    // array held.
    QOR::Array<int> related = {7};
    QOR::ResultType result{};
    Implementation::ObjectGetRelatedStructureObjects(handle, c.object->GetTag(), related, result);
    EXPECT_EQ(c.expected, related) << c.what;
  }
}

TEST_F(Structures, LeaveAnEmptyPlaceAndComeBack) {
  Group* const inner = Make({{left_}, {right_}});
  Group* const outer = Make({{top_, inner}});
  const int mark = interaction_->CreateMark();
  inner->Destroy();
  // The place remains as null instead of closing up, so the other members keep their positions and
  // a rollback can fill it again.
  EXPECT_EQ((StructureObject::Occurrences{{top_, nullptr}}), outer->GetStructureMembers());
  EXPECT_EQ(0, left_->GetObjectCount());
  ASSERT_TRUE(interaction_->RollToMark(mark));
  EXPECT_EQ((StructureObject::Occurrences{{top_, inner}}), outer->GetStructureMembers());
  EXPECT_EQ(1, left_->GetObjectCount());

  outer->Destroy();
  // The outer structure goes for good here, and the inner one must not keep a link to it.
  EXPECT_TRUE(inner->GetStructureObjectParents().empty());
}

TEST_F(Structures, TakeNewStructuresForTheirMembers) {
  Group* const group = Make({{top_, left_}, {front_, right_}});
  Group *const first = Make({}), *const second = Make({});
  // The first list names member positions within an occurrence, the second gives one structure per
  // occurrence. Both refused calls must leave the members' links untouched, which the count for
  // the left face shows.
  EXPECT_FALSE(group->ReplaceMembersWithStructureObjects({1}, {first})) << "one for two occurrences";
  EXPECT_FALSE(group->ReplaceMembersWithStructureObjects({2}, {first, second})) << "no such member";
  EXPECT_EQ(1, left_->GetObjectCount());

  // Position 1 is replaced in both occurrences: the left face gives way to the first structure,
  // the right face to the second.
  EXPECT_TRUE(group->ReplaceMembersWithStructureObjects({1}, {first, second}));
  EXPECT_EQ((StructureObject::Occurrences{{top_, first}, {front_, second}}), group->GetStructureMembers());
  EXPECT_EQ(0, left_->GetObjectCount());
  EXPECT_EQ(std::vector<StructureObject*>{group}, second->GetStructureObjectParents());
}

TEST_F(Structures, TellThePairsOfASeedFirst) {
  const StructureObject::Occurrences occurrences = {{top_, left_}, {front_, right_}};
  const RefDefPair top = top_->GetRefDefPair(), left = left_->GetRefDefPair(), front = front_->GetRefDefPair(),
                   right = right_->GetRefDefPair();
  std::vector<std::vector<RefDefPair>> pairs;
  StructureObject::GetOccurrenceRefDefPairs(pairs, occurrences);
  EXPECT_EQ((std::vector<std::vector<RefDefPair>>{{top, left}, {front, right}}), pairs);
  // With occurrence 1 as the seed, its pairs come first in one list; those of the other occurrence
  // follow in a list for each member. The result of the earlier call is replaced.
  StructureObject::GetOccurrenceRefDefPairs(pairs, occurrences, 1);
  EXPECT_EQ((std::vector<std::vector<RefDefPair>>{{front, right}, {top}, {left}}), pairs);
}

TEST_F(Structures, LeaveNoRigidGroupWithWhatIsGone) {
  Group *const kept = Make({}), *const gone = Make({});
  interaction_->SetRigidObjectGroups(kept, {{top_, gone}});
  interaction_->SetRigidObjectGroups(gone, {{left_, right_}});
  gone->Destroy();
  // The group of the top face and the destroyed structure is dropped as a whole, not cut down to
  // the face that is left.
  const Interaction::ObjectGroups groups = interaction_->GetRigidObjectGroupsOfObject(kept);
  EXPECT_TRUE(groups.empty());
}
