#include "relations/MostNormal.h"

#include <gtest/gtest.h>

#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "support/Interaction.h"

namespace VOVERAD019 {
namespace {

// The distance between two corners of a block, along one of its edges or across.
class MostNormalTest : public testing::Test {
 protected:
  Relation* MakeDistance(Reference* direction) {
    QOR::ResultType result{};
    return Relation::Create(interaction_, QOR::RelationTypeDirectedDistance, {corners_[0], corners_[1], direction},
                            &result);
  }
  Reference* Refer(int entity) { return Reference::Create(interaction_, entity, nullptr); }

  const LiveInteraction interaction_;
  const int block_ = MakeBlock();
  Reference* const corners_[2] = {Refer(VertexAt(block_, {0, 0, 0})), Refer(VertexAt(block_, {100, 60, 20}))};
};

TEST_F(MostNormalTest, IsTheFaceAcrossTheDirection) {
  const Relation* const height = MakeDistance(Refer(EdgeAt(block_, {0, 0, 10})));
  ASSERT_TRUE(height);
  const auto ends = MostNormal::GetMostNormalFaces(height);
  ASSERT_TRUE(ends);
  EXPECT_EQ(corners_[0]->GetRefDefPair(), ends->first.end);
  EXPECT_EQ(FaceAt(block_, {50, 30, 0}), ends->first.face.entity);
  EXPECT_EQ(TopFace(block_), ends->second.face.entity);
}

TEST_F(MostNormalTest, IsWhatTheHostSaysOfAnEnd) {
  Relation* const height = MakeDistance(Refer(EdgeAt(block_, {0, 0, 10})));
  ASSERT_TRUE(height);
  Reference* const side = Refer(FaceAt(block_, {0, 30, 10}));
  Reference* const front = Refer(FaceAt(block_, {50, 0, 10}));
  Relation::EndData data;
  data.supports = {{side, QOR::RelationEndBehaviourTypeMoving}};
  height->SetEndData(corners_[0], data);
  EXPECT_EQ(side->GetRefDefPair(), MostNormal::GetMostNormalFace(height, corners_[0], height->GetReference(2)));
  data.supports.emplace_back(front, QOR::RelationEndBehaviourTypeFixed);
  height->SetEndData(corners_[0], data);
  EXPECT_FALSE(MostNormal::GetMostNormalFaces(height)) << "two of them";
}

}  // namespace
}  // namespace VOVERAD019
