/*
 * Checks how conditions that tie faces together thin out the members of a found relationship. The
 * fixture names the faces of a block by number, hands conditions to the manager, then creates a
 * relationship and lets the manager update it, and turns the resulting groups back into numbers.
 * Conditions have to be added before the relationship is updated, since that is when they are
 * applied. Other tests look at the subsets in a condition and at conditions that follow from
 * others.
 */
#include "relations/redundancy/RedundantCondition.h"

#include <gtest/gtest.h>

#include "relations/finder/FoundRelationship.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/finder/RelationshipTypes.h"
#include "relations/redundancy/RedundantDataManager.h"
#include "support/Interaction.h"

namespace VOVERAD019 {
namespace {

using Type = RedundantConditionType;
using Subsets = RedundantCondition::Subsets;
using Groups = std::vector<std::vector<int>>;

// Relationships between the faces of a block, which are named by their numbers.
class RedundantConditionTest : public testing::Test {
 protected:
  RefDefPair Face(int number) const { return {faces_.at(number), nullptr}; }

  // Each inner list is one subset, and preferred is an index into these lists.
  void Tie(Type type, const Groups& subsets, int preferred = RedundantCondition::kNone) {
    Subsets pairs;
    for (const std::vector<int>& subset : subsets) {
      pairs.emplace_back();
      for (const int face : subset) pairs.back().push_back(Face(face));
    }
    auto condition = std::make_unique<RedundantCondition>(type, pairs, preferred);
    // Has to come before the move, which leaves condition null.
    condition->SetValidForAllTypes();
    manager_.AddRedundantCondition(std::move(condition));
  }

  // Takes the faces 0 to count - 1 as members, in this order. The caller owns the result, which
  // already carries its redundant groups.
  std::unique_ptr<FoundRelationship> Relate(FoundRelationship::Type type, int count) {
    FoundRelationship::Members members;
    for (int i = 0; i < count; ++i) members.emplace_back(Face(i));
    auto relationship = FoundRelationship::Create(type, members);
    manager_.UpdateRedundantDataForFoundRelationship(*relationship);
    return relationship;
  }

  // The first of each group stands for the others.
  Groups GetGroups(const FoundRelationship& relationship) const {
    Groups groups;
    for (const auto& group : relationship.GetRedundantGroups()) {
      groups.emplace_back();
      for (const FoundRelationshipMember& member : group->members) {
        // A face that is not of the block would get the number faces_.size(), which no expected
        // group contains.
        const auto face = std::ranges::find(faces_, member.GetMemberData()->entity);
        groups.back().push_back(static_cast<int>(face - faces_.begin()));
      }
    }
    return groups;
  }

  const LiveInteraction interaction_;
  // The numbers are places in this list. The manager belongs to the interaction's finder, so
  // interaction_ has to be declared first.
  const std::vector<int> faces_ = QORBody::FromTag(MakeBlock()).GetOwnFaces();
  RedundantDataManager& manager_ = interaction_->GetRelationshipFinder().GetRedundantDataManager();
};

TEST_F(RedundantConditionTest, HoldsEachEntityOnce) {
  // Face 1 stays in the first subset that has it. The second becomes empty and is dropped, and the
  // third keeps face 2. The preferred index 1 then means {2}, as it counts the subsets that are
  // left.
  RedundantCondition condition(Type::Pattern, Subsets{{Face(0), Face(1)}, {Face(1)}, {Face(1), Face(2)}}, 1);
  EXPECT_EQ((Subsets{{Face(0), Face(1)}, {Face(2)}}), condition.GetRefDefPairSubsets());
  EXPECT_TRUE(condition.IsRefDefPairInPreferredSubset(Face(2)));
  // Nothing is added for an entity that is already held. With faces 0 and 3 just the new one gets
  // a subset, at index 2 after the two there are, and one new entity is enough for true.
  EXPECT_FALSE(condition.AddSingleRefDefPairSubsets({Face(0)}));
  EXPECT_TRUE(condition.AddSingleRefDefPairSubsets({Face(0), Face(3)}));
  EXPECT_EQ(2, condition.GetSubsetOfRefDefPair(Face(3)));
}

TEST_F(RedundantConditionTest, GroupsMembersOfDifferentSubsets) {
  const struct {
    const char* what;
    Type type;
    // One entry per condition, each a list of subsets. Faces in one subset are not grouped with
    // each other, but faces of different subsets are. In the chain the last condition joins 1 and
    // 2 and so merges the pairs before it.
    std::vector<Groups> conditions;
    int preferred;
    FoundRelationship::Type relationship;
    Groups expected;
  } cases[] = {
      {"one subset", Type::RigidInstance, {{{0, 1}}}, -1, kSamePlane, {}},
      {"two subsets", Type::RigidInstance, {{{0}, {1}}}, -1, kSamePlane, {{0, 1}}},
      {"the preferred one stands for both", Type::RigidInstance, {{{0}, {1}}}, 1, kSamePlane, {{1, 0}}},
      {"a chain", Type::RigidInstance, {{{0}, {1}}, {{2}, {3}}, {{1}, {2}}}, -1, kSamePlane, {{0, 1, 2, 3}}},
      {"copies of a pattern hide no other", Type::Pattern, {{{0}, {1}}}, -1, kSamePlane, {}},
      {"a pattern that has them all", Type::Pattern, {{{0}, {1}, {2}, {3}}}, -1, kSamePlane, {{0, 1, 2, 3}}},
      {"a pattern, and no class", Type::Pattern, {{{0}, {1}}}, -1, kPerpendicular, {{0, 1}}},
  };
  for (const auto& c : cases) {
    // The manager outlives a row, so ties left from the one before would change the groups.
    manager_.Clear();
    for (const Groups& subsets : c.conditions) Tie(c.type, subsets, c.preferred);
    EXPECT_EQ(c.expected, GetGroups(*Relate(c.relationship, 4))) << c.what;
  }
}

TEST_F(RedundantConditionTest, SparesAnOffsetWhoseDistanceChanges) {
  // Not made by Tie, because it needs the relationship type and the mark of a distance relation.
  // Its two subsets would otherwise be reason to group the faces.
  auto condition = std::make_unique<RedundantCondition>(Type::RelationToChange, kOffset, Subsets{{Face(0)}, {Face(1)}});
  condition->SetFromDistanceRelation();
  manager_.AddRedundantCondition(std::move(condition));
  const auto offset = Relate(kOffset, 2);
  EXPECT_TRUE(offset->GetRedundantGroups().empty());
  EXPECT_FALSE(offset->IsOffsetValueConstrained());
}

// What is tied to one of two perpendicular faces is perpendicular to what is tied to the other one.
TEST_F(RedundantConditionTest, ImpliesTheSameBetweenWhatIsTied) {
  Tie(Type::CoincidentControlFaces, {{0}, {2}});
  Tie(Type::CoincidentControlFaces, {{1}, {3}});
  // The result is dropped at once; what is checked is the condition that the update leaves in the
  // manager. Since 0 is tied to 2 and 1 to 3, the right angle between 0 and 1 also holds between 2
  // and 3.
  Relate(kPerpendicular, 2);
  const RedundantCondition* const implied =
      manager_.GetFirstRedundantConditionOfTypeForRefDefPair(Face(2), Type::BetweenGroups);
  ASSERT_TRUE(implied);
  EXPECT_EQ((Subsets{{Face(2)}, {Face(3)}}), implied->GetRefDefPairSubsets());
  // It holds for the kind of relationship it follows from, not for another such as lying in one
  // plane.
  EXPECT_FALSE(implied->IsValidForRelationshipType(kSamePlane));
  EXPECT_TRUE(manager_.GetRedundantConditionsOfTypeForRefDefPair(Face(0), Type::BetweenGroups).empty());
}

}  // namespace
}  // namespace VOVERAD019
