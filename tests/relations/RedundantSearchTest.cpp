/*
 * Checks which conditions the manager finds when it searches from one entity. Each test sets up a
 * source of ties, such as relations, a pattern, a profile or a bent plate, then searches for one
 * type of condition and looks at its subsets. Conditions stay in the manager between searches, so
 * a later search may return or extend an earlier one, and comparing pointers shows that it is the
 * same.
 */
#include <gtest/gtest.h>

#include "adaptors/BentPlate.h"
#include "features/patterns/RectangularPattern.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/RedundantCondition.h"
#include "relations/redundancy/RedundantDataManager.h"
#include "sheetmetal/Profile.h"
#include "support/Interaction.h"

namespace VOVERAD019 {
namespace {

using Type = RedundantConditionType;
using Subsets = RedundantCondition::Subsets;

// What ties an entity to others, searched as a find does.
class RedundantSearchTest : public testing::Test {
 protected:
  // The finder gets the interaction's options before a test can search.
  RedundantSearchTest() { interaction_->GetRelationshipFinder().Initialise(*interaction_->GetGeometricFindOptions()); }

  Reference* Refer(int entity) { return Reference::Create(interaction_, entity, nullptr); }
  void Relate(QOR::RelationType type, const std::vector<int>& faces) {
    Relation::References references;
    for (const int face : faces) references.push_back(Refer(face));
    QOR::ResultType result{};
    // A fatal assertion needs a function that returns void, and it leaves this function, not the
    // test.
    ASSERT_TRUE(Relation::Create(interaction_, type, references, &result)) << result;
  }

  // The only condition; null unless there is one.
  const RedundantCondition* Search(int entity, Type type) {
    // The search fills the manager, and the lookup after it reads what is there. Null stands for
    // no condition and also for several.
    manager_.SearchRedundantConditionsOfType({entity, nullptr}, type);
    const auto found = manager_.GetRedundantConditionsOfTypeForRefDefPair({entity, nullptr}, type);
    return found.size() == 1 ? found.front() : nullptr;
  }
  // Puts every entity in a subset of its own, as entities tied to each other are expected to be.
  static Subsets Singles(const std::vector<int>& entities) {
    Subsets subsets;
    for (const int entity : entities) subsets.push_back({{entity, nullptr}});
    return subsets;
  }

  const LiveInteraction interaction_;
  RedundantDataManager& manager_ = interaction_->GetRelationshipFinder().GetRedundantDataManager();
};

TEST_F(RedundantSearchTest, GathersWhatIsFixedAsItIsAskedFor) {
  const int block = MakeBlock();
  const int top = TopFace(block), side = FaceAt(block, {0, 30, 10}), bottom = FaceAt(block, {50, 30, 0});
  Relate(QOR::RelationTypeFixed, {top});
  Relate(QOR::RelationTypeFixed, {side});
  const RedundantCondition* const fixed = Search(top, Type::Fixed);
  ASSERT_TRUE(fixed);
  EXPECT_EQ(Singles({top}), fixed->GetRefDefPairSubsets());
  // The second search adds the side to the condition made for the top and returns that same
  // object, so the pointer held from before now shows both.
  EXPECT_EQ(fixed, Search(side, Type::Fixed));
  EXPECT_EQ(Singles({top, side}), fixed->GetRefDefPairSubsets());
  EXPECT_FALSE(Search(bottom, Type::Fixed));
  EXPECT_FALSE(Search(top, Type::FixedAxis));
}

TEST_F(RedundantSearchTest, FollowsRigidRelations) {
  const int block = MakeBlock();
  const int faces[] = {TopFace(block), FaceAt(block, {0, 30, 10}), FaceAt(block, {50, 0, 10}),
                       FaceAt(block, {50, 30, 0})};
  Relate(QOR::RelationTypeRigid, {faces[0], faces[1]});
  Relate(QOR::RelationTypeRigid, {faces[1], faces[2]});
  // The first and third face share no relation; they are tied through the second, which gives
  // three subsets. The bottom is in no relation and finds nothing.
  const RedundantCondition* const rigid = Search(faces[0], Type::RigidRelation);
  ASSERT_TRUE(rigid);
  EXPECT_EQ(3u, rigid->GetRefDefPairSubsets().size());
  EXPECT_EQ(rigid, Search(faces[2], Type::RigidRelation)) << "found with the first one";
  EXPECT_FALSE(Search(faces[3], Type::RigidRelation));
}

TEST_F(RedundantSearchTest, LetsTheMostCompleteCopyOfAPatternRepresentTheOthers) {
  // The bosses are 10 wide and 10 high on a plate 20 thick. So a top is at height 30, and a side
  // is 5 before the centre, at height 25.
  const int plate = MakePlate({.bosses = {{20, 30, 10, 10, 10}, {50, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
  const auto top = [plate](double x) { return FaceAt(plate, {x, 30, 30}); };
  const auto side = [plate](double x) { return FaceAt(plate, {x - 5, 30, 25}); };
  Reference* const along = Refer(FaceAt(plate, {0, 30, 10}));
  Reference* const across = Refer(FaceAt(plate, {50, 0, 10}));
  // Three copies along x, 30 apart, starting at the boss at 20, which lands on the bosses at 50
  // and 80. The one row across needs no spacing.
  RectangularPattern* const pattern =
      RectangularPattern::Create(interaction_, {Refer(top(20)), Refer(side(20))}, 3, 1, 30, 0, along, across);
  ASSERT_TRUE(pattern);
  // The copy in the middle has no top. Null keeps its place, so that the side still matches the
  // side of the first copy.
  pattern->SetOccurrence({nullptr, Refer(side(50))}, 1, 0);
  pattern->SetOccurrence({Refer(top(80)), Refer(side(80))}, 2, 0);
  const RedundantCondition* const copies = Search(top(80), Type::Pattern);
  ASSERT_TRUE(copies);
  // The search starts from the third copy, but the first one stands for the others; its subset has
  // both the top and the side.
  EXPECT_EQ(0, copies->GetPreferredSubsetID());
  EXPECT_EQ(2u, copies->GetRefDefPairSubsets().front().size());
  EXPECT_EQ(4u, copies->GetRefDefPairSubsets().size());
  // The third copy is complete and answers with itself. The middle one lacks its top, so for its
  // side the first copy is told.
  EXPECT_EQ(2, pattern->GetMostCompleteOccurrence(top(80)));
  EXPECT_EQ(0, pattern->GetMostCompleteOccurrence(side(50)));
}

TEST_F(RedundantSearchTest, TiesTheLinesOfAProfileToItsPlane) {
  const std::vector<Vec3> line = {{0, 0, 5}, {10, 0, 5}}, corner = {{0, 20, 5}, {10, 20, 5}, {10, 30, 5}};
  const int wires[] = {MakeWire(line, false), MakeWire(corner, false)};
  for (const int wire : wires) {
    QOR::ResultType result{};
    ASSERT_TRUE(Profile::Create(interaction_, {QORBody::FromTag(wire)}, {0, 0, 5}, {0, 0, 1}, {1, 0, 0}, &result));
  }
  // A profile with a single line has nothing to tie it to, although the other profile lies in the
  // same plane.
  EXPECT_FALSE(Search(EdgeAt(wires[0], {5, 0, 5}), Type::CoplanarProfileLines));
  const RedundantCondition* const lines = Search(EdgeAt(wires[1], {5, 20, 5}), Type::CoplanarProfileLines);
  ASSERT_TRUE(lines);
  // Just the two lines of the corner: lines are tied within their own profile.
  EXPECT_EQ(2u, lines->GetRefDefPairSubsets().size());
  ASSERT_TRUE(lines->GetConditionGeometry());
  // The condition carries the plane of the profile, which was created at height 5.
  EXPECT_EQ(5, lines->GetConditionGeometry()->GetPosition().z);
}

// Bases are built in the order listed, so the interaction and the initialised finder exist before
// BentPlate sets up its faces.
class RedundantPlateSearchTest : public RedundantSearchTest, protected BentPlate {};

// Its layers are offsets of each other; that is told once.
TEST_F(RedundantPlateSearchTest, TiesLayersAndBorder) {
  // Makes the end face a border of the level, which is what the first search below finds from the
  // inner side.
  KYMUtils::AddPlateBorderFaces(kVersion, level_, {end_});
  const RedundantCondition* const border = Search(levelInner_, Type::PlateBorderFaces);
  const RedundantCondition* const layers = Search(levelOuter_, Type::PlateLayerFaces);
  ASSERT_TRUE(border && layers);
  EXPECT_EQ(2u, border->GetRefDefPairSubsets().size());
  EXPECT_TRUE(border->IsRefDefPairInRedundantCondition({end_, nullptr}));
  EXPECT_EQ(Singles({levelInner_, levelOuter_}), layers->GetRefDefPairSubsets());
  EXPECT_FALSE(Search(levelInner_, Type::OffsetFaces));
}

}  // namespace
}  // namespace VOVERAD019
