#include "relations/Relation.h"

#include <gtest/gtest.h>

#include "host/Result.h"
#include "interaction/Reference.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// On a block; relations that carry no value need no solver.
class Relations : public testing::Test {
 protected:
  Reference* ReferTo(int entity) { return Reference::Create(interaction_, entity, nullptr); }

  const LiveInteraction interaction_;
  const int block_ = MakeBlock();
  Reference* const top_ = ReferTo(FaceAt(block_, {50, 30, 20}));
  Reference* const bottom_ = ReferTo(FaceAt(block_, {50, 30, 0}));
  Reference* const side_ = ReferTo(FaceAt(block_, {100, 30, 10}));
};

}  // namespace

TEST_F(Relations, AreMadeOfReferencesThatGoTogether) {
  const struct {
    const char* what;
    QOR::RelationType type;
    Relation::References references;
    QOR::ResultType expected;
  } cases[] = {
      {"one too few", QOR::RelationTypeParallel, {top_}, QOR::ResultTypeConflict},
      {"one too many", QOR::RelationTypeParallel, {top_, bottom_, side_}, QOR::ResultTypeConflict},
      {"the same twice", QOR::RelationTypeParallel, {top_, top_}, QOR::ResultTypeConflict},
      {"none there", QOR::RelationTypeRigid, {top_, nullptr}, QOR::ResultTypeConflict},
      {"no such type", QOR::RelationType(27), {top_, bottom_}, QOR::ResultTypeConflict},
      {"two faces", QOR::RelationTypeParallel, {top_, bottom_}, QOR::ResultTypeSuccess},
      {"as many as there are", QOR::RelationTypeRigid, {top_, bottom_, side_}, QOR::ResultTypeSuccess},
  };
  std::size_t count = 0;
  for (const auto& c : cases) {
    QOR::ResultType result = QOR::ResultTypeFailed;
    const bool isMade = Relation::Create(interaction_, c.type, c.references, result);
    EXPECT_EQ(c.expected, result) << c.what;
    EXPECT_EQ(c.expected == QOR::ResultTypeSuccess, isMade) << c.what;
    EXPECT_EQ(count += isMade, interaction_->GetRelations().size()) << c.what;
  }
}
