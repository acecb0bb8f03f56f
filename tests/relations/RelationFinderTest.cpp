#include "relations/RelationFinder.h"

#include <gtest/gtest.h>

#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/RelationFinderInputData.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// Searches a body from selected faces.
class FindingRelations : public testing::Test {
 protected:
  using FaceSet = std::set<int>;

  void Select(int face) {
    interaction_->GetSelectionManager().AddSelectedReference(Reference::Create(interaction_, face, nullptr));
  }
  // Between all kinds of geometry.
  void LookFor(QOR::FindRelationType type, int level) {
    for (int i = 0; i < QOR::FindGeometryTypeMax * QOR::FindGeometryTypeMax; ++i) {
      interaction_->GetGeometricFindOptions()->SetRelationGeometryOption(
          type, QOR::FindGeometryType(i / QOR::FindGeometryTypeMax),
          QOR::FindGeometryType(i % QOR::FindGeometryTypeMax), level);
    }
  }
  QOR::ResultType Find() {
    RelationFinderInputData vary(interaction_), environment(interaction_);
    return interaction_->RunRelationFinder(vary, environment);
  }
  // What is joined at each level.
  std::map<int, std::set<FaceSet>> GetFound() {
    std::map<int, std::set<FaceSet>> found;
    for (const auto& [relation, level] : finder_.GetFoundRelations()) {
      FaceSet faces;
      for (const ReferenceBase* const reference : relation->GetReferences()) faces.insert(reference->GetEntityTag());
      found[level].insert(faces);
    }
    return found;
  }

  const LiveInteraction interaction_;
  RelationFinder& finder_ = interaction_->GetRelationFinder();
};

using Found = std::map<int, std::set<std::set<int>>>;

}  // namespace

TEST_F(FindingRelations, KeepsOneRelationBetweenCoplanarFaces) {
  const int block = MakeGroovedBlock();
  const int left = FaceAt(block, {20, 30, 20}), right = FaceAt(block, {80, 30, 20});
  Select(left);
  EXPECT_EQ(QOR::ResultTypeSuccess, Find());
  EXPECT_TRUE(interaction_->GetRelations().empty()) << "nothing is wanted";

  LookFor(QOR::FindRelationTypeCoPlanar, 1);
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  EXPECT_EQ((Found{{1, {{left, right}}}}), GetFound());
  Relation* const relation = interaction_->GetRelations().at(0);
  EXPECT_EQ(QOR::RelationTypeCoPlanar, relation->GetRelationType());

  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  EXPECT_EQ(std::vector<Relation*>{relation}, interaction_->GetRelations()) << "it is found again";
  EXPECT_TRUE(finder_.IsFoundRelation(relation));
  finder_.Clear(true);
  EXPECT_TRUE(interaction_->GetRelations().empty());
}
