// The toolkit's own data lies in the model: it follows the faces through every change, copy, file and roll.
#include <algorithm>

#include "Changing.h"

namespace {

class ToolkitData : public KernelTest {
 protected:
  void SetUp() override { checksBodies = false; }
};

// An array that a function answered, as text or list.
std::vector<int> Take(int count, int* array) {
  const std::vector<int> list(array, array + count);
  BX_MEMORY_free(array);
  return list;
}

std::vector<int> FacesIn(int body) {
  int count = 0, *faces = nullptr;
  EXPECT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
  return Take(count, faces);
}

// Sides of a block 100 x 60 x 20. A piece of a side has the same name.
std::string NameOf(int face) {
  BX_BOX_s box;
  EXPECT_EQ(0, BX_TOPOL_find_box(face, &box));
  const char* names[3][2] = {{"left", "right"}, {"front", "back"}, {"bottom", "top"}};
  for (int i = 0; i < 3; ++i)
    if (box.high.coord[i] - box.low.coord[i] < 1e-6) return names[i][box.low.coord[i] > 0];
  return "?";
}

std::string Names(std::vector<int> faces) {
  std::vector<std::string> names;
  for (const int face : faces) names.push_back(NameOf(face));
  std::ranges::sort(names);
  std::string text;
  for (const std::string& name : names) text += " " + name;
  return text;
}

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
  for (const int feature : Take(count, items)) {
    int identifier = 0, *topols = nullptr, *labels = nullptr;
    EXPECT_EQ(0, KYM_FEAT_ask_identifier(feature, &identifier));
    text += "feature " + std::to_string(identifier) + ":";
    EXPECT_EQ(0, KYM_FEAT_ask_topols(feature, &count, &topols, &labels));
    text += Names(Take(count, topols));
    const int size = count;
    for (const int label : Take(size, labels)) text += " " + std::to_string(label);
    EXPECT_EQ(0, KYM_FEAT_ask_unders(feature, &count, &topols, nullptr));
    text += " on" + Names(Take(count, topols));
    BX_LOGICAL_t isPristine = 0, isComplete = 0;
    EXPECT_EQ(0, KYM_FEAT_is_pristine(feature, &isPristine, nullptr, nullptr));
    EXPECT_EQ(0, KYM_FEAT_is_complete(feature, &isComplete));
    text += std::string(isComplete ? " complete" : "") + (isPristine ? " pristine" : "") + ";";
  }
  EXPECT_EQ(0, KYM_BODY_find_crefs_by_id(body, 0, nullptr, &count, &items));
  for (const int cref : Take(count, items)) {
    int identifier = 0, *entities = nullptr;
    EXPECT_EQ(0, KYM_CREF_ask_identifier(cref, nullptr, &identifier));
    EXPECT_EQ(0, KYM_CREF_ask_entities(cref, nullptr, &count, &entities));
    text += "reference " + std::to_string(identifier) + ":" + Names(Take(count, entities)) + ";";
  }
  EXPECT_EQ(0, KYM_BODY_find_plates_by_id(body, 0, nullptr, &count, &items));
  for (const int plate : Take(count, items)) {
    int count2 = 0, *side1 = nullptr, *side2 = nullptr, joints = 0;
    double thickness = 0;
    EXPECT_EQ(0, KYM_PLATE_ask_layer_faces(plate, nullptr, &count, &side1, &count2, &side2));
    text += "plate:" + Names(Take(count, side1)) + " |" + Names(Take(count2, side2));
    EXPECT_EQ(0, KYM_PLATE_ask_border_faces(plate, nullptr, &count, &side1));
    text += " |" + Names(Take(count, side1));
    EXPECT_EQ(0, KYM_PLATE_ask_joints(plate, nullptr, &joints, nullptr));
    if (KYM_PLATE_ask_thickness(plate, nullptr, &thickness) == 0) text += " " + std::to_string(int(thickness));
    text += " joints " + std::to_string(joints) + ";";
  }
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
  KYM_ENTITY_ask_relations_r_f(&relations);
  return text;
}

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

void MakeOffset(int body, const std::string& first, const std::string& second, double offset) {
  int a = Side(body, first), b = Side(body, second);
  const KYM_offset_relation_s relation{&a, 1, &b, 1, offset, KYM::Dominance::None};
  ASSERT_EQ(0, KYM_BODY_make_offset(body, 1, &relation, nullptr));
}

void MakePlate(int body) {
  MakeOffset(body, "top", "bottom", 20);
  const int top = Side(body, "top"), bottom = Side(body, "bottom"), border = Side(body, "left");
  int plate = 0;
  ASSERT_EQ(0, KYM_FACE_make_plate(1, &top, 1, &bottom, 5, nullptr, &plate));
  ASSERT_EQ(0, KYM_PLATE_add_border_faces(plate, 1, &border, nullptr));
}

// Two plates that share no face.
void MakeJoint(int body) {
  MakePlate(body);
  MakeOffset(body, "front", "back", 60);
  const int front = Side(body, "front"), back = Side(body, "back"), top = Side(body, "top");
  int plate = 0, other = 0, joint = 0;
  ASSERT_EQ(0, KYM_FACE_make_plate(1, &front, 1, &back, 6, nullptr, &plate));
  ASSERT_EQ(0, KYM_FACE_ask_plate(top, nullptr, &other));
  ASSERT_EQ(0, KYM_PLATE_make_joint(other, plate, 1, nullptr, &joint));
}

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
  EXPECT_EQ(0, BX_PART_receive_b(block, nullptr, &count, &parts));
  BX_MEMORY_free(const_cast<char*>(block.bytes));
  return Take(count, parts).at(0);
}

// Cut through at x = 50, so that four sides fall in two.
void Split(int body) {
  BX_PLANE_sf_s definition;
  definition.basis = {{{50, 0, 0}}, {{1, 0, 0}}, {{0, 1, 0}}};
  int plane = 0;
  ASSERT_EQ(0, BX_PLANE_create(&definition, &plane));
  ASSERT_EQ(0, BX_BODY_imprint_plane_2(body, plane, nullptr, nullptr));
  ASSERT_EQ(10u, FacesIn(body).size());
}

TEST_F(ToolkitData, FollowsTheFaces) {
  const std::string relation = "relation " + std::to_string(KYM::Relation::Offset) + ": ";
  const std::string blend = "relation " + std::to_string(KYM::Relation::Blend) + ": ";
  const struct {
    const char* what;
    void (*make)(int body);
    std::string made, split, withoutTop;
  } cases[] = {
      {"feature", MakeFeature, "feature 7: left top 1 2 on front complete pristine;",
       "feature 7: left top top 1 1 2 on front front complete;", "feature 7: left 2 on front pristine;"},
      {"feature of one face", MakeOwnFeature, "feature 8: top 1 on complete pristine;",
       "feature 8: top top 1 1 on complete;", ""},
      {"feature of an under", MakeUndersOnly, "feature 9: on top complete pristine;",
       "feature 9: on top top complete pristine;", ""},
      {"reference", MakeReference, "reference 4: right top;", "reference 4: right top top;", "reference 4: right;"},
      {"plate", MakePlate, "plate: top | bottom | left 20 joints 0;" + relation + "bottom top;",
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
    ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &before));
    c.make(body);
    ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &after));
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
    ASSERT_EQ(0, BX_TOPOL_delete_redundant(static_cast<int>(pieces.size()), pieces.data()));
    EXPECT_EQ(c.made, Read(body)) << c.what;

    const int top = Side(body, "top");
    const KYM_FACE_delete_o_s capped{.heal = KYM::Heal::PlanarCap};
    ASSERT_EQ(0, KYM_FACE_delete(1, &top, &capped, nullptr)) << c.what;
    EXPECT_EQ(c.withoutTop, Read(body)) << c.what;
    roll(after);
    EXPECT_EQ(c.made, Read(body)) << c.what;
  }
}

}  // namespace
