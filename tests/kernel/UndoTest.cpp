/*
 * Drives one plate through random edits and checks that going to a mark brings back the dump taken
 * when the mark was made. Two maps hold what is known: dumps by mark, and dumps by the version
 * number that the model gives the body. Each step edits, compares the version's dump, and then may
 * make, visit or delete a mark. At the end the remaining marks are visited once more.
 */
#include <functional>
#include <map>
#include <random>

#include "kernel/model/Call.h"
#include "support/KernelTest.h"

namespace {

using Undo = KernelTest;

// A thousand edits of a plate, with marks made, gone to and deleted at random in between.
TEST_F(Undo, BringsBackTheDumpOfEveryMark) {
  // A fixed seed, so that a failure comes back when the test is run again.
  std::mt19937 random(5);
  const auto any = [&](int below) { return std::uniform_int_distribution(0, below - 1)(random); };
  const int plate = MakePlate({.holes = {{20, 20, 5}, {50, 30, 3}, {80, 40, 4}}});
  // Found once by a point on each wall, such as 20 + 5 = 25 for the first, and then used by tag
  // through moves, mirrors and returns.
  const std::vector<int> holes = {FaceAt(plate, {25, 20, 10}), FaceAt(plate, {53, 30, 10}),
                                  FaceAt(plate, {84, 40, 10})};
  int partition = 0, attdef = 0, owner = BX_CLASS_topol, type = BX::FieldType::Ints;
  const char* name = "value";
  const BX_ATTDEF_sf_s definition = {"test/undo", BX::AttributeClass::Standard, 1, &owner, 1, &type, &name};
  ASSERT_EQ(0, BX_ATTDEF_create_2(&definition, &attdef));
  ASSERT_EQ(0, BX_SESSION_ask_curr_partition(&partition));

  const auto moveHole = [&] {
    const int hole = holes[any(3)];
    const double x = any(21) - 10, y = any(21) - 10;
    // Some ways lead into another hole or out of the plate; those are refused and leave no trace.
    kernel::Change("MoveHole", [&] {
      // A wall's surface and the curves of its edges are shifted together. No vertex is moved, so
      // this works for holes bounded by rings without vertices.
      kernel::Net net = kernel::ReadNet(std::array{hole});
      const kernel::Transform shift = kernel::Transform::Translation({x, y, 0});
      net.faces[0].surface = net.faces[0].surface->Transformed(shift);
      for (const kernel::Net::Loop& loop : net.faces[0].loops) {
        for (const kernel::Net::Fin& fin : loop.fins) {
          net.edges[fin.edge].curve = net.edges[fin.edge].curve->Transformed(shift);
        }
      }
      // Fails the whole change when the net is not accepted; the result of Change is left unread
      // because a refusal is allowed here.
      kernel::Require(bool(CommitNet(net)));
    });
  };
  const auto addLabel = [&] {
    const int hole = holes[any(3)], value = any(100);
    int group = 0, attrib = 0;
    EXPECT_EQ(0, BX_GROUP_create_from_entities(plate, BX::GroupType::Standard, 1, &hole, &group));
    EXPECT_EQ(0, BX_ATTRIB_create_empty(hole, attdef, &attrib));
    EXPECT_EQ(0, BX_ATTRIB_set_ints(attrib, 0, 1, &value));
  };
  const auto dropLabels = [&] {
    int count = 0, *groups = nullptr;
    EXPECT_EQ(0, BX_PART_ask_groups(plate, &count, &groups));
    EXPECT_EQ(0, BX_ENTITY_delete(count, groups));
    BX_MEMORY_free(groups);
    EXPECT_EQ(0, BX_ENTITY_delete_attribs(holes[any(3)], 0, nullptr));
  };
  const auto mirror = [&] {
    const BX_VECTOR_s place = {{50, 0, 0}}, normal = {{1, 0, 0}};
    int transf = 0;
    EXPECT_EQ(0, BX_TRANSF_create_reflection(&place, &normal, &transf));
    EXPECT_EQ(0, BX_BODY_transform_2(plate, transf, 0, nullptr, nullptr, nullptr));
  };
  // Moving a hole stands here three times, so it makes up half of the edits.
  const std::function<void()> edits[] = {moveHole, moveHole, moveHole, addLabel, dropLabels, mirror};

  // Those of one definition are found without a walk through the body, all of them with one.
  const auto attributes = [&](int definition) {
    int count = 0, *found = nullptr;
    EXPECT_EQ(0, BX_PART_ask_all_attribs(plate, definition, &count, &found));
    const std::vector<int> tags(found, found + count);
    BX_MEMORY_free(found);
    return tags;
  };

  // One version of the body holds the same whenever it is met.
  std::map<std::uint64_t, std::string> versions;
  const auto versionNow = [&] { return kernel::TheModel().VersionOf(plate); };

  std::map<int, std::string> dumps;
  // Needs at least one mark: with none, the range of the draw would be empty. The loop below makes
  // a mark first whenever there is none.
  const auto anyMark = [&] { return std::next(dumps.begin(), any(static_cast<int>(dumps.size())))->first; };
  const auto expectAt = [&](int mark) {
    ASSERT_EQ(0, BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
    ASSERT_EQ(dumps[mark], Dump(plate, DumpWith::Labels));
    ASSERT_EQ(attributes(0), attributes(attdef));
    ASSERT_EQ(dumps[mark], versions[versionNow()]);
  };
  for (int step = 0; step < 1000; ++step) {
    edits[any(std::size(edits))]();
    const std::string dump = Dump(plate, DumpWith::Labels);
    // The first dump seen for a version is stored; a later one under the same number must equal
    // it.
    ASSERT_EQ(dump, versions.try_emplace(versionNow(), dump).first->second);
    // Of twelve draws, 0 and 1 make a mark, 2 and 3 go to one, 4 deletes one, and 5 to 11 do
    // nothing more. Going back erases nothing from the map, so marks made later must stay valid.
    if (const int what = any(12); what < 2 || dumps.empty()) {
      int mark = 0;
      ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &mark));
      dumps[mark] = dump;
    } else if (what < 4) {
      expectAt(anyMark());
    } else if (what == 4) {
      const int mark = anyMark();
      ASSERT_EQ(0, BX_PMARK_delete(1, &mark, nullptr));
      dumps.erase(mark);
    }
    // A failed ASSERT in a lambda leaves just that lambda, so the loop has to be ended here.
    if (HasFatalFailure()) return;
  }
  for (const auto& [mark, dump] : dumps) expectAt(mark);
}

}  // namespace
