/*
 * Exercises the kernel's call interface for entities, in which functions return 0 or an error code
 * and hand results back through pointers. The tests cover calls that must be refused, identifiers
 * that survive copying, and what becomes of entities when a partition is rolled back to a mark.
 * Marks belong to one partition, so much depends on which partition a body is in when the mark is
 * made and when the roll happens.
 */
#include <functional>

#include "support/KernelAsk.h"
#include "support/KernelTest.h"

namespace {

using Entities = KernelTest;

int CreatePoint() {
  const BX_POINT_sf_s place;
  int point = 0;
  EXPECT_EQ(0, BX_POINT_create(&place, &point));
  return point;
}

int CurrentPartition() {
  int partition = 0;
  EXPECT_EQ(0, BX_SESSION_ask_curr_partition(&partition));
  return partition;
}
int PartitionOf(int entity) {
  int partition = 0;
  EXPECT_EQ(0, BX_ENTITY_ask_partition(entity, &partition));
  return partition;
}
// Passes null for the options and lists, so callers learn just the result code. A test that wants
// to know what a roll changed calls BX_PMARK_goto_2 itself.
int GoTo(int mark) { return BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr); }

TEST_F(Entities, RefuseWhatTheyAreNot) {
  const int body = MakeBlock(), face = TopFace(body), point = CreatePoint();
  // 77 is put into answer so that a refused call that still writes its output is noticed.
  int dead = CreatePoint(), transf = 0, answer = 77;
  ASSERT_EQ(0, BX_ENTITY_delete(1, &dead));
  const BX_VECTOR_s shift;
  ASSERT_EQ(0, BX_TRANSF_create_translation(&shift, &transf));
  // Labels are included, so the comparison after each refused call also catches a change that
  // leaves the shape alone.
  const std::string before = Dump(body, DumpWith::Labels);

  const struct {
    const char* what;
    int expected;
    std::function<int()> call;
  } cases[] = {
      {"class of a dead one", BX::Error::WrongEntity, [&] { return BX_ENTITY_ask_class(dead, &answer); }},
      {"class of none", BX::Error::WrongEntity, [&] { return BX_ENTITY_ask_class(0, &answer); }},
      {"class of a wild tag", BX::Error::WrongEntity, [&] { return BX_ENTITY_ask_class(-7, &answer); }},
      {"copy of a face", BX::Error::WrongEntity, [&] { return BX_ENTITY_copy(face, &answer); }},
      {"deletion of a face", BX::Error::WrongEntity, [&] { return BX_ENTITY_delete(1, &face); }},
      {"deletion with a dead one", BX::Error::WrongEntity,
       [&] {
         // The live body comes first on purpose: the list must be checked as a whole before
         // anything is deleted, or the body would be gone by the time the dead tag is met.
         const int both[] = {body, dead};
         return BX_ENTITY_delete(2, both);
       }},
      {"deletion of a surface in use", BX::Error::InUse,
       [&] {
         int surface = 0;
         BX_FACE_ask_surf(face, &surface);
         return BX_ENTITY_delete(1, &surface);
       }},
      {"group of a stranger", BX::Error::BadArgument,
       [&] { return BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 1, &point, &answer); }},
      {"groups of a face", BX::Error::WrongEntity, [&] { return BX_PART_ask_groups(face, &answer, nullptr); }},
      {"missing input", BX::Error::BadArgument, [&] { return BX_PART_add_geoms(body, 1, nullptr); }},
      {"free geometry twice", BX::Error::InUse,
       [&] {
         // This surface already carries the face, so it cannot also be added to the part as free
         // geometry.
         int surface = 0;
         BX_FACE_ask_surf(face, &surface);
         return BX_PART_add_geoms(body, 1, &surface);
       }},
      {"matrix of a body", BX::Error::WrongEntity, [&] { return BX_TRANSF_ask(body, nullptr); }},
      {"mark of a transform", BX::Error::WrongEntity, [&] { return GoTo(transf); }},
      {"partition of a body", BX::Error::WrongEntity, [&] { return BX_PARTITION_set_current(body); }},
      {"current partition", BX::Error::InUse, [&] { return BX_PARTITION_delete(CurrentPartition(), nullptr); }},
      {"attribute without a definition", BX::Error::WrongEntity,
       [&] { return BX_ATTRIB_create_empty(face, body, &answer); }},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, c.call()) << c.what;
    EXPECT_EQ(77, answer) << c.what;
    EXPECT_EQ(before, Dump(body, DumpWith::Labels)) << c.what;
  }
  BX_LOGICAL_t is = 1;
  // For these questions a dead tag is proper input: they succeed and answer no, where
  // BX_ENTITY_ask_class returns an error.
  for (const auto ask : {BX_ENTITY_is, BX_ENTITY_is_topol, BX_ENTITY_is_geom, BX_PMARK_is, BX_APPITEM_is}) {
    EXPECT_EQ(0, ask(dead, &is));
    EXPECT_EQ(0, is);
  }
}

TEST_F(Entities, KeepTheirIdentifierInACopy) {
  const int body = MakeBlock(), face = TopFace(body);
  int copy = 0, identifier = 0, found = 0;
  ASSERT_EQ(0, BX_ENTITY_copy(body, &copy));
  ASSERT_EQ(0, BX_ENTITY_ask_identifier(face, &identifier));
  // The copy has tags of its own but the same identifiers, which makes the identifier the way from
  // a face to its counterpart.
  ASSERT_EQ(0, BX_PART_find_entity_by_ident(copy, BX_CLASS_face, identifier, &found));
  EXPECT_EQ(TopFace(copy), found);
  int surface = 0;
  ASSERT_EQ(0, BX_FACE_ask_surf(face, &surface));
  ASSERT_EQ(0, BX_ENTITY_ask_identifier(surface, &identifier));
  ASSERT_EQ(0, BX_PART_find_entity_by_ident(body, BX_CLASS_surf, identifier, &found));
  EXPECT_EQ(surface, found);
  // An identifier that nobody has is no error: the call succeeds and sets found to 0.
  ASSERT_EQ(0, BX_PART_find_entity_by_ident(body, BX_CLASS_surf, 1'000'000, &found));
  EXPECT_EQ(0, found);
}

TEST_F(Entities, AreToldByTheirFateBetweenMarks) {
  const int partition = CurrentPartition(), body = MakeBlock();
  int kept = CreatePoint(), gone = CreatePoint(), first = 0, second = 0;
  // Both points exist before the first mark, so moving one and deleting the other count as changes
  // since then, and the point made later counts as new.
  ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &first));
  const BX_VECTOR_s up = {{0, 0, 1}};
  int transf = 0, results[1], kinds[1];
  ASSERT_EQ(0, BX_TRANSF_create_translation(&up, &transf));
  // The point is moved in place and keeps its tag, which is why it is reported as modified rather
  // than as one deleted and one new.
  ASSERT_EQ(0, BX_GEOM_transform_2(1, &kept, transf, nullptr, results, kinds));
  ASSERT_EQ(0, BX_ENTITY_delete(1, &gone));
  const int made = CreatePoint();

  BX_PARTITION_make_pmark_o_s options;
  options.wantNew = options.wantModified = options.wantDeleted = 1;
  const int geometry = BX_CLASS_geom;
  // Limits the new entities to geometry. The transform was also made after the first mark and
  // would otherwise be listed too.
  options.newClasses = {1, &geometry};
  int counts[3] = {}, *lists[3] = {};
  ASSERT_EQ(0, BX_PARTITION_make_pmark_2(partition, &options, &second, &counts[0], &lists[0], &counts[1], &lists[1],
                                         &counts[2], &lists[2]));
  EXPECT_EQ(std::vector{made}, Taken(counts[0], lists[0]));  // not the transform
  EXPECT_EQ(std::vector{kept}, Taken(counts[1], lists[1]));
  EXPECT_EQ(std::vector{gone}, Taken(counts[2], lists[2]));

  // Back again, seen from the present: what was new will be gone.
  BX_PMARK_goto_o_s back;
  back.wantNew = back.wantDeleted = 1;
  // The lists tell what the roll itself does: the deleted point returns and is new, while the
  // transform and the later point disappear. No class filter is set this time, so the transform is
  // included.
  ASSERT_EQ(0, BX_PMARK_goto_2(first, &back, &counts[0], &lists[0], nullptr, nullptr, &counts[2], &lists[2]));
  EXPECT_EQ(std::vector{gone}, Taken(counts[0], lists[0]));
  EXPECT_EQ((std::vector{transf, made}), Taken(counts[2], lists[2]));
  EXPECT_TRUE(IsLive(gone) && !IsLive(made) && IsLive(body));

  int present = 0;
  BX_LOGICAL_t standsAt = 0;
  ASSERT_EQ(0, BX_PARTITION_ask_pmark(partition, &present, &standsAt));
  EXPECT_EQ(first, present);
  EXPECT_EQ(1, standsAt);
  // Any change moves the partition off its mark, and a single new point is enough.
  CreatePoint();
  ASSERT_EQ(0, BX_PARTITION_ask_pmark(partition, &present, &standsAt));
  EXPECT_EQ(0, standsAt);
}

TEST_F(Entities, SurviveRollsInAnotherPartition) {
  const int rolled = CurrentPartition(), body = MakeBlock(), face = TopFace(body);
  int kept = 0, mark = 0, group = 0;
  ASSERT_EQ(0, BX_PARTITION_create_empty(&kept));
  ASSERT_EQ(0, BX_PARTITION_make_pmark(rolled, &mark));
  ASSERT_EQ(0, BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 1, &face, &group));
  const std::string dump = Dump(body, DumpWith::Labels);
  // The body leaves the partition before the roll, taking along the group made after the mark. The
  // roll then concerns a partition that no longer holds them, so both stay as they are.
  ASSERT_EQ(0, BX_BODY_change_partition(body, kept));
  EXPECT_EQ(kept, PartitionOf(group));
  ASSERT_EQ(0, GoTo(mark));
  EXPECT_EQ(dump, Dump(body, DumpWith::Labels));
  EXPECT_EQ(face, TopFace(body));

  int copy = 0;
  ASSERT_EQ(0, BX_ENTITY_copy(body, &copy));
  // A copy goes into the current partition, not into that of its original, and so survives when
  // the original's partition is deleted.
  EXPECT_EQ(rolled, PartitionOf(copy));
  ASSERT_EQ(0, BX_PARTITION_delete(kept, nullptr));
  EXPECT_FALSE(IsLive(body) || IsLive(face) || IsLive(group));
  EXPECT_TRUE(IsLive(copy));
}

// Nothing of the body is left where it was changed before it went away.
TEST_F(Entities, GoWithARollWhenTheyHaveLeftAndComeBack) {
  const int rolled = CurrentPartition(), body = MakeBlock(), face = TopFace(body);
  int away = 0, mark = 0, group = 0;
  ASSERT_EQ(0, BX_PARTITION_create_empty(&away));
  ASSERT_EQ(0, BX_PARTITION_make_pmark(rolled, &mark));
  ASSERT_EQ(0, BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 1, &face, &group));
  ASSERT_EQ(0, BX_BODY_change_partition(body, away));
  // Coming back does not restore the body's old standing. Although it existed when the mark was
  // made, the roll treats it as something that arrived later and removes it, along with its face
  // and group.
  ASSERT_EQ(0, BX_BODY_change_partition(body, rolled));
  ASSERT_EQ(0, GoTo(mark));
  EXPECT_FALSE(IsLive(body) || IsLive(face) || IsLive(group));
}

TEST_F(Entities, LeaveNoTraceOfAFailedCall) {
  int items[2] = {-1, -1};
  void* const pointers[] = {items, nullptr};
  {
    // Lets the first call through and makes the second fail, for as long as this object lives. The
    // closing brace ends the failure, so the call after it works again.
    const FailingCall failure("BX_APPITEM_create", 2, BX::Error::NoMemory);
    EXPECT_EQ(0, BX_APPITEM_create(1, pointers, items));
    EXPECT_EQ(BX::Error::NoMemory, BX_APPITEM_create(1, pointers, items + 1));
    // The failed call must not have written a tag.
    EXPECT_EQ(-1, items[1]);
  }
  EXPECT_EQ(0, BX_APPITEM_create(2, pointers, items));
  // Filled with a pointer that is not null, so the null found below must have been written by the
  // call. Null is a valid value for an item to hold.
  void* found[2] = {items, items};
  EXPECT_EQ(0, BX_APPITEM_ask(2, items, found));
  EXPECT_EQ(pointers[0], found[0]);
  EXPECT_EQ(nullptr, found[1]);
}

}  // namespace
