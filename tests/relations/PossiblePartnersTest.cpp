#include "relations/finder/PossiblePartners.h"

#include <gtest/gtest.h>

#include <optional>
#include <set>

#include "interaction/Instance.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipTypes.h"
#include "support/Interaction.h"

namespace VOVERAD019 {
namespace {

using Pairs = GeometricFinder::Pairs;

// All that a find tells between a seed and the others.
std::multiset<std::pair<int, int>> FindAmong(GeometricFinder& finder, const RefDefPair& seed, const Pairs& others,
                                             const FindRelationshipTypes& types) {
  const GeometricFinder::Findings findings = finder.FindRelationshipsFromSeed(seed, &others, types);
  std::multiset<std::pair<int, int>> told;
  for (std::size_t type = 0; type < findings.classes.size(); ++type)
    for (const RefDefPair& target : findings.classes[type]) told.emplace(type, target.entity);
  for (const auto& [type, finding] : findings.others)
    for (const RefDefPair& target : finding.targets) told.emplace(type, target.entity);
  return told;
}

// Who asks them alone hears the same as who asks all, also about what is not in the list.
TEST(PossiblePartners, AreAllThatAFindTells) {
  const LiveInteraction interaction;
  GeometricFindOptions& options = *interaction->GetGeometricFindOptions();
  for (int type = 0; type < QOR::GeometricFindRelationshipTypeMax; ++type)
    for (int geometry = 0; geometry < QOR::GeometricFindGeometryTypeMax; ++geometry)
      options.SetFindLevel(QOR::GeometricFindRelationshipType(type), QOR::GeometricFindGeometryType(geometry),
                           QOR::GeometricFindLevelAll);
  const int plate = MakePlate({.holes = {{20, 30, 5}, {60, 30, 5}}, .pockets = {{40, 30, 10, 20, 5}}});
  const int wedge = MakeProfile({{0, 0}, {20, 0}, {20, 10}, {10, 20}, {0, 20}}, 20);
  const KernelMatrix beside = Xform(Rot(), {25, 20, 0}).ToKernelTransform();
  Instance* const placed = Instance::Create(interaction, QORBody::FromTag(plate), nullptr);
  Instance::Create(interaction, QORBody::FromTag(wedge), &beside);
  GeometricFinder finder(interaction);
  const Pairs all = finder.CollectTargetRefDefPairs({FaceAt(plate, {0, 30, 10}), placed});
  Pairs listed;
  for (std::size_t i = 0; i < all.size(); i += 2) listed.push_back(all[i]);
  // What lies in its plane is told by a flat face from now on, and no more by its rims.
  ASSERT_TRUE(finder.CompleteSeed({TopFace(plate), placed}, GeometricFinder::LevelOne::On));

  PossiblePartners partners(finder, listed);
  for (int type = 0; type < QOR::GeometricFindRelationshipTypeMax; ++type) {
    if (type == kTangentAtEdge) continue;  // a find lists all that are asked; their neighbours tell which are
    const FindRelationshipTypes types = FindRelationshipTypes().set(type);
    for (const RefDefPair& seed : all) {
      const bool isPlaneTold = finder.IsPlaneTold(finder.GetFoundData().GetOrCreateFoundRelationshipData(seed));
      if (const std::optional<Pairs> near = partners.FindNear(seed, types, {}, isPlaneTold)) {
        EXPECT_EQ(FindAmong(finder, seed, listed, types), FindAmong(finder, seed, *near, types)) << type;
      }
    }
  }
}

}  // namespace
}  // namespace VOVERAD019
