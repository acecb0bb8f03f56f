/*
 * Takes dimensions between two corners of a block through their life: which ends are valid, when
 * two dimensions are equal, what happens when a reference goes, and how they are written, read and
 * reported. The fixture makes two vertex references and wraps them as the two ends that the tests
 * combine. Undo is tested by setting a mark, destroying things and rolling back, after which the
 * same pointers are used again. The file test hands its text from a writer to a reader and then
 * asks for the copy's definition by tag, as a host would.
 */
#include "relations/Dimension.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Geometry.h"
#include "host/Result.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "relations/ReferenceAnalyser.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// Between corners of a block. The value is left out: the solver measures it.
class Dimensions : public testing::Test {
 protected:
  // Takes whatever ends it is given, even a single one: validity is asked of ReferenceAnalyser and
  // is not needed here. The dimension is registered before it is handed out, and the tests end it
  // with Destroy, not delete.
  Dimension* Make(const std::vector<DimensionEndDef>& ends) {
    const Dimension::Plane plane = {{0, 0, 20}, GetXAxisDir(), GetYAxisDir()};
    auto* const dimension = new Dimension(interaction_, QOR::DimensionTypeVerticalDistance, ends, plane);
    dimension->RegisterWithInteraction();
    return dimension;
  }
  Reference* ReferTo(int entity) { return Reference::Create(interaction_, entity, nullptr); }

  const LiveInteraction interaction_;
  const int block_ = MakeBlock();
  // The references come before the ends below, which copy these pointers when they are
  // initialised.
  Reference* const near_ = ReferTo(VertexAt(block_, {0, 0, 20}));
  Reference* const far_ = ReferTo(VertexAt(block_, {100, 60, 20}));
  const DimensionEndDef from_ = {.definingRefs = {near_}};
  const DimensionEndDef to_ = {.definingRefs = {far_}};
};

}  // namespace

TEST_F(Dimensions, LieBetweenTwoPoints) {
  Reference* const top = ReferTo(FaceAt(block_, {50, 30, 20}));
  const struct {
    const char* what;
    std::vector<DimensionEndDef> ends;
    bool isValid;
  } cases[] = {
      {"two points", {from_, to_}, true},
      {"one end", {from_}, false},
      {"a third end", {from_, to_, from_}, false},
      {"an end without a reference", {from_, {}}, false},
      {"an end with two", {from_, {.definingRefs = {near_, far_}}}, false},
      {"a face", {from_, {.definingRefs = {top}}}, false},
  };
  for (const auto& c : cases) {
    // Set afresh for each case, so that a conflict has to be reported by the call itself and
    // cannot be left over from the case before.
    QOR::ResultType result{};
    EXPECT_EQ(c.isValid, ReferenceAnalyser::WouldDimensionEndCombinationBeValid(QOR::DimensionTypeHorizontalDistance,
                                                                                c.ends, result))
        << c.what;
    EXPECT_EQ(c.isValid ? QOR::ResultTypeSuccess : QOR::ResultTypeConflict, result) << c.what;
  }
}

TEST_F(Dimensions, AreEqualWhateverTheOrderOfTheirEnds) {
  Dimension* const dimension = Make({from_, to_});
  // Zero means equal. Swapping the ends keeps it at zero, whereas leaving one out does not.
  EXPECT_EQ(0, dimension->Compare(Make({to_, from_}), TaggedEntity::CompareTypeOnly));
  EXPECT_NE(0, dimension->Compare(Make({from_}), TaggedEntity::CompareTypeOnly));
}

TEST_F(Dimensions, LoseAReferenceAndGetItBack) {
  Dimension* const dimension = Make({from_, to_});
  const int mark = interaction_->CreateMark();
  near_->Destroy();
  // The end that lost its reference stays as an empty one, so the other end keeps its index 1.
  EXPECT_TRUE(dimension->GetDimensionEnds()[0].definingRefs.empty());
  EXPECT_EQ(std::vector<ReferenceBase*>{far_}, dimension->GetDimensionEnds()[1].definingRefs);
  dimension->Destroy();
  // Destroying the dimension must also let go of the reference that was still there, or its count
  // of users would stay above zero.
  EXPECT_EQ(0, far_->GetObjectCount());

  // One roll takes back both destructions, of the reference and of the dimension, as the mark was
  // set before either.
  ASSERT_TRUE(interaction_->RollToMark(mark));
  EXPECT_EQ((std::vector{from_, to_}), dimension->GetDimensionEnds());
  EXPECT_EQ(1, near_->GetObjectCount());
}

TEST_F(Dimensions, ComeBackFromAFileAndAreToldToTheHost) {
  Dimension* const dimension = Make({from_, to_});
  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(dimension->DoIO(writer));
  std::string text;
  writer.GetCurrentElementText(text);
  const auto read = [this](const std::string& content) {
    // The element name must be the one the writer was given, or the reader would not find its way
    // into the text.
    SnapshotXMLIO reader("R", false, false);
    EXPECT_TRUE(reader.LoadNodeFromString(content.c_str(), "R") && reader.BeginElement("R"));
    return Dimension::CreateFromXML(interaction_, reader);
  };
  // The original and its references still exist, so the ids in the text lead to the same
  // references; the tag of the far one is compared below.
  const Dimension* const copy = read(text);
  ASSERT_NE(nullptr, copy);

  QOR::EntryHandle handle;
  handle.interactionTag = interaction_->GetTag();
  QOR::DimensionDefinition definition;
  QOR::ResultType result{};
  Implementation::DimensionGetDefinition(handle, copy->GetTag(), definition, result);
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
  EXPECT_EQ(QOR::DimensionTypeVerticalDistance, definition.dimensionType);
  ASSERT_EQ(2, definition.dimensionEnds.GetSize());
  EXPECT_EQ(QOR::Array<int>{far_->GetTag()}, definition.dimensionEnds[1].references);
  EXPECT_EQ(20, definition.dimensionPlane.planePosition.z);
  EXPECT_EQ(1, definition.dimensionPlane.verticalDirection.y);

  // A reference that nobody has.
  const std::string id = "\"id" + std::to_string(far_->GetId()) + "\"";
  // The text is changed in place, so this has to come after the good copy was read. A reference
  // that cannot be found makes the whole reading fail with null, not a dimension with an empty
  // end.
  EXPECT_EQ(nullptr, read(text.replace(text.find(id), id.size(), "\"id999\"")));
}
