/*
 * Finds groups of holes that mirror one another about given planes and makes the relations that
 * keep them so. Find puts the planes into the options of the interaction, starts the finder afresh
 * and lets it go from the seeds to their images. What it returns has the groups and, for each
 * plane, the pairs of groups that it links, and MirrorRelations turns this into relations. The
 * last test comes to the same relations from a selection. Options and finder belong to the
 * interaction, so what one call sets holds for the next.
 */
#include <gtest/gtest.h>

#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/MirrorRelations.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/RedundantCondition.h"
#include "relations/redundancy/RedundantDataManager.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// Four equal holes in a plate, and walls amid them that can be declared as symmetry planes.
class ConnectedSymmetries : public testing::Test {
 protected:
  using Groups = std::vector<GeometricFinder::Pairs>;

  // Looks on the wall of a hole of radius 5, half way down: Hole(20, 10) is the face at (15, 10,
  // 10).
  RefDefPair Hole(double x, double y) const { return {FaceAt(plate_, {x - 5, y, 10}), nullptr}; }

  GeometricFinder::SymmetricGroups Find(const std::vector<Reference*>& planes, const GeometricFinder::Pairs& seeds) {
    GeometricFindOptions& options = *interaction_->GetGeometricFindOptions();
    options.SetSymmetryPlanes(planes);
    options.SetFindLevel(QOR::GeometricFindRelationshipTypeSymmetric, QOR::GeometricFindGeometryTypeCylinder,
                         QOR::GeometricFindLevelAll);
    RelationshipFinder& finder = interaction_->GetRelationshipFinder();
    // Results of an earlier search are dropped before the finder takes the new options.
    finder.ClearFoundRelationships();
    finder.Initialise(options);
    return finder.GetGeometricFinder()->FindConnectedSymmetricGroups(seeds);
  }

  const LiveInteraction interaction_;
  // The holes lie evenly about x 50 and y 30. The pocket is centred at (55, 35) and 10 by 10 wide,
  // so two of its walls lie in just these planes.
  const int plate_ =
      MakePlate({.holes = {{20, 10, 5}, {20, 50, 5}, {80, 10, 5}, {80, 50, 5}}, .pockets = {{55, 35, 10, 10, 5}}});
  Reference* const across_ = Reference::Create(interaction_, FaceAt(plate_, {50, 35, 18}), nullptr);
  Reference* const along_ = Reference::Create(interaction_, FaceAt(plate_, {55, 30, 18}), nullptr);
};

}  // namespace

TEST_F(ConnectedSymmetries, LeadFromTheSeedsToTheirImages) {
  const GeometricFinder::Pairs left{Hole(20, 10), Hole(20, 50)}, right{Hole(80, 10), Hole(80, 50)};
  const auto found = Find({across_}, left);
  EXPECT_EQ((Groups{left, right}), found.groups);
  ASSERT_EQ(1u, found.links.size());
  EXPECT_EQ(across_->GetRefDefPair(), found.links.begin()->first);
  // The numbers are places in groups: group 0, the seeds, is linked with group 1, their images.
  EXPECT_EQ((std::vector<std::pair<int, int>>{{0, 1}}), found.links.begin()->second);
}

TEST_F(ConnectedSymmetries, LeadOnAboutFurtherPlanes) {
  const auto found = Find({across_, along_}, {Hole(20, 10)});
  // One seed has an image about each plane, and those lead on to the hole diagonally across. That
  // makes four groups of one hole, with one entry in links for each plane.
  EXPECT_EQ(4u, found.groups.size());
  EXPECT_EQ(2u, found.links.size());
  EXPECT_TRUE(Find({}, {Hole(20, 10)}).links.empty()) << "no planes";
}

// One rigid relation for each group, and two symmetric ones for each link.
TEST_F(ConnectedSymmetries, AreHeldByRelations) {
  // One plane links two groups once, which gives 2 rigid and 2 symmetric relations. With two
  // planes there are four groups, and each plane links two pairs of them: 4 rigid, and 4 links
  // with 2 each make 8.
  const struct {
    const char* what;
    std::vector<Reference*> planes;
    GeometricFinder::Pairs seeds;
    std::size_t rigid, symmetric;
  } cases[] = {
      {"one plane", {across_}, {Hole(20, 10), Hole(20, 50)}, 2, 2},
      {"two planes", {across_, along_}, {Hole(20, 10)}, 4, 8},
  };
  for (const auto& c : cases) {
    const auto found = Find(c.planes, c.seeds);
    GeometricFinder& finder = *interaction_->GetRelationshipFinder().GetGeometricFinder();
    const auto made = MirrorRelations(finder, found).CreateMirrorRelations();
    EXPECT_EQ(QOR::ResultTypeSuccess, made.result) << c.what;
    std::size_t rigid = 0, symmetric = 0;
    for (Object* const object : made.objects) {
      auto& relation = dynamic_cast<Relation&>(*object);
      bool isSatisfied = false;
      // A relation that cannot tell whether it is satisfied passes. Only one that says no fails.
      EXPECT_TRUE(!relation.IsSatisfied(isSatisfied) || isSatisfied) << c.what;
      rigid += relation.IsRigidRelationForGeometricMirror();
      symmetric += relation.IsSymmetricRelationBetweenRigidRelations();
    }
    EXPECT_EQ(c.rigid, rigid) << c.what;
    EXPECT_EQ(c.symmetric, symmetric) << c.what;
    // A second run over the same groups finds the relations in place and makes none.
    EXPECT_TRUE(MirrorRelations(finder, found).CreateMirrorRelations().objects.empty()) << "they are there";
    // Without this the next case would meet the relations of this one and make fewer.
    interaction_->GetNonPersistentObjectManager().Clear(true);
  }
}

// What is selected together has images that move as one too. All of them are found at once.
TEST_F(ConnectedSymmetries, AreFoundOfASelection) {
  const RefDefPair first = Hole(20, 10), second = Hole(20, 50), image = Hole(80, 10);
  interaction_->GetGeometricFindOptions()->SetFindGeometricMirrorsMode(QOR::FindGeometricMirrorsModeRelationshipBased);
  // Called only for what it sets up, the plane and the finder. There are no seeds, and the result
  // is not used.
  Find({across_}, {});
  RelationshipFinder& finder = interaction_->GetRelationshipFinder();
  RedundantDataManager& redundancy = finder.GetRedundantDataManager();
  // Stands for the selection: both holes on the left move as one.
  redundancy.AddRedundantCondition(std::make_unique<RedundantCondition>(RedundantConditionType::RigidSelection,
                                                                        GeometricFinder::Pairs{first, second}));
  // Asked for one image only, the finder makes the relations for both groups at once: 2 rigid and
  // 2 symmetric, as for one plane above.
  EXPECT_EQ(4u, finder.FindRelationshipBasedGeometricMirrors(image, true).objects.size());
  // A member of either group now gives success with no new objects.
  for (const RefDefPair& pair : {first, second, image}) {
    const auto [objects, result] = finder.FindRelationshipBasedGeometricMirrors(pair, true);
    EXPECT_EQ(QOR::ResultTypeSuccess, result);
    EXPECT_TRUE(objects.empty()) << "made already";
    const RedundantCondition* const mirrored =
        redundancy.GetFirstRedundantConditionOfTypeForRefDefPair(pair, RedundantConditionType::MirrorRigidGroups);
    ASSERT_TRUE(mirrored);
    // The condition that marks the mirrored groups answers for relationships of the same axis but
    // not for symmetric ones.
    EXPECT_FALSE(mirrored->IsValidForRelationshipType(QOR::GeometricFindRelationshipTypeSymmetric));
    EXPECT_TRUE(mirrored->IsValidForRelationshipType(QOR::GeometricFindRelationshipTypeSameAxis));
  }
}
