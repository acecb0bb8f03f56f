/*
 * Tests the records of what was found in a model, and the state of each, which can relax a
 * relation or an offset. A description is given to the manager, which adds or updates a record and
 * later finds it again from an equal description. The tests set states, roll back to a mark, and
 * use faces shared between offsets to see that records are not mixed up. The last one looks at the
 * plain array of descriptions that is filled before the manager is involved.
 */
#include "relations/FoundData.h"

#include <gtest/gtest.h>

#include "configure/ConfigureFoundData.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Reference.h"
#include "relations/Dimension.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

class FoundDataOfBlock : public testing::Test {
 protected:
  Reference* ReferTo(int face) { return Reference::Create(interaction_, face, nullptr); }

  const LiveInteraction interaction_;
  // Refers to the manager inside the interaction, which therefore has to be declared first.
  FoundDataManager& manager_ = interaction_->GetFoundDataManager();
  const int block_ = MakeBlock();
  const int top_ = FaceAt(block_, {50, 30, 20});
  const int bottom_ = FaceAt(block_, {50, 30, 0});
  const int side_ = FaceAt(block_, {100, 30, 10});
  Relation* const relation_ =
      Relation::CreateBinary(interaction_, QOR::RelationTypeParallel, ReferTo(top_), ReferTo(bottom_));
};

// One face on each side. Alignment and purity keep their defaults, which tests change where they
// matter.
ConfigureFoundData Offset(int first, int second, double thickness) {
  ConfigureFoundData found;
  found.type = ConfigureFoundDataType::Offset;
  found.offset.side1Faces = {first};
  found.offset.side2Faces = {second};
  found.offset.thickness = thickness;
  return found;
}

}  // namespace

TEST_F(FoundDataOfBlock, TellsWhetherARelationIsRelaxed) {
  EXPECT_FALSE(manager_.IsRelaxed(relation_));
  ConfigureFoundData found;
  found.type = ConfigureFoundDataType::Relation;
  found.object = relation_;
  found.foundLevel = 2;
  ASSERT_TRUE(manager_.AddOrUpdateFoundData(found, false, true));
  FoundData* const data = relation_->GetFoundData();
  ASSERT_NE(nullptr, data);
  EXPECT_EQ(data, manager_.FindExistingFoundData(found));
  EXPECT_EQ(2, data->GetFoundLevel());

  // Set before the state changes, so rolling back undoes the relaxing as well as the destruction,
  // and the relation ends up not relaxed.
  const int mark = interaction_->CreateMark();
  data->SetState(QOR::FoundDataStateRelax);
  EXPECT_TRUE(manager_.IsRelaxed(relation_));
  EXPECT_TRUE(manager_.IsRelaxed(found));
  {
    // Holds for this block only. While it exists, the query says no although the record's state is
    // still to relax.
    const FoundDataRelaxedQueryDisabler disabler(*interaction_.get());
    EXPECT_FALSE(manager_.IsRelaxed(relation_));
  }
  data->Destroy();
  EXPECT_EQ(nullptr, relation_->GetFoundData());
  ASSERT_TRUE(interaction_->RollToMark(mark));
  EXPECT_EQ(data, relation_->GetFoundData());
  EXPECT_FALSE(manager_.IsRelaxed(relation_));
}

TEST_F(FoundDataOfBlock, RelaxesNoMemberOfAnotherRelation) {
  Reference* const top = ReferTo(top_);
  // A fixed relation of a single reference, together with its record, so that relaxing the one
  // member relaxes the whole.
  const auto fix = [this](Reference* reference) {
    return manager_.AddFoundData(Relation::Create(interaction_, QOR::RelationTypeFixed, {reference}, nullptr));
  };
  FoundData *const own = fix(top), *const other = fix(ReferTo(side_));
  // In the second round the top already has a state in its own record. That must not make the
  // other record accept it.
  for (const bool isKnown : {false, true}) {
    EXPECT_EQ(QOR::ResultTypeNotAMember, other->SetMemberState(top, QOR::FoundDataStateRelax)) << isKnown;
    EXPECT_EQ(QOR::ResultTypeSuccess, own->SetMemberState(top, QOR::FoundDataStateRelax));
  }
  EXPECT_EQ(QOR::FoundDataStateRelax, own->GetState());
}

TEST_F(FoundDataOfBlock, TellsOffsetsOfOneFaceApart) {
  // Both offsets use the top face, so looking for that face alone cannot tell them apart.
  const ConfigureFoundData thick = Offset(top_, bottom_, 20), odd = Offset(side_, top_, 5);
  for (const ConfigureFoundData& offset : {thick, odd}) ASSERT_TRUE(manager_.AddOrUpdateFoundData(offset, false, true));
  const std::vector<FoundData*> all = interaction_->GetFoundData();
  ASSERT_EQ(2U, all.size());
  // The two sides can be exchanged: an offset from bottom to top is the same as one from top to
  // bottom.
  EXPECT_EQ(all[0], manager_.FindExistingFoundData(Offset(bottom_, top_, 20))) << "the other way round";
  EXPECT_EQ(all[1], manager_.FindExistingFoundData(odd));
  all[1]->SetState(QOR::FoundDataStateRelax);
  EXPECT_TRUE(manager_.IsRelaxed(odd.offset));
  EXPECT_FALSE(manager_.IsRelaxed(thick.offset));
  // The bottom and the side each occur in a record, but in different ones, and no record joins
  // them.
  ConfigureFoundData aligned = Offset(bottom_, side_, 5);
  aligned.offset.alignmentType = QOR::AlignmentTypeAligned;
  EXPECT_EQ(nullptr, manager_.FindExistingFoundData(aligned)) << "the bottom has an opposed one only";
  ConfigureFoundData blend;
  blend.type = ConfigureFoundDataType::Reblend;
  // The side face occurs in an offset, which must not be taken for a blend of that face.
  blend.reblend.blendFace = side_;
  EXPECT_EQ(nullptr, manager_.FindExistingFoundData(blend));

  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(all[1]->DoIO(writer));
  std::string text;
  writer.GetCurrentElementText(text);
  SnapshotXMLIO reader("R", false, false);
  ASSERT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R"));
  // The original record still exists, so this makes a second one with the same state and
  // thickness.
  const FoundData* const copy = FoundData::CreateFromXML(interaction_, reader);
  ASSERT_NE(nullptr, copy);
  EXPECT_EQ(QOR::FoundDataStateRelax, copy->GetState());
  EXPECT_EQ(5, copy->GetOffsetData().thickness);
}

TEST_F(FoundDataOfBlock, KeepsOneRecordOfADimension) {
  ConfigureFoundData found;
  found.type = ConfigureFoundDataType::Dimension;
  found.object = new Dimension(interaction_, QOR::DimensionTypeVerticalDistance, {}, {});
  // The second round meets the record made by the first and must update it, or there would be two.
  for (int configure = 0; configure < 2; ++configure) EXPECT_TRUE(manager_.AddOrUpdateFoundData(found, false, true));
  EXPECT_EQ(1U, interaction_->GetFoundData().size());
}

TEST_F(FoundDataOfBlock, IsFoundAgainWhereItIsPure) {
  ConfigureFoundDataArray all;
  ConfigureFoundData offset = Offset(top_, bottom_, 20);
  all.AddData(offset);
  // The default offset is not pure, so it is stored but not reported for its face.
  EXPECT_TRUE(all.ContainsFaceInOffsetData(top_).empty());
  offset.isPure = true;
  // The return value is the index of the new record. An equal description is added again and not
  // merged, hence 1 here and 3 for the second relation below.
  EXPECT_EQ(1, all.AddData(offset));
  ASSERT_EQ(1U, all.ContainsFaceInOffsetData(bottom_).size());
  EXPECT_EQ(&all.GetRecords()[1], all.ContainsFaceInOffsetData(bottom_)[0]);

  ConfigureFoundData relation;
  relation.type = ConfigureFoundDataType::Relation;
  relation.object = relation_;
  all.AddData(relation);
  EXPECT_EQ(3, all.AddData(relation));
  EXPECT_EQ(&all.GetRecords()[3], all.ContainsQORObject(relation_->GetTag())) << "the last one";

  const RefDefPair a{1}, b{2}, c{3}, d{4};
  // Each pair on the right takes away one match at most: one b of two stays, and d, which has no
  // match, changes nothing. The rest comes back in order, whatever the order it was given in.
  EXPECT_EQ((std::vector{a, b, c}), SubtractRefDefPairs({c, b, b, a}, {d, b}));
}
