/*
 * Follows attributes, groups and group labels while the entities that carry them are split,
 * merged, deleted and copied, and while those changes are rolled back and forward. LabelledSheet
 * sets up a face with an attribute, in a group between two edges, and changes its topology through
 * a Net. ExpectThroughRolls runs a change between two partition marks and has the outcome looked
 * at twice. The callbacks that ListenTo registers write to the global told, which has to be empty
 * before a change whose entries are compared.
 */
#include <gtest/gtest.h>

#include "kernel/bx.h"
#include "kernel/model/Call.h"
#include "kernel/topology/Walk.h"
#include "support/Kernel.h"
#include "support/KernelAsk.h"

namespace {

using kernel::Net;

// The struct merely points at name, owners, type and field, which live until the call returns. An
// attribute made from the definition has one field, of ints.
int CreateDefinition(const char* name, std::vector<int> owners) {
  int type = BX::FieldType::Ints;
  const char* field = "value";
  const BX_ATTDEF_sf_s definition = {
      name, BX::AttributeClass::Standard, static_cast<int>(owners.size()), owners.data(), 1, &type, &field};
  int attdef = 0;
  EXPECT_EQ(0, BX_ATTDEF_create_2(&definition, &attdef));
  return attdef;
}

int AddAttribute(int entity, int attdef, int value) {
  int attrib = 0;
  EXPECT_EQ(0, BX_ATTRIB_create_empty(entity, attdef, &attrib));
  EXPECT_EQ(0, BX_ATTRIB_set_ints(attrib, 0, 1, &value));
  return attrib;
}

// Keeps the order that the kernel gives, which the tests compare too.
std::vector<int> MembersOf(int group) {
  int count = 0, *members = nullptr;
  EXPECT_EQ(0, BX_GROUP_ask_entities(group, &count, &members));
  return Taken(count, members);
}
std::vector<int> ValuesOn(int entity, int attdef) {
  int count = 0, *attribs = nullptr;
  EXPECT_EQ(0, BX_ENTITY_ask_attribs(entity, attdef, &count, &attribs));
  std::vector<int> values;
  for (const int attrib : Taken(count, attribs)) {
    int value = 0;
    EXPECT_EQ(0, BX_ATTRIB_ask_nth_int(attrib, 0, 0, &value));
    values.push_back(value);
  }
  return values;
}

// One callback as it came in: what happened, to which owner, and the other entity, or 0 where
// there is none.
struct Told {
  std::string what;
  int owner, other;
  bool operator==(const Told&) const = default;
};
// Global because the callbacks in ListenTo capture nothing and so have no other place to write to.
std::vector<Told> told;
std::ostream& operator<<(std::ostream& out, const Told& t) { return out << t.what << ' ' << t.owner << ' ' << t.other; }

// Turns on four callbacks for one definition; their two middle arguments are not recorded. Empties
// told last, so that entries from earlier work do not count.
void ListenTo(int attdef) {
  BX_ATTDEF_callbacks_s callbacks;
  callbacks.split = [](int owner, int, int, int other) { told.push_back({"split", owner, other}); };
  callbacks.merge = [](int owner, int, int, int other) { told.push_back({"merge", owner, other}); };
  callbacks.remove = [](int owner, int, int, int other) { told.push_back({"delete", owner, other}); };
  callbacks.copy = [](int owner, int, int, int other) { told.push_back({"copy", owner, other}); };
  const BX_ATTDEF_callback_flags_s all = {1, 1, 1, 1};
  EXPECT_EQ(0, BX_ATTDEF_register_cb(attdef, &callbacks, nullptr));
  EXPECT_EQ(0, BX_ATTDEF_set_callback_flags(attdef, &all));
  told.clear();
}

// A sheet whose face carries an attribute and lies between two edges in a group.
struct LabelledSheet {
  // Declared first, so that the session exists before the initializers below call the kernel, and
  // is destroyed after the other members.
  KernelSession session;
  int body = MakeSheet(10, 10);
  int face = FaceAt(body, {5, 5, 0});
  int left = EdgeAt(body, {0, 5, 0}), right = EdgeAt(body, {10, 5, 0});
  int attdef = CreateDefinition("test/value", {BX_CLASS_topol, BX_CLASS_group});
  int group = 0;

  LabelledSheet() {
    AddAttribute(face, attdef, 7);
    const int members[] = {left, face, right};
    EXPECT_EQ(0, BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 3, members, &group));
    // The label is set for the face as a member of this group, while the 7 above is on the face
    // itself.
    EXPECT_EQ(0, BX_GROUP_set_entity_label(group, face, 5));
    ListenTo(attdef);
  }

  // Cuts the face from one corner to the other; answers the new piece.
  int Split() {
    Net net = kernel::ReadNet(std::array{face});
    const std::vector<Net::Fin> rim = net.faces[0].loops[0].fins;
    const auto start = [&](const Net::Fin& fin) {
      return fin.forward ? net.edges[fin.edge].start : net.edges[fin.edge].end;
    };
    // Opposite corners: the rim has four fins, and the third starts where the first two have led.
    const int from = start(rim[0]), to = start(rim[2]);
    const Vec3 a = net.vertices[from].point, b = net.vertices[to].point;
    const int cut = static_cast<int>(net.edges.size());
    net.edges.push_back(
        {.curve = kernel::MakeLine(a, Unit(b - a)), .t0 = 0, .t1 = Distance(a, b), .start = from, .end = to});
    Net::Face piece = net.faces[0];
    // No tag yet: the commit fills one in, which Split returns. The line after it names the face
    // that the piece came from, so that labels can follow.
    piece.tag = 0;
    piece.from = {face};
    // Fins three and four lead from the far corner back to the first, and the cut, run forward,
    // closes the loop. The old face keeps the first two fins and runs the same cut backward, so
    // the new edge is used once each way.
    piece.loops = {{.fins = {rim[2], rim[3], {cut, true}}}};
    net.faces[0].loops[0].fins = {rim[0], rim[1], {cut, false}};
    net.faces.push_back(piece);
    Commit(net);
    return net.faces[1].tag;
  }

  // Takes the cut away again.
  void Merge(int gone) {
    Net net = kernel::ReadNet(std::array{face, gone});
    std::vector<Net::Fin> rim;
    for (const int i : {0, 1}) {
      const std::vector<Net::Fin>& fins = net.faces[i].loops[0].fins;
      // Leaves off the last fin of each loop, which is the cut as Split laid the loops out. The
      // two fins left from each face join, in this order, into the old rim, so this suits just a
      // face and a piece made by Split.
      rim.insert(rim.end(), fins.begin(), fins.end() - 1);
    }
    net.faces[0].loops[0].fins = rim;
    net.faces[0].from = {gone};
    net.faces.pop_back();
    Commit(net);
  }

  static void Commit(Net& net) {
    const int code = kernel::Change("Commit", [&] { kernel::Require(bool(CommitNet(net))); });
    EXPECT_EQ(0, code);
  }
};

// Runs a change between two marks, rolls it back and forward, and looks at what it left each time.
template <class Change, class Expect>
void ExpectThroughRolls(int body, Change&& change, Expect&& expect) {
  // The change runs once but the expectations run twice, so they may look but must not alter
  // anything or clear told. The body has to exist before the change.
  int partition = 0, before = 0, after = 0;
  BX_ENTITY_ask_partition(body, &partition);
  const std::string first = Dump(body, DumpWith::Labels);
  ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &before));
  change();
  ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &after));
  expect();
  const std::size_t callbacks = told.size();
  const auto go = [](int mark) {
    return BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
  };
  ASSERT_EQ(0, go(before));
  EXPECT_EQ(first, Dump(body, DumpWith::Labels));
  ASSERT_EQ(0, go(after));
  expect();
  EXPECT_EQ(callbacks, told.size());  // a roll tells nobody
}

TEST(Labels, FollowASplitAndTheMergeBack) {
  LabelledSheet sheet;
  int piece = 0;
  ExpectThroughRolls(
      sheet.body, [&] { piece = sheet.Split(); },
      [&] {
        // The piece comes in right behind the face it was cut from, not at the end.
        EXPECT_EQ((std::vector{sheet.left, sheet.face, piece, sheet.right}), MembersOf(sheet.group));
        int label = 0;
        EXPECT_EQ(0, BX_GROUP_ask_entity_label(sheet.group, piece, &label));
        EXPECT_EQ(5, label);
        EXPECT_EQ(std::vector{7}, ValuesOn(piece, sheet.attdef));
        EXPECT_EQ((std::vector<Told>{{"split", sheet.face, piece}}), told);
      });

  // Lets the merge be compared alone. The new group holds just the piece that is about to vanish
  // and must get the face in its place; the first group holds both and must keep the face once.
  told.clear();
  const int alone[] = {piece};
  int group = 0;
  ASSERT_EQ(0, BX_GROUP_create_from_entities(sheet.body, BX::GroupType::Standard, 1, alone, &group));
  ExpectThroughRolls(
      sheet.body, [&] { sheet.Merge(piece); },
      [&] {
        EXPECT_EQ((std::vector{sheet.left, sheet.face, sheet.right}), MembersOf(sheet.group));
        EXPECT_EQ(std::vector{sheet.face}, MembersOf(group));
        EXPECT_EQ(std::vector{7}, ValuesOn(sheet.face, sheet.attdef));
        EXPECT_EQ((std::vector<Told>{{"merge", sheet.face, piece}}), told);
      });
}

TEST(Labels, GoWithTheirEntityAndLeaveEmptyGroups) {
  LabelledSheet sheet;
  int point = 0, group = 0;
  const BX_POINT_sf_s place;
  ASSERT_EQ(0, BX_POINT_create(&place, &point));
  ASSERT_EQ(0, BX_PART_add_geoms(sheet.body, 1, &point));
  const int attdef = CreateDefinition("test/point", {BX_CLASS_geom});
  ListenTo(attdef);
  AddAttribute(point, attdef, 1);
  ASSERT_EQ(0, BX_GROUP_create_from_entities(sheet.body, BX::GroupType::Standard, 1, &point, &group));
  // A value on the group itself, to show that the group outlives its last member and keeps what it
  // carries.
  AddAttribute(group, sheet.attdef, 3);
  ExpectThroughRolls(
      sheet.body, [&] { EXPECT_EQ(0, BX_ENTITY_delete(1, &point)); },
      [&] {
        EXPECT_EQ(std::vector<int>(), MembersOf(group));
        EXPECT_EQ(std::vector{3}, ValuesOn(group, sheet.attdef));
        EXPECT_EQ((std::vector<Told>{{"delete", point, 0}}), told);
      });
}

TEST(Labels, AreCopiedWithTheBody) {
  LabelledSheet sheet;
  int copy = 0;
  ExpectThroughRolls(
      sheet.body, [&] { EXPECT_EQ(0, BX_ENTITY_copy(sheet.body, &copy)); },
      [&] {
        // The dumps must be alike although the two bodies have different tags.
        EXPECT_EQ(Dump(sheet.body, DumpWith::Labels), Dump(copy, DumpWith::Labels));
        // The copy lies on the same spot as the original, so the same point finds its face. The
        // tag in copy is set once, by the change, and has to be good again after the roll forward.
        EXPECT_EQ((std::vector<Told>{{"copy", sheet.face, FaceAt(copy, {5, 5, 0})}}), told);
      });
  EXPECT_EQ(0, BX_ENTITY_delete(1, &copy));
  // The copied face has an attribute of its own, so its end is told as well.
  EXPECT_EQ("delete", told.back().what);
}

}  // namespace
