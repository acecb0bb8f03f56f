// The toolkit's own data lies in the model: it follows the faces through every change, copy, file and roll.
#include <algorithm>

#include "Changing.h"
#include "support/KernelAsk.h"

namespace {

// Checks features, references, plates, joints and relations on small bodies, mostly by writing
// them out as text and comparing that text after each operation. NameOf names a face by its place,
// Names sorts such names, and Read strings the toolkit's answers together, so the Make helpers and
// the expected strings need no tags. The first test drives each kind of item through one common
// course of copy, file, roll, split, merge and deletion. The later ones build their own bodies and
// take up refusals, construction bodies, shells, labels, radii, cutting and pasting.
class ToolkitData : public KernelTest {};

// Sides of a block 100 x 60 x 20. A piece of a side has the same name.
std::string NameOf(int face) {
  BX_BOX_s box;
  EXPECT_EQ(0, BX_TOPOL_find_box(face, &box));
  const char* names[3][2] = {{"left", "right"}, {"front", "back"}, {"bottom", "top"}};
  // A side is flat along one axis, and its place on that axis picks the name: x from 0 to 0 is
  // "left", x from 100 to 100 is "right". This needs a block with a corner at the origin. A face
  // that leans is flat along no axis and ends up as "?".
  for (int i = 0; i < 3; ++i)
    if (box.high.coord[i] - box.low.coord[i] < 1e-6) return names[i][box.low.coord[i] > 0];
  return "?";
}

std::string Names(std::vector<int> faces) {
  std::vector<std::string> names;
  for (const int face : faces) names.push_back(NameOf(face));
  // Sorted, so the order in which the kernel lists faces does not matter. Doubles stay in, which
  // is how a split shows: " top top" instead of " top". Each name brings its own leading space,
  // and no faces give an empty text.
  std::ranges::sort(names);
  std::string text;
  for (const std::string& name : names) text += " " + name;
  return text;
}

// Gives the first face of that name, so after Split it is just one of the pieces. When there is
// none the test is marked as failed but runs on with 0.
int Side(int body, const std::string& name) {
  for (const int face : FacesIn(body))
    if (NameOf(face) == name) return face;
  ADD_FAILURE() << name;
  return 0;
}

// All that the toolkit answers of a body.
std::string Read(int body) {
  std::string text;
  int count = 0, *items = nullptr;
  EXPECT_EQ(0, KYM_PART_find_feats(body, 0, &count, &items));
  // The range is evaluated once, before the first pass, so the calls in the loop may reuse count
  // for their own answers. The same holds for the loops over references and plates below.
  for (const int feature : Taken(count, items)) {
    int identifier = 0, *topols = nullptr, *labels = nullptr;
    EXPECT_EQ(0, KYM_FEAT_ask_identifier(feature, &identifier));
    text += "feature " + std::to_string(identifier) + ":";
    EXPECT_EQ(0, KYM_FEAT_ask_topols(feature, &count, &topols, &labels));
    text += Names(Taken(count, topols));
    // Topols and labels come from one call and share one count. The labels keep the order of the
    // answer while the names are sorted, so the two lists do not pair up by position in the text.
    const int size = count;
    for (const int label : Taken(size, labels)) text += " " + std::to_string(label);
    EXPECT_EQ(0, KYM_FEAT_ask_unders(feature, &count, &topols, nullptr));
    text += " on" + Names(Taken(count, topols));
    BX_LOGICAL_t isPristine = 0, isComplete = 0;
    EXPECT_EQ(0, KYM_FEAT_is_pristine(feature, &isPristine, nullptr, nullptr));
    EXPECT_EQ(0, KYM_FEAT_is_complete(feature, &isComplete));
    text += std::string(isComplete ? " complete" : "") + (isPristine ? " pristine" : "") + ";";
  }
  // Identifier 0 finds items whatever their identifier: the references here carry 4 and the plates
  // 5 and 6.
  EXPECT_EQ(0, KYM_BODY_find_crefs_by_id(body, 0, nullptr, &count, &items));
  for (const int cref : Taken(count, items)) {
    int identifier = 0, *entities = nullptr;
    EXPECT_EQ(0, KYM_CREF_ask_identifier(cref, nullptr, &identifier));
    EXPECT_EQ(0, KYM_CREF_ask_entities(cref, nullptr, &count, &entities));
    text += "reference " + std::to_string(identifier) + ":" + Names(Taken(count, entities)) + ";";
  }
  EXPECT_EQ(0, KYM_BODY_find_plates_by_id(body, 0, nullptr, &count, &items));
  for (const int plate : Taken(count, items)) {
    int count2 = 0, *side1 = nullptr, *side2 = nullptr, joints = 0;
    double thickness = 0;
    EXPECT_EQ(0, KYM_PLATE_ask_layer_faces(plate, nullptr, &count, &side1, &count2, &side2));
    text += "plate:" + Names(Taken(count, side1)) + " |" + Names(Taken(count2, side2));
    EXPECT_EQ(0, KYM_PLATE_ask_border_faces(plate, nullptr, &count, &side1));
    text += " |" + Names(Taken(count, side1));
    EXPECT_EQ(0, KYM_PLATE_ask_joints(plate, nullptr, &joints, nullptr));
    // The one call here that may fail: a plate that has lost a side has no thickness to tell, and
    // the text then goes without the number. "plate: | bottom | left joints 0;" is such a case.
    if (KYM_PLATE_ask_thickness(plate, nullptr, &thickness) == 0) text += " " + std::to_string(int(thickness));
    text += " joints " + std::to_string(joints) + ";";
  }
  // Only these five kinds of relation are read, and typeCount has to match the length of this
  // list. A new kind stays unseen by the tests until it is added here.
  const int types[] = {KYM::Relation::Blend, KYM::Relation::Chamfer, KYM::Relation::Coincident, KYM::Relation::Offset,
                       KYM::Relation::LaminarEdge};
  const KYM_ENTITY_ask_relations_o_s options{.typeCount = 5, .types = types};
  KYM_ENTITY_ask_relations_r_s relations;
  EXPECT_EQ(0, KYM_ENTITY_ask_relations(1, &body, &options, &relations));
  for (int i = 0; i < relations.count; ++i) {
    const BX_ENTITY_array_s& entities = relations.entities[i];
    text += "relation " + std::to_string(relations.relations[i]) + ":" +
            Names({entities.array, entities.array + entities.count}) + ";";
  }
  // The results own the arrays that the loop reads, so they are released only after the text is
  // made.
  KYM_ENTITY_ask_relations_r_f(&relations);
  return text;
}

// Top gets label 1 and left label 2, while front is only an under and has no label. The 2 after
// the labels is the highest label the feature takes, the 7 its identifier. An ASSERT that fails in
// such a helper leaves the helper alone, and the calling test goes on.
void MakeFeature(int body) {
  const int topols[] = {Side(body, "top"), Side(body, "left")}, labels[] = {1, 2}, under = Side(body, "front");
  const KYM_TOPOL_make_feat_o_s options{.underCount = 1, .unders = &under};
  int feature = 0;
  ASSERT_EQ(0, KYM_TOPOL_make_feat(2, topols, labels, 2, 7, &options, &feature));
}

void MakeOwnFeature(int body) {
  const int top = Side(body, "top"), label = 1;
  int feature = 0;
  ASSERT_EQ(0, KYM_TOPOL_make_feat(1, &top, &label, 1, 8, nullptr, &feature));
}

// A feature may have no topols at all, as long as it has an under. It then counts as complete and
// pristine, even after its under has been split.
void MakeUndersOnly(int body) {
  const int top = Side(body, "top");
  const KYM_TOPOL_make_feat_o_s options{.underCount = 1, .unders = &top};
  int feature = 0;
  ASSERT_EQ(0, KYM_TOPOL_make_feat(0, nullptr, nullptr, 0, 9, &options, &feature));
}

void MakeReference(int body) {
  const int entities[] = {Side(body, "top"), Side(body, "right")};
  int cref = 0;
  ASSERT_EQ(0, KYM_ENTITY_make_cref(2, entities, 3, 4, nullptr, &cref));
}

// The offset is positive through material, as from top to bottom of the block, and negative across
// a gap, as between the walls of a pocket. It has to agree with the real distance within the
// tolerance, or the call refuses it.
void MakeOffset(int body, int first, int second, double offset) {
  const KYM_offset_relation_s relation{&first, 1, &second, 1, offset, KYM::Dominance::None};
  ASSERT_EQ(0, KYM_BODY_make_offset(body, 1, &relation, nullptr));
}
void MakeOffset(int body, const std::string& first, const std::string& second, double offset) {
  MakeOffset(body, Side(body, first), Side(body, second), offset);
}

// The item comes with an offset relation between top and bottom, so Read shows both a plate and a
// relation for it. Cases that use this helper must expect the two together.
void MakePlateItem(int body) {
  MakeOffset(body, "top", "bottom", 20);
  const int top = Side(body, "top"), bottom = Side(body, "bottom"), border = Side(body, "left");
  int plate = 0;
  ASSERT_EQ(0, KYM_FACE_make_plate(1, &top, 1, &bottom, 5, nullptr, &plate));
  ASSERT_EQ(0, KYM_PLATE_add_border_faces(plate, 1, &border, nullptr));
}

// Two plates that share no face.
void MakeJoint(int body) {
  MakePlateItem(body);
  MakeOffset(body, "front", "back", 60);
  const int front = Side(body, "front"), back = Side(body, "back"), top = Side(body, "top");
  int plate = 0, other = 0, joint = 0;
  ASSERT_EQ(0, KYM_FACE_make_plate(1, &front, 1, &back, 6, nullptr, &plate));
  // MakePlateItem hands back no tag, so its plate is looked up through the top face, which belongs
  // to that plate only.
  ASSERT_EQ(0, KYM_FACE_ask_plate(top, nullptr, &other));
  ASSERT_EQ(0, KYM_PLATE_make_joint(other, plate, 1, nullptr, &joint));
}

// The label sits on the top face, with front and back as two sets of one under each and a radius
// of 5 for each set. The geometry is not a blend at all, and the toolkit takes the label as plain
// data.
void MakeLabel(int body) {
  int unders[] = {Side(body, "front"), Side(body, "back")};
  BX_ENTITY_array_s sets[] = {{&unders[0], 1}, {&unders[1], 1}};
  double radii[] = {5, 5};
  KYM_blend_data_s blend;
  blend.underCount = 2, blend.unders = sets, blend.parameterCount = 2, blend.parameters = radii;
  ASSERT_EQ(0, KYM_FACE_set_blend(Side(body, "top"), &blend, nullptr));
}

int Copy(int body) {
  int copy = 0;
  EXPECT_EQ(0, BX_ENTITY_copy(body, &copy));
  return copy;
}

int ThroughAFile(int body) {
  BX_MEMORY_block_s block;
  int count = 0, *parts = nullptr;
  EXPECT_EQ(0, BX_PART_transmit_b(1, &body, nullptr, &block));
  // One body was sent, so one part is expected back, and at(0) throws if none arrives. The bytes
  // are freed only after they have been received. The part read is a new body beside the old one.
  EXPECT_EQ(0, BX_PART_receive_b(block, nullptr, &count, &parts));
  BX_MEMORY_free(const_cast<char*>(block.bytes));
  return Taken(count, parts).at(0);
}

// Cut through at x = 50, so that four sides fall in two.
void Split(int body) {
  BX_PLANE_sf_s definition;
  definition.basis = {{{50, 0, 0}}, {{1, 0, 0}}, {{0, 1, 0}}};
  int plane = 0;
  ASSERT_EQ(0, BX_PLANE_create(&definition, &plane));
  ASSERT_EQ(0, BX_BODY_imprint_plane_2(body, plane, nullptr, nullptr));
  // Top, bottom, front and back are each cut in two, while left and right lie parallel to the
  // plane and stay whole: 4 * 2 + 2 = 10 faces.
  ASSERT_EQ(10u, FacesIn(body).size());
}

TEST_F(ToolkitData, FollowsTheFaces) {
  // The number of the relation is taken from the toolkit's own constant, as Read prints that
  // number and not a name.
  const std::string relation = "relation " + std::to_string(KYM::Relation::Offset) + ": ";
  const std::string blend = "relation " + std::to_string(KYM::Relation::Blend) + ": ";
  const struct {
    const char* what;
    void (*make)(int body);
    // What Read gives right after making, after Split, and after the top is deleted. Pieces
    // inherit the label, so "top 1" becomes "top top 1 1", and a feature with a split topol is no
    // longer pristine. Without its top, feature 7 has no face for label 1 and is no longer
    // complete. An empty withoutTop means that the item had nothing else to stand on and went with
    // the face.
    std::string made, split, withoutTop;
  } cases[] = {
      {"feature", MakeFeature, "feature 7: left top 1 2 on front complete pristine;",
       "feature 7: left top top 1 1 2 on front front complete;", "feature 7: left 2 on front pristine;"},
      {"feature of one face", MakeOwnFeature, "feature 8: top 1 on complete pristine;",
       "feature 8: top top 1 1 on complete;", ""},
      {"feature of an under", MakeUndersOnly, "feature 9: on top complete pristine;",
       "feature 9: on top top complete pristine;", ""},
      {"reference", MakeReference, "reference 4: right top;", "reference 4: right top top;", "reference 4: right;"},
      {"plate", MakePlateItem, "plate: top | bottom | left 20 joints 0;" + relation + "bottom top;",
       "plate: top top | bottom bottom | left 20 joints 0;" + relation + "bottom bottom top top;",
       "plate: | bottom | left joints 0;"},
      {"joint", MakeJoint,
       "plate: top | bottom | left 20 joints 1;plate: front | back | 60 joints 1;" + relation + "bottom top;" +
           relation + "back front;",
       "plate: top top | bottom bottom | left 20 joints 1;plate: front front | back back | 60 joints 1;" + relation +
           "bottom bottom top top;" + relation + "back back front front;",
       "plate: | bottom | left joints 1;plate: front | back | 60 joints 1;" + relation + "back front;"},
      {"blend", MakeLabel, blend + "back front top;", blend + "back back front front top top;", ""},
  };
  for (const auto& c : cases) {
    const int body = MakeBlock();
    int partition = 0, before = 0, after = 0;
    ASSERT_EQ(0, BX_ENTITY_ask_partition(body, &partition));
    // One mark before the data is made and one after it, so that rolling can show the data going
    // and coming back. The second also serves as the clean start for the steps that follow.
    ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &before));
    c.make(body);
    ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &after));
    // The copy and the body from the file have other tags, yet give the same text, since faces are
    // named by place.
    EXPECT_EQ(c.made, Read(body)) << c.what;
    EXPECT_EQ(c.made, Read(Copy(body))) << c.what;
    EXPECT_EQ(c.made, Read(ThroughAFile(body))) << c.what;

    const auto roll = [](int mark) {
      EXPECT_EQ(0, BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
    };
    roll(before);
    EXPECT_EQ("", Read(body)) << c.what;
    roll(after);
    Split(body);
    EXPECT_EQ(c.split, Read(body)) << c.what;
    const std::vector<int> pieces = FacesIn(body);
    // Removes the edges that Split drew, so the pieces grow together again. The doubled names and
    // labels must become single, and a feature must be pristine once more.
    ASSERT_EQ(0, BX_TOPOL_delete_redundant(static_cast<int>(pieces.size()), pieces.data()));
    EXPECT_EQ(c.made, Read(body)) << c.what;

    // Asked anew, because after splitting and merging an older tag need not be the face that is
    // left.
    const int top = Side(body, "top");
    KYM_FACE_delete_o_s options;
    // The hole is closed with a planar cap in the place of the old top. None of the texts in
    // withoutTop names a top, so the cap must not inherit the data of the deleted face.
    options.heal = KYM::Heal::PlanarCap;
    ASSERT_EQ(0, KYM_FACE_delete(1, &top, &options, nullptr)) << c.what;
    EXPECT_EQ(c.withoutTop, Read(body)) << c.what;
    // Undoes the split, the merge and the deletion in one step, and items that had vanished must
    // be back.
    roll(after);
    EXPECT_EQ(c.made, Read(body)) << c.what;
  }
}

// Also answers for an item that has been deleted: the call succeeds and gives KYM_CLASS_null,
// which the test below uses to see that a feature is gone.
int ClassOf(int item) {
  int cls = 0;
  EXPECT_EQ(0, KYM_ITEM_ask_class(item, nullptr, &cls));
  return cls;
}

TEST_F(ToolkitData, FeaturesAreEditedOrLeftAlone) {
  const int body = MakeBlock(), other = MakeBlock();
  const int top = Side(body, "top"), left = Side(body, "left"), right = Side(body, "right"), back = Side(body, "back");
  // Label 3 has no face at first. It is listed in the options as a label that stays variational,
  // and the 3 passed to the call makes it the highest label allowed, so 4 is refused later.
  const int topols[] = {top, left}, labels[] = {1, 2}, stays = 3;
  const KYM_TOPOL_make_feat_o_s options{.underCount = 1, .unders = &back, .labelCount = 1, .labels = &stays};
  int feature = 0;
  ASSERT_EQ(0, KYM_TOPOL_make_feat(2, topols, labels, 3, 7, &options, &feature));
  EXPECT_EQ(KYM_CLASS_feat, ClassOf(feature));

  const auto remove = [&](std::vector<int> faces) {
    return KYM_FEAT_remove_topols(feature, static_cast<int>(faces.size()), faces.data(), nullptr);
  };
  const auto restore = [&](std::vector<int> faces, std::vector<int> as) {
    return KYM_FEAT_restore_topols(feature, static_cast<int>(faces.size()), faces.data(), as.data(), nullptr);
  };
  const auto setUnder = [&](int under) {
    const KYM_FEAT_set_unders_o_s wish{.addedCount = 1, .added = &under};
    return KYM_FEAT_set_unders(feature, 1, &wish);
  };
  const std::string before = Read(body);
  const struct {
    const char* what;
    // The calls run while the table is being filled, in the order of its rows and before the first
    // check. Most lists pair a face that would be accepted with one that is not, so a call that
    // did half its work would show in the text compared afterwards.
    int expected, code;
  } refusals[] = {
      {"face of no part in it", KYM::Error::NotInFeature, remove({left, right})},
      {"face twice", KYM::Error::TopolIsThere, remove({left, left})},
      {"dead face", KYM::Error::WrongEntity, remove({left, 0})},
      {"face that is there", KYM::Error::TopolIsThere, restore({right, top}, {3, 1})},
      {"a label too many", KYM::Error::TooManyLabels, restore({right, back}, {3, 4})},
      {"another body", KYM::Error::DifferentBodies, restore({right, Side(other, "top")}, {3, 3})},
      {"under that is there", KYM::Error::TopolIsThere, setUnder(back)},
      {"under of another body", KYM::Error::DifferentBodies, setUnder(Side(other, "top"))},
      {"no feature", KYM::Error::WrongEntity, KYM_FEAT_delete(top)},
  };
  for (const auto& r : refusals) EXPECT_EQ(r.expected, r.code) << r.what;
  EXPECT_EQ(before, Read(body));

  ASSERT_EQ(0, restore({right}, {stays}));
  // Right has just been given label 3, the one listed as variational, while left has label 2,
  // which is not in that list.
  const std::pair<int, int> roles[] = {{right, KYM::Role::RemainsVariational}, {left, KYM::Role::NotVariational}};
  for (const auto& [face, expected] : roles) {
    int role = 0;
    EXPECT_EQ(0, KYM_TOPOL_ask_variational(face, feature, nullptr, &role));
    EXPECT_EQ(expected, role);
  }
  ASSERT_EQ(0, remove({top, right}));
  // Label 1 went with top, so the feature is not complete, but no face of it is split and it is
  // still pristine.
  EXPECT_EQ("feature 7: left 2 on back pristine;", Read(body));
  // Taking out the last topol deletes the feature, although its under, the back face, is still
  // there.
  ASSERT_EQ(0, remove({left}));
  EXPECT_EQ(KYM_CLASS_null, ClassOf(feature));
}

std::vector<int> ConstructionOf(int body) {
  int count = 0, *bodies = nullptr;
  EXPECT_EQ(0, KYM_BODY_ask_construction(body, nullptr, &count, &bodies));
  return Taken(count, bodies);
}

TEST_F(ToolkitData, ConstructionBodiesStayWithTheirMainBody) {
  // The first sheet lies in the plane of the block's top at z = 20, the second 10 above it. This
  // is why only the first can be coincident with the top.
  const int body = MakeBlock(), sheet = MakeSheetAt(20), second = MakeSheetAt(30), other = MakeBlock();
  ASSERT_EQ(0, KYM_BODY_add_construction(body, sheet, nullptr));
  ASSERT_EQ(0, KYM_BODY_add_construction(body, second, nullptr));
  EXPECT_EQ((std::vector{sheet, second}), ConstructionOf(body));
  EXPECT_TRUE(ConstructionOf(sheet).empty());
  // In turn: a body with itself, a sheet that is already there, a sheet that belongs to another
  // body, a construction body as main body, and a main body as construction body.
  const std::pair<int, int> refused[] = {{body, body}, {body, sheet}, {other, sheet}, {sheet, other}, {other, body}};
  for (const auto& [main, construction] : refused)
    EXPECT_EQ(KYM::Error::WrongEntity, KYM_BODY_add_construction(main, construction, nullptr)) << main << construction;
  EXPECT_TRUE(ConstructionOf(Copy(body)).empty());

  // A relation across is one, from both ends, also after a file has carried all.
  const int faces[] = {Side(body, "top"), FacesIn(sheet)[0]};
  ASSERT_EQ(0, KYM_FACE_set_coincident(2, faces, nullptr));
  const auto coincidentWith = [](int face) {
    int count = 0, *found = nullptr;
    EXPECT_EQ(0, KYM_FACE_ask_coincident(face, nullptr, &count, &found));
    return Taken(count, found);
  };
  // Asked from the sheet's face, the answer holds both faces, the asked one included, with the
  // face of the main body first.
  EXPECT_EQ((std::vector{faces[0], faces[1]}), coincidentWith(faces[1]));
  // The second sheet belongs to the body but lies 10 too high. The other block's top lies in the
  // right place but in a body that is not tied to this one. The two fail with different errors.
  const int apart[] = {faces[0], FacesIn(second)[0]}, foreign[] = {faces[0], Side(other, "top")};
  EXPECT_EQ(KYM::Error::NotCoincident, KYM_FACE_set_coincident(2, apart, nullptr));
  EXPECT_EQ(KYM::Error::DifferentBodies, KYM_FACE_set_coincident(2, foreign, nullptr));

  // After contracting, the sheets are no longer live entities, so old tags such as sheet must not
  // be used again. Asking the body for its construction brings them back as new bodies, in the
  // order in which they were added, also after a trip through a file.
  ASSERT_EQ(0, KYM_BODY_contract_constr(body, nullptr));
  BX_LOGICAL_t isLive = 1;
  BX_ENTITY_is(sheet, &isLive);
  EXPECT_FALSE(isLive);
  const int read = ThroughAFile(body);
  const std::vector<int> expanded = ConstructionOf(read);
  ASSERT_EQ(2u, expanded.size());
  EXPECT_EQ((std::vector{Side(read, "top"), FacesIn(expanded[0])[0]}), coincidentWith(Side(read, "top")));
  int main = 0;
  BX_LOGICAL_t isConstruction = 0;
  EXPECT_EQ(0, KYM_BODY_is_construction(expanded[1], nullptr, &isConstruction, &main));
  EXPECT_TRUE(isConstruction);
  EXPECT_EQ(read, main);

  // Called on the main body this frees all its construction bodies, and without options the
  // relations across go too. Further down it is called on one construction body and frees that one
  // alone.
  ASSERT_EQ(0, KYM_BODY_detach_constr(read, nullptr));
  EXPECT_TRUE(ConstructionOf(read).empty());
  EXPECT_TRUE(coincidentWith(Side(read, "top")).empty());

  // Kept relations are plain data of each body: a label stays on its face without the under that went away.
  const std::vector<int> own = ConstructionOf(body);
  ASSERT_EQ(2u, own.size());
  int unders[] = {Side(body, "front"), FacesIn(own[1])[0]};
  // One set of two unders, one in the main body and one in the second sheet. When that sheet is
  // detached, the set shrinks to front and the label lives on.
  BX_ENTITY_array_s set{unders, 2};
  const KYM_blend_data_s blend{.underCount = 1, .unders = &set};
  ASSERT_EQ(0, KYM_FACE_set_blend(Side(body, "top"), &blend, nullptr));
  const KYM_BODY_detach_constr_o_s keep{.relations = KYM::Detach::KeepRelations};
  ASSERT_EQ(0, KYM_BODY_detach_constr(own[1], &keep));
  EXPECT_EQ(std::vector{own[0]}, ConstructionOf(body));
  // Only the end is compared, as the coincident relation with the first sheet is read as well.
  EXPECT_TRUE(Read(body).ends_with("relation " + std::to_string(KYM::Relation::Blend) + ": front top;")) << Read(body);
  EXPECT_EQ("", Read(own[1]));
}

// Halves that are offset each for itself, with the other side's faces first in the second.
TEST_F(ToolkitData, ShellsGoOnOverSmoothEdges) {
  const int body = MakeBlock();
  Split(body);
  std::vector<int> tops, bottoms;
  for (const int face : FacesIn(body)) {
    if (NameOf(face) == "top") tops.push_back(face);
    if (NameOf(face) == "bottom") bottoms.push_back(face);
  }
  const auto make = [&](int* first, int* second, double offset) {
    const KYM_offset_relation_s relation{first, 1, second, 1, offset, KYM::Dominance::First};
    return KYM_BODY_make_offset(body, 1, &relation, nullptr);
  };
  // The planes are 20 apart, so an offset of 19 is refused and leaves nothing that would stand in
  // the way of the right one.
  EXPECT_EQ(KYM::Error::CannotRebuild, make(&tops[0], &bottoms[0], 19));
  ASSERT_EQ(0, make(&tops[0], &bottoms[0], 20));
  // Here the bottom comes first, against the order of the relation before. The search for the
  // sides has to turn one of the two relations round to sort the faces properly.
  ASSERT_EQ(0, make(&bottoms[1], &tops[1], 20));

  int count1 = 0, count2 = 0, *side1 = nullptr, *side2 = nullptr, status = 0;
  double thickness = 0;
  // The first side is the one of the face asked about. Starting from one bottom piece, the search
  // reaches the other half over the smooth edge and puts both bottoms in side1 and both tops in
  // side2.
  ASSERT_EQ(0, KYM_FACE_find_shell_sides(bottoms[1], &count1, &side1, &count2, &side2, &thickness));
  EXPECT_EQ(" bottom bottom", Names(Taken(count1, side1)));
  EXPECT_EQ(" top top", Names(Taken(count2, side2)));
  EXPECT_DOUBLE_EQ(20, thickness);

  // Removes the relation of this face only. Its partner is left with none, while the other half
  // keeps its own.
  ASSERT_EQ(0, KYM_FACE_remove_shell_relns(tops[0], nullptr));
  EXPECT_EQ(0, KYM_FACE_find_shell_partners(bottoms[0], &status, &count1, nullptr, nullptr));
  EXPECT_EQ(KYM::ShellPartner::None, status);
  EXPECT_EQ(0, KYM_FACE_find_shell_partners(bottoms[1], &status, &count1, nullptr, nullptr));
  EXPECT_EQ(KYM::ShellPartner::Found, status);
  EXPECT_EQ(1, count1);
}

TEST_F(ToolkitData, RelationsAreMendedStoredAndRestored) {
  const int body = MakeBlock();
  MakeOffset(body, "top", "bottom", 20);
  MakeOffset(body, "left", "right", 100);
  int faces[] = {Side(body, "top"), Side(body, "left"), Side(body, "front")};
  // Gives 0 when the face has no offset relation, which stands for "none" since no offset of 0 is
  // made here. The value is copied out before the results are released.
  const auto offsetOf = [](int face) {
    KYM_FACE_find_offset_relns_r_s found;
    EXPECT_EQ(0, KYM_FACE_find_offset_relns(face, nullptr, &found));
    const double offset = found.count ? found.relations[0].offset : 0;
    KYM_FACE_find_offset_relns_r_f(&found);
    return offset;
  };
  // A change leaves nothing to mend.
  ASSERT_EQ(0, Change({{faces[0], Moved(0, 0, 5)},
                       {faces[1], Transformed(kernel::Transform::Rotation({0, 0, 0}, {0, 1, 0}, 0.1))}}));
  EXPECT_NEAR(25, offsetOf(faces[0]), 1e-9);
  EXPECT_EQ(0, offsetOf(faces[1]));

  // Measured by eye, and for a face that leans.
  int bottom = Side(body, "bottom"), back = Side(body, "back");
  // The real distance is 25, and 25.05 is off by 0.05, which passes only with the tolerance of
  // 0.1.
  const KYM_BODY_make_offset_o_s coarse{.tolerance = 0.1};
  const KYM_offset_relation_s measured{&faces[0], 1, &bottom, 1, 25.05, KYM::Dominance::None};
  ASSERT_EQ(0, KYM_BODY_make_offset(body, 1, &measured, &coarse));
  MakeOffset(body, faces[2], back, 60);
  BX_LOGICAL_t mended[3];
  ASSERT_EQ(0, KYM_ENTITY_repair_relations(3, faces, nullptr, mended));
  // Only the top had a value to correct, from 25.05 to 25. Left has no relation any more, and the
  // 60 between front and back is already exact.
  EXPECT_TRUE(mended[0] && !mended[1] && !mended[2]);
  EXPECT_NEAR(25, offsetOf(faces[0]), 1e-9);

  const auto expect = [&](int expected) {
    int status = 0;
    EXPECT_EQ(0, KYM_BODY_has_relations(body, nullptr, &status));
    EXPECT_EQ(expected, status);
    EXPECT_NEAR(expected == KYM::RelationStatus::Has ? 25 : 0, offsetOf(faces[0]), 1e-9);
  };
  const int kept = KYM::Relation::Offset;
  // With offsets on the kept list nothing is taken out, since the body has no other relations.
  // With keptCount at 0 the list is ignored and the offsets are stored away, from where they can
  // be restored. With store at 0 they are dropped for good.
  KYM_BODY_extract_relations_o_s options{.store = 1, .keptCount = 1, .kept = &kept};
  ASSERT_EQ(0, KYM_BODY_extract_relations(body, &options));
  expect(KYM::RelationStatus::Has);
  options.keptCount = 0;
  ASSERT_EQ(0, KYM_BODY_extract_relations(body, &options));
  expect(KYM::RelationStatus::Extracted);
  ASSERT_EQ(0, KYM_BODY_restore_relations(body, nullptr));
  expect(KYM::RelationStatus::Has);
  options.store = 0;
  ASSERT_EQ(0, KYM_BODY_extract_relations(body, &options));
  expect(KYM::RelationStatus::HasNone);
}

TEST_F(ToolkitData, LabelsFollowTheRadius) {
  const int body = MakeFilletBlock(5);
  // The fillet of radius 5 runs along the edge of top and right, with its axis at x = 95, z = 15.
  // The point at 45 degrees on it is about x = 98.54, z = 18.54.
  const int fillet = FaceAt(body, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  int unders[] = {Side(body, "top"), Side(body, "right")};
  BX_ENTITY_array_s sets[] = {{&unders[0], 1}, {&unders[1], 1}};
  double radii[] = {5, 5};
  KYM_blend_data_s label;
  label.underCount = 2, label.unders = sets;
  label.parameterCount = 2, label.parameters = radii;
  ASSERT_EQ(0, KYM_FACE_set_blend(fillet, &label, nullptr));
  ASSERT_EQ(0, Change({{fillet, Blended(8)}}));
  KYM_FACE_identify_blends_o_s options;
  options.recordsWanted = options.labelled = 1;
  KYM_FACE_identify_blends_r_s found;
  ASSERT_EQ(0, KYM_FACE_identify_blends(1, &fillet, KYM::Identify::OfFaces, &options, &found));
  ASSERT_EQ(1, found.count);
  // The label was written with radius 5 and nobody set it again, so the 8 shows that the change of
  // the face updated the label too.
  EXPECT_DOUBLE_EQ(8, found.records[0].records[0].parameters[0]);
  KYM_FACE_identify_blends_r_f(&found);
}

TEST_F(ToolkitData, LabelsAndLaminarEdgesAreReplaced) {
  const int body = MakeBlock(), top = Side(body, "top");
  int under = Side(body, "front");
  BX_ENTITY_array_s set{&under, 1};
  KYM_chamfer_data_s chamfer;
  chamfer.underCount = 1, chamfer.unders = &set;
  ASSERT_EQ(0, KYM_FACE_set_chamfer(top, &chamfer, nullptr));
  EXPECT_EQ(KYM::Error::LabelIsThere, KYM_FACE_set_chamfer(top, &chamfer, nullptr));
  // The face is here its own under, which is not allowed.
  EXPECT_EQ(KYM::Error::WrongEntity, KYM_FACE_set_chamfer(under, &chamfer, nullptr));
  // The top still has its chamfer label. Setting a blend replaces it, so the text shows the blend
  // alone.
  MakeLabel(body);
  const std::string blend = "relation " + std::to_string(KYM::Relation::Blend) + ": back front top;";
  EXPECT_EQ(blend, Read(body));
  // There is no chamfer label left to unset. The call still succeeds and must not touch the blend.
  ASSERT_EQ(0, KYM_FACE_unset_chamfers(1, &top, nullptr));
  EXPECT_EQ(blend, Read(body));
  ASSERT_EQ(0, KYM_FACE_unset_blends(1, &top, nullptr));
  EXPECT_EQ("", Read(body));

  const int sheet = MakeSheetAt(0), face = FacesIn(sheet)[0];
  const int edge = EdgeAt(sheet, {50, 0, 0}), across = EdgeAt(sheet, {50, 60, 0});
  // The second call replaces the first, so one entry with 55 remains. The edges are 60 apart, so
  // the offset of an edge is not held to the real distance as that of a face is.
  for (const double offset : {60.0, 55.0}) ASSERT_EQ(0, KYM_EDGE_set_edge_offset(edge, across, offset, nullptr));
  int count = 0;
  KYM_edge_offset_s* offsets = nullptr;
  ASSERT_EQ(0, KYM_ENTITY_ask_edge_offsets(face, nullptr, &count, &offsets));
  ASSERT_EQ(1, count);
  EXPECT_EQ(edge, offsets[0].edge);
  EXPECT_EQ(std::vector{across}, Taken(offsets[0].referenceCount, offsets[0].references));
  EXPECT_DOUBLE_EQ(55, offsets[0].offset);
  BX_MEMORY_free(offsets);
  // An edge of a solid lies between two faces and is not laminar, and the reference given is a
  // face.
  EXPECT_EQ(KYM::Error::WrongEntity, KYM_EDGE_set_edge_offset(EdgeAt(body, {50, 0, 0}), under, 1, nullptr));
}

TEST_F(ToolkitData, JointsKeepToRealRadii) {
  const int body = MakeBlock();
  MakeJoint(body);
  int count = 0, *items = nullptr, first = 0, second = 0, other = 0;
  ASSERT_EQ(0, KYM_BODY_find_joints_by_id(body, 0, nullptr, &count, &items));
  const int joint = Taken(count, items).at(0);
  ASSERT_EQ(0, KYM_JOINT_ask_plates(joint, nullptr, &first, &second));
  ASSERT_EQ(0, KYM_JOINT_set_radius(joint, 3, nullptr));
  // Negative, not a number and infinite: each is refused both for a joint that exists and for a
  // new one, and the radius of 3 set before must survive.
  for (const double radius : {-1.0, std::nan(""), HUGE_VAL}) {
    const KYM_PLATE_make_joint_o_s options{.hasRadius = 1, .radius = radius};
    EXPECT_NE(0, KYM_JOINT_set_radius(joint, radius, nullptr)) << radius;
    EXPECT_NE(0, KYM_PLATE_make_joint(first, second, 2, &options, &other)) << radius;
  }
  double radius = 0;
  EXPECT_EQ(0, KYM_JOINT_ask_radius(joint, nullptr, &radius));
  EXPECT_EQ(3, radius);
}

// What stands on cut faces alone goes with them and comes back; a feature leaves its unders behind.
TEST_F(ToolkitData, IsCutAndPastedWithItsFaces) {
  const int body = MakePlate({.pockets = {{25, 30, 20, 10, 10}}});
  const int floor = FaceAt(body, {25, 30, 10}), side = FaceAt(body, {15, 30, 15}), top = TopFace(body);
  // The floor and the four walls of a pocket of 20 x 10 around (25, 30), open at the top. Walls at
  // x = 15 and 35 come first, then those at y = 25 and 35, each pair facing each other. The points
  // lie halfway up, at z = 15.
  const int faces[] = {floor, side, FaceAt(body, {35, 30, 15}), FaceAt(body, {25, 25, 15}), FaceAt(body, {25, 35, 15})};
  MakeOffset(body, side, faces[2], -20), MakeOffset(body, faces[3], faces[4], -10);
  int whole = 0, half = 0, plates[2] = {}, joint = 0, cref = 0;
  const KYM_TOPOL_make_feat_o_s options{.underCount = 1, .unders = &top};
  // The floor is cut out and the top stays, so what stands on both shows what happens to an item
  // that is only partly cut.
  const int ends[] = {floor, top};
  ASSERT_EQ(0, KYM_TOPOL_make_feat(2, faces, nullptr, 2, 5, &options, &whole));
  ASSERT_EQ(0, KYM_TOPOL_make_feat(2, ends, nullptr, 2, 6, nullptr, &half));
  ASSERT_EQ(0, KYM_ENTITY_make_cref(2, ends, 1, 7, nullptr, &cref));
  ASSERT_EQ(0, KYM_FACE_make_plate(1, &side, 1, &faces[2], 8, nullptr, &plates[0]));
  ASSERT_EQ(0, KYM_FACE_make_plate(1, &faces[3], 1, &faces[4], 9, nullptr, &plates[1]));
  ASSERT_EQ(0, KYM_PLATE_make_joint(plates[0], plates[1], 10, nullptr, &joint));
  // Counts in the order features, plates, joints, references. A null in place of the array asks
  // for the count alone, and joints are found by their identifier 10.
  const auto count = [](int body) {
    int features = 0, plates = 0, joints = 0, references = 0;
    EXPECT_EQ(0, KYM_PART_find_feats(body, 0, &features, nullptr));
    EXPECT_EQ(0, KYM_BODY_find_plates_by_id(body, 0, nullptr, &plates, nullptr));
    EXPECT_EQ(0, KYM_BODY_find_joints_by_id(body, 10, nullptr, &joints, nullptr));
    EXPECT_EQ(0, KYM_BODY_find_crefs_by_id(body, 0, nullptr, &references, nullptr));
    return std::vector{features, plates, joints, references};
  };
  // Gives how many features have the identifier, then the topols and unders of the last one found,
  // so the sizes mean something only when that count is 1 or 0.
  const auto sizeOf = [](int body, int identifier) {
    int count = 0, topols = 0, unders = 0, *features = nullptr;
    EXPECT_EQ(0, KYM_PART_find_feats(body, identifier, &count, &features));
    for (const int feature : Taken(count, features)) {
      EXPECT_EQ(0, KYM_FEAT_ask_topols(feature, &topols, nullptr, nullptr));
      EXPECT_EQ(0, KYM_FEAT_ask_unders(feature, &unders, nullptr, nullptr));
    }
    return std::array{count, topols, unders};
  };
  EXPECT_EQ((std::vector{2, 2, 1, 1}), count(body));
  int tool = 0;
  ASSERT_EQ(0, KYM_FACE_cut(5, faces, nullptr, &tool, nullptr));
  // The half feature and the reference hold on to the top and stay with the body. The whole
  // feature, both plates and their joint go to the tool.
  EXPECT_EQ((std::vector{1, 0, 0, 1}), count(body));
  EXPECT_EQ((std::vector{1, 2, 1, 0}), count(tool));
  ASSERT_EQ(0, KYM_BODY_paste(body, tool, 0, nullptr, nullptr));
  EXPECT_EQ((std::vector{2, 2, 1, 1}), count(body));
  // The feature is back with its two faces but with no under: the top stayed in the body when the
  // feature left, and pasting does not tie it on again.
  EXPECT_EQ((std::array{1, 2, 0}), sizeOf(body, 5));

  // Pasted beside it once more it joins the one that is there.
  const int motion = MakeMotion(kernel::Transform::Translation({50, 0, 0}));
  ASSERT_EQ(0, KYM_BODY_paste(body, tool, motion, nullptr, nullptr));
  // Plates and joints are added as new ones, 2 + 2 and 1 + 1. The feature with identifier 5 is
  // already there, so it takes in the two new faces and has 4, and the number of features stays 2.
  EXPECT_EQ((std::vector{2, 4, 2, 1}), count(body));
  EXPECT_EQ((std::array{1, 4, 0}), sizeOf(body, 5));
}

// However many groups of others hold the face, too.
TEST_F(ToolkitData, IsFoundAmongGroupsOfOthers) {
  // One reference comes before the first hundred groups and none, one or two come between the two
  // hundreds. The answer must hold just the references, in the order in which they were made.
  for (int later = 0; later < 3; ++later) {
    const int body = MakeBlock(), top = TopFace(body);
    std::vector<int> made;
    const auto makeReference = [&] {
      // emplace_back gives back the new element, and the call writes the tag straight into it.
      ASSERT_EQ(0, KYM_ENTITY_make_cref(1, &top, 3, 4, nullptr, &made.emplace_back()));
    };
    const auto hold = [&] {
      for (int i = 0, group = 0; i < 100; ++i) {
        ASSERT_EQ(0, BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 1, &top, &group));
      }
    };
    makeReference();
    hold();
    for (int i = 0; i < later; ++i) makeReference();
    hold();
    int count = 0, *references = nullptr;
    ASSERT_EQ(0, KYM_ENTITY_ask_crefs(top, nullptr, &count, &references));
    EXPECT_EQ(made, Taken(count, references));
  }
}

}  // namespace
