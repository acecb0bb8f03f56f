/*
 * Checks what the manager derives from mirrors about parts that must move together, and which of
 * it is told only once. Most tests use a lasting mirror, set rigid groups on the interaction and
 * then ask a new manager from several seeds. The last one lets a configure operation make the
 * mirrors instead and expects the same kind of answers. Some queries remember what they have
 * reported, in the manager or in a set the caller passes, so the order of calls matters there.
 */
#include "features/patterns/MirrorManager.h"

#include <gtest/gtest.h>

#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/RelationshipFinder.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// A lasting mirror of two bores on each side. The host holds those of one side rigid.
class MirrorsOfConfigure : public testing::Test {
 protected:
  using Group = MirrorManager::ReferenceGroup;

  Reference* Refer(const Vec3& position) { return Reference::Create(interaction, FaceAt(plate, position), nullptr); }
  // Partners are matched by their place in the two lists: a with b, c with d. They are named
  // outright, so the plane can be the end face at x = 100 although the bores lie evenly about x =
  // 50.
  Mirror* MakeMirror() {
    QOR::ResultType result = QOR::ResultTypeFailed;
    return Mirror::Create(interaction, plane, {a, c}, {b, d}, result);
  }

  const LiveInteraction interaction;
  const int plate = MakePlate({.holes = {{20, 15, 5}, {80, 15, 5}, {20, 45, 5}, {80, 45, 5}}});
  Reference *const a = Refer({25, 15, 10}), *const b = Refer({85, 15, 10});
  Reference *const c = Refer({25, 45, 10}), *const d = Refer({85, 45, 10});
  Reference* const plane = Refer({100, 30, 10});
  // Declared last because members are initialised in order, and MakeMirror reads the four bores
  // and the plane.
  Mirror* const mirror = MakeMirror();
};

}  // namespace

TEST_F(MirrorsOfConfigure, MakeSymmetriesOfRigidGroups) {
  interaction->SetRigidObjectGroups(mirror, {{a, c}});
  MirrorManager manager(*interaction);
  // Each of the four seeds has to give the same symmetry, with its groups in the same order, even
  // b and d, which the host did not name.
  for (const Reference* const seed : {a, b, c, d}) {
    for (const auto& found :
         {manager.FindRigidGroupsAndSymmetriesForSolver(seed->GetRefDefPair()),
          manager.FindRigidMirrorsAndRigidGroupSymmetriesForBehaviourGraph(seed->GetRefDefPair())}) {
      EXPECT_TRUE(found.groups.empty() && found.mirrors.empty());
      ASSERT_EQ(1u, found.symmetries.size());
      EXPECT_EQ((std::pair{Group{a, c}, Group{b, d}}), found.symmetries.front().second);
      // One pair for each bore of a group: a with b and c with d.
      EXPECT_EQ(2u, manager.GetSymmetryPairsOfRigidSymmetry(found.symmetries.front()).size());
    }
  }
  // Only c is added for a. Its image b is tied to it by symmetry, not by rigidity.
  EXPECT_EQ(std::vector{c->GetRefDefPair()}, manager.AddMirrorRigidity(a->GetRefDefPair()));
  // d is in no group that was set; it counts because {b, d} is the image of {a, c}.
  EXPECT_TRUE(manager.RDPIsInRigidGroupImpliedByStructures(d->GetRefDefPair()));
  EXPECT_FALSE(manager.RDPIsInRigidGroupImpliedByStructures(plane->GetRefDefPair()));
}

// A group across the plane takes the whole mirror along.
TEST_F(MirrorsOfConfigure, AreRigidAsAWhole) {
  // a is on side 1 and d on side 2, and they are not partners either.
  interaction->SetRigidObjectGroups(mirror, {{a, d}});
  MirrorManager manager(*interaction);
  const auto found = manager.FindRigidMirrorsAndRigidGroupSymmetriesForBehaviourGraph(b->GetRefDefPair());
  EXPECT_EQ(std::vector{mirror}, found.mirrors);
  EXPECT_TRUE(found.symmetries.empty() && found.groups.empty());
  // The solver's query tells the same thing as one rigid group, where the query for the behaviour
  // graph names the mirror.
  EXPECT_EQ(1u, manager.FindRigidGroupsAndSymmetriesForSolver(b->GetRefDefPair()).groups.size());
}

TEST_F(MirrorsOfConfigure, TellOnceWhatIsKeptTogether) {
  interaction->SetRigidObjectGroups(mirror, {{a, c}});
  MirrorManager manager(*interaction);
  // Each call changes what the manager tells next, so these counts cannot be asked twice or in
  // another order.
  const auto count = [&manager](const Reference* reference) {
    return manager.GetNewRCDataToPreventFindingBetweenImpliedRigidGroups(reference->GetRefDefPair()).size();
  };
  // A braced list is evaluated from left to right. a tells {a, c}, which leaves nothing for c; b
  // then tells the image {b, d}, which leaves nothing for d.
  EXPECT_EQ((std::vector<std::size_t>{1, 0, 1, 0}), (std::vector{count(a), count(c), count(b), count(d)}));

  // Carried from one call to the next, so that a structure already told for one seed is not told
  // again for another.
  MirrorManager::Structures reported;
  const auto data = manager.GetRCDataFromStructures(a->GetRefDefPair(), reported);
  ASSERT_EQ(1u, data.made.size());
  // {a, c} counts as one subset, b and d as one each: 1 + 2 = 3.
  EXPECT_EQ(3u, data.made.front().subsets.size()) << "one side whole, the other one piece by piece";
  EXPECT_TRUE(manager.GetRCDataFromStructures(d->GetRefDefPair(), reported).made.empty());
}

TEST_F(MirrorsOfConfigure, TellImagesAndSides) {
  MirrorManager manager(*interaction);
  EXPECT_EQ(std::vector{b->GetEntityTag()}, manager.GetStructurePartnerTags(a->GetEntityTag()));
  EXPECT_TRUE(manager.AreOnSameSide(*plane, a->GetEntityTag(), c->GetEntityTag()));
  EXPECT_FALSE(manager.AreOnSameSide(*plane, a->GetEntityTag(), b->GetEntityTag()));
  EXPECT_EQ(1u, manager.FindMirrorSymmetries(a->GetRefDefPair()).size());
  // From a bore one symmetry comes back, from the plane two, as many as the mirror has pairs.
  EXPECT_EQ(2u, manager.FindMirrorSymmetriesForBehaviourGraph(plane->GetRefDefPair()).size());
}

// Mirrors that a find makes on the way say the same.
TEST(MirrorManager, FindsTheImagesOfWhatIsMoved) {
  const LiveInteraction interaction;
  const int plate =
      MakePlate({.holes = {{20, 10, 5}, {20, 50, 5}, {80, 10, 5}, {80, 50, 5}}, .pockets = {{55, 35, 10, 10, 5}}});
  const auto refer = [&](const Vec3& position) {
    return Reference::Create(interaction, FaceAt(plate, position), nullptr);
  };
  GeometricFindOptions& options = *interaction->GetGeometricFindOptions();
  options.SetSymmetryPlanes({refer({50, 35, 18})});
  options.SetFindGeometricMirrorsMode(QOR::FindGeometricMirrorsModeObjectBased);
  options.SetFindLevel(QOR::GeometricFindRelationshipTypeSymmetric, QOR::GeometricFindGeometryTypeCylinder,
                       QOR::GeometricFindLevelAll);
  // The planes and levels must be in place before the configure operation below, which does the
  // finding.
  interaction->GetRelationshipFinder().Initialise(options);
  Reference *const a = refer({15, 10, 10}), *const c = refer({15, 50, 10});
  // Only the bores at x = 20 are selected. Those at x = 80 come in as their images in the wall at
  // x = 50.
  for (Reference* const selected : {a, c}) interaction->GetSelectionManager().AddSelectedReference(selected);
  ASSERT_EQ(QOR::ResultTypeSuccess, interaction->OperationSetDragLinear(Vec::Origin(), {1, 0, 0}, Vec::Origin()));
  QOR::ResultType result{};
  ASSERT_TRUE(interaction->OperationConfigure(result));

  // Made after the configure operation, because the mirrors do not exist before it.
  MirrorManager manager(*interaction);
  // The bore at x = 80 has radius 5, so x = 75 is on its wall.
  EXPECT_EQ(std::vector{FaceAt(plate, {75, 10, 10})}, manager.GetStructurePartnerTags(a->GetEntityTag()));
  // No rigid group is set in this test; a and c were selected together for the drag.
  EXPECT_EQ(std::vector{c->GetRefDefPair()}, manager.AddMirrorRigidity(a->GetRefDefPair()));
  const auto found = manager.FindRigidGroupsAndSymmetriesForSolver(a->GetRefDefPair());
  ASSERT_EQ(1u, found.symmetries.size());
  EXPECT_EQ(2u, manager.GetSymmetryPairsOfRigidSymmetry(found.symmetries.front()).size());
  MirrorManager::Structures reported;
  EXPECT_EQ(1u, manager.GetRCDataFromStructures(a->GetRefDefPair(), reported).made.size());
  EXPECT_TRUE(manager.GetRCDataFromStructures(c->GetRefDefPair(), reported).made.empty()) << "told already";
}
